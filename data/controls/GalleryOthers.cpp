// Small buttons, lists, charts and notices in the gallery.

#include "data/controls/CancelProgressWnd.h"
#include "data/controls/ColorLists.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/FilterEdit.h"
#include "data/controls/FlatButtons.h"
#include "data/controls/FuncTreeBase.h"
#include "data/controls/HoverIconButton.h"
#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/PieChartCtrl.h"
#include "data/controls/TaskbarNotifier.h"
#include "data/controls/VrlnScrollBar.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr const char* group = "终端控件";
constexpr int refreshIcon = 33294;

// Turns a width and height into the right and bottom edges that Create wants. The button belongs
// to the panel, so the returned reference can still be used to set states once the window exists.
// The buttons share id 1, so the id can't tell them apart.
template <typename Button>
Button& AddButton(GalleryPanel& panel, const char* text, int x, int y, int width, int height = 22)
{
    auto& button = panel.Add<Button>();
    button.Create(text, WS_VISIBLE | WS_TABSTOP, { x, y, x + width, y + height }, &panel, 1);
    return button;
}

const GalleryPage buttons(group, "小按钮", { 520, 150 }, [](GalleryPanel& panel) {
    AddButton<CHoverIconButton>(panel, "平面", 8, 8, 80).SetIcons(refreshIcon);
    auto& raised = AddButton<CHoverIconButton>(panel, "通讯设置", 96, 8, 90);
    raised.SetFlat(false);
    raised.SetIcons(refreshIcon);
    auto& off = AddButton<CHoverIconButton>(panel, "不可用", 194, 8, 90);
    off.SetFlat(false);
    off.EnableWindow(false);
    auto& narrow = AddButton<CHoverIconButton>(panel, "放不下的文字", 292, 8, 40);
    narrow.SetFlat(false);
    narrow.SetIcons(refreshIcon);

    AddButton<CColorTextButton>(panel, "公司概况", 8, 42, 80);
    AddButton<CColorTextButton>(panel, "财务分析", 90, 42, 80).SetChecked(true);
    AddButton<CColorTextButton>(panel, "不可用", 172, 42, 80).EnableWindow(false);
    auto& own = AddButton<CColorTextButton>(panel, "自己的颜色", 254, 42, 90);
    own.SetBkColor(RGB(120, 60, 0));
    own.SetTextColor(RGB(255, 230, 200));
    auto& ownChecked = AddButton<CColorTextButton>(panel, "自己的选中色", 348, 42, 100);
    ownChecked.SetCheckedTextColor(GetTheme().warning);
    ownChecked.SetChecked(true);

    AddButton<CIconPushButton>(panel, "", 8, 76, 22).SetIcon(refreshIcon);
    auto& bare = AddButton<CIconPushButton>(panel, "", 36, 76, 22);
    bare.SetIcon(33334);
    bare.SetFrame(false);
    AddButton<CMyButton>(panel, "", 70, 76, 22).SetIcon(33334);
    auto& raisedIcon = AddButton<CMyButton>(panel, "", 98, 76, 22);
    raisedIcon.SetIcon(33334);
    raisedIcon.SetFlat(false);
    AddButton<CColorPushButton>(panel, "", 132, 76, 50).SetColor(RGB(240, 195, 60));
    auto& noColor = AddButton<CColorPushButton>(panel, "", 190, 76, 50);
    noColor.EnableWindow(false);

    auto& name = panel.Add<CFilterEdit>();
    name.Create(WS_VISIBLE | WS_TABSTOP | WS_BORDER, { 8, 112, 168, 134 }, &panel, 2);
    name.SetFilter(FilterName);
    name.SetWindowText("名称只收文字与数字");
    auto& bar = panel.Add<CColorProgressCtrl>();
    bar.Create(WS_VISIBLE | PBS_SMOOTH, { 190, 116, 390, 130 }, &panel, 3);
    bar.SetPos(65);
    auto& share = panel.Add<CColorProgressCtrl>();
    share.Create(WS_VISIBLE | PBS_SMOOTH, { 400, 112, 510, 134 }, &panel, 4);
    share.SetShowPercent(true);
    share.SetPos(52);
});

