#include "data/login/RiskDeclarationDlg.h"

bool CRiskDeclarationDlg::OnInitDialog()
{
    SetDlgItemText(1001, m_text);
    return true;
}
