#include "modules/xbasetable/XbaseTable.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <random>

namespace
{

CXbaseTable MakeTable()
{
    CXbaseTable table;
    EXPECT_TRUE(table.Create({ { "GPDM", 'C', 6 }, { "sc", 'N', 1 }, { "LTAG", 'N', 8, 2 }, { "MC", 'C', 5 } }));
    for (const auto& [code, market, shares, name] :
        { std::tuple { "000001", "0", 19405.92, "平安银行" }, { "000002", "0", -0.5, "万科" }, { "600000", "1", 2935208.12, "浦发" } }) {
        const int row = table.AppendRow();
        EXPECT_TRUE(
            table.SetText(row, 0, code) && table.SetText(row, 1, market) && table.SetNumber(row, 2, shares) && table.SetText(row, 3, name));
    }
    return table;
}

} // namespace

TEST(XbaseTable, RowsComeBackFromTheFile)
{
    const CTemporaryFolder folder;
    ASSERT_TRUE(MakeTable().Save(folder / "base.dbf"));

    DBFINFO base;
    ASSERT_EQ(OpenBase(&base, folder / "BASE.DBF", OpenBaseShared), 0);
    std::string all, text;
    for (int more = ReadDbf(&base, 1); more != -1; more = Skip(1, &base))
        for (const char* column : { "GPDM", "SC", "LTAG", "MC" }) {
            GetFieldStr(&base, column, text);
            all += text + " ";
        }
    EXPECT_EQ(all, "000001 0 19405.92 平安 000002 0 -0.50 万科 600000 1 2935208 浦发 ");
    EXPECT_LT(GetFieldStr2(&base, "SSDATE", text), 0);
    EXPECT_EQ(text, "");
    EXPECT_EQ(Skip(1, &base), -1);

    AppendDbf(&base);
    EXPECT_EQ(SetFieldStr(&base, "GPDM", "300001"), 0);
    EXPECT_LT(SetFieldStr(&base, "LTAG", "123456789"), 0); // more digits than the column has
    EXPECT_LT(SetFieldStr(&base, "SSDATE", "1"), 0);
    ASSERT_TRUE(SaveBase(&base));
    CloseBase(&base);

    CXbaseTable table;
    ASSERT_TRUE(table.Open(folder / "base.dbf"));
    EXPECT_EQ(table.FindRow(table.FindColumn("gpdm"), "300001"), 3);
    EXPECT_EQ(table.FindRow(0, "30000"), -1);
    EXPECT_EQ(table.GetText(3, "LTAG"), "");
    EXPECT_NE(OpenBase(&base, folder / "missing.dbf", OpenBaseShared), 0);
    EXPECT_EQ(ReadDbf(&base, 1), -1);
}

TEST(XbaseTable, DeletedRowsAreSkippedButKept)
{
    std::string bytes = MakeTable().Bytes();
    const size_t firstRow = 32 + 4 * 32 + 1;
    bytes[firstRow] = '*';
    DBFINFO base;
    ASSERT_TRUE(base.table.Parse(bytes));
    EXPECT_EQ(ReadDbf(&base, 1), 0);
    EXPECT_EQ(base.row, 1);
    EXPECT_EQ(base.table.FindRow(0, "000001"), -1);
    EXPECT_EQ(base.table.Bytes(), bytes);
}

// Cut, overwritten and stretched files: whatever is taken from one is within it and survives being written.
TEST(XbaseTable, DamagedFilesGiveWhatTheyHold)
{
    const std::string good = MakeTable().Bytes();
    std::mt19937 random(7);
    int opened = 0;
    for (int round = 0; round < 20'000; ++round) {
        std::string bytes = good;
        for (unsigned change = random() % 4; change > 0; --change)
            bytes[random() % (random() % 2 ? 48 : bytes.size())] = static_cast<char>(random() % 3 ? random() : 0xFF);
        if (random() % 3 == 0)
            bytes.resize(random() % (good.size() + 50), '\x1A');

        CXbaseTable table;
        if (!table.Parse(bytes)) {
            ASSERT_EQ(table.RowCount(), 0);
            continue;
        }
        ++opened;
        const int rows = table.RowCount();
        ASSERT_LE(rows, static_cast<int>(bytes.size()));
        for (int row = -1; row <= rows; ++row)
            for (int column = -1; column <= static_cast<int>(table.Columns().size()); ++column)
                ASSERT_LE(table.GetText(row, column).size(), 255u);

        table.SetText(table.AppendRow(), 0, "new");
        table.SetNumber(rows, 1, -1e300);
        CXbaseTable again;
        ASSERT_TRUE(again.Parse(table.Bytes()));
        ASSERT_EQ(again.RowCount(), rows + 1);
        ASSERT_EQ(again.Bytes(), table.Bytes());
    }
    EXPECT_GT(opened, 5'000);
}
