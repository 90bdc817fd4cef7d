#include "data/pages/ChartStates.h"
#include "data/pages/TradeMenu.h"
#include "data/panels/Hq10Unit.h"
#include "data/panels/HqUnit.h"
#include "data/panels/MmpUnit.h"
#include "data/panels/OlderPages.h"
#include "data/panels/OrderUnit.h"
#include "data/panels/QueueUnit.h"
#include "data/panels/SeatUnit.h"
#include "data/panels/TickStatUnit.h"
#include "data/panels/TickZstUnit.h"
#include "data/panels/WtfbUnit.h"
#include "data/panels/ZlgjtUnit.h"
#include "data/quote/UserRights.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/ShellServices.h"
#include "tests/data/panels/LivePanels.h"

#include <set>

namespace
{

using Texts = std::vector<std::string>;

class OrderBooks : public LivePanels
{
protected:
    OrderBooks()
    {
        UseColorScheme(BuiltInSchemes[0]);
        g_HostOptions.push = g_HostOptions.secondCodeSet = 1;
        g_HostOptions.pushRights = 0;
        g_UserRights = { .shanghaiPush = 1, .shenzhenPush = 1, .hongKong = 1, .mainForce = 1 };
    }
    ~OrderBooks() override
    {
        g_settings = {};
        g_charts.today = {};
        g_UserRights = {};
    }

    // What the unit writes, in the order in which it does; all of it must be readable.
    Texts Read(CSideUnit& unit)
    {
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        unit.FillSheet(sheet);
        ExpectReadable(sheet, unit.LocalRect.Width(), unit.Code->code);
        Texts texts;
        for (const SheetText& each : sheet.Texts())
            texts.push_back(each.text);
        return texts;
    }
    Texts Behind(CSideUnit& unit, const std::string& label, size_t count)
    {
        const Texts texts = Read(unit);
        const size_t first = std::min<size_t>(std::ranges::find(texts, label) - texts.begin() + 1, texts.size());
        return { texts.begin() + first, texts.begin() + std::min(first + count, texts.size()) };
    }
    std::array<bool, 2> AreDim(CHq10Unit& book, CHqUnit& panel)
    {
        CClientDC dc(&page);
        std::array<bool, 2> dim {};
        for (size_t i = 0; i < dim.size(); ++i) {
            CTextSheet sheet(&dc);
            i == 0 ? book.FillSheet(sheet) : panel.PaintInstrument(sheet);
            dim[i] = std::ranges::none_of(sheet.Texts(),
                [](const SheetText& each) { return each.color == g_scheme[SchemeRise] || each.color == g_scheme[SchemeFall]; });
        }
        return dim;
    }
    static void Push(CUnit& unit, const QuoteRecord& quote)
    {
        g_stockTable->SetQuote(unit.Market, unit.Code->index, &quote);
        unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(unit.StockIndex), 0);
    }
    static QuoteRecord QuoteOf(const CUnit& unit)
    {
        QuoteRecord quote {};
        g_stockTable->GetQuote(unit.Code, &quote);
        return quote;
    }
};

TEST(QueueChanges, TellsWhatBecameOfEachOrder)
{
    using enum QueueMark;
    const struct
    {
        std::vector<unsigned> before, now;
        std::vector<QueueEntry> shown;
    } cases[] = {
        { { 300, 500, 200 }, { 100, 200, 800 }, { { 300, Filled }, { 100, PartlyFilled }, { 200 }, { 800, New } } },
        { { 5, 6, 7, 8 }, { 5, 6, 8 }, { { 5 }, { 6 }, { 7, Cancelled }, { 8 } } },
        { { 9 }, { 4, 2 }, { { 4, PartlyFilled }, { 2, New } } },
        { { 1, 1, 1, 3 }, { 1, 1, 3 }, { { 1, Filled }, { 1 }, { 1 }, { 3 } } },
        { { 1, 2 }, { 7, 2 }, { { 7 }, { 2 } } }, // a head never grows
        { { 1, 2 }, { 7, 8 }, { { 7 }, { 8 } } },
        { { 1, 2 }, {}, {} },
    };
    for (const auto& one : cases)
        EXPECT_EQ(TrackQueueChanges(one.before, one.now), one.shown) << testing::PrintToString(one.now);
}

