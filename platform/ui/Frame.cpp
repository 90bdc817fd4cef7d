/*
 * Runs the frame windows: a frame places its menu, bars and client pane, moves bars between docks
 * and floating windows, and passes commands from the active view outwards. A main frame adds
 * pages, which are frames themselves, inside a client window and keeps them in order of use. Size
 * changes and bar changes lead to RecalcLayout, which hands the rest of the room to PlaceClient.
 * Activation calls handlers that may close windows or activate something else, so state is set
 * before they run and checked again afterwards.
 */
#include "platform/ui/Frame.h"

#include "platform/ui/App.h"
#include "platform/ui/Theme.h"
#include "platform/ui/native/Window.h"

// Built on first use, so it exists before the first constructor adds its frame.
static std::vector<CFrameWnd*>& Frames()
{
    static std::vector<CFrameWnd*> frames;
    return frames;
}

void ForEachFrame(const std::function<void(CFrameWnd&)>& action)
{
    const std::vector<CFrameWnd*> frames = Frames(); // an action may close one
    // The address is looked up in the live list before the frame is touched, because an earlier
    // action may have destroyed it. Frames made during the walk are left out.
    for (CFrameWnd* frame : frames)
        if (std::find(Frames().begin(), Frames().end(), frame) != Frames().end() && frame->IsWindowVisible())
            action(*frame);
}

// The search starts at the parent, so a frame does not find itself, and a view in a page finds the
// page before the main frame.
CFrameWnd* CWnd::GetParentFrame() const
{
    for (CWnd* parent = GetParent(); parent; parent = parent->GetParent())
        if (auto* frame = dynamic_cast<CFrameWnd*>(parent))
            return frame;
    return nullptr;
}

// Handlers that are called meanwhile may close the window: its object stays.
class Keep
{
public:
    explicit Keep(const CWnd* window)
    {
        // Null, or an object without a window, leaves m_use empty, so callers need not check
        // first.
        if (window && window->m_hWnd)
            m_use.emplace(*window->GetWindow(), MessageCall());
    }

private:
    std::optional<HandlerInUse> m_use;
};

// ---- Frame

BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
    ON_WM_SETFOCUS()
    ON_WM_INITMENUPOPUP()
    ON_WM_ERASEBKGND()
    ON_WM_CLOSE()
END_MESSAGE_MAP()

// A small window above the frame that holds one bar.
struct CFrameWnd::FloatingBar : CWnd
{
    // Null before a bar moves in and after RemoveBar. Windows with null here are the ones that
    // docking and floating sweep out of m_floating.
    CControlBar* bar = nullptr;

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        // Closing hides the bar instead of destroying the window, so ShowControlBar can bring both
        // back.
        if (message == WM_CLOSE && bar) {
            bar->GetDockingFrame()->ShowControlBar(bar, false);
            return 0;
        }
        if (message == WM_SIZE && bar)
            bar->MoveWindow(GetClientRect());
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

CFrameWnd::CFrameWnd() { Frames().push_back(this); }

CFrameWnd::~CFrameWnd()
{
    // Off the list first, so that ForEachFrame skips this frame while its window is being
    // destroyed.
    std::erase(Frames(), this);
    DestroyWindow(); // the bars take leave of their frame
    // Bars still listed now may outlive the frame and must not keep a pointer to it.
    for (CControlBar* bar : m_bars)
        bar->m_frame = nullptr;
}

bool CFrameWnd::Create(std::string_view title, const CRect& rect, CWnd* parent, std::uint32_t style)
{
    return CWnd::Create("Frame", title, style, rect, parent, 0);
}

LRESULT CFrameWnd::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The handlers run first; the layout then works with what they left.
    const LRESULT answer = CWnd::WindowProc(message, wParam, lParam);
    if (message == WM_SIZE)
        RecalcLayout();
    if (message == WM_ENABLE) {
        for (const auto& floating : m_floating) // behind a dialog they take no clicks either
            floating->EnableWindow(wParam != 0);
    }
    return answer;
}

void CFrameWnd::OnSetFocus(CWnd*)
{
    // The frame passes the focus on to its view, and keeps it where there is no visible one.
    if (m_activeView && m_activeView->IsWindowVisible())
        m_activeView->SetFocus();
}

