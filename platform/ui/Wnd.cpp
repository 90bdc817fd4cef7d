/*
 * Ties CWnd objects to Qt widgets through a record, CWnd::Window, that holds text, style and font
 * and links the windows into a tree. CreateEx fills the record, joins it to the tree, chooses a
 * widget and sends WM_CREATE; DestroyWindow takes a whole branch down and frees its records at
 * once, or later if a handler is still running. Therefore m_hWnd tells whether the window lives,
 * while m_window can outlast it. Messages enter at WindowProc, pass reflection and the message
 * map, and end in DefWindowProc.
 */
#include "platform/ui/App.h"
#include "platform/ui/SystemMenu.h"
#include "platform/ui/native/Box.h"
#include "platform/ui/native/Control.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Style.h"

#include "platform/base/Text.h"

#include <QtGui/QWindow>
#include <QtWidgets/QApplication>

// ---- Message map of all windows

BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
END_MESSAGE_MAP()

// ---- The tree

bool CWnd::Window::IsWithin(const Window* ancestor) const
{
    // The walk starts at the window itself, so a window is within itself. SetParent relies on that
    // to refuse a window as its own parent.
    for (const Window* window = this; window; window = window->parent)
        if (window == ancestor)
            return true;
    return false;
}

void CWnd::Window::Join(Window* newParent)
{
    parent = newParent;
    if (!parent)
        return;
    // Appends at the end, which keeps children in the order of their making. The window must be
    // new or have left its old list, because next is taken to be null.
    previous = parent->lastChild;
    (previous ? previous->next : parent->firstChild) = this;
    parent->lastChild = this;
}

// The parent stays known: a handler of this window may still run when the parent is destroyed, too.
void CWnd::Window::Leave()
{
    if (!parent)
        return;
    (previous ? previous->next : parent->firstChild) = next;
    (next ? next->previous : parent->lastChild) = previous;
    // Once the links are cleared, another call would set the parent's firstChild and lastChild to
    // null; that is harmless only when the parent has no other children left.
    next = previous = nullptr;
}

void CWnd::Window::Release(Window* dead)
{
    while (dead) {
        Window* next = dead->nextDead;
        CWnd* wnd = dead->wnd;
        // Moved out so that an object owned by its window survives the record and can still get
        // PostNcDestroy; it dies at the end of this turn.
        const std::unique_ptr<CWnd> kept = std::move(dead->kept);
        if (wnd)
            wnd->m_window = nullptr;
        delete dead;
        // Comes last because the object may delete itself in there. Its m_window is null by now,
        // so its destructor finds nothing left to destroy.
        if (wnd)
            wnd->PostNcDestroy();
        dead = next;
    }
}

// ---- Creating and destroying

CWnd::CWnd() = default;

CWnd::~CWnd()
{
    // Virtual calls made from here reach CWnd's own versions, as the derived part is gone already.
    // A class that must see WM_DESTROY has to destroy its window earlier.
    DestroyWindow();
    if (CWinApp* app = GetApp(); app && app->m_pMainWnd == this)
        app->m_pMainWnd = nullptr;
    // Still set when a running handler holds the record back. Cutting the link keeps Release from
    // touching the dead object later.
    if (m_window)
        m_window->wnd = nullptr;
}

bool CWnd::Create(
    std::string_view className, std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id, std::uint32_t exStyle)
{
    return CreateEx(exStyle, className, title, style, rect, parent, id);
}

