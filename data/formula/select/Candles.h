#pragma once

// The words in which candlestick patterns are told: the shape of one bar, figures of two, and searches for them.

#include "data/records/HistoryRecords.h"

#include <span>

namespace candles
{

enum Color { AnyColor, Up, Down, Flat };
enum Body { AnyBody, Small, Medium, Big };
enum Shadow { AnyShadow, Bare, LowerOnly, UpperOnly, LongUpper, LongLower, UpperDominant, OtherShadows, EqualShadows };

struct Shape
{
    Color color = AnyColor;
    Body body = AnyBody;
    Shadow shadow = AnyShadow;
};

// Of a bar and the one before it.
enum Figure {
    Climb = 1,         // a rise that opens inside a rise, and closes above it
    Slide = 2,         // the same of falls
    GapUp = 3,         // neither falls
    GapDown = 4,       // neither rises
    Pressure = 5,      // a fall that opens above the open of a rise
    Flattery = 6,      // a rise that closes below a big fall
    SmallAfterGap = 7, // all three in one direction
    DarkCloud = 8,     // a fall from above a big rise into it
    Piercing = 9,      // a rise from below a big fall into it
    PullUp = 10,       // a rise from inside a fall to above it
    DragDown = 11,     // a fall that opens inside a rise
    Submission = 12,   // a rise that opens where a fall did
    Rebellion = 13,    // a fall that opens where a rise did
    FalseRise = 15,    // a rise that lies lower than a rise
    FalseFall = 16,    // a fall that lies higher than a fall
    TwinRises = 18,    // side by side, of about one size
    TwinFalls = 19,
    RiseAroundRise = 21, // the later body engulfs the earlier
    RiseAroundFall = 22,
    FallAroundRise = 24,
    FallAroundFall = 25,
    RiseInRise = 28, // the later body lies inside the earlier
    FallInRise = 29,
    CrossInRise = 30,
    RiseInFall = 31,
    FallInFall = 32,
    CrossInFall = 33,
    RiseBetweenFalls = 35, // of three bars
    FallBetweenRises = 36,
    Thrust = 38, // a rise from below a fall into it
};

struct Candle
{
    float open, high, low, close;

    float Top() const; // of the body
    float Bottom() const;
    Color CandleColor() const;
    Body CandleBody() const;
    Shadow CandleShadow() const;

    bool Is(Shape shape) const;
    bool HasBothShadows() const;
    bool IsCross() const { return Is({ Flat }) && HasBothShadows(); }
};

constexpr int NoBar = -1;
constexpr int UsualWindow = 5;

// A search goes backwards from "end" and never reaches the first bar. It returns the newest of the bars that it counted, or NoBar.
struct Search
{
    int window = UsualWindow;
    int end = 0;
    int count = 1;
    bool isConsecutive = true;
};

// Bars, oldest first, up to the one that is judged.
class CCandles
{
public:
    explicit CCandles(std::span<const DayRecord> bars) : m_bars(bars) {}

    int Last() const { return static_cast<int>(m_bars.size()) - 1; }
    Candle operator[](int bar) const; // one that isn't there has no shape, and no comparison with its prices holds

    bool MatchFigure(int bar, Figure figure) const;
    int FindCandles(Shape shape, Search search) const;
    int FindFigure(Figure figure, Search search) const;

    // In the usual window up to the last bar.
    int Find(Shape shape, int count = 1) const { return FindCandles(shape, { UsualWindow, Last(), count }); }
    int Find(Figure figure, int count = 1) const { return FindFigure(figure, { UsualWindow, Last(), count }); }

private:
    std::span<const DayRecord> m_bars;
};

} // namespace candles
