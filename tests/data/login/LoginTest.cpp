/*
 * Follows logins that are meant to succeed, from the first press to the files, rights and globals
 * they leave behind. The quote tests let the session's host count requests, which shows what was
 * fetched and what was taken from the disk. For the trade tests, TradeLogin puts small functions
 * in place of the trade client's entries; they share g_trade, where LogIn notes the record it got
 * and whether the password was right. Quote and trade login can run together or alone.
 */
#include "tests/data/login/LoginSession.h"

#include "data/bridge/ModuleEntries.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/login/TradeClient.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/StoreFiles.h"
#include "data/store/table/StockTable.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/ZipWriter.h"

#include <gtest/gtest.h>

namespace
{

// A trade client that knows one account.
struct FakeTrade
{
    // Set by LogIn and given out by GetStatus; a test may clear it to play a logout.
    bool isLoggedIn = false;
    TradeLoginRecord last {};
};
FakeTrade g_trade;

int GetStatus(char*, int*, int) { return g_trade.isLoggedIn; }
// Plays the client's side of the login. The record arrives encrypted, so the password must not be
// readable in it. The copy is decrypted with the key that the login has to use as well, and just
// "secret" is accepted.
int LogIn(int, int, void* record, int)
{
    std::memcpy(&g_trade.last, record, sizeof g_trade.last);
    EXPECT_EQ(std::string_view(static_cast<const char*>(record), sizeof g_trade.last).find("secret"), std::string_view::npos);
    constexpr std::string_view key = "pwb_rkmo_fnhv_%&!";
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Decrypt(&g_trade.last, sizeof g_trade.last);
    g_trade.isLoggedIn = std::string_view(g_trade.last.password) == "secret";
    return g_trade.isLoggedIn;
}
int GetText(char* text) { return std::snprintf(text, 100, "密码错误"); }
// Gives the same rights whether or not anybody is logged in. That they are lost after a logout
// therefore hangs on GetStatus.
int GetRights(std::uint32_t*, int, char* text, int) { return std::snprintf(text, 100, "ABE"); }

class TradeLogin : public testing::Test
{
protected:
    void SetUp() override
    {
        g_trade = {};
        TC_GetJyStatus = GetStatus;
        TC_Login = LogIn;
        TC_GetLoginRet = GetText;
        TC_GetRightInfo = GetRights;
        // Offers two kinds of account and two branches. No test picks a branch, so the first one,
        // "00001", is what a login must send.
        g_completeTradeAccounts = [](TradeAccountTables& tables) {
            tables.kinds = { { FundAccount, "" }, { CustomerNumber, "" } };
            tables.branches = { { "00001", 1, "北京营业部" }, { "00002", 2, "上海营业部" } };
        };
        g_loginType = QuotesAndTrade;
    }
    // The entries are global; left in place, they would give later tests a trade client as well.
    void TearDown() override
    {
        TC_GetJyStatus = nullptr;
        TC_Login = nullptr;
        TC_GetLoginRet = nullptr;
        TC_GetRightInfo = nullptr;
        g_completeTradeAccounts = {};
        g_loginType = QuotesOnly;
    }
};

} // namespace

// Makes three logins on the same folders: the first fetches everything, the second finds its
// tables current, and the third meets a host by another name and fetches the tables again.
TEST(Login, OnePressBringsTablesAndTheNextOneFindsThemCurrent)
{
    CLoginSession session;
    CLoginDlg first;
    EXPECT_EQ(session.Run(first, [&] { session.SignIn(first); }), IDOK) << text::ToUtf8(first.GetStatusText());
    EXPECT_EQ(g_bHqConnected, 1);
    EXPECT_GT(session.host.RequestCount(wire::TypeCodeTablePage), 0);
    EXPECT_GT(session.host.RequestCount(wire::TypeFinanceBase), 0);
    EXPECT_GT(session.host.RequestCount(wire::TypeCapitalChangeBase), 0);

    // Loads from the disk what the login has just stored, to see that the shares and figures were
    // joined to the codes.
    g_stockTable = std::make_unique<CStockTable>();
    ASSERT_TRUE(g_stockTable->LoadCodeTables(false));
    const CodeRecord* bank = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(bank);
    EXPECT_GT(bank->floatShares, 0);
    EXPECT_GT(bank->finance.totalShares, 0);
    // Puts an empty table back, so the next logins don't start with the loaded one.
    g_stockTable = std::make_unique<CStockTable>();

    const int pages = session.host.RequestCount(wire::TypeCodeTablePage), figures = session.host.RequestCount(wire::TypeFinanceBase);
    CLoginDlg second;
    second.startupMode = 0;
    EXPECT_EQ(session.Run(second, [&] { session.SignIn(second); }), IDOK) << text::ToUtf8(second.GetStatusText());
    EXPECT_EQ(session.host.RequestCount(wire::TypeCodeTablePage), pages);

    // Another host's tables are fetched, but not the figures that are here already.
    session.WriteHosts({ session.host.MainPort() });
    // The same host under another name: the link still works, but the stored tables no longer
    // count as this host's.
    ini::SetText(g_strHomePath + "Revazez.dll", "HQHOST", "IPAddress01", "localhost");
    CLoginDlg third;
    EXPECT_EQ(session.Run(third,
                  [&] {
                      // Return has to do the same as a click on the login button.
                      session.robot.Key(VK_RETURN);
                      session.robot.WaitUntil([&] { return third.HasEnded(); }, 60000);
                  }),
        IDOK)
        << text::ToUtf8(third.GetStatusText());
    EXPECT_GT(session.host.RequestCount(wire::TypeCodeTablePage), pages);
    EXPECT_EQ(session.host.RequestCount(wire::TypeFinanceBase), figures);
}

