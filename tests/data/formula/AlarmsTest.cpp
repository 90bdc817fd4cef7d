/*
 * Puts made-up quotes into the global stock table, lets a warn engine judge them and compares the
 * kinds of the rows it lists, in their order. The alarms live in g_alarms, which the fixture
 * clears before and after each test, while each test has a new engine, so what it remembers as
 * told starts empty. Several tests go past the table and ask EvalRadar directly for the kind of a
 * single quote. Others work on the edit dialogs, the alarm file and the order in which instruments
 * are polled.
 */
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/RadarRules.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/formula/alarms/WarnOptionPages.h"
#include "data/records/ExtendedMarkets.h"
#include "data/pages/RenamedFormulas.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/TradingTime.h"
#include "tests/data/formula/ScreeningFixture.h"

#include <numeric>
#include <set>

namespace
{

class Alarms : public ScreeningFixture
{
protected:
    Alarms()
    {
        g_alarms = {};
        g_settings.alarms = g_settings.conditionAlarms = true;
        // The record belongs to the global table and the engine reads speed and float shares from
        // there, not from the quote. A test that needs a moving price has to set code.speed
        // itself.
        code.speed = 0;
        code.floatShares = 10000; // a big trade has 1,000 lots
    }

    ~Alarms() override
    {
        g_alarms = {};
        g_settings.alarms = g_settings.conditionAlarms = false;
    }

    static QuoteRecord Quote(float last, int lots = 1)
    {
        // Cleared first, so that the fields a test doesn't set are zero: the book is empty, there
        // is no jump and no fund value.
        QuoteRecord quote {};
        quote.serial = 9;
        quote.prevClose = quote.open = 10;
        quote.last = last;
        quote.volume = 20000;
        quote.currentVolume = lots;
        return quote;
    }

    void Deliver(const QuoteRecord& quote)
    {
        // The quote has to be in the table before Judge runs, since the engine is handed nothing
        // but the global index.
        g_stockTable->SetQuote(code.market, code.index, &quote);
        engine.Judge({ static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(&code)) });
    }

    using Kinds = std::vector<int>;
    Kinds KindsOf(WarnList list) const
    {
        Kinds kinds;
        for (const RadarSignalRecord& signal : engine.GetSignals(list))
            kinds.push_back(signal.kind);
        return kinds;
    }

    // Bound before the constructor's body, which already writes through it. The lookup must
    // succeed, as its result is dereferenced at once.
    CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    CWarnEngine engine;
};

TEST_F(Alarms, APriceIsToldOnceForEachCrossingAndNoTurnoverHidesIt)
{
    WarnStockItem& item = g_alarms.prices.emplace_back(WarnStockItem::Of(code));
    item.upPrice = 10.2f;
    item.upAction = BreakSells;
    item.turnover = 150; // it has 2 %
    // The price is at or above 10.2 in two spells, 10.2 to 10.3 and the two quotes of 10.25, with
    // 10.1 between them. So two rows are due for four such quotes. The turnover of 2 % exceeds the
    // wanted 1.5 % all along and gives one row, ahead of the others.
    for (const float last : { 0.f, 10.1f, 10.2f, 10.3f, 10.1f, 10.25f, 10.25f })
        Deliver(Quote(last));

    EXPECT_EQ(KindsOf(WarnList::Conditions), (Kinds { WarnTurnover, WarnUpBreak, WarnUpBreak }));
    // The row carries the action together with its side: BreakSells, set for the upper price,
    // arrives as ActionSellAbove.
    EXPECT_EQ(engine.GetSignals(WarnList::Conditions).back().action, ActionSellAbove);
}

TEST_F(Alarms, AFullListDropsItsOldestRowAndTellsTheNextCrossing)
{
    g_alarms.prices.emplace_back(WarnStockItem::Of(code)).upPrice = 10.2f;
    size_t told = 0;
    // Calls are counted because the list's size stops growing at MostSignals and could not show
    // that the last five crossings were told. The comparison adds 1 or 0.
    engine.onSignal = [&](WarnList list) { told += list == WarnList::Conditions; };
    constexpr size_t crossings = CWarnEngine::MostSignals + 5;
    for (size_t i = 0; i < crossings; ++i) {
        Deliver(Quote(10.3f));
        // Falling below 10.2 arms the alarm again; without this quote the next 10.3 would be the
        // same crossing.
        Deliver(Quote(10.1f));
    }
    EXPECT_EQ(told, crossings);
    EXPECT_EQ(engine.GetSignals(WarnList::Conditions).size(), CWarnEngine::MostSignals);
}

