/*
 * Shows a tree of grouped links read from a definition file and passes the link of a chosen entry
 * to a command callback. CreateOutLookBar makes and fills the bar; a click, the Return key or
 * Choose with open set ends in OpenEntry, which finds the link by the number kept in the tree
 * item. All bars share the one callback, and until it is registered choosing an entry has no
 * effect.
 */
#include "modules/navribbon/NavRibbon.h"

#include "modules/api/ModuleRequests.h"
#include "modules/common/Markup.h"
#include "platform/base/Text.h"

namespace
{

constexpr int treeChild = 1;
ModuleCommandCallback g_command = nullptr;

} // namespace

BEGIN_MESSAGE_MAP(VOutLookBar, CWnd)
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_NOTIFY(NM_CLICK, treeChild, OnEntryClicked)
    ON_NOTIFY(NM_RETURN, treeChild, OnEntryClicked)
END_MESSAGE_MAP()

bool VOutLookBar::Open(CWnd* frame, const std::string& definition)
{
    const std::string text = ReadMarkupFile(definition);
    const CRect place(0, 0, GetWidth(), frame->GetClientRect().Height());
    if (!Create("OutLookBar", "", WS_CHILD | WS_VISIBLE, place, frame, 0)
        || !m_tree.Create(
            WS_CHILD | WS_VISIBLE | WS_TABSTOP | TVS_HASBUTTONS | TVS_FULLROWSELECT | TVS_SHOWSELALWAYS, GetClientRect(), this, treeChild))
        return false;
    OnSize(0, place.Width(), place.Height());
    HTREEITEM group = nullptr;
    for (std::string_view line : text::Split(text, '\n')) {
        line = text::Trim(line);
        const size_t equals = line.find('=');
        if (line.starts_with('[') && line.ends_with(']')) {
            group = m_tree.InsertItem(line.substr(1, line.size() - 2));
        } else if (group && equals != std::string_view::npos) {
            // The link goes in first, so its number is the new size: the first link gets 1. That
            // leaves 0 to mean an item without a link, such as a group.
            m_links.emplace_back(line.substr(equals + 1));
            m_tree.SetItemData(m_tree.InsertItem(line.substr(0, equals), group), m_links.size());
            m_tree.Expand(group, TVE_EXPAND);
        }
    }
    // A definition without a single link counts as a failure, and CreateOutLookBar then destroys
    // the bar and returns null.
    return !m_links.empty();
}

int VOutLookBar::Choose(int group, int entry, int open)
{
    HTREEITEM item = m_tree.GetRootItem();
    // Choose(1, 2, 0) walks to the second group and its third entry. Running past the end leaves
    // item null, which gives 0.
    for (; item && group > 0; --group)
        item = m_tree.GetNextSiblingItem(item);
    item = item ? m_tree.GetChildItem(item) : nullptr;
    for (; item && entry > 0; --entry)
        item = m_tree.GetNextSiblingItem(item);
    if (!item)
        return 0;
    m_tree.SelectItem(item);
    if (open)
        OpenEntry(item);
    return 1;
}

void VOutLookBar::OnEntryClicked(NMHDR*, LRESULT*) { OpenEntry(m_tree.GetSelectedItem()); }

void VOutLookBar::OpenEntry(HTREEITEM entry)
{
    const size_t number = entry ? m_tree.GetItemData(entry) : 0;
    if (!number || !g_command)
        return;
    // A copy, since the callback takes a pointer to writable characters and m_links has to stay as
    // it was read.
    std::string link = m_links[number - 1];
    char code[1] = {};
    g_command(code, 0, link.data(), static_cast<long>(link.size()), ModuleOpenLink, 0, 0);
}

// The tree leaves a line between the bar and the page.
void VOutLookBar::OnSize(unsigned, int width, int height) { m_tree.MoveWindow(0, 0, std::max(width - 1, 0), height); }

bool VOutLookBar::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().line);
    return true;
}

int RegisterCallBackToRibbonBarDLL(ModuleDataCallback, ModuleCommandCallback command, ModuleQueryCallback)
{
    g_command = command;
    return 1;
}

int SetPathInfoToRibbonBarDLL(const char*, const char*, const char*, int) { return 1; }

// The caller owns the bar it gets and gives it back through DeleteOutLookBar.
VOutLookBar* CreateOutLookBar(CWnd* frame, int, int, int, int, int, const char* definition)
{
    auto bar = std::make_unique<VOutLookBar>();
    return frame && bar->Open(frame, definition) ? bar.release() : nullptr;
}

void DeleteOutLookBar(VOutLookBar* bar) { delete bar; }
