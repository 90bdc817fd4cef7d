/*
 * Draws a text centred both ways in a room, measuring its wrapped height first.
 */
#include "modules/common/Notice.h"

#include "platform/ui/Theme.h"

void DrawNotice(CDC& dc, const CRect& room, std::string_view text)
{
    constexpr int margin = 16;
    constexpr unsigned format = DT_CENTER | DT_WORDBREAK | DT_NOPREFIX;
    CRect place(room.left + margin, 0, room.right - margin, 0);
    // Kept because DT_CALCRECT may change the rectangle's width.
    const int width = place.Width();
    dc.DrawText(text, &place, format | DT_CALCRECT);
    // A text taller than the room starts at its top, so that its beginning stays visible.
    const int top = std::max(room.top, (room.top + room.bottom - place.Height()) / 2);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().dimText);
    dc.DrawText(text, { room.left + margin, top, room.left + margin + width, room.bottom }, format);
}
