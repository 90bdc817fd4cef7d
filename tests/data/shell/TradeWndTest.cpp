#include "data/bridge/OutsideModules.h"
#include "data/login/TradeClient.h"
#include "data/quote/TradeAccounts.h"
#include "data/shell/TradeWnd.h"
#include "tests/data/login/LoginSession.h"

#include <gtest/gtest.h>

TEST(TradeWnd, SignsInOnceAndShowsTheClientsWindows)
{
    CLoginSession session;
    session.WriteHosts({ session.host.MainPort() }, "[Version]\r\nPaperTrade=1\r\n");
    char broker[256] = {};
    ASSERT_EQ(InitTradeClientModule(broker, g_strHomePath.c_str(), g_strUserPath.c_str(), (g_strHomePath + "Revazez.dll").c_str(), ""), 1);
    ASSERT_TRUE(CTradeWnd::IsOffered());
    std::unique_ptr<CTradeWnd> window;
    session.robot.Later([&] { session.robot.Key(VK_ESCAPE); }); // thinks better of it
    CTradeWnd::Open(window, nullptr);
    EXPECT_FALSE(window);

    session.robot.Later([&] {
        auto* login = dynamic_cast<CLoginDlg*>(CWnd::GetActiveWindow());
        ASSERT_TRUE(login);
        session.TypeInto(*login, CLoginDlg::AccountBox, "880012345");
        session.TypeInto(*login, CLoginDlg::TradePasswordEdit, "geheim");
        std::string digits;
        for (const auto digit : static_cast<CCheckPicture*>(login->GetDlgItem(CLoginDlg::CheckPicture))->GetDigits())
            digits += static_cast<char>('0' + digit);
        session.TypeInto(*login, CLoginDlg::VerifyInput, digits);
        session.robot.Later([&] { session.robot.Key(VK_RETURN); }); // opens the account
        session.SignIn(*login);
    });
    CTradeWnd::Open(window, nullptr);
    ASSERT_TRUE(window && window->IsWindowVisible());
    session.robot.Rest();
    const CWnd* panel = window->GetFirstChild();
    ASSERT_TRUE(panel && panel->IsWindowVisible());
    window->SendMessage(WM_CLOSE);
    EXPECT_FALSE(window->IsWindowVisible());
    CTradeWnd::Open(window, nullptr); // no second login
    EXPECT_TRUE(window->IsWindowVisible());
    window->DestroyWindow();
    UnloadTradeClientModule();
    g_completeTradeAccounts = {};
}