TEST_F(Alarms, AnAlarmThatWasMovedIsToldThoughNoQuoteLayBetweenItsPrices)
{
    WarnStockItem& item = g_alarms.prices.emplace_back(WarnStockItem::Of(code));
    item.upPrice = 10.2f;
    Deliver(Quote(10.3f));
    // The engine found the price above the old limit and next finds it above the new one. A bare
    // memory of "already above" would swallow the second row, so that memory has to depend on the
    // limit's value. At 10.6 nothing has changed and no third row is due.
    item.upPrice = 10.4f;
    Deliver(Quote(10.5f));
    Deliver(Quote(10.6f));
    EXPECT_EQ(KindsOf(WarnList::Conditions), (Kinds { WarnUpBreak, WarnUpBreak }));
}

TEST_F(Alarms, AnAlarmThatWasDeletedAndSetAgainIsToldAnew)
{
    const auto set = [&] { g_alarms.prices.emplace_back(WarnStockItem::Of(code)).upPrice = 10.2f; };
    set();
    Deliver(Quote(10.3f));
    // Restart must keep what was told of alarms that still exist: the price is still above 10.2,
    // and the list stays at one row.
    engine.Restart(); // another alarm was edited
    Deliver(Quote(10.3f));
    EXPECT_EQ(KindsOf(WarnList::Conditions), Kinds { WarnUpBreak });
    g_alarms.prices.clear();
    // It runs while the list is empty, which lets the engine see that the alarm is gone. With the
    // alarm set again before this call, it would look like the one that was already told.
    engine.Restart();
    set();
    Deliver(Quote(10.3f));
    EXPECT_EQ(KindsOf(WarnList::Conditions), (Kinds { WarnUpBreak, WarnUpBreak }));
}

TEST_F(Alarms, APremiumNeedsAValueToBeMeasuredBy)
{
    CodeRecord& fund = *g_stockTable->FindCodeRecord("510050", Shanghai);
    g_alarms.prices.emplace_back(WarnStockItem::Of(fund)).premium = 200;
    // The premium of 200 means 2 % in either direction. Without a value there is nothing to divide
    // by. Against 9.9 the price of 10 is 1 % too high, which is not enough, and against 10.3 it is
    // 2.9 % too low, which is told.
    for (const auto& [value, count] : { std::pair(0.f, 0u), { 9.9f, 0u }, { 10.3f, 1u } }) {
        QuoteRecord quote = Quote(10);
        quote.iopv = value;
        g_stockTable->SetQuote(fund.market, fund.index, &quote);
        engine.CheckConditionAlarms(fund);
        EXPECT_EQ(KindsOf(WarnList::Conditions), Kinds(count, WarnPremium)) << value;
    }
}

TEST_F(Alarms, TheAverageIsCrossedInBothDirections)
{
    g_alarms.prices.emplace_back(WarnStockItem::Of(code)).crossesAverage = true;
    // The price of some minutes ago may cross once more, while that of now stays above.
    for (const auto& [last, speed] : { std::pair(10.1f, 0.5f), { 10.1f, 2.f }, { 10.1f, 0.5f }, { 10.1f, 2.f }, { 9.9f, -2.f } }) {
        QuoteRecord quote = Quote(last);
        quote.high = 11;
        quote.low = 9;
        // Amount divided by the shares traded gives an average price of exactly 10, whatever the
        // lot size is.
        quote.amount = 10 * code.lotSize * static_cast<float>(quote.volume);
        code.speed = speed;
        Deliver(quote);
    }
    EXPECT_EQ(KindsOf(WarnList::Conditions), (Kinds { WarnAboveAverage, WarnBelowAverage }));
}

