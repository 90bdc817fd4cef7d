/*
 * Divides the client area of a page into rectangles for its units, tab rows, separating lines and
 * draggable edges, from the input alone and without touching a window. The side column takes its
 * width first, the deep column takes from what is left, and the main area gets the rest; each is
 * then split from top to bottom. The lines above units come last, since they are derived from the
 * finished rectangles. Pages with many charts use a plain grid instead, and the drag functions
 * turn mouse distances into permitted sizes.
 */
#include "data/pages/com/ComLayout.h"

#include <algorithm>

namespace
{

constexpr int quoteHeight = 399;
constexpr int compactQuoteHeight = 240; // the levels then stand in the second column
constexpr int leastHeightForTabs = 240;

void AddLineAbove(const CRect& unit, ComLayout& out)
{
    // A unit at the top of the page needs no line, and an empty one would leave a stray line where
    // nothing is shown.
    if (unit.top > 0 && !unit.IsRectEmpty())
        out.lines.emplace_back(unit.left, unit.top, unit.right, unit.top + 1);
}

void LayOutSide(const ComLayoutInput& input, const CRect& side, ComLayout& out)
{
    const bool isFilled = LowerOf(input.mode) >= LowerCosts; // these need the room of the quote panel, too
    const bool hasTabs = input.client.cy >= leastHeightForTabs;
    const int bottom = side.bottom - (hasTabs ? TabRowHeight : 0);
    // The quote panel is cut off at the tab row on low pages. At height 700 without a second
    // column it ends at 399 and the lower unit fills 399 to 682; at height 300 it ends at 282 and
    // the lower unit is empty.
    const int quoteBottom = isFilled ? 0 : std::min(input.hasDeep ? compactQuoteHeight : quoteHeight, bottom);
    if (!isFilled)
        out.units[QuoteSlot] = { side.left, 0, side.right, quoteBottom };
    out.units[LowerSlot] = { side.left, quoteBottom, side.right, bottom };
    if (hasTabs)
        out.sideTabs = { side.left, side.bottom - TabRowHeight, side.right, side.bottom };
}

void LayOutDeep(const ComLayoutInput& input, const CRect& column, ComLayout& out)
{
    const bool hasTabs = input.hasDeepTabs && input.client.cy >= leastHeightForTabs;
    const int bottom = column.bottom - (hasTabs ? TabRowHeight : 0);
    // The upper unit keeps the full quote height here, even though the quote panel beside it is
    // compact when this column exists.
    const int middle = std::min(quoteHeight, bottom);
    out.units[DetailSlot1] = { column.left, 0, column.right, middle };
    out.units[DetailSlot2] = { column.left, middle, column.right, bottom };
    if (hasTabs)
        out.deepTabs = { column.left, column.bottom - TabRowHeight, column.right, column.bottom };
}

void LayOutMain(const ComLayoutInput& input, ComLayout& out)
{
    CRect& main = out.main;
    // A second chart keeps the extension closed, but its tab row stays.
    const bool isOpen = input.isExtensionOpen && input.hasExtensions && !input.hasSecondChart;
    if (input.hasExtensions) {
        const int rowHeight = isOpen ? TabRowHeight : TabRowHeight + 1;
        main.bottom = std::max<int>(0, input.client.cy - rowHeight);
        out.extensionTabs = { main.left, main.bottom, main.right - input.infoButtonWidth, input.client.cy };
        out.infoButton = { main.right - input.infoButtonWidth, main.bottom, main.right, input.client.cy };
    }

    int chartBottom = main.bottom;
    if (isOpen) {
        // At height 600 with an extension of 262, the tabs begin at 582 and the chart ends at 320.
        // On a low page the chart shrinks to nothing first, then the extension is cut off at the
        // tabs.
        chartBottom = std::max<int>(0, main.bottom - input.extensionHeight);
        out.units[ExtensionSlot] = { main.left, chartBottom, main.right, std::min<int>(chartBottom + input.extensionHeight, main.bottom) };
        out.extensionEdge = chartBottom;
    }
    const int chartLeft = main.left + (input.hasVerticalTabs ? VerticalTabsWidth : 0);
    if (input.hasVerticalTabs)
        out.verticalTabs = { main.left, 0, chartLeft, chartBottom };
    // Keeps the width from turning negative when the main area is narrower than the vertical tabs.
    const CRect chart(chartLeft, 0, std::max<int>(chartLeft, main.right), chartBottom);
    if (input.isPanelShown) {
        out.units[PanelSlot] = chart;
    } else if (input.hasSecondChart) {
        const int middle = chart.bottom / 2;
        out.units[MainSlot] = { chart.left, 0, chart.right, middle };
        out.units[SecondChartSlot] = { chart.left, middle, chart.right, chart.bottom };
    } else {
        out.units[MainSlot] = chart;
    }
}

} // namespace

