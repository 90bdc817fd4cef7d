#include "data/pages/ExportResult.h"
#include "data/panels/MmpUnit.h"
#include "data/panels/TickUnit.h"
#include "data/panels/TickZstUnit.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "platform/base/Files.h"
#include "tests/data/panels/LivePanels.h"

#include <bit>

namespace
{

TEST(TickUnit, TellsWhatATradeOfFuturesOpenedAndClosed)
{
    struct Case
    {
        int volume;
        int nature;
        bool isDoubled;
        const char* text;
    };
    for (const Case& one : { Case { 0, 0, false, "双开" }, { 10, 10500, false, "空换" }, { 10, 20000, false, "双开" },
             { 10, 1000, false, "双平" }, { 10, 200, false, "多开" }, { 10, 10200, false, "空开" }, { 10, 800, false, "空平" },
             { 10, 10800, false, "多平" }, { 5, 500, true, "多换" } })
        EXPECT_STREQ(
            GetTradeNatureText(one.isDoubled, { .volume = one.volume, .nature = static_cast<std::uint16_t>(one.nature) }), one.text)
            << one.volume << " " << one.nature;
}

TEST_F(LivePanels, TradesComeFromTheHostAndGrowWithQuotes)
{
    ASSERT_TRUE(isConnected);
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL);
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    list.ProcessMsg(WM_PAINT, 0, 0);
    const int count = static_cast<int>(list.GetTicks().size());
    EXPECT_EQ(list.GetLastShown(), count - 1);

    // Older ones come when the first is on screen.
    for (int i = 0; i < 40 && list.GetFirstShown() > 0; ++i)
        list.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    list.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    ASSERT_TRUE(session.RunUntil([&] { return static_cast<int>(list.GetTicks().size()) > count; }));
    EXPECT_TRUE(std::is_sorted(
        list.GetTicks().begin(), list.GetTicks().end(), [](const TickRecord& a, const TickRecord& b) { return a.minute < b.minute; }));

    // A new trade doesn't move a list that is scrolled back.
    const int first = list.GetFirstShown();
    const size_t before = list.GetTicks().size();
    CPanelMarket::Trade(SecondOf(10, 0) + 5);
    list.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex), 0);
    EXPECT_EQ(list.GetTicks().size(), before + 1);
    EXPECT_EQ(list.GetFirstShown(), first);
    list.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex), 0); // nothing was traded since
    EXPECT_EQ(list.GetTicks().size(), before + 1);

    // The replay of the chart ends the list at its minute.
    const int minute = list.GetTicks()[before / 2].minute;
    list.ProcessMsg(WM_UNIT_REPLAYMINUTE, static_cast<WPARAM>(minute), 0);
    const auto last = static_cast<size_t>(list.GetLastShown());
    EXPECT_EQ(list.GetTicks()[last].minute, minute);
    EXPECT_GT(list.GetTicks()[last + 1].minute, minute);
    list.ProcessMsg(WM_UNIT_REPLAYMINUTE, static_cast<WPARAM>(list.GetTicks().front().minute - 1), 0);
    EXPECT_EQ(list.GetLastShown(), -1) << "all that it has lies later";

    // These trades are the end of a day that began yesterday evening.
    constexpr int midnight = 1440;
    const SessionTable daySessions = std::exchange(list.Sessions, { { { 1260, midnight + 900 } } });
    list.ProcessMsg(WM_UNIT_REPLAYMINUTE, midnight - 1, 0);
    EXPECT_EQ(list.GetLastShown(), -1);
    list.ProcessMsg(WM_UNIT_REPLAYMINUTE, static_cast<WPARAM>(midnight + minute), 0);
    EXPECT_EQ(list.GetLastShown(), static_cast<int>(last));
    list.Sessions = daySessions;
    list.ProcessMsg(WM_ZST_REPLAY, 0, 0);
    EXPECT_EQ(list.GetLastShown(), static_cast<int>(before));
}

TEST_F(LivePanels, AListWithoutRoomForARowShowsNoHalfTrade)
{
    constexpr int height = 60; // the title and the headings take 52
    ASSERT_TRUE(isConnected);
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 400, height });
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    CClientDC dc(&page);
    CTextSheet sheet(&dc);
    list.FillSheet(sheet);
    EXPECT_FALSE(sheet.Texts().empty());
    for (const SheetText& each : sheet.Texts())
        EXPECT_LE(each.rect.bottom, height) << each.text;
}

