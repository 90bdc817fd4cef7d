#include "data/pages/AdjustDateDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/pages/ChartStates.h"
#include "data/store/settings/GlobalState.h"

enum { DatePicker = 1341, ForwardRadio = 1342, VolumeCheck = 1344 };

constexpr int dialogTemplate = 689;

CAdjustDateDlg::CAdjustDateDlg(CWnd* parent)
    : CDialog(dialogTemplate, parent), m_direction(g_charts.isBackwardFromDate), m_volumes(g_state.adjustment.volumes)
{}

void CAdjustDateDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, DatePicker, m_date);
    DDX_Radio(exchange, ForwardRadio, m_direction);
    DDX_Check(exchange, VolumeCheck, m_volumes);
}

bool CAdjustDateDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetDateTimeCtrlRange(m_date);
    m_date.SetDate(g_state.adjustment.startDate);
    return true;
}

void CAdjustDateDlg::OnOK()
{
    if (!UpdateData())
        return;
    if (const int date = m_date.GetDate())
        g_state.adjustment.startDate = date;
    g_state.adjustment.volumes = m_volumes;
    g_charts.isBackwardFromDate = m_direction == 1;
    CDialog::OnOK();
}
