/*
 * Tests how the terminal lives with its quote host: broken links, failed and repeated logins, new
 * trading days, and the dialogs and notices that come in between. A test typically starts the host
 * or goes offline, changes the host through SetBehaviour, DropLinks, Stop or its clock, and waits
 * until the terminal's globals and windows show the result. A handler for InDialog is handed over
 * before the call that opens the dialog, because that call is busy until the dialog closes. From
 * HearMessages on, message boxes are collected in messages, so an empty list means that the user
 * was not bothered.
 */
#include "data/bridge/ModuleServices.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/TaskbarNotifier.h"
#include "data/formula/select/CondSelectDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/login/HostSpeedTestDlg.h"
#include "data/login/LoginDlg.h"
#include "data/pages/com/ComView.h"
#include "data/pages/PageServices.h"
#include "data/quote/MainConfig.h"
#include "data/quote/ReplyRecords.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/RefreshQuotesDlg.h"
#include "data/store/RefreshChecks.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/Files.h"
#include "platform/ui/Theme.h"
#include "tests/WebServer.h"
#include "tests/data/shell/Life.h"

#include <cstring>

namespace
{

TEST_F(Life, ABrokenLinkComesBackByItselfWithFreshQuotes)
{
    GoOnline();
    Find("600000");
    ASSERT_TRUE(robot.WaitUntil([&] { return IsFresh("600000"); }, patience));
    // Counted before the links drop. IsBack alone would not do below, since the flag may still be
    // set from the old link.
    const int logins = host->RequestCount(wire::TypeLoginAlt);

    // Four hours on from the 10:00 that StartHost sets, so that quotes from before the break do
    // not pass for fresh ones.
    host->Clock().Set(MadeMarketDate, 14 * 3600, 0);
    host->DropLinks();
    // It may be back before anybody sees it gone.
    ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > logins && IsBack(); }, patience));
    EXPECT_EQ(host->RequestCount(wire::TypeLoginAlt), logins + 1); // a new link knows nothing of the old login
    EXPECT_TRUE(robot.WaitUntil([&] { return IsFresh("600000"); }, patience));
    EXPECT_EQ(CodeInFront(), "600000");
    EXPECT_TRUE(messages.empty());
}

TEST_F(Life, TheStatusBarNamesTheHostAndALostLinkCannotBeOverlooked)
{
    StartHost();
    // Written after StartHost has made the entry for this host and before the terminal starts. The
    // text of the pane has to begin with this name.
    ini::SetText(g_strHomePath + "Revazez.dll", "HQHOST", "HostName01", "北京联通");
    Start({ "connect" });
    HearMessages();
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    CMainStatusBar* bar = nullptr;
    for (CWnd* child = frame->GetFirstChild(); child && !bar; child = child->GetNextSibling())
        bar = dynamic_cast<CMainStatusBar*>(child);
    ASSERT_TRUE(bar);
    // Rest lets pending painting finish before the pixel is read. The point lies 3 pixels inside
    // the corner of the pane, to meet its background and not its text.
    const auto ground = [&] {
        robot.Rest();
        CClientDC dc(bar);
        const CRect pane = bar->GetPaneRect(CMainStatusBar::HostPane);
        return dc.GetPixel(pane.left + 3, pane.top + 3);
    };
    EXPECT_EQ(bar->GetPaneText(CMainStatusBar::HostPane), "北京联通 本地行情主站");
    // A copy, taken while the link stands, since g_scheme itself changes when the link is lost.
    const ColorScheme live = g_scheme;
    const COLORREF calm = ground();

    // Set before the links drop. Otherwise the terminal could log in again at once, and the lost
    // state would be over before the checks below.
    host->SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } }); // it takes links and says nothing
    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil(IsGone, patience));
    ASSERT_TRUE(robot.WaitUntil([&] { return g_scheme != live; }, patience));
    // Prices must look different while the link is down, as they may be out of date. Names of
    // instruments stay true, so their colour must not change.
    for (const SchemeWord price : { SchemeRise, SchemeFall, SchemeGridRise, SchemeGridFall, SchemeGridValue })
        EXPECT_NE(g_scheme[price], live[price]) << price;
    EXPECT_EQ(g_scheme[SchemeGridName], live[SchemeGridName]);
    EXPECT_EQ(ground(), GetTheme().warning);

    host->SetBehaviour({});
    // The terminal may hold a link whose login met silence. Dropping it makes the terminal log in
    // anew, now to a host that answers.
    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    EXPECT_TRUE(robot.WaitUntil([&] { return g_scheme == live; }, patience));
    EXPECT_EQ(ground(), calm);
}

