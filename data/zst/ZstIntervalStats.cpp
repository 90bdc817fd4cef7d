#include "data/zst/ZstIntervalStats.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"

#include <algorithm>
#include <ranges>

namespace
{

TickDirection DirectionOf(const CodeRecord& code, const TickRecord& tick)
{
    constexpr int natureShift = 16;
    const int mark = GetTickMark(&code, std::uint32_t { tick.nature } << natureShift);
    return mark == BoughtTick ? BoughtTick : mark == SoldTick ? SoldTick : NeutralTick;
}

int LastClose(const SessionTable& table) { return table.sessions[std::max(CountSessions(table) - 1, 0)].close; }

} // namespace

int ZstInterval::MinuteOf(const TickRecord& tick) const
{
    constexpr int midnight = 1440;
    return tick.minute + midnight <= LastClose(sessions) ? tick.minute + midnight : tick.minute;
}

bool ZstInterval::Holds(int day, const TickRecord& tick) const
{
    const int minute = MinuteOf(tick);
    return (day != earlierDay || minute >= earlierMinute) && (day != laterDay || minute <= laterMinute);
}

int ZstInterval::WithinHours(int minute) const { return std::max<int>(std::min(minute, LastClose(sessions)), sessions.sessions[0].open); }

int ZstInterval::CountMinutes() const
{
    const auto number = [this](int minute) { return MinuteToTradeIndex(WithinHours(minute), sessions); };
    return (earlierDay - laterDay) * CountTradeMinutes(sessions) + number(laterMinute) - number(earlierMinute) + 1;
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
    if (m_endPrice == 0)
        m_endPrice = m_highPrice = m_lowPrice = price;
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