TEST(OlderPages, NoTradeIsTakenTwiceHoweverManyWereMadeMeanwhile)
{
    std::vector<TickRecord> day;
    for (int i = 0; i < 100; ++i)
        day.push_back({ static_cast<std::int16_t>(570 + i / 20), 10000, i % 2 ? i : 1 }); // every other one is alike
    const std::span<const TickRecord> all(day), held = all.subspan(50, 20);
    const struct
    {
        size_t first, end, older;
    } pages[] = { { 30, 58, 20 }, { 35, 63, 15 }, { 27, 55, 23 }, { 50, 78, 0 }, { 55, 83, 0 }, { 72, 100, 0 }, { 0, 28, 28 } };
    for (const auto& [first, end, older] : pages)
        EXPECT_EQ(CountOlderTrades(all.subspan(first, end - first), held, {}), older) << first;

    TickZstDay loaded;
    for (size_t made = 70, before = 1; loaded.ticks.size() != before; made += 3) {
        before = loaded.ticks.size();
        const size_t end = made - static_cast<size_t>(loaded.GetNextStart());
        loaded.AddOlder(all.first(end).last(std::min<size_t>(end, 25)), {});
    }
    EXPECT_TRUE(std::ranges::equal(loaded.ticks, all.first(70), [](auto a, auto b) { return a.volume == b.volume; }));
}

TEST(OlderPages, WhereTheyShareNoTradeTheEveningIsOlderThanTheNight)
{
    const SessionTable gold { { { 1260, 1590 }, { 1980, 2340 } } };
    const std::vector<TickRecord> evening { { 1438, 10000, 1 }, { 1439, 10000, 2 } }, night { { 0, 10000, 3 }, { 1, 10000, 4 } };
    EXPECT_EQ(CountOlderTrades<TickRecord>(evening, night, gold), 2u);
    EXPECT_EQ(CountOlderTrades<TickRecord>(night, evening, gold), 0u);
}

TEST(OrderDistribution, IsAsWideAsItsSideIsDense)
{
    const QuoteRecord quote { .prevClose = 10, .bid = { 10 }, .ask = { 10 } };
    const QuoteDepthRecord depth { .averageBid = 9.5, .averageAsk = 10.5, .totalBidVolume = 2000, .totalAskVolume = 1000 };
    const auto shown = CalcOrderDistribution(quote, depth, 9, 11, { 200, 400 });
    ASSERT_TRUE(shown);
    EXPECT_NEAR(shown->buys.reach, 200, 1);
    EXPECT_NEAR(shown->sells.reach, 100, 1);
    EXPECT_EQ(shown->buys.average, 300);

    const auto empty = CalcOrderDistribution({}, {}, 9, 11, { 200, 400 });
    EXPECT_EQ(empty->buys.reach + empty->sells.reach, 0);
    EXPECT_FALSE(CalcOrderDistribution(quote, depth, 10, 10, { 200, 400 }));
}

TEST(MainForce, SumsTheDaysThatThereAre)
{
    const std::vector<DayStatRecord> days(20, { .groupA = { 1, 2, 3, 4, 10, 20, 30, 40, 100, 200, 300, 400 } });
    const ForceSums all = SumMainForce(days, 60);
    EXPECT_EQ(all.days, 20);
    EXPECT_EQ(all.mainBuys, 20 * 11);
    EXPECT_EQ(SumMainForce(days, 5).mainSells, 5 * 22);
    EXPECT_EQ(SumMainForce(days, 1).activeSells, 444);
}

TEST_F(OrderBooks, MainForceOfSeveralDaysNeedsTheDaysBetween)
{
    g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
    const ExdayRecord past { .flow = { .date = MadeMarketDate - 1 }, .code = 600000 };
    const ExdayBatch day { past.flow.date, { reinterpret_cast<const char*>(&past), sizeof past } };
    ASSERT_TRUE(g_exdayStore->MergeBatch(Shanghai, std::span(&day, 1)));
    CZlgjtUnit& vane = page.Add<CZlgjtUnit>(ZLFXB_UNIT, { 0, 0, 187, 399 });
    for (const auto& [today, dashes] : { std::pair(MadeMarketDate, 0), { NextWorkdayDate(NextWorkdayDate(MadeMarketDate)), 2 * 4 } }) {
        g_state.tradingDate = today;
        page.Show("600000", 1);
        EXPECT_EQ(std::ranges::count(Read(vane), "--"), dashes) << today;
    }
}