// The program's clock may be some seconds away from the host's.
TEST_F(LivePanels, ANewTradeStandsWithinTheHoursOfTrading)
{
    ASSERT_TRUE(isConnected);
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL);
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    int second = SecondOf(10, 0);
    for (auto [clock, stands] :
        { std::pair { SecondOf(9, 24), SecondOf(9, 25) }, { SecondOf(9, 31), SecondOf(9, 31) }, { SecondOf(15, 1), SecondOf(15, 0) } }) {
        CPanelMarket::Trade(second += 60);
        g_hostClockOffset[0] = clock - second;
        list.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex), 0);
        EXPECT_EQ(list.GetTicks().back().minute, stands / 60);
    }
    g_hostClockOffset[0] = 0;
}

// The machine has slept: the next quote stands for all that was traded meanwhile.
TEST_F(LivePanels, AfterAPauseTheHostTellsTheTradesOneByOne)
{
    ASSERT_TRUE(isConnected);
    const CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL);
    const CTickZstUnit& chart = page.Add<CTickZstUnit>(TICKZST_UNIT, { 200, 0, 900, 500 });
    const auto load = [&] { return session.RunUntil([&] { return !list.IsLoading() && !chart.IsLoading(); }); };
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Show("600000", 1);
    ASSERT_TRUE(load());
    QuoteRecord before {}, after {};
    g_stockTable->GetQuote(list.Code, &before);
    CPanelMarket::Trade(SecondOf(10, 10));
    g_stockTable->GetQuote(list.Code, &after);
    page.SendToUnits(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex));
    ASSERT_TRUE(load());
    const int missed = static_cast<int>(after.volume) - static_cast<int>(before.volume);
    EXPECT_LT(list.GetTicks().back().volume, missed);
    for (const TickZstPoint& slot : chart.GetSlots())
        EXPECT_LT(slot.volume, missed);
}

// The host trades on between its answers: the quote is one trade older than the lists. When no answer has brought a quote, the one of
// an earlier visit is older than all that they show.
TEST_F(LivePanels, TradesBetweenQuoteAndListStandOnceEach)
{
    constexpr int hostsNow = SecondOf(10, 0);
    ASSERT_TRUE(isConnected);
    const CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL);
    const CMmpUnit& books = page.Add<CMmpUnit>(MMP_UNIT, { 0, 200, 188, 600 }, MMP_SMALL);
    const CTickZstUnit& chart = page.Add<CTickZstUnit>(TICKZST_UNIT, { 200, 0, 900, 500 });
    int quoted = hostsNow;
    bool isOfEarlierVisit = false;
    session.supervisor.SetReceiver(KindComView, session.windows.Add([&](std::uint32_t message, WPARAM channel, LPARAM lParam) {
        CPanelMarket::Trade(quoted);
        if (isOfEarlierVisit)
            ForgetFreshQuotes();
        const bool isQuote = g_replies[channel].header.routingTag == CLinkSupervisor::PushTag; // as old as the stored one
        return isQuote ? 0 : page.SendMessage(message, channel, lParam);
    }));
    const auto wait = [&] { return session.RunUntil([&] { return !list.IsLoading() && !books.IsLoading() && !chart.IsLoading(); }); };
    const auto load = [&](const char* code, int number) {
        page.Show(code, number);
        EXPECT_TRUE(wait()) << code;
    };
    using Trades = std::vector<std::pair<int, int>>;
    const auto read = [&] {
        std::array<Trades, 3> shown;
        const auto add = [&](int place, int price, int volume) {
            shown[static_cast<size_t>(place)].emplace_back(price, list.IsIndex ? 0 : volume); // quotes round an index's money
        };
        for (const TickRecord& tick : list.GetTicks())
            add(0, tick.price, tick.volume);
        for (const BidAskDetailRecord& record : books.GetRecords())
            add(1, PriceToInt(list.Code, record.price), record.volume);
        for (const TickZstPoint& point : chart.GetSlots())
            add(2, PriceToInt(list.Code, point.price), point.volume);
        return shown;
    };
    constexpr int someMinutes = 300;
    for (auto [code, number] :
        { std::pair { "600000", 1 }, { "000001", 0 }, { "999999", 1 }, { "510050", 1 }, { "IFL0", 47 }, { "00001", 31 } }) {
        for (const int older : { 1, someMinutes }) {
            quoted = CPanelMarket::Day().Find(number, code)->TradesAt(hostsNow).back().second - older;
            isOfEarlierVisit = older == someMinutes;
            load(code, number);
            isOfEarlierVisit = false;
            CPanelMarket::Trade(quoted = hostsNow);
            g_hostClockOffset[0] = g_hostClockOffset[1] = 0; // the clock went back with the quote
            page.SendToUnits(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex));
            EXPECT_TRUE(wait());
            const auto shown = read();
            load(code, number);
            const auto told = read();
            for (size_t unit = 0; unit < told.size(); ++unit)
                EXPECT_TRUE(shown[unit] == told[unit]) << code << " " << unit << " " << older;
        }
    }
}

