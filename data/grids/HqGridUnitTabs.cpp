// The rows of tabs: above the grid what is shown of instruments, below it which.

#include "data/frame/Links.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabs.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/BlockMenus.h"
#include "data/ids/GridCommands.h"
#include "data/pages/PageServices.h"
#include "data/quote/OemOptions.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/history/DataChecks.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <utility>

namespace
{

// A grid on a page of several units often shows a single kind of list. This is its only tab, with the list or the menu that the tab
// opens.
struct SingleRow
{
    const char* title;
    int category;
    int block;
    int menu; // 0: none
};
// FillSingleTab picks the row with the index rowMode - 1, so the order here is part of the meaning
// of a row mode: mode 1 is "Ａ股", mode 9 is "地区" with RegionMenu. A row put in between shifts the
// modes after it. A block of -1 goes with the categories that have no blocks.
constexpr SingleRow singleRows[] = {
    { "Ａ股", CategoryAShares, -1, 0 }, { "Ｂ股", CategoryBShares, -1, 0 }, { "权证", CategoryWarrants, -1, 0 }, { "债券", CategoryBonds, -1, 0 }, { "基金", CategoryFunds, -1, 0 }, { "三板", CategoryThirdBoard, -1, 0 }, { "板块指数", CategoryBlockIndexes, -1, 0 },
    { "自选", CategoryFavorites, -1, 0 }, { "地区", CategoryBlocks, BlockRegion, RegionMenu }, { "行业", CategoryBlocks, BlockIndustry, IndustryBlocks }, { "概念", CategoryBlocks, BlockConcept, ConceptBlocks },
    { "风格", CategoryBlocks, BlockStyle, StyleBlocks }, { "指数", CategoryBlocks, BlockIndex, IndexBlocks }, { "组合", CategoryBlocks, BlockComposite, CompositeBlocks }, { "自定", CategoryBlocks, BlockUser, OwnBlocks },
    { "证监会行业", CategoryBlocks, BlockClass0, ClassBlocks }, { "持仓", CategoryTradeCache, -1, 0 }, { "沪Ａ", CategoryShAShares, -1, 0 }, { "深Ａ", CategorySzAShares, -1, 0 }, { "中小", CategorySmallBoard, -1, 0 }, { "创业", CategoryGrowthBoard, -1, 0 },
    { "A+H对照", CategoryHShares, -1, 0 }, { "港股关联权证", CategoryLinks, -1, 0 }, { "系统定义板块", CategoryBlocks, BlockExtended, ExtendedCategories },
};

// Classifications of industries: the list of their entries, and the command that opens its first.
struct IndustryList
{
    const char* name;
    int list;
    int command;
};
// Indexed by m_classification, so the order must match its values. The first row stands for
// PlainCategories and has no list, hence -1.
constexpr IndustryList industryLists[] = {
    { "常规", -1, 0 },
    { "Quelmar", ClassListQzvnhy, CommandFirstClass2 },
    { "证监会", ClassListZjhhy, CommandFirstClass0 },
    { "申万", ClassListSwhy, CommandFirstClass4 },
};

// Sets of columns: their number, the command that shows them, what they are sorted by, and what the grid becomes with them.
struct ColumnSet
{
    int command;
    int set;
    int sortColumn;
    int kind = SharesKind;
};
// OnTabClick and SetLinkFlag index these rows by position, while ShowColumnSet searches them by
// command. A new row therefore belongs at the end, and the upper bound of 5 in OnTabClick has to
// grow with it.
constexpr ColumnSet columnSets[] = {
    { CommandQuoteColumns, QuoteSet, CodeColumn },
    { CommandSecondColumnSet, FlowSet, NetBuyingRateColumn },
    { CommandThirdColumnSet, OrderSizeSet, NetInflowColumn },
    { CommandDayFlowColumns, FlowDaySet, DdxColumn, FlowDayKind },
    { CommandBookFlowColumns, OrderBookSet, BookOrderDifferenceColumn, OrderBookKind },
    { CommandManyDaysFlowColumns, FlowManyDaysSet, ShortDdxColumn, FlowManyDaysKind },
};

// Tells by code whether an entry lies under a parent, at whatever depth: callers test the level
// themselves. An entry matches its own code too, which is why it is ruled out first.
bool IsChildOf(int list, int entry, int parent)
{
    const CConfigTables& tables = *g_configTables;
    if (list == ClassListZjhhy)
        return entry != parent && tables.IsZjhhyPrefix(static_cast<float>(tables.GetEntry(list, entry)->number), parent);
    return entry != parent && tables.MatchEntryCode(list, tables.GetEntryCode(list, entry), parent);
}

} // namespace

