// The second host in the running program, and what a lost link or a new login must leave alone.

#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/ModuleEntries.h"
#include "data/charts/lines/TextToolDlg.h"
#include "data/controls/ColorScheme.h"
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/formula/indicators/FormulaManagerDlg.h"
#include "data/formula/select/CondSelectDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/GridTabs.h"
#include "data/grids/GridView.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/login/ExtHostConnectDlg.h"
#include "data/login/LoginDlg.h"
#include "data/manage/ChangeRangeDlg.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/com/ComView.h"
#include "data/shell/AutoCloseMsgDlg.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/RefreshChecks.h"
#include "platform/base/Files.h"
#include "platform/ui/ModalDialogs.h"
#include "quotehost/Texts.h"
#include "tests/data/shell/Life.h"

namespace
{

// Serves both as the market in record lookups and as the offset from the first market command.
constexpr int futuresMarket = 47;
// Sent by hand through Tick, so that no test waits for the real intervals. The last one belongs to
// the closing notice and not to the frame.
constexpr WPARAM dayTimer = 2, clockTimer = 7, preOpenTimer = 101, newsTimer = 566, noticeTimer = 2083;

class Hosts : public Life
{
protected:
    // Must run before the program starts. The second host is then linked only when something asks
    // for it.
    static void ConnectOnDemand() { ini::SetInt(g_strUserPath + "syscomm.ini", "Other", "UseDS", 0); }
    // Clears the files as well as the lists in memory, since either could otherwise supply the
    // markets that a test expects from the host.
    static void ForgetExtendedMarkets()
    {
        for (const char* name : { "ds_code.dat", "ds_time.dat", "ds_mrk.dat" })
            files::Delete(g_strUserPath + "hq_cache\\" + name);
        g_dsMarkets.clear();
        g_dsGroups.clear();
    }
    // Cuts out the record behind the first one, so that all later Shenzhen codes move up by one
    // index. Whatever remembers an index instead of a code then points to the wrong instrument.
    // The table must exist, because the result of the read isn't checked.
    static void DropSecondShenzhenCode()
    {
        const std::string table = g_strUserPath + "hq_cache\\szex.tnf";
        files::Replace(table, files::Read(table)->erase(sizeof(TnfHeader) + sizeof(CodeRecord), sizeof(CodeRecord)));
    }
    // Looked up anew on each call, because a login can bring another table. It is null as long as
    // the extended tables are missing.
    static CodeRecord* Future() { return g_stockTable->FindDsRecord(futuresMarket, "IFL9"); }
    static bool IsQuoted(const CodeRecord* code)
    {
        // Zeroed first, so a record that isn't filled in counts as not quoted.
        QuoteRecord quote {};
        g_stockTable->GetDsQuote(code, &quote, nullptr, nullptr);
        return quote.last > 0;
    }
    template <typename Window>
    static Window* Active()
    {
        return dynamic_cast<Window*>(CWnd::GetActiveWindow());
    }
    template <typename View>
    static View* InFront()
    {
        return dynamic_cast<View*>(g_viewList.ActiveView());
    }
    // SendMessage returns after the handler has run, so its direct effects can be checked on the
    // next line. Replies from the host still need a wait.
    void Tick(WPARAM timer, int times = 1)
    {
        for (int i = 0; i < times; ++i)
            frame->SendMessage(WM_TIMER, timer);
    }
    // Minutes of tries to reach the main host.
    void TryToComeBack(int minutes)
    {
        // Ten seconds of real time become one tick: 2 minutes are at most 12 tries. The loop ends
        // early once the main host is back.
        constexpr int triesPerMinute = 6;
        for (int i = 0; i < minutes * triesPerMinute && IsGone(); ++i) {
            Tick(CLinkSupervisor::ReconnectTimer);
            robot.Rest();
            // An attempt has to finish before the next tick, or several ticks would fall into the
            // same one and count as tries.
            robot.WaitUntil([] { return g_reconnectState[0] != ReconnectRunning; }, patience);
        }
    }
};

TEST_F(Hosts, AFreshInstallationGetsItsExtendedMarkets)
{
    ConnectOnDemand();
    // Before the start, so that the tables can come only from the host.
    ForgetExtendedMarkets();
    GoOnline();
    ASSERT_TRUE(g_bDsConnected);
    ASSERT_TRUE(Future());
    // The tabs must have been built again from the new markets, not just the code table.
    EXPECT_TRUE(std::ranges::any_of(GetGridTabs(), [](const GridTabRecord& tab) { return text::Field(tab.text) == "期货"; }));
    frame->SendMessage(WM_COMMAND, CommandFirstMarket + futuresMarket);
    EXPECT_EQ(CodeInFront(), Future()->code);
    EXPECT_TRUE(robot.WaitUntil([] { return IsQuoted(Future()); }, patience));
}

TEST_F(Hosts, TheSecondHostComesWhenSomethingNeedsIt)
{
    ConnectOnDemand();
    GoOnline();
    // Four ways to need the second host: the page of one of its markets, a code typed in, the
    // connect dialog, and an open spread seen by the clock timer.
    const std::function<void()> needs[] = {
        [&] { frame->SendMessage(WM_COMMAND, CommandFirstMarket + futuresMarket); },
        [&] { Find(Future()->code); },
        [&] {
            InDialog<CExtHostConnectDlg>([&](CExtHostConnectDlg& dialog) { robot.Click(*dialog.GetDlgItem(IDOK)); });
            frame->SendMessage(WM_COMMAND, CommandConnectExtended);
        },
        [&] { // a spread is open
            TC_GetJyStatus = [](char*, int*, int) { return 1; };
            TC_DoPellamGN = [](int number, const void*, int, void* answer, int* length, int) {
                *length = number == TradeSpreadBatches ? sizeof(ArbitrageBatch) : 0;
                std::memset(answer, 0, static_cast<size_t>(*length));
                return 1;
            };
            Tick(clockTimer);
        },
    };
    int more = 0;
    for (const auto& need : needs) {
        ASSERT_FALSE(g_bDsConnected);
        // Each time with another table, under pages that know the old one.
        host->SetBehaviour({ .extendedCodeCount = more += 1000 });
        // Pages hold on to record pointers. The new table, of 1000, 2000, 3000 and then 4000
        // codes, must therefore keep this record at its address.
        const CodeRecord* known = Future();
        need();
        ASSERT_TRUE(robot.WaitUntil([] { return g_bDsConnected != 0; }, patience));
        EXPECT_EQ(g_stockTable->GetCount(ExtendedCount), more);
        EXPECT_EQ(Future(), known);
        EXPECT_TRUE(robot.WaitUntil([] { return IsQuoted(Future()); }, patience)) << more;
        // Takes the link down again, so that the next need starts without one, as the assertion at
        // the top of the loop demands.
        g_quoteConnections[1]->Close();
        g_bDsConnected = 0;
    }
}

TEST_F(Hosts, AFutureThatWasOpenedOfflineGetsItsHostWithTheLogin)
{
    ConnectOnDemand();
    StartHost();
    Start({ "offline" });
    Find(Future()->code);
    // The second host is only linked on demand, and the open page is the one thing here that
    // demands it. The login has to notice that by itself.
    ASSERT_EQ(frame->SignInAnew(CHostFrame::SignIn::Quietly), IDOK);
    EXPECT_FALSE(g_state.isOffline);
    EXPECT_TRUE(robot.WaitUntil([] { return IsQuoted(Future()); }, patience));
}

TEST_F(Hosts, AQuietLoginLeavesTheKeyboardToTheDialogThatHadIt)
{
    StartHost();
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    auto* screening = g_modelessDialogs.Find<CCondSelectDlg>();
    ASSERT_TRUE(screening);
    // The dialog must really have the keyboard before the login, or the comparison at the end
    // would prove nothing.
    ASSERT_TRUE(robot.WaitUntil([=] { return CWnd::GetActiveWindow() == screening; }, patience));
    ASSERT_EQ(frame->SignInAnew(CHostFrame::SignIn::Quietly), IDOK);
    // Lets messages that are still queued take effect, since a late activation could move the
    // keyboard after the login has returned.
    robot.Rest();
    EXPECT_EQ(CWnd::GetActiveWindow(), screening);
}

TEST_F(Hosts, WhoRefusedTheSecondHostIsNotAskedByEveryUnit)
{
    ConnectOnDemand();
    GoOnline();
    // The host takes the link but never answers this login, so the connect dialog stays until the
    // robot cancels it.
    host->SetBehaviour({ .silentTypes = { wire::ExtLogin } });
    int asked = 0;
    bool isOver = false;
    // Queues itself again until isOver is set, so that a second or third question would be
    // answered and counted too. The check of HasEnded keeps a dialog that is already closing from
    // being counted twice.
    std::function<void()> refuse = [&] {
        if (auto* dialog = Active<CExtHostConnectDlg>(); dialog && !dialog->HasEnded()) {
            ++asked;
            dialog->SendMessage(WM_COMMAND, IDCANCEL);
        }
        if (!isOver)
            robot.Later(refuse);
    };
    robot.Later(refuse);
    OpenCodeInComView(Future());
    isOver = true;
    // Runs the last queued call while the local variables that it refers to still exist.
    robot.Rest();
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(CodeInFront(), Future()->code);
}

TEST_F(Hosts, ASecondHostThatWasDownAtTheStartBringsItsTablesLater)
{
    ForgetExtendedMarkets();
    StartHost();
    // Cuts the link as soon as the second host's login arrives, while the main host answers as
    // usual.
    host->SetBehaviour({ .cutType = wire::ExtLogin });
    Start({ "connect" }); // nobody answers a question here
    ASSERT_TRUE(IsBack());
    EXPECT_FALSE(g_bDsConnected);

    host->SetBehaviour({});
    // Ticks both timers in each round, because the link alone isn't enough: the wait ends when the
    // tables are loaded.
    const auto hasTables = [&] {
        Tick(CLinkSupervisor::ReconnectTimer);
        Tick(dayTimer);
        return Future() != nullptr;
    };
    EXPECT_TRUE(robot.WaitUntil(hasTables, patience));
    EXPECT_TRUE(g_bDsConnected);
}

TEST_F(Hosts, ASecondHostThatDropsEveryLinkIsLeftToTheTimer)
{
    GoOnline();
    host->SetBehaviour({ .cutType = wire::ExtLogin });
    host->DropLinks();
    // Index 1 is the second host. Reaching this state shows that the attempts don't follow each
    // other endlessly but wait for the timer.
    EXPECT_TRUE(robot.WaitUntil([] { return g_reconnectState[1] == ReconnectDue; }, patience));
    EXPECT_FALSE(g_bDsConnected);
}

TEST_F(Hosts, PricesAreDimWhereTheirOwnHostIsGone)
{
    GoOnline();
    const auto isSecondUp = [] { return g_bDsConnected != 0; };
    ASSERT_TRUE(robot.WaitUntil(isSecondUp, patience));
    constexpr COLORREF ofUser = RGB(1, 2, 3);
    // A colour that the user chose. It has to come through all the dimming and restoring below
    // unchanged.
    UseSchemeColor(SchemeDrawing, ofUser);
    const COLORREF live = g_scheme[SchemeRise];
    // The colour for rising prices tells whether the scheme is dimmed at the moment.
    const auto isLive = [&] { return g_scheme[SchemeRise] == live; };
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    // Both links are dropped but only one login stays unanswered, so the other host comes back.
    // Each call replaces the behaviour set before, which lets the host lost first return in the
    // second round.
    const auto lose = [&](std::uint16_t login) { // the host takes links and says nothing
        host->SetBehaviour({ .silentTypes = { login } });
        host->DropLinks();
    };

    OpenCodeInComView(Future());
    lose(wire::ExtLogin);
    ASSERT_TRUE(robot.WaitUntil([&] { return IsBack() && !isSecondUp(); }, patience));
    EXPECT_TRUE(robot.WaitUntil([&] { return !isLive(); }, patience));
    // The second host is still gone here. The colours must follow the host of the instrument in
    // front, not the state of the links as a whole.
    OpenCodeInComView(share);
    EXPECT_TRUE(robot.WaitUntil(isLive, patience));

    lose(wire::TypeLoginAlt);
    ASSERT_TRUE(robot.WaitUntil([&] { return IsGone() && isSecondUp(); }, patience));
    EXPECT_TRUE(robot.WaitUntil([&] { return !isLive(); }, patience));
    // The reverse case: the main host is gone, and the future is shown in full colour.
    OpenCodeInComView(Future());
    EXPECT_TRUE(robot.WaitUntil(isLive, patience));
    EXPECT_EQ(g_scheme[SchemeDrawing], ofUser);
}

TEST_F(Hosts, FuturesGoOnInListsAndAlarmsWhileTheMainHostIsGone)
{
    GoOnline();
    const auto isFutureFedAlone = [] { return g_bDsConnected && !g_bHqConnected; };
    // Only the main login stays unanswered, so after the drop the second host alone delivers
    // quotes.
    host->SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } });
    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil(isFutureFedAlone, patience));

    const int share = g_stockTable->GetCodeIndex("600000", Shanghai), future = g_stockTable->GetGlobalIndex(Future());
    // One list with an instrument of each host: the share that gets no quotes now must not keep
    // the future from being asked for.
    ASSERT_TRUE(WriteBlockCodes(FavoritesBlock, IndexList { static_cast<std::int16_t>(share), static_cast<std::int16_t>(future) }));
    frame->SendMessage(WM_COMMAND, CommandFavorites);
    ASSERT_TRUE(robot.WaitUntil([] { return IsQuoted(Future()); }, patience));
    const auto getVolume = [] {
        QuoteRecord quote {};
        g_stockTable->GetDsQuote(Future(), &quote, nullptr, nullptr);
        return quote.volume;
    };
    // Taken before the host's clock is moved. The later time gives the host another volume to
    // report, which arrives only if the list asks again.
    const auto before = getVolume();
    host->Clock().Set(MadeMarketDate, 11 * 3600, 0);
    EXPECT_TRUE(robot.WaitUntil([&] { return getVolume() != before; }, patience)) << "the list asks by its timer";

    WarnStockItem item = WarnStockItem::Of(*Future());
    // Set low, so that the first checked quote of the future is enough to raise the alarm.
    item.upPrice = 1;
    g_alarms.prices = { item };
    frame->SendMessage(WM_COMMAND, CommandToggleAlarms);
    EXPECT_TRUE(robot.WaitUntil([] { return !g_warnEngine.GetSignals(WarnList::Conditions).empty(); }, patience));
    EXPECT_TRUE(isFutureFedAlone());
    // Alarms and signals are global and would otherwise go on into the next test.
    g_alarms = {};
    g_warnEngine.Reset();
}

