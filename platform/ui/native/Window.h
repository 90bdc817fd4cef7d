#pragma once

// The native side of a window: its widget, its picture and its place among the others. Only the layer's own sources
// include this.

#include "platform/ui/Wnd.h"
#include "platform/ui/native/Surface.h"
#include "platform/ui/native/Wheel.h"

#include <QtCore/QPointer>
#include <QtGui/QRegion>
#include <QtWidgets/QWidget>

struct CWnd::Window
{
    CWnd* wnd = nullptr;        // null once the object is gone
    std::unique_ptr<CWnd> kept; // the same object, where it goes with the window
    HWND handle = 0;            // stays readable after the window is gone
    QPointer<QWidget> widget;   // the client area: a plain surface, or a native control that paints itself
    QPointer<QWidget> box;      // what has the window's place: the widget itself, or the box with border and scroll bars around it
    bool isControl = false;     // native control: no picture, default handling is the widget's own
    CBitmap::Surface picture;   // one pixel while the window is hidden or covered by its children
    QRegion invalid;            // what WM_PAINT still has to paint
    bool erase = true;          // WM_ERASEBKGND before it
    bool redraw = true;         // WM_SETREDRAW
    bool isPainting = false;
    WheelNotches wheel;

    std::string className;
    std::string text;
    std::uint32_t style = 0;
    std::uint32_t exStyle = 0;
    int id = 0;
    const CFont* font = nullptr;
    bool enabled = true;
    bool takesInputMethod = true;
    bool destroying = false;
    int cursor = 0;
    HWND behind = 0;                // was active before this one
    std::uint64_t unaskedSince = 0; // when it has come up by itself; 0: the user has called it
    bool inModalLoop = false;
    int modalAnswer = -1;
    CSize toldSize { -1, -1 }; // by the last WM_SIZE
    CPoint toldPlace;          // by the last WM_MOVE

    // Children in the order in which they were made, windows that this one owns among them.
    Window* parent = nullptr;
    Window* firstChild = nullptr;
    Window* lastChild = nullptr;
    Window* next = nullptr;
    Window* previous = nullptr;

    Window* nextDead = nullptr; // waiting for the last handler that uses the window to return

    bool IsChild() const { return style & WS_CHILD; }
    Window* TopLevel() { return IsChild() && parent ? parent->TopLevel() : this; }
    bool IsWithin(const Window* ancestor) const;
    void Join(Window* newParent);
    void Leave();

    LRESULT Call(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0); // runs the window's handler
    void Paint();                                                              // what is invalid, into the picture
    void FitPicture();                                                         // to the widget's size and pixel ratio
    void TellPlace();                                                          // WM_MOVE and WM_SIZE, when they changed
    void Show(int command);
    void PassKeyboard(); // before it goes: to the window behind it

    bool TakeHandle();
    void GiveHandleBack();
    static void Release(Window* dead); // the list; tells the objects that are still there

    static Window* Find(HWND handle);
    static Window* Of(const QObject* widget); // whose widget, or part of a native control, this is
};

// A window's handler while it runs. Windows that are destroyed meanwhile go when the outermost one that uses them returns.
struct HandlerInUse
{
    HandlerInUse(CWnd::Window& window, const MessageCall& call);
    ~HandlerInUse();
    HandlerInUse(const HandlerInUse&) = delete;
    HandlerInUse& operator=(const HandlerInUse&) = delete;

    static HandlerInUse* OutermostOf(const CWnd::Window& window); // or of a window within it; null: none runs

    CWnd::Window* window;
    MessageCall call;
    HandlerInUse* outer;
    CWnd::Window* dead = nullptr;
};

// The object that belongs to a widget; the widget may have inner ones.
void AttachWidget(CWnd::Window& window, QWidget* widget);
QWidget* MakeSurfaceWidget(CWnd::Window& window, QWidget* parent);

void ForgetWindow(CWnd::Window& window);                         // no focus, capture or mouse any more
LRESULT DoSystemCommand(CWnd::Window& window, unsigned command); // SC_...