static QWidget* MakeTopLevel(CWnd::Window& window, QWidget* owner)
{
    QWidget* widget = MakeSurfaceWidget(window, owner);
    Qt::WindowFlags flags = Qt::Window;
    // A tool window that isn't topmost becomes Qt::Tool and goes with its owner; with
    // WS_EX_TOPMOST added, a window that takes no activation becomes Qt::ToolTip.
    const bool staysWithOwner = (window.exStyle & (WS_EX_TOOLWINDOW | WS_EX_TOPMOST)) == WS_EX_TOOLWINDOW; // a tip lies over all programs
    if (window.exStyle & WS_EX_NOACTIVATE)
        flags = (staysWithOwner ? Qt::Tool : Qt::ToolTip) | Qt::WindowDoesNotAcceptFocus;
    else if (window.exStyle & WS_EX_TOOLWINDOW)
        flags = Qt::Tool;
    else if (owner)
        flags = Qt::Dialog;
    // WS_CAPTION is two bits and contains WS_BORDER, so the whole mask is compared: a window with
    // only WS_BORDER has no title bar.
    if ((window.style & WS_CAPTION) != WS_CAPTION)
        flags |= Qt::FramelessWindowHint;
    else if (window.style & WS_SYSMENU)
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint
            | (owner ? Qt::WindowFlags() : Qt::WindowMinMaxButtonsHint);
    if (window.exStyle & WS_EX_TOPMOST)
        flags |= Qt::WindowStaysOnTopHint;
    if (window.exStyle & WS_EX_TRANSPARENT)
        flags |= Qt::WindowTransparentForInput;
    widget->setWindowFlags(flags);
    if (window.exStyle & WS_EX_NOACTIVATE)
        widget->setAttribute(Qt::WA_ShowWithoutActivating);
    return widget;
}

bool CWnd::CreateEx(
    std::uint32_t exStyle, std::string_view className, std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    loop::Start();
    look::Install();
    const bool isChild = style & WS_CHILD;
    Window* parentWindow = parent && parent->m_hWnd ? parent->m_window : nullptr;
    // A parent whose window is gone counts as none: a child then fails, a popup is made without an
    // owner. Nothing may join a tree that is being destroyed, as it would miss its own WM_DESTROY.
    if (m_hWnd || (isChild && !parentWindow) || (parentWindow && parentWindow->destroying))
        return false;
    if (m_window)
        m_window->wnd = nullptr; // destroyed, but a handler of the old window still runs

    m_window = new Window;
    Window& window = *m_window;
    window.wnd = this;
    window.className = className;
    window.text = title;
    // These two bits live elsewhere, in the widget's visibility and in enabled; GetStyle puts them
    // back together.
    window.style = style & ~(WS_VISIBLE | WS_DISABLED);
    window.exStyle = exStyle;
    window.id = id;
    window.enabled = !(style & WS_DISABLED);
    if (!window.TakeHandle()) {
        delete std::exchange(m_window, nullptr);
        return false;
    }
    m_hWnd = window.handle;
    // A popup belongs to the whole window that its parent lies in.
    window.Join(parentWindow && !isChild ? parentWindow->TopLevel() : parentWindow);

    // Read after Join, since a popup's parent may now be the top-level window instead of the one
    // passed in.
    QWidget* parentWidget = window.parent ? window.parent->widget.data() : nullptr;
    QWidget* widget = isChild ? MakeControlWidget(className, { this, parentWidget, title, style }) : nullptr;
    window.isControl = widget;
    BoxWidget* box = nullptr;
    if (!widget && BoxWidget::IsNeeded(window))
        window.box = box = new BoxWidget(window, parentWidget);
    if (!widget)
        widget = isChild ? MakeSurfaceWidget(window, box ? box : parentWidget) : MakeTopLevel(window, parentWidget);
    AttachWidget(window, widget);
    if (box)
        box->Hold(widget);
    if (!isChild)
        widget->setWindowTitle(QString::fromStdU16String(text::ToUtf16(title)));
    if (window.isControl)
        widget->setEnabled(window.enabled);
    if (isChild && exStyle & WS_EX_TRANSPARENT) {
        window.box->setAttribute(Qt::WA_TransparentForMouseEvents);
        // What lies below is painted too: a line can end within a pixel of a scaled screen, and covers none of it then.
        window.box->setAttribute(Qt::WA_OpaquePaintEvent, false);
    }
    if (isChild)
        window.box->hide(); // else it would show along with its parent, asked for or not
    MoveWindow(rect, false);

    // Kept aside because m_hWnd turns 0 as soon as a handler destroys the window. From here on
    // each step that runs handlers is followed by a check of this handle.
    const HWND handle = m_hWnd;
    HandlerInUse creating(window, {}); // should it destroy itself on the way, the object still lives here
    PreSubclassWindow();
    CREATESTRUCT how { rect.left, rect.top, rect.Width(), rect.Height(), style, exStyle, className, title,
        window.parent ? window.parent->handle : 0, id };
    // An answer of -1 refuses the window. The handler may have destroyed it as well, so it is
    // destroyed only if it still exists.
    if (::SendMessage(handle, WM_CREATE, 0, reinterpret_cast<LPARAM>(&how)) == -1) {
        if (IsWindow(handle))
            DestroyWindow();
        return false;
    }
    if (!IsWindow(handle))
        return false;
    window.toldSize = { -1, -1 };
    window.TellPlace();
    if (style & WS_VISIBLE && IsWindow(handle))
        ShowWindow(style & WS_MAXIMIZE                  ? SW_SHOWMAXIMIZED
                : style & WS_MINIMIZE                   ? SW_SHOWMINIMIZED
                : isChild || exStyle & WS_EX_NOACTIVATE ? SW_SHOWNOACTIVATE
                                                        : SW_SHOW);
    return IsWindow(handle);
}

