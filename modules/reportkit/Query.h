#pragma once

// The language in which the report engine is asked.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct QueryCondition
{
    enum Operator {
        Equal,
        Unequal,
        Greater,
        Less,
        AtLeast,
        AtMost,
    };

    std::string field;
    Operator compare = Equal;
    std::string text;
    std::optional<double> number; // of a value without quotes

    bool IsMetBy(std::string_view cell) const;
};

struct Query
{
    struct Page
    {
        size_t index = 0;
        size_t rows = 0;
    };

    std::optional<Page> page;
    std::vector<std::string> fields; // none: all
    int table = 0;
    std::vector<QueryCondition> conditions;
    std::string orderField;
    bool isDescending = false;
};

std::optional<Query> ParseQuery(std::string_view text);

std::optional<double> NumberIn(std::string_view cell); // nothing unless the whole text is a finite number
