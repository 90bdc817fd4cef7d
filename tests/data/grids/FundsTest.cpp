#include "data/grids/funds/FundHoldDlg.h"
#include "data/grids/funds/JJView.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

// Twelve funds hold 600000, the first of them 000001 too. The last one has no base record.
class CFundMarket : public CLiveMarket
{
public:
    static constexpr int FundCount = 12;

    CFundMarket()
    {
        g_state.isDebugMode = true; // nothing is downloaded
        g_funds = {};
        for (int i = 0; i < FundCount; ++i) {
            const float shares = 10000.0f * static_cast<float>(i + 1);
            FundHoldRecord holdings { .count = 1, .holdings = { { "600000", shares, shares * 10, 5000 } } };
            FundBaseRecord base { .kind = i == 3 ? FundBaseRecord::ClosedEnd : FundBaseRecord::OpenEnd, .size = 1e6 };
            text::SetField(holdings.code, text::Format("%06d", i + 1));
            text::SetField(base.code, holdings.code);
            text::SetField(base.name, text::Format("基金%d", i + 1));
            g_funds.holdings.push_back(holdings);
            g_funds.base.push_back(base);
        }
        g_funds.base.pop_back();
        g_funds.holdings[0].count = 2;
        g_funds.holdings[0].holdings[1] = { "000001", 20000, 250000, 0 };
        SetPrice("600000", Shanghai, 10.5f);
        SetPrice("000001", Shenzhen, 11);
    }
    ~CFundMarket()
    {
        g_state.isDebugMode = false;
        g_funds = {};
    }

    static void SetPrice(const char* code, int market, float last)
    {
        const QuoteRecord quote { .prevClose = 10, .last = last };
        g_stockTable->SetQuote(market, g_stockTable->FindCodeRecord(code, market)->index, &quote);
    }
};

std::string Join(const std::vector<std::string>& cells)
{
    std::string line;
    for (const std::string& cell : cells)
        line += cell + '|';
    return line;
}

TEST(FundPage, ListsFundsByKindAndSumsWhatTheyHold)
{
    CFundMarket market;
    CJJView page;
    page.CreateInFrame(&market.frame, nullptr, 1);
    page.MoveWindow(market.frame.GetClientRect());
    page.OnInitialUpdate();
    page.SetFocus();
    CFundPlatformGrid& grid = page.GetGrid();
    const auto textOf = [&](int column) { return grid.GetCell(grid.GetCurrentItem(), column).shown.text; };
    constexpr int topHolding = 10, topGain = 11;
    EXPECT_EQ(grid.GetRowCount(), 10);
    EXPECT_EQ(textOf(topHolding), g_stockTable->FindCodeRecord("000001", Shenzhen)->name);
    EXPECT_EQ(textOf(topGain), "2.00");
    for (const bool hasExtendedMarkets : { false, true }) {
        g_state.hasExtendedMarkets = hasExtendedMarkets;
        EXPECT_NE(page.GetCurrentStock(), g_stockTable->GetCodeIndex("000001", Shenzhen)) << "a share with the fund's code";
    }

    for (const int rows : { 1, 0, 2 }) {
        market.robot.Key(VK_TAB);
        market.robot.Rest();
        EXPECT_EQ(grid.GetRowCount(), rows);
    }
    EXPECT_EQ(Join({ textOf(0), textOf(2), textOf(3), textOf(4), textOf(6) }), "600000|12|78.00|72.00|819.00|");
    grid.SetPane(7);
    EXPECT_EQ(grid.GetPane(), CFundPlatformGrid::OpenEndPane);

    g_shell.messageBox = [](HWND, std::string_view, std::uint32_t, std::string_view) { return int { IDOK }; };
    page.SendMessage(WM_COMMAND, CommandAutoPage);
    g_shell.messageBox = nullptr;
    page.MoveWindow(0, 0, 1280, 160); // for a few rows
    const auto turn = [&] { return page.SendMessage(WM_TIMER, GridPageTimer), grid.GetFirstRow(); };
    EXPECT_NE(turn(), turn());
    market.robot.Click(page, CPoint(50, grid.GetCornerRect().bottom + 10));
    EXPECT_EQ(turn(), turn()) << "the chosen row would go along";
}

TEST(FundPage, TheSharesThatFundsHoldAreInTheOrderOfTheirCodes)
{
    constexpr int topHolding = 10;
    CFundMarket market;
    const IndexList shares = GetCategoryCodes(-1, CategorySzAShares, CFundMarket::FundCount);
    for (size_t fund = 0; fund < shares.size(); ++fund) {
        g_funds.holdings[fund].count = 1;
        text::SetField(g_funds.holdings[fund].holdings[0].code, g_stockTable->GetCodeRecord(shares[fund])->code);
    }
    CJJView page;
    page.CreateInFrame(&market.frame, nullptr, 1);
    page.MoveWindow(market.frame.GetClientRect());
    page.OnInitialUpdate();
    CFundPlatformGrid& grid = page.GetGrid();
    int width = 0;
    const int x = grid.GetColumnX(topHolding, width);
    const IndexList unsorted = grid.GetRows();
    for (const bool isDescending : { true, false }) {
        market.robot.Click(page, { x + width / 2, grid.GetCornerRect().bottom - 10 });
        EXPECT_EQ(grid.GetRows(), isDescending ? IndexList(unsorted.rbegin(), unsorted.rend()) : unsorted);
    }
}

