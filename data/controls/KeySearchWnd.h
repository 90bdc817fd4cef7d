#pragma once

// A pane in which a typed letter, digit, "." or "?" opens the search for an instrument or command.

#include "platform/ui/Wnd.h"

#include <functional>

class CKeySearchWnd : public CWnd
{
public:
    // The shell's search; true when it took the character. Without one, and where an edition has none, nothing happens.
    static inline std::function<bool(const MSG& message, CWnd* window)> s_openSearch;

    bool PreTranslateMessage(MSG* message) override;

private:
    bool m_isSearchOpen = false;
};
