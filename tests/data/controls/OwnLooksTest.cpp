#include "data/controls/ColorLabel.h"
#include "data/controls/DrawnLabel.h"
#include "data/controls/FlatButtons.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HoverIconButton.h"
#include "data/controls/LinkLabel.h"
#include "data/controls/PaintHelper.h"
#include "data/controls/SkinButton.h"
#include "data/controls/VrlnSwitchEx.h"
#include "data/controls/WrapToolBar.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Theme.h"
#include "tests/data/controls/Host.h"
#include "tests/data/controls/Picture.h"

namespace
{

constexpr COLORREF red = RGB(250, 10, 10), green = RGB(10, 250, 10), blue = RGB(10, 10, 250);
constexpr CRect place(10, 10, 90, 34);

} // namespace

TEST(OwnLooks, ButtonsTakeTheColoursOfTheirOwner)
{
    CHost host;
    CRobot robot;
    CColorTextButton tab;
    tab.Create("■■", WS_VISIBLE, place, &host, 1);
    tab.SetHoverBkColor(green);
    robot.Rest();
    robot.MoveTo(tab, { 20, 10 });
    EXPECT_EQ(Picture(robot, tab).At(3, 3), green);
    tab.SetCheckedTextColor(red);
    EXPECT_TRUE(Picture(robot, tab).Of(red).IsRectNull());
    tab.SetChecked(true);
    EXPECT_TRUE(tab.GetChecked());
    EXPECT_FALSE(Picture(robot, tab).Of(red).IsRectNull()) << "also below the mouse";

    CHoverIconButton button;
    button.Create("■", WS_VISIBLE, { 10, 50, 90, 74 }, &host, 2);
    button.SetFlat(false);
    button.SetColor(CHoverIconButton::Ground, blue);
    EXPECT_EQ(Picture(robot, button).At(3, 3), blue);
    EXPECT_EQ(button.SetColor(CHoverIconButton::Colors, blue), 3);
    button.SetDefaultColors();
    EXPECT_EQ(Picture(robot, button).At(3, 3), GetTheme().face);

    CSkinButton toggle(3, "■", SKINBTN_TOGGLE);
    toggle.LoadBitmapsById({ 0, 0, 746, 0, 0, 746, 0, 0, 746 });
    toggle.Create("", "", WS_CHILD | WS_VISIBLE, { 10, 90, 90, 114 }, &host, 3);
    toggle.SetTextColors(red, red, red);
    toggle.Set3DColors(green, blue);
    const CRect before = Picture(robot, toggle).Of(red);
    toggle.SetTextLayout(0, 0, 20, 3, 0, 0);
    toggle.SetCheck(true);
    const Picture pressed(robot, toggle);
    EXPECT_EQ(pressed.Of(red).TopLeft(), before.TopLeft() + CPoint(20, 3));
    EXPECT_EQ(pressed.At(40, 0), green);
    EXPECT_EQ(pressed.At(40, 23), blue);
}

TEST(OwnLooks, LabelsShowTheirTextAndTheirCursor)
{
    CHost host;
    CLinkLabel link;
    link.SetAdjustToFit(true);
    link.SetUrl("http://a.test/");
    link.Create("", WS_VISIBLE | SS_RIGHT, { 10, 10, 300, 60 }, &host);
    CRect fitted;
    link.GetWindowRect(&fitted);
    host.ScreenToClient(&fitted);
    EXPECT_EQ(fitted.TopLeft().y, 10);
    EXPECT_EQ(fitted.right, 300);
    EXPECT_EQ(fitted.Width(), 14 * 6);
    CRobot robot;
    EXPECT_EQ(Picture(robot, link).Of(GetTheme().accent).Width(), fitted.Width()) << "it is underlined";

    CColorLabel label;
    label.Create("移到这里", WS_VISIBLE, { 10, 80, 90, 100 }, &host);
    EXPECT_EQ(label.SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, WM_MOUSEMOVE)), 0);
    label.SetCursorId(IDC_HAND);
    EXPECT_EQ(label.SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, WM_MOUSEMOVE)), 1);

    const Theme before = GetTheme();
    label.SetText("■").FollowTextColor(&GetTheme().accent);
    for (const Theme& theme : { LightTheme, DarkTheme }) {
        SetTheme(theme);
        EXPECT_FALSE(Picture(robot, label).Of(theme.accent).IsRectNull());
    }
    SetTheme(before);
}

