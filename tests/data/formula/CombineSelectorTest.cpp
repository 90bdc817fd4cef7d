/*
 * Runs stock screening conditions over a made market and checks which instruments they pick. The
 * fixture builds condition records, puts them into a selector and runs it, while the expected hits
 * are worked out separately from daily bars or from figures a test sets itself. Later tests turn
 * conditions into bytes and text and back, because a condition's parameter values and line names
 * are recovered from its text. A run has a fixed order: the run is begun for a period slot, each
 * stock is evaluated, and rank conditions are then applied to the resulting list.
 */
#include "data/formula/select/ConditionText.h"
#include "data/formula/select/CustomFields.h"
#include "data/formula/select/Patterns.h"
#include "tests/data/formula/ScreeningFixture.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

constexpr int Friday = 20261211, Wednesday = 20261209;

class CombineSelector : public ScreeningFixture
{
protected:
    // The text carries one fixed date whatever day is passed in, so the day a condition is
    // evaluated on has to come from the date member.
    static ConditionRecord Field(int id, ConditionOperator operation, float value, int date = MadeMarketDate)
    {
        return { FieldCondition, id, operation, { FieldOperand }, { { ConstantOperand, 0, value } }, date, "26-12-25 字段" };
    }
    static ConditionRecord CloseAgainstAverage(ConditionOperator operation, int days, int date)
    {
        const std::vector<float> values { static_cast<float>(days), 10, 20, 60 };
        const int number = Formula(IndicatorFormula, "MA").number;
        ConditionRecord condition { IndicatorCondition, number, operation, { PriceOperand, ClosePrice }, { { LineOperand, 0 } }, date, "",
            values };
        // Written last, since the text is made from the finished record, its values included.
        condition.text = WriteConditionText(condition, "收盘价", "MA" + std::to_string(days));
        return condition;
    }
    static CCombineSelector Make(const std::vector<ConditionRecord>& conditions, bool isAnyEnough = false)
    {
        CCombineSelector selector;
        selector.SetCombineMode(isAnyEnough);
        selector.SetPreciseAdjust(false);
        for (const ConditionRecord& condition : conditions)
            selector.AddCondition(condition);
        return selector;
    }
    // Takes the selector by value, so beginning a run changes only the copy and a caller can run
    // the same selector again. Rank conditions need the whole list of stocks that passed, so they
    // are applied after the stock-by-stock evaluation.
    static IndexList Hits(CCombineSelector selector, int slot = DaySlot)
    {
        selector.BeginRun(slot);
        return selector.ApplyRankConditions(Shares(), Where([&](const CodeRecord& code) { return selector.EvaluateStock(code); }));
    }

    // The close less its average.
    static double Lead(const Days& days, size_t count, size_t back = 0)
    {
        // Too little history gives NAN, for which both < 0 and > 0 are false, so a young stock is
        // expected in neither direction. With count 3 and back 1, four days are needed.
        if (days.size() < count + back)
            return NAN;
        double sum = 0;
        for (size_t i = 0; i < count; ++i)
            sum += Close(days, back + i);
        // The average is rounded to float before the subtraction; a double average could leave a
        // tiny lead of either sign where the float values are equal.
        return Close(days, back) - static_cast<float>(sum / static_cast<double>(count));
    }
};

TEST_F(CombineSelector, EachConditionHasItsOwnDayAndValues)
{
    const std::vector conditions { CloseAgainstAverage(OperatorBelow, 7, Wednesday), CloseAgainstAverage(OperatorCrossesUp, 3, Friday) };
    const auto wasBelow = [](const CodeRecord& code) { return Lead(DaysOf(code, Wednesday), 7) < 0; };
    // Crossing up takes two bars: the close was below its 3-day average one bar before Friday and
    // is above it on Friday.
    const auto crossed = [](const CodeRecord& code) { return Lead(DaysOf(code, Friday), 3, 1) < 0 && Lead(DaysOf(code, Friday), 3) > 0; };
    ExpectHits(Hits(Make(conditions)), [&](const CodeRecord& code) { return wasBelow(code) && crossed(code); });
    ExpectHits(Hits(Make(conditions, true)), [&](const CodeRecord& code) { return wasBelow(code) || crossed(code); });
}

// The week of Wednesday the 9th ends on Friday the 11th, so a weekly condition set to that
// Wednesday must use the bar of the week that ended on the 4th. The check for a non-empty list
// keeps two empty results from passing as equal.
TEST_F(CombineSelector, AWeekThatEndsAfterTheDayIsNotSeen)
{
    constexpr int weekSlot = 6, fridayBefore = 20261204;
    const IndexList hits = Hits(Make({ Field(FieldChange, OperatorAbove, 0, Wednesday) }), weekSlot);
    EXPECT_EQ(hits, Hits(Make({ Field(FieldChange, OperatorAbove, 0, fridayBefore) }), weekSlot));
    EXPECT_FALSE(hits.empty());
}

