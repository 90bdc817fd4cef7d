// The cross-hair and what it reads out, drawn over the ready picture: a move brings back what was covered and covers anew.

#include "data/charts/ChartRows.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HelpTexts.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/history/OrderFlow.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstPicture.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>

namespace
{

// Draws the cross, the minute's figures and the value boxes onto a picture that is already
// complete. PaintCursor is the way in for the cursor and DrawPickLine for a picked price; both
// hand their areas to m_layer by Fill or Cover before text or dots go on top. Positions become
// minutes and prices through the layout, and the minute's record supplies the figures.
// DrawLowerValues serves two callers: the picture itself, which passes no cursor and gets the
// newest values, and PaintCursor, which writes the values under the cursor in their place. The
// text helpers measure with the selected font, so it has to be chosen before they are called.
std::string Trimmed(const std::string& shown) { return std::string(text::Trim(shown, " ")); }

} // namespace

// If the cross is switched off, the boxes at the axes are still drawn; the lines, the data window
// and the values above the lower pane belong to the cross.
void CZstPicture::PaintCursor(CDC* page, const ZstCursor& cursor)
{
    const CPoint at = cursor.at;
    // Needs a place inside a full-size chart, an instrument and a price axis. While connected it
    // also waits until the minutes are ready, so that no figures are read from a half-filled day.
    if (at == CPoint() || IsSmallChart(m_unit.Style) || !m_unit.Code || !IsGiven(m_layout.m_axisCentre) || !m_layout.IsInChart(at)
        || (m_unit.IsHqConnected() && !m_minutes.m_dataReady))
        return;
    if (cursor.isShown) {
        const COLORREF color = g_scheme[SchemeAxisText];
        const auto line = [&](const CRect& rect) { m_layer.Fill(page, rect, color); };
        // The strip between the volumes and the lower pane holds text. The vertical line is drawn
        // in two pieces around it, and the horizontal one is left out while the cursor is inside.
        const bool isInGap = at.y > m_layout.m_volumeBottom && at.y < m_layout.m_lowerTop;
        line({ at.x, m_layout.m_priceTop, at.x + 1, m_layout.m_volumeBottom });
        if (m_layout.m_lowerTop < m_layout.m_chartBottom)
            line({ at.x, m_layout.m_lowerTop, at.x + 1, m_layout.m_chartBottom });
        if (!isInGap)
            line({ m_layout.m_chartLeft, at.y, m_layout.m_chartRight, at.y + 1 });
        DrawDataWindow(page, at.x);
        if (HasLowerPane(m_unit.Style) && m_layout.m_lowerTop > m_layout.m_volumeBottom) {
            // The newest values already stand in this strip, so it is wiped before those at the
            // cursor are written. The fill starts one pixel in and one down, which spares the
            // chart's left edge and the line under the volumes.
            m_layer.Fill(page, { m_layout.m_chartLeft + 1, m_layout.m_volumeBottom + 1, m_layout.m_chartRight, m_layout.m_lowerTop },
                g_scheme[SchemeBackground]);
            DrawLowerValues(page, &cursor);
        }
    }
    DrawValueBoxes(page, cursor);
}

// Labels that the box would cover in part go whole.
void CZstPicture::ClearLabelsAt(CDC* page, const CRect& box)
{
    for (const CRect& label : m_labelRects) {
        // Only the answer whether the two overlap is wanted; the intersection itself is thrown
        // away.
        if (CRect().IntersectRect(label, box))
            m_layer.Fill(page, label, g_scheme[SchemeBackground]);
    }
}

// The order matters: the labels go first, because wiping them after the fill could cut into the
// box, and the text comes last. The caller must have selected the font, since the covered area is
// measured with it.
void CZstPicture::DrawAxisBox(CDC* page, const CRect& box, std::string_view shown, CPoint at)
{
    ClearLabelsAt(page, box);
    m_layer.Fill(page, box, GetTheme().chosen);
    m_layer.Cover({ at, page->GetTextExtent(shown) }); // a large font reaches beyond the box
    page->SetTextColor(GetTheme().chosenText);
    page->TextOut(at.x, at.y, shown);
}

