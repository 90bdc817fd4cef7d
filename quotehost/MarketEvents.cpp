/*
 * Turns a board's finished price paths into two lists: notable minutes of single shares, and
 * signals for the index, shares and blocks. EventsOf draws a handful of shares for each minute
 * that has passed and lets EventOf judge them, which in turn looks at the minute's trades through
 * FindTractor and StrongestImpact. SignalsOf gives each instrument a chance sequence of its own
 * and uses FindLimitUp to fix the time for shares that close a minute at their limit. Both stop at
 * the board's second. All randomness comes from seeds made of the day and the market or
 * instrument, so adding, removing or reordering a draw changes what comes after it.
 */
#include "quotehost/MarketEvents.h"

#include "platform/base/Text.h"

#include <set>
#include <utility>

namespace
{

// Trades one after the other, at one price and by one side, whose volumes grow by the same step; empty when there are none.
std::span<const Trade> FindTractor(std::span<const Trade> trades)
{
    // Two trades always have some step between them, so it takes a third to show that the volumes
    // grow evenly.
    constexpr size_t Least = 3;
    for (size_t first = 0; first + Least <= trades.size(); ++first) {
        const Trade& front = trades[first];
        // In 64 bits a smaller second volume gives a negative step, which the test below turns
        // down. Volumes 5, 7, 9 at one price and side give step 2 and count 3.
        const std::int64_t step = std::int64_t { trades[first + 1].volume } - front.volume;
        size_t count = 1;
        while (first + count < trades.size() && trades[first + count].price == front.price && trades[first + count].side == front.side
            && trades[first + count].volume == front.volume + step * static_cast<std::int64_t>(count))
            ++count;
        // Equal volumes have step 0 and don't count. The first run that fits is returned, even if
        // a longer one follows.
        if (step > 0 && count >= Least)
            return trades.subspan(first, count);
    }
    return {};
}

// How far a single trade of a minute has moved the price at most.
double StrongestImpact(std::span<const Trade> trades, int before)
{
    double strongest = 0;
    for (const Trade& trade : trades) {
        // The exchange makes each trade the base of the next one, while the first is measured
        // against the price handed in. From 1000, trades at 1001 and 998 give 0.001 and about
        // -0.003, and the latter is returned with its sign.
        const double impact = static_cast<double>(trade.price) / std::exchange(before, trade.price) - 1;
        if (std::fabs(impact) > std::fabs(strongest))
            strongest = impact;
    }
    return strongest;
}

// The most striking thing that happened to a share in a minute; kind 0 when nothing did.
DeepWarnRecord EventOf(const CInstrumentDay& day, int index, CChance& chance)
{
    DeepWarnRecord event {};
    const auto& it = day.Of();
    const auto& minute = day.Path().Minute(index);
    // The long move looks three minutes back, so the first three minutes of the day can't have an
    // event.
    if (minute.volume == 0 || index < 3)
        return event;
    const double before = day.Path().Minute(index - 1).close, earlier = day.Path().Minute(index - 3).close;
    const double move = minute.close / before - 1, longMove = minute.close / earlier - 1;
    const double burst = static_cast<double>(minute.volume) / std::max(1, day.MinuteVolume());
    const auto priceOf = [&](int steps) { return static_cast<double>(steps) / it.divisor; };
    const auto set = [&](DeepWarnKind kind, double value, int subKind = 0) {
        event.kind = kind;
        event.value = static_cast<float>(value);
        event.subKind = static_cast<std::uint8_t>(subKind);
    };
    // The order ranks the events: a move over three minutes hides one of a single minute, and both
    // hide a burst of volume. With a reference of 1000, a step from 985 to 991 is 0.6 percent up
    // but still below the reference, so it is a Rebound and not a Surge.
    if (std::fabs(longMove) > 0.012)
        set(longMove > 0 ? LeapUp : LeapDown, longMove);
    else if (std::fabs(move) > 0.005)
        set(move > 0 ? (minute.close > day.Bar().reference ? Surge : Rebound) : (minute.close < day.Bar().reference ? Plunge : Retreat),
            move);
    else if (burst > 6)
        set(VolumeBurst, burst);
    // Moves and bursts are settled without a draw from the chance; only the weaker events below
    // may use it.
    if (event.kind != 0)
        return event;

    // What is told of single trades stands in the list of the share's trades.
    constexpr double LeastImpact = 0.001;
    const auto trades = day.Path().TradesOf(index);
    const auto tractor = FindTractor(trades);
    const double impact = StrongestImpact(trades, day.Path().Minute(index - 1).close);
    if (burst > 3) {
        // Bursts above 6 have already returned, so this is for those between 3 and 6. Of equally
        // large trades the first one counts. A minute with volume must have at least one trade
        // here.
        const Trade& largest = *std::ranges::max_element(trades, {}, &Trade::volume);
        set(BigTrade, priceOf(largest.price), largest.side);
        event.secondValue = static_cast<float>(largest.volume) * static_cast<float>(it.lotSize);
    } else if (!tractor.empty()) {
        set(TractorOrders, priceOf(tractor[0].price), tractor[0].side);
        event.orderCount = static_cast<std::uint8_t>(tractor.size());
        event.firstVolume = static_cast<std::int32_t>(tractor[0].volume);
        // FindTractor returns either nothing or at least three trades, so the second one exists.
        event.volumeStep = static_cast<std::int32_t>(tractor[1].volume - tractor[0].volume);
    } else if (std::fabs(impact) > LeastImpact && chance.Hits(0.2))
        set(SingleImpact, impact);
    else if (chance.Hits(0.05)) {
        // This draw is reached also when the impact was large enough but its own chance failed.
        // How many draws a look takes thus depends on the minute, yet it is the same each time for
        // the same day.
        constexpr int Actions = 4; // a bid or an offer, placed or withdrawn
        const double shares = static_cast<double>(minute.volume) * it.lotSize;
        set(GuessedOrder, priceOf(minute.close) * shares, chance.Below(Actions));
        event.secondValue = static_cast<float>(shares);
    }
    return event;
}

// The second at which the share first ends a minute at its upper limit.
std::optional<int> FindLimitUp(const CInstrumentDay& day)
{
    // The day's high is tested in the loop's condition, so a day that never reached the limit
    // reads no minute at all. A share that touched the limit only within a minute gives no result.
    const int limit = CMarket::LimitOn(day.Of(), day.Bar(), true);
    for (int minute = 0; day.Bar().high >= limit && minute < StockHours.Minutes(); ++minute) {
        // The time is the end of the minute: one that starts at 9:30, minute 570 of the day, gives
        // 571 * 60 = 34260.
        if (day.Path().Minute(minute).close >= limit)
            return (StockHours.StartOf(minute) + 1) * 60;
    }
    return std::nullopt;
}

} // namespace

