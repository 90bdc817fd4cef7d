/*
 * Writes small installed and cached tables into a test folder, loads them and checks the lookups
 * built on them: industry entries, members of block indexes, category lists, price rules and
 * signals. The fixture writes the files and creates the local stores but leaves the load to each
 * test, so a test can add files before folder.Load(). The first two tests then call
 * LoadConfigTablesAndDs, while the signal test does without it. Answers come from g_configTables
 * and g_stockTable, and some of them change with switches in g_state.
 */
#include "data/store/reference/ConfigTables.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/LocalStores.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class ConfigTables : public testing::Test
{
protected:
    ConfigTables()
    {
        // The number is the market, and Find takes it in front of the code: { 1, "600000" } has
        // the key "1600000".
        folder.WriteCodes(
            { { 0, "000001" }, { 0, "300001" }, { 1, "600000" }, { 1, "880101" }, { 1, "880201" }, { 1, "880301" }, { 1, "010107" } });
        // Sections end at a line that starts with #, whatever follows it. The row with the code !
        // is dropped, so the first list counts 4 entries from 5 rows. Fund 001 stands twice on
        // purpose: the later name wins.
        folder.WriteInstalled("incon.dat",
            "#ZJHHY\r\nC|制造业\r\nC27|医药\r\nA01|农业\r\nM|综合\r\n!|坏行\r\n######\r\n"
            "#QZVNHY\r\nT10|能源\r\nT1001|煤炭\r\nT100101|动力煤\r\nT100|丢弃\r\n#END\r\n"
            "#SWHY\r\n110000|农林牧渔\r\n110100|种植业\r\n110101|粮食种植\r\n##\r\n"
            "#FUND_Company\r\n001|甲基金\r\n002|乙基金\r\n001|改名基金\r\n##\r\n");
        // A row gives market, code and a code in each of the two classifications. 999999 is not in
        // the code list and the last rows are malformed; none of them may turn up in the category
        // lists.
        folder.Write("hq_cache\\qzvhy.cfg", "1|600000|T100101|110101\r\n0|000001|T1001|110100\r\n0|999999|T1001|\r\nrubbish\r\n|||\r\n");
        // The last field is what the index selects by: a region number, an industry code or a
        // block name, whose blanks must not matter. 880401 is missing from the code list, so lists
        // of codes leave it out, yet its rule can still be asked for.
        folder.Write("hq_cache\\qzvzs.cfg",
            "地区|880201|3|0|0|18\r\n 煤炭|880301|2|0|1|T1001\r\n概念|880101|4|0|0| 甲 \r\n二级|880401|8|0|0|110100\r\n");
        // The fourth field ends up as floatShares (400) and the sixth as indexBase[1] (2.5) of
        // 880301.
        folder.Write("hq_cache\\qzvzsbase.cfg", "1|880301|500|400|1|2.5|3\r\n5|X|1\r\n");
        folder.Write("hq_cache\\importzs.cfg", "000300|3|300|12.5|8.25|20.5|66.6|14.2\r\n");
        folder.Write("hq_cache\\hqrule.dat", "[RULE]\r\nCYBZDRatio=0.20\r\nSHGZ_XS3=1\r\n");
        CreateLocalStores();
    }

    CTableFolder folder;
};

} // namespace

