#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "tests/OnScreen.h"

#include <QtGui/QGuiApplication>
#include <QtGui/QWindow>
#include <gtest/gtest.h>

#include <future>
#include <thread>

namespace
{

constexpr std::uint32_t WM_MINE = WM_USER + 7;

// Writes down what it is told and does what the test wants.
class CNotingWnd : public CWnd
{
public:
    std::vector<std::string> notes;
    std::function<LRESULT(WPARAM, LPARAM)> mine = [](WPARAM, LPARAM) { return 0; };
    std::function<void()> onTimer = [] {};
    std::function<bool(MSG*)> filter = [](MSG*) { return false; };
    std::function<void(CDC&)> paint = [](CDC&) {};

    bool Open(CWnd* parent = nullptr, CRect rect = { 100, 100, 500, 400 }, int id = 0)
    {
        return Create("NotingWnd", "记录", (parent ? WS_CHILD : WS_OVERLAPPED) | WS_VISIBLE, rect, parent, id);
    }
    void Note(const char* format, auto... values) { notes.push_back(text::Format(format, values...)); }

    bool PreTranslateMessage(MSG* message) override { return filter(message); }

    LRESULT OnMine(WPARAM wParam, LPARAM lParam) { return mine(wParam, lParam); }
    void OnTimer(std::uintptr_t id)
    {
        Note("timer %d", static_cast<int>(id));
        onTimer();
    }
    void OnPaint()
    {
        CPaintDC dc(this);
        Note("paint %d,%d,%d,%d", dc.m_rcPaint.left, dc.m_rcPaint.top, dc.m_rcPaint.right, dc.m_rcPaint.bottom);
        paint(dc);
    }
    void OnLButtonDown(unsigned, CPoint at) { Note("down %d,%d", at.x, at.y); }
    void OnMouseMove(unsigned, CPoint at) { Note("move %d,%d", at.x, at.y); }
    void OnLButtonUp(unsigned, CPoint at) { Note("up %d,%d", at.x, at.y); }
    void OnKeyDown(unsigned key, unsigned, unsigned) { Note("key %u", key); }
    void OnChar(unsigned character, unsigned, unsigned) { Note("char %02X", character); }
    void OnDestroy() { Note("destroy"); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CNotingWnd, CWnd)
    ON_MESSAGE(WM_MINE, OnMine)
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
    ON_WM_KEYDOWN()
    ON_WM_CHAR()
    ON_WM_DESTROY()
END_MESSAGE_MAP()

// Without a frame: its right edge sizes it, all the rest moves it.
class CBare : public CWnd
{
public:
    LRESULT OnNcHitTest(CPoint at)
    {
        ScreenToClient(&at);
        return at.x >= GetClientRect().right - 4 ? HTRIGHT : HTCAPTION;
    }
    void OnGetMinMaxInfo(MINMAXINFO* limits) { limits->ptMinTrackSize = { 120, 0 }; }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CBare, CWnd)
    ON_WM_NCHITTEST()
    ON_WM_GETMINMAXINFO()
END_MESSAGE_MAP()

// Goes with its window.
class CSelfDeletingWnd : public CNotingWnd
{
public:
    explicit CSelfDeletingWnd(bool* isAlive) : m_isAlive(isAlive) { *m_isAlive = true; }
    ~CSelfDeletingWnd() override { *m_isAlive = false; }
    void PostNcDestroy() override { delete this; }

private:
    bool* m_isAlive;
};

} // namespace

TEST(Window, DeletedInItsOwnHandlerLivesUntilTheOutermostReturns)
{
    CNotingWnd frame;
    ASSERT_TRUE(frame.Open());
    bool isAlive = false;
    auto* child = new CSelfDeletingWnd(&isAlive);
    ASSERT_TRUE(child->Open(&frame, { 0, 0, 50, 50 }));
    const HWND handle = child->m_hWnd;

    child->mine = [&](WPARAM depth, LPARAM) -> LRESULT {
        if (depth < 3)
            return child->SendMessage(WM_MINE, depth + 1);
        child->DestroyWindow();
        EXPECT_FALSE(IsWindow(handle));
        EXPECT_TRUE(isAlive);
        return 42;
    };
    EXPECT_EQ(SendMessage(handle, WM_MINE, 0, 0), 42);
    EXPECT_FALSE(isAlive);
    EXPECT_EQ(SendMessage(handle, WM_MINE, 0, 0), 0);
    EXPECT_FALSE(PostMessage(handle, WM_MINE));

    // The parent goes in a handler of its child, which still runs then.
    bool parentIsAlive = false;
    auto* parent = new CSelfDeletingWnd(&parentIsAlive);
    ASSERT_TRUE(parent->Open());
    CNotingWnd member;
    ASSERT_TRUE(member.Open(parent, { 0, 0, 50, 50 }));
    member.mine = [&](WPARAM, LPARAM) -> LRESULT {
        parent->DestroyWindow();
        return parentIsAlive;
    };
    EXPECT_EQ(member.SendMessage(WM_MINE), 1);
    EXPECT_FALSE(parentIsAlive);
    EXPECT_EQ(member.m_hWnd, 0u);
}

TEST(Window, PostedMessagesKeepTheirOrderAndWaitForSentOnes)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    std::vector<int> order;
    window.mine = [&](WPARAM number, LPARAM) -> LRESULT {
        order.push_back(static_cast<int>(number));
        // A handler that pumps goes on with what was posted before it.
        if (number == 2)
            PumpMessages();
        return 0;
    };
    for (WPARAM number : { 1, 2, 3, 4 })
        window.PostMessage(WM_MINE, number);
    window.SendMessage(WM_MINE, 0);
    robot.Rest();
    EXPECT_EQ(order, (std::vector<int> { 0, 1, 2, 3, 4 }));
}

