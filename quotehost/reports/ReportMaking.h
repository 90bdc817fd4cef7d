#pragma once

// What the makers of the report tables share.

#include "quotehost/Finance.h"
#include "quotehost/reports/FigureTable.h"

#include <array>
#include <optional>

constexpr double Wan = 1e4, Yi = 1e8; // the units in which large figures are told

// The market as far back as the tables go.
struct ReportScope
{
    explicit ReportScope(const CTradingDay& day);

    std::vector<DayBar> BarsOf(const Instrument& instrument) const; // since its listing; the last is the day's own
    std::span<const DayBar> Until(std::span<const DayBar> bars, int date) const;
    std::string DateText(int day) const;

    const CTradingDay& today;
    std::vector<Report> reports; // oldest first; the last is the newest that is out
    int firstDay;                // of the tables by day
};

// The figures of one company, or the sums of many.
struct Statement
{
    Statement() = default;
    explicit Statement(const CompanyFigures& company);
    Statement& operator+=(const Statement& other);

    double Money(FigurePlace place) const { return figures[place] * 1000; } // in yuan
    double Shares() const { return figures[TotalShares] * Wan; }
    double Debts() const { return Money(CurrentLiabilities) + Money(LongLiabilities); }
    double YearlyProfit() const { return Ratio(Money(NetProfit) * 12, months); }

    std::array<double, FinanceFigureCount> figures {};
    int companies = 0;
    int months = 0;
};

struct Company
{
    const Instrument* share = nullptr;
    std::vector<std::optional<Statement>> statements; // for each report of the scope; none before the listing
    std::vector<DayBar> bars;                         // of the days of the scope
};

std::vector<Company> MakeCompanies(const ReportScope& scope);
std::string SecurityIdOf(const Instrument& share);

// Each adds its tables. Funds and sectors give their rows of the code lists, too.
void AddCompanyReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files);
void AddSectorReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files, std::string& codeLists);
void AddFundReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files, std::string& codeLists);

// The indicator files of the windows that show these tables.
void AddCompanyIndicators(ReportFiles& files);
void AddSectorIndicators(ReportFiles& files);
void AddFundIndicators(ReportFiles& files);
