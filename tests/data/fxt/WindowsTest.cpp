// The windows of the K-line chart: the figures at the cursor and a past day.

#include "data/bridge/ModuleCallbacks.h"
#include "data/fxt/CursorDataDlg.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"
#include "tests/data/fxt/ChartFixture.h"

namespace
{

// Gives each test a page with one K-line chart, and a robot that can act while a window is open.
// The chart starts on 000001 without a cursor: the first VK_LEFT puts it on the newest bar and
// further ones step back, so three presses end at FromEnd(2). The bars expected below rest on this
// count.
class KlineWindows : public KlineChart
{
protected:
    KlineWindows() { page.Show(chart, g_stockTable->GetCodeIndex("000001", 0)); }

    void Key(int key, int times = 1)
    {
        for (int i = 0; i < times; ++i)
            chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
    // Without a data window it gives "closed", so a comparison fails with a readable text and no
    // null pointer is followed.
    std::string Shown(int control) const { return chart.GetDataWindow() ? chart.GetDataWindow()->GetDlgItemText(control) : "closed"; }
    // Counts back from the newest bar, which is 0: of 100 bars FromEnd(2) is index 97. Nothing
    // checks the range, so the count must stay below the number of bars.
    const DayRecord& FromEnd(int bars) const { return chart.Bars()[static_cast<size_t>(chart.m_bars.GetCount() - 1 - bars)]; }

    // The new shares that it gave within the chart's bars
    std::optional<GbbqRecord> ShowShareWithBonus()
    {
        page.Show(chart, g_stockTable->GetCodeIndex("000541", 0));
        for (const GbbqRecord& event : g_stockTable->GetCapitalChanges(chart.Code, true, 500)) {
            // The event must be later than the first bar, because the tests also read the bar just
            // before it.
            if (event.category == GbbqExRights && event.bonusShares > 0 && event.date > chart.Bars()[0].date)
                return event;
        }
        return {};
    }

    // False when none opened.
    bool InDayWindow(const std::function<void()>& open, const std::function<void(CUnitTabDlg&)>& work)
    {
        // The work is queued before open() is called, since open() may not return until the window
        // is closed. The queued work finds the window by its type, uses it and cancels it. If
        // another window is active, the work is skipped and the result stays false.
        bool wasOpen = false;
        robot.Later([&] {
            auto* window = dynamic_cast<CUnitTabDlg*>(CWnd::GetActiveWindow());
            wasOpen = window != nullptr;
            if (!window)
                return;
            work(*window);
            window->OnCancel();
        });
        open();
        // The queued work refers to locals of this call, so it has to run before the return, even
        // if open() came back without showing a window.
        robot.Rest();
        return wasOpen;
    }

    CChartPage page;
    // Refers into the page, so the page must be declared first: members are initialised in the
    // order of their declaration.
    CTestChart& chart = page.AddChart();
    CRobot robot;
};

std::string Price(float value) { return text::Format("%.2f", value); }

} // namespace

TEST_F(KlineWindows, TheFiguresAreThoseOfTheBarAtTheCursor)
{
    Key(VK_LEFT, 3);
    const DayRecord bar = FromEnd(2), before = FromEnd(3);
    EXPECT_EQ(Shown(CCursorDataDlg::HighText), Price(bar.high));
    EXPECT_EQ(Shown(CCursorDataDlg::CloseText), Price(bar.close));
    EXPECT_EQ(Shown(CCursorDataDlg::ValueText), text::Format("%.3f", +bar.close));
    EXPECT_EQ(Shown(CCursorDataDlg::VolumeText), std::to_string(bar.volume / 100));
    EXPECT_TRUE(Shown(CCursorDataDlg::ChangeText).starts_with(Price(bar.close - before.close) + "("));
    EXPECT_EQ(Shown(CCursorDataDlg::TurnoverLabel), "换手率");

    // The value follows the mouse within one bar.
    for (const int y : { 100, 200 }) {
        // Only y differs between the moves, so the bar stays the same while the value must change
        // with the height.
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(300, y));
        EXPECT_NEAR(text::ToDouble(Shown(CCursorDataDlg::ValueText)), chart.m_layout.YToValue(0, y), 0.001);
    }

