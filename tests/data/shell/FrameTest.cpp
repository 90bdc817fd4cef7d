/*
 * Drives the main frame by menu commands, keys and mouse clicks, and checks which page, dialog,
 * menu or status text comes of it. Tests that need no host start offline, while Connect first
 * points both links at the test host. Modal dialogs are handled by callbacks that must be
 * registered before the key or command that opens the dialog. Where a test is about what survives
 * a restart, it calls TearDown and Start itself. Settings and options are globals that outlast a
 * single step, so tests that change them put them back.
 */
#include "data/bridge/OutsideModules.h"
#include "data/fxt/FxtUnit.h"
#include "data/frame/TourStop.h"
#include "data/grids/GridView.h"
#include "data/info/hosted/FrameLibraryViews.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/info/web/WebBrowser2.h"
#include "data/manage/CodeBlocksDlg.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/pages/com/ComView.h"
#include "data/controls/HitTests.h"
#include "data/controls/PriceText.h"
#include "data/quote/OemOptions.h"
#include "data/quote/ReplyRecords.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/Schemes.h"
#include "data/shell/SideBars.h"
#include "data/shell/Tour.h"
#include "modules/utilkit/Keys.h"
#include "modules/utilkit/QzvIni.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "tests/ReportFiles.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// Leaves Start to each test, unlike a fixture that starts in SetUp, so that a test can write
// settings and files before the program reads them.
class Frame : public Terminal
{
protected:
    // Writes both ports before Start. It doesn't wait for the link, so a test that depends on one
    // has to wait for g_bHqConnected itself.
    void Connect()
    {
        const std::string file = g_strHomePath + "Revazez.dll";
        ini::SetInt(file, "HQHOST", "Port01", TheHost().MainPort());
        ini::SetInt(file, "DSHOST", "Port01", TheHost().SecondPort());
        Start({ "connect" });
    }
    // Needs an active view of a registered kind, since neither pointer is checked.
    static std::string PageInFront() { return GetPageKind(g_viewList.ActiveView())->name; }
    // 0xE801 is the standard MFC id of the status bar. The cast to a reference throws if the bar
    // has another type.
    CStatusBar& StatusBar() const { return dynamic_cast<CStatusBar&>(*frame->GetControlBar(0xE801)); }
};

// The legs of the tour run side by side. Each page begins where the one before it has ended, so they are the first leg; the other
// stops are shared out in their order.
constexpr int tourLegs = 12;

// Leg 0 takes the stops before "wizard", and the others are split among legs 1 to 11. With 25
// others, leg 1 gets numbers 0 and 1, leg 2 gets 2 and 3, and leg 11 gets 22 to 24. Neighbouring
// legs share a border, so no stop is lost or walked twice.
std::vector<const TourStop*> GetStopsOfLeg(int leg)
{
    const std::vector<const TourStop*> all = TourStop::All();
    const auto others = std::ranges::find(all, std::string_view("wizard"), &TourStop::name);
    const auto begin = [&](int number) {
        // Multiplying before dividing spreads the remainder over the legs and makes the last
        // border fall exactly on the end.
        return number == 0 ? all.begin() : others + (all.end() - others) * (number - 1) / (tourLegs - 1);
    };
    return { begin(leg), begin(leg + 1) };
}

class Tour : public Frame, public testing::WithParamInterface<int>
{};
// Range leaves out its upper end, so the legs run from 0 to 11.
INSTANTIATE_TEST_SUITE_P(Legs, Tour, testing::Range(0, tourLegs));

TEST_P(Tour, FindsWhatEachStopPromises)
{
    WriteReportFiles(g_strHomePath);
    TheHost().SetBehaviour({ .offer = HostOffer::All });
    const std::string hongKongHosts = // the right to Hong Kong's queues has a list of hosts of its own
        text::Format("[DSHOST]\r\nHostNum=1\r\nHostName01=local\r\nIPAddress01=127.0.0.1\r\nPort01=%d\r\n", TheHost().SecondPort());
    // This list has to be in place before Connect starts the program.
    ASSERT_TRUE(files::Replace(g_strHomePath + "qzvcomte.dat", PackQzvIni(hongKongHosts, GetQzvIniPassPhrase())));
    Connect();
    HearMessages();
    for (const SideBar bar : { FunctionSideBar, InfoSideBar })
        ShowSideBar(bar, false); // an earlier test may have left it open, and the charts would have too little room
    const std::string folder = g_strUserPath + "pictures";
    CTour tour(*frame, folder, 0);
    // The walk returns what went wrong at its stops. Comparing with an empty vector makes
    // googletest print every entry on failure.
    EXPECT_EQ(WalkThroughPages(*frame, tour, GetStopsOfLeg(GetParam())), std::vector<std::string>());
    // The host object is reached by other tests too, so its usual behaviour is restored.
    TheHost().SetBehaviour({});
    EXPECT_GT(files::Find(folder + "\\*.png").size(), 4u);
    // The text behind the check is evaluated only on failure, so front isn't called on an empty
    // vector.
    EXPECT_TRUE(messages.empty()) << text::ToUtf8(messages.front());
    EXPECT_EQ(g_settings.colorScheme, 0); // as its user had it
}

