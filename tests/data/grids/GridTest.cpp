#include "data/store/BlockCategories.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

std::vector<double> NumbersOf(const CHqGrid& grid, int column)
{
    const GridSurroundings around;
    std::vector<double> numbers;
    for (const int stock : grid.GetVisibleStocks()) {
        GridRow row;
        if (row.Read(stock, around))
            numbers.push_back(GetSortNumber(row, column));
    }
    return numbers;
}

TEST(QuoteGrid, TheHostSortsWhatShows)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    const auto countPages = [&] { return market.host.RequestCount(wire::TypeSortedPage) + market.host.RequestCount(wire::TypeSortedPage2); };
    const int before = countPages();
    page.SendMessage(WM_PAGE_FUNCTION, 67); // all A shares by their rise
    ASSERT_TRUE(market.robot.WaitUntil([&] { return countPages() > before; }));
    const auto isSorted = [&] {
        const std::vector<double> rises = NumbersOf(page.Grid(), ChangeColumn);
        return rises.size() > 20 && rises.front() > 0 && std::is_sorted(rises.rbegin(), rises.rend());
    };
    EXPECT_TRUE(market.robot.WaitUntil(isSorted));
    market.robot.SavePicture(page, "build/grid-dark.png");

    // Every instrument stays in the list once, whatever the host's page holds.
    IndexList rows = page.Grid().GetRows();
    std::sort(rows.begin(), rows.end());
    EXPECT_EQ(std::adjacent_find(rows.begin(), rows.end()), rows.end());
    EXPECT_EQ(rows.size(), GetCategoryCodes(-1, CategoryAShares).size());
}

TEST(QuoteGrid, KeysMoveAndOpen)
{
    CLiveMarket market;
    CTestGrid page(market);
    page.SetFocus();
    CHqGrid& grid = page.Grid();
    const int rows = grid.GetPageRows();
    ASSERT_GT(rows, 20);

    struct Case { int key; int modifiers; int first; int current; };
    const int last = grid.GetRowCount() - 1;
    for (const Case& one : { Case { VK_DOWN, 0, 0, 1 }, { VK_UP, 0, 0, 0 }, { VK_UP, 0, 0, rows - 1 }, { VK_DOWN, 0, 0, 0 }, { VK_NEXT, 0, rows, rows }, { VK_PRIOR, 0, 0, 0 },
             { VK_END, CRobot::Control, last - rows + 1, last }, { VK_HOME, CRobot::Control, 0, 0 } }) {
        market.robot.Key(one.key, one.modifiers);
        market.robot.Rest();
        EXPECT_EQ(grid.GetFirstRow(), one.first) << one.key;
        EXPECT_EQ(grid.GetCurrentRow(), one.current) << one.key;
    }
    market.robot.Key(VK_RIGHT);
    market.robot.Rest();
    EXPECT_EQ(grid.GetFirstColumn(), 1);

    std::string opened;
    size_t listed = 0;
    g_pageServices.switchComView = [&](const CodeRecord* code, const BrowseList* list, bool) { opened = code->code, listed = list->codes.size(); };
    market.robot.Key(VK_DOWN);
    market.robot.Key(VK_RETURN);
    market.robot.Rest();
    g_pageServices.switchComView = nullptr;
    EXPECT_EQ(opened, g_stockTable->GetCodeRecord(grid.GetRows()[1])->code);
    EXPECT_EQ(listed, grid.GetRows().size());
}

} // namespace