TEST_F(Life, ThePageBesideTheLoginIsToldWhoAsks)
{
    CWebServer site([](const std::string&) { return CWebServer::Page("news"); });
    StartHost();
    host->SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } });
    // The address of the site is known only at run time, so the entry is written here. The
    // placeholder in it has to reach the site as ProgramVersion, which the last check reads from
    // the first path asked for.
    files::Replace(
        g_strHomePath + "uioptions.dll", "[EMBUI]\r\n[LOGIN]\r\nAdvertising=" + site.Address("/?version=##mainexe_ver##") + "\r\n");
    InDialog<CLoginDlg>([&](CLoginDlg& login) {
        // Both must have happened before the links drop: the page was fetched, and a login is
        // waiting for its answer.
        const auto isAsked = [&] { return !site.GetPaths().empty() && host->RequestCount(wire::TypeLoginAlt) > 0; };
        EXPECT_TRUE(robot.WaitUntil(isAsked, patience));
        host->SetBehaviour({});
        HearMessages(); // what may be the matter
        host->DropLinks();
        // The button is enabled again once the first login has failed. Return then starts a second
        // one, which the host answers.
        EXPECT_TRUE(robot.WaitUntil([&] { return login.GetDlgItem(IDOK)->IsWindowEnabled(); }, patience));
        robot.Key(VK_RETURN);
    });
    Start({ "connect" });
    ASSERT_FALSE(site.GetPaths().empty());
    EXPECT_EQ(site.GetPaths()[0], std::string("/?version=") + ProgramVersion);
}

// There is no main window yet when he types.
TEST_F(Life, ACodeTypedRightAfterSigningInOpensOnTheFirstPage)
{
    StartHost();
    host->SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } });
    InDialog<CLoginDlg>([&](CLoginDlg& login) {
        const CWnd& button = *login.GetDlgItem(IDOK);
        ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > 0; }, patience));
        robot.Type("000001\n"); // goes with the login that fails
        // Slows the second login down, so that the button can be seen disabled and the code is
        // typed while the login is still under way.
        host->SetBehaviour({ .delayMilliseconds = 200 });
        HearMessages(); // what may be the matter
        host->DropLinks();
        ASSERT_TRUE(robot.WaitUntil([&] { return button.IsWindowEnabled(); }, patience));
        robot.Key(VK_RETURN);
        // Waits until Return has really started the login. Keys typed earlier would still belong
        // to the dialog at rest.
        ASSERT_TRUE(robot.WaitUntil([&] { return !button.IsWindowEnabled(); }, patience));
        robot.Type("\n601398\n"); // the first Return is impatience
        // Takes the delay away again, so that the rest of the start is not slowed down.
        host->SetBehaviour({});
    });
    Start({ "connect" });
    EXPECT_TRUE(robot.WaitUntil([&] { return CodeInFront() == "601398"; }, patience)) << CodeInFront();
    EXPECT_FALSE(IsWindow(g_hLoginDlg));
}

TEST_F(Life, ACodeTypedRightAfterGoingOfflineOpensOnTheFirstPage)
{
    StartHost();
    host->SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } });
    InDialog<CLoginDlg>([&](CLoginDlg& login) {
        CWnd &offline = *login.GetDlgItem(CLoginDlg::Offline), &settings = *login.GetDlgItem(CLoginDlg::SettingsButton);
        ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > 0; }, patience));
        HearMessages(); // what may be the matter
        host->DropLinks();
        // The button cannot be clicked while the first login is pending, so the test waits for its
        // failure.
        ASSERT_TRUE(robot.WaitUntil([&] { return offline.IsWindowEnabled(); }, patience));
        robot.Click(offline);
        // The dialog has been decided, but its window is still there and the handler still runs.
        // That is the moment in which the code is typed.
        ASSERT_TRUE(robot.WaitUntil([&] { return login.HasEnded(); }, patience));
        EXPECT_FALSE(settings.IsWindowEnabled()); // the window goes at any moment, and a dialog of its own with it
        robot.Type("601398\n");
    });
    Start({ "connect" });
    EXPECT_TRUE(robot.WaitUntil([&] { return CodeInFront() == "601398"; }, patience)) << CodeInFront();
}

