#include "data/grids/GridMenus.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Dib.h"
#include "tests/Contrast.h"
#include "tests/MorningClock.h"
#include "tests/data/UnitPage.h"
#include "tests/data/pages/HeardUnit.h"
#include "tests/data/grids/LiveMarket.h"

#include <map>
#include <set>

namespace
{

std::vector<double> NumbersOf(const CHqGrid& grid, int column)
{
    const GridSurroundings around;
    std::vector<double> numbers;
    for (const int stock : grid.GetStockList(false)) {
        GridRow row;
        if (row.Read(stock, around))
            numbers.push_back(GetSortNumber(row, column));
    }
    return numbers;
}

auto PictureOf(const CWnd& window)
{
    CBitmap picture;
    window.CopyPicture(&picture);
    return GetDIBits(picture, 24)->rows;
}

void SetLast(const CodeRecord* code, float last)
{
    const QuoteRecord quote { .prevClose = 100, .last = last };
    g_stockTable->SetQuote(code->market, code->index, &quote);
}

TEST(QuoteGrid, TheHostSortsWhatShows)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    const auto countPages = [&] {
        return market.host.RequestCount(wire::TypeSortedPage) + market.host.RequestCount(wire::TypeSortedPage2);
    };
    const int before = countPages();
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    ASSERT_TRUE(market.robot.WaitUntil([&] { return countPages() > before; }));
    const auto isSorted = [&] {
        const std::vector<double> rises = NumbersOf(page.Grid(), ChangeColumn);
        return rises.size() > 20 && rises.front() > 0 && std::is_sorted(rises.rbegin(), rises.rend());
    };
    EXPECT_TRUE(market.robot.WaitUntil(isSorted));
    market.robot.SavePicture(page, "build/grid-dark.png");

    // Every instrument stays in the list once, whatever the host's page holds.
    IndexList rows = page.Grid().CopyRowOrder();
    std::sort(rows.begin(), rows.end());
    EXPECT_EQ(std::adjacent_find(rows.begin(), rows.end()), rows.end());
    EXPECT_EQ(rows.size(), GetCategoryCodes(-1, CategoryAShares).size());
}

// The price has fallen and stands above yesterday's, so its figure is red and its ground green.
TEST(QuoteGrid, AFlashingPriceCanBeReadOnTheSelectedRow)
{
    for (const ColorScheme& scheme : BuiltInSchemes) {
        CLiveMarket market;
        UseColorScheme(scheme);
        CTestGrid page(market);
        g_bHqConnected = g_state.isOffline = true; // no price grows dim meanwhile
        const CodeRecord* selected = g_stockTable->GetCodeRecord(page.Grid().GetStockList(true).front());
        CBitmap pictures[2];
        for (const int step : { 0, 1 }) {
            SetLast(selected, static_cast<float>(106 - step));
            page.GetUnit().ProcessMsg(WM_PAINT, 0, 0);
            market.frame.CopyPicture(&pictures[step]);
        }
        CDC before, after;
        before.CreateCompatibleDC(nullptr), after.CreateCompatibleDC(nullptr);
        before.SelectObject(&pictures[0]), after.SelectObject(&pictures[1]);
        std::map<COLORREF, std::vector<CPoint>> changed;
        for (int y = 0; y < 800; ++y)
            for (int x = 0; x < 1280; ++x)
                if (const COLORREF color = after.GetPixel(x, y); color != before.GetPixel(x, y))
                    changed[color].push_back({ x, y });
        const auto& [ground, cell] = *std::ranges::max_element(changed, {}, [](const auto& one) { return one.second.size(); });
        ASSERT_GT(cell.size(), 300u) << "no cell flashes";
        double best = 0;
        for (int y = cell.front().y; y <= cell.back().y; ++y)
            for (int x = cell.front().x; x < cell.back().x; ++x)
                best = std::max(best, Contrast(after.GetPixel(x, y), ground));
        EXPECT_GE(best, 4.5) << (&scheme == BuiltInSchemes ? "dark" : "light");
    }
    UseColorScheme(BuiltInSchemes[0]);
    g_state.isOffline = false;
}

// How well the figures of a column can be read, by instrument.
std::map<int, double> ReadColumn(CTestGrid& page, int column)
{
    page.Grid().RepaintChanged();
    CBitmap picture;
    page.CopyPicture(&picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    std::map<int, double> best;
    int width = 0;
    const auto place = std::ranges::find(page.Grid().GetColumns(), column) - page.Grid().GetColumns().begin();
    const int left = page.Grid().GetRect().left + page.Grid().GetColumnX(static_cast<int>(place), width);
    for (CPoint at(left + 1, 0); at.y < page.GetClientRect().bottom; ++at.y) {
        const int stock = page.Grid().StockAtPoint(at);
        const COLORREF ground = dc.GetPixel(at.x, at.y);
        for (int x = left + 1; stock >= 0 && x < left + width; ++x)
            best[stock] = std::max(best[stock], Contrast(dc.GetPixel(x, at.y), ground));
    }
    return best;
}

// The share's row is the selected one.
TEST(QuoteGrid, OnlyInstrumentsWhoseHostIsGoneAreDim)
{
    const CMorningClock clock;
    CLiveMarket market;
    const CodeRecord* share = g_stockTable->GetCodeRecord(GetCategoryCodes(-1, CategoryAShares).front());
    const CodeRecord* future = g_stockTable->GetCodeRecord(FirstExtendedIndex);
    const int stocks[] = { g_stockTable->GetGlobalIndex(share), FirstExtendedIndex };
    WriteBlockCodes(FavoritesBlock, IndexList(std::begin(stocks), std::end(stocks)));
    for (const ColorScheme& scheme : BuiltInSchemes) {
        UseColorScheme(scheme);
        SetLast(share, 106);
        SetLast(future, 106);
        CTestGrid page(market);
        page.GetUnit().SwitchCategory({ CategoryFavorites, -1 });
        for (const int column : { LastColumn, PrevCloseColumn, NameColumn }) {
            g_bHqConnected = g_bDsConnected = 1;
            std::map<int, double> live = ReadColumn(page, column);
            for (const auto& [main, second] : { std::pair(1, 0), { 0, 1 }, { 0, 0 } }) {
                g_bHqConnected = main, g_bDsConnected = second;
                std::map<int, double> now = ReadColumn(page, column);
                const bool areGone[] = { !main, !second };
                for (const int i : { 0, 1 })
                    EXPECT_EQ(now[stocks[i]] < 0.8 * live[stocks[i]], areGone[i] && column != NameColumn)
                        << "row " << i << ", column " << column;
            }
        }
    }
    UseColorScheme(BuiltInSchemes[0]);
}

TEST(QuoteGrid, QuotesOfAnEarlierVisitAreDimUntilTheHostAnswers)
{
    const CMorningClock clock;
    CLiveMarket market;
    g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
    const CodeRecord* share = g_stockTable->GetCodeRecord(GetCategoryCodes(-1, CategoryAShares).front());
    const CodeRecord* future = g_stockTable->FindDsRecord(47, "IFL0");
    const int stocks[] = { g_stockTable->GetGlobalIndex(share), g_stockTable->GetGlobalIndex(future) };
    WriteBlockCodes(FavoritesBlock, IndexList(std::begin(stocks), std::end(stocks)));
    SetLast(share, 106);
    SetLast(future, 106);
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryFavorites, -1 });
    g_bHqConnected = g_bDsConnected = 1;
    std::map<int, double> live = ReadColumn(page, LastColumn);
    const auto isDim = [&](int i) { return ReadColumn(page, LastColumn)[stocks[i]] < 0.8 * live[stocks[i]]; };

    constexpr int quarter = 15 * 60 * 1000;
    clocks::SetForTest(clocks::NowMilliseconds() + quarter);
    EXPECT_FALSE(isDim(0) || isDim(1)) << "it goes on being asked for";
    page.GetUnit().Activate();
    EXPECT_TRUE(market.robot.WaitUntil([&] { return isDim(0) && isDim(1); }));
    SetLast(share, 106);
    EXPECT_FALSE(isDim(0));
    EXPECT_TRUE(isDim(1));
    g_bHqConnected = g_bDsConnected = 0;
}

TEST(QuoteGrid, ANameTakesTheColourOfABlockAsSoonAsTheBlockHoldsIt)
{
    CLiveMarket market;
    CTestGrid page(market);
    const auto before = std::exchange(g_blockColors[0], { "自选股", RGB(255, 0, 255) });
    WriteBlockCodes(FavoritesBlock, {});
    for (const bool isIn : { false, true }) {
        if (isIn)
            AddCodeToFavorites(page.Grid().CopyRowOrder()[3]);
        page.SendMessage(WM_REFRESH_VIEWS);
        market.robot.Rest();
        CBitmap picture;
        page.CopyPicture(&picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        int colored = 0;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 300; ++x)
                colored += GetRValue(dc.GetPixel(x, y)) > 200 && GetGValue(dc.GetPixel(x, y)) < 60 && GetBValue(dc.GetPixel(x, y)) > 200;
        EXPECT_EQ(colored > 0, isIn);
    }
    WriteBlockCodes(FavoritesBlock, {});
    g_blockColors[0] = before;
    LoadUserBlocks();
}

