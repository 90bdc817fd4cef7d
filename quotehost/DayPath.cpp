#include "quotehost/DayPath.h"


#include <algorithm>
#include <cmath>

namespace
{

// Trade is busy after the open and before the close, quiet at noon.
std::vector<double> Busyness(int minutes)
{
    std::vector<double> curve(static_cast<size_t>(minutes));
    for (int i = 0; i < minutes; ++i)
    {
        const double at = 240.0 * i / minutes;
        const double afternoon = at >= 120 ? 0.5 * std::exp(-(at - 120) / 9) : 0;
        curve[static_cast<size_t>(i)] = 0.55 + 2.4 * std::exp(-at / 22) + 1.1 * std::exp(-(239 - at) / 16) + afternoon;
    }
    return curve;
}

} // namespace

const TradingHours& HoursOf(const Instrument& instrument)
{
    return instrument.IsExtended() ? ExtendedHours()[static_cast<size_t>(instrument.timeRecord)] : StockHours;
}

CDayPath::CDayPath(const CMarket& market, const Instrument& instrument, const DayBar& bar)
    : m_instrument(&instrument), m_hours(&HoursOf(instrument)), m_bar(bar), m_minutes(static_cast<size_t>(m_hours->Minutes()))
{
    CChance chance(CChance::Mix(instrument.seed, static_cast<std::uint64_t>(bar.day) + 7777));
    if (bar.volume == 0 && !instrument.IsIndex() && instrument.turnover > 0)
    {
        for (auto& minute : m_minutes)
            minute.open = minute.high = minute.low = minute.close = bar.reference;
        return;
    }
    SpreadVolume(chance);
    DrawPrices(market, chance);
    SpreadAmount();
}

void CDayPath::SpreadVolume(CChance& chance)
{
    static const auto stockCurve = Busyness(StockHours.Minutes());
    auto weights = m_minutes.size() == stockCurve.size() ? stockCurve : Busyness(m_hours->Minutes());
    double sum = 0;
    const bool isSmooth = m_instrument->IsIndex();
    for (auto& weight : weights)
    {
        const double noise = isSmooth ? 1 + 0.08 * chance.Normal() : 0.25 + chance.Unit() * chance.Unit() * 3;
        sum += weight *= std::max(noise, 0.05);
    }
    double before = 0;
    std::uint32_t given = 0;
    for (size_t i = 0; i < m_minutes.size(); ++i)
    {
        before += weights[i];
        const auto until = i + 1 == m_minutes.size() ? m_bar.volume : static_cast<std::uint32_t>(m_bar.volume * std::min(before / sum, 1.0));
        m_minutes[i].volume = until - given;
        given = until;
    }
    // The day opens with a trade; the closing price needs one as well.
    for (size_t wanted : { size_t(0), m_minutes.size() - 1 })
        if (m_minutes[wanted].volume == 0 && m_bar.volume >= 8)
        {
            const auto richest = std::ranges::max_element(m_minutes, {}, &MinuteBar::volume);
            if (richest->volume > 1)
                --richest->volume, ++m_minutes[wanted].volume;
        }
}

// A bridge from the open to the close that touches the day's high and low. Only minutes with trade move the price.
void CDayPath::DrawPrices(const CMarket& market, CChance& chance)
{
    std::vector<int> active;
    for (int i = 0; i < std::ssize(m_minutes); ++i)
        if (m_minutes[static_cast<size_t>(i)].volume > 0 || m_bar.volume == 0)
            active.push_back(i);
    const int count = static_cast<int>(active.size());

    const auto shape = market.ShapeOf(m_bar.day);
    const double range = std::max(m_bar.high - m_bar.low, 1);
    const double own = m_instrument->IsIndex() ? 0.012 * range : 0.06 * range;
    const double shared = m_instrument->market > 1 ? 0 : (m_instrument->IsIndex() ? CMarket::ShapeOfIndexes : m_instrument->beta) * m_bar.reference;
    std::vector<double> path(static_cast<size_t>(count));
    double walk = 0;
    for (int k = 0; k < count; ++k)
    {
        path[static_cast<size_t>(k)] = walk;
        walk += own * chance.Normal();
    }
    const double last = path.back();
    double top = -1e18, bottom = 1e18;
    for (int k = 0; k < count; ++k)
    {
        const double part = count > 1 ? static_cast<double>(k) / (count - 1) : 1;
        auto& at = path[static_cast<size_t>(k)];
        at += m_bar.open + (m_bar.close - m_bar.open - last) * part
            + shared * shape[static_cast<size_t>(active[static_cast<size_t>(k)]) * (CMarket::ShapePoints - 1) / m_minutes.size()];
        top = std::max(top, at);
        bottom = std::min(bottom, at);
    }

    // Stretch what lies outside open and close until it ends at the high and the low.
    const int upper = std::max(m_bar.open, m_bar.close), lower = std::min(m_bar.open, m_bar.close);
    const double up = top > upper ? (m_bar.high - upper) / (top - upper) : 0;
    const double down = bottom < lower ? (lower - m_bar.low) / (lower - bottom) : 0;
    int highest = 0, lowest = 0;
    std::vector<int> prices(static_cast<size_t>(count));
    for (int k = 0; k < count; ++k)
    {
        const double at = path[static_cast<size_t>(k)];
        const double fitted = at > upper ? upper + (at - upper) * up : at < lower ? lower - (lower - at) * down : at;
        prices[static_cast<size_t>(k)] = std::clamp(static_cast<int>(std::lround(fitted)), m_bar.low, m_bar.high);
        if (at > path[static_cast<size_t>(highest)])
            highest = k;
        if (at < path[static_cast<size_t>(lowest)])
            lowest = k;
    }
    prices.front() = m_bar.open;
    prices.back() = m_bar.close;
    const auto touch = [&](int price, int where, int step) {
        if (std::ranges::find(prices, price) != prices.end() || count < 4)
            return;
        where = std::clamp(where, 1, count - 2);
        prices[static_cast<size_t>(where + (where + step < count - 1 && prices[static_cast<size_t>(where)] == m_bar.high ? step : 0))] = price;
    };
    touch(m_bar.high, highest, 0);
    touch(m_bar.low, lowest, 1);

    int before = m_bar.open, k = 0;
    for (int i = 0; i < std::ssize(m_minutes); ++i)
    {
        auto& minute = m_minutes[static_cast<size_t>(i)];
        if (k == count || active[static_cast<size_t>(k)] != i)
        {
            minute.open = minute.high = minute.low = minute.close = before;
            continue;
        }
        minute.close = prices[static_cast<size_t>(k++)];
        minute.open = i == active.front() ? m_bar.open : minute.volume == 1 ? minute.close : before;
        minute.high = std::max(minute.open, minute.close);
        minute.low = std::min(minute.open, minute.close);
        if (minute.volume >= 4 || m_instrument->IsIndex())
        {
            const auto bits = chance.Next();
            const int reach = std::max(1, static_cast<int>(own * 0.7));
            minute.high = std::min(m_bar.high, minute.high + static_cast<int>(bits & 0xFFFF) % (reach + 1));
            minute.low = std::max(m_bar.low, minute.low - static_cast<int>(bits >> 16 & 0xFFFF) % (reach + 1));
        }
        before = minute.close;
    }
}

