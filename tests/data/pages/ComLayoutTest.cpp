/*
 * Checks the rectangles that the layout functions compute for a page, from sizes and flags alone
 * and without a window. It tries each combination of panels at several client sizes, the cells of
 * pages with many charts, and the limits of dragged edges.
 */
#include "data/pages/com/ComLayout.h"

#include <gtest/gtest.h>

namespace
{

TEST(ComLayout, NothingOverlapsOrLeavesThePage)
{
    for (const CSize client : { CSize(1280, 720), CSize(1920, 1000), CSize(2560, 1340), CSize(700, 300) }) {
        // Seven switches give 128 combinations, one bit each.
        for (int flags = 0; flags < 128; ++flags) {
            ComLayoutInput input { .client = client, .mode = KlinePage + LowerTrades + 1 };
            input.hasSide = flags & 1;
            input.hasDeep = flags & 2;
            input.isSideLeft = flags & 4;
            input.isExtensionOpen = flags & 8;
            input.hasSecondChart = flags & 16;
            input.hasVerticalTabs = flags & 32;
            input.isPanelShown = flags & 64;
            const ComLayout layout = CalcComLayout(input);
            std::vector<CRect> places(std::begin(layout.units), std::end(layout.units));
            places.insert(places.end(), { layout.extensionTabs, layout.verticalTabs, layout.sideTabs, layout.deepTabs });
            for (size_t i = 0; i < places.size(); ++i) {
                if (places[i].IsRectEmpty())
                    continue;
                CRect common;
                // A place lies inside the client area when cutting it to that area changes
                // nothing.
                EXPECT_TRUE(common.IntersectRect(places[i], { 0, 0, client.cx, client.cy }) && common == places[i])
                    << i << " leaves, flags " << flags;
                for (size_t other = i + 1; other < places.size(); ++other)
                    EXPECT_FALSE(common.IntersectRect(places[i], places[other]))
                        << i << " and " << other << ", flags " << flags << ", " << client.cx;
            }
        }
    }
}

TEST(ComLayout, TheTabsBelowTheChartAreALineHigherWhileNoAreaIsOpen)
{
    for (const auto& [isOpen, height] : { std::pair(false, 19), { true, 18 } }) {
        const ComLayout layout = CalcComLayout({ .client = { 1280, 720 }, .isExtensionOpen = isOpen });
        EXPECT_EQ(layout.extensionTabs.Height(), height);
        EXPECT_EQ(layout.units[isOpen ? ExtensionSlot : MainSlot].bottom, layout.extensionTabs.top);
    }
}

TEST(ComLayout, CellsFillThePageForEveryCount)
{
    struct Case
    {
        int count;
        size_t cells;
    };
    // Seven charts get only four cells; the other counts get a cell each.
    for (const Case& one : { Case { 9, 9 }, { 7, 4 }, { 25, 25 }, { 18, 18 } }) {
        const std::vector<CRect> cells = CalcMultiCells({ 1001, 703 }, one.count, false);
        ASSERT_EQ(cells.size(), one.cells);
        int area = 0;
        for (const CRect& cell : cells)
            area += cell.Width() * cell.Height();
        // Neither side divides evenly by three: 1001 leaves 2 and 703 leaves 1. The full area
        // shows that these odd pixels are given to cells and not lost.
        EXPECT_EQ(area, 1001 * 703);
        EXPECT_EQ(cells.back().right, 1001);
    }
    EXPECT_EQ(CalcMultiCells({ 900, 600 }, 25, true).size(), 6u);
}

TEST(ComLayout, DraggedEdgesStayWithinTheirLimits)
{
    EXPECT_EQ(SideWidthFromDrag(100), 178);
    EXPECT_EQ(SideWidthFromDrag(250), 250);
    EXPECT_EQ(SideWidthFromDrag(900), 320);
    EXPECT_EQ(ExtensionHeightFromDrag(30), 19);
    // The 18 pixels of the tabs come off before the limits apply: 200 gives 182, 30 gives 12 and
    // is raised to 19, 900 gives 882 and is cut to 480.
    EXPECT_EQ(ExtensionHeightFromDrag(200), 182);
    EXPECT_EQ(ExtensionHeightFromDrag(900), 480);
}

} // namespace