TEST_F(OrderBooks, TheHostGrantsRightsOnlyWhereItSaysSo)
{
    for (const HostOffer offer : { HostOffer::Ticks, HostOffer::All }) {
        market.host.SetBehaviour({ .offer = offer });
        g_UserRights = {};
        ASSERT_TRUE(session.Ask([] { return g_quoteProtocol->RequestServerInfo(); }, [] { g_quoteProtocol->DecodeLoginReply(); }));
        EXPECT_EQ(g_UserRights.shenzhenPush, 1);
        EXPECT_EQ(g_UserRights.mainForce && g_UserRights.hongKong, offer == HostOffer::All);
        RenewUserRights("1,2,3"); // as a trade login does
        EXPECT_EQ(g_UserRights.mainForce && g_UserRights.hongKong && g_UserRights.warrantBook, offer == HostOffer::All);
    }
}

TEST_F(OrderBooks, TenLevelsShowWhatChangedAndTakeOrders)
{
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    page.Show("600000", 1);
    QuoteRecord quote {
        .prevClose = 10, .last = 10, .bid = { 9.99f }, .bidVolume = { 50 }, .ask = { 10, 10.01f }, .askVolume = { 70, 80 }
    };
    Push(book, quote);
    g_settings.levelChanges = true;
    quote.askVolume[0] = 45;
    quote.bid[0] = 9.98f;
    Push(book, quote);
    Push(book, quote); // the last change stays
    EXPECT_EQ(Behind(book, "卖②", 2), (Texts { "80", "10.01" }));
    EXPECT_EQ(Behind(book, "卖①", 3), (Texts { "45", "-25", "10.00" }));
    EXPECT_EQ(Behind(book, "买①", 3), (Texts { "50", "+50", "9.98" }));

    struct Frame : CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_COMMAND)
                commands.push_back(wParam);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::vector<WPARAM> commands;
    } frame;
    frame.Create("Frame", "", WS_POPUP, {}, nullptr, 0);
    const HWND before = g_hMainWnd.exchange(frame.m_hWnd);
    g_tradeAbilities.canTrade = g_bDblClickOrder = true;
    for (const int y : { 154, 172, 190, 210 })
        book.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(60, y));
    g_tradeAbilities.canTrade = g_bDblClickOrder = false;
    g_hMainWnd = before;
    CRobot().Rest();
    EXPECT_EQ(frame.commands, (std::vector<WPARAM> { 5092, 5091, 5102 }));
}

TEST_F(OrderBooks, WhatDiffersFromTheQuoteOfAListIsNoChange)
{
    ASSERT_TRUE(isConnected);
    g_settings.levelChanges = true;
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    CHqUnit& panel = page.Add<CHqUnit>(HQ_UNIT, { 200, 0, 450, 399 });
    page.SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", 1)));
    QuoteRecord older = QuoteOf(book);
    older.askVolume[0] += 5;
    g_stockTable->SetQuote(book.Market, book.Code->index, &older);
    page.SendToUnits(WM_UNIT_RELOAD);
    ASSERT_TRUE(session.RunUntil(
        [&] { return Behind(book, "卖⑩", 1) != Texts { "卖⑨" } && panel.GetFigures().book.asks[0].volume != older.askVolume[0]; }));
    CClientDC dc(&page);
    CTextSheet sheet(&dc);
    book.FillSheet(sheet);
    panel.PaintInstrument(sheet);
    for (const SheetText& each : sheet.Texts())
        EXPECT_FALSE(each.text.starts_with('+')) << each.text;
}

