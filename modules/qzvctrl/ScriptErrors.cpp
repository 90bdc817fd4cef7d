#include "modules/qzvctrl/ScriptErrors.h"

#include "platform/base/Text.h"

#include <algorithm>

std::string WithFormulaLines(std::string_view error, std::string_view formula, std::string_view script)
{
    constexpr std::string_view mark = "line ";
    const auto lineEnds = [](std::string_view text) { return static_cast<int>(std::ranges::count(text, '\n')); };
    const int linesAbove = lineEnds(script) - lineEnds(formula);

    std::string told = text::Replace(error, "(script, line ", "(line ");
    for (size_t at = told.find(mark); at != told.npos; at = told.find(mark, at)) {
        at += mark.size();
        const std::string digits = told.substr(at, told.find_first_not_of("0123456789", at) - at);
        if (const int line = text::ToInt(digits); line > linesAbove)
            told.replace(at, digits.size(), std::to_string(line - linesAbove));
    }
    return told;
}
