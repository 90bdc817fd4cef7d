// What mouse and keys do to a grid.

#include "modules/qzvctrl/GridCtrl.h"

#include "modules/qzvctrl/GridEditor.h"
#include "modules/qzvctrl/GridMetrics.h"

#include <utility>

namespace
{

constexpr int LeastDraggedWidth = 20;
constexpr int StepAcross = 40; // pixels
constexpr int WheelNotch = 120;
constexpr int RowsPerNotch = 3;

int ScrolledTo(unsigned code, int position, int thumb, int line, int page)
{
    switch (code) {
    case SB_LINEUP: return position - line;
    case SB_LINEDOWN: return position + line;
    case SB_PAGEUP: return position - page;
    case SB_PAGEDOWN: return position + page;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: return thumb;
    case SB_TOP: return 0;
    case SB_BOTTOM: return std::numeric_limits<int>::max();
    default: return position;
    }
}

}

BEGIN_MESSAGE_MAP(CGridCtrl, CWnd)
    ON_MESSAGE(grid::WM_GRID_LAYOUT, OnUpdateLayout)
    ON_WM_PAINT()
    ON_WM_SIZE()
    ON_WM_HSCROLL()
    ON_WM_VSCROLL()
    ON_WM_MOUSEWHEEL()
    ON_WM_SETCURSOR()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONUP()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONUP()
    ON_WM_MOUSEMOVE()
    ON_WM_KEYDOWN()
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

// False when the grid is gone afterwards.
bool CGridCtrl::Tell(int code, CCellID cell)
{
    const HWND self = m_hWnd;
    NM_GRIDVIEW notice { { self, static_cast<std::uintptr_t>(GetDlgCtrlID()), code }, cell.row, cell.col };
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
    return IsWindow(self);
}

// ---- Editing

void CGridCtrl::BeginEdit(CCellID cell)
{
    if (!IsEditable(cell))
        return;
    if (auto* check = GetItem(cell.row, cell.col)->As<CGridCellCheck>()) {
        check->isChecked = !check->isChecked;
        Invalidate();
        Tell(GVN_ENDLABELEDIT, cell);
        return;
    }
    if (!m_editor) {
        const auto takeText = [this](std::string_view text) { m_rows[m_editor->GetCell().row][m_editor->GetCell().col].text = text; };
        m_editor = std::make_unique<CGridEditor>(this, CGridEditor::Listener { takeText, [this] { EndEdit(); } });
    }
    EnsureVisible(cell);
    m_editor->Open(cell, *GetItem(cell.row, cell.col), GetCellRect(cell.row, cell.col), &Font());
}

void CGridCtrl::EndEdit()
{
    if (!m_editor || !m_editor->IsOpen())
        return;
    m_editor->Close();
    Invalidate();
    if (m_editor->HasChanged())
        Tell(GVN_ENDLABELEDIT, m_editor->GetCell());
}

// ---- Mouse

void CGridCtrl::OnHScroll(unsigned code, unsigned position, CWnd*)
{
    const int page = std::max(StepAcross, GetClientRect().right - FixedWidth());
    ScrollTo(m_topRow, ScrolledTo(code, m_offset, static_cast<int>(position), StepAcross, page));
}

void CGridCtrl::OnVScroll(unsigned code, unsigned position, CWnd*)
{
    ScrollTo(ScrolledTo(code, m_topRow, static_cast<int>(position), 1, RowsPerPage()), m_offset);
}

int CGridCtrl::RowsPerPage() const { return std::max(1, (GetClientRect().bottom - FixedHeight()) / grid::RowHeight); }

bool CGridCtrl::OnMouseWheel(unsigned keys, short delta, CPoint)
{
    // A touch pad turns by small parts of a notch.
    m_wheelRest += delta * RowsPerNotch;
    const int steps = m_wheelRest / WheelNotch;
    m_wheelRest %= WheelNotch;
    if (keys & MK_SHIFT || LastTopRow() == 0)
        ScrollTo(m_topRow, m_offset - steps * StepAcross);
    else
        ScrollTo(m_topRow - steps, m_offset);
    return true;
}

bool CGridCtrl::OnSetCursor(CWnd* window, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    if (window != this || BorderAt(at) < 0)
        return Default();
    SetCursor(IDC_SIZEWE);
    return true;
}

