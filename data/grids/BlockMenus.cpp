#include "data/grids/BlockMenus.h"

#include "data/grids/GridTabSets.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "data/grids/GridMenus.h"

#include <algorithm>

namespace
{

constexpr int itemsPerColumn = 18;

void Append(CMenu& menu, int id, std::string_view name)
{
    const int position = menu.GetMenuItemCount();
    menu.AppendMenu(MF_STRING, id, text::Replace(name, "&", "&&")); // the user may call a block "5G&AI"
    if (position && position % itemsPerColumn == 0)
        SetMenuColumnBreak(position, menu);
}

void AppendBlocks(CMenu& menu, int firstId, const std::vector<SystemBlock>& blocks)
{
    for (const SystemBlock& block : blocks)
        Append(menu, firstId++, block.name);
}

void AppendClasses(CMenu& menu, int firstId, int list, bool onlyEnabled = false)
{
    for (int i = 0; g_configTables && i < g_configTables->GetCount(list); ++i) {
        if (!onlyEnabled || g_configTables->GetEntryFlag(list, i))
            Append(menu, firstId + i, g_configTables->GetName(list, i));
    }
}

void AppendRegions(CMenu& menu)
{
    for (int number = 1; number <= RegionCount; ++number)
        Append(menu, CommandFirstRegion + number - 1, GetRegionNameOf(number));
}

void AppendIndustries(CMenu& menu)
{
    if (g_state.useSecondClassification)
        AppendClasses(menu, CommandFirstSecondIndustry, ClassListSwhyLevel2);
    else
        AppendClasses(menu, CommandFirstIndustry, ClassListQzvnhyLevel2);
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
    CMenu classes;
    AppendClasses(classes, CommandFirstClass0, ClassListZjhhy, true); // among so many lists without the groups of classes
    AppendPart(menu, "证监会行业板块", std::move(classes));
    for (const Part& part : { Part { "概念板块", ConceptBlocks }, Part { "风格板块", StyleBlocks }, Part { "指数板块", IndexBlocks },
             Part { "组合板块", CompositeBlocks } })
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
    const auto& slots = g_dsGroups[static_cast<size_t>(group)].slots;
    const bool hasTrusts =
        std::any_of(slots.begin(), slots.end(), [](const GuiMarketSet::Slot& slot) { return slot.market == HongKongTrustMarket; });
    for (const GuiMarketSet::Slot& slot : slots) {
        Append(menu, CommandFirstMarket + slot.market, slot.name);
        CMenu blocks;
        if (slot.market == (hasTrusts ? HongKongTrustMarket : HongKongMainBoard) && BuildHkBlockMenu(blocks))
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
            Append(menu, CommandFirstTabSet + set * 100 + static_cast<int>(i), text::Field(tabs.items[i].text));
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
    const int before = menu.GetMenuItemCount();
    int id = CommandFirstHongKongBlock;
    for (const std::string& name : GetHkBlockNames()) {
        const bool listsWarrants = text::Find(name, "权证") != name.npos || text::Find(name, "牛熊证") != name.npos;
        if (!listsWarrants || HasHongKongWarrants())
            Append(menu, id, name);
        ++id;
    }
    return menu.GetMenuItemCount() > before;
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
        if (code != RegionMenu)
            return BuildTabMenu(code);
        AppendRegions(menu);
        return menu;
    }
    if (code < LastMarketGroup) {
        AppendTabItems(menu, code);
        return menu;
    }
    switch (code) {
    case HongKongBlocks: BuildHkBlockMenu(menu); break;
    case ConceptBlocks: AppendBlocks(menu, CommandFirstConceptBlock, g_conceptBlocks); break;
    case CompositeBlocks: AppendBlocks(menu, CommandFirstCompositeBlock, g_compositeBlocks); break;
    case OwnBlocks:
        for (size_t i = 0; i < g_userBlocks.size(); ++i)
            Append(menu, CommandFirstUserBlock + static_cast<int>(i), g_userBlocks[i].name);
        break;
    case AllBlocks: AppendAll(menu); break;
    case ClassBlocks: AppendClasses(menu, CommandFirstClass0, ClassListZjhhy); break;
    case IndustryBlocks: AppendIndustries(menu); break;
    case StyleBlocks: AppendBlocks(menu, CommandFirstStyleBlock, g_styleBlocks); break;
    case IndexBlocks: AppendBlocks(menu, CommandFirstIndexBlock, g_indexBlocks); break;
    case ExtendedCategories:
        for (int i = 0; i < DsCategoryCount; ++i)
            Append(menu, CommandFirstExtendedBlock + i, GetDsCategoryName(i));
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
    menu.TrackPopupMenu(TPM_RIGHTBUTTON | (isBelow ? TPM_TOPALIGN : TPM_BOTTOMALIGN), at.x, at.y, mainWindow);
}

void AppendMarketMenuItems(CMenu& menu, MarketMenu kind)
{
    for (int place = 0; place < static_cast<int>(g_dsMarkets.size()); ++place) {
        const int market = g_dsMarkets[static_cast<size_t>(place)].market;
        menu.AppendMenu(MF_STRING, kind == MarketMenu::Lists ? CommandFirstMarket + market : CommandFirstMarketRanking + place,
            GetDsMarketSlotName(market));
    }
}
