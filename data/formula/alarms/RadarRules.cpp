/*
 * Tests a quote against the radar's rules and picks one event from what they find. EvalRadar runs
 * the tests in order of rising weight, and the last hit wins. Some compare the quote with an
 * earlier price to notice a crossing; those of order book and price limit compare it with a state
 * kept in the code record. They therefore change that record, and the result depends on the quotes
 * that came before.
 */
#include "data/formula/alarms/RadarRules.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"

#include <algorithm>
#include <cmath>

namespace
{

enum BookState : std::uint16_t { BookEven = 0, BookOfBids = 1, BookOfAsks = 0xFFFF };
// The last name is the number of states and gives the size of the table in TestLimitState.
enum LimitState : std::uint16_t { LimitOpen, LimitUp, LimitDown, LimitStates };

bool IsExtended(const CodeRecord& code) { return code.market > Shanghai; }

// In lots, of which bonds have others than shares.
double GetBigVolume(const CodeRecord& code, const RadarSettings& wanted)
{
    constexpr double leastLots = 500, extendedVolume = 500000;
    constexpr double sharesPerUnit = 10000; // of the float shares
    // The setting is a fraction of the float. With 0.001, 20000 units of float shares and 100
    // shares per lot it gives 0.001 * 20000 * 100 = 2000 lots; with 1000 units it would be 100,
    // which is raised to 500.
    if (code.floatShares > 1)
        return std::max(std::trunc(wanted.bigVolume * code.floatShares * (sharesPerUnit / GetUnitsPerLot(code))), leastLots);
    return IsExtended(code) ? extendedVolume : leastLots;
}

WarnKind TestExtremes(const QuoteRecord& quote, const RadarSettings& wanted)
{
    // Without a range between high and low, the last price would be both at once. Trades of a
    // single lot don't count either.
    if (std::abs(quote.high - quote.low) <= LeastPrice || quote.currentVolume <= 1)
        return WarnNothing;
    // A new high counts only above the previous close. It holds for every quote that stays at the
    // high, so the engine has to sort out repeats.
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

    // One level alone must hold this much: where 2000 lots are a big trade, an order of 8000.
    const double bigOrder = tradesPerOrder * GetBigVolume(code, wanted);
    double bids = 0, asks = 0;
    bool hasBigBid = false, hasBigAsk = false;
    for (int level = 0; level < levels; ++level) {
        bids += quote.bidVolume[level];
        asks += quote.askVolume[level];
        hasBigBid |= quote.bidVolume[level] >= bigOrder;
        hasBigAsk |= quote.askVolume[level] >= bigOrder;
    }
    // Runs from -100, only asks, to 100, only bids; an empty book counts as even. Bids of 900
    // against asks of 100 give 80, which is enough for big bids.
    const double imbalance = bids + asks > 0 ? (bids - asks) * 100 / (bids + asks) : 0;
    const bool hasSpread = std::abs(quote.ask[0] - quote.bid[0]) > LeastPrice;

    // Both tests share one state. With both on, the same book is found again in every quote; the engine drops such repeats.
    WarnKind kind = WarnNothing;
    // Reports a book only when the stored state differs, and sets the state back to even
    // otherwise. The next quote with such a book is then new again.
    const auto test = [&](bool holds, BookState state, WarnKind found) {
        const bool isNew = holds && hasSpread && code.alarmState != state;
        code.alarmState = isNew ? state : BookEven;
        if (isNew)
            kind = found;
    };
    // Without an ask price nobody sells, which is a matter for TestLimitState.
    if (wanted.findsBigBids)
        test(imbalance > bidsPercent && IsGiven(quote.ask[0]) && hasBigBid, BookOfBids, WarnBigBids);
    if (wanted.findsBigAsks)
        test(imbalance < asksPercent && IsGiven(quote.bid[0]) && hasBigAsk, BookOfAsks, WarnBigAsks);
    return kind;
}

// The previous close moved by a fraction. A price exactly there counts as beyond it, so both must be free of noise.
double GetBand(const QuoteRecord& quote, double fraction)
{
    // The rounding shifts the band towards the previous close: from 10 and 0.03 comes a little
    // less than 10.30, from -0.03 a little more than 9.70.
    return WithoutNoise(quote.prevClose) * (1 + fraction) - std::copysign(PriceRounding, fraction);
}

WarnKind TestLongCandle(const QuoteRecord& quote, float earlier, const RadarSettings& wanted)
{
    constexpr double move = 0.03, gap = 0.02;
    const double last = WithoutNoise(quote.last), open = WithoutNoise(quote.open);
    const double high = GetBand(quote, move), low = GetBand(quote, -move);
    // With a previous close of 10 the day must have opened at 9.80 or lower and the price now
    // reach 10.30. The earlier price must still be below that, so it is found on crossing and not
    // for as long as it stays there.
    if (wanted.findsLongRise && last >= high && earlier < high && open <= GetBand(quote, -gap))
        return WarnLongRise;
    if (wanted.findsLongFall && last <= low && earlier > low && open >= GetBand(quote, gap))
        return WarnLongFall;
    return WarnNothing;
}

WarnKind TestJump(const CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    const bool hasChange = !IsExtended(code) || code.kind != FuturesClass; // futures keep their open interest there
    // Leaves out the first trade and whatever closed at 1 or less, where a small step is already a
    // large share of the price.
    if (!wanted.findsJumps || !hasChange || quote.serial <= 1 || quote.currentVolume <= 0 || quote.prevClose <= 1)
        return WarnNothing;
    // The setting is a fraction of the previous close: 0.01 at a close of 20 needs a jump of more
    // than 0.20.
    if (std::abs(quote.jump) > wanted.jump * quote.prevClose)
        return quote.jump > 0 ? WarnJumpUp : WarnJumpDown;
    return WarnNothing;
}

WarnKind TestTrade(const CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    if (GetTradeSide(quote) >= WarnSideUnknown)
        return WarnNothing;
    const double amount = quote.currentVolume * GetMoneyOfLot(code, quote.last);
    // Comes first, so a trade that is big in both senses is reported by its amount and doesn't
    // count towards a series.
    if (wanted.findsHugeAmount && amount > wanted.hugeAmount)
        return WarnHugeAmount;
    // A series is counted from these events, so they are needed even if single big trades aren't
    // wanted; IsWanted keeps those from being shown.
    if ((wanted.findsBigVolume || wanted.findsSeries) && quote.currentVolume >= GetBigVolume(code, wanted))
        return WarnBigVolume;
    return WarnNothing;
}

WarnKind TestBands(const QuoteRecord& quote, float earlier, const RadarSettings& wanted)
{
    // An opening price beyond the band has crossed nothing, so the first trade counts without an
    // earlier price on the other side.
    const bool isFirstTrade = quote.serial < 2;
    const double last = WithoutNoise(quote.last);
    const double up = GetBand(quote, WithoutNoise(wanted.riseBand)), down = GetBand(quote, -WithoutNoise(wanted.fallBand));
    if (wanted.findsFall && last <= down && (earlier > down || isFirstTrade))
        return WarnFallBand;
    if (wanted.findsRise && last >= up && (earlier < up || isFirstTrade))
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

    // A limit is recognised by the empty side of the book, not by a calculated price. The least
    // move keeps a quiet instrument without asks from passing as limit up: from 10 it must trade
    // above 10.40.
    const bool hasBid = IsGiven(quote.bid[0]), hasAsk = IsGiven(quote.ask[0]);
    LimitState now = LimitOpen;
    if (hasBid && !hasAsk && quote.last > quote.prevClose * (1 + leastMove))
        now = LimitUp;
    else if (hasAsk && !hasBid && quote.last < quote.prevClose * (1 - leastMove))
        now = LimitDown;

    const int before = code.secondAlarmState;
    code.secondAlarmState = now;
    // A state outside the table reports nothing, but the new one is stored already and serves the
    // next quote. From LimitUp to LimitOpen the table gives WarnLimitUpOpened.
    return before < LimitStates ? changes[before][now] : WarnNothing;
}

} // namespace

WarnKind EvalRadar(CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted)
{
    if (!HasPrices(quote))
        return WarnNothing;

    const bool isTraded = !IsIndexRecord(&code) && code.kind != IndexClass;
    const float earlier = GetEarlierPrice(code, quote);
    // All tests that apply run, even if a weightier one will hit, because those of book and limit
    // must bring their states up to date. The order of this list is the ranking.
    const WarnKind byRisingWeight[] = {
        TestExtremes(quote, wanted),
        isTraded ? TestBook(code, quote, wanted) : WarnNothing,
        TestLongCandle(quote, earlier, wanted),
        isTraded ? TestJump(code, quote, wanted) : WarnNothing, // indexes count their rising issues there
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
