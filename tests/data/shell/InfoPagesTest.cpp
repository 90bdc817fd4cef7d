#include "data/bridge/OutsideModules.h"
#include "data/controls/HelpTexts.h"
#include "data/controls/MyControlBar.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/info/hosted/F11View.h"
#include "data/info/hosted/TopicView.h"
#include "data/info/notices/UrgentPopupDlg.h"
#include "data/info/web/HomePageView.h"
#include "data/info/web/PopupBrowserDlg.h"
#include "data/layouts/LayoutList.h"
#include "data/pages/ChartStates.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/SideBars.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/FindInside.h"
#include "tests/data/shell/Life.h"
#include "tests/ReportFiles.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"
#include "tests/WithBrowser.h"

namespace
{

constexpr unsigned Patience = 60000;

struct InfoPages : Terminal
{
    void SetUp() override
    {
        Start({ "offline" });
        HearMessages();
    }

    // Gives null when another kind of view is active, so it serves both to reach a page and to
    // test which page is in front. Callers that go on to use the result need that page to be
    // active.
    template <typename View>
    static View* InFront()
    {
        return dynamic_cast<View*>(g_viewList.ActiveView());
    }
    // Takes only the part behind the internal prefix, such as "topic_results", and lets the
    // program settle before returning, so that the checks can follow directly.
    void Follow(std::string_view command)
    {
        OpenLink(std::string(InternalLinkPrefix) + std::string(command));
        robot.Rest();
    }
    void Key(int key)
    {
        robot.Key(key);
        robot.Rest();
    }
    // Searches anew on each call, because a change of tab or instrument may put another list in
    // front. It needs an active view and gives null if that view shows no list.
    static CListCtrl* ShownList() { return FindShown<CListCtrl>(*g_viewList.ActiveView()); }
    // The text "no list" turns an absent list into a failed comparison with a readable message
    // instead of a null access.
    static std::string Cell(int row, int column) { return ShownList() ? ShownList()->GetItemText(row, column) : "no list"; }
    static std::string Head(int column) { return ShownList() ? ShownList()->GetColumnText(column) : "no list"; }
    // The first table ties the keys 2600000 and 2601398 to the codes 600000 and 601398; the second
    // holds their figures by period. Amounts are in units of ten thousand, so 200000 is shown as
    // 20.00 under a heading in hundreds of millions. The 99 stands in the older row of 600000,
    // where it would show up if a ranking took in periods other than the newest.
    static void WriteIncome()
    {
        files::CreateFolder(g_strFiguresPath + "reportdata");
        files::Replace(
            g_strFiguresPath + "reportdata\\100000002.txt", "T001\tT002\tT003\tT004\n2600000\t600000\t甲\t1\n2601398\t601398\t乙\t1\n");
        files::Replace(g_strFiguresPath + "reportdata\\310101000.txt",
            "T001\tT002\tT003\tT004\tT005\tT006\tT007\tT008\tT009\n2600000\t20260630\t1\t100000\t0\t0\t0\t99\t0\n"
            "2600000\t20260930\t1\t200000\t0\t0\t0\t2\t0\n2601398\t20260930\t1\t300000\t0\t0\t0\t3\t0\n");
    }
};

TEST_F(InfoPages, TheIllustratedDataKeepTheirTabForTheNextInstrument)
{
    WriteIncome();
    Find("600000");
    Key(VK_F11);
    ASSERT_TRUE(InFront<CF11View>());
    // The third tab is chosen by hand here, and the later step to 601398 must stay on it: the same
    // cell then reads 30.00, from 300000.
    robot.Click(*InFront<CF11View>()->GetDlgItem(CF11View::FirstTab + 2));
    robot.Rest();
    EXPECT_EQ(Cell(0, 0) + " " + Head(1) + " " + Cell(0, 1), "2026-09-30 营业收入(亿元) 20.00");
    Find("601398");
    EXPECT_EQ(Cell(0, 1), "30.00");
    EXPECT_EQ(g_viewList.ActiveView()->GetDocument()->GetTitle(), "图文资料-" + std::string(RecordOf(GetActiveViewCodeIndex())->name));
    // Shift and Tab move the focus from the third tab to the one before it, and the space bar
    // presses that one. The robot is called directly because the fixture's Key takes no modifier.
    robot.Key(VK_TAB, CRobot::Shift);
    robot.Key(VK_SPACE);
    EXPECT_TRUE(dynamic_cast<CColorTextButton*>(InFront<CF11View>()->GetDlgItem(CF11View::FirstTab + 1))->GetChecked());
    robot.Click(*InFront<CF11View>()->GetDlgItem(CF11View::Back));
    robot.Rest();
    EXPECT_TRUE(InFront<CComView>());
    EXPECT_EQ(CodeInFront(), "601398") << "the chart follows to what was typed there";
}

TEST_F(InfoPages, TheIllustratedDataOpenOnTheFirstTabThatHasSome)
{
    WriteReportFiles(g_strHomePath);
    Find("010107");
    Key(VK_F11);
    EXPECT_EQ(Cell(0, 0), "现价");
    Find("600000");
    EXPECT_EQ(Head(1), "每股收益(元)") << "the tab that was chosen";
}

TEST_F(InfoPages, ALinkToAPairLaysTheSecondOverThatChartAlone)
{
    // Stands for an overlay the user had already chosen. The link may add its own code to one
    // chart but must leave this list as it is, which the end of the test checks.
    OverlayMemory.codes = { { Shanghai, "999999" } };
    // Joins the codes without a separator, so "601398999999" means two overlays, the linked one
    // first and then the remembered one. A chart page must be in front.
    const auto overlays = [] {
        const auto* chart = dynamic_cast<const ChartUnit*>(InFront<CComView>()->GetUnit(0));
        std::string codes;
        for (const CodeRecord* code : chart->GetOverlays())
            codes += text::Field(code->code);
        return codes;
    };
    Follow("tloverlap_1600000_1601398");
    std::string shown = CodeInFront() + " " + overlays();
    Key(VK_F5);
    shown += ", " + CodeInFront() + " " + overlays();
    // F5 switches between two charts, and either may come first. One carries both overlays and the
    // other only the linked code; the test accepts both orders but requires one of each.
    EXPECT_TRUE(shown == "600000 601398999999, 600000 601398" || shown == "600000 601398, 600000 601398999999") << shown;
    Find("000001");
    Find("600000");
    EXPECT_EQ(overlays().find("601398"), std::string::npos);
    ASSERT_EQ(OverlayMemory.codes.size(), 1u);
    EXPECT_EQ(OverlayMemory.codes[0].code, "999999");
    // The list is global and would lay 999999 over charts in later tests.
    OverlayMemory = {};
}

TEST_F(InfoPages, AnIndexPageChoosesOnlyScriptsOfItsOwnFolder)
{
    // The frame address names a script and, after the comma, its parameter. With "own,7" and
    // 600000 in front, the placeholders become "own 600000 7".
    const std::string folder = g_strFiguresPath + "qzvf11\\";
    files::Replace(folder + "own.qzv", "own {代码} {参数}");
    files::Replace(g_strFiguresPath + "other.qzv", "other");
    files::Replace(folder + "qzvf11_gg.htm", "<iframe src='http://qzvf.test/own,7'></iframe>");
    // Decoded, %5C is a backslash, so the name reads "..\other" and points to the script one
    // folder up. It must not be taken: the own script stays and only its code changes, giving "own
    // 999999 7".
    files::Replace(folder + "qzvf11_zs.htm", "<iframe src='http://qzvf.test/..%5Cother,'></iframe>");
    Find("600000");
    Key(VK_F11);
    const auto shown = [] { return FindInside<CRichEditCtrl>(*g_viewList.ActiveView())->GetWindowText(); };
    ASSERT_TRUE(robot.WaitUntil([&] { return shown() == "own 600000 7"; }, Patience));

    Find("999999");
    auto* index = FindInside<CWebBrowser2>(*g_viewList.ActiveView());
    ASSERT_TRUE(index->WaitUntilShown(Patience));
    robot.Rest();
    EXPECT_TRUE(index->GetAddress().ends_with("qzvf11_zs.htm"));
    EXPECT_EQ(shown(), "own 999999 7");
}

TEST_F(InfoPages, WithoutTheReportModuleOnlyThatPageCloses)
{
    InitDataEngineOnce();
    // A null pointer stands for a report module without this function. The real one is put back
    // before the checks, so that later tests find it again.
    const auto create = std::exchange(CreateF10Wnd, nullptr);
    Key(VK_F11);
    CreateF10Wnd = create;
    EXPECT_EQ(messages, std::vector<std::string> { "组件创建失败!请检查文件的完整性!" });
    // The failure must end with one message and the page gone, while the frame keeps running.
    EXPECT_EQ(g_viewList.GetOpenCount<CF11View>(), 0);
    EXPECT_TRUE(g_state.isFrameRunning);
}

TEST_F(InfoPages, ATopicRanksTheNewestPeriodAndLeadsToTheChart)
{
    WriteIncome();
    Follow("topic_results");
    // The third cell is read to show that it is empty: the older period of 600000 must not appear
    // as a row of its own.
    EXPECT_EQ(Cell(0, 1) + Cell(1, 1) + Cell(2, 1), "乙甲");
    EXPECT_EQ(GetActiveViewCodeIndex(), -1);
    CRect row;
    ShownList()->GetItemRect(1, &row);
    robot.DoubleClick(*ShownList(), { row.left + 5, row.CenterPoint().y });
    robot.Rest();
    EXPECT_TRUE(InFront<CComView>());
    EXPECT_EQ(CodeInFront(), "600000");

    // This fund shares the code 000001 with an instrument listed elsewhere. Only the full key
    // "33#000001" tells them apart, so the double click has to lead by key and not by code.
    files::Replace(g_strFiguresPath + "reportdata\\120108000.txt",
        "T002\tT003\tT004\tT006\tT023\tT025\tT026\tT027\tT028\tT029\n000001\t丙\t混合型\t33#000001\t20200102\t1\t7\t8\t9\t1\n");
    Follow("topicjj_returns");
    ShownList()->GetItemRect(0, &row);
    robot.DoubleClick(*ShownList(), { row.left + 5, row.CenterPoint().y });
    robot.Rest();
    EXPECT_EQ(GetActiveViewCodeIndex(), g_stockTable->GetIndexByKey("33#000001")) << "no share of the same code";

    // The number in the link counts from one, while the tab control counts from zero, hence 3 and
    // 2.
    Follow("topic_results_3");
    EXPECT_EQ(FindInside<CTabCtrl>(*g_viewList.ActiveView())->GetCurSel(), 2);
    Follow("topic_nothing");
    EXPECT_FALSE(ShownList());
}

TEST_F(InfoPages, DeepDataFollowTheInstrumentWhileItHasSome)
{
    WriteIncome();
    // Both get the same industry first, so that the step from one to the other changes only the
    // figures. Further down 600000 gets another value, and the first tab must change with it.
    for (const char* code : { "600000", "601398" })
        g_stockTable->FindCodeRecord(code, Shanghai)->industry = 3;
    for (const char* code : { "999999", "010107", "510050" }) {
        Find(code);
        Key(VK_F9);
        // Taking the messages out in each round means that every code must cause exactly one, and
        // leaves the list empty for the check on 010107 below.
        EXPECT_EQ(std::exchange(messages, {}), std::vector<std::string> { "该品种无深度资料功能" }) << code;
    }
    Find("600000");
    Key(VK_F9);
    EXPECT_EQ(Cell(0, 1) + " " + Cell(1, 1), "20.00 10.00");
    Find("601398");
    EXPECT_EQ(Cell(0, 1), "30.00");
    Find("010107");
    EXPECT_EQ(messages, std::vector<std::string> { "该品种无深度资料功能" });
    // An instrument without deep data is refused with a message, and the page stays with the one
    // it had.
    EXPECT_EQ(CodeInFront(), "601398");

    g_stockTable->FindCodeRecord("600000", Shanghai)->industry = 1; // a bank
    Find("600000");
    const auto* tabs = FindInside<CTabCtrl>(*g_viewList.ActiveView());
    EXPECT_EQ(tabs->GetItemText(0), "资产与负债");
    CRect row, page;
    tabs->GetWindowRect(&row);
    g_viewList.ActiveView()->GetWindowRect(&page);
    // Works out where the illustrated page would put four tabs at this width. Top and height are
    // packed into a point so that one comparison covers both; the centre may differ by one pixel
    // through rounding.
    const CRect illustrated = PlaceF11Tabs(4, page.Width()).tabs[0];
    EXPECT_EQ(CPoint(row.top - page.top, row.Height()), CPoint(illustrated.top, illustrated.Height())) << "the same place on both pages";
    EXPECT_NEAR(row.CenterPoint().x, page.CenterPoint().x, 1);
    Key(VK_ESCAPE);
    EXPECT_EQ(CodeInFront(), "600000") << "the chart follows to what was typed there";
    // The deep data live in the view named "Topic". It is closed so that the next link has to
    // build the page and cannot lean on the instrument left in it. That link opens the figures of
    // 010107, which F9 refused above.
    CloseViewByName("Topic");
    robot.Rest();
    Follow("deep_zq"); // on a fresh page
    EXPECT_EQ(CodeInFront() + Cell(0, 0), "010107现价");
}

TEST_F(InfoPages, TheHomePageListsLayoutsAndGivesKeysToTheWizard)
{
    g_layouts.clear();
    // Seven entries at three to a row leave one alone in the last row, which is the end the test
    // compares. The markup in the display name must come out escaped, and the first character of
    // the short name percent-encoded as UTF-8, so "版7" becomes "%E7%89%887".
    for (int i = 1; i <= 7; ++i)
        g_layouts.push_back({ .shortName = text::Format("版%d", i), .displayName = "<i>" });
    // The placeholder in the .dat file is filled in and the result written to the .htm file of the
    // same name. The page middle007.htm gets no .dat file here and must keep its text.
    files::Replace(g_strHomePath + "webs\\middle003.dat", "@@@CUSTOMPAD@@@");
    files::Replace(g_strHomePath + "webs\\middle007.htm", "as it was");
    Follow("HOMEPAGE");
    ASSERT_TRUE(InFront<CHomePageView>() && InFront<CHomePageView>()->browser.WaitUntilShown(Patience));
    const std::string rows = files::Read(g_strHomePath + "webs\\middle003.htm").value_or("");
    EXPECT_TRUE(rows.ends_with("</tr>\r\n<tr>\r\n<td width=\"33%\"><a href=\"HTTP://QZVWX.TEST/padcode_%E7%89%887\" hidefocus=\"true\">"
                               "&lt;i&gt;</a></td>\r\n</tr>"))
        << rows;
    EXPECT_EQ(files::Read(g_strHomePath + "webs\\middle007.htm"), "as it was");

    g_settings.homePage = "##homepath##webs\\help.htm";
    NotifyHomePageViews();
    robot.Rest();
    CWebBrowser2& browser = InFront<CHomePageView>()->browser;
    ASSERT_TRUE(browser.WaitUntilShown(Patience));
    EXPECT_EQ(browser.GetTitle(), "使用帮助");
    // With the focus inside the browser, typed digits could end in the web page; they must still
    // reach the key wizard.
    browser.SetFocus();
    Find("600000");
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(InfoPages, OnlyAPageOfTheTradeCacheIsDeleted)
{
    // Only the folder directly under the user path counts as the trade cache. The second path also
    // contains "wt_cache", but deeper, and its file must survive; the check tells the two apart by
    // the first letter of "own".
    for (const char* name : { "wt_cache\\zzc.html", "own\\wt_cache\\zzc.html" }) {
        const std::string file = g_strUserPath + name;
        files::CreateFolder(file.substr(0, file.rfind('\\')));
        files::Replace(file, "page");
        OpenLink(file);
        ASSERT_TRUE(InFront<CIEBrowserView>());
        // Sends the timer message itself instead of waiting for the timer to run out.
        InFront<CIEBrowserView>()->SendMessage(WM_TIMER, CIEBrowserView::TradePageTimer);
        EXPECT_EQ(files::Exists(file), name[0] == 'o') << name;
    }
    frame->SendMessage(WM_COMMAND, CIEBrowserView::Close);
    robot.Rest();
    EXPECT_FALSE(InFront<CIEBrowserView>());
}

TEST_F(InfoPages, ThePopupKeepsItsSizeAndAnOutsideAddressItsMacros)
{
    // The empty icon in the page keeps the browser from asking for a favicon, which would add a
    // second path to the list compared below.
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>page"); });
    OpenLink(server.Address("/?qzv_username"), LinkInWindow, Origin::Outside);
    auto* popup = g_modelessDialogs.Find<CPopupBrowserDlg>();
    ASSERT_TRUE(popup && popup->browser.WaitUntilShown(Patience));
    // The macro arrives at the server as it was written, since an address from outside must not
    // have it replaced by user data.
    EXPECT_EQ(server.GetPaths(), std::vector<std::string> { "/?qzv_username" });
    popup->browser.SetFocus();
    Key(VK_RETURN);
    EXPECT_TRUE(popup->IsWindowVisible());
    popup->MoveWindow(30, 40, 500, 400);
    // The client size is what gets stored, not the outer 500 by 400. Reusing an outer size as a
    // client size would enlarge the window by its border at each opening.
    const CSize chosen = popup->GetClientRect().Size();
    popup->OnCancel();
    robot.Rest();
    EXPECT_FALSE(g_modelessDialogs.Find<CPopupBrowserDlg>());
    WriteUserSettings();
    EXPECT_EQ(ini::GetInt(g_strUserPath + "user.ini", "PopIE", "PopIE_Cx"), chosen.cx);

    OpenLink(server.Address("/"), LinkInWindow, Origin::Outside);
    robot.Rest();
    popup = g_modelessDialogs.Find<CPopupBrowserDlg>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->GetClientRect().Size(), chosen) << "it grows by its border";
}

// A site that the edition trusts may forward to whatever its address says.
TEST_F(InfoPages, APageThatSomebodyOutsideHasNamedRunsNoCommandByItself)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<script>location = 'http://q.test/code_600000'</script>"); });
    ini::SetText(g_strHomePath + "Revazez.dll", "Other", "TrustedLinkHosts", server.Address("").substr(std::size("http:/")));
    bool hasAsked = false;
    for (const int mode : { LinkInPage, LinkInWindow }) {
        OpenLink(g_strHomePath + "webs\\help.htm", mode);
        CWebBrowser2& browser =
            mode == LinkInPage ? InFront<CIEBrowserView>()->browser : g_modelessDialogs.Find<CPopupBrowserDlg>()->browser;
        // Wraps the browser's own handler instead of replacing it, so the link is still handled as
        // usual and the test merely learns that it was asked for.
        browser.onVetoed = [&hasAsked, follow = browser.onVetoed](const BrowserLink& link) { hasAsked = true, follow(link); };
        ASSERT_TRUE(browser.WaitUntilShown(Patience));
        // Cleared once the help page is up, so that only a link asked for by the server's page can
        // set it.
        hasAsked = false;
        OpenLink(server.Address("/"), mode, Origin::Outside);
        EXPECT_TRUE(robot.WaitUntil([&] { return hasAsked; }, Patience));
        robot.Rest();
        EXPECT_TRUE(InFront<CIEBrowserView>()) << mode;
        browser.GoBack();
        EXPECT_TRUE(robot.WaitUntil([&] { return browser.GetTitle() == "使用帮助"; }, Patience)) << browser.GetAddress();
    }
    // The same address without the outside origin: here the script's link to 600000 is followed
    // and the chart comes up.
    OpenLink(server.Address("/"));
    EXPECT_TRUE(robot.WaitUntil([] { return InFront<CComView>() != nullptr; }, Patience)) << "where the edition has named it";
}

