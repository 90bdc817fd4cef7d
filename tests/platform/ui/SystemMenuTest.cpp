/*
 * Opens a window's system menu by right click and by keyboard, and checks that an added entry
 * reaches the window as WM_SYSCOMMAND and that closing destroys it.
 */
#include "platform/ui/Robot.h"
#include "platform/ui/SystemMenu.h"

#include <gtest/gtest.h>

namespace
{

constexpr int CommandAbout = 16;

struct CAboutWindow : CWnd
{
    int abouts = 0;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        abouts += message == WM_SYSCOMMAND && wParam == CommandAbout;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

TEST(SystemMenu, ShowsTheWindowsOwnEntriesAndClosesIt)
{
    CRobot robot;
    CAboutWindow window;
    window.Create("Window", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    // With no entries added there is nothing to show, and the answer is false.
    EXPECT_FALSE(TrackSystemMenu(window, {}));
    GetSystemMenu(window)->AppendMenu(MF_SEPARATOR);
    GetSystemMenu(window)->AppendMenu(MF_STRING, CommandAbout, "关于(&A)...");

    robot.Later([&] { robot.Key('A'); });
    robot.Click(window, { 50, 50 }, VK_RBUTTON);
    EXPECT_TRUE(robot.WaitUntil([&] { return window.abouts == 1; }));

    robot.Later([&] { robot.Key('C'); });
    // A space in WM_SYSCHAR is Alt with the space bar. The queued C then closes the window, which
    // clears its handle.
    window.SendMessage(WM_SYSCHAR, ' ');
    EXPECT_FALSE(window.m_hWnd);
}

} // namespace