TEST_F(Hosts, TheCommandThatWaitedForTheSecondHostFollowsIt)
{
    ConnectOnDemand();
    GoOnline();
    g_state.hasRiskLevels = true;
    frame->isUnattended = true;
    // The host turns the login down, so the command sent next can't be carried out yet.
    host->SetBehaviour({ .loginRefusal = "今日维护" });
    frame->SendMessage(WM_COMMAND, CommandDsHostConnected);
    Find("600000");
    // Another page is in front now. If the grid comes up later, only the command that was kept can
    // have brought it.
    ASSERT_FALSE(InFront<CGridView>());
    host->SetBehaviour({});
    ASSERT_TRUE(g_shell.connectExtendedHost());
    EXPECT_TRUE(robot.WaitUntil([] { return InFront<CGridView>() != nullptr; }, patience));
}

TEST_F(Hosts, ANewDayWaitsForTheFormulaEditorAndAsksNothing)
{
    GoOnline();
    Find(Future()->code);
    const std::string future = CodeInFront();
    // The made market day is a Friday, so three days on is the Monday. The clock is put at 9 *
    // 3600 + 1800 seconds, which is 9:30.
    const int next = AddDays(MadeMarketDate, 3);
    host->Clock().Set(next, 9 * 3600 + 1800, 0);
    const CMorningClock morning(next);
    // Counted before the links are dropped, so that a request of the new link can be told from
    // earlier ones.
    const int asked = host->RequestCount(wire::TypeServerInfo);
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    std::string minutes(IntradayTodayBlockSize, '1');
    // A recognisable block of minutes and, below, one daily bar are put into the caches. Both must
    // be readable first, or their later absence would say nothing about the new day.
    WriteIntradayCache(share, 0, 0, minutes);
    const DayRecord bar { .date = MadeMarketDate, .open = 10, .high = 10, .low = 10, .close = 10 };
    WriteCacheRecords(share, { &bar, 1 }, DayCacheComplete);
    // InDialog only sets up what happens in the dialog. The command after this block opens it, and
    // the checks run while it is open.
    InDialog<CFormulaManagerDlg>([&](CFormulaManagerDlg& manager) {
        std::int32_t stamp = 0;
        EXPECT_TRUE(ReadIntradayCache(share, 0, &stamp, minutes));
        EXPECT_FALSE(ReadCacheRecords(share, 1, 1).empty());
        host->DropLinks(); // the new link tells of the new tables
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeServerInfo) > asked && IsBack(); }, patience));
        // The timer may find the new day here but must leave the date alone until the dialog is
        // closed. The caches checked below are already unusable by then.
        Tick(dayTimer);
        robot.Rest();
        EXPECT_EQ(g_state.tradingDate, MadeMarketDate);
        EXPECT_FALSE(ReadIntradayCache(share, 0, &stamp, minutes)) << "the last day's minutes don't stand in for today's";
        EXPECT_TRUE(ReadCacheRecords(share, 1, 1).empty()) << "today's quotes would go into the last day's bar";
        // A bar that is stored again while the day is pending must not be served either, so the
        // request below returns no bars.
        WriteCacheRecords(share, { &bar, 1 }, DayCacheComplete); // as a chart does before the opening
        DayRecord room[1];
        EXPECT_LE(Ask({ .tag = 100 })->RequestBars(share, 0, 1, PeriodDay, 1, room), 0) << "the same";
        manager.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandFormulas);

    // With the dialog gone one tick is enough to begin the day, and the tables expected of the
    // second host carry the same new date.
    Tick(dayTimer);
    EXPECT_EQ(g_state.tradingDate, next);
    EXPECT_EQ(g_dsExpectedHeader.codeVersion, next);
    EXPECT_TRUE(g_bDsConnected);
    EXPECT_EQ(CodeInFront(), future);
    // The change of day went through without asking the user anything.
    EXPECT_TRUE(messages.empty());
}