TEST_F(InfoPages, BackspaceAndAltLeftLeadFromAReportBackToTheList)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>page"); });
    OpenLink(server.Address("/list"), LinkInWindow, Origin::Outside);
    auto* popup = g_modelessDialogs.Find<CPopupBrowserDlg>();
    ASSERT_TRUE(popup && popup->browser.WaitUntilShown(Patience));
    // Each round loads the report again, since the key in the round before has already led back to
    // the list.
    for (const auto& [key, held] : { std::pair { VK_BACK, CRobot::Plain }, { VK_LEFT, CRobot::Alt } }) {
        popup->browser.Navigate(server.Address("/report"));
        ASSERT_TRUE(popup->browser.WaitUntilShown(Patience) && popup->browser.GetAddress().ends_with("/report"));
        popup->browser.SetFocus();
        robot.Key(key, held);
        EXPECT_TRUE(robot.WaitUntil([&] { return popup->browser.GetAddress().ends_with("/list"); }, Patience)) << key;
        // Lets the list finish loading before the next round navigates away from it.
        popup->browser.WaitUntilShown(Patience);
    }
}

TEST_F(InfoPages, AnEditorWhoSignsInLaterFindsPublishingInTheMenu)
{
    // Reads the menu afresh on each call and gives an empty text while the command is not in it,
    // so the wait below notices when the entry is added.
    const auto entry = [this] { return frame->GetMenuBar()->GetMenu().GetMenuString(CommandPublishNotice, MF_BYCOMMAND); };
    EXPECT_EQ(entry(), "");
    OtCacheRecord level {};
    text::SetField(level.text, "A-5");
    SaveOtCacheRecord(level);
    EXPECT_TRUE(robot.WaitUntil([&] { return entry() == "发布通告"; }, Patience));
}

