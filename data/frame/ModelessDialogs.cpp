/*
 * Keeps the window handles of the open modeless dialogs, and closes, disables, renumbers or
 * messages them together. A dialog object goes with its window, so each use looks it up again from
 * the handle and has to expect null. Block and Unblock belong together through m_blocked and
 * m_inFront.
 */
#include "data/frame/ModelessDialogs.h"

#include "platform/ui/App.h"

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
    const CWnd* inFront = CWnd::GetActiveWindow();
    m_inFront = inFront ? inFront->m_hWnd : 0;
    for (const HWND window : m_windows) {
        CWnd* dialog = CWnd::FromHandle(window);
        // Only dialogs that are enabled now are noted; one that was disabled before stays so after
        // Unblock.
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
    // Whoever typed into a dialog goes on there; while it was disabled, the keyboard went to the main window.
    CWnd* inFront = CWnd::FromHandle(m_inFront);
    // If another window than the main one has become active meanwhile, it stays active.
    if (inFront && inFront != GetMainWnd() && CWnd::GetActiveWindow() == GetMainWnd())
        inFront->SetActiveWindow();
}

void CModelessDialogs::LetGoOfInstruments()
{
    // The loop runs over a copy, since destroying a window runs handlers that could change the
    // list.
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

void CModelessDialogs::SendToAll(std::uint32_t message) const
{
    for (const HWND window : m_windows)
        SendMessage(window, message, 0, 0);
}

static const InstrumentHolder renumbersDialogs([](const InstrumentHolder::Numbering& numberOf) { g_modelessDialogs.Renumber(numberOf); });

void CModelessDialogs::Keep(std::unique_ptr<CDialog> dialog)
{
    // Handles of closed windows leave the list only here.
    std::erase_if(m_windows, [](HWND window) { return !IsWindow(window); });
    // The handle has to be read before the move below empties the pointer.
    m_windows.push_back(dialog->m_hWnd);
    CWnd::KeepWithWindow(std::move(dialog));
}
