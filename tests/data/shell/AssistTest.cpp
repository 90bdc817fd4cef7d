/*
 * Runs the terminal with a robot that clicks and types, and checks its assist bar, the trade
 * login, the investment records and the outside programs it starts. Settings go into the ini file
 * before Start, so that the starting program finds them; commands follow, and the results are read
 * from windows, globals or files. A modal dialogue needs its InDialog handler before the command
 * that opens it, because the command returns only once the dialogue is closed. Global lists and
 * options outlive a terminal, which is why TearDown and some tests put them back.
 */
#include "data/bridge/ModuleServices.h"
#include "data/controls/MyControlBar.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/tickers/RollInfo.h"
#include "data/info/trees/PanelTree.h"
#include "data/pages/PageServices.h"
#include "data/quote/OemOptions.h"
#include "data/quote/RefreshQueue.h"
#include "data/quote/TradeAccounts.h"
#include "data/shell/assist/AssistBar.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/shell/Schemes.h"
#include "data/shell/SideBars.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "modules/api/NewsClient.h"
#include "modules/portfoliobook/NotesDlg.h"
#include "modules/portfoliobook/RecordsDlg.h"
#include "modules/tradecore/PaperClient.h"
#include "platform/base/Registry.h"
#include "platform/ui/Desktop.h"
#include "tests/data/login/DigitsToVerify.h"
#include "tests/data/shell/Terminal.h"
#include "tests/data/store/SmallMarket.h"
#include "tests/WebServer.h"
#include "tests/WithBrowser.h"

#include <filesystem>

namespace
{

using Texts = std::vector<std::string>;

// The frame, the robot and Start come from the base; this class adds the settings of the bar, a
// scripted trade login and small shell scripts that serve as outside programs.
class Assist : public Terminal
{
protected:
    // Writes one key at a time and leaves the other keys of the section as they are, so a test can
    // call it again for the same section. The tests call it before Start.
    static void Configure(const char* section, std::initializer_list<std::pair<const char*, std::string>> keys)
    {
        for (const auto& [key, value] : keys)
            ini::SetText(g_strHomePath + "Revazez.dll", section, key, value);
    }
    void StartWithTabs()
    {
        // Four areas are asked for, two of them with type 9, and an observer besides. The first
        // test expects four panes in all: the repeated type gives no second trade tab, and the
        // observer's page is pane 3, which later tests address by that number.
        Configure("Version", { { "PaperTrade", "1" } });
        Configure("Integrity",
            { { "ChatAreaNum", "4" }, { "HasObserver", "1" }, { "AreaType01", "4" }, { "AreaType02", "6" }, { "AreaType03", "9" },
                { "AreaType04", "9" } });
        Start({ "offline" });
    }
    void TearDown() override
    {
        // The bar is hidden while the terminal still runs, because its open state is carried over
        // to the next start. There may be no bar: a test that calls TearDown itself gets here a
        // second time when the framework calls it again.
        if (CAssistBar* bar = CAssistBar::Current())
            bar->Show(false); // as the next test expects it
        Terminal::TearDown();
        g_completeTradeAccounts = {};
        RollingNewsItems.clear();
        GetRankingList(9) = {};
    }
    void Command(int id)
    {
        // SendMessage waits for the handler, and so for a modal dialogue that the command opens.
        // Rest then gives the program time for what the command left to be done later.
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(id));
        robot.Rest();
    }
    static Texts Column(const CWnd* window, int column)
    {
        // The cast to a reference throws if the window is no list control, so a wrong control
        // cannot pass for an empty list. A list without rows gives an empty vector.
        const auto& list = dynamic_cast<const CListCtrl&>(*window);
        Texts texts;
        for (int row = 0; row < list.GetItemCount(); ++row)
            texts.push_back(list.GetItemText(row, column));
        return texts;
    }
    // The titles are in column 2 of control 1 in the pane's first child. The pane has to exist
    // already.
    static Texts TitlesIn(AssistTabKind kind) { return Column(GetAssistPane(kind)->GetFirstChild()->GetDlgItem(1), 2); }

