/*
 * Drives the login dialog into failures of the host, the disk, the proxy and the check of users,
 * and looks at what the user is told and how the dialog ends. CLoginSession supplies a working
 * host and the folders; a test then changes the host's behaviour, lists dead ports or adds a
 * second server. Several settings used here are global and not reset by the session, so the tests
 * that change them put them back.
 */
#include "tests/data/login/LoginSession.h"

#include "data/quote/HostProbe.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/UtilKit.h"
#include "services/ProxyHost.h"
#include "tests/WebServer.h"

#include <gtest/gtest.h>

namespace
{

// Sign in against a host that misbehaves: the dialog says why and takes input again, the files on the disk are whole, and
// the next press, with the host in order again, brings the user in.
struct Fault
{
    // Goes into the trace together with closeAfter, which tells the "gone" cases apart.
    const char* name;
    HostBehaviour behaviour;
    const char* status; // a part of it; empty: any
};

// Lists the single faults, then adds one "silent" case for each of six replies that a login waits
// for and four "gone" cases that cut the link at different depths. Silence must end in the message
// for a timeout, a lost link in the one for a failed connection.
std::vector<Fault> Faults()
{
    std::vector<Fault> all {
        { "refused", { .loginRefusal = "您的帐号已停用" }, "您的帐号已停用" },
        { "no service", { .refusesService = true }, "连接失败!" },
        { "wild count of codes", { .wildCountType = wire::TypeCodeTablePage }, "" },
        { "damaged code pages", { .damagedType = wire::TypeCodeTablePage }, "" },
        { "oversized reply", { .oversizedType = wire::TypeServerInfo }, "" },
        { "cut file information", { .cutType = wire::TypeFileInfo }, "" },
    };
    for (const std::uint16_t type : { wire::TypeLoginAlt, wire::TypePassInfo, wire::TypeCodeTableCount, wire::TypeCodeTablePage,
             wire::TypeFinanceBase, wire::TypeCapitalChangeBase })
        all.push_back({ "silent", { .silentTypes = { type } }, "连接超时!" });
    for (const int replies : { 1, 3, 8, 12 })
        all.push_back({ "gone", { .closeAfter = replies }, "连接失败!" });
    return all;
}

// A table is whole if the bytes behind its header divide evenly into code records. A table that
// doesn't exist passes too, since a failed login may leave none; a rest of even one byte means
// that writing was broken off.
bool IsWholeTable(int market)
{
    const auto bytes = files::Read(g_strUserPath + "hq_cache\\" + (market == 0 ? "sz" : "sh") + "ex.tnf");
    return !bytes || (bytes->size() - sizeof(TnfHeader)) % sizeof(CodeRecord) == 0;
}

} // namespace

TEST(LoginFaults, SayWhatHappenedAndTheNextPressWorks)
{
    CLoginSession session;
    // The step time is static and shared by all sequences, so it is put back at the end.
    const unsigned patience = CLoginSequence::stepMilliseconds;
    // Silence costs the full step time, so those cases get one second. The others get a minute, or
    // a slow machine would report a timeout where another message is expected.
    constexpr unsigned hurry = 1000, busyMachine = 60000;
    for (const Fault& fault : Faults()) {
        SCOPED_TRACE(std::string(fault.name) + " " + std::to_string(fault.behaviour.closeAfter));
        // With these files still current, a login would skip the requests for them, and the faults
        // in those replies wouldn't come into play.
        files::Delete(g_strUserPath + "hq_cache\\szex.tnf");
        files::Delete(g_strUserPath + "hq_cache\\base.map");
        files::Delete(g_strUserPath + "hq_cache\\gbbq.map");
        session.host.SetBehaviour(fault.behaviour);
        CLoginSequence::stepMilliseconds = fault.behaviour.silentTypes.empty() ? busyMachine : hurry;
        CLoginDlg dialog;
        std::string status;
        bool wasOpen = false;
        EXPECT_EQ(session.Run(dialog,
                      [&] {
                          session.SignIn(dialog);
                          // Some faults may not stop the login. Then there is no second press, and
                          // the first one has to have brought IDOK.
                          wasOpen = !dialog.HasEnded();
                          // Taken before the second press, which puts its own text in place of the
                          // reason.
                          status = dialog.GetStatusText();
                          EXPECT_TRUE(IsWholeTable(0) && IsWholeTable(1));
                          session.host.SetBehaviour({});
                          CLoginSequence::stepMilliseconds = busyMachine;
                          if (wasOpen)
                              session.SignIn(dialog);
                      }),
            IDOK)
            << text::ToUtf8(status) << " / " << text::ToUtf8(dialog.GetStatusText());
        EXPECT_NE(text::Find(status, fault.status), std::string::npos) << text::ToUtf8(status);
    }
    CLoginSequence::stepMilliseconds = patience;
}

