#include "platform/ui/Robot.h"
#include "platform/ui/Theme.h"
#include "platform/ui/Ui.h"
#include "tests/Contrast.h"

#include <gtest/gtest.h>

namespace
{

// A parent that writes down what its controls tell it.
class CHost : public CWnd
{
public:
    std::vector<std::string> notes;
    std::function<void(int id, int code)> onCommand = [](int, int) {};
    std::function<LRESULT(NMHDR*)> onNotify = [](NMHDR*) { return 0; };
    std::function<void(DRAWITEMSTRUCT*)> onDraw = [](DRAWITEMSTRUCT*) {};
    CBrush ground { RGB(10, 200, 30) };
    bool colors = false;

    CHost() { Create("Host", {}, WS_OVERLAPPED | WS_VISIBLE, CRect(50, 50, 650, 450), nullptr, 0); }

    std::string Take()
    {
        std::string all;
        for (const std::string& note : std::exchange(notes, {}))
            all += (all.empty() ? "" : " ") + note;
        return all;
    }

    bool OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        notes.push_back(text::Format("%d:%d", LOWORD(wParam), HIWORD(wParam)));
        onCommand(LOWORD(wParam), HIWORD(wParam));
        return CWnd::OnCommand(wParam, lParam);
    }
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer) override
    {
        if (CWnd::OnNotify(wParam, lParam, answer))
            return true;
        auto* header = reinterpret_cast<NMHDR*>(lParam);
        *answer = onNotify(header);
        return true;
    }
    void OnDrawItem(int, DRAWITEMSTRUCT* item) { onDraw(item); }
    const CBrush* OnCtlColor(CDC* dc, CWnd*, unsigned)
    {
        if (!colors)
            return nullptr;
        dc->SetTextColor(RGB(250, 0, 0));
        return &ground;
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CHost, CWnd)
    ON_WM_DRAWITEM()
    ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

COLORREF PixelOf(CRobot& robot, CWnd& window, CPoint at)
{
    CBitmap picture;
    robot.TakePicture(window, &picture);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&picture);
    return dc.GetPixel(at.x, at.y);
}

constexpr std::uint32_t Shown = WS_VISIBLE | WS_TABSTOP;

} // namespace

TEST(Edit, TakesWhatItsKindAndLimitAllow)
{
    struct Case
    {
        std::uint32_t style;
        int limit;
        const char* typed;
        const char* text;
    };
    CRobot robot;
    for (const auto& [style, limit, typed, text] : { Case { 0, 5, "abcdefg", "abcde" }, Case { 0, 5, "中文字", "中文" },
             Case { 0, 4, "a中文", "a中" }, Case { ES_NUMBER, 0, "a1中2-3", "123" }, Case { ES_UPPERCASE, 0, "sz中a1", "SZ中A1" },
             Case { ES_READONLY, 0, "x", "" }, Case { 0, 0, "誠|億", "誠|億" } }) {
        CHost host;
        CEdit edit;
        edit.Create(style | Shown | WS_BORDER, CRect(10, 10, 200, 30), &host, 7);
        edit.SetLimitText(limit);
        edit.SetFocus();
        robot.Type(typed);
        EXPECT_EQ(edit.GetWindowText(), text) << typed;
    }
}

TEST(Edit, AWholeNumberPastedFromATableKeepsItsValue)
{
    CRobot robot;
    CHost host;
    CEdit edit;
    edit.Create(ES_NUMBER | Shown, CRect(10, 10, 200, 30), &host, 7);
    edit.SetFocus();
    SetClipboardText("1,000.50");
    robot.Key('V', CRobot::Control);
    EXPECT_EQ(edit.GetWindowText(), "1000");
}