// The cells show what the auction has come to, though there is no last price.
TEST(QuoteGrid, RisesAreRankedInTheOpeningAuctionToo)
{
    constexpr int beforeOpening = 9 * 3600 + 22 * 60;
    CLiveMarket market;
    const HostTime now = market.host.Clock().Now();
    market.host.Clock().Set(now.date, beforeOpening, 0);
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    const auto isSorted = [&] {
        const std::vector<double> rises = NumbersOf(page.Grid(), ChangeColumn);
        QuoteRecord first {}; // that has come from the host
        g_stockTable->GetQuote(g_stockTable->GetCodeRecord(page.GetCurrentStock()), &first);
        return first.last == 0 && rises.size() > 20 && HasValue(rises.back()) && rises.front() > rises.back()
            && std::is_sorted(rises.rbegin(), rises.rend());
    };
    EXPECT_TRUE(market.robot.WaitUntil(isSorted));
    market.host.Clock().Set(now.date, now.second, 0);
}

// The host's page of a market holds only that market's instruments.
TEST(QuoteGrid, TheDollarIndexAmongTheCurrenciesHasAPrice)
{
    constexpr int currencies = 10, worldIndexes = 12;
    CLiveMarket market;
    ASSERT_TRUE(market.Connect(1));
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(currencies), -1 });
    const int dollar = g_stockTable->GetGlobalIndex(g_stockTable->FindDsRecord(worldIndexes, "D12"));
    ASSERT_EQ(std::ranges::count(page.Grid().GetStockList(false), dollar), 1);
    const GridSurroundings around;
    const auto hasPrice = [&] {
        GridRow row;
        return row.Read(dollar, around) && row.quote.last > 0;
    };
    EXPECT_TRUE(market.robot.WaitUntil(hasPrice));
}

TEST(QuoteGrid, TheUsersBlockStaysWhenHeDeletesTheOneBeforeIt)
{
    CLiveMarket market;
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    const IndexList stocks = GetCategoryCodes(-1, CategoryAShares, 3);
    for (int i = 0; i < 3; ++i)
        WriteBlockCodes(FirstOwnBlock + i, std::span(stocks).subspan(i, 1));
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryBlocks, 1 });

    g_userBlocks.erase(g_userBlocks.begin());
    page.SendMessage(WM_GRID_RESETTABS);
    EXPECT_EQ(page.GetUnit().GetCategoryTitle(), "乙");
    EXPECT_EQ(page.Grid().GetStockList(true), IndexList { stocks[1] });

    g_userBlocks[0].name = "丁";
    page.SendMessage(WM_GRID_RESETTABS);
    g_userBlocks.insert(g_userBlocks.begin(), { "戊", "WU", {} });
    page.SendMessage(WM_GRID_RESETTABS);
    EXPECT_EQ(page.GetUnit().GetCategoryTitle(), "丁");
    g_userBlocks.erase(g_userBlocks.begin() + 1);
    page.SendMessage(WM_GRID_RESETTABS);
    EXPECT_EQ(page.GetUnit().GetCategory(), (CategoryChoice { CategoryAShares, -1 })) << "the block itself is gone";
    g_userBlocks.clear();
}

TEST(QuoteGrid, ABlockWithFuturesCallsTheirHostOnce)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    int offers = 0;
    market.frame.supervisor.frame.runDsConnectDialog = [&](int) {
        ++offers;
        return false;
    };
    g_state.hasExtendedMarkets = true;
    g_userBlocks = { { "期指", ".IF", {} } };
    CTestGrid page(market);
    EXPECT_EQ(offers, 0);
    for (int i = 0; i < 2; ++i) {
        page.GetUnit().SwitchCategory({ CategoryBlocks, 0 });
        ASSERT_FALSE(page.Grid().GetStockList(true).empty());
        EXPECT_TRUE(market.robot.WaitUntil([&] { return offers > 0; }));
        market.robot.Rest();
    }
    EXPECT_EQ(offers, 1) << "who has declined is asked again";
    g_userBlocks.clear();
}

TEST(QuoteGrid, TheListOfHeldSharesFollowsTheDeals)
{
    CLiveMarket market;
    const IndexList shares = GetCategoryCodes(-1, CategoryShAShares, 2);
    std::vector<ShellServices::TradeCode> held;
    const auto buy = [&](int share) { held.push_back({ .code = g_stockTable->GetCodeRecord(share)->code }); };
    buy(shares[0]);
    g_shell.tradeCache = [&] { return held; };
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryTradeCache, -1 });
    buy(shares[1]);
    page.SendMessage(WM_TRADE_NOTIFY, TradeDealsChanged);
    EXPECT_EQ(page.Grid().GetStockList(true), shares);

    // The one that is sold stays as long as the user stands on it: what he orders next is for the lit row.
    page.Grid().StayWithCurrent();
    held.erase(held.begin());
    for (int deal = 0; deal < 2; ++deal)
        page.SendMessage(WM_TRADE_NOTIFY, TradeDealsChanged);
    EXPECT_EQ(page.Grid().GetStockList(true), shares);
    EXPECT_EQ(page.Grid().GetCurrentStock(), shares[0]);
    page.GetUnit().OnKeyDown(VK_DOWN);
    page.SendMessage(WM_TIMER, GridRepaintTimer);
    EXPECT_EQ(page.Grid().GetStockList(true), IndexList { shares[1] });
    EXPECT_EQ(page.Grid().GetCurrentStock(), shares[1]);
    g_shell.tradeCache = {};
}

TEST(QuoteGrid, TheHostSortsByTheNumbersOfEachColumnThatIsLeftToIt)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect() && market.Connect(1));
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    struct Case
    {
        int category; // of the grid
        int hosts;    // the same in the host's numbers
    };
    std::vector<Case> lists;
    for (const int category : { CategoryAShares, CategoryFunds, CategoryBonds, CategoryIndexes })
        lists.push_back({ category, category });
    for (int i = 0; i < std::ssize(g_dsMarkets); ++i)
        lists.push_back({ CategoryExtended + i, FirstExtendedCategory + g_dsMarkets[static_cast<size_t>(i)].market });

    std::set<ColumnList> known; // many extended markets show the same
    for (const Case& list : lists) {
        page.GetUnit().SwitchCategory({ list.category, -1 });
        const ColumnList columns = grid.GetColumns();
        if (list.category >= CategoryExtended && !known.insert(columns).second)
            continue;
        for (const int column : columns) {
            if (column <= NameColumn || !CanHostSort(column))
                continue;
            const GridSort byColumn { column, true };
            page.GetUnit().SwitchCategory({ list.category, -1 }, &byColumn);
            const auto order = market.host.Market().Board()->Sorted(list.hosts, column, SortOrder::Descending, 5);
            const auto isAsTheHostHasIt = [&] {
                IndexList shown = grid.GetStockList(false);
                shown.resize(std::min(shown.size(), order->size())); // a list may end with instruments of another market
                return std::equal(shown.begin(), shown.end(), order->begin(),
                    [](int stock, const CInstrumentDay* day) { return g_stockTable->GetCodeRecord(stock)->code == day->Of().code; });
            };
            EXPECT_TRUE(market.robot.WaitUntil(isAsTheHostHasIt)) << list.hosts << " by " << column;
            std::vector<double> numbers = NumbersOf(grid, column);
            numbers.resize(std::min(numbers.size(), order->size()));
            const auto missing = std::ranges::find_if_not(numbers, HasValue);
            EXPECT_TRUE(std::is_sorted(std::make_reverse_iterator(missing), numbers.rend())) << list.hosts << " by " << column;
            EXPECT_TRUE(std::none_of(missing, numbers.end(), HasValue)) << list.hosts << " by " << column;
        }
    }
}