TEST_F(CombineSelector, FieldsOfAnEarlierDayComeFromItsBarInTheSameUnits)
{
    // A stock without a bar on Friday, or with fewer than four bars, yields an empty record whose
    // zero volume and date fail the comparisons below.
    const auto on = [](const CodeRecord& code) {
        const Days days = DaysOf(code, Friday);
        return days.size() < 4 || days.back().date < Friday ? DayRecord {} : days.back();
    };
    // Turnover is a percentage and floating capital counts units of ten thousand shares. With
    // 20000 units, 1% is 2,000,000 shares, which is floating * 100.
    ExpectHits(Hits(Make({ Field(FieldTurnover, OperatorAbove, 1, Friday) })),
        [&](const CodeRecord& code) { return on(code).volume > g_stockTable->GetShareCapitalAt(&code, Friday).floating * 100; });
    // The field counts lots of 100 shares while the bar counts shares, so 50000 becomes 5e6.
    ExpectHits(
        Hits(Make({ Field(FieldVolume, OperatorAbove, 50000, Friday) })), [&](const CodeRecord& code) { return on(code).volume > 5e6; });
    ExpectHits(Hits(Make({ Field(FieldChange, OperatorAbove, 0, Friday) })),
        [&](const CodeRecord& code) { return on(code).date == Friday && HasRisen(DaysOf(code, Friday), 1); });
    EXPECT_TRUE(Hits(Make({ Field(FieldLast, OperatorAbove, 0, 19950103) })).empty());
}

TEST_F(CombineSelector, AnEarlierDayCountsTheSharesThatThereWere)
{
    constexpr int monthSlot = 7, split = 20261118, before = 20261117, after = 20261119, monthEnd = 20261201;
    // Floating capital goes from 10000 to 20000 on the split day and total capital from 20000 to
    // 40000. Total is therefore twice floating on both sides, which the market value checks below
    // rely on.
    files::Replace(market.UserFile("hq_cache\\gbbq"),
        CSmallMarket::CapitalChanges({ { Shanghai, "600000", split, GbbqCapitalChange, { 10000, 20000, 20000, 40000 } } }));
    ASSERT_TRUE(market.Load());
    CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    // The record itself holds the capital after the split, so the figures for the day before can
    // only come out right if the capital change is taken into account.
    code.floatShares = 20000;
    code.finance.totalShares = 40000;
    code.finance.hShares = 0;
    code.finance.netProfit = 10000;
    code.reportMonths = 12;
    // Tests for equality within 0.1% by pairing an above and a below condition, as an exact match
    // would break on float rounding. It works for positive values only: zero would give an empty
    // interval.
    const auto holds = [&](int field, double value, int date, int slot = DaySlot) {
        CCombineSelector selector = Make({ Field(field, OperatorAbove, static_cast<float>(value * 0.999), date),
            Field(field, OperatorBelow, static_cast<float>(value * 1.001), date) });
        selector.BeginRun(slot);
        return selector.EvaluateStock(code);
    };
    for (const auto& [date, floating] : { std::pair { before, 10000 }, { after, 20000 } }) {
        const DayRecord day = DaysOf(code, date).back();
        ASSERT_EQ(day.date, date);
        EXPECT_TRUE(holds(FieldTurnover, day.volume / 100.0 / floating, date)) << date;
        EXPECT_TRUE(holds(FieldFloatValue, double { day.close } * floating, date)) << date;
        EXPECT_TRUE(holds(FieldMarketValue, double { day.close } * floating * 2, date)) << date;
        EXPECT_TRUE(holds(FieldPriceEarnings, double { day.close } * floating * 2 / 10000, date)) << date;
    }
    // December has only begun on the 1st, so the monthly bar in use is November's. Its turnover is
    // the sum of daily turnovers, each over the capital of its own day; the split day already
    // counts with 20000. Dividing a date by 100 leaves year and month, 202611 here.
    double turnover = 0;
    for (const DayRecord& day : DaysOf(code, monthEnd))
        turnover += day.date / 100 == split / 100 ? day.volume / 100.0 / (day.date < split ? 10000 : 20000) : 0;
    EXPECT_TRUE(holds(FieldTurnover, turnover, monthEnd, monthSlot));
}

