#include "data/grids/queries/ExRightsQueryDlg.h"
#include "data/grids/queries/IndexContribDlg.h"
#include "data/grids/queries/OnlineCountDlg.h"
#include "data/grids/queries/PeriodRankDlg.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "tests/data/grids/LiveMarket.h"

namespace
{

double SumOf(const CFigureListCtrl& list, int column)
{
    double sum = 0;
    for (int row = 0; row < list.GetItemCount(); ++row)
        sum += text::ToDouble(list.GetItemText(row, column));
    return sum;
}

TEST(IndexContribution, IsTheMembersShareOfTheIndexMove)
{
    CIndexContribCalc calculator;
    EXPECT_FALSE(calculator.Begin("指数", 0, 10));
    ASSERT_TRUE(calculator.Begin("指数", 2000, 10));
    calculator.AddStock(Shanghai, "600000", 10, 10, 300);
    calculator.AddStock(Shanghai, "600001", 5, 5, 200);
    EXPECT_FALSE(calculator.AddStock(Shanghai, "600002", 5, 0, 200));
    EXPECT_TRUE(calculator.GetEntries().empty());
    ASSERT_TRUE(calculator.ComputeWeights());
    calculator.UpdatePrice(Shanghai, "600000", 11); // 300 of 4,000 more
    calculator.UpdatePrice(Shanghai, "600001", 0);  // no trade today
    EXPECT_FLOAT_EQ(calculator.GetEntries()[0].contribution, 150);
    EXPECT_EQ(calculator.GetEntries()[1].contribution, 0);

    for (const auto& [ratio, banded] : { std::pair { 0.08f, 0.08f }, { 0.35f, 0.4f }, { 0.4f, 0.4f }, { 0.75f, 1.0f } })
        EXPECT_EQ(GetBandedFloatRatio(ratio), banded);
}

TEST(IndexContribution, EveryIndexHasMembersAndNewListingsWait)
{
    CLiveMarket market;
    CIndexContribDlg dialog;
    dialog.Create(&market.frame);
    dialog.SendMessage(WM_SHOW_INDEX_CONTRIBUTION, 5); // before there are quotes to weigh with
    for (int stock = 0; stock < g_stockTable->GetCount(MainCount); ++stock) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        const QuoteRecord quote { .prevClose = 100, .last = 101 };
        g_stockTable->SetQuote(code->market, code->index, &quote);
    }
    for (int index = 0; index < ContribIndexCount; ++index)
        EXPECT_FALSE(WeighIndex(index).GetEntries().empty()) << index;

    constexpr int shenzhenComposite = 2;
    for (const char* board : { "000", "002", "200", "300" })
        EXPECT_TRUE(std::ranges::any_of(WeighIndex(shenzhenComposite).GetEntries(), [board](const IndexContribEntry& entry) {
            return entry.code.starts_with(board);
        })) << board;

    const std::string member = WeighIndex(0).GetEntries().front().code;
    for (const int days : { 10, 14 }) {
        g_stockTable->FindCodeRecord(member, Shanghai)->listingDate = AddDays(GetTodayDateInt(), -days);
        EXPECT_EQ(WeighIndex(0).GetEntries().front().code == member, days == 14);
    }

    dialog.SendMessage(WM_SHOW_INDEX_CONTRIBUTION, 5);
    constexpr int weightColumn = 6;
    EXPECT_NEAR(SumOf(dialog.GetList(), weightColumn), 100, 0.5);
    NMLISTVIEW click { .hdr = { dialog.GetList().m_hWnd, CIndexContribDlg::List, LVN_COLUMNCLICK }, .iSubItem = 2 };
    const int largest = dialog.GetList().GetRows().front().data;
    dialog.SendMessage(WM_NOTIFY, CIndexContribDlg::List, reinterpret_cast<LPARAM>(&click));
    const auto& rows = dialog.GetList().GetRows();
    EXPECT_EQ(std::ranges::find(rows, largest, &CFigureListCtrl::Row::data)->cells[2], rows.back().cells[2]);

