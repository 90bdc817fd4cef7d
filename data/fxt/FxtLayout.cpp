#include "data/fxt/FxtLayout.h"

#include "data/fxt/KlineBars.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/TradingTime.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double nothing = 0.0001;
constexpr double widestStep = 48;

bool HasMaximum(double value) { return value > NoMaximum + 1; }
bool HasMinimum(double value) { return value < NoMinimum - 1; }

struct Range
{
    double top = NoMaximum;
    double bottom = NoMinimum;

    void Add(double value)
    {
        top = std::max(top, value);
        bottom = std::min(bottom, value);
    }
    void Add(float value)
    {
        if (!IsNoValue(value))
            Add(static_cast<double>(value));
    }
};

} // namespace

CFxtLayout::CFxtLayout(FxtSeriesPtr main) : m_main(std::move(main))
{
    m_main->name = "STANDK";
    // The first pane is three times as high as each other one.
    m_paneSplit.resize(MaximumPanes + 1);
    for (int count = 1; count <= MaximumPanes; ++count) {
        for (int i = 0; i < count; ++i)
            m_paneSplit[static_cast<size_t>(count)].push_back(static_cast<float>(i + 3) / static_cast<float>(count + 2));
    }
}

// ---- Bars

void CFxtLayout::LayoutBars(int centre)
{
    const int count = GetBarCount();
    const int wanted = m_barsWanted;
    m_barsShown = std::max(m_lastBar >= count - 1 ? wanted - EmptySlots : wanted, 0);
    m_lastBar = std::clamp(m_lastBar, 0, std::max(count - 1, 0));

    const double width = std::max(m_rcDraw.Width() - m_axisWidth, 0);
    double step = wanted > 0 ? width / wanted : width;
    if (count < wanted) {
        m_barsShown = count;
        m_lastBar = std::max(count - 1, 0);
        step = std::min(step, widestStep);
    }
    if (step >= 3) {
        m_barGap = std::max(step * 0.25, 2.0);
        m_barBody = step - m_barGap;
    } else {
        m_barBody = std::min(step, 1.0);
        m_barGap = std::max(step - m_barBody, 0.0);
    }

    m_barsShown = std::min(m_barsShown, count);
    m_firstBar = count > 0 ? m_lastBar - m_barsShown + 1 : 0;
    if (m_firstBar < 0) {
        m_lastBar = std::min(count - 1, m_barsShown - 1);
        m_barsShown = m_lastBar + 1;
        m_firstBar = 0;
    }
    if (centre >= 0 && centre < count)
        CentreOn(centre);
    PlaceBars();
    CalcRanges();
}

void CFxtLayout::CentreOn(int bar)
{
    const int half = (m_barsShown + 1) / 2;
    const bool hasLeft = bar >= half;
    const bool hasRight = bar + half < GetBarCount();
    if (!hasLeft && !hasRight)
        return;
    m_firstBar = !hasLeft ? 0 : hasRight ? bar - half : GetBarCount() - m_barsShown;
    m_lastBar = m_firstBar + m_barsShown - 1;
}

int CFxtLayout::XOfBar(int bar) const { return static_cast<int>((bar - m_firstBar) * BarStep() + m_barBody * 0.5); }

void CFxtLayout::PlaceBars()
{
    m_middles.resize(static_cast<size_t>(std::max(m_barsShown, 0)));
    const double step = BarStep();
    const double half = m_barBody * 0.5;
    for (size_t i = 0; i < m_middles.size(); ++i)
        m_middles[i] = static_cast<int>(static_cast<double>(i) * step + half);
}

