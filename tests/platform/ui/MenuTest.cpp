/*
 * Works popup menus and a menu bar with simulated keys and clicks and checks what reaches their
 * owner. TrackPopupMenu does not return until the menu has closed, so a test first queues its
 * input with robot.Later, to run while the menu is open, and then opens the menu. A chosen command
 * is posted and arrives in COwner::commands during a later robot.Rest, while TPM_RETURNCMD hands
 * it back as the result instead. An opening menu passes through the owner's fill, where tests
 * change it or count it.
 */
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"

#include <QtGui/QKeyEvent>
#include <QtWidgets/QApplication>
#include <QtWidgets/QWidget>
#include <gtest/gtest.h>

namespace
{

// Records the commands it gets, in order. Its update handler greys 12 and checks 13, so the menus
// of MakeMenu show both states without setting them.
class COwner : public CWnd
{
public:
    std::vector<int> commands;
    // Starts as a function that does nothing, because OnInitMenuPopup calls it unasked and an
    // empty std::function would throw.
    std::function<void(CMenu*)> fill = [](CMenu*) {};

    COwner() { Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(50, 50, 650, 450), nullptr, 0); }
    void OnAny(int id) { commands.push_back(id); }
    void OnUpdate(CCmdUI* ui)
    {
        ui->Enable(ui->m_nID != 12);
        ui->SetCheck(ui->m_nID == 13);
    }
    void OnInitMenuPopup(CMenu* menu, unsigned, bool) { fill(menu); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(COwner, CWnd)
    ON_COMMAND_RANGE(1, 99, OnAny)
    ON_UPDATE_COMMAND_UI_RANGE(11, 13, OnUpdate)
    ON_WM_INITMENUPOPUP()
END_MESSAGE_MAP()

class CBarOwner : public COwner
{
public:
    CMenuBar bar;
    CBarOwner()
    {
        bar.Create(this);
        CMenu titles;
        for (const char* title : { "系统(&S)", "分析(&A)" }) {
            CMenu menu;
            // The list of titles is still empty for the first one, whose entry gets 41; for the
            // second it holds one, and the entry gets 42.
            menu.AppendMenu(0, titles.GetMenuItemCount() ? 42 : 41, "第一项(&F)");
            titles.AppendMenu(0, std::move(menu), title);
        }
        bar.SetMenu(std::move(titles));
        SetFocus();
    }
    // Offers keys to the bar before they are dispatched; Alt with a letter opens a title this way.
    bool PreTranslateMessage(MSG* message) override { return bar.TranslateMenuKey(message); }
};

// Runs onPress on a left press, before the usual handling. Set onPress before a press can arrive,
// as an empty one throws.
class CPressed : public CWnd
{
public:
    std::function<void()> onPress;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_LBUTTONDOWN)
            onPress();
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// The places count the title and the separator too: 0 title, 1 is 11, 2 is 12, 3 separator, 4
// sub-menu with 21 and 22, 5 is 13. Tests rely on this order, for example with GetSubMenu(4).
CMenu MakeMenu()
{
    CMenu periods;
    periods.AppendMenu(0, 21, "日线(&D)");
    periods.AppendMenu(0, 22, "周线(&W)");
    CMenu menu;
    menu.AppendTitle("操作");
    menu.AppendMenu(0, 11, "打开(&O)\tCtrl+O");
    menu.AppendMenu(0, 12, "保存(&S)");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(0, std::move(periods), "周期(&P)");
    menu.AppendMenu(0, 13, "退出(&X)");
    return menu;
}

} // namespace

TEST(Menu, FindsAndChangesEntriesByIdAndPlace)
{
    CMenu menu = MakeMenu();
    EXPECT_EQ(menu.GetMenuItemCount(), 6);
    // A separator answers 0 and an entry with a sub-menu -1, so neither can be taken for a
    // command.
    EXPECT_EQ(menu.GetMenuItemID(3), 0);
    EXPECT_EQ(menu.GetMenuItemID(4), -1);
    EXPECT_EQ(menu.GetMenuString(22, MF_BYCOMMAND), "周线(&W)") << "also in sub-menus";
    // The new entry goes before the one named, even inside a sub-menu: the order becomes 21, 23,
    // 22.
    EXPECT_TRUE(menu.InsertMenu(22, MF_BYCOMMAND, 23, "月线"));
    EXPECT_EQ(menu.GetSubMenu(4)->GetMenuItemID(1), 23);
    EXPECT_TRUE(menu.CheckMenuRadioItem(21, 23, 22, MF_BYCOMMAND));
    EXPECT_TRUE(menu.GetMenuState(22, MF_BYCOMMAND) & MF_CHECKED);

    // The copy must have its own sub-menu, since the original loses that entry next and the copy
    // is still asked for 21.
    const CMenu copy = menu;
    EXPECT_TRUE(menu.RemoveMenu(4, MF_BYPOSITION));
    // All bits set is the answer for an entry that is not found, so a plain test for one flag
    // would succeed on it.
    EXPECT_EQ(menu.GetMenuState(21, MF_BYCOMMAND), ~0u);
    EXPECT_EQ(copy.GetMenuString(21, MF_BYCOMMAND), "日线(&D)");
}

TEST(Menu, IsWorkedByKeysAndPostsTheCommandAfterwards)
{
    struct Case
    {
        std::vector<int> keys;
        int command;
    };
    CRobot robot;
    // Down from nothing skips the title and reaches 11; up starts at the end with 13. Return on
    // the grey 12 neither chooses nor closes, hence the Escape after it. In the fifth case End and
    // Up reach the sub-menu, Right enters it at 21 and Down goes to 22. In the sixth Left goes
    // back to the parent entry, so Down reaches 13.
    for (const auto& [keys, command] : {
             Case { { VK_DOWN, VK_RETURN }, 11 },
             Case { { VK_UP, VK_RETURN }, 13 },
             Case { { VK_DOWN, VK_DOWN, VK_RETURN, VK_ESCAPE }, 0 }, // the second is grey
             Case { { 'P', 'W' }, 22 },                              // letters lead through sub-menus
             Case { { VK_END, VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN }, 22 },
             Case { { 'P', VK_LEFT, VK_DOWN, VK_RETURN }, 13 },
             Case { { VK_ESCAPE }, 0 },
         }) {
        COwner owner;
        CMenu menu = MakeMenu();
        // The binding is captured through an initialiser, as compilers differ on capturing
        // structured bindings directly.
        robot.Later([&, &keys = keys] {
            EXPECT_TRUE(CMenu::IsTracking());
            for (const int key : keys)
                robot.Key(key);
        });
        menu.TrackPopupMenu(0, 100, 100, &owner);
        EXPECT_TRUE(owner.commands.empty()) << "it comes when the caller is done";
        robot.Rest();
        EXPECT_EQ(owner.commands, command ? std::vector { command } : std::vector<int>()) << command;
        EXPECT_FALSE(CMenu::IsTracking());
    }
}

TEST(Menu, OwnerFillsItBeforeItShows)
{
    CRobot robot;
    COwner owner;
    CMenu menu = MakeMenu();
    // Called for the outer menu as well, so the pointer is compared to add the entry to the
    // sub-menu alone. T can then find 31, which was not there when tracking began.
    owner.fill = [&](CMenu* opened) {
        if (opened == menu.GetSubMenu(4))
            opened->InsertMenu(0, MF_BYPOSITION, 31, "分时(&T)");
    };
    robot.Later([&] {
        robot.Key('P');
        robot.Key('T');
    });
    EXPECT_EQ(menu.TrackPopupMenu(TPM_RETURNCMD, 100, 100, &owner), 31);
    // What the update handler set stays in the menu object after it has closed.
    EXPECT_TRUE(menu.GetMenuState(12, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_TRUE(menu.GetMenuState(13, MF_BYCOMMAND) & MF_CHECKED);
    robot.Rest();
    EXPECT_TRUE(owner.commands.empty());
}

TEST(Menu, EndsWhenItsOwnerGoes)
{
    CRobot robot;
    COwner owner;
    CMenu menu = MakeMenu();
    robot.Later([&] { owner.DestroyWindow(); });
    EXPECT_EQ(menu.TrackPopupMenu(0, 100, 100, &owner), 0);
}

// Its window lives on until the command has run.
TEST(Menu, InputThatComesLateForAClosedOneDoesNothing)
{
    CRobot robot;
    COwner owner;
    QWidget* closed = nullptr;
    robot.Later([&] {
        // Taken before the key closes the menu; afterwards it is no longer the active popup.
        closed = QApplication::activePopupWidget();
        robot.Key('O');
    });
    MakeMenu().TrackPopupMenu(0, 100, 100, &owner);
    ASSERT_TRUE(closed);
    QKeyEvent late(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier);
    // Must come before Rest, while the widget still exists. A Down that was obeyed could change
    // the choice, but 11 has to arrive, and once.
    QApplication::sendEvent(closed, &late);
    robot.Rest();
    EXPECT_EQ(owner.commands, std::vector { 11 });
}

TEST(Menu, StaysOpenWhenAWindowComesUpByItself)
{
    CRobot robot;
    COwner owner;
    CWnd alarms;
    alarms.Create("Alarms", "预警", WS_POPUP | WS_CAPTION | WS_SYSMENU, CRect(300, 300, 500, 400), &owner, 0);
    CMenu menu = MakeMenu();
    robot.Later([&] {
        // Shown without activation, as an alarm would be; the keys that follow must still go to
        // the menu.
        alarms.ShowWindow(SW_SHOWNOACTIVATE);
        EXPECT_TRUE(alarms.IsWindowVisible());
        EXPECT_TRUE(CMenu::IsTracking());
        robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(menu.TrackPopupMenu(TPM_RETURNCMD, 100, 100, &owner), 11);
}

TEST(Menu, AClickBesideItAlsoDoesWhatItIsMadeForButNoDragDoes)
{
    CRobot robot;
    for (const bool isDrag : { false, true }) {
        CBarOwner owner;
        CMenu menu = MakeMenu();
        int opened = 0;
        owner.fill = [&](CMenu* shown) {
            // The tracked menu itself also comes through here and is not counted. Another one can
            // only be that of the bar, and it is ended by a queued call because opening it blocks
            // as well.
            opened += shown != &menu;
            if (shown != &menu)
                robot.Later([] { CMenu::EndTracking(); });
        };
        robot.Later([&] {
            // Without a drag the press is on the first title, which closes the menu and opens that
            // title's own. With one it is in the owner's area and just the release is over the
            // title, so nothing opens.
            isDrag ? robot.Press(owner, { 200, 200 }) : robot.Press(owner.bar, { 20, 10 });
            robot.Release(owner.bar, { 20, 10 });
        });
        EXPECT_EQ(menu.TrackPopupMenu(0, 300, 300, &owner), 0);
        robot.Rest();
        EXPECT_EQ(opened, !isDrag);
    }
}

TEST(Menu, AClickBesideItIsNotForTheWindowThatComesUpThereThen)
{
    CRobot robot;
    COwner owner;
    CPressed notice;
    notice.onPress = [] { ADD_FAILURE(); };
    // Covers the same rectangle as the owner, so a click delivered late by screen position would
    // land on it.
    notice.Create("Notice", {}, WS_POPUP, CRect(50, 50, 650, 450), &owner, 0);
    robot.Later([&] { robot.Click(owner); });
    MakeMenu().TrackPopupMenu(0, 0, 0, &owner);
    notice.ShowWindow(SW_SHOWNOACTIVATE);
    robot.Rest();
}

TEST(Menu, TheClickThatClosesItPressesNoButton)
{
    CRobot robot;
    COwner owner;
    CButton withdraw;
    withdraw.Create("撤单", WS_CHILD | WS_VISIBLE, CRect(0, 0, 80, 24), &owner, 5);
    // The first click is used up by closing the menu. The same click repeated afterwards gives 5,
    // which proves that the button does work.
    robot.Later([&] { robot.Click(withdraw); });
    MakeMenu().TrackPopupMenu(0, 300, 300, &owner);
    robot.Rest();
    EXPECT_TRUE(owner.commands.empty());
    robot.Click(withdraw);
    robot.Rest();
    EXPECT_EQ(owner.commands, std::vector { 5 });
}

TEST(Menu, StaysClosedWhenTheButtonThatOpenedItIsClickedAgain)
{
    CRobot robot;
    COwner owner;
    CPressed tab;
    // The press handler stays inside TrackPopupMenu until the menu ends, so the second click comes
    // while the first is still being handled.
    tab.onPress = [&] { MakeMenu().TrackPopupMenu(0, 300, 300, &owner); };
    tab.Create("Tab", {}, WS_CHILD | WS_VISIBLE, CRect(0, 0, 60, 20), &owner, 1);
    int opened = 0;
    const auto clickAgain = [&] {
        opened += CMenu::IsTracking();
        // The first opening clicks the tab again. Should that reopen the menu, opened becomes 2
        // and the menu is ended, so the test fails instead of going round for ever.
        opened == 1 && CMenu::IsTracking() ? robot.Click(tab) : CMenu::EndTracking();
    };
    owner.fill = [&](CMenu*) { robot.Later(clickAgain); };
    robot.Click(tab);
    robot.Rest();
    EXPECT_EQ(opened, 1);
}

TEST(Menu, StaysOnTheScreenWithHundredsOfLongNames)
{
    CRobot robot;
    COwner owner;
    CMenu menu;
    for (int i = 1; i <= 400; ++i)
        menu.AppendMenu(0, i, "名称很长很长很长很长很长的自定义板块" + std::to_string(i));
    robot.Later([&] {
        CBitmap shown;
        robot.TakeScreen(&shown);
        EXPECT_LE(shown.GetSize().cx, GetWorkArea().Width());
        robot.Key(VK_ESCAPE);
    });
    menu.TrackPopupMenu(0, 0, 0, &owner);
}

TEST(Menu, EndsAtTheScreensEndWhereNeitherSideHasRoom)
{
    const CRect screen = GetWorkArea();
    const int middle = screen.CenterPoint().y;
    CMenu tall;
    // A work area 1050 high gives 30 entries. At two thirds of the height the menu fits neither
    // above nor below the middle, where both openings start.
    for (int i = 1; i <= screen.Height() / 35; ++i) // two thirds of it
        tall.AppendMenu(0, i, "板块" + std::to_string(i));
    CRobot robot;
    CBarOwner owner;
    owner.MoveWindow({ 0, middle, 300, screen.bottom });
    owner.bar.GetMenu().AppendMenu(0, tall, "板块");
    CBitmap below, hanging;
    // Queues the picture and the Escape, so it has to be called before the opening that it looks
    // at, which blocks.
    const auto take = [&](CBitmap& shown) {
        robot.Later([&] {
            robot.TakeScreen(&shown);
            robot.Key(VK_ESCAPE);
        });
    };
    take(below);
    tall.TrackPopupMenu(0, 50, middle, &owner);
    take(hanging);
    // The constructor's titles have places 0 and 1, so the tall menu is 2.
    owner.bar.OpenMenu(2);
    EXPECT_LT(below.GetSize().cy, screen.Height() * 3 / 4) << "the menu jumped to the top";
    EXPECT_EQ(hanging.GetSize().cy, below.GetSize().cy) << "it hangs out of the screen";
}

TEST(MenuBar, OpensByAltAndLetterAndWalksOn)
{
    CRobot robot;
    CBarOwner owner;
    robot.Later([&] {
        EXPECT_TRUE(owner.bar.IsOpen());
        robot.Key(VK_RIGHT); // to the next title
        // Queued once more so that the next title's menu can open before Return arrives; its entry
        // is 42.
        robot.Later([&] { robot.Key(VK_RETURN); });
    });
    robot.KeyDown('S', CRobot::Alt);
    robot.Rest();
    EXPECT_EQ(owner.commands, std::vector { 42 });
    EXPECT_FALSE(owner.bar.IsOpen());
}

TEST(MenuBar, OpensByTheClickThatEndsADialog)
{
    // Ends its loop as soon as it is told that the user goes on elsewhere, and answers 1. Other
    // messages keep their usual handling.
    class CBriefDialog : public CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            if (message != WM_USERGOESON)
                return CWnd::WindowProc(message, wParam, lParam);
            EndModalLoop(IDCANCEL);
            return 1;
        }
    };
    constexpr CPoint firstTitle(20, 10);
    CRobot robot;
    CBarOwner owner;
    CBriefDialog dialog;
    dialog.Create("Dialog", {}, WS_POPUP | WS_VISIBLE, CRect(300, 300, 500, 400), &owner, 0);
    bool isOpen = false;
    owner.fill = [&](CMenu*) {
        isOpen = true;
        robot.Later([] { CMenu::EndTracking(); });
    };
    // The press alone has to end the dialog and open the title; the release follows after all
    // checks.
    robot.Later([&] { robot.Press(owner.bar, firstTitle); });
    dialog.RunModalLoop();
    dialog.DestroyWindow();
    robot.Rest();
    EXPECT_TRUE(isOpen);
    robot.Release(owner.bar, firstTitle);
}
