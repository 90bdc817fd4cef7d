// The shipped indicators against their published definitions, worked out bar by bar in the plainest way.

#include "tests/modules/formulacalc/Engine.h"

#include "platform/base/Text.h"

#include <functional>

namespace
{

// Marks the bars at the start for which a line has no result yet. It is tested with ==, which
// works because it is stored and copied as it is and never calculated with.
constexpr double none = -1e9; // stands for no value
using Series = std::vector<double>;
using Bars = std::vector<CalcBarRecord>;

// Bars before first keep none. MOVE passes 1 there, because its expression reads the bar before.
Series Each(const Bars& bars, const std::function<double(int)>& value, int first = 0)
{
    Series result(bars.size(), none);
    for (int i = first; i < static_cast<int>(bars.size()); ++i)
        result[i] = value(i);
    return result;
}

// A zero divisor gives 0 instead of an infinity or NaN, so a history whose price never moves still
// has comparable values.
double Over(double a, double b) { return b == 0 ? 0 : a / b; }

// Gives x.size() if there is no value at all. The loops that start from here then don't run.
int FirstOf(const Series& x)
{
    return static_cast<int>(std::find_if(x.begin(), x.end(), [](double v) { return v != none; }) - x.begin());
}

// Over the last n values, once there are as many.
Series Windows(const Series& x, int n, const std::function<double(const double* first)>& reduce)
{
    Series result(x.size(), none);
    // The first full window ends n - 1 bars after the first value: a MOVE line begins at bar 1, so
    // with n = 14 the first result stands at bar 14. The values are read without a test for none,
    // so x may have none only at its start.
    for (int i = FirstOf(x) + n - 1; i < static_cast<int>(x.size()); ++i)
        result[i] = reduce(&x[i - n + 1]);
    return result;
}
// Adds each window afresh instead of sliding a total along, so no rounding error is carried from
// bar to bar.
Series Sum(const Series& x, int n)
{
    return Windows(x, n, [n](const double* v) {
        double sum = 0;
        for (int k = 0; k < n; ++k)
            sum += v[k];
        return sum;
    });
}
Series Mean(const Series& x, int n)
{
    Series result = Sum(x, n);
    // Dividing none would turn it into an ordinary number that no later test recognises.
    for (double& value : result)
        value = value == none ? none : value / n;
    return result;
}
Series Highest(const Series& x, int n)
{
    return Windows(x, n, [n](const double* v) { return *std::max_element(v, v + n); });
}
Series Lowest(const Series& x, int n)
{
    return Windows(x, n, [n](const double* v) { return *std::min_element(v, v + n); });
}
// The first value is taken as it is, and each later one enters with its share: with share 1/3, the
// values 8 and 11 give 8 and 11/3 + 16/3 = 9. The result depends on where x begins, not only on
// the last few bars.
Series Smooth(const Series& x, double share)
{
    Series result(x.size(), none);
    for (int i = FirstOf(x); i < static_cast<int>(x.size()); ++i)
        result[i] = i == FirstOf(x) ? x[i] : share * x[i] + (1 - share) * result[i - 1];
    return result;
}
// n sets the weight and not a window: 12 gives the newest value 2/13, and there is a result from
// the first value on.
Series Exponential(const Series& x, int n) { return Smooth(x, 2.0 / (n + 1)); }

// There is a result only where both lines have a value, so the one that begins later decides. Both
// must be equally long, since b is read at the indexes of a.
template <typename Operation>
Series Join(const Series& a, const Series& b, Operation operation)
{
    Series result(a.size(), none);
    for (size_t i = 0; i < a.size(); ++i)
        result[i] = a[i] == none || b[i] == none ? none : operation(a[i], b[i]);
    return result;
}
Series Percent(const Series& a, const Series& b)
{
    return Join(a, b, [](double x, double y) { return 100 * Over(x, y); });
}
Series Difference(const Series& a, const Series& b)
{
    return Join(a, b, [](double x, double y) { return x - y; });
}
// Moves the line n bars later, none included, so a line that begins at bar 14 then begins at bar
// 14 + n. With fewer than n bars all of it stays none.
Series Back(const Series& x, int n)
{
    Series result(x.size(), none);
    for (size_t i = static_cast<size_t>(n); i < x.size(); ++i)
        result[i] = x[i - n];
    return result;
}

// The code is what the engine is asked for. The lines must come in the order in which the engine
// gives them, because they are compared by index.
struct Case
{
    const char* code;
    std::function<std::vector<Series>(const Bars&)> lines;
};

// Expects the bars under the name b. The argument is pasted behind b[i]. and may itself use i, so
// PRICE(high - b[i].low) is the height of each bar.
#define PRICE(field) Each(b, [&](int i) { return double(b[i].field); })
// The expression sees the bar as now and the one before as last. It begins at bar 1, as bar 0 has
// none before it. A comma in the expression must stand within parentheses, or the preprocessor
// takes it for a second argument.
#define MOVE(expression)                                                                                                                   \
    Each(                                                                                                                                  \
        b,                                                                                                                                 \
        [&](int i) {                                                                                                                       \
            const auto& now = b[i];                                                                                                        \
            const auto& last = b[i - 1];                                                                                                   \
            return double(expression);                                                                                                     \
        },                                                                                                                                 \
        1)

// A bar that doesn't count gives 0 and not none, so it still takes its place in a window.
double Volume(const CalcBarRecord& bar, bool counts) { return counts ? double(bar.volume) : 0; }

// Includes the gap to the last close: a bar from 10 to 11 after a close of 8 has a range of 3, not
// 1.
double TrueRange(const CalcBarRecord& now, const CalcBarRecord& last)
{
    return std::max({ double(now.high) - now.low, std::fabs(double(now.high) - last.close), std::fabs(double(now.low) - last.close) });
}

// With a last bar of open 10, low 9, close 10 and a bar of open 11, high 12, low 10, close 12: a =
// 2, b = 0, c = 3, d = 0, so r = 3, x = 2 + 0.5 + 0 = 2.5 and the result is 16 * 2.5 / 3 * 2,
// about 26.7.
double Swing(const CalcBarRecord& now, const CalcBarRecord& last)
{
    const double a = std::fabs(double(now.high) - last.close), b = std::fabs(double(now.low) - last.close),
                 c = std::fabs(double(now.high) - last.low);
    const double d = std::fabs(double(last.close) - last.open);
    // The greatest of the three distances chooses the formula. If a and b are equal and above c,
    // the second branch applies, where both formulas give the same; if c equals the greatest, the
    // last one applies.
    const double r = a > b && a > c ? a + b / 2 + d / 4 : b > c && b >= a ? b + a / 2 + d / 4 : c + d / 4;
    const double x = double(now.close) - last.close + (double(now.close) - now.open) / 2 + double(last.close) - last.open;
    return 16 * Over(x, r) * std::max(a, b);
}

// The four lines begin at different bars: the sums of 14 moves at bar 14, their mean of 6 at bar
// 19, and the last, which also needs the mean of 6 bars earlier, at bar 25.
std::vector<Series> DirectionalMoves(const Bars& b)
{
    const Series range = Sum(MOVE(TrueRange(now, last)), 14);
    const auto up = [](const auto& now, const auto& last) { return double(now.high) - last.high; };
    const auto down = [](const auto& now, const auto& last) { return double(last.low) - now.low; };
    // Only the larger of the two moves counts, and only if it is above zero. Both comparisons are
    // strict, so equal moves count for neither side.
    const Series plus = Percent(Sum(MOVE(up(now, last) > 0 && up(now, last) > down(now, last) ? up(now, last) : 0), 14), range);
    const Series minus = Percent(Sum(MOVE(down(now, last) > 0 && down(now, last) > up(now, last) ? down(now, last) : 0), 14), range);
    const Series adx = Mean(Join(plus, minus, [](double p, double m) { return 100 * Over(std::fabs(p - m), p + m); }), 6);
    return { plus, minus, adx, Join(adx, Back(adx, 6), [](double a, double c) { return (a + c) / 2; }) };
}

// The smoothed rises as a share of all smoothed moves. With n = 6, a rise of 1 gives 100, and a
// fall of 1 after it leaves 5/6 against 1, thus 83.3. Without any move the result is 0.
Series RelativeStrength(const Bars& b, int n)
{
    return Percent(Smooth(MOVE(std::max(double(now.close) - last.close, 0.0)), 1.0 / n),
        Smooth(MOVE(std::fabs(double(now.close) - last.close)), 1.0 / n));
}

// Gives the middle, the upper and the lower line, in this order; n must be above 1 because of the
// divisor n - 1.
std::vector<Series> Bands(const Series& x, int n)
{
    const Series mean = Mean(x, n);
    const Series spread = Windows(x, n, [n](const double* v) {
        double sum = 0, squares = 0;
        for (int k = 0; k < n; ++k)
            sum += v[k];
        // Needs the finished sum, hence a second pass. The values 1, 2, 3 would give squares of 2
        // and, divided by n - 1 = 2, a spread of 1.
        for (int k = 0; k < n; ++k)
            squares += (v[k] - sum / n) * (v[k] - sum / n);
        return std::sqrt(squares / (n - 1));
    });
    return { mean, Join(mean, spread, [](double m, double s) { return m + 2 * s; }),
        Join(mean, spread, [](double m, double s) { return m - 2 * s; }) };
}

// The mean distance is taken from the mean of the same window, not from the moving mean at each of
// its bars. If the distance is 0, Over makes the result 0.
Series ChannelIndex(const Bars& b)
{
    const Series typical = Each(b, [&](int i) { return (double(b[i].high) + b[i].low + b[i].close) / 3; });
    const Series apart = Windows(typical, 14, [](const double* v) {
        double mean = 0, sum = 0;
        for (int k = 0; k < 14; ++k)
            mean += v[k] / 14;
        for (int k = 0; k < 14; ++k)
            sum += std::fabs(v[k] - mean);
        return 0.015 * sum / 14;
    });
    return Join(Difference(typical, Mean(typical, 14)), apart, Over);
}

// Each move of the middle price weighs more with a wide range and less with a high volume, both
// measured against their means of 14 bars. A bar without volume gets weight 0 through Over. The
// weight begins at bar 13, the first line therefore at bar 26 and its mean at bar 34.
std::vector<Series> EaseOfMovement(const Bars& b)
{
    const Series volume = PRICE(volume);
    const Series range = PRICE(high - b[i].low);
    const Series move = MOVE(100 * Over(double(now.high) + now.low - last.high - last.low, double(now.high) + now.low));
    const Series weight = Join(Join(Mean(volume, 14), volume, Over), Join(range, Mean(range, 14), Over), std::multiplies<>());
    const Series emv = Mean(Join(move, weight, std::multiplies<>()), 14);
    return { emv, Mean(emv, 9) };
}

// Where the close stands between the extremes of the last n bars: 15 between 10 and 20 gives 50.
Series OfLow(const Bars& b, int n)
{
    return Percent(Difference(PRICE(close), Lowest(PRICE(low), n)), Difference(Highest(PRICE(high), n), Lowest(PRICE(low), n)));
}
// The same measured from the top, so both add up to 100, except where highest and lowest are equal
// and both give 0.
Series OfHigh(const Bars& b, int n)
{
    return Percent(Difference(Highest(PRICE(high), n), PRICE(close)), Difference(Highest(PRICE(high), n), Lowest(PRICE(low), n)));
}

const Case cases[] = {
    { "MA", [](const Bars& b) -> std::vector<Series> { return { Mean(PRICE(close), 5), Mean(PRICE(close), 10), Mean(PRICE(close), 20), Mean(PRICE(close), 60) }; } },
    { "VOL", [](const Bars& b) -> std::vector<Series> { return { PRICE(volume), Mean(PRICE(volume), 5), Mean(PRICE(volume), 10) }; } },
    { "MACD", [](const Bars& b) -> std::vector<Series> {
         const Series dif = Difference(Exponential(PRICE(close), 12), Exponential(PRICE(close), 26));
         const Series dea = Exponential(dif, 9);
         return { dif, dea, Join(dif, dea, [](double x, double y) { return 2 * (x - y); }) };
     } },
    { "KDJ", [](const Bars& b) -> std::vector<Series> {
         // k begins at bar 8 with the first value of OfLow itself, not with a fixed middle value,
         // and d begins with that of k.
         const Series k = Smooth(OfLow(b, 9), 1.0 / 3), d = Smooth(k, 1.0 / 3);
         return { k, d, Join(k, d, [](double x, double y) { return 3 * x - 2 * y; }) };
     } },
    { "RSI", [](const Bars& b) -> std::vector<Series> { return { RelativeStrength(b, 6), RelativeStrength(b, 12), RelativeStrength(b, 24) }; } },
    { "WR", [](const Bars& b) -> std::vector<Series> { return { OfHigh(b, 10), OfHigh(b, 6) }; } },
    { "BOLL", [](const Bars& b) { return Bands(PRICE(close), 20); } },
    { "DMI", DirectionalMoves },
    { "DMA", [](const Bars& b) -> std::vector<Series> {
         // The longer mean decides the start: bar 49, and bar 58 for the second line.
         const Series dma = Difference(Mean(PRICE(close), 10), Mean(PRICE(close), 50));
         return { dma, Mean(dma, 10) };
     } },
    { "TRIX", [](const Bars& b) -> std::vector<Series> {
         const Series tr = Exponential(Exponential(Exponential(PRICE(close), 12), 12), 12);
         const Series trix = Percent(Difference(tr, Back(tr, 1)), Back(tr, 1));
         return { trix, Mean(trix, 9) };
     } },
    { "BRAR", [](const Bars& b) -> std::vector<Series> {
         // The first line measures from the last close and begins at bar 26; the second measures
         // from the open of the same bar and begins at bar 25.
         return { Percent(Sum(MOVE(std::max(double(now.high) - last.close, 0.0)), 26), Sum(MOVE(std::max(double(last.close) - now.low, 0.0)), 26)),
             Percent(Sum(PRICE(high - b[i].open), 26), Sum(PRICE(open - b[i].low), 26)) };
     } },
    { "CR", [](const Bars& b) -> std::vector<Series> {
         const auto middle = [](const auto& bar) { return (double(bar.high) + bar.low) / 2; };
         // Each side is cut off at 0 for itself, so a bar that reaches beyond the last middle both
         // ways adds to both sums.
         const Series cr = Percent(Sum(MOVE(std::max(now.high - middle(last), 0.0)), 26), Sum(MOVE(std::max(middle(last) - now.low, 0.0)), 26));
         return { cr, Mean(cr, 10), Mean(cr, 20), Mean(cr, 40), Mean(cr, 62) };
     } },
    { "VR", [](const Bars& b) -> std::vector<Series> {
         // Volume at an unchanged close goes half to each side, written without fractions: 300
         // rising, 100 falling and 50 level give 650 / 250, thus 260.
         const Series rising = Sum(MOVE(Volume(now, now.close > last.close)), 26), falling = Sum(MOVE(Volume(now, now.close < last.close)), 26);
         const Series level = Sum(MOVE(Volume(now, now.close == last.close)), 26);
         const auto twice = [](double x, double y) { return 2 * x + y; };
         const Series vr = Percent(Join(rising, level, twice), Join(falling, level, twice));
         return { vr, Mean(vr, 6) };
     } },
    { "OBV", [](const Bars& b) -> std::vector<Series> {
         Series obv = MOVE(Volume(now, now.close > last.close) - Volume(now, now.close < last.close));
         // Bar 1 holds the first summand. Starting there would add the none of bar 0 to the total.
         for (size_t i = 2; i < obv.size(); ++i)
             obv[i] += obv[i - 1];
         return { obv, Mean(obv, 30) };
     } },
    { "ASI", [](const Bars& b) -> std::vector<Series> {
         const Series asi = Sum(MOVE(Swing(now, last)), 26);
         return { asi, Mean(asi, 10) };
     } },
    { "EMV", EaseOfMovement },
    { "CCI", [](const Bars& b) -> std::vector<Series> { return { ChannelIndex(b) }; } },
    { "ROC", [](const Bars& b) -> std::vector<Series> {
         const Series close = PRICE(close), roc = Percent(Difference(close, Back(close, 12)), Back(close, 12));
         return { roc, Mean(roc, 6) };
     } },
    { "MTM", [](const Bars& b) -> std::vector<Series> {
         const Series mtm = Difference(PRICE(close), Back(PRICE(close), 12));
         return { mtm, Mean(mtm, 6) };
     } },
    { "PSY", [](const Bars& b) -> std::vector<Series> {
         // Each bar that closes higher adds a twelfth of 100, so 6 of 12 give 50. An unchanged
         // close adds nothing.
         const Series psy = Sum(MOVE(now.close > last.close ? 100.0 / 12 : 0), 12);
         return { psy, Mean(psy, 6) };
     } },
    { "PUCU", [](const Bars& b) -> std::vector<Series> { return { Mean(PRICE(close), 6), Mean(PRICE(volume), 6) }; } },
};

// A failed assertion leaves only this function, so the caller goes on with the next line.
void ExpectSame(const std::vector<float>& line, const Series& expected, const std::string& what)
{
    ASSERT_EQ(line.size(), expected.size()) << what;
    for (size_t i = 0; i < line.size(); ++i) {
        // Values must be missing at exactly the same bars. The others may differ by 0.001 plus a
        // hundred thousandth of the value, as the engine's floats are compared with doubles:
        // 10.001 at a value of 1000000.
        if (expected[i] == none)
            ASSERT_TRUE(IsNoValue(line[i])) << what << " has " << line[i] << " at bar " << i;
        else
            ASSERT_NEAR(line[i], expected[i], 1e-3 + std::fabs(expected[i]) * 1e-5) << what << " at bar " << i;
    }
}

// Makes ranges and moves zero, which leads the definitions to their zero divisors.
Bars Constant(int count)
{
    Bars bars = MakeBars(count);
    for (CalcBarRecord& bar : bars)
        bar.open = bar.high = bar.low = bar.close = 8;
    return bars;
}
Bars WithoutTrade(int count) // now and then, for some days
{
    Bars bars = MakeBars(count);
    for (int i = 40; i < count; ++i) {
        // Hits the bars 50 to 64, 100 to 114 and so on. Each takes the close of the one before,
        // which is already changed, so the price stands still through the whole run.
        if (i % 50 < 15) {
            bars[i].open = bars[i].high = bars[i].low = bars[i].close = float(bars[i - 1].close);
            bars[i].volume = bars[i].amount = 0;
        }
    }
    return bars;
}

TEST(Indicators, FollowTheirDefinitions)
{
    Engine engine;
    ASSERT_TRUE(engine.isReady);
    // The young one is shorter than most windows, so many lines must be without any value.
    const std::pair<const char*, Bars> histories[] = { { "prices", MakeBars(700) }, { "constant", Constant(200) },
        { "no trade", WithoutTrade(300) }, { "young", MakeBars(7) } };
    for (const auto& [name, bars] : histories) {
        ASSERT_EQ(engine.Give(bars), static_cast<int>(bars.size()));
        for (const Case& one : cases) {
            const auto lines = engine.Compute(IndicatorFormula, one.code);
            const auto expected = one.lines(bars);
            ASSERT_EQ(lines.size(), expected.size()) << one.code;
            for (size_t i = 0; i < lines.size(); ++i)
                ExpectSame(lines[i], expected[i], text::Format("%s line %d, %s", one.code, static_cast<int>(i), name));
        }
    }
}

// An instrument that has no bar on some days gives the same values as if those days did not exist.
TEST(Indicators, DaysWithoutABarCountInNoWindow)
{
    Engine engine;
    const Bars bars = MakeBars(300);
    Bars withGaps;
    for (const CalcBarRecord& bar : bars) {
        // Puts a record filled with 0x7A at the places 4, 13, 22 and so on, with eight real bars
        // between two of them.
        if (withGaps.size() % 9 == 4)
            std::memset(static_cast<void*>(&withGaps.emplace_back()), 0x7A, sizeof bar);
        withGaps.push_back(bar);
    }
    for (const char* code : { "MA", "MACD", "KDJ", "DMI", "SAR" }) {
        // Needed again for each code, because the round before left the history with gaps in the
        // engine.
        engine.Give(bars);
        const auto expected = engine.Compute(IndicatorFormula, code);
        ASSERT_EQ(engine.Give(withGaps), static_cast<int>(withGaps.size()));
        const auto lines = engine.Compute(IndicatorFormula, code);
        for (size_t line = 0; line < lines.size(); ++line) {
            size_t at = 0;
            for (size_t i = 0; i < withGaps.size(); ++i) {
                // The filled record is recognised by the two bytes of its year. Only a real bar
                // moves on in the expected line.
                const float value = withGaps[i].year == 0x7A7A ? NoValue : expected[line][at++];
                // Comparing the bits asks for the very same result and would work for a NaN, too,
                // which equals nothing as a float.
                ASSERT_EQ(std::bit_cast<std::uint32_t>(lines[line][i]), std::bit_cast<std::uint32_t>(value)) << code << " at " << i;
            }
        }
    }
}

// Each bar reaches one tick above and one below the bar before it.
TEST(Indicators, MovesOfEquallyManyTicksCountForNeitherSide)
{
    // Prices whose ticks are not exact as floats: near 12036 neighbouring floats lie about 0.001
    // apart, so a tick of 0.01 up and one down can come out unequal when simply subtracted.
    for (const auto& [middle, ticksPerUnit] : { std::pair { 1023, 100.0f }, { 9876, 100.0f }, { 101235, 1000.0f }, { 1203630, 100.0f } }) {
        Engine engine;
        Bars bars = MakeBars(60);
        for (int i = 0; i < std::ssize(bars); ++i) {
            bars[i].open = bars[i].close = static_cast<float>(middle) / ticksPerUnit;
            bars[i].high = static_cast<float>(middle + i) / ticksPerUnit;
            bars[i].low = static_cast<float>(middle - i) / ticksPerUnit;
        }
        engine.Give(bars);
        const auto lines = engine.Compute(IndicatorFormula, "DMI");
        // The sums of 14 moves have begun by then. Neither can be below zero, so a total of 0
        // means that both are 0.
        for (size_t i = 20; i < bars.size(); ++i)
            ASSERT_EQ(lines[0][i] + lines[1][i], 0) << middle << " at " << i;
    }
}

// The trailing stop by hand: up from the lowest of four bars, faster with each new high, then turned.
TEST(Indicators, StopFollowsAndTurns)
{
    Engine engine;
    Bars bars = MakeBars(9);
    const float highs[] = { 10, 11, 12, 13, 14, 15, 16, 12, 11 };
    for (int i = 0; i < 9; ++i) {
        bars[i].high = highs[i];
        bars[i].low = highs[i] - 1;
        bars[i].close = highs[i] - 0.5f;
    }
    engine.Give(bars);
    const auto line = engine.Compute(IndicatorFormula, "SAR")[0];
    EXPECT_TRUE(IsNoValue(line[2]));
    // 9; 9+2%(13-9); +4%(14-9.08); +6%(15-9.2768)
    const double expected[] = { 9, 9.08, 9.2768, 9.620192, 10.13057664 };
    for (int i = 0; i < 5; ++i)
        EXPECT_NEAR(line[3 + i], expected[i], 1e-4) << i;
    // The low of the last bar, 10, falls below the stop of 10.13, so the line changes sides and
    // takes the highest high of the rise.
    EXPECT_EQ(line[8], 16);
}

} // namespace
