#pragma once

// Windows by the name of their class: dialog templates, document templates and settings name what they want, the room
// that has it registers it with one line beside its code:
//
//     static const bool registered = RegisterWindowClass<CGridView>("CGridView");

#include <functional>
#include <memory>
#include <string_view>

class CWnd;

using WindowFactory = std::function<std::unique_ptr<CWnd>()>;
bool RegisterWindowClass(std::string_view name, WindowFactory make); // a later one of the same name takes its place
template <typename Window>
bool RegisterWindowClass(std::string_view name)
{
    return RegisterWindowClass(name, [] { return std::make_unique<Window>(); });
}

bool IsWindowClass(std::string_view name);                      // registered
std::unique_ptr<CWnd> MakeWindowOfClass(std::string_view name); // the object without its window; null for an unknown name

template <typename Window>
std::unique_ptr<Window> MakeWindowOfClass(std::string_view name) // null also when it is something else
{
    std::unique_ptr<CWnd> made = MakeWindowOfClass(name);
    auto* wanted = dynamic_cast<Window*>(made.get());
    if (wanted)
        made.release();
    return std::unique_ptr<Window>(wanted);
}
