/*
 * Fills four gallery pages with the standard controls in their various styles and states: buttons,
 * input fields, lists and bars. The table at the end ties each filling function to its titles and
 * size. Each function receives a panel, adds controls to it at fixed pixel positions and sets them
 * through the references that Add returns. Order counts within a function, since small lambdas
 * advance a shared position and some controls depend on others that were set up before them.
 */
#include "data/ids/FrameCommands.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Ui.h"

#include "platform/base/Clock.h"

// Row is the distance from one row of push buttons to the next, Left the margin that all four
// pages start from.
constexpr int Row = 30, Left = 20;

// ---- Buttons

static void FillButtons(GalleryPanel& page)
{
    page.Heading(Left, 14, "按钮");
    // Places a button in a grid of 96 by 30 pixels, itself 86 by 24. Column 2, row 1 gives x 20 +
    // 2 * 96 = 212 to 298 and y 42 + 30 = 72 to 96. The reference lets the caller set a state in
    // the same line.
    const auto push = [&](int column, int row, const char* text, std::uint32_t style = 0) -> CButton& {
        return page.Add<CButton>(style, CRect(Left + column * 96, 42 + row * Row, Left + column * 96 + 86, 42 + row * Row + 24), text);
    };
    push(0, 0, "确定", BS_DEFPUSHBUTTON);
    push(1, 0, "取消");
    push(2, 0, "应用(&A)").EnableWindow(false);
    push(3, 0, "按下").SetState(true);
    push(4, 0, "平面", BS_FLAT);
    push(5, 0, "很长的按钮文字会缩短");
    // WS_GROUP opens a group of radio buttons. The next two carry no such mark and so belong to
    // it: choosing one releases the others.
    push(0, 1, "日线", BS_AUTORADIOBUTTON | BS_PUSHLIKE | WS_GROUP).SetCheck(1);
    push(1, 1, "周线", BS_AUTORADIOBUTTON | BS_PUSHLIKE);
    push(2, 1, "月线", BS_AUTORADIOBUTTON | BS_PUSHLIKE);
    push(3, 1, "靠左", BS_LEFT);
    push(4, 1, "靠右", BS_RIGHT);
    push(5, 1, "灰的按下", BS_AUTOCHECKBOX | BS_PUSHLIKE).SetCheck(1);

    page.Heading(Left, 116, "选择");
    constexpr const char* states[] = { "未选", "选中", "不定" };
    // i is the row, the index of the label and the check state at once (0 clear, 1 checked, 2
    // undetermined), so the labels must keep this order. Each state appears twice, enabled on the
    // left and disabled on the right.
    for (int i = 0; i < 3; ++i)
        for (const bool on : { true, false }) {
            const CRect place(Left + (on ? 0 : 96), 142 + i * 24, Left + (on ? 86 : 190), 162 + i * 24);
            CButton& check = page.Add<CButton>(BS_AUTO3STATE, place, states[i]);
            check.SetCheck(i);
            check.EnableWindow(on);
        }
    for (int i = 0; i < 2; ++i)
        for (const bool on : { true, false }) {
            const CRect place(Left + (on ? 200 : 296), 142 + i * 24, Left + (on ? 290 : 390), 162 + i * 24);
            CButton& radio =
                page.Add<CButton>(BS_AUTORADIOBUTTON | (i == 0 ? std::uint32_t { WS_GROUP } : 0u), place, i ? "后复权" : "前复权");
            radio.SetCheck(i == 0);
            radio.EnableWindow(on);
        }
    // BS_LEFTTEXT moves the text to the left of the box, which leaves the mark on the right.
    page.Add<CButton>(BS_AUTOCHECKBOX | BS_LEFTTEXT, CRect(Left + 200, 190, Left + 290, 210), "标记在右").SetCheck(1);

    page.Heading(Left, 226, "分组");
    page.Add<CButton>(BS_GROUPBOX, CRect(Left, 252, Left + 270, 340), "复权方式(&F)");
    // The box around them is a mere frame; it is WS_GROUP that parts this pair from the radio
    // buttons above.
    page.Add<CButton>(BS_AUTORADIOBUTTON | WS_GROUP, CRect(Left + 16, 276, Left + 130, 296), "不复权").SetCheck(1);
    page.Add<CButton>(BS_AUTORADIOBUTTON, CRect(Left + 16, 302, Left + 130, 322), "定点复权");
    page.Add<CButton>(BS_GROUPBOX, CRect(Left + 290, 252, Left + 560, 340), "禁用").EnableWindow(false);
    page.Add<CButton>(BS_AUTOCHECKBOX, CRect(Left + 306, 276, Left + 420, 296), "显示均线").EnableWindow(false);
}

