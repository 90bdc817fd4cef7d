#pragma once

// Which pages, tabs and chart settings go with an instrument, and the groups of tabs for extended markets.

#include <span>
#include <string>
#include <vector>

int GetCodeTabKind(int index);
int GetCodeGroupForTabs(int index);
int GetCodeGroupForCom(int index);
int GetCodeGroupForUnit(int index);
int GetCodeGroupForInfo(int index);

// Tabs below a page
struct ExtTabEntry
{
    std::string title;
    std::string tip;
    int id = 0;
    bool isMarked = false;
};
struct ExtTabOptions // from the login and the edition's settings
{
    bool hasGridPages = false;
    std::string webTitle;
    std::string webAddress; // empty: no such tab
    std::vector<ExtTabEntry> infoTabs;
};
extern ExtTabOptions g_extTabOptions;
extern std::vector<ExtTabEntry> g_extTabs;
void BuildExtTabList(int pageKind);

// Groups of categories that the tabs of the quote grid open
struct MarketGroupEntry
{
    const char* name;
    int id; // CommandFirstMarket and the market's number where it stands for a market
    enum Kind { Market, Block, Fixed } kind;
};
std::span<const MarketGroupEntry> GetMarketGroupTable(int group); // 2 to 5
int FindCodeConfigGroup(int category, int block, int& group);     // position within the group, -1 when there is none
bool IsMarketInGroupTable(int group, int market);
void GetDefaultTabCategories(int (&categories)[6], int (&extras)[6]);
