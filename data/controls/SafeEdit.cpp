#include "data/controls/SafeEdit.h"

#include "platform/base/Text.h"
#include "platform/ui/Desktop.h"
#include "platform/ui/Menu.h"
#include "platform/ui/WindowClass.h"

#include <cstring>
#include <random>

static const bool registered = RegisterWindowClass<CSafeEdit>("SafeEdit");

static constexpr std::uintptr_t caretTimer = 1;

namespace
{

// A plain text that leaves no trace.
class Plain
{
public:
    explicit Plain(std::string text) : value(std::move(text)) {}
    ~Plain() { CSafeEdit::WipeString(value); }
    Plain(const Plain&) = delete;
    std::string value;
};

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

// Keys that lead through a dialog, or do something everywhere.
bool IsPassedOn(int key)
{
    return key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE || key == VK_CAPITAL || key == VK_UP || key == VK_DOWN
        || (key >= VK_F1 && key <= VK_F12);
}

} // namespace

BEGIN_MESSAGE_MAP(CSafeEdit, CWnd)
    ON_WM_DESTROY()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
    ON_WM_ENABLE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONUP()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_MOUSEMOVE()
    ON_WM_CONTEXTMENU()
    ON_WM_SETCURSOR()
    ON_WM_TIMER()
END_MESSAGE_MAP()

CSafeEdit::CSafeEdit() { FillRandomKey(m_key.data(), m_key.size()); }

CSafeEdit::~CSafeEdit()
{
    g_SafeEditHook.Unregister(m_hWnd);
    explicit_bzero(m_text.data(), m_text.size());
    explicit_bzero(m_key.data(), m_key.size());
}

bool CSafeEdit::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SafeEdit", "", style | WS_CHILD | WS_TABSTOP, rect, parent, id);
}

void CSafeEdit::PreSubclassWindow()
{
    EnableInputMethod(false);
    g_SafeEditHook.Register(m_hWnd, this);
}

void CSafeEdit::OnDestroy()
{
    g_SafeEditHook.Unregister(m_hWnd);
    Default();
}

// ---- The text

void CSafeEdit::FillRandomKey(char* buffer, size_t bytes)
{
    std::random_device source;
    for (size_t i = 0; i < bytes; ++i)
        buffer[i] = static_cast<char>(source());
}

void CSafeEdit::XorWithKey(char* buffer, size_t bytes, const char* key, size_t keyBytes)
{
    for (size_t i = 0; i < std::min(bytes, keyBytes); ++i)
        buffer[i] = static_cast<char>(buffer[i] ^ key[i]);
}

void CSafeEdit::WipeString(std::string& text)
{
    text.resize(text.capacity());
    explicit_bzero(text.data(), text.size());
    text.clear();
}

std::string CSafeEdit::GetText() const
{
    std::string plain(m_text.data(), static_cast<size_t>(m_length));
    XorWithKey(plain.data(), plain.size(), m_key.data(), m_key.size());
    return plain;
}

int CSafeEdit::GetTextBuf(char* buffer, int bytes) const
{
    const Plain plain(GetText());
    const std::string_view part = text::Cut(plain.value, static_cast<size_t>(std::max(0, bytes)));
    std::memcpy(buffer, part.data(), part.size());
    buffer[part.size()] = 0;
    return static_cast<int>(part.size());
}

bool CSafeEdit::IsCharAllowed(char character) const
{
    switch (m_style & SafeFilterMask) {
    case 0: return true;
    case SafeDigits: return IsDigit(character);
    case SafeLetters: return IsLetter(character);
    case SafeLettersAndDigits: return IsDigit(character) || IsLetter(character);
    default: return false;
    }
}

void CSafeEdit::SetText(std::string_view text)
{
    Plain allowed({});
    allowed.value.reserve(text.size());
    for (size_t at = 0, bytes = 0; at < text.size(); at += bytes) {
        bytes = text::CharBytes(text, at);
        if (bytes == 2 ? (m_style & SafeFilterMask) == 0 : IsCharAllowed(text[at]))
            allowed.value.append(text.substr(at, bytes));
    }
    if (m_style & SafeUpperCase)
        allowed.value = text::Upper(allowed.value);
    if (m_style & SafeLowerCase)
        allowed.value = text::Lower(allowed.value);

    const std::string_view kept = text::Cut(allowed.value, static_cast<size_t>(m_limit));
    m_text.fill(0);
    std::copy(kept.begin(), kept.end(), m_text.begin());
    m_length = static_cast<int>(kept.size());
    XorWithKey(m_text.data(), kept.size(), m_key.data(), m_key.size());

    m_anchor = CharStart(m_anchor);
    m_caret = CharStart(m_caret);
    m_first = CharStart(m_first);
    Redraw();
    if (!m_hasOwnNotify)
        Notify(EN_CHANGE);
    else if (m_notify && m_notifyMessage)
        ::SendMessage(m_notify, m_notifyMessage);
}

