/*
 * Translates line numbers in Python's error texts from the whole script to the formula at its end,
 * and picks out the line to go to.
 */
#include "modules/qzvctrl/ScriptErrors.h"

#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr std::string_view Mark = "line ";

} // namespace

std::string WithFormulaLines(std::string_view error, std::string_view formula, std::string_view script)
{
    const auto lineEnds = [](std::string_view text) { return static_cast<int>(std::ranges::count(text, '\n')); };
    const int linesAbove = lineEnds(script) - lineEnds(formula);

    std::string told = text::Replace(error, "(script, line ", "(line ");
    for (size_t at = told.find(Mark); at != told.npos; at = told.find(Mark, at)) {
        at += Mark.size();
        const std::string digits = told.substr(at, told.find_first_not_of("0123456789", at) - at);
        // Lines above the formula keep their number.
        if (const int line = text::ToInt(digits); line > linesAbove)
            told.replace(at, digits.size(), std::to_string(line - linesAbove));
    }
    return told;
}

int LineInError(std::string_view error)
{
    const size_t at = error.rfind(Mark);
    return at == error.npos ? 0 : text::ToInt(error.substr(at + Mark.size()));
}