TEST(Window, AMessageOverADialogGivesTheKeysBackToIt)
{
    CNotingWnd frame, dialog, message;
    ASSERT_TRUE(frame.Open());
    for (CNotingWnd* one : { &dialog, &message })
        ASSERT_TRUE(one->Create("Dialog", "", WS_POPUP, { 150, 150, 250, 250 }, &frame, 0));
    CRobot robot;
    robot.Later([&] {
        robot.Later([&] {
            message.ShowWindow(SW_HIDE);
            message.EndModalLoop(1);
        });
        message.ShowWindow(SW_SHOW);
        message.RunModalLoop(); // its owner is the frame, too
        EXPECT_EQ(CWnd::GetActiveWindow(), &dialog);
        dialog.EndModalLoop(1);
    });
    dialog.ShowWindow(SW_SHOW);
    dialog.RunModalLoop();
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);
}

TEST(Window, AClickOnABlockedWindowLeadsToItsDialogAlsoBesideAListThatCameUpLater)
{
    CRobot robot;
    CNotingWnd frame, dialog, alarms;
    ASSERT_TRUE(frame.Open());
    for (CNotingWnd* one : { &dialog, &alarms })
        ASSERT_TRUE(one->Create("Dialog", "", WS_POPUP, { 150, 150, 250, 250 }, &frame, 0));
    robot.Later([&] {
        alarms.ShowWindow(SW_SHOWNOACTIVATE);
        frame.SetActiveWindow();
        robot.Click(frame, { 10, 10 });
        EXPECT_EQ(CWnd::GetActiveWindow(), &dialog);
        dialog.EndModalLoop(1);
    });
    dialog.ShowWindow(SW_SHOW);
    dialog.RunModalLoop();
}

TEST(Window, WhoClosesGivesTheKeyboardBackToWhereTheUserCameFrom)
{
    CRobot robot;
    CNotingWnd frame, monitor, notes, alarms, message;
    ASSERT_TRUE(frame.Open());
    for (CNotingWnd* one : { &monitor, &notes, &alarms, &message })
        ASSERT_TRUE(one->Create("Dialog", "", WS_POPUP, { 150, 150, 250, 250 }, &frame, 0));
    monitor.ShowWindow(SW_SHOW);
    notes.ShowWindow(SW_SHOW);
    message.ShowWindow(SW_SHOW);
    message.ShowWindow(SW_HIDE);
    robot.Rest();
    alarms.ShowWindow(SW_SHOWNOACTIVATE); // by itself
    notes.ShowWindow(SW_HIDE);
    robot.Rest();
    EXPECT_EQ(CWnd::GetActiveWindow(), &monitor);

    notes.ShowWindow(SW_SHOW);
    frame.SetActiveWindow();
    notes.SetActiveWindow();
    notes.DestroyWindow();
    robot.Rest();
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);
}

