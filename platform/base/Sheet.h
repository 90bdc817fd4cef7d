#pragma once

// Tables as files.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SheetCell
{
    std::string text;
    std::optional<double> number; // shown instead of the text
};

// As every spreadsheet reads it: XML in UTF-8, in which a text is never taken for a number or a formula.
std::string MakeSheet(std::string_view name, const std::vector<std::vector<SheetCell>>& rows);

// A table of lines whose cells end with tabs. A file named .xls becomes a sheet, any other has the text as it is. ="000001" is a text in
// both.
bool WriteTable(std::string_view path, std::string_view table);
