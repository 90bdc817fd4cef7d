// The drawing kit, strips, bars and buttons in the gallery, each in every state.

#include "data/controls/ButtonTabBar.h"
#include "data/controls/DrawnLabel.h"
#include "data/controls/GdiKit.h"
#include "data/controls/MySwitchBar2.h"
#include "data/controls/PaintHelper.h"
#include "data/controls/VrlnScrollBar.h"
#include "data/controls/VrlnSwitchEx.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr std::uint32_t shown = WS_CHILD | WS_VISIBLE;
// The same text as in GalleryOthers.cpp, so the pages of both files carry one group name.
constexpr const char* group = "终端控件";

// The box is 150 pixels wide. A label at x 8 therefore ends at 158, just before the controls that
// start at 160.
void Label(GalleryPanel& panel, int x, int y, std::string_view text)
{
    panel.Add<CStatic>().Create(text, WS_VISIBLE, { x, y, x + 150, y + 16 }, &panel);
}

// Fakes the pointer with a message and leaves the real one where it is. The position counts from
// the window's own corner, not the panel's, and SendMessage returns only after the window has
// handled it.
void Hover(CWnd& window, int x, int y) { window.SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(x, y)); }

// ---- Tab strips

CVrlnSwitchEx& AddStrip(GalleryPanel& panel, int style, const CRect& rect, std::initializer_list<const char*> labels, int chosen = 1)
{
    auto& strip = panel.Add<CVrlnSwitchEx>();
    // Whom to notify and which style to use are set before Create, so the window already has them
    // while it is being created.
    strip.SetNotify(&panel, &panel);
    strip.SetStyle(style);
    strip.Create("VRLN_SwitchEx", "", shown, rect, &panel, 196);
    int id = 0;
    for (const char* label : labels) {
        // Comparing through string_view compares the characters; two bare pointers would compare
        // addresses. The item's command is 37300 plus its id, so the third label sends 37302.
        strip.InsertItem(
            id, label, WM_COMMAND, static_cast<WPARAM>(37300 + id), 0, std::string_view(label) == "分类" ? ItemCallsHandler : PlainItem);
        ++id;
    }
    // One layout after the last item is enough for the whole strip. The selection follows, and it
    // is also set, to index 1 by default, when the list of labels is empty.
    strip.RecalcLayout();
    strip.SetCurSel(chosen);
    return strip;
}

const GalleryPage strips(group, "标签条", { 760, 420 }, [](GalleryPanel& panel) {
    Label(panel, 8, 10, "内容下方");
    AddStrip(panel, SwitchBelow, { 160, 8, 750, 30 }, { "分类", "Ａ股", "中小", "创业", "Ｂ股", "基金", "债券", "自选", "板块" });
    Label(panel, 8, 40, "鼠标在第四个上");
    // The point (235, 10) lies at x 395 on the panel. Which tab it hits depends on the widths of
    // the labels before it, so changing those or the font can move the hover to another tab.
    Hover(AddStrip(panel, SwitchBelow, { 160, 38, 750, 60 }, { "分类", "Ａ股", "中小", "创业", "Ｂ股", "基金", "债券", "自选", "板块" }),
        235, 10);
    Label(panel, 8, 70, "内容上方");
    AddStrip(panel, SwitchAbove, { 160, 68, 750, 90 }, { "公司资料", "大事提醒", "主营分析" });
    Label(panel, 8, 100, "太窄:带箭头");
    // The nine labels that had 590 pixels above now get 240.
    AddStrip(panel, SwitchBelow, { 160, 98, 400, 120 }, { "分类", "Ａ股", "中小", "创业", "Ｂ股", "基金", "债券", "自选", "板块" }, 2);
    Label(panel, 8, 130, "平面,等宽");
    AddStrip(panel, SwitchFlatEqual, { 160, 128, 400, 146 }, { "笔", "价", "细", "势", "联", "值", "主", "筹" }, 0);
    Label(panel, 8, 156, "平面,放不下的进菜单");
    AddStrip(panel, SwitchFlatLabels, { 160, 154, 560, 172 },
        { "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV", "RSI" }, 0);
    Label(panel, 8, 182, "空");
    AddStrip(panel, SwitchBelow, { 160, 180, 400, 198 }, {});
    Label(panel, 8, 212, "左侧");
    AddStrip(panel, SwitchLeft, { 160, 212, 178, 412 }, { "技术分析", "基本资料", "预测" }, 0);
    AddStrip(panel, SwitchFlatColumn, { 200, 212, 218, 412 }, { "分时走势", "K线", "F10资料" }, 0);
    AddStrip(panel, SwitchFlatColumnEqual, { 240, 212, 258, 412 }, { "分时", "日线", "资料" }, 2);
    AddStrip(panel, SwitchLeftNarrow, { 280, 212, 298, 412 }, { "技术", "资料" }, 1);

    // The strip is 22 pixels high and its tabs take 16, which leaves 6 of the strip beside them.
    AddStrip(panel, SwitchAbove, { 420, 100, 750, 122 }, { "标签薄", "条更厚" }).SetTabThickness(16);

    Label(panel, 330, 212, "自己的颜色");
    const COLORREF ground = g_scheme[SchemeBackground], text = g_scheme[SchemeText], lines = g_scheme[SchemeAxes];
    // Four strips in steps of 30 use y 232 to 322. The loop leaves y at 352, where the switch bar
    // goes.
    int y = 232;
    for (const int style : { SwitchBelow, SwitchAbove, SwitchFlatEqual, SwitchFlatLabels }) {
        auto& strip = AddStrip(panel, style, { 330, y, 740, y + 20 }, { "分类", "全部Ａ股", "中小板", "创业板" });
        strip.SetColorsAndFont(ground, g_scheme[SchemeHighlight], ground, g_scheme[SchemeHighlight], lines, text, g_scheme[SchemeTitle],
            text, lines, 14, "宋体");
        // AddStrip has already laid the tabs out with the earlier font, so their places must be
        // worked out again before the redraw.
        strip.RecalcLayout();
        strip.Redraw();
        y += 30;
    }
    auto& side = panel.Add<CMySwitchBar2>();
    side.Create("VRLN_ControlBar", "", shown, { 330, y, 740, y + 20 }, &panel, 616);
    for (const char* name : { "股票树", "功能树", "指标公式树" })
        side.AddTab(name);
    side.SetCurSel(1);
    Hover(side, 20, 5);
});