    // It writes down its arguments, and that it was asked to end.
    static std::string MakeProgram(const std::string& name)
    {
        const std::string folder = g_strHomePath + name + "\\";
        files::CreateFolder(folder);
        // Every argument is written with a bar after it, so "-q" and "a b" become "-q|a b|". The
        // text goes to "new" and is then renamed, so that a test which sees "arguments" never
        // reads half of it. The sleep runs in the background because a shell handles a signal
        // during wait at once, but during a foreground command only when that has finished. The
        // file names are relative: they land in the directory in which the program was started.
        files::Replace(folder + "run it.sh",
            "#!/bin/sh\ntrap 'echo > ended; exit' TERM\nprintf '%s|' \"$@\" > new; mv new arguments\nsleep 60 & wait\n");
        // The script is started directly and not as an argument of a shell, so it needs the right
        // to execute.
        std::filesystem::permissions(files::NativePath(folder + "run it.sh"), std::filesystem::perms::owner_all);
        return folder;
    }
    std::string WaitForFile(const std::string& path)
    {
        // It waits for the file to exist, not for its content, which is why the scripts rename a
        // finished file. After 30 seconds the test is marked as failed but goes on, with an empty
        // text if there is nothing to read.
        EXPECT_TRUE(robot.WaitUntil([&] { return files::Exists(path); }, 30000)) << path;
        return files::Read(path).value_or("");
    }
    void SignIn()
    {
        // This only registers what to do with the login; the dialogue comes with F12 at the end of
        // the method. The digits to verify are taken from the open dialogue, so they cannot be
        // prepared earlier.
        InDialog<CLoginDlg>([this](CLoginDlg& login) {
            const std::pair<int, std::string> inputs[] = { { CLoginDlg::AccountBox, "880012345" },
                { CLoginDlg::TradePasswordEdit, "geheim" }, { CLoginDlg::VerifyInput, DigitsToVerify(login) } };
            for (const auto& [field, typed] : inputs) {
                robot.Click(*login.GetDlgItem(field));
                robot.Type(typed);
            }
            // The Return key is queued before OK is sent, because SendMessage does not come back
            // while the question about the account is waiting for its answer.
            robot.Later([this] { robot.Key(VK_RETURN); }); // opens the account
            login.SendMessage(WM_COMMAND, IDOK);
        });
        HearMessages();
        robot.Key(VK_F12);
        robot.Rest();
    }
    void Choose(CTradeProgramDlg& dialog, int row)
    {
        // Selects the row directly and confirms with Return, which goes to the dialogue as a
        // user's key would. Row 0 is the first program in the list.
        static_cast<CListCtrl*>(dialog.GetDlgItem(CTradeProgramDlg::ProgramList))->SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
        robot.Key(VK_RETURN);
    }
};

TEST_F(Assist, F12SignsInOnceAndShowsTheClientInItsTab)
{
    // The order shows three states: a cancelled login leaves the bar closed, a completed one opens
    // it at the trade tab without the sign-in button, and after hiding the bar the trade command
    // brings the tab back. No handler is registered for another login dialogue at that point,
    // since none may come.
    StartWithTabs();
    CAssistBar& bar = *CAssistBar::Current();
    EXPECT_EQ(bar.GetPaneCount(), 4) << "a second trade tab would place every order twice";
    InDialog<CLoginDlg>([this](CLoginDlg&) { robot.Key(VK_ESCAPE); }); // thinks better of it
    Command(CommandTrade);
    EXPECT_FALSE(bar.IsBarVisible());

    SignIn();
    ASSERT_TRUE(bar.Shows(TradeTab));
    EXPECT_FALSE(GetAssistPane(TradeTab)->GetDlgItem(CAssisWnd::SignInButton)->IsWindowVisible());
    Command(CommandToggleAssistBar);
    EXPECT_FALSE(GetAssistPane(TradeTab)->IsWindowVisible());
    Command(CommandFirstTradeWindow); // no second login
    EXPECT_TRUE(GetAssistPane(TradeTab)->IsWindowVisible());
}

TEST_F(Assist, ATreeThatWaitsForTheTradeLoginIsFilledByIt)
{
    constexpr int researchTab = 1;
    StartWithTabs();
    // The option is set before the pane is selected, so the tree is filled for the first time with
    // the option on and shows only the notice that a trade login is needed.
    g_oemOptions.HasQsZXOnlyLoginJy = 1;
    ShowSideBar(InfoSideBar, true);
    FindSideBar(InfoSideBar)->SelectPane(researchTab);
    CTreeCtrl& tree = dynamic_cast<CPanelTree&>(*FindSideBar(InfoSideBar)->GetPane(researchTab)).GetTree();
    EXPECT_EQ(tree.GetItemText(tree.GetRootItem()), "未登录交易,无内容");
    // The test sends nothing to the tree after this; the login itself has to cause the new
    // content.
    SignIn();
    EXPECT_EQ(tree.GetItemText(tree.GetRootItem()), "常用功能");
    ShowSideBar(InfoSideBar, false);
    // TearDown of this class does not reset these options, so the test does it. The checks above
    // are EXPECTs, which do not leave the test before this line.
    g_oemOptions = {};
}

