/*
 * Draws a push button itself, with icon, caption, ground and frame depending on its state.
 * PreSubclassWindow makes it owner-drawn, after which DrawItem paints the ground, then the border,
 * then icon and caption over them. The setters store options that are read at the next drawing,
 * and most can ask for a repaint at once. Colours that weren't set come from the theme at each
 * drawing.
 */
#include "data/controls/HoverIconButton.h"

#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CHoverIconButton>("CHoverIconButton");

static constexpr int iconSize = 16;

void CHoverIconButton::PreSubclassWindow() { SetButtonStyle(BS_OWNERDRAW); }

// The 0 is the success code that the setters pass on; SetColor returns 3 instead for a bad index.
int CHoverIconButton::Changed(bool repaint)
{
    if (repaint)
        Invalidate();
    return 0;
}

int CHoverIconButton::SetFlat(bool isFlat, bool repaint)
{
    m_isFlat = isFlat;
    return Changed(repaint);
}

int CHoverIconButton::SetDrawOption(bool hasBorder, bool repaint)
{
    m_hasBorder = hasBorder;
    return Changed(repaint);
}

// Doesn't repaint, so the change shows with the next drawing.
void CHoverIconButton::SetTransparent(bool isTransparent) { m_isTransparent = isTransparent; }

int CHoverIconButton::SetColor(int which, COLORREF color, bool repaint)
{
    if (which < 0 || which >= Colors)
        return 3;
    m_colors[which] = color;
    return Changed(repaint);
}

int CHoverIconButton::SetDefaultColors(bool repaint)
{
    // Emptied rather than filled with theme colours, so that the button follows a later change of
    // theme.
    for (auto& color : m_colors)
        color.reset();
    return Changed(repaint);
}

int CHoverIconButton::SetIcons(int hotIcon, int normalIcon)
{
    m_hotIcon = hotIcon;
    m_normalIcon = normalIcon;
    return Changed(true);
}

// Being lit goes before all else. The colours for ground and focus count only when the button
// isn't both flat and transparent; otherwise the parent's colour is used, and without a parent
// nothing is filled.
void CHoverIconButton::OnDrawBackground(CDC* dc, const CRect& rect, bool isLit, bool isFocused)
{
    const Theme& theme = GetTheme();
    if (isLit)
        dc->FillSolidRect(rect, GetColor(HotGround, theme.faceHover));
    else if (!m_isFlat || !m_isTransparent)
        dc->FillSolidRect(rect, isFocused ? GetColor(FocusGround, theme.face) : GetColor(Ground, m_isFlat ? theme.panel : theme.face));
    else if (CWnd* parent = GetParent()) {
        // Parents have a plain ground: one pixel of it tells the colour.
        CRect place;
        // The button's corner goes from screen to parent coordinates, since the pixel is read from
        // the parent's device context.
        GetWindowRect(&place);
        parent->ScreenToClient(&place);
        CClientDC behind(parent);
        if (const COLORREF ground = behind.GetPixel(place.left, place.top); ground != CLR_INVALID)
            dc->FillSolidRect(rect, ground);
    }
}

void CHoverIconButton::OnDrawBorder(CDC* dc, const CRect& rect, bool isLit, bool isFocused, bool isPressed)
{
    const Theme& theme = GetTheme();
    const bool isShown = isFocused || !m_isFlat || (m_hasBorder && (isLit || isPressed));
    const CBrush line(isFocused ? theme.accent : theme.strongLine);
    if (isShown)
        dc->FrameRect(rect, &line);
}

void CHoverIconButton::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    const bool isPressed = item->itemState & ODS_SELECTED, isDisabled = item->itemState & ODS_DISABLED,
               isFocused = item->itemState & ODS_FOCUS;
    // The mouse above lights only the flat kind, pressing lights both, and a disabled button is
    // never lit.
    const bool isLit = !isDisabled && (isPressed || (m_isFlat && item->itemState & ODS_HOTLIGHT));
    CDC* dc = item->dc;
    OnDrawBackground(dc, item->rcItem, isLit, isFocused);
    OnDrawBorder(dc, item->rcItem, isLit, isFocused, isPressed);

    const std::string caption = GetWindowText();
    dc->SetTextColor(isDisabled ? theme.disabledText : GetColor(isLit ? HotText : Text, theme.text));
    CRect text = item->rcItem;
    if (isPressed)
        text.OffsetRect(1, 1);
    // The normal icon serves only the unlit state; when it is 0, the hot icon serves both. If that
    // is 0 too, the caption gets the whole width.
    if (const int icon = !isLit && m_normalIcon ? m_normalIcon : m_hotIcon) {
        // Beside a caption the icon covers pixels 3 to 18 and the text's room begins at 19. Alone
        // in a button 40 wide it starts at 12.
        const int x = caption.empty() ? text.left + (text.Width() - iconSize) / 2 : text.left + 3;
        dc->DrawIcon(x, text.top + (text.Height() - iconSize) / 2, icon, iconSize);
        text.left += caption.empty() ? 0 : iconSize + 3;
    }
    // A caption that doesn't fit leaves the icon alone.
    const CFont* before = GetFont() ? dc->SelectObject(GetFont()) : nullptr;
    if (dc->GetTextExtent(caption).cx <= text.Width())
        dc->DrawText(caption, text, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    if (before)
        dc->SelectObject(before);
}
