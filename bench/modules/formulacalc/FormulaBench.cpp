// Formulas against loops written for one indicator, and the screening of a whole market.

#include "bench/Compare.h"
#include "modules/formulacalc/CalcInterface.h"
#include "modules/formulacalc/FormulaBook.h"
#include "tests/TemporaryFolder.h"

#include <cmath>

namespace
{

// Makes waves with a jagged part on top; the seed shifts both, so instruments differ. High and low
// are taken from open and close, so they always enclose them. For i = 0 and seed 0 the open is 20,
// the close about 20.06, the high 20.36 and the low 19.8.
std::vector<CalcBarRecord> MakeBars(int count, int seed = 0)
{
    std::vector<CalcBarRecord> bars(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
        CalcBarRecord& bar = bars[static_cast<size_t>(i)];
        bar.year = 2026, bar.month = 1, bar.day = 1;
        bar.open = static_cast<float>(20 + 3 * std::sin(i * 0.05 + seed) + (i * 7 + seed) % 11 * 0.1);
        bar.close = static_cast<float>(20 + 3 * std::sin(i * 0.05 + 0.02 + seed) + (i * 5 + seed) % 13 * 0.1);
        bar.high = std::max<float>(bar.open, bar.close) + 0.3f;
        bar.low = std::min<float>(bar.open, bar.close) - 0.2f;
        bar.volume = static_cast<float>(1000 + (i * 31 + seed) % 700);
        bar.amount = bar.volume * bar.close;
    }
    return bars;
}

// Three output lines with room for six numbers a bar and one more, 600,001 for 100,000 bars. The
// pointers are set from the vectors, so numbers must stay declared first, and a copy would still
// point into the original.
struct Lines
{
    explicit Lines(int bars) : numbers(3, std::vector<float>(static_cast<size_t>(bars) * 6 + 1)) {}
    std::vector<std::vector<float>> numbers;
    float* pointers[3] = { numbers[0].data(), numbers[1].data(), numbers[2].data() };
};

// Weights are 2 / (n + 1) for spans of 12, 26 and 9. Both averages start at the first close, so
// count must be at least 1 and the first bar gives 0. Closes of 10 and 11 give 10.154 - 10.074 =
// 0.080, then 0.016 for dea and 0.128 for the third line.
void PlainMacd(const double* close, int count, float* const* lines)
{
    double fast = close[0], slow = close[0], dea = 0;
    for (int i = 0; i < count; ++i) {
        fast += (close[i] - fast) * (2.0 / 13);
        slow += (close[i] - slow) * (2.0 / 27);
        const double dif = fast - slow;
        dea += (dif - dea) * (2.0 / 10);
        lines[0][i] = static_cast<float>(dif);
        lines[1][i] = static_cast<float>(dea);
        lines[2][i] = static_cast<float>(2 * (dif - dea));
    }
}

void PlainKdj(const double* high, const double* low, const double* close, int count, float* const* lines)
{
    constexpr double third = 1.0 / 3;
    double k = 0, d = 0;
    for (int i = 0; i < count; ++i) {
        // Nine bars are needed, so the first eight have no value.
        if (i < 8) {
            lines[0][i] = lines[1][i] = lines[2][i] = NoValue;
            continue;
        }
        double highest = high[i], lowest = low[i];
        for (int back = 1; back < 9; ++back) {
            highest = std::max(highest, high[i - back]);
            lowest = std::min(lowest, low[i - back]);
        }
        // A window without any movement would divide by zero; it counts as 0.
        const double rsv = highest == lowest ? 0 : (close[i] - lowest) / (highest - lowest) * 100;
        // The first full window sets k and d directly, later ones move them by a third. With rsv
        // 60 and then 90, k goes from 60 to 70, d from 60 to 63.33, and the third line gives
        // 83.33.
        k = i == 8 ? rsv : k + (rsv - k) * third;
        d = i == 8 ? k : d + (k - d) * third;
        lines[0][i] = static_cast<float>(k);
        lines[1][i] = static_cast<float>(d);
        lines[2][i] = static_cast<float>(3 * k - 2 * d);
    }
}

// Keeps running sums, so a bar costs the same whatever the window. Ten closes of 9 and ten of 11,
// beginning with 9, give a sum of 20 and squares of 40 above the ground; the mean is 1, the spread
// 2 * sqrt(20 / 19) = 2.05, and the lines are 10, 12.05 and 7.95.
void PlainBoll(const double* close, int count, float* const* lines)
{
    constexpr int window = 20;
    double sum = 0, squares = 0;
    const double ground = close[0]; // keeps the squares small
    for (int i = 0; i < count; ++i) {
        const double value = close[i] - ground;
        sum += value;
        squares += value * value;
        // At i = 20 bar 0 leaves, so the sums hold bars 1 to 20.
        if (i >= window) {
            const double gone = close[i - window] - ground;
            sum -= gone;
            squares -= gone * gone;
        }
        if (i < window - 1) {
            lines[0][i] = lines[1][i] = lines[2][i] = NoValue;
            continue;
        }
        const double mean = sum * (1.0 / window);
        // Rounding in the running sums can push the difference just below zero, and the root would
        // then be no number; hence the 0.0.
        const double spread = 2 * std::sqrt(std::max(squares - sum * mean, 0.0) * (1.0 / (window - 1)));
        lines[0][i] = static_cast<float>(mean + ground);
        lines[1][i] = static_cast<float>(mean + ground + spread);
        lines[2][i] = static_cast<float>(mean + ground - spread);
    }
}

} // namespace

