// A window's access to the controls inside, and taking windows over.

#include "platform/ui/Controls.h"
#include "platform/ui/native/Window.h"

#include "platform/base/Text.h"

#include <charconv>

// Moves a window from the object that holds it to this one. Refused when this object already has a
// window, the handle is unknown or the window is being destroyed.
bool CWnd::SubclassWindow(HWND handle)
{
    Window* window = Window::Find(handle);
    if (m_hWnd || !window || window->destroying)
        return false;
    if (m_window)
        m_window->wnd = nullptr; // destroyed, but a handler of the old window still runs
    // A window has one object: the former one loses its handle and counts as having no window from
    // here on.
    if (CWnd* before = std::exchange(window->wnd, this)) {
        before->m_hWnd = 0;
        before->m_window = nullptr;
    }
    m_window = window;
    m_hWnd = handle;
    // Comes after both links are set, so that an override can already use the window.
    PreSubclassWindow();
    if (window->isControl)
        return true;
    // What a window of the program's own set up lies in the object that let go: this one sets itself up anew.
    while (CWnd* child = GetFirstChild())
        child->DestroyWindow();
    const CRect rect = GetClientRect();
    CREATESTRUCT how { 0, 0, rect.Width(), rect.Height(), window->style, window->exStyle, window->className, window->text,
        window->parent ? window->parent->handle : 0, window->id };
    SendMessage(WM_CREATE, 0, reinterpret_cast<LPARAM>(&how));
    // A handler of WM_CREATE may have let the window go, so the handle is asked again here and for
    // the answer.
    if (m_hWnd)
        SendMessage(WM_SIZE, SIZE_RESTORED, MAKELPARAM(rect.Width(), rect.Height()));
    return m_hWnd != 0;
}

bool CWnd::SubclassDlgItem(int id, CWnd* parent)
{
    const CWnd* item = parent ? parent->GetDlgItem(id) : nullptr;
    return item && SubclassWindow(item->m_hWnd);
}

void CWnd::SetDlgItemText(int id, std::string_view text)
{
    if (CWnd* item = GetDlgItem(id))
        item->SetWindowText(text);
}

std::string CWnd::GetDlgItemText(int id) const
{
    const CWnd* item = GetDlgItem(id);
    return item ? item->GetWindowText() : std::string();
}

void CWnd::SetDlgItemInt(int id, int value, bool isSigned)
{
    // Unsigned, -1 is written as 4294967295, which GetDlgItemInt reads back as -1 when it is
    // unsigned, too.
    SetDlgItemText(id, isSigned ? std::to_string(value) : std::to_string(static_cast<unsigned>(value)));
}

int CWnd::GetDlgItemInt(int id, bool* valid, bool isSigned) const
{
    const std::string text = GetDlgItemText(id);
    const std::string_view digits = text::Trim(text);
    std::int64_t value = 0;
    const auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // The whole text must be a number that fits: "12a" and an empty text fail. 3000000000 fails as
    // signed; as unsigned it passes and is returned as -1294967296, to be cast by the caller.
    const bool isNumber = error == std::errc() && stop == digits.data() + digits.size()
        && (isSigned ? value == static_cast<int>(value) : value == static_cast<std::int64_t>(static_cast<unsigned>(value)));
    if (valid)
        *valid = isNumber;
    // A 0 may be typed or stand for a failure; only valid tells them apart.
    return isNumber ? static_cast<int>(value) : 0;
}

void CWnd::CheckDlgButton(int id, int state)
{
    if (CWnd* item = GetDlgItem(id))
        item->SendMessage(BM_SETCHECK, static_cast<WPARAM>(state));
}

int CWnd::IsDlgButtonChecked(int id) const
{
    CWnd* item = GetDlgItem(id);
    return item ? static_cast<int>(item->SendMessage(BM_GETCHECK)) : 0;
}

void CWnd::CheckRadioButton(int first, int last, int chosen)
{
    // The ids must follow one another. A chosen id outside the range clears them all.
    for (int id = first; id <= last; ++id)
        CheckDlgButton(id, id == chosen);
}

void CWnd::ShowDlgItem(int id, bool show)
{
    if (CWnd* item = GetDlgItem(id))
        item->ShowWindow(show ? SW_SHOWNOACTIVATE : SW_HIDE);
}

void CWnd::EnableDlgItem(int id, bool on)
{
    if (CWnd* item = GetDlgItem(id))
        item->EnableWindow(on);
}
