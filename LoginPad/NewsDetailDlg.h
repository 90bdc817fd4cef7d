#pragma once

// Reads one message of the news strip, in the middle of the screen.

#include "platform/ui/Dialog.h"
#include "platform/web/Browser.h"

class CNewsDetailDlg : public CDialog
{
public:
    enum { IDD = 165, BrowserPane = 1005 };

    explicit CNewsDetailDlg(std::string address) : CDialog(IDD), m_address(std::move(address)) {}

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override { DDX_Control(exchange, BrowserPane, m_browser); }

    std::string m_address;
    CBrowser m_browser;
};
