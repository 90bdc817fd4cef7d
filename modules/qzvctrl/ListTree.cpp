/*
 * Passes what the user does in a tree on to one window, as two messages whose numbers that window
 * chose in SetNotify. Selections arrive through the selection notice, or through a click when the
 * selection did not change; m_toldBefore links the two so that one click is not told twice. Double
 * clicks and Enter fold or unfold the item and then report it as activated.
 */
#include "modules/qzvctrl/ListTree.h"

#include "platform/ui/Art.h"
#include "platform/ui/ControlOptions.h"

#include <utility>

namespace
{

constexpr int FolderIcon = 41001;
constexpr int EntryIcon = 41002;
constexpr int IconSize = 16;
// These are places in the image list, so their order must be the one in which CreatTListTree adds
// the icons.
enum Image { FolderImage, EntryImage };

const Icons icons {
    { FolderIcon, "gold soft M2 3h4l2 2h6v7h-12z; gold M2 3h4l2 2h6v7h-12z" },
    { EntryIcon, "dim M5 11v-3M8 11v-7M11 11v-5" },
};

}

BEGIN_MESSAGE_MAP(TListTree, CTreeCtrl)
    ON_NOTIFY_REFLECT_EX(TVN_SELCHANGED, OnSelectionChanged)
    ON_NOTIFY_REFLECT_EX(NM_CLICK, OnClick)
    ON_NOTIFY_REFLECT_EX(NM_DBLCLK, OnDoubleClick)
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

std::unique_ptr<TListTree> TListTree::CreatTListTree(CWnd* parent, const CRect& rect, std::uint32_t style, int id)
{
    auto tree = std::make_unique<TListTree>();
    if (!tree->Create(style | TVS_HASBUTTONS | TVS_SHOWSELALWAYS, rect, parent, id))
        return nullptr;
    tree->m_icons.Create(IconSize, IconSize);
    tree->m_icons.AddIcon(FolderIcon);
    tree->m_icons.AddIcon(EntryIcon);
    tree->SetImageList(&tree->m_icons);
    return tree;
}

void TListTree::SetNotify(HWND window, unsigned activated, unsigned selected)
{
    m_notified = window;
    m_activated = activated;
    m_selected = selected;
}

HTREEITEM TListTree::AddItem(HTREEITEM parent, std::string_view text, std::uintptr_t data)
{
    const HTREEITEM item = InsertItem(text, EntryImage, EntryImage, parent);
    SetItemData(item, data);
    return item;
}

HTREEITEM TListTree::AddFolder(HTREEITEM parent, std::string_view text) { return InsertItem(text, FolderImage, FolderImage, parent); }

void TListTree::DeleteItem(HTREEITEM item)
{
    // Left alone, the control would hand the selection to a neighbour when the selected item goes.
    // So the walk runs from the selected item up to its root, and the selection is cleared if the
    // item to be deleted is that one or holds it.
    for (HTREEITEM above = GetSelectedItem(); above; above = GetParentItem(above))
        if (above == item)
            SelectItem(nullptr);
    CTreeCtrl::DeleteItem(item);
}

HTREEITEM TListTree::GetRoot(int index) const
{
    // A negative index, or one past the last root, gives null.
    HTREEITEM item = index < 0 ? nullptr : GetRootItem();
    for (; item && index > 0; --index)
        item = GetNextSiblingItem(item);
    return item;
}

void TListTree::SetOpenList(HTREEITEM item, bool open) { Expand(item, open ? TVE_EXPAND : TVE_COLLAPSE); }

void TListTree::GoToItem(HTREEITEM item)
{
    SelectItem(item);
    EnsureVisible(item);
    SetActive(true);
}

void TListTree::SetActive(bool on) { DimChoice(*this, !on); }

bool TListTree::PreTranslateMessage(MSG* message)
{
    const HTREEITEM item = GetSelectedItem();
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || !item)
        return false;
    Expand(item, TVE_TOGGLE);
    Tell(m_activated, item);
    return true;
}

// SendMessage returns only when the receiver is done, so the item may be gone by then and must not
// be used afterwards.
void TListTree::Tell(unsigned message, HTREEITEM item) const { ::SendMessage(m_notified, message, reinterpret_cast<WPARAM>(item)); }

HTREEITEM TListTree::ItemUnderMouse() const
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    return HitTest(at);
}

bool TListTree::OnSelectionChanged(NMHDR* header, LRESULT*)
{
    const auto& notice = *reinterpret_cast<NMTREEVIEW*>(header);
    // The action is 0 when code changed the selection, and such a change is not told.
    const bool isByUser = notice.action != 0;
    m_toldBefore = isByUser ? notice.itemNew : nullptr;
    if (isByUser) {
        SetActive(true);
        Tell(m_selected, notice.itemNew);
    }
    return false;
}

// A click on the item that is selected already selects it anew.
bool TListTree::OnClick(NMHDR*, LRESULT*)
{
    SetActive(true);
    const HTREEITEM item = ItemUnderMouse();
    // The first click on an item is told by OnSelectionChanged, and this stays quiet. A second
    // click changes no selection, finds the memory emptied, and is told here.
    if (std::exchange(m_toldBefore, nullptr) != item && item && item == GetSelectedItem())
        Tell(m_selected, item);
    return false;
}

bool TListTree::OnDoubleClick(NMHDR*, LRESULT* answer)
{
    const HTREEITEM item = ItemUnderMouse();
    if (!item)
        return false;
    // Opened here and first: whoever is told may build the tree anew.
    Expand(item, TVE_TOGGLE);
    Tell(m_activated, item);
    *answer = 1;
    // Together with the nonzero answer this stops the control's own handling, which would toggle
    // the folder back.
    return true;
}

void TListTree::OnSetFocus(CWnd*) { SetActive(true); }
void TListTree::OnKillFocus(CWnd*) { SetActive(false); }
