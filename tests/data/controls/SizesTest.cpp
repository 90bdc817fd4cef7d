/*
 * Builds a list of child windows from many control classes, then moves each through six sizes,
 * paints it, clicks it where there is room and checks that its window still exists. The windows
 * keep their state from one size to the next, so a layout made for no room at all has to recover
 * when the window grows. The host is made before the list and outlives it.
 */
#include "data/controls/ButtonTabBar.h"
#include "data/controls/CancelProgressWnd.h"
#include "data/controls/ColorLists.h"
#include "data/controls/FlatButtons.h"
#include "data/controls/FuncTreeBase.h"
#include "data/controls/HoverIconButton.h"
#include "data/controls/MySwitchBar2.h"
#include "data/controls/PieChartCtrl.h"
#include "data/controls/SafeCombo.h"
#include "data/controls/VrlnScrollBar.h"
#include "data/controls/VrlnSwitchEx.h"
#include "tests/data/controls/Host.h"

namespace
{

constexpr std::uint32_t shown = WS_CHILD | WS_VISIBLE;
// The percent signs would make a control that used this text as a format read arguments that were
// not passed. The text mixes characters of one and of several bytes.
constexpr const char* longText = "100%s 一段比控件长得多的文字 %n%d";

// Windows of every kind, filled and empty.
std::vector<std::unique_ptr<CWnd>> MakeAll(CHost& host)
{
    std::vector<std::unique_ptr<CWnd>> all;
    // Hands the window to the list and gives back a reference of its own type, for the calls that
    // CWnd does not have. The reference stays valid while the list grows, since moving a
    // unique_ptr leaves the object where it is.
    const auto add = [&]<typename Control>(std::unique_ptr<Control> made) -> Control& {
        Control& control = *made;
        all.push_back(std::move(made));
        return control;
    };
    const CRect place(0, 0, 50, 20);
    // Runs through the styles by number, so a style numbered outside these two ends is not
    // covered. Each is built once with nine items and once with none.
    for (int style = SwitchBelow; style <= SwitchLeftNarrow; ++style)
        for (const bool hasItems : { true, false }) {
            auto& strip = add(std::make_unique<CVrlnSwitchEx>(&host, &host));
            strip.SetStyle(style);
            strip.Create("VRLN_SwitchEx", "", shown, place, &host, 1);
            for (int i = 0; hasItems && i < 9; ++i)
                strip.InsertItem(i, longText, WM_COMMAND, 1);
            strip.RecalcLayout();
        }
    for (const int kind : { SKINBTN_PUSH, SKINBTN_IMAGE, SKINBTN_TAB, SKINBTN_TOGGLE })
        add(std::make_unique<CSkinButton>(1, longText, kind, DT_CENTER, true)).Create("", "", shown, place, &host, 1);
    for (const int orientation : { CVrlnScrollBar::Inert, CVrlnScrollBar::Vertical, CVrlnScrollBar::Horizontal }) {
        auto& bar = add(std::make_unique<CVrlnScrollBar>());
        bar.SetNotify(orientation, &host, WM_VRLN_HSCROLL, 0);
        bar.Create("VRLN_ScrollBar", "", shown, place, &host, 1);
        bar.SetRange(0, 99, true);
    }
    auto& tabs = add(std::make_unique<CButtonTabBar>());
    CreateButtonTabBar(&host, &tabs, 1);
    for (int i = 0; i < 5; ++i)
        tabs.AddButton(-1, 10 + i, longText, "", 0);
    auto& side = add(std::make_unique<CMySwitchBar2>());
    side.Create("VRLN_ControlBar", "", shown, place, &host, 1);
    side.AddTab(longText);
    auto& pie = add(std::make_unique<CPieChartCtrl>());
    pie.Create("PIE_CHART_CTRL", "", shown, place, &host, 1);
    pie.SetTitle(longText);
    pie.AddSlice(0, 0, 90, longText);
    pie.SetSelected(0);
    auto& edit = add(std::make_unique<CSafeEdit>());
    edit.Create(WS_VISIBLE, place, &host, 1);
    edit.SetText(longText);
    edit.SetSel(0, -1);
    add(std::make_unique<CSafeCombo>()).Create(shown | CBS_DROPDOWN, place, &host, 1);
    add(std::make_unique<CHoverIconButton>()).Create(longText, WS_VISIBLE, place, &host, 1);
    add(std::make_unique<CColorTextButton>()).Create(longText, WS_VISIBLE, place, &host, 1);
    add(std::make_unique<CMyButton>()).Create(longText, WS_VISIBLE, place, &host, 1);
    add(std::make_unique<CColorListBox>()).Create(WS_VISIBLE | LBS_OWNERDRAWFIXED, place, &host, 1);
    add(std::make_unique<CFuncTreeBase>()).Create(WS_VISIBLE, place, &host, 1);
    auto& progress = add(std::make_unique<CColorProgressCtrl>());
    progress.Create(WS_VISIBLE, place, &host, 1);
    progress.SetShowPercent(true);
    return all;
}

} // namespace

TEST(Controls, BearEverySize)
{
    CHost host;
    CRobot robot;
    const auto all = MakeAll(host);
    for (const CSize size : { CSize { 0, 0 }, { 1, 1 }, { 2, 300 }, { 300, 2 }, { 15, 15 }, { 300, 300 } })
        for (const auto& control : all) {
            control->MoveWindow({ { 0, 0 }, size });
            CBitmap picture;
            robot.TakePicture(*control, &picture);
            // Just 15 by 15 and 300 by 300 are clicked; the other four sizes have a side of two
            // pixels or less.
            if (size.cx > 2 && size.cy > 2)
                robot.Click(*control);
            robot.Rest();
            EXPECT_TRUE(IsWindow(control->m_hWnd));
        }
}