TEST(QuoteGrid, KeysMoveAndOpen)
{
    CLiveMarket market;
    CTestGrid page(market);
    page.SetFocus();
    CHqGrid& grid = page.Grid();
    const int rows = static_cast<int>(grid.GetStockList(false).size());
    ASSERT_GT(rows, 20);

    struct Case
    {
        int key;
        int modifiers;
        int first;
        int current;
    };
    const int last = grid.GetRowCount() - 1;
    for (const Case& one :
        { Case { VK_DOWN, 0, 0, 1 }, { VK_UP, 0, 0, 0 }, { VK_UP, 0, 0, rows - 1 }, { VK_DOWN, 0, 0, 0 }, { VK_NEXT, 0, rows, rows },
            { VK_PRIOR, 0, 0, 0 }, { VK_END, CRobot::Control, last - rows + 1, last }, { VK_HOME, CRobot::Control, 0, 0 } }) {
        market.robot.Key(one.key, one.modifiers);
        market.robot.Rest();
        EXPECT_EQ(grid.GetFirstRow(), one.first) << one.key;
        EXPECT_EQ(grid.GetCurrentStock(), grid.CopyRowOrder().at(static_cast<size_t>(one.current))) << one.key;
    }
    market.robot.Key(VK_RIGHT);
    market.robot.Rest();
    EXPECT_EQ(grid.GetFirstColumn(), 1);

    std::string opened;
    size_t listed = 0;
    g_pageServices.switchComView = [&](const CodeRecord* code, const BrowseList* list, bool) {
        opened = code->code, listed = list->codes.size();
    };
    market.robot.Key(VK_DOWN);
    market.robot.Key(VK_RETURN);
    market.robot.Rest();
    g_pageServices.switchComView = nullptr;
    EXPECT_EQ(opened, g_stockTable->GetCodeRecord(grid.CopyRowOrder()[1])->code);
    EXPECT_EQ(listed, grid.CopyRowOrder().size());
}

TEST(QuoteGrid, WithoutAHostTheGridSortsItself)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const auto titleOf = [&](int place) { return CPoint(grid.GetRect().left + 40 + place * 64, grid.GetRect().top + 12); };
    int rise = 2;
    while (grid.GetColumnId(grid.ColumnAtPoint(titleOf(rise))) != ChangeColumn)
        ++rise;
    for (const bool descending : { true, false }) {
        market.robot.Click(page, titleOf(rise));
        market.robot.Rest();
        EXPECT_EQ(grid.GetSort(), (GridSort { ChangeColumn, descending }));
        std::vector<double> rises;
        const GridSurroundings around;
        for (const int stock : grid.CopyRowOrder()) {
            GridRow row;
            row.Read(stock, around);
            rises.push_back(GetSortNumber(row, ChangeColumn));
        }
        const auto missing = std::find_if(rises.begin(), rises.end(), [](double value) { return !HasValue(value); });
        EXPECT_TRUE(std::none_of(missing, rises.end(), HasValue)) << "values behind missing ones";
        EXPECT_TRUE(descending ? std::is_sorted(rises.begin(), missing, std::greater<>()) : std::is_sorted(rises.begin(), missing));
    }
}

TEST(QuoteGrid, AMenuIsAboutTheRowThatItWasOpenedOn)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    WriteBlockCodes(FavoritesBlock, GetCategoryCodes(-1, CategorySzAShares, 80)); // more than a page
    page.SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(-2), -1);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 2); // by the day's rise
    market.robot.Rest();
    const int stock = grid.GetStockList(false).at(2);
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    std::string opened;
    g_pageServices.switchComView = [&](const CodeRecord* record, const BrowseList*, bool) { opened = record->code; };
    const int firstLine = grid.GetRect().top + 24 + 8;
    market.robot.Later([&] {
        ASSERT_TRUE(CMenu::IsTracking());
        SetLast(code, 1); // it falls from the top of the list to its end
        page.SendMessage(WM_QUOTES_REFRESHED);
        EXPECT_EQ(std::ranges::count(grid.GetStockList(false), stock), 0);
        market.robot.Key(VK_DOWN); // 打开
        market.robot.Key(VK_RETURN);
    });
    market.robot.Click(page, { 100, firstLine + 2 * 23 }, VK_RBUTTON);
    EXPECT_TRUE(market.robot.WaitUntil([&] { return !opened.empty(); }));
    g_pageServices.switchComView = nullptr;
    EXPECT_EQ(opened, code->code);

    // The same below the window of typed keys: 21 buys what was chosen before it opened.
    const int next = grid.GetStockList(false).at(3);
    grid.SelectStock(next);
    market.frame.EnableWindow(false);
    SetLast(g_stockTable->GetCodeRecord(next), 1);
    page.SendMessage(WM_QUOTES_REFRESHED);
    market.frame.EnableWindow(true);
    EXPECT_EQ(grid.GetCurrentStock(), next);

    // And without a window: no other share is chosen when it leaves the page.
    const int third = grid.GetStockList(false).at(3);
    grid.SelectStock(third);
    SetLast(g_stockTable->GetCodeRecord(third), 1);
    page.SendMessage(WM_QUOTES_REFRESHED);
    EXPECT_EQ(std::ranges::count(grid.GetStockList(false), third), 0);
    EXPECT_EQ(grid.GetCurrentStock(), third);
    grid.OnKeyDown(VK_DOWN); // goes on from where it stood
    EXPECT_EQ(grid.GetCurrentStock(), grid.GetStockList(false).at(4));
}

TEST(QuoteGrid, RepliesOfAnOtherPlaceOrWithWildCountsLeaveTheOrder)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    HostBehaviour late;
    late.delayMilliseconds = 300;
    market.host.SetBehaviour(late);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    page.SendMessage(WM_PAINT);                                // asks
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 3); // and is asked for the reverse before the answer is there
    const auto isRising = [&] {
        const std::vector<double> rises = NumbersOf(grid, ChangeColumn);
        return rises.size() > 10 && std::is_sorted(rises.begin(), rises.end());
    };
    EXPECT_TRUE(market.robot.WaitUntil(isRising));

    const size_t count = grid.CopyRowOrder().size();
    HostBehaviour wild;
    wild.wildCountType = wire::TypeSortedPage2;
    market.host.SetBehaviour(wild);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 2);
    market.robot.WaitUntil([&] { return false; }, 400);
    IndexList rows = grid.CopyRowOrder();
    EXPECT_EQ(rows.size(), count);
    std::sort(rows.begin(), rows.end());
    EXPECT_EQ(std::adjacent_find(rows.begin(), rows.end()), rows.end());
}

TEST(QuoteGrid, StatisticsBeginWithTheFirstValue)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    page.SendMessage(WM_COMMAND, int { CommandFirstStatistics } + DeviationRow);
    market.robot.Rest();
    const std::vector<ColumnStatistics> all = grid.CalcStatistics();
    const GridSurroundings around;
    for (size_t place = 2; place < all.size(); ++place) {
        const int column = grid.GetColumnId(static_cast<int>(place));
        if (column != 10 && column != 6) // amounts lie above any fixed start
            continue;
        double sum = 0, lowest = 1e30, highest = 0;
        for (const int stock : grid.CopyRowOrder()) {
            GridRow row;
            row.Read(stock, around);
            const double number = GetCellNumber(row, column);
            if (!HasValue(number))
                continue;
            sum += number, lowest = std::min(lowest, number), highest = std::max(highest, number);
        }
        EXPECT_EQ(all[place].Get(LowestRow), lowest) << column;
        EXPECT_EQ(all[place].Get(HighestRow), highest) << column;
        EXPECT_NEAR(all[place].Get(SumRow), sum, sum * 1e-9) << column;
        EXPECT_GT(all[place].Get(DeviationRow), 0) << column;
    }

    ColumnStatistics below;
    for (const double value : { 1.0, 2.0, 3.0 })
        below.Add(value - 200000, 1);
    EXPECT_EQ(below.Get(HighestRow), -199997);
    below.average = -199998;
    for (const double value : { 1.0, 2.0, 3.0 })
        below.AddDeviation(value - 200000);
    EXPECT_NEAR(below.Get(DeviationRow), 0.816, 0.001);
}

TEST(QuoteGrid, AnAverageCountsOnlyWhatWasTraded)
{
    constexpr int averagePrice = 16;
    CLiveMarket market({ 2400, 800 }); // so that its column shows
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const IndexList rows = grid.CopyRowOrder();
    for (const int stock : rows) {
        CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        code->floatShares = 0; // as futures have none
        SetLast(code, stock == rows.front() ? 0 : 100);
    }
    page.SendMessage(WM_COMMAND, int { CommandFirstStatistics } + AverageRow);
    market.robot.Rest();
    const auto place = std::ranges::find(grid.GetColumns(), averagePrice) - grid.GetColumns().begin();
    for (const int weight : { 0, 1 }) { // each once, by the value of its floating shares
        g_settings.statisticsWeight = weight;
        EXPECT_NEAR(grid.CalcStatistics().at(static_cast<size_t>(place)).Get(AverageRow), 100, 0.001) << weight;
    }
    g_settings.statisticsWeight = 0;
}

