#include "data/manage/AddToBlockDlg.h"

#include "data/controls/FilterEdit.h"
#include "data/manage/BlockTable.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/App.h"

namespace
{

enum Control { NameEdit = 1290, AbbreviationEdit = 1037, BlockList = 1032, NewButton = 1292, DeleteButton = 1293, RenameButton = 1294 };

constexpr int longestText = 49;
constexpr const char* fixedBlocks[] = { "自选股", "条件股" }; // before the user's own

int g_lastRow = 0; // that instruments were put into

int Warn(const CDialog& dialog, std::string_view text) { return ShowMessageBox(dialog.m_hWnd, text, MB_OK | MB_ICONWARNING); }

// Whether another block than that one has the name, or the abbreviation.
bool IsTaken(std::string UserBlock::*field, const std::string& text, int except = -1)
{
    for (int i = 0; i < static_cast<int>(g_userBlocks.size()); ++i) {
        if (i != except && text::EqualNoCase(g_userBlocks[static_cast<size_t>(i)].*field, text))
            return true;
    }
    return field == &UserBlock::name && std::find(std::begin(fixedBlocks), std::end(fixedBlocks), text) != std::end(fixedBlocks);
}

// A list that no block owns, as after the loss of the table, is still the user's.
bool MakeRoomFor(const std::string& file) { return files::GetSize(file) == 0 || userfiles::MoveAside(file); }

} // namespace

// ---- Name and abbreviation

BEGIN_MESSAGE_MAP(CNewBlockDlg, CDialog)
    ON_EN_CHANGE(NameEdit, OnNameChanged)
END_MESSAGE_MAP()

bool CNewBlockDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(IsNew ? "新建板块" : "板块改名");
    for (const int id : { NameEdit, AbbreviationEdit })
        static_cast<CEdit*>(GetDlgItem(id))->SetLimitText(longestText);
    SetDlgItemText(NameEdit, Name);
    SetDlgItemText(AbbreviationEdit, Abbreviation);
    GetDlgItem(NameEdit)->SetFocus();
    return false;
}

void CNewBlockDlg::OnNameChanged()
{
    constexpr int initials = 20;
    SetDlgItemText(AbbreviationEdit, GetPYStr(GetDlgItemText(NameEdit), initials));
}

void CNewBlockDlg::OnOK()
{
    Name = text::Trim(GetDlgItemText(NameEdit));
    Abbreviation = text::Trim(GetDlgItemText(AbbreviationEdit));
    const char* fault = nullptr;
    if (Name.empty())
        fault = "请输入板块名称!";
    else if (Abbreviation.empty() || !files::IsSafeName(Abbreviation))
        fault = "请输入板块简称!建议用英文字母或数字";
    else if (text::EqualNoCase(Abbreviation, "ZXG") || text::EqualNoCase(Abbreviation, "TJG"))
        fault = "存在相同的板块简称,请重新输入!";
    if (!fault)
        return CDialog::OnOK();
    Warn(*this, fault);
    GetDlgItem(Name.empty() ? NameEdit : AbbreviationEdit)->SetFocus();
}

// ---- The list

BEGIN_MESSAGE_MAP(CAddToBlockDlg, CDialog)
    ON_NOTIFY(LVN_ITEMCHANGED, BlockList, OnChosen)
    ON_NOTIFY(NM_DBLCLK, BlockList, OnDoubleClick)
    ON_COMMAND(NewButton, OnNew)
    ON_COMMAND(DeleteButton, OnDelete)
    ON_COMMAND(RenameButton, OnRename)
END_MESSAGE_MAP()

bool CAddToBlockDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(BlockList, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "", LVCFMT_LEFT, m_list.GetClientRect().Width() - 16);
    if (!Codes.empty())
        SetWindowText("加入到自选股/板块");
    FillList(Codes.empty() ? -1 : g_lastRow);
    m_list.SetFocus();
    return false;
}

void CAddToBlockDlg::FillList(int chosen)
{
    m_list.DeleteAllItems();
    for (const char* name : fixedBlocks)
        m_list.InsertItem(m_list.GetItemCount(), name);
    for (const UserBlock& block : g_userBlocks)
        m_list.InsertItem(m_list.GetItemCount(), block.name);
    if (chosen >= m_list.GetItemCount())
        chosen = 0;
    if (chosen >= 0) {
        m_list.SetItemState(chosen, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        m_list.EnsureVisible(chosen);
    }
    OnChosen(nullptr, nullptr);
}

void CAddToBlockDlg::OnChosen(NMHDR*, LRESULT*)
{
    const int row = GetRow();
    GetDlgItem(IDOK)->EnableWindow(row >= 0);
    for (const int id : { DeleteButton, RenameButton })
        GetDlgItem(id)->EnableWindow(row >= FirstOwnBlock);
}

void CAddToBlockDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    if (GetRow() >= 0)
        OnOK();
}

