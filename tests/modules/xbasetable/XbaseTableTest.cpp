/*
 * Builds one small table in memory and takes it through saving, opening, changing and damage.
 * MakeTable supplies the same three rows to each test, so the expected texts and byte offsets
 * follow from its four columns. Columns are found by name in any case, and text is cut to their
 * width.
 */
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

    CXbaseTable base;
    ASSERT_TRUE(base.Open(folder / "BASE.DBF"));
    std::string all;
    for (int row = 0; row < base.RowCount(); ++row)
        for (const char* column : { "gpdm", "SC", "LTAG", "MC" })
            all += std::string(base.GetText(row, column)) + " ";
    // LTAG is eight wide: 2935208.12 would need ten, so its decimals are given up. MC holds five
    // bytes, which leaves two whole characters of 平安银行.
    EXPECT_EQ(all, "000001 0 19405.92 平安 000002 0 -0.50 万科 600000 1 2935208 浦发 ");
    EXPECT_LT(base.FindColumn("SSDATE"), 0);
    EXPECT_EQ(base.GetText(0, "SSDATE"), "");

    const int added = base.AppendRow();
    EXPECT_TRUE(base.SetText(added, base.FindColumn("GPDM"), "300001"));
    EXPECT_FALSE(base.SetText(added, base.FindColumn("LTAG"), "123456789")); // more digits than the column has
    EXPECT_FALSE(base.SetText(added, base.FindColumn("SSDATE"), "1"));
    ASSERT_TRUE(base.Save(folder / "base.dbf"));

    CXbaseTable again;
    ASSERT_TRUE(again.Open(folder / "base.dbf"));
    EXPECT_EQ(again.GetText(3, "GPDM"), "300001");
    EXPECT_EQ(again.GetText(3, "LTAG"), "");
    // A failed opening also drops the rows held before.
    EXPECT_FALSE(again.Open(folder / "missing.dbf"));
    EXPECT_EQ(again.RowCount(), 0);
}

TEST(XbaseTable, DeletedRowsAreMarkedButKept)
{
    std::string bytes = MakeTable().Bytes();
    // The header has 32 bytes, each of the four columns 32 more, and one byte ends the list. A row
    // starts with its deletion mark.
    const size_t firstRow = 32 + 4 * 32 + 1;
    bytes[firstRow] = '*';
    CXbaseTable base;
    ASSERT_TRUE(base.Parse(bytes));
    EXPECT_TRUE(base.IsDeleted(0));
    EXPECT_FALSE(base.IsDeleted(1));
    EXPECT_EQ(base.Bytes(), bytes);
}

// Cut, overwritten and stretched files: whatever is taken from one is within it and survives being written.
TEST(XbaseTable, DamagedFilesGiveWhatTheyHold)
{
    const std::string good = MakeTable().Bytes();
    // A fixed seed, so that a failing round comes again.
    std::mt19937 random(7);
    int opened = 0;
    for (int round = 0; round < 20'000; ++round) {
        std::string bytes = good;
        // About half of the changes hit the first 48 bytes, where the header and the start of the
        // first column lie.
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
        // One step outside on each side must be harmless too. A column's width is a single byte,
        // hence at most 255.
        for (int row = -1; row <= rows; ++row)
            for (int column = -1; column <= static_cast<int>(table.Columns().size()); ++column)
                ASSERT_LE(table.GetText(row, column).size(), 255u);

        // Damaged columns may refuse these values, so the results are not looked at; only the
        // written table counts.
        table.SetText(table.AppendRow(), 0, "new");
        table.SetNumber(rows, 1, -1e300);
        CXbaseTable again;
        ASSERT_TRUE(again.Parse(table.Bytes()));
        ASSERT_EQ(again.RowCount(), rows + 1);
        ASSERT_EQ(again.Bytes(), table.Bytes());
    }
    // Otherwise a parser that refused everything would pass.
    EXPECT_GT(opened, 5'000);
}
