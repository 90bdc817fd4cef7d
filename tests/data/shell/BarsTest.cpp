// Side bars, their trees and the tickers in the running program.

#include "data/charts/lines/DrawToolBar.h"
#include "data/controls/MyControlBar.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/InfoContent.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/texts/NewsView.h"
#include "data/info/tickers/RollInfoSettingsDlg.h"
#include "data/info/tickers/RollInfoWnd.h"
#include "data/info/tickers/StatusTickers.h"
#include "data/info/trees/InfoTree.h"
#include "data/info/trees/WebLinkDlg.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/shell/SideBars.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "quotehost/Texts.h"
#include "tests/WithBrowser.h"
#include "tests/data/shell/Life.h"

namespace
{

// "group(leaf leaf) leaf"
std::string Outline(CTreeCtrl& tree, HTREEITEM first)
{
    // Goes through the siblings and puts the children of an item in brackets after it, so a whole
    // tree can be compared as one text. Blanks inside an item's text are kept and count in the
    // comparison. An empty tree gives an empty text.
    std::string all;
    for (HTREEITEM item = first; item; item = tree.GetNextSiblingItem(item)) {
        all += (all.empty() ? "" : " ") + tree.GetItemText(item);
        if (tree.ItemHasChildren(item))
            all += "(" + Outline(tree, tree.GetChildItem(item)) + ")";
    }
    return all;
}

HTREEITEM FindItem(CTreeCtrl& tree, HTREEITEM item, std::string_view start)
{
    // Looks at an item, then at everything below it, then at its next sibling, and returns the
    // first match. A prefix that fits several items therefore finds the uppermost one. A null item
    // ends the recursion.
    for (; item; item = tree.GetNextSiblingItem(item)) {
        if (tree.GetItemText(item).starts_with(start))
            return item;
        if (const HTREEITEM below = FindItem(tree, tree.GetChildItem(item), start))
            return below;
    }
    return nullptr;
}

// Open chooses the tree that Shown, Lists and Click work on, so it has to come before them and
// again whenever a test turns to another pane.
class Bars : public Life
{
protected:
    // Two sets of tab numbers in one enumeration: the count starts again at 0 for the information
    // bar, so Indicators and Columns are both 2. A tab means something only together with its bar.
    enum Tab { Instruments = 0, Functions, Indicators, Information = 0, Research, Columns, Web };

    void TearDown() override
    {
        // The bars are hidden while the frame still exists. The login record and the options are
        // reset after the terminal has ended, so the next test starts from their defaults.
        ShowSideBar(FunctionSideBar, false);
        ShowSideBar(InfoSideBar, false);
        Life::TearDown();
        g_loginRecord = {};
        g_oemOptions = {};
    }

    void Open(SideBar bar, int tab)
    {
        ShowSideBar(bar, true);
        // A pane is not built until it is wanted, so it has to be selected before it is fetched.
        FindSideBar(bar)->SelectPane(tab);
        pane = dynamic_cast<CPanelTree*>(FindSideBar(bar)->GetPane(tab));
        robot.Rest();
    }
    // The program's texts are not in UTF-8. They are converted here, and the tests convert their
    // expected texts too, so that a failure prints readably.
    std::string Shown() { return text::ToUtf8(Outline(pane->GetTree(), pane->GetTree().GetRootItem())); }
    bool Lists(std::string_view start) { return FindItem(pane->GetTree(), pane->GetTree().GetRootItem(), start); }
    void Click(std::string_view start)
    {
        CTreeCtrl& tree = pane->GetTree();
        const HTREEITEM item = FindItem(tree, tree.GetRootItem(), start);
        // A failed ASSERT leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(item) << text::ToUtf8(start);
        // Opens the groups above the item and scrolls to it. Its rectangle is asked for
        // afterwards, because an item that is not in view has none to click.
        tree.EnsureVisible(item);
        CRect place;
        tree.GetItemRect(item, &place, true);
        robot.Click(tree, place.CenterPoint());
        robot.Rest();
    }
    static std::string NewsText() { return g_viewList.ActiveView()->GetFirstChild()->GetDlgItemText(2); }
    void HearLinks()
    {
        // Takes the place of opening the link: address and mode are added to links as
        // "address:mode ". The order and repeated openings can be checked that way. The tests call
        // it after Start.
        g_shell.openLink = [this](
                               std::string_view link, int mode, Origin) { links += std::string(link) + ":" + std::to_string(mode) + " "; };
    }

