#include "data/grids/GridTabs.h"

#include "data/formula/signals/StrategySignals.h"
#include "data/grids/GridRow.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/BlockTable.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/history/DataChecks.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Message.h"
#include "data/grids/BlockMenus.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabSets.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LinkState.h"

#include <cstring>

namespace
{

enum TabSetMember : std::uint8_t { OfNoSet, OfHongKong, OfDomesticFutures }; // GridTabRecord::tabSet

TabSetMember GetTabSetMember(const GuiMarketSet& set)
{
    for (const GuiMarketSet::Slot& slot : set.slots) {
        if (slot.market == HongKongMainBoard)
            return OfHongKong;
        if ((slot.market >= FirstCommodityExchange && slot.market <= LastCommodityExchange) || slot.market == IndexFuturesMarket)
            return OfDomesticFutures;
    }
    return OfNoSet;
}

// Lists that models choose.
void AddFunctionTabs(std::vector<GridTabRecord>& tabs)
{
    const GridOptions& options = GetGridOptions();
    const bool hasRises = g_HostOptions.signalService && options.hasRiseTabs;
    const bool hasDecisions = g_HostOptions.signalService && options.hasDecisionTabs && !hasRises;
    const struct { bool isOffered; const char* title; int category; } functions[] = {
        { hasRises, "个股拉升", CategorySignal3 },
        { hasDecisions, "即时决策", CategorySignal0 },
        { hasDecisions, "先锋模型", CategorySignal1 },
        { !g_strategySignals.records.empty(), "决策信号", CategoryStrategy },
        { options.hasFlowTab && g_HostOptions.secondCodeSet, "资金选股", CategoryFlowTop },
    };
    for (const auto& function : functions) {
        if (function.isOffered)
            tabs.push_back(
                MakeGridTab(GridTabRecord::Function, function.title, CommandFirstCategory + function.category, function.category));
    }
}

void AddExtendedTabs(std::vector<GridTabRecord>& tabs)
{
    if (GetGridOptions().joinsMarkets) {
        tabs.push_back(MakeGridTab(GridTabRecord::ExtendedMarket, "港板块", CommandMenuTab, -1, HongKongBlocks));
        tabs.back().tabSet = OfHongKong;
    }
    for (size_t group = 0; group < g_dsGroups.size(); ++group) {
        const GuiMarketSet& set = g_dsGroups[group];
        if (set.slots.empty())
            continue;
        const int number = static_cast<int>(group);
        const bool hasMenu = set.slots.size() > 1;
        tabs.push_back(MakeGridTab(GridTabRecord::ExtendedMarket, set.name,
            hasMenu ? CommandMenuTab : CommandFirstMarket + set.slots.front().market, number, hasMenu ? FirstMarketGroup - number : 0));
        tabs.back().tabSet = GetTabSetMember(set);
    }
}

// Finds the block that a tab is named after; its place in the list changes. A tab has only the beginning of a long name, and two names
// may begin alike: then it stays with its block.
template <typename Block>
int FindBlockOf(const GridTabRecord& tab, const std::vector<Block>& blocks, int now)
{
    const auto isIts = [&tab](const Block& block) {
        GridTabRecord named {};
        text::SetField(named.text, block.name);
        return text::EqualNoCase(text::Field(named.text), text::Field(tab.text));
    };
    if (now >= 0 && now < std::ssize(blocks) && isIts(blocks[static_cast<size_t>(now)]))
        return now;
    const auto found = std::ranges::find_if(blocks, isIts);
    return found == blocks.end() ? -1 : static_cast<int>(found - blocks.begin());
}

void BindToBlock(GridTabRecord& tab)
{
    const struct { int first; int last; const std::vector<SystemBlock>& blocks; } lists[] = {
        { CommandFirstConceptBlock, CommandLastConceptBlock - 1, g_conceptBlocks },
        { CommandFirstStyleBlock, CommandLastStyleBlock - 1, g_styleBlocks },
        { CommandFirstIndexBlock, CommandLastIndexBlock - 1, g_indexBlocks },
    };
    for (const auto& list : lists) {
        if (tab.command < list.first || tab.command > list.last)
            continue;
        tab.command = list.first + FindBlockOf(tab, list.blocks, tab.command - list.first);
        return;
    }
}

std::string TabFilePath() { return g_strUserPath + "gridtab.dat"; }

bool IsSound(const GridTabRecord& tab)
{
    return tab.kind <= GridTabRecord::Function && tab.message == WM_COMMAND && userfiles::IsName(text::Field(tab.text));
}

std::vector<GridTabRecord> ReadTabs(bool withAdded)
{
    constexpr size_t mostTabs = 200;
    std::vector<GridTabRecord> tabs = userfiles::ReadRecords(TabFilePath(), mostTabs, IsSound).value_or(std::vector<GridTabRecord>());
    if (tabs.empty())
        return GetStandardGridTabs();
    for (GridTabRecord& tab : tabs) {
        tab.text[sizeof tab.text - 1] = 0;
        if (withAdded)
            BindToBlock(tab);
    }
    return tabs;
}

std::vector<GridTabRecord> g_tabs;
bool g_areTabsRead = false;

void OnBlockRenamed(int block, std::string_view name)
{
    SetGridTabName(block, name);
    SaveGridTabs();
}

void OnBlockTableChanged()
{
    SyncGridTabBlocks();
    g_viewList.SendToAll(WM_GRID_RESETTABS);
}

const BlockTableFollower follower(OnBlockRenamed, OnBlockTableChanged);

} // namespace