bool CFrameWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().panel);
    return true;
}

// Without a view or a document there is nothing to save and the frame may close; otherwise the
// answer of SaveModified decides.
bool CFrameWnd::CanClose() { return !m_activeView || !m_activeView->GetDocument() || m_activeView->GetDocument()->SaveModified(); }

void CFrameWnd::OnClose()
{
    if (CanClose())
        DestroyWindow();
}

// ---- Menu

void CFrameWnd::SetMenu(CMenu menu)
{
    // The bar's window is made with the first menu. Its height takes room from the client, hence
    // the new layout.
    if (!m_menuBar.m_hWnd)
        m_menuBar.Create(this);
    m_menuBar.SetMenu(std::move(menu));
    RecalcLayout();
}

void CFrameWnd::OnInitMenuPopup(CMenu* menu, unsigned, bool) { menu->UpdateItems(this); }

// ---- Bars

// In the order in which they take their room.
constexpr unsigned sides[] = { CBRS_ALIGN_TOP, CBRS_ALIGN_BOTTOM, CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT };

void CFrameWnd::AddBar(CControlBar* bar)
{
    m_bars.push_back(bar);
    RecalcLayout();
}

// Takes the bar off all three kinds of list. A floating window is only emptied here: it is still
// the parent of the bar's window and would take it along if destroyed now. The callers give the
// bar a new parent first and then sweep out the empty ones.
void CFrameWnd::RemoveBar(const CControlBar* bar)
{
    std::erase(m_bars, bar);
    for (const auto& dock : m_dockBars)
        dock->RemoveBar(bar);
    for (const auto& floating : m_floating)
        if (floating->bar == bar)
            floating->bar = nullptr;
}

std::unique_ptr<CDockBar> CFrameWnd::MakeDockBar(unsigned) { return std::make_unique<CDockBar>(); }

// Makes docks just for wanted sides that have none, so repeated calls add nothing. Ids count up
// from the number of docks: the first gets 0xE81B, the second 0xE81C.
void CFrameWnd::EnableDocking(unsigned wanted)
{
    for (const unsigned side : sides)
        if (wanted & side && !GetDockBar(side)) {
            std::unique_ptr<CDockBar> dock = MakeDockBar(side);
            if (dock->Create(this, WS_VISIBLE, 0xE81B + static_cast<int>(m_dockBars.size()), side, "DockBar"))
                m_dockBars.push_back(std::move(dock));
        }
}

CDockBar* CFrameWnd::GetDockBar(unsigned side) const
{
    for (const auto& dock : m_dockBars)
        if (dock->GetSide() == side)
            return dock.get();
    return nullptr;
}

void CFrameWnd::DockControlBar(CControlBar* bar, unsigned side, bool newRow)
{
    // 0 stands for the bar's own side. The dock is found before RemoveBar, so a failure leaves the
    // bar where it was.
    side = side ? side : bar->GetSide();
    EnableDocking(side);
    CDockBar* dock = GetDockBar(side);
    if (!dock)
        return;
    RemoveBar(bar);
    bar->m_side = side;
    bar->m_isFloating = false;
    bar->SetParent(dock);
    dock->AddBar(bar, newRow);
    // After SetParent, as the window erased here may have been the bar's parent until then.
    std::erase_if(m_floating, [](const auto& floating) { return !floating->bar; });
    RecalcLayout();
}

void CFrameWnd::FloatControlBar(CControlBar* bar, CPoint screen)
{
    RemoveBar(bar);
    auto floating = std::make_unique<FloatingBar>();
    // The bar is asked for its size at half the work area: 960 on one 1920 wide.
    const CSize size = bar->CalcDynamicLayout(GetWorkArea(this).Width() / 2, true);
    if (!floating->Create("FloatingBar", bar->GetWindowText(), WS_POPUP | WS_CAPTION | WS_SYSMENU, CRect(screen, size), this, 0,
            WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE)) // the keys stay with the page
        return;
    // Set after Create, so the size messages during creation do not reach the bar; it is fitted by
    // hand below.
    floating->bar = bar;
    bar->m_isFloating = true;
    bar->SetParent(floating.get());
    bar->MoveWindow(floating->GetClientRect());
    // The window was created hidden, and a hidden bar leaves it so.
    if (bar->IsBarVisible())
        floating->ShowWindow(SW_SHOWNOACTIVATE);
    std::erase_if(m_floating, [](const auto& other) { return !other->bar; });
    m_floating.push_back(std::move(floating));
    RecalcLayout();
}

