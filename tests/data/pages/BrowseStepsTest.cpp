/*
 * Checks which instrument follows another, forwards and backwards, when stepping through a given
 * list, through the store, or through a ranking whose host knows more rows than were handed over.
 * Each step starts from the instrument that shows and wraps at either end.
 */
#include "data/pages/BrowseSteps.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "tests/MadeMarket.h"
#include "tests/data/pages/SortingHost.h"

#include <gtest/gtest.h>

TEST(BrowseSteps, GoRoundAListOrTheMarketsOfWhatItLacks)
{
    const CMadeMarket market;
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const int main = g_stockTable->GetCount(MainCount), extended = FirstExtendedIndex + g_stockTable->GetCount(ExtendedCount);
    // The list is 5, 20, 7: behind 7 comes 5 again. 9 isn't in it, so the store's next one
    // follows, and both ranges of the store wrap within themselves.
    const struct { int from; bool forward; int to; } cases[] = {
        { 7, true, 5 }, { 5, false, 7 }, { 9, true, 10 }, { main - 1, true, 0 }, { FirstExtendedIndex, true, FirstExtendedIndex + 1 },
        { FirstExtendedIndex, false, extended - 1 },
    };
    CBrowseSteps steps;
    for (const auto& one : cases)
        EXPECT_EQ(steps.StepBrowse(one.from, one.forward, { .isValid = true, .rows = { 5, 20, 7 } }), one.to) << one.from;
    EXPECT_EQ(steps.StepBrowse(5, true, { .rows = { 5, 7 } }), 7) << "the list is another one with each step";
    EXPECT_EQ(steps.StepBrowse(7, true, { .rows = { 5, 7, 8 } }), 8);
}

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
            // The ranking runs down, so forward means one less: 59 leads to 58, and 0 to 59.
            const int next = (stock + (forward ? rowCount - 1 : 1)) % rowCount;
            steps.StepBrowse(stock, !forward); // the page names both neighbours
            ASSERT_EQ(steps.StepBrowse(stock, forward), next);
            stock = next;
        }
    }
}
