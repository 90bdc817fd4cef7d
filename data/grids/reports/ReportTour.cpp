/*
 * Drives the report pages and their dialogs as a user would, taking pictures on the way. One stop
 * opens the reports by command, the other starts from a stretch of days in the statistics dialog
 * and goes on to pattern matching. Each step waits for its result, and the first failure ends the
 * visit, so the order of the steps matters.
 */
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/select/WithoutTraces.h"
#include "data/frame/TourStop.h"
#include "data/grids/reports/HisView.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/grids/reports/StrengthParamDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "modules/qzvdeep/MatchDlg.h"

namespace
{

CHisView* PageInFront() { return dynamic_cast<CHisView*>(g_viewList.ActiveView()); }

// The best row has a figure in its first column of figures.
bool ShowsFigures(CTour& tour, int mode, const char* picture)
{
    constexpr int figureColumn = 2;
    // The page is looked up anew at each try, since the command may not have brought it to the
    // front yet. The row count is tested before the first row is read.
    const bool isShown = tour.WaitUntil([mode] {
        CHisView* page = PageInFront();
        return page && page->GetMode() == mode && !page->IsComputing() && page->GetReport().GetRowCount() > 0
            && HasValue(page->GetReport().GetCell(page->GetReport().GetRows().front(), figureColumn).shown.number);
    });
    // Taken after a failed wait too, so that the picture shows what was there instead.
    tour.Picture(picture);
    return isShown;
}

bool ClosePage(CTour& tour)
{
    // Waiting until no report page is in front keeps the next step from taking the old page for
    // its own.
    CloseViewByName("His");
    return tour.WaitUntil([] { return !PageInFront(); });
}

bool VisitReports(CTour& tour)
{
    const struct { int command; int mode; const char* picture; } reports[] = {
        { CommandHotBlockReport, CHisView::HotBlocks, "blocks" },
        { CommandHistoryReport, CHisView::Indicators, "indicators" },
        { CommandStrengthReport, CHisView::Strength, "strength" },
        { CommandRangeChangeReport, CHisView::Interval, "change" },
        { CommandRangeTurnoverReport, CHisView::Interval, "turnover" },
        { CommandRangeVolumeReport, CHisView::Interval, "volume" },
        { CommandRangeSwingReport, CHisView::Interval, "amplitude" },
    };
    for (const auto& report : reports) {
        tour.Command(report.command);
        if (!ShowsFigures(tour, report.mode, report.picture))
            return false;
    }
    // The dialogs are opened from the last report's page, so it is closed only after them.
    return tour.InDialog<CStrengthParamDlg>(CommandStrengthDays) && tour.InDialog<CSortIndexDlg>(CommandChangeSortIndicator)
        && ClosePage(tour);
}

bool VisitStatistics(CTour& tour)
{
    constexpr int days = 20;
    const CodeRecord* code = g_stockTable->FindCodeRecord("600000", Shanghai);
    const DayBars bars = ReadDayBars(code, days + 1);
    const auto open = [&] {
        CIntervalStatDlg dialog(&tour.frame);
        // Of the 21 bars asked for, positions 1 to 20 form the stretch; bar 0 stays in front of it
        // as the day before.
        dialog.SetRange(code, bars, 1, days, PeriodDay);
        dialog.DoModal();
    };
    const auto rankBlocks = [&](CIntervalStatDlg& dialog) {
        tour.Picture("dialog");
        // This click leads to the block report that ShowsFigures waits for once the dialog is
        // done.
        tour.robot.Click(*dialog.GetDlgItem(CIntervalStatDlg::BlocksButton));
        return true;
    };
    const auto waitForMatches = [&](CMatchDlg& dialog) { return tour.WaitUntil([&] { return dialog.IsDone(); }); };
    return tour.InDialog<CIntervalStatDlg>(open, rankBlocks) && ShowsFigures(tour, CHisView::HotBlocks, "blocks") && ClosePage(tour)
        && tour.InDialog<CMatchDlg>([&] { MatchPattern(code, bars, PeriodDay); }, waitForMatches);
}

const TourStop reportStop(400, "reports", WithoutTraces<VisitReports>);
const TourStop statisticsStop(401, "reports-of-a-stretch", WithoutTraces<VisitStatistics>);

} // namespace
