#include "modules/api/ReportTables.h"
#include "quotehost/reports/ReportMaking.h"

namespace
{

constexpr int YearsOfReports = 6; // whole ones before the running year
constexpr int DaysOfTables = 250;

CMarketFiles::NamedFile DatesFile(const ReportScope& scope)
{
    std::string text = HeadText(std::array { 1, 2 });
    for (int day = scope.firstDay; day <= scope.today.Day(); ++day)
        text += RowText({ std::to_string(day), scope.DateText(day) });
    return TableFile(DataDateTable, std::move(text));
}

} // namespace

ReportScope::ReportScope(const CTradingDay& day) : today(day), firstDay(std::max(day.Day() - DaysOfTables + 1, 0))
{
    const int firstYear = std::max(day.Date() / 10000 - YearsOfReports, CTradingCalendar::FirstDate / 10000);
    const Report last = LastReport(day.Date());
    for (int year = firstYear; year <= last.year; ++year) {
        for (int quarter = 1; quarter <= (year == last.year ? last.quarter : 4); ++quarter)
            reports.push_back({ year, quarter });
    }
}

std::vector<DayBar> ReportScope::BarsOf(const Instrument& instrument) const
{
    std::vector<DayBar> bars = today.Market().HistoryOf(instrument, today.Day()).bars;
    bars.back() = today.Find(instrument.number)->Bar();
    return bars;
}

std::span<const DayBar> ReportScope::Until(std::span<const DayBar> bars, int date) const
{
    const int day = today.Market().Calendar().DayOf(date);
    return { bars.begin(), std::ranges::upper_bound(bars, day, {}, &DayBar::day) };
}

std::string ReportScope::DateText(int day) const { return std::to_string(today.Market().Calendar().DateOf(day)); }

ReportFiles MakeReportFiles(const CTradingDay& day)
{
    const ReportScope scope(day);
    const std::vector<Company> companies = MakeCompanies(scope);
    ReportFiles files { DatesFile(scope) };
    std::string codeLists = HeadText(std::array { 1, 2, 3, 4 });
    AddCompanyReports(scope, companies, files);
    AddSectorReports(scope, companies, files, codeLists);
    AddFundReports(scope, companies, files, codeLists);
    files.push_back(TableFile(CodeListTable, std::move(codeLists)));
    return files;
}

ReportFiles MakeIndicatorFiles()
{
    ReportFiles files;
    AddCompanyIndicators(files);
    AddSectorIndicators(files);
    AddFundIndicators(files);
    return files;
}
