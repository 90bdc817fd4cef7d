// The statements of each company, quarter by quarter.

#include "modules/api/ReportTables.h"
#include "quotehost/Chance.h"
#include "quotehost/Parallel.h"
#include "quotehost/reports/ReportMaking.h"

namespace
{

// The figure is a template argument, so each instance is a plain function that fits the function
// pointer of a FigureColumn.
template <FigurePlace Place>
double InWan(const Statement& of)
{
    return of.Money(Place) / Wan;
}

constexpr FigureColumn<Statement> incomeFigures[] = {
    { "营业收入(万元)", 2, InWan<Revenue> },
    { "营业利润(万元)", 2, InWan<OperatingProfit> },
    { "投资收益(万元)", 2, InWan<InvestmentIncome> },
    { "利润总额(万元)", 2, InWan<ProfitBeforeTax> },
    { "净利润(万元)", 2, InWan<NetProfit> },
    { "经营现金流量(万元)", 2, InWan<CashFlow> },
};

constexpr FigureColumn<Statement> balanceFigures[] = {
    { "总资产(万元)", 2, InWan<TotalAssets> },
    { "流动资产(万元)", 2, InWan<CurrentAssets> },
    { "固定资产(万元)", 2, InWan<FixedAssets> },
    { "负债合计(万元)", 2, [](const Statement& of) { return of.Debts() / Wan; } },
    { "净资产(万元)", 2, InWan<NetAssets> },
    { "总股本(万股)", 2, [](const Statement& of) { return of.Shares() / Wan; } },
};

// A divisor that is not above zero gives NoFigure, so a company with negative net assets gets an
// empty cell for the return on them.
constexpr FigureColumn<Statement> ratioFigures[] = {
    { "每股收益(元)", 3, [](const Statement& of) { return Ratio(of.Money(NetProfit), of.Shares()); } },
    { "年化每股收益(元)", 3, [](const Statement& of) { return Ratio(of.YearlyProfit(), of.Shares()); } },
    { "每股净资产(元)", 2, [](const Statement& of) { return Ratio(of.Money(NetAssets), of.Shares()); } },
    { "净资产收益率(%)", 2, [](const Statement& of) { return Percent(of.Money(NetProfit), of.Money(NetAssets)); } },
    { "销售净利率(%)", 2, [](const Statement& of) { return Percent(of.Money(NetProfit), of.Money(Revenue)); } },
    { "资产负债率(%)", 2, [](const Statement& of) { return Percent(of.Debts(), of.Money(TotalAssets)); } },
};

struct Sheet
{
    int table;
    const char* folder;
    std::span<const FigureColumn<Statement>> figures;
};
constexpr Sheet sheets[] = {
    { 310101000, "财务报表\\利润与现金流量", incomeFigures },
    { 310102000, "财务报表\\资产与负债", balanceFigures },
    { 310103000, "财务比率", ratioFigures },
};

// Fields 1 to 3 hold the security, the period and the kind of statement, so the figures count from
// field 4 in the order of their array. A column put in between moves all later ones, in the tables
// and in the indicator list alike.
CFigureTable<Statement> TableOf(const Sheet& sheet) { return { sheet.table, { 1, 2, 3 }, sheet.figures }; }

// Field T003 of a row.
constexpr std::string_view Consolidated = "1", ParentCompany = "2";

// The parent holds a fixed part of the group's business, and all its shares.
Statement ParentOf(const Instrument& share, Statement group)
{
    // The seed alone decides the part, so the parent keeps it through all quarters and sheets,
    // though their rows are made in separate calls.
    const double part = CChance(CChance::Mix(share.seed, "parent")).Between(0.55, 0.95);
    // This rests on the order of the figures: TotalShares and whatever stands before it stay
    // whole, all after it is scaled. Net profit to revenue therefore stays the same, while
    // earnings per share shrink with the part.
    for (size_t place = TotalShares + 1; place < group.figures.size(); ++place)
        group.figures[place] *= part;
    return group;
}

std::string RowsOf(const ReportScope& scope, const Company& company, const CFigureTable<Statement>& table)
{
    const std::string id = SecurityIdOf(*company.share);
    std::string rows;
    // Statements run parallel to the reports of the scope, as Fill leaves them. An empty one
    // belongs to a period by whose end the share had no bar, and gets no rows.
    for (size_t i = 0; i < scope.reports.size(); ++i) {
        if (!company.statements[i])
            continue;
        const std::string period = std::to_string(scope.reports[i].EndDate());
        rows += table.Row({ id, period, Consolidated }, *company.statements[i]);
        rows += table.Row({ id, period, ParentCompany }, ParentOf(*company.share, *company.statements[i]));
    }
    return rows;
}

// The newest statement is the one that the terminal shows beside the quotes: it counts today's shares.
void Fill(const ReportScope& scope, Company& company)
{
    const std::vector<DayBar> bars = scope.BarsOf(*company.share);
    for (const Report& report : scope.reports) {
        // The last report is told by its address, so the loop has to go by reference; a copy would
        // never compare equal.
        const auto until = &report == &scope.reports.back() ? std::span(bars) : scope.Until(bars, report.EndDate());
        // An entry is added even when it stays empty, or the later statements would slip to the
        // wrong reports.
        auto& statement = company.statements.emplace_back();
        if (!until.empty())
            statement.emplace(FinanceOf(*company.share, until.back(), report));
    }
    // The older bars are dropped only now, since the statements above needed them. The search
    // relies on bars in order of day.
    company.bars.assign(std::ranges::lower_bound(bars, scope.firstDay, {}, &DayBar::day), bars.end());
}

} // namespace

