/*
 * Works through an order of indicators for a fixed set of shares and periods. For the current
 * indicator, NextQuery and NextFilter give the request, and TakeAnswer reads the handle with its
 * answer, fetches a base period if growth needs one, and appends the results. Only a successful
 * TakeAnswer moves on to the next indicator, so the calls must go in this order.
 */
#include "qzvframe/stock/Extraction.h"

#include "qzvframe/common/ReportQuery.h"

namespace
{

// Positions in an indicator's record.
constexpr size_t DateTextAt = 8, ConsolidatedConditionAt = 9, ParentConditionAt = 10;
constexpr size_t FieldNameLength = 4;

std::string DateFieldOf(const SysIndicatorRec& indicator) { return indicator.At(DateTextAt).substr(0, FieldNameLength); }

// Columns go by name, so two shares must not have the same.
void TellApart(std::vector<StockEntry>& stocks)
{
    std::map<std::string, int> bearers;
    // Counted in full before any name changes, so that all bearers get their code: X, X, Y with
    // the codes 1, 2, 3 become X1, X2, Y.
    for (const StockEntry& stock : stocks)
        ++bearers[stock.name];
    for (StockEntry& stock : stocks) {
        if (bearers[stock.name] > 1)
            stock.name += stock.code;
    }
}

} // namespace

// AddResult stores values by name; a name shared by two shares would make one overwrite the other.
CExtraction::CExtraction(Order order) : m_order(std::move(order)) { TellApart(m_order.stocks); }

// A year more than is shown: growth is reckoned against it.
std::string CExtraction::NextQuery() const
{
    // The order must contain at least one period, since minmax is undefined for an empty range.
    const auto [first, last] = std::ranges::minmax(m_order.periods);
    return QueryBetween(YearBefore(first), last);
}

std::string CExtraction::QueryBetween(const std::string& first, const std::string& last) const
{
    const SysIndicatorRec& indicator = Next();
    const std::string date = DateFieldOf(indicator);
    const std::string& statement = indicator.At(m_order.isParentCompany ? ParentConditionAt : ConsolidatedConditionAt);
    return MakeQuery(
        { indicator.KeyField(), indicator.ValueField(), date }, indicator.Table(), { date + ">=" + first, date + "<=" + last, statement });
}

FilterPair CExtraction::NextFilter() const
{
    std::vector<std::string> ids;
    // Shares without an id are not asked for, yet AddResult still gives them a column.
    for (const StockEntry& stock : m_order.stocks) {
        if (!stock.securityId.empty())
            ids.push_back(stock.securityId);
    }
    return MakeFilter(Next().KeyField(), ids);
}

// On false neither m_results nor m_next has changed, so the same indicator is still the current
// one.
bool CExtraction::TakeAnswer(IFetchDataHandle& handle)
{
    Figures figures;
    if (!Read(handle, figures))
        return false;
    if (const GrowthChoices& growth = m_order.growth; growth.UsesBase()) {
        // The base period may lie outside the span of the first query, so it is asked for
        // separately, and waited for. Its rows join the same map; those of the first answer had to
        // be read before the handle is used again.
        const FilterPair filters[] = { NextFilter() };
        if (!handle.SendWait(QueryBetween(growth.basePeriod, growth.basePeriod), filters) || !Read(handle, figures))
            return false;
    }

    // The plain values come first, then one result per kind of growth: two kinds make three
    // results.
    AddResult(figures, std::nullopt);
    for (const GrowthKind kind : m_order.growth.Kinds())
        AddResult(figures, kind);
    // Moved last, because the queries, Read and AddResult all work on the indicator that Next
    // returns.
    ++m_next;
    return true;
}

bool CExtraction::Read(const IFetchDataHandle& handle, Figures& figures) const
{
    const SysIndicatorRec& indicator = Next();
    for (int row = 0; row < handle.RowCount(); ++row)
        figures[{ handle.TextOf(row, DateFieldOf(indicator)), handle.TextOf(row, indicator.KeyField()) }] =
            handle.TextOf(row, indicator.ValueField());
    // Rows read before a failure stay in the map, but TakeAnswer then gives it up without making a
    // result.
    return handle.Failure().empty();
}

void CExtraction::AddResult(Figures& figures, std::optional<GrowthKind> growth)
{
    IndicatorResult& result = m_results.emplace_back(IndicatorResult { Next().Key(), growth });
    for (const std::string& period : m_order.periods) {
        PeriodRow& row = result.rows.emplace_back(PeriodRow { period });
        for (const StockEntry& stock : m_order.stocks) {
            // Looking up with [] gives an empty text where no figure came, so each share has a
            // value in each row; it also adds to the map, which is why figures is not const.
            std::string value = figures[{ period, stock.securityId }];
            if (growth)
                value =
                    GrowthText(*growth, value, figures[{ ReferencePeriod(*growth, period, m_order.growth.basePeriod), stock.securityId }]);
            row.values[stock.name] = std::move(value);
        }
    }
}
