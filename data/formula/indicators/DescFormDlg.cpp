/*
 * Shows a formula's description as a scrolling form in which each parameter mark is replaced by an
 * edit with a spin button. SetIndex picks the formula and its values, and PlaceControls has
 * LayOutForm break the text into rows, moves the controls into the blanks and leaves the text to
 * OnPaint. Typing and the arrows both pass through SetValue, which keeps values within their
 * limits and lets the owner be told only of real changes. Both m_values and m_layout are indexed
 * by parameter, in the order of the marks.
 */
#include "data/formula/indicators/DescFormDlg.h"

#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr std::array<int, MostParameters> edits = {
    1397, 1398, 1399, 1400, 1401, 1402, 1407, 1430, 1431, 1432, 1433, 1434, 1435, 1436, 1437, 1438,
};
constexpr std::array<int, MostParameters> spins = {
    1270, 1271, 1272, 1273, 1274, 1275, 1490, 1491, 1492, 1493, 1494, 1495, 1496, 1497, 1498, 1499,
};

constexpr std::string_view mark = "Param#";
constexpr float leastChange = 0.0001f;

constexpr int fontHeight = 12;
constexpr int margin = 6;
constexpr int editWidth = 68, editHeight = 20, editGap = 3;
constexpr int rowGap = 4;
constexpr int frameWidth = 2, groupTitleHeight = 14;

// Message ranges span ids that aren't in the tables, such as 1403. For those this gives
// MostParameters, which the handlers turn away as not below the parameter count.
int PlaceOf(const std::array<int, MostParameters>& ids, int id) { return static_cast<int>(std::ranges::find(ids, id) - ids.begin()); }

} // namespace

// Columns are counted in bytes. Marks are taken in the order of their appearance, without reading
// their number, so the description must name Param#1, Param#2 and so on in sequence. Line ends
// only close the open row, so blank lines leave no empty row.
FormLayout LayOutForm(std::string_view description, int columns, int editColumns)
{
    constexpr size_t marksOfOneDigit = 9;
    FormLayout layout;
    bool isRowOpen = false;
    const auto rowWithRoom = [&](size_t bytes) -> std::string& {
        // Asking isRowOpen first also keeps back() away from an empty list. A piece wider than the
        // whole row still gets a row of its own.
        if (!std::exchange(isRowOpen, true) || std::ssize(layout.rows.back()) + static_cast<int>(bytes) > columns)
            layout.rows.emplace_back();
        return layout.rows.back();
    };
    for (size_t at = 0; at < description.size();) {
        if (description[at] == '\r' || description[at] == '\n') {
            isRowOpen = false;
            ++at;
        } else if (description.substr(at).starts_with(mark)) {
            // The first nine marks end in one digit, the later ones in two. A cut-off mark at the
            // end may carry the position past the text, which just ends the loop.
            at += mark.size() + (layout.places.size() < marksOfOneDigit ? 1 : 2);
            std::string& row = rowWithRoom(editColumns);
            layout.places.push_back({ static_cast<int>(layout.rows.size()) - 1, static_cast<int>(row.size()) });
            row.append(editColumns, ' ');
        } else {
            // Characters of several bytes move as a whole, so that no row ends in half of one.
            const size_t bytes = text::CharBytes(description, at);
            rowWithRoom(bytes) += description.substr(at, bytes);
            at += bytes;
        }
    }
    return layout;
}

void FillPeriodCombo(CComboBox& combo, int slot)
{
    for (int row = 0; row < FormulaSlots; ++row)
        combo.AddString(GetSlotName(row));
    combo.SetCurSel(slot);
}

BEGIN_MESSAGE_MAP(CDescFormDlg, CFormView)
    ON_WM_PAINT()
    ON_CONTROL_RANGE(EN_CHANGE, edits.front(), edits.back(), OnParamChanged)
    ON_CONTROL_RANGE(EN_KILLFOCUS, edits.front(), edits.back(), OnParamLeft)
    ON_NOTIFY_RANGE(UDN_DELTAPOS, spins.front(), spins.back(), OnDeltaPos)
    ON_MESSAGE(WM_INDEXPARAM_RESET, OnReset)
END_MESSAGE_MAP()

CDescFormDlg::CDescFormDlg() { m_font.CreateFont(-fontHeight, LOGFONT().lfWeight, "宋体"); }