// On a slow link each request before the trades leaves their list empty for longer.
TEST_F(LivePanels, BesideTheQuotePanelTradesNeedNoQuoteOfTheirOwn)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Add<CHqUnit>(HQ_UNIT, { 0, 0, 188, 399 });
    const CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 400, 188, 700 }, TICK_SMALL);
    const int before = TheHost().RequestCount(wire::TypeQuotes);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    EXPECT_EQ(TheHost().RequestCount(wire::TypeQuotes), before + 1);
    page.GetUnit(list.UnitId)->ProcessMsg(WM_UNIT_RELOAD, 0, 0); // chosen later: the panel's quote has become old
    EXPECT_TRUE(session.RunUntil([&] { return TheHost().RequestCount(wire::TypeQuotes) == before + 2; }));
}

// The trades of a future, whose quotes the test goes on with.
class FutureTrades : public LivePanels
{
protected:
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL);
    const CodeRecord* code = nullptr;
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};

    void SetUp() override
    {
        LivePanels::SetUp();
        ASSERT_TRUE(isConnected);
        page.Show("IFL0", 47);
        code = g_stockTable->FindDsRecord(47, "IFL0");
        ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty() && g_stockTable->GetLastPrice(code) > 0; }));
        g_stockTable->GetQuote(code, &quote, nullptr, &extra);
    }
    void Push()
    {
        g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
        list.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(list.StockIndex), 0);
    }
};

TEST_F(FutureTrades, ANewTradeOfFuturesTellsWhatItClosed)
{
    constexpr int closedPerMille = 700;
    quote.volume += 10;
    quote.currentVolume = 10;
    quote.hasExtra = 1; // the other block came with it
    extra.closingPerMille = closedPerMille;
    Push();
    EXPECT_EQ(list.GetTicks().back().nature % FuturesSideFactor, closedPerMille);

    // Two trades came between the quotes: 20 opened more than they closed, the last 10 fewer.
    quote.volume += 30;
    quote.openInterest += 12;
    quote.interestChange = -4;
    Push();
    EXPECT_EQ(int { list.GetTicks().back().value }, 12) << "the changes no longer add up to that of the day";
    EXPECT_EQ(list.GetTicks().back().nature % FuturesSideFactor, 300);
}

// Precious metals are counted like shares, but bought and sold like other futures.
TEST_F(FutureTrades, ATradeOfMetalHasNoSide)
{
    constexpr int metals = 23;
    list.Market = metals;
    for (const int side : { 0, 1 }) {
        quote.volume += 10;
        quote.flags = static_cast<std::uint8_t>(side);
        Push();
        ASSERT_EQ(+list.GetTicks().back().nature, side);
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        list.FillSheet(sheet);
        EXPECT_TRUE(std::ranges::none_of(sheet.Texts(), [](const SheetText& shown) { return shown.text == "B" || shown.text == "S"; }));
    }
}

TEST_F(FutureTrades, ATradeOfTheFirstMinuteAfterMidnightIsListed)
{
    quote.volume += 10;
    extra.tradeSecond = 30;
    Push();
    EXPECT_EQ(+list.GetTicks().back().minute, 0);
}

TEST_F(LivePanels, WithoutALinkAListOutlivesItsPage)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(10, 0));
    const auto add = [this]() -> CTickUnit& { return page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 200 }, TICK_SMALL); };
    CTickUnit& list = add();
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    const size_t count = list.GetTicks().size();
    page.SetUnit(0, nullptr);

    g_bHqConnected = 0;
    CTickUnit& anew = add();
    page.Show("600000", 1);
    EXPECT_EQ(anew.GetTicks().size(), count);
    page.Show("000001", 0);
    EXPECT_TRUE(anew.GetTicks().empty());
    page.Show("600000", 1);
    EXPECT_EQ(anew.GetTicks().size(), count);
    page.Show("000001", 0);
    ++g_state.tradingDate;
    page.Show("600000", 1);
    EXPECT_TRUE(anew.GetTicks().empty()) << "they are of the day before";
}

