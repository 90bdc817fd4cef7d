#pragma once

#include <string>
#include <string_view>

// Python counts the lines of the whole script; the user sees only those of the formula, which stands at the script's end.
std::string WithFormulaLines(std::string_view error, std::string_view formula, std::string_view script);

int LineInError(std::string_view error); // the last line that it names, which is where it lies; 0: none
