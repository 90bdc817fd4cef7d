#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/ids/GridCommands.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "tests/data/grids/LiveMarket.h"
#include "data/ids/FrameCommands.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/reference/ConfigTables.h"

namespace
{

class CClassifiedMarket : public CLiveMarket
{
public:
    CClassifiedMarket()
    {
        g_configTables = std::make_unique<CConfigTables>();
        g_configTables->LoadClassifications();
    }
    ~CClassifiedMarket() { g_configTables.reset(); }
};

class CTestList : public CGlhqUnit
{
public:
    CTestList(const UnitCreateBlock& block, Mode mode, int stock) : CGlhqUnit(&block)
    {
        SetVariant(mode);
        ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(40, 30), MAKELPARAM(900, 200));
        ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(stock), 0);
        ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    }
    void Click(int row, int column)
    {
        const CPoint at = GetCellRect(row, column).CenterPoint();
        ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(at.x, at.y));
    }
};

TEST(ListGrid, SortsABlockWithUnknownValuesLast)
{
    CClassifiedMarket market;
    const int share = std::ranges::max(g_conceptBlocks, {}, [](const SystemBlock& block) { return block.codes.size(); }).codes.front();
    const auto blocks = GetCodeBlocks(share, true);
    const auto largest = std::ranges::max_element(blocks, {}, &CodeBlockRecord::count);
    const IndexList members = GetCategoryCodes(largest->blockId, CategoryBlocks);
    ASSERT_GT(members.size(), 3u);
    for (size_t i = 0; i < members.size(); ++i) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(members[i]);
        const QuoteRecord quote { .prevClose = 10, .last = i == 1 ? 0 : 10 + static_cast<float>(i) / 100 };
        g_stockTable->SetQuote(code->market, code->index, &quote);
    }
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Related, share);
    list.ProcessMsg(WM_UNIT_LISTMODE, static_cast<WPARAM>(largest - blocks.begin()), 0);
    EXPECT_EQ(list.GetStocks().front(), members.back());
    EXPECT_EQ(list.GetStocks().back(), members[1]);
    list.Click(-1, ChangeColumn);
    EXPECT_EQ(list.GetStocks().front(), members.front());
    EXPECT_EQ(list.GetStocks().back(), members[1]);

    list.Click(0, NameColumn);
    const QuoteRecord risen { .prevClose = 10, .last = 11 };
    const CodeRecord* chosen = g_stockTable->GetCodeRecord(members.front());
    g_stockTable->SetQuote(chosen->market, chosen->index, &risen);
    list.ProcessMsg(WM_GRID_LISTREADY, 0, 0);
    ASSERT_NE(list.GetStocks().front(), members.front());
    const CPoint pressed = list.GetCellRect(0, NameColumn).CenterPoint();
    list.ProcessMsg(WM_LBUTTONDBLCLK, 0, MAKELPARAM(pressed.x, pressed.y)); // the second press, on another by now
    EXPECT_EQ(list.GetLitStock(), members.front());
    list.Click(-1, NameColumn);
    EXPECT_EQ(list.GetStocks(), members);

    list.Click(1, NameColumn);
    list.ProcessMsg(WM_VRLN_VSCROLL, 2, 0);
    EXPECT_EQ(list.GetSelectedRow(), 3);
}

TEST(ListGrid, StaysWithTheUsersBlockWhenHeDeletesTheOneBeforeIt)
{
    CClassifiedMarket market;
    const IndexList stocks = GetCategoryCodes(-1, CategoryAShares, 3);
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    for (int i = 0; i < 3; ++i)
        WriteBlockCodes(FirstOwnBlock + i, std::span(stocks).first(static_cast<size_t>(i) + 1));
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Related, stocks[0]);
    const auto blocks = GetCodeBlocks(stocks[0], true);
    const auto chosen = std::ranges::find(blocks, "乙", &CodeBlockRecord::name);
    list.ProcessMsg(WM_UNIT_LISTMODE, static_cast<WPARAM>(chosen - blocks.begin()), 0);
    ASSERT_EQ(list.GetRowCount(), 2);
    g_userBlocks.erase(g_userBlocks.begin());
    list.ProcessMsg(WM_GRID_RESETTABS, 0, 0);
    EXPECT_EQ(list.GetRowCount(), 2);
    list.Click(1, NameColumn);
    const int lit = list.GetLitStock();
    WriteBlockCodes(FirstOwnBlock, stocks);
    list.ProcessMsg(WM_REFRESH_VIEWS, 0, 0);
    EXPECT_EQ(list.GetRowCount(), 3);
    EXPECT_EQ(list.GetLitStock(), lit);
    g_userBlocks.clear();
}

TEST(ListGrid, StaysWithTheConceptThoughTheUserCallsABlockAlike)
{
    CClassifiedMarket market;
    const auto sector = std::ranges::find_if(g_conceptBlocks, [](const SystemBlock& block) { return block.codes.size() > 1; });
    ASSERT_NE(sector, g_conceptBlocks.end());
    const int stock = sector->codes.front();
    g_userBlocks = { { sector->name, "JIA", {} } };
    WriteBlockCodes(FirstOwnBlock, IndexList { static_cast<std::int16_t>(stock) });
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Related, stock);
    const auto blocks = GetCodeBlocks(stock, true);
    const auto chosen = std::ranges::find_if(
        blocks, [&](const CodeBlockRecord& block) { return block.name == sector->name && block.blockId >= BlockConcept; });
    list.ProcessMsg(WM_UNIT_LISTMODE, static_cast<WPARAM>(chosen - blocks.begin()), 0);
    const int rows = list.GetRowCount();
    ASSERT_GT(rows, 1);
    list.ProcessMsg(WM_REFRESH_VIEWS, 0, 0);
    EXPECT_EQ(list.GetRowCount(), rows);
    g_userBlocks.clear();
}

