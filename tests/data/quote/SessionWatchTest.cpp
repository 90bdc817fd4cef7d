#include "data/quote/SessionWatch.h"

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/QuoteConnection.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/quote/TestPeers.h"
#include "tests/data/quote/TestWindows.h"

namespace
{

// Answers as the test says.
struct TestService : IUserSync
{
    std::atomic<bool> isReached = true, isElsewhere = false;
    std::atomic<int> result = 1, verified = 0, ended = 0;

    void SetProxy(const ProxySettings&) override {}
    void SetUserHost(const UserHostRecord&, int) override {}
    void SetClientInfo(std::string_view, int, int) override {}
    Verification Verify(std::string_view, std::string_view, std::string_view, bool, int) override
    {
        ++verified;
        return { isReached, result, 0, 0 };
    }
    void Disconnect() override { ++ended; }
    Poll PollSession() override { return { isReached, 1, isElsewhere }; }
    bool PublishNotice(std::string_view, std::string_view, std::string_view notice) override { return notice == "hello"; }
    std::optional<PendingNoticeRecord> GetNotice(int) override { return {}; }
    std::string GetLastMessage() override { return "why"; }
    void GetLevels(std::uint8_t*, std::uint8_t*) override {}
    void GetKinds(std::int16_t*, std::int16_t*) override {}
    void GetIdentity(std::int32_t*, std::int32_t*) override {}
};

struct SessionWatch : testing::Test
{
    SessionWatch()
    {
        CSessionWatch::roundMilliseconds = 1;
        g_bHqConnected = g_bLevel2Login = 1;
        frame = windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM) {
            if (message == WM_COMMAND)
                commands.push_back(static_cast<int>(wParam));
            if (message == WM_SHOW_URGENT_NOTICE)
                notices.push_back(static_cast<int>(wParam));
            return LRESULT(0);
        });
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            messages.emplace_back(text);
            return answer;
        };
    }
    ~SessionWatch() override
    {
        watch.Stop();
        g_shell.messageBox = {};
        g_bHqConnected = g_bLevel2Login = 0;
        CSessionWatch::roundMilliseconds = 1000;
    }

    CTestWindows windows;
    TestService service;
    CSessionWatch watch;
    HWND frame = 0;
    std::vector<int> commands;
    std::vector<int> notices; // their kinds
    std::vector<std::string> messages;
    int answer = IDOK;
};

} // namespace

TEST_F(SessionWatch, TellsAUserWhoLoggedInElsewhere)
{
    watch.Start(frame, service, { "ann", "secret" });
    ASSERT_TRUE(windows.RunUntil([&] { return watch.IsSessionActive(); }));
    EXPECT_TRUE(watch.TakeCheckedMark());
    watch.PublishNotice("hello");
    ASSERT_TRUE(windows.RunUntil([&] { return messages.size() == 1; }));
    EXPECT_EQ(messages[0], "发布通告成功!");

    service.isElsewhere = true;
    ASSERT_TRUE(windows.RunUntil([&] { return messages.size() == 2; }));
    EXPECT_NE(messages[1].find("其它地方登录"), std::string::npos);
    EXPECT_EQ(commands, (std::vector<int> { CommandLinkOffline }));
    EXPECT_FALSE(watch.IsSessionActive());
    EXPECT_FALSE(g_bHqConnected);
    windows.RunFor(50);
    EXPECT_EQ(messages.size(), 2u); // told once
}

TEST_F(SessionWatch, ShowsWhatWasPublishedForTheUsersLevelOnce)
{
    CTemporaryFolder folder;
    SetFolders(folder.Path(), folder.Path());
    OtCacheRecord level {};
    text::SetField(level.text, "A-5");
    SaveOtCacheRecord(level);
    ASSERT_TRUE(SetLocalAccount(folder / "accounts.ini", "ann", "secret"));
    const auto local = CreateLocalUserSync(folder / "accounts.ini");
    watch.Start(frame, *local, { "ann", "secret" });
    const auto publish = [&](int group, const char* content) {
        PendingNoticeRecord notice {};
        notice.group = static_cast<std::uint8_t>(group);
        notice.lastDay = 20261231;
        text::SetField(notice.source, "editor");
        text::SetField(notice.content, content);
        const size_t told = messages.size();
        watch.PublishNotice({ reinterpret_cast<const char*>(&notice), sizeof notice });
        ASSERT_TRUE(windows.RunUntil([&] { return messages.size() > told; }));
        EXPECT_EQ(messages.back(), "发布通告成功!");
    };
    publish(1, "for others");
    publish(5, "for editors");
    ASSERT_TRUE(windows.RunUntil([&] { return !notices.empty(); }));
    const auto file = files::Read(folder / "tmp\\user_urgent.dat");
    ASSERT_TRUE(file && file->size() == sizeof(UrgentNoticeRecord));
    const auto shown = CByteReader(*file).Read<UrgentNoticeRecord>();
    EXPECT_EQ(std::string(text::Field(shown.title)) + " " + std::string(text::Field(shown.text)), "editor for editors");
    EXPECT_EQ(shown.value, 20261231u);

    publish(5, "news");
    ASSERT_TRUE(windows.RunUntil([&] { return notices.size() == 2; }));
    publish(1, "for others"); // some rounds later
    watch.Stop();
    EXPECT_EQ(notices, (std::vector<int> { 1, 1 }));
}

