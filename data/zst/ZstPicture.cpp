/*
 * Paints the intraday chart: frame and grid, the curves and volumes of one or more days, overlays,
 * alarms, the morning's auction and the pane below. The records come from the minutes and their
 * places from the layout, and the methods here turn them into points and bars. DrawFrame has to
 * run before DrawLines, because it shades the ground on which the auction is drawn. m_points and
 * m_bars are buffers that the drawing methods share: each use clears, fills and draws them before
 * the next one starts.
 */
#include "data/zst/ZstPicture.h"

#include "data/controls/GdiKit.h"
#include "data/controls/HelpTexts.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstOptions.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{

constexpr float nowhere = std::numeric_limits<float>::quiet_NaN(); // breaks a curve
constexpr int gridDots = 4;                                        // one pixel in so many
constexpr int markDots = 2;

// The right end is not painted: 10 to 50 covers the pixels 10 to 49. Ends in the wrong order give
// a width of 0 instead of a negative one.
void AcrossLine(CDC* dc, int left, int right, int y, COLORREF color) { dc->FillSolidRect(left, y, std::max(right - left, 0), 1, color); }
void DownLine(CDC* dc, int x, int top, int bottom, COLORREF color) { dc->FillSolidRect(x, top, 1, std::max(bottom - top, 0), color); }

} // namespace

CZstPicture::CZstPicture(
    const CUnit& unit, const CZstMinutes& minutes, const CZstLayout& layout, CZstIndicators& indicators, CChartLayer& layer)
    : m_unit(unit), m_minutes(minutes), m_layout(layout), m_indicators(indicators), m_layer(layer)
{}

// What comes later covers what came before, so the breadth bars lie under the day's curves and the
// main indicator lies on top. The clip region holds back curves that leave the price area, and it
// is lifted again at the end.
void CZstPicture::DrawLines(CDC* dc, const ChartStates::PriceAlarm& alarm)
{
    const int clipped = dc->SaveDC();
    // A clip rect leaves out its right and bottom edges. The added pixel keeps the chart's last
    // column and row visible.
    dc->IntersectClipRect({ m_layout.m_axisLeft, m_layout.m_priceTop, m_layout.m_chartRight + 1, m_layout.m_chartBottom + 1 });
    if (m_minutes.ShowsAuction())
        DrawAuction(dc);
    DrawBreadth(dc);
    // Days are numbered from the left: the earlier ones have 0 to m_extraDays - 1, and today comes
    // last with m_extraDays.
    DrawDay(dc, m_minutes.m_today, m_minutes.GetMinutesShown(), m_layout.m_extraDays, m_minutes.m_quote.prevClose);
    for (int i = 0; i < m_layout.m_extraDays; ++i) {
        const ZstEarlierDay& day = m_minutes.m_days[static_cast<size_t>(i)];
        // An earlier day without records or without its previous close is passed over. Its place
        // stays empty and the other days keep theirs.
        if (day.minutes && IsGiven(day.prevClose))
            DrawDay(dc, *day.minutes, m_minutes.GetMinutesShown(i), i, day.prevClose);
    }
    DrawOverlays(dc);
    if (m_layout.m_hasSpreadBand)
        DrawArbitrageBand(dc);
    if (m_unit.Value == 0)
        DrawAlarms(dc, alarm);
    DrawLowerPane(dc);
    if (m_indicators.m_showsMain)
        DrawMainIndicator(dc);
    dc->RestoreDC(clipped);
}

void CZstPicture::PlaceIndicator(CZstIndicator& indicator) const
{
    // At most one of the two differences is above 0. If the indicator starts at record 30 and the
    // chart at 10, the second argument is 20 and the third 0; with starts of 0 and 10 they are 0
    // and 10.
    indicator.SetSlots(m_layout.m_slotCount, std::max(m_indicators.GetStart() - m_layout.m_firstRecord, 0),
        std::max(m_layout.m_firstRecord - m_indicators.GetStart(), 0));
}