// A package from the host may add files but not replace the user's. user.ini is in both places and
// must still read "mine"; qzvinfo.ini is in the package alone and must be found.
TEST(Login, ThePackageOfTheHostReplacesNoFileOfTheUser)
{
    const CTemporaryFolder served;
    CZipWriter package;
    package.Add("user.ini", "[HomePage]\r\nMainHomePage=http://host.test/?p=qzv_password\r\n");
    package.Add("qzvinfo.ini", "[company]\r\n");
    files::Replace(served / "customcfg_qzv.zip", package.Finish());
    CLoginSession session({ .isSmall = true, .folder = served.Native() });
    files::Replace(g_strUserPath + "user.ini", "mine");
    // A package in the user's folder would give its files the standing of his own, so the login
    // has to remove it.
    files::Copy(served / "customcfg_qzv.zip", g_strUserPath + "customcfg_qzv.zip"); // left by an earlier version

    CLoginDlg dialog;
    dialog.isUnattended = true;
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(files::Read(g_strUserPath + "user.ini"), "mine");
    const InfoFile sent = FindInfoFile("qzvinfo.ini", Origin::Own);
    EXPECT_EQ(files::Read(sent.path), "[company]\r\n");
    // Though asked for as Own, the file is reported as coming from outside.
    EXPECT_EQ(sent.origin, Origin::Outside);
    EXPECT_FALSE(files::Exists(g_strUserPath + "customcfg_qzv.zip")) << "it would count as the user's";
}

TEST(Login, AHostsListOfDeadHostsLocksNobodyOut)
{
    const CTemporaryFolder served;
    CLoginSession session({ .isSmall = true, .folder = served.Native() });
    // The package brings a list in which no host answers, and the host in use must be kept behind
    // it. One dead host gives HostNum 2 and PrimaryHost 1. A full list has no place left, so the
    // host in use takes the last one, Room - 1.
    for (const int dead : { 1, HostTable::Room, 1 }) { // each login has to find its way through the list before
        std::string list = text::Format("[HQHOST]\r\nHostNum=%d\r\n", dead);
        for (int host = 1; host <= dead; ++host)
            list += text::Format("IPAddress%02d=127.0.0.1\r\nPort%02d=1\r\n", host, host);
        CZipWriter package;
        package.Add("newhost.lst", list);
        files::Replace(served / "customcfg_qzv.zip", package.Finish());
        CLoginDlg dialog;
        dialog.isUnattended = true;
        EXPECT_EQ(dialog.DoModal(), IDOK) << text::ToUtf8(dialog.GetStatusText());
        EXPECT_EQ(GetEditionNumber("HQHOST", "HostNum"), std::min(dead + 1, HostTable::Room));
        EXPECT_EQ(GetEditionNumber("HQHOST", "PrimaryHost"), std::min(dead, HostTable::Room - 1)) << "the one in use stays chosen";
    }
}

TEST(Login, CanBeLeftForTheLocalFilesOrForGood)
{
    CLoginSession session;
    for (const auto& [button, result] : { std::pair(int(CLoginDlg::Offline), int(CLoginDlg::Offline)),
             std::pair(int(IDCANCEL), int(IDCANCEL)), std::pair(int(CLoginDlg::CloseButton), int(IDCANCEL)) }) {
        CLoginDlg dialog;
        EXPECT_EQ(session.Run(dialog,
                      [&, id = button] {
                          session.Press(dialog, id);
                          session.robot.WaitUntil([&] { return dialog.HasEnded(); });
                      }),
            result);
    }
    // None of the three ways out may have opened a link.
    EXPECT_EQ(session.host.LinkCount(), 0);

    // Esc also leaves a host that lets one wait.
    session.host.SetBehaviour({ .silentTypes = { wire::TypeLoginAlt } });
    CLoginDlg waiting;
    EXPECT_EQ(session.Run(waiting,
                  [&] {
                      session.Press(waiting, IDOK);
                      // Esc has to come while the dialog waits for the reply, so the request must
                      // have reached the host first.
                      session.robot.WaitUntil([&] { return session.host.RequestCount(wire::TypeLoginAlt) > 0; });
                      session.robot.Key(VK_ESCAPE);
                      session.robot.WaitUntil([&] { return waiting.HasEnded(); });
                      // Run would cancel a dialog left open and also give IDCANCEL; this tells the
                      // two apart.
                      EXPECT_TRUE(waiting.HasEnded());
                  }),
        IDCANCEL);
}

