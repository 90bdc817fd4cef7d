#include "data/info/texts/BrowseSteps.h"
#include "data/pages/PageServices.h"
#include "tests/data/info/LinkTrace.h"

namespace
{

constexpr int rowCount = 20, shownRows = 4;

// Sorts the instruments downwards by their numbers, and tells six rows at a time.
struct CSortingHost : LinkTrace::Listener
{
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_FETCH_BROWSE_LIST)
            return Listener::WindowProc(message, wParam, lParam);
        auto& list = *reinterpret_cast<GridRowList*>(wParam);
        IndexList told;
        for (int row = list.firstRow; row < std::min(list.firstRow + 6, rowCount); ++row)
            told.push_back(static_cast<std::int16_t>(rowCount - 1 - row));
        std::erase_if(list.rows, [&](int stock) { return std::ranges::count(told, stock) > 0; });
        list.rows.insert(list.rows.begin() + list.firstRow, told.begin(), told.end());
        return 1;
    }
};

using BrowseSteps = LinkTrace;

} // namespace

TEST_F(BrowseSteps, GoOnInTheHostsOrderBehindTheRowsThatTheGridHasLoaded)
{
    CSortingHost host;
    host.Create("Listener", "", WS_POPUP, {}, nullptr, 0);
    g_hMainWnd = host.m_hWnd;
    GridRowList page { .isValid = true, .category = 6, .sortColumn = 14, .pageRows = shownRows, .fullPageRows = shownRows, .sortState = 1 };
    page.rows = { 19, 18, 17, 16 };
    for (std::int16_t stock = 0; stock < rowCount - shownRows; ++stock)
        page.rows.push_back(stock);

    for (const bool forward : { true, false }) {
        CBrowseSteps steps;
        steps.SetList(page.rows, &page);
        for (int stock = rowCount - 1, step = 0; step <= rowCount; ++step) {
            const int next = (stock + (forward ? rowCount - 1 : 1)) % rowCount;
            steps.StepBrowse(stock, !forward); // the page names both neighbours
            ASSERT_EQ(steps.StepBrowse(stock, forward), next);
            stock = next;
        }
    }
}