ComLayout CalcComLayout(const ComLayoutInput& input)
{
    ComLayout out;
    const int width = input.client.cx;
    const int height = input.client.cy;
    // Other pages give everything to one unit and have no lines, tabs or draggable edges.
    if (!IsChartPage(input.mode)) {
        out.units[MainSlot] = out.main = { 0, 0, width, height };
        return out;
    }

    const int side = input.hasSide ? std::min(input.sideWidth, width) : 0;
    // With a width of 1000 and both columns 188 wide on the right, the main area is 0 to 624, the
    // deep column 624 to 812 and the side 812 to 1000.
    const int deep = input.hasSide && input.hasDeep ? std::min(input.deepWidth, width - side) : 0;
    const int mainLeft = input.isSideLeft ? side + deep : 0;
    out.main = { mainLeft, 0, mainLeft + width - side - deep, height };
    // Also draws the column's dividing line, one pixel wide and inside the column, on the edge
    // that faces the main area.
    const auto column = [&](int left, int right) {
        const int inner = input.isSideLeft ? right - 1 : left;
        out.lines.emplace_back(inner, 0, inner + 1, height);
        return CRect(left, 0, right, height);
    };
    if (side) {
        const int left = input.isSideLeft ? 0 : width - side;
        LayOutSide(input, column(left, left + side), out);
        out.sideEdge = input.isSideLeft ? side : left;
    }
    if (deep) {
        const int left = input.isSideLeft ? side : width - side - deep;
        LayOutDeep(input, column(left, left + deep), out);
        out.deepEdge = input.isSideLeft ? left + deep : left;
    }
    LayOutMain(input, out);
    for (const CRect& unit : out.units)
        AddLineAbove(unit, out);
    return out;
}

std::vector<CRect> CalcMultiCells(CSize client, int count, bool isMultiPeriod)
{
    struct Grid
    {
        int count, columns, rows;
    };
    constexpr Grid grids[] = { { 6, 3, 2 }, { 8, 2, 4 }, { 9, 3, 3 }, { 12, 4, 3 }, { 16, 4, 4 }, { 18, 3, 6 }, { 20, 5, 4 },
        { 25, 5, 5 } };
    // A count that is not in the table gets four cells, two by two.
    Grid grid { count, 2, 2 };
    for (const Grid& known : grids) {
        // A page with several periods has three columns and two rows, whatever the count.
        if (known.count == (isMultiPeriod ? 6 : count))
            grid = known;
    }
    std::vector<CRect> cells;
    const int cellWidth = client.cx / grid.columns;
    const int cellHeight = client.cy / grid.rows;
    for (int row = 0; row < grid.rows; ++row) {
        for (int column = 0; column < grid.columns; ++column) {
            // The last column and row run to the client's edge and so take up the remainder of the
            // division: a width of 1000 in three columns gives 333, 333 and 334.
            cells.emplace_back(column * cellWidth, row * cellHeight, column + 1 == grid.columns ? client.cx : (column + 1) * cellWidth,
                row + 1 == grid.rows ? client.cy : (row + 1) * cellHeight);
        }
    }
    return cells;
}

int SideWidthFromDrag(int distance) { return std::clamp(distance, LeastSideWidth, MostSideWidth); }
// The distance includes the tab row below the extension, so 280 from the bottom gives a height of
// 262.
int ExtensionHeightFromDrag(int distance) { return std::clamp(distance - TabRowHeight, LeastExtension, MostExtension); }
