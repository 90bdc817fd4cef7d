#include "data/store/reference/FinanceBase.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "modules/xbasetable/XbaseTable.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

struct Field
{
    const char* column;
    const char* text;
};

void AppendRow(CXbaseTable& table, std::initializer_list<Field> fields)
{
    const int row = table.AppendRow();
    for (const Field& field : fields)
        ASSERT_TRUE(table.SetText(row, table.FindColumn(field.column), field.text)) << field.column;
}

CXbaseTable MakeTable(std::initializer_list<const char*> columns)
{
    CXbaseTable table;
    std::vector<CXbaseTable::Column> made;
    for (const char* column : columns)
        made.push_back({ column, 'C', 12, 0 });
    EXPECT_TRUE(table.Create(made));
    return table;
}

} // namespace

TEST(FinanceBase, FiguresComeInTheirUnits)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 0, "200002" }, { 1, "600000" }, { 1, "010107" } });
    CXbaseTable table = MakeTable({ "GPDM", "SC", "LTAG", "GXRQ", "SSDATE", "DY", "HY", "ZBNB", "ZGB", "ZZC", "CQTZ", "CQFZ", "ZYSY", "FRG",
        "JLY", "FQRFRG", "TZMGJZ" });
    AppendRow(table,
        { { "GPDM", "600000" }, { "SC", "1" }, { "LTAG", "5000" }, { "SSDATE", "19991110" }, { "DY", "16" }, { "ZBNB", "0" },
            { "ZGB", "8000.5" }, { "ZZC", "123.4" }, { "CQTZ", "70" }, { "CQFZ", "9" }, { "ZYSY", "3000" }, { "FRG", "2000" },
            { "JLY", "100" }, { "FQRFRG", "-50" }, { "TZMGJZ", "2.25" } });
    AppendRow(table, { { "GPDM", "600000" }, { "SC", "1" }, { "LTAG", "1" } }); // a second row doesn't count
    AppendRow(table, { { "GPDM", "010107" }, { "SC", "1" }, { "LTAG", "1" }, { "DY", "3" }, { "ZGB", "6" } });
    AppendRow(table, { { "GPDM", "000002" }, { "SC", "0" }, { "LTAG", "3" }, { "ZGB", "700" }, { "ZBNB", "9" } });
    AppendRow(table, { { "GPDM", "200002" }, { "SC", "0" }, { "LTAG", "3" }, { "ZGB", "700.5" } });
    AppendRow(table, { { "GPDM", "999998" }, { "SC", "1" }, { "LTAG", "3" } });
    folder.Write("hq_cache\\base.dbf", table.Bytes());
    ASSERT_TRUE(folder.Load());
    EXPECT_TRUE(folder.messages.empty());

    const CodeRecord* share = Find("1600000");
    EXPECT_EQ(share->floatShares, 5000);
    EXPECT_EQ(share->listingDate, 19991110);
    EXPECT_EQ(share->region, 16);
    EXPECT_EQ(share->reportMonths, 12);
    EXPECT_EQ(share->finance.totalShares, 8000.5f);
    EXPECT_FLOAT_EQ(share->finance.totalAssets, 12.34f);
    EXPECT_FLOAT_EQ(share->finance.longTermInvestment, 70);
    EXPECT_EQ(share->finance.longTermLiabilities, 0);
    EXPECT_FLOAT_EQ(share->finance.revenueGrowth, 50);
    EXPECT_FLOAT_EQ(share->finance.profitGrowth, 150); // out of a loss: in parts of the profit
    EXPECT_EQ(share->finance.adjustedNetAssetsPerShare, 2.25f);
    EXPECT_EQ(Find("0000002")->reportMonths, 9);
    const CodeRecord* bond = Find("1010107");
    EXPECT_EQ(bond->region + bond->finance.totalShares + bond->reportMonths, 0);

    // The A share of a B share's company has the same capital.
    std::string code;
    int market = -1;
    EXPECT_TRUE(FindCompanionAShare(code, market, "200002", 0));
    EXPECT_EQ(code, "000002");
    EXPECT_FALSE(FindCompanionAShare(code, market, "000002", 0));
}

TEST(FinanceBase, WithoutItNothingIsInvented)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "200002" }, { 1, "600000" } });
    folder.Write("hq_cache\\base.dbf", "no table");
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(folder.messages, (std::vector<std::string> { "打开base.dbf文件失败!" }));
    EXPECT_FALSE(files::Exists(g_strUserPath + "hq_cache\\base.dbf")) << "no login would bring it anew";
    std::string code;
    int market = -1;
    EXPECT_FALSE(FindCompanionAShare(code, market, "200002", 0)); // all capitals are 0

    CXbaseTable table = MakeTable({ "GPDM", "LTAG" }); // a market that isn't told is any
    AppendRow(table, { { "GPDM", "600000" }, { "LTAG", "42" } });
    folder.Write("hq_cache\\base.dbf", table.Bytes());
    LoadBaseDbf();
    EXPECT_EQ(Find("1600000")->floatShares, 42);
    EXPECT_EQ(Find("1600000")->reportMonths, 12);
}
