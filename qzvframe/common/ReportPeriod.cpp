/*
 * Works out from today's date the newest quarter end whose statements are expected, and converts
 * period texts into their year, suffix and word and back. Everything rests on the ReportQuarters
 * table, whose order counts: the loops need the quarters ascending, and the year end is taken as
 * its last entry.
 */
#include "qzvframe/common/ReportPeriod.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr size_t YearDigits = 4;
constexpr int YearInDate = 10000; // yyyymmdd
constexpr int YearsBack = 20;
constexpr int DaysUntilPublished = 11;

} // namespace

int CurrentYear() { return clocks::Today() / YearInDate; }

std::vector<std::string> OfferedYears()
{
    std::vector<std::string> years;
    for (int back = 0; back <= YearsBack; ++back)
        years.push_back(std::to_string(CurrentYear() - back));
    return years;
}

std::string LatestReportPeriod()
{
    // On 20240411 this gives 20240331, so the first quarter just counts. On 20240405 it gives
    // 20240325, no quarter of 2024 has ended by then, and the preset 20231231 stays.
    const int day = AddDays(clocks::Today(), -DaysUntilPublished);
    const int year = day / YearInDate;
    std::string latest = std::to_string(year - 1) + ReportQuarters.back().end;
    for (const ReportQuarter& quarter : ReportQuarters) {
        // Month and day compare as one number, "0630" being 630. The loop runs on after a match,
        // so the latest quarter that has ended wins.
        if (text::ToInt(quarter.end) <= day % YearInDate)
            latest = std::to_string(year) + quarter.end;
    }
    return latest;
}

void GetLatestReportPeriod(std::string& year, std::string& word)
{
    const std::string period = LatestReportPeriod();
    year = PeriodYear(period);
    word = PeriodWordOf(period);
}

std::vector<std::string> YearEnds(int firstYear, int lastYear, int order)
{
    std::vector<std::string> periods;
    for (int year = firstYear; year <= lastYear; ++year)
        periods.push_back(std::to_string(year) + ReportQuarters.back().end);
    if (order == PeriodsDescending)
        std::ranges::reverse(periods);
    return periods;
}

bool IsReportPeriod(std::string_view text) { return !PeriodWordOf(text).empty(); }

std::string PeriodYear(std::string_view text) { return std::string(text::Cut(text, YearDigits)); }

std::string PeriodSuffix(std::string_view nameOrWord)
{
    for (const ReportQuarter& quarter : ReportQuarters) {
        if (nameOrWord == quarter.name || nameOrWord == quarter.word)
            return quarter.end;
    }
    return std::string(nameOrWord);
}

std::string PeriodWordOf(std::string_view period)
{
    // The size is tested first because substr throws when it starts beyond the end. A bare "2011"
    // gets past this line but matches no quarter, so it too gives an empty word.
    if (period.size() < YearDigits || period.starts_with('0') || period.find_first_not_of("0123456789") != std::string_view::npos)
        return {};
    for (const ReportQuarter& quarter : ReportQuarters) {
        if (period.substr(YearDigits) == quarter.end)
            return quarter.word;
    }
    return {};
}
