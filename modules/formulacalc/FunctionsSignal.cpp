/*
 * Computes functions that follow events through a series: bars since a condition, crossings,
 * filtered signals, turning points and the parabolic stop. Counters and the stop keep their state
 * in call.carried, which starts as zeros, so the stretches of a series must run in order and each
 * bar once. CROSS and LONGCROSS read earlier bars instead, while BACKSET, TURN and ZIG look ahead,
 * but only within the bars of their own call. The end joins this table with the elementwise and
 * window tables and finds functions by name.
 */
#include "modules/formulacalc/FunctionTables.h"

#include <algorithm>
#include <climits>

namespace formula
{

namespace
{

// The test for missing is needed, since NaN != 0 is true.
bool IsTrue(double value) { return !IsMissing(value) && value != 0; }

// Bars since an event; missing until there was one.
void BarsSinceLast(const Call& call)
{
    double since = call.carried[0] - 1; // kept one higher: 0 means that nothing happened yet
    for (int i = call.First(); i < call.count; ++i) {
        // X = 0, 1, 0, 0 gives missing, 0, 1, 2. Then 3 is carried, and the next stretch goes on
        // from 2.
        since = IsTrue(call[0][i]) ? 0 : since < 0 ? since : since + 1;
        call.out[i] = since < 0 ? Missing : since;
    }
    call.carried[0] = since + 1;
}

void BarsSinceFirst(const Call& call)
{
    double since = call.carried[0] - 1;
    for (int i = call.First(); i < call.count; ++i) {
        // Once it counts, later events change nothing: X = 0, 1, 0, 1 gives missing, 0, 1, 2.
        since = since >= 0 ? since + 1 : IsTrue(call[0][i]) ? 0 : since;
        call.out[i] = since < 0 ? Missing : since;
    }
    call.carried[0] = since + 1;
}

void ValidBars(const Call& call)
{
    // A gap adds 0 and repeats the count: 5, missing, 6 gives 1, 1, 2.
    for (int i = call.First(); i < call.count; ++i)
        call.out[i] = call.carried[0] += !IsMissing(call[0][i]);
}

void TrueInARow(const Call& call)
{
    // A missing value breaks the row just as 0 does: 1, 1, missing, 1 gives 1, 2, 0, 1.
    for (int i = call.First(); i < call.count; ++i)
        call.out[i] = call.carried[0] = IsTrue(call[0][i]) ? call.carried[0] + 1 : 0;
}

// The value that X had when the condition last held.
void ValueWhen(const Call& call)
{
    for (int i = call.First(); i < call.count; ++i) {
        if (IsTrue(call[0][i])) {
            call.carried[0] = call[1][i];
            // A flag of its own, because the kept value may itself be 0 or missing.
            call.carried[1] = 1;
        }
        call.out[i] = call.carried[1] != 0 ? call.carried[0] : Missing;
    }
}

// Both series need a value one bar earlier. If they begin at bars 4 and 6, bar 7 is the first that
// can cross; this also keeps i - 1 from reaching before the data.
bool HasBarBefore(const Call& call, int bar) { return call.from + bar > std::max(call[0].begin, call[1].begin); }

bool IsAbove(double a, double b) { return a > b && !Near(a, b); }

void Cross(const Call& call)
{
    const Argument& a = call[0];
    const Argument& b = call[1];
    // Equal on the bar before counts as below: a = 9, 10, 11 against b = 10 crosses at 11, not at
    // 10. A missing value on either bar gives 0.
    for (int i = call.First(); i < call.count; ++i)
        call.out[i] = HasBarBefore(call, i) && (a[i - 1] < b[i - 1] || Near(a[i - 1], b[i - 1])) && IsAbove(a[i], b[i]);
}

// Crossed after having been below for N bars.
void LongCross(const Call& call)
{
    const Argument& a = call[0];
    const Argument& b = call[1];
    for (int i = call.First(); i < call.count; ++i) {
        const int window = Window(call[2][i]);
        // Bars before this one on which both have values: with beginnings at bar 4 or earlier, bar
        // 7 has at least 3. A longer window gives no signal, and so the loop below stays within
        // the values.
        const int held = call.from + i - std::max(a.begin, b.begin);
        bool crossed = window > 0 && window <= held && IsAbove(a[i], b[i]);
        // Stricter than Cross: one bar of near equality within the window is enough to prevent the
        // signal.
        for (int k = 1; crossed && k <= window; ++k)
            crossed = IsAbove(b[i - k], a[i - k]);
        call.out[i] = crossed;
    }
}

// After a signal the next N bars give none.
void Filter(const Call& call)
{
    double silent = call.carried[0];
    for (int i = call.First(); i < call.count; ++i) {
        // Signals during the silence are dropped and don't prolong it: with N = 2, X = 1, 1, 1, 1
        // gives 1, 0, 0, 1. What is left of it is carried into the next stretch.
        if (silent > 0) {
            --silent;
            call.out[i] = 0;
            continue;
        }
        const bool isSignal = IsTrue(call[0][i]);
        call.out[i] = isSignal;
        if (isSignal)
            silent = std::max(Window(call[1][i]), 0);
    }
    call.carried[0] = silent;
}

// A signal marks the N bars up to it.
void MarkBack(const Call& call)
{
    int marked = 0;
    // Runs backwards, so that a signal is met before the bars it marks. With N = 3 a signal at bar
    // 10 sets marked to 3 and marks 10, 9 and 8. Where signals overlap, the longer remainder
    // counts.
    for (int i = call.count - 1; i >= call.First(); --i) {
        if (IsTrue(call[0][i]))
            marked = std::max(marked, Window(call[1][i]));
        call.out[i] = marked > 0;
        marked = std::max(marked - 1, 0);
    }
}

// Turning points of moves that are larger than a percentage.
struct Turn
{
    // Counted within the stretch, not within the whole series.
    int bar;
    bool isHigh;
};
// A turn is noted only when the value has gone back from its extreme by more than the percentage,
// so it lies before the bar that confirms it. With 10 percent, 100, 120, 107 gives a low at 100,
// confirmed by 120, and a high at 120, confirmed because 107 is below 108. The extreme of the move
// still running is not reported.
std::vector<Turn> FindTurns(const Call& call)
{
    std::vector<Turn> turns;
    const Argument& x = call[0];
    const int first = call.First();
    int highest = first;
    int lowest = first;
    // 0 until the first turn, which may therefore be a high or a low.
    int direction = 0; // of the move that runs
    for (int i = first; i < call.count; ++i) {
        // At least 0.01 percent, also for 0 or a negative P. A missing P comes through std::max
        // unchanged and then confirms no turn at that bar.
        const double reach = std::max(call[1][i], 0.01) / 100;
        if (IsMissing(x[i]))
            continue;
        // The start may lie on a gap; nothing is greater than NaN, so the first real value has to
        // replace it explicitly.
        if (IsMissing(x[highest]) || x[i] > x[highest])
            highest = i;
        if (IsMissing(x[lowest]) || x[i] < x[lowest])
            lowest = i;
        // The distance is taken from the absolute value, so that the threshold lies below a
        // negative high too: -100 with 10 percent gives -110.
        if (direction >= 0 && highest < i && IsAbove(x[highest] - std::fabs(x[highest]) * reach, x[i])) {
            turns.push_back({ highest, true });
            direction = -1;
            // The confirming bar is the first extreme of the new move; older ones belong to the
            // move that ended.
            lowest = i;
            highest = i;
        } else if (direction <= 0 && lowest < i && IsAbove(x[i], x[lowest] + std::fabs(x[lowest]) * reach)) {
            turns.push_back({ lowest, false });
            direction = 1;
            highest = i;
            lowest = i;
        } else if (direction > 0 && highest == i) {
            lowest = i;
        } else if (direction < 0 && lowest == i) {
            highest = i;
        }
    }
    return turns;
}

void TurningPoints(const Call& call)
{
    const int first = call.First();
    // The first value may lie beyond this stretch, and the fill below would then get a reversed
    // range.
    if (first >= call.count)
        return;
    std::fill(call.out + first, call.out + call.count, 0.0);
    for (const Turn& turn : FindTurns(call))
        call.out[turn.bar] = turn.isHigh ? 1 : -1;
}

// Straight lines from turn to turn, the last one to the newest bar.
void ZigZag(const Call& call)
{
    const int first = call.First();
    if (first >= call.count)
        return;
    // The line starts at the first bar, turn or not. Corners must rise strictly, as the division
    // below uses their distance; a turn on the first bar is therefore skipped.
    std::vector<int> corners { first };
    for (const Turn& turn : FindTurns(call)) {
        if (turn.bar > corners.back())
            corners.push_back(turn.bar);
    }
    if (corners.back() < call.count - 1)
        corners.push_back(call.count - 1);
    const Argument& x = call[0];
    call.out[first] = x[first];
    for (size_t corner = 1; corner < corners.size(); ++corner) {
        const int left = corners[corner - 1];
        const int right = corners[corner];
        // From 10 at bar 2 to 16 at bar 5 the bars between get 12 and 14. The left corner was
        // written already, by the leg before or as the first bar.
        for (int i = left + 1; i <= right; ++i)
            call.out[i] = x[left] + (x[right] - x[left]) * (i - left) / (right - left);
    }
}

// The trailing stop that follows a trend faster with each new extreme and turns when it is touched.
void ParabolicStop(const Call& call)
{
    const Argument& high = call[0];
    const Argument& low = call[1];
    const double step = call[3].number / 100;
    const double limit = call[4].number / 100;
    // At least 2, because each bar after the start reads the two bars before it.
    const int window = std::max(Window(call[2].number), 2);
    // References into carried, so that each change is kept for the next stretch.
    double& isRunning = call.carried[0];
    double& isUp = call.carried[1];
    double& stop = call.carried[2];
    double& extreme = call.carried[3];
    double& pace = call.carried[4];
    for (int i = call.First(); i < call.count; ++i) {
        if (isRunning == 0) {
            double highest = high[i];
            double lowest = low[i];
            for (int k = 1; k < window; ++k) {
                highest = std::max(highest, high[i - k]);
                lowest = std::min(lowest, low[i - k]);
            }
            isRunning = 1;
            // The trend at the start goes by the middle of the bar's range now against that of the
            // window's first bar; a tie counts as up.
            isUp = high[i] + low[i] >= high[i - window + 1] + low[i - window + 1];
            stop = isUp != 0 ? lowest : highest;
            extreme = isUp != 0 ? highest : lowest;
            pace = step;
            call.out[i] = stop;
            continue;
        }
        // The stop covers a share of its distance to the extreme: from 10 towards 12 at pace 0.02
        // it moves to 10.04.
        stop += pace * (extreme - stop);
        const bool up = isUp != 0;
        // The stop may not enter the range of the last two bars, or it would be touched without
        // any new movement.
        stop = up ? std::min({ stop, low[i - 1], low[i - 2] }) : std::max({ stop, high[i - 1], high[i - 2] });
        if (up ? low[i] < stop : high[i] > stop) {
            // After a turn the stop jumps to the far end of the move that ended, this bar
            // included, and the pace starts anew.
            stop = up ? std::max(extreme, high[i]) : std::min(extreme, low[i]);
            extreme = up ? low[i] : high[i];
            isUp = !up;
            pace = step;
        } else if (up ? high[i] > extreme : low[i] < extreme) {
            // Only a new extreme raises the pace; without one the stop keeps approaching at the
            // same share.
            extreme = up ? high[i] : low[i];
            pace = std::min(pace + step, limit);
        }
        call.out[i] = stop;
    }
}

int BeginOfStop(std::span<const Argument> arguments)
{
    const int window = arguments[2].isNumber ? std::max(Window(arguments[2].number), 2) : INT_MAX;
    const int begin = BeginOfAll(arguments);
    // With values from bar 0 and N = 4 the stop begins at bar 3. The tests keep the sum from
    // overflowing, and an N that changes from bar to bar gives no value at all.
    return window > INT_MAX / 2 || begin > INT_MAX / 2 ? INT_MAX : begin + window - 1;
}

constexpr std::string_view references = "引用函数";
constexpr std::string_view signals = "信号函数";

// The 3 in looksBackAt is the bits of the first two arguments, whose earlier bars are read. In SAR
// 0b11100 demands plain numbers for N, S and M, which ParabolicStop reads through .number.
constexpr Function functions[] = {
    { "BARSLAST", 1, BarsSinceLast, BeginOfAll, 0, false, true, false, references, "BARSLAST(X)：上一次X成立到当前的周期数" },
    { "BARSSINCE", 1, BarsSinceFirst, BeginOfAll, 0, false, true, false, references, "BARSSINCE(X)：第一次X成立到当前的周期数" },
    { "BARSCOUNT", 1, ValidBars, BeginOfAll, 0, false, false, false, references, "BARSCOUNT(X)：X的有效周期数" },
    { "VALUEWHEN", 2, ValueWhen, BeginOfAll, 0, false, true, false, references, "VALUEWHEN(X,A)：上一次X成立时A的值" },
    { "LASTCOUNT", 1, TrueInARow, BeginOfAll, 0, false, false, false, signals, "LASTCOUNT(X)：X连续成立的周期数" },
    { "CROSS", 2, Cross, BeginOfAll, 3, false, false, false, signals, "CROSS(A,B)：A从下方向上穿过B" },
    { "LONGCROSS", 3, LongCross, BeginOfAll, 3, false, false, false, signals, "LONGCROSS(A,B,N)：A在N周期内都小于B，本周期上穿B" },
    { "FILTER", 2, Filter, BeginOfAll, 0, false, false, false, signals, "FILTER(X,N)：X成立后，其后N周期内的信号不计" },
    { "BACKSET", 2, MarkBack, BeginOfAll, 0, true, false, false, signals, "BACKSET(X,N)：X成立时，将当前及之前共N周期设为1，属于未来数据" },
    { "TURN", 2, TurningPoints, BeginOfAll, 0, true, false, false, signals, "TURN(X,P)：涨跌超过P%的转折点，高点为1，低点为-1，属于未来数据" },
    { "ZIG", 2, ZigZag, BeginOfAll, 0, true, false, false, signals, "ZIG(X,P)：连接涨跌超过P%的转折点，属于未来数据" },
    { "SAR", 5, ParabolicStop, BeginOfStop, 3, false, false, false, references, "SAR(HIGH,LOW,N,S,M)：N周期开始，步长S%，极限M%的抛物转向", 0b11100 },
};

} // namespace

std::span<const Function> SignalFunctions() { return functions; }

std::span<const Function> AllFunctions()
{
    // Built at the first call, which the language makes safe for several threads, and not changed
    // afterwards; pointers into it stay valid.
    static const std::vector<Function> all = [] {
        std::vector<Function> collected;
        for (auto table : { ElementwiseFunctions(), WindowFunctions(), SignalFunctions() })
            collected.insert(collected.end(), table.begin(), table.end());
        return collected;
    }();
    return all;
}

const Function* FindFunction(std::string_view name)
{
    // Goes through the tables in the order they were collected, so the first of two equal names
    // would win.
    for (const Function& function : AllFunctions()) {
        if (function.name == name)
            return &function;
    }
    return nullptr;
}

} // namespace formula
