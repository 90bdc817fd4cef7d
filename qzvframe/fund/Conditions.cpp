/*
 * Joins fund indicators with their period, date or sub-choice, and tests values against what the
 * user typed. A ConditionRecord gives its parameters as display text and as a query; a CComparison
 * supplies the term for that query, and its Passes tests a value directly, also for operators that
 * a query can't express. ConditionRecords keep pointers to indicator records, so the index they
 * come from must outlive them.
 */
#include "qzvframe/fund/Conditions.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "qzvframe/common/ReportPeriod.h"
#include "qzvframe/common/ReportQuery.h"

#include <algorithm>

// The three flags tell which outcomes pass when a value is compared with the typed one: for ">="
// these are equal and greater. Without a sign, passesEqual instead tells whether the typed text
// has to occur in the value.
struct ComparisonOperator
{
    const char* name;
    const char* sign; // in a query; none: the table can't answer it
    bool passesLess;
    bool passesEqual;
    bool passesGreater;
};

namespace
{

constexpr ComparisonOperator Operators[] = {
    { "等于", "=", false, true, false },
    { "不等于", "!=", true, false, true },
    { "大于", ">", false, false, true },
    { "小于", "<", true, false, false },
    { "大于等于", ">=", false, true, true },
    { "小于等于", "<=", true, true, false },
    { "包括", nullptr, false, true, false },
    { "不包括", nullptr, true, false, true },
};

// Positions in the record of a fund indicator.
constexpr size_t PeriodFieldAt = 8;
constexpr size_t ParameterKindAt = 9;
constexpr size_t SubChoiceAt = 10; // "T003=1": the field, and which list of options it has
constexpr size_t FixedConditionAt = 11;

constexpr size_t DateDigits = 8;
constexpr std::string_view Digits = "0123456789";

bool IsDecimalNumber(std::string_view text)
{
    // The test yields 0 or 1, so at most one sign is taken off.
    text.remove_prefix(text.starts_with('-') || text.starts_with('+'));
    // Needs at least one digit and at most one point; without a point both searches give npos and
    // agree. "-1.5" passes, "." and "1.2.3" don't.
    return text.find_first_of(Digits) != std::string_view::npos && text.find_first_not_of(".0123456789") == std::string_view::npos
        && text.find('.') == text.rfind('.');
}

// A script writes very small and very large numbers with an exponent.
bool IsNumber(std::string_view text)
{
    const size_t exponent = text.find('e');
    // "1.5e-07" is tested as "1.5" and "-07". Without an "e" the first part is the whole text.
    return IsDecimalNumber(text.substr(0, exponent)) && (exponent == std::string_view::npos || IsDecimalNumber(text.substr(exponent + 1)));
}

std::string_view WithoutEmptyDecimals(std::string_view number)
{
    // Zeros at the end of a whole number count, so "100" stays. Below, "12.500" becomes "12.5",
    // and "3.00" becomes "3." and then "3".
    if (number.find('.') == number.npos)
        return number;
    number = number.substr(0, number.find_last_not_of('0') + 1);
    return number.substr(0, number.size() - number.ends_with('.'));
}

} // namespace

ConditionRecord::ConditionRecord(const SysIndicatorRec& indicator, std::string_view period, std::string_view date) : Indicator(&indicator)
{
    const int kind = text::ToInt(indicator.At(ParameterKindAt));
    if (kind >= NoParameter && kind <= DateParameter)
        ParamKind = kind;
    if (kind == PeriodParameter) {
        // "20110630" is kept as "2011" and "中期", the two parts that are shown; MakeQueryText joins
        // them again.
        ParamText = PeriodYear(period);
        PeriodWord = PeriodWordOf(period);
    } else if (kind == DateParameter) {
        ParamText = ShownDate(ReadDate(date));
    }

    const std::string& subChoice = indicator.At(SubChoiceAt);
    // From "T003=1" this takes the 1, the number of the option list. Anything below NoSubChoice is
    // raised to it.
    if (const size_t equals = subChoice.find('='); equals != std::string::npos)
        ChoiceIndex = std::max<int>(text::ToInt(subChoice.substr(equals + 1)), NoSubChoice);
}

std::string ConditionRecord::ShownParameters() const
{
    const std::string when = ParamText + PeriodWord;
    if (ChoiceIndex == NoSubChoice)
        return when;
    return when.empty() ? ChoiceText : when + ";" + ChoiceText;
}

std::vector<std::string> ConditionRecord::ChoiceOptions() const
{
    if (ChoiceIndex == StatementChoice)
        return { NotChosenYet, "合并本期", "合并上期", "母公司本期", "母公司上期" };
    if (ChoiceIndex == RankChoice)
        return { NotChosenYet, "第一名", "第二名", "第三名", "第四名", "第五名", "第六名", "第七名", "第八名", "第九名", "第十名" };
    return {};
}

int ConditionRecord::ChoiceCode() const
{
    const std::vector<std::string> options = ChoiceOptions();
    const auto chosen = std::ranges::find(options, ChoiceText);
    // The position in the list is the code, so "合并本期" gives 1. The entry for no choice stands at
    // 0, and a text that is not in the list gives 0 as well.
    return chosen == options.end() ? 0 : static_cast<int>(chosen - options.begin());
}

