/*
 * Checks which entries a block menu has, which command each one sends and where its columns break.
 * The menus are built from global lists, so one test loads the classifications and the other fills
 * the lists of blocks by hand before it builds. At the end the globals are reset or put back.
 */
#include "data/grids/BlockMenus.h"
#include "data/ids/GridCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/reference/ConfigTables.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

TEST(BlockMenus, AmongAllBlocksClassesStandWithoutTheirGroups)
{
    CLiveMarket market;
    g_configTables = std::make_unique<CConfigTables>();
    g_configTables->LoadClassifications();
    const int count = g_configTables->GetCount(ClassListZjhhy);
    EXPECT_EQ(BuildBlockMenu(ClassBlocks).GetMenuItemCount(), count);
    const CMenu all = BuildBlockMenu(AllBlocks);
    const CMenu& classes = *all.GetSubMenu(0);
    EXPECT_TRUE(classes.GetMenuItemCount() > 0 && classes.GetMenuItemCount() < count);
    for (int i = 0; i < classes.GetMenuItemCount(); ++i) {
        // The commands of this list run on from CommandFirstClass0, so the difference is the
        // entry's index in it. Only flagged entries may stand here, while the menu of the classes
        // alone has the others too.
        const int entry = classes.GetMenuItemID(i) - CommandFirstClass0;
        EXPECT_TRUE(g_configTables->GetEntryFlag(ClassListZjhhy, entry)) << classes.GetMenuString(i, MF_BYPOSITION);
    }
    g_configTables.reset();
}

TEST(BlockMenus, ListBlocksInColumnsWithTheirCommands)
{
    const auto concepts = std::exchange(g_conceptBlocks, {});
    const auto own = std::exchange(g_userBlocks, {});
    EXPECT_EQ(BuildBlockMenu(ConceptBlocks).GetMenuItemCount(), 0);

    for (int i = 0; i < 40; ++i)
        g_conceptBlocks.push_back({ "概念" + std::to_string(i), {} });
    const CMenu menu = BuildBlockMenu(ConceptBlocks);
    ASSERT_EQ(menu.GetMenuItemCount(), 40);
    for (int i = 0; i < 40; ++i) {
        EXPECT_EQ(menu.GetMenuItemID(i), CommandFirstConceptBlock + i);
        // A column has 18 entries, so of 40 the ones with index 18 and 36 begin a new one.
        EXPECT_EQ((menu.GetItem(i, MF_BYPOSITION)->flags & MF_MENUBARBREAK) != 0, i == 18 || i == 36) << i;
    }
    g_userBlocks.push_back({ "5G&AI", "WD", {} });
    const CMenu ownMenu = BuildBlockMenu(OwnBlocks);
    EXPECT_EQ(ownMenu.GetMenuItemID(0), CommandFirstUserBlock);
    EXPECT_EQ(ownMenu.GetMenuString(0, MF_BYPOSITION), "5G&&AI"); // "&" alone would mark a key

    const CMenu all = BuildBlockMenu(AllBlocks);
    ASSERT_GT(all.GetMenuItemCount(), 1);
    for (int i = 0; i < all.GetMenuItemCount(); ++i)
        EXPECT_TRUE(all.GetSubMenu(i) && all.GetSubMenu(i)->GetMenuItemCount()) << all.GetMenuString(i, MF_BYPOSITION);
    EXPECT_EQ(BuildBlockMenu(-105).GetMenuItemCount(), 0); // a group without such a part
    EXPECT_EQ(BuildBlockMenu(-99).GetMenuItemCount(), 0);
    g_conceptBlocks = concepts;
    g_userBlocks = own;
}

} // namespace