TEST(Window, ThatComesUpByItselfLeavesTheKeyboardToAnotherProgram)
{
    CRobot robot;
    CNotingWnd login, frame, notice;
    ASSERT_TRUE(login.Open());
    ASSERT_TRUE(frame.Create("Frame", "", WS_POPUP, { 100, 100, 300, 300 }, nullptr, 0));
    ASSERT_TRUE(notice.Create("Dialog", "", WS_POPUP, { 150, 150, 250, 250 }, &frame, 0));
    robot.Rest();
    QWindow().show();                            // gone before it gets the keyboard: nothing of this program has it now
    robot.WaitUntil([] { return false; }, 1100); // longer than the desktop needs between two windows of the program
    ASSERT_EQ(QGuiApplication::applicationState(), Qt::ApplicationInactive);
    for (CNotingWnd* window : { &frame, &notice }) {
        window->ShowWindow(SW_SHOW);
        window->SetFocus();
        EXPECT_TRUE(window->IsWindowVisible());
        EXPECT_EQ(CWnd::GetActiveWindow(), nullptr);
    }

    robot.Click(notice, { 10, 10 });
    EXPECT_EQ(CWnd::GetActiveWindow(), &notice);
}

TEST(Window, AClickOnABlockedWindowLeadsToTheDialogOfItsDialog)
{
    CRobot robot;
    CNotingWnd frame, dialog, message;
    ASSERT_TRUE(frame.Open());
    ASSERT_TRUE(dialog.Create("Dialog", "", WS_POPUP | WS_VISIBLE, { 150, 150, 250, 250 }, &frame, 0));
    ASSERT_TRUE(message.Create("Message", "", WS_POPUP | WS_VISIBLE, { 170, 170, 230, 230 }, &dialog, 0));
    robot.Later([&] {
        robot.Later([&] {
            frame.SetActiveWindow();
            robot.Click(frame, { 10, 10 });
            EXPECT_EQ(CWnd::GetActiveWindow(), &message);
            message.EndModalLoop(1);
        });
        message.RunModalLoop();
        dialog.EndModalLoop(1);
    });
    dialog.RunModalLoop();
}

TEST(Window, WorkersSendReachesAModalLoopAndCanBeCalledOff)
{
    CNotingWnd frame, dialog;
    ASSERT_TRUE(frame.Open());
    ASSERT_TRUE(dialog.Create("Dialog", "", WS_POPUP | WS_VISIBLE, { 150, 150, 250, 250 }, &frame, 0));
    const auto interfaceThread = std::this_thread::get_id();
    frame.mine = [&](WPARAM pointer, LPARAM) -> LRESULT {
        EXPECT_EQ(std::this_thread::get_id(), interfaceThread);
        return *reinterpret_cast<int*>(pointer) + 1;
    };

    LRESULT answer = 0;
    std::thread worker([&] {
        int value = 41;
        answer = SendMessage(frame.m_hWnd, WM_MINE, reinterpret_cast<WPARAM>(&value));
        PostMessage(dialog.m_hWnd, WM_MINE);
    });
    dialog.mine = [&](WPARAM, LPARAM) -> LRESULT {
        dialog.EndModalLoop(7);
        return 0;
    };
    EXPECT_EQ(dialog.RunModalLoop(), 7);
    worker.join();
    EXPECT_EQ(answer, 42);
    EXPECT_TRUE(frame.IsWindowEnabled());

    // The interface thread stops the worker without handling messages meanwhile.
    CWorkerSend send;
    std::promise<void> begun;
    bool passed = true;
    frame.mine = [](WPARAM, LPARAM) -> LRESULT {
        ADD_FAILURE() << "called after it was called off";
        return 0;
    };
    std::thread stopped([&] {
        begun.set_value();
        passed = send.Send(frame.m_hWnd, WM_MINE, 0, 0);
    });
    begun.get_future().wait();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    send.Cancel();
    stopped.join();
    EXPECT_FALSE(passed);
    CRobot().Rest();
}