TEST_F(Assist, WhoSignedInOnlyToTradeFindsTheClientAtFullSize)
{
    // The step has to be registered before the start, because it runs during it. It signs in to
    // trade without the dialogue and sets the login type that the bar finds when it opens. The
    // Return key is queued first, as Login waits for the answer.
    const LifeStep signsIn(LifeStep::AfterLogin, 99, [this] {
        robot.Later([this] { robot.Key(VK_RETURN); }); // opens the account
        g_paperClient.Login("880012345", "secret");
        g_loginType = TradeOnly;
    });
    StartWithTabs();
    // Put back before the check, so a failed check cannot leave the next test with a trade-only
    // login.
    g_loginType = QuotesOnly;
    EXPECT_TRUE(CAssistBar::Current()->Shows(TradeTab) && CAssistBar::Current()->IsFullSize());
}

TEST_F(Assist, AtFullSizeItStaysInsideTheFrameAndAPageEndsThat)
{
    StartWithTabs();
    frame->ShowWindow(SW_SHOWNORMAL);
    // A small frame makes the limits matter: the open bar must leave the view more than 40 pixels
    // of height, and at full size it must not grow beyond its parent.
    frame->MoveWindow(0, 0, 640, 420);
    Command(CommandToggleAssistBar);
    CAssistBar& bar = *CAssistBar::Current();
    EXPECT_GT(g_viewList.ActiveView()->GetClientRect().Height(), 40);
    robot.Click(*bar.GetDlgItem(CAssistBar::FullSizeButton));
    EXPECT_TRUE(g_moduleServices.isAssistBarFull());
    EXPECT_LE(bar.GetClientRect().Height(), bar.GetParent()->GetClientRect().Height()) << "its caption has the way back";
    // Opening an instrument brings a page to the front. That has to end the full size and also
    // take the focus out of the bar.
    Find("600000");
    EXPECT_FALSE(g_moduleServices.isAssistBarFull());
    EXPECT_FALSE(bar.IsChild(CWnd::GetFocus())) << "the chart would get no keys";
}

TEST_F(Assist, IsOpenAgainAtTheNextStart)
{
    StartWithTabs();
    EXPECT_FALSE(CAssistBar::Current()->IsBarVisible());
    Command(CommandToggleAssistBar);
    // The base's TearDown is called on purpose. The one of this class hides the bar first, and the
    // second start would then rightly find it closed. The framework's own call at the end hides it
    // for the tests that follow.
    Terminal::TearDown();
    StartWithTabs();
    EXPECT_TRUE(CAssistBar::Current()->IsBarVisible());
}

TEST_F(Assist, TitlesThatReachAChartReachTheOpenTabAndLeaveTheReaderWhereHeIs)
{
    // Both titles belong to 600000 and are a day apart. The list has the newest first, so 甲 of 4
    // January is in the last row, and that is the row the test selects.
    const std::string file = g_strHomePath + "news\\own.txt", two = "[20100104 093100 600000] 甲\r\n[20100105 093200 600000] 乙\r\n";
    files::CreateFolder(g_strHomePath + "news");
    files::Replace(file, two);
    StartWithTabs();
    Find("600000");
    EXPECT_FALSE(CAssistBar::Current()->IsBarVisible()) << "nobody has asked for it";
    Find("16");
    auto& list = dynamic_cast<CListCtrl&>(*GetAssistPane(MineTab)->GetFirstChild()->GetDlgItem(1));
    const int last = list.GetItemCount() - 1;
    list.SetItemState(last, LVIS_SELECTED, LVIS_SELECTED);
    ASSERT_EQ(list.GetItemText(last, 2), "甲");

    files::Replace(file, two + "[20100106 093300 600000] 丙\r\n");
    EXPECT_TRUE(robot.WaitUntil(
        [] {
            // The titles are asked for again at each poll until the changed file has been read.
            // Exactly one 丙 is required, so a list that repeats the title does not pass.
            INFO_AskMineTitle(Shanghai, "600000", 1, 0, 0);
            return std::ranges::count(TitlesIn(MineTab), "丙") == 1;
        },
        30000));
    // 丙 is the newest and comes in above 甲, which moves down by a row. The selection therefore has
    // to follow the title and not the row number.
    EXPECT_EQ(list.GetItemText(list.GetNextItem(-1, LVNI_SELECTED), 2), "甲");
}