void CFrameWnd::ShowControlBar(CControlBar* bar, bool show)
{
    // A floating bar takes its small window with it and leaves the layout alone; a docked one
    // gives up or takes back room.
    bar->ShowWindow(show ? SW_SHOWNOACTIVATE : SW_HIDE);
    if (bar->IsFloating())
        bar->GetParent()->ShowWindow(show ? SW_SHOWNOACTIVATE : SW_HIDE);
    else
        RecalcLayout();
}

CControlBar* CFrameWnd::GetControlBar(int id) const
{
    const auto find = [id](const auto& bars) -> CControlBar* {
        for (CControlBar* bar : bars)
            if (bar->GetDlgCtrlID() == id)
                return bar;
        return nullptr;
    };
    // The frame's own bars come first, then the docked, then the floating ones; the first match
    // wins, and null means none.
    CControlBar* found = find(m_bars);
    for (const auto& dock : m_dockBars)
        found = found ? found : find(dock->GetBars());
    for (const auto& floating : m_floating)
        if (!found && floating->bar && floating->bar->GetDlgCtrlID() == id)
            found = floating->bar;
    return found;
}

void CFrameWnd::UpdateBars()
{
    // Walks a copy, since an update handler that adds or removes a bar would invalidate the loop.
    for (CControlBar* bar : std::vector(m_bars))
        if (bar->IsBarVisible())
            bar->OnUpdateCmdUI(this);
    for (const auto& floating : m_floating)
        if (floating->bar && floating->bar->IsBarVisible())
            floating->bar->OnUpdateCmdUI(this);
}

// Cuts room off one rectangle, step by step, and gives the rest to the client. With a client area
// 600 high and a menu 24 high, free goes on from top 24. Docks met in m_bars are skipped at first
// and placed afterwards in the order of sides. m_isLayingOut drops calls that come back while the
// bars are being moved.
void CFrameWnd::RecalcLayout()
{
    if (!m_hWnd || m_isLayingOut)
        return;
    m_isLayingOut = true;
    CRect free = GetClientRect();
    if (m_menuBar.m_hWnd && m_menuBar.GetStyle() & WS_VISIBLE) {
        const int height = m_menuBar.GetBarHeight();
        m_menuBar.MoveWindow(CRect(free.left, free.top, free.right, free.top + height));
        free.top += height;
    }
    // Menu and status bar reach across the whole frame; the docked bars lie between them.
    for (CControlBar* bar : std::vector(m_bars))
        if (!dynamic_cast<CDockBar*>(bar) && bar->IsBarVisible())
            bar->TakeRoom(free);
    for (const unsigned side : sides)
        if (CDockBar* dock = GetDockBar(side))
            dock->TakeRoom(free);
    m_isLayingOut = false;
    PlaceClient(free);
}

// ---- View

CView* CFrameWnd::CreateClient(const std::shared_ptr<CDocument>& document, std::string_view viewClass)
{
    std::unique_ptr<CView> made = MakeWindowOfClass<CView>(viewClass);
    // On failure the unique_ptr frees the view. On success ownership moves to KeepWithWindow, so
    // the plain pointer is taken before that.
    if (!made || !made->CreateInFrame(this, document, PaneId))
        return nullptr;
    CView* view = made.get();
    KeepWithWindow(std::move(made));
    return view;
}

void CFrameWnd::PlaceClient(const CRect& rect)
{
    if (CWnd* pane = GetDlgItem(PaneId))
        pane->MoveWindow(rect);
}

void CFrameWnd::SetActiveView(CView* view, bool notify)
{
    CView* before = m_activeView;
    if (view == before)
        return;
    // Both are held until the end, since either handler may close either window.
    const Keep keepBefore(before), keepView(view);
    // Set before the handlers run, so that they see the new view. The old one may activate yet
    // another view when told; the check below then keeps this one from being told that it is
    // active.
    m_activeView = view;
    if (!notify)
        return;
    if (before)
        before->OnActivateView(false, view, before);
    if (view && m_activeView == view)
        view->OnActivateView(true, view, before);
}