TEST_F(Life, QuotesHurryAgainOnceTheSessionOfAdvancedQuotesIsBack)
{
    GoOnline();
    // Set by hand while the page opens and cleared again afterwards, as if the session had been
    // away and come back.
    g_bLevel2Login = 1; // nobody watches its session
    Find("600000");
    g_bLevel2Login = 0;
    const int before = host->RequestCount(wire::TypeQuotes);
    // More than three further requests are needed, so one or two that were already on their way
    // prove nothing. With 5 before, the wait ends at 9.
    EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeQuotes) > before + 3; }, patience));
}

TEST_F(Life, ABrokenLinkComesBackBehindTheTradeLogin)
{
    GoOnline();
    const int logins = host->RequestCount(wire::TypeLoginAlt);
    // The handler runs inside DoModal below. The link must recover while the dialog is open, and
    // only then does IDCANCEL let DoModal return.
    InDialog<CLoginDlg>([&](CLoginDlg& login) {
        host->DropLinks();
        EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > logins && IsBack(); }, patience));
        login.SendMessage(WM_COMMAND, IDCANCEL);
    });
    CLoginDlg login(frame);
    login.startupMode = 0;
    login.tradeLoginOnly = 1;
    login.DoModal();
    EXPECT_TRUE(IsBack());
    EXPECT_TRUE(messages.empty());
}

TEST_F(Life, AHostMayDieWhileADialogIsOpen)
{
    GoOnline();
    Find("600000");
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        host->Stop();
        EXPECT_TRUE(robot.WaitUntil(IsGone, patience));
        // One try after the other comes to nothing, until a notice says so.
        const auto getNotice = [] {
            constexpr int inside = 20;
            const CRect screen = GetWorkArea();
            return dynamic_cast<CTaskbarNotifier*>(CWnd::WindowFromPoint({ screen.right - inside, screen.bottom - inside }));
        };
        // Tries are asked for directly, which spares the waits between them. Rest lets the posted
        // message start its try first; without it, IsConnecting could still be false and the loop
        // would run ahead.
        for (int i = 0; i < 6; ++i) {
            frame->PostMessage(WM_QUOTE_RECONNECT, 0, 0);
            robot.Rest();
            robot.WaitUntil([] { return !g_quoteConnections[0]->IsConnecting(); }, patience);
        }
        EXPECT_TRUE(robot.WaitUntil([&] { return getNotice() != nullptr; }, patience));
        // Closes the wizard, without which the SendMessage below would not return.
        robot.Key(VK_ESCAPE);
    });
    frame->SendMessage(WM_COMMAND, CommandWizard);
    EXPECT_TRUE(messages.empty()) << "a box would hold up the new day until somebody closes it";
    EXPECT_EQ(CodeInFront(), "600000");

    StartHost(); // where it was
    InDialog<CLoginDlg>([&](CLoginDlg& login) { robot.Click(*login.GetDlgItem(IDOK)); });
    frame->SendMessage(WM_COMMAND, CommandConnect);
    EXPECT_TRUE(IsBack());
    EXPECT_EQ(CodeInFront(), "600000");
    EXPECT_TRUE(robot.WaitUntil([&] { return IsFresh("600000"); }, patience));
}