TEST_F(Alarms, TheAverageOfAnIndexIsCrossedWhereItsChartShowsIt)
{
    const CodeRecord& index = *g_stockTable->FindCodeRecord("999999", Shanghai);
    g_alarms.prices.emplace_back(WarnStockItem::Of(index)).crossesAverage = true;
    QuoteRecord quote = Quote(3040);
    quote.prevClose = 3000;
    // The average stands at another level than the index, so it is scaled to the previous close:
    // 3000 * 1010 / 1000 = 3030. With a speed of 1 the index came from about 3010 to 3040 and has
    // crossed that. Compared with the bare 1010 it would have been above all the time.
    quote.ask[2] = 1000; // the average's own level, a day before and now
    quote.referencePrice = 1010;
    g_stockTable->SetQuote(index.market, index.index, &quote);
    g_stockTable->FindCodeRecord("999999", Shanghai)->speed = 1;
    engine.CheckConditionAlarms(index);
    EXPECT_EQ(KindsOf(WarnList::Conditions), Kinds { WarnAboveAverage });
}

TEST_F(Alarms, ABookIsToldWhenOneSideOutweighsTheOtherWithABigOrder)
{
    // The two sides have different measures. Bids of 4000 pass against 500 asks but not against
    // 600, while asks of 4000 pass even against 2000 bids, though not against 3000. With 3999 bids
    // against a single ask it is the size that falls short, not the ratio.
    const std::tuple<int, int, WarnKind> cases[] = {
        { 4000, 500, WarnBigBids },
        { 3999, 1, WarnNothing },
        { 4000, 600, WarnNothing },
        { 2000, 4000, WarnBigAsks },
        { 3000, 4000, WarnNothing },
        { 0, 0, WarnNothing },
    };
    for (const auto& [bids, asks, kind] : cases) {
        QuoteRecord quote = Quote(10);
        quote.bid[0] = 10;
        quote.ask[0] = 10.01f;
        // The orders stand at the third level, so a judgement by the best prices alone would find
        // none.
        quote.bidVolume[2] = bids;
        quote.askVolume[2] = asks;
        EXPECT_EQ(EvalRadar(code, quote, {}), kind) << bids << " " << asks;
    }
}

TEST_F(Alarms, TheRadarTellsTheWeightiestKind)
{
    // Each row of the table adds or removes one condition. A trade of 1,500 lots at 10.1 is huge,
    // but a price 6 % up that is still moving outweighs it, and the same 6 % without speed is
    // nothing. The long rise goes by the open: 10.35 is 3.5 % above the previous close but 6.7 %
    // above 9.7. Without a last price even 5,000 lots say nothing.
    const struct
    {
        float last, speed, open, change;
        int lots;
        WarnKind kind;
    } cases[] = {
        { 10.1f, 0, 10, 0, 1, WarnNothing }, // with an empty book
        { 0, 0, 10, 0, 5000, WarnNothing },
        { 10.1f, 0, 10, 0, 1100, WarnBigVolume },
        { 10.1f, 0, 10, 0, 1500, WarnHugeAmount },
        { 10.6f, 2, 10, 0, 1500, WarnRiseBand },
        { 10.6f, 0, 10, 0, 1, WarnNothing },
        { 9.4f, -2, 10, 0, 1, WarnFallBand },
        { 10.35f, 1, 9.7f, 0, 1, WarnLongRise },
        { 9.65f, -1, 10.3f, 0, 1, WarnLongFall },
        { 9.9f, 0, 10, -0.13f, 1, WarnJumpDown },
    };
    for (const auto& test : cases) {
        QuoteRecord quote = Quote(test.last, test.lots);
        quote.open = test.open;
        quote.jump = test.change;
        code.speed = test.speed;
        EXPECT_EQ(EvalRadar(code, quote, {}), test.kind) << &test - cases;
    }
}

