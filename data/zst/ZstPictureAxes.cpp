// The strips around the chart: prices at the left, per cent at the right, the time below.

#include "data/charts/ChartRows.h"
#include "data/controls/GdiKit.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/NumberText.h"
#include "data/zst/ZstPicture.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

// Turns layout bounds and value ranges into texts beside and below the chart. DrawAxes is the way
// in: it keeps the title's end, then has the strips gather lists of labels, which DrawLabels
// centres on their grid lines and writes. DrawLabels and DrawTimeAxis also append the rectangle of
// each text they write to m_labelRects, from which the cursor code learns which labels its boxes
// would cut. GetValueAt, GetLowerText and FormatIndicatorValue convert a height back into text, so
// the cursor's box and the lower pane's labels agree in their number format.
constexpr int margin = 3;
constexpr size_t columns = 8; // that the right strip has room for in the small font

std::string Trimmed(const std::string& shown) { return std::string(text::Trim(shown, " ")); }

// The short form is tried first. If it takes more than eight bytes, the magnitude is written by
// FormatAmount instead and the minus sign is put in front by hand.
std::string FormatLarge(double value)
{
    const std::string shown = FormatBigNumber(value, true);
    return shown.size() <= columns ? shown : (value < 0 ? "-" : "") + Trimmed(FormatAmount(std::abs(value)));
}

} // namespace

// Each lineY is the height of a grid line, and the text is centred on it: a line at 50 with text
// 12 high starts at 44. Near the chart's bottom the text is pushed up, at the unit's top it is
// held at 0.
void CZstPicture::DrawLabels(CDC* dc, bool isRight, std::span<const AxisLabel> labels)
{
    // One font is chosen for the whole list, so the labels of a strip stay alike. The font that
    // was selected before comes back at the end.
    const CFont* before = FitFont(dc, labels, (isRight ? m_layout.m_yAxisRight : m_layout.m_yAxisLeft) - margin);
    for (const auto& [lineY, color, shown] : labels) {
        const CSize size = dc->GetTextExtent(shown);
        const int y = std::max(std::min(lineY - size.cy / 2, m_layout.m_chartBottom - size.cy + 1), 0);
        // At the right, texts start just beyond the chart and shift left if they would pass the
        // unit's edge. At the left they end at a common margin before the chart, so the digits
        // line up.
        const int left =
            isRight ? std::min(m_layout.m_chartRight + margin, m_unit.LocalRect.right - size.cx) : m_layout.m_yAxisLeft - margin - size.cx;
        const CRect box(CPoint { left, y }, size);
        // The title of a narrow chart runs on over the right axis.
        if (isRight && y < m_layout.m_priceTop && m_titleEnd > m_layout.m_chartRight)
            continue;
        dc->SetTextColor(color);
        dc->TextOut(box.left, box.top, shown);
        // Reached by written labels alone; one skipped for the title leaves no rectangle behind.
        m_labelRects.push_back(box);
    }
    g_GdiKit.RestoreFont(dc, before);
}

// Of the line so many bands above the middle one.
double CZstPicture::GetLinePrice(int bandsUp) const
{
    // With centre 10, half range 0.5 and 5 bands, two bands up is 10.20. On a flipped chart the
    // same line means 9.80, since prices there grow downwards.
    return m_layout.m_axisCentre + (m_layout.m_isFlipped ? -bandsUp : bandsUp) * m_layout.m_drawHalfRange / m_layout.m_gridPriceLines;
}

void CZstPicture::DrawAxes(CDC* dc, int titleEnd, bool hasLinks)
{
    // Must be set before the strips are drawn, because DrawLabels compares it with the chart's
    // right edge.
    m_titleEnd = titleEnd;
    if (m_unit.Style > ZST_CELL)
        return DrawSmallAxis(dc);
    // The links lie at the left, so the right strip keeps its volume and lower labels even when
    // hasLinks is set.
    DrawPriceStrip(dc, true, false);
    DrawPriceStrip(dc, false, hasLinks);
    // A chart that reaches down to the unit's bottom has left no strip for the time.
    if (m_layout.m_chartBottom < m_unit.LocalRect.bottom)
        DrawTimeAxis(dc);
}

