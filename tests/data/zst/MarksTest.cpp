#include "data/bridge/ModuleEntries.h"
#include "data/pages/PageServices.h"
#include "data/pages/RenamedFormulas.h"
#include "data/pages/TradeMenu.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/MineTitles.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingDates.h"
#include "data/zst/ZstReplayDlg.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/zst/ChartFixture.h"

#include <array>
#include <set>

namespace
{

int CountInRow(CChartPage& page, const CRect& row, COLORREF color)
{
    CBitmap picture;
    CRobot().TakePicture(page, &picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    int count = 0;
    for (int x = row.left; x < row.right; ++x)
        count += dc.GetPixel(x, row.top) == color;
    return count;
}

} // namespace

TEST_F(IntradayChart, AlarmPricesAreDrawnWhereTheAxisReaches)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    const COLORREF color = RGB(192, 0, 192);
    for (const double part : { 0.55, 1.4 }) {
        const double price = chart.m_layout.m_axisCentre + part * chart.m_layout.m_axisHalfRange;
        g_charts.findPriceAlarm = [&](const CodeRecord* code) {
            return ChartStates::PriceAlarm { code == chart.Code ? static_cast<float>(price) : 0, 0 };
        };
        chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
        const int y = std::max(chart.m_layout.PriceToY(price), chart.m_layout.m_priceTop);
        EXPECT_EQ(CountInRow(page, { chart.m_layout.m_chartLeft, y, chart.m_layout.m_chartRight, y + 1 }, color) > 100, part < 1) << part;
    }
}

TEST_F(IntradayChart, WebPagesOpenFromButtonsBesideTheVolumes)
{
    ASSERT_TRUE(isConnected);
    std::string opened;
    g_shell.openLink = [&](std::string_view address, int, Origin) { opened = address; };
    g_mainConfig.webPages = { { "资金", "http://one/" }, { "一个很长很长的名称", "http://two/" } };
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_layout.m_chartBottom - 10));
    EXPECT_EQ(opened, "http://one/");
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_layout.m_chartBottom - 32));
    EXPECT_EQ(opened, "http://two/");
    opened.clear();
    chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(20, chart.m_layout.m_chartBottom - 54));
    EXPECT_EQ(opened, "");
    g_shell.openLink = {};
    g_mainConfig.webPages.clear();
}

TEST_F(IntradayChart, DaysAndIndicatorsAreKeptOverARun)
{
    g_charts.today = { true, 4 };
    g_charts.paneIndicator = "KDJ";
    g_charts.spread = { true, 30, 20, true };
    ASSERT_TRUE(WriteUserSettings());
    g_charts = {};
    ReadUserSettings();
    EXPECT_TRUE(g_charts.today.isOn);
    EXPECT_EQ(g_charts.today.days, 4);
    EXPECT_EQ(g_charts.paneIndicator, "KDJ");
    EXPECT_EQ(g_charts.spread.above, 30);
    EXPECT_TRUE(g_charts.spread.isRatio);
}

// The first minute of a session includes the auction before it.
TEST_F(IntradayChart, StatisticsFindTheMinuteBelowAPoint)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 2 };
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    struct Case
    {
        int record, day, daysBack, minute;
    };
    for (const Case& one :
        { Case { 0, 2, 0, 9 * 60 + 1 }, { 1, 2, 0, 9 * 60 + 32 }, { 120, 1, 1, 13 * 60 + 1 }, { 0, 0, 2, 9 * 60 + 1 } }) {
        const CZstUnit::DayMinute found = chart.ToDayMinute(chart.m_layout.XToPlace(chart.m_layout.RecordToX(one.record, one.day)));
        EXPECT_EQ(found.daysBack, one.daysBack) << one.record;
        EXPECT_EQ(found.minute, one.minute) << one.record;
    }
}

