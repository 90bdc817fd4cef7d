// What follows a login and the host's date in the running program.

#include "data/formula/alarms/DeepWarnDlg.h"
#include "data/formula/select/CondSelectDlg.h"
#include "data/grids/GridTabSets.h"
#include "data/grids/ranking/MultiUnitDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/frame/ModelessDialogs.h"
#include "data/login/LoginDlg.h"
#include "data/manage/ChangeRangeDlg.h"
#include "data/manage/StockGroupCalcDlg.h"
#include "data/manage/transfer/TrafficStatsDlg.h"
#include "data/pages/PageServices.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/MainConfig.h"
#include "data/store/RefreshChecks.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Files.h"
#include "tests/data/shell/Life.h"

namespace
{

using NewLogin = Life;

// Callers take back() of the result, so the bars of 600000 must have been loaded first.
std::vector<DayRecord> LocalBars(int period)
{
    return g_stockTable->ReadLocalRecords(g_stockTable->FindCodeRecord("600000", Shanghai), 5, period);
}

TEST_F(NewLogin, ATerminalLeftRunningIntoASaturdayInventsNoBar)
{
    GoOnline();
    Find("600000");
    ASSERT_TRUE(robot.WaitUntil([&] { return IsFresh("600000"); }, patience));
    // Noted once the quote is fresh, as a ceiling: if Saturday counted Friday's trade a second
    // time, the week's volume would rise above it.
    const std::uint32_t weekOnFriday = LocalBars(PeriodWeek).back().volume;

    const int saturday = AddDays(MadeMarketDate, 1);
    host->Clock().Set(saturday, 10 * 3600, 0);
    const CMorningClock morning(saturday);
    // The timer message is sent by hand, so the test need not wait for the next tick.
    frame->SendMessage(WM_TIMER, CHostFrame::DayTimer);
    ASSERT_TRUE(robot.WaitUntil([&] { return g_nHostToday == saturday; }, patience));
    // The host's date moves on to Saturday while the trading date stays on Friday.
    EXPECT_EQ(g_state.tradingDate, MadeMarketDate);
    EXPECT_LE(int { LocalBars(PeriodDay).back().date }, MadeMarketDate);
    EXPECT_LE(std::uint32_t { LocalBars(PeriodWeek).back().volume }, weekOnFriday);
}

TEST_F(NewLogin, ANewDayIsNoticedWhereThisMachineHasTheEveningBefore)
{
    GoOnline();
    constexpr int hoursBehind = 13;
    const int nextDay = AddDays(MadeMarketDate, 1);
    const CMorningClock morning(nextDay);
    host->Clock().Set(nextDay, 10 * 3600, 0);
    // When the host has 10:00, a clock 13 hours behind shows 21:00 of the day before. The offset
    // below, 13 * 3600 = 46800 seconds, is what leads from this clock back to the host's day.
    clocks::SetForTest(clocks::NowMilliseconds() - std::int64_t { hoursBehind } * 3600 * 1000);
    g_hostClockOffset[0] = hoursBehind * 3600;
    frame->SendMessage(WM_TIMER, CHostFrame::DayTimer);
    EXPECT_TRUE(robot.WaitUntil([&] { return g_nHostToday == nextDay; }, patience));
    g_hostClockOffset[0] = 0;
}

TEST_F(NewLogin, TheChartShowsItsTipsAndLeavesNoneBehind)
{
    GoOnline();
    Find("600000");
    CView& page = *g_viewList.ActiveView();
    const CRect room = page.GetClientRect();
    // Moves the pointer down the middle of the page one pixel at a time, and after each move looks
    // among the page's child windows for a tip that names the opening price. Null means that no
    // bar was met, as before the chart has its data.
    const auto findTipOfBar = [&]() -> const CToolTipCtrl* {
        for (int y = room.top; y < room.bottom; ++y) { // a bar may be one pixel high
            robot.MoveTo(page, { room.Width() / 2, y });
            for (CWnd* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
                if (const auto* tip = dynamic_cast<CToolTipCtrl*>(child); tip && tip->GetText(&page).find("开盘") != std::string::npos)
                    return tip;
            }
        }
        return nullptr;
    };
    const CToolTipCtrl* tip = nullptr;
    ASSERT_TRUE(robot.WaitUntil([&] { return (tip = findTipOfBar()) != nullptr; }, patience));
    // The search stopped on the bar, so the pointer rests there while the tip takes its time to
    // appear.
    EXPECT_TRUE(robot.WaitUntil([&] { return tip->IsShown(); }, patience));
    robot.MoveTo(page, { room.right - 20, room.Height() / 4 }); // the quote panel
    EXPECT_FALSE(tip->IsShown());
}

TEST_F(NewLogin, OfflineTheMachinesDateStandsForTheHosts)
{
    // Cleared so that the date checked below must have been set by Start.
    g_nHostToday = 0;
    Start({ "offline" });
    EXPECT_EQ(g_nHostToday, MadeMarketDate);
    EXPECT_FALSE(g_state.isTableStale);
}

TEST_F(NewLogin, LeavesNothingOfTheOneBefore)
{
    Start({ "offline" });
    // Goes through a copy, because destroying a page changes the frame's own list.
    for (CMDIChildWnd* page : std::vector(frame->GetPages()))
        page->DestroyWindow();
    g_HostOptions.secondCodeSet = 0;
    LoadGridTabSets();
    ASSERT_TRUE(GetGridTabSet(0).pages.empty());
    g_stockTable->LoadFundHoldings();
    ASSERT_FALSE(g_funds.holdings.empty());
    // Both start on a code that differs from what is expected after the login, 601398 and nothing.
    ShellCurrentCode = TxtViewCode = { "000001", Shenzhen };

    g_HostOptions.secondCodeSet = 1;
    // With the file gone, holdings found after the login could only be those of the one before.
    files::Delete(g_strUserPath + "hq_cache\\jjhold.dat");
    frame->OnRelogin();
    EXPECT_FALSE(GetGridTabSet(0).pages.empty());
    g_stockTable->LoadFundHoldings();
    EXPECT_TRUE(g_funds.holdings.empty());
    EXPECT_EQ(ShellCurrentCode.code, "601398");
    EXPECT_EQ(TxtViewCode.code, "");
    g_HostOptions = {};
}

TEST_F(NewLogin, ATrafficCountAndTheConditionsOfAScreeningGoOnOverIt)
{
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandTrafficStatistics);
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    frame->SendMessage(WM_COMMAND, CommandGroupCalculator);
    ASSERT_TRUE(g_modelessDialogs.Find<CStockGroupCalcDlg>());
    auto* screening = g_modelessDialogs.Find<CCondSelectDlg>();
    ASSERT_TRUE(screening);
    // Gives the screening one condition, whose survival is counted after the login.
    screening->SendMessage(WM_COMMAND, CScreeningDlg::AddButton);
    auto* traffic = g_modelessDialogs.Find<CTrafficStatsDlg>();
    ASSERT_TRUE(traffic);
    robot.Click(*traffic->GetDlgItem(CTrafficStatsDlg::StartButton));
    g_bytesReceived = 1234;
    frame->OnRelogin();
    // The same pointer shows that the window stayed open and was not closed and made anew. The
    // bytes appearing in its label show that it also goes on counting.
    EXPECT_EQ(g_modelessDialogs.Find<CTrafficStatsDlg>(), traffic);
    EXPECT_TRUE(
        robot.WaitUntil([&] { return traffic->GetDlgItemText(CTrafficStatsDlg::InLabel).find("1234") != std::string::npos; }, patience));
    ASSERT_EQ(g_modelessDialogs.Find<CCondSelectDlg>(), screening);
    EXPECT_EQ(dynamic_cast<CListBox&>(*screening->GetDlgItem(CScreeningDlg::ConditionList)).GetCount(), 1);
    EXPECT_EQ(g_modelessDialogs.Find<CStockGroupCalcDlg>(), nullptr) << "it knows instruments";
}

