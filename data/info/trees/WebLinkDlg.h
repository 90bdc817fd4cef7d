#pragma once

// One of the user's links to pages about an instrument: its name and its address.

#include "platform/ui/Dialog.h"

class CWebLinkDlg : public CDialog
{
public:
    static constexpr int IDD = 738;
    enum ControlId { DescriptionEdit = 1397, AddressEdit = 1398 };

    explicit CWebLinkDlg(CWnd* parent) : CDialog(IDD, parent) {}

    std::string caption;
    std::string description;
    std::string address;

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;
};
