/*
 * Draws a keyboard on the screen and sends its keys to the edit that the target callback returns.
 * Everything goes by cell number, counted row by row: PlaceOf gives a cell's rectangle, CellAt
 * finds the cell under the mouse, and KeyAt tells what it means in the present state. A click is
 * remembered on button down and carried out by Press on button up. Changes of state only
 * invalidate the window, and OnPaint draws it anew from the members.
 */
#include "data/login/SoftKeyboard.h"

#include "platform/ui/Ui.h"

#include <random>
#include <utility>

BEGIN_MESSAGE_MAP(CSoftKeyboard, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

namespace
{

constexpr int gap = 3;

// Below the digits; the same places hold letters or signs. Numbers below 32 are keys with a task.
constexpr char letters[] = "qwertyuiop"
                           "asdfghjkl\x08"
                           "\x0Ezxcvbnm\x0F\x10";
// Both strings hold thirty characters, one for each cell below the digits, so KeyAt can use the
// same index in either. A hex escape runs on over following hex digits: a letter from a to f right
// behind one would be swallowed.
constexpr char signs[] = "~!@#$%^&*("
                         ")-_=+[]{}\x08"
                         "\\|;:'\",.\x0F\x10";

// Null means an ordinary character, which OnPaint draws as itself. The label of SymbolsKey names
// the set that a press leads to, not the one on show.
const char* TaskName(int key, bool hasSymbols)
{
    switch (key) {
    case CSoftKeyboard::BackKey: return "退格";
    case CSoftKeyboard::ShiftKey: return "大写";
    case CSoftKeyboard::SymbolsKey: return hasSymbols ? "字母" : "符号";
    case CSoftKeyboard::ClearKey: return "清空";
    default: return nullptr;
    }
}

} // namespace

// Starts hidden and without size, so the parent has to place and show it.
bool CSoftKeyboard::Create(CWnd* parent, int id) { return CWnd::Create("SoftKeyboard", "", WS_CHILD, CRect(), parent, id); }

void CSoftKeyboard::Open()
{
    std::random_device random;
    // Swaps the last of the remaining digits with a random one among them, itself included, so
    // each digit stays present exactly once while its place changes between openings.
    for (size_t left = m_digits.size(); left > 1; --left)
        std::swap(m_digits[left - 1], m_digits[random() % left]);
    m_isShifted = m_hasSymbols = false;
    m_hover = m_pressed = -1;
    Invalidate();
}

CRect CSoftKeyboard::PlaceOf(int cell) const
{
    const CRect all = GetClientRect();
    // One gap is added to the length because the last cell has none behind it. With ten columns in
    // a width of 297, each takes 300 / 10 = 30: the first spans 0 to 27 and the last 270 to 297.
    const auto edge = [&](int place, int count, int length) { return place * (length + gap) / count; };
    const int column = cell % Columns, row = cell / Columns;
    return { edge(column, Columns, all.Width()), edge(row, Rows, all.Height()), edge(column + 1, Columns, all.Width()) - gap,
        edge(row + 1, Rows, all.Height()) - gap };
}

int CSoftKeyboard::CellAt(CPoint at) const
{
    for (int cell = 0; cell < Columns * Rows; ++cell) {
        if (PlaceOf(cell).PtInRect(at))
            return cell;
    }
    // Reached for the gaps between keys and for points outside the window.
    return -1;
}

// The cell must be a valid one; callers sort out the -1 of CellAt first. Shift changes only a to
// z, so signs and digits stay as they are.
int CSoftKeyboard::KeyAt(int cell) const
{
    if (cell < Columns)
        return m_digits[static_cast<size_t>(cell)];
    const int key = (m_hasSymbols ? signs : letters)[cell - Columns];
    return m_isShifted && key >= 'a' && key <= 'z' ? key - 'a' + 'A' : key;
}

// Searches the present layout: a lowercase letter has an empty rectangle while capitals or signs
// are shown.
CRect CSoftKeyboard::GetKeyRect(int key) const
{
    for (int cell = 0; cell < Columns * Rows; ++cell) {
        if (KeyAt(cell) == key)
            return PlaceOf(cell);
    }
    return {};
}

// The two switching keys work without an edit; the others do nothing unless there is one and it is
// enabled.
void CSoftKeyboard::Press(int key)
{
    if (key == ShiftKey)
        m_isShifted = !m_isShifted;
    else if (key == SymbolsKey)
        m_hasSymbols = !m_hasSymbols;
    else if (CSafeEdit* edit = target ? target() : nullptr; edit && edit->IsWindowEnabled()) {
        if (key == ClearKey)
            edit->SetText("");
        else // straight to the edit: what it holds never travels in a queue
            edit->OnKeyEvent({ .key = key == BackKey ? VK_BACK : 0, .character = static_cast<char>(key) });
    }
    Invalidate();
}

void CSoftKeyboard::SetHover(int cell)
{
    // Moves within one cell cause no repaint.
    if (m_hover == cell)
        return;
    m_hover = cell;
    Invalidate();
}

void CSoftKeyboard::OnMouseMove(unsigned, CPoint at) { SetHover(CellAt(at)); }

void CSoftKeyboard::OnLButtonDown(unsigned, CPoint at)
{
    m_pressed = CellAt(at);
    // With the capture, the release arrives here even when the mouse has left the window, and the
    // pressed look ends.
    SetCapture();
    Invalidate();
}

void CSoftKeyboard::OnLButtonUp(unsigned, CPoint at)
{
    const int cell = std::exchange(m_pressed, -1);
    ReleaseCapture();
    // Releasing over another cell or a gap cancels the click.
    if (cell >= 0 && cell == CellAt(at))
        Press(KeyAt(cell));
    Invalidate();
}

void CSoftKeyboard::OnPaint()
{
    const Theme& theme = GetTheme();
    CPaintDC paint(this);
    CMemDC dc(&paint, GetClientRect());
    dc.FillSolidRect(GetClientRect(), theme.panel);
    dc.SetBkMode(TRANSPARENT);
    CFont large, small;
    large.CreateFont(-14, 400, "宋体");
    small.CreateFont(-12, 400, "宋体");
    const CFont* before = dc.SelectObject(&large);
    const CBrush line(theme.line);
    for (int cell = 0; cell < Columns * Rows; ++cell) {
        const CRect place = PlaceOf(cell);
        const int key = KeyAt(cell);
        const char* task = TaskName(key, m_hasSymbols);
        const bool isOn = key == ShiftKey && m_isShifted;
        // The first match wins: pressed, then hovered, then shift switched on, then a key with a
        // task, then a plain one.
        dc.FillSolidRect(place,
            cell == m_pressed     ? theme.facePressed
                : cell == m_hover ? theme.faceHover
                : isOn            ? theme.chosen
                : task            ? theme.bar
                                  : theme.face);
        dc.FrameRect(place, &line);
        dc.SelectObject(task ? &small : &large);
        dc.SetTextColor(task ? theme.dimText : theme.text);
        // Without DT_NOPREFIX the "&" key would be taken as an underline mark and not drawn.
        dc.DrawText(task ? task : std::string(1, static_cast<char>(key)), place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    // The fonts are destroyed before dc, being declared after it, so neither may still be selected
    // then.
    dc.SelectObject(before);
}