TEST_F(OrderBooks, OnlyWhatIsToldDuringAVisitIsCompared)
{
    g_settings.levelChanges = true;
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    CHqUnit& panel = page.Add<CHqUnit>(HQ_UNIT, { 200, 0, 450, 399 });
    const int index = g_stockTable->GetCodeIndex("600000", 1);
    QuoteRecord quote { .prevClose = 10, .last = 10, .bid = { 9.99f }, .bidVolume = { 50 }, .ask = { 10 }, .askVolume = { 70 } };
    const auto countChangesAfter = [&](std::uint32_t message, int wParam) {
        quote.askVolume[0] += 5;
        g_stockTable->SetQuote(Shanghai, g_stockTable->GetCodeRecord(index)->index, &quote);
        page.SendToUnits(message, static_cast<WPARAM>(wParam));
        page.SendToUnits(WM_UNIT_INFONOTIFY);
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        book.FillSheet(sheet);
        panel.PaintInstrument(sheet);
        return std::ranges::count(sheet.Texts(), "+5", &SheetText::text);
    };
    for (const char* visit : { "first", "second" }) {
        EXPECT_EQ(countChangesAfter(WM_UNIT_SETCODE, index), 0) << visit;
        EXPECT_EQ(countChangesAfter(WM_UNIT_RELOAD, 1), 0) << visit;
        EXPECT_EQ(countChangesAfter(WM_HQ_PUSH, index), 0) << visit;
        EXPECT_EQ(countChangesAfter(WM_HQ_PUSH, index), 2) << visit;
    }
}

TEST_F(OrderBooks, TheQuoteOfAnEarlierVisitIsDimUntilTheHostAnswers)
{
    ASSERT_TRUE(isConnected);
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    CHqUnit& panel = page.Add<CHqUnit>(HQ_UNIT, { 200, 0, 450, 399 });
    const auto areDim = [&] { return AreDim(book, panel); };
    const std::array live { false, false }, dim { true, true };
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return areDim() == live; }));

    constexpr int hour = 3600 * 1000;
    const std::int64_t ten = clocks::NowMilliseconds();
    clocks::SetForTest(ten + hour);
    page.NewRequestId(); // replies to what was asked before are not taken
    page.SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(book.StockIndex));
    page.SendToUnits(WM_UNIT_RELOAD, 1);
    EXPECT_TRUE(session.RunUntil([&] { return areDim() == dim; }));
    clocks::SetForTest(ten + 2 * hour);
    EXPECT_EQ(areDim(), live) << "at noon nothing newer is missing";
    clocks::SetForTest(ten + hour);
    EXPECT_EQ(areDim(), dim);
    page.SendToUnits(WM_UNIT_RELOAD);
    EXPECT_TRUE(session.RunUntil([&] { return areDim() == live; }));
    clocks::SetForTest({});
}

TEST_F(OrderBooks, OldQuotesOfFuturesAndHongKongAreDimWhileTheirMarketTrades)
{
    ASSERT_TRUE(isConnected);
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    CHqUnit& panel = page.Add<CHqUnit>(HQ_UNIT, { 200, 0, 450, 399 });
    const std::array live { false, false }, dim { true, true };
    const QuoteRecord quote { .prevClose = 10, .last = 11, .bid = { 11 }, .bidVolume = { 5 }, .ask = { 12 }, .askVolume = { 5 } };
    constexpr int minute = 60 * 1000;
    const std::int64_t ten = clocks::NowMilliseconds();
    for (const auto& [code, market] : { std::pair { "IFL0", 47 }, { "00001", 31 } }) {
        const auto open = [&] {
            page.SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex(code, market)));
            page.SendToUnits(WM_UNIT_RELOAD, 1);
        };
        clocks::SetForTest(ten);
        open();
        Push(panel, quote);
        Push(book, quote);
        EXPECT_EQ(AreDim(book, panel), live) << code;
        clocks::SetForTest(ten + 60 * minute);
        open();
        EXPECT_TRUE(session.RunUntil([&] { return AreDim(book, panel) == dim; })) << code;
        clocks::SetForTest(ten + 150 * minute);
        EXPECT_EQ(AreDim(book, panel), live) << code << " at noon";
        clocks::SetForTest(ten + 60 * minute);
        Push(panel, quote);
        EXPECT_EQ(AreDim(book, panel), live) << code << " is answered";
    }
    clocks::SetForTest({});
}