TEST_F(Frame, TheFinancialWindowsLoadWhenFirstOpenedAndKeepTheirChoicesAtTheEnd)
{
    WriteReportFiles(g_strHomePath);
    Start({ "offline" });
    // Both entry points are still null after the start, which shows that nothing has been loaded
    // yet.
    EXPECT_FALSE(CreateJJhenbiWnd || CreateF10Wnd);
    const std::string choices = g_strTemplatePath + "cwzb_user\\SelGPInfo.ini";
    // The key 选中股票 starts empty, so text found there at the end must have been written during the
    // run.
    files::Replace(choices, "[MAIN]\r\n多股列表=1\r\n选中股票=\r\n[PARAM]\r\n股票1=600000.[沅浦银行]");
    for (const int command : { CommandSectorComparison, CommandSectorStatements, CommandShareStatements, CommandFundScreening }) {
        frame->SendMessage(WM_COMMAND, command);
        robot.Rest();
        const CWnd* hosted = g_viewList.ActiveView()->GetFirstChild();
        ASSERT_TRUE(hosted) << command;
        // Equal client areas mean that the hosted window fills its page with no strip left over.
        EXPECT_EQ(hosted->GetClientRect(), g_viewList.ActiveView()->GetClientRect());
    }
    // Called by hand because the choices are checked after the program has ended. Googletest calls
    // TearDown again after the body, so it has to bear a second call.
    TearDown();
    EXPECT_EQ(ini::GetText(choices, "MAIN", "选中股票"), "str");
}

TEST_F(Frame, OnlyAltAloneArmsTheMenu)
{
    Start({ "offline" });
    RunFunction(PageFunction, FunctionIntraday);
    robot.Rest();
    // Presses and releases Alt, with or without a digit in between, then presses Up, which opens
    // the menu only if Alt has armed it. Returns whether it was open.
    const auto opensMenu = [&](bool withDigit) {
        robot.KeyDown(VK_MENU, CRobot::Alt);
        if (withDigit)
            robot.Key('3', CRobot::Alt);
        robot.KeyUp(VK_MENU);
        robot.Rest();
        // Empty until the check has run, which keeps "not looked yet" apart from "not open".
        std::optional<bool> isOpen;
        // Scheduled before Up is sent, because an open menu may hold up the caller until Escape
        // closes it.
        robot.Later([&] {
            isOpen = frame->GetMenuBar()->IsOpen();
            if (*isOpen)
                robot.Key(VK_ESCAPE);
        });
        robot.Key(VK_UP);
        robot.WaitUntil([&] { return isOpen.has_value(); }, 60000);
        return isOpen.value();
    };
    EXPECT_FALSE(opensMenu(true));
    EXPECT_TRUE(opensMenu(false));
}

TEST_F(Frame, TheWizardWritesCapitalsAndSaysWhenNothingMatches)
{
    Start({ "offline" });
    // Registered first: the "m" typed at the end opens the wizard and is already in its field when
    // this runs, hence MZZZZZ. One letter still has matches, so the notice starts hidden.
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        const CWnd& notice = *wizard.GetDlgItem(1003);
        EXPECT_FALSE(notice.IsWindowVisible());
        robot.Type("zzzzz");
        EXPECT_EQ(wizard.GetDlgItemText(1001), "MZZZZZ");
        EXPECT_TRUE(notice.IsWindowVisible());
        robot.Key(VK_ESCAPE);
    });
    robot.Type("m");
}

