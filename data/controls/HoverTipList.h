#pragma once

// Tips for what has no window of its own: the marks that grids and panels paint beside an instrument. Painting code adds the
// places, the windows pass their mouse moves on, and one tip for the whole program shows the mark's text.

#include "data/controls/MyToolTipCtrl.h"

#include <vector>

struct CodeRecord;

struct HoverTipRegion
{
    const CWnd* owner; // null: valid in every window
    CRect rect;
    const CodeRecord* record;
};

class CHoverTipList
{
public:
    explicit CHoverTipList(CWnd* owner) : m_owner(owner) {}

    bool Create();
    void AddTool(CWnd* window, std::string_view text, const CRect* rect, std::uintptr_t id);
    void RelayEvent(MSG* message);

    void AddRegion(const CRect& rect, const CodeRecord* record, const CWnd* owner);
    void RemoveRegions(const CWnd* window); // and those without an owner; to be called before marks are painted anew
    void RemoveAllRegions();                // before the records go
    void TrackMouse(CPoint at, CWnd* window);
    void HideTip();

private:
    void ShowText(CWnd* window, const std::string& text);

    CMyToolTipCtrl m_tip;
    CWnd* m_owner;
    std::vector<HoverTipRegion> m_regions;
    CPoint m_last;
    std::string m_text;
    const CWnd* m_shownIn = nullptr;
};

// The program's one list, from the main frame's creation on; null before.
extern CHoverTipList* g_hoverTips;
