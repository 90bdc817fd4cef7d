#pragma once

// Keys to be clicked instead of typed, so that no program that listens to the keyboard hears a password. The digits lie
// elsewhere each time it opens. The keyboard belongs to the window that asked for it, and lies in it as a child.
//
//     m_keyboard = SoftKey_Open(this, 1229, [this](int key) { Type(key); });
//     SoftKey_Close(this);      at the latest when the window's object goes

#include "platform/ui/Wnd.h"

#include <functional>

constexpr int SoftKeyHeight = 132;
enum SoftKey { SoftKeyBack = 8, SoftKeyClear = 16 }; // all others are characters

CWnd* SoftKey_Open(CWnd* window, int id, std::function<void(int key)> type); // not yet shown
int SoftKey_Close(const CWnd* window);                                       // 0: it had none
