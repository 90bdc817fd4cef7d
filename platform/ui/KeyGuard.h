#pragma once

// Keys that go to one window alone. A guard is asked before any message is made of a key: what it takes, nothing else in the
// process sees.

#include "platform/ui/Message.h"

#include <cstdint>
#include <memory>
#include <string_view>

class CWnd;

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

// The key at hand, or one before it without a pause, has waited for longer than anybody types ahead: nobody has seen what it answers.
bool HasKeyWaited();

// For a window that comes up by itself, such as a notice. Who looks at it pauses for a second, and from then on all keys are its own. What
// is typed without a pause was meant for another window and is lost: a Return neither closes the notice nor reaches the page behind it, and
// the rest of a code does nothing either once the notice has gone. Only Alt with a letter always counts, and Return or Esc pressed again.
void ComesUnasked(const CWnd& window);
bool HasComeUnasked(const CWnd& window);

// With the flags of a message box: it comes by itself.
constexpr std::uint32_t MB_SERVICE_NOTIFICATION = 0x200000;

// Whether the desktop sends the keys to this window. It turns to the next one a moment later than the program.
bool HasKeyboard(HWND window);
