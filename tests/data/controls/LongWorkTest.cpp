#include "data/controls/LongWork.h"
#include "data/store/CalcBusy.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/App.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

namespace
{

// Does what a user or another window would, while the work handles messages.
class CMeddler : public CWnd
{
public:
    CMeddler() { Create("Frame", "", WS_OVERLAPPED, { 0, 0, 300, 300 }, nullptr, 0); }
    void AtNextPump(std::function<void()> action)
    {
        m_action = std::move(action);
        PostMessage(WM_USER);
    }
    std::string typed;

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_USER)
            m_action();
        if (message == WM_CHAR)
            typed += static_cast<char>(wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    std::function<void()> m_action;
};

struct LongWork : testing::Test
{
    LongWork() { work.millisecondsBetweenPumps = 0; }

    CMeddler dialog, other;
    std::vector<int> shown;
    CLongWork work { &dialog, [this](const CLongWork::Progress& progress) { shown.push_back(progress.Percent()); } };
};

TEST_F(LongWork, ShowsItsProgressByTheClockAndAtTheEnd)
{
    EXPECT_EQ(work.Run(4, [](auto) { EXPECT_TRUE(g_bCalcBusy); }), CLongWork::Done);
    EXPECT_EQ(shown, (std::vector { 0, 25, 50, 75, 100 }));

    shown.clear();
    work.millisecondsBetweenPumps = 3'600'000;
    EXPECT_EQ(work.Run(1000, [](auto) {}), CLongWork::Done);
    EXPECT_EQ(shown, (std::vector { 0, 100 }));
    EXPECT_FALSE(g_bCalcBusy);
}

TEST_F(LongWork, NoStepFollowsAStopOrTheEndOfItsOwner)
{
    const std::function<void()> ends[] = { [this] { work.Stop(); }, [this] { dialog.DestroyWindow(); } };
    for (const auto& end : ends) {
        int steps = 0;
        const auto step = [&](std::int64_t number) {
            ++steps;
            if (number == 2)
                other.AtNextPump(end);
        };
        EXPECT_EQ(work.Run(10, step), CLongWork::Stopped);
        EXPECT_EQ(steps, 3);
        EXPECT_FALSE(work.IsRunning() || g_bCalcBusy);
    }
}

TEST_F(LongWork, AStepThatIsBrokenOffIsTheLast)
{
    int steps = 0;
    const auto step = [&](auto) {
        ++steps;
        other.AtNextPump([this] { work.Stop(); });
        EXPECT_FALSE(work.GoOn());
    };
    EXPECT_EQ(work.Run(2, step), CLongWork::Stopped);
    EXPECT_EQ(steps, 1);
}

TEST_F(LongWork, IsNotEnteredTwice)
{
    std::vector<CLongWork::Outcome> outcomes;
    other.AtNextPump([&] {
        outcomes.push_back(work.Run(1, [](auto) { ADD_FAILURE(); }));
        outcomes.push_back(CLongWork(&other, "计算").Run(1, [](auto) { ADD_FAILURE(); }));
    });
    EXPECT_EQ(work.Run(3, [](auto) { EXPECT_TRUE(g_bCalcBusy); }), CLongWork::Done);
    EXPECT_EQ(outcomes, std::vector(2, CLongWork::Refused));
    EXPECT_EQ(shown, (std::vector { 0, 33, 66, 100 }));
}

TEST_F(LongWork, AStepThatThrowsLeavesTheProgramFree)
{
    EXPECT_THROW(work.Run(1, [](auto) { throw std::bad_alloc(); }), std::bad_alloc);
    EXPECT_FALSE(work.IsRunning() || g_bCalcBusy);
}

TEST_F(LongWork, InstrumentsAreLookedUpAnewAtEachStep)
{
    const CMadeMarket market;
    std::vector<size_t> visited;
    const auto step = [&](size_t position, CodeRecord& code) {
        EXPECT_EQ(g_stockTable->GetGlobalIndex(&code), 7);
        visited.push_back(position);
        other.AtNextPump([] { g_stockTable = std::make_unique<CStockTable>(); });
    };
    EXPECT_EQ(work.ForEach({ -1, 7, 8 }, step), CLongWork::Done);
    EXPECT_EQ(visited, std::vector<size_t> { 1 });
}

TEST_F(LongWork, ItsOwnWindowHoldsTheMainWindowUntilItIsClosed)
{
    CWinApp app;
    app.m_pMainWnd = &dialog;
    dialog.ShowWindow(SW_SHOW);
    CRobot robot;
    dialog.SetFocus();
    robot.Rest();
    CLongWork modal(&dialog, "计算");
    modal.millisecondsBetweenPumps = 0;
    const auto step = [&](auto) {
        EXPECT_FALSE(dialog.IsWindowEnabled());
        robot.Key(VK_ESCAPE);
    };
    EXPECT_EQ(modal.Run(100, step), CLongWork::Stopped);
    EXPECT_TRUE(dialog.IsWindowEnabled());
}

TEST_F(LongWork, TheReturnOfACodeThatWasBegunBeforeIsPressedOnceMore)
{
    CWinApp app;
    app.m_pMainWnd = &dialog;
    CRobot robot;
    for (CMeddler* typedInto : { &dialog, &other }) {
        typedInto->ShowWindow(SW_SHOW);
        typedInto->SetFocus();
        dialog.EnableWindow(typedInto == &dialog);
        robot.Rest();
        const std::string begun = typedInto == &dialog ? "60" : "银行"; // also from an input method
        robot.Type(begun);
        robot.Rest();
        CLongWork modal(&dialog, "计算");
        modal.millisecondsBetweenPumps = 0;
        modal.Run(10, [&](std::int64_t step) {
            if (step == 2)
                robot.Type("\n");
        });
        robot.Rest();
        EXPECT_EQ(typedInto->typed, begun);
    }
}

TEST_F(LongWork, WhatIsTypedMeanwhileReachesThePageUnlessTheUserCallsItOff)
{
    CWinApp app;
    app.m_pMainWnd = &dialog;
    dialog.ShowWindow(SW_SHOW);
    CRobot robot;
    dialog.SetFocus();
    robot.Rest();
    const struct
    {
        const char* keys;
        bool isCalledOff;
        const char* expected;
    } cases[] = { { "\n60\n", false, "60\r" }, { "60\n", true, "" } }; // the first Return may still be that of the command
    for (const auto& one : cases) {
        dialog.typed.clear();
        CLongWork modal(&dialog, "计算");
        modal.millisecondsBetweenPumps = 0;
        modal.Run(10, [&](std::int64_t step) {
            if (step == 2)
                robot.Type(one.keys);
            else if (step == 4 && one.isCalledOff)
                robot.Key(VK_ESCAPE);
        });
        robot.Rest();
        EXPECT_EQ(dialog.typed, one.expected);
    }
}

} // namespace
