// Menu commands, keys and the mouse at random, over all pages and whatever dialog opens; the sanitizers judge. Replies and
// timers make every run another, so it is run by hand:
//
//     build/test/tests_data_shell --gtest_also_run_disabled_tests --gtest_filter='RandomInput.*' --gtest_random_seed=7
//
// INPUTS=10000 in the environment makes the run longer; *Fails runs it with a host that comes and goes.

#include "data/ids/FrameCommands.h"
#include "data/login/LoginDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/RefreshChecks.h"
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

    void Run()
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

    // The next one is ordered first: this one may open a dialog or a menu, and return only when that has closed.
    void Step()
    {
        if (HasLeft() || isOver)
            return;
        CWnd* active = ActiveWindow();
        const auto* dialog = dynamic_cast<CDialog*>(active);
        const bool isInside = CMenu::IsTracking() || !frame->IsWindowEnabled() || (dialog && dialog->IsModal());
        robot.Later([this] { Step(); });
        if (upsetsHost && stepsLeft > 0 && Below(50) == 0)
            UpsetHost();
        if (stepsLeft <= 0 && !isInside)
            return; // what still runs may end with a message, which has to be answered
        constexpr int stepsInside = 10;
        CWnd* open = dialog ? active : CWnd::FromHandle(g_hLoginDlg);
        if (--stepsLeft < 0 && open && Below(stepsInside) == 0) {
            open->PostMessage(WM_CLOSE); // its keys may go to an editor, or to a floating bar
        } else if (stepsLeft < 0 || (isInside && Below(stepsInside) == 0)) {
            robot.Key(Below(4) ? VK_ESCAPE : VK_RETURN);
        } else if (CMenu::IsTracking()) {
            robot.Key(OneOf(std::array { VK_DOWN, VK_DOWN, VK_UP, VK_UP, VK_RIGHT, VK_RETURN }));
        } else if (!isInside && Below(12) == 0) {
            frame->SetActiveWindow();
            if (upsetsHost && IsGone() && Below(5) == 0)
                frame->PostMessage(WM_COMMAND, CommandConnect);
            Below(3) ? RunCommand() : OpenCodeInCurrentComView(AnyInstrument());
        } else {
            Below(3) ? UseMouse(active ? *active : *frame) : UseKeys();
        }
    }

    bool HasLeft() const { return !CWnd::FromHandle(g_hMainWnd); }

    int stepsLeft = std::getenv("INPUTS") ? std::atoi(std::getenv("INPUTS")) : 3000;
    bool isOver = false, upsetsHost = false;

private:
    // Breaks the links, is gone for a while, comes back on some day, with other offers and tables, or answers badly.
    void UpsetHost()
    {
        constexpr int days[] = { MadeMarketDate, 20261228, 20261229 };
        constexpr int hours[] = { 8, 9, 10, 14, 16 };
        HostBehaviour behaviour { .offer = OneOf(std::array { HostOffer::All, HostOffer::Flows, HostOffer::Plain }) };
        switch (Below(11)) {
        case 0: return host->DropLinks();
        case 1: return host->Stop();
        case 2:
        case 3: StartHost(OneOf(days), OneOf(hours) * 3600); break;
        case 4: behaviour.closeAfter = 1 + Below(50); break;
        case 5: behaviour.delayMilliseconds = 1 << Below(11); break;
        case 6: behaviour.pieceSize = 1 + static_cast<size_t>(Below(2000)); break;
        case 7: behaviour.silentTypes = { AnyRequest(), AnyRequest(), AnyRequest() }; break;
        case 8: behaviour.cutType = AnyRequest(); break;
        case 9: (Below(2) ? behaviour.damagedType : behaviour.wildCountType) = AnyRequest(); break;
        default: behaviour.extendedCodeCount = Below(300); break;
        }
        host->SetBehaviour(behaviour);
    }

    // Of those that have come so far.
    std::uint16_t AnyRequest()
    {
        std::vector<std::uint16_t> known { 0 };
        for (int type = 1; type <= UINT16_MAX; ++type) {
            if (host->RequestCount(static_cast<std::uint16_t>(type)) > 0)
                known.push_back(static_cast<std::uint16_t>(type));
        }
        return OneOf(known);
    }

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

TEST_F(RandomInput, DISABLED_BreaksNothing) { Run(); }

// Once the host is well again, so are the quotes.
TEST_F(RandomInput, DISABLED_BreaksNothingWhileTheHostFails)
{
    upsetsHost = true;
    Run();
    if (HasLeft())
        return;
    StartHost(20261230);
    HearMessages();
    if (!robot.WaitUntil(IsBack, patience)) { // it has given up
        InDialog<CLoginDlg>([&](CLoginDlg& login) { robot.Click(*login.GetDlgItem(IDOK)); });
        frame->SendMessage(WM_COMMAND, CommandConnect);
    }
    ASSERT_TRUE(IsBack());
    ASSERT_TRUE(robot.WaitUntil([] { return g_state.tradingDate == 20261230; }, patience));
    ASSERT_TRUE(robot.WaitUntil([] { return RefreshAllQuotesIfDue(0); }, patience)); // a page may just have done it
    const auto board = host->Market().Board();
    for (const auto& day : board->Day().All()) {
        const Instrument& it = day->Of();
        if (it.IsExtended())
            continue;
        const QuoteRecord& truth = board->QuoteOf(*day);
        QuoteRecord quote {};
        ASSERT_TRUE(g_stockTable->GetQuote(g_stockTable->FindCodeRecord(it.code, it.market), &quote)) << it.code;
        EXPECT_EQ(quote.last, truth.last) << it.code;
        EXPECT_EQ(quote.prevClose, truth.prevClose) << it.code;
        EXPECT_EQ(quote.volume, truth.volume) << it.code;
    }
}

} // namespace