bool CDescFormDlg::CreateOver(CWnd& holder, int placeholder, CWnd* owner)
{
    const CWnd* frame = holder.GetDlgItem(placeholder);
    if (!frame || !Create(IDD, &holder))
        return false;
    CRect rect;
    // The placeholder's place comes in screen coordinates, while a child window is placed in those
    // of its parent.
    frame->GetWindowRect(&rect);
    holder.ScreenToClient(&rect);
    rect.DeflateRect(frameWidth, frameWidth);
    if (!frame->GetWindowText().empty())
        rect.top += groupTitleHeight;
    SetDlgCtrlID(ChildId);
    SetPlacement(rect.left, rect.top, rect.right, rect.bottom, owner);
    ShowWindow(SW_SHOWNOACTIVATE);
    return true;
}

void CDescFormDlg::SetPlacement(int left, int top, int right, int bottom, CWnd* owner)
{
    m_owner = owner ? owner->m_hWnd : 0;
    MoveWindow(CRect(left, top, right, bottom));
}

// ---- Values

void CDescFormDlg::SetIndex(int kind, int number, int slot, bool clear, bool useValues, const float* values)
{
    // The slot indexes the stored values, so one out of range becomes DaySlot.
    m_slot = slot >= 0 && slot < FormulaSlots ? slot : DaySlot;
    m_formula = clear || !g_formulas ? nullptr : g_formulas->GetIndexInfo(kind, number);
    m_values = m_formula ? GetParameterValues(*m_formula, m_slot) : ParameterValues {};
    for (int i = 0; i < GetParameterCount(); ++i) {
        const FormulaParameter& limits = m_formula->parameters[i];
        if (useValues && values)
            m_values[i] = values[i] >= limits.minimum && values[i] <= limits.maximum ? values[i] : limits.standard;
        ShowValue(i);
    }
    // Taken after the given values were checked, so OnReset returns to what the form showed at
    // first and not to the user's own values.
    m_savedValues = m_values;
    PlaceControls();
}

void CDescFormDlg::GetParams(float* values)
{
    for (int i = 0; i < GetParameterCount(); ++i)
        ShowValue(i); // what was typed beyond the limits
    std::ranges::copy(m_values, values);
}

// Needs a formula. Callers make sure by comparing with GetParameterCount, which is 0 without one.
bool CDescFormDlg::SetValue(int parameter, float value)
{
    const FormulaParameter& limits = m_formula->parameters[parameter];
    // NaN must be caught first, since min and max would hand it through. With limits 1 to 100,
    // typing 500 stores 100 while the edit goes on showing 500 until ShowValue runs.
    const float taken = std::isnan(value) ? limits.standard : std::min(std::max(value, limits.minimum), limits.maximum);
    if (std::abs(m_values[parameter] - taken) < leastChange)
        return false;
    m_values[parameter] = taken;
    return true;
}

void CDescFormDlg::ShowValue(int parameter)
{
    // Setting the text raises EN_CHANGE before the call returns. Without the flag OnParamChanged
    // would read the formatted text back as if the user had typed it.
    m_isShowingValue = true;
    SetDlgItemText(edits[parameter], FormatParameter(m_values[parameter]));
    m_isShowingValue = false;
}

void CDescFormDlg::TellOwner() const
{
    if (m_owner)
        ::SendMessage(m_owner, WM_INDEXPARAM_CHANGED, 0, 0);
}

void CDescFormDlg::OnParamChanged(int id)
{
    const int parameter = PlaceOf(edits, id);
    if (m_isShowingValue || parameter >= GetParameterCount())
        return;
    if (SetValue(parameter, static_cast<float>(text::ToDouble(GetDlgItemText(id)))))
        TellOwner();
}

// What was typed beyond the limits gives way to the value that is used, but not while the user only looks at another window.
void CDescFormDlg::OnParamLeft(int id)
{
    // No focus, or one under another top-level window, means that the user has merely switched
    // windows.
    const CWnd* next = GetFocus();
    if (!next || next->GetTopLevelParent() != GetTopLevelParent())
        return;
    if (const int parameter = PlaceOf(edits, id); parameter < GetParameterCount())
        ShowValue(parameter);
}

