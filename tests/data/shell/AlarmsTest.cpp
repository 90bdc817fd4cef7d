// An alarm on its whole way: from the dialog over the host's price to the list.

#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Life.h"

namespace
{

class Alarms : public Life
{
protected:
    float MoveHostTo(int hour)
    {
        host->Clock().Set(MadeMarketDate, hour * 3600, 0);
        const auto board = host->Market().Board();
        return board->QuoteOf(*board->Find(Shanghai, "600000")).last;
    }

    // The page shows another instrument, so only the alarms' own polling brings this quote.
    bool PollUntilFresh()
    {
        return robot.WaitUntil([this] { return IsFresh("600000"); }, patience);
    }

    static size_t Count() { return g_warnEngine.GetSignals(WarnList::Conditions).size(); }
};

TEST_F(Alarms, ACrossingIsToldOnceAlsoOverALostLinkAndTheAlarmIsOnTheDisk)
{
    GoOnline();
    const float later = MoveHostTo(11), now = MoveHostTo(10);
    ASSERT_NE(later, now);
    Find("600000");
    ASSERT_TRUE(PollUntilFresh());

    answer = IDYES;
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& dialog) {
        dialog.SendMessage(WM_COMMAND, IDOK);
        dialog.SetDlgItemText(later > now ? dialog.UpPriceEdit : dialog.DownPriceEdit, text::Format("%.2f", later));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    robot.Key('Y', CRobot::Control);
    ASSERT_TRUE(robot.WaitUntil([] { return g_settings.conditionAlarms; }, patience));
    EXPECT_EQ(messages, (std::vector<std::string> { "请输入价量等条件(至少应输入一种条件)!", "条件预警还没有打开,您是否想打开?" }));
    frame->SetActiveWindow();
    Find("000001");
    EXPECT_EQ(Count(), 0u);

    MoveHostTo(11);
    ASSERT_TRUE(robot.WaitUntil([] { return Count() > 0; }, patience));
    const CWnd* window = g_modelessDialogs.Find<CConditionListDlg>();
    ASSERT_TRUE(window);
    EXPECT_EQ(
        dynamic_cast<CListCtrl&>(*window->GetDlgItem(CWarnGPDlg::SignalList)).GetItemText(0, 4), later > now ? "价位上破" : "价位下破");

    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil(IsGone, patience));
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord("600000", Shanghai));
    EXPECT_EQ(Count(), 1u);

    ReadAlarmSettings(); // as after a kill
    ASSERT_EQ(g_alarms.prices.size(), 1u);
    EXPECT_FLOAT_EQ(g_alarms.prices[0].upPrice + g_alarms.prices[0].downPrice, later);
}

} // namespace