void CZstPicture::DrawPriceStrip(CDC* dc, bool isRight, bool hasLinks)
{
    // A strip of width 0 is switched off. Without a previous close there is nothing to colour the
    // prices against.
    if ((isRight ? m_layout.m_yAxisRight : m_layout.m_yAxisLeft) == 0 || !IsGiven(m_minutes.m_quote.prevClose))
        return;
    const auto close = static_cast<double>(m_minutes.m_quote.prevClose);
    // The right strip measures and colours against this base, the left one colours against the
    // previous close; the two may differ.
    const double base = m_layout.m_percentBase;
    const int bands = m_layout.m_gridPriceLines;
    std::vector<AxisLabel> labels;
    const auto label = [&](int y, int bandsUp) {
        const double price = GetLinePrice(bandsUp);
        const double change = PercentBetween(base, price);
        // The per cent value is written without its sign, so the colour alone tells up from down.
        labels.push_back({ y, GetPriceColor(price, isRight ? base : close),
            isRight ? text::Format("%.2f%%", std::abs(change)) : text::Format("%.*f", m_layout.m_axisDecimals, price) });
    };
    // The halves are divided separately, so the middle line falls exactly on m_priceMid even if
    // one half is a pixel higher. With 2 bands the lines are 2, 1, 0 and -1 bands up; the lowest,
    // -2, gets no label, because the top volume label stands at that height.
    for (int i = 0; i < bands; ++i) {
        label(m_layout.m_priceTop + (m_layout.m_priceMid - m_layout.m_priceTop) * i / bands, bands - i);
        label(m_layout.m_priceMid + (m_layout.m_priceBottom - m_layout.m_priceMid) * i / bands, -i);
    }
    DrawLabels(dc, isRight, labels);

    // With open interest the right strip shows its range, which need not begin at 0, while the
    // left strip keeps the volumes.
    if (m_minutes.IsVolumeShown() && !hasLinks) {
        if (isRight && m_minutes.HasOpenInterest())
            DrawVolumeLabels(dc, isRight, SchemeLevel, m_layout.m_oiMin, m_layout.m_oiMax);
        else
            DrawVolumeLabels(dc, isRight, SchemeVolume, 0, m_layout.m_drawVolumeMax * m_minutes.GetVolumeUnit());
    }
    if (HasLowerPane(m_unit.Style) && m_layout.m_lowerTop < m_layout.m_chartBottom && !hasLinks)
        DrawLowerLabels(dc, isRight);
}

void CZstPicture::DrawVolumeLabels(CDC* dc, bool isRight, int colorWord, double from, double to)
{
    std::vector<AxisLabel> labels;
    // Starts at 1, so the bottom line stays without a label and the top one carries the full
    // value. For 0 to 800 with 4 lines the texts stand for 200, 400, 600 and 800.
    for (int i = 1; i <= m_layout.m_gridVolumeLines; ++i) {
        const int y = m_layout.m_volumeBottom - (m_layout.m_volumeBottom - m_layout.m_priceBottom) * i / m_layout.m_gridVolumeLines;
        labels.push_back({ y, g_scheme[colorWord], Trimmed(FormatMoney(from + (to - from) * i / m_layout.m_gridVolumeLines)) });
    }
    DrawLabels(dc, isRight, labels);
}

void CZstPicture::DrawLowerLabels(CDC* dc, bool isRight)
{
    // An indicator has its values at the right only.
    if (m_unit.Style == IndicatorPane && !isRight)
        return;
    const bool isEmpty = m_unit.Style == RatioPane && !m_layout.m_hasRatio; // offline, or a difference without a partner
    if (isEmpty || (m_unit.IsExtended && m_unit.Style > RatioPane))
        return;
    const int height = m_layout.m_chartBottom - m_layout.m_lowerTop, bands = m_layout.m_gridLowerLines;
    std::vector<AxisLabel> labels;
    const auto label = [&](int y, std::string shown) {
        const bool isMoney = m_unit.Style == DrivePane || m_unit.Style == ContestPane;
        const int word = !isMoney ? SchemeAxisText : shown.starts_with('-') ? SchemeFall : SchemeRise;
        // Lines outside the pane are dropped here, as are those in its last 7 pixels, where the
        // text would run into the bottom edge. The loop around zero below relies on this, as it
        // goes past both ends.
        if (y > m_layout.m_lowerTop - 1 && y < m_layout.m_chartBottom - 7)
            labels.push_back({ y, g_scheme[word], std::move(shown) });
    };
    const double max = m_layout.m_paneIndicatorMax, min = m_layout.m_paneIndicatorMin;
    if (m_unit.Style == IndicatorPane && max > 0 && min < 0) {
        // When the range spans zero, the lines are counted from zero so that it gets a label of
        // its own. With height 120, max 30, min -10 and 4 bands, zero lies 90 below the top; the
        // labels above it are 10, 20 and 30, and -10 falls on the bottom edge and is dropped.
        const int zero = m_layout.m_lowerTop + static_cast<int>(height * max / (max - min));
        for (int i = 1 - bands; i < bands; ++i)
            label(zero - height * i / bands, FormatIndicatorValue((max - min) * i / bands));
    } else {
        // Otherwise the lines divide the height evenly from the bottom. An indicator goes without
        // the topmost label.
        for (int i = 1; i <= bands; ++i) {
            if (m_unit.Style != IndicatorPane || i < bands)
                label(m_layout.m_chartBottom - height * i / bands, GetLowerText(static_cast<double>(i) / bands));
        }
    }
    DrawLabels(dc, isRight, labels);
}

