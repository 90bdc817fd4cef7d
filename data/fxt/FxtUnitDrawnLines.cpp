// The K-line chart as the user's drawn lines see it.

#include "data/fxt/FxtUnit.h"
#include "data/store/table/StockTable.h"

// Lets the drawn lines work on a K-line chart without knowing it, by passing their questions about
// panes, bars, times and values to the unit's bars, layout and picture. It keeps no state besides
// the reference to the unit, which must outlive it. Lines are tied to a time and a value, so
// FindBar and GetBarTime, with the mappings between values and pixels, let them be placed anew
// when the bars or the scale change. LetGo and FollowHand act on the unit's own selection, drag
// and pointer.
class CFxtUnit::CLineChart final : public LineChart
{
public:
    explicit CLineChart(CFxtUnit& unit) : m_unit(unit) {}

    int GetPaneCount() const override
    {
        // Offers no panes until there is an instrument with loaded bars; with none, GetBars would
        // give a range that ends at -1.
        return m_unit.Code && m_unit.m_bars.IsReady() && m_unit.m_bars.GetCount() > 0 ? m_unit.m_layout.m_paneCount : 0;
    }
    LinePane GetPane(int pane) const override;
    int FindPane(CPoint at) const override;

    BarRange GetBars() const override { return { 0, m_unit.m_bars.GetCount() - 1 }; }
    int XToBar(int x) const override { return m_unit.m_layout.XToBar(x); }
    int XOfBar(int bar) const override { return m_unit.m_layout.XOfBar(bar); }
    int GetBarTime(int bar) const override { return m_unit.m_bars.GetBar(bar).date; }
    std::optional<int> FindBar(int time) const override;

    double YToValue(int pane, int y) const override { return m_unit.m_layout.YToValue(pane, y); }
    double ValueToY(int pane, double value) const override { return m_unit.m_layout.MapOf(pane, 0).Place(value); }
    std::vector<PriceSample> GetPrices(int pane, BarRange bars) const override;

    bool IsFreeAt(CPoint at) override;
    void LetGo() override;
    void Repaint() override { m_unit.Repaint(); }
    void FollowHand(CPoint at) override;

private:
    CFxtUnit& m_unit;
};

std::unique_ptr<LineChart> CFxtUnit::MakeLineChart() { return std::make_unique<CLineChart>(*this); }

LinePane CFxtUnit::CLineChart::GetPane(int number) const
{
    const FxtPane& pane = m_unit.m_layout.GetPane(number);
    CRect rect = pane.rcPane;
    // The title is left out of the drawing area, and pane 0 has a second row while the quote line
    // is shown.
    rect.top += 1 + CFxtPicture::TitleHeight() * (number == 0 && m_unit.m_picture.HasQuoteLine() ? 2 : 1);
    // An empty pane gives only its rectangle. This also protects the call of front() below.
    if (pane.series.empty() || rect.IsRectEmpty())
        return { .rect = rect };
    const FxtSeries& first = *pane.series.front();
    return { .rect = rect,
        .code =
            first.IsOverlay() ? g_stockTable->GetCodeRecord(first.codeIndex) : m_unit.Code, // its lines show wherever that instrument does
        .indicator = first.IsKline() ? std::string_view(KlinePaneName) : first.name,
        .period = m_unit.m_bars.GetPeriod(),
        .hasPrices = first.IsKline(),
        .isLogarithmic = number == 0 && m_unit.m_layout.m_axisMode == LogarithmScale };
}

int CFxtUnit::CLineChart::FindPane(CPoint at) const { return m_unit.m_picture.HitCorner(at) ? -1 : m_unit.m_layout.PaneAt(at); }

std::optional<int> CFxtUnit::CLineChart::FindBar(int time) const
{
    // Only the first GetCount() records are searched, not the whole container.
    const auto bars = std::span(m_unit.m_bars.GetBars()).first(static_cast<size_t>(m_unit.m_bars.GetCount()));
    const auto dateOf = [](const DayRecord& bar) { return bar.date; };
    if (m_unit.m_bars.IsMinutePeriod()) {
        // Minute bars need an exact match, looked for from the newest backwards. With 240 bars a
        // hit on the last one gives 240 - 1 = 239.
        const auto found = std::ranges::find(bars.rbegin(), bars.rend(), time, dateOf);
        return found == bars.rend() ? std::nullopt : std::optional(static_cast<int>(bars.rend() - found) - 1);
    }
    // A bar carries its last day, so that of a running week has a later date tomorrow.
    const auto found = std::ranges::lower_bound(bars, time, {}, dateOf);
    if (found == bars.end())
        return {};
    // The first bar whose date isn't earlier than the time covers it, since the bar before it
    // ended earlier. The very first bar has none before it, so an earlier time must be tested
    // against the start of its period.
    if (found != bars.begin() || found->date == time)
        return static_cast<int>(found - bars.begin());
    const int date = found->date;
    switch (m_unit.m_bars.GetPeriod()) {
    case PeriodWeek: return time > 0 && WeekFridayDate(time) == WeekFridayDate(date) ? std::optional(0) : std::nullopt;
    // Example: the first bar carries the 31st. The 10th of that month belongs to it, while a day
    // of the month before finds nothing.
    case PeriodMonth: return time >= MonthStartDate(date) ? std::optional(0) : std::nullopt;
    case PeriodQuarter: return time >= QuarterStartDate(date) ? std::optional(0) : std::nullopt;
    case PeriodYear: return time >= YearStartDate(date) ? std::optional(0) : std::nullopt;
    default: return {};
    }
}

std::vector<PriceSample> CFxtUnit::CLineChart::GetPrices(int pane, BarRange bars) const
{
    // The pane must have a series, as front() is taken without a test.
    const std::vector<DayRecord>& all = m_unit.m_layout.GetPane(pane).series.front()->bars;
    std::vector<PriceSample> prices;
    // The range counts the chart's bars, and the first series may hold fewer of them.
    for (int i = bars.first; i <= bars.last && i < std::ssize(all); ++i) {
        const DayRecord& bar = all[static_cast<size_t>(i)];
        if (IsGapBar(bar)) // a day on which an overlaid instrument was not traded
            continue;
        prices.push_back({ i, XOfBar(i), static_cast<double>(bar.high), static_cast<double>(bar.low), static_cast<double>(bar.close) });
    }
    return prices;
}

bool CFxtUnit::CLineChart::IsFreeAt(CPoint at)
{
    // A running drag, the pan mode and a pane border take the mouse before the lines do.
    if (m_unit.m_drag.kind != Drag::None || m_unit.m_panMode || m_unit.HitPaneBorder(at) >= 0)
        return false;
    std::string tip;
    // Mines are looked for only in pane 0; the tip is needed for the call and then dropped.
    return m_unit.m_layout.PaneAt(at) != 0 || !m_unit.m_picture.HitMines(at, tip).isActive;
}

void CFxtUnit::CLineChart::LetGo()
{
    m_unit.m_marks.selection = {};
    m_unit.m_drag.kind = Drag::None;
}

void CFxtUnit::CLineChart::FollowHand(CPoint at)
{
    if (at == m_unit.m_lastMouse) // where the keyboard has put the pointer
        return;
    // The pointer is noted and the tip emptied even when there are no bars, so nothing stale stays
    // on the screen.
    m_unit.m_lastMouse = at;
    m_unit.m_tip.UpdateTipText(m_unit.Host, {});
    if (m_unit.m_bars.GetCount() == 0)
        return;
    if (m_unit.m_marks.cursor.IsOn())
        m_unit.ShowMouseCursor(at);
    else
        m_unit.FollowMouse(at);
}