bool CHqGridUnit::UsesModeButton() const { return m_tabSet <= ShareTabs && !m_isEmbedded && GetGridOptions().hasClassifications; }

// The order matters. FindShownPage sets m_page and m_item, which UpdateRowFlags and FillPageRow
// read, and the classification must be plain again before the button and the bar below the grid
// are filled from it. LayOut comes last, when the rows have their tabs.
void CHqGridUnit::InitTabs(int tabSet, int rowMode)
{
    m_tabSet = tabSet;
    FindShownPage();
    m_classification = PlainCategories;
    UpdateRowFlags();
    FillGroupRow();
    FillPageRow();
    FillModeButton();
    FillSwitchBar(rowMode);
    LayOut();
}

// Finds the tab above the grid that belongs to what shows, or else takes the first one. A page that these tabs lack gives way to the
// grid.
void CHqGridUnit::FindShownPage()
{
    const std::vector<TabSetPage>& pages = GetGridTabSet(m_tabSet).pages;
    const auto isShown = [this](const TabSetPage& page) {
        // A page of the grid is known by its set of columns, since its type is that set plus
        // TabOfColumns. Other pages are known by their name.
        return page.kind == m_paneKind
            && (ShowsGrid() ? page.type == m_grid.GetColumnSet() + TabOfColumns : text::Field(page.name) == m_pageName);
    };
    auto shown = std::ranges::find_if(pages, isShown);
    if (shown == pages.end() && !ShowsGrid()) {
        m_paneKind = QuoteGridPage;
        shown = std::ranges::find_if(pages, isShown);
    }
    // Without a match the index is 0 even if the set has no pages at all, so users of m_page must
    // check it against the size.
    m_page = shown == pages.end() ? 0 : static_cast<int>(shown - pages.begin());
    m_item = shown == pages.end() ? 0 : shown->item;
}

void CHqGridUnit::UpdateRowFlags()
{
    const Vorn_Info& tabs = GetGridTabSet(m_tabSet);
    const bool hasTabs = !m_isEmbedded && !tabs.pages.empty();
    m_showsGroupRow = hasTabs && !tabs.groups.empty();
    // The page row shows only while the chosen page has type 0. The bound is tested before the
    // page is read.
    m_showsPageRow = hasTabs && m_page < std::ssize(tabs.pages) && tabs.pages[static_cast<size_t>(m_page)].type == 0;
    m_showsSubCategoryRow =
        UsesModeButton() && !ShowsScriptPage() && m_classification != PlainCategories && m_subCategoryRow->GetItemCount() > 0;
}

// The list that a tab set would open with: the one last seen in it, else its default, else the
// first market of its group. An index of 0 or outside the sets gives the list that shows now.
CategoryChoice CHqGridUnit::GetTabCategory(int index) const
{
    if (index <= 0 || index >= TabSetCount)
        return GetCategory();
    const CategoryChoice last = m_tabSetCategories[static_cast<size_t>(index)];
    int set = ShareTabs;
    // What was noted by SyncTabSet is used again only if it still belongs to the same set.
    // FindCodeConfigGroup writes the set that it finds into its last argument. The list of
    // ShareTabs is taken without this test.
    if (index == ShareTabs || (FindCodeConfigGroup(last.category, last.block, set) >= 0 && set == index))
        return last;

    // The second host has told its list of markets since, which may lack this one.
    int categories[TabSetCount], blocks[TabSetCount];
    GetDefaultTabCategories(categories, blocks);
    if (categories[index] >= CategoryExtended)
        return { categories[index], -1 };
    const auto first =
        std::ranges::find_if(g_dsMarkets, [index](const DsMarketRecord& market) { return IsMarketInGroupTable(index, market.market); });
    // The category of such a market is its position in g_dsMarkets plus CategoryExtended, so the
    // third market is CategoryExtended + 2. It holds only as long as that table keeps its order.
    return first == g_dsMarkets.end() ? GetCategory()
                                      : CategoryChoice { CategoryExtended + static_cast<int>(first - g_dsMarkets.begin()), -1 };
}

