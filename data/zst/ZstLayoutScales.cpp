// How high and low the chart reaches: prices around their centre, volumes, and the pane below.

#include "data/pages/ChartStates.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/zst/ZstIndicator.h"
#include "data/zst/ZstLayout.h"
#include "data/zst/ZstTrades.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace
{

// The axis of the pane has four bands, so its end is rounded up to a multiple of four.
int RoundForPane(double largest)
{
    // 100 becomes 105, then 108. The upper limit keeps both the cast and the added 3 within an
    // int.
    const int value = static_cast<int>(std::min(std::max(largest, 4.0) * 1.05, 2.0e9));
    return (value + 3) / 4 * 4;
}

bool IsCentredOnOpen(const CUnit& unit, const QuoteRecord& quote)
{
    // Holds for the current day alone, and not with FullAxis, which has a centre of its own.
    // Without an opening price the previous close stays the centre.
    return unit.Value == 0 && unit.NoPriceLimit && g_charts.isCentredOnOpen && g_charts.intradayAxis != FullAxis && IsGiven(quote.open);
}

// Halfway between the day's highest and lowest price; 0 before the first one. In a replay the quote must not be asked for them: it
// would give away the rest of the day.
double GetMiddleOfDay(const CZstMinutes& minutes)
{
    float high = minutes.m_quote.high, low = minutes.m_quote.low;
    if (minutes.m_replayOn) {
        // Only the minutes shown so far are looked at, starting from the first one's price, so
        // that low doesn't begin at 0.
        const auto shown = std::span(minutes.m_today).first(static_cast<size_t>(minutes.GetMinutesShown()));
        high = low = shown.empty() ? 0 : shown[0].price;
        for (const ZstMinuteRecord& minute : shown) {
            high = std::max(high, float { minute.price });
            low = std::min(low, float { minute.price });
        }
    }
    return IsGiven(high) && IsGiven(low) ? (static_cast<double>(high) + static_cast<double>(low)) / 2 : 0;
}

} // namespace

// What the prices, volumes and open interest of the minutes reach. The volume starts at 30, so a
// few small trades don't fill the whole height.
struct CZstLayout::Extremes
{
    double high = 0, low = 0;
    double volume = 30;
    double oiMax = 0, oiMin = 0;

    void Take(double price)
    {
        // Take can only widen the range, so FindExtremes must put a real price into both ends
        // first. From 0, low would stay there.
        high = std::max(high, price);
        low = std::min(low, price);
    }
};

// UpdateReferencePrice leaves the centre alone while the minutes of another day are awaited.
// Without this, the prices of the instrument before would stay the centre until then.
void CZstLayout::Forget() { m_axisCentre = 0; }

void CZstLayout::UpdateReferencePrice(const CUnit& unit, const CZstMinutes& minutes)
{
    const QuoteRecord& quote = minutes.m_quote;
    if (unit.Value > 0 && !minutes.m_dataReady)
        return; // the axis stays until the other day has come
    const bool isCentredOnOpen = IsCentredOnOpen(unit, quote);
    m_axisCentre = static_cast<double>(isCentredOnOpen ? quote.open : quote.prevClose);
    // Set before the centre may move to the middle of the day, so that changes in per cent still
    // count from the open or the previous close.
    m_percentBase = m_axisCentre;
    constexpr float bigIndex = 1000;
    const bool isBig = (unit.IsIndex || (unit.IsExtended && unit.Code->kind == IndexClass)) && quote.prevClose > bigIndex;
    // Large indices and prices from 100000 on have labels without decimals.
    m_axisDecimals = isBig || m_axisCentre >= 100000 ? 0 : unit.PriceDecimals;
    const double middle = unit.Value == 0 && g_charts.intradayAxis == FullAxis ? GetMiddleOfDay(minutes) : 0;
    if (IsGiven(middle)) {
        // The centre is brought to a price that the axis can show: with two decimals, 10.037
        // becomes 10.04.
        const double steps = std::pow(10, m_axisDecimals);
        m_axisCentre = std::round(middle * steps) / steps;
    }
}

