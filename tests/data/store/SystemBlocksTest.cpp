/*
 * Checks the lists of instruments that the store draws from its block files, and how it links
 * warrants with their shares. CTableFolder writes the code tables and block files, Load reads
 * them, and the results are compared as strings of codes. Files must therefore be written before
 * Load, and blocks with members from extended markets need ReloadSystemBlocks after it. One test
 * leaves the instruments aside and damages a tree file byte by byte to see it refused.
 */
#include "data/store/blocks/SystemBlocks.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/RegTreeFile.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

TEST(SystemBlocks, HoldWhatTheTableKnows)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "300001" }, { 1, "600000" }, { 1, "999999" }, { 1, "000010" }, { 1, "000016" } });
    folder.WriteExtended({ { 31, "香港主板" } }, { { 31, "600700" } });
    // 600700 exists only in extended market 31 and 999998 in no table, so the first can be found
    // after the reload and the second drops out of the lists.
    folder.WriteSystemBlocks("block_gn.dat", { { "含H股", { "600000", "600700", "999998" } }, { "次新股", { "600000" } } });
    folder.WriteSystemBlocks("block_fg.dat", { { "融资融券", { "600000", "300001" } } });
    folder.WriteSystemBlocks("block_zs.dat", { { "沪深300", { "000001", "600000" } }, { "重点沪指", { "600000" } } });
    ASSERT_TRUE(folder.Load(true));
    ReloadSystemBlocks(); // now that the extended markets are there

    EXPECT_EQ(CodesOf(GetHShareCompanyCodes()), "600000 600700");
    EXPECT_EQ(CodesOf(GetConceptBlockCodes(0)), "600000"); // Shenzhen and Shanghai alone
    // The name is found although its H is written small here.
    EXPECT_EQ(CodesOf(GetConceptBlockCodesByName("含h股")), "600000");
    EXPECT_EQ(FindConceptBlock("没有"), -1);
    EXPECT_TRUE(IsMarginTradeMember(IndexOf("0300001")));
    EXPECT_FALSE(IsMarginTradeMember(IndexOf("0000001")));
    EXPECT_TRUE(IsCsi300Member(IndexOf("0000001")));
    EXPECT_FALSE(IsCsi300Member(-1));
    // The file gives this block 600000, but the list holds the Shanghai indexes of the code table
    // instead.
    EXPECT_EQ(CodesOf(GetIndexBlockCodes(1)), "000010 000016 999999");
    EXPECT_EQ(CodesOf(GetCategoryCodes(BlockIndex, CategoryBlocks)), "000001 600000");

    // Recently listed shares follow their listing dates.
    Find("0000001")->listingDate = CTableFolder::Today - 1;
    // Dates are decimal numbers of year, month and day, so 20120613 - 10000 is 20110613.
    Find("0300001")->listingDate = CTableFolder::Today - 10000; // a year ago: no more
    Find("1000010")->listingDate = CTableFolder::Today - 1;     // an index
    EXPECT_EQ(CodesOf(GetConceptBlockCodes(1)), "000001");
    // The question about a single instrument goes by the listing date and accepts the index, which
    // the list above leaves out.
    EXPECT_TRUE(IsInConceptBlock("次新股", IndexOf("1000010")));
    g_state.isDebugMode = true;
    // In debug mode the list is the one from the file again, whatever the listing dates say.
    EXPECT_EQ(CodesOf(GetConceptBlockCodes(1)), "600000");
}

TEST(SystemBlocks, AFullOneGoesOnInTheNextOfItsName)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    // Round brackets matter: they ask for that many copies of one code. Repeated members are
    // counted each time.
    const std::vector<const char*> full(SysBlockFileRecord::MostMembers, "000001");
    folder.WriteSystemBlocks(
        "block_zs.dat", { { "甲", full }, { "甲", { "600000" } }, { "甲", { "000001" } }, { "乙", full }, { "丙", { "600000" } } });
    ASSERT_TRUE(folder.Load());
    std::string blocks;
    for (const SystemBlock& block : g_indexBlocks)
        blocks += block.name + std::to_string(block.codes.size()) + " ";
    // The first 甲 is full with 400, so the next record of that name is joined to it: 400 + 1 =
    // 401. That one was not full, so the third 甲 stands alone. 乙 is full too, but another name
    // follows.
    EXPECT_EQ(blocks, "甲401 甲1 乙400 丙1 ");
}