TEST(QuoteGrid, AnAverageLeavesOutWhatHasNoValue)
{
    constexpr int askColumn = 8;
    CLiveMarket market({ 2400, 800 });
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const IndexList rows = grid.CopyRowOrder();
    for (const int stock : rows) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        QuoteRecord quote { .prevClose = 10, .last = 11 };
        quote.ask[0] = stock == rows.front() ? 0 : 11; // nobody sells at the upper limit
        g_stockTable->SetQuote(code->market, code->index, &quote);
    }
    page.SendMessage(WM_COMMAND, int { CommandFirstStatistics } + AverageRow);
    const auto place = std::ranges::find(grid.GetColumns(), askColumn) - grid.GetColumns().begin();
    EXPECT_NEAR(grid.CalcStatistics().at(static_cast<size_t>(place)).Get(AverageRow), 11, 0.001);
}

// What the program asks and tells is answered by the test.
struct Questions
{
    explicit Questions(int answer = IDOK)
    {
        g_shell.messageBox = [this, answer](HWND, std::string_view text, std::uint32_t, std::string_view) {
            asked += std::string(text) + "|";
            return answer;
        };
    }
    ~Questions() { g_shell.messageBox = nullptr; }
    bool Heard(std::string_view text) const { return text::Find(asked, text) != std::string::npos; }
    std::string asked;
};

TEST(QuoteGrid, AnExportHoldsAllRowsAndAFailureIsNoSuccess)
{
    CLiveMarket market;
    CTestGrid page(market);
    std::string path = market.UserFile("报表.txt");
    g_pageServices.askExport = [&](CWnd*, std::string_view, ExportChoice& choice, bool) {
        choice = { ExportChoice::Sheet, path, true };
        return true;
    };
    Questions questions(IDCANCEL);
    page.SendMessage(WM_COMMAND, CommandExport);
    EXPECT_TRUE(questions.Heard("导出成功"));
    EXPECT_TRUE(questions.Heard("最后收到的行情")) << "without a link";
    const std::string written = files::Read(path).value_or("");
    EXPECT_EQ(static_cast<size_t>(std::count(written.begin(), written.end(), '\n')), page.Grid().CopyRowOrder().size() + 1);
    const std::string code = g_stockTable->GetCodeRecord(page.Grid().CopyRowOrder().back())->code;
    EXPECT_NE(text::Find(written, "=\"" + code + "\"\t"), std::string::npos);

    // Also the rows that the host has not ordered yet are written in the order of the sort.
    const CodeRecord* last = g_stockTable->GetCodeRecord(page.Grid().CopyRowOrder().back());
    constexpr int byRise = FunctionFirstSort + 2;
    page.SendMessage(WM_PAGE_FUNCTION, byRise);
    const QuoteRecord soaring { .prevClose = 10, .last = 20 };
    g_stockTable->SetQuote(last->market, last->index, &soaring);
    page.SendMessage(WM_COMMAND, CommandExport);
    EXPECT_TRUE(text::Split(files::Read(path).value_or(""), '\n').at(1).starts_with("=\"" + code));

    questions.asked.clear();
    path = market.UserFile("报表.txt\\unter.txt"); // a file is no folder
    page.SendMessage(WM_COMMAND, CommandExport);
    EXPECT_TRUE(questions.Heard("文件创建错误"));
    EXPECT_FALSE(questions.Heard("导出成功"));
    g_pageServices.askExport = nullptr;
}

// At first the page shows old rows. An hour later other shares stand there, and an order is for the one that the user has read.
TEST(QuoteGrid, OnATurnedPageTheMarkStaysOnItsRowUntilTheHostAnswersAndThenWithItsInstrument)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    WriteBlockCodes(FavoritesBlock, GetCategoryCodes(-1, CategorySzAShares, 100));
    const HostTime now = market.host.Clock().Now();
    constexpr GridSort byRise { ChangeColumn, true };
    for (const int category : { CategoryAShares, CategoryFavorites }) { // sorted by the host, and here
        CTestGrid page(market);
        CHqGrid& grid = page.Grid();
        page.GetUnit().SwitchCategory({ category, -1 }, &byRise);
        page.SetFocus();
        market.robot.Rest();
        ASSERT_TRUE(market.robot.WaitUntil([&] { return page.IsAnswered(); })); // else these quotes sort the next page, too
        const auto stockInRow = [&] { return grid.GetStockList(false).at(1); };
        const int guessed = grid.CopyRowOrder()[grid.GetStockList(false).size() + 1];
        market.robot.Key(VK_DOWN);
        market.robot.Key(VK_NEXT);
        ASSERT_TRUE(market.robot.WaitUntil([&] { return grid.GetCurrentStock() != guessed && page.IsAnswered(); })) << category;
        const int share = grid.GetCurrentStock();
        EXPECT_EQ(share, stockInRow());

        constexpr int hour = 3600;
        market.host.Clock().Set(now.date, now.second + hour, 0);
        grid.Redraw();
        EXPECT_TRUE(market.robot.WaitUntil([&] { return stockInRow() != share; }));
        EXPECT_EQ(grid.GetCurrentStock(), share);

        // Nobody has chosen that share: who comes back from another one finds the page that he has left.
        const int first = grid.GetFirstRow();
        page.GoOnFrom(-1, {});
        EXPECT_EQ(grid.GetFirstRow(), first) << category;
        EXPECT_TRUE(grid.IsCurrentInSight()) << category;
        market.host.Clock().Set(now.date, now.second, 0);
    }
}

static bool ShowRiseRanking(CLiveMarket& market, CTestGrid& page)
{
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    market.robot.Rest();
    return market.robot.WaitUntil([&] { return page.IsAnswered(); });
}

// Else 21 behind Alt+Z is for another share.
TEST(QuoteGrid, WhoActsOnAShareBeforeItsPageIsAnsweredStaysWithIt)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    ASSERT_TRUE(ShowRiseRanking(market, page));
    page.SetFocus();
    const struct
    {
        const char* what;
        std::function<void()> act;
    } cases[] = {
        { "Alt+Z", [&] { page.OnCmdMsg(CommandAddToFavorites, 0, nullptr); } },
        { "21", [&] { page.OnCmdMsg(CommandLightningBuyAtAsk, 0, nullptr); } },
        { "the 2 of 21", [&] { market.robot.Type("2"); } },
    };
    for (const auto& [what, act] : cases) {
        ASSERT_TRUE(market.robot.WaitUntil([&] { return page.IsAnswered(); }));
        grid.OnKeyDown(VK_NEXT);
        const int share = grid.GetCurrentStock();
        act();
        EXPECT_TRUE(market.robot.WaitUntil([&] { return grid.GetStockList(false).front() != share; })) << what;
        EXPECT_EQ(grid.GetCurrentStock(), share) << what;
    }
}

// Of the rows out of sight the list doesn't know the host's order, and the charts knew it some time ago.
TEST(QuoteGrid, WhoComesBackToASortedListFindsHisInstrumentWhereverItStandsByNow)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const auto isSorted = [&] {
        const std::vector<double> rises = NumbersOf(grid, ChangeColumn);
        return rises.size() > 20 && HasValue(rises.front()) && std::is_sorted(rises.rbegin(), rises.rend());
    };
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstRiseRanking + CategoryAShares);
    ASSERT_TRUE(market.robot.WaitUntil(isSorted));
    const auto orderOfHost = [&] {
        IndexList rows;
        for (const CInstrumentDay* day : *market.host.Market().Board()->Sorted(CategoryAShares, ChangeColumn, SortOrder::Descending, 5))
            rows.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(day->Of().code, day->Of().market)));
        return rows;
    };
    const auto placeOf = [](const IndexList& rows, int stock) { return std::ranges::find(rows, stock) - rows.begin(); };
    GridRowList stepped = page.GetSteppingRows();
    stepped.rows = orderOfHost();
    constexpr int hour = 3600, far = 100; // rows
    const HostTime now = market.host.Clock().Now();
    market.host.Clock().Set(now.date, now.second + hour, 0);
    const auto moved = std::ranges::find_if(stepped.rows,
        [&, later = orderOfHost()](int stock) { return std::abs(placeOf(later, stock) - placeOf(stepped.rows, stock)) > far; });
    ASSERT_NE(moved, stepped.rows.end());
    const int stock = *moved;

    EXPECT_FALSE(page.GetUnit().IsStockChosen()) << "another one may come to the top";
    page.GoOnFrom(stock, stepped);
    for (const int second : { now.second + hour, now.second }) {
        market.host.Clock().Set(now.date, second, 0);
        page.GoOnFrom(-1, {});
        grid.Redraw();
        market.robot.Rest();
        EXPECT_EQ(grid.GetCurrentStock(), stock);
        EXPECT_EQ(grid.GetFirstRow() + placeOf(grid.GetStockList(false), stock), placeOf(orderOfHost(), stock));
    }

    // A chart asks for the neighbours of one that was typed there.
    GridRowList list = page.GetSteppingRows();
    const IndexList order = orderOfHost();
    list.firstRow = static_cast<int>(placeOf(list.rows, order.back()));
    ASSERT_TRUE(page.SendMessage(WM_FETCH_BROWSE_LIST, reinterpret_cast<WPARAM>(&list), 1));
    EXPECT_TRUE(std::equal(order.end() - far / 2, order.end(), list.rows.end() - far / 2));

    // From a chart that wasn't opened here, the list leads to the instrument in the order of codes.
    const int other = stepped.rows.back();
    page.SendMessage(WM_FORWARD_TO_GRID, static_cast<WPARAM>(other));
    market.robot.Rest();
    EXPECT_EQ(std::ranges::count(grid.GetStockList(false), other), 1);
    EXPECT_FALSE(grid.IsSorted());
}

