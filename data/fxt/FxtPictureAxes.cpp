// The price axis of each pane at the right and the time axis below.

#include "data/charts/ChartRows.h"
#include "data/charts/FormulaLines.h"
#include "data/controls/GdiKit.h"
#include "data/fxt/FxtPicture.h"
#include "data/fxt/KlineBars.h"
#include "data/store/history/BarFiles.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace
{

// Works out which prices and times to write along the two axes and draws them with ticks. For each
// pane a pass collects grid line positions in m_gridLines and texts in m_axisLabels;
// DrawAxisLabels then draws those texts and empties the list before the next pane adds its own.
// Positions are built on m_labelHalfHeight, which has to fit the font by then, as it starts at 0.
// The first pane can take a special scale, whose marks go through DrawSpecialMarks instead of the
// evenly stepped lines. The time axis places years or days first and fits months or hours between
// them.
constexpr int MostDecimals = 4;

// As many decimals as tell neighbouring labels apart, at least what prices of this size usually have.
int DecimalsFor(double value, double step, int ofPrices, int most = MostDecimals)
{
    // The size sets a usual number and the step a needed one; the larger wins. A step of 0.25
    // becomes 2.5 and then 25, which is whole, so it needs 2 decimals; beside values around 1500,
    // where 0 are usual, the labels still get 2.
    const double size = std::abs(value);
    const int usual = size >= 1000 ? 0 : size >= 100 ? 1 : size < 10 && ofPrices > 2 ? 3 : 2;
    int needed = 0;
    // The tolerances absorb binary rounding, as 0.01 times 100 need not be exactly 1. The limit
    // ends the loop for steps that never become whole, such as a third; it caps only this count,
    // not the usual one.
    for (double left = step; needed < most && (left < 0.999 || std::abs(left - std::round(left)) > 0.001); left *= 10)
        ++needed;
    return std::max(usual, needed);
}

// Goes by magnitude, so a pane from -1200 to 50 counts as 1200. Taking the whole pane instead of
// the single value gives its labels the same number of decimals.
double GetLargest(const FxtPane& pane) { return std::max(std::abs(pane.displayTop), std::abs(pane.displayBottom)); }

// The shortest round time that leaves room for a label.
int GetLabelMinutes(double pixelsPerMinute)
{
    constexpr int closest = 48, hour = 60;
    // At 2 pixels a minute, 15 minutes take 30 pixels and 30 take 60, so 30 is chosen. Each choice
    // divides the hour evenly, so full hours stay among the marks.
    for (const int minutes : { 1, 5, 10, 15, 30 }) {
        if (minutes * pixelsPerMinute >= closest)
            return minutes;
    }
    // An hour is returned even when it is narrower than a label; the time axis then leaves out
    // what would overlap.
    return hour;
}

} // namespace

// The pane must have at least one series, as the first one decides whether this one is measured by
// the pane's range or by its own.
int CFxtPicture::GetLineDecimals(int number, const FxtSeries& series) const
{
    if (series.info && CountsLots(*series.info))
        return 0;
    const FxtPane& pane = m_layout.GetPane(number);
    const bool hasOwnScale = &series != pane.series[0].get();
    const double largest = hasOwnScale ? std::max(std::abs(series.maxValue), std::abs(series.minValue)) : GetLargest(pane);
    const int least = number == 0 ? 2 : IndicatorDecimals(largest); // averages are read as prices
    // The decimals of prices are kept within these bounds: with 2 for prices and at least 3 for
    // the indicator the result is 3. The lower bound must not exceed MostDecimals, or std::clamp
    // is undefined.
    return std::clamp(m_unit.PriceDecimals, least, MostDecimals);
}

