// How high and low the chart reaches: prices around their centre, volumes, and each pane below.

#include "data/pages/ChartStates.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/history/OrderFlow.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// Works out the ranges that the drawing later uses for prices, volumes, open interest and the
// panes below. PrepareScales runs the steps in a fixed order: the centre of the price axis comes
// first, since distances are measured from it, then the extremes of the minutes shown, and from
// these the half range and the pane limits. During a replay only the minutes up to the replay
// position count, so no scale hints at what follows. The results stay in members until the next
// call, which has to follow each change of minutes, settings or indicators.
constexpr float wildVolume = 4290000000.0f;

// The axis of the pane has four bands, so its end is rounded up to a multiple of four.
int RoundForPane(double largest)
{
    // For example 30 grows to 31.5, is cut to 31 and rounded up to 32. Zero is treated as 4 and
    // ends as 4, so the axis is never empty. The cap of 2.0e9 keeps both the cast and the added 3
    // within an int.
    const int value = static_cast<int>(std::min(std::max(largest, 4.0) * 1.05, 2.0e9));
    return (value + 3) / 4 * 4;
}

} // namespace

bool CZstUnit::IsCentredOnOpen() const
{
    // The full axis is left out because it has its own centre, midway between the highest and
    // lowest price.
    return Value == 0 && NoPriceLimit && g_charts.isCentredOnOpen && g_charts.intradayAxis != FullAxis && IsGiven(m_minutes.m_quote.open);
}

void CZstUnit::UpdateReferencePrice()
{
    if (Value > 0 && !m_minutes.m_dataReady)
        return; // the axis stays until the other day has come
    m_axisCentre = static_cast<double>(m_minutes.m_quote.prevClose);
    if (Value > 0)
        return;
    // A high of 10.40 and a low of 10.00 put the centre at 10.20. If either is missing, the
    // previous close set above stays, because IsCentredOnOpen is false with this axis.
    if (g_charts.intradayAxis == FullAxis && IsGiven(m_minutes.m_quote.high) && IsGiven(m_minutes.m_quote.low))
        m_axisCentre = (static_cast<double>(m_minutes.m_quote.high) + static_cast<double>(m_minutes.m_quote.low)) / 2;
    else if (IsCentredOnOpen())
        m_axisCentre = static_cast<double>(m_minutes.m_quote.open);
}

// A range that only grows. The caller must set high and low to a real price first; from the
// default of 0, low would stay at 0 and squeeze the chart flat.
struct CZstUnit::Extremes
{
    double high = 0, low = 0;
    // The least volume maximum, so that the volume axis has a height even before anything is
    // traded.
    double volume = 30;
    double oiMax = 0, oiMin = 0;

    void Take(double price)
    {
        high = std::max(high, price);
        low = std::min(low, price);
    }
};

// Widens the range by the first count minutes of one day. A minute without a price is skipped
// whole, its volume and open interest included.
void CZstUnit::TakeMinutes(Extremes& all, const ZstDay& minutes, int count) const
{
    const bool isFutures = IsExtended && Code->kind == FuturesClass;
    for (int i = 0; i < count; ++i) {
        const ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
        if (!IsGiven(minute.price))
            continue;
        all.Take(static_cast<double>(minute.price));
        if (m_minutes.HasIopv() && IsGiven(minute.iopv))
            all.Take(static_cast<double>(minute.iopv));
        // A volume beyond the limit is kept out of the maximum, or it would flatten all other
        // bars; the price of that minute still counts.
        if (static_cast<float>(minute.volume) <= wildVolume)
            all.volume = std::max(all.volume, static_cast<double>(minute.volume));
        // Zero open interest means no value here and would pull the minimum down to 0.
        if (isFutures && minute.openInterest > 0) {
            all.oiMax = std::max(all.oiMax, static_cast<double>(minute.openInterest));
            all.oiMin = std::min(all.oiMin, static_cast<double>(minute.openInterest));
        }
    }
}

