// What an edition's files say of the login, from the file to its effect.

#include "tests/data/login/LoginSession.h"

#include "data/bridge/OutsideModules.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/CommSettingsDlg.h"
#include "data/login/HostSpeedTestDlg.h"
#include "data/login/LoginEdition.h"
#include "data/quote/HostLists.h"
#include "data/quote/HostProbe.h"
#include "data/quote/TradeAccounts.h"
#include "modules/api/TradeRecords.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Blowfish.h"

#include <gtest/gtest.h>

namespace
{

// Knows everybody, and tells of him what no default does.
struct GenerousService : IUserSync
{
    std::string address;

    void SetProxy(const ProxySettings&) override {}
    void SetUserHost(const UserHostRecord& host, int) override { address = host.address[0]; }
    void SetClientInfo(std::string_view, int, int) override {}
    Verification Verify(std::string_view, std::string_view, std::string_view, bool, int) override { return { true, 1, 321, 0 }; }
    void Disconnect() override {}
    Poll PollSession() override { return { true, 1, false }; }
    bool PublishNotice(std::string_view, std::string_view, std::string_view) override { return false; }
    std::optional<PendingNoticeRecord> GetNotice(int) override { return {}; }
    std::string GetLastMessage() override { return {}; }
    void GetLevels(std::uint8_t* first, std::uint8_t* second) override { *first = 3, *second = 7; }
    void GetKinds(std::int16_t*, std::int16_t*) override {}
    void GetIdentity(std::int32_t*, std::int32_t*) override {}
};

class Edition : public testing::Test
{
protected:
    Edition() { g_hostPatience = { 60000, 60000, 60000, 60000 }; }
    ~Edition() override
    {
        g_hostPatience = {};
        g_loginEdition = {};
        g_serviceKinds = {};
        g_editionCode = 0;
        g_oemOptions = {};
        g_loginType = QuotesOnly;
        g_completeTradeAccounts = {};
        g_callersAccount = {};
        g_userSync.reset();
        g_bLevel2Login = 0;
        L2Hosts = VipHosts[0] = VipHosts[1] = WtHosts = {};
    }

    static void Dress(const std::string& options)
    {
        files::Replace(g_strHomePath + "uioptions.dll", "[EMBUI]\r\n" + options);
        constexpr bool hasQjModule = true;
        LoadOemUiOptions(g_oemOptions, hasQjModule);
        ReadLoginEdition();
    }
    static std::string OneHost(const char* section, int port)
    {
        return text::Format("[%s]\r\nHostNum=1\r\nIPAddress01=127.0.0.1\r\nPort01=%d\r\n", section, port);
    }
    // As the trade client leaves it behind.
    static void CacheAccount(int loginKind, const char* branch)
    {
        TradeAccountCache account {};
        account.date = clocks::Today();
        account.kind = static_cast<std::uint8_t>(loginKind);
        text::SetField(account.branch, branch);
        text::SetField(account.folder, g_strHomePath);
        constexpr std::string_view key = "vrn_pqlw482gadget";
        CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(&account, sizeof account);
        files::Replace(g_strUserPath + "clcache.dat", { reinterpret_cast<const char*>(&account), sizeof account });
    }
    void WriteCentres()
    {
        files::Replace(g_strHomePath + "eTrade.xml",
            text::Format("<trade><centre name=\"north\" address=\"127.0.0.1\" port=\"1\" branches=\"1,2\"/>"
                         "<centre name=\"south\" address=\"127.0.0.1\" port=\"%d\" branches=\"3,12\"/></trade>",
                session.host.MainPort()));
    }
    // Empty when the user is in, else why not.
    static std::string SignIn()
    {
        CLoginDlg dialog;
        dialog.isUnattended = true;
        return dialog.DoModal() == IDOK ? "" : dialog.GetStatusText();
    }

    CLoginSession session;
};

} // namespace

TEST_F(Edition, MaySignInByTheTradersRequestAndFetchItsOwnPackage)
{
    const auto filesAskedFor = [&] {
        const int before = session.host.RequestCount(wire::TypeFileInfo);
        files::Delete(g_strUserPath + "hq_cache\\szex.tnf");
        EXPECT_EQ(SignIn(), "");
        return session.host.RequestCount(wire::TypeFileInfo) - before;
    };
    g_state.terminalMode = true; // another switch
    const int plain = filesAskedFor();
    EXPECT_EQ(session.host.RequestCount(wire::TypeLogin), 0);
    Dress("[LOGIN]\r\nTerminalEdition=1\r\nAlwaysType12=1\r\n");
    EXPECT_EQ(filesAskedFor(), plain + 1);
    EXPECT_EQ(session.host.RequestCount(wire::TypeLogin), 1);
}

