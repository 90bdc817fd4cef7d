#include "data/store/blocks/CodeBlocks.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class CodeBlocks : public testing::Test
{
protected:
    CodeBlocks()
    {
        folder.WriteCodes({ { 0, "000001" }, { 0, "399001" }, { 0, "399300" }, { 1, "600000" }, { 1, "600036" }, { 1, "880101" },
            { 1, "880201" }, { 1, "880301" }, { 1, "999999" } });
        folder.WriteExtended({ { 31, "香港主板" }, { 33, "基金" }, { 47, "股指期货" } },
            { { 31, "00700", "", 2 }, { 33, "110001", "", 8 }, { 33, "110002", "", 8 }, { 33, "110003", "", 8 }, { 47, "IF1206", "", 3 } });
        folder.WriteSystemBlocks("block_gn.dat", { { "甲", { "600000", "600036" } } });
        folder.WriteSystemBlocks("block_fg.dat", { { "乙", { "600000" } } });
        folder.WriteSystemBlocks("block_zs.dat", { { "沪深300", { "600000" } } });
        folder.WriteInstalled("incon.dat", "#ZJHHY\r\nC27|医药\r\n#QZVNHY\r\nT1001|煤炭\r\n#SWHY\r\n110100|种植业\r\n##\r\n");
        folder.Write("hq_cache\\qzvhy.cfg", "1|600000|T1001|110101\r\n");
        folder.Write(
            "hq_cache\\qzvzs.cfg", "煤炭|880301|2|0|1|T1001\r\n地区|880201|3|0|0|18\r\n概念|880101|4|0|0|甲\r\n没有|880401|6|0|0|x\r\n");
        folder.Write("hq_cache\\relation.dat", CTableFolder::MakeRelations({ { { 1, "600000" }, { 31, "00700" } } }));
        folder.Write("hq_cache\\code2gp.dat", "1|IF|1|600036\r\n");
        folder.Write("blocknew\\YH.blk", "1600000\r\n");
        folder.Write("blocknew\\ZXG.blk", "1600000\r\n");
        g_userBlocks = { { "一号", "YH", {} } };
        CreateLocalStores();
        EXPECT_TRUE(folder.Load(true));
        LoadConfigTablesAndDs();
        Find("1600000")->region = 18;
        Find("1600000")->finance.stateShares = 1227;
    }
    ~CodeBlocks() { g_localCodes.reset(); }

    static std::string Blocks(const char* key, bool withRelated)
    {
        std::string shown;
        for (const CodeBlockRecord& block : GetCodeBlocks(IndexOf(key), withRelated))
            shown += (shown.empty() ? "" : " ") + block.name + text::Format(":%d:%d", block.count, block.blockId);
        return shown;
    }

    CTableFolder folder;
};

} // namespace

TEST_F(CodeBlocks, AllThatHoldAnInstrument)
{
    CompositeCodeRecord composite {};
    text::SetField(composite.code, "393001");
    text::SetField(composite.name, "组合");
    composite.baseDate = 20120101, composite.baseValue = 1000;
    const CompositeMemberRecord members[] = { { 1, "600000" }, { 0, "999998" }, { 0, "000001" } };
    ASSERT_TRUE(g_localCodes->AddComposite(composite, members));
    g_stockTable->AppendLocalCodes(Shenzhen, true);

    EXPECT_EQ(Blocks("1600000", false), "深圳板块:1:417 煤炭:1:500 医药:1:2200 一号:1:0 甲:2:600 乙:1:1000 沪深300:1:1400 组合:2:1800");
    EXPECT_EQ(Blocks("1600000", true), "关联品种:0:-10 深圳板块:1:417 煤炭:1:500 一号:1:0 甲:2:600 组合:2:1800");
    EXPECT_EQ(Blocks("0399001", false), "");
    EXPECT_EQ(Blocks("1880101", true), "成份股:0:-11");
    EXPECT_EQ(Blocks("0393001", true), "成份股:0:-11");
    EXPECT_EQ(CodesOf(GetCompositeMembersByCode("393001")), "600000 000001");
    g_state.isOnlyHongKong = true;
    EXPECT_EQ(Blocks("1600000", false), "");
}

