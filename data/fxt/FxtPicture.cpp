// The picture of the chart, from the ground up, and the cursor over it.

#include "data/charts/ChartRows.h"
#include "data/charts/FormulaLines.h"
#include "data/charts/lines/DrawnLines.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/fxt/FxtPicture.h"
#include "data/pages/com/ComView.h"
#include "data/controls/PriceText.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/Turnover.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

constexpr int gridDots = 4; // one pixel in so many
constexpr int overlayColors[MaximumOverlays] = { SchemeOutput1 + 5, SchemeVolume, SchemeOutput1 + 4 };

bool IsNameless(std::string_view code) { return code == "MA" || code == "MA2" || code == "VOL"; }

} // namespace

int CFxtPicture::TitleHeight() { return std::max(3 * std::abs(g_settings.fonts[1].height) - 29, 16); }
bool CFxtPicture::HasQuoteLine() const { return !g_settings.klineInfoWindow && !m_layout.m_isCompact; }
COLORREF CFxtPicture::GetOverlayColor(int number) { return g_scheme[overlayColors[number % MaximumOverlays]]; }

bool CFxtPicture::HasRoom() const
{
    constexpr int lowest = 17;
    return m_layout.m_rcDraw.Height() >= lowest && m_layout.m_rcDraw.Width() > m_layout.m_axisWidth;
}

// ---- The picture

void CFxtPicture::Paint(const CDrawnLines& lines)
{
    CDC* dc = &m_memory;
    dc->FillSolidRect(m_layout.m_rcDraw, g_scheme[SchemeBackground]);
    if (!HasRoom())
        return;
    g_GdiKit.SelectFont(dc, ChartFont);
    m_labelHalfHeight = (dc->GetTextExtent("Test").cy + 1) / 2;

    const bool hasBars = m_bars.GetCount() > 0 && m_bars.IsReady();
    m_timeMarks.clear();
    if (hasBars
        && (g_settings.columnLines || m_bars.GetPeriod() == Period1Minute || m_bars.GetPeriod() == Period5Minutes || m_unit.IsHkOrHg
            || m_unit.IsHkSpecial))
        m_timeMarks = m_layout.FindTimeMarks(g_settings.fixedRightSpace ? std::max(g_settings.rightSpace, 5) : 0);
    PaintAxisColumn(dc);
    if (m_unit.IsOnMultiPage()) // below the bars: the first one may stand at the edge
        g_GdiKit.FrameRectWithPen(dc, { 0, 0, m_layout.m_rcDraw.right - 1, m_layout.m_rcDraw.bottom - 1 }, g_scheme[SchemeAxes]);
    if (hasBars) {
        for (int i = 0; i < m_layout.m_paneCount; ++i)
            PaintPane(dc, i);
        for (const auto& mine : m_marks.events)
            mine->DrawMarks(dc);
        DrawGapLabel(dc);
        DrawHighLowMarks(dc);
        DrawRangeMarks(dc);
        lines.PaintDrawnLines(dc);
    }
    if (g_state.isOnlyHongKong && !m_unit.IsInLayout() && !m_unit.IsExtended)
        DrawHkOnlyNotice(dc, m_layout.GetPane(0).rcPane);
    DrawFrameAndHeader(dc);
    if (m_layout.m_isCompact && hasBars)
        DrawTimeSpan(dc);
    if (m_layout.m_isCompact)
        return;
    DrawTimeAxis(dc);
    DrawPeriodLabel(dc);
    if (hasBars)
        DrawPaneTitles(dc, m_layout.m_firstBar + m_layout.m_barsShown - 1);
    else if (!m_bars.IsAwaiting() && m_bars.IsReady())
        g_GdiKit.DrawTextFormatted(dc, m_layout.GetPane(0).rcPane, g_scheme[SchemeAxisText], DT_CENTER | DT_VCENTER | DT_SINGLELINE,
            "没有%s数据", GetPeriodName(m_bars.GetPeriod()).c_str());
}

void CFxtPicture::PaintPane(CDC* dc, int number)
{
    const FxtPane& pane = m_layout.GetPane(number);
    if (pane.rcPlot.IsRectEmpty())
        return; // it has room for its title alone
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(pane.rcPane);
    DrawGrid(dc, number);
    if (number == 0 && g_settings.showGaps && !m_unit.IsExtended)
        DrawGapMarker(dc);
    m_overlayNumber = 0;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()) && number == 0; ++slot) {
        if (pane.series[static_cast<size_t>(slot)]->IsIndicator())
            DrawFormulaLines(dc, number, slot, true); // over the bars they would hide them
    }
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot)
        DrawSeries(dc, number, slot);
    dc->RestoreDC(saved);
}

void CFxtPicture::DrawGrid(CDC* dc, int number)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const COLORREF color = CPaintHelper::MixColors(g_scheme[SchemeAxes], 65, g_scheme[SchemeBackground]);
    if (g_settings.rowLines) {
        for (const int y : m_gridLines[static_cast<size_t>(number)])
            dc->DottedLine({ pane.rcPlot.left, pane.rcPlot.top + y }, { pane.rcPlot.right, pane.rcPlot.top + y }, gridDots, color);
    }
    for (const int x : m_timeMarks)
        dc->DottedLine({ x, pane.rcPlot.top }, { x, pane.rcPane.bottom }, gridDots, color);
}

