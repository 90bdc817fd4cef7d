/*
 * Draws a scroll bar and turns clicks, drags and the wheel into positions. Input ends in MoveTo,
 * which clamps, repaints and then sends the owner one message. Range and position live in
 * m_minimum, m_end and m_position; pixels are worked out anew from the client area each time, so a
 * resize needs no bookkeeping here. MeasureThumb serves both directions: GetThumb goes from
 * position to pixels, DragTo from pixels back to a position. Painting has two looks, chosen by
 * m_hasOwnColors.
 */
#include "data/controls/VrlnScrollBar.h"

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

// Runs during static initialisation, so that owners can create the bar by this class name.
static const bool registered = RegisterWindowClass<CVrlnScrollBar>("VRLN_ScrollBar");

// In pixels along the bar. The 44 in GetThumb leaves room for this length, so raise both together.
static constexpr int leastThumb = 40;
// In positions, not pixels.
static constexpr int wheelStep = 3;

// To the nearest whole pixel.
static int Round(float value) { return static_cast<int>(value + 0.5f); }

BEGIN_MESSAGE_MAP(CVrlnScrollBar, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
    ON_WM_MOUSELEAVE()
    ON_WM_CAPTURECHANGED()
    ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

void CVrlnScrollBar::SetNotify(int orientation, CWnd* window, unsigned message, LPARAM lParam)
{
    m_orientation = orientation;
    m_notify = window ? window->m_hWnd : 0;
    m_message = message;
    m_lParam = lParam;
}

// A maximum below the minimum leaves a single position, so m_end - m_minimum is at least 1 and
// MeasureThumb can divide by it. The position itself isn't touched: GetThumb keeps the thumb on
// the track, and the next SetPos or MoveTo clamps the number.
void CVrlnScrollBar::SetRange(int minimum, int maximum, bool redraw)
{
    m_minimum = minimum;
    m_end = std::max(maximum, minimum) + 1;
    if (redraw)
        Redraw();
}

// Unlike MoveTo it sends no message, so an owner may call it while handling one without starting a
// loop. The result is 1 whatever happened.
int CVrlnScrollBar::SetPos(int position, bool redraw)
{
    m_position = std::clamp(position, m_minimum, m_end - 1);
    if (redraw)
        Redraw();
    return 1;
}

void CVrlnScrollBar::SetColors(const COLORREF (&colors)[ScrollBarColors])
{
    std::copy(std::begin(colors), std::end(colors), m_colors);
    m_hasOwnColors = true;
}

// Only the third argument counts. A dark base gives most colours by lightening it, while a light
// one merely selects a fixed set. Both lists follow the order of ScrollBarColor.
void CVrlnScrollBar::SetBaseColor(COLORREF, int, COLORREF base, COLORREF)
{
    const auto lighter = [base](int amount) { return CPaintHelper::LightenColor(amount, base); };
    const COLORREF onDark[ScrollBarColors] = { lighter(60), base, lighter(85), lighter(80), base, lighter(65), lighter(35), lighter(120),
        RGB(142, 149, 162), RGB(159, 166, 176) };
    const COLORREF onLight[ScrollBarColors] = { RGB(220, 220, 220), RGB(236, 238, 243), RGB(251, 251, 254), RGB(237, 237, 239),
        RGB(190, 191, 205), RGB(180, 180, 189), RGB(148, 149, 162), RGB(240, 240, 240), RGB(142, 149, 162), RGB(255, 255, 255) };
    SetColors(IsDarkColor(base) ? onDark : onLight);
}

void ApplyTreeColors(CTreeCtrl* tree, CVrlnScrollBar* bar, COLORREF background, COLORREF text)
{
    if (tree) {
        tree->SetBkColor(background);
        tree->SetTextColor(text);
    }
    if (!bar)
        return;
    COLORREF colors[ScrollBarColors];
    // The entries of the resource are read by index, so they have to stand in the order of
    // ScrollBarColor.
    for (int i = 0; i < ScrollBarColors; ++i)
        colors[i] = CPaintHelper::GetHtmlResourceValue("IDR_COLOR", "Tree_MyScrollBar", i);
    bar->SetColors(colors);
}

// ---- Geometry, along the bar

CRect CVrlnScrollBar::Along(int from, int to) const
{
    // One pixel stays free on both sides across the bar, where PaintRaised draws its frame.
    const CRect all = GetClientRect();
    return IsHorizontal() ? CRect(from, 1, to, all.bottom - 1) : CRect(1, from, all.right - 1, to);
}

// The thumb takes the share of one position in the track, but at least leastThumb; what is left of
// the track is spread over the steps between positions. A track of 200 with 11 positions: 200 / 11
// is about 18, so the length is 40 and a step (200 - 40) / 10 = 16. A single position gives step
// 0, a track shorter than the thumb a negative one.
CVrlnScrollBar::Measure CVrlnScrollBar::MeasureThumb(int track) const
{
    const int positions = m_end - m_minimum;
    const float length = std::max(static_cast<float>(track) / static_cast<float>(positions), static_cast<float>(leastThumb));
    return { positions > 1 ? (static_cast<float>(track) - length) / static_cast<float>(positions - 1) : 0, length };
}

CRect CVrlnScrollBar::GetThumb() const
{
    const int arrow = Thickness(), length = Length();
    // Also keeps the bounds of the clamp below in order: the track is at least 43 pixels here,
    // more than the shortest thumb.
    if (m_orientation == Inert || m_end - m_minimum < 2 || length <= 2 * arrow + 44)
        return {};
    const Measure thumb = MeasureThumb(length - 2 * arrow - 2);
    const int size = Round(thumb.length);
    // With thickness 16, length 234 and 11 positions the track is 200 and a step 16, so position 5
    // lies at 5 * 16 + 17 = 97 and the thumb covers 97 to 137. The last position gives 177,
    // exactly the upper bound.
    const int from =
        std::clamp(Round(static_cast<float>(m_position - m_minimum) * thumb.step) + arrow + 1, arrow + 1, length - arrow - 1 - size);
    return Along(from, from + size);
}

// The ends are tested before the thumb and count as arrows even on a bar too short to show any.
// The track beside the thumb is Nothing, which OnLButtonDown treats like the thumb.
CVrlnScrollBar::Part CVrlnScrollBar::PartAt(CPoint at) const
{
    const int along = IsHorizontal() ? at.x : at.y, arrow = Thickness() - 2;
    if (along <= arrow + 1)
        return Back;
    if (along > Length() - arrow - 1)
        return Forward;
    return GetThumb().PtInRect(at) ? Thumb : Nothing;
}

// ---- Mouse

void CVrlnScrollBar::MoveTo(int position)
{
    const int before = m_position;
    m_position = std::clamp(position, m_minimum, m_end - 1);
    if (m_position == before)
        return;
    // The picture is up to date before the owner hears of the move. SendMessage returns only when
    // the owner is done, so nothing here uses the bar after it.
    Redraw();
    ::SendMessage(m_notify, m_message, static_cast<WPARAM>(m_position), m_lParam);
}

// The middle of the thumb to this place.
void CVrlnScrollBar::DragTo(int along)
{
    const int arrow = Thickness() - 2, length = Length();
    const Measure thumb = MeasureThumb(length - 2 * arrow - 2);
    // One position, or a track shorter than the thumb: there is nothing to drag, and the division
    // below needs a positive step.
    if (thumb.step <= 0)
        return;
    const int size = Round(thumb.length);
    const int from = std::max(arrow + 1, std::min(along - size / 2, length - arrow - 1 - size));
    // Thickness 16, length 234, 11 positions: the track is 204 here and a step 16.4. A click at
    // 117 puts the thumb's start at 97, and (97 - 15) / 16.4 gives position 5, which GetThumb
    // draws around 117 again.
    MoveTo(m_minimum + Round(static_cast<float>(from - arrow - 1) / thumb.step));
}

void CVrlnScrollBar::OnLButtonDown(unsigned, CPoint at)
{
    if (m_orientation == Inert)
        return;
    const Part part = PartAt(at);
    // An arrow moves by one position for each press and starts no drag, so OnLButtonUp has nothing
    // to end.
    if (part == Back || part == Forward)
        return MoveTo(m_position + (part == Back ? -1 : 1));
    // Set before DragTo, so that the repaint in MoveTo already shows the thumb lit. The capture
    // keeps the moves coming when the mouse leaves the bar.
    m_isDragging = true;
    SetCapture();
    DragTo(IsHorizontal() ? at.x : at.y);
}

void CVrlnScrollBar::OnMouseMove(unsigned, CPoint at)
{
    if (m_orientation == Inert)
        return;
    // During a drag m_hot stays as it was; the thumb is lit by m_isDragging instead.
    if (m_isDragging)
        return DragTo(IsHorizontal() ? at.x : at.y);
    // Leaving is asked for once per visit; OnMouseLeave clears the flag so that the next visit
    // asks again.
    if (!m_isInside) {
        m_isInside = true;
        TrackMouse();
    }
    const Part part = PartAt(at);
    if (part == m_hot)
        return;
    m_hot = part;
    Redraw();
}

void CVrlnScrollBar::OnMouseLeave()
{
    m_isInside = false;
    m_hot = Nothing;
    Redraw();
}

void CVrlnScrollBar::OnLButtonUp(unsigned, CPoint)
{
    if (!m_isDragging)
        return;
    // Cleared before the capture goes, because ReleaseCapture itself leads to OnCaptureChanged.
    m_isDragging = false;
    ReleaseCapture();
    Redraw();
}

// Another window took the mouse, such as a dialog that opened meanwhile.
void CVrlnScrollBar::OnCaptureChanged(CWnd* window)
{
    if (window != this)
        m_isDragging = false;
}

bool CVrlnScrollBar::OnMouseWheel(unsigned, short delta, CPoint)
{
    if (m_orientation == Inert || !delta)
        return false;
    // Only the sign of delta counts: a large delta in one message still moves three positions.
    MoveTo(m_position + (delta > 0 ? -wheelStep : wheelStep));
    return true;
}

// ---- Painting

void CVrlnScrollBar::OnPaint()
{
    CPaintDC dc(this);
    Paint(&dc);
}

// Paints at once instead of invalidating. Without a window it does nothing, so range, position and
// colours can be set before Create.
void CVrlnScrollBar::Redraw()
{
    if (!m_hWnd)
        return;
    CClientDC dc(this);
    Paint(&dc);
}

void CVrlnScrollBar::Paint(CDC* dc) const
{
    const CRect all = GetClientRect();
    if (m_orientation == Inert || all.IsRectEmpty())
        return;
    // Both painters have to cover the whole area, since OnEraseBkgnd erases nothing.
    CMemDC picture(dc, all);
    if (m_hasOwnColors)
        PaintRaised(&picture);
    else
        PaintQuiet(&picture);
}

// In the scheme's colours: a plain thumb on a plain track, lighter below the mouse.
void CVrlnScrollBar::PaintQuiet(CDC* dc) const
{
    const Theme& theme = GetTheme();
    const CRect all = GetClientRect();
    dc->FillSolidRect(all, theme.panel);
    CRect thumb = GetThumb();
    if (!thumb.IsRectEmpty()) {
        // The thumb already keeps one pixel from each side, hence margin - 1. At thickness 16 the
        // margin is 3, which leaves a thumb 10 pixels thick.
        const int margin = std::max(1, Thickness() / 5);
        thumb.DeflateRect(IsHorizontal() ? 0 : margin - 1, IsHorizontal() ? margin - 1 : 0);
        const bool isLit = m_isDragging || m_hot == Thumb;
        dc->FillSolidRect(thumb, isLit ? CPaintHelper::MixColors(theme.text, 35, theme.strongLine) : theme.strongLine);
    }
    if (!HasArrows())
        return;
    const int arrow = Thickness(), length = Length();
    for (const Part part : { Back, Forward }) {
        const CPoint middle = (part == Back ? Along(0, arrow) : Along(length - arrow, length)).CenterPoint();
        // Vertical heads are taken as the values right after Left and Right, so this depends on
        // the order of CPaintHelper::Direction.
        const int direction = (part == Back ? CPaintHelper::Left : CPaintHelper::Right) + (IsHorizontal() ? 0 : 1);
        CPaintHelper::DrawArrowHead(dc, middle, std::clamp(arrow / 5, 2, 4), static_cast<CPaintHelper::Direction>(direction),
            m_hot == part ? theme.text : theme.dimText);
    }
}

// In colours of the owner's: raised buttons and a thumb with a grip.
void CVrlnScrollBar::PaintRaised(CDC* dc) const
{
    const CRect all = GetClientRect();
    const CBrush frame(m_colors[ScrollFrame]);
    dc->FrameRect(all, &frame);
    CRect track = all;
    track.DeflateRect(1, 1);
    CPaintHelper::GradientFillRect(dc, track, m_colors[ScrollTrack], m_colors[ScrollTrackEnd], !IsHorizontal());
    // Arrows need less room than the thumb: at thickness 16 they appear from length 35, the thumb
    // from 77.
    if (HasArrows()) {
        const int arrow = Thickness(), length = Length();
        for (const bool isForward : { false, true }) {
            const CRect button = isForward ? Along(length - arrow - 1, length - 1) : Along(1, arrow + 1);
            PaintButton(dc, button);
            PaintChevron(dc, button, isForward);
        }
    }
    const CRect thumb = GetThumb();
    if (thumb.IsRectEmpty())
        return;
    PaintButton(dc, thumb);
    PaintGrip(dc, thumb);
}

// The ground must be painted already: the corners are lightened from the pixels found there, which
// makes the button look rounded, and the edges leave them out. The second deflation keeps a ring
// of ScrollFace, one pixel wide, around the gradient.
void CVrlnScrollBar::PaintButton(CDC* dc, const CRect& rect) const
{
    const int l = rect.left, t = rect.top, r = rect.right, b = rect.bottom;
    CRect inside = rect;
    inside.DeflateRect(1, 1);
    dc->FillSolidRect(inside, m_colors[ScrollFace]);
    for (const CPoint corner : { CPoint { l, t }, CPoint { l, b - 1 }, CPoint { r - 1, t }, CPoint { r - 1, b - 1 } })
        dc->SetPixel(corner.x, corner.y, CPaintHelper::LightenColor(50, dc->GetPixel(corner.x, corner.y)));
    g_GdiKit.FillSolidBox(dc, l + 1, t, r - 1, t + 1, m_colors[ScrollLightEdge]);
    g_GdiKit.FillSolidBox(dc, l, t + 1, l + 1, b - 1, m_colors[ScrollLightEdge]);
    g_GdiKit.FillSolidBox(dc, l + 1, b - 1, r - 1, b, m_colors[ScrollDarkEdge]);
    g_GdiKit.FillSolidBox(dc, r - 1, t + 1, r, b - 1, m_colors[ScrollDarkEdge]);
    inside.DeflateRect(1, 1);
    CPaintHelper::GradientFillRect(dc, inside, m_colors[ScrollInside], m_colors[ScrollInsideEnd], !IsHorizontal());
}

// Three strokes beside each other; the points count along the bar and across it.
void CVrlnScrollBar::PaintChevron(CDC* dc, const CRect& rect, bool isForward) const
{
    struct Point
    {
        int along, across;
    };
    static constexpr Point back[3][3] = { { { 4, 0 }, { 0, 4 }, { 5, 9 } }, { { 4, 1 }, { 1, 4 }, { 5, 8 } },
        { { 5, 1 }, { 2, 4 }, { 6, 8 } } };
    static constexpr Point forward[3][3] = { { { 1, 0 }, { 5, 4 }, { 0, 9 } }, { { 1, 1 }, { 4, 4 }, { 0, 8 } },
        { { 0, 1 }, { 3, 4 }, { -1, 8 } } };
    const int along = IsHorizontal() ? rect.Width() : rect.Height(), across = IsHorizontal() ? rect.Height() : rect.Width();
    // For a horizontal back button from 1 to 17 this gives 1 + 5 - 1 = 5. The extra pixel moves
    // each chevron towards its end of the bar.
    const int from = (IsHorizontal() ? rect.left : rect.top) + (along - 5) / 2 + (isForward ? 1 : -1);
    const int side = (IsHorizontal() ? rect.top : rect.left) + (across - 8) / 2;
    const CPen pen(PS_SOLID, 1, m_colors[ScrollArrow]);
    const CPen* before = dc->SelectObject(&pen);
    for (const auto& stroke : isForward ? forward : back) {
        CPoint points[3];
        for (int i = 0; i < 3; ++i)
            points[i] = IsHorizontal() ? CPoint { from + stroke[i].along, side + stroke[i].across }
                                       : CPoint { side + stroke[i].across, from + stroke[i].along };
        dc->Polyline(points, 3);
    }
    // The pen must be out of the device context before it is destroyed at the end of the method.
    dc->SelectObject(before);
}

// Four strokes two pixels apart, each with a shadow one pixel further both ways: 8 pixels along
// the bar and 7 across, which is what the centring subtracts. On a horizontal thumb from 97 to 137
// the strokes stand at 113, 115, 117 and 119.
void CVrlnScrollBar::PaintGrip(CDC* dc, const CRect& thumb) const
{
    const COLORREF shadow = CPaintHelper::DarkenColor(100, m_colors[ScrollGrip]);
    const int x = thumb.left + Round(static_cast<float>(thumb.Width() - (IsHorizontal() ? 8 : 7)) * 0.5f);
    const int y = thumb.top + Round(static_cast<float>(thumb.Height() - (IsHorizontal() ? 7 : 8)) * 0.5f);
    for (int i = 0; i < 8; i += 2) {
        if (IsHorizontal()) {
            dc->FillSolidRect(x + i, y, 1, 6, m_colors[ScrollGrip]);
            dc->FillSolidRect(x + i + 1, y + 1, 1, 6, shadow);
        } else {
            dc->FillSolidRect(x, y + i, 6, 1, m_colors[ScrollGrip]);
            dc->FillSolidRect(x + 1, y + i + 1, 6, 1, shadow);
        }
    }
}