// Pinned small charts have one strip for all.
void CZstPicture::DrawSmallAxis(CDC* dc)
{
    if (m_layout.m_yAxisRight == 0)
        return;
    std::vector<AxisLabel> labels;
    // Runs through both halves from the top, like the two labels per step in DrawPriceStrip: with
    // 2 bands, i = 0 to 3 gives 2, 1, 0 and -1 bands up. The strip is at the right but shows
    // prices, not per cent.
    for (int i = 0; i < 2 * m_layout.m_gridPriceLines; ++i) {
        const int y = i < m_layout.m_gridPriceLines
            ? m_layout.m_priceTop + (m_layout.m_priceMid - m_layout.m_priceTop) * i / m_layout.m_gridPriceLines
            : m_layout.m_priceMid
                + (m_layout.m_priceBottom - m_layout.m_priceMid) * (i - m_layout.m_gridPriceLines) / m_layout.m_gridPriceLines;
        const double price = GetLinePrice(m_layout.m_gridPriceLines - i);
        labels.push_back({ y, GetPriceColor(price, static_cast<double>(m_minutes.m_quote.prevClose)),
            text::Format("%.*f", m_layout.m_axisDecimals, price) });
    }
    DrawLabels(dc, true, labels);
    if (m_minutes.IsVolumeShown())
        DrawVolumeLabels(dc, true, SchemeVolume, 0, m_layout.m_drawVolumeMax * m_minutes.GetVolumeUnit());
}

void CZstPicture::DrawTimeAxis(CDC* dc)
{
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    const int top = GetTextTop(*dc, m_layout.m_chartBottom, ZstTimeHeight, 2);
    // The first x at which another label may start. A label that would begin before it is dropped,
    // which takes for granted that the marks come from left to right.
    int taken = 0;
    const auto label = [&](int slot, const std::string& shown) {
        const int width = dc->GetTextExtent(shown).cx;
        // The inner max keeps the upper bound from falling below 0 when the text is wider than the
        // chart; std::clamp must not get bounds in the wrong order.
        const int x = std::clamp(m_layout.SlotToX(slot) - width / 2, 0, std::max(m_layout.m_chartRight - width, 0));
        if (x < taken)
            return;
        dc->TextOut(x, top, shown);
        m_labelRects.push_back({ x, m_layout.m_chartBottom + 1, x + width, m_unit.LocalRect.bottom });
        taken = x + width + 4;
    };
    for (const CZstLayout::TimeMark& mark : m_layout.GetTimeMarks(IsSmallChart(m_unit.Style))) {
        if (!mark.hasLabel)
            continue;
        // With several days on the chart, marks of the earlier days carry a date and those of the
        // last day a time, unless m_unit.Value is above 0, when they carry dates too.
        if (m_layout.m_extraDays == 0)
            label(mark.slot, MinuteToHHMM(mark.minute));
        else
            label(mark.slot,
                mark.day < m_layout.m_extraDays || m_unit.Value > 0 ? FormatMonthDay(m_minutes.GetDayDate(mark.day))
                                                                    : MinuteToHHMM(mark.minute));
    }
    // The close comes last and yields like the others if its neighbour leaves no room.
    label(m_layout.m_slotCount, MinuteToHHMM(m_layout.m_sessions.back().close));
}

