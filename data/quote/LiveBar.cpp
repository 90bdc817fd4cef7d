#include "data/quote/LiveBar.h"

#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"

#include <bit>

namespace
{

constexpr double MostInField = 4.29e9;

} // namespace

void PackBarVolume(const CodeRecord* code, DayRecord& bar, const QuoteRecord& quote, double volume, bool inLots, bool withCounts)
{
    bar.tailWord = 0;
    const double shares = inLots ? volume * code->lotSize : volume;
    const bool keepLots = inLots && shares > MostInField;
    bar.volume = static_cast<std::uint32_t>(std::clamp(keepLots ? volume : shares, 0.0, MostInField));

    if (HasOpenInterest(code)) {
        bar.amount = std::bit_cast<float>(quote.openInterest);
        bar.tailWord = std::bit_cast<std::uint32_t>(float { quote.settlement });
        return;
    }
    bar.amount = quote.amount * code->amountFactor;
    if (keepLots) {
        bar.tail.volumeFactor = static_cast<std::uint8_t>(std::clamp(code->lotSize, 0.0f, 255.0f));
        bar.tail.marker = VolumeFactorMarker;
    } else if (withCounts) {
        bar.tail.advancing = static_cast<std::uint16_t>(quote.bidVolume[0]);
        bar.tail.declining = static_cast<std::uint16_t>(quote.askVolume[0]);
    }
}

void RebuildLiveBar(const CodeRecord* code, DayRecord& bar, const QuoteRecord& quote, double volume)
{
    constexpr float NoPrice = 0.0003f;
    const float close = GetCurrentPrice(quote);
    const auto orClose = [&](float price) { return price < NoPrice ? close : price; };
    bar.open = orClose(quote.open);
    bar.high = orClose(quote.high);
    bar.low = orClose(quote.low);
    bar.close = close;
    // Quotes count lots, day bars of shares count shares.
    const bool inLots = code->market <= Shanghai && IsShareKindCode(code->market, text::Field(code->code, sizeof code->code));
    PackBarVolume(code, bar, quote, volume, inLots, IsIndexRecord(code));
}
