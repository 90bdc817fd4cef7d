/*
 * Turns a line that has been placed on a pane into the pieces to paint, and tells which of them
 * the mouse is on. BuildLineFigure hands the record, its place and the look to a short-lived
 * builder, which picks the geometry by tool and collects strokes, curves, trimmings, labels, grips
 * and a box. HitTest then works on those same pieces, so what can be grabbed follows from what was
 * built. Trimmings and labels are not tested there, and a tool that clears its grips can't be
 * dragged by an anchor. StretchToEdge and WalkCurve supply the pixel geometry for both sides.
 */
#include "data/charts/lines/LineFigure.h"

#include "data/charts/lines/DrawTool.h"
#include "data/controls/HitTests.h"
#include "data/store/NumberText.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace
{

using Label = LineFigure::Label;
using Pen = LineFigure::Pen;
using Stroke = LineFigure::Stroke;

constexpr int reach = 5;         // of the mouse
constexpr double farthest = 1e8; // pixels; sums of a few of them still fit an int
constexpr double nothing = 0.0001;

// Clamping comes before the cast, since a double beyond the range of int has no defined
// conversion. The cast drops the fraction; Rounded goes to the nearest pixel, halves upwards, also
// below zero.
int ToPixel(double at) { return static_cast<int>(std::clamp(at, -farthest, farthest)); }
int Rounded(double at) { return ToPixel(std::floor(at + 0.5)); }
double Distance(CPoint a, CPoint b) { return std::hypot(a.x - b.x, a.y - b.y); }

// ---- Ratios

struct Level
{
    // The part of the way from the first anchor to the second; beyond 1 it lies past the second.
    double ratio;
    const char* name;
};
constexpr Level goldenSection[] = { { 0, "Base" }, { 0.236, "23.6%" }, { 0.382, "38.2%" }, { 0.5, "50%" }, { 0.618, "61.8%" },
    { 0.809, "80.9%" }, { 1, "100%" }, { 1.382, "138.2%" }, { 1.618, "161.8%" }, { 2, "200%" }, { 2.382, "238.2%" }, { 2.618, "261.8%" } };
constexpr Level percentages[] = { { 0, "Base" }, { 0.25, "25.0%" }, { 0.333, "33.3%" }, { 0.5, "50.0%" }, { 1, "100%" } };
constexpr Level waveBands[] = { { 0, "Base" }, { 0.125, "12.5%" }, { 0.25, "25.0%" }, { 0.375, "37.5%" }, { 0.5, "50.0%" },
    { 0.625, "62.5%" }, { 0.75, "75.0%" }, { 0.875, "87.5%" }, { 1, "100%" } };
// These count from the zero of the axis to the second anchor, unlike the tables above, which count
// between two anchors.
constexpr double goldenLevels[] = { 0.191, 0.236, 0.382, 0.5, 0.618, 0.809, 1, 1.191, 1.382, 1.5, 1.618, 1.809, 2 };
// Parts of the move from the first anchor to the second, laid off from the third.
constexpr double goldenTargets[] = { 0, 0.191, 0.382, 0.5, 0.618, 0.809, 1 };
// Bars after the second anchor, in rising order.
constexpr int gannTimes[] = { 0, 4, 8, 10, 13, 16, 20, 22, 24, 31, 36, 40, 44, 49, 56, 58, 60, 64, 67, 70, 72, 76, 80 };
constexpr struct
{
    // Each ray takes the step between the anchors with its width divided by price and its height
    // by time: 2:1 is half as steep as the diagonal, 1:2 twice as steep.
    int time, price;
} gannAngles[] = { { 8, 1 }, { 4, 1 }, { 3, 1 }, { 2, 1 }, { 1, 1 }, { 1, 2 }, { 1, 3 }, { 1, 4 }, { 1, 8 } };

// Serves for one figure: Build moves the result out. It keeps references to the line and the
// place, which must live until Build returns.
class CFigureBuilder
{
public:
    CFigureBuilder(const DrawLineRecord& line, const LinePlace& place, LineLook look) : m_line(line), m_place(place), m_look(look) {}
    LineFigure Build();

private:
    void AddStroke(CPoint from, CPoint to, Pen pen = Pen::OwnPen) { m_figure.strokes.push_back({ from, to, pen }); }
    // The ray starts at its first point and isn't drawn backwards from there.
    void AddRay(CPoint from, CPoint through, Pen pen = Pen::OwnPen) { AddStroke(from, StretchToEdge(from, through, m_pane), pen); }
    void AddLine(CPoint a, CPoint b);
    void AddOutline(std::initializer_list<CPoint> corners);
    void AddLabel(Label::Kind kind, CPoint at, std::string text);
    void AddLevel(int y, bool isSolid, const std::string& name, double value);
    bool AddTimeLine(int bar);

    void AddArrowHead();
    void AddRectangle();
    void AddParallels();
    void AddArc();
    void AddCircle(CPoint centre);
    void AddCircumcircle();
    void AddMeasure();
    void AddLevels(std::span<const Level> levels);
    void AddGoldenLevels();
    void AddGoldenTargets();
    void AddRegression();
    void AddCycles();
    void AddFibonacciTimes();
    void AddGannTimes();
    void AddSpeedLines();
    void AddGannFan();
    void SetBox(CPoint corner, CSize size);

    double Value(int k) const { return static_cast<double>(m_line.GetAnchor(k).value); }
    double Project(double from, double to, double ratio, double start) const;
    // Tools with a third anchor are also drawn while only two are placed; m_third is used for
    // drawing only after this check.
    bool IsWhole() const { return m_place.pointCount >= MostAnchors; }
    // The label begins just right of x, so the right edge needs more room than the left.
    bool HasTimeLabelRoom(int x) const { return x > m_pane.left + 10 && x < m_pane.right - 40; }

    const DrawLineRecord& m_line;
    const LinePlace& m_place;
    const LineLook m_look;
    // Members are initialised in the order of declaration: the pane needs m_place above it, and
    // the middle needs the pane.
    const CRect m_pane = m_place.pane;
    const CPoint m_middle = m_pane.CenterPoint();
    const CPoint m_first = m_place.points[0], m_second = m_place.points[1], m_third = m_place.points[2];
    LineFigure m_figure;
};

LineFigure CFigureBuilder::Build()
{
    constexpr int markSize = 16;
    const int anchors = FindDrawTool(m_line.tool).anchors;
    // A tool with one anchor needs that one, the others need two; a tool with three already shows
    // a partial figure at two.
    if (anchors == 0 || m_place.pointCount < std::min(anchors, 2))
        return {};
    // By default there is a grip on each placed point, which reports its anchor's index. Several
    // tools below move, replace or clear these grips.
    for (int k = 0; k < std::min(anchors, m_place.pointCount); ++k)
        m_figure.grips.push_back({ m_place.points[static_cast<size_t>(k)], k });

    switch (m_line.tool) {
    case DrawToolSegment: AddStroke(m_first, m_second); break;
    case DrawToolArrow:
        AddStroke(m_first, m_second);
        AddArrowHead();
        break;
    case DrawToolLine: AddLine(m_first, m_second); break;
    case DrawToolRay: AddRay(m_first, m_second); break;
    case DrawToolHorizontal: AddStroke({ m_pane.left, m_first.y }, { m_pane.right, m_first.y }); break;
    case DrawToolVertical: AddStroke({ m_first.x, m_pane.top }, { m_first.x, m_pane.bottom }); break;
    case DrawToolPriceLabel:
        // An anchor to the right of the pane would otherwise make the stroke run back to the left.
        AddStroke(m_first, { std::max(m_pane.right, m_first.x), m_first.y });
        AddLabel(Label::Price, m_first, FormatLineValue(m_line, Value(0)));
        break;
    case DrawToolPriceChannel:
    case DrawToolParallelLines:
    case DrawToolParallelRays: AddParallels(); break;
    case DrawToolRectangle: AddRectangle(); break;
    case DrawToolArc: AddArc(); break;
    case DrawToolCircle:
        // The radius comes from the second anchor; the outline joins it to the centre.
        AddCircle(m_first);
        AddOutline({ m_first, m_second });
        break;
    case DrawToolCircumcircle: AddCircumcircle(); break;
    case DrawToolText:
    case DrawToolPinnedText: SetBox(m_first, { m_line.textWidth, m_line.textHeight }); break;
    // The up mark hangs below its anchor and the down mark stands above it: at (100, 50) their
    // boxes cover rows 50 to 66 and 34 to 50, both from column 92 to 108.
    case DrawToolUpMark: SetBox({ m_first.x - markSize / 2, m_first.y }, { markSize, markSize }); break;
    case DrawToolDownMark: SetBox({ m_first.x - markSize / 2, m_first.y - markSize }, { markSize, markSize }); break;
    case DrawToolMeasure: AddMeasure(); break;
    case DrawToolGoldenSection: AddLevels(goldenSection); break;
    case DrawToolPercentages: AddLevels(percentages); break;
    case DrawToolWaveBands: AddLevels(waveBands); break;
    case DrawToolGoldenLevels: AddGoldenLevels(); break;
    case DrawToolGoldenTargets: AddGoldenTargets(); break;
    case DrawToolRegressionLine:
    case DrawToolRegressionBand:
    case DrawToolExtendedRegressionBand: AddRegression(); break;
    case DrawToolCycles: AddCycles(); break;
    case DrawToolFibonacciTimes: AddFibonacciTimes(); break;
    case DrawToolGannTimes: AddGannTimes(); break;
    case DrawToolSpeedLines: AddSpeedLines(); break;
    case DrawToolGannFan: AddGannFan(); break;
    default: break;
    }
    // A member isn't moved implicitly on return; without the move the vectors would be copied.
    return std::move(m_figure);
}

// ---- Pieces

void CFigureBuilder::AddLine(CPoint a, CPoint b)
{
    // With equal columns there is no slope to extend, so the line simply spans the pane. Otherwise
    // it is stretched past each of its points in turn.
    if (a.x == b.x)
        AddStroke({ a.x, m_pane.top }, { a.x, m_pane.bottom });
    else
        AddStroke(StretchToEdge(b, a, m_pane), StretchToEdge(a, b, m_pane));
}

// The lines between the anchors of a circle, shown while the user draws, moves or has selected it.
void CFigureBuilder::AddOutline(std::initializer_list<CPoint> corners)
{
    if (m_look != LineLook::Moving && m_look != LineLook::Selected)
        return;
    // Each corner is joined to the one before it, so a closed outline must repeat its first corner
    // at the end.
    for (const CPoint* corner = corners.begin() + 1; corner != corners.end(); ++corner)
        m_figure.trimmings.push_back({ corner[-1], *corner });
}

void CFigureBuilder::AddLabel(Label::Kind kind, CPoint at, std::string text)
{
    // Labels are left out in other looks, such as while moving. The measure is the exception, as
    // its label is the result the user is after.
    if (m_look == LineLook::Plain || m_look == LineLook::Selected || kind == Label::Measure)
        m_figure.labels.push_back({ kind, at, std::move(text) });
}

void CFigureBuilder::SetBox(CPoint corner, CSize size)
{
    constexpr int largest = 1 << 16; // a note's size comes from the file
    // The box is the handle here: a hit in it counts as the body, so there is no anchor to grab
    // separately.
    m_figure.grips.clear();
    // Once its anchor has left the pane, the box goes too, unless it is being moved.
    if (m_look == LineLook::Moving || m_pane.PtInRect(m_first))
        m_figure.box = { corner, { std::clamp(size.cx, 0, largest), std::clamp(size.cy, 0, largest) } };
}

// ---- Lines and shapes

void CFigureBuilder::AddArrowHead()
{
    constexpr double length = 8, cosine = 0.866;
    const double shaft = Distance(m_first, m_second);
    // Without a length the arrow has no direction, and the division below would be by zero.
    if (shaft == 0)
        return;
    const double x = (m_first.x - m_second.x) / shaft, y = (m_first.y - m_second.y) / shaft;
    // Turns the unit vector from tip to tail by 30 degrees to either side. A shaft from (0, 0) to
    // (100, 0) gets barbs ending at (93, -4) and (93, 4).
    for (const double sine : { 0.5, -0.5 }) {
        const CPoint end { ToPixel(m_second.x + length * (cosine * x - sine * y)), ToPixel(m_second.y + length * (sine * x + cosine * y)) };
        m_figure.trimmings.push_back({ m_second, end, Pen::Solid });
    }
}

void CFigureBuilder::AddRectangle()
{
    // The first corner is repeated to close the figure: five entries make four strokes.
    const CPoint corners[] = { m_first, { m_first.x, m_second.y }, m_second, { m_second.x, m_first.y }, m_first };
    for (size_t i = 1; i < std::size(corners); ++i)
        AddStroke(corners[i - 1], corners[i]);
}

void CFigureBuilder::AddParallels()
{
    const auto addThrough = [this](CPoint start) {
        // The same step is added to every start, which makes the lines parallel.
        const CPoint next = start + (m_second - m_first);
        m_line.tool == DrawToolParallelRays ? AddRay(start, next) : AddLine(start, next);
    };
    addThrough(m_first);
    if (!IsWhole())
        return;
    addThrough(m_third);
    if (m_line.tool == DrawToolPriceChannel)
        addThrough(m_first + (m_first - m_third));
}

// Half an ellipse that begins at the first anchor and has the second at its middle.
void CFigureBuilder::AddArc()
{
    const CPoint step = m_second - m_first;
    // Without width or height there is no ellipse; clearing the grips leaves nothing to hit.
    if (step.x == 0 || step.y == 0)
        return m_figure.grips.clear();
    // Angles run counterclockwise from the right, as in WalkCurve. From (100, 100) to (60, 70) the
    // start is 0 and the centre (60, 100): the curve leaves the first anchor, passes the second at
    // 90 degrees and ends at (20, 100).
    const int from = step.x < 0 ? (step.y < 0 ? 0 : 90) : (step.y < 0 ? 270 : 180);
    const CPoint centre = from % 180 == 0 ? CPoint { m_second.x, m_first.y } : CPoint { m_first.x, m_second.y };
    m_figure.curves.push_back({ centre, std::abs(step.x), std::abs(step.y), from, from + 180 });
}

void CFigureBuilder::AddCircle(CPoint centre)
{
    // For the circumcircle the centre is computed, so the radius is measured to the first anchor,
    // which lies on the circle.
    const int radius = Rounded(Distance(centre, m_line.tool == DrawToolCircle ? m_second : m_first));
    if (radius > 0)
        m_figure.curves.push_back({ centre, radius, radius });
}

void CFigureBuilder::AddCircumcircle()
{
    // While the third point still lies on the second there is no triangle yet, so the line between
    // the first two is shown.
    if (!IsWhole() || (m_third == m_second && m_look == LineLook::Moving))
        return AddStroke(m_first, m_second);
    // Counted from the first anchor.
    const double bx = m_second.x - m_first.x, by = m_second.y - m_first.y, cx = m_third.x - m_first.x, cy = m_third.y - m_first.y;
    // This is zero when the three points lie on one line, and then no circle passes through them.
    // For (0, 0), (4, 0) and (0, 4) it is 32, b and c are 16, and the centre comes out at (2, 2).
    const double divisor = 2 * (bx * cy - by * cx);
    if (divisor == 0)
        return;
    const double b = bx * bx + by * by, c = cx * cx + cy * cy;
    AddCircle({ Rounded(m_first.x + (cy * b - by * c) / divisor), Rounded(m_first.y + (bx * c - cx * b) / divisor) });
    AddOutline({ m_first, m_second, m_third, m_first });
}

void CFigureBuilder::AddMeasure()
{
    const double change = Value(1) - Value(0);
    // The change in percent of the first value: from 10 to 12.5 it is 25.00. A dash replaces it
    // where IsGiven rejects that value as a divisor.
    const std::string amplitude = IsGiven(std::abs(Value(0))) ? FormatDecimals(change * 100 / Value(0), 2) : "-";
    m_figure.grips.clear();
    // As a trimming it is painted but can't be hit; with the grips cleared too, a measure can't be
    // grabbed.
    m_figure.trimmings.push_back({ m_first, m_second });
    AddLabel(Label::Measure, m_first,
        text::Format(
            "距离:%d 涨跌:%s 幅度:%s%%", m_place.bars[1] - m_place.bars[0], FormatLineValue(m_line, change).c_str(), amplitude.c_str()));
}

// ---- Levels

// The value that lies this part of the way from one value to another, counted from a third.
double CFigureBuilder::Project(double from, double to, double ratio, double start) const
{
    // From 10 to 20, half the way is 15 on a linear axis but 10 * sqrt(2), about 14.14, on a
    // logarithmic one. That matches the rows, which are spaced evenly in pixels in both cases. The
    // lower bound keeps zero and negative values out of the quotient and the power.
    if (!m_place.isLogarithmic)
        return start + (to - from) * ratio;
    return std::max(start, nothing) * std::pow(std::max(to, nothing) / std::max(from, nothing), ratio);
}

void CFigureBuilder::AddLevel(int y, bool isSolid, const std::string& name, double value)
{
    constexpr int labelRoom = 20;
    // The stroke is added even outside the pane; only the label depends on whether the row has
    // room for it.
    AddStroke({ m_pane.left, y }, { m_pane.right, y }, isSolid ? Pen::Solid : Pen::Dotted);
    if (m_look != LineLook::Moving && y > m_pane.top + labelRoom && y < m_pane.bottom)
        AddLabel(Label::Level, { m_pane.left, y }, name + " " + FormatLineValue(m_line, value));
}

void CFigureBuilder::AddLevels(std::span<const Level> levels)
{
    // The levels span the pane, so only the anchors' rows matter. The grips move to the middle but
    // still drag their own anchors.
    for (LineFigure::Grip& grip : m_figure.grips)
        grip.at.x = m_middle.x;
    // With anchors on rows 200 and 100, the level 1.618 lies at 200 - 161.8, so on row 38.
    for (const auto& [ratio, name] : levels)
        AddLevel(Rounded(m_first.y + (m_second.y - m_first.y) * ratio), ratio == 0 || ratio == 1, name,
            Project(Value(0), Value(1), ratio, Value(0)));
}

void CFigureBuilder::AddGoldenLevels()
{
    // Must agree with the value whose row PlaceLine stores as zeroY, or rows and labels would
    // drift apart.
    const double zero = m_place.isLogarithmic ? 1 : 0;
    m_figure.isThin = true;
    // Only the second anchor determines these levels, so a single grip moves the line as a whole.
    m_figure.grips = { { { m_middle.x, m_second.y }, HitBody } };
    for (const double ratio : goldenLevels) {
        const int y = ToPixel(m_place.zeroY + (m_second.y - m_place.zeroY) * ratio);
        AddLevel(y, ratio == 1, ratio == 1 ? "Base" : text::Format("%.1f%%", ratio * 100), Project(zero, Value(1), ratio, zero));
    }
}

void CFigureBuilder::AddGoldenTargets()
{
    m_figure.isThin = true;
    // The two legs show what is measured and what it starts from; the levels need the third
    // anchor.
    AddStroke(m_first, m_second, Pen::SchemePen);
    if (!IsWhole())
        return;
    AddStroke(m_second, m_third, Pen::SchemePen);
    for (const double ratio : goldenTargets) {
        // Lays the first leg off from the third anchor: values 10, 14 and 12 give 14 for the ratio
        // 0.5.
        const int y = ToPixel(m_third.y + (m_second.y - m_first.y) * ratio);
        AddLevel(y, ratio == 0, ratio == 0 ? "Base" : text::Format("%.1f%%", ratio * 100), Project(Value(0), Value(1), ratio, Value(2)));
    }
}

void CFigureBuilder::AddRegression()
{
    m_figure.grips.clear();
    // No band could be fitted, so the figure stays empty, without grips.
    if (!m_place.band)
        return;
    const auto [from, to, above, below] = *m_place.band;
    // The band runs from left to right even if the anchors don't. With anchors at columns 300 and
    // 100, its left grip must drag anchor 1.
    const int leftAnchor = m_first.x <= m_second.x ? 0 : 1;
    m_figure.grips = { { from, leftAnchor }, { to, 1 - leftAnchor } };

    const CPoint edge = StretchToEdge(from, to, m_pane);
    const auto addShifted = [&](int down) {
        const CPoint shift { 0, down };
        AddStroke(m_place.band->from + shift, m_place.band->to + shift, Pen::Solid);
        // If the band already ends at the edge, there is nothing left to extend.
        if (m_line.tool == DrawToolExtendedRegressionBand && m_place.band->to.x < edge.x)
            AddStroke(m_place.band->to + shift, edge + shift, Pen::Dotted);
    };
    addShifted(0);
    if (m_line.tool != DrawToolRegressionLine) {
        // Rows grow downwards, so the distance above is subtracted.
        addShifted(-above);
        addShifted(below);
    }
    if (m_look != LineLook::Moving)
        return;
    // While moving, the columns of both anchors show which range is being fitted.
    for (const int x : { m_first.x, m_second.x })
        m_figure.trimmings.push_back({ { x, m_pane.top }, { x, m_pane.bottom }, Pen::Solid });
}

// ---- Times

// False beyond the last bar or the pane.
bool CFigureBuilder::AddTimeLine(int bar)
{
    // A bar past the last one isn't looked up but counts as right of the pane. One left of the
    // pane draws nothing yet returns true, so callers' loops go on to later bars.
    const int x = bar <= m_place.lastBar ? m_place.xOfBar(bar) : m_pane.right + 1;
    if (x >= m_pane.left && x <= m_pane.right)
        AddStroke({ x, m_pane.top }, { x, m_pane.bottom });
    return x <= m_pane.right;
}

void CFigureBuilder::AddCycles()
{
    const int distance = std::abs(m_place.bars[1] - m_place.bars[0]);
    // With both anchors on one bar the loop below would never advance.
    if (distance == 0)
        return m_figure.grips.clear();
    for (LineFigure::Grip& grip : m_figure.grips)
        grip.at.y = m_middle.y;
    for (int bar = std::min(m_place.bars[0], m_place.bars[1]); AddTimeLine(bar); bar += distance) {
        // Only the first line with room gets the label, as the distance is the same throughout.
        if (const int x = m_place.xOfBar(bar); m_figure.labels.empty() && HasTimeLabelRoom(x))
            AddLabel(Label::Time, { x + 1, m_pane.top }, text::Format("间距:%d", distance));
    }
}

void CFigureBuilder::AddFibonacciTimes()
{
    m_figure.grips = { { { m_second.x, m_middle.y }, HitBody } };
    int step = 1, nextStep = 1;
    // Lines fall 0, 1, 2, 4, 7 and 12 bars after the anchor. The labels 1, 2, 3, 5, 8 and 13 count
    // the anchor's bar too; for the intraday period they give the distance to the next line
    // instead: 1, 1, 2, 3, 5, 8.
    for (int bar = m_place.bars[1]; AddTimeLine(bar);) {
        if (const int x = m_place.xOfBar(bar); HasTimeLabelRoom(x))
            AddLabel(Label::Time, { x + 1, m_pane.top }, std::to_string(m_line.period == IntradayLinePeriod ? step : nextStep));
        bar += step;
        step = std::exchange(nextStep, step + nextStep);
    }
}

void CFigureBuilder::AddGannTimes()
{
    // Both grips report the body, so neither anchor can be dragged apart from the other.
    m_figure.grips = { { { m_second.x, m_middle.y }, HitBody }, { { m_first.x, m_middle.y }, HitBody, false } };
    for (const int later : gannTimes)
        AddTimeLine(m_place.bars[1] + later);
}

// ---- Fans; they open to the right only

void CFigureBuilder::AddSpeedLines()
{
    if (m_first.x >= m_second.x)
        return m_figure.grips.clear();
    // The rays cross the second anchor's column at the full height, two thirds and one third of
    // it: for rows 100 and 40, at rows 40, 60 and 80.
    for (const int thirds : { 3, 2, 1 })
        AddRay(m_first, { m_second.x, m_first.y + (m_second.y - m_first.y) * thirds / 3 }, thirds == 3 ? Pen::Solid : Pen::Dotted);
}

void CFigureBuilder::AddGannFan()
{
    const CPoint step = m_second - m_first;
    if (step.x <= 0)
        return m_figure.grips.clear();
    for (const auto [time, price] : gannAngles) {
        // A step of (80, -40) puts the 8:1 ray through (80, -5) and the 1:8 ray through (10, -40),
        // counted from the first anchor.
        const CPoint through = m_first + CPoint { step.x / price, step.y / time };
        AddRay(m_first, through, time == price ? Pen::Solid : Pen::Dotted);
        // With a flat step the rays fall on one horizontal line and their labels would pile up.
        if (step.y != 0)
            AddLabel(step.y > 0 ? Label::RayDown : Label::RayUp, through, text::Format("%d:%d", time, price));
    }
    AddStroke(m_first, { std::max(m_pane.right, m_first.x), m_first.y }, Pen::Solid);
    // A flat step doesn't tell whether the fan opens up or down, so the upright side is left out.
    if (step.y != 0)
        AddRay(m_first, { m_first.x, m_second.y }, Pen::Solid);
}

// ---- Under the mouse

bool IsNear(const Stroke& stroke, CPoint at)
{
    const auto [left, right] = std::minmax(stroke.from.x, stroke.to.x);
    const auto [top, bottom] = std::minmax(stroke.from.y, stroke.to.y);
    // The box confines hits to the stroke's own stretch. Its margin is needed too: a level or
    // upright stroke has a box without height or width.
    return IsPointInside(left - reach, top - reach, right + reach, bottom + reach, at.x, at.y)
        && GetPointLineDistance(at.x, at.y, stroke.from.x, stroke.from.y, stroke.to.x, stroke.to.y) < reach;
}

bool IsNear(const LineFigure::Curve& curve, CPoint at)
{
    const std::vector<CPoint> points = WalkCurve(curve, 0.5);
    // adjacent_find serves as a search over neighbouring points: it stops at the first chord that
    // is near the mouse.
    return std::ranges::adjacent_find(points, [at](CPoint from, CPoint to) { return IsNear(Stroke { from, to }, at); }) != points.end();
}

} // namespace