// Tells the window and all in it, from the outside in; then they go from the inside out.
static void DestroyTree(CWnd::Window& window, CWnd::Window**& last)
{
    // Set before any message goes out: a DestroyWindow from a handler then returns false, and
    // CreateEx takes no new children here.
    window.destroying = true;
    const HWND handle = window.handle;
    window.Call(WM_DESTROY);
    while (window.firstChild) {
        if (window.firstChild->destroying) // its own handler is destroying it and led here
            window.firstChild->Leave();
        else
            DestroyTree(*window.firstChild, last);
    }
    window.Call(WM_NCDESTROY);

    // Timers are found by the handle, so they end before it is given back.
    loop::KillTimers(handle);
    ForgetWindow(window);
    window.GiveHandleBack();
    window.Leave();
    if (window.wnd)
        window.wnd->m_hWnd = 0;
    *last = &window;
    // Each record is added behind those of its children. For W holding A holding B, WM_DESTROY
    // goes to W, A, B, WM_NCDESTROY to B, A, W, and the list reads B, A, W.
    last = &window.nextDead;
}

bool CWnd::DestroyWindow()
{
    if (!m_hWnd || m_window->destroying)
        return false;
    Window& window = *m_window;
    HandlerInUse* user = HandlerInUse::OutermostOf(window);
    const QPointer<QWidget> box = window.box;
    window.PassKeyboard();

    Window* dead = nullptr;
    Window** last = &dead;
    DestroyTree(window, last);
    if (box) {
        // Qt may be in the middle of an event of one of these widgets, and deletes them only behind all modal loops. Until then a desktop
        // that was just about to show the window would leave it there, dead: the system's own one ends before.
        box->hide();
        QMetaObject::invokeMethod(
            box,
            [box] {
                if (QWindow* own = box->windowHandle())
                    own->destroy();
            },
            Qt::QueuedConnection);
        box->deleteLater();
    }
    // With no handler running the records can go now. Release may delete this object too, so no
    // member is touched afterwards.
    if (!user) {
        Window::Release(dead);
        return true;
    }
    *last = user->dead;
    // The new records go in front of those that the handler already holds, so several windows
    // destroyed within it form one list.
    user->dead = dead;
    return true;
}

void CWnd::KeepWithWindow(std::unique_ptr<CWnd> object)
{
    if (object && object->m_hWnd) {
        Window& window = *object->m_window;
        // The reference is taken beforehand, as the move leaves object empty.
        window.kept = std::move(object);
    }
}

CWnd* CWnd::FromHandle(HWND window)
{
    Window* found = Window::Find(window);
    return found ? found->wnd : nullptr;
}

std::string_view CWnd::GetClassName() const { return m_window ? std::string_view(m_window->className) : std::string_view(); }

// ---- Relatives

