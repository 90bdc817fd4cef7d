#include "data/store/table/CodeGroups.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

static std::string TabsOf(int pageKind)
{
    BuildExtTabList(pageKind);
    std::string ids;
    for (const ExtTabEntry& tab : g_extTabs)
        ids += (ids.empty() ? "" : " ") + std::to_string(tab.id);
    return ids;
}

TEST(CodeGroups, TabsFollowRightsAndHost)
{
    CTableFolder folder;
    g_extTabOptions = {};
    g_HostOptions.push = 1; // and no right: the link is of no use
    EXPECT_EQ(TabsOf(9), "0 23 6 7");
    EXPECT_EQ(TabsOf(0), "0 23 6 7");
    g_HostOptions.secondCodeSet = 1;
    g_UserRights.shenzhenPush = g_UserRights.mainForce = 1;
    EXPECT_EQ(TabsOf(9), "0 23");
    EXPECT_EQ(TabsOf(3), "0 22 23 8 4 5 1 2 6 7");
    g_state.hasExtendedMarkets = g_dsOptions.hasFunds = true;
    EXPECT_EQ(TabsOf(7), "0 35 36 37 23");
    g_extTabOptions.webTitle = "更多", g_extTabOptions.webAddress = "http://q.test/";
    g_extTabOptions.infoTabs.assign(50, { "资讯", "", 40, false });
    TabsOf(0);
    EXPECT_EQ(g_extTabs.size(), 38u);
    EXPECT_EQ(g_extTabs[2].id, 3);
    g_extTabOptions = {};
}

TEST(CodeGroups, EachInstrumentHasItsPages)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "394001" }, { 0, "399001" }, { 1, "600000" } });
    folder.WriteExtended({ { 27, "香港指数" }, { 31, "香港主板" }, { 33, "基金" }, { 47, "股指期货" }, { 10, "汇率" }, { 60, "杂", "HG" } },
        { { 27, "HSI", "", 5 }, { 31, "00700", "", 2 }, { 33, "110001", "", 8 }, { 47, "IF1206", "", 3 }, { 10, "USDJPY", "", 4 },
            { 60, "X1" } });
    ASSERT_TRUE(folder.Load(true));
    g_UserRights.shanghaiPush = g_HostOptions.push = 1;
    struct { const char* key; int kind, tabs, com, unit, info; } const Cases[] = {
        { "0000001", 5, 3, 0, 0, 0 }, { "0399001", 4, 1, 1, 1, 11 }, { "1600000", 12, 4, 0, 0, 0 }, { "27#HSI", 2, 6, 11, 9, 11 }, { "31#00700", 2, 6, 6, 6, 6 },
        { "33#110001", 2, 7, 11, 7, 11 }, { "47#IF1206", 3, 5, 5, 5, 5 }, { "10#USDJPY", 2, 11, 11, 10, 11 }, { "60#X1", 2, 11, 11, 8, 11 }, { "1999998", 0, 11, 11, 11, 11 },
    };
    for (const auto& each : Cases) {
        const int index = IndexOf(each.key);
        EXPECT_EQ(GetCodeTabKind(index), each.kind) << each.key;
        EXPECT_EQ(GetCodeGroupForTabs(index), each.tabs) << each.key;
        EXPECT_EQ(GetCodeGroupForCom(index), each.com) << each.key;
        EXPECT_EQ(GetCodeGroupForUnit(index), each.unit) << each.key;
        EXPECT_EQ(GetCodeGroupForInfo(index), each.info) << each.key;
    }
    g_localInstruments = [] { return std::vector<LocalInstrument>(); };
    EXPECT_EQ(GetCodeGroupForUnit(IndexOf("0394001")), 0) << "a delisted share has the indicators that were chosen for shares";
    g_localInstruments = nullptr;

    struct { int category, block, group, position; } const Groups[] = {
        { CategoryFunds, 0, 3, 0 }, { CategoryExtended, 0, 2, 1 }, { 3, 3600, 2, 0 }, { CategoryExtended + 3, 0, 4, 1 }, { CategoryExtended + 40, 0, 5, -1 }, { 3, 0, 5, -1 },
    };
    for (const auto& each : Groups) {
        int group = 0;
        EXPECT_EQ(FindCodeConfigGroup(each.category, each.block, group), each.position) << each.category;
        EXPECT_EQ(group, each.group) << each.category;
    }
    EXPECT_TRUE(IsMarketInGroupTable(2, 27));
    EXPECT_FALSE(IsMarketInGroupTable(3, 27));
}

TEST(CodeGroups, RefreshSlowsWithTheLink)
{
    CTableFolder folder;
    EXPECT_EQ(GetHqRefreshInterval(false), 800);
    EXPECT_EQ(GetHqRefreshInterval(true), 6000);
    g_HostOptions.push = 1;
    EXPECT_EQ(GetHqRefreshInterval(false), 2000);
    g_state.networkCondition = 0;
    EXPECT_EQ(GetHqRefreshInterval(false), 3000);
    EXPECT_EQ(GetRefreshPeriod(true), 10000);
    g_shell.isQuoteLinkLive = [] { return false; };
    EXPECT_EQ(GetHqRefreshInterval(true), 120000);
}