// ---- Above the grid

bool CHqGridUnit::HasFlowColumns() const { return IsCategory0Or1Or17To24(m_grid.GetKind()); }

// Of Hong Kong shares, futures and the like no host knows who buys and sells.
bool CHqGridUnit::IsItemOffered(int item) const
{
    const int page = FindTabSetFirstPage(m_tabSet, item);
    if (m_offersFlows || page < 0)
        return page >= 0;
    const TabSetPage& first = GetGridTabSet(m_tabSet).pages[static_cast<size_t>(page)];
    // Only the first page of an item is looked at. Without money flow the item goes if that page
    // is a grid page with a type strictly between TabOfColumns and TabOfLink; the first set of
    // columns, the links and pages of other kinds stay.
    return first.kind != QuoteGridPage || first.type <= TabOfColumns || first.type >= TabOfLink;
}

void CHqGridUnit::FillGroupRow()
{
    m_groupRow->DeleteAllItems();
    if (m_isEmbedded)
        return;
    const Vorn_Info& tabs = GetGridTabSet(m_tabSet);
    const COLORREF colors[] = { CLR_INVALID, GetTheme().warning, g_scheme[SchemeOutput1 + 2] };
    for (size_t group = 0; group < tabs.groups.size(); ++group) {
        int first = -1, count = 0;
        for (int item = 0; item < std::ssize(tabs.items); ++item) {
            if (FindTabSetGroupOfItem(m_tabSet, item) != static_cast<int>(group) || !IsItemOffered(item))
                continue;
            // Keeps the first item that is offered while counting the rest. A group with exactly
            // one needs no menu, and its tab then carries this item.
            first = count++ ? first : item;
        }
        if (!count)
            continue;
        // Groups without an offered item are skipped, so the place of a tab can be lower than the
        // number of its group. SelectGroup has to work out the group from lParam for this reason.
        const int place = m_groupRow->GetItemCount();
        const std::string_view name = text::Field(tabs.groups[group].text);
        // A menu tab packs set and group into a negative lParam: group 2 of set 1 gives -(2 + 100
        // + 100) = -202. This has room for 100 groups in a set.
        if (count == 1)
            m_groupRow->InsertItem(place, name, WM_GRID_TABITEM, static_cast<WPARAM>(m_tabSet), first);
        else
            m_groupRow->InsertItem(
                place, name, WM_GRID_TABITEM, CommandMenuTab, -(static_cast<int>(group) + m_tabSet * 100 + 100), ItemCallsHandler);
        m_groupRow->SetItemTextColor(place, colors[std::min<size_t>(tabs.groups[group].color, 2)]);
    }
}

void CHqGridUnit::FillPageRow()
{
    m_pageRow->DeleteAllItems();
    const Vorn_Info& tabs = GetGridTabSet(m_tabSet);
    for (int page = 0; page < std::ssize(tabs.pages); ++page) {
        const TabSetPage& one = tabs.pages[static_cast<size_t>(page)];
        // The tab carries the index of the page in the whole set, not its position among the tabs
        // of this item. SetCurSel below needs the position and has it converted.
        if (one.item == m_item)
            m_pageRow->InsertItemWithTip(m_pageRow->GetItemCount(), text::Field(one.text), text::Field(one.tip), WM_GRID_TABPAGE,
                static_cast<WPARAM>(m_tabSet), page);
    }
    m_pageRow->SetCurSel(GetTabSetPagePosition(m_tabSet, m_page));
}