TEST(IntradayMarks, StackByPriceAndAlwaysComeToRest)
{
    CZstMarkLayout layout({ 55, 20, 500, 200 });
    const auto top = [&](double price) { return layout.Place({ 100, 102 }, price).top; };
    const int first = top(10.00);
    EXPECT_EQ(top(10.02), first - 6);
    EXPECT_EQ(top(10.01), first - 12) << "between two others it keeps its way";
    EXPECT_EQ(top(9.99), first + 6);
    int placed = 0;
    for (int i = 0; i < 100; ++i)
        placed += !layout.Place({ 100, 102 }, 11).IsRectEmpty();
    EXPECT_EQ(placed, (first - 12 - 20) / 6);
}

TEST(IntradayMarks, ATipTellsWhatIsLeftOfAnOrder)
{
    TradeOrderRecord order {
        .account = "88", .number = "7", .time = 36000, .price = 10, .dealPrice = 9.99f, .dealt = 200, .quantity = 500
    };
    EXPECT_EQ(DescribeOrder(order, 2),
        "委托[买入]\r\n成交状态: 部分成交\r\n资金帐号: 88\r\n合 同 号: 7\r\n成交时间: 10:00\r\n成交价格: 9.99\r\n委托数量: 500\r\n成交数量: 200\r\n可撤数量: 300\r\n\r\n双击可提交撤单");
    order.dealt = 500;
    EXPECT_TRUE(DescribeOrder(order, 2).ends_with("成交数量: 500"));
}

// A trade client with orders and deals of the first share.
class IntradayTrades : public IntradayChart
{
protected:
    IntradayTrades()
    {
        g_tradeAbilities.canTrade = true;
        TradeQueryEnabled = TradeDetailEnabled = 1;
    }
    ~IntradayTrades() override
    {
        s_orders.clear();
        s_deals.clear();
        g_tradeAbilities = {};
        TradeQueryEnabled = TradeDetailEnabled = 0;
        TC_GetJyStatus = m_status;
        TC_DoPellamGN = m_ask;
    }

    // The numbers of the orders that are marked at 10:00.
    std::set<char> MarkedOn(int day)
    {
        constexpr std::string_view label = "合 同 号: ";
        std::set<char> numbers;
        chart.PaintPicture();
        for (int y = chart.m_layout.m_priceTop; y < chart.m_layout.m_priceBottom; ++y) {
            const ZstHotArea* area = chart.m_hotAreas.Find({ chart.m_layout.MinuteToX(10 * 60, day), y });
            const std::string tip = area && area->tip ? area->tip() : "";
            if (const size_t at = tip.find(label); at != std::string::npos)
                numbers.insert(tip[at + label.size()]);
        }
        return numbers;
    }

    static inline std::vector<TradeOrderRecord> s_orders;
    static inline std::vector<TradeDealRecord> s_deals;
    CZstUnit& chart = page.AddChart();

private:
    static int Answer(int request, const void* asked, int, void* answer, int* length, int)
    {
        const auto give = [&](const auto& records) {
            const auto bytes = std::as_bytes(std::span(records));
            *length = static_cast<int>(bytes.size());
            std::ranges::copy(bytes, static_cast<std::byte*>(answer));
        };
        *length = 0;
        if (request == TradeOrders)
            give(s_orders);
        else if (request == TradeDeals) {
            std::vector<TradeDealRecord> since = s_deals;
            std::erase_if(since, [first = static_cast<const TradeQueryRecord*>(asked)->firstDate](const TradeDealRecord& deal) {
                return deal.year * 10000 + deal.month * 100 + deal.day < first;
            });
            give(since);
        }
        return 1;
    }

    decltype(TC_GetJyStatus) m_status = std::exchange(TC_GetJyStatus, [](char*, int*, int) { return 1; });
    decltype(TC_DoPellamGN) m_ask = std::exchange(TC_DoPellamGN, Answer);
};

// Past midnight a share can be ordered for the new day while its chart still shows the old one.
TEST_F(IntradayTrades, AnOrderIsMarkedOnTheDayThatItIsFor)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 1 };
    Show(chart, IndexOf("000001", Shenzhen));
    const int dayBefore = chart.m_minutes.GetDayDate(0);
    ASSERT_LT(dayBefore, MadeMarketDate);
    const auto price = static_cast<float>(chart.m_layout.m_axisCentre);
    for (const int date : { 0, MadeMarketDate, dayBefore, 20261228 })
        s_orders.push_back(
            { .number = { static_cast<char>('1' + s_orders.size()) }, .date = date, .time = 10 * 3600, .price = price, .quantity = 100 });
    chart.ProcessMsg(WM_UNIT_INFONOTIFY, TradeOrdersChanged, 0);
    EXPECT_EQ(MarkedOn(0), std::set { '3' });
    EXPECT_EQ(MarkedOn(1), (std::set { '1', '2' }));
}