// The line is for a price that need not lie on the axis. It is held at the edge of the price area,
// while the label still shows the price itself.
void CZstPicture::DrawPickLine(CDC* page, float price)
{
    constexpr int lineDots = 2;
    if (!IsGiven(price))
        return;
    const int y = std::clamp(m_layout.PriceToY(static_cast<double>(price)), m_layout.m_priceTop, m_layout.m_priceBottom);
    // The dots go straight onto the page, so the layer has to be told of the row beforehand.
    m_layer.Cover({ m_layout.m_chartLeft, y, m_layout.m_chartRight, y + 1 });
    page->DottedLine({ m_layout.m_chartLeft, y }, { m_layout.m_chartRight, y }, lineDots, g_scheme[SchemeTitle]);
    DrawPriceLabel(page, y, price);
}

void CZstPicture::DrawPriceLabel(CDC* page, int y, float value)
{
    constexpr int margin = 3;
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    // Two decimals at least and three at most, whatever the unit has: 0 becomes 2 and 4 becomes 3.
    const std::string price = FormatPrice(static_cast<double>(value), m_unit.PriceDecimals > 2 ? 3 : 2);
    const CSize size = page->GetTextExtent(price);
    // As wide as the left strip, or wider if the text needs it, in which case it reaches into the
    // chart. With a strip of 50, a text 40 wide starts at 7; a text 60 wide makes the box 66 and
    // starts at 3.
    const CRect box(CPoint { 0, y - size.cy / 2 - 1 }, CSize { std::max(m_layout.m_yAxisLeft, size.cx + 2 * margin), size.cy + 2 });
    DrawAxisBox(page, box, price, { box.right - margin - size.cx, box.top + 1 });
    g_GdiKit.RestoreFont(page, before);
}

// Boxes at the edge of the chart: the time at the cursor below it, the value at its right.
void CZstPicture::DrawValueBoxes(CDC* page, const ZstCursor& cursor)
{
    const CPoint at = cursor.at;
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    const std::string time = MinuteToHHMM(m_layout.XToMinute(at.x));
    const CSize size = page->GetTextExtent(time);
    // Four pixels of space on either side of the time.
    const int width = size.cx + 8;
    // Centred on the cursor but kept between 0 and the chart's right edge. The inner max keeps the
    // bounds in order if the chart is narrower than the box.
    const int left = std::clamp(at.x - width / 2, 0, std::max(m_layout.m_chartRight - width, 0));
    DrawAxisBox(page, { left, m_layout.m_chartBottom + 1, left + width, m_unit.LocalRect.bottom }, time,
        { left + 4, GetTextTop(*page, m_layout.m_chartBottom, ZstTimeHeight, 2) });

    const int room = m_unit.LocalRect.right - m_layout.m_chartRight - 1;
    // Four is the upper limit; for a price the unit's own decimals apply if they are fewer.
    std::string value = GetValueAt(cursor, 4);
    g_GdiKit.FitFont(page, value, room);
    // The font is fitted first, and if the value is still too wide, decimals go one by one.
    // 1234.567 stays the same at a limit of 3 and becomes 1234.57 at 2. Values without decimals of
    // this kind come back unchanged and end the loop at 0.
    for (int decimals = 3; decimals >= 0 && page->GetTextExtent(value).cx > room; --decimals)
        value = GetValueAt(cursor, decimals);
    // The value is empty where the height means nothing, and without a right strip there is no
    // place for it.
    if (!value.empty() && m_layout.m_yAxisRight > 0) {
        const CSize shown = page->GetTextExtent(value);
        // Follows the cursor's height but stops at the chart's top and bottom, so it does not
        // slide into the time strip.
        const int top = std::clamp(at.y - shown.cy / 2 - 1, 0, m_layout.m_chartBottom - shown.cy - 2);
        DrawAxisBox(page, { m_layout.m_chartRight + 1, top, m_unit.LocalRect.right, top + shown.cy + 2 }, value,
            { std::min(m_layout.m_chartRight + 3, m_unit.LocalRect.right - shown.cx), top + 1 });
    }
    g_GdiKit.RestoreFont(page, before);
}