// Selects the tab of what shows. The columns may have been chosen by a command instead of a click on a tab, and a market without
// money flow has prices whatever was chosen.
void CHqGridUnit::SelectGroup()
{
    const bool hasOnlyPrices = ShowsGrid() && !HasFlowColumns();
    const int group = FindTabSetGroupOfItem(m_tabSet, hasOnlyPrices ? 0 : m_item);
    for (int i = 0; i < m_groupRow->GetItemCount(); ++i) {
        const SwitchItemRecord* tab = m_groupRow->GetItem(i);
        // Undoes the packing of FillGroupRow: -202 becomes 202 - 100 = 102, and the remainder by
        // 100 is group 2. A tab that opens its item directly carries the item, whose group is
        // looked up.
        const int its = tab->Has(ItemCallsHandler) ? static_cast<int>(-tab->lParam - 100) % 100
                                                   : FindTabSetGroupOfItem(m_tabSet, static_cast<int>(tab->lParam));
        if (its == group)
            m_groupRow->SetCurSel(i);
    }
}

// The index is a page of the set if isPage is true, else an item, which opens its first page. An
// index without an item does nothing.
void CHqGridUnit::OnTabClick(bool isPage, int tabSet, int index)
{
    const Vorn_Info& tabs = GetGridTabSet(tabSet);
    const int page = isPage ? index : FindTabSetFirstPage(tabSet, index);
    const int item = GetTabSetPageItem(tabSet, page);
    if (item < 0)
        return;
    const TabSetPage& shown = tabs.pages[static_cast<size_t>(page)];
    // A link opens outside the grid, so the selected tab, the page and the pane stay as they are.
    if (shown.kind == QuoteGridPage && shown.type >= TabOfLink) {
        const size_t link = shown.type - TabOfLink;
        if (link < g_oemOptions.VornBarLinks.size())
            OpenLink(g_oemOptions.VornBarLinks[link].address);
        return;
    }
    // Must come before the members below are set: InitTabs derives m_item and m_page from what
    // still shows and would overwrite the choice.
    if (tabSet != m_tabSet)
        InitTabs(tabSet, m_rowMode);
    m_item = item;
    m_page = page;
    m_paneKind = shown.kind;
    m_pageName = text::Field(shown.name);
    m_caption = text::Field(shown.tip);
    // The page row lists the pages of m_item, and the flags depend on m_page, so both follow the
    // assignments and precede the layout.
    FillPageRow();
    UpdateRowFlags();
    MakePane();
    LayOut();
    // The pane already counts as a grid here, so ShowColumnSet finds no page to leave and doesn't
    // lay out again.
    if (ShowsGrid())
        ShowColumnSet(columnSets[std::clamp(shown.type - TabOfColumns, 0, 5)].command);
    else
        ShowPage(GetTabSetPageFile(tabSet, page));
    Host->SendMessage(WM_GRID_TITLECHANGED);
    Host->Invalidate();
}

// Returns false if the first tab is already chosen, so that the caller can tell whether anything
// was done.
bool CHqGridUnit::ReturnToFirstTab()
{
    if (m_item == 0 && m_page == 0)
        return false;
    OnTabClick(false, m_tabSet, 0);
    return true;
}

// Shows the columns of a command and, where the market has no such data, another list with them.
// Commands that are not in columnSets are ignored.
void CHqGridUnit::ShowColumnSet(int command)
{
    const auto set =
        std::find_if(std::begin(columnSets), std::end(columnSets), [command](const ColumnSet& one) { return one.command == command; });
    if (set == std::end(columnSets))
        return;
    static bool isDataChecked = false; // it is said once
    // The flag is exchanged last in the condition, so other commands and embedded grids don't use
    // up the single check.
    if (command == CommandManyDaysFlowColumns && !m_isEmbedded && !std::exchange(isDataChecked, true))
        CheckMin5DataComplete(LocalHistory::Days, WhenIncomplete::Tell);
    const GridSort sort { set->sortColumn, true };
    const CategoryChoice before = GetCategory();
    // Flow columns on a list without money flow lead to the A shares, and the list left behind is
    // kept in m_beforeFlows. Going back to the quote columns restores it. From a futures list, for
    // example, the flow command shows A shares and the quote command the futures again. Both tests
    // must run before the list is switched.
    const bool leavesList = set->set != QuoteSet && !HasFlowColumns();
    const bool leadsBack = set->set == QuoteSet && m_beforeFlows != CategoryChoice();
    const CategoryChoice list = leavesList ? CategoryChoice { CategoryAShares, -1 } : leadsBack ? m_beforeFlows : before;
    m_grid.SetColumnSet(set->set);
    const bool leavesPage = std::exchange(m_paneKind, int { QuoteGridPage }) != QuoteGridPage;
    // Reads the column set and the pane kind, so both are set before it. SelectGroup at the end
    // relies on the m_item found here.
    FindShownPage();
    if (leavesPage) {
        UpdateRowFlags();
        LayOut();
    }
    m_grid.SetModes(set->kind);
    m_grid.ResetPosition();
    SwitchCategory(list, &sort);
    if (leavesList)
        m_beforeFlows = before;
    SelectGroup();
}

