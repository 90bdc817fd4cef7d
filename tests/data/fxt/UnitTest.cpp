#include "tests/data/fxt/ChartFixture.h"

#include "data/charts/lines/DrawLineStore.h"
#include "data/controls/ColorScheme.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/DrawTools.h"
#include "data/panels/chips/CbUnit.h"
#include "data/panels/TickUnit.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/MineTitles.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingDates.h"
#include "platform/base/Files.h"
#include "platform/ui/Menu.h"
#include "tests/data/pages/PageFrame.h"
#include "tests/data/quote/Session.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

// What the page shows.
class CShown : public CDC
{
public:
    explicit CShown(CWnd& page)
    {
        CRobot().TakePicture(page, &m_picture);
        CreateCompatibleDC(nullptr);
        SelectObject(&m_picture);
    }
    ~CShown() override { DeleteDC(); }

private:
    CBitmap m_picture;
};

void Key(CTestChart& chart, int key, int repeat = 0) { chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), repeat); }

// A chart with the costs beside it, which hear of it through the page.
class CCostsPage : public CChartPage
{
public:
    CTestChart& chart = AddChart();
    CCbUnit& costs = Add<CCbUnit>(CB_UNIT, { 1000, 0, 1200, 800 });

    void ShowBoth(int index)
    {
        chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(costs.Rect.left, costs.Rect.bottom));
        costs.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
        Show(chart, index);
    }
    std::string Read()
    {
        CClientDC dc(this);
        CTextSheet sheet(&dc);
        costs.FillSheet(sheet);
        std::string shown;
        for (const SheetText& each : sheet.Texts())
            shown += each.text + "|";
        return shown;
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        constexpr std::uint32_t notices[] = { WM_UNIT_NOTICE3, WM_UNIT_NOTICE4, WM_UNIT_NOTICE5 };
        if (message == WM_UNIT_NOTIFY && wParam >= 3 && wParam < 6)
            costs.ProcessMsg(notices[wParam - 3], 0, 0);
        return CChartPage::WindowProc(message, wParam, lParam);
    }
};

} // namespace

TEST_F(KlineChart, ShowsTheStoresPricesBarByBar)
{
    g_state.isOffline = true; // prices are dim while a host is missed
    UseColorScheme(BuiltInSchemes[0]);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    const int index = g_stockTable->GetCodeIndex("000001", 0);
    page.Show(chart, index);
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0); // nothing lies over the bars
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    const std::vector<DayRecord> stored = g_stockTable->ReadLocalRecords(code, 10000, PeriodDay);
    ASSERT_GE(stored.size(), 100u);
    ASSERT_GE(chart.m_bars.GetCount(), static_cast<int>(stored.size()));

    const CShown shown(page);
    const CRect& plot = chart.m_layout.m_panes[0].rcPlot;
    const double scale = plot.Height() / (chart.m_layout.m_panes[0].displayTop - chart.m_layout.m_panes[0].displayBottom);
    int compared = 0;
    for (int i = 0; i < chart.m_layout.m_barsShown; ++i) {
        const size_t number = static_cast<size_t>(chart.m_layout.m_firstBar + i);
        if (number >= stored.size() || i == chart.m_layout.m_main->highestBar || i == chart.m_layout.m_main->lowestBar)
            continue;
        const DayRecord& bar = stored[number];
        const COLORREF color = g_scheme[bar.close > bar.open ? SchemeRise : bar.close < bar.open ? SchemeFallBar : SchemeLevel];
        const int x = chart.m_layout.m_middles[static_cast<size_t>(i)];
        const auto rowOf = [&](float price) {
            return static_cast<int>(plot.bottom - (static_cast<double>(price) - chart.m_layout.m_panes[0].displayBottom) * scale + 0.5);
        };
        EXPECT_EQ(shown.GetPixel(x, rowOf(bar.high)), color) << bar.date;
        EXPECT_EQ(shown.GetPixel(x, rowOf(bar.low)), color) << bar.date;
        EXPECT_NE(shown.GetPixel(x, rowOf(bar.high) - 1), color) << bar.date;
        EXPECT_NE(shown.GetPixel(x, rowOf(bar.low) + 1), color) << bar.date;
        const int half = static_cast<int>(chart.m_layout.m_barBody / 2);
        EXPECT_EQ(shown.GetPixel(x - half, rowOf(bar.close)), color) << bar.date;
        EXPECT_EQ(shown.GetPixel(x + half, rowOf(bar.open)), color) << bar.date;
        ++compared;
    }
    EXPECT_GT(compared, 80);
}

TEST_F(KlineChart, ANarrowTitleLeavesOutAveragesNotTheOverlaidInstrument)
{
    UseColorScheme(BuiltInSchemes[0]);
    constexpr int titleHeight = 16;
    CChartPage page({ 420, 400 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    ASSERT_TRUE(chart.m_panes.AddOverlay(g_stockTable->GetCodeIndex("600000", 1)));
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    const CShown shown(page);
    const CRect& pane = chart.m_layout.m_panes[0].rcPane;
    int bluePixels = 0; // no average has a blue title
    for (int x = pane.left; x < pane.right; ++x) {
        for (int y = pane.top + 2; y < pane.top + titleHeight; ++y) {
            const COLORREF color = shown.GetPixel(x, y);
            bluePixels += GetBValue(color) > GetRValue(color) + 60 && GetBValue(color) > GetGValue(color) + 30;
        }
    }
    EXPECT_GT(bluePixels, 100);
}

static CShown ShowExtremes(CChartPage& page, CTestChart& chart, bool on)
{
    g_charts.tokens[HighLowToken] = on;
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    return CShown(page);
}

TEST_F(KlineChart, NoPriceLiesOverTheMarksOfEvents)
{
    constexpr int markMiddle = 16; // above the pane's end
    CChartPage page({ 700, 400 });
    CTestChart& chart = page.AddChart();
    const auto findMark = [&chart] { // with bars before it
        for (int bar = chart.m_layout.m_firstBar + 2; bar < chart.m_bars.GetCount(); ++bar)
            if (chart.FindMine(GbbqMine)->HasMineAt(bar))
                return bar;
        return -1;
    };
    int marked = -1;
    for (int index = g_stockTable->GetCodeIndex("600000", 1); marked < 0; ++index) {
        ASSERT_TRUE(g_stockTable->GetCodeRecord(index));
        page.Show(chart, index);
        chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodMonth, 0);
        marked = findMark();
    }
    // The lowest price stands just before the mark.
    chart.m_layout.m_main->bars[static_cast<size_t>(marked - 2)].low *= 0.5f;
    chart.m_layout.LayoutBars();
    const CShown plain = ShowExtremes(page, chart, false), whole = ShowExtremes(page, chart, true);
    const int x = chart.m_layout.XOfBar(marked), bottom = chart.m_layout.m_panes[0].rcPane.bottom;
    for (int y = bottom - markMiddle - 3; y <= bottom - markMiddle + 3; ++y)
        EXPECT_EQ(whole.GetPixel(x, y), plain.GetPixel(x, y)) << bottom - y;
    EXPECT_NE(plain.GetPixel(x, bottom - markMiddle), g_scheme[SchemeBackground]);
}

TEST_F(KlineChart, TheHighestPriceStandsBelowTheNewsOfEachWeek)
{
    CChartPage page({ 700, 400 });
    CTestChart& chart = page.AddChart();
    const int index = g_stockTable->GetCodeIndex("600000", 1);
    page.Show(chart, index);
    MineTitles& news = g_klineMineTitles[IdOf(*chart.Code)];
    for (const DayRecord& bar : chart.m_bars.GetBars())
        news.titles.push_back({ .date = bar.date, .text = "news" });
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodWeek, 0);
    const int highest = chart.m_layout.m_lastBar - 20;
    ASSERT_TRUE(chart.FindMine(ThunderMine)->HasMineAt(highest));
    chart.m_layout.m_main->bars[static_cast<size_t>(highest)].high *= 2;
    chart.m_layout.LayoutBars();
    const CShown plain = ShowExtremes(page, chart, false), whole = ShowExtremes(page, chart, true);
    ClearCodeDataCache();
    constexpr int markEnd = 11, labelHeight = 16;
    const int top = chart.m_layout.m_panes[0].rcPlot.top;
    const auto countChanged = [&](int from, int to) {
        int changed = 0;
        for (int x = 0; x < chart.m_layout.m_panes[0].rcPlot.right; ++x) {
            for (int y = from; y < to; ++y)
                changed += whole.GetPixel(x, y) != plain.GetPixel(x, y);
        }
        return changed;
    };
    EXPECT_EQ(countChanged(top - markEnd, top + markEnd), 0);
    EXPECT_GT(countChanged(top + markEnd, top + markEnd + labelHeight), 20);
}

TEST_F(KlineChart, ThePricesOfANewGapCoverNoBar)
{
    CChartPage page({ 700, 400 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("600000", 1));
    std::vector<DayRecord>& bars = chart.m_layout.m_main->bars;
    constexpr int shown = 60;
    const int newest = static_cast<int>(bars.size()) - 1;
    const float level = bars[static_cast<size_t>(newest - shown)].close; // near the averages, which stretch the scale
    for (int i = newest - shown; i <= newest; ++i) {                     // the last one has fallen a little below the others
        const float base = i == newest ? level * 0.975f : level;
        bars[static_cast<size_t>(i)] = { .date = bars[static_cast<size_t>(i)].date,
            .open = base * 1.01f,
            .high = base * 1.01f,
            .low = base * 0.99f,
            .close = base * 0.99f };
    }
    chart.m_layout.m_barsWanted = shown;
    const auto takePicture = [&](bool hasGaps) {
        g_settings.showGaps = hasGaps;
        chart.m_layout.LayoutBars();
        chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
        return CShown(page);
    };
    const CShown plain = takePicture(false), whole = takePicture(true);
    g_settings = {};
    const ValueMap y = chart.m_layout.MapOf(0, 0);
    const int top = y(level * 1.01), bottom = y(level * 0.99);
    for (int x = chart.m_layout.XOfBar(newest - 9); x <= chart.m_layout.XOfBar(newest - 1); ++x) {
        for (int at = top + 1; at < bottom; ++at)
            ASSERT_EQ(whole.GetPixel(x, at), plain.GetPixel(x, at)) << x << " " << at;
    }
    const int right = chart.m_layout.m_panes[0].rcPlot.right - 2, inGap = bottom + 2;
    EXPECT_NE(whole.GetPixel(right, inGap), plain.GetPixel(right, inGap));
}

TEST_F(KlineChart, ShowsEveryPeriodOfEveryKindOfInstrument)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    std::vector<int> indexes { g_stockTable->GetCodeIndex("600000", 1), g_stockTable->GetCodeIndex("999999", 1) };
    LoadExtendedMarkets();
    indexes.push_back(g_stockTable->GetGlobalIndex(g_stockTable->FindDsRecord(47, "IFL0"))); // a month has no years behind it
    for (const int index : indexes) {
        page.Show(chart, index);
        for (int period = Period5Minutes; period <= PeriodYear; ++period) {
            chart.ProcessMsg(WM_UNIT_SETPERIOD, static_cast<WPARAM>(period), 0);
            EXPECT_EQ(chart.GetPeriod(), period);
            // The store has a year of days.
            constexpr int fewest[] = { 200, 200, 150, 75, 200, 50, 12, 0, 0, 5, 4, 1 }; // minutes come from the host alone
            EXPECT_GE(chart.m_bars.GetCount(), fewest[period]) << index << " " << period;
        }
    }
}

TEST_F(KlineChart, TheCursorLeavesNothingBehind)
{
    g_settings.fonts[1].height = 24; // higher than the axis of time
    g_GdiKit.Reload();
    CChartPage page({ 500, 300 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto picture = [&page] {
        const CShown shown(page);
        std::uint64_t sum = 0;
        for (int y = 0; y < 300; ++y)
            for (int x = 0; x < 500; ++x)
                sum = sum * 31 + shown.GetPixel(x, y);
        return sum;
    };
    const std::uint64_t before = picture();
    for (const int key : { VK_LEFT, VK_LEFT, VK_RIGHT, VK_HOME, VK_END, VK_LEFT })
        Key(chart, key);
    EXPECT_NE(picture(), before);
    EXPECT_EQ(chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0), 1);
    EXPECT_EQ(picture(), before);
    EXPECT_EQ(chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0), 0); // now the page goes back

    chart.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(200, 80));
    for (int x = 50; x < 440; x += 37)
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(x, 30 + x / 2));
    EXPECT_NE(picture(), before);
    chart.ProcessMsg(WM_UNIT_CANCEL, 0, 0);
    EXPECT_EQ(picture(), before);
    g_settings = {};
    g_GdiKit.Reload();
}