static CWnd* ObjectOf(CWnd::Window* window) { return window ? window->wnd : nullptr; }

// Asks for m_window and not m_hWnd, so a handler can still find its parent after its own window
// was destroyed.
CWnd* CWnd::GetParent() const { return m_window ? ObjectOf(m_window->parent) : nullptr; }
CWnd* CWnd::GetTopLevelParent() const { return m_window ? ObjectOf(m_window->TopLevel()) : nullptr; }

// Popups hang in the same list as the children of a top-level window and are passed over here. The
// search begins with the given window itself.
static CWnd::Window* NextChild(CWnd::Window* window)
{
    while (window && !window->IsChild())
        window = window->next;
    return window;
}

CWnd* CWnd::GetFirstChild() const { return m_hWnd ? ObjectOf(NextChild(m_window->firstChild)) : nullptr; }
CWnd* CWnd::GetNextSibling() const { return m_hWnd ? ObjectOf(NextChild(m_window->next)) : nullptr; }

CWnd* CWnd::GetDlgItem(int id) const
{
    for (CWnd* child = GetFirstChild(); child; child = child->GetNextSibling())
        if (child->m_window->id == id)
            return child;
    return nullptr;
}

int CWnd::GetDlgCtrlID() const { return m_window ? m_window->id : 0; }
void CWnd::SetDlgCtrlID(int id)
{
    if (m_window)
        m_window->id = id;
}

bool CWnd::IsChild(const CWnd* window) const
{
    if (!m_hWnd || !window || !window->m_hWnd || window == this)
        return false;
    // Stops at the first window that isn't a child, so controls in a popup don't count as children
    // of the popup's owner.
    for (const Window* one = window->m_window; one->IsChild() && one->parent; one = one->parent)
        if (one->parent == m_window)
            return true;
    return false;
}

void CWnd::SetParent(CWnd* parent)
{
    if (!m_hWnd || !parent || !parent->m_hWnd || parent->m_window->IsWithin(m_window))
        return;
    Window& window = *m_window;
    window.Leave();
    window.Join(parent->m_window);
    // Qt hides a widget when its parent changes, so visibility and position are noted first and
    // restored afterwards. The position keeps its numbers, now counted in the new parent.
    const bool wasVisible = !window.box->isHidden();
    const QPoint place = window.box->pos();
    window.box->setParent(window.IsChild() ? parent->m_window->widget : parent->m_window->TopLevel()->widget,
        window.IsChild() ? Qt::Widget : window.box->windowFlags());
    window.box->move(place);
    window.box->setVisible(wasVisible);
}

std::uint32_t CWnd::GetStyle() const
{
    if (!m_hWnd)
        return 0;
    std::uint32_t style = m_window->style;
    // isHidden tells the widget's own state: a shown child in a hidden parent keeps WS_VISIBLE.
    if (!m_window->box->isHidden())
        style |= WS_VISIBLE;
    if (!m_window->enabled)
        style |= WS_DISABLED;
    return style;
}

bool CWnd::ModifyStyle(std::uint32_t remove, std::uint32_t add)
{
    if (!m_hWnd)
        return false;
    const std::uint32_t old = GetStyle();
    // A bit in both masks ends up set. Removing WS_VISIBLE and adding WS_TABSTOP turns 0x50000000
    // into 0x40010000; the two differ in the visible bit, so the window is hidden through
    // ShowWindow.
    const std::uint32_t style = (old & ~remove) | add;
    if (style == old)
        return false;
    constexpr std::uint32_t shown = WS_VISIBLE | WS_DISABLED;
    m_window->style = (m_window->style & shown) | (style & ~shown);
    if ((style ^ old) & WS_VISIBLE)
        ShowWindow(style & WS_VISIBLE ? SW_SHOWNOACTIVATE : SW_HIDE);
    if ((style ^ old) & WS_DISABLED)
        EnableWindow(!(style & WS_DISABLED));
    SendMessage(WM_STYLECHANGED);
    return true;
}

// ---- The way of a message