TEST(Window, ATimerSetAgainStartsAnewAndTicksThroughItsOwnDialog)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    window.SetTimer(1, 60);
    const auto start = std::chrono::steady_clock::now();
    while (std::chrono::steady_clock::now() - start < std::chrono::milliseconds(200)) {
        window.SetTimer(1, 60);
        PumpMessages();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(std::count(window.notes.begin(), window.notes.end(), "timer 1"), 0);

    int ticks = 0;
    window.SetTimer(1, 5);
    window.onTimer = [&] {
        if (++ticks == 1)
            robot.WaitUntil([&] { return ticks >= 3; });
    };
    EXPECT_TRUE(robot.WaitUntil([&] { return ticks >= 3; }));
    EXPECT_TRUE(window.KillTimer(1));
    EXPECT_FALSE(window.KillTimer(1));
}

TEST(Window, CaptureTakesTheMouseFromOtherWindows)
{
    CNotingWnd frame, left, right;
    ASSERT_TRUE(frame.Open());
    ASSERT_TRUE(left.Open(&frame, { 0, 0, 200, 300 }));
    ASSERT_TRUE(right.Open(&frame, { 200, 0, 400, 300 }));
    CRobot robot;
    robot.Rest();
    left.notes.clear();
    robot.Press(left, { 10, 20 });
    left.SetCapture();
    robot.MoveTo(right, { 5, 30 });
    robot.Release(right, { 5, 30 });
    ReleaseCapture();
    robot.MoveTo(right, { 6, 40 });
    EXPECT_EQ(left.notes, (std::vector<std::string> { "move 10,20", "down 10,20", "move 205,30", "up 205,30" }));
    EXPECT_EQ(right.notes.back(), "move 6,40");
}

TEST(Window, ADoubleClickIsNoneWhereItsFirstPressWentToAnotherWindow)
{
    class CCover : public CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_LBUTTONDOWN)
                ShowWindow(SW_HIDE);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    };
    CRobot robot;
    CNotingWnd page;
    ASSERT_TRUE(page.Open());
    CCover cover;
    cover.Create("Cover", {}, WS_CHILD | WS_VISIBLE, CRect(0, 0, 50, 50), &page, 1);
    robot.DoubleClick(cover, { 10, 10 });
    EXPECT_EQ(std::ranges::count(page.notes, "down 10,10"), 1);
}

TEST(Window, TypedTextArrivesAsGbkBytesAfterItsKey)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    window.SetFocus();
    window.notes.clear();
    robot.Key('A');
    robot.Key(VK_DELETE);
    robot.Type("誠");
    robot.Rest();
    EXPECT_EQ(window.notes, (std::vector<std::string> { "key 65", "char 61", "key 46", "char D5", "char 5C" }));

    // A key that the filter takes types nothing.
    window.notes.clear();
    window.filter = [](MSG* message) { return message->message == WM_KEYDOWN && message->wParam == 'B'; };
    robot.Key('B');
    EXPECT_TRUE(window.notes.empty());
}

TEST(Window, PaintsOnlyWhatIsInvalidAndKeepsWhatWasDrawnBetweenPaints)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    window.notes.clear();

    window.paint = [](CDC& dc) { dc.FillSolidRect(0, 0, 400, 300, RGB(0, 0, 200)); };
    const CRect part(10, 10, 30, 30);
    window.InvalidateRect(&part);
    EXPECT_TRUE(window.notes.empty());
    window.UpdateWindow();
    EXPECT_EQ(CClientDC(&window).GetPixel(20, 20), RGB(0, 0, 200));
    EXPECT_NE(CClientDC(&window).GetPixel(40, 40), RGB(0, 0, 200));
    window.SendMessage(WM_PAINT); // the program wants all of it, now
    EXPECT_EQ(window.notes, (std::vector<std::string> { "paint 10,10,30,30", "paint 0,0,400,300" }));

    CClientDC(&window).SetPixel(100, 100, RGB(250, 0, 0));
    CBitmap picture;
    robot.TakePicture(window, &picture);
    CDC memory;
    memory.CreateCompatibleDC(nullptr);
    memory.SelectObject(&picture);
    EXPECT_EQ(memory.GetPixel(100, 100), RGB(250, 0, 0));
    EXPECT_EQ(memory.GetPixel(40, 40), RGB(0, 0, 200));
}

TEST(Window, WhatChangesWhileAWindowIsHiddenForAMomentIsPainted)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    window.notes.clear();
    window.ShowWindow(SW_HIDE);
    window.Invalidate();
    window.ShowWindow(SW_SHOWNOACTIVATE);
    robot.Rest();
    EXPECT_EQ(std::ranges::count(window.notes, "paint 0,0,400,300"), 1);
}

