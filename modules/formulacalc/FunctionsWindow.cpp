#include "modules/formulacalc/FunctionTables.h"

#include <algorithm>
#include <climits>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace formula
{

int Window(double value)
{
    if (IsMissing(value) || value < 0)
        return -1;
    return value > INT_MAX / 2 ? INT_MAX / 2 : static_cast<int>(value + 1e-9);
}

namespace
{

// The bars that a window ending at a bar covers; no bars where it is not full.
struct Covered
{
    int first; // relative to the stretch, like the bar itself
    int count;
    bool isAll = false; // the bars so far
};
Covered Cover(const Call& call, int bar)
{
    const int window = Window(call[1][bar]);
    const int held = call.from + bar - call[0].begin + 1; // bars with a value so far
    if (window < 0 || held <= 0 || window > held)
        return { 0, 0 };
    return window == 0 ? Covered { bar - held + 1, held, true } : Covered { bar - window + 1, window };
}

// What a window makes of gaps and of the length 0
struct WindowRule
{
    bool gapsCount = false;   // else a window with a gap in it has no value
    bool takesAllBars = true; // for the length 0, without the gaps; else that has no value
    bool countsBars = false;  // so that gaps keep their places among all bars
};

// The plain way, for windows of changing length and for values with gaps.
template <typename Reduce>
void EachWindow(const Call& call, Reduce reduce, WindowRule rule = {})
{
    const Argument& x = call[0];
    std::vector<double> given; // all values so far without the gaps, gathered when they are first asked for
    int gathered = x.begin - call.from;
    for (int i = call.First(); i < call.count; ++i) {
        const Covered covered = Cover(call, i);
        call.out[i] = Missing;
        if (covered.count == 0 || (covered.isAll && !rule.takesAllBars) || (*call.visitsLeft -= covered.count) < 0)
            continue;
        if (covered.isAll && x.mayMiss && !rule.countsBars) {
            for (; gathered <= i; ++gathered) {
                if (!IsMissing(x[gathered]))
                    given.push_back(x[gathered]);
            }
            if (!given.empty())
                call.out[i] = reduce({ .at = given.data(), .isNumber = false }, 0, static_cast<int>(given.size()));
            continue;
        }
        bool hasGap = false;
        for (int k = 0; x.mayMiss && !rule.gapsCount && !covered.isAll && k < covered.count && !hasGap; ++k)
            hasGap = IsMissing(x[covered.first + k]);
        if (!hasGap)
            call.out[i] = reduce(x, covered.first, covered.count);
    }
}

// A window of one length over values without gaps can be moved from bar to bar.
bool CanMove(const Call& call) { return call[1].isNumber && !call[0].mayMiss && !call[0].isNumber && Window(call[1].number) > 0; }

int BeginOfWindow(std::span<const Argument> arguments)
{
    const int begin = BeginOfAll(arguments);
    if (!arguments[1].isNumber)
        return begin;
    const int window = Window(arguments[1].number);
    if (window < 0)
        return INT_MAX;
    return begin > INT_MAX / 2 ? begin : begin + std::max(window - 1, 0);
}

// Nothing can be averaged over no bars.
int BeginOfAverage(std::span<const Argument> arguments)
{
    return arguments[1].isNumber && Window(arguments[1].number) == 0 ? INT_MAX : BeginOfWindow(arguments);
}

// Calls fix for each bar whose window holds one value all over. Moved sums keep a trace of what has left the window, and where
// a price stands still an indicator would divide one such trace by another.
template <typename Fix>
[[gnu::noinline]] void FixStillWindows(const Call& call, int window, Fix fix)
{
    const double* const at = call[0].at;
    const int first = call.First();
    if (window == 1) {
        for (int i = first; i < call.count; ++i)
            fix(i);
        return;
    }
    const int oldest = first - window + 1;
    const int step = window - 1; // no still window lies between two pairs that are so far apart
    for (int i = oldest; i + 1 < call.count; i += step) {
        if (at[i] != at[i + 1])
            continue;
        int start = i;
        while (start > oldest && at[start - 1] == at[i])
            --start;
        while (i + 1 < call.count && at[i + 1] == at[i])
            ++i;
        for (int bar = std::max(start + step, first); bar <= i; ++bar)
            fix(bar);
    }
}

// Sums, averages and counts. What Value makes of a bar is summed, Result makes the answer from the sum.
template <typename Value, typename Result>
WIDE_LOOPS void MovingSum(const Call& call)
{
    const Argument& x = call[0];
    const int window = call[1].isNumber ? Window(call[1].number) : -1;
    if (window < 0 || (window > 0 && (x.isNumber || (Value::needsAll && x.mayMiss)))) {
        const auto reduce = [](const Argument& value, int first, int count) {
            double sum = 0;
            for (int k = 0; k < count; ++k)
                sum += Value()(value[first + k]);
            return Result()(sum, count);
        };
        EachWindow(call, reduce, { .gapsCount = !Value::needsAll, .takesAllBars = Result::takesAllBars });
        return;
    }

    if (window == 0) { // all bars so far; gaps are left out
        double sum = call.carried[0];
        int held = static_cast<int>(call.carried[1]);
        for (int i = call.First(); i < call.count; ++i) {
            if (!IsMissing(x[i])) {
                sum += Value()(x[i]);
                ++held;
            }
            call.out[i] = held ? Result()(sum, held) : Missing;
        }
        call.carried[0] = sum;
        call.carried[1] = held;
        return;
    }

    const int first = call.First();
    if (first >= call.count)
        return;
    // Summed anew for each stretch, so that no rounding adds up.
    const double* const at = x.at;
    double* __restrict const out = call.out;
    const int count = call.count;
    double sum = 0;
    for (int k = first - window + 1; k <= first; ++k)
        sum += Value()(at[k]);
    out[first] = sum;
    const auto moved = [&](int i) { return Value()(at[i]) - Value()(at[i - window]); };
    int i = first + 1;
    for (; i + 4 <= count; i += 4) { // four bars at a time: only the last depends on those before
        const double a = moved(i), b = moved(i + 1), c = moved(i + 2), d = moved(i + 3);
        out[i] = sum + a;
        out[i + 1] = sum + (a + b);
        out[i + 2] = sum + (a + b + c);
        out[i + 3] = sum += (a + b) + (c + d);
    }
    for (; i < count; ++i)
        out[i] = sum += moved(i);
    for (int bar = first; bar < count; ++bar)
        out[bar] = Result()(out[bar], window);
    if constexpr (Value::needsAll)
        FixStillWindows(call, window, [=](int bar) { out[bar] = at[bar] * Result()(window, window); });
}

struct Itself
{
    static constexpr bool needsAll = true;
    double operator()(double value) const { return value; }
};
struct IsTrue
{
    static constexpr bool needsAll = false;
    double operator()(double value) const { return !IsMissing(value) && value != 0; }
};
struct Sum
{
    static constexpr bool takesAllBars = true;
    double operator()(double sum, int) const { return sum; }
};
struct Average
{
    static constexpr bool takesAllBars = false;
    double operator()(double sum, int count) const { return sum / count; }
};
struct All
{
    static constexpr bool takesAllBars = true;
    double operator()(double sum, int count) const { return sum == count; }
};
struct Any
{
    static constexpr bool takesAllBars = true;
    double operator()(double sum, int) const { return sum > 0; }
};

// Highest and lowest values. A full window is the better of two overlapping ones half as long, and so on down to one bar.
struct Higher
{
    static constexpr double worst = -std::numeric_limits<double>::infinity();
    static bool Better(double a, double b) { return a > b; }
};
struct Lower
{
    static constexpr double worst = std::numeric_limits<double>::infinity();
    static bool Better(double a, double b) { return a < b; }
};

template <typename Order>
double Best(double a, double b)
{
    return Order::Better(a, b) ? a : b;
}

template <typename Order>
WIDE_LOOPS void Extreme(const Call& call)
{
    const Argument& x = call[0];
    const int first = call.First();
    if (!x.mayMiss && call[1].isNumber && Window(call[1].number) == 0) {
        double best = call.carried[1] != 0 ? call.carried[0] : Order::worst;
        for (int i = first; i < call.count; ++i)
            call.out[i] = best = Best<Order>(x[i], best);
        call.carried[0] = best;
        call.carried[1] = first < call.count || call.carried[1] != 0;
        return;
    }
    if (!CanMove(call)) {
        EachWindow(call, [](const Argument& value, int from, int count) {
            double best = Order::worst;
            for (int k = 0; k < count; ++k)
                best = Best<Order>(value[from + k], best);
            return best;
        });
        return;
    }

    const int window = Window(call[1].number);
    const int covered = call.count - first;
    if (covered <= 0)
        return;
    thread_local std::vector<double> best;
    best.assign(x.at + first - window + 1, x.at + call.count);
    const int size = static_cast<int>(best.size());
    int reach = 1;
    for (; reach * 2 <= window; reach *= 2) {
        double* const at = best.data();
        for (int i = 0; i < size - reach; ++i)
            at[i] = Best<Order>(at[i], at[i + reach]);
    }
    const int rest = window - reach;
    double* __restrict const out = call.out + first;
    const double* const at = best.data();
    for (int i = 0; i < covered; ++i)
        out[i] = Best<Order>(at[i], at[i + rest]);
}

template <typename Order>
void BarsSinceExtreme(const Call& call)
{
    const auto reduce = [](const Argument& value, int first, int count) {
        int best = -1;
        for (int k = 0; k < count; ++k) {
            if (!IsMissing(value[first + k]) && (best < 0 || !Order::Better(value[first + best], value[first + k])))
                best = k; // the latest of equal ones
        }
        return best < 0 ? Missing : count - 1 - best;
    };
    EachWindow(call, reduce, { .countsBars = true });
}

// Measured from the first value, so that the mean of equal ones is their value to the last digit.
double MeanOf(const Argument& value, int first, int count)
{
    const double ground = value[first];
    double sum = 0;
    for (int k = 1; k < count; ++k)
        sum += value[first + k] - ground;
    return ground + sum / count;
}

// Spread around the average: its squares, their share for each bar, and the root of that
struct SquareSum
{
    static constexpr bool takesRoot = false;
    static double Share(int) { return 1; }
};
struct Variance
{
    static constexpr bool takesRoot = false;
    static double Share(int count) { return count > 1 ? 1.0 / (count - 1) : 0; }
};
struct Deviation : Variance
{
    static constexpr bool takesRoot = true;
};
struct WholeDeviation
{
    static constexpr bool takesRoot = true;
    static double Share(int count) { return 1.0 / count; }
};

// The roots of two numbers that are not negative. The processor takes both at once.
void TakeRoots(double a, double b, double* out)
{
#ifdef __SSE2__
    _mm_storeu_pd(out, _mm_sqrt_pd(_mm_set_pd(b, a)));
#else
    out[0] = std::sqrt(a);
    out[1] = std::sqrt(b);
#endif
}

template <typename Result>
WIDE_LOOPS void Spread(const Call& call)
{
    if (!CanMove(call)) {
        EachWindow(call, [](const Argument& value, int first, int count) {
            const double average = MeanOf(value, first, count);
            double squares = 0;
            for (int k = 0; k < count; ++k)
                squares += (value[first + k] - average) * (value[first + k] - average);
            const double share = squares * Result::Share(count);
            return Result::takesRoot ? std::sqrt(share) : share;
        });
        return;
    }

    const int first = call.First();
    if (first >= call.count)
        return;
    const double* x = call[0].at;
    const int window = Window(call[1].number);
    // Measured from a value nearby: the squares of prices themselves would swallow small differences.
    const double ground = x[first];
    double sum = 0;
    double squares = 0;
    const double part = 1.0 / window;
    const double share = Result::Share(window);
    const auto spread = [&] {
        const double around = squares - sum * sum * part;
        const double noise = 1e-13 * squares;
        return around > noise ? around * share : 0;
    };
    const auto moved = [&](int i) {
        const double in = x[i] - ground;
        const double gone = x[i - window] - ground;
        sum += in - gone;
        squares += in * in - gone * gone;
        return spread();
    };
    for (int k = first - window + 1; k <= first; ++k) {
        sum += x[k] - ground;
        squares += (x[k] - ground) * (x[k] - ground);
    }
    double* __restrict const out = call.out;
    const int count = call.count;
    const double start = spread();
    out[first] = Result::takesRoot ? std::sqrt(start) : start;
    int i = first + 1;
    for (; i + 2 <= count; i += 2) { // the roots are taken while the next sums are under way
        const double a = moved(i);
        const double b = moved(i + 1);
        if constexpr (Result::takesRoot) {
            TakeRoots(a, b, out + i);
        } else {
            out[i] = a;
            out[i + 1] = b;
        }
    }
    if (i < count) {
        const double last = moved(i);
        out[i] = Result::takesRoot ? std::sqrt(last) : last;
    }
    FixStillWindows(call, window, [out, x](int bar) { out[bar] = x[bar] - x[bar]; }); // missing where x is
}

void AverageDeviation(const Call& call)
{
    EachWindow(call, [](const Argument& value, int first, int count) {
        const double average = MeanOf(value, first, count);
        double apart = 0;
        for (int k = 0; k < count; ++k)
            apart += std::fabs(value[first + k] - average);
        return apart / count;
    });
}

void WeightedAverage(const Call& call)
{
    EachWindow(call, [](const Argument& value, int first, int count) {
        double sum = 0;
        for (int k = 0; k < count; ++k)
            sum += value[first + k] * (k + 1);
        return sum / (count * (count + 1.0) / 2);
    });
}

// The straight line through the window's values
struct Line
{
    double slope;
    double end;
};
Line FitLine(const Argument& value, int first, int count)
{
    const double middle = (count - 1) / 2.0;
    const double average = MeanOf(value, first, count);
    double product = 0;
    for (int k = 0; k < count; ++k)
        product += (value[first + k] - average) * (k - middle);
    const double squares = count * (static_cast<double>(count) * count - 1) / 12;
    const double slope = squares > 0 ? product / squares : 0;
    return { slope, average + slope * middle };
}
void Slope(const Call& call)
{
    EachWindow(call, [](const Argument& value, int first, int count) { return FitLine(value, first, count).slope; });
}
void Forecast(const Call& call)
{
    EachWindow(call, [](const Argument& value, int first, int count) { return FitLine(value, first, count).end; });
}

// value = share of the new one + rest of the value before. Four bars at a time: only the last depends on the stretch before.
void Smooth(const Call& call, double share)
{
    const Argument& x = call[0];
    const double rest = 1 - share;
    int i = call.First();
    double last = call.carried[0];
    bool hasLast = call.carried[1] != 0;
    if (!x.mayMiss && !x.isNumber && i < call.count) {
        const double* const at = x.at;
        double* __restrict const out = call.out;
        const int count = call.count;
        if (!hasLast)
            out[i] = last = at[i], ++i;
        hasLast = true;
        const double rest2 = rest * rest, rest3 = rest2 * rest, rest4 = rest2 * rest2;
        for (; i + 4 <= count; i += 4) {
            const double a = share * at[i];
            const double b = share * at[i + 1] + rest * a;
            const double c = share * at[i + 2] + rest * b;
            const double d = share * at[i + 3] + rest * c;
            out[i] = a + rest * last;
            out[i + 1] = b + rest2 * last;
            out[i + 2] = c + rest3 * last;
            out[i + 3] = last = d + rest4 * last;
        }
    }
    for (; i < call.count; ++i) {
        const double value = x[i];
        if (IsMissing(value)) { // the average goes on behind the gap
            call.out[i] = Missing;
            continue;
        }
        call.out[i] = last = hasLast ? share * value + rest * last : value;
        hasLast = true;
    }
    call.carried[0] = last;
    call.carried[1] = hasLast;
}

// With a share that changes from bar to bar.
template <typename Share>
void SmoothBy(const Call& call, Share share)
{
    double last = call.carried[0];
    bool hasLast = call.carried[1] != 0;
    for (int i = call.First(); i < call.count; ++i) {
        const double value = call[0][i];
        const double part = share(i);
        call.out[i] = Missing;
        if (IsMissing(value) || IsMissing(part) || part < 0 || part > 1)
            continue;
        call.out[i] = last = hasLast ? part * value + (1 - part) * last : value;
        hasLast = true;
    }
    call.carried[0] = last;
    call.carried[1] = hasLast;
}

double ExponentialShare(double window) { return window >= 1 ? 2 / (window + 1) : Missing; }

void ExponentialAverage(const Call& call)
{
    const Argument& window = call[1];
    if (window.isNumber && window.number >= 1)
        Smooth(call, ExponentialShare(window.number));
    else
        SmoothBy(call, [&window](int bar) { return ExponentialShare(window[bar]); });
}

void SmoothedAverage(const Call& call)
{
    const Argument& window = call[1];
    const Argument& weight = call[2];
    if (window.isNumber && weight.isNumber && weight.number > 0 && weight.number <= window.number)
        Smooth(call, weight.number / window.number);
    else
        SmoothBy(call, [&](int bar) { return window[bar] > 0 ? weight[bar] / window[bar] : Missing; });
}

void DynamicAverage(const Call& call)
{
    const Argument& share = call[1];
    SmoothBy(call, [&share](int bar) { return share[bar]; });
}

// Values of other bars
void Earlier(const Call& call)
{
    const Argument& x = call[0];
    if (call[1].isNumber && !x.isNumber) {
        const int bars = Window(call[1].number);
        for (int i = call.First(); i < call.count; ++i)
            call.out[i] = x.at[i - bars];
        return;
    }
    for (int i = call.First(); i < call.count; ++i) {
        const int bars = Window(call[1][i]);
        call.out[i] = bars < 0 || call.from + i - bars < x.begin ? Missing : x[i - bars];
    }
}

int BeginOfEarlier(std::span<const Argument> arguments)
{
    const int begin = BeginOfAll(arguments);
    if (!arguments[1].isNumber)
        return begin;
    const int bars = Window(arguments[1].number);
    return bars < 0 || begin > INT_MAX / 2 ? INT_MAX : begin + bars;
}

int BeginOfLater(std::span<const Argument> arguments)
{
    const Argument& distance = arguments[1];
    return distance.isNumber ? std::max(arguments[0].begin - std::max(Window(distance.number), 0), 0) : distance.begin;
}

void Later(const Call& call)
{
    for (int i = call.First(); i < call.count; ++i) {
        const int bars = Window(call[1][i]);
        call.out[i] = bars < 0 || bars >= call.bars - (call.from + i) ? Missing : call[0][i + bars];
    }
}

constexpr std::string_view references = "引用函数";
constexpr std::string_view statistics = "统计函数";

constexpr Function Over(std::string_view name, void (*run)(const Call&), std::string_view group, std::string_view usage)
{
    return { name, 2, run, BeginOfWindow, 1, false, true, false, group, usage };
}

// The common ones have no gaps behind their first value when their argument has none; the compiler knows it by this flag.
constexpr Function Moving(std::string_view name, void (*run)(const Call&), std::string_view group, std::string_view usage)
{
    return { name, 2, run, BeginOfWindow, 1, false, false, false, group, usage, 0, 0b10 };
}

constexpr Function functions[] = {
    { "REF", 2, Earlier, BeginOfEarlier, 1, false, false, false, references, "REF(X,N)：N周期前的X", 0, 0b10 },
    { "REFX", 2, Later, BeginOfLater, 1, true, true, false, references, "REFX(X,N)：N周期后的X，属于未来数据" },
    { "MA", 2, MovingSum<Itself, Average>, BeginOfAverage, 1, false, false, false, references, "MA(X,N)：N周期的简单移动平均", 0, 0b10 },
    { "EMA", 2, ExponentialAverage, BeginOfAll, 0, false, false, false, references, "EMA(X,N)：N周期的指数平滑移动平均", 0, 0b10 },
    { "SMA", 3, SmoothedAverage, BeginOfAll, 0, false, false, false, references, "SMA(X,N,M)：权重为M的N周期移动平均", 0, 0b110 },
    { "DMA", 2, DynamicAverage, BeginOfAll, 0, false, true, false, references, "DMA(X,A)：以A为平滑因子的动态移动平均，A在0与1之间" },
    Over("WMA", WeightedAverage, references, "WMA(X,N)：N周期的加权移动平均，越近权重越大"),
    Moving("SUM", MovingSum<Itself, Sum>, references, "SUM(X,N)：N周期的总和，N为0则从第一个有效值开始"),
    Moving("HHV", Extreme<Higher>, references, "HHV(X,N)：N周期内的最高值，N为0则从第一个有效值开始"),
    Moving("LLV", Extreme<Lower>, references, "LLV(X,N)：N周期内的最低值，N为0则从第一个有效值开始"),
    Over("HHVBARS", BarsSinceExtreme<Higher>, references, "HHVBARS(X,N)：N周期内最高值到当前的周期数"),
    Over("LLVBARS", BarsSinceExtreme<Lower>, references, "LLVBARS(X,N)：N周期内最低值到当前的周期数"),

    Moving("COUNT", MovingSum<IsTrue, Sum>, references, "COUNT(X,N)：N周期内X成立的次数"),
    Moving("EVERY", MovingSum<IsTrue, All>, references, "EVERY(X,N)：N周期内X一直成立"),
    Moving("EXIST", MovingSum<IsTrue, Any>, references, "EXIST(X,N)：N周期内X成立过"),

    Moving("STD", Spread<Deviation>, statistics, "STD(X,N)：N周期的估算标准差"),
    Moving("STDP", Spread<WholeDeviation>, statistics, "STDP(X,N)：N周期的总体标准差"),
    Moving("VAR", Spread<Variance>, statistics, "VAR(X,N)：N周期的估算方差"),
    Moving("DEVSQ", Spread<SquareSum>, statistics, "DEVSQ(X,N)：N周期的偏差平方和"),
    Over("AVEDEV", AverageDeviation, statistics, "AVEDEV(X,N)：N周期的平均绝对偏差"),
    Over("SLOPE", Slope, statistics, "SLOPE(X,N)：N周期回归直线的斜率"),
    Over("FORECAST", Forecast, statistics, "FORECAST(X,N)：N周期回归直线在当前的值"),
};

} // namespace

std::span<const Function> WindowFunctions() { return functions; }

} // namespace formula