void CHqGridUnit::SetLinkFlag(int columnSet)
{
    // Set 0 is left out on purpose of the bounds: only the rows after the first are sent on, as
    // the same command that a menu would give.
    if (columnSet > 0 && columnSet < std::ssize(columnSets))
        ProcessMsg(WM_COMMAND, static_cast<WPARAM>(columnSets[columnSet].command), 0);
}

// ---- Below the grid

void CHqGridUnit::FillModeButton()
{
    m_modeButton->DeleteAllItems();
    // Emptied above in either case, so that the button vanishes when the tab set or the options no
    // longer allow it. Its text is the name of the current classification.
    if (UsesModeButton())
        m_modeButton->InsertItem(0, industryLists[m_classification].name, WM_COMMAND, CommandMenuTab, ClassificationMenu, ItemCallsHandler);
}

void CHqGridUnit::FillSwitchBar(int rowMode)
{
    // The bar holds either the ordinary tabs or the top industries of a classification, never
    // both. FillCategoryRow notes the row mode itself; the other branch has to do it here.
    if (!UsesModeButton() || m_classification == PlainCategories) {
        FillCategoryRow(rowMode);
        return;
    }
    m_rowMode = rowMode;
    m_categoryRow->Clear();
    const IndustryList& industries = industryLists[m_classification];
    for (int entry = 0; g_configTables && entry < g_configTables->GetCount(industries.list); ++entry) {
        // The command is the base of the list plus the index of the entry, not a running number of
        // the tabs. FillSubCategoryRow subtracts the base to get the entry back, so skipped levels
        // leave gaps. Without g_configTables the bar stays empty.
        if (g_configTables->GetEntryLevel(industries.list, entry) == 1)
            m_categoryRow->AddTab(g_configTables->GetName(industries.list, entry), industries.command + entry);
    }
}

void CHqGridUnit::FillCategoryRow(int rowMode)
{
    m_rowMode = rowMode;
    m_categoryRow->Clear();
    const bool isSingle = FillSingleTab(rowMode);
    // The grid gets the list of its single tab only the first time. Later refills would otherwise
    // throw away what the user has chosen from the tab's menu.
    if (isSingle && !std::exchange(m_hasSingleCategory, true))
        m_grid.SetCategoryValues(m_categoryRow->GetChoice(0).category, m_categoryRow->GetChoice(0).block);
    if (!isSingle && m_tabSet <= ShareTabs)
        FillMarketTabs();
    const auto isOffered = [](const MarketGroupEntry& entry) {
        // Until the host has told its markets all entries are offered; afterwards a market that it
        // lacks is dropped. Entries of other kinds always stay.
        return entry.kind != MarketGroupEntry::Market || g_dsMarkets.empty() || FindDsMarket(entry.id - CommandFirstMarket) >= 0;
    };
    for (const MarketGroupEntry& entry : GetMarketGroupTable(m_tabSet)) {
        // Only row mode 0 takes the entries of the group table. A grid with a single tab must not
        // get more.
        if (m_rowMode == 0 && isOffered(entry))
            m_categoryRow->AddTab(entry.name, entry.id);
    }
}