TEST(Edit, AWholeNumberTypedWithAPointIsNeverALargerOne)
{
    CRobot robot;
    CHost host;
    CEdit edit;
    edit.Create(ES_NUMBER | Shown, CRect(10, 10, 200, 30), &host, 7);
    edit.SetFocus();
    for (const char* typed : { "5.50", "5。5" }) {
        robot.Type(typed);
        EXPECT_EQ(edit.GetWindowText(), "5") << typed;
        robot.Key(VK_BACK);
    }
    robot.Type("12");
    EXPECT_EQ(edit.GetWindowText(), "12");
}

TEST(Edit, ThatIsOnlyReadHasAFrameWhileItHasTheFocus)
{
    CRobot robot;
    CHost host;
    CEdit edit;
    CButton other;
    edit.Create(ES_READONLY | Shown | WS_BORDER, CRect(10, 10, 200, 30), &host, 7);
    other.Create("x", Shown, CRect(10, 40, 60, 60), &host, 8);
    const auto hasFrame = [&] { return PixelOf(robot, edit, { 95, 0 }) != PixelOf(robot, edit, { 95, 5 }); };
    edit.SetFocus();
    EXPECT_TRUE(hasFrame());
    other.SetFocus();
    EXPECT_FALSE(hasFrame());
}

TEST(Button, ACheckedBoxShowsThatItHasTheFocus)
{
    CRobot robot;
    CHost host;
    CButton box, other;
    for (const std::uint32_t kind : { BS_AUTOCHECKBOX, BS_AUTORADIOBUTTON }) {
        box.Create("x", kind | Shown, CRect(10, 10, 60, 30), &host, 7);
        other.Create("y", Shown, CRect(10, 40, 60, 60), &host, 8);
        box.SetCheck(BST_CHECKED);
        const auto edge = [&] { return PixelOf(robot, box, { 0, 9 }); };
        other.SetFocus();
        const COLORREF plain = edge();
        box.SetFocus();
        EXPECT_NE(edge(), plain) << kind;
        box.DestroyWindow();
        other.DestroyWindow();
    }
}

TEST(Edit, CountsBytesAndNeverSplitsACharacter)
{
    CHost host;
    CEdit edit;
    edit.Create(Shown, CRect(10, 10, 200, 30), &host, 7);
    edit.SetWindowText("a中文b");
    int start = 0, end = 0;
    edit.SetSel(2, 5); // the first lies in the middle of a character
    edit.GetSel(start, end);
    EXPECT_EQ(start, 1);
    EXPECT_EQ(end, 5);
    edit.ReplaceSel("誠");
    EXPECT_EQ(edit.GetWindowText(), "a誠b");

    CEdit lines;
    lines.Create(Shown | ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL, CRect(10, 40, 200, 140), &host, 8);
    lines.SetWindowText("一\r\n二\r\n三");
    EXPECT_EQ(lines.GetWindowText(), "一\r\n二\r\n三");
}

TEST(Button, ClicksByMouseAndKeyAndKeepsItsGroup)
{
    CRobot robot;
    CHost host;
    CButton push, first, second, other;
    push.Create("确定", Shown, CRect(10, 10, 80, 32), &host, 1);
    first.Create("一", Shown | BS_AUTORADIOBUTTON | WS_GROUP, CRect(10, 40, 80, 60), &host, 2);
    second.Create("二", Shown | BS_AUTORADIOBUTTON, CRect(10, 60, 80, 80), &host, 3);
    other.Create("三", Shown | BS_AUTORADIOBUTTON | WS_GROUP, CRect(10, 80, 80, 100), &host, 4);
    robot.Click(push);
    push.SetFocus();
    robot.Key(VK_SPACE);
    EXPECT_EQ(host.Take(), "1:0 1:0");
    // Let go outside it is no click.
    robot.Press(push, { 5, 5 });
    robot.Release(push, { 300, 300 });
    EXPECT_EQ(host.Take(), "");

    robot.Click(first);
    robot.Click(other);
    robot.Click(second);
    EXPECT_EQ(first.GetCheck(), 0);
    EXPECT_EQ(second.GetCheck(), 1);
    EXPECT_EQ(other.GetCheck(), 1);
    push.EnableWindow(false);
    robot.Click(push);
    EXPECT_EQ(host.Take(), "2:0 4:0 3:0");
}

