#include "data/store/blocks/UserBlocks.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class UserBlocks : public testing::Test
{
protected:
    UserBlocks()
    {
        folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 0, "300001" }, { 1, "600000" }, { 1, "600036" } });
        folder.WriteExtended({ { 31, "香港主板" }, { 47, "股指期货" }, { 30, "上海商品" } },
            { { 31, "00700", "", 2 }, { 47, "IF1206", "", 3 }, { 30, "CU1207", "", 3 }, { 30, "CUL0", "", 3 }, { 30, "CUX", "", 3 },
                { 30, "AU1206", "", 3 } });
        g_userBlocks = { { "一号", "YH", {} }, { "二号", "EH", {} }, { "沪铜", ".CU", {} } };
    }

    std::string Lines(const char* name) const
    {
        std::string lines;
        const std::string file = folder.Read(std::string("blocknew\\") + name + ".blk");
        for (std::string_view line : text::Split(file, '\n')) {
            line = text::Trim(line);
            if (!line.empty())
                lines += (lines.empty() ? "" : " ") + std::string(line);
        }
        return lines;
    }

    CTableFolder folder;
};

} // namespace

// A file as the program or an editor left it: blank lines, blanks, lone line feeds, keys that no table knows today.
constexpr const char* Untidy = "\n 1600000 \r\n\r\n31#00700\n0000001\r\n0999998\r\n1600036";

TEST_F(UserBlocks, NoChangeLosesALine)
{
    ASSERT_TRUE(folder.Load(false)); // the extended markets are missing
    const auto after = [&](auto change) {
        folder.Write("blocknew\\ZXG.blk", Untidy);
        change();
        return Lines("ZXG");
    };
    EXPECT_EQ(after([] { AddCodeToBlock(0, "600000", 1); }), "31#00700 0000001 0999998 1600036 1600000");
    EXPECT_EQ(after([] { AddCodeToBlock(0, "300001", 0); }), "1600000 31#00700 0000001 0999998 1600036 0300001");
    EXPECT_EQ(after([] { AddCodeToBlock(0, "00005", 31); }), "1600000 31#00700 0000001 0999998 1600036"); // no list could show it
    EXPECT_EQ(after([] { RemoveCodeFromBlock(CategoryFavorites, 0, IndexOf("0000001")); }), "1600000 31#00700 0999998 1600036");
    EXPECT_EQ(after([] { SwapCodesInBlock(0, IndexOf("0000001"), IndexOf("1600036")); }), "1600000 31#00700 1600036 0999998 0000001");
    EXPECT_EQ(after([] { MoveCodeInBlock(0, IndexOf("1600036"), IndexOf("1600000")); }), "1600036 31#00700 1600000 0999998 0000001");
    EXPECT_EQ(after([] { WriteBlockCodes(0, IndexList { static_cast<std::int16_t>(IndexOf("0000002")) }); }), "0000002 31#00700 0999998");
    EXPECT_EQ(after([] { AddCodesToBlock(IndexList { 1, 0 }, -2); }), "1600000 31#00700 0999998 1600036 0000002 0000001");
    EXPECT_EQ(after([] { AddCodesToBlock(IndexList { 1, 0 }, -2, { .clearsFirst = true }); }), "0000002 0000001");
}

TEST_F(UserBlocks, AddingAnInstrumentAgainLeavesNoEmptyLine)
{
    ASSERT_TRUE(folder.Load());
    for (const char* code : { "600000", "600036", "600000", "600036", "600000" })
        AddCodeToBlock(0, code, 1);
    EXPECT_EQ(folder.Read("blocknew\\ZXG.blk"), "\r\n1600036\r\n1600000");
}

TEST_F(UserBlocks, EndsChangePlacesByRotating)
{
    ASSERT_TRUE(folder.Load());
    folder.Write("blocknew\\YH.blk", "0000001\r\n0000002\r\n1600000\r\n1600036\r\n");
    SwapCodesInBlock(2, IndexOf("0000001"), IndexOf("1600036"));
    EXPECT_EQ(Lines("YH"), "0000002 1600000 1600036 0000001");
    SwapCodesInBlock(2, IndexOf("0000001"), IndexOf("0000002"));
    EXPECT_EQ(Lines("YH"), "0000001 0000002 1600000 1600036");
    SwapCodesInBlock(2, IndexOf("0000002"), IndexOf("1600000"));
    EXPECT_EQ(Lines("YH"), "0000001 1600000 0000002 1600036");
}

TEST_F(UserBlocks, LongCodesOfExtendedMarketsStayWhole)
{
    folder.WriteExtended({ { 47, "股指期货" } }, { { 47, "IF1206C2" }, { 47, "IF1206" }, { 47, "IF1206P2" } });
    ASSERT_TRUE(folder.Load(true));
    AddCodeToFavorites(IndexOf("47#IF1206P2"));
    EXPECT_EQ(Lines("ZXG"), "47#IF1206P2");
    EXPECT_EQ(CodesOf(GetBlockCodes(FavoritesBlock)), "IF1206P2");
    EXPECT_TRUE(IsCodeInFavorites(Find("47#IF1206P2")));
    EXPECT_FALSE(IsCodeInFavorites(Find("47#IF1206")));
    EXPECT_EQ(g_state.blockChangeFlags[3], 1);
}

TEST_F(UserBlocks, AFileThatCannotBeReadIsNotReplaced)
{
    ASSERT_TRUE(folder.Load());
    files::CreateFolder(g_strUserPath + "blocknew\\YH.blk"); // a folder in its place
    EXPECT_FALSE(AddCodeToBlock(2, "600000", 1));
    EXPECT_EQ(folder.messages.back(), "不能打开板块股文件!");
    EXPECT_TRUE(files::IsFolder(g_strUserPath + "blocknew\\YH.blk"));
}

