/*
 * Extends the tooltip control with a two-part drawing and with hiding by empty text. CreateFor
 * registers one tool without text and leaves the tip inactive; UpdateTipText then switches it on
 * and off as text comes and goes. DrawTip serves two passes: without a device context it measures
 * and fills in the size, with one it paints into that size. Both passes use DrawBody with the same
 * font and width, so lines break at the same places.
 */
#include "data/controls/MyToolTipCtrl.h"

#include "data/controls/GdiKit.h"
#include "platform/base/Text.h"
#include "platform/ui/ControlOptions.h"
#include "platform/ui/Theme.h"

static constexpr int usualWidest = 500;
static constexpr int margin = 6;

// Line by line, with air between them: the font has none of its own. Answers the room that they take.
static CSize DrawBody(CDC* dc, std::string_view body, const CRect& room, bool isShown)
{
    constexpr int gap = 3;
    constexpr unsigned format = DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX;
    CSize taken;
    for (const auto& whole : text::Split(text::Trim(body, "\r\n"), '\n')) {
        const std::string line(text::Trim(whole, "\r"));
        const int top = room.top + taken.cy + (taken.cy > 0 ? gap : 0);
        CRect box(room.left, top, room.right, top);
        // An empty line is measured as a space, so that it keeps the height of a line.
        dc->DrawText(line.empty() ? " " : line, &box, format | DT_CALCRECT);
        if (isShown)
            dc->DrawText(line, CRect(room.left, top, room.right, box.bottom), format);
        // The height runs from the top of the room and so includes the gaps: two lines of 14 give
        // 14, then 17 + 14 = 31.
        taken = { std::max(taken.cx, box.Width()), box.bottom - room.top };
    }
    return taken;
}

bool CMyToolTipCtrl::CreateFor(CWnd* window, int style)
{
    if (!window || !Create(window))
        return false;
    AddTool(window, {});
    SetMaxTipWidth(usualWidest);
    SetStyle(style);
    SetDelayTime(TTDT_INITIAL, 150);
    // The tool has no text yet, so nothing may pop up until UpdateTipText supplies some.
    Activate(false);
    return true;
}

void CMyToolTipCtrl::Activate(bool on)
{
    m_isActive = on;
    CToolTipCtrl::Activate(on);
}

void CMyToolTipCtrl::UpdateTipText(CWnd* window, std::string_view text)
{
    if (!m_hWnd)
        return;
    CToolTipCtrl::UpdateTipText(text, window);
    // Switches only between empty and filled; a change from one text to another leaves the
    // activation alone.
    if (m_isActive != !text.empty())
        Activate(!text.empty());
}

void CMyToolTipCtrl::AddToolText(CWnd* window, std::string_view text, const CRect& rect, std::uintptr_t id)
{
    if (!m_hWnd)
        return;
    AddTool(window, text, &rect, id);
    Activate(true);
}

int CMyToolTipCtrl::RemoveTool(CWnd* window)
{
    if (!m_hWnd)
        return 0;
    DelTool(window);
    Activate(false);
    return 1;
}

CMyToolTipCtrl::Parts CMyToolTipCtrl::SplitText(std::string_view text, int style)
{
    // Carriage returns go first, so a "\r\n" leaves none at the end of the title.
    const std::string shown = text::Replace(text, "\r", "");
    const size_t end = shown.find('\n');
    // "A\nB\nC" becomes the title "A" and the body "B\nC". A single line is all body, and so gets
    // no band.
    if (style != TwoParts || end == std::string::npos)
        return { {}, shown };
    return { shown.substr(0, end), shown.substr(end + 1) };
}

bool CMyToolTipCtrl::DrawTip(CDC* dc, std::string_view text, CSize* size)
{
    // A plain tip answers false, with size left untouched.
    if (m_style != TwoParts)
        return false;
    const Parts parts = SplitText(text, m_style);
    CDC measuring;
    if (!dc)
        measuring.CreateCompatibleDC(nullptr);
    // Text can't be measured without a device context, so the first pass uses a temporary one.
    CDC* target = dc ? dc : &measuring;
    const CFont* before = g_GdiKit.SelectFont(target, SmallFont);
    const int line = target->GetTextExtent("永").cy;
    const int band = parts.title.empty() ? 0 : line + 8;
    if (!dc) {
        const int widest = GetMaxTipWidth(*this) > 0 ? GetMaxTipWidth(*this) : usualWidest;
        const CSize body = DrawBody(target, parts.body, { 0, 0, widest - 2 * margin, 0 }, false);
        // A title wider than the room is cut to it and drawn with an ellipsis. With the usual 500,
        // both parts get at most 488 between the margins. The height adds 4 above and 4 below the
        // body: a band of 22 and a body of 31 give 61.
        const int width = std::max(body.cx, std::min(widest - 2 * margin, target->GetTextExtent(parts.title).cx));
        *size = { width + 2 * margin, band + body.cy + 8 };
        g_GdiKit.RestoreFont(target, before);
        return true;
    }

    const Theme& theme = GetTheme();
    const CRect all({ 0, 0 }, *size);
    const CBrush frame(theme.strongLine);
    dc->FillSolidRect(all, theme.tip);
    dc->SetBkMode(TRANSPARENT);
    if (band) {
        dc->FillSolidRect(all.left, all.top, all.Width(), band, theme.chosen);
        dc->SetTextColor(theme.chosenText);
        dc->DrawText(parts.title, CRect(margin, 0, all.right - margin, band), DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    dc->SetTextColor(theme.text);
    // Starts 4 below the band and leaves a margin on both sides, matching the measured room.
    DrawBody(dc, parts.body, { margin, band + 4, all.right - margin, all.bottom }, true);
    // Drawn last, or the background and the band would cover it.
    dc->FrameRect(all, &frame);
    g_GdiKit.RestoreFont(dc, before);
    return true;
}
