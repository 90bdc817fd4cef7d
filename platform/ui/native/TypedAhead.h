#pragma once

// What is typed or clicked while a window is busy or closes: it waits, and is typed anew in its order.

#include "platform/ui/native/Window.h"

#include <QtCore/QEvent>

#include <memory>

namespace typedahead
{

struct Key
{
    std::shared_ptr<QEvent> event;
    std::uint64_t typedAt;
    HWND notice; // typed behind it
    bool isRepeat = false;
};
const Key* Begin(); // the key at hand. Null: it has just been typed, else it has waited

bool IsBusy(const CWnd::Window& window);
bool IsForLater(const CWnd::Window& window, int key);
bool IsKeyWaiting();
void Keep(const QEvent& event, bool isRepeat = false);
void TypeSoon(HWND behind); // what waits, unless a window is busy by then

void NoteText(HWND window); // that it is typed into; 0: the key types none
void NoteAnswer(const CWnd::Window& top);

void KeepClick(QObject* receiver, const QEvent& click);
bool IsClickWaiting();

} // namespace typedahead