TEST_F(UserBlocks, ProductBlocksFollowTheContracts)
{
    ASSERT_TRUE(folder.Load(true));
    EXPECT_EQ(CodesOf(GetBlockCodes(4)), "CU1207 CUL0");
    g_blockColors[0] = { "沪铜", 111, {} };
    LoadUserBlocks();
    EXPECT_EQ(GetCodeBlockColor(Find("30#CU1207"), 5), 111u);
    EXPECT_FALSE(AddCodeToBlock(4, "600000", 1));
    EXPECT_FALSE(RemoveCodeFromBlock(CategoryBlocks, 2, IndexOf("30#CU1207")));
    AddCodesToBlock(IndexList { 0 }, 2, { .clearsFirst = true });
    EXPECT_EQ(folder.messages,
        (std::vector<std::string> {
            "该板块是动态板块，不能增加股票!", "该板块是动态板块，不能删除股票!", "该板块是动态板块，不能增加股票!" }));
    EXPECT_EQ(folder.Read("blocknew\\.CU.blk"), "");
}

TEST_F(UserBlocks, FirstColouredBlockDecides)
{
    ASSERT_TRUE(folder.Load());
    folder.Write("blocknew\\ZXG.blk", "1600000\r\n1600036\r\n");
    folder.Write("blocknew\\EH.blk", "1600000\r\n0000001\r\n");
    g_blockColors[0] = { "自选股", 111, {} };
    g_blockColors[3] = { "二号", 222, {} };
    g_blockColors[5] = { "没有", 333, {} };
    g_state.bigVolumeBlock = "EH";
    LoadUserBlocks();
    EXPECT_EQ(GetCodeBlockColor(Find("1600000"), 5), 111u);
    EXPECT_EQ(GetCodeBlockColor(Find("1600000"), 5, CategoryFavorites), 222u); // the favourites are on screen
    EXPECT_EQ(GetCodeBlockColor(Find("1600036"), 5, CategoryFavorites), 5u);
    EXPECT_EQ(GetCodeBlockColor(Find("0000002"), 5), 5u);
    EXPECT_EQ(GetCodeBlockColor(nullptr, 5), 5u);
    g_blockColors[0].color = 0; // none chosen
    EXPECT_EQ(GetCodeBlockColor(Find("1600036"), 5), 5u);
    EXPECT_TRUE(IsCodeInBigVolBlock(Find("0000001")));
    EXPECT_FALSE(IsCodeInBigVolBlock(Find("1600036")));
}

TEST_F(UserBlocks, OneFavouriteInPlaceOfAnotherIsTold)
{
    ASSERT_TRUE(folder.Load());
    int told = 0;
    for (const auto& [favorite, times] : { std::pair("1600000", 0), { "1600036", 1 }, { "1600036", 1 } }) {
        folder.Write("blocknew\\ZXG.blk", favorite);
        LoadUserBlocks();
        EXPECT_EQ(told, times);
        g_shell.favoritesChanged = [&told] { ++told; };
    }
    g_shell.favoritesChanged = {};
}

TEST_F(UserBlocks, OtherBlocksAreOfferedOnce)
{
    ASSERT_TRUE(folder.Load());
    folder.Write("blocknew\\ZXG.blk", "1600000\r\n");
    folder.Write("blocknew\\EH.blk", "1600000\r\n0000001\r\n");
    g_state.askOtherBlocks = true;
    EXPECT_TRUE(AddCodeToBlock(2, "600000", 1));
    EXPECT_EQ(folder.messages, (std::vector<std::string> { "该股已存在于板块'二号'中,是否将品种'600000'从板块'二号'中删除?" }));
    EXPECT_EQ(Lines("EH"), "0000001");
    EXPECT_EQ(Lines("ZXG"), "1600000");

    bool clearFirst = false;
    folder.answer = IDCANCEL;
    EXPECT_TRUE(AddCodesToBlockAsk(1, clearFirst));
    EXPECT_FALSE(clearFirst);
    clearFirst = true;
    EXPECT_FALSE(AddCodesToBlockAsk(-1, clearFirst)); // empty: nothing to ask
    EXPECT_TRUE(clearFirst);
}

TEST_F(UserBlocks, TableAndColoursComeBackWithWhatNobodyReads)
{
    g_userBlocks[1].rest = "12345678901234567890";
    g_blockColors[7] = { "一号", 0x0000FF, std::string(26, 'r') };
    ASSERT_TRUE(SaveBlockConfig() && SaveBlockColors());
    EXPECT_EQ(folder.Read("blocknew\\blocknew.cfg").size(), 3 * 120u);
    const std::string config = folder.Read("blocknew\\blocknew.cfg"), colors = folder.Read("blocknew\\blocknew.clr");
    g_userBlocks.clear();
    LoadBlockConfig();
    LoadBlockColors();
    ASSERT_EQ(g_userBlocks.size(), 3u);
    EXPECT_EQ(FindUserBlockByName("二号"), 3);
    EXPECT_EQ(GetUserBlockAbbr(3), "EH");
    EXPECT_EQ(GetUserBlockAbbr(5), "");
    EXPECT_EQ(g_blockColors[7].color, 0x0000FFu);
    ASSERT_TRUE(SaveBlockConfig() && SaveBlockColors());
    EXPECT_EQ(folder.Read("blocknew\\blocknew.cfg"), config);
    EXPECT_EQ(folder.Read("blocknew\\blocknew.clr"), colors);
}