void CGridCtrl::OnLButtonDown(unsigned, CPoint at)
{
    EndEdit();
    SetFocus();
    m_sizedColumn = BorderAt(at);
    m_pressed = m_sizedColumn < 0 ? GetCellFromPt(at) : CCellID();
    if (m_sizedColumn >= 0)
        SetCapture();
    else if (m_pressed.row >= m_fixedRows)
        Select(m_isListMode || m_pressed.col < m_fixedColumns ? Selection::Row : Selection::Cell, m_pressed);
}

void CGridCtrl::OnMouseMove(unsigned, CPoint at)
{
    if (GetCapture() == this && m_sizedColumn >= 0 && m_sizedColumn < GetColumnCount())
        SetColumnWidth(m_sizedColumn, std::max(LeastDraggedWidth, at.x - ColumnLeft(m_sizedColumn)));
}

void CGridCtrl::OnLButtonUp(unsigned, CPoint at)
{
    if (std::exchange(m_sizedColumn, -1) >= 0)
        ReleaseCapture();
    const CCellID cell = std::exchange(m_pressed, {});
    if (cell.row < 0 || cell != GetCellFromPt(at))
        return;

    if (m_sortsByHeader && cell.row == m_fixedRows - 1)
        SortItems(cell.col, cell.col != m_sortColumn || !m_isAscending);
    if (Tell(NM_CLICK, cell))
        BeginEdit(cell);
}

void CGridCtrl::OnLButtonDblClk(unsigned keys, CPoint at)
{
    const CCellID cell = GetCellFromPt(at);
    if (cell.row < m_fixedRows || GetItem(cell.row, cell.col)->As<CGridCellCheck>()) // there two quick clicks are two clicks
        OnLButtonDown(keys, at);
    if (cell.row >= 0 && m_sizedColumn < 0)
        Tell(NM_DBLCLK, cell);
}

void CGridCtrl::OnRButtonUp(unsigned, CPoint at)
{
    EndEdit();
    SetFocus();
    const CCellID cell = GetCellFromPt(at);
    if (cell.row >= m_fixedRows)
        Select(m_isListMode ? Selection::Row : Selection::Cell, cell);
    if (cell.row >= 0)
        Tell(NM_RCLICK, cell);
}

// ---- Keys

void CGridCtrl::MoveFocus(int rows, int columns)
{
    if (!GetItem(m_fixedRows, m_fixedColumns))
        return;
    if (m_focus.row < m_fixedRows) // the first key only finds the first row in view
        return SetFocusCell(m_fixedRows + m_topRow, m_fixedColumns);

    const int row = std::clamp(m_focus.row + rows, m_fixedRows, GetRowCount() - 1);
    if (columns == 0 && m_selection == Selection::Row)
        return SelectRow(row);
    SetFocusCell(row, std::clamp(m_focus.col + columns, m_fixedColumns, GetColumnCount() - 1));
}

void CGridCtrl::OnKeyDown(unsigned key, unsigned, unsigned)
{
    // Where no single cell can be worked on, left and right only scroll.
    const auto goAcross = [this](int by) {
        m_isListMode && !m_isEditable ? ScrollTo(m_topRow, m_offset + by * StepAcross) : MoveFocus(0, by);
    };
    switch (key) {
    case VK_UP: return MoveFocus(-1, 0);
    case VK_DOWN: return MoveFocus(1, 0);
    case VK_PRIOR: return MoveFocus(-RowsPerPage(), 0);
    case VK_NEXT: return MoveFocus(RowsPerPage(), 0);
    case VK_HOME: return SelectRow(m_fixedRows);
    case VK_END: return SelectRow(GetRowCount() - 1);
    case VK_LEFT: return goAcross(-1);
    case VK_RIGHT: return goAcross(1);
    default: Default();
    }
}

// Before a dialog or the frame takes these keys for its own.
bool CGridCtrl::PreTranslateMessage(MSG* message)
{
    if (message->hwnd != m_hWnd || !IsEditable(m_focus))
        return false;
    const bool isPlain = !GetItem(m_focus.row, m_focus.col)->kind;
    const WPARAM key = message->wParam;
    if (message->message == WM_KEYDOWN && (key == VK_F2 || (key == VK_SPACE && !isPlain))) {
        BeginEdit(m_focus);
        return true;
    }
    if (message->message != WM_CHAR || !isPlain || key <= ' ')
        return false;
    if (!m_editor || !m_editor->IsOpen())
        BeginEdit(m_focus);
    m_editor->Type(static_cast<char>(key));
    return true;
}

void CGridCtrl::OnSetFocus(CWnd*) { Invalidate(); }
void CGridCtrl::OnKillFocus(CWnd*) { Invalidate(); }
