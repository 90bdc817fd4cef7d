// Signals on their way from the host, or from a filled list, to what shows them.

#include "data/bridge/ModuleServices.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/formula/signals/SignalTable.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/grids/GridView.h"
#include "data/ids/GridCommands.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "quotehost/MarketEvents.h"
#include "tests/data/shell/Life.h"

#include <set>

namespace
{

// Builds the host's replies byte by byte and reads grid cells without a window, so most tests here
// can do without a host.
class Signals : public Life
{
protected:
    // An item of a reply.
    static std::string Item(const char* code, const char* kind, std::initializer_list<int> slots, int second = 0)
    {
        // Gives room for slots 0 to 21; those not named in the call stay 0.
        SignalRecord record { .market = Shanghai, .second = static_cast<std::uint16_t>(second), .valueCount = 22 };
        // Copies the whole field, so the code passed in must be at least that long, its closing
        // zero included.
        std::memcpy(record.code, code, sizeof record.code);
        text::SetField(record.kind, kind);
        for (const int slot : slots)
            record.values[slot] = 1;
        // Ends after the last value in use and not after the whole record, so that items can be
        // joined into one reply.
        return { reinterpret_cast<const char*>(&record), offsetof(SignalRecord, values) + record.valueCount * sizeof(float) };
    }
    static int Bank() { return g_stockTable->GetCodeIndex("600000", Shanghai); }
    // Minutes count from midnight: 15 * 60 + 45 is a quarter to four. The clock takes
    // milliseconds.
    static void SetClock(int date, int minute) { clocks::SetForTest((DateToCTime(date) + minute * 60) * 1000); }
    CHqGrid& ShowList(int category)
    {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstCategory + category));
        return dynamic_cast<CGridView&>(*g_viewList.ActiveView()).GetUnit().GetGrid();
    }
    // What the list of this category would show for the bank in this column. The date matters only
    // to strategy signals.
    static std::string Cell(int category, int column)
    {
        const GridSurroundings around { .category = category, .signalDate = CStrategySignals::GetSignalDate() };
        GridRow row;
        row.Read(Bank(), around);
        return GetCellValue(row, column).text;
    }
    static constexpr int DirectionColumn = 196;
};

TEST_F(Signals, AnOpenListFillsWithTheHostsSignalsAndFollowsThem)
{
    constexpr WPARAM signalTimer = 622;
    GoOnline();
    g_signalTable.conditions = { false, false, false, false, false, true };
    const CHqGrid& grid = ShowList(CategorySignal0);
    for (const int hour : { 11, 15 }) {
        host->Clock().Set(MadeMarketDate, hour * 3600, 0);
        std::set<int> truth;
        // Works out the expected list from the host's own signals: one of the slots 15 to 20 must
        // be set, the company must make no loss, and its listing must be at least eight days old.
        for (const MarketSignal& signal : SignalsOf(*host->Market().Board())) {
            const CodeRecord* code = g_stockTable->FindCodeRecord(signal.day->Of().code, signal.day->Of().market);
            const bool isStrong = signal.values.size() > 20 && *std::max_element(&signal.values[15], &signal.values[21]) > 0;
            if (isStrong && code->finance.netProfit >= 0 && GetDaysSinceListing(code) >= 8)
                truth.insert(g_stockTable->GetGlobalIndex(code));
        }
        // In the morning there may be nothing to list, but by the close there has to be, or the
        // test would only compare empty sets.
        ASSERT_TRUE(hour < 15 || !truth.empty());
        EXPECT_TRUE(robot.WaitUntil(
            [&] {
                // Both timers are sent by hand, one for the request and one for the grid, so the
                // test needn't wait for them to fire.
                frame->SendMessage(WM_TIMER, signalTimer);
                g_viewList.ActiveView()->SendMessage(WM_TIMER, GridSignalTimer);
                const auto shown = grid.GetStockList(true);
                // Sets ignore the order of the rows. The index signal is asked for as well,
                // because an empty list would match an empty truth before any reply has come.
                return std::set<int>(shown.begin(), shown.end()) == truth && g_signalTable.GetIndexSignal() >= 0;
            },
            patience))
            << hour;
    }
}

