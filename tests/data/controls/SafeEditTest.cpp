#include "data/controls/SafeCombo.h"
#include "platform/ui/Desktop.h"
#include "tests/data/controls/Host.h"

#include <cstring>

namespace
{

class Edit : public CSafeEdit
{
public:
    explicit Edit(CHost& host, std::uint32_t style = SafeDefault, int id = 5)
    {
        Create(WS_VISIBLE, { 10, 10, 160, 32 }, &host, id);
        SetStyle(style);
        SetFocus();
    }
};

constexpr std::uint32_t shown = SafeDefault & ~SafeMasked;

} // namespace

TEST(SafeEdit, KeysEditByWholeCharacters)
{
    CHost host;
    CRobot robot;
    // "<" and ">" stand for the arrows, "[" and "]" for Home and End, "{" for Backspace, "}" for Delete.
    const struct { const char* start; const char* keys; const char* expected; } cases[] = {
        { "", "Ab1", "Ab1" }, { "ab", "<x", "axb" }, { "股票a", "{{", "股" }, { "股票a", "[}", "票a" }, { "股票", "<x", "股x票" },
        { "股票", "[>x", "股x票" }, { "abc", "[{", "abc" }, { "abc", "]}", "abc" }, { "運通", "{", "運" },
    };
    for (const auto& one : cases) {
        Edit edit(host, shown);
        edit.SetText(one.start);
        edit.SetSel(edit.GetLength(), -1);
        for (const char* key = one.keys; *key; ++key) {
            const char* special = std::strchr("<>[]{}", *key);
            constexpr int codes[] = { VK_LEFT, VK_RIGHT, VK_HOME, VK_END, VK_BACK, VK_DELETE };
            special ? robot.Key(codes[special - std::strchr("<>[]{}", '<')]) : robot.Type(std::string_view(key, 1));
        }
        EXPECT_EQ(edit.GetText(), one.expected) << one.start << " " << one.keys;
    }
}

TEST(SafeEdit, TakesNoMoreThanItMayHold)
{
    CHost host;
    CRobot robot;
    const struct { std::uint32_t style; int limit; const char* pasted; const char* expected; } cases[] = {
        { shown, 6, "12345678", "123456" }, { shown, 5, "股票股票", "股票" }, { shown | SafeDigits, 9, "a1股b2", "12" },
        { shown | SafeLetters, 9, "a1b2", "ab" }, { shown | SafeUpperCase, 9, "a一b", "A一B" }, { shown | SafeReadOnly, 9, "x", "" },
        { shown & ~SafePaste, 9, "x", "" }, { shown, 9, "one\r\ntwo", "one" },
    };
    for (const auto& one : cases) {
        Edit edit(host, one.style);
        edit.SetLimitText(one.limit);
        SetClipboardText(one.pasted);
        robot.Key('V', CRobot::Control);
        EXPECT_EQ(edit.GetText(), one.expected) << one.pasted;
    }
    Edit edit(host);
    edit.SetLimitText(3);
    robot.Type("abcd");
    EXPECT_EQ(edit.GetText(), "abc");
    edit.SetSel(0, -1);
    robot.Type("x"); // what it replaces makes room
    EXPECT_EQ(edit.GetText(), "x");
    edit.SetLimitText(-1);
    EXPECT_EQ(edit.GetLimitText(), 255);
}

TEST(SafeEdit, GivesNothingAway)
{
    class Watching : public CHost
    {
    public:
        bool PreTranslateMessage(MSG* message) override
        {
            if (message->message >= WM_KEYDOWN && message->message <= WM_SYSCHAR)
                keys.push_back(static_cast<char>(message->wParam));
            return false;
        }
        std::string keys;
    } host;
    CRobot robot;
    Edit edit(host), other(host);
    edit.SetFocus();
    robot.Type("secret");
    EXPECT_EQ(host.keys, "");
    EXPECT_FALSE(IsKeyDown('T'));
    EXPECT_EQ(edit.GetText(), "secret");
    EXPECT_EQ(edit.SendMessage(WM_GETTEXTLENGTH), 6);
    EXPECT_EQ(edit.GetWindowText(), "");
    SetClipboardText("before");
    robot.Key('A', CRobot::Control);
    robot.Key('C', CRobot::Control);
    robot.Key('X', CRobot::Control);
    EXPECT_EQ(GetClipboardText(), "before");
    EXPECT_EQ(edit.GetText(), "secret");

    // The text itself doesn't lie in the object.
    other.SetText("secret");
    for (const Edit* one : { &edit, &other }) {
        const std::string_view bytes(reinterpret_cast<const char*>(one), sizeof(*one));
        EXPECT_EQ(bytes.find("secret"), std::string_view::npos);
    }
    char buffer[4];
    EXPECT_EQ(edit.GetTextBuf(buffer, 3), 3);
    EXPECT_STREQ(buffer, "sec");
}