TEST_F(Assist, NewsAndDiaryFollowTheInstrumentInFront)
{
    files::CreateFolder(g_strHomePath + "news");
    // One title for each of two instruments: 甲 for 600000 and 乙 for 000001. After the change of
    // instrument the tab must have gained 乙 and lost 甲.
    files::Replace(g_strHomePath + "news\\own.txt", "[20100104 093100 600000] 甲\r\n[20100104 093200 000001] 乙\r\n");
    StartWithTabs();
    Find("600000");
    Find("16");
    ASSERT_TRUE(CAssistBar::Current()->Shows(MineTab));
    OpenCodeInCurrentComView(g_stockTable->FindCodeRecord("000001", Shenzhen));
    EXPECT_TRUE(robot.WaitUntil([] { return std::ranges::count(TitlesIn(MineTab), "乙") == 1; }, 30000));
    EXPECT_EQ(std::ranges::count(TitlesIn(MineTab), "甲"), 0);

    Find("17");
    ASSERT_TRUE(CAssistBar::Current()->Shows(NotesTab));
    // Longer than the 32,767 characters that a Windows edit control accepts by default, so a text
    // cut off at that limit would be noticed.
    const std::string report(40000, 'x');
    // The second line looks like the heading of a stored entry. It must stay part of the text, so
    // the list shows one title, 理由, which is the first line.
    SetClipboardText("理由\r\n[20200101 000000 000001] 不是另一条\r\n" + report);
    InDialog<CNotesDlg>([&](CNotesDlg& diary) {
        diary.GetDlgItem(CNotesDlg::TextEdit)->SetFocus();
        robot.Key('V', CRobot::Control);
        robot.Key(VK_ESCAPE); // leaving keeps it
    });
    robot.Click(*CAssistBar::Current()->GetDlgItem(CAssistBar::WriteButton));
    robot.Rest();
    EXPECT_EQ(TitlesIn(NotesTab), Texts { "理由" });
    EXPECT_NE(files::Read(market.UserFile("notes\\diary.txt")).value_or("").find(report), std::string::npos);
    ext_ggbw_title ofIndex;
    // 000001 is a code in both markets. The entry was written for the one in Shenzhen, so asking
    // for Shanghai must give none.
    EXPECT_EQ(INFO_GetGGBWTitle(Shanghai, "000001", &ofIndex, 1), 0);
    InDialog<CNotesDlg>([&](CNotesDlg& diary) {
        static_cast<CListCtrl*>(diary.GetDlgItem(CNotesDlg::EntryList))->SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        robot.Rest();
        diary.SetDlgItemText(CNotesDlg::TitleEdit, "买入理由");
        // OnOK saves and leaves the diary open, so the entry can be moved to 600000 and back to
        // 000001. The diary was opened for 000001 in Shanghai, yet the entry has to end up in
        // Shenzhen again, as the count after it shows.
        for (const char* code : { "600000", "000001" }) {
            diary.SetDlgItemText(CNotesDlg::CodeEdit, code);
            diary.OnOK();
        }
        robot.Key(VK_ESCAPE);
    });
    CNotesDlg(frame, "投资日记", market.UserFile("notes\\diary.txt"), "000001", Shanghai).DoModal();
    EXPECT_EQ(INFO_GetGGBWTitle(Shenzhen, "000001", &ofIndex, 1), 1);

    Command(CommandQuotesPage);
    Command(CommandInfoMines);
    EXPECT_TRUE(CAssistBar::Current()->Shows(MineTab));
}

TEST_F(Assist, NewColoursReachTheNewsThatItShows)
{
    StartWithTabs();
    Find("600000");
    Find("16");
    const auto& titles = dynamic_cast<CListCtrl&>(*GetAssistPane(MineTab)->GetFirstChild()->GetDlgItem(1));
    // The news tab is open before the colours change, so the existing list has to take them over.
    // Ending with 0 puts the first scheme back in place.
    for (const int scheme : { 1, 0 }) {
        ApplyColorScheme(scheme);
        EXPECT_EQ(titles.GetBkColor(), g_schemes[static_cast<size_t>(scheme)][SchemeInfoBackground]);
    }
}

