#pragma once

// Tips for what has no window of its own: the marks that grids and panels paint beside an instrument. Painting code says what it
// paints over and adds its places, the program passes on what its windows get, and one tip for all of them shows the mark's text.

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
    void RelayEvent(const MSG& message); // of whatever window

    void AddRegion(const CRect& rect, const CodeRecord* record, const CWnd* owner);
    static void PaintOver(const CWnd* window, const CRect& rect); // the marks there are gone from the program's list
    void RemoveRegions(const CWnd* window, const CRect& rect);
    void RemoveAllRegions(); // before the records go

private:
    void TrackMouse(CPoint at, CWnd* window);
    void HideTip();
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
