#include "platform/ui/Desktop.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Wnd.h"

#include "tests/EnvironmentVariable.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(Clipboard, KeepsTextAndTellsThoseWhoWatch)
{
    class CWatcher : public CWnd
    {
    public:
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            changes += message == WM_CLIPBOARDUPDATE;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int changes = 0;
    };
    CWatcher window, gone;
    ASSERT_TRUE(window.Create("Watcher", "", WS_OVERLAPPED, {}, nullptr, 0));
    ASSERT_TRUE(gone.Create("Watcher", "", WS_OVERLAPPED, {}, nullptr, 0));
    WatchClipboard(&window);
    WatchClipboard(&gone);
    gone.DestroyWindow();
    SetClipboardText("600000 浦发銀行誠");
    EXPECT_EQ(GetClipboardText(), "600000 浦发銀行誠");
    CRobot robot;
    EXPECT_TRUE(robot.WaitUntil([&] { return window.changes == 1; }));
    WatchClipboard(&window, false);
    SetClipboardText("");
    robot.Rest();
    EXPECT_EQ(window.changes, 1);
}

TEST(Sound, IsPlayedByTheFirstPlayerThatCan)
{
    const CTemporaryFolder folder;
    const CEnvironmentVariable path("PATH", folder.Native()); // paplay isn't installed
    for (const auto& [player, script] : { std::pair("pw-play", "exit 1"), { "aplay", "echo \"$1\" > ${0%/*}/played" } }) {
        files::Replace(folder / player, std::string("#!/bin/sh\n") + script + "\n");
        std::filesystem::permissions(folder.Native() / player, std::filesystem::perms::owner_all);
    }
    const std::string sound = "a $(b).wav";
    files::Replace(folder / sound, "");
    PlaySoundFile(folder / sound);
    const std::string expected = (folder.Native() / sound).native() + "\n";
    EXPECT_TRUE(CRobot().WaitUntil([&] { return files::Read(folder / "played") == expected; }));
}
