#include "platform/base/WebAddress.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "platform/web/Browser.h"
#include "platform/web/SitePasswordDlg.h"
#include "tests/OnScreen.h"
#include "tests/WebServer.h"
#include "tests/WithBrowser.h"

#include <QtCore/qglobal.h>
#include <gtest/gtest.h>

#include <atomic>
#include <fstream>

namespace
{

constexpr unsigned patience = 60000;
constexpr CPoint onLink { 20, 20 };
const std::string command = "http://command.test/";

std::string Link(const std::string& address, const std::string& more = {})
{
    return "<a style='position:fixed; inset:0' href='" + address + "' " + more + ">link</a>";
}

constexpr char needsLogin[] = "401 No\r\nWWW-Authenticate: Basic realm=\"r\"\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";

class CHost : public CWnd
{
public:
    bool PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_RBUTTONDOWN)
            ++rightClicks;
        if (message->message != WM_CHAR || browser->IsTextFieldActive())
            return message->message == WM_RBUTTONDOWN;
        taken += static_cast<char>(message->wParam);
        return true;
    }

    std::unique_ptr<CBrowser> browser = std::make_unique<CBrowser>();
    std::string taken;
    int rightClicks = 0;
};

class Browser : public testing::Test
{
protected:
    Browser()
    {
        files::CreateFolder(folder);
        host.Create("Window", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
        browser.Create(WS_VISIBLE, host.GetClientRect(), &host, 1);
        browser.SetTimeLimit(patience);
        browser.admit = [](const BrowserLink& link) {
            const int standing = link.address.find("/stranger") == std::string::npos ? link.standing : 2;
            return link.address.starts_with(command) ? std::nullopt : std::optional(standing);
        };
        browser.onVetoed = [this](const BrowserLink& link) { vetoed.push_back(link); };
        browser.onStatusText = [this](std::string_view text) { lastLink = text.empty() ? lastLink : text; };
    }
    ~Browser() override { files::DeleteFolder(folder); }

    std::string Write(const std::string& name, const std::string& page)
    {
        files::Replace(folder + "\\" + name, page);
        return folder + "\\" + name;
    }
    bool Show(const std::string& address)
    {
        lastLink.clear();
        browser.Navigate(address);
        return browser.WaitUntilShown(patience);
    }
    bool Until(const std::function<bool()>& isTrue) { return robot.WaitUntil(isTrue, patience); }
    // The engine drops a click that comes before its page takes input.
    void PointAtLink()
    {
        int step = 0;
        EXPECT_TRUE(Until([&] {
            robot.MoveTo(browser, onLink + CPoint(++step % 2, 0));
            return !lastLink.empty();
        }));
    }
    void ClickLink()
    {
        PointAtLink();
        robot.Click(browser, onLink);
    }
    testing::AssertionResult TitleBecomes(const std::string& title)
    {
        Until([&] { return browser.GetTitle() == title && !browser.IsBusy(); });
        return testing::AssertionResult(browser.GetTitle() == title && !browser.IsBusy())
            << text::ToUtf8(browser.GetTitle() + " " + browser.GetFailure()) << ", busy: " << browser.IsBusy();
    }
    void SignIn(int times)
    {
        robot.Later([this, times] {
            auto* ask = dynamic_cast<CSitePasswordDlg*>(CWnd::GetActiveWindow());
            if (!ask)
                return SignIn(times);
            asked = ask->GetDlgItemText(CSitePasswordDlg::HintLabel);
            ask->SetDlgItemText(CSitePasswordDlg::UserEdit, "user");
            ask->OnOK();
            if (times > 1)
                SignIn(times - 1);
        });
    }
    BrowserLink NextVetoed()
    {
        return Until([&] { return !vetoed.empty(); }) ? std::exchange(vetoed, {}).front() : BrowserLink();
    }
    bool ColorBecomes(CPoint at, COLORREF color)
    {
        return Until([&] {
            CBitmap picture;
            robot.TakePicture(host, &picture);
            CDC dc;
            dc.CreateCompatibleDC(nullptr);
            dc.SelectObject(&picture);
            return dc.GetPixel(at.x, at.y) == color;
        });
    }

    const std::string folder = files::FromNativePath(testing::TempDir() + "browser" + std::to_string(getpid()));
    CRobot robot;
    CHost host;
    CBrowser& browser = *host.browser;
    std::vector<BrowserLink> vetoed;
    std::string lastLink; // of this page that the mouse was over
    std::string asked;    // when a login was wanted
};

} // namespace

TEST_F(Browser, AFieldTakesAllThatIsTypedAlsoInAWindowThatHasComeByItself)
{
    for (const char* kind : { "text", "password" }) {
        const std::string field = text::Format("<input type=%s autofocus oninput='document.title = value'>", kind);
        ASSERT_TRUE(Show(Write(std::string(kind) + ".htm", field)));
        browser.SetFocus();
        ASSERT_TRUE(Until([&] { return browser.IsTextFieldActive(); }));
        ComesUnasked(host);
        robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
        robot.Type("a1b2");
        EXPECT_TRUE(TitleBecomes("a1b2")) << kind;
    }
}

