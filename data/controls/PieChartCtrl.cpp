/*
 * A control that paints its slices one after the other, clockwise from a start angle, over a disc
 * that stays visible where they don't fill the circle. Adding a slice, setting the title or
 * resizing makes Layout compute m_pie anew, and painting only reads it. Dragging changes the start
 * angle alone and asks for a repaint. OnPaint draws ground, disc, slices with their edges, legend
 * and title in that order, since later parts lie over earlier ones. Angles are degrees from the
 * top, and PointAt turns them into coordinates.
 */
#include "data/controls/PieChartCtrl.h"

#include "data/controls/GdiKit.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

#include <cmath>
#include <utility>

// The initialiser registers the class at program start, so that a dialog template can name it.
static const bool registered = RegisterWindowClass<CPieChartCtrl>("PIE_CHART_CTRL");

static constexpr int leastLabelled = 26; // degrees that have room for their share
static constexpr int pulledOut = 7;      // of the pie's width in half radii: some 3.5 pixels

BEGIN_MESSAGE_MAP(CPieChartCtrl, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_SIZE()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
    ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace
{

// Share 0 is the centre and 1 the rim. Sine goes to x and the negated cosine to y because y grows
// downwards: 0 degrees is the top, 90 the right. The height alone gives the radius, which relies
// on Layout keeping the pie square.
CPointF PointAt(const CRect& pie, double degrees, double share)
{
    const double angle = degrees * M_PI / 180, radius = pie.Height() / 2.0 * share;
    return { static_cast<float>((pie.left + pie.right) / 2.0 + radius * std::sin(angle)),
        static_cast<float>((pie.top + pie.bottom) / 2.0 - radius * std::cos(angle)) };
}

CPoint Pixel(CPointF at) { return { static_cast<int>(at.x), static_cast<int>(at.y) }; }

} // namespace

// The remainder of a negative number is negative in C++, hence the added turn: -30 becomes 330,
// and 360 becomes 0.
int CPieChartCtrl::NormalizeAngle(int degrees) { return (degrees % 360 + 360) % 360; }

int CPieChartCtrl::AddSlice(COLORREF color, COLORREF textColor, int degrees, std::string_view label)
{
    m_slices.push_back({ color, textColor, degrees, std::string(label) });
    // A new label can widen the legend and so push the pie to the left.
    Layout();
    Invalidate(false);
    return 1;
}

// The selection is an index into the slices and goes with them. Neither layout nor repaint happens
// here; the next AddSlice or SetTitle brings both.
void CPieChartCtrl::RemoveAll()
{
    m_slices.clear();
    m_selected = -1;
}

void CPieChartCtrl::SetTitle(std::string_view title)
{
    m_title = title;
    Layout();
    Invalidate(false);
}

void CPieChartCtrl::SetSelected(int slice)
{
    if (slice < 0)
        return;
    // Not checked against the number of slices: an index without a slice matches none in
    // GetSliceRect, and nothing is pulled out.
    m_selected = slice;
    Invalidate(false);
}

// ---- Geometry

int CPieChartCtrl::LegendWidth() const
{
    CDC measuring;
    int widest = 0;
    // The extra 24 pixels hold the coloured square and its gaps; without labels the legend takes
    // no width.
    for (const Slice& slice : m_slices)
        if (!slice.label.empty())
            widest = std::max(widest, measuring.GetTextExtent(slice.label).cx + 24);
    return widest;
}

// The largest square below the title, in the middle; further left where the legend would lie over it.
void CPieChartCtrl::Layout()
{
    CRect room = GetClientRect();
    if (!m_title.empty())
        room.top += 2 * CDC().GetTextExtent(m_title).cy;
    const int side = std::min(room.Width(), room.Height());
    const int middle = (room.Width() - side) / 2;
    // In a room 300 wide and 200 high with a legend of 80, the middle would be 50, but 300 - 80 -
    // 200 leaves 20, so the pie starts at 20. A legend of 150 leaves less than nothing: the pie
    // stays at the left border and the legend overlaps it.
    const int left = room.left + std::max(0, std::min(middle, room.Width() - LegendWidth() - side));
    m_pie = { left, room.bottom - side, left + side, room.bottom };
    // The free 3 pixels take up the shift of a selected slice. In a tiny window the width drops
    // below zero, which the painting code tests for.
    m_pie.DeflateRect(3, 3);
}

CRect CPieChartCtrl::GetSliceRect(size_t slice, int middle) const
{
    CRect rect = m_pie;
    if (static_cast<int>(slice) != m_selected || m_pie.Width() <= 0)
        return rect;
    const CPointF out = PointAt(m_pie, middle, 1);
    const CPoint center = m_pie.CenterPoint();
    // The offset of the rim point from the centre is scaled down to a few pixels. For a pie 100
    // wide and a slice whose middle is at 90 degrees, that is 50 * 7 / 100 = 3 to the right.
    rect.OffsetRect(static_cast<int>(out.x - static_cast<float>(center.x)) * pulledOut / m_pie.Width(),
        static_cast<int>(out.y - static_cast<float>(center.y)) * pulledOut / m_pie.Width());
    return rect;
}

// ---- Mouse

void CPieChartCtrl::OnSize(unsigned, int, int)
{
    Default();
    Layout();
}

void CPieChartCtrl::OnLButtonDown(unsigned, CPoint at)
{
    // Capture keeps the moves and the button's release coming when the pointer leaves the window.
    SetCapture();
    m_isDragging = true;
    m_dragX = at.x;
}

void CPieChartCtrl::OnMouseMove(unsigned, CPoint at)
{
    if (!m_isDragging)
        return;
    // One pixel turns the pie by one degree. The exchange stores the new position and yields the
    // last one, so only the step since the previous move counts: from 350, 15 pixels to the right
    // lead to 5.
    m_startAngle = NormalizeAngle(m_startAngle + at.x - std::exchange(m_dragX, at.x));
    Invalidate(false);
}

void CPieChartCtrl::OnLButtonUp(unsigned, CPoint)
{
    if (m_isDragging)
        ReleaseCapture();
    m_isDragging = false;
}

bool CPieChartCtrl::OnSetCursor(CWnd*, unsigned, unsigned)
{
    SetCursor(IDC_SIZEWE);
    return true;
}

// ---- Painting

void CPieChartCtrl::OnPaint()
{
    CPaintDC window(this);
    const CRect all = GetClientRect();
    CMemDC dc(&window, all);
    const Theme& theme = GetTheme();
    const COLORREF ground = m_ground.value_or(theme.panel);
    // OnEraseBkgnd erases nothing, so this fill is what removes the previous picture.
    dc.FillSolidRect(all, ground);
    dc.SetBkMode(TRANSPARENT);
    const CFont* font = g_GdiKit.SelectFont(&dc, SmallFont);
    if (m_pie.Width() > 0) {
        const CPen none(PS_NULL, 1, 0);
        const CBrush disc(m_disc.value_or(theme.line));
        const CPen* pen = dc.SelectObject(&none);
        const CBrush* brush = dc.SelectObject(&disc);
        dc.Ellipse(m_pie);
        dc.SelectObject(brush);
        dc.SelectObject(pen);
        PaintEdges(&dc, m_pie, 0, 360, ground);
    }
    // May run past 360, which sine and cosine don't mind: from 350, a slice of 90 ends at 440.
    int from = m_startAngle;
    for (size_t i = 0; i < m_slices.size() && m_pie.Width() > 0; ++i) {
        const CRect rect = GetSliceRect(i, from + m_slices[i].degrees / 2);
        PaintSlice(&dc, rect, m_slices[i], from);
        PaintEdges(&dc, rect, from, m_slices[i].degrees, ground);
        from += m_slices[i].degrees;
    }
    PaintLegend(&dc);
    dc.SetTextColor(theme.text);
    dc.DrawText(m_title, CRect(1, 1, all.right - LegendWidth(), all.bottom), DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    g_GdiKit.RestoreFont(&dc, font);
}

void CPieChartCtrl::PaintSlice(CDC* dc, const CRect& rect, const Slice& slice, int from) const
{
    const CPoint start = Pixel(PointAt(rect, from, 1)), end = Pixel(PointAt(rect, from + slice.degrees, 1));
    const CPen none(PS_NULL, 1, 0);
    const CBrush fill(slice.color);
    const CPen* pen = dc->SelectObject(&none);
    const CBrush* brush = dc->SelectObject(&fill);
    if (slice.degrees >= 360)
        dc->Ellipse(rect);
    else if (start != end)
        dc->Pie(rect, end, start); // counter-clockwise, back to where it starts
    dc->SelectObject(brush);
    dc->SelectObject(pen);
    if (slice.degrees < leastLabelled)
        return;
    // The share stands at 0.6 of the radius, or in the centre when one slice fills the circle; 90
    // degrees read "25%".
    const CPoint middle = Pixel(PointAt(rect, from + slice.degrees / 2.0, slice.degrees < 360 ? 0.6 : 0));
    g_GdiKit.DrawTextFormatted(dc, middle.x - 30, middle.y - 10, middle.x + 30, middle.y + 10, slice.textColor,
        DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%.0f%%", slice.degrees * 100 / 360.0);
}

// Smooth lines in the ground's colour part the slices and round the edge of the pie.
void CPieChartCtrl::PaintEdges(CDC* dc, const CRect& rect, int from, int degrees, COLORREF color) const
{
    // A part of the circle is outlined from the centre along the rim and back, a full one along
    // the rim only. The rim is sampled every 3 degrees and its exact end added: 10 degrees give 0,
    // 3, 6, 9 and 10.
    std::vector<CPointF> line;
    if (degrees < 360)
        line.push_back(PointAt(rect, from, 0));
    for (int angle = 0; angle < degrees; angle += 3)
        line.push_back(PointAt(rect, from + angle, 1));
    line.push_back(PointAt(rect, from + degrees, 1));
    if (degrees < 360)
        line.push_back(line.front());
    const CPen pen(PS_SOLID, 2, color);
    const CPen* before = dc->SelectObject(&pen);
    dc->Curve(line);
    dc->SelectObject(before);
}

void CPieChartCtrl::PaintLegend(CDC* dc) const
{
    const CRect all = GetClientRect();
    int y = all.top + 1;
    for (const Slice& slice : m_slices) {
        if (slice.label.empty())
            continue;
        const int height = dc->GetTextExtent(slice.label).cy + 4;
        // With a text 14 high the row is 18: the square is 13 wide and starts 15 from the right
        // border, and the text ends 20 from it.
        dc->FillSolidRect(all.right - height + 3, y + 2, height - 5, height - 5, slice.color);
        // The label goes in as an argument, so a percent sign in it is not read as a format.
        g_GdiKit.DrawTextFormatted(dc, all.left, y, all.right - height - 2, y + height, GetTheme().text,
            DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX, "%s", slice.label.c_str());
        y += height;
    }
}
