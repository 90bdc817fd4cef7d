#pragma once

// The lists of the extended markets, as the second host delivers them and terminals keep them.

#include "quotehost/TradingDay.h"

struct ExtendedTables
{
    DsCodeHeader header;
    std::vector<DsMarketRecord> markets;
    std::vector<DsCodeRecord> codes;
    std::vector<DsTimeRecord> times;
};
ExtendedTables ExtendedTablesOf(const CTradingDay& day);