TEST_F(KlineChart, ANewQuoteMovesTheNewestBarAlone)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    const int index = g_stockTable->GetCodeIndex("000001", 0);
    page.Show(chart, index);
    const std::vector<DayRecord> before = chart.Bars();
    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    quote.prevClose = before[before.size() - 2].close;
    quote.open = quote.prevClose;
    quote.last = quote.high = quote.prevClose * 1.05f;
    quote.low = quote.prevClose * 0.97f;
    quote.volume = 1234;
    g_stockTable->SetQuote(0, chart.Code->index, &quote);
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);

    const std::vector<DayRecord>& now = chart.Bars();
    ASSERT_GE(now.size(), before.size());
    EXPECT_EQ(now.back().date, MadeMarketDate);
    EXPECT_FLOAT_EQ(now.back().close, quote.last);
    EXPECT_EQ(now.back().volume, 123400u); // bars count shares
    EXPECT_EQ(std::memcmp(now.data(), before.data(), (before.size() - 1) * sizeof(DayRecord)), 0);
    EXPECT_EQ(chart.m_layout.m_lastBar, chart.m_bars.GetCount() - 1);

    chart.ProcessMsg(WM_KEYDOWN, VK_LEFT, 0); // the cursor stands on the newest close, and goes with it
    quote.last = quote.prevClose * 1.01f;
    g_stockTable->SetQuote(0, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_EQ(chart.m_marks.texts.value, text::Format("%.3f", static_cast<double>(chart.Bars().back().close)));

    g_state.adjustment.mode = 2; // backward: the newest prices are moved, so that a quote doesn't fit them
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 2, 0);
    const float close = chart.Bars().back().close;
    quote.last *= 1.01f;
    g_stockTable->SetQuote(0, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_FLOAT_EQ(chart.Bars().back().close, close);
}

TEST_F(KlineChart, AnAdjustedYearStaysSoWhileItsPriceMoves)
{
    g_state.adjustment.mode = 1;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodYear, 0);
    const DayRecord before = chart.Bars().back();
    ASSERT_LT(before.open, chart.m_rawBars.back().open); // it has paid a dividend this year
    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    for (int i = 0; i < 2; ++i) {
        quote.last += 0.01f;
        quote.volume += 100;
        g_stockTable->SetQuote(0, chart.Code->index, &quote);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    }
    const DayRecord& now = chart.Bars().back();
    EXPECT_EQ(now.close, quote.last);
    EXPECT_EQ(now.open, before.open);
    EXPECT_EQ(now.low, before.low);
    EXPECT_EQ(now.volume, before.volume + 100); // in hundreds; the first quote is what the bar was loaded with
}

TEST_F(KlineChart, AYearOfARepoGoesOnBeyondWhatABarCounts)
{
    constexpr double lots = 5e9;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("204001", Shanghai));
    chart.SetPeriod(PeriodYear);
    std::vector<DayRecord> bars = chart.m_rawBars;
    ASSERT_FALSE(bars.empty());
    SetScaledCount(bars.back(), lots);
    chart.OnBars(chart.m_bars.ShowBars(bars));
    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    for (const int more : { 0, 300 }) {
        quote.volume += more;
        g_stockTable->SetQuote(Shanghai, chart.Code->index, &quote);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        EXPECT_EQ(GetBarVolume(chart.Code, chart.Bars().back(), PeriodYear), lots + more);
    }
}

TEST_F(KlineChart, TheFirstTradeWithoutADividendAdjustsTheBarsBeforeIt)
{
    g_state.adjustment.mode = 1;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const std::vector<GbbqRecord> events = g_stockTable->GetCapitalChanges(chart.Code, true);
    ASSERT_FALSE(events.empty());
    g_nHostToday = g_state.tradingDate = events.back().date;
    g_state.isTableStale = false;
    for (const int period : { PeriodDay, PeriodWeek }) {
        chart.SetPeriod(period);
        std::vector<DayRecord> bars = chart.m_rawBars;
        std::erase_if(bars, [](const DayRecord& bar) { return bar.date >= g_state.tradingDate; });
        chart.OnBars(chart.m_bars.ShowBars(bars));
        EXPECT_EQ(+chart.Bars().back().close, +bars.back().close) << "yesterday's price is still the newest";

        QuoteRecord quote { .prevClose = bars.back().close };
        quote.open = quote.high = quote.low = quote.last = quote.prevClose;
        quote.volume = 100;
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        ASSERT_EQ(chart.Bars().size(), bars.size() + 1);
        EXPECT_LT(+chart.Bars().end()[-2].close, +bars.back().close) << period;
    }
}

TEST_F(KlineChart, RisesAndFallsShowTheirNewestBarWhenThePriceTurns)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const std::vector<DayRecord>& days = chart.m_rawBars;
    const float before = days[days.size() - 2].close;
    const float step = before > days[days.size() - 3].close ? 0.05f : -0.05f;
    const auto quote = [&](float last) {
        const QuoteRecord now { .prevClose = before, .open = before, .high = before + 0.05f, .low = before - 0.05f, .last = last };
        g_stockTable->SetQuote(0, chart.Code->index, &now);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    };
    quote(before + step); // goes on in the same direction
    chart.SetKlineStyle(1);
    chart.ProcessMsg(WM_KEYDOWN, VK_LEFT, 0);
    const int count = chart.m_bars.GetCount();
    for (const int turned : { 1, 0 }) {
        quote(turned ? before - step : before + step);
        EXPECT_EQ(chart.m_bars.GetCount(), count + turned);
        EXPECT_EQ(chart.m_layout.m_lastBar, chart.m_bars.GetCount() - 1);
        EXPECT_LT(chart.m_marks.cursor.bar, chart.m_bars.GetCount());
    }
}

TEST_F(KlineChart, AnOverlaidInstrumentMovesWithItsOwnQuote)
{
    g_nHostToday = g_state.tradingDate = 20261228; // the day after the last stored one
    g_state.isTableStale = false;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    ASSERT_TRUE(chart.m_panes.AddOverlay(g_stockTable->GetCodeIndex("600000", 1)));
    const FxtSeries& overlay = *chart.m_layout.m_panes[0].series.back();
    const auto quote = [&](const CodeRecord* code, float last) {
        QuoteRecord now { .prevClose = last, .open = last, .high = last, .low = last, .last = last };
        g_stockTable->SetQuote(code->market, code->index, &now);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    };
    quote(chart.Code, 4);
    quote(RecordOf(overlay.codeIndex), 3);
    EXPECT_EQ(overlay.bars.back().close, 3.0f);
    EXPECT_EQ(overlay.bars.size(), chart.Bars().size());
    for (const int style : { 1, 0 }) // rises and falls have no others beside them
        chart.SetKlineStyle(style);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.back()->bars.size(), chart.Bars().size());
}

TEST_F(KlineChart, MinuteBarsCountTheirVolumeThoughEarlierOnesAreMissing)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.ProcessMsg(WM_UNIT_SETPERIOD, Period5Minutes, 0);
    ASSERT_GT(chart.m_bars.GetCount(), 0);
    std::erase_if(chart.m_rawBars, [](const DayRecord& bar) { return MinuteDateToInt(bar.dateWord) == MadeMarketDate; }); // a halt
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
    const int held = chart.m_bars.GetCount();

    QuoteRecord quote { .prevClose = 10 };
    quote.last = 10;
    const auto trade = [&](int lots) {
        quote.volume += lots;
        g_stockTable->SetQuote(0, chart.Code->index, &quote);
        g_bHqConnected = 1;
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        g_bHqConnected = 0;
    };
    trade(1000);
    constexpr int minute = 60000;
    clocks::SetForTest(clocks::NowMilliseconds() + 10 * minute);
    chart.m_isAwaiting = true; // else the host would be asked for what was missed
    trade(30);
    ASSERT_EQ(chart.m_bars.GetCount(), held + 3); // the first trade began one, too
    EXPECT_EQ(chart.Bars().back().minute - chart.Bars().end()[-2].minute, 5);
    trade(12);
    EXPECT_EQ(+chart.Bars().back().volume, 4200u);

    Key(chart, VK_LEFT);
    Key(chart, VK_HOME); // the leftmost bar leaves the view with the next one; the cursor stays
    const int first = chart.m_layout.m_firstBar;
    clocks::SetForTest(clocks::NowMilliseconds() + 5 * minute);
    trade(1);
    ASSERT_EQ(chart.m_layout.m_firstBar, first + 1);
    EXPECT_EQ(chart.m_marks.cursor.bar, chart.m_layout.m_firstBar);
}

// The host's bars tell the clock, too: a bar is found again by its minute when the chart is loaded anew.
TEST_F(KlineChart, ABarThatQuotesBeginAfterMidnightTellsTheClock)
{
    constexpr int monday = 20261228, tuesday = 20261229;
    const DsTimeRecord gold { 30, 1, 0, { 1260, 1980, 2070, 2250 }, { 1590, 2055, 2130, 2340 }, 1245, 2340 };
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.SetPeriod(Period5Minutes);
    chart.IsExtended = true;
    chart.DsTime = &gold;
    chart.Sessions = GetDsSessionTable(gold);
    chart.SessionMinutes = CountTradeMinutes(chart.Sessions);
    DayRecord opening {};
    opening.dateWord = MakeMinuteDate(monday);
    opening.minute = 1265;
    opening.open = opening.high = opening.low = opening.close = 10;
    chart.m_rawBars = { opening };
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
    chart.m_isAwaiting = true; // else the host would be asked for what was missed

    g_state.tradingDate = monday;
    QuoteRecord quote { .prevClose = 10 };
    quote.last = 10;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    clocks::SetForTest((DateToCTime(tuesday) + 122 * 60) * 1000);
    g_bDsConnected = 1;
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    g_bDsConnected = 0;
    clocks::SetForTest({});
    EXPECT_EQ(MinuteDateToInt(chart.Bars().back().dateWord), monday);
    EXPECT_EQ(+chart.Bars().back().minute, 2 * 60 + 5);
}

TEST_F(KlineChart, KeysZoomInSteps)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    struct Case
    {
        int wanted, key, after;
    };
    for (const Case& one :
        { Case { 100, VK_UP, 60 }, { 60, VK_UP, 40 }, { 9, VK_UP, 8 }, { 8, VK_UP, 8 }, { 60, VK_DOWN, 100 }, { 10, VK_DOWN, 20 } }) {
        chart.m_layout.m_barsWanted = one.wanted;
        chart.m_layout.LayoutBars();
        Key(chart, one.key);
        EXPECT_EQ(chart.m_layout.m_barsWanted, one.after) << one.wanted;
        EXPECT_EQ(chart.m_layout.m_lastBar, chart.m_bars.GetCount() - 1);
    }
}

// The cost distribution stands level with its prices.
TEST_F(KlineChart, ItsPriceAxisIsToldWithEveryZoomAndScroll)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const KlineCursor& told = page.Units.KlineCursorShare;
    std::set<float> lows;
    for (const int key : { VK_UP, VK_UP, VK_UP, VK_UP, VK_DOWN, VK_UP }) {
        Key(chart, key);
        EXPECT_NEAR(told.low, chart.m_layout.GetPane(0).displayBottom, 0.001) << key;
        lows.insert(told.low);
    }
    EXPECT_GT(lows.size(), 1u);

    ASSERT_TRUE(chart.m_panes.AddOverlay(g_stockTable->GetCodeIndex("600000", 1)));
    Key(chart, VK_DOWN);
    EXPECT_NEAR(told.low, chart.m_layout.GetPane(0).displayBottom, 0.001) << "averages may reach below the bars";
}

