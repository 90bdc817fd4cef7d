// The cross-hair and what it reads out, drawn over the ready picture: a move brings back what was covered and covers anew.

#include "data/charts/ChartRows.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HelpTexts.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/NumberText.h"
#include "data/store/history/OrderFlow.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>

namespace
{

std::string Trimmed(const std::string& shown) { return std::string(text::Trim(shown, " ")); }

} // namespace

int CZstUnit::PriceYAtX(int x) const
{
    const ZstMinuteRecord* minute = m_minutes.GetRecord(m_layout.XToPlace(x));
    return minute ? m_layout.PriceToY(static_cast<double>(minute->price)) : m_layout.m_priceMid;
}

// Wraps around at both ends of what is shown.
void CZstUnit::MoveCursor(CursorStep kind, int step)
{
    const int last = m_layout.GetSlotsShown(m_minutes);
    if (last < 1)
        return;
    const bool hasPlace = m_cursorShown && m_cursor != CPoint();
    if (m_cursorSlot == 0 && hasPlace)
        m_cursorSlot = static_cast<int>((m_cursor.x - m_layout.m_chartLeft) / std::max(m_layout.m_pxPerMinute, 1e-9) + 0.5);
    m_cursorSlot = std::clamp(m_cursorSlot, 1, last);
    switch (kind) {
    case ToFirst: m_cursorSlot = 1; break;
    case ToLast: m_cursorSlot = last; break;
    case StepLeft: m_cursorSlot = !hasPlace || m_cursorSlot <= step ? last : m_cursorSlot - step; break;
    case StepRight: m_cursorSlot = !hasPlace || m_cursorSlot + step > last ? 1 : m_cursorSlot + step; break;
    }
    m_cursorShown = true;
    m_mineSel = -1;
    DrawCursor(GetPointOfSlot(m_cursorSlot));
}

CPoint CZstUnit::GetPointOfSlot(int slot) const
{
    const int x = m_layout.SlotToX(slot);
    return { std::min(x, m_layout.m_chartRight - 1), PriceYAtX(x) };
}

// Earlier days come and go at the left: the keyboard's cursor stays on its minute.
void CZstUnit::ArrangeSlots(int onlySession, int extraDays)
{
    const auto slotsBeforeToday = [this] { return m_layout.m_extraDays * m_layout.m_minutesPerDay - m_layout.m_firstRecord; };
    const int before = slotsBeforeToday();
    m_layout.SetSessions(Sessions, onlySession, extraDays);
    if (m_cursorSlot > 0)
        m_cursorSlot = std::max(m_cursorSlot + slotsBeforeToday() - before, 1);
}

void CZstUnit::DrawCursor(CPoint at)
{
    m_cursor = at;
    UpdateLayer();
}

void CZstUnit::HideCursor()
{
    m_cursor = {};
    if (!m_layer.IsEmpty())
        UpdateLayer();
}

void CZstUnit::ShowPicture(CDC* page)
{
    m_layer.ShowPicture(page);
    PaintLayer(page);
}

void CZstUnit::UpdateLayer()
{
    if (!Host || !Host->m_hWnd || m_repaint.IsWanted() || m_memory.GetSize() != LocalRect.Size())
        return;
    CUnitPageDC page(*this);
    m_layer.Erase(&page);
    PaintLayer(&page);
}

void CZstUnit::PaintLayer(CDC* page)
{
    m_drawnLines.PaintLayer(page, m_layer);
    DrawIntervalMarks(page);
    if (m_trading.IsPickingPrice())
        DrawPickLine(page);
    else
        PaintCursor(page);
    DrawMineTip(page);
}