// Takes one dialog through three presses: with nothing typed, with a wrong password and with the
// right one. Each failure must say something and leave the form ready for another try.
TEST_F(TradeLogin, SignsInToBothWithTheTypedAccount)
{
    CLoginSession session;
    CLoginDlg dialog;
    EXPECT_EQ(session.Run(dialog,
                  [&] {
                      session.SignIn(dialog); // nothing is typed yet
                      EXPECT_FALSE(dialog.GetStatusText().empty());
                      session.TypeTradeAccount(dialog, "guess");
                      session.SignIn(dialog);
                      EXPECT_EQ(dialog.GetStatusText(), "登录交易失败!");
                      // Typed without a click: after the failure the focus has to be in the
                      // password field with the old text selected.
                      session.robot.Type("secret"); // in place of the wrong one
                      // The digits are read from the dialog again, as those of the last try may no
                      // longer hold.
                      session.TypeInto(dialog, CLoginDlg::VerifyInput, DigitsToVerify(dialog));
                      session.SignIn(dialog);
                  }),
        IDOK)
        << text::ToUtf8(dialog.GetStatusText());
    EXPECT_TRUE(g_bHqConnected);
    EXPECT_EQ(std::string_view(g_trade.last.account), "880012345");
    EXPECT_EQ(std::string_view(g_trade.last.branchCode), "00001");
    EXPECT_FALSE(g_quoteLogin.byType30);
    ASSERT_FALSE(session.boxes.empty());
    // The trade client's own words must reach the user, not just the general status.
    EXPECT_NE(text::Find(session.boxes.back(), "密码错误"), std::string::npos);
}

// Rights come from two sides, the quote host and the trade client. The test logs in to quotes,
// then to trade, then to quotes again, and watches that neither login wipes out what the other
// gave.
TEST_F(TradeLogin, ItsRightsComeAlsoLateAndOutliveFurtherLogins)
{
    CLoginSession session;
    const auto signInToQuotes = [] {
        CLoginDlg dialog;
        dialog.startupMode = 0;
        dialog.isUnattended = true;
        EXPECT_EQ(dialog.DoModal(), IDOK);
    };
    // The host's offer alone doesn't include mainForce, so that right can come only from the trade
    // login below.
    session.host.SetBehaviour({ .offer = HostOffer::Flows });
    signInToQuotes();
    EXPECT_FALSE(g_UserRights.mainForce);

    CLoginDlg trade;
    trade.tradeLoginOnly = 1;
    trade.startupMode = 0;
    session.Run(trade, [&] {
        session.TypeTradeAccount(trade, "secret");
        session.SignIn(trade);
    });
    EXPECT_TRUE(g_UserRights.mainForce);
    EXPECT_FALSE(g_UserRights.shanghaiPush) << "the host's word on it holds";

    signInToQuotes();
    // The new quote login has set the rights afresh, and those of the trade login must have been
    // added again.
    EXPECT_TRUE(g_UserRights.mainForce);
    EXPECT_FALSE(g_quoteLogin.byType30);

    g_trade.isLoggedIn = false;
    // With the client logged out, reading the rights again has to take them away.
    FrameCommand::Route(trade, CommandRereadRights, nullptr);
    EXPECT_FALSE(g_UserRights.mainForce);
}

TEST_F(TradeLogin, ProposesTheAccountUsedLast)
{
    CLoginSession session;
    ini::SetInt(UserCommonFile(), "OTHER", "SAVEZH", 1);
    // "1111" is added twice but must be listed once, in front because it came last; that makes two
    // entries.
    for (const char* account : { "1111", "2222", "1111" })
        AddRecentAccount(account);
    SaveRecentAccounts(true);
    CLoginDlg dialog;
    session.Run(dialog, [&] {
        auto& box = *static_cast<CSafeCombo*>(dialog.GetDlgItem(CLoginDlg::AccountBox));
        EXPECT_EQ(box.GetSafeEdit().GetText(), "1111");
        EXPECT_EQ(box.GetCount(), 2);
    });
}

