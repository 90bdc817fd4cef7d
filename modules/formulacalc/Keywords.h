#pragma once

// Words of the language beside functions and series: drawing commands, ways to draw a line, colours.

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace formula
{

struct Command
{
    std::string_view name;
    int code; // that the charts know it by
    int arguments;
    std::string_view usage;
};
std::span<const Command> AllCommands();
const Command* FindCommand(std::string_view name); // in capitals, like all of these

struct StyleName
{
    std::string_view name;
    int style;
    std::string_view usage;
};
std::span<const StyleName> AllStyles();
const StyleName* FindStyle(std::string_view name);

// "COLORRED" or "COLORFF8000", red first; the answer has red in the low byte. Nothing for another word.
std::optional<std::uint32_t> FindColor(std::string_view name);

} // namespace formula
