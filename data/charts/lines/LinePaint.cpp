// From the figure of a drawn line to pixels.

#include "data/charts/ChartLayer.h"
#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/controls/GdiKit.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

namespace
{

using Label = LineFigure::Label;

// Pixels. It is both the height of the label font and the lift of a level's label above its point,
// so changing it moves those labels, too. Notes of an unknown size fall back to it.
constexpr int labelHeight = 14;
constexpr int handleReach = 3;
// Shared by DrawNote and MeasureNote: both must lay the text out alike, or the measured box would
// not fit what is painted. DT_NOPREFIX shows an ampersand as it stands, and DT_NOCLIP lets letters
// hang out of the box.
constexpr std::uint32_t noteFormat = DT_NOPREFIX | DT_NOCLIP;
enum MarkIcon { UpIcon = 475, DownIcon = 476, SelectedUpIcon = 480, SelectedDownIcon = 481 };

CFont MakeFont(int height)
{
    constexpr int normal = 400;
    CFont font;
    font.CreateFont(height, normal, "Arial");
    return font;
}

// A size within the limits becomes a negative height, so 12 would give -18; one outside them gives
// -14. Painting and measuring both take their font from here and thereby agree on the note's
// extent.
CFont MakeNoteFont(const DrawLineRecord& note)
{
    constexpr int sizeToPixels = 6;
    const bool isKnown = note.fontSize >= SmallestNoteSize && note.fontSize <= LargestNoteSize;
    return MakeFont(isKnown ? -(note.fontSize + sizeToPixels) : -labelHeight);
}

// Text tools keep their colour and its flag apart from those of strokes, and the two go through
// different conversions. Without a colour of its own, the line follows the scheme and changes with
// it.
COLORREF GetLineColor(const DrawLineRecord& line)
{
    if (IsTextTool(line.tool))
        return line.hasOwnTextColor ? GetNoteColor(line.textColor) : g_scheme[SchemeText];
    return line.line.hasOwnStyle ? GetStrokeColor(line.line.color) : g_scheme[SchemeDrawing];
}

class CLinePainter
{
public:
    CLinePainter(CDC* dc, const DrawLineRecord& line, const CRect& pane, LineLook look, CChartLayer* layer)
        : m_dc(dc), m_line(line), m_pane(pane), m_look(look), m_layer(layer)
    {}
    void Paint(const LineFigure& figure);

private:
    void DrawStroke(const LineFigure::Stroke& stroke);
    void DrawCurve(const LineFigure::Curve& curve);
    void DrawLabels(const std::vector<Label>& labels);
    std::optional<CRect> PlaceLabel(const Label& label) const;
    void DrawNote(const CRect& box);
    void DrawMark(const CRect& box);
    void DrawHandle(CPoint at);
    void Cover(const CRect& rect);