    CWnd& StatusBar() { return *frame->GetControlBar(0xE801); }
    CWnd& Ticker(int number)
    {
        // Looked up at every call, because the rows of the status bar come and go with the
        // settings. Ticker numbers start at 0.
        return *StatusBar().GetDlgItem(CStatusTickers::WindowId)->GetDlgItem(CStatusTickers::FirstTickerId + number);
    }

    CPanelTree* pane = nullptr;
    std::string links;
};

TEST_F(Bars, TheInstrumentTreeOpensListsAndFollowsTheUsersBlocks)
{
    Start({ "offline" });
    EXPECT_FALSE(FindSideBar(FunctionSideBar)); // it costs nothing until it is wanted
    frame->SendMessage(WM_COMMAND, CommandToggleFunctionBar);
    Open(FunctionSideBar, Instruments);
    Click("上证Ｂ股");
    EXPECT_TRUE(CodeInFront().starts_with("900"));

    // The block is added behind the program's back; the clock message, sent by hand, makes the
    // frame compare and rebuild without waiting for the timer.
    g_userBlocks.push_back({ "新板块", "XBK", "" });
    frame->SendMessage(WM_TIMER, CMainFrame::ClockTimer);
    EXPECT_TRUE(Lists("新板块"));
    for (const char* composite : { "组合甲", "组合乙" }) { // the second in place of the first
        // The list has one entry both times, so a comparison of its length alone would miss the
        // change of name.
        g_compositeBlocks = { { composite, {} } };
        frame->SendMessage(WM_TIMER, CMainFrame::ClockTimer);
        EXPECT_EQ(frame->GetMenuBar()->GetMenu().GetMenuString(CommandFirstCompositeBlock, MF_BYCOMMAND), composite);
    }
    g_compositeBlocks.clear();

    // The number in the message decides whether the bars go: 3 leaves them visible here and 0
    // hides them.
    frame->SendMessage(WM_HIDE_SIDE_BARS, 3);
    EXPECT_TRUE(pane->IsWindowVisible());
    frame->SendMessage(WM_HIDE_SIDE_BARS, 0);
    EXPECT_FALSE(pane->IsWindowVisible());
}

TEST_F(Bars, AnIndicatorOpensTheChart)
{
    Start({ "offline" });
    // Kept only to be compared with the later view, not to be used after the page has changed.
    const CView* grid = g_viewList.ActiveView();
    Open(FunctionSideBar, Indicators);
    EXPECT_TRUE(Lists("TOW 宝塔线") && Lists("删除指示"));
    // The blank after the name keeps longer names that begin with the same letters from matching.
    Click("KDJ ");
    EXPECT_NE(g_viewList.ActiveView(), grid);
}

TEST_F(Bars, ATradeSystemFindsAChartToMark)
{
    Start({ "offline" });
    Open(FunctionSideBar, Indicators);
    CTreeCtrl& tree = pane->GetTree();
    // Selecting the first system in the group is enough to set it to work; no click is needed. The
    // front page is no chart yet, so one has to be opened for the marks.
    tree.SelectItem(tree.GetChildItem(FindItem(tree, tree.GetRootItem(), "交易系统指示")));
    robot.Rest();
    // The marks are not looked at directly: there are some if the command that clears them is
    // handled and enabled.
    const auto hasMarks = [this] {
        CCmdUI state;
        state.m_nID = CommandClearSignals;
        return frame->OnCmdMsg(CommandClearSignals, 0, &state) && state.m_enabled;
    };
    EXPECT_TRUE(hasMarks());
    Click("删除指示");
    EXPECT_FALSE(hasMarks());
}

TEST_F(Bars, APageHidesThemOnlyForItself)
{
    Start({ "offline" });
    Open(FunctionSideBar, Instruments);
    // The function bar is closed by the user's own action before the page hides anything. Going
    // back must restore only what the page itself hid, which is the information bar.
    ShowSideBar(FunctionSideBar, false);
    Open(InfoSideBar, Information);
    frame->SendMessage(WM_COMMAND, CommandBasicData);
    frame->SendMessage(WM_HIDE_SIDE_BARS, 0);
    EXPECT_FALSE(FindSideBar(InfoSideBar)->IsBarVisible());
    frame->SendMessage(WM_COMMAND, CommandBack);
    EXPECT_TRUE(robot.WaitUntil([] { return FindSideBar(InfoSideBar)->IsBarVisible(); }));
    EXPECT_FALSE(FindSideBar(FunctionSideBar)->IsBarVisible()) << "the user had closed it";
}

TEST_F(Bars, TheyKeepTheirPlacesWhicheverIsOpenedFirst)
{
    Start({ "offline" });
    // Opened in the reverse of their order on the screen, so a placement by time of opening would
    // put them the wrong way round.
    for (const SideBar bar : { InfoSideBar, FunctionSideBar })
        ShowSideBar(bar, true);
    CRect functions, info;
    FindSideBar(FunctionSideBar)->GetWindowRect(&functions);
    FindSideBar(InfoSideBar)->GetWindowRect(&info);
    EXPECT_LE(functions.right, info.left);
}

TEST_F(Bars, TheToolBarShowsWhichPageIsInFront)
{
    constexpr int toolBar = 0xE800,
                  pages[] = { CommandQuotesPage, CommandFavorites, CommandIntradayPage, CommandKlinePage, CommandBasicData };
    Start({ "offline" });
    CToolBarCtrl& buttons = dynamic_cast<CToolBar&>(*frame->GetControlBar(toolBar)).GetToolBarCtrl();
    for (const int page : pages) {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(page));
        // The buttons are brought up to date here and not in idle time, so the checks see the
        // state that belongs to this page. For each of the five pages all five buttons are
        // checked, and exactly one may be down.
        frame->UpdateBars();
        for (const int button : pages)
            EXPECT_EQ(buttons.IsButtonChecked(button), button == page) << button << " in front of page " << page;
    }
}

