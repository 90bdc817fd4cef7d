#pragma once

// A window: a place on the screen with a number, a picture of itself and a message map.

#include "platform/ui/CmdTarget.h"
#include "platform/ui/DC.h"

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

enum WindowStyle : std::uint32_t {
    WS_OVERLAPPED = 0,
    WS_TABSTOP = 0x00010000,
    WS_GROUP = 0x00020000,
    WS_THICKFRAME = 0x00040000,
    WS_SYSMENU = 0x00080000,
    WS_HSCROLL = 0x00100000,
    WS_VSCROLL = 0x00200000,
    WS_BORDER = 0x00800000,
    WS_CAPTION = 0x00C00000,
    WS_MAXIMIZE = 0x01000000,
    WS_CLIPCHILDREN = 0x02000000,
    WS_DISABLED = 0x08000000,
    WS_VISIBLE = 0x10000000,
    WS_MINIMIZE = 0x20000000,
    WS_CHILD = 0x40000000,
    WS_POPUP = 0x80000000,
};

// Styles of windows and of their controls stand together: WS_VISIBLE | ES_NUMBER.
template <typename Flag>
inline constexpr bool IsStyleFlag = false;
template <>
inline constexpr bool IsStyleFlag<WindowStyle> = true;
template <typename A, typename B>
requires(IsStyleFlag<A>&& IsStyleFlag<B> && !std::is_same_v<A, B>) constexpr std::uint32_t operator|(A a, B b)
{
    return static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b);
}

enum ExtendedStyle : std::uint32_t {
    WS_EX_TOPMOST = 8,
    WS_EX_TRANSPARENT = 0x20 /* the mouse passes through */,
    WS_EX_TOOLWINDOW = 0x80,
    WS_EX_CLIENTEDGE = 0x200,
    WS_EX_STATICEDGE = 0x20000,
    WS_EX_NOACTIVATE = 0x08000000,
};
enum ShowCommand {
    SW_HIDE = 0,
    SW_SHOWNORMAL = 1,
    SW_SHOWMINIMIZED = 2,
    SW_SHOWMAXIMIZED = 3,
    SW_SHOWNOACTIVATE = 4,
    SW_SHOW = 5,
    SW_RESTORE = 9
};
enum SizeType { SIZE_RESTORED, SIZE_MINIMIZED, SIZE_MAXIMIZED };
enum Cursor {
    IDC_ARROW = 32512,
    IDC_IBEAM = 32513,
    IDC_WAIT = 32514,
    IDC_CROSS = 32515,
    IDC_SIZEWE = 32644,
    IDC_SIZENS = 32645,
    IDC_SIZEALL = 32646,
    IDC_HAND = 32649
};
enum HitTest {
    HTNOWHERE = 0,
    HTCLIENT = 1,
    HTCAPTION = 2,
    HTLEFT = 10,
    HTRIGHT,
    HTTOP,
    HTTOPLEFT,
    HTTOPRIGHT,
    HTBOTTOM,
    HTBOTTOMLEFT,
    HTBOTTOMRIGHT
};
enum SystemCommand {
    SC_SIZE = 0xF000,
    SC_DRAG = 0xF012,
    SC_MINIMIZE = 0xF020,
    SC_MAXIMIZE = 0xF030,
    SC_CLOSE = 0xF060,
    SC_RESTORE = 0xF120
};
enum ActivateState { WA_INACTIVE, WA_ACTIVE, WA_CLICKACTIVE };

class CDataExchange;
class CFrameWnd;
struct SCROLLINFO;

class CWnd : public CCmdTarget
{
public:
    CWnd();
    ~CWnd() override; // destroys the window, too

    // A child lies in its parent's client area; without WS_CHILD it is a window of its own, above its parent.
    bool Create(std::string_view className, std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id,
        std::uint32_t exStyle = 0);
    bool CreateEx(std::uint32_t exStyle, std::string_view className, std::string_view title, std::uint32_t style, const CRect& rect,
        CWnd* parent, int id);