void CFxtPicture::DrawSeries(CDC* dc, int number, int slot)
{
    const FxtSeries& series = *m_layout.GetPane(number).series[static_cast<size_t>(slot)];
    if ((series.kind == SystemFormula || series.kind == ColorBarFormula) && series.info && DrawFault(dc, number, series))
        return;
    if (series.IsKline())
        DrawPriceBars(dc, number, slot,
            m_unit.IsHkOrHg && m_bars.GetPeriod() == PeriodDay ? static_cast<int>(CloseStepDrawing) : g_charts.klineDrawing,
            series.IsOverlay() ? -1 : number);
    else if (series.kind == SystemFormula)
        DrawTradeSystem(dc, slot);
    else if (series.kind == SpecialSeries)
        DrawSpecialChart(dc, number, slot);
    else if (series.IsIndicator())
        DrawFormula(dc, number, slot);
}

// ---- Indicators

// Lines of a formula that name no colour take six colours in turn. Whether this line uses one of them up.
static int AdvancesColor(const FxtSeries& series, int line, int command)
{
    const int style = series.GetStyle(line);
    return style == TitleOnly || style == DottedCurve || (style >= Sticks && style <= CrossDots) || (style == CurveLine && command == 0);
}

// A bar that closes where it opened counts as rising when it closes no lower than the bar before.
bool CFxtPicture::IsRisingBar(int number) const
{
    const DayRecord& bar = m_bars.GetBar(number);
    if (std::abs(bar.close - bar.open) > 0.0001f)
        return bar.close > bar.open;
    return number == 0 || bar.close + 0.0001f >= m_bars.GetBar(number - 1).close;
}

COLORREF CFxtPicture::GetLineColor(const FxtSeries& series, int line) const
{
    const FormulaLine& own = series.info->lines[line];
    if (own.color <= 0xFFFFFF && own.width >= 1)
        return own.color;
    // Texts and numbers that a formula draws have the plain colour unless the formula names one.
    constexpr int writing[] = { TextCommand, NumberCommand, PlacedTextCommand, PlacedNumberCommand };
    if (std::ranges::find(writing, series.GetCommand(line, m_bars.GetCount())) != std::end(writing))
        return g_scheme[SchemeLevel];
    int number = 0;
    for (int i = 0; i < line; ++i)
        number += AdvancesColor(series, i, series.GetCommand(i, m_bars.GetCount()));
    return g_scheme[SchemeOutput1 + number % 6];
}

// Instead of the lines that there can't be.
bool CFxtPicture::DrawFault(CDC* dc, int number, const FxtSeries& series) const
{
    const char* fault = series.info->IsDeleted() ? " 已经删除" : series.info->status & FaultyFormula ? " 编译未通过" : nullptr;
    if (fault)
        g_GdiKit.DrawTextFormatted(dc, m_layout.GetPane(number).rcPlot, g_scheme[SchemeText], DT_CENTER | DT_VCENTER | DT_SINGLELINE,
            "公式:%s%s", series.name.c_str(), fault);
    return fault;
}

void CFxtPicture::DrawFormula(CDC* dc, int number, int slot)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
    if (!series.info)
        return;
    constexpr struct
    {
        std::uint32_t flag;
        int drawing;
    } barsBelow[] = { { WithCandles, CandleDrawing }, { WithBars, BarDrawing }, { WithCloseLine, CloseStepDrawing } };
    for (const auto& below : barsBelow) {
        if (number > 0 && slot == 0 && series.HasFlag(below.flag))
            DrawPriceBars(dc, 0, 0, below.drawing, number);
    }
    if (DrawFault(dc, number, series))
        return;
    if (series.info->status & UsesFutureData)
        g_GdiKit.TextOutFormatted(dc, pane.rcPlot.left + 2, pane.rcPlot.bottom - 14, g_scheme[SchemeAxisText], "用到未来数据");
    if (series.lines.empty() || !series.IsLineReady(0, m_bars.GetCount()))
        return;

    if (series.HasFlag(DrawnAsPucu))
        return DrawTrajectory(dc, number, slot);
    if (series.HasFlag(DrawnAsSar))
        return DrawSarDots(dc, number, slot);
    DrawFormulaLines(dc, number, slot, false);
    DrawSelectionMarks(dc, number, slot);
    for (int i = 0; i < std::min<int>(series.info->referenceCount, std::size(series.info->references)); ++i) {
        const int y = m_layout.ValueToY(number, static_cast<double>(series.info->references[i]), slot);
        if (y > pane.rcPlot.top && y < pane.rcPlot.bottom)
            dc->DottedLine({ pane.rcPlot.left, y }, { pane.rcPlot.right, y }, 2, g_scheme[SchemeAxes]);
    }
}

