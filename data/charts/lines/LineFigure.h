#pragma once

// The geometry of the drawing tools: from the pixels of a line's anchors to the strokes, curves and labels that it is made of.
// The same figure is painted and looked for under the mouse.

#include "data/records/DrawLineRecord.h"
#include "platform/ui/DC.h"

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

enum LineHit { HitBody = 10, HitNothing = 20 }; // 0 to 2: that anchor

enum class LineLook {
    Plain,
    Selected, // with handles
    Moving,   // under the hand: thin, without labels, with the lines that help to place it
    Left,     // where it was before the hand took it
};

struct RegressionBand
{
    CPoint from, to;          // the line, from left to right
    int above = 0, below = 0; // pixels to the band's edges
};

// Where a line lies in a chart.
struct LinePlace
{
    CRect pane;
    int pointCount = 0; // fewer than the tool's while it is being placed
    std::array<CPoint, MostAnchors> points {};
    std::array<int, MostAnchors> bars {};
    int lastBar = 0;
    std::function<int(int bar)> xOfBar;
    bool isLogarithmic = false;
    int zeroY = 0; // of the value 0; on a logarithmic axis of 1
    std::optional<RegressionBand> band;
};

struct LineFigure
{
    enum Pen {
        OwnPen,
        Solid,     // in the line's colour and width
        Dotted,    // the same
        SchemePen, // whatever the line's own is
    };
    struct Stroke
    {
        CPoint from, to;
        Pen pen = OwnPen;
    };
    struct Curve // of an ellipse; degrees counter-clockwise from the right
    {
        CPoint centre;
        int a, b;
        int from = 0, to = 360;
    };
    struct Label
    {
        enum Kind {
            Level,   // above its point
            Time,    // below it, in the chart's font
            Price,   // above it, and only if all of it shows
            RayUp,   // below it, and only if all of it shows
            RayDown, // above it, the same
            Measure, // beside it, on the background
        };
        Kind kind;
        CPoint at;
        std::string text;
    };
    struct Grip
    {
        CPoint at;
        int hit;
        bool hasHandle = true;
    };

    int HitTest(CPoint at) const;

    std::vector<Stroke> strokes;
    std::vector<Stroke> trimmings; // are drawn, but not hit
    std::vector<Curve> curves;
    std::vector<Label> labels;
    std::vector<Grip> grips;
    CRect box;           // of a note or mark
    bool isThin = false; // whatever the line's width
};

// Empty where the points make none.
LineFigure BuildLineFigure(const DrawLineRecord& line, const LinePlace& place, LineLook look);

// The point where the ray from one point through another reaches the pane's side; of an upright one, its top or bottom.
CPoint StretchToEdge(CPoint from, CPoint through, const CRect& pane);

// Points along a curve, so close that the lines between them leave it by no more than so many pixels.
std::vector<CPoint> WalkCurve(const LineFigure::Curve& curve, double error);
