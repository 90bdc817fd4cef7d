// The stops of the tour in the intraday chart.

#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/ViewList.h"
#include "data/pages/com/ComView.h"
#include "data/pages/ChartStates.h"
#include "data/zst/ZstReplayDlg.h"
#include "data/zst/ZstStatDlg.h"
#include "data/zst/ZstUnit.h"
#include "platform/ui/Menu.h"

namespace
{

constexpr int order = 44;

// Looks at the active page afresh on each call, and gives null if it is no CComView or its first
// unit is no intraday chart.
CZstUnit* GetChart()
{
    const auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    return page ? dynamic_cast<CZstUnit*>(page->GetUnit(0)) : nullptr;
}

// With the day before, so that there is something to see at any hour.
class CTwoDays
{
public:
    // m_before is copied before the commands below change the number of days, so the destructor
    // can put it back.
    explicit CTwoDays(CTour& tour) : m_tour(tour), m_before(g_charts.today)
    {
        tour.Find("600000");
        tour.Command(CommandShowIntraday);
        tour.Command(CommandFirstDayCount + 1);
        // Ready data alone is not enough: the first record of the earlier day must be there too.
        // If the wait fails, chart stays null, and a stop has to test it before calling At.
        if (tour.WaitUntil([] { return GetChart() && GetChart()->m_minutes.m_dataReady && GetChart()->m_minutes.GetRecord({ 0, 0 }); }))
            chart = GetChart();
    }
    // Runs on each way out of a stop, failures included. An offset of 0 is sent when several days
    // were not switched on before.
    ~CTwoDays() { m_tour.Command(CommandFirstDayCount + (m_before.isOn ? m_before.days : 0)); }

    CPoint At(int record, int y) const
    {
        return chart->Rect.TopLeft() + CPoint { chart->m_layout.RecordToX(record, 0), y };
    } // in the earlier day

    CZstUnit* chart = nullptr;

private:
    CTour& m_tour;
    MultiDay m_before;
};

const TourStop replayStop(order, "intraday-replay", [](CTour& tour) {
    const CTwoDays days(tour);
    // The forward button is clicked 15 times, and more than 15 minutes must then be shown, so a
    // click has to move further than one minute on average. After that, playing alone must add to
    // them.
    const bool hasStepped = days.chart && tour.InDialog<CZstReplayDlg>(CommandReplay, [&](CZstReplayDlg& dialog) {
        constexpr int leaps = 15;
        for (int i = 0; i < leaps; ++i)
            tour.robot.Click(*dialog.GetDlgItem(CZstReplayDlg::ForwardButton));
        const int stepped = days.chart->m_minutes.GetMinutesShown(0);
        tour.robot.Click(*dialog.GetDlgItem(CZstReplayDlg::PlayCheck));
        return stepped > leaps && tour.WaitUntil([&] { return days.chart->m_minutes.GetMinutesShown(0) > stepped; });
    });
    // Looked at after the dialog is done: the chart must have left the replay.
    return hasStepped && !days.chart->m_minutes.m_replayOn;
});

bool VisitTabs(CTour& tour, CZstStatDlg& dialog)
{
    // Pictures taken earlier could show only part of the interval.
    if (!tour.WaitUntil([&] { return dialog.IsComplete(); }))
        return false;
    auto& tabs = static_cast<CTabCtrl&>(*dialog.GetDlgItem(CZstStatDlg::Tabs));
    const auto choose = [&](int tab) {
        CRect rect;
        tabs.GetItemRect(tab, &rect);
        // A real click is needed, since choosing the tab with SetCurSel would send no notice and
        // the dialog would not switch.
        tour.robot.Click(tabs, rect.CenterPoint());
    };
    choose(CZstStatDlg::BigOrdersTab);
    tour.Picture("big");
    choose(CZstStatDlg::LevelsTab);
    tour.Picture("levels");
    choose(CZstStatDlg::FiguresTab);
    return dialog.GetStats().m_volume > 0;
}

const TourStop statisticsStop(order, "intraday-statistics", [](CTour& tour) {
    const CTwoDays days(tour);
    if (!days.chart)
        return false;
    CWnd& page = *days.chart->Host;
    // The drag runs from record 10 to record 100 of the earlier day, 40 pixels inside the price
    // area at top and bottom.
    const CPoint from = days.At(10, days.chart->m_layout.m_priceTop + 40), to = days.At(100, days.chart->m_layout.m_priceBottom - 40);
    const auto dragAndChoose = [&] {
        tour.robot.Press(page, from, VK_RBUTTON);
        tour.robot.MoveTo(page, to);
        // Queued before the button is released, because the menu that opens then holds up the call
        // to Release until something is chosen.
        tour.robot.Later([&] {
            tour.robot.Key(VK_DOWN);
            tour.robot.Key(VK_RETURN);
        });
        tour.robot.Release(page, to, VK_RBUTTON);
    };
    return tour.InDialog<CZstStatDlg>(dragAndChoose, [&](CZstStatDlg& dialog) { return VisitTabs(tour, dialog); });
});

// The news are of the day for which the market was made; later the chart has none.
const TourStop newsStop(order, "intraday-news", [](CTour& tour) {
    const CTwoDays days(tour);
    if (!days.chart)
        return false;
    tour.robot.Key(VK_LEFT, CRobot::Shift);
    tour.Picture();
    const auto& areas = days.chart->m_hotAreas.All();
    // An area may have no tip function, so that is tested before the call.
    const auto latest =
        std::ranges::find_if(areas, [](const ZstHotArea& area) { return area.tip && area.tip().starts_with("实时信息地雷"); });
    // A chart without news passes. Otherwise the cursor must stand within the width of the news
    // mark; its height is not compared, as the mark's own top is put in.
    const bool isAtNews = latest == areas.end() || latest->rect.PtInRect({ days.chart->m_cursor.at.x, latest->rect.top });
    if (days.chart->m_cursor.isShown)
        tour.robot.Key(VK_ESCAPE);
    return isAtNews;
});

const TourStop menuStop(order, "intraday-menu", [](CTour& tour) {
    const CTwoDays days(tour);
    if (!days.chart)
        return false;
    bool wasOpen = false;
    // Queued ahead of the click, which does not return while the menu is open. EndTracking closes
    // the menu and lets the click finish.
    tour.robot.Later([&] {
        wasOpen = CMenu::IsTracking();
        tour.Picture();
        CMenu::EndTracking();
    });
    tour.robot.Click(*days.chart->Host, days.At(60, days.chart->m_layout.m_priceTop + 40), VK_RBUTTON);
    // The queued step writes to wasOpen by reference, so it gets its turn before the value is read
    // and goes out of scope.
    tour.robot.Rest();
    return wasOpen;
});

} // namespace