// ---- Scroll bars

CVrlnScrollBar& AddBar(GalleryPanel& panel, int orientation, const CRect& rect, int positions, int position)
{
    // Takes the number of positions, not the highest one: 6 gives the range 0 to 5, and 1 gives 0
    // to 0, where there is nothing to scroll. The range is set before the position that has to lie
    // in it.
    auto& bar = panel.Add<CVrlnScrollBar>();
    bar.SetNotify(orientation, &panel, WM_VRLN_HSCROLL, 0);
    bar.Create("VRLN_ScrollBar", "", shown, rect, &panel, 250);
    bar.SetRange(0, positions - 1, false);
    bar.SetPos(position, true);
    return bar;
}

const GalleryPage scrollBars(group, "滚动条", { 560, 250 }, [](GalleryPanel& panel) {
    Label(panel, 8, 8, "静止");
    AddBar(panel, 1, { 160, 8, 460, 24 }, 6, 1);
    Label(panel, 8, 34, "鼠标在滑块上");
    // The x of 90 suits position 1 of 6 in a bar 300 pixels wide. With another range, position or
    // width the thumb may no longer be under it.
    Hover(AddBar(panel, 1, { 160, 34, 460, 50 }, 6, 1), 90, 8);
    Label(panel, 8, 60, "鼠标在箭头上");
    Hover(AddBar(panel, 1, { 160, 60, 460, 76 }, 1000, 500), 5, 8);
    Label(panel, 8, 86, "无需滚动");
    AddBar(panel, 1, { 160, 86, 460, 102 }, 1, 0);
    Label(panel, 8, 112, "太短");
    // Two degrees of too short: 70 pixels, then 30, which is less than two squares of the bar's
    // own height of 16.
    AddBar(panel, 1, { 160, 112, 230, 128 }, 50, 3);
    AddBar(panel, 1, { 250, 112, 280, 128 }, 50, 3);
    Label(panel, 8, 138, "自己的颜色");
    auto& own = AddBar(panel, 1, { 160, 138, 460, 154 }, 6, 3);
    own.SetBaseColor(0, 1, g_scheme[SchemeBackground], 0);
    // AddBar has finished with the bar by now, so the new colour needs a redraw of its own.
    own.Redraw();
    AddBar(panel, 0, { 490, 8, 505, 240 }, 40, 30);
    auto& ownVertical = AddBar(panel, 0, { 520, 8, 536, 240 }, 6, 2);
    ownVertical.SetBaseColor(0, 1, g_scheme[SchemeBackground], 0);
    ownVertical.Redraw();
});

// ---- Skin buttons

CSkinButton& AddButton(GalleryPanel& panel, int x, int y, int width, std::string_view text, int kind = SKINBTN_PUSH)
{
    auto& button = panel.Add<CSkinButton>();
    // Caption and kind go in through Init, ahead of Create. The height is fixed at 26, so callers
    // choose only the width.
    button.Init(1, text, kind);
    button.Create("", "", shown, { x, y, x + width, y + 26 }, &panel, 1);
    return button;
}

