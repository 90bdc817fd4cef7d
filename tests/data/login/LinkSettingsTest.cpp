// The dialogs in which the user says how to reach his hosts.

#include "tests/data/login/LoginSession.h"

#include "data/login/AdvSettingsDlg.h"
#include "data/login/CommSettingsDlg.h"
#include "data/login/HostSpeedTestDlg.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostProbe.h"
#include "data/quote/QuoteConnection.h"

#include <gtest/gtest.h>

namespace
{

// Opens a dialog and works it; whoever leaves it open gets it cancelled.
int Work(CLoginSession& session, CDialog& dialog, const std::function<void()>& work)
{
    // Queued before DoModal, because that call returns only once the dialog has ended.
    session.robot.Later([&] {
        work();
        // Work that ended the dialog itself leaves nothing to cancel, and its own result stands.
        if (IsWindow(dialog.m_hWnd))
            dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    return dialog.DoModal();
}

void Type(CLoginSession& session, CWnd& edit, std::string_view text)
{
    session.robot.Click(edit);
    // Selects what the field holds, so the new text replaces it: "3128" typed after "70000" gives
    // "3128", not both.
    session.robot.Key('A', CRobot::Control);
    session.robot.Type(text);
}

} // namespace

TEST(LinkSettings, TheSpeedTestTakesTheHostThatAnswers)
{
    CLoginSession session;
    // Only the middle entry leads to the session's host; the test counts on nobody listening at
    // ports 1 and 2. Hosts count from 0, hence the 1 expected at the end.
    session.WriteHosts({ 1, session.host.MainPort(), 2 });
    ReadMainConfig();
    g_hostPatience = { 60000, 60000, 60000, 60000 };
    CHostSpeedTestDlg dialog;
    EXPECT_EQ(Work(session, dialog,
                  [&] {
                      CWnd* take = dialog.GetDlgItem(IDOK);
                      // OK becomes available when there is a host to take. The wait is twice the
                      // patience set above, so that slow probes run out first.
                      session.robot.WaitUntil([&] { return take->IsWindowEnabled(); }, 120000);
                      session.robot.Click(*take);
                  }),
        IDOK);
    g_hostPatience = {};
    EXPECT_EQ(HqHosts.primaryHost, 1);
}

// Checks the way from the dialog to the disk and back: values are entered, one bad port is
// refused, and then the globals are wiped and read again from the files.
TEST(LinkSettings, AreKeptAndUsedFromTheNextConnect)
{
    CLoginSession session;
    session.WriteHosts({ session.host.MainPort(), 1 });
    ReadMainConfig();
    const std::string own = g_strUserPath + "usercomm.ini";
    CCommSettingsDlg dialog;
    EXPECT_EQ(Work(session, dialog,
                  [&] {
                      const auto item = [&](int id) -> CWnd& { return *dialog.GetDlgItem(id); };
                      // Hits the left end of the control, where the box itself is drawn, and not
                      // the middle of a wide label.
                      session.robot.Click(item(CCommSettingsDlg::ProxyCheck), CPoint(6, 8));
                      session.robot.Click(item(CCommSettingsDlg::FirstProxyKind), CPoint(6, 8));
                      // The port follows the kind of proxy: 1080 for the first kind, 80 for the
                      // third. The first kind takes no user name, so that field is shut.
                      EXPECT_EQ(dialog.GetDlgItemText(CCommSettingsDlg::ProxyPort), "1080");
                      EXPECT_FALSE(item(CCommSettingsDlg::ProxyUser).IsWindowEnabled());
                      session.robot.Click(item(CCommSettingsDlg::FirstProxyKind + 2), CPoint(6, 8));
                      EXPECT_EQ(dialog.GetDlgItemText(CCommSettingsDlg::ProxyPort), "80");
                      // The blanks around the address must be gone when it is stored.
                      Type(session, item(CCommSettingsDlg::ProxyAddress), " 10.0.0.9 ");
                      Type(session, item(CCommSettingsDlg::ProxyUser), "li");
                      Type(session, item(CCommSettingsDlg::ProxyPassword), "geheim");
                      static_cast<CComboBox&>(item(CCommSettingsDlg::QuoteList)).SetCurSel(1);

                      // A port that isn't one keeps the dialog open, and nothing is stored.
                      Type(session, item(CCommSettingsDlg::ProxyPort), "70000");
                      // The message is modal, so the click on OK doesn't return before it is
                      // closed. The key that closes it has to be queued first. 70000 is above
                      // 65535, the highest port.
                      session.robot.Later([&] { session.robot.Key(VK_RETURN); }); // the framework's message
                      session.robot.Click(item(IDOK));
                      EXPECT_TRUE(IsWindow(dialog.m_hWnd));
                      EXPECT_EQ(ini::GetInt(own, "PROXY", "HasProxy"), 0);
                      Type(session, item(CCommSettingsDlg::ProxyPort), "3128");
                      session.robot.Click(item(IDOK));
                  }),
        IDOK);
    EXPECT_EQ(HqHosts.primaryHost, 1);
    // The password is kept, as the second reading shows, but not in readable form.
    EXPECT_EQ(files::Read(own).value_or("").find("geheim"), std::string::npos);
    EXPECT_EQ(text::Field(g_ProxySettings.proxyAddress), "10.0.0.9");

    // Without this the checks below would pass on what the dialog left in memory, even if nothing
    // had reached the disk.
    HqHosts = {};
    g_ProxySettings = {};
    ReadMainConfig();
    EXPECT_EQ(HqHosts.primaryHost, 1);
    EXPECT_EQ(g_ProxySettings.hasProxy, 1);
    // The kind is stored as its distance from the first button: FirstProxyKind + 2 gives 2.
    EXPECT_EQ(g_ProxySettings.sockType, 2);
    EXPECT_EQ(g_ProxySettings.proxyPort, 3128);
    EXPECT_EQ(text::Field(g_ProxySettings.proxyAddress), "10.0.0.9");
    EXPECT_EQ(text::Field(g_ProxySettings.proxyPassword), "geheim");
    // The session's destructor doesn't reset the proxy, and a later test would try to connect
    // through it.
    g_ProxySettings = {};
}

TEST(LinkSettings, AnAccountWithoutHostsOfItsOwnChoosesAmongTheOrdinaryOnes)
{
    CLoginSession session;
    // Has to come after the session is made, since its constructor clears g_state.
    g_state.isHongKongEdition = true;
    g_callersAccount = { "caller", "his" };
    ReadMainConfig();
    CCommSettingsDlg settings;
    Work(session, settings, [&] {
        const auto* hosts = static_cast<CComboBox*>(settings.GetDlgItem(CCommSettingsDlg::ExtendedList));
        // The one entry matches the single host that WriteHosts puts under [DSHOST].
        EXPECT_EQ(hosts->GetCount(), 1);
    });
    CHostSpeedTestDlg test;
    Work(session, test, [&] {
        const auto* hosts = static_cast<CListCtrl*>(test.GetDlgItem(CHostSpeedTestDlg::HostResults));
        // This is HostName01 of the ordinary hosts that the session wrote.
        EXPECT_EQ(hosts->GetItemText(0, 0), "主站1");
    });
    g_callersAccount = {};
}

TEST(LinkSettings, TheExtendedHostsToChooseFromAreThoseThatAreCalled)
{
    CLoginSession session;
    // Two hosts here against one under the session's [DSHOST]: finding "north" at the top shows
    // which list the dialog offers.
    files::Replace(g_strHomePath + "qzvcomte.dat", "[DSHOST]\r\nHostNum=2\r\nHostName01=north\r\nHostName02=south\r\n");
    g_UserRights.hongKong = 1;
    ReadMainConfig();
    CCommSettingsDlg dialog;
    Work(session, dialog, [&] {
        auto* hosts = static_cast<CComboBox*>(dialog.GetDlgItem(CCommSettingsDlg::ExtendedList));
        EXPECT_EQ(hosts->GetLBText(0), "north");
        hosts->SetCurSel(1);
        session.robot.Click(*dialog.GetDlgItem(IDOK));
    });
    // Reads the choice back from the disk; index 1 is "south".
    ReadMainConfig();
    EXPECT_EQ(GetExtendedHosts().primaryHost, 1);
    g_UserRights = {};
    SsDsHosts = {};
}

TEST(LinkSettings, TheFastestHostStaysWantedUnlessTheUserInsists)
{
    CLoginSession session;
    // Makes the dialog open with the search for the fastest host switched on.
    ini::SetInt(g_strUserPath + "syscomm.ini", "Other", "NLB", 1);
    ReadMainConfig();
    CCommSettingsDlg dialog;
    Work(session, dialog, [&] {
        CWnd& fastest = *dialog.GetDlgItem(CCommSettingsDlg::FindFastestCheck);
        const CWnd& hosts = *dialog.GetDlgItem(CCommSettingsDlg::QuoteList);
        // Unticking brings up a question, which session.answer answers. Cancel comes first because
        // it leaves the box ticked for the second click; after OK the box is clear, and another
        // click would tick it instead. The host list opens only when the search is off.
        for (const int answer : { int(IDCANCEL), int(IDOK) }) {
            session.answer = answer;
            session.robot.Click(fastest, CPoint(6, 8));
            EXPECT_EQ(dialog.IsDlgButtonChecked(CCommSettingsDlg::FindFastestCheck), answer == IDCANCEL);
            EXPECT_EQ(hosts.IsWindowEnabled(), answer == IDOK);
        }
    });
}

TEST(LinkSettings, TheAccountOfAdvancedQuotesComesFromTheUserOrHisCaller)
{
    CLoginSession session;
    CAdvSettingsDlg dialog;
    EXPECT_EQ(Work(session, dialog,
                  [&] {
                      auto* types = static_cast<CComboBox*>(dialog.GetDlgItem(CAdvSettingsDlg::TypeList));
                      // Chosen with mouse and keys as a user would, so that the dialog hears of
                      // the change; SetCurSel alone sends no notice.
                      session.robot.Click(*types);
                      session.robot.Key(VK_DOWN);
                      session.robot.Key(VK_RETURN);
                      EXPECT_EQ(types->GetCurSel(), AccountByHand);
                      session.robot.Click(*dialog.GetDlgItem(IDOK)); // no name yet
                      // The missing name is answered with a box and the dialog stays open, or the
                      // typing below would find no fields.
                      EXPECT_EQ(session.boxes.size(), 1u);
                      Type(session, *dialog.GetDlgItem(CAdvSettingsDlg::UserEdit), "wang");
                      Type(session, *dialog.GetDlgItem(CAdvSettingsDlg::PasswordEdit), "geheim");
                      session.robot.Click(*dialog.GetDlgItem(IDOK));
                  }),
        IDOK);
    AdvancedAccount account = GetL2Account();
    EXPECT_EQ(account.type, AccountByHand);
    EXPECT_EQ(account.user, "wang");
    EXPECT_EQ(account.password, "geheim");
    // The typed account can be read in either edition, but it counts as present only once the Hong
    // Kong edition is set.
    EXPECT_FALSE(HasL2Account());
    g_state.isHongKongEdition = true;
    EXPECT_TRUE(HasL2Account());
    // An account handed over by the caller goes before the typed one: "caller" wins over "wang".
    g_callersAccount = { "caller", "his" };
    account = GetL2Account();
    g_callersAccount = {};
    EXPECT_EQ(account.user, "caller");
}
