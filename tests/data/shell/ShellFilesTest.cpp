/*
 * Checks how the shell's files are read and written (colour schemes, the log and function rights)
 * without starting the terminal, and how instruments are found in running text. ShellFiles gives
 * each test its own temporary folders and resets the global settings and state afterwards, so
 * tests can't see each other's values.
 */
#include "data/frame/FunctionRights.h"
#include "data/shell/LogFile.h"
#include "data/shell/Schemes.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/NameKeyIndex.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

namespace
{

struct ShellFiles : testing::Test
{
    ShellFiles()
    {
        SetFolders(folder / "install", folder / "user");
        files::CreateFolder(g_strUserPath);
        files::CreateFolder(g_strHomePath);
    }
    ~ShellFiles() override
    {
        g_settings = {};
        g_state = {};
    }
    CTemporaryFolder folder;
};

TEST_F(ShellFiles, OwnSchemesComeBackAndDamagedOnesAreKeptAside)
{
    LoadSchemes();
    ColorScheme own = g_schemes[0];
    own.words[SchemeRise] = RGB(1, 2, 3);
    g_schemes.push_back(own);
    // Own schemes follow the built-in ones, so the first of them has this index.
    g_settings.colorScheme = BuiltInSchemeCount;
    ASSERT_TRUE(SaveSchemes());
    // Cleared so that the choice of scheme can only come back through LoadSchemes.
    g_settings = {};
    LoadSchemes();
    ASSERT_EQ(g_schemes.size(), BuiltInSchemeCount + 1u);
    EXPECT_EQ(g_schemes.back(), own);
    EXPECT_EQ(g_settings.colorScheme, BuiltInSchemeCount);

    // The length is given because the bytes contain zeros, at which a plain literal would end.
    const std::string damaged("\x02\0\0\0\xFF\xFF\xFF\x7F", 8);
    files::Replace(g_strUserPath + "scheme.dat", damaged);
    LoadSchemes();
    EXPECT_EQ(g_schemes.size(), static_cast<size_t>(BuiltInSchemeCount));
    EXPECT_EQ(g_settings.colorScheme, 0);
    EXPECT_EQ(files::Read(g_strUserPath + "scheme.dat.bad"), damaged);
}

TEST_F(ShellFiles, TheLogWarnsOnceOfItsLengthAndTakesNothingWhenClosed)
{
    // 314,572,800 bytes, exactly the 300 MB of the warning; it still fits an int.
    constexpr int length = 300 << 20;
    const std::string path = g_strUserPath + "a.log";
    ASSERT_TRUE(CFile(path, CFile::modeWrite | CFile::modeCreate).SetLength(length));
    const CMorningClock clock(20261225);
    CLogFile log;
    ASSERT_TRUE(log.Open(g_strUserPath, "a"));
    log.Printf("line %d", 1);
    log.Close();
    log.Printf("too late");

    CFile file(path, CFile::modeRead | CFile::typeText);
    // Skips the filler, so only the lines written by this log are read.
    file.Seek(length, CFile::begin);
    std::string lines;
    for (std::string line; file.ReadString(line);) {
        EXPECT_TRUE(line.starts_with("2026-12-25 ")) << line;
        // std::size counts the literal's closing zero: 19 characters of date and time plus one
        // make 20, which also removes the blank behind them.
        lines += line.substr(std::size("2026-12-25 10:00:00")) + "|";
    }
    EXPECT_EQ(lines, "---- opened ----|warning: this file is longer than 300 MB|line 1|---- closed ----|");
}

TEST_F(ShellFiles, RightsNameWholeLevels)
{
    // Level 3 must be refused although the text contains 13, so levels are compared as whole
    // numbers. Function 974 has no entry and may run at any level asked here.
    ini::SetText(g_strUserPath + g_state.infoIniName, "right", "func_right1", "973|1,13");
    LoadFunctionRights();
    EXPECT_TRUE(MayRunFunction("973", 13));
    EXPECT_FALSE(MayRunFunction("973", 3));
    EXPECT_TRUE(MayRunFunction("974", 3));
}

TEST(NameKeyIndex, FindsInstrumentsInRunningText)
{
    CMadeMarket market;
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    const CodeRecord* other = g_stockTable->FindCodeRecord("000001", Shenzhen);
    ASSERT_TRUE(share && other);
    CNameKeyIndex index;
    index.AddAll(true);
    index.FindAll("买" + std::string(share->name) + "，代码000001；6000001不是", CNameKeyIndex::Code | CNameKeyIndex::Name);
    std::vector<int> found;
    for (const auto& match : index.GetList())
        found.push_back(match.index);
    EXPECT_NE(std::find(found.begin(), found.end(), g_stockTable->GetGlobalIndex(share)), found.end());
    EXPECT_NE(std::find(found.begin(), found.end(), g_stockTable->GetGlobalIndex(other)), found.end());

    CodeRecord* fund = g_stockTable->FindCodeRecord("600000", Shanghai);
    text::SetField(fund->name, "50ETF");
    CNameKeyIndex one;
    // Added after the new name is set, so that the index learns 50ETF.
    one.AddInstrument(g_stockTable->GetGlobalIndex(fund), true);
    // A name found twice gives one match. A digit directly before the name, or one more digit in a
    // code, gives none.
    for (const auto& [running, matches] : { std::pair("买50ETF和50ETF", 1u), { "150ETF", 0u }, { "6000001", 0u }, { "600000", 1u } }) {
        // The same index is searched four times, so each search has to start with an empty list.
        one.FindAll(running, CNameKeyIndex::Code | CNameKeyIndex::Name);
        EXPECT_EQ(one.GetList().size(), matches) << running;
    }
}

} // namespace
