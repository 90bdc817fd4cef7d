/*
 * Checks which hosts may be tried, and whether the info screen applies, by changing host counts,
 * the login flag and ini values under the home path. Later checks build on what earlier ones have
 * set.
 */
#include "data/quote/HostChoice.h"
#include "data/quote/HostTable.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Ini.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(HostChoice, AdvancedHostsNeedTheirEngineAndTheUsersWish)
{
    CTemporaryFolder folder;
    SetFolders(folder / "install", folder / "user");
    files::CreateFolder(g_strHomePath);
    L2Hosts.count = 1;
    g_bLevel2Login = 1;
    EXPECT_FALSE(HasLevel2HostsToTry(true));
    EXPECT_FALSE(HasAdvancedInformation());
    EXPECT_TRUE(IsInfoScreenMode());
    ini::SetInt(g_strHomePath + "l2plugin.cfg", "Version", "HasLevel2Engine", 1);
    EXPECT_TRUE(HasLevel2HostsToTry(true));
    EXPECT_TRUE(HasAdvancedInformation());
    // The engine stays in place, so this tests the login flag by itself.
    g_bLevel2Login = 0;
    EXPECT_FALSE(HasLevel2HostsToTry(false));
    EXPECT_FALSE(IsInfoScreenMode());
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "InfoScreen", 1);
    EXPECT_TRUE(IsInfoScreenMode());
    VipHosts[1].count = 1;
    EXPECT_TRUE(HasVipHostsToTry(1));
    EXPECT_FALSE(HasVipHostsToTry(0));
    // These globals outlive the test and would otherwise affect others in the same program.
    L2Hosts = {};
    VipHosts[1] = {};
    g_state = {};
}