TEST_F(Life, WhoStartedOfflineGoesOnlineLater)
{
    StartHost();
    Start({ "offline" });
    HearMessages();
    Find("600000");
    // He thinks better of it, and then does it.
    for (const int press : { IDCANCEL, IDOK }) {
        InDialog<CLoginDlg>([&, press](CLoginDlg& login) { robot.Click(*login.GetDlgItem(press)); });
        frame->SendMessage(WM_COMMAND, CommandConnect);
        // Checked without waiting: the command comes back only after the dialog is done, and by
        // then the link must stand after IDOK and be absent after IDCANCEL.
        EXPECT_EQ(IsBack(), press == IDOK);
    }
    EXPECT_EQ(CodeInFront(), "600000");
    EXPECT_TRUE(robot.WaitUntil([&] { return IsFresh("600000"); }, patience));

    // A login that is called off leaves a standing link as it was.
    InDialog<CLoginDlg>([&](CLoginDlg& login) { robot.Click(*login.GetDlgItem(IDCANCEL)); });
    frame->SendMessage(WM_COMMAND, CommandConnect);
    EXPECT_TRUE(robot.WaitUntil(IsBack, patience));
}

TEST_F(Life, AHostThatIsChosenByItsSpeedIsLinkedAndThePasswordStaysKept)
{
    StartHost();
    // A second host with ports of its own. It is created directly, because StartHost would replace
    // the first one.
    CQuoteHost other({ .isSmall = true, .date = MadeMarketDate, .second = 10 * 3600, .speed = 0 });
    ASSERT_TRUE(other.Start());
    const std::string hosts = g_strHomePath + "Revazez.dll", user = g_strUserPath + "usercomm.ini";
    // StartHost has written a HostNum of 1, so this must follow it. The first entry is then the
    // fixture's host and the second is the other one.
    ini::SetInt(hosts, "HQHOST", "HostNum", 2);
    ini::SetText(hosts, "HQHOST", "HostName01", "上海电信");
    ini::SetText(hosts, "HQHOST", "IPAddress02", "127.0.0.1");
    ini::SetInt(hosts, "HQHOST", "Port02", other.MainPort());
    ini::SetText(user, "USER", "UserName", "wang");
    ini::SetInt(user, "USER", "SavePass", 1);
    Start({ "offline" });
    HearMessages();
    // Opens the speed test, waits until it has finished, which enables the button for another run,
    // and then moves through the results with the given key. VK_END takes the last, here the other
    // host, and VK_HOME the first.
    const auto choose = [&](std::uint16_t place) {
        InDialog<CHostSpeedTestDlg>([this, place](CHostSpeedTestDlg& test) {
            EXPECT_TRUE(robot.WaitUntil([&] { return test.GetDlgItem(CHostSpeedTestDlg::AgainButton)->IsWindowEnabled(); }, patience));
            test.GetDlgItem(CHostSpeedTestDlg::HostResults)->SetFocus();
            robot.Key(place);
            robot.Click(*test.GetDlgItem(IDOK));
        });
        frame->SendMessage(WM_COMMAND, CommandHostSpeedTest);
    };
    choose(VK_END);
    EXPECT_EQ(other.RequestCount(wire::TypeLoginAlt), 1);
    EXPECT_EQ(ini::GetInt(user, "USER", "SavePass"), 1);
    EXPECT_TRUE(messages.empty());

    // The first host now refuses the login. One message must end with that host's name, and the
    // terminal must return to the host it was linked to.
    host->SetBehaviour({ .loginRefusal = "今日维护" });
    choose(VK_HOME);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_TRUE(messages[0].ends_with("上海电信"));
    EXPECT_TRUE(robot.WaitUntil(IsBack, patience)) << "at the host before";
}

TEST_F(Life, TheProgramEndsWhileAHostOwesItAnswers)
{
    GoOnline();
    // Keeps the answers to the requests below outstanding when the test body ends. There is
    // nothing to expect here: the test is that the fixture can close the program in this state.
    host->SetBehaviour({ .delayMilliseconds = 1000 });
    Find("600000");
    RefreshAllQuotesIfDue(0); // its window goes with the program
}

