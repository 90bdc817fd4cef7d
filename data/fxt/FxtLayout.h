#pragma once

// The K-line chart's geometry: which bars are shown and where, the panes and their scales, values to pixels and back. Knows
// neither windows nor the store.

#include "data/fxt/FxtSeries.h"

#include <algorithm>
#include <array>

enum AxisMode { OrdinaryScale, EqualRatioScale, EqualPartsScale, PercentScale, LogarithmScale, GoldenScale };

constexpr int MaximumPanes = 16;
constexpr int CompactStyle = 101; // two panes, without axes of their own below
constexpr int TimeAxisHeight = 16;
constexpr int AxisColumnWidth = 50;
constexpr int EmptySlots = 3; // right of the newest bar

class CFxtLayout
{
public:
    CFxtLayout();

    // Bars
    int LayoutBars(bool recalcPanes, bool keepPosition); // by the width and the bars wanted; the view stays at the newest bar
    int ScrollBars(int delta);                           // below 0: to older ones; 0 when nothing moved
    void ZoomAt(int visibleBar, int barsWanted);         // this bar stays where it is
    int XOfBar(int bar) const;                           // its middle, from the panes' left edge
    int FindBarByDate(int date) const;                   // the date field of a bar; -1
    int XToVisibleBar(int x) const;                      // counted from the first shown
    int XToBar(int x) const;
    CPoint BarPoint(int visibleBar) const; // at its close
    bool IsAtEnd() const { return m_lastBar >= m_barCount - 1; }

    // Panes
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
    struct TimeMarkRule
    {
        int everyBars = 0; // 0: by the calendar
    };
    void ComputeTimeMarks(TimeMarkRule rule); // where the lines down stand

    const std::vector<DayRecord>& Bars() const { return m_main->bars; }
    bool IsMinutePeriod() const;
    double BarStep() const { return m_barBody + m_barGap; }
    int HalfBody() const { return static_cast<int>(m_barBody * 0.5); }

    FxtSeriesPtr m_main; // the chart's instrument; its buffer holds the bars
    int m_barCount = 0;
    int m_period = PeriodDay;

    int m_barsWanted = 0; // slots across the chart
    int m_barsShown = 0;
    int m_firstBar = 0;
    int m_lastBar = 0;
    double m_barBody = 0;
    double m_barGap = 0;
    std::vector<int> m_pXVisible; // the middle of each bar shown

    int m_keepBar = -1; // stays in view when the number of bars changes
    DayRecord m_keepBarRec {};
    int m_cursorBar = 0;
    bool m_keyCursorOn = false;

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
    double m_panShift = 0;   // by how much in its values,
    double m_panStretch = 1; // and how much wider its range has become
    std::vector<int> m_barMarks;

private:
    void CentreKeptBar();
    void PlaceBars();
    ValueMap PercentMap(int pane, int slot) const;
    ValueMap MapFrom(int pane, ValueMap::Kind kind, double base, double scale) const;
    double FirstOpen(const FxtSeries& series) const;
};