    page.Show(chart, g_stockTable->GetCodeIndex("999999", 1));
    EXPECT_EQ(Shown(CCursorDataDlg::CloseText), Price(FromEnd(0).close));
    EXPECT_EQ(Shown(CCursorDataDlg::TurnoverLabel) + Shown(CCursorDataDlg::SharesLabel), "");

    chart.GetDataWindow()->SendMessage(WM_CLOSE);
    robot.Rest();
    EXPECT_EQ(chart.GetDataWindow(), nullptr);
    g_settings.klineInfoWindow = false;
    Key(VK_LEFT);
    EXPECT_EQ(chart.GetDataWindow(), nullptr);
}

TEST_F(KlineWindows, TheFiguresGoWithTheCross)
{
    // The chart is still weekly in the second round. VK_LEFT must open the window again there, or
    // its closing could not be tested.
    for (const int command : { WM_UNIT_SETPERIOD, WM_UNIT_RIGHTSMODE }) {
        Key(VK_LEFT, 3);
        ASSERT_NE(chart.GetDataWindow(), nullptr);
        chart.ProcessMsg(static_cast<std::uint32_t>(command), PeriodWeek, 0);
        EXPECT_EQ(chart.GetDataWindow(), nullptr) << command;
    }
}

TEST_F(KlineWindows, TheFiguresComeBackWhereTheyWereLeft)
{
    CRect main;
    page.GetTopLevelParent()->GetWindowRect(&main);
    // A place inside the main window is kept. One at 4000, 4000 is out of reach and gives way to
    // the usual place, 600 right of and 500 below the main window's corner.
    const CPoint near = main.TopLeft() + CPoint(5, 5), usual = main.TopLeft() + CPoint(600, 500);
    for (const auto& [left, expected] : { std::pair(near, near), std::pair(CPoint(4000, 4000), usual) }) {
        Key(VK_LEFT);
        chart.GetDataWindow()->MoveWindow(CRect(left, CSize(160, 220)));
        Key(VK_ESCAPE);
        Key(VK_LEFT);
        EXPECT_EQ(chart.GetDataWindow()->GetNormalRect().TopLeft(), expected);
    }
    const CRect screen = GetWorkArea(&page);
    page.GetTopLevelParent()->MoveWindow(screen);
    // The open window goes first, so that the next one is opened from the settings written here.
    // They leave only 50 to the right edge and 70 to the bottom, so the window has to be moved
    // back until both bottom right corners meet.
    Key(VK_ESCAPE);
    g_settings.infoWindowX = screen.right - 50;
    g_settings.infoWindowY = screen.bottom - 70;
    Key(VK_LEFT);
    EXPECT_EQ(chart.GetDataWindow()->GetNormalRect().BottomRight(), screen.BottomRight());
}

TEST_F(KlineWindows, EnterOpensTheDayAndPageKeysStepThroughTheChart)
{
    Key(VK_LEFT);
    chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(chart.m_layout.XOfBar(chart.m_bars.GetCount() - 2), 100));
    // A dividend was paid before the other day: its changes count from less than the last close.
    const float afterDividend = FromEnd(3).close * 0.9f;
    std::vector<ZstMinuteRecord> minutes(IntradayBlockSize / sizeof(ZstMinuteRecord), { .price = FromEnd(2).close });
    // The previous close travels as the bit pattern of the float in an integer argument. Nothing
    // is rounded on the way, which allows the exact comparison with afterDividend below. With a
    // close of 10.00 at FromEnd(3) it is 9.00.
    WriteIntradayCache(chart.Code, FromEnd(2).date, std::bit_cast<std::int32_t>(afterDividend),
        { reinterpret_cast<const char*>(minutes.data()), IntradayBlockSize });
    EXPECT_TRUE(InDayWindow([&] { Key(VK_RETURN); },
        [&](CUnitTabDlg& window) {
            // Being a reference, it shows the new day after each step of the page keys.
            const RecalledBar& recalled = window.GetUnit(CUnitTabDlg::ChartSlot)->UnitTable->recalledBar;
            EXPECT_EQ(window.GetDate(), +FromEnd(1).date);
            EXPECT_EQ(+recalled.previousClose, +FromEnd(2).close);
            robot.Key(VK_PRIOR);
            EXPECT_EQ(window.GetUnit(CUnitTabDlg::ChartSlot)->Value, +FromEnd(2).date);
            EXPECT_EQ(+recalled.bar.high, +FromEnd(2).high);
            EXPECT_EQ(+recalled.previousClose, afterDividend);
            // The title has the day of the month with two digits: 20260105 gives "05日 星期".
            EXPECT_NE(window.GetWindowText().find(text::Format("%02d日 星期", FromEnd(2).date % 100)), std::string::npos);
            // From FromEnd(2) two steps reach the newest bar. The third has nowhere to go and must
            // leave the window there.
            for (int i = 0; i < 3; ++i)
                robot.Key(VK_NEXT);
            EXPECT_EQ(window.GetDate(), +FromEnd(0).date);

            robot.Key('0', CRobot::Alt);
            robot.Rest();
            EXPECT_TRUE(g_charts.past.isOn && g_charts.past.days == 9);
            EXPECT_FALSE(g_charts.today.isOn);
        }));

    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodWeek, 0);
    Key(VK_LEFT);
    // A weekly bar is no single day, so Enter opens nothing.
    EXPECT_FALSE(InDayWindow([&] { Key(VK_RETURN); }, [](CUnitTabDlg&) {}));
}

