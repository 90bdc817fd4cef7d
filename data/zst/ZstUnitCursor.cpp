// The cross-hair and what it reads out, drawn over the ready picture: a move brings back what was covered and covers anew.

#include "data/controls/GdiKit.h"
#include "data/controls/HelpTexts.h"
#include "data/pages/ChartStates.h"
#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/NumberText.h"
#include "data/store/history/OrderFlow.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float none = 0.0001f;

std::string Trimmed(const std::string& shown) { return std::string(text::Trim(shown, " ")); }

} // namespace

int CZstUnit::PriceYAtX(int x) const
{
    const ZstMinuteRecord* minute = GetRecord(XToPlace(x));
    return minute ? PriceToY(static_cast<double>(minute->price)) : m_priceMid;
}

// Wraps around at both ends of what is shown.
void CZstUnit::MoveCursor(CursorStep kind, int step)
{
    const int last = GetSlotsShown();
    if (last < 1)
        return;
    const bool hasPlace = m_cursorShown && m_cursor != CPoint();
    if (m_cursorSlot == 0 && hasPlace)
        m_cursorSlot = static_cast<int>((m_cursor.x - m_chartLeft) / std::max(m_pxPerMinute, 1e-9) + 0.5);
    m_cursorSlot = std::clamp(m_cursorSlot, 1, last);
    switch (kind) {
    case ToFirst: m_cursorSlot = 1; break;
    case ToLast: m_cursorSlot = last; break;
    case StepLeft: m_cursorSlot = !hasPlace || m_cursorSlot <= step ? last : m_cursorSlot - step; break;
    case StepRight: m_cursorSlot = !hasPlace || m_cursorSlot + step > last ? 1 : m_cursorSlot + step; break;
    }
    m_cursorShown = true;
    m_mineSel = -1;
    const int x = SlotToX(m_cursorSlot);
    DrawCursor({ std::min(x, m_chartRight - 1), PriceYAtX(x) });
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
    if (IsPickingPrice())
        DrawPickLine(page);
    else
        PaintCursor(page);
    DrawMineTip(page);
}

void CZstUnit::PaintCursor(CDC* page)
{
    if (m_cursor == CPoint() || IsSmallChart(Style) || !Code || m_axisCentre < 0.0001 || !IsInChart(m_cursor)
        || (IsHqConnected() && !m_dataReady))
        return;
    if (m_cursorShown) {
        const COLORREF color = g_scheme[SchemeAxisText];
        const auto line = [&](const CRect& rect) { m_layer.Fill(page, rect, color); };
        const bool isInGap = m_cursor.y > m_volumeBottom && m_cursor.y < m_lowerTop;
        line({ m_cursor.x, m_priceTop, m_cursor.x + 1, m_volumeBottom });
        if (m_lowerTop < m_chartBottom)
            line({ m_cursor.x, m_lowerTop, m_cursor.x + 1, m_chartBottom });
        if (!isInGap)
            line({ m_chartLeft, m_cursor.y, m_chartRight, m_cursor.y + 1 });
        DrawDataWindow(page);
        if (HasLowerPane(Style) && m_lowerTop > m_volumeBottom) {
            const Place place = XToPlace(m_cursor.x);
            m_layer.Fill(page, { m_chartLeft + 1, m_volumeBottom + 1, m_chartRight, m_lowerTop }, g_scheme[SchemeBackground]);
            DrawLowerValues(page, &place);
        }
    }
    DrawValueBoxes(page);
}

// Labels that it would cover in part go whole.
void CZstUnit::DrawAxisBox(CDC* page, const CRect& box, std::string_view shown, CPoint at)
{
    for (const CRect& label : m_labelRects) {
        if (CRect().IntersectRect(label, box))
            m_layer.Fill(page, label, g_scheme[SchemeBackground]);
    }
    m_layer.Fill(page, box, GetTheme().chosen);
    page->SetTextColor(GetTheme().chosenText);
    page->TextOut(at.x, at.y, shown);
}

// The minute below the chart, the value at its right.
void CZstUnit::DrawValueBoxes(CDC* page)
{
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    const std::string time = MinuteToHHMM(XToMinute(m_cursor.x));
    const CSize size = page->GetTextExtent(time);
    const int width = size.cx + 8;
    const int left = std::clamp(m_cursor.x - width / 2, 0, std::max(m_chartRight - width, 0));
    DrawAxisBox(page, { left, m_chartBottom + 1, left + width, LocalRect.bottom }, time, { left + 4, m_chartBottom + 2 });

    const std::string value = GetValueAt(m_cursor.y);
    if (!value.empty() && m_yAxisRight > 0) {
        const int top = std::clamp(m_cursor.y - size.cy / 2 - 1, 0, m_chartBottom - size.cy - 2);
        DrawAxisBox(page, { m_chartRight + 1, top, LocalRect.right, top + size.cy + 2 }, value, { m_chartRight + 3, top + 1 });
    }
    g_GdiKit.RestoreFont(page, before);
}

