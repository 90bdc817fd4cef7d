// Where a window lies and whether it shows.

#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/native/Box.h"
#include "platform/ui/native/Context.h"
#include "platform/ui/native/Input.h"
#include "platform/ui/native/Loop.h"

#include <QtCore/QEventLoop>
#include <QtGui/QBitmap>
#include <QtGui/QScreen>
#include <QtGui/QWindow>
#include <QtWidgets/QApplication>

#include <algorithm>
#include <memory>
#include <ranges>
#include <vector>

static CRect ToRect(const QRect& rect) { return { rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height() }; }

void CWnd::Window::TellPlace()
{
    const HWND self = handle;
    const CSize size { widget->width(), widget->height() };
    const CPoint place { box->x(), box->y() };
    if (place != toldPlace) {
        toldPlace = place;
        Call(WM_MOVE, 0, MAKELPARAM(place.x, place.y));
    }
    if (!Find(self) || size == toldSize)
        return;
    toldSize = size;
    if (picture.image.isNull())
        FitPicture();
    const WPARAM kind = box->isMinimized() ? SIZE_MINIMIZED : box->isMaximized() ? SIZE_MAXIMIZED : SIZE_RESTORED;
    Call(WM_SIZE, kind, MAKELPARAM(size.cx, size.cy));
    if (Find(self))
        FitPicture(); // only now: the children, which may cover it, have their places
}

void CWnd::MoveWindow(const CRect& rect, bool repaint)
{
    if (!m_hWnd)
        return;
    Window& window = *m_window;
    HandlerInUse inUse(window, {});
    QWidget& box = *window.box;
    QRect area(rect.left, rect.top, std::max(0, rect.Width()), std::max(0, rect.Height()));
    if (!window.IsChild()) {
        // The window manager's frame lies outside the widget.
        const QRect inside = box.geometry();
        const QRect outside = box.frameGeometry();
        area.adjust(inside.left() - outside.left(), inside.top() - outside.top(), inside.right() - outside.right(),
            inside.bottom() - outside.bottom());
        if (!(window.style & WS_THICKFRAME))
            box.setFixedSize(area.size());
    }
    box.setGeometry(area);
    if (window.box != window.widget)
        static_cast<BoxWidget&>(box).Arrange(); // Qt waits with it until the window shows
    if (window.toldSize != CSize { -1, -1 })    // not before WM_CREATE
        window.TellPlace();
    if (m_hWnd && repaint && window.isControl)
        box.update();
}

void CWnd::GetClientRect(CRect* rect) const
{
    *rect = m_hWnd ? CRect(0, 0, m_window->widget->width(), m_window->widget->height()) : CRect();
}

void CWnd::GetWindowRect(CRect* rect) const
{
    if (!m_hWnd)
        *rect = CRect();
    else if (m_window->IsChild())
        *rect = ToRect(QRect(m_window->box->mapToGlobal(QPoint()), m_window->box->size()));
    else
        *rect = ToRect(m_window->box->frameGeometry());
}

CRect CWnd::GetNormalRect() const
{
    if (m_hWnd && (IsZoomed() || IsIconic()))
        return ToRect(m_window->box->normalGeometry());
    CRect rect;
    GetWindowRect(&rect);
    return rect;
}

void CWnd::ClientToScreen(CPoint* point) const
{
    if (!m_hWnd)
        return;
    const QPoint at = m_window->widget->mapToGlobal(QPoint(point->x, point->y));
    *point = { at.x(), at.y() };
}

void CWnd::ScreenToClient(CPoint* point) const
{
    if (!m_hWnd)
        return;
    const QPoint at = m_window->widget->mapFromGlobal(QPoint(point->x, point->y));
    *point = { at.x(), at.y() };
}

void CWnd::ClientToScreen(CRect* rect) const
{
    CPoint at = rect->TopLeft();
    ClientToScreen(&at);
    rect->OffsetRect(at - rect->TopLeft());
}

void CWnd::ScreenToClient(CRect* rect) const
{
    CPoint at = rect->TopLeft();
    ScreenToClient(&at);
    rect->OffsetRect(at - rect->TopLeft());
}