TEST_F(CodeBlocks, RelatedInstruments)
{
    struct { const char *key, *codes; } const Cases[] = {
        { "1600000", "399300 600000 00700 880301 880201 880101" }, { "1600036", "880101" }, { "0399001", "999999 399001 399300 880301 880201 880101" },
        { "47#IF1206", "600036" }, { "33#110001", "999999 399001 399300" }, { "1999998", "" },
    };
    for (const auto& each : Cases)
        EXPECT_EQ(CodesOf(GetRelatedInstruments(IndexOf(each.key))), each.codes) << each.key;
    EXPECT_EQ(GetRelatedInstruments(IndexOf("1600000"), 2).size(), 2u);
}

TEST_F(CodeBlocks, MembersOfBlockIndexes)
{
    std::string name = "alt";
    struct { const char *code, *codes, *name; int blockId; } const Cases[] = {
        { "880401", "", "alt", -1 }, { "880999", "", "alt", -1 }, { "880301", "600000", "煤炭", BlockClass2 }, { "880201", "600000", "深圳板块", BlockRegion + 17 }, { "880101", "600000 600036", "甲", BlockConcept },
    };
    for (const auto& each : Cases) {
        EXPECT_EQ(CodesOf(GetBlockIndexMembers(each.code, 8000, &name)), each.codes) << each.code;
        EXPECT_EQ(name, each.name) << each.code;
        EXPECT_EQ(FindBlockIndexCategory(each.code), each.blockId) << each.code;
    }
    EXPECT_TRUE(IsConfigIndexCode("880101"));
    EXPECT_FALSE(IsConfigIndexCode("880401"));
    EXPECT_TRUE(GetBlockIndexMembers("399300").empty());
    g_shell.outsideIndexMembers = [](std::string_view) { return IndexList { 0, 1, 2 }; };
    EXPECT_EQ(GetBlockIndexMembers("399300", 2).size(), 2u);
}

TEST_F(CodeBlocks, FundsOfTheSameKind)
{
    g_funds.info.resize(3);
    constexpr int Dates[3] = { 20120101, 20120229, 20120301 };
    for (int i = 0; i < 3; ++i) {
        text::SetField(g_funds.info[i].code, text::Format("%06d", 110001 + i));
        text::SetField(g_funds.info[i].company, i == 1 ? "B" : "A");
        g_funds.info[i].inceptionDate = Dates[i];
    }
    g_funds.extendedHoldings.resize(1);
    g_funds.extendedHoldings[0].count = 2;
    text::SetField(g_funds.extendedHoldings[0].holdings[0].code, "600036");
    text::SetField(g_funds.extendedHoldings[0].holdings[1].code, "999998");
    CodeRecord* fund = Find("33#110001");
    fund->region = 1, fund->industry = 1;
    EXPECT_EQ(CodesOf(GetFundHoldingCodes(fund)), "600036");
    EXPECT_EQ(CodesOf(GetSameCompanyFundCodes(fund)), "110001 110003");
    EXPECT_EQ(CodesOf(GetFundsListedNear(fund)), "110001 110002"); // 59 days, not 60
    g_funds.info[0].inceptionDate = 18991231;
    EXPECT_EQ(CodesOf(GetFundsListedNear(fund)), "");
    fund->region = 9, fund->industry = -1;
    EXPECT_TRUE(GetSameCompanyFundCodes(fund).empty() && GetFundHoldingCodes(fund).empty());
}

TEST_F(CodeBlocks, InstrumentsOfTheTradeClient)
{
    EXPECT_TRUE(GetTradeHeldAndOrderedCodes().empty());
    g_shell.tradePositions = [] { return std::vector<ShellServices::TradeCode> { { "600000", 1 }, { "000001", 0 } }; };
    g_shell.tradeOrders = [] { return std::vector<ShellServices::TradeCode> { { "000001", 0 }, { "600036", 1 }, { "000001", 1 } }; };
    EXPECT_EQ(CodesOf(GetTradeHeldAndOrderedCodes()), "600000 000001 600036");
    EXPECT_EQ(GetTradeAccountCount(), 0);
}