TEST(QuoteGrid, TheWayBackToASortedListIsNotHeldUpByASilentHost)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    ASSERT_TRUE(ShowRiseRanking(market, page)); // a late reply would say that the host is quick
    HostBehaviour silent;
    silent.silentTypes = { wire::TypeSortedPage, wire::TypeSortedPage2 };
    market.host.SetBehaviour(silent);
    page.Grid().Redraw();
    market.robot.Rest();
    constexpr int seconds = 11;
    g_quoteConnections[0]->SetIdleTicks(seconds);

    const int stock = page.CopyRowStocks().back();
    const std::uint64_t begun = GetTickCount();
    page.GoOnFrom(stock, page.GetSteppingRows());
    constexpr std::uint64_t noticed = 2000; // as long as it waits for one that answers
    EXPECT_LT(GetTickCount() - begun, noticed);
    EXPECT_EQ(page.GetCurrentStock(), stock);
}

// The host answers, but its replies come too late to look for the instrument, which stands elsewhere by now. Else the next order is for
// whatever has come to its row.
TEST(QuoteGrid, WhoComesBackToASortedListOfASlowHostStaysWithHisInstrument)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    ASSERT_TRUE(ShowRiseRanking(market, page)); // a late reply would say that the host is quick
    market.host.SetBehaviour({ .delayMilliseconds = 1100 });
    constexpr int seconds = 11;
    g_quoteConnections[0]->SetIdleTicks(seconds);
    const int stock = page.CopyRowStocks().back();
    page.GoOnFrom(stock, page.GetSteppingRows());
    const int first = grid.GetFirstRow();
    EXPECT_GT(first, 0);
    EXPECT_TRUE(market.robot.WaitUntil([&] { return !std::ranges::count(grid.GetStockList(false), stock); }));
    EXPECT_EQ(grid.GetFirstRow(), first) << "the list jumps no more";
    EXPECT_EQ(page.GetCurrentStock(), stock);
}

// Alarms ask it again and again, so that its link is hardly ever free when the page's turn comes.
static bool GoesOnBetweenRequestsOfOthers(CLiveMarket& market, CTestGrid& page, std::array<int, 2> requestTypes)
{
    if (!market.robot.WaitUntil([&] { return page.IsAnswered(); }))
        return false;
    market.robot.Rest();
    page.KillTimer(GridRefreshTimer); // its next turn
    const auto countPages = [&] { return market.host.RequestCount(requestTypes[0]) + market.host.RequestCount(requestTypes[1]); };
    const int before = countPages();
    market.host.SetBehaviour({ .delayMilliseconds = 300 });
    constexpr int othersTag = 100;
    const bool isBusy = Ask({ .tag = othersTag })->RequestFileInfo("x") != 0;
    page.GetUnit().RequestQuotes();
    return isBusy && market.robot.WaitUntil([&] { return countPages() > before; });
}

TEST(QuoteGrid, TheRowsOfASlowHostGoOnBetweenTwoRequestsOfOthers)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    ASSERT_TRUE(ShowRiseRanking(market, page));
    EXPECT_TRUE(GoesOnBetweenRequestsOfOthers(market, page, { wire::TypeSortedPage, wire::TypeSortedPage2 }));
}

TEST(QuoteGrid, OfAListWithTwoHostsTheBusyOneIsAskedAgain)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect() && market.Connect(1));
    WriteBlockCodes(FavoritesBlock, IndexList { GetCategoryCodes(-1, CategoryAShares).front(), FirstExtendedIndex });
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryFavorites, -1 });
    EXPECT_TRUE(GoesOnBetweenRequestsOfOthers(market, page, { wire::TypeQuoteList, wire::TypeQuoteList2 }));
}

TEST(QuoteGrid, EnterOpensNoInstrumentThatDoesntShow)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    std::string opened;
    g_pageServices.switchComView = [&](const CodeRecord* code, const BrowseList*, bool) { opened = code->code; };
    page.SetFocus();
    market.robot.Key(VK_DOWN);
    grid.SetFirstRow(grid.GetLastFirstRow());
    market.robot.Key(VK_RETURN);
    EXPECT_EQ(opened, "");
    EXPECT_TRUE(grid.IsCurrentInSight());
    market.robot.Key(VK_RETURN);
    EXPECT_EQ(opened, g_stockTable->GetCodeRecord(grid.GetCurrentStock())->code);
    g_pageServices.switchComView = nullptr;
}

TEST(QuoteGrid, AListThatIsShorterThanTheOneBeforeFillsThePage)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const size_t rows = grid.GetStockList(false).size();
    const auto turnPages = [&](int count) {
        for (int i = 0; i < count; ++i)
            market.robot.Key(VK_NEXT);
        market.robot.Rest();
    };
    page.SetFocus();
    turnPages(2);
    WriteBlockCodes(FavoritesBlock, GetCategoryCodes(-1, CategorySzAShares, rows + 19));
    page.ShowCategory(CategoryFavorites, -1);
    market.robot.Rest();
    EXPECT_EQ(grid.GetStockList(false), GetCategoryCodes(-1, CategorySzAShares, rows)) << "another list begins at its top";

    // All rows of the second page are removed.
    turnPages(1);
    ASSERT_EQ(grid.GetStockList(false).size(), 19u);
    const auto row = [&](int position) { return CPoint(100, grid.GetRect().top + 24 + 23 * position + 8); };
    market.robot.Click(page, row(0));
    market.robot.Click(page, row(18), VK_LBUTTON, CRobot::Shift);
    Questions agreed;
    market.robot.Key(VK_DELETE);
    market.robot.Rest();
    EXPECT_EQ(grid.GetStockList(false), GetCategoryCodes(-1, CategorySzAShares, rows));
}

TEST(QuoteGrid, AnExportHoldsTheQuotesOfOneMomentOrNone)
{
    CLiveMarket market;
    CTestGrid page(market);
    const std::string path = market.UserFile("quotes.txt");
    g_pageServices.askExport = [&path](CWnd*, std::string_view, ExportChoice& choice, bool) {
        choice = { ExportChoice::Text, path, true };
        return true;
    };
    const Questions questions(IDCANCEL);
    float last = 0;
    bool isStopped = false;
    g_shell.sendToFrame = [&](std::uint32_t message, WPARAM, LPARAM) -> LRESULT {
        for (const int stock : message == WM_REFRESH_STATISTICS ? *g_refreshList : IndexList())
            SetLast(g_stockTable->GetCodeRecord(stock), last);
        return isStopped;
    };
    g_bHqConnected = 1;
    for (const float price : { 101.f, 102.f }) { // the second one a moment later
        last = price;
        page.SendMessage(WM_COMMAND, CommandExport);
        const std::string written = files::Read(path).value_or("");
        const auto lines = text::Split(written, '\n');
        const std::string shown = FormatDecimals(price, 2);
        EXPECT_EQ(std::ranges::count_if(lines, [&](std::string_view line) { return text::Find(line, shown) != std::string::npos; }),
            page.Grid().GetRowCount());
    }
    EXPECT_FALSE(questions.Heard("最后收到的行情"));
    isStopped = true;
    files::Delete(path);
    page.SendMessage(WM_COMMAND, CommandExport);
    EXPECT_FALSE(files::Read(path));
    g_bHqConnected = 0;
    g_shell.sendToFrame = nullptr;
    g_pageServices.askExport = nullptr;
}

TEST(QuoteGrid, AnExportHoldsTheColumnsThatShow)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    grid.SetFirstColumn(4);
    market.robot.Rest();
    const std::string written = grid.MakeExportText(false, false);
    ASSERT_LT(grid.GetShownColumnCount(), grid.GetColumnCount());
    for (const std::string_view line : text::Split(text::Trim(written, "\r\n"), '\n'))
        EXPECT_EQ(std::ranges::count(line, '\t'), grid.GetShownColumnCount()) << line;
}

