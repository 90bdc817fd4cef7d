#pragma once

// How native controls and windows meet.
//
// CWnd::CreateEx asks MakeControlWidget for the widget of a window class; without one the window is a plain surface.
// CWnd::DefWindowProc hands each message of a control to AnswerControlMessage first (WM_SETTEXT, WM_SETFONT, EM_SETSEL ...);
// input that came from Qt goes to the widget itself.

#include "platform/ui/native/Window.h"

// A worker's message box, asked for through the window that it named. Between the program's messages and the registered ones.
constexpr std::uint32_t WM_WORKERQUESTION = 0xBFF1;
int AnswerWorkerQuestion(CWnd* window, LPARAM question);

constexpr std::uint32_t WM_TAKESTEXT = 0xBFF2; // to a control with fields that are no widgets: whether one of them has the keys

struct ControlSetup
{
    CWnd* wnd;
    QWidget* parent;
    std::string_view title;
    std::uint32_t style;
};

// Makes the widget, not yet placed or shown; null when the class has no native control.
QWidget* MakeControlWidget(std::string_view className, const ControlSetup& how);

// False: the message has no meaning of its own for this control.
bool AnswerControlMessage(CWnd::Window& window, MessageCall& call);

// One native class; its maker and its messages are registered by the file that holds the control.
struct ControlClass
{
    using Make = QWidget* (*)(const ControlSetup& how);
    using Answer = bool (*)(QWidget* widget, MessageCall& call);
    ControlClass(const char* name, Make make, Answer answer);
};