TEST(ListGrid, StandsBesideTheBlockIndexes)
{
    CClassifiedMarket market;
    CTestGrid page(market);
    EXPECT_FALSE(page.GetUnit().GetListGrid());
    page.SendMessage(WM_COMMAND, CommandBlockIndexes);
    page.Grid().OnKeyDown(VK_DOWN);
    page.SendMessage(WM_TIMER, GridListTimer);
    const CGlhqUnit* list = page.GetUnit().GetListGrid();
    ASSERT_TRUE(list && page.GetCurrentStock() >= 0);
    EXPECT_EQ(page.Grid().GetRect().right, list->Rect.left);
    const IndexList members = GetBlockIndexMembers(g_stockTable->GetCodeRecord(page.GetCurrentStock())->code);
    EXPECT_TRUE(std::ranges::is_permutation(list->GetStocks(), members));

    page.GoOnFrom(members.back(), {}); // the charts have stepped through its rows
    EXPECT_EQ(list->GetLitStock(), members.back());
    WriteBlockCodes(FavoritesBlock, {});
    page.SendMessage(WM_COMMAND, CommandAddToFavorites);
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), IndexList { members.back() });
    page.SendMessage(WM_COMMAND, CommandRemoveMark + 3);
    EXPECT_EQ(g_stockTable->GetCodeRecord(members.back())->mark, 3);
    const CPoint gridRow = page.Grid().GetRect().TopLeft() + CPoint(100, 24 + 23 + 8);
    market.robot.Click(page, gridRow);
    page.SendMessage(WM_COMMAND, CommandAddToFavorites);
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), (IndexList { members.back(), static_cast<std::int16_t>(page.GetCurrentStock()) }));

    // Pages that turned would take the chosen row along.
    g_shell.messageBox = [](HWND, std::string_view, std::uint32_t, std::string_view) { return int { IDOK }; };
    for (const CPoint row : { gridRow, list->GetCellRect(0, NameColumn).CenterPoint() }) {
        page.SendMessage(WM_COMMAND, CommandAutoPage);
        EXPECT_TRUE(page.GetUnit().IsAutoPageOn());
        market.robot.Click(page, row);
        EXPECT_FALSE(page.GetUnit().IsAutoPageOn());
    }
    g_shell.messageBox = nullptr;
}

// On a slow link the quotes of its rows would pass what the user waits for.
TEST(ListGrid, AsksForNoQuotesWhileItsAreaIsClosed)
{
    CClassifiedMarket market;
    CQuoteRefreshQueue queue;
    g_moduleServices.refreshQueue = &queue;
    g_bHqConnected = 1;
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Related, g_stockTable->GetCodeIndex("600000", Shanghai));
    for (const int height : { 0, 200 }) {
        queue.DropJobsOf(market.frame.m_hWnd);
        list.ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(40, 30), MAKELPARAM(900, height));
        list.ProcessMsg(WM_PAINT, 1, 0); // a next instrument, or the area opens
        EXPECT_EQ(queue.IsIdle(), height == 0);
    }
    g_moduleServices.refreshQueue = nullptr;
}

TEST(ListGrid, OnlyWarrantsHaveTheTermsOfOne)
{
    constexpr int strikeColumn = 105;
    CClassifiedMarket market;
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Related, g_stockTable->GetCodeIndex("600000", Shanghai));
    ASSERT_GT(list.GetRowCount(), 0);
    EXPECT_EQ(list.GetCell(0, strikeColumn).text, "") << "a share's net assets stand in the same field";
}

// Two orders for one share: of the first, 300 were dealt and the rest withdrawn.
int AnswerOrders(int request, const void*, int, void* answer, int* length, int)
{
    const auto order = [](const char* number, int dealt) {
        TradeOrderRecord record { .market = Shanghai, .code = "600000", .time = 36000, .price = 10, .dealt = dealt, .quantity = 1000 };
        text::SetField(record.number, number);
        return record;
    };
    std::vector<TradeOrderRecord> records;
    if (request == TradeOrders)
        records = { order("1", 0), order("2", 0) };
    else if (request == TradeOrderDeals)
        records = { order("1", 300), order("1", -700) };
    std::ranges::copy(records, static_cast<TradeOrderRecord*>(answer));
    *length = static_cast<int>(records.size() * sizeof(TradeOrderRecord));
    return 1;
}

TEST(ListGrid, EveryOrderHasItsRowWithWhatWasDealtAndWithdrawn)
{
    CLiveMarket market;
    TC_DoPellamGN = AnswerOrders;
    TC_GetJyStatus = [](auto...) { return 1; };
    TradeQueryEnabled = TradeDetailEnabled = true;
    ConnectTradeServices();
    CTestList list({ .Host = &market.frame }, CGlhqUnit::Orders, g_stockTable->GetCodeIndex("399001", Shenzhen));
    list.Click(-1, NameColumn);
    ASSERT_EQ(list.GetRowCount(), 2);
    EXPECT_EQ(list.GetCell(0, FilledColumn).text + " " + list.GetCell(0, WithdrawnColumn).text, "300 700");
    EXPECT_EQ(list.GetCell(1, FilledColumn).text + " " + list.GetCell(1, FillTimeColumn).text, "0 ---");
    list.ProcessMsg(WM_UNIT_LISTCMD, 1, 0);
    EXPECT_EQ(list.GetRowCount(), 0);
    list.ProcessMsg(WM_UNIT_LISTCMD, 0, 0);
    TC_DoPellamGN = nullptr;
    TC_GetJyStatus = nullptr;
    TradeQueryEnabled = TradeDetailEnabled = false;
    ReleaseTradeCaches();
}

} // namespace