void CSafeEdit::SetLimitText(int bytes)
{
    m_limit = bytes < 0 ? MaximumText : std::min(bytes, MaximumText);
    const Plain plain(GetText());
    SetText(plain.value);
}

bool CSafeEdit::ModifyStyle(std::uint32_t remove, std::uint32_t add, bool redraw)
{
    const std::uint32_t style = (m_style & ~remove) | add;
    if (style == m_style)
        return false;
    m_style = style;
    if (redraw)
        Redraw();
    return true;
}

void CSafeEdit::SetStyle(std::uint32_t style)
{
    m_style = style;
    Redraw();
}

void CSafeEdit::SetChangeNotify(bool on, CWnd* window, unsigned message)
{
    m_hasOwnNotify = on;
    m_notify = window ? window->m_hWnd : 0;
    m_notifyMessage = message;
}

void CSafeEdit::Notify(int code)
{
    if (CWnd* owner = GetParent())
        owner->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), code), static_cast<LPARAM>(m_hWnd));
}

// ---- Selection

int CSafeEdit::CharStart(int index) const
{
    index = std::clamp(index, 0, m_length);
    const Plain plain(GetText());
    return text::IsCharStart(plain.value, static_cast<size_t>(index)) ? index : index - 1;
}

void CSafeEdit::GetSel(int* lower, int* higher) const
{
    *lower = std::min(m_anchor, m_caret);
    *higher = std::max(m_anchor, m_caret);
}

void CSafeEdit::SetSel(int start, int end, bool noScroll)
{
    if (start == -1)
        m_caret = m_anchor;
    else {
        m_anchor = CharStart(start);
        m_caret = CharStart(end == -1 ? m_length : end);
    }
    if (!noScroll)
        ScrollToCaret();
    ShowCaret(true);
}

void CSafeEdit::MoveCaret(int to, bool isSelecting) { SetSel(isSelecting ? m_anchor : to, to); }

void CSafeEdit::ScrollToCaret()
{
    const CRect room = TextRect();
    if (m_caret < m_first)
        m_first = m_caret;
    while (m_first < m_caret && PosFromChar(m_caret) >= room.right) {
        const Plain plain(GetText());
        m_first += static_cast<int>(text::CharBytes(plain.value, static_cast<size_t>(m_first)));
    }
}

// ---- Places

const CFont* CSafeEdit::TextFont() const
{
    static const CFont standard;
    const CFont* own = m_style & SafeOwnFont ? GetFont() : nullptr;
    return own ? own : &standard;
}

CRect CSafeEdit::TextRect() const
{
    CRect room = GetClientRect();
    if (m_style & SafeBorder)
        room.DeflateRect(5, 3);
    return room;
}

std::string CSafeEdit::DisplayText() const { return m_style & SafeMasked ? std::string(static_cast<size_t>(m_length), '*') : GetText(); }

int CSafeEdit::WidthTo(int index) const
{
    const Plain shown(DisplayText());
    CDC measuring;
    measuring.SelectObject(TextFont());
    return measuring.GetTextExtent(std::string_view(shown.value).substr(0, static_cast<size_t>(index))).cx;
}

int CSafeEdit::PosFromChar(int index) const { return TextRect().left + WidthTo(index) - WidthTo(m_first); }

// Returns where the character below x begins.
int CSafeEdit::CharFromPos(int x) const
{
    const Plain plain(GetText());
    for (int at = 0; at < m_length;) {
        const int next = at + static_cast<int>(text::CharBytes(plain.value, static_cast<size_t>(at)));
        if (PosFromChar(next) >= x)
            return at;
        at = next;
    }
    return m_length;
}

// ---- Keys