void CZstUnit::PaintCursor(CDC* page)
{
    if (m_cursor == CPoint() || IsSmallChart(Style) || !Code || !IsGiven(m_layout.m_axisCentre) || !m_layout.IsInChart(m_cursor)
        || (IsHqConnected() && !m_minutes.m_dataReady))
        return;
    if (m_cursorShown) {
        const COLORREF color = g_scheme[SchemeAxisText];
        const auto line = [&](const CRect& rect) { m_layer.Fill(page, rect, color); };
        const bool isInGap = m_cursor.y > m_layout.m_volumeBottom && m_cursor.y < m_layout.m_lowerTop;
        line({ m_cursor.x, m_layout.m_priceTop, m_cursor.x + 1, m_layout.m_volumeBottom });
        if (m_layout.m_lowerTop < m_layout.m_chartBottom)
            line({ m_cursor.x, m_layout.m_lowerTop, m_cursor.x + 1, m_layout.m_chartBottom });
        if (!isInGap)
            line({ m_layout.m_chartLeft, m_cursor.y, m_layout.m_chartRight, m_cursor.y + 1 });
        DrawDataWindow(page);
        if (HasLowerPane(Style) && m_layout.m_lowerTop > m_layout.m_volumeBottom) {
            const ZstPlace place = m_layout.XToPlace(m_cursor.x);
            m_layer.Fill(page, { m_layout.m_chartLeft + 1, m_layout.m_volumeBottom + 1, m_layout.m_chartRight, m_layout.m_lowerTop },
                g_scheme[SchemeBackground]);
            DrawLowerValues(page, &place);
        }
    }
    DrawValueBoxes(page);
}

// Labels that the box would cover in part go whole.
void CZstUnit::ClearLabelsAt(CDC* page, const CRect& box)
{
    for (const CRect& label : m_labelRects) {
        if (CRect().IntersectRect(label, box))
            m_layer.Fill(page, label, g_scheme[SchemeBackground]);
    }
}

void CZstUnit::DrawAxisBox(CDC* page, const CRect& box, std::string_view shown, CPoint at)
{
    ClearLabelsAt(page, box);
    m_layer.Fill(page, box, GetTheme().chosen);
    page->SetTextColor(GetTheme().chosenText);
    page->TextOut(at.x, at.y, shown);
}

void CZstUnit::DrawPickLine(CDC* page)
{
    constexpr int lineDots = 2;
    const float price = m_trading.GetPickPrice();
    if (!IsGiven(price))
        return;
    const int y = std::clamp(m_layout.PriceToY(static_cast<double>(price)), m_layout.m_priceTop, m_layout.m_priceBottom);
    m_layer.Cover({ m_layout.m_chartLeft, y, m_layout.m_chartRight, y + 1 });
    page->DottedLine({ m_layout.m_chartLeft, y }, { m_layout.m_chartRight, y }, lineDots, g_scheme[SchemeTitle]);
    DrawPriceLabel(page, y);
}

void CZstUnit::DrawPriceLabel(CDC* page, int y)
{
    constexpr int margin = 3;
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    const std::string price = FormatPrice(static_cast<double>(m_trading.GetPickPrice()), PriceDecimals > 2 ? 3 : 2);
    const CSize size = page->GetTextExtent(price);
    const CRect box(CPoint { 0, y - size.cy / 2 - 1 }, CSize { std::max(m_layout.m_yAxisLeft, size.cx + 2 * margin), size.cy + 2 });
    DrawAxisBox(page, box, price, { box.right - margin - size.cx, box.top + 1 });
    g_GdiKit.RestoreFont(page, before);
}

// Boxes at the edge of the chart: the time at the cursor below it, the value at its right.
void CZstUnit::DrawValueBoxes(CDC* page)
{
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    const std::string time = MinuteToHHMM(m_layout.XToMinute(m_cursor.x));
    const CSize size = page->GetTextExtent(time);
    const int width = size.cx + 8;
    const int left = std::clamp(m_cursor.x - width / 2, 0, std::max(m_layout.m_chartRight - width, 0));
    DrawAxisBox(page, { left, m_layout.m_chartBottom + 1, left + width, LocalRect.bottom }, time,
        { left + 4, GetTextTop(*page, m_layout.m_chartBottom, ZstTimeHeight, 2) });

    const int room = LocalRect.right - m_layout.m_chartRight - 1;
    std::string value = GetValueAt(m_cursor.y, 4);
    for (int decimals = 3; decimals >= 0 && page->GetTextExtent(value).cx > room; --decimals)
        value = GetValueAt(m_cursor.y, decimals);
    if (!value.empty() && m_layout.m_yAxisRight > 0) {
        const int top = std::clamp(m_cursor.y - size.cy / 2 - 1, 0, m_layout.m_chartBottom - size.cy - 2);
        DrawAxisBox(page, { m_layout.m_chartRight + 1, top, LocalRect.right, top + size.cy + 2 }, value,
            { std::min(m_layout.m_chartRight + 3, LocalRect.right - page->GetTextExtent(value).cx), top + 1 });
    }
    g_GdiKit.RestoreFont(page, before);
}

