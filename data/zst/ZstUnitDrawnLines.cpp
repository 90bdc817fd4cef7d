// The intraday chart as the user's drawn lines see it. Its "bars" are 240ths of the newest day, however long that day is.

#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"

#include <cmath>

// Translates between the chart's pixels and the positions that drawn lines are stored in. Position
// 0 is the start of the newest day and 240 its end; earlier days have negative positions. It keeps
// no state of its own and reads the unit's layout at each call, so a resized chart needs no update
// here.
class CZstUnit::CLineChart final : public LineChart
{
public:
    explicit CLineChart(CZstUnit& unit) : m_unit(unit) {}

    // Without an instrument, over a past day or before the axis has a centre there are no panes,
    // and so nothing to draw on.
    int GetPaneCount() const override { return m_unit.Code && m_unit.Value == 0 && IsGiven(m_unit.m_layout.m_axisCentre) ? Panes : 0; }
    LinePane GetPane(int pane) const override;
    int FindPane(CPoint at) const override
    {
        return !m_unit.m_layout.IsInChart(at) ? -1 : at.y < m_unit.m_layout.m_priceBottom ? PricePane : OtherPanes;
    }

    // With two extra days the range is -480 to 240.
    BarRange GetBars() const override { return { -m_unit.m_layout.m_extraDays * DayPositions, DayPositions }; }
    int XToBar(int x) const override { return std::clamp(LineXToTimePos(x), GetBars().first, GetBars().last); }
    int XOfBar(int bar) const override { return LineTimePosToX(bar); }
    int GetBarTime(int bar) const override { return bar; }
    // Bar and time are the same number here, so the search succeeds for any time, even one outside
    // GetBars.
    std::optional<int> FindBar(int time) const override { return time; }

    double YToValue(int, int y) const override { return LineYToPrice(y); }
    double ValueToY(int, double value) const override { return LinePriceToY(value); }
    std::vector<PriceSample> GetPrices(int pane, BarRange bars) const override;

    bool IsFreeAt(CPoint at) override { return m_unit.CanDrawLines() && m_unit.m_drag == Drag::None && !m_unit.m_hotAreas.Find(at); }
    void LetGo() override { m_unit.EndDrag(); }
    void Repaint() override { m_unit.Repaint(); }
    void FollowHand(CPoint at) override;

private:
    enum { PricePane, OtherPanes, Panes };
    static constexpr int DayPositions = 240;

    int LineXToTimePos(int x) const;
    int LineTimePosToX(double position) const;
    double LineYToPrice(int y) const;
    double LinePriceToY(double price) const { return m_unit.m_layout.PriceToPoint(price); }

    // The chart may show several days, or one session of the newest.
    double MinutesPerPosition() const
    {
        // A day of 330 minutes gives 1.375 minutes per position. The larger value is taken because
        // the layout's day shrinks when one session is shown, while positions still refer to the
        // whole day.
        return static_cast<double>(std::max(m_unit.SessionMinutes, m_unit.m_layout.m_minutesPerDay)) / DayPositions;
    }
    // Two extra days of 240 minutes give 480. If only the session from record 120 on is shown, it
    // is -120, and position 120 falls on the left edge.
    int MinutesBeforeDay() const { return m_unit.m_layout.m_extraDays * m_unit.m_layout.m_minutesPerDay - m_unit.m_layout.m_firstRecord; }
    double PixelsPerMinute() const
    {
        // At least one pixel of width is assumed, since LineXToTimePos divides by the result.
        return static_cast<double>(std::max(m_unit.m_layout.m_chartRight - m_unit.m_layout.m_chartLeft, 1)) / m_unit.m_layout.m_slotCount;
    }

    CZstUnit& m_unit;
};

// The returned object holds a reference to this unit and must not outlive it.
std::unique_ptr<LineChart> CZstUnit::MakeLineChart() { return std::make_unique<CLineChart>(*this); }

LinePane CZstUnit::CLineChart::GetPane(int pane) const
{
    if (pane != PricePane)
        return { .period = IntradayLinePeriod };
    return { .rect = { m_unit.m_layout.m_chartLeft, m_unit.m_layout.m_priceTop, m_unit.m_layout.m_chartRight,
                 m_unit.m_layout.m_priceBottom },
        .code = m_unit.Code,
        .indicator = IntradayPaneName,
        .period = IntradayLinePeriod,
        .hasPrices = true };
}

int CZstUnit::CLineChart::LineXToTimePos(int x) const
{
    // Inverse of LineTimePosToX, up to rounding. At 2 pixels per minute and one minute per
    // position, a point 240 pixels from the left edge of a single day is position 120.
    return static_cast<int>(
        std::lround(((x - m_unit.m_layout.m_chartLeft) / PixelsPerMinute() - MinutesBeforeDay()) / MinutesPerPosition()));
}

int CZstUnit::CLineChart::LineTimePosToX(double position) const
{
    return m_unit.m_layout.m_chartLeft
        + static_cast<int>(std::lround((position * MinutesPerPosition() + MinutesBeforeDay()) * PixelsPerMinute()));
}

double CZstUnit::CLineChart::LineYToPrice(int y) const
{
    // A flipped chart measures from the bottom instead. With centre 10, half range 0.5 and height
    // 200, a point 50 pixels down gives 10 + 0.5 * (1 - 0.5) = 10.25. A chart without height
    // yields the centre.
    const int height = m_unit.m_layout.m_priceBottom - m_unit.m_layout.m_priceTop;
    const int down = m_unit.m_layout.m_isFlipped ? m_unit.m_layout.m_priceBottom - y : y - m_unit.m_layout.m_priceTop;
    return m_unit.m_layout.m_axisCentre + (height > 0 ? m_unit.m_layout.m_drawHalfRange * (1 - 2.0 * down / height) : 0);
}

std::vector<PriceSample> CZstUnit::CLineChart::GetPrices(int, BarRange bars) const
{
    const auto minuteAt = [this](int position) { return static_cast<int>(std::lround(position * MinutesPerPosition())); };
    std::vector<PriceSample> prices;
    // Starts at minute 0 at the earliest, so samples come from the newest day even if the range
    // reaches into earlier ones.
    for (int i = std::max(minuteAt(bars.first), 0); i <= minuteAt(bars.last); ++i) {
        const ZstMinuteRecord* minute = m_unit.m_minutes.GetRecord({ m_unit.m_layout.m_extraDays, i });
        // Minutes without a record or a price are left out, so the samples may have gaps.
        if (const double price = minute ? static_cast<double>(minute->price) : 0; price > 0)
            prices.push_back({ i, LineTimePosToX(i / MinutesPerPosition()), price, price, price });
    }
    return prices;
}

void CZstUnit::CLineChart::FollowHand(CPoint at)
{
    m_unit.m_lastMouse = at;
    m_unit.m_cursor.slot = 0;
    m_unit.ShowTip({});
    // Outside the chart an empty point is passed in place of the mouse position.
    m_unit.DrawCursor(m_unit.m_layout.IsInChart(at) ? at : CPoint());
}