std::string ConditionRecord::MakeQueryText(const std::string& term) const
{
    std::vector<std::string> conditions;
    // "2011" and "中期" become "20110630" again. If the parts make no report period, the query gets
    // no condition on it.
    const std::string period = ParamText + PeriodSuffix(PeriodWord);
    if (ParamKind == PeriodParameter && IsReportPeriod(period))
        conditions.push_back(Indicator->At(PeriodFieldAt) + "='" + period + "'");
    if (ParamKind == DateParameter)
        conditions.push_back(Indicator->At(PeriodFieldAt) + "='" + std::to_string(ReadDate(ParamText)) + "'");
    if (!term.empty())
        conditions.push_back(Indicator->ValueField() + term);
    // Such a table has a row for each option. Until one is chosen the first counts, else any of them might give the value.
    const std::string& subChoice = Indicator->At(SubChoiceAt);
    if (const size_t equals = subChoice.find('='); equals != std::string::npos)
        conditions.push_back(subChoice.substr(0, equals + 1) + std::to_string(std::max(ChoiceCode(), 1)));
    // May be empty; MakeQuery drops it then, so no test is needed here.
    conditions.push_back(Indicator->At(FixedConditionAt));
    return MakeQuery({ Indicator->KeyField(), Indicator->ValueField() }, Indicator->Table(), conditions);
}

IndicatorGroup::IndicatorGroup(UserIndicator indicator, const SysIndex& index, std::string_view period, std::string_view date)
    : Definition(std::move(indicator))
{
    for (const std::string& key : Definition.Refs) {
        const SysIndicatorRec* member = index.Find(key);
        // Keys that the index doesn't know are passed over, and an indicator named twice is taken
        // once. Members offer no sub-choice of their own, but MakeQueryText reads the record
        // itself and so still asks for the first option.
        if (member && std::ranges::find(MemberConditions, member, &ConditionRecord::Indicator) == MemberConditions.end())
            MemberConditions.emplace_back(*member, period, date).ChoiceIndex = NoSubChoice;
    }
}

std::string IndicatorGroup::ShownParameters() const
{
    std::string shown;
    for (const ConditionRecord& member : MemberConditions) {
        if (member.ParamKind != UnknownParameter)
            shown += member.ShownParameters() + ";";
    }
    return shown;
}

std::vector<std::string> OperatorNames()
{
    std::vector<std::string> names;
    for (const ComparisonOperator& known : Operators)
        names.emplace_back(known.name);
    return names;
}

std::optional<CComparison> CComparison::Parse(std::string_view operatorName, std::string_view value, int valueType)
{
    CComparison comparison;
    value = text::Trim(value);
    const auto* known = std::ranges::find(Operators, operatorName, &ComparisonOperator::name);
    // An unknown operator or a blank value gives a comparison without an operator, which lets all
    // values pass. An empty optional is different: it means that the value doesn't fit the type.
    if (known == std::end(Operators) || value.empty())
        return comparison;

    switch (valueType) {
    case ValueInteger:
    case ValueFloating:
        if (!IsDecimalNumber(value))
            return {};
        // Drops a leading plus, so "+5" is kept as "5".
        comparison.m_value = value.substr(value.starts_with('+'));
        break;
    case ValueDate:
        if (!ReadDate(value))
            return {};
        // Kept without dashes, so "2011-06-30" and "20110630" give the same comparison.
        comparison.m_value = std::to_string(ReadDate(value));
        break;
    case ValueText:
        // Term puts the text between single quotes, and a quote inside it would end the literal
        // early.
        if (value.find_first_of("'\"") != std::string_view::npos)
            return {};
        comparison.m_value = value;
        comparison.m_isText = true;
        break;
    default: return comparison;
    }
    comparison.m_operator = known;
    return comparison;
}

std::string CComparison::Term() const
{
    // An empty term adds no condition to the query, so the rows come unfiltered and Passes has to
    // decide.
    if (!m_operator || !m_operator->sign)
        return {};
    return m_operator->sign + (m_isText ? "'" + m_value + "'" : m_value);
}

bool CComparison::Passes(std::string_view value) const
{
    if (!m_operator)
        return true;
    // Figures are searched without their empty decimals: a "0" is not found in "12.50", which is
    // searched as "12.5".
    if (!m_operator->sign)
        return (text::Find(m_isText ? value : WithoutEmptyDecimals(value), m_value) != value.npos) == m_operator->passesEqual;
    // A new indicator of the user's is a text unless he says otherwise, so its figures must compare as figures all the same.
    const bool areNumbers = IsNumber(value) && IsNumber(m_value);
    // As figures 10 is greater than 9, as texts "10" comes before "9". If either side is no
    // number, the order of the texts decides.
    const std::partial_ordering order = areNumbers ? text::ToDouble(value) <=> text::ToDouble(m_value) : value <=> m_value;
    if (order == 0)
        return m_operator->passesEqual;
    return order < 0 ? m_operator->passesLess : m_operator->passesGreater;
}

// A row without a group must have a condition, which is used here without a test.
int ConditionRow::ValueType() const { return group ? group->Definition.ResultType().valueType : condition->Indicator->ValueType(); }

int ReadDate(std::string_view text)
{
    const std::string digits = text::Replace(text, "-", "");
    const bool isDate = digits.size() == DateDigits && digits.find_first_not_of(Digits) == std::string::npos;
    // The length is checked before the conversion, so only eight digits are ever converted. The
    // result 0 stands for no date, and Parse relies on that.
    return isDate && IsValidDate(text::ToInt(digits)) ? text::ToInt(digits) : 0;
}

// 20110630 is split into 2011, 6 and 30, and the padding makes it "2011-06-30", which ReadDate
// reads back.
std::string ShownDate(int date) { return text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100); }
