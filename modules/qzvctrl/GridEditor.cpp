#include "modules/qzvctrl/GridEditor.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

enum { EditId = 1, ComboId, DateId };
constexpr int VisibleOptions = 12;
constexpr int ComboFrame = 6; // above and below its field, together

}

std::string DateToCellText(int date)
{
    return IsValidDate(date) ? text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100) : "";
}

int DateOfCellText(std::string_view text)
{
    const int date = text::ToInt(text::Replace(text, "-", ""));
    return IsValidDate(date) ? date : 0;
}

BEGIN_MESSAGE_MAP(CGridEditor, CWnd)
    ON_EN_CHANGE(EditId, OnEditChanged)
    ON_EN_KILLFOCUS(EditId, OnEditLeft)
    ON_CBN_SELENDOK(ComboId, OnOptionChosen)
    ON_CBN_CLOSEUP(ComboId, Finish)
    ON_NOTIFY(DTN_DATETIMECHANGE, DateId, OnDateChanged)
END_MESSAGE_MAP()

CGridEditor::CGridEditor(CWnd* grid, Listener listener) : m_listener(std::move(listener))
{
    Create("GridEditor", {}, WS_CHILD, {}, grid, 0);
    m_edit.Create(WS_CHILD | WS_BORDER | ES_AUTOHSCROLL, {}, this, EditId);
    m_combo.Create(WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST, {}, this, ComboId);
    m_combo.SetMinVisibleItems(VisibleOptions);
    m_date.Create(WS_CHILD, {}, this, DateId);
}

void CGridEditor::Open(CCellID where, const CGridCell& cell, const CRect& place, const CFont* font)
{
    m_cell = where;
    m_original = m_text = cell.text;
    m_typed.clear();

    CWnd* control = &m_edit;
    if (const auto* combo = cell.As<CGridCellCombo>()) {
        control = &m_combo;
        m_combo.ResetContent();
        for (const std::string& option : combo->options)
            m_combo.AddString(option);
        m_combo.SetCurSel(m_combo.FindStringExact(-1, cell.text));
    } else if (cell.As<CGridCellDateTime>()) {
        control = &m_date;
        const int date = DateOfCellText(cell.text);
        m_date.SetDate(date ? date : clocks::Today());
    } else {
        m_edit.SetWindowText(cell.text);
        m_edit.SetSel(0, -1);
    }

    MoveWindow(place);
    control->SetFont(font);
    m_combo.SetItemHeight(-1, place.Height() - ComboFrame);
    control->MoveWindow(GetClientRect());
    control->ShowWindow(SW_SHOWNOACTIVATE);
    ShowWindow(SW_SHOWNOACTIVATE);
    control->SetFocus();
    m_control = control;
    if (control == &m_combo)
        m_combo.ShowDropDown();
}

void CGridEditor::Close()
{
    CWnd* control = std::exchange(m_control, nullptr);
    if (!control)
        return;
    m_combo.ShowDropDown(false);
    if (IsChild(GetFocus()))
        GetParent()->SetFocus();
    control->ShowWindow(SW_HIDE);
    ShowWindow(SW_HIDE);
}

bool CGridEditor::PreTranslateMessage(MSG* message)
{
    const bool endsEditing = message->message == WM_KEYDOWN && (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE);
    if (!endsEditing || !IsOpen())
        return false;
    if (message->wParam == VK_ESCAPE)
        Take(m_original);
    else if (m_combo.GetDroppedState())
        return false; // the list takes its option, then closes
    Finish();
    return true;
}

void CGridEditor::Take(std::string text)
{
    if (!IsOpen())
        return;
    m_text = std::move(text);
    m_listener.changed(m_text);
}

void CGridEditor::Finish()
{
    if (IsOpen())
        m_listener.finished();
}

void CGridEditor::OnEditChanged() { Take(m_edit.GetWindowText()); }

void CGridEditor::OnEditLeft()
{
    // Nobody has the focus while the edit's own menu or another program is in front.
    if (m_control == &m_edit && GetFocus())
        Finish();
}

void CGridEditor::OnOptionChosen()
{
    if (m_combo.GetCurSel() != CB_ERR)
        Take(m_combo.GetLBText(m_combo.GetCurSel()));
}

void CGridEditor::OnDateChanged(NMHDR*, LRESULT*) { Take(DateToCellText(m_date.GetDate())); }

void CGridEditor::Type(char byte)
{
    m_typed += byte;
    if (m_typed.size() == 1 && text::IsLeadByte(byte))
        return;
    m_edit.ReplaceSel(std::exchange(m_typed, {}), true);
    OnEditChanged();
}
