/*
 * Checks the replay of a day on an intraday chart: WM_ZST_REPLAY switches it on or off,
 * WM_ZST_REPLAYSTEP moves it, and GetMinutesShown tells how far it has come. Start shows a share,
 * makes a listening page the chart's host and begins the replay. That page notes the times the
 * chart reports and hands the replay dialog's messages on to the chart. Tests that compare with
 * the whole day show the chart and take their figures before Start, since the axis follows only
 * the minutes replayed.
 */
#include "data/ids/ChartCommands.h"
#include "data/store/history/IntradayCache.h"
#include "data/zst/ZstReplayDlg.h"
#include "tests/data/zst/ChartFixture.h"

namespace
{

using Told = std::vector<std::pair<std::uint32_t, LPARAM>>;

// As the page of one instrument: it passes the steps on, and notes what the chart tells.
class CReplayPage : public CChartPage
{
public:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // The time comes in wParam for WM_REPLAY_TIME but in lParam for WM_UNIT_NOTIFY. One list
        // holds both kinds, so their order of arrival is kept, and both still go on to the base
        // page.
        if (message == WM_REPLAY_TIME || message == WM_UNIT_NOTIFY)
            told.emplace_back(message, message == WM_REPLAY_TIME ? static_cast<LPARAM>(wParam) : lParam);
        if (message == WM_ZST_REPLAYSTEP || message == WM_ZST_ISREPLAY)
            return chart->ProcessMsg(message, wParam, lParam);
        // Sends the opposite of the present state, so the same command both starts and ends a
        // replay.
        if (message == WM_COMMAND && wParam == CommandReplay)
            return chart->ProcessMsg(WM_ZST_REPLAY, !chart->m_minutes.m_replayOn, 0);
        return CChartPage::WindowProc(message, wParam, lParam);
    }

    CZstUnit* chart = nullptr;
    Told told;
};

class Replay : public IntradayChart
{
protected:
    void Start()
    {
        ASSERT_TRUE(isConnected);
        Show(chart, IndexOf("000001", Shenzhen));
        // The listener needs its chart before it becomes the host, because it passes steps on
        // through this pointer.
        listener.chart = &chart;
        chart.Host = &listener;
        ASSERT_EQ(chart.ProcessMsg(WM_ZST_REPLAY, 1, 0), 1);
    }
    // The chart belongs to the page of the base fixture and outlives the listener, so its host is
    // set back before the listener is destroyed.
    ~Replay() override { chart.Host = &page; }
    // Returns the minutes of today alone, which is 0 while the replay is still in an earlier day.
    int Step(ZstReplayStep step)
    {
        chart.ProcessMsg(WM_ZST_REPLAYSTEP, step, 0);
        return chart.m_minutes.GetMinutesShown();
    }

    CReplayPage listener;
    CZstUnit& chart = page.AddChart(IndicatorPane);
};

TEST_F(Replay, StepsStayWithinTheDayAndTheAxisTellsNothingOfWhatComes)
{
    Show(chart, IndexOf("000001", Shenzhen));
    const double wholeRange = chart.m_layout.m_axisHalfRange;
    const int all = chart.m_minutes.m_minuteCount;
    Start();
    EXPECT_LT(chart.m_layout.m_axisHalfRange, wholeRange);
    // Only minute 0 is shown at the start, so minute 1 must give no record.
    EXPECT_EQ(chart.m_minutes.GetRecord({ 0, 1 }), nullptr);
    // Back and forward move by ten minutes and stop at the ends: back from 1 stays at 1, forward
    // gives 11, the next minute 12, back 2, and forward from the last minute changes nothing.
    const std::pair<ZstReplayStep, int> steps[] = {
        { ReplayBack, 1 }, { ReplayForward, 11 }, { ReplayNextMinute, 12 }, { ReplayBack, 2 }, { ReplayToLast, all }, { ReplayForward, all }, { ReplayToFirst, 1 },
    };
    for (const auto& [step, shown] : steps)
        EXPECT_EQ(Step(step), shown) << step;
    // Times are minutes since midnight, so the first minute is told as 570.
    EXPECT_EQ(listener.told.back(), (Told::value_type { WM_UNIT_NOTIFY, 9 * 60 + 30 })) << "the panels would run ahead";
    while (Step(ReplayNextMinute) < 120)
        continue;
    // The 120th minute has index 119, which counted from 9:30 would be 11:29. The chart has to
    // tell 690 instead, so that the panels include the last trades of the morning.
    EXPECT_EQ(listener.told.back(), (Told::value_type { WM_UNIT_NOTIFY, 11 * 60 + 30 })) << "with the trades of the close";
    chart.ProcessMsg(WM_ZST_REPLAY, 0, 0);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(), all);
    EXPECT_DOUBLE_EQ(chart.m_layout.m_axisHalfRange, wholeRange);
}

