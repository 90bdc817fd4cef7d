#include "platform/ui/RichEdit.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "platform/ui/native/Window.h"

#include <QtGui/QContextMenuEvent>
#include <QtWidgets/QApplication>

#include <gtest/gtest.h>

TEST(ContextMenu, OpensOnlyWhereTheControlHasSeenThePress)
{
    struct Parent : CWnd
    {
        bool PreTranslateMessage(MSG* message) override { return takesPresses && message->message == WM_RBUTTONDOWN; }
        bool takesPresses = false;
    } parent;
    struct Text : CRichEditCtrl
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            menus += message == WM_CONTEXTMENU;
            return message == WM_CONTEXTMENU ? 0 : CRichEditCtrl::WindowProc(message, wParam, lParam);
        }
        int menus = 0;
    } text;
    parent.Create("Page", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 200, 200 }, nullptr, 0);
    text.Create(WS_CHILD | WS_VISIBLE, { 0, 0, 200, 200 }, &parent, 1);

    const auto ask = [&](QContextMenuEvent::Reason reason) {
        CRobot().Click(text, CPoint(20, 20), VK_RBUTTON);
        QWidget* widget = text.GetWindow()->widget;
        QContextMenuEvent event(reason, QPoint(20, 20), widget->mapToGlobal(QPoint(20, 20))); // the desktop's, behind the press
        QApplication::sendEvent(widget, &event);
        return std::exchange(text.menus, 0);
    };
    EXPECT_EQ(ask(QContextMenuEvent::Mouse), 1);
    parent.takesPresses = true;
    EXPECT_EQ(ask(QContextMenuEvent::Mouse), 0);
    EXPECT_EQ(ask(QContextMenuEvent::Keyboard), 1);
}
