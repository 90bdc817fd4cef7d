#pragma once

// Messages: their numbers, the record that passes through the program, sending and posting.
// Private messages of the program lie in the same space; the layer itself never produces 137 or 167.

#include "platform/base/Geometry.h"
#include "platform/base/Types.h"

#include <functional>
#include <memory>
#include <string_view>

enum WindowMessage : std::uint32_t {
    WM_CREATE = 0x0001,
    WM_DESTROY = 0x0002,
    WM_MOVE = 0x0003,
    WM_SIZE = 0x0005,
    WM_ACTIVATE = 0x0006,
    WM_SETFOCUS = 0x0007,
    WM_KILLFOCUS = 0x0008,
    WM_ENABLE = 0x000A,
    WM_SETREDRAW = 0x000B,
    WM_SETTEXT = 0x000C,
    WM_GETTEXT = 0x000D,
    WM_GETTEXTLENGTH = 0x000E,
    WM_PAINT = 0x000F,
    WM_CLOSE = 0x0010,
    WM_QUIT = 0x0012,
    WM_ERASEBKGND = 0x0014,
    WM_SYSCOLORCHANGE = 0x0015,
    WM_SHOWWINDOW = 0x0018,
    WM_CTLCOLOR = 0x0019 /* all kinds, for message maps */,
    WM_SETCURSOR = 0x0020,
    WM_MOUSEACTIVATE = 0x0021,
    WM_GETMINMAXINFO = 0x0024,
    WM_DRAWITEM = 0x002B,
    WM_MEASUREITEM = 0x002C,
    WM_SETFONT = 0x0030,
    WM_GETFONT = 0x0031,
    WM_COPYDATA = 0x004A,
    WM_NOTIFY = 0x004E,
    WM_CONTEXTMENU = 0x007B,
    WM_STYLECHANGED = 0x007D,
    WM_NCDESTROY = 0x0082,
    WM_NCHITTEST = 0x0084,
    WM_NCPAINT = 0x0085,
    WM_NCLBUTTONDOWN = 0x00A1,
    WM_KEYDOWN = 0x0100,
    WM_KEYUP = 0x0101,
    WM_CHAR = 0x0102,
    WM_SYSKEYDOWN = 0x0104,
    WM_SYSKEYUP = 0x0105,
    WM_SYSCHAR = 0x0106,
    WM_INITDIALOG = 0x0110,
    WM_SYSCOMMAND = 0x0112,
    WM_TIMER = 0x0113,
    WM_HSCROLL = 0x0114,
    WM_VSCROLL = 0x0115,
    WM_INITMENUPOPUP = 0x0117,
    WM_CTLCOLORMSGBOX = 0x0132,
    WM_CTLCOLOREDIT = 0x0133,
    WM_CTLCOLORLISTBOX = 0x0134,
    WM_CTLCOLORBTN = 0x0135,
    WM_CTLCOLORDLG = 0x0136,
    WM_CTLCOLORSTATIC = 0x0138,
    WM_MOUSEMOVE = 0x0200,
    WM_LBUTTONDOWN = 0x0201,
    WM_LBUTTONUP = 0x0202,
    WM_LBUTTONDBLCLK = 0x0203,
    WM_RBUTTONDOWN = 0x0204,
    WM_RBUTTONUP = 0x0205,
    WM_RBUTTONDBLCLK = 0x0206,
    WM_MBUTTONDOWN = 0x0207,
    WM_MBUTTONUP = 0x0208,
    WM_MOUSEWHEEL = 0x020A,
    WM_SIZING = 0x0214,
    WM_CAPTURECHANGED = 0x0215,
    WM_MOUSEHOVER = 0x02A1,
    WM_MOUSELEAVE = 0x02A3,
    WM_CLIPBOARDUPDATE = 0x031D,
    WM_USER = 0x0400,
    WM_APP = 0x8000,
};

