/*
 * Gives a static text its own colours by answering the colour request that is reflected to it. The
 * setters store colour, ground or font and return the label, so that calls can be chained.
 */
#include "data/controls/ColorLabel.h"

#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CColorLabel>("CColorLabel");

BEGIN_MESSAGE_MAP(CColorLabel, CStatic)
    ON_WM_CTLCOLOR_REFLECT()
    ON_WM_SETCURSOR()
END_MESSAGE_MAP()

CColorLabel& CColorLabel::SetText(std::string_view text)
{
    SetWindowText(text);
    return *this;
}

CColorLabel& CColorLabel::SetTextColor(COLORREF color)
{
    m_ownColor = color;
    // Pointing at the label's own copy lets CtlColor treat fixed and followed colours alike.
    return FollowTextColor(&m_ownColor);
}

CColorLabel& CColorLabel::FollowTextColor(const COLORREF* color)
{
    // Only the address is kept, so the colour must live as long as the label uses it. A later
    // change shows with the next painting.
    m_textColor = color;
    Invalidate();
    return *this;
}

CColorLabel& CColorLabel::SetBkColor(COLORREF color)
{
    m_ground.CreateSolidBrush(color);
    Invalidate();
    return *this;
}

// The font that the label has, in another weight.
CColorLabel& CColorLabel::SetBold(bool isBold)
{
    LOGFONT font;
    if (const CFont* current = GetFont())
        current->GetLogFont(&font);
    font.lfWeight = isBold ? 700 : 400;
    m_font.CreateFontIndirect(font);
    SetFont(&m_font);
    return *this;
}

const CBrush* CColorLabel::CtlColor(CDC* dc, unsigned)
{
    if (m_textColor)
        dc->SetTextColor(*m_textColor);
    // A text colour alone goes with the hollow brush; null is returned only when neither colour
    // nor ground is set.
    return m_textColor || !m_ground.m_hollow ? &m_ground : nullptr;
}

bool CColorLabel::OnSetCursor(CWnd*, unsigned, unsigned)
{
    if (!m_cursor)
        return Default() != 0;
    SetCursor(m_cursor);
    return true;
}
