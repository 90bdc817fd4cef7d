/*
 * Runs a tree and a separate scroll bar side by side and opens what the user picks. Rebuild
 * empties the tree and lets the derived class refill it; Add stores an item's action under its
 * handle in m_actions. A selection copies the action to m_chosen and posts a message, and OpenItem
 * runs it once the click is over. After the tree has painted, its rows set the scroll bar, and the
 * bar in turn sets the tree's first row.
 */
#include "data/info/trees/PanelTree.h"

#include "data/controls/ColorScheme.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkOpener.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/GlobalState.h"
#include "platform/ui/ControlOptions.h"

#include <utility>

namespace
{

constexpr int scrollBarWidth = 15, rowHeight = 22, fontHeight = 14, mediumWeight = 500, iconSize = 16;
constexpr std::uint32_t WM_OPEN_CHOSEN = WM_USER + 1;

} // namespace

BEGIN_MESSAGE_MAP(CPanelTree, CKeySearchWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_MESSAGE(WM_SYSCOLORCHANGE, OnColorsChanged)
    ON_MESSAGE(WM_VRLN_VSCROLL, OnScroll)
    ON_MESSAGE(WM_FUNCTREE_PAINTED, UpdateScrollBar)
    ON_MESSAGE(WM_OPEN_CHOSEN, OpenItem)
END_MESSAGE_MAP()

int CPanelTree::OnCreate(CREATESTRUCT*)
{
    constexpr std::uint32_t child = WS_CHILD | WS_VISIBLE;
    m_scrollBar.SetNotify(CVrlnScrollBar::Vertical, this, WM_VRLN_VSCROLL, 0);
    if (!m_tree.Create(child | TVS_SHOWSELALWAYS | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_FULLROWSELECT, CRect(), this, m_treeId)
        || !m_scrollBar.Create("VRLN_ScrollBar", "", child, CRect(), this, m_scrollBarId))
        return -1;
    m_images.Create(iconSize, iconSize);
    m_tree.SetImageList(&m_images);
    m_font.CreateFont(fontHeight, mediumWeight, "宋体");
    m_tree.SetFont(&m_font);
    m_tree.SetItemHeight(rowHeight);
    OnColorsChanged(0, 0);
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
    // Comes last: filling needs the tree window and the image list that Add puts icons into.
    Rebuild();
    return 0;
}

void CPanelTree::OnSize(unsigned, int width, int height)
{
    // In a pane narrower than the bar the tree gets width 0, not a negative one: width 10 puts the
    // bar at -5.
    m_tree.MoveWindow(0, 0, std::max(width - scrollBarWidth, 0), height);
    m_scrollBar.MoveWindow(width - scrollBarWidth, 0, scrollBarWidth, height);
}

void CPanelTree::SetTreeColors(COLORREF background, COLORREF text) { ApplyTreeColors(&m_tree, &m_scrollBar, background, text); }

LRESULT CPanelTree::OnColorsChanged(WPARAM, LPARAM)
{
    SetTreeColors(g_scheme[SchemeTreeBackground], g_scheme[SchemeTreeText]);
    return 0;
}

LRESULT CPanelTree::UpdateScrollBar(WPARAM, LPARAM)
{
    const TreeRows rows = GetRows(m_tree);
    // The position is the number of the first visible row, so 100 rows with 20 to a page give the
    // range 0 to 80. If all rows fit, the range is 0 to 0.
    m_scrollBar.SetRange(0, std::max(rows.count - rows.page, 0), false);
    m_scrollBar.SetPos(rows.first, true);
    return 0;
}

LRESULT CPanelTree::OnScroll(WPARAM row, LPARAM)
{
    SetFirstRow(m_tree, static_cast<int>(row));
    return 0;
}

// ---- Items

void CPanelTree::Rebuild()
{
    m_tree.SetRedraw(false);
    // The actions go before the items, so a selection notice sent during the deletion finds
    // nothing to open.
    m_actions.clear();
    m_tree.DeleteAllItems();
    Fill();
    SetFirstRow(m_tree, 0);
    m_tree.SetRedraw(true);
    m_tree.Invalidate();
}

int CPanelTree::ImageOf(int icon)
{
    // An icon's place in m_icons is its index in the image list, so both must grow together and in
    // the same order.
    if (const auto known = std::ranges::find(m_icons, icon); known != m_icons.end())
        return static_cast<int>(known - m_icons.begin());
    m_icons.push_back(icon);
    return m_images.AddIcon(icon);
}

HTREEITEM CPanelTree::Add(std::string_view text, int icon, HTREEITEM parent, Action open)
{
    const int image = ImageOf(icon);
    const HTREEITEM item = m_tree.InsertItem(text, image, image, parent);
    // An item without an action gets no entry, and selecting it does nothing.
    if (open)
        m_actions[item] = std::move(open);
    return item;
}

void CPanelTree::SetIcon(HTREEITEM item, int icon)
{
    const int image = ImageOf(icon);
    m_tree.SetItemImage(item, image, image);
}

void CPanelTree::ExpandLevels(int levels, HTREEITEM below)
{
    // From the root, 2 levels open the top items and their children, so the third level becomes
    // visible. A level count of 0 ends the recursion.
    for (HTREEITEM item = below ? m_tree.GetChildItem(below) : m_tree.GetRootItem(); item && levels > 0;
         item = m_tree.GetNextSiblingItem(item)) {
        m_tree.Expand(item, TVE_EXPAND);
        ExpandLevels(levels - 1, item);
    }
}

// ---- Opening

CPanelTree::Action CPanelTree::ShellFunction(TreePane pane, int value)
{
    return [pane, value] { SendToFrame(WM_SHELL_FUNCTION, pane, value); };
}

CPanelTree::Action CPanelTree::Command(int id)
{
    return [id] { PostFrameCommand(id); };
}

CPanelTree::Action CPanelTree::Link(std::string address, Origin origin, bool opensBrowser)
{
    if (address.empty())
        return {};
    const int mode = opensBrowser ? LinkInBrowser : LinkInPage;
    return [address = std::move(address), mode, origin] { OpenLink(address, mode, origin); };
}

// A click on the item that is selected shall open it again.
bool CPanelTree::PreTranslateMessage(MSG* message)
{
    // The tree reports only changes of the selection, so it is cleared first. The notice for the
    // cleared selection finds no action.
    if (message->message == WM_LBUTTONDOWN && message->hwnd == m_tree.m_hWnd)
        m_tree.SelectItem(nullptr);
    return CKeySearchWnd::PreTranslateMessage(message);
}

bool CPanelTree::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer)
{
    const auto* notice = reinterpret_cast<const NMHDR*>(lParam);
    if (notice->hwndFrom != m_tree.m_hWnd || notice->code != TVN_SELCHANGED)
        return CKeySearchWnd::OnNotify(wParam, lParam, answer);

    const auto chosen = m_actions.find(m_tree.GetSelectedItem());
    if (chosen != m_actions.end() && g_state.isFrameRunning && (OpensGroups() || !m_tree.ItemHasChildren(chosen->first))) {
        // A copy, because a rebuild before the message arrives clears m_actions.
        m_chosen = chosen->second;
        PostMessage(WM_OPEN_CHOSEN); // it may open a dialog or rebuild the tree: not in the middle of the click
    }
    return true;
}

LRESULT CPanelTree::OpenItem(WPARAM, LPARAM)
{
    // m_chosen is emptied before the action runs. After two quick choices the first message opens
    // the later one and the second finds nothing.
    if (const Action open = std::exchange(m_chosen, {}))
        open();
    return 0;
}
