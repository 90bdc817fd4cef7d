// The price axis of each pane at the right and the time axis below.

#include "data/charts/FormulaLines.h"
#include "data/controls/GdiKit.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/KlineBars.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// As many decimals as tell neighbouring labels apart, at least what prices of this size usually have.
int DecimalsFor(double value, double step, int most)
{
    const double size = std::abs(value);
    const int usual = size >= 1000 ? 0 : size >= 100 ? 1 : size < 10 && most > 2 ? 3 : 2;
    int needed = 0;
    for (double left = step; needed < 4 && (left < 0.999 || std::abs(left - std::round(left)) > 0.001); left *= 10)
        ++needed;
    return std::max(usual, needed);
}

} // namespace

int CFxtUnit::GetLineDecimals(const tag_INDEXINFO& info) const { return CountsLots(info) ? 0 : std::clamp(PriceDecimals, 2, 4); }

std::string CFxtUnit::FormatAxisValue(int number, double value, bool atCursor) const
{
    const FxtPane& pane = m_panes[static_cast<size_t>(number)];
    if (pane.scaleDivisor > 0)
        return FormatDecimals(value / pane.scaleDivisor, 0);
    if (const tag_INDEXINFO* info = pane.series.empty() ? nullptr : pane.series[0]->info; info && CountsLots(*info)) {
        const bool isBetweenLots = std::abs(value - std::round(value)) > pane.gridStep / 2; // where next to nothing is traded
        return isBetweenLots && !atCursor ? "" : FormatDecimals(value, 0);
    }
    if (atCursor) {
        const int ofPrices = PriceDecimals > 2 ? PriceDecimals : std::min(PriceDecimals, m_quote.prevClose >= 900 ? 1 : 2);
        return FormatDecimals(value, number == 0 ? ofPrices : DecimalsFor(value, pane.gridStep / 10, PriceDecimals));
    }
    const double largest = std::max(std::abs(pane.displayTop), std::abs(pane.displayBottom));
    return FormatDecimals(value, DecimalsFor(largest, pane.gridStep, PriceDecimals));
}

void CFxtUnit::PaintAxisColumn(CDC* dc)
{
    if (m_axisWidth <= 0 || m_barCount == 0 || !m_dataReady)
        return;
    for (int i = 0; i < m_paneCount; ++i)
        DrawPriceAxis(dc, i);
    // The pane that indicator commands are meant for.
    if (m_isCompact || m_paneCount < 2 || m_curPane < 1 || m_curPane >= m_paneCount)
        return;
    const CRect& pane = m_panes[static_cast<size_t>(m_curPane)].rcPane;
    dc->FillSolidRect(m_rcDraw.right - 2, pane.top + 1, 2, pane.Height() - 2, g_scheme[SchemeGridSelection]);
}

void CFxtUnit::DrawAxisLabel(CDC* dc, int number, double value, int y)
{
    const std::string shown = FormatAxisValue(number, value, false);
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    dc->TextOut(m_rcDraw.right - 5 - dc->GetTextExtent(shown).cx, y - m_labelHalfHeight, shown);
}

void CFxtUnit::DrawPriceAxis(CDC* dc, int number)
{
    FxtPane& pane = m_panes[static_cast<size_t>(number)];
    pane.labels.clear();
    if (!pane.scaleValid)
        return;
    if (number == 0 && m_axisMode != OrdinaryScale && !m_isCompact)
        return DrawSpecialAxis(dc);
    const tag_INDEXINFO* info = pane.series[0]->info;
    const int left = m_rcDraw.right - m_axisWidth + 1;
    const ValueMap map = MapOf(number, 0);
    const int boxTop = pane.scaleDivisor > 0 ? pane.rcPlot.bottom - TitleHeight() - 1 : pane.rcPane.bottom;
    const auto label = [&](double value) {
        const int y = map(value);
        if (y < pane.rcPlot.top - 4 || y > pane.rcPlot.bottom)
            return;
        dc->FillSolidRect(left, y, 4, 1, g_scheme[SchemeAxes]);
        if (y > pane.rcPlot.top)
            pane.labels.push_back(y - pane.rcPlot.top);
        if (y + m_labelHalfHeight < boxTop && y - m_labelHalfHeight > pane.rcPane.top)
            DrawAxisLabel(dc, number, value, y);
    };
    if (info && info->hasAxisValues) {
        for (const float value : info->axisValues)
            label(static_cast<double>(value));
    } else {
        for (int i = 0; i * pane.gridStep <= pane.gridRange && i < 500; ++i)
            label(pane.gridFirst + i * pane.gridStep);
    }
    if (pane.scaleDivisor == 0)
        return;
    const int divisor = pane.scaleDivisor;
    const std::string unit = divisor >= 10000 ? text::Format("X%d万", divisor / 10000) : text::Format("X%d", divisor);
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    dc->TextOut(m_rcDraw.right - 5 - dc->GetTextExtent(unit).cx, boxTop, unit);
}

