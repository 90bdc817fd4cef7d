#pragma once

// Marks that the user gives instruments: the numbers 1 to 6, or a text. Kept in mark.dat.

#include "data/records/Records.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

constexpr int TextMark = 7;

// False without an instrument. A mark that the disk refuses holds all the same, and is written with the settings once there is room.
bool WriteCodeMark(CodeRecord* record, int mark); // 0 takes the mark away
bool WriteCodeTip(CodeRecord* record, std::string_view text);
void WriteCodeMarks(std::span<const std::int16_t> indexes, int mark); // the file is written once

// The text of a text mark; nothing for other marks. For a tip it has a line of name and code above it, and only its beginning.
std::optional<std::string> GetCodeTipText(const CodeRecord* record, bool withHeader = false);

const char* GetMarkSymbol(int mark); // "①" to "⑥", "T"; empty without a mark
