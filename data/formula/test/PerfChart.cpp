/*
 * Turns the trades of a test into candles of summed-up profit and keeps track of which of them are
 * in view. SetData must come first, as it builds the points and resets the view. The cursor counts
 * from m_first, so whatever moves m_first has to clamp or shift the cursor as well. Scrolling does
 * so through SetCursor, zooming through ShowFrom.
 */
#include "data/formula/test/PerfChart.h"

#include "modules/formulacalc/BarSeries.h"

#include <algorithm>
#include <map>

namespace
{

constexpr int ZoomStep = 10;
constexpr int FewestInView = 6;
constexpr int FastScroll = 4;
constexpr double RoundingError = 1e-6; // whole yuan must not fall to the next lower one

} // namespace

void CPerfChart::SetData(TestTradeRecords records)
{
    *this = {};
    m_records = std::move(records);
    // Sorted by date across instruments; sales of the same day keep the order of the records. The
    // pointers stay valid because m_records isn't changed in the loop.
    std::multimap<int, const TestTradeRecord*> byDate;
    for (const TestTradeRecord& record : m_records) {
        if (record.kind != TestTradeRecord::Buy)
            byDate.emplace(record.Date(), &record);
    }
    double sum = 0;
    for (const auto& [date, sale] : byDate) {
        const double amount = std::floor(sale->volume * formula::OnTick(sale->price) + RoundingError);
        // Percentages are added, not compounded: profits of 5 and -2 give a candle from 0 to 5 and
        // then one from 5 to 3.
        m_points.push_back({ *sale, sum, sum + sale->bestPercent, sum + sale->worstPercent, sum + sale->profitPercent, amount });
        sum = m_points.back().close;
    }
}

double CPerfChart::GetAverage(int point, int period, double Point::*value) const
{
    // Near the start fewer points are averaged: point 2 with a period of 5 uses points 0 to 2. The
    // period must be at least 1.
    const int count = std::min(period, point + 1);
    double sum = 0;
    for (const Point& one : std::span(m_points).subspan(point + 1 - count, count))
        sum += one.*value;
    return sum / count;
}

TestTradeRecords CPerfChart::GetTrade(int point) const
{
    const TestTradeRecord& sale = m_points[point].sale;
    TestTradeRecords trade { sale };
    auto record = std::find(m_records.rbegin(), m_records.rend(), sale);
    for (++record; record != m_records.rend() && record->kind == TestTradeRecord::Buy; ++record) {
        // The walk back ends at the previous record that isn't a purchase. Purchases of another
        // instrument can lie in between if they were never sold, hence the test.
        if (record->instrument == sale.instrument)
            trade.push_back(*record);
    }
    std::ranges::reverse(trade);
    return trade;
}

// Without points the upper bound is -1, which means no cross-hair.
void CPerfChart::SetCursor(int cursor) { m_cursor = std::min(std::max(cursor, 0), GetVisibleCount() - 1); }

void CPerfChart::MoveCursor(int direction, bool isFast)
{
    const int edge = direction < 0 ? 0 : GetVisibleCount() - 1;
    if (m_cursor != edge)
        return SetCursor(isFast ? edge : m_cursor + direction);
    const int hidden = direction < 0 ? m_first : GetCount() - m_first - GetVisibleCount();
    // Never scrolls past the ends: with two points hidden, a fast step moves by 2 and not by 4.
    m_first += direction * std::min(isFast ? FastScroll : 1, hidden);
    SetCursor(m_cursor);
}

void CPerfChart::GoToStart()
{
    m_first = 0;
    SetCursor(0);
}

void CPerfChart::GoToEnd()
{
    m_first = std::max(GetCount() - m_zoom, 0);
    SetCursor(GetVisibleCount() - 1);
}

void CPerfChart::ZoomIn()
{
    // Taken before m_zoom changes. With 60 in view and the cursor at 29, the shift is 30 * 10 / 60
    // = 5, and the cursor lands at 24 of 50, the same relative place.
    const int shift = GetZoomShift();
    m_zoom = std::max(m_zoom - ZoomStep, FewestInView);
    ShowFrom(std::min(m_first + shift, GetCount() - FewestInView));
}

void CPerfChart::ZoomOut()
{
    const int shift = GetZoomShift();
    m_zoom = std::max(std::min(m_zoom + ZoomStep, GetCount()), FewestInView);
    ShowFrom(std::min(m_first - shift, GetCount() - m_zoom));
}

// A zoom step turns around the cross-hair, else around the middle.
int CPerfChart::GetZoomShift() const { return m_cursor < 0 ? ZoomStep / 2 : (m_cursor + 1) * ZoomStep / std::min(m_zoom, GetCount()); }

// The cross-hair stays on its point, and that point in view.
void CPerfChart::ShowFrom(int first)
{
    first = std::max(first, 0);
    if (m_cursor >= 0) {
        const int point = m_first + m_cursor;
        first = std::clamp(first, point - m_zoom + 1, point);
        m_cursor = point - first;
    }
    m_first = first;
}
