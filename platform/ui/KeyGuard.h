#pragma once

// Keys that go to one window alone. A guard is asked before any message is made of a key: what it takes, nothing else in the
// process sees.

#include "platform/ui/Message.h"

#include <memory>
#include <string_view>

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

// For a window that comes up by itself: what is typed meanwhile was meant for the one behind it. All keys but Escape wait, and are typed
// anew once this has gone.
class CKeysForLater
{
public:
    explicit CKeysForLater(HWND window);
    ~CKeysForLater();
    CKeysForLater(const CKeysForLater&) = delete;
    CKeysForLater& operator=(const CKeysForLater&) = delete;

    void Forget(); // what waits so far

    struct Keys;

private:
    std::unique_ptr<Keys> m_keys;
};