TEST_F(KlineWindows, TheDayKeepsItsTabAndItsBorderWithinLimits)
{
    const auto open = [&] { page.SendMessage(WM_COMMAND, CommandHistoryRecall); };
    EXPECT_TRUE(InDayWindow(open, [&](CUnitTabDlg& window) {
        const int right = window.GetClientRect().right;
        for (const auto& [to, width] : { std::pair(10, 320), std::pair(right - 5, 178) }) {
            // The grip is worked out anew for each drag, since the first one has moved the border.
            // Dragged nearly to the left edge the panel stops at 320, and at 5 from the right edge
            // it still keeps 178.
            robot.Drag(window, { right - g_settings.historyPanelWidth, 100 }, { to, 100 });
            EXPECT_EQ(window.GetUnit(CUnitTabDlg::DetailSlot)->Rect.Width(), width);
        }
        robot.Key(VK_ADD);
        const CUnit& ofDay = *window.GetUnit(CUnitTabDlg::ChartSlot);
        const int pane = ofDay.Style;
        robot.Type("/");
        EXPECT_EQ(ofDay.Style, pane + 1);
        robot.Type("*");
        EXPECT_EQ(ofDay.Style, pane);
    }));

    const PageServices services = g_pageServices;
    std::string told;
    g_pageServices.askExport = [](CWnd*, std::string_view, ExportChoice&, bool) { return true; };
    // The comma operator stores the text first and then returns IDOK. The lambda holds a reference
    // to the local told, so it must be removed before the test ends.
    g_shell.messageBox = [&](HWND, std::string_view shown, std::uint32_t, std::string_view) { return told = shown, int(IDOK); };
    EXPECT_TRUE(InDayWindow(open, [&](CUnitTabDlg& window) {
        // The tab in which the first window was left is there again in the second.
        EXPECT_EQ(window.GetUnit(CUnitTabDlg::DetailSlot)->Style, FSB_SMALL);
        window.SendMessage(WM_COMMAND, CommandExport);
        window.SetDetailTab(CUnitTabDlg::TradesTab);
    }));
    EXPECT_EQ(told, "仅分时成交明细能导出文本数据!");
    g_shell.messageBox = nullptr;
    g_pageServices = services;
}

