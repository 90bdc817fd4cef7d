// The stops of the tour at the K-line chart.

#include "data/frame/TourStop.h"
#include "data/fxt/CursorDataDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/com/ComView.h"

namespace
{

constexpr int order = 30;

// Null when the active view is of another kind, so it also serves as a condition for WaitUntil.
CComView* Page() { return dynamic_cast<CComView*>(g_viewList.ActiveView()); }
// Looked up anew at each call and not kept, since the page can change while a stop waits.
CFxtUnit* Chart() { return Page() ? dynamic_cast<CFxtUnit*>(Page()->GetUnit(0)) : nullptr; }

bool WaitForBars(CTour& tour, int period)
{
    // The period is tested along with the bars, because a chart that still shows another period
    // may have bars too.
    return tour.WaitUntil([period] { return Chart() && Chart()->GetPeriod() == period && Chart()->GetLayout().m_barsShown > 0; })
        && tour.robot.Rest();
}

bool ShowDays(CTour& tour)
{
    // Every stop begins here, so each starts from the same instrument and day bars whatever the
    // one before left open.
    OpenCodeInComView(g_stockTable->FindCodeRecordAnyMarket("600000"));
    if (!tour.WaitUntil(Page))
        return false;
    tour.Find("96");
    return WaitForBars(tour, PeriodDay);
}

const TourStop cursorStop(order, "kline-cursor", [](CTour& tour) {
    if (!ShowDays(tour))
        return false;
    for (int i = 0; i < 12; ++i)
        tour.robot.Key(VK_LEFT);
    tour.robot.Rest();
    // The window is read before Escape closes it. The stop passes only if it showed a close and
    // then went away.
    const CCursorDataDlg* window = Chart()->GetDataWindow();
    const bool isShown = window && !window->GetDlgItemText(CCursorDataDlg::CloseText).empty();
    tour.Picture();
    tour.robot.Key(VK_ESCAPE);
    return isShown && tour.WaitUntil([] { return Chart() && !Chart()->GetDataWindow(); });
});

const TourStop dayStop(order, "kline-day", [](CTour& tour) {
    if (!ShowDays(tour))
        return false;
    for (int i = 0; i < 3; ++i)
        tour.robot.Key(VK_LEFT);
    const bool isShown = tour.InDialog<CUnitTabDlg>([&tour] { tour.robot.Key(VK_RETURN); },
        [&tour](CUnitTabDlg& window) {
            // The date is noted before the key is sent, so that the check below can tell whether
            // the window went back in time.
            const int date = window.GetDate();
            tour.robot.Key(VK_PRIOR);
            // The names only label the pictures, so their order must be the one in which the plus
            // key walks through the tabs.
            for (const char* tab : { "trades", "minutes", "figures" }) {
                tour.Picture(tab);
                tour.robot.Key(VK_ADD);
            }
            // The day must be earlier and the chart inside must have recalled the same one. Both
            // are read before the window is cancelled.
            const bool isEarlier =
                window.GetDate() < date && window.GetUnit(CUnitTabDlg::ChartSlot)->UnitTable->recalledBar.bar.date == window.GetDate();
            window.OnCancel();
            return isEarlier;
        });
    Page()->SendMessage(WM_UNIT_CANCEL);
    return isShown;
});

const TourStop rangeStop(order, "kline-range", [](CTour& tour) {
    if (!ShowDays(tour))
        return false;
    tour.robot.Key(VK_LEFT);
    tour.robot.Key(VK_SPACE);
    // The first Space is sent before the jump to the other end. The second, after it, is what must
    // bring up the dialog.
    tour.robot.Key(VK_HOME);
    return tour.InDialog<CIntervalStatDlg>([&tour] { tour.robot.Key(VK_SPACE); },
        [](CIntervalStatDlg& dialog) { return !dialog.GetDlgItemText(CIntervalStatDlg::HighEdit).empty(); });
});

const TourStop scalesStop(order, "kline-scales", [](CTour& tour) {
    if (!ShowDays(tour))
        return false;
    for (const auto& [command, name] : { std::pair(CommandPercentAxis, "percent"), std::pair(CommandGoldenAxis, "golden") }) {
        tour.Command(command);
        tour.Picture(name);
    }
    // Golden is the last command of the loop, so its mode is the one expected here. It is read
    // before the plain axis is restored for later stops.
    const bool isChosen = Chart()->GetLayout().m_axisMode == GoldenScale;
    tour.Command(CommandPlainAxis);
    return tour.robot.Rest() && isChosen;
});

const TourStop periodsStop(order, "kline-periods", [](CTour& tour) {
    if (!ShowDays(tour))
        return false;
    tour.Command(CommandMultiPeriods);
    const bool isShown = tour.WaitUntil([] { return Chart() && Chart()->GetLayout().m_isCompact && Chart()->GetLayout().m_barsShown > 0; });
    tour.Picture();
    tour.robot.Key(VK_RETURN);
    // Return must lead out of the small charts again, and ShowDays then brings back the day bars.
    return isShown && tour.WaitUntil([] { return Chart() && !Chart()->GetLayout().m_isCompact; }) && ShowDays(tour);
});

} // namespace
