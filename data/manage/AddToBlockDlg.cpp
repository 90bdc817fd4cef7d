#include "data/manage/AddToBlockDlg.h"

#include "data/manage/BlockEditing.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"

namespace
{

enum Control { BlockList = 1032, NewButton = 1292, DeleteButton = 1293, RenameButton = 1294 };

std::string g_lastBlock; // the name of the one that instruments were put into: others may take its place in the list

} // namespace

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
    m_list.TakeOver(BlockList, this);
    if (!Codes.empty())
        SetWindowText("加入到自选股/板块");
    FillList(Codes.empty() ? -1 : std::max(FindUserBlockByName(g_lastBlock), FavoritesBlock));
    return false;
}

void CAddToBlockDlg::FillList(int chosen)
{
    ShowUserBlocks(m_list, chosen);
    OnChosen(nullptr, nullptr);
    m_list.SetFocus(); // Enter takes the chosen block, also one that was made just now
}

// The main window may have deleted blocks since the list was filled: the chosen one may stand elsewhere in the table, or be gone.
int CAddToBlockDlg::GetRow()
{
    const int row = m_list.GetSelectedRow();
    if (const std::string name = m_list.GetItemText(row, 0); row >= 0 && name != GetUserBlockName(row))
        FillList(FindUserBlockByName(name));
    return m_list.GetSelectedRow();
}

void CAddToBlockDlg::OnChosen(NMHDR*, LRESULT*)
{
    const int row = m_list.GetSelectedRow();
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
        if (!AddCodes(row))
            return; // the user has read why, and may choose another
        g_lastBlock = GetUserBlockName(row);
    }
    CDialog::OnOK();
}

// For a single one the user may be asked about the other blocks that hold it.
bool CAddToBlockDlg::AddCodes(int block)
{
    const CodeRecord* single = Codes.size() == 1 ? g_stockTable->GetCodeRecord(Codes.front()) : nullptr;
    if (!single)
        return AddCodesToBlock(Codes, Picked, { .showsInGrid = ShowsInGrid });
    const bool isAdded = AddCodeToBlock(block, text::Field(single->code), single->market);
    if (isAdded && ShowsInGrid)
        ShowUserBlockInGrid(Picked);
    return isAdded;
}

void CAddToBlockDlg::OnNew()
{
    if (CreateUserBlock(*this, "存在同名的板块简称,不能新建!请更换板块简称!"))
        FillList(CountUserBlocks() - 1);
}

void CAddToBlockDlg::OnDelete()
{
    if (const int row = GetRow(); DeleteUserBlock(*this, row))
        FillList(row);
}

void CAddToBlockDlg::OnRename()
{
    if (const int row = GetRow(); RenameUserBlock(*this, row))
        FillList(row);
}

bool AddToChosenBlock(CWnd* owner, const IndexList& stocks)
{
    CAddToBlockDlg dialog(owner);
    dialog.Codes = stocks;
    return !stocks.empty() && dialog.DoModal() == IDOK;
}

static const LifeStep servesAddToBlock(LifeStep::AfterSettings, 0,
    [] { g_shell.openAddToBlock = [](int index) { return AddToChosenBlock(GetMainWnd(), { static_cast<std::int16_t>(index) }); }; });
