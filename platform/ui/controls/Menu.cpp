/*
 * Holds a menu as a tree of entries in memory, where an entry with a submenu owns it through its
 * popup pointer. Nearly all lookups and changes go through Locate, which takes either a position
 * in this menu or a command id searched through the submenus too. UpdateItems lets a command
 * target set the state of the entries through ItemState, and TrackPopupMenu shows the menu and
 * reports or posts the chosen command.
 */
#include "platform/ui/Menu.h"

#include "platform/ui/Wnd.h"
#include "platform/ui/native/MenuPopup.h"
#include "platform/ui/native/Templates.h"

constexpr unsigned StateFlags = MF_GRAYED | MF_DISABLED | MF_CHECKED;

CMenu::CMenu() = default;
CMenu::~CMenu() = default;
CMenu::CMenu(CMenu&&) noexcept = default;
CMenu& CMenu::operator=(CMenu&&) noexcept = default;

// Submenus are owned by unique pointers, so each is copied in turn through this same constructor.
// The copy shares no entries with the source.
CMenu::CMenu(const CMenu& other) : m_itemsPerColumn(other.m_itemsPerColumn)
{
    m_items.reserve(other.m_items.size());
    for (const Item& item : other.m_items)
        m_items.push_back({ item.id, item.text, item.flags, item.isRadio, item.isTitle, item.icon, item.color, item.data,
            item.popup ? std::make_unique<CMenu>(*item.popup) : nullptr });
}

CMenu& CMenu::operator=(const CMenu& other)
{
    // The copy is complete before the old entries go. That keeps this menu whole if copying
    // throws, and allows a menu to be assigned from one of its own submenus.
    if (this != &other)
        *this = CMenu(other);
    return *this;
}

bool CMenu::LoadMenu(int templateId)
{
    // The lookup gets the address this call returns to, so it depends on who calls LoadMenu; a
    // wrapper around it would pass its own address instead. The menu found is copied, so later
    // changes do not reach the template.
    const CMenu* found = templates::FindMenu(templateId, __builtin_return_address(0));
    if (found)
        *this = *found;
    return found != nullptr;
}

bool CMenu::DestroyMenu()
{
    m_items.clear();
    return true;
}

// ---- Finding entries

// The menu that holds the entry, and its place there.
CMenu* CMenu::Locate(int& position, unsigned flags) const
{
    // By command, position comes in as an id and goes out as an index into the returned menu. If
    // id 101 is the second entry of a submenu, the result is that submenu with position 1. By
    // position, only this menu is looked at.
    auto* self = const_cast<CMenu*>(this);
    if (flags & MF_BYPOSITION)
        return position >= 0 && position < GetMenuItemCount() ? self : nullptr;
    for (int i = 0; i < GetMenuItemCount(); ++i) {
        const Item& item = m_items[static_cast<size_t>(i)];
        // An entry with a submenu is searched, but its own id is never compared. A search that
        // fails leaves position alone, so the id is still intact for the next entry.
        if (item.popup) {
            if (CMenu* below = item.popup->Locate(position, flags))
                return below;
        } else if (item.id == position && !(item.flags & MF_SEPARATOR)) {
            position = i;
            return self;
        }
    }
    return nullptr;
}

CMenu::Item* CMenu::GetItem(int position, unsigned flags) const
{
    // position is a copy here, so the caller keeps its id. The returned pointer is stale once
    // entries are added to or removed from that menu.
    CMenu* menu = Locate(position, flags);
    return menu ? &menu->m_items[static_cast<size_t>(position)] : nullptr;
}

int CMenu::GetMenuItemID(int position) const
{
    const Item* item = GetItem(position, MF_BYPOSITION);
    // A submenu or a missing entry gives -1 and a separator 0, so only values above 0 are commands
    // to send.
    return !item || item->popup ? -1 : item->flags & MF_SEPARATOR ? 0 : item->id;
}