std::vector<DeepWarnRecord> EventsOf(const CQuoteBoard& board, int market)
{
    constexpr int Looks = 14; // at shares, every minute
    std::vector<DeepWarnRecord> events;
    if (market < 0 || market > 1)
        return events;
    std::vector<const CInstrumentDay*> shares;
    for (const auto& day : board.Day().Market(market))
        if (day->Of().kind == InstrumentKind::Share)
            shares.push_back(day.get());
    const int passed = StockHours.Passed(board.Second() / 60);
    // One sequence serves the whole market and day, minute after minute. A call at a later second
    // repeats the earlier draws first, so events already told keep their place and number.
    CChance chance(CChance::Mix(static_cast<std::uint64_t>(board.Day().Day()), static_cast<std::uint64_t>(market) + 1379));
    for (int index = 0; index < passed && !shares.empty(); ++index) {
        std::set<const CInstrumentDay*> told; // one may be looked at twice
        for (int look = 0; look < Looks; ++look) {
            const auto& day = *shares[static_cast<size_t>(chance.Below(static_cast<int>(shares.size())))];
            auto event = EventOf(day, index, chance);
            // Only shares with an event enter the set. A second look at such a share has already
            // used its draws in EventOf when it is dropped here.
            if (event.kind == 0 || !told.insert(&day).second)
                continue;
            const int minute = StockHours.StartOf(index);
            event.market = static_cast<std::uint16_t>(market);
            // Exactly six characters are copied, so the code of a share must not be shorter.
            std::memcpy(event.code, day.Of().code.data(), 6);
            event.number = static_cast<std::int32_t>(events.size());
            event.hour = static_cast<std::uint8_t>(minute / 60);
            // Minutes and seconds share one number: the look with index 5 at 9:47 gives 4720. The
            // last look, 13, comes to second 52, so the seconds rise within the minute and never
            // reach 60.
            event.minuteSecond = static_cast<std::int16_t>(minute % 60 * 100 + look * 4);
            events.push_back(event);
        }
    }
    return events;
}

