/*
 * A dialog that takes its address when constructed and opens it in its browser once the dialog is
 * initialized; later size changes are passed on to the browser.
 */
#pragma once

// One page in a modal window.

#include "data/info/WebBrowser2.h"
#include "platform/ui/Dialog.h"

class CWebPageDlg : public CDialog
{
public:
    static constexpr int IDD = 11030;
    CWebPageDlg(CWnd* parent, std::string address) : CDialog(IDD, parent), m_address(std::move(address)) {}

    CWebBrowser2 browser;

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnSize(unsigned, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    std::string m_address;
};