void CZstPicture::DrawMainIndicator(CDC* dc)
{
    // On a flipped chart the higher price lies lower on the screen. Swapping the two limits keeps
    // top above bottom, and Draw is told of the flip separately.
    const int top = m_layout.PriceToY(m_layout.m_isFlipped ? m_layout.m_priceIndicatorLower : m_layout.m_priceIndicatorUpper);
    const int bottom = m_layout.PriceToY(m_layout.m_isFlipped ? m_layout.m_priceIndicatorUpper : m_layout.m_priceIndicatorLower);
    m_indicators.m_main.SetRect({ m_layout.m_chartLeft, top, m_layout.m_chartRight, bottom });
    m_indicators.m_main.SetTextRect({ m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartRight, m_layout.m_priceBottom });
    PlaceIndicator(m_indicators.m_main);
    m_indicators.m_main.Draw(dc, m_layout.m_isFlipped);
}

// ---- Frame and grid

void CZstPicture::DrawFrame(CDC* dc, bool hasLines)
{
    m_labelRects.clear();
    const COLORREF color = g_scheme[SchemeAxes];
    // The shading comes first, since it would cover the grid and the axes if it were painted after
    // them.
    if (m_minutes.ShowsAuction())
        g_GdiKit.FillBox(dc, m_layout.m_axisLeft + 1, m_layout.m_priceTop, m_layout.m_chartLeft - 1, m_layout.m_chartBottom, ShadedBrush);
    DrawGrid(dc, hasLines);
    if (m_layout.m_lowerTop < m_layout.m_chartBottom)
        DrawLowerGrid(dc);
    if (m_minutes.HasOpenInterest() && m_minutes.m_today[0].openInterest > 0 && !IsSmallChart(m_unit.Style)) {
        dc->SetTextColor(g_scheme[SchemeText]);
        dc->TextOut(m_layout.m_axisLeft + 4, m_layout.m_priceBottom + 2, GetInterestCaption());
    }

    // The solid lines follow the dotted grid. The grid leaves these heights out, as it draws only
    // between them.
    AcrossLine(dc, m_layout.m_axisLeft, m_layout.m_chartRight, m_layout.m_priceTop, color);
    AcrossLine(dc, m_layout.m_axisLeft, m_layout.m_chartRight, m_layout.m_priceMid, color);
    AcrossLine(dc, m_layout.m_axisLeft, m_layout.m_chartRight, m_layout.m_priceBottom, color);
    if (m_layout.m_volumeBottom < m_layout.m_chartBottom)
        AcrossLine(dc, m_layout.m_axisLeft, m_layout.m_chartRight, m_layout.m_volumeBottom, color);
    if (m_layout.m_axisLeft > 0)
        DownLine(dc, m_layout.m_axisLeft, m_layout.m_priceTop, m_layout.m_chartBottom, color);
    if (m_layout.m_chartLeft > m_layout.m_axisLeft)
        DownLine(dc, m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartBottom, color);
    // A large chart carries this line up to the top edge of the unit, a small one starts it at the
    // price area.
    if (m_layout.m_yAxisRight > 0)
        DownLine(dc, m_layout.m_chartRight, IsSmallChart(m_unit.Style) ? m_layout.m_priceTop : 0, m_layout.m_chartBottom, color);
    // If the chart reaches down to the unit's edge, the line moves up into the last visible row:
    // with both at 300 it is painted at 299.
    AcrossLine(dc, 0, m_unit.LocalRect.right, std::min(m_layout.m_chartBottom, m_unit.LocalRect.bottom - 1), color);
    if (IsSmallChart(m_unit.Style) || m_unit.IsInLayout())
        DownLine(dc, 0, 0, m_unit.LocalRect.bottom, color);
}

