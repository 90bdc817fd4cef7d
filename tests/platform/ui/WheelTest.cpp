#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Window.h"

#include <QtGui/QWheelEvent>
#include <gtest/gtest.h>

namespace
{

class CTurned : public CWnd
{
public:
    CTurned() { Create("Turned", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(50, 50, 350, 250), nullptr, 0); }
    bool OnMouseWheel(unsigned, short delta, CPoint)
    {
        pages += delta > 0 ? -1 : 1;
        return true;
    }
    int pages = 0;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CTurned, CWnd)
    ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

void Swipe(CWnd& window, QPoint parts)
{
    QWidget* widget = window.GetWindow()->widget;
    QWheelEvent event({ 5, 5 }, widget->mapToGlobal(QPoint(5, 5)), {}, parts, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    SendAsInput(widget, &event);
}

} // namespace

TEST(Wheel, ATouchpadTurnsAPageForEachNotchNotForEachEvent)
{
    CTurned window;
    for (int i = 0; i < 10; ++i) {
        Swipe(window, { 0, -30 });
        Swipe(window, { 2, 0 }); // the hand strays
    }
    EXPECT_EQ(window.pages, 2);
    Swipe(window, { 0, 90 });
    EXPECT_EQ(window.pages, 2) << "the way back begins anew";
    Swipe(window, { 0, 30 });
    EXPECT_EQ(window.pages, 1);
    CRobot().Wheel(window, { 5, 5 }, -1);
    EXPECT_EQ(window.pages, 2) << "a mouse";

    CComboBox box;
    box.Create(WS_VISIBLE | CBS_DROPDOWNLIST, CRect(10, 10, 200, 200), &window, 6);
    for (const char* period : { "日线", "周线", "月线" })
        box.AddString(period);
    box.SetCurSel(0);
    box.SetFocus();
    for (int i = 0; i < 5; ++i)
        Swipe(box, { 0, -30 });
    EXPECT_EQ(box.GetCurSel(), 1);
}