// The order of the tests matters: a divided scale comes first, then lots, and both look the same
// at the cursor as on the axis. Only what is left distinguishes between the two.
std::string CFxtPicture::FormatAxisValue(int number, double value, bool atCursor) const
{
    const FxtPane& pane = m_layout.GetPane(number);
    if (pane.series.empty())
        return {};
    const tag_INDEXINFO* info = pane.series[0]->info;
    if (pane.scaleDivisor > 0)
        return FormatDecimals(value / pane.scaleDivisor, info && info->hasAxisValues ? 2 : 0);
    if (info && CountsLots(*info))
        return FormatDecimals(value, 0);
    if (atCursor) {
        // More than 2 decimals are kept as they are. Otherwise a previous close of 900 or more
        // leaves at most one: 2 decimals become 1 at a close of 3000.
        const int ofPrices =
            m_unit.PriceDecimals > 2 ? m_unit.PriceDecimals : std::min(m_unit.PriceDecimals, m_bars.GetQuote().prevClose >= 900 ? 1 : 2);
        return FormatDecimals(value, number == 0 ? ofPrices : GetLineDecimals(number, *pane.series[0]));
    }
    // A compact chart gets ordinary labels whatever the axis mode, just as DrawPriceAxis decides.
    // In the other scales marks fall on uneven values, so they may take more decimals than prices
    // have.
    const bool arePrices = number == 0 && (m_layout.m_axisMode == OrdinaryScale || m_layout.m_isCompact);
    const int most = arePrices ? m_unit.PriceDecimals : MostDecimals;
    return FormatDecimals(value, DecimalsFor(GetLargest(pane), pane.gridStep, m_unit.PriceDecimals, most));
}

// The label of a line across, or of the middle between two. Where hardly anything moves they stand closer than prices or lots can:
// empty if the decimals of the axis would round it to another value.
std::string CFxtPicture::FormatLine(int number, double value) const
{
    const FxtPane& pane = m_layout.GetPane(number);
    const std::string shown = FormatAxisValue(number, value, false);
    // The text is read back, multiplied by the divisor again and compared. With a step of 0.01 and
    // 2 decimals, the middle 10.005 is shown about 0.005 off, far above the permitted 0.0001, so
    // it gets no label. A divisor of 0 means undivided and counts as 1.
    const bool isExact = std::abs(text::ToDouble(shown) * std::max(pane.scaleDivisor, 1) - value) < pane.gridStep / 100;
    return isExact ? shown : "";
}

void CFxtPicture::PaintAxisColumn(CDC* dc)
{
    // Emptied before the early return, so that a chart without an axis or bars keeps no places of
    // earlier labels.
    m_labelRects.clear();
    if (m_layout.m_axisWidth <= 0 || m_bars.GetCount() == 0 || !m_bars.IsReady())
        return;
    for (int i = 0; i < m_layout.m_paneCount; ++i) {
        DrawPriceAxis(dc, i);
        DrawAxisLabels(dc);
    }
    // The pane that indicator commands are meant for.
    if (m_layout.m_isCompact || m_layout.m_paneCount < 2 || m_panes.GetChosenPane() < 1 || m_panes.GetChosenPane() >= m_layout.m_paneCount)
        return;
    const CRect& pane = m_layout.GetPane(m_panes.GetChosenPane()).rcPane;
    dc->FillSolidRect(m_layout.m_rcDraw.right - 2, pane.top + 1, 2, pane.Height() - 2, g_scheme[SchemeGridSelection]);
}

// Takes the top of a box two half heights tall. Empty texts are dropped here, so callers can pass
// on what FormatLine or FormatSpecialMiddle returns without testing it.
void CFxtPicture::AddAxisLabel(std::string shown, int top)
{
    if (!shown.empty())
        m_axisLabels.push_back({ top, g_scheme[SchemeAxisText], std::move(shown) });
}

void CFxtPicture::DrawAxisLabels(CDC* dc)
{
    constexpr int margin = 5;
    const int right = m_layout.m_rcDraw.right - margin;
    // One font is fitted to the whole list, so it has to be complete before drawing.
    const CFont* before = FitFont(dc, m_axisLabels, m_layout.m_axisWidth - margin);
    for (const auto& [top, color, shown] : m_axisLabels) {
        const CSize size = dc->GetTextExtent(shown);
        const int left = right - size.cx;
        dc->FillSolidRect(left - 1, top + m_labelHalfHeight, size.cx, 1, g_scheme[SchemeBackground]); // a tick would join the minus sign
        dc->SetTextColor(color);
        // Centred on the middle of the box instead of set at its top, so the text stays level with
        // its tick when a smaller font was chosen.
        dc->TextOut(left, top + m_labelHalfHeight - (size.cy + 1) / 2, shown);
        m_labelRects.push_back({ left, top, right + 1, top + 2 * m_labelHalfHeight });
    }
    g_GdiKit.RestoreFont(dc, before);
    m_axisLabels.clear();
}