TEST_F(IntradayTrades, DealsStayWhereOrdersAreHiddenAndComeWithTheirMinuteInAReplay)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 1 };
    Show(chart, IndexOf("000001", Shenzhen));
    ASSERT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetRecord({ 0, 0 }) != nullptr; }, 20000));
    const int dayBefore = chart.m_minutes.GetDayDate(0);
    const double price = chart.m_layout.m_axisCentre;
    s_orders = { { .number = "1", .time = 10 * 3600, .price = static_cast<float>(price), .quantity = 100 } };
    s_deals = { { .year = dayBefore / 10000,
        .month = dayBefore / 100 % 100,
        .day = dayBefore % 100,
        .hour = 10,
        .number = "2",
        .price = price,
        .quantity = 100 } };
    chart.ProcessMsg(WM_UNIT_INFONOTIFY, TradeOrdersChanged, 0);
    g_settings.tradeMarks = false;
    EXPECT_EQ(MarkedOn(1), std::set<char>());
    EXPECT_EQ(MarkedOn(0), std::set { '2' });

    constexpr int minutesBefore = 30;
    chart.ProcessMsg(WM_ZST_REPLAY, 1, 0);
    while (chart.m_minutes.GetMinutesShown(0) < minutesBefore)
        chart.ProcessMsg(WM_ZST_REPLAYSTEP, ReplayNextMinute, 0);
    EXPECT_EQ(MarkedOn(0), std::set<char>());
    chart.ProcessMsg(WM_ZST_REPLAYSTEP, ReplayNextMinute, 0);
    EXPECT_EQ(MarkedOn(0), std::set { '2' });
}

// Which day is the first one, only the host tells where a holiday lies between.
TEST_F(IntradayTrades, DealsOfEarlierDaysComeWithTheirDays)
{
    ASSERT_TRUE(isConnected);
    const std::string history = std::exchange(g_strHistoryPath, "build\\"); // nothing has been downloaded
    g_charts.today = { true, 1 };
    s_deals = { { .year = 2026, .month = 9, .day = 30, .hour = 10, .number = "1", .price = 10, .quantity = 100 } };
    Show(chart, IndexOf("000001", Shenzhen), 20261008);
    EXPECT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetRecord({ 0, 0 }) != nullptr; }, 20000));
    EXPECT_EQ(MarkedOn(0), std::set { '1' });
    g_strHistoryPath = history;
}

// As after a double click on an order's mark, when the order is to be placed anew at another price.
TEST_F(IntradayChart, PickingAPriceLeavesTheTipOfAMarkBehind)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.m_hotAreas.Add({ .rect = { 300, 100, 320, 120 }, .tip = [] { return std::string("未成交"); } });
    const auto tipAt = [&](int x) {
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(x, 110));
        for (const CWnd* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
            if (const auto* tip = dynamic_cast<const CToolTipCtrl*>(child))
                return tip->GetText(&page);
        }
        return std::string("no window for tips");
    };
    EXPECT_EQ(tipAt(310), "未成交");
    g_charts.gridOrders = 1;
    EXPECT_EQ(tipAt(400), "");
}