bool CWnd::PreTranslateMessage(MSG*) { return false; }

// Offers a control's own notice to the control before its parent sees it.
static bool Reflect(HWND control, MessageEntry::Kind kind, std::uint32_t number, MessageCall& call)
{
    CWnd* child = CWnd::FromHandle(control);
    return child && child->CallEntry(kind, call, number);
}

LRESULT CWnd::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    MessageCall call { message, wParam, lParam, 0, 0 };
    if (message == WM_COMMAND) {
        if (OnCommand(wParam, lParam))
            return 1;
    } else if (message == WM_NOTIFY) {
        if (lParam && OnNotify(wParam, lParam, &call.result))
            return call.result;
    } else if (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC) {
        // A colour answer counts only when it isn't 0. Otherwise the question moves on from the
        // control to this window's map and then to the default.
        if (Reflect(static_cast<HWND>(lParam), MessageEntry::ReflectColor, 0, call) && call.result)
            return call.result;
        if (CallEntry(MessageEntry::Message, call, WM_CTLCOLOR) && call.result)
            return call.result;
    }
    if (CallEntry(MessageEntry::Message, call, message))
        return call.result;
    return DefWindowProc(message, wParam, lParam);
}

bool CWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const int id = LOWORD(wParam);
    const int code = lParam ? HIWORD(wParam) : 0; // menus and shortcuts differ there
    if (lParam) {
        MessageCall call { WM_COMMAND, wParam, lParam, 0, id };
        if (Reflect(static_cast<HWND>(lParam), MessageEntry::ReflectControl, static_cast<std::uint32_t>(code), call))
            return true;
    } else {
        // A shortcut may name a command that is grey just now.
        CCmdUI state;
        state.m_nID = id;
        // Passing a state asks whether the command is enabled instead of running it. A grey one is
        // swallowed as handled; if nobody answers, the command runs as usual.
        if (OnCmdMsg(id, code, &state) && !state.m_enabled)
            return true;
    }
    return OnCmdMsg(id, code, nullptr);
}

bool CWnd::OnNotify(WPARAM, LPARAM lParam, LRESULT* answer)
{
    const NMHDR& header = *reinterpret_cast<NMHDR*>(lParam);
    const auto code = static_cast<std::uint32_t>(header.code);
    MessageCall call { WM_NOTIFY, header.idFrom, lParam, 0, static_cast<int>(header.idFrom) };
    const bool done = Reflect(header.hwndFrom, MessageEntry::ReflectNotify, code, call) || CallEntry(MessageEntry::Notify, call, code);
    *answer = call.result;
    return done;
}