// True when this grid shows a single kind of list.
bool CHqGridUnit::FillSingleTab(int rowMode)
{
    const size_t single = static_cast<size_t>(rowMode - 1);
    // Mode 0 makes the unsigned index wrap to a huge number, but the test for a positive mode
    // comes first.
    if (rowMode > 0 && single < std::size(singleRows)) {
        const SingleRow& row = singleRows[single];
        const CategoryChoice choice { row.category, row.block };
        m_categoryRow->AddTab(row.title, row.menu ? CommandMenuTab : GetCommandOfCategory(choice), row.menu);
        // The command of a menu tab doesn't say which list it stands for, so the choice is
        // attached to the tab. FillCategoryRow reads it back for the grid.
        m_categoryRow->SetChoice(0, choice);
        return true;
    }
    // Modes from firstGroupMode on name the groups of the second host: firstGroupMode + 2 is the
    // third one. A group that isn't there or has no slots gives false, and the row is filled in
    // the ordinary way.
    const size_t group = static_cast<size_t>(rowMode - firstGroupMode);
    if (rowMode < firstGroupMode || group >= g_dsGroups.size() || g_dsGroups[group].slots.empty())
        return false;
    const auto& slots = g_dsGroups[group].slots;
    const int first = slots.front().market;
    const COLORREF color = g_bDsConnected ? CLR_INVALID : GetTheme().dimText;
    // Several markets need a menu, whose number counts down from FirstMarketGroup; a single one is
    // opened by its own command.
    if (slots.size() > 1)
        m_categoryRow->AddTab(g_dsGroups[group].name, CommandMenuTab, FirstMarketGroup - static_cast<int>(group), color);
    else
        m_categoryRow->AddTab(g_dsGroups[group].name, CommandFirstMarket + first, 0, color);
    // A market that isn't in the table yet gives -1, which is raised to 0 so that the category
    // stays within the extended range.
    m_categoryRow->SetChoice(0, { CategoryExtended + std::max(0, FindDsMarket(first)), -1 });
    return true;
}

void CHqGridUnit::FillMarketTabs()
{
    const GridOptions& options = GetGridOptions();
    if (options.hasMarketMenu && !m_isEmbedded && m_tabSet == CommonTabs)
        m_categoryRow->AddTab("大盘", CommandMenuTab, OverviewMenu);
    if (!options.hidesCategoryMenu)
        m_categoryRow->AddTab(options.joinsMarkets && m_tabSet == CommonTabs ? "深沪" : "分类", CommandMenuTab, CategoryMenu);
    if (options.hasModelMenu)
        m_categoryRow->AddTab("资金模型", CommandMenuTab, ModelMenu);
    // The menus come first, then the tabs listed for this set.
    m_categoryRow->AddListedTabs(m_tabSet);
}

// The industry itself, then its parts and theirs.
bool CHqGridUnit::FillSubCategoryRow(int command)
{
    const IndustryList& industries = industryLists[m_classification];
    const int list = industries.list, entry = command - industries.command;
    // Only an industry of the first level has a row of parts. For other commands the row is left
    // untouched and the result is false.
    if (m_classification == PlainCategories || !g_configTables || g_configTables->GetEntryLevel(list, entry) != 1)
        return false;
    const CConfigTables& tables = *g_configTables;
    m_subCategoryRow->DeleteAllItems();
    const auto add = [&](const std::string& name, int which, bool isIndented) {
        const int place = m_subCategoryRow->GetItemCount();
        m_subCategoryRow->InsertItem(
            place, name, WM_COMMAND, static_cast<WPARAM>(industries.command + which), 0, isIndented ? ItemIsIndented : PlainItem);
        m_subCategoryRow->SetItemTextColor(place, isIndented ? GetTheme().dimText : CLR_INVALID);
    };
    add(tables.GetName(list, entry) + "(全)", entry, false);
    // An industry with a single part has no sub-menu: the part would list the same instruments.
    const bool hasParts = list != ClassListSwhy || tables.CountSwhyLevel2(tables.GetEntryCode(list, entry)) > 1;
    // Each part is followed directly by its own smaller parts, which are indented. The table is
    // searched anew for every parent, so its entries need not be in the order of the tree.
    for (int part = 0; hasParts && part < tables.GetCount(list); ++part) {
        if (tables.GetEntryLevel(list, part) != 2 || !IsChildOf(list, part, entry))
            continue;
        add(tables.GetName(list, part), part, false);
        // The third level is always searched for in ClassListQzvnhy, in ClassListSwhy only if the
        // part has more than one entry below it, and in ClassListZjhhy not at all.
        const bool hasSmaller =
            list == ClassListQzvnhy || (list == ClassListSwhy && tables.CountSwhyLevel3(tables.GetEntryCode(list, part)) > 1);
        for (int smaller = 0; hasSmaller && smaller < tables.GetCount(list); ++smaller) {
            if (tables.GetEntryLevel(list, smaller) == 3 && IsChildOf(list, smaller, part))
                add(tables.GetName(list, smaller), smaller, true);
        }
    }
    m_subCategoryRow->SetCurSel(0);
    // The flag of this row depends on its number of items, so it can be right only after filling.
    UpdateRowFlags();
    return true;
}