    constexpr size_t closeColumn = 4;
    const CodeRecord* code = g_stockTable->GetCodeRecord(largest);
    const QuoteRecord newest { .prevClose = 101, .last = 102 };
    g_stockTable->SetQuote(code->market, code->index, &newest);
    dialog.SendMessage(WM_SHOW_INDEX_CONTRIBUTION, 5);
    EXPECT_EQ(std::ranges::find(rows, largest, &CFigureListCtrl::Row::data)->cells[closeColumn], "101.000")
        << "the window stayed open over night, or its first refresh was stopped";
}

TEST(Popularity, ShowsTheHostsListWithItsShares)
{
    CLiveMarket market;
    ASSERT_TRUE(market.Connect());
    COnlineCountDlg dialog;
    dialog.Create(&market.frame);
    EXPECT_FALSE(dialog.GetDlgItem(IDOK)->IsWindowEnabled());
    ASSERT_TRUE(market.robot.WaitUntil([&] { return dialog.GetList().GetItemCount() > 0; }));
    EXPECT_NEAR(SumOf(dialog.GetList(), 4), 100, 0.1);
    EXPECT_TRUE(dialog.GetDlgItemText(COnlineCountDlg::Status).starts_with("主站名:"));
    EXPECT_TRUE(dialog.GetDlgItem(IDOK)->IsWindowEnabled());
}

TEST(PeriodRanking, HandsOverTheChosenBlockAndKind)
{
    CLiveMarket market;
    CPeriodRankDlg dialog(&market.frame);
    dialog.m_range = { AddDays(GetTodayDateInt(), -30), GetTodayDateInt() };
    market.robot.Later([&] {
        for (const int control : { CPeriodRankDlg::FirstKindRadio + 1, int { CPeriodRankDlg::BlocksRadio } })
            market.robot.Click(*dialog.GetDlgItem(control), { 5, 8 });
        market.robot.Rest();
        dynamic_cast<CComboBox&>(*dialog.GetDlgItem(CPeriodRankDlg::RangeCombo)).SetCurSel(3);
        market.robot.Click(*dialog.GetDlgItem(IDOK));
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.m_list, (CategoryChoice { CategoryBlocks, BlockRegion + 3 }));
    EXPECT_EQ(dialog.m_kind, CIntervalReportGrid::ByTurnover);
}

TEST(ExRightsQuery, ListsThePastYearNewestFirstAndNarrowsToFavorites)
{
    CLiveMarket market;
    CExRightsQueryDlg dialog;
    dialog.Create(&market.frame);
    dialog.ShowWindow(SW_SHOW);
    const auto toggle = [&](int check) {
        market.robot.Click(*dialog.GetDlgItem(check), { 5, 8 });
        market.robot.Rest();
    };
    dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(CExRightsQueryDlg::Tabs)).SetCurSel(2);
    toggle(CExRightsQueryDlg::CapitalCheck);
    const size_t withCapital = dialog.GetList().GetRows().size();
    toggle(CExRightsQueryDlg::CapitalCheck);
    const auto rows = dialog.GetList().GetRows();
    ASSERT_GT(rows.size(), 1u);
    EXPECT_LT(rows.size(), withCapital);
    EXPECT_TRUE(std::ranges::is_sorted(rows, std::greater(), [](const auto& row) { return row.cells[2]; }));

    WriteBlockCodes(FavoritesBlock, {});
    AddCodeToFavorites(rows[0].data);
    toggle(CExRightsQueryDlg::FavoritesCheck);
    EXPECT_EQ(dialog.GetList().GetItemCount(), std::ranges::count(rows, rows[0].data, &CFigureListCtrl::Row::data));
    toggle(CExRightsQueryDlg::FavoritesCheck);
}

} // namespace
