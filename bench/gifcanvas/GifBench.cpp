// What a playing picture of 100 x 32 pixels takes of one core: both threads, the painting and the way to the screen.

#include "bench/Compare.h"
#include "gifcanvas/GifPlayer.h"

#include <cstdlib>
#include <ctime>

namespace
{

constexpr unsigned Milliseconds = 5000;
// In 5 seconds this leaves 25 ms of processor time: 100 * 0.025 / 5 = 0.5.
constexpr double LimitPercent = 0.5;

// Window and listener in one: a change of the view counts a frame and invalidates, the paint
// message draws the view, and the timer ends the loop that main waits in.
class CScreen : public CWnd, public ole::IAdviseSink
{
public:
    void OnViewChange() override
    {
        ++frames;
        Invalidate(false);
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TIMER)
            EndModalLoop(0);
        // The window is created before it gets its view, so early paints go to the base class.
        if (message != WM_PAINT || !view)
            return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        dc.FillSolidRect(GetClientRect(), 0);
        return view->Draw(&dc, GetClientRect());
    }

    ole::IViewObject* view = nullptr;
    int frames = 0;
};

} // namespace

int main()
{
    void* made = nullptr;
    CGifPlayer::Create(ole::IGifPlayer::Id, &made);
    // The untyped pointer holds the interface, so it goes back to that type before the step down
    // to the class.
    auto* player = static_cast<CGifPlayer*>(static_cast<ole::IGifPlayer*>(made));
    CScreen screen;
    screen.Create("", "", WS_POPUP | WS_VISIBLE, { 0, 0, 100, 32 }, nullptr, 0);
    screen.view = player;
    player->SetAdvise(&screen);
    player->LoadFromFile(u"programs\\gallery\\candles.gif");
    // Messages left from creating and loading are handled before the clock starts.
    PumpMessages();

    const std::clock_t start = std::clock();
    screen.SetTimer(1, Milliseconds);
    screen.RunModalLoop();
    const double percent = 100.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / (Milliseconds / 1000.0);
    player->Release();
    // A picture that stands still would pass with almost no load.
    if (screen.frames < 2)
        std::abort(); // it doesn't play
    return bench::CReport().Takes("a playing GIF", percent, LimitPercent, "% of a core").Result();
}