// The ends may come in either order, as the difference carries its sign: from 200 to 160 the ticks
// stand at 190, 180 and 170. The one in the middle is longer.
void CFxtPicture::DrawAxisTicks(CDC* dc, const FxtPane& pane, int from, int to, const std::string& middle)
{
    if (m_layout.m_isCompact)
        return;
    for (int quarter = 1; quarter < 4; ++quarter)
        dc->FillSolidRect(m_layout.m_rcDraw.right - m_layout.m_axisWidth + 1, from + (to - from) * quarter / 4, quarter == 2 ? 3 : 2, 1,
            g_scheme[SchemeAxes]);
    const int y = (from + to) / 2, bottom = pane.rcPlot.bottom - (pane.scaleDivisor > 0 ? TitleHeight() : 0); // the divisor stands there
    if (y + m_labelHalfHeight < bottom)
        AddAxisLabel(middle, y - m_labelHalfHeight);
}

void CFxtPicture::DrawPriceAxis(CDC* dc, int number)
{
    const FxtPane& pane = m_layout.GetPane(number);
    // Emptied before the scale is tested, so a pane without a valid scale has no grid lines left.
    // In a special scale DrawSpecialMarks fills the same list again.
    std::vector<int>& lines = m_gridLines[static_cast<size_t>(number)];
    lines.clear();
    if (!pane.scaleValid)
        return;
    if (number == 0 && m_layout.m_axisMode != OrdinaryScale && !m_layout.m_isCompact)
        return DrawSpecialAxis(dc);
    const tag_INDEXINFO* info = pane.series[0]->info;
    const int left = m_layout.m_rcDraw.right - m_layout.m_axisWidth + 1;
    const ValueMap map = m_layout.MapOf(number, 0);
    const int boxTop = pane.scaleDivisor > 0 ? pane.rcPlot.bottom - TitleHeight() - 1 : pane.rcPane.bottom;
    const int labelTop = pane.rcPane.top + (m_layout.m_isCompact && number == 0 ? TitleHeight() : 0); // clear of the chart above
    const bool isFixed = info && info->hasAxisValues;
    // One step must be higher than three title rows before the middle between two lines gets a
    // text too.
    const bool hasMiddles = pane.gridStep * pane.displayScale > 3 * TitleHeight();
    const auto label = [&](double value) {
        const int y = map(value);
        // A line up to 4 pixels above the plot still gets its tick and perhaps a label, but no
        // grid line, which would lie on or outside the plot's edge.
        if (y < pane.rcPlot.top - 4 || y > pane.rcPlot.bottom)
            return;
        // Each line draws the ticks of the step below it. The first has no line below, and fixed
        // values are not evenly spaced, so both go without.
        if (!isFixed && value > pane.gridFirst)
            DrawAxisTicks(
                dc, pane, map(value - pane.gridStep), y, hasMiddles ? FormatLine(number, value - pane.gridStep / 2) : std::string());
        dc->FillSolidRect(left, y, 4, 1, g_scheme[SchemeAxes]);
        // Stored relative to the plot's top, not as a position in the picture.
        if (y > pane.rcPlot.top)
            lines.push_back(y - pane.rcPlot.top);
        // Near the pane's ends, or where it would touch the divisor's row, the label is left out
        // while tick and grid line stay.
        if (y + m_labelHalfHeight < boxTop && y - m_labelHalfHeight > labelTop)
            AddAxisLabel(isFixed ? FormatAxisValue(number, value, false) : FormatLine(number, value), y - m_labelHalfHeight);
    };
    if (isFixed) {
        for (const float value : info->axisValues)
            label(static_cast<double>(value));
    } else {
        // Multiplying by the index avoids the error that repeated adding would pile up. The limit
        // of 500 also ends the loop if the step is 0.
        for (int i = 0; i * pane.gridStep <= pane.gridRange && i < 500; ++i)
            label(pane.gridFirst + i * pane.gridStep);
    }
    if (pane.scaleDivisor == 0 || m_axisLabels.empty())
        return;
    const int divisor = pane.scaleDivisor;
    // A divisor of 10000 reads X1万, one of 1000 reads X1000.
    const std::string unit = divisor >= 10000 ? text::Format("X%d万", divisor / 10000) : text::Format("X%d", divisor);
    AddAxisLabel(unit, boxTop);
}

