/*
 * Makes the label and the password box that add-ins place in their dialogs. Make picks a class by
 * name; its constructor creates the platform control at once as a child of the given parent. The
 * add-in then works through the interface from GetInterface, whose calls are passed on to the
 * wrapped control.
 */
#include "modules/tradecore/AddinControls.h"

#include "platform/ui/Controls.h"
#include "platform/ui/Theme.h"

namespace
{

// Add-ins choose their colours for a light ground. On a dark one they go part of the way to white.
COLORREF ForTheme(COLORREF color)
{
    constexpr int white = 255, percent = 55;
    // Goes 55 percent of the way to 255 in each channel: 0 becomes 140, 200 becomes 230, and 255
    // stays.
    const auto lighten = [](int value) { return value + (white - value) * percent / 100; };
    return GetTheme().isDark ? RGB(lighten(GetRValue(color)), lighten(GetGValue(color)), lighten(GetBValue(color))) : color;
}

// Dim until it gets a colour.
class CTintedStatic : public CStatic
{
public:
    std::optional<COLORREF> color;
    DECLARE_MESSAGE_MAP()

private:
    const CBrush* CtlColor(CDC* dc, unsigned)
    {
        // Static, because the caller uses the brush after this method has returned.
        static const CBrush hollow;
        dc->SetTextColor(color ? ForTheme(*color) : GetTheme().dimText);
        return &hollow;
    }
};

BEGIN_MESSAGE_MAP(CTintedStatic, CStatic)
    ON_WM_CTLCOLOR_REFLECT()
END_MESSAGE_MAP()

class CLabel final : public CAddinControl, public addin::ILabel
{
public:
    CLabel(CWnd& parent, const CRect& rect, int id, std::uint32_t style, const char* text)
    {
        m_static.Create(text, style, rect, &parent, id);
    }

    // The cast matters: as a void pointer the address must be that of the ILabel part, which
    // differs from the start of an object with several bases.
    void* GetInterface(int number) override { return number == 0 ? static_cast<ILabel*>(this) : nullptr; }
    HWND GetWindow() override { return m_static.m_hWnd; }
    void SetText(const char* text) override { m_static.SetWindowText(text); }
    void SetTextColor(COLORREF color) override
    {
        m_static.color = color;
        m_static.Invalidate();
    }

private:
    CTintedStatic m_static;
};

class CSecureEdit final : public CAddinControl, public addin::ISecureEdit
{
public:
    CSecureEdit(CWnd& parent, const CRect& rect, int id, std::uint32_t style)
    {
        m_edit.Create(style | ES_PASSWORD, rect, &parent, id);
        m_edit.EnableInputMethod(false);
    }

    void* GetInterface(int number) override { return number == 0 ? static_cast<ISecureEdit*>(this) : nullptr; }
    HWND GetWindow() override { return m_edit.m_hWnd; }
    void SetMaxLength(int length) override { m_edit.SetLimitText(length); }
    void SetText(const char* text) override { m_edit.SetWindowText(text); }
    void GetText(char* buffer, int size) override
    {
        std::string password = m_edit.GetWindowText();
        text::SetField(buffer, static_cast<size_t>(size), password);
        // The copy is wiped before its memory is given back. Unlike a plain memset, explicit_bzero
        // isn't optimised away.
        explicit_bzero(password.data(), password.size());
    }

private:
    CEdit m_edit;
};

} // namespace

// Only the label takes the text; a password box starts empty.
std::unique_ptr<CAddinControl> CAddinControl::Make(
    std::string_view className, CWnd& parent, const CRect& rect, int id, std::uint32_t style, const char* text)
{
    if (className == addin::LabelClass)
        return std::make_unique<CLabel>(parent, rect, id, style, text);
    if (className == addin::SecureEditClass)
        return std::make_unique<CSecureEdit>(parent, rect, id, style);
    return nullptr;
}