// ---- What can be typed into

static void FillFields(GalleryPanel& page)
{
    page.Heading(Left, 14, "文字");
    int y = 42;
    // Returns the place of the next field and moves y below it. With y = 42 a field of 22 pixels
    // covers 39 to 61, and y becomes 74. The 3 pixels upward bring the field's text level with its
    // label.
    const auto place = [&](int width, int height = 22) {
        const CRect rect(Left + 90, y - 3, Left + 90 + width, y - 3 + height);
        y += height + 10;
        return rect;
    };
    const auto edit = [&](const char* label, std::uint32_t style, const char* text) -> CEdit& {
        // The label must come first, because place() moves y on.
        page.Label(Left, y, label, 86);
        return page.Add<CEdit>(style | WS_BORDER | ES_AUTOHSCROLL, place(180), text);
    };
    edit("普通:", 0, "上证指数 000001");
    // The field stays empty, as a cue shows only while there is no text.
    edit("提示:", 0, "").SetCueBanner("代码、名称或简拼");
    edit("密码:", ES_PASSWORD, "secret");
    edit("只读:", ES_READONLY, "只能看, 可以复制");
    edit("禁用:", 0, "不能用").EnableWindow(false);
    edit("靠右:", ES_RIGHT | ES_NUMBER, "12345");
    page.Label(Left, y, "多行:", 86);
    CEdit& lines = page.Add<CEdit>(ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL | WS_BORDER, place(180, 76));
    lines.SetWindowText("第一行\r\n第二行比较长, 到右边会自动换到下一行\r\n第三行\r\n第四行\r\n第五行\r\n第六行");

    const int right = 330;
    page.Heading(right, 14, "选择与数值");
    // Both columns share y, so the left one must be complete before it goes back to the top.
    y = 42;
    const auto beside = [&](int width, int height = 22) {
        const CRect rect(right + 90, y - 3, right + 90 + width, y - 3 + height);
        y += height + 10;
        return rect;
    };
    // Makes a labelled box with the same four entries and the first one chosen. Callers change
    // what differs through the reference.
    const auto combo = [&](const char* label, std::uint32_t style) -> CComboBox& {
        page.Label(right, y, label, 86);
        CComboBox& made = page.Add<CComboBox>(style, beside(150));
        for (const char* text : { "日线", "周线", "月线", "5 分钟" })
            made.AddString(text);
        made.SetCurSel(0);
        return made;
    };
    combo("下拉:", CBS_DROPDOWNLIST);
    combo("可输入:", CBS_DROPDOWN);
    combo("禁用:", CBS_DROPDOWNLIST).EnableWindow(false);
    page.Label(right, y, "日期:", 86);
    page.Add<CDateTimeCtrl>(0, beside(150)).SetDate(20240930);
    page.Label(right, y, "可不选:", 86);
    // DTS_SHOWNONE allows a field without a date, and a null time selects that state.
    page.Add<CDateTimeCtrl>(DTS_SHOWNONE, beside(150)).SetTime(nullptr);
    page.Label(right, y, "时间:", 86);
    page.Add<CDateTimeCtrl>(DTS_TIMEFORMAT, beside(150));
    page.Label(right, y, "微调:", 86);
    CEdit& number = page.Add<CEdit>(WS_BORDER | ES_NUMBER, beside(150));
    // The empty rectangle is enough, since UDS_ALIGNRIGHT sets the arrows at the edge of their
    // buddy. Buddy and range come before the position, so that 20 falls within 1 to 250 and
    // UDS_SETBUDDYINT has a field to write it into.
    CSpinButtonCtrl& spin = page.Add<CSpinButtonCtrl>(UDS_SETBUDDYINT | UDS_ALIGNRIGHT, CRect());
    spin.SetBuddy(&number);
    spin.SetRange(1, 250);
    spin.SetPos(20);
    page.Label(right, y, "滑块:", 86);
    CSliderCtrl& slider = page.Add<CSliderCtrl>(TBS_AUTOTICKS, beside(150, 26));
    slider.SetRange(0, 10);
    // One mark for each step, at 0 to 10, makes eleven.
    slider.SetTicFreq(1);
    slider.SetPos(4);
    page.Label(right, y, "进度:", 86);
    page.Add<CProgressCtrl>(0, beside(150, 16)).SetPos(62);
    page.Label(right, y, "滚动条:", 86);
    SCROLLINFO scroll;
    // With a page of 25 the thumb can go as far as 100 - 25 + 1 = 76, so 30 lies within its way.
    scroll.nMax = 100;
    scroll.nPage = 25;
    scroll.nPos = 30;
    page.Add<CScrollBar>(SBS_HORZ, beside(150, 12)).SetScrollInfo(&scroll);
}

