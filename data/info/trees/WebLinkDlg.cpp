/*
 * Asks for a name and an address and closes with IDOK once neither is empty after trimming.
 */
#include "data/info/trees/WebLinkDlg.h"

#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

bool CWebLinkDlg::OnInitDialog()
{
    if (!caption.empty())
        SetWindowText(caption);
    return CDialog::OnInitDialog();
}

void CWebLinkDlg::DoDataExchange(CDataExchange* exchange)
{
    constexpr int longestDescription = 8;
    DDX_Text(exchange, DescriptionEdit, description);
    DDV_MaxChars(exchange, description, longestDescription);
    DDX_Text(exchange, AddressEdit, address);
}

void CWebLinkDlg::OnOK()
{
    if (!UpdateData())
        return;
    description = std::string(text::Trim(description));
    address = std::string(text::Trim(address));
    if (!description.empty() && !address.empty())
        return EndDialog(IDOK);
    ShowMessageBox(m_hWnd, "请填写完整!", MB_ICONWARNING);
    // Puts the trimmed texts back into the fields, so the user sees what was tested.
    UpdateData(false);
}