TEST_F(Edition, ItsVipListServesOnlyAccountsOfThatKind)
{
    CQuoteHost vip({ .isSmall = true });
    ASSERT_TRUE(vip.Start());
    Dress("[LOGIN]\r\nVipHosts=2\r\n");
    files::Replace(g_strHomePath + "qscomte.dat", OneHost("VIPHOST", 1) + OneHost("VIPHOST2", vip.MainPort()));
    ini::SetInt(g_strUserPath + "syscomm.ini", "Other", "NLB", 1);
    for (const int loginKind : { 0, 1 }) {
        CacheAccount(loginKind, "1");
        EXPECT_EQ(SignIn(), "");
        EXPECT_EQ(vip.RequestCount(wire::TypeLoginAlt), loginKind);
    }

    // Signed in anew it stays where it is, unless the user has chosen another host.
    for (const bool isUsersHost : { false, true }) {
        CLoginDlg again;
        again.isUnattended = true;
        again.keepChosenHost = 1;
        again.isUsersHost = isUsersHost;
        EXPECT_EQ(again.DoModal(), IDOK);
        EXPECT_EQ(vip.RequestCount(wire::TypeLoginAlt), 2);
    }
}

TEST_F(Edition, AHostMayServeOnlySomeBranches)
{
    WriteCentres();
    session.host.SetBehaviour({ .signOnHost = "south" });
    CacheAccount(0, "2");
    EXPECT_EQ(SignIn(), "该主站不提供对此营业部的行情服务!");
    CacheAccount(0, "12");
    EXPECT_EQ(SignIn(), "");
}

TEST_F(Edition, AdvancedQuotesCarryWhatTheAccountServiceTells)
{
    files::Replace(g_strHomePath + "l2plugin.cfg", "[Version]\r\nHasLevel2Engine=1\r\n");
    files::Replace(g_strHomePath + "qzvcomte.dat", OneHost("L2HOST", session.host.MainPort()) + "[USERHOST]\r\nIPAddress=users.test\r\n");
    g_callersAccount = { "wang", "secret" };
    g_userSync = std::make_unique<GenerousService>();
    EXPECT_EQ(SignIn(), "");
    EXPECT_EQ(static_cast<GenerousService&>(*g_userSync).address, "users.test");
    const AdvancedUser& user = g_quoteProtocol->advancedUser;
    EXPECT_EQ(std::tuple(user.loginKind, user.mark, user.value), std::tuple(3, 7, 321));

    Dress("[LOGIN]\r\nCheckRights=1\r\n");
    EXPECT_EQ(SignIn(), "程序版本错误或用户无运行此程序的权限!");
}

TEST_F(Edition, ASilentLoginThatLacksItsAccountEndsByItself)
{
    files::Replace(g_strHomePath + "l2plugin.cfg", "[Version]\r\nHasLevel2Engine=1\r\nMustQzvLevel2=1\r\n");
    EXPECT_EQ(SignIn(), "Quelmar金融终端的帐户不能为空!");
}

TEST_F(Edition, ShowsTheChoicesThatItHas)
{
    const auto shows = [&](int control) {
        CLoginDlg dialog;
        bool isShown = false;
        session.Run(dialog, [&] { isShown = dialog.GetDlgItem(control)->IsWindowVisible(); });
        return isShown;
    };
    g_loginType = QuotesAndTrade;
    g_completeTradeAccounts = [](TradeAccountTables& tables) {
        tables.kinds = { { FundAccount, "" } };
        tables.verifyModes = { { 0, "验证码" }, { 7, "证书" } };
    };
    EXPECT_TRUE(shows(CLoginDlg::VerifyList));
    EXPECT_TRUE(shows(CLoginDlg::Offline));
    Dress("QJBrokerVersion=1\r\n");
    EXPECT_FALSE(shows(CLoginDlg::Offline));
}

