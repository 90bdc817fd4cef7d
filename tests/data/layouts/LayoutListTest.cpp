#include "data/layouts/LayoutList.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(LayoutList, LayoutsGetTheFirstFreeNumber)
{
    const CTemporaryFolder folder;
    SetFolders(folder / "install", folder / "user");
    files::CreateFolder(g_strUserPath + "pad");
    files::CreateFolder(g_strHomePath + "funcs");
    ini::SetText(g_strUserPath + "pad\\a.sp", "DEAFULTGP", "CmdNum", "2");
    ini::SetText(g_strUserPath + "pad\\a.sp", "DEAFULTGP", "Name", "看盘");
    ini::SetText(g_strUserPath + "pad\\b.sp", "DEAFULTGP", "UnitNum", "1");
    ini::SetText(g_strHomePath + "funcs\\market.sp", "DEAFULTGP", "Name", "大盘");
    ReloadLayoutList();
    ASSERT_EQ(g_layouts.size(), 3u);
    EXPECT_EQ(g_layouts[0].kind, ScreenLayoutRecord::System);
    EXPECT_EQ(g_layouts[FindLayoutByName("看盘", ScreenLayoutRecord::Custom)].Shortcut(), ".002");
    EXPECT_EQ(g_layouts[FindLayoutByName("B", ScreenLayoutRecord::Custom)].number, 1);
    EXPECT_EQ(ini::GetInt(g_strUserPath + "pad\\b.sp", "DEAFULTGP", "CmdNum"), 1);
    EXPECT_EQ(FindLayoutByName("看盘", ScreenLayoutRecord::System), -1);
    EXPECT_EQ(GetFreeLayoutNumber(), 3);

    const std::string copy = g_strUserPath + "pad\\0.sp"; // before its original
    files::Copy(g_strUserPath + "pad\\a.sp", copy);
    ReloadLayoutList();
    EXPECT_EQ(g_layouts[FindLayoutByFile("a", ScreenLayoutRecord::Custom)].number, 2);
    EXPECT_EQ(g_layouts[FindLayoutByFile("0", ScreenLayoutRecord::Custom)].number, 3);
    files::Delete(copy);

    for (int i = 0; i < 100; ++i) // all with the number of the first
        files::Copy(g_strUserPath + "pad\\a.sp", g_strUserPath + text::Format("pad\\copy%03d.sp", i));
    ReloadLayoutList();
    EXPECT_EQ(g_layouts.size(), 1u + MostCustomLayouts);
    EXPECT_EQ(g_layouts[1].number, 2);
    EXPECT_EQ(GetFreeLayoutNumber(), 0);
    g_layouts.clear();
}
