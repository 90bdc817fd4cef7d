/*
 * Offers the network areas known to g_customCommands as radio buttons and passes the chosen area's
 * id to ChooseArea. One index serves as button offset, m_chosen and argument of GetArea, so button
 * i must stay area i.
 */
#include "data/login/NetAreaDlg.h"

#include "data/quote/CustomCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

constexpr int FirstArea = 1373;
constexpr int AreaButtons = 7;

void CNetAreaDlg::DoDataExchange(CDataExchange* exchange) { DDX_Radio(exchange, FirstArea, m_chosen); }

bool CNetAreaDlg::OnInitDialog()
{
    SetWindowText(g_state.productName + " 选择网络区域");
    m_chosen = g_customCommands.GetAreaIndex(g_currentArea);
    for (int i = 0; i < AreaButtons; ++i) {
        const NetworkArea* area = g_customCommands.GetArea(i);
        ShowDlgItem(FirstArea + i, area != nullptr);
        if (area)
            SetDlgItemText(FirstArea + i, text::Format("%d.%s", area->id, area->description.c_str()));
    }
    // m_chosen is set before this call, since the base class carries it to the buttons through
    // DoDataExchange.
    return CDialog::OnInitDialog();
}

void CNetAreaDlg::OnOK()
{
    // UpdateData brings the picked button into m_chosen; without an area behind it the dialog
    // stays open.
    const NetworkArea* area = UpdateData(true) ? g_customCommands.GetArea(m_chosen) : nullptr;
    if (!area)
        return;
    ChooseArea(area->id);
    const char* name = area->name.c_str();
    ShowMessageBox(m_hWnd,
        text::Format(
            "您当前选择的网络区域是：%s\r\n本系统中所有使用的主站将按[%s]进行过滤。\r\n\r\n重要提示：\r\n如果您的网络区域变化了，请在通讯设置中更改网络区域。",
            name, name),
        MB_ICONINFORMATION);
    EndDialog(IDOK);
}