TEST_F(Hosts, WhatWasLeftOpenOverNightDoesNotHoldBackTheNewDay)
{
    GoOnline();
    Find("600000");
    const int next = AddDays(MadeMarketDate, 3);
    host->Clock().Set(next, 9 * 3600 + 1800, 0);
    const CMorningClock morning(next);
    // Takes the handle and not the object, because the dialog can be gone while this still polls.
    // A hidden window counts as closed: the robot's function runs inside the dialog, which can't
    // be torn down before that returns.
    const auto closes = [&](HWND window, unsigned milliseconds) {
        const auto hasGone = [&] {
            Tick(dayTimer);
            const CWnd* open = CWnd::FromHandle(window);
            return !open || !open->IsWindowVisible();
        };
        return robot.WaitUntil(hasGone, milliseconds);
    };
    // For the cases in which a window has to stay. It is waited out in full, so it is kept far
    // below patience.
    constexpr unsigned shortly = 200;
    // The limit is static and outlives the dialogs, so it is put back after each use. Setting it
    // to 0 makes the user count as away at once.
    const std::uint64_t usual = CHostFrame::awayMilliseconds;
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& alarm) {
        EXPECT_FALSE(closes(alarm.m_hWnd, shortly)) << "the user is there";
        CHostFrame::awayMilliseconds = 0;
        EXPECT_TRUE(closes(alarm.m_hWnd, patience));
        CHostFrame::awayMilliseconds = usual;
        // If the dialog didn't close, this ends it, so that a failed expectation doesn't leave the
        // test hanging.
        alarm.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandSetPriceAlarm);
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& alarm) {
        // Leaves a change in the dialog, which must now keep it open even when the user is away.
        robot.Click(*alarm.GetDlgItem(CPriceWarnEditDlg::AverageCheck));
        // Has to wait until the message box below is up. As long as the alarm dialog is still the
        // waiting one, it queues itself again.
        const std::function<void()> leaveQuestion = [&] {
            if (GetWaitingDialog() == alarm.m_hWnd)
                return robot.Later(leaveQuestion); // it doesn't wait yet
            CHostFrame::awayMilliseconds = 0;
            EXPECT_TRUE(closes(GetWaitingDialog(), patience));
            // Removes the question if it is still there, since MessageBox below wouldn't return
            // otherwise.
            CancelDialogsAbove(alarm.m_hWnd);
        };
        robot.Later(leaveQuestion);
        // Holds up this function while leaveQuestion works. The new day answers the question with
        // cancel but leaves the dialog under it open.
        EXPECT_EQ(alarm.MessageBox("?", {}, MB_OKCANCEL), IDCANCEL);
        EXPECT_FALSE(closes(alarm.m_hWnd, shortly)) << "what was ticked would be lost";
        EXPECT_EQ(g_state.tradingDate, MadeMarketDate);
        CHostFrame::awayMilliseconds = usual;
        alarm.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandSetPriceAlarm);
    InDialog<CTextToolDlg>([&](CTextToolDlg& note) {
        robot.Type("止损");
        CHostFrame::awayMilliseconds = 0;
        EXPECT_FALSE(closes(note.m_hWnd, shortly)) << "what was typed would be lost";
        CHostFrame::awayMilliseconds = usual;
        note.SendMessage(WM_COMMAND, IDCANCEL);
    });
    CTextToolDlg(frame).DoModal();
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    // This dialog belongs to a window beside which the main one can still be used. Being active
    // elsewhere is therefore not enough: it may close only after the pause has passed and while
    // the user is at work.
    InDialog<CChangeRangeDlg>([&](CChangeRangeDlg& range) {
        Tick(clockTimer);
        EXPECT_FALSE(closes(range.m_hWnd, shortly)) << "the user is in it";
        frame->SetActiveWindow();
        EXPECT_FALSE(closes(range.m_hWnd, shortly)) << "he looks something up";
        // Without a pause only the user's presence decides, so the next two checks differ in that
        // alone.
        const int pause = std::exchange(CHostFrame::lookSeconds, 0);
        const auto isUserThere = std::exchange(g_shell.isUserThere, [] { return false; });
        EXPECT_FALSE(closes(range.m_hWnd, shortly)) << "nobody goes on";
        g_shell.isUserThere = isUserThere;
        EXPECT_TRUE(closes(range.m_hWnd, patience)) << "he goes on without it";
        CHostFrame::lookSeconds = pause;
        range.SendMessage(WM_COMMAND, IDCANCEL);
    });
    // The screening dialog opened above doesn't block, so it is looked up among the modeless ones
    // to press its button.
    g_modelessDialogs.Find<CCondSelectDlg>()->SendMessage(WM_COMMAND, CScreeningDlg::ChangeRangeButton);
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        robot.Type("00");
        CHostFrame::awayMilliseconds = 0;
        // The first digits of a code are no work worth keeping, unlike the typed note above.
        EXPECT_TRUE(closes(wizard.m_hWnd, patience)) << "half a code";
        CHostFrame::awayMilliseconds = usual;
        CancelDialogsAbove(frame->m_hWnd);
    });
    // Opens the key wizard, in which the checks above then run.
    robot.Type("6");
    // All the dialogs are closed now, so a single tick has to begin the day.
    Tick(dayTimer);
    EXPECT_EQ(g_state.tradingDate, next);
}