TEST_F(Assist, EachWebTabHasItsOwnPageAndAMissingOneShowsTheBackground)
{
    files::CreateFolder(g_strHomePath + "webs");
    // The title of each page is its file name, which lets the test tell by the browser's title
    // which page is shown. No gone.htm is written, so the second tab has to fall back to qzvwebbk.
    for (const std::string page : { "own", "qzvwebbk" })
        files::Replace(g_strHomePath + "webs\\" + page + ".htm", "<title>" + page + "</title>");
    Configure("Version", { { "PaperTrade", "0" } });
    CWebServer server([](const std::string&) { return CWebServer::Page("<title>site</title>"); });
    const std::string site = server.Address("/").substr(std::string_view("http://").size());
    Configure("Integrity",
        { { "ChatAreaNum", "3" }, { "AreaType01", "2" }, { "ChatAreaStr01", "甲|webs\\own.htm" }, { "AreaType02", "2" },
            { "ChatAreaStr02", "乙|webs\\gone.htm" }, { "AreaType03", "2" }, { "ChatAreaStr03", "丙|" + site } });
    Start({ "offline" });
    CAssistBar& bar = *CAssistBar::Current();
    EXPECT_FALSE(bar.GetTabWindow(0)->GetBrowser()) << "the start does without the engine";
    // The browser is created when its tab is first shown, so this may be called only after
    // ShowTab.
    const auto shows = [&](int tab, std::string_view title) {
        return robot.WaitUntil([&] { return bar.GetTabWindow(tab)->GetBrowser()->GetTitle() == title; }, 60000);
    };
    // Shown from the last to the first, so that tab 0 is in front when the home button is clicked
    // below.
    bar.ShowTab(2);
    bar.ShowTab(1);
    bar.ShowTab(0);
    EXPECT_TRUE(shows(0, "own") && shows(1, "qzvwebbk") && shows(2, "site"));
    bar.GetTabWindow(0)->GetBrowser()->Navigate(g_strHomePath + "webs\\qzvwebbk.htm");
    ASSERT_TRUE(shows(0, "qzvwebbk"));
    robot.Click(*bar.GetDlgItem(CommandAssistHome));
    EXPECT_TRUE(shows(0, "own"));
}

TEST_F(Assist, TheObserversTitlesMakeItsPageAndSomeOfThemRoll)
{
    StartWithTabs();
    RankingList& list = GetRankingList(9);
    list.count = 3;
    // The kinds become 2, 3, 4 and 3. With a count of 3 the fourth title is out of range, although
    // its kind would make it roll. Of the other three, kinds 3 and 4 roll, which gives two items
    // beginning with 标题1.
    for (std::uint8_t i = 0; i < 4; ++i) {
        list.titles[i].rollKind = static_cast<std::uint8_t>(i == 3 ? 3 : i + 2);
        text::SetField(list.titles[i].text, text::Format("标题%d", i));
    }
    CAssistBar::Current()->GetPane(3)->SendMessage(WM_MODULE_RANKING);
    const std::string page = files::Read(g_strHomePath + "webs\\obpage.htm").value_or("");
    EXPECT_TRUE(page.find("标题0") != page.npos && page.find("标题3") == page.npos);
    ASSERT_EQ(RollingNewsItems.size(), 2u);
    EXPECT_STREQ(RollingNewsItems[0].text, "标题1");

    list.count = -1; // a failure leaves the page
    CAssistBar::Current()->GetPane(3)->SendMessage(WM_MODULE_RANKING);
    EXPECT_EQ(files::Read(g_strHomePath + "webs\\obpage.htm"), page);
    EXPECT_EQ(RollingNewsItems.size(), 2u);
    list.count = 0; // the host has none any more
    CAssistBar::Current()->GetPane(3)->SendMessage(WM_MODULE_RANKING);
    EXPECT_TRUE(RollingNewsItems.empty());
}

TEST_F(Assist, NewTitlesOfTheObserverDoNotTakeAwayATextThatIsRead)
{
    StartWithTabs();
    // The empty icon in the page spares the browser a separate request for one.
    CWebServer server([](const std::string&) { return CWebServer::Page("<link rel=icon href=data:,>text"); });
    CAssisWnd* tab = CAssistBar::Current()->ShowTab(3);
    const auto shows = [tab](const std::string& address) {
        return tab->GetBrowser()->WaitUntilShown(60000) && tab->GetBrowser()->GetAddress().ends_with(address);
    };
    ASSERT_TRUE(shows("obpage.htm"));
    tab->GetBrowser()->Navigate(server.Address("/text"));
    ASSERT_TRUE(shows("/text"));
    // The message that normally renews the observer's page comes while another page is being read;
    // the tab must stay at that address.
    tab->SendMessage(WM_MODULE_RANKING);
    EXPECT_TRUE(shows("/text"));
}