// Among the bars, what fills an area is drawn first and all else over them. Other panes have the formula's own order.
void CFxtPicture::DrawFormulaLines(CDC* dc, int number, int slot, bool isGround)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
    const auto fillsArea = [&](int line) {
        const int command = series.GetCommand(line, m_bars.GetCount());
        return number == 0 && (command == BandCommand || command == GroundCommand);
    };
    if (isGround && (!series.info || series.info->status & (DeletedFormula | FaultyFormula)))
        return;
    const auto isVolume = [](const FxtSeriesPtr& one) { return text::EqualNoCase(one->name, "VOL"); };
    const bool isVolumeTwice = isVolume(pane.series[0]) && std::count_if(pane.series.begin(), pane.series.end(), isVolume) > 1;
    const bool isFlat = (std::abs(pane.displayTop) + std::abs(pane.displayBottom)) / 2 <= 0.0001;
    const ValueMap map = m_layout.MapOf(number, slot);
    constexpr int widestLine = 8;
    CFormulaLines lines(dc,
        { .rect = pane.rcPlot,
            .x = m_layout.m_middles,
            .step = m_layout.BarStep(),
            .body = m_layout.m_barBody,
            .y = map,
            .isRising = [this](int bar) { return IsRisingBar(m_layout.m_firstBar + bar); },
            .widestCurve = 2 * widestLine,
            .volumeFrame = isVolumeTwice ? g_scheme[SchemeOutput1 + slot % 5] : CLR_INVALID,
            .text = { 0, 0 },
            .number = { 2, 0 } });
    for (int j = 0; j < static_cast<int>(series.lines.size()); ++j) {
        const FormulaLine& own = series.info->lines[j];
        if (fillsArea(j) != isGround)
            continue;
        if (isVolumeTwice && (own.style == CurveLine || own.style == ColorSticks || own.style == Sticks))
            continue;
        if (own.style == CurveLine && (isFlat || (m_layout.m_isCompact && isVolume(pane.series[static_cast<size_t>(slot)]))))
            continue;
        lines.Draw(own,
            { series.lines[static_cast<size_t>(j)].data(), m_bars.GetCount(), m_layout.m_firstBar, GetLineColor(series, j),
                std::clamp(own.width, 0, widestLine) * (g_settings.boldKlines ? 2 : 1) });
    }
}

// ---- Titles

std::string CFxtPicture::GetPeriodText() const
{
    if (m_bars.GetPeriod() == PeriodDays)
        return text::Format("%d日线", g_state.dayCount);
    return m_bars.GetPeriod() == PeriodMinutes ? text::Format("%d分钟", g_state.minuteCount) : GetPeriodName(m_bars.GetPeriod());
}

std::string CFxtPicture::GetTitle() const
{
    constexpr const char* adjustments[] = { "", ".前复权", ".后复权", ".定点复权" };
    const std::string period = GetPeriodText();
    return text::Format("%s(%s%s)", std::string(text::Field(m_unit.Code->name)).c_str(), period.c_str(),
        adjustments[std::clamp(g_state.adjustment.mode, 0, 3)]);
}

// Where the title has to end: the first pane has buttons in its upper right corner.
int CFxtPicture::GetTitleEnd(int pane) const
{
    return m_layout.GetPane(pane).rcPane.right - (pane == 0 && !m_rcMaxButton.IsRectEmpty() ? 34 : 0);
}

void CFxtPicture::DrawPaneTitles(CDC* dc, int bar)
{
    if (m_layout.m_isCompact || m_bars.GetCount() == 0 || !m_unit.Code)
        return;
    m_titleHits.clear();
    const CFont* before = g_GdiKit.SelectFont(dc, ChartFont);
    const int height = TitleHeight();
    for (int i = 0; i < m_layout.m_paneCount; ++i) {
        const FxtPane& pane = m_layout.GetPane(i);
        if (pane.rcPane.Height() < height + 2)
            continue;
        const int lines = i == 0 && HasQuoteLine() ? 2 : 1;
        dc->FillSolidRect({ pane.rcPane.left, pane.rcPane.top + 1, GetTitleEnd(i), pane.rcPane.top + 1 + height },
            g_scheme[i == 0 && m_marks.isMarked ? SchemeHighlight : SchemeBackground]);
        DrawPaneTitle(dc, i, std::clamp(bar, 0, m_bars.GetCount() - 1));
        if (lines == 1)
            continue;
        dc->FillSolidRect({ pane.rcPane.left, pane.rcPane.top + 1 + height, pane.rcPane.right, pane.rcPane.top + 1 + 2 * height },
            g_scheme[SchemeBackground]);
        DrawQuoteLine(dc, pane.rcPane.top + 1 + height);
    }
    g_GdiKit.RestoreFont(dc, before);
}

// Empty where nothing of it is drawn, as among minutes.
static std::string GetOverlayTitle(const FxtSeries& series)
{
    const CodeRecord* code = RecordOf(series.codeIndex);
    return !code || std::ranges::all_of(series.bars, IsGapBar) ? "" : "[" + std::string(text::Field(code->name)) + "]";
}

void CFxtPicture::DrawPaneTitle(CDC* dc, int number, int bar)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const int y = pane.rcPane.top + 2;
    int x = pane.rcPane.left + 6;
    int overlay = 0;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        if (x > GetTitleEnd(number) - 20)
            return;
        if (series.IsOverlay()) {
            const std::string title = GetOverlayTitle(series);
            const CRect room { x, y, GetTitleEnd(number), y + TitleHeight() };
            constexpr unsigned cutAtEnd = DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS;
            if (!title.empty())
                x += 8 + g_GdiKit.DrawTextFormatted(dc, room, GetOverlayColor(overlay), cutAtEnd, "%s", title.c_str()).cx;
            ++overlay;
        } else if (series.IsKline()) {
            x += 14 + g_GdiKit.TextOutFormatted(dc, x, y, g_scheme[SchemeTitle], "%s", GetTitle().c_str()).cx;
            if (m_layout.m_isFlipped && number == 0)
                x += 14 + g_GdiKit.TextOutFormatted(dc, x, y, g_scheme[SchemeAxisText], "翻转").cx;
        } else if (series.info && series.kind == IndicatorFormula) {
            x = DrawValues(dc, number, slot, bar, x);
        } else if (series.info) {
            x = DrawSignalTitle(dc, number, slot, x);
        }
    }
}

