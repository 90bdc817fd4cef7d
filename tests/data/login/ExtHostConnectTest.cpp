#include "data/ids/Messages.h"
#include "data/login/ExtHostConnectDlg.h"
#include "data/store/table/DsMarkets.h"
#include "tests/data/login/LoginSession.h"

#include <map>

namespace
{

constexpr unsigned patience = 60000;
constexpr int deadPort = 1;
using Dialog = CExtHostConnectDlg;

// The dialog against a host on this machine, in folders that know no extended market yet.
class ExtHostConnect : public testing::Test
{
protected:
    ExtHostConnect()
    {
        g_quoteConnections[1] = &link;
        g_onLinkLost = [](int) { PostMessage(g_hDsConnectDlg, WM_DS_DIALOG_LINK_LOST, 0, 0); };
        g_state.hasExtendedMarkets = true;
        g_mainConfig = { .timeOutSeconds = 60 };
        g_dsOptions = {};
        g_UserRights = {};
        SetHosts(DsHosts, { host.SecondPort() });
        SetHosts(SsDsHosts, { host.SecondPort() });
    }
    ~ExtHostConnect() override
    {
        link.Close();
        g_quoteConnections[1] = nullptr;
        g_onLinkLost = {};
        g_dsOptions = {};
        g_UserRights = {};
    }

    static void SetHosts(HostTable& hosts, const std::vector<int>& ports)
    {
        hosts = {};
        for (const int port : ports) {
            text::SetField(hosts.address[hosts.count], "127.0.0.1");
            hosts.port[hosts.count++] = static_cast<std::uint16_t>(port);
        }
    }

