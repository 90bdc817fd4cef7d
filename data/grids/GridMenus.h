#pragma once

// The menus of the quote grid: of a row, of a column, of the corner beside the titles.

#include "data/grids/GridColumns.h"
#include "platform/ui/Menu.h"

#include <functional>
#include <span>

// Functions that sort what shows, by number; their commands follow one after the other.
struct SortFunction
{
    int number;
    int column;
    bool descending;
};
std::span<const SortFunction> GetSortFunctions();

// Ask first; grids that are open learn of it by WM_GRID_COLUMNS_RESET.
bool ResetColumnOrder(HWND owner);
bool ResetColumnWidth(HWND owner);

enum TabMenu { OverviewMenu = 2, CategoryMenu = 3, RegionMenu = 16, ClassificationMenu = 17, ModelMenu = 25 }; // beside the lists of blocks

CMenu BuildCategoryMenu();
CMenu BuildTabMenu(int menu);                                                                     // what opens from a tab
CMenu BuildCornerMenu(int category = -1, const std::function<bool(int command)>& hasTarget = {}); // with what goes with a list
// Without categories: of a grid that shows a single kind of list. Commands that nobody takes are left out.
CMenu BuildRowMenu(int stock, bool withCategories, const std::function<bool(int command)>& hasTarget);
CMenu BuildColumnMenu(const ColumnChoice& choice);
