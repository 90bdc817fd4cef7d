#include "data/panels/BigVolUnit.h"
#include "data/panels/CdpUnit.h"
#include "data/panels/DayReportUnit.h"
#include "data/panels/FjbUnit.h"
#include "data/panels/FsbUnit.h"
#include "data/panels/FutSnapUnit.h"
#include "data/panels/MmpUnit.h"
#include "data/panels/Tick2Unit.h"
#include "data/panels/TickUnit.h"
#include "data/store/NumberText.h"
#include "tests/data/panels/LivePanels.h"

#include <array>
#include <functional>
#include <numeric>

namespace
{

class SideUnits : public LivePanels
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(isConnected);
        g_UserRights.shanghaiPush = g_UserRights.shenzhenPush = 1;
        UseColorScheme(BuiltInSchemes[0]);
        SetTime(SecondOf(10, 0));
    }
    void TearDown() override
    {
        SetTime(SecondOf(10, 0));
        g_UserRights = {};
    }

    static void SetTime(int second)
    {
        TheHost().Clock().Set(MadeMarketDate, second, 0);
        CPanelMarket::Trade(second);
    }
    static QuoteRecord QuoteOf(const CUnit& unit)
    {
        QuoteRecord quote {};
        g_stockTable->GetQuote(unit.Code, &quote);
        return quote;
    }
    template <typename Records>
    static std::int64_t VolumeOf(const Records& records)
    {
        return std::accumulate(
            records.begin(), records.end(), std::int64_t(), [](std::int64_t sum, const auto& each) { return sum + each.volume; });
    }

    // What the unit shows, a line for each row with one blank between its texts.
    std::string Shown(CSideUnit& unit)
    {
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        unit.FillSheet(sheet);
        ExpectReadable(sheet, unit.LocalRect.Width(), unit.Code->code);
        std::string shown;
        for (int y = -100; const SheetText& each : sheet.Texts())
            shown += (std::abs(each.rect.top - std::exchange(y, each.rect.top)) < 8 ? " " : "\n") + each.text;
        return shown + "\n";
    }
    bool Shows(CSideUnit& unit, const std::string& part) { return Shown(unit).find(part) != std::string::npos; }
};

TEST_F(SideUnits, SingleTradesAddUpToTheDayWhileOlderAndNewerOnesCome)
{
    auto& list = page.Add<CTick2Unit>(TICK2_UNIT, { 0, 0, 188, 300 }, TICK_SMALL);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetRecords().empty(); }));
    const TickTradeRecord oldest = list.GetRecords().front();
    const size_t held = list.GetRecords().size();

    // The host trades on while the user pages up: its older page reaches into what is held.
    SetTime(SecondOf(10, 0) + 20);
    while (Shown(list), list.GetFirstShown() > 0)
        list.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    list.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    ASSERT_TRUE(session.RunUntil([&] { return list.GetRecords().size() > held; }));
    const int added = static_cast<int>(list.GetRecords().size() - held);
    EXPECT_EQ(list.GetLastShown(), added - 1) << "the page just before";
    EXPECT_EQ(int { list.GetRecords()[static_cast<size_t>(added)].time }, int { oldest.time });

    EXPECT_TRUE(session.RunUntil([&] {
        list.ProcessMsg(WM_TIMER, UnitTimer1s, 0);
        list.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
        return VolumeOf(list.GetRecords()) >= QuoteOf(list).volume;
    }));
    EXPECT_EQ(VolumeOf(list.GetRecords()), std::int64_t { QuoteOf(list).volume });
    EXPECT_LT(list.GetLastShown(), added) << "new trades leave a list that is scrolled back where it is";
}

TEST_F(SideUnits, AListWhoseReplyNeverComesAsksAgain)
{
    auto& minutes = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 300 }, TICK_SMALL);
    auto& single = page.Add<CTick2Unit>(TICK2_UNIT, { 200, 0, 388, 300 }, TICK_SMALL);
    auto& prices = page.Add<CFjbUnit>(FJB_UNIT, { 400, 0, 588, 300 }, FJB_SMALL);
    auto& bars = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 300, 1000, 700 }, 0);
    page.Show("600000", 1);
    page.NewRequestId(); // replies to what was asked before are not taken
    EXPECT_TRUE(session.RunUntil([&] {
        page.SendToUnits(WM_TIMER, UnitTimer5s);
        return !minutes.GetTicks().empty() && !single.GetRecords().empty() && !prices.GetRows().empty() && !bars.GetBars().empty();
    }));
}