TEST_F(KlineChart, TheCostsStandLevelWithItsPricesAlsoWhenTheAxisIsFlipped)
{
    constexpr int pixelsOfBucket = 5;
    g_state.isOffline = true; // colours are dim while a host is missed
    UseColorScheme(BuiltInSchemes[0]);
    g_settings.chipDays = CCbUnit::ByProfit;
    for (const bool isFlipped : { false, true }) {
        g_charts.isKlineFlipped = isFlipped;
        CCostsPage page;
        page.ShowBoth(g_stockTable->GetCodeIndex("000001", 0));
        page.costs.ProcessMsg(WM_PAINT, 0, 0);
        const CShown shown(page);
        const int closeY = page.chart.m_layout.ValueToY(0, static_cast<double>(page.chart.m_bars.GetBars().back().close), 0);
        const CRect& plot = page.chart.m_layout.m_panes[0].rcPlot;
        int rows = 0;
        for (int y = plot.top; y < plot.bottom; ++y) {
            if (shown.GetPixel(page.costs.Rect.left + 1, y) != g_scheme[SchemeOutput1 + 1]) // who bought there has a profit
                continue;
            ++rows;
            EXPECT_GT(isFlipped ? closeY - y : y - closeY, -pixelsOfBucket);
        }
        EXPECT_GT(rows, 20) << isFlipped;
    }
}

TEST_F(KlineChart, AllPagesTakeOtherSettingsOfTheCosts)
{
    CCostsPage here, there;
    for (CCostsPage* page : { &here, &there }) {
        g_viewList.AddView("", page);
        page->ShowBoth(g_stockTable->GetCodeIndex("000001", Shenzhen));
    }
    g_settings.chipDays = CCbUnit::WithinDays;
    ASSERT_EQ(there.Read().find("7日内"), std::string::npos) << there.Read();
    ChipSettings { .within = { 7 } }.Save();
    CRobot robot;
    robot.Later([&] { robot.Key(VK_RETURN); });
    const CPoint button = here.costs.GetButtonRect(CCbUnit::SettingsButton).CenterPoint() + here.costs.Rect.TopLeft();
    here.costs.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(button.x, button.y));
    for (CCostsPage* page : { &here, &there }) {
        EXPECT_NE(page->Read().find("7日内"), std::string::npos) << page->Read();
        g_viewList.RemoveView(page);
    }
}

TEST_F(KlineChart, TheCostsStayWhereTheUserPointsWhileHeZooms)
{
    CCostsPage page;
    CTestChart& chart = page.chart;
    page.ShowBoth(g_stockTable->GetCodeIndex("000001", 0));
    const LPARAM at = MAKELPARAM(300, 200);
    for (const bool hasCross : { false, true }) {
        chart.ProcessMsg(hasCross ? WM_LBUTTONDBLCLK : WM_MOUSEMOVE, 0, at);
        ASSERT_EQ(chart.m_marks.cursor.IsOn(), hasCross);
        for (const int notches : { 1, 1, -1 }) {
            chart.ProcessMsg(WM_MOUSEWHEEL, static_cast<WPARAM>(notches * 120) << 16, at);
            const int date = chart.m_bars.GetBar(chart.m_layout.m_firstBar + chart.m_layout.XToVisibleBar(300)).date;
            const std::string shown = page.Read();
            EXPECT_NE(shown.find(FormatDateSep(date, '/')), std::string::npos) << shown;
            EXPECT_NE(shown.find(text::Format("%.2f处获利盘", chart.m_layout.YToValue(0, 200))), std::string::npos) << shown;
        }
    }
    Key(chart, VK_ESCAPE); // without the cross, the chart's own figures are the newest day's, too
    EXPECT_NE(page.Read().find(FormatDateSep(chart.m_bars.GetBars().back().date, '/')), std::string::npos) << page.Read();
}

TEST_F(KlineChart, TheMouseZoomsScrollsAndMovesBorders)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto mouse = [&chart](std::uint32_t message, CPoint at, int notches = 0) {
        chart.ProcessMsg(message, static_cast<WPARAM>(notches * 120) << 16, MAKELPARAM(at.x, at.y));
    };
    const auto drag = [&](CPoint from, CPoint to, bool isRight = false) {
        mouse(isRight ? WM_RBUTTONDOWN : WM_LBUTTONDOWN, from);
        for (int i = 1; i <= 8; ++i)
            mouse(WM_MOUSEMOVE, { from.x + (to.x - from.x) * i / 8, from.y + (to.y - from.y) * i / 8 });
        mouse(isRight ? WM_RBUTTONUP : WM_LBUTTONUP, to);
    };
    const CPoint at { 500, 150 };
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
    for (const int notches : { 1, -1 }) { // the newest bar stays in view
        mouse(WM_MOUSEWHEEL, at, notches);
        EXPECT_EQ(chart.m_layout.m_lastBar, chart.m_bars.GetCount() - 1);
    }
    const int axis = chart.m_layout.m_rcDraw.bottom - 8;
    drag({ 100, axis }, { 1100, axis }, true);
    const int below = chart.m_layout.XToBar(at.x);
    for (const int notches : { 1, 1, -1 }) { // where it doesn't show, the bar below the mouse stays there
        mouse(WM_MOUSEWHEEL, at, notches);
        EXPECT_LE(std::abs(chart.m_layout.XToBar(at.x) - below), 1);
    }
    EXPECT_FALSE(chart.m_marks.cursor.IsOn());

    Key(chart, VK_LEFT); // the keyboard's cursor stays on a bar that shows
    for (int i = 0; i < 4; ++i) {
        mouse(WM_MOUSEWHEEL, { 100, 150 }, 1);
        EXPECT_LT(chart.m_marks.cursor.bar, chart.m_layout.m_firstBar + chart.m_layout.m_barsShown);
        EXPECT_EQ(chart.m_layout.FindCursor(chart.m_marks.cursor).x,
            chart.m_layout.BarPoint(chart.m_marks.cursor.bar - chart.m_layout.m_firstBar).x);
    }
    EXPECT_LT(chart.m_marks.cursor.bar, chart.m_bars.GetCount() - 1);
    for (int i = 0; i < 4; ++i)
        mouse(WM_MOUSEWHEEL, { 100, 150 }, -1);
    Key(chart, VK_ESCAPE);
    drag({ 1100, axis }, { 100, axis }, true);

    const int first = chart.m_layout.m_firstBar, wanted = chart.m_layout.m_barsWanted;
    drag({ 400, axis }, { 700, axis }, true); // the right button moves the time axis
    const int scrolled = chart.m_layout.m_firstBar;
    EXPECT_LT(scrolled, first);
    EXPECT_EQ(chart.m_layout.m_barsWanted, wanted);
    drag({ 400, axis }, { 500, axis }); // the left one draws it together
    EXPECT_GT(chart.m_layout.m_barsWanted, wanted);

    chart.SetPanMode(true);
    const double top = chart.m_layout.m_panes[0].displayTop;
    const int before = chart.m_layout.m_firstBar;
    drag({ 400, 150 }, { 300, 190 });
    EXPECT_GT(chart.m_layout.m_firstBar, before);
    EXPECT_GT(chart.m_layout.m_panes[0].displayTop, top - 1e-9);
    chart.SetPanMode(false);

    const int border = chart.m_layout.m_panes[0].rcPane.bottom;
    drag({ 400, border }, { 400, border + 40 });
    EXPECT_NEAR(chart.m_layout.m_panes[0].rcPane.bottom, border + 40, 1);
    drag({ 400, border + 40 }, { 400, chart.m_layout.m_rcDraw.bottom - 20 }); // past the next one it stays
    EXPECT_NEAR(chart.m_layout.m_panes[0].rcPane.bottom, border + 40, 1);

    // A band chooses what is seen; a narrow one nothing.
    const int from = chart.m_layout.XToBar(300), to = chart.m_layout.XToBar(600);
    drag({ 300, 40 }, { 600, 200 });
    EXPECT_EQ(chart.m_layout.m_firstBar, from);
    EXPECT_EQ(chart.m_layout.m_firstBar + chart.m_layout.m_barsShown - 1, to);
    drag({ 300, 40 }, { 308, 200 });
    EXPECT_EQ(chart.m_layout.m_firstBar, from);
}

TEST_F(KlineChart, ADragOutlivesAChartThatBecomesNarrowerThanItsAxis)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(300, 40));
    chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(500, 200));
    chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(30, 400));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    chart.ProcessMsg(WM_LBUTTONUP, 0, MAKELPARAM(500, 200));
    chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(1200, 800));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_GT(chart.m_layout.m_barsShown, 1);
}

TEST_F(KlineChart, IndicatorsAreDraggedToOtherPanesAndNewOnes)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto dragTitle = [&chart](int pane, CPoint to) {
        CRobot().Rest(); // the titles are where they were painted
        const CRect place = chart.m_layout.m_panes[static_cast<size_t>(pane)].rcPane;
        chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(place.left + 150, place.top + 10)); // on a value in its title
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(to.x, to.y));
        chart.ProcessMsg(WM_LBUTTONUP, 0, MAKELPARAM(to.x, to.y));
    };
    dragTitle(2, chart.m_layout.m_panes[0].rcPane.CenterPoint());
    EXPECT_EQ(chart.m_layout.m_paneCount, 2);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.back()->name, "MACD");
    chart.OnPanesChanged(chart.m_panes.RemoveSeries(0, 2));
    chart.ProcessMsg(WM_UNIT_WINDOWS, 3, 0); // with MACD again
    dragTitle(2, chart.m_layout.m_panes[1].rcPane.CenterPoint());
    EXPECT_EQ(chart.m_layout.m_paneCount, 2);
    ASSERT_EQ(chart.m_layout.m_panes[1].series.size(), 2u);
    EXPECT_EQ(chart.m_layout.m_panes[1].series[1]->name, "MACD");
    chart.ProcessMsg(WM_UNIT_WINDOWS, 4, 0);
    for (const size_t pane : { 2u, 3u })
        EXPECT_NE(chart.m_layout.m_panes[pane].series.at(0)->name, "MACD") << "it shows already";
    chart.ProcessMsg(WM_UNIT_WINDOWS, 2, 0);
    for (int i = 0; i < 12; ++i)
        dragTitle(1, { 400, chart.m_layout.m_rcDraw.bottom - 5 });
    EXPECT_LE(chart.m_layout.m_paneCount, MaximumIndicatorPanes);
    const size_t bars = chart.m_layout.m_panes[0].series.size();
    const int x = chart.m_layout.m_middles[10]; // a bar itself stays where it is
    const DayRecord& bar = chart.Bars()[static_cast<size_t>(chart.m_layout.m_firstBar + 10)];
    const int y =
        (chart.m_layout.ValueToY(0, static_cast<double>(bar.high), 0) + chart.m_layout.ValueToY(0, static_cast<double>(bar.low), 0)) / 2;
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(x, y));
    chart.ProcessMsg(WM_LBUTTONUP, 0, MAKELPARAM(400, chart.m_layout.m_panes[1].rcPane.CenterPoint().y));
    EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), bars);
}

TEST_F(KlineChart, AsksForStatisticsWhereAnIndicatorNeedsThem)
{
    CChartPage page({ 500, 300 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto optionsBefore = g_HostOptions;
    g_HostOptions = {};
    g_HostOptions.secondCodeSet = true; // they come by download
    EXPECT_FALSE(chart.NeedsExdayCache());
    g_formulas->GetIndexInfo(IndicatorFormula, "MACD")->status |= NeedsStatistics;
    EXPECT_TRUE(chart.NeedsExdayCache());
    chart.ProcessMsg(WM_UNIT_SETPERIOD, Period5Minutes, 0);
    EXPECT_FALSE(chart.NeedsExdayCache());
    g_HostOptions = optionsBefore;
}

TEST_F(KlineChart, PanesComeAndGoWithTheirIndicators)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto name = [&chart](int pane) { return chart.m_layout.m_panes[static_cast<size_t>(pane)].series.at(0)->name; };
    EXPECT_EQ(name(0), "STANDK");
    EXPECT_EQ(name(1), "VOL");
    EXPECT_EQ(name(2), "MACD");

    chart.m_panes.TouchPane(2);
    chart.ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(g_formulas->GetIndexNo(IndicatorFormula, "KDJ")), 0);
    EXPECT_EQ(name(2), "KDJ");
    chart.ProcessMsg(WM_UNIT_WINDOWS, 2, 0);
    EXPECT_EQ(chart.m_layout.m_paneCount, 2);
    chart.ProcessMsg(WM_UNIT_WINDOWS, 4, 0);
    EXPECT_EQ(name(2), "KDJ"); // it comes back with its pane
    for (const int refused : { 0, 11, -5 })
        chart.ProcessMsg(WM_UNIT_WINDOWS, static_cast<WPARAM>(refused), 0);
    EXPECT_EQ(chart.m_layout.m_paneCount, 4);

    const int average = g_formulas->GetIndexNo(IndicatorFormula, "MA");
    EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), 2u);
    chart.ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(average), 0); // chosen again, it goes
    EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), 1u);
    chart.ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(average), 0);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), 2u);
}