std::vector<MarketSignal> SignalsOf(const CQuoteBoard& board)
{
    // The slots go up to 21, hence 22 values. Slot 10 is in neither list below and is set only for
    // a share at its limit. A slot that stands twice in a list is twice as likely: slot 0 has 2
    // chances in 11.
    constexpr size_t Slots = 22, RaidSlot = 10;
    // The slots that suit a share: to buy and the strong patterns, or to sell and the turns.
    static constexpr int OfRising[] = { 0, 0, 4, 4, 8, 11, 15, 16, 17, 20, 21 }, OfFalling[] = { 1, 1, 5, 9, 12, 18, 19 };
    std::vector<MarketSignal> signals;
    const auto& day = board.Day();
    const int begin = StockHours.Open() * 60;
    if (board.Second() < begin)
        return signals;

    // The state of the market as a whole, told anew from time to time: rising strongly, rising, falling, falling strongly.
    constexpr int MinutesOfState = 5;
    const auto* index = day.Find(1, "999999");
    for (int minute = 0; index && minute < StockHours.Minutes(); minute += MinutesOfState) {
        const int second = StockHours.StartOf(minute) * 60;
        if (second > board.Second())
            break;
        // The index is read at the start of each stretch. A change of 0.005 sets state 1, and an
        // unchanged index falls into state 2.
        const double change = static_cast<double>(index->LastAt(second)) / index->Bar().reference - 1;
        std::vector<float> states(5);
        states[change > 0.008 ? 0 : change > 0 ? 1 : change > -0.008 ? 2 : 3] = 1;
        signals.push_back({ index, "DPNX", second, states });
        // The same state without the fifth value, which stays 0 in the signal before.
        signals.push_back({ index, "BHH_XLPL", second, { states.begin(), states.begin() + 4 } });
    }
    for (int market : { 0, 1 })
        for (const auto& share : day.Market(market)) {
            if (share->Of().kind != InstrumentKind::Share || share->Bar().volume == 0)
                continue;
            CChance chance(CChance::Mix(share->Of().seed, static_cast<std::uint64_t>(day.Day()) + 4093));
            // Drawn even for a share whose time is then set by its limit, so that the draws after
            // it stay the same.
            const int anySecond = StockHours.StartOf(chance.Below(StockHours.Minutes())) * 60 + chance.Below(60);
            const std::optional<int> sealed = FindLimitUp(*share);
            const int second = sealed.value_or(anySecond);
            // The chance stands before the test for the limit and is therefore drawn in either
            // case. A share at its limit always gets its signal, but not before the minute in
            // which it got there has ended.
            if (!(chance.Hits(0.12) || sealed) || second > board.Second())
                continue;
            std::vector<float> values(Slots);
            const int last = share->LastAt(second);
            // The two lists are arrays of different length; the explicit span gives both branches
            // one type.
            const std::span<const int> fitting = last >= share->Bar().reference ? std::span<const int>(OfRising) : OfFalling;
            // The three draws may meet the same slot, so one to three slots are set. The value is
            // the price: 1234 steps at a divisor of 100 give 12.34.
            for (int i = 0; i < 3; ++i)
                values[static_cast<size_t>(fitting[static_cast<size_t>(chance.Below(static_cast<int>(fitting.size())))])] =
                    static_cast<float>(last) / static_cast<float>(share->Of().divisor);
            if (sealed)
                values[RaidSlot] = static_cast<float>(last) / static_cast<float>(share->Of().divisor);
            // The signal keeps a bare pointer into the board's day and can be used only as long as
            // that day exists.
            signals.push_back({ share.get(), "QZV_ZLXG", second, values });
            if (chance.Hits(0.4))
                signals.push_back({ share.get(), last > share->Bar().reference ? "BHH_L" : "BHH_X", second, { 1 } });
        }
    // Blocks are being lifted, or bought up quietly.
    for (const auto& block : day.Market(1)) {
        // Each instrument has its own sequence, so draws spent on those that aren't blocks don't
        // disturb the others.
        CChance chance(CChance::Mix(block->Of().seed, static_cast<std::uint64_t>(day.Day()) + 4093));
        const int second = StockHours.StartOf(chance.Below(StockHours.Minutes())) * 60;
        if (block->Of().code.starts_with("880") && chance.Hits(0.3) && second <= board.Second())
            signals.push_back(
                { block.get(), block->LastAt(second) > block->Bar().reference ? "BHH_L_BLOCK" : "BHH_X_BLOCK", second, { 1 } });
    }
    // The signals were gathered by group, not by time. The stable order keeps a share's second
    // signal behind its first, as both have the same second.
    std::ranges::stable_sort(signals, {}, &MarketSignal::second);
    return signals;
}