TEST(Button, MayEndItsWindowWhenClicked)
{
    CRobot robot;
    auto host = std::make_unique<CHost>();
    CButton button;
    button.Create("关闭", Shown, CRect(10, 10, 80, 32), host.get(), 1);
    host->onCommand = [&](int, int) { host->DestroyWindow(); };
    robot.Click(button);
    robot.Rest();
    EXPECT_EQ(button.m_hWnd, 0u);
    EXPECT_EQ(host->m_hWnd, 0u);
}

TEST(ListBox, SortsByBytesAndTellsWhatTheUserChose)
{
    CRobot robot;
    CHost host;
    CListBox list;
    list.Create(Shown | LBS_STANDARD, CRect(10, 10, 200, 200), &host, 5);
    for (const char* name : { "整数", "字符串", "浮点", "日期" })
        list.SetItemData(list.AddString(name), static_cast<unsigned char>(name[0]));
    // By the bytes of the texts, and so by their sound.
    EXPECT_EQ(list.GetText(0) + list.GetText(1) + list.GetText(2) + list.GetText(3), "浮点日期整数字符串");
    EXPECT_EQ(list.GetItemData(0), 0xB8u);
    list.SetCurSel(0);
    EXPECT_EQ(host.Take(), "") << "changes by code are not told";
    CRect row;
    list.GetItemRect(2, &row);
    robot.Click(list, row.CenterPoint());
    robot.Key(VK_UP);
    EXPECT_EQ(list.GetCurSel(), 1);
    EXPECT_EQ(host.Take(), "5:4 5:1 5:1");
    EXPECT_EQ(list.FindString(1, "浮"), 0) << "goes on from the top";
}

TEST(ListBox, ArrowsBeginWithTheFirstRow)
{
    CRobot robot;
    CHost host;
    CListBox list;
    list.Create(Shown | LBS_NOTIFY, CRect(10, 10, 200, 200), &host, 5);
    for (const char* name : { "日线", "周线", "月线" })
        list.AddString(name);
    list.SetFocus();
    for (const auto& [key, chosen] : { std::pair(VK_DOWN, 0), { VK_DOWN, 1 }, { VK_UP, 0 } }) {
        robot.Key(key);
        EXPECT_EQ(list.GetCurSel(), chosen);
    }
}

TEST(ListBox, ExtendsAndTogglesSeveral)
{
    CRobot robot;
    CHost host;
    CListBox list;
    list.Create(Shown | LBS_NOTIFY | LBS_EXTENDEDSEL, CRect(10, 10, 200, 200), &host, 5);
    for (int i = 0; i < 8; ++i)
        list.AddString(std::to_string(i));
    const auto rowAt = [&](int index) {
        CRect row;
        list.GetItemRect(index, &row);
        return row.CenterPoint();
    };
    const auto chosen = [&] {
        std::string rows;
        for (int i = 0; i < list.GetCount(); ++i)
            rows += list.GetSel(i) ? list.GetText(i) : "";
        return rows;
    };
    robot.Click(list, rowAt(1));
    robot.Click(list, rowAt(4), VK_LBUTTON, CRobot::Shift);
    EXPECT_EQ(chosen(), "1234");
    robot.Click(list, rowAt(2), VK_LBUTTON, CRobot::Control);
    robot.Click(list, rowAt(6), VK_LBUTTON, CRobot::Control);
    EXPECT_EQ(chosen(), "1346");
}