// ---- Commands and keys

bool CFrameWnd::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (m_activeView && m_activeView->OnCmdMsg(id, code, ui))
        return true;
    if (CWnd::OnCmdMsg(id, code, ui))
        return true;
    // A page leaves the application to the main frame.
    const bool isPage = GetStyle() & WS_CHILD;
    return !isPage && GetApp() && GetApp()->OnCmdMsg(id, code, ui);
}

bool CFrameWnd::TranslateShortcut(const MSG* message)
{
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN)
        return false;
    // Compared as a whole: with Ctrl and Shift held, a shortcut for Ctrl alone does not fire. An
    // entry with other bits in fVirt would not match at all.
    const int held =
        (IsKeyDown(VK_SHIFT) ? ACCEL::FSHIFT : 0) | (IsKeyDown(VK_CONTROL) ? ACCEL::FCONTROL : 0) | (IsKeyDown(VK_MENU) ? ACCEL::FALT : 0);
    for (const ACCEL& shortcut : m_shortcuts)
        if (shortcut.key == static_cast<int>(message->wParam) && shortcut.fVirt == held) {
            const int command = shortcut.cmd;
            SendMessage(WM_COMMAND, MAKEWPARAM(command, 1)); // 1: by a key; m_shortcuts may change meanwhile
            return true;
        }
    return false;
}

bool CFrameWnd::PreTranslateMessage(MSG* message)
{
    // The menu comes before the shortcuts, and the first to take the key ends the search.
    return (m_menuBar.m_hWnd && m_menuBar.TranslateMenuKey(message)) || TranslateShortcut(message) || CWnd::PreTranslateMessage(message);
}

// ---- Page

bool CMDIChildWnd::CreateInFrame(CMDIFrameWnd* main, std::string_view title)
{
    // Set before Create, because WindowProc uses m_main for messages that can arrive during
    // creation.
    m_main = main;
    CWnd& client = main->GetClientWindow();
    if (!CWnd::Create("ChildFrame", title, WS_CHILD | WS_CLIPCHILDREN, client.GetClientRect(), &client, 0))
        return false;
    // m_pages runs from least to most recently used. A new page goes to the front and stays hidden
    // until MDIActivate moves it to the back.
    main->m_pages.insert(main->m_pages.begin(), this);
    return true;
}

void CMDIChildWnd::ActivateFrame() { m_main->MDIActivate(this); }

LRESULT CMDIChildWnd::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const LRESULT answer = CFrameWnd::WindowProc(message, wParam, lParam);
    // After the base call, so that the new text is what the main frame reads.
    if (message == WM_SETTEXT && m_main->MDIGetActive() == this)
        m_main->OnUpdateFrameTitle();
    if (message == WM_DESTROY)
        m_main->RemovePage(this);
    return answer;
}

// ---- Main frame

BEGIN_MESSAGE_MAP(CMDIFrameWnd, CFrameWnd)
    ON_WM_SETFOCUS()
END_MESSAGE_MAP()

namespace
{

// What shows where no page is.
class CPageArea : public CWnd
{
protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_ERASEBKGND)
            return CWnd::WindowProc(message, wParam, lParam);
        // wParam is taken as a CDC pointer, so the sender has to pass one. The 1 returned says the
        // ground is painted.
        reinterpret_cast<CDC*>(wParam)->FillSolidRect(GetClientRect(), GetTheme().window);
        return 1;
    }
};

} // namespace

CMDIFrameWnd::CMDIFrameWnd() : m_client(std::make_unique<CPageArea>()) {}

// Destroyed here and not just in the base: closing pages call RemovePage, which needs m_pages and
// m_client's owner still whole.
CMDIFrameWnd::~CMDIFrameWnd() { DestroyWindow(); }

LRESULT CMDIFrameWnd::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // Before the handler, which may open the first page.
    if (message == WM_CREATE) {
        // Kept apart from the window text, which OnUpdateFrameTitle later overwrites with the
        // page's name added.
        m_title = GetWindowText();
        m_client->Create("PageArea", {}, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, GetClientRect(), this, PaneId);
    }
    return CFrameWnd::WindowProc(message, wParam, lParam);
}

