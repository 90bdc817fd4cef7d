// The patterns, and the tests that find the bar on which each completes.

#include "data/formula/select/Patterns.h"

#include <algorithm>

using namespace candles;

namespace
{

// The members are colour, size and shadow, in this order. The shapes serve as template arguments,
// so they must remain constants.
constexpr Shape Rise { Up }, Fall { Down }, BigRise { Up, Big }, BigFall { Down, Big };
constexpr Shape BigBar { AnyColor, Big }, SmallBar { AnyColor, Small };
constexpr Shape Sword { AnyColor, Small, LongLower }, Bow { AnyColor, Small, LongUpper }, FallingSword { Down, Small, LongLower };
constexpr Shape Dash { Flat, Small, Bare };

// The tests are worked out before this is called, often with a key that may be NoBar. A negative
// bar gives NoBar whatever the test said, so callers needn't check the key themselves unless they
// add to it.
int KeyIf(bool holds, int bar) { return holds && bar >= 0 ? bar : NoBar; }

// ---- Most patterns are one of these

// So many bars in a row, each of a shape or the end of a figure.
template <auto What, int Count = 1>
int Run(const CCandles& bars)
{
    // The result is the last bar of the row; tests that look at the whole row go back from there.
    return bars.Find(What, Count);
}

// A figure whose last bar, or one before it, has a shape.
template <Figure What, Shape Wanted, int Back = 0>
int With(const CCandles& bars)
{
    // Back moves the test, not the result: with 1 the bar before the key must have the shape, and
    // the key is still the end of the figure.
    const int key = bars.Find(What);
    return KeyIf(bars[key - Back].Is(Wanted), key);
}

template <Figure What>
int WithCross(const CCandles& bars)
{
    // The cross must be the bar that ends the figure.
    const int key = bars.Find(What);
    return KeyIf(bars[key].IsCross(), key);
}

// The second test is tried where the first finds nothing.
template <auto First, auto Second>
int Either(const CCandles& bars)
{
    // The order is a preference: a find of the first test wins even if the second would have found
    // a newer bar.
    const int key = First(bars);
    return key != NoBar ? key : Second(bars);
}

// The newest bar of the usual window that ends a figure or has a shape, and passes a check.
template <typename Check>
int FindNewest(const CCandles& bars, Check check)
{
    // Goes from the newest bar back and stops before bar 0, so a check can look at the bar before
    // its own. If the window were 10 and the last bar 50, it would try 50 down to 41.
    for (int bar = bars.Last(); bar > std::max(bars.Last() - UsualWindow, 0); --bar) {
        if (check(bar))
            return bar;
    }
    return NoBar;
}

// ---- Runs of three

template <Figure What>
int ThreeLarge(const CCandles& bars)
{
    const int key = bars.Find(What, 3);
    // Asks that none of the three is small, which is less than asking for three big ones.
    return KeyIf(!bars[key].Is(SmallBar) && !bars[key - 1].Is(SmallBar) && !bars[key - 2].Is(SmallBar), key);
}

int ThreeBigGaps(const CCandles& bars)
{
    // Two gaps lie between three bars, so the bar before the first gap is tested as well.
    const int key = bars.Find(GapDown, 2);
    return KeyIf(bars[key].Is(BigBar) && bars[key - 1].Is(BigBar) && bars[key - 2].Is(BigBar), key);
}

// Taken from top and bottom instead of open and close, so rises and falls are measured alike.
float BodyOf(const Candle& bar) { return bar.Top() - bar.Bottom(); }

template <Shape Each>
int ThreeGrowing(const CCandles& bars)
{
    // Rises must grow by more than a trace, for falls any growth will do. Bodies of 0.10, 0.20 and
    // 0.35 pass; 0.10, 0.20 and 0.20 fail in both cases.
    const float leastGrowth = Each.color == Up ? 0.0001f : 0;
    const int key = bars.Find(Each, 3);
    const auto hasGrown = [&](int bar) { return BodyOf(bars[bar]) > BodyOf(bars[bar - 1]) + leastGrowth; };
    return KeyIf(hasGrown(key) && hasGrown(key - 1), key);
}

template <Shape Each>
int ThreeShrinking(const CCandles& bars)
{
    const int key = bars.Find(Each, 3);
    // Each body must be strictly smaller than the one before: 0.5, 0.3, 0.1 passes, two equal
    // bodies don't.
    return KeyIf(BodyOf(bars[key]) < BodyOf(bars[key - 1]) && BodyOf(bars[key - 1]) < BodyOf(bars[key - 2]), key);
}

template <Color Each>
int ThreeHesitating(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        // Read from the newest bar back: small, big, small, all of one colour.
        return bars[bar].Is({ Each, Small }) && bars[bar - 1].Is({ Each, Big }) && bars[bar - 2].Is({ Each, Small });
    });
}