TEST_F(SideUnits, ALostReplyTakesNothingFromALoadedList)
{
    auto& minutes = page.Add<CTickUnit>(TICK_UNIT, { 0, 0, 188, 300 }, TICK_SMALL);
    auto& single = page.Add<CTick2Unit>(TICK2_UNIT, { 200, 0, 388, 300 }, TICK_SMALL);
    auto& books = page.Add<CMmpUnit>(MMP_UNIT, { 400, 0, 588, 300 }, MMP_SMALL);
    page.Show("600000", 1);
    const auto count = [&] { return std::array { minutes.GetTicks().size(), single.GetRecords().size(), books.GetRecords().size() }; };
    ASSERT_TRUE(session.RunUntil([&] { return std::ranges::none_of(count(), [](size_t records) { return records == 0; }); }));
    const auto held = count();

    const auto pageUp = [&] {
        for (CSideUnit* list : std::initializer_list<CSideUnit*> { &minutes, &single, &books }) {
            Shown(*list);
            for (int i = 0; i < 100; ++i)
                list->ProcessMsg(WM_KEYDOWN, VK_UP, 0);
        }
    };
    pageUp();
    page.NewRequestId(); // replies to what was asked before are not taken
    g_bHqConnected = 0;
    for (int i = 0; i < 10; ++i)
        page.SendToUnits(WM_TIMER, UnitTimer5s);
    EXPECT_EQ(count(), held) << "without a link";
    g_bHqConnected = 1;
    EXPECT_TRUE(session.RunUntil([&] {
        page.SendToUnits(WM_TIMER, UnitTimer5s);
        EXPECT_TRUE(std::ranges::equal(count(), held, std::greater_equal())) << "what was held stays";
        return std::ranges::equal(count(), held, std::greater());
    }));
}

TEST_F(SideUnits, SingleTradesGoOnAfterThePageHasBegunAnewWithItsRequests)
{
    auto& list = page.Add<CTick2Unit>(TICK2_UNIT, { 0, 0, 188, 300 }, TICK_SMALL);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetRecords().empty(); }));
    const int newest = list.GetRecords().back().time;
    SetTime(SecondOf(10, 0) + 60);
    list.ProcessMsg(WM_TIMER, UnitTimer1s, 0);
    EXPECT_FALSE(list.IsLoading()) << "pages load anew what is not there yet";
    page.NewRequestId();
    EXPECT_TRUE(session.RunUntil([&] {
        list.ProcessMsg(WM_TIMER, UnitTimer1s, 0);
        return list.GetRecords().back().time > newest;
    }));
}

TEST_F(SideUnits, OlderTradesOfTheInstrumentBeforeAreDropped)
{
    auto& list = page.Add<CTick2Unit>(TICK2_UNIT, { 0, 0, 1000, 700 }, TICK_BIG);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetRecords().empty(); }));
    while (Shown(list), list.GetFirstShown() > 0)
        list.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
    list.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !list.GetRecords().empty(); }));
    for (const TickTradeRecord trade : list.GetRecords())
        ASSERT_TRUE(trade.price * 0.0001 > QuoteOf(list).low - 0.001 && trade.price * 0.0001 < QuoteOf(list).high + 0.001);

    page.Show("999999", 1);
    EXPECT_EQ(Shown(list), "\n该品种无逐笔成交明细数据\n");
}

TEST_F(SideUnits, APriceTableOpenedBeforeTheFirstTradeFills)
{
    SetTime(SecondOf(9, 10));
    auto& table = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 200 }, FJB_SMALL);
    auto& values = page.Add<CCdpUnit>(CDP_UNIT, { 200, 0, 400, 300 });
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return values.Code->pivot.farHigh > 0; })); // asked for after the table
    EXPECT_TRUE(table.GetRows().empty());
    SetTime(SecondOf(9, 31));
    table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
    EXPECT_EQ(VolumeOf(table.GetRows()), std::int64_t { QuoteOf(table).volume });

    for (const int second : { SecondOf(9, 33), SecondOf(9, 32), SecondOf(9, 34) }) {
        SetTime(second);
        table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
    }
    EXPECT_EQ(VolumeOf(table.GetRows()), std::int64_t { QuoteOf(table).volume }) << "a late quote counts nothing twice";
}

