#pragma once

// Texts by number, apart for each module. A module declares its own with one line; the program's have no module name:
//
//     static const modules::CStrings strings("GifCanvas.dll", { { 100, "GifCanvas" } });

#include "platform/base/Modules.h"

#include <string>
#include <utility>

HMODULE GetModuleHandle(std::string_view name); // loads nothing and is not freed; null when the module is not in the program
std::string LoadString(HMODULE module, int id); // a null module is the program; empty when there is no such text

namespace modules
{

class CStrings
{
public:
    CStrings(std::string_view module, std::initializer_list<std::pair<int, std::string_view>> strings);
};

} // namespace modules
