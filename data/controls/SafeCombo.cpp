#include "data/controls/SafeCombo.h"

#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CSafeCombo>("CSafeCombo");
static constexpr std::uint32_t fitEdit = WM_USER + 91;

BEGIN_MESSAGE_MAP(CSafeCombo, CComboBox)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_CONTROL_REFLECT_EX(CBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

void CSafeCombo::PreSubclassWindow() { SubclassEdit(); }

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
    FitEdit();
    PostMessage(fitEdit); // a box that isn't shown yet lays its own edit out later
}

void CSafeCombo::FitEdit()
{
    if (CWnd* own = GetEditCtrl(); own && m_edit.m_hWnd && m_edit.GetClientRect() != own->GetClientRect())
        m_edit.MoveWindow(own->GetClientRect());
}

// The list's text goes into the secure edit; the box's own edit keeps no copy.
void CSafeCombo::TakeText()
{
    std::string chosen = GetCurSel() >= 0 ? GetLBText(GetCurSel()) : std::string();
    m_edit.SetText(chosen);
    m_edit.SetSel(0, -1);
    CSafeEdit::WipeString(chosen);
    if (CWnd* own = GetEditCtrl())
        own->SetWindowText("");
}

// The owner is told as ever.
bool CSafeCombo::OnSelChange()
{
    TakeText();
    return false;
}

// The arrows go through the list, also while it is closed.
bool CSafeCombo::PreTranslateMessage(MSG* message)
{
    const int by = message->wParam == VK_DOWN ? 1 : message->wParam == VK_UP ? -1 : 0;
    if (message->message != WM_KEYDOWN || message->hwnd != m_edit.m_hWnd || !by)
        return CComboBox::PreTranslateMessage(message);
    const int wanted = std::clamp(GetCurSel() + by, 0, std::max(GetCount() - 1, 0));
    if (GetCount() && wanted != GetCurSel() && !(m_edit.GetEditStyle() & SafeReadOnly)) {
        SetCurSel(wanted);
        if (CWnd* parent = GetParent())
            parent->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), CBN_SELCHANGE), static_cast<LPARAM>(m_hWnd));
    }
    return true;
}

LRESULT CSafeCombo::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == fitEdit) {
        FitEdit();
        return 0;
    }
    if (message == WM_COMMAND && HIWORD(wParam) == EN_SETFOCUS && m_edit.m_hWnd) {
        m_edit.SetFocus(); // typed text must not reach the box's own edit
        return 0;
    }
    if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE && m_edit.m_hWnd)
        return 0; // it was emptied, the choice stays
    if (!m_edit.m_hWnd)
        return CComboBox::WindowProc(message, wParam, lParam);
    if (message == CB_LIMITTEXT)
        m_edit.SendMessage(EM_LIMITTEXT, wParam, lParam);
    const LRESULT answer = CComboBox::WindowProc(message, wParam, lParam);
    if (message == CB_SETCURSEL || message == CB_RESETCONTENT)
        TakeText();
    return answer;
}