TEST_F(Browser, RunsTheScriptOfAGbkPageAndLeavesNoVariablesBehind)
{
    browser.SetScrollBars(false);
    Write("首页.htm", "<body style='height:900px'><script>document.title = '行情' + location.search; document.bgColor = 'red'</script>");
    ASSERT_TRUE(Show(folder + "\\首页.HTM?code=600000"));
    EXPECT_TRUE(TitleBecomes("行情?code=600000"));
    EXPECT_TRUE(ColorBecomes({ 295, 100 }, RGB(255, 0, 0))); // where a scroll bar would be
    for (const char* name : { "QT_XCB_GL_INTEGRATION", "QT_QUICK_BACKEND", "QTWEBENGINE_CHROMIUM_FLAGS", "QTWEBENGINE_DISABLE_SANDBOX" })
        EXPECT_EQ(std::getenv(name), nullptr) << name;
}

TEST_F(Browser, GoesToTheSiteThatAnAddressIsTakenFor)
{
    const struct
    {
        const char *address, *site;
    } cases[] = {
        { "http://www.a.cn", "www.a.cn" }, { "HTTPS://WWW.a.cn:8080/x?y=//b.cn/", "www.a.cn:8080" }, { "http://10.0.0.8?@b.cn", "10.0.0.8" },
        { "http://www.a.cn.:81#\\@b.cn", "www.a.cn.:81" }, { "http://www.a.cn\\@b.cn/", "" }, { "http://b.cn\\@www.a.cn/", "" },
        { "http://www.a.cn@b.cn/", "" }, { "http://www.a.cn:80@b.cn/", "" }, { "http://b\t.cn/", "" }, { "http://b%2Ecn/", "" },
        { "http://b\xAD.cn/", "" }, { "http://\xFC.cn/", "" }, { "http:///b.cn/", "" }, { "http:/b.cn//www.a.cn/", "" },
        { "http:b.cn", "" }, { " http://b.cn/", "" }, { "h\nttp://b.cn/", "" }, { "http://www.a.cn:/", "" }, { "ftp://b.cn/", "" }, { "", "" },
    };
    std::string script = "<script>const at = text => { try { return new URL(text).host } catch { return '' } }; document.title = [", sites;
    for (const auto& [address, site] : cases) {
        EXPECT_EQ(GetSite(address), site) << address;
        if (!*site)
            continue;
        script += "at('" + text::Replace(address, "\\", "\\\\") + "'),";
        sites += (sites.empty() ? "" : " ") + std::string(site);
    }
    ASSERT_TRUE(Show(Write("sites.htm", script + "].join(' ')</script>")));
    EXPECT_TRUE(TitleBecomes(sites));
}

TEST_F(Browser, ShowsAnArchive)
{
    ASSERT_TRUE(Show(Write("notice.mht",
        "MIME-Version: 1.0\r\nContent-Type: multipart/related; type=\"text/html\"; boundary=\"cut\"\r\n\r\n--cut\r\n"
        "Content-Type: text/html\r\nContent-Transfer-Encoding: binary\r\nContent-Location: http://notice.test/\r\n\r\n"
        "<body bgcolor=blue>\r\n--cut--\r\n")));
    EXPECT_TRUE(ColorBecomes({ 100, 100 }, RGB(0, 0, 255)));
}

TEST_F(Browser, APlainTextTakesTheColoursOfTheProgram)
{
    const Theme before = GetTheme();
    for (const Theme& theme : { DarkTheme, LightTheme }) {
        SetTheme(theme);
        ASSERT_TRUE(Show(Write("news.txt", "news")));
        EXPECT_TRUE(ColorBecomes({ 200, 150 }, theme.window));
    }
    SetTheme(before);
}

TEST_F(Browser, GoesBackAndForwardAndRefreshes)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<title>二</title>"); });
    ASSERT_TRUE(Show(Write("1.htm", "<title>首页</title>" + Link(server.Address("/2")))));
    ClickLink();
    ASSERT_TRUE(TitleBecomes("二"));
    browser.GoBack();
    ASSERT_TRUE(TitleBecomes("首页"));
    browser.GoForward();
    ASSERT_TRUE(TitleBecomes("二"));
    ASSERT_TRUE(Show(Write("3.htm", "<title>三</title>")));
    Write("3.htm", "<title>四</title>");
    browser.Refresh();
    EXPECT_TRUE(TitleBecomes("四"));
}