// For the eye: build/trades-*.png
TEST_F(LivePanels, PicturesOfTrades)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(10, 0));
    page.Add<CHqUnit>(HQ_UNIT, { 0, 0, 188, 399 });
    page.Add<CTickUnit>(TICK_UNIT, { 0, 400, 188, 700 }, TICK_SMALL);
    page.Add<CHqUnit>(HQ_UNIT, { 188, 0, 438, 399 });
    page.Add<CTickUnit>(TICK_UNIT, { 188, 400, 438, 700 }, TICK_SMALL);
    CTickUnit& big = page.Add<CTickUnit>(TICK_UNIT, { 438, 0, 1000, 700 }, TICK_BIG);
    CRobot robot;
    const struct
    {
        const char* code;
        int market;
        int scheme;
    } pictures[] = { { "600000", 1, 0 }, { "IFL0", 47, 1 }, { "159901", 0, 1 } };
    for (const auto& picture : pictures) {
        UseColorScheme(BuiltInSchemes[picture.scheme]);
        page.Show(picture.code, picture.market);
        EXPECT_TRUE(session.RunUntil([&] { return !big.GetTicks().empty(); })) << picture.code; // the last to ask
        page.SendToUnits(WM_PAINT);
        robot.SavePicture(page, std::string("build/trades-") + picture.code + ".png");
    }
    UseColorScheme(BuiltInSchemes[0]);
}

TEST_F(LivePanels, NoTradeIsCutOrCoversAnother)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(10, 0));
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 178, 500 }, TICK_SMALL);
    CClientDC dc(&page);
    for (const auto& [code, id] : { std::pair("600000", 1), std::pair("999999", 1), std::pair("159901", 0), std::pair("IFL0", 47),
             std::pair("CUL0", 30), std::pair("00001", 31) }) {
        page.Show(code, id);
        ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); })) << code;
        for (const bool isLarge : { true, false }) {
            g_settings = {};
            if (isLarge)
                UseLargestFonts();
            g_GdiKit.Reload();
            for (const int width : { 178, 188, 215, 216, 250, 320 }) {
                list.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, 500));
                CTextSheet sheet(&dc);
                list.FillSheet(sheet);
                ExpectReadable(sheet, width, text::Format("%s %s %d", code, isLarge ? "large" : "plain", width));
            }
        }
    }
}

TEST_F(LivePanels, AllTradesOfTheDayAreExported)
{
    ASSERT_TRUE(isConnected);
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 480, 400 }, TICK_BIG);
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    const auto rowsToEnd = [&list] { return std::ssize(list.GetTicks()) - list.GetFirstShown(); };
    const auto before = rowsToEnd();
    EXPECT_FALSE(list.StartTextExport(market.Path() + "\\missing\\ticks.txt"));
    const std::string path = market.Path() + "\\ticks.txt";
    ASSERT_TRUE(list.StartTextExport(path));
    ASSERT_TRUE(session.RunUntil([&] { return files::GetSize(path) > 0; }));
    const std::string text = files::Read(path).value_or("");
    EXPECT_EQ(static_cast<size_t>(std::count(text.begin(), text.end(), '\n')), list.GetTicks().size() + 3);
    const CInstrumentDay& day = *CPanelMarket::Day().Find(0, "000001");
    EXPECT_EQ(list.GetTicks().size(), day.TradesAt(SecondOf(10, 0)).size());
    EXPECT_EQ(rowsToEnd(), before); // the user still sees the same trades
}

TEST_F(LivePanels, APageOfTradesIsFullWhenTheDayHasEnough)
{
    ASSERT_TRUE(isConnected);
    CPanelMarket::Trade(SecondOf(14, 0));
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 1000, 900 }, TICK_BIG);
    page.Show("600000", 1);
    list.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_TRUE(session.RunUntil([&] { return list.GetFirstShown() > 0; })) << "there is room for more than one answer of the host";
    EXPECT_EQ(list.GetLastShown(), std::ssize(list.GetTicks()) - 1) << "with the newest below";
}

