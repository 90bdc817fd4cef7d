// The orders that wait to be traded. They come and go slowly, so that a book is much like the one a moment before.

#include "quotehost/TradingDay.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{

// Between 0 and 1: a new value for each period of time, and a straight way from one to the next.
double Drift(std::uint64_t seed, int second, int period)
{
    const int at = second + static_cast<int>(seed % static_cast<std::uint64_t>(period));
    const auto valueOf = [&](int turn) { return CChance(CChance::Mix(seed, static_cast<std::uint64_t>(turn))).Unit(); };
    const double from = valueOf(at / period);
    return from + (valueOf(at / period + 1) - from) * (at % period) / period;
}

constexpr int OrdersBehindBook = 4; // all that waits is so many times what the book shows, if there is room for it

std::int64_t SumOf(const std::uint32_t (&volumes)[DepthLevels])
{
    return std::accumulate(std::begin(volumes), std::end(volumes), std::int64_t(0));
}

// Further off orders lie as thick as in the book behind its best price, but only up to the price limit.
std::int64_t WithThoseBehind(const int (&prices)[DepthLevels], const std::uint32_t (&volumes)[DepthLevels], int limit)
{
    constexpr int steps = DepthLevels - 1, most = (OrdersBehindBook - 1) * DepthLevels;
    const std::int64_t shown = SumOf(volumes);
    if (prices[steps] == 0)
        return shown;
    const double stepWidth = std::fabs(prices[steps] - prices[0]) / steps, room = std::fabs(static_cast<double>(limit) - prices[steps]);
    const double levels = std::min<double>(most, room / stepWidth);
    return shown + static_cast<std::int64_t>(levels * static_cast<double>(shown - volumes[0]) / steps);
}

// Orders are rounded to what a trade can be.
std::uint32_t Lots(const Instrument& it, double volume)
{
    return static_cast<std::uint32_t>(it.countedSides) * (1 + static_cast<std::uint32_t>(volume / it.countedSides));
}

} // namespace

// Orders stand on both sides of the last trade; at a limit one side is empty, and the other has a long queue.
Book CInstrumentDay::BookAt(int second, const Moment& moment) const
{
    constexpr int SidePeriod = 900, LevelPeriod = 240, PricePeriod = 45; // seconds
    constexpr double QueueAtLimit = 40;
    const auto& it = *m_instrument;
    if (it.IsIndex() || Bar().volume == 0 || second < (m_path.Hours().Open() - AuctionOpens) * 60)
        return {};
    if (moment.last == 0)
        return AuctionBookAt(second);

    const int top = it.HasLimits() ? CMarket::LimitOn(it, Bar(), true) : INT32_MAX;
    const int bottom = it.HasLimits() ? CMarket::LimitOn(it, Bar(), false) : 1;
    const auto below = [&](int price) { return price - it.TickAt(price - 1); };
    const auto above = [&](int price) { return price + it.TickAt(price); };
    const bool isAtAsk = moment.last == bottom || (moment.trade.side == SideBuy && moment.last < top);
    int bid = isAtAsk ? below(moment.last) : moment.last;
    int ask = isAtAsk ? moment.last : above(moment.last);

    const auto seed = CChance::Mix(it.seed, static_cast<std::uint64_t>(Bar().day));
    const double typical = std::max(3.0, 1.5 * Bar().volume / m_path.Hours().Minutes());
    const double bidders = 0.5 + Drift(seed, moment.second, SidePeriod);
    const auto volume = [&](int place, int price, double side) {
        const int level = place % DepthLevels;
        const double ofLevel = (0.5 + 0.2 * std::min(level, 4))
            * (0.3 + 1.4 * Drift(CChance::Mix(seed, static_cast<std::uint64_t>(place)), moment.second, LevelPeriod));
        const double ofPrice = 0.9 + 0.2 * Drift(CChance::Mix(~seed, static_cast<std::uint64_t>(price)), moment.second, PricePeriod);
        const bool isQueue = level == 0 && price == (place == 0 ? top : bottom);
        return Lots(it, typical * side * ofLevel * ofPrice * (isQueue ? QueueAtLimit : 1));
    };
    Book book;
    for (int i = 0; i < DepthLevels; ++i, bid = below(bid), ask = above(ask)) {
        if (bid >= bottom)
            book.bid[i] = bid, book.bidVolume[i] = volume(i, bid, bidders);
        if (ask <= top)
            book.ask[i] = ask, book.askVolume[i] = volume(DepthLevels + i, ask, 2 - bidders);
    }
    book.allBids = WithThoseBehind(book.bid, book.bidVolume, bottom);
    book.allAsks = WithThoseBehind(book.ask, book.askVolume, top);
    return book;
}

// Both sides show the price at which the most would trade, and how much. Orders come in lumps, most of them at the end;
// in the first half some are taken back. It ends in the day's first trade.
Book CInstrumentDay::AuctionBookAt(int second) const
{
    constexpr int Length = (AuctionOpens - AuctionLead) * 60, Lumps = 40;
    const auto& it = *m_instrument;
    const int passed = std::min(second - (m_path.Hours().Open() - AuctionOpens) * 60, Length);
    const auto seed = CChance::Mix(CChance::Mix(it.seed, "auction"), static_cast<std::uint64_t>(Bar().day));
    CChance chance(seed);
    double all = 0, placed = 0, stray = 0;
    for (int lump = 0; lump <= Lumps; ++lump) {
        const double size = std::pow(chance.Unit(), 4) * (lump == 0 || lump > Lumps - 4 ? 3 : 1) + 0.01;
        const bool isTakenBack = chance.Hits(0.25) && lump > 0 && lump < Lumps / 2;
        const double jolt = chance.Normal();
        all = isTakenBack ? all * 0.7 : all + size;
        if (lump * Length <= passed * Lumps)
            placed = all, stray = 0.8 * stray + 0.3 * jolt;
    }

    const double open = 1 - static_cast<double>(passed) / Length; // what is still undecided
    int price = it.OnTick(Bar().open + open * (Bar().reference - Bar().open + stray * 0.3 * (Bar().high - Bar().low)));
    if (it.HasLimits() && Bar().open <= CMarket::LimitOn(it, Bar(), true))
        price = std::clamp(price, CMarket::LimitOn(it, Bar(), false), CMarket::LimitOn(it, Bar(), true));
    const auto trades = m_path.TradesOf(0);
    const double matched = trades.empty() ? 0 : trades.front().volume * placed / all;
    Book book;
    book.bid[0] = book.ask[0] = price;
    book.bidVolume[0] = book.askVolume[0] = Lots(it, std::max(matched - 0.5, 0.0));
    (price >= Bar().reference ? book.bidVolume : book.askVolume)[1] = Lots(it, matched * Drift(seed, passed, 60)); // left over
    book.allBids = SumOf(book.bidVolume) * OrdersBehindBook;
    book.allAsks = SumOf(book.askVolume) * OrdersBehindBook;
    return book;
}
