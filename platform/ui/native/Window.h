#pragma once

// The native side of a window: its widget and its picture. Only the layer's own sources include this.

#include "platform/ui/Wnd.h"
#include "platform/ui/native/Surface.h"

#include <QtCore/QPointer>
#include <QtGui/QRegion>
#include <QtWidgets/QWidget>

struct CWnd::Window
{
    CWnd* wnd = nullptr;
    QPointer<QWidget> widget; // a plain surface, or a native control that paints itself
    bool isControl = false;   // native control: no picture, default handling is the widget's own
    CBitmap::Surface picture;
    QRegion invalid;          // what WM_PAINT still has to paint
};
