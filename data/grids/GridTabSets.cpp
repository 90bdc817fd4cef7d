/*
 * Builds the sets of tabs that quote grids offer and answers questions about their groups, items
 * and pages. LoadGridTabSets reads the options, then fills the sets with built-in tabs of columns,
 * pages that PanelInfo.dll reads from XML files, and links of the edition. GetGridTabSet loads
 * them at the first request, and the finders go through it, so they can be called at any time. A
 * page refers to its item by place, an item to its group by the text of a key, so removing an item
 * means renumbering pages.
 */
#include "data/grids/GridTabSets.h"

#include "data/grids/GridColumns.h"
#include "data/bridge/ModuleEntries.h"
#include "data/quote/HostChoice.h"
#include "data/quote/OemOptions.h"
#include "data/store/LocalStores.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/LinkState.h"
#include "data/store/StoreFiles.h"
#include "data/store/table/CodeGroups.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <array>
#include <optional>

namespace
{

std::array<Vorn_Info, TabSetCount> g_tabSets;
std::optional<GridOptions> g_options;
bool g_isLoaded = false;

constexpr int firstKey = 100001;

GridOptions g_ofUser;
// AddSettings gets the addresses of the members, so g_ofUser has to live as long as the program
// does. The constant is there to have the call made during static initialization.
const bool isKept = AddSettings({
    { "GridTabSets", &g_ofUser.usesTabSets },
    { "GridAnalysisPages", &g_ofUser.hasAnalysisPages },
    { "GridMarketMenu", &g_ofUser.hasMarketMenu },
    { "CombinedMarket", &g_ofUser.joinsMarkets },
    { "GridNoCategoryMenu", &g_ofUser.hidesCategoryMenu },
    { "GridModelMenu", &g_ofUser.hasModelMenu },
    { "GridNoOrderSizes", &g_ofUser.hidesOrderSizes },
    { "GridRiseTabs", &g_ofUser.hasRiseTabs },
    { "GridDecisionTabs", &g_ofUser.hasDecisionTabs },
    { "GridFlowTab", &g_ofUser.hasFlowTab },
    { "GridShortFundLists", &g_ofUser.hasShortFundLists },
});

GridOptions ReadOptions()
{
    // A copy, so that what is forced on below stays out of the user's own values and the next
    // reading starts from them again.
    GridOptions options = g_ofUser;
    // Any one of the three turns both options on. Without them the user's choices stand.
    if (HasAdvancedInformation() || IsInfoScreenMode() || g_oemOptions.HasQzvVorn)
        options.usesTabSets = options.hasAnalysisPages = true;
    options.hasClassifications = GetEditionNumber("Version", "HasHYFLSel") != 0;
    options.hasScriptPages = GetEditionNumber("Other", "HasXMLFunc") != 0;
    options.hidesSideBars = GetEditionNumber("Version", "InfoCenter") || GetEditionNumber("Version", "InfoCenter2");
    return options;
}

// One group with one item and one page.
void AddEntry(Vorn_Info& set, int number, std::string_view text, int type)
{
    // All three limits are tested before anything is added, so an entry goes in whole or not at
    // all. A full set drops it without a word to the caller.
    if (set.groups.size() >= Vorn_Info::MostGroups || set.items.size() >= Vorn_Info::MostItems || set.pages.size() >= Vorn_Info::MostPages)
        return;
    // The same key serves the group, the item and the page: number 0 gives "100001", number 1
    // "100002". The item finds its group by it.
    const std::string key = std::to_string(firstKey + number);
    TabSetGroup group {};
    text::SetField(group.key, key);
    text::SetField(group.text, text);
    TabSetItem item {};
    text::SetField(item.key, key);
    text::SetField(item.group, key);
    text::SetField(item.text, text);
    // The item's place has to be taken before the item is pushed: with four items in the list the
    // page gets 4, which is where the push then puts the new one.
    TabSetPage page {
        .item = static_cast<std::uint16_t>(set.items.size()), .kind = QuoteGridPage, .type = static_cast<std::uint16_t>(type)
    };
    text::SetField(page.name, key);
    text::SetField(page.text, text);
    text::SetField(page.tip, text);
    set.groups.push_back(group);
    set.items.push_back(item);
    set.pages.push_back(page);
}

// The modules or the settings may lack a kind of pages. A tab without any would do nothing.
void RemovePagesThatCannotShow(Vorn_Info& set)
{
    const GridOptions& options = GetGridOptions();
    // Quote grids stay in any case. Analysis pages depend on their option, and the other kinds
    // need both the edition's consent and NewXMLFunc.
    std::erase_if(set.pages, [&options](const TabSetPage& page) {
        return page.kind == DomainPage ? !options.hasAnalysisPages : page.kind != QuoteGridPage && !(options.hasScriptPages && NewXMLFunc);
    });
    // Goes from the back, so that erasing moves only items that are already checked. Pages behind
    // the erased item have to follow: if the pages belong to items 0 and 2, item 1 is erased and
    // the 2 becomes 1.
    for (size_t item = set.items.size(); item-- > 0;) {
        if (std::ranges::count(set.pages, item, &TabSetPage::item))
            continue;
        set.items.erase(set.items.begin() + static_cast<std::ptrdiff_t>(item));
        for (TabSetPage& page : set.pages)
            page.item = static_cast<std::uint16_t>(page.item - (page.item > item));
    }
}

void AddPagesOf(Vorn_Info& set, const char* file, TabPageKind kind)
{
    using ReadTabs = int(const char* path, Vorn_Info* set, int reserved);
    // Static, so the module is looked for once. A failure is remembered as well, and later loads
    // then add no pages from files.
    static const auto read = GetProcAddressAs<ReadTabs*>(LoadLibrary("PanelInfo.dll"), "Control_GetVornInfo");
    const size_t before = set.pages.size();
    if (!read)
        return;
    // The module writes into the set itself. Pages from the former size on are taken for the new
    // ones, so it has to append. The temporary path lives until the call returns.
    read(FindInfoFile(file, Origin::Own).path.c_str(), &set, 0);
    for (size_t i = before; i < set.pages.size(); ++i) {
        set.pages[i].type = 0;
        // Domain pages keep the kind that the module gave them. The others get the kind of their
        // file, from which GetTabSetPageFile later makes the name.
        if (set.pages[i].kind != DomainPage)
            set.pages[i].kind = kind;
    }
}

void LoadGridTabSet(int number)
{
    Vorn_Info& set = g_tabSets[static_cast<size_t>(number)];
    // True for CommonTabs and ShareTabs, the first two numbers. The other sets get the first tab
    // and the links alone.
    const bool isOfShares = number <= ShareTabs;
    const GridOptions& options = GetGridOptions();
    int key = 0;
    AddEntry(set, key++, "行情报价", TabOfColumns);
    if (isOfShares && g_HostOptions.secondCodeSet) {
        int type = TabOfColumns + 1;
        for (const char* name : { "资金驱动力", "资金搏弈", "DDE排名", "多空阵线", "SUP统计" }) {
            // type goes on when a tab is left out, key doesn't. The five names thus keep the types
            // 2 to 6, and a type means the same columns whether or not the tab for order sizes is
            // there.
            if (type != int { TabOfColumns } + OrderSizeSet || !options.hidesOrderSizes)
                AddEntry(set, key++, name, type);
            ++type;
        }
    }
    if (isOfShares && ((options.hasScriptPages && NewXMLFunc) || options.hasAnalysisPages)) {
        AddPagesOf(set, "vorn_std.xml", ScriptPage);
        AddPagesOf(set, "vorn_qs.xml", BrokerScriptPage);
        RemovePagesThatCannotShow(set);
    }
    int link = 0;
    // Types of links start at 7 and follow the place in VornBarLinks: the third link has 9.
    for (const OemUiOptions::Link& one : g_oemOptions.VornBarLinks)
        AddEntry(set, key++, one.name, TabOfLink + link++);
}

// The pointer leads into the list itself and must not be kept beyond the next loading or freeing
// of the sets.
template <typename Record>
const Record* At(const std::vector<Record>& list, int place)
{
    return place >= 0 && place < std::ssize(list) ? &list[static_cast<size_t>(place)] : nullptr;
}

} // namespace

