#include "data/store/ConfigTables.h"
#include "data/store/DsMarkets.h"
#include "data/store/GlobalState.h"
#include "data/store/HqCacheStore.h"
#include "data/store/LinkState.h"
#include "data/store/StockTable.h"
#include "data/store/SystemBlocks.h"
#include "tests/data/store/MadeMarket.h"

#include <gtest/gtest.h>

// All that a fresh installation brings is found and read: companies, blocks, classifications, extended markets, funds.
TEST(OfflineStart, ReadsWhatTheInstallationBrings)
{
    const CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    g_state.hasExtendedMarkets = true;
    g_UserRights.hongKong = 1;
    LoadDsMarketOptions();
    LoadDsTables();
    g_configTables = std::make_unique<CConfigTables>();
    g_configTables->LoadClassifications();
    g_configTables->LoadFundClasses();
    g_configTables->LoadRules();
    auto& table = *g_stockTable;

    const auto* bank = table.FindCodeRecord("600000", 1);
    ASSERT_TRUE(bank);
    EXPECT_GT(float(bank->floatShares), 1);
    EXPECT_GT(float(bank->finance.netProfit), 1);
    EXPECT_EQ(bank->industry, 1);

    EXPECT_GT(g_conceptBlocks.size(), 40u);
    EXPECT_GT(GetIndexBlockCodesByName("沪深300").size(), 50u);
    EXPECT_GT(g_configTables->GetIndexConfigCount(), 10);
    EXPECT_EQ(g_configTables->GetQzvnhyName("T0101"), "金融行业");
    EXPECT_EQ(g_configTables->GetCount(ClassListQzvnhyLevel2), 52);

    EXPECT_GE(g_dsMarkets.size(), 10u);
    EXPECT_EQ(g_dsGroups.size(), 4u);
    for (auto [number, code] : { std::pair { 47, "IFL0" }, { 31, "00001" }, { 27, "HSI" }, { 33, "000001" } })
    {
        const auto* record = table.FindCodeRecord(code, number);
        ASSERT_TRUE(record) << code;
        EXPECT_GT(CountTradeMinutes(GetDsSessionTable(*table.GetDsTimeRecord(record->timeSlot))), 200) << code;
    }
    EXPECT_FALSE(g_funds.info.empty());
    EXPECT_FALSE(table.GetProfiles().empty());
    g_configTables.reset();
    g_UserRights = {};
}
