/*
 * Drives the smaller controls with a robot's mouse and keys and checks what they tell the host,
 * what they draw and what they return. Where a menu or dialog holds up the caller, the keys are
 * arranged with Later before it opens. Some tests replace program-wide state, such as the message
 * box function, the user path or the host options, and put the old value back at their end, since
 * later tests share it.
 */
#include "data/controls/CancelProgressWnd.h"
#include "data/controls/FilterEdit.h"
#include "data/controls/FlatButtons.h"
#include "data/controls/FontRichEdit.h"
#include "data/controls/FuncTreeBase.h"
#include "data/controls/HoverTipList.h"
#include "data/controls/KeySearchWnd.h"
#include "data/controls/LinkLabel.h"
#include "data/controls/MenuColors.h"
#include "data/controls/PaintHelper.h"
#include "data/controls/PieChartCtrl.h"
#include "data/controls/SkinButton.h"
#include "data/controls/TaskbarNotifier.h"
#include "data/controls/TextInputDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/TextCommands.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/Marks.h"
#include "data/store/ShellServices.h"
#include "platform/ui/App.h"
#include "platform/ui/Menu.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/controls/Host.h"
#include "tests/data/controls/Picture.h"

#include <utility>

TEST(SkinButton, ClicksAndKeysAreTold)
{
    CHost host;
    CRobot robot;
    CSkinButton button(33, "登 录", SKINBTN_PUSH), toggle(34, "记住", SKINBTN_TOGGLE);
    button.Create("", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, { 10, 10, 100, 36 }, &host, 33);
    toggle.Create("", "", WS_CHILD | WS_VISIBLE, { 10, 50, 100, 76 }, &host, 34);
    robot.Click(button);
    EXPECT_EQ(host.Take(WM_SKINBTN_CLICKED), (std::vector<Told> { { WM_SKINBTN_CLICKED, 0, 33 } }));

    // Letting go outside the button takes the press back. That no click was told is checked below,
    // together with Ctrl and space.
    robot.Press(button, { 5, 5 });
    EXPECT_EQ(button.GetState(), SKINBTN_DOWN);
    robot.Release(button, { 300, 5 });
    EXPECT_EQ(button.GetState(), SKINBTN_NORMAL);
    button.SetFocus();
    robot.Key(VK_SPACE, CRobot::Control);
    EXPECT_TRUE(host.Take(WM_SKINBTN_CLICKED).empty());
    robot.Key(VK_SPACE);
    EXPECT_EQ(host.Take(WM_SKINBTN_CLICKED).size(), 1u);

    robot.Click(toggle);
    robot.Click(toggle);
    EXPECT_TRUE(toggle.GetCheck()); // only its owner lets it up
    EXPECT_EQ(toggle.GetState(), SKINBTN_DOWN);
}

TEST(FilterEdit, KeepsNamesPlain)
{
    const struct { int filter; const char* text; const char* expected; } cases[] = {
        { FilterNone, "a/b", "a/b" }, { FilterDigits, "12a34", "12" }, { FilterDigits, "1股", "1" }, { FilterPlain, "a.b", "a" }, { FilterPointAndSlash, "a./b|", "a./b" },
        { FilterName, "ab/cd", "ab" }, { FilterName, "東方.1", "東方.1" }, { FilterHexadecimal, "0aFg", "0aF" }, { FilterName, "a\"b", "a" },
    };
    // The text is cut at the first character that the filter refuses; nothing is taken out of its
    // middle. Digits of 12a34 are 12, not 1234.
    for (const auto& one : cases)
        EXPECT_EQ(CFilterEdit::GetAllowedStart(one.filter, one.text), one.expected) << one.text;

    CHost host;
    CRobot robot;
    CFilterEdit edit;
    edit.Create(WS_VISIBLE | WS_BORDER, { 10, 10, 160, 32 }, &host, 1);
    edit.SetFilter(FilterName);
    edit.SetFocus();
    // Typed characters come one by one, so a refused one is dropped and those behind it still
    // arrive, unlike in the table above.
    robot.Type("我/的.1?");
    EXPECT_EQ(edit.GetWindowText(), "我的.1");
}

