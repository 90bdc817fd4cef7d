#include "data/manage/BatchOperateDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockEditing.h"
#include "data/manage/BlockPage.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/Marks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Desktop.h"
#include "platform/ui/KeyGuard.h"

#include <set>

namespace
{

constexpr int CodeWidth = 116; // with the box to tick
constexpr int MarkWidth = 48;
constexpr int filterButtons[TextMark] = { 1895, 1896, 1899, 1900, 1901, 1902, 1903 }; // of the marks from 1 on

} // namespace

BEGIN_MESSAGE_MAP(CTickedInstrumentsDlg, CDialog)
    ON_COMMAND(AddButton, OnAddToBlock)
    ON_COMMAND(TickAllButton, OnTickAll)
    ON_COMMAND(TickNoneButton, OnTickNone)
    ON_COMMAND(MarkButton, OnMarkMenu)
    ON_COMMAND_RANGE(CommandRemoveMark, CommandLastMark, OnMark)
END_MESSAGE_MAP()

void CTickedInstrumentsDlg::PrepareList(const std::vector<CIconListCtrl::Column>& columns)
{
    m_list.CIconListCtrl::TakeOver(InstrumentList, this, columns);
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
}

void CTickedInstrumentsDlg::TickAll(bool on)
{
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, on);
}

IndexList CTickedInstrumentsDlg::GetTicked(const char* advice)
{
    IndexList found;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetCheck(row))
            found.push_back(m_list.GetIndex(row));
    }
    if (found.empty() && advice) {
        ShowMessageBox(m_hWnd, advice, MB_ICONINFORMATION);
        m_list.SetFocus();
    }
    return found;
}

void CTickedInstrumentsDlg::OnAddToBlock()
{
    IndexList stocks = GetTicked("请在左边勾选需要加入板块的证券.");
    stocks.resize(std::min<size_t>(stocks.size(), BlockCodeMaximum));
    if (AddToChosenBlock(this, stocks))
        OnAdded();
}

void CTickedInstrumentsDlg::OnMarkMenu()
{
    const CWnd* button = GetDlgItem(MarkButton);
    CPoint at(0, button->GetClientRect().bottom);
    button->ClientToScreen(&at);
    if (const int command = BuildBatchMarkMenu().TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, this))
        OnMark(command);
}

void CTickedInstrumentsDlg::AskForTexts(const IndexList& stocks)
{
    for (const int stock : stocks) {
        CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        if (code && !ChangeCodeMark(this, code, TextMark) && !GoesOnAfterCancel())
            return;
    }
}

void CTickedInstrumentsDlg::OnMark(int command)
{
    const int mark = command - CommandRemoveMark;
    const IndexList stocks = GetTicked(mark ? "请在左边勾选需要标记的证券." : "请在左边勾选需要取消标记的证券.");
    if (stocks.empty())
        return;
    if (mark == TextMark)
        AskForTexts(stocks);
    else
        WriteCodeMarks(stocks, mark);
    OnMarked();
    if (CView* view = g_viewList.ActiveView())
        view->Invalidate();
}

// ---- The rows of a list

BEGIN_MESSAGE_MAP(CBatchOperateDlg, CTickedInstrumentsDlg)
    ON_COMMAND(RemoveButton, OnRemoveFromBlock)
END_MESSAGE_MAP()