LineFigure BuildLineFigure(const DrawLineRecord& line, const LinePlace& place, LineLook look)
{
    return CFigureBuilder(line, place, look).Build();
}

int LineFigure::HitTest(CPoint at) const
{
    // Grips come first, as they lie on the strokes: otherwise a press on an anchor would move the
    // whole line.
    for (const Grip& grip : grips) {
        if (std::abs(at.x - grip.at.x) < reach && std::abs(at.y - grip.at.y) < reach)
            return grip.hit;
    }
    const auto isNear = [at](const auto& piece) { return IsNear(piece, at); };
    const bool isInBox =
        !box.IsRectEmpty() && IsPointInside(box.left - reach, box.top - reach, box.right + reach, box.bottom + reach, at.x, at.y);
    return isInBox || std::ranges::any_of(strokes, isNear) || std::ranges::any_of(curves, isNear) ? HitBody : HitNothing;
}

CPoint StretchToEdge(CPoint from, CPoint through, const CRect& pane)
{
    // Where the second point lies beyond the edge, the ray ends there instead of turning back to the edge.
    if (from.x == through.x)
        return { from.x, through.y < from.y ? std::min(pane.top, through.y) : std::max(pane.bottom, through.y) };
    const int edge = through.x > from.x ? std::max(pane.right, through.x) : std::min(pane.left, through.x);
    const double across = edge - through.x;
    const double down = across * (through.y - from.y) / (through.x - from.x);
    // On a steep ray both distances shrink by the same factor, which keeps its direction while the
    // result still fits an int.
    const double part = std::abs(down) > farthest ? farthest / std::abs(down) : 1;
    return through + CPoint { static_cast<int>(across * part), static_cast<int>(down * part) };
}

std::vector<CPoint> WalkCurve(const LineFigure::Curve& curve, double error)
{
    constexpr double degree = std::numbers::pi / 180;
    constexpr int fewestSteps = 8, mostSteps = 4096;
    const double sweep = (curve.to - curve.from) * degree;
    // A chord strays from a circle by about radius * step² / 8, solved here for the step. Radius
    // 100 and error 0.5 allow 0.2 radians, so a full turn takes 32 steps. The 1 avoids a division
    // by zero.
    const double widestStep = std::sqrt(8 * error / std::max({ curve.a, curve.b, 1 }));
    const int steps = std::clamp(static_cast<int>(sweep / widestStep) + 1, fewestSteps, mostSteps);
    std::vector<CPoint> points;
    // Both ends are included, so there is one point more than there are steps.
    for (int i = 0; i <= steps; ++i) {
        const double angle = curve.from * degree + sweep * i / steps;
        // The sine is subtracted because rows grow downwards while angles turn counterclockwise.
        points.push_back({ Rounded(curve.centre.x + curve.a * std::cos(angle)), Rounded(curve.centre.y - curve.b * std::sin(angle)) });
    }
    return points;
}