int CFxtLayout::ScrollBars(int delta)
{
    if (delta == 0 || GetBarCount() == 0)
        return 0;
    int moved = 0;
    if (delta < 0) {
        moved = -std::min(-delta, m_firstBar);
        m_firstBar += moved;
        m_lastBar += moved;
        if (moved && GetBarCount() >= m_barsWanted && m_barsWanted > m_barsShown) {
            const int last = std::min(m_lastBar + m_barsWanted - m_barsShown, GetBarCount() - 1);
            m_barsShown += last - m_lastBar;
            m_lastBar = last;
        }
    } else {
        moved = std::min(delta, GetBarCount() - m_barsShown - m_firstBar);
        moved = std::max(moved, 0);
        m_firstBar += moved;
        m_lastBar += moved;
        // The newest bar has come into view: room is left to the right of it again.
        if (moved && IsAtEnd() && GetBarCount() >= m_barsWanted && m_barsShown > m_barsWanted - EmptySlots) {
            m_barsShown = std::max(m_barsWanted - EmptySlots, 1);
            m_firstBar = m_lastBar - m_barsShown + 1;
        }
    }
    if (!moved)
        return 0;
    PlaceBars();
    CalcRanges();
    return 1;
}

void CFxtLayout::ZoomAt(int visibleBar, int barsWanted)
{
    const int bar = m_firstBar + visibleBar;
    const double share = m_barsWanted > 0 ? static_cast<double>(visibleBar) / m_barsWanted : 1;
    const bool wasAtEnd = IsAtEnd();
    m_barsWanted = barsWanted;
    const int first = std::max(0, bar - static_cast<int>(share * barsWanted + 0.5));
    const int last = first + barsWanted - 1;
    m_lastBar = wasAtEnd && last >= GetBarCount() - 1 - EmptySlots ? GetBarCount() - 1 : std::min(last, GetBarCount() - 1);
    LayoutBars();
}

int CFxtLayout::FindBarByDate(int date) const
{
    if (GetBarCount() == 0)
        return -1;
    const auto begin = Bars().begin();
    const auto end = begin + GetBarCount();
    if (!IsMinutePeriod(m_main->period)) {
        const auto next = std::upper_bound(begin, end, date, [](int wanted, const DayRecord& bar) { return wanted < bar.date; });
        return static_cast<int>(next - begin) - 1;
    }
    // Bars of minutes may lack the year, so the newest one of the same day and minute is taken.
    DayRecord wanted {};
    wanted.date = date;
    for (auto bar = end; bar != begin;) {
        --bar;
        if (GetMonthDay(bar->dateWord) == GetMonthDay(wanted.dateWord) && bar->minute == wanted.minute)
            return static_cast<int>(bar - begin);
    }
    return -1;
}

int CFxtLayout::XToVisibleBar(int x) const
{
    const double step = BarStep();
    if (m_barsShown <= 0 || step <= 0)
        return 0;
    const double half = m_barBody * 0.5;
    const int bar = static_cast<int>(std::floor((x - half) / step + 0.5));
    return std::clamp(bar, -m_firstBar, m_barsShown - 1);
}

int CFxtLayout::XToBar(int x) const
{
    const double step = BarStep();
    if (GetBarCount() == 0 || step <= 0)
        return 0;
    return std::clamp(m_firstBar + static_cast<int>(std::floor((x - m_barBody * 0.5) / step + 0.5)), 0, GetBarCount() - 1);
}

CPoint CFxtLayout::BarPoint(int visibleBar) const
{
    if (GetBarCount() == 0)
        return {};
    const int bar = std::clamp(m_firstBar + std::min(visibleBar, m_barsShown - 1), 0, GetBarCount() - 1);
    return { XOfBar(bar), ValueToY(0, static_cast<double>(GetBar(bar).close), 0) };
}

// ---- The cursor

int CFxtLayout::GetCursorBar(const FxtCursor& cursor) const
{
    const int newest = GetBarCount() - 1;
    const int bar = cursor.state == FxtCursor::OnBar ? cursor.bar
        : cursor.state == FxtCursor::AtPoint         ? m_firstBar + XToVisibleBar(cursor.point.x)
                                                     : newest;
    return std::clamp(bar, 0, std::max(newest, 0));
}

