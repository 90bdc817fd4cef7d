#include "data/manage/BlockEditing.h"

#include "data/manage/BlockTable.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <ranges>

namespace
{

enum Control { AbbreviationEdit = 1037, NameEdit = 1290 };
constexpr int longestText = 49;

bool Refuse(const CWnd& owner, std::string_view why)
{
    ShowMessageBox(owner.m_hWnd, why, MB_ICONWARNING);
    return false;
}

// Whether another block than that one has the name, or the abbreviation.
bool IsTaken(std::string UserBlock::*field, const std::string& text, int except = -1)
{
    for (int i = 0; i < static_cast<int>(g_userBlocks.size()); ++i) {
        if (i != except && text::EqualNoCase(g_userBlocks[static_cast<size_t>(i)].*field, text))
            return true;
    }
    return field == &UserBlock::name && (text == GetUserBlockName(FavoritesBlock) || text == GetUserBlockName(ConditionBlock));
}

// A list that no block owns, as after the loss of the table, is still the user's.
bool MakeRoomFor(const std::string& file) { return files::GetSize(file) == 0 || userfiles::MoveAside(file); }

// With the changes that a full disk has refused so far.
bool CopyList(const std::string& from, const std::string& to)
{
    const auto list = userfiles::Read(from, [](std::string_view) { return true; });
    return list ? MakeRoomFor(to) && files::Replace(to, *list) : !files::Exists(from);
}

// Colours know their blocks by name.
void RebindColors(const std::string& before, const std::string& after)
{
    for (BlockColorSlot& slot : g_blockColors) {
        if (slot.name == before)
            slot.name = after;
    }
    SaveBlockColors();
}

} // namespace

// ---- Name and abbreviation

BEGIN_MESSAGE_MAP(CNewBlockDlg, CDialog)
    ON_EN_CHANGE(NameEdit, OnNameChanged)
END_MESSAGE_MAP()

bool CNewBlockDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_abbreviation.SubclassDlgItem(AbbreviationEdit, this);
    m_abbreviation.SetFilter(FilterName);
    SetWindowText(IsNew ? "新建板块" : "板块改名");
    for (const int id : { NameEdit, AbbreviationEdit })
        static_cast<CEdit*>(GetDlgItem(id))->SetLimitText(longestText);
    SetDlgItemText(NameEdit, Name);
    SetDlgItemText(AbbreviationEdit, Abbreviation);
    GotoDlgCtrl(GetDlgItem(NameEdit));
    return false;
}

void CNewBlockDlg::OnNameChanged()
{
    constexpr int initials = 20;
    SetDlgItemText(AbbreviationEdit, CFilterEdit::KeepAllowed(FilterName, GetPYStr(GetDlgItemText(NameEdit), initials)));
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
    Refuse(*this, fault);
    GetDlgItem(Name.empty() ? NameEdit : AbbreviationEdit)->SetFocus();
}

// ---- The table

int CountUserBlocks() { return FirstOwnBlock + static_cast<int>(g_userBlocks.size()); }

void ShowUserBlocks(CIconListCtrl& list, int selected)
{
    list.DeleteAllItems();
    for (int block = 0; block < CountUserBlocks(); ++block)
        list.AddRow(CIconListCtrl::BlockIcon, { GetUserBlockName(block) });
    list.SelectRow(selected);
}

bool CreateUserBlock(CWnd& owner, std::string_view adviceOnAbbreviation)
{
    if (g_userBlocks.size() >= UserBlockMaximum) {
        ShowMessageBox(owner.m_hWnd, "板块股太多，不能再新建啦！\r\n您的自定义板块太多了,Quelmar佩服并无语中....^_^");
        return false;
    }
    CNewBlockDlg dialog(&owner);
    dialog.IsNew = true;
    if (dialog.DoModal() != IDOK)
        return false;
    if (IsTaken(&UserBlock::name, dialog.Name))
        return Refuse(owner, "存在同名的板块,不能新建！");
    if (IsTaken(&UserBlock::abbreviation, dialog.Abbreviation))
        return Refuse(owner, adviceOnAbbreviation.empty() ? "存在同名的板块简称,不能新建！" : adviceOnAbbreviation);
    const std::string file = GetBlockFileName(dialog.Abbreviation);
    if (!files::CreateFolder(g_strUserPath + "blocknew") || !MakeRoomFor(file) || !files::Replace(file, {}))
        return Refuse(owner, "不能创建板块文件");

    g_userBlocks.push_back({ dialog.Name, dialog.Abbreviation, {} });
    KeepBlockTable();
    return true;
}

bool DeleteUserBlock(CWnd& owner, int block)
{
    if (block < FirstOwnBlock)
        return false;
    const std::string abbreviation = GetUserBlockAbbr(block);
    if (ShowMessageBox(owner.m_hWnd, "您确定删除板块\"" + abbreviation + "\"吗？", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    if (!userfiles::Delete(GetBlockFileName(abbreviation)))
        return Refuse(owner, "板块删除错误!");

    RebindColors(GetUserBlockName(block), {});
    if (text::EqualNoCase(g_state.bigVolumeBlock, abbreviation)) {
        g_state.bigVolumeBlock.clear();
        g_state.hasBigVolumeBlock = false;
    }
    g_userBlocks.erase(g_userBlocks.begin() + block - FirstOwnBlock);
    KeepBlockTable();
    return true;
}

bool RenameUserBlock(CWnd& owner, int block)
{
    const int place = block - FirstOwnBlock;
    if (place < 0)
        return false;
    CNewBlockDlg dialog(&owner);
    dialog.Name = g_userBlocks[place].name;
    dialog.Abbreviation = g_userBlocks[place].abbreviation;
    if (dialog.DoModal() != IDOK)
        return false;
    if (IsTaken(&UserBlock::name, dialog.Name, place))
        return Refuse(owner, "存在同名的板块,不能改名！");
    if (IsTaken(&UserBlock::abbreviation, dialog.Abbreviation, place))
        return Refuse(owner, "存在同名的板块简称,不能改名！");

    UserBlock& entry = g_userBlocks[place];
    const std::string before = GetBlockFileName(entry.abbreviation);
    const std::string after = GetBlockFileName(dialog.Abbreviation);
    // The old file goes last: whichever table lies on the disk finds its list.
    const bool moves = !text::EqualNoCase(before, after);
    if (moves && !CopyList(before, after))
        return Refuse(owner, "板块改名错误!");

    RebindColors(entry.name, dialog.Name);
    if (text::EqualNoCase(g_state.bigVolumeBlock, entry.abbreviation))
        g_state.bigVolumeBlock = dialog.Abbreviation;
    AnnounceBlockRenamed(place, dialog.Name);
    entry.name = dialog.Name;
    entry.abbreviation = dialog.Abbreviation;
    if (KeepBlockTable() && moves)
        userfiles::Delete(before);
    return true;
}

void SwapUserBlocks(int first, int second)
{
    std::swap(g_userBlocks[first - FirstOwnBlock], g_userBlocks[second - FirstOwnBlock]);
    KeepBlockTable();
}

bool ConfirmRemoval(const CWnd& owner, const std::string& question, const IndexList& stocks)
{
    constexpr size_t mostNames = 5;
    std::string asked = question + "\r\n";
    for (const int stock : stocks | std::views::take(mostNames)) {
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(stock))
            asked.append("\r\n").append(text::Field(code->name)).append(" ").append(text::Field(code->code));
    }
    if (stocks.size() > mostNames)
        asked += text::Format("\r\n等%zu个品种", stocks.size());
    return ShowMessageBox(owner.m_hWnd, asked, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}