int CSafeEdit::OnKeyEvent(const SafeKeyEvent& event)
{
    if (event.hasAlt || IsPassedOn(event.key))
        return 1;
    if (event.isReleased)
        return 0;
    const Plain plain(GetText());
    int from, to;
    GetSel(&from, &to);
    const int before = static_cast<int>(text::PreviousChar(plain.value, static_cast<size_t>(m_caret)));
    const int after =
        m_caret < m_length ? m_caret + static_cast<int>(text::CharBytes(plain.value, static_cast<size_t>(m_caret))) : m_length;
    switch (event.key) {
    case VK_LEFT: MoveCaret(event.hasControl ? 0 : before, event.hasShift); break;
    case VK_RIGHT: MoveCaret(event.hasControl ? m_length : after, event.hasShift); break;
    case VK_HOME: MoveCaret(0, event.hasShift); break;
    case VK_END: MoveCaret(m_length, event.hasShift); break;
    case VK_BACK:
        if (!Refuse())
            Erase(from < to ? from : before, to);
        break;
    case VK_DELETE:
        if (!(m_style & SafeReadOnly))
            Erase(from, from < to ? to : after);
        break;
    default: event.hasControl ? DoShortcut(event.key) : InsertChar(event.character);
    }
    return 0;
}

// What is typed comes through OnKeyEvent. Keys that arrive as messages were posted by somebody else and are swallowed.
bool CSafeEdit::PreTranslateMessage(MSG* message)
{
    const int code = static_cast<int>(message->wParam);
    const bool isTyped = message->message == WM_CHAR
        ? code >= ' ' || code == VK_BACK
        : (message->message == WM_KEYDOWN || message->message == WM_KEYUP) && !IsPassedOn(code);
    return (message->hwnd == m_hWnd && isTyped) || CWnd::PreTranslateMessage(message);
}

void CSafeEdit::DoShortcut(int key)
{
    static constexpr struct
    {
        int key;
        Command command;
    } shortcuts[] = { { 'A', SelectAll }, { 'C', Copy }, { 'V', Paste }, { 'X', Cut } };
    for (const auto& shortcut : shortcuts)
        if (shortcut.key == key)
            Do(shortcut.command);
}

bool CSafeEdit::Refuse() const
{
    if (m_style & SafeReadOnly)
        MessageBeep(MB_ICONINFORMATION);
    return m_style & SafeReadOnly;
}

void CSafeEdit::InsertChar(char character)
{
    if (character < ' ' || character == 0x7F || Refuse())
        return;
    if (!IsCharAllowed(character))
        MessageBeep(MB_ICONINFORMATION);
    else
        ReplaceSel({ &character, 1 });
}

// Puts the text in place of the selection, as much of it as there is room for.
void CSafeEdit::ReplaceSel(std::string_view with)
{
    int from, to;
    GetSel(&from, &to);
    const int room = m_limit - (m_length - (to - from));
    const std::string_view part = text::Cut(with, static_cast<size_t>(std::max(0, room)));
    if (part.empty())
        return;
    Plain plain(GetText());
    const int before = m_length - (to - from);
    Plain changed({});
    changed.value.reserve(MaximumText + 1);
    changed.value.append(plain.value, 0, static_cast<size_t>(from)).append(part).append(plain.value, static_cast<size_t>(to));
    SetText(changed.value);
    const int end = from + std::max(0, m_length - before); // without what was filtered
    SetSel(end, end);
}

void CSafeEdit::Erase(int from, int to)
{
    Plain plain(GetText());
    plain.value.erase(static_cast<size_t>(from), static_cast<size_t>(to - from));
    SetText(plain.value);
    SetSel(from, from);
}

// ---- Commands

bool CSafeEdit::Can(Command command) const
{
    int from, to;
    GetSel(&from, &to);
    const bool canWrite = !(m_style & SafeReadOnly);
    switch (command) {
    case Copy: return m_style & SafeCopy && !(m_style & SafeMasked) && from < to;
    case Cut: return m_style & SafeCut && !(m_style & SafeMasked) && canWrite && from < to;
    case Paste: return m_style & SafePaste && canWrite;
    case Clear: return canWrite && from < to;
    case ClearAll: return canWrite && m_length > 0;
    case SelectAll: return true;
    }
    return false;
}

void CSafeEdit::Do(Command command)
{
    if (!Can(command))
        return;
    int from, to;
    GetSel(&from, &to);
    if (command == Copy || command == Cut) {
        const Plain plain(GetText());
        SetClipboardText(std::string_view(plain.value).substr(static_cast<size_t>(from), static_cast<size_t>(to - from)));
    }
    switch (command) {
    case Copy: break;
    case Cut:
    case Clear: Erase(from, to); break;
    case ClearAll: Erase(0, m_length); break;
    case SelectAll: SetSel(0, -1); break;
    case Paste: {
        const Plain pasted(GetClipboardText());
        // Of several lines only the first is pasted.
        ReplaceSel(std::string_view(pasted.value).substr(0, pasted.value.find_first_of("\r\n")));
        break;
    }
    }
}