struct CZstPicture::DataRow
{
    // Not owned: the rows get string literals, which outlive them.
    const char* label;
    std::string value;
    // Of the value; the label is written in the axis colour.
    COLORREF color;
};

// Rows come in the order in which the window shows them. The time is there even for a place
// without a record or price, where the list ends early.
std::vector<CZstPicture::DataRow> CZstPicture::GetDataRows(const ZstPlace& place) const
{
    std::vector<DataRow> rows;
    const auto add = [&](const char* label, std::string value, COLORREF color) { rows.push_back({ label, std::move(value), color }); };
    const COLORREF level = g_scheme[SchemeLevel];
    // Needed only when earlier days are on the chart, as the time alone would be ambiguous.
    if (m_layout.m_extraDays > 0)
        add("日期", FormatMonthDay(m_minutes.GetDayDate(place.day)), level);
    add("时间", MinuteToHHMM(m_layout.RecordToMinute(place.record)), level);
    const ZstMinuteRecord* minute = m_minutes.GetRecord(place);
    if (!minute || !IsGiven(minute->price))
        return rows;

    const auto close = static_cast<double>(m_minutes.GetPrevClose(place.day));
    const auto price = static_cast<double>(minute->price), average = static_cast<double>(minute->average);
    // The larger of price and average sets the decimals for both, so that they match and fit the
    // narrow strip. At 12345.67 one decimal is left, from 100000 on none.
    const double largest = std::max(price, average);
    const int decimals = largest >= 100000 ? 0 : largest >= 10000 ? std::min(m_unit.PriceDecimals, 1) : m_unit.PriceDecimals;
    add("价位", FormatPrice(price, decimals), GetPriceColor(price, close));
    if (IsGiven(average))
        add("均价", FormatPrice(average, decimals), GetPriceColor(average, close));
    // Without a previous close the change counts as 0, which also gives it the neutral comparison,
    // and the per cent row is left out.
    const double change = IsGiven(close) ? price - close : 0;
    add("涨跌", FormatPrice(change, m_unit.PriceDecimals), GetPriceColor(change, 0));
    if (IsGiven(close))
        add("涨幅", FormatDecimals(PercentBetween(close, price), 2) + "%", GetPriceColor(change, 0));
    // The volume field holds money for some units and a count for others. Money is multiplied by
    // its unit before it is written, a count is taken as it is.
    if (m_minutes.CountsMoney() && m_minutes.IsVolumeShown())
        add("成交额", Trimmed(FormatMoney(minute->volume * m_minutes.GetVolumeUnit())), g_scheme[SchemeVolume]);
    else if (m_minutes.IsVolumeShown())
        add("成交量", Trimmed(FormatVolume(minute->volume)), g_scheme[SchemeVolume]);
    // For shares the turnover is worked out, not read: the money of one lot at this minute's
    // price, times the volume. It is therefore an estimate for a minute in which the price moved.
    if (m_minutes.HasOpenInterest())
        add(GetInterestCaption(), Trimmed(FormatVolume(minute->openInterest)), g_scheme[SchemeVolume]);
    else if (m_unit.IsShareKind && !m_minutes.CountsMoney() && m_minutes.IsVolumeShown())
        add("成交额", Trimmed(FormatAmount(GetMoneyOfLot(*m_unit.Code, price) * minute->volume)), g_scheme[SchemeVolume]);
    // The premium is price less value, so a price of 1.05 over a value of 1.00 gives 0.05 with the
    // colour of a rise; below the value it is negative. The rate takes the value as its base.
    if (m_minutes.HasIopv() && IsGiven(minute->iopv)) {
        const auto value = static_cast<double>(minute->iopv);
        add(m_unit.IsEtf ? "IOPV" : "时净值", text::Format("%.*f", m_unit.IsEtf ? m_unit.PriceDecimals : 4, value),
            GetPriceColor(value, close));
        add("溢折价", FormatPrice(price - value, m_unit.PriceDecimals), GetPriceColor(price - value, 0));
        add("溢折率", FormatDecimals(PercentBetween(value, price), 2) + "%", GetPriceColor(price - value, 0));
    }
    return rows;
}

