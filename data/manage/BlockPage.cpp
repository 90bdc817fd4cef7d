#include "data/manage/BlockPage.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/BlockColorPage.h"
#include "data/manage/BlockEditing.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/NameKeyIndex.h"
#include "modules/common/Markup.h"
#include "platform/base/CodePages.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/CommonDialogs.h"

#include <algorithm>
#include <cctype>
#include <unordered_map>
#include <utility>

namespace
{

enum TextControl { ReadFileButton = 288, TextEdit = 1474 };
constexpr const char* BlockFileFilter = "导出板块文件(*.EBK)|*.EBK||";
constexpr std::uint64_t LargestText = 16 << 20;

std::optional<std::string> ReadTextFile(const std::string& path)
{
    const auto bytes = files::Read(path, LargestText);
    const std::string text = ReadForeignText(bytes.value_or(std::string()));
    return bytes && text.find('\0') == std::string::npos ? std::optional(text) : std::nullopt;
}

// "1600000" or "31#00700", also where the instrument is unknown now.
bool IsInstrumentKey(std::string_view line)
{
    constexpr size_t plainLength = 7;
    const auto [market, code] = ParseInstrumentKey(line);
    const bool isExtended = line.find('#') != line.npos;
    const bool hasMarket = isExtended ? market >= FirstExtendedMarket : market <= Shanghai && line.size() == plainLength;
    return hasMarket && !code.empty() && std::ranges::all_of(code, [](unsigned char byte) { return std::isalnum(byte); });
}

// The place above or below, round the ends.
int NeighbourOf(int place, bool isUp, int count) { return (place + (isUp ? count - 1 : 1)) % count; }

void AddCells(const XmlElement& element, std::string& table)
{
    table += element.text;
    for (const XmlElement& child : element.children)
        AddCells(child, table);
    table += element.name == "Cell" ? "\t" : element.name == "Row" ? "\r\n" : "";
}

// A sheet becomes a table of lines, any other text stays as it is.
std::string TableIn(const std::string& text)
{
    const auto book = ReadXml(text);
    std::string table;
    if (book && book->name == "Workbook")
        AddCells(*book, table);
    return table.empty() ? text : table;
}

// "000001.SZ" and "SH600017" without their markets.
std::string_view DigitsIn(std::string_view cell)
{
    constexpr std::string_view digits = "0123456789";
    const size_t first = cell.find_first_of(digits);
    return first == cell.npos ? std::string_view() : cell.substr(first, cell.find_last_of(digits) - first + 1);
}

// Of a table's rows only the codes that have their own name beside them, or behind a market: figures may be codes of others. Nor has an
// index or an open fund the code of its own alone. A spreadsheet drops the zeros before a code: as many come back as fit the name. Where a
// row has another name than today, its code stands in the same column as the others.
std::string WithoutFigures(std::string_view text)
{
    constexpr size_t codeDigits = 6;
    const auto join = [](std::string_view code, std::string_view name) { return std::string(code).append("\t").append(name); };
    std::unordered_map<std::string, bool> sharesCode;
    for (int index = 0; index < FirstExtendedIndex + g_stockTable->GetCount(ExtendedCount); ++index) {
        if (const CodeRecord* record = g_stockTable->GetCodeRecord(index))
            sharesCode.emplace(join(text::Field(record->code), text::Trim(text::Field(record->name))),
                IsIndexRecord(record) || (index >= FirstExtendedIndex && record->kind != HongKongClass));
    }

    std::vector<std::string> kept; // of each line
    std::vector<std::pair<size_t, std::vector<std::string_view>>> nameless;
    std::optional<size_t> codeColumn;
    for (const std::string_view line : text::Split(text, '\n')) {
        const size_t separator = line.find_first_of("\t;");
        std::vector<std::string_view> cells = text::Split(line, separator == line.npos ? ',' : line[separator]);
        for (std::string_view& cell : cells)
            cell = text::Trim(cell, " \t\r\"");
        std::string& codes = kept.emplace_back();
        bool hasNames = false;
        for (size_t name = 1; name < cells.size(); ++name) {
            for (size_t code = name - std::min<size_t>(name, 2); code < name; ++code) {
                auto found = sharesCode.find(join(cells[code], cells[name]));
                std::string digits(DigitsIn(cells[code]));
                if (found == sharesCode.end())
                    found = sharesCode.find(join(digits, cells[name]));
                const bool isWhole = found != sharesCode.end();
                while (found == sharesCode.end() && !digits.empty() && digits.size() < codeDigits)
                    found = sharesCode.find(join(digits.insert(0, "0"), cells[name]));
                if (found == sharesCode.end())
                    continue;
                hasNames = true;
                if (isWhole)                                // else it may be the row's number
                    codeColumn = codeColumn.value_or(code); // behind it a fund's row may name its index
                if (!found->second)
                    codes.append(found->first, 0, found->first.find('\t')).append("\n"); // others may have its name
            }
        }
        if (hasNames)
            continue;
        codes = line;
        if (cells.size() > 1)
            nameless.emplace_back(kept.size() - 1, std::move(cells));
    }
    if (codeColumn) {
        for (const auto& [line, cells] : nameless)
            kept[line] = *codeColumn < cells.size() ? cells[*codeColumn] : "";
    }
    std::string joined;
    for (const std::string& codes : kept)
        joined.append(codes).append("\n");
    return joined;
}

} // namespace