TEST_F(CombineSelector, RankingsPickByPlace)
{
    constexpr int operatingProfit = 16;
    const IndexList shares = Hits(Make({ Field(FieldTotalShares, OperatorAbove, 0) }));
    for (const int index : shares)
        Code(index).finance.operatingProfit = 3;
    // Four shares get their own profits and the others stay at 3, which puts b and c level at the
    // top, a next and d last.
    const std::int16_t a = shares[0], b = shares[1], c = shares[2], d = shares[3];
    for (const auto& [index, profit] : { std::pair { a, 5.0f }, { b, 9.0f }, { c, 9.0f }, { d, 1.0f } })
        Code(index).finance.operatingProfit = profit;
    const auto rank = [](ConditionOperator operation, float places) { return Field(operatingProfit, operation, places); };

    // Of two equal values the share later in the list is placed first, so c comes before b and b
    // holds place 2.
    EXPECT_EQ(Hits(Make({ rank(OperatorRankFirst, 3) })), (IndexList { c, b, a }));
    EXPECT_EQ(Hits(Make({ rank(OperatorRankIs, 2) })), IndexList { b });
    // Places that no share can hold, whether far beyond the int range or negative, pick nothing.
    EXPECT_EQ(Hits(Make({ rank(OperatorRankIs, 1e30f) })), IndexList {});
    EXPECT_EQ(Hits(Make({ rank(OperatorRankFirst, -4) })), IndexList {});
    // Places are counted among all shares, not among those passing the other condition. Otherwise
    // a would be joined by two shares with a profit of 3.
    EXPECT_EQ(Hits(Make({ rank(OperatorRankFirst, 3), Field(operatingProfit, OperatorBelow, 6) })), IndexList { a });
    // When any condition is enough, the ranked picks lead the list and the other hits follow.
    EXPECT_EQ(Hits(Make({ Field(operatingProfit, OperatorAbove, 6), rank(OperatorRankLast, 1) }, true)), (IndexList { d, b, c }));
}

TEST_F(CombineSelector, APatternAloneFindsInstruments)
{
    size_t found = 0;
    for (int row = 0; row < std::ssize(GetPatterns(3)); ++row)
        found += Hits(Make({ { PatternCondition, 300 + row, NoOperator, { PatternOperand }, {}, Friday } })).size();
    EXPECT_GT(found, 0u);
    EXPECT_TRUE(Hits(Make({ { PatternCondition, 499, NoOperator, { PatternOperand }, {}, Friday } })).empty());
}

TEST_F(CombineSelector, ASchemeBringsItsValuesAndDaysBack)
{
    ConditionRecord wordy = Field(FieldLast, OperatorAbove, 0, Friday);
    // The long text needs a 3-byte length prefix where the short one needs a single byte; the size
    // check below covers both.
    wordy.text += std::string(300, 'x');
    const CCombineSelector saved = Make({ CloseAgainstAverage(OperatorAbove, 33, Friday), wordy });
    const std::string bytes = saved.Serialize(false);
    // The sum has no room for the four parameter values of the first condition, so the 33 checked
    // after loading has to come out of the text.
    EXPECT_EQ(bytes.size(), 4 + 2 * (26 + 8) + 1 + saved.GetConditions()[0].text.size() + 3 + wordy.text.size() + 1);

    CCombineSelector loaded = Make({});
    ASSERT_TRUE(loaded.Deserialize(bytes));
    EXPECT_EQ(Hits(loaded), Hits(saved));
    EXPECT_EQ(loaded.GetConditions()[0].parameters[0], 33);

    // Saving with true makes the conditions load with the market's latest day, in the date member
    // as well as in the text, and leaves the saved selector's own dates alone.
    ASSERT_TRUE(loaded.Deserialize(saved.Serialize(true)));
    EXPECT_EQ(saved.GetConditions()[0].date, Friday);
    EXPECT_EQ(loaded.GetConditions()[0].date, MadeMarketDate);
    EXPECT_TRUE(loaded.GetConditions()[0].text.starts_with("26-12-25 MA(33,"));

    // Every shortened copy has to be refused, including the empty one.
    for (size_t size = 0; size < bytes.size(); ++size)
        EXPECT_FALSE(loaded.Deserialize(bytes.substr(0, size))) << size;
    for (const int at : { 3, 4, 12, 14, 25, 29, 32 }) // count, kind, operator, source, operands, date, line
        EXPECT_FALSE(loaded.Deserialize(std::string(bytes).replace(at, 1, "\x7F"))) << at;
    // A refused load leaves the conditions loaded before it in place.
    EXPECT_EQ(loaded.GetConditions().size(), 2u);
}

