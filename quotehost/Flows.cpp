/*
 * Splits what was traded into buys and sells of four order sizes and packs the result for replies,
 * list columns and files. FlowOf works from a finished daily bar and FlowBetween from a stretch of
 * the current day; both hand their totals to Divide, whose chance is seeded by instrument and day,
 * so that repeated questions agree. The flow of an index is the sum of its members' flows. Packed
 * records hold fractions of a total beside the total itself, so a reader has to multiply the two.
 */
#include "quotehost/Flows.h"

#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Clamped before the cast, since a fraction slightly outside 0 to 1 would not fit the scale.
// Adding 0.5 rounds to the nearest: 0.25 becomes a quarter of FullCount.
std::uint16_t Share(double part) { return static_cast<std::uint16_t>(std::clamp(part, 0.0, 1.0) * FullCount + 0.5); }

// The instruments whose flows make up that of this one.
std::vector<const CInstrumentDay*> PartsOf(const CTradingDay& market, const CInstrumentDay& day)
{
    // An index without members stands for itself, so the result is never empty.
    auto members = day.Of().IsIndex() ? market.MembersOf(day.Of()) : std::vector<const CInstrumentDay*>();
    return members.empty() ? std::vector { &day } : members;
}

FlowHistoryBlock Sum(std::span<const CInstrumentDay* const> parts, const CInstrumentDay& today, size_t days)
{
    // At most the bars there are: a young instrument adds fewer days.
    const auto last = [days](std::span<const DayBar> bars) { return bars.last(std::min(bars.size(), days)); };
    FlowHistoryBlock block {};
    OrderFlow flow;
    for (const auto* part : parts)
        for (const auto& bar : last(part->PastDays()))
            flow += FlowOf(part->Of(), bar, FlowAmount);
    // Ends here with a zeroed block when nothing was traded, which also protects the divisions
    // below.
    if (flow.total <= 0)
        return block;
    // Flows are summed over the parts, but rise and turnover come from the instrument's own bars.
    // A day from 10 to 11 and one from 10 to 9.9 make 1.1 * 0.99 = 1.089, stored as 0.089.
    // Turnover is a fraction: 5,000 lots of 100 out of 1,000 units of 10,000 shares add 0.05.
    double turnover = 0, growth = 1;
    for (const auto& bar : last(today.PastDays())) {
        growth *= static_cast<double>(bar.close) / bar.reference; // day by day, so that a dividend is no fall
        if (bar.floatShares > 0)                                  // the day's own: there may be more since
            turnover += bar.volume * today.Of().lotSize / (bar.floatShares * 10000.0);
    }
    block.factor = static_cast<float>(flow.total);
    for (int k = 0; k < OrderClasses; ++k)
        block.classes[k].count = { Share(flow.byDeal[k][0] / flow.total), Share(flow.byDeal[k][1] / flow.total) };
    block.priceChange = static_cast<float>(growth - 1);
    block.turnover = static_cast<float>(turnover);
    return block;
}

// What the orders of each size had of a total, by the part that buyers took and the average rise of the price at which each side did.
OrderFlow Divide(const Instrument& it, int day, double total, double buyers, double riseOfBuys, double riseOfSells)
{
    // From the largest orders to the smallest. Both usual and waits sum to 1, and the totals of a
    // side rely on that for waits.
    constexpr double usual[] = { 0.14, 0.24, 0.33, 0.29 };
    constexpr double leads[] = { 1, 0.6, -0.2, -0.7 };
    constexpr double waits[] = { 0, 0, 0.53, 0.47 }; // large orders take the price; smaller ones have waited for whoever does
    constexpr double tiltByRise = 5, mostTilt = 0.9;
    // The measure isn't part of the seed, so volume, deals and amount of a day are split with the
    // same draws and fit each other.
    CChance chance(CChance::Mix(it.seed, static_cast<std::uint64_t>(day) + 4444));
    const double mood = 0.12 * chance.Normal();
    const auto tilt = [&](double rise) { return std::clamp(tiltByRise * rise + mood, -mostTilt, mostTilt); };
    // The sign is turned for sells: on a rise large orders buy more and sell less. With the tilt
    // limited to 0.9, no class can become negative below.
    const double tilts[] = { tilt(riseOfBuys), -tilt(riseOfSells) }, parts[] = { buyers, 1 - buyers };

    OrderFlow flow { .total = total };
    for (int side : { 0, 1 }) {
        double weights[OrderClasses], sum = 0, lead = 0;
        for (int k = 0; k < OrderClasses; ++k) {
            sum += weights[k] = usual[k] * chance.Between(0.85, 1.15);
            lead += weights[k] * leads[k];
        }
        for (int k = 0; k < OrderClasses; ++k) {
            // Taking off the weighted mean of the leads makes the shifts cancel out, so the
            // classes of a side still add up to total * parts[side].
            const double part = total * weights[k] / sum, ahead = leads[k] - lead / sum; // so that the sizes keep their sum
            flow.byDeal[k][side] = part * (1 + ahead * tilts[side]) * parts[side];
            // Orders that waited are met by the other side, so its part is added here. With a
            // total of 1,000 and buyers at 0.6, the buys by deal sum to 600 and those by order to
            // 600 + 400 = 1,000.
            flow.byOrder[k][side] = flow.byDeal[k][side] + total * waits[k] * parts[1 - side];
        }
    }
    return flow;
}

} // namespace