IndexList FindInstrumentsInText(std::string_view text, bool withHongKong)
{
    CNameKeyIndex keys;
    keys.AddAll(true);
    const int end = FirstExtendedIndex + (withHongKong ? g_stockTable->GetCount(ExtendedCount) : 0);
    for (int index = FirstExtendedIndex; index < end; ++index) {
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(index); code && code->kind == HongKongClass)
            keys.AddInstrument(index, true);
    }
    keys.FindAll(WithoutFigures(text), CNameKeyIndex::Code | CNameKeyIndex::Name);
    IndexList found;
    for (const CNameKeyIndex::Match& match : keys.GetList())
        found.push_back(static_cast<std::int16_t>(match.index));
    return found;
}

BEGIN_MESSAGE_MAP(CImportTextDlg, CDialog)
    ON_COMMAND(ReadFileButton, OnReadFile)
END_MESSAGE_MAP()

bool CImportTextDlg::OnInitDialog()
{
    static_cast<CEdit*>(GetDlgItem(TextEdit))->SetLimitText(0); // lists of thousands of shares are pasted
    return CDialog::OnInitDialog();
}

void CImportTextDlg::OnReadFile()
{
    CFileDialog file(true, "txt", {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, "文本文件(*.txt)|*.txt|所有文件(*.*)|*.*||", this);
    if (file.DoModal() != IDOK)
        return;
    if (const auto text = ReadTextFile(file.GetPathName()))
        SetDlgItemText(TextEdit, TableIn(*text));
    else
        ShowMessageBox(m_hWnd, "不能打开此导入文件!", MB_ICONWARNING);
}

void CImportTextDlg::OnOK()
{
    m_text = GetDlgItemText(TextEdit);
    CDialog::OnOK();
}

// ---- The page

BEGIN_MESSAGE_MAP(CBlockPage, CPropertyPage)
    ON_NOTIFY(LVN_ITEMCHANGED, BlockList, OnBlockChosen)
    ON_COMMAND(NewButton, OnNewBlock)
    ON_COMMAND(DeleteButton, OnDeleteBlock)
    ON_COMMAND(RenameButton, OnRenameBlock)
    ON_COMMAND_RANGE(BlockUpButton, BlockDownButton, OnMoveBlock)
    ON_COMMAND(AddCodeButton, OnAddCode)
    ON_COMMAND(RemoveCodesButton, OnRemoveCodes)
    ON_COMMAND(ClearButton, OnClear)
    ON_COMMAND_RANGE(CodeUpButton, CodeDownButton, OnMoveCode)
    ON_COMMAND(ExportButton, OnExport)
    ON_COMMAND(ImportButton, OnImport)
    ON_COMMAND(TextButton, OnImportText)
END_MESSAGE_MAP()

bool CBlockPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    m_blockList.TakeOver(BlockList, this);
    m_codeList.TakeOver(CodeList, this);
    m_title.SubclassDlgItem(TitleLabel, this);
    m_title.SetBold(true);
    return true;
}

// The page of colours can make, rename and delete blocks too.
bool CBlockPage::OnSetActive()
{
    LoadBlockCodes(m_block < CountUserBlocks() ? std::max(m_block, FavoritesBlock) : FavoritesBlock);
    FillBlockList();
    return true;
}

void CBlockPage::Tell(std::string_view text, unsigned icon) const { ShowMessageBox(m_hWnd, text, icon); }

bool CBlockPage::IsEditable() const { return m_block >= 0 && !IsDynamicBlock(GetUserBlockAbbr(m_block)); }

bool CBlockPage::SaveBlockCodes(std::string_view fault)
{
    if (!m_isChanged)
        return true;
    if (m_isCleared)
        AddCodesToBlock({}, m_block - FirstOwnBlock, { .clearsFirst = true });
    if (!WriteBlockCodes(m_block, m_codes)) {
        Tell(fault, MB_ICONWARNING);
        return false;
    }
    m_isChanged = m_isCleared = false;
    return true;
}