TEST_F(InfoPages, ACodeTypedIntoAWindowBesideThePagesOpensTheWizard)
{
    const auto typeCode = [this](const char* code) {
        bool isOpen = false;
        // The handler is registered before the first character is typed, because that character
        // opens the wizard. For "600000" the 6 goes to the window in focus, and the five zeros and
        // Enter go to the wizard.
        InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
            isOpen = true;
            robot.Type(code + 1);
            robot.Key(VK_RETURN);
        });
        robot.Type({ code, 1 });
        EXPECT_TRUE(robot.WaitUntil([&] { return isOpen; })) << code;
        robot.Rest();
        return CodeInFront();
    };
    OpenLink("http://127.0.0.1:1/", LinkInWindow, Origin::Outside);
    auto* popup = g_modelessDialogs.Find<CPopupBrowserDlg>();
    // Nothing is expected to answer at this address, so the test waits for the browser to report a
    // failure. Typing must work from such a popup too.
    ASSERT_TRUE(popup && robot.WaitUntil([&] { return !popup->browser.GetFailure().empty(); }, Patience));
    popup->browser.SetFocus();
    EXPECT_EQ(typeCode("600000"), "600000");

    INFO_ShowFunc(0, NewsPane, 0, 0, 0, nullptr, 0, nullptr, nullptr, -1, 0);
    robot.Rest();
    EXPECT_EQ(typeCode("601398"), "601398");
}