TEST(LoginFaults, WithNobodyThereTheTerminalStartsWithWhatItHas)
{
    CLoginSession session;
    files::DeleteFolder(g_strUserPath + "hq_cache");
    // A file under the folder's name keeps the folder from being made again. The host itself is in
    // order here, so the disk alone decides the outcome.
    files::Replace(g_strUserPath + "hq_cache", ""); // no table can be written
    CLoginDlg dialog;
    // Nobody presses anything: the dialog has to begin and end by itself, which is why it runs
    // without the robot.
    dialog.isUnattended = true;
    EXPECT_EQ(dialog.DoModal(), CLoginDlg::Offline);
}

TEST(LoginFaults, UnknownUsersStayOutAndKnownOnesComeIn)
{
    CLoginSession session;
    const std::string accounts = g_strHomePath + "accounts.ini";
    SetLocalAccount(accounts, "zhang", "right");
    g_userSync = CreateLocalUserSync(accounts);
    CLoginDlg dialog;
    EXPECT_EQ(session.Run(dialog,
                  [&] {
                      session.TypeInto(dialog, CLoginDlg::UserEdit, "zhang");
                      session.TypeInto(dialog, CLoginDlg::PasswordEdit, "wrong");
                      session.SignIn(dialog);
                      EXPECT_FALSE(dialog.HasEnded());
                      EXPECT_FALSE(dialog.GetStatusText().empty());
                      // The wrong password is turned down before any link to the host is opened.
                      EXPECT_EQ(session.host.LinkCount(), 0);
                      session.TypeInto(dialog, CLoginDlg::PasswordEdit, "right");
                      session.Press(dialog, CLoginDlg::SavePasswordCheck);
                      session.SignIn(dialog);
                  }),
        IDOK)
        << text::ToUtf8(dialog.GetStatusText());
    // The second dialog below is just to show what was remembered and needs no check of users.
    g_userSync.reset();
    EXPECT_EQ(g_mainConfig.userName, "zhang");

    // Remembered, but nowhere in the clear.
    for (const auto& folder : { files::NativePath(session.Path()), files::NativePath(files::UserDataFolder()) }) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            // Folders come up in the walk too; they give no bytes and so pass.
            const auto bytes = entry.is_regular_file() ? files::Read(files::FromNativePath(entry.path())) : std::nullopt;
            EXPECT_EQ(bytes.value_or("").find("right"), std::string::npos) << entry.path();
        }
    }
    CLoginDlg again;
    session.Run(again, [&] {
        EXPECT_EQ(again.GetDlgItemText(CLoginDlg::UserEdit), "zhang");
        EXPECT_EQ(again.GetDlgItemText(CLoginDlg::PasswordEdit), "right");
    });
}

TEST(LoginFaults, AnotherHostTakesOver)
{
    CQuoteHost busy({ .isSmall = true });
    ASSERT_TRUE(busy.Start());
    busy.SetBehaviour({ .closeAfter = 3 });
    // First the leading host can't be reached at all, then it is reached but hangs up after three
    // replies. Both times the second host, index 1, must take over and be stored as the chosen
    // one.
    for (const bool isReached : { false, true }) {
        CLoginSession session;
        session.WriteHosts({ isReached ? busy.MainPort() : 1, session.host.MainPort() });
        CLoginDlg dialog;
        EXPECT_EQ(session.Run(dialog, [&] { session.SignIn(dialog); }), IDOK) << text::ToUtf8(dialog.GetStatusText());
        EXPECT_EQ(HqHosts.primaryHost, 1);
        // A host that was reached gives two boxes, the failure and then the offer of the next
        // host. One that wasn't gives just the offer, so front and back are the same box.
        ASSERT_EQ(session.boxes.size(), isReached ? 2u : 1u);
        EXPECT_NE(text::Find(session.boxes.back(), "主站2"), std::string::npos);
        EXPECT_EQ(session.boxes.front().starts_with("连接失败!可能原因:"), isReached);
        EXPECT_EQ(ini::GetInt(g_strHomePath + "Revazez.dll", "HQHOST", "PrimaryHost"), 1);
    }
    // From here the host answers but refuses the login. Unattended, a refusal and a dead port must
    // lead to the same end: on to the second host, unless isUsersHost is set, which ends in
    // Offline.
    busy.SetBehaviour({ .loginRefusal = "今日维护" });
    for (const bool isUsersHost : { false, true }) { // of a login without questions
        for (const int port : { busy.MainPort(), 1 }) {
            CLoginSession session;
            session.WriteHosts({ port, session.host.MainPort() });
            CLoginDlg dialog;
            dialog.isUnattended = true;
            // Lets the login use the other host without making it the user's choice, so
            // primaryHost stays 0 even when host 1 lets him in.
            dialog.keepChosenHost = 1;
            dialog.isUsersHost = isUsersHost;
            EXPECT_EQ(dialog.DoModal(), isUsersHost ? int(CLoginDlg::Offline) : int(IDOK)) << text::ToUtf8(dialog.GetStatusText());
            EXPECT_EQ(HqHosts.primaryHost, 0) << "what the user has chosen stays";
        }
    }
}