TEST_F(Life, QuotesThatCouldNotAllBeRefreshedAreToldAndNotCountedAsFresh)
{
    GoOnline();
    // Makes the refresh last long enough to be cancelled in the first half and to lose its host in
    // the second.
    host->SetBehaviour({ .delayMilliseconds = 300 });
    constexpr int hour = 3600;
    frame->SendMessage(WM_COMMAND, CommandConditionScreening);
    const auto* screening = g_modelessDialogs.Find<CCondSelectDlg>();
    ASSERT_TRUE(screening);
    InDialog<CRefreshQuotesDlg>([&](CRefreshQuotesDlg& refresh) {
        EXPECT_FALSE(screening->IsWindowEnabled()) << "it would screen with what has come so far";
        refresh.SendMessage(WM_COMMAND, IDCANCEL); // the user doesn't wait for them
    });
    // False after the user's cancel, so the caller does not go on to compute. No message is due,
    // since he knows what he did.
    EXPECT_FALSE(RefreshQuotesToScreen(hour, false));
    EXPECT_TRUE(screening->IsWindowEnabled());
    EXPECT_TRUE(messages.empty());

    // Runs while the call below is waiting for answers, so the host dies in the middle of the
    // refresh.
    robot.Later([&] { host->Stop(); });
    // Unlike a cancel, a failure returns true: the caller may go on with what has come, but the
    // user is told that the results may be inaccurate.
    EXPECT_TRUE(RefreshQuotesToScreen(hour, false));
    EXPECT_EQ(g_quotesRefreshEnd, RefreshEnd::Incomplete);
    ASSERT_FALSE(messages.empty());
    EXPECT_EQ(messages.back(), "行情没有全部刷新,可能会导致结果不准确!");

    messages.clear();
    StartHost();
    frame->PostMessage(WM_QUOTE_RECONNECT, 0, 0); // else it comes to that in its own time
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    EXPECT_TRUE(RefreshAllQuotesIfDue(hour));
    // The last end was Incomplete, so Complete shows that a new refresh was made although the hour
    // was not over.
    EXPECT_EQ(g_quotesRefreshEnd, RefreshEnd::Complete);
    EXPECT_TRUE(messages.empty());
}

TEST_F(Life, AnotherDayBringsItsInstrumentsByItself)
{
    GoOnline();
    Find("600000");
    const int next = AddDays(MadeMarketDate, 3); // after the weekend
    // 9 * 3600 + 1800 is 34200 seconds, which is 9:30.
    host->Clock().Set(next, 9 * 3600 + 1800, 0);
    const CMorningClock morning(next);
    constexpr WPARAM dayTimer = 2;
    // The timer message is sent by hand, so that the test need not wait for the real timer.
    frame->SendMessage(WM_TIMER, dayTimer);
    EXPECT_TRUE(robot.WaitUntil([&] { return g_state.tradingDate == next; }, patience));
    EXPECT_TRUE(robot.WaitUntil(IsBack, patience));
    EXPECT_EQ(CodeInFront(), "600000");
    EXPECT_TRUE(messages.empty());
}

// Long before the opening, the first quotes of the day would go into yesterday's bar. Another host begins its day only after the
// terminal has asked it in vain.
TEST_F(Life, TheHostsFirstQuotesOfADayBringItsInstruments)
{
    GoOnline();
    constexpr int hour = 3600, night = 5 * hour;
    const int monday = AddDays(MadeMarketDate, 3);
    // The first day begins at 8:00, without the terminal having asked for it. The second begins at
    // 10:00, after a question that brought nothing.
    for (const auto& [next, begins, isAskedBefore] : { std::tuple(monday, 8 * hour, false), std::tuple(monday + 1, 10 * hour, true) }) {
        host->Clock().Set(next, night, 0);
        const CMorningClock morning(next);
        // Each poll sends the refresh timer itself, so the wait drives the requests. The day may
        // begin only after the terminal holds the host's quote of the night.
        const auto knowsIndexes = [&] {
            frame->SendMessage(WM_TIMER, CLinkSupervisor::RefreshTimer);
            return IsFresh("999999");
        };
        ASSERT_TRUE(robot.WaitUntil(knowsIndexes, patience));
        if (isAskedBefore) {
            g_hostClockOffset[0] = 0;
            // The terminal learns the host's date from this, but its trading date must remain the
            // old one, as the host has not begun the day. Only then is the second case really
            // tested.
            frame->SendMessage(WM_TIMER, CHostFrame::DayTimer);
            ASSERT_TRUE(robot.WaitUntil([&] { return g_nHostToday == next; }, patience));
            ASSERT_NE(g_state.tradingDate, next);
        }
        host->Clock().Set(next, begins, 0);
        const auto hasBegun = [&] {
            frame->SendMessage(WM_TIMER, CLinkSupervisor::RefreshTimer);
            return g_state.tradingDate == next;
        };
        EXPECT_TRUE(robot.WaitUntil(hasBegun, patience)) << next;
    }
}