// A host gives the names. In a spreadsheet they could ask the web for a page, with what stands in other cells.
TEST(QuoteGrid, InASheetOnlyAFigureBeginsWithASign)
{
    const struct
    {
        const char* name;
        const char* inSheet;
    } cases[] = {
        { "平安银行", "平安银行" }, { "=B4&B5", "=\"=B4&B5\"" }, { "+A1", "=\"+A1\"" }, { "-1+A1", "=\"-1+A1\"" }, { "@A1", "=\"@A1\"" },
        { "=\"a\"", "=\"=\"\"a\"\"\"" }, { "\"=A1\"", "=\"\"\"=A1\"\"\"" }, { "\r=A1", "=\"=A1\"" }, { "a\t=A1", "a =A1" },
    };
    CLiveMarket market;
    CTestGrid page(market);
    CodeRecord* share = g_stockTable->GetCodeRecord(page.Grid().CopyRowOrder().front());
    SetLast(share, 95);
    for (const auto& [name, inSheet] : cases) {
        text::SetField(share->name, name);
        const std::string start = text::Format("=\"%s\"\t%s\t-5.00\t95.00\t-5.00\t", share->code, inSheet);
        EXPECT_NE(text::Find(page.Grid().MakeExportText(true, false), "\r\n" + start), std::string::npos) << name;
    }
}

TEST(QuoteGrid, MarkedRowsGoIntoBlocksAndOut)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const auto row = [&](int position) { return CPoint(100, grid.GetRect().top + 24 + 23 * position + 8); };
    market.robot.Click(page, row(1));
    market.robot.Click(page, row(3), VK_LBUTTON, CRobot::Shift);
    market.robot.Click(page, row(2), VK_LBUTTON, CRobot::Control); // no longer
    for (int click = 0; click < 2; ++click)                        // marked, and as the current row no longer
        market.robot.Click(page, row(5) + CPoint(40 * click, 0), VK_LBUTTON, CRobot::Control);
    market.robot.Rest();
    const IndexList marked = grid.GetMarks();
    EXPECT_EQ(marked, (IndexList { grid.CopyRowOrder()[1], grid.CopyRowOrder()[3] }));
    WriteBlockCodes(FavoritesBlock, {});
    page.SendMessage(WM_COMMAND, CommandAddToFavorites);
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), marked);
    market.robot.Click(page, row(2), VK_LBUTTON, CRobot::Control);
    EXPECT_EQ(grid.GetMarks().size(), 3u);
    market.robot.Key(VK_NEXT);
    EXPECT_TRUE(grid.GetMarks().empty()) << "they would be deleted out of sight";
    market.robot.Key(VK_PRIOR);
    EXPECT_EQ(grid.GetMarks().size(), 3u);
    EXPECT_EQ(grid.GetCurrentStock(), grid.GetMarks().back()) << "an order would be for another one";
    market.robot.Click(page, row(4));
    EXPECT_TRUE(grid.GetMarks().empty());

    page.SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(-2), -1);
    market.robot.Rest();
    ASSERT_EQ(grid.CopyRowOrder(), marked);
    market.robot.Key(VK_DOWN, CRobot::Shift); // the rows change places
    market.robot.Rest();
    EXPECT_EQ(grid.CopyRowOrder(), (IndexList { marked[1], marked[0] }));
    {
        Questions refused(IDCANCEL);
        page.SendMessage(WM_COMMAND, CommandRemoveFromShownBlock);
        EXPECT_EQ(grid.CopyRowOrder().size(), 2u);
    }
    Questions agreed;
    page.SendMessage(WM_COMMAND, CommandRemoveFromShownBlock);
    page.SendMessage(WM_COMMAND, CommandRemoveFromShownBlock);
    EXPECT_EQ(grid.CopyRowOrder().size(), 0u);
    market.robot.Key(VK_NEXT); // an empty list takes all keys
    market.robot.Key(VK_RETURN);
    market.robot.Rest();
}

// Whatever moves the rows or the page: orders are for the row with the cursor, Del for the marked ones.
TEST(QuoteGrid, MarkedRowsLeaveTheCursorWhereItIs)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    CRobot& robot = market.robot;
    const int room = static_cast<int>(grid.GetStockList(false).size());
    const int last = 2 * room - 1;
    const IndexList members = GetCategoryCodes(-1, CategorySzAShares, 2 * static_cast<size_t>(room));
    const auto member = [&](int row) { return members[static_cast<size_t>(row)]; };
    for (int row = 0; row <= last; ++row)
        SetLast(g_stockTable->GetCodeRecord(member(row)), static_cast<float>(200 - row));
    g_shell.strategyStocks = [&](int) { return members; };
    const auto click = [&](int row, CRobot::Modifiers held = CRobot::Plain) {
        robot.Click(page, CPoint(100, grid.GetRect().top + 24 + 23 * row + 8), VK_LBUTTON, held);
    };
    const auto sortByPrice = [&] {
        constexpr int price = 6;
        int width = 0;
        const auto place = std::ranges::find(grid.GetColumns(), price) - grid.GetColumns().begin();
        robot.Click(page, { grid.GetRect().left + grid.GetColumnX(static_cast<int>(place), width) + 20, grid.GetRect().top + 12 });
    };
    const auto markOnNextPage = [&] {
        grid.SetFirstRow(room);
        click(0, CRobot::Control);
    };
    const auto leave = [&] { page.OnActivateView(false, nullptr, &page); };
    const auto chooseInStrip = [&] {
        page.ShowCategory(CategoryStrategy, -1);
        robot.Rest(); // the choices have their places once they show
        click(2);
        click(4, CRobot::Control);
        ASSERT_EQ(grid.GetMarks().size(), 2u);
        robot.Click(page, grid.GetRect().TopLeft() + CPoint(185, 10));
    };
    const auto loseThree = [&] {
        WriteBlockCodes(FavoritesBlock, IndexList { member(0), member(1), member(2), member(4) });
        page.SendMessage(WM_REFRESH_VIEWS);
    };
    const auto fallOutOfSight = [&] {
        sortByPrice();
        click(2, CRobot::Control);
        for (const int row : { 1, 2, 3 })
            SetLast(g_stockTable->GetCodeRecord(member(row)), 1);
        page.SendMessage(WM_QUOTES_REFRESHED);
    };
    const struct
    {
        const char* what;
        std::function<void()> act;
        std::vector<int> chosen;
        int current;
    } cases[] = {
        { "marked", [] {}, { 1, 3 }, 3 },
        { "a title is clicked", sortByPrice, { 1, 3 }, 0 },
        { "again: they go to the end", [&] { sortByPrice(), sortByPrice(); }, { last }, last },
        { "sorted by a command", [&] { page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 2); }, { 1, 3 }, 0 },
        { "sorted, then an arrow", [&] { sortByPrice(), robot.Key(VK_DOWN); }, { 1, 3 }, 1 },
        { "an arrow, then sorted", [&] { robot.Key(VK_DOWN), sortByPrice(); }, { 1, 3 }, 0 },
        { "an arrow to a marked one", [&] { click(2, CRobot::Control), robot.Key(VK_DOWN); }, { 1, 3, 2 }, 3 },
        { "to the end", [&] { robot.Key(VK_END, CRobot::Control); }, { last }, last },
        { "a page on", [&] { robot.Key(VK_NEXT); }, { room + 3 }, room + 3 },
        { "and back", [&] { robot.Key(VK_NEXT), robot.Key(VK_PRIOR); }, { 1, 3 }, 3 },
        { "one more on the next page", markOnNextPage, { 1, 3, room }, room },
        { "which is scrolled away", [&] { markOnNextPage(), grid.SetFirstRow(0); }, { 1, 3, room }, room },
        { "a mark is taken away", [&] { click(3, CRobot::Control); }, { 1 }, 3 },
        { "another page opens", leave, { 1, 3 }, 3 },
        { "it had stepped on", [&] { leave(), page.GoOnFrom(member(5), {}); }, { 1, 3 }, 5 },
        { "back by Enter", [&] { leave(), page.SendMessage(WM_FORWARD_TO_GRID, static_cast<WPARAM>(member(1))); }, { 1, 3 }, 1 },
        { "a click", [&] { click(5); }, { 5 }, 5 },
        { "the block is opened for one", [&] { page.SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(-2), member(5)); }, { 5 }, 5 },
        { "another list", [&] { page.ShowCategory(CategorySzAShares, -1); }, { 0 }, 0 },
        { "another choice above it", chooseInStrip, { 0 }, 0 },
        { "one leaves the block", loseThree, { 1 }, 4 },
        { "all fall to the end", fallOutOfSight, { 1, 3, 2 }, 2 },
    };
    for (const auto& [what, act, chosen, current] : cases) {
        WriteBlockCodes(FavoritesBlock, members);
        page.ShowCategory(CategorySzAShares, -1);
        page.ShowCategory(CategoryFavorites, -1);
        page.SetFocus();
        click(1);
        click(3, CRobot::Control);
        act();
        robot.Rest();
        IndexList expected;
        std::ranges::transform(chosen, std::back_inserter(expected), member);
        EXPECT_EQ(grid.GetChosenStocks(), expected) << what;
        EXPECT_EQ(grid.GetCurrentStock(), member(current)) << what;
    }
    g_shell.strategyStocks = nullptr;
}