const GalleryPage lists(group, "彩色列表与线型", { 440, 180 }, [](GalleryPanel& panel) {
    auto& list = panel.Add<CColorListBox>();
    // LBS_HASSTRINGS makes the owner-drawn list keep the text itself. Without it AddString would
    // store the bare pointer as item data, and the colour number set below would overwrite it.
    list.Create(WS_VISIBLE | WS_BORDER | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS, { 8, 8, 208, 172 }, &panel, 1);
    // Counts along with the lines, so the seven rows get colour numbers 0 to 6. A row put in
    // before the last would shift the number that its label announces as out of range.
    int color = 0;
    for (const char* line :
        { "600000 浦发银行", "000001 上证指数", "MACD 平滑异同平均", "80 自选股", "IF1201 沪深1201", "10 特别提示", "颜色号超出范围" })
        list.SetItemData(list.AddString(line), static_cast<std::uintptr_t>(color++));
    list.SetCurSel(1);
    auto& styles = panel.Add<CColorComboBox>();
    styles.Create(WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED, { 230, 8, 420, 200 }, &panel, 2);
    // The rows differ only by their item data, 0 to 14.
    for (int i = 0; i < 15; ++i)
        styles.SetItemData(styles.AddString(""), static_cast<std::uintptr_t>(i));
    styles.SetCurSel(3);
    auto& off = panel.Add<CColorComboBox>();
    off.Create(WS_VISIBLE | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED, { 230, 44, 420, 200 }, &panel, 3);
    off.SetItemData(off.AddString(""), 7);
    off.SetCurSel(0);
    off.EnableWindow(false);
});

const GalleryPage trees(group, "功能树", { 240, 180 }, [](GalleryPanel& panel) {
    auto& tree = panel.Add<CFuncTreeBase>();
    tree.Create(WS_VISIBLE | TVS_SHOWSELALWAYS, { 8, 8, 217, 172 }, &panel, 603);
    for (const char* name : { "大势型", "超买超卖型", "趋势型", "能量型" }) {
        HTREEITEM item = tree.InsertItem(name);
        for (const char* child : { "MACD 平滑异同平均", "DMI 趋向指标", "KDJ 随机指标" })
            tree.InsertItem(child, item);
        // An item can open only once it has children, so this follows their insertion. Four
        // headings with three children each make 16 rows.
        tree.Expand(item, TVE_EXPAND);
    }
    // Scroll the tree first: GetRows below reads the first row back, and the bar takes its
    // position from that.
    SetFirstRow(tree, 4);
    auto& bar = panel.Add<CVrlnScrollBar>();
    bar.SetNotify(0, &panel, WM_VRLN_VSCROLL, 0);
    bar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, { 217, 8, 232, 172 }, &panel, 803);
    ApplyTreeColors(&tree, &bar, g_scheme[SchemeTreeBackground], g_scheme[SchemeTreeText]);
    const TreeRows rows = GetRows(tree);
    // The highest position puts the last row at the bottom of the page: 16 rows with 9 to a page
    // give 0 to 7. When all rows fit, the difference is zero or negative and the range becomes 0
    // to 0.
    bar.SetRange(0, std::max(0, rows.count - rows.page), false);
    bar.SetPos(rows.first, true);
});

CPieChartCtrl& AddPie(GalleryPanel& panel, const CRect& rect)
{
    auto& pie = panel.Add<CPieChartCtrl>();
    pie.Create("PIE_CHART_CTRL", "", WS_CHILD | WS_VISIBLE, rect, &panel, 1);
    return pie;
}

