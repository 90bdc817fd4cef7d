/*
 * Clicks, scrolls and resizes three kinds of tab bars and compares the chosen tab, the places of
 * the tabs and the messages at the host. Strip and ChangeHost set the bars up: the first gives
 * each tab a number of its own, the second records the changes while they are being told. Items of
 * a strip have no usable places until RecalcLayout has run. Many steps lean on the selection or
 * scroll position left by the step before, so their order matters.
 */
#include "data/controls/ButtonTabBar.h"
#include "data/controls/MySwitchBar2.h"
#include "data/controls/VrlnSwitchEx.h"
#include "platform/ui/Theme.h"
#include "tests/data/controls/Host.h"
#include "tests/data/controls/Picture.h"

namespace
{

// A strip that is ready for clicks: created, filled and laid out. The tabs are numbered from 100,
// with the number as wParam and its negative as lParam, so a message shows which tab sent it and
// that both values came through.
class Strip : public CVrlnSwitchEx
{
public:
    Strip(CHost& host, int style, CSize size, std::initializer_list<const char*> labels) : CVrlnSwitchEx(&host, &host)
    {
        SetStyle(style);
        Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, { { 0, 0 }, size }, &host, 196);
        int id = 100;
        for (const char* label : labels) {
            InsertItem(GetItemCount(), label, WM_COMMAND, static_cast<WPARAM>(id), -id);
            ++id;
        }
        RecalcLayout();
    }
};

} // namespace

// SwitchBelow tabs are 54 wide and begin 44 apart. The first two share 44 to 53 and part in the
// middle, so 48 is the first and 49 the second; the last ends at 3 * 44 + 54 = 186, where a click
// finds nothing. Flat labels take 36 each, so 144 is beyond the fourth. Equal tabs divide the bar,
// 400 / 4 = 100, but its very first pixel belongs to none.
TEST(SwitchBar, ClicksFindTheTabThatTheySee)
{
    // Four labels of 28 pixels, or 28 high in a column; slanting tabs of 20 pixels overlap by 10, which they share.
    const struct { int style; CSize size; CPoint click; int expected; } cases[] = {
        { SwitchBelow, { 400, 20 }, { 5, 10 }, 100 }, { SwitchBelow, { 400, 20 }, { 48, 10 }, 100 }, { SwitchBelow, { 400, 20 }, { 49, 10 }, 101 },
        { SwitchBelow, { 400, 20 }, { 185, 10 }, 103 }, { SwitchBelow, { 400, 20 }, { 186, 10 }, -1 },
        { SwitchAbove, { 400, 20 }, { 52, 10 }, 100 }, { SwitchAbove, { 400, 20 }, { 53, 10 }, 101 },
        { SwitchFlatEqual, { 400, 20 }, { 99, 10 }, 100 }, { SwitchFlatEqual, { 400, 20 }, { 100, 10 }, 101 }, { SwitchFlatEqual, { 400, 20 }, { 399, 10 }, 103 },
        { SwitchFlatEqual, { 400, 20 }, { 0, 10 }, -1 },
        { SwitchFlatLabels, { 400, 20 }, { 35, 10 }, 100 }, { SwitchFlatLabels, { 400, 20 }, { 36, 10 }, 101 }, { SwitchFlatLabels, { 400, 20 }, { 144, 10 }, -1 },
        { SwitchLeft, { 20, 300 }, { 10, 48 }, 100 }, { SwitchLeft, { 20, 300 }, { 10, 49 }, 101 },
        { SwitchFlatColumn, { 20, 300 }, { 10, 35 }, 100 }, { SwitchFlatColumn, { 20, 300 }, { 10, 36 }, 101 },
        { SwitchFlatColumnEqual, { 20, 300 }, { 10, 75 }, 101 }, { SwitchLeftNarrow, { 20, 300 }, { 10, 58 }, 101 },
    };
    CHost host;
    CRobot robot;
    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << "style " << one.style << " at " << one.click.x << "," << one.click.y);
        Strip strip(host, one.style, one.size, { "自选", "板块", "基金", "债券" });
        // With a tab chosen already, a click on it would tell nothing. Messages sent up to here
        // are thrown away, so that just the click counts.
        strip.SetCurSel(CVrlnSwitchEx::NoSelection);
        host.Take(WM_COMMAND);
        robot.Click(strip, one.click);
        std::vector<Told> expected;
        if (one.expected >= 0)
            expected.push_back({ WM_COMMAND, static_cast<WPARAM>(one.expected), -one.expected });
        EXPECT_EQ(host.Take(WM_COMMAND), expected);
        EXPECT_EQ(strip.GetCurSel(), one.expected < 0 ? CVrlnSwitchEx::NoSelection : one.expected - 100);
    }
}

