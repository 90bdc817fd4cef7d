#include "platform/ui/Desktop.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Wnd.h"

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
