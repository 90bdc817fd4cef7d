// The sectors, their members, and the sums of what these report and trade.

#include "modules/api/ReportTables.h"
#include "quotehost/Blocks.h"
#include "quotehost/Industries.h"
#include "quotehost/Parallel.h"
#include "quotehost/reports/ReportMaking.h"

namespace
{

constexpr int QuarterTable = 210201000, DayTable = 210202000;

struct Sector
{
    int key; // the code of its index, where it has one
    std::string title;
    SectorKind kind;
    std::string code; // in the list of its kind
    std::string parentCode;
    std::function<bool(const Instrument&)> holds;
    std::vector<const Company*> members;
};

// The kinds that the windows' trees show, and their code lists.
struct SectorList
{
    SectorKind kind;
    const char* list;
};
constexpr SectorList sectorLists[] = { { IndustrySector, "964" }, { RegionSector, "974" }, { SecondIndustrySector, "966" } };

struct Classification
{
    SectorKind kind;
    int firstGroupKey, firstIndustryKey;
    std::string (*groupCode)(int group);
    std::string (*industryCode)(int industry, bool isBranch);
};
constexpr Classification classifications[] = {
    { IndustrySector, 880401, 880301, OwnGroupCode, OwnClassCode },
    { SecondIndustrySector, 881001, 881101, SecondGroupCode, SecondClassCode },
};
constexpr int FirstRegionKey = 880201, FirstConceptKey = 880501, FirstStyleKey = 880801;
constexpr const char* TopOfList = "0";

std::vector<Sector> ListSectors()
{
    std::vector<Sector> sectors;
    for (const Classification& by : classifications) {
        for (int i = 0; i < std::ssize(IndustryGroups()); ++i)
            sectors.push_back({ by.firstGroupKey + i, IndustryGroups()[i], by.kind, by.groupCode(i), TopOfList,
                [i](const Instrument& share) { return Industries()[share.industry].group == i; } });
        for (int i = 0; i < std::ssize(Industries()); ++i)
            sectors.push_back({ by.firstIndustryKey + i, Industries()[i].name, by.kind, by.industryCode(i, false),
                by.groupCode(Industries()[i].group), [i](const Instrument& share) { return share.industry == i; } });
    }
    for (int i = 0; i < std::ssize(Regions()); ++i)
        sectors.push_back({ FirstRegionKey + i, Regions()[i], RegionSector, std::to_string(i + 1), {},
            [i](const Instrument& share) { return share.region == i; } });
    for (int i = 0; i < std::ssize(ConceptPlans()); ++i)
        sectors.push_back({ FirstConceptKey + i, ConceptPlans()[i].name, ConceptSector, std::to_string(i + 1), {},
            [i](const Instrument& share) { return IsInConcept(share, i); } });
    for (int i = 0; i < std::ssize(StylePlans()); ++i)
        sectors.push_back({ FirstStyleKey + i, StylePlans()[i].name, StyleSector, std::to_string(i + 1), {},
            [i](const Instrument& share) { return IsInStyle(share, i); } });
    return sectors;
}

const SectorList* ListOf(const Sector& sector)
{
    const auto found = std::ranges::find(sectorLists, sector.kind, &SectorList::kind);
    return found == std::end(sectorLists) ? nullptr : found;
}

std::string SectorRow(const Sector& sector)
{
    const auto codeIf = [&sector](SectorKind kind) { return sector.kind == kind ? std::string_view(sector.code) : ""; };
    return RowText({ sector.title, std::to_string(sector.key), std::to_string(sector.kind), "", codeIf(IndustrySector),
        codeIf(RegionSector), codeIf(ConceptSector), codeIf(StyleSector), codeIf(SecondIndustrySector) });
}

// ---- By quarter

template <FigurePlace Place>
double InYi(const Statement& of)
{
    return of.Money(Place) / Yi;
}

constexpr FigureColumn<Statement> quarterFigures[] = {
    { "公司家数", 0, [](const Statement& of) -> double { return of.companies; } },
    { "营业收入(亿元)", 2, InYi<Revenue> },
    { "营业利润(亿元)", 2, InYi<OperatingProfit> },
    { "净利润(亿元)", 2, InYi<NetProfit> },
    { "经营现金流量(亿元)", 2, InYi<CashFlow> },
    { "总资产(亿元)", 2, InYi<TotalAssets> },
    { "净资产(亿元)", 2, InYi<NetAssets> },
    { "总股本(亿股)", 2, [](const Statement& of) { return of.Shares() / Yi; } },

    { "每股收益(元)", 3, [](const Statement& of) { return Ratio(of.Money(NetProfit), of.Shares()); } },
    { "每股净资产(元)", 2, [](const Statement& of) { return Ratio(of.Money(NetAssets), of.Shares()); } },
    { "净资产收益率(%)", 2, [](const Statement& of) { return Percent(of.Money(NetProfit), of.Money(NetAssets)); } },
    { "销售净利率(%)", 2, [](const Statement& of) { return Percent(of.Money(NetProfit), of.Money(Revenue)); } },
    { "资产负债率(%)", 2, [](const Statement& of) { return Percent(of.Debts(), of.Money(TotalAssets)); } },
    { "营业收入增长率(%)", 2, [](const Statement& of) { return Percent(of.Money(Revenue), of.Money(PriorRevenue)) - 100; } },
    { "净利润增长率(%)", 2, [](const Statement& of) { return Percent(of.Money(NetProfit), of.Money(PriorProfit)) - 100; } },
};
constexpr size_t SumFigures = 8; // the others are ratios

std::string QuarterRows(const ReportScope& scope, const Sector& sector, const CFigureTable<Statement>& table)
{
    std::string rows;
    for (size_t i = 0; i < scope.reports.size(); ++i) {
        Statement sum;
        for (const Company* member : sector.members) {
            if (member->statements[i])
                sum += *member->statements[i];
        }
        if (sum.companies > 0)
            rows += table.Row({ std::to_string(sector.key), std::to_string(scope.reports[i].EndDate()) }, sum);
    }
    return rows;
}

// ---- By day

struct SectorDay
{
    double value = 0; // of all shares, in yuan
    double valueBefore = 0;
    double amount = 0;
    double reportedValue = 0; // of the companies that had a report out
    double yearlyProfit = 0;
    double netAssets = 0;
};

constexpr FigureColumn<SectorDay> dayFigures[] = {
    { "总市值(亿元)", 2, [](const SectorDay& of) { return of.value / Yi; } },
    { "成交金额(亿元)", 2, [](const SectorDay& of) { return of.amount / Yi; } },
    { "涨跌幅(%)", 2, [](const SectorDay& of) { return Percent(of.value, of.valueBefore) - 100; } },
    { "市盈率(倍)", 2, [](const SectorDay& of) { return Ratio(of.reportedValue, of.yearlyProfit); } },
    { "市净率(倍)", 2, [](const SectorDay& of) { return Ratio(of.reportedValue, of.netAssets); } },
};

void AddMember(const ReportScope& scope, const Company& member, std::span<SectorDay> days)
{
    const Instrument& share = *member.share;
    for (const DayBar& bar : member.bars) {
        if (share.listedDay >= 0 && bar.day < share.listedDay + FirstIndexedDay)
            continue;
        SectorDay& day = days[static_cast<size_t>(bar.day - scope.firstDay)];
        const double valueOfStep = bar.totalShares * Wan / share.divisor;
        day.value += bar.close * valueOfStep;
        day.valueBefore += bar.reference * valueOfStep;
        day.amount += bar.amount;

        const Report out = LastReport(scope.today.Market().Calendar().DateOf(bar.day));
        const int place = (out.year - scope.reports.front().year) * 4 + out.quarter - 1;
        if (place < 0 || !member.statements[static_cast<size_t>(place)])
            continue;
        const Statement& statement = *member.statements[static_cast<size_t>(place)];
        day.reportedValue += bar.close * valueOfStep;
        day.yearlyProfit += statement.YearlyProfit();
        day.netAssets += statement.Money(NetAssets);
    }
}

std::string DayRows(const ReportScope& scope, const Sector& sector, const CFigureTable<SectorDay>& table)
{
    std::vector<SectorDay> days(static_cast<size_t>(scope.today.Day() - scope.firstDay + 1));
    for (const Company* member : sector.members)
        AddMember(scope, *member, days);
    std::string rows;
    for (int i = 0; i < std::ssize(days); ++i) {
        if (days[i].value > 0)
            rows += table.Row({ std::to_string(sector.key), scope.DateText(scope.firstDay + i) }, days[i]);
    }
    return rows;
}

struct SectorTables
{
    CFigureTable<Statement> quarters { QuarterTable, { 1, 3 }, quarterFigures };
    CFigureTable<SectorDay> days { DayTable, { 1, 3 }, dayFigures };
};

} // namespace

void AddSectorReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files, std::string& codeLists)
{
    std::vector<Sector> sectors = ListSectors();
    std::string sectorRows = HeadText(std::array { 1, 2, 3, 5, 6, 7, 8, 9, 10 });
    std::string memberRows = HeadText(std::array { 1, 2 });
    for (Sector& sector : sectors) {
        sectorRows += SectorRow(sector);
        if (const SectorList* list = ListOf(sector))
            codeLists += RowText({ list->list, sector.code, sector.title, sector.parentCode });
        for (const Company& company : companies) {
            if (!sector.holds(*company.share))
                continue;
            sector.members.push_back(&company);
            memberRows += RowText({ std::to_string(sector.key), SecurityIdOf(*company.share) });
        }
    }
    files.push_back(TableFile(SectorTable, std::move(sectorRows)));
    files.push_back(TableFile(SectorMemberTable, std::move(memberRows)));

    std::erase_if(sectors, [](const Sector& sector) { return !ListOf(sector); }); // no window can ask for their figures
    const SectorTables tables;
    std::vector<std::string> quarterRows(sectors.size()), dayRows(sectors.size());
    InParallel(static_cast<int>(sectors.size()), [&](size_t i) {
        quarterRows[i] = QuarterRows(scope, sectors[i], tables.quarters);
        dayRows[i] = DayRows(scope, sectors[i], tables.days);
    });
    files.push_back(tables.quarters.File(quarterRows));
    files.push_back(tables.days.File(dayRows));
}

void AddSectorIndicators(ReportFiles& files)
{
    const SectorTables tables;
    const std::span quarters = tables.quarters.Places();
    const auto compared = [](const char* parameter) {
        return CIndicatorFile::Attributes { { "parameter", parameter }, { "period", "T003" }, { "choice", "" }, { "condition", "" },
            { "condition2", "" } };
    };
    CIndicatorFile overYears;
    overYears.AddGroup("规模指标", quarters.first(SumFigures), compared("T003报告期"));
    overYears.AddGroup("财务比率", quarters.subspan(SumFigures), compared("T003报告期"));
    files.push_back(overYears.File("figs/cwzb/BkzbSysIndex.xml"));

    CIndicatorFile sideBySide = overYears;
    sideBySide.AddGroup("行情与估值", tables.days.Places(), compared("T003日期"));
    files.push_back(sideBySide.File("figs/adv/BkhbSysIndex_0.xml"));
}
