#pragma once

// The menus of blocks that open from the tabs of a quote grid: the user's own, concepts, industries, markets.

#include "data/controls/VrlnSwitchEx.h"
#include "platform/ui/Menu.h"

// Lists of blocks, by the code that a tab carries as lParam. Codes from -10 to -99 are the groups of extended markets; below
// -99 they are groups of the tabs above a grid, -(set x 100 + group + 100); positive ones are sub-menus of the menu given in wParam.
enum BlockMenu : int {
    HongKongBlocks = 0,
    ConceptBlocks = -1,
    CompositeBlocks = -2,
    OwnBlocks = -3,
    AllBlocks = -4,
    ClassBlocks = -5,
    IndustryBlocks = -6,
    StyleBlocks = -7,
    IndexBlocks = -8,
    ExtendedCategories = -9,
    FirstMarketGroup = -10,
    LastMarketGroup = -99,
};

CMenu BuildBlockMenu(int code, int menuId = 0); // empty when the list is
bool BuildHkBlockMenu(CMenu& menu);
void SetMenuColumnBreak(int position, CMenu& menu); // the entry starts a new column

// A tab strip's click handler: the chosen command goes to the main window.
void ShowBlockPopupMenu(CVrlnSwitchEx* bar, CWnd* mainWindow, const CRect& item, unsigned message, WPARAM wParam, LPARAM lParam);

// One entry for each extended market: the command is counted by its number for lists, by its place for rankings.
enum class MarketMenu { Lists, Rankings };
void AppendMarketMenuItems(CMenu& menu, MarketMenu kind);
