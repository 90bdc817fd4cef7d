#pragma once

// Outside modules by name. "FormulaCalc.dll" finds what is built here under that name: a table of entries that a
// module registers with one line in its own file, or a shared library beside the program.

#include <initializer_list>
#include <string_view>

using HMODULE = const void*;
using FARPROC = void (*)();

HMODULE LoadLibrary(std::string_view name); // null when there is none
FARPROC GetProcAddress(HMODULE module, std::string_view entry);
bool FreeLibrary(HMODULE module);

template <typename Function>
Function GetProcAddressAs(HMODULE module, std::string_view entry)
{
    return reinterpret_cast<Function>(GetProcAddress(module, entry));
}

namespace modules
{

struct Entry
{
    std::string_view name;
    FARPROC function;
};

// static const modules::CRegistration registration("QZVImage.dll", { modules::Export("QI_Load", QI_Load), ... });
class CRegistration
{
public:
    CRegistration(std::string_view module, std::initializer_list<Entry> entries);
};

template <typename Function>
Entry Export(std::string_view name, Function* function)
{
    return { name, reinterpret_cast<FARPROC>(function) };
}

} // namespace modules