TEST_F(ConfigTables, IndustriesAreKnownByCodeAndByNumber)
{
    ASSERT_TRUE(folder.Load());
    LoadConfigTablesAndDs();
    const CConfigTables& tables = *g_configTables;

    // The level does not follow from the length of the code alone: C has 0 and M has 1. The level
    // 2 lists count their own positions, so 煤炭 is at 0 there. A position of -1 or the unknown list
    // 9 gives the name 空 with zeros.
    struct { int list, position; const char* name; int level, flag; } const Entries[] = {
        { ClassListZjhhy, 0, "制造业", 0, 0 }, { ClassListZjhhy, 1, "医药", 2, 1 }, { ClassListZjhhy, 3, "综合", 1, 1 },
        { ClassListQzvnhy, 2, "动力煤", 3, 0 }, { ClassListQzvnhyLevel2, 0, "煤炭", 2, 1 },
        { ClassListSwhy, 0, "农林牧渔", 1, 0 }, { ClassListSwhyLevel2, 0, "种植业", 2, 1 }, { ClassListSwhy, -1, "空", 0, 0 }, { 9, 0, "空", 0, 0 },
    };
    for (const auto& entry : Entries) {
        EXPECT_EQ(tables.GetName(entry.list, entry.position), entry.name);
        EXPECT_EQ(tables.GetEntryLevel(entry.list, entry.position), entry.level) << entry.name;
        EXPECT_EQ(tables.GetEntryFlag(entry.list, entry.position), entry.flag) << entry.name;
    }
    EXPECT_EQ(tables.GetCount(ClassListZjhhy), 4);
    // C27 goes by the number 1227. A fraction or further digits, as in 122701, still lead to it,
    // and a number without an entry gives -1.
    EXPECT_EQ(tables.FindZjhhyEntry(1227.4f), tables.GetEntry(ClassListZjhhy, 1));
    EXPECT_EQ(tables.FindZjhhyIndex(122701.0f), 1);
    EXPECT_EQ(tables.FindZjhhyIndex(9999), -1);
    EXPECT_TRUE(tables.IsZjhhyPrefix(122701.0f, 0));
    EXPECT_FALSE(tables.IsZjhhyPrefix(1001, 0));
    // Position 1 holds 110100, which matches by its first four digits: 1101 and 110101 pass, 1102
    // does not.
    EXPECT_TRUE(tables.MatchEntryCode(ClassListSwhy, "1101", 1) && tables.MatchEntryCode(ClassListSwhy, "110101", 1));
    EXPECT_FALSE(tables.MatchEntryCode(ClassListSwhy, "1102", 1));
    EXPECT_EQ(tables.CountSwhyLevel2("11"), 1);
    EXPECT_EQ(tables.CountSwhyLevel3("1101"), 1);

    EXPECT_EQ(GetIndustryText(Find("1600000")), "动力煤");
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockIndustry, CategoryBlocks)), "000001 600000");
    // 600000 is filed under the deepest codes, T100101 and 110101, while 000001 stops a level
    // higher, so the block at offset 2 holds 600000 alone.
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockClass2 + 2, CategoryBlocks)), "600000");
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockClass4, CategoryBlocks)), "000001 600000");
    g_state.useSecondClassification = true;
    EXPECT_EQ(GetIndustryText(Find("1600000")), "粮食种植");
    EXPECT_EQ(GetIndustryText(Find("1600000"), true), "110101");

    std::string name;
    // Loading changes the tables, so it goes through the pointer; the const reference sees the
    // result. The section name is found in any case of letters, and a section that the file lacks
    // gives false.
    g_configTables->LoadFundClasses();
    EXPECT_TRUE(tables.GetFundClassText("fund_company", "001", name));
    EXPECT_EQ(name, "改名基金");
    EXPECT_FALSE(tables.GetFundClassText("FUND_LB", "001", name));
}