TEST_F(Hosts, ANewDayOfTheSecondHostDoesNotHoldUpThatOfTheMainOne)
{
    GoOnline();
    // Two days in a row, three and four days after the made one: the second round would show
    // whatever the first one left pending.
    for (int next = AddDays(MadeMarketDate, 3), day = 0; day < 2; ++day, ++next) {
        host->Clock().Set(next, 9 * 3600 + 1800, 0);
        const CMorningClock morning(next);
        // Set again for each day, so that the second host's tables are always the first to be out
        // of date.
        g_dsState.isCodeTableOutdated = true; // it was the first to tell
        const auto hasBegun = [&] {
            Tick(dayTimer);
            return g_state.tradingDate == next;
        };
        EXPECT_TRUE(robot.WaitUntil(hasBegun, patience)) << next;
    }
}

TEST_F(Hosts, AClosedDayIsKnownBeforeFuturesWouldGoOn)
{
    GoOnline();
    const int saturday = AddDays(MadeMarketDate, 1);
    host->Clock().Set(saturday, 9 * 3600, 0);
    const CMorningClock morning(saturday, 9);
    // Nothing is known yet. The tick below makes the terminal ask, and the host's answer then sets
    // both the flag and the date.
    EXPECT_FALSE(g_HostOptions.closedDay);
    Tick(dayTimer);
    EXPECT_TRUE(robot.WaitUntil([&] { return g_HostOptions.closedDay && g_nHostToday == saturday; }, patience));
    EXPECT_FALSE(g_state.isTableStale) << "its quotes are still those of Friday";
}

