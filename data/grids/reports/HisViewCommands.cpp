// The commands of the report page.

#include "data/grids/reports/HisView.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/grids/reports/StrengthParamDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/BatchOperateDlg.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/com/ComView.h"
#include "data/pages/PageServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/ShellServices.h"

namespace
{

constexpr bool IsIn(int command, int first, int last) { return command >= first && command <= last; }

} // namespace

// ---- States

void CHisView::OnUpdateCommand(CCmdUI* ui)
{
    ui->Enable(IsEnabled(ui->m_nID));
    ui->SetCheck(IsTicked(ui->m_nID));
}

// OnAnyCommand asks this too, because keys and messages reach it without a menu item that could be
// grey.
bool CHisView::IsEnabled(int command)
{
    constexpr int mostChartPages = 3;
    switch (command) {
    // With two chart pages open a third may come, with three no more.
    case CommandOpenInNewPage: return g_viewList.GetOpenCount<CComView>() < mostChartPages;
    case CommandAddSortIndicator: return CReportAnalysisGrid::CanAddIndicator();
    case CommandRemoveSortIndicator: return CReportAnalysisGrid::CanRemoveIndicator();
    case CommandIntervalReportsTitle: return m_mode == Interval;
    case CommandAddToBlock:
    case CommandAddToFavorites:
    case CommandRemoveFromBlocks:
    case CommandBatchOperate: return m_mode != HotBlocks;
    default: return true;
    }
}

bool CHisView::IsTicked(int command)
{
    // The column sets of Interval have commands of their own: with set 1 the ticked one is
    // CommandFirstReport + 3 + 1.
    if (IsIn(command, CommandFirstReport, CommandLastReport))
        return command - CommandFirstReport == m_mode + (m_mode == Interval ? m_interval.GetColumnSet() : 0);
    if (IsIn(command, CommandFirstBlockKind, CommandLastBlockKind))
        return command - CommandFirstBlockKind == m_hotBlocks.GetReportKind();
    // The range begins one later than the commands for marks do, so removing a mark is never
    // ticked.
    if (IsIn(command, CommandRemoveMark + 1, CommandLastMark)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(GetCurrentStock());
        return code && code->mark == command - CommandRemoveMark;
    }
    if (command == CommandAutoPage)
        return m_isAutoPageOn;
    // For a command that is no category the result is empty, which equals no category, and the
    // item stays unticked.
    return m_mode != HotBlocks && GetCategoryOfCommand(command) == GetReport().GetCategory();
}

// ---- Carrying out

void CHisView::OnAnyCommand(int command)
{
    // IsEnabled is asked when the command is carried out, not when it came, since another report
    // may show after the wait.
    WhenIdle([this, command] {
        if (IsEnabled(command))
            RunCommand(command);
    });
}

// The branches are tried in order, and what none of them claims is taken for a command on the
// current row. Turning pages is confirmed only when it is switched on, as the question is skipped
// when it is already running.
void CHisView::RunCommand(int command)
{
    if (const auto list = GetCategoryOfCommand(command))
        ShowCategory(list->category, list->block);
    else if (IsIn(command, CommandFirstReport, CommandLastReport))
        RunModeCommand(command);
    else if (IsIn(command, CommandFirstBlockKind, CommandLastBlockKind))
        m_hotBlocks.OnCommand(command);
    else if (IsIn(command, CommandFirstInReport, CommandLastInReport) || command == CommandRemoveSortIndicator)
        RunReportCommand(command);
    else if (command == CommandAutoPage)
        m_isAutoPageOn = !m_isAutoPageOn && ConfirmAutoPageTurn(this);
    else if (command == CommandExport && !CheckTerminalMode())
        GetReport().RunExport(*this, "报表分析");
    else
        RunRowCommand(command);
}

void CHisView::RunModeCommand(int command)
{
    const int report = command - CommandFirstReport;
    // The user's choice replaces the load that was waiting, even if the check then refuses the
    // report.
    m_loadsUnlessAsked = false;
    // MayShow only tells the hot blocks, 0, from the rest, so it can take a number past Interval
    // as well.
    if (MayShow(report))
        SwitchMode(std::min<int>(report, Interval), std::max(0, report - Interval));
}

