#pragma once

// The K-line chart's geometry: which bars are shown and where, the panes and their scales, values to pixels and back. Knows
// neither windows nor the store.

#include "data/fxt/FxtSeries.h"

#include <algorithm>
#include <array>
#include <optional>

enum AxisMode { OrdinaryScale, EqualRatioScale, EqualPartsScale, PercentScale, LogarithmScale, GoldenScale };

constexpr int MaximumPanes = 16;
constexpr int CompactStyle = 101; // two panes, without axes of their own below
constexpr int TimeAxisHeight = 16;
constexpr int AxisColumnWidth = 50;
constexpr int EmptySlots = 3; // right of the newest bar

// By keys the cursor stands on a bar, by mouse at a point. The layout knows where that is.
struct FxtCursor
{
    enum State { Off, OnBar, AtPoint } state = Off;
    int bar = 0;          // OnBar
    std::optional<int> y; // of that; none: at the bar's close, until a key has moved it
    CPoint point;         // AtPoint

    bool IsOn() const { return state != Off; }
};

class CFxtLayout
{
public:
    explicit CFxtLayout(FxtSeriesPtr main); // the bars of the chart's instrument

    // Bars
    void LayoutBars(int centre = -1);            // by the width and the bars wanted; this bar comes into the middle
    int ScrollBars(int delta);                   // below 0: to older ones; 0 when nothing moved
    void ZoomAt(int visibleBar, int barsWanted); // this bar stays where it is
    int XOfBar(int bar) const;                   // its middle, from the panes' left edge
    int FindBarByDate(int date) const;           // the date field of a bar; -1
    int XToVisibleBar(int x) const;              // counted from the first shown
    int XToBar(int x) const;
    CPoint BarPoint(int visibleBar) const; // at its close
    bool IsAtEnd() const { return m_lastBar >= GetBarCount() - 1; }

    // The cursor
    int GetCursorBar(const FxtCursor& cursor) const; // without one the newest
    CPoint FindCursor(const FxtCursor& cursor) const;
    double GetCursorValue(const FxtCursor& cursor) const;
    double GetValueAt(CPoint at) const;

    // Panes
    int PaneAt(CPoint at) const; // -1: beside them
    CRect GetPanesRect() const;
    void LayoutPanes(int titleHeight, bool hasQuoteLine, int roomForSignals);
    std::vector<float>& GetPaneSplit() { return m_paneSplit[static_cast<size_t>(std::max(m_paneCount, m_paneCountDefault))]; }
    int CalcSeriesRange(FxtSeries* series, int first) const;
    int CalcPaneScale(int pane);
    void CalcPercentScale(int pane);
    void ResetPan();
    void CalcRanges(); // of all series, then the scale of all panes

    // Values
    ValueMap MapOf(int pane, int slot) const;
    int ValueToY(int pane, double value, int slot) const { return MapOf(pane, slot)(value); }
    double YToValue(int pane, int y) const;

    // Axes
    void ComputePaneScale(int pane);
    void ComputeAllPaneScales();
    std::vector<int> FindTimeMarks(int everyBars) const; // where the lines down stand; 0: by the calendar

    const std::vector<DayRecord>& Bars() const { return m_main->bars; }
    const DayRecord& GetBar(int bar) const { return m_main->bars[static_cast<size_t>(bar)]; }
    int GetMiddle(int visibleBar) const { return m_middles[static_cast<size_t>(visibleBar)]; }
    const FxtPane& GetPane(int pane) const { return m_panes[static_cast<size_t>(pane)]; }
    FxtPane& GetPane(int pane) { return m_panes[static_cast<size_t>(pane)]; }
    int GetBarCount() const { return static_cast<int>(m_main->bars.size()); }
    double BarStep() const { return m_barBody + m_barGap; }
    int HalfBody() const { return static_cast<int>(m_barBody * 0.5); }

    const FxtSeriesPtr m_main;

    int m_barsWanted = 0; // slots across the chart
    int m_barsShown = 0;
    int m_firstBar = 0;
    int m_lastBar = 0;
    double m_barBody = 0;
    double m_barGap = 0;
    std::vector<int> m_middles; // the middle of each bar shown

    CRect m_rcDraw; // from 0, 0
    CRect m_rcMainAxis;
    int m_axisWidth = AxisColumnWidth;
    bool m_isCompact = false;
    std::array<FxtPane, MaximumPanes> m_panes;
    int m_paneCount = 0;
    int m_paneCountDefault = 0;                  // above 0 while one pane is shown alone below the bars: the number of all panes
    std::vector<std::vector<float>> m_paneSplit; // lower ends of the panes, by their number

    int m_axisMode = OrdinaryScale;
    bool m_isFlipped = false;
    double m_pctMaxRise = 0, m_pctMaxFall = 0, m_pctScale = 0;
    int m_panPane = 0;       // the pane that the user has moved up or down with the mouse,
    double m_panShift = 0;   // by which part of its range,
    double m_panStretch = 1; // and how much wider its range has become

private:
    void CentreOn(int bar);
    void PlaceBars();
    ValueMap PercentMap(int pane, int slot) const;
    ValueMap MapFrom(int pane, ValueMap::Kind kind, double base, double scale) const;
    double FirstOpen(const FxtSeries& series) const;
};
