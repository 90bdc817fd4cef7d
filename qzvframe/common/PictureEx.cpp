/*
 * Plays a picture frame by frame on a timer. Load only takes the picture and resizes the window;
 * Draw starts the playing, and from then on each tick moves to the next frame and calls Draw
 * again.
 */
#include "qzvframe/common/PictureEx.h"

#include "platform/ui/Theme.h"

namespace
{

constexpr std::uintptr_t FrameTimer = 1;
constexpr int ShortestDelay = 5; // hundredths of a second; files that ask for less mean the usual delay
constexpr int UsualDelay = 10;
constexpr int MillisecondsInHundredth = 10;

} // namespace

BEGIN_MESSAGE_MAP(CPictureEx, CWnd)
    ON_WM_PAINT()
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CPictureEx::Load(std::string_view bytes)
{
    Stop();
    m_frames = CAnimation(std::string(bytes));
    // The old frames are gone by now, but a picture without width leaves the window's size alone.
    if (m_frames.GetSize().cx == 0)
        return false;

    CRect place;
    // The window rectangle is in screen coordinates, while MoveWindow expects those of the parent.
    // Only the size changes, the corner stays.
    GetWindowRect(&place);
    GetParent()->ScreenToClient(&place);
    MoveWindow(CRect(place.TopLeft(), m_frames.GetSize()));
    return true;
}

void CPictureEx::Draw()
{
    Invalidate();
    WaitForNextFrame();
}

void CPictureEx::Stop() { KillTimer(FrameTimer); }

void CPictureEx::OnTimer(std::uintptr_t)
{
    m_frames.Next();
    Draw();
}

void CPictureEx::WaitForNextFrame()
{
    // Windows timers repeat, but each frame has its own delay, so the timer is set anew every
    // time.
    Stop();
    const int delay = m_frames.GetHundredths();
    // A delay of 3 becomes 10 and so 100 ms; 7 stays 70 ms. A negative one stops on this frame.
    if (m_frames.IsAnimated() && delay >= 0)
        SetTimer(FrameTimer, (delay < ShortestDelay ? UsualDelay : delay) * MillisecondsInHundredth);
}

void CPictureEx::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(GetClientRect(), GetTheme().panel);
    m_frames.Draw(dc, { CPoint(), m_frames.GetSize() });
}
