/*
 * Fills a dialog with one browser, which must be attached by the base class's OnInitDialog before
 * it can be placed and sent to its address.
 */
#include "data/info/WebPageDlg.h"

constexpr int PageBrowser = 1803;

BEGIN_MESSAGE_MAP(CWebPageDlg, CDialog)
    ON_WM_SIZE()
END_MESSAGE_MAP()

void CWebPageDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, PageBrowser, browser); }

bool CWebPageDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    browser.MoveWindow(GetClientRect());
    browser.Navigate(m_address);
    return true;
}

void CWebPageDlg::OnSize(unsigned, int width, int height)
{
    // Sizes can arrive before the browser has a window.
    if (browser.m_hWnd)
        browser.MoveWindow(0, 0, width, height);
}
