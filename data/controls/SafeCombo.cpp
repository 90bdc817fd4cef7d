#include "data/controls/SafeCombo.h"

#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CSafeCombo>("CSafeCombo");

BEGIN_MESSAGE_MAP(CSafeCombo, CComboBox)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_SETFOCUS()
    ON_CONTROL_REFLECT_EX(CBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

void CSafeCombo::PreSubclassWindow()
{
    SubclassEdit();
}

int CSafeCombo::OnCreate(CREATESTRUCT*)
{
    const int result = static_cast<int>(Default());
    SubclassEdit(); // the box's own edit may be there only now
    return result;
}

void CSafeCombo::SubclassEdit()
{
    CWnd* own = GetEditCtrl();
    if (m_edit.m_hWnd || !own)
        return;
    const CRect room = own->GetClientRect();
    m_edit.ModifyStyle(SafeBorder, 0, false); // the box draws it
    m_edit.SetChangeNotify(true, nullptr, 0);
    m_edit.Create(WS_VISIBLE, room, own, 0);
    m_edit.SetFont(GetFont());
}

bool CSafeCombo::ModifyEditStyle(std::uint32_t remove, std::uint32_t add, bool redraw)
{
    const bool isChanged = m_edit.ModifyStyle(remove, add, redraw);
    Invalidate();
    return isChanged;
}

void CSafeCombo::OnSize(unsigned, int, int)
{
    Default();
    if (CWnd* own = GetEditCtrl(); own && m_edit.m_hWnd)
        m_edit.MoveWindow(own->GetClientRect());
}

void CSafeCombo::OnSetFocus(CWnd*)
{
    m_edit.SetFocus();
}

// The list's text goes into the secure edit; the box's own edit keeps no copy. The owner is told as ever.
bool CSafeCombo::OnSelChange()
{
    std::string chosen = GetCurSel() >= 0 ? GetLBText(GetCurSel()) : std::string();
    m_edit.SetText(chosen);
    m_edit.SetSel(0, -1);
    CSafeEdit::WipeString(chosen);
    return false;
}

LRESULT CSafeCombo::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    static constexpr struct { std::uint32_t box, edit; } forwarded[] = { { CB_GETEDITSEL, EM_GETSEL }, { CB_LIMITTEXT, EM_LIMITTEXT }, { CB_SETEDITSEL, EM_SETSEL } };
    for (const auto& pair : forwarded)
        if (message == pair.box && m_edit.m_hWnd)
            m_edit.SendMessage(pair.edit, wParam, lParam);
    return CComboBox::WindowProc(message, wParam, lParam);
}
