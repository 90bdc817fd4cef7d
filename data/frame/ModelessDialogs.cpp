#include "data/frame/ModelessDialogs.h"

#include <utility>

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

void CModelessDialogs::Block()
{
    for (const HWND window : m_windows) {
        CWnd* dialog = CWnd::FromHandle(window);
        if (dialog && dialog->IsWindowEnabled()) {
            dialog->EnableWindow(false);
            m_blocked.push_back(window);
        }
    }
}

void CModelessDialogs::Unblock()
{
    for (const HWND window : std::exchange(m_blocked, {})) {
        if (CWnd* dialog = CWnd::FromHandle(window))
            dialog->EnableWindow(true);
    }
}

void CModelessDialogs::LetGoOfInstruments()
{
    for (const HWND window : std::vector(m_windows)) {
        CWnd* dialog = CWnd::FromHandle(window);
        const auto* lasting = dynamic_cast<OutlivesLogin*>(dialog);
        if (dialog && !(lasting && lasting->CanStay()))
            dialog->DestroyWindow();
    }
}

void CModelessDialogs::Renumber(const InstrumentHolder::Numbering& numberOf) const
{
    for (const HWND window : m_windows) {
        if (auto* dialog = dynamic_cast<OutlivesLogin*>(CWnd::FromHandle(window)))
            dialog->Renumber(numberOf);
    }
}

static const InstrumentHolder renumbersDialogs([](const InstrumentHolder::Numbering& numberOf) { g_modelessDialogs.Renumber(numberOf); });

void CModelessDialogs::Keep(std::unique_ptr<CDialog> dialog)
{
    std::erase_if(m_windows, [](HWND window) { return !IsWindow(window); });
    m_windows.push_back(dialog->m_hWnd);
    CWnd::KeepWithWindow(std::move(dialog));
}
