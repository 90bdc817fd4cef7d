/*
 * Drives the main frame with its pages and bars, the splitter and the application object, mostly
 * with the robot as the user's mouse and keys. The views, document, frame and application defined
 * here write what reaches them into the shared g_notes, and a test takes the notes to compare what
 * came and in which order. FrameTest makes a new frame for each test and drops the notes of its
 * start. The Application tests run an application of their own, one of them in a child process.
 */
#include "platform/ui/App.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Splitter.h"

#include "platform/base/Text.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{

std::vector<std::string> g_notes;

void Note(const char* format, auto... values) { g_notes.push_back(text::Format(format, values...)); }
// Taking empties the list, so a test sees only what was noted since it last took the notes.
std::vector<std::string> TakeNotes() { return std::exchange(g_notes, {}); }

class CPage : public CView
{
public:
    void OnInitialUpdate() override { Note("%s starts %d wide", Name(), GetClientRect().Width()); }
    // Being switched off is always noted, but being switched on only when the frame already names
    // this view as its active one. The callback comes last because it may destroy the page, and
    // nothing of the view is used after it.
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override
    {
        if (GetParentFrame()->GetActiveView() == this || !activate)
            Note("%s %s (%s, %s)", Name(), activate ? "on" : "off", NameOf(activated), NameOf(deactivated));
        if (activate)
            onActivated();
    }
    const char* Name() const { return GetDocument()->GetDocTemplate()->GetName().c_str(); }
    // The cast holds because each view opened in these tests is a CPage.
    static const char* NameOf(CView* view) { return view ? static_cast<CPage*>(view)->Name() : "-"; }
    std::function<void()> onActivated = [] {};

    void OnOwn() { Note("%s runs", Name()); }
    void OnUpdateOwn(CCmdUI* ui) { ui->Enable(isEnabled); }
    bool isEnabled = true;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CPage, CView)
    ON_COMMAND(1, OnOwn)
    ON_UPDATE_COMMAND_UI(1, OnUpdateOwn)
END_MESSAGE_MAP()

class CMain : public CMDIFrameWnd
{
public:
    void OnOwn(int id) { Note("frame runs %d", id); }
    DECLARE_MESSAGE_MAP()
};
// The range takes in 1 of the view and 2 of the document on purpose: if the frame were asked
// before them, its note would show it.
BEGIN_MESSAGE_MAP(CMain, CMDIFrameWnd)
    ON_COMMAND_RANGE(1, 5, OnOwn)
END_MESSAGE_MAP()

class CTestDocument : public CDocument
{
public:
    void OnOwn() { Note("document runs"); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CTestDocument, CDocument)
    ON_COMMAND(2, OnOwn)
END_MESSAGE_MAP()

class CTestApp : public CWinApp
{
public:
    void OnOwn() { Note("application runs"); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CTestApp, CWinApp)
    ON_COMMAND(6, OnOwn)
END_MESSAGE_MAP()

const bool g_registered = RegisterWindowClass<CPage>("CPage") && RegisterWindowClass<CMDIChildWnd>("CMDIChildWnd");

// Frame and view are made by the names they were registered with. With a name that nobody
// registered OpenDocument gives nullptr and leaves no page behind.
CDocTemplate Kind(std::string_view name, std::string_view view = "CPage")
{
    return { 100, name, [] { return std::make_shared<CTestDocument>(); }, "CMDIChildWnd", view };
}

class FrameTest : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(main.Create("终端", { 50, 50, 850, 650 }));
        main.ShowWindow(SW_SHOW);
        robot.Rest();
        TakeNotes();
    }
    // Declared before the frame, so it is there first and, as members end in reverse order, goes
    // after it.
    CTestApp app;
    CMain main;
    CRobot robot;
    CDocTemplate grid = Kind("Grid"), chart = Kind("Chart");
};

} // namespace