TEST_F(SideUnits, APriceTableThatComesBeforeTheQuoteCountsNothingTwice)
{
    auto& table = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 200 }, FJB_SMALL);
    CPanelMarket::Trade(SecondOf(9, 35)); // the store's quotes, not the host's
    page.Show("000001", 0);
    ASSERT_TRUE(session.RunUntil([&] { return !table.GetRows().empty(); }));
    SetTime(SecondOf(10, 1));
    table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
    EXPECT_EQ(VolumeOf(table.GetRows()), std::int64_t { QuoteOf(table).volume });
}

// Indexes have more prices than the table has rows: the host lets neighbours share one.
TEST_F(SideUnits, APriceTableKeptOpenIsAsIfOpenedAnew)
{
    auto& table = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 200 }, FJB_SMALL);
    const auto load = [&] { return session.RunUntil([&] { return !table.IsLoading(); }); };
    const auto rows = [&] {
        std::vector<std::array<int, 4>> all;
        for (const PriceVolumeRow& row : table.GetRows())
            all.push_back({ row.price, row.volume, row.activeBuys, row.activeSells });
        return all;
    };
    for (const auto& [code, id] :
        { std::pair("999999", 1), { "600000", 1 }, { "510050", 1 }, { "IFL0", 47 }, { "00001", 31 }, { "HSI", 27 } }) {
        SetTime(SecondOf(10, 0));
        page.Show(code, id);
        ASSERT_TRUE(load()) << code;
        const auto before = rows();
        for (int second = SecondOf(10, 0); second < SecondOf(10, 2); second += 3) {
            SetTime(second);
            table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
            ASSERT_TRUE(load()) << code;
        }
        const auto kept = rows();
        EXPECT_NE(kept, before) << code;
        page.Show(code, id);
        ASSERT_TRUE(load()) << code;
        EXPECT_EQ(kept, rows()) << code;
    }
}

TEST_F(SideUnits, APriceTableThatNoHostHasSaysSoAndAsksNothing)
{
    auto& table = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 200 }, FJB_SMALL);
    page.Show("IFL0", 47);
    table.ProcessMsg(WM_UNIT_SETVALUE, 20261224, 0);
    table.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    EXPECT_FALSE(table.IsLoading());
    EXPECT_EQ(Shown(table), "\n该品种无历史分价数据\n");
}

// The machine has slept: one quote stands for all that was traded meanwhile, at many prices and in many minutes.
TEST_F(SideUnits, AfterAPauseTablesAreAsIfOpenedAnew)
{
    auto& prices = page.Add<CFjbUnit>(FJB_UNIT, { 0, 0, 188, 300 }, FJB_SMALL);
    auto& minutes = page.Add<CFsbUnit>(FSB_UNIT, { 200, 0, 1000, 400 }, FSB_BIG);
    auto& books = page.Add<CMmpUnit>(MMP_UNIT, { 0, 300, 188, 600 }, MMP_SMALL);
    const auto load = [&] { return session.RunUntil([&] { return !prices.IsLoading() && !minutes.IsLoading() && !books.IsLoading(); }); };
    const auto volumes = [&] {
        std::array<std::vector<int>, 3> all;
        std::ranges::transform(prices.GetRows(), std::back_inserter(all[0]), [](const auto& row) { return int { row.volume }; });
        std::ranges::transform(
            minutes.GetMinutes(), std::back_inserter(all[1]), [](const auto& row) { return static_cast<int>(row.volume); });
        std::ranges::transform(books.GetRecords(), std::back_inserter(all[2]), [](const auto& row) { return int { row.volume }; });
        return all;
    };
    page.Show("600000", 1);
    ASSERT_TRUE(load());
    SetTime(SecondOf(10, 30));
    page.SendToUnits(WM_HQ_PUSH, static_cast<WPARAM>(prices.StockIndex));
    ASSERT_TRUE(load());
    const auto shown = volumes();
    page.Show("600000", 1);
    ASSERT_TRUE(load());
    EXPECT_EQ(shown, volumes());
}