// Two climbs or slides, and a bar against them that takes it all back.
int TakenBackByFall(const CCandles& bars, bool afterFall)
{
    const int end = bars.Find(Climb, 2);
    // The fall must close below the open of the bar where the two climbs began: if that opened at
    // 10.0, a close of 9.8 takes everything back. NoBar is excluded first, because one is added to
    // it below and the sum could pass for a real bar.
    const bool isTakenBack = end != NoBar && bars[end + 1].Is(Fall) && bars[end - 2].open > bars[end + 1].close;
    return KeyIf(isTakenBack && (!afterFall || bars[end - 3].Is(Fall)), end + 1);
}

int TakenBackByRise(const CCandles& bars, bool afterRise)
{
    const int end = bars.Find(Slide, 2);
    // The mirror image: after two slides a rise must close above the open of the bar where they
    // began.
    const bool isTakenBack = end != NoBar && bars[end + 1].Is(Rise) && bars[end - 2].open < bars[end + 1].close;
    return KeyIf(isTakenBack && (!afterRise || bars[end - 3].Is(Rise)), end + 1);
}

// The names tell the trend, not the last bar. A strike in a rise ends with a fall that takes back
// two climbs, whereas the three methods in a rise end with a rise that takes back two slides and
// follow an earlier rise. For a falling trend it is the other way round.
int RisingStrike(const CCandles& bars) { return TakenBackByFall(bars, false); }
int FallingStrike(const CCandles& bars) { return TakenBackByRise(bars, false); }
int RisingThreeMethods(const CCandles& bars) { return TakenBackByRise(bars, true); }
int FallingThreeMethods(const CCandles& bars) { return TakenBackByFall(bars, true); }

// ---- One figure after another

// The key is the bar on which the first figure ends, or with a shift of 1 the next.
template <Figure First, int Count, Figure Next, int Shift = 0>
int Followed(const CCandles& bars)
{
    const int end = bars.Find(First, Count);
    // The next figure must end on the very next bar: if the first ends on bar 40, Find has to give
    // 41 for the second. The key is then 40, or 41 with a shift of 1.
    return KeyIf(end != NoBar && bars.Find(Next) == end + 1, end + Shift);
}

// A move is met by two steps against it, and sets in again.
template <Figure Move, Figure Against>
int SecondAttack(const CCandles& bars)
{
    constexpr int window = 15;
    const int end = bars.FindFigure(Against, { window, bars.Last(), 2 });
    // Looks for the earlier move from three bars before the end of the counter steps, with the
    // window shortened by the bars already passed. With the last bar at 100 and the end at 95, the
    // search starts at 92 with a window of 10.
    const bool wasMoving = bars.FindFigure(Move, { end - bars.Last() + window, end - 3 }) != NoBar;
    // The move sets in again two bars after the counter steps end, and that bar is the key.
    return KeyIf(end != NoBar && bars.MatchFigure(end + 2, Move) && wasMoving, end + 2);
}

