/*
 * Runs a page with units that record their messages and checks what reaches which unit: replies
 * from the host, menu commands and keys. A test adds units, sends the page a window message and
 * then reads the records. The list of views and the trade menu are tested here too. Replies,
 * templates, chart states and the shell's message box are globals shared with the pages, so tests
 * that fill them mostly put them back at their end.
 */
#include "data/ids/ChartCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartStates.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/UnitView.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"
#include "tests/data/pages/HeardUnit.h"

namespace
{

class CTestPage : public CUnitView
{
public:
    CTestPage() : CUnitView(false)
    {
        m_frame.CreateEx(0, "View", "", WS_POPUP | WS_VISIBLE, { 0, 0, 400, 300 }, nullptr, 0);
        CreateInFrame(&m_frame, nullptr, 1);
        // The page added last becomes the active one, which the test of the list below builds on.
        g_viewList.AddView("测试", this);
    }
    bool IsSlotShown(int, int) const override { return true; }
    int GetCurrentStock() override { return stock; }
    int stock = -1;

    // The new unit takes the slot after the last one: 0 for the first call and 1 for the second.
    // The page owns the unit from SetUnit on, so the reference returned is good until another unit
    // is put in that slot.
    CHeardUnit& Add(int type)
    {
        const int slot = Units.count;
        UnitCreateBlock block { .Host = this, .UnitTable = &Units, .UnitId = slot, .Type = type };
        UnitTypes[slot] = type;
        auto unit = std::make_unique<CHeardUnit>(&block);
        CHeardUnit& added = *unit;
        SetUnit(slot, std::move(unit));
        return added;
    }

private:
    CWnd m_frame;
};

// Puts a reply into the first place of g_replies and tells the page of it. The request number and
// the routing tag decide where it goes. The header is cleared first, so nothing stays from the
// reply before.
void Reply(CTestPage& page, std::uint16_t id, std::uint16_t tag)
{
    g_replies[0].header = {};
    g_replies[0].header.requestId = id;
    g_replies[0].header.routingTag = tag;
    page.SendMessage(WM_QUOTE_REPLY, 0, 0);
}

TEST(UnitView, RepliesReachTheUnitThatAsked)
{
    CTestPage page;
    CHeardUnit& first = page.Add(ZST_UNIT);
    CHeardUnit& second = page.Add(HQ_UNIT);
    const std::uint16_t id = second.GetAsker(0).id;
    EXPECT_EQ(GetRequestTargetKind(id), KindComView);

    // The tag packs the slot and the unit's own number: slot 1 is the second unit, and the 7
    // arrives as its wParam.
    Reply(page, id, PackReplyTag(1, 7));
    ASSERT_EQ(second.Count(WM_QUOTE_REPLY), 1);
    EXPECT_EQ(second.heard.back().wParam, 7u);
    EXPECT_EQ(first.Count(WM_QUOTE_REPLY), 0);

    // There is no slot 9, so this reply has to be dropped without harm.
    Reply(page, id, PackReplyTag(9, 0));
    page.NewRequestId(); // another instrument: what was under way is nobody's
    Reply(page, id, PackReplyTag(1, 7));
    EXPECT_EQ(second.Count(WM_QUOTE_REPLY), 1);

    // Another unit takes the place of the second: the first goes on waiting.
    const std::uint16_t firstId = first.GetAsker(0).id, secondId = second.GetAsker(0).id;
    // Both numbers were read before this, as the reference to the second unit must not be used
    // once its slot has been given away.
    const UnitCreateBlock block { .Host = &page, .UnitTable = &page.Units, .UnitId = 1 };
    page.SetUnit(1, std::make_unique<CHeardUnit>(&block));
    Reply(page, firstId, PackReplyTag(0, 7));
    Reply(page, secondId, PackReplyTag(1, 7));
    EXPECT_EQ(first.Count(WM_QUOTE_REPLY), 1);
    EXPECT_EQ(dynamic_cast<CHeardUnit&>(*page.GetUnit(1)).Count(WM_QUOTE_REPLY), 0);
}

// Replies come to all pages, and the numbers of requests begin anew.
TEST(UnitView, APageBehindTakesNoReplyToTheOneInFront)
{
    CTestPage behind, front;
    const std::uint16_t awaited = behind.Add(ZST_UNIT).GetAsker(0).id;
    CHeardUnit& busy = front.Add(ZST_UNIT);
    constexpr int moreThanNumbers = 1100;
    int taken = 0;
    // Dropping the requests makes the unit ask under a new number in each round. The rounds are
    // enough for the numbers to start over, and the one the page behind waits for must be left
    // out.
    for (int i = 0; i < moreThanNumbers; ++i) {
        front.DropRequests(0);
        taken += busy.GetAsker(0).id == awaited;
    }
    EXPECT_EQ(taken, 0);
}

TEST(UnitView, AnInstrumentIsBoundToATemplateAndFreedAgain)
{
    CMadeMarket market;
    CTestPage page;
    CHeardUnit& kline = page.Add(FXT_UNIT);
    page.FocusSlot = 0;
    page.stock = g_stockTable->GetCodeIndex("600000", 1);
    // The bound name is looked up in this list, so 长线 is found as template 1.
    g_templates = { { "短线" }, { "长线" } };
    g_templateBinds.clear();
    // Stands in for the dialog: it binds the instrument and saves, as a user's choice would.
    g_pageServices.bindTemplate = [](CWnd*, const CodeRecord&) {
        g_templateBinds = { { 1, "600000", "长线" } };
        return SavePriBand();
    };
    page.SendMessage(WM_COMMAND, CommandBindTemplate);
    const CodeRecord* code = g_stockTable->GetCodeRecord(page.stock);
    EXPECT_EQ(FindBoundTemplate(code), 1);
    ASSERT_EQ(kline.Count(WM_UNIT_APPLYTEMPLATE), 1);
    EXPECT_EQ(kline.heard.back().lParam, 0) << "other instruments keep the user's own indicators";
    // Reads the bindings back from their file, so the next check does not just see what is still
    // in memory.
    LoadPriBand();
    EXPECT_EQ(FindBoundTemplate(code), 1); // it was kept
    page.SendMessage(WM_COMMAND, CommandUnbindTemplate);
    EXPECT_EQ(FindBoundTemplate(code), -1);
    EXPECT_EQ(kline.Count(WM_UNIT_TEMPLATESCHANGED), 1);

    g_pageServices.bindTemplate = nullptr;
    g_templateBinds.clear();
    g_templates.clear();
}

TEST(UnitView, CommandsGoToTheChartWithTheFocus)
{
    CTestPage page;
    CHeardUnit& intraday = page.Add(ZST_UNIT);
    CHeardUnit& kline = page.Add(FXT_UNIT);

    struct Case
    {
        int focus;
        int command;
        std::uint32_t message;
        WPARAM wParam;
    };
    // Slot 0 is the intraday chart and slot 1 the K-line chart. Some commands are turned into a
    // number counted from the start of their range: the pane count + 2 gives 3 panes, the intraday
    // indicator + 2 gives 2. The common indicators pass the command on as it is.
    for (const Case& one : { Case { 1, CommandFirstPaneCount + 2, WM_UNIT_WINDOWS, 3 },
             { 1, CommandFirstCommonIndicator + 4, WM_UNIT_INDEXMENU, CommandFirstCommonIndicator + 4 },
             { 1, CommandPeriodDay, WM_UNIT_SETPERIOD, PeriodDay }, { 1, CommandRangeStatistics, WM_UNIT_RANGESTAT, 1 },
             { 0, CommandRangeStatistics, WM_ZST_RANGESTAT, 1 }, { 0, CommandFirstIntradayIndicator + 2, WM_UNIT_ZSTINDEX, 2 },
             { 0, CommandFirstDayCount + 3, WM_UNIT_DAYSCHANGED, 0 } }) {
        page.FocusSlot = one.focus;
        page.SendMessage(WM_COMMAND, static_cast<WPARAM>(one.command));
        const CHeardUnit& unit = one.focus ? kline : intraday;
        ASSERT_FALSE(unit.heard.empty()) << one.command;
        EXPECT_EQ(unit.heard.back().message, one.message) << one.command;
        EXPECT_EQ(unit.heard.back().wParam, one.wParam) << one.command;
    }
    // Left by the last case, whose message carries no number: the chart finds its 3 days here.
    EXPECT_TRUE(g_charts.today.isOn);
    EXPECT_EQ(g_charts.today.days, 3);
    g_charts.today = {};

    page.FocusSlot = 0;
    const size_t heard = intraday.heard.size();
    page.SendMessage(WM_COMMAND, CommandPickIndicator); // only K-line charts have it
    EXPECT_EQ(intraday.heard.size(), heard);
}

TEST(UnitView, BackwardAdjustmentIsTakenBackBySecondChoice)
{
    CTestPage page;
    CHeardUnit& kline = page.Add(FXT_UNIT);
    kline.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(100, 100));
    int warnings = 0;
    // Answers the warning with OK and counts it. It refers to a local variable, so g_shell has to
    // be reset before the test returns.
    g_shell.messageBox = [&](HWND, std::string_view, std::uint32_t, std::string_view) { return ++warnings, int(IDOK); };
    page.SendMessage(WM_COMMAND, CommandAdjustBackward);
    EXPECT_EQ(g_state.adjustment.mode, 2);
    // The same command again goes back to mode 0. That takes no second warning, but the chart is
    // told both times.
    page.SendMessage(WM_COMMAND, CommandAdjustBackward);
    EXPECT_EQ(g_state.adjustment.mode, 0);
    EXPECT_EQ(warnings, 1);
    EXPECT_EQ(kline.Count(WM_UNIT_RIGHTSMODE), 2);
    g_shell = {};
}