TEST_F(SideUnits, MinutesAddUpToTheQuoteAndFollowTheClock)
{
    auto& table = page.Add<CFsbUnit>(FSB_UNIT, { 0, 0, 800, 400 }, FSB_BIG);
    for (const auto& [code, id] : { std::pair("IFL0", 47), { "999999", 1 }, { "600000", 1 } }) {
        page.Show(code, id);
        ASSERT_TRUE(session.RunUntil([&] { return !table.GetMinutes().empty(); })) << code;
        const double whole = table.IsIndex ? QuoteOf(table).amount / 10000 : QuoteOf(table).volume;
        EXPECT_NEAR(static_cast<double>(VolumeOf(table.GetMinutes())), whole, 1) << code;
        EXPECT_TRUE(Shows(table, table.IsIndex ? "成交额" : "成交量"));
    }
    const size_t before = table.GetMinutes().size();
    SetTime(SecondOf(10, 2));
    table.ProcessMsg(WM_TIMER, UnitTimer1s, 0);
    EXPECT_EQ(table.GetMinutes().size(), before + 2);
    EXPECT_EQ(VolumeOf(table.GetMinutes()), std::int64_t { QuoteOf(table).volume });
    EXPECT_TRUE(Shows(table, "\n10:01 "));
}

TEST_F(SideUnits, AFundWithOneValueADayHasNoMinutes)
{
    auto& table = page.Add<CFsbUnit>(FSB_UNIT, { 0, 0, 800, 400 }, FSB_BIG);
    page.Show("000001", 33);
    ASSERT_TRUE(session.RunUntil([&] { return !table.IsLoading(); }));
    table.ProcessMsg(WM_UNIT_TICK, 0, 0);
    EXPECT_TRUE(table.GetMinutes().empty());
}

TEST_F(SideUnits, WhoHasPagedBackGoesOnReadingThere)
{
    auto& minutes = page.Add<CFsbUnit>(FSB_UNIT, { 0, 0, 188, 60 }, FSB_SMALL);
    auto& prices = page.Add<CFjbUnit>(FJB_UNIT, { 188, 0, 376, 60 }, FJB_SMALL);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !minutes.GetMinutes().empty() && !prices.GetRows().empty(); }));
    for (CListUnit* list : std::initializer_list<CListUnit*> { &minutes, &prices }) {
        list->ProcessMsg(WM_PAINT, 0, 0);
        list->ProcessMsg(WM_KEYDOWN, VK_UP, 0);
        const int first = list->GetFirstShown(), last = list->GetLastShown();
        for (const int second : { SecondOf(10, 1), SecondOf(10, 5) }) { // the second time the host is asked for what was missed
            SetTime(second);
            list->ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(list->StockIndex), 0);
            ASSERT_TRUE(session.RunUntil([&] { return !minutes.IsLoading() && !prices.IsLoading(); }));
            EXPECT_EQ(list->GetFirstShown(), first);
            EXPECT_EQ(list->GetLastShown(), last);
        }
        SetTime(SecondOf(10, 0));
    }
}

TEST_F(SideUnits, OnADayWithoutTradingTheLastMinuteStaysAsTheHostHasToldIt)
{
    auto& table = page.Add<CFsbUnit>(FSB_UNIT, { 0, 0, 800, 400 }, FSB_BIG);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !table.GetMinutes().empty(); }));
    g_HostOptions.closedDay = 1;
    table.ProcessMsg(WM_UNIT_TICK, 0, 0);
    const std::uint32_t before = table.GetMinutes().back().volume;
    QuoteRecord quote = QuoteOf(table);
    quote.volume += 700;
    g_stockTable->SetQuote(Shanghai, table.Code->index, &quote);
    table.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(table.StockIndex), 0);
    EXPECT_EQ(table.GetMinutes().back().volume, before);
    g_HostOptions.closedDay = 0;
}

TEST_F(SideUnits, HeadingsOfMinutesStandApartInTheLargestFont)
{
    constexpr int letter = 8;
    auto& table = page.Add<CFsbUnit>(FSB_UNIT, {}, FSB_BIG);
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !table.GetMinutes().empty(); }));
    UseLargestFonts();
    g_GdiKit.Reload();
    for (const int width : { 500, 770, 1150 }) { // little more than one, two and three blocks of the usual font
        table.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, 400));
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        table.FillSheet(sheet);
        const auto texts = sheet.Texts();
        const auto heading = std::ranges::find(texts, "涨幅(%)", &SheetText::text);
        ASSERT_NE(heading, texts.end());
        EXPECT_GE(heading->rect.left - std::prev(heading)->rect.right, letter) << width;
    }
    g_settings = {};
    g_GdiKit.Reload();
}

