#pragma once

// The tabs below the quote grid: the user's own in gridtab.dat, and what the program adds while it runs.

#include "data/manage/CategoryNames.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct [[gnu::packed]] GridTabRecord
{
    enum Kind : std::uint8_t { OfUser = 0, ExtendedMarket = 1, Function = 2 }; // the user's alone are saved
    std::uint8_t kind;
    char text[13];
    std::int32_t message; // WM_COMMAND
    std::int32_t command; // CommandMenuTab: a menu opens, the list of which parameter names
    std::int32_t parameter;
    std::int32_t opensMenu;
    std::int32_t category; // shown by this tab; extended markets: their group
    std::uint8_t tabSet;   // shown only among the tabs of: 1 Hong Kong, 2 futures; this is no number of TabSet
    std::uint8_t reserved[3];
};
static_assert(sizeof(GridTabRecord) == 38);

GridTabRecord MakeGridTab(GridTabRecord::Kind kind, std::string_view title, int command, int category, int parameter = 0);
std::vector<GridTabRecord> GetStandardGridTabs(); // of a user who has chosen none

std::vector<GridTabRecord>& GetGridTabs(); // read at the first call
void LoadGridTabs(bool withAdded = true);  // without: only what the file holds, to be edited
bool SaveGridTabs();
void SyncGridTabBlocks(); // the user's blocks have changed: tabs find theirs by name
void SetGridTabName(int userBlock, std::string_view name);

bool IsLocalCommandHidden(int command);                     // the list behind it can't exist here
bool IsGridTabHidden(const GridTabRecord& tab, int tabSet); // belongs to another kind of market
