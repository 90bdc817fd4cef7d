#include "quotehost/Flows.h"

#include "platform/base/Text.h"

#include <algorithm>

namespace
{

std::uint16_t Share(double part) { return static_cast<std::uint16_t>(std::clamp(part, 0.0, 1.0) * FullCount + 0.5); }

FlowTotals TotalsOf(const DayBar& bar) { return { static_cast<double>(bar.volume), bar.amount, bar.volume / 12.0 + 1 }; }

FlowHistoryBlock Sum(const CInstrumentDay& today, std::span<const DayBar> days)
{
    FlowHistoryBlock block {};
    double amounts[OrderClasses][2] = {}, total = 0, turnover = 0, growth = 1;
    for (const auto& bar : days) {
        const auto flow = FlowOf(today.Of(), bar);
        for (int k = 0; k < OrderClasses; ++k)
            for (int side : { 0, 1 })
                amounts[k][side] += flow.byDeal[k][side] * bar.amount;
        total += bar.amount;
        growth *= static_cast<double>(bar.close) / bar.reference; // day by day, so that a dividend is no fall
        if (bar.floatShares > 0)                                  // the day's own: there may be more since
            turnover += bar.volume * today.Of().lotSize / (bar.floatShares * 10000.0);
    }
    if (total <= 0)
        return block;
    block.factor = static_cast<float>(total);
    for (int k = 0; k < OrderClasses; ++k)
        block.classes[k].count = { Share(amounts[k][0] / total), Share(amounts[k][1] / total) };
    block.priceChange = static_cast<float>(growth - 1);
    block.turnover = static_cast<float>(turnover);
    return block;
}

} // namespace

OrderFlow FlowOf(const Instrument& it, const DayBar& bar, double buyers)
{
    constexpr double usual[] = { 0.14, 0.24, 0.33, 0.29 };
    constexpr double leads[] = { 1, 0.6, -0.2, -0.7 };
    CChance chance(CChance::Mix(it.seed, static_cast<std::uint64_t>(bar.day) + 4444));
    const double move = bar.reference > 0 && bar.close > 0 ? static_cast<double>(bar.close - bar.reference) / bar.reference : 0;
    const double tilt = std::clamp(9 * move + 0.12 * chance.Normal(), -0.6, 0.6);

    OrderFlow flow;
    double sums[2] = {};
    for (int k = 0; k < OrderClasses; ++k)
        for (int side : { 0, 1 }) {
            const double lead = tilt * leads[k] * (side == 0 ? 1 : -1);
            sums[side] += flow.byOrder[k][side] = usual[k] * (1 + lead) * chance.Between(0.85, 1.15);
        }
    for (int k = 0; k < OrderClasses; ++k)
        for (int side : { 0, 1 }) {
            flow.byOrder[k][side] /= sums[side];
            flow.byDeal[k][side] = flow.byOrder[k][side] * (side == 0 ? buyers : 1 - buyers);
        }
    return flow;
}

OrderFlow FlowOf(const Instrument& it, const DayBar& bar) { return FlowOf(it, bar, BuyersShare(it, bar.day, bar.close, bar.reference)); }

OrderFlow FlowOf(const CInstrumentDay& day, const QuoteRecord& quote)
{
    return FlowOf(day.Of(), day.Bar(), quote.volume > 0 ? static_cast<double>(quote.outerVolume) / quote.volume : 0.5);
}

FlowStatRecord PackFlow(const OrderFlow& flow, const FlowTotals& totals)
{
    FlowStatRecord record {};
    record.factors[0] = static_cast<float>(totals.volume);
    record.factors[1] = static_cast<float>(totals.deals);
    record.factors[2] = static_cast<float>(totals.amount);
    std::uint16_t counts[3][OrderClasses][4];
    for (auto& group : counts)
        for (int k = 0; k < OrderClasses; ++k) {
            group[k][0] = Share(flow.byOrder[k][0]);
            group[k][1] = Share(flow.byOrder[k][1]);
            group[k][2] = Share(flow.byDeal[k][0]);
            group[k][3] = Share(flow.byDeal[k][1]);
        }
    // In numbers of deals the small orders outweigh the large ones.
    constexpr double sizes[] = { 0.05, 0.3, 1.1, 2.1 };
    for (int k = 0; k < OrderClasses; ++k)
        for (auto& count : counts[1][k])
            count = static_cast<std::uint16_t>(count * sizes[k] / 1.4);
    static_assert(sizeof counts == sizeof record.counts);
    std::memcpy(&record.counts, counts, sizeof counts);
    return record;
}