TEST_F(InfoPages, TheDeepQueryFollowsTheChartAndLeavesWithIt)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("page"); });
    // The six x's are a placeholder for the code, so 601398 is requested as "/601398".
    ini::SetText(g_strHomePath + "Revazez.dll", "Other", "DeepQueryURL", server.Address("/xxxxxx"));
    Find("600000");
    frame->SendMessage(WM_SHOW_DEEP_QUERY, 1);
    Follow("code_601398");
    // Looks through all requests, since the query for 600000 may have come before.
    EXPECT_TRUE(robot.WaitUntil([&] { return std::ranges::count(server.GetPaths(), "/601398") > 0; }, Patience));
    Follow("HQ");
    EXPECT_TRUE(robot.WaitUntil([] { return !g_modelessDialogs.Find<CPopupBrowserDlg>(); }, Patience));
}

TEST_F(InfoPages, TheListOfReportsOpensAsAPageOrSaysThatItFailed)
{
    // Only the list of reports gets an answer; other paths return an empty text, which makes the
    // first request fail. In the record the fifth field becomes the text of the link and the ninth
    // its file.
    CWebServer server([](const std::string& path) {
        return path.starts_with("/YCPJ/ReportList") ? CWebServer::Page("head\r\n600000,甲,d,k,title,a,b,c,file\r\n") : "";
    });
    g_oemOptions.WenxHttp = server.Address("");
    frame->SendMessage(WM_OPEN_REPORT_SEARCH, 2);
    EXPECT_EQ(messages, std::vector<std::string> { "取数据失败!" });
    frame->SendMessage(WM_OPEN_REPORT_SEARCH, 1);
    ASSERT_TRUE(InFront<CIEBrowserView>() && InFront<CIEBrowserView>()->browser.WaitUntilShown(Patience));
    EXPECT_EQ(InFront<CIEBrowserView>()->browser.GetTitle(), "持仓研报");
    EXPECT_NE(files::Read(g_strUserPath + "meta_wenx.htm").value_or("").find("wjs=file\">title</A>"), std::string::npos);
}

