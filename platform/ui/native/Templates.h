#pragma once

// Dialogs and menus as the program's .rc files describe them.

#include "platform/base/Geometry.h"
#include "platform/ui/Menu.h"
#include "platform/ui/Wnd.h"

struct ControlTemplate
{
    std::string className;
    std::string text;
    int id = -1;
    std::uint32_t style = 0;
    std::uint32_t exStyle = 0;
    CRect rect; // dialog units
    int line = 0;
};

struct DialogTemplate
{
    int id = 0;
    std::string file;
    int line = 0;
    CRect rect;
    std::uint32_t style = 0;
    std::uint32_t exStyle = 0;
    std::string caption;
    int fontPoints = 9;
    std::string fontFace = "宋体";
    int menu = 0;
    std::vector<ControlTemplate> controls;
};

enum DialogStyle : std::uint32_t { DS_ABSALIGN = 1, DS_MODALFRAME = 0x80, DS_CENTER = 0x800 };
template <>
inline constexpr bool IsStyleFlag<DialogStyle> = true;

namespace templates
{

// Null: no such template. The asker is any address in the library that asks: its own templates come first, then the
// program's, then those of other libraries.
const DialogTemplate* FindDialog(int id, const void* asker = nullptr);
const CMenu* FindMenu(int id, const void* asker = nullptr);

// What one file says; faults go into the list, and what is sound is kept.
struct Contents
{
    std::vector<DialogTemplate> dialogs;
    std::vector<std::pair<int, CMenu>> menus;
    std::vector<std::string> problems;
};
Contents Parse(std::string_view file, std::string_view utf8);

} // namespace templates
