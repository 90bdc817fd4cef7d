#pragma once

// Points to buy and sell of three numbered strategies, their values day by day, and the state of the market. Nothing in the
// program fills the list; it is empty until somebody hands records in.

#include "data/store/table/StockTable.h"

#include <array>
#include <string>
#include <vector>

struct [[gnu::packed]] StrategySignalRecord
{
    enum Kind : std::uint8_t { ValuePoint, Buy, Sell };
    static constexpr int MarketState = 10; // in place of a strategy

    std::uint8_t market;
    std::int32_t code; // as a number; a value point with 0 holds for all instruments
    std::int16_t strategy;
    std::int32_t date;
    std::uint8_t kind;
    float value;
};
static_assert(sizeof(StrategySignalRecord) == 16);

class CStrategySignals
{
public:
    using Records = std::vector<StrategySignalRecord>;

    static int GetSignalDate(); // a day's signals come after its close

    Records GetCodeSignals(const CodeRecord* code, int maximum) const;
    IndexList CollectStocks(int date, int maximum = 8000); // the last ones first; finds the market's state of that day too
    int GetState() const { return m_state; }               // the number of its icon; -1: unknown
    // Names the strategy of the day's signal, or with kindOnly its direction, which is also stored in "kind". Empty where none is shown.
    std::string GetSignalText(const CodeRecord* code, int date, bool kindOnly, int& kind) const;
    Records GetStrategyStocks(const CodeRecord* code, int strategy, int fromDate, int toDate, int maximum) const;

    bool ShowsStrategy(int strategy) const
    {
        return strategy >= 1 && strategy <= 3 && shown[static_cast<size_t>(FirstStrategy + strategy - 1)];
    }

    enum Switch { Buys, Sells, FirstStrategy };
    std::array<bool, 5> shown { true, true, true, false, false };
    Records records;

private:
    bool IsShown(const StrategySignalRecord& record) const;

    int m_state = -1;
};

inline CStrategySignals g_strategySignals;
