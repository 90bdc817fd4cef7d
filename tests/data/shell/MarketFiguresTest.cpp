// Figures that need more from the host than the quote of their own instrument.

#include "data/grids/GridView.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/pages/com/ComLayout.h"
#include "data/pages/UnitView.h"
#include "data/panels/HqUnit.h"
#include "data/panels/TickUnit.h"
#include "data/store/NumberText.h"
#include "platform/base/Text.h"
#include "quotehost/Flows.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// Expected figures come from the running host's board and shown ones from the texts a unit paints,
// so a test compares the two ends of the path. A figure arrives some time after its page opens,
// which is why the tests poll with WaitUntil before they compare.
class MarketFigures : public Terminal
{
protected:
    void SetUp() override
    {
        // The port must be in the settings before Start, because the connect argument makes the
        // terminal look for its host.
        ini::SetInt(g_strHomePath + "Revazez.dll", "HQHOST", "Port01", TheHost().MainPort());
        Start({ "connect" });
        ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 20000));
    }

    // What stands behind a label of a unit in the page in front.
    template <typename Unit, typename Painter>
    std::string ValueOf(void (Painter::*paint)(CTextSheet&), std::string_view label)
    {
        // With another kind of page in front the cast gives null, the loop is skipped and the
        // result is empty.
        auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
        for (int slot = 0; page && slot < page->Units.count; ++slot) {
            auto* unit = dynamic_cast<Unit*>(page->GetUnit(slot));
            if (!unit)
                continue;
            CClientDC dc(page);
            // The unit paints once more onto a sheet of our own, which keeps the texts in order
            // with their rectangles.
            CTextSheet sheet(&dc);
            (unit->*paint)(sheet);
            const auto texts = sheet.Texts();
            const auto found = std::ranges::find(texts, label, &SheetText::text);
            // The distance is 0 when the label is absent and 1 when it is the last text, so both
            // are refused. The next text must also begin on the label's line: with a label from 20
            // to 36, a text at 20 passes (20 < 32) and one at 36 does not.
            if (texts.end() - found > 1 && found[1].rect.top < found->rect.bottom - 4)
                return std::string(text::Trim(found[1].text));
        }
        return {};
    }

    // The code must be on the board and have a value in this column, since both results are used
    // directly.
    double HostValue(const CodeRecord& code, int column) const
    {
        return FlowColumnValue(*board, *board->Find(code.market, code.code), 5, column).value();
    }

    // Taken when the fixture is constructed, before SetUp runs; the shared pointer keeps the board
    // alive for the whole test.
    const std::shared_ptr<const CQuoteBoard> board = TheHost().Market().Board();
};

TEST_F(MarketFigures, ThePanelOfAnIndexTellsWhatItsMarketTrades)
{
    for (const auto& [index, id, aShares] : { std::tuple { "999999", Shanghai, "999998" }, { "399001", Shenzhen, "399002" } }) {
        Find(index);
        const double amount = board->QuoteOf(*board->Find(id, aShares)).amount;
        // The panel shows ten-thousands without the exact fraction, hence the tolerance of 1: an
        // amount of 123456789 is 12345.68, and 12345 passes as well as 12346.
        const auto isShown = [&] {
            return std::fabs(text::ToDouble(ValueOf<CHqUnit>(&CHqUnit::PaintInstrument, "Ａ股成交")) - amount / 10000) <= 1;
        };
        EXPECT_TRUE(robot.WaitUntil(isShown, 20000)) << index;
        EXPECT_NE(ValueOf<CHqUnit>(&CHqUnit::PaintInstrument, "Ｂ股成交"), "") << index;
        EXPECT_NE(ValueOf<CHqUnit>(&CHqUnit::PaintInstrument, id == Shanghai ? "上证换手" : "深证换手"), "") << index;
    }
}

