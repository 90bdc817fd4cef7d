#pragma once

// The tables and indicator files of the small made-up market. They are made once for a test program, and only when asked for.

#include "platform/base/Files.h"
#include "quotehost/reports/ReportFiles.h"

constexpr int ReportDataDate = 20261225;

inline const CTradingDay& ReportDataDay()
{
    static const CMarket market({ .seed = 3, .isSmall = true, .date = ReportDataDate });
    static const CTradingDay day(market, market.Calendar().DayOf(ReportDataDate));
    return day;
}

inline void WriteReportFiles(const std::string& installFolder)
{
    static const ReportFiles tables = MakeReportFiles(ReportDataDay()), indicators = MakeIndicatorFiles();
    for (const ReportFiles* made : { &tables, &indicators }) {
        for (const auto& file : *made) {
            files::CreateFolder(installFolder + file.name.substr(0, file.name.rfind('/')));
            files::Replace(installFolder + file.name, file.bytes);
        }
    }
}
