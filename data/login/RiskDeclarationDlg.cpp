/*
 * Shows the text given to the constructor in the dialog's text control.
 */
#include "data/login/RiskDeclarationDlg.h"

bool CRiskDeclarationDlg::OnInitDialog()
{
    constexpr int textControl = 1001;
    SetDlgItemText(textControl, m_text);
    return true;
}