void CWnd::BringWindowToTop()
{
    // Without a screen no window lies above another.
    if (m_hWnd && (m_window->IsChild() || QGuiApplication::platformName() != QStringLiteral(u"offscreen")))
        m_window->box->raise();
}

void PutBehindAll(const CWnd& window)
{
    if (window.m_hWnd)
        window.GetWindow()->widget->window()->lower();
}

void CWnd::SetTopMost(bool on)
{
    if (!m_hWnd || m_window->IsChild())
        return;
    QWidget& box = *m_window->box;
    const bool isVisible = box.isVisible();
    box.setWindowFlag(Qt::WindowStaysOnTopHint, on); // hides it
    if (isVisible)
        box.show();
}

void CWnd::SetIcon(const CBitmap& picture)
{
    if (m_hWnd && !picture.IsEmpty())
        m_window->box->setWindowIcon(QPixmap::fromImage(picture.GetSurface()->image));
}

// Not every desktop looks through the windows that let the mouse pass; then the newest of the others counts.
static QWidget* WidgetAt(QPoint screen)
{
    const auto letsMousePass = [](const QWidget* widget) {
        return widget->window()->windowFlags().testFlag(Qt::WindowTransparentForInput);
    };
    QWidget* found = QApplication::widgetAt(screen);
    if (!found || !letsMousePass(found))
        return found;
    const QWindowList windows = QGuiApplication::topLevelWindows();
    for (const QWindow* window : windows | std::views::reverse) {
        QWidget* top = window->isVisible() && window->geometry().contains(screen) ? QWidget::find(window->winId()) : nullptr;
        if (!top || letsMousePass(top))
            continue;
        QWidget* inner = top->childAt(top->mapFromGlobal(screen));
        return inner ? inner : top;
    }
    return nullptr;
}

CWnd* CWnd::WindowFromPoint(CPoint screen)
{
    loop::Start();
    const Window* window = Window::Of(WidgetAt({ screen.x, screen.y }));
    return window ? window->wnd : nullptr;
}

void CWnd::CenterWindow(CWnd* over)
{
    if (!m_hWnd)
        return;
    const CWnd* middle = over ? over : GetParent();
    CRect area = GetWorkArea(middle ? middle : this);
    const CRect work = area;
    if (m_window->IsChild() && middle)
        area = middle->GetClientRect();
    else if (middle && middle->IsWindowVisible() && !middle->IsIconic())
        middle->GetWindowRect(&area);

    CRect own;
    GetWindowRect(&own);
    int left = area.left + (area.Width() - own.Width()) / 2;
    int top = area.top + (area.Height() - own.Height()) / 2;
    if (!m_window->IsChild()) {
        left = std::max(work.left, std::min(left, work.right - own.Width()));
        top = std::max(work.top, std::min(top, work.bottom - own.Height()));
    }
    MoveWindow(CRect({ left, top }, own.Size()));
}

// ---- Showing

// Qt closes open menus and lists for every new window but a tip. One that comes up by itself, such as a list of alarms, has to
// leave them: the click that was meant for an entry would go to what lies below.
static void ShowBesideMenus(QWidget& widget)
{
    const Qt::WindowFlags flags = widget.windowFlags();
    widget.winId(); // the system's window is made as what it is
    widget.overrideWindowFlags((flags & ~Qt::WindowType_Mask) | Qt::ToolTip);
    widget.setVisible(true);
    widget.overrideWindowFlags(flags);
}