TEST_F(KlineChart, ADoubleClickShowsOnePaneAloneAndAllAgain)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const CRect macd = chart.m_layout.m_panes[2].rcPane;
    chart.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(300, macd.top + 40));
    ASSERT_EQ(chart.m_layout.m_paneCount, 2);
    EXPECT_EQ(chart.m_layout.m_panes[1].series.at(0)->name, "MACD");
    chart.ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(g_formulas->GetIndexNo(IndicatorFormula, "KDJ")), 0);
    chart.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(300, macd.top + 40));
    ASSERT_EQ(chart.m_layout.m_paneCount, 3);
    EXPECT_EQ(chart.m_layout.m_panes[1].series.at(0)->name, "VOL");
    EXPECT_EQ(chart.m_layout.m_panes[2].series.at(0)->name, "KDJ");
}

TEST_F(KlineChart, APaneAloneTakesAllRoomBelowTheBars)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    page.PostMessage(WM_SYSKEYDOWN, '5');
    CRobot().Rest();
    ASSERT_EQ(chart.m_layout.m_paneCount, 5);
    const CRect bars = chart.m_layout.m_panes[0].rcPane;
    chart.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(300, chart.m_layout.m_panes[2].rcPane.CenterPoint().y));
    ASSERT_EQ(chart.m_layout.m_paneCount, 2);
    EXPECT_EQ(chart.m_layout.m_panes[0].rcPane, bars);

    page.SendMessage(WM_COMMAND, CommandRemoveIndicator); // the others are not lost with it
    EXPECT_EQ(chart.m_layout.m_paneCount, 4);
    EXPECT_EQ(chart.m_layout.m_panes[1].series.at(0)->name, "VOL");
}

TEST_F(KlineChart, ThePagesNextChartsHaveThePeriodThatWasChosen)
{
    CPageFrame pages;
    pages.Command(CommandPeriodWeek);
    pages.Command(CommandMultiInstruments);
    const auto* cell = dynamic_cast<CFxtUnit*>(pages.page->GetUnit(0));
    ASSERT_TRUE(cell && cell->GetLayout().m_isCompact);
    EXPECT_EQ(cell->GetPeriod(), PeriodWeek);
}

TEST_F(KlineChart, TheWheelTurnsInstrumentsAndWithCtrlItZoomsForAllOfThem)
{
    CPageFrame pages;
    pages.Command(CommandPeriodDay);
    const auto* chart = dynamic_cast<CFxtUnit*>(pages.page->GetUnit(0));
    ASSERT_TRUE(chart);
    CPoint middle = chart->Rect.CenterPoint();
    pages.page->ClientToScreen(&middle);
    const auto turn = [&](int keys) {
        pages.page->SendMessage(WM_MOUSEWHEEL, static_cast<WPARAM>(MAKEWPARAM(keys, 120)), MAKELPARAM(middle.x, middle.y));
        pages.robot.Rest();
        return std::pair(chart->StockIndex, chart->GetLayout().m_barsWanted);
    };
    const auto before = std::pair(chart->StockIndex, chart->GetLayout().m_barsWanted);
    const auto zoomed = turn(MK_CONTROL);
    EXPECT_EQ(zoomed.first, before.first);
    EXPECT_LT(zoomed.second, before.second);
    const auto turned = turn(0);
    EXPECT_NE(turned.first, before.first);
    EXPECT_EQ(turned.second, zoomed.second);
    pages.page->SendMessage(WM_PAGE_RELOAD, 0, 0); // as when the host is back
    pages.robot.Rest();
    EXPECT_EQ(chart->GetLayout().m_barsWanted, zoomed.second);
}

TEST_F(KlineChart, BandsOfAFormulaLieBehindTheBars)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const auto bars = static_cast<size_t>(chart.m_bars.GetCount());
    tag_INDEXINFO info;
    info.lines[0].style = CurveLine;
    info.lineCount = 1;
    info.flags = OverPriceBars;
    auto bands = std::make_shared<FxtSeries>();
    bands->kind = IndicatorFormula;
    bands->info = &info;
    bands->lines.assign(1, std::vector<float>(bars * BlocksOfLine + 1, NoValue));
    std::vector<float>& line = bands->lines[0];
    const FxtPane& pane = chart.m_layout.m_panes[0];
    const float top = static_cast<float>(pane.displayTop), bottom = static_cast<float>(pane.displayBottom);
    constexpr COLORREF color = RGB(1, 2, 254);
    const float arguments[] = { top, color, bottom, color };
    for (size_t block = 0; block < std::size(arguments); ++block)
        std::fill_n(line.begin() + static_cast<std::ptrdiff_t>(block * bars), bars, arguments[block]);
    line.back() = BandCommand;

    chart.m_layout.m_panes[0].series = { chart.m_layout.m_main, bands };
    chart.ProcessMsg(WM_PAINT, 0, 0);
    const CShown shown(page);
    const int slot = chart.m_layout.m_main->highestBar;
    const int x = chart.m_layout.m_middles[static_cast<size_t>(slot)];
    const DayRecord& bar = chart.Bars()[static_cast<size_t>(chart.m_layout.m_firstBar + slot)];
    EXPECT_NE(shown.GetPixel(x, chart.m_layout.ValueToY(0, +bar.high, 0) + 1), color);
    EXPECT_EQ(shown.GetPixel(x, chart.m_layout.ValueToY(0, +bar.low, 0) + 10), color);
}

TEST_F(KlineChart, TheCurrentIndicatorIsThatOfThePaneClickedLast)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    for (const std::uint32_t message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
        chart.ProcessMsg(message, 0, MAKELPARAM(chart.m_layout.m_panes[0].rcPane.right - 2, 60));
    page.SendMessage(WM_COMMAND, CommandRemoveIndicator);
    EXPECT_EQ(chart.m_layout.m_panes[0].series.size(), 1u);
    EXPECT_EQ(chart.m_layout.m_paneCount, 3);
}

TEST_F(KlineChart, WhatTheHandMovedEndsWithItsScale)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("999999", 1));
    chart.SetPanMode(true);
    const auto drag = [&chart](std::uint32_t down) {
        chart.ProcessMsg(down, 0, MAKELPARAM(400, 100));
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(400, 300));
        chart.ProcessMsg(down + 1, 0, MAKELPARAM(400, 300));
    };
    const FxtPane& pane = chart.m_layout.m_panes[0];
    const double range = pane.displayTop - pane.displayBottom;
    drag(WM_RBUTTONDOWN);
    EXPECT_GT(pane.displayTop - pane.displayBottom, 2 * range);
    drag(WM_LBUTTONDOWN);
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    EXPECT_LT(pane.displayBottom, pane.series.front()->minValue);
    EXPECT_LT(pane.displayTop, pane.series.front()->maxValue * 1.2);

    for (const int key : { VK_UP, VK_DOWN }) {
        drag(WM_LBUTTONDOWN);
        chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
        EXPECT_GE(pane.displayTop, pane.series.front()->maxValue) << "bars are out of sight";
        EXPECT_LE(pane.displayBottom, pane.series.front()->minValue);
    }
}

TEST_F(KlineChart, OthersNeverSeeBarsThatAreGone)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    for (const int period : { PeriodWeek, Period1Minute, PeriodDay }) {
        chart.ProcessMsg(WM_UNIT_SETPERIOD, static_cast<WPARAM>(period), 0);
        EXPECT_EQ(std::ssize(page.Units.KlineCursorShare.GetBars()), chart.m_bars.GetCount());
    }
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
    EXPECT_TRUE(page.Units.KlineCursorShare.GetBars().empty());
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    page.DeleteAllUnits();
    EXPECT_TRUE(page.Units.KlineCursorShare.GetBars().empty());
}

TEST_F(KlineChart, EachPageHasItsOwnCursor)
{
    CChartPage first, second;
    const auto moveCursor = [](CChartPage& page, int steps) {
        CTestChart& chart = page.AddChart();
        page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
        for (int i = 0; i < steps; ++i)
            chart.ProcessMsg(WM_KEYDOWN, VK_LEFT, 0);
        return chart.m_bars.GetCount() - page.Units.KlineCursorShare.bar;
    };
    const int fromEnd = moveCursor(first, 5);
    EXPECT_LT(moveCursor(second, 2), fromEnd);
    EXPECT_EQ(std::ssize(first.Units.KlineCursorShare.GetBars()) - first.Units.KlineCursorShare.bar, fromEnd);
}

TEST_F(KlineChart, DamagedBarsAndDaysWithoutPricesAreLeftOut)
{
    CChartPage page({ 500, 300 });
    CTestChart& chart = page.AddChart();
    const CodeRecord* code = g_stockTable->FindCodeRecord("000001", 0);
    std::vector<StoredDayRecord> days;
    const auto add = [&days](int date, std::uint32_t price) { days.push_back({ date, price, price, price, price, 1, 1, 0 }); };
    add(19950103, 1000);
    add(19950104, 0);
    add(20260105, 1100); // years later
    add(20260106, 0);
    ASSERT_TRUE(WriteDayFile(code, std::span<const StoredDayRecord>(days)));
    page.Show(chart, g_stockTable->GetGlobalIndex(code));
    ASSERT_GE(chart.m_bars.GetCount(), 2);
    for (const DayRecord& bar : chart.Bars())
        EXPECT_GT(bar.close, 0) << bar.date;
    EXPECT_GT(chart.m_layout.m_panes[0].displayBottom, 0);
}