TEST(UnitView, KeysWorkTheChart)
{
    CTestPage page;
    CHeardUnit& kline = page.Add(FXT_UNIT);
    // The robot's keys go to the window with the focus. The page has it and hands the key on to
    // the chart.
    page.SetFocus();
    CRobot robot;
    robot.Key(VK_F8);
    robot.Rest();
    EXPECT_EQ(kline.Count(WM_KEYDOWN), 1);
}

TEST(ViewList, LeadsBackToThePageBefore)
{
    CTestPage first, second, third;
    EXPECT_EQ(g_viewList.ActiveView(), &third);
    g_viewList.ActivateView(true, &first);
    EXPECT_EQ(g_viewList.ActiveView(), &first);
    // The history ends with the active page, so the one before it is second from the end. Once the
    // first page is removed, that one becomes active.
    EXPECT_EQ(g_viewList.GetHistory().end()[-2], &third);
    g_viewList.RemoveView(&first);
    EXPECT_EQ(g_viewList.ActiveView(), &third);
    EXPECT_EQ(g_viewList.GetOpenCount<CTestPage>(), 2);
}

TEST(TradeMenu, HasOneEntryForEachWayToOrder)
{
    g_tradeAbilities = { .canTrade = true, .hasCredit = true };
    CMenu menu;
    menu.CreatePopupMenu();
    AddTradeMenuItems(menu, 2, -1, 0, false, true);
    const int expected[] = { 5080, 5101, 5324, 5280, 5301, 5093, 5114, 5193, 5214, 5293, 5314, 5322, 5350 };
    // Has to hold before the loop, which would otherwise read past the end of the expected
    // numbers.
    ASSERT_EQ(menu.GetMenuItemCount(), static_cast<int>(std::size(expected)));
    for (int i = 0; i < menu.GetMenuItemCount(); ++i)
        EXPECT_EQ(menu.GetMenuItemID(i), expected[i]);
    g_tradeAbilities = {};
}

} // namespace
