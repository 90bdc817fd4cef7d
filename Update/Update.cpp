#include "Update/Update.h"

#include "Update/UpdateDlg.h"

bool CUpdateApp::InitInstance()
{
    CUpdateDlg dialog(GetProgramFolder(), LoadPatcher());
    m_pMainWnd = &dialog;
    dialog.DoModal();
    m_pMainWnd = nullptr;
    return false;
}