OrderFlow& OrderFlow::operator+=(const OrderFlow& other)
{
    // Absolute sums are added, not fractions, so larger parts weigh more.
    total += other.total;
    for (int k = 0; k < OrderClasses; ++k)
        for (int side : { 0, 1 }) {
            byOrder[k][side] += other.byOrder[k][side];
            byDeal[k][side] += other.byDeal[k][side];
        }
    return *this;
}

OrderFlow FlowOf(const Instrument& it, const DayBar& bar, FlowMeasure measure)
{
    // In the order of FlowMeasure, which is the index below. The number of deals is estimated from
    // the volume: 1,200 gives 101.
    const double totals[] = { static_cast<double>(bar.volume), bar.volume / 12.0 + 1, bar.amount };
    // A bar has one average for both sides, so buys and sells get the same rise.
    const double rise = bar.Average() / bar.reference - 1;
    return Divide(it, bar.day, totals[measure], BuyersShare(it, bar), rise, rise);
}

OrderFlow FlowBetween(const CQuoteBoard& board, const CInstrumentDay& day, FlowMeasure measure, int start, int end)
{
    OrderFlow flow;
    for (const CInstrumentDay* part : PartsOf(board.Day(), day)) {
        const Turnover before = part->TurnoverAt(start);
        Turnover until = part->TurnoverAt(end);
        // At the board's present second the quote's own figures replace those of the path, so that
        // the flow agrees with the quote sent beside it.
        if (end == board.SecondOf(*part)) {
            const QuoteRecord& quote = board.QuoteOf(*part);
            until.volume = static_cast<std::uint32_t>(quote.volume);
            until.outer = static_cast<std::uint32_t>(quote.outerVolume);
            until.deals = static_cast<std::uint32_t>(quote.tradeCount);
            until.amount = quote.amount;
        }
        // Turnovers count from the start of the day, so a stretch is the difference of two. What
        // buyers didn't take counts as sold.
        const double volume = until.volume - before.volume, bought = until.outer - before.outer, sold = volume - bought;
        // A part without trades adds nothing, and its share of buyers would divide by zero.
        if (volume <= 0)
            continue;
        const double totals[] = { volume, static_cast<double>(until.deals - before.deals), until.amount - before.amount };
        // Rises are running sums as well. Their difference divided by the volume of that side
        // gives the average rise within the stretch.
        const auto first = part->RisesAt(start, before), last = part->RisesAt(end, until);
        flow += Divide(part->Of(), part->Bar().day, totals[measure], bought / volume, (last.bought - first.bought) / std::max(bought, 1.0),
            (last.sold - first.sold) / std::max(sold, 1.0));
    }
    return flow;
}

void PackFlow(FlowStatRecord& record, FlowMeasure measure, const OrderFlow& flow)
{
    // In numbers of deals the small orders outweigh the large ones.
    constexpr double sizes[] = { 0.05 / 1.4, 0.3 / 1.4, 1.1 / 1.4, 2.1 / 1.4 };
    record.factors[measure] = static_cast<float>(flow.total);
    for (int k = 0; k < OrderClasses; ++k)
        for (int side : { 0, 1 }) {
            // The lower limit of 1 keeps an empty flow from dividing by zero; its shares become 0.
            const double unit = (measure == FlowDeals ? sizes[k] : 1) / std::max(flow.total, 1.0);
            // Places 0 and 1 hold buys and sells by order, 2 and 3 the same by deal.
            record.counts[measure][k][side] = Share(flow.byOrder[k][side] * unit);
            record.counts[measure][k][2 + side] = Share(flow.byDeal[k][side] * unit);
        }
}

FlowStatRecord FlowRecordAt(const CQuoteBoard& board, const CInstrumentDay& day)
{
    FlowStatRecord record {};
    for (const FlowMeasure measure : { FlowVolume, FlowDeals, FlowAmount })
        PackFlow(record, measure, FlowBetween(board, day, measure, 0, board.SecondOf(day)));
    return record;
}

