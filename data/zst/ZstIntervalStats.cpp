/*
 * Counts what was traded in an interval of the chart from pages of ticks, and finds out which
 * minutes that interval covers. Count reads a page backwards and passes the ticks the interval
 * holds on to TakePrice and TakeBigOrder. The totals grow from call to call, so a new interval
 * needs a new ZstIntervalStats.
 */
#include "data/zst/ZstIntervalStats.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/SessionMinute.h"

#include <algorithm>
#include <ranges>

namespace
{

TickDirection DirectionOf(const CodeRecord& code, const TickRecord& tick)
{
    constexpr int natureShift = 16;
    // GetTickMark gets the nature in the upper 16 bits; it is widened first so that the shift
    // loses nothing.
    const int mark = GetTickMark(&code, std::uint32_t { tick.nature } << natureShift);
    return mark == BoughtTick ? BoughtTick : mark == SoldTick ? SoldTick : NeutralTick;
}

std::span<const Session> SessionsOf(const SessionTable& table)
{
    // At least one session is given even where the table counts none, so that back() has something
    // to return.
    return std::span(table.sessions).first(static_cast<size_t>(std::max(CountSessions(table), 1)));
}

int LastClose(const SessionTable& table) { return SessionsOf(table).back().close; }

} // namespace

size_t CountEarlierTicks(std::span<const TickRecord> page, std::span<const TickRecord> overlap)
{
    const auto isSame = [](const TickRecord& a, const TickRecord& b) {
        return a.minute == b.minute && a.price == b.price && a.volume == b.volume;
    };
    // The last match counts. In a page of 5 ticks whose last 2 are the overlap, it begins at 3, so
    // 3 are earlier. Without a match as many ticks as the overlap has are taken off the end: 100
    // less 20 leaves 80.
    const auto held = std::ranges::find_end(page, overlap, isSame);
    return held.empty() ? page.size() - std::min(overlap.size(), page.size()) : static_cast<size_t>(held.begin() - page.begin());
}

bool ZstInterval::Holds(int day, const TickRecord& tick) const
{
    const int minute = ToSessionMinute(tick.minute, sessions);
    // The minutes limit the two end days alone; days between them count whole. Where both ends lie
    // on one day, both limits hold.
    return (day != earlierDay || minute >= earlierMinute) && (day != laterDay || minute <= laterMinute);
}

int ZstInterval::GetStartMinute() const
{
    // A start in a break moves on to the next opening: with sessions 570 to 690 and 780 to 900,
    // 700 becomes 780.
    for (const Session& session : SessionsOf(sessions)) {
        if (earlierMinute <= session.close)
            return std::max<int>(earlierMinute, session.open);
    }
    return LastClose(sessions);
}

int ZstInterval::GetEndMinute() const
{
    // From the last session back, an end in a break falls to the close before it: 700 becomes 690.
    for (const Session& session : SessionsOf(sessions) | std::views::reverse) {
        if (laterMinute >= session.open)
            return std::min<int>(laterMinute, session.close);
    }
    return sessions.sessions[0].open;
}

int ZstInterval::CountMinutes() const
{
    const auto number = [this](int minute) { return MinuteToTradeIndex(minute, sessions); };
    // Days count back, so the earlier one has the larger number. From index 230 two days ago to
    // index 10 today, at 240 minutes a day: 480 + 10 - 230 + 1 = 261.
    return (earlierDay - laterDay) * CountTradeMinutes(sessions) + number(GetEndMinute()) - number(GetStartMinute()) + 1;
}

void ZstIntervalStats::Count(const CodeRecord& code, const ZstInterval& interval, int day, std::span<const TickRecord> ticks, int threshold)
{
    const bool isIndex = IsIndexRecord(&code); // nobody buys or sells one
    for (const TickRecord& tick : ticks | std::views::reverse) {
        if (!interval.Holds(day, tick))
            continue;
        const TickDirection direction = isIndex ? NeutralTick : DirectionOf(code, tick);
        ++m_tradeCount;
        m_volume += tick.volume;
        m_outerVolume += direction == BoughtTick ? tick.volume : 0;
        m_innerVolume += direction == SoldTick ? tick.volume : 0;
        if (tick.price > 0)
            TakePrice(tick.price, tick.volume, direction);
        if (!isIndex && tick.volume >= threshold)
            TakeBigOrder({ interval.dates[static_cast<size_t>(day)], tick.minute, tick.price, tick.volume, direction });
    }
}

void ZstIntervalStats::TakePrice(int price, int volume, TickDirection direction)
{
    // The first price to come is the newest, hence the end price. 0 can mark that none has come,
    // as Count passes on prices above 0 alone.
    if (m_endPrice == 0)
        m_endPrice = m_highPrice = m_lowPrice = price;
    // Overwritten by each earlier tick, so the oldest one stays.
    m_startPrice = price;
    m_highPrice = std::max(m_highPrice, price);
    m_lowPrice = std::min(m_lowPrice, price);
    m_amount += static_cast<double>(price) * volume;
    if (volume <= 0)
        return;
    Level& level = m_priceLevels[price];
    level.volume += volume;
    level.bought += direction == BoughtTick ? volume : 0;
    level.sold += direction == SoldTick ? volume : 0;
}

void ZstIntervalStats::TakeBigOrder(const ZstBigOrder& order)
{
    m_bigOrders.push_back(order);
    ++m_bigCount;
    m_bigVolume += order.volume;
    if (order.direction == BoughtTick) {
        ++m_bigBuyCount;
        m_bigBuyVolume += order.volume;
    } else if (order.direction == SoldTick) {
        ++m_bigSellCount;
        m_bigSellVolume += order.volume;
    }
}
