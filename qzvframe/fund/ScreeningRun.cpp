/*
 * Runs a list of conditions as queries and turns the answers into columns with one value for each
 * fund. The constructor prepares all queries at once; the caller then alternates SendNextQuery and
 * TakeAnswer until IsAnswered, and calls TakeColumns at the end. Only m_queryIndex ties an answer
 * to its query, so no second query may be sent while one is under way. The columns start as copies
 * of m_funds, so a position means the same fund in each of them.
 */
#include "qzvframe/fund/ScreeningRun.h"

#include "modules/qzvctrl/ScriptErrors.h"
#include "platform/base/Decimals.h"

#include <algorithm>
#include <cmath>

namespace
{

// An empty text stands for no value: the column or number can't be had, or the type is none of
// those handled.
std::string ReadValue(const IFetchDataHandle& answer, int row, const SysIndicatorRec& indicator)
{
    int column = 0;
    double number = 0;
    const auto readNumber = [&] {
        return answer.ColumnByName(indicator.ValueField(), &column) && answer.GetDoubleCell(row, column, &number);
    };

    switch (indicator.ValueType()) {
    // Truncated before formatting, since Fixed may round: 12.9 becomes 12 and not 13.
    case ValueInteger: return readNumber() ? text::Fixed(std::trunc(number), 0) : std::string();
    case ValueFloating: return readNumber() ? text::Fixed(number, 4) : std::string();
    case ValueDate:
    case ValueText: return answer.TextOf(row, indicator.ValueField());
    default: return {};
    }
}

bool IsFigure(int valueType) { return valueType == ValueInteger || valueType == ValueFloating; }

// A formula would take a missing number for 0, and its result would pass for a figure. An empty text is still a text.
bool CanBeReckoned(std::span<const ScreeningQuery* const> members, size_t place)
{
    // With a number and a text as members, "3" and "" can be reckoned, but neither "" and "x" nor
    // "" and "" can. Without members the result is false too, as all_of holds for an empty range.
    const auto isEmpty = [place](const ScreeningQuery* member) { return member->Funds[place].ValueText.empty(); };
    const auto lacksNumber = [&](const ScreeningQuery* member) { return isEmpty(member) && member->Indicator->ValueType() != ValueText; };
    return !std::ranges::all_of(members, isEmpty) && std::ranges::none_of(members, lacksNumber);
}

std::string FormatResult(const CalcValue& result, const UserDataType& type)
{
    if (type.resultType == CalcText)
        return result.text;
    // An infinite or undefined result counts as no value.
    return std::isfinite(result.number) ? text::Fixed(result.number, type.decimals) : std::string();
}

} // namespace

// The fund list has to come first, because AddQuery copies it into each query. Groups come before
// system indicators, because TakeColumns divides m_queries in that order.
CScreeningRun::CScreeningRun(std::vector<ConditionRow> rows, const std::vector<FundInfoRecord>& funds) : m_rows(std::move(rows))
{
    BuildFundList(funds);
    BuildGroupQueries();
    BuildSystemQueries();
}

void CScreeningRun::BuildFundList(const std::vector<FundInfoRecord>& funds)
{
    for (const FundInfoRecord& fund : funds) {
        // An id may occur more than once among the funds; each place is kept, and TakeAnswer fills
        // them all.
        m_places.emplace(fund.id, m_funds.size());
        m_funds.push_back({ .Label = fund.shortName, .Key = fund.id });
        m_keys.push_back(fund.id);
    }
}

void CScreeningRun::BuildGroupQueries()
{
    for (const ConditionRow& row : m_rows) {
        if (!row.group)
            continue;
        for (const ConditionRecord& member : row.group->MemberConditions)
            AddQuery(member, {}); // the row's comparison is meant for the formula's result
    }
}

void CScreeningRun::BuildSystemQueries()
{
    for (const ConditionRow& row : m_rows) {
        if (row.condition)
            AddQuery(*row.condition, row.comparison);
    }
}

void CScreeningRun::AddQuery(const ConditionRecord& condition, const CComparison& comparison)
{
    // A comparison that can be written as a term goes into the query text, and an empty one is
    // kept here instead. Otherwise the whole comparison is left to TakeAnswer, so it is applied in
    // one place only.
    m_queries.push_back({
        .Name = condition.IndicatorName(),
        .QueryText = condition.MakeQueryText(comparison.Term()),
        .Indicator = condition.Indicator,
        .Comparison = comparison.Term().empty() ? comparison : CComparison(),
        .IsFigure = IsFigure(condition.Indicator->ValueType()),
        .IsLatest = condition.ParamKind <= NoParameter,
        .Funds = m_funds,
    });
}