TEST_F(OrderBooks, WithoutLevel2TheBookAsksForItsFiveLevels)
{
    ASSERT_TRUE(isConnected);
    g_UserRights = {};
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    const QuoteRecord old { .prevClose = 10, .last = 10, .ask = { 10 }, .askVolume = { 70 } };
    g_stockTable->SetQuote(Shanghai, g_stockTable->FindCodeRecord("600000", 1)->index, &old);
    page.Show("600000", 1);
    EXPECT_TRUE(session.RunUntil([&] { return QuoteOf(book).ask[4] > 0; }));
    EXPECT_EQ(Behind(book, "卖⑤", 1), Texts { std::to_string(QuoteOf(book).askVolume[4]) });
    EXPECT_EQ(Behind(book, "卖⑥", 1), Texts { "卖⑤" });
}

// Its host puts the average of the last day among the asks.
TEST_F(OrderBooks, AForeignIndexHasNone)
{
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    page.Show("HSI", 27);
    Push(book, { .prevClose = 19800, .last = 19900, .ask = { 0, 0, 19800 } });
    EXPECT_EQ(Read(book), Texts());
}

TEST_F(OrderBooks, ALowBookEndsWithAWholeRow)
{
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 210 });
    page.Show("600000", 1);
    const Texts texts = Read(book);
    EXPECT_EQ(std::ranges::count(texts, "买①"), 1);
    EXPECT_EQ(std::ranges::count(texts, "买②"), 0);
}

TEST_F(OrderBooks, TheQueueAddsUpToTheBestLevel)
{
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    CQueueUnit& queue = page.Add<CQueueUnit>(QUEUE_UNIT, { 200, 0, 387, 400 });
    page.Show("600000", 1);
    const auto sumAtAsk = [&] {
        int sum = 0;
        const Texts texts = Behind(queue, "卖①", 100);
        for (size_t i = 2; i < texts.size() && texts[i] != "买①"; ++i)
            sum += text::ToInt(texts[i]);
        return sum;
    };
    ASSERT_TRUE(session.RunUntil([&] { return sumAtAsk() > 0; }));
    EXPECT_EQ(Behind(book, "卖①", 2), (Texts { std::to_string(sumAtAsk()), Behind(queue, "卖①", 1).at(0) }));
    queue.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(250, 300));
    EXPECT_EQ(Read(queue).at(0), "买①");
}

TEST_F(OrderBooks, TheQueueOfAnEarlierVisitIsNotShownAsTheCurrentOne)
{
    CQueueUnit& queue = page.Add<CQueueUnit>(QUEUE_UNIT, { 200, 0, 387, 400 });
    page.Show("600000", 1);
    const auto isShown = [&] { return Behind(queue, "卖①", 3).size() == 3; };
    ASSERT_TRUE(session.RunUntil(isShown));
    page.Show("600000", 1);
    EXPECT_EQ(Read(queue), (Texts { "卖①", "买①" }));
    EXPECT_TRUE(session.RunUntil(isShown));
}

// Else what the user opens would wait behind them.
TEST_F(OrderBooks, TheQueueIsNotAskedForAgainWhileAHostIsSlow)
{
    CQueueUnit& queue = page.Add<CQueueUnit>(QUEUE_UNIT, { 200, 0, 387, 400 });
    market.host.SetBehaviour({ .silentTypes = { wire::TypeOrderQueue } });
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([] { return g_quoteConnections[0]->GetQueueLength() == 0; }));
    for (int i = 0; i < 3; ++i)
        queue.ProcessMsg(WM_TIMER, UnitTimer1500ms, 0);
    EXPECT_EQ(g_quoteConnections[0]->GetQueueLength(), 0);
    market.host.SetBehaviour({});
}

TEST_F(OrderBooks, WithoutAHostNoQueueOfAnOlderPriceStandsBesideTheBook)
{
    CQueueUnit& queue = page.Add<CQueueUnit>(QUEUE_UNIT, { 200, 0, 387, 400 });
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return Behind(queue, "卖①", 3).size() == 3; }));
    const Texts bids = Behind(queue, "买①", 100);
    QuoteRecord quote = QuoteOf(queue);
    OrderQueueRecord stored {};
    g_stockTable->GetOrderQueue(queue.Code, &stored);
    quote.ask[0] = stored.ask + 0.01f;
    quote.bid[0] = stored.bid;
    g_stockTable->SetQuote(queue.Market, queue.Code->index, &quote);
    g_bHqConnected = 0;
    queue.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    EXPECT_EQ(Behind(queue, "卖①", 1), Texts { "买①" });
    EXPECT_EQ(Behind(queue, "买①", 100), bids);
}