// The minute's figures, one below the other over the left strip.
void CZstPicture::DrawDataWindow(CDC* page, int x)
{
    const int width = m_layout.m_yAxisLeft;
    if (width == 0)
        return;
    const std::vector<DataRow> rows = GetDataRows(m_layout.XToPlace(x));
    const CFont* before = g_GdiKit.SelectFont(page, SmallAxisFont);
    const int step = page->GetTextExtent("0").cy + 1;
    // Each row takes two lines, the label and the value under it, plus 3 pixels at top and bottom.
    // Seven rows at a step of 13 make 7 * 26 + 6 = 188. The window ends at the chart's bottom at
    // the latest.
    const CRect window(0, 0, width, std::min(static_cast<int>(rows.size()) * 2 * step + 6, m_layout.m_chartBottom));
    ClearLabelsAt(page, window);
    m_layer.Fill(page, window, g_scheme[SchemeBackground]);
    int y = 3;
    for (const DataRow& row : rows) {
        page->SetTextColor(g_scheme[SchemeAxisText]);
        page->TextOut(3, y, row.label);
        page->SetTextColor(row.color);
        // Values end at a common right margin, one line below their label.
        page->TextOut(width - 3 - page->GetTextExtent(row.value).cx, y + step, row.value);
        y += 2 * step;
    }
    g_GdiKit.RestoreFont(page, before);
    const COLORREF frame = g_scheme[SchemeAxes];
    // The frame comes last so that no text or fill lies over it. It stays inside the window, which
    // the layer's fill has already taken in.
    page->FillSolidRect(0, 0, window.right, 1, frame);
    page->FillSolidRect(0, window.bottom - 1, window.right, 1, frame);
    page->FillSolidRect(0, 0, 1, window.bottom, frame);
    page->FillSolidRect(window.right - 1, 0, 1, window.bottom, frame);
}

// Sits at the right end of the strip above the lower pane, so it needs that strip to exist.
// Callers have to test for the empty rectangle, as DrawLowerValues does before it limits the text.
CRect CZstPicture::GetHelpButton() const
{
    const bool hasHelp = !m_unit.IsExtended && m_layout.m_lowerTop > m_layout.m_volumeBottom && CanShowIntradayHelp(m_unit.Style);
    return hasHelp
        ? CRect(CPoint { m_layout.m_chartRight - ZstIconSize - 4, m_layout.m_volumeBottom + 2 }, CSize { ZstIconSize, ZstIconSize })
        : CRect();
}

// Values behind each other, as far as there is room.
struct CZstPicture::ValueLine
{
    CDC* dc;
    // Where the next text goes; x moves on with each one written.
    int x, y;
    int right;

    // A text that does not fit is left out whole and x stays, so a shorter one after it may still
    // find room. Passing it through "%s" keeps a per cent sign in the text from being read as a
    // format.
    void Write(COLORREF color, const std::string& shown)
    {
        if (x + dc->GetTextExtent(shown).cx <= right)
            x += g_GdiKit.TextOutFormatted(dc, x, y, color, "%s", shown.c_str()).cx + 12;
    }
};

// Numbers start at 1. The output colours must follow each other in the scheme.
static COLORREF OutputColor(int number) { return g_scheme[SchemeOutput1 + number - 1]; }

// The line above the lower pane: its values at the cursor, else the newest.
void CZstPicture::DrawLowerValues(CDC* dc, const ZstCursor* cursor)
{
    // Without a strip between the volumes and the pane there is no line to write on.
    if (m_layout.m_lowerTop == m_layout.m_volumeBottom || m_layout.m_lowerTop > m_layout.m_chartBottom)
        return;
    const CFont* before = g_GdiKit.SelectFont(dc, ChartFont);
    const CRect help = GetHelpButton();
    if (!help.IsRectEmpty()) {
        dc->SetTextColor(g_scheme[SchemeAxisText]);
        dc->DrawIcon(help.left, help.top, ZstHelpIcon);
    }
    const int top = GetTextTop(*dc, m_layout.m_volumeBottom, m_layout.m_lowerTop - m_layout.m_volumeBottom, 3);
    // The values stop before the help icon if there is one, else at the chart's right edge.
    ValueLine line { dc, m_layout.m_chartLeft + 5, top, help.IsRectEmpty() ? m_layout.m_chartRight : help.left };
    if (m_unit.Style == IndicatorPane)
        WriteIndicatorTitle(line, cursor);
    else
        WriteLowerValues(line, cursor ? std::optional(m_layout.XToPlace(cursor->at.x)) : std::nullopt);
    g_GdiKit.RestoreFont(dc, before);
}