// Tables change between logins: instruments come and go, and the numbers of all others with them.
TEST_F(Life, PagesOfEveryKindKeepTheirInstrumentsOverANewLogin)
{
    // The grid has no command, as it is simply what is in front after Start. It must therefore
    // stay first in the list.
    const struct
    {
        const char* name;
        int command; // from the page of one instrument
    } pages[] = { { "grid", 0 }, { "day", CommandIntradayPage }, { "bars", CommandKlinePage }, { "instruments", CommandMultiInstruments },
        { "periods", CommandMultiPeriods } };
    Start({ "offline" });
    for (const auto& page : pages) {
        if (page.command) {
            Find("600000");
            frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(page.command));
            robot.Rest();
        }
        const std::string before = CodeInFront();
        const int number = GetActiveViewCodeIndex();
        CView* view = g_viewList.ActiveView();

        const std::string table = g_strUserPath + "hq_cache\\szex.tnf";
        std::string bytes = *files::Read(table);
        // Skips the header and the first record and cuts out the second, so the records behind it
        // move up by one. Each pass removes another one, which is why the number is read anew for
        // each page.
        bytes.erase(sizeof(TnfHeader) + sizeof(CodeRecord), sizeof(CodeRecord)); // the second one is listed no more
        files::Replace(table, bytes);
        // Called directly, so the changed table is taken over without any host.
        frame->OnRelogin();
        robot.Rest();
        // The view must be the same object as before: pages are brought up to date in place and
        // not opened again.
        EXPECT_EQ(g_viewList.ActiveView(), view) << page.name;
        EXPECT_EQ(CodeInFront(), before) << page.name;
        if (page.command) {
            // The code is the same but its number is one lower, for example 99 after 100. A page
            // that kept the old number would show the neighbour.
            EXPECT_EQ(GetActiveViewCodeIndex(), number - 1) << page.name;
        }
        if (auto* units = dynamic_cast<CUnitView*>(view)) {
            // Each unit must point to the record that the new table has for its index, or to null
            // if its index is negative. A pointer kept from the old table would not match.
            units->ForEachUnit([&](int slot, CUnit& unit) {
                const CodeRecord* record = unit.StockIndex < 0 ? nullptr : g_stockTable->GetCodeRecord(unit.StockIndex);
                EXPECT_EQ(unit.Code, record) << page.name << " " << slot;
            });
        }
        robot.Key(VK_NEXT); // and goes on from there
        robot.Rest();
    }
}

TEST_F(Life, TheSecondHostComesBackOnItsOwn)
{
    // Must be in the file before GoOnline starts the terminal, which otherwise need not link to
    // the second host.
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasDS", 1);
    GoOnline();
    const auto isUp = [] { return g_bDsConnected != 0; };
    ASSERT_TRUE(robot.WaitUntil(isUp, patience));
    const int logins = host->RequestCount(wire::ExtLogin);
    host->DropLinks();
    // The count shows that there was a new login, since both flags may still be set from the links
    // just dropped.
    EXPECT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::ExtLogin) > logins && isUp() && IsBack(); }, patience));
}

TEST_F(Life, TheStatusBarHasItsQuotesAtOnce)
{
    GoOnline();
    // An empty slot or a code that the table does not know counts as quoted, so that it does not
    // hold up the wait. A known code needs a price above 0.
    const auto isQuoted = [](const StatusCode& status) {
        const CodeRecord* code = status.code.empty() ? nullptr : g_stockTable->FindCodeRecord(status.code, status.market);
        QuoteRecord quote {};
        return !code || (g_stockTable->GetQuote(code, &quote) && quote.last > 0);
    };
    // Without at least one code, the check below would hold for empty slots alone.
    ASSERT_FALSE(g_state.statusCodes[0].code.empty());
    EXPECT_TRUE(
        robot.WaitUntil([&] { return std::all_of(std::begin(g_state.statusCodes), std::end(g_state.statusCodes), isQuoted); }, patience));
}