std::string CMenu::GetMenuString(int position, unsigned flags) const
{
    const Item* item = GetItem(position, flags);
    return item ? item->text : std::string();
}

unsigned CMenu::GetMenuState(int position, unsigned flags) const
{
    const Item* item = GetItem(position, flags);
    // MF_POPUP is never stored in the flags and is added here from the popup pointer. All bits set
    // means that there is no such entry.
    return item ? item->flags | (item->popup ? MF_POPUP : 0u) : ~0u;
}

CMenu* CMenu::GetSubMenu(int position) const
{
    const Item* item = GetItem(position, MF_BYPOSITION);
    return item ? item->popup.get() : nullptr;
}

// ---- Changing

bool CMenu::AppendMenu(unsigned flags, int id, std::string_view text) { return InsertMenu(-1, flags | MF_BYPOSITION, id, text); }
bool CMenu::AppendMenu(unsigned flags, CMenu popup, std::string_view text)
{
    return InsertMenu(-1, flags | MF_BYPOSITION, std::move(popup), text);
}

bool CMenu::InsertMenu(int position, unsigned flags, int id, std::string_view text)
{
    CMenu* menu = this;
    // A negative position appends, and one past the end is cut to the end: 9 in a menu of 4
    // entries becomes 4. By command, the new entry goes in front of the one found, in whichever
    // submenu that is.
    if (flags & MF_BYPOSITION)
        position = position < 0 ? GetMenuItemCount() : std::min(position, GetMenuItemCount());
    else if (menu = Locate(position, flags); !menu)
        return false;
    Item item;
    item.id = id;
    item.text = text;
    // MF_BYPOSITION only says how to read the position, and the popup pointer already tells of a
    // submenu, so neither is stored.
    item.flags = flags & ~static_cast<unsigned>(MF_BYPOSITION | MF_POPUP);
    menu->m_items.insert(menu->m_items.begin() + position, std::move(item));
    return true;
}

bool CMenu::InsertMenu(int position, unsigned flags, CMenu popup, std::string_view text)
{
    CMenu* menu = this;
    if (flags & MF_BYPOSITION)
        position = position < 0 ? GetMenuItemCount() : std::min(position, GetMenuItemCount());
    else if (menu = Locate(position, flags); !menu)
        return false;
    // position is an index into menu by now, hence MF_BYPOSITION. It has already been cut to the
    // valid range, so the new entry is sure to stand there when its submenu is attached.
    menu->InsertMenu(position, flags | MF_BYPOSITION, 0, text);
    menu->m_items[static_cast<size_t>(position)].popup = std::make_unique<CMenu>(std::move(popup));
    return true;
}

bool CMenu::RemoveMenu(int position, unsigned flags)
{
    CMenu* menu = Locate(position, flags);
    // Erasing an entry also destroys the submenu that it owns.
    if (menu)
        menu->m_items.erase(menu->m_items.begin() + position);
    return menu != nullptr;
}

void CMenu::AppendTitle(std::string_view text)
{
    // The id 0 keeps the title out of the command updates. AppendMenu puts it last, so back is the
    // new entry.
    AppendMenu(MF_STRING, 0, text);
    m_items.back().isTitle = true;
}

// Replaces only the bits in mask and returns what they were before, or -1 without an entry.
static int ChangeFlags(CMenu::Item* item, unsigned mask, unsigned flags)
{
    if (!item)
        return -1;
    const int before = static_cast<int>(item->flags & mask);
    item->flags = (item->flags & ~mask) | (flags & mask);
    return before;
}

// flags says both how to find the entry and which mark to set; the mask keeps the rest out of the
// entry.
int CMenu::CheckMenuItem(int id, unsigned flags) { return ChangeFlags(GetItem(id, flags), MF_CHECKED, flags); }

