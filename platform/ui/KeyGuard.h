#pragma once

// Whom a key is for. Nothing in the way of somebody who types on may take his keys: what went wrong stands in the form that he has typed
// it into, what nobody has to answer in a notice without the keyboard, and what comes up by itself waits until he pauses.

#include "platform/base/NoticeFlags.h"
#include "platform/ui/Message.h"

#include <cstdint>
#include <memory>
#include <string_view>

class CWnd;

// A guard is asked before any message is made of a key: what it takes, nothing else in the process sees.
struct KeyStroke
{
    HWND window;            // has the keys
    int key;                // virtual key; 0: one without a number
    std::string_view typed; // what the keyboard's layout makes of it, GBK; empty: nothing
    bool isDown;
    bool isRepeated;                   // held
    bool hasShift, hasControl, hasAlt; // AltGr, which only chooses a sign, is none of them
};

using KeyGuard = bool (*)(const KeyStroke& stroke); // true: taken

// Also puts the program before all that has listened to the process's keys since. Null: no guard.
void SetKeyGuard(KeyGuard guard);

// While a window works or closes, what is typed is for the one behind it: it waits, and is typed anew in its order. Esc and Alt still
// work the window, and other keys without a sign wait only behind a text.
class CKeysForLater
{
public:
    enum Window { Works, Closes };
    explicit CKeysForLater(HWND window, Window kind = Works);
    ~CKeysForLater();
    CKeysForLater(const CKeysForLater&) = delete;
    CKeysForLater& operator=(const CKeysForLater&) = delete;

    static bool IsWindowOpen(); // one that keeps keys

    void Forget();               // what waits so far
    void SetBehind(HWND behind); // where that is not the owner

    struct Keys;

private:
    std::unique_ptr<Keys> m_keys;
};

// For a window that is about to close: what was typed into it, and the key that ended that, if any, go to the one behind it, before all
// that waits.
void TypeBehind(std::string_view typed, int key = 0);

// The key at hand, or one before it without a pause, has waited for longer than anybody types ahead: nobody has seen what it answers.
bool HasKeyWaited();

// For a window that comes up by itself, such as a notice. It takes no key until the user has paused for a second, and what he types without
// a pause is lost. Only Alt with a letter always counts, and Return or Esc pressed again for a second: that is for this window, and once
// more for none.
void ComesUnasked(const CWnd& window);
bool HasComeUnasked(const CWnd& window);

void ClosePassingNotice(); // one with MB_PASSING

// Whether the desktop sends the keys to this window. It turns to the next one a moment later than the program.
bool HasKeyboard(HWND window);
