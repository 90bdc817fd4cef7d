/*
 * Turns the text of a select statement into a Query and tests cells against its conditions. The
 * parser holds the unread rest of the text; each step takes its part from the front or fails, and
 * one failure refuses the whole statement. Cells are text, and NumberIn decides both for the
 * query's values and for the cells whether they count as numbers, so the two sides follow the same
 * rules.
 */
#include "modules/reportkit/Query.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace
{

struct OperatorSign
{
    std::string_view sign;
    QueryCondition::Operator compare;
};
// Those of two characters come before their beginnings.
constexpr OperatorSign operatorSigns[] = {
    { ">=", QueryCondition::AtLeast },
    { "<=", QueryCondition::AtMost },
    { "!=", QueryCondition::Unequal },
    { "=", QueryCondition::Equal },
    { ">", QueryCondition::Greater },
    { "<", QueryCondition::Less },
};

// Blanks and quotes are never the second byte of a Chinese character, so the text is read byte by byte.
class CQueryParser
{
public:
    explicit CQueryParser(std::string_view text) : m_rest(text) {}

    // The clauses have a fixed order, with keywords in lower case and single blanks. Anything left
    // over at the end makes the statement invalid.
    bool Read(Query& query)
    {
        return Take("select ") && ReadPage(query) && ReadFields(query) && Take(" from ") && ReadWhole(query.table) && ReadConditions(query)
            && ReadOrder(query) && m_rest.empty();
    }

private:
    bool Take(std::string_view wanted)
    {
        if (!m_rest.starts_with(wanted))
            return false;
        m_rest.remove_prefix(wanted.size());
        return true;
    }

    // An end of npos takes all the rest, as substr cuts the length to what there is.
    std::string_view TakeUpTo(size_t end)
    {
        const std::string_view taken = m_rest.substr(0, end);
        m_rest.remove_prefix(taken.size());
        return taken;
    }

    std::string_view TakeDigits() { return TakeUpTo(m_rest.find_first_not_of("0123456789")); }

    bool ReadWhole(int& number)
    {
        const std::string_view digits = TakeDigits();
        // No digits, or a number too large for an int, is an error here. A sign never gets this
        // far, so the result is not negative.
        return std::from_chars(digits.begin(), digits.end(), number).ec == std::errc();
    }

    bool ReadField(std::string& field)
    {
        if (!Take("T"))
            return false;
        field = "T";
        field += TakeDigits();
        return field.size() > 1;
    }

    // "page 2 pageframe 50 " gives index 2 and 50 rows. Without "page " nothing is taken and the
    // page stays unset.
    bool ReadPage(Query& query)
    {
        if (!Take("page "))
            return true;
        int index = 0, rows = 0;
        if (!ReadWhole(index) || !Take(" pageframe ") || !ReadWhole(rows))
            return false;
        query.page = { static_cast<size_t>(index), static_cast<size_t>(rows) };
        return Take(" ");
    }

    bool ReadFields(Query& query)
    {
        if (Take("*"))
            return true;
        do {
            if (!ReadField(query.fields.emplace_back()))
                return false;
        } while (Take(","));
        return true;
    }

    bool ReadConditions(Query& query)
    {
        if (!Take(" where "))
            return true;
        do {
            QueryCondition& condition = query.conditions.emplace_back();
            if (!ReadField(condition.field) || !ReadOperator(condition) || !ReadValue(condition))
                return false;
        } while (Take(" and "));
        return true;
    }

    bool ReadOperator(QueryCondition& condition)
    {
        // Were ">" tried before ">=", "T3>=5" would leave "=5" as the value, which is no number.
        for (const auto& [sign, compare] : operatorSigns) {
            condition.compare = compare;
            if (Take(sign))
                return true;
        }
        return false;
    }

    bool ReadValue(QueryCondition& condition)
    {
        if (Take("'")) {
            // The text ends at the next quote; there is no way to write a quote inside it. Without
            // a closing one the rest is taken and the Take below fails.
            condition.text = TakeUpTo(m_rest.find('\''));
            return Take("'");
        }
        condition.number = NumberIn(TakeUpTo(m_rest.find(' ')));
        return condition.number.has_value();
    }

    bool ReadOrder(Query& query)
    {
        if (!Take(" order by "))
            return true;
        if (!ReadField(query.orderField))
            return false;
        query.isDescending = Take(" desc");
        // The direction is required: " order by T1" alone is refused.
        return query.isDescending || Take(" asc");
    }

    std::string_view m_rest;
};

// Texts compare byte by byte, so '10' is less than '9'; as numbers it is the other way round.
template <typename Value>
bool Compare(const Value& cell, QueryCondition::Operator compare, const Value& value)
{
    switch (compare) {
    case QueryCondition::Equal: return cell == value;
    case QueryCondition::Unequal: return cell != value;
    case QueryCondition::Greater: return cell > value;
    case QueryCondition::Less: return cell < value;
    case QueryCondition::AtLeast: return cell >= value;
    case QueryCondition::AtMost: return cell <= value;
    }
    return false;
}

} // namespace

bool QueryCondition::IsMetBy(std::string_view cell) const
{
    // An empty cell meets no condition, not even "!=". The same holds below for a cell that is no
    // number where a number is asked.
    if (!number)
        return !cell.empty() && Compare<std::string_view>(cell, compare, text);
    const std::optional<double> found = NumberIn(cell);
    return found && Compare(*found, compare, *number);
}

std::optional<Query> ParseQuery(std::string_view text)
{
    Query query;
    if (!CQueryParser(text).Read(query))
        return {};
    return query;
}

std::optional<double> NumberIn(std::string_view cell)
{
    // from_chars accepts a minus but no plus. "+5" is read as 5, while "+-5" keeps its plus and is
    // refused.
    if (cell.starts_with('+') && !cell.starts_with("+-"))
        cell.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(cell.begin(), cell.end(), number);
    // "12%" fails because the end is not reached, and "inf" and "nan", which from_chars does read,
    // fail as not finite.
    if (error != std::errc() || end != cell.end() || !std::isfinite(number))
        return {};
    return number;
}
