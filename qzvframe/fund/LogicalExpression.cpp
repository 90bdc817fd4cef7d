#include "qzvframe/fund/LogicalExpression.h"

#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int DeepestNesting = 50; // well within what Python compiles

class CParser
{
public:
    CParser(std::string_view text, int rowCount) : m_rest(text), m_rowCount(rowCount) {}

    std::optional<LogicalExpression> Parse()
    {
        m_result.body = "return ";
        if (!ReadRelation(0) || !text::Trim(m_rest).empty())
            return {};
        m_result.body += " ";
        return m_result;
    }

private:
    bool Take(std::string_view token)
    {
        m_rest = text::TrimLeft(m_rest);
        if (!m_rest.starts_with(token))
            return false;
        m_rest.remove_prefix(token.size());
        return true;
    }

    bool ReadRelation(int depth)
    {
        while (ReadOperand(depth)) {
            if (Take("and"))
                m_result.body += " and ";
            else if (Take("or"))
                m_result.body += " or ";
            else
                return true;
        }
        return false;
    }

    bool ReadOperand(int depth)
    {
        if (!Take("("))
            return Take("#") && ReadRowNumber();
        m_result.body += "(";
        const bool isClosed = depth < DeepestNesting && ReadRelation(depth + 1) && Take(")");
        m_result.body += ")";
        return isClosed;
    }

    bool ReadRowNumber()
    {
        const std::string_view digits = m_rest.substr(0, m_rest.find_first_not_of("0123456789"));
        m_rest.remove_prefix(digits.size());
        const int row = text::ToInt(digits);
        if (std::ranges::count(m_result.ExprParamNumbers, row) == 0)
            m_result.ExprParamNumbers.push_back(row);
        m_result.body += "param" + std::to_string(row);
        return row >= 1 && row <= m_rowCount;
    }

    std::string_view m_rest;
    int m_rowCount;
    LogicalExpression m_result;
};

} // namespace

std::optional<LogicalExpression> ParseLogicalExpression(std::string_view text, int rowCount)
{
    return CParser(text::Lower(text), rowCount).Parse();
}