TEST_F(FrameTest, OnePageShowsAndTheViewsHearOfEachChange)
{
    CView* first = grid.OpenDocument(&main);
    ASSERT_TRUE(first);
    const int width = main.GetClientRect().Width();
    // The width is in the note to show that the view has its final size before it starts; only
    // then is it activated.
    EXPECT_EQ(TakeNotes(), (std::vector<std::string> { text::Format("Grid starts %d wide", width), "Grid on (Grid, -)" }));
    CView* second = chart.OpenDocument(&main);
    ASSERT_TRUE(second);
    // The new page starts first, then the old view is switched off and the new one on. Both are
    // told the same pair, the new view before the old.
    EXPECT_EQ(TakeNotes(),
        (std::vector<std::string> { text::Format("Chart starts %d wide", width), "Grid off (Chart, Grid)", "Chart on (Chart, Grid)" }));
    EXPECT_FALSE(first->IsWindowVisible());
    EXPECT_TRUE(second->IsWindowVisible());
    EXPECT_EQ(CWnd::GetFocus(), second);

    second->GetParentFrame()->SetWindowText("分析图");
    EXPECT_EQ(main.GetWindowText(), "终端 - [分析图]");

    // A page that comes back has the size of today.
    main.MoveWindow(50, 50, 1000, 600);
    static_cast<CMDIChildWnd*>(first->GetParentFrame())->ActivateFrame();
    EXPECT_EQ(first->GetClientRect().Width(), main.GetClientRect().Width());

    // Closing goes back to the page before; its objects go with it.
    TakeNotes();
    first->GetParentFrame()->SendMessage(WM_CLOSE);
    EXPECT_EQ(main.MDIGetActive()->GetActiveView(), second);
    EXPECT_EQ(TakeNotes(), (std::vector<std::string> { "Grid off (Chart, Grid)", "Chart on (Chart, Grid)" }));
    EXPECT_EQ(main.GetPages().size(), 1u);
    EXPECT_EQ(Kind("Nothing", "CNobody").OpenDocument(&main), nullptr);
    EXPECT_EQ(main.GetPages().size(), 1u);
}

TEST_F(FrameTest, AViewMayCloseItsPageWhileItIsActivated)
{
    auto* first = static_cast<CPage*>(grid.OpenDocument(&main));
    CView* second = chart.OpenDocument(&main);
    // The page destroys itself in the middle of MDIActivate, which then has to finish without its
    // target and bring the page before back to the front.
    first->onActivated = [&] { first->GetParentFrame()->DestroyWindow(); };
    main.MDIActivate(static_cast<CMDIChildWnd*>(first->GetParentFrame()));
    EXPECT_EQ(main.GetPages().size(), 1u);
    EXPECT_EQ(main.MDIGetActive()->GetActiveView(), second);
    EXPECT_TRUE(second->IsWindowVisible());
}

TEST_F(FrameTest, CommandsGoFromTheViewOutwardsAndGreyOnesDoNothing)
{
    auto* view = static_cast<CPage*>(grid.OpenDocument(&main));
    TakeNotes();
    for (int id : { 1, 2, 3, 6, 7 })
        main.SendMessage(WM_COMMAND, static_cast<WPARAM>(id));
    // The innermost that knows a command runs it, and nobody further out hears of it: 1 stops at
    // the view, 2 at the document, 3 at the frame and 6 at the application. Nobody knows 7, so it
    // leaves no note.
    EXPECT_EQ(TakeNotes(), (std::vector<std::string> { "Grid runs", "document runs", "frame runs 3", "application runs" }));
    view->isEnabled = false;
    main.SendMessage(WM_COMMAND, 1);
    // A command the view has disabled isn't handed on either, though the range of the frame
    // includes 1.
    EXPECT_TRUE(TakeNotes().empty());

    // Shortcuts ask for exactly these keys.
    const ACCEL shortcuts[] = { { ACCEL::FCONTROL, 'R', 3 }, { 0, VK_F5, 4 } };
    main.SetShortcuts(shortcuts);
    robot.Key('R', CRobot::Control);
    // Shift makes this another key, so three presses give two notes.
    robot.Key('R', CRobot::Control | CRobot::Shift);
    robot.Key(VK_F5);
    EXPECT_EQ(TakeNotes(), (std::vector<std::string> { "frame runs 3", "frame runs 4" }));
}