TEST(FuncTree, ItsContainerShowsTheScrollBar)
{
    class Painted : public CFuncTreeBase
    {
    public:
        Painted() : CFuncTreeBase(true) {}
        void DrawBackground(CDC* dc, const CRect& all) override { dc->FillSolidRect(all, RGB(12, 34, 56)); }
    };
    CHost host;
    CRobot robot;
    Painted tree;
    tree.Create(WS_VISIBLE, { 0, 0, 200, 100 }, &host, 1);
    for (int i = 0; i < 50; ++i)
        tree.InsertItem("项目");
    // The host hears of each change of the rows through the painting and can then read them for
    // its own scroll bar. Taking the messages here leaves the next check those of SetFirstRow.
    EXPECT_FALSE(host.Take(WM_FUNCTREE_PAINTED).empty());
    TreeRows rows = GetRows(tree);
    EXPECT_EQ(rows.first, 0);
    EXPECT_EQ(rows.page, 5);
    EXPECT_EQ(rows.count, 50);
    SetFirstRow(tree, 20);
    EXPECT_FALSE(host.Take(WM_FUNCTREE_PAINTED).empty());
    EXPECT_EQ(GetRows(tree).first, 20);
    // The first row goes no further than 50 - 5 = 45, which keeps the last page full.
    SetFirstRow(tree, 999);
    EXPECT_EQ(GetRows(tree).first, 45);
    robot.Wheel(tree, { 10, 10 }, 99);
    EXPECT_EQ(GetRows(tree).first, 0);

    CBitmap picture;
    robot.TakePicture(tree, &picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    EXPECT_EQ(dc.GetPixel(195, 50), RGB(12, 34, 56)); // no bar, no plain ground
}

TEST(KeySearch, OpensOnceForWhatIsTyped)
{
    CHost host;
    CRobot robot;
    CKeySearchWnd pane;
    pane.Create("KeySearchPane", "", WS_CHILD | WS_VISIBLE, { 0, 0, 200, 100 }, &host, 1);
    pane.SetFocus();
    std::string taken;
    // One hook serves the whole class, and its answer says whether a search was opened. After the
    // no for the space, the m is still offered. The 0 typed from within the call for 6 must not
    // come back to the hook, or it would stand in taken.
    CKeySearchWnd::s_openSearch = [&](const MSG& typed, CWnd* window) {
        EXPECT_EQ(window, &pane);
        taken += static_cast<char>(typed.wParam);
        if (typed.wParam == '6')
            robot.Type("0"); // while the search is open, characters belong to others
        return typed.wParam != ' ';
    };
    robot.Type("6 m");
    // The hook refers to locals of this test, so it has to go before they do. The 7 then finds no
    // hook and must do no harm.
    CKeySearchWnd::s_openSearch = nullptr;
    robot.Type("7");
    EXPECT_EQ(taken, "6 m");
}

TEST(LinkLabel, OpensNothingButPagesAndFiles)
{
    constexpr COLORREF unread = RGB(10, 10, 250), visited = RGB(250, 10, 10);
    CHost host;
    CRobot robot;
    std::vector<std::string> shown;
    // Takes the place of the message box, which would wait for an answer, and collects one text
    // for each refused address.
    const auto before = std::exchange(g_shell.messageBox, [&](HWND, std::string_view text, std::uint32_t, std::string_view) {
        shown.emplace_back(text);
        return static_cast<int>(IDOK);
    });
    for (const char* address : { "rm -rf /", "file:///etc/passwd; id", "/bin/sh", "javascript:alert(1)" }) {
        CLinkLabel link;
        link.SetUrl(address);
        link.SetColors(unread, visited);
        link.Create("主页", WS_VISIBLE, { 10, 10, 100, 26 }, &host);
        robot.Click(link);
        robot.Rest();
        // Of gives the rectangle around the pixels of a color, null if there are none. A link in
        // the visited color would have counted the address as opened.
        const Picture after(robot, link);
        EXPECT_TRUE(!after.Of(unread).IsRectNull() && after.Of(visited).IsRectNull()) << address;
    }
    EXPECT_EQ(shown.size(), 4u);
    g_shell.messageBox = before;

    CLinkLabel told;
    told.Create("忘记密码", WS_VISIBLE, { 10, 40, 100, 56 }, &host);
    told.SetNotify(&host, WM_USER + 9);
    robot.Click(told);
    EXPECT_EQ(host.Take(WM_USER + 9).size(), 1u);
}

TEST(HoverTips, ShowTheTextOfTheFirstMarkBelowTheMouse)
{
    const CTemporaryFolder folder;
    const std::string userBefore = std::exchange(g_strUserPath, folder.Path());
    CHost host, other;
    CHoverTipList tips(&host);
    ASSERT_TRUE(tips.Create());
    CodeRecord noted {}, plain {};
    WriteCodeTip(&noted, "注意业绩");
    // The first mark has no text and covers the same place as the second, yet it must not hide the
    // second one's tip. A null window stands for all windows, as the case at 60, 20 in the other
    // window shows.
    tips.AddRegion({ 10, 10, 30, 30 }, &plain, &host);
    tips.AddRegion({ 10, 10, 30, 30 }, &noted, &host);
    tips.AddRegion({ 50, 10, 70, 30 }, &noted, nullptr);
    tips.AddRegion({ 80, 10, 90, 30 }, nullptr, &host);
    const struct { CPoint at; CWnd* window; bool isShown; } cases[] = {
        { { 20, 20 }, &host, true }, { { 20, 40 }, &host, false }, { { 20, 20 }, &other, false }, { { 60, 20 }, &other, true },
        { { 63, 34 }, &other, false }, { { 63, 29 }, &other, true }, { { 64, 32 }, &other, true /* less than five pixels further */ },
    };
    // Finds the tip window as the first child of the host, so it has to come after tips.Create.
    const auto isTipped = [tip = dynamic_cast<CMyToolTipCtrl*>(host.GetFirstChild())](
                              CWnd* window) { return tip->IsActive() && tip->GetText(window).find("注意业绩") != std::string::npos; };
    const auto moveTo = [&tips](CPoint at, CWnd* window) { tips.RelayEvent({ window->m_hWnd, WM_MOUSEMOVE, 0, MAKELPARAM(at.x, at.y) }); };
    // The cases build on each other. From 60, 20 to 63, 34 the mouse leaves the mark by a long way
    // and the tip goes. From 63, 29 to 64, 32 it leaves the mark too, but by 1 and 3 pixels, and
    // the tip stays.
    for (const auto& one : cases) {
        moveTo(one.at, one.window);
        EXPECT_EQ(isTipped(one.window), one.isShown) << one.at.x << "," << one.at.y;
    }
    tips.RelayEvent({ other.m_hWnd, WM_KEYDOWN, VK_NEXT, 0 });
    EXPECT_FALSE(isTipped(&other));

    // The mark from 10 to 30 reaches into this area but does not lie within it, so it still
    // answers at 28. The one from 50 to 70 goes, though it was added without a window.
    tips.RemoveRegions(&host, { 25, 0, 100, 30 }); // the mark beside it stays
    moveTo({ 60, 20 }, &host);
    EXPECT_FALSE(isTipped(&host));
    moveTo({ 28, 20 }, &host);
    EXPECT_TRUE(isTipped(&host));
    g_strUserPath = userBefore;
}

TEST(Tips, TheFirstLineIsATitle)
{
    const struct { const char* text; int style; const char* title; const char* body; } cases[] = {
        { "名称\r\n一\r\n二", 1, "名称", "一\n二" }, { "一行", 1, "", "一行" }, { "名称\n一", 0, "", "名称\n一" }, { "", 1, "", "" },
    };
    // A title needs style 1 and a second line; a single line is all body. Carriage returns are
    // dropped from the body.
    for (const auto& one : cases) {
        const CMyToolTipCtrl::Parts parts = CMyToolTipCtrl::SplitText(one.text, one.style);
        EXPECT_EQ(parts.title, one.title);
        EXPECT_EQ(parts.body, one.body);
    }
}

TEST(Progress, IsCalledOffByButtonAndKey)
{
    CHost host;
    CRobot robot;
    CCancelProgressWnd progress(&host, "正在计算");
    progress.SetRange(0, 200, 1);
    // The format is worked through once: the %s that is put in stays as it is.
    progress.SetText("100%% of %s", "%s");
    EXPECT_EQ(progress.GetDlgItemText(11), "100% of %s");
    progress.SetPos(50);
    EXPECT_EQ(progress.GetWindowText(), "正在计算 [25%]");
    EXPECT_FALSE(progress.PumpMessages());
    robot.Click(*progress.GetDlgItem(10));
    EXPECT_TRUE(progress.PumpMessages());
    EXPECT_TRUE(progress.PumpMessages());

    CCancelProgressWnd other(&host, "正在计算");
    other.SetForegroundWindow();
    EXPECT_FALSE(other.PumpMessages(false));
    // The first Escape follows PumpMessages(false) and is lost, even though the next call passes
    // true. The second follows that call and counts.
    robot.Key(VK_ESCAPE);
    EXPECT_FALSE(other.PumpMessages(true));
    robot.Key(VK_ESCAPE);
    EXPECT_TRUE(other.PumpMessages(true));
}

TEST(Progress, EscapeInTheOwnerCallsItOff)
{
    CHost host;
    CRobot robot;
    CCancelProgressWnd progress(&host, "正在计算");
    host.SetFocus();
    robot.Rest();
    // The key goes to the owner and not to the progress window, so PumpMessages has to notice it
    // on its way.
    host.PostMessage(WM_KEYDOWN, VK_ESCAPE);
    EXPECT_TRUE(progress.PumpMessages());
}

TEST(Progress, GivesTheMainWindowBackWhenCalledOff)
{
    CWinApp app;
    CHost host;
    app.m_pMainWnd = &host;
    CCancelProgressWnd progress(&host, "正在计算");
    progress.GoModal();
    EXPECT_FALSE(host.IsWindowEnabled());
    CRobot().Click(*progress.GetDlgItem(10));
    // The main window is free as soon as the button is clicked, before PumpMessages reports it. A
    // step that comes afterwards does not undo the cancelling.
    EXPECT_TRUE(host.IsWindowEnabled());
    progress.StepIt();
    EXPECT_TRUE(progress.PumpMessages());
}

TEST(Progress, TheBarEndsFullAndBeginsEmpty)
{
    CHost host;
    CColorProgressCtrl bar;
    bar.Create(WS_VISIBLE, { 0, 0, 200, 12 }, &host, 1);
    bar.SetRange32(5, 20);
    bar.SetStep(8);
    // From 5 by 8 to 13, then to 21, which is cut to 20 instead of starting over. The new range
    // below puts the position at its own minimum.
    bar.StepIt();
    bar.StepIt();
    EXPECT_EQ(bar.GetPos(), 20);
    bar.SetRange(2, 50);
    EXPECT_EQ(bar.GetPos(), 2);
}

TEST(InformationText, ItsMenuOffersTheSourcesOfTheLogin)
{
    const HostOptions before = g_HostOptions;
    g_HostOptions.sourceCount = 2;
    g_HostOptions.sourceNames[0] = "公司资料";
    // The second source was given no name here and gets the default one, with its number counted
    // from 1.
    EXPECT_EQ(GetF10SourceName(0) + GetF10SourceName(1), "公司资料基本资料2");

    CHost host;
    CRobot robot;
    CFontRichEdit text;
    text.Create(WS_CHILD | WS_VISIBLE, { 0, 0, 300, 200 }, &host, 1);
    text.SetMenuIndex(CFontRichEdit::SourcesMenu);
    robot.Rest();
    // The click does not return until the menu closes, so the keys are arranged first. Up marks
    // the last entry, which is the second source.
    robot.Later([&] {
        robot.Key(VK_UP);
        robot.Key(VK_RETURN);
    });
    robot.Click(text, { 20, 20 }, VK_RBUTTON);
    const std::vector<Told> commands = host.Take(WM_COMMAND);
    EXPECT_EQ(std::ranges::count(commands, WPARAM { CommandFirstTextSource + 1 }, &Told::wParam), 1);
    g_HostOptions = before;
}

TEST(TextButton, CheckedOnItsOwnGroundStaysReadable)
{
    constexpr COLORREF white = RGB(255, 255, 255), grey = RGB(128, 128, 128), red = RGB(255, 0, 0);
    CHost host;
    CColorTextButton tab;
    tab.Create("■■", WS_VISIBLE, { 10, 10, 90, 34 }, &host, 1);
    tab.SetBkColor(white);
    tab.SetTextColor(grey);
    tab.SetHoverTextColor(red);
    tab.SetChecked(true);
    CBitmap picture;
    CRobot().TakePicture(tab, &picture);
    CDC dc;
    dc.SelectObject(&picture);
    int written = 0;
    // Row 12 is the middle of the 24 pixels. A checked button fills its ground with the text
    // color, so its text takes the hover color; grey on grey could not be read.
    for (int x = 0; x < 80; ++x)
        written += dc.GetPixel(x, 12) == red;
    EXPECT_GT(written, 0);
    EXPECT_EQ(dc.GetPixel(40, 0), grey);
}

TEST(Notifier, KeepsTheSkinThatItWasGiven)
{
    constexpr int otherPicture = 715;
    CTaskbarNotifier notice;
    ASSERT_TRUE(notice.Create(nullptr) && notice.SetSkin(otherPicture));
    notice.Show("主站已切换", 30, 60, 30);
    EXPECT_EQ(notice.GetClientRect().Size(), CPaintHelper::GetBitmapSizeById(otherPicture));
}

TEST(Notifier, ComesStaysAndGoes)
{
    CHost host;
    CRobot robot;
    CTaskbarNotifier notice;
    ASSERT_TRUE(notice.Create(&host));
    notice.Show("主站已切换", 30, 60, 30);
    EXPECT_EQ(notice.GetStatus(), CTaskbarNotifier::Appearing);
    EXPECT_TRUE(robot.WaitUntil([&] { return notice.GetStatus() == CTaskbarNotifier::Waiting; }));
    CRect place;
    notice.GetWindowRect(&place);
    EXPECT_EQ(place.BottomRight(), GetWorkArea().BottomRight());
    EXPECT_TRUE(robot.WaitUntil([&] { return notice.GetStatus() == CTaskbarNotifier::Hidden; }));

    // The stay is so long that just the click can end it in time. The click hides the window at
    // once, without the way out.
    notice.Show("再来一次", 1, 600000, 1);
    ASSERT_TRUE(robot.WaitUntil([&] { return notice.GetStatus() == CTaskbarNotifier::Waiting; }));
    robot.Click(notice);
    EXPECT_EQ(notice.GetStatus(), CTaskbarNotifier::Hidden);
}

TEST(PieChart, TurnsWithTheMouse)
{
    CHost host;
    CRobot robot;
    CPieChartCtrl pie;
    pie.Create("PIE_CHART_CTRL", "", WS_CHILD | WS_VISIBLE, { 0, 0, 300, 200 }, &host, 1);
    constexpr COLORREF red = RGB(255, 0, 0), blue = RGB(0, 0, 255);
    pie.SetDiscColor(blue);
    pie.AddSlice(red, 0, 90, "");
    // Clockwise from the top, around the middle at 150, 100.
    const auto isRed = [&](CPoint at) {
        const COLORREF color = Picture(robot, pie).At(at.x, at.y);
        EXPECT_TRUE(color == red || color == blue);
        return color == red;
    };
    EXPECT_TRUE(isRed({ 160, 20 }) && isRed({ 230, 90 }) && !isRed({ 140, 20 }) && !isRed({ 230, 110 }));
    // One pixel sideways turns the pie by one degree, and the 20 pixels down do not count. Moving
    // 90 to the right brings the slice from 0..90 to 90..180; the next drag, 120 to the left,
    // brings it to -30..60, which holds the top but not the right.
    robot.Drag(pie, { 100, 100 }, { 190, 120 });
    EXPECT_TRUE(isRed({ 230, 110 }) && isRed({ 160, 180 }) && !isRed({ 140, 180 }));
    robot.Drag(pie, { 190, 100 }, { 70, 100 });
    EXPECT_TRUE(isRed({ 150, 20 }) && !isRed({ 230, 90 }));
    pie.SetSelected(0);
    pie.MoveWindow(0, 0, 5, 5); // no room for a pie
    robot.Rest();
    EXPECT_EQ(pie.AddSlice(0, 0, 0, "空"), 1);
}

TEST(MenuColors, FollowTheCommandOrTheWholeTitle)
{
    const struct { int id; const char* text; unsigned flags; bool isColored; } cases[] = {
        { CommandBrokerQueue, "经纪席位追踪", 0, true }, { CommandBrokerQueue, "经纪席位追踪", MF_GRAYED, false }, { 1, "开放式基金\tF5", 0, true },
        { 1, "开放式基金排行", 0, false }, { 0, "系统", 0, false },
    };
    // A known command is colored unless it is grayed. Otherwise the title must match in full up to
    // the tab, so the shortcut F5 does not matter, but a longer title that begins the same does.
    for (const auto& one : cases) {
        CMenu::Item item;
        item.id = one.id;
        item.text = one.text;
        item.flags = one.flags;
        EXPECT_EQ(GetMenuColor(item).has_value(), one.isColored) << one.text;
    }
}

TEST(TextInput, ReturnsTheLineUnlessCancelled)
{
    CHost host;
    CRobot robot;
    for (const int key : { VK_RETURN, VK_ESCAPE }) {
        CTextInputDlg ask(&host);
        ask.Title = "名称";
        ask.Prompt = "请输入:";
        ask.Text = "旧";
        robot.Later([&] {
            robot.Type("新名");
            robot.Key(key);
        });
        // The typed text replaces the old one instead of joining it, so the box must open with its
        // text selected. Escape leaves Text as it was.
        EXPECT_EQ(ask.DoModal(), key == VK_RETURN ? IDOK : IDCANCEL);
        EXPECT_EQ(ask.Text, key == VK_RETURN ? "新名" : "旧");
    }
}