TEST_F(KlineChart, ANewPeriodNeverShowsTheOldOnesBars)
{
    CChartPage page({ 500, 300 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    const int days = chart.m_bars.GetCount();
    for (const std::uint32_t next : { std::uint32_t { WM_UNIT_RELOAD }, std::uint32_t { WM_PAINT } }) {
        chart.ProcessMsg(WM_FXT_SETPERIOD, PeriodWeek, 0);
        EXPECT_EQ(chart.m_bars.GetCount(), 0);
        chart.ProcessMsg(next, 0, 0);
        EXPECT_GT(chart.m_bars.GetCount(), 40);
        EXPECT_LT(chart.m_bars.GetCount(), days / 3);
        chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
    }
}

TEST_F(KlineChart, TheRightButtonOffersWhatFitsThePlace)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    struct Case
    {
        CPoint at;
        int opened;
    };
    const CRect label(chart.m_layout.m_rcDraw.right - 20, chart.m_layout.m_rcDraw.bottom - 8, 0, 0);
    for (const Case& one : { Case { { 300, 22 }, 1 }, { { 300, chart.m_layout.m_panes[2].rcPane.top + 25 }, 1 },
             { chart.m_layout.m_rcMainAxis.CenterPoint(), 1 }, { label.TopLeft(), 1 }, { { 300, label.top }, 0 } }) {
        CRobot robot;
        int opened = 0;
        robot.Later([&] {
            opened = CMenu::IsTracking();
            CMenu::EndTracking();
        });
        chart.ProcessMsg(WM_RBUTTONUP, 0, MAKELPARAM(one.at.x, one.at.y));
        robot.Rest();
        EXPECT_EQ(opened, one.opened) << one.at.x << " " << one.at.y;
    }
}

TEST_F(KlineChart, ALargeFontCutsNoFigureOfTheAxis)
{
    g_settings.fonts[1].height = 30;
    g_GdiKit.Reload();
    CChartPage page({ 900, 600 });
    page.Show(page.AddChart(), g_stockTable->GetCodeIndex("000001", 0));
    const CShown shown(page);
    constexpr int axis = 900 - AxisColumnWidth, panesEnd = 540;
    const auto hasInk = [&](int x, int y) {
        const COLORREF color = shown.GetPixel(x, y);
        return color != g_scheme[SchemeBackground] && color != g_scheme[SchemeAxes];
    };
    int figures = 0;
    for (int y = 0; y < panesEnd; ++y) {
        EXPECT_FALSE(hasInk(axis + 2, y)) << y;
        for (int x = axis + 5; x < 900; ++x)
            figures += hasInk(x, y);
    }
    EXPECT_GT(figures, 100);
    g_settings = {};
    g_GdiKit.Reload();
}

TEST_F(KlineChart, TheLabelsOfAnAxisHaveOneSize)
{
    g_settings.fonts[1].height = 22; // 95.0 has room in it and 100.0 has none
    g_GdiKit.Reload();
    CChartPage page({ 900, 600 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    std::vector<DayRecord> bars = chart.Bars();
    for (DayRecord& bar : bars) {
        bar.open = bar.low = bar.close = 91;
        bar.high = 109;
    }
    chart.OnBars(chart.m_bars.ShowBars(std::move(bars)));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    const CShown shown(page);
    std::vector<int> heights; // of the last figure of each label
    const CRect pane = chart.m_layout.m_panes[0].rcPane;
    for (int y = pane.top + 1, height = 0; y < pane.bottom; ++y) {
        bool isWritten = false;
        for (int x = 890; x < 895; ++x)
            isWritten |= shown.GetPixel(x, y) != g_scheme[SchemeBackground];
        if (!isWritten && height)
            heights.push_back(std::exchange(height, 0));
        height += isWritten;
    }
    ASSERT_GT(heights.size(), 2u);
    EXPECT_EQ(std::ranges::min(heights), std::ranges::max(heights));
    g_settings = {};
    g_GdiKit.Reload();
}

// Where hardly anything moves, the lines across lie closer than prices do, and than the axis has decimals.
TEST_F(KlineChart, EachLabelOfAnAxisTellsItsPlace)
{
    CChartPage page({ 900, 600 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    for (const float high : { 1.08f, 1.11f }) {
        std::vector<DayRecord> bars = chart.Bars();
        for (DayRecord& bar : bars) {
            bar.open = bar.low = bar.close = 1.08f;
            bar.high = high;
        }
        chart.OnBars(chart.m_bars.ShowBars(std::move(bars)));
        chart.ProcessMsg(WM_PAINT, 0, 0);
        const CShown shown(page);
        for (const auto& [number, step] : { std::pair(0, 0.01), { 2, 0.0001 } }) { // the second one is 0 everywhere
            const FxtPane& pane = chart.m_layout.m_panes[static_cast<size_t>(number)];
            int labels = 0;
            for (int y = pane.rcPane.top + 1, first = 0; y < pane.rcPane.bottom; ++y) {
                bool isWritten = false;
                for (int x = 900 - AxisColumnWidth + 8; x < 896; ++x)
                    isWritten |= shown.GetPixel(x, y) != g_scheme[SchemeBackground];
                if (isWritten && !first)
                    first = y;
                if (isWritten || !first)
                    continue;
                const double told = chart.m_layout.YToValue(number, (std::exchange(first, 0) + y) / 2) / step;
                EXPECT_NEAR(told, std::round(told), 3 / pane.displayScale / step) << "pane " << number << ", high " << high;
                ++labels;
            }
            EXPECT_GT(labels, 0) << "pane " << number << ", high " << high;
        }
    }
}

// Its months or hours would seem to belong to the one before.
TEST_F(KlineChart, AYearOrDayIsNamedAlsoWhereTheOneBeforeIsNearlyOut)
{
    CChartPage page({ 900, 600 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    for (const int period : { int { PeriodDay }, int { Period15Minutes } }) {
        chart.ProcessMsg(WM_UNIT_SETPERIOD, static_cast<WPARAM>(period), 0);
        const std::span<const DayRecord> bars = chart.Bars();
        const auto isFirst = [&](size_t bar) {
            return period == PeriodDay ? bars[bar].date / 10000 != bars[bar - 1].date / 10000
                                       : bars[bar].dateWord != bars[bar - 1].dateWord;
        };
        size_t first = bars.size() - 60;
        while (!isFirst(first))
            --first;
        constexpr int left = 2;
        chart.m_layout.m_barsWanted = static_cast<int>(bars.size() - first) + left + EmptySlots;
        chart.m_layout.LayoutBars();
        const size_t slot = first - static_cast<size_t>(chart.m_layout.m_firstBar);
        ASSERT_TRUE(slot > 0 && slot < 5) << slot;
        const CShown shown(page);
        EXPECT_EQ(shown.GetPixel(chart.m_layout.m_middles[slot], chart.m_layout.m_rcDraw.bottom - TimeAxisHeight / 2), g_scheme[SchemeAxes])
            << period;
    }
}

// "15:00" behind the dates would seem to be that of the day before.
TEST_F(KlineChart, AnHourStandsOnlyWhereItsDayIsNamed)
{
    CChartPage page({ 900, 600 });
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.ProcessMsg(WM_UNIT_SETPERIOD, Period60Minutes, 0);
    for (const int wanted : { 60, 80, 100, 110, 120, 130 }) {
        chart.m_layout.m_barsWanted = wanted;
        chart.m_layout.LayoutBars();
        const CShown shown(page);
        const DayRecord* bars = chart.Bars().data() + chart.m_layout.m_firstBar;
        const int bottom = chart.m_layout.m_rcDraw.bottom;
        bool isNamed = true; // the first day's name has no mark
        for (size_t slot = 1; slot < static_cast<size_t>(chart.m_layout.m_barsShown); ++slot) {
            bool hasMark = true;
            for (int y = bottom - TimeAxisHeight + 4; y < bottom - 1; ++y)
                hasMark &= shown.GetPixel(chart.m_layout.m_middles[slot], y) == g_scheme[SchemeAxes];
            if (bars[slot].dateWord != bars[slot - 1].dateWord)
                isNamed = hasMark;
            else
                EXPECT_LE(hasMark, isNamed) << wanted << " bars, " << slot;
        }
    }
}

TEST_F(KlineChart, NothingToShowIsNoFault)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    chart.ProcessMsg(WM_PAINT, 0, 0); // no instrument yet
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    for (const int bars : { 0, 1, 2 }) {
        chart.m_rawBars.resize(static_cast<size_t>(bars));
        chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
        EXPECT_EQ(chart.m_bars.GetCount(), bars);
        for (const std::uint32_t message : { std::uint32_t { WM_UNIT_TICK }, std::uint32_t { WM_UNIT_REBUILD }, std::uint32_t { WM_PAINT },
                 std::uint32_t { WM_UNIT_REPAINTALL } })
            chart.ProcessMsg(message, 0, 0);
        for (const int key : { VK_LEFT, VK_RIGHT, VK_HOME, VK_END, VK_UP, VK_DOWN, VK_DELETE, VK_ESCAPE })
            Key(chart, key);
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(300, 300));
    }
    for (const CSize size : { CSize { 0, 0 }, { 60, 17 }, { 51, 40 }, { 300, 90 } }) {
        chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(size.cx, size.cy));
        chart.ProcessMsg(WM_PAINT, 0, 0);
    }
    chart.SetPeriod(Period1Minute); // offline it has no bars
    ASSERT_EQ(chart.m_bars.GetCount(), 0);
    chart.ProcessMsg(WM_CHAR, ']', 0);
    EXPECT_EQ(chart.GetPeriod(), Period5Minutes);
}

// ---- With a quote host

class KlineChartOnline : public testing::Test
{
protected:
    void SetUp() override
    {
        g_settings = {};
        g_charts = {};
        ASSERT_TRUE(session.Connect());
        g_state.tradingDate = MadeMarketDate;
    }
    void Answer(CChartPage& page)
    {
        session.supervisor.SetReceiver(KindComView, session.windows.Add([&page](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
            return page.SendMessage(message, wParam, lParam);
        }));
    }
    bool ShowsEveryDayOfOverlay(const char* code, bool turnsOn = false)
    {
        OverlayMemory = { .codes = { { Shenzhen, code } } };
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        if (turnsOn && session.RunUntil([&] { return chart.m_bars.GetCount() > 0; })) {
            page.NewRequestId();
            CChartPage::Show(chart, g_stockTable->GetCodeIndex("600000", Shanghai));
        }
        const bool isWhole = session.RunUntil([&] {
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            const bool isShown = chart.m_panes.HasOverlay(g_stockTable->GetCodeIndex(code, Shenzhen));
            const FxtSeries* overlay = isShown ? chart.m_panes.GetSeries(0).back().get() : nullptr;
            return overlay && overlay->bars.size() > 100 && std::none_of(overlay->bars.end() - 100, overlay->bars.end(), IsGapBar);
        });
        OverlayMemory = {};
        return isWhole;
    }

    CTestMarket market;
    CTestSession session { market.host.MainPort(), market.host.SecondPort() };
};

TEST_F(KlineChartOnline, OlderBarsComePageByPage)
{
    g_state.networkCondition = 0; // 140 bars a page
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);

    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodDay, 0);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0; }));
    EXPECT_GE(chart.m_bars.GetCount(), 139);
    EXPECT_LE(chart.m_bars.GetCount(), 141);
    const int newest = chart.Bars().back().date;
    // They just fill the chart. More come by themselves, so that long averages begin at its left edge.
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_layout.m_firstBar >= 60; }));
    // The same holds however fast the user zooms out, and no part of the chart stays empty.
    for (int i = 0; i < 3; ++i)
        Key(chart, VK_DOWN);
    ASSERT_TRUE(session.RunUntil(
        [&] { return chart.m_layout.m_firstBar >= 60 && chart.m_layout.m_barsShown + EmptySlots == chart.m_layout.m_barsWanted; }));
    const int first = chart.m_bars.GetCount();
    chart.m_layout.m_barsWanted = first + 3;
    chart.m_layout.LayoutBars();
    Key(chart, VK_DOWN); // all of them show: older ones are asked for
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > first || chart.m_bars.HasAll(); }));
    EXPECT_GT(chart.m_bars.GetCount(), first);
    EXPECT_EQ(chart.Bars().back().date, newest);
    for (size_t i = 1; i < chart.Bars().size(); ++i)
        ASSERT_LT(chart.Bars()[i - 1].date, chart.Bars()[i].date);

    // Scrolling there keeps what is seen in its place.
    chart.m_layout.m_barsWanted = 60;
    chart.m_layout.LayoutBars();
    const int held = chart.m_bars.GetCount();
    while (!chart.m_bars.HasAll() && chart.m_bars.GetCount() == held) {
        Key(chart, VK_HOME);
        const int date = chart.Bars()[static_cast<size_t>(chart.m_layout.m_firstBar)].date;
        Key(chart, VK_LEFT);
        ASSERT_TRUE(session.RunUntil([&] { return !chart.m_isAwaiting; }));
        EXPECT_LE(std::abs(chart.m_layout.FindBarByDate(date) - chart.m_layout.m_firstBar), chart.m_layout.m_barsWanted);
    }

    // Weeks that come when months are wanted already are not taken for them.
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodWeek, 0);
    chart.ProcessMsg(WM_UNIT_SETPERIOD, PeriodMonth, 0);
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 1; }));
    for (size_t i = 1; i < chart.Bars().size(); ++i)
        ASSERT_NE(chart.Bars()[i - 1].date / 100, chart.Bars()[i].date / 100);
}

TEST_F(KlineChartOnline, ALineThatBeginsOnAnOlderBarBringsItIn)
{
    g_state.networkCondition = 0; // 140 bars a page
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_layout.m_firstBar >= 60 && !chart.m_isAwaiting; }));
    DrawLineRecord line { .code = "000001", .indicator = "STANDK", .period = PeriodDay, .tool = DrawToolHorizontal };
    line.time1 = chart.Bars().front().date - 10000;
    g_drawLines.Load();
    ASSERT_TRUE(g_drawLines.Add(line));
    chart.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_TRUE(session.RunUntil([&] { return chart.Bars().front().date <= line.time1; }));
    g_drawLines = {};
}