GridTabRecord MakeGridTab(GridTabRecord::Kind kind, std::string_view title, int command, int category, int parameter)
{
    GridTabRecord tab {};
    tab.kind = kind;
    text::SetField(tab.text, title);
    tab.message = WM_COMMAND;
    tab.command = command;
    tab.parameter = parameter;
    tab.opensMenu = command == CommandMenuTab;
    tab.category = category;
    return tab;
}

std::vector<GridTabRecord> GetStandardGridTabs()
{
    struct { const char* title; int command; int category; int parameter; } constexpr tabs[] = {
        { "Ａ股", CommandAShares, CategoryAShares, 0 },
        { "中小", CommandSmallBoard, CategorySmallBoard, 0 },
        { "创业", CommandGrowthBoard, CategoryGrowthBoard, 0 },
        { "Ｂ股", CommandBShares, CategoryBShares, 0 },
        { "基金", CommandListedFunds, CategoryFunds, 0 },
        { "债券", CommandBonds, CategoryBonds, 0 },
        { "自选", CommandFavorites, CategoryFavorites, 0 },
        { "板块指数", CommandBlockIndexes, CategoryBlockIndexes, 0 },
        { "行业", CommandMenuTab, -1, IndustryBlocks },
        { "概念", CommandMenuTab, -1, ConceptBlocks },
        { "地区", CommandMenuTab, -1, RegionMenu },
        { "自定", CommandMenuTab, -1, OwnBlocks },
    };
    std::vector<GridTabRecord> made;
    for (const auto& tab : tabs)
        made.push_back(MakeGridTab(GridTabRecord::OfUser, tab.title, tab.command, tab.category, tab.parameter));
    return made;
}

std::vector<GridTabRecord>& GetGridTabs()
{
    if (!g_areTabsRead)
        LoadGridTabs();
    return g_tabs;
}

void LoadGridTabs(bool withAdded)
{
    g_areTabsRead = true;
    g_tabs.clear();
    const bool withMarkets = withAdded && g_state.hasExtendedMarkets;
    if (withMarkets && g_dsOptions.tabFirst)
        AddExtendedTabs(g_tabs);
    if (withAdded)
        AddFunctionTabs(g_tabs);
    const std::vector<GridTabRecord> own = ReadTabs(withAdded);
    g_tabs.insert(g_tabs.end(), own.begin(), own.end());
    if (withMarkets && !g_dsOptions.tabFirst)
        AddExtendedTabs(g_tabs);
}

bool SaveGridTabs()
{
    std::string bytes;
    for (const GridTabRecord& tab : GetGridTabs()) {
        if (tab.kind == GridTabRecord::OfUser)
            bytes.append(reinterpret_cast<const char*>(&tab), sizeof tab);
    }
    return userfiles::Write(TabFilePath(), bytes);
}

void SyncGridTabBlocks()
{
    LoadGridTabs(false);
    for (GridTabRecord& tab : g_tabs) {
        if (tab.command < CommandFirstUserBlock || tab.command > CommandLastUserBlock)
            continue;
        const int place = FindBlockOf(tab, g_userBlocks, tab.command - CommandFirstUserBlock);
        tab.command = place < 0 ? int { CommandLastUserBlock } : CommandFirstUserBlock + place;
    }
    SaveGridTabs();
    LoadGridTabs();
}

void SetGridTabName(int userBlock, std::string_view name)
{
    for (GridTabRecord& tab : GetGridTabs()) {
        if (tab.command == CommandFirstUserBlock + userBlock)
            text::SetField(tab.text, name);
    }
}

bool IsLocalCommandHidden(int command)
{
    return IsLocalCmdUnavailable(command) || (command == CommandOwnInstruments && GetLocalInstruments().empty());
}

bool IsGridTabHidden(const GridTabRecord& tab, int tabSet)
{
    switch (tabSet) {
    case CommonTabs: return IsLocalCommandHidden(tab.command);
    case ShareTabs: return tab.kind != GridTabRecord::OfUser || tab.command == CommandListedFunds || IsLocalCommandHidden(tab.command);
    case HongKongTabs: return tab.tabSet != OfHongKong;
    case FuturesTabs: return tab.tabSet != OfDomesticFutures;
    default: return false;
    }
}
