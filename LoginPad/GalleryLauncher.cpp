// The launcher in the gallery, with the pages of the project's folder "install".

#include "LoginPad/LoginPadDlg.h"
#include "LoginPad/ModifyPasswordDlg.h"
#include "LoginPad/StockReg2Dlg.h"
#include "platform/ui/Gallery.h"

namespace
{

constexpr char Group[] = "会员登录";
constexpr char Folder[] = "install\\";
constexpr CSize Room { 700, 500 };

// Whole at once, for its picture.
class CShownLogin : public CLoginPadDlg
{
public:
    CShownLogin() : CLoginPadDlg(Folder) { checksVersion = false; }

    bool OnInitDialog() override
    {
        CLoginPadDlg::OnInitDialog();
        FinishStart();
        return true;
    }
};

const GalleryPage login = GalleryPage::Popup(Group, "登录", Room, [](CWnd&) { CShownLogin().DoModal(); });
const GalleryPage signUp = GalleryPage::Popup(Group, "注册", Room, [](CWnd&) { CStockReg2Dlg(ReadLauncherSettings(Folder)).DoModal(); });
const GalleryPage password =
    GalleryPage::Popup(Group, "修改密码", Room, [](CWnd&) { CModifyPasswordDlg(ReadLauncherSettings(Folder)).DoModal(); });

} // namespace