TEST_F(SideUnits, ThePastDaysMinutesAgreeWithItsBar)
{
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 760, 400 });
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return report.GetBars().size() > 3; }));
    const DayRecord bar = report.GetBars().end()[-2], before = report.GetBars().end()[-3];
    const std::string change = FormatDecimals((bar.close - before.close) * 100.0 / before.close, 2);
    EXPECT_TRUE(Shows(report, text::Format(" %.2f %s %s ", bar.close, FormatDecimals(bar.close - before.close, 2).c_str(), change.c_str())))
        << Shown(report);

    auto& table = page.Add<CFsbUnit>(FSB_UNIT, { 760, 0, 938, 300 }, FSB_SMALL);
    table.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(report.StockIndex), 0);
    table.ProcessMsg(WM_UNIT_SETVALUE, static_cast<WPARAM>(bar.date), 0);
    table.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    ASSERT_TRUE(session.RunUntil([&] { return table.GetMinutes().size() == 240; }));
    EXPECT_EQ(VolumeOf(table.GetMinutes()), bar.volume / 100);
    EXPECT_TRUE(Shows(table, text::Format("\n14:59 %.2f ", bar.close))) << Shown(table);

    auto& whole = page.Add<CFsbUnit>(FSB_UNIT, { 0, 0, 178, 5000 }, FSB_SMALL);
    whole.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(report.StockIndex), 0);
    whole.ProcessMsg(WM_UNIT_SETVALUE, static_cast<WPARAM>(bar.date), 0);
    whole.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    ASSERT_TRUE(session.RunUntil([&] { return whole.GetMinutes().size() == 240; }));
    EXPECT_TRUE(Shows(whole, "\n11:29 ") && Shows(whole, "\n13:00 ")) << Shown(whole);
    EXPECT_FALSE(Shows(whole, "\n11:30 ") || Shows(whole, "\n12:59 ")) << "no row lies in the break";
}

TEST_F(SideUnits, TradesOfAPastDayAreColouredAgainstTheCloseBeforeIt)
{
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 760, 400 });
    page.Show("IFL0", 47);
    ASSERT_TRUE(session.RunUntil([&] { return report.GetBars().size() > 3; }));
    const DayRecord bar = report.GetBars().end()[-2];
    auto& list = page.Add<CTickUnit>(TICK_UNIT, { 760, 0, 948, 300 }, TICK_SMALL);
    for (const auto& [before, color] : { std::pair(bar.close * 2, SchemeFall), std::pair(bar.close / 2, SchemeRise) }) {
        page.Units.recalledBar = { bar, before };
        list.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(report.StockIndex), 0);
        list.ProcessMsg(WM_UNIT_SETVALUE, static_cast<WPARAM>(bar.date), 0);
        list.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        ASSERT_TRUE(session.RunUntil([&] { return !list.GetTicks().empty(); }));
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        list.FillSheet(sheet);
        const std::string price = FormatDecimals(list.GetTicks().back().price / 1000.0, 1);
        const auto shown = std::ranges::find(sheet.Texts(), price, &SheetText::text);
        ASSERT_NE(shown, sheet.Texts().end()) << price;
        EXPECT_EQ(shown->color, g_scheme[color]);
    }
}

TEST_F(SideUnits, TheDailyReportHasNoDayWithAnImpossibleDate)
{
    session.supervisor.SetReceiver(KindComView, session.windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
        SpoilPage(message, wParam);
        return page.SendMessage(message, wParam, lParam);
    }));
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 754, 700 });
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return !report.GetBars().empty(); }));
    EXPECT_TRUE(std::ranges::all_of(report.GetBars(), [](const DayRecord& bar) { return IsValidDate(bar.date); }));
}

