#include "data/grids/BlockMenus.h"

#include "data/grids/GridTabSets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int itemsPerColumn = 18;
constexpr int firstMarketCommand = 9300;

void Append(CMenu& menu, int id, std::string_view name)
{
    const int position = menu.GetMenuItemCount();
    menu.AppendMenu(MF_STRING, id, name);
    if (position && position % itemsPerColumn == 0)
        SetMenuColumnBreak(position, menu);
}

void AppendBlocks(CMenu& menu, int firstId, const std::vector<SystemBlock>& blocks)
{
    for (const SystemBlock& block : blocks)
        Append(menu, firstId++, block.name);
}

void AppendClasses(CMenu& menu, int firstId, int list)
{
    if (!g_configTables)
        return;
    for (int i = 0; i < g_configTables->GetCount(list); ++i)
        Append(menu, firstId + i, g_configTables->GetName(list, i));
}

void AppendRegions(CMenu& menu)
{
    constexpr int firstRegion = 9123;
    for (int number = 1; number <= RegionCount; ++number)
        Append(menu, firstRegion + number - 1, GetRegionNameOf(number));
}

void AppendIndustries(CMenu& menu)
{
    if (g_state.useSecondClassification)
        AppendClasses(menu, 36801, ClassListSwhyLevel2);
    else
        AppendClasses(menu, 36500, ClassListQzvnhyLevel2);
}

void AppendPart(CMenu& menu, const char* name, CMenu part)
{
    if (part.GetMenuItemCount())
        menu.AppendMenu(MF_POPUP, std::move(part), name);
}

void AppendAll(CMenu& menu)
{
    struct Part
    {
        const char* name;
        int code;
    };
    for (const Part& part : { Part { "证监会行业板块", ClassBlocks }, Part { "概念板块", ConceptBlocks }, Part { "风格板块", StyleBlocks },
             Part { "指数板块", IndexBlocks }, Part { "组合板块", CompositeBlocks } })
        AppendPart(menu, part.name, BuildBlockMenu(part.code));
    CMenu regions;
    AppendRegions(regions);
    AppendPart(menu, "地区板块", std::move(regions));
    AppendPart(menu, "行业板块", BuildBlockMenu(IndustryBlocks));
}

void AppendMarketGroup(CMenu& menu, int group)
{
    if (group < 0 || group >= static_cast<int>(g_dsGroups.size()))
        return;
    constexpr int hongKongBoard = 31, hongKongTrusts = 49; // the last of them
    const auto& slots = g_dsGroups[static_cast<size_t>(group)].slots;
    const bool hasTrusts = std::any_of(slots.begin(), slots.end(), [](const GuiMarketSet::Slot& slot) { return slot.market == hongKongTrusts; });
    for (const GuiMarketSet::Slot& slot : slots) {
        Append(menu, firstMarketCommand + slot.market, slot.name);
        CMenu blocks;
        if (slot.market == (hasTrusts ? hongKongTrusts : hongKongBoard) && BuildHkBlockMenu(blocks))
            menu.AppendMenu(MF_POPUP, std::move(blocks), "香港板块");
    }
}

// The items of one group of the tabs above a quote grid.
void AppendTabItems(CMenu& menu, int code)
{
    const int set = -code / 100 - 1;
    const size_t group = static_cast<size_t>(-code % 100);
    const Vorn_Info& tabs = GetGridTabSet(set);
    for (size_t i = 0; group < tabs.groups.size() && i < tabs.items.size(); ++i) {
        if (FindTabSetGroupOfItem(set, static_cast<int>(i)) == static_cast<int>(group))
            Append(menu, FirstTabSetCommand + set * 100 + static_cast<int>(i), text::Field(tabs.items[i].text));
    }
}

} // namespace

void SetMenuColumnBreak(int position, CMenu& menu)
{
    if (CMenu::Item* item = menu.GetItem(position, MF_BYPOSITION))
        item->flags |= MF_MENUBARBREAK;
}

bool BuildHkBlockMenu(CMenu& menu)
{
    int id = 30001;
    for (const std::string& name : GetHkBlockNames())
        Append(menu, id++, name);
    return id > 30001;
}

CMenu BuildBlockMenu(int code, int menuId)
{
    CMenu menu;
    menu.CreatePopupMenu();
    if (code > 0) {
        CMenu all;
        const CMenu* part = all.LoadMenu(menuId) ? all.GetSubMenu(code) : nullptr;
        if (part)
            return *part;
        constexpr int regions = 16; // of the grids' menus
        if (code == regions)
            AppendRegions(menu);
        return menu;
    }
    if (code < LastMarketGroup) {
        AppendTabItems(menu, code);
        return menu;
    }
    switch (code) {
    case HongKongBlocks: BuildHkBlockMenu(menu); break;
    case ConceptBlocks: AppendBlocks(menu, 37301, g_conceptBlocks); break;
    case CompositeBlocks: AppendBlocks(menu, 35501, g_compositeBlocks); break;
    case OwnBlocks:
        for (size_t i = 0; i < g_userBlocks.size(); ++i)
            Append(menu, 36901 + static_cast<int>(i), g_userBlocks[i].name);
        break;
    case AllBlocks: AppendAll(menu); break;
    case ClassBlocks: AppendClasses(menu, 36000, ClassListZjhhy); break;
    case IndustryBlocks: AppendIndustries(menu); break;
    case StyleBlocks: AppendBlocks(menu, 37701, g_styleBlocks); break;
    case IndexBlocks: AppendBlocks(menu, 38101, g_indexBlocks); break;
    case ExtendedCategories:
        for (int i = 0; i < DsCategoryCount; ++i)
            Append(menu, 39401 + i, GetDsCategoryName(i));
        break;
    default: AppendMarketGroup(menu, FirstMarketGroup - code); break;
    }
    return menu;
}

void ShowBlockPopupMenu(CVrlnSwitchEx* bar, CWnd* mainWindow, const CRect& item, unsigned, WPARAM wParam, LPARAM lParam)
{
    const int code = static_cast<int>(lParam);
    CMenu menu = BuildBlockMenu(code, static_cast<int>(wParam));
    if (!bar || !menu.GetMenuItemCount())
        return;
    const bool isBelow = code < LastMarketGroup;
    CPoint at(item.left, isBelow ? item.bottom : item.top);
    bar->ClientToScreen(&at);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON | (code >= 0 ? TPM_BOTTOMALIGN : TPM_TOPALIGN), at.x, at.y, mainWindow);
}

void AppendMarketMenuItems(CMenu& menu, MarketMenu kind)
{
    constexpr int firstList = 9300;
    constexpr int firstRanking = 3050;
    for (int place = 0; place < static_cast<int>(g_dsMarkets.size()); ++place) {
        const int market = g_dsMarkets[static_cast<size_t>(place)].market;
        menu.AppendMenu(MF_STRING, kind == MarketMenu::Lists ? firstList + market : firstRanking + place, GetDsMarketNameByPosition(place));
    }
}
