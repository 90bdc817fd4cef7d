/*
 * Checks how order-flow counts turn into grid column values and screening results. A count is
 * worth its factor divided by 50000, so the factors chosen here keep the results easy to trace.
 * Some tests hand records straight to the calculations; those with a CTableFolder load a code
 * table first and store flow in g_stockTable by market and index.
 */
#include "data/store/history/OrderFlow.h"

#include "data/ids/GridColumnIds.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

constexpr float Factor = 50000; // one count is one unit

// Gives the counts different values, so that a wrong index shows: counts[1][3][1] is 1000 + 300 +
// 1 + 1 = 1302.
FlowStatRecord MakeFlow()
{
    FlowStatRecord flow {};
    for (int group = 0; group < 3; ++group) {
        flow.factors[group] = Factor;
        for (int orderClass = 0; orderClass < 4; ++orderClass) {
            for (int field = 0; field < 4; ++field)
                flow.counts[group][orderClass][field] = static_cast<std::uint16_t>(1000 * group + 100 * orderClass + field + 1);
        }
    }
    return flow;
}

} // namespace

TEST(OrderFlow, PackedValuesByNumber)
{
    // Ids 0, 3, 20, 21 and 40 add one field over the four classes: id 0 is 1001 + 1101 + 1201 +
    // 1301 = 4604. Ids without a value, such as 58, -1 and 38, give 0.
    const FlowStatRecord flow = MakeFlow();
    // Group, class and field of a value stand in its thousands, hundreds and ones.
    for (auto [id, value] : { std::pair { 12, 1001 }, { 13, 1002 }, { 19, 1302 }, { 4, 1003 }, { 11, 1304 }, { 22, 3 }, { 29, 304 },
             { 30, 1 }, { 37, 302 }, { 42, 2003 }, { 49, 2304 }, { 50, 2001 }, { 57, 2302 }, { 0, 4604 }, { 3, 4616 }, { 20, 612 },
             { 21, 616 }, { 40, 8612 }, { 58, 0 }, { -1, 0 }, { 38, 0 } })
        EXPECT_NEAR(GetFlowStatValue(flow, id), value, 0.001) << id;

    CodeExtraBlock past {};
    past.history[1].factor = Factor;
    for (int orderClass = 0; orderClass < 4; ++orderClass)
        past.history[1].classes[orderClass].count = { static_cast<std::uint16_t>(10 + orderClass),
            static_cast<std::uint16_t>(20 + orderClass) };
    // Letters serve as ids by character code. 'B' is id 40 plus the past 10 + 11 + 12 + 13 = 46;
    // 'G', five further on, is id 45 plus the 21 of class 1. '<' takes in nothing from history[1].
    EXPECT_NEAR(SumFlowStatValue(flow, past, 'B'), 8612 + 46, 0.001);
    EXPECT_NEAR(SumFlowStatValue(flow, past, 'G'), GetFlowStatValue(flow, 45) + 21, 0.001);
    EXPECT_NEAR(SumFlowStatValue(flow, past, '<'), 8612, 0.001);
    EXPECT_NEAR(SumFlowStatValue(flow, past, 12), 1001, 0.001);
}

TEST(OrderFlow, ColumnsOfTheGrid)
{
    CodeRecord record {};
    text::SetField(record.code, "000001");
    record.lotSize = 100, record.floatShares = 1000;
    QuoteRecord quote {};
    quote.prevClose = 10, quote.last = 11, quote.volume = 50000, quote.amount = 2000;
    CodeExtraRecord extra {};
    extra.flowFactor = Factor;
    for (int i = 0; i < 4; ++i)
        extra.todayFlow[i] = { static_cast<std::uint16_t>(100 * (i + 1)), 50 }, extra.secondTodayFlow[i] = { 10, 20 };
    extra.minuteTurnover = 77;
    extra.flow.history[0].factor = Factor;
    extra.flow.history[0].classes[0].count = { 7, 3 };
    extra.flow.history[0].priceChange = 0.1f, extra.flow.history[0].turnover = 0.25f;

    // Turnover is 50000 * 100 / (1000 * 10000) = 50%, and 205 adds the past 25%. 208 compounds two
    // rises of 10%: 1.1 * 1.1 - 1 = 21%. 211 is buys less sells, 1000 - 200 = 800, of which
    // classes 0 and 1 give 200 (212) and classes 2 and 3 give 600 (213). 221 adds the past 7 - 3.
    // 256 divides 800 by the float value, 1000 * 10000 * 11 = 1.1e8.
    struct { int column; double value; } const Columns[] = {
        { 204, 77 }, { 205, 50 + 25 }, { 206, 50 }, { 208, 21 }, { 209, 10 }, { 211, 800 }, { 212, 200 }, { 213, 600 }, { 214, 40 }, { 216, -40 }, { 236, 50 }, { 239, 350 },
        { 221, 804 }, { 244, 54 }, { 226, 800 }, { 224, 804 * 100 / (2000.0 + Factor) }, { 257, 100 }, { 258, 50 }, { 270, 50 }, { 256, 800 * 100 / 1.1e8 }, { 260, 2.5 }, { 273, 0 }, { 203, 0 },
    };
    for (const auto& column : Columns)
        EXPECT_NEAR(GetDerivedColumnValue(&record, extra, quote, column.column), column.value, 0.001) << column.column;
    // Prices, volume and amount are now zero, so a column that divides by them must still return a
    // finite number.
    quote = {};
    for (int column = 204; column <= 272; ++column)
        EXPECT_TRUE(std::isfinite(GetDerivedColumnValue(&record, extra, quote, column))) << column;
}