TEST(QuoteGrid, ChartsHearWhichStrategiesTheUserHasChosen)
{
    CLiveMarket market;
    CTestGrid page(market);
    CUnitPage charts;
    const UnitCreateBlock block { .Host = &charts, .UnitTable = &charts.Units, .Type = FXT_UNIT };
    charts.SetUnit(0, std::make_unique<CHeardUnit>(&block));
    g_viewList.AddView("", &charts);
    page.ShowCategory(CategoryStrategy, -1);
    market.robot.Rest();
    market.robot.Click(page, page.Grid().GetRect().TopLeft() + CPoint(185, 10));
    market.robot.Rest();
    EXPECT_EQ(dynamic_cast<CHeardUnit&>(*charts.GetUnit(0)).Count(WM_UNIT_MARKSCHANGED), 1);
    g_viewList.RemoveView(&charts);
}

TEST(QuoteGrid, TheNextRowIsMarkedWhenOneLeavesASortedBlock)
{
    constexpr int price = 6;
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const IndexList members = GetCategoryCodes(-1, CategorySzAShares, 5);
    for (int i = 0; i < 5; ++i)
        SetLast(g_stockTable->GetCodeRecord(members[static_cast<size_t>(i)]),
            std::array { 30.f, 50.f, 10.f, 40.f, 20.f }[static_cast<size_t>(i)]);
    WriteBlockCodes(FavoritesBlock, members);
    const GridSort byPrice { price, false };
    page.GetUnit().SwitchCategory({ CategoryFavorites, -1 }, &byPrice);
    const IndexList shown = grid.CopyRowOrder();
    ASSERT_EQ(shown, (IndexList { members[2], members[4], members[0], members[3], members[1] }));
    ASSERT_TRUE(grid.SelectStock(shown[2]));
    const Questions agreed;
    for (const int next : { shown[3], shown[4], shown[1] }) { // below the last one there is none
        page.SendMessage(WM_COMMAND, CommandRemoveFromShownBlock);
        EXPECT_EQ(grid.GetCurrentStock(), next);
    }
}

TEST(QuoteGrid, ColumnsAreChosenAndCannotAllBeDeleted)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    const ColumnList before = grid.GetColumns();
    Questions questions;
    // The menu of the first column that scrolls opens; the command then names another column.
    const auto chooseFor = [&](int command) {
        market.robot.Later([&] { market.robot.Key(VK_ESCAPE); });
        market.robot.Click(page, { grid.GetRect().left + 40 + 64 + 88 + 20, grid.GetRect().top + 12 }, VK_RBUTTON);
        market.robot.Rest();
        page.SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    };
    chooseFor(CommandFirstColumn + 6);
    EXPECT_EQ(grid.GetColumns()[2], 6);
    EXPECT_EQ(grid.GetColumns()[3], before[2]); // they have changed places
    const GridSort byIt { 6, true };
    grid.ApplyCategorySwitch(&byIt);
    chooseFor(CommandDeleteColumn);
    EXPECT_EQ(grid.GetColumns().size(), before.size() - 1);
    EXPECT_FALSE(grid.IsSorted()) << "by a column that is gone";
    EXPECT_EQ(grid.CopyRowOrder(), GetCategoryCodes(-1, CategoryAShares));

    ColumnList& list = GetGridColumnSettings().lists[GeneralColumns];
    list.resize(3);
    page.SendMessage(WM_GRID_COLUMNS_RESET);
    chooseFor(CommandDeleteColumn);
    EXPECT_EQ(grid.GetColumns().size(), 3u);
    EXPECT_TRUE(questions.Heard("此栏目不能删除"));
    list.resize(ColumnListMaximum, 7);
    page.SendMessage(WM_GRID_COLUMNS_RESET);
    chooseFor(CommandInsertColumn);
    EXPECT_TRUE(questions.Heard("超过最大栏目数"));
    const Questions yes(IDYES);
    chooseFor(CommandRestoreColumnOrder);
    EXPECT_EQ(grid.GetColumns(), before);
}

TEST(QuoteGrid, TheMenuOfColumnsThatStayDoesntEndWithALine)
{
    const CMenu menu = BuildColumnMenu({ .kind = FundsKind });
    ASSERT_NE(menu.GetMenuItemCount(), 0);
    EXPECT_FALSE(menu.GetItem(menu.GetMenuItemCount() - 1, MF_BYPOSITION)->flags & MF_SEPARATOR);
}

TEST(QuoteGrid, ColumnsHaveTheSameTitleInTheMenu)
{
    constexpr int indexFutures = 47, openInterest = 17;
    CLiveMarket market;
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(indexFutures), -1 });
    const CMenu menu = BuildColumnMenu({ .kind = FuturesKind });
    CMenu& columns = *menu.GetSubMenu(0);
    columns.UpdateItems(&page);
    EXPECT_EQ(columns.GetMenuString(CommandFirstColumn + openInterest, MF_BYCOMMAND), "持仓量");
}

TEST(QuoteGrid, InstrumentsMayVanishWithANewTable)
{
    CLiveMarket market;
    CTestGrid page(market);
    ASSERT_GT(page.Grid().GetRowCount(), 100);
    g_stockTable = std::make_unique<CStockTable>(); // nothing in it
    for (const int key : { VK_DOWN, VK_NEXT, VK_RETURN })
        market.robot.Key(key);
    page.RedrawWindow();
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 2);
    EXPECT_EQ(page.Grid().GetRowCount(), 0);
    page.SendMessage(WM_COMMAND, CommandRemoveFromShownBlock);
    ASSERT_TRUE(market.Load());
    page.SendMessage(WM_PAGE_RELOAD);
    EXPECT_GT(page.Grid().GetRowCount(), 100);
}

// A grid in one rectangle of a page of several units, with a single kind of list.
TEST(QuoteGrid, StatisticsOfAnExtendedMarketCoverAllRowsAndSumNoDates)
{
    constexpr int latestDate = 174;
    CLiveMarket market;
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(CommandOpenEndFunds - CommandFirstMarket), -1 });
    CHqGrid& grid = page.Grid();
    const QuoteRecord quote { .prevClose = 1, .last = 1 };
    const DsQuoteExtraRecord dated { .date = MadeMarketDate };
    for (const int stock : grid.GetStockList(true))
        g_stockTable->SetDsQuote(g_stockTable->GetCodeRecord(stock), &quote, nullptr, &dated);
    IndexList refreshed;
    g_shell.queueRefresh = [&](int, HWND, std::span<const std::int16_t> stocks, LPARAM, LPARAM) {
        refreshed.assign(stocks.begin(), stocks.end());
        return true;
    };
    page.SendMessage(WM_COMMAND, CommandFirstStatistics + SumRow);
    EXPECT_EQ(refreshed, grid.GetStockList(true));
    EXPECT_EQ(grid.GetColumnId(2), latestDate);
    EXPECT_EQ(grid.CalcStatistics()[2].count, 0);

    constexpr int hongKong = 31;
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(hongKong), -1 });
    g_shell.queueRefresh = nullptr;
    EXPECT_EQ(refreshed, grid.GetStockList(true)) << "the rows stay on for the next market";
}

// The page asks for the rows on the screen alone.
TEST(QuoteGrid, SumsAndAnOrderMadeHereGetQuotesOfTheWholeListAgainAndAgain)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    constexpr int untilEvening = 10 * 3600; // seconds
    IndexList asked;
    LPARAM question = 0;
    g_shell.queueRefresh = [&](int, HWND, std::span<const std::int16_t> stocks, LPARAM, LPARAM itsQuestion) {
        if (itsQuestion) { // else it comes with the switch, once
            asked.assign(stocks.begin(), stocks.end());
            question = itsQuestion;
        }
        return true;
    };
    const auto isAsked = [&] { // here, or by the page's own timer meanwhile
        page.GetUnit().RequestQuotes();
        return !asked.empty();
    };
    WriteBlockCodes(FavoritesBlock, GetCategoryCodes(-1, CategorySzAShares, 80)); // more than a page
    const std::pair<int, std::function<void()>> lists[] = {
        { CategoryFavorites, [&] { page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstSort + 2); } }, // by the day's rise
        { CategoryAShares, [&] { page.SendMessage(WM_PAGE_FUNCTION, 226); } },
        { CategoryAShares, [&] { page.SendMessage(WM_COMMAND, CommandFirstStatistics + SumRow); } },
    };
    for (const auto& [category, needAllRows] : lists) {
        page.GetUnit().SwitchCategory({ category, -1 });
        EXPECT_FALSE(isAsked()) << category;
        needAllRows();
        g_hostClockOffset[0] += untilEvening;
        EXPECT_FALSE(isAsked()) << category << ": the market has closed";
        g_hostClockOffset[0] -= untilEvening;
        for (const int round : { 1, 2 }) {
            ASSERT_TRUE(market.robot.WaitUntil(isAsked)) << category << " " << round;
            EXPECT_EQ(asked, GetCategoryCodes(-1, category)) << category;
            asked.clear();
            EXPECT_FALSE(isAsked()) << category << ": the last one is still under way";
            page.SendMessage(WM_QUOTES_REFRESHED, 0, question);
        }
    }
    g_shell.queueRefresh = nullptr;
}