TEST_F(Browser, APlaceInThePageThatShowsIsThereAtOnce)
{
    const std::string page = Write("page.htm", "<script>onhashchange = () => document.title = location.hash</script>");
    ASSERT_TRUE(Show(page));
    for (const char* place : { "#1", "#2" }) {
        browser.Navigate(page + place);
        EXPECT_TRUE(TitleBecomes(place)) << place;
    }
}

TEST_F(Browser, AVetoedLinkLeavesThePageAndItsCommandMayDeleteTheBrowser)
{
    const std::string page = Write("home.htm", Link("HTTP://COMMAND.TEST/padcode_自选?name=一"));
    ASSERT_TRUE(Show(page));
    ClickLink();
    EXPECT_EQ(NextVetoed().GetReadableAddress(), command + "padcode_自选?name=一");
    EXPECT_TRUE(browser.WaitUntilShown(patience));
    EXPECT_EQ(browser.GetAddress(), page);

    browser.onVetoed = [this](const BrowserLink&) { host.browser.reset(); };
    ClickLink();
    EXPECT_TRUE(Until([&] { return !host.browser; }));
}

TEST_F(Browser, ALinkHasTheStandingOfThePageThatAsksForIt)
{
    const std::string asks = "<script>location = '" + command + "'</script>";
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/forward")
            return "302 Found\r\nLocation: /stranger\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        return CWebServer::Page(path == "/frame" ? "<iframe src=/stranger></iframe>" : asks);
    });
    const std::string home = Write("home.htm", Link(server.Address("/forward")));
    const struct
    {
        std::string address;
        int standing, expected;
    } cases[] = {
        { server.Address("/own"), 1, 1 },
        { server.Address("/frame"), 1, 2 },
        { server.Address("/own"), 1, 1 }, // in a view of its own again
        { server.Address("/forward"), 1, 2 },
        { server.Address("/stranger"), 1, 2 },
        { Write("own.htm", asks), 1, 1 },
        { home, 1, 2 },
    };
    for (const auto& [address, standing, expected] : cases) {
        browser.Navigate(address, standing);
        if (address == home)
            ClickLink();
        const BrowserLink link = NextVetoed();
        EXPECT_EQ(link.standing, expected) << address;
        EXPECT_TRUE(link.isOfPage) << address;
    }
    for (const char* site : { "http://command.test/", "http://command.test:80/" }) {
        browser.Navigate(std::string(site) + "mine");
        const BrowserLink mine = NextVetoed();
        EXPECT_EQ(mine.address, command + "mine");
        EXPECT_FALSE(mine.isOfPage) << site << ": the page shown has not asked for it";
    }
}

TEST_F(Browser, AStrangersFrameTakesItsStandingFromNoOtherPage)
{
    CWebServer server([&](const std::string& path) {
        const std::string frame = path == "/trusted" ? "<iframe src=/stranger></iframe>" : "";
        return CWebServer::Page("<title>" + path + "</title>" + (frame.empty() ? "<script>location = '" + command + "'</script>" : frame));
    });
    ASSERT_TRUE(Show(Write("first.htm", "first")));
    const std::string where = "event.clientX < 100 ? '" + server.Address("/trusted") + "' : '" + command + "'";
    browser.Navigate(Write("home.htm", "<title>home</title><body style='height:200px' onclick=\"location = " + where + "\">"), 1);
    ASSERT_TRUE(TitleBecomes("home") && browser.WaitUntilShown(patience));
    robot.Click(browser, onLink);
    EXPECT_EQ(NextVetoed().standing, 2);
    EXPECT_TRUE(TitleBecomes("/trusted"));
    browser.GoBack();
    ASSERT_TRUE(TitleBecomes("home") && browser.WaitUntilShown(patience));
    vetoed.clear();
    robot.Click(browser, CPoint(200, 100));
    EXPECT_EQ(NextVetoed().standing, 1);
}