void CZstLayout::TakeMinutes(Extremes& all, const CZstMinutes& minutes, const ZstDay& day, int count)
{
    const bool isFutures = minutes.HasOpenInterest();
    for (int i = 0; i < count; ++i) {
        const ZstMinuteRecord& minute = day[static_cast<size_t>(i)];
        // A minute without a price is left out altogether, its volume and open interest too.
        if (!IsGiven(minute.price))
            continue;
        all.Take(static_cast<double>(minute.price));
        if (minutes.HasIopv() && IsGiven(minute.iopv))
            all.Take(static_cast<double>(minute.iopv));
        all.volume = std::max(all.volume, static_cast<double>(minute.volume));
        // An open interest of 0 means that none is known; it would pull the lower end down to 0.
        if (isFutures && minute.openInterest > 0) {
            all.oiMax = std::max(all.oiMax, static_cast<double>(minute.openInterest));
            all.oiMin = std::min(all.oiMin, static_cast<double>(minute.openInterest));
        }
    }
}

CZstLayout::Extremes CZstLayout::FindExtremes(const CUnit& unit, const CZstMinutes& minutes)
{
    const QuoteRecord& quote = minutes.m_quote;
    const auto close = static_cast<double>(quote.prevClose);
    // Before the first trade the quote has no high or low, and the previous close stands in for
    // them.
    Extremes all { quote.high > 0.0003f ? static_cast<double>(quote.high) : close,
        quote.low > 0.0003f ? static_cast<double>(quote.low) : close };
    // During a replay the quote's highest and lowest price must not be used: they would give away the rest of the day.
    if (const ZstMinuteRecord* first = minutes.m_replayOn ? minutes.GetRecord({ 0, 0 }) : nullptr; first && IsGiven(first->price))
        all.high = all.low = static_cast<double>(first->price);
    // Both ends start from the first minute's open interest, as a lowest value that starts at 0
    // could never rise.
    all.oiMax = all.oiMin = minutes.m_today[0].openInterest;
    TakeMinutes(all, minutes, minutes.m_today, minutes.GetMinutesShown());
    for (int i = 0; i < minutes.m_extraDays; ++i) {
        const ZstEarlierDay& day = minutes.m_days[static_cast<size_t>(i)];
        // Days that have not come or have no previous close don't stretch the axis.
        if (day.minutes && IsGiven(day.prevClose))
            TakeMinutes(all, minutes, *day.minutes, minutes.GetMinutesShown(i));
    }
    const bool isPast = unit.Value > 0;
    for (const ChartOrder& order : g_chartOrders) {
        constexpr double margin = 0.006;
        // Buy orders for this instrument widen the axis on the current day; orders of another
        // market or code don't.
        if (isPast || order.side != BuyAction || order.market != unit.Market || order.code != text::Field(unit.Code->code))
            continue;
        // The order's line gets 0.6 per cent of room on both sides: 10 makes the axis take in
        // 10.06 and 9.94.
        all.Take(static_cast<double>(order.price) * (1 + margin));
        all.Take(static_cast<double>(order.price) * (1 - margin));
    }
    return all;
}

