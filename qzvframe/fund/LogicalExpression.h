#pragma once

// How the conditions combine: "#1 and (#2 or #3)", with the numbers of their rows.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct LogicalExpression
{
    std::vector<int> ExprParamNumbers; // the rows that it names, each once, in the order of the script's parameters
    std::string body;                  // "return param1 and (param2 or param3) "
};

// Nothing for a text that is no expression, or names a row that isn't there.
std::optional<LogicalExpression> ParseLogicalExpression(std::string_view text, int rowCount);