void CHisView::RunReportCommand(int command)
{
    // While the hot blocks show they get the command first, and the switch sees only what they
    // return false for.
    if (m_mode == HotBlocks && m_hotBlocks.OnCommand(command))
        return;
    switch (command) {
    case CommandChooseDay: return ChooseDay();
    // The steps go to the indicators by name, so they move that report's day and not that of the
    // current one.
    case CommandNextDay: return m_indicators.StepDay(true);
    case CommandPreviousDay: return m_indicators.StepDay(false);
    case CommandChangeSortIndicator: return m_indicators.ChangeIndicator();
    case CommandAddSortIndicator: return m_indicators.AddIndicator();
    case CommandRemoveSortIndicator: return m_indicators.RemoveIndicator();
    case CommandRecalculate: return GetInstrumentReport()->ReadListAgain();
    case CommandStrengthDays: return ChooseStrengthDays();
    case CommandMakeBase: return m_strength.SetBaseToCurrent();
    case CommandChooseBase: return ChooseBase();
    // The interval dialog belongs to the one report; elsewhere the command does nothing here.
    case CommandChooseInterval: return m_mode == Interval ? ChooseInterval() : void();
    case CommandOpenBlock: return m_hotBlocks.OpenSelectedBlock();
    default: return;
    }
}

void CHisView::RunRowCommand(int command)
{
    const int stock = GetCurrentStock();
    CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    // Without an instrument on the current row nothing happens, not even the batch, although it
    // works on many.
    if (!code)
        return;
    switch (command) {
    case CommandOpen:
    case CommandOpenInNewPage: OpenCurrentStock(command == CommandOpenInNewPage); break;
    case CommandOwnerBlocks: SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(stock)); break;
    case CommandAddToBlock: OpenAddToBlockDlgFor(stock); break;
    case CommandAddToFavorites: AddCodeToFavorites(stock); break;
    case CommandRemoveFromBlocks: ShowWhichBlocksDlg(stock); break;
    case CommandBatchOperate: OperateOnMany(); break;
    default:
        // The distance from CommandRemoveMark is the number of the mark, the same that IsTicked
        // compares; 0 removes it.
        if (IsIn(command, CommandRemoveMark, CommandLastMark))
            ChangeCodeMark(this, code, command - CommandRemoveMark);
    }
    GetReport().Redraw();
}

// ---- Dialogs

void CHisView::ChooseDay()
{
    CSelectIntervalDlg dialog(this);
    dialog.m_start = m_indicators.GetDate();
    if (dialog.DoModal() == IDOK)
        m_indicators.ChooseDay(dialog.m_start);
}

void CHisView::ChooseInterval()
{
    CSelectIntervalDlg dialog(this);
    dialog.m_isSingle = false;
    // The range belongs to the class, not to m_interval, so ShowInterval and this dialog work on
    // the same one.
    dialog.m_start = CIntervalReportGrid::GetDateRange().start;
    dialog.m_end = CIntervalReportGrid::GetDateRange().end;
    if (dialog.DoModal() == IDOK)
        m_interval.SetDateRange({ dialog.m_start, dialog.m_end });
}

void CHisView::ChooseBase()
{
    CSelectInstrumentDlg dialog(this);
    dialog.m_mode = CSelectInstrumentDlg::BaseInstrument;
    dialog.m_isSingle = true;
    dialog.m_offersExtended = false;
    // OK can come with nothing chosen, and an empty list has no front().
    if (dialog.DoModal() == IDOK && !dialog.m_chosen.empty())
        m_strength.SetBase(dialog.m_chosen.front());
}

void CHisView::ChooseStrengthDays()
{
    CStrengthParamDlg dialog(this);
    // Computing takes long, so OK without a change leaves the figures alone.
    if (dialog.DoModal() == IDOK && dialog.HasChanged())
        m_strength.Recalculate();
}

void CHisView::OperateOnMany()
{
    // Read before the dialog opens, so that the same list is shown again afterwards.
    const CategoryChoice list = GetReport().GetCategory();
    CBatchOperateDlg dialog(this);
    dialog.m_isWholeReport = CBatchOperateDlg::AskForAllRows(*this);
    // Either all rows of the report or those on the visible page, as the user has just answered.
    dialog.m_stocks = dialog.m_isWholeReport ? GetReport().GetRows() : GetReport().GetPageItems();
    dialog.m_category = list.category;
    dialog.m_block = list.block;
    dialog.m_isBlockLocked = false;
    dialog.DoModal();
    // Asked whatever way the dialog was closed, since it may have removed members before. Showing
    // the list it already has makes the report read it again, without those.
    if (dialog.m_hasRemoved)
        ShowCategory(list.category, list.block);
}