// Records the centre of each control that Tab reaches and compares neighbours. Shift+Tab must then
// lead back to the start in as many steps.
TEST_F(TradeLogin, TabWalksDownTheFormAndBack)
{
    CLoginSession session;
    CLoginDlg dialog;
    session.Run(dialog, [&] {
        constexpr int sameRow = 12;
        const auto place = [&] {
            CRect rect;
            CWnd::GetFocus()->GetWindowRect(&rect);
            return rect.CenterPoint();
        };
        session.robot.Click(*dialog.GetDlgItem(CLoginDlg::AccountBox), CPoint(10, 10));
        std::vector<CPoint> places { place() };
        // Ends at the settings button, or after 20 places if Tab doesn't get there.
        while (CWnd::GetFocus() != dialog.GetDlgItem(CLoginDlg::SettingsButton) && places.size() < 20) {
            session.robot.Key(VK_TAB);
            const CPoint last = places.back(), next = place();
            if (places.size() == 1) {
                EXPECT_EQ(CWnd::GetFocus(), dialog.GetDlgItem(CLoginDlg::TradePasswordEdit));
            }
            const bool startsCheckBoxes = CWnd::GetFocus() == dialog.GetDlgItem(CLoginDlg::SaveAccountCheck);
            // The next control is lower, or in the same row and further right. With 12 pixels of
            // play, going from (100, 50) to (180, 45) counts as the same row, to (40, 70) as a new
            // one. The first check box may break the rule, as its group can begin higher up.
            EXPECT_TRUE(startsCheckBoxes || next.y > last.y + sameRow || (next.y > last.y - sameRow && next.x > last.x)) << places.size();
            places.push_back(next);
        }
        EXPECT_GT(places.size(), 8u);
        for (size_t i = 1; i < places.size(); ++i)
            session.robot.Key(VK_TAB, CRobot::Shift);
        EXPECT_EQ(place(), places.front());
    });
}

TEST_F(TradeLogin, PasswordsCanBeClickedInsteadOfTyped)
{
    CLoginSession session;
    CLoginDlg dialog;
    session.Run(dialog, [&] {
        const auto& typed = *static_cast<CSafeEdit*>(dialog.GetDlgItem(CLoginDlg::TradePasswordEdit));
        const auto open = [&]() -> CWnd& {
            session.Press(dialog, CLoginDlg::SoftKeyButton);
            session.robot.Rest();
            return *dialog.GetDlgItem(CLoginDlg::SoftKeyboard);
        };
        const auto click = [&](CWnd& keys, CPoint key) { // column and row of ten by four
            const CRect all = keys.GetClientRect();
            // Aims at the middle of a key. On a keyboard of 200 by 80, column 3 and row 1 give (7
            // * 200 / 20, 3 * 80 / 8), which is (70, 30).
            session.robot.Click(keys, CPoint((2 * key.x + 1) * all.Width() / 20, (2 * key.y + 1) * all.Height() / 8));
        };
        CWnd& keys = open();
        for (int column = 0; column < 10; ++column)
            click(keys, { column, 0 });
        std::string digits = typed.GetText();
        // The digits change places on the keyboard, so they are sorted; each must have come
        // exactly once.
        std::ranges::sort(digits);
        EXPECT_EQ(digits, "0123456789") << "in whatever order";

        // The keys in order: clear empties the field, a gives "a", shift and b give "B", x is
        // typed and taken back, and after symbols the key at (3, 1) gives "#".
        constexpr CPoint clear(9, 3), a(0, 2), shift(0, 3), b(5, 3), x(2, 3), back(9, 2), symbols(8, 3), hash(3, 1);
        for (const CPoint key : { clear, a, shift, b, x, back, symbols, hash })
            click(keys, key);
        EXPECT_EQ(typed.GetText(), "aB#");
        session.Press(dialog, CLoginDlg::SoftKeyButton);
        session.robot.Rest();
        // A second press on the same button closes the keyboard.
        EXPECT_EQ(dialog.GetDlgItem(CLoginDlg::SoftKeyboard), nullptr);
        open(); // it goes with the dialog
    });
}

TEST_F(TradeLogin, AloneLeavesTheQuoteLinkAsItIs)
{
    CLoginSession session;
    CLoginDlg dialog;
    // Limits the dialog to the trade client; the host must not see a single link, though it is
    // running and listed.
    dialog.tradeLoginOnly = 1;
    dialog.startupMode = 0;
    EXPECT_EQ(session.Run(dialog,
                  [&] {
                      session.TypeTradeAccount(dialog, "secret");
                      session.SignIn(dialog);
                  }),
        IDOK)
        << text::ToUtf8(dialog.GetStatusText());
    EXPECT_EQ(session.host.LinkCount(), 0);
}
