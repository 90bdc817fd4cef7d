#include "LoginPad/NewsDetailDlg.h"

bool CNewsDetailDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CRect place;
    GetWindowRect(&place);
    const CPoint corner((GetSystemMetrics(SM_CXSCREEN) - place.Width()) / 2, (GetSystemMetrics(SM_CYSCREEN) - place.Height()) / 2);
    MoveWindow({ corner, place.Size() });
    m_browser.Navigate(m_address);
    return true;
}