TEST_F(Life, WholeMarketsAreRefreshedBeforeTheyAreComputed)
{
    GoOnline();
    // With 0 as the limit, the refresh is due however recent the last one was.
    EXPECT_TRUE(RefreshAllQuotesIfDue(0));
    const auto board = host->Market().Board();
    int checked = 0;
    // Takes every tenth record until the table has no more. Codes that the host's board lacks are
    // skipped before IsFresh, which would dereference null for them.
    for (int i = 0; const CodeRecord* code = g_stockTable->GetCodeRecord(i); i += 10) {
        if (code->market != Shanghai || !board->Find(Shanghai, code->code))
            continue;
        EXPECT_TRUE(IsFresh(code->code)) << code->code;
        ++checked;
    }
    // At least six must have been compared, or the loop could pass by skipping everything.
    EXPECT_GT(checked, 5);
    EXPECT_EQ(CWnd::GetActiveWindow(), frame);
}

TEST_F(Life, AnUpgradeIsAWebPageAtMost)
{
    Start({ "offline" });
    HearMessages();
    std::string opened;
    // Replaces the real opener, so the test starts no browser or program and only notes the
    // target.
    g_shell.open = [&](std::string_view target) { opened = target; };
    // A web address in text is opened, and a path to a file on a server is not. With no text, the
    // address is taken from the notice and ends where the Chinese characters begin.
    const struct
    {
        const char* text;
        const char* notice;
        const char* opened;
    } cases[] = {
        { "http://www.example.com/setup.exe", "新版本", "http://www.example.com/setup.exe" },
        { "\\\\server\\setup.exe", "新版本", "" },
        { "", "请到https://www.example.com/下载", "https://www.example.com/" },
    };
    for (const auto& upgrade : cases) {
        opened.clear();
        messages.clear();
        g_pendingUpgrade = { .flag = 1, .version = 6 };
        text::SetField(g_pendingUpgrade.text, upgrade.text);
        text::SetField(g_pendingUpgrade.notice, upgrade.notice);
        frame->SendMessage(WM_CHECK_UPGRADE);
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_EQ(messages[0].find(upgrade.notice), 0u);
        EXPECT_EQ(opened, upgrade.opened);
        frame->SendMessage(WM_CHECK_UPGRADE); // once is enough
        EXPECT_EQ(messages.size(), 1u);
    }
}

TEST_F(Life, ANoticeLeavesTheKeyboardToWhoTypesACode)
{
    Start({ "offline" });
    UrgentNoticeRecord notice {};
    text::SetField(notice.text, "今日休市");
    notice.value = static_cast<std::uint32_t>(GetTodayDateInt());
    files::CreateFolder(g_strUserPath + "tmp");
    files::Replace(g_strUserPath + "tmp\\user_urgent.dat", { reinterpret_cast<const char*>(&notice), sizeof notice });
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        // The notice arrives while the wizard is open, and must not take the active window from
        // it.
        frame->SendMessage(WM_SHOW_URGENT_NOTICE, UserNotice, 1);
        EXPECT_EQ(CWnd::GetActiveWindow(), &wizard);
        robot.Key(VK_ESCAPE);
    });
    RunKeyWizard(frame, "6");

    bool hasStayed = false;
    InDialog<CUrgentNoticeDlg>([&](CUrgentNoticeDlg& shown) {
        // The Return at the end of the code must not close the notice. The result is kept in a
        // variable, because it is checked after the dialog has gone.
        robot.Type("600000\n");
        hasStayed = CWnd::GetActiveWindow() == &shown;
        shown.PostMessage(WM_CLOSE);
    });
    const std::string before = CodeInFront();
    // The notice that was held back by the wizard is brought up by the next tick of the clock.
    frame->SendMessage(WM_TIMER, CHostFrame::ClockTimer);
    EXPECT_TRUE(robot.WaitUntil([&] { return hasStayed && frame->IsWindowEnabled(); }, patience));
    // Keys that follow right after the notice closes were meant for it, so they must not open
    // another instrument.
    robot.Type("600000\n"); // he hasn't looked up yet
    robot.Rest();
    EXPECT_EQ(CodeInFront(), before);
    // The condition never comes true, so this merely lets the time pass.
    robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
    // Arranged beforehand, because typing the first digit opens the wizard and may not return
    // until it closes.
    robot.Later([&] { robot.Type("00000\n"); });
    robot.Type("6"); // opens the wizard
    EXPECT_TRUE(robot.WaitUntil([&] { return CodeInFront() == "600000"; }, patience));
}

