#pragma once

// Whom the user means when he types without looking. Who looks pauses, so keys without a pause of a second between them are for one window:
// they wait together until it is there, or do nothing once another one has come up by itself.

#include "platform/ui/native/Window.h"

#include <QtCore/QEvent>

#include <memory>

namespace typedahead
{

struct Waiting
{
    std::shared_ptr<QEvent> event;
    std::uint64_t since;
    bool isRepeat;
    QPointer<QObject> clicked; // null for a key: it goes to where the keyboard is by then
};

bool IsBusy(const CWnd::Window& window);
bool Keeps(const CWnd::Window& window, const QEvent& key, bool isFromDesktop, bool isRepeat);
void KeepText(const QString& text); // for the page: its first letter may open a dialog, which takes the others
void KeepClick(QObject* receiver, const QEvent& click);
bool IsClickWaiting();
void TypeAnew(QObject* receiver, const Waiting& waiting);

// Asked once for each key that is pressed. Null: it hasn't waited.
bool IsStray(const CWnd::Window& top, int key, bool isRepeat, const Waiting* waiting);
void NoteClick();           // who clicks has looked
void NoteUntaken(HWND top); // a sign that no field takes: who types a code into a window that has come by itself hasn't looked

} // namespace typedahead
