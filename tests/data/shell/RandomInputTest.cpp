// Menu commands, keys and the mouse at random, over all pages and whatever dialog opens; the sanitizers judge. Replies and
// timers make every run another, so it is run by hand:
//
//     build/test/tests_data_shell --gtest_also_run_disabled_tests --gtest_filter='RandomInput.*' --gtest_random_seed=7
//
// INPUTS=10000 in the environment makes the run longer.

#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "platform/ui/MenuBar.h"
#include "tests/data/shell/Life.h"

#include <random>

namespace
{

class RandomInput : public Life
{
protected:
    int Below(int limit) { return static_cast<int>(m_chance() % static_cast<unsigned>(std::max(limit, 1))); }
    template <typename List>
    const auto& OneOf(const List& list)
    {
        return list[static_cast<size_t>(Below(static_cast<int>(std::size(list))))];
    }

    // The next one is ordered first: this one may open a dialog or a menu, and return only when that has closed.
    void Step()
    {
        if (HasLeft() || isOver)
            return;
        CWnd* active = ActiveWindow();
        const auto* dialog = dynamic_cast<CDialog*>(active);
        const bool isInside = CMenu::IsTracking() || !frame->IsWindowEnabled() || (dialog && dialog->IsModal());
        robot.Later([this] { Step(); });
        if (stepsLeft <= 0 && !isInside)
            return; // what still runs may end with a message, which has to be answered
        constexpr int stepsInside = 10;
        if (--stepsLeft < 0 || (isInside && Below(stepsInside) == 0)) {
            robot.Key(Below(4) ? VK_ESCAPE : VK_RETURN);
        } else if (CMenu::IsTracking()) {
            robot.Key(OneOf(std::array { VK_DOWN, VK_DOWN, VK_UP, VK_UP, VK_RIGHT, VK_RETURN }));
        } else if (!isInside && Below(12) == 0) {
            frame->SetActiveWindow();
            Below(3) ? RunCommand() : OpenCodeInCurrentComView(AnyInstrument());
        } else {
            Below(3) ? UseMouse(active ? *active : *frame) : UseKeys();
        }
    }

    bool HasLeft() const { return !CWnd::FromHandle(g_hMainWnd); }

    int stepsLeft = std::getenv("INPUTS") ? std::atoi(std::getenv("INPUTS")) : 3000;
    bool isOver = false;

private:
    // Without a window manager nobody gives the keys to the next window when the active one closes.
    CWnd* ActiveWindow()
    {
        if (const CWnd* active = CWnd::GetActiveWindow(); active && (m_active.empty() || m_active.back() != active->m_hWnd))
            m_active.push_back(active->m_hWnd);
        while (!CWnd::GetActiveWindow() && !m_active.empty()) {
            CWnd* last = CWnd::FromHandle(m_active.back());
            m_active.pop_back();
            if (last && last->IsWindowVisible() && last->IsWindowEnabled())
                last->SetActiveWindow();
        }
        return CWnd::GetActiveWindow();
    }

    void RunCommand()
    {
        constexpr int leaving[] = { CommandExit, CommandSignInAnew, CommandHide, CommandPrint, CommandConnect, CommandDisconnect };
        const CMenu* menu = &frame->GetMenuBar()->GetMenu();
        int position = 0;
        while (const CMenu* below = menu->GetSubMenu(position = Below(menu->GetMenuItemCount())))
            menu = below;
        if (const int command = menu->GetMenuItemID(position); command > 0 && !std::ranges::count(leaving, command))
            frame->PostMessage(WM_COMMAND, static_cast<WPARAM>(command));
    }

    const CodeRecord* AnyInstrument()
    {
        const auto board = host->Market().Board();
        const Instrument& it = OneOf(board->Day().All())->Of();
        return g_stockTable->FindCodeRecord(it.code, it.market);
    }

    void UseKeys()
    {
        constexpr int keys[] = { VK_UP, VK_DOWN, VK_LEFT, VK_RIGHT, VK_PRIOR, VK_NEXT, VK_HOME, VK_END, VK_RETURN, VK_SPACE, VK_TAB,
            VK_DELETE, VK_BACK, VK_ESCAPE, VK_F1, VK_F2, VK_F3, VK_F5, VK_F5, VK_F8, VK_F10 };
        if (Below(6))
            robot.Key(OneOf(keys), Below(8) ? CRobot::Plain : CRobot::Control);
        else if (Below(2))
            robot.Key('A' + Below(26), CRobot::Control);
        else
            robot.Type(std::to_string(Below(1000)));
    }

    void UseMouse(CWnd& window)
    {
        const CRect area = window.GetClientRect();
        const int top = &window == frame ? 30 : 0; // below the menu, which could end the program
        const auto somewhere = [&] { return CPoint(Below(area.Width()), top + Below(area.Height() - top)); };
        switch (Below(8)) {
        case 0: return robot.Click(window, somewhere(), VK_RBUTTON);
        case 1: return robot.DoubleClick(window, somewhere());
        case 2: return robot.Drag(window, somewhere(), somewhere(), 2);
        case 3: return robot.Wheel(window, somewhere(), Below(2) ? 1 : -1);
        case 4: return robot.MoveTo(window, somewhere());
        default: return robot.Click(window, somewhere());
        }
    }

    std::vector<HWND> m_active; // the last one at the end
    std::mt19937 m_chance { static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()) };
};

TEST_F(RandomInput, DISABLED_BreaksNothing)
{
    StartHost();
    host->SetBehaviour({ .offer = HostOffer::All });
    Start({ "connect" });
    g_shell.open = [](std::string_view) {};
    frame->isUnattended = true;
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    Step();
    const unsigned longest = static_cast<unsigned>(std::max(stepsLeft, 3000)) * 200;
    EXPECT_TRUE(robot.WaitUntil([this] { return HasLeft() || (stepsLeft <= 0 && frame->IsWindowEnabled()); }, longest));
    isOver = true;
}

} // namespace
