/*
 * Draws the closing price of each minute of a day so that the line fits the day's bar.
 * DrawDayPrices sets a point for each minute with volume, and the steps then move these points in
 * place, still in fractions of a tick. A random walk is tilted to meet open and close, its
 * extremes are drawn to the bar's, and it is bowed towards the average price. Rounding comes last
 * and restores an extreme that the line has lost. The line holds references to instrument and bar,
 * so it must not outlive them.
 */
#include "quotehost/DayPrices.h"

#include "quotehost/Futures.h"

#include <algorithm>
#include <cmath>

namespace
{

// A line with one point for each minute with trade.
class CPriceLine
{
public:
    // A bar without volume gives every minute a point. Otherwise at least one minute must have
    // volume, as later steps read the first and the last point unchecked.
    CPriceLine(const Instrument& instrument, const DayBar& bar, std::span<const MinuteBar> minutes) : m_instrument(instrument), m_bar(bar)
    {
        m_points.reserve(minutes.size());
        for (size_t i = 0; i < minutes.size(); ++i)
            if (minutes[i].volume > 0 || bar.volume == 0)
                m_points.push_back({ static_cast<int>(i), minutes[i].volume, 0 });
        m_last = static_cast<int>(m_points.size()) - 1;
        m_minutes = static_cast<int>(minutes.size());
    }

    void Wander(const CMarket& market);
    void ReachExtremes();
    void MeetAverage();
    std::vector<int> OnTicks() const;

private:
    struct Point
    {
        int minute;
        std::uint32_t volume;
        double price;
    };

    // The place counts points, not minutes: with trades only in minutes 0, 5 and 9, place 1 is
    // minute 5.
    Point& At(int place) { return m_points[static_cast<size_t>(place)]; }
    double Range() const { return m_bar.high - m_bar.low; }
    bool IsLimit(int price) const;

