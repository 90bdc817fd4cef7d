#include "platform/ui/KeyGuard.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Templates.h"

#include "platform/base/Files.h"
#include "tests/FullDisk.h"

#include <QtGui/QInputMethodEvent>
#include <QtGui/QKeyEvent>
#include <QtWidgets/QApplication>
#include <gtest/gtest.h>

#include <optional>
#include <thread>

namespace
{

// Templates of the tests alone.
const templates::Source g_source("DialogTest.rc", reinterpret_cast<const char*>(u8R"rc(
90001 DIALOG 0, 0, 200, 130
CAPTION "参数设定"
BEGIN
    LTEXT       "名称(&N):", -1, 8, 10, 40, 9
    EDITTEXT    101, 52, 8, 60, 14, ES_AUTOHSCROLL
    LTEXT       "天数(&D):", -1, 8, 28, 40, 9
    EDITTEXT    102, 52, 26, 60, 14
    AUTORADIOBUTTON "日线", 103, 8, 46, 40, 10, WS_GROUP
    AUTORADIOBUTTON "周线", 104, 52, 46, 40, 10
    AUTORADIOBUTTON "月线", 105, 96, 46, 40, 10
    AUTOCHECKBOX "除权(&Q)", 106, 8, 62, 60, 10, WS_GROUP
    COMBOBOX    107, 8, 78, 60, 80, CBS_DROPDOWNLIST
    DEFPUSHBUTTON "确定", IDOK, 90, 108, 48, 15
    PUSHBUTTON  "取消", IDCANCEL, 144, 108, 48, 15
END

90002 DIALOG 0, 0, 100, 60
CAPTION "第一页"
BEGIN
    EDITTEXT    101, 8, 8, 60, 14
END

90003 DIALOG 0, 0, 140, 40
CAPTION "第二页"
BEGIN
    EDITTEXT    101, 8, 8, 60, 14
END

90004 MENU
BEGIN
    POPUP "自选股(&Z)"
    BEGIN
        MENUITEM "加入自选股(&A)\tAlt+Z", 41, CHECKED
        MENUITEM SEPARATOR
        MENUITEM "删除", 42, GRAYED MENUBREAK
    END
END

90005 DIALOG 0, 0, 120, 60
CAPTION "未知控件"
BEGIN
    CONTROL     "", 101, "NoSuchClass", WS_TABSTOP, 8, 8, 100, 14
END

90006 DIALOG 0, 0, 120, 60
CAPTION "坏布局"
BEGIN
    GROUPBOX    "框", -1, 4, 2, 80, 34
    EDITTEXT    101, 10, 14, 60, 14
    PUSHBUTTON  "压住它", 102, 60, 16, 40, 14
    PUSHBUTTON  "这个按钮的文字太长了", 103, 4, 40, 40, 14
    LTEXT       "在外面", -1, 100, 44, 40, 9
    LTEXT       "看不见的不算", -1, 4, 40, 40, 9, NOT WS_VISIBLE
END

90007 DIALOG 0, 0, 120, 60
CAPTION "从板块中删除"
BEGIN
    LISTBOX     101, 8, 8, 60, 40, WS_TABSTOP
    DEFPUSHBUTTON "删除", IDOK, 72, 8, 40, 15
END
)rc"));

class CSettings : public CDialog
{
public:
    explicit CSettings(CWnd* parent = nullptr) : CDialog(90001, parent) {}
    std::string name = "均线";
    int days = 5;
    int period = 1;
    bool isAdjusted = true;
    int place = 1;
    CComboBox places;
    std::function<void()> onInit = [] {};

    void DoDataExchange(CDataExchange* exchange) override
    {
        DDX_Control(exchange, 107, places);
        if (places.GetCount() == 0)
            for (const char* text : { "上", "中", "下" })
                places.AddString(text);
        DDX_Text(exchange, 101, name);
        DDV_MaxChars(exchange, name, 8);
        DDX_Text(exchange, 102, days);
        DDV_MinMaxInt(exchange, days, 1, 250);
        DDX_Radio(exchange, 103, period);
        DDX_Check(exchange, 106, isAdjusted);
        DDX_CBIndex(exchange, 107, place);
    }
    bool OnInitDialog() override
    {
        CDialog::OnInitDialog();
        onInit();
        return true;
    }
};

} // namespace

TEST(Templates, SayWhereTheyAreWrongAndKeepTheRest)
{
    const templates::Contents contents = templates::Parse("Bad.rc", reinterpret_cast<const char*>(u8R"rc(
// a comment with "quotes"
1 DIALOG 0, 0, 100, 50
STYLE WS_POPUP | WS_NONSENSE
CAPTION "一"
BEGIN
END
2 DIALOG 0, 0, 100, 50
CAPTION "二 ""引"" 号"
BEGIN
    LTEXT "标签", -1, 1, 2, 3
    SPINNER "x", 5, 1, 2, 3, 4
    PUSHBUTTON "好", IDOK, 1, 2, 30, 14, NOT WS_TABSTOP
END
3 MENU
BEGIN
    MENUITEM "开", 7, SHINY
END
4 DIALOG 0, 0, 10, 10
BEGIN
    LTEXT "没有结尾", -1, 0, 0, 9, 9
)rc"));
    ASSERT_EQ(contents.dialogs.size(), 1u);
    const DialogTemplate& dialog = contents.dialogs[0];
    EXPECT_EQ(dialog.caption, "二 \"引\" 号");
    ASSERT_EQ(dialog.controls.size(), 1u);
    EXPECT_EQ(dialog.controls[0].text, "好");
    EXPECT_FALSE(dialog.controls[0].style & WS_TABSTOP);
    std::string all;
    for (const std::string& problem : contents.problems)
        all += problem + "\n";
    EXPECT_EQ(contents.problems.size(), 5u) << all;
    for (const char* part : { "Bad.rc(3): unknown name \"WS_NONSENSE\"", "Bad.rc(11): ", "Bad.rc(12): unknown control \"SPINNER\"",
             "unknown mark \"SHINY\"", "dialog 4 has no END" })
        EXPECT_NE(all.find(part), std::string::npos) << part << "\n" << all;
}

TEST(Templates, TellWhatIsWrongWithADialog)
{
    std::string all;
    for (const std::string& problem : templates::Problems())
        all += problem;
    EXPECT_NE(all.find("unknown control class \"NoSuchClass\" in dialog 90005"), std::string::npos) << all;
    CDialog dialog;
    ASSERT_TRUE(dialog.Create(90005)) << "the rest of it can be used";
    EXPECT_EQ(dialog.GetDlgItemText(101), "未知控件: NoSuchClass");

    EXPECT_TRUE(templates::LayoutFaults(90001).empty());
    const std::vector<std::string> faults = templates::LayoutFaults(90006);
    all.clear();
    for (const std::string& fault : faults)
        all += fault + "\n";
    EXPECT_EQ(faults.size(), 4u) << text::ToUtf8(all);
    for (const char* part : { "Edit 101 overlaps Button 102", "Button -1 \"框\" overlaps Button 102",
             "Button 103 \"这个按钮的文字太长了\" cuts its text", "Static -1 \"在外面\" leaves the dialog" })
        EXPECT_NE(all.find(part), std::string::npos) << text::ToUtf8(part);
}

TEST(Templates, MakeMenus)
{
    CMenu menu;
    EXPECT_FALSE(menu.LoadMenu(12345));
    ASSERT_TRUE(menu.LoadMenu(90004));
    CMenu* favourites = menu.GetSubMenu(0);
    ASSERT_TRUE(favourites);
    EXPECT_EQ(favourites->GetMenuString(0, MF_BYPOSITION), "加入自选股(&A)\tAlt+Z");
    EXPECT_TRUE(favourites->GetMenuState(41, MF_BYCOMMAND) & MF_CHECKED);
    EXPECT_EQ(favourites->GetMenuState(42, MF_BYCOMMAND), unsigned(MF_GRAYED | MF_MENUBREAK));
}

TEST(Dialog, ExchangesValuesBothWays)
{
    CRobot robot;
    CSettings dialog;
    dialog.onInit = [&] {
        EXPECT_EQ(dialog.GetDlgItemText(101), "均线");
        EXPECT_EQ(dialog.IsDlgButtonChecked(104), 1);
        EXPECT_EQ(dialog.places.GetWindowText(), "中");
        robot.Later([&] {
            robot.Type("成本1"); // the first field has the focus, and all of it is chosen
            robot.Key(VK_TAB);
            robot.Type("20");
            robot.Key(VK_TAB); // to the radio button that is on
            robot.Key(VK_RIGHT);
            robot.Key(VK_TAB);
            robot.Key(VK_SPACE);
            robot.Key(VK_TAB);
            robot.Key(VK_DOWN);
            robot.Key(VK_RETURN);
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.name, "成本1");
    EXPECT_EQ(dialog.days, 20);
    EXPECT_EQ(dialog.period, 2);
    EXPECT_FALSE(dialog.isAdjusted);
    EXPECT_EQ(dialog.place, 2);
    EXPECT_EQ(dialog.places.m_hWnd, 0u);
}

TEST(Dialog, StaysOpenUntilItsValuesAreRight)
{
    for (const char* days : { "0", "251", "abc", "", "99999999999" }) {
        CRobot robot;
        CSettings dialog;
        int notices = 0;
        dialog.onInit = [&] {
            dialog.SetDlgItemText(102, days);
            robot.Later([&] {
                robot.Later([&] { // inside the message box
                    EXPECT_NE(CWnd::GetActiveWindow(), &dialog);
                    ++notices;
                    robot.Key(VK_RETURN);
                    robot.Later([&] {
                        EXPECT_EQ(CWnd::GetFocus(), dialog.GetDlgItem(102)) << days;
                        robot.Key(VK_ESCAPE);
                    });
                });
                robot.Key(VK_RETURN);
            });
        };
        EXPECT_EQ(dialog.DoModal(), IDCANCEL);
        EXPECT_EQ(notices, 1);
    }
}

TEST(Dialog, MnemonicsLeadToFieldsAndPressButtons)
{
    CRobot robot;
    CSettings dialog;
    dialog.onInit = [&] {
        robot.Later([&] {
            robot.Key('D', CRobot::Alt);
            EXPECT_EQ(CWnd::GetFocus(), dialog.GetDlgItem(102));
            robot.Key('Q', CRobot::Alt);
            EXPECT_EQ(dialog.IsDlgButtonChecked(106), 0);
            robot.Key(VK_TAB, CRobot::Shift);
            EXPECT_EQ(CWnd::GetFocus(), dialog.GetDlgItem(104));
            dialog.PostMessage(WM_CLOSE);
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
}

TEST(Dialog, CannotOpenWithoutTemplateAndOpensAgain)
{
    EXPECT_EQ(CDialog(4711).DoModal(), -1);
    EXPECT_FALSE(CDialog().Create(4711));
    CSettings dialog;
    for (int round = 0; round < 2; ++round) {
        dialog.onInit = [&] { dialog.EndDialog(40 + round); }; // before it shows
        EXPECT_EQ(dialog.DoModal(), 40 + round);
    }
}

TEST(Dialog, BlocksItsOwnerAndGivesTheFocusBack)
{
    CRobot robot;
    CWnd owner;
    owner.Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    CEdit edit;
    edit.Create(WS_VISIBLE, CRect(10, 10, 100, 30), &owner, 1);
    edit.SetFocus();
    CSettings dialog(&owner);
    dialog.onInit = [&] {
        robot.Later([&] {
            EXPECT_FALSE(owner.IsWindowEnabled());
            robot.Key(VK_ESCAPE);
        });
    };
    dialog.DoModal();
    EXPECT_TRUE(owner.IsWindowEnabled());
    EXPECT_EQ(CWnd::GetFocus(), &edit);
}

TEST(Dialog, ANoticeOfTheMainWindowGivesTheKeyboardBackToTheQuestionInFront)
{
    CRobot robot;
    CWnd main, tool;
    main.Create("Main", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    tool.Create("Tool", {}, WS_POPUP | WS_VISIBLE, CRect(50, 50, 300, 200), &main, 0);
    CSettings question(&tool);
    question.onInit = [&] {
        robot.Later([&] {
            robot.Later([&] { robot.Key(VK_ESCAPE); });
            main.MessageBox("行情连接已断开!", "行情", MB_OK);
            EXPECT_EQ(CWnd::GetActiveWindow(), &question);
            question.EndDialog(IDCANCEL);
        });
    };
    question.DoModal();
    EXPECT_EQ(CWnd::GetActiveWindow(), &tool);
}

// A click on the title of the form behind makes that one active. Its button would send the order once more, its field take the text.
TEST(Dialog, WhatIsTypedIsForItAlsoWhenTheFormBehindIsActive)
{
    CRobot robot;
    CSettings form;
    form.onInit = [&] {
        robot.Later([&] {
            form.GetDlgItem(101)->SetFocus();
            CSettings other(&form);
            other.onInit = [&] {
                robot.Later([&] {
                    form.SetActiveWindow();
                    robot.Type("五");
                    EXPECT_EQ(form.GetDlgItemText(101), "均线");
                    EXPECT_NE(other.GetDlgItemText(101), "均线");
                    robot.Key(VK_ESCAPE);
                });
            };
            EXPECT_EQ(other.DoModal(), IDCANCEL);

            form.GetDlgItem(IDCANCEL)->SetFocus();
            CSettings question(&form);
            question.onInit = [&] {
                robot.Later([&] {
                    form.SetActiveWindow();
                    robot.Key(VK_RETURN);
                    robot.Key(VK_ESCAPE); // ends what is still open
                });
            };
            EXPECT_EQ(question.DoModal(), IDOK);
        });
    };
    form.DoModal();
}

// The first key opens a dialog, as a typed code does, perhaps by a message, and the rest belongs to that.
TEST(Dialog, KeysTypedWhileOneComesByItselfAreForThePageBehind)
{
    static constexpr std::uint32_t openMessage = 5000;
    struct CPage : CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_CHAR && opensByMessage)
                return PostMessage(openMessage, wParam);
            if (message != WM_CHAR && message != openMessage)
                return CWnd::WindowProc(message, wParam, lParam);
            CSettings dialog(this);
            dialog.onInit = [&dialog] { dialog.GetDlgItem(101)->SetFocus(); };
            if (dialog.DoModal() == IDOK)
                typed += static_cast<char>(wParam) + dialog.name;
            return 0;
        }
        std::string typed;
        bool opensByMessage = false;
    };
    for (const bool opensByMessage : { false, true }) {
        CRobot robot;
        CPage page;
        page.opensByMessage = opensByMessage;
        page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
        page.SetFocus();
        {
            CSettings busy(&page);
            std::optional<CKeysForLater> later;
            busy.onInit = [&] {
                later.emplace(busy.m_hWnd);
                robot.Later([&] {
                    robot.Type("60浦发\n"); // some of it with an input method
                    EXPECT_TRUE(IsWindow(busy.m_hWnd)) << "Return was not for its button";
                    robot.Key(VK_ESCAPE);
                });
            };
            EXPECT_EQ(busy.DoModal(), IDCANCEL);
        }
        robot.Type("12\n"); // comes after what still waits
        EXPECT_TRUE(robot.WaitUntil([&] { return page.typed.size() >= 8; }));
        EXPECT_EQ(page.typed, "60浦发12");

        // An input method hands over the letters together.
        page.typed.clear();
        QInputMethodEvent commit;
        commit.setCommitString(QStringLiteral(u"ypyh"));
        QCoreApplication::sendEvent(QApplication::focusWidget(), &commit);
        robot.Type("\n");
        EXPECT_TRUE(robot.WaitUntil([&] { return !page.typed.empty(); }));
        EXPECT_EQ(page.typed, "ypyh");
    }
}

namespace
{

// Opens another window as a list opens its text, and notes what is typed.
struct CReader : CWnd
{
    struct CText : CWnd
    {
        bool PreTranslateMessage(MSG* message) override
        {
            if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
                return CWnd::PreTranslateMessage(message);
            PostMessage(WM_CLOSE);
            return true;
        }
    };
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_LBUTTONDOWN && ++presses)
            Open();
        if (message == WM_CHAR)
            typed += static_cast<char>(wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    void Open()
    {
        if (!text.m_hWnd)
            text.Create("Text", {}, WS_POPUP | WS_CAPTION, CRect(50, 50, 300, 200), this, 0);
        text.ShowWindow(SW_SHOW);
    }
    CText text;
    std::string typed;
    int presses = 0;
};

} // namespace

TEST(Dialog, KeysTypedWhileAWindowClosesAreForTheNextOne)
{
    CRobot robot;
    CReader page;
    page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    page.SetFocus();
    CWinApp app;
    app.m_pMainWnd = &page;

    CSettings dialog(&page);
    dialog.onInit = [&] { robot.Later([&] { robot.Type("\n60"); }); };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_TRUE(robot.WaitUntil([&] { return page.typed == "60"; })) << page.typed;

    page.typed.clear();
    page.Open(); // stays beside it and holds nobody
    dialog.onInit = [&] {
        robot.Later([&] {
            robot.Type("\n");
            page.SetActiveWindow(); // the desktop is faster than the dialog's loop, which still holds the page
            robot.Type("60");
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_TRUE(robot.WaitUntil([&] { return page.typed == "60"; })) << page.typed;

    page.typed.clear();
    page.Open();
    robot.Key(VK_ESCAPE);
    robot.Type("60");
    EXPECT_TRUE(robot.WaitUntil([&] { return page.typed == "60"; })) << page.typed;
    EXPECT_FALSE(page.text.m_hWnd);
}

// The loop of the form returns only after that of the sheet, which another window has opened meanwhile.
TEST(Dialog, TakesNothingMoreOnceItHasEnded)
{
    struct COrder : CSettings
    {
        using CSettings::CSettings;
        void OnOK() override
        {
            ++sent;
            CSettings::OnOK();
        }
        int sent = 0;
    };
    CRobot robot;
    CWnd main, list;
    main.Create("Main", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    list.Create("List", {}, WS_POPUP | WS_VISIBLE, CRect(50, 50, 300, 200), &main, 0);
    COrder form(&main);
    CSettings sheet(&list);
    sheet.onInit = [&] {
        robot.Later([&] {
            robot.DoubleClick(*form.GetDlgItem(IDOK), { 5, 5 });
            EXPECT_EQ(form.sent, 1);
            EXPECT_FALSE(form.IsWindowVisible());
            robot.Rest();
            EXPECT_TRUE(sheet.IsWindowVisible());
            sheet.EndDialog(IDCANCEL);
        });
    };
    form.onInit = [&] { robot.Later([&] { EXPECT_EQ(sheet.DoModal(), IDCANCEL); }); };
    EXPECT_EQ(form.DoModal(), IDOK);
    EXPECT_EQ(form.sent, 1);
    EXPECT_TRUE(main.IsWindowEnabled());
}

TEST(Dialog, AHeldReturnAnswersNoFurtherQuestion)
{
    CRobot robot;
    CReader page;
    page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    page.SetFocus();

    CSettings order(&page), question(&page);
    order.onInit = [&] {
        robot.Later([&] {
            robot.KeyDown(VK_RETURN);
            robot.KeyDown(VK_RETURN); // while the first closes the dialog
        });
    };
    question.onInit = [&] {
        robot.Later([&] {
            robot.KeyDown(VK_RETURN);
            robot.KeyUp(VK_RETURN);
            robot.Later([&] { robot.Key(VK_ESCAPE); });
        });
    };
    EXPECT_EQ(order.DoModal(), IDOK);
    EXPECT_EQ(question.DoModal(), IDCANCEL);
}

// The desktop tells of it as of releases and presses in the same moment.
TEST(Dialog, AHeldReturnThatHasWaitedAnswersNoQuestionEither)
{
    const auto tell = [](QEvent::Type type, quint64 at) {
        QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier, QStringLiteral(u"\r"));
        event.setTimestamp(at);
        SendAsInput(QApplication::focusWidget(), &event);
    };
    CRobot robot;
    CReader page;
    page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    page.SetFocus();
    tell(QEvent::KeyPress, 1000);

    CSettings busy(&page), question(&page);
    std::optional<CKeysForLater> later;
    busy.onInit = [&] {
        later.emplace(busy.m_hWnd, CKeysForLater::Closes);
        robot.Later([&] {
            for (const quint64 at : { 1500, 1530 }) {
                tell(QEvent::KeyRelease, at);
                tell(QEvent::KeyPress, at);
            }
            busy.EndDialog(IDCANCEL);
        });
    };
    question.onInit = [&] { robot.Later([&] { robot.Key(VK_ESCAPE); }); };
    EXPECT_EQ(busy.DoModal(), IDCANCEL);
    later.reset();
    EXPECT_EQ(question.DoModal(), IDCANCEL);
}

TEST(Dialog, ADoubleClickLeavesTheKeyboardToTheWindowThatItsFirstPressOpened)
{
    CRobot robot;
    CReader page;
    page.Create("Page", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    page.SetFocus();
    robot.DoubleClick(page, { 10, 10 });
    EXPECT_EQ(CWnd::GetActiveWindow(), &page.text);
    robot.Click(page, { 300, 300 }); // quick, but elsewhere
    EXPECT_EQ(page.presses, 2);
    page.text.DestroyWindow();
}

TEST(MessageBox, ThatComesByItselfIsNotAnsweredByWhatIsTypedForThePage)
{
    CRobot robot;
    CWnd owner;
    owner.Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    const auto sees = [&] { robot.WaitUntil([] { return false; }, 1100); }; // longer than anybody types ahead
    for (const int key : { VK_RETURN, VK_SPACE, VK_ESCAPE }) {
        bool isStillThere = false;
        robot.Later([&] {
            robot.Key(key);
            isStillThere = !owner.IsWindowEnabled();
            sees();
            robot.Key(key);
        });
        owner.MessageBox("行情连接已断开!", "行情", MB_OK | MB_SERVICE_NOTIFICATION);
        EXPECT_TRUE(isStillThere) << key;
    }
    constexpr std::uint32_t byItself = MB_SERVICE_NOTIFICATION, called = 0;
    // Who types a code hasn't looked, also if he has paused or called the question himself.
    for (const auto& [isLater, flags] : { std::pair(false, byItself), { true, byItself }, { false, called }, { true, called } }) {
        robot.Later([&] {
            if (isLater)
                sees();
            robot.Type("6y\n");
            sees();
            robot.Key(VK_ESCAPE);
        });
        EXPECT_EQ(owner.MessageBox("连接已断开, 是否重新连接?", "行情", MB_OKCANCEL | flags), IDCANCEL);
    }
    robot.Rest(); // the page has its keys
    const std::pair<std::function<void()>, int> answers[] = { { [&] { robot.Key('Y', CRobot::Alt); }, IDYES },
        { [&] { sees(), robot.Key(VK_ESCAPE); }, IDNO }, { [&] { sees(), robot.Type("y"); }, IDYES },
        { [&] { sees(), robot.Type("n"); }, IDNO }, { [&] { sees(), robot.Key(VK_RETURN); }, IDYES } };
    for (const auto& [press, answer] : answers) {
        robot.Later([&] {
            robot.Type("n\n");
            press();
        });
        EXPECT_EQ(owner.MessageBox("连接已断开, 是否重新连接?", "行情", MB_YESNO | MB_SERVICE_NOTIFICATION), answer);
        robot.Rest();
    }
    CEdit code;
    code.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 110, 30), &owner, 1);
    robot.Later([&] {
        robot.Type("60");
        sees();
        robot.Key(VK_ESCAPE); // no answer to what he has called
        robot.Type("60");
        robot.Key('Y', CRobot::Alt);
    });
    EXPECT_EQ(owner.MessageBox("公式已经改变,是否保存?", "行情", MB_YESNO), IDYES);
    code.SetFocus();
    robot.Type("600000"); // at once: he has answered
    EXPECT_EQ(code.GetWindowText(), "600000");
}

TEST(Dialog, ThatHasComeByItselfTakesAllThatIsTypedIntoItsFields)
{
    CRobot robot;
    CSettings dialog;
    CEdit password;
    dialog.onInit = [&] {
        password.Create(WS_CHILD | WS_VISIBLE | ES_PASSWORD, CRect(0, 0, 80, 20), &dialog, 1);
        ComesUnasked(dialog);
        robot.Later([&] {
            robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
            for (CWnd* field : { dialog.GetDlgItem(101), static_cast<CWnd*>(&password) }) {
                field->SetWindowText("");
                field->SetFocus();
                robot.Type("a1b2");
                EXPECT_EQ(field->GetWindowText(), "a1b2");
            }
            robot.Key(VK_RETURN);
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
}

TEST(MessageBox, ThatHasSwallowedAKeyIsAnsweredByWhoGoesOnWithIt)
{
    CRobot robot;
    CWnd owner;
    owner.Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    CEdit quantity;
    quantity.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 110, 30), &owner, 1);
    constexpr std::uint32_t byItself = MB_SERVICE_NOTIFICATION;
    const std::tuple<int, std::uint32_t, int> boxes[] = {
        { VK_RETURN, MB_OK | byItself, IDOK },
        { VK_ESCAPE, MB_OK | byItself, IDOK },
        { VK_RETURN, MB_OKCANCEL | byItself, IDOK },
        { VK_ESCAPE, MB_YESNO | byItself, IDNO },
    };
    for (const auto& [key, flags, answer] : boxes) {
        robot.Later([&, pressed = key] {
            const HWND box = CWnd::GetActiveWindow()->m_hWnd;
            const auto isOpen = [box] { return CWnd::FromHandle(box)->IsWindowVisible(); };
            robot.Type("600");
            for (int held = 0; held < 3; ++held)
                robot.KeyDown(pressed);
            robot.KeyUp(pressed);
            EXPECT_TRUE(isOpen());
            robot.Key(pressed); // out of habit
            EXPECT_TRUE(isOpen());
            if (!robot.WaitUntil([&] { return robot.Key(pressed), !isOpen(); }))
                PostMessage(box, WM_CLOSE);
            robot.Key(pressed); // once too often
        });
        EXPECT_EQ(owner.MessageBox("行情连接已断开!", "行情", flags), answer);
        quantity.SetWindowText("");
        quantity.SetFocus();
        robot.Type("7");
        robot.Rest();
        EXPECT_EQ(quantity.GetWindowText(), "7");
        robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
    }
}

TEST(MessageBox, ThatComesByItselfLeavesTheDialogBehindItUnconfirmed)
{
    CRobot robot;
    CSettings dialog;
    bool isClicked = false;
    const auto pauses = [&] { robot.WaitUntil([] { return false; }, 1100); }; // longer than anybody types ahead
    const auto typesBehindNotice = [&](const char* typed) {
        robot.Later([&, typed] {
            robot.Type(typed);
            pauses();
            robot.Key(VK_ESCAPE);
        });
        dialog.MessageBox("行情连接已断开!", "行情", MB_OK | MB_SERVICE_NOTIFICATION);
        robot.WaitUntil([] { return false; }, 100); // its keys are typed anew
    };
    dialog.onInit = [&] {
        robot.Later([&] {
            for (const int focus : { 101, int { IDOK } }) {
                dialog.GetDlgItem(focus)->SetFocus();
                typesBehindNotice("60 \n");
                robot.Later([&] {
                    pauses();
                    robot.Key(VK_RETURN);
                });
                if (isClicked)
                    ComesUnasked(dialog);
                dialog.MessageBox("行情连接已断开!", "行情", MB_OK | MB_SERVICE_NOTIFICATION);
                robot.Key(VK_RETURN); // pressed twice to close it
                EXPECT_TRUE(dialog.IsWindowVisible()) << focus;
            }
            if (isClicked)
                return robot.Click(*dialog.GetDlgItem(IDOK));
            pauses();
            robot.Key(VK_RETURN);
        });
    };
    for (const bool each : { false, true }) {
        isClicked = each;
        EXPECT_EQ(dialog.DoModal(), IDOK) << each;
    }
}

TEST(MessageBox, ThatTellsOfSuccessTakesNoKeysAndGoesWithAClick)
{
    CRobot robot;
    CWnd owner;
    owner.Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    CEdit quantity;
    quantity.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 110, 30), &owner, 1);
    quantity.SetFocus();
    EXPECT_EQ(owner.MessageBox("已全部成交", "模拟交易", MB_ICONINFORMATION | MB_PASSING), IDOK);
    CWnd* notice = CWnd::WindowFromPoint({ 300, 200 });
    ASSERT_TRUE(notice);
    const HWND shown = notice->GetTopLevelParent()->m_hWnd;
    EXPECT_NE(shown, owner.m_hWnd);
    robot.Type("600");
    EXPECT_EQ(quantity.GetWindowText(), "600");
    robot.Click(*notice);
    EXPECT_FALSE(IsWindow(shown));
}

TEST(MessageBox, ThatPassesStaysAboveADialogWithNothingBehindIt)
{
    CRobot robot;
    CSettings login;
    const CWnd* below = nullptr;
    login.onInit = [&] {
        robot.Later([&] {
            login.MessageBox("不能打开", "登录", MB_ICONWARNING | MB_PASSING);
            CRect room;
            login.GetWindowRect(&room);
            if (const CWnd* notice = CWnd::WindowFromPoint(room.CenterPoint()))
                below = notice->GetTopLevelParent()->GetParent();
            login.EndDialog(IDCANCEL);
        });
    };
    login.DoModal();
    EXPECT_EQ(below, &login);
}

TEST(MessageBox, AnswersAWorkerToo)
{
    CRobot robot;
    CWnd owner;
    owner.Create("Owner", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    std::atomic<int> answer = 0;
    const std::function<void()> refuse = [&] { owner.IsWindowEnabled() ? robot.Later(refuse) : robot.Key('N', CRobot::Alt); };
    robot.Later(refuse);
    std::thread worker([&] { answer = owner.MessageBox("连接已断开, 是否重新连接?", "行情", MB_YESNO | MB_ICONQUESTION); });
    EXPECT_TRUE(robot.WaitUntil([&] { return answer != 0; }));
    worker.join();
    EXPECT_EQ(answer, IDNO);
}

namespace
{

class CPage : public CPropertyPage
{
public:
    explicit CPage(int id) : CPropertyPage(id) {}
    std::string text;
    int applied = 0;
    bool isGood = true;
    void DoDataExchange(CDataExchange* exchange) override { DDX_Text(exchange, 101, text); }
    bool OnApply() override { return ++applied, isGood; }
    void OnTyped() { SetModified(); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CPage, CPropertyPage)
    ON_EN_CHANGE(101, OnTyped)
END_MESSAGE_MAP()

} // namespace

TEST(PropertySheet, AppliesPagesThatWereOpen)
{
    CRobot robot;
    CPage first(90002), second(90003), third(90002);
    CPropertySheet sheet("选项");
    for (CPage* page : { &first, &second, &third })
        sheet.AddPage(page);
    robot.Later([&] {
        CWnd* apply = sheet.GetDlgItem(CPropertySheet::ApplyId);
        EXPECT_FALSE(apply->IsWindowEnabled());
        robot.Type("a");
        EXPECT_TRUE(apply->IsWindowEnabled());
        EXPECT_TRUE(sheet.PressButton(CPropertySheet::ApplyId));
        EXPECT_EQ(first.text, "a");
        EXPECT_FALSE(apply->IsWindowEnabled());

        sheet.SetActivePage(1);
        robot.Type("b");
        second.isGood = false;
        sheet.SetActivePage(0);
        robot.Key(VK_RETURN);
        EXPECT_EQ(sheet.GetActiveIndex(), 1) << "the page that refused shows";
        second.isGood = true;
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(sheet.DoModal(), IDOK);
    EXPECT_EQ(second.text, "b");
    EXPECT_EQ(third.applied, 0);
}

TEST(PropertySheet, CanDoWithoutApply)
{
    CRobot robot;
    CPage page(90002);
    CPropertySheet sheet("选项");
    sheet.m_psh.dwFlags |= PSH_NOAPPLYNOW;
    sheet.AddPage(&page);
    robot.Later([&] {
        EXPECT_EQ(sheet.GetDlgItem(CPropertySheet::ApplyId), nullptr);
        robot.Key(VK_ESCAPE);
    });
    EXPECT_EQ(sheet.DoModal(), IDCANCEL);
}

TEST(PropertySheet, CanBeAPartOfADialog)
{
    CRobot robot;
    CPage first(90002), second(90003);
    CPropertySheet sheet({});
    sheet.AddPage(&first);
    sheet.AddPage(&second);
    CSettings dialog;
    dialog.onInit = [&] {
        ASSERT_TRUE(sheet.Create(&dialog, WS_CHILD));
        EXPECT_EQ(sheet.GetDlgItem(IDOK), nullptr);
        robot.Later([&] {
            sheet.SetActivePage(1);
            robot.Type("c");
            robot.Key(VK_TAB); // past the last control to the dialog's first
            EXPECT_EQ(CWnd::GetFocus(), dialog.GetDlgItem(101));
            robot.Key(VK_RETURN);
        });
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(sheet.m_hWnd, 0u);
}

TEST(FileDialog, FindsNamesAndAsksBeforeReplacing)
{
    const std::string folder = files::UserDataFolder() + "对话框測試"; // the second byte of one character is a backslash
    files::DeleteFolder(folder);
    ASSERT_TRUE(files::CreateFolder(folder + "\\子"));
    ASSERT_TRUE(files::Replace(folder + "\\自选.blk", "x"));
    ASSERT_TRUE(files::Replace(folder + "\\说明.txt", "x"));

    CRobot robot;
    CFileDialog open(true, "blk", folder + "\\", OFN_FILEMUSTEXIST, "板块文件(*.blk)|*.blk||");
    robot.Later([&] {
        CWnd* box = CWnd::GetActiveWindow();
        auto* list = dynamic_cast<CListCtrl*>(box->GetDlgItem(104));
        ASSERT_TRUE(list);
        EXPECT_EQ(list->GetItemCount(), 2) << "the folder and the one file that fits";
        robot.Type("自选");
        robot.Key(VK_RETURN);
    });
    ASSERT_EQ(open.DoModal(), IDOK);
    EXPECT_EQ(open.GetPathName(), folder + "\\自选.blk");

    CFileDialog save(false, "blk", folder + "\\自选.blk");
    robot.Later([&] {
        robot.Later([&] {
            robot.Key('N', CRobot::Alt); // don't replace it
            robot.Later([&] { robot.Key(VK_ESCAPE); });
        });
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(save.DoModal(), IDCANCEL);
    files::DeleteFolder(folder);

    CFileDialog anywhere(false, "txt", "自选.txt"); // the program's own folder may belong to root
    robot.Later([&] { robot.Key(VK_RETURN); });
    ASSERT_EQ(anywhere.DoModal(), IDOK);
    EXPECT_EQ(files::NativePath(anywhere.GetPathName()).parent_path(), std::filesystem::path(std::getenv("HOME")));
}

TEST(ColorDialog, TakesNumbersAndField)
{
    CRobot robot;
    CColorDialog colors(RGB(1, 2, 3));
    robot.Later([&] {
        CWnd* box = CWnd::GetActiveWindow();
        EXPECT_EQ(box->GetDlgItemText(104), "2");
        box->SetDlgItemInt(104, 200);
        robot.Key(VK_RETURN);
    });
    ASSERT_EQ(colors.DoModal(), IDOK);
    EXPECT_EQ(colors.GetColor(), RGB(1, 200, 3));
}

TEST(Printing, WritesTheWantedPagesIntoAFile)
{
    const std::string path = files::UserDataFolder() + "print.pdf";
    files::Delete(path);
    CPrintJob job;
    PrintSettings settings;
    settings.pdfPath = path;
    settings.isLandscape = true;
    settings.firstPage = 2;
    ASSERT_TRUE(job.Start(settings, "日线"));
    EXPECT_GT(job.GetPageSize().cx, job.GetPageSize().cy);
    for (int page = 0; page < 3; ++page) {
        CDC* dc = job.StartPage();
        dc->TextOut(100, 100, "第" + std::to_string(page) + "页");
        job.EndPage();
    }
    EXPECT_TRUE(job.End());
    const std::string pdf = files::Read(path).value_or("");
    EXPECT_TRUE(pdf.starts_with("%PDF"));
    EXPECT_NE(pdf.find("/Count 2"), std::string::npos);

    const CFullDisk full;
    ASSERT_TRUE(job.Start(settings, "周线"));
    job.StartPage();
    job.EndPage();
    EXPECT_FALSE(job.End());
    EXPECT_EQ(files::Read(path), pdf);
    files::Delete(path);
}