void CAddToBlockDlg::OnOK()
{
    const int row = GetRow();
    if (row < 0)
        return;
    Picked = row - FirstOwnBlock;
    constexpr size_t patienceFrom = 101;
    if (Codes.size() >= patienceFrom)
        ShowMessageBox(m_hWnd, "品种数较多,处理可能非常耗时,请点[确定]按钮后耐心等待", MB_OK | MB_ICONINFORMATION);
    if (!Codes.empty()) {
        AddCodesToBlock(Codes, Picked, ShowsInGrid, false);
        g_lastRow = row;
    }
    CDialog::OnOK();
}

// Tables and files change together, so that neither is lost without the other.
bool CAddToBlockDlg::KeepTable(int chosen)
{
    const bool isSaved = KeepBlockTable();
    FillList(chosen);
    return isSaved;
}

void CAddToBlockDlg::OnNew()
{
    if (g_userBlocks.size() >= UserBlockMaximum) {
        Warn(*this, "板块股太多，不能再新建啦！");
        return;
    }
    CNewBlockDlg dialog(this);
    dialog.IsNew = true;
    if (dialog.DoModal() != IDOK)
        return;
    if (IsTaken(&UserBlock::name, dialog.Name)) {
        Warn(*this, "存在同名的板块,不能新建！");
        return;
    }
    if (IsTaken(&UserBlock::abbreviation, dialog.Abbreviation)) {
        Warn(*this, "存在同名的板块简称,不能新建!请更换板块简称!");
        return;
    }
    if (!MakeRoomFor(GetBlockFileName(dialog.Abbreviation))) {
        Warn(*this, "不能创建板块文件");
        return;
    }
    g_userBlocks.push_back({ dialog.Name, dialog.Abbreviation, {} });
    WriteBlockCodes(FirstOwnBlock + static_cast<int>(g_userBlocks.size()) - 1, {});
    KeepTable(FirstOwnBlock + static_cast<int>(g_userBlocks.size()) - 1);
}

void CAddToBlockDlg::OnDelete()
{
    const int row = GetRow();
    if (row < FirstOwnBlock)
        return;
    const std::string abbreviation = GetUserBlockAbbr(row);
    if (ShowMessageBox(m_hWnd, "您确定删除板块\"" + abbreviation + "\"吗？", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    const std::string file = GetBlockFileName(abbreviation);
    if (files::Exists(file) && !files::Delete(file)) {
        Warn(*this, "板块删除错误!");
        return;
    }
    g_userBlocks.erase(g_userBlocks.begin() + row - FirstOwnBlock);
    KeepTable(row < FirstOwnBlock + static_cast<int>(g_userBlocks.size()) ? row : -1);
}

void CAddToBlockDlg::OnRename()
{
    const int row = GetRow();
    if (row < FirstOwnBlock)
        return;
    UserBlock& block = g_userBlocks[static_cast<size_t>(row - FirstOwnBlock)];
    CNewBlockDlg dialog(this);
    dialog.Name = block.name;
    dialog.Abbreviation = block.abbreviation;
    if (dialog.DoModal() != IDOK)
        return;
    if (IsTaken(&UserBlock::name, dialog.Name, row - FirstOwnBlock)) {
        Warn(*this, "存在同名的板块,不能改名！");
        return;
    }
    if (IsTaken(&UserBlock::abbreviation, dialog.Abbreviation, row - FirstOwnBlock)) {
        Warn(*this, "存在同名的板块简称,不能改名！");
        return;
    }
    const std::string before = GetBlockFileName(block.abbreviation);
    const std::string after = GetBlockFileName(dialog.Abbreviation);
    // The old file goes last: whichever table lies on the disk finds its list.
    const bool moves = !text::EqualNoCase(before, after) && files::Exists(before);
    if (moves && !(MakeRoomFor(after) && files::Copy(before, after))) {
        Warn(*this, "板块改名错误!");
        return;
    }
    block.name = dialog.Name;
    block.abbreviation = dialog.Abbreviation;
    AnnounceBlockRenamed(row - FirstOwnBlock, dialog.Name);
    if (KeepTable(row) && moves)
        files::Delete(before);
}

bool AddToChosenBlock(CWnd* owner, const IndexList& stocks)
{
    CAddToBlockDlg dialog(owner);
    dialog.Codes = stocks;
    if (stocks.empty() || dialog.DoModal() != IDOK)
        return false;
    g_state.RaiseBlockChange();
    return true;
}

static const LifeStep servesAddToBlock(LifeStep::AfterSettings, 0,
    [] { g_shell.openAddToBlock = [](int index) { return AddToChosenBlock(GetMainWnd(), { static_cast<std::int16_t>(index) }); }; });