// Lists ask for the flow every minute, for quotes every few seconds.
TEST(OrderFlow, SharesOfTheVolumeStayWhileOnlyTheQuoteGoesOn)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    const CodeRecord* record = Find("0000001");
    const FlowStatHeader header { .buyPlaced = 90000, .buyWithdrawn = 10000, .sellPlaced = 70000, .sellWithdrawn = 10000 };
    FlowStatRecord flow = MakeFlow();
    flow.factors[1] = 5000;
    g_stockTable->SetFlowStats(record->market, record->index, &header, &flow);
    // The higher second volume must change nothing, as the flow brings its own totals: 102 * 100 /
    // 50000 = 0.204, and 50000 / 5000 = 10 per deal. Orders still open are 90000 - 10000 - 50000 =
    // 30000 to buy and 10000 to sell, so the ratio is 20000 / 40000 = 50%.
    for (const int volume : { 50000, 75000 }) {
        const QuoteRecord quote { .prevClose = 10, .last = 11, .volume = volume };
        EXPECT_NEAR(GetFlowColumnValue(record, quote, LargeBuyingColumn), (1 + 101) / 500.0, 0.001) << volume;
        EXPECT_NEAR(GetFlowHeaderColumnValue(record, quote, VolumePerDealColumn), 10, 0.001) << volume;
        EXPECT_NEAR(GetFlowHeaderColumnValue(record, quote, BookOrderRatioColumn), 50, 0.001) << volume;
    }
}

TEST(OrderFlow, ScreensFindPricesAgainstTheFlow)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 0, "159915" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    // Sets a last price against a previous close of 10 and puts the same counts into both flow
    // records. 40 counts are worth 4,000,000 and pass the default screen for falling prices with
    // buying; 10 counts, 1,000,000, do not.
    const auto set = [](const char* key, float last, std::uint16_t buys, std::uint16_t sells) {
        const CodeRecord* record = Find(key);
        QuoteRecord quote {};
        quote.prevClose = 10, quote.last = last;
        g_stockTable->SetQuote(record->market, record->index, &quote);
        FlowStatRecord flow {};
        flow.factors[2] = 5e9f; // one count is 100,000
        flow.counts[2][0][2] = buys, flow.counts[2][0][3] = sells;
        g_stockTable->SetFlowStats(record->market, record->index, nullptr, &flow);
        CodeExtraRecord* extra = g_stockTable->GetCodeExtra(record->market, record->index);
        extra->flowFactor = Factor;
        extra->todayFlow[0] = { buys, sells };
    };
    set("0000001", 9, 40, 0);
    set("0000002", 9, 10, 0);
    set("0159915", 9, 90, 0); // no share
    set("1600000", 11, 0, 40);
    CFlowScreen screen;
    EXPECT_EQ(CodesOf(screen.ScreenByFlow()), "000001");
    screen.modes = { false, false, true };
    EXPECT_EQ(CodesOf(screen.ScreenByFlow()), "600000");
    screen.modes = {};
    EXPECT_EQ(CodesOf(screen.ScreenByFlow()), "");

    EXPECT_EQ(CodesOf(g_flowTopScreen.ScreenTopFlow()), "000001 000002"); // before the user has chosen a ranking
    CFlowTopScreen top;
    // With no mode set a screen finds nothing; modes that are set narrow one another, so adding
    // one can empty the result.
    EXPECT_TRUE(top.ScreenTopFlow().empty());
    top.modes = { true, true };
    EXPECT_EQ(CodesOf(top.ScreenTopFlow()), "000001 000002");
    top.modes[2] = true; // small orders: nobody
    EXPECT_TRUE(top.ScreenTopFlow().empty());
}

TEST(OrderFlow, WhoCountsInStatistics)
{
    // The number alone doesn't decide: 000001 is a share on market 0 but not on market 1, and
    // 600000 doesn't count on market 31.
    struct { int market; const char* code; bool always, sharesOnly; } const Cases[] = {
        { 0, "000001", true, true }, { 1, "000001", true, false }, { 1, "510050", true, false }, { 1, "510051", false, false }, { 1, "600000", true, true },
        { 0, "200002", true, false }, { 0, "111001", false, false }, { 0, "399001", true, false }, { 1, "880101", true, false }, { 31, "600000", false, false },
    };
    for (const auto& each : Cases) {
        CodeRecord record {};
        record.market = static_cast<std::uint8_t>(each.market);
        text::SetField(record.code, each.code);
        EXPECT_EQ(IsStatisticsCode(&record, false), each.always) << each.market << each.code;
        EXPECT_EQ(IsStatisticsCode(&record, true), each.sharesOnly) << each.market << each.code;
    }
}