// Between pages of different standing as between any others.
TEST_F(Browser, TheWaysToAndFroPassOverWhatNeverCame)
{
    std::atomic<bool> isAsked = false, isOver = false;
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/go")
            return "302 Found\r\nLocation: /stranger\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        isAsked = true;
        if (path == "/stranger/none")
            return "204 No Content\r\nConnection: close\r\n\r\n";
        if (path == "/stranger/file")
            return CWebServer::Page("PK", "application/zip");
        if (path == "/stranger/slow")
            isOver.wait(false);
        return CWebServer::Page("<title>stranger</title>");
    });
    const auto shows = [this](const std::string& page, const std::string& title) {
        browser.Navigate(page, 1);
        return TitleBecomes(title);
    };
    const auto back = [this](const std::string& title) {
        browser.GoBack();
        return TitleBecomes(title);
    };
    const auto forward = [this](const std::string& title) {
        browser.GoForward();
        return TitleBecomes(title);
    };
    const std::string next = Write("next.htm", "<title>next</title>");
    ASSERT_TRUE(shows(Write("first.htm", "<title>first</title>"), "first"));
    ASSERT_TRUE(shows(Write("forward.htm", "<script>location = '" + server.Address("/go") + "'</script>"), "stranger"));
    EXPECT_TRUE(back("first"));
    EXPECT_TRUE(forward("stranger"));

    for (const char* path : { "/stranger/none", "/stranger/file", "/stranger/slow" }) {
        ASSERT_TRUE(shows(Write(path + 10 + std::string(".htm"), "<title>link</title>" + Link(server.Address(path))), "link"));
        ASSERT_TRUE(browser.WaitUntilShown(patience));
        isAsked = false;
        ClickLink();
        EXPECT_TRUE(Until([&] { return isAsked.load(); }));
        if (path == std::string("/stranger/slow"))
            browser.Stop();
        EXPECT_TRUE(TitleBecomes("link")) << path;
        EXPECT_EQ(browser.GetFailure(), "") << path;
    }
    isOver = true;
    isOver.notify_all();

    ASSERT_TRUE(shows(next, "next"));
    EXPECT_TRUE(back("link"));
    browser.Navigate(server.Address("/stranger"), 1);
    ASSERT_TRUE(TitleBecomes("stranger"));
    EXPECT_TRUE(back("link"));
    EXPECT_TRUE(forward("stranger")) << "not the page that was next before";
    EXPECT_TRUE(back("link"));
    ASSERT_TRUE(shows(next, "next"));
    EXPECT_TRUE(forward("next")) << "a new page ends the way forward";

    EXPECT_TRUE(back("link"));
    browser.Navigate(server.Address("/stranger"), 1);
    ASSERT_TRUE(TitleBecomes("stranger"));
    EXPECT_TRUE(back("link"));
    browser.Navigate("http://127.0.0.1:1/stranger", 1);
    EXPECT_TRUE(Until([&] { return !browser.GetFailure().empty(); }));
    EXPECT_TRUE(back("link"));
    EXPECT_TRUE(forward("link")) << "nothing came there";
}