TEST_F(Alarms, ABigTradeIsCountedInItsOwnLots)
{
    // A copy, so that the table's own record keeps its lot size. EvalRadar takes the record as an
    // argument and needs no entry in the table.
    CodeRecord bond = code;
    bond.lotSize = 10;
    // A lot has 10 pieces here, so 9,000 lots are 90,000 pieces, short of the 100,000 that count
    // as big, and 11,000 lots pass. Huge goes by money: 16,000 * 10 * 10.1 is about 1.6 million,
    // while 11,000 lots come to 1.1 million.
    for (const auto& [lots, kind] : { std::pair(9000, WarnNothing), { 11000, WarnBigVolume }, { 16000, WarnHugeAmount } })
        EXPECT_EQ(EvalRadar(bond, Quote(10.1f, lots), {}), kind) << lots;

    CodeRecord repo = bond; // a lot lends 1,000 yuan at any rate
    text::SetField(repo.code, "204001");
    repo.floatShares = 0;
    // The quoted price is an interest rate and must stay out of the amount. 1,500 lots of 1,000
    // yuan are exactly 1.5 million, which is not yet huge; one lot more is. Multiplied by the rate
    // and the lot size, both would be about 150,000.
    for (const auto& [lots, kind] : { std::pair(1500, WarnBigVolume), { 1501, WarnHugeAmount } })
        EXPECT_EQ(EvalRadar(repo, Quote(10.1f, lots), {}), kind) << lots;
}

TEST_F(Alarms, TheRisingIssuesOfAnIndexAreNoJumpOfItsPrice)
{
    QuoteRecord quote = Quote(9.9f);
    quote.jump = 700;
    // Asserted first to show that the quote does count as a jump for a share; otherwise the next
    // check could pass for want of any signal.
    ASSERT_EQ(EvalRadar(code, quote, {}), WarnJumpUp);
    EXPECT_EQ(EvalRadar(*g_stockTable->FindCodeRecord("999999", Shanghai), quote, {}), WarnNothing);
}

TEST_F(Alarms, APriceExactlyOnItsBandHasBrokenIt)
{
    RadarSettings wanted;
    wanted.riseBand = wanted.fallBand = 0.07f;
    // Products such as 2 * 0.93 = 1.86 have no exact float and may land a hair on either side of
    // the band. Going through thousands of prices catches a comparison without tolerance. The
    // speed needs the sign of the move, or the band is not told.
    for (int yuan = 2; yuan < 4000; ++yuan) {
        QuoteRecord quote = Quote(static_cast<float>(yuan * 0.93));
        quote.prevClose = quote.open = static_cast<float>(yuan);
        code.speed = -1;
        EXPECT_EQ(EvalRadar(code, quote, wanted), WarnFallBand) << yuan;
        quote.last = static_cast<float>(yuan * 1.07);
        code.speed = 1;
        EXPECT_EQ(EvalRadar(code, quote, wanted), WarnRiseBand) << yuan;
    }
}

TEST_F(Alarms, LimitsAreToldAsTheyChange)
{
    g_alarms.radar.findsLimits = true;
    // Buyers at 11 and no sellers mean a closed upper limit for a previous close of 10, and
    // sellers at 9 without buyers the lower one. The repeated first quote adds no row. In the
    // third, sellers are back at 11, so the limit has opened, although the last price is 11 as
    // before.
    for (const auto& [bid, ask] : { std::pair(11.f, 0.f), { 11.f, 0.f }, { 10.9f, 11.f }, { 0.f, 9.f }, { 11.f, 0.f } }) {
        QuoteRecord quote = Quote(std::max(bid, ask), static_cast<int>(bid + ask));
        quote.bid[0] = bid;
        quote.ask[0] = ask;
        Deliver(quote);
    }
    EXPECT_EQ(KindsOf(WarnList::Radar), (Kinds { WarnLimitUp, WarnLimitUpOpened, WarnLimitDown, WarnLimitDownToUp }));
}

TEST_F(Alarms, ThreeBigTradesAreOneSeriesHoweverOftenTheyArePolledAndOverMidnight)
{
    g_alarms.radar.findsSeries = true;
    g_alarms.radar.findsBigVolume = false;
    int told = 0;
    engine.onSignal = [&](WarnList) { ++told; };
    const std::time_t midnight = DateToCTime(20261229);
    for (const int trade : { 1, 1, 2, 3, 3, 3 }) {
        // The trades fall 30 and 10 seconds before midnight and 10 seconds after it, so a series
        // must not be cut off by the change of day. The clock takes milliseconds.
        clocks::SetForTest((midnight - 50 + 20 * trade) * 1000);
        // Price and lots depend on the trade's number alone, so polling a trade again delivers an
        // identical quote, which must not count as another trade.
        Deliver(Quote(10 + 0.01f * static_cast<float>(trade), 1100 + trade));
    }
    clocks::SetForTest({});

    EXPECT_EQ(KindsOf(WarnList::Radar), (Kinds { WarnBigVolume, WarnBigVolume, WarnVolumeSeries }));
    // With findsBigVolume off, the single big trades enter the list silently, and onSignal is
    // called for the series alone.
    EXPECT_EQ(told, 1);
}