TEST(SwitchBar, AChosenTabAnswersOnlyWhereItMayRepeat)
{
    CHost host;
    CRobot robot;
    Strip strip(host, SwitchFlatEqual, { 200, 20 }, { "甲", "乙" });
    strip.SetCurSel(0);
    robot.Click(strip, { 50, 10 });
    EXPECT_TRUE(host.Take(WM_COMMAND).empty());
    // Three tabs now share the 200 pixels, so 190 falls on the new one. It is chosen before the
    // click and must answer all the same.
    strip.InsertItem(2, "丙", WM_COMMAND, 7, 0, ItemActsAgain);
    strip.RecalcLayout();
    strip.SetCurSel(2);
    robot.Click(strip, { 190, 10 });
    EXPECT_EQ(host.Take(WM_COMMAND).size(), 1u);

    // A tab that is alone answers each click, even without ItemActsAgain.
    Strip alone(host, SwitchFlatEqual, { 20, 20 }, { "+" });
    robot.Click(alone, { 10, 10 });
    robot.Click(alone, { 10, 10 });
    EXPECT_EQ(host.Take(WM_COMMAND).size(), 2u);
}

TEST(SwitchBar, SelectionStaysAmongTheItems)
{
    CHost host;
    Strip strip(host, SwitchBelow, { 300, 20 }, { "甲", "乙", "丙" });
    // In this order: a negative number keeps what was chosen before, none counts as beyond the end.
    const struct
    {
        int set, expected;
    } cases[] = { { 1, 1 }, { -1, 1 }, { 8, 2 }, { 0, 0 }, { CVrlnSwitchEx::NoSelection, CVrlnSwitchEx::NoSelection }, { -1, 2 } };
    for (const auto& [set, expected] : cases) {
        strip.SetCurSel(set);
        EXPECT_EQ(strip.GetCurSel(), expected) << set;
    }
    strip.DeleteAllItems();
    // With no items, a selection and a text for item 3 must both be accepted without creating
    // anything; reading item 0 gives an empty text.
    strip.SetCurSel(5); // before its items come
    strip.SetItemTexts(3, "x", "");
    EXPECT_EQ(strip.GetItemText(0), "");
}

TEST(SwitchBar, ArrowsScrollWhatDoesNotFit)
{
    CHost host;
    CRobot robot;
    Strip strip(host, SwitchBelow, { 120, 20 }, { "自选", "板块", "基金", "债券" });
    ASSERT_TRUE(strip.HasArrows());
    // Four tabs need 186 pixels and have 120. The two arrows take the first 26: a click at 5 goes
    // back, one at 18 goes forward by one tab.
    EXPECT_EQ(strip.GetItem(0)->hitRect.left, 26);
    robot.Click(strip, { 5, 10 }); // back: there is nothing before the first
    EXPECT_EQ(strip.GetItem(0)->hitRect.left, 26);
    robot.Click(strip, { 18, 10 });
    EXPECT_EQ(strip.GetItem(1)->hitRect.left, 26);
    for (int i = 0; i < 9; ++i)
        robot.Click(strip, { 18, 10 });
    EXPECT_LT(strip.GetItem(3)->hitRect.right, 120); // no further than the last one needs
    EXPECT_GE(strip.GetItem(3)->hitRect.left, 26);
    EXPECT_TRUE(host.Take(WM_COMMAND).empty());
    robot.Wheel(strip, { 60, 10 }, 20);
    EXPECT_LT(strip.GetItem(2)->hitRect.left, 120);

    // At 400 all tabs fit again: the arrows go, and so does the distance scrolled.
    strip.SetWindowPos(nullptr, 0, 0, 400, 20);
    EXPECT_FALSE(strip.HasArrows());
    EXPECT_EQ(strip.GetItem(0)->hitRect.left, 0);

    Strip slanted(host, SwitchAbove, { 120, 20 }, { "自选", "板块", "基金", "债券", "期货" });
    for (int i = 0; i < 3; ++i)
        robot.Click(slanted, { 18, 10 });
    EXPECT_EQ(slanted.GetItem(3)->hitRect.left, 26);
}

