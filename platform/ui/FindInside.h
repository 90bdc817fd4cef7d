#pragma once

// Windows and tree items, however deep they lie: for tours and tests.

#include "platform/ui/Lists.h"

template <typename Wanted>
Wanted* FindInside(const CWnd& parent, int id = 0)
{
    for (CWnd* child = parent.GetFirstChild(); child; child = child->GetNextSibling()) {
        if (auto* wanted = dynamic_cast<Wanted*>(child); wanted && (id == 0 || child->GetDlgCtrlID() == id))
            return wanted;
        if (Wanted* below = FindInside<Wanted>(*child, id))
            return below;
    }
    return nullptr;
}

inline HTREEITEM FindItem(const CTreeCtrl& tree, std::string_view text, HTREEITEM parent = nullptr)
{
    for (HTREEITEM item = parent ? tree.GetChildItem(parent) : tree.GetRootItem(); item; item = tree.GetNextSiblingItem(item)) {
        if (HTREEITEM found = tree.GetItemText(item) == text ? item : FindItem(tree, text, item))
            return found;
    }
    return nullptr;
}
