/*
 * Collects texts, bars and icons first and paints them later in one go. The Put methods measure
 * with the device context and fit each text into its room at once, so a caller learns the space
 * taken before anything is drawn. Draw then only replays the lists.
 */
#include "data/controls/TextSheet.h"

#include "platform/base/Text.h"

namespace
{

// Stands for no limit when Put gets a right edge of 0 or less.
constexpr int anyWidth = 1 << 20;
constexpr std::string_view cutMark = "..";

} // namespace

CSize CTextSheet::Measure(std::string_view text, int font) const
{
    const CFont* before = g_GdiKit.SelectFont(m_dc, font);
    const CSize size = m_dc->GetTextExtent(text);
    g_GdiKit.RestoreFont(m_dc, before);
    return size;
}

CRect CTextSheet::Put(int x, int y, COLORREF color, std::string_view text, int font, int right)
{
    return Add(x, right > 0 ? right : x + anyWidth, y, false, color, text, font);
}

CRect CTextSheet::PutRight(int left, int right, int y, COLORREF color, std::string_view text, int font)
{
    return Add(left, right, y, true, color, text::Trim(text, " "), font);
}

CRect CTextSheet::Add(int left, int right, int y, bool atRight, COLORREF color, std::string_view text, int font)
{
    const int room = std::max(0, right - left);
    std::string shown(text);
    CSize size = Measure(shown, font);
    // Text that is too wide is first tried in the small font, and cut only if that is not enough.
    if (size.cx > room && font != SmallFont) {
        const CSize narrow = Measure(shown, SmallFont);
        if (narrow.cx < size.cx) {
            // Keeps the smaller text centred on the line: heights of 16 and 12 move it down by 2.
            y += std::max(0, static_cast<int>(size.cy - narrow.cy) / 2);
            font = SmallFont;
            size = narrow;
        }
    }
    // Each round cuts the original text afresh, so the marks never pile up: "abcd" becomes
    // "abc..", then "ab..". The length is taken from what Cut returned, and at 0 the loop ends
    // with the marks alone, even if they are still too wide.
    for (size_t length = text.size(); size.cx > room && length > 0;) {
        shown = text::Cut(text, --length);
        length = shown.size();
        shown += cutMark;
        size = Measure(shown, font);
    }
    const int x = atRight ? right - size.cx : left;
    const CRect rect(CPoint(x, y), size);
    // Empty text leaves no entry, but the caller still gets its rectangle.
    if (!shown.empty())
        m_texts.push_back({ rect, font, color, std::move(shown) });
    return rect;
}

int CTextSheet::PutWrapped(const CRect& room, COLORREF color, std::string_view text, int font)
{
    const CFont* before = g_GdiKit.SelectFont(m_dc, font);
    CRect needed = room;
    // DT_CALCRECT only measures: it adjusts the rectangle to the wrapped text and draws nothing.
    // The height is then limited to the room, and the result tells the caller how much was used.
    m_dc->DrawText(text, &needed, DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
    g_GdiKit.RestoreFont(m_dc, before);
    needed.bottom = std::min(needed.bottom, room.bottom);
    m_texts.push_back({ needed, font, color, std::string(text), true });
    return needed.Height();
}

void CTextSheet::Fill(const CRect& rect, COLORREF color, bool isShaded)
{
    if (rect.Width() > 0 && rect.Height() > 0)
        m_bars.push_back({ rect, color, isShaded });
}

void CTextSheet::Icon(int x, int y, int icon, COLORREF color, int size) { m_icons.push_back({ { x, y }, icon, size, color }); }

void CTextSheet::Draw() const
{
    // The saved state brings back the caller's text colour and background mode at the end.
    const int saved = m_dc->SaveDC();
    m_dc->SetBkMode(TRANSPARENT);
    // Bars go first, then icons, then texts, whatever the order they were added in, so a fill
    // never covers a text.
    for (const Bar& bar : m_bars) {
        if (bar.isShaded)
            g_GdiKit.DrawShadedBox(m_dc, bar.rect.left, bar.rect.top, bar.rect.right, bar.rect.bottom, bar.color, true);
        else
            m_dc->FillSolidRect(bar.rect, bar.color);
    }
    for (const PlacedIcon& icon : m_icons) {
        m_dc->SetTextColor(icon.color);
        m_dc->DrawIcon(icon.at.x, icon.at.y, icon.icon, icon.size);
    }
    for (const SheetText& text : m_texts) {
        const CFont* before = g_GdiKit.SelectFont(m_dc, text.font);
        m_dc->SetTextColor(text.color);
        if (text.isWrapped)
            g_GdiKit.DrawTextWrapped(m_dc, text.rect, text.color, text.text);
        else
            m_dc->TextOut(text.rect.left, text.rect.top, text.text);
        g_GdiKit.RestoreFont(m_dc, before);
    }
    m_dc->RestoreDC(saved);
}