TEST_F(Hosts, WhatTheSecondHostNoLongerListsLeavesWithItsNewTables)
{
    ConnectOnDemand();
    GoOnline();
    // Two ways to new tables: opening a future connects the host, and the mark for an outdated
    // table makes the day timer fetch them over the link that is up.
    const std::function<void()> asks[] = {
        [&] { Find(Future()->code); },
        [&] {
            g_dsState.isCodeTableOutdated = true; // as the host's sign of life tells
            Tick(dayTimer);
        },
    };
    for (const auto& ask : asks) {
        // The host lists one code fewer than the terminal knows, counted anew each round. A table
        // that was only added to would keep the old number.
        const int listed = g_stockTable->GetCount(ExtendedCount) - 1;
        host->SetBehaviour({ .extendedCodeCount = listed });
        ask();
        Tick(clockTimer);
        EXPECT_EQ(g_stockTable->GetCount(ExtendedCount), listed);
        EXPECT_EQ(CodeInFront(), Future()->code);
    }
}

TEST_F(Hosts, OtherInstrumentsInTheStatusBarAreNoNewDay)
{
    GoOnline();
    // The host's grant decides which kind of quote request the terminal sends, so the same choice
    // must be made here to count the right one.
    const auto type = g_HostOptions.secondCodeSet ? wire::TypeQuoteList2 : wire::TypeQuoteList;
    // Waits until another quote request has reached the host and then reports the quotes as
    // changed, which is the moment when a new day could be suspected.
    const auto refresh = [&] {
        const int before = host->RequestCount(type);
        const auto isAsked = [&] {
            Tick(CLinkSupervisor::RefreshTimer);
            return host->RequestCount(type) > before;
        };
        EXPECT_TRUE(robot.WaitUntil(isAsked, patience));
        g_quoteProtocol->events.statusQuotesChanged();
    };
    const auto hasIndexTraded = [] {
        QuoteRecord quote {};
        return g_stockTable->GetQuote(g_stockTable->FindCodeRecord("999999", Shanghai), &quote) && quote.amount > 0;
    };
    // The index must have an amount before the codes are changed, so that the swap to another
    // instrument looks like a drop in trading.
    ASSERT_TRUE(robot.WaitUntil(hasIndexTraded, patience));
    refresh();
    const int asked = host->RequestCount(wire::TypeServerInfo);
    std::ranges::fill(g_state.statusCodes, StatusCode());
    g_state.statusCodes[0] = { Shanghai, "600000" };
    refresh();
    // When this round's quote request has been counted, a server request sent after the first
    // round would have been counted too.
    refresh(); // requests reach the host in their order
    EXPECT_EQ(host->RequestCount(wire::TypeServerInfo), asked);
}