TEST_F(Bars, TheDrawingToolsGoWithTheMainWindow)
{
    constexpr CSize size { 700, 500 };
    Start({ "offline" });
    frame->ShowWindow(SW_SHOWNORMAL);
    frame->MoveWindow({ { 90, 80 }, size });
    frame->SendMessage(WM_COMMAND, CommandDrawToolBar);
    // Measures the distance between the two corners and not a place on the screen. It must be the
    // same after the frame has moved with its size unchanged.
    const auto fromCorner = [this] {
        CRect bar, main;
        frame->GetControlBar(CDrawToolBar::Id)->GetWindowRect(&bar);
        frame->GetWindowRect(&main);
        return bar.TopLeft() - main.TopLeft();
    };
    robot.Rest();
    const CPoint before = fromCorner();
    frame->MoveWindow({ { 10, 20 }, size });
    frame->UpdateBars();
    EXPECT_EQ(fromCorner(), before);
}

TEST_F(Bars, TreesAndNewsWaitForTheFirstPage)
{
    ini::SetInt(g_strUserPath + "user.ini", "Other", "InfoBarShown", 1);
    // An earlier test may have left titles here, and the check in the step below would then fail
    // without reason.
    InfoTitleList.clear();
    // Registered with the highest order number, so that it sees the state after the other steps of
    // this stage. The bar is visible by then, but the pane is not built and no titles are there.
    // Both have to follow soon after the start.
    const LifeStep last(LifeStep::FrameOpened, INT_MAX, [] {
        EXPECT_TRUE(FindSideBar(InfoSideBar)->IsBarVisible());
        EXPECT_FALSE(FindSideBar(InfoSideBar)->GetPane(FindSideBar(InfoSideBar)->GetSelectedPane()));
        EXPECT_TRUE(InfoTitleList.empty());
    });
    Start({ "offline" });
    const CMyControlBar& bar = *FindSideBar(InfoSideBar);
    EXPECT_TRUE(robot.WaitUntil([&bar] { return bar.GetPane(bar.GetSelectedPane()) && !InfoTitleList.empty(); }, patience));
}

