#pragma once

// Keys that go to one window alone. A guard is asked before any message is made of a key: what it takes, nothing else in the
// process sees.

#include "platform/ui/Message.h"

#include <cstdint>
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

// For a window that comes up by itself or is busy until the next one is there: what is typed meanwhile was meant for the one behind it.
// All keys but the window's own wait, and are typed anew in their order once this and any other of its kind have gone.
class CKeysForLater
{
public:
    using IsOwnKey = bool (*)(int key, bool isFirst); // first: nothing waits yet
    static bool IsEscape(int key, bool isFirst);
    // Also all that types no text, until some does: the key that began the work may still be held, or be pressed again.
    static bool IsNoText(int key, bool isFirst);
    // The same anew after each pause: Return right after a code belongs to it, a later one to the window.
    static bool IsNoTextSincePause(int key, bool isFirst);
    static bool HasPaused(); // since the window came and since the last key that waits: the user has seen it
    // For a notice: the key comes before anybody can have read it and was meant for the page. It answers nothing.
    static bool IsTooEarly(const MSG& message) { return message.message == WM_KEYDOWN && !HasPaused(); }

    static bool IsWindowOpen(); // one that keeps keys

    explicit CKeysForLater(HWND window, IsOwnKey isOwnKey = IsEscape);
    ~CKeysForLater();
    CKeysForLater(const CKeysForLater&) = delete;
    CKeysForLater& operator=(const CKeysForLater&) = delete;

    void Forget();               // what waits so far
    void SetBehind(HWND behind); // where that is not the owner

    struct Keys;

private:
    std::unique_ptr<Keys> m_keys;
};

// The key at hand was typed behind a notice, has waited for longer than anybody types ahead, or came right after such a key: what it
// answers has never been seen.
bool IsKeyFromLongAgo();
bool IsKeyFromBehindNotice(HWND window); // typed behind one that came up over this window, not over one that the keys have opened since

// With the flags of a message box that comes by itself: what is typed into it waits in this way, until the user pauses.
constexpr std::uint32_t MB_SERVICE_NOTIFICATION = 0x200000;

// Whether the desktop sends the keys to this window. It turns to the next one a moment later than the program.
bool HasKeyboard(HWND window);
