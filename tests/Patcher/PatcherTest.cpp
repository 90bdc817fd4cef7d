/*
 * Calls the functions that LoadPatcher returns against a CWebServer in the same process, and
 * compares the path asked for, the verdict or text returned and the file left on disk. Downloads
 * land in GetProgramFolder(), not in a temporary folder, so their names carry the process id and
 * the tests delete them at the end. The servers' lambdas run on another thread and hold
 * references, so what they capture is declared before the server.
 */
#include "Patcher/common/Installation.h"
#include "Patcher/common/PatcherApi.h"
#include "Patcher/common/UpdateExchange.h"
#include "platform/ui/Robot.h"
#include "tests/FullDisk.h"
#include "tests/WebServer.h"

#include <gtest/gtest.h>

namespace
{

constexpr char ErrorPage[] = "404 Not Found\r\nContent-Length: 9\r\n\r\n<p>1|2|3*";

TEST(Patcher, OnlyAProperAnswerCallsAVersionOutdated)
{
    struct Case
    {
        std::string answer;
        bool isCurrent;
        std::string text;
    };
    // A page is current when its first character is "0", so " 0" and an empty page are not. The
    // last three are no complete 200 answer (one sends 8 of 99 promised bytes) and count as
    // current, with no text.
    const Case cases[] = {
        { CWebServer::Page("0"), true, "0" },
        { CWebServer::Page("012|x"), true, "012|x" },
        { CWebServer::Page(""), false, "" },
        { CWebServer::Page(" 0"), false, " 0" },
        { CWebServer::Page("5|10\r\na.dll\n"), false, "5|10a.dll" },
        { ErrorPage, true, "" },
        { "200 OK\r\nContent-Length: 99\r\n\r\n5|10|a.d", true, "" },
        { "", true, "" },
    };
    const PatcherApi patcher = LoadPatcher();
    ASSERT_TRUE(patcher.isCurrentVersion && patcher.getVersionInfo);
    for (const Case& one : cases) {
        CWebServer server([&](const std::string&) { return one.answer; });
        const std::string withoutScheme = server.Address("").substr(std::strlen("http://"));
        EXPECT_EQ(patcher.isCurrentVersion(server.Address("/"), GetCheckRequest("1.0")), one.isCurrent) << one.answer;
        EXPECT_EQ(patcher.getVersionInfo(withoutScheme, GetCheckRequest("1.0")), one.text) << one.answer;
        EXPECT_EQ(server.GetPaths().front(), "/check.aspx?ver=1.0");
    }
}

TEST(Patcher, TellsTheInstalledVersionWhole)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("0"); });
    LoadPatcher().isCurrentVersion(server.Address(""), GetCheckRequest("2.0 #5&b+%41版"));
    // The "%" is escaped itself, or "%41" would reach the server as "A". The last character goes
    // out as its two GBK bytes, B0 E6.
    EXPECT_EQ(server.GetPaths().front(), "/check.aspx?ver=2.0%20%235%26b%2B%2541%B0%E6");
}

class CProgressCounter : public CWnd
{
public:
    CProgressCounter() { Create("Counter", "", WS_POPUP, {}, nullptr, 0); }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_DOWNLOAD_PROGRESS)
            blocks.push_back(lParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    std::vector<LPARAM> blocks;
};

TEST(Patcher, DownloadsBesideTheProgramWholeOrNotAtAll)
{
    const std::string content(25000, 'x');
    CWebServer server([&](const std::string& path) -> std::string {
        if (path == "/cut")
            return "200 OK\r\nContent-Length: 99999\r\n\r\n" + content;
        return path == "/missing" ? ErrorPage : CWebServer::Page(path == "/empty" ? "" : content);
    });
    const std::string name = "download." + std::to_string(getpid());
    const std::string path = GetProgramFolder() + name;
    CProgressCounter window;
    const auto download = [&](const char* what) { return LoadPatcher().downloadFile(window.m_hWnd, server.Address(what), name); };

    EXPECT_FALSE(download("/missing"));
    EXPECT_FALSE(files::Exists(path));
    EXPECT_TRUE(download("/empty"));
    EXPECT_EQ(files::Read(path), "");
    EXPECT_TRUE(download("/whole"));
    CRobot().Rest();
    // Each message carries the size of its own block, not a running total: 10240 + 10240 + 4520 =
    // 25000. The missing and the empty file added no block.
    EXPECT_EQ(window.blocks, (std::vector<LPARAM> { 10240, 10240, 4520 }));

    files::Replace(path, "old");
    EXPECT_FALSE(download("/cut"));
    // The unnamed CFullDisk lives until the end of this statement, so it covers the download and
    // is gone before the file is read again.
    const bool fits = (CFullDisk(), download("/whole"));
    EXPECT_FALSE(fits);
    EXPECT_EQ(files::Read(path), "old");
    files::Delete(path);
}

TEST(Patcher, DownloadsFilesLargerThanItsBuffers)
{
    // 8388609 bytes, one more than 8 MiB, so the last block is never a full one for any even
    // buffer size.
    const std::string content((8 << 20) + 1, 'x'), name = "large." + std::to_string(getpid());
    CWebServer server([&](const std::string&) { return CWebServer::Page(content); });
    EXPECT_TRUE(LoadPatcher().downloadFile(0, server.Address("/"), name));
    EXPECT_EQ(files::GetSize(GetProgramFolder() + name), content.size());
    files::Delete(GetProgramFolder() + name);
}

} // namespace