TEST_F(Assist, RecordsComeToHoldingsAndProfitsAndAreKept)
{
    Start({ "offline" });
    const CodeRecord* bank = g_stockTable->FindCodeRecord("600000", Shanghai);
    QuoteRecord quote { .prevClose = 12 };
    g_stockTable->SetQuote(Shanghai, bank->index, &quote);
    // The host's day differs from the computer's here, so the date field shows which of the two it
    // follows.
    g_nHostToday = AddDays(clocks::Today(), 1); // as west of the market
    InDialog<CRecordsDlg>([&](CRecordsDlg& records) {
        records.SetDlgItemText(CRecordsDlg::CodeEdit, "600000");
        EXPECT_EQ(records.GetDlgItemText(CRecordsDlg::PriceEdit), "") << "the last close";
        quote.last = 13;
        g_stockTable->SetQuote(Shanghai, bank->index, &quote);
        EXPECT_EQ(static_cast<CDateTimeCtrl*>(records.GetDlgItem(CRecordsDlg::DateField))->GetDate(), g_nHostToday);
        records.SetDlgItemText(CRecordsDlg::CodeEdit, "600000");
        const auto add = [&](int button, const char* price, const char* quantity) {
            records.SetDlgItemText(CRecordsDlg::PriceEdit, price);
            records.SetDlgItemText(CRecordsDlg::QuantityEdit, quantity);
            records.SetDlgItemText(CRecordsDlg::FeeEdit, "10");
            records.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
        };
        add(CRecordsDlg::BuyButton, "10", "100");
        add(CRecordsDlg::BuyButton, "12", "100");
        add(CRecordsDlg::SellButton, "14", "50");
        // Return closes the refusal and only then may the dialogue end, hence the nesting. Both
        // are queued before the sale, because add does not return while the message is open.
        robot.Later([&] {
            robot.Key(VK_RETURN); // more than is held
            robot.Later([&] { records.EndDialog(IDCANCEL); });
        });
        add(CRecordsDlg::SellButton, "14", "200");
    });
    Command(CommandInvestmentRecords);
    InDialog<CRecordsDlg>([&](CRecordsDlg& records) {
        // The refused sale of 200 has left no row. The purchases cost 1010 and 1210 with fees,
        // 2220 for 200 shares or 11.100 each. Selling 50 brings 690 after the fee against a cost
        // of 555, a profit of 135. The 150 left cost 1665 and are worth 1950 at 13, which makes
        // 285.
        EXPECT_EQ(Column(records.GetDlgItem(CRecordsDlg::RecordList), 5), (Texts { "50", "100", "100" }));
        EXPECT_EQ(Column(records.GetDlgItem(CRecordsDlg::PositionList), 3), Texts { "11.100" });
        EXPECT_EQ(records.GetDlgItemText(CRecordsDlg::SumLabel), "浮动盈亏 285.00   已实现盈亏 135.00");
        // At 14 the 150 shares are worth 2100, or 435 above their cost. The open dialogue has to
        // notice the new price without being touched.
        quote.last = 14;
        g_stockTable->SetQuote(Shanghai, bank->index, &quote);
        EXPECT_TRUE(robot.WaitUntil([&] { return records.GetDlgItemText(CRecordsDlg::SumLabel).starts_with("浮动盈亏 435.00"); }, 30000));
        robot.Key(VK_ESCAPE);
    });
    Command(CommandInvestmentRecords);
}

