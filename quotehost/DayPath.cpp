/*
 * Builds one trading day of an instrument, minute by minute and then trade by trade, from nothing
 * but its daily bar and a seed. The constructor spreads the bar's volume, prices, money and open
 * interest over the minutes, and TradesOf breaks a minute into single trades whenever it is asked.
 * Minutes and trades are drawn from seeds, so trades needn't be kept and come out the same each
 * time. CountTrades replaces the minutes' estimates with the sums of their trades and corrects the
 * trades until they are worth the bar's amount, as nearly as it can.
 */
#include "quotehost/DayPath.h"

#include "quotehost/DayPrices.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double BuyersPerMove = 2.2; // a rise of 10 % has 72 % of its volume from buyers

// Trade is busy after the open and before the close, quiet at noon.
std::vector<double> Busyness(int minutes)
{
    std::vector<double> curve(static_cast<size_t>(minutes));
    for (int i = 0; i < minutes; ++i) {
        // Each day is stretched to 240 minutes, so that longer or shorter hours get the same
        // shape. The curve starts near 2.95, sinks to about 0.56 before noon, jumps to 1.06 at 120
        // when the afternoon opens, and ends near 1.65.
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

double BuyersShare(const Instrument& instrument, const DayBar& bar)
{
    // The seed holds the instrument and the day, so the same bar gives the same part each time.
    CChance chance(CChance::Mix(CChance::Mix(instrument.seed, "buyers"), static_cast<std::uint64_t>(bar.day)));
    // The day's average counts here and not its close. Without a reference or a close the move is
    // 0 and the split stays near even.
    const double move = bar.reference > 0 && bar.close > 0 ? bar.Average() / bar.reference - 1 : 0;
    return std::clamp(0.5 + BuyersPerMove * move + 0.02 * chance.Normal(), 0.2, 0.8);
}

void Turnover::Add(const Instrument& instrument, const Trade& trade)
{
    volume += trade.volume;
    amount += trade.amount;
    outer += trade.side == SideBuy ? trade.volume : trade.side == SideAuction ? trade.volume / 2 : 0; // an auction has no taker
    deals += trade.deals;
    // Open interest and positions exist for futures only.
    if (instrument.kind != InstrumentKind::Future)
        return;
    interestChange += trade.interestChange;
    // Where both sides of a contract are counted, a volume of 20 is 10 contracts, and positions
    // are reckoned in contracts. An auction passes as a purchase here, as only SideSell is told
    // apart.
    positions.Add(
        static_cast<int>(trade.volume) / instrument.countedSides, trade.interestChange / instrument.countedSides, trade.side != SideSell);
}

Turnover& Turnover::operator+=(const Turnover& other)
{
    volume += other.volume;
    amount += other.amount;
    outer += other.outer;
    deals += other.deals;
    interestChange += other.interestChange;
    positions += other.positions;
    return *this;
}

// ---- Minutes

CDayPath::CDayPath(const CMarket& market, const Instrument& instrument, const DayBar& bar)
    : m_instrument(&instrument), m_hours(&HoursOf(instrument)), m_bar(bar), m_buyers(BuyersShare(instrument, bar)),
      m_minutes(static_cast<size_t>(m_hours->Minutes()))
{
    // A day without trade stays flat at its reference and has no volume. An index goes on even
    // then, as its prices come from elsewhere than its own trade.
    if (bar.volume == 0 && !instrument.IsIndex()) {
        for (auto& minute : m_minutes)
            minute.open = minute.high = minute.low = minute.close = bar.reference;
        return;
    }
    CChance chance(CChance::Mix(instrument.seed, static_cast<std::uint64_t>(bar.day) + 7777));
    // The number of minutes is one past the last index, so this stream differs from those that
    // SizeIndexTrades takes for each minute.
    CChance pulse = PulseOf(Hours().Minutes());
    // The order matters. Prices are drawn for minutes that already have volume, ShiftVolume needs
    // the closes, SetPrices needs the final volume to know how many prices a minute can show, and
    // money and open interest build on all of that.
    SpreadVolume(IsSumOfMembers() ? pulse : chance);
    const std::vector<int> closes = DrawDayPrices(market, instrument, bar, m_minutes);
    ShiftVolume(closes);
    SetPrices(closes, chance);
    SpreadAmount();
    if (instrument.kind == InstrumentKind::Future)
        SpreadInterest();
}

// All indexes trade to one pulse, so that at no second a part of the market has traded more than the whole.
CChance CDayPath::PulseOf(int minute) const
{
    return CChance(CChance::Mix(static_cast<std::uint64_t>(m_bar.day), static_cast<std::uint64_t>(minute)));
}

void CDayPath::SpreadVolume(CChance& chance)
{
    static const auto stockCurve = Busyness(StockHours.Minutes());
    // The stored curve is copied, as the noise below is multiplied into it.
    auto weights = m_minutes.size() == stockCurve.size() ? stockCurve : Busyness(m_hours->Minutes());
    double sum = 0;
    const bool isSmooth = m_instrument->IsIndex();
    for (auto& weight : weights) {
        // For a share the noise lies between 0.25 and 3.25 with a mean of 1. The product of two
        // draws is mostly small, which gives many quiet minutes and a few bursts. An index varies
        // by only some 8 %.
        const double noise = isSmooth ? 1 + 0.08 * chance.Normal() : 0.25 + chance.Unit() * chance.Unit() * 3;
        sum += weight *= noise;
    }
    const auto least = static_cast<std::uint32_t>(m_instrument->countedSides); // of a trade
    const std::uint32_t all = m_bar.volume / least;
    double before = 0;
    std::uint32_t given = 0;
    for (size_t i = 0; i < m_minutes.size(); ++i) {
        before += weights[i];
        // Running totals are rounded and not the single minutes, so no lot is lost. Ten lots over
        // three equal weights reach 3, 6 and 10, which gives 3, 3 and 4. The last minute takes all
        // that remains.
        const auto until = i + 1 == m_minutes.size() ? all : static_cast<std::uint32_t>(all * std::min(before / sum, 1.0));
        m_minutes[i].volume = (until - given) * least;
        given = until;
    }
    // The day opens with a trade; the closing price needs one as well.
    for (size_t wanted : { size_t(0), m_minutes.size() - 1 })
        if (m_minutes[wanted].volume == 0 && all >= LeastVolumeOfRange) {
            // The lot is taken from the busiest minute between the first and the last, so neither
            // end pays for the other and the day's volume stays the same.
            std::max_element(m_minutes.begin() + 1, m_minutes.end() - 1, [](const auto& a, const auto& b) {
                return a.volume < b.volume;
            })->volume -= least;
            m_minutes[wanted].volume = least;
        }
}

// Dear minutes trade more and cheap ones less, or the other way, until the day is worth what its bar says. None with trade loses
// all of it.
void CDayPath::ShiftVolume(std::span<const int> closes)
{
    constexpr double MostLoss = 0.9;
    if (!MeetsAmount())
        return;
    // A minute's price is guessed as the middle between its close and the close before, or the
    // day's open for the first.
    const auto levelOf = [&](size_t i) { return (closes[i] + (i > 0 ? closes[i - 1] : m_bar.open)) / 2.0; };
    double missing = m_bar.amount / m_instrument->StepMoney(), volume = 0, worth = 0, squares = 0;
    for (size_t i = 0; i < closes.size(); ++i) {
        const double level = levelOf(i), spare = SpareOf(m_minutes[i]);
        missing -= level * m_minutes[i].volume;
        volume += spare;
        worth += level * spare;
        squares += level * level * spare;
    }
    // The spread is the sum of volume times squared distance from the mean. It is also what a
    // slope of 1 adds to the day's worth.
    const double mean = volume > 0 ? worth / volume : 0, spread = squares - worth * mean;
    // If the minutes all stand at about the same price, moving volume among them changes nothing,
    // and the slope would divide by almost zero.
    if (spread < volume * 1e-6 || volume == 0)
        return;
    // Two minutes with 100 to spare at 10 and 20 have a mean of 15 and a spread of 5000. If 500 is
    // missing, the slope is 0.1 and they become 50 and 150, worth 3500 instead of 3000. The limits
    // leave a minute at the day's high or low at least a tenth of its spare volume.
    const double slope = std::clamp(missing / spread, -MostLoss / (m_bar.high - mean), MostLoss / (mean - m_bar.low));
    double wished = 0;
    std::uint32_t given = 0;
    for (size_t i = 0; i < closes.size(); ++i) {
        const std::uint32_t spare = SpareOf(m_minutes[i]);
        wished += spare * (1 + slope * (levelOf(i) - mean));
        const auto until = static_cast<std::uint32_t>(wished + 0.5);
        // The difference may be below zero and wraps as an unsigned number. Adding it wraps back,
        // so the volume still comes out right.
        m_minutes[i].volume += until - given - spare;
        given = until;
    }
}

// A minute shows no more prices than it has trades: open, high, low and close need four.
void CDayPath::SetPrices(std::span<const int> closes, CChance& chance)
{
    const auto& it = *m_instrument;
    const double reach = (it.IsIndex() ? 0.01 : 0.04) * (m_bar.high - m_bar.low);
    int before = m_bar.open;
    for (size_t i = 0; i < m_minutes.size(); ++i) {
        auto& minute = m_minutes[i];
        const auto trades = minute.volume / static_cast<std::uint32_t>(it.countedSides);
        minute.close = closes[i];
        // A single trade has a single price, so the minute can't also show the close before it.
        minute.open = trades == 1 ? minute.close : before;
        minute.high = std::max(minute.open, minute.close);
        minute.low = std::min(minute.open, minute.close);
        const double tick = it.TickAt(minute.close);
        // A flat minute at the day's high or low is taken as stuck there and gets no wicks, unless
        // the whole day spans no more than a tick.
        const bool isAtExtreme = minute.high == minute.low && (minute.high == m_bar.high || minute.low == m_bar.low);
        const bool isSealed = isAtExtreme && m_bar.high - m_bar.low > tick; // a day of two prices goes to and fro
        if (trades >= 4 && !isSealed) {
            // Wicks stop at the day's high and low, so the minutes never reach beyond their bar.
            minute.high = std::min(m_bar.high, it.OnTick(minute.high + std::max(reach, tick) * chance.Unit()));
            minute.low = std::max(m_bar.low, it.OnTick(minute.low - std::max(reach, tick) * chance.Unit()));
        }
        before = minute.close;
    }
}

void CDayPath::SpreadAmount()
{
    double sum = 0; // an index's level is not what its members cost
    for (auto& minute : m_minutes)
        sum += minute.amount = minute.volume
            * (m_instrument->IsIndex() ? 1 : m_instrument->LotMoney((minute.open + minute.high + minute.low + minute.close) / 4.0));
    // The first pass has set only proportions. This one scales them so that the minutes add up to
    // the bar's amount, or to nothing if no minute has any.
    for (auto& minute : m_minutes)
        minute.amount *= sum > 0 ? m_bar.amount / sum : 0;
}

// Positions are built up in the morning and given up before the close, in waves; no minute changes more than it trades.
void CDayPath::SpreadInterest()
{
    const int sides = m_instrument->countedSides;
    CChance chance(CChance::Mix(CChance::Mix(m_instrument->seed, "positions"), static_cast<std::uint64_t>(m_bar.day)));
    std::vector<double> wishes; // the part of each minute's volume that would open
    double mood = 0, wished = 0;
    for (const auto& minute : m_minutes) {
        // The mood keeps 93 % of itself each minute, so it drifts in waves and doesn't jump. The
        // trend added to it falls from +0.15 to about -0.15 over the day.
        mood = 0.93 * mood + 0.07 * chance.Normal();
        wishes.push_back(mood + 0.15 - 0.3 * static_cast<double>(wishes.size()) / static_cast<double>(m_minutes.size()));
        wished += wishes.back() * minute.volume;
    }
    const int wanted = (m_bar.openInterest - m_bar.interestBefore) / sides;
    // Whatever the wishes miss of the bar's change is laid evenly on each unit of volume, so the
    // aim ends at the wanted number.
    const double correction = (wanted * sides - wished) / m_bar.volume;

    int reached = 0, left = static_cast<int>(m_bar.volume) / sides;
    double aim = 0;
    for (size_t i = 0; i < m_minutes.size(); ++i) {
        const int traded = static_cast<int>(m_minutes[i].volume) / sides;
        left -= traded;
        aim += (wishes[i] + correction) * traded;
        // A minute can't change more than it trades, and the contracts still to come must be able
        // to make up the rest. If 30 are wanted and 10 are left, at least 20 must be reached by
        // now. At the end nothing is left, so the result is exact. The bar's change must not
        // exceed the contracts of the day.
        const int next = std::clamp(
            static_cast<int>(std::lround(aim)), std::max(reached - traded, wanted - left), std::min(reached + traded, wanted + left));
        m_minutes[i].interestChange = (next - reached) * sides;
        reached = next;
    }
}

// ---- Trades

// From cheap trades to dear ones, or back, until together they are worth so many steps more, or as near as they can come.
static void MoveLots(std::span<Trade> trades, std::int64_t steps)
{
    for (Trade& from : trades)
        for (Trade& to : trades) {
            const std::int64_t gain = to.price - from.price;
            // Pairs that would lead the wrong way or past the goal are skipped, so the rest never
            // changes its sign.
            if (gain == 0 || (gain > 0) != (steps > 0) || std::abs(gain) > std::abs(steps))
                continue;
            // One lot stays behind so that no trade becomes empty. This counts on each trade
            // having one at the start. With 7 steps wanted and a gain of 3, two lots move and 1
            // step remains.
            const std::int64_t lots = std::min<std::int64_t>(from.volume - 1, steps / gain);
            from.volume -= static_cast<std::uint32_t>(lots);
            to.volume += static_cast<std::uint32_t>(lots);
            steps -= lots * gain;
        }
}

std::vector<Trade> CDayPath::TradesOf(int index) const
{
    constexpr int LotsPerDeal = 12, MostDeals = 60000;
    const auto& minute = Minute(index);
    if (minute.volume == 0)
        return {};
    // Each minute has a stream of its own, so it can be rebuilt alone and in any order. The factor
    // keeps the days apart as long as a day has no more than 1000 minutes.
    CChance chance(CChance::Mix(m_instrument->seed, static_cast<std::uint64_t>(m_bar.day) * 1000 + static_cast<std::uint64_t>(index)));
    std::vector<Trade> trades;
    PriceTrades(minute, trades, chance);
    // The side must be set before the sizes, because SizeTrades gives the auction its own share.
    if (index == 0)
        trades.front().side = SideAuction;
    if (IsSumOfMembers())
        SizeIndexTrades(index, trades);
    else
        SizeTrades(minute, trades, chance);
    if (minute.correction != 0)
        MoveLots(trades, minute.correction);
    // This comes after MoveLots, as a trade can't change more positions than its final volume.
    if (m_instrument->kind == InstrumentKind::Future)
        SplitInterest(minute, trades, chance);

    const int count = static_cast<int>(trades.size()), start = m_hours->StartOf(index) * 60;
    const double lotOfMembers = m_instrument->IsIndex() ? minute.amount / minute.volume : 0;
    int place = 0;
    for (auto& trade : trades) {
        // Four trades fall on seconds 0, 15, 30 and 45. The auction is put ahead of the open, yet
        // it uses up the first place.
        trade.second = trade.side == SideAuction ? start - AuctionLead * 60 : start + 60 * place / count;
        trade.amount = trade.volume * (lotOfMembers > 0 ? lotOfMembers : m_instrument->LotMoney(trade.price));
        // A trade of 30 lots counts as 1 + 30 / 12 = 3 deals. The cap keeps the number within 16
        // bits.
        trade.deals = static_cast<std::uint16_t>(trade.volume < MostDeals * LotsPerDeal ? 1 + trade.volume / LotsPerDeal : MostDeals);
        ++place;
    }
    return trades;
}

// From the open over both extremes to the close, with more trades on the way where there is more to trade. Who lifts the
// price is a buyer.
void CDayPath::PriceTrades(const MinuteBar& minute, std::vector<Trade>& trades, CChance& chance) const
{
    constexpr int MostTrades = 20, LotsPerTrade = 40;
    const auto& it = *m_instrument;
    // A falling minute goes to its high first and a rising one to its low. A flat one tosses for
    // it.
    const bool highFirst = minute.close < minute.open || (minute.close == minute.open && chance.Hits(0.5));
    int turns[4] = { minute.open };
    int turnCount = 1;
    // A price equal to the last turn is left out. Open 10, low 9, high 12 and close 12 give the
    // turns 10, 9 and 12.
    for (int price : { highFirst ? minute.high : minute.low, highFirst ? minute.low : minute.high, minute.close })
        if (price != turns[turnCount - 1])
            turns[turnCount++] = price;

    const auto most = static_cast<int>(std::min<std::uint32_t>(minute.volume / static_cast<std::uint32_t>(it.countedSides), MostTrades));
    const int busy = it.kind == InstrumentKind::Future ? most / 2 : static_cast<int>(minute.volume / LotsPerTrade);
    // There is at least one trade for each turn. The volume suffices for that, since SetPrices
    // gives wicks only to minutes of four trades or more. The sizing methods rely on it when they
    // set one lot aside for each trade.
    const int count = std::max(turnCount, std::min(most, 2 + busy));
    trades.resize(static_cast<size_t>(count));

    Trade* trade = trades.data();
    *trade = { .price = minute.open, .side = minute.close >= minute.open ? SideBuy : SideSell };
    const int legs = std::max(turnCount - 1, 1), tick = it.TickAt(minute.low);
    for (int leg = 0; leg < legs; ++leg) {
        const int from = turns[leg], to = turns[std::min(leg + 1, turnCount - 1)];
        // Whole steps are shared out by running totals: 8 trades on 3 legs have 7 steps, split
        // into 2, 2 and 3.
        const int steps = (count - 1) * (leg + 1) / legs - (count - 1) * leg / legs;
        for (int step = 1; step <= steps; ++step) {
            const Trade& before = *trade++;
            // Steps in between stray by up to a tick, but the last of a leg lands exactly on its
            // turn. Without that the minute might miss its high, low or close.
            const int near =
                step == steps ? to : it.OnTick(from + static_cast<double>(to - from) * step / steps + tick * (2 * chance.Unit() - 1));
            trade->price = near < minute.low ? minute.low : near > minute.high ? minute.high : near;
            // At an unchanged price the side of the trade before is kept six times in ten.
            const bool isBuy = trade->price != before.price ? trade->price > before.price : (before.side == SideBuy) != chance.Hits(0.4);
            trade->side = isBuy ? SideBuy : SideSell;
        }
    }
}

// Buyers take more while the price stands high or rises, sellers while it doesn't. Where the day will end plays no part: its
// average, by which the whole day's part is reckoned, cancels out.
double CDayPath::BuyersIn(const MinuteBar& minute) const
{
    const double aboveAverage = (minute.close - m_bar.Average()) / m_bar.reference;
    const double push = minute.close > minute.open ? 0.12 : minute.close < minute.open ? -0.12 : 0;
    return std::clamp(m_buyers + BuyersPerMove * aboveAverage + push, 0.1, 0.9);
}

// A step of an index is many trades of its members: its side only keeps the count of buyers right.
void CDayPath::SizeIndexTrades(int index, std::span<Trade> trades) const
{
    const auto& minute = Minute(index);
    const double buyers = BuyersIn(minute), count = static_cast<double>(trades.size());
    // One lot is set aside for each trade, so that none is empty. Only the rest is shared out.
    const auto spare = minute.volume - static_cast<std::uint32_t>(trades.size());
    CChance pulse = PulseOf(index);
    std::uint32_t given = 0;
    double place = 0, owedToBuyers = 0;
    for (auto& trade : trades) {
        // The shift stays below half a place each way, so one running total can't fall below the
        // one before and the unsigned difference holds.
        const auto until = ++place == count ? spare : static_cast<std::uint32_t>(spare * (place + pulse.Between(-0.4, 0.4)) / count);
        trade.volume = 1 + until - given;
        given = until;
        // The debt to buyers is carried on from trade to trade. With 70 % buyers and lots of 10,
        // the first owes 7 and is a purchase, which leaves -3. The second reaches 4 and is a sale,
        // and the third reaches 11 and is a purchase again.
        owedToBuyers += buyers * trade.volume;
        if (trade.side != SideAuction)
            trade.side = owedToBuyers * 2 > trade.volume ? SideBuy : SideSell;
        owedToBuyers -= trade.side == SideBuy ? trade.volume : 0;
    }
}

// The side that outweighs trades the larger lots.
void CDayPath::SizeTrades(const MinuteBar& minute, std::span<Trade> trades, CChance& chance) const
{
    constexpr double AuctionShare = 0.4; // of the first minute, beside the others' 1
    const double buyers = BuyersIn(minute);
    // The sides serve as indexes into this array, so its order must match their values.
    const double shares[] = { buyers, 1 - buyers, AuctionShare }; // by side

    // The amounts hold the weights for now.
    double weights[std::size(shares)] = {};
    for (auto& trade : trades) {
        const double draw = chance.Unit();
        // Squaring the draw makes small trades common and large ones rare. The constant keeps each
        // weight above zero, so the division below holds. TradesOf puts real money into the amount
        // later.
        weights[trade.side] += trade.amount = 0.03 + draw * draw;
    }
    // Only sides that occur share the volume. If there are no sellers, the buyers' 0.7 is divided
    // by 0.7 and they take all of it.
    double present = 0;
    for (size_t side = 0; side < std::size(shares); ++side)
        present += weights[side] > 0 ? shares[side] : 0;

    const auto least = static_cast<std::uint32_t>(m_instrument->countedSides);
    const auto spare = minute.volume / least - static_cast<std::uint32_t>(trades.size());
    double part = 0;
    std::uint32_t given = 0;
    for (auto& trade : trades) {
        part += trade.amount / weights[trade.side] * shares[trade.side] / present;
        // The parts add up to 1 only within rounding, so the last trade is recognised with a
        // little slack and takes all that is left.
        const auto until = part > 1 - 1e-9 ? spare : static_cast<std::uint32_t>(spare * part + 0.5);
        trade.volume = (1 + until - given) * least;
        given = until;
    }
}

void CDayPath::SplitInterest(const MinuteBar& minute, std::span<Trade> trades, CChance& chance) const
{
    const int sides = m_instrument->countedSides;
    int wanted = minute.interestChange / sides, left = static_cast<int>(minute.volume) / sides;
    for (auto& trade : trades) {
        const int traded = static_cast<int>(trade.volume) / sides;
        // Each trade takes its even part of the open change plus some noise. The contracts left
        // must still include this trade, so they are reduced only afterwards.
        const double share = static_cast<double>(wanted) / left + 0.5 * chance.Normal();
        left -= traded;
        // As in SpreadInterest, the limits keep the goal within reach of the trades to come. The
        // last one has none after it and takes exactly what is wanted.
        const int change =
            std::clamp(static_cast<int>(std::lround(share * traded)), std::max(-traded, wanted - left), std::min(traded, wanted + left));
        trade.interestChange = change * sides;
        wanted -= change;
    }
}

double CDayPath::CountTradesOf(size_t index)
{
    Turnover sum;
    for (const auto& trade : TradesOf(static_cast<int>(index)))
        sum.Add(*m_instrument, trade);
    // Only the Turnover part of the minute is replaced. Its prices and its correction stay, and
    // TradesOf needs both to build the same trades again.
    static_cast<Turnover&>(m_minutes[index]) = sum;
    return sum.amount;
}

void CDayPath::CountTrades()
{
    constexpr double Haste = 12; // the last minutes have only crumbs left to correct
    constexpr size_t MostRounds = 4;
    const size_t count = m_minutes.size();
    double amount = 0;
    for (size_t i = 0; i < count; ++i)
        amount += CountTradesOf(i);
    if (!MeetsAmount()) {
        // Where the amount can't be aimed at, the bar takes over what the trades add up to.
        m_bar.amount = amount;
        return;
    }
    const double stepMoney = m_instrument->StepMoney();
    // The gap is counted in price steps of one lot, the unit in which MoveLots works.
    auto missing = std::llround((m_bar.amount - amount) / stepMoney);
    for (size_t turn = 0; turn < MostRounds * count && missing != 0; ++turn) {
        auto& minute = m_minutes[turn % count];
        if (minute.volume == 0)
            continue;
        // A minute with 1 % of the day's volume takes on 12 % of the gap.
        const double part = std::min(1.0, Haste * minute.volume / m_bar.volume), before = minute.amount;
        // The extra step keeps a small part from being cut to zero, which would leave the gap
        // open. Corrections add up over the rounds, because the trades are built afresh from the
        // seed each time.
        minute.correction += static_cast<std::int64_t>(static_cast<double>(missing) * part) + (missing > 0 ? 1 : -1);
        // What counts is the change that the new trades really made, as MoveLots may fall short of
        // its order. After four rounds a remainder is left as it is.
        missing -= std::llround((CountTradesOf(turn % count) - before) / stepMoney);
    }
}
