#pragma once

// The state of mouse and keyboard that messages come from.

#include "platform/ui/native/Window.h"

#include <QtCore/QEvent>
#include <QtGui/qtguiglobal.h>

class QMouseEvent;
class QWindow;

// Here Qt takes in what the desktop reports.
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global, Qt::MouseButtons state,
    Qt::MouseButton button, QEvent::Type type, Qt::KeyboardModifiers modifiers, int timestamp);

namespace input
{

CPoint ToClient(const CWnd::Window& window, QPoint screen);
QPoint MouseAt(QPoint screen); // where the mouse counts as being
WPARAM MouseKeysNow();
CWnd::Window* Captured();

void MouseIsOver(CWnd::Window* window); // tells the one it left
bool IsDragged(QMouseEvent& event);     // the user moves or sizes a window: true while that takes the mouse
void FocusMoved();                      // Qt gave the focus to another widget
void NoteKey(int virtualKey, bool isDown);
void HoldModifiers(const QEvent* waitingKey); // as they were when that was typed; null: as they are
int LastKeyDown();                            // whoever took it
void NoteUser(bool acts);                     // is there; acts: has pressed something
int CountPresses();
bool IsUserElsewhere(); // works in another program: what comes up by itself leaves that one the keyboard
void NoteOpened(HWND window);
HWND Opened();          // the window that came up with the keyboard since the last click
void MissClicksSoFar(); // those that Qt still has are for what shows no more
bool IsMissed(const QMouseEvent& press);

} // namespace input