TEST_F(Replay, AnAxisThatThePricesFillGrowsWithThemAndLeavesTheDayAsItWas)
{
    g_charts.intradayAxis = FullAxis;
    Show(chart, IndexOf("000001", Shenzhen));
    const std::vector<ZstMinuteRecord> before(chart.m_minutes.m_today.begin(), chart.m_minutes.m_today.end());
    const double centre = chart.m_layout.m_axisCentre;
    Start();
    // With one minute shown its price is the whole range, so the centre lies there, give or take
    // half a cent of rounding.
    EXPECT_NEAR(chart.m_layout.m_axisCentre, before[0].price, 0.0051);
    for (int i = 0; i < 30; ++i)
        Step(ReplayNextMinute);
    chart.ProcessMsg(WM_ZST_REPLAY, 0, 0);
    EXPECT_DOUBLE_EQ(chart.m_layout.m_axisCentre, centre);
    // The averages must come out exactly as they were before the replay, or the line of the whole
    // day would be changed by having been replayed.
    for (size_t i = 0; i < before.size(); ++i)
        ASSERT_EQ(float { chart.m_minutes.m_today[i].average }, float { before[i].average }) << i;
}

TEST_F(Replay, KeepsItsPlaceThroughQuotesAndALostLink)
{
    CreateTodayIntradayFile(Shenzhen, IndexOf("000001", Shenzhen) + 1);
    Start();
    Step(ReplayForward);
    // Neither a new quote nor a repaint with the link down may move the replay from minute 11, and
    // the minutes beyond it must still be there for ReplayToLast.
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(), 11);
    const int all = chart.m_minutes.m_minuteCount;
    g_bHqConnected = 0;
    chart.ProcessMsg(WM_PAINT, 1, 0);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(), 11);
    EXPECT_EQ(Step(ReplayToLast), all);

    // Another instrument ends the replay. With the link down it has no minutes, so a new replay is
    // refused with 0.
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(IndexOf("600000", Shanghai)), 0);
    chart.ProcessMsg(WM_PAINT, 1, 0);
    EXPECT_FALSE(chart.m_minutes.m_replayOn);
    EXPECT_EQ(chart.ProcessMsg(WM_ZST_REPLAY, 1, 0), 0) << "a day without minutes";
}

TEST_F(Replay, WalksThroughEarlierDaysAndBringsThePanelsBackToToday)
{
    g_charts.today = { true, 2 };
    Start();
    // Positions count from today: two earlier days hold 480 minutes, so the very first minute is 1
    // - 480 = -479.
    EXPECT_EQ(chart.m_minutes.m_replayPos, -479);
    // Thirty steps of ten add 300 minutes to the first, 301 in all: 240 fill day 0, 61 fall on day
    // 1, and today has none.
    for (int i = 0; i < 30; ++i)
        Step(ReplayForward);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(0), 240);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(1), 61);
    EXPECT_EQ(chart.m_minutes.GetMinutesShown(), 0);
    chart.PaintPicture();
    chart.ProcessMsg(WM_ZST_REPLAY, 0, 0);
    // What remains is one date for each day entered, not one for each step, and today's date once
    // the replay ends.
    std::erase_if(listener.told, [](const auto& one) { return one.first != WM_REPLAY_TIME; });
    EXPECT_EQ(listener.told,
        (Told { { WM_REPLAY_TIME, chart.m_minutes.GetDayDate(0) }, { WM_REPLAY_TIME, chart.m_minutes.GetDayDate(1) },
            { WM_REPLAY_TIME, MadeMarketDate } }));
}

TEST_F(Replay, DialogPlaysAtItsSpeedAndClosingAfterEnterStartsNothing)
{
    Start();
    CRobot robot;
    CZstReplayDlg dialog(&listener);
    // DoModal returns only when the dialog closes, so the work inside it has to be queued
    // beforehand.
    robot.Later([&] {
        const auto play = [&] { robot.Click(*dialog.GetDlgItem(CZstReplayDlg::PlayCheck)); };
        dialog.SetDlgItemText(CZstReplayDlg::SpeedEdit, "601");
        // Queued before the click, because the refusal of 601 holds up the click until Return
        // dismisses it.
        robot.Later([&] { robot.Key(VK_RETURN); }); // the refusal
        play();
        EXPECT_EQ(dialog.GetDlgItemText(CZstReplayDlg::PlayCheck), "播放");

        dialog.SetDlgItemText(CZstReplayDlg::SpeedEdit, "1");
        play();
        // The real timer would add ticks of its own; without it exactly 1500 are counted, which at
        // speed 1 take the replay from minute 1 to 3.
        dialog.KillTimer(CZstReplayDlg::PlayTimer);
        for (int tick = 0; tick < 1500; ++tick)
            dialog.SendMessage(WM_TIMER, CZstReplayDlg::PlayTimer);
        EXPECT_EQ(chart.m_minutes.GetMinutesShown(), 3);

        dialog.OnOK();
        EXPECT_FALSE(chart.m_minutes.m_replayOn);
        // The replay command toggles, so sending it a second time after OnOK would start the
        // replay again.
        dialog.OnCancel();
    });
    dialog.DoModal();
    EXPECT_FALSE(chart.m_minutes.m_replayOn);
    // The accepted speed is kept, not the refused 601.
    EXPECT_EQ(g_zstOptions.replaySpeed, 1u);
}

} // namespace