const GridOptions& GetGridOptions()
{
    // The options can be asked for before any tabs are loaded. LoadGridTabSets later assigns to
    // the same object, so a reference that a caller holds shows the new values.
    if (!g_options)
        g_options = ReadOptions();
    return *g_options;
}

void LoadGridTabSets()
{
    FreeGridTabSets();
    // Set after the freeing, which clears it, and also when no tabs are made below. Otherwise each
    // request would load again.
    g_isLoaded = true;
    g_options = ReadOptions();
    const GridOptions& options = GetGridOptions();
    g_extTabOptions.hasGridPages = options.usesTabSets;
    // Without any of these the only tab would be the plain quotes, with nothing to change to, so
    // the sets stay empty.
    const bool hasTabs = g_HostOptions.secondCodeSet || (options.hasScriptPages && NewXMLFunc) || !g_oemOptions.VornBarLinks.empty()
        || options.hasAnalysisPages;
    for (int set = 0; hasTabs && set < TabSetCount; ++set)
        LoadGridTabSet(set);
}

static const bool loadsWithTables = AddLocalStore(40, {}, LoadGridTabSets);

void FreeGridTabSets()
{
    g_tabSets = {};
    g_isLoaded = false;
}

const Vorn_Info& GetGridTabSet(int set)
{
    static const Vorn_Info none;
    if (!g_isLoaded)
        LoadGridTabSets();
    // The finders rely on this: a wrong set number gives empty lists and so leads to -1 or an
    // empty string without a test of their own.
    return set >= 0 && set < TabSetCount ? g_tabSets[static_cast<size_t>(set)] : none;
}

