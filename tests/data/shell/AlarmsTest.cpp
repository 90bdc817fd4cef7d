// An alarm on its whole way: from the dialog over the host's price to the list.

#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/pages/PageServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/formula/alarms/RadarRules.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Life.h"

#include <set>

namespace
{

class Alarms : public Life
{
protected:
    float MoveHostTo(int minute)
    {
        host->Clock().Set(MadeMarketDate, minute * 60, 0);
        const auto board = host->Market().Board();
        return board->QuoteOf(*board->Find(Shanghai, share)).last;
    }

    bool WaitUntilFresh()
    {
        return robot.WaitUntil([this] { return IsFresh(share.c_str()); }, patience);
    }

    static size_t Count() { return g_warnEngine.GetSignals(WarnList::Conditions).size(); }

    std::string share;
};

TEST_F(Alarms, ACrossingIsToldOnceAlsoOverALostLinkAndTheAlarmIsOnTheDisk)
{
    GoOnline();
    const int start = 10 * 60, crossing = 11 * 60;
    float now = 0, later = 0;
    for (const int index : GetCategoryCodes(-1, CategoryAShares)) {
        const CodeRecord& record = *g_stockTable->GetCodeRecord(index);
        if (later != now || record.market != Shanghai)
            continue;
        share = record.code; // the first one that moves
        later = MoveHostTo(crossing);
        now = MoveHostTo(start);
    }
    ASSERT_NE(later, now);
    Find(share);
    ASSERT_TRUE(WaitUntilFresh());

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
    Find("000001"); // from now on only the alarms ask for the quote
    EXPECT_EQ(Count(), 0u);

    MoveHostTo(crossing);
    ASSERT_TRUE(robot.WaitUntil([] { return Count() > 0; }, patience));
    const CWnd* window = g_modelessDialogs.Find<CConditionListDlg>();
    ASSERT_TRUE(window);
    EXPECT_EQ(
        dynamic_cast<CListCtrl&>(*window->GetDlgItem(CWarnGPDlg::SignalList)).GetItemText(0, 4), later > now ? "价位上破" : "价位下破");

    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil(IsGone, patience));
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord(share, Shanghai));
    EXPECT_EQ(Count(), 1u);

    g_pageServices.renumberInstruments([] {}); // as when the user edits his own instruments
    g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord(share, Shanghai));
    EXPECT_EQ(Count(), 1u);
    EXPECT_FALSE(g_modelessDialogs.Find<CConditionListDlg>()) << "nothing new has opened it again";

    ReadAlarmSettings(); // as after a kill
    ASSERT_EQ(g_alarms.prices.size(), 1u);
    EXPECT_FLOAT_EQ(g_alarms.prices[0].upPrice + g_alarms.prices[0].downPrice, later);
}

TEST_F(Alarms, TheRadarFindsThingsOfSeveralKindsInTheLocalMarket)
{
    GoOnline();
    g_alarms.radar.opensList = 0;
    g_alarms.radar.sound = 0;
    g_settings.alarms = true;
    std::set<int> kinds;
    for (int minute = 13 * 60; minute < 15 * 60; ++minute) {
        host->Clock().Set(MadeMarketDate, minute * 60 + 30, 0);
        const auto board = host->Market().Board();
        for (const int index : GetCategoryCodes(-1, CategoryAShares)) {
            CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            kinds.insert(EvalRadar(code, board->QuoteOf(*board->Find(code.market, code.code)), g_alarms.radar));
        }
    }
    kinds.erase(WarnNothing);
    EXPECT_GE(kinds.size(), 3u) << testing::PrintToString(kinds);
    g_alarms = {};
}

} // namespace