TEST_F(Frame, BehindACodeThatNobodyKnowsTheNextOneBeginsAnew)
{
    Start({ "offline" });
    bool isClosed = false;
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        // The first Enter confirms MZZZZZ, which matches nothing. The digits must then start in an
        // empty field, not run on as MZZZZZ600000.
        robot.Type("zzzzz\n600000\n");
        isClosed = true;
    });
    robot.Type("m");
    ASSERT_TRUE(robot.WaitUntil([&] { return isClosed; }));
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(Frame, AClickBesideTheWizardGivesUpWhatWasTyped)
{
    Start({ "offline" });
    // The second round must show "3" and not "63", which proves that the click has dropped the
    // first digit.
    for (const char* typed : { "6", "3" }) {
        InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
            EXPECT_EQ(wizard.GetDlgItemText(1001), typed);
            robot.Click(*wizard.GetDlgItem(1001));
            EXPECT_TRUE(IsWindow(wizard.m_hWnd)); // this one was inside
            // Only the press happens here, since it closes the wizard. The release follows
            // outside, once Type has returned, as with a real mouse.
            robot.Press(*g_viewList.ActiveView(), { 200, 200 });
        });
        robot.Type(typed);
        robot.Release(*g_viewList.ActiveView(), { 200, 200 });
        robot.Rest(); // the page takes the click now
    }
}

TEST_F(Frame, ACodeThatANoticeHasInterruptedLeavesNothingForTheNextOne)
{
    Start({ "offline" });
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        robot.Type("00");
        // Runs while the message box below is up, so the active window it picks up is the notice.
        robot.Later([&] {
            CWnd* const notice = CWnd::GetActiveWindow();
            // Keys typed on while the notice is in front must not complete the code 00 to 00519.
            robot.Type("519\n");
            frame->SetActiveWindow(); // by a click on the page
            robot.Click(*g_viewList.ActiveView(), { 200, 200 });
            EXPECT_EQ(CWnd::GetActiveWindow(), notice) << "behind the page nobody could close it";
            robot.Click(*notice->GetDlgItem(IDOK));
        });
        ShowMessageBox(frame->m_hWnd, "行情连接已断开!", MB_SERVICE_NOTIFICATION);
        EXPECT_FALSE(wizard.IsWindowVisible());
        // Posted, so that this callback has returned before the wizard closes.
        wizard.PostMessage(WM_CLOSE);
    });
    // Opens the wizard afresh. Were the interrupted 00 still stored somewhere, the code found next
    // wouldn't be 600000.
    robot.Type("6");
    robot.Rest();
    Find("600000");
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(Frame, AClickInTheStatusBarSwitchesTheWizardOfWebPages)
{
    Start({ "offline" });
    g_oemOptions.CanKeyGuyInAll = 1;
    // The option was changed behind the bar's back, so the bar is told to show its state before
    // its pane can be clicked.
    dynamic_cast<CMainStatusBar&>(StatusBar()).ShowState();
    // The switch is on at first: one click turns it off and the second on again, which also leaves
    // it as it was.
    for (const bool isOn : { false, true }) {
        robot.Click(StatusBar(), StatusBar().GetPaneRect(CMainStatusBar::WizardPane).CenterPoint());
        EXPECT_EQ(KeyWizardSwitch, isOn);
        EXPECT_EQ(StatusBar().GetPaneText(CMainStatusBar::WizardPane), isOn ? "键盘精灵:开" : "键盘精灵:关");
    }
    g_oemOptions.CanKeyGuyInAll = 0;
}

TEST_F(Frame, ABrokersNewOptionsAreInForceAtOnce)
{
    constexpr std::uint32_t editionDressed = 2184;
    Start({ "offline" });
    // Written after Start, so these options can take effect only through the message sent next.
    files::Replace(g_strHomePath + "uioptions.dll", "[EMBUI]\r\nResDllName=res_dp1.dll\r\nCanKeyGuyInAll=1\r\n");
    frame->SendMessage(editionDressed);
    EXPECT_TRUE(robot.WaitUntil([&] { return StatusBar().GetPaneText(CMainStatusBar::WizardPane) != ""; }, 30000));
    // Drops every option that was read from the file, so none reaches the next test.
    g_oemOptions = {};
}