TEST_F(KlineWindows, StatisticsAreOfTheMarksTheBandOrAllThatShows)
{
    // Works like InDayWindow, but reads the count and the closing price before it cancels the
    // dialog. If none opens, the result is empty and the searches in expect fail.
    const auto endsOf = [&](const std::function<void()>& open) {
        std::string ends;
        robot.Later([&] {
            if (auto* dialog = dynamic_cast<CIntervalStatDlg*>(CWnd::GetActiveWindow())) {
                ends = dialog->GetDlgItemText(CIntervalStatDlg::CountText) + " " + dialog->GetDlgItemText(CIntervalStatDlg::CloseEdit);
                dialog->OnCancel();
            }
        });
        open();
        robot.Rest();
        return ends;
    };
    const auto expect = [&](const std::string& ends, int count, int last) {
        EXPECT_NE(ends.find(std::to_string(count)), ends.npos) << ends;
        EXPECT_NE(ends.find(Price(chart.Bars()[static_cast<size_t>(last)].close)), ends.npos) << ends;
    };
    Key(VK_LEFT, 3);
    Key(VK_SPACE);
    Key(VK_LEFT, 26);
    // Twenty-six steps after the first mark span 27 bars with both ends counted. The first mark is
    // the later bar, index count - 3, so the marks must be put in order of time.
    expect(endsOf([&] { Key(VK_SPACE); }), 27, chart.m_bars.GetCount() - 3);
    expect(endsOf([&] { page.SendMessage(WM_COMMAND, CommandRangeStatistics); }), chart.m_layout.m_barsShown, chart.m_layout.m_lastBar);

    const int from = chart.m_layout.XToBar(200), to = chart.m_layout.XToBar(600), shown = chart.m_layout.m_barsShown;
    chart.ProcessMsg(WM_RBUTTONDOWN, 0, MAKELPARAM(600, 100));
    chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(200, 200));
    // Releasing the button opens a menu that would hold up the test, so its end is queued
    // beforehand.
    robot.Later(CMenu::EndTracking);
    chart.ProcessMsg(WM_RBUTTONUP, 0, MAKELPARAM(200, 200));
    EXPECT_EQ(chart.m_layout.m_barsShown, shown);
    expect(endsOf([&] { page.SendMessage(WM_COMMAND, CommandSelectionStatistics); }), to - from + 1, to);
}

// On request volumes are adjusted with the prices: 10 shares count as the 15 that they have become. No more were turned over for that.
TEST_F(KlineWindows, AdjustedVolumesLeaveTheTurnoverAsItWas)
{
    const std::optional<GbbqRecord> bonus = ShowShareWithBonus();
    ASSERT_TRUE(bonus);
    const int before = chart.m_layout.FindBarByDate(bonus->date) - 1;
    BarTextRecord plain, adjusted;
    ASSERT_TRUE(chart.m_bars.FormatBarValues(before, plain));
    const auto sumOverAll = [&] {
        std::string turnover;
        robot.Later([&] {
            if (auto* dialog = dynamic_cast<CIntervalStatDlg*>(CWnd::GetActiveWindow())) {
                turnover = dialog->GetDlgItemText(CIntervalStatDlg::TurnoverEdit);
                dialog->OnCancel();
            }
        });
        chart.m_layout.m_firstBar = 1;
        chart.ProcessMsg(WM_UNIT_RANGESTAT, 1, 0);
        return turnover;
    };
    const std::string sum = sumOverAll();
    // An empty sum would mean that no dialog opened, and the later comparison could then pass with
    // two empty texts.
    EXPECT_FALSE(sum.empty());
    g_formulas->RegisterCallBackFunc(OnModuleDataRequest, nullptr, nullptr);
    const std::string file = g_strUserPath + "turnover.txt";
    // Under adjustment the line stays the same only if volume and capital are scaled alike: 10 of
    // 100 and 15 of 150 are both 0.1.
    ASSERT_TRUE(files::Replace(file, "[TURNOVER]\nformula=\n    X:VOL/CAPITAL;\n"));
    ASSERT_EQ(g_formulas->ImportFormulas(file, {}).added, 1);
    chart.m_panes.TouchPane(2);
    chart.ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(g_formulas->GetIndexNo(IndicatorFormula, "TURNOVER")), 0);
    // Gives a copy, so the line kept here survives the recalculations that follow.
    const auto computed = [&] { return chart.m_layout.m_panes[2].series.at(0)->lines.at(0); };
    const std::vector<float> line = computed();
    ASSERT_GT(line[0], 0);

    g_state.adjustment.volumes = true;
    g_state.adjustment.mode = 1;
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
    ASSERT_TRUE(chart.m_bars.FormatBarValues(before, adjusted));
    EXPECT_NE(adjusted.volume, plain.volume);
    EXPECT_EQ(adjusted.turnover, plain.turnover);
    EXPECT_EQ(sumOverAll(), sum);
    for (const int mode : { AdjustForward, AdjustBackward }) {
        g_state.adjustment.mode = mode;
        chart.ProcessMsg(WM_UNIT_RIGHTSMODE, static_cast<WPARAM>(mode), 0);
        for (size_t i = 0; i < chart.Bars().size(); ++i)
            EXPECT_NEAR(computed()[i], line[i], 1e-4f * line[i]) << chart.Bars()[i].date << " mode " << mode;
    }

    // A bar of a rise or fall has the turnover of all its days.
    g_state.adjustment = {};
    chart.SetKlineStyle(1);
    const int bar = chart.m_bars.GetCount() / 2;
    const DayRecord& days = chart.Bars()[static_cast<size_t>(bar)];
    const float floating = g_stockTable->GetShareCapitalAt(chart.Code, days.date).floating;
    ASSERT_TRUE(chart.m_bars.FormatBarValues(bar, plain));
    // Capital is counted in units of 10000 shares, so dividing by 100 times its number gives
    // percent: 5000000 shares of 10000 units are 5.00.
    EXPECT_NEAR(text::ToDouble(plain.turnover), days.volume / (100.0 * static_cast<double>(floating)), 0.006);
}