TEST_F(FrameTest, BarsTakeTheirRoomAndCanBeDraggedWider)
{
    CView* view = grid.OpenDocument(&main);
    CStatusBar status;
    ASSERT_TRUE(status.Create(&main));
    EXPECT_EQ(view->GetClientRect().Height(), main.GetClientRect().Height() - 22);
    CControlBar side, lower;
    ASSERT_TRUE(side.Create(&main, WS_VISIBLE, 10, CBRS_ALIGN_LEFT));
    ASSERT_TRUE(lower.Create(&main, WS_VISIBLE, 11, CBRS_ALIGN_BOTTOM));
    side.SetThickness(150);
    side.SetSizable(100, 300);
    main.DockControlBar(&side);
    main.DockControlBar(&lower);
    const CRect all = main.GetClientRect();
    const auto place = [&](const CWnd& window) {
        CRect rect;
        window.GetWindowRect(&rect);
        main.ScreenToClient(&rect);
        return rect;
    };
    // The bars at the bottom come first and have the full width, though the side bar was docked
    // before the lower one: 22 for the status bar and 24 for the lower bar make 46. The side bar
    // takes 150 of what is left, with a grip of 4 beside it, so the view begins at 154.
    EXPECT_EQ(place(status), CRect(0, all.bottom - 22, all.right, all.bottom));
    EXPECT_EQ(place(lower), CRect(0, all.bottom - 46, all.right, all.bottom - 22));
    EXPECT_EQ(place(side), CRect(0, 0, 150, all.bottom - 46));
    EXPECT_EQ(place(*view), CRect(154, 0, all.right, all.bottom - 46));

    // The grip covers 150 to 153. Moved by 40 the bar is 190 wide and the view begins at 194; the
    // drag to 600 stops at the largest width, 300, which puts the view at 304.
    robot.Drag(*main.GetDockBar(CBRS_ALIGN_LEFT), { 152, 100 }, { 192, 100 });
    EXPECT_EQ(place(*view).left, 194);
    robot.Drag(*main.GetDockBar(CBRS_ALIGN_LEFT), { 192, 100 }, { 600, 100 });
    EXPECT_EQ(place(*view).left, 304);

    status.SendMessage(CStatusBar::SetMinimumHeight, 42);
    main.ShowControlBar(&side, false);
    // A hidden bar gives up its room and its grip. At the bottom there are now 42 + 24 = 66.
    EXPECT_EQ(place(*view), CRect(0, 0, all.right, all.bottom - 66));
    main.ShowControlBar(&side, true);
    main.FloatControlBar(&side, { 300, 300 });
    EXPECT_TRUE(side.IsWindowVisible());
    EXPECT_EQ(place(*view).left, 0);
    // Closing the floating window only hides the bar, so it can be docked and shown again. It
    // keeps the width of 300 it was dragged to, and with the grip that makes 304 on the right.
    side.GetParent()->SendMessage(WM_CLOSE);
    EXPECT_FALSE(side.IsWindowVisible());
    main.DockControlBar(&side, CBRS_ALIGN_RIGHT);
    main.ShowControlBar(&side, true);
    EXPECT_EQ(place(*view).right, all.right - 304);
}

TEST_F(FrameTest, WhatChangesWhileItIsMinimisedHasItsPlaceAfterwards)
{
    const CView* view = grid.OpenDocument(&main);
    main.ShowWindow(SW_SHOWMINIMIZED);
    ASSERT_TRUE(main.IsIconic());
    // Both the new size and the new bar come while there is no client area to lay out, so the
    // layout has to be made when the frame is restored.
    main.MoveWindow({ 0, 0, 1000, 700 });
    CStatusBar status;
    ASSERT_TRUE(status.Create(&main));
    main.ShowWindow(SW_RESTORE);
    const CRect all = main.GetClientRect();
    EXPECT_GT(all.right, 900);
    EXPECT_EQ(view->GetClientRect(), CRect(0, 0, all.right, all.bottom - 22));
}

TEST_F(FrameTest, AFloatingBarTakesNoKeysAndNoClicksBehindADialog)
{
    CToolBar bar;
    ASSERT_TRUE(bar.Create(&main));
    bar.GetToolBarCtrl().AddButton({ .command = 3, .text = "线段" });
    main.FloatControlBar(&bar, { 300, 300 });
    CRect button;
    ASSERT_TRUE(bar.GetToolBarCtrl().GetItemRect(0, &button));
    const auto click = [&] { robot.Click(bar.GetToolBarCtrl(), button.CenterPoint()); };
    // A disabled frame is what a modal dialog leaves behind it. The bar floats in a window of its
    // own, so it has to take notice of that itself.
    main.EnableWindow(false);
    click();
    EXPECT_TRUE(TakeNotes().empty());
    main.EnableWindow(true);
    // Makes the frame active before the click, so that the last check shows whether the click took
    // that away.
    main.SetActiveWindow();
    click();
    EXPECT_EQ(TakeNotes(), std::vector<std::string> { "frame runs 3" });
    EXPECT_EQ(CWnd::GetActiveWindow(), &main) << "the next keys are for its view";
}