TEST_F(Frame, AToolBarThatHidesComesOverThePageWhenTheMouseIsAtItsEdge)
{
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasBigToolBar", 1);
    Start({ "offline" });
    const CControlBar& bar = *frame->GetControlBar(0xE800);
    CView& page = *g_viewList.ActiveView();
    // Measured while the bar is hidden. The same size later shows that the bar lies over the page
    // and doesn't push it down.
    const CRect room = page.GetClientRect();
    EXPECT_FALSE(bar.IsWindowVisible());
    robot.MoveTo(page, { 100, 0 });
    robot.Rest();
    EXPECT_TRUE(bar.IsWindowVisible());
    EXPECT_EQ(page.GetClientRect(), room);
    // Visible alone isn't enough. WindowFromPoint takes screen coordinates and must find a child
    // of the bar there, not the page.
    CPoint onBar = bar.GetClientRect().CenterPoint();
    bar.ClientToScreen(&onBar);
    EXPECT_TRUE(bar.IsChild(CWnd::WindowFromPoint(onBar)));
    robot.MoveTo(page, { 100, 200 });
    EXPECT_FALSE(bar.IsWindowVisible());
}

TEST_F(Frame, EscLeadsPageByPageToTheFirst)
{
    Start({ "offline" });
    Find("600000");
    frame->SendMessage(WM_COMMAND, CommandNews);
    frame->SendMessage(WM_COMMAND, CommandIndicatorDesk);
    // The desk was opened last, so the first Escape uncovers the news, then the chart, then the
    // list. The fourth has nowhere further to go and stays on the list.
    for (const char* page : { "Cjzx", "Com", "Grid", "Grid" }) {
        robot.Key(VK_ESCAPE);
        robot.Rest();
        EXPECT_EQ(PageInFront(), page);
    }
}

TEST_F(Frame, EscLeadsBackToThePlaceInTheListThatTheUserHasSteppedTo)
{
    Start({ "offline" });
    auto* list = dynamic_cast<CGridView*>(g_viewList.ActiveView());
    ASSERT_TRUE(list);
    // Copied before any key is pressed, so later checks compare with the order that the user
    // started from.
    const IndexList rows = list->CopyRowStocks();
    const auto press = [&](std::initializer_list<int> keys) {
        for (const int key : keys)
            robot.Key(key);
        robot.Rest();
    };
    // Return opens the chart of row 0 and two page-downs step to row 2. Escape must carry that
    // step back into the list.
    press({ VK_RETURN, VK_NEXT, VK_NEXT, VK_ESCAPE });
    EXPECT_EQ(list->GetCurrentStock(), rows[2]);
    press({ VK_RETURN });
    Find("600000");
    press({ VK_ESCAPE });
    ASSERT_EQ(PageInFront(), "Grid");
    EXPECT_EQ(list->GetCurrentStock(), rows[2]) << "a look at another share is no step";
}

TEST_F(Frame, AnInstrumentOpensInTheChartThatWasLastInFront)
{
    Start({ "offline" });
    Find("600000");
    CView* first = g_viewList.ActiveView();
    const CodeRecord* index = g_stockTable->FindCodeRecord("399001", Shenzhen);
    // With the chart from Find this makes five openings, yet three charts stay open, so the number
    // is limited.
    for (int i = 0; i < 4; ++i)
        OpenCodeInComView(index, nullptr, true);
    EXPECT_EQ(g_viewList.GetOpenCount<CComView>(), 3);

    // The first chart must have survived that limit. Once it is in front again, the next code has
    // to replace its content and not that of a newer chart.
    static_cast<CMDIChildWnd*>(first->GetParent())->ActivateFrame();
    OpenCodeInCurrentComView(index);
    EXPECT_EQ(g_viewList.ActiveView(), first);
    EXPECT_EQ(CodeInFront(), "399001");
}

TEST_F(Frame, EveryKindOfPageOpensByItsName)
{
    Start({ "offline" });
    for (const auto& [name, icon] :
        { std::pair("HomePage", 132), std::pair("DBTool", 337), std::pair("multipy", 496), std::pair("Com", 449) }) {
        const CView* page = ActivateViewByName(name);
        ASSERT_TRUE(page) << name;
        // Asking a second time must bring back the same view, not create another.
        EXPECT_EQ(ActivateViewByName(name), page);
        EXPECT_EQ(page->GetDocument()->GetDocTemplate()->GetId(), icon);
        // Each round ends on the list, so every page is opened from the same place.
        robot.Key(VK_ESCAPE);
        EXPECT_EQ(PageInFront(), "Grid");
    }
    EXPECT_EQ(ActivateViewByName("Nothing"), nullptr);
}

