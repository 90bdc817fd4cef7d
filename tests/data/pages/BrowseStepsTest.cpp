#include "data/pages/BrowseSteps.h"
#include "tests/MadeMarket.h"
#include "tests/data/pages/SortingHost.h"

#include <gtest/gtest.h>

TEST(BrowseSteps, GoOnInTheHostsOrderBehindTheRowsThatTheGridHasLoaded)
{
    constexpr int rowCount = 60, shownRows = 4;
    const CMadeMarket market;
    IndexList downwards;
    for (std::int16_t stock = rowCount - 1; stock >= 0; --stock)
        downwards.push_back(stock);
    const CSortingHost host(downwards);
    const GridRowList page = host.HandOver(0, shownRows);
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