TEST_F(Bars, ItemsAreListedByTheUsersLevel)
{
    // In the Info lines the first number identifies the item, the second names its parent and the
    // fourth is the level it needs: 0 for free, 2 for two and 5 for five.
    files::Replace(g_strUserPath + "qzvinfo.ini",
        "[Gn]\nMeta2_StartMeta=2\n[company]\ncompanyid_01=1\nismeta_01=1\n[Meta]\nNum=4\nInfo1=1,0,0,0,0\nName1=G\n"
        "Info2=2,1,1,0,1\nName2=free\nInfo3=3,1,1,2,2\nName3=two\nInfo4=4,1,1,5,3\nName4=five\n");
    Start({ "offline" });
    Open(InfoSideBar, Columns);
    const OemUiOptions usual = g_oemOptions;
    // Without a filter all three items are listed. With the filter only level 0 is left, as nobody
    // has signed in. The hint value 5 removes the item of level 5 and keeps that of level 2. With
    // the cookie's level in use as well, MetaNoRightCanShowList decides between an empty tree and
    // the free item.
    const std::pair<std::function<void()>, const char*> cases[] = {
        { [] {}, "G(free two five)" },
        { [] { g_oemOptions.FilterMetaRightByZjzh = 1; }, "G(free)" },
        { [] { g_oemOptions.HintCannotUseMinMetaRight = 5; }, "G(free two)" },
        { [] { g_oemOptions.FilterMetaRightByZjzh = g_oemOptions.MetaRightFromZXCookie = 1, g_oemOptions.MetaNoRightCanShowList = 0; }, "" },
        { [] { g_oemOptions.FilterMetaRightByZjzh = g_oemOptions.MetaRightFromZXCookie = g_oemOptions.MetaNoRightCanShowList = 1; }, "G(free)" },
        { [] { g_oemOptions.HasMetaTree2 = g_oemOptions.TopShowMetaRightInfo = 1; }, "未知级别,请登录交易 G(free)" },
    };
    for (const auto& [choose, outline] : cases) {
        // Each case starts from the same options, so no case depends on the one before it. The
        // message then has the tree built again.
        g_oemOptions = usual;
        choose();
        pane->SendMessage(WM_INFO_NOTIFY);
        EXPECT_EQ(Shown(), text::ToUtf8(outline));
    }
}

TEST_F(Bars, TheLogoMakesRoomForItselfAndOpensItsLink)
{
    CBitmap logo;
    // The logo is 44 pixels wide. The ticker has to be narrower by just that, and the click at 20
    // below falls on the logo.
    logo.CreateCompatibleBitmap(nullptr, 44, 20);
    ASSERT_TRUE(logo.SaveFile(g_strHomePath + "roll_logo.bmp"));
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "SecondTicker", 0);
    ini::SetText(g_strHomePath + "Revazez.dll", "HomePage", "StatusRollLeftURL", "http://logo/");
    Start({ "offline" });
    HearLinks();
    CWnd& rows = *StatusBar().GetDlgItem(CStatusTickers::WindowId);
    EXPECT_FALSE(rows.GetDlgItem(CStatusTickers::FirstTickerId + 1));
    EXPECT_EQ(Ticker(0).GetClientRect().Width(), rows.GetClientRect().Width() - 44);
    robot.Click(rows, { 20, 10 });
    robot.Rest();
    EXPECT_TRUE(links.starts_with("http://logo/"));
}

TEST_F(Bars, InformationLeadsToNoticesTitlesAndColumns)
{
    GoOnline();
    Open(InfoSideBar, Information);
    Click("公司新闻");
    ASSERT_TRUE(dynamic_cast<CNewsView*>(g_viewList.ActiveView()));
    EXPECT_EQ(dynamic_cast<CListCtrl*>(g_viewList.ActiveView()->GetDlgItem(CNewsView::CategoriesId))->GetNextItem(-1, LVNI_SELECTED), 1);

    Open(InfoSideBar, Research);
    ASSERT_FALSE(FunctionTreeTitles.empty());
    constexpr int now = 101000;
    // Times are numbers in the form hhmmss, so 101000 is ten past ten. A title of the host's day
    // must be earlier than that, while one from a former day may have any time.
    EXPECT_TRUE(std::ranges::all_of(FunctionTreeTitles, [](const auto& title) { return title.date < g_nHostToday || title.time < now; }));
    const std::string last(text::Field(FunctionTreeTitles.back().text));
    // The tree shows at most 22 bytes of a title, so the text to look for is cut in the same way.
    Click(text::Cut(last, 22));
    EXPECT_TRUE(NewsText().starts_with(text::Cut(last, 22)));

    frame->SendMessage(WM_COMMAND, CommandNews);
    robot.Rest();
    // The view was left at an older title, so opening the news page again must not simply bring
    // that one back.
    EXPECT_FALSE(NewsText().starts_with(text::Cut(last, 22))) << "the newest titles, not the text that was read last";
    OpenCodeInComView(g_stockTable->FindCodeRecord("999999", Shanghai));
    frame->SendMessage(WM_COMMAND, CommandRelatedNews);
    EXPECT_EQ(NewsText(), "暂无资讯") << "nothing is written about an index";

    Open(InfoSideBar, Columns);
    Click("今日提示");
    EXPECT_TRUE(NewsText().starts_with("今日提示"));

    Open(InfoSideBar, Information);
    Click("资讯检索");
    robot.Type("zz");
    EXPECT_EQ(NewsText(), "暂无资讯");
}