TEST_F(KlineWindows, NewSharesAreNoFallOfTheirDay)
{
    const std::optional<GbbqRecord> bonus = ShowShareWithBonus();
    ASSERT_TRUE(bonus);
    const int bar = chart.m_layout.FindBarByDate(bonus->date);
    DayRecord day = chart.m_bars.GetBar(bar), before = chart.m_bars.GetBar(bar - 1);
    // Dividend and new shares are stated for ten old ones. A close of 11.00 with a dividend of 1
    // and 5 new shares gives (11 - 0.1) / 1.5, about 7.27.
    const double reference = (before.close - bonus->dividend / 10.0) / (1 + bonus->bonusShares / 10.0);
    const auto getChange = [this](int of) {
        BarTextRecord texts;
        return chart.m_bars.FormatBarValues(of, texts) ? text::ToDouble(texts.change) : 0;
    };
    EXPECT_NEAR(getChange(bar), day.close - reference, 0.011);
    EXPECT_NEAR(chart.m_bars.GetTradedDay(day).previousClose, reference, 0.006);

    // The adjustment from or to a date leaves the events on its other side.
    g_state.adjustment.mode = AdjustForwardToDate;
    // The event lies once on each side of the start date. The number before it need not be a
    // calendar day, as 20260600 still sorts before 20260601.
    for (const int date : { bonus->date - 1, bonus->date + 1 }) {
        g_state.adjustment.startDate = date;
        chart.ProcessMsg(WM_UNIT_RIGHTSMODE, AdjustForwardToDate, 0);
        EXPECT_NEAR(getChange(bar), day.close - reference, 0.011) << date;
    }
    g_state.adjustment = {};

    before.dateWord = MakeMinuteDate(before.date);
    day.dateWord = MakeMinuteDate(day.date);
    before.minute = day.minute = 630;
    chart.m_bars.SetPeriod(Period60Minutes);
    // The second bar is the first of the new day and is measured from the reference. The third
    // follows a bar of its own day with the same close, so its change is 0.
    chart.m_bars.ShowBars({ before, day, day });
    EXPECT_NEAR(getChange(1), day.close - reference, 0.011);
    EXPECT_EQ(getChange(2), 0);
}

TEST_F(KlineWindows, OwnValuesBelowZeroHaveAChangeButNoPercentage)
{
    chart.IsExtern = true;
    DayRecord before = chart.m_bars.GetBar(0), day = chart.m_bars.GetBar(1);
    day.open = day.low = 0.2f;
    day.high = day.close = 0.3f;
    // From -0.5 to 0.3 the change is 0.80. A base of zero or less gives no meaningful rate, so the
    // percentage stays "--".
    for (const auto& [close, change] : { std::pair(-0.5f, "0.80"), { 0.0f, "0.30" } }) {
        before.open = before.high = before.low = before.close = close;
        chart.m_bars.ShowBars({ before, day });
        BarTextRecord texts;
        ASSERT_TRUE(chart.m_bars.FormatBarValues(1, texts));
        EXPECT_EQ(texts.change, change);
        EXPECT_EQ(texts.changePercent, "--");
    }
}