int BigRiseAfterSlides(const CCandles& bars)
{
    const int last = bars.Last();
    // The big rise must be the last bar itself and the slides must end right before it; an older
    // occurrence doesn't count.
    return KeyIf(bars[last].Is(BigRise) && bars.FindFigure(Slide, { UsualWindow, last, 3, false }) == last - 1, last);
}

int ClimbOverSlides(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        // Spans five bars. For bar 50 the two slides end on 48, the climb ends on 50, and its
        // close must exceed the open of 46, where the slides began.
        return bars.MatchFigure(bar, Climb) && bars.FindFigure(Slide, { bar - bars.Last() + UsualWindow, bar - 1, 2 }) == bar - 2
            && bars[bar].close > bars[bar - 4].open;
    });
}

int AnsweredSlide(const CCandles& bars)
{
    const int key = bars.Find(Slide);
    // The key remains the slide, although the big rise on the following bar is required. The slide
    // must also close above the open of two bars earlier.
    return KeyIf(bars.Find(BigRise) == key + 1 && bars[key].close > bars[key - 2].open, key);
}

int SlideAfterSlide(const CCandles& bars)
{
    const int key = bars.Find(Slide);
    // The two slides end three bars apart, with a rise as the first bar after the earlier one.
    return KeyIf(bars.MatchFigure(key - 3, Slide) && bars[key - 2].Is(Rise), key);
}

int ThreeCrowsAtTop(const CCandles& bars)
{
    // The key is the false fall, not the slide that confirms it one bar later.
    return FindNewest(bars, [&](int bar) { return bars.MatchFigure(bar, FalseFall) && bars.MatchFigure(bar + 1, Slide); });
}

int TowerTop(const CCandles& bars)
{
    const int key = bars.Find(Slide, 2);
    // Two climbs must have come before, within the usual window that reaches back from the second
    // slide.
    return KeyIf(bars.FindFigure(Climb, { UsualWindow, key, 2 }) != NoBar, key);
}

int SlideAfterGapUp(const CCandles& bars)
{
    // The first bar of the slide has to close above the top of the bar before it, so the gap is
    // still open when the slide begins.
    return FindNewest(bars, [&](int bar) { return bars.MatchFigure(bar, Slide) && bars[bar - 2].Top() < bars[bar - 1].close; });
}

// ---- Single bars among their neighbours

template <Figure What, Shape Wanted>
int NewestWith(const CCandles& bars)
{
    // With tests the single bar that Find gives and then gives up; this goes on to older bars
    // until one has both the figure and the shape.
    return FindNewest(bars, [&](int bar) { return bars.MatchFigure(bar, What) && bars[bar].Is(Wanted); });
}

// The whole window is searched for a rise inside a fall first, so that is preferred to a newer
// fall inside a fall.
template <Shape Wanted>
constexpr auto InsideFall = Either<NewestWith<RiseInFall, Wanted>, NewestWith<FallInFall, Wanted>>;

int BigRiseFromBelow(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        // The last bar is left out, so at least one bar follows the key. If the small fall opened
        // at 10.0, a big rise that closes at 9.9 counts and one that closes at 10.1 doesn't.
        return bar < bars.Last() && bars[bar].Is(BigRise) && bars[bar - 1].Is({ Down, Small }) && bars[bar].close < bars[bar - 1].open;
    });
}

int BigFallFromAbove(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        // The same with the colours exchanged: the big fall must close above the open of the small
        // rise before it.
        return bar < bars.Last() && bars[bar].Is(BigFall) && bars[bar - 1].Is({ Up, Small }) && bars[bar].close > bars[bar - 1].open;
    });
}

int LastFall(const CCandles& bars)
{
    const int key = bars.Find(GapDown);
    // The bar opens a gap and yet closes above the low of the bar before: with a low of 9.5, a
    // close of 9.6 passes.
    return KeyIf(bars[key].close > bars[key - 1].low, key);
}

int LastRise(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        const Candle before = bars[bar - 1], now = bars[bar];
        // The new rise opens above the last close but fails at the last high. After a close of
        // 10.0 and a high of 10.5, a bar from 10.1 to 10.3 fits.
        return before.Is(Rise) && !before.Is(SmallBar) && now.Is(Rise) && now.open > before.close && now.close < before.high;
    });
}