void CBlockPage::LoadBlockCodes(int block)
{
    m_block = block;
    m_isChanged = m_isCleared = false;
    m_codes = IsEditable() ? GetBlockCodes(block) : IndexList();
    FillCodeList();

    for (const int id : { DeleteButton, RenameButton })
        EnableDlgItem(id, block >= FirstOwnBlock);
    for (const int id : { AddCodeButton, RemoveCodesButton, ClearButton })
        EnableDlgItem(id, IsEditable());
    for (const int id : { CodeList, CodeUpButton, CodeDownButton, ExportButton, ImportButton, TextButton })
        EnableDlgItem(id, block < 0 || IsEditable()); // without a block they tell what is missing
}

void CBlockPage::FillBlockList()
{
    m_isBusy = true;
    ShowUserBlocks(m_blockList, m_block);
    m_isBusy = false;
}

void CBlockPage::FillCodeList()
{
    m_codeList.Show(m_codes);
    ShowTitle();
}

void CBlockPage::ShowTitle()
{
    m_title.SetText(m_block < 0 ? std::string() : text::Format("%s(%zu)", GetUserBlockName(m_block).c_str(), m_codes.size()));
}

// ---- Blocks

void CBlockPage::OnBlockChosen(NMHDR*, LRESULT*)
{
    const int row = m_blockList.GetSelectedRow();
    if (m_isBusy || row < 0 || row == m_block)
        return;
    SaveBlockCodes();
    LoadBlockCodes(row);
}

void CBlockPage::OnNewBlock()
{
    if (!CreateUserBlock(*this))
        return;
    SaveBlockCodes();
    LoadBlockCodes(CountUserBlocks() - 1);
    FillBlockList();
}

void CBlockPage::OnDeleteBlock()
{
    if (!DeleteUserBlock(*this, m_block))
        return;
    LoadBlockCodes(m_block < CountUserBlocks() ? m_block : -1);
    FillBlockList();
}

void CBlockPage::OnRenameBlock()
{
    const bool wasEditable = IsEditable();
    if (!RenameUserBlock(*this, m_block))
        return;
    FillBlockList();
    if (IsEditable() == wasEditable)
        ShowTitle();
    else
        LoadBlockCodes(m_block); // the abbreviation makes it a dynamic one, or a list again
}

// Changes that wait go along with their block.
void CBlockPage::OnMoveBlock(int button)
{
    if (m_block < FirstOwnBlock)
        return Tell(m_block < 0 ? "请选择需要移动位置的板块" : "自选股和条件股板块不能移动位置!", MB_ICONWARNING);
    const int target = FirstOwnBlock + NeighbourOf(m_block - FirstOwnBlock, button == BlockUpButton, static_cast<int>(g_userBlocks.size()));
    SwapUserBlocks(std::exchange(m_block, target), target);
    FillBlockList();
}

// ---- Instruments

int CBlockPage::Append(const IndexList& added)
{
    const int count = AppendMissing(m_codes, added, BlockCodeMaximum);
    if (count == 0)
        return 0;
    m_isChanged = true;
    FillCodeList();
    m_codeList.SelectRow(m_codeList.GetItemCount() - 1);
    return count;
}

void CBlockPage::AddByWizard(char typed)
{
    m_isBusy = true;
    const CodeRecord* code = RunKeyGuyDlg({ .typed = typed, .over = this });
    m_isBusy = false;
    if (!code)
        return;
    Append({ static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(code)) });
    if (typed) // the next Return is for 确定: on 删除品种, pressed before, it would take the new one out again
        m_codeList.SetFocus();
}

bool CBlockPage::PreTranslateMessage(MSG* message)
{
    const auto typed = GetWizardCharacter(*message);
    if (!typed || m_isBusy || !IsEditable())
        return CPropertyPage::PreTranslateMessage(message);
    AddByWizard(*typed);
    return true;
}

void CBlockPage::OnRemoveCodes()
{
    if (m_codeList.GetSelectedRow() < 0)
        return;
    m_codeList.RemoveSelectedFrom(m_codes);
    m_isChanged = true;
    ShowTitle();
}