// What the wizard offers ends neither in an empty page nor in a blank unit.
TEST_F(Frame, NoFunctionOfTheWizardEndsInAnEmptyPlace)
{
    Start({ "offline" });
    HearMessages();
    Find("600000");
    // Goes over a copy, so a function that changed the table couldn't upset the loop.
    for (const KeyWizardEntry& entry : std::vector(KeyWizardTable())) {
        // The first common indicator passes this test, since the lower bound is exclusive, and
        // stands in for the rest of its range.
        if (entry.kind == CommandKind || entry.kind == GridFunction || entry.number == FunctionRelated
            || (entry.number > FunctionFirstCommonIndicator && entry.number <= FunctionLastCommonIndicator))
            continue; // dialogs, and many of one sort
        RunFunction(entry.kind, entry.number);
        robot.Rest();
        EXPECT_TRUE(HasPage(PageInFront())) << entry.key;
        // Only pages made of units have a first unit to check. For other kinds the page itself is
        // all that is asked.
        if (const auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView())) {
            EXPECT_TRUE(HasUnitClass(page->UnitTypes[0])) << entry.key;
        }
    }
}

TEST_F(Frame, ClosesOnlyDialogsThatItHolds)
{
    Start({ "offline" });
    // Gives null unless the active window really is the dialog of blocks, so callers check the
    // result before they use it.
    const auto open = [this] {
        frame->SendMessage(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(GetActiveViewCodeIndex()));
        robot.Rest();
        return dynamic_cast<CCodeBlocksDlg*>(CWnd::GetActiveWindow());
    };
    CWnd* dialog = open();
    ASSERT_TRUE(dialog);
    // The handle is kept because IsWindow can still be asked about it when the dialog object is
    // gone.
    const HWND window = dialog->m_hWnd;
    EXPECT_EQ(open(), dialog);

    constexpr WPARAM middleClickOnCaption = 2;
    CWnd* page = g_viewList.ActiveView();
    // The message carries a dialog's address, but it can also arrive with zero, a small number or
    // another window's address. The frame must close neither the dialog nor the page for these.
    for (const WPARAM other : { WPARAM {}, middleClickOnCaption, reinterpret_cast<WPARAM>(page) })
        frame->SendMessage(WM_CLOSE_MODELESS, other);
    EXPECT_TRUE(IsWindow(window));
    EXPECT_TRUE(IsActiveViewValid());

    robot.Click(*dialog->GetDlgItem(IDCANCEL));
    robot.Rest();
    EXPECT_FALSE(IsWindow(window));
    // The address is stale by now. The frame may compare it with the dialogs it holds, but must
    // not follow it.
    frame->SendMessage(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(dialog)); // a second press that was on its way

    ASSERT_TRUE(open());
    // Otherwise the wait further down would succeed without any key having arrived.
    ASSERT_NE(CodeInFront(), "600000");
    robot.Key(VK_ESCAPE);
    robot.Type("600000\n"); // at once
    EXPECT_TRUE(robot.WaitUntil([this] { return CodeInFront() == "600000"; }));
    EXPECT_TRUE(open()); // and it goes with the frame
}

TEST_F(Frame, AltKeysServeTheChartBeforeTheMenu)
{
    Start({ "offline" });
    const auto opensMenu = [this] {
        bool isOpen = false;
        robot.Later([&] {
            isOpen = frame->GetMenuBar()->IsOpen();
            // Exactly one of the two must be true: the menu is open, or a modal dialog has
            // disabled the frame.
            EXPECT_NE(isOpen, !frame->IsWindowEnabled()); // else the dialog of the parameters
            robot.Key(VK_ESCAPE);
            // One Escape may close only the popup and leave the bar active, so a second one
            // follows if needed.
            if (frame->GetMenuBar()->IsOpen())
                robot.Key(VK_ESCAPE);
        });
        robot.Key('T', CRobot::Alt);
        robot.Rest();
        return isOpen;
    };
    EXPECT_TRUE(opensMenu());
    {
        // A real edit field takes the focus, to show that Alt+T still reaches the menu from there
        // and that Alt+K leaves no letter behind. It is destroyed at the end of the block.
        CEdit field;
        field.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 20), g_viewList.ActiveView(), 1);
        field.SetFocus();
        EXPECT_TRUE(opensMenu());
        field.SetFocus();
        robot.Key('K', CRobot::Alt); // nobody's
        EXPECT_EQ(field.GetWindowText(), "");
    }
    Find("600000");
    Find("96");
    EXPECT_FALSE(opensMenu());
}

