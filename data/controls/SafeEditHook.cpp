#include "data/controls/SafeEditHook.h"

CSafeEditHook g_SafeEditHook;

SafeKeyEvent MakeKeyEvent(const KeyStroke& stroke)
{
    return { stroke.key, stroke.typed.size() == 1 ? stroke.typed[0] : '\0', !stroke.isDown, stroke.hasShift, stroke.hasControl,
        stroke.hasAlt };
}

int CSafeEditHook::Register(HWND window, ISafeKeySink* sink)
{
    if (!window || !sink || !m_sinks.emplace(window, sink).second)
        return 0;
    Rehook();
    return 1;
}

int CSafeEditHook::Unregister(HWND window)
{
    if (!m_sinks.erase(window))
        return 0;
    if (m_sinks.empty())
        SetKeyGuard(nullptr);
    return 1;
}

void CSafeEditHook::Rehook()
{
    if (IsGuarding())
        SetKeyGuard(Take);
}

bool CSafeEditHook::Take(const KeyStroke& stroke)
{
    const auto found = g_SafeEditHook.m_sinks.find(stroke.window);
    return found != g_SafeEditHook.m_sinks.end() && found->second->OnKeyEvent(MakeKeyEvent(stroke)) == 0;
}