TEST_F(Hosts, ALoginThatTheHostDemandsWaitsForOpenDialogs)
{
    GoOnline();
    InDialog<CFormulaManagerDlg>([&](CFormulaManagerDlg& manager) {
        const int logins = host->RequestCount(wire::TypeLoginAlt);
        host->SetBehaviour({ .loginRefusal = "请重新登录" });
        host->DropLinks();
        // The new link must have tried its login and been given up, so that the demand for a login
        // is really pending while the manager is open.
        EXPECT_TRUE(robot.WaitUntil(
            [&] { return host->RequestCount(wire::TypeLoginAlt) > logins && !g_quoteConnections[0]->IsStarted(); }, patience));
        robot.Rest();
        Tick(clockTimer);
        host->SetBehaviour({});
        // Set up only now, just before the manager is closed, because the login dialog is expected
        // after that and not during the tick above.
        InDialog<CLoginDlg>([&](CLoginDlg& login) { robot.Click(*login.GetDlgItem(IDOK)); });
        manager.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandFormulas);
    EXPECT_TRUE(robot.WaitUntil(IsBack, patience));
}

TEST_F(Hosts, ALoginThatTheHostDemandsIsNotConfirmedByWhatIsTypedForThePage)
{
    GoOnline();
    // The condition never holds, so this simply lets 1100 milliseconds pass while messages go on
    // being handled.
    const auto pauses = [&] { robot.WaitUntil([] { return false; }, 1100); }; // longer than anybody types ahead
    bool isConfirmed = false;
    InDialog<CLoginDlg>([&](CLoginDlg& login) {
        host->SetBehaviour({});
        const int logins = host->RequestCount(wire::TypeLoginAlt);
        for (int i = 0; i < 2; ++i) { // also later, if he still doesn't look
            // Contains two returns, and neither may press the button: it stays enabled and no
            // login reaches the host.
            robot.Type("600036\n21\n");
            EXPECT_TRUE(login.GetDlgItem(IDOK)->IsWindowEnabled());
            EXPECT_EQ(host->RequestCount(wire::TypeLoginAlt), logins);
            pauses();
        }
        // After a pause in the typing, the same key is meant for the dialog and confirms it.
        robot.Key(VK_RETURN);
        isConfirmed = true;
    });
    host->SetBehaviour({ .loginRefusal = "请重新登录" });
    host->DropLinks();
    EXPECT_TRUE(robot.WaitUntil([&] { return isConfirmed && IsBack(); }, patience));
}

TEST_F(Hosts, OverlaysAndTheChosenRowFollowTheirInstrumentsOverANewLogin)
{
    Start({ "offline" });
    auto* grid = InFront<CGridView>();
    for (int row = 0; row < 3; ++row)
        robot.Key(VK_DOWN);
    const std::string chosen = CodeInFront();
    // The first value is 1 for a code that begins with 6 and 0 for others: 600000 gives 1, 000001
    // gives 0.
    OverlayMemory.codes = { { chosen[0] == '6', chosen } };
    Find("600000");
    frame->SendMessage(WM_COMMAND, CommandKlinePage);
    robot.Rest();
    auto* chart = dynamic_cast<ChartUnit*>(InFront<CComView>()->GetFocusUnitOfType(FXT_UNIT));
    ASSERT_TRUE(chart);
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart->GetOverlays().empty(); }, patience));
    // Kept as the text of the code, since the index of the same instrument may be another one
    // after the login.
    const std::string inGrid = g_stockTable->GetCodeRecord(grid->GetCurrentStock())->code;
    frame->SendMessage(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(GetActiveViewCodeIndex()));
    const HWND blocks = CWnd::GetActiveWindow()->m_hWnd;
    // Makes sure that a window of its own has come up, as it must be gone after the login.
    ASSERT_NE(blocks, frame->m_hWnd);

    // Done between remembering and login, so that the reloaded table has other indexes behind the
    // removed code.
    DropSecondShenzhenCode();
    ASSERT_TRUE(frame->OnRelogin());
    ASSERT_TRUE(robot.WaitUntil([&] { return !chart->GetOverlays().empty(); }, patience));
    EXPECT_EQ(chart->GetOverlays()[0]->code, chosen);
    EXPECT_EQ(g_stockTable->GetCodeRecord(grid->GetCurrentStock())->code, inGrid);
    EXPECT_FALSE(IsWindow(blocks));
    // The remembered overlays are global and would show up in the charts of later tests.
    OverlayMemory.codes.clear();
}

TEST_F(Hosts, AChartWhoseReplyNeverComesAsksAgain)
{
    GoOnline();
    // Both kinds of chart are tried, each with an instrument of the main host and one of the
    // second, because each host has its own link and queue.
    for (const auto& [command, type] : { std::pair(CommandKlinePage, FXT_UNIT), std::pair(CommandIntradayPage, ZST_UNIT) }) {
        Find("600000");
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        robot.Rest();
        auto* page = InFront<CComView>();
        CUnit* unit = page->GetFocusUnitOfType(type);
        ASSERT_TRUE(unit);
        const auto* chart = dynamic_cast<const ChartUnit*>(unit);
        for (const CodeRecord* code : { g_stockTable->FindCodeRecord("000001", Shenzhen), +Future() }) {
            unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetGlobalIndex(code)), 0);
            unit->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
            // The answer will still arrive, but under a number that the page no longer accepts. To
            // the chart this is the same as no reply.
            page->NewRequestId(); // replies to what was asked before are not taken
            EXPECT_TRUE(chart->IsLoading()) << code->code;
            CQuoteConnection* link = g_quoteConnections[unit->IsExtended ? 1 : 0];
            // The outdated request should be off the queue before the timer runs, so that the end
            // of loading can only come from a new one.
            ASSERT_TRUE(robot.WaitUntil([&] { return link->GetQueueLength() == 0; }, patience));
            // Ticks at 0, 5, 10, 15 and 20 seconds, five in all, which take the chart past the
            // time that it allows for a reply.
            for (int seconds = 0; seconds <= 20; seconds += 5)
                unit->ProcessMsg(WM_TIMER, UnitTimer5s, 0);
            EXPECT_TRUE(robot.WaitUntil([&] { return !chart->IsLoading(); }, patience)) << code->code;
        }
    }
}

TEST_F(Hosts, APageBehindLeavesTheOneInFrontItsRequests)
{
    GoOnline();
    Find("600000");
    frame->SendMessage(WM_COMMAND, CommandKlinePage);
    robot.Rest();
    auto* page = InFront<CComView>();
    CComView behind;
    ASSERT_TRUE(behind.CreateInFrame(frame, nullptr, 1));
    // Creating the second page may have brought it to the front, and the test needs it behind.
    g_viewList.ActivateView(true, page);
    CUnit* unit = page->GetFocusUnitOfType(FXT_UNIT);
    ASSERT_TRUE(unit);
    unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("000001", Shenzhen)), 0);
    unit->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    // If the page behind took new request numbers for both, the reply that the front chart is
    // waiting for would be turned away.
    behind.SendMessage(WM_PAGE_RELOAD);
    const auto* chart = dynamic_cast<const ChartUnit*>(unit);
    EXPECT_TRUE(chart->IsLoading());
    EXPECT_TRUE(robot.WaitUntil([&] { return !chart->IsLoading(); }, patience / 3)); // after 20 seconds it would ask again
    // The page lives on the stack, so its window is closed before the object goes.
    behind.DestroyWindow();
}