TEST(SafeEdit, LeavesAKeyToWhomItBelongs)
{
    CHost host;
    CRobot robot;
    CEdit plain;
    plain.Create(WS_VISIBLE, { 10, 50, 160, 72 }, &host, 6);
    {
        Edit edit(host);
        EXPECT_EQ(g_SafeEditHook.Register(edit.m_hWnd, &edit), 0); // is there already
        edit.PostMessage(WM_KEYDOWN, 'A');
        edit.PostMessage(WM_CHAR, 'p');
        robot.Rest();
        EXPECT_EQ(edit.GetLength(), 0); // nobody typed that
        host.Take(0);
        const struct { int key; int modifiers; bool isTold; } cases[] = {
            { VK_TAB, 0, true }, { VK_RETURN, 0, true }, { VK_F5, 0, true }, { VK_DOWN, 0, true }, { 'L', CRobot::Alt, true }, { 'L', 0, false },
            { 'L', CRobot::Control, false }, { VK_BACK, 0, false },
        };
        class Hearing : public CHost
        {
        public:
            bool PreTranslateMessage(MSG* message) override
            {
                return hears |= message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN, false;
            }
            bool hears = false;
        } other;
        Edit inside(other);
        for (const auto& one : cases) {
            inside.SetFocus();
            other.hears = false;
            robot.Key(one.key, one.modifiers);
            EXPECT_EQ(other.hears, one.isTold) << one.key << " " << one.modifiers;
        }
        plain.SetFocus();
        robot.Type("abc");
        EXPECT_EQ(plain.GetWindowText(), "abc");
        EXPECT_TRUE(g_SafeEditHook.IsGuarding());
    }
    EXPECT_FALSE(g_SafeEditHook.IsGuarding());
}

TEST(SafeEdit, TellsItsOwnerOfChanges)
{
    CHost host;
    CRobot robot;
    Edit edit(host);
    host.Take(0);
    robot.Type("a");
    EXPECT_EQ(host.Take(WM_COMMAND), (std::vector<Told> { { WM_COMMAND, MAKEWPARAM(5, EN_CHANGE), static_cast<LPARAM>(edit.m_hWnd) } }));
    edit.SetChangeNotify(true, &host, WM_USER + 3);
    robot.Type("b");
    EXPECT_EQ(host.Take(WM_USER + 3).size(), 1u);
    robot.Click(edit, { 5, 10 });
    EXPECT_EQ(edit.GetCaretIndex(), 0);
    robot.DoubleClick(edit, { 5, 10 });
    int from, to;
    edit.GetSel(&from, &to);
    EXPECT_EQ(from, 0);
    EXPECT_EQ(to, 2);
}

TEST(SafeCombo, ArrowKeysChooseNothingWhileItIsEmpty)
{
    CHost host;
    CRobot robot;
    CSafeCombo combo;
    combo.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWN, { 10, 10, 160, 200 }, &host, 9);
    robot.Rest();
    combo.SetFocus();
    robot.Rest();
    robot.Key(VK_DOWN);
    EXPECT_EQ(combo.GetCurSel(), -1);
}

TEST(SafeCombo, HoldsTheChosenAccountInItsSecureEdit)
{
    CHost host;
    CRobot robot;
    CSafeCombo combo;
    combo.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWN, { 10, 10, 160, 200 }, &host, 9);
    combo.AddString("600001");
    combo.AddString("600002");
    combo.SendMessage(CB_LIMITTEXT, 8);
    EXPECT_EQ(combo.GetSafeEdit().GetLimitText(), 8);

    robot.Rest();
    combo.SetFocus();
    robot.Rest();
    robot.Type("1234567890");
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "12345678");
    combo.ShowDropDown();
    robot.Rest();
    robot.Key(VK_DOWN);
    robot.Key(VK_RETURN);
    robot.Rest();
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "600001");
    EXPECT_EQ(combo.GetCurSel(), 0);
    EXPECT_EQ(combo.GetSafeEdit().GetWindowText(), "");
    EXPECT_EQ(combo.GetWindowText(), "");
    robot.Key(VK_DOWN);
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "600002");
}

TEST(SafeCombo, NothingReachesTheEditBelowTheSecureOne)
{
    CHost host;
    CRobot robot;
    CSafeCombo combo;
    combo.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWN, { 10, 10, 160, 200 }, &host, 9);
    combo.AddString("600001");
    robot.Rest();
    combo.SetFocus();
    combo.ShowDropDown();
    robot.Rest();
    robot.Type("77");
    combo.ShowDropDown(false);
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "77");
    EXPECT_EQ(combo.GetWindowText(), "");

    combo.SetCurSel(0);
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "600001");
    EXPECT_EQ(combo.GetWindowText(), "");
    combo.ResetContent();
    EXPECT_EQ(combo.GetSafeEdit().GetText(), "");
}
