#include "data/frame/FrameEvents.h"
#include "data/info/hosted/F11View.h"
#include "data/info/InfoSearchDlg.h"
#include "data/info/notices/PublishNoticeDlg.h"
#include "data/info/web/ReportPages.h"
#include "data/info/ReportSearchDlg.h"
#include "modules/api/ReportTables.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/web/SitePasswordDlg.h"
#include "platform/web/WebRequest.h"
#include "services/ReportService.h"
#include "tests/EnvironmentVariable.h"
#include "tests/data/info/LinkTrace.h"
#include "tests/WebServer.h"

namespace
{

struct Searches : LinkTrace
{
    Searches() { g_state.isFrameRunning = true; }

    // Does the work in the dialog and presses OK; cancels one that stays open.
    bool Confirm(CDialog& dialog, const std::function<void()>& work)
    {
        robot.Later([&] {
            work();
            dialog.OnOK();
            dialog.PostMessage(WM_COMMAND, IDCANCEL);
        });
        return dialog.DoModal() == IDOK;
    }
    std::string WrittenPage() const { return files::Read(g_strUserPath + "meta_wenx.htm").value_or(""); }
};

TEST_F(Searches, WordsAreSplitAtPlusAndRemembered)
{
    const auto search = [this](const char* typed) {
        CInfoSearchDlg dialog;
        Confirm(dialog, [&] { dialog.SetDlgItemText(CInfoSearchDlg::WordsCombo, typed); });
        return dialog.words;
    };
    EXPECT_EQ(search(" 分红 ++送股+"), (std::vector<std::string> { "分红", "送股" }));
    EXPECT_EQ(search("1+2+3+4+5+6+7+8+9+10+11+12").size(), 10u);
    EXPECT_TRUE(search(" + ").empty());
    search("third");
    search("分红 ++送股+"); // changes places with the first
    const std::string file = g_strUserPath + "user.ini";
    EXPECT_EQ(ini::GetText(file, "TXTFIND", "CACHENUM"), "03");
    EXPECT_EQ(ini::GetText(file, "TXTFIND", "CACHETXT03"), "third");
}

TEST_F(Searches, ReportsOfFiveInstrumentsADay)
{
    CodeRecord typed {};
    g_pageServices.runKeyGuyDlg = [&](const KeyGuyCall&) { return &typed; };
    const auto search = [&](const char* code) {
        text::SetField(typed.code, code);
        CReportSearchDlg dialog(nullptr);
        return Confirm(dialog, [&] { robot.Type("6"); }) && dialog.code == code;
    };
    for (const char* code : { "1", "2", "3", "2", "4", "5", "1" })
        EXPECT_TRUE(search(code)) << code;
    EXPECT_FALSE(search("6"));
    EXPECT_EQ(Take(), "says 今天已超过检索限制\r\n检索过的品种有:\r\n1 2 3 4 5");
    ini::SetInt(g_strUserPath + "user.ini", "GSDlg", "LastRq", MadeMarketDate - 1);
    EXPECT_TRUE(search("6"));
}

TEST_F(Searches, AListBecomesRowsThatCarryNoMarkup)
{
    g_oemOptions.WenxHttp = "http://r";
    const std::string list = "head\r\n600000,<b>,d,x,\"a,b\",e,f,g,1\"><script>\r\n60000,short\r\n600001," + std::string(300, 'n');
    EXPECT_FALSE(BuildCsvReportPage(ResearchList, list, g_strUserPath));
    files::Replace(g_strUserPath + "meta_wenxbg.dat", "@@@BODY@@@|@@@BODY@@@");
    ASSERT_TRUE(BuildCsvReportPage(ResearchList, list, g_strUserPath));
    const std::string page = WrittenPage(), rows = page.substr(0, page.find('|'));
    EXPECT_EQ(page, rows + "|" + rows);
    for (const std::string& piece : { std::string("<td align=\"left\" class=lb5 > &lt;b&gt; </td>\r\n"), std::string("a,b"),
             std::string("<A href=\"http://r/YCPJ/YCPJYW.aspx?wjs=1"), "class=lb6 > " + std::string(300, 'n') })
        EXPECT_NE(rows.find(piece), rows.npos) << piece;
    for (const char* piece : { "<script", "short", "head" })
        EXPECT_EQ(rows.find(piece), rows.npos) << piece;
}

TEST_F(Searches, TheLocalSitesListsLeadToItsTexts)
{
    CServiceHost host;
    const CReportService site(host, g_strHomePath + ReportTableFolder);
    ASSERT_TRUE(host.Start());
    g_oemOptions.WenxHttp = host.GetAddress();
    for (const CsvReportKind kind : { NoticeList, ResearchList }) {
        files::Replace(g_strUserPath + (kind == ResearchList ? "meta_wenxbg.dat" : "meta_wenxxx.dat"), "@@@BODY@@@");
        const char* name = kind == ResearchList ? "/YCPJ/ReportList.aspx" : "/YCPJ/NoticeList.aspx";
        const auto list = FetchUrlToMemory(host.GetAddress() + name + "?codes=600000&topcount=1");
        ASSERT_TRUE(list && BuildCsvReportPage(kind, *list, g_strUserPath));
        const std::string address(text::Split(WrittenPage().substr(WrittenPage().find("href=")), '"')[1]);
        EXPECT_NE(FetchUrlToMemory(address).value_or("").find("(600000)"), std::string::npos) << address;
    }
    host.Stop();
}

TEST_F(Searches, ReportsAreAskedForFiveHoldingsWhereTheTradeClientKeepsNoNumber)
{
    std::string holdings(1024 + 7 * 96, '\0');
    for (size_t i = 0; i < 7; ++i)
        holdings.replace(1024 + i * 96, 6, "60000" + std::to_string(i));
    const std::string key = GetAccountCacheKey();
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(holdings.data(), static_cast<std::uint32_t>(holdings.size()));
    files::Replace(g_strUserPath + "cccache.dat", holdings);
    g_loginRecord.isValid = 1;

    CWebServer server([](const std::string&) { return CWebServer::Page("list"); });
    g_oemOptions.WenxHttp = server.Address("");
    constexpr WPARAM ofHoldings = 1;
    FrameMessageHandler::Find(WM_OPEN_REPORT_SEARCH)->run(frame, ofHoldings, 0);
    EXPECT_EQ(server.GetPaths().front(), "/YCPJ/ReportList.aspx?codes=600000,600001,600002,600003,600004&topcount=5");
}

TEST_F(Searches, OnlyAnAnswerOfTheAnnouncedLengthCounts)
{
    int refusals = 0, proxyRefusals = 0;
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/locked" && ++refusals <= 2) // the login goes along only when it is asked for
            return "401 No\r\nWWW-Authenticate: Basic realm=\"r\"\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        if (path == "/false" || (path == "http://reports.test/list" && ++proxyRefusals <= 2))
            return "407 No\r\nProxy-Authenticate: Basic realm=\"p\"\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        if (path == "/untold" || path == "/short")
            return std::string("200 OK\r\n") + (path == "/short" ? "Content-Length: 9\r\n" : "") + "Connection: close\r\n\r\nlist";
        return path == "/gone" ? "404 No\r\nContent-Length: 1\r\n\r\nx" : CWebServer::Page("list");
    });
    for (const char* path : { "/untold", "/short", "/gone" })
        EXPECT_FALSE(FetchUrlToMemory(server.Address(path))) << path;

    std::function<void()> signIn = [&] {
        auto* ask = dynamic_cast<CSitePasswordDlg*>(CWnd::GetActiveWindow());
        if (!ask)
            return robot.Later(signIn);
        ask->SetDlgItemText(CSitePasswordDlg::UserEdit, "user");
        ask->SetDlgItemText(CSitePasswordDlg::PasswordEdit, "p@ss");
        ask->OnOK();
    };
    robot.Later(signIn);
    EXPECT_EQ(FetchUrlToMemory(server.Address("/locked")), "list");

    {
        const CEnvironmentVariable proxy("http_proxy", server.Address(""));
        robot.Later(signIn);
        EXPECT_EQ(FetchUrlToMemory("http://reports.test/list"), "list");
    }
    EXPECT_EQ(FetchFromWeb(server.Address("/false"), [] { return true; }).status, ProxyNeedsLogin);
    EXPECT_EQ(std::ranges::count(server.GetPaths(), "/false"), 1) << "a server that plays the proxy gets its login";
}