TEST_F(InfoPages, TheRunModuleWritesOfTheInstrumentInFrontAndItsIndustry)
{
    Find("600000");
    for (const auto& [kind, file] : { std::pair { 5, "gppjpage_1.htm" }, { 6, "hypjpage_1.htm" } }) {
        // None of the arguments names 600000, so its appearance in both pages shows that the
        // module takes the instrument from the chart in front.
        ASSERT_TRUE(QZV_MakeWebPage(1, kind, 0, nullptr, 0, 0, 0, 0));
        const std::string page = files::Read(g_strHomePath + "webs\\" + file).value_or("");
        EXPECT_NE(page.find("<th>600000 "), std::string::npos) << file;
        EXPECT_NE(page.find("<span>脱机行情:"), std::string::npos) << file << " tells of when its prices are";
    }
}

TEST_F(InfoPages, AHelpTextLeadsToTheSystemsHelp)
{
    // Registered first because the help text opens as a dialog, whose help button then leads on to
    // the page.
    InDialog<CDialog>([](CDialog& help) { help.GetDlgItem(CommandHelp)->SendMessage(BM_CLICK); });
    EXPECT_TRUE(ShowFunctionHelp("ABCol", "常规行情栏目"));
    ASSERT_TRUE(InFront<CIEBrowserView>() && InFront<CIEBrowserView>()->browser.WaitUntilShown(Patience));
    EXPECT_EQ(InFront<CIEBrowserView>()->browser.GetTitle(), "使用帮助");
}

