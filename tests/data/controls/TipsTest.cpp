/*
 * Moves a simulated mouse over windows and asks whether their tips show, and measures how wide a
 * long tip is drawn. The first two tests create, focus and destroy a password edit beforehand, so
 * a tip has to work after such a control has come and gone. CTippedHost sets its tip from inside
 * its own mouse-move handling, which is when an owner in the program would do it.
 */
#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/SafeEdit.h"
#include "data/controls/SkinButton.h"
#include "tests/data/controls/Host.h"

namespace
{

class CTippedHost : public CHost
{
public:
    CTippedHost() { tip.CreateFor(this); }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // onMove runs ahead of the base class, so the tip is set before CHost handles the same
        // move. The check for an empty function matters, as calling one throws.
        if (message == WM_MOUSEMOVE && onMove)
            onMove();
        return CHost::WindowProc(message, wParam, lParam);
    }

    CMyToolTipCtrl tip;
    std::function<void()> onMove;
};

// As the login leaves the program.
void UseSecureEdit(CWnd& host)
{
    CSafeEdit password;
    password.Create(WS_VISIBLE, { 0, 300, 100, 320 }, &host, 1);
    password.SetFocus();
}

} // namespace

TEST(Tips, ShowWhereOneMoveLeftTheMouse)
{
    const std::function<void(CTippedHost&)> owners[] = {
        [](CTippedHost& host) { host.tip.UpdateTipText(&host, "开盘\n12.50"); },
        [](CTippedHost& host) { host.tip.AddToolText(&host, "开盘\n12.50", { 100, 100, 200, 200 }, 7); },
    };
    CRobot robot;
    for (const auto& owner : owners) {
        CTippedHost host;
        UseSecureEdit(host);
        robot.Rest();
        host.onMove = [&] { owner(host); };
        robot.MoveTo(host, { 120, 120 });
        ASSERT_TRUE(robot.WaitUntil([&] { return host.tip.IsShown(); }));
        // Five pixels on, still inside the rectangle from 100 to 200 that the second owner names,
        // the handler sets the same tip again.
        robot.MoveTo(host, { 125, 120 });
        EXPECT_TRUE(host.tip.IsShown()) << "the same tip, said again, stays";
        robot.Key(VK_DOWN);
        EXPECT_FALSE(host.tip.IsShown());
    }
}

TEST(Tips, OfSkinButtonsShowAfterALogin)
{
    CHost host;
    CRobot robot;
    CSkinButton button(1, "登录", SKINBTN_PUSH);
    button.Create("", "", WS_CHILD | WS_VISIBLE, { 10, 10, 90, 34 }, &host, 1);
    button.SetTipText("连接主站");
    UseSecureEdit(host);
    robot.Rest();
    const auto* tip = dynamic_cast<CToolTipCtrl*>(button.GetFirstChild());
    ASSERT_TRUE(tip);
    robot.MoveTo(button, { 20, 10 });
    EXPECT_TRUE(robot.WaitUntil([&] { return tip->IsShown(); }));
    robot.MoveTo(host, { 300, 200 });
    EXPECT_FALSE(tip->IsShown());
}

TEST(Tips, WrapAtTheirOwnWidth)
{
    CTippedHost host;
    for (const auto& [widest, character] : { std::pair(500, "字"), { 440, "字" }, { 440, "8" /* a word without an end */ } }) {
        host.tip.SetMaxTipWidth(widest);
        std::string words;
        for (int i = 0; i < 200; ++i)
            words += character;
        CSize size;
        // With a limit of 440 a width from 421 to 440 passes: the text has to wrap, but not much
        // earlier than it must.
        host.tip.DrawTip(nullptr, words, &size);
        EXPECT_LE(size.cx, widest);
        EXPECT_GT(size.cx, widest - 20);
    }
}