TEST_F(Edition, OfTheEmbeddedClientShowsItsServiceAccountsByAnotherButton)
{
    Dress("[LOGIN]\r\nKind29=1\r\n");
    files::Replace(g_strHomePath + "eTrade.xml", "<trade><kind code=\"8\"/></trade>");
    g_editionCode = EmbeddedTradeEdition;
    g_loginType = QuotesAndTrade;
    CLoginDlg dialog;
    const auto button = [&dialog](int type) -> CSkinButton& {
        return static_cast<CSkinButton&>(*dialog.GetDlgItem(CLoginDlg::FirstTypeButton + type));
    };
    const auto pressed = [&button] {
        std::string all;
        for (int type = QuotesAndTrade; type <= TradeOnly; ++type)
            all += button(type).GetCheck() ? 'x' : '-';
        return all;
    };
    session.Run(dialog, [&] {
        auto& kinds = static_cast<CComboBox&>(*dialog.GetDlgItem(CLoginDlg::KindList));
        EXPECT_EQ(pressed(), "x--");
        EXPECT_EQ(kinds.SetCurSel(kinds.FindString(-1, "客服帐号")), 1);
        dialog.SendMessage(WM_COMMAND, MAKEWPARAM(CLoginDlg::KindList, CBN_SELCHANGE), kinds.m_hWnd);
        EXPECT_EQ(pressed(), "--x");
        session.robot.Click(button(QuotesOnly));
        session.robot.Rest();
        EXPECT_EQ(pressed(), "-x-");
    });
}

TEST_F(Edition, ItsTradeCentresShowInTheSettingsOfTheLogin)
{
    WriteCentres();
    bool areShown = false;
    std::function<void()> look = [&] {
        auto* settings = dynamic_cast<CCommSettingsDlg*>(CWnd::GetActiveWindow());
        if (!settings)
            return session.robot.Later(look);
        areShown = settings->GetDlgItem(CCommSettingsDlg::TradeList)->IsWindowVisible();
        settings->PostMessage(WM_COMMAND, IDCANCEL);
    };
    CLoginDlg dialog;
    session.Run(dialog, [&] {
        session.robot.Later(look);
        dialog.SendMessage(WM_COMMAND, CLoginDlg::SettingsCommand);
    });
    EXPECT_TRUE(areShown);
}

TEST_F(Edition, ItsTradeCentresAreTestedAndCanBeChosen)
{
    WriteCentres();
    ReadMainConfig();
    CHostSpeedTestDlg dialog;
    session.robot.Later([&] {
        constexpr int south = 2, statusColumn = 4;
        auto& list = static_cast<CListCtrl&>(*dialog.GetDlgItem(CHostSpeedTestDlg::HostResults));
        session.robot.WaitUntil([&] { return dialog.GetDlgItem(CHostSpeedTestDlg::AgainButton)->IsWindowEnabled(); }, 120000);
        EXPECT_EQ(list.GetItemText(south, statusColumn), "处理成功!");
        EXPECT_NE(list.GetItemText(south - 1, statusColumn), "处理成功!");
        list.SetFocus();
        session.robot.Key(VK_END);
        session.robot.Click(*dialog.GetDlgItem(IDOK));
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    dialog.DoModal();
    EXPECT_EQ(session.host.RequestCount(wire::TypeExtendedProbe), 1);
    EXPECT_EQ(ini::GetInt(g_strUserPath + "usercomm.ini", "WTHOST", "PrimaryHost"), 1);
}

TEST_F(Edition, ItsQueryLoginIsChosenInTheSettings)
{
    Dress("[LOGIN]\r\nQueryLogin=1\r\n");
    ReadMainConfig();
    g_tradeAccounts.hasFeatures = true;
    CCommSettingsDlg dialog;
    dialog.offerLoginMode = 1;
    session.robot.Later([&] {
        session.robot.Later([&] {
            CWnd& modes = *CWnd::GetActiveWindow();
            session.robot.Click(*modes.GetDlgItem(CLoginModeDlg::FirstMode + 1), CPoint(6, 8));
            session.robot.Click(*modes.GetDlgItem(IDOK));
        });
        session.robot.Click(*dialog.GetDlgItem(CCommSettingsDlg::LoginModeButton));
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    dialog.DoModal();
    EXPECT_EQ(ini::GetInt(g_strUserPath + "usercomm.ini", "Other", "CXMode"), 1);
    g_tradeAccounts = {};
}