// How far prices, overlays and limits lie from the axis' centre.
void CZstLayout::ScalePrices(const CUnit& unit, const CZstMinutes& minutes)
{
    // This comes first, because Reach measures each price from the centre. ScaleAverages,
    // ScaleIndicators and ScalePanes then build on the half range that is left here.
    UpdateReferencePrice(unit, minutes);
    m_isFlipped = g_charts.isIntradayFlipped;
    const Extremes all = FindExtremes(unit, minutes);
    m_volumeMax = all.volume * 1.1;
    // With open interest from 5000 to 5400 the scale goes from 4880 to 5520. The least spread of
    // 100 keeps it from shrinking to nothing when the value doesn't change.
    const double spread = std::max(std::floor(all.oiMax - all.oiMin), 100.0);
    m_oiMin = std::max(all.oiMin - spread * 0.3, 0.0);
    m_oiMax = all.oiMax + spread * 0.3;

    // On a quiet day the axis still reaches so far from its centre, or the smallest moves would fill the chart.
    const int axis = unit.Value > 0 ? OrdinaryAxis : g_charts.intradayAxis;
    // Starts again from 0, since Reach never makes the range smaller.
    m_axisHalfRange = 0;
    Reach(all.high);
    Reach(all.low);
    // The least range is a part of the centre: a part of 0.01 at a centre of 10 gives 0.1 each
    // way.
    if (axis == OrdinaryAxis)
        m_axisHalfRange = std::max(m_axisHalfRange, m_axisCentre * minutes.GetLeastPart());
    ReachOverlays(unit, minutes);
    if (axis == LimitAxis) {
        // Both limits are reached for, so the axis covers all prices allowed that day. An
        // instrument without limits keeps the range it has.
        for (const bool up : { true, false }) {
            if (const float limit = CalcLimitPrice(unit.Code, minutes.m_quote.prevClose, up); IsGiven(limit))
                Reach(static_cast<double>(limit));
        }
    }
}

float CZstLayout::FindOverlayBase(const CUnit& unit, const CZstMinutes& minutes, const ZstOverlay& overlay) const
{
    if (!overlay.HasPrices())
        return 0;
    float base = overlay.quote.prevClose;
    // FullAxis has its centre at the middle of the day, not at the previous close, so the base
    // moves by the same ratio. With a close of 10 and a centre of 10.5, a base of 20 becomes 21,
    // and equal changes still fall on one height.
    if (unit.Value == 0 && g_charts.intradayAxis == FullAxis && IsGiven(minutes.m_quote.prevClose))
        base *= static_cast<float>(m_axisCentre) / minutes.m_quote.prevClose;
    return IsGiven(base) ? base : 0;
}

double CZstLayout::OverlayToPrice(int number, float price) const
{
    // Keeps the division from failing where an overlay has no base.
    constexpr float none = 0.0001f;
    const auto value = static_cast<double>(price);
    // With a base of 20 and a centre of 10, an overlay at 21 is up 5 per cent and is drawn at
    // 10.5.
    return m_absoluteOverlay ? value
                             : value * m_axisCentre / static_cast<double>(std::max(m_overlayBases[static_cast<size_t>(number)], none));
}

bool CZstLayout::AreOverlaysSimilar() const
{
    constexpr double farAway = 10; // per cent
    bool isPriced = false;
    for (const float base : m_overlayBases) {
        if (!IsGiven(base) || !IsGiven(m_axisCentre))
            continue;
        isPriced = true;
        const double distance = std::abs(static_cast<double>(base) - m_axisCentre) * 100 / m_axisCentre;
        // One base more than 10 per cent away is enough to draw all by their change. So is one
        // that equals the centre, since both ways then give the same height for it.
        if (distance < 0.0001 || distance > farAway)
            return false;
    }
    // False where no overlay has a base, so nothing stands as it is without a price to compare.
    return isPriced;
}

void CZstLayout::ReachOverlays(const CUnit& unit, const CZstMinutes& minutes)
{
    // Cleared first, or bases of overlays since removed would still count in AreOverlaysSimilar.
    m_overlayBases = {};
    for (size_t k = 0; k < static_cast<size_t>(minutes.m_overlayCount); ++k)
        m_overlayBases[k] = FindOverlayBase(unit, minutes, minutes.m_overlays[k]);
    // Must be settled after the bases and before the loop below, as OverlayToPrice reads both.
    m_absoluteOverlay = unit.Value == 0 && unit.IsSpreadFuture() && AreOverlaysSimilar();
    m_hasSpreadBand = m_absoluteOverlay && g_charts.spread.hasBand && !unit.IsInLayout() && !unit.IsPastDay();
    for (int k = 0; k < minutes.m_overlayCount; ++k) {
        // A base is found only where HasPrices holds, so aligned is not touched for an overlay
        // without prices.
        if (!IsGiven(m_overlayBases[static_cast<size_t>(k)]))
            continue;
        for (int i = 0, count = minutes.GetMinutesShown(); i < count; ++i) {
            const float price = (*minutes.m_overlays[static_cast<size_t>(k)].aligned)[static_cast<size_t>(i)].price;
            if (!IsGiven(price))
                continue;
            Reach(OverlayToPrice(k, price));
            // The band lies around the first overlay alone. Its prices are used as they are, which
            // fits because the band is there only with m_absoluteOverlay.
            if (k == 0 && m_hasSpreadBand) {
                Reach(static_cast<double>(price) + g_charts.spread.above);
                Reach(static_cast<double>(price) - g_charts.spread.below);
            }
        }
    }
}