TEST_F(KlineWindows, TheFiguresOfTodayFollowTheTrades)
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    // Stores the quote in the table before the push message, which names only the instrument. The
    // price counts as the day's high too, as fits a test whose trades go upwards.
    const auto trade = [&](float price) {
        quote.last = quote.high = price;
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(chart.StockIndex), 0);
    };
    quote.prevClose = quote.open = quote.low = FromEnd(1).close;
    trade(quote.prevClose * 1.02f);
    Key(VK_LEFT);
    EXPECT_TRUE(InDayWindow([&] { Key(VK_RETURN); },
        [&](CUnitTabDlg& window) {
            const RecalledBar& recalled = window.GetUnit(CUnitTabDlg::ChartSlot)->UnitTable->recalledBar;
            for (const bool isMovedAway : { false, true }) { // by backward adjustment, with which the chart's own bar stays
                chart.m_isMovedAway = isMovedAway;
                quote.volume += 500;
                trade(quote.last + 0.01f);
                EXPECT_EQ(+recalled.bar.close, quote.last);
                // Quotes count lots and bars count single shares, hence the factor 100.
                EXPECT_EQ(recalled.bar.volume, quote.volume * 100u);
            }
            EXPECT_EQ(+recalled.previousClose, quote.prevClose);
            robot.Key(VK_PRIOR);
            // A trade that comes in while a past day is shown must leave that day's figures alone.
            trade(quote.prevClose * 1.04f);
            EXPECT_EQ(+recalled.bar.close, +FromEnd(1).close);
        }));
}

// Over the volume of the week's first days the new shares alone would make a smaller rate.
TEST_F(KlineWindows, AWeekWithABonusIssueTurnsOverWhatItsDaysDo)
{
    page.Show(chart, g_stockTable->GetCodeIndex("000541", 0));
    const std::vector<DayRecord> days = chart.Bars();
    const auto changes = g_stockTable->GetCapitalChanges(chart.Code);
    const auto bonus = std::ranges::find_if(
        changes, [&](const GbbqRecord& change) { return change.category == GbbqRightsListed && change.date > days[5].date; });
    ASSERT_NE(bonus, changes.end());
    for (const int period : { PeriodWeek, PeriodMonth }) {
        chart.SetPeriod(period);
        const auto isBefore = [&](const DayRecord& one) { return one.date < bonus->date; };
        // Bars bear the date of their last day, so the number of bars dated before the event is
        // the index of the bar that holds it. With weeks ending on the 5th, 12th and 19th and an
        // event on the 10th that is 1.
        const int bar = static_cast<int>(std::ranges::count_if(chart.Bars(), isBefore));
        ASSERT_GT(bar, 0);
        const int last = chart.Bars()[static_cast<size_t>(bar)].date, before = chart.Bars()[static_cast<size_t>(bar) - 1].date;
        double turnover = 0;
        // Each day is divided by the shares that could be traded on it: the old number before the
        // event, the new one from its date on.
        for (const DayRecord& day : days) {
            if (day.date > before && day.date <= last)
                turnover += day.volume / static_cast<double>(day.date < bonus->date ? bonus->floatBefore : bonus->floatAfter) / 100;
        }
        BarTextRecord texts;
        ASSERT_TRUE(chart.m_bars.FormatBarValues(bar, texts));
        EXPECT_NEAR(text::ToDouble(texts.turnover), turnover, 0.006) << period;

        // The day file is taken away to force the estimate, which may be off by one percent of the
        // value. It is written back for the next period.
        const std::string path = GetDayFileName(Shenzhen, "000541"), file = files::Read(path).value_or("");
        files::Delete(path);
        ASSERT_TRUE(chart.m_bars.FormatBarValues(bar, texts));
        EXPECT_NEAR(text::ToDouble(texts.turnover), turnover, 0.01 * turnover) << "estimated without the days";
        ASSERT_TRUE(files::Replace(path, file));
    }
}

TEST_F(KlineWindows, AHongKongShareTurnsOverItsIssuedShares)
{
    LoadExtendedMarkets();
    const int index = g_stockTable->GetCodeIndex("00001", 31);
    CodeRecord* code = RecordOf(index);
    ASSERT_TRUE(code);
    page.Show(chart, index);
    ASSERT_GT(chart.m_bars.GetCount(), 2);
    code->floatShares = code->finance.hShares = 0;
    Key(VK_LEFT, 2);
    EXPECT_EQ(Shown(CCursorDataDlg::TurnoverText), "--");
    // Twenty times the day's volume, in units of 10000 shares, makes the turnover one twentieth or
    // 5%. The next VK_LEFT moves from FromEnd(1) to this bar.
    code->finance.hShares = static_cast<float>(FromEnd(2).volume) * 20 / 10000;
    Key(VK_LEFT);
    EXPECT_EQ(Shown(CCursorDataDlg::TurnoverText), "5.00%");
}