TEST_F(NewLogin, MonitorAndRankingsStayOpenIntoTheNextMorning)
{
    GoOnline();
    frame->SendMessage(WM_COMMAND, CommandMonitorWindow);
    frame->SendMessage(WM_COMMAND, CommandRankings);
    auto* monitor = g_modelessDialogs.Find<CDeepWarnDlg>();
    auto* rankings = g_modelessDialogs.Find<CMultiUnitDlg>();
    ASSERT_TRUE(monitor && rankings);
    const auto ranksSomething = [&] { return rankings->GetUnit().GetBox(0).count > 0; };
    ASSERT_TRUE(robot.WaitUntil(ranksSomething, patience));

    // Three days after the Friday is Monday, at 8:00. The windows must stay, but the rankings have
    // to empty.
    host->Clock().Set(AddDays(MadeMarketDate, 3), 8 * 3600, 0);
    frame->OnRelogin();
    EXPECT_EQ(g_modelessDialogs.Find<CDeepWarnDlg>(), monitor);
    ASSERT_EQ(g_modelessDialogs.Find<CMultiUnitDlg>(), rankings);
    EXPECT_TRUE(robot.WaitUntil([&] { return !ranksSomething(); }, patience)) << "yesterday's figures below the titles of today";
}

TEST_F(NewLogin, AdvancedQuotesBringTheGridsTabSetsUnlessTheirFileSaysNo)
{
    Start({ "offline" });
    const std::string file = g_strHomePath + "l2plugin.cfg";
    ini::SetInt(file, "Version", "HasLevel2Engine", 1);
    g_bLevel2Login = 1;
    // The login stays advanced in both rounds, so the difference comes from the file's Level2_Info
    // alone. OnRelogin is what makes the changed setting count.
    for (const int isOn : { 1, 0 }) {
        ini::SetInt(file, "Version", "Level2_Info", isOn);
        frame->OnRelogin();
        EXPECT_EQ(GetGridOptions().usesTabSets, isOn != 0);
        EXPECT_EQ(GetGridOptions().hasAnalysisPages, isOn != 0);
    }
    g_bLevel2Login = 0;

    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "InfoScreen", 1); // the edition has them for all
    // Without the advanced login the edition's own switch brings the tab sets, except in screen
    // mode 2.
    for (const int screen : { 0, 2 }) {
        g_state.screenMode = screen;
        frame->OnRelogin();
        EXPECT_EQ(GetGridOptions().usesTabSets, screen != 2);
    }
}

