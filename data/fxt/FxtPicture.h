#pragma once

// Draws the K-line chart, and knows what lies where in the picture. It reads the chart's other parts and changes none.

#include "data/charts/AxisLabels.h"
#include "data/charts/ChartLayer.h"
#include "data/controls/ColorScheme.h"
#include "data/fxt/FxtMarks.h"
#include "data/fxt/FxtPanes.h"
#include "platform/ui/DC.h"

#include <span>
#include <string>

class CDrawnLines;

// Of a trade system, in the order of its lines: buying below the bar, selling above it, short trades one step further away.
struct SignalMark
{
    bool isBuy;
    int distance; // of its middle from the bar's end
    const char* text;
};
constexpr SignalMark SignalMarks[] = { { true, 8, "多头买入" }, { false, 8, "多头卖出" }, { false, 16, "空头卖出" },
    { true, 16, "空头买入" } };
constexpr int RoomForSignals = 16; // above the highest bar and below the lowest

class CFxtPicture
{
public:
    CFxtPicture(const CUnit& unit, const CFxtBars& bars, const CFxtLayout& layout, const CFxtPanes& panes, const FxtMarks& marks)
        : m_unit(unit), m_bars(bars), m_layout(layout), m_panes(panes), m_marks(marks)
    {}

    bool Fit() { return m_memory.Fit(m_unit.Host, m_layout.m_rcDraw.Size()); } // true: it has another size now
    bool HasRoom() const;
    static int TitleHeight();
    bool HasQuoteLine() const;

    // The picture lies ready in a bitmap. What moves with the hand is drawn over it on the page.
    void Paint(const CDrawnLines& lines);
    CChartLayer& GetLayer() { return m_layer; }
    void PaintCursor(CDC* page, CPoint at, bool hasCross);

    // What lies there (FxtPictureHits.cpp)
    FxtSelection HitTest(CPoint at) const;
    FxtSelection HitMines(CPoint at, std::string& tip) const; // the nearest mark of an event
    int HitCorner(CPoint at) const;                           // the command of the button there; 0: none
    bool BuildCursorTip(CPoint at, std::string& tip) const;

private:
    void PaintPane(CDC* dc, int pane);
    void DrawGrid(CDC* dc, int pane);
    void DrawSeries(CDC* dc, int pane, int slot);
    bool DrawFault(CDC* dc, int pane, const FxtSeries& series) const; // false: there is none
    void DrawFormula(CDC* dc, int pane, int slot);
    void DrawFormulaLines(CDC* dc, int pane, int slot, bool isGround);
    void DrawPaneTitles(CDC* dc, int bar);
    void DrawPaneTitle(CDC* dc, int pane, int bar);
    int DrawValues(CDC* dc, int pane, int slot, int bar, int x);
    int DrawSignalTitle(CDC* dc, int pane, int slot, int x);
    void DrawQuoteLine(CDC* dc, int y);
    void DrawFrameAndHeader(CDC* dc);
    void DrawCompactHeader(CDC* dc);
    void DrawCornerButtons(CDC* dc);
    void DrawGapMarker(CDC* dc);
    void DrawGapLabel(CDC* dc);
    void DrawHighLowMarks(CDC* dc);
    void DrawRangeMarks(CDC* dc);
    bool HasBarsAt(const CRect& place) const;
    bool HasSignalsAt(CRect place) const;
    std::string GetPeriodText() const;
    std::string GetTitle() const;
    int GetTitleEnd(int pane) const;
    bool IsRisingBar(int bar) const;
    COLORREF GetLineColor(const FxtSeries& series, int line) const;
    int GetLineDecimals(int pane, const FxtSeries& series) const; // of the values of an indicator
    static COLORREF GetOverlayColor(int number);

    // The cursor
    void DrawCrossHair(CDC* page);
    void DrawValueBox(CDC* page, CPoint at, double value);
    void DrawTimeBox(CDC* page, CPoint at, bool isCursor);

    // Axes (FxtPictureAxes.cpp)
    void PaintAxisColumn(CDC* dc);
    void DrawPriceAxis(CDC* dc, int pane);
    struct AxisMark;
    void DrawSpecialAxis(CDC* dc);
    void DrawRatioAxis(CDC* dc);
    void DrawSpecialMarks(CDC* dc, std::span<const AxisMark> marks, bool isFirstDrawn);
    std::string FormatSpecialMiddle(double from, double to) const;
    double GetFirstOpen() const;
    void AddAxisLabel(std::string shown, int top);
    void DrawAxisLabels(CDC* dc);
    void DrawAxisTicks(CDC* dc, const FxtPane& pane, int from, int to, const std::string& middle); // between two lines
    void DrawTimeAxis(CDC* dc);
    void DrawTimeSpan(CDC* dc);
    void DrawPeriodLabel(CDC* dc);
    std::string FormatAxisValue(int pane, double value, bool atCursor) const;
    std::string FormatLine(int pane, double value) const; // empty: no label