void CZstPicture::DrawGrid(CDC* dc, bool hasLines)
{
    const COLORREF color = g_scheme[SchemeAxes];
    const auto across = [&](int from, int to, int bands) {
        for (int i = 1; i < bands; ++i) {
            // Multiplying before dividing keeps rounding errors from adding up. From 100 to 201 in
            // 4 bands the lines lie at 125, 150 and 175. One band or none gives no line.
            const int y = from + (to - from) * i / bands;
            dc->DottedLine({ m_layout.m_axisLeft, y }, { m_layout.m_chartRight, y }, gridDots, color);
        }
    };
    if (hasLines) {
        // The two halves of the price area are divided separately, so the middle line stays a grid
        // line even if the halves differ by a pixel.
        across(m_layout.m_priceTop, m_layout.m_priceMid, m_layout.m_gridPriceLines);
        across(m_layout.m_priceMid, m_layout.m_priceBottom, m_layout.m_gridPriceLines);
        across(m_layout.m_priceBottom, m_layout.m_volumeBottom, m_layout.m_gridVolumeLines);
    }
    for (const CZstLayout::TimeMark& mark : m_layout.GetTimeMarks(IsSmallChart(m_unit.Style))) {
        const int x = m_layout.SlotToX(mark.slot);
        if (mark.slot == 0)
            continue;
        // A boundary gets a solid line, other time marks a dotted one. Both end at the volumes'
        // lower edge and leave the pane below free.
        if (mark.isBoundary)
            DownLine(dc, x, m_layout.m_priceTop, m_layout.m_volumeBottom, color);
        else
            dc->DottedLine({ x, m_layout.m_priceTop }, { x, m_layout.m_volumeBottom }, gridDots, color);
    }
}

void CZstPicture::DrawLowerGrid(CDC* dc)
{
    const COLORREF color = g_scheme[SchemeAxes];
    // Lines on the pane's edges or beyond are dropped here, so the callers below need not check
    // their positions.
    const auto across = [&](int y, int dots) {
        if (y > m_layout.m_lowerTop && y < m_layout.m_chartBottom)
            dc->DottedLine({ m_layout.m_chartLeft, y }, { m_layout.m_chartRight, y }, dots, color);
    };
    AcrossLine(dc, m_layout.m_chartLeft, m_layout.m_chartRight, m_layout.m_lowerTop, color);
    const int height = m_layout.m_chartBottom - m_layout.m_lowerTop;
    if (m_unit.Style == RatioPane) {
        // The neutral value is 0 for an index and 1 for others. It gets a line if it lies strictly
        // within the scale, as with a ratio scale of 0.4 to 2. This pane has no other grid lines.
        if (m_unit.IsIndex ? m_layout.m_lowerMin < 0 && m_layout.m_lowerMax > 0 : m_layout.m_lowerMin < 1 && m_layout.m_lowerMax > 1)
            across(m_layout.LowerToY(m_unit.IsIndex ? 0 : 1), gridDots);
        return;
    }
    // The sticks and columns of these panes start at the middle. The same whole-number halving is
    // used where they are drawn, so they meet this line to the pixel.
    if (m_unit.Style == ForcePane || m_unit.Style == DrivePane || m_unit.Style == CausePane || m_unit.Style == TotalPane
        || m_unit.Style == NetOrdersPane)
        across(m_layout.m_lowerTop + height / 2, markDots);
    const bool hasZero = m_unit.Style == IndicatorPane && m_layout.m_paneIndicatorMax > 0 && m_layout.m_paneIndicatorMin < 0;
    // The share of the scale above zero gives the distance from the top. With a height of 80 and a
    // scale of -10 to 30, zero lies 80 * 30 / 40 = 60 pixels below the top.
    const int zero = hasZero ? m_layout.m_lowerTop
            + static_cast<int>(height * m_layout.m_paneIndicatorMax / (m_layout.m_paneIndicatorMax - m_layout.m_paneIndicatorMin))
                             : 0;
    if (hasZero)
        across(zero, markDots);
    for (int i = 1; i < m_layout.m_gridLowerLines; ++i) {
        const int distance = height * i / m_layout.m_gridLowerLines;
        if (!hasZero)
            across(m_layout.m_lowerTop + distance, gridDots);
        else {
            // The grid is counted from the zero line in both directions, nearly a full height each
            // way, because zero may lie close to an edge. With zero at 60 of 80 pixels and 4
            // bands, the lines at 40 and 20 remain and across drops the rest.
            across(zero - distance, gridDots);
            across(zero + distance, gridDots);
        }
    }
}