// A list of quotes brings five levels alone.
TEST_F(OrderBooks, DeeperLevelsOfAnOlderQuoteAreNotShownAmongTheNewOnes)
{
    CHq10Unit& book = page.Add<CHq10Unit>(HQ10_UNIT, { 0, 0, 187, 399 });
    page.Show("600000", 1);
    const QuoteDepthRecord depth { .bid = { 9.95f, 9.94f }, .bidVolume = { 6, 7 }, .ask = { 10.06f, 10.07f }, .askVolume = { 8, 9 } };
    for (const auto& [move, shown] : { std::pair { 0.0f, "8" }, { 0.2f, "卖⑤" }, { -0.2f, "卖⑤" } }) {
        QuoteRecord quote { .prevClose = 10, .last = 10 + move };
        for (int i = 0; i < 5; ++i) {
            quote.bid[i] = 10 + move - 0.01f * static_cast<float>(i);
            quote.ask[i] = 10.01f + move + 0.01f * static_cast<float>(i);
            quote.bidVolume[i] = quote.askVolume[i] = 50;
        }
        g_stockTable->SetQuote(book.Market, book.Code->index, &quote, &depth);
        book.ProcessMsg(WM_UNIT_TICK, 0, 0);
        EXPECT_EQ(Behind(book, "卖⑥", 1).at(0), shown) << move;
    }
}

TEST_F(OrderBooks, BooksOfTradesPageBackAndGrowWithQuotes)
{
    CMmpUnit& list = page.Add<CMmpUnit>(MMP_UNIT, { 0, 0, 900, 400 }, MMP_BIG);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return list.GetRecords().size() == 20 && QuoteOf(list).volume > 0; }));
    Read(list);
    list.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
    list.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
    ASSERT_TRUE(session.RunUntil([&] { return list.GetRecords().size() >= 40; }));
    EXPECT_EQ(list.GetLastShown(), 19);

    QuoteRecord quote = QuoteOf(list);
    Push(list, quote);
    EXPECT_EQ(list.GetRecords().size(), 40u);
    quote.volume += 12345;
    Push(list, quote);
    EXPECT_EQ(list.GetLastShown(), 19) << "who has paged back goes on reading there";
    list.ProcessMsg(WM_KEYDOWN, VK_NEXT, 0);
    list.ProcessMsg(WM_KEYDOWN, VK_NEXT, 0);
    EXPECT_GT(std::ranges::count(Read(list), "1.2W"), 0);
    EXPECT_EQ(int { list.GetRecords().back().volume }, 12345);

    page.Show("999999", 1);
    EXPECT_EQ(Read(list), Texts { "该品种无详细买卖盘数据" });
}

TEST_F(OrderBooks, BooksOfTradesPageBackPastWhatWasTradedMeanwhile)
{
    TheHost().Clock().Set(MadeMarketDate, SecondOf(10, 0), 0);
    CMmpUnit& list = page.Add<CMmpUnit>(MMP_UNIT, { 0, 0, 900, 800 }, MMP_BIG);
    const auto pageBack = [&](int second) {
        page.Show("600000", 1);
        EXPECT_TRUE(session.RunUntil([&] { return !list.IsLoading(); }));
        const size_t held = list.GetRecords().size();
        TheHost().Clock().Set(MadeMarketDate, second, 0);
        EXPECT_TRUE(session.RunUntil([&] {
            list.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
            return list.GetRecords().size() >= 3 * held;
        }));
        std::vector<std::pair<int, int>> trades;
        for (const BidAskDetailRecord& record : list.GetRecords()) {
            if (record.minute >= 9 * 60 + 58 && record.minute < 10 * 60)
                trades.emplace_back(int { record.minute }, int { record.volume });
        }
        TheHost().Clock().Set(MadeMarketDate, SecondOf(10, 0), 0);
        return trades;
    };
    const auto undisturbed = pageBack(SecondOf(10, 0));
    ASSERT_GT(undisturbed.size(), 23u) << "more than the first page";
    EXPECT_EQ(pageBack(SecondOf(10, 5)), undisturbed);
}