// ---- The bars' own pane in a scale of ratios, parts, percents, logarithms or the golden section

struct CFxtPicture::AxisMark
{
    double value;
    std::string percent; // "": none
};

void CFxtPicture::DrawSpecialAxis(CDC* dc)
{
    const double top = m_layout.GetPane(0).displayTop, bottom = m_layout.GetPane(0).displayBottom;
    std::vector<AxisMark> marks;
    if (m_layout.m_axisMode == EqualRatioScale || m_layout.m_axisMode == LogarithmScale)
        return DrawRatioAxis(dc);
    if (m_layout.m_axisMode == EqualPartsScale) {
        // At least one part, as the number is divided by. A range from 10 to 20 in 4 parts gives
        // 10, 12.5, 15, 17.5 and 20.
        const int parts = std::clamp(g_settings.percentSections, 1, 100);
        for (int i = 0; i <= parts; ++i)
            marks.push_back({ bottom + (top - bottom) * i / parts, {} });
    } else if (m_layout.m_axisMode == GoldenScale) {
        // The ends and the middle carry no percentage, so they need only one row. From 10 to 20
        // the share 38.2 lies near 13.82.
        for (const double share : { 0.0, 19.1, 38.2, 50.0, 61.8, 80.9, 100.0 })
            marks.push_back({ bottom + (top - bottom) * share / 100 - 0.0002,
                share > 0 && share < 100 && share != 50 ? text::Format("%.1f%%", share) : std::string() });
    } else {
        const double base = GetFirstOpen();
        double step = 0.01;
        constexpr int mostLines = 20; // and no more than have room for a label each, so that 0% is never passed over
        const int lines = std::clamp(m_layout.GetPane(0).rcPlot.Height() / (2 * m_labelHalfHeight + 2), 1, mostLines);
        // Doubles from 1% until the lines fit. With a base of 10, a range from 9 to 12 and room
        // for 10 lines, 30 and 15 are too many, and 4% leaves 7.5.
        while ((top - bottom) / (base * step) > lines)
            step *= 2;
        // Counting in whole steps from the base keeps 0% among the marks when it is in range. In
        // the same example i starts at -2, so the marks run from -8% to 16%.
        for (int i = static_cast<int>(std::ceil((bottom / base - 1) / step)); base * (1 + i * step) < top; ++i)
            marks.push_back({ base * (1 + i * step), text::Format("%.0f%%", i * step * 100) });
    }
    DrawSpecialMarks(dc, marks, false);
}

// From the close before the last one upwards and downwards, each mark by the same part away from the one before.
void CFxtPicture::DrawRatioAxis(CDC* dc)
{
    constexpr int mostSteps = 500;
    const bool isLogarithmic = m_layout.m_axisMode == LogarithmScale;
    // At least 1%, as with no step the value would stay where it is.
    const double ratio = isLogarithmic ? 0.1 : std::max(g_settings.percentStep, 1) * 0.01;
    const int lastShown = m_layout.m_firstBar + m_layout.m_barsShown - 1;
    // Kept above zero because every mark is a multiple of it. When only the first bar is there,
    // that bar itself serves.
    const double reference = std::max(static_cast<double>(m_bars.GetBar(std::max(lastShown - 1, 0)).close), 0.0001);
    // Shrinking by a share never reaches zero, so the way down needs a positive end. At 1% a step,
    // 1/100 of the reference is reached after about 460 steps, within the limit of 500.
    const double top = m_layout.GetPane(0).displayTop, bottom = std::max(m_layout.GetPane(0).displayBottom, reference * 0.01);
    for (const int direction : { 1, -1 }) {
        std::vector<AxisMark> marks;
        double value = reference;
        // From 10 in steps of 10% the marks are 10, 11, 12.1 upwards and 10, 9, 8.1 downwards. The
        // reference itself has no percentage.
        for (int i = 0; i < mostSteps && (direction > 0 ? value < top : value > bottom); ++i, value *= 1 + direction * ratio)
            marks.push_back({ value, isLogarithmic && i > 0 ? text::Format("%d%%", direction * i * 10) : std::string() });
        // Both lists begin with the reference. The upward pass comes first and draws it, so the
        // second is told to use it only as a starting point.
        DrawSpecialMarks(dc, marks, direction < 0);
    }
}