int BigFallAfterDrift(const CCandles& bars)
{
    constexpr int driftBars = 6;
    const int key = bars.Find(BigFall);
    // One fall undoes the drift: it must close below the body of the bar six bars earlier, say at
    // 9.8 if that body ended at 10.0.
    return KeyIf(bars[key - driftBars].Bottom() > bars[key].close, key);
}

int AbandonedCross(const CCandles& bars)
{
    const int key = bars.Find(GapUp);
    const Candle star = bars[key + 1];
    return KeyIf(bars.Find(GapDown) == key + 2 && star.Is(SmallBar) && (star.HasBothShadows() || star.CandleShadow() == Bare), key);
}

int AbandonedBow(const CCandles& bars)
{
    const int key = bars.Find(SmallAfterGap);
    // The key is the bow itself, though it takes a lower close on the next bar to confirm it.
    return KeyIf(bars[key].Is({ Up, Small, LongUpper }) && bars[key + 1].close < bars[key].close, key);
}

int AbandonedHangingMan(const CCandles& bars)
{
    const int key = bars.Find(FallingSword);
    const Candle before = bars[key - 1], after = bars[key + 1];
    // The hanging bar stands clear of both neighbours. If it closes at 10.4, the rise before must
    // close lower and the fall after must open lower, as at 10.0 and 10.2.
    return KeyIf(before.Is(Rise) && after.Is(Fall) && before.close < bars[key].close && after.open < bars[key].close, key);
}

int LoneFallAtTop(const CCandles& bars)
{
    constexpr float mostTakenBack = 0.2f;
    return FindNewest(bars, [&](int bar) {
        const Candle before = bars[bar - 2], lone = bars[bar - 1], after = bars[bar];
        // If the rise before ran from 10 to 11, the lone fall must open above 11 and close above
        // 10.8, giving back less than a fifth of that body. The rise after it has to close below
        // the lone bar's close. The key is that third bar.
        return lone.Is(BigFall) && before.Is(Rise) && after.Is(Rise) && lone.open > before.close
            && lone.close > before.close - mostTakenBack * BodyOf(before) && lone.close > after.close;
    });
}

int LoneRiseAtTop(const CCandles& bars)
{
    return FindNewest(bars, [&](int bar) {
        const Candle before = bars[bar - 2], lone = bars[bar - 1], after = bars[bar];
        // Both neighbours must lie wholly below the open of the lone rise; the one after it may
        // have any colour.
        return lone.Is(BigRise) && before.Is(Rise) && before.Top() < lone.open && after.Top() < lone.open;
    });
}

// ---- Gaps down

int GapOutOfRange(const CCandles& bars)
{
    const int key = bars.Find(GapDown);
    return KeyIf(bars.Find(BigFall) < key - 1, key);
}

int GapBetweenSlides(const CCandles& bars)
{
    const auto slides = [&](int bar) {
        const Candle before = bars[bar - 1], now = bars[bar];
        // A bar slides if it opens within the body of the fall before and closes below it: after
        // 10.0 to 9.5, a bar from 9.7 to 9.3 does.
        return before.close < now.open && now.open < before.open && now.close < before.close;
    };
    const int gap = bars.Find(GapDown);
    // One slide ends right before the gap and another right after it, so the key is one bar beyond
    // the gap. NoBar is excluded before anything is added to it.
    return KeyIf(gap != NoBar && slides(gap - 1) && slides(gap + 1), gap + 1);
}

int DivingCrosses(const CCandles& bars)
{
    const auto dives = [&](int bar) {
        // The top of the small bar lies below the bottom of the bar before, so the two don't
        // touch.
        return bars[bar - 1].Bottom() > bars[bar].Top() && bars[bar].Is(SmallBar) && bars[bar].HasBothShadows();
    };
    // Two such crosses in a row, the second also below the first, and the key is the second.
    return FindNewest(bars, [&](int bar) { return dives(bar) && dives(bar - 1); });
}