TEST_F(SideUnits, TheDailyReportBeginsWithoutAChange)
{
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 754, 700 });
    for (const auto& [code, id] : { std::pair("600000", 1), { "999999", 1 }, { "IFL0", 47 }, { "00001", 31 } }) {
        page.Show(code, id);
        ASSERT_TRUE(session.RunUntil([&] { return !report.GetBars().empty(); })) << code;
        while (Shown(report), report.GetFirstShown() > 0)
            report.ProcessMsg(WM_KEYDOWN, VK_PRIOR, 0);
        const DayRecord first = report.GetBars().front();
        const double lots = first.volume / (id == 1 && !report.IsIndex ? 100.0 : 1.0);
        EXPECT_TRUE(Shows(report, FormatDecimals(first.close, report.PriceDecimals) + " " + std::string(text::Trim(FormatMoney(lots)))))
            << code;
        EXPECT_EQ(Shows(report, "换手(%)"), !report.IsIndex);
    }
}

// On the day after a settlement the series stands for another contract.
TEST_F(SideUnits, TodaysChangeOfAContractSeriesCountsFromItsNewContract)
{
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 760, 400 });
    page.Show("IFL0", 47);
    ASSERT_TRUE(session.RunUntil([&] { return report.GetBars().size() > 1; }));
    const DayRecord today = report.GetBars().back();
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(report.Code, &quote, nullptr, &extra);
    quote.prevClose = today.close / 2;
    extra.date = today.date;
    g_stockTable->SetDsQuote(report.Code, &quote, nullptr, &extra);
    EXPECT_TRUE(Shows(report, " 100.00 ")) << Shown(report);
}

TEST_F(SideUnits, NewSharesAndDividendsAreNoFallOfTheDay)
{
    const CTradingDay& today = CPanelMarket::Day();
    auto& report = page.Add<CDayReportUnit>(KLIST_UNIT, { 0, 0, 754, 4000 });
    int events = 0;
    for (const auto& [market, code] : { std::pair(0, "159919"), { 0, "159937" }, { 0, "000001" }, { 1, "600000" } }) {
        page.Show(code, market);
        ASSERT_TRUE(session.RunUntil([&] { return !report.GetBars().empty(); })) << code;
        const Instrument& it = *today.Market().Find(market, code);
        const History history = today.Market().HistoryOf(it, today.Day());
        for (const DayBar& day : history.bars) {
            const int date = today.Market().Calendar().DateOf(day.day);
            if (date <= report.GetBars().front().date || (&day)[-1].close == day.reference)
                continue;
            ++events;
            const double change = static_cast<double>(day.close - day.reference) / it.divisor;
            EXPECT_TRUE(Shows(report,
                text::Format("%s %s ", FormatDecimals(change, report.PriceDecimals).c_str(),
                    FormatDecimals((day.close - day.reference) * 100.0 / day.reference, 2).c_str())))
                << code << " " << date;
        }
    }
    EXPECT_GT(events, 2);
}

TEST_F(SideUnits, TheSheetOfFactsSuitsTheKindOfInstrument)
{
    auto& sheet = page.Add<CCdpUnit>(CDP_UNIT, { 0, 0, 178, 400 });
    page.Show("600000", 1);
    ASSERT_TRUE(session.RunUntil([&] { return sheet.Code->pivot.farHigh > 0; }));
    EXPECT_TRUE(Shows(sheet, text::Format("ＣＤＰ %.2f\n", sheet.Code->pivot.cdp)));
    EXPECT_TRUE(Shows(sheet, text::Format("涨停价 %.2f\n", std::round(QuoteOf(sheet).prevClose * 110.0 + 0.001) / 100)));
    EXPECT_TRUE(Shows(sheet, "流通市值 " + std::string(text::Trim(FormatAmount(sheet.Code->floatShares * 1e4 * QuoteOf(sheet).last)))));

    const struct
    {
        const char* code;
        int market;
        const char* shown;
    } cases[] = { { "399001", 0, "深圳市场统计" }, { "399300", 0, "沪深市场统计" },
        { "IFL0", 47, "每手乘数 300\n最小变动价位 0.2\n涨停限制(%) 10.00%" }, { "00001", 31, "派息比例" } };
    for (const auto& one : cases) {
        page.Show(one.code, one.market);
        EXPECT_TRUE(Shows(sheet, one.shown)) << Shown(sheet);
    }
}

