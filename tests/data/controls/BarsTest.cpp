/*
 * Checks the bars around the main window, the caption buttons of a dialog, the credits and the
 * tabs of the side bar. Each test makes real windows and reads the outcome from them: rectangles
 * of buttons, the room that is left, collected calls, pixels, the selected pane or the focus.
 * Where a user would act, a CRobot clicks, and its Rest comes before the result is read.
 */
#include "data/controls/CaptionButtonDlg.h"
#include "data/controls/CreditsScrollDlg.h"
#include "data/controls/MyControlBar.h"
#include "data/controls/WrapToolBar.h"
#include "platform/ui/Frame.h"
#include "tests/data/controls/Host.h"
#include "tests/data/controls/Picture.h"

TEST(ToolBars, WrapAfterSoManyButtons)
{
    CFrameWnd frame;
    frame.Create("终端", { 0, 0, 800, 600 });
    CImageToolBar bar;
    bar.Create(&frame);
    EXPECT_FALSE(bar.LoadImageLists(16, 9999));
    EXPECT_TRUE(bar.LoadImageLists(16, 715));
    // Seven buttons share two commands, so a command doesn't identify a button, and the rows below
    // are measured by index.
    for (int i = 0; i < 7; ++i)
        bar.GetToolBarCtrl().AddButton({ .command = 100 + i % 2, .image = i });
    // Wraps after count buttons and returns how many stand in each row. A new row begins where the
    // top edge differs from that of the button before; last starts at -1 so that the first button
    // opens a row too.
    const auto rows = [&](int count) {
        bar.SetWrapCount(count);
        std::vector<int> buttons;
        int last = -1;
        for (int i = 0; i < 7; ++i) {
            CRect button;
            bar.GetToolBarCtrl().GetItemRect(i, &button);
            if (std::exchange(last, button.top) != button.top)
                buttons.push_back(0);
            ++buttons.back();
        }
        return buttons;
    };
    EXPECT_EQ(rows(3), (std::vector<int> { 3, 3, 1 }));
    // Round brackets make seven rows of one button; the braces below make one row of seven.
    EXPECT_EQ(rows(1), std::vector<int>(7, 1));
    EXPECT_EQ(rows(9), std::vector<int> { 7 });
}

TEST(ToolBars, AHidingBarLeavesItsRoomToTheView)
{
    CFrameWnd frame;
    frame.Create("终端", { 0, 0, 800, 600 });
    CToolBar bar;
    bar.Create(&frame);
    bar.GetToolBarCtrl().AddButton({ .command = 100, .text = "行情" });
    for (const bool isHiding : { false, true }) {
        // The first argument is the bar to hide. The same bar is used in both rounds, and each
        // dock bar is gone before the next one is made.
        CPanelDockBar side(isHiding ? &bar : nullptr, false);
        side.Create(&frame, WS_VISIBLE, 0xE81B);
        side.AddBar(&bar, true);
        CRect free(0, 0, 800, 600);
        // Cuts the dock bar's room out of free. With a visible bar the top moves down; with a
        // hiding one it stays 0, although the dock bar itself keeps a height, as the last check
        // shows.
        side.TakeRoom(free);
        EXPECT_EQ(free.top == 0, isHiding);
        EXPECT_GT(side.GetClientRect().Height(), 10);
    }
}

