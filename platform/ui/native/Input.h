#pragma once

// The state of mouse and keyboard that messages come from.

#include "platform/ui/native/Window.h"

class QEvent;
class QMouseEvent;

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
int LastKeyDown(); // whoever took it
void NoteOpened(HWND window);
HWND Opened(); // the window that came up with the keyboard since the last click

} // namespace input
