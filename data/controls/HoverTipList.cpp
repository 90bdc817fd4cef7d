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
    return m_tip.AddTool(m_owner, {});
}

void CHoverTipList::AddTool(CWnd* window, std::string_view text, const CRect* rect, std::uintptr_t id)
{
    m_tip.AddTool(window, text, rect, id);
}

void CHoverTipList::RelayEvent(MSG* message) { m_tip.RelayEvent(message); }

void CHoverTipList::AddRegion(const CRect& rect, const CodeRecord* record, const CWnd* owner)
{
    if (record)
        m_regions.push_back({ owner, rect, record });
}

void CHoverTipList::RemoveRegions(const CWnd* window)
{
    std::erase_if(m_regions, [window](const HoverTipRegion& region) { return !region.owner || region.owner == window; });
}

void CHoverTipList::RemoveAllRegions()
{
    m_regions.clear();
    HideTip();
}

void CHoverTipList::TrackMouse(CPoint at, CWnd* window)
{
    if (std::abs(at.x - m_last.x) < 5 && std::abs(at.y - m_last.y) < 5)
        return;
    m_last = at;
    for (const HoverTipRegion& region : m_regions) {
        if ((region.owner && region.owner != window) || !region.rect.PtInRect(at))
            continue;
        if (const auto text = GetCodeTipText(region.record, true); text && !text->empty())
            return ShowText(window, *text);
    }
    ShowText(window, {});
}

void CHoverTipList::ShowText(CWnd* window, const std::string& text)
{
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
    m_text.clear();
    if (m_tip.m_hWnd)
        m_tip.Activate(false);
}