TEST_F(ConfigTables, BlockIndexesKnowTheirMembersAndRules)
{
    folder.WriteSystemBlocks("block_gn.dat", { { "甲", { "300001" } } });
    ASSERT_TRUE(folder.Load());
    LoadConfigTablesAndDs();
    // Regions are set by hand after the load, because the records come from it. Region 18 is what
    // the rule of 880201 asks for.
    Find("0300001")->region = Find("1600000")->region = 18;
    const auto holds = [](const char* index, const char* key) {
        return g_configTables->IsCodeInIndexConfig(Find(key), g_configTables->FindIndexConfig(index));
    };
    EXPECT_TRUE(holds("880301", "1600000") && holds("880301", "0000001"));
    EXPECT_FALSE(holds("880301", "0300001"));
    EXPECT_TRUE(holds("880201", "0300001") && holds("880101", "0300001") && holds("880401", "1600000"));
    EXPECT_FALSE(holds("880999", "1600000"));
    // 600000 also belongs to the region index 880201, but the industry index is the one returned.
    EXPECT_EQ(g_stockTable->GetCodeRecord(GetConfiguredIndexOfCode(Find("1600000"))), Find("1880301"));

    const CodeRecord* index = Find("1880301");
    EXPECT_EQ(index->floatShares, 400);
    EXPECT_EQ(g_stockTable->GetCodeExtra(1, index->index)->indexBase[1], 2.5f);
    ASSERT_NE(g_configTables->FindImportedIndex("000300"), nullptr);
    EXPECT_EQ(g_configTables->FindImportedIndex("000300")->sampleCount, 300);

    // The set numbers are not the kinds in the file: set 1 lists kind 2, set 2 lists kind 4 and
    // set 4 lists kind 3. The classification narrows set 1, and unknown sets are empty.
    struct { int set, classification; const char* codes; } const Lists[] = {
        { 0, 0, "880101 880201 880301" }, { 1, 0, "880301" }, { 1, 1, "880301" }, { 1, 2, "" }, { 2, 0, "880101" }, { 4, 0, "880201" }, { 5, 0, "" }, { 9, 0, "" },
    };
    for (const auto& list : Lists) {
        g_state.specialIndexSet = list.set, g_state.specialClassification = list.classification;
        EXPECT_EQ(CodesOf(GetCategoryCodes(0, CategoryBlockIndexes)), list.codes) << list.set << " " << list.classification;
    }

    // The ratio of 0.20 from hqrule.dat gives 10 * 1.2 = 12.
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("0300001"), 10, true), 12.0f);
    EXPECT_EQ(GetPriceDecimals(Find("1010107")), 3);
}

TEST_F(ConfigTables, SignalsComeFromListsAndFromFilesOfEachCode)
{
    // Both rows are for the same code and number 5. The first one wins here, unlike with the fund
    // names.
    folder.Write("signals\\extern_sys.txt", "1|600000|5|买入|1.5\r\n1|600000|5|第二|2\r\n");
    folder.Write("signals\\extern_user.txt", "0|000001|7|自己|3\r\n");
    const UserSignalRecord signals[3] = { { 20120101, 1 }, { 20120201, 2 }, { 20120301, 3 } };
    folder.Write("signals\\signals_user_5\\1_600000.dat", BytesOf(signals));
    folder.Write("signals\\signals_user_6\\1_600000.dat", BytesOf(signals).substr(0, 12));
    ASSERT_TRUE(folder.Load());
    float value = 0;
    std::string text;
    // The flag chooses the list: true asks the system file, false the user's, so number 5 is
    // unknown with false.
    EXPECT_TRUE(g_configTables->GetExternSignal(Find("1600000"), true, 5, value, text));
    EXPECT_EQ(text, "买入");
    EXPECT_EQ(value, 1.5f);
    EXPECT_FALSE(g_configTables->GetExternSignal(Find("1600000"), false, 5, value, text));
    EXPECT_TRUE(g_configTables->GetExternSignal(Find("0000001"), false, 7, value, text));

    const auto dates = [](int number, int first, int last, int maximum) {
        return g_configTables->GetUserSignals(Find("1600000"), number, first, last, maximum).size();
    };
    // Both ends of the range count, so January and February give 2; the maximum cuts the result
    // after that.
    EXPECT_EQ(dates(5, 20120101, 20120201, 10), 2u);
    EXPECT_EQ(dates(5, 0, 20991231, 1), 1u);
    EXPECT_EQ(dates(6, 0, 20991231, 10), 0u); // not of whole records
    // Many numbers without a file must neither yield rows nor spoil what number 5 returns
    // afterwards.
    for (int number = 100; number < 250; ++number)
        EXPECT_EQ(dates(number, 0, 20991231, 10), 0u);
    EXPECT_EQ(dates(5, 0, 20991231, 10), 3u);
    folder.Write("signals\\signals_user_5\\1_600000.dat", BytesOf(signals[0]));
    // Rows already read may be held in memory; freeing them makes the next call see the shortened
    // file.
    g_configTables->FreeUserSignals();
    EXPECT_EQ(dates(5, 0, 20991231, 10), 1u);
}
