/*
 * Drags a red square about the screen and reads the screen back through the robot, to see where
 * the picture lies and that it goes away with its object.
 */
#include "platform/ui/DragImage.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

TEST(DragImage, FollowsTheMouseAndHidesNoWindowFromIt)
{
    constexpr COLORREF red = RGB(250, 0, 0);
    CRobot robot;
    CWnd window;
    window.Create("Window", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    CBitmap square;
    square.CreateCompatibleBitmap(nullptr, 16, 16);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&square);
    dc.FillSolidRect(CRect(0, 0, 16, 16), red);
    CImageList images;
    images.Create(16, 16);
    images.Add(&square);
    const auto isRed = [&](int x, int y) {
        CBitmap screen;
        robot.TakeScreen(&screen);
        CDC shown;
        shown.CreateCompatibleDC(nullptr);
        shown.SelectObject(&screen);
        return shown.GetPixel(x, y) == red;
    };

    std::optional<CDragImage> image(std::in_place, images, 0, CPoint(12, 12));
    image->DragMove({ 50, 50 });
    image->DragMove({ 100, 100 });
    robot.Rest();
    // The picture's point 12, 12 stays under the mouse: at 100, 100 the 16 pixel square begins at
    // 88 and ends with 103, so 104 is the first pixel outside.
    EXPECT_TRUE(isRed(88, 88) && isRed(103, 103));
    EXPECT_FALSE(isRed(104, 104) || isRed(50, 50));
    EXPECT_EQ(CWnd::WindowFromPoint({ 100, 100 }), &window);
    image.reset();
    EXPECT_FALSE(isRed(100, 100));
}
