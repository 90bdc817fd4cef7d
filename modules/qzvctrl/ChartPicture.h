/*
 * Lays out and paints one chart in two stages. The constructor measures with the given DC and
 * fixes every place, each step taking its part from m_plot; Draw then paints from those places
 * without measuring the room again. Chart and DC are held by reference and must outlive the
 * object, and a chart or area that changed needs a new one.
 */
#pragma once

// One drawing of a chart. Making it shares out the room: titles, legend and axes take theirs, the plot gets the rest.

#include "modules/qzvctrl/ChartCtrl.h"

class CChartPicture
{
public:
    CChartPicture(const CChartCtrl& chart, CDC& dc, const CRect& area);

    const CRect& GetPlot() const { return m_plot; }
    void Draw();

private:
    using AxisPos = CChartCtrl::AxisPos;

    struct Title
    {
        // Looks into a string of the chart's title, so the title must not change while this object
        // lives.
        std::string_view text;
        const CFont* font;
        CRect place;
    };
    struct LegendEntry
    {
        // Owned by the chart.
        const CChartSerie* serie;
        CRect place;
    };

    void PlaceTitles();
    void PlaceLegend();
    CSize ArrangeLegend(CSize room);
    void PlaceAxes();
    int WidestTick(AxisPos side) const;
    int DepthOfTicks(AxisPos side) const;
    int PixelOf(AxisPos side, double value) const;
    std::vector<CPointF> PixelsOf(const CChartSerie& serie) const;
    COLORREF ColorOf(const CChartSerie& serie) const;

    void DrawVerticalAxis(AxisPos side);
    void DrawHorizontalAxis(AxisPos side);
    void DrawGrid(AxisPos side);
    void DrawLegend();

    void DrawSeries();
    void DrawLine(const CChartSerie& serie, std::span<const CPointF> points);
    void DrawMark(const CChartSerie& serie, CPoint at, int size);
    void DrawBars(const CChartSerie& serie, int place, int count);
    void DrawSurface(const CChartSerie& serie, std::span<const CPointF> points);

    const CChartCtrl& m_chart;
    CDC& m_dc;
    CRect m_area;
    CRect m_plot; // while the room is shared out: what is left
    int m_lineHeight;

    COLORREF m_ground;
    COLORREF m_text;
    COLORREF m_dimText;
    COLORREF m_line;

    std::vector<Title> m_titles;
    std::vector<LegendEntry> m_legend;
    CRect m_legendPlace;
    // Indexed by AxisPos; filled by PlaceAxes for hidden axes, too.
    std::array<std::vector<ChartTick>, CChartCtrl::AxisCount> m_ticks;
};
