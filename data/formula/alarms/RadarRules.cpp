#include "data/formula/alarms/RadarRules.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"

namespace
{

enum BookState : std::uint16_t { BookEven = 0, BookOfBids = 1, BookOfAsks = 0xFFFF };
enum LimitState : std::uint16_t { LimitOpen, LimitUp, LimitDown, LimitStates };

constexpr int SharesPerLot = 100;

bool IsExtended(const CodeRecord& code) { return code.market > Shanghai; }

// In the unit of the quote's volumes.
double GetBigVolume(const CodeRecord& code, const RadarSettings& wanted)
{
    constexpr double leastLots = 500, extendedVolume = 500000;
    constexpr double lotsPerShareUnit = 100; // float shares count in 10,000
    if (code.floatShares > 1)
        return std::max(std::trunc(wanted.bigVolume * code.floatShares * lotsPerShareUnit), leastLots);
    return IsExtended(code) ? extendedVolume : leastLots;
}

WarnKind TestExtremes(const QuoteRecord& quote, const RadarSettings& wanted)
{
    if (std::abs(quote.high - quote.low) <= LeastPrice || quote.currentVolume <= 1)
        return WarnNothing;
    if (wanted.findsNewHigh && quote.last > quote.prevClose && std::abs(quote.last - quote.high) < LeastPrice)
        return WarnNewHigh;
    if (wanted.findsNewLow && quote.last < quote.prevClose && std::abs(quote.last - quote.low) < LeastPrice)
        return WarnNewLow;
    return WarnNothing;
}

WarnKind TestBook(CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    constexpr int levels = 5;
    constexpr double bidsPercent = 75, asksPercent = -25, tradesPerOrder = 4;

    const double bigOrder = tradesPerOrder * GetBigVolume(code, wanted);
    double bids = 0, asks = 0;
    bool hasBigBid = false, hasBigAsk = false;
    for (int level = 0; level < levels; ++level) {
        bids += quote.bidVolume[level];
        asks += quote.askVolume[level];
        hasBigBid |= quote.bidVolume[level] >= bigOrder;
        hasBigAsk |= quote.askVolume[level] >= bigOrder;
    }
    const double imbalance = bids + asks > 0 ? (bids - asks) * 100 / (bids + asks) : 0;
    const bool hasSpread = std::abs(quote.ask[0] - quote.bid[0]) > LeastPrice;

    // Both tests share one state. With both on, the same book is found again in every quote; the engine drops such repeats.
    WarnKind kind = WarnNothing;
    const auto test = [&](bool holds, BookState state, WarnKind found) {
        const bool isNew = holds && hasSpread && code.alarmState != state;
        code.alarmState = isNew ? state : BookEven;
        if (isNew)
            kind = found;
    };
    if (wanted.findsBigBids)
        test(imbalance > bidsPercent && IsGiven(quote.ask[0]) && hasBigBid, BookOfBids, WarnBigBids);
    if (wanted.findsBigAsks)
        test(imbalance < asksPercent && IsGiven(quote.bid[0]) && hasBigAsk, BookOfAsks, WarnBigAsks);
    return kind;
}

WarnKind TestLongCandle(const QuoteRecord& quote, float earlier, const RadarSettings& wanted)
{
    constexpr float move = 0.03f, gap = 0.02f;
    const float high = quote.prevClose * (1 + move) - PriceRounding, low = quote.prevClose * (1 - move) + PriceRounding;
    if (wanted.findsLongRise && quote.last >= high && earlier < high && quote.open <= quote.prevClose * (1 - gap) + PriceRounding)
        return WarnLongRise;
    if (wanted.findsLongFall && quote.last <= low && earlier > low && quote.open >= quote.prevClose * (1 + gap) - PriceRounding)
        return WarnLongFall;
    return WarnNothing;
}

WarnKind TestJump(const CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    const bool hasChange = !IsExtended(code) || code.kind != FuturesClass; // futures keep their open interest there
    if (!wanted.findsJumps || !hasChange || quote.serial <= 1 || quote.currentVolume <= 0 || quote.prevClose <= 1)
        return WarnNothing;
    if (std::abs(quote.price52) > wanted.jump * quote.prevClose)
        return quote.price52 > 0 ? WarnJumpUp : WarnJumpDown;
    return WarnNothing;
}

WarnKind TestTrade(const CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    if (GetTradeSide(quote) >= WarnSideUnknown)
        return WarnNothing;
    const double amount = static_cast<double>(quote.currentVolume) * (IsExtended(code) ? 1 : SharesPerLot) * quote.last;
    if (wanted.findsHugeAmount && amount > wanted.hugeAmount)
        return WarnHugeAmount;
    if ((wanted.findsBigVolume || wanted.findsSeries) && quote.currentVolume >= GetBigVolume(code, wanted))
        return WarnBigVolume;
    return WarnNothing;
}

WarnKind TestBands(const QuoteRecord& quote, float earlier, const RadarSettings& wanted)
{
    const bool isFirstTrade = quote.serial < 2;
    const float up = (1 + wanted.riseBand) * quote.prevClose - PriceRounding,
                down = (1 - wanted.fallBand) * quote.prevClose + PriceRounding;
    if (wanted.findsFall && quote.last <= down && (earlier > down || isFirstTrade))
        return WarnFallBand;
    if (wanted.findsRise && quote.last >= up && (earlier < up || isFirstTrade))
        return WarnRiseBand;
    return WarnNothing;
}

WarnKind TestLimitState(CodeRecord& code, const QuoteRecord& quote)
{
    constexpr float leastMove = 0.04f;
    // From the state of the row to that of the column.
    constexpr WarnKind changes[LimitStates][LimitStates] = {
        { WarnNothing, WarnLimitUp, WarnLimitDown },
        { WarnLimitUpOpened, WarnNothing, WarnLimitUpToDown },
        { WarnLimitDownOpened, WarnLimitDownToUp, WarnNothing },
    };

    const bool hasBid = IsGiven(quote.bid[0]), hasAsk = IsGiven(quote.ask[0]);
    LimitState now = LimitOpen;
    if (hasBid && !hasAsk && quote.last > quote.prevClose * (1 + leastMove))
        now = LimitUp;
    else if (hasAsk && !hasBid && quote.last < quote.prevClose * (1 - leastMove))
        now = LimitDown;

    const int before = code.secondAlarmState;
    code.secondAlarmState = now;
    return before < LimitStates ? changes[before][now] : WarnNothing;
}

} // namespace

WarnKind EvalRadar(CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    if (!HasPrices(quote))
        return WarnNothing;

    const bool isTraded = !IsIndexRecord(&code) && code.kind != IndexClass;
    const float earlier = GetEarlierPrice(code, quote);
    const WarnKind byRisingWeight[] = {
        TestExtremes(quote, wanted),
        isTraded ? TestBook(code, quote, wanted) : WarnNothing,
        TestLongCandle(quote, earlier, wanted),
        TestJump(code, quote, wanted),
        isTraded ? TestTrade(code, quote, wanted) : WarnNothing,
        TestBands(quote, earlier, wanted),
        isTraded && wanted.findsLimits && !IsExtended(code) ? TestLimitState(code, quote) : WarnNothing,
    };
    WarnKind kind = WarnNothing;
    for (const WarnKind found : byRisingWeight) {
        if (found != WarnNothing)
            kind = found;
    }
    return kind;
}
