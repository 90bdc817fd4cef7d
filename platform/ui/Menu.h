#pragma once

// Menus: entries by id or by place, sub-menus, columns, colours and icons. Drawn by the layer itself.

#include "platform/ui/Gdi.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CCmdTarget;
class CWnd;

enum MenuFlag : unsigned {
    MF_BYCOMMAND = 0,
    MF_BYPOSITION = 0x400,
    MF_STRING = 0,
    MF_ENABLED = 0,
    MF_UNCHECKED = 0,
    MF_GRAYED = 1,
    MF_DISABLED = 2,
    MF_CHECKED = 8,
    MF_POPUP = 0x10,
    MF_MENUBARBREAK = 0x20,
    MF_MENUBREAK = 0x40,
    MF_SEPARATOR = 0x800,
    MF_DEFAULT = 0x1000,
};
enum TrackMenuFlag : unsigned {
    TPM_LEFTALIGN = 0,
    TPM_LEFTBUTTON = 0,
    TPM_TOPALIGN = 0,
    TPM_RIGHTBUTTON = 2,
    TPM_CENTERALIGN = 4,
    TPM_RIGHTALIGN = 8,
    TPM_VCENTERALIGN = 0x10,
    TPM_BOTTOMALIGN = 0x20,
    TPM_NONOTIFY = 0x80,
    TPM_RETURNCMD = 0x100,
};

class CMenu
{
public:
    struct Item
    {
        int id = 0;
        std::string text;     // "删除(&D)\tDel"
        unsigned flags = 0;   // MF_GRAYED, MF_CHECKED, MF_SEPARATOR, MF_MENUBREAK, MF_DEFAULT
        bool isRadio = false; // a dot instead of a tick
        bool isTitle = false; // a heading, not to be chosen
        int icon = 0;         // of the program's own
        std::optional<COLORREF> color;
        std::uintptr_t data = 0;
        std::unique_ptr<CMenu> popup;
    };

    CMenu();
    ~CMenu();
    CMenu(const CMenu& other); // with all sub-menus
    CMenu& operator=(const CMenu& other);
    CMenu(CMenu&&) noexcept;
    CMenu& operator=(CMenu&&) noexcept;

    bool LoadMenu(int templateId); // false: no such template
    bool CreatePopupMenu()
    {
        DestroyMenu();
        return true;
    }
    bool CreateMenu() { return CreatePopupMenu(); }
    bool DestroyMenu();

    // Entries are named by command id, also in sub-menus, or with MF_BYPOSITION by their place from 0.
    bool AppendMenu(unsigned flags, int id = 0, std::string_view text = {});
    bool AppendMenu(unsigned flags, CMenu popup, std::string_view text);
    bool InsertMenu(int position, unsigned flags, int id = 0, std::string_view text = {}); // before it; -1 with MF_BYPOSITION: at the end
    bool InsertMenu(int position, unsigned flags, CMenu popup, std::string_view text);
    bool RemoveMenu(int position, unsigned flags);
    void AppendTitle(std::string_view text);

    int GetMenuItemCount() const { return static_cast<int>(m_items.size()); }
    int GetMenuItemID(int position) const; // 0 for a separator, -1 for a sub-menu or beyond the end
    std::string GetMenuString(int position, unsigned flags) const;
    unsigned GetMenuState(int position, unsigned flags) const; // ~0u: no such entry
    CMenu* GetSubMenu(int position) const;
    Item* GetItem(int position, unsigned flags) const;

    int CheckMenuItem(int id, unsigned flags);
    bool CheckMenuRadioItem(int first, int last, int chosen, unsigned flags);
    bool SetDefaultItem(int position, bool byPosition = false);
    bool SetItemIcon(int position, int iconId, unsigned flags = MF_BYCOMMAND);
    bool SetItemColor(int position, COLORREF color, unsigned flags = MF_BYCOMMAND);

    // Long lists in columns: a new one after so many entries; 0 for one column. Breaks set by hand hold as well.
    void SetItemsPerColumn(int count) { m_itemsPerColumn = count; }
    int GetItemsPerColumn() const { return m_itemsPerColumn; }

    // Shows the menu at a point of the screen and waits. The owner first gets WM_INITMENUPOPUP for each menu that opens
    // (wParam the CMenu, lParam its place), and then the chosen command with WM_COMMAND; with TPM_RETURNCMD the command
    // is the answer instead. 0: nothing was chosen.
    int TrackPopupMenu(unsigned flags, int x, int y, CWnd* owner, const CRect* keepFree = nullptr);
    static bool IsTracking();
    static void EndTracking(); // closes every open menu

    // Asks a target's update handlers for the state of all entries; those without a handler stay as they are.
    void UpdateItems(CCmdTarget* target);

    // Colours by a rule that holds for every menu and menu bar; entries with a colour of their own keep it.
    using ColorRule = std::function<std::optional<COLORREF>(const Item&)>;
    static void SetColorRule(ColorRule rule);

private:
    CMenu* Locate(int& position, unsigned flags) const;
    std::vector<Item> m_items;
    int m_itemsPerColumn = 0;
};