TEST(SystemBlocks, TreeFilesAreRefusedWhole)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteSystemBlocks("block_gn.dat", { { "甲", { "600000" } } });
    const std::string sound = folder.Read("hq_cache\\block_gn.dat");
    const std::string path = g_strUserPath + "hq_cache\\block_gn.dat";
    // The nodes follow the header at steps of 100 bytes in the order Root, Block, Val; + 100 below
    // is thus Block and + 200 is Val.
    constexpr size_t Nodes = sizeof(RegTreeHeader);
    // Damages a copy of the sound file, loads it into a new tree and also checks that a refused
    // file leaves no value to be read.
    const auto loads = [&](auto damage) {
        std::string bytes = sound;
        damage(bytes);
        folder.Write("hq_cache\\block_gn.dat", bytes);
        CRegTreeFile tree(SystemBlockFileVersion);
        const bool isLoaded = tree.Load(path);
        EXPECT_EQ(isLoaded, tree.GetValue("Block\\Val").has_value());
        return isLoaded;
    };
    const auto set = [](std::string& bytes, size_t at, std::int32_t value) { std::memcpy(bytes.data() + at, &value, sizeof value); };
    EXPECT_TRUE(loads([](std::string&) {}));
    EXPECT_FALSE(loads([](std::string& bytes) { bytes[0] = 'r'; }));
    EXPECT_FALSE(loads([](std::string& bytes) { bytes.pop_back(); }));
    EXPECT_FALSE(loads([](std::string& bytes) { bytes.resize(100); }));
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, offsetof(RegTreeHeader, nodeCount), 5000); }));
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, offsetof(RegTreeHeader, nodeTable), -4); }));
    // Val names node 1, its own parent Block, as its next sibling; a walk that followed this would
    // never end.
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, Nodes + 200 + offsetof(RegTreeNode, nextSibling), 1); })); // a ring
    // There are three nodes, so child 77 lies outside the table.
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, Nodes + 100 + offsetof(RegTreeNode, firstChild), 77); }));
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, Nodes + 200 + offsetof(RegTreeNode, valueLength), -1); }));
    // The largest 32-bit number: adding a length to it in 32 bits would overflow, so the range
    // check must hold without that sum.
    EXPECT_FALSE(loads([&](std::string& bytes) { set(bytes, Nodes + 200 + offsetof(RegTreeNode, valueOffset), 0x7FFFFFFF); }));

    CRegTreeFile missing(SystemBlockFileVersion);
    // A missing file is no failure but an empty tree, to which nodes can be added.
    EXPECT_TRUE(missing.Load(path + "x"));
    const int key = missing.AddNode("Block", 1, "k", 0);
    missing.AddNode("Val", 67, "first", key);
    // Two children share the name Val. A path with a backslash at its end finds the one added with
    // 3, a path without it the one added with 67; extra backslashes elsewhere don't count.
    missing.AddNode("Val", 3, "key", key);
    EXPECT_EQ(missing.GetValue("\\Block\\\\Val"), "first");
    EXPECT_EQ(missing.GetValue("Block\\Val\\"), "key");
    EXPECT_EQ(missing.GetValue("Block\\"), "k");
    EXPECT_EQ(missing.GetValue("Block"), std::nullopt);
    EXPECT_EQ(missing.GetValue(""), std::nullopt);
}

TEST(SystemBlocks, WarrantsAndTheirSharesAreLinked)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteExtended({ { 31, "香港主板" }, { 32, "香港权证" }, { 27, "香港指数" } },
        { { 31, "00700", "", 2 }, { 31, "00005", "", 2 }, { 32, "12345", "腾讯认购", 2 }, { 32, "12445", "腾讯认沽", 2 },
            { 32, "13000", "恒指认购", 2 }, { 27, "HSI", "", 5 } });
    // Codes stand here without leading zeros: 700 is 00700. 99999 and 88888 are in no table and
    // are dropped.
    folder.Write("hq_cache\\linktable.txt", "5:99999\r\n700:12345,12445|88888\r\n");
    // The ? stands for one character, so 12?45 brings in both 12345 and 12445, and the empty line
    // doesn't end the block. The second block lists nothing, yet 13000 is expected in it below.
    folder.Write("hq_cache\\hkblock.dat", "#蓝筹股\r\n00005,汇丰\r\n\r\n12?45,权证\r\n#恒指权证\r\n");
    ASSERT_TRUE(folder.Load(true));
    EXPECT_EQ(CodesOf(GetLinkedCodes(IndexOf("31#00700"))), "12345 12445");
    EXPECT_EQ(CodesOf(GetLinkedCodes(IndexOf("31#00005"))), "");
    EXPECT_EQ(CodesOf(GetLinkedCodes(IndexOf("32#12445"))), "00700");
    folder.Write("hq_cache\\linktable.txt", "");
    EXPECT_EQ(CodesOf(GetLinkedCodes(IndexOf("32#12445"))), "00700"); // remembered
    // No line of the link table names 13000; it still leads to the index HSI.
    EXPECT_EQ(CodesOf(GetLinkedCodes(IndexOf("32#13000"))), "HSI");
    EXPECT_EQ(CodesOf(GetLinkedCodes(0)), "");
    // The category of links has no instrument passed to it and asks the shell for the active one.
    g_shell.activeIndex = [] { return IndexOf("32#13000"); };
    EXPECT_EQ(CodesOf(GetCategoryCodes(0, CategoryLinks)), "HSI");

    EXPECT_EQ(GetHkBlockNames(), (std::vector<std::string> { "蓝筹股", "恒指权证" }));
    EXPECT_EQ(CodesOf(GetHkBlockCodes(0)), "00005 12345 12445");
    EXPECT_EQ(CodesOf(GetHkBlockCodes(1)), "13000");
    // Numbers past either end of the two blocks give an empty list.
    EXPECT_EQ(CodesOf(GetHkBlockCodes(2)), "");
    EXPECT_EQ(CodesOf(GetHkBlockCodes(-1)), "");
}
