#pragma once

// Report periods: the quarter ends for which statements are published, written "yyyymmdd".

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct ReportQuarter
{
    const char* end;  // "0331"
    const char* name; // in the period pickers
    const char* word; // behind a year: "2011一季"
};

inline constexpr std::array<ReportQuarter, 4> ReportQuarters { {
    { "0331", "一季度", "一季" },
    { "0630", "中报", "中期" },
    { "0930", "三季度", "三季" },
    { "1231", "年报", "年度" },
} };

enum PeriodOrder { PeriodsAscending, PeriodsDescending };

int CurrentYear();
std::vector<std::string> OfferedYears(); // this one and the twenty before it, newest first

// The newest period whose statements can be expected today: its end lies more than ten days back.
std::string LatestReportPeriod();
void GetLatestReportPeriod(std::string& year, std::string& word);

std::vector<std::string> YearEnds(int firstYear, int lastYear, int order = PeriodsAscending);

bool IsReportPeriod(std::string_view text);
std::string PeriodYear(std::string_view text);
std::string PeriodSuffix(std::string_view nameOrWord); // "中报" and "中期" give "0630"; any other text stays
std::string PeriodWordOf(std::string_view period);     // "20110630" gives "中期"; empty for what is no period