// ---- Days

template <typename Value>
static void FillPoints(std::vector<CPointF>& points, const CZstLayout& chart, const ZstDay& minutes, int count, int day, Value value)
{
    // The value function answers NaN for a minute without a figure. The minute still gets a point,
    // since leaving it out would join its neighbours with a straight line. The points cover
    // m_firstRecord to count - 1, so minutes must hold at least count records.
    points.clear();
    for (int i = chart.m_firstRecord; i < count; ++i) {
        const double y = value(minutes[static_cast<size_t>(i)], static_cast<size_t>(i));
        points.push_back({ static_cast<float>(chart.RecordToX(i, day)), std::isnan(y) ? nowhere : static_cast<float>(y) });
    }
}

// Volumes and open interest are drawn first and the price last, so the price curve stays on top.
// prevClose serves only to colour the first volume bar.
void CZstPicture::DrawDay(CDC* dc, const ZstDay& minutes, int count, int day, float prevClose)
{
    if (m_minutes.IsVolumeShown())
        DrawVolumes(dc, minutes, count, day, prevClose);
    if (m_minutes.HasOpenInterest() && minutes[0].openInterest > 0)
        DrawOpenInterest(dc, minutes, count, day);

    const auto curve = [&](int pen, auto price) {
        // PriceToPoint is used instead of PriceToY, so the curve gets the unrounded height. A
        // price that is not given becomes a gap.
        FillPoints(m_points, m_layout, minutes, count, day, [&](const ZstMinuteRecord& minute, size_t) {
            const float value = price(minute);
            return IsGiven(value) ? m_layout.PriceToPoint(static_cast<double>(value)) : std::numeric_limits<double>::quiet_NaN();
        });
        const CPen* before = g_GdiKit.SelectPen(dc, pen);
        dc->Curve(m_points);
        g_GdiKit.RestorePen(dc, before);
    };
    if (m_minutes.HasIopv())
        curve(Output1Pen + 2, [](const ZstMinuteRecord& minute) { return minute.iopv; });
    // The average gives way to the main indicator and is also left out when the layout finds it
    // outside its range.
    if (m_layout.m_avgLineInRange && !m_indicators.m_showsMain)
        curve(Output2Pen, [](const ZstMinuteRecord& minute) { return minute.average; });
    curve(Output1Pen, [](const ZstMinuteRecord& minute) { return minute.price; });

    // The first minute's price is that of its end. A short line leads there from the opening price.
    const bool isToday = day == m_layout.m_extraDays && m_unit.Value == 0 && m_layout.m_extraDays == 0 && m_layout.m_firstRecord == 0;
    // This applies when today is the one day shown and starts at its first record. On a chart that
    // begins later, the left edge is not the opening. A first minute without volume gets no such
    // line.
    if (isToday && count > 0 && m_minutes.m_quote.open > 0.0003f && IsGiven(minutes[0].price) && minutes[0].volume > 0) {
        const CPen* before = g_GdiKit.SelectPen(dc, Output1Pen);
        const CPointF first[] = { { static_cast<float>(m_layout.m_chartLeft),
                                      static_cast<float>(m_layout.PriceToPoint(static_cast<double>(m_minutes.m_quote.open))) },
            { static_cast<float>(m_layout.RecordToX(0, day)),
                static_cast<float>(m_layout.PriceToPoint(static_cast<double>(minutes[0].price))) } };
        dc->Curve(first);
        g_GdiKit.RestorePen(dc, before);
    }
}