TEST_F(Life, ANoticeThatComesWhileTheProgramIsMinimizedIsShownOnceItIsBack)
{
    Start({ "offline" });
    files::CreateFolder(g_strUserPath + "tmp");
    for (const auto& [file, words] : { std::pair("urgent.dat", "今日休市"), { "user_urgent.dat", "明日休市" } }) {
        UrgentNoticeRecord notice {};
        text::SetField(notice.text, words);
        notice.value = static_cast<std::uint32_t>(GetTodayDateInt());
        files::Replace(g_strUserPath + "tmp\\" + file, { reinterpret_cast<const char*>(&notice), sizeof notice });
    }
    frame->ShowWindow(SW_SHOWMINIMIZED);
    // The service notice is announced twice, yet must be shown once. Nothing may appear while the
    // window is minimized, not even at the tick below.
    for (const int kind : { ServiceNotice, UserNotice, ServiceNotice })
        frame->SendMessage(WM_SHOW_URGENT_NOTICE, static_cast<WPARAM>(kind));
    frame->SendMessage(WM_TIMER, CHostFrame::ClockTimer);
    robot.Rest();
    frame->ShowWindow(SW_RESTORE);

    // The order in which the notices were announced, each brought up by a tick of its own.
    for (const char* words : { "今日休市", "明日休市" }) {
        std::string shown;
        InDialog<CUrgentNoticeDlg>([&](CUrgentNoticeDlg& notice) {
            shown = notice.text;
            frame->SendMessage(WM_TIMER, CHostFrame::ClockTimer); // the next one waits for this one
            notice.PostMessage(WM_CLOSE);
        });
        frame->SendMessage(WM_TIMER, CHostFrame::ClockTimer);
        // A filled text shows that the handler ran, and an enabled frame that the dialog has
        // closed again.
        EXPECT_TRUE(robot.WaitUntil([&] { return !shown.empty() && frame->IsWindowEnabled(); }, patience));
        EXPECT_EQ(shown, words);
    }
    frame->SendMessage(WM_TIMER, CHostFrame::ClockTimer);
    robot.Rest();
    EXPECT_FALSE(IsUrgentNoticeOpen()) << "each is shown once";
}

TEST_F(Life, ModulesHandOverInstrumentsToStepThrough)
{
    Start({ "offline" });
    // The comparison serves as the market: true, or 1, for 600000 and false, or 0, for 399001.
    for (const char* code : { "600000", "399001" })
        g_moduleIndexes.push_back(
            static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(g_stockTable->FindCodeRecord(code, code[0] == '6'))));
    frame->SendMessage(WM_MODULE_COMMAND, ModuleShowList);
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
    // Page Down must step to the next instrument of the list handed over, not to the neighbour in
    // the table.
    robot.Key(VK_NEXT);
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "399001");
    // The list is global and would otherwise remain for the tests that follow.
    g_moduleIndexes.clear();
}

TEST_F(Life, TreesOfIndicatorsWorkTheChart)
{
    Start({ "offline" });
    Find("600000");
    const auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    constexpr WPARAM indicatorTree = 2;
    // A folder stands for no indicator. It is sent first, so that the real entry after it has to
    // work all the same and lead to the page of bars.
    frame->SendMessage(WM_SHELL_FUNCTION, indicatorTree, 65535); // a folder
    frame->SendMessage(WM_SHELL_FUNCTION, indicatorTree, 1);
    robot.Rest();
    EXPECT_EQ(KindOf(page->PageMode), KlinePage);
}

} // namespace