TEST_F(Hosts, TablesThatDoNotLoadEndTheProgramInOrder)
{
    GoOnline();
    Find("600000");
    // While a message stands, windows paint and timers run.
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) {
        messages.emplace_back(text);
        // Every view has to paint while the tables are missing, which would show any that still
        // reaches for a record.
        for (CView* view : g_viewList.GetViews<CView>())
            view->Invalidate();
        for (const int timer : { 1, 7, 9, 10 })
            Tick(static_cast<WPARAM>(timer));
        robot.Rest();
        return IDOK;
    };
    // An empty table makes the loading fail in the middle of the login.
    files::Replace(g_strUserPath + "hq_cache\\shex.tnf", "");
    // Taken beforehand, because the end of the test asks about the window after the frame may have
    // destroyed it.
    const HWND window = frame->m_hWnd;
    EXPECT_FALSE(frame->OnRelogin());
    EXPECT_EQ(g_viewList.GetCount(), 0);
    EXPECT_EQ(messages.back(), "数据初始化错误，程序退出!");
    EXPECT_TRUE(robot.WaitUntil([&] { return !IsWindow(window); }, patience));
}

TEST_F(Hosts, AHostThatPreparesTheDayIsWaitedFor)
{
    GoOnline();
    // Moves the terminal's clock back by 3600000 milliseconds, one hour.
    clocks::SetForTest(clocks::NowMilliseconds() - 3600000); // nine o'clock
    bool wasTold = false;
    InDialog<CAutoCloseMsgDlg>([&](CAutoCloseMsgDlg& notice) {
        wasTold = notice.message.starts_with("行情连接被主站断开");
        notice.SendMessage(WM_COMMAND, IDOK);
    });
    // The notice is expected as a result of this, so its handler had to be set up above.
    host->Stop();
    ASSERT_TRUE(robot.WaitUntil([&] { return wasTold; }, patience));
    robot.Rest();
    // The first message tries a port where nobody answers, the second gives up. Neither may end
    // the search for the host that was lost.
    InDialog<CLoginDlg>([&](CLoginDlg& login) { // to another host, which isn't there either
        HqHosts.port[0] = 1;
        login.SendMessage(WM_COMMAND, IDOK);
        login.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandConnect);

    // All tries after the first pause come to nothing: others follow.
    Tick(preOpenTimer);
    robot.Rest();
    // Up to 12 tries with no host running, followed by up to 18 with one. The search must survive
    // the failures in between.
    TryToComeBack(2);
    EXPECT_TRUE(IsGone());
    StartHost();
    TryToComeBack(3);
    EXPECT_TRUE(IsBack());
    EXPECT_TRUE(messages.empty());
}

TEST_F(Hosts, AMachineThatSleepsThroughThisWaitIsLinkedOnceItIsAwake)
{
    GoOnline();
    constexpr int hour = 3600000;
    clocks::SetForTest(clocks::NowMilliseconds() - hour);
    bool isBack = false;
    InDialog<CAutoCloseMsgDlg>([&](CAutoCloseMsgDlg& notice) {
        StartHost();
        // The clock jumps forward by the hour that it was set back, as it does for a machine that
        // has slept.
        clocks::SetForTest(clocks::NowMilliseconds() + hour);
        // No reconnect timer is ticked here. The clock timer alone has to notice that the waiting
        // time is over.
        Tick(clockTimer);
        isBack = robot.WaitUntil(IsBack, patience);
        notice.SendMessage(WM_TIMER, noticeTimer);
        EXPECT_FALSE(notice.IsWindowVisible()) << "it would hold back the new day";
        notice.SendMessage(WM_COMMAND, IDOK);
    });
    host->Stop();
    EXPECT_TRUE(robot.WaitUntil([&] { return isBack; }, patience));
}

TEST_F(Hosts, AMainHostThatWasGoneForLongIsFoundAgainUnlessTheUserWorksOffline)
{
    GoOnline();
    // Sets up the answer first and then opens the login dialog, which blocks until the given
    // button has been reported to it.
    const auto inLogin = [&](WPARAM command, int press) {
        InDialog<CLoginDlg>([press](CLoginDlg& login) { login.SendMessage(WM_SKINBTN_CLICKED, 0, press); });
        frame->SendMessage(WM_COMMAND, command);
    };
    // Only a decision of the user ends the search. Cancelling a login isn't one, but choosing
    // offline work or disconnecting is.
    const struct { const char* what; std::function<void()> act; bool isFound; } cases[] = {
        { "nobody is there", [] {}, true },
        { "the user thinks better of a new login", [&] { inLogin(CommandConnect, IDCANCEL); }, true },
        { "he chooses to work offline", [&] { inLogin(CommandConnect, CLoginDlg::Offline); }, false },
        { "he disconnects", [&] { frame->SendMessage(WM_COMMAND, CommandDisconnect); }, false },
    };
    for (const auto& [what, act, isFound] : cases) {
        host->Stop();
        ASSERT_TRUE(robot.WaitUntil(IsGone, patience)) << what;
        // Lets the host be missed for up to 12 tries first, so that each action falls into a long
        // absence and not into the first attempts.
        TryToComeBack(2);
        act();
        StartHost();
        TryToComeBack(3);
        EXPECT_EQ(IsBack(), isFound) << what;
        // Links the terminal again by a real login, because the next case begins by losing the
        // host.
        if (!isFound)
            inLogin(CommandConnect, IDOK);
        ASSERT_TRUE(IsBack()) << what;
    }
    EXPECT_TRUE(messages.empty());
}

TEST_F(Hosts, APushReachesEveryPageOnce)
{
    struct CCountingPage : CComView
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            // The reply is looked up only for this message, since in others wParam isn't an index
            // into the list.
            replies += message == WM_QUOTE_REPLY && g_replies[wParam].header.routingTag == CLinkSupervisor::PushTag;
            pushes += message == WM_HQ_PUSH;
            return CComView::WindowProc(message, wParam, lParam);
        }
        int replies = 0, pushes = 0;
    };
    GoOnline();
    Find("600000");
    CComView* first = InFront<CComView>();
    CCountingPage second;
    ASSERT_TRUE(second.CreateInFrame(frame, nullptr, 1));
    host->Clock().Set(MadeMarketDate, 11 * 3600, 0); // it tells only of quotes that have changed
    // Without an entry in the list the page wouldn't be among those that a push is handed to.
    g_viewList.AddView("", &second);
    // Asks again in each round, so the test doesn't depend on the first request falling after the
    // change of the clock.
    const auto isPushed = [&] {
        first->RequestPageQuotes(0);
        return second.pushes > 0;
    };
    EXPECT_TRUE(robot.WaitUntil(isPushed, patience));
    EXPECT_EQ(second.replies, 0); // it would hand the same on once more
    second.DestroyWindow();
}