// The lower bound keeps the divisions by this value valid when a bar opens at 0.
double CFxtPicture::GetFirstOpen() const { return std::max(static_cast<double>(m_bars.GetBar(m_layout.m_firstBar).open), 0.0001); }

// Expects the marks in rising or falling order, as spacing and ticks are judged against the
// previous one only.
void CFxtPicture::DrawSpecialMarks(CDC* dc, std::span<const AxisMark> marks, bool isFirstDrawn)
{
    const FxtPane& pane = m_layout.GetPane(0);
    const ValueMap map = m_layout.MapOf(0, 0);
    const int left = m_layout.m_rcDraw.right - m_layout.m_axisWidth + 1;
    const bool hasValue = m_layout.m_axisMode != PercentScale;
    // Far outside the picture, so the first label always finds room.
    int last = -1000, lastHeight = 0; // where a label stands
    std::optional<double> before;
    if (isFirstDrawn && !marks.empty()) {
        last = map(marks[0].value);
        lastHeight = 2 * m_labelHalfHeight;
        // A reference at or above the top was not drawn by the upward pass, so no ticks may start
        // from it.
        before = marks[0].value < pane.displayTop ? std::optional(marks[0].value) : std::nullopt;
        marks = marks.subspan(1);
    }
    for (const auto& [value, percent] : marks) {
        const int y = map(value);
        // Marks outside the plot do not become the previous one, so ticks are drawn only between
        // marks that are shown.
        if (y <= pane.rcPlot.top || y > pane.rcPlot.bottom)
            continue;
        m_gridLines[0].push_back(y - pane.rcPlot.top);
        dc->FillSolidRect(left, y, 4, 1, g_scheme[SchemeAxes]);
        if (const std::optional<double> from = std::exchange(before, value))
            DrawAxisTicks(dc, pane, map(*from), y, FormatSpecialMiddle(*from, value));
        const int height = 2 * m_labelHalfHeight * (hasValue && !percent.empty() ? 2 : 1);
        // Upwards the new label has to fit above the last one, downwards it must clear the last
        // one's height. With a half height of 7 and two rows, a label at 200 lets the next stand
        // at 172 or higher, or at 228 or lower.
        const bool hasRoom = y < last ? last - y >= height : y - last >= lastHeight; // a label hangs down from its mark
        if (!hasRoom || y + height - m_labelHalfHeight > pane.rcPane.bottom)
            continue;
        last = y;
        lastHeight = height;
        if (hasValue)
            AddAxisLabel(FormatAxisValue(0, value, false), y - m_labelHalfHeight);
        // In the percent scale the percentage stands in the value's place, otherwise in a second
        // row drawn 2 pixels closer.
        if (!percent.empty())
            AddAxisLabel(percent, hasValue ? y + m_labelHalfHeight - 2 : y - m_labelHalfHeight);
    }
}