// The bars' own pane in a scale of ratios, parts, percents, logarithms or the golden section.
void CFxtUnit::DrawSpecialAxis(CDC* dc)
{
    FxtPane& pane = m_panes[0];
    const std::vector<DayRecord>& bars = Bars();
    const double top = pane.displayTop, bottom = pane.displayBottom;
    const ValueMap map = MapOf(0, 0);
    const int left = m_rcDraw.right - m_axisWidth + 1;
    int last = -1000;
    const auto label = [&](double value, const std::string& percent) {
        const int y = map(value);
        if (y <= pane.rcPlot.top || y > pane.rcPlot.bottom)
            return;
        pane.labels.push_back(y - pane.rcPlot.top);
        dc->FillSolidRect(left, y, 4, 1, g_scheme[SchemeAxes]);
        const bool hasValue = m_axisMode != PercentScale;
        const int height = 2 * m_labelHalfHeight * (hasValue && !percent.empty() ? 2 : 1);
        if (std::abs(y - last) < height || y + height - m_labelHalfHeight > pane.rcPane.bottom)
            return;
        last = y;
        if (hasValue)
            DrawAxisLabel(dc, 0, value, y);
        if (percent.empty())
            return;
        dc->SetTextColor(g_scheme[SchemeAxisText]);
        dc->TextOut(
            m_rcDraw.right - 5 - dc->GetTextExtent(percent).cx, hasValue ? y + m_labelHalfHeight - 2 : y - m_labelHalfHeight, percent);
    };

    const int shownLast = m_firstBar + m_barsShown - 1;
    const double reference = std::max(static_cast<double>(bars[static_cast<size_t>(std::max(shownLast - 1, 0))].close), 0.0001);
    if (m_axisMode == EqualRatioScale || m_axisMode == LogarithmScale) {
        const double ratio = m_axisMode == LogarithmScale ? 0.1 : std::max(g_settings.percentStep, 1) * 0.01;
        const auto percent = [&](int step) {
            return m_axisMode == LogarithmScale && step != 0 ? text::Format("%d%%", step * 10) : std::string();
        };
        int step = 0;
        for (double value = reference; value < top && step < 500; value *= 1 + ratio, ++step)
            label(value, percent(step));
        last = map(reference);
        step = -1;
        for (double value = reference * (1 - ratio); value > std::max(bottom, reference * 0.01) && step > -500; value *= 1 - ratio, --step)
            label(value, percent(step));
    } else if (m_axisMode == EqualPartsScale) {
        const int parts = std::clamp(g_settings.percentSections, 1, 100);
        for (int i = 0; i <= parts; ++i)
            label(bottom + (top - bottom) * i / parts, {});
    } else if (m_axisMode == GoldenScale) {
        for (const double share : { 0.0, 19.1, 38.2, 50.0, 61.8, 80.9, 100.0 })
            label(bottom + (top - bottom) * share / 100 - 0.0002,
                share > 0 && share < 100 && share != 50 ? text::Format("%.1f%%", share) : std::string());
    } else {
        const double base = std::max(static_cast<double>(bars[static_cast<size_t>(m_firstBar)].open), 0.0001);
        double step = 0.01;
        while ((top - bottom) / (base * step) > 20)
            step *= 2;
        for (int i = static_cast<int>(std::ceil((bottom / base - 1) / step)); base * (1 + i * step) < top; ++i)
            label(base * (1 + i * step), text::Format("%.0f%%", i * step * 100));
    }
}

