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

constexpr float wildVolume = 4290000000.0f;

// The axis of the pane has four bands, so its end is rounded up to a multiple of four.
int RoundForPane(double largest)
{
    const int value = static_cast<int>(std::min(std::max(largest, 4.0) * 1.05, 2.0e9));
    return (value + 3) / 4 * 4;
}

} // namespace

struct CZstUnit::Extremes
{
    double high = 0, low = 0;
    double volume = 30;
    double oiMax = 0, oiMin = 0;

    void Take(double price)
    {
        high = std::max(high, price);
        low = std::min(low, price);
    }
};

void CZstUnit::TakeMinutes(Extremes& all, const ZstDay& minutes, int count) const
{
    const bool isFutures = IsExtended && Code->kind == FuturesClass;
    for (int i = 0; i < count; ++i) {
        const ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
        if (!IsGiven(minute.price))
            continue;
        all.Take(static_cast<double>(minute.price));
        if (HasIopv() && IsGiven(minute.iopv))
            all.Take(static_cast<double>(minute.iopv));
        if (static_cast<float>(minute.volume) <= wildVolume)
            all.volume = std::max(all.volume, static_cast<double>(minute.volume));
        if (isFutures && minute.openInterest > 0) {
            all.oiMax = std::max(all.oiMax, static_cast<double>(minute.openInterest));
            all.oiMin = std::min(all.oiMin, static_cast<double>(minute.openInterest));
        }
    }
}

CZstUnit::Extremes CZstUnit::FindExtremes() const
{
    const auto close = static_cast<double>(m_quote.prevClose);
    Extremes all { m_quote.high > 0.0003f ? static_cast<double>(m_quote.high) : close,
        m_quote.low > 0.0003f ? static_cast<double>(m_quote.low) : close };
    // During a replay the quote's highest and lowest price must not be used: they would give away the rest of the day.
    if (const ZstMinuteRecord* first = m_replayOn ? GetRecord({ 0, 0 }) : nullptr; first && IsGiven(first->price))
        all.high = all.low = static_cast<double>(first->price);
    all.oiMax = all.oiMin = m_today[0].openInterest;
    TakeMinutes(all, m_today, GetMinutesShown());
    for (int i = 0; i < m_extraDays; ++i) {
        const ZstEarlierDay& day = m_days[static_cast<size_t>(i)];
        if (day.minutes && IsGiven(day.prevClose))
            TakeMinutes(all, *day.minutes, GetMinutesShown(i));
    }
    const bool isPast = Value > 0;
    for (const ChartOrder& order : g_chartOrders) {
        constexpr double margin = 0.006;
        if (isPast || order.side != BuyAction || order.market != Market || order.code != text::Field(Code->code))
            continue;
        all.Take(static_cast<double>(order.price) * (1 + margin));
        all.Take(static_cast<double>(order.price) * (1 - margin));
    }
    return all;
}

void CZstUnit::PrepareScales()
{
    if (!Code)
        return;
    m_isFlipped = g_charts.isIntradayFlipped;
    m_avgLineInRange = IsAverageShown();
    const Extremes all = FindExtremes();
    m_volumeMax = all.volume * 1.1;
    const double spread = std::max(std::floor(all.oiMax - all.oiMin), 100.0);
    m_oiMin = std::max(all.oiMin - spread * 0.3, 0.0);
    m_oiMax = all.oiMax + spread * 0.3;
    ScalePrices(all);
    ScaleLowerPane();
    ScaleFlowPanes();
    const ChartStates::PriceAlarm alarm = g_charts.findPriceAlarm ? g_charts.findPriceAlarm(Code) : ChartStates::PriceAlarm();
    m_warnHigh = alarm.above;
    m_warnLow = alarm.below;

    m_auctionPriceRange = m_auctionVolumeMax = 0;
    for (const ZstAuctionRecord& record : m_auction) {
        if (IsGiven(record.price)) // none while no orders match
            m_auctionPriceRange = std::max(m_auctionPriceRange, std::abs(static_cast<double>(record.price) - m_axisCentre));
        m_auctionVolumeMax = std::max(m_auctionVolumeMax, record.volume * 1.1);
    }
    m_paneIndicatorMax = 1;
    m_paneIndicatorMin = -1;
    m_paneIndex.GetRange(&m_paneIndicatorMax, &m_paneIndicatorMin);
    m_priceIndicatorUpper = m_axisCentre + m_axisHalfRange;
    m_priceIndicatorLower = m_axisCentre - m_axisHalfRange;
    if (m_showMainIndex && m_mainIndex.GetRange(&m_priceIndicatorUpper, &m_priceIndicatorLower)) {
        Reach(m_priceIndicatorUpper);
        Reach(m_priceIndicatorLower);
    }
    m_drawHalfRange = ShowsAuction() ? std::max(m_axisHalfRange, m_auctionPriceRange) : m_axisHalfRange;
    m_drawVolumeMax = ShowsAuction() ? std::max(m_volumeMax, m_auctionVolumeMax) : m_volumeMax;
}