// Before the first trade, and of a suspended share all day.
TEST_F(KlineChartOnline, ADayWithoutATradeHasNoBarAndNoneIsMissingWhereOlderPagesJoin)
{
    market.host.Clock().Set(MadeMarketDate, 9 * 3600, 0);
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    std::vector<int> days[2];
    for (const int condition : { 0, 4 }) { // in pages of 140 bars, and in one
        g_state.networkCondition = condition;
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        QuoteRecord untraded {};
        untraded.prevClose = RecordOf(index)->prevClose;
        g_stockTable->SetQuote(Shenzhen, index, &untraded);
        CChartPage::Show(chart, index);
        EXPECT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 200 && !chart.m_isAwaiting; }));
        for (const DayRecord& bar : chart.Bars())
            days[condition != 0].push_back(bar.date);
    }
    market.host.Clock().Set(MadeMarketDate, 10 * 3600, 0);
    ASSERT_GE(days[1].size(), days[0].size());
    EXPECT_LT(days[0].back(), MadeMarketDate);
    EXPECT_TRUE(std::ranges::equal(days[0], std::span(days[1]).last(days[0].size())));
}

TEST_F(KlineChartOnline, AnImpossibleDateCostsItsBarAndNoneBeforeIt)
{
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    size_t all = 0;
    for (const std::optional<int> date : { std::optional<int>(), std::optional(20261399), std::optional(0) }) {
        int spoilt = 0;
        g_state.networkCondition = 0; // 140 bars a page
        CChartPage page;
        CTestChart& chart = page.AddChart();
        session.supervisor.SetReceiver(KindComView, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
            spoilt += date && SpoilPage(message, wParam, *date);
            return page.SendMessage(message, wParam, lParam);
        }));
        chart.m_bars.SetPeriod(PeriodWeek);
        CChartPage::Show(chart, index);
        ASSERT_TRUE(session.RunUntil([&] {
            if (!chart.m_isAwaiting && !chart.m_bars.HasAll())
                chart.m_bars.Load(CFxtBars::ToShow);
            return chart.m_bars.HasAll();
        }));
        all = date ? all : chart.Bars().size();
        EXPECT_EQ(spoilt > 1, date.has_value());
        EXPECT_EQ(chart.Bars().size() + static_cast<size_t>(spoilt), all);
    }
}

TEST_F(KlineChartOnline, WhatIsTradedWhileOlderBarsComeCountsInTheNewestOne)
{
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    for (const auto& [period, perLot] : { std::pair(PeriodWeek, 1u), { Period1Minute, 100u } }) {
        g_state.networkCondition = 0; // 140 bars a page
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        chart.m_bars.SetPeriod(period);
        CChartPage::Show(chart, index);
        ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
        QuoteRecord quote {};
        g_stockTable->GetQuote(chart.Code, &quote);
        const auto trade = [&](int lots) {
            quote.volume += lots;
            g_stockTable->SetQuote(Shenzhen, index, &quote);
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            return +chart.Bars().back().volume;
        };
        const std::uint32_t before = trade(500);
        const int held = chart.m_bars.GetCount();
        chart.m_bars.Load(CFxtBars::ToShow);
        ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > held && !chart.m_isAwaiting; }));
        EXPECT_EQ(trade(300), before + 300 * perLot) << period;
    }
}

TEST_F(KlineChartOnline, OlderMinutesJoinWithoutAGapThoughTheHostCountsOtherwise)
{
    constexpr int ten = 10 * 3600, aMinute = 60;
    constexpr std::ptrdiff_t wholeDay = 240;
    g_state.networkCondition = 0; // 140 bars a page
    for (const int difference : { aMinute, 0, -aMinute }) {
        market.host.Clock().Set(MadeMarketDate, ten, 0);
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        chart.SetPeriod(Period1Minute);
        ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 200 && !chart.m_isAwaiting; }));
        market.host.Clock().Set(MadeMarketDate, ten + difference, 0);
        for (int more = 0; more < 2; ++more) {
            const int held = chart.m_bars.GetCount();
            chart.m_bars.Load(CFxtBars::ToShow);
            ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > held && !chart.m_isAwaiting; }));
        }
        const std::vector<DayRecord>& bars = chart.Bars();
        const int today = bars.back().dateWord, first = bars.front().dateWord;
        for (const DayRecord& bar : bars) {
            if (bar.dateWord != today && bar.dateWord != first) {
                ASSERT_EQ(std::ranges::count(bars, +bar.dateWord, [](const DayRecord& one) { return +one.dateWord; }), wholeDay)
                    << difference;
            }
        }
    }
    market.host.Clock().Set(MadeMarketDate, ten, 0);
}

TEST_F(KlineChartOnline, MinutesAreLoadedAnewOnlyWhereTradesWereMissed)
{
    constexpr int backward = 2, minute = 60, ten = 10 * 3600;
    const struct
    {
        int adjustment;
        float last;
        std::vector<int> looks; // so many minutes after one another
        int loads;
    } cases[] = { { backward, 10, { 1, 1, 1, 1, 1 }, 0 }, { 0, 0, { 1, 1, 1, 1, 1 }, 0 }, { 0, 10, { 1, 5, 1 }, 1 } };
    for (const auto& one : cases) {
        g_state.adjustment.mode = one.adjustment;
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        const auto hasBars = [&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; };
        chart.SetPeriod(Period1Minute);
        ASSERT_TRUE(session.RunUntil(hasBars));
        if (one.last == 0) { // no trade so far today
            std::vector<DayRecord> bars = chart.m_rawBars;
            std::erase_if(bars, [](const DayRecord& bar) { return MinuteDateToInt(bar.dateWord) == MadeMarketDate; });
            chart.OnBars(chart.m_bars.ShowBars(std::move(bars)));
        }
        int loads = 0, now = ten;
        for (const int minutes : one.looks) {
            g_hostClockOffset[0] += minutes * minute;
            market.host.Clock().Set(MadeMarketDate, now += minutes * minute, 0);
            QuoteRecord quote { .prevClose = 10 };
            quote.last = one.last;
            g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            loads += chart.m_isAwaiting;
            ASSERT_TRUE(session.RunUntil(hasBars));
        }
        EXPECT_EQ(loads, one.loads) << one.adjustment << " " << one.last;
        g_hostClockOffset[0] -= now - ten;
        market.host.Clock().Set(MadeMarketDate, ten, 0);
    }
}

TEST_F(KlineChartOnline, WhoTakesBackwardAdjustmentOffSeesWhatWasTradedMeanwhile)
{
    for (const auto& [period, perLot] : { std::pair(PeriodDay, 100u), { PeriodWeek, 1u }, { Period1Minute, 100u } }) {
        g_state.adjustment.mode = AdjustBackward;
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        chart.m_bars.SetPeriod(period);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
        chart.m_isMovedAway = true; // as if there were a dividend also among the minutes
        const DayRecord loaded = chart.Bars().back();
        const std::uint32_t before = chart.m_rawBars.back().volume;
        QuoteRecord quote {};
        g_stockTable->GetQuote(chart.Code, &quote);
        for (const int lots : { 0, 500 }) {
            quote.volume += lots;
            quote.last += 0.01f;
            g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            EXPECT_EQ(std::memcmp(&chart.Bars().back(), &loaded, sizeof loaded), 0) << period;
        }
        g_state.adjustment.mode = 0;
        chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
        if (period == Period1Minute) { // only the host knows them
            const int held = chart.m_bars.GetCount();
            chart.m_isAwaiting = true; // older ones
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            EXPECT_EQ(chart.m_bars.GetCount(), held);
            chart.m_isAwaiting = false;
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            EXPECT_TRUE(chart.m_isAwaiting);
            continue;
        }
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        EXPECT_EQ(chart.Bars().back().volume, before + 500 * perLot) << period;
        EXPECT_EQ(chart.Bars().back().close, quote.last) << period;
    }
}

// The day's bars are kept here from the first opening on, as they were then.
TEST_F(KlineChartOnline, WhatIsAdjustedBackwardIsCurrentWheneverItOpens)
{
    constexpr int hour = 3600;
    g_state.adjustment.mode = AdjustBackward;
    std::uint32_t before = 0;
    for (const int hours : { 10, 11 }) {
        market.host.Clock().Set(MadeMarketDate, hours * hour, 0);
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        EXPECT_TRUE(session.RunUntil([&] {
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            return chart.m_bars.GetCount() > 0 && chart.m_rawBars.back().volume > before;
        })) << hours;
        before = chart.m_rawBars.back().volume;
        EXPECT_GT(chart.Bars().back().close, 1.01f * chart.m_rawBars.back().close);
    }
    market.host.Clock().Set(MadeMarketDate, 10 * hour, 0);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("999999", Shanghai)); // nothing to adjust
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    quote.last += 1;
    g_stockTable->SetQuote(Shanghai, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_EQ(chart.Bars().back().close, quote.last);
}

TEST_F(KlineChartOnline, TheHostServesLocalDaysWhileSomeAreMissing)
{
    constexpr size_t missing = 20;
    g_settings.localBars = true;
    for (const int market : { Shenzhen, Shanghai }) { // the share, and the index that tells how far the days reach
        const std::string path = GetDayFileName(market, "000001");
        std::string days = files::Read(path).value_or("");
        ASSERT_GT(days.size(), missing * sizeof(DayRecord));
        days.resize(days.size() - missing * sizeof(DayRecord));
        files::Replace(path, days);
    }
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 1; }));
    EXPECT_EQ(int { chart.Bars().end()[-2].date }, GetPrevTradingDate());
}

TEST_F(KlineChartOnline, TheCostsBesideItAreTheSameBeforeAndAfterZoomingOut)
{
    g_state.networkCondition = 0; // 140 bars a page
    CCostsPage page;
    CTestChart& chart = page.chart;
    Answer(page);
    page.ShowBoth(g_stockTable->GetCodeIndex("000001", Shenzhen));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
    const std::string before = page.Read();
    EXPECT_NE(before.find("90%成本"), std::string::npos) << before;
    ASSERT_TRUE(session.RunUntil([&] {
        Key(chart, VK_DOWN);
        return chart.m_bars.HasAll();
    }));
    EXPECT_EQ(page.Read(), before);
}

TEST_F(KlineChartOnline, TheCursorStaysOnItsDayWhenOlderBarsCome)
{
    g_state.networkCondition = 0; // 140 bars a page
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
    for (int i = 0; i < 20; ++i)
        Key(chart, VK_LEFT);
    const auto dateAtCursor = [&] { return +chart.Bars()[static_cast<size_t>(chart.m_marks.cursor.bar)].date; };
    const int date = dateAtCursor();
    chart.ProcessMsg(WM_MOUSEWHEEL, static_cast<WPARAM>(120) << 16, MAKELPARAM(900, 100));
    const int held = chart.m_bars.GetCount();
    for (int i = 0; i < 20 && !chart.m_isAwaiting; ++i)
        Key(chart, VK_DOWN);
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > held; }));
    EXPECT_EQ(dateAtCursor(), date);
    EXPECT_EQ(chart.m_layout.XToBar(chart.m_layout.FindCursor(chart.m_marks.cursor).x), chart.m_marks.cursor.bar);
}

TEST_F(KlineChartOnline, AnOverlayHasEveryDaySinceItsFileWasWritten)
{
    const std::string path = GetDayFileName(Shenzhen, "399001");
    const std::string whole = files::Read(path).value_or("");
    constexpr size_t missing = 10 * sizeof(StoredDayRecord);
    ASSERT_GT(whole.size(), 10 * missing);
    for (const bool turnsOn : { false, true }) { // before the host has answered
        files::Replace(path, std::string_view(whole).substr(0, whole.size() - missing));
        EXPECT_TRUE(ShowsEveryDayOfOverlay("399001", turnsOn)) << turnsOn;
        const std::string completed = files::Read(path).value_or("");
        EXPECT_GE(completed.size() + sizeof(StoredDayRecord), whole.size());
        EXPECT_TRUE(whole.starts_with(completed)) << "as the file had them";
    }
}