// A trade system, coloured bars or a chart without values: its picture and name.
int CFxtPicture::DrawSignalTitle(CDC* dc, int number, int slot, int x)
{
    constexpr int systemIcon = 9331, colorBarIcon = 9332, chartIcon = 9333, size = 16;
    static const Icons icons {
        { systemIcon, "rise fill M4 7l3-4 3 4z; fall fill M4 9l3 4 3-4z" },
        { colorBarIcon, "rise M3 3v9; gold M6 2v9; accent M9 4v8; fall M12 3v8" },
        { chartIcon, "M2 12v-5h4v5zM8 12v-9h4v9z" },
    };
    const FxtPane& pane = m_layout.GetPane(number);
    const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
    const int left = x, y = pane.rcPane.top + 2;
    const bool isSelected = m_marks.selection.isActive && m_marks.selection.pane == number && m_marks.selection.kind == series.kind;
    const COLORREF color = g_scheme[isSelected ? SchemeText : SchemeAxisText];
    dc->SetTextColor(color);
    dc->DrawIcon(x, y, series.kind == SystemFormula ? systemIcon : series.kind == ColorBarFormula ? colorBarIcon : chartIcon, size);
    x += size + 2;
    x +=
        g_GdiKit.TextOutFormatted(dc, x, y, color, "%s", series.kind == SpecialSeries ? series.info->name.c_str() : series.name.c_str()).cx;
    m_titleHits.push_back({ number, slot, 0, series.kind, { left, pane.rcPane.top, x, pane.rcPane.top + TitleHeight() } });
    return x + 14;
}

int CFxtPicture::DrawValues(CDC* dc, int number, int slot, int bar, int x)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
    const tag_INDEXINFO& info = *series.info;
    const int y = pane.rcPane.top + 2;
    const ParameterValues parameters = GetParameterValues(info, CalcInterface::SlotOfPeriod(m_bars.GetPeriod()));
    const bool isNameless = IsNameless(info.code);
    // The names of overlaid instruments behind the values stand nowhere else, so there must be room for them.
    constexpr int gapBehindValues = 20, gapBehindName = 8;
    int roomForNames = 0;
    for (const FxtSeriesPtr& other : std::span(pane.series).subspan(static_cast<size_t>(slot) + 1)) {
        if (const std::string title = other->IsOverlay() ? GetOverlayTitle(*other) : ""; !title.empty())
            roomForNames += gapBehindName + dc->GetTextExtent(title).cx;
    }
    const int right = GetTitleEnd(number) - (roomForNames > 0 ? gapBehindValues + roomForNames : 0);
    char shown[120];
    const auto write = [&](COLORREF color) {
        dc->SetTextColor(color);
        const int width = dc->GetTextExtent(shown).cx;
        if (x + width > right)
            return false;
        dc->TextOut(x, y, shown);
        x += width;
        return true;
    };
    if (!isNameless) {
        int length = std::snprintf(shown, sizeof shown, "%s", info.code.c_str());
        for (int i = 0; i < info.parameterCount && length < 90; ++i)
            length += std::snprintf(shown + length, sizeof shown - static_cast<size_t>(length), "%c%s%s", i == 0 ? '(' : ',',
                FormatParameter(parameters[static_cast<size_t>(i)]).c_str(), i + 1 == info.parameterCount ? ")" : "");
        if (!write(g_scheme[SchemeAxisText]))
            return x;
        x += 14;
    }
    for (int line = 0; line < static_cast<int>(series.lines.size()); ++line) {
        const FormulaLine& own = info.lines[line];
        const bool isHidden = isNameless && own.parameter >= 0 && parameters[static_cast<size_t>(own.parameter)] <= 0;
        if (text::EqualNoCase(std::string_view(own.name).substr(0, 6), "NOTEXT") || isHidden
            || series.GetCommand(line, m_bars.GetCount()) > 0)
            continue;
        const std::string name = own.GetName(parameters);
        const std::vector<float>& values = series.lines[static_cast<size_t>(line)];
        float value = bar < m_bars.GetCount() && static_cast<size_t>(bar) < values.size() ? values[static_cast<size_t>(bar)] : NoValue;
        if (IsNoValue(value))
            std::snprintf(shown, sizeof shown, "%s: -", name.c_str());
        else
            std::snprintf(shown, sizeof shown, "%s: %s", name.c_str(),
                FormatDecimals(GetExactValue(value, bar), GetLineDecimals(number, series)).c_str());
        const int left = x;
        if (!write(GetLineColor(series, line)))
            return x;
        m_titleHits.push_back({ number, slot, line, IndicatorFormula, { left, pane.rcPane.top, x, pane.rcPane.top + TitleHeight() } });
        if (g_settings.indicatorMarks && bar > 0 && !IsNoValue(value) && !IsNoValue(values[static_cast<size_t>(bar - 1)])) {
            const float change = value - values[static_cast<size_t>(bar - 1)];
            if (std::abs(change) > 0.0001f) {
                std::snprintf(shown, sizeof shown, "%s", change > 0 ? "↑" : "↓");
                if (!write(g_scheme[change > 0 ? SchemeRise : SchemeFall]))
                    return x;
            }
        }
        x += 14;
    }
    return x + 6;
}

