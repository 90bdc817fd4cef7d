#pragma once

// A tree with or without check boxes. Beside the notices of every tree its parent gets XTN_CHECKED (NMTREEVIEW, itemNew)
// whenever the user changed a mark, by mouse or by key; all marks are up to date by then.

#include "platform/ui/Controls.h"

constexpr int XTN_CHECKED = -450;

struct XHTMLTREEDATA
{
    bool bChecked = false;
    std::uintptr_t data = 0;
};

class CXHtmlTree : public CTreeCtrl
{
public:
    // A parent passes its mark to all below it, and is checked when all of them are; but for top items that are mere headings.
    void Initialize(bool hasCheckBoxes, bool hasHeadings = false);

    using CTreeCtrl::InsertItem;
    HTREEITEM InsertItem(std::string_view text, HTREEITEM parent, const XHTMLTREEDATA& record); // no other mark changes
    void SetCheck(HTREEITEM item, bool on = true);

    // From the top down, parents before their children.
    HTREEITEM GetFirstCheckedItem() const;
    HTREEITEM GetNextCheckedItem(HTREEITEM item) const;

private:
    HTREEITEM Following(HTREEITEM item) const;
    void PassDown(HTREEITEM item, bool on);
    void OnChecked(HTREEITEM item);
    bool IsHeading(HTREEITEM item) const { return m_hasHeadings && !GetParentItem(item); }

    bool m_hasHeadings = false;
};
