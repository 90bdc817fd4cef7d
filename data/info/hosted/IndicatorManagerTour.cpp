// The tour opens the indicator manager from the desk's page and writes a formula, which it doesn't keep.

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ViewList.h"
#include "modules/api/IndicatorDesk.h"
#include "platform/ui/Scintilla.h"

namespace
{

constexpr int NameEdit = 21012, Editor = 21602;

const TourStop managerStop(280, "indicator-manager", [](CTour& tour) {
    tour.Command(CommandIndicatorDesk);
    CWnd* desk = g_viewList.ActiveView()->GetFirstChild();
    CWnd* button = desk ? desk->GetDlgItem(DeskManageButton) : nullptr;
    return button
        && tour.InDialog<CDialog>([&] { tour.robot.Click(*button); },
            [&](CDialog& manager) {
                CWnd* editor = manager.GetDlgItem(Editor);
                if (!editor)
                    return false;
                manager.SetDlgItemText(NameEdit, "日内位置");
                editor->SetWindowText("# 现价在今日区间中的位置\nspan = {最高_1} - {最低_1}\nif span == 0:\n\treturn 50\nreturn (");
                editor->SetFocus();
                editor->SendMessage(SCI_GOTOPOS, editor->SendMessage(SCI_GETLENGTH));
                tour.robot.Type("xj");
                tour.robot.Key(VK_RETURN);
                tour.robot.Type(" - {最低_1}) / span * 100");
                const bool isPicked = editor->GetWindowText().find("({现价_1} - ") != std::string::npos;
                tour.Picture();
                manager.EndDialog(IDCANCEL); // cancelled like others, it would ask about the formula
                return isPicked;
            });
});

} // namespace