TEST_F(IntradayChart, NewsStandAtTheirMinutesWithinTheHours)
{
    ASSERT_TRUE(isConnected);
    std::string news = text::Format("[%d 080000 000001] 盘前\r\n[%d 100000 600000] 别家\r\n", MadeMarketDate, MadeMarketDate);
    for (int i = 0; i < 10; ++i)
        news += text::Format("[%d 12%02d00 000001] 午间%d\r\n", MadeMarketDate, i, i);
    files::CreateFolder(g_strHomePath + "news");
    files::Replace(g_strHomePath + "news\\day.txt", news);
    INFO_Init(g_strHomePath.c_str(), g_strUserPath.c_str());
    ClearCodeDataCache();
    g_registeredMessages[SendMineMessage] = RegisterWindowMessage("SendMineMessage");

    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    Show(page.AddChart(ZST_BIG, { 0, 0, 100, 100 }), IndexOf("600000", Shanghai));
    chart.ProcessMsg(g_registeredMessages[SendMineMessage], 1, 0); // the client holds the other chart's titles by now
    const auto tipAt = [&](int minute) {
        chart.PaintPicture();
        const ZstHotArea* area = chart.m_hotAreas.Find({ chart.m_layout.MinuteToX(minute), chart.m_layout.m_priceTop + 8 });
        return area ? area->tip().substr(area->tip().find('\n') + 1) : "";
    };
    EXPECT_EQ(tipAt(9 * 60 + 30), "盘前");
    EXPECT_EQ(tipAt(10 * 60), "");
    EXPECT_EQ(tipAt(13 * 60), "午间9\r\n午间8\r\n午间7\r\n午间6\r\n午间5\r\n午间4\r\n午间3\r\n午间2\r\n........");

    chart.ProcessMsg(WM_ZST_REPLAY, 1, 0);
    EXPECT_EQ(tipAt(13 * 60), "") << "a replay tells nothing of what comes";
    chart.ProcessMsg(WM_ZST_REPLAY, 0, 0);

    files::Replace(g_strHomePath + "news\\day.txt", "");
    Show(chart, IndexOf("000001", Shenzhen));
    EXPECT_EQ(tipAt(9 * 60 + 30), "盘前") << "fresh titles are not asked for again";
    g_charts.tokens[DayNewsToken] = false;
    EXPECT_EQ(tipAt(9 * 60 + 30), "");
    ClearCodeDataCache();
}

TEST_F(IntradayChart, OverlaysAreLoadedAnewWithTheChart)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const int share = IndexOf("000001", Shenzhen), otherShare = IndexOf("600000", Shanghai);
    const auto futures = g_stockTable->GetIndexFuturesCodes();
    const std::pair<int, int> pairs[] = { { share, otherShare }, { futures[0], futures[1] } };
    for (const auto& [shown, other] : pairs) {
        Show(chart, shown);
        g_pageServices.chooseCompanion = [other = other](CWnd*, const CodeRecord*, CompanionUse) { return other; };
        chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
        Settle(chart);
        ASSERT_TRUE(chart.m_minutes.m_overlays[0].HasPrices());
        ZstMinuteRecord& minute = (*chart.m_minutes.m_overlays[0].received)[5];
        const float right = minute.price;
        minute.price = 1; // as on the day before
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        EXPECT_TRUE(session->RunUntil([&] { return minute.price == right; }, 20000));
    }
    g_pageServices = {};
}

TEST_F(IntradayChart, AnOverlayWhoseQuoteNobodyHasAskedForGetsItsPlaceOnTheAxis)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    g_pageServices.chooseCompanion = [](CWnd*, const CodeRecord*, CompanionUse) { return IndexOf("00001", 31); };
    chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    g_pageServices = {};
    const ZstOverlay& overlay = chart.m_minutes.m_overlays[0];
    ASSERT_TRUE(overlay.code);
    EXPECT_TRUE(session->RunUntil([&] { return overlay.HasPrices() && overlay.quote.prevClose > 0; }, 20000));
}