void CZstLayout::ScaleAverages(const CUnit& unit, const CZstMinutes& minutes)
{
    constexpr double leastMove = 0.07, leastFineMove = 0.007;
    // When the average isn't shown, the loop runs zero times and the axis doesn't stretch for a
    // line nobody sees.
    m_avgLineInRange = minutes.IsAverageShown();
    for (int i = 0, count = m_avgLineInRange ? minutes.GetMinutesShown() : 0; i < count; ++i) {
        if (const float average = minutes.m_today[static_cast<size_t>(i)].average; IsGiven(average))
            Reach(static_cast<double>(average));
    }
    // A least range in price, not in per cent: for very cheap instruments the part taken in
    // ScalePrices would come to almost nothing.
    if (unit.Value > 0 || g_charts.intradayAxis == OrdinaryAxis)
        m_axisHalfRange = std::max(m_axisHalfRange, unit.PriceDecimals > 2 ? leastFineMove : leastMove);
}

void CZstLayout::ScalePanes(const CUnit& unit, const CZstMinutes& minutes)
{
    ScaleLowerPane(unit, minutes);
    ScaleFlowPanes(unit, minutes);
    // The auction widens m_priceReach but not m_axisHalfRange, which keeps the range of the
    // trading minutes.
    m_priceReach = m_axisHalfRange;
    m_drawVolumeMax = m_volumeMax;
    if (minutes.ShowsAuction()) {
        for (const ZstAuctionRecord& record : minutes.m_auction) {
            if (IsGiven(record.price)) // none while no orders match
                m_priceReach = std::max(m_priceReach, std::abs(static_cast<double>(record.price) - m_axisCentre));
            // The same room of a tenth above the highest bar as m_volumeMax has.
            m_drawVolumeMax = std::max(m_drawVolumeMax, record.volume * 1.1);
        }
    }
    // Only now is the reach final; lines placed earlier would still belong to the old one.
    PlacePriceLines();
}

void CZstLayout::ScaleIndicators(CZstIndicator& pane, CZstIndicator* overPrices)
{
    m_paneIndicatorMax = 1;
    m_paneIndicatorMin = -1;
    // The range of 1 to -1 set before stays if the formula has no values to give.
    pane.GetRange(&m_paneIndicatorMax, &m_paneIndicatorMin);
    m_priceIndicatorUpper = m_axisCentre + m_axisHalfRange;
    m_priceIndicatorLower = m_axisCentre - m_axisHalfRange;
    // The formula over the prices is told the range as it is now and may answer with a wider one.
    // At a centre of 10 and a half range of 0.5, an upper end of 10.8 makes it 0.8.
    const ValueRange prices { m_priceIndicatorUpper, m_priceIndicatorLower };
    if (overPrices && overPrices->GetRange(&m_priceIndicatorUpper, &m_priceIndicatorLower, &prices)) {
        Reach(m_priceIndicatorUpper);
        Reach(m_priceIndicatorLower);
    }
}