// The minute's figures, one below the other over the left strip.
void CZstUnit::DrawDataWindow(CDC* page)
{
    const int width = m_yAxisLeft;
    const Place place = XToPlace(m_cursor.x);
    const ZstMinuteRecord* minute = GetRecord(place);
    if (width == 0)
        return;
    struct Row
    {
        const char* label;
        std::string value;
        COLORREF color;
    };
    Row rows[12];
    int count = 0;
    const auto add = [&](const char* label, std::string value, COLORREF color) { rows[count++] = { label, std::move(value), color }; };
    const COLORREF level = g_scheme[SchemeLevel];
    const auto close = static_cast<double>(GetPrevClose(place.day));
    if (m_extraDays > 0)
        add("日期", FormatMonthDay(GetDayDate(place.day)), level);
    add("时间", MinuteToHHMM(RecordToMinute(place.record)), level);
    if (minute && minute->price > none) {
        const auto price = static_cast<double>(minute->price), average = static_cast<double>(minute->average);
        const double largest = std::max(price, average);
        const int decimals = largest >= 100000 ? 0 : largest >= 10000 ? std::min(PriceDecimals, 1) : PriceDecimals;
        add("价位", FormatPrice(price, decimals), GetPriceColor(price, close));
        if (average > 0.0001)
            add("均价", FormatPrice(average, decimals), GetPriceColor(average, close));
        const double change = close > 0.0001 ? price - close : 0;
        add("涨跌", FormatPrice(change, PriceDecimals), GetPriceColor(change, 0));
        if (close > 0.0001)
            add("涨幅", FormatDecimals(change * 100 / close, 2) + "%", GetPriceColor(change, 0));
        if (IsVolumeShown())
            add(IsIndex || IsFhMarket ? "成交额" : "成交量", Trimmed(FormatVolume(minute->volume)), g_scheme[SchemeVolume]);
        if (IsExtended && Code->kind == 3)
            add(GetInterestCaption(), Trimmed(FormatVolume(minute->openInterest)), g_scheme[SchemeVolume]);
        else if (!IsIndex && !IsFhMarket && IsVolumeShown())
            add("成交额", Trimmed(FormatAmount((IsExtended ? 1 : static_cast<double>(Code->lotSize)) * minute->volume * price)),
                g_scheme[SchemeVolume]);
        if (HasIopv() && minute->iopv > none) {
            const auto value = static_cast<double>(minute->iopv);
            add(IsEtf ? "IOPV" : "时净值", text::Format("%.*f", IsEtf ? PriceDecimals : 4, value), GetPriceColor(value, close));
            add("溢折价", FormatPrice(price - value, PriceDecimals), GetPriceColor(price - value, 0));
            add("溢折率", FormatDecimals((price - value) * 100 / value, 2) + "%", GetPriceColor(price - value, 0));
        }
    }

    const CFont* before = g_GdiKit.SelectFont(page, SmallAxisFont);
    const int step = page->GetTextExtent("0").cy + 1;
    const CRect window(0, 0, width, std::min(count * 2 * step + 6, m_chartBottom));
    m_layer.Fill(page, window, g_scheme[SchemeBackground]);
    for (int i = 0; i < count; ++i) {
        const int y = 3 + i * 2 * step;
        page->SetTextColor(g_scheme[SchemeAxisText]);
        page->TextOut(3, y, rows[i].label);
        page->SetTextColor(rows[i].color);
        page->TextOut(width - 3 - page->GetTextExtent(rows[i].value).cx, y + step, rows[i].value);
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
    const bool hasHelp = !IsExtended && m_lowerTop > m_volumeBottom && CanShowIntradayHelp(Style);
    return hasHelp ? CRect(CPoint { m_chartRight - ZstIconSize - 4, m_volumeBottom + 2 }, CSize { ZstIconSize, ZstIconSize }) : CRect();
}

// The line above the lower pane: its values at the cursor, else the newest.
void CZstUnit::DrawLowerValues(CDC* dc, const Place* at)
{
    if (m_lowerTop == m_volumeBottom || m_lowerTop > m_chartBottom)
        return;
    const CFont* before = g_GdiKit.SelectFont(dc, ChartFont);
    const int y = m_volumeBottom + 3;
    const CRect help = GetHelpButton();
    if (!help.IsRectEmpty()) {
        dc->SetTextColor(g_scheme[SchemeAxisText]);
        dc->DrawIcon(help.left, help.top, ZstHelpIcon);
    }
    const int right = help.IsRectEmpty() ? m_chartRight : help.left;
    int x = m_chartLeft + 5;
    const auto write = [&](COLORREF color, const std::string& shown) {
        if (x + dc->GetTextExtent(shown).cx > right)
            return;
        x += g_GdiKit.TextOutFormatted(dc, x, y, color, "%s", shown.c_str()).cx + 12;
    };
    const auto output = [](int number) { return g_scheme[SchemeOutput1 + number - 1]; };
    if (Style == IndicatorPane) {
        m_paneIndex.SetCursorX(at ? m_cursor.x : m_chartRight + 1);
        for (const CZstIndicator::TitlePart& part : m_paneIndex.GetTitle())
            write(part.color, part.text);
        constexpr const char* hint = "点右键设置指标";
        if (const int width = dc->GetTextExtent(hint).cx; !IsEmbedded() && x + width + 4 < m_chartRight)
            g_GdiKit.TextOutFormatted(dc, m_chartRight - width - 3, y, g_scheme[SchemeText], "%s", hint);
        g_GdiKit.RestoreFont(dc, before);
        return;
    }
    const int shown = static_cast<int>(Style <= ForcePane
            ? GetMinutesShown()
            : std::min<size_t>(Style >= TotalPane ? m_flow.size() : m_paneRecs.size(), static_cast<size_t>(GetMinutesShown())));
    const int record = at ? at->record : shown - 1;
    const bool isToday = !at || at->day == m_extraDays;
    if (!isToday || record < 0 || record >= shown || (IsExtended && Style > RatioPane)) {
        if (isToday && IsDsClass3Tl && m_overlayCount == 0 && Style == RatioPane)
            write(g_scheme[SchemeText], "请叠加相应的套利比对品种");
        g_GdiKit.RestoreFont(dc, before);
        return;
    }
    const auto i = static_cast<size_t>(record);
    if (Style == RatioPane) {
        const auto value = static_cast<double>(m_aux1308[i]);
        if (IsDsClass3Tl)
            m_overlayCount == 0 ? write(g_scheme[SchemeText], "请叠加相应的套利比对品种")
                                : write(GetPriceColor(value, g_charts.spread.isRatio ? 1 : 0),
                                    text::Format(g_charts.spread.isRatio ? "套利价比:%.4f" : "套利价差:%.2f", value));
        else if (IsIndex)
            write(GetPriceColor(value, 0), "多空:" + FormatDecimals(value, 2));
        else
            write(g_scheme[SchemeText], text::Format("量比:%.2f", value));
    } else if (Style == ForcePane) {
        write(output(1), text::Format(IsIndex ? "涨家:%u" : "委买:%u", m_today[i].buyForce));
        write(output(2), text::Format(IsIndex ? "跌家:%u" : "委卖:%u", m_today[i].sellForce));
    } else if (Style <= BigDifferencePane) {
        const auto netInflow = [this](size_t at) { return GetFlowStatValue(m_paneRecs[at], 40) - GetFlowStatValue(m_paneRecs[at], 41); };
        if (Style == ContestPane)
            write(output(1), "净流入:" + FormatBigNumber(netInflow(i), true));
        for (const FlowLine& line : GetFlowLines(Style)) {
            const double value = line.value(m_paneRecs[i]);
            const std::string_view caption = line.caption;
            const std::string name(caption.substr(0, caption.find('%')));
            write(output(line.output), name + (Style <= ContestPane ? FormatBigNumber(value, true) : text::Format("%.0f", value)));
        }
        // What came in this minute alone; small change is none.
        constexpr double leastChange = 10000;
        if (Style == DrivePane && i > 0) {
            const double change = netInflow(i) - netInflow(i - 1);
            write(g_scheme[SchemeText], "分钟内净流入:" + FormatBigNumber(std::abs(change) < leastChange ? 0 : change, true));
        }
    } else if (!IsIndex && Style == TotalPane) {
        write(output(1), text::Format("委买总量:%u", m_flow[i].totalBuy));
        write(output(2), text::Format("委卖总量:%u", m_flow[i].totalSell));
    } else if (!IsIndex && Style == NetOrdersPane) {
        write(output(1), text::Format("买方委托增量:%.0f", static_cast<double>(m_flow[i].buyAdded)));
        write(g_scheme[SchemeRise], text::Format("买方委托撤单:%.0f", static_cast<double>(m_flow[i].buyCancelled)));
        write(output(2), text::Format("卖方委托增量:%.0f", static_cast<double>(m_flow[i].sellAdded)));
        write(g_scheme[SchemeFallBar], text::Format("卖方委托撤单:%.0f", static_cast<double>(m_flow[i].sellCancelled)));
    } else if (!IsIndex) {
        double bought = 0, sold = 0;
        for (size_t k = 0; k <= i; ++k) {
            bought += static_cast<double>(m_flow[k].buyCancelled);
            sold += static_cast<double>(m_flow[k].sellCancelled);
        }
        write(output(1), text::Format("买方累计有效撤单:%.0f", bought));
        write(output(2), text::Format("卖方累计有效撤单:%.0f", sold));
    }
    g_GdiKit.RestoreFont(dc, before);
}
