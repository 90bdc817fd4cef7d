#include "data/bridge/ModuleEntries.h"
#include "data/info/notices/UrgentNotices.h"

#include "data/info/notices/UrgentPopupDlg.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

namespace
{

constexpr int today = 20261225;

struct UrgentNotices : testing::Test
{
    UrgentNotices()
    {
        SetFolders(folder / "install", folder / "user");
        files::CreateFolder(g_strUserPath + "tmp");
        g_shell.isFrameShown = [] { return true; };
    }
    ~UrgentNotices() override { g_shell = {}; }

    static void Write(std::string_view text, int lastDay, size_t surplus = 0)
    {
        UrgentNoticeRecord notice {};
        text::SetField(notice.title, "交易登录");
        text::SetField(notice.text, text);
        notice.value = static_cast<std::uint32_t>(lastDay);
        std::string bytes(reinterpret_cast<const char*>(&notice), sizeof notice);
        files::Replace(g_strUserPath + "tmp\\urgent.dat", bytes.append(surplus, '\0'));
    }
    // Reads the notice that comes up, if one does, and closes it.
    bool Show(bool forced, bool staysSilent = false)
    {
        shown.clear();
        const auto began = GetTickCount();
        robot.Later([&] {
            auto* dialog = dynamic_cast<CUrgentNoticeDlg*>(CWnd::GetActiveWindow());
            if (!dialog)
                return;
            shown = dialog->GetDlgItem(1474)->GetWindowText();
            offered = dialog->GetDlgItem(1914)->IsWindowVisible();
            EXPECT_EQ(dialog->GetWindowText(), "通告 - 交易登录") << "it could pass for the program's own login";
            if (staysSilent)
                robot.Click(*dialog->GetDlgItem(1914));
            constexpr unsigned pause = 1000;                                           // longer than anybody types ahead
            robot.Key(VK_RETURN);                                                      // meant for the page
            EXPECT_TRUE(GetTickCount() - began >= pause || dialog->IsWindowVisible()); // a busy machine may need as long to show it
            robot.WaitUntil([] { return false; }, pause + 100);
            robot.Key(VK_RETURN);
        });
        const bool wasShown = ShowUrgentNotices(forced, ServiceNotice);
        robot.Rest();
        return wasShown;
    }

