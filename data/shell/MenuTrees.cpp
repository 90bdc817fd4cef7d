// The trees of instruments and of functions. They are made from the main menu, so they offer exactly what it does.

#include "data/info/trees/PanelTree.h"
#include "data/manage/CategoryNames.h"
#include "data/shell/MainFrame.h"
#include "platform/base/Text.h"
#include "platform/ui/WindowClass.h"

namespace
{

// Without its key and its underlined letter.
std::string CaptionOf(const CMenu::Item& item)
{
    // The cut is at whichever mark comes first: "K(&K)\tF5" becomes "K".
    return item.text.substr(0, std::min(text::Find(item.text, '\t'), text::Find(item.text, "(&")));
}

// Turns a popup menu into branches and leaves. AddEntries and AddGroup call each other for nested
// popups, and Lists lets the derived tree choose the commands.
class CMenuTree : public CPanelTree
{
protected:
    static constexpr int TreeId = 604, ScrollBarId = 804;
    CMenuTree() : CPanelTree(TreeId, ScrollBarId) {}

    virtual bool Lists(int command) const = 0;

    // Gives null without a frame, a menu bar or an item of this title. AddEntries takes null as an
    // empty menu.
    static const CMenu* FindMenu(std::string_view title)
    {
        CMenuBar* bar = CMainFrame::Current() ? CMainFrame::Current()->GetMenuBar() : nullptr;
        for (int i = 0; bar && i < bar->GetMenu().GetMenuItemCount(); ++i) {
            if (const CMenu::Item& item = *bar->GetMenu().GetItem(i, MF_BYPOSITION); CaptionOf(item) == title)
                return item.popup.get();
        }
        return nullptr;
    }

    void AddEntries(const CMenu* menu, HTREEITEM parent)
    {
        for (int i = 0; menu && i < menu->GetMenuItemCount(); ++i) {
            const CMenu::Item& item = *menu->GetItem(i, MF_BYPOSITION);
            if (item.popup)
                AddGroup(CaptionOf(item), item.popup.get(), parent);
            else if (item.id > 0 && Lists(item.id))
                Add(CaptionOf(item), InfoItemIcon, parent, Command(item.id));
        }
    }

    void AddGroup(std::string_view title, const CMenu* menu, HTREEITEM parent)
    {
        const HTREEITEM group = Add(title, InfoGroupIcon, parent);
        AddEntries(menu, group);
        // The group had to exist first as the parent of its entries. Inner groups are finished
        // before outer ones, so a branch that holds nothing but empty groups disappears as a
        // whole.
        if (!m_tree.ItemHasChildren(group))
            m_tree.DeleteItem(group);
    }
};

class CInstrumentTree : public CMenuTree
{
    bool Lists(int command) const override { return GetCategoryOfCommand(command).has_value(); }
    // The entries stand at the root, without a group for the menu itself.
    void Fill() override { AddEntries(FindMenu("报价"), TVI_ROOT); }
};

class CFunctionTree : public CMenuTree
{
    bool Lists(int) const override { return true; }

    void Fill() override
    {
        // A title that the main menu lacks gives an empty group, which AddGroup removes again.
        for (const char* title : { "定制版面", "分析", "决策", "工具" })
            AddGroup(title, FindMenu(title), TVI_ROOT);
        ExpandLevels(1);
    }
};

// Filling this array at program start registers both classes by name.
const bool registered[] = { RegisterWindowClass<CInstrumentTree>("CInstrumentTree"), RegisterWindowClass<CFunctionTree>("CFunctionTree") };

} // namespace
