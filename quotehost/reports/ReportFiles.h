#pragma once

// What the financial windows show of the made-up market: the report engine's tables, and the files that list their
// indicators. Both are made from the same lists of figures, so that they can't drift apart.

#include "quotehost/MarketFiles.h"

using ReportFiles = std::vector<CMarketFiles::NamedFile>; // named from the install folder on

ReportFiles MakeReportFiles(const CTradingDay& day); // the tables
ReportFiles MakeIndicatorFiles();                    // part of the program: they say where the windows find their figures
