#include "LoginPad/ScrollNewsDlg.h"

namespace
{

constexpr CSize ScreenMargin { 20, 60 };
constexpr char BlankPage[] = "about:blank";

} // namespace

bool CScrollNewsDlg::OnInitDialog()
{
    CSkinDialog::OnInitDialog();
    AddCloseLink({ 490, 5 });
    PlaceControl(BrowserPane, { 60, 7 }, { 425, 25 });

    const CSize size = GetClientRect().Size();
    SetTopMost(true);
    MoveWindow(GetSystemMetrics(SM_CXSCREEN) - size.cx - ScreenMargin.cx, GetSystemMetrics(SM_CYSCREEN) - size.cy - ScreenMargin.cy,
        size.cx, size.cy);

    m_browser.onStatusText = [this](std::string_view text) { m_statusText = text; };
    m_browser.onNewWindow = [this](const BrowserLink& link) { OnNewWindow(link); };
    m_browser.SetScrollBars(false);
    m_browser.Navigate(m_settings.folder + "webs\\rnews.html");
    return false;
}

// The dialog's own keys would close it.
bool CScrollNewsDlg::PreTranslateMessage(MSG* message)
{
    const bool isDialogKey = message->message == WM_KEYDOWN && (message->wParam == VK_ESCAPE || message->wParam == VK_RETURN);
    return isDialogKey || CSkinDialog::PreTranslateMessage(message);
}

// It never shows again, so its page need not run on.
void CScrollNewsDlg::OnCancel()
{
    ShowWindow(SW_HIDE);
    m_browser.Navigate(BlankPage);
}

void CScrollNewsDlg::OnNewWindow(const BrowserLink& link)
{
    std::string address = link.address;
    if (address.empty() || address == BlankPage)
        address = m_statusText.empty() ? m_settings.baseAddress : m_statusText;

    std::erase_if(m_readers, [](const auto& reader) { return !reader->m_hWnd; });
    CNewsDetailDlg& reader = *m_readers.emplace_back(std::make_unique<CNewsDetailDlg>(address));
    if (reader.Create(CNewsDetailDlg::IDD, this))
        reader.ShowWindow(SW_SHOW);
}