// Every minute's amount is its volume at its price; a common correction makes the sum that of the day. Futures go without:
// their day's files hold no amounts, and their days are so calm that the average would lie where nothing was paid.
void CDayPath::SpreadAmount()
{
    if (m_bar.volume == 0)
        return;
    const auto typical = [](const MinuteBar& minute) { return (minute.open + minute.high + minute.low + minute.close) / 4.0; };
    double natural = 0;
    for (const auto& minute : m_minutes)
        natural += minute.volume * typical(minute);
    if (m_instrument->kind == InstrumentKind::Future)
        natural = static_cast<double>(m_bar.volume) * (m_bar.open + m_bar.high + m_bar.low + m_bar.close) / 4.0;
    const double unit = m_bar.amount / natural;
    for (auto& minute : m_minutes)
        minute.amount = minute.volume * typical(minute) * unit;
}

std::vector<Trade> CDayPath::TradesOf(int index) const
{
    const auto& minute = m_minutes[static_cast<size_t>(index)];
    if (minute.volume == 0)
        return {};
    CChance chance(CChance::Mix(m_instrument->seed, static_cast<std::uint64_t>(m_bar.day) * 1000 + static_cast<std::uint64_t>(index)));
    const bool isFirst = std::all_of(m_minutes.begin(), m_minutes.begin() + index, [](const MinuteBar& other) { return other.volume == 0; });

    // Open, high and low in the order of the way, close; more where there is more to trade.
    std::vector<int> prices { minute.open };
    const auto add = [&](int price) {
        if (price != prices.back())
            prices.push_back(price);
    };
    const bool highFirst = minute.close < minute.open || (minute.close == minute.open && chance.Hits(0.5));
    add(highFirst ? minute.high : minute.low);
    add(highFirst ? minute.low : minute.high);
    add(minute.close);
    const int wanted = static_cast<int>(std::min<std::uint32_t>({ minute.volume, 20, 2 + minute.volume / 40 }));
    while (std::ssize(prices) < wanted)
    {
        const int at = 1 + chance.Below(std::max(1, static_cast<int>(prices.size()) - 1));
        const int before = prices[static_cast<size_t>(at) - 1], after = at < std::ssize(prices) ? prices[static_cast<size_t>(at)] : before;
        prices.insert(prices.begin() + at, std::clamp((before + after) / 2 + chance.Below(3) - 1, minute.low, minute.high));
    }
    prices.back() = minute.close;
    // Fewer lots than prices: the extremes can't all have traded; the close always has.
    while (prices.size() > minute.volume)
        prices.erase(prices.begin() + (prices.size() > 2 ? 1 : 0));

    const auto count = static_cast<std::uint32_t>(prices.size());
    std::vector<Trade> trades(count);
    std::uint32_t left = minute.volume - count;
    int side = minute.close >= minute.open ? 0 : 1;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        auto& trade = trades[i];
        const auto share = i + 1 == count ? left : static_cast<std::uint32_t>(std::min<double>(left, 2.0 * left / (count - i) * chance.Unit()));
        left -= share;
        trade.volume = 1 + share;
        trade.price = prices[i];
        trade.second = m_hours->StartOf(index) * 60 + static_cast<int>(60 * i / count);
        trade.deals = static_cast<std::uint16_t>(std::min<std::uint32_t>(1 + trade.volume / 12, 60000));
        if (i > 0 && prices[i] != prices[i - 1])
            side = prices[i] > prices[i - 1] ? 0 : 1;
        else if (chance.Hits(0.3))
            side = 1 - side;
        trade.side = static_cast<std::uint8_t>(side);
    }
    if (isFirst && index == 0)
        trades.front().second = (m_hours->Open() - AuctionLead) * 60, trades.front().side = 2;
    return trades;
}

void CDayPath::CountTrades()
{
    for (int i = 0; i < std::ssize(m_minutes); ++i)
    {
        auto& minute = m_minutes[static_cast<size_t>(i)];
        for (const auto& trade : TradesOf(i))
        {
            minute.outer += trade.side == 0 ? trade.volume : 0;
            minute.deals += trade.deals;
        }
    }
}