TEST_F(LivePanels, AFundsExportNamesItsValue)
{
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 480, 400 }, TICK_BIG);
    page.Show("510050", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    const std::string path = market.Path() + "\\fund.txt";
    ASSERT_TRUE(list.StartTextExport(path));
    ASSERT_TRUE(session.RunUntil([&] { return files::GetSize(path) > 0; }));
    const std::string text = files::Read(path).value_or("");
    EXPECT_TRUE(text.find("\tIOPV\t") != text.npos);
    EXPECT_TRUE(text.find(text::Format("\t%.3f\t", list.GetTicks().back().value / 1000.0)) != text.npos);
}

TEST_F(LivePanels, AnExportTellsTheDayThatBeganOnTheEveningBefore)
{
    constexpr int evening = 20261216;
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 480, 400 }, TICK_BIG);
    page.Show("IFL0", 47);
    const CodeRecord* code = g_stockTable->FindDsRecord(47, "IFL0");
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty() && g_stockTable->GetLastPrice(code) > 0; }));
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetQuote(code, &quote, nullptr, &extra);
    extra.date = evening;
    g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
    const std::string path = market.Path() + "\\night.txt";
    ASSERT_TRUE(list.StartTextExport(path));
    ASSERT_TRUE(session.RunUntil([&] { return files::GetSize(path) > 0; }));
    EXPECT_TRUE(files::Read(path).value_or("").find(std::to_string(evening)) != std::string::npos);
}

TEST_F(LivePanels, AnExportDoesNotGoOnWithOtherTradesAndLeavesAnOlderFile)
{
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 480, 400 }, TICK_BIG);
    const std::string path = market.Path() + "\\abandoned.txt";
    for (const auto& [code, id, date] : { std::tuple("600000", 1, 0), { "000001", 0, 20261224 } }) {
        list.ProcessMsg(WM_UNIT_SETVALUE, 0, 0);
        page.Show("000001", 0);
        ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
        for (const char* const older : { "", "older" }) {
            older[0] ? files::Replace(path, older) : files::Delete(path);
            ASSERT_TRUE(list.StartTextExport(path));
            EXPECT_EQ(files::Read(path).value_or(""), older);
        }
        list.ProcessMsg(WM_UNIT_SETVALUE, static_cast<WPARAM>(date), 0);
        page.Show(code, id);
        ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty() && !list.IsLoading(); }));
        EXPECT_EQ(files::Read(path), "older") << code << " " << date;
    }
}

TEST_F(LivePanels, AnExportOpensNoOlderFileAndWhoLeavesTheShareIsTold)
{
    CTickUnit& list = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 480, 400 }, TICK_BIG);
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
    const std::string path = market.Path() + "\\twice.txt";
    std::string said;
    int opened = 0;
    g_shell.messageBox = [&said](HWND, std::string_view text, auto...) {
        said = text;
        return IDOK;
    };
    g_shell.open = [&opened](auto...) { ++opened; };
    const auto exportAgain = [&] {
        files::Replace(path, "older");
        files::SetModified(path, 1'000'000'000);
        ExportTrades(0, list, path);
    };
    exportAgain();
    EXPECT_TRUE(said.starts_with("数据尚未全部取得")) << said;
    EXPECT_EQ(opened, 0);
    ASSERT_TRUE(session.RunUntil([&] { return files::Read(path) != "older"; }));
    exportAgain(); // all trades are there
    EXPECT_EQ(opened, 1);

    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty() && !list.IsLoading(); }));
    exportAgain();
    page.Show("000001", 0);
    EXPECT_TRUE(said.starts_with("分笔数据尚未全部取得,没有导出")) << said;
    g_shell = {};
}

TEST_F(LivePanels, ThePanelTakesTheHostsQuote)
{
    ASSERT_TRUE(isConnected);
    CHqUnit& panel = page.Add<CHqUnit>(HQ_UNIT, { 0, 0, 188, 420 });
    page.Show("600000", 1);
    const CInstrumentDay& day = *CPanelMarket::Day().Find(1, "600000");
    const QuoteRecord quote = CPanelMarket::Day().QuoteAt(day, SecondOf(10, 0));
    EXPECT_TRUE(session.RunUntil([&] { return panel.GetFigures().volume == static_cast<std::uint32_t>(quote.volume); }));
    EXPECT_EQ(panel.GetFigures().book, GetOrderBook(quote));
}

} // namespace