// Gold trades from 21:00 on, index futures only by day.
TEST_F(IntradayChart, AnOverlayStandsAtItsLastPriceWhileItsMarketRests)
{
    ASSERT_TRUE(isConnected);
    const auto futures = g_stockTable->GetIndexFuturesCodes();
    CZstUnit& chart = page.AddChart();
    Show(chart, futures[0]);
    g_pageServices.chooseCompanion = [&](CWnd*, const CodeRecord*, CompanionUse) { return futures[1]; };
    chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    g_pageServices = {};
    Settle(chart);
    const ZstOverlay& overlay = chart.m_minutes.m_overlays[0];
    ASSERT_TRUE(overlay.HasPrices() && overlay.quote.last != overlay.quote.prevClose);

    const DsTimeRecord gold { 30, 1, 0, { 1260, 1980, 2070, 2250 }, { 1590, 2055, 2130, 2340 }, 1245, 2340 };
    chart.DsTime = &gold;
    chart.Sessions = GetDsSessionTable(gold);
    const int offset = std::exchange(g_hostClockOffset[1], 0);
    const struct { int minute, elapsed; float before; } cases[] = {
        { 21 * 60 + 43, 44, overlay.quote.last }, // of the day that has just ended
        { 10 * 60 + 3, 394, overlay.quote.prevClose }, // of the day before the overlay's own
    };
    for (const auto& one : cases) {
        clocks::SetForTest((DateToCTime(MadeMarketDate) + one.minute * 60) * 1000);
        chart.m_minutes.m_minuteCount = one.elapsed; // else the host would be asked for what was missed
        ASSERT_TRUE(chart.m_minutes.Follow());
        ASSERT_EQ(chart.m_minutes.m_minuteCount, one.elapsed);
        EXPECT_EQ((*overlay.aligned)[0].price, one.before) << one.minute;
        EXPECT_EQ((*overlay.aligned)[43].price, one.before) << one.minute;
        EXPECT_EQ((*overlay.aligned)[static_cast<size_t>(one.elapsed) - 1].price, overlay.quote.last) << one.minute;
    }
    g_hostClockOffset[1] = offset;
}

// Markets pause at different times. Each price here tells the minute in which it was paid.
TEST_F(IntradayChart, EveryMinuteHasTheOverlaysLastPriceUntilThen)
{
    ASSERT_TRUE(isConnected);
    const int share = IndexOf("600000", Shanghai), hongKong = IndexOf("00001", 31), copper = IndexOf("CUL8", 30);
    const int index = g_stockTable->GetIndexFuturesCodes()[0];
    struct Pair
    {
        int shown, other;
        std::vector<std::pair<int, int>> minutes; // of the chart, and when the overlay was last traded until then
    };
    const Pair pairs[] = {
        { index, copper, { { 1015, 1015 }, { 1016, 1015 }, { 1030, 1015 }, { 1031, 1031 }, { 1130, 1130 }, { 1330, 1130 }, { 1331, 1331 } } },
        { copper, index, { { 1015, 1015 }, { 1031, 1031 }, { 1130, 1130 }, { 1331, 1331 } } },
        { share, hongKong, { { 931, 931 }, { 1130, 1130 }, { 1301, 1301 } } },
        { hongKong, share, { { 1130, 1130 }, { 1200, 1130 }, { 1301, 1301 } } },
        { share, copper, { { 931, 931 }, { 1015, 1015 }, { 1030, 1015 }, { 1130, 1130 }, { 1330, 1130 }, { 1331, 1331 } } },
    };
    CZstUnit& chart = page.AddChart();
    for (const Pair& pair : pairs) {
        Show(chart, pair.shown);
        g_pageServices.chooseCompanion = [&](CWnd*, const CodeRecord*, CompanionUse) { return pair.other; };
        chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
        Settle(chart);
        const ZstOverlay& overlay = chart.m_minutes.m_overlays[0];
        ASSERT_TRUE(overlay.HasPrices()) << pair.shown << " " << pair.other;
        size_t i = 0;
        for (const Session& session : GetSessionsOf(overlay.code).sessions) {
            for (int minute = session.open + 1; minute <= session.close; ++minute)
                (*overlay.received)[i++].price = static_cast<float>(minute % 1440 / 60 * 100 + minute % 60);
        }
        ASSERT_TRUE(chart.m_minutes.Follow());
        for (const auto& [shown, traded] : pair.minutes) {
            const int record = MinuteToTradeIndex(shown / 100 * 60 + shown % 100 - 1, chart.Sessions) - 1;
            EXPECT_EQ((*overlay.aligned)[static_cast<size_t>(record)].price, traded) << overlay.code->code << " at " << shown;
        }
        chart.ProcessMsg(WM_UNIT_DELOVERLAY, 0, 0);
    }
    g_pageServices = {};
}