TEST_F(Alarms, FormulasAgreeWithScreeningAndLeaveTheUsersValues)
{
    tag_INDEXINFO& formula = Formula(ConditionFormula, "MACD买入");
    const ParameterValues before = GetParameterValues(formula, DaySlot), own { 2, 3, 2 };
    // Both slots carry the same number, but no formula has the code of this one. Judging marks it
    // with -1 and still has to reach the slot after it.
    g_alarms.formulas[0] = { .number = 7, .isEnabled = true, .code = "GONE" };
    g_alarms.formulas[1] = { .number = 7, .isEnabled = true, .code = "MACD买入", .values = { 2, 3, 2 } };
    for (const int index : Shares())
        g_alarms.prices.push_back(WarnStockItem::Of(Code(index)));
    engine.Judge(Shares());

    IndexList hits;
    for (const RadarSignalRecord& signal : engine.GetSignals(WarnList::Conditions))
        hits.push_back(static_cast<std::int16_t>(signal.index));
    // Shares without a quote or without prices are left out here just as the engine leaves them
    // out. Calc gets the slot's values 2, 3, 2 as an argument, so the formula's own values stay as
    // they were, which is checked below.
    ExpectHits(hits, [&](const CodeRecord& share) {
        QuoteRecord quote {};
        CFormulaOutput output;
        return g_stockTable->GetQuote(&share, &quote) && HasPrices(quote) && LoadBars(share, {}) > 0 && output.Calc(formula, DaySlot, own)
            && IsSignal(output.Last(0));
    });
    EXPECT_EQ(GetParameterValues(formula, DaySlot), before);
    EXPECT_TRUE(g_alarms.formulas[0].number == -1);
}

TEST_F(Alarms, AFormulaMayGetAnotherCode)
{
    const int number = ImportFormula("[AFTER]\r\nkind=condition\r\nformula=\r\n    X:CLOSE>0;\r\n");
    ASSERT_GE(number, 0);

    // The number is right and the code outdated. FindFormula writes the found formula's present
    // code into the slot.
    FormulaAlarmRecord slot { .number = number, .isEnabled = true, .code = "BEFORE" };
    ASSERT_TRUE(slot.FindFormula());
    EXPECT_STREQ(slot.code, "AFTER");

    // Another one may have its old name before the alarm is asked for.
    g_alarms.formulas[0] = slot;
    // Nothing is renamed in the formula table here: the announcement alone has to change the
    // stored code. The local slot was copied and keeps its old one.
    AnnounceFormulaChanged({ .kind = ConditionFormula, .code = "AFTER" }, { .kind = ConditionFormula, .code = "LATER" });
    EXPECT_STREQ(g_alarms.formulas[0].code, "LATER");
}

TEST_F(Alarms, AFormulaThatWasRewrittenIsAnotherAlarmAndItsRowsKeepTheirName)
{
    const auto formula = [](const char* name, const char* condition) {
        return text::Format("[UPP]\r\nname=%s\r\nkind=condition\r\nformula=\r\n    X:%s;\r\n", name, condition);
    };
    ASSERT_GE(ImportFormula(formula("任何价格", "CLOSE>0")), 0);
    g_alarms.prices.push_back(WarnStockItem::Of(code));
    g_alarms.formulas[0] = { .number = 0, .isEnabled = true, .code = "UPP" };
    QuoteRecord quote = Quote(10);
    const auto names = [&] {
        // A changed volume makes each delivery a new quote, so a missing row means that the alarm
        // stayed silent, not that the quote was taken for a repetition.
        ++quote.volume;
        Deliver(quote);
        std::string all;
        for (const RadarSignalRecord& signal : engine.GetSignals(WarnList::Conditions))
            all += signal.name + " ";
        return all;
    };
    EXPECT_EQ(names(), "任何价格 ");
    // The condition holds before and after the change, yet its new text makes it a new alarm with
    // a row of its own. The earlier row keeps the name it was told under, as it also does when the
    // formula is deleted.
    RewriteFormula(formula("一元以上", "CLOSE>1"));
    EXPECT_EQ(names(), "任何价格 一元以上 ");
    EXPECT_EQ(names(), "任何价格 一元以上 ");
    RewriteFormula(formula("百元以上", "CLOSE>100"));
    EXPECT_EQ(names(), "任何价格 一元以上 ");
    Formula(ConditionFormula, "UPP").status |= DeletedFormula;
    EXPECT_EQ(names(), "任何价格 一元以上 ");
}