int main()
{
    constexpr int count = 100000;
    const CTemporaryFolder folder;
    CFormulaBook book;
    if (!book.Load("install\\", folder.Path()))
        return 2;
    formula::CBarSeries series;
    series.Set(MakeBars(count));
    const double* high = series.Get(formula::HighSeries);
    const double* low = series.Get(formula::LowSeries);
    const double* close = series.Get(formula::CloseSeries);
    Lines ours(count), plain(count);

    // The search and the standard parameters are settled here, outside the measured time. The
    // returned lambda keeps its own compiled and parameters, as the locals end with this call; the
    // series and the output are shared.
    const auto run = [&](const char* code) {
        const int number = book.Find(IndicatorFormula, code);
        const tag_INDEXINFO& info = *book.Get(IndicatorFormula, number);
        std::vector<double> parameters;
        for (int i = 0; i < info.parameterCount; ++i)
            parameters.push_back(static_cast<double>(info.parameters[i].standard));
        return [&, compiled = book.GetCompiled(IndicatorFormula, number), parameters] { compiled->Run(series, parameters, ours.pointers); };
    };
    bench::CReport report;
    report.Compare("MACD over 100,000 bars", 1.5, run("MACD"), [&] {
        PlainMacd(close, count, plain.pointers);
        bench::Keep(plain.numbers[2][99]);
    });
    report.Compare("KDJ over 100,000 bars", 1.5, run("KDJ"), [&] {
        PlainKdj(high, low, close, count, plain.pointers);
        bench::Keep(plain.numbers[2][99]);
    });
    report.Compare("BOLL over 100,000 bars", 1.5, run("BOLL"), [&] {
        PlainBoll(close, count, plain.pointers);
        bench::Keep(plain.numbers[2][99]);
    });

    CalcInterface calc;
    calc.Init("install\\", folder.Path(), "");
    std::vector<std::vector<CalcBarRecord>> market;
    for (int i = 0; i < 4500; ++i)
        market.push_back(MakeBars(250, i));
    // 45,000 calculations in 250 ms leave about 5.6 microseconds for each, handing over the bars
    // included.
    report.Costs("10 conditions for 4,500 instruments", 250e6, [&] {
        int hits = 0;
        for (const auto& bars : market) {
            // Given once for each instrument; all ten conditions then work on these bars.
            calc.InputData("600000", 1, 4, bars.data(), 250, 0);
            std::vector<float> line;
            CalcInterface::Allocfloat(line, 250);
            float* const lines[] = { line.data() };
            for (int condition = 0; condition < 10; ++condition) {
                // Only the last of the 250 bars decides whether an instrument is a hit.
                if (calc.Calc(ConditionFormula, condition, lines) == 0)
                    hits += line[249] == 1;
            }
        }
        bench::Keep(hits);
    });
    report.Costs("looking a formula up by its code", 40, [&] { bench::Keep(calc.GetIndexInfo(IndicatorFormula, "BOLL")); });
    return report.Result();
}
