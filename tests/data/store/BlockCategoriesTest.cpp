#include "data/store/blocks/BlockCategories.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class BlockCategories : public testing::Test
{
protected:
    BlockCategories()
    {
        folder.WriteCodes({ { 0, "000001" }, { 0, "002001" }, { 0, "031005" }, { 0, "111001" }, { 0, "159915" }, { 0, "200002" },
            { 0, "300001" }, { 0, "399001" }, { 0, "430001" }, { 1, "000001" }, { 1, "110001" }, { 1, "510050" }, { 1, "580001" },
            { 1, "600000" }, { 1, "880101" }, { 1, "900901" } });
        folder.WriteExtended({ { 27, "香港指数" }, { 12, "国际指数" }, { 10, "基本汇率" }, { 30, "上海商品" }, { 14, "伦敦金属" },
                                 { 16, "纽约商品" }, { 13, "国际贵金属" } },
            { { 10, "USDJPY", "", 4 }, { 27, "HSI", "", 5 }, { 12, "C12", "", 5 }, { 12, "C11", "", 5 }, { 12, "A11", "", 5 },
                { 12, "D12", "", 4 }, { 30, "CUL3", "", 3 }, { 30, "AUL4", "", 3 }, { 14, "LME11", "", 3 }, { 16, "119300", "", 3 },
                { 16, "119600", "", 3 }, { 13, "XAU", "", 3 } });
    }
    CTableFolder folder;
};

} // namespace

TEST_F(BlockCategories, FixedGroupsHoldTheirKinds)
{
    g_localInstruments = [] { return std::vector<LocalInstrument> { { "393001", "我的指数", "" } }; };
    ASSERT_TRUE(folder.Load());
    constexpr const char* Codes[15] = { "600000", "900901", "000001 002001 300001", "200002", "110001", "111001",
        "000001 002001 300001 600000", "200002 900901", "111001 110001", "159915 510050",
        "000001 002001 031005 111001 159915 200002 300001 430001 110001 510050 580001 600000 900901", "399001 000001 880101", "002001",
        "031005 580001", "300001" };
    for (int category = 0; category < 15; ++category)
        EXPECT_EQ(CodesOf(GetCategoryCodes(0, category)), Codes[category]) << category;
    EXPECT_EQ(GetCategoryCodes(0, CategoryAll, 3).size(), 3u); // the room holds for every list
    EXPECT_EQ(CodesOf(GetCategoryCodes(0, CategoryThirdBoard)), "430001");
    EXPECT_EQ(CodesOf(GetCategoryCodes(0, CategoryOwnInstruments)), "393001");
    for (int category : { 27, 28, 33, 49, 300, -2 })
        EXPECT_TRUE(GetCategoryCodes(0, category).empty()) << category;
}

TEST_F(BlockCategories, ExtendedListsCrossMarkets)
{
    ASSERT_TRUE(folder.Load(true));
    struct { int number; const char* codes; } const Lists[] = {
        { 0, "A11" }, { 2, "HSI C12 C11" }, { 3, "D12" }, { 5, "XAU 119600 AUL4" }, { 6, "LME11 CUL3 119300" }, { 8, "D12 USDJPY" }, { 11, "A11 C11" }, { 12, "CUL3 AUL4" },
        { 13, "LME11 119300 XAU 119600" }, { 14, "000001 002001 300001 600000" }, { 15, "" }, { -1, "" },
    };
    for (const auto& list : Lists)
        EXPECT_EQ(CodesOf(GetDsCategoryCodes(list.number)), list.codes) << list.number;
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockExtended + 2, CategoryBlocks)), "HSI C12 C11");
    EXPECT_EQ(CodesOf(GetCategoryCodes(0, CategoryExtended + 2)), "USDJPY D12"); // the dollar index is a rate too
    EXPECT_EQ(GetDsCategoryName(5), "贵金属");
    EXPECT_EQ(GetDsCategoryName(15), "");
}

TEST_F(BlockCategories, GatheringListsEachInstrumentOnce)
{
    ASSERT_TRUE(folder.Load(true));
    folder.Write("blocknew\\ZXG.blk", "1600000\r\n12#C12\r\n0000001\r\n");
    const BlockRef blocks[] = { { 0, CategoryFavorites }, { 0, CategoryAShares }, { 8, CategoryExtended + 27 }, { 7, -2 }, { 99, 1 } };
    bool hasExtended = false;
    EXPECT_EQ(CodesOf(GatherBlockCodes(blocks, 100, true, &hasExtended)), "600000 C12 000001 002001 300001 HSI");
    EXPECT_TRUE(hasExtended);
    EXPECT_EQ(CodesOf(GatherBlockCodes(blocks, 3, false, &hasExtended)), "600000 000001 002001");
}

TEST_F(BlockCategories, RegionsAndIndustriesByNumber)
{
    ASSERT_TRUE(folder.Load(true));
    Find("1600000")->region = 18, Find("1600000")->industry = 1;
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockRegion + 17, CategoryBlocks)), "600000");
    EXPECT_EQ(GetRegionName(Find("1600000")), "深圳板块");
    EXPECT_EQ(GetRegionName(Find("27#HSI")), "");
    EXPECT_TRUE(IsFinanceIndustry(IndexOf("1600000")));
    EXPECT_FALSE(IsFinanceIndustry(IndexOf("0000001")));
    EXPECT_TRUE(GetRegionCodes(-1).empty());
}