TEST_F(Alarms, AFormulaIsToldAnewWithAnotherNumberAndOnesItGotSinceHaveTheirOwn)
{
    ASSERT_GE(
        ImportFormula("[UPP]\r\nkind=condition\r\nparameter=P,5,1,99,1\r\nparameter=W,4,0,99,1\r\nformula=\r\n    X:CLOSE>P AND W=4;\r\n"),
        0);
    g_alarms.prices.push_back(WarnStockItem::Of(code));
    FormulaAlarmRecord& slot = g_alarms.formulas[0] = { .number = 0, .isEnabled = true, .code = "UPP" };
    // NaN marks a value that the slot lacks, as after the formula got another parameter. The
    // formula's own 4 has to take its place; with any other number W=4 fails and nothing is told.
    const float unknown = std::numeric_limits<float>::quiet_NaN();
    int lots = 0, told = 0;
    engine.onSignal = [&](WarnList list) { told += list == WarnList::Conditions; };
    const int hostToday = g_nHostToday, today = g_state.tradingDate, yesterday = PrevWorkdayDate(today);
    g_state.tradingDate = yesterday; // a dialog holds back the tables of the new day
    // The second column is the running total. At a price of 10 the limits 1 and 2 hold and 50 does
    // not. Going back to 2 at nine o'clock tells nothing, since that number was told before and
    // the new day has not begun; at ten it is told afresh, though tradingDate still names the old
    // day.
    const struct
    {
        float p;
        int told;
        int date, hour;
    } steps[] = {
        { 1, 1, yesterday, 14 },
        { 1, 1, yesterday, 14 },
        { 2, 2, yesterday, 14 },
        { 50, 2, yesterday, 14 },
        { 2, 2, today, 9 }, // the host still shows yesterday's prices
        { 2, 3, today, 10 },
        { 2, 3, today, 10 },
    };
    for (const auto& step : steps) {
        g_nHostToday = step.date;
        clocks::SetForTest((DateToCTime(step.date) + step.hour * 3600) * 1000);
        slot.values[0] = step.p;
        slot.values[1] = unknown;
        QuoteRecord quote = Quote(10);
        quote.volume += ++lots;
        Deliver(quote);
        EXPECT_EQ(told, step.told) << &step - steps;
    }
    clocks::SetForTest({});
    g_nHostToday = hostToday;
    g_state.tradingDate = today;
}

TEST_F(Alarms, AFullListOfWhatStillHoldsTellsTheNextAlarmAndNoneTwice)
{
    ASSERT_GE(ImportFormula("[UPP]\r\nkind=condition\r\nparameter=P,5,1,99,1\r\nformula=\r\n    X:P>0;\r\n"), 0);
    // The values differ from slot to slot, so each slot is an alarm of its own, and P>0 holds for
    // all of them and every share with prices.
    for (size_t i = 0; i < FormulaAlarmCount; ++i)
        g_alarms.formulas[i] = { .number = 0, .isEnabled = true, .code = "UPP", .values = { static_cast<float>(i + 1) } };
    IndexList watched = GetCategoryCodes(-1, CategoryAShares);
    for (const int index : watched)
        g_alarms.prices.push_back(WarnStockItem::Of(Code(index)));
    size_t told = 0;
    engine.onSignal = [&](WarnList list) { told += list == WarnList::Conditions; };
    engine.Judge(watched);
    // More alarms than the list can hold must have fired, or the second half would prove nothing
    // about rows that were dropped.
    ASSERT_GT(told, CWarnEngine::MostSignals);

    const size_t before = told;
    // A single share gets an upper price that it has long passed. After the restart just this one
    // may be told; alarms whose rows have fallen out of the full list must not return.
    for (WarnStockItem& item : g_alarms.prices)
        item.upPrice = item.Is(code) ? 0.01f : 0;
    engine.Restart();
    engine.Judge(watched);
    EXPECT_EQ(told, before + 1);
    EXPECT_EQ(engine.GetSignals(WarnList::Conditions).back().kind, WarnUpBreak);
    EXPECT_EQ(engine.GetSignals(WarnList::Conditions).size(), CWarnEngine::MostSignals);
}