void CZstPicture::DrawVolumes(CDC* dc, const ZstDay& minutes, int count, int day, float prevClose)
{
    enum { Rising, Falling, Level };
    for (auto& bars : m_bars)
        bars.clear();
    for (int i = m_layout.m_firstRecord; i < count; ++i) {
        const ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
        if (minute.volume == 0)
            continue;
        // Each minute is compared with the one before it, even if that one lies left of the
        // chart's first record. The day's first minute is compared with the previous close.
        const float before = i > 0 ? minutes[static_cast<size_t>(i - 1)].price : prevClose;
        // Prices of 10.00, 10.02 and 10.02 make the second bar Rising and the third Level. With
        // coloured volumes switched off all bars go to Level, which then takes the plain volume
        // colour.
        const int kind = !g_settings.colorVolumes || minute.price == before ? Level : minute.price > before ? Rising : Falling;
        const int x = m_layout.RecordToX(i, day);
        // However small the volume is against the scale, the bar keeps a height of one pixel, so a
        // minute with trades can be told from one without.
        const int top = std::min(m_layout.VolumeToY(minute.volume), m_layout.m_volumeBottom - 1);
        m_bars[kind].push_back({ x, top, m_layout.m_volumeBottom });
        if (g_settings.boldIntraday)
            m_bars[kind].push_back({ x + 1, top, m_layout.m_volumeBottom });
    }
    dc->VerticalLines(m_bars[Rising], g_scheme[SchemeRise]);
    dc->VerticalLines(m_bars[Falling], g_scheme[SchemeFall]);
    dc->VerticalLines(m_bars[Level], g_scheme[g_settings.colorVolumes ? SchemeLevel : SchemeVolume]);
}

void CZstPicture::DrawOpenInterest(CDC* dc, const ZstDay& minutes, int count, int day)
{
    FillPoints(m_points, m_layout, minutes, count, day, [&](const ZstMinuteRecord& minute, size_t) {
        return minute.openInterest > 0 ? m_layout.VolumeToY(minute.openInterest, false) : std::numeric_limits<double>::quiet_NaN();
    });
    // The pen lives only in this method, so the previous one has to be selected again before it
    // returns. Otherwise the device context would keep a pen that no longer exists.
    const CPen pen(PS_SOLID, g_settings.boldIntraday ? 2 : 1, GetFigureColor());
    const CPen* before = dc->SelectObject(&pen);
    dc->Curve(m_points);
    dc->SelectObject(before);
}

// The kit's own colours are too pale for a light ground.
COLORREF CZstPicture::GetOverlayColor(int number)
{
    constexpr int firstOfKit = 9;
    // There is one entry for each overlay, and number must be below ZstOverlays. If that constant
    // grows, this list has to grow with it, since missing entries would silently become 0.
    constexpr int onLight[ZstOverlays] = { SchemeOutput1 + 5, SchemeOutput1 + 2, SchemeOutput1 + 4 };
    return IsDarkColor(g_scheme[SchemeBackground]) ? KitPalette[firstOfKit + number] : g_scheme[onLight[number]];
}

void CZstPicture::DrawOverlays(CDC* dc)
{
    for (int k = 0; k < m_minutes.m_overlayCount; ++k) {
        const ZstOverlay& overlay = m_minutes.m_overlays[static_cast<size_t>(k)];
        // Without a base the overlay's prices cannot be brought onto this chart's axis, so that
        // overlay is left out and the others are still drawn.
        if (!IsGiven(m_layout.m_overlayBases[static_cast<size_t>(k)]))
            continue;
        // The aligned records are read with the same indexes as today's minutes, so they must
        // reach as far as GetMinutesShown. Overlays are drawn in today's part of the chart.
        FillPoints(m_points, m_layout, *overlay.aligned, m_minutes.GetMinutesShown(), m_layout.m_extraDays,
            [&](const ZstMinuteRecord& minute, size_t) {
                return IsGiven(minute.price) ? m_layout.PriceToPoint(m_layout.OverlayToPrice(k, minute.price))
                                             : std::numeric_limits<double>::quiet_NaN();
            });
        const CPen pen(PS_SOLID, 1, GetOverlayColor(k));
        const CPen* before = dc->SelectObject(&pen);
        dc->Curve(m_points);
        dc->SelectObject(before);
    }
}

