/*
 * Writes a condition as one line of text and later finds or replaces parts of that line. The
 * layout is a date, a blank, the subject with its parameters in brackets, and for indicators a
 * colon followed by the two sides. Writers and readers share the blank, the brackets and the colon
 * as landmarks, so a change to one function's layout concerns the others.
 */
#include "data/formula/select/ConditionText.h"

#include "data/formula/select/CustomFields.h"
#include "platform/base/Text.h"
#include "platform/base/Tokenizer.h"

#include <algorithm>

namespace
{

// Keeps two digits of the year: 20261225 becomes 26-12-25. The blank at the end is what
// SetTextDate looks for.
std::string FormatDate(int date) { return text::Format("%02d-%02d-%02d ", date / 10000 % 100, date / 100 % 100, date % 100); }

std::string DescribeSubject(const ConditionRecord& condition)
{
    // A field condition needs an index from the field table, since the entry is used directly.
    if (condition.kind == FieldCondition)
        return FindCustomField(condition.index)->name;
    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(condition.kind, condition.index);
    const std::string parameters = condition.parameters.empty() ? "" : "(" + FormatParameters(condition.parameters) + ")";
    // Indicators end with a colon even without parameters, as the sides are found behind it.
    return formula->code + (condition.kind == IndicatorCondition ? parameters + ":" : " " + parameters);
}

bool FindLine(ConditionOperand& operand, std::span<const std::string> names, const auto& isMeant)
{
    // An operand that is no line needs no search. An index that still fits is kept.
    if (operand.source != LineOperand || (operand.sub >= 0 && operand.sub < std::ssize(names) && isMeant(names[operand.sub])))
        return true;
    const auto found = std::ranges::find_if(names, isMeant);
    // Overwritten even when nothing is found, then with the number of names, so the operand is of
    // use only after true.
    operand.sub = static_cast<std::int16_t>(found - names.begin());
    return found != names.end();
}

} // namespace

std::string WriteConditionText(const ConditionRecord& condition, std::string_view left, std::string_view right)
{
    std::string text = FormatDate(condition.date) + DescribeSubject(condition) + std::string(left);
    if (condition.operation != NoOperator)
        text.append(OperatorNames[condition.operation]).append(right);
    // Rank operators go without the field's unit.
    if (condition.kind == FieldCondition && !IsRankOperator(condition.operation))
        text += FindCustomField(condition.index)->unit;
    return std::string(text::Trim(text));
}

void SetTextDate(std::string& text, int date)
{
    if (const size_t blank = text.find(' '); blank != std::string::npos)
        text.replace(0, blank + 1, FormatDate(date));
}

void SetTextParameters(ConditionRecord& condition)
{
    // Without a colon, npos + 1 is 0 and the whole old text stays behind the new head. Kinds other
    // than indicators keep nothing of it.
    const size_t sides = condition.kind == IndicatorCondition ? condition.text.find(':') + 1 : condition.text.size();
    condition.text = text::Trim(FormatDate(condition.date) + DescribeSubject(condition) + condition.text.substr(sides));
}

std::vector<float> ReadTextParameters(std::string_view text)
{
    CTokenizer written(text, "(");
    // Skips what precedes the bracket; from "MA(5,10):" the values 5 and 10 are read.
    written.NextToken();
    written.SetDelimiters(")");
    std::vector<float> values;
    for (CTokenizer parameters(written.NextToken(), ","); parameters.HasMoreTokens();)
        values.push_back(parameters.NextFloat());
    return values;
}

bool FindTextLines(ConditionRecord& condition, std::span<const std::string> lineNames)
{
    if (condition.operation < 0 || condition.operation >= std::ssize(OperatorNames) || condition.right.empty())
        return false;
    const std::string sign = OperatorNames[condition.operation];
    const std::string_view sides = std::string_view(condition.text).substr(condition.text.find(':') + 1);
    // The sign belongs to the comparison, so that MA1 is not taken for the beginning of MA10.
    if (!FindLine(condition.left, lineNames, [&](const std::string& name) { return sides.starts_with(name + sign); }))
        return false;
    if (sides.ends_with(sign)) { // compared with itself on the days before
        condition.right.back() = condition.left;
        return true;
    }
    return FindLine(condition.right.back(), lineNames, [&](const std::string& name) { return sides.ends_with(sign + name); });
}
