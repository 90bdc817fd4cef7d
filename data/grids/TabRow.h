#pragma once

// A row of tabs at a table. A tab sends its command to the table's window, or opens a menu of lists; the row knows which list each
// tab stands for.

#include "data/controls/VrlnSwitchEx.h"
#include "data/manage/CategoryNames.h"

class CTabRow : public CVrlnSwitchEx
{
public:
    static constexpr int Height = 24;

    // After a menu has closed the host gets WM_GRID_SYNCTABS: nothing may have been chosen.
    bool CreateIn(CWnd* host, int id, int style = SwitchBelow);
    int Place(int left, int top, int room); // gives its width

    void Clear();
    void AddTab(std::string_view title, int command, int menu = 0, COLORREF color = CLR_INVALID); // a menu with CommandMenuTab
    void AddListedTabs(int tabSet);                                                               // the user's, and the markets

    CategoryChoice GetChoice(int tab) const { return m_choices.at(static_cast<size_t>(tab)); }
    void SetChoice(int tab, const CategoryChoice& choice) { m_choices.at(static_cast<size_t>(tab)) = choice; }
    int FindTab(const CategoryChoice& choice) const;      // -1
    int FindMenuTab(int menu) const;                      // NoSelection
    bool SelectCategoryTab(const CategoryChoice& choice); // its own tab, else that of the menu that has it

private:
    void OpenMenu(CWnd* host, const CRect& item, int menu);

    std::vector<CategoryChoice> m_choices;
};