TEST(CaptionButtons, CallTheirDialog)
{
    class Ranking : public CCaptionButtonDlg
    {
    public:
        explicit Ranking(CWnd* parent) : CCaptionButtonDlg(267, parent) {}
        std::string calls;
        CCaptionButton& First() { return m_button1; }
        CCaptionButton& Second() { return m_button2; }
        void OnCaptionButton1() override { calls += "1"; }
        void OnCaptionButton2() override { calls += "2"; }
        // Nothing in the test calls this, so the base class must have done it by the time of the
        // first click.
        void SetupCaptionButtons() override
        {
            m_button1.Create(this, Button1, true, true, "1行4列");
            m_button2.Create(this, Button2, true, false, "3行3列");
            m_button1.Show(true);
            m_button2.Show(true);
        }
    };
    CHost host;
    CRobot robot;
    Ranking dialog(&host);
    ASSERT_TRUE(dialog.Create(267, &host));
    dialog.ShowWindow(SW_SHOW);
    robot.Rest();
    EXPECT_EQ(dialog.GetContentRect().top, CCaptionButtonDlg::StripHeight);
    robot.Click(dialog.First());
    robot.Click(dialog.Second());
    // A disabled button must swallow the third click: calls ends as 12 and not as 122.
    dialog.Second().EnableWindow(false);
    robot.Click(dialog.Second());
    robot.Rest();
    EXPECT_EQ(dialog.calls, "12");
    EXPECT_TRUE(dialog.First().GetCheck() && !dialog.Second().GetCheck());

    CRect first, second;
    dialog.First().GetWindowRect(&first);
    dialog.Second().GetWindowRect(&second);
    // The second button stands to the left of the first.
    EXPECT_LT(second.right, first.left);
}

TEST(Credits, RiseByThemselves)
{
    CHost host;
    CRobot robot;
    CCreditsScrollDlg credits;
    ASSERT_TRUE(credits.Create(&host));
    credits.ShowWindow(SW_SHOW);
    // Takes the colour of the corner for the background and counts the other pixels, in a new
    // picture at each call.
    const auto count = [&] {
        const Picture now(robot, credits);
        return now.CountOthersThan(now.At(0, 0));
    };
    const int before = count();
    // Nothing is clicked or sent here, so more ink can only come from the credits' own movement.
    EXPECT_TRUE(robot.WaitUntil([&] { return count() > before; }));
}

TEST(SideBar, LongNamesOfTabsAreWholeWhereThereIsRoom)
{
    CFrameWnd frame;
    frame.Create("终端", { 0, 0, 800, 600 });
    frame.ShowWindow(SW_SHOW);
    CMyControlBar bar;
    bar.SetThickness(200);
    ASSERT_TRUE(bar.Create(&frame, "资讯", 700, CBRS_ALIGN_BOTTOM));
    for (const char* name : { "十二个汉字才能说清楚的标签", "短" })
        bar.AddPane(name, [] { return std::make_unique<CWnd>(); });
    bar.Show(true);
    CRobot robot;
    robot.Rest();
    CWnd& tabs = *bar.GetDlgItem(CMyControlBar::TabsId);
    // Both tabs are clicked at fixed places: the long name must still cover column 150, and the
    // short one must have begun by 190. A first tab that was cut short would put tab 1 under the
    // first click.
    for (const auto& [x, tab] : { std::pair(150, 0), { 190, 1 } }) {
        robot.Click(tabs, { x, 10 });
        EXPECT_EQ(bar.GetSelectedPane(), tab);
    }
}

TEST(SideBar, AnotherTabGivesTheKeysToThePageAndToNoButton)
{
    CFrameWnd frame;
    frame.Create("终端", { 0, 0, 800, 600 });
    frame.ShowWindow(SW_SHOW);
    CMyControlBar bar;
    ASSERT_TRUE(bar.Create(&frame, "资讯", 700, CBRS_ALIGN_LEFT));
    for (const char* name : { "栏目", "网站" })
        bar.AddPane(name, [] { return std::make_unique<CWnd>(); });
    bar.Show(true);
    CEdit search;
    // The focus starts inside pane 0, which the change of panes hides. The button on the frame is
    // a tab stop and so a likely next owner of the focus; a key meant for the page would then
    // press it.
    search.Create(WS_CHILD | WS_VISIBLE, { 0, 0, 50, 20 }, bar.GetPane(0), 1);
    CButton order;
    order.Create("买入", WS_CHILD | WS_VISIBLE | WS_TABSTOP, { 700, 500, 750, 520 }, &frame, 2);
    search.SetFocus();
    bar.SelectPane(1);
    CRobot().Rest();
    // The frame holds the focus in the end, neither the hidden field nor the button.
    EXPECT_EQ(CWnd::GetFocus(), &frame);
}
