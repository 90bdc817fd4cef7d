#include "data/grids/ranking/MultiUnitDlg.h"
#include "data/grids/ranking/ZhSortSetDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/UnitView.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/data/grids/LiveMarket.h"
#include "tests/data/UnitPage.h"

namespace
{

class CRankingWindow : public CMultiUnitDlg
{
public:
    explicit CRankingWindow(CLiveMarket& market) : m_robot(market.robot)
    {
        Create(&market.frame);
        ShowWindow(SW_SHOW);
    }
    bool Show(int category)
    {
        SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstCategoryRanking + category));
        return m_robot.WaitUntil([this] { return GetUnit().GetBox(0).count > 0; });
    }

private:
    CRobot& m_robot;
};

TEST(Ranking, ShowsTheHostsBestAndOpensThem)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CRankingWindow window(market);
    ASSERT_TRUE(window.Show(CategoryShAShares));
    CZhSortUnit& unit = window.GetUnit();
    for (const auto& entry : std::span(unit.GetBox(0).entries, static_cast<size_t>(unit.GetBox(0).count))) {
        const float close = g_stockTable->FindCodeRecord(entry.code, entry.market)->prevClose;
        EXPECT_EQ(entry.market, Shanghai);
        EXPECT_NEAR(entry.value, (entry.last - close) * 100 / close, 0.01);
    }
    EXPECT_GT(unit.GetBox(0).entries[0].value, unit.GetBox(1).entries[0].value);

    std::string opened;
    g_pageServices.openCodeInCurrentComView = [&](const CodeRecord* code) { opened = code->code; };
    market.robot.DoubleClick(window, unit.GetEntryRect(1, 2).CenterPoint());
    market.robot.Rest();
    EXPECT_EQ(opened, unit.GetBox(1).entries[2].code);
    for (const int key : { VK_RIGHT, VK_UP, VK_RETURN })
        market.robot.Key(key);
    market.robot.Rest();
    EXPECT_EQ(opened, unit.GetBox(4).entries[1].code);
    g_pageServices.openCodeInCurrentComView = nullptr;

    window.SendMessage(WM_COMMAND, CommandFirstCategoryRanking + CategorySzAShares);
    EXPECT_EQ(unit.GetBox(0).count, 0); // Shanghai's figures don't stand below Shenzhen's title
}

TEST(Ranking, ItsTimerLeavesASlowHostTheTimeToAnswer)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CRankingWindow window(market);
    ASSERT_TRUE(window.Show(CategoryShAShares));
    market.host.SetBehaviour({ .delayMilliseconds = 300 });
    window.SendMessage(WM_COMMAND, CommandFirstCategoryRanking + CategorySzAShares);
    EXPECT_TRUE(market.robot.WaitUntil([&] {
        window.SendMessage(WM_TIMER, PageOtherTimer);
        return window.GetUnit().GetBox(0).count > 0;
    }));
}

TEST(Ranking, AsksAgainAfterAPageHasTakenItsPlaceInTheQueue)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CUnitPage page;
    CRankingWindow window(market);
    ASSERT_TRUE(window.Show(CategoryShAShares));
    g_viewList.AddView("", &page);
    market.host.SetBehaviour({ .delayMilliseconds = 300 });
    constexpr int queuedTag = 1;
    for (int others = 0; others < 2; ++others)
        Ask({ .tag = queuedTag })->RequestFileInfo("x");
    window.SendMessage(WM_COMMAND, CommandFirstCategoryRanking + CategorySzAShares);
    page.NewRequestId();
    EXPECT_EQ(g_quoteConnections[0]->GetQueueLength(), 0);
    window.SendMessage(WM_TIMER, PageOtherTimer);
    EXPECT_TRUE(market.robot.WaitUntil([&] { return window.GetUnit().GetBox(0).count > 0; }));
}

TEST(Ranking, WildKindsLeaveTheirBoxesEmpty)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CRankingWindow window(market);
    CZhSortUnit& unit = window.GetUnit();
    for (const int takesKinds : { 0, 1 }) {
        g_HostOptions.secondCodeSet = takesKinds;
        unit.SetSortOpts(ParseRankingOptions(takesKinds ? "9,265,-1,12,0" : "9,265,-1,12"));
        ASSERT_TRUE(window.Show(takesKinds ? CategoryAShares : CategoryShAShares));
        EXPECT_GT(unit.GetBox(0).entries[0].value, 1e5) << "an amount";
        for (const int box : { 1, 2, 8 })
            EXPECT_EQ(unit.GetBox(box).count, 0) << box;
        EXPECT_EQ(unit.GetBox(3).count > 0, takesKinds == 1) << "only such a host ranks the flow of money";
    }
    unit.SetSortOpts(PlainRankings);
}