CZstUnit::Extremes CZstUnit::FindExtremes() const
{
    const auto close = static_cast<double>(m_minutes.m_quote.prevClose);
    // Until the quote has a high and a low, the previous close stands in for them.
    Extremes all { m_minutes.m_quote.high > 0.0003f ? static_cast<double>(m_minutes.m_quote.high) : close,
        m_minutes.m_quote.low > 0.0003f ? static_cast<double>(m_minutes.m_quote.low) : close };
    // During a replay the quote's highest and lowest price must not be used: they would give away the rest of the day.
    if (const ZstMinuteRecord* first = m_minutes.m_replayOn ? m_minutes.GetRecord({ 0, 0 }) : nullptr; first && IsGiven(first->price))
        all.high = all.low = static_cast<double>(first->price);
    all.oiMax = all.oiMin = m_minutes.m_today[0].openInterest;
    TakeMinutes(all, m_minutes.m_today, m_minutes.GetMinutesShown());
    for (int i = 0; i < m_extraDays; ++i) {
        const ZstEarlierDay& day = m_minutes.m_days[static_cast<size_t>(i)];
        // Days that haven't arrived, or have no previous close, don't count.
        if (day.minutes && IsGiven(day.prevClose))
            TakeMinutes(all, *day.minutes, m_minutes.GetMinutesShown(i));
    }
    const bool isPast = Value > 0;
    for (const ChartOrder& order : g_chartOrders) {
        constexpr double margin = 0.006;
        if (isPast || order.side != BuyAction || order.market != Market || order.code != text::Field(Code->code))
            continue;
        // A matching order at 10.00 makes the chart reach from 9.94 to 10.06, so its mark doesn't
        // stick to the edge. Orders of other instruments or sides, and all orders on another day's
        // chart, are passed over above.
        all.Take(static_cast<double>(order.price) * (1 + margin));
        all.Take(static_cast<double>(order.price) * (1 - margin));
    }
    return all;
}

void CZstUnit::PrepareScales()
{
    if (!Code)
        return;
    UpdateReferencePrice();
    m_isFlipped = g_charts.isIntradayFlipped;
    // Must be set before ScalePrices, which reads it to decide whether the averages count.
    m_avgLineInRange = m_minutes.IsAverageShown();
    const Extremes all = FindExtremes();
    m_volumeMax = all.volume * 1.1;
    // Open interest from 1000 to 1200 has a spread of 200 and gets 60 on either side: 940 to 1260.
    // The least spread of 100 gives an almost constant line some height, and the lower end stops
    // at 0.
    const double spread = std::max(std::floor(all.oiMax - all.oiMin), 100.0);
    m_oiMin = std::max(all.oiMin - spread * 0.3, 0.0);
    m_oiMax = all.oiMax + spread * 0.3;
    ScalePrices(all);
    ScaleLowerPane();
    ScaleFlowPanes();
    // The callback may be unset; then the default PriceAlarm is used.
    const ChartStates::PriceAlarm alarm = g_charts.findPriceAlarm ? g_charts.findPriceAlarm(Code) : ChartStates::PriceAlarm();
    m_warnHigh = alarm.above;
    m_warnLow = alarm.below;

    // The auction's ranges are gathered apart from those of the day, so they can be left out when
    // the auction isn't shown.
    m_auctionPriceRange = m_auctionVolumeMax = 0;
    for (const ZstAuctionRecord& record : m_minutes.m_auction) {
        if (IsGiven(record.price)) // none while no orders match
            m_auctionPriceRange = std::max(m_auctionPriceRange, std::abs(static_cast<double>(record.price) - m_axisCentre));
        m_auctionVolumeMax = std::max(m_auctionVolumeMax, record.volume * 1.1);
    }
    // Set afresh each time, so that the range of an earlier pane can't linger.
    m_paneIndicatorMax = 1;
    m_paneIndicatorMin = -1;
    m_paneIndex.GetRange(&m_paneIndicatorMax, &m_paneIndicatorMin);
    // The indicator starts from the price range found so far. Only if it reports a range of its
    // own is the axis widened to hold it.
    m_priceIndicatorUpper = m_axisCentre + m_axisHalfRange;
    m_priceIndicatorLower = m_axisCentre - m_axisHalfRange;
    if (m_showMainIndex && m_mainIndex.GetRange(&m_priceIndicatorUpper, &m_priceIndicatorLower)) {
        Reach(m_priceIndicatorUpper);
        Reach(m_priceIndicatorLower);
    }
    // The drawn range takes in the auction only while that is visible; m_axisHalfRange itself
    // stays as the trading day needs it.
    m_drawHalfRange = m_minutes.ShowsAuction() ? std::max(m_axisHalfRange, m_auctionPriceRange) : m_axisHalfRange;
    m_drawVolumeMax = m_minutes.ShowsAuction() ? std::max(m_volumeMax, m_auctionVolumeMax) : m_volumeMax;
}

