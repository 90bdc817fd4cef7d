/*
 * Keeps a list for the grid and one for reports in the user settings: KeepList writes category and
 * block through references into g_settings, and GetKeptList has FollowBlock find the block again
 * with the help of its name.
 */
#include "data/grids/KeptList.h"

#include "data/store/settings/SettingsTable.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>

namespace
{

// The number alone would name another block once the user's table or the host's has changed.
struct Kept
{
    int& category;
    int& block;
    std::string blockName;
};
Kept g_ofGrid { g_settings.gridCategory, g_settings.gridBlock, {} };
Kept g_ofReports { g_settings.historyCategory, g_settings.historyBlock, {} };

const bool isKept = AddSettings({ { "FirstBlockName", &g_ofGrid.blockName }, { "FirstHisBlockName", &g_ofReports.blockName } });

Kept& KeptBy(ListKeeper keeper) { return keeper == ListKeeper::Grid ? g_ofGrid : g_ofReports; }

} // namespace

void KeepList(ListKeeper keeper, const CategoryChoice& list)
{
    Kept& kept = KeptBy(keeper);
    kept.category = list.category;
    // Only negative categories have blocks. For others -1 is stored as 0, and GetKeptList turns it
    // into -1 again.
    kept.block = std::max(list.block, 0);
    kept.blockName = list.category < 0 ? GetCategoryName(list.category, list.block) : std::string();
}

CategoryChoice GetKeptList(ListKeeper keeper)
{
    const Kept& kept = KeptBy(keeper);
    return FollowBlock({ kept.category, kept.category < 0 ? kept.block : -1 }, kept.blockName);
}
