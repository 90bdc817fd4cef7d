#pragma once

// base.dbf: one row of finance figures for each instrument, as the quote host has them and the terminal keeps them.

#include "data/records/Records.h"

#include <iterator>

struct FinanceColumn
{
    const char* name;
    char type;
    std::uint8_t size;
    std::uint8_t decimals;
};

constexpr FinanceColumn FinanceColumns[] = {
    { "SC", 'C', 1 },        // market
    { "GPDM", 'C', 6 },      // code
    { "GXRQ", 'N', 8 },      // date of the figures
    { "SSDATE", 'N', 8 },    // listed since
    { "DY", 'N', 4 },        // region
    { "HY", 'N', 4 },        // industry
    { "ZBNB", 'N', 4 },      // months of the report
    { "LTAG", 'N', 16, 2 }, // shares in circulation
    // The figures, in the order of those of a code record; money in thousands.
    { "ZGB", 'N', 16, 3 }, { "GJG", 'N', 16, 3 }, { "FQRFRG", 'N', 16, 3 }, { "FRG", 'N', 16, 3 }, { "BG", 'N', 16, 3 },
    { "HG", 'N', 16, 3 }, { "ZGG", 'N', 16, 3 }, { "ZZC", 'N', 16, 3 }, { "LDZC", 'N', 16, 3 }, { "GDZC", 'N', 16, 3 },
    { "WXZC", 'N', 16, 3 }, { "CQTZ", 'N', 16, 3 }, { "LDFZ", 'N', 16, 3 }, { "CQFZ", 'N', 16, 3 }, { "ZBGJJ", 'N', 16, 3 },
    { "JZC", 'N', 16, 3 }, { "ZYSY", 'N', 16, 3 }, { "ZYLY", 'N', 16, 3 }, { "QTLY", 'N', 16, 3 }, { "YYLY", 'N', 16, 3 },
    { "TZSY", 'N', 16, 3 }, { "BTSY", 'N', 16, 3 }, { "YYWSZ", 'N', 16, 3 }, { "SNSYTZ", 'N', 16, 3 }, { "LYZE", 'N', 16, 3 },
    { "SHLY", 'N', 16, 3 }, { "JLY", 'N', 16, 3 }, { "WFPLY", 'N', 16, 3 }, { "TZMGJZ", 'N', 16, 3 },
};
constexpr int FirstFinanceFigure = 8;
static_assert(std::size(FinanceColumns) == FirstFinanceFigure + FinanceFigureCount);