TEST(SwitchBar, TheChosenTabIsInSightUntilTheUserScrolls)
{
    CHost host;
    CRobot robot;
    Strip strip(host, SwitchBelow, { 120, 20 }, { "自选", "板块", "基金", "债券", "期货" });
    const auto isInSight = [&strip](int tab) {
        const CRect& place = strip.GetItem(tab)->hitRect;
        return place.left >= 26 && place.right <= strip.GetClientRect().right;
    };
    for (const int tab : { 4, 1, 3 }) {
        strip.SetCurSel(tab);
        EXPECT_TRUE(isInSight(tab)) << tab;
    }
    // Between the arrows and the new edge 64 pixels are left, room for one tab of 54. The chosen
    // one has to be it.
    strip.MoveWindow({ 0, 0, 90, 20 });
    EXPECT_TRUE(isInSight(3));
    robot.Wheel(strip, { 60, 10 }, 1);
    // Choosing the tab that is chosen already must not scroll back to it, or the user could not
    // look at the others.
    strip.SetCurSel(3); // the page tells it again and again
    EXPECT_TRUE(isInSight(2));
}

TEST(SwitchBar, NewTabsShowAtOnce)
{
    CHost host;
    CRobot robot;
    Strip strip(host, SwitchFlatLabels, { 200, 20 }, { "自选" });
    // Lets the old tab be drawn first, so that a picture kept from it would show below.
    robot.Rest();
    strip.DeleteAllItems();
    strip.InsertItem(0, "一个长名字");
    strip.SetCurSel(0);
    strip.RecalcLayout();
    EXPECT_EQ(Picture(robot, strip).Of(GetTheme().chosen), strip.GetItem(0)->textRect);
}

TEST(SwitchBar, WhatFindsNoRoomIsInAMenu)
{
    CHost host;
    CRobot robot;
    Strip strip(host, SwitchFlatLabels, { 100, 20 }, { "自选", "板块", "基金", "债券" });
    // Two labels take 72 of the 100 pixels. The third does not fit, and its place becomes the mark
    // of the menu, which lists it and those behind it. Just this one item has isOverflow set; the
    // fourth has no mark of its own.
    EXPECT_FALSE(strip.GetItem(1)->isOverflow);
    ASSERT_TRUE(strip.GetItem(2)->isOverflow);
    EXPECT_FALSE(strip.GetItem(3)->isOverflow);
    host.Take(WM_COMMAND);
    // The first Down marks the third tab and the second Down the fourth, numbered 103.
    robot.Later([&] {
        robot.Key(VK_DOWN);
        robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
    });
    robot.Click(strip, { 80, 10 });
    const std::vector<Told> told = host.Take(WM_COMMAND);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(LOWORD(told[0].wParam), 103);
    EXPECT_EQ(strip.GetCurSel(), 3); // tabs with one command for all are told apart by it
    EXPECT_EQ(Picture(robot, strip).Of(GetTheme().chosen), strip.GetItem(2)->textRect) << "the mark of the menu stands for the chosen tab";
    for (const int last : { VK_ESCAPE, VK_RETURN }) { // given up, or the same once more
        robot.Later([&] {
            robot.Key(VK_DOWN);
            robot.Key(VK_DOWN);
            robot.Key(last);
        });
        robot.Click(strip, { 80, 10 });
        EXPECT_EQ(strip.GetCurSel(), 3);
        EXPECT_TRUE(host.Take(WM_COMMAND).empty());
    }

    // Where two labels fill the bar, the second makes room for the menu.
    for (const int width : { 72, 74, 86 }) {
        // After two labels 0, 2 or 14 pixels are left, too few for the mark, while the 28 in the
        // bar of 100 were enough. The mark takes the place of the second label and reaches to one
        // pixel before the end.
        Strip tight(host, SwitchFlatLabels, { width, 20 }, { "自选", "板块", "基金", "债券" });
        EXPECT_TRUE(tight.GetItem(1)->isOverflow) << width;
        EXPECT_FALSE(tight.GetItem(2)->isOverflow) << width;
        EXPECT_EQ(tight.GetItem(1)->textRect, CRect(36, 1, width - 1, 19)) << width;
    }
}