TEST_F(SessionWatch, OffersToConnectAnewWhenTheServiceIsGone)
{
    watch.Start(frame, service, { "ann", "secret" });
    ASSERT_TRUE(windows.RunUntil([&] { return watch.IsSessionActive(); }));
    answer = IDCANCEL;
    service.isReached = false;
    ASSERT_TRUE(windows.RunUntil([&] { return messages.size() == 2; })); // asked until the user agrees
    answer = IDOK;
    ASSERT_TRUE(windows.RunUntil([&] { return !commands.empty() && commands.back() == CommandReconnect; }));
}

TEST_F(SessionWatch, StopsWhileAQuestionIsOpen)
{
    service.result = 0;
    watch.Start(frame, service, { "ann", "wrong" });
    while (service.ended == 0)
        std::this_thread::yield();
    watch.Stop(); // the question waits for this very thread
    EXPECT_FALSE(watch.IsRunning());
    windows.RunFor(10);
    EXPECT_EQ(messages, (std::vector<std::string> { "用户验证失败![why]\r\n请退出本程序,重新进入系统!" }));

    watch.Start(frame, service, {});
    EXPECT_FALSE(watch.IsRunning()); // nobody to watch over
}

TEST(UrgentNotice, ComesFromTheNextHostWhenTheFirstIsGone)
{
    CTemporaryFolder folder;
    SetFolders(folder.Path(), folder.Path());
    CTestWindows windows;
    CTestHost host;
    g_ProxySettings = {};
    int shown = 0, upgrades = 0;
    const HWND frame = windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM) {
        shown += message == WM_SHOW_URGENT_NOTICE && wParam == 2;
        upgrades += message == WM_CHECK_UPGRADE;
        return LRESULT(0);
    });
    int closedPort = 0;
    {
        CTestListener gone([](int, const network::CStopSignal&) {});
        closedPort = gone.Port();
    }
    CUrgentNoticeThread thread;
    thread.Start(frame, { { { "127.0.0.1", closedPort }, { "127.0.0.1", host.Port() } }, true, MakeUpgradeQuestion("ann") });
    ASSERT_TRUE(host.WaitFor(1));
    EXPECT_EQ(host.Get(0).Type(), wire::TypeNotice);
    EXPECT_EQ(host.Get(0).body.size(), 56u);
    host.Answer(0, std::string("\x01\x07\0\0\0\0\0\x05\0\x04\0", 11) + "titletext");
    ASSERT_TRUE(host.WaitFor(2));
    EXPECT_EQ(host.Get(1).Type(), wire::TypePassInfo);
    std::string answer(180, '\0');
    answer[0] = answer[53] = 1;
    const float version = 6.0f;
    std::memcpy(answer.data() + 54, &version, 4);
    host.Answer(1, answer);
    ASSERT_TRUE(windows.RunUntil([&] { return upgrades == 1; }));
    EXPECT_EQ(shown, 1);
    const auto file = files::Read(folder / "tmp\\bg_urgent.dat");
    ASSERT_TRUE(file && file->size() == sizeof(UrgentNoticeRecord));
    EXPECT_EQ(text::Field(CByteReader(*file).Read<UrgentNoticeRecord>().title), "title");
    EXPECT_EQ(files::GetSize(folder / "tmp\\needautoup.dat"), sizeof(PendingUpgradeRecord));

    // A silent host holds nobody up.
    thread.Start(frame, { { { "127.0.0.1", host.Port() } } });
    ASSERT_TRUE(host.WaitFor(3));
    const auto start = GetTickCount();
    thread.Stop();
    EXPECT_LT(GetTickCount() - start, 5000u);
}