void CFxtPicture::DrawQuoteLine(CDC* dc, int y)
{
    const BarTextRecord& texts = m_marks.texts;
    const double base = text::ToDouble(texts.previousClose);
    const auto against = [base](const std::string& value) {
        return IsGiven(base) ? GetPriceColor(text::ToDouble(value), base) : g_scheme[SchemeText];
    };
    const COLORREF change = GetPriceColor(text::ToDouble(texts.change), 0);
    const COLORREF plain = g_scheme[SchemeText], volume = g_scheme[SchemeVolume];
    const auto pair = [](const std::string& value, const std::string& percent) {
        return value.empty() ? std::string("-") : value + "(" + percent + ")";
    };
    const struct { const char* label; std::string value; COLORREF color; } items[] = {
        { "", texts.date, plain }, { "开", texts.open, against(texts.open) }, { "高", texts.high, against(texts.high) }, { "低", texts.low, against(texts.low) },
        { "收", texts.close, against(texts.close) }, { "量", texts.volume, volume },
        { texts.openInterest.empty() ? "额" : texts.isOrderedVolume ? "订" : "持", texts.openInterest.empty() ? texts.amount : texts.openInterest, volume },
        { "幅", pair(texts.change, texts.changePercent), change }, { "振", pair(texts.range, texts.rangePercent), plain },
        { m_bars.IsFuture() ? "结" : "换", texts.turnover, plain }, { "流通", texts.floatShares, plain }, { "", GetIndustryText(m_unit.Code), volume },
    };
    int x = m_layout.GetPane(0).rcPane.left + 6;
    for (const auto& item : items) {
        if (item.value.empty())
            continue;
        const std::string shown = item.label + item.value;
        const int width = dc->GetTextExtent(shown).cx;
        if (x + width > m_layout.GetPane(0).rcPane.right)
            return;
        dc->SetTextColor(item.color);
        dc->TextOut(x, y, shown);
        x += width + 8;
    }
}

// ---- Frame and marks

void CFxtPicture::DrawFrameAndHeader(CDC* dc)
{
    const COLORREF color = g_scheme[SchemeAxes];
    const int axis = m_layout.m_rcDraw.right - m_layout.m_axisWidth;
    for (int i = 0; i < m_layout.m_paneCount; ++i)
        dc->FillSolidRect(m_layout.m_rcDraw.left, m_layout.GetPane(i).rcPane.bottom - 1,
            (m_layout.m_isCompact ? axis : m_layout.m_rcDraw.right) - m_layout.m_rcDraw.left, 1, color);
    if (m_layout.m_axisWidth > 0)
        dc->FillSolidRect(axis, m_layout.m_rcDraw.top, 1, m_layout.m_rcDraw.Height(), color);
    if (m_layout.m_isCompact && m_unit.Code)
        DrawCompactHeader(dc);
    DrawCornerButtons(dc);
}

// The two buttons at the upper right, on pages that have a panel beside the chart: one hides the panel, the other the marks.
void CFxtPicture::DrawCornerButtons(CDC* dc)
{
    const auto* page = dynamic_cast<const CComView*>(m_unit.Host);
    m_rcMaxButton = m_rcDiamondButton = {};
    if (!page || m_layout.m_isCompact || m_layout.m_axisWidth <= 0)
        return;
    const COLORREF color = g_scheme[SchemeAxisText];
    const int right = m_layout.m_rcDraw.right - m_layout.m_axisWidth, top = m_layout.m_rcDraw.top;
    m_rcMaxButton = { right - 16, top, right, top + 18 };
    m_rcDiamondButton = { right - 32, top, right - 16, top + 18 };
    // The first button shows a small page, with a line for the panel while that is open.
    g_GdiKit.FrameBoxWithPen(dc, right - 13, top + 4, right - 4, top + 12, color);
    if (page->SideShown)
        dc->FillSolidRect(right - 7, top + 4, 1, 9, color);
    const CPoint middle { right - 24, top + 8 };
    const CPen pen(PS_SOLID, 1, color);
    const CBrush inside(g_scheme[g_charts.areTokensHidden ? SchemeBackground : SchemeAxisText]);
    const CPen* penBefore = dc->SelectObject(&pen);
    const CBrush* brushBefore = dc->SelectObject(&inside);
    const CPoint corners[] = { { middle.x, middle.y - 4 }, { middle.x + 4, middle.y }, { middle.x, middle.y + 4 },
        { middle.x - 4, middle.y } };
    dc->Polygon(corners, static_cast<int>(std::size(corners)));
    dc->SelectObject(penBefore);
    dc->SelectObject(brushBefore);
}