TEST(SwitchBar, AHandlerMayEndTheBar)
{
    CHost host;
    CRobot robot;
    auto strip = std::make_unique<Strip>(host, SwitchBelow, CSize { 300, 20 }, std::initializer_list<const char*> { "自选" });
    // This item calls the handler instead of sending a message. The 6, 7 and 8 are handed to it
    // and come together as 678 below.
    strip->InsertItem(1, "分类", 6, 7, 8, ItemCallsHandler);
    strip->RecalcLayout();
    strip->RecalcLayout();
    EXPECT_EQ(strip->GetItemText(1), "分类▲"); // once, however often the layout runs
    int seen = 0;
    // The handler destroys the window while the bar is still handling the click, so the bar may
    // not count on its window once the handler returns. The object itself lives on in the
    // unique_ptr.
    strip->SetClickHandler([&](CVrlnSwitchEx* bar, CWnd* main, const CRect&, unsigned message, WPARAM wParam, LPARAM lParam) {
        EXPECT_EQ(main, &host);
        seen = static_cast<int>(100 * message + 10 * wParam) + static_cast<int>(lParam);
        bar->DestroyWindow();
    });
    robot.Click(*strip, { 80, 10 });
    EXPECT_EQ(seen, 678);
    EXPECT_EQ(strip->m_hWnd, 0u);
}

TEST(SideBarSwitch, TellsTheTabAndLeavesTheRestToItsOwner)
{
    CHost host;
    CRobot robot;
    CMySwitchBar2 bar;
    bar.Create("VRLN_ControlBar", "", WS_CHILD | WS_VISIBLE, { 0, 0, 200, 20 }, &host, 616);
    bar.SetNotify(&host, WM_CONTROLBAR_TAB);
    for (const char* name : { "股票树", "功能树", "公式树" })
        bar.AddTab(name);
    // Three tabs of 65 pixels with gaps of 2.
    const struct
    {
        int x, button;
        int expected;
    } cases[] = { { 66, VK_LBUTTON, -1 }, { 67, VK_LBUTTON, 1 }, { 100, VK_LBUTTON, -1 }, { 180, VK_RBUTTON, 2 } };
    // The tabs begin at 0, 67 and 134. A click at 66 is still before the second tab and tells
    // nothing. The one at 100 falls on the second again, chosen by the click before, and is not
    // told twice. The right button chooses as the left one does.
    for (const auto& [x, button, expected] : cases) {
        robot.Click(bar, { x, 10 }, button);
        const std::vector<Told> told = host.Take(WM_CONTROLBAR_TAB);
        EXPECT_EQ(told.empty() ? -1 : static_cast<int>(told[0].wParam), expected) << x;
    }
    // Each tab takes 90 and a gap of 2. The click at 183 falls into the gap before the third and
    // counts for the second.
    bar.SetMinTabWidth(90); // the last begins at 184 then
    robot.Click(bar, { 183, 10 });
    EXPECT_EQ(host.Take(WM_CONTROLBAR_TAB).at(0).wParam, 1u);
    // AddTab returns false once the bar is full, which ends the loop.
    while (bar.AddTab("股票很多很多很多很多很多很多很多很多很多很多很多很多x")) {}
    EXPECT_EQ(bar.GetTabCount(), CMySwitchBar2::MaximumTabs);
}

// ---- Tabs of buttons

namespace
{

// Owns a tab bar and notes each change that it tells. It also asks the bar for its selection
// during the message, since owners may do so and must then find the new tab, not the old one.
class ChangeHost : public CHost
{
public:
    std::vector<TabBarChange> changes;
    int selectionThen = -1;
    CButtonTabBar tabs;

    ChangeHost()
    {
        CreateButtonTabBar(this, &tabs, 9985);
        tabs.MoveWindow(0, 0, 400, 24);
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TABBAR_SELCHANGE) {
            int id;
            // Copied here, since the message carries just a pointer and the values are looked at
            // after the click.
            changes.push_back(*reinterpret_cast<const TabBarChange*>(lParam));
            tabs.GetCurSel(&selectionThen, &id);
        }
        return CHost::WindowProc(message, wParam, lParam);
    }
};

} // namespace

TEST(ButtonTabs, MadeAnewTheyShowThePageThatTheUserHasTurnedTo)
{
    ChangeHost host;
    const auto fill = [&host](int count) {
        // With the layout off, the bar does not go through the states in between, where it has no
        // buttons and would lose its page.
        host.tabs.EnableLayout(false);
        host.tabs.DeleteAllButtons();
        for (int i = 0; i < count; ++i)
            host.tabs.AddButton(-1, 10 + i, "我的版面编号", "", 0);
        host.tabs.EnableLayout(true);
    };
    const auto isShown = [&host](int tab) { return host.tabs.GetButton(tab)->IsWindowVisible(); };
    fill(7);
    ASSERT_EQ(host.tabs.GetPages().size(), 2u);
    // A notch towards the user turns a page on. The cast keeps the negative distance within the 16
    // bits of the high word.
    host.tabs.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, static_cast<unsigned short>(-120)));
    ASSERT_TRUE(isShown(6));
    fill(7);
    EXPECT_TRUE(isShown(6) && !isShown(0));
    // Two buttons fill a single page, so the second page that was turned to is no longer there to
    // return to.
    fill(0);
    fill(2);
    EXPECT_TRUE(isShown(0));
}

