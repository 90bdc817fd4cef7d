/*
 * Runs downloads against a small web server in the test itself and compares the result, the file
 * and the reported blocks with what was served. The fixture holds the page body, a temporary
 * folder and the server, and Fetch sends its request through OnWorker with a cap of 30000 bytes.
 * The tests of time limits start a slow or a silent server of their own.
 */
#include "platform/ui/Robot.h"
#include "platform/web/Download.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

#include <gtest/gtest.h>

#include <future>

namespace
{

class Download : public testing::Test
{
protected:
    Download() { CRobot().Rest(); }

    template <typename Work>
    static auto OnWorker(Work work)
    {
        // get() blocks until the thread has finished, so work may capture locals by reference; an
        // exception thrown in it comes out here.
        return std::async(std::launch::async, work).get();
    }

    bool Fetch(const std::string& address, const DownloadProgress& progress = {})
    {
        return OnWorker([&] { return DownloadToFile(address, file, progress, { .connectMilliseconds = 60000, .mostBytes = 30000 }); });
    }

    const std::string body = std::string(25000, 'x') + "end";
    const CTemporaryFolder folder;
    const std::string file = folder / "a.bak";
    // The handler reads body, so the server is declared after it: it starts later and is destroyed
    // earlier.
    CWebServer server { [this](const std::string& path) -> std::string {
        const std::map<std::string, std::string> answers = {
            { "/file", CWebServer::Page(body) },
            { "/empty", CWebServer::Page("") },
            { "/long", CWebServer::Page(body + body) },
            { "/moved", "302 Found\r\nLocation: /file\r\nContent-Length: 5\r\nConnection: close\r\n\r\nmoved" },
            { "/short", "200 OK\r\nContent-Length: 29000\r\n\r\n" + body },
            { "/none", "404 Not Found\r\nContent-Length: 5\r\nConnection: close\r\n\r\n<404>" },
        };
        return answers.contains(path) ? answers.at(path) : "";
    } };
};

TEST_F(Download, WritesTheFileAndTellsEachBlock)
{
    struct Case
    {
        const char* path;
        std::string content;
        std::vector<size_t> blocks;
    };
    // The blocks add up to the 25003 bytes of body: 10240 + 10240 + 4523. The 5 bytes sent along
    // with the redirect are neither reported nor written, and the empty page must replace the file
    // of the case before it.
    for (const Case& one :
        { Case { "/file", body, { 10240, 10240, 4523 } }, Case { "/empty", "", {} }, Case { "/moved", body, { 10240, 10240, 4523 } } }) {
        std::vector<size_t> blocks;
        const auto note = [&](size_t bytes) {
            blocks.push_back(bytes);
            return true;
        };
        EXPECT_TRUE(Fetch(server.Address(one.path), note)) << one.path;
        EXPECT_EQ(files::Read(file), one.content) << one.path;
        EXPECT_EQ(blocks, one.blocks) << one.path;
    }
}

TEST_F(Download, ThatFailsOrIsStoppedLeavesTheOldFile)
{
    files::Replace(file, "old");
    // "/short" promises 29000 bytes, which is under the cap, so it fails for ending at 25003;
    // "/long" has 50006 and fails for its size.
    for (const char* path : { "/none", "/short", "/long", "/gone" })
        EXPECT_FALSE(Fetch(server.Address(path))) << path;
    EXPECT_FALSE(Fetch("http://127.0.0.1:1/"));
    EXPECT_FALSE(Fetch("file:///etc/passwd"));
    EXPECT_FALSE(Fetch(server.Address("/file"), [](size_t) { return false; }));
    EXPECT_EQ(files::Read(file), "old");
    // A partial file left beside the old one would make this 2.
    EXPECT_EQ(files::Find(folder / "*").size(), 1u);
}

TEST_F(Download, IntoMemoryBringsErrorPagesButNoHalfAnswer)
{
    const WebAnswer missing = OnWorker([&] { return DownloadToMemory(server.Address("/none"), { 60000 }); });
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.body, "<404>");
    const WebAnswer half = OnWorker([&] { return DownloadToMemory(server.Address("/short"), { 60000 }); });
    EXPECT_EQ(half.status, 0);
    EXPECT_EQ(half.body, "");
}

TEST_F(Download, GivesUpOnAServerThatSendsAByteNowAndThen)
{
    // Data keeps coming here, so a limit on silence alone would not end the transfer; the 1000
    // milliseconds must cover all of it.
    CWebServer slow([](const std::string&) { return CWebServer::Page(std::string(400, 'x')); });
    slow.PauseAfterEachByte(10);
    EXPECT_FALSE(
        OnWorker([&] { return DownloadToFile(slow.Address("/"), file, {}, { .connectMilliseconds = 60000, .milliseconds = 1000 }); }));
}

TEST_F(Download, GivesUpOnASilentServer)
{
    std::promise<void> over;
    const CWebServer silent([ended = over.get_future().share()](const std::string&) {
        ended.wait();
        return std::string();
    });
    EXPECT_FALSE(OnWorker([&] { return DownloadToFile(silent.Address("/"), file, {}, { .milliseconds = 50 }); }));
    // Lets the handler return; until then it waits on the shared future and gives no answer.
    over.set_value();
    EXPECT_FALSE(files::Exists(file));
}

} // namespace