void CZstLayout::ScaleLowerPane(const CUnit& unit, const CZstMinutes& minutes)
{
    double sum = 0, largest = 0, high = -999999.99, low = 999999.99;
    double force = 4;
    for (int i = 0, count = minutes.GetMinutesShown(); i < count; ++i) {
        const auto value = static_cast<double>(minutes.m_ratios[static_cast<size_t>(i)]);
        sum += std::abs(value);
        largest = std::max(largest, std::abs(value));
        high = std::max(high, value);
        low = std::min(low, value);
        const ZstMinuteRecord& minute = minutes.m_today[static_cast<size_t>(i)];
        // The newest minute doesn't count towards the scale until another one follows it.
        if (i + 1 < count)
            force = std::max({ force, static_cast<double>(minute.buyForce), static_cast<double>(minute.sellForce) });
    }
    // Three times the largest value, so the bars that BreadthToY places take up at most a third of
    // the half they lie in.
    m_breadthScale = (largest > 0 ? largest : 1) * 3;
    m_hasRatio = sum > 0.0001;
    // A spread future keeps the true range of its values, even if 0 lies outside it. For the
    // others, and when nothing is known, 0 is taken in, which also replaces the start values if no
    // minute is shown.
    if (!unit.IsSpreadFuture() || !m_hasRatio) {
        high = std::max(high, 0.01);
        low = std::min(low, -0.01);
        if (!unit.IsIndex)
            low = 0; // a ratio is never below
    }
    // A sixteenth of the range is left free at both ends: from 0 to 2 that is about 0.13. The
    // added 0.01 keeps the range above 0 when all values are the same.
    const double margin = (high - low + 0.01) * 0.0625;
    m_lowerMax = high + margin;
    m_lowerMin = low - margin;
    m_forceMax = RoundForPane(force);
}

void CZstLayout::ScaleFlowPanes(const CUnit& unit, const CZstMinutes& minutes)
{
    const auto shown = [&minutes](const auto& records) {
        // The records may be fewer than the minutes shown, or more in a replay, so the smaller
        // number is taken.
        return std::span(records).first(std::min(records.size(), static_cast<size_t>(minutes.GetMinutesShown())));
    };
    m_flowMax = m_flowMin = 0;
    if (unit.Style >= DrivePane && unit.Style <= BigDifferencePane) {
        double high = 0, low = 0;
        for (const FlowStatRecord& record : shown(minutes.m_paneRecs)) {
            for (const FlowLine& line : GetFlowLines(unit.Style)) {
                const double value = line.value(record);
                high = std::max(high, value);
                low = std::min(low, value);
            }
        }
        // These panes go both ways from 0, as high and low start there; the other ones stand on 0
        // and need an upper end only.
        if (unit.Style <= ContestPane) {
            m_flowMax = high * 1.05;
            m_flowMin = low * 1.05;
        } else {
            m_flowMax = unit.Style == BigOrderPane ? std::max(high, 4.0) * 1.05 : RoundForPane(high);
        }
        return;
    }
    double totals = 0, orders = 0, bought = 0, sold = 0;
    for (const ZstFlowRecord& record : shown(minutes.m_flow)) {
        totals = std::max({ totals, static_cast<double>(record.totalBuy), static_cast<double>(record.totalSell) });
        orders = std::max({ orders, static_cast<double>(record.buyCancelled), static_cast<double>(record.sellCancelled) });
        // The addresses can be compared because the span lies over m_flow itself.
        if (&record != minutes.m_flow.data()) // the first minute has the whole auction, which isn't drawn
            orders = std::max({ orders, static_cast<double>(record.buyAdded), static_cast<double>(record.sellAdded) });
        // Cancelled orders are added up over the minutes for the last pane, while totals and
        // orders keep the largest single value. Negative values don't lower the sum.
        bought += std::max(static_cast<double>(record.buyCancelled), 0.0);
        sold += std::max(static_cast<double>(record.sellCancelled), 0.0);
    }
    if (unit.Style == TotalPane) {
        m_flowMax = RoundForPane(totals);
    } else if (unit.Style == NetOrdersPane) {
        m_flowMax = RoundForPane(orders);
        // Both ends are equally far from 0, so that 0 lies in the middle of the pane.
        m_flowMin = -m_flowMax;
    } else {
        m_flowMax = std::max({ bought, sold, 4.0 }) * 1.05;
    }
}