TEST_F(MarketFigures, TheListOfTradesAddsPastDaysToTodaysInflow)
{
    constexpr int inflowOf5Days = 226;
    Find("600000");
    robot.Key(VK_F5);
    // The wanted figure is formatted as the list formats it, and starts_with leaves room for
    // something after it.
    const std::string wanted(
        text::Trim(FormatBigNumber(HostValue(*g_stockTable->FindCodeRecord("600000", Shanghai), inflowOf5Days), true)));
    EXPECT_TRUE(robot.WaitUntil([&] { return ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日净流入额").starts_with(wanted); }, 20000))
        << ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日净流入额") << " for " << wanted;
    // Were the past days left out, both labels would show the same figure.
    EXPECT_NE(ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日净流入额"), ValueOf<CTickUnit>(&CTickUnit::FillSheet, "净流入额"));

    auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    // During a replay both figures must read "--", and afterwards they must not. Going from true
    // to false also leaves the replay off for the checks below.
    for (const bool isReplay : { true, false }) {
        page->GetUnit(LowerSlot)->ProcessMsg(WM_ZST_REPLAY, isReplay, 0);
        for (const char* label : { "净流入额", "5日大宗流入" })
            EXPECT_EQ(ValueOf<CTickUnit>(&CTickUnit::FillSheet, label) == "--", isReplay) << label << ": the day's end is still to come";
    }

    // Where the list is low, its last figure is a whole one.
    constexpr int threeLinesAndAHalf = 66;
    // The label must have a value at full height, or its absence after the units are lowered would
    // prove nothing.
    EXPECT_NE(ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日大宗流入"), "");
    for (int slot = 0; slot < page->Units.count; ++slot)
        page->GetUnit(slot)->LocalRect.bottom = threeLinesAndAHalf;
    EXPECT_NE(ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日净流入额"), "");
    EXPECT_EQ(ValueOf<CTickUnit>(&CTickUnit::FillSheet, "5日大宗流入"), "");
}

TEST_F(MarketFigures, OrderFlowThatHasNotComeYetIsNotZero)
{
    constexpr int todaysDdx = 273;
    auto* page = dynamic_cast<CGridView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    const int stock = page->GetUnit().GetGrid().GetCurrentStock();
    const GridSurroundings around;
    GridRow row;
    // Traded volume shows that the quote has arrived, so the "--" below can come from the missing
    // order flow alone.
    ASSERT_TRUE(robot.WaitUntil([&] { return row.Read(stock, around) && row.quote.volume > 0; }, 20000));
    EXPECT_EQ(GetCellValue(row, todaysDdx).text, "--");

    // The column set for the day's flow makes the terminal fetch what the cell lacked.
    page->SendMessage(WM_COMMAND, CommandDayFlowColumns);
    EXPECT_TRUE(robot.WaitUntil([&] { return row.Read(stock, around) && !GetCellValue(row, todaysDdx).isMissing; }, 20000));
}

TEST_F(MarketFigures, TheGridFetchesPastDaysForItsColumns)
{
    constexpr int inflowOf3Days = 221;
    const GridSurroundings around;
    const auto cellOf = [&](int stock) {
        GridRow row;
        return row.Read(stock, around) ? GetSortNumber(row, inflowOf3Days) : NoCellValue;
    };
    auto* page = dynamic_cast<CGridView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    const CHqGrid& grid = page->GetUnit().GetGrid();
    EXPECT_FALSE(HasValue(cellOf(grid.GetCurrentStock()))); // rather than today's figure alone

    page->SendMessage(WM_COMMAND, CommandThirdColumnSet);
    ASSERT_TRUE(grid.HasColumn(inflowOf3Days));
    // The tolerance grows with the figure: 1 near zero, but 1 + 20 = 21 for a wanted value of
    // 2000000.
    const auto agrees = [&](int stock) {
        const double wanted = HostValue(*g_stockTable->GetCodeRecord(stock), inflowOf3Days);
        return std::fabs(cellOf(stock) - wanted) <= 1 + std::fabs(wanted) * 1e-5;
    };
    EXPECT_TRUE(robot.WaitUntil([&] { return std::ranges::all_of(grid.GetStockList(false), agrees); }, 20000));
}

} // namespace