    const Instrument& m_instrument;
    const DayBar& m_bar;
    std::vector<Point> m_points;
    int m_last = 0;
    int m_minutes = 0;
};

bool CPriceLine::IsLimit(int price) const
{
    return m_instrument.HasLimits()
        && (price == CMarket::LimitOn(m_instrument, m_bar, true) || price == CMarket::LimitOn(m_instrument, m_bar, false));
}

// From the open to the close: with the market as a whole, and a little on its own.
void CPriceLine::Wander(const CMarket& market)
{
    const auto& it = m_instrument;
    const bool isBroad = (it.IsIndex() && !it.IsExtended()) || it.market == IndexFuturesMarket;
    const double shared = (isBroad ? CMarket::ShapeOfIndexes : it.IsExtended() ? 0 : it.beta) * m_bar.reference;
    // Independent steps add up by the root of their number, hence the division. With 225 minutes
    // and a range of 100, a step of a share is scaled by 0.75 * 100 / 15 = 5.
    const double own = (isBroad ? 0.15 : 0.75) * Range() / std::sqrt(m_minutes);

    // Drawn for every minute, so that the contracts of a product go the same way however much each one trades.
    CChance chance(CChance::Mix(CChance::Mix(it.seed, "walk"), static_cast<std::uint64_t>(m_bar.day)));
    const auto shape = market.ShapeOf(m_bar.day);
    const auto& hours = HoursOf(it);
    double walk = 0;
    int minute = 0;
    for (auto& point : m_points) {
        for (; minute < point.minute; ++minute)
            walk += own * chance.Normal();
        const int onStockClock = it.IsExtended() ? StockHours.Passed(hours.StartOf(minute)) : minute;
        point.price = walk + shared * shape[static_cast<size_t>(onStockClock)];
    }
    // Tilts the walk: the first point moves by start, the last by end, those between by their
    // minute. A single point has a span of 1 instead of 0 and lands on the open.
    const double start = m_bar.open - m_points.front().price, end = m_bar.close - m_points.back().price;
    const double first = m_points.front().minute, span = std::max(1.0, m_points.back().minute - first);
    for (auto& point : m_points)
        point.price += start + (end - start) * (point.minute - first) / span;
}

// The line's own peak and trough are drawn to the high and the low, and their neighbours with them. What then lies beyond
// is mirrored back: only a price limit is a wall that the price stays at.
void CPriceLine::ReachExtremes()
{
    struct Anchor
    {
        int place;
        double shift;
    };
    // Two inner points are needed. The trough is then the first lowest and the peak the last
    // highest, two places even on a flat line, so no anchors coincide and the division below is
    // never by zero.
    if (m_last < 3)
        return;
    std::vector<Anchor> anchors { { 0, 0 }, { m_last, 0 } };
    const auto [trough, peak] = std::ranges::minmax_element(m_points.begin() + 1, m_points.end() - 1, {}, &Point::price);
    for (auto [point, price] : { std::pair { peak, m_bar.high }, { trough, m_bar.low } }) {
        const int place = static_cast<int>(point - m_points.begin());
        // A line beyond the extreme is pulled back, unless that is a price limit, where it is cut
        // off below. A line short of it is pulled out, unless open or close touches it already.
        const bool isPassed = price == m_bar.high ? point->price > price : point->price < price;
        const bool isAtEnd = price == m_bar.open || price == m_bar.close;
        if (!(IsLimit(price) && isPassed) && (isPassed || !isAtEnd))
            anchors.push_back({ place, price - point->price });
    }
    std::ranges::sort(anchors, {}, &Anchor::place);
    for (size_t i = 1; i < anchors.size(); ++i) {
        const Anchor from = anchors[i - 1], to = anchors[i];
        // The shift grows evenly from anchor to anchor. Between a shift of 0 at place 0 and one of
        // 5 at place 10, place 4 moves by 2.
        for (int place = from.place + 1; place <= to.place; ++place)
            At(place).price += from.shift + (to.shift - from.shift) * (place - from.place) / (to.place - from.place);
    }

    const double high = m_bar.high, low = m_bar.low;
    const double backFromHigh = IsLimit(m_bar.high) ? 0 : 1, backFromLow = IsLimit(m_bar.low) ? 0 : 1;
    // With a high of 1050 and a low of 1000, 1056 becomes 1044, or 1050 if the high is a limit.
    // 1110 would mirror to 990 and is held at the low.
    for (auto& point : m_points) {
        if (point.price > high)
            point.price = std::max(low, high - (point.price - high) * backFromHigh);
        else if (point.price < low)
            point.price = std::min(high, low + (low - point.price) * backFromLow);
    }
}

// Bows the line up or down, leaving its ends and its extremes, until the day's trades are worth what its bar says.
void CPriceLine::MeetAverage()
{
    constexpr double MostBow = 0.6; // at 1 it would lie flat against an extreme
    constexpr int MostBows = 4;
    if (m_instrument.IsIndex() || m_instrument.market == IndexFuturesMarket || m_bar.volume == 0 || m_bar.high == m_bar.low)
        return;
    const double high = m_bar.high, low = m_bar.low, fade = m_minutes / 12.0;
    const int first = m_points.front().minute, last = m_points.back().minute;
    // How far a point moves at a bow of 1: nothing at either extreme or at the ends of the day,
    // most in the middle of the range. With a range from 100 to 200, 150 has room 25, and a bow of
    // 0.6 takes it to 165.
    const auto roomOf = [&](const Point& point) {
        const double inside = std::min(point.minute - first, last - point.minute) / fade;
        return (point.price - low) * (high - point.price) / (high - low) * (inside < 1 ? inside : 1);
    };
    double bow = MostBow;
    // Goes on only while the bow was cut to its bound. One that was not cut has closed the gap,
    // because the points' worth grows by exactly bow times room.
    for (int i = 0; i < MostBows && std::fabs(bow) == MostBow; ++i) {
        double missing = m_bar.Average() * m_bar.volume, room = 0;
        for (const auto& point : m_points) {
            missing -= point.price * point.volume;
            room += roomOf(point) * point.volume;
        }
        bow = room > 0 ? std::clamp(missing / room, -MostBow, MostBow) : 0;
        for (auto& point : m_points)
            point.price += bow * roomOf(point);
    }
}

std::vector<int> CPriceLine::OnTicks() const
{
    std::vector<int> prices(static_cast<size_t>(m_minutes));
    for (const auto& point : m_points)
        prices[static_cast<size_t>(point.minute)] = m_instrument.OnTick(point.price);
    // Open and close are set before the search for extremes, as they may be one. If there is only
    // one point, the close stands.
    prices[static_cast<size_t>(m_points.front().minute)] = m_bar.open;
    prices[static_cast<size_t>(m_points.back().minute)] = m_bar.close;

    // With few trades the line may have missed an extreme.
    const auto priceAt = [&](const Point& point) -> int& { return prices[static_cast<size_t>(point.minute)]; };
    for (int extreme : { m_bar.high, m_bar.low }) {
        if (m_last < 3 || std::ranges::find(prices, extreme) != prices.end())
            continue;
        // The point at the opposite extreme is passed over, so that setting the low does not take
        // away the high.
        const int other = m_bar.high + m_bar.low - extreme;
        const auto inner = std::span(m_points).subspan(1, m_points.size() - 2);
        priceAt(*std::ranges::min_element(inner, {},
            [&](const Point& point) { return priceAt(point) == other ? INT32_MAX : std::abs(priceAt(point) - extreme); })) = extreme;
    }

    int before = m_bar.open;
    // Zero marks a minute without trade, which takes the price before it; minutes ahead of the
    // first trade take the open.
    for (int& price : prices)
        before = price = price ? price : before;
    return prices;
}

} // namespace

std::vector<int> DrawDayPrices(const CMarket& market, const Instrument& instrument, const DayBar& bar, std::span<const MinuteBar> minutes)
{
    CPriceLine line(instrument, bar, minutes);
    line.Wander(market);
    line.ReachExtremes();
    // Needs prices between low and high: beyond them the room turns negative and the bow would
    // push the wrong way.
    line.MeetAverage();
    return line.OnTicks();
}
