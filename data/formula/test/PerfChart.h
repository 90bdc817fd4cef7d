#pragma once

// The performance chart without its window: a candle of the summed-up profit for each sale, by date, the part of them that
// is in view, and the cross-hair.

#include "data/formula/test/Evaluation.h"

class CPerfChart
{
public:
    static constexpr int FirstZoom = 60;

    struct Point
    {
        TestTradeRecord sale;
        double open; // per cent
        double high;
        double low;
        double close;
        double amount;
    };

    void SetData(TestTradeRecords records);

    const std::vector<Point>& GetPoints() const { return m_points; }
    std::span<const Point> GetVisible() const { return std::span(m_points).subspan(m_first, GetVisibleCount()); }
    int GetFirst() const { return m_first; }
    int GetZoom() const { return m_zoom; }     // how many points are wanted in view
    int GetCursor() const { return m_cursor; } // counted from the first one in view; -1: no cross-hair

    double GetAverage(int point, int period, double Point::*value) const;
    TestTradeRecords GetTrade(int point) const; // its purchases and the sale

    void SetCursor(int cursor);
    void HideCursor() { m_cursor = -1; }
    void MoveCursor(int direction, bool isFast); // at the edge the points move instead
    void GoToStart();
    void GoToEnd();
    void ZoomIn();
    void ZoomOut();

private:
    int GetCount() const { return static_cast<int>(m_points.size()); }
    int GetVisibleCount() const { return std::min(GetCount() - m_first, m_zoom); }
    int GetZoomShift() const;
    void ShowFrom(int first);

    TestTradeRecords m_records;
    std::vector<Point> m_points;
    int m_first = 0;
    int m_zoom = FirstZoom;
    int m_cursor = -1;
};