struct CZstUnit::DataRow
{
    const char* label;
    std::string value;
    COLORREF color;
};

std::vector<CZstUnit::DataRow> CZstUnit::GetDataRows(const ZstPlace& place) const
{
    std::vector<DataRow> rows;
    const auto add = [&](const char* label, std::string value, COLORREF color) { rows.push_back({ label, std::move(value), color }); };
    const COLORREF level = g_scheme[SchemeLevel];
    if (m_layout.m_extraDays > 0)
        add("日期", FormatMonthDay(m_minutes.GetDayDate(place.day)), level);
    add("时间", MinuteToHHMM(m_layout.RecordToMinute(place.record)), level);
    const ZstMinuteRecord* minute = m_minutes.GetRecord(place);
    if (!minute || !IsGiven(minute->price))
        return rows;

    const auto close = static_cast<double>(m_minutes.GetPrevClose(place.day));
    const auto price = static_cast<double>(minute->price), average = static_cast<double>(minute->average);
    const double largest = std::max(price, average);
    const int decimals = largest >= 100000 ? 0 : largest >= 10000 ? std::min(PriceDecimals, 1) : PriceDecimals;
    add("价位", FormatPrice(price, decimals), GetPriceColor(price, close));
    if (IsGiven(average))
        add("均价", FormatPrice(average, decimals), GetPriceColor(average, close));
    const double change = IsGiven(close) ? price - close : 0;
    add("涨跌", FormatPrice(change, PriceDecimals), GetPriceColor(change, 0));
    if (IsGiven(close))
        add("涨幅", FormatDecimals(PercentBetween(close, price), 2) + "%", GetPriceColor(change, 0));
    if (m_minutes.IsVolumeShown())
        add(IsIndex || IsFhMarket ? "成交额" : "成交量", Trimmed(FormatVolume(minute->volume)), g_scheme[SchemeVolume]);
    if (IsExtended && Code->kind == FuturesClass)
        add(GetInterestCaption(), Trimmed(FormatVolume(minute->openInterest)), g_scheme[SchemeVolume]);
    else if (!IsIndex && !IsFhMarket && m_minutes.IsVolumeShown())
        add("成交额", Trimmed(FormatAmount((IsExtended ? 1 : static_cast<double>(Code->lotSize)) * minute->volume * price)),
            g_scheme[SchemeVolume]);
    if (m_minutes.HasIopv() && IsGiven(minute->iopv)) {
        const auto value = static_cast<double>(minute->iopv);
        add(IsEtf ? "IOPV" : "时净值", text::Format("%.*f", IsEtf ? PriceDecimals : 4, value), GetPriceColor(value, close));
        add("溢折价", FormatPrice(price - value, PriceDecimals), GetPriceColor(price - value, 0));
        add("溢折率", FormatDecimals(PercentBetween(value, price), 2) + "%", GetPriceColor(price - value, 0));
    }
    return rows;
}