void CZstPicture::DrawArbitrageBand(CDC* dc)
{
    const CPen pen(PS_SOLID, 1, g_scheme[SchemeFall]);
    const CPen* before = dc->SelectObject(&pen);
    // Two curves run beside the first overlay, at fixed distances. With 30 above and 20 below, a
    // price of 3500 gives points at 3530 and 3480. Its prices go onto the axis unconverted, and
    // the caller's check of m_hasSpreadBand has to ensure that the overlay exists.
    for (const int distance : { g_charts.spread.above, -g_charts.spread.below }) {
        FillPoints(m_points, m_layout, *m_minutes.m_overlays[0].aligned, m_minutes.GetMinutesShown(), m_layout.m_extraDays,
            [&](const ZstMinuteRecord& minute, size_t) {
                return IsGiven(minute.price) ? m_layout.PriceToPoint(static_cast<double>(minute.price) + distance)
                                             : std::numeric_limits<double>::quiet_NaN();
            });
        dc->Curve(m_points);
    }
    dc->SelectObject(before);
}

// Lines at the prices of the user's alarms, as far as the axis shows those prices.
void CZstPicture::DrawAlarms(CDC* dc, const ChartStates::PriceAlarm& alarm)
{
    const auto line = [&](float price, COLORREF color) {
        // With a centre of 10 and a half range of 0.5, an alarm at 10.4 is drawn and one at 10.5
        // is not. An alarm that is not set fails the first test.
        if (IsGiven(price) && std::abs(static_cast<double>(price) - m_layout.m_axisCentre) < m_layout.m_drawHalfRange) {
            const int y = m_layout.PriceToY(static_cast<double>(price));
            dc->DottedLine({ m_layout.m_axisLeft + 1, y }, { m_layout.m_chartRight, y }, markDots, color);
        }
    };
    line(alarm.above, RGB(192, 0, 192));
    line(alarm.below, g_scheme[SchemeFallBar]);
}

void CZstPicture::DrawBreadth(CDC* dc)
{
    // The bars need a breadth index, a single day, the user's setting and at least one ratio. They
    // also give way to the main indicator.
    if (!m_minutes.m_isBreadthIndex || m_layout.m_extraDays > 0 || !g_settings.indexLead || m_indicators.m_showsMain
        || m_minutes.m_ratioCount == 0)
        return;
    for (auto& bars : m_bars)
        bars.clear();
    // The ratios may end before the minutes do, so the loop stops at the shorter of the two.
    for (int i = m_layout.m_firstRecord; i < std::min(m_minutes.GetMinutesShown(), m_minutes.m_ratioCount); ++i) {
        const float value = m_minutes.m_ratios[static_cast<size_t>(i)];
        const int y = m_layout.BreadthToY(static_cast<double>(value));
        // Bars reach from the middle of the price area to the value. The ends are sorted because a
        // vertical line is given from top to bottom.
        m_bars[value > 0 ? 0 : 1].push_back({ m_layout.RecordToX(i), std::min(y, m_layout.m_priceMid), std::max(y, m_layout.m_priceMid) });
    }
    dc->VerticalLines(m_bars[0], g_scheme[SchemeRise]);
    dc->VerticalLines(m_bars[1], g_scheme[SchemeFall]);
}

// ---- The morning's auction, left of the day: ten minutes from 09:15 on.

int CZstPicture::AuctionIndexToX(int i) const
{
    constexpr int start = 9 * 3600 + 15 * 60, length = 600;
    // An index outside the auction answers with the chart's left edge, where the day begins.
    if (i < 0 || i >= static_cast<int>(m_minutes.m_auction.size()))
        return m_layout.m_chartLeft;
    const ZstAuctionRecord& record = m_minutes.m_auction[static_cast<size_t>(i)];
    // record.minute counts from midnight. 09:20:30 gives 560 * 60 + 30 - 33300 = 330 seconds, and
    // (330 + 1) * 0.15 puts it 49 pixels after the first column. Times outside the ten minutes are
    // moved to their nearest end.
    const int second = std::clamp(record.minute * 60 + record.second - start, 0, length - 1);
    return std::min(m_layout.m_axisLeft + 1 + static_cast<int>((second + 1) * 0.15), m_layout.m_chartLeft);
}

