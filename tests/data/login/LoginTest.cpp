#include "tests/data/login/LoginSession.h"

#include "data/store/StockTable.h"

TEST(Login, OnePressBringsTablesAndTheNextOneFindsThemCurrent)
{
    CLoginSession session;
    CLoginDlg first;
    EXPECT_EQ(session.Run(first, [&] { session.SignIn(first); }), IDOK) << first.GetStatusText();
    EXPECT_EQ(g_bHqConnected, 1);
    EXPECT_GT(session.host.RequestCount(wire::TypeCodeTablePage), 0);
    EXPECT_GT(session.host.RequestCount(wire::TypeFinanceBase), 0);
    EXPECT_GT(session.host.RequestCount(wire::TypeCapitalChangeBase), 0);

    g_stockTable = std::make_unique<CStockTable>();
    ASSERT_TRUE(g_stockTable->LoadCodeTables(false));
    const CodeRecord* bank = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(bank);
    EXPECT_GT(bank->floatShares, 0);
    EXPECT_GT(bank->finance.totalShares, 0);
    g_stockTable.reset();

    const int pages = session.host.RequestCount(wire::TypeCodeTablePage);
    CLoginDlg second;
    EXPECT_EQ(session.Run(second, [&] { session.SignIn(second); }), IDOK) << second.GetStatusText();
    EXPECT_EQ(session.host.RequestCount(wire::TypeCodeTablePage), pages);
}