// The statistics of the market are without them, and their figures came only once a chart had asked.
TEST(QuoteGrid, AListOfBondsAsksForTheirStatistics)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CTestGrid page(market);
    page.GetUnit().SwitchCategory({ CategoryBonds, -1 });
    std::map<int, std::set<std::int16_t>> asked;
    g_shell.queueRefresh = [&](int kind, HWND, std::span<const std::int16_t> stocks, LPARAM, LPARAM) {
        asked[kind].insert(stocks.begin(), stocks.end());
        return true;
    };
    for (const auto& [columns, kind] : { std::pair { CommandBookFlowColumns, RefreshFlowHeaders },
             { CommandDayFlowColumns, RefreshFlowRecords }, { CommandManyDaysFlowColumns, RefreshFlowRecords } }) {
        asked.clear();
        page.SendMessage(WM_COMMAND, columns);
        const IndexList bonds = page.Grid().GetStockList(true);
        ASSERT_FALSE(bonds.empty());
        EXPECT_TRUE(std::ranges::all_of(bonds, [&](std::int16_t bond) { return asked[kind].contains(bond); })) << columns;
    }
    g_shell.queueRefresh = nullptr;
}

TEST(QuoteGrid, ScrollingEndsWithAFullScreen)
{
    CLiveMarket market;
    CTestGrid page(market);
    CHqGrid& grid = page.Grid();
    grid.OnKeyDown(VK_END);
    EXPECT_GT(grid.GetShownColumnCount(), 8);
    EXPECT_EQ(grid.GetColumnId(grid.GetShownColumnCount() - 1), grid.GetColumns().back());

    const int rows = static_cast<int>(grid.GetStockList(false).size());
    grid.OnScroll(false, grid.GetRowCount() - 1);
    EXPECT_EQ(grid.GetFirstRow(), grid.GetRowCount() - rows);
    EXPECT_EQ(std::ssize(grid.GetStockList(false)), rows);

    constexpr int verticalBar = 192;
    auto* bar = dynamic_cast<CVrlnScrollBar*>(page.GetDlgItem(verticalBar));
    ASSERT_TRUE(bar);
    const int position = bar->GetPos();
    bar->SetPos(grid.GetRowCount(), false);
    EXPECT_EQ(bar->GetPos(), position) << "the bar is at its end, too";
}

TEST(QuoteGrid, StrengthAndVolumeRatioMoveInRowsThatStandStill)
{
    constexpr int strength = 45, volumeRatio = 35;
    CLiveMarket market;
    GetGridColumnSettings().lists[GeneralColumns] = { CodeColumn, NameColumn, strength, volumeRatio };
    CTestGrid page(market);
    CodeRecord* first = g_stockTable->GetCodeRecord(page.Grid().GetStockList(false).front());
    QuoteRecord quote { .prevClose = 100, .last = 101 };
    quote.volume = 240000;
    g_stockTable->SetQuote(first->market, first->index, &quote);
    page.Grid().Redraw();
    market.robot.Rest();
    const auto before = PictureOf(page);
    SetLast(g_stockTable->FindCodeRecord(first->market == Shenzhen ? "399001" : "999999", first->market), 150);
    page.Grid().RepaintChanged();
    const auto moved = PictureOf(page);
    EXPECT_TRUE(moved != before);
    first->minuteVolume = 50; // instead of a later minute
    page.Grid().RepaintChanged();
    EXPECT_TRUE(PictureOf(page) != moved);
    RestoreColumnOrder();
}

TEST(QuoteGrid, ShowsTheFlowsThatComeWhileTheQuoteStandsStill)
{
    CLiveMarket market;
    CTestGrid page(market);
    QuoteRecord quote { .prevClose = 100, .last = 101 };
    quote.volume = 240000;
    for (const int columns : { CommandDayFlowColumns, CommandBookFlowColumns }) {
        page.SendMessage(WM_COMMAND, static_cast<WPARAM>(columns));
        const CodeRecord* first = g_stockTable->GetCodeRecord(page.Grid().GetStockList(false).front());
        g_stockTable->SetQuote(first->market, first->index, &quote);
        page.Grid().Redraw();
        market.robot.Rest();
        const auto before = PictureOf(page);
        const FlowStatHeader orders { .buyPlaced = 300000, .sellPlaced = 300000 };
        FlowStatRecord flow { .factors = { 1e6F, 1e6F, 1e6F } };
        flow.counts[2][0][0] = 500;
        const bool isOfBook = columns == CommandBookFlowColumns;
        g_stockTable->SetFlowStats(first->market, first->index, isOfBook ? &orders : nullptr, isOfBook ? nullptr : &flow);
        page.Grid().RepaintChanged();
        EXPECT_TRUE(PictureOf(page) != before) << columns;
    }
}

TEST(QuoteGrid, TheTitleOfANarrowColumnStaysOffTheOneBeside)
{
    constexpr int change = 12, bid = 7;
    CLiveMarket market;
    GetGridColumnSettings().lists[GeneralColumns] = { CodeColumn, NameColumn, change, bid };
    CTestGrid page(market);
    const auto titleOfChange = [&] {
        page.Grid().Redraw();
        market.robot.Rest();
        CBitmap picture;
        page.CopyPicture(&picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        int width = 0;
        const CRect grid = page.Grid().GetRect();
        const int left = grid.left + page.Grid().GetColumnX(2, width);
        std::vector<COLORREF> pixels;
        for (CPoint at(left, grid.top); at.y < grid.bottom && page.Grid().StockAtPoint(at) < 0; ++at.y) {
            for (int x = left; x < left + width; ++x)
                pixels.push_back(dc.GetPixel(x, at.y));
        }
        return pixels;
    };
    const auto before = titleOfChange();
    GetGridColumnSettings().widths[bid] = 4;
    EXPECT_TRUE(titleOfChange() == before);
    RestoreColumnWidths();
    RestoreColumnOrder();
}

TEST(QuoteGrid, GoesOnShowingQuotesWhenABlockIsNew)
{
    CLiveMarket market;
    CTestGrid page(market);
    page.SendMessage(WM_GRID_RESETTABS);
    market.robot.Rest();
    const auto before = PictureOf(page);
    SetLast(g_stockTable->GetCodeRecord(page.Grid().GetStockList(false).front()), 101);
    page.Grid().RepaintChanged();
    EXPECT_TRUE(PictureOf(page) != before);
}

TEST(QuoteGrid, StandsAmongOtherUnits)
{
    CLiveMarket market;
    UnitCreateBlock block { .Host = &market.frame, .UnitId = 3, .Type = HQGRID_UNIT, .Style = HQGRID_ALL + 8, .HostOption = 1 };
    const std::unique_ptr<CUnit> unit = MakeUnit(block);
    ASSERT_TRUE(unit);
    const int share = GetCategoryCodes(-1, CategoryAShares).front();
    WriteBlockCodes(FavoritesBlock, std::vector<std::int16_t> { static_cast<std::int16_t>(share) });
    unit->ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(100, 50), MAKELPARAM(400, 300));
    EXPECT_EQ(unit->ProcessMsg(WM_UNIT_GETCODE, 0, 0), share);
    CBitmap before, after;
    market.frame.CopyPicture(&before);
    unit->ProcessMsg(WM_PAINT, 0, 0);
    market.frame.CopyPicture(&after);
    CDC was, is;
    was.CreateCompatibleDC(nullptr), is.CreateCompatibleDC(nullptr);
    was.SelectObject(&before), is.SelectObject(&after);
    EXPECT_NE(was.GetPixel(490, 52), is.GetPixel(490, 52)); // the ground of the titles
    for (const CPoint outside : { CPoint(99, 100), CPoint(501, 100), CPoint(150, 49) })
        EXPECT_EQ(was.GetPixel(outside.x, outside.y), is.GetPixel(outside.x, outside.y));
}

} // namespace