TEST_F(Bars, TheColumnsTellTheDayOfTheHost)
{
    StartHost(20261229); // the files installed are older
    Start({ "connect" });
    Open(InfoSideBar, Columns);
    const auto board = host->Market().Board();
    for (const int category : { DayReminders, MarketComments }) {
        const std::string all = NewsOf(board->Day(), category).at(0).text;
        // Only what follows the first blank line is compared, without trailing blanks. The view
        // points into the text above, which lives until the end of this pass and so through the
        // wait.
        const std::string_view told = text::TrimRight(std::string_view(all).substr(all.find("\r\n\r\n")));
        Click(NewsCategoryNames[category]);
        EXPECT_TRUE(robot.WaitUntil([told] { return text::TrimRight(NewsText()).ends_with(told); }, patience)) << text::ToUtf8(NewsText());
    }
}

TEST_F(Bars, TreesAreBuiltFromTheirFiles)
{
    // In a tree the digits before the last two of a number name the parent: 101 lies below 1 and
    // 10101 below 101, which gives a(b(c)). Number 100 is not listed, nor is the node that asks
    // for level 5. In the Meta part, an item with a YYB line is meant for the branches listed
    // there, and level -1 hides an item.
    files::Replace(g_strUserPath + "qzvinfo.ini",
        "[company]\ncompany_num=2\ncompanyid_01=1\nismeta_01=1\ncompanyid_02=2\ncompanystr_02=三个字\n"
        "[infotree_1]\nnode_num=2\nnoderid_01=9\nnodestr_01=F\nnodefile_01=t.cfg\nnoderid_02=7\nnodestr_02=N\n"
        "[infotree_2]\nnode_num=5\nnoderid_01=1\nnodestr_01=a\nnoderid_02=100\nnodestr_02=x\nnoderid_03=101\nnodestr_03=b\n"
        "noderid_04=10101\nnodestr_04=c\nnodeurl_04=http://c/\nnodeopenie_04=1\nnoderid_05=2\nnodestr_05=secret\nnodeqx_05=5\n"
        "[Meta]\nNum=5\nInfo1=1,0,0,0,0\nName1=G\nInfo2=2,1,1,0,1\nName2=ours\nYYB2=0012,0033\nInfo3=3,1,1,0,1\nName3=theirs\nYYB3=0034\n"
        "Info4=4,1,1,-1,1\nName4=hidden\nInfo5=5,2,2,0,-1\nName5=sub\n");
    // A plus opens a group and a minus puts a title into it, so C goes into B. D ends the group,
    // and E then stands beside D in spite of its minus.
    files::Replace(g_strUserPath + "t.cfg",
        "[AUTODOWN]\nNum=6\nTitle01=A\nTitle02=+B\nTitle03=-C\nTitle04=D\nTitle05=-E\nTitle06=@I\nURL05=http://e/\n");
    files::CreateFolder(g_strHomePath + "news\\701");
    // The label in brackets is dropped from the first title and the rest cut to 22 bytes, which
    // are eleven Chinese characters: 贰 is lost. The bracket of the second title is not closed, so
    // that title stays whole.
    files::Replace(
        g_strHomePath + "news\\701\\a.txt", "[20261224 100000 ] 【快讯】一二三四五六七八九十壹贰\n[20261224 090000 ] 【没有结尾\n");
    Start({ "offline" });
    HearLinks();
    // Branch 33 matches the entry 0033 of "ours" but not the 0034 of "theirs". It is set before
    // the columns are opened, since the tree is filled at that time.
    g_loginRecord.branch = 33;

    Open(InfoSideBar, Information);
    EXPECT_TRUE(Shown().find(text::ToUtf8(" 三个字资讯(a(b(c))) ")) != std::string::npos) << Shown();
    Click("c");
    // The item is already selected, so the selection does not change; the click has to open the
    // link all the same.
    Click("c"); // again
    Open(InfoSideBar, Research);
    EXPECT_EQ(Shown(), text::ToUtf8("F(A B(C) D E   I) N(一二三四五六七八九十壹 【没有结尾)"));
    Click("E");
    EXPECT_EQ(links, "http://c/:0 http://c/:0 http://e/:1 ");
    Open(InfoSideBar, Columns);
    EXPECT_EQ(Shown(), "G(ours(sub))");

    g_oemOptions.HasQsZXOnlyLoginJy = 1;
    pane->SendMessage(WM_INFO_NOTIFY);
    EXPECT_EQ(Shown(), text::ToUtf8("未登录交易,无内容"));
}