TEST(ComboBox, ChoosesByKeysInTheOpenListAndOutsideIt)
{
    CRobot robot;
    CHost host;
    CComboBox combo;
    combo.Create(Shown | CBS_DROPDOWNLIST, CRect(10, 10, 200, 200), &host, 6);
    for (const char* name : { "日线", "周线", "月线" })
        combo.AddString(name);
    combo.SetCurSel(0);
    combo.SetFocus();
    host.Take();
    robot.Key(VK_DOWN);
    EXPECT_EQ(combo.GetCurSel(), 1);
    EXPECT_EQ(host.Take(), "6:9 6:1");

    robot.Key(VK_F4);
    EXPECT_TRUE(combo.GetDroppedState());
    robot.Key(VK_DOWN);
    EXPECT_EQ(combo.GetCurSel(), 1) << "not before it is taken";
    robot.Key(VK_RETURN);
    EXPECT_FALSE(combo.GetDroppedState());
    EXPECT_EQ(combo.GetWindowText(), "月线");
    EXPECT_EQ(host.Take(), "6:7 6:9 6:8 6:1");

    robot.Key(VK_F4);
    robot.Key(VK_UP);
    robot.Key(VK_ESCAPE);
    EXPECT_EQ(combo.GetCurSel(), 2);

    for (const char* name : { "1分钟", "5分钟", "15分钟" })
        combo.AddString(name);
    robot.Type("15");
    EXPECT_EQ(combo.GetWindowText(), "15分钟");
}

TEST(ComboBox, TurnsWithTheWheelAndStaysWhereItEnds)
{
    CRobot robot;
    CHost host;
    CComboBox combo;
    combo.Create(Shown | CBS_DROPDOWNLIST, CRect(10, 10, 200, 200), &host, 6);
    combo.SetFocus();
    robot.Wheel(combo, { 5, 5 }, -1);
    EXPECT_EQ(combo.GetCurSel(), CB_ERR) << "nothing to choose";
    combo.AddString("日线");
    combo.AddString("周线");
    for (const auto& [notches, chosen] : { std::pair(-1, 0), { -1, 1 }, { -1, 1 }, { 1, 0 }, { 1, 0 } }) {
        robot.Wheel(combo, { 5, 5 }, notches);
        EXPECT_EQ(combo.GetCurSel(), chosen);
    }
}

TEST(ComboBox, HoldsTypedTextBesideItsList)
{
    CRobot robot;
    CHost host;
    CComboBox combo;
    combo.Create(Shown | CBS_DROPDOWN, CRect(10, 10, 200, 200), &host, 6);
    combo.AddString("上证指数");
    combo.SetCurSel(0);
    combo.LimitText(4);
    combo.SetFocus();
    ASSERT_TRUE(combo.GetEditCtrl());
    EXPECT_EQ(combo.GetEditCtrl()->GetDlgCtrlID(), 1001);
    EXPECT_EQ(CWnd::GetFocus(), combo.GetEditCtrl());
    host.Take();
    robot.Type("深圳成指"); // replaces what was there
    EXPECT_EQ(combo.GetWindowText(), "深圳");
    EXPECT_EQ(combo.GetCurSel(), CB_ERR);
    EXPECT_EQ(host.Take().substr(0, 7), "6:6 6:5");
}

TEST(ComboBox, WorksOnWhenAnotherObjectTakesItsEditOver)
{
    CHost host;
    CComboBox combo;
    combo.Create(Shown | CBS_DROPDOWN, CRect(10, 10, 200, 200), &host, 6);
    CEdit own;
    ASSERT_TRUE(own.SubclassWindow(combo.GetEditCtrl()->m_hWnd));
    combo.AddString("600000");
    combo.SetCurSel(0);
    EXPECT_EQ(own.GetWindowText(), "600000");
    EXPECT_EQ(combo.GetEditCtrl(), &own);
}