TEST_F(Assist, ARecordHasThePriceThatWasOfferedForItsCodeOrTyped)
{
    constexpr int priceTimer = 1;
    Start({ "offline" });
    QuoteRecord quote { .prevClose = 12 };
    InDialog<CRecordsDlg>([&](CRecordsDlg& records) {
        // With the timer stopped, the price is looked at only when follow sends the message
        // itself, so the number of ticks is exact.
        records.KillTimer(priceTimer);
        const auto follow = [&](float price) {
            quote.last = price;
            g_stockTable->SetQuote(Shanghai, g_stockTable->FindCodeRecord("600000", Shanghai)->index, &quote);
            records.SendMessage(WM_TIMER, priceTimer);
            return records.GetDlgItemText(CRecordsDlg::PriceEdit);
        };
        follow(11);
        records.SetDlgItemText(CRecordsDlg::CodeEdit, "600000");
        // The price was 11 when the code was typed, and the next tick still replaces the offer
        // with 13. Once it has settled, 14 no longer changes it.
        EXPECT_EQ(follow(13), "13.000") << "what was known when the code was typed may have been hours old";
        follow(13);
        follow(13);
        EXPECT_EQ(follow(14), "13.000");

        records.SetDlgItemText(CRecordsDlg::CodeEdit, "");
        records.SetDlgItemText(CRecordsDlg::CodeEdit, "600000");
        records.GetDlgItem(CRecordsDlg::PriceEdit)->SetFocus();
        EXPECT_EQ(follow(15), "15.000");
        // The typed text equals the offer, so only the fact that it was typed can keep it when the
        // price goes to 16.
        robot.Type("15.000"); // takes the place of the offer
        EXPECT_EQ(follow(16), "15.000");
        robot.Key(VK_ESCAPE);
    });
    Command(CommandInvestmentRecords);
}

TEST_F(Assist, WhatHasNoPriceInYuanIsNotRecorded)
{
    Start({ "offline" });
    InDialog<CRecordsDlg>([&](CRecordsDlg& records) {
        // Codes that begin with 900 and 200 are B shares, traded in foreign currency; 204 and 131
        // are repos, quoted as an interest rate. A sum in yuan would be wrong for them.
        for (const char* code : { "900901", "200011", "204001", "131800" }) {
            records.SetDlgItemText(CRecordsDlg::CodeEdit, code);
            records.SetDlgItemText(CRecordsDlg::PriceEdit, "2.3");
            records.SetDlgItemText(CRecordsDlg::QuantityEdit, "1000");
            robot.Later([&] { robot.Key(VK_RETURN); });
            records.SendMessage(WM_COMMAND, CRecordsDlg::BuyButton);
            EXPECT_EQ(Column(records.GetDlgItem(CRecordsDlg::RecordList), 1), Texts {}) << code;
        }
        robot.Key(VK_ESCAPE);
    });
    Command(CommandInvestmentRecords);
}

// Shares that were bought on the day itself come too late for what it brings.
TEST_F(Assist, RecordedHoldingsCountTheirDividendsAndTheSharesGivenToThem)
{
    // For every ten shares the day brings 2 yuan and 10 new shares, which is 0.20 yuan and one
    // share for each share held.
    files::Replace(g_strUserPath + "hq_cache\\gbbq",
        CSmallMarket::CapitalChanges({ { Shanghai, "600000", 20200102, GbbqExRights, { 2, 0, 10, 0 } } }));
    ASSERT_TRUE(WriteInvestmentRecords(g_strUserPath + "notes\\records.csv",
        { { 20191231, Shanghai, "600000", 100, 10 }, { 20200102, Shanghai, "600000", 100, 5 },
            { 20200103, Shanghai, "600000", -240, 6 } }));
    Start({ "offline" });
    const QuoteRecord quote { .last = 13 };
    g_stockTable->SetQuote(Shanghai, g_stockTable->FindCodeRecord("600000", Shanghai)->index, &quote);
    InDialog<CRecordsDlg>([&](CRecordsDlg& records) {
        // The 100 shares held before become 200 and bring 20 yuan, which lowers their cost from
        // 1000 to 980. With 100 more at 5 there are 300 for 1480. Selling 240 at 6 gives 1440
        // against a cost of 1184, a profit of 256. The 60 left cost 296 and are worth 780 at 13,
        // hence 484.
        EXPECT_EQ(Column(records.GetDlgItem(CRecordsDlg::PositionList), 2), Texts { "60" });
        EXPECT_EQ(records.GetDlgItemText(CRecordsDlg::SumLabel), "浮动盈亏 484.00   已实现盈亏 256.00   (已计入分红和送转股)");
        robot.Key(VK_ESCAPE);
    });
    Command(CommandInvestmentRecords);
}

// ---- Outside programs

