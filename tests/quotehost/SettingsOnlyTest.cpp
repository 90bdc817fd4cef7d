/*
 * Writes the settings into a scratch folder, checks them, then runs the same writer again over a
 * changed value and a deleted file.
 */
#include "platform/base/Ini.h"
#include "quotehost/MarketFiles.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(MarketMaker, LeavesSettingsAloneThatAreThere)
{
    const CTemporaryFolder folder;
    std::string failure;
    const MakerSettings settings { .onlySettings = true, .isInstallation = true };
    ASSERT_TRUE(WriteMarket(folder.Native().native(), settings, failure)) << failure;
    const std::string main = folder / "Revazez.dll";
    EXPECT_EQ(ini::GetInt(main, "HQHOST", "HostNum"), 1);
    EXPECT_FALSE(files::Exists(folder / "vipdoc"));
    for (const char* column : { "101 交易所公告", "201 公司新闻", "301 市场评论", "401 今日提示" })
        EXPECT_TRUE(files::Exists(folder / "news" + "\\" + column)) << "without it the terminal doesn't show what the host sends";
    // The second run has to tell the two apart: 7 replaces the 1 or whatever else a fresh file
    // holds and must stay, while the missing file must come back.
    ini::SetInt(main, "HQHOST", "PrimaryHost", 7);
    files::Delete(folder / "uioptions.dll");
    ASSERT_TRUE(WriteMarket(folder.Native().native(), settings, failure)) << failure;
    EXPECT_EQ(ini::GetInt(main, "HQHOST", "PrimaryHost"), 7);
    EXPECT_TRUE(files::Exists(folder / "uioptions.dll"));
}