FlowStatRecord FlowRecordAt(const CInstrumentDay& day, const QuoteRecord& quote)
{
    return PackFlow(FlowOf(day, quote), { static_cast<double>(quote.volume), quote.amount, static_cast<double>(quote.tradeCount) });
}

FlowStatHeader FlowHeaderAt(const QuoteRecord& quote, const QuoteDepthRecord& depth)
{
    FlowStatHeader header {};
    header.reserved = quote.stamp;
    header.buyWithdrawn = static_cast<std::int32_t>(quote.volume * 0.35);
    header.sellWithdrawn = static_cast<std::int32_t>(quote.volume * 0.33);
    header.buyPlaced = quote.volume + header.buyWithdrawn + depth.totalBidVolume;
    header.sellPlaced = quote.volume + header.sellWithdrawn + depth.totalAskVolume;
    return header;
}

ListFlow ListFlowAt(const CInstrumentDay& day, const QuoteRecord& quote, int second, int minutes)
{
    const auto& hours = day.Path().Hours();
    const int passed = hours.Passed(second / 60);
    const int start = passed > minutes ? hours.StartOf(passed - minutes) * 60 : 0;
    const Turnover before = day.TurnoverAt(start);
    const double volume = quote.volume - static_cast<double>(before.volume);
    const double buyers = volume > 0 ? (quote.outerVolume - static_cast<double>(before.outer)) / volume : 0.5;
    const double part = quote.amount > 0 ? 1 - before.amount / quote.amount : 0;

    const auto today = FlowOf(day, quote), recent = FlowOf(day.Of(), day.Bar(), buyers);
    ListFlow flow {};
    flow.amount = quote.amount;
    for (int k = 0; k < OrderClasses; ++k) {
        flow.today[k] = { Share(today.byDeal[k][0]), Share(today.byDeal[k][1]) };
        flow.recent[k] = { Share(recent.byDeal[k][0] * part), Share(recent.byDeal[k][1] * part) };
    }
    flow.recentTurnover = day.Bar().floatShares > 0 ? static_cast<float>(volume * day.Of().lotSize / (day.Bar().floatShares * 100)) : 0;
    return flow;
}

CodeExtraBlock FlowHistoryOf(const CInstrumentDay& today)
{
    constexpr size_t spans[] = { 2, 4, 9 };
    CodeExtraBlock extra {};
    const auto bars = today.PastDays();
    for (size_t i = 0; i < std::size(spans) && !bars.empty(); ++i)
        extra.history[i] = Sum(today, bars.last(std::min(bars.size(), spans[i])));
    return extra;
}

ExdayRecord DayStatisticsOf(const CMarket& market, const Instrument& it, const DayBar& bar)
{
    const auto flow = PackFlow(FlowOf(it, bar), TotalsOf(bar));
    ExdayRecord record {};
    record.flow.date = market.Calendar().DateOf(bar.day);
    record.flow.scaleA = flow.factors[0];
    record.flow.scaleB = flow.factors[2];
    record.flow.scaleC = flow.factors[1];
    std::memcpy(record.flow.groupA, flow.counts[0], sizeof record.flow.groupA);
    std::memcpy(record.flow.groupB, flow.counts[2], sizeof record.flow.groupB);
    const auto& deals = flow.counts[1];
    for (int i = 0; i < 4; ++i)
        record.flow.groupC[i] = static_cast<std::uint16_t>(deals[i / 2 * 2][i % 2] + deals[i / 2 * 2 + 1][i % 2]);
    const double price = static_cast<double>(bar.close) / it.divisor;
    const float amounts[] = { static_cast<float>(bar.volume * 1.7), static_cast<float>(bar.volume * 0.35),
        static_cast<float>(bar.volume * 1.72), static_cast<float>(bar.volume * 0.33), static_cast<float>(price * 0.985),
        static_cast<float>(price * 1.015) };
    std::memcpy(record.amounts, amounts, sizeof amounts);
    record.code = text::ToInt(it.code);
    return record;
}