bool CMenu::CheckMenuRadioItem(int first, int last, int chosen, unsigned flags)
{
    bool found = false;
    // With 10 to 12 and 11 chosen, 10 and 12 lose their mark and 11 gets it. Gaps in the range are
    // skipped, and the result is false if the chosen one was not found.
    for (int one = first; one <= last; ++one)
        if (Item* item = GetItem(one, flags); item && !item->popup) {
            item->isRadio = true;
            ChangeFlags(item, MF_CHECKED, one == chosen ? static_cast<unsigned>(MF_CHECKED) : 0u);
            found |= one == chosen;
        }
    return found;
}

bool CMenu::SetDefaultItem(int position, bool byPosition)
{
    // The old default of this menu is cleared first, and stays cleared even if the new one is not
    // found.
    for (Item& item : m_items)
        item.flags &= ~static_cast<unsigned>(MF_DEFAULT);
    return ChangeFlags(GetItem(position, byPosition ? MF_BYPOSITION : MF_BYCOMMAND), MF_DEFAULT, MF_DEFAULT) >= 0;
}

bool CMenu::SetItemIcon(int position, int iconId, unsigned flags)
{
    Item* item = GetItem(position, flags);
    if (item)
        item->icon = iconId;
    return item != nullptr;
}

bool CMenu::SetItemColor(int position, COLORREF color, unsigned flags)
{
    Item* item = GetItem(position, flags);
    if (item)
        item->color = color;
    return item != nullptr;
}

// ---- The state of commands

namespace
{

// Writes what a command handler decides straight into the menu entry. It holds a reference, so it
// must not outlive the entry's place in the vector.
struct ItemState : CCmdUI
{
    explicit ItemState(CMenu::Item& which) : item(which) {}
    void Enable(bool on) override
    {
        m_enabled = on;
        // The mask covers both MF_GRAYED and MF_DISABLED. Enabling therefore clears both, while
        // disabling leaves just MF_GRAYED set.
        ChangeFlags(&item, StateFlags & ~MF_CHECKED, on ? 0u : static_cast<unsigned>(MF_GRAYED));
    }
    void SetCheck(int check) override
    {
        m_check = check;
        ChangeFlags(&item, MF_CHECKED, check ? static_cast<unsigned>(MF_CHECKED) : 0u);
    }
    void SetText(std::string_view text) override { item.text = text; }
    CMenu::Item& item;
};

} // namespace

void CMenu::UpdateItems(CCmdTarget* target)
{
    // A handler may add entries and so move them all.
    for (int i = 0; target && i < GetMenuItemCount(); ++i) {
        // The entry is fetched by index in each round and not used again after OnCmdMsg, and the
        // count is read anew as well.
        Item& item = m_items[static_cast<size_t>(i)];
        // Submenus are not entered, so each has to be updated by a call of its own.
        if (item.popup || item.isTitle || item.flags & MF_SEPARATOR || item.id == 0)
            continue;
        ItemState state(item);
        state.m_nID = item.id;
        state.m_nIndex = i;
        state.m_pMenu = this;
        target->OnCmdMsg(item.id, 0, &state);
    }
}

// ---- Tracking

int CMenu::TrackPopupMenu(unsigned flags, int x, int y, CWnd* owner, const CRect* keepFree)
{
    const HWND handle = owner ? owner->m_hWnd : 0;
    int command = 0;
    {
        MenuTracker tracker(handle, flags, nullptr);
        // Placing is left to a callback because the size of the popup is known only to the
        // tracker.
        command = tracker.Run(*this, [&](QSize size) { return PlaceMenu(size, QPoint(x, y), flags, keepFree); });
    }
    // The tracker is already gone at this point. The command is posted, not sent, so its handler
    // runs after this call has returned; with TPM_RETURNCMD the caller acts on the result itself.
    if (command && !(flags & TPM_RETURNCMD))
        PostMessage(handle, WM_COMMAND, MAKEWPARAM(command, 0), 0);
    return command;
}

bool CMenu::IsTracking() { return MenuTracker::Current() != nullptr; }

void CMenu::EndTracking()
{
    if (MenuTracker* tracker = MenuTracker::Current())
        tracker->End();
}
