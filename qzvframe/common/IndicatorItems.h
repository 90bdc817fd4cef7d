#pragma once

// The system indicators as items of a tree and as names of a search box.

#include "modules/api/SearchBox.h"
#include "modules/qzvctrl/ListTree.h"
#include "qzvframe/common/SysIndex.h"

#include <map>

class CIndicatorItems
{
public:
    // Behind the items that the tree has already. The index must outlive them.
    void Fill(const SysIndex& index, TListTree& tree, VSearchBox* searchBox);

    const SysIndicatorRec* IndicatorOf(HTREEITEM item) const; // null for a group
    HTREEITEM ItemOf(std::string_view key) const;

private:
    std::map<HTREEITEM, const SysIndicatorRec*> m_indicators;
    std::map<std::string, HTREEITEM, std::less<>> m_items;
};