void CZstPicture::DrawAuction(CDC* dc)
{
    constexpr int half = AuctionWidth / 2;
    dc->DottedLine({ m_layout.m_axisLeft + half, m_layout.m_priceTop }, { m_layout.m_axisLeft + half, m_layout.m_volumeBottom }, markDots,
        g_scheme[SchemeAxes]);
    const CPen* before = g_GdiKit.SelectPen(dc, Output1Pen);
    m_points.clear();
    // The curve starts at the previous close, except for a unit without a price limit whose
    // opening price is already known.
    if (!m_unit.NoPriceLimit || !IsGiven(m_minutes.m_quote.open))
        m_points.push_back({ static_cast<float>(m_layout.m_axisLeft),
            static_cast<float>(m_layout.PriceToPoint(static_cast<double>(m_minutes.m_quote.prevClose))) });
    for (auto& bars : m_bars)
        bars.clear();
    for (int i = 0; i < static_cast<int>(m_minutes.m_auction.size()); ++i) {
        const ZstAuctionRecord& record = m_minutes.m_auction[static_cast<size_t>(i)];
        const int x = AuctionIndexToX(i);
        m_bars[record.direction > 0    ? 0
                : record.direction < 0 ? 1
                                       : 2]
            .push_back({ x, m_layout.VolumeToY(record.volume), m_layout.m_volumeBottom });
        // A record without a price keeps its volume bar but adds no point. Unlike the day's
        // curves, this one runs straight on to the next price instead of breaking.
        if (!IsGiven(record.price))
            continue;
        m_points.push_back({ static_cast<float>(x), static_cast<float>(m_layout.PriceToPoint(static_cast<double>(record.price))) });
        g_GdiKit.DrawCircle(dc, x, m_layout.PriceToY(static_cast<double>(record.price)), CLR_INVALID, 2);
    }
    dc->Curve(m_points);
    g_GdiKit.RestorePen(dc, before);
    dc->VerticalLines(m_bars[0], g_scheme[SchemeRise]);
    dc->VerticalLines(m_bars[1], g_scheme[SchemeFall]);
    dc->VerticalLines(m_bars[2], g_scheme[SchemeLevel]);
}

// ---- The pane below

void CZstPicture::DrawLowerPane(CDC* dc)
{
    // HasLowerPane also keeps the style within the drawers' array of ranges, which is indexed with
    // it below. A pane without height is not drawn.
    if (!HasLowerPane(m_unit.Style) || m_layout.m_lowerTop >= m_layout.m_chartBottom)
        return;
    const int saved = dc->SaveDC();
    dc->IntersectClipRect({ m_layout.m_chartLeft, m_layout.m_lowerTop, m_layout.m_chartRight, m_layout.m_chartBottom });
    const CRect pane(m_layout.m_chartLeft, m_layout.m_lowerTop, m_layout.m_chartRight, m_layout.m_chartBottom);
    const auto drawFlow = [&](auto& drawer, auto& records) {
        if (m_unit.IsExtended)
            return;
        drawer.SetRect(pane);
        drawer.SetRange(m_layout.m_flowMax, m_layout.m_flowMin, m_unit.Style);
        // These records belong to today alone, so the earlier days become empty slots on the left.
        // With 2 earlier days of 240 minutes the first record comes after 480 slots.
        drawer.SetSlots(m_layout.m_slotCount, m_layout.m_extraDays * m_layout.m_minutesPerDay, m_layout.m_firstRecord);
        // A span must not be cut longer than it is, hence the min. The drawer keeps a view of the
        // records and no copy.
        drawer.SetData(std::span(records).first(std::min(records.size(), static_cast<size_t>(m_minutes.GetMinutesShown()))));
        drawer.Draw(dc, m_unit.Style);
    };
    switch (m_unit.Style) {
    case IndicatorPane:
        m_indicators.m_pane.SetRect(pane);
        PlaceIndicator(m_indicators.m_pane);
        m_indicators.m_pane.Draw(dc);
        break;
    case RatioPane: DrawRatio(dc); break;
    case ForcePane: DrawForces(dc); break;
    case DrivePane:
    case ContestPane:
    case BigOrderPane: drawFlow(m_drawer567, m_minutes.m_paneRecs); break;
    case CausePane:
    case BigDifferencePane: drawFlow(m_drawer89, m_minutes.m_paneRecs); break;
    case TotalPane: drawFlow(m_extraDrawer, m_minutes.m_flow); break;
    // HasLowerPane has let no other styles through, so NetOrdersPane and WithdrawnPane are what
    // remains here.
    default: drawFlow(m_drawer1112, m_minutes.m_flow); break;
    }
    dc->RestoreDC(saved);
}