TEST(LoginFaults, AProxyMayTakeLongerThanAHost)
{
    CLoginSession session;
    CProxyHost proxy;
    // Holds each link up for 2.5 seconds, well over the one second that the test allows for a
    // host.
    proxy.onLink = [](const std::string&, int) { std::this_thread::sleep_for(std::chrono::milliseconds(2500)); };
    ASSERT_TRUE(proxy.Start());
    CLoginDlg dialog;
    EXPECT_EQ(session.Run(dialog,
                  [&] {
                      g_mainConfig.timeOutSeconds = 1;
                      g_ProxySettings.hasProxy = 1;
                      g_ProxySettings.proxyPort = proxy.GetPort();
                      text::SetField(g_ProxySettings.proxyAddress, "127.0.0.1");
                      // Pressed without SignIn, which would wait for the end of the login; the
                      // time limit has to change in the middle of it.
                      session.Press(dialog, IDOK);
                      session.robot.WaitUntil([] { return g_quoteConnections[0]->IsStarted(); }, 30000);
                      // The short limit was meant for connecting. The rest of the login gets a
                      // minute.
                      g_mainConfig.timeOutSeconds = 60;
                      session.robot.WaitUntil([&] { return dialog.HasEnded(); }, 60000);
                  }),
        IDOK)
        << text::ToUtf8(dialog.GetStatusText());
    g_ProxySettings = {};
}

TEST(LoginFaults, TheEditionsWebServiceChecksUsers)
{
    CLoginSession session;
    CWebServer service([](const std::string& path) {
        // The address in the settings holds placeholders. The service must be asked with the name
        // and the MD5 of the password in their place, and anything else counts as wrong.
        const bool isRight = path == "/check?u=zhang&p=" + MD5_Text("right");
        return CWebServer::Page(isRight ? "<result>1</result>" : "<result>0</result><text>密码不对</text>");
    });
    session.WriteHosts(
        { session.host.MainPort() }, "[UserHost]\r\nCheckUserURL=" + service.Address("/check?u=qzv_username&p=qzv_md5password") + "\r\n");
    CLoginDlg dialog;
    EXPECT_EQ(session.Run(dialog,
                  [&] {
                      session.TypeInto(dialog, CLoginDlg::UserEdit, "zhang");
                      session.TypeInto(dialog, CLoginDlg::PasswordEdit, "wrong");
                      session.SignIn(dialog);
                      // The text in the service's answer is shown to the user as it came.
                      EXPECT_EQ(dialog.GetStatusText(), "密码不对");
                      session.TypeInto(dialog, CLoginDlg::PasswordEdit, "right");
                      session.SignIn(dialog);
                  }),
        IDOK)
        << text::ToUtf8(dialog.GetStatusText());
}

TEST(LoginFaults, TheSystemCheckTellsWhetherAHostCanBeReached)
{
    CLoginSession session;
    g_hostPatience = { 60000, 60000, 60000, 60000 };
    for (const auto& [port, found] : { std::pair(session.host.MainPort(), "主站1可以连接"), { 1, "不能连接" } }) {
        session.WriteHosts({ port });
        // Each round expects exactly one box, so the one from the round before has to go.
        session.boxes.clear();
        CLoginDlg dialog;
        session.Run(dialog, [&] {
            session.Press(dialog, CLoginDlg::SystemCheckButton);
            // The check reports in a box and signs nobody in; Run cancels the dialog afterwards.
            session.robot.WaitUntil([&] { return !session.boxes.empty(); }, 60000);
        });
        ASSERT_EQ(session.boxes.size(), 1u);
        EXPECT_NE(text::Find(session.boxes[0], found), std::string::npos) << text::ToUtf8(session.boxes[0]);
    }
    g_hostPatience = {};
}