TEST_F(Bars, ItemsAsAPageAreEscapedAndOpenTheirColumns)
{
    files::Replace(g_strUserPath + "qzvinfo.ini",
        "[company]\ncompanyid_01=1\nismeta_01=1\n[Meta]\nNum=2\nInfo1=1,0,0,0,0\nName1=<b>\nInfo2=2,1,1,0,4\nName2=item\n");
    // The script clicks the first item as soon as the page is loaded, which spares the test from
    // finding its place in the browser. The columns can only open if the link in the page works.
    files::Replace(g_strUserPath + "meta_profile.dat", "@@@BODY@@@<script>onload = () => document.querySelector('li a').click()</script>");
    Start({ "offline" });
    g_oemOptions.MetaUseWebProfile = 1;
    Open(InfoSideBar, Columns);
    // The name "<b>" must come out as text. Unescaped, it would become markup of the page.
    EXPECT_NE(files::Read(g_strHomePath + "webs\\meta_profile.htm")->find("&lt;b&gt;"), std::string::npos);
    ASSERT_TRUE(robot.WaitUntil([] { return dynamic_cast<CCjzxView*>(g_viewList.ActiveView()) != nullptr; }, patience));
    robot.Rest();
    EXPECT_TRUE(NewsText().starts_with("今日提示"));
}

TEST_F(Bars, ADamagedLinkFileHoldsNobodyUp)
{
    // The length is given because the bytes contain a null, at which the literal would otherwise
    // end. The count of two thousand million has one entry behind it, so a loop that trusts it
    // would hold up the start.
    files::Replace(g_strHomePath + "webinfo.ini",
        std::string("\xFF\0\x81\n", 4)
            + "[root]\ncount=2000000000\n[0]\ntext0=branch\nurl0=http://b/\nnode0=2\n[0*0]\ntext0=leaf\nurl0=http://l/\n");
    Start({ "offline" });
    HearLinks();
    Open(InfoSideBar, Web);
    // The branch has an address of its own, but a click on it only opens the group: the list of
    // links holds the leaf alone.
    Click("branch");
    Click("leaf");
    EXPECT_EQ(links, "http://l/:1 ");
}

