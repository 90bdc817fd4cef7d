/*
 * Puts a form made from a dialog template into a frame and scrolls it by wheel, by position and by
 * a change of size. How far it is scrolled is read from where its controls lie in the client area.
 */
#include "platform/ui/Form.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

static const templates::Source g_source("FormTest.rc", R"(
90011 DIALOG 0, 0, 100, 60
STYLE WS_CHILD | WS_VISIBLE | WS_VSCROLL
BEGIN
    EDITTEXT 101, 4, 4, 40, 12
    EDITTEXT 102, 4, 180, 40, 12
END
)");

TEST(Form, ScrollsWhatIsLargerThanItsRoom)
{
    CWnd frame;
    ASSERT_TRUE(frame.Create("Frame", "", WS_OVERLAPPED | WS_VISIBLE, { 0, 0, 300, 200 }, nullptr, 0));
    CFormView form;
    ASSERT_TRUE(form.Create(90011, &frame));
    form.MoveWindow(0, 0, 300, 200);
    const auto top = [&](int id) {
        CRect rect;
        form.GetDlgItem(id)->GetWindowRect(&rect);
        form.ScreenToClient(&rect);
        return rect.top;
    };
    const int first = top(101), last = top(102);
    form.SetScrollSizes({ 0, 400 });
    CRobot robot;
    robot.Rest();
    EXPECT_EQ(form.GetClientRect().Height(), 200);
    EXPECT_LT(form.GetClientRect().Width(), 300);

    robot.Wheel(form, { 150, 100 }, -1);
    const int step = first - top(101);
    EXPECT_GT(step, 0);
    EXPECT_EQ(last - top(102), step);
    form.ScrollToPosition({ 0, 1000 });
    // 400 of content in 200 of room can move by 200 at most, so 1000 is cut to that.
    EXPECT_EQ(first - top(101), 200);

    // More room shows more of the end; with room for all nothing is scrolled.
    form.MoveWindow(0, 0, 300, 300);
    // 400 - 300 leaves 100 to scroll.
    EXPECT_EQ(first - top(101), 100);
    form.MoveWindow(0, 0, 300, 500);
    EXPECT_EQ(top(101), first);
    EXPECT_EQ(form.GetClientRect().Width(), 300);
}