TEST_F(InfoPages, APageOfTheProgramHidesTheSideBarsWhereverItIsKept)
{
    const CTemporaryFolder own; // of a user who may not write into the installation
    // From here on files of the installation are kept in the temporary folder, so the page's real
    // path no longer lies in the program's own folder. It must still be recognised as the
    // program's page and hide the bar.
    userfiles::SetStandIn(g_strHomePath, own.Path());
    ShowSideBar(InfoSideBar, true);
    OpenLink(frame, g_strHomePath + "webs\\help.htm", LinkInPage);
    EXPECT_TRUE(robot.WaitUntil([] { return !FindSideBar(InfoSideBar)->IsBarVisible(); }));
    for (const bool isShown : { true, false }) // as the user does: the bar would come back and narrow the pages of later tests
        ShowSideBar(InfoSideBar, isShown);
    // Ends the redirection before the temporary folder goes out of scope.
    userfiles::SetStandIn({}, {});
}

TEST_F(InfoPages, LinksOpenAModalPageAndTheReportModulesWindow)
{
    std::string address;
    // While the page is still loading, the handler registers itself again and returns, so the
    // dialog can go on working. It is a std::function because a lambda cannot refer to itself by
    // its own auto variable.
    std::function<void(CWebPageDlg&)> read = [&](CWebPageDlg& dialog) {
        if (dialog.browser.IsBusy())
            return InDialog<CWebPageDlg>(read);
        address = dialog.browser.GetAddress();
        dialog.OnCancel();
    };
    InDialog<CWebPageDlg>(read);
    Follow("localmht##homepath##webs\\help.htm");
    EXPECT_EQ(address, g_strHomePath + "webs\\help.htm");

    InitDataEngineOnce();
    // Static because the lambda below is stored as a plain function pointer and so cannot capture
    // a local variable.
    static std::string asked;
    const auto pop = PopF10WndAsModalDlg;
    PopF10WndAsModalDlg = [](const std::string& title, int, int, const std::string& script, const std::string&) { asked = title + script; };
    Follow("myright_vexo");
    PopF10WndAsModalDlg = pop;
    EXPECT_EQ(asked, "Ostrel证券" + g_strFiguresPath + "pylib\\UserProInfo.py");
}