TEST_F(Frame, TheHostsNoticeCanBeReadAgain)
{
    Start({ "offline" });
    HearMessages();
    // There is no notice file yet, so the command answers with a message box and not with the
    // dialog.
    frame->SendMessage(WM_COMMAND, CommandHostNotice);
    EXPECT_EQ(messages.size(), 1u); // that there is none

    UrgentNoticeRecord notice {};
    notice.value = 99991231;
    text::SetField(notice.text, "今日休市");
    files::CreateFolder(g_strUserPath + "tmp");
    // The file is simply the bytes of one record, so it must match the struct's layout exactly.
    files::Replace(g_strUserPath + "tmp\\urgent.dat", std::string_view(reinterpret_cast<const char*>(&notice), sizeof notice));
    std::string read;
    // Registered before the command, which comes back only after the dialog has closed.
    InDialog<CUrgentNoticeDlg>([&](CUrgentNoticeDlg& dialog) {
        read = dialog.text;
        dialog.PostMessage(WM_CLOSE); // a key would come too early
    });
    frame->SendMessage(WM_COMMAND, CommandHostNotice);
    EXPECT_EQ(read, "今日休市");
}

TEST_F(Frame, TheStatusBarTellsTheHostsTimeAndAMissingLink)
{
    constexpr WPARAM clockTimer = 7;
    Connect();
    ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 30000));
    // Five hours in seconds. Sending the timer message by hand updates the clock without waiting
    // for the next tick.
    g_hostClockOffset[0] = 5 * 3600;
    frame->SendMessage(WM_TIMER, clockTimer);
    // TimeNow gives hours, minutes and seconds as one number: 221530 / 10000 is 22, plus 5 is 27,
    // and % 24 makes it 3. ToInt takes just the hour from the front of the pane's text.
    EXPECT_EQ(text::ToInt(StatusBar().GetPaneText(CMainStatusBar::ClockPane)), (clocks::TimeNow() / 10000 + 5) % 24);
    g_hostClockOffset[0] = 0;

    frame->SendMessage(WM_COMMAND, CommandDisconnect);
    EXPECT_EQ(StatusBar().GetPaneText(CMainStatusBar::HostPane), "行情未连接");
}

TEST_F(Frame, ComesBackInItsPlace)
{
    Start({ "offline" });
    EXPECT_TRUE(frame->IsZoomed());
    // The frame starts maximised, so it has to be restored before a new position can count as its
    // normal one.
    frame->ShowWindow(SW_SHOWNORMAL);
    frame->MoveWindow({ 30, 40, 730, 540 });
    robot.Rest();
    // Measures the client area in screen coordinates, so a difference in borders or title bar
    // doesn't blur the comparison.
    const auto place = [this] {
        CRect area = frame->GetClientRect();
        frame->ClientToScreen(&area);
        return area;
    };
    const CRect left = place();
    TearDown();
    Start({ "offline" });
    EXPECT_FALSE(frame->IsZoomed());
    EXPECT_EQ(place(), left);

    frame->MoveWindow({ 30, 0, 730, 540 }); // without a window manager; the next one puts a title bar above
    robot.Rest();
    TearDown();
    Start({ "offline" });
    EXPECT_EQ(place().top, GetSystemMetrics(SM_CYCAPTION));
}

TEST_F(Frame, DynamicBlocksHaveTheirSchemeWhileTheyAreInFront)
{
    Start({ "offline" });
    g_settings.dynamicBlockScheme = true;
    // The steps build on each other. A repeated .A must keep scheme 1, and the list brings back
    // scheme 0. Then .a shows that case matters, and Com that the page must be Com2.
    const struct
    {
        const char *page, *code;
        int scheme;
    } steps[] = { { "Com2", ".A", 1 }, { "Com2", ".A", 1 }, { "Grid", "", 0 }, { "Com2", ".a", 0 }, { "Com", ".A", 0 } };
    for (const auto& step : steps) {
        NotifyViewActivate(step.page, step.page, step.code);
        EXPECT_EQ(g_scheme[SchemeBackground], g_schemes[step.scheme].words[SchemeBackground]) << step.page << step.code;
    }
    g_settings.dynamicBlockScheme = false;
    // A difference of 0.00005 still counts as unchanged and one of 0.0002 doesn't, so rounding in
    // stored prices doesn't colour them.
    EXPECT_EQ(GetUpDownColor(10.00005, 10), GetUpDownColor(10, 10));
    EXPECT_NE(GetUpDownColor(10.0002, 10), GetUpDownColor(10, 10));
    EXPECT_FALSE(IsPointInside(0, 0, 5, 5, 5, 3));
}

} // namespace