TEST_F(NewLogin, BrokersAreKnownByTheirSeatsWithTheExtendedMarkets)
{
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasDS", 1);
    // The name is found in two steps: seat 4321 leads to company 77 in the first file, and 77 to
    // its short name in the second.
    files::Replace(g_strUserPath + "hq_cache\\brkseat.dat", "77|0|4321\r\n");
    files::Replace(g_strUserPath + "hq_cache\\brkcomp.dat", "77|东方|东方证券\r\n");
    Start({ "offline" });
    std::string name;
    FindBrokerSeatCompany(4321, &name, nullptr);
    EXPECT_EQ(name, "东方");
}

TEST_F(NewLogin, AMinimisedTerminalStillRefreshesWhatItComputesWith)
{
    GoOnline();
    frame->ShowWindow(SW_SHOWMINIMIZED);
    ASSERT_TRUE(robot.WaitUntil([&] { return frame->IsIconic(); }, patience));
    // With the stamps cleared a refresh is due, so the answer depends on the window's state:
    // minimised still refreshes, hidden does not. They are cleared again below, so that the
    // refusal cannot come from the refresh just made.
    ResetRefreshStamps();
    EXPECT_TRUE(RefreshAllQuotesIfDue(0));
    frame->ShowWindow(SW_HIDE);
    ResetRefreshStamps();
    EXPECT_FALSE(RefreshAllQuotesIfDue(0));
}

TEST_F(NewLogin, ARefreshOfTheSharesDoesNotStandForOneOfTheExtendedMarkets)
{
    constexpr int hour = 3600;
    GoOnline();
    ASSERT_TRUE(g_shell.connectExtendedHost());
    ResetRefreshStamps();
    // Within the hour a second refresh is refused if it shares a stamp with the first. The
    // extended markets are still due after the shares, and are refused just when they are asked
    // for twice.
    EXPECT_TRUE(RefreshAllQuotesIfDue(hour));
    EXPECT_TRUE(RefreshAllQuotesIfDue(hour, true));
    EXPECT_FALSE(RefreshAllQuotesIfDue(hour, true));
}