bool CBatchOperateDlg::AskForAllRows(const CWnd& table)
{
    constexpr const char* question = "选择批量操作方式：\r\n\r\n选择[是]操作本报表中的所有品种，选择[否]仅操作本屏品种";
    return ShowMessageBox(table.m_hWnd, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

bool CBatchOperateDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    const char* title = m_isWholeReport ? "批量操作本报表中的所有品种[%zu只]" : "批量操作本屏品种[%zu只]";
    SetWindowText(text::Format(m_isFromClipboard ? "从剪贴板监控到%zu只品种信息" : title, m_stocks.size()));
    ShowDlgItem(RemoveButton, !m_isFromClipboard);
    EnableDlgItem(RemoveButton, !m_isBlockLocked && IsUserBlockCategory(m_category, m_block));
    PrepareList({ { "品种代码", CodeWidth }, { "品种名称" } });
    m_list.Show(m_stocks);
    if (m_isFromClipboard) {
        OnTickAll();
        ComesUnasked(*this); // another program may have copied it
    }
    if (m_isTopmost)
        SetTopMost(true);
    return true;
}

void CBatchOperateDlg::OnRemoveFromBlock()
{
    const IndexList stocks = GetTicked(nullptr);
    if (stocks.empty() || !ConfirmRemoval(*this, "您确定从当前板块中删除这些品种吗?", stocks))
        return;

    // In one write: a block may hold thousands.
    const int block = m_category == CategoryFavorites ? FavoritesBlock
        : m_category == CategoryCondition             ? ConditionBlock
                                                      : m_block + FirstOwnBlock;
    IndexList rest = GetBlockCodes(block, INT_MAX);
    const std::set<int> removed(stocks.begin(), stocks.end());
    m_hasRemoved = std::erase_if(rest, [&](int index) { return removed.contains(index); }) > 0 && WriteBlockCodes(block, rest);
    EndDialog(IDOK);
}

// ---- Marks

BEGIN_MESSAGE_MAP(CMarkManageDlg, CTickedInstrumentsDlg)
    ON_COMMAND_RANGE(filterButtons[0], filterButtons[1], OnFilter) // the mark button's number lies between
    ON_COMMAND_RANGE(filterButtons[2], filterButtons[TextMark - 1], OnFilter)
    ON_NOTIFY(NM_DBLCLK, InstrumentList, OnDoubleClick)
END_MESSAGE_MAP()

bool CMarkManageDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    PrepareList({ { "品种代码", CodeWidth }, { "品种名称" }, { "标记", MarkWidth } });
    for (const int button : filterButtons)
        CheckDlgButton(button, BST_CHECKED);
    OnMarked();
    return true;
}

void CMarkManageDlg::OnMarked()
{
    constexpr int markColumn = 2;
    m_list.DeleteAllItems();
    for (int mark = 1; mark <= TextMark; ++mark) {
        if (!IsDlgButtonChecked(filterButtons[mark - 1]))
            continue;
        for (const int first : { 0, FirstExtendedIndex }) {
            const int end = first + g_stockTable->GetCount(first ? ExtendedCount : MainCount);
            for (int index = first; index < end; ++index) {
                const CodeRecord* code = g_stockTable->GetCodeRecord(index);
                if (code && code->mark == mark)
                    m_list.SetItemText(m_list.AddInstrument(index), markColumn, GetMarkSymbol(mark));
            }
        }
    }
}

void CMarkManageDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    if (const int row = m_list.GetSelectedRow(); row >= 0)
        OpenCodeInCurrentComView(g_stockTable->GetCodeRecord(m_list.GetIndex(row)));
}

namespace
{

const FrameCommand managesMarks(CommandManageMarks, [](CWnd& frame) { CMarkManageDlg(&frame).DoModal(); });
const TourStop marksStop(602, "marks", [](CTour& tour) { return tour.InDialog<CMarkManageDlg>(CommandManageMarks); });

bool g_watchesClipboard = false;
const bool isKept = AddSettings({ { "ClipBatch", &g_watchesClipboard } });

const LifeStep watchesClipboard(LifeStep::FrameOpened, 0, [] { WatchClipboard(GetMainWnd()); });

const FrameMessageHandler offersCopiedInstruments(WM_CLIPBOARDUPDATE, [](CWnd& frame, WPARAM, LPARAM) {
    if (!g_watchesClipboard || !frame.IsWindowEnabled()) // not over another dialog
        return 0;
    CBatchOperateDlg dialog(&frame);
    dialog.m_stocks = FindInstrumentsInText(GetClipboardText());
    dialog.m_isFromClipboard = dialog.m_isTopmost = true;
    if (!dialog.m_stocks.empty())
        dialog.DoModal();
    return 0;
});

} // namespace