TEST_F(Hosts, TheHostIsAskedForNewsBetweenTheStatusQuotes)
{
    GoOnline();
    const auto wasAsked = [&] {
        Tick(CLinkSupervisor::RefreshTimer);
        return host->RequestCount(wire::TypeSerials) > 0;
    };
    EXPECT_TRUE(robot.WaitUntil(wasAsked, patience));
}

TEST_F(Hosts, TheCommentsOnADayReachATerminalThatRunsOnAfterItsClose)
{
    GoOnline();
    const std::string comments = g_strUserPath + "hq_cache\\" + NewsFileName(MarketComments);
    const std::string before = files::Read(comments).value_or("");
    const std::string ofToday = text::Format("[%d 15", MadeMarketDate);
    // The expected entries begin with a bracket, the day's date and 15. The check below makes sure
    // that none is in the file yet, so that a match can only be new.
    ASSERT_EQ(before.find(ofToday), std::string::npos);
    host->Clock().Set(MadeMarketDate, 16 * 3600, 0);
    Tick(newsTimer);
    EXPECT_TRUE(robot.WaitUntil([&] { return files::Read(comments).value_or("").find(ofToday) != std::string::npos; }, patience));
}

TEST_F(Hosts, ABreakAfterTheCloseLeavesNoListHalfEmpty)
{
    // Starts the host's clock at 16 * 3600 seconds, 16:00, when the quotes no longer change by
    // themselves.
    StartHost(MadeMarketDate, 16 * 3600);
    Start({ "connect" });
    // Yields true once for each link: the second call must find nothing due, and after the drop it
    // becomes due again.
    const auto isDue = [&] {
        Tick(CLinkSupervisor::ReconnectTimer);
        return RefreshAllQuotesIfDue(0);
    };
    EXPECT_TRUE(robot.WaitUntil(isDue, patience));
    EXPECT_FALSE(isDue());
    host->DropLinks();
    EXPECT_TRUE(robot.WaitUntil(isDue, patience));
}

TEST_F(Hosts, ANewNoticeReachesWhoIsSignedInAlready)
{
    GoOnline();
    std::string read;
    // The handler for the dialog is set up before the host gets the notice, since the dialog may
    // appear at any time from then on. The serial has to differ for a notice to count as new.
    const auto publish = [&](int serial, const char* notice) {
        InDialog<CUrgentNoticeDlg>([&](CUrgentNoticeDlg& dialog) {
            read = dialog.text;
            dialog.PostMessage(WM_CLOSE); // a key would come too early
        });
        host->SetBehaviour({ .notice = notice, .noticeSerial = serial });
    };
    // This one must arrive over the link that is already up, through the refresh timer. The second
    // comes with a new link and without a tick.
    publish(1, "今日休市");
    const auto isRead = [&] {
        Tick(CLinkSupervisor::RefreshTimer);
        return read == "今日休市";
    };
    EXPECT_TRUE(robot.WaitUntil(isRead, patience));

    publish(2, "明日开市");
    host->DropLinks();
    EXPECT_TRUE(robot.WaitUntil([&] { return read == "明日开市"; }, patience)) << "the new link tells of it at once";
}

TEST(AutoCloseMsg, CountsDownAndClosesUnlessItHasNoSeconds)
{
    constexpr int countdown = 1727;
    // Three ticks take 3 down to 2, 1 and 0, and the label is collected after each. With 0 there
    // is no countdown, so the label stays empty.
    const std::pair<int, std::string> cases[] = { { 3, "2秒1秒0秒" }, { 0, "" } };
    for (const auto& [seconds, expected] : cases) {
        CRobot robot;
        CAutoCloseMsgDlg notice;
        notice.secondsLeft = seconds;
        std::string shown;
        robot.Later([&] {
            notice.secondsLeft = seconds; // whatever the real clock did meanwhile
            for (int tick = 0; tick < 3; ++tick) {
                notice.SendMessage(WM_TIMER, noticeTimer + 1);
                notice.SendMessage(WM_TIMER, noticeTimer);
                shown += notice.GetDlgItem(countdown)->GetWindowText();
            }
            // Nothing else would end this dialog, and its result then differs from the one that
            // the countdown gives.
            if (seconds == 0)
                notice.EndDialog(IDCANCEL);
        });
        EXPECT_EQ(notice.DoModal(), seconds ? IDOK : IDCANCEL);
        EXPECT_EQ(shown, expected);
    }
}

TEST(AutoCloseMsg, TakesNothingOfACodeThatIsTypedForThePageAndLaterClosesByReturn)
{
    CRobot robot;
    CWnd page;
    page.Create("Window", "", WS_POPUP | WS_VISIBLE, { 0, 0, 300, 200 }, nullptr, 0);
    CEdit code;
    // With this style the field takes a return as text, so one that slipped through from the
    // notice would show up as a line break.
    code.Create(WS_CHILD | WS_VISIBLE | ES_MULTILINE | ES_WANTRETURN, { 0, 0, 100, 100 }, &page, 1);
    code.SetFocus();
    auto notice = std::make_unique<CAutoCloseMsgDlg>(&page);
    bool isStillThere = false;
    robot.Later([&] {
        robot.Type("600000\n");
        // Noted before the pause: the return at the end of the typed code must not have closed the
        // notice.
        isStillThere = notice->m_hWnd != 0;
        robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(notice->DoModal(), IDOK);
    EXPECT_TRUE(isStillThere);
    // The notice goes first and the remaining messages are handled, so that a key passed on late
    // would have reached the field before it is read.
    notice.reset();
    robot.Rest();
    EXPECT_EQ(code.GetWindowText(), "") << "nor does the page";
}

} // namespace