// Empty where there is no room between the two marks.
std::string CFxtPicture::FormatSpecialMiddle(double from, double to) const
{
    const ValueMap map = m_layout.MapOf(0, 0);
    const bool hasSecondLines =
        m_layout.m_axisMode == LogarithmScale || m_layout.m_axisMode == GoldenScale; // a percentage below each value
    if (std::abs(map(to) - map(from)) <= (hasSecondLines ? 6 : 3) * TitleHeight())
        return {};
    // The value is taken at the pixel halfway, because in an uneven scale the mean of two values
    // does not lie there.
    if (m_layout.m_axisMode != PercentScale)
        return FormatAxisValue(0, m_layout.YToValue(0, (map(from) + map(to)) / 2), false);
    // With a first open of 10, marks at 10.4 and 10.8 have their mean at 10.6, which is 6%.
    return FormatFloatTrim(static_cast<float>(((from + to) / 2 / GetFirstOpen() - 1) * 100), 1) + "%";
}

// ---- Time

// Where a new year (or day) begins first, then the months (or hours) for which there is room between.
void CFxtPicture::DrawTimeAxis(CDC* dc)
{
    const int top = m_layout.m_rcDraw.bottom - TimeAxisHeight;
    const int right = m_layout.m_rcDraw.right - m_layout.m_axisWidth;
    // Cleared before the bars are tested, so old times do not stay under an empty chart.
    dc->FillSolidRect({ m_layout.m_rcDraw.left, top, right, m_layout.m_rcDraw.bottom }, g_scheme[SchemeBackground]);
    if (m_bars.GetCount() == 0 || !m_bars.IsReady())
        return;
    // From here on bars are counted from the first one shown, which is also how GetMiddle is
    // called.
    const DayRecord* bars = m_bars.GetBars().data() + m_layout.m_firstBar;
    const bool isMinute = m_bars.IsMinutePeriod();
    const auto large = [isMinute](const DayRecord& bar) { return isMinute ? bar.dateWord : bar.date / 10000; };
    const int minutes = isMinute ? GetLabelMinutes(m_layout.BarStep() / GetMinutesPerBar(m_bars.GetPeriod(), g_state.minuteCount)) : 1;
    // Dates are written as year, month, day in one number: 20240315 / 100 is 202403, so the same
    // month of two years differs.
    const auto small = [=](const DayRecord& bar) { return isMinute ? bar.minute / minutes : bar.date / 100; };

    m_timeLabels.clear();
    const int textTop = GetTextTop(*dc, top, TimeAxisHeight, 1);
    const auto place = [&](int x, std::string_view shown, bool hasTick) {
        const int width = dc->GetTextExtent(shown).cx;
        // A text must end before the price axis and keep 8 pixels from those already placed. All
        // are compared, as they are not added from left to right.
        if (x + width + 4 > right || std::ranges::any_of(m_timeLabels, [&](const std::pair<int, int>& taken) {
                return x < taken.second + 8 && taken.first < x + width + 8;
            }))
            return false;
        m_timeLabels.push_back({ x, x + width });
        if (hasTick)
            dc->FillSolidRect(x, top, 1, TimeAxisHeight, g_scheme[SchemeAxes]);
        dc->TextOut(x + 3, textTop, shown);
        return true;
    };
    const auto name = [=](const DayRecord& bar) {
        return isMinute ? text::Format("%02d月%02d日", GetMonthDay(bar.dateWord) / 100, GetMonthDay(bar.dateWord) % 100)
                        : text::Format("%04d年", bar.date / 10000);
    };
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    const auto xOf = [this](int bar) { return m_layout.GetMiddle(bar); };
    int next = 1;
    while (next < m_layout.m_barsShown && large(bars[next]) == large(bars[0]))
        ++next;
    // What is left of a year or day gives way to the next: the months or hours of that one would seem to belong to it.
    std::vector<int> named; // the years or days that have room for their names
    // The first name gets no tick, because its year or day may have begun before the first bar
    // shown. If the next one starts too close it is left out, and its months or hours with it.
    if ((next == m_layout.m_barsShown || xOf(next) >= xOf(0) + dc->GetTextExtent(name(bars[0])).cx + 8)
        && place(xOf(0), name(bars[0]), false))
        named.push_back(large(bars[0]));
    for (int i = next; i < m_layout.m_barsShown; ++i) {
        if (large(bars[i]) == large(bars[i - 1]))
            continue;
        // In the morning today's bars have no room below them yet: their date ends where they do.
        const int x = std::min(xOf(i), right - dc->GetTextExtent(name(bars[i])).cx - 5);
        // A name moved to the left no longer stands at its first bar, so it gets no tick.
        if (place(x, name(bars[i]), x == xOf(i)))
            named.push_back(large(bars[i]));
    }
    for (int i = 1, last = 0; i < m_layout.m_barsShown && m_bars.GetPeriod() != PeriodYear; ++i) {
        const int x = m_layout.GetMiddle(i);
        // A year's or day's first bar can begin a month or hour as well; place then refuses it,
        // since the name already stands there.
        if (small(bars[i]) == small(bars[i - 1]) || x - last < 15 || std::ranges::find(named, large(bars[i])) == named.end())
            continue;
        last = x;
        place(x, isMinute ? MinuteToHHMM(bars[i].minute) : std::to_string(bars[i].date / 100 % 100) + "月", true);
    }

    // Names were placed before months or hours, so the list has to be sorted before neighbours can
    // be compared.
    std::ranges::sort(m_timeLabels);
    for (size_t i = 1; i < m_timeLabels.size(); ++i) {
        const auto [from, textEnd] = m_timeLabels[i - 1];
        for (int quarter = 1; quarter < 4; ++quarter) {
            // With labels starting at 100 and 200 and the first text ending at 140, the quarter at
            // 125 is passed over and 150 and 175 get ticks.
            if (const int x = from + (m_timeLabels[i].first - from) * quarter / 4; x > textEnd + 4)
                dc->FillSolidRect(x, top, 1, 3, g_scheme[SchemeAxes]);
        }
    }
}

