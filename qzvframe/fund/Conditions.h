#pragma once

// The conditions by which funds are screened: an indicator with its parameters, and what its value is compared with.

#include "qzvframe/common/SysIndex.h"
#include "qzvframe/fund/UserIndicators.h"

#include <optional>
#include <span>

enum ParameterKind { UnknownParameter = -1, NoParameter, PeriodParameter, DateParameter };
enum SubChoice { NoSubChoice = -1, StatementChoice, RankChoice };

inline constexpr char NotChosenYet[] = "待选";

struct ConditionRecord
{
    ConditionRecord(const SysIndicatorRec& indicator, std::string_view period, std::string_view date); // both yyyymmdd

    const std::string& IndicatorName() const { return Indicator->Key(); }
    std::string ShownParameters() const; // "2011年度;合并本期"

    std::vector<std::string> ChoiceOptions() const; // none without a sub-choice
    int ChoiceCode() const;                         // the place of the chosen one among them

    std::string MakeQueryText(const std::string& term) const; // term: ">5", or empty

    const SysIndicatorRec* Indicator;
    int ParamKind = UnknownParameter;
    std::string ParamText; // the year, or the date as "YYYY-MM-DD"
    std::string PeriodWord;
    int ChoiceIndex = NoSubChoice;
    std::string ChoiceText = NotChosenYet;
};

// One of the user's indicators with the system indicators that its formula names.
struct IndicatorGroup
{
    IndicatorGroup(UserIndicator indicator, const SysIndex& index, std::string_view period, std::string_view date);

    std::string ShownParameters() const;

    UserIndicator Definition;
    std::vector<ConditionRecord> MemberConditions; // in the order of the formula, each once
};

struct ComparisonOperator;
std::vector<std::string> OperatorNames();

class CComparison
{
public:
    // Nothing for a value that is none of this type: what is typed never becomes part of a query unchecked.
    // Without an operator or without a value, everything passes.
    static std::optional<CComparison> Parse(std::string_view operatorName, std::string_view value, int valueType);

    std::string Term() const; // ">5", "='甲'"; empty where there is nothing that a query could ask
    bool Passes(std::string_view value) const;

private:
    const ComparisonOperator* m_operator = nullptr;
    std::string m_value;
    bool m_isText = false;
};

struct ConditionRow
{
    const std::string& Name() const { return group ? group->Definition.Name : condition->IndicatorName(); }
    std::string ShownParameters() const { return group ? group->ShownParameters() : condition->ShownParameters(); }
    std::span<ConditionRecord> Records() { return group ? std::span(group->MemberConditions) : std::span(&*condition, 1); }
    bool HasDateCell() const { return condition && condition->ParamKind == DateParameter; }
    int ValueType() const;

    std::optional<ConditionRecord> condition; // one of the two
    std::optional<IndicatorGroup> group;
    CComparison comparison;
};

int ReadDate(std::string_view text); // "2011-12-15" or "20111215"; 0 for what is no date
std::string ShownDate(int date);