// The index doesn't move here, so sending again before the answer is taken repeats the same query.
bool CScreeningRun::SendNextQuery(CReportLink& link) const
{
    const ScreeningQuery& query = m_queries.at(m_queryIndex);
    const FilterPair filters[] = { MakeFilter(query.Indicator->KeyField(), m_keys) };
    return link.Send(query.QueryText, filters);
}

void CScreeningRun::TakeAnswer(const IFetchDataHandle& answer)
{
    // The index also advances on a failure, so that the run goes on with the next query.
    ScreeningQuery& query = m_queries.at(m_queryIndex++);
    if (!answer.Failure().empty())
        AddProblem(query.Name, answer.Failure());

    for (int row = 0; row < answer.RowCount(); ++row) {
        const std::string value = ReadValue(answer, row, *query.Indicator);
        if (!query.Comparison.Passes(value))
            continue;
        const auto [first, last] = m_places.equal_range(answer.TextOf(row, query.Indicator->KeyField()));
        for (auto place = first; place != last; ++place)
            query.Funds[place->second].ValueText = value;
    }
}

// Takes as many queries for each group as it has members: groups of 2 and 3 use positions 0 to 1
// and 2 to 4, and the system indicators start at 5. Those are moved out of m_queries, so this can
// be done only once.
std::vector<ScreeningQuery> CScreeningRun::TakeColumns(const UserIndicatorList& indicators, const Calculator& calculator)
{
    std::vector<ScreeningQuery> results;
    auto next = m_queries.begin();
    for (const ConditionRow& row : m_rows) {
        if (!row.group)
            continue;
        const std::span members(next, row.group->MemberConditions.size());
        results.push_back(EvaluateGroup(row, members, indicators.ScriptPath(row.group->Definition.CodeFile), calculator));
        next += std::ssize(members);
    }
    results.insert(results.begin(), std::make_move_iterator(next), std::make_move_iterator(m_queries.end()));
    return results;
}

// Matches the formula's references with the members by name, gathers one call for each fund that
// has the values, and runs the script once over all calls. An unknown reference or a script that
// can't run leaves the column without values and adds a problem.
ScreeningQuery CScreeningRun::EvaluateGroup(
    const ConditionRow& row, std::span<const ScreeningQuery> members, const std::string& script, const Calculator& calculator)
{
    const UserIndicator& definition = row.group->Definition;
    ScreeningQuery result { .Name = definition.Name, .IsFigure = IsFigure(definition.ResultType().valueType), .Funds = m_funds };
    result.IsLatest = std::ranges::any_of(members, &ScreeningQuery::IsLatest);

    std::vector<const ScreeningQuery*> parameters;
    for (const std::string& key : definition.Refs) {
        const auto member = std::ranges::find(members, key, &ScreeningQuery::Name);
        if (member == members.end()) {
            AddProblem(result.Name, "未定义指标 " + key);
            return result;
        }
        parameters.push_back(&*member);
    }

    ScriptCalls calls;
    // Funds that are skipped have no call, so this leads from a call back to its fund: if fund 1
    // of 0, 1 and 2 is skipped, it holds 0 and 2.
    std::vector<size_t> places;
    for (size_t place = 0; place < m_funds.size(); ++place) {
        if (!CanBeReckoned(parameters, place))
            continue;
        places.push_back(place);
        auto& call = calls.emplace_back();
        for (const ScreeningQuery* member : parameters)
            call.push_back(MakeParameter(member->Indicator->ValueType(), member->Funds[place].ValueText));
    }

    const auto tell = [&](const std::string& error) {
        AddProblem(result.Name, WithFormulaLines(error, definition.PseudoCode, BuildScriptText(definition.PseudoCode, {})));
    };
    std::string error;
    const auto outcomes = RunScript(calculator, script, calls, definition.ResultType().resultType, error);
    if (!outcomes) {
        tell(error);
        return result;
    }
    for (size_t call = 0; call < outcomes->size(); ++call) {
        const CalcOutcome& outcome = (*outcomes)[call];
        const std::string value = outcome.error.empty() ? FormatResult(outcome.value, definition.ResultType()) : std::string();
        if (row.comparison.Passes(value))
            result.Funds[places[call]].ValueText = value;
    }
    // Errors of single funds just leave them without a value; only if no call succeeded is the
    // first error told. The test for empty is needed because none_of also holds for no outcomes,
    // where front would be invalid.
    if (!outcomes->empty() && std::ranges::none_of(*outcomes, &std::string::empty, &CalcOutcome::error))
        tell(outcomes->front().error);
    return result;
}