// A page that has gone may still ask for new windows, go back, or arrive late.
TEST_F(Browser, PagesOfOtherStandingLeadBackToEachOtherButAskForNothingMeanwhile)
{
    std::string home;
    CWebServer server([&](const std::string&) {
        std::string names;
        for (int i = 0; i < 20'000; ++i)
            names += " http://" + std::to_string(i) + ".test";
        return CWebServer::Page("<meta http-equiv=Content-Security-Policy content=\"img-src" + names
            + "\"><title>stranger</title><script>setInterval(() => { open('" + command + "'); history.back() }, 20)</script>");
    });
    home = Write(
        "home.htm", "<title>home</title>" + Link(server.Address("/stranger")) + "<script>onclick = () => document.title = 'left'</script>");
    browser.Navigate(home, 1);
    ASSERT_TRUE(TitleBecomes("home"));
    ClickLink();
    ASSERT_TRUE(TitleBecomes("stranger"));
    EXPECT_EQ(NextVetoed().standing, 2);
    browser.GoBack();
    ASSERT_TRUE(TitleBecomes("left")) << "as it was";
    vetoed.clear();
    robot.WaitUntil([&] { return !vetoed.empty(); }, 1000);
    EXPECT_TRUE(vetoed.empty());
    browser.GoForward();
    ASSERT_TRUE(TitleBecomes("stranger"));
    EXPECT_EQ(NextVetoed().standing, 2);
    browser.Navigate(home, 1);
    ASSERT_TRUE(TitleBecomes("home"));
    vetoed.clear();
    robot.WaitUntil([&] { return !vetoed.empty(); }, 1000);
    EXPECT_TRUE(vetoed.empty());
}

// Offscreen, Qt knows no drags. The engine begins one only when its page has answered. It would wait for a button that is up already, and
// hold the program.
TEST_F(Browser, LetsGoOfALinkThatWasDraggedQuickly)
{
    if (!IsOnScreen()) {
        EXPECT_EQ(RunOnScreen(), 0);
        return;
    }
    ASSERT_TRUE(Show(Write("1.htm", Link("http://other.test/", "ondragend='document.title = \"let go\"'"))));
    PointAtLink();
    alarm(2 * patience / 1000);
    robot.Drag(browser, onLink, onLink + CPoint(100, 50), 3);
    EXPECT_TRUE(TitleBecomes("let go"));
}

TEST_F(Browser, ANewWindowGoesToItsHandlerOrOpensHere)
{
    const std::string news = Write("news.htm", "<title>新闻</title>");
    std::string opened;
    browser.onNewWindow = [&](const BrowserLink& link) { opened = link.address; };
    ASSERT_TRUE(Show(Write("strip.htm", Link("news.htm", "target=_blank"))));
    ClickLink();
    EXPECT_EQ(lastLink, news);
    EXPECT_TRUE(Until([&] { return opened == news; }));

    browser.onNewWindow = nullptr;
    ClickLink();
    EXPECT_TRUE(TitleBecomes("新闻"));
}

TEST_F(Browser, TheParentSeesInputFirstAndKnowsWhenAFieldWantsIt)
{
    ASSERT_TRUE(Show(Write("form.htm", "<input style='height:40px' oninput='document.title = value'>")));
    robot.Click(browser, onLink);
    ASSERT_TRUE(Until([&] { return browser.IsTextFieldActive(); }));
    robot.Type("a股");
    EXPECT_TRUE(TitleBecomes("a股"));

    robot.Click(browser, CPoint(200, 150));
    ASSERT_TRUE(Until([&] { return !browser.IsTextFieldActive(); }));
    robot.Type("600");
    robot.Click(browser, onLink, VK_RBUTTON);
    EXPECT_EQ(host.taken, "600");
    EXPECT_EQ(host.rightClicks, 1);
}

TEST_F(Browser, AQuestionOfThePageIsAnsweredAndMayOutliveTheBrowser)
{
    const auto whenAsked = [&](const std::function<void()>& answer) {
        std::function<void()> look = [&] { host.IsWindowEnabled() ? robot.Later(look) : answer(); };
        robot.Later(look);
        ClickLink();
        return Until([&] { return !host.browser || browser.GetTitle() == "true"; });
    };
    ASSERT_TRUE(Show(Write("ask.htm", Link("#", "onclick=\"document.title = ''; document.title = confirm('好吗'); return false\""))));
    EXPECT_TRUE(whenAsked([&] { robot.Key(VK_RETURN); }));
    ASSERT_TRUE(Show(Write("tell.htm", Link("#", "onclick=\"alert('好')\""))));
    EXPECT_TRUE(whenAsked([&] {
        host.browser.reset();
        robot.Key(VK_RETURN);
    }));
}

// He may be typing the password for his trades.
TEST_F(Browser, APageAsksNothingWhileADialogIsInFront)
{
    CWebServer server([](const std::string& path) {
        return path == "/locked" ? needsLogin
                                 : CWebServer::Page("<script>fetch('/locked').then(() => document.title = confirm('?'))</script>");
    });
    host.EnableWindow(false);
    browser.Navigate(server.Address("/"));
    EXPECT_TRUE(TitleBecomes("false"));
}

// Its widget goes when the outermost handler has returned, and that may wait for a dialog.
TEST_F(Browser, APageThatOutlastsItsWindowAsksNothing)
{
    std::atomic<bool> hasAsked = false;
    CWebServer server([&](const std::string& path) {
        hasAsked = hasAsked || path == "/asked";
        const std::string script = "<script>setTimeout(() => { confirm('?'); fetch('/asked') }, 300)</script>";
        return CWebServer::Page("<iframe src='" + command + "'></iframe>" + script);
    });
    browser.onVetoed = [&](const BrowserLink&) {
        host.browser.reset();
        EXPECT_TRUE(Until([&] { return hasAsked.load(); }));
    };
    browser.Navigate(server.Address("/"));
    EXPECT_TRUE(Until([&] { return hasAsked.load(); }));
}

TEST_F(Browser, APageHoldsTheUserNeitherWithQuestionsNorByRefusingToBeLeft)
{
    const std::string script = "onbeforeunload = event => event.returnValue = 'stay'; for (let i = 0; i < 50; ++i) alert(i);";
    ASSERT_TRUE(Show(Write("pest.htm", Link("#", "onclick=\"" + script + "document.title = 'done'; return false\""))));
    int refused = 0;
    bool isOver = false, isWatching = true;
    std::function<void()> refuse = [&] {
        if (!host.IsWindowEnabled())
            ++refused, robot.Key(VK_ESCAPE);
        isWatching = !isOver;
        if (isWatching)
            robot.Later(refuse);
    };
    robot.Later(refuse);
    ClickLink();
    EXPECT_TRUE(TitleBecomes("done"));
    EXPECT_GT(refused, 0);
    EXPECT_LT(refused, 25);

    browser.Navigate(Write("next.htm", "<title>next</title>"));
    EXPECT_TRUE(TitleBecomes("next"));
    isOver = true;
    Until([&] { return !isWatching; });
}

TEST_F(Browser, ASiteThatWantsALoginGetsOneFromTheUser)
{
    int requests = 0;
    CWebServer server(
        [&](const std::string& path) { return path == "/locked" && ++requests <= 2 ? needsLogin : CWebServer::Page("<title>in</title>"); });
    SignIn(2);
    browser.Navigate(server.Address("/locked"));
    EXPECT_TRUE(TitleBecomes("in"));
    EXPECT_EQ(requests, 3);
    EXPECT_EQ(asked, server.Address("").substr(std::size("http:/")) + " 要求输入用户名和密码。");
}

TEST_F(Browser, APageStaysAfterALoginForOneOfItsParts)
{
    int requests = 0;
    CWebServer server([&](const std::string& path) {
        return path == "/part" && ++requests == 1
            ? needsLogin
            : CWebServer::Page("<title>page</title><script>onload = () => setTimeout(() => fetch('/part').then("
                               "() => setTimeout(() => document.title = 'later', 1000)), 100)</script>");
    });
    SignIn(1);
    ASSERT_TRUE(Show(server.Address("/page")));
    browser.SetTimeLimit(200);
    EXPECT_TRUE(TitleBecomes("later"));
    EXPECT_EQ(requests, 2);
    EXPECT_EQ(browser.GetFailure(), "");
}

TEST_F(Browser, APageStaysAfterAForwardThoughOneOfItsPartsNeverComes)
{
    std::atomic<bool> isOver = false;
    CWebServer silent([&](const std::string&) {
        isOver.wait(false);
        return std::string();
    });
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/folder")
            return "302 Found\r\nLocation: /folder/\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        return CWebServer::Page("<body bgcolor=lime><img src='" + silent.Address("/") + "'>");
    });
    browser.SetTimeLimit(2000);
    browser.Navigate(server.Address("/folder"));
    EXPECT_TRUE(ColorBecomes({ 100, 100 }, RGB(0, 255, 0)));
    robot.WaitUntil([&] { return !browser.GetFailure().empty(); }, 3000);
    EXPECT_EQ(browser.GetFailure(), "");
    isOver = true;
    isOver.notify_all();
}