TEST_F(KlineChartOnline, TheStatisticsOfEachDayComeAnewWithTheNextOne)
{
    const auto optionsBefore = std::exchange(g_HostOptions, {});
    g_HostOptions.secondCodeSet = true;
    g_formulas = std::make_unique<CalcInterface>();
    g_formulas->Init("install\\", g_strUserPath, "");
    g_formulas->GetIndexInfo(IndicatorFormula, "MACD")->status |= NeedsStatistics;
    {
        CChartPage page;
        CTestChart& chart = page.AddChart();
        Answer(page);
        CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        CodeExtraRecord& extra = *g_stockTable->GetCodeExtra(Shenzhen, chart.Code->index);
        for (const char* when : { "first", "after a night" }) {
            EXPECT_TRUE(session.RunUntil([&] { return extra.hasDayStatistics != 0; })) << when;
            extra.hasDayStatistics = 0; // the morning's login brings new tables, and pages load anew
            page.NewRequestId();
            chart.ProcessMsg(WM_PAINT, 1, 0);
        }
    }
    g_formulas.reset();
    g_HostOptions = optionsBefore;
}

TEST_F(KlineChartOnline, TheZoomStaysBeyondAPageOfBars)
{
    g_state.networkCondition = 0; // 140 bars a page
    constexpr int wanted = 200;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    const auto showsAll = [&] { return chart.m_layout.m_barsShown == wanted && chart.m_layout.IsAtEnd(); };
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    ASSERT_TRUE(session.RunUntil([&] {
        if (chart.m_bars.GetCount() < wanted && !chart.m_isAwaiting)
            Key(chart, VK_DOWN);
        return chart.m_bars.GetCount() >= wanted;
    }));
    chart.m_layout.m_barsWanted = wanted + EmptySlots;
    chart.m_layout.LayoutBars();
    page.NewRequestId();
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("600000", Shanghai));
    EXPECT_TRUE(session.RunUntil(showsAll)) << "the next share: " << chart.m_layout.m_barsShown;
    chart.SetPeriod(PeriodYear); // it has but a few
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.HasAll(); }));
    chart.SetPeriod(PeriodDay);
    EXPECT_TRUE(session.RunUntil(showsAll)) << "another period and back: " << chart.m_layout.m_barsShown;
    chart.ProcessMsg(WM_PAINT, 1, 0);
    EXPECT_TRUE(session.RunUntil(showsAll)) << "loaded anew: " << chart.m_layout.m_barsShown;
    chart.SaveChartDefaults();
    CChartPage next;
    EXPECT_EQ(next.AddChart().m_layout.m_barsWanted, wanted + EmptySlots) << "that of an index";

    ASSERT_TRUE(session.RunUntil([&] {
        if (!chart.m_isAwaiting)
            Key(chart, VK_DOWN);
        return chart.m_bars.HasAll() && chart.m_layout.m_barsShown == chart.m_bars.GetCount();
    }));
    page.NewRequestId();
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    EXPECT_TRUE(session.RunUntil([&] { return chart.m_layout.m_barsShown > wanted * 2; })) << "behind a whole history";
}

TEST_F(KlineChartOnline, TheZoomStaysWhereBarsComeWhileAnOverlayAsksForMissingDays)
{
    CreateLocalStores();
    const CompositeMemberRecord member = Member(Shanghai, "600000");
    ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, MadeMarketDate - 10000), { &member, 1 }));
    g_stockTable->AppendLocalCodes(Shenzhen, true);
    OverlayMemory = { .codes = { { Shenzhen, "393001" } } };
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    const int wanted = chart.m_layout.m_barsWanted;
    g_state.tradingDate = NextWorkdayDate(NextWorkdayDate(MadeMarketDate)); // so that days are missing
    int asked = 0;
    g_shell.isFrameShown = [] { return true; };
    g_shell.offerDayDownload = [&](std::string_view) {
        ++asked;
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0); // as with a new link
        return !session.RunUntil([&] { return chart.m_bars.GetCount() > 0; });
    };
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    EXPECT_TRUE(session.RunUntil([&] { return !chart.m_isAwaiting; }));
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(chart.m_layout.m_barsWanted, wanted);
    g_localCodes->RemoveComposite(0);
    g_shell = {};
    OverlayMemory = {};
}

// The share's chart has its newest day all the while. As with gold, which trades at night, the day of the contract ends later.
TEST_F(KlineChartOnline, AnOverlayKeepsTheDayThatEndsWhileItShows)
{
    constexpr int friday = MadeMarketDate, monday = 20261228, hour = 10;
    ASSERT_TRUE(session.Connect(1));
    const CodeRecord* contract = RecordOf(g_stockTable->GetCodeIndex("CUL8", 30));
    ASSERT_TRUE(contract);
    const std::string path = GetDayFileName(contract->market, text::Field(contract->code));
    files::Delete(path);
    OverlayMemory = { .codes = { IdOf(*contract) } };
    g_state.tradingDate = monday;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    const auto showsFriday = [&] {
        const FxtSeries& overlay = *chart.m_panes.GetSeries(0).back();
        return overlay.IsOverlay() && std::ranges::count(overlay.bars, friday, [](const DayRecord& bar) { return +bar.date; }) == 1;
    };
    std::optional<CMorningClock> clock;
    for (const int date : { friday, monday }) {
        clock.emplace(date, hour);
        market.host.Clock().Set(date, hour * 3600, 0);
        QuoteRecord quote { .prevClose = 100 };
        quote.open = quote.high = quote.low = quote.last = static_cast<float>(date - friday + 100);
        DsQuoteExtraRecord extra {};
        extra.date = date;
        g_stockTable->SetDsQuote(contract, &quote, nullptr, &extra);
        if (date == friday)
            CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
        else
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        const int lastWhole = date == friday ? friday - 1 : friday;
        EXPECT_TRUE(session.RunUntil([&] { return showsFriday() && GetLastDayDateOf(path) == lastWhole; })) << date;
    }
    market.host.Clock().Set(friday, hour * 3600, 0);
    OverlayMemory = {};
}

TEST_F(KlineChartOnline, AdjustedBarsOfLongPeriodsAreMadeOfTheirDaysWithoutAFile)
{
    g_state.adjustment.mode = 1;
    int shares = 0;
    for (int index = 0; const CodeRecord* code = g_stockTable->GetCodeRecord(index); ++index) {
        const std::vector<GbbqRecord> events = g_stockTable->GetCapitalChanges(code, true);
        if (events.empty() || PeriodKey(PeriodQuarter, events.back().date) != PeriodKey(PeriodQuarter, MadeMarketDate))
            continue;
        ++shares;
        files::Delete(GetDayFileName(code->market, text::Field(code->code)));
        for (const int period : { PeriodQuarter, PeriodYear }) {
            CChartPage page;
            CTestChart& chart = page.AddChart();
            Answer(page);
            chart.m_bars.SetPeriod(period);
            CChartPage::Show(chart, index);
            EXPECT_TRUE(session.RunUntil([&] {
                std::vector<DayRecord> days = ReadCachedDays(code);
                if (days.empty() || PeriodKey(period, days.front().date) > events.front().date)
                    return false;
                g_stockTable->GetHistory(code, days, 0, static_cast<int>(days.size()) - 1, AdjustForward, PeriodDay);
                days.resize(static_cast<size_t>(BuildPeriodBars(days, period, code)));
                const auto right = std::span(days).subspan(1); // the first may lack days
                const std::vector<DayRecord>& shown = chart.Bars();
                return shown.size() >= right.size()
                    && std::ranges::equal(right, std::span(shown).last(right.size()), [](const DayRecord& one, const DayRecord& other) {
                           return one.date == other.date && one.open == other.open && one.high == other.high && one.low == other.low
                               && one.close == other.close;
                       });
            })) << index
                << " " << period;
        }
    }
    EXPECT_GT(shares, 0);
}

TEST_F(KlineChartOnline, AnOverlayNeedsNoFile)
{
    files::Delete(GetDayFileName(Shenzhen, "399001"));
    EXPECT_TRUE(ShowsEveryDayOfOverlay("399001"));
}

TEST_F(KlineChartOnline, TheDaysFirstTradeBringsTheBarsOfAChartThatIsOpenedLater)
{
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    const auto board = market.host.Market().Board();
    const CInstrumentDay* day = board->Find(Shenzhen, "000001");
    ASSERT_TRUE(day);
    constexpr int before = 9 * 3600, after = 10 * 3600;
    for (const int period : { PeriodWeek, PeriodDays }) {
        std::vector<DayRecord> bars[2];
        for (const int opened : { before, after }) {
            CChartPage page;
            CTestChart& chart = page.AddChart();
            Answer(page);
            const auto hasBars = [&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; };
            for (const int now : { opened, after }) {
                market.host.Clock().Set(MadeMarketDate, now, 0);
                const QuoteRecord quote = board->Day().QuoteAt(*day, now);
                g_stockTable->SetQuote(Shenzhen, index, &quote);
                if (chart.Code) {
                    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
                } else {
                    chart.m_bars.SetPeriod(period);
                    CChartPage::Show(chart, index);
                }
                ASSERT_TRUE(session.RunUntil(hasBars));
            }
            bars[opened == after] = chart.Bars();
        }
        for (size_t i = 1; i <= 3; ++i) {
            const DayRecord &kept = bars[0].end()[-static_cast<std::ptrdiff_t>(i)], &fresh = bars[1].end()[-static_cast<std::ptrdiff_t>(i)];
            EXPECT_EQ(kept.date, fresh.date) << period;
            EXPECT_EQ(kept.volume, fresh.volume) << period;
            EXPECT_EQ(kept.open, fresh.open) << period;
        }
    }
}

// Only pages are told of a link that is back.
TEST_F(KlineChartOnline, ADayThatWasOpenedWithoutALinkComesWithIt)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));

    g_bHqConnected = 0;
    CUnitTabDlg window(&page, chart.StockIndex, { .bar = { .date = MadeMarketDate } });
    session.supervisor.SetReceiver(KindUnitTabDlg, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
        return window.SendMessage(message, wParam, lParam);
    }));
    ASSERT_TRUE(window.Create(CUnitTabDlg::IDD, &page));
    window.KillTimer(UnitTimer5s);
    const auto* trades = dynamic_cast<CTickUnit*>(window.GetUnit(CUnitTabDlg::DetailSlot));
    ASSERT_TRUE(trades);
    const int asked = market.host.RequestCount(wire::TypeTradeDetail); // trades that were seen before may show already
    g_bHqConnected = 1;
    window.SendMessage(WM_TIMER, UnitTimer5s);
    EXPECT_TRUE(session.RunUntil([&] { return market.host.RequestCount(wire::TypeTradeDetail) > asked && !trades->GetTicks().empty(); }));
}

// Pages alone are told of quotes.
TEST_F(KlineChartOnline, TheTradesInTheWindowOfTheRunningDayGoOn)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    CChartPage::Show(chart, g_stockTable->GetCodeIndex("000001", Shenzhen));
    ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
    size_t held = 0, then = 0;
    CRobot robot;
    robot.Later([&] {
        auto* window = dynamic_cast<CUnitTabDlg*>(CWnd::GetActiveWindow());
        ASSERT_TRUE(window);
        session.supervisor.SetReceiver(KindUnitTabDlg, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
            return window->SendMessage(message, wParam, lParam);
        }));
        window->SetDetailTab(CUnitTabDlg::TradesTab);
        const auto* trades = dynamic_cast<CTickUnit*>(window->GetUnit(CUnitTabDlg::DetailSlot));
        EXPECT_TRUE(session.RunUntil([&] { return !trades->GetTicks().empty() && !trades->IsLoading(); }));
        held = trades->GetTicks().size();
        QuoteRecord quote {};
        g_stockTable->GetQuote(chart.Code, &quote);
        quote.volume += 500;
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        page.SendMessage(WM_HQ_PUSH, static_cast<WPARAM>(chart.StockIndex));
        then = trades->GetTicks().size();
        window->OnCancel();
    });
    Key(chart, VK_LEFT); // on the newest day
    Key(chart, VK_RETURN);
    EXPECT_GT(held, 0u);
    EXPECT_EQ(then, held + 1);
}