    // Safe inside the window's own handlers: the object behind it goes when the outermost handler has returned.
    // An object made with new that deletes itself does so in PostNcDestroy.
    bool DestroyWindow();
    virtual void PostNcDestroy() {}
    virtual void PreSubclassWindow() {} // the object has its window now, made or taken over
    // The object goes when its window does, at once without one. Nobody else deletes it then.
    static void KeepWithWindow(std::unique_ptr<CWnd> object);

    HWND m_hWnd = 0;
    static CWnd* FromHandle(HWND window);        // null when it is gone
    static CWnd* WindowFromPoint(CPoint screen); // the innermost there; null over other programs
    std::string_view GetClassName() const;       // "Edit", "VRLN_SwitchEx"

    CWnd* GetParent() const;
    CWnd* GetTopLevelParent() const;
    CFrameWnd* GetParentFrame() const; // the nearest around this window
    CWnd* GetDlgItem(int id) const;
    int GetDlgCtrlID() const;
    void SetDlgCtrlID(int id);
    CWnd* GetFirstChild() const; // in the order in which they were made
    CWnd* GetNextSibling() const;
    bool IsChild(const CWnd* window) const;
    void SetParent(CWnd* parent);
    std::uint32_t GetStyle() const;
    bool ModifyStyle(std::uint32_t remove, std::uint32_t add);

    void MoveWindow(const CRect& rect, bool repaint = true);
    void MoveWindow(int x, int y, int width, int height, bool repaint = true) { MoveWindow(CRect(x, y, x + width, y + height), repaint); }
    void BringWindowToTop();
    void SetTopMost(bool on); // above the windows of other programs, too
    void SetIcon(const CBitmap& picture);
    void CenterWindow(CWnd* over = nullptr);
    void GetClientRect(CRect* rect) const;
    CRect GetClientRect() const
    {
        CRect rect;
        GetClientRect(&rect);
        return rect;
    }
    void GetWindowRect(CRect* rect) const; // on the screen
    CRect GetNormalRect() const;           // the same when it is neither minimised nor maximised
    void ClientToScreen(CPoint* point) const;
    void ClientToScreen(CRect* rect) const;
    void ScreenToClient(CPoint* point) const;
    void ScreenToClient(CRect* rect) const;
    void SetWindowRgn(const CRgn* region); // what shows and takes the mouse; null: all

    bool ShowWindow(int command);
    bool IsWindowVisible() const;
    bool IsIconic() const;
    bool IsZoomed() const;
    bool EnableWindow(bool on = true);
    bool IsWindowEnabled() const;
    CWnd* SetFocus(); // what had it before
    static CWnd* GetFocus();
    static CWnd* GetActiveWindow(); // null while another program is in front
    void SetActiveWindow();
    void SetForegroundWindow() { SetActiveWindow(); }
    void FlashWindow(bool on);

    void SetWindowText(std::string_view text);
    std::string GetWindowText() const;
    virtual void SetFont(const CFont* font, bool redraw = true);
    const CFont* GetFont() const;

    // Controls inside, by id.
    void SetDlgItemText(int id, std::string_view text);
    std::string GetDlgItemText(int id) const;
    void SetDlgItemInt(int id, int value, bool isSigned = true);
    int GetDlgItemInt(int id, bool* valid = nullptr, bool isSigned = true) const;
    void CheckDlgButton(int id, int state);
    int IsDlgButtonChecked(int id) const;
    void CheckRadioButton(int first, int last, int chosen);
    void ShowDlgItem(int id, bool show);
    void EnableDlgItem(int id, bool on);

    // Members and controls: true copies from the controls and checks, false fills them.
    bool UpdateData(bool save = true);
    virtual void DoDataExchange(CDataExchange*) {}