// The indicator keeps the cursor's x and builds its title from it, so SetCursorX has to come
// before GetTitle. Without a cursor the x is set one pixel beyond the chart, where no minute lies.
void CZstPicture::WriteIndicatorTitle(ValueLine& line, const ZstCursor* cursor)
{
    m_indicators.m_pane.SetCursorX(cursor ? cursor->at.x : m_layout.m_chartRight + 1);
    for (const CZstIndicator::TitlePart& part : m_indicators.m_pane.GetTitle())
        line.Write(part.color, part.text);
    constexpr const char* hint = "点右键设置指标";
    // The hint is placed at the right end and only if the title has left enough room for it.
    if (const int width = line.dc->GetTextExtent(hint).cx; !m_unit.IsInLayout() && line.x + width + 4 < m_layout.m_chartRight)
        g_GdiKit.TextOutFormatted(line.dc, m_layout.m_chartRight - width - 3, line.y, g_scheme[SchemeText], "%s", hint);
}

// The records behind these panes cover the last day alone, so a cursor on an earlier day leaves
// the line empty.
void CZstPicture::WriteLowerValues(ValueLine& line, std::optional<ZstPlace> at) const
{
    const bool isToday = !at || at->day == m_layout.m_extraDays;
    if (isToday && m_unit.Style == RatioPane && m_unit.IsSpreadFuture() && m_minutes.m_overlayCount == 0) {
        line.Write(g_scheme[SchemeText], "请叠加相应的套利比对品种");
        return;
    }
    int shown = m_minutes.GetMinutesShown();
    // The later panes have their own records, which may lag behind the minutes. The smaller number
    // is taken, so the index below stays valid for both; this choice of vector must match the
    // writer chosen further down.
    if (m_unit.Style > ForcePane)
        shown = std::min(shown, static_cast<int>(m_unit.Style >= TotalPane ? m_minutes.m_flow.size() : m_minutes.m_paneRecs.size()));
    // Without a cursor the last record is meant. If there is none, this gives -1, which the next
    // test catches; a cursor to the right of the newest minute is caught there too.
    const int record = at ? at->record : shown - 1;
    if (!isToday || record < 0 || record >= shown || (m_unit.IsExtended && m_unit.Style > RatioPane))
        return;

    const auto i = static_cast<size_t>(record);
    // The comparisons below depend on the order of the pane styles: ratio, forces, money flow,
    // order flow. A new style has to be put in the right group.
    if (m_unit.Style == RatioPane) {
        WriteRatio(line, i);
    } else if (m_unit.Style == ForcePane) {
        // The same two fields are captioned as rising and falling members for an index, and as buy
        // and sell orders otherwise.
        line.Write(OutputColor(1), text::Format(m_unit.IsIndex ? "涨家:%u" : "委买:%u", m_minutes.m_today[i].buyForce));
        line.Write(OutputColor(2), text::Format(m_unit.IsIndex ? "跌家:%u" : "委卖:%u", m_minutes.m_today[i].sellForce));
    } else if (m_unit.Style <= BigDifferencePane) {
        WriteMoneyFlow(line, i);
    } else if (!m_unit.IsIndex) {
        WriteOrderFlow(line, i);
    }
}