    // Presses the button and works the dialog; when it waits for the user again, he notes its status line and cancels.
    int Connect(const std::function<void(Dialog&)>& work = {})
    {
        link.Close();
        Dialog dialog;
        status.clear();
        robot.Later([&] {
            const auto isOver = [&] { return dialog.HasEnded() || dialog.GetDlgItem(IDOK)->IsWindowEnabled(); };
            dialog.SendMessage(WM_COMMAND, IDOK);
            if (work)
                work(dialog);
            EXPECT_TRUE(robot.WaitUntil(isOver, patience));
            if (dialog.HasEnded())
                return;
            status = dialog.GetDlgItem(Dialog::StatusLine)->GetWindowText();
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        return dialog.DoModal();
    }

    static std::string Cached(const std::string& name) { return files::Read(g_strUserPath + "hq_cache\\" + name).value_or(""); }
    static std::map<std::string, std::string> Cache()
    {
        std::map<std::string, std::string> all;
        for (const files::Entry& entry : files::Find(g_strUserPath + "hq_cache\\*"))
            all[entry.name] = Cached(entry.name);
        return all;
    }

    CLoginSession session;
    CQuoteHost& host = session.host;
    CRobot& robot = session.robot;
    CQuoteConnection link { 1 };
    std::string status;
};

TEST_F(ExtHostConnect, FetchesTheTablesPageByPageAndOnlyOnce)
{
    host.SetBehaviour({ .extendedCodeCount = 1000 });
    ASSERT_EQ(Connect(), IDOK) << status;
    EXPECT_TRUE(link.IsStarted());
    EXPECT_EQ(host.RequestCount(wire::ExtCodes), 3); // the empty page ends it
    EXPECT_EQ(Cached("ds_code.dat").size(), sizeof(DsCodeHeader) + 1000 * sizeof(DsCodeRecord));
    EXPECT_EQ(Cached("ds_time.dat").size(), g_dsExpectedHeader.timeCount * sizeof(DsTimeRecord));
    const int chunks = host.RequestCount(wire::ExtFileChunk);
    EXPECT_GT(chunks, 0);

    ASSERT_EQ(Connect(), IDOK);
    EXPECT_EQ(host.RequestCount(wire::ExtCodes), 3);
    EXPECT_EQ(host.RequestCount(wire::ExtFileChunk), chunks);

    const auto whole = Cache();
    files::Replace(g_strUserPath + "hq_cache\\ds_time.dat", "cut");
    ASSERT_EQ(Connect(), IDOK);
    EXPECT_TRUE(Cache() == whole);
}

TEST_F(ExtHostConnect, FetchesTheBaseFilesThatMarketsAndRightsCallFor)
{
    const struct
    {
        bool funds, hongKong, right, others;
        int asked;
        const char* last;
        const char* notYet;
    } cases[] = {
        { false, false, true, false, 1, "code2gp.dat", "hkcwdata.dat" },
        { false, true, false, false, 2, "hkcwdata.dat", "hkqzinfo.dat" },
        { true, true, false, true, 7, "fundhold.dat", "hkqxinfo.dat" },
        { true, true, true, true, 10, "hkqxinfo.dat", "dzcode.ini" }, // the host has none
    };
    for (const auto& one : cases) {
        g_dsOptions = { .hasHongKong = one.hongKong, .hasFunds = one.funds, .hasBrokerFunds = one.others };
        g_state.hasRiskLevels = one.others;
        g_UserRights.hongKong = one.right;
        SetHosts(one.right ? SsDsHosts : DsHosts, { host.SecondPort() });
        SetHosts(one.right ? DsHosts : SsDsHosts, { deadPort });
        const int before = host.RequestCount(wire::ExtFileInfo);
        ASSERT_EQ(Connect(), IDOK) << status;
        EXPECT_EQ(host.RequestCount(wire::ExtFileInfo) - before, one.asked);
        EXPECT_FALSE(Cached(one.last).empty()) << one.last;
        EXPECT_FALSE(Cache().contains(one.notYet)) << one.notYet;
    }
}

TEST_F(ExtHostConnect, AFileOfTheRightSizeIsFetchedOnlyWhereItsDigestSaysSo)
{
    ASSERT_EQ(Connect(), IDOK);
    const std::string right = Cached("code2gp.dat"), other(right.size(), 'x');
    files::Replace(g_strUserPath + "hq_cache\\code2gp.dat", other);
    const std::pair<HostBehaviour, std::string> cases[] = { { { .tellsDigests = false }, other }, { { .cutFile = "*" }, other },
        { {}, right } };
    for (const auto& [behaviour, expected] : cases) {
        host.SetBehaviour(behaviour);
        ASSERT_EQ(Connect(), IDOK);
        EXPECT_TRUE(Cached("code2gp.dat") == expected);
    }
}

TEST_F(ExtHostConnect, ATransferThatFailsLeavesTheOldTables)
{
    ASSERT_EQ(Connect(), IDOK);
    const auto old = Cache();
    const struct
    {
        HostBehaviour behaviour;
        const char* status;
    } cases[] = {
        { { .loginRefusal = "今日维护" }, "今日维护" },
        { { .cutType = wire::ExtMarkets }, "连接被断开!" },
        { { .wildCountType = wire::ExtMarkets }, "没有取得市场列表!" },
        { { .extendedCodeCount = 300000 }, "商品信息有问题!" },
        { { .extendedCodeCount = 700, .cutType = wire::ExtCodes }, "连接被断开!" },
        { { .extendedCodeCount = 700, .oversizedType = wire::ExtCodes }, "连接被断开!" },
        { { .extendedCodeCount = 700, .cutType = wire::ExtTimeRecords }, "连接被断开!" },
        { { .extendedCodeCount = 700, .cutType = wire::ExtFileInfo }, "连接被断开!" },
    };
    for (const auto& one : cases) {
        host.SetBehaviour(one.behaviour);
        EXPECT_EQ(Connect(), IDCANCEL) << one.status;
        EXPECT_EQ(status, one.status);
        EXPECT_FALSE(link.IsStarted());
        EXPECT_TRUE(Cache() == old) << one.status;
    }

    // Called off half-way.
    host.SetBehaviour({ .extendedCodeCount = 700, .silentTypes = { wire::ExtTimeRecords } });
    const int asked = host.RequestCount(wire::ExtTimeRecords);
    const auto cancel = [&](Dialog& dialog) {
        EXPECT_TRUE(robot.WaitUntil([&] { return host.RequestCount(wire::ExtTimeRecords) > asked; }, patience));
        robot.Click(*dialog.GetDlgItem(IDCANCEL));
    };
    EXPECT_EQ(Connect(cancel), IDCANCEL);
    EXPECT_FALSE(link.IsStarted());
    EXPECT_TRUE(Cache() == old);
}

TEST_F(ExtHostConnect, OneSilentHostIsTriedTwiceWithoutAQuestion)
{
    host.SetBehaviour({ .silentTypes = { wire::ExtLogin } });
    const auto loseTime = [&](Dialog& dialog) {
        for (const int logins : { 1, 2 }) {
            EXPECT_TRUE(robot.WaitUntil([&] { return host.RequestCount(wire::ExtLogin) == logins; }, patience));
            dialog.SendMessage(WM_TIMER, Dialog::ReplyTimer);
        }
    };
    EXPECT_EQ(Connect(loseTime), IDCANCEL);
    EXPECT_EQ(status, "连接超时!");
    EXPECT_EQ(host.RequestCount(wire::ExtLogin), 2);
    EXPECT_TRUE(session.boxes.empty());
}

TEST_F(ExtHostConnect, AnotherHostIsFoundWhenTheUserWantsIt)
{
    SetHosts(DsHosts, { deadPort, host.SecondPort() });
    session.answer = IDCANCEL;
    EXPECT_EQ(Connect(), IDCANCEL);
    EXPECT_EQ(status, "不能连接到主站!");
    session.answer = IDOK;
    EXPECT_EQ(Connect(), IDOK);
    EXPECT_EQ(session.boxes, std::vector<std::string>(2, "连接超时,重新检测新的可用主站吗?"));
    EXPECT_EQ(ini::GetInt(g_strHomePath + "Revazez.dll", "DSHOST", "PrimaryHost"), 1);
}

TEST_F(ExtHostConnect, WithNobodyThereItAsksNothingAndEnds)
{
    const std::pair<std::vector<int>, int> cases[] = {
        { {}, Dialog::Failed }, { { deadPort, deadPort }, Dialog::Failed }, { { deadPort, host.SecondPort() }, IDOK },
    };
    for (const auto& [ports, result] : cases) {
        SetHosts(DsHosts, ports);
        Dialog dialog;
        dialog.autoConnect = 1;
        dialog.isUnattended = true;
        EXPECT_EQ(dialog.DoModal(), result);
    }
    EXPECT_TRUE(session.boxes.empty());
}

// It comes up a moment after the login, when the user types his first code.
TEST_F(ExtHostConnect, KeysTypedWhileItConnectsByItselfReachThePage)
{
    CWnd page;
    page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    CEdit edit;
    edit.Create(WS_VISIBLE, CRect(10, 10, 200, 30), &page, 1);
    edit.SetFocus();
    const auto connect = [&] {
        Dialog dialog(&page);
        dialog.autoConnect = 1;
        robot.Later([&] {
            robot.Type("600\n");
            EXPECT_TRUE(robot.WaitUntil([&] { return dialog.HasEnded() || dialog.GetDlgItem(IDOK)->IsWindowEnabled(); }, patience));
            robot.Type("000"); // while it ends, or has just failed
            if (dialog.HasEnded())
                return;
            robot.WaitUntil([] { return false; }, 1100);
            robot.Key(VK_ESCAPE); // the user has read that there is no host
        });
        return dialog.DoModal();
    };
    EXPECT_EQ(connect(), IDOK);
    robot.Rest();
    EXPECT_EQ(edit.GetWindowText(), "600000");

    link.Close();
    SetHosts(DsHosts, { deadPort });
    EXPECT_EQ(connect(), IDCANCEL);
    robot.Rest();
    EXPECT_EQ(edit.GetWindowText(), "600000") << "what is typed into a window that waits for the user does nothing";
}

} // namespace
