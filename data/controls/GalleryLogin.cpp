// What the login and other dialogs are made of, in the gallery.

#include "data/controls/ColorLabel.h"
#include "data/controls/LinkLabel.h"
#include "data/controls/SafeCombo.h"
#include "platform/ui/Gallery.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr const char* group = "终端控件";

// Adds an edit of 150 by 22 pixels. Columns at 8, 180 and 352 thus leave 22 pixels between them.
// All edits share the number 1001, so they are told apart by the returned reference, not by their
// number.
CSafeEdit& AddEdit(GalleryPanel& panel, int x, int y, std::string_view text, std::uint32_t style = SafeDefault)
{
    auto& edit = panel.Add<CSafeEdit>();
    edit.Create(WS_VISIBLE, { x, y, x + 150, y + 22 }, &panel, 1001);
    edit.SetStyle(style);
    edit.SetText(text);
    return edit;
}

// A static object whose function fills the panel it is given. Positions are fixed within 520 by
// 190: the edits above, then the combo, the links and the labels.
const GalleryPage edits(group, "安全输入与链接", { 520, 190 }, [](GalleryPanel& panel) {
    AddEdit(panel, 8, 8, "secret");
    // Clearing SafeMasked leaves the other default bits as they are, here and in the edits below.
    AddEdit(panel, 180, 8, "13800138000", SafeDefault & ~SafeMasked);
    AddEdit(panel, 352, 8, "").SetCueBanner("请输入密码");
    AddEdit(panel, 8, 40, "只读的内容", (SafeDefault & ~SafeMasked) | SafeReadOnly);
    AddEdit(panel, 180, 40, "不可用", SafeDefault & ~SafeMasked).EnableWindow(false);
    // The selection is set on the returned edit, so the long text is already in place.
    AddEdit(panel, 352, 40, "比输入框更长的文字会滚动到光标处", SafeDefault & ~SafeMasked).SetSel(-1, 0);

    auto& combo = panel.Add<CSafeCombo>();
    // For a box of this style the height, 126 here, includes the list that drops down.
    combo.Create(CBS_DROPDOWN | WS_CHILD | WS_VISIBLE | WS_TABSTOP, { 8, 74, 158, 200 }, &panel, 1002);
    combo.ModifyEditStyle(SafeMasked, 0);
    combo.AddString("600001");
    combo.AddString("600002");
    combo.GetSafeEdit().SetText("600001");

    auto& link = panel.Add<CLinkLabel>();
    link.Create("软件主页", WS_VISIBLE, { 8, 110, 158, 126 }, &panel);
    auto& visited = panel.Add<CLinkLabel>();
    visited.Create("已打开的链接", WS_VISIBLE, { 180, 110, 330, 126 }, &panel);
    visited.SetVisited(true);
    auto& fitted = panel.Add<CLinkLabel>();
    // Set before Create, so that the label knows of it when its window is made.
    fitted.SetAdjustToFit(true);
    fitted.Create("与文字一样大", WS_VISIBLE | SS_RIGHT, { 352, 110, 500, 126 }, &panel);

    auto& red = panel.Add<CColorLabel>();
    red.Create("密码错误,请重新输入!", WS_VISIBLE, { 8, 136, 168, 152 }, &panel);
    // The colour is taken from the theme once, when the panel is filled.
    red.SetTextColor(GetTheme().warning);
    auto& bold = panel.Add<CColorLabel>();
    bold.Create("登录中...", WS_VISIBLE, { 180, 136, 330, 152 }, &panel);
    bold.SetBold(true);
    auto& ground = panel.Add<CColorLabel>();
    ground.Create("有底色的文字", WS_VISIBLE, { 352, 136, 500, 152 }, &panel);
    // Text and ground come from the same pair of theme colours, so they have to be changed
    // together.
    ground.SetTextColor(GetTheme().chosenText).SetBkColor(GetTheme().chosen);
});

} // namespace