void CMDIFrameWnd::PlaceClient(const CRect& rect)
{
    // Page coordinates count from the client window, hence 0, 0. Hidden pages keep their old size
    // until MDIActivate shows them.
    if (CMDIChildWnd* page = MDIGetActive()) // first: what it covers needs no picture
        page->MoveWindow({ 0, 0, rect.Width(), rect.Height() });
    m_client->MoveWindow(rect);
}

// Without a page the main frame itself is the answer, so the result is not null.
CFrameWnd* CMDIFrameWnd::GetActiveFrame()
{
    CMDIChildWnd* page = MDIGetActive();
    return page ? page : static_cast<CFrameWnd*>(this);
}

// Makes a page the active one. Unknown pages are ignored, and the page already active just gets
// the focus.
void CMDIFrameWnd::MDIActivate(CMDIChildWnd* page)
{
    CMDIChildWnd* before = m_active;
    if (!page || std::find(m_pages.begin(), m_pages.end(), page) == m_pages.end())
        return;
    if (page == before) {
        page->SetFocus();
        return;
    }
    // To the back as the latest used: with A, B, C, activating A gives B, C, A, and when A closes,
    // C follows.
    std::erase(m_pages, page);
    m_pages.push_back(page);
    m_active = page;
    CView* to = page->GetActiveView();
    CView* from = before ? before->GetActiveView() : nullptr;
    const Keep keepPage(page), keepBefore(before), keepTo(to), keepFrom(from);
    if (from)
        from->OnActivateView(false, to, from);
    // The old view's handler may have closed this page or activated another; that later choice
    // stands.
    if (m_active != page || !page->m_hWnd)
        return;
    // First the new one, then away with the old: no empty ground between them.
    page->MoveWindow(m_client->GetClientRect());
    page->ShowWindow(SW_SHOWNOACTIVATE);
    page->BringWindowToTop();
    if (before)
        before->ShowWindow(SW_HIDE);
    // The old view is named only if its window still exists.
    if (to && to->m_hWnd)
        to->OnActivateView(true, to, from && from->m_hWnd ? from : nullptr);
    if (m_active != page || !page->m_hWnd)
        return;
    OnUpdateFrameTitle();
    page->SetFocus();
}

void CMDIFrameWnd::RemovePage(CMDIChildWnd* page)
{
    std::erase(m_pages, page);
    if (m_active != page)
        return;
    // While the main frame goes down, no other page is activated: it would be destroyed next
    // anyway.
    const bool isClosing = !m_hWnd || GetWindow()->destroying;
    if (!isClosing && !m_pages.empty()) {
        // m_active still points to the closing page here, so MDIActivate tells its view that it
        // loses its place and hides it.
        MDIActivate(m_pages.back());
        return page->SetActiveView(nullptr, false); // it was told just now
    }
    m_active = nullptr;
    if (!isClosing)
        OnUpdateFrameTitle();
}

bool CMDIFrameWnd::CanClose()
{
    // The first refusal ends the questions, and the main frame stays open.
    for (CMDIChildWnd* page : std::vector(m_pages))
        if (!page->CanClose())
            return false;
    return CFrameWnd::CanClose();
}

void CMDIFrameWnd::SetFrameTitle(std::string_view title)
{
    m_title = title;
    OnUpdateFrameTitle();
}

void CMDIFrameWnd::OnUpdateFrameTitle()
{
    const std::string page = m_active ? m_active->GetWindowText() : std::string();
    // "Editor" with a page "Notes" gives "Editor - [Notes]"; without a page or page title it is
    // just "Editor".
    SetWindowText(page.empty() ? m_title : m_title + " - [" + page + "]");
}

void CMDIFrameWnd::OnSetFocus(CWnd* from)
{
    if (m_active)
        m_active->SetFocus();
    else
        CFrameWnd::OnSetFocus(from);
}

bool CMDIFrameWnd::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    // The page asks its view and itself but, being a child, not the application. That comes last,
    // through the base call.
    return (m_active && m_active->OnCmdMsg(id, code, ui)) || CFrameWnd::OnCmdMsg(id, code, ui);
}
