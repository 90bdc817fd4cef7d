#pragma once

// The figures of some shares over some periods: what is asked for them, and what becomes of the answers.

#include "qzvframe/common/SysIndex.h"
#include "qzvframe/stock/Growth.h"
#include "qzvframe/stock/StockCodes.h"

#include <optional>

struct PeriodRow
{
    std::string period;
    std::map<std::string, std::string> values; // by the name of the share; each has its entry
};

struct IndicatorResult
{
    std::string indicator;
    std::optional<GrowthKind> growth; // none: the indicator's own figures
    std::vector<PeriodRow> rows;

    std::string Name() const { return growth ? GrowthName(indicator, *growth) : indicator; }
};

class CExtraction
{
public:
    struct Order
    {
        std::vector<const SysIndicatorRec*> indicators;
        std::vector<StockEntry> stocks;
        std::vector<std::string> periods;
        bool isParentCompany = false;
        GrowthChoices growth;
    };

    explicit CExtraction(Order order); // with at least one indicator, share and period

    // One indicator after the other: its query is sent, and the answer taken.
    bool IsComplete() const { return m_next == m_order.indicators.size(); }
    std::string NextQuery() const;
    FilterPair NextFilter() const;
    bool TakeAnswer(IFetchDataHandle& handle); // it may ask the handle for more; false: the handle tells what failed

    const Order& GetOrder() const { return m_order; }
    const std::vector<IndicatorResult>& GetResults() const { return m_results; } // each indicator, then its growth

private:
    using Figures = std::map<std::pair<std::string, std::string>, std::string>; // by period and security id

    const SysIndicatorRec& Next() const { return *m_order.indicators[m_next]; }
    std::string QueryBetween(const std::string& first, const std::string& last) const;
    bool Read(const IFetchDataHandle& handle, Figures& figures) const;
    void AddResult(Figures& figures, std::optional<GrowthKind> growth);

    Order m_order;
    size_t m_next = 0;
    std::vector<IndicatorResult> m_results;
};
