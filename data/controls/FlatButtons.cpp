/*
 * Draws small buttons entirely from the state that Windows passes with each DRAWITEMSTRUCT and
 * from the members of the button. The base class makes a button owner-drawn when its window is
 * attached, so that painting arrives in DrawItem. Each DrawItem fills the ground, frames it and
 * then adds a text, an icon or a colour, with the theme read anew at every paint. Most setters
 * store a value and invalidate, so the next paint shows it.
 */
#include "data/controls/FlatButtons.h"

#include "data/controls/PaintHelper.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

#include <utility>

// Runs during static initialisation; && stops at the first class that fails to register.
static const bool registered = RegisterWindowClass<CColorTextButton>("CColorTextButton")
    && RegisterWindowClass<CIconPushButton>("CIconPushButton") && RegisterWindowClass<CMyButton>("CMyButton")
    && RegisterWindowClass<CColorPushButton>("CColorPushButton");

namespace
{

// The item's flags as plain booleans. A disabled button never counts as hot, so the painters need
// not test for that.
struct ButtonState
{
    explicit ButtonState(const DRAWITEMSTRUCT& item)
        : isPressed(item.itemState & ODS_SELECTED), isDisabled(item.itemState & ODS_DISABLED), isFocused(item.itemState & ODS_FOCUS),
          isHot(item.itemState & ODS_HOTLIGHT && !(item.itemState & ODS_DISABLED))
    {}
    bool isPressed, isDisabled, isFocused, isHot;
};

void Frame(CDC* dc, const CRect& rect, COLORREF color)
{
    const CBrush line(color);
    dc->FrameRect(rect, &line);
}

// Centres the icon and moves it one pixel right and down while pressed: 16 pixels in a button 24
// wide start at 4, or at 5 when pressed. An icon number of 0 draws nothing.
void Icon(CDC* dc, const CRect& rect, int icon, int size, const ButtonState& state)
{
    const Theme& theme = GetTheme();
    dc->SetTextColor(state.isDisabled ? theme.disabledText : state.isHot ? theme.text : theme.dimText);
    const int nudge = state.isPressed ? 1 : 0;
    if (icon)
        dc->DrawIcon(rect.left + (rect.Width() - size) / 2 + nudge, rect.top + (rect.Height() - size) / 2 + nudge, icon, size);
}

} // namespace

// Shared by the colour setters. Once set, a place no longer follows the theme.
void COwnDrawnButton::Set(std::optional<COLORREF>& place, COLORREF color, CWnd& window)
{
    place = color;
    window.Invalidate();
}

// ---- Text

void CColorTextButton::SetChecked(bool isChecked)
{
    m_isChecked = isChecked;
    Invalidate();
}

void CColorTextButton::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    const ButtonState state(*item);
    COLORREF ground = m_ground.value_or(theme.bar), text = m_text.value_or(theme.dimText);
    // Checked goes before hot, so a checked button does not change under the mouse. Its ground
    // falls back on the normal one and its text on the hover one, before the theme is asked.
    if (m_isChecked) {
        ground = m_checkedGround.value_or(m_ground.value_or(theme.chosen));
        text = m_checkedText.value_or(m_hoverText.value_or(theme.chosenText));
    } else if (state.isHot) {
        constexpr int tint = 12; // percent of the text's colour
        // Without a hover colour, a button with its own ground gets that ground with 12 percent of
        // the text colour mixed in. This must come before the next line, which replaces the text
        // colour.
        ground = m_hoverGround.value_or(m_ground ? CPaintHelper::MixColors(text, tint, *m_ground) : theme.hover);
        text = m_hoverText.value_or(m_text.value_or(theme.text));
    }
    CDC* dc = item->dc;
    dc->FillSolidRect(item->rcItem, ground);
    Frame(dc, item->rcItem, state.isFocused ? theme.accent : m_text.value_or(theme.line));

    CRect label = item->rcItem;
    if (state.isPressed)
        label.OffsetRect(1, 1);
    // A button without a font of its own borrows its parent's; if neither has one, the DC's font
    // stays and there is nothing to put back.
    const CFont* own = GetFont() ? GetFont() : GetParent()->GetFont();
    const CFont* before = own ? dc->SelectObject(own) : nullptr;
    dc->SetTextColor(state.isDisabled ? theme.disabledText : text);
    dc->DrawText(GetWindowText(), label, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    if (before)
        dc->SelectObject(before);
}

// ---- Icons

void CIconPushButton::SetIcon(int iconId)
{
    m_icon = iconId;
    Invalidate();
}

void CIconPushButton::SetFrame(bool isFramed)
{
    m_isFramed = isFramed;
    Invalidate();
}

void CIconPushButton::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    const ButtonState state(*item);
    item->dc->FillSolidRect(item->rcItem, state.isHot ? theme.hover : theme.bar);
    // An unframed button still shows its edge while hot or focused.
    if (m_isFramed || state.isHot || state.isFocused)
        Frame(item->dc, item->rcItem, state.isFocused ? theme.accent : theme.line);
    Icon(item->dc, item->rcItem, m_icon, 16, state);
}

void CMyButton::SetIcon(int iconId, int width, int height)
{
    m_icon = iconId;
    m_size = { width, height };
    Invalidate();
}

void CMyButton::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    const ButtonState state(*item);
    // The first match decides: pressed, hot, flat, raised. A flat button at rest takes the colour
    // of the bar and so blends into it.
    item->dc->FillSolidRect(item->rcItem,
        state.isPressed   ? theme.facePressed
            : state.isHot ? theme.faceHover
            : m_isFlat    ? theme.bar
                          : theme.face);
    if (!m_isFlat || state.isFocused)
        Frame(item->dc, item->rcItem, state.isFocused ? theme.accent : theme.line);
    // The icon shrinks to the smallest of its sizes and the button's: 16 by 16 in a button of 20
    // by 12 is drawn at 12.
    Icon(item->dc, item->rcItem, m_icon, std::min({ m_size.cx, m_size.cy, item->rcItem.Width(), item->rcItem.Height() }), state);
}

// ---- Colour

COLORREF CColorPushButton::SetColor(COLORREF color) { return std::exchange(m_color, color); }

// SetColor only stores the colour, so a caller who wants it seen at once calls Redraw after it.
void CColorPushButton::DrawItem(DRAWITEMSTRUCT* item)
{
    const Theme& theme = GetTheme();
    const ButtonState state(*item);
    CRect inside = item->rcItem;
    item->dc->FillSolidRect(inside, theme.window);
    Frame(item->dc, inside, state.isFocused ? theme.accent : state.isHot ? theme.text : theme.strongLine);
    // Frame and colour stay apart: one pixel of frame, then one of the window's ground.
    inside.DeflateRect(2, 2);
    // Only the painting turns grey; m_color keeps the value that GetColor returns.
    item->dc->FillSolidRect(inside, state.isDisabled ? CPaintHelper::GrayColor(m_color) : m_color);
}