// ---- The table. Scheme files know a pattern by its row.

constexpr Pattern lowBuys[] = {
    { 4, "低档多条并列阳线", LowLevel, Run<TwinRises, 2> },
    { 5, "低档多条并列阴线", LowLevel, Run<TwinFalls, 2> },
    { 6, "低档横盘中剑形线", LowAndSideways, Run<Sword> },
    { 7, "低档横盘中弓形线", LowAndSideways, Run<Bow> },
    { 8, "低档横盘下跳大阳线", LowAndSideways, BigRiseFromBelow },
    { 9, "低档横盘上跳大阴线", LowAndSideways, BigFallFromAbove },
    { 10, "低档横盘末期弓形线", EndOfLowRange, Run<Bow> },
    { 11, "低档横盘该期剑形线", EndOfLowRange, Run<Sword> },
    { 12, "低档横盘末大阳突破", EndOfLowRange, Run<BigRise> },
    { 13, "小幅盘落后大阳向上", LowAndSinking, BigRiseAfterSlides },
    { 14, "低档横盘末期红三兵", LowAndSideways, Run<Shape { Up, Small }, 3> },
    { 16, "低档急跌三大阴", LowAndPlunging, ThreeLarge<Slide> },
    { 17, "三空阴线", LowAndPlunging, ThreeBigGaps },
    { 18, "低档急跌下跳十字星", LowAndPlunging, WithCross<GapDown> },
    { 19, "低档急跌下跳剑形线", LowAndPlunging, With<GapDown, Sword> },
    { 20, "低档急跌下跳弓形线", LowAndPlunging, With<GapDown, Bow> },
    { 21, "低档急跌后尽头阴线", LowAndPlunging, LastFall },
    { 22, "低档急跌后独阳线", LowAndPlunging, With<Thrust, BigBar> },
    { 23, "低档急跌后独阴线", LowAndPlunging, With<Slide, BigBar> },
    { 24, "低档急跌后阳包阴", LowAndPlunging, Run<RiseAroundFall> },
    { 25, "低档急跌后包容阴线", LowAndPlunging, Run<FallAroundRise> },
    { 26, "低档急跌后阴孕阳", LowAndPlunging, Run<RiseInFall> },
    { 27, "低档急跌后阴孕阴", LowAndPlunging, Run<FallInFall> },
    { 28, "低档急跌阴孕十字星", LowAndPlunging, Run<CrossInFall> },
    { 29, "低档急跌阴孕弓形线", LowAndPlunging, InsideFall<Bow> },
    { 30, "低档急跌阴孕剑形线", LowAndPlunging, InsideFall<Sword> },
    { 31, "低档急跌后切入线", LowAndPlunging, Run<Piercing> },
    { 32, "低档急跌后阴夹阳", LowAndPlunging, Run<RiseBetweenFalls> },
    { 33, "低档急跌后上拉线", LowAndPlunging, With<PullUp, BigBar, 1> },
    { 34, "低档急跌连拉剑形线", LowAndPlunging, Run<FallingSword, 2> },
    { 35, "低档二次狙击性阳线", LowLevel, SecondAttack<Slide, Climb> },
};