TEST(Splitter, DraggingKeepsBothPanesAndOneCanHaveAllTheRoom)
{
    CWnd frame, first, second;
    ASSERT_TRUE(frame.Create("Frame", "", WS_OVERLAPPED | WS_VISIBLE, { 0, 0, 600, 400 }, nullptr, 0));
    CStaticSplitterWnd splitter;
    ASSERT_TRUE(splitter.CreateVertical(&frame));
    ASSERT_TRUE(first.Create("Pane", "", WS_CHILD | WS_VISIBLE, {}, &frame, 1));
    ASSERT_TRUE(second.Create("Pane", "", WS_CHILD | WS_VISIBLE, {}, &frame, 2));
    splitter.SetSplitterPane(0, &first);
    splitter.SetSplitterPane(1, &second);
    splitter.SetSplitterPos(250);
    splitter.SetMinimum(80, 100);
    CRobot robot;
    robot.Rest();
    EXPECT_EQ(first.GetClientRect().Width(), 250);
    EXPECT_EQ(second.GetClientRect().Width(), 600 - 250 - CStaticSplitterWnd::BarWidth);

    // The bar begins at 250 and is 4 wide, so 252 is on it. In the next drag the second pane stops
    // at its minimum of 100, which puts the bar at 600 - 100 - 4 = 496; hence the grip at 498
    // after that.
    robot.Drag(splitter, { 252, 200 }, { 302, 200 });
    EXPECT_EQ(first.GetClientRect().Width(), 300);
    robot.Drag(splitter, { 302, 200 }, { 900, 200 });
    EXPECT_EQ(second.GetClientRect().Width(), 100);
    robot.Drag(splitter, { 498, 200 }, { -50, 200 });
    EXPECT_EQ(first.GetClientRect().Width(), 80);

    splitter.SetSinglePaneMode(1);
    EXPECT_FALSE(first.IsWindowVisible());
    EXPECT_EQ(second.GetClientRect().Width(), 600);
    // The size changes while only one pane shows. With both back, the first still has its 80, and
    // the second gets 500 - 80 - 4.
    splitter.MoveWindow(0, 0, 500, 400);
    splitter.SetSinglePaneMode(-1);
    EXPECT_TRUE(first.IsWindowVisible());
    EXPECT_EQ(first.GetClientRect().Width(), 80);
    EXPECT_EQ(second.GetClientRect().Width(), 500 - 84);
}

TEST(Application, RunsUntilItsMainWindowIsGone)
{
    class CShortApp : public CWinApp
    {
    public:
        bool InitInstance() override
        {
            EXPECT_EQ(m_lpCmdLine, "connect 自选");
            EXPECT_TRUE(frame.Create("短", { 0, 0, 300, 200 }));
            m_pMainWnd = &frame;
            EXPECT_EQ(GetMainWnd(), &frame);
            // Posted and not sent, so that the frame closes only once the message loop runs; Main
            // then ends with what ExitInstance returns.
            frame.PostMessage(WM_CLOSE);
            return true;
        }
        int ExitInstance() override
        {
            EXPECT_EQ(GetMainWnd(), nullptr);
            return 7;
        }
        CFrameWnd frame;
    };
    // The first argument is the program's name and isn't part of the command line; the others are
    // joined by a space.
    std::string arguments[] = { "terminal", "connect", text::ToUtf8("自选") };
    char* pointers[] = { arguments[0].data(), arguments[1].data(), arguments[2].data(), nullptr };
    EXPECT_EQ(CShortApp().Main(3, pointers), 7);
    // The application above was a temporary object and went at the end of its statement.
    EXPECT_EQ(GetApp(), nullptr);
    CWinApp next; // the tests that follow are a new program: workers get through again
}

// As Qt does when the screen has gone. The process would keep the user's folder locked for the next one.
TEST(Application, EndsOnTheSpotThoughAWorkerWaitsForItsAnswer)
{
    const pid_t child = ::fork();
    if (child == 0) {
        ::alarm(20);
        CWinApp app;
        CFrameWnd frame;
        frame.Create("短", { 0, 0, 300, 200 });
        // SendMessage from another thread waits until the thread of the window answers. That one
        // sleeps and then exits, so the answer never comes; the 200 milliseconds give the worker
        // time to get into its wait.
        std::thread([window = frame.m_hWnd] { SendMessage(window, WM_COMMAND); }).detach();
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        // Local objects aren't destroyed by std::exit, so application and frame still stand while
        // the process ends.
        std::exit(EXIT_FAILURE);
    }
    int ended = 0;
    ASSERT_EQ(::waitpid(child, &ended, 0), child);
    // A child that hangs is ended by the signal of its alarm after 20 seconds, and then it doesn't
    // count as exited.
    EXPECT_TRUE(WIFEXITED(ended));
}