const GalleryPage skinButtons(group, "按钮与标签页", { 640, 220 }, [](GalleryPanel& panel) {
    AddButton(panel, 8, 8, 90, "登 录");
    AddButton(panel, 108, 8, 90, "鼠标在上").SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(5, 5));
    // No matching WM_KEYUP follows, so the button stays pressed.
    AddButton(panel, 208, 8, 90, "按下").SendMessage(WM_KEYDOWN, VK_SPACE);
    AddButton(panel, 308, 8, 90, "已选", SKINBTN_TOGGLE).SetCheck(true);
    AddButton(panel, 408, 8, 90, "不可用").EnableWindow(false);
    AddButton(panel, 508, 8, 40, "文字太长的按钮");
    auto& refresh = panel.Add<CSkinButton>();
    // Doesn't go through AddButton, because the text alignment has to be given to Init and
    // AddButton has no parameter for it.
    refresh.Init(1, "刷新", SKINBTN_IMAGE, DT_RIGHT | DT_VCENTER);
    refresh.Create("", "", shown, { 8, 44, 78, 70 }, &panel, 1);
    refresh.SetImage(33294);
    AddButton(panel, 108, 44, 26, "").SetImage(33334);
    auto& close = panel.Add<CSkinButton>();
    close.Init(1, "", SKINBTN_PUSH);
    close.LoadBitmaps(
        { nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_N", nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_D", nullptr, nullptr, "IDB_DLGBAR_CLOSEBT_O" });
    // Takes the size from the bitmap, so the button is exactly as large as its picture.
    close.Create("", "", shown, CRect({ 148, 46 }, CPaintHelper::GetBitmapSize("IDB_DLGBAR_CLOSEBT_N")), &panel, 1);

    auto& tabs = panel.Add<CButtonTabBar>();
    CreateButtonTabBar(&panel, &tabs, 9985);
    // CreateButtonTabBar takes no rectangle, so the bar gets its place here.
    tabs.MoveWindow(8, 84, 620, 24);
    for (int i = 0; const char* name : { "定制版面", "多股同列", "资金流向", "盯盘精灵" })
        tabs.AddButton(-1, 19400 + i++, name, "", 0);
    tabs.SetCurSel(1);
    // Tab 1 is selected while the pointer is on button 2, so both states show in one bar. The
    // pointer is dereferenced unchecked, so the buttons have to be added first.
    Hover(*tabs.GetButton(2), 5, 5);

    auto& narrow = panel.Add<CButtonTabBar>();
    CreateButtonTabBar(&panel, &narrow, 9986);
    // Five tabs in 300 pixels leave 60 for each, against 155 in the bar above.
    narrow.MoveWindow(8, 124, 300, 24);
    for (int i = 0; const char* name : { "定制版面", "多股同列", "资金流向", "盯盘精灵", "全景图" })
        narrow.AddButton(-1, 19400 + i++, name, "", 0);

    auto& own = panel.Add<CButtonTabBar>();
    CreateButtonTabBar(&panel, &own, 9987);
    own.MoveWindow(8, 164, 300, 24);
    own.SetSkinBitmaps({ 756, 762, 746, 754, 760, 744, 758, 764, 748 });
    own.SetPageButtonBitmaps({ 750, 750, 750 }, { 751, 751, 751 });
    own.SetBackgroundColors(GetTheme().panel, GetTheme().bar);
    own.SetTabTextColors(GetTheme().text, GetTheme().chosenText, GetTheme().text);
    for (int i = 0; const char* name : { "自己的图", "多股同列", "资金流向", "盯盘精灵", "全景图" })
        own.AddButton(-1, 19400 + i++, name, "", 0);
});

// ---- The drawing kit

void PaintPens(CDC& dc)
{
    // Even numbers go left, odd ones right, in rows 18 pixels apart. Pen 5 lands at x 160, y 50.
    // Each pen is put back before the next is selected, so no kit pen stays in the DC.
    for (int i = 0; i < KitPens; ++i) {
        const int x = 10 + i % 2 * 150, y = 14 + i / 2 * 18;
        g_GdiKit.TextOutFormattedRight(&dc, x, y - 8, g_scheme[SchemeAxisText], 20, "%d", i);
        const CPen* pen = g_GdiKit.SelectPen(&dc, i);
        g_GdiKit.DrawLine(&dc, x + 28, y, x + 130, y);
        g_GdiKit.RestorePen(&dc, pen);
    }
}

void PaintBrushes(CDC& dc)
{
    for (int i = 0; i < KitBrushes; ++i) {
        const int x = 320 + i % 5 * 62, y = 8 + i / 5 * 24;
        g_GdiKit.TextOutFormattedRight(&dc, x, y, g_scheme[SchemeAxisText], 18, "%d", i);
        g_GdiKit.FillBox(&dc, x + 22, y, x + 48, y + 16, i);
        // The right edge is included, so this box is only 2 pixels wide and FillBox draws it as a
        // line. The one above is 27 wide and is filled with the brush itself.
        g_GdiKit.FillBox(&dc, x + 52, y, x + 53, y + 16, i);
    }
}