CPoint CFxtLayout::FindCursor(const FxtCursor& cursor) const
{
    if (cursor.state != FxtCursor::OnBar)
        return cursor.point;
    const CPoint atClose = BarPoint(cursor.bar - m_firstBar);
    return { atClose.x, cursor.y.value_or(atClose.y) };
}

// The keyboard's cursor stands exactly on a close, so that price is told instead of the rounded one of the pixel.
double CFxtLayout::GetCursorValue(const FxtCursor& cursor) const
{
    const CPoint at = FindCursor(cursor);
    if (cursor.state == FxtCursor::OnBar && at.y == BarPoint(cursor.bar - m_firstBar).y)
        return static_cast<double>(GetBar(GetCursorBar(cursor)).close);
    return GetValueAt(at);
}

double CFxtLayout::GetValueAt(CPoint at) const { return YToValue(std::max(PaneAt({ m_rcDraw.left, at.y }), 0), at.y); }

// ---- Panes

int CFxtLayout::PaneAt(CPoint at) const
{
    for (int i = 0; i < m_paneCount; ++i) {
        if (GetPane(i).rcPane.PtInRect(at))
            return i;
    }
    return -1;
}

CRect CFxtLayout::GetPanesRect() const
{
    return { m_rcDraw.left, m_rcDraw.top, m_rcDraw.right - m_axisWidth, m_rcDraw.bottom - TimeAxisHeight };
}

void CFxtLayout::LayoutPanes(int titleHeight, bool hasQuoteLine, int roomForSignals)
{
    CRect area = m_rcDraw;
    area.right -= m_axisWidth;
    if (!m_isCompact)
        area.bottom -= TimeAxisHeight;
    m_paneCount = std::clamp(m_paneCount, 1, MaximumPanes);
    const int belowTitle = titleHeight + 4; // with the arrow at the highest bar
    const std::vector<float>& split = GetPaneSplit();
    int top = area.top;
    for (int i = 0; i < m_paneCount; ++i) {
        FxtPane& pane = GetPane(i);
        const int bottom = i + 1 == m_paneCount
            ? area.bottom
            : static_cast<int>(area.top + area.Height() * static_cast<double>(split[static_cast<size_t>(i)]));
        pane.rcPane = pane.rcPlot = { area.left, top, area.right, bottom };
        if (m_isCompact)
            pane.rcPlot.DeflateRect(0, i == 0 ? titleHeight + 6 : 2, 0, 2);
        else
            pane.rcPlot.DeflateRect(0, belowTitle + (i == 0 && hasQuoteLine ? titleHeight : 0), 0, i == 0 ? 12 : 2);
        if (i == 0)
            pane.rcPlot.DeflateRect(0, roomForSignals);
        pane.rcPlot.bottom = std::max(pane.rcPlot.bottom, pane.rcPlot.top);
        top = bottom;
    }
    m_rcMainAxis = { m_rcDraw.right - m_axisWidth, m_rcDraw.top, m_rcDraw.right, GetPane(0).rcPane.bottom };
}

int CFxtLayout::CalcSeriesRange(FxtSeries* series, int first) const
{
    if (!series || first < 0)
        return 0;
    Range range;
    series->highestBar = series->lowestBar = -1;
    const int count = std::min(m_barsShown, GetBarCount() - first);
    if (series->IsKline() || series->kind == SpecialSeries) {
        const std::vector<DayRecord>& source = series->IsKline() ? series->bars : Bars();
        const int held = std::min(count, static_cast<int>(source.size()) - first);
        const DayRecord* bars = source.data() + first;
        float top = 0, bottom = 0;
        for (int i = 0; i < held; ++i) {
            if (IsGapBar(bars[i]))
                continue;
            if (series->highestBar < 0 || bars[i].high > top) {
                top = bars[i].high;
                series->highestBar = i;
            }
            if (series->lowestBar < 0 || bars[i].low < bottom) {
                bottom = bars[i].low;
                series->lowestBar = i;
            }
        }
        if (series->highestBar >= 0)
            range = { static_cast<double>(top), static_cast<double>(bottom) };
    } else if (series->IsIndicator()) {
        const int lines = series->HasFlag(DrawnAsPucu | DrawnAsSar) ? 1 : series->lineCount;
        for (int j = 0; j < lines && j < static_cast<int>(series->lines.size()); ++j) {
            const int style = series->GetStyle(j);
            if (style == TitleOnly || !series->IsLineReady(j, GetBarCount()))
                continue;
            const int prices = PriceArguments[series->GetCommand(j, GetBarCount())];
            for (int block = 0; block < BlocksOfLine; ++block) {
                if (!(prices >> block & 1))
                    continue;
                const float* values = series->GetBlock(j, block, GetBarCount()) + first;
                for (int i = 0; i < count; ++i)
                    range.Add(values[i]);
            }
            if (style == VolumeSticks && HasMaximum(range.top))
                range.Add(0.0);
        }
    }
    series->maxValue = range.top;
    series->minValue = range.bottom;
    return 1;
}