TEST_F(Bars, ALinkNeedsNameAndAddress)
{
    Start({ "offline" });
    HearMessages();
    CWebLinkDlg dialog(frame);
    dialog.description = "  ";
    dialog.address = " http://a/ ";
    // The first OK finds a description of blanks only, which counts as empty: the message comes
    // and the dialogue stays open. The second OK succeeds, and both texts are returned without
    // their outer blanks.
    InDialog<CWebLinkDlg>([](CWebLinkDlg& open) {
        open.OnOK();
        open.SetDlgItemText(CWebLinkDlg::DescriptionEdit, " 公告");
        open.OnOK();
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(messages, std::vector<std::string> { "请填写完整!" });
    EXPECT_EQ(dialog.description + dialog.address, "公告http://a/");
}

TEST_F(Bars, TickersShowTitlesAndFavoritesUntilTheyAreClosed)
{
    Start({ "offline" });
    EXPECT_FALSE(InfoTitleList.empty());
    const int oneRow = StatusBar().GetClientRect().Height();
    InDialog<CRollInfoSettingsDlg>([this](CRollInfoSettingsDlg& dialog) {
        dialog.GetDlgItem(CRollInfoSettingsDlg::TickerCombo)->SetFocus();
        // Moves from the first ticker to the second, so what follows applies to number 1.
        robot.Key(VK_DOWN);
        dialog.CheckDlgButton(CRollInfoSettingsDlg::InBarCheck, 1);
        // A long pause keeps the title in its place, so that the click below hits it.
        dialog.SetDlgItemInt(CRollInfoSettingsDlg::PauseEdit, 50000);
        dialog.OnOK();
    });
    frame->SendMessage(WM_COMMAND, CommandTickerSettings);
    AddCodeToBlock(FavoritesBlock, "600000", Shanghai);
    robot.Rest();
    EXPECT_EQ(g_settings.rollInfo.tickers[1].pause, 50000);
    EXPECT_GT(StatusBar().GetClientRect().Height(), oneRow);
    robot.Click(Ticker(1), { 20, 10 });
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");

    // The right end of a ticker closes it. With both closed the bar is lower than it was with one
    // row, and the command then brings one row back.
    for (const int number : { 1, 0 }) {
        robot.Click(Ticker(number), { Ticker(number).GetClientRect().right - 5, 10 });
        robot.Rest();
    }
    EXPECT_LT(StatusBar().GetClientRect().Height(), oneRow);
    frame->SendMessage(WM_COMMAND, CommandToggleTickers);
    robot.Rest();
    EXPECT_EQ(StatusBar().GetClientRect().Height(), oneRow);
}

TEST_F(Bars, TheFavoritesOfATickerAreKeptFresh)
{
    GoOnline();
    AddCodeToBlock(FavoritesBlock, "900901", Shanghai);
    // Being a favourite is not enough to get the quote renewed. It becomes fresh only after the
    // ticker shows the favourites.
    ASSERT_FALSE(IsFresh("900901"));
    g_settings.rollInfo.tickers[0].content = RollFavorites;
    EXPECT_TRUE(robot.WaitUntil([this] { return IsFresh("900901"); }, patience));
}

TEST_F(Bars, TheFloatingWindowKeepsItsWidth)
{
    ini::SetInt(g_strUserPath + "user.ini", "movinginfo", "Set13", 1);
    // The stored width is not in pixels: 279 becomes 465 in the window, a ratio of 5 to 3.
    ini::SetInt(g_strUserPath + "user.ini", "movinginfo", "width", 279);
    Start({ "offline" });
    CRollInfoWnd* window = g_modelessDialogs.Find<CRollInfoWnd>();
    ASSERT_TRUE(window);
    EXPECT_FALSE(Ticker(0).IsWindowVisible());
    EXPECT_EQ(window->GetClientRect().Size(), CSize(465, 22));
    // Takes hold of the last column of pixels and moves it by 65 to the left, so 465 becomes 400.
    // The window opened again below must have that width.
    robot.Drag(*window, { 464, 10 }, { 399, 10 });
    EXPECT_EQ(CWnd::GetActiveWindow(), frame); // the keys stay with the page
    robot.Click(*window->GetDlgItem(CRollInfoWnd::CloseButton));
    robot.Rest();
    EXPECT_FALSE(g_modelessDialogs.Find<CRollInfoWnd>());

    frame->SendMessage(WM_COMMAND, CommandToggleTickers);
    EXPECT_EQ(g_modelessDialogs.Find<CRollInfoWnd>()->GetClientRect().Width(), 400);

    frame->SendMessage(WM_COMMAND, CommandToggleTickers);
    for (const bool isFloating : { false, true }) { // the settings bring closed news back in either place
        InDialog<CRollInfoSettingsDlg>([isFloating](CRollInfoSettingsDlg& dialog) {
            dialog.CheckDlgButton(CRollInfoSettingsDlg::FloatingCheck, isFloating);
            dialog.OnOK();
        });
        frame->SendMessage(WM_COMMAND, CommandTickerSettings);
        robot.Rest();
        EXPECT_EQ(Ticker(0).IsWindowVisible(), !isFloating);
        EXPECT_EQ(g_modelessDialogs.Find<CRollInfoWnd>() != nullptr, isFloating);
        // Closes the news again, so the next pass also starts from the closed state and shows that
        // the settings alone bring it back.
        frame->SendMessage(WM_COMMAND, CommandToggleTickers);
    }
}

} // namespace