TEST_F(Browser, APageOfTheWebReadsNoFileAndClosesNothing)
{
    const std::string secret = "file://" + files::NativePath(Write("secret.htm", "<title>secret</title>")).native();
    CWebServer server([&](const std::string&) {
        return CWebServer::Page("<body style='height:200px' onclick=\"window.open('" + secret + "'); window.close(); fetch('" + secret
            + "').then(() => 'read', () => 'refused').then(word => document.title = word)\">text");
    });
    bool hasOpened = false;
    browser.onNewWindow = [&](const BrowserLink&) { hasOpened = true; };
    ASSERT_TRUE(Show(server.Address("/")));
    robot.Click(browser, onLink);
    EXPECT_TRUE(TitleBecomes("refused"));
    EXPECT_TRUE(browser.WaitUntilShown(patience));
    EXPECT_FALSE(hasOpened);
}

// The engine puts in such a file by itself. Only the system's rights keep it away.
TEST_F(Browser, AnXmlTextOfTheWebHoldsNoFileOfTheUser)
{
    if (geteuid() == 0 && std::system("setpriv --reuid=65534 --regid=65534 --clear-groups true") != 0)
        GTEST_SKIP() << "this system lets root give up no rights";
    const std::filesystem::path secret = files::NativePath(Write("secret.txt", "secret"));
    std::filesystem::permissions(secret, std::filesystem::perms::owner_read);
    CWebServer server([&](const std::string& path) {
        if (path == "/text.xml")
            return CWebServer::Page("<!DOCTYPE a [<!ENTITY file SYSTEM 'file://" + secret.native() + "'>]><a>read &file;</a>", "text/xml");
        if (path == "/style.xsl")
            return CWebServer::Page(
                "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'><xsl:template match='/'>"
                "<html><head><title><xsl:value-of select=\"document('text.xml')\"/></title></head></html>"
                "</xsl:template></xsl:stylesheet>",
                "text/xml");
        return CWebServer::Page("<?xml-stylesheet type='text/xsl' href='style.xsl'?><a/>", "text/xml");
    });
    if (Show(server.Address("/")))
        EXPECT_TRUE(TitleBecomes("read"));
    else
        EXPECT_GE(QT_VERSION, QT_VERSION_CHECK(6, 9, 0)) << "newer engines refuse it as a whole";
}

