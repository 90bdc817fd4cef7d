/*
 * Tests fetching over HTTP and the page window that shows HTML. The first test compares status and
 * body for good, moved, broken and refused addresses. The second lets a robot click a link in a
 * page from a local server and waits for onLink. The third writes nested or oversized HTML to a
 * file and checks whether ShowFile agrees to show it.
 */
#include "platform/base/Files.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "platform/web/WebPage.h"
#include "platform/web/WebRequest.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

#include <gtest/gtest.h>

TEST(Web, FetchesForwardsAndGivesUp)
{
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/page")
            return CWebServer::Page("你好");
        if (path == "/moved")
            return "302 Found\r\nLocation: /page\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        if (path == "/short") // less than it promises
            return "200 OK\r\nContent-Length: 1000\r\n\r\nhalf";
        if (path == "/long")
            return CWebServer::Page(std::string(5000, 'x'));
        return path == "/gone" ? "" : "404 Not Found\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
    });
    struct Case
    {
        std::string address;
        int status;
        const char* body;
    };
    constexpr WebLimits limits { 20000, 4000 };
    // A complete answer keeps its status, even 404, while one that is cut off, too long or of
    // another scheme gives 0 and no body. "/long" sends 5000 bytes against the 4000 in the limits.
    // The bindings take the fields of Case by position, so their order matters.
    for (const auto& [address, status, body] :
        { Case { server.Address("/page"), 200, "你好" }, Case { server.Address("/moved"), 200, "你好" },
            Case { server.Address("/none"), 404, "" }, Case { server.Address("/short"), 0, "" }, Case { server.Address("/long"), 0, "" },
            Case { server.Address("/gone"), 0, "" }, Case { "file:///etc/passwd", 0, "" }, Case { "", 0, "" } }) {
        const WebAnswer answer = FetchFromWeb(
            address, [] { return true; }, limits);
        EXPECT_EQ(answer.status, status) << address;
        EXPECT_EQ(answer.body, body) << address;
    }
    // A space becomes %20 and not a plus sign, and the last character becomes its three UTF-8
    // bytes.
    EXPECT_EQ(UrlEncode("a b&张"), "a%20b%26%E5%BC%A0");
}

TEST(Web, APageShowsItsPicturesAndTellsItsLinks)
{
    CBitmap red;
    red.CreateCompatibleBitmap(nullptr, 1, 1);
    // The picture is answered with plain text, since the test asks only whether the page requests
    // it.
    CWebServer server([](const std::string& path) {
        return path == "/" ? CWebServer::Page(
                   "<meta charset=utf-8><body><a href='/more'>\xE8\xA1\x8C\xE6\x83\x85</a><img src='dot.png'></body>", "text/html")
                           : CWebServer::Page("no picture");
    });
    CRobot robot;
    CWnd window;
    window.Create("Window", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    std::string link;
    CWebPage page;
    // Assigning to link copies the characters, so they stay readable after the callback has
    // returned.
    page.onLink = [&](std::string_view address) { link = address; };
    ASSERT_TRUE(page.Create(WS_VISIBLE, CRect(0, 0, 300, 200), &window, 1));
    page.Navigate(server.Address("/"));
    // Both conditions are needed: the page may be there before its picture has been asked for, and
    // the list of paths is compared next.
    robot.WaitUntil([&] { return page.HasPage() && server.GetPaths().size() == 2; }, 60000);
    EXPECT_EQ(server.GetPaths(), (std::vector<std::string> { "/", "/dot.png" }));
    robot.Rest();
    // The point has to fall on the text of the link, which stands first in the body.
    robot.Click(page, CPoint(22, 22));
    robot.WaitUntil([&] { return !link.empty(); });
    // The address comes as the page wrote it, not completed with the server's.
    EXPECT_EQ(link, "/more");
}

TEST(Web, APageThatWouldNeverBeReadyIsNotShown)
{
    const CTemporaryFolder folder;
    CWnd window;
    window.Create("Window", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    CWebPage page;
    ASSERT_TRUE(page.Create(WS_VISIBLE, CRect(0, 0, 300, 200), &window, 1));
    const auto repeat = [](const std::string& text, int times) {
        std::string all;
        for (int i = 0; i < times; ++i)
            all += text;
        return all;
    };
    const std::string table = "<table><tr><td>", end = "</td></tr></table>";
    // Depth counts, not the number of tables: 12 nested tables are shown and 13 are not, while
    // 1000 side by side are fine. End tags inside a comment or an attribute close nothing, so
    // those 40 tables still count as nested. A million characters of text pass alone but not
    // within 10 tables, and one cell spanning 9999 by 9999 would cover about 100 million places.
    for (const auto& [html, isShown] : {
             std::pair(repeat(table, 12) + "text" + repeat(end, 12), true),
             { repeat(table + "text" + end, 1000), true },
             { repeat("text ", 200'000), true },
             { repeat(table, 13) + "text" + repeat(end, 13), false },
             { repeat(table, 40), false },
             { repeat(table + "<!--" + end + "--><p title='" + end + "'>", 40), false },
             { repeat("<table><td>text</table>", 2000), false }, // the engine takes each for a part of the one before
             { repeat(table, 10) + repeat("text ", 200'000), false },
             { repeat(table, 10) + "<td rowspan=9999 colspan=9999>", false },
             { repeat("<b>", 1'000'000), false },
         }) {
        files::Replace(folder / "page.htm", html);
        // The message is cut to 100 characters because some of these pages have millions.
        EXPECT_EQ(page.ShowFile(folder / "page.htm"), isShown) << html.substr(0, 100);
    }
}