TEST_F(Signals, BlocksAreListedThoughTheyHaveNoListingDate)
{
    GoOnline();
    const CodeRecord& block = *g_stockTable->GetCodeRecord(GetCategoryCodes(-1, CategoryBlockIndexes).at(0));
    for (const char* kind : { "BHH_L_BLOCK", "BHH_X_BLOCK" }) {
        g_signalTable = {};
        g_signalTable.ParseReply(Item(block.code, kind, { 0 }));
        size_t listed = 0;
        for (const int category : { CategorySignal4, CategorySignal5 })
            listed += GetCategoryCodes(-1, category).size();
        // The sum over both lists shows that each kind puts the block into exactly one of them.
        EXPECT_EQ(listed, 1u) << kind;
    }
    g_signalTable = {};
}

TEST_F(Signals, AnOtherChoiceInTheStripShowsFromItsTop)
{
    GoOnline();
    CHqGrid& grid = ShowList(CategoryBlockIndexes);
    g_state.specialIndexSet = 2;
    grid.OnKeyDown(VK_DOWN);
    robot.Rest();
    // Without a selection below the top row, the return to the top after the click would prove
    // nothing.
    ASSERT_EQ(grid.GetCurrentStock(), grid.CopyRowOrder().at(1));
    grid.OnLButtonDown(grid.GetRect().TopLeft() + CPoint(20, 10)); // all of them
    EXPECT_EQ(g_state.specialIndexSet, 0);
    EXPECT_EQ(grid.GetCurrentStock(), grid.CopyRowOrder().at(0));

    // The sort stays among the blocks; the last choice lists other indexes.
    constexpr int statistics = 5;
    grid.SetSortColumn(ChangeColumn);
    // Clicks along the strip every 30 pixels until the last choice is reached; the width of the
    // grid ends the search if it never is.
    for (int x = 20; g_state.specialIndexSet != statistics && x < grid.GetRect().Width(); x += 30) {
        robot.Rest();
        grid.OnLButtonDown(grid.GetRect().TopLeft() + CPoint(x, 10));
        EXPECT_EQ(grid.IsSorted(), g_state.specialIndexSet != statistics) << x;
    }
    EXPECT_EQ(std::exchange(g_state.specialIndexSet, 0), statistics);
}

TEST_F(Signals, TheyAreAskedForWhileTheRadarsPollIsOnItsWay)
{
    GoOnline();
    robot.Rest();
    g_settings.alarms = true;
    // Leaves a request of the radar on its way; the request for signals must be sent nevertheless
    // and not be held back by it.
    g_warnEngine.Poll();
    g_settings.alarms = false;
    EXPECT_TRUE(g_signalTable.RequestSignals());
}

TEST_F(Signals, TheListOfTheMainForceAsksForAllItsConditions)
{
    Start({ "offline" });
    g_stockTable->GetCodeRecord(Bank())->finance.netProfit = 1;
    // With no condition chosen nothing is listed, and with 1 and 2 chosen slot 0 alone isn't
    // enough, as all of them must hold. Condition 4 also depends on the market's state: slot 9
    // counts in state 3 but not in state 1. For condition 5 slot 20 is still good and slot 21
    // isn't.
    const struct { std::initializer_list<int> conditions, slots; int marketState; bool isListed; } cases[] = {
        { {}, { 0, 4, 15 }, 0, false }, { { 1 }, { 0 }, 0, true }, { { 1, 2 }, { 0 }, 0, false }, { { 3 }, { 0, 4 }, 0, true },
        { { 4 }, { 9 }, 3, true }, { { 4 }, { 9 }, 1, false }, { { 4 }, { 12 }, 2, true }, { { 4 }, { 10 }, 4, false },
        { { 5 }, { 20 }, 0, true }, { { 5 }, { 21 }, 0, false },
    };
    for (const auto& one : cases) {
        g_signalTable.conditions = {};
        for (const int condition : one.conditions)
            g_signalTable.conditions[static_cast<size_t>(condition)] = true;
        // The state of the market travels as a slot of the index's own item, in the same reply as
        // the share's.
        g_signalTable.ParseReply(Item("999999", "DPNX", { one.marketState }) + Item("600000", "QZV_ZLXG", one.slots));
        EXPECT_EQ(GetCategoryCodes(-1, CategorySignal0).size(), one.isListed ? 1u : 0u) << &one - cases;
    }
    g_signalTable = {};
}