void CBlockPage::OnClear()
{
    if (ShowMessageBox(m_hWnd, "您确定删除该板块中的全部品种吗?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    m_codes.clear();
    m_isChanged = m_isCleared = true;
    FillCodeList();
}

void CBlockPage::OnMoveCode(int button)
{
    const int row = m_codeList.GetSelectedRow();
    if (row < 0)
        return Tell("请选中品种");
    const int target = NeighbourOf(row, button == CodeUpButton, static_cast<int>(m_codes.size()));
    std::swap(m_codes[row], m_codes[target]);
    m_isChanged |= row != target;
    m_codeList.ShowChanged(m_codes, target);
}

// ---- Files

bool CBlockPage::IsBlockChosen() const
{
    if (m_block < 0)
        Tell("请先选择要操作的用户板块!");
    return m_block >= 0;
}

void CBlockPage::OnExport()
{
    if (!IsBlockChosen())
        return;
    const std::string name = GetUserBlockName(m_block);
    const std::string fileName = (files::IsSafeName(name) ? name : GetUserBlockAbbr(m_block)) + ".EBK";
    CFileDialog file(false, "EBK", fileName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, BlockFileFilter, this);
    if (file.DoModal() == IDOK)
        ExportTo(file.GetPathName());
}

void CBlockPage::ExportTo(const std::string& path)
{
    if (!SaveBlockCodes())
        return;
    const std::string source = GetBlockFileName(GetUserBlockAbbr(m_block));
    const auto bytes = userfiles::Read(source, [](std::string_view) { return true; });
    const bool isExported = (bytes || !files::Exists(source)) && files::Replace(path, bytes.value_or(std::string()));
    Tell(isExported ? "导出板块成功!" : "导出失败!请检查文件路径和权限");
}

void CBlockPage::OnImport()
{
    if (!IsBlockChosen())
        return;
    CFileDialog file(true, "EBK", {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, BlockFileFilter, this);
    if (file.DoModal() == IDOK)
        ImportFrom(file.GetPathName());
}

void CBlockPage::ImportFrom(const std::string& path)
{
    const auto lines = ReadTextFile(path);
    if (!lines)
        return Tell("不能打开此导入文件!", MB_ICONWARNING);
    IndexList listed;
    bool hasKeys = false;
    for (const std::string_view line : text::Split(*lines, '\n')) {
        hasKeys = hasKeys || IsInstrumentKey(text::Trim(line));
        if (const int index = g_stockTable->GetIndexByKey(text::Trim(line)); index >= 0)
            listed.push_back(static_cast<std::int16_t>(index));
    }
    // A file of another kind must not take the place of a list.
    if (listed.empty() && (!hasKeys || !m_codes.empty()) && !text::Trim(*lines).empty())
        return Tell("不能打开此导入文件!", MB_ICONWARNING);

    if (!m_codes.empty() && ShowMessageBox(m_hWnd, "是否保留原板块中已经存在的品种？", MB_YESNO | MB_ICONINFORMATION) != IDNO) {
        Append(listed);
        return Tell("导入板块成功!");
    }

    // The first write is tried once and for all; the second tells the keeper of the user's files.
    const std::string target = GetBlockFileName(GetUserBlockAbbr(m_block));
    if (!files::CreateFolder(g_strUserPath + "blocknew") || !files::Replace(target, *lines) || !userfiles::Write(target, *lines))
        return Tell("导入失败!请检查文件路径和权限");
    LoadBlockCodes(m_block);
    AnnounceBlockChange();
    Tell("导入板块成功!");
}

void CBlockPage::OnImportText()
{
    if (!IsBlockChosen())
        return;
    CImportTextDlg dialog(this);
    if (dialog.DoModal() == IDOK && !dialog.m_text.empty())
        ImportText(dialog.m_text);
}

void CBlockPage::ImportText(std::string_view text)
{
    const int count = Append(FindInstrumentsInText(text, g_state.hasExtendedMarkets));
    Tell(count ? text::Format("从文本中导入了%d只品种", count) : "从文本中没有导入品种");
}

// ---- The sheet

static const FrameCommand setsUserBlocks(CommandUserBlockSettings, [](CWnd& frame) {
    if (CheckTerminalMode())
        return;
    CBlockPage blocks;
    CBlockColorPage colors;
    CPropertySheet sheet("用户板块设置", &frame);
    sheet.m_psh.dwFlags |= PSH_NOAPPLYNOW;
    sheet.AddPage(&blocks);
    sheet.AddPage(&colors);
    sheet.DoModal();

    SaveBlockColors();
    LoadUserBlocks();
    g_viewList.SendToAll(WM_UNIT_REPAINTALL); // names take the colours of their blocks
});

static const TourStop blocksStop(601, "user-blocks", [](CTour& tour) {
    return tour.InDialog<CPropertySheet>(CommandUserBlockSettings, [&](CPropertySheet& sheet) {
        const bool showsFavorites = sheet.GetActivePage()->GetDlgItemText(CBlockPage::TitleLabel).starts_with("自选股(");
        tour.Picture("list");
        return showsFavorites && sheet.SetActivePage(1);
    });
});
