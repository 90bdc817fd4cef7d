#pragma once

// One fetch of the fund window: a query for each indicator, one after the other, then the formulas of the user's own.
// A fund has a value in a column only where it meets that column's condition.

#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/fund/Conditions.h"
#include "qzvframe/fund/FundInfo.h"
#include "qzvframe/fund/ScriptFile.h"

#include <unordered_map>

struct FundValueRecord
{
    std::string Label;
    std::string Key;
    std::string ValueText;
};

struct ScreeningQuery
{
    std::string Name;
    std::string QueryText;
    const SysIndicatorRec* Indicator = nullptr; // none for the result of a formula
    CComparison Comparison;                     // what the query leaves to be compared
    bool IsFigure = true;                       // else a text or a date
    bool IsLatest = true;                       // else of a period or a day
    std::vector<FundValueRecord> Funds;
};

class CScreeningRun
{
public:
    CScreeningRun(std::vector<ConditionRow> rows, const std::vector<FundInfoRecord>& funds);

    bool IsAnswered() const { return m_queryIndex == m_queries.size(); }
    bool SendNextQuery(CReportLink& link) const;
    void TakeAnswer(const IFetchDataHandle& answer);

    // Once all is answered: the system indicators, then the user's, each with all funds in the same order.
    std::vector<ScreeningQuery> TakeColumns(const UserIndicatorList& indicators, const Calculator& calculator);

    const std::vector<std::string>& GetProblems() const { return m_problems; } // why a column is empty

private:
    void BuildFundList(const std::vector<FundInfoRecord>& funds);
    void BuildGroupQueries();
    void BuildSystemQueries();
    void AddQuery(const ConditionRecord& condition, const CComparison& comparison);
    ScreeningQuery EvaluateGroup(
        const ConditionRow& row, std::span<const ScreeningQuery> members, const std::string& script, const Calculator& calculator);
    void AddProblem(const std::string& column, const std::string& reason) { m_problems.push_back(column + ": " + reason); }

    std::vector<ConditionRow> m_rows;
    std::vector<FundValueRecord> m_funds;
    std::vector<std::string> m_keys;
    std::unordered_multimap<std::string, size_t> m_places; // of a key among the funds
    std::vector<ScreeningQuery> m_queries;                 // the members of all groups come first
    size_t m_queryIndex = 0;
    std::vector<std::string> m_problems;
};
