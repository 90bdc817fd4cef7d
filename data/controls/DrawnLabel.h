#pragma once

// A text that a window paints itself, with a place, a colour and a switch to hide it.

#include "platform/ui/Wnd.h"

#include <string>
#include <string_view>

class CDrawnLabel
{
public:
    void SetOwner(CWnd* window) { m_owner = window ? window->m_hWnd : 0; }
    void SetRect(int left, int top, int right, int bottom) { m_rect = { left, top, right, bottom }; }
    void GetRect(CRect* rect) const { *rect = m_isVisible ? m_rect : CRect(); }
    void SetText(std::string_view text); // repaints its place in the owner
    const std::string& GetText() const { return m_text; }
    void SetTextColor(COLORREF color) { m_color = color; }
    void SetVisible(bool isVisible) { m_isVisible = isVisible; }

    void Draw(CDC* dc, unsigned format) const; // also while the label is hidden
    void DrawWithFont(CDC* dc, unsigned format, COLORREF color, int height, std::string_view face, bool isUnderlined) const;

private:
    CRect m_rect;
    std::string m_text;
    COLORREF m_color = 0;
    HWND m_owner = 0;
    bool m_isVisible = true;
};
