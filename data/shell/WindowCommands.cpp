// Commands of the main frame that concern its window, its hosts, or what an edition adds.

#include "data/shell/WindowCommands.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/login/HostSpeedTestDlg.h"
#include "data/login/LoginDlg.h"
#include "data/quote/MainConfig.h"
#include "data/bridge/OutsideModules.h"
#include "data/shell/MainFrame.h"
#include "data/store/CalcBusy.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Programs.h"

namespace
{

// ---- The window

void ToggleStatusBar(CWnd& frame)
{
    // The setting is changed first, as the frame then arranges itself by it. The cast requires
    // that the command is run with the main frame.
    g_settings.statusBar = !g_settings.statusBar;
    static_cast<CMainFrame&>(frame).FollowSettings();
}

const FrameCommand togglesStatusBar(CommandToggleStatusBar, ToggleStatusBar, [](CCmdUI& state) { state.SetCheck(g_settings.statusBar); });
const MenuEntry statusBarEntry(CommandToggleStatusBar, "状态栏", CommandBigFont);

// The broker's program around it hides the caption with its buttons.
bool IsInsideClient() { return g_editionCode == EmbeddedTradeEdition; }

// Goes through WM_SYSCOMMAND, the way the caption's own button does.
const FrameCommand minimizes(
    CommandMinimize, [](CWnd& frame) { frame.SendMessage(WM_SYSCOMMAND, SC_MINIMIZE); }, {}, IsInsideClient);
const FrameCommand zooms(
    CommandMaximizeOrRestore, [](CWnd& frame) { frame.SendMessage(WM_SYSCOMMAND, frame.IsZoomed() ? SC_RESTORE : SC_MAXIMIZE); }, {},
    IsInsideClient);
const MenuEntry minimizeEntry(CommandMinimize, "最小化", CommandToggleStatusBar);
const MenuEntry zoomEntry(CommandMaximizeOrRestore, "还原/最大化", CommandMinimize);

// ---- The hosts

void ChooseFastestHost(CWnd& frame)
{
    CHostSpeedTestDlg test(&frame);
    if (test.DoModal() != IDOK)
        return;
    const std::string host = test.GetHostName();
    // Must come before the new login, which would otherwise read the old choice.
    SaveHostChoices(); // the login reads them anew
    const int answer = static_cast<CMainFrame&>(frame).SignInAnew(CHostFrame::SignIn::ToUsersHost);
    // Only a failed login is reported; after a cancelled one the user needs no message.
    if (answer == CLoginDlg::Offline) // it failed; he hasn't cancelled it
        ShowMessageBox(frame.m_hWnd, "不能登录行情主站: " + host, MB_ICONWARNING | MB_PASSING);
}

const FrameCommand testsHosts(CommandHostSpeedTest, ChooseFastestHost, [](CCmdUI& state) { state.Enable(!g_bCalcBusy); });
const MenuEntry speedTestEntry(CommandHostSpeedTest, "主站测速", CommandCommSettings);
const TourStop speedTestStop(607, "host-speed", [](CTour& tour) { return tour.InDialog<CHostSpeedTestDlg>(CommandHostSpeedTest); });

// ---- Blocks that have a menu entry of their own

constexpr int CommandLargestShares = 34240, CommandSharesInHongKong = 34241;
// This text is both the caption in the menu and the name by which the block is looked up, so
// changing it for the menu would also change which block is found.
constexpr const char* largestShares = "沪深300";
constexpr const char* sharesInHongKong = "含H股";

// The last function looks the block up each time it is asked, so the command follows the block
// data: a negative index means there is no such block.
const FrameCommand showsLargest(
    CommandLargestShares, [](CWnd&) { ShowIndexBlockInGrid(largestShares); }, {}, [] { return FindIndexBlock(largestShares) >= 0; });
const FrameCommand showsHongKong(
    CommandSharesInHongKong, [](CWnd&) { ShowConceptBlockInGrid(sharesInHongKong); }, {},
    [] { return FindConceptBlock(sharesInHongKong) >= 0; });
const MenuEntry largestEntry(CommandLargestShares, largestShares, CommandBlockIndexes);
const MenuEntry hongKongEntry(CommandSharesInHongKong, sharesInHongKong, CommandLargestShares);

// ---- Buttons of the edition

constexpr int CommandFirstProgramButton = 34250, CommandLastProgramButton = 34269;

void RunButtonProgram(CWnd& frame, int id)
{
    // The command's offset is the button's index: 34252 stands for buttons[2]. Numbers beyond the
    // configured buttons do nothing.
    const auto position = static_cast<size_t>(id - CommandFirstProgramButton);
    if (position >= g_mainConfig.buttons.size())
        return;
    const std::string& program = g_mainConfig.buttons[position].program;
    // A file in the program's own folder goes first; otherwise the text is used as configured,
    // which allows full paths.
    if (!StartProgram(files::Exists(g_strHomePath + program) ? g_strHomePath + program : program))
        ShowMessageBox(frame.m_hWnd, "不能运行 " + ShowPath(program), MB_ICONWARNING);
}

// One entry serves the whole range of 20 numbers; the function gets the actual one as its id.
const FrameCommand runsProgram({ CommandFirstProgramButton, CommandLastProgramButton }, RunButtonProgram);

} // namespace

std::vector<EditionButton> GetEditionButtons()
{
    std::vector<EditionButton> buttons;
    int programCommand = CommandFirstProgramButton;
    for (const MainConfig::CustomButton& button : g_mainConfig.buttons) {
        // A button needs a caption and something to do. Its own command wins over a program, which
        // gets a number from the range above.
        if (!button.caption.empty() && (button.command || !button.program.empty()))
            buttons.push_back({ button.caption, button.command ? button.command : programCommand });
        // Counts skipped buttons and those with their own command too, so that the number keeps
        // matching the index. If buttons[0] has a command and buttons[1] a program, the second
        // gets 34251, and RunButtonProgram finds buttons[1] again.
        ++programCommand;
    }
    return buttons;
}