TEST_F(InfoPages, LinksOpenTheFinancialWindowsAndIndicators)
{
    WriteReportFiles(g_strHomePath);
    const std::pair<const char*, const char*> pages[] = {
        { "jjadv_0", "基金深度分析" }, { "bkadv_0", "板块深度分析" }, { "bkcwzb", "板块财务纵比" }, { "cwzb", "财务纵比" }, { "adv_0", "深度分析" },
    };
    for (const auto& [command, title] : pages) {
        Follow(command);
        EXPECT_EQ(g_viewList.ActiveView()->GetDocument()->GetTitle(), title);
        EXPECT_TRUE(g_viewList.ActiveView()->GetFirstChild()) << command;
    }
    for (const char* command : { "zb_KDJ", "ID_MOREINDEX" }) {
        // Starts each round from the same page, so that the chart left by the round before cannot
        // satisfy the check.
        Follow("ZST");
        // Only the second command opens a dialog to choose from. Cancelling it must still leave
        // the K-line page in front.
        if (command[0] == 'I')
            InDialog<CDialog>([](CDialog& choice) { choice.OnCancel(); });
        Follow(command);
        ASSERT_TRUE(InFront<CComView>());
        EXPECT_EQ(KindOf(InFront<CComView>()->PageMode), KlinePage) << command;
    }
}

