#include "data/layouts/SaveLayoutDlg.h"

#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

namespace
{

TEST(SaveLayoutDlg, TakesNoNameOrKeyThatAnotherLayoutHas)
{
    g_layouts = { { "A", "看盘", ScreenLayoutRecord::Custom, 1 }, { "B", "期货", ScreenLayoutRecord::Custom, 2 },
        { "D", "港股", ScreenLayoutRecord::Custom, 4 } };
    const struct { const char *name, *shortName, *keys, *message; } cases[] = {
        { "新", "X", "", "快捷命令为空，请重新输入！" },
        { "期货", "X", ".003", "名字或存盘简称有重复,请重新输入!" },
        { "新", "b", ".003", "名字或存盘简称有重复,请重新输入!" },
        { "", "X", ".003", "名字为空，请重新输入！" },
        { "新", "X", ".01", "快捷命令长度不匹配!格式为.0??" },
        { "新", "X", "0003", "快捷命令格式错误!格式为.0??" },
        { "新", "X", ".100", "快捷命令数字范围不对!格式为.0??" },
        { "新", "X", ".004", "已有版面用此快捷命令!" },
    };
    CRobot robot;
    CSaveLayoutDlg dialog;
    robot.Later([&] {
        EXPECT_EQ(dialog.GetDlgItemText(CSaveLayoutDlg::QuickCommandEdit), ".003");
        for (const auto& one : cases) {
            dialog.SetDlgItemText(CSaveLayoutDlg::NameEdit, one.name);
            dialog.SetDlgItemText(CSaveLayoutDlg::ShortNameEdit, one.shortName);
            dialog.SetDlgItemText(CSaveLayoutDlg::QuickCommandEdit, one.keys);
            dialog.OnOK();
            EXPECT_EQ(dialog.GetDlgItemText(CSaveLayoutDlg::MessageLine), one.message);
        }
        dialog.SetDlgItemText(CSaveLayoutDlg::NameEdit, "(主)上-证");
        EXPECT_EQ(dialog.GetDlgItemText(CSaveLayoutDlg::ShortNameEdit), "ZSZ");
        dialog.SetDlgItemText(CSaveLayoutDlg::NameEdit, "");
        dialog.GetDlgItem(CSaveLayoutDlg::NameEdit)->SetFocus();
        robot.Type("上证");
        dialog.SetDlgItemText(CSaveLayoutDlg::QuickCommandEdit, ".7AB");
        dialog.OnOK();
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.GetLayout().shortName, "SZ");
    EXPECT_EQ(dialog.GetLayout().number, 7);

    // A layout doesn't clash with itself.
    CSaveLayoutDlg again;
    again.Name = "期货";
    again.ShortName = "B";
    robot.Later([&] { robot.Key(VK_RETURN); });
    ASSERT_EQ(again.DoModal(), IDOK);
    EXPECT_EQ(again.GetLayout().number, 2);
    g_layouts.clear();
}

} // namespace
