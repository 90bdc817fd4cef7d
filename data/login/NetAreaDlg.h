#pragma once

// Asks for the user's network area; the host lists show only the hosts that serve it.

#include "platform/ui/Dialog.h"

class CNetAreaDlg : public CDialog
{
public:
    explicit CNetAreaDlg(CWnd* parent = nullptr) : CDialog(11031, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    int m_chosen = 0;
};