    // Price bars and signals (FxtPictureBars.cpp)
    struct BarStyle;
    void DrawPriceBars(CDC* dc, int pane, int slot, int drawing, int mappedPane);
    void DrawCandles(
        CDC* dc, const FxtSeries& series, const ValueMap& y, const BarStyle& style, int drawing, const std::vector<float>* only);
    void CollectColumns(std::span<const DayRecord> bars, const ValueMap& y, const float* only);
    void CollectCandles(std::span<const DayRecord> bars, const ValueMap& y, const BarStyle& style, int drawing, const float* only);
    void DrawCloseLine(CDC* dc, const FxtSeries& series, const ValueMap& y, COLORREF color, bool withDots);
    void DrawTower(CDC* dc, const FxtSeries& series, const ValueMap& y);
    void DrawCrossesAndCircles(CDC* dc, const FxtSeries& series, const ValueMap& y);
    void DrawColorKlines(CDC* dc, const FxtSeries& series, const ValueMap& y, int drawing);
    void DrawTradeSystem(CDC* dc, int slot);
    static bool IsColored(float value) { return !IsNoValue(value) && std::abs(value) > 0.0001f; }
    static bool IsSignal(float value) { return !IsNoValue(value) && std::abs(value) > 0.1f; }
    int GetSignalY(size_t mark, const DayRecord& bar) const;
    std::vector<CPoint> GetSignalMarks(const FxtSeries& series, size_t number) const; // where they stand

    // Charts that are no formulas (FxtPictureSpecial.cpp)
    void DrawSpecialChart(CDC* dc, int pane, int slot);
    double SumVisibleVolume(int count) const;
    void DrawBoxesByVolume(CDC* dc, int chart, const ValueMap& y);
    void DrawOxChart(CDC* dc, bool byHighLow, const FxtPane& pane, const ValueMap& y);
    void DrawOxColumn(CDC* dc, const FxtPane& pane, int column, int fromRow, int toRow, int direction);
    void DrawTpoLetters(CDC* dc, const FxtPane& pane, const ValueMap& y);
    void DrawLineBoxes(CDC* dc, const ValueMap& y);

    // Whole indicators and marks on what is selected (FxtPictureLines.cpp)
    void DrawSarDots(CDC* dc, int pane, int slot);
    void DrawTrajectory(CDC* dc, int pane, int slot);
    void DrawSelectionMarks(CDC* dc, int pane, int slot, int everyBars = 1);

    // Hits
    bool HitSignalIcons(int pane, int slot, int bar, CPoint at) const;
    bool IsBetweenValues(int pane, float a, float b, int slot, int y) const;
    bool BuildTitleTip(const FxtPane& pane, int number, CPoint at, std::string& tip) const;
    double GetExactValue(float value, int bar) const; // of a formula's line
    bool BuildLineTip(int pane, const FxtSeries& series, int bar, const ValueMap& map, int y, std::string& tip) const;
    bool BuildSignalTip(const FxtSeries& series, int bar, int y, std::string& tip) const;
    std::string DescribeBar(int bar) const;
    std::string DescribeOverlaidBar(const CodeRecord* code, const DayRecord& bar) const;

    const CUnit& m_unit;
    const CFxtBars& m_bars;
    const CFxtLayout& m_layout;
    const CFxtPanes& m_panes;
    const FxtMarks& m_marks;
    CUnitPicture m_memory;
    CChartLayer m_layer { m_memory };

    // Where things stand in the picture
    std::array<std::vector<int>, MaximumPanes> m_gridLines; // across each pane, from the plot's top
    std::vector<int> m_timeMarks;                           // down through all
    std::vector<CRect> m_labelRects;                        // on the axes
    std::vector<std::pair<int, int>> m_timeLabels;          // from, to
    struct TitleItem
    {
        int pane, slot, line;
        std::uint8_t kind;
        CRect rect;
    };
    std::vector<TitleItem> m_titleHits;
    CRect m_rcMaxButton, m_rcDiamondButton; // empty on pages without them

    // While drawing
    int m_labelHalfHeight = 0;
    std::vector<AxisLabel> m_axisLabels;       // of one pane
    int m_overlayNumber = 0;                   // of those drawn
    std::pair<CPoint, std::string> m_gapLabel; // until it is drawn
    std::vector<CRect> m_rects[4];
    std::vector<CDC::VerticalLine> m_lines[3];
    std::vector<CPointF> m_points;
};