// How far prices, overlays, limits and averages lie from the axis' centre.
void CZstUnit::ScalePrices(const Extremes& all)
{
    // Another day always has the ordinary axis, whatever the setting says.
    const int axis = Value > 0 ? OrdinaryAxis : g_charts.intradayAxis;
    // On a quiet day the axis still reaches so far from its centre, or the smallest moves would fill the chart.
    constexpr double leastPart = 0.004, leastPartOfIndex = 0.01, leastMove = 0.07, leastFineMove = 0.007;
    m_axisHalfRange = 0;
    Reach(all.high);
    Reach(all.low);
    // An index that closed at 3000 reaches at least 30 to either side, a share with its centre at
    // 10.00 at least 0.04.
    if (axis == OrdinaryAxis)
        m_axisHalfRange =
            std::max(m_axisHalfRange, m_axisCentre * (IsIndex && m_minutes.m_quote.prevClose > 1000 ? leastPartOfIndex : leastPart));
    ReachOverlays();
    if (axis == LimitAxis) {
        for (const bool up : { true, false }) {
            if (const float limit = CalcLimitPrice(Code, m_minutes.m_quote.prevClose, up); IsGiven(limit))
                Reach(static_cast<double>(limit));
        }
    }
    // Comes after prices, overlays and limits, because it is given the range they span, and before
    // the loop, which reads the averages.
    m_minutes.RepairAverages(m_axisCentre, m_axisHalfRange);
    for (int i = 0, count = m_avgLineInRange ? m_minutes.GetMinutesShown() : 0; i < count; ++i) {
        if (const float average = m_minutes.m_today[static_cast<size_t>(i)].average; IsGiven(average))
            Reach(static_cast<double>(average));
    }
    // The least move in absolute terms: the share at 10.00 now gets 0.07 instead of 0.04. With
    // more than two decimals the floor is 0.007.
    if (axis == OrdinaryAxis)
        m_axisHalfRange = std::max(m_axisHalfRange, PriceDecimals > 2 ? leastFineMove : leastMove);
}

// The price of the overlay that is matched with the chart's centre. Today it comes from the stock
// table, with the overlay's own quote as the fallback; another day uses that day's quote alone.
float CZstUnit::GetOverlayBase(const ZstOverlay& overlay) const
{
    float base = Value > 0 ? overlay.quote.prevClose : g_stockTable->GetPrevClose(overlay.code);
    if (!IsGiven(base))
        base = overlay.quote.prevClose;
    // The centre of a full axis isn't the previous close, so the base moves along. With a previous
    // close of 10, a centre of 10.2 and a base of 20, the base becomes 20.4, and an overlay price
    // of 20 lands on 10 again.
    if (Value == 0 && g_charts.intradayAxis == FullAxis && IsGiven(m_minutes.m_quote.prevClose))
        base *= static_cast<float>(m_axisCentre) / m_minutes.m_quote.prevClose;
    return base;
}

// Where a price of the overlay stands on the chart's axis: by its change against its own previous close, or as it is if both
// instruments have similar prices.
double CZstUnit::OverlayToPrice(const ZstOverlay& overlay, float price) const
{
    const auto value = static_cast<double>(price);
    // With a base of 20 and a centre of 10, an overlay price of 21 stands at 10.5. The lower bound
    // on the base prevents a division by zero.
    return m_absoluteOverlay ? value : value * m_axisCentre / static_cast<double>(std::max(GetOverlayBase(overlay), 0.0001f));
}

// True if at least one overlay has prices and every one that has them lies within 10 per cent of
// the centre. With a centre of 100, a base of 105 passes, while 112 turns it off for all. Overlays
// without prices don't vote.
bool CZstUnit::IsAbsoluteOverlay() const
{
    if (Value > 0 || !IsDsClass3Tl)
        return false;
    constexpr double farAway = 10; // per cent
    bool isPriced = false;
    for (int i = 0; i < m_minutes.m_overlayCount; ++i) {
        const ZstOverlay& overlay = m_minutes.m_overlays[static_cast<size_t>(i)];
        const auto base = overlay.code ? static_cast<double>(GetOverlayBase(overlay)) : 0;
        if (!overlay.HasPrices() || !IsGiven(base) || !IsGiven(m_axisCentre))
            continue;
        isPriced = true;
        const double distance = std::abs(base - m_axisCentre) * 100 / m_axisCentre;
        // A base equal to the centre also counts against absolute prices.
        if (distance < 0.0001 || distance > farAway)
            return false;
    }
    return isPriced;
}

bool CZstUnit::IsArbitrageShown() const
{
    return !IsEmbedded() && !Option2 && IsDsClass3Tl && g_charts.spread.hasBand && m_absoluteOverlay && m_minutes.m_overlayCount > 0;
}