// How far prices, overlays, limits and averages lie from the axis' centre.
void CZstUnit::ScalePrices(const Extremes& all)
{
    const int axis = Value > 0 ? OrdinaryAxis : g_charts.intradayAxis;
    // On a quiet day the axis still reaches so far from its centre, or the smallest moves would fill the chart.
    constexpr double leastPart = 0.004, leastPartOfIndex = 0.01, leastMove = 0.07, leastFineMove = 0.007;
    m_axisHalfRange = 0;
    Reach(all.high);
    Reach(all.low);
    if (axis == OrdinaryAxis)
        m_axisHalfRange = std::max(m_axisHalfRange, m_axisCentre * (IsIndex && m_quote.prevClose > 1000 ? leastPartOfIndex : leastPart));
    ReachOverlays();
    if (axis == LimitAxis) {
        for (const bool up : { true, false }) {
            if (const float limit = CalcLimitPrice(Code, m_quote.prevClose, up); IsGiven(limit))
                Reach(static_cast<double>(limit));
        }
    }
    RepairAverages();
    for (int i = 0, count = m_avgLineInRange ? GetMinutesShown() : 0; i < count; ++i) {
        if (const float average = m_today[static_cast<size_t>(i)].average; IsGiven(average))
            Reach(static_cast<double>(average));
    }
    if (axis == OrdinaryAxis)
        m_axisHalfRange = std::max(m_axisHalfRange, PriceDecimals > 2 ? leastFineMove : leastMove);
}

void CZstUnit::ReachOverlays()
{
    m_absoluteOverlay = IsAbsoluteOverlay();
    const bool hasBand = IsArbitrageShown();
    for (int k = 0; k < m_overlayCount; ++k) {
        const ZstOverlay& overlay = m_overlays[static_cast<size_t>(k)];
        if (!overlay.HasPrices() || !IsGiven(GetOverlayBase(overlay)))
            continue;
        for (int i = 0, count = GetMinutesShown(); i < count; ++i) {
            const float price = (*overlay.aligned)[static_cast<size_t>(i)].price;
            if (!IsGiven(price))
                continue;
            Reach(OverlayToPrice(overlay, price));
            if (k == 0 && hasBand) {
                Reach(static_cast<double>(price) + g_charts.spread.above);
                Reach(static_cast<double>(price) - g_charts.spread.below);
            }
        }
    }
}

// A single wild average from the host must not flatten the day.
void CZstUnit::RepairAverages()
{
    constexpr double wild = 8;
    const auto isWild = [&](float average) { return std::abs(static_cast<double>(average) - m_axisCentre) > wild * m_axisHalfRange; };
    for (int i = 0, count = GetMinutesShown(); i < count; ++i) {
        ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        if (isWild(minute.average))
            minute.average = i > 0 ? m_today[static_cast<size_t>(i - 1)].average : m_quote.prevClose;
    }
}

void CZstUnit::ScaleLowerPane()
{
    double sum = 0, largest = 0, high = -999999.99, low = 999999.99;
    double force = 4;
    for (int i = 0, count = GetMinutesShown(); i < count; ++i) {
        const auto value = static_cast<double>(m_ratios[static_cast<size_t>(i)]);
        sum += std::abs(value);
        largest = std::max(largest, std::abs(value));
        high = std::max(high, value);
        low = std::min(low, value);
        const ZstMinuteRecord& minute = m_today[static_cast<size_t>(i)];
        if (i + 1 < count)
            force = std::max({ force, static_cast<double>(minute.buyForce), static_cast<double>(minute.sellForce) });
    }
    m_breadthScale = (largest > 0 ? largest : 1) * 3;
    m_hasRatio = sum > 0.0001;
    if (!IsDsClass3Tl || !m_hasRatio) {
        high = std::max(high, 0.01);
        low = std::min(low, -0.01);
        if (!IsIndex)
            low = 0; // a ratio is never below
    }
    const double margin = (high - low + 0.01) * 0.0625;
    m_lowerMax = high + margin;
    m_lowerMin = low - margin;
    m_forceMax = RoundForPane(force);
}

void CZstUnit::ScaleFlowPanes()
{
    const auto shown = [this](const auto& records) {
        return std::span(records).first(std::min(records.size(), static_cast<size_t>(GetMinutesShown())));
    };
    if (Style >= DrivePane && Style <= BigDifferencePane) {
        double high = 0, low = 0;
        for (const FlowStatRecord& record : shown(m_paneRecs)) {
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
    for (const ZstFlowRecord& record : shown(m_flow)) {
        totals = std::max({ totals, static_cast<double>(record.totalBuy), static_cast<double>(record.totalSell) });
        orders = std::max({ orders, static_cast<double>(record.buyCancelled), static_cast<double>(record.sellCancelled) });
        if (&record != m_flow.data()) // the first minute has the whole auction, which isn't drawn
            orders = std::max({ orders, static_cast<double>(record.buyAdded), static_cast<double>(record.sellAdded) });
        bought += std::max(static_cast<double>(record.buyCancelled), 0.0);
        sold += std::max(static_cast<double>(record.sellCancelled), 0.0);
    }
    m_extraDrawer.SetRange(RoundForPane(totals), 0, TotalPane);
    m_drawer1112.SetRange(RoundForPane(orders), -RoundForPane(orders), NetOrdersPane);
    m_drawer1112.SetRange(std::max({ bought, sold, 4.0 }) * 1.05, 0, WithdrawnPane);
}
