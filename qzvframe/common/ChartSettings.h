#pragma once

// How a data pane's chart is drawn. Choices are the places in the lists of the settings sheet; texts are kept as they were typed.

#include "modules/qzvctrl/ChartCtrl.h"

// One series.
struct DataRow
{
    std::string Indicator;
    std::string Subject; // the sector or the share
    bool Shown = true;
    COLORREF Colour = SchemeColor;
    int RightAxis = 0;
    int TopAxis = 0;
    int Type = CChartSerie::FixedLine;

    std::string Label() const { return Indicator + "(" + Subject + ")"; }
};
using DataRowVector = std::vector<DataRow>;

struct ChartFaceSettings
{
    static constexpr int CustomSide = CChartLegend::DockBottom + 1;

    COLORREF BackColour = SchemeColor;
    bool LegendShown = true;
    int LegendSide = CChartLegend::DockBottom;
    int LegendX = 0;
    int LegendY = 0;
    bool PanEnabled = true;
    bool ZoomEnabled = true;
    int LegendHorizontal = 0;
    std::string Title;
    std::string Subtitle;
};

struct ZeroLineSettings
{
    enum Styles { SmoothLine, MarkedLine, Squares, Circles, Triangles };

    COLORREF Colour = SchemeColor;
    std::string Width = "1";
    bool Shown = true;
    int Style = SmoothLine;
    int Axis = 0; // 1: the right one
};

struct ChartAxisSettings
{
    enum DisplayModes { LastTen, AllPoints, CustomCount };
    enum StepModes { EveryPoint, EveryTenth, CustomStep };

    bool Visible = true;
    bool Inverted = false;
    bool Automatic = true;
    bool GridVisible = false;
    std::string MinText;
    std::string MaxText;
    std::string LabelText;
    std::string StepText = "0";

    // Of the bottom and the top axis.
    int DisplayMode = LastTen;
    int StepMode = EveryPoint;
    std::string PointCountText = "0";
};

constexpr bool IsHorizontalAxis(int side) { return side == CChartCtrl::BottomAxis || side == CChartCtrl::TopAxis; }

struct ChartSettings
{
    DataRowVector Rows;
    ChartFaceSettings Face;
    ZeroLineSettings ZeroLine;
    std::array<ChartAxisSettings, CChartCtrl::AxisCount> Axes { { {}, {}, { .Visible = false }, { .Visible = false } } };
};