void CFxtPicture::DrawCompactHeader(CDC* dc)
{
    constexpr int top = 2;
    int x = 4;
    const auto write = [&](COLORREF color, const std::string& shown) {
        const int width = dc->GetTextExtent(shown).cx;
        if (x + width <= m_layout.m_rcDraw.right - m_layout.m_axisWidth)
            g_GdiKit.TextOutFormatted(dc, x, top, color, "%s", shown.c_str());
        x += width + 6;
    };
    if (m_marks.isMarked)
        dc->FillSolidRect({ 1, 1, m_layout.m_rcDraw.right - m_layout.m_axisWidth - 1, TitleHeight() + 2 }, g_scheme[SchemeHighlight]);
    write(g_scheme[SchemeTitle], std::string(text::Field(m_unit.Code->name)));
    write(g_scheme[SchemeText], "(" + GetPeriodText() + ")");
    if (m_layout.m_isFlipped)
        write(g_scheme[SchemeAxisText], "翻转");
    const double last = static_cast<double>(m_bars.GetQuote().last), base = static_cast<double>(m_bars.GetQuote().prevClose);
    if (!IsGiven(last) || m_unit.IsOfManyPeriods())
        return;
    const COLORREF color = GetPriceColor(last, base);
    write(color, FormatPrice(last, m_unit.PriceDecimals));
    if (m_layout.m_rcDraw.Width() > 200 && IsGiven(base))
        write(color, FormatDecimals(PercentBetween(base, last), 2) + "%");
    if (m_layout.m_rcDraw.Width() > 240 && IsGiven(base))
        write(color, (last > base ? "▲" : last < base ? "▼" : "") + FormatPrice(std::abs(last - base), m_unit.PriceDecimals));
    if (m_layout.m_rcDraw.Width() <= 280)
        return;
    if (m_unit.IsIndex) {
        if (m_bars.GetQuote().amount > 0)
            write(g_scheme[SchemeVolume],
                "成交额 " + std::string(text::TrimLeft(FormatWanInt(static_cast<double>(m_bars.GetQuote().amount)))));
        return;
    }
    write(g_scheme[SchemeVolume], text::Format("现量 %d", m_bars.GetQuote().currentVolume));
    if (m_layout.m_rcDraw.Width() > 300 && GetFloatShares(*m_unit.Code) > 1)
        write(
            GetFigureColor(), "换手 " + FormatDecimals(GetTurnoverOfLots(*m_unit.Code, m_unit.GetTradedToday(m_bars.GetQuote())), 2) + "%");
}

// The newest gap between bars that no later bar has closed.
void CFxtPicture::DrawGapMarker(CDC* dc)
{
    const std::vector<DayRecord>& bars = m_bars.GetBars();
    const ValueMap y = m_layout.MapOf(0, 0);
    float lowest = 1e30f, highest = 0;
    for (int i = m_layout.m_firstBar + m_layout.m_barsShown - 1; i > m_layout.m_firstBar; --i) {
        const DayRecord& bar = bars[static_cast<size_t>(i)];
        const DayRecord& before = bars[static_cast<size_t>(i - 1)];
        lowest = std::min(lowest, bar.low);
        highest = std::max(highest, bar.high);
        const bool isUp = lowest > before.high + 0.0001f;
        if (!isUp && highest + 0.0001f >= before.low)
            continue;
        const float top = isUp ? lowest : before.low;
        const float bottom = isUp ? before.high : highest;
        const int y1 = y(static_cast<double>(top)), y2 = y(static_cast<double>(bottom));
        const CRect area(m_layout.XOfBar(i - 1) + m_layout.HalfBody() + 1, std::min(y1, y2) + 1, m_layout.GetPane(0).rcPlot.right,
            std::max({ y1, y2, std::min(y1, y2) + 2 }));
        dc->FillTranslucent(area, g_scheme[SchemeOtherLines], 35);
        // The label stands in the gap. Where the gap is too low for it, it stands beyond the gap, where no later bar has been.
        constexpr int labelHeight = 16;
        const int above = area.top - labelHeight, below = area.bottom + 2;
        const bool isBelow = isUp != m_layout.m_isFlipped ? below + labelHeight <= m_layout.GetPane(0).rcPane.bottom
                                                          : above < m_layout.GetPane(0).rcPlot.top;
        const int at = area.Height() >= labelHeight ? (above + area.bottom) / 2 : isBelow ? below : above;
        m_gapLabel = { { area.left + 2, at }, FormatPrice(bottom, m_unit.PriceDecimals) + "-" + FormatPrice(top, m_unit.PriceDecimals) };
        return;
    }
}

// The gap is drawn behind the bars, its prices are drawn later, over them.
void CFxtPicture::DrawGapLabel(CDC* dc)
{
    const auto [at, shown] = std::exchange(m_gapLabel, {});
    if (shown.empty())
        return;
    const CSize size = dc->GetTextExtent(shown);
    const CRect& plot = m_layout.GetPane(0).rcPlot;
    CRect place({ std::max(std::min(at.x, plot.right - size.cx), plot.left), at.y }, size);
    // Right of a new gap there is little room. Prices that reach back over older bars stand above or below those.
    const auto isFree = [&](int top) {
        return top >= plot.top && top + size.cy <= plot.bottom && !HasBarsAt({ place.left, top, place.right, top + size.cy });
    };
    for (int away = 0; away < plot.Height(); ++away) {
        if (const int top = isFree(at.y - away) ? at.y - away : at.y + away; isFree(top)) {
            place.OffsetRect(0, top - at.y);
            break;
        }
    }
    dc->FillTranslucent(place, g_scheme[SchemeBackground], 70);
    g_GdiKit.TextOutFormatted(dc, place.left, place.top, g_scheme[SchemeText], "%s", shown.c_str());
}