void CSafeEdit::OnContextMenu(CWnd*, CPoint at)
{
    if (!(m_style & SafeContextMenu))
        return;
    static constexpr struct { Command command; const char* text; } entries[] = {
        { Copy, "复制(&C)\tCtrl+C" }, { Cut, "剪切(&T)\tCtrl+X" }, { Paste, "粘贴(&V)\tCtrl+V" }, { Clear, "删除(&D)" },
        { ClearAll, "全删(&E)" }, { SelectAll, "全选(&A)\tCtrl+A" },
    };
    CMenu menu;
    for (const auto& entry : entries) {
        if (entry.command == ClearAll && menu.GetMenuItemCount())
            menu.AppendMenu(MF_SEPARATOR);
        if (Can(entry.command))
            menu.AppendMenu(MF_STRING, entry.command, entry.text);
    }
    if (at.x < 0 && at.y < 0) // from the keyboard
    {
        at = { PosFromChar(m_caret), TextRect().bottom };
        ClientToScreen(&at);
    }
    const HWND self = m_hWnd;
    const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD, at.x, at.y, this);
    if (chosen && IsWindow(self))
        Do(static_cast<Command>(chosen));
}

// ---- Messages

LRESULT CSafeEdit::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_SETTEXT: SetText(lParam ? reinterpret_cast<const char*>(lParam) : ""); return 0;
    case WM_GETTEXT: return 0;
    case WM_GETTEXTLENGTH: return m_length;
    case EM_SETSEL: SetSel(static_cast<int>(wParam), static_cast<int>(lParam)); return 1;
    case EM_GETSEL: {
        int from, to;
        GetSel(&from, &to);
        if (wParam)
            *reinterpret_cast<int*>(wParam) = from;
        if (lParam)
            *reinterpret_cast<int*>(lParam) = to;
        return to << 16 | from;
    }
    case EM_LIMITTEXT: SetLimitText(static_cast<int>(wParam)); return 0;
    case EM_GETLIMITTEXT: return m_limit;
    case EM_SETREADONLY: ModifyStyle(SafeReadOnly, wParam ? std::uint32_t { SafeReadOnly } : 0); return 1;
    case WM_UNDO: return 1;
    case WM_CUT: Do(Cut); return 0;
    case WM_COPY: Do(Copy); return 0;
    case WM_PASTE: Do(Paste); return 0;
    case WM_CLEAR: Do(Clear); return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

void CSafeEdit::OnSetFocus(CWnd*)
{
    Default();
    g_SafeEditHook.Rehook();
    ShowCaret(true);
    Notify(EN_SETFOCUS);
}

void CSafeEdit::OnKillFocus(CWnd*)
{
    Default();
    if (m_isDragging)
        ReleaseCapture();
    m_isDragging = false;
    ShowCaret(false);
    Notify(EN_KILLFOCUS);
}

void CSafeEdit::OnEnable(bool)
{
    Default();
    Redraw();
}

void CSafeEdit::OnLButtonDown(unsigned, CPoint at)
{
    if (GetFocus() != this)
        SetFocus();
    MoveCaret(CharFromPos(at.x), IsKeyDown(VK_SHIFT));
    SetCapture();
    m_isDragging = true;
}

void CSafeEdit::OnMouseMove(unsigned, CPoint at)
{
    if (m_isDragging)
        SetSel(m_anchor, CharFromPos(std::clamp(at.x, -1, GetClientRect().right)));
}

void CSafeEdit::OnLButtonUp(unsigned, CPoint)
{
    if (m_isDragging)
        ReleaseCapture();
    m_isDragging = false;
}

void CSafeEdit::OnLButtonDblClk(unsigned, CPoint) { SetSel(0, -1); }

bool CSafeEdit::OnSetCursor(CWnd*, unsigned, unsigned)
{
    SetCursor(IDC_IBEAM);
    return true;
}

void CSafeEdit::OnTimer(std::uintptr_t)
{
    m_isCaretShown = !m_isCaretShown;
    Invalidate(false);
}

// The caret shows at once where it was moved to, and blinks from then on.
void CSafeEdit::ShowCaret(bool on)
{
    if (!m_hWnd)
        return;
    m_isCaretShown = on && GetFocus() == this;
    if (m_isCaretShown)
        SetTimer(caretTimer, 530);
    else
        KillTimer(caretTimer);
    Redraw();
}
