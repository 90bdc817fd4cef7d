// What controls open above the rest, and the dialogs that every program has, with something in them.

#include "platform/ui/Gallery.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"

namespace
{

// Opens a drop-down list, a calendar and common dialogs with something in them. The list and the
// calendar belong to controls that are locals, so their callbacks keep handling messages until the
// popup closes; returning earlier would destroy the controls. The dialogs are modal and need no
// such loop. The options sheet takes its pages from dialog templates given as text, found by
// number.
const GalleryPage g_combo = GalleryPage::Popup("控件", "打开的下拉框", { 260, 350 }, [](CWnd& owner) {
    CComboBox combo;
    combo.Create(WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWNLIST, CRect(16, 16, 176, 200), &owner, 9);
    for (int days = 5; days <= 250; days += 5)
        combo.AddString("均线 " + std::to_string(days));
    // Entries go from 5 to 250 in steps of 5, fifty in all, so index 2 is the one for 15.
    combo.SetCurSel(2);
    combo.ShowDropDown();
    // Ends when the list closes or PumpMessages returns false. The short sleep keeps the loop from
    // taking a whole processor.
    while (combo.GetDroppedState() && PumpMessages())
        Sleep(1);
});

// Knows when the calendar was closed.
class CDateHost : public CWnd
{
public:
    // Starts as true although the calendar is not open yet: the key that opens it is handled
    // later, and false would end the waiting loop at once.
    bool isOpen = true;
    bool OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
    {
        // Once false it stays false, whatever notifications follow. Those with other codes leave
        // it as it is.
        isOpen = isOpen && reinterpret_cast<NMHDR*>(lParam)->code != DTN_CLOSEUP;
        return true;
    }
};
const GalleryPage g_calendar = GalleryPage::Popup("控件", "日历", { 260, 290 }, [](CWnd& owner) {
    CDateHost host;
    CDateTimeCtrl date;
    host.Create("DateHost", {}, WS_CHILD | WS_VISIBLE, CRect(16, 16, 176, 38), &owner, 0);
    date.Create(WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 160, 22), &host, 9);
    date.SetDate(20240930);
    // The key goes to the window with the focus, so this precedes it. F4 opens the calendar of a
    // date control.
    date.SetFocus();
    CRobot robot;
    robot.Key(VK_F4);
    while (host.isOpen && PumpMessages())
        Sleep(1);
});

// The u8 literal may have its own character type, hence the cast. UDS_AUTOBUDDY ties the spin
// control to the one before it, so it has to follow the edit field directly. The combo box's
// height of 100 includes its open list.
const templates::Source g_pages("Gallery.rc", reinterpret_cast<const char*>(u8R"rc(
95001 DIALOG 0, 0, 220, 110
CAPTION "常规"
BEGIN
    GROUPBOX    "启动", -1, 4, 4, 212, 46
    AUTOCHECKBOX "启动时自动登录(&L)", 101, 14, 16, 180, 10
    AUTOCHECKBOX "启动时显示自选股(&Z)", 102, 14, 32, 180, 10
    LTEXT       "刷新间隔(&R):", -1, 6, 62, 56, 9
    EDITTEXT    103, 64, 59, 44, 14, ES_NUMBER
    CONTROL     "", 104, "msctls_updown32", UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT, 108, 59, 10, 14
    LTEXT       "秒", -1, 112, 62, 20, 9
    LTEXT       "默认周期(&P):", -1, 6, 82, 56, 9
    COMBOBOX    105, 64, 79, 70, 100, CBS_DROPDOWNLIST
END

95002 DIALOG 0, 0, 220, 110
CAPTION "颜色"
BEGIN
    AUTORADIOBUTTON "深色(&D)", 101, 8, 8, 80, 10, WS_GROUP
    AUTORADIOBUTTON "浅色(&L)", 102, 8, 24, 80, 10
END
)rc"));

const GalleryPage g_sheet = GalleryPage::Popup("对话框", "属性页", { 40, 40 }, [](CWnd& owner) {
    // The numbers are those of the templates above. The sheet gets the addresses of the pages,
    // which have to live until DoModal returns.
    CPropertyPage general(95001), colors(95002);
    CPropertySheet sheet("选项", &owner);
    sheet.AddPage(&general);
    sheet.AddPage(&colors);
    sheet.DoModal();
});
// The filter is made of pairs of description and pattern, ended by a double bar. The unnamed
// dialog lives to the end of the statement, and so through DoModal.
const GalleryPage g_file = GalleryPage::Popup("对话框", "打开文件", { 560, 380 },
    [](CWnd& owner) { CFileDialog(true, "txt", {}, OFN_FILEMUSTEXIST, "文本文件(*.txt)|*.txt|所有文件(*.*)|*.*||", &owner).DoModal(); });
const GalleryPage g_folder =
    GalleryPage::Popup("对话框", "选择文件夹", { 400, 360 }, [](CWnd& owner) { BrowseForFolder(&owner, "选择数据导出的文件夹:"); });
const GalleryPage g_color =
    GalleryPage::Popup("对话框", "颜色", { 460, 280 }, [](CWnd& owner) { CColorDialog(RGB(76, 157, 240), 0, &owner).DoModal(); });
const GalleryPage g_font = GalleryPage::Popup("对话框", "字体", { 460, 310 }, [](CWnd& owner) { CFontDialog(nullptr, &owner).DoModal(); });
const GalleryPage g_print = GalleryPage::Popup("对话框", "打印", { 420, 240 }, [](CWnd& owner) { CPrintDialog({}, &owner).DoModal(); });

} // namespace
