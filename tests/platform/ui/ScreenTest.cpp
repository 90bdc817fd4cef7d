// How much is painted, and how much of it goes to the screen.

#include "platform/ui/PendingPaint.h"
#include "platform/ui/Robot.h"
#include "platform/ui/ScreenTraffic.h"
#include "platform/ui/Ui.h"

#include <gtest/gtest.h>

namespace
{

constexpr CRect whole(0, 0, 400, 300);
constexpr COLORREF red = RGB(255, 0, 0), blue = RGB(0, 0, 255);

class CFilledWnd : public CWnd
{
public:
    // A child if it has a parent, else a popup. Rest gets the first painting done, so that its
    // pixels are not counted in a later measurement.
    CFilledWnd(CWnd* parent, COLORREF color) : m_color(color)
    {
        Create("FilledWnd", "", (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE, whole, parent, 0);
        CRobot().Rest();
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT)
            return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC(this).FillSolidRect(GetClientRect(), m_color);
        return 0;
    }

private:
    COLORREF m_color;
};

// Drawing reaches the screen when the loop runs, so the count is read again after Rest. The
// counter only makes sense as a difference.
std::int64_t PixelsSentFor(const std::function<void()>& action)
{
    const std::int64_t before = GetPixelsSentToScreen();
    action();
    CRobot().Rest();
    return GetPixelsSentToScreen() - before;
}

TEST(Screen, GetsOnlyTheLinesOfACross)
{
    CFilledWnd window(nullptr, red);
    const std::int64_t sent = PixelsSentFor([&] {
        CClientDC dc(&window);
        dc.FillSolidRect(0, 100, whole.Width(), 1, blue);
        dc.FillSolidRect(200, 0, 1, whole.Height(), blue);
    });
    // 400 + 300 - 1 = 699: the crossing point counts once, and the 120000 pixels of the
    // surrounding rectangle are not sent.
    EXPECT_EQ(sent, whole.Width() + whole.Height() - 1);
}

TEST(Screen, GetsAllThatOneTurnOfTheLoopDrewAtOnce)
{
    CFilledWnd window(nullptr, red);
    int drawn = 0;
    // Wanted twice in one turn, it must draw once, and after the window's own red painting. The
    // blue pixel below proves that order, and the sum that each pixel went out once.
    CPendingPaint chart([&] {
        ++drawn;
        CClientDC(&window).FillSolidRect(whole, blue);
    });
    const std::int64_t sent = PixelsSentFor([&] {
        CClientDC(&window).FillSolidRect(whole, 0);
        chart.Want();
        window.Invalidate();
        chart.Want();
    });
    EXPECT_EQ(drawn, 1);
    EXPECT_EQ(sent, whole.Width() * whole.Height());
    EXPECT_EQ(CClientDC(&window).GetPixel(5, 5), blue);

    // This temporary is destroyed at the end of the statement, before the loop runs, and its
    // request has to go with it.
    CPendingPaint([&] { ++drawn; }).Want();
    CRobot().Rest();
    EXPECT_EQ(drawn, 1) << "its owner was gone";
}

TEST(Screen, ACoveredWindowHasNoPictureUntilItShowsAgain)
{
    CFilledWnd frame(nullptr, red);
    CFilledWnd page(&frame, blue);
    frame.Invalidate();
    CRobot().Rest();
    // The child covers the whole frame, so there is no pixel to read. Shrinking the child to 100
    // by 100 uncovers this point.
    EXPECT_EQ(CClientDC(&frame).GetPixel(200, 200), CLR_INVALID);

    page.MoveWindow({ 0, 0, 100, 100 });
    CRobot().Rest();
    EXPECT_EQ(CClientDC(&frame).GetPixel(200, 200), red);
}

} // namespace