Statement::Statement(const CompanyFigures& company) : companies(1), months(static_cast<int>(company.reportMonths))
{
    std::ranges::copy(company.figures, figures.begin());
}

// Adds up companies over the same period. Months are taken over and not added: two statements of
// nine months still cover nine.
Statement& Statement::operator+=(const Statement& other)
{
    std::ranges::transform(figures, other.figures, figures.begin(), std::plus());
    companies += other.companies;
    months = other.months;
    return *this;
}

// Market 0 and code 000001 give 1000001, so equal codes of two markets stay apart.
std::string SecurityIdOf(const Instrument& share) { return std::to_string(share.market + 1) + share.code; }

std::vector<Company> MakeCompanies(const ReportScope& scope)
{
    std::vector<Company> companies;
    for (const auto& day : scope.today.All()) {
        if (day->Of().kind == InstrumentKind::Share)
            companies.push_back({ &day->Of() });
    }
    // The list must be complete before this, because Fill works on references to its elements,
    // which a growing vector would move. Each call writes to its own company only.
    InParallel(static_cast<int>(companies.size()), [&](int i) { Fill(scope, companies[static_cast<size_t>(i)]); });
    return companies;
}

void AddCompanyReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files)
{
    std::string securities = HeadText(std::array { 1, 2, 3, 4 });
    for (const Company& company : companies) {
        const Instrument& share = *company.share;
        securities += RowText({ SecurityIdOf(share), share.code, share.name, std::to_string(share.market) });
    }
    files.push_back(TableFile(SecurityTable, std::move(securities)));

    for (const Sheet& sheet : sheets) {
        const CFigureTable<Statement> table = TableOf(sheet);
        // With one slot for each company the rows can be made in parallel and still come out in
        // the order of the security table.
        std::vector<std::string> rows(companies.size());
        InParallel(static_cast<int>(rows.size()), [&](size_t i) { rows[i] = RowsOf(scope, companies[i], table); });
        files.push_back(table.File(rows));
    }
}

void AddCompanyIndicators(ReportFiles& files)
{
    CIndicatorFile indicators;
    // The places come from the same TableOf as the files, so the field numbers of both agree.
    for (const Sheet& sheet : sheets)
        indicators.Add(TableOf(sheet).Places(),
            { { "period", "T002报告期" }, { "consolidated", "T003=" + std::string(Consolidated) },
                { "parent", "T003=" + std::string(ParentCompany) }, { "folder", sheet.folder } });
    files.push_back(indicators.File("figs/cwzb/GpzbSysIndex.xml"));
}
