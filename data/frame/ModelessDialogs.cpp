#include "data/frame/ModelessDialogs.h"

void CModelessDialogs::Close(WPARAM object)
{
    for (const HWND window : m_windows) {
        CWnd* dialog = CWnd::FromHandle(window);
        if (dialog && reinterpret_cast<WPARAM>(dialog) == object) {
            dialog->DestroyWindow();
            return;
        }
    }
}

void CModelessDialogs::LetGoOfInstruments()
{
    for (const HWND window : std::vector(m_windows)) {
        if (CWnd* dialog = CWnd::FromHandle(window); dialog && !dynamic_cast<KnowsNoInstruments*>(dialog))
            dialog->DestroyWindow();
    }
}

void CModelessDialogs::Keep(std::unique_ptr<CDialog> dialog)
{
    std::erase_if(m_windows, [](HWND window) { return !IsWindow(window); });
    m_windows.push_back(dialog->m_hWnd);
    CWnd::KeepWithWindow(std::move(dialog));
}