TEST_F(SideUnits, AHongKongWarrantShowsItsTerms)
{
    constexpr int warrants = 32;
    auto& sheet = page.Add<CCdpUnit>(CDP_UNIT, { 0, 0, 178, 400 });
    page.Show("00001", 31);
    CodeRecord warrant = *sheet.Code;
    warrant.finance = {};
    warrant.listingDate = 0;
    warrant.finance.adjustedNetAssetsPerShare = 88.5f; // the strike
    warrant.finance.intangibleAssets = 0.125f;         // shares for a warrant
    warrant.finance.longTermLiabilities = 270331;      // the expiry, without its century
    sheet.Code = &warrant;
    sheet.Market = warrants;
    EXPECT_TRUE(Shows(sheet, "行权价 88.5")) << Shown(sheet);
    EXPECT_TRUE(Shows(sheet, "行权比例 0.125\n上市日期 --\n最后交易日 --\n到期日 2027-03-31\n")) << Shown(sheet);
    page.Show("600000", 1);
}

TEST_F(SideUnits, TheValuesOfABarLeaveOutWhatItsKindHasNot)
{
    auto& values = page.Add<CFutSnapUnit>(HISK_UNIT, { 0, 0, 188, 320 });
    page.Units.recalledBar = { { .open = 10, .high = 12, .low = 9, .close = 11, .amount = 2e6, .volume = 250000, .tail = { 700, { 200 } } },
        10 };
    page.Show("600000", 1);
    EXPECT_TRUE(Shows(values, "成交量 2500\n成交额 200万\n涨跌 1.00\n涨幅 10.00%\n振幅 30.00%\n换手率 0.")) << Shown(values);
    page.Show("999999", 1);
    EXPECT_TRUE(Shows(values, "成交量\n") && Shows(values, "换手率\n") && Shows(values, "涨家数 700\n跌家数 200\n")) << Shown(values);

    page.Units.recalledBar.previousClose = 0;
    page.Units.recalledBar.bar.amount = std::bit_cast<float>(4321);
    page.Units.recalledBar.bar.tailWord = std::bit_cast<std::uint32_t>(10.5f);
    page.Show("IFL0", 47);
    EXPECT_TRUE(Shown(values).ends_with("持仓量 4321\n涨跌\n涨幅\n振幅\n结算价 10.5\n")) << Shown(values);

    page.Units.recalledBar.bar.open = 1.0437f;
    page.Show("EURUSD", 10);
    EXPECT_TRUE(Shows(values, "开盘价 1.0437\n")) << Shown(values); // all decimals of its chart
    EXPECT_TRUE(Shows(values, "成交量\n")) << Shown(values);
}

TEST_F(SideUnits, TheMonitorFiltersAndIsWalkedWithTheArrows)
{
    auto& monitor = page.Add<CBigVolUnit>(BIGVOL_UNIT, { 0, 0, 190, 55 }); // two rows, with room for a price
    const auto selected = [&] { return monitor.ProcessMsg(WM_UNIT_GETCODE, 0, 0); };
    page.Show("600000", 1);
    monitor.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    EXPECT_EQ(selected(), -1);

    g_deepWarnRecords = { { 1, "600000", 3, 1, 0, 8.82f, { .secondValue = 50000 }, 9, 3100 },
        { 0, "000001", 5, 1, 0, -0.012f, {}, 9, 3200 }, { 1, "600000", 99, 2 }, { 1, "777777", 4, 3 },
        { 0, "000001", 11, 2, 0, 2.5f, {}, 9, 3300 } };
    monitor.ProcessMsg(WM_RADAR_SIGNAL, 0, 0);
    EXPECT_TRUE(Shows(monitor, "加速下跌 -1.200%\n09:33") && !Shows(monitor, "主力买入")) << Shown(monitor);
    for (int i = 0; i < 4; ++i)
        monitor.ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    EXPECT_TRUE(Shows(monitor, "主力买入 8.82/500"));
    EXPECT_EQ(selected(), monitor.StockIndex);

    monitor.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(100, 8)); // the instrument of the page
    EXPECT_EQ(monitor.GetList().Count(), 1);
    page.Show("000001", 0);
    EXPECT_EQ(monitor.GetList().Count(), 2);
    EXPECT_EQ(selected(), -1);
    monitor.ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(10, 8));
    g_deepWarnRecords.clear();
}

} // namespace