TEST(OwnLooks, AStripWithThickTabsKeepsThemAtItsContent)
{
    CHost host;
    CRobot robot;
    CVrlnSwitchEx strip(&host, &host);
    strip.SetStyle(SwitchAbove);
    strip.SetTabThickness(18);
    strip.Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, { 0, 0, 200, 40 }, &host, 196);
    strip.InsertItem(0, "自选", WM_COMMAND, 7);
    strip.RecalcLayout();
    for (const auto& [y, count] : { std::pair(10, 0u), { 30, 1u } }) {
        robot.Click(strip, { 15, y });
        EXPECT_EQ(host.Take(WM_COMMAND).size(), count) << y;
    }
}

TEST(OwnLooks, WhatAWindowDrawsItselfStandsWhereItShould)
{
    CDC dc;
    CBitmap paper;
    paper.CreateCompatibleBitmap(&dc, 200, 100);
    dc.SelectObject(&paper);
    const auto inkOf = [&](COLORREF color) {
        CRect all;
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 200; ++x)
                if (dc.GetPixel(x, y) == color)
                    all.UnionRect(all, { x, y, x + 1, y + 1 });
        return all;
    };
    dc.FillSolidRect(0, 0, 200, 100, 0);

    CDrawnLabel label;
    label.SetRect(10, 10, 90, 30);
    label.SetText("■");
    label.SetVisible(false);
    label.DrawWithFont(&dc, DT_RIGHT, red, 12, "宋体", false);
    EXPECT_TRUE(inkOf(red).IsRectNull());
    label.SetVisible(true);
    label.DrawWithFont(&dc, DT_RIGHT, red, 12, "宋体", false);
    EXPECT_GT(inkOf(red).left, 76);
    EXPECT_LE(inkOf(red).right, 90);

    // One letter, a blank and a Chinese character: what follows stands on the third half.
    const CFont* before = g_GdiKit.SelectFont(&dc, TitleFont);
    const int half = dc.GetTextExtent("笔").cx / 2;
    EXPECT_EQ(g_GdiKit.TextOutFixedPitch(&dc, 0, 50, 0, "i 笔").cx, 4 * half);
    g_GdiKit.RestoreFont(&dc, before);

    CPaintHelper::DrawRoundLabel(&dc, 100, 10, 180, 30, "", 1, 0);
    EXPECT_EQ(inkOf(RGB(244, 199, 94)), CRect(101, 11, 179, 29));
    CPaintHelper::DrawGradientTextBox(&dc, 100, 40, 180, 60, "■", green, blue, red);
    EXPECT_EQ(dc.GetPixel(101, 40), green);
    EXPECT_EQ(CPaintHelper::GrayColor(RGB(0, 30, 61)), RGB(30, 30, 30));

    for (const auto& [kind, word] : { std::pair(0, SchemeRise), { 1, SchemeFall }, { 2, SchemeVolume } }) {
        g_GdiKit.FillSolidBox(&dc, 0, 60, 200, 100, 0);
        const int left = 180 - g_GdiKit.TextOutByKind(&dc, 100, 70, kind, 80, 123456).cx;
        const CRect ink = inkOf(g_scheme[word]);
        EXPECT_TRUE(!ink.IsRectEmpty() && ink.left >= left && ink.right <= 180) << kind;
    }

    CRgn shape;
    EXPECT_EQ(CPaintHelper::CreateRegionFromBitmapId(&shape, 0, 0), CSize());
    EXPECT_EQ(CPaintHelper::CreateRegionFromBitmapId(&shape, 756, 0x00FF00), CPaintHelper::GetBitmapSizeById(756));
    EXPECT_TRUE(shape.PtInRegion({ CPaintHelper::GetBitmapSizeById(756).cx - 1, 20 }));
}

TEST(OwnLooks, AFrameTellsWhereItBegins)
{
    CWnd alone;
    alone.Create("Alone", "", WS_POPUP, place, nullptr, 0);
    int x = -1, y = -1;
    EXPECT_FALSE(GetParentFrameOrigin(alone, &x, &y));
    EXPECT_EQ(CPoint(x, y), CPoint(-1, -1));

    CFrameWnd frame;
    frame.Create("终端", { 30, 40, 800, 600 });
    CWnd inside;
    inside.Create("Inside", "", WS_CHILD, place, &frame, 1);
    EXPECT_TRUE(GetParentFrameOrigin(inside, &x, &y));
    EXPECT_EQ(CPoint(x, y), CPoint(30, 40));
}
