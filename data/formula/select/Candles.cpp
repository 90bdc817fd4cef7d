/*
 * Sorts candlestick bars into colours, body sizes and shadow kinds, and recognises figures by how
 * the bodies of two or three neighbouring bars lie to each other. CCandles turns a bar number into
 * a Candle, which works out its shape afresh at each question. MatchFigure compares such candles,
 * and both searches pass a test for one bar to Scan, which does the counting. A bar outside the
 * span becomes a candle of NaN prices, so the tests need few range checks of their own.
 */
#include "data/formula/select/Candles.h"

#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace candles
{
namespace
{

constexpr float least = 0.0001f;

// Absorbs float rounding, so that two prices written alike count as one. NaN is level with
// nothing.
bool IsLevel(float a, float b)
{
    constexpr float tolerance = 0.00001f;
    return std::abs(a - b) < tolerance;
}

// Strict, and by more than rounding: 10.01 exceeds 10.00, but equal prices don't exceed each
// other, and NaN on either side gives false.
bool Exceeds(float a, float b) { return a > b && !IsLevel(a, b); }
bool IsBetween(float low, float value, float high) { return Exceeds(value, low) && Exceeds(high, value); }
bool Holds(const Candle& outer, const Candle& inner)
{
    // Both ends need a real gap. A body of 10.00 to 10.50 holds one of 10.10 to 10.40, but not one
    // of 10.10 to 10.50, as the tops are level. Shadows play no part.
    return outer.Top() - inner.Top() >= least && inner.Bottom() - outer.Bottom() >= least;
}

bool AreTwins(const Candle& a, const Candle& b)
{
    // Bodies of 10.0 to 10.5 and 10.1 to 10.5 are twins: the opens differ by 0.1, less than 0.6 *
    // 0.4 = 0.24, and the ratio 0.5 / 0.4 = 1.25 is below 1.3. The division needs a later body
    // above zero, which the callers ensure by asking for Up or Down first.
    constexpr float mostShift = 0.6f, leastRatio = 0.7f, mostRatio = 1.3f;
    const float bodyA = a.Top() - a.Bottom(), bodyB = b.Top() - b.Bottom();
    const float shift = mostShift * std::min(bodyA, bodyB);
    return std::abs(a.open - b.open) < shift && std::abs(a.close - b.close) < shift && bodyA / bodyB > leastRatio
        && bodyA / bodyB < mostRatio;
}

template <typename Matches>
int Scan(Search search, Matches matches)
{
    int newest = NoBar, found = 0;
    // With end 10 and window 5 this tries bars 10 to 6; with end 3 it stops after bar 1, as bar 0
    // has none before it.
    for (int bar = search.end; bar > std::max(search.end - search.window, 0); --bar) {
        if (!matches(bar)) {
            found = search.isConsecutive ? 0 : found;
            continue;
        }
        // A count that starts anew also moves the result. With count 2 and matches at 10, 8 and 7,
        // a consecutive search returns 8, the other kind 10. A count of 0 is never met and gives
        // NoBar.
        if (found++ == 0)
            newest = bar;
        if (found == search.count)
            return newest;
    }
    return NoBar;
}

} // namespace

// ---- One bar

float Candle::Top() const { return std::max(open, close); }
float Candle::Bottom() const { return std::min(open, close); }

Color Candle::CandleColor() const { return std::abs(close - open) < least ? Flat : close > open ? Up : Down; }

Body Candle::CandleBody() const
{
    // The size is a share of the close: from 9.5 to 10 is 0.05 and Medium, from 9.1 to 10 is 0.09
    // and Big. Exactly 0.02 or 0.08 is still Medium.
    constexpr float leastMedium = 0.02f, mostMedium = 0.08f;
    const float size = std::abs(close - open) / close;
    return size > mostMedium ? Big : size < leastMedium ? Small : Medium;
}

Shadow Candle::CandleShadow() const
{
    constexpr float longRatio = 3, leastOutdone = 0.1f;
    const float body = Top() - Bottom();
    // Shadows are measured in bodies, so that bars of different price levels compare. Without a
    // body, any shadow counts as infinitely long.
    const auto inBodies = [body](float length) {
        return length <= 0 ? 0 : body > 0 ? length / body : std::numeric_limits<float>::infinity();
    };
    const float upper = inBodies(high - Top()), lower = inBodies(Bottom() - low);
    if (!IsGiven(upper))
        return IsGiven(lower) ? LowerOnly : Bare;
    if (!IsGiven(lower))
        return UpperOnly;
    // Two infinite ratios differ by NaN, which is never below the limit; only the plain comparison
    // finds them equal.
    if (upper == lower || std::abs(upper - lower) < least)
        return EqualShadows;
    // With a body of 0.1, shadows of 0.4 above and 0.1 below give 4 and 1, hence LongUpper. With
    // 0.2 below they give 4 and 2, and the bar falls through to UpperDominant.
    if (upper > longRatio && upper / lower > longRatio)
        return LongUpper;
    if (lower > longRatio && lower / upper > longRatio)
        return LongLower;
    return upper > lower && lower > leastOutdone ? UpperDominant : OtherShadows;
}

bool Candle::Is(Shape shape) const
{
    // The NaN test is needed, since a bar that isn't there would otherwise pass for Down and
    // Medium. A field left at its zero value matches everything.
    return !std::isnan(close) && (!shape.color || shape.color == CandleColor()) && (!shape.body || shape.body == CandleBody())
        && (!shape.shadow || shape.shadow == CandleShadow());
}

bool Candle::HasBothShadows() const
{
    const Shadow shadow = CandleShadow();
    return shadow != Bare && shadow != LowerOnly && shadow != UpperOnly;
}

// ---- Several

Candle CCandles::operator[](int bar) const
{
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    if (bar < 0 || bar > Last())
        return { none, none, none, none };
    return { m_bars[bar].open, m_bars[bar].high, m_bars[bar].low, m_bars[bar].close };
}

bool CCandles::MatchFigure(int bar, Figure figure) const
{
    if (bar < 1 || bar > Last())
        return false;
    // At bar 1 the first of the three doesn't exist; the figures of three bars then fail in
    // first.Is.
    const Candle first = (*this)[bar - 2], before = (*this)[bar - 1], now = (*this)[bar];
    const auto are = [&](Color earlier, Color later) { return before.Is({ earlier }) && now.Is({ later }); };
    const auto isNoneSmall = [&] { return first.CandleBody() != Small && before.CandleBody() != Small && now.CandleBody() != Small; };
    switch (figure) {
    case Climb: return are(Up, Up) && IsBetween(before.open, now.open, before.close) && Exceeds(now.close, before.close);
    case Slide: return are(Down, Down) && IsBetween(before.close, now.open, before.open) && Exceeds(before.close, now.close);
    case GapUp: return !before.Is({ Down }) && !now.Is({ Down }) && Exceeds(now.open, before.close);
    case GapDown: return !before.Is({ Up }) && !now.Is({ Up }) && Exceeds(before.close, now.open);
    case Pressure: return are(Up, Down) && Exceeds(now.open, before.open);
    case Flattery: return are(Down, Up) && before.CandleBody() == Big && Exceeds(before.close, now.close);
    case SmallAfterGap:
        return now.CandleBody() == Small
            && ((are(Up, Up) && Exceeds(now.open, before.close)) || (are(Down, Down) && Exceeds(before.close, now.open)));
    case DarkCloud:
        return are(Up, Down) && before.CandleBody() == Big && Exceeds(now.open, before.close)
            && IsBetween(before.open, now.close, before.close);
    // The same as Thrust but for the size of the fall, so each Piercing is a Thrust too.
    case Piercing: return before.CandleBody() == Big && MatchFigure(bar, Thrust);
    case PullUp: return are(Down, Up) && Exceeds(now.close, before.open) && IsBetween(before.close, now.open, before.open);
    case DragDown: return are(Up, Down) && IsBetween(before.open, now.open, before.close);
    case Submission: return are(Down, Up) && IsLevel(now.open, before.open);
    case Rebellion: return are(Up, Down) && IsLevel(now.open, before.open);
    case FalseRise: return are(Up, Up) && Exceeds(before.close, now.close) && Exceeds(before.open, now.open);
    case FalseFall: return are(Down, Down) && Exceeds(now.close, before.close) && Exceeds(now.open, before.open);
    case TwinRises: return are(Up, Up) && AreTwins(before, now);
    case TwinFalls: return are(Down, Down) && AreTwins(before, now);
    case RiseAroundRise: return are(Up, Up) && Holds(now, before);
    case RiseAroundFall: return are(Down, Up) && Holds(now, before);
    case FallAroundRise: return are(Up, Down) && Holds(now, before);
    case FallAroundFall: return are(Down, Down) && Holds(now, before);
    case RiseInRise: return are(Up, Up) && Holds(before, now);
    case FallInRise: return are(Up, Down) && Holds(before, now);
    case CrossInRise: return before.Is({ Up }) && now.IsCross() && Holds(before, now);
    case RiseInFall: return are(Down, Up) && Holds(before, now);
    case FallInFall: return are(Down, Down) && Holds(before, now);
    case CrossInFall: return before.Is({ Down }) && now.IsCross() && Holds(before, now);
    case RiseBetweenFalls:
        // The first close must lie within the middle body: a fall to 10.0, then a rise from 9.8 to
        // 10.3, fits. Of the last bar only colour and size count, not its place.
        return first.Is({ Down }) && are(Up, Down) && isNoneSmall() && before.open < first.close && first.close <= before.close;
    case FallBetweenRises:
        return first.Is({ Up }) && are(Down, Up) && isNoneSmall() && before.close < first.close && first.close <= before.open;
    case Thrust: return are(Down, Up) && IsBetween(before.close, now.close, before.open) && Exceeds(before.close, now.open);
    }
    // Numbers without a figure, such as 14, end here.
    return false;
}

int CCandles::FindCandles(Shape shape, Search search) const
{
    return Scan(search, [&](int bar) { return (*this)[bar].Is(shape); });
}

int CCandles::FindFigure(Figure figure, Search search) const
{
    return Scan(search, [&](int bar) { return MatchFigure(bar, figure); });
}

} // namespace candles