TEST_F(OrderBooks, OnlySharesOfShenzhenHaveSingleOrders)
{
    COrderUnit& list = page.Add<COrderUnit>(ORDER_UNIT, { 0, 0, 800, 260 });
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetRecords().empty(); }));
    EXPECT_EQ(Read(list).back(), std::string(1, list.GetRecords().back().side));
    page.Show("600000", 1);
    EXPECT_EQ(Read(list), Texts { "只有深市个股才有逐笔委托功能" });
}

TEST_F(OrderBooks, SeatsShowTheirBrokersOnAClick)
{
    CSeatUnit& seats = page.Add<CSeatUnit>(SEAT_UNIT, { 0, 0, 187, 400 });
    page.Show("00001", 31);
    ASSERT_TRUE(session.RunUntil([&] { return !seats.IsLoading(); }));
    EXPECT_GT(text::ToInt(Read(seats).back()), 0);
    seats.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(93, 10));
    EXPECT_TRUE(Read(seats).back().ends_with("证券"));
    seats.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(93, 10));
}

TEST_F(OrderBooks, SizesOfOrdersAddUpToTheDaysVolume)
{
    page.Add<CHq10Unit>(HQ10_UNIT, {});
    CTickStatUnit& sizes = page.Add<CTickStatUnit>(TICKSTAT_UNIT, { 0, 0, 187, 300 });
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !sizes.IsLoading(); }));
    double lots = 0;
    for (const std::string& each : Read(sizes))
        lots += each.ends_with("万手") ? text::ToDouble(each) * 10000 : each.ends_with("手") ? text::ToDouble(each) : 0;
    EXPECT_NEAR(lots / 2, QuoteOf(sizes).volume, QuoteOf(sizes).volume * 0.05); // each trade has two sides
    sizes.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(25, 10));
    EXPECT_EQ(Behind(sizes, "仅主动", 1), Texts { "单数/按所有" });
    sizes.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(25, 10));
}

TEST_F(OrderBooks, WhatTheHostDoesNotOfferIsNamed)
{
    g_HostOptions.push = g_HostOptions.secondCodeSet = 0;
    g_UserRights = {};
    for (const int type : { TICK2_UNIT, ORDER_UNIT, WTFB_UNIT, TICKSTAT_UNIT, ZLFXB_UNIT, ZLGJT_UNIT }) {
        auto& unit = page.Add<CSideUnit>(type, { 0, 0, 187, 300 });
        page.Show("000001", 0);
        const Texts texts = Read(unit);
        EXPECT_TRUE(texts.size() == 1 && texts[0].starts_with("该品种无")) << type;
    }
}

TEST_F(OrderBooks, EveryInstrumentIsReadableBeforeAndWhileItTrades)
{
    std::vector<CSideUnit*> units;
    for (const int type : { HQ10_UNIT, WTFB_UNIT, ZLFXB_UNIT })
        units.push_back(&page.Add<CSideUnit>(type, { 0, 0, 187, 399 }));
    for (const int second : { SecondOf(9, 0), SecondOf(9, 20), SecondOf(14, 0) }) {
        CPanelMarket::Trade(second);
        for (int index = 0; index < g_stockTable->GetCount(MainCount); index += 3) {
            page.SendToUnits(WM_UNIT_SETCODE, static_cast<WPARAM>(index));
            page.SendToUnits(WM_PAINT, 1, 1);
            for (CSideUnit* unit : units)
                Read(*unit);
        }
    }
}

