#pragma once

// Keys as the system's messages name them, and as Qt does.

#include <QtCore/QtGlobal>
#include <QtCore/qnamespace.h>

class QKeyEvent;

int VirtualKeyOf(const QKeyEvent& event); // 0: a key that the messages have no number for
Qt::Key QtKeyOf(int virtualKey);