// What a page on the disk is made of shows, whether it lies beside it or comes from the web. Its scripts read nothing of either.
TEST_F(Browser, APageOnTheDiskReadsNoFile)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<title>web</title><body bgcolor=red>"); });
    Write("beside.css", "body { background: lime }");
    Write("secret.htm", "<!--\nsecret = 'secret'\n--><title>secret</title>"); // a script as well
    if (QT_VERSION < QT_VERSION_CHECK(6, 9, 0))                               // newer engines let a worker run such a link and ask nobody
        std::filesystem::create_symlink("secret.htm", files::NativePath(folder + "\\link.js"));
    const std::string script = R"js(
        const ask = (object, start) => new Promise((done, fail) => {
            object.onload = object.onmessage = event => done(event.data ?? object.responseText);
            object.onerror = fail;
            start?.(object);
        });
        const code = text => 'data:text/javascript,' + encodeURIComponent(text);
        const runs = address => "importScripts('" + address + "'); ";
        const ways = [
            address => fetch(address).then(it => it.text()),
            address => fetch(address, { mode: 'no-cors' }).then(it => it.text()),
            address => ask(new XMLHttpRequest, it => { it.open('GET', address); it.send(); }),
            address => ask(new Worker(code("fetch('" + address + "').then(it => it.text()).then(postMessage)"))),
            address => ask(new Worker(code(runs(address) + 'postMessage(secret)'))),
            address => ask(new SharedWorker(code('onconnect = it => { ' + runs(address) + 'it.ports[0].postMessage(secret) }')).port),
            address => ask(document.body.appendChild(document.createElement('script')), it => it.src = address).then(() => window.secret),
            address => ask(document.body.appendChild(document.createElement('iframe')), it => it.src = address)
                .then(() => document.body.lastChild.contentDocument?.title),
        ];
        onload = async () => {
            let read = '';
            for (const address of [new URL('secret.htm', location).href, new URL('link.js', location).href, WEB + 'way'])
                for (const way of ways)
                    read += await Promise.race([(async () => way(address))(), new Promise(done => setTimeout(done, 1000))]).catch(() => '') ?? '';
            document.title = 'read ' + (read || 'nothing');
        })js";
    ASSERT_TRUE(Show(Write("page.htm",
        "<link rel=stylesheet href=beside.css><iframe src=" + server.Address("/frame")
            + " style='position:fixed;top:50px;left:0;border:0'></iframe><script>const WEB = '" + server.Address("/") + "';" + script
            + "</script>")));
    EXPECT_TRUE(ColorBecomes({ 2, 2 }, RGB(0, 255, 0)));
    EXPECT_TRUE(ColorBecomes({ 2, 60 }, RGB(255, 0, 0)));
    EXPECT_TRUE(TitleBecomes("read nothing"));
}

// One of the installation's, for instance.
TEST_F(Browser, AFileWhoseNameReadsLikeAnothersIsNoPage)
{
    const std::string page = "<script>location = '" + command + "'</script>";
    for (const char* name : { "a .htm", "a\xC2\xA0.htm", "x\\..\\home.htm", "%zz b.htm", "%zz%20b.htm" })
        std::ofstream(files::NativePath(folder) / name) << page;
    Write("end.htm", "<title>end</title>");
    for (const char* coded : { "a%C2%A0.htm", "x%5C..%5Chome.htm", "%zz%20b.htm" }) {
        const std::string script = text::Format("<script>location = '%s'; setTimeout(() => location = 'end.htm', 500)</script>", coded);
        browser.Navigate(Write("home.htm", script));
        EXPECT_TRUE(TitleBecomes("end"));
        EXPECT_TRUE(vetoed.empty()) << coded;
    }
}

// Qt knows no address with such a name, so nobody could tell whose page it is.
TEST_F(Browser, ASiteWhoseNameOnlyTheEngineKnowsHasNoPages)
{
    CWebServer server([](const std::string& path) {
        return CWebServer::Page(path == "/frame" ? "" : "<iframe src=/frame></iframe><script>location = '" + command + "'</script>");
    });
    const std::string odd = text::Replace(server.Address("/odd"), "127.0.0.1", "a-.localhost");
    ASSERT_TRUE(Show(Write("home.htm",
        "<iframe></iframe><iframe></iframe><script>setTimeout(() => location = '" + odd
            + "', 300); "
              "setTimeout(() => document.title = 'stays', 1500)</script>")));
    EXPECT_TRUE(TitleBecomes("stays"));
    EXPECT_TRUE(vetoed.empty());
}

TEST_F(Browser, SaysWhenAPageDoesNotComeAndTriesAgain)
{
    for (const std::string& address : { std::string("http://["), std::string("ftp://127.0.0.1/"), folder + "\\late.htm" }) {
        EXPECT_FALSE(Show(address)) << address;
        EXPECT_EQ(browser.GetFailure(), "网页无法打开，请检查网络连接或地址") << address;
    }
    Write("late.htm", "<title>到了</title>");
    browser.Refresh();
    EXPECT_TRUE(TitleBecomes("到了"));
    EXPECT_EQ(browser.GetFailure(), "");

    std::atomic<bool> isOver = false;
    CWebServer silent([&](const std::string&) {
        isOver.wait(false);
        return std::string();
    });
    browser.SetTimeLimit(100);
    EXPECT_FALSE(Show(silent.Address("/")));
    EXPECT_EQ(browser.GetFailure(), "网页长时间没有响应，请稍后再试");
    isOver = true;
    isOver.notify_all();
}

