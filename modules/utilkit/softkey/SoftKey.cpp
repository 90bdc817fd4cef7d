#include "modules/utilkit/softkey/SoftKey.h"

#include "platform/ui/Ui.h"

#include <array>
#include <map>
#include <memory>
#include <random>
#include <utility>

namespace
{

constexpr int gap = 3;
enum Switch { ShiftKey = 14, SymbolsKey = 15 };

class CSoftKeyboard : public CWnd
{
public:
    explicit CSoftKeyboard(std::function<void(int key)> type);
    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave() { SetHover(-1); }
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at) { OnLButtonDown(keys, at); }
    void OnLButtonUp(unsigned keys, CPoint at);

private:
    static constexpr int Columns = 10, Rows = 4;
    CRect PlaceOf(int cell) const;
    int CellAt(CPoint at) const;
    int KeyAt(int cell) const; // as the shift and symbol keys make it
    void SetHover(int cell);
    void Press(int key);

    std::function<void(int key)> m_type;
    std::array<char, Columns> m_digits { '1', '2', '3', '4', '5', '6', '7', '8', '9', '0' };
    bool m_isShifted = false;
    bool m_hasSymbols = false;
    int m_hover = -1;
    int m_pressed = -1;
};

// Below the digits; the same places hold letters or signs. Numbers below 32 are keys with a task.
constexpr char letters[] = "qwertyuiop"
                           "asdfghjkl\x08"
                           "\x0Ezxcvbnm\x0F\x10";
constexpr char signs[] = "~!@#$%^&*("
                         ")-_=+[]{}\x08"
                         "\\|;:'\",.\x0F\x10";

const char* TaskName(int key, bool hasSymbols)
{
    switch (key) {
    case SoftKeyBack: return "退格";
    case ShiftKey: return "大写";
    case SymbolsKey: return hasSymbols ? "字母" : "符号";
    case SoftKeyClear: return "清空";
    default: return nullptr;
    }
}

BEGIN_MESSAGE_MAP(CSoftKeyboard, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

CSoftKeyboard::CSoftKeyboard(std::function<void(int key)> type) : m_type(std::move(type))
{
    std::shuffle(m_digits.begin(), m_digits.end(), std::random_device());
}

CRect CSoftKeyboard::PlaceOf(int cell) const
{
    const CRect all = GetClientRect();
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
    return -1;
}

int CSoftKeyboard::KeyAt(int cell) const
{
    if (cell < Columns)
        return m_digits[static_cast<size_t>(cell)];
    const int key = (m_hasSymbols ? signs : letters)[cell - Columns];
    return m_isShifted && key >= 'a' && key <= 'z' ? key - 'a' + 'A' : key;
}

void CSoftKeyboard::Press(int key)
{
    if (key == ShiftKey)
        m_isShifted = !m_isShifted;
    else if (key == SymbolsKey)
        m_hasSymbols = !m_hasSymbols;
    else
        m_type(key); // by a call: what is typed never travels in a queue
    Invalidate();
}

void CSoftKeyboard::SetHover(int cell)
{
    if (m_hover == cell)
        return;
    m_hover = cell;
    Invalidate();
}

void CSoftKeyboard::OnMouseMove(unsigned, CPoint at) { SetHover(CellAt(at)); }

void CSoftKeyboard::OnLButtonDown(unsigned, CPoint at)
{
    m_pressed = CellAt(at);
    SetCapture();
    Invalidate();
}

void CSoftKeyboard::OnLButtonUp(unsigned, CPoint at)
{
    const int cell = std::exchange(m_pressed, -1);
    ReleaseCapture();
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
        dc.FillSolidRect(place,
            cell == m_pressed     ? theme.facePressed
                : cell == m_hover ? theme.faceHover
                : isOn            ? theme.chosen
                : task            ? theme.bar
                                  : theme.face);
        dc.FrameRect(place, &line);
        dc.SelectObject(task ? &small : &large);
        dc.SetTextColor(task ? theme.dimText : theme.text);
        dc.DrawText(task ? task : std::string(1, static_cast<char>(key)), place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    dc.SelectObject(before);
}

std::map<const CWnd*, std::unique_ptr<CSoftKeyboard>> g_keyboards; // by the window that asked

} // namespace

CWnd* SoftKey_Open(CWnd* window, int id, std::function<void(int key)> type)
{
    auto& keyboard = g_keyboards[window];
    keyboard = std::make_unique<CSoftKeyboard>(std::move(type));
    keyboard->Create("SoftKeyboard", "", WS_CHILD, CRect(), window, id);
    return keyboard.get();
}

int SoftKey_Close(const CWnd* window) { return static_cast<int>(g_keyboards.erase(window)); }
