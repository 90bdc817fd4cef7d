/*
 * Works a real scroll bar window with a robot's mouse and compares its position, its thumb and the
 * messages that reach the host. SetNotify gives a bar its direction and its listener, Create its
 * window, and SetRange and SetPos then set its state. Taking messages from the host removes them,
 * so each check sees what came since the last one.
 */
#include "data/controls/VrlnScrollBar.h"
#include "tests/data/controls/Host.h"

TEST(ScrollBar, ClicksMoveAndTellOnce)
{
    CHost host;
    CRobot robot;
    // 300 long and 16 thick: arrows up to 15 pixels from the ends, between them the middle of the thumb goes to the mouse.
    const struct { int positions, start, click, expected; } cases[] = {
        { 1000, 0, 3, 0 }, { 1000, 3, 15, 2 }, { 1000, 999, 290, 999 }, { 1000, 998, 286, 999 },
        { 1000, 0, 135, 434 }, { 1000, 0, 285, 999 }, { 1000, 500, 17, 0 }, { 6, 0, 150, 3 }, { 1, 0, 150, 0 }, { 1, 0, 290, 0 },
    };
    for (const int orientation : { CVrlnScrollBar::Horizontal, CVrlnScrollBar::Vertical })
        for (const auto& one : cases) {
            SCOPED_TRACE(testing::Message() << one.positions << " positions, from " << one.start << " click at " << one.click);
            const bool isHorizontal = orientation == CVrlnScrollBar::Horizontal;
            CVrlnScrollBar bar;
            bar.SetNotify(orientation, &host, WM_VRLN_HSCROLL, 77);
            bar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, isHorizontal ? CRect(0, 0, 300, 16) : CRect(0, 0, 16, 300), &host, 1);
            // The maximum is itself a position: 1000 positions run from 0 to 999, and a single one
            // leaves nowhere to go.
            bar.SetRange(0, one.positions - 1, false);
            bar.SetPos(one.start, true);
            EXPECT_TRUE(host.Take(WM_VRLN_HSCROLL).empty());
            robot.Click(bar, isHorizontal ? CPoint { one.click, 8 } : CPoint { 8, one.click });
            EXPECT_EQ(bar.GetPos(), one.expected);
            std::vector<Told> expected;
            // A click that moves nothing tells nothing, such as the back arrow at 0. Otherwise
            // wParam is the new position and lParam the 77 from SetNotify.
            if (one.expected != one.start)
                expected.push_back({ WM_VRLN_HSCROLL, static_cast<WPARAM>(one.expected), 77 });
            EXPECT_EQ(host.Take(WM_VRLN_HSCROLL), expected);
        }
}

TEST(ScrollBar, TheThumbFollowsTheMouseUntilItIsLetGo)
{
    CHost host;
    CRobot robot;
    CVrlnScrollBar bar;
    bar.SetNotify(CVrlnScrollBar::Horizontal, &host, WM_VRLN_HSCROLL, 0);
    bar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, { 0, 0, 300, 16 }, &host, 1);
    bar.SetRange(0, 999, true);
    EXPECT_EQ(bar.GetThumb(), CRect(17, 1, 57, 15)); // never shorter than can be held
    // Starts inside the thumb and ends 300 pixels beyond the bar: the position stops at the
    // maximum, the thumb 17 pixels before the end.
    robot.Drag(bar, { 35, 8 }, { 600, 8 });
    EXPECT_EQ(bar.GetPos(), 999);
    EXPECT_EQ(bar.GetThumb().right, 283);
    robot.MoveTo(bar, { 100, 8 });
    EXPECT_EQ(bar.GetPos(), 999);
    // One notch is three positions, 999 - 3 = 996.
    robot.Wheel(bar, { 100, 8 }, 1);
    EXPECT_EQ(bar.GetPos(), 996);
}

TEST(ScrollBar, RangesAndPositionsAreKeptInOrder)
{
    CHost host;
    CVrlnScrollBar bar;
    bar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, { 0, 0, 16, 300 }, &host, 1);
    const struct
    {
        int minimum, maximum, set, expected;
    } cases[] = { { 5, 4, 9, 5 }, { 0, 9, 50, 9 }, { 0, 9, -3, 0 }, { 0, 0, 1, 0 } };
    // One bar goes through all the cases. A maximum below the minimum, as with 5 and 4, leaves the
    // minimum.
    for (const auto& one : cases) {
        bar.SetRange(one.minimum, one.maximum, true);
        bar.SetPos(one.set, true);
        EXPECT_EQ(bar.GetPos(), one.expected);
    }
    // Too short for a thumb, for arrows, for anything.
    bar.SetRange(0, 99, false);
    // The ends take 17 pixels each, so 34 leaves nothing between them, and 76 leaves 42, still
    // without a thumb.
    for (const int length : { 76, 34, 1, 0 }) {
        bar.MoveWindow(0, 0, 16, length);
        bar.Redraw();
        EXPECT_TRUE(bar.GetThumb().IsRectEmpty());
    }
}
