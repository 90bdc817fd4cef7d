#include "modules/formulacalc/Formula.h"

#include <gtest/gtest.h>

using namespace formula;

namespace
{

std::vector<CalcBarRecord> MakeBars(const std::vector<double>& closes)
{
    std::vector<CalcBarRecord> bars;
    for (double close : closes) {
        CalcBarRecord bar {};
        bar.year = 2026, bar.month = 12, bar.day = static_cast<std::uint8_t>(1 + bars.size() % 28);
        bar.open = bar.close = static_cast<float>(close);
        bar.high = static_cast<float>(close + 1);
        bar.low = static_cast<float>(close - 1);
        bar.volume = static_cast<float>(100 * (bars.size() + 1));
        bars.push_back(bar);
    }
    return bars;
}

constexpr double none = -1e9; // stands for no value

std::vector<double> Compute(std::string_view source, const std::vector<double>& closes, std::vector<double> parameters = {})
{
    const std::string names[] = { "N", "M" };
    Error error;
    const auto formula = CFormula::Compile(source, names, {}, &error);
    EXPECT_TRUE(formula) << source << ": " << error.text;
    if (!formula)
        return {};
    CBarSeries bars;
    bars.Set(MakeBars(closes));
    std::vector<float> line(closes.size() * 6 + 1, 99);
    float* const lines[] = { line.data() };
    formula->Run(bars, parameters, lines);
    EXPECT_EQ(line.back(), 0);
    std::vector<double> values;
    for (size_t i = 0; i < closes.size(); ++i)
        values.push_back(IsNoValue(line[i]) ? none : line[i]);
    return values;
}

void ExpectNear(const std::vector<double>& values, const std::vector<double>& expected, const std::string& what)
{
    ASSERT_EQ(values.size(), expected.size()) << what;
    for (size_t i = 0; i < values.size(); ++i)
        EXPECT_NEAR(values[i], expected[i], 1e-4) << what << " at bar " << i;
}

TEST(Formula, FunctionsGiveTheirValues)
{
    const std::vector<double> closes { 1, 2, 4, 3, 5 };
    struct Case
    {
        const char* source;
        std::vector<double> expected;
    };
    const Case cases[] = {
        { "C+2*3-1", { 6, 7, 9, 8, 10 } },
        { "(C+2)*-1/0", { 0, 0, 0, 0, 0 } },
        { "C>2 AND C<5 OR C=1", { 1, 0, 1, 1, 0 } },
        { "IF(C>REF(C,1),C,0-C)", { none, 2, 4, -3, 5 } },
        { "REF(C,N)", { none, none, 1, 2, 4 } },
        { "REFX(C,1)", { 2, 4, 3, 5, none } },
        { "MA(C,3)", { none, none, 7.0 / 3, 3, 4 } },
        { "均：＝MA（C，３）；{（}均＋//；\n1", { none, none, 10.0 / 3, 4, 5 } }, // by a Chinese input method
        { "A：（C》2）*（C《5）；", { 0, 0, 1, 1, 0 } },
        { "净值（元）:=C;净值（元）", { 1, 2, 4, 3, 5 } },
        { "MA(C,0)", { none, none, none, none, none } },
        { "SUM(C,0)", { 1, 3, 7, 10, 15 } },
        { "SUM(REF(C,1),2)", { none, none, 3, 6, 7 } },
        { "COUNT(C>2,3)", { none, none, 1, 2, 3 } },
        { "EMA(C,3)", { 1, 1.5, 2.75, 2.875, 3.9375 } },
        { "SMA(C,4,1)", { 1, 1.25, 1.9375, 2.203125, 2.90234375 } },
        { "HHV(C,2)", { none, 2, 4, 4, 5 } },
        { "LLV(C,0)", { 1, 1, 1, 1, 1 } },
        { "HHVBARS(C,3)", { none, none, 0, 1, 0 } },
        { "STDP(C,2)", { none, 0.5, 1, 0.5, 1 } },
        { "STD(C,3)", { none, none, 1.527525, 1, 1 } },
        { "AVEDEV(C,3)", { none, none, 10.0 / 9, 2.0 / 3, 2.0 / 3 } },
        { "SLOPE(C,3)", { none, none, 1.5, 0.5, 0.5 } },
        { "FORECAST(C,3)", { none, none, 23.0 / 6, 3.5, 4.5 } },
        { "CROSS(C,3.5)", { 0, 0, 1, 0, 1 } },
        { "BARSLAST(C=4)", { none, none, 0, 1, 2 } },
        { "FILTER(C>0,1)", { 1, 0, 1, 0, 1 } },
        { "BACKSET(C=4,2)", { 0, 1, 1, 0, 0 } },
        { "VALUEWHEN(C>3,BARPOS)", { none, none, 3, 3, 5 } },
        { "LASTCOUNT(C<4)", { 1, 2, 0, 1, 0 } },
        { "DATE-20261200", { 1, 2, 3, 4, 5 } },
        { "DATE=20261203", { 0, 0, 1, 0, 0 } },
        { "DATE>20261203", { 0, 0, 0, 1, 1 } },
        { "SQRT(C-2)", { none, 0, 1.414214, 1, 1.732051 } },
        { "REFX(REF(C,2),2)", { 1, 2, 4, none, none } },
        { "SUM(C,BARPOS-3)", { none, none, 7, 3, 8 } }, // of all bars, then of 1 and 2
        { "MA(C,BARPOS-3)", { none, none, none, 3, 4 } },
    };
    for (const Case& one : cases)
        ExpectNear(Compute(one.source, closes, { 2 }), one.expected, one.source);
}

// 1.15 * 100 is 114.99999999999999 to the machine.
TEST(Formula, WholeNumbersAndBordersAreMetDespiteRoundingErrors)
{
    const std::vector<double> closes { 1.15, 4.35, 2.3, 8.03 };
    ExpectNear(Compute("INTPART(C*100)", closes), { 115, 435, 230, 803 }, "whole part");
    ExpectNear(Compute("INTPART(0-C*100)", closes), { -115, -435, -230, -803 }, "whole part below 0");
    ExpectNear(Compute("FLOOR(C*100)", closes), { 115, 435, 230, 803 }, "whole number below");
    ExpectNear(Compute("CEILING(C*1.1*1000/1.1)", closes), { 1150, 4350, 2300, 8030 }, "whole number above");
    ExpectNear(Compute("ROUND(C*110)/100", closes), { 1.27, 4.79, 2.53, 8.83 }, "price limit");
    ExpectNear(Compute("MOD(C*100,10)", closes), { 5, 5, 0, 3 }, "remainder");
    ExpectNear(Compute("BETWEEN(C*1.1,C*110/100,C*2)", closes), { 1, 1, 1, 1 }, "on the border");
    ExpectNear(Compute("BETWEEN(C,2.31,4.34)", closes), { 0, 0, 0, 0 }, "beside the borders");
    ExpectNear(Compute("TURN(C,10)", { 1.1, 0.99 }), { 0, 0 }, "a fall of 10%, and no more");
    ExpectNear(Compute("TURN(C,10)", { 1.2, 1.32 }), { 0, 0 }, "a rise of 10%, and no more");
    ExpectNear(Compute("TURN(C,10)", { 1.1, 0.989 }), { 1, 0 }, "a larger fall");
}

// Bars hold shares in single precision: 791,924,700 of them as 791,924,672.
TEST(Formula, OnlyOddLotsHaveAFraction)
{
    std::vector<CalcBarRecord> records = MakeBars({ 1, 1 });
    records[0].volume = 791'924'700;
    records[1].volume = 123'450;
    CBarSeries bars;
    bars.getUnitsPerLot = [] { return 100; };
    bars.Set(records);
    EXPECT_EQ(bars.Get(LotsSeries)[0], 7'919'247);
    EXPECT_EQ(bars.Get(LotsSeries)[1], 1234.5);
}

// A gap, here the root of a negative number, stays where it is.
TEST(Formula, MissingValuesNeverReachASum)
{
    const std::vector<double> closes { 4, 4, -4, 4, 4, 4 };
    ExpectNear(Compute("SUM(SQRT(C),2)", closes), { none, 4, none, none, 4, 4 }, "sum");
    ExpectNear(Compute("SUM(SQRT(C),0)", closes), { 2, 4, 4, 6, 8, 10 }, "sum of all");
    ExpectNear(Compute("EMA(SQRT(C),3)", closes), { 2, 2, none, 2, 2, 2 }, "average");
    ExpectNear(Compute("HHV(SQRT(C),2)", closes), { none, 2, none, none, 2, 2 }, "highest");
    ExpectNear(Compute("COUNT(SQRT(C)>1,2)", closes), { none, 2, 1, 1, 2, 2 }, "count");
    ExpectNear(Compute("COUNT(SQRT(C)>1,IF(BARPOS>1,2,1))", closes), { 1, 2, 1, 1, 2, 2 }, "count in a window that changes");
    ExpectNear(Compute("HHV(SQRT(C),0)", closes), { 2, 2, 2, 2, 2, 2 }, "highest of all");
    ExpectNear(Compute("HHVBARS(SQRT(C+BARPOS),0)", closes), { 0, 0, 1, 0, 0, 0 }, "bars since the highest of all");
    ExpectNear(Compute("MOD(SQRT(C),0)", closes), { 0, 0, none, 0, 0, 0 }, "remainder");
    ExpectNear(Compute("POW(SQRT(C),0)", closes), { 1, 1, none, 1, 1, 1 }, "power");
    ExpectNear(Compute("MA(EMA(C,BARPOS-1),2)", closes), { none, none, 4.0 / 3, 0, 1.866667, 2.666667 }, "average behind a length of 0");
}

// Where a price stands still nothing moves: an indicator must not divide the rounding errors of what went before.
TEST(Formula, NothingIsLeftOfTheMovesBeforeAStandstill)
{
    for (double price : { 87.011, 62.312, 123.445, 20.1 }) {
        std::vector<double> closes;
        for (int i = 0; i < 300; ++i)
            closes.push_back(i < 50 ? price * (1 + 0.01 * std::sin(i)) : price);
        for (const char* source : { "(C-MA(C,14))/AVEDEV(C,14)", "(C-MA(C,14))/STD(C,14)",
                 "SUM(MAX(C-REF(C,1),0),14)/SUM(ABS(C-REF(C,1)),14)", "SLOPE(C,14)/STDP(C,14)" }) {
            const auto values = Compute(source, closes);
            for (size_t i = 70; i < values.size(); ++i)
                ASSERT_EQ(values[i], 0) << source << " of " << price << " at bar " << i;
        }
    }
}

// Long series are computed in stretches; their borders must not show.
TEST(Formula, StretchesJoinWithoutASeam)
{
    std::vector<double> closes;
    for (int i = 0; i < 3000; ++i)
        closes.push_back(3000 + 50 * std::sin(i * 0.1) + i % 7);
    const auto at = [&closes](int i) { return closes[i]; };

    const auto average = Compute("MA(C,N)", closes, { 100 });
    const auto spread = Compute("STDP(C,N)", closes, { 100 });
    const auto highest = Compute("HHV(C,N)", closes, { 100 });
    const auto smooth = Compute("EMA(C,N)", closes, { 100 });
    const auto chained = Compute("X:=EMA(C,N);REF(X,N)", closes, { 100 });
    double last = at(0);
    for (int i = 1; i < 3000; ++i) {
        last = last + (at(i) - last) * 2 / 101;
        ASSERT_NEAR(smooth[i], last, 1e-3) << i;
        if (i < 99)
            continue;
        double sum = 0, squares = 0, best = 0;
        for (int k = i - 99; k <= i; ++k)
            sum += at(k), best = std::max(best, at(k));
        for (int k = i - 99; k <= i; ++k)
            squares += (at(k) - sum / 100) * (at(k) - sum / 100);
        ASSERT_NEAR(average[i], sum / 100, 1e-3) << i;
        ASSERT_NEAR(spread[i], std::sqrt(squares / 100), 1e-3) << i;
        ASSERT_NEAR(highest[i], best, 1e-3) << i;
        if (i >= 100) {
            ASSERT_EQ(chained[i], smooth[i - 100]) << i;
        }
    }
}

TEST(Formula, ErrorsNameTheirPlace)
{
    struct Case
    {
        const char* source;
        int line;
        int column;
    };
    for (const Case& one : { Case { "A:MA(C,5;", 1, 9 }, { "涨幅:C/REF(C,1);\nB:涨副*2;", 2, 3 }, { "均：MA（C，5；", 1, 9 },
             { "A:A+1;", 1, 3 }, { "C:CLOSE", 1, 1 }, { "X:MA(C);", 1, 3 }, { "X:C,COLOURFUL", 1, 5 }, { "X:=1;", 1, 6 },
             { "{ open", 1, 1 }, { "X:IF(C,DRAWTEXT(C,C,'x'),1)", 1, 8 }, { "X:\"MACD.DIF\"*10", 1, 13 }, { "A:=0;T:='MA';X:T", 1, 14 },
             { "X:C>1.2.3", 1, 5 } }) {
        Error error;
        EXPECT_FALSE(CFormula::Compile(one.source, {}, {}, &error)) << one.source;
        EXPECT_EQ(error.line, one.line) << one.source << ": " << error.text;
        EXPECT_EQ(error.column, one.column) << one.source << ": " << error.text;
    }
    Error error;
    EXPECT_FALSE(CFormula::Compile(std::string(5000, '('), {}, {}, &error));
}

TEST(Formula, DrawingCommandsHandOverTheirArguments)
{
    std::string kept;
    const auto keep = [&kept](std::string_view text) {
        kept = text;
        return 7;
    };
    const auto formula = CFormula::Compile("DRAWTEXT(C>1,L,'买入|点'),COLORFF8000,WIDTH2;", {}, keep, nullptr);
    ASSERT_TRUE(formula);
    EXPECT_EQ(kept, "买入|点");
    EXPECT_EQ(formula->outputs[0].color, 0x0080FFu);
    EXPECT_EQ(formula->outputs[0].width, 2);
    CBarSeries bars;
    bars.Set(MakeBars({ 1, 2 }));
    std::vector<float> line(13);
    float* const lines[] = { line.data() };
    formula->Run(bars, {}, lines);
    EXPECT_EQ(std::vector<float>(line.begin(), line.begin() + 6), (std::vector<float> { 0, 1, 0, 1, 7, 7 }));
    EXPECT_EQ(line[12], 4);

    EXPECT_TRUE(CFormula::Compile("DRAWTEXT（C》1，L，“买（'》”）；", {}, keep, nullptr)); // by a Chinese input method
    EXPECT_EQ(kept, "买（'》");
}

} // namespace