TEST(ButtonTabs, ClicksChooseAndTellTheChange)
{
    ChangeHost host;
    CRobot robot;
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(host.tabs.AddButton(-1, 10 + i, "版面", "", 0), 1);
    // A number that is taken already, here 11, is refused with 0.
    EXPECT_EQ(host.tabs.AddButton(-1, 11, "又一个", "", 0), 0);

    robot.Click(*host.tabs.GetButton(2));
    robot.Click(*host.tabs.GetButton(2)); // chosen already
    robot.Rest();
    // Two clicks make one change, from the first button, which was chosen without a click, to the
    // third.
    ASSERT_EQ(host.changes.size(), 1u);
    EXPECT_EQ(host.changes[0].oldSelection, 0);
    EXPECT_EQ(host.changes[0].oldId, 10);
    EXPECT_EQ(host.changes[0].id, 12);
    EXPECT_EQ(host.selectionThen, 2);
    // From now on a click on the third button is told although it is chosen already.
    host.tabs.AddMarkedId(2);
    robot.Click(*host.tabs.GetButton(2));
    robot.Rest();
    EXPECT_EQ(host.changes.size(), 2u);
}

TEST(ButtonTabs, TakeTheLooksThatTheirOwnerGives)
{
    ChangeHost host;
    CRobot robot;
    const auto pixel = [&](CWnd& window, CPoint at) {
        robot.Rest();
        CClientDC dc(&window);
        return dc.GetPixel(at.x, at.y);
    };
    host.tabs.AddButton(-1, 10, "前", "", 0);
    host.tabs.SetBackgroundColors(RGB(9, 8, 7), RGB(9, 8, 7));
    EXPECT_EQ(pixel(host.tabs, { 390, 10 }), RGB(9, 8, 7));
    host.tabs.SetSkinBitmaps({ 756, 762, 746, 758, 764, 748, 758, 764, 748 }); // the chosen one as if below the mouse
    host.tabs.AddButton(-1, 11, "后", "", 0);                                  // also those that come later
    for (const int tab : { 0, 1 }) {
        CSkinButton& button = *host.tabs.GetButton(tab);
        // The first button is the chosen one and has the look of a button below the mouse; the
        // second came after the skins were set and has the plain look.
        EXPECT_EQ(pixel(button, { button.GetClientRect().Width() / 2, 1 }), tab ? GetTheme().face : GetTheme().faceHover);
    }
}

TEST(ButtonTabs, WhatDoesNotFitIsOnFurtherPages)
{
    ChangeHost host;
    CRobot robot;
    const auto isShown = [&](int tab) { return (host.tabs.GetButton(tab)->GetStyle() & WS_VISIBLE) != 0; };
    host.tabs.EnableLayout(false);
    // The first page holds 96 + 3 * 88 = 360 of the 400 pixels; a fifth button would need 448.
    // Nine buttons therefore make pages of four, four and one.
    for (int i = 0; i < 9; ++i)
        host.tabs.AddButton(-1, 10 + i, "六个字的版面", "", 0); // 96 pixels, 88 after the first
    host.tabs.EnableLayout(true);
    ASSERT_EQ(host.tabs.GetPages().size(), 3u);
    EXPECT_TRUE(isShown(0) && isShown(3) && !isShown(4));

    // Sends what a click on a page button would send; 0xFFFF turns to the next page.
    const auto turn = [&](LPARAM id) {
        host.tabs.SendMessage(WM_SKINBTN_CLICKED, 0, id);
        robot.Rest();
    };
    turn(0xFFFF);
    EXPECT_TRUE(!isShown(3) && isShown(4));
    CRect bar, first;
    host.tabs.GetWindowRect(&bar);
    host.tabs.GetButton(host.tabs.GetPages()[1].first)->GetWindowRect(&first);
    // A further page begins at the left edge of the bar, not where its first button would stand in
    // one long row.
    EXPECT_EQ(first.left, bar.left);
    turn(0xFFFF);
    turn(0xFFFF);
    EXPECT_TRUE(isShown(8)) << "there is no page behind the last";

    // Together they need the room of the page buttons, but no more.
    host.tabs.DeleteAllButtons();
    for (int i = 0; i < 4; ++i)
        host.tabs.AddButton(-1, 10 + i, "六个字的版面", "", 0);
    EXPECT_EQ(host.tabs.GetPages().size(), 1u);
}