void PaintFonts(CDC& dc)
{
    int y = 160;
    for (int i = 0; i < KitFonts; ++i) {
        const CFont* font = g_GdiKit.SelectFont(&dc, i);
        // The returned size moves y on, because the fonts differ in height and fixed rows would
        // overlap. The doubled percent sign prints as one.
        const CSize size = g_GdiKit.TextOutFormatted(&dc, 340, y, g_scheme[SchemeText], "%d 上证指数 3021.55 +0.41%%", i);
        g_GdiKit.RestoreFont(&dc, font);
        y += size.cy + 3;
    }
}

void PaintFigures(CDC& dc)
{
    int x = 330;
    // Digits are 14 wide and 16 apart, so the last ends at 488, short of the shaded box at 510.
    for (int digit = 0; digit < 10; ++digit, x += 16)
        g_GdiKit.DrawCheckCodeDigit(&dc, x, 446, x + 14, 468, digit, 1);
    g_GdiKit.DrawShadedBox(&dc, 510, 446, 560, 468, g_scheme[SchemeFallBar], false);
    g_GdiKit.DrawShadedBox(&dc, 570, 446, 620, 468, g_scheme[SchemeRise], true);
    const CPen* pen = g_GdiKit.SelectPen(&dc, RisePen);
    g_GdiKit.DrawXMark(&dc, 20, 380, 5);
    // CLR_INVALID leaves only the outline, drawn in the pen selected above. The next circle brings
    // a colour and covers that outline with it.
    g_GdiKit.DrawCircle(&dc, 40, 380, CLR_INVALID, 6);
    g_GdiKit.DrawCircle(&dc, 60, 380, g_scheme[SchemeFall], 6);
    g_GdiKit.RestorePen(&dc, pen);
    g_GdiKit.DrawDottedFrame(&dc, 80, 372, 140, 388, g_scheme[SchemeAxes], 3);
    const CFont* font = g_GdiKit.SelectFont(&dc, ChartFont);
    // Three prices against 12: one above, one below and one equal to it.
    g_GdiKit.TextOutPriceColored(&dc, 150, 372, 12.34f, 12, 2, 50);
    g_GdiKit.TextOutPriceColored(&dc, 150, 390, 11.34f, 12, 2, 50);
    g_GdiKit.TextOutPriceColored(&dc, 150, 408, 12, 12, 2, 50);
    g_GdiKit.TextOutNumber(&dc, 220, 372, g_scheme[SchemeRise], 1.5f, 2, 60, 2);
    g_GdiKit.TextOutNumber(&dc, 220, 390, g_scheme[SchemeRise], 123.456f, 2, 60, 1);
    g_GdiKit.RestoreFont(&dc, font);
    pen = g_GdiKit.SelectPen(&dc, AxisPen);
    g_GdiKit.DrawTextBox(&dc, 10, 410, 130, 428, "100% 的提示", HighlightBrush);
    g_GdiKit.RestorePen(&dc, pen);
    CPaintHelper::DrawGradientTextBox(&dc, 10, 436, 70, 456, "渐变", g_scheme[SchemeHighlight], g_scheme[SchemeAxes], g_scheme[SchemeText]);
    CPaintHelper::DrawRoundLabel(&dc, 80, 436, 140, 456, "圆角", 1, RGB(0, 0, 0));
    font = g_GdiKit.SelectFont(&dc, ChartFont);
    // Both lines fill 14 columns if a Chinese character counts as two, so narrow and wide letters
    // can be compared column by column.
    g_GdiKit.TextOutFixedPitch(&dc, 150, 430, g_scheme[SchemeText], "上证 12.30 iii");
    g_GdiKit.TextOutFixedPitch(&dc, 150, 448, g_scheme[SchemeText], "MMMM 1.234 www");
    g_GdiKit.RestoreFont(&dc, font);
    CDrawnLabel label;
    label.SetRect(10, 460, 140, 478);
    label.SetText("窗口自己画的标签");
    label.DrawWithFont(&dc, DT_SINGLELINE, g_scheme[SchemeTitle], 12, "宋体", true);
}

const GalleryPage kit(group, "画笔、画刷与字体", { 650, 480 }, [](CDC& dc, const CRect& page) {
    dc.FillSolidRect(page, g_scheme[SchemeBackground]);
    // Otherwise each text would paint a box in the background colour behind its letters.
    dc.SetBkMode(TRANSPARENT);
    PaintPens(dc);
    PaintBrushes(dc);
    PaintFonts(dc);
    PaintFigures(dc);
});

} // namespace