// The numbers run on from table to table with holes, as from 51 to 53. CPatternSelector keeps them
// in its cache and compares them in GetPatternHits, so a number that is given to another pattern
// would turn kept results into wrong hits.
constexpr Pattern highBuys[] = {
    { 38, "上档盘整后大阳突破", HighLevel, With<GapUp, BigBar> },
    { 39, "跳高一字线后不补缺", HighLevel, With<GapUp, Dash> },
    { 40, "二次高开阳线", HighLevel, Run<GapUp, 2> },
    { 41, "跳空攀援线", HighLevel, Followed<GapUp, 1, Climb> },
    { 42, "渐大三连阳", Rising, ThreeGrowing<Rise> },
    { 43, "上升中跳高十字星", Rising, WithCross<GapUp> },
    { 44, "上升中跳高剑形线", Rising, With<GapUp, Sword> },
    { 45, "上升中跳高弓形线", Rising, With<GapUp, Bow> },
    { 46, "上升中小压迫线", Rising, With<Pressure, SmallBar> },
    { 47, "上升中伪阴线", Rising, Run<FalseFall> },
    { 48, "上升中阳包阴", Rising, Run<RiseAroundFall> },
    { 49, "上升中归顺线", Rising, Run<Submission> },
    { 50, "上升中上拉线", Rising, Run<PullUp> },
    { 51, "上升中阳孕阴", Rising, Run<FallInRise> },
    { 53, "上升中切入线", Rising, Run<Piercing> },
    { 54, "上升中阳孕阳", Rising, Run<RiseInRise> },
    { 55, "上升中并阳线", Rising, Run<TwinRises> },
    { 56, "上升中滑行线", Rising, Run<Slide> },
    { 57, "上升三连击", Rising, RisingStrike },
    { 58, "上升三法", Rising, RisingThreeMethods },
    { 59, "上升跳空三法", Rising, Followed<Climb, 2, DragDown, 1> },
    { 60, "超越覆盖压迫线", Rising, ClimbOverSlides },
    { 61, "上升中途受阻红三兵", Rising, ThreeShrinking<Rise> },
    { 62, "上升中途思考红三兵", Rising, ThreeHesitating<Up> },
    { 63, "上升中途阴夹阳", Rising, Run<RiseBetweenFalls> },
    { 64, "上升中途阳包阳", Rising, Run<RiseAroundRise> },
    { 65, "上升中途伪阳线", Rising, Run<FalseRise> },
};

// The third column is part of the pattern. Rows 79 and 81 share the same test of two slides and
// differ just in where prices must stand.
constexpr Pattern highSales[] = {
    { 68, "高档多条并列阳线", HighLevel, Run<TwinRises, 2> },
    { 69, "高档多根并列阴线", HighLevel, Run<TwinFalls, 2> },
    { 70, "反击滑行线", HighLevel, AnsweredSlide },
    { 71, "高档横盘上跳大阴线", HighLevel, BigFallFromAbove },
    { 72, "高档横盘中弓形线", HighLevel, Run<Bow> },
    { 73, "高档横盘中剑形线", HighLevel, Run<Sword> },
    { 74, "滑行线接滑行线", HighLevel, SlideAfterSlide },
    { 75, "见顶三鸦", HighLevel, ThreeCrowsAtTop },
    { 77, "高档盘整末剑形线", EndOfHighRange, Run<Sword> },
    { 78, "高档盘整末大阴", EndOfHighRange, Run<BigFall> },
    { 79, "高档盘整末黑三兵", EndOfHighRange, Run<Slide, 2> },
    { 80, "小幅盘升后大阴", HighLevel, BigFallAfterDrift },
    { 81, "暴跌三鸦", HighLevel, Run<Slide, 2> },
    { 82, "炮楼顶", HighLevel, TowerTop },
    { 84, "高档急升三大阳", HighAndSoaring, ThreeLarge<Climb> },
    { 85, "三空阳线", HighAndSoaring, Run<GapUp, 3> },
    { 86, "高档弃十字星", HighLevel, AbandonedCross },
    { 87, "高档弃弓形线", HighLevel, AbandonedBow },
    { 88, "高档弃吊劲线", HighAndSoaring, AbandonedHangingMan },
    { 89, "高档尽头阳线", HighLevel, LastRise },
    { 90, "绝顶独阴线", HighLevel, LoneFallAtTop },
    { 91, "绝顶独阳线", HighLevel, LoneRiseAtTop },
    { 92, "高档跳空滑行线", HighLevel, SlideAfterGapUp },
    { 93, "高档阴包阳", HighLevel, Run<FallAroundRise> },
    { 94, "高档最后包容阳线", HighLevel, Run<RiseAroundFall> },
    { 95, "高档阴包阴", HighLevel, Run<FallAroundFall> },
    { 96, "高档阴包剑形线", HighLevel, Either<With<FallAroundFall, Sword, 1>, With<FallAroundRise, Sword, 1>> },
    { 97, "高档阳孕阴", HighLevel, Run<FallInRise> },
    { 98, "高档阳孕阳", HighLevel, Run<RiseInRise> },
    { 99, "高档阳孕十字星", HighLevel, Run<CrossInRise> },
    { 100, "高档阳孕吊颈线", HighLevel, With<FallInRise, Shape { .shadow = LongLower }> },
    { 101, "高档覆盖线", HighLevel, Run<DarkCloud> },
    { 102, "高档阳夹阴", HighLevel, Run<RiseBetweenFalls> },
    { 103, "高档下拖线", HighLevel, Run<DragDown> },
    { 104, "高档二次狙击阴线", HighLevel, SecondAttack<Climb, Slide> },
};

