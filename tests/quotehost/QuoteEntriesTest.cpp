/*
 * Builds one quote and one depth record with known numbers and compares their encoding, byte for
 * byte, with a fixed text of hex digits. PutQuote and PutDepth write to the same reply, one after
 * the other and behind the count of entries, and MakeFrame then puts a header before that body. A
 * change of field order, width or number packing shows up here.
 */
#include "quotehost/QuoteEntries.h"

#include "quotehost/QuoteHost.h"

#include <gtest/gtest.h>

namespace
{

std::string Hex(std::string_view bytes)
{
    std::string hex;
    for (unsigned char byte : bytes)
        hex += text::Format("%02X ", byte);
    // Cuts off the last blank. For empty input the length wraps around to the largest number, and
    // substr then returns the empty text as it is.
    return hex.substr(0, hex.size() - 1);
}

} // namespace

// The very bytes that terminals are tested with.
TEST(QuoteEntries, LieOnTheWireAsAgreed)
{
    QuoteRecord quote {};
    quote.serial = 57;
    quote.prevClose = 10.45f, quote.open = 10.40f, quote.high = 10.60f, quote.low = 10.35f, quote.last = 10.50f;
    quote.stamp = 1001;
    quote.volume = 12345, quote.currentVolume = 20, quote.amount = 12900000, quote.outerVolume = 6000;
    quote.tradeCount = 321;
    QuoteDepthRecord depth {};
    for (int i = 0; i < 5; ++i) {
        quote.bid[i] = 10.49f - 0.01f * static_cast<float>(i), quote.ask[i] = 10.50f + 0.01f * static_cast<float>(i);
        quote.bidVolume[i] = 100 * (i + 1), quote.askVolume[i] = 200 * (i + 1);
        // The deeper levels go on where the quote's five end: bids from 10.49 to 10.45 and then
        // from 10.44, asks from 10.50 to 10.54 and then from 10.55.
        depth.bid[i] = 10.44f - 0.01f * static_cast<float>(i), depth.ask[i] = 10.55f + 0.01f * static_cast<float>(i);
        depth.bidVolume[i] = 100, depth.askVolume[i] = 200;
    }
    depth.averageBid = 10.42f, depth.averageAsk = 10.58f, depth.totalBidVolume = 50000, depth.totalAskVolume = 60000;

    wire::CWireWriter reply;
    reply.Put<std::uint16_t>(1);
    const QuoteEntry entry { 1, "600000", 2, false, quote };
    PutQuote(reply, entry);
    PutDepth(reply, entry, depth);
    EXPECT_EQ(Hex(reply.Bytes()),
        "01 00 01 36 30 30 30 30 30 39 00 B4 10 13 14 1D 09 E9 03 00 00 00 F2 C0 01 28 A0 D6 44 4B 00 E0 5D 00 00 01 00 C8 01 90 03 03 02 90 03 A0 06 05 04 "
        "D8 04 B0 09 07 06 A0 06 C0 0C 09 08 E8 07 D0 0F 00 00 41 01 00 00 00 00 00 00 0B 0A C8 01 90 03 0D 0C C8 01 90 03 0F 0E C8 01 90 03 11 10 C8 01 90 "
        "03 13 12 C8 01 90 03 E8 A2 01 A8 A5 01 A0 8D 06 C0 A9 07");

    // Take comes after the comparison of the body above, as it hands the bytes over. Nothing is
    // packed, so the header doesn't depend on what a compression makes of them.
    const auto frame = MakeFrame({ wire::MainHostLink, 2049, 41, 2, 15, 15 }, wire::TypeQuotes, reply.Take(), Packing::Never);
    EXPECT_EQ(Hex(std::string_view(frame).substr(0, 22)), "00 00 00 00 00 01 08 29 00 02 26 05 75 00 75 00 3A 3B 3A 0D 0B 0B");
}