TEST(Window, AnObjectKeptWithItsWindowGoesWithIt)
{
    CNotingWnd frame;
    ASSERT_TRUE(frame.Open());
    struct CPart : CNotingWnd
    {
        explicit CPart(int& count) : m_count(count) { ++m_count; }
        ~CPart() override { --m_count; }
        int& m_count;
    };
    int alive = 0;
    auto part = std::make_unique<CPart>(alive);
    ASSERT_TRUE(part->Open(&frame, { 0, 0, 50, 50 }));
    CWnd::KeepWithWindow(std::move(part));
    CWnd::KeepWithWindow(std::make_unique<CPart>(alive)); // has no window
    EXPECT_EQ(alive, 1);
    frame.mine = [&](WPARAM, LPARAM) -> LRESULT { return frame.GetFirstChild()->DestroyWindow(), alive; };
    EXPECT_EQ(frame.SendMessage(WM_MINE), 0); // nobody used it any more
    EXPECT_EQ(alive, 0);
}

TEST(Window, FiltersOfTheParentsSeeKeysBeforeTheirWindow)
{
    CNotingWnd frame, view, unit;
    ASSERT_TRUE(frame.Open());
    ASSERT_TRUE(view.Open(&frame, { 0, 0, 300, 200 }));
    ASSERT_TRUE(unit.Open(&view, { 0, 0, 100, 100 }));
    CRobot robot;
    robot.Rest();
    unit.SetFocus();
    std::string order;
    const auto filter = [&](char name, int eats) {
        return [&order, name, eats](MSG* message) {
            return message->message == WM_KEYDOWN && (order += name, message->wParam == static_cast<WPARAM>(eats));
        };
    };
    unit.filter = filter('u', 'A');
    view.filter = filter('v', 'B');
    frame.filter = filter('f', 'C');
    unit.notes.clear();
    for (const auto& [key, asked] : { std::pair { 'A', "u" }, { 'B', "uv" }, { 'C', "uvf" }, { 'D', "uvf" } }) {
        order.clear();
        robot.Key(key);
        EXPECT_EQ(order, asked) << key;
    }
    EXPECT_EQ(unit.notes, (std::vector<std::string> { "key 68", "char 64" }));
    // Sent messages pass by all filters.
    order.clear();
    unit.SendMessage(WM_KEYDOWN, 'A');
    EXPECT_EQ(order, "");
}

TEST(Window, TheMouseStaysInsideTheRectangleItIsGiven)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    CRect part(50, 50, 100, 100);
    window.ClientToScreen(&part);
    ClipCursor(&part);
    window.notes.clear();
    robot.MoveTo(window, { 10, 200 });
    ClipCursor(nullptr);
    robot.MoveTo(window, { 11, 200 });
    EXPECT_EQ(window.notes, (std::vector<std::string> { "move 50,99", "move 11,200" }));
}

TEST(Window, WaitingWithoutInputLetsWorkersIn)
{
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    robot.Rest();
    window.SetFocus();
    window.notes.clear();
    bool isAnswered = false;
    window.mine = [&](WPARAM, LPARAM) -> LRESULT { return isAnswered = true; };
    std::thread worker([handle = window.m_hWnd] { SendMessage(handle, WM_MINE); });
    EXPECT_TRUE(WaitWithoutInput([&] { return isAnswered; }, 10000));
    worker.join();
    EXPECT_FALSE(WaitWithoutInput([] { return false; }, 1));
}

// They would come after the wait, for what shows then. Without a desktop there is nothing that keeps them.
TEST(Window, WaitingWithoutInputKeepsTheKeysButNoClicks)
{
    if (!IsOnScreen()) {
        EXPECT_EQ(RunOnScreen(), 0);
        return;
    }
    CNotingWnd window;
    ASSERT_TRUE(window.Open());
    CRobot robot;
    const auto use = [](const std::string& input) { return std::system(("xdotool " + input).c_str()); };
    const auto sees = [&](const char* last) {
        return robot.WaitUntil([&] { return !window.notes.empty() && window.notes.back() == last; });
    };
    use("mousemove 200 300");
    robot.Rest();
    window.SetFocus();
    window.notes.clear();
    use("mousedown 1");
    ASSERT_TRUE(sees("down 100,200"));
    std::future<int> made = std::async(use, "mouseup 1 click 1 key 6 click 1 mousedown 1");
    EXPECT_TRUE(WaitWithoutInput([&] { return made.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }, 10000));
    use("mouseup 1 click 1 key 7");
    EXPECT_TRUE(sees("char 37"));
    std::erase_if(window.notes, [](const std::string& note) { return note.starts_with("paint") || note.starts_with("move"); });
    EXPECT_EQ(window.notes,
        (std::vector<std::string> {
            "down 100,200", "up 100,200", "key 54", "char 36", "down 100,200", "up 100,200", "key 55", "char 37" }));
}