enum VirtualKey {
    VK_LBUTTON = 1,
    VK_RBUTTON = 2,
    VK_MBUTTON = 4,
    VK_BACK = 8,
    VK_TAB = 9,
    VK_RETURN = 13,
    VK_SHIFT = 16,
    VK_CONTROL = 17,
    VK_MENU = 18,
    VK_PAUSE = 19,
    VK_CAPITAL = 20,
    VK_ESCAPE = 27,
    VK_SPACE = 32,
    VK_PRIOR = 33,
    VK_NEXT = 34,
    VK_END = 35,
    VK_HOME = 36,
    VK_LEFT = 37,
    VK_UP = 38,
    VK_RIGHT = 39,
    VK_DOWN = 40,
    VK_INSERT = 45,
    VK_DELETE = 46, // '0'-'9', 'A'-'Z' as their letters
    VK_NUMPAD0 = 96,
    VK_NUMPAD9 = 105,
    VK_MULTIPLY = 106,
    VK_ADD = 107,
    VK_SUBTRACT = 109,
    VK_DECIMAL = 110,
    VK_DIVIDE = 111,
    VK_F1 = 112,
    VK_F2,
    VK_F3,
    VK_F4,
    VK_F5,
    VK_F6,
    VK_F7,
    VK_F8,
    VK_F9,
    VK_F10,
    VK_F11,
    VK_F12,
    VK_OEM_1 = 186,
    VK_OEM_PLUS = 187,
    VK_OEM_COMMA = 188,
    VK_OEM_MINUS = 189,
    VK_OEM_PERIOD = 190,
    VK_OEM_2 = 191,
    VK_OEM_3 = 192,
};

// wParam of the mouse messages.
enum MouseKeys { MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8, MK_MBUTTON = 16 };

struct MSG
{
    HWND hwnd = 0;
    std::uint32_t message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    CPoint pt; // of the mouse, on the screen
};

// What lParam of WM_CREATE points to.
struct CREATESTRUCT
{
    int x = 0, y = 0, cx = 0, cy = 0;
    std::uint32_t style = 0;
    std::uint32_t dwExStyle = 0;
    std::string_view lpszClass;
    std::string_view lpszName;
    HWND hwndParent = 0;
    int id = 0;
};

// WM_GETMINMAXINFO: how small and large the user may drag a window.
struct MINMAXINFO
{
    CPoint ptMinTrackSize;
    CPoint ptMaxTrackSize { 32767, 32767 };
};

struct COPYDATASTRUCT
{
    std::uintptr_t dwData = 0;
    std::uint32_t cbData = 0;
    const void* lpData = nullptr;
};

// The head of what WM_NOTIFY points to.
struct NMHDR
{
    HWND hwndFrom = 0;
    std::uintptr_t idFrom = 0;
    int code = 0;
};

bool IsWindow(HWND window);

// Runs the window's handler and returns its answer; 0 for a window that is gone. From another thread the call runs in
// the window's thread, also inside modal dialogs and pumping loops, and waits for it.
LRESULT SendMessage(HWND window, std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);

// Returns at once; the message is dropped when the window is gone by then. False for a window that is gone already.
bool PostMessage(HWND window, std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostQuitMessage(int exitCode);

// A worker's way to send: Cancel, from any thread, releases the waiting worker at once (Send returns false) and lets no
// further call through. A handler that is already running goes on to its end without anybody waiting for it, so what
// its parameters point to must live as long as the sender object.
class CWorkerSend
{
public:
    CWorkerSend();
    ~CWorkerSend();
    CWorkerSend(const CWorkerSend&) = delete;
    CWorkerSend& operator=(const CWorkerSend&) = delete;

    bool Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam, LRESULT* answer = nullptr);
    void Cancel();
    void Reset(); // after a Cancel: calls pass again

    struct State;

private:
    std::unique_ptr<State> m_state;
};

// One number for a name, the same in the whole program; for ON_REGISTERED_MESSAGE and broadcasts.
std::uint32_t RegisterWindowMessage(std::string_view name);
constexpr HWND HWND_BROADCAST = 0xFFFF; // to all top-level windows of the program

// Handles all waiting messages, paints and timers, without blocking. False once the program is to end.
bool PumpMessages();

// Waits until something has come true; false when the time is up or the program ends first. Messages, timers, paints and
// calls of workers go on meanwhile, keys wait, and clicks do nothing: for short questions to a host in the middle of a computation.
bool WaitWithoutInput(const std::function<bool()>& isTrue, unsigned milliseconds);

// Waits without handling messages; what has been drawn so far is on the screen meanwhile.
void Sleep(unsigned milliseconds);
