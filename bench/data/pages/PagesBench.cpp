// How long a user waits for the page of an instrument, with all that it shows.

#include "bench/Compare.h"
#include "data/pages/com/ComView.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Frame.h"
#include "tests/MadeMarket.h"

// Opens one page in a frame of 1920 by 1080 and times the step to the next instrument, the change
// between two kinds of page, and nine charts. UpdateWindow ends each action, so that the painting
// falls within the measured time.
int main()
{
    constexpr double MostForAPage = 50e6; // nanoseconds
    const CMadeMarket market;
    RegisterWindowClass<CMDIChildWnd>("CMDIChildWnd");
    CDocTemplate kind(449, "Com", nullptr, "CMDIChildWnd", "CComView");
    CMDIFrameWnd frame;
    frame.Create("", { 0, 0, 1920, 1080 });
    frame.ShowWindow(SW_SHOW);
    auto* page = dynamic_cast<CComView*>(kind.OpenDocument(&frame));
    if (!market.isLoaded || !page)
        return 1;

    int index = 0;
    const int count = g_stockTable->GetCount(10);
    const auto show = [&] {
        // Moves on at each call, so the page gets a new instrument, and goes from the last back to
        // 0: with a count of 10, 9 becomes 0.
        index = (index + 1) % count;
        page->ShowInstrument(index);
        page->UpdateWindow();
    };
    const auto open = [&](std::uint32_t mode) {
        page->ApplyMode(mode, index);
        page->UpdateWindow();
    };
    return bench::CReport()
        .Costs("the next instrument", MostForAPage, show)
        .Costs("from the intraday to the K-line page and back", 2 * MostForAPage,
            [&] {
                open(IntradayPage + LowerTrades + 1);
                open(KlinePage + LowerChart + 1);
            })
        .Costs("nine charts", 2 * MostForAPage, [&] { open(MultiKlinePage); })
        .Result();
}
