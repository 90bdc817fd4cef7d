/*
 * Loads a generated market from disk and checks that known codes, blocks, funds, warrants and
 * order flow arrive with plausible values. Two tests go through the global tables that CMadeMarket
 * fills; the third writes flow packages into a folder of its own and reads them back through a
 * store object.
 */
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/LinkState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/StockTable.h"
#include "data/store/blocks/SystemBlocks.h"
#include "quotehost/MarketFiles.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

#include <fstream>

// All that a fresh installation brings is found and read: companies, blocks, classifications, extended markets, funds.
TEST(OfflineStart, ReadsWhatTheInstallationBrings)
{
    const CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    // Set after CMadeMarket is built, because its constructor resets g_state, and before the loads
    // that follow.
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
    for (auto [number, code] : { std::pair { 47, "IFL0" }, { 31, "00001" }, { 27, "HSI" }, { 33, "000001" } }) {
        const auto* record = table.FindCodeRecord(code, number);
        ASSERT_TRUE(record) << code;
        EXPECT_GT(CountTradeMinutes(GetDsSessionTable(*table.GetDsTimeRecord(record->timeSlot))), 200) << code;
    }
    EXPECT_FALSE(g_funds.info.empty());
    EXPECT_FALSE(table.GetProfiles().empty());
    // CMadeMarket's destructor clears the stock table and g_state but not these two globals, so
    // they are put back here for later tests.
    g_configTables.reset();
    g_UserRights = {};
}

TEST(OfflineStart, KnowsTheShareAndTheTermsOfAWarrant)
{
    const CMadeMarket market;
    const CodeRecord* warrant = g_stockTable->FindCodeRecord("580001", Shanghai);
    ASSERT_TRUE(warrant && FindWarrantUnderlying(warrant));
    const float close = warrant->prevClose;
    // A warrant may move further than the usual 10%: from a close of 1.00 the upper limit must lie
    // above 1.10.
    EXPECT_GT(CalcLimitPrice(warrant, close, true), close * 1.1);

    // The other quote fields keep their defaults, so the values below must come out without a last
    // price being given.
    const QuoteRecord quote { .prevClose = close };
    const WarrantValues values = CalcWarrantValues(warrant, &quote);
    EXPECT_GT(values.leverage, 1.5);
    EXPECT_GT(values.intrinsic, 0);
    EXPECT_NEAR(values.premium, 15, 10);
}

TEST(OfflineStart, ReadsTheOrderFlowOfPastDays)
{
    constexpr int Days = 40;
    const CMarket market({ .seed = 3, .isSmall = true, .date = MadeMarketDate });
    const CTradingDay day(market, market.Calendar().DayOf(MadeMarketDate));
    const CTemporaryFolder folder;
    // Market 0 goes to eday/szexday.pkg under sz, market 1 to eday/shexday.pkg under sh.
    for (int number : { 0, 1 }) {
        const std::string prefix = number == 0 ? "sz" : "sh";
        std::filesystem::create_directories(folder.Native() / prefix / "eday");
        // The unnamed stream closes at the end of this statement, so the package is complete on
        // disk before the store reads it.
        std::ofstream(folder.Native() / prefix / "eday" / (prefix + "exday.pkg"), std::ios::binary)
            << CMarketFiles(day).FlowPackage(number, Days);
    }
    CExdayStore store(folder / "");
    std::vector<ExdayRecord> records(Days);
    // The size of the span sets how many days can be filled; the newest day comes last.
    ASSERT_EQ(store.ReadRecords(records, 1, "600000"), Days);
    EXPECT_EQ(records.back().flow.date, MadeMarketDate);
    EXPECT_EQ(static_cast<std::uint32_t>(float(records.back().flow.scaleA)), day.Find(1, "600000")->Bar().volume);
    EXPECT_GT(store.CountRecords(0, "000001"), 20);
    EXPECT_EQ(store.CountRecords(1, "999999"), 0);
}