TEST_F(OrderBooks, LightningHoldsEveryTradeOfTheDaysAskedFor)
{
    CTickZstUnit& chart = page.Add<CTickZstUnit>(TICKZST_UNIT, { 0, 0, 900, 500 });
    page.Show("600000", 1);
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0); // two loads under way must not count a page twice
    ASSERT_TRUE(session.RunUntil([&] { return !chart.IsLoading(); }));
    const auto volume = [&] {
        int sum = 0;
        for (const TickZstPoint& slot : chart.GetSlots())
            sum += slot.date == MadeMarketDate ? slot.volume : 0;
        return sum;
    };
    QuoteRecord quote = QuoteOf(chart);
    EXPECT_EQ(volume(), int { quote.volume });
    quote.volume += 7;
    Push(chart, quote);
    EXPECT_EQ(volume(), int { quote.volume });
    const std::vector<TickZstPoint> appended(chart.GetSlots().begin(), chart.GetSlots().end());
    chart.ProcessMsg(WM_UNIT_RESETVIEW, 0, 0);
    EXPECT_TRUE(std::ranges::equal(appended, chart.GetSlots())) << "a pushed trade stands where a loaded one would";

    g_charts.today = { true, 2 };
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
    ASSERT_TRUE(session.RunUntil([&] { return !chart.IsLoading(); }));
    std::set<int> dates;
    for (const TickZstPoint& slot : chart.GetWindow())
        dates.insert(slot.isTrade ? slot.date : MadeMarketDate);
    EXPECT_EQ(dates.size(), 3u);
    EXPECT_EQ(volume(), int { quote.volume });
}

TEST_F(OrderBooks, LightningGivesEachTradeASlotAndZoomsByKeys)
{
    CTickZstUnit& chart = page.Add<CTickZstUnit>(TICKZST_UNIT, { 0, 0, 900, 500 });
    CPanelMarket::Trade(SecondOf(10, 0));
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", 1)), 0);
    chart.ProcessMsg(WM_PAINT, 1, 1);
    EXPECT_EQ(chart.GetSlots().size(), 240u);

    const TickRecord ticks[] = { { 572, 10000, 100 }, { 572, 0, 5 }, { 571, 10200, 300 }, { 640, 10100, 2'000'000'001 } };
    chart.AddOlder(ticks);
    chart.AddOlder({});
    std::vector<int> minutes;
    for (const TickZstPoint& slot : chart.GetSlots().first(7))
        minutes.push_back(slot.isTrade ? slot.minute : -slot.minute);
    EXPECT_EQ(minutes, (std::vector { -570, -571, 572, 572, -630, 640, -641 }));
    EXPECT_FLOAT_EQ(chart.GetSlots()[5].average, 10.15f);

    const auto press = [&chart](int key) { return chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), 0); };
    press(VK_RIGHT);
    press(VK_LEFT);
    EXPECT_EQ(chart.GetSlotAtCursor(), &chart.GetSlots().back());
    for (int i = 0; i < 6; ++i)
        press(VK_HOME);
    EXPECT_EQ(chart.GetWindow().size(), 16u);
    EXPECT_EQ(chart.GetSlotAtCursor(), &chart.GetSlots().back());
    for (int i = 0; i < 9; ++i)
        press(VK_END);
    EXPECT_EQ(chart.GetWindow().size(), chart.GetSlots().size());
    EXPECT_EQ(press(VK_ESCAPE), 1);
    EXPECT_EQ(press(VK_ESCAPE), 0);

    const auto drag = [&chart](int from, int to) {
        chart.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(chart.IndexToX(from), 100));
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(chart.IndexToX(to), 120));
        chart.ProcessMsg(WM_LBUTTONUP, 0, 0);
        return static_cast<double>(chart.GetWindow().size());
    };
    EXPECT_EQ(drag(90, 40), chart.GetSlots().size());
    EXPECT_NEAR(drag(40, 90), 50, 1);
}

TEST_F(OrderBooks, LightningStopsWhereTheHostsPagesWouldBeginAgain)
{
    CTickZstUnit& chart = page.Add<CTickZstUnit>(TICKZST_UNIT, { 0, 0, 900, 500 });
    CPanelMarket::Trade(SecondOf(10, 0));
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", 1)), 0);
    chart.ProcessMsg(WM_PAINT, 1, 1);
    chart.AddOlder(std::vector<TickRecord>(500'000, { 600, 10000, 2'000'000'000 }));
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
    EXPECT_FALSE(chart.IsLoading());
}

} // namespace
