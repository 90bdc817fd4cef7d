/*
 * Paints a stored text into its owner's DC and puts back what it changed there. Only a new text
 * asks for a repaint; other setters just store their value for the next paint.
 */
#include "data/controls/DrawnLabel.h"

void CDrawnLabel::SetText(std::string_view text)
{
    // The text is stored first, so that the paint asked for here finds it.
    m_text = text;
    if (CWnd* owner = CWnd::FromHandle(m_owner))
        owner->InvalidateRect(&m_rect);
}

// Font and background mode are the caller's; only the text colour is the label's own.
void CDrawnLabel::Draw(CDC* dc, unsigned format) const
{
    const COLORREF before = dc->SetTextColor(m_color);
    dc->DrawText(m_text, m_rect, format);
    dc->SetTextColor(before);
}

void CDrawnLabel::DrawWithFont(CDC* dc, unsigned format, COLORREF color, int height, std::string_view face, bool isUnderlined) const
{
    if (!m_isVisible)
        return;
    CFont font;
    font.CreateFont(height, 400, face, false, isUnderlined);
    const CFont* fontBefore = dc->SelectObject(&font);
    const COLORREF colorBefore = dc->SetTextColor(color);
    const int modeBefore = dc->SetBkMode(TRANSPARENT);
    dc->DrawText(m_text, m_rect, format);
    dc->SetBkMode(modeBefore);
    dc->SetTextColor(colorBefore);
    // The local font must be out of the DC before it is destroyed.
    dc->SelectObject(fontBefore);
}
