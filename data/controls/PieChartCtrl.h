#pragma once

// A pie of coloured slices, given in degrees, with a title and a legend. Dragging sideways turns it.
//
// A template names its class. A static control in its place would stay empty: that paints itself and lets the mouse through.
//
//     CONTROL "", 572, "PIE_CHART_CTRL", 0, 8, 8, 160, 120

#include "platform/ui/Wnd.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CPieChartCtrl : public CWnd
{
public:
    int AddSlice(COLORREF color, COLORREF textColor, int degrees, std::string_view label);
    void RemoveAll();
    void SetTitle(std::string_view title);
    void SetSelected(int slice); // pulled out of the pie; a negative number changes nothing
    void SetBkColor(COLORREF color) { m_ground = color; }
    void SetDiscColor(COLORREF color) { m_disc = color; } // where no slice lies

    static int NormalizeAngle(int degrees);

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(unsigned kind, int width, int height);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);

private:
    struct Slice
    {
        COLORREF color;
        COLORREF textColor;
        int degrees;
        std::string label;
    };
    void Layout();
    int LegendWidth() const;
    CRect GetSliceRect(size_t slice, int middle) const;
    void PaintSlice(CDC* dc, const CRect& rect, const Slice& slice, int from) const;
    void PaintEdges(CDC* dc, const CRect& rect, int from, int degrees, COLORREF color) const;
    void PaintLegend(CDC* dc) const;

    std::vector<Slice> m_slices;
    std::string m_title;
    int m_startAngle = 0; // clockwise from the top
    int m_selected = -1;
    CRect m_pie;
    std::optional<COLORREF> m_ground, m_disc; // none: the scheme's
    bool m_isDragging = false;
    int m_dragX = 0;
};
