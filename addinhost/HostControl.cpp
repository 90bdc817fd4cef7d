#include "addinhost/HostControl.h"

#include "platform/ui/TabOrder.h"

#include <utility>

void CHostControl::Replace(addin::IAddinPort& host, CWnd& dialog, int id)
{
    constexpr size_t longestText = 259;
    CWnd* item = dialog.GetDlgItem(id);
    if (!item || GetWnd())
        return;
    Destroy();
    m_host = &host;
    m_window = item->m_hWnd;

    CRect rect;
    item->GetWindowRect(&rect);
    dialog.ScreenToClient(&rect);
    if (rect.IsRectEmpty())
        return;
    const std::string text(text::Cut(item->GetWindowText(), longestText));
    m_control = host.CreateControl(m_className, dialog.m_hWnd, rect, id, item->GetStyle(), text.c_str());
    CWnd* made = m_control ? CWnd::FromHandle(m_control->GetWindow()) : nullptr;
    if (!made)
        return Destroy();

    PlaceBehind(*made, *item);
    item->DestroyWindow();
    m_window = made->m_hWnd;
    m_interface = m_control->GetInterface(0);
}

CWnd* CHostControl::GetWnd() const { return CWnd::FromHandle(m_window); }

void CHostControl::Destroy()
{
    m_interface = nullptr;
    if (m_control)
        m_host->DestroyControl(std::exchange(m_control, nullptr));
}

// ---- Label

void CHostLabel::SetText(const char* text)
{
    if (GetLabel())
        GetLabel()->SetText(text);
    else if (GetWnd())
        GetWnd()->SetWindowText(text);
}

void CHostLabel::SetTextColor(COLORREF color)
{
    if (GetLabel())
        GetLabel()->SetTextColor(color);
}

// ---- Secure edit

void CHostSecureEdit::SetMaxLength(int length)
{
    if (GetEdit())
        GetEdit()->SetMaxLength(length);
    else if (GetWnd())
        GetWnd()->SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(length));
}

void CHostSecureEdit::GetText(CTypedPassword& password)
{
    if (GetEdit())
        password.Fetch(*GetEdit(), &addin::ISecureEdit::GetText);
    else
        password.Fetch(*this, &CHostSecureEdit::CopyItemText);
}

void CHostSecureEdit::Clear()
{
    if (GetEdit())
        GetEdit()->SetText("");
    else if (GetWnd())
        GetWnd()->SetWindowText("");
}

void CHostSecureEdit::CopyItemText(char* buffer, int size)
{
    std::string typed = GetWnd() ? GetWnd()->GetWindowText() : "";
    text::SetField(buffer, static_cast<size_t>(size), typed);
    explicit_bzero(typed.data(), typed.size());
}
