// Menus of each kind, messages and the dialogs that every program has.

#include "data/ids/FrameCommands.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Ui.h"

namespace
{

// Opens popup menus, message boxes and common dialogs, one for each gallery entry, over an owner
// window. Menus are built as locals and shown near the owner's top left corner, at a point
// converted to screen coordinates. The chosen command is returned by the call and dropped, so
// picking an entry sets nothing off. Message boxes and dialogs go through templates that turn
// fixed arguments into functions of the one form the entries need.
void Track(CMenu& menu, CWnd& owner)
{
    CPoint at { 8, 8 };
    owner.ClientToScreen(&at);
    menu.TrackPopupMenu(TPM_RETURNCMD, at.x, at.y, &owner);
}

void ShowKinds(CWnd& owner)
{
    // Moved into the main menu further down, so both of its entries are added first.
    CMenu periods;
    periods.AppendMenu(0, 21, "日线(&D)");
    periods.AppendMenu(0, 22, "周线(&W)");
    CMenu menu;
    menu.AppendTitle("操作");
    menu.AppendMenu(0, CommandIntradayPage, "分时走势(&F)\tF5");
    menu.AppendMenu(0, CommandKlinePage, "分析图(&K)\tF5");
    menu.AppendMenu(0, 622, "基本资料(&I)\tF10");
    // Entries are looked up by command number, so they have to be there already. Each of these
    // numbers also names the icon.
    for (const int id : { CommandIntradayPage, CommandKlinePage, 622 })
        menu.SetItemIcon(id, id);
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_CHECKED, 31, "显示坐标(&X)");
    menu.AppendMenu(0, 32, "不复权");
    menu.AppendMenu(0, 33, "前复权");
    // Marks 33 and clears the rest of the range from 32 to 33, so the numbers of such a group have
    // to be consecutive.
    menu.CheckMenuRadioItem(32, 33, 33, MF_BYCOMMAND);
    menu.AppendMenu(0, std::move(periods), "周期(&P)");
    menu.AppendMenu(MF_GRAYED, 34, "不能用的命令");
    menu.AppendMenu(0, 35, "红色的板块");
    menu.SetItemColor(35, GetTheme().warning);
    menu.AppendMenu(0, 36, "缺省命令");
    menu.SetDefaultItem(36);
    Track(menu, owner);
}

void ShowColumns(CWnd& owner)
{
    CMenu menu;
    // Numbers start at 1, as a result of 0 means that nothing was chosen. At 14 to a column, the
    // 40 entries make columns of 14, 14 and 12.
    for (int i = 1; i <= 40; ++i)
        menu.AppendMenu(i == 3 ? MF_CHECKED : MF_STRING, i, text::Format("板块 %d", i));
    menu.SetItemsPerColumn(14);
    Track(menu, owner);
}

// The kind is a template argument, so each kind becomes a function of its own that takes just the
// owner.
template <unsigned Kind>
void ShowMessage(CWnd& owner)
{
    owner.MessageBox("行情连接被断开,下载失败,请重新连接行情主站后进行下载!\r\n\r\n现在就连接吗?", "提示", Kind);
}

// The constructor arguments are template arguments and have to be compile-time constants, as the
// colour from RGB is. The dialog is not given the owner.
template <typename Dialog, auto... Start>
void ShowDialog(CWnd&)
{
    Dialog dialog(Start...);
    dialog.DoModal();
}

constexpr char Menus[] = "菜单", Messages[] = "消息框", Common[] = "公共对话框";
const GalleryPage pages[] = {
    GalleryPage::Popup(Menus, "各种菜单项", { 300, 380 }, ShowKinds),
    GalleryPage::Popup(Menus, "分栏", { 360, 340 }, ShowColumns),
    GalleryPage::Popup(Messages, "提示", { 40, 40 }, ShowMessage<MB_OK | MB_ICONINFORMATION>),
    GalleryPage::Popup(Messages, "询问", { 40, 40 }, ShowMessage<MB_YESNO | MB_ICONQUESTION>),
    GalleryPage::Popup(Messages, "警告", { 40, 40 }, ShowMessage<MB_OKCANCEL | MB_ICONWARNING>),
    GalleryPage::Popup(Messages, "错误", { 40, 40 }, ShowMessage<MB_OK | MB_ICONERROR>),
    GalleryPage::Popup(Common, "打开文件", { 40, 40 }, ShowDialog<CFileDialog, true>),
    GalleryPage::Popup(Common, "选择文件夹", { 40, 40 }, [](CWnd& owner) { BrowseForFolder(&owner, "请选择数据文件夹:"); }),
    GalleryPage::Popup(Common, "颜色", { 40, 40 }, ShowDialog<CColorDialog, RGB(0x4C, 0x9D, 0xF0)>),
    GalleryPage::Popup(Common, "字体", { 40, 40 }, ShowDialog<CFontDialog>),
    GalleryPage::Popup(Common, "打印", { 40, 40 }, ShowDialog<CPrintDialog>),
};

} // namespace
