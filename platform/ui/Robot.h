#pragma once

// Works the program as a user would, with or without a screen: for tests, tours and pictures.
//
//     CRobot robot;
//     robot.Click(button);
//     robot.Type("600000");
//     robot.Key(VK_RETURN);
//     robot.Later([&] { robot.Key(VK_ESCAPE); }); // done inside the dialog that the next line opens
//     dialog.DoModal();

#include "platform/ui/Wnd.h"

#include <functional>

class CRobot
{
public:
    // Handles everything that waits, up to the paints and the idle work. False when the program found no rest in time.
    bool Rest(unsigned milliseconds = 5000);
    // The same until something has come true; timers, workers and replies go on meanwhile.
    bool WaitUntil(const std::function<bool()>& isTrue, unsigned milliseconds = 5000);
    // Once nothing else waits, also inside a modal dialog or menu.
    void Later(std::function<void()> action);

    enum Modifiers { Plain = 0, Shift = 1, Control = 2, Alt = 4 };
    void KeyDown(int virtualKey, int modifiers = Plain);
    void KeyUp(int virtualKey, int modifiers = Plain);
    void Key(int virtualKey, int modifiers = Plain);
    void Type(std::string_view text); // GBK; Chinese comes as from an input method

    // Positions are client pixels; without one, the middle of the window.
    void MoveTo(CWnd& window, CPoint at);
    void Press(CWnd& window, CPoint at, int button = VK_LBUTTON, int modifiers = Plain);
    void Release(CWnd& window, CPoint at, int button = VK_LBUTTON, int modifiers = Plain);
    void Click(CWnd& window, CPoint at, int button = VK_LBUTTON, int modifiers = Plain);
    void Click(CWnd& window) { Click(window, window.GetClientRect().CenterPoint()); }
    void DoubleClick(CWnd& window, CPoint at);
    void Drag(CWnd& window, CPoint from, CPoint to, int steps = 8);
    void Wheel(CWnd& window, CPoint at, int notches); // up is positive
    void Close(CWnd& window);                         // by the button in its frame

    // A window with all that lies in it, or everything that the program shows, as a bitmap or PNG file.
    void TakePicture(CWnd& window, CBitmap* picture);
    bool SavePicture(CWnd& window, std::string_view path);
    void TakeScreen(CBitmap* picture);
    bool SaveScreen(std::string_view path);
};