TEST_F(Life, TheHostsPageNoticeIsFetchedAndShown)
{
    hostFiles = g_strHomePath + "served";
    files::CreateFolder(hostFiles + "\\qzvnote");
    files::Replace(hostFiles + "\\qzvnote\\notice.mht",
        "MIME-Version: 1.0\r\nContent-Type: multipart/related; boundary=\"b\"\r\n\r\n--b\r\nContent-Type: text/html\r\n"
        "Content-Transfer-Encoding: 8bit\r\nContent-Location: http://notice.example/\r\n\r\n"
            + text::ToUtf8("<meta charset=utf-8><title>今日休市,明日照常交易</title>") + "\r\n--b--\r\n");
    // The flag and the served file are set up before going online, so that both are in place when
    // the program connects.
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "HasNote", 1);
    GoOnline();

    std::string shown;
    std::function<void(CUrgentPopupDlg&)> read = [&](CUrgentPopupDlg& notice) {
        // A browser that has not started yet is not busy either, so the handler also waits until
        // there is an address or a failure.
        if (notice.browser.IsBusy() || (notice.browser.GetAddress().empty() && notice.browser.GetFailure().empty()))
            return InDialog(read);
        // Adding the failure text makes a notice that could not be loaded show its reason in the
        // comparison.
        shown = notice.browser.GetTitle() + notice.browser.GetFailure();
        notice.SendMessage(WM_COMMAND, IDCANCEL);
    };
    InDialog(read);
    frame->SendMessage(WM_COMMAND, CommandHostNotice);
    EXPECT_EQ(shown, "今日休市,明日照常交易");
}

} // namespace
