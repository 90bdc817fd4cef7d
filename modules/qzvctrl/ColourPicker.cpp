/*
 * Paints a button as a sample of its colour and lets a click change it. OnClicked runs Ask, which
 * may show a menu before the colour dialog; a choice passes through SetColour and then goes to the
 * parent as CPN_SELENDOK. A colour set from code only repaints, without that message.
 */
#include "modules/qzvctrl/ColourPicker.h"

#include "platform/ui/CommonDialogs.h"
#include "platform/ui/Menu.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr const char* SchemeText = "自动";
constexpr int SampleMargin = 4;
constexpr int DisabledPercent = 70; // of the ground in the sample

}

BEGIN_MESSAGE_MAP(CColourPicker, CButton)
    ON_CONTROL_REFLECT(BN_CLICKED, OnClicked)
END_MESSAGE_MAP()

bool CColourPicker::Create(const CRect& rect, CWnd* parent, int id)
{
    return CButton::Create({}, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_OWNERDRAW, rect, parent, id);
}

void CColourPicker::SetColour(COLORREF color)
{
    m_color = color;
    Invalidate();
}

void CColourPicker::DrawItem(DRAWITEMSTRUCT* item)
{
    CDC& dc = *item->dc;
    const Theme& theme = GetTheme();
    const bool isDisabled = item->itemState & ODS_DISABLED;
    const COLORREF frame = item->itemState & ODS_FOCUS ? theme.accent : isDisabled ? theme.line : theme.strongLine;
    CRect rect = item->rcItem;
    dc.FillSolidRect(rect, item->itemState & ODS_HOTLIGHT ? theme.faceHover : theme.face);
    dc.Draw3dRect(rect, frame, frame);

    // The scheme's colour depends on the theme, so a word stands in place of a sample.
    if (m_color == SchemeColor) {
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(isDisabled ? theme.disabledText : theme.text);
        dc.DrawText(SchemeText, rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
        return;
    }
    rect.DeflateRect(SampleMargin, SampleMargin);
    dc.FillSolidRect(rect, isDisabled ? BlendColors(m_color, theme.face, DisabledPercent) : m_color);
    dc.Draw3dRect(rect, theme.strongLine, theme.strongLine);
}

// Empty if the user gave up in the menu or the dialog.
std::optional<COLORREF> CColourPicker::Ask()
{
    if (m_offersScheme) {
        enum { ChooseScheme = 1, ChooseOwn };
        CMenu menu;
        menu.AppendMenu(m_color == SchemeColor ? MF_CHECKED : MF_UNCHECKED, ChooseScheme, SchemeText);
        menu.AppendMenu(MF_STRING, ChooseOwn, "选择颜色...");
        CRect rect;
        GetWindowRect(&rect);
        // TPM_RETURNCMD makes the call return the chosen id, and 0 for none, which is why the ids
        // start at 1.
        const int choice = menu.TrackPopupMenu(TPM_RETURNCMD, rect.left, rect.bottom, this, &rect);
        if (choice != ChooseOwn)
            return choice == ChooseScheme ? std::optional(SchemeColor) : std::nullopt;
    }
    // SchemeColor is a marker and not a colour to start from, so the dialog opens on the window
    // colour instead.
    CColorDialog dialog(m_color == SchemeColor ? GetTheme().window : m_color, 0, this);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetColor()) : std::nullopt;
}

void CColourPicker::OnClicked()
{
    // Menu and dialog run message loops in which this window may be destroyed. The copied handle
    // allows the test afterwards without touching a member.
    const HWND self = m_hWnd;
    const std::optional<COLORREF> color = Ask();
    if (!color || !IsWindow(self))
        return;
    SetColour(*color);
    GetParent()->SendMessage(CPN_SELENDOK, *color, GetDlgCtrlID());
}
