#pragma once

// Asks for the user's network area; the host lists show only the hosts that serve it.

#include "platform/ui/Dialog.h"

class CNetAreaDlg : public CDialog
{
public:
    static constexpr int IDD = 11031;
    explicit CNetAreaDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    int m_chosen = 0;
};