// What a pane has to show. Overlaid instruments have scales of their own: they don't flatten the bars.
static Range GetPaneRange(const FxtPane& pane, bool hasPrices, const FxtSeries& main)
{
    const FxtSeries& first = *pane.series.front();
    Range range { first.maxValue, first.minValue };
    const auto widen = [&range](const FxtSeries& series) {
        if (HasMaximum(series.maxValue))
            range.top = std::max(range.top, series.maxValue);
        if (HasMinimum(series.minValue))
            range.bottom = std::min(range.bottom, series.minValue);
    };
    if (first.IsIndicator() && first.HasFlag(WithCandles | WithBars | WithCloseLine))
        widen(main);
    for (size_t i = 1; i < pane.series.size() && hasPrices; ++i) {
        if (pane.series[i]->HasPrices())
            widen(*pane.series[i]);
    }
    return HasMaximum(range.top) && HasMinimum(range.bottom) ? range : Range { 1, 0 };
}

// A line without ups and downs lies in the middle of a small range.
static void WidenFlatRange(Range& range)
{
    const double difference = range.top - range.bottom;
    if (difference <= -1 || difference >= 2)
        return;
    const double size = std::abs(std::trunc(range.top)) + std::abs(std::trunc(range.bottom));
    const double half = size >= 2000 ? 1 : difference < size * 0.001 ? std::max(size * 0.0005, nothing) : 0;
    if (half <= 0)
        return;
    range.top = (range.top + range.bottom) / 2 + half;
    range.bottom = (range.bottom + range.top) / 2 - half;
}

// Returns how many pixels one unit of the value takes. An empty range is widened first.
static double SpreadOver(double height, Range& range)
{
    if (range.top - range.bottom <= nothing) {
        range.top = std::max(range.top, range.bottom + nothing);
        const double more = std::max(range.top - range.bottom, nothing) * 0.1;
        range.top += more;
        range.bottom -= more;
    }
    return height / (range.top - range.bottom);
}

int CFxtLayout::CalcPaneScale(int number)
{
    FxtPane& pane = GetPane(number);
    if (pane.series.empty())
        return 0;
    Range range = GetPaneRange(pane, number == 0, *m_main);
    const bool isLogarithmic = number == 0 && m_axisMode == LogarithmScale;
    range.bottom = isLogarithmic ? std::max(range.bottom, nothing) : range.bottom - (range.top - range.bottom) * 0.02;
    WidenFlatRange(range);
    if (number == m_panPane) {
        const double size = range.top - range.bottom;
        range.bottom += size * m_panShift;
        range.top = range.bottom + size * m_panStretch;
    }

    const double height = std::max(pane.rcPlot.Height(), 0);
    pane.scale = pane.displayScale = SpreadOver(height, range);
    pane.top = pane.displayTop = range.top;
    pane.bottom = pane.displayBottom = range.bottom;
    if (isLogarithmic) {
        Range powers { std::log10(std::max(range.top, nothing)), std::log10(std::max(range.bottom, nothing)) };
        pane.scale = SpreadOver(height, powers);
        pane.top = powers.top;
        pane.bottom = powers.bottom;
    }
    if (number == 0 && m_axisMode == PercentScale && GetBarCount() > 0)
        CalcPercentScale(0);
    return 1;
}