    CDC* m_dc;
    const DrawLineRecord& m_line;
    const CRect m_pane;
    const LineLook m_look;
    // May be null; then the line is painted without noting which pixels it covers.
    CChartLayer* m_layer;
    CPen m_pen;
};

// What comes later lies over what came before, so the handles are painted last. The pen must be
// ready first, as strokes, curves and labels all take their colour from it.
void CLinePainter::Paint(const LineFigure& figure)
{
    constexpr int leftColor = SchemeOutput1 + 4;
    m_pen.m_color = m_look == LineLook::Left ? g_scheme[leftColor] : GetLineColor(m_line);
    // A line without a style of its own keeps the style and width of a freshly made pen; only the
    // colour is set.
    if (m_line.line.hasOwnStyle && !IsTextTool(m_line.tool)) {
        const bool isThin = figure.isThin || m_look == LineLook::Moving || m_look == LineLook::Left;
        // Style and width come from the record and are forced into range, so an odd stored value
        // still gives a usable pen.
        m_pen.m_style = std::clamp(int { m_line.line.style }, 0, PenStyles - 1);
        m_pen.m_width = isThin ? 1 : std::clamp(int { m_line.line.width }, 1, PenWidths - 1);
    }
    // RestoreDC undoes the clipping, background mode and text colour together, so the caller's DC
    // comes back as it was.
    const int saved = m_dc->SaveDC();
    m_dc->IntersectClipRect(m_pane);
    m_dc->SetBkMode(TRANSPARENT);
    m_dc->SetTextColor(m_pen.m_color);
    for (const LineFigure::Stroke& stroke : figure.strokes)
        DrawStroke(stroke);
    for (const LineFigure::Stroke& stroke : figure.trimmings)
        DrawStroke(stroke);
    for (const LineFigure::Curve& curve : figure.curves)
        DrawCurve(curve);
    // DrawLabels looks at the first label to choose the font, so it must not be called with none.
    if (!figure.labels.empty())
        DrawLabels(figure.labels);
    if (!figure.box.IsRectEmpty())
        IsTextTool(m_line.tool) ? DrawNote(figure.box) : DrawMark(figure.box);
    for (const LineFigure::Grip& grip : figure.grips) {
        if (m_look == LineLook::Selected && grip.hasHandle)
            DrawHandle(grip.at);
    }
    m_dc->RestoreDC(saved);
}

void CLinePainter::Cover(const CRect& rect)
{
    if (m_layer)
        m_layer->Cover(rect);
}

// SchemePen takes the scheme's colour, except in the look Left, where the whole figure keeps the
// one faded-out pen colour. The width is that of m_pen for every kind of stroke.
void CLinePainter::DrawStroke(const LineFigure::Stroke& stroke)
{
    const auto [from, to, pen] = stroke;
    const int style = pen == LineFigure::OwnPen ? m_pen.m_style : pen == LineFigure::Dotted ? PS_DOT : PS_SOLID;
    const COLORREF color = pen == LineFigure::SchemePen && m_look != LineLook::Left ? g_scheme[SchemeDrawing] : m_pen.m_color;
    const bool isSeen = g_GdiKit.DrawClippedLine(
        m_dc, from.x, from.y, to.x, to.y, m_pane.left, m_pane.top, m_pane.right, m_pane.bottom, color, R2_COPYPEN, style, m_pen.m_width);
    // A line from (10, 5) to (10, 90) is upright and needs no slack; one to (12, 90) gets 2
    // pixels.
    if (isSeen && m_layer)
        m_layer->CoverLine(from, to, from.x == to.x || from.y == to.y ? 0 : 2); // the ends of a clipped line are rounded
}

void CLinePainter::DrawCurve(const LineFigure::Curve& curve)
{
    constexpr int largestArc = 4000; // beyond it a curve is nearly straight, and most of it far away
    constexpr int coverError = 2;
    if (std::max(curve.a, curve.b) > largestArc) {
        // The large curve becomes short strokes that leave it by half a pixel at most. DrawStroke
        // clips them and notes their cover, so nothing remains to be done here.
        const std::vector<CPoint> points = WalkCurve(curve, 0.5);
        for (size_t i = 1; i < points.size(); ++i)
            DrawStroke({ points[i - 1], points[i] });
        return;
    }
    // Coarse points will do: GDI draws the arc itself, and they serve only for its two ends and
    // for the cover.
    const std::vector<CPoint> points = WalkCurve(curve, coverError);
    const CPen* before = m_dc->SelectObject(&m_pen);
    const auto [x, y] = curve.centre;
    // GDI leaves out the right and bottom edge of the box, hence the 1: a centre at 100 with a
    // half-axis of 10 gives 90 to 111.
    m_dc->Arc({ x - curve.a, y - curve.b, x + curve.a + 1, y + curve.b + 1 }, points.front(), points.back());
    m_dc->SelectObject(before);
    // The slack is 4: the 2 pixels by which these chords may leave the curve, and 2 more for its
    // stroke.
    for (size_t i = 1; m_layer && i < points.size(); ++i)
        m_layer->CoverLine(points[i - 1], points[i], coverError + 2);
}

// Measures with the font that is selected in the DC, so DrawLabels has to select it first. An
// empty result means that the label is not shown.
std::optional<CRect> CLinePainter::PlaceLabel(const Label& label) const
{
    constexpr int gap = 2, measureGap = 5;
    constexpr int levelsShare = 3; // of the width at most: in a small chart the figures of all levels would hide the prices
    const CSize size = m_dc->GetTextExtent(label.text);
    const auto [x, y] = label.at;
    switch (label.kind) {
    case Label::Level:
        // In a pane 300 pixels wide a label of 100 still shows, while one of 101 is left out.
        return size.cx * levelsShare > m_pane.Width() ? std::nullopt : std::optional(CRect({ x + gap, y - labelHeight }, size));
    case Label::Time: return CRect(label.at, size);
    case Label::Measure: {
        const int left = x - size.cx - measureGap - gap;
        // The label goes to the left only if it overruns the right side and has room on the left.
        // With the pane ending at 400, a point at 380 and a text of 50, the right end would be
        // 435, so it starts at 323 instead.
        const bool isLeft = x + measureGap + size.cx > m_pane.right && left >= m_pane.left;
        // The top is applied last, so in a pane lower than the text the label's beginning stays
        // visible.
        return CRect(
            { isLeft ? left : x + measureGap, std::max(std::min(y - labelHeight / 2, m_pane.bottom - size.cy), m_pane.top) }, size);
    }
    default: break;
    }
    // Price, RayUp and RayDown arrive here. The comparisons below are strict: a label that touches
    // the pane's edge is dropped.
    const CRect rect({ x, label.kind == Label::RayUp ? y : y - size.cy - gap }, size);
    const bool isInside = rect.left > m_pane.left && rect.right < m_pane.right && rect.top > m_pane.top && rect.bottom < m_pane.bottom;
    return isInside ? std::optional(rect) : std::nullopt;
}

// One that would run into another is left out.
void CLinePainter::DrawLabels(const std::vector<Label>& labels)
{
    constexpr int air = 2; // above and below the figures
    const CFont labelFont = MakeFont(labelHeight);
    // The first label decides the font for all, so a figure should not mix Time with other kinds.
    const CFont* before = labels.front().kind == Label::Time ? g_GdiKit.SelectFont(m_dc, ChartFont) : m_dc->SelectObject(&labelFont);
    std::vector<CRect> taken;
    // Earlier labels win the space, which makes their order in the figure their precedence.
    for (const Label& label : labels) {
        const std::optional<CRect> rect = PlaceLabel(label);
        if (!rect || std::ranges::any_of(taken, [&rect](const CRect& other) { return CRect().IntersectRect(*rect, other); }))
            continue;
        // Wider than the text but less high, because the figures do not fill their line. A text 14
        // high at 100 takes 102 to 112, so another may start at 112 although the two rectangles
        // overlap.
        taken.emplace_back(rect->left - air, rect->top + air, rect->right + air, rect->bottom - air);
        Cover({ rect->left - air, rect->top - air, rect->right + air, rect->bottom + air });
        if (label.kind == Label::Measure)
            m_dc->FillSolidRect(*rect, g_scheme[SchemeBackground]);
        m_dc->TextOut(rect->left, rect->top, label.text);
    }
    m_dc->SelectObject(before);
}

void CLinePainter::DrawNote(const CRect& box)
{
    constexpr int overhang = 8; // of slanting and accented letters
    CRect rect = box;
    rect.OffsetRect(-1, -1);
    Cover({ rect.left - overhang, rect.top - overhang, rect.right + overhang, rect.bottom + overhang });
    // The frame is filled, so it has to come before the text.
    if (m_look == LineLook::Selected) {
        const CRect frame(rect.left - 2, rect.top - 1, rect.right + 2, rect.bottom + 1);
        m_dc->FillSolidRect(frame, g_scheme[SchemeHighlight]);
        g_GdiKit.FrameRectWithPen(m_dc, frame, g_scheme[SchemeGridSelection]);
    }
    const CFont font = MakeNoteFont(m_line);
    const CFont* before = m_dc->SelectObject(&font);
    m_dc->DrawText(text::Field(m_line.text), rect, noteFormat);
    m_dc->SelectObject(before);
}

void CLinePainter::DrawMark(const CRect& box)
{
    const bool isUp = m_line.tool == DrawToolUpMark;
    // The look Left paints no icon at all; Selected and Moving share the highlighted one.
    Cover(box);
    if (m_look == LineLook::Plain)
        m_dc->DrawIcon(box.left, box.top, isUp ? UpIcon : DownIcon);
    else if (m_look != LineLook::Left)
        m_dc->DrawIcon(box.left, box.top, isUp ? SelectedUpIcon : SelectedDownIcon);
}

void CLinePainter::DrawHandle(CPoint at)
{
    if (m_pane.PtInRect(at))
        g_GdiKit.FillBox(m_dc, at.x - handleReach, at.y - handleReach, at.x + handleReach, at.y + handleReach + 1, LevelBrush);
}

} // namespace

void CDrawLineStore::Draw(CDC* dc, const DrawLineRecord& line, const LinePlace& place, LineLook look, CChartLayer* layer)
{
    CLinePainter(dc, line, place.pane, look, layer).Paint(BuildLineFigure(line, place, look));
}

// The figure is built with the plain look, so what can be hit does not depend on how the line is
// painted at the moment. Outside the pane nothing is hit, even where the figure runs on.
int CDrawLineStore::HitTest(const DrawLineRecord& line, const LinePlace& place, CPoint at)
{
    return place.pane.PtInRect(at) ? BuildLineFigure(line, place, LineLook::Plain).HitTest(at) : HitNothing;
}

// Keeps the text's extent in the record. The position must be that of an existing record, and the
// measure holds only as long as the note's text and size stay the same.
void CDrawLineStore::MeasureNote(CDC* dc, int position)
{
    DrawLineRecord& note = m_records[static_cast<size_t>(position)];
    const CFont font = MakeNoteFont(note);
    const CFont* before = dc->SelectObject(&font);
    CRect rect;
    dc->DrawText(text::Field(note.text), &rect, noteFormat | DT_CALCRECT);
    dc->SelectObject(before);
    note.textWidth = rect.Width();
    note.textHeight = rect.Height();
}
