/*
 * Two dialogs that ask for a line of text, the second with a button that puts a chosen file's path
 * into it.
 */
#include "data/controls/TextInputDlg.h"

#include "platform/base/DesktopPath.h"
#include "platform/ui/CommonDialogs.h"

enum { PromptText = 1035, LineEdit = 1036, BrowseButton = 1603 };

BEGIN_MESSAGE_MAP(CTextInputDlg, CDialog)
    ON_EN_CHANGE(LineEdit, OnEdit)
END_MESSAGE_MAP()

bool CTextInputDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(Title);
    SetDlgItemText(PromptText, Prompt);
    // Cleared last, because filling the line during the set-up can itself raise the change message
    // that sets it.
    IsEdited = false;
    return true;
}

void CTextInputDlg::DoDataExchange(CDataExchange* exchange) { DDX_Text(exchange, LineEdit, Text); }

BEGIN_MESSAGE_MAP(CTextInputBrowseDlg, CTextInputDlg)
    ON_BN_CLICKED(BrowseButton, OnBrowse)
END_MESSAGE_MAP()

bool CTextInputBrowseDlg::OnInitDialog()
{
    CTextInputDlg::OnInitDialog();
    ShowDlgItem(BrowseButton, ShowBrowse);
    return true;
}

void CTextInputBrowseDlg::OnBrowse()
{
    CFileDialog dialog(true, {}, {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, Filter, this);
    // Cancelling leaves Text and IsEdited as they were.
    if (dialog.DoModal() != IDOK)
        return;
    IsEdited = true;
    Text = ShowPath(dialog.GetPathName());
    // Copies Text into the line, replacing whatever was typed there.
    UpdateData(false);
}