std::string CZstPicture::GetValueAt(const ZstCursor& cursor, int mostDecimals) const
{
    // The height decides what is read: price, then volume or open interest, then the lower pane.
    // An empty string means there is nothing to read there, as in the gap above the lower pane.
    const int y = cursor.at.y;
    if (y <= m_layout.m_priceBottom) {
        const ZstMinuteRecord* minute =
            cursor.slot > 0 ? m_minutes.GetRecord(m_layout.XToPlace(cursor.at.x)) : nullptr; // a pixel may span some ticks
        return text::Format("%.*f", std::clamp(m_unit.PriceDecimals, 0, mostDecimals), minute ? minute->price : m_layout.YToPrice(y));
    }
    if (y <= m_layout.m_volumeBottom) {
        // 0 at the bottom of the volumes, 1 at their top. For a band from 200 to 300, y = 250
        // gives 0.5, and open interest from 1000 to 3000 then reads 2000. The max prevents a
        // division by 0 in a band without height.
        const double part =
            static_cast<double>(m_layout.m_volumeBottom - y) / std::max(m_layout.m_volumeBottom - m_layout.m_priceBottom, 1);
        if (m_minutes.HasOpenInterest())
            return text::Format("%.0f", m_layout.m_oiMin + (m_layout.m_oiMax - m_layout.m_oiMin) * part);
        const double value = m_layout.m_drawVolumeMax * m_minutes.GetVolumeUnit() * part;
        return m_minutes.CountsMoney() ? Trimmed(FormatMoney(value)) : text::Format("%.0f", value);
    }
    if (y < m_layout.m_lowerTop || !HasLowerPane(m_unit.Style) || (m_unit.IsExtended && m_unit.Style > RatioPane))
        return {};

    return GetLowerText(static_cast<double>(m_layout.m_chartBottom - y) / std::max(m_layout.m_chartBottom - m_layout.m_lowerTop, 1));
}

// The ends of an indicator's axis decide how all its values are written.
std::string CZstPicture::FormatIndicatorValue(double value) const
{
    constexpr double large = 1e6; // above all prices: theirs may differ in the last digits only, from line to line
    const double max = m_layout.m_paneIndicatorMax, min = m_layout.m_paneIndicatorMin;
    // Looks at the axis ends and not at the value, so a small value on a large axis is written in
    // the same style as its neighbours.
    if (std::max(max, -min) >= large)
        return FormatLarge(value);
    int decimals = m_indicators.m_pane.CountsLots() ? 0 : IndicatorDecimals(max - min);
    // Drops decimals until both ends fit into eight characters: 123456.789 becomes 123456.79 and
    // then 123456.8.
    while (decimals > 0 && std::max(FormatDecimals(max, decimals).size(), FormatDecimals(min, decimals).size()) > columns)
        --decimals;
    return FormatDecimals(value, decimals);
}

// What the lower pane means at a part of its height.
std::string CZstPicture::GetLowerText(double part) const
{
    // Linear from min at part 0 to max at part 1.
    const auto within = [part](double max, double min) { return min + (max - min) * part; };
    // Counts are written without a sign. The upper bound stays below the largest 32-bit unsigned,
    // as converting a double beyond that range is undefined.
    const auto count = [](double value) { return Trimmed(FormatVolume(static_cast<unsigned>(std::clamp(std::abs(value), 0.0, 4.2e9)))); };
    switch (m_unit.Style) {
    case IndicatorPane: return FormatIndicatorValue(within(m_layout.m_paneIndicatorMax, m_layout.m_paneIndicatorMin));
    case RatioPane:
        return text::Format(
            "%.*f", m_unit.IsSpreadFuture() && g_charts.spread.isRatio ? 4 : 2, within(m_layout.m_lowerMax, m_layout.m_lowerMin));
    case ForcePane: return count(within(m_layout.m_forceMax, 0));
    case DrivePane:
    case ContestPane: return FormatLarge(within(m_layout.m_flowMax, m_layout.m_flowMin));
    case BigOrderPane: return count(within(m_layout.m_flowMax, 0));
    case CausePane:
    case BigDifferencePane: return count(within(m_layout.m_flowMax, 0));
    case TotalPane: return count(within(m_layout.m_flowMax, 0));
    // Unlike the panes counted from 0 above, the remaining ones run from their own minimum, and
    // count then drops the sign of what lies below zero.
    default: return count(within(m_layout.m_flowMax, m_layout.m_flowMin));
    }
}