// Whether a visible bar reaches into a place of the picture.
bool CFxtPicture::HasBarsAt(const CRect& place) const
{
    const ValueMap y = m_layout.MapOf(0, 0);
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const int x = m_layout.GetMiddle(i);
        if (x < place.left || x >= place.right)
            continue;
        const DayRecord& bar = m_bars.GetBar(m_layout.m_firstBar + i);
        const auto [top, bottom] = std::minmax({ y(static_cast<double>(bar.high)), y(static_cast<double>(bar.low)) });
        if (top < place.bottom && bottom >= place.top)
            return true;
    }
    return false;
}

// The highest and the lowest price stand to the right of their bar, or to its left where they would cover later bars, the marks of
// events or those of a trade system. The marks at the bottom or top may fill both sides: the price then stands above or below them.
void CFxtPicture::DrawHighLowMarks(CDC* dc)
{
    constexpr int lowestPane = 50;
    constexpr int arrow = 10, gap = 4, markHeight = 24; // of the marks at the bottom, with the room below them
    constexpr int newsHeight = 11;                      // of the marks at the top, from the plot's edge
    if (m_layout.m_isCompact || m_layout.GetPane(0).rcPane.Height() < lowestPane || m_layout.m_main->highestBar < 0
        || !g_charts.ShowsToken(HighLowToken))
        return;
    const ValueMap map = m_layout.MapOf(0, 0);
    const COLORREF color = g_scheme[SchemeText];
    for (const bool isHigh : { true, false }) {
        const int visible = isHigh ? m_layout.m_main->highestBar : m_layout.m_main->lowestBar;
        const int x = m_layout.GetMiddle(visible);
        const int y = map(isHigh ? m_layout.m_main->maxValue : m_layout.m_main->minValue);
        if (y < m_layout.GetPane(0).rcPane.top || y > m_layout.GetPane(0).rcPane.bottom)
            continue; // dragged out of sight
        const std::string shown = FormatDecimals(isHigh ? m_layout.m_main->maxValue : m_layout.m_main->minValue, m_unit.PriceDecimals);
        const int width = dc->GetTextExtent(shown).cx;
        const int line = y + (isHigh != m_layout.m_isFlipped ? -1 : 1);
        const int above = m_layout.GetPane(0).rcPane.top + 1 + TitleHeight() * (HasQuoteLine() ? 2 : 1);
        const int height = 2 * m_labelHalfHeight;
        const int beside = std::clamp(line - m_labelHalfHeight, above, std::max(m_layout.GetPane(0).rcPane.bottom - height - 1, above));
        const int aboveMarks = std::min(beside, std::max(m_layout.GetPane(0).rcPane.bottom - markHeight - height, above));
        const int belowNews = std::max(beside, m_layout.GetPane(0).rcPlot.top + newsHeight);
        const auto labelAt = [&](int way, int top) {
            const int left = way > 0 ? x + arrow + gap : x - arrow - gap - width;
            return CRect(left - 1, top + 1, left + width + 1, top + height);
        };
        const auto fits = [&](const CRect& place) {
            return place.left > m_layout.GetPane(0).rcPlot.left && place.right + gap < m_layout.GetPane(0).rcPlot.right;
        };
        const auto isFree = [&](const CRect& place, bool sparesArrow) {
            const CRect withArrow(std::min(place.left, x + 2), place.top, std::max(place.right, x - 2), place.bottom);
            return fits(place) && !HasBarsAt(place) && !HasSignalsAt(place)
                && std::ranges::none_of(m_marks.events, [&](const auto& mine) { return mine->HasMarkAt(sparesArrow ? withArrow : place); });
        };
        int way = fits(labelAt(1, beside)) ? 1 : -1, arrowY = line;
        CRect label = labelAt(way, beside);
        const auto findPlace = [&](bool sparesArrow) {
            for (const int top : { beside, aboveMarks, belowNews }) {
                for (const int side : { 1, -1 }) {
                    const CRect place = labelAt(side, top);
                    if (!isFree(place, sparesArrow))
                        continue;
                    way = side;
                    label = place;
                    arrowY = top == beside ? line : top + m_labelHalfHeight;
                    return true;
                }
            }
            return false;
        };
        if (!findPlace(true))
            findPlace(false); // the arrow may cross the bar's own mark
        const int from = x + way * 2, to = x + way * arrow;
        dc->FillSolidRect(std::min(from, to), arrowY, std::abs(to - from) + 1, 1, color);
        dc->FillSolidRect(from + way, arrowY - 1, 1, 3, color);
        dc->FillSolidRect(from + 2 * way, arrowY - 2, 1, 5, color);
        dc->SetTextColor(color);
        dc->FillTranslucent(label, g_scheme[SchemeBackground], 70);
        dc->TextOut(label.left + 1, label.top - 1, shown);
    }
}

