#include "data/login/SavedPasswords.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "tests/EnvironmentVariable.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(SavedPasswords, BelongToAProductAndAreNotToBeRead)
{
    const std::string before = g_state.productName, longest(19, 'x');
    std::string password = "old";
    WriteSavedPassword(LoginPasswordPrefix, longest);
    ReadSavedPassword(LoginPasswordPrefix, password);
    EXPECT_EQ(password, longest);
    g_state.productName = "another";
    ReadSavedPassword(LoginPasswordPrefix, password = "old");
    EXPECT_EQ(password, "old");
    g_state.productName = before;
    WriteSavedPassword(LoginPasswordPrefix, longest + "x"); // no box takes so much
    ReadSavedPassword(LoginPasswordPrefix, password = "old");
    EXPECT_EQ(password, "old");
    ForgetSavedPassword(LoginPasswordPrefix);
}

TEST(SavedPasswords, StartersLieWhereTheDesktopIs)
{
    const CTemporaryFolder folder;
    const std::string desktop = folder / "桌面\\";
    const CEnvironmentVariable home("HOME", folder.Native()), settings("XDG_CONFIG_HOME", folder.Native() / "settings");
    files::CreateFolder(desktop);
    files::CreateFolder(folder / "settings");
    files::Replace(folder / "settings\\user-dirs.dirs", text::ToUtf8("XDG_DESKTOP_DIR=\"$HOME/桌面\"\n"));
    const std::string starter = desktop + g_state.productName + ".desktop";
    SetFolders(folder / "new\\", folder / "user\\");

    KeepDesktopShortcut(true); // the user has none, and gets none
    EXPECT_FALSE(files::Exists(starter));
    ASSERT_TRUE(CreateShellLink(folder / "old\\data", desktop + g_state.productName + ".lnk"));
    KeepDesktopShortcut(false);
    EXPECT_NE(files::Read(starter).value_or("").find("old/data"), std::string::npos) << "another installation may be meant";
    KeepDesktopShortcut(true);
    EXPECT_NE(files::Read(starter).value_or("").find("new/data"), std::string::npos);
    EXPECT_NE(std::filesystem::status(files::NativePath(starter)).permissions() & std::filesystem::perms::owner_exec,
        std::filesystem::perms::none);
    const std::string before = std::exchange(g_state.productName, "另一个名字");
    KeepDesktopShortcut(true);
    EXPECT_FALSE(files::Exists(starter));
    EXPECT_TRUE(files::Exists(desktop + "另一个名字.desktop"));
    g_state.productName = before;
    KeepDesktopShortcut(false);
    EXPECT_FALSE(CreateShellLink("\\bin\\a\nExec=evil", desktop + "x.lnk"));
}