void CZstPicture::DrawRatio(CDC* dc)
{
    if (!m_layout.m_hasRatio)
        return;
    const double height = m_layout.m_chartBottom - m_layout.m_lowerTop, range = m_layout.m_lowerMax - m_layout.m_lowerMin;
    FillPoints(
        m_points, m_layout, m_minutes.m_today, m_minutes.GetMinutesShown(), m_layout.m_extraDays, [&](const ZstMinuteRecord&, size_t i) {
            // The scale's minimum lies on the chart's bottom. With a scale of 0.5 to 2.5 and a
            // height of 100, a ratio of 1.5 lies 50 pixels above it.
            return m_layout.m_chartBottom - height * (static_cast<double>(m_minutes.m_ratios[i]) - m_layout.m_lowerMin) / range;
        });
    const CPen* before = g_GdiKit.SelectPen(dc, Output1Pen);
    dc->Curve(m_points);
    g_GdiKit.RestorePen(dc, before);
}

void CZstPicture::DrawForces(CDC* dc)
{
    constexpr int least = 5;
    // Forces this small throughout are not drawn at all, neither bars nor curves.
    if (m_unit.IsExtended || m_layout.m_forceMax <= least)
        return;
    const int middle = m_layout.m_lowerTop + (m_layout.m_chartBottom - m_layout.m_lowerTop) / 2;
    for (auto& bars : m_bars)
        bars.clear();
    for (int i = m_layout.m_firstRecord, count = m_minutes.GetMinutesShown(); i < count; ++i) {
        const ZstMinuteRecord& minute = m_minutes.m_today[static_cast<size_t>(i)];
        // The conversion to double comes before the subtraction, so a surplus of sellers gives a
        // negative number whatever the type of the fields.
        const double difference = static_cast<double>(minute.buyForce) - minute.sellForce;
        const int y = m_layout.ForceDiffToY(difference);
        // A difference of 0 joins the falling bars.
        m_bars[difference > 0 ? 0 : 1].push_back({ m_layout.RecordToX(i), std::min(y, middle), std::max(y, middle) });
    }
    dc->VerticalLines(m_bars[0], g_scheme[SchemeRise]);
    dc->VerticalLines(m_bars[1], g_scheme[SchemeFall]);
    // The curves follow the bars so that they stay visible. Every minute gives a point, even with
    // a force of 0, so they have no gaps.
    const auto curve = [&](int pen, auto force) {
        FillPoints(m_points, m_layout, m_minutes.m_today, m_minutes.GetMinutesShown(), m_layout.m_extraDays,
            [&](const ZstMinuteRecord& minute, size_t) { return static_cast<double>(m_layout.ForceToY(force(minute))); });
        const CPen* before = g_GdiKit.SelectPen(dc, pen);
        dc->Curve(m_points);
        g_GdiKit.RestorePen(dc, before);
    };
    curve(Output1Pen, [](const ZstMinuteRecord& minute) { return minute.buyForce; });
    curve(Output2Pen, [](const ZstMinuteRecord& minute) { return minute.sellForce; });
}
