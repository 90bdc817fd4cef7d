/*
 * Keeps the rectangles of painted marks and shows one shared tip for the mark below the mouse.
 * Mouse moves passed to RelayEvent search the regions and set the text, while keys, buttons and
 * the wheel hide the tip. Regions hold plain pointers to records that must outlive them.
 */
#include "data/controls/HoverTipList.h"

#include "data/store/blocks/Marks.h"

#include <cstdlib>

CHoverTipList* g_hoverTips = nullptr;

bool CHoverTipList::Create()
{
    if (!m_owner || !m_tip.Create(m_owner, TTS_ALWAYSTIP))
        return false;
    m_tip.Activate(false);
    m_tip.SetMaxTipWidth(440);
    m_tip.SetStyle(CMyToolTipCtrl::TwoParts);
    m_tip.SetDelayTime(TTDT_INITIAL, 500);
    return true;
}

void CHoverTipList::RelayEvent(const MSG& message)
{
    const std::uint32_t number = message.message;
    if (number == WM_MOUSEMOVE)
        TrackMouse(message_map::Point(message.lParam), CWnd::FromHandle(message.hwnd));
    else if ((number >= WM_KEYDOWN && number <= WM_SYSCHAR) || (number > WM_MOUSEMOVE && number <= WM_MOUSEWHEEL))
        HideTip(); // what lies below the mouse may move
}

void CHoverTipList::AddRegion(const CRect& rect, const CodeRecord* record, const CWnd* owner)
{
    if (record)
        m_regions.push_back({ owner, rect, record });
}

void CHoverTipList::PaintOver(const CWnd* window, const CRect& rect)
{
    if (g_hoverTips)
        g_hoverTips->RemoveRegions(window, rect);
}

// A place reaches beyond its mark, so its middle tells where it belongs.
void CHoverTipList::RemoveRegions(const CWnd* window, const CRect& rect)
{
    // A mark from 10 to 30 has its middle at 20: painting 15 to 40 removes it, 25 to 40 doesn't.
    // Regions without an owner go whichever window paints.
    std::erase_if(m_regions, [&](const HoverTipRegion& region) {
        return (!region.owner || region.owner == window) && rect.PtInRect(region.rect.CenterPoint());
    });
}

void CHoverTipList::RemoveAllRegions()
{
    m_regions.clear();
    HideTip();
}

void CHoverTipList::TrackMouse(CPoint at, CWnd* window)
{
    // The last place changes only after a move of 5 pixels, so slow steps add up: from 100, 104 is
    // ignored and 105 searched.
    if (std::abs(at.x - m_last.x) < 5 && std::abs(at.y - m_last.y) < 5)
        return;
    m_last = at;
    for (const HoverTipRegion& region : m_regions) {
        if ((region.owner && region.owner != window) || !region.rect.PtInRect(at))
            continue;
        // A region without text lets the search go on to others at the same place.
        if (const auto text = GetCodeTipText(region.record, true); text && !text->empty())
            return ShowText(window, *text);
    }
    ShowText(window, {});
}

void CHoverTipList::ShowText(CWnd* window, const std::string& text)
{
    // Moving within one mark must not restart its tip.
    if (text == m_text && window == m_shownIn)
        return;
    m_text = text;
    m_shownIn = window;
    if (!m_tip.m_hWnd)
        return;
    m_tip.Pop();
    if (text.empty())
        return m_tip.Activate(false);
    m_tip.AddTool(window, text); // takes the place of the one before
    m_tip.Activate(true);
}

void CHoverTipList::HideTip()
{
    // Without this, ShowText would take the same text for still shown and not bring it back.
    m_text.clear();
    if (m_tip.m_hWnd)
        m_tip.Activate(false);
}