// The minute's figures, one below the other over the left strip.
void CZstUnit::DrawDataWindow(CDC* page)
{
    const int width = m_layout.m_yAxisLeft;
    if (width == 0)
        return;
    const std::vector<DataRow> rows = GetDataRows(m_layout.XToPlace(m_cursor.x));
    const CFont* before = g_GdiKit.SelectFont(page, SmallAxisFont);
    const int step = page->GetTextExtent("0").cy + 1;
    const CRect window(0, 0, width, std::min(static_cast<int>(rows.size()) * 2 * step + 6, m_layout.m_chartBottom));
    ClearLabelsAt(page, window);
    m_layer.Fill(page, window, g_scheme[SchemeBackground]);
    int y = 3;
    for (const DataRow& row : rows) {
        page->SetTextColor(g_scheme[SchemeAxisText]);
        page->TextOut(3, y, row.label);
        page->SetTextColor(row.color);
        page->TextOut(width - 3 - page->GetTextExtent(row.value).cx, y + step, row.value);
        y += 2 * step;
    }
    g_GdiKit.RestoreFont(page, before);
    const COLORREF frame = g_scheme[SchemeAxes];
    page->FillSolidRect(0, 0, window.right, 1, frame);
    page->FillSolidRect(0, window.bottom - 1, window.right, 1, frame);
    page->FillSolidRect(0, 0, 1, window.bottom, frame);
    page->FillSolidRect(window.right - 1, 0, 1, window.bottom, frame);
}

CRect CZstUnit::GetHelpButton() const
{
    const bool hasHelp = !IsExtended && m_layout.m_lowerTop > m_layout.m_volumeBottom && CanShowIntradayHelp(Style);
    return hasHelp
        ? CRect(CPoint { m_layout.m_chartRight - ZstIconSize - 4, m_layout.m_volumeBottom + 2 }, CSize { ZstIconSize, ZstIconSize })
        : CRect();
}

// Values behind each other, as far as there is room.
struct CZstUnit::ValueLine
{
    CDC* dc;
    int x, y;
    int right;

    void Write(COLORREF color, const std::string& shown)
    {
        if (x + dc->GetTextExtent(shown).cx <= right)
            x += g_GdiKit.TextOutFormatted(dc, x, y, color, "%s", shown.c_str()).cx + 12;
    }
};

static COLORREF OutputColor(int number) { return g_scheme[SchemeOutput1 + number - 1]; }

// The line above the lower pane: its values at the cursor, else the newest.
void CZstUnit::DrawLowerValues(CDC* dc, const ZstPlace* at)
{
    if (m_layout.m_lowerTop == m_layout.m_volumeBottom || m_layout.m_lowerTop > m_layout.m_chartBottom)
        return;
    const CFont* before = g_GdiKit.SelectFont(dc, ChartFont);
    const CRect help = GetHelpButton();
    if (!help.IsRectEmpty()) {
        dc->SetTextColor(g_scheme[SchemeAxisText]);
        dc->DrawIcon(help.left, help.top, ZstHelpIcon);
    }
    ValueLine line { dc, m_layout.m_chartLeft + 5, m_layout.m_volumeBottom + 3, help.IsRectEmpty() ? m_layout.m_chartRight : help.left };
    if (Style == IndicatorPane)
        WriteIndicatorTitle(line, at);
    else
        WriteLowerValues(line, at);
    g_GdiKit.RestoreFont(dc, before);
}

void CZstUnit::WriteIndicatorTitle(ValueLine& line, const ZstPlace* at)
{
    m_paneIndex.SetCursorX(at ? m_cursor.x : m_layout.m_chartRight + 1);
    for (const CZstIndicator::TitlePart& part : m_paneIndex.GetTitle())
        line.Write(part.color, part.text);
    constexpr const char* hint = "点右键设置指标";
    if (const int width = line.dc->GetTextExtent(hint).cx; !IsEmbedded() && line.x + width + 4 < m_layout.m_chartRight)
        g_GdiKit.TextOutFormatted(line.dc, m_layout.m_chartRight - width - 3, line.y, g_scheme[SchemeText], "%s", hint);
}

