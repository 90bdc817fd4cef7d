#pragma once

// What the tabs above quote grids offer: sets of columns, pages of outside modules, links of the edition. There is one set of
// tabs for all instruments, one for shares, and four for other markets.

#include "modules/api/TabSets.h"

#include <string>

enum TabSet { CommonTabs, ShareTabs, HongKongTabs, FundTabs, FuturesTabs, ForeignTabs, TabSetCount };

// What the edition (Revazez.dll) and the user (user.ini) have chosen around quote grids.
struct GridOptions
{
    bool usesTabSets = false;        // each kind of market has tabs of its own; else one row holds all
    bool hasClassifications = false; // industries can take the place of the categories
    bool hasScriptPages = false;
    bool hasAnalysisPages = false;
    bool hasMarketMenu = false; // "大盘" before the categories
    bool joinsMarkets = false;  // the menu of categories is called "深沪"
    bool hidesCategoryMenu = false;
    bool hasModelMenu = false;
    bool hidesOrderSizes = false;
    bool hasRiseTabs = false;       // a tab for the shares that a model sees rise; it takes the place of the next ones
    bool hasDecisionTabs = false;   // tabs for the lists that decision models choose
    bool hasFlowTab = false;        // a tab for the shares with the strongest flow of money
    bool hasShortFundLists = false; // brokers' products without their type and risk
    bool hidesSideBars = false;     // whenever another category opens
};
const GridOptions& GetGridOptions(); // read with the tabs

void LoadGridTabSets(); // with each table of instruments: a login may bring other rights
void FreeGridTabSets();
const Vorn_Info& GetGridTabSet(int set); // empty for a number that stands for nothing

// Places in the lists of a set; -1 for none.
int FindTabSetGroupOfItem(int set, int item);
int GetTabSetPageItem(int set, int page);
int FindTabSetFirstPage(int set, int item);
int GetTabSetPagePosition(int set, int page);     // among those of its item
std::string GetTabSetPageFile(int set, int page); // empty for grids, and where the name can't be a file's

enum { TabOfColumns = 1, LastTabOfColumns = 6, TabOfLink = 7 }; // types of pages that are quote grids