TEST_F(Searches, ANoticeThatIsTooLongSaysWhy)
{
    const auto publish = [this](CPublishNoticeDlg& dialog, size_t length) {
        files::Replace(g_strUserPath + "notice.txt", std::string(length, 'x'));
        return Confirm(dialog, [&] { dialog.Import(g_strUserPath + "notice.txt"); });
    };
    CPublishNoticeDlg tooLong(nullptr), fitting(nullptr);
    EXPECT_FALSE(publish(tooLong, 7000));
    EXPECT_EQ(Take(), "says 通告内容不能超过2000个字节,现有6000个字节!");
    ASSERT_TRUE(publish(fitting, 2000));
    EXPECT_EQ(text::Field(fitting.notice.content).size(), 2000u);
    EXPECT_EQ(int { fitting.notice.group }, 1);
    EXPECT_EQ(int { fitting.notice.lastDay }, MadeMarketDate + 1);
}

TEST(F11Tabs, FillOneRowOrTwo)
{
    const F11TabPlaces ten = PlaceF11Tabs(10, 870);
    EXPECT_EQ(ten.tabs[0], CRect(260, 1, 333, 26));
    EXPECT_EQ(ten.tabs[5], CRect(260, 25, 333, 50));
    EXPECT_EQ(ten.back.left, ten.tabs[4].right);
    EXPECT_EQ(PlaceF11Tabs(9, 870).tabs[8].top, 1);
    EXPECT_EQ(PlaceF11Tabs(17, 870).tabs[0].Width(), 62);
    EXPECT_TRUE(PlaceF11Tabs(5, 290).tabs[4].IsRectEmpty());
    EXPECT_EQ(PlaceF11Tabs(3, 100).back.left, -60);
}

} // namespace