TEST(FundPage, ShowsFreshFiguresWhenItIsOpenedAgain)
{
    constexpr int heavyHoldings = CFundPlatformGrid::HeavyHoldingsPane, marketValue = 6;
    CFundMarket market;
    CJJView page;
    page.CreateInFrame(&market.frame, nullptr, 1);
    page.OnInitialUpdate();
    page.GetGrid().SetPane(heavyHoldings);
    const auto valueOf = [&] { return page.GetGrid().GetCell(0, marketValue).shown.text; };
    EXPECT_EQ(valueOf(), "819.00");

    const ShellServices shell = g_shell;
    g_shell.isFrameShown = [] { return true; };
    g_shell.sendToFrame = [](std::uint32_t, WPARAM command, LPARAM) -> LRESULT {
        if (command == CommandRefreshQuotes)
            CFundMarket::SetPrice("600000", Shanghai, 11);
        return 0;
    };
    g_bHqConnected = 1;
    ResetRefreshStamps(); // as after some time
    page.SendMessage(WM_HOSTVIEW_OPEN);
    EXPECT_EQ(valueOf(), "858.00");
    g_bHqConnected = 0;
    g_shell = shell;
}

TEST(FundPage, HasFreshQuotesWhileItIsInFront)
{
    constexpr int topGain = 11;
    CFundMarket market;
    CJJView page;
    page.CreateInFrame(&market.frame, nullptr, 1);
    page.MoveWindow(market.frame.GetClientRect());
    page.OnInitialUpdate();
    CFundPlatformGrid& grid = page.GetGrid();
    grid.SortBy({ .column = topGain, .descending = true });
    const std::string chosen = grid.GetCell(grid.GetCurrentItem(), 0).shown.text;

    const ShellServices shell = g_shell;
    bool isAsked = false;
    g_shell.queueRefresh = [&isAsked](auto&&...) { return isAsked = true; };
    g_bHqConnected = 1;
    const auto hasAsked = [&isAsked] { return std::exchange(isAsked, false); };
    const auto tick = [&page] { page.SendMessage(WM_TIMER, GridPageTimer); };
    ResetRefreshStamps(); // as after a login
    tick();
    EXPECT_TRUE(hasAsked());
    tick();
    EXPECT_FALSE(hasAsked());
    ResetRefreshStamps();
    page.OnActivateView(true, &page, &page);
    EXPECT_TRUE(hasAsked());

    CFundMarket::SetPrice("600000", Shanghai, 9);
    page.SendMessage(WM_QUOTES_REFRESHED);
    EXPECT_EQ(grid.GetCell(grid.GetRows().front(), topGain).shown.text, "2.00") << "the only fund that holds another share";
    EXPECT_EQ(grid.GetCell(grid.GetCurrentItem(), 0).shown.text, chosen);
    g_bHqConnected = 0;
    g_shell = shell;
}

void InDialog(CLiveMarket& market, CFundHoldDlg::Mode mode, const char* code, const std::function<void(const CFundHoldDlg&)>& look)
{
    CFundHoldDlg dialog(&market.frame);
    dialog.m_mode = mode;
    dialog.m_code = code;
    market.robot.Later([&] {
        look(dialog);
        dialog.EndDialog(IDCANCEL);
    });
    dialog.DoModal();
}

TEST(FundHoldings, ThePieIsWholeAndTheSmallestHoldersShareASlice)
{
    CFundMarket market;
    InDialog(market, CFundHoldDlg::OfInstrument, "600000", [](const CFundHoldDlg& dialog) {
        ASSERT_EQ(dialog.GetList().GetItemCount(), CFundMarket::FundCount);
        EXPECT_EQ(dialog.GetList().GetItemText(0, 1) + dialog.GetList().GetItemText(0, 4), "000012--");
        ASSERT_EQ(dialog.GetSlices().size(), 10u);
        EXPECT_EQ(dialog.GetSlices().back().label, "其它 7.69%");
        int degrees = 0;
        for (const CFundHoldDlg::Slice& slice : dialog.GetSlices())
            degrees += slice.degrees;
        EXPECT_EQ(degrees, 360);
    });
    g_funds.holdings[0].holdings[1].shares = 163385000;
    InDialog(market, CFundHoldDlg::OfFund, "000001", [](const CFundHoldDlg& dialog) {
        EXPECT_EQ(dialog.GetList().GetItemText(1, 3), "163385000.0");
        EXPECT_EQ(dialog.GetList().GetItemText(1, 4), "25.00");
        EXPECT_EQ(dialog.GetSlices().back().label, "其它  65.00%");
    });
    InDialog(market, CFundHoldDlg::OfFund, "000012", [](const CFundHoldDlg& dialog) { EXPECT_EQ(dialog.GetList().GetItemCount(), 0); });
    for (FundHoldRecord& record : g_funds.holdings)
        record.holdings[0].shares = 0;
    InDialog(market, CFundHoldDlg::OfInstrument, "600000", [](const CFundHoldDlg& dialog) { EXPECT_TRUE(dialog.GetSlices().empty()); });
}

} // namespace
