#pragma once

// What the mouse can meet in the intraday chart: buttons, icons and marks. Whoever draws one adds it, so the list always is
// that of the picture on the screen.

#include "platform/base/Geometry.h"
#include "platform/ui/Menu.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

struct ZstHotArea
{
    CRect rect;
    std::function<std::string()> tip = nullptr;
    std::function<void()> onClick = nullptr;
    std::function<void()> onDoubleClick = nullptr;
    std::function<CMenu()> onMenu = nullptr; // what the right button offers
    bool isButton = true;                    // the pointer becomes a hand
};

class CZstHotAreas
{
public:
    void Clear() { m_areas.clear(); }
    void Add(ZstHotArea area) { m_areas.push_back(std::move(area)); }

    // The one that was drawn last lies on top. Copy an action before calling it: it may paint anew, or close the chart.
    const ZstHotArea* Find(CPoint at) const
    {
        const auto found = std::find_if(m_areas.rbegin(), m_areas.rend(), [at](const ZstHotArea& area) { return area.rect.PtInRect(at); });
        return found == m_areas.rend() ? nullptr : &*found;
    }
    const std::vector<ZstHotArea>& All() const { return m_areas; }

private:
    std::vector<ZstHotArea> m_areas;
};