TEST_F(Assist, TheChosenProgramGetsItsArgumentsAndEndsWithTheTerminal)
{
    // The blanks and the semicolon in the path would break a command line that is put together
    // without quoting.
    const std::string second = MakeProgram("broker; two"), along = MakeProgram("along");
    Configure("EXTERN",
        { { "WTPATH", "gone.exe" }, { "WTPATH1", second + "run it.sh" }, { "WTNAME1", "乙" }, { "AlongPathFile", "along\\run it.sh" } });
    Configure("UserHost", { { "VezizWtOnlyTXMM", "1" } });
    Configure("Version", { { "PaperTrade", "0" } });
    Start({ "offline" });
    HearMessages();
    // Row 0 is gone.exe, which does not exist and must lead to a message; row 1 is the script. The
    // handler is registered anew for each command.
    for (const int row : { 0, 1 }) {
        InDialog<CTradeProgramDlg>([&](CTradeProgramDlg& dialog) {
            EXPECT_EQ(Column(dialog.GetDlgItem(CTradeProgramDlg::ProgramList), 0), (Texts { " 主委托程序", " 乙" }));
            Choose(dialog, row);
        });
        Command(CommandTrade);
    }
    EXPECT_EQ(messages, Texts { "不能运行 gone.exe" });
    EXPECT_EQ(WaitForFile(second + "arguments"),
        text::Format("%X|%s|-V|'1'|", static_cast<unsigned>(frame->m_hWnd), files::NativePath(g_strHomePath).c_str()));
    WaitForFile(along + "arguments");
    // Ends the terminal within the test, so that the scripts can be seen to receive their signal:
    // each writes "ended" only when it is asked to terminate.
    TearDown();
    WaitForFile(second + "ended");
    WaitForFile(along + "ended");
}

TEST_F(Assist, TheInformationProgramIsFoundByItsNameInTheUsersStore)
{
    constexpr char key[] = "Software\\News";
    const std::string folder = MakeProgram("news");
    registry::SetText(key, "Path", folder + "run it.sh");
    Configure("EXTERN",
        { { "HKey_Path", "HKEY_CURRENT_USER\\" + std::string(key) }, { "HKey_KeyString", "Path" }, { "HKey_RunParam", "-q \"a b\"" },
            { "HKey_MenuName", "资讯快车" }, { "HKey_ErrorInfo", "请先安装资讯快车" }, { "ZodovIrazODAdud", "1" } });
    Start({ "offline" });
    // The program was started with the terminal, without a command. The quoted "a b" arrives as
    // one argument and without its quotes.
    EXPECT_EQ(WaitForFile(folder + "arguments"), "-q|a b|LUZHVUVTVA==|"); // -FGUEST
    EXPECT_EQ(frame->GetMenuBar()->GetMenu().GetMenuString(CommandInformationProgram, MF_BYCOMMAND), "资讯快车");
    // With the value gone the program can no longer be found, and the command has to show the
    // configured text instead.
    registry::DeleteValue(key, "Path");
    HearMessages();
    Command(CommandInformationProgram);
    EXPECT_EQ(messages, Texts { "请先安装资讯快车" });
}

TEST_F(Assist, AMessengerInTheInstallFolderIsToldWhoTheUserIs)
{
    // The script starts under this name too, because its first line and not the extension decides
    // how it is run. It now writes its arguments into the install folder.
    files::Move(MakeProgram("messenger") + "run it.sh", g_strHomePath + "QJ.exe");
    Start({ "offline" });
    Command(CommandQjWindow);
    EXPECT_EQ(WaitForFile(g_strHomePath + "arguments"), EncodeAccountParam("GUEST") + "|");
}

TEST_F(Assist, TheFirstStartInsistsOnAChoiceAndRemembersIt)
{
    const std::string folder = MakeProgram("added");
    Configure("AddedWT", { { "AddedWT_Name", "" }, { "AddedWT1_Name", "" } });
    ShowTradeProgramChoice(nullptr, -1); // nothing to choose from: it returns

    Configure("AddedWT", { { "AddedWT_Name", "内嵌" }, { "AddedWT2_Name", "外部" }, { "AddedWT2_Path", folder + "run it.sh" } });
    Configure("EXTERN", { { "AlongOpenWT", "1" } });
    // The choice comes up during Start. Escape does not end it: the dialogue appears again, and
    // the inner handler is registered in time to answer it with row 1, which is also the number
    // stored.
    InDialog<CTradeProgramDlg>([this](CTradeProgramDlg&) {
        robot.Key(VK_ESCAPE);
        InDialog<CTradeProgramDlg>([this](CTradeProgramDlg& again) { Choose(again, 1); });
    });
    Start({ "offline" });
    EXPECT_EQ(ini::GetInt(g_strUserPath + "usercomm.ini", "Other", "CurAddedWT"), 1);
    EXPECT_TRUE(WaitForFile(folder + "arguments").ends_with("|-V|"));
}

} // namespace