TEST(Ranking, AnExtendedMarketIsRankedByTheSecondHost)
{
    constexpr int hongKong = 31;
    CLiveMarket market;
    ASSERT_TRUE(market.Connect(1));
    CRankingWindow window(market);
    IndexList refreshed;
    g_shell.queueRefresh = [&](int, HWND, std::span<const std::int16_t> stocks, LPARAM, LPARAM) {
        refreshed.assign(stocks.begin(), stocks.end());
        return true;
    };
    ASSERT_TRUE(window.Show(CategoryExtended + FindDsMarket(hongKong)));
    g_shell.queueRefresh = nullptr;
    const int best = window.GetUnit().GetCurrentStockIndex();
    EXPECT_EQ(g_stockTable->GetCodeRecord(best)->market, hongKong);
    EXPECT_GT(std::ranges::count(refreshed, best), 0) << "its previous close isn't known";
    constexpr int volumeRatioBox = 5;
    EXPECT_LT(window.GetUnit().GetBox(volumeRatioBox).entries[0].value, 50) << "shares were held against lots";
}

TEST(Ranking, TheChosenInstrumentStaysSoWhenItMovesUpOrDown)
{
    constexpr int speedBox = 3, seen = 5;
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CRankingWindow window(market);
    ASSERT_TRUE(window.Show(CategoryAShares));
    CZhSortUnit& unit = window.GetUnit();
    const auto stocksOver = [&](int minutes) { // other minutes give another order
        const RankingGroup shown = unit.GetBox(speedBox);
        g_settings.riseMinutes = minutes;
        unit.ProcessMsg(WM_TIMER, PageOtherTimer, 0);
        EXPECT_TRUE(market.robot.WaitUntil([&] { return std::memcmp(&shown, &unit.GetBox(speedBox), sizeof shown) != 0; }));
        IndexList stocks;
        for (const auto& entry : std::span(unit.GetBox(speedBox).entries).first(seen))
            stocks.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(text::Field(entry.code), entry.market)));
        return stocks;
    };
    const IndexList before = stocksOver(2);
    int minutes = 2, row = 0, moved = 0;
    while (row == moved && ++minutes < 6) {
        const IndexList after = stocksOver(minutes);
        for (row = 0; row < seen; ++row) {
            moved = static_cast<int>(std::ranges::find(after, before[static_cast<size_t>(row)]) - after.begin());
            if (moved != row && moved < seen)
                break;
        }
        if (row == seen)
            row = moved = 0;
    }
    ASSERT_NE(row, moved);
    market.robot.Click(window, unit.GetEntryRect(speedBox, moved).CenterPoint());
    EXPECT_EQ(unit.GetCurrentStockIndex(), before[static_cast<size_t>(row)]);
    ASSERT_EQ(stocksOver(2), before);
    EXPECT_EQ(unit.GetCurrentStockIndex(), before[static_cast<size_t>(row)]);
    int opened = -1;
    g_pageServices.openCodeInCurrentComView = [&](const CodeRecord* code) { opened = g_stockTable->GetGlobalIndex(code); };
    const CPoint pressed = unit.GetEntryRect(speedBox, moved).CenterPoint();
    window.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(pressed.x, pressed.y)); // the second press, on another by now
    g_pageServices.openCodeInCurrentComView = nullptr;
    EXPECT_EQ(opened, before[static_cast<size_t>(row)]);

    // It may leave its box. No other is chosen in its place.
    int left = 0;
    for (int place = 0; place < seen; ++place) {
        market.robot.Click(window, unit.GetEntryRect(speedBox, place).CenterPoint());
        const int chosen = unit.GetCurrentStockIndex();
        stocksOver(5);
        left += unit.GetCurrentStockIndex() < 0;
        EXPECT_TRUE(unit.GetCurrentStockIndex() == chosen || unit.GetCurrentStockIndex() < 0) << place;
        stocksOver(2);
    }
    EXPECT_GT(left, 0);
}

TEST(Ranking, AnArrowKeyInAnEmptyBoxChoosesNothingThatComesLater)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    CRankingWindow window(market);
    ASSERT_TRUE(window.Show(CategoryShAShares));
    CZhSortUnit& unit = window.GetUnit();
    unit.SetMarket(CategorySzAShares);
    unit.ProcessMsg(WM_KEYDOWN, VK_DOWN, 0);
    unit.ProcessMsg(WM_TIMER, PageOtherTimer, 0);
    ASSERT_TRUE(market.robot.WaitUntil([&] { return unit.GetBox(0).count > 0; }));
    EXPECT_EQ(unit.GetCurrentStockIndex(), -1);
}

TEST(Ranking, AKindThatHasABoxChangesPlaces)
{
    CLiveMarket market;
    CZhSortSetDlg dialog(&market.frame);
    market.robot.Later([&] {
        dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CZhSortSetDlg::KindList)).SetItemState(4, LVIS_SELECTED, LVIS_SELECTED);
        market.robot.Click(*dialog.GetDlgItem(CZhSortSetDlg::PlaceButton));
        market.robot.Click(*dialog.GetDlgItem(CZhSortSetDlg::FirstLayoutRadio + 4));
        market.robot.Click(*dialog.GetDlgItem(IDOK));
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(FormatRankingOptions(dialog.m_options), "5,2,3,4,1,6,7,8,9");
    EXPECT_EQ(dialog.m_layout, Layout1By4);
}

} // namespace