void CHqGridUnit::SetClassification(int classification)
{
    // The value indexes industryLists, hence the clamp.
    m_classification = std::clamp<int>(classification, PlainCategories, SecondIndustries);
    // Emptied before the flags are updated, or the parts of the former classification would keep
    // the row in sight.
    m_subCategoryRow->DeleteAllItems();
    UpdateRowFlags();
    FillModeButton();
    FillSwitchBar(m_rowMode);
    // No industry is chosen yet, so no tab may look as if it were.
    if (m_classification != PlainCategories)
        m_categoryRow->SetCurSel(CVrlnSwitchEx::NoSelection);
    LayOut();
}

// ---- Which tab is the one

void CHqGridUnit::SyncTabsToCategory()
{
    // The grid may change its list before the rows are made or filled; there is nothing to select
    // then.
    if (!m_categoryRow || !m_categoryRow->GetItemCount())
        return;
    if (std::exchange(m_offersFlows, HasFlowColumns()) != m_offersFlows) {
        FillGroupRow();
        m_groupRow->RecalcLayout();
    }
    SelectGroup();
    m_modeButton->SetCurSel(CVrlnSwitchEx::NoSelection); // it is no tab
    if (m_rowMode != 0) {
        // With a row mode, tab 0 takes the name of the block chosen from its menu. Lists without a
        // block leave its title alone.
        const std::string name = m_grid.GetBlock() >= 0 ? GetCategoryTitle() : std::string();
        if (!name.empty()) {
            m_categoryRow->SetItemTexts(0, name, {});
            LayOut(); // the tab is as wide as its name, with the arrow of its menu
        }
        m_categoryRow->SetCurSel(0);
        return;
    }
    if (m_tabSet != CommonTabs)
        SyncTabSet();
    SelectTabForCategory();
}

// After the user has chosen a classification of industries its tab stays selected, although no industry is shown yet.
void CHqGridUnit::OnTabMenuClosed()
{
    if (m_classification == PlainCategories)
        SyncTabsToCategory();
    else
        m_modeButton->SetCurSel(CVrlnSwitchEx::NoSelection);
}

// Hong Kong, funds, futures and markets abroad have tabs of their own.
void CHqGridUnit::SyncTabSet()
{
    int set = ShareTabs;
    // The search writes the set through its last argument, so it is put back to ShareTabs when
    // nothing was found.
    if (FindCodeConfigGroup(m_grid.GetCategory(), m_grid.GetBlock(), set) < 0)
        set = ShareTabs;
    // Only a real change rebuilds the rows, as InitTabs also drops the classification. The list is
    // then noted for its set, where GetTabCategory looks for it.
    if (set != m_tabSet)
        InitTabs(set, 0);
    m_tabSetCategories[static_cast<size_t>(set)] = GetCategory();
}

// The tab of what shows; for a list out of a menu, the menu's tab.
void CHqGridUnit::SelectTabForCategory()
{
    const CategoryChoice shown = GetCategory();
    if (m_categoryRow->FindTab(shown) < 0 && m_classification != PlainCategories) {
        // A part has no tab of its own in the bar. Going on would reset the classification and
        // remove the very row that the part was chosen from.
        if (m_subCategoryRow->GetItemCount() && shown.block >= BlockClass0 && shown.block < BlockExtended)
            return; // a part of the industry whose tab is chosen
        SetClassification(PlainCategories);
    }
    // Runs after the possible reset, so it searches the ordinary tabs. If none matches, the share
    // sets select the tab of CategoryMenu and the others select nothing.
    if (!m_categoryRow->SelectCategoryTab(shown))
        m_categoryRow->SetCurSel(m_tabSet <= ShareTabs ? m_categoryRow->FindMenuTab(CategoryMenu) : CVrlnSwitchEx::NoSelection);
}
