#include "data/info/web/WebPageDlg.h"

constexpr int PageBrowser = 1803;

BEGIN_MESSAGE_MAP(CBrowserDlg, CDialog)
    ON_WM_SIZE()
END_MESSAGE_MAP()

bool CBrowserDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    browser.SubclassDlgItem(PageBrowser, this);
    browser.MoveWindow(GetClientRect());
    return true;
}

// Enter and Tab belong to the page's forms; Esc alone closes the window.
bool CBrowserDlg::PreTranslateMessage(MSG* message)
{
    const bool isPagesKey = message->message == WM_KEYDOWN && message->wParam != VK_ESCAPE;
    return !isPagesKey && CDialog::PreTranslateMessage(message);
}

void CBrowserDlg::OnSize(unsigned, int width, int height)
{
    if (browser.m_hWnd)
        browser.MoveWindow(0, 0, width, height);
}

bool CWebPageDlg::OnInitDialog()
{
    CBrowserDlg::OnInitDialog();
    browser.Navigate(m_address);
    return true;
}
