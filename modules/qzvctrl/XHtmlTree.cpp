/*
 * Keeps the check marks of a tree consistent: a new mark goes down to all descendants, then the
 * parents above are worked out again from their children. Marks set by the user arrive in
 * OnChecked, which runs the same SetCheck as the program's own calls and only then notifies the
 * parent window.
 */
#include "modules/qzvctrl/XHtmlTree.h"

#include "platform/ui/ControlOptions.h"

void CXHtmlTree::Initialize(bool hasCheckBoxes, bool hasHeadings)
{
    m_hasHeadings = hasHeadings;
    hasCheckBoxes ? ModifyStyle(0, TVS_CHECKBOXES) : ModifyStyle(TVS_CHECKBOXES, 0);
    ShowMixedMarks(*this, true);
    TellOfCheck(*this, [this](HTREEITEM item) { OnChecked(item); });
    Invalidate();
}

HTREEITEM CXHtmlTree::InsertItem(std::string_view text, HTREEITEM parent, const XHTMLTREEDATA& record)
{
    const HTREEITEM item = CTreeCtrl::InsertItem(text, parent);
    SetItemData(item, record.data);
    // The base class's SetCheck marks this one item; the class's own would also change its
    // ancestors.
    CTreeCtrl::SetCheck(item, record.bChecked);
    return item;
}

void CXHtmlTree::SetCheck(HTREEITEM item, bool on)
{
    // A heading takes its own mark but passes nothing down.
    if (!CTreeCtrl::SetCheck(item, on) || IsHeading(item))
        return;

    PassDown(item, on);
    // Climbs from the bottom up, since each parent's new mark counts for the parent above it. With
    // children on, on, off the inner loop stops at the third, so the parent is unchecked; when it
    // runs off the end, all are checked.
    for (HTREEITEM parent = GetParentItem(item); parent && !IsHeading(parent); parent = GetParentItem(parent)) {
        HTREEITEM unchecked = GetChildItem(parent);
        while (unchecked && GetCheck(unchecked))
            unchecked = GetNextSiblingItem(unchecked);
        CTreeCtrl::SetCheck(parent, !unchecked);
    }
}

void CXHtmlTree::PassDown(HTREEITEM item, bool on)
{
    for (HTREEITEM child = GetChildItem(item); child; child = GetNextSiblingItem(child)) {
        CTreeCtrl::SetCheck(child, on);
        PassDown(child, on);
    }
}

HTREEITEM CXHtmlTree::Following(HTREEITEM item) const
{
    if (const HTREEITEM child = GetChildItem(item))
        return child;
    // Without a child the walk goes on at the nearest sibling after the item or after one of its
    // ancestors; behind the last item the climb ends with null.
    for (; item; item = GetParentItem(item))
        if (const HTREEITEM sibling = GetNextSiblingItem(item))
            return sibling;
    return nullptr;
}

// The root itself is never tested, because the walk starts with what follows it, the first top
// item.
HTREEITEM CXHtmlTree::GetFirstCheckedItem() const { return GetNextCheckedItem(TVI_ROOT); }

HTREEITEM CXHtmlTree::GetNextCheckedItem(HTREEITEM item) const
{
    item = Following(item);
    while (item && !GetCheck(item))
        item = Following(item);
    return item;
}

void CXHtmlTree::OnChecked(HTREEITEM item)
{
    // The item already has its new mark; setting it again serves to carry it to the items below
    // and above.
    SetCheck(item, GetCheck(item));
    NMTREEVIEW notice { .hdr = { m_hWnd, static_cast<std::uintptr_t>(GetDlgCtrlID()), XTN_CHECKED }, .itemNew = item };
    GetParent()->SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
}