void CZstPicture::WriteRatio(ValueLine& line, size_t record) const
{
    if (m_unit.IsSpreadFuture() && !m_layout.m_hasRatio)
        return; // the other contract has no prices
    // One vector serves three meanings: ratio or difference of a spread, long against short for an
    // index, and the volume ratio for the rest.
    const auto value = static_cast<double>(m_minutes.m_ratios[record]);
    // A ratio is neutral at 1 and a difference at 0, so the colour is decided against a different
    // level: 1.02 counts as up in one case, as does 0.02 in the other.
    if (m_unit.IsSpreadFuture())
        line.Write(GetPriceColor(value, g_charts.spread.isRatio ? 1 : 0),
            text::Format(g_charts.spread.isRatio ? "套利价比:%.4f" : "套利价差:%.2f", value));
    else if (m_unit.IsIndex)
        line.Write(GetPriceColor(value, 0), "多空:" + FormatDecimals(value, 2));
    else
        line.Write(g_scheme[SchemeText], text::Format("量比:%.2f", value));
}

void CZstPicture::WriteMoneyFlow(ValueLine& line, size_t record) const
{
    // Net over the whole span of order sizes, from the record's active money.
    const auto netInflow = [this](size_t at) { return SumFlowBySize(m_minutes.m_paneRecs[at], ActiveMoneyBySize, 0, LastSize).Net(); };
    if (m_unit.Style == ContestPane)
        line.Write(OutputColor(1), "净流入:" + FormatBigNumber(netInflow(record), true));
    for (const FlowLine& flow : GetFlowLines(m_unit.Style)) {
        const double value = flow.value(m_minutes.m_paneRecs[record]);
        const std::string_view caption = flow.caption;
        // The caption is also a format, so the part from the per cent sign on is cut off and the
        // number is written here instead. A caption without the sign is kept whole.
        const std::string name(caption.substr(0, caption.find('%')));
        line.Write(
            OutputColor(flow.output), name + (m_unit.Style <= ContestPane ? FormatBigNumber(value, true) : text::Format("%.0f", value)));
    }
    // The inflow of this minute alone. Less than 10,000 counts as nothing.
    constexpr double leastChange = 10000;
    // The records hold running sums, so one minute's share is the difference from the record
    // before. The first record has none, and record - 1 would wrap around there. From 1,250,000 to
    // 1,262,000 the line shows 12,000; from 1,250,000 to 1,258,000 it shows 0.
    if (m_unit.Style == DrivePane && record > 0) {
        const double change = netInflow(record) - netInflow(record - 1);
        line.Write(g_scheme[SchemeText], "分钟内净流入:" + FormatBigNumber(std::abs(change) < leastChange ? 0 : change, true));
    }
}

// The caller has checked the record against the size of m_flow.
void CZstPicture::WriteOrderFlow(ValueLine& line, size_t record) const
{
    const auto& minute = m_minutes.m_flow[record];
    if (m_unit.Style == TotalPane) {
        line.Write(OutputColor(1), text::Format("委买总量:%u", minute.totalBuy));
        line.Write(OutputColor(2), text::Format("委卖总量:%u", minute.totalSell));
        return;
    }
    if (m_unit.Style == NetOrdersPane) {
        line.Write(OutputColor(1), text::Format("买方委托增量:%.0f", static_cast<double>(minute.buyAdded)));
        line.Write(g_scheme[SchemeRise], text::Format("买方委托撤单:%.0f", static_cast<double>(minute.buyCancelled)));
        line.Write(OutputColor(2), text::Format("卖方委托增量:%.0f", static_cast<double>(minute.sellAdded)));
        line.Write(g_scheme[SchemeFallBar], text::Format("卖方委托撤单:%.0f", static_cast<double>(minute.sellCancelled)));
        return;
    }
    // Cancelled orders are stored minute by minute, so the total is added up from the start of the
    // day on each call. With 5, 0 and 7 in the first three records, record 2 shows 12.
    double bought = 0, sold = 0;
    for (size_t i = 0; i <= record; ++i) {
        bought += static_cast<double>(m_minutes.m_flow[i].buyCancelled);
        sold += static_cast<double>(m_minutes.m_flow[i].sellCancelled);
    }
    line.Write(OutputColor(1), text::Format("买方累计有效撤单:%.0f", bought));
    line.Write(OutputColor(2), text::Format("卖方累计有效撤单:%.0f", sold));
}
