#pragma once

// Two windows with a bar between them that can be dragged; one of them can have all the room for itself.

#include "platform/ui/Wnd.h"

class CStaticSplitterWnd : public CWnd
{
public:
    bool CreateVertical(CWnd* parent, std::uint32_t style = WS_CHILD | WS_VISIBLE, int id = 0xE900);  // the panes lie side by side
    bool CreateHorizonal(CWnd* parent, std::uint32_t style = WS_CHILD | WS_VISIBLE, int id = 0xE900); // one above the other

    // The window becomes the splitter's child. The first pane keeps its size when the splitter grows.
    void SetSplitterPane(int index, CWnd* window, bool repaint = true);

    void SetSplitterPos(int position, bool repaint = true); // where the bar begins
    int GetSplitterPos() const { return m_position; }
    void SetMinimum(int first, int second)
    {
        m_least[0] = first;
        m_least[1] = second;
    }

    void SetSinglePaneMode(int index); // only that pane; -1: both

    static constexpr int BarWidth = 4;

protected:
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    DECLARE_MESSAGE_MAP()

private:
    bool Create(CWnd* parent, std::uint32_t style, int id, bool isVertical);
    int Length() const;
    int Clamped(int position) const;
    CRect BarRect() const;
    void Layout();

    bool m_isVertical = true;
    int m_position = 0;
    int m_single = -1;
    int m_least[2] = { 0, 0 };
    HWND m_panes[2] = { 0, 0 };
    int m_grip = -1; // where the mouse holds the bar
};