// ---- Lists

namespace
{

// A row of the report, with its numbers already formatted as text. direction repeats the sign of
// change, because the colour is chosen from it and not from the text; the two must be kept in step
// by hand.
struct Quote
{
    const char* code;
    const char* name;
    const char* price;
    const char* change;
    int direction;
};
constexpr Quote Quotes[] = { { "600101", "明星电力", "9.87", "+2.31%", 1 }, { "600226", "瀚海股份", "4.52", "-1.09%", -1 },
    { "000635", "英力特钢", "12.40", "0.00%", 0 }, { "300221", "银禧材料", "7.05", "+10.02%", 1 },
    { "002113", "天润控制", "3.18", "-0.63%", -1 }, { "601918", "新集能源", "8.26", "+0.73%", 1 } };

} // namespace

static void FillLists(GalleryPanel& page)
{
    page.Heading(Left, 14, "报表");
    CListCtrl& report = page.Add<CListCtrl>(LVS_REPORT | LVS_SHOWSELALWAYS | WS_BORDER, CRect(Left, 40, Left + 380, 200));
    report.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
    report.InsertColumn(0, "代码", LVCFMT_LEFT, 92);
    report.InsertColumn(1, "名称", LVCFMT_LEFT, 96);
    report.InsertColumn(2, "现价", LVCFMT_RIGHT, 84);
    report.InsertColumn(3, "涨幅", LVCFMT_RIGHT, 90);
    report.SetSortMark(3, false);
    // Red for a rise and green for a fall, as is usual on Chinese markets, in brighter shades on a
    // dark theme. The choice is made while the page is filled.
    const COLORREF rise = GetTheme().isDark ? RGB(0xF0, 0x47, 0x4F) : RGB(0xD0, 0x20, 0x2A),
                   fall = GetTheme().isDark ? RGB(0x1F, 0xBF, 0x75) : RGB(0x08, 0x80, 0x3F);
    for (const Quote& quote : Quotes) {
        // Inserting at the current count appends. The text given here is column 0, and the index
        // that comes back addresses the other columns.
        const int row = report.InsertItem(report.GetItemCount(), quote.code);
        report.SetItemText(row, 1, quote.name);
        report.SetItemText(row, 2, quote.price);
        report.SetItemText(row, 3, quote.change);
        report.SetCheck(row, row % 2 == 0);
        // Price and change take the colour; a direction of 0 leaves them in the list's own.
        if (quote.direction)
            for (const int column : { 2, 3 })
                report.SetItemColors(row, column, quote.direction > 0 ? rise : fall);
    }
    // The second argument gives the values, the third the bits that may change. LVS_SHOWSELALWAYS
    // keeps the selected row visible while the list has no focus.
    report.SetItemState(1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);

    page.Heading(Left, 214, "网格, 禁用");
    for (const bool on : { true, false }) {
        // The enabled grid covers x 20 to 204, its disabled twin 216 to 400, which leaves 20
        // pixels before the right column at 420.
        const int x = on ? Left : Left + 196;
        CListCtrl& grid = page.Add<CListCtrl>(LVS_REPORT | WS_BORDER, CRect(x, 240, x + 184, 340));
        grid.SetExtendedStyle(LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
        grid.InsertColumn(0, "参数", LVCFMT_LEFT, 90);
        grid.InsertColumn(1, "数值", LVCFMT_RIGHT, 70);
        for (int i = 0; i < 8; ++i) {
            grid.InsertItem(i, "N" + std::to_string(i + 1));
            // Doubles from row to row: 5, 10, 20 and so on up to 5 << 7 = 640.
            grid.SetItemText(i, 1, std::to_string(5 << i));
        }
        grid.EnableWindow(on);
    }

    const int right = Left + 400;
    page.Heading(right, 14, "树与列表框");
    CTreeCtrl& tree = page.Add<CTreeCtrl>(TVS_HASBUTTONS | TVS_SHOWSELALWAYS | WS_BORDER, CRect(right, 40, right + 170, 200));
    const HTREEITEM root = tree.InsertItem("技术指标");
    for (const char* group : { "大势型", "超买超卖型", "趋势型" }) {
        const HTREEITEM item = tree.InsertItem(group, root);
        for (const char* formula : { "KDJ 随机指标", "MACD 平滑异同" })
            tree.InsertItem(formula, item);
    }
    tree.SetItemState(root, TVIS_BOLD, TVIS_BOLD);
    // Opened after the children are in, as an item without any has nothing to open. With the root
    // and its first group open, the formula selected next is in view.
    tree.Expand(root, TVE_EXPAND);
    tree.Expand(tree.GetChildItem(root), TVE_EXPAND);
    tree.SelectItem(tree.GetChildItem(tree.GetChildItem(root)));

    CListBox& box = page.Add<CListBox>(LBS_EXTENDEDSEL | WS_BORDER | WS_VSCROLL, CRect(right, 240, right + 170, 340));
    for (int i = 1; i <= 12; ++i)
        box.AddString("自选股板块 " + std::to_string(i));
    // Indices start at 0, so this selects the entries that end in 2 and 3. A range needs
    // LBS_EXTENDEDSEL.
    box.SelItemRange(true, 1, 2);
}

// ---- Bars

static void FillBars(GalleryPanel& page)
{
    page.Heading(Left, 14, "页签");
    CTabCtrl& tabs = page.Add<CTabCtrl>(0, CRect(Left, 40, Left + 360, 64));
    for (const char* text : { "常规", "颜色", "快捷键", "高级" })
        tabs.InsertItem(tabs.GetItemCount(), text);
    tabs.SetCurSel(1);
    // Seven tabs share 360 pixels, about 51 for each, against 90 in the row above.
    CTabCtrl& crowded = page.Add<CTabCtrl>(TCS_BOTTOM, CRect(Left, 78, Left + 360, 102));
    for (const char* text : { "沪深A股", "创业板", "科创板", "沪深基金", "沪深债券", "板块指数", "港股" })
        crowded.InsertItem(crowded.GetItemCount(), text);

    page.Heading(Left, 120, "工具栏");
    CToolBarCtrl& tools = page.Add<CToolBarCtrl>(TBSTYLE_LIST | TBSTYLE_TOOLTIPS, CRect(Left, 146, Left + 560, 172));
    // Raised before each use, so the four periods get 1001 to 1004 and the later buttons 1005 to
    // 1007. A button put in front would shift them all, and with them the 1002 that is checked
    // below.
    int command = 1000;
    for (const char* text : { "分时", "日线", "周线", "月线" })
        tools.AddButton({ .command = ++command, .style = TBSTYLE_CHECKGROUP, .text = text, .tip = std::string("切换到") + text });
    tools.CheckButton(1002);
    tools.AddButton({ .style = TBSTYLE_SEP });
    tools.AddButton({ .command = ++command, .text = "前复权", .tip = "按最近一次分红调整" });
    tools.AddButton({ .command = ++command, .style = TBSTYLE_DROPDOWN, .text = "多股同列" });
    // A state of 0 lacks TBSTATE_ENABLED, so the button is disabled.
    tools.AddButton({ .command = ++command, .state = 0, .text = "连接" });

    CToolBarCtrl& icons = page.Add<CToolBarCtrl>(TBSTYLE_TOOLTIPS, CRect(Left + 380, 40, Left + 560, 66));
    // The toolbar is given the address of this list, which therefore has to outlive the function.
    // Being static, it is built on the first filling and shared by later ones.
    static const CImageList pictures = [] {
        CImageList made;
        made.Create(16, 16);
        for (const int icon : { 4439, CommandQuotesPage, CommandIntradayPage, CommandKlinePage, 622, CommandConnect })
            made.AddIcon(icon);
        return made;
    }();
    icons.SetImageList(&pictures);
    // Button i shows picture i, so the order of the icons above is the order of the buttons.
    // Number 5, made from CommandConnect, is the disabled one.
    for (int i = 0; i < pictures.GetImageCount(); ++i)
        icons.AddButton({ .command = 2000 + i, .image = i, .state = i == 5 ? 0 : TBSTATE_ENABLED, .tip = "工具" });

    page.Heading(Left, 186, "状态栏");
    CStatusBarCtrl& status = page.Add<CStatusBarCtrl>(0, CRect(Left, 212, Left + 560, 236));
    // Right edges of the parts, with -1 for the end of the bar: the last part runs from 420 to
    // 560. The count given to SetParts must match this array, and the texts are set after it by
    // index.
    const int edges[] = { 150, 300, 420, -1 };
    status.SetParts(4, edges);
    status.SetText("上证 3087.53 +12.40", 0);
    status.SetTextColor(0, GetTheme().warning);
    status.SetText("深证 9683.21", 1);
    status.SetText("已连接", 2);
    status.SetText("15:00:03", 3);

    page.Heading(Left, 250, "带链接的文字");
    CRichEditCtrl& rich = page.Add<CRichEditCtrl>(ES_MULTILINE | ES_READONLY | WS_BORDER, CRect(Left, 276, Left + 560, 344));
    // Switched on before any text arrives. The blank behind the address below keeps the Chinese
    // full stop out of the link.
    rich.SetAutoURLDetect();
    rich.AppendText("公告提示 ", { .bold = true });
    rich.AppendText("年度报告已经披露, 详见 http://www.example.com/report 。\n");
    rich.AppendText("相关股票: ");
    // This link carries a target of its own, apart from the words shown, and doesn't depend on the
    // detection of addresses.
    rich.AppendText("明星电力", { .link = "code:600101" });
    rich.AppendText("  涨幅 ");
    rich.AppendText("+2.31%", { .color = GetTheme().warning });
}

// Each size must hold what its function places. The lists reach x = 420 + 170 = 590 in a width of
// 610, and the text at the foot of the bars ends at 344 in a height of 360.
static const GalleryPage pages[] = {
    { "控件", "按钮", { 600, 360 }, FillButtons },
    { "控件", "输入与数值", { 600, 360 }, FillFields },
    { "控件", "列表", { 610, 360 }, FillLists },
    { "控件", "页签与工具栏", { 600, 360 }, FillBars },
};