void CZstUnit::ReachOverlays()
{
    // Must come before IsArbitrageShown and OverlayToPrice, which both read it.
    m_absoluteOverlay = IsAbsoluteOverlay();
    const bool hasBand = IsArbitrageShown();
    for (int k = 0; k < m_minutes.m_overlayCount; ++k) {
        const ZstOverlay& overlay = m_minutes.m_overlays[static_cast<size_t>(k)];
        if (!overlay.HasPrices() || !IsGiven(GetOverlayBase(overlay)))
            continue;
        for (int i = 0, count = m_minutes.GetMinutesShown(); i < count; ++i) {
            const float price = (*overlay.aligned)[static_cast<size_t>(i)].price;
            if (!IsGiven(price))
                continue;
            Reach(OverlayToPrice(overlay, price));
            // The band lies around the first overlay only, and in its own prices, which is
            // possible because the band requires absolute prices.
            if (k == 0 && hasBand) {
                Reach(static_cast<double>(price) + g_charts.spread.above);
                Reach(static_cast<double>(price) - g_charts.spread.below);
            }
        }
    }
}

void CZstUnit::ScaleLowerPane()
{
    // These starts lie the wrong way round, so the first value replaces both. With no minutes the
    // sum stays 0, and the branch below turns them into a usable range.
    double sum = 0, largest = 0, high = -999999.99, low = 999999.99;
    double force = 4;
    for (int i = 0, count = m_minutes.GetMinutesShown(); i < count; ++i) {
        const auto value = static_cast<double>(m_minutes.m_ratios[static_cast<size_t>(i)]);
        sum += std::abs(value);
        largest = std::max(largest, std::abs(value));
        high = std::max(high, value);
        low = std::min(low, value);
        const ZstMinuteRecord& minute = m_minutes.m_today[static_cast<size_t>(i)];
        // The last minute shown doesn't count towards the force range.
        if (i + 1 < count)
            force = std::max({ force, static_cast<double>(minute.buyForce), static_cast<double>(minute.sellForce) });
    }
    m_breadthScale = (largest > 0 ? largest : 1) * 3;
    m_hasRatio = sum > 0.0001;
    // Brings zero into the range and gives it some height even if all values are 0.
    if (!IsDsClass3Tl || !m_hasRatio) {
        high = std::max(high, 0.01);
        low = std::min(low, -0.01);
        if (!IsIndex)
            low = 0; // a ratio is never below
    }
    // One sixteenth of the height is left free at either end; the added 0.01 keeps the range open
    // when high and low are equal.
    const double margin = (high - low + 0.01) * 0.0625;
    m_lowerMax = high + margin;
    m_lowerMin = low - margin;
    m_forceMax = RoundForPane(force);
}

void CZstUnit::ScaleFlowPanes()
{
    // Cuts the records at the minutes shown, and at their own number if fewer have arrived.
    const auto shown = [this](const auto& records) {
        return std::span(records).first(std::min(records.size(), static_cast<size_t>(m_minutes.GetMinutesShown())));
    };
    // These panes scale only the drawer they need and return; the ranges of the order panes below
    // are then left as they were.
    if (Style >= DrivePane && Style <= BigDifferencePane) {
        double high = 0, low = 0;
        for (const FlowStatRecord& record : shown(m_minutes.m_paneRecs)) {
            for (const FlowLine& line : GetFlowLines(Style)) {
                const double value = line.value(record);
                high = std::max(high, value);
                low = std::min(low, value);
            }
        }
        if (Style <= ContestPane)
            m_drawer567.SetRange(high * 1.05, low * 1.05, Style);
        else if (Style == BigOrderPane)
            m_drawer567.SetRange(std::max(high, 4.0) * 1.05, 0, Style);
        else
            m_drawer89.SetRange(RoundForPane(high), 0, Style);
        return;
    }
    double totals = 0, orders = 0, bought = 0, sold = 0;
    for (const ZstFlowRecord& record : shown(m_minutes.m_flow)) {
        totals = std::max({ totals, static_cast<double>(record.totalBuy), static_cast<double>(record.totalSell) });
        orders = std::max({ orders, static_cast<double>(record.buyCancelled), static_cast<double>(record.sellCancelled) });
        if (&record != m_minutes.m_flow.data()) // the first minute has the whole auction, which isn't drawn
            orders = std::max({ orders, static_cast<double>(record.buyAdded), static_cast<double>(record.sellAdded) });
        // The withdrawn orders are drawn as running totals, so the final sum over the minutes
        // shown is also the largest value. Negative figures add nothing, so the sums can't fall.
        bought += std::max(static_cast<double>(record.buyCancelled), 0.0);
        sold += std::max(static_cast<double>(record.sellCancelled), 0.0);
    }
    m_extraDrawer.SetRange(RoundForPane(totals), 0, TotalPane);
    m_drawer1112.SetRange(RoundForPane(orders), -RoundForPane(orders), NetOrdersPane);
    m_drawer1112.SetRange(std::max({ bought, sold, 4.0 }) * 1.05, 0, WithdrawnPane);
}