LRESULT CWnd::DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!m_hWnd)
        return 0;
    Window& window = *m_window;
    // Native controls answer their own messages first, then leave keys and mouse to the widget.
    // What remains is handled below like that of any window.
    if (window.isControl) {
        MessageCall call { message, wParam, lParam, 0, window.id };
        if (AnswerControlMessage(window, call))
            return call.result;
        if ((message >= WM_KEYDOWN && message <= WM_SYSCHAR) || (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL))
            return HandleNatively(window, message, wParam, lParam);
    }
    // Stays 0 for a popup, so the messages passed upwards below don't reach its owner.
    const HWND parent = window.IsChild() && window.parent ? window.parent->handle : 0;

    switch (message) {
    case WM_CLOSE: DestroyWindow(); return 0;
    // A window that doesn't paint itself must still clear the region, or it would stay marked as
    // needing paint.
    case WM_PAINT: window.invalid = {}; return 0;
    case WM_SETREDRAW:
        window.redraw = wParam != 0;
        if (window.redraw)
            Invalidate();
        return 0;
    case WM_SETTEXT:
        window.text = lParam ? reinterpret_cast<const char*>(lParam) : "";
        if (!window.IsChild())
            window.widget->setWindowTitle(QString::fromStdU16String(text::ToUtf16(window.text)));
        return 1;
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(window.text.size());
    case WM_GETTEXT: {
        if (!wParam || !lParam)
            return 0;
        // wParam counts the closing zero. A buffer of 4 takes at most 3 bytes of "Hello", and the
        // answer is the length without the zero.
        const std::string_view part = text::Cut(window.text, wParam - 1);
        *std::copy(part.begin(), part.end(), reinterpret_cast<char*>(lParam)) = 0;
        return static_cast<LRESULT>(part.size());
    }
    case WM_SETFONT:
        // Only the pointer is kept, so the font has to outlive its use by the window.
        window.font = reinterpret_cast<const CFont*>(wParam);
        if (lParam)
            Invalidate();
        return 0;
    case WM_GETFONT: return reinterpret_cast<LRESULT>(window.font);
    case WM_NCHITTEST: return HTCLIENT;
    case WM_RBUTTONUP: {
        CPoint at { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) };
        // Screen coordinates, because WM_CONTEXTMENU may travel up through parents whose client
        // areas start elsewhere.
        ClientToScreen(&at);
        return ::SendMessage(m_hWnd, WM_CONTEXTMENU, m_hWnd, MAKELPARAM(at.x, at.y));
    }
    case WM_SYSCHAR:
        if (CWnd* top = GetTopLevelParent(); top && wParam == ' ') {
            CPoint corner;
            top->ClientToScreen(&corner);
            TrackSystemMenu(*top, corner);
        }
        return 0;
    case WM_CONTEXTMENU:
        if (TrackSystemMenu(*this, { GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) }))
            return 0;
        [[fallthrough]];
    case WM_MOUSEACTIVATE:
    case WM_MOUSEWHEEL: return ::SendMessage(parent, message, wParam, lParam);
    case WM_SETCURSOR:
        // Parents are asked first and may choose the cursor. As wParam names the window under the
        // mouse, only that one falls back to the arrow, not the parents asked on its behalf.
        if (!::SendMessage(parent, message, wParam, lParam) && static_cast<HWND>(wParam) == m_hWnd)
            SetCursor(IDC_ARROW);
        return 0;
    case WM_NCLBUTTONDOWN:
        if (wParam == HTCAPTION)
            return ::SendMessage(m_hWnd, WM_SYSCOMMAND, SC_DRAG, lParam);
        // The hit code is added to the command: HTLEFT gives 0xF00A and HTBOTTOMRIGHT 0xF011, just
        // below SC_DRAG.
        return wParam == HTCLIENT ? 0 : ::SendMessage(m_hWnd, WM_SYSCOMMAND, SC_SIZE + wParam, lParam);
    case WM_SYSCOLORCHANGE: {
        std::vector<HWND> children; // a handler may make or destroy some
        for (const Window* child = window.firstChild; child; child = child->next) {
            if (child->IsChild())
                children.push_back(child->handle);
        }
        for (const HWND child : children)
            ::SendMessage(child, message, wParam, lParam);
        return 0;
    }
    case WM_WORKERQUESTION: return AnswerWorkerQuestion(this, lParam);
    case WM_SYSCOMMAND: return DoSystemCommand(window, static_cast<unsigned>(wParam));
    default: return 0;
    }
}

// ---- Text and font

void CWnd::SetWindowText(std::string_view text) { SendMessage(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(std::string(text).c_str())); }

std::string CWnd::GetWindowText() const
{
    // Length and text are asked for by message, so a control can answer with what it holds itself.
    // The buffer size includes the string's own closing zero, and the final resize follows the
    // count really copied.
    std::string text(static_cast<size_t>(std::max<LRESULT>(0, ::SendMessage(m_hWnd, WM_GETTEXTLENGTH))), '\0');
    if (!text.empty())
        text.resize(static_cast<size_t>(::SendMessage(m_hWnd, WM_GETTEXT, text.size() + 1, reinterpret_cast<LPARAM>(text.data()))));
    return text;
}

void CWnd::SetFont(const CFont* font, bool redraw) { SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font), redraw); }
const CFont* CWnd::GetFont() const { return reinterpret_cast<const CFont*>(::SendMessage(m_hWnd, WM_GETFONT)); }
