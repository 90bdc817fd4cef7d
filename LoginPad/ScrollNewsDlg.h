#pragma once

// The news strip in the corner of the screen, above all windows. What its page opens in a new window comes in a reader.

#include "LoginPad/LauncherSettings.h"
#include "LoginPad/NewsDetailDlg.h"
#include "LoginPad/Skin.h"

class CScrollNewsDlg : public CSkinDialog
{
public:
    enum { IDD = 151, BrowserPane = 1005 };

    explicit CScrollNewsDlg(LauncherSettings settings) : CSkinDialog(IDD, NewsGround), m_settings(std::move(settings)) {}

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override { DDX_Control(exchange, BrowserPane, m_browser); }
    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override {}
    void OnCancel() override;
    void OnNewWindow(const BrowserLink& link);

    LauncherSettings m_settings;
    CBrowser m_browser;
    std::string m_statusText; // the address of the link under the mouse
    std::vector<std::unique_ptr<CNewsDetailDlg>> m_readers;
};
