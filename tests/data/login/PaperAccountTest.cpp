// The three uses of the login with the trade client that comes with the program.

#include "tests/data/login/LoginSession.h"

#include "data/bridge/OutsideModules.h"
#include "data/login/TradeClient.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/TradeAccounts.h"

#include <gtest/gtest.h>

namespace
{

class PaperAccount : public testing::Test
{
protected:
    PaperAccount()
    {
        session.WriteHosts({ session.host.MainPort() }, "[Version]\r\nPaperTrade=1\r\nPaperLevel=5\r\n");
        StartModule();
        g_loginType = QuotesAndTrade;
    }
    ~PaperAccount() override
    {
        UnloadTradeClientModule();
        g_completeTradeAccounts = {};
        g_loginType = QuotesOnly;
    }

    static void StartModule()
    {
        char broker[256] = {};
        ASSERT_EQ(
            InitTradeClientModule(broker, g_strHomePath.c_str(), g_strUserPath.c_str(), (g_strHomePath + "Revazez.dll").c_str(), ""), 1);
    }
    void SignIn(CLoginDlg& dialog, std::string_view password)
    {
        session.TypeTradeAccount(dialog, password);
        session.SignIn(dialog);
    }
    void Open()
    {
        CLoginDlg start;
        EXPECT_EQ(session.Run(start,
                      [&] {
                          session.robot.Later([&] { session.robot.Key(VK_RETURN); }); // yes, open the account
                          SignIn(start, "geheim");
                      }),
            IDOK)
            << text::ToUtf8(start.GetStatusText());
        EXPECT_TRUE(g_bHqConnected && tradeclient::IsLoggedIn());
    }

    CLoginSession session;
};

} // namespace

TEST_F(PaperAccount, IsOpenedAtTheFirstLoginAndLeftAloneByAReconnect)
{
    Open();
    EXPECT_EQ(text::Field(g_loginRecord.account), "880012345");
    EXPECT_TRUE(TradeQueryEnabled && TradeDetailEnabled);
    EXPECT_EQ(GetUserLevel(), 5);

    CLoginDlg again;
    again.startupMode = 0;
    EXPECT_EQ(session.Run(again, [&] { session.SignIn(again); }), IDOK) << text::ToUtf8(again.GetStatusText());
    EXPECT_TRUE(g_bHqConnected && tradeclient::IsLoggedIn());

    // The terminal runs, and the account is signed in to later.
    UnloadTradeClientModule();
    StartModule();
    const int links = session.host.LinkCount();
    CLoginDlg trade;
    trade.startupMode = 0;
    trade.tradeLoginOnly = 1;
    EXPECT_EQ(session.Run(trade,
                  [&] {
                      SignIn(trade, "wrong");
                      EXPECT_FALSE(trade.HasEnded());
                      EXPECT_EQ(trade.GetStatusText(), "登录交易失败!");
                      SignIn(trade, "geheim");
                  }),
        IDOK)
        << text::ToUtf8(trade.GetStatusText());
    EXPECT_EQ(session.host.LinkCount(), links);
    EXPECT_TRUE(tradeclient::IsLoggedIn());
}

TEST_F(PaperAccount, IsNotLeftOpenBehindALoginThatNobodyFinishes)
{
    Open();
    constexpr int idleTradeTimer = 6;
    CLoginDlg left;
    HWND settings = 0;
    const auto leave = [&] { // with the settings in front
        session.robot.Later([&] {
            settings = CWnd::GetActiveWindow()->m_hWnd;
            for (int minute = 0; minute < 10; ++minute)
                left.SendMessage(WM_TIMER, idleTradeTimer);
            EXPECT_TRUE(left.HasEnded());
            session.robot.Later([&] {
                EXPECT_FALSE(IsWindow(settings));
                SendMessage(settings, WM_COMMAND, IDCANCEL);
            });
        });
        session.Press(left, CLoginDlg::SettingsButton);
    };
    EXPECT_EQ(session.Run(left, leave), IDCANCEL);
    session.robot.Rest();
    EXPECT_TRUE(left.startsAgain);
    EXPECT_NE(settings, left.m_hWnd);
}