double CFxtLayout::FirstOpen(const FxtSeries& series) const
{
    for (size_t i = static_cast<size_t>(m_firstBar); i < series.bars.size(); ++i) {
        if (!IsGapBar(series.bars[i]) && series.bars[i].open > 0)
            return static_cast<double>(series.bars[i].open);
    }
    return 1;
}

void CFxtLayout::CalcPercentScale(int number)
{
    FxtPane& pane = GetPane(number);
    double rise = -100000, fall = 100000;
    for (const FxtSeriesPtr& series : pane.series) {
        if (!series->IsKline() || !HasMaximum(series->maxValue))
            continue;
        const double base = FirstOpen(*series);
        rise = std::max(rise, series->maxValue / base - 1);
        fall = std::min(fall, series->minValue / base - 1);
    }
    const double open = FirstOpen(*m_main);
    if (rise >= fall) {
        pane.top = pane.displayTop = std::max(pane.displayTop, (rise + 1) * open * 1.01);
        pane.bottom = pane.displayBottom = std::min(pane.displayBottom, (fall + 1) * open * 0.99);
    }
    const double height = std::max(pane.rcPlot.Height(), 0);
    pane.scale = pane.displayScale = height / std::max(pane.displayTop - pane.displayBottom, nothing);
    m_pctMaxRise = pane.displayTop / open - 1;
    m_pctMaxFall = pane.displayBottom / open - 1;
    m_pctScale = height / std::max(m_pctMaxRise - m_pctMaxFall, 1e-9);
}

void CFxtLayout::ResetPan()
{
    m_panShift = 0;
    m_panStretch = 1;
}

void CFxtLayout::CalcRanges()
{
    const int first = std::max(m_firstBar, 0);
    CalcSeriesRange(m_main.get(), first);
    for (int i = 0; i < m_paneCount; ++i) {
        for (const FxtSeriesPtr& series : GetPane(i).series) {
            if (series != m_main)
                CalcSeriesRange(series.get(), first);
        }
    }
    for (int i = 0; i < m_paneCount; ++i)
        CalcPaneScale(i);
    ComputeAllPaneScales();
}

// ---- Values

ValueMap CFxtLayout::MapFrom(int number, ValueMap::Kind kind, double base, double scale) const
{
    const FxtPane& pane = GetPane(number);
    const bool isFlipped = number == 0 && m_isFlipped;
    return { kind, base, scale, static_cast<double>(isFlipped ? pane.rcPlot.top : pane.rcPlot.bottom), isFlipped ? 1 : -1 };
}

ValueMap CFxtLayout::MapOf(int number, int slot) const
{
    const FxtPane& pane = GetPane(number);
    if (slot < 0 || slot >= static_cast<int>(pane.series.size()))
        return {};
    const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
    const double height = pane.rcPlot.Height();
    const bool isPercent = m_axisMode == PercentScale && !m_isCompact;
    if (number == 0 && isPercent && (slot == 0 || series.IsKline() || series.HasPrices()))
        return PercentMap(number, slot);
    if (number == 0 && ((slot == 0 && series.IsKline()) || series.HasPrices())) {
        if (m_axisMode == LogarithmScale)
            return MapFrom(number, ValueMap::Logarithmic, pane.bottom, pane.scale);
        return MapFrom(number, ValueMap::Linear, pane.displayBottom, pane.displayScale);
    }
    if (slot == 0)
        return MapFrom(number, ValueMap::Linear, pane.bottom, pane.scale);
    const double difference = series.maxValue - series.minValue;
    return MapFrom(number, ValueMap::Linear, series.minValue, difference > nothing ? height / difference : 1);
}

