#pragma once

// Keeps what is typed into a secure edit away from everything but that edit: its keys are taken before any message is made of
// them. Other programs that listen to the whole desktop are beyond its reach.

#include "platform/ui/KeyGuard.h"

#include <map>

struct SafeKeyEvent
{
    int key;        // virtual key
    char character; // what the keyboard's layout makes of it; 0: it types nothing
    bool isReleased;
    bool hasShift, hasControl, hasAlt;
};
SafeKeyEvent MakeKeyEvent(const KeyStroke& stroke);

class ISafeKeySink
{
public:
    virtual int OnKeyEvent(const SafeKeyEvent& event) = 0; // 0: taken, 1: goes its usual way

protected:
    ~ISafeKeySink() = default;
};

class CSafeEditHook
{
public:
    int Register(HWND window, ISafeKeySink* sink); // 0: nothing to register, or it is already
    int Unregister(HWND window);                   // 0: it wasn't
    void Rehook();                                 // takes the first place again, before listeners that came later
    bool IsGuarding() const { return !m_sinks.empty(); }

private:
    static bool Take(const KeyStroke& stroke);
    std::map<HWND, ISafeKeySink*> m_sinks;
};
extern CSafeEditHook g_SafeEditHook;
