// The look of a secure edit: that of every other edit of the program.

#include "data/controls/SafeEdit.h"
#include "platform/ui/Theme.h"

void CSafeEdit::Redraw()
{
    if (m_hWnd)
        Invalidate(false);
}

void CSafeEdit::PaintFrame(CDC* dc, const CRect& all) const
{
    if (!(m_style & SafeBorder))
        return;
    const Theme& theme = GetTheme();
    const CBrush line(!IsWindowEnabled() ? theme.line : GetFocus() == this ? theme.accent : theme.strongLine);
    dc->FrameRect(all, &line);
    for (const CPoint corner :
        { all.TopLeft(), CPoint { all.right - 1, all.top }, CPoint { all.left, all.bottom - 1 }, CPoint { all.right - 1, all.bottom - 1 } })
        dc->SetPixel(corner.x, corner.y, theme.panel);
}

void CSafeEdit::PaintText(CDC* dc) const
{
    const Theme& theme = GetTheme();
    const bool isEnabled = IsWindowEnabled();
    const CRect room = TextRect();
    std::string shown = DisplayText();
    const int height = dc->GetTextExtent("笔").cy;
    const int y = room.top + (room.Height() - height) / 2;
    const int x = PosFromChar(0);

    dc->SetTextColor(isEnabled ? theme.text : theme.disabledText);
    if (shown.empty() && !m_cue.empty()) {
        dc->SetTextColor(isEnabled ? theme.dimText : theme.disabledText);
        dc->TextOut(room.left, y, m_cue);
    }
    dc->TextOut(x, y, shown);
    int from, to;
    GetSel(&from, &to);
    if (isEnabled && from < to && GetFocus() == this) {
        const std::string_view part = std::string_view(shown).substr(static_cast<size_t>(from), static_cast<size_t>(to - from));
        dc->FillSolidRect(PosFromChar(from), y, dc->GetTextExtent(part).cx, height, theme.accent);
        dc->SetTextColor(theme.accentText);
        dc->TextOut(PosFromChar(from), y, part);
    }
    WipeString(shown);
    if (m_isCaretShown)
        dc->FillSolidRect(std::min(PosFromChar(m_caret), room.right - 1), y - 1, 1, height + 2, theme.text);
}

void CSafeEdit::OnPaint()
{
    CPaintDC window(this);
    const CRect all = GetClientRect();
    CMemDC dc(&window, all);
    const Theme& theme = GetTheme();
    dc.FillSolidRect(all, IsWindowEnabled() && !(m_style & SafeReadOnly) ? theme.window : theme.panel);
    PaintFrame(&dc, all);
    const CFont* font = dc.SelectObject(TextFont());
    dc.SetBkMode(TRANSPARENT);
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(TextRect());
    PaintText(&dc);
    dc.RestoreDC(saved);
    dc.SelectObject(font);
}