// At 21:00 gold begins its next day, while a share shows the last one until the morning.
TEST_F(IntradayChart, AnOverlayHasTheDayThatTheChartShowsThoughItsNextOneHasBegun)
{
    ASSERT_TRUE(isConnected);
    const int copper = IndexOf("CUL8", 30), share = IndexOf("600000", Shanghai);
    const CodeRecord* code = RecordOf(copper);
    auto& hours = const_cast<DsTimeRecord&>(*g_stockTable->GetDsTimeRecord(code->timeSlot));
    const DsTimeRecord byDay = std::exchange(hours, { 30, 1, 0, { 1260, 1980, 2070, 2250 }, { 1590, 2055, 2130, 2340 }, 1245, 2340 });
    const std::array offsets { std::exchange(g_hostClockOffset[0], 0), std::exchange(g_hostClockOffset[1], 0) };
    const auto quoteAt = [&](int minute, int date, float last) {
        clocks::SetForTest((DateToCTime(MadeMarketDate) + minute * 60) * 1000);
        const QuoteRecord quote { .prevClose = last - 1, .open = last, .high = last, .low = last, .last = last };
        DsQuoteExtraRecord extra {};
        extra.date = date;
        g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
        NoteFreshQuote(code);
    };
    // Each price of its last day tells the minute in which it was paid.
    std::vector<ZstMinuteRecord> past(IntradayBlockSize / sizeof(ZstMinuteRecord));
    size_t i = 0;
    for (const Session& session : GetSessionsOf(code).sessions) {
        for (int minute = session.open + 1; minute <= session.close; ++minute)
            past[i++].price = static_cast<float>(minute % 1440 / 60 * 100 + minute % 60);
    }
    const int before = GetTradingDatesBefore(code, MadeMarketDate, 1).front();
    WriteIntradayCache(code, before, std::bit_cast<std::int32_t>(99.0f), { reinterpret_cast<const char*>(past.data()), IntradayBlockSize });

    quoteAt(15 * 60 + 30, before, 100);
    CZstUnit& chart = page.AddChart();
    Show(chart, share);
    g_pageServices.chooseCompanion = [&](CWnd*, const CodeRecord*, CompanionUse) { return copper; };
    chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    g_pageServices = {};
    Settle(chart);

    quoteAt(21 * 60 + 5, MadeMarketDate, 200);
    EXPECT_TRUE(chart.m_minutes.Follow());
    CZstUnit& opened = page.AddChart();
    Show(opened, share);
    for (const CZstUnit* shown : { &chart, &opened }) {
        const ZstOverlay& overlay = shown->m_minutes.m_overlays[0];
        ASSERT_TRUE(overlay.HasPrices());
        EXPECT_EQ((*overlay.aligned)[0].price, 931);
        EXPECT_EQ((*overlay.aligned)[239].price, 1500);
        EXPECT_EQ(overlay.quote.prevClose, 99) << "the changes of the day count from it";
    }

    constexpr int weekend = 3 * 24 * 60;
    g_state.tradingDate = NextWorkdayDate(MadeMarketDate);
    quoteAt(weekend + 9 * 60 + 35, MadeMarketDate, 201);
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    Settle(chart);
    quoteAt(weekend + 9 * 60 + 35, MadeMarketDate, 201);
    EXPECT_TRUE(chart.m_minutes.Follow());
    const CZstMinutes& minutes = chart.m_minutes;
    EXPECT_EQ((*minutes.m_overlays[0].aligned)[static_cast<size_t>(minutes.m_minuteCount) - 1].price, 201);

    hours = byDay;
    std::ranges::copy(offsets, std::begin(g_hostClockOffset));
    clocks::SetForTest({});
}