TEST(ListView, SortsRowsWithAllThatBelongsToThem)
{
    CRobot robot;
    CHost host;
    CListCtrl list;
    list.Create(Shown | LVS_REPORT, CRect(10, 10, 400, 300), &host, 9);
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
    list.InsertColumn(0, "代码", LVCFMT_LEFT, 100);
    list.InsertColumn(1, "现价", LVCFMT_RIGHT, 100);
    for (const int price : { 30, 10, 20 }) {
        const int row = list.InsertItem(list.GetItemCount(), "6000" + std::to_string(price));
        list.SetItemText(row, 1, std::to_string(price));
        list.SetItemData(row, static_cast<std::uintptr_t>(price));
    }
    list.SetCheck(0);
    list.SetItemState(1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    int clicked = -1;
    host.onNotify = [&](NMHDR* header) {
        if (header->code == LVN_COLUMNCLICK)
            clicked = reinterpret_cast<NMLISTVIEW*>(header)->iSubItem;
        return 0;
    };
    CRect column;
    list.GetHeaderCtrl()->GetItemRect(1, &column);
    robot.Click(*list.GetHeaderCtrl(), column.CenterPoint());
    EXPECT_EQ(clicked, 1);

    list.SortItems([](LPARAM a, LPARAM b, LPARAM sign) { return static_cast<int>((a - b) * sign); }, 1);
    EXPECT_EQ(list.GetItemText(0, 1) + list.GetItemText(1, 1) + list.GetItemText(2, 1), "102030");
    EXPECT_TRUE(list.GetCheck(2));
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 0);
}

TEST(ListView, TellsChoiceChecksAndDoubleClicks)
{
    CRobot robot;
    CHost host;
    CListCtrl list;
    list.Create(Shown | LVS_REPORT | LVS_SINGLESEL, CRect(10, 10, 400, 300), &host, 9);
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
    list.InsertColumn(0, "名称", LVCFMT_LEFT, 200);
    for (int i = 0; i < 5; ++i)
        list.InsertItem(i, "行" + std::to_string(i));
    std::string told;
    host.onNotify = [&](NMHDR* header) {
        const auto& notice = *reinterpret_cast<NMLISTVIEW*>(header);
        if (header->code == LVN_ITEMCHANGED)
            told += text::Format("%d%s ", notice.iItem,
                notice.uNewState & LVIS_STATEIMAGEMASK ? (notice.uNewState & 0x2000 ? "+" : "-")
                    : notice.uNewState & LVIS_SELECTED ? "!"
                                                       : "");
        else if (header->code == NM_DBLCLK)
            told += text::Format("double%d ", notice.iItem);
        return 0;
    };
    CRect row;
    list.GetItemRect(2, &row);
    robot.Click(list, { row.left + 60, row.CenterPoint().y });
    robot.Click(list, { row.left + 10, row.CenterPoint().y }); // the check box
    robot.DoubleClick(list, { row.left + 60, row.CenterPoint().y });
    EXPECT_EQ(told, "2! 2+ double2 ");
    EXPECT_TRUE(list.GetCheck(2));
}