    // This object takes over a window that is there already, with all that it holds; the object that it had lets go.
    bool SubclassWindow(HWND window);
    bool SubclassDlgItem(int id, CWnd* parent);

    // Painting. Invalidated parts are painted when nothing else waits, or at once by UpdateWindow; what a context drew
    // outside WM_PAINT shows with the next frame.
    void Invalidate(bool erase = true);
    void InvalidateRect(const CRect* rect, bool erase = true);
    void ValidateRect(const CRect* rect);
    void UpdateWindow();
    void RedrawWindow()
    {
        Invalidate();
        UpdateWindow();
    }
    void SetRedraw(bool on);
    void ScrollWindow(int dx, int dy, const CRect* rect = nullptr);
    void CopyPicture(CBitmap* picture) const; // with all windows that lie in it, as they show

    LRESULT SendMessage(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        return ::SendMessage(m_hWnd, message, wParam, lParam);
    }
    bool PostMessage(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) { return ::PostMessage(m_hWnd, message, wParam, lParam); }

    // A timer with the same id starts anew. The handler gets WM_TIMER with the id.
    std::uintptr_t SetTimer(std::uintptr_t id, unsigned milliseconds, void* = nullptr);
    bool KillTimer(std::uintptr_t id);

    void EnableInputMethod(bool on); // off: only what the keys type by themselves, for passwords and shortcuts
    bool TakesInputMethod() const;   // lists don't

    CWnd* SetCapture();
    static CWnd* GetCapture();
    void TrackMouse(unsigned hoverMilliseconds = 0); // WM_MOUSELEAVE once, and WM_MOUSEHOVER when asked for

    // Handles messages until EndModalLoop gives the answer; the owner takes no input meanwhile. The answer is -1 when the
    // window is destroyed or the program ends first.
    int RunModalLoop();
    void EndModalLoop(int answer);

    int MessageBox(std::string_view text, std::string_view title = {}, std::uint32_t flags = MB_OK);

    // Scroll bars of its own, for plain windows made with WS_HSCROLL or WS_VSCROLL; they hide while all fits.
    int GetScrollPos(int bar) const;
    int SetScrollPos(int bar, int position, bool redraw = true);
    bool SetScrollInfo(int bar, const SCROLLINFO* info, bool redraw = true);
    void ShowScrollBar(int bar, bool show);

    // The way of a message: PreTranslateMessage of the window and its parents (posted input only), WindowProc, the
    // message map, DefWindowProc (where native controls do their work).
    virtual bool PreTranslateMessage(MSG* message);
    virtual LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    virtual LRESULT DefWindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    virtual bool OnCommand(WPARAM wParam, LPARAM lParam);
    virtual bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer);
    LRESULT Default(); // the default handling of the message being handled

    struct Window; // the layer's side: the native widget and the picture
    Window* GetWindow() const { return m_window; }

    DECLARE_MESSAGE_MAP()

protected:
    friend struct Window;
    Window* m_window = nullptr;
};

bool IsKeyDown(int virtualKey); // now; for a mouse button or Shift, Ctrl, Alt
inline short GetKeyState(int virtualKey) { return IsKeyDown(virtualKey) ? static_cast<short>(-128) : 0; }
void GetCursorPos(CPoint* point);
void SetCursorPos(int x, int y);
void ClipCursor(const CRect* screen); // the mouse counts as being inside; null: anywhere again
void SetCursor(int cursor);           // until the next mouse move asks again
void DefineCursor(int cursor, const CBitmap& picture, COLORREF transparent, CPoint hotSpot); // one of the program's own
bool ReleaseCapture();
void MessageBeep(std::uint32_t kind = 0);

enum SystemMetric { SM_CXSCREEN = 0, SM_CYSCREEN = 1, SM_CXVSCROLL = 2, SM_CYHSCROLL = 3, SM_CYCAPTION = 4 };
int GetSystemMetrics(int which);
CRect GetWorkArea(const CWnd* near = nullptr); // of the screen that the window is on