    CTemporaryFolder folder;
    CMorningClock clock { today };
    CRobot robot;
    std::string shown;
    bool offered = false;
};

TEST_F(UrgentNotices, AreShownUntilTheirLastDay)
{
    const struct
    {
        const char* text;
        int lastDay;
        size_t surplus;
        bool isShown;
    } cases[] = { { "今日休市", today, 0, true }, { "今日休市", today - 1, 0, false }, { " \r\n ", today, 0, false },
        { "今日休市", today, 1, false } };
    for (const auto& notice : cases) {
        Write(notice.text, notice.lastDay, notice.surplus);
        EXPECT_EQ(Show(false), notice.isShown) << notice.lastDay << " " << notice.surplus;
        EXPECT_EQ(shown, notice.isShown ? notice.text : "");
    }
    g_shell.isFrameShown = [] { return false; };
    Write("今日休市", today);
    EXPECT_FALSE(Show(true));
}

TEST_F(UrgentNotices, StaySilentForTheRestOfTheDayWhenTheUserWantsIt)
{
    Write("今日休市", today + 1);
    EXPECT_TRUE(Show(false, true));
    EXPECT_FALSE(Show(false));
    EXPECT_TRUE(Show(true)); // he asks for it
    EXPECT_FALSE(offered);
    const CMorningClock tomorrow(today + 1);
    SetHostToday(today); // this machine is a day ahead
    EXPECT_FALSE(Show(false));
    SetHostToday(0);
    EXPECT_TRUE(Show(false));
}

// The title of the page that the dialog comes to show.
template <typename Dialog>
void ReadPageLater(CRobot& robot, std::string& title)
{
    robot.Later([&] {
        auto* dialog = dynamic_cast<Dialog*>(CWnd::GetActiveWindow());
        if (!dialog || dialog->browser.IsBusy())
            return ReadPageLater<Dialog>(robot, title);
        dialog->browser.WaitUntilShown();
        title = dialog->browser.IsWindowVisible() ? dialog->browser.GetTitle() : "hidden";
        dialog->SendMessage(WM_COMMAND, IDCANCEL);
    });
}

TEST_F(UrgentNotices, AnAddressIsShownAsItsPageAndLearnsNothingOfTheUser)
{
    CWebServer server([](const std::string& path) { return CWebServer::Page("<title>" + path + "</title>"); });
    Write(" HTTP" + server.Address("/##client_ver##/$$$$").substr(4), today);
    ReadPageLater<CUrgentNoticeDlg>(robot, shown);
    EXPECT_TRUE(ShowUrgentNotices(true, ServiceNotice));
    EXPECT_EQ(shown, "/5.81/$$$$");
}

TEST_F(UrgentNotices, OnlyASiteThatTheEditionTrustsGetsTheLogin)
{
    constexpr size_t scheme = 7; // "http://"
    CWebServer other([](const std::string& path) { return CWebServer::Page("<title>" + path + "</title>"); });
    CWebServer trusted([&other](const std::string& path) {
        const size_t forward = path.find("to=");
        return forward == path.npos
            ? CWebServer::Page("<title>" + path + "</title>")
            : "302 Found\r\nLocation: " + other.Address("/" + path.substr(forward + 3)) + "\r\nContent-Length: 0\r\n\r\n";
    });
    const std::string trustedSite = trusted.Address("").substr(scheme), otherSite = other.Address("").substr(scheme);
    files::CreateFolder(g_strHomePath);
    ini::SetText(g_strHomePath + "Revazez.dll", "Other", "TrustedLinkHosts", trustedSite);
    g_quoteProtocol = std::make_unique<CQuoteProtocol>();
    g_quoteProtocol->advancedUser = { .name = "member", .password = "secret" };
    const std::string login = "/?u=qzv_username&p=qzv_password";
    for (const std::string& address : {
             "http://" + trustedSite + login,
             "http://" + trustedSite + "\\@" + otherSite + login,
             "http://" + trustedSite + "@" + otherSite + login,
             "http://" + trustedSite + "%2F@" + otherSite + login,
             "http:\\\\" + trustedSite + "@" + otherSite + login,
             "http://" + otherSite + "\\." + trustedSite + login,
             "http://" + trustedSite + "/?to=u&u=qzv_username&p=qzv_password",
             // What a careless site would run as a script, or lead to.
             "http://" + trustedSite + login + "&q=<script>",
             "http://" + trustedSite + login + "&q=%3Cscript%3E",
             "http://" + trustedSite + login + "&url=javascript:alert(1)",
             "http://" + trustedSite + "/qzv_realname_urlcode/" + otherSite + login,
         }) {
        Write(address, today);
        ReadPageLater<CUrgentNoticeDlg>(robot, shown);
        EXPECT_TRUE(ShowUrgentNotices(true, ServiceNotice));
    }
    g_quoteProtocol.reset();
    std::vector<std::string> told = trusted.GetPaths();
    std::erase_if(told, [](const std::string& path) { return path.find("secret") == path.npos; });
    EXPECT_EQ(told, (std::vector<std::string> { "/?u=member&p=secret", "/?to=u&u=member&p=secret" }));
    for (const std::string& path : other.GetPaths())
        EXPECT_EQ(path.find("secret"), path.npos) << path;
}

TEST_F(UrgentNotices, TheBrokersPageTakesThePlaceOfTheText)
{
    static std::string answer;
    CWebServer server([](const std::string&) { return CWebServer::Page("<title>券商</title>"); });
    Write("今日休市", today);
    EXPECT_TRUE(Show(false, true));
    g_oemOptions.UrgentFromQSRun = 1;
    QS_GN = [](int, const void*, int, void* out, int*, int) { return answer.copy(static_cast<char*>(out), answer.size()), 1; };
    answer = '\0' + server.Address("/");
    EXPECT_FALSE(ShowUrgentNotices(false, ServiceNotice));
    answer[0] = 1; // also for who wants no more today
    ReadPageLater<CUrgentPopupDlg>(robot, shown);
    EXPECT_TRUE(ShowUrgentNotices(false, ServiceNotice));
    EXPECT_EQ(shown, "券商");
    QS_GN = nullptr;
    g_oemOptions = {};
}

TEST_F(UrgentNotices, TheHostsArchiveIsShownOnlyWhenItNamesOne)
{
    files::Replace(GetWebNoticeFile(),
        "MIME-Version: 1.0\r\nContent-Type: multipart/related; boundary=\"b\"\r\n\r\n--b\r\nContent-Type: text/html\r\n"
        "Content-Location: http://notice.example/\r\n\r\n<title>archive</title>\r\n--b--\r\n");
    EXPECT_FALSE(ShowUrgentNotices(true, WebNotice));
    ReadPageLater<CUrgentPopupDlg>(robot, shown);
    CUrgentPopupDlg(nullptr).DoModal();
    EXPECT_EQ(shown, "archive");
}

TEST(WebAddress, IsTheFirstOfTheWebAlone)
{
    const struct
    {
        const char* text;
        const char* address;
    } cases[] = {
        { "请到http://www.example.com/new?v=6下载", "http://www.example.com/new?v=6" }, { "HTTPS://example.com", "HTTPS://example.com" },
        { "ftp://example.com/a.exe", "" }, { "C:\\setup.exe", "" }, { "", "" },
    };
    for (const auto& one : cases)
        EXPECT_EQ(FindWebAddress(one.text), one.address);
}

} // namespace