int FindTabSetGroupOfItem(int set, int item)
{
    const Vorn_Info& tabs = GetGridTabSet(set);
    const TabSetItem* found = At(tabs.items, item);
    if (!found)
        return -1;
    // Keys are compared without regard to case, and the first match wins.
    const auto group = std::find_if(tabs.groups.begin(), tabs.groups.end(),
        [found](const TabSetGroup& one) { return text::EqualNoCase(text::Field(one.key), text::Field(found->group)); });
    return group == tabs.groups.end() ? -1 : static_cast<int>(group - tabs.groups.begin());
}

int GetTabSetPageItem(int set, int page)
{
    const TabSetPage* found = At(GetGridTabSet(set).pages, page);
    return found ? found->item : -1;
}

int FindTabSetFirstPage(int set, int item)
{
    const Vorn_Info& tabs = GetGridTabSet(set);
    const auto page = std::find_if(tabs.pages.begin(), tabs.pages.end(), [item](const TabSetPage& one) { return one.item == item; });
    // An item number beyond the list gives -1 even if a page carries it.
    return page == tabs.pages.end() || !At(tabs.items, item) ? -1 : static_cast<int>(page - tabs.pages.begin());
}

int GetTabSetPagePosition(int set, int page)
{
    const Vorn_Info& tabs = GetGridTabSet(set);
    const TabSetPage* found = At(tabs.pages, page);
    if (!found)
        return -1;
    // Counts the earlier pages of the same item: if the pages belong to items 0, 0, 1, 0, the last
    // one has position 2.
    return static_cast<int>(
        std::count_if(tabs.pages.begin(), tabs.pages.begin() + page, [found](const TabSetPage& one) { return one.item == found->item; }));
}

std::string GetTabSetPageFile(int set, int page)
{
    // In the order of TabSet. The index below needs no check, since a page was found and a set
    // number out of range has no pages.
    constexpr const char* folders[TabSetCount] = { "all", "gp", "hk", "jj", "qh", "idx" };
    const TabSetPage* found = At(GetGridTabSet(set).pages, page);
    const std::string name(found ? text::Field(found->name) : std::string_view());
    // The name becomes part of a path, so one that IsSafeName refuses gives no file. A domain page
    // "abc" of HongKongTabs gives "hk\dg_cfg_abc.xml".
    if (!found || !files::IsSafeName(name))
        return {};
    switch (found->kind) {
    case ScriptPage: return "vorn_std_" + name + ".xml";
    case BrokerScriptPage: return "vorn_qs_" + name + ".xml";
    case DomainPage: return std::string(folders[set]) + "\\dg_cfg_" + name + ".xml";
    default: return {};
    }
}
