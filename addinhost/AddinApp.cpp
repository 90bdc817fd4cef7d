#include "addinhost/AddinApp.h"

#include "addinhost/HostDialog.h"

namespace
{

constexpr size_t StringRoom = 10240;
constexpr std::uint32_t LastButtonMessage = 0x0209; // the middle button's double click

} // namespace

CAddinApp& GetAddinApp()
{
    static CAddinApp app;
    return app;
}

extern "C" addin::IAddin* Addin_GetObject() { return &GetAddinApp().GetAddin(); }

CAddinApp::CAddinApp() { InstallResStringCache(&m_strings, m_addin.GetModuleState().instance, StringRoom); }

CAddinApp::~CAddinApp() { InstallResStringCache(nullptr, nullptr, StringRoom); }

bool CAddinApp::PreTranslateMessage(MSG* message)
{
    addin::IAddinPort* host = m_addin.GetHost();
    if (host && IsHeldBack(*host, *message))
        return true;

    // From the message's window outwards; the host's main window comes last, also where the message is not for it.
    const HWND main = m_addin.GetMainWindow();
    for (CWnd* window = CWnd::FromHandle(message->hwnd); window && window->m_hWnd != main;) {
        const HWND handle = window->m_hWnd;
        const bool isOwn = dynamic_cast<CHostDialog*>(window) != nullptr;
        if (isOwn ? m_addin.PreTranslateMessage(handle, message) : host && host->PreTranslateForeign(handle, message))
            return true;
        window = IsWindow(handle) && window->GetStyle() & WS_CHILD ? window->GetParent() : nullptr;
    }
    return host && main && host->PreTranslateForeign(main, message);
}

// A busy host takes no clicks.
bool CAddinApp::IsHeldBack(addin::IAddinPort& host, const MSG& message)
{
    if (message.message == WM_LBUTTONDOWN || message.message == WM_KEYDOWN)
        host.NoteUserActivity();
    if (message.message < WM_MOUSEMOVE || message.message > LastButtonMessage || !host.IsBusy())
        return false;
    const bool isMove = message.message == WM_MOUSEMOVE;
    SetCursor(isMove ? IDC_WAIT : IDC_ARROW);
    return !isMove;
}