void CZstUnit::WriteLowerValues(ValueLine& line, const ZstPlace* at) const
{
    const bool isToday = !at || at->day == m_layout.m_extraDays;
    if (isToday && Style == RatioPane && IsDsClass3Tl && m_minutes.m_overlayCount == 0) {
        line.Write(g_scheme[SchemeText], "请叠加相应的套利比对品种");
        return;
    }
    int shown = m_minutes.GetMinutesShown();
    if (Style > ForcePane)
        shown = std::min(shown, static_cast<int>(Style >= TotalPane ? m_minutes.m_flow.size() : m_minutes.m_paneRecs.size()));
    const int record = at ? at->record : shown - 1;
    if (!isToday || record < 0 || record >= shown || (IsExtended && Style > RatioPane))
        return;

    const auto i = static_cast<size_t>(record);
    if (Style == RatioPane) {
        WriteRatio(line, i);
    } else if (Style == ForcePane) {
        line.Write(OutputColor(1), text::Format(IsIndex ? "涨家:%u" : "委买:%u", m_minutes.m_today[i].buyForce));
        line.Write(OutputColor(2), text::Format(IsIndex ? "跌家:%u" : "委卖:%u", m_minutes.m_today[i].sellForce));
    } else if (Style <= BigDifferencePane) {
        WriteMoneyFlow(line, i);
    } else if (!IsIndex) {
        WriteOrderFlow(line, i);
    }
}

void CZstUnit::WriteRatio(ValueLine& line, size_t record) const
{
    const auto value = static_cast<double>(m_minutes.m_ratios[record]);
    if (IsDsClass3Tl)
        line.Write(GetPriceColor(value, g_charts.spread.isRatio ? 1 : 0),
            text::Format(g_charts.spread.isRatio ? "套利价比:%.4f" : "套利价差:%.2f", value));
    else if (IsIndex)
        line.Write(GetPriceColor(value, 0), "多空:" + FormatDecimals(value, 2));
    else
        line.Write(g_scheme[SchemeText], text::Format("量比:%.2f", value));
}

void CZstUnit::WriteMoneyFlow(ValueLine& line, size_t record) const
{
    const auto netInflow = [this](size_t at) { return SumFlowBySize(m_minutes.m_paneRecs[at], ActiveMoneyBySize, 0, LastSize).Net(); };
    if (Style == ContestPane)
        line.Write(OutputColor(1), "净流入:" + FormatBigNumber(netInflow(record), true));
    for (const FlowLine& flow : GetFlowLines(Style)) {
        const double value = flow.value(m_minutes.m_paneRecs[record]);
        const std::string_view caption = flow.caption;
        const std::string name(caption.substr(0, caption.find('%')));
        line.Write(OutputColor(flow.output), name + (Style <= ContestPane ? FormatBigNumber(value, true) : text::Format("%.0f", value)));
    }
    // The inflow of this minute alone. Less than 10,000 counts as nothing.
    constexpr double leastChange = 10000;
    if (Style == DrivePane && record > 0) {
        const double change = netInflow(record) - netInflow(record - 1);
        line.Write(g_scheme[SchemeText], "分钟内净流入:" + FormatBigNumber(std::abs(change) < leastChange ? 0 : change, true));
    }
}

void CZstUnit::WriteOrderFlow(ValueLine& line, size_t record) const
{
    const auto& minute = m_minutes.m_flow[record];
    if (Style == TotalPane) {
        line.Write(OutputColor(1), text::Format("委买总量:%u", minute.totalBuy));
        line.Write(OutputColor(2), text::Format("委卖总量:%u", minute.totalSell));
        return;
    }
    if (Style == NetOrdersPane) {
        line.Write(OutputColor(1), text::Format("买方委托增量:%.0f", static_cast<double>(minute.buyAdded)));
        line.Write(g_scheme[SchemeRise], text::Format("买方委托撤单:%.0f", static_cast<double>(minute.buyCancelled)));
        line.Write(OutputColor(2), text::Format("卖方委托增量:%.0f", static_cast<double>(minute.sellAdded)));
        line.Write(g_scheme[SchemeFallBar], text::Format("卖方委托撤单:%.0f", static_cast<double>(minute.sellCancelled)));
        return;
    }
    double bought = 0, sold = 0;
    for (size_t i = 0; i <= record; ++i) {
        bought += static_cast<double>(m_minutes.m_flow[i].buyCancelled);
        sold += static_cast<double>(m_minutes.m_flow[i].sellCancelled);
    }
    line.Write(OutputColor(1), text::Format("买方累计有效撤单:%.0f", bought));
    line.Write(OutputColor(2), text::Format("卖方累计有效撤单:%.0f", sold));
}
