/*
 * Searches the windows inside a parent, or the items of a tree, and gives the first match or null.
 * Each is tested before what lies in it, and that before the next sibling. The parent itself isn't
 * tested.
 */
#pragma once

// Windows and tree items, however deep they lie.

#include "platform/ui/Lists.h"

template <typename Wanted>
Wanted* FindInside(const CWnd& parent, int id = 0)
{
    for (CWnd* child = parent.GetFirstChild(); child; child = child->GetNextSibling()) {
        // An id of 0 accepts any window of the wanted type.
        if (auto* wanted = dynamic_cast<Wanted*>(child); wanted && (id == 0 || child->GetDlgCtrlID() == id))
            return wanted;
        if (Wanted* below = FindInside<Wanted>(*child, id))
            return below;
    }
    return nullptr;
}

// The one in view, where a page has several and hides the others.
template <typename Wanted>
Wanted* FindShown(const CWnd& parent)
{
    for (CWnd* child = parent.GetFirstChild(); child; child = child->GetNextSibling()) {
        // Skips all that lies inside a hidden window, too.
        if (!child->IsWindowVisible())
            continue;
        auto* wanted = dynamic_cast<Wanted*>(child);
        if (Wanted* found = wanted ? wanted : FindShown<Wanted>(*child))
            return found;
    }
    return nullptr;
}

inline HTREEITEM FindItem(const CTreeCtrl& tree, std::string_view text, HTREEITEM parent = nullptr)
{
    // Without a parent the search starts at the first root item.
    for (HTREEITEM item = parent ? tree.GetChildItem(parent) : tree.GetRootItem(); item; item = tree.GetNextSiblingItem(item)) {
        if (HTREEITEM found = tree.GetItemText(item) == text ? item : FindItem(tree, text, item))
            return found;
    }
    return nullptr;
}