// A chart among many has no row for the time: where its bars begin and end stands over the lower pane.
void CFxtPicture::DrawTimeSpan(CDC* dc)
{
    constexpr int margin = 3, cover = 75;
    const CRect& pane = m_layout.GetPane(m_layout.m_paneCount - 1).rcPane;
    const CFont* before = g_GdiKit.SelectFont(dc, SmallFont);
    const std::string first = m_bars.FormatBarTime(m_bars.GetBar(m_layout.m_firstBar), false);
    const std::string last = m_bars.FormatBarTime(m_bars.GetBar(m_layout.m_lastBar), false);
    // The last time's size serves for both texts, for the room they need as well as for the
    // patches behind them.
    const CSize size = dc->GetTextExtent(last);
    const auto write = [&](int x, const std::string& shown) {
        dc->FillTranslucent(CRect(CPoint(x, pane.top + 1), size), g_scheme[SchemeBackground], cover);
        dc->TextOut(x, pane.top + 1, shown);
    };
    dc->SetTextColor(g_scheme[SchemeAxisText]);
    // Both times are written or neither, so one alone is never taken for the other.
    if (pane.Width() > 2 * size.cx + 4 * margin && pane.Height() > 2 * size.cy) {
        write(pane.left + margin, first);
        write(pane.right - margin - size.cx, last);
    }
    g_GdiKit.RestoreFont(dc, before);
}

void CFxtPicture::DrawPeriodLabel(CDC* dc)
{
    if (m_layout.m_axisWidth <= 0)
        return;
    const std::string shown = m_bars.GetStyle() > 0 ? "不定周期" : GetPeriodText();
    // The corner below the price axis. DrawTimeAxis stops at the axis column, so this box has to
    // be cleared here.
    const CRect box(m_layout.m_rcDraw.right - m_layout.m_axisWidth + 1, m_layout.m_rcDraw.bottom - TimeAxisHeight, m_layout.m_rcDraw.right,
        m_layout.m_rcDraw.bottom);
    dc->FillSolidRect(box, g_scheme[SchemeBackground]);
    dc->SetTextColor(g_scheme[SchemeTitle]);
    // The font is fitted before the text is measured, as centring depends on the final width.
    const CFont* before = g_GdiKit.FitFont(dc, shown, box.Width());
    dc->TextOut(box.left + (box.Width() - dc->GetTextExtent(shown).cx) / 2, GetTextTop(*dc, box.top, TimeAxisHeight, 1), shown);
    g_GdiKit.RestoreFont(dc, before);
}
