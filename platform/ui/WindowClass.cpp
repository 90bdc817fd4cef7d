/*
 * Keeps the table from class names to the functions that make their windows. Registering and
 * looking up both lower the name first, so "CGridView" and "cgridview" are the same entry and case
 * in templates doesn't matter.
 */
#include "platform/ui/WindowClass.h"

#include "platform/base/Text.h"
#include "platform/ui/Wnd.h"

#include <map>

// Filled before main: on first use, whichever file comes first.
static std::map<std::string, WindowFactory, std::less<>>& Factories()
{
    static std::map<std::string, WindowFactory, std::less<>> factories;
    return factories;
}

bool RegisterWindowClass(std::string_view name, WindowFactory make)
{
    Factories()[text::Lower(name)] = std::move(make);
    return true;
}

bool IsWindowClass(std::string_view name) { return Factories().contains(text::Lower(name)); }

std::unique_ptr<CWnd> MakeWindowOfClass(std::string_view name)
{
    const auto found = Factories().find(text::Lower(name));
    return found == Factories().end() ? nullptr : found->second();
}