// The arrows wrap around. The one that points up reports -1.
void CDescFormDlg::OnDeltaPos(int id, NMHDR* notice, LRESULT* answer)
{
    *answer = 0;
    const int parameter = PlaceOf(spins, id);
    if (parameter >= GetParameterCount())
        return;
    const FormulaParameter& limits = m_formula->parameters[parameter];
    // With limits 1 to 100, the upper arrow at 100 gives 100 - (-1) = 101, which wraps to 1.
    const float value = m_values[parameter] - static_cast<float>(reinterpret_cast<NMUPDOWN*>(notice)->iDelta);
    const bool isChanged = SetValue(parameter, value > limits.maximum ? limits.minimum : value < limits.minimum ? limits.maximum : value);
    ShowValue(parameter);
    if (isChanged)
        TellOwner();
}

LRESULT CDescFormDlg::OnReset(WPARAM, LPARAM)
{
    m_values = m_savedValues;
    return 0;
}

// ---- Looks

int CDescFormDlg::GetRowHeight() const { return editHeight + rowGap; }

void CDescFormDlg::HideParamControls()
{
    for (int i = 0; i < MostParameters; ++i) {
        ShowDlgItem(edits[i], false);
        ShowDlgItem(spins[i], false);
    }
}

void CDescFormDlg::PlaceControls()
{
    // Controls are placed in client coordinates, which match those of the content only while the
    // form is scrolled to the top.
    ScrollToPosition({ 0, 0 });
    HideParamControls();
    CClientDC dc(this);
    dc.SelectObject(&m_font);
    m_cell = dc.GetTextExtent("X");
    // The width is a divisor below and must not be 0.
    m_cell.cx = std::max<int>(m_cell.cx, 1);

    CRect whole;
    GetWindowRect(&whole);
    // The scroll bar's width is set aside whether or not it shows, so the rows don't depend on it.
    const int columns = (whole.Width() - GetSystemMetrics(SM_CXVSCROLL) - margin) / m_cell.cx;
    // Rounded up to whole cells: with cells of 6 pixels, 68 + 2 * 3 = 74 pixels take 13 columns.
    const int editColumns = (editWidth + 2 * editGap + m_cell.cx - 1) / m_cell.cx;
    const std::string_view description = !m_formula ? "" : m_formula->parameterCount ? m_formula->formText.c_str() : "无参数需要设置";
    m_layout = LayOutForm(description, columns, editColumns);

    // A parameter without a mark in the description keeps its controls hidden.
    for (int i = 0; i < GetParameterCount() && i < std::ssize(m_layout.places); ++i) {
        const auto [row, column] = m_layout.places[i];
        CWnd* edit = GetDlgItem(edits[i]);
        edit->MoveWindow(margin + column * m_cell.cx + editGap, margin + row * GetRowHeight(), editWidth, editHeight);
        static_cast<CSpinButtonCtrl*>(GetDlgItem(spins[i]))->SetBuddy(edit);
        ShowDlgItem(edits[i], true);
        ShowDlgItem(spins[i], true);
    }
    SetScrollSizes({ 0, margin + static_cast<int>(m_layout.rows.size()) * GetRowHeight() });
    Invalidate();
}

void CDescFormDlg::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(GetClientRect(), GetTheme().panel);
    dc.SelectObject(&m_font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().text);
    // Centres the text on the height of an edit. A cell 12 high starts at 6 + 4 = 10, and rows
    // follow at 24 pixels, the same step PlaceControls uses.
    int y = margin + (editHeight - m_cell.cy) / 2 - GetScrollPosition().y;
    for (const std::string& row : m_layout.rows) {
        dc.TextOut(margin, y, row);
        y += GetRowHeight();
    }
}

// ---- Keys belong to the holder

bool CDescFormDlg::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
        OnCancel();
        return true;
    }
    // Function keys end here without being dispatched to the edits.
    const bool isFunctionKey = message->message == WM_KEYDOWN && message->wParam >= VK_F1 && message->wParam <= VK_F12;
    return isFunctionKey || CFormView::PreTranslateMessage(message);
}

void CDescFormDlg::OnOK()
{
    // Enter presses the holder's default button, if the holder is a CDialog.
    if (auto* holder = dynamic_cast<CDialog*>(GetParent()))
        holder->SendMessage(WM_COMMAND, holder->GetDefID());
}

void CDescFormDlg::OnCancel() { GetParent()->SendMessage(WM_CLOSE); }
