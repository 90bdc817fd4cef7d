#pragma once

// A static text with colours of its own; without them it looks like every other.

#include "platform/ui/Controls.h"

class CColorLabel : public CStatic
{
public:
    CColorLabel& SetText(std::string_view text);
    CColorLabel& SetTextColor(COLORREF color);
    CColorLabel& FollowTextColor(const COLORREF* color); // one of the scheme's, also after that has changed
    CColorLabel& SetBkColor(COLORREF color);
    CColorLabel& SetBold(bool isBold);
    void SetCursorId(int cursor) { m_cursor = cursor; } // 0: the usual one

    DECLARE_MESSAGE_MAP()

protected:
    const CBrush* CtlColor(CDC* dc, unsigned kind);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);

private:
    const COLORREF* m_textColor = nullptr;
    COLORREF m_ownColor = 0;
    CBrush m_ground; // hollow: what lies behind shows
    CFont m_font;
    int m_cursor = 0;
};