TEST_F(Browser, RefreshBringsThePageThatFailedAndNoneOfOtherStanding)
{
    std::atomic<bool> isHeld = true;
    CWebServer server([&](const std::string& path) {
        if (path == "/slow")
            isHeld.wait(true);
        return CWebServer::Page("<title>" + path.substr(1) + "</title>");
    });
    browser.Navigate(Write("home.htm", "<title>home</title>" + Link(server.Address("/stranger"))), 1);
    ASSERT_TRUE(TitleBecomes("home") && browser.WaitUntilShown(patience));
    ClickLink();
    ASSERT_TRUE(TitleBecomes("stranger"));
    browser.GoBack();
    ASSERT_TRUE(TitleBecomes("home"));
    browser.SetTimeLimit(300);
    browser.Navigate(server.Address("/slow"), 1);
    EXPECT_TRUE(Until([&] { return !browser.GetFailure().empty(); }));
    isHeld = false;
    isHeld.notify_all();
    browser.SetTimeLimit(patience);
    browser.Refresh();
    EXPECT_TRUE(TitleBecomes("slow"));
}

TEST_F(Browser, TheWayBackFromAPageThatNeverCameLeadsToTheOneBefore)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("<body bgcolor=lime>" + Link("http://127.0.0.1:1/")); });
    ASSERT_TRUE(Show(Write("first.htm", "first")));
    ASSERT_TRUE(Show(server.Address("/")));
    ClickLink();
    EXPECT_TRUE(Until([&] { return !browser.GetFailure().empty(); }));
    browser.GoBack();
    EXPECT_TRUE(ColorBecomes({ 100, 100 }, RGB(0, 255, 0)));
    EXPECT_EQ(browser.GetAddress(), server.Address("/"));
}

TEST_F(Browser, AFileWhoseFrameHasGoneEndsNoOtherBrowser)
{
    CWebServer server([](const std::string& path) -> std::string {
        if (path == "/frame")
            return CWebServer::Page("<a id=link href=/file download=x>file</a><script>setTimeout(() => link.click(), 50)</script>");
        if (path != "/file")
            return CWebServer::Page("<iframe id=frame src=/frame onload='setTimeout(() => frame.remove(), 300)'></iframe>"
                                    "<script>setTimeout(() => document.title = 'alive', 3000)</script>");
        std::this_thread::sleep_for(std::chrono::seconds(1));
        return "200 OK\r\nContent-Disposition: attachment\r\nContent-Length: 1\r\nConnection: close\r\n\r\nx";
    });
    CBrowser other;
    other.Create(WS_VISIBLE, CRect(0, 0, 100, 100), &host, 2);
    other.Navigate("http://127.0.0.1:1/");
    EXPECT_TRUE(Until([&] { return !other.GetFailure().empty(); }));
    browser.Navigate(server.Address("/"));
    EXPECT_TRUE(TitleBecomes("alive"));
}

// In a process of its own, where no page has been shown yet.
TEST_F(Browser, AFileThatIsNoPageDoesNotLeaveThePageBeforeInItsPlace)
{
    CWebServer server([&](const std::string& path) {
        return path == "/file" ? CWebServer::Page("PK", "application/zip") : CWebServer::Page(Link("/file"));
    });
    ASSERT_TRUE(Show(server.Address("/")));
    browser.Navigate(server.Address("/file"));
    EXPECT_TRUE(Until([&] { return browser.GetFailure() == "此文件不是网页，不能在这里显示"; }));

    ASSERT_TRUE(Show(server.Address("/")));
    ClickLink();
    EXPECT_TRUE(Until([&] { return !browser.IsBusy(); }));
    EXPECT_EQ(browser.GetFailure(), "");
}

TEST_F(Browser, ShowsAReportInPdf)
{
    constexpr char report[] = "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n"
                              "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Contents 4 0 R>>endobj\n"
                              "4 0 obj<</Length 26>>stream\n1 0 0 rg 0 0 300 300 re f \nendstream endobj\ntrailer<</Root 1 0 R>>\n";
    CWebServer server([&](const std::string& path) {
        return path == "/report" ? CWebServer::Page(report, "application/pdf") : CWebServer::Page(Link("/report"));
    });
    ASSERT_TRUE(Show(server.Address("/")));
    ClickLink();
    EXPECT_TRUE(ColorBecomes(CPoint(150, 150), RGB(255, 0, 0)));
}

TEST_F(Browser, LoadsItsEngineOnlyForAPageAndSaysWhenItCannotStart)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto tryWithoutEngine = [&] {
        std::stringstream loaded;
        loaded << std::ifstream("/proc/self/maps").rdbuf();
        const bool wasLoaded = loaded.str().find("WebEngine") != std::string::npos;
        setenv("QTWEBENGINEPROCESS_PATH", "/nowhere", 1);
        const bool isTold =
            !Show("about:blank") && browser.GetFailure() == "浏览器组件无法启动，不能显示网页\n系统中缺少程序QtWebEngineProcess";
        files::DeleteFolder(folder);
        _exit(!wasLoaded && isTold ? EXIT_SUCCESS : EXIT_FAILURE);
    };
    EXPECT_EXIT(tryWithoutEngine(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}
