#include "data/ids/GridCommands.h"
#include "data/pages/UnitView.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/Dib.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

// The least page of units: grids of these row modes side by side.
class CGridsPage : public CUnitView
{
public:
    CGridsPage(CLiveMarket& market, std::initializer_list<int> rowModes) : CUnitView(true)
    {
        constexpr int width = 600;
        CreateInFrame(&market.frame, nullptr, 1);
        MoveWindow(market.frame.GetClientRect());
        g_viewList.AddView("", this);
        for (const int mode : rowModes) {
            const int slot = Units.count;
            UnitTypes[static_cast<size_t>(slot)] = HQGRID_UNIT;
            SetUnit(slot, MakeUnit({ .Host = this, .UnitId = slot, .Type = HQGRID_UNIT, .Style = HQGRID_ALL + mode, .HostOption = 1 }));
            GetUnit(slot)->ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(slot * width, 0), MAKELPARAM(width, 400));
        }
    }
    bool IsSlotShown(int, int) const override { return true; }
    void OnDraw(CDC*) override { SendToUnits(WM_PAINT); }
    CHqGridUnit& Grid(int slot) const { return dynamic_cast<CHqGridUnit&>(*GetUnit(slot)); }
};

constexpr int allMarkets = 0, regions = 9, shenzhenShares = 19;

float PriceOf(int stock) { return g_stockTable->GetLastPrice(g_stockTable->GetCodeRecord(stock)); }

TEST(EmbeddedGrid, EachOfAPageGetsItsOwnRepliesAndNoStaleOrder)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CGridsPage page(market, { allMarkets, shenzhenShares });
    page.SendToUnits(WM_PAINT, 1); // asks for a page of A shares
    page.Grid(0).OnCmdMsg(CommandShBShares, 0, nullptr);
    const IndexList expected = GetCategoryCodes(-1, CategoryShBShares);
    bool wasDisturbed = false;
    EXPECT_TRUE(market.robot.WaitUntil([&] {
        page.SendToUnits(WM_TIMER, GridRepaintTimer);
        wasDisturbed = wasDisturbed || !std::ranges::is_permutation(page.Grid(0).GetStockList(true), expected);
        return PriceOf(page.Grid(0).GetCurrentStock()) > 0 && PriceOf(page.Grid(1).GetCurrentStock()) > 0;
    }));
    EXPECT_FALSE(wasDisturbed);

    GridRowList list = page.Grid(1).GetRowListInfo();
    list.sortColumn = ChangeColumn;
    list.sortState = 1;
    EXPECT_TRUE(page.SendMessage(WM_FETCH_BROWSE_LIST, reinterpret_cast<WPARAM>(&list)));
    EXPECT_NE(list.rows, page.Grid(1).GetRowListInfo().rows);
}

// The mark would stay with a share that stood in its row only by an old quote.
TEST(EmbeddedGrid, ALateReplyForThePageBeforeIsNoAnswerForATurnedOne)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    constexpr QuoteRecord old { .prevClose = 7777, .last = 7777 };
    const IndexList members = GetCategoryCodes(-1, CategorySzAShares, 100);
    for (const int stock : members)
        g_stockTable->SetQuote(Shenzhen, g_stockTable->GetCodeRecord(stock)->index, &old);
    WriteBlockCodes(FavoritesBlock, members);
    CGridsPage page(market, { allMarkets });
    CHqGrid& grid = page.Grid(0).GetGrid();
    constexpr GridSort byRise { ChangeColumn, true };
    page.Grid(0).SwitchCategory({ CategoryFavorites, -1 }, &byRise);
    page.SendToUnits(WM_PAINT, 1);
    grid.OnKeyDown(VK_NEXT);
    const IndexList turned = grid.GetStockList(false);
    const auto isOld = [&](int stock) { return PriceOf(stock) == old.last; };
    page.SendToUnits(WM_PAINT, 1);
    EXPECT_TRUE(market.robot.WaitUntil([&] { return !std::ranges::all_of(turned, isOld); }));
    EXPECT_EQ(grid.GetCurrentStock(), grid.GetStockList(false).front());
}

TEST(EmbeddedGrid, OfOneKindKeepsToItsKindAndItsChosenBlock)
{
    CLiveMarket market;
    CGridsPage page(market, { regions });
    CHqGridUnit& grid = page.Grid(0);
    const CategoryChoice chosen { CategoryBlocks, BlockRegion + 6 };
    grid.OnCmdMsg(CommandFirstRegion + 6, 0, nullptr);
    grid.OnCmdMsg(CommandBonds, 0, nullptr);
    EXPECT_EQ(grid.GetCategory(), chosen);
    grid.Refresh();
    EXPECT_EQ(grid.GetCategory(), chosen);
    EXPECT_EQ(grid.GetStockList(true), GetCategoryCodes(chosen.block, chosen.category));
}

TEST(EmbeddedGrid, ListsTheBlockThatAnotherUnitNamesFromItsFirstRow)
{
    CLiveMarket market;
    CGridsPage page(market, { allMarkets });
    CHqGridUnit& grid = page.Grid(0);
    ASSERT_TRUE(grid.GetGrid().SelectStock(grid.GetStockList(true).back()));
    grid.ProcessMsg(WM_GRID_BLOCKCMD, BlockRegion, -1);
    EXPECT_EQ(grid.GetCurrentStock(), GetCategoryCodes(BlockRegion, CategoryBlocks).front());
}

TEST(EmbeddedGrid, ShowsItsTabsInNewColorsAlsoWhereNotAllHaveRoom)
{
    constexpr int categoryRow = 211;
    CLiveMarket market;
    CGridsPage page(market, { allMarkets });
    const auto takePicture = [&] {
        market.robot.Rest();
        CBitmap picture;
        page.GetDlgItem(categoryRow)->CopyPicture(&picture);
        return GetDIBits(picture, 24)->rows;
    };
    const auto before = takePicture();
    page.SendMessage(WM_UNIT_REPAINTALL); // with the same colours here
    EXPECT_TRUE(takePicture() == before);
}

} // namespace
