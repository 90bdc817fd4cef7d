#pragma once

// The message loop over Qt's: posted messages, calls from workers, timers, paints and idle work.

#include "platform/ui/native/Window.h"

#include <functional>

class QEvent;
class QObject;

namespace loop
{

// Qt and all that follows; done by the first window. The calling thread becomes the interface thread. What starts workers that
// are to run while Qt gets ready is handed in.
void Start(void (*meanwhile)() = nullptr);
bool IsInterfaceThread();
void ListenFirst(); // before everything else that filters the process's events

bool Post(const MSG& message); // any thread
bool Dispatch(MSG& message);   // as posted: PreTranslateMessage of the window and its parents first. True when one of them ate it
bool PreTranslate(MSG& message);

void WantPaint(CWnd::Window& window);
void WantPaints();    // what is pending beside the windows
void FlushPictures(); // what was drawn outside WM_PAINT goes to the screen with the next frame
void ShowPictures();  // everything drawn is on the screen now

std::uintptr_t SetTimer(HWND window, std::uintptr_t id, unsigned milliseconds);
bool KillTimer(HWND window, std::uintptr_t id);
void KillTimers(HWND window);

void WaitForMessages(); // handles what is there, or waits for the next and handles it
void Wake();            // WaitForMessages returns, also when there is nothing to do

void Begin(void (*meanwhile)() = nullptr); // a program starts: nothing quits, workers get through
bool IsQuitting();                         // WM_QUIT was reached: no loop goes on
int ExitCode();
bool HasMessages();                          // posted ones wait
bool WillLeadOn(const CWnd::Window& window); // it or what it lies in closes or carries out a command: a posted message waits
bool IsAtRest();                             // nothing waits: no message, no call, no paint, no idle work
void WantCalls();                            // a worker waits

// What the application object adds.
struct Hooks
{
    std::function<bool(MSG&)> preTranslate; // before all windows
    std::function<bool(long)> idle;         // when nothing else waits; true: call me again
};
Hooks& GetHooks();

} // namespace loop

void RunWorkerCalls();
void EndWorkerCalls(); // releases all workers that still wait; none gets through any more
void BeginWorkerCalls();

// Turns a Qt event of any widget into messages. True: Qt need not handle it any more.
bool TranslateEvent(QObject* receiver, QEvent* event);
void SendAsInput(QObject* receiver, QEvent* event); // as if it came from the user
void RedirectLateKeys();                            // to the window that took the place of a closed one

// Lets a native control's widget do what it does on this input message.
LRESULT HandleNatively(CWnd::Window& window, std::uint32_t message, WPARAM wParam, LPARAM lParam);
