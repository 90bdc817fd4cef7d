#pragma once

// Asks the user for the login of a site, or of the proxy on the way there.

#include "platform/ui/Dialog.h"

class CSitePasswordDlg : public CDialog
{
public:
    enum Control { UserEdit = 1001, PasswordEdit = 1002, HintLabel = 1003 };
    explicit CSitePasswordDlg(CWnd* parent = nullptr) : CDialog(61007, parent) {}
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;

    bool isForProxy = false;
    std::string site; // that asks: it may be that of a picture in the page, not that of the page
    std::string user, password;
};