const GalleryPage pies(group, "饼图", { 700, 240 }, [](GalleryPanel& panel) {
    auto& holdings = AddPie(panel, { 8, 8, 400, 232 });
    holdings.SetTitle("十大重仓股");
    // Degrees and label are typed in separately and must agree: 120 of 360 degrees is 33.33%, 25
    // is 6.94%. Together the slices take 285 degrees, so 75 degrees belong to none of them.
    static constexpr struct
    {
        COLORREF color;
        int degrees;
        const char* label;
    } slices[] = { { RGB(0x4C, 0x9D, 0xF0), 120, "浦江实业 33.33%" }, { RGB(0xE6, 0xB4, 0x50), 80, "东海重工 22.22%" },
        { RGB(0x3F, 0xCF, 0x8E), 60, "云岭水电 16.67%" }, { RGB(0xE0, 0x6B, 0xE0), 25, "长汀电子 6.94%" } };
    for (const auto& slice : slices)
        holdings.AddSlice(slice.color, RGB(0x0B, 0x0D, 0x10), slice.degrees, slice.label);
    holdings.SetSelected(1);
    // A slice of 360 degrees starts and ends at the same point, the edge case for drawing an arc.
    // The next pie covers only 90 degrees and leaves the other 270 without a slice.
    AddPie(panel, { 410, 8, 550, 232 }).AddSlice(RGB(0x4C, 0x9D, 0xF0), RGB(0x0B, 0x0D, 0x10), 360, "股票");
    auto& rest = AddPie(panel, { 560, 8, 690, 232 });
    rest.SetDiscColor(RGB(0xE6, 0xB4, 0x50));
    rest.AddSlice(RGB(0x4C, 0x9D, 0xF0), RGB(0x0B, 0x0D, 0x10), 90, "");
});

const GalleryPage notices(group, "提示", { 560, 150 }, [](GalleryPanel& panel) {
    auto& notice = panel.Add<CStatic>();
    notice.Create("165", WS_VISIBLE | SS_BITMAP, { 8, 8, 268, 128 }, &panel, 1);
    auto& text = panel.Add<CStatic>();
    text.Create("您的行情主站已切换到备用主站。", WS_VISIBLE, { 20, 48, 256, 80 }, &panel, 2);
});

const GalleryPage tips(group, "两段式提示", { 800, 90 }, [](CDC& dc, const CRect& page) {
    dc.FillSolidRect(page, GetTheme().panel);
    CMyToolTipCtrl tip;
    tip.SetStyle(CMyToolTipCtrl::TwoParts);
    int x = 10;
    for (const char* text : { "浦江实业(600118)\r\n最新 8.82  涨幅 0.14%\r\n成交量 18.62万", "没有标题的一行",
             "信息地雷\r\n这是一段很长的说明,宽度超过五百个像素时会自动换行,所以它的高度随文字的多少而变化,而宽度不会变。" }) {
        CSize size;
        // Without a DC this call only measures. The bitmap needs the size before it can be made,
        // and the second call then draws into it.
        tip.DrawTip(nullptr, text, &size);
        CBitmap picture;
        // Matches the page's DC. A fresh memory DC holds a one-pixel monochrome bitmap, so
        // matching that one would lose the colours.
        picture.CreateCompatibleBitmap(&dc, size.cx, size.cy);
        CDC memory;
        memory.CreateCompatibleDC(&dc);
        memory.SelectObject(&picture);
        tip.DrawTip(&memory, text, &size);
        dc.BitBlt(x, 10, size.cx, size.cy, &memory, 0, 0, SRCCOPY);
        // Windows won't delete a bitmap that is still selected into a DC, so the DC goes before
        // the picture.
        memory.DeleteDC();
        x += size.cx + 12;
    }
});

const GalleryPage progress = GalleryPage::Popup(group, "可取消的进度", { 300, 120 }, [](CWnd& owner) {
    CCancelProgressWnd window(&owner, "正在计算，请稍等...");
    window.GoModal({}, false);
    window.SetRange(0, 100, 1);
    window.SetText("正在处理第 %d 只股票,共 %d 只", 42, 100);
    window.SetPos(42);
    // Nothing moves the position on, so it stays at 42 until the window is gone or PumpMessages
    // returns true. The handle is tested first, so a destroyed window isn't pumped again. The
    // sleep keeps the loop from taking a whole processor core.
    while (window.m_hWnd && !window.PumpMessages())
        Sleep(10);
});

} // namespace