void CWnd::Window::Show(int command)
{
    QWidget& shown = *box;
    if (!IsChild()) {
        MINMAXINFO limits;
        Call(WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
        if (style & WS_THICKFRAME && limits.ptMinTrackSize != CPoint())
            shown.setMinimumSize(std::max(0, limits.ptMinTrackSize.x), std::max(0, limits.ptMinTrackSize.y));
        // Or the window manager hands the keyboard to any new window.
        const bool comesByItself = command != SW_RESTORE && input::IsUserElsewhere();
        shown.setAttribute(Qt::WA_ShowWithoutActivating, command == SW_SHOWNOACTIVATE || exStyle & WS_EX_NOACTIVATE || comesByItself);
    }
    switch (command) {
    case SW_HIDE: return shown.hide();
    case SW_SHOWMINIMIZED: return shown.showMinimized();
    case SW_SHOWMAXIMIZED: return shown.showMaximized();
    case SW_RESTORE:
        // As it was before. The widget forgets that when the program itself minimises it.
        if (shown.isMinimized() && shown.windowHandle()->windowStates() & Qt::WindowMaximized)
            return shown.showMaximized();
        [[fallthrough]];
    case SW_SHOWNORMAL:
        if (!IsChild() && shown.windowState() & (Qt::WindowMinimized | Qt::WindowMaximized))
            return shown.showNormal();
        [[fallthrough]];
    default:
        if (command == SW_SHOWNOACTIVATE && !IsChild() && shown.isHidden() && QApplication::activePopupWidget())
            return ShowBesideMenus(shown);
        shown.setVisible(true);
    }
}

// Left to choose, the desktop may turn to a window that has come up by itself meanwhile, such as a list of alarms.
void CWnd::Window::PassKeyboard()
{
    if (IsChild() || !wnd || GetActiveWindow() != wnd)
        return;
    for (const HWND handle : { behind, parent ? parent->TopLevel()->handle : 0 }) {
        const CWnd* next = FromHandle(handle);
        if (next && !next->m_window->IsWithin(this) && next->IsWindowVisible() && !next->IsIconic())
            return next->m_window->widget->activateWindow();
    }
}

bool CWnd::ShowWindow(int command)
{
    if (!m_hWnd)
        return false;
    Window& window = *m_window;
    HandlerInUse inUse(window, {});
    const bool wasVisible = !window.box->isHidden();
    const bool show = command != SW_HIDE;
    if (show != wasVisible)
        window.Call(WM_SHOWWINDOW, show);
    if (!m_hWnd)
        return wasVisible;
    if (!show)
        window.PassKeyboard();
    window.Show(command);
    if (m_hWnd)
        window.TellPlace();
    if (m_hWnd && show && !window.IsChild() && command != SW_SHOWMINIMIZED && !window.box->testAttribute(Qt::WA_ShowWithoutActivating)) {
        SetActiveWindow();
        input::NoteOpened(m_hWnd);
    }
    return wasVisible;
}

bool CWnd::IsWindowVisible() const { return m_hWnd && m_window->box->isVisible(); }
bool CWnd::IsIconic() const { return m_hWnd && m_window->box->isMinimized(); }
bool CWnd::IsZoomed() const { return m_hWnd && m_window->box->isMaximized(); }

bool CWnd::EnableWindow(bool on)
{
    if (!m_hWnd)
        return false;
    Window& window = *m_window;
    const bool wasDisabled = !window.enabled;
    if (wasDisabled != on)
        return wasDisabled;
    window.enabled = on;
    // A plain surface only takes no input: what lies in it must not turn grey behind every dialog.
    if (window.isControl)
        window.widget->setEnabled(on);
    window.Call(WM_ENABLE, on);
    return wasDisabled;
}

bool CWnd::IsWindowEnabled() const { return m_hWnd && m_window->enabled; }

void CWnd::FlashWindow(bool on)
{
    if (m_hWnd && on)
        QApplication::alert(m_window->widget->window());
}

void CWnd::SetWindowRgn(const CRgn* region)
{
    if (!m_hWnd)
        return;
    if (!region)
        return m_window->box->clearMask();
    m_window->box->setMask(region->GetData() ? region->GetData()->region : QRegion());
}

// ---- Modal loops

struct ModalWindow
{
    HWND window;
    std::unique_ptr<CKeysForLater> nextKeys; // typed after the one that ended it
    int pressesBefore = input::CountPresses();
};
static std::vector<ModalWindow> s_modalWindows; // the innermost last

HWND GetWaitingDialog() { return s_modalWindows.empty() ? 0 : s_modalWindows.back().window; }
bool IsWaitingDialogUsed() { return !s_modalWindows.empty() && s_modalWindows.back().pressesBefore != input::CountPresses(); }

static void Cancel(auto&& modalWindows)
{
    std::vector<HWND> windows; // an answer may open or end others
    std::ranges::transform(modalWindows, std::back_inserter(windows), &ModalWindow::window);
    for (const HWND window : windows)
        SendMessage(window, WM_COMMAND, IDCANCEL);
}

void CancelDialogsAbove(HWND dialog)
{
    const auto isAbove = [dialog](const ModalWindow& modal) { return modal.window != dialog; };
    Cancel(s_modalWindows | std::views::reverse | std::views::take_while(isAbove));
}

void CancelDialogsOf(HWND owner)
{
    const auto isOwned = [owner](const ModalWindow& modal) {
        const CWnd* dialog = CWnd::FromHandle(modal.window);
        return dialog && dialog->GetParent() && dialog->GetParent()->m_hWnd == owner;
    };
    Cancel(s_modalWindows | std::views::reverse | std::views::filter(isOwned));
}

int CWnd::RunModalLoop()
{
    if (!m_hWnd || loop::IsQuitting())
        return -1;
    Window& window = *m_window;
    HandlerInUse inUse(window, {}); // keeps the window's record, also when the window goes
    const HWND self = m_hWnd;
    CWnd* owner = window.parent && !window.IsChild() ? window.parent->wnd : nullptr;
    const HWND ownerHandle = owner ? owner->m_hWnd : 0;
    const bool disableOwner = owner && owner->IsWindowEnabled();
    if (disableOwner)
        owner->EnableWindow(false);

    window.inModalLoop = true;
    window.modalAnswer = -1;
    s_modalWindows.push_back({ self, nullptr });
    while (IsWindow(self) && window.inModalLoop && !loop::IsQuitting())
        loop::WaitForMessages();
    const auto nextKeys = std::move(s_modalWindows.back().nextKeys); // until the next window is active
    s_modalWindows.pop_back();
    window.inModalLoop = false;

    if (disableOwner && IsWindow(ownerHandle))
        owner->EnableWindow(true);
    // The keyboard wizard gives up the code that it has interrupted, as for a click beside it: the next one would be added to that.
    if (window.unaskedSince)
        ::SendMessage(GetWaitingDialog(), WM_USERGOESON);
    if (GetActiveWindow() == this || (!GetActiveWindow() && !input::IsUserElsewhere())) {
        // A notice of the main window may have come up over a dialog that has nothing to do with it. And an owner that another dialog
        // holds disabled takes no keys: they go on in that dialog.
        for (const HWND next : { window.behind, ownerHandle, GetWaitingDialog() }) {
            CWnd* wnd = FromHandle(next);
            if (!wnd || !wnd->IsWindowVisible() || !wnd->IsWindowEnabled())
                continue;
            wnd->SetActiveWindow();
            break;
        }
    }
    return window.modalAnswer;
}

void CWnd::EndModalLoop(int answer)
{
    if (!m_window)
        return;
    const auto modal = std::ranges::find(s_modalWindows, m_hWnd, &ModalWindow::window);
    if (m_window->inModalLoop && modal != s_modalWindows.end())
        modal->nextKeys = std::make_unique<CKeysForLater>(m_hWnd, CKeysForLater::Closes);
    m_window->modalAnswer = answer;
    m_window->inModalLoop = false;
    loop::Wake();
}

// ---- Timers

std::uintptr_t CWnd::SetTimer(std::uintptr_t id, unsigned milliseconds, void*)
{
    return m_hWnd ? loop::SetTimer(m_hWnd, id, milliseconds) : 0;
}

bool CWnd::KillTimer(std::uintptr_t id) { return m_hWnd && loop::KillTimer(m_hWnd, id); }

// ---- The screen

CRect GetWorkArea(const CWnd* near)
{
    loop::Start();
    const QScreen* screen = near && near->m_hWnd ? near->GetWindow()->widget->window()->screen() : QGuiApplication::primaryScreen();
    return screen ? ToRect(screen->availableGeometry()) : CRect(0, 0, 1280, 800);
}

int GetSystemMetrics(int which)
{
    loop::Start();
    const QScreen* screen = QGuiApplication::primaryScreen();
    switch (which) {
    case SM_CXSCREEN: return screen ? screen->geometry().width() : 1280;
    case SM_CYSCREEN: return screen ? screen->geometry().height() : 800;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL: return 12;
    case SM_CYCAPTION: return 26;
    default: return 0;
    }
}

void MessageBeep(std::uint32_t)
{
    loop::Start();
    QApplication::beep();
}