// The store often has a quote of an hour ago: of each instrument that was seen then.
TEST_F(KlineChartOnline, BarsCountOnceWhatWasTradedSinceAnOldQuote)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    Answer(page);
    const auto board = market.host.Market().Board();
    const CInstrumentDay* day = board->Find(Shenzhen, "000001");
    ASSERT_TRUE(day);
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    constexpr int now = 10 * 3600, longAgo = 25 * 60;
    const QuoteRecord newest = board->Day().QuoteAt(*day, now);
    for (const int period : { Period1Minute, Period60Minutes, PeriodDay, PeriodWeek, PeriodMonth }) {
        DayRecord bars[2];
        for (const bool isOld : { false, true }) {
            QuoteRecord known = isOld ? board->Day().QuoteAt(*day, now - longAgo) : newest;
            known.stamp = isOld ? 1 : newest.stamp;
            const QuoteDepthRecord depth {};
            g_stockTable->SetQuote(Shenzhen, code->index, &known, &depth);
            chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
            chart.m_bars.SetPeriod(period);
            CChartPage::Show(chart, index);
            ASSERT_TRUE(session.RunUntil([&] { return chart.m_bars.GetCount() > 0 && !chart.m_isAwaiting; }));
            g_stockTable->SetQuote(Shenzhen, code->index, &newest);
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            bars[isOld] = chart.Bars().back();
        }
        EXPECT_EQ(bars[0].volume, bars[1].volume) << period;
        EXPECT_EQ(bars[0].amount, bars[1].amount) << period;
        EXPECT_EQ(bars[0].high, bars[1].high) << period;
        EXPECT_EQ(bars[0].low, bars[1].low) << period;
    }
}

TEST_F(KlineChart, WithoutAQuoteNoBarIsMadeUpForToday)
{
    const int index = g_stockTable->GetCodeIndex("000001", 0);
    g_nHostToday = g_state.tradingDate = 20261228; // the day after the last stored one
    g_state.isTableStale = false;
    QuoteRecord unquoted {};
    unquoted.prevClose = RecordOf(index)->prevClose;
    g_stockTable->SetQuote(Shenzhen, index, &unquoted);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, index);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_EQ(+chart.Bars().back().date, MadeMarketDate);

    LoadExtendedMarkets();
    const CodeRecord* currency = g_stockTable->FindCodeRecord("USDCNY", 10); // it has no volumes
    ASSERT_TRUE(currency);
    DsQuoteExtraRecord extra {};
    extra.date = std::exchange(g_nHostToday, 20261229); // there it is still the day before
    g_stockTable->SetDsQuote(currency, &unquoted, nullptr, &extra);
    page.Show(chart, g_stockTable->GetGlobalIndex(currency));
    EXPECT_EQ(+chart.Bars().back().date, MadeMarketDate);
    chart.SetPeriod(PeriodMonth);
    EXPECT_EQ(chart.Bars().back().date / 100, MadeMarketDate / 100) << "the month so far is true";

    constexpr int openEndFunds = 33;
    g_nHostToday = MadeMarketDate;
    page.Show(chart, g_stockTable->GetGlobalIndex(g_stockTable->FindCodeRecord("000001", openEndFunds)));
    chart.SetPeriod(PeriodDay);
    EXPECT_EQ(+chart.Bars().back().date, MadeMarketDate) << "today's net value is stored";
}

// The stored days may end before yesterday.
TEST_F(KlineChart, TodaysChangeCountsFromTheCloseThatTheQuoteTells)
{
    const int index = g_stockTable->GetCodeIndex("000001", 0);
    g_nHostToday = g_state.tradingDate = 20261229;
    g_state.isTableStale = false;
    const QuoteRecord quote { .prevClose = 4, .open = 5, .high = 5, .low = 5, .last = 5, .volume = 1000 };
    g_stockTable->SetQuote(Shenzhen, index, &quote);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, index);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    ASSERT_EQ(+chart.Bars().back().date, 20261229);
    BarTextRecord texts;
    ASSERT_TRUE(chart.m_bars.FormatBarValues(chart.m_bars.GetCount() - 1, texts));
    EXPECT_EQ(texts.changePercent, "25.00%");
}

TEST_F(KlineChart, TheFirstTradeOfAWeekLeavesTheWeekBeforeAsItWas)
{
    const int index = g_stockTable->GetCodeIndex("000001", 0);
    g_nHostToday = g_state.tradingDate = 20261228; // a Monday
    g_state.isTableStale = false;
    QuoteRecord quote { .prevClose = RecordOf(index)->prevClose };
    g_stockTable->SetQuote(Shenzhen, index, &quote);
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, index);
    chart.SetPeriod(PeriodWeek);
    const std::vector<DayRecord> before = chart.Bars();
    for (const int lots : { 1000, 1500 }) {
        quote.open = quote.low = quote.prevClose * 0.9f;
        quote.last = quote.high = quote.prevClose * 1.1f;
        quote.volume = lots;
        g_stockTable->SetQuote(Shenzhen, index, &quote);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        ASSERT_EQ(chart.Bars().size(), before.size() + 1);
        EXPECT_EQ(std::memcmp(chart.Bars().data(), before.data(), before.size() * sizeof(DayRecord)), 0);
        const DayRecord& week = chart.Bars().back();
        EXPECT_EQ(+week.date, 20261228);
        EXPECT_EQ((std::array<float, 4> { week.open, week.high, week.low, week.close }),
            (std::array<float, 4> { quote.open, quote.high, quote.low, quote.last }));
        EXPECT_EQ(+week.volume, static_cast<unsigned>(lots)); // long periods count hundreds of shares
    }
}

TEST_F(KlineChart, SmallTradesAddUpInTheBarOfAWeek)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("999999", 1));
    chart.SetPeriod(PeriodWeek);
    const unsigned before = chart.Bars().back().volume; // in hundreds
    g_state.isTableStale = false;
    QuoteRecord quote { .prevClose = 3000 };
    quote.last = 3000;
    quote.volume = 1000;
    for (int i = 0; i <= 10; ++i, quote.volume += 30) {
        g_stockTable->SetQuote(Shanghai, chart.Code->index, &quote);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    }
    EXPECT_EQ(+chart.Bars().back().volume, before + 3);
}

// On the day after a settlement the series stands for another contract, whose own day before only the quote tells.
TEST_F(KlineChart, TodaysChangeOfAContractSeriesCountsFromItsNewContract)
{
    constexpr int today = 20261229;
    LoadExtendedMarkets();
    const CodeRecord* future = g_stockTable->FindDsRecord(47, "IFL0");
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetGlobalIndex(future));
    const QuoteRecord quote { .prevClose = 4000, .open = 4100, .high = 4100, .low = 4100, .last = 4100, .volume = 1000 };
    DsQuoteExtraRecord extra {};
    extra.date = today;
    g_stockTable->SetDsQuote(future, &quote, nullptr, &extra);
    chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
    ASSERT_EQ(+chart.Bars().back().date, today);
    BarTextRecord texts;
    g_bDsConnected = 1;
    const bool isFormatted = chart.m_bars.FormatBarValues(chart.m_bars.GetCount() - 1, texts);
    g_bDsConnected = 0;
    ASSERT_TRUE(isFormatted);
    EXPECT_EQ(texts.changePercent, "2.50%");
}

// Nothing loads the chart anew in the evening, when gold begins its next day.
TEST_F(KlineChart, TheWeekOfAFutureGoesOnWithItsNextDay)
{
    constexpr int monday = 20261228, tuesday = 20261229;
    LoadExtendedMarkets();
    const CodeRecord* future = g_stockTable->FindDsRecord(47, "IFL0");
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetGlobalIndex(future));
    chart.SetPeriod(PeriodWeek);
    for (const auto& [date, volume, ofWeek] : { std::tuple(monday, 1020, 1020u), { tuesday, 7, 1027u }, { tuesday, 533, 1553u } }) {
        clocks::SetForTest((DateToCTime(date) + 10 * 3600) * 1000);
        QuoteRecord quote { .prevClose = 3000 };
        quote.last = quote.open = quote.high = quote.low = 3000;
        quote.volume = volume;
        DsQuoteExtraRecord extra {};
        extra.date = date;
        g_stockTable->SetDsQuote(future, &quote, nullptr, &extra);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        EXPECT_EQ(+chart.Bars().back().volume, ofWeek);
    }
    clocks::SetForTest({});
}

TEST_F(KlineChart, TheFirstTradeOfADayBeginsItsFirstMinuteBar)
{
    constexpr int today = 20261228;
    constexpr int behind = 4 * 24 * 3600; // how far this machine's clock is wrong
    g_hostClockOffset[0] = behind;
    const auto setClock = [](int minute) { clocks::SetForTest((DateToCTime(today) + minute * 60 - behind) * 1000); };
    setClock(9 * 60);
    g_nHostToday = g_state.tradingDate = today;
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.SetPeriod(Period5Minutes);
    const std::vector<DayRecord> before = chart.Bars();
    ASSERT_EQ(MinuteDateToInt(before.back().dateWord), MadeMarketDate);

    chart.m_isAwaiting = true;            // else the host would be asked for what was missed
    constexpr float roundedAmount = 2e8f; // the amounts of its bars don't add up to it
    QuoteRecord quote { .prevClose = 10 };
    struct
    {
        int minute, lots;
        size_t bars;
        int end;
        unsigned volume;
    } const ticks[] = {
        { 9 * 60 + 20, 0, 0, 900, before.back().volume }, { 9 * 60 + 31, 700, 1, 575, 70000 }, { 9 * 60 + 32, 800, 1, 575, 80000 },
        { 9 * 60 + 36, 900, 2, 580, 10000 }, { 9 * 60 + 37, 900, 2, 580, 10000 }, { 9 * 60 + 41, 900, 3, 585, 0 },
        { 9 * 60 + 42, 900, 3, 585, 0 }, { 11 * 60 + 28, 900, 24, 690, 0 }, // the last one ends with the morning
    };
    for (const auto& tick : ticks) {
        setClock(tick.minute);
        quote.last = tick.lots ? 10.5f : 0;
        quote.volume = tick.lots;
        quote.amount = tick.lots == 900 ? roundedAmount : 12;
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        g_bHqConnected = 1;
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        g_bHqConnected = 0;
        ASSERT_EQ(chart.Bars().size(), before.size() + tick.bars) << tick.minute;
        EXPECT_EQ(std::memcmp(chart.Bars().data(), before.data(), before.size() * sizeof(DayRecord)), 0) << tick.minute;
        EXPECT_EQ(+chart.Bars().back().minute, tick.end);
        EXPECT_EQ(+chart.Bars().back().volume, tick.volume) << tick.minute;
        EXPECT_EQ(chart.Bars().back().amount > 0, tick.volume > 0) << tick.minute;
    }
    clocks::SetForTest({});
    g_hostClockOffset[0] = 0;
}

TEST_F(KlineChart, ClocksThatDifferByASecondMakeNoBarTwiceAndLoseNone)
{
    CChartPage page;
    CTestChart& chart = page.AddChart();
    page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    chart.SetPeriod(Period5Minutes);
    QuoteRecord quote { .prevClose = 10 };
    quote.last = 10;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    const std::vector<DayRecord> wholeDay = chart.m_rawBars;

    constexpr int beginning = 14 * 60 + 50; // of a bar
    struct
    {
        int newest, clock;
    } const cases[] = {
        { beginning, beginning },         // the terminal is ahead of the host's answer
        { beginning + 5, beginning - 1 }, // and behind it
    };
    g_bHqConnected = 1;
    for (const auto& loaded : cases) {
        const auto setClock = [](int minute) { clocks::SetForTest((DateToCTime(MadeMarketDate) + minute * 60) * 1000); };
        std::vector<DayRecord> bars = wholeDay;
        std::erase_if(
            bars, [&](const DayRecord& bar) { return MinuteDateToInt(bar.dateWord) == MadeMarketDate && bar.minute > loaded.newest; });
        setClock(loaded.clock);
        chart.OnBars(chart.m_bars.ShowBars(std::move(bars)));
        setClock(beginning);
        chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
        EXPECT_EQ(+chart.Bars().back().minute, beginning + 5) << loaded.newest;
        EXPECT_EQ(+chart.Bars().end()[-2].minute, beginning) << loaded.newest;
    }
    g_bHqConnected = 0;
    clocks::SetForTest({});
}