TEST(ListView, AColouredCellCanBeReadOnTheChosenRow)
{
    CRobot robot;
    CHost host;
    for (const Theme* theme : { &LightTheme, &DarkTheme }) {
        SetTheme(*theme);
        CListCtrl list;
        list.Create(Shown | LVS_REPORT | LVS_SINGLESEL, CRect(10, 10, 400, 300), &host, 9);
        list.InsertColumn(0, "盈亏", LVCFMT_LEFT, 200);
        list.InsertItem(0, "国国国");
        list.SetItemColors(0, 0, theme->warning);
        list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        CRect row;
        list.GetItemRect(0, &row);
        CBitmap picture;
        robot.TakePicture(list, &picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        double best = 0;
        for (int y = row.top; y < row.bottom; ++y)
            for (int x = row.left; x < row.left + 60; ++x)
                best = std::max(best, Contrast(dc.GetPixel(x, y), theme->chosen));
        EXPECT_GE(best, 4.4) << "but for the smoothing of its edges 4.5, " << (theme->isDark ? "dark" : "light");
        EXPECT_LT(best, 6) << "it is red no more";
    }
}

TEST(TreeView, OpensChoosesAndAsksBefore)
{
    CRobot robot;
    CHost host;
    CTreeCtrl tree;
    tree.Create(Shown | TVS_HASBUTTONS, CRect(10, 10, 300, 300), &host, 9);
    const HTREEITEM root = tree.InsertItem("公式");
    const HTREEITEM trend = tree.InsertItem("趋势", root);
    const HTREEITEM energy = tree.InsertItem("能量", root);
    tree.SetItemData(energy, 77);
    tree.SelectItem(root);
    tree.SetFocus();
    robot.Key(VK_RIGHT); // opens
    robot.Key(VK_RIGHT); // into it
    EXPECT_EQ(tree.GetSelectedItem(), trend);
    host.onNotify = [](NMHDR* header) { return header->code == TVN_SELCHANGING; };
    robot.Key(VK_DOWN);
    EXPECT_EQ(tree.GetSelectedItem(), trend) << "the parent said no";
    host.onNotify = [](NMHDR*) { return 0; };
    robot.Key(VK_DOWN);
    EXPECT_EQ(tree.GetItemData(tree.GetSelectedItem()), 77u);
    // Closing what holds the chosen one chooses the closed one.
    tree.Expand(root, TVE_COLLAPSE);
    EXPECT_EQ(tree.GetSelectedItem(), root);
    tree.DeleteItem(root);
    EXPECT_EQ(tree.GetCount(), 0);
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
}

TEST(Tab, StaysWhenTheParentWantsIt)
{
    CRobot robot;
    CHost host;
    CTabCtrl tab;
    tab.Create(Shown, CRect(10, 10, 400, 34), &host, 9);
    for (int i = 0; i < 3; ++i)
        tab.InsertItem(i, "第" + std::to_string(i) + "页");
    bool stays = true;
    int changes = 0;
    host.onNotify = [&](NMHDR* header) {
        changes += header->code == TCN_SELCHANGE;
        return header->code == TCN_SELCHANGING && stays;
    };
    CRect place;
    tab.GetItemRect(2, &place);
    robot.Click(tab, place.CenterPoint());
    EXPECT_EQ(tab.GetCurSel(), 0);
    stays = false;
    robot.Click(tab, place.CenterPoint());
    EXPECT_EQ(tab.GetCurSel(), 2);
    EXPECT_EQ(changes, 1);
}

TEST(Spin, StepsItsBuddyWithinTheRange)
{
    CRobot robot;
    CHost host;
    CEdit edit;
    CSpinButtonCtrl spin;
    edit.Create(Shown | WS_BORDER | ES_NUMBER, CRect(10, 10, 80, 30), &host, 3);
    spin.Create(WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_AUTOBUDDY, CRect(0, 0, 16, 20), &host, 4);
    spin.SetRange(1, 10);
    spin.SetPos(9);
    const CPoint up { 7, 4 };
    robot.Click(spin, up);
    robot.Click(spin, up);
    EXPECT_EQ(edit.GetWindowText(), "10");
    edit.SetWindowText("4"); // typed since
    host.onNotify = [](NMHDR* header) {
        if (header->code == UDN_DELTAPOS)
            reinterpret_cast<NMUPDOWN*>(header)->iDelta *= 3;
        return 0;
    };
    robot.Click(spin, up);
    EXPECT_EQ(spin.GetPos(), 7);
}

TEST(Spin, ArrowKeysInTheBuddyStepItWhereTheStyleAsks)
{
    CRobot robot;
    CHost host;
    CEdit edit, plainEdit, laterEdit;
    CSpinButtonCtrl spin, plainSpin;
    edit.Create(Shown, CRect(10, 10, 80, 30), &host, 3);
    spin.Create(WS_VISIBLE | UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ARROWKEYS, CRect(80, 10, 96, 30), &host, 4);
    plainEdit.Create(Shown, CRect(10, 40, 80, 60), &host, 5);
    plainSpin.Create(WS_VISIBLE | UDS_SETBUDDYINT | UDS_AUTOBUDDY, CRect(80, 40, 96, 60), &host, 6);
    laterEdit.Create(Shown, CRect(10, 70, 80, 90), &host, 7);
    for (CSpinButtonCtrl* one : { &spin, &plainSpin }) {
        one->SetRange(1, 10);
        one->SetPos(8);
    }
    const auto press = [&](CEdit& in, std::initializer_list<int> keys) {
        in.SetFocus();
        for (const int key : keys)
            robot.Key(key);
        return in.GetWindowText();
    };
    EXPECT_EQ(press(edit, { VK_UP }), "9");
    EXPECT_EQ(press(edit, { VK_UP, VK_UP, VK_DOWN, VK_LEFT }), "9") << "it stops at 10";
    EXPECT_EQ(press(plainEdit, { VK_UP }), "8");

    spin.EnableWindow(false);
    EXPECT_EQ(press(edit, { VK_DOWN }), "9");
    spin.EnableWindow(true);
    spin.SetBuddy(&laterEdit);
    laterEdit.SetWindowText("4");
    EXPECT_EQ(press(edit, { VK_DOWN }), "9");
    EXPECT_EQ(press(laterEdit, { VK_DOWN }), "3");
}

TEST(DateTime, TakesDigitsAndKeepsToItsRange)
{
    CRobot robot;
    CHost host;
    CDateTimeCtrl date;
    date.Create(Shown, CRect(10, 10, 130, 32), &host, 3);
    date.SetDateRange(20200101, 20241231);
    EXPECT_FALSE(date.SetDate(20250101));
    ASSERT_TRUE(date.SetDate(20240131));
    date.SetFocus();
    robot.Key(VK_RIGHT);
    robot.Type("2"); // February has no 31st, and no month begins with 2
    EXPECT_EQ(date.GetDate(), 20240229);
    robot.Type("15");
    EXPECT_EQ(date.GetDate(), 20240215);
    robot.Key(VK_LEFT);
    robot.Key(VK_LEFT);
    for (int i = 0; i < 3; ++i)
        robot.Key(VK_UP);
    EXPECT_EQ(date.GetDate(), 20240215);
    robot.Click(date, { 95, 11 }); // beside the day, not on it
    robot.Key(VK_UP);
    EXPECT_EQ(date.GetDate(), 20240216);
}

TEST(Controls, AskTheirParentForColours)
{
    CRobot robot;
    CHost host;
    CStatic label;
    label.Create("", WS_VISIBLE, CRect(100, 100, 200, 130), &host);
    const COLORREF before = PixelOf(robot, label, { 50, 15 });
    host.colors = true;
    label.Invalidate();
    EXPECT_NE(before, host.ground.m_color);
    EXPECT_EQ(PixelOf(robot, label, { 50, 15 }), host.ground.m_color);
}

TEST(Controls, LetTheirParentDrawItems)
{
    CRobot robot;
    CHost host;
    host.onDraw = [](DRAWITEMSTRUCT* item) {
        item->dc->FillSolidRect(item->rcItem, static_cast<COLORREF>(item->itemData));
        if (item->itemState & ODS_SELECTED)
            item->dc->FillSolidRect(CRect(item->rcItem.left, item->rcItem.top, item->rcItem.left + 10, item->rcItem.bottom), RGB(1, 2, 3));
    };
    CListBox list;
    list.Create(Shown | LBS_OWNERDRAWFIXED | LBS_NOTIFY, CRect(10, 10, 200, 200), &host, 5);
    list.SetItemData(list.AddString("a"), RGB(200, 100, 50));
    list.SetItemData(list.AddString("b"), RGB(50, 100, 200));
    list.SetCurSel(1);
    CRect row;
    list.GetItemRect(1, &row);
    EXPECT_EQ(PixelOf(robot, list, row.CenterPoint()), RGB(50, 100, 200));
    EXPECT_EQ(PixelOf(robot, list, { row.left + 3, row.CenterPoint().y }), RGB(1, 2, 3));
    list.GetItemRect(0, &row);
    EXPECT_EQ(PixelOf(robot, list, { row.left + 3, row.CenterPoint().y }), RGB(200, 100, 50));
}

namespace
{

class CSelfHandlingList : public CListCtrl
{
public:
    int clicks = 0;
    bool OnColumn(NMHDR*, LRESULT*) { return ++clicks, true; }
    void OnColumnClick(NMHDR* header, LRESULT* answer) { OnColumn(header, answer); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CSelfHandlingList, CListCtrl)
    ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, OnColumnClick)
END_MESSAGE_MAP()

} // namespace

TEST(Controls, HandleTheirOwnNoticesBeforeTheParent)
{
    CRobot robot;
    CHost host;
    CSelfHandlingList list;
    list.Create(Shown | LVS_REPORT, CRect(10, 10, 400, 300), &host, 9);
    list.InsertColumn(0, "名称", LVCFMT_LEFT, 200);
    int atParent = 0;
    host.onNotify = [&](NMHDR* header) { return atParent += header->code == LVN_COLUMNCLICK, 0; };
    robot.Click(*list.GetHeaderCtrl(), { 40, 10 });
    EXPECT_EQ(list.clicks, 1);
    EXPECT_EQ(atParent, 0);
}

TEST(RichEdit, CountsBytesAndTellsLinks)
{
    CRobot robot;
    CHost host;
    CRichEditCtrl rich;
    rich.Create(Shown | ES_MULTILINE | ES_READONLY, CRect(10, 10, 400, 200), &host, 9);
    rich.SetAutoURLDetect();
    const std::string text = "公告: http://a.cn/x 全文\r\n第二行";
    rich.SetWindowText(text);
    EXPECT_EQ(rich.GetWindowText(), text);
    EXPECT_EQ(rich.GetTextRange(20, 24), "全文");

    rich.AppendText("\r\n详情", {});
    rich.AppendText("查看", { .link = "cmd:12" });
    std::string target;
    host.onNotify = [&](NMHDR* header) {
        if (header->code == EN_LINK && reinterpret_cast<ENLINK*>(header)->msg == WM_LBUTTONUP)
            target += reinterpret_cast<ENLINK*>(header)->target + "|" + reinterpret_cast<ENLINK*>(header)->text;
        return 0;
    };
    robot.Rest();
    robot.Click(rich, { 4 + 5 * 12 + 20, 12 });
    EXPECT_EQ(target, "http://a.cn/x|http://a.cn/x");
}

TEST(ToolBar, SendsCommandsAndKeepsOneOfAGroupDown)
{
    CRobot robot;
    CHost host;
    CToolBarCtrl bar;
    bar.Create(WS_VISIBLE | TBSTYLE_WRAPABLE, CRect(0, 0, 400, 26), &host, 9);
    for (int i = 0; i < 3; ++i)
        bar.AddButton({ .command = 100 + i, .style = TBSTYLE_CHECKGROUP, .text = "周期" + std::to_string(i) });
    CRect place;
    bar.GetItemRect(1, &place);
    robot.Click(bar, place.CenterPoint());
    bar.GetItemRect(2, &place);
    robot.Click(bar, place.CenterPoint());
    EXPECT_EQ(host.Take(), "101:0 102:0");
    EXPECT_FALSE(bar.IsButtonChecked(101));
    EXPECT_TRUE(bar.IsButtonChecked(102));
    EXPECT_EQ(bar.GetHeightForWidth(place.Width() + 10), 3 * bar.GetHeightForWidth(400));
}

TEST(ToolTip, ShowsOverItsRectangleAndHidesBesideIt)
{
    CRobot robot;
    CHost host;
    CToolTipCtrl tip;
    ASSERT_TRUE(tip.Create(&host));
    tip.SetDelayTime(TTDT_INITIAL, 1);
    const CRect place(100, 100, 150, 150);
    tip.AddTool(&host, "最高 12.50\r\n最低 12.10", &place, 3);
    robot.MoveTo(host, { 120, 120 });
    EXPECT_TRUE(robot.WaitUntil([&] { return tip.IsShown(); }));
    robot.MoveTo(host, { 300, 300 });
    EXPECT_FALSE(tip.IsShown());
}