TEST_F(CombineSelector, LinesThatTheUserMovedSinceAreFoundByTheirNames)
{
    const tag_INDEXINFO& formula = Formula(IndicatorFormula, "MA");
    const auto make = [&](ConditionOperator operation, const char* sides) {
        const std::string text = "26-12-25 MA(7,30,20,60):" + std::string(sides);
        return Make({ { IndicatorCondition, formula.number, operation, { LineOperand, 3 }, { { LineOperand, 0 } }, Friday, text,
            { 7, 30, 20, 60 } } });
    };
    const auto lines = [](const CCombineSelector& selector) {
        const ConditionRecord& condition = selector.GetConditions()[0];
        return std::pair(int { condition.left.sub }, int { condition.right.back().sub });
    };
    CCombineSelector compared = make(OperatorAbove, "MA7大于MA30");
    EXPECT_TRUE(compared.FindFormulas(DaySlot));
    EXPECT_EQ(lines(compared), std::pair(0, 1));
    CCombineSelector rising = make(OperatorRises, "MA20上涨");
    EXPECT_TRUE(rising.FindFormulas(DaySlot));
    // A rising condition names a single line, and both sides are set to it.
    EXPECT_EQ(lines(rising), std::pair(2, 2));
    // No value is 5, so MA5 matches no line and the search fails.
    EXPECT_FALSE(make(OperatorAbove, "MA7大于MA5").FindFormulas(DaySlot));
}

// Without a bracket in the right place, or a name as the engine gives it, a scheme would compute with the user's values or another line.
TEST_F(CombineSelector, WhatIsWrittenIntoAConditionsTextIsReadFromIt)
{
    for (const tag_INDEXINFO* formula : ListFormulas(IndicatorFormula)) {
        ConditionRecord written { IndicatorCondition, formula->number, OperatorAbove, { LineOperand, 0 }, {}, Friday };
        // Each value is fractional in its own way and differs in its offset, so lost decimals or
        // swapped values show up. A minimum of 1 gives 2.25 for the first value.
        for (int i = 0; i < formula->parameterCount; ++i)
            written.parameters.push_back(formula->parameters[i].minimum + 1.25f * static_cast<float>(i + 1));
        std::vector<std::string> names;
        for (const FormulaLine& line : std::span(formula->lines, static_cast<size_t>(formula->lineCount)))
            names.push_back(line.GetName(written.parameters));
        // Uses the last line on the left and the first on the right, so each listed indicator must
        // have at least one line.
        written.left.sub = static_cast<std::int16_t>(names.size() - 1);
        written.right = { { LineOperand, 0 } };
        written.text = WriteConditionText(written, names.back(), names.front());

        ConditionRecord read = written;
        // Both lines are set to 40 so that the search has to fill them in; leaving them untouched
        // would fail the checks.
        read.left.sub = read.right[0].sub = 40;
        EXPECT_TRUE(FindTextLines(read, names)) << written.text;
        EXPECT_EQ(read.left.sub, written.left.sub) << written.text;
        EXPECT_EQ(read.right[0].sub, written.right[0].sub) << written.text;
        EXPECT_EQ(ReadTextParameters(read.text), written.parameters) << written.text;
        SetTextDate(read.text, Wednesday);
        EXPECT_EQ(read.text, "26-12-09" + written.text.substr(8));
        // The record's date is still Friday, so rewriting the text from the record also undoes the
        // Wednesday put in just before.
        SetTextParameters(read);
        EXPECT_EQ(read.text, written.text);
    }
}

TEST_F(CombineSelector, ASchemeBringsTheValuesOfAConditionFormulaBack)
{
    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(ConditionFormula, "MACD买入");
    ASSERT_TRUE(formula);
    ConditionRecord condition { FormulaCondition, formula->number, NoOperator, { LineOperand }, {}, Friday };
    CCombineSelector loaded = Make({});
    // The formula is known by its number, so the values must come back even when the text bears a
    // name the formula no longer has.
    for (const char* nameWhenSaved : { "MACD买入", "改名前" }) {
        condition.text = std::string("26-12-11 ") + nameWhenSaved + " (5,30,4)";
        ASSERT_TRUE(loaded.Deserialize(Make({ condition }).Serialize(false)));
        EXPECT_EQ(loaded.GetConditions()[0].parameters, (std::vector<float> { 5, 30, 4 })) << nameWhenSaved;
    }
    // Two values stay two: the list is taken as the text has it and is not filled up to the
    // formula's present count.
    condition.text = "26-12-11 MACD买入 (5,30)"; // it had two parameters then
    ASSERT_TRUE(loaded.Deserialize(Make({ condition }).Serialize(false)));
    EXPECT_EQ(loaded.GetConditions()[0].parameters, (std::vector<float> { 5, 30 }));
}

} // namespace