TEST_F(Alarms, APriceMadeOfAPercentageIsRoundedLikeALimit)
{
    QuoteRecord quote = Quote(10);
    quote.prevClose = 9.9f;
    g_stockTable->SetQuote(code.market, code.index, &quote);
    CPriceWarnEditDlg dialog(code, { .upPrice = 10.3f }, nullptr); // by 4 %
    ASSERT_TRUE(dialog.Create(CPriceWarnEditDlg::IDD, nullptr));
    // A delta of -1 is the arrow upwards: 4 % becomes 5 %, and 9.9 * 1.05 = 10.395 has to become
    // 10.40.
    NMUPDOWN up { { dialog.GetDlgItem(dialog.UpPercentSpin)->m_hWnd, CPriceWarnEditDlg::UpPercentSpin, UDN_DELTAPOS }, 0, -1 };
    dialog.SendMessage(WM_NOTIFY, dialog.UpPercentSpin, reinterpret_cast<LPARAM>(&up));
    EXPECT_EQ(dialog.GetDlgItemText(dialog.UpPriceEdit), "10.40"); // 10.395

    quote.prevClose = 2048.15f; // a little less in single precision
    g_stockTable->SetQuote(code.market, code.index, &quote);
    CPriceWarnEditDlg dear(code, { .upPrice = 2232.48f }, nullptr); // by 9 %
    ASSERT_TRUE(dear.Create(CPriceWarnEditDlg::IDD, nullptr));
    up.hdr.hwndFrom = dear.GetDlgItem(dear.UpPercentSpin)->m_hWnd;
    dear.SendMessage(WM_NOTIFY, dear.UpPercentSpin, reinterpret_cast<LPARAM>(&up));
    EXPECT_EQ(dear.GetDlgItemText(dear.UpPriceEdit), "2252.97"); // 2252.965

    quote.prevClose = 3.4f; // a little more
    g_stockTable->SetQuote(code.market, code.index, &quote);
    CPriceWarnEditDlg unchanged(code, { .upPrice = 3.4f }, nullptr);
    ASSERT_TRUE(unchanged.Create(CPriceWarnEditDlg::IDD, nullptr));
    EXPECT_EQ(unchanged.GetDlgItemText(unchanged.UpPercentEdit), "0.00");

    quote.prevClose = 0;
    g_stockTable->SetQuote(code.market, code.index, &quote);
    CPriceWarnEditDlg early(code, {}, nullptr); // open before the first quote comes
    ASSERT_TRUE(early.Create(CPriceWarnEditDlg::IDD, nullptr));
    // The previous close arrives after the dialog was created, so the click has to read it from
    // the table anew: 1 % above 10 is 10.10. A close kept from creation would still be zero.
    quote.prevClose = 10;
    g_stockTable->SetQuote(code.market, code.index, &quote);
    up.hdr.hwndFrom = early.GetDlgItem(early.UpPercentSpin)->m_hWnd;
    early.SendMessage(WM_NOTIFY, early.UpPercentSpin, reinterpret_cast<LPARAM>(&up));
    EXPECT_EQ(early.GetDlgItemText(early.UpPriceEdit), "10.10");
}