// ---- Time

std::string CFxtUnit::FormatBarTime(const DayRecord& bar, bool isLong) const
{
    if (IsMinutePeriod()) {
        const int day = bar.dateWord & 2047;
        return text::Format("%02d/%02d %02d:%02d", day / 100, day % 100, bar.minute / 60, bar.minute % 60);
    }
    return isLong ? FormatBarDate(bar.date) : FormatDateSep(bar.date, '/');
}

// Where a new year (or day) begins first, then the months (or hours) for which there is room between.
void CFxtUnit::DrawTimeAxis(CDC* dc)
{
    const int top = m_rcDraw.bottom - TimeAxisHeight;
    const int right = m_rcDraw.right - m_axisWidth;
    dc->FillSolidRect({ m_rcDraw.left, top, right, m_rcDraw.bottom }, g_scheme[SchemeBackground]);
    if (m_barCount == 0 || !m_dataReady)
        return;
    const DayRecord* bars = Bars().data() + m_firstBar;
    const bool isMinute = IsMinutePeriod();
    const auto large = [isMinute](const DayRecord& bar) { return isMinute ? bar.dateWord : bar.date / 10000; };
    const auto small = [isMinute](const DayRecord& bar) { return isMinute ? bar.minute / 30 : bar.date / 100; };

    m_timeLabels.clear();
    const auto place = [&](int x, const char* shown, bool hasTick) {
        const int width = dc->GetTextExtent(shown).cx;
        if (x + width + 4 > right || std::ranges::any_of(m_timeLabels, [&](const std::pair<int, int>& taken) {
                return x < taken.second + 8 && taken.first < x + width + 8;
            }))
            return;
        m_timeLabels.push_back({ x, x + width });
        if (hasTick)
            dc->FillSolidRect(x, top, 1, TimeAxisHeight, g_scheme[SchemeAxes]);
        dc->TextOut(x + 3, top + 1, shown);
    };
    char shown[32];
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    for (int i = 0; i < m_barsShown; ++i) {
        if (i > 0 && large(bars[i]) == large(bars[i - 1]))
            continue;
        if (isMinute)
            std::snprintf(shown, sizeof shown, "%02d月%02d日", (bars[i].dateWord & 2047) / 100, (bars[i].dateWord & 2047) % 100);
        else
            std::snprintf(shown, sizeof shown, "%04d年", bars[i].date / 10000);
        place(m_pXVisible[static_cast<size_t>(i)], shown, i > 0);
    }
    for (int i = 1, last = 0; i < m_barsShown && m_period != PeriodYear; ++i) {
        const int x = m_pXVisible[static_cast<size_t>(i)];
        if (small(bars[i]) == small(bars[i - 1]) || x - last < 15)
            continue;
        last = x;
        if (isMinute)
            std::snprintf(shown, sizeof shown, "%02d:%02d", bars[i].minute / 60, bars[i].minute % 60);
        else
            std::snprintf(shown, sizeof shown, "%d月", bars[i].date / 100 % 100);
        place(x, shown, true);
    }
}

void CFxtUnit::DrawPeriodLabel(CDC* dc)
{
    if (m_axisWidth <= 0)
        return;
    std::string shown = GetPeriodName(m_period);
    if (m_kLineStyle > 0)
        shown = "不定周期";
    else if (m_period == PeriodDays)
        shown = text::Format("%d日线", g_state.dayCount);
    else if (m_period == PeriodMinutes)
        shown = text::Format("%d分钟", g_state.minuteCount);
    const CRect box(m_rcDraw.right - m_axisWidth + 1, m_rcDraw.bottom - TimeAxisHeight, m_rcDraw.right, m_rcDraw.bottom);
    dc->FillSolidRect(box, g_scheme[SchemeBackground]);
    dc->SetTextColor(g_scheme[SchemeTitle]);
    const CFont* before = dc->GetTextExtent(shown).cx > box.Width() ? g_GdiKit.SelectFont(dc, SmallFont) : nullptr;
    dc->TextOut(box.left + (box.Width() - dc->GetTextExtent(shown).cx) / 2, box.top + 1, shown);
    g_GdiKit.RestoreFont(dc, before);
}