// Some tests of the buying tables return here as sales: a rise inside a fall is row 26 after a
// plunge and row 121 in a falling trend. In row 129 the key is the gap, while its counterpart 59
// takes the bar after the climbs.
constexpr Pattern lowSales[] = {
    { 108, "下档盘整大阴突破", LowAndSideways, GapOutOfRange },
    { 109, "跳水一字线后不补缺", Falling, With<GapDown, Dash> },
    { 110, "二次跳空阴线", Falling, Run<GapDown, 2> },
    { 111, "跳空滑行线", Falling, GapBetweenSlides },
    { 112, "渐大三连阴", Falling, ThreeGrowing<Fall> },
    { 113, "下跌中跳水十字星", Falling, DivingCrosses },
    { 114, "下跌中跳水弓形线", Falling, With<GapDown, Shape { .shadow = UpperDominant }> },
    { 115, "下跌中跳水剑形线", Falling, With<GapDown, Shape { .shadow = LongLower }> },
    { 116, "下跌中小奉承线", Falling, Run<Flattery> },
    { 117, "下跌中伪阳线", Falling, Run<FalseRise> },
    { 118, "下跌中阴包阳", Falling, Run<FallAroundRise> },
    { 119, "下跌中反叛线", Falling, Run<Rebellion> },
    { 120, "下跌中下拖线", Falling, Run<DragDown> },
    { 121, "下跌中阴孕阳", Falling, Run<RiseInFall> },
    { 122, "下跌中覆盖线", Falling, Run<DarkCloud> },
    { 123, "下跌中阴孕阴", Falling, Run<FallInFall> },
    { 124, "下跌中并阳线", Falling, Run<TwinRises> },
    { 125, "下跌中并阴线", Falling, Run<TwinFalls> },
    { 126, "下跌中攀援线", Falling, Run<Climb> },
    { 127, "下降三连击", Falling, FallingStrike },
    { 128, "下降三法", Falling, FallingThreeMethods },
    { 129, "下降跳空三法", Falling, Followed<GapDown, 1, PullUp> },
    { 130, "超越切入奉承线", Falling, Either<Run<Piercing>, Run<Flattery>> },
    { 131, "下跌中受阻黑三兵", Falling, ThreeShrinking<Fall> },
    { 132, "下跌中思考黑三兵", Falling, ThreeHesitating<Down> },
    { 133, "下跌中阳夹阴", Falling, Run<FallBetweenRises> },
    { 134, "下跌中阴包阴", Falling, Run<FallAroundFall> },
    { 135, "下跌中伪阴线", Falling, Run<FalseFall> },
};

} // namespace

std::span<const Pattern> GetPatterns(int group)
{
    // The position is the group number, so the order of the four tables is fixed for callers.
    constexpr std::span<const Pattern> groups[PatternGroups] = { lowBuys, highBuys, highSales, lowSales };
    // A group outside the range gives an empty span, over which a loop simply does nothing.
    return group >= 0 && group < PatternGroups ? groups[group] : std::span<const Pattern>();
}