TEST_F(IntradayChart, ANarrowTitleNamesTheOverlaidInstrument)
{
    ASSERT_TRUE(isConnected);
    constexpr int width = 450;
    CZstUnit& chart = page.AddChart(PlainPane, { 0, 0, width, 400 });
    Show(chart, IndexOf("000001", Shenzhen));
    const auto countEmpty = [&] {
        int empty = 0;
        for (int y = 0; y < chart.m_layout.m_priceTop; ++y)
            empty += CountInRow(page, { 0, y, width, y + 1 }, g_scheme[SchemeBackground]);
        return empty;
    };
    const int before = countEmpty();
    const int other = IndexOf("600000", Shanghai);
    g_pageServices.chooseCompanion = [other](CWnd*, const CodeRecord*, CompanionUse) { return other; };
    chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    Settle(chart);
    chart.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_LT(countEmpty(), before - 100);
    g_pageServices = {};
}

TEST_F(IntradayChart, FuturesKeepTheirPartnerAndIndicatorApartFromShares)
{
    ASSERT_TRUE(isConnected);
    g_state.hasSpreadTrading = 1;
    CZstUnit& chart = page.AddChart(IndicatorPane);
    const int share = IndexOf("000001", Shenzhen), other = IndexOf("600000", Shanghai);
    const auto hasLowerAxis = [&] {
        chart.Style = RatioPane;
        chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        Settle(chart);
        chart.ProcessMsg(WM_PAINT, 0, 0);
        const CRect strip(
            chart.m_layout.m_chartRight + 2, chart.m_layout.m_lowerTop + 8, chart.LocalRect.right, chart.m_layout.m_chartBottom - 8);
        const bool has = !page.MiddlesOfTexts(strip).empty();
        chart.Style = IndicatorPane;
        return has;
    };
    const auto futures = g_stockTable->GetIndexFuturesCodes();
    const auto pick = [&](int index) {
        g_pageServices.chooseCompanion = [index](CWnd*, const CodeRecord*, CompanionUse) { return index; };
        chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    };
    Show(chart, share);
    pick(other);
    Show(chart, futures[0]);
    EXPECT_TRUE(chart.GetOverlays().empty());
    EXPECT_FALSE(hasLowerAxis()); // there is no difference to show
    pick(futures[1]);
    EXPECT_TRUE(hasLowerAxis());
    EXPECT_EQ(chart.m_minutes.GetOverlayCode(0), RecordOf(futures[1]));
    chart.ProcessMsg(WM_UNIT_ZSTINDEX, 1, 0);
    EXPECT_EQ(g_zstOptions.futuresIndicator, "DMI");
    AnnounceFormulaChanged({ .code = "DMI" }, { .code = "ZZD" });
    EXPECT_EQ(g_zstOptions.futuresIndicator, "ZZD");
    Show(chart, share);
    EXPECT_EQ(chart.GetOverlays(), std::vector<const CodeRecord*> { RecordOf(other) });
    EXPECT_EQ(g_charts.paneIndicator, "");
    g_pageServices = {};
    g_state.hasSpreadTrading = 0;
}

TEST_F(IntradayChart, ADayOfWhichTheHostHasNoMinutesSaysSo)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const auto hasNotice = [&] {
        const int middle = (chart.m_layout.m_priceTop + chart.m_layout.m_priceMid) / 2,
                  centre = (chart.m_layout.m_chartLeft + chart.m_layout.m_chartRight) / 2;
        constexpr int width = 40, muchInk = 100;
        int ink = 0;
        for (int y = middle - 5; y <= middle + 5; ++y) // beside the line in the middle
            ink += width - CountInRow(page, { centre - 5 - width, y, centre - 5, y + 1 }, g_scheme[SchemeBackground]);
        return ink > muchInk;
    };
    constexpr int sunday = MadeMarketDate - 5;
    const int share = IndexOf("000001", Shenzhen);
    Show(chart, share, sunday);
    EXPECT_TRUE(hasNotice());

    const auto before = std::exchange(g_localInstruments, [] { return std::vector<LocalInstrument>(); });
    Show(chart, share);
    CodeRecord own = *chart.Code;
    text::SetField(own.code, "393001");
    chart.Code = &own;
    chart.ProcessMsg(WM_PAINT, 1, 0);
    EXPECT_TRUE(hasNotice()) << "nobody has the minutes of the user's own instruments";
    g_localInstruments = before;

    Show(chart, share, sunday + 1);
    EXPECT_FALSE(hasNotice());
}
