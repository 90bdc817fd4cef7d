/*
 * DoDataExchange ties the edit field to m_error, a copy of the constructor's text, so the caller's
 * string need not outlive the dialog.
 */
#pragma once

// Shows why a formula was refused.

#include "platform/ui/Dialog.h"

class CErrMsgDlg : public CDialog
{
public:
    CErrMsgDlg(CWnd* parent, std::string_view error) : CDialog(ErrorDialog, parent), m_error(error) {}

private:
    static constexpr int ErrorDialog = 2723;
    static constexpr int ErrorEdit = 3083;

    void DoDataExchange(CDataExchange* exchange) override { DDX_Text(exchange, ErrorEdit, m_error); }

    std::string m_error;
};