TEST_F(Alarms, APriceThatIsOnlyHalfANumberMakesNoAlarm)
{
    for (const auto& [typed, isTaken] :
        { std::pair("10.5", true), { "", true }, { "10,5", false }, { "10。5", false }, { "abc", false } }) {
        CPriceWarnEditDlg dialog(code, {}, nullptr);
        ASSERT_TRUE(dialog.Create(CPriceWarnEditDlg::IDD, nullptr));
        dialog.SetDlgItemText(dialog.UpPriceEdit, typed);
        dialog.SetDlgItemText(dialog.DownPriceEdit, "9");
        dialog.SendMessage(WM_COMMAND, IDOK);
        // The lower price is valid in each round, so it shows whether IDOK took over the item as a
        // whole. An empty upper price is accepted and means no such alarm.
        EXPECT_EQ(dialog.m_item.downPrice == 9, isTaken) << typed;
    }
}

TEST_F(Alarms, TheRadarsListKeepsWhatNoTableCouldKnow)
{
    ASSERT_EQ(g_stockTable->GetCount(ExtendedCount), 0);
    // The table of extended markets is empty, so nothing can be said about 00700 and it has to
    // stay. Shanghai's table is loaded and lacks 699999, which is therefore dropped.
    g_alarms.radarOwnList = { { "00700", HongKongMainBoard }, { "600000", Shanghai }, { "699999", Shanghai } };
    CWarnInfoPage().OnOK();
    ASSERT_EQ(g_alarms.radarOwnList.size(), 2u);
    EXPECT_STREQ(g_alarms.radarOwnList[0].code, "00700");
}

TEST_F(Alarms, ACutFileKeepsItsWholeAlarms)
{
    g_alarms.prices.assign(3, WarnStockItem::Of(code));
    g_alarms.radar.seriesTrades = 7;
    ASSERT_TRUE(WriteAlarmSettings());
    const std::string path = g_strUserPath + "col_warn3.dat";
    // The cut leaves the head, two price records of 24 bytes and five bytes of the third. The
    // settings in the head and both whole records must survive, and the damaged file is kept under
    // another name.
    files::Replace(path, files::Read(path)->substr(0, 384 + 2 * 24 + 5));

    ReadAlarmSettings();
    EXPECT_EQ(g_alarms.prices.size(), 2u);
    EXPECT_EQ(g_alarms.radar.seriesTrades, 7);
    EXPECT_TRUE(files::Read(path + ".bad"));
}

TEST_F(Alarms, WhatAnotherProgramOfTheFolderSetsIsTakenOver)
{
    g_alarms.prices.assign(1, WarnStockItem::Of(code));
    ASSERT_TRUE(WriteAlarmSettings());
    const std::string path = g_strUserPath + "col_warn3.dat";
    g_alarms.prices.emplace_back(WarnStockItem::Of(Code(Shares()[1]))).upPrice = 11;
    ASSERT_TRUE(WriteAlarmSettings());
    const std::string both = *files::Read(path);

    // Memory and disk agree on a single alarm again before the other program's file arrives, so
    // the second alarm can come from nowhere but that file.
    g_alarms.prices.pop_back();
    ASSERT_TRUE(WriteAlarmSettings());
    files::Replace(path, both); // by the other
    TakeNewerAlarms();
    EXPECT_EQ(g_alarms.prices.size(), 2u);
}

TEST(AlarmPolling, TheUsersOwnInstrumentsDoNotWaitBehindTheRadars)
{
    for (const size_t ownCount : { 0, 3, 3000 }) {
        // The two ranges, from 0 and from 5000, don't overlap, so the number of different indices
        // shows whether any was lost.
        IndexList radar(3000), own(ownCount);
        std::iota(radar.begin(), radar.end(), 0);
        std::iota(own.begin(), own.end(), 5000);
        const IndexList pass = WeaveWatchList(radar, own);
        EXPECT_EQ(std::set(pass.begin(), pass.end()).size(), radar.size() + own.size()) << "none is left out";
        // With three own instruments each batch has to begin with all of them, so they are polled
        // as often as batches are sent. The other two counts are checked for completeness alone.
        for (size_t batch = 0; ownCount == 3 && batch < pass.size(); batch += CWarnEngine::BatchSize)
            EXPECT_TRUE(std::equal(own.begin(), own.end(), &pass[batch])) << batch;
    }
}

} // namespace