ValueMap CFxtLayout::PercentMap(int number, int slot) const
{
    const FxtPane& pane = GetPane(number);
    const FxtSeries* series =
        slot > 0 && slot < static_cast<int>(pane.series.size()) ? pane.series[static_cast<size_t>(slot)].get() : nullptr;
    const double base = FirstOpen(series && series->IsKline() ? *series : *m_main);
    return MapFrom(number, ValueMap::Linear, base * (1 + m_pctMaxFall), m_pctScale / base);
}

double CFxtLayout::YToValue(int number, int y) const
{
    const FxtPane& pane = GetPane(number);
    const int distance = number == 0 && m_isFlipped ? y - pane.rcPlot.top : pane.rcPlot.bottom - y;
    if (number == 0 && m_axisMode == LogarithmScale)
        return pane.scale > 0 ? std::pow(10.0, distance / pane.scale + pane.bottom) : 0;
    return pane.displayScale > 0 ? pane.displayBottom + distance / pane.displayScale : 0;
}

// ---- Axes

void CFxtLayout::ComputeAllPaneScales()
{
    for (int i = 0; i < m_paneCount; ++i)
        ComputePaneScale(i);
}

void CFxtLayout::ComputePaneScale(int number)
{
    FxtPane& pane = GetPane(number);
    pane.scaleValid = false;
    pane.scaleDivisor = 0;
    const int height = pane.rcPlot.Height();
    if (height < 1 || pane.series.empty())
        return;

    const double high = std::max(pane.displayTop, pane.displayBottom);
    const double low = std::min(pane.displayTop, pane.displayBottom);
    const double largest = std::max(std::abs(high), std::abs(low)) * 0.0001;
    if (largest >= 10) {
        for (pane.scaleDivisor = 1000000; pane.scaleDivisor > 10 && largest < pane.scaleDivisor; pane.scaleDivisor /= 10) {}
    }
    // A formula may fix what the axis shows.
    const tag_INDEXINFO* info = pane.series.front()->info;
    if (info && info->hasAxisValues) {
        double size = 0;
        for (const float value : info->axisValues)
            size = std::max(size, std::abs(static_cast<double>(value)));
        pane.scaleDivisor = size >= 1e7 ? 10000000 : size >= 1e5 ? 100000 : size >= 1e3 ? 1000 : 0;
    }
    const double range = high - low;
    if (!(range >= nothing) || range > 1e15)
        return;

    // Steps are 2, 5, 10, 15 ... of a power of ten, at least 30 pixels apart.
    constexpr double closest = 30;
    double unit = 1;
    while (range / (10 * unit) > 10)
        unit *= 10;
    while (range / unit < 10)
        unit /= 10;
    double step = 2 * unit;
    for (int times = 5; height * step / range < closest && times < 10000; times += 5)
        step = times * unit;

    pane.gridStep = step;
    pane.gridRange = range;
    pane.gridFirst = std::ceil(low / step - 1e-9) * step;
    pane.scaleValid = true;
}

std::vector<int> CFxtLayout::FindTimeMarks(int everyBars) const
{
    std::vector<int> marks;
    const DayRecord* bars = Bars().data() + m_firstBar;
    if (everyBars > 0) {
        for (int i = m_barsShown - 1, number = 0; i >= 0; --i, ++number) {
            if (number > 0 && number % everyBars == 0 && m_middles[static_cast<size_t>(i)] > 5)
                marks.push_back(m_middles[static_cast<size_t>(i)]);
        }
        return marks;
    }
    if (m_main->period == PeriodYear)
        return marks;
    const auto part = [this](const DayRecord& bar) {
        return IsMinutePeriod(m_main->period) ? bar.dateWord : m_main->period == PeriodDay ? bar.date / 100 : bar.date / 10000;
    };
    int last = 0;
    for (int i = 1; i < m_barsShown; ++i) {
        const int x = m_middles[static_cast<size_t>(i)];
        if (part(bars[i]) == part(bars[i - 1]) || x - last <= 5)
            continue;
        marks.push_back(x);
        last = x;
    }
    return marks;
}
