/*
 * Writes a quote and its book into a reply, field after field in a fixed order. The last price
 * goes out as whole steps and the prices around it as differences from that, which keeps the
 * packed numbers small. An index has no levels to show, so its book leaves as plain figures.
 */
#include "quotehost/QuoteEntries.h"

namespace
{

void PutLevels(wire::CWireWriter& reply, const QuoteEntry& entry, const float (&bid)[5], const std::int32_t (&bidVolume)[5],
    const float (&ask)[5], const std::int32_t (&askVolume)[5])
{
    // With 2 decimals, a last price of 10.00 is 1000 steps and a bid of 9.99 goes out as -1. A
    // level priced 0 goes out as -1000.
    const auto last = StepsOf(entry.quote.last, entry.decimals);
    for (int i = 0; i < 5; ++i) {
        reply.PutPacked(StepsOf(bid[i], entry.decimals) - last);
        reply.PutPacked(StepsOf(ask[i], entry.decimals) - last);
        reply.PutPacked(bidVolume[i]);
        reply.PutPacked(askVolume[i]);
    }
}

// Values stay floats and each array is written whole, whereas levels alternate bid and ask.
void PutIndexFigures(wire::CWireWriter& reply, const QuoteRecord& quote)
{
    for (float value : quote.bid)
        reply.Put(value);
    for (auto value : quote.bidVolume)
        reply.PutPacked(value);
    for (float value : quote.ask)
        reply.Put(value);
    for (auto value : quote.askVolume)
        reply.PutPacked(value);
}

} // namespace

void PutQuote(wire::CWireWriter& reply, const QuoteEntry& entry)
{
    const auto& quote = entry.quote;
    // Each price is rounded before subtracting, so last plus difference restores its exact steps.
    const auto steps = [&](float price) { return StepsOf(price, entry.decimals); };
    const auto last = steps(quote.last);
    reply.Put(entry.market);
    reply.PutField(entry.code, 6);
    reply.Put(quote.serial);
    reply.PutPacked(last);
    for (float price : { quote.open, quote.high, quote.low, quote.prevClose })
        reply.PutPacked(steps(price) - last);
    reply.Put(quote.stamp);
    reply.PutPacked(Thousandths(quote.netValue));
    reply.PutPacked(quote.volume);
    reply.PutPacked(quote.currentVolume);
    reply.Put(quote.amount);
    reply.PutPacked(quote.innerVolume);
    reply.PutPacked(quote.outerVolume);
    reply.PutPacked(steps(quote.jump));
    reply.PutPacked(Thousandths(quote.referencePrice));
    if (entry.isIndex)
        PutIndexFigures(reply, quote);
    else
        PutLevels(reply, entry, quote.bid, quote.bidVolume, quote.ask, quote.askVolume);
    reply.Put(quote.flags);
    reply.Put(quote.tradeCount);
    reply.Put(quote.iopv);
}

// Levels are relative to the last price of the entry's quote, so both records must belong
// together.
void PutDepth(wire::CWireWriter& reply, const QuoteEntry& entry, const QuoteDepthRecord& depth)
{
    PutLevels(reply, entry, depth.bid, depth.bidVolume, depth.ask, depth.askVolume);
    reply.PutPacked(Thousandths(depth.averageBid));
    reply.PutPacked(Thousandths(depth.averageAsk));
    reply.PutPacked(depth.totalBidVolume);
    reply.PutPacked(depth.totalAskVolume);
}
