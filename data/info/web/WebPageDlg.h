#pragma once

// Windows that a page of the web fills.

#include "data/info/web/WebBrowser2.h"
#include "platform/ui/Dialog.h"

class CBrowserDlg : public CDialog
{
public:
    using CDialog::CDialog;
    bool PreTranslateMessage(MSG* message) override;

    CWebBrowser2 browser;

protected:
    bool OnInitDialog() override;
    void OnSize(unsigned, int width, int height);
    DECLARE_MESSAGE_MAP()
};

// One page, modal.
class CWebPageDlg : public CBrowserDlg
{
public:
    static constexpr int IDD = 11030;
    CWebPageDlg(CWnd* parent, std::string address) : CBrowserDlg(IDD, parent), m_address(std::move(address)) {}

protected:
    bool OnInitDialog() override;

private:
    std::string m_address;
};
