#pragma once

// The terminal's scroll bar. It tells one window each new position with one message: the position in wParam.
//
//     m_vertical.SetNotify(0, this, WM_VRLN_VSCROLL, 0);
//     m_vertical.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, rect, this, 250);
//     m_vertical.SetRange(0, rows - 1, true);

#include "platform/ui/Wnd.h"

class CTreeCtrl;

constexpr unsigned WM_VRLN_HSCROLL = 2129;
constexpr unsigned WM_VRLN_VSCROLL = 2130;

// What the ten colours of a bar are for.
enum ScrollBarColor {
    ScrollFrame,
    ScrollTrack,
    ScrollTrackEnd,
    ScrollInside,
    ScrollInsideEnd,
    ScrollLightEdge,
    ScrollDarkEdge,
    ScrollFace,
    ScrollArrow,
    ScrollGrip,
    ScrollBarColors,
};

class CVrlnScrollBar : public CWnd
{
public:
    enum Orientation { Inert = -1, Vertical = 0, Horizontal = 1 };

    void SetNotify(int orientation, CWnd* window, unsigned message, LPARAM lParam);
    void SetRange(int minimum, int maximum, bool redraw); // both are positions
    int SetPos(int position, bool redraw);                // tells nobody
    int GetPos() const { return m_position; }

    // A bar takes the colours of the current scheme unless it is given its own.
    void SetColors(const COLORREF (&colors)[ScrollBarColors]);
    void SetBaseColor(COLORREF, int, COLORREF base, COLORREF);
    void UseScheme() { m_hasOwnColors = false; }

    CRect GetThumb() const; // empty when there is none
    void Redraw();          // now

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at) { OnLButtonDown(keys, at); }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    void OnMouseLeave();
    void OnCaptureChanged(CWnd* window);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);

private:
    enum Part { Nothing, Back, Forward, Thumb };
    struct Measure
    {
        float step;   // pixels for one position
        float length; // of the thumb
    };

    bool IsHorizontal() const { return m_orientation == Horizontal; }
    int Length() const
    {
        const CRect all = GetClientRect();
        return IsHorizontal() ? all.Width() : all.Height();
    }
    int Thickness() const
    {
        const CRect all = GetClientRect();
        return IsHorizontal() ? all.Height() : all.Width();
    }
    CRect Along(int from, int to) const; // inside the frame
    Measure MeasureThumb(int track) const;
    bool HasArrows() const { return Length() > 2 * Thickness() + 2; }
    Part PartAt(CPoint at) const;
    void MoveTo(int position);
    void DragTo(int along);

    void Paint(CDC* dc) const;
    void PaintQuiet(CDC* dc) const;
    void PaintRaised(CDC* dc) const;
    void PaintButton(CDC* dc, const CRect& rect) const;
    void PaintChevron(CDC* dc, const CRect& rect, bool isForward) const;
    void PaintGrip(CDC* dc, const CRect& thumb) const;

    HWND m_notify = 0;
    unsigned m_message = 0;
    LPARAM m_lParam = 0;
    int m_orientation = Vertical;
    bool m_isDragging = false;
    int m_position = 0;
    int m_minimum = 0;
    int m_end = 1; // one more than the last position
    bool m_hasOwnColors = false;
    COLORREF m_colors[ScrollBarColors] = {};
    Part m_hot = Nothing;
    bool m_isInside = false;
};

// The colours of a tree and of the bar beside it; either may be null.
void ApplyTreeColors(CTreeCtrl* tree, CVrlnScrollBar* bar, COLORREF background, COLORREF text);
