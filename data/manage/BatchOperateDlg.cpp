#include "data/manage/BatchOperateDlg.h"

#include "data/ids/FrameCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

enum { InstrumentList = 1303, AddToBlock = 27, RemoveFromBlock = 36, TickAll = 1408, TickNone = 43, MarkButton = 1897 };

BEGIN_MESSAGE_MAP(CBatchOperateDlg, CDialog)
    ON_BN_CLICKED(AddToBlock, OnAddToBlock)
    ON_BN_CLICKED(RemoveFromBlock, OnRemoveFromBlock)
    ON_BN_CLICKED(TickAll, OnCheckAll)
    ON_BN_CLICKED(TickNone, OnCheckNone)
    ON_BN_CLICKED(MarkButton, OnMarks)
END_MESSAGE_MAP()

void CBatchOperateDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, InstrumentList, m_list); }

bool CBatchOperateDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(
        text::Format(m_isWholeReport ? "批量操作本报表中的所有品种[%d只]" : "批量操作本屏品种[%d只]", static_cast<int>(m_stocks.size())));
    EnableDlgItem(RemoveFromBlock, IsUserBlockCategory(m_category, m_block));
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "品种代码", LVCFMT_LEFT, 90);
    m_list.InsertColumn(1, "品种名称", LVCFMT_LEFT, 130);
    for (const int stock : m_stocks) {
        const CodeRecord* code = g_stockTable ? g_stockTable->GetCodeRecord(stock) : nullptr;
        const int row = m_list.InsertItem(m_list.GetItemCount(), code ? text::Field(code->code) : std::string_view());
        m_list.SetItemText(row, 1, code ? text::Field(code->name) : std::string_view());
        m_list.SetItemData(row, static_cast<std::uintptr_t>(stock));
    }
    return true;
}

void CBatchOperateDlg::CheckAll(bool on)
{
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, on);
}

IndexList CBatchOperateDlg::GetChecked(const char* advice)
{
    IndexList found;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetCheck(row))
            found.push_back(static_cast<std::int16_t>(m_list.GetItemData(row)));
    }
    if (found.empty() && advice) {
        ShowMessageBox(m_hWnd, advice, MB_ICONINFORMATION);
        m_list.SetFocus();
    }
    return found;
}

void CBatchOperateDlg::OnAddToBlock()
{
    const IndexList stocks = GetChecked("请在左边勾选需要加入板块的证券.");
    if (!stocks.empty() && AddToChosenBlock(this, stocks))
        EndDialog(IDOK);
}

void CBatchOperateDlg::OnRemoveFromBlock()
{
    const IndexList stocks = GetChecked(nullptr);
    if (stocks.empty() || ShowMessageBox(m_hWnd, "您确定从当前板块中删除这些品种吗?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    for (const int stock : stocks)
        m_hasRemoved = RemoveCodeFromBlock(m_category, m_block, stock, false) || m_hasRemoved;
    if (m_hasRemoved)
        g_state.RaiseBlockChange();
    EndDialog(IDOK);
}

void CBatchOperateDlg::OnMarks()
{
    const CWnd* button = GetDlgItem(MarkButton);
    CPoint at(0, button->GetClientRect().bottom);
    button->ClientToScreen(&at);
    const int command = BuildMarkMenu().TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, this);
    if (command >= CommandRemoveMark && command <= CommandTextMark)
        Mark(command - CommandRemoveMark);
}

void CBatchOperateDlg::Mark(int mark)
{
    for (const int stock : GetChecked(mark ? "请在左边勾选需要标记的证券." : "请在左边勾选需要取消标记的证券.")) {
        CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        if (!code || !ChangeCodeMark(this, code, mark))
            break;
    }
    if (CView* view = g_viewList.ActiveView())
        view->Invalidate();
}