FlowStatHeader FlowHeaderAt(const QuoteRecord& quote, const QuoteDepthRecord& depth)
{
    FlowStatHeader header {};
    header.reserved = quote.stamp;
    // Withdrawn orders are a fixed part of the volume: 1,000 traded means 350 buys and 330 sells
    // withdrawn. They must be set before the placed ones, which include them.
    header.buyWithdrawn = static_cast<std::int32_t>(quote.volume * 0.35);
    header.sellWithdrawn = static_cast<std::int32_t>(quote.volume * 0.33);
    // An index of the whole market trades so much on a busy day that its orders don't fit.
    const auto add = [&quote](std::int64_t withdrawn, std::int64_t waiting) {
        // What was placed is what was traded, withdrawn or still waits. The sum is made in 64
        // bits, so that it is clipped and doesn't overflow.
        return static_cast<std::int32_t>(std::min<std::int64_t>(quote.volume + withdrawn + waiting, INT32_MAX));
    };
    header.buyPlaced = add(header.buyWithdrawn, depth.totalBidVolume);
    header.sellPlaced = add(header.sellWithdrawn, depth.totalAskVolume);
    return header;
}

ListFlow ListFlowAt(const CQuoteBoard& board, const CInstrumentDay& day, int minutes)
{
    const auto& hours = day.Path().Hours();
    const int end = board.SecondOf(day), passed = hours.Passed(end / 60);
    // Counted in trading minutes, so a stretch can reach back over a break: after 100 minutes, the
    // last 5 begin at StartOf(95). If no more than the asked minutes have passed, it starts with
    // the day.
    const int start = passed > minutes ? hours.StartOf(passed - minutes) * 60 : 0;
    const OrderFlow today = FlowBetween(board, day, FlowAmount, 0, end), recent = FlowBetween(board, day, FlowAmount, start, end);
    ListFlow flow {};
    flow.amount = static_cast<float>(today.total);
    // Recent flows are divided by the whole day's total too, because the list keeps only that one
    // amount to multiply them by.
    const double whole = std::max(today.total, 1.0);
    for (int k = 0; k < OrderClasses; ++k) {
        flow.today[k] = { Share(today.byDeal[k][0] / whole), Share(today.byDeal[k][1] / whole) };
        flow.recent[k] = { Share(recent.byDeal[k][0] / whole), Share(recent.byDeal[k][1] / whole) };
    }
    const double volume = board.QuoteOf(day).volume - static_cast<double>(day.TurnoverAt(start).volume);
    // A percentage, unlike the fraction in Sum: shares / (units * 10,000) * 100 shortens to a
    // divisor of units * 100. Here 5,000 lots of 100 out of 1,000 units give 5.
    flow.recentTurnover = day.FloatShares() > 0 ? static_cast<float>(volume * day.Of().lotSize / (day.FloatShares() * 100)) : 0;
    return flow;
}

CodeExtraBlock FlowHistoryOf(const CTradingDay& market, const CInstrumentDay& today)
{
    // Past days only; together with today they make 3, 5 and 10, and FlowColumnValue adds today's
    // part.
    constexpr size_t spans[] = { 2, 4, 9 };
    CodeExtraBlock extra {};
    const auto parts = PartsOf(market, today);
    for (size_t i = 0; i < std::size(spans); ++i)
        extra.history[i] = Sum(parts, today, spans[i]);
    return extra;
}

ExdayRecord DayStatisticsOf(const CMarket& market, const Instrument& it, const DayBar& bar)
{
    FlowStatRecord flow {};
    for (const FlowMeasure measure : { FlowVolume, FlowDeals, FlowAmount })
        PackFlow(flow, measure, FlowOf(it, bar, measure));
    ExdayRecord record {};
    record.flow.date = market.Calendar().DateOf(bar.day);
    // The record has its groups in the order volume, amount, deals, while the measures run volume,
    // deals, amount. Hence the indices 0, 2, 1 here and for the groups below.
    record.flow.scaleA = flow.factors[0];
    record.flow.scaleB = flow.factors[2];
    record.flow.scaleC = flow.factors[1];
    std::memcpy(record.flow.groupA, flow.counts[0], sizeof record.flow.groupA);
    std::memcpy(record.flow.groupB, flow.counts[2], sizeof record.flow.groupB);
    const auto& deals = flow.counts[1];
    // Deals are folded from four classes into two, by order only: places 0 and 1 are buys and
    // sells of classes 0 and 1 together, places 2 and 3 those of classes 2 and 3.
    for (int i = 0; i < 4; ++i)
        record.flow.groupC[i] = static_cast<std::uint16_t>(deals[i / 2 * 2][i % 2] + deals[i / 2 * 2 + 1][i % 2]);
    const double price = static_cast<double>(bar.close) / it.divisor;
    const float amounts[] = { static_cast<float>(bar.volume * 1.7), static_cast<float>(bar.volume * 0.35),
        static_cast<float>(bar.volume * 1.72), static_cast<float>(bar.volume * 0.33), static_cast<float>(price * 0.985),
        static_cast<float>(price * 1.015) };
    // Copied by position, so the order of the list above matters. Whatever follows in the record
    // stays zeroed.
    std::memcpy(record.amounts, amounts, sizeof amounts);
    record.code = text::ToInt(it.code);
    return record;
}