TEST_F(Signals, NamedSignalsSortByTheirSlotsNotByTheirNames)
{
    Start({ "offline" });
    const GridSurroundings around { .category = CategorySignal0 };
    double before = -1;
    for (int slot = 15; slot <= 20; ++slot) {
        // Cleared each time, so that the row has just this one slot to sort by.
        g_signalTable = {};
        g_signalTable.ParseReply(Item("600000", "QZV_ZLXG", { slot }));
        GridRow row;
        row.Read(Bank(), around);
        const double number = GetSortNumber(row, SignalColumn);
        EXPECT_GT(number, before) << slot;
        before = number;
    }
    g_signalTable = {};
}

TEST_F(Signals, ACutReplyKeepsItsWholeItemsAndTheNewestSignalIsNamed)
{
    Start({ "offline" });
    const std::string next = Item("601398", "BHH_L", { 0 });
    // Cuts the second item at every length from nothing to one byte short. The whole item before
    // it must count each time, the cut one never.
    for (size_t cut = 0; cut < next.size(); ++cut)
        g_signalTable.ParseReply(Item("600000", "QZV_ZLXG", { 5, 12, 18 }, 4 * 3600) + next.substr(0, cut));
    EXPECT_TRUE(GetCategoryCodes(-1, CategorySignal3).empty());
    EXPECT_EQ(Cell(CategorySignal0, SignalColumn), "超跌反弹");
    EXPECT_EQ(g_signalTable.FindSignalSlot(Bank(), true), 5);
    // At 10:09 the signal is still recent, at 10:10 it no longer is: the limit of ten minutes is
    // itself excluded.
    for (const int age : { 9, 10 }) {
        SetClock(MadeMarketDate, 10 * 60 + age);
        bool isRecent = false;
        g_signalTable.FindRecentSignal(Bank(), isRecent);
        EXPECT_EQ(isRecent, age < 10);
    }
}

TEST_F(Signals, AFilledListOfStrategiesReachesGridAndModules)
{
    Start({ "offline" });
    const int before = PrevWorkdayDate(MadeMarketDate);
    using Record = StrategySignalRecord;
    // The bank has a sale of strategy 1 and a purchase of strategy 2 on the workday before. The
    // other share's purchase is dated on the market's day, so it mustn't be listed while the
    // earlier day counts.
    g_strategySignals.records = {
        { Shanghai, 600000, 1, before, Record::Sell }, { Shanghai, 600000, 2, before, Record::Buy }, { Shanghai, 601398, 1, MadeMarketDate, Record::Buy },
        { 0, 0, Record::MarketState, before, Record::ValuePoint, -11 }, { 0, 0, 2, before, Record::ValuePoint, 1.5f },
    };
    g_strategySignals.shown = { true, true, true, true, false };
    SetClock(MadeMarketDate, 15 * 60 + 45);
    EXPECT_EQ(ShowList(CategoryStrategy).GetStockList(true), IndexList { static_cast<std::int16_t>(Bank()) });
    EXPECT_EQ(g_strategySignals.GetState(), 6);
    EXPECT_EQ(Cell(CategoryStrategy, SignalColumn) + Cell(CategoryStrategy, DirectionColumn), "1号策略卖");
    // With sales hidden the bank stays listed, but its cells have to name the purchase of strategy
    // 2 instead.
    g_strategySignals.shown[CStrategySignals::Sells] = false;
    EXPECT_EQ(Cell(CategoryStrategy, SignalColumn) + Cell(CategoryStrategy, DirectionColumn), "2号策略买");
    // One minute later the signals of the day itself count, so 15:45 is the last minute of the
    // earlier ones.
    SetClock(MadeMarketDate, 15 * 60 + 46);
    EXPECT_EQ(CStrategySignals::GetSignalDate(), MadeMarketDate);

    const auto values = g_moduleServices.strategyValues(*g_stockTable->GetCodeRecord(Bank()), 2, before, before, 10);
    ASSERT_EQ(values.size(), 1u);
    // The field carries the bits of a float, so it is reinterpreted and not converted.
    EXPECT_EQ(std::bit_cast<float>(values[0].value), 1.5f);
}

} // namespace