TEST_F(NewLogin, AQuestionWithoutAFreeOwnerHoldsTheDialogInFront)
{
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    CDialog* dialog = g_modelessDialogs.Find<CDialog>();
    ASSERT_TRUE(dialog);
    dialog->SetActiveWindow();
    frame->EnableWindow(false); // as it is behind a dialog that must be answered first
    // Neither no owner nor a disabled frame can hold the question, so in both cases the dialog in
    // front must be disabled instead.
    for (const HWND owner : { HWND {}, frame->m_hWnd }) {
        // Queued beforehand, because ShowMessageBox does not return until the key is pressed.
        robot.Later([&] {
            EXPECT_FALSE(dialog->IsWindowEnabled());
            robot.Key(VK_RETURN);
        });
        EXPECT_EQ(ShowMessageBox(owner, "仍旧继续吗?", MB_OKCANCEL), IDOK);
    }
    frame->EnableWindow(true);

    bool wasEnabled = true; // a dialog that only the one behind it waits for
    InDialog<CChangeRangeDlg>([&](CChangeRangeDlg& range) {
        robot.Later([&] {
            wasEnabled = range.IsWindowEnabled();
            robot.Key(VK_RETURN);
        });
        ShowMessageBox(frame->m_hWnd, "行情连接被断开", MB_ICONWARNING);
        range.EndDialog(IDCANCEL);
    });
    // Returns after the range dialog has ended, so wasEnabled is already set when it is checked.
    dialog->SendMessage(WM_COMMAND, CScreeningDlg::ChangeRangeButton);
    EXPECT_FALSE(wasEnabled);
}

TEST_F(NewLogin, ADialogBesideThePagesWaitsForTheLogin)
{
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    CDialog* dialog = g_modelessDialogs.Find<CDialog>();
    ASSERT_TRUE(dialog);
    frame->SetActiveWindow();
    // Starts as true, so the test also fails if the login dialog does not open.
    bool wasEnabled = true;
    InDialog<CLoginDlg>([&](CLoginDlg&) {
        wasEnabled = dialog->IsWindowEnabled();
        robot.Key(VK_ESCAPE);
    });
    frame->SendMessage(WM_COMMAND, CommandConnect);
    EXPECT_FALSE(wasEnabled);
    EXPECT_TRUE(dialog->IsWindowEnabled());
}

TEST_F(NewLogin, EachTimeTheUserAsksForTheLoginHeSeesWhatItWaitsFor)
{
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    CDialog* beside = g_modelessDialogs.Find<CDialog>();
    ASSERT_TRUE(beside);
    // Runs while the question below is open. Asking for the login twice must leave that question
    // in front.
    robot.Later([&] {
        const CWnd* question = CWnd::GetActiveWindow();
        for (int i = 0; i < 2; ++i) {
            frame->SetActiveWindow();
            frame->SendMessage(WM_COMMAND, CommandConnect);
            EXPECT_EQ(CWnd::GetActiveWindow(), question);
        }
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(ShowMessageBox(beside->m_hWnd, "仍旧继续吗?", MB_OKCANCEL), IDOK);
    bool hasCome = false;
    // No further command is sent after the question is answered, so a login that appears now was
    // asked for while it stood and has been kept until then.
    InDialog<CLoginDlg>([&](CLoginDlg&) {
        hasCome = true;
        robot.Key(VK_ESCAPE);
    });
    EXPECT_TRUE(robot.WaitUntil([&] { return hasCome; }, patience));
}

TEST_F(NewLogin, AnInstallationMayDoWithoutUpgradesAndBackgroundNotices)
{
    // The switches are written before the terminal goes online, and the upgrade set afterwards
    // must then pass without a message.
    for (const char* key : { "NoAutoup", "NoUrgent", "AutoupFromLevel1" })
        ini::SetInt(g_strHomePath + "Revazez.dll", "Other", key, 1);
    GoOnline();
    g_pendingUpgrade = { .flag = 1, .version = 6 };
    frame->SendMessage(WM_CHECK_UPGRADE);
    EXPECT_TRUE(messages.empty());
    EXPECT_TRUE(g_mainConfig.noUrgentNotices);
}

} // namespace