void CFxtPicture::DrawRangeMarks(CDC* dc)
{
    for (const int bar : { m_marks.rangeStart, m_marks.rangeEnd }) {
        if (bar < m_layout.m_firstBar || bar >= m_layout.m_firstBar + m_layout.m_barsShown)
            continue;
        const int x = m_layout.XOfBar(bar);
        for (int i = 0; i < m_layout.m_paneCount; ++i)
            dc->DottedLine({ x, m_layout.GetPane(i).rcPane.top + TitleHeight() }, { x, m_layout.GetPane(i).rcPane.bottom }, gridDots,
                g_scheme[SchemeDrawing]);
    }
}

// ---- The cursor

void CFxtPicture::PaintCursor(CDC* page, CPoint at, bool hasCross)
{
    if (m_layout.m_barsShown < 1 || m_layout.m_isCompact || !m_layout.GetPanesRect().PtInRect(at))
        return;
    const CFont* before = g_GdiKit.SelectFont(page, ChartFont);
    if (hasCross)
        DrawCrossHair(page);
    DrawValueBox(page, at, hasCross ? m_layout.GetCursorValue(m_marks.cursor) : m_layout.GetValueAt(at));
    DrawTimeBox(page, at, hasCross);
    g_GdiKit.RestoreFont(page, before);
}

void CFxtPicture::DrawCrossHair(CDC* page)
{
    const CPoint at = m_layout.FindCursor(m_marks.cursor);
    DrawPaneTitles(page, m_layout.GetCursorBar(m_marks.cursor));
    const COLORREF color = g_scheme[SchemeAxisText];
    for (int i = 0; i < m_layout.m_paneCount; ++i) {
        const FxtPane& pane = m_layout.GetPane(i);
        const int top = pane.rcPane.top + 1 + TitleHeight() * (i == 0 && HasQuoteLine() ? 2 : 1);
        m_layer.Cover({ pane.rcPane.left, pane.rcPane.top, pane.rcPane.right, top });
        m_layer.Fill(page, { at.x, top, at.x + 1, std::max(pane.rcPane.bottom, top) }, color);
    }
    m_layer.Fill(page, { m_layout.m_rcDraw.left, at.y, m_layout.GetPanesRect().right, at.y + 1 }, color);
}

void CFxtPicture::DrawValueBox(CDC* page, CPoint at, double value)
{
    const int pane = m_layout.PaneAt(at);
    if (pane < 0 || m_layout.m_axisWidth <= 0 || m_layout.GetPane(pane).rcPlot.IsRectEmpty())
        return;
    const CRect panes = m_layout.GetPanesRect();
    const int height = 2 * m_labelHalfHeight + 2;
    const int top = std::max(std::min(at.y - height / 2, panes.bottom - height), panes.top);
    const CRect box(panes.right + 1, top, m_layout.m_rcDraw.right, top + height);
    // The box would cut through labels of the axis that lie behind it. They are wiped out.
    for (const CRect& label : m_labelRects) {
        if (label.top < box.bottom && label.bottom > box.top)
            m_layer.Fill(page, label, g_scheme[SchemeBackground]);
    }
    m_layer.Fill(page, box, GetTheme().chosen);
    page->SetTextColor(GetTheme().chosenText);
    constexpr int margin = 3;
    const auto format = [&](double one) { return FormatAxisValue(pane, one, true); };
    const std::string shown = format(value);
    // The figures keep their size while the cursor moves through the pane.
    const std::string widest = std::ranges::max(
        { shown, format(m_layout.GetPane(pane).displayTop), format(m_layout.GetPane(pane).displayBottom) }, {}, &std::string::size);
    const CFont* before = g_GdiKit.FitFont(page, widest, box.Width() - margin);
    const CSize size = page->GetTextExtent(shown);
    page->TextOut(std::max(box.right - margin - size.cx, box.left), top + height / 2 - (size.cy + 1) / 2, shown);
    g_GdiKit.RestoreFont(page, before);
}

void CFxtPicture::DrawTimeBox(CDC* page, CPoint at, bool isCursor)
{
    const CRect panes = m_layout.GetPanesRect();
    const bool isOnBar = isCursor && m_marks.cursor.state == FxtCursor::OnBar;
    const bool isBeyond = !isOnBar && at.x > m_layout.m_middles.back() + m_layout.BarStep() / 2;
    const int bar = isOnBar ? m_marks.cursor.bar : m_layout.XToBar(at.x);
    const std::string time = isBeyond ? "--" : m_bars.FormatBarTime(m_bars.GetBar(bar), true);
    const int width = page->GetTextExtent(time).cx + 8;
    const int left = std::clamp(at.x - width / 2, panes.left, std::max(panes.right - width, panes.left));
    for (const auto& [from, to] : m_timeLabels) {
        if (from < left + width && to + 4 > left)
            m_layer.Fill(page, { from + 1, panes.bottom, to + 4, m_layout.m_rcDraw.bottom }, g_scheme[SchemeBackground]);
    }
    m_layer.Fill(page, { left, panes.bottom, left + width, m_layout.m_rcDraw.bottom }, GetTheme().chosen);
    const CPoint textAt(left + 4, GetTextTop(*page, panes.bottom, TimeAxisHeight, 1));
    m_layer.Cover({ textAt, page->GetTextExtent(time) }); // a large font reaches beyond the box
    page->SetTextColor(GetTheme().chosenText);
    page->TextOut(textAt.x, textAt.y, time);
}
