// A key must be answered at once, however many names there are.

#include "bench/Compare.h"
#include "platform/base/Text.h"
#include "qzvwidgets/SearchBox.h"

int main()
{
    constexpr int names = 10000;
    constexpr double keyLimit = 3e6; // nanoseconds

    CWnd pane;
    pane.Create("Pane", "", WS_POPUP | WS_VISIBLE, { 0, 0, 400, 400 }, nullptr, 0);
    CSearchBox box(&pane, SearchBoxSize, WM_USER, 1);
    for (int number = 0; number < names; ++number)
        box.AddItem(text::Format(number % 2 ? "净利润增长率%d" : "扣非净利润%d", number));

    const auto type = [&](const char* letters) {
        box.Search(letters, { 0, 300 }, false);
        box.GetList().UpdateWindow();
    };
    return bench::CReport()
        .Costs("a key that finds all 10,000 names", keyLimit, [&] { type("j"); })
        .Costs("a key that finds a few", keyLimit, [&] { type("l999"); })
        .Result();
}