// The machine was busy with the first one, so all of them come at once.
TEST(Window, KeysTypedBehindOneThatPostsACommandComeAfterIt)
{
    if (!IsOnScreen()) {
        EXPECT_EQ(RunOnScreen(), 0);
        return;
    }
    CNotingWnd frame, page;
    ASSERT_TRUE(frame.Open());
    ASSERT_TRUE(page.Open(&frame, { 0, 0, 300, 200 }));
    page.filter = [&](MSG* message) {
        if (message->message == WM_KEYDOWN && message->wParam == '1')
            frame.PostMessage(WM_COMMAND, 5);
        if (message->message == WM_KEYDOWN && message->wParam == '2' && IsKeyDown(VK_CONTROL))
            page.Note("with Ctrl");
        return message->wParam == VK_CONTROL;
    };
    frame.filter = [&page](MSG* message) {
        if (message->message == WM_COMMAND)
            page.Note("command");
        return false;
    };
    CRobot robot;
    robot.Rest();
    page.SetFocus();
    page.notes.clear();
    std::system("xdotool key 1 ctrl+2 3");
    EXPECT_TRUE(robot.WaitUntil([&page] { return !page.notes.empty() && page.notes.back() == "char 33"; }));
    EXPECT_EQ(
        page.notes, (std::vector<std::string> { "key 49", "char 31", "command", "with Ctrl", "key 50", "char 00", "key 51", "char 33" }));
}

TEST(Window, ItsOwnScrollBarsTakeRoomAndTellWhatTheUserWants)
{
    class CScrolled : public CNotingWnd
    {
    public:
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_VSCROLL)
                Note("scroll %d %d", LOWORD(wParam), static_cast<int>(wParam >> 16));
            return CNotingWnd::WindowProc(message, wParam, lParam);
        }
    };
    CNotingWnd frame;
    ASSERT_TRUE(frame.Open());
    CScrolled window;
    ASSERT_TRUE(window.Create("Scrolled", "", WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL, { 0, 0, 200, 150 }, &frame, 1));
    SCROLLINFO info;
    info.nMax = 99'999; // more than 16 bits hold
    info.nPage = 1000;
    info.nPos = 70'000;
    window.SetScrollInfo(SB_VERT, &info);
    CRobot robot;
    robot.Rest();
    const int width = window.GetClientRect().Width();
    EXPECT_LT(width, 198);
    window.notes.clear();
    robot.Click(frame, { 200 - 5, 5 }); // far above the thumb
    EXPECT_EQ(window.notes, (std::vector<std::string> { "scroll 2 69000", "scroll 8 70000" }));
    EXPECT_EQ(window.GetScrollPos(SB_VERT), 70'000); // moves only when it is set

    info.nMax = 500;
    window.SetScrollInfo(SB_VERT, &info);
    EXPECT_EQ(window.GetClientRect(), CRect(0, 0, 198, 148));
}

TEST(Window, WithoutACaptionItIsMovedByItsBodyAndSizedByItsEdge)
{
    CBare window;
    ASSERT_TRUE(window.Create("Bare", "", WS_POPUP | WS_VISIBLE, { 100, 100, 300, 250 }, nullptr, 0));
    CRobot robot;
    robot.Rest();
    const auto place = [&] {
        CRect rect;
        window.GetWindowRect(&rect);
        return rect;
    };
    robot.Drag(window, { 50, 50 }, { 80, 40 });
    EXPECT_EQ(place(), CRect(130, 90, 330, 240));
    robot.Drag(window, { 198, 50 }, { 238, 50 });
    EXPECT_EQ(place(), CRect(130, 90, 370, 240));
    robot.Drag(window, { 238, 50 }, { 20, 50 });
    EXPECT_EQ(place(), CRect(130, 90, 250, 240));
}
