// The funds: their classes, their values by day, and what they report each quarter.

#include "modules/api/ReportTables.h"
#include "platform/base/Text.h"
#include "quotehost/Chance.h"
#include "quotehost/Fundamentals.h"
#include "quotehost/Parallel.h"
#include "quotehost/reports/ReportMaking.h"

namespace
{

constexpr int QuarterTable = 120201000, ProfitTable = 120202000, HoldingTable = 120203000, DayTable = 120204000;
// Both the tables and the indicator list use these numbers, so a change here reaches the two
// together.
constexpr int NameField = 4, KeyField = 6, FoundedField = 23, ManagerField = 24;
constexpr int LargestHoldings = 10;
constexpr double TradingDaysInYear = 250;

// ---- Classes

struct FundClass
{
    const char* list;
    const char* code;
    const char* name;
    const char* parent = "";
};
// List 998 is a tree: its classes name 003 as their parent, and 003 itself has 0. The classes of
// 004 and 005 leave the parent empty.
constexpr FundClass AllFunds { "998", "003", "证券投资基金", "0" };
constexpr FundClass OpenEnded { "998", "003001", "开放式基金", "003" }, ClosedEnded { "998", "003002", "封闭式基金", "003" },
    ExchangeTraded { "998", "003003", "ETF", "003" }, ListedOpenEnded { "998", "003004", "LOF", "003" };
constexpr FundClass Equity { "004", "1", "股票型" }, Mixed { "004", "2", "混合型" }, Tracker { "004", "3", "指数型" },
    MoneyMarket { "004", "4", "货币型" };
constexpr FundClass Growth { "005", "1", "成长型" }, Value { "005", "2", "价值型" }, Balanced { "005", "3", "平衡型" },
    Income { "005", "4", "收益型" }, Passive { "005", "5", "被动型" };
// These are written to the code lists in this order. Whatever ClassesOf can return has to stand
// here too, or the master rows would carry codes that the lists do not explain.
constexpr FundClass fundClasses[] = { AllFunds, OpenEnded, ClosedEnded, ExchangeTraded, ListedOpenEnded, Equity, Mixed, Tracker,
    MoneyMarket, Growth, Value, Balanced, Income, Passive };

struct Classes
{
    FundClass category, type, style;
};

// As its name says.
Classes ClassesOf(const Instrument& fund)
{
    if (fund.kind == InstrumentKind::MoneyFund)
        return { OpenEnded, MoneyMarket, Income };
    if (fund.kind == InstrumentKind::OpenFund)
        return fund.name.ends_with("混合") ? Classes { OpenEnded, Mixed, Growth } : Classes { OpenEnded, Equity, Value };
    if (fund.name.ends_with("ETF"))
        return { ExchangeTraded, Tracker, Passive };
    // What is left and ends neither in ETF nor in LOF counts as closed-ended, so a new kind of
    // fund needs its test above this.
    return fund.name.ends_with("LOF") ? Classes { ListedOpenEnded, Equity, Growth } : Classes { ClosedEnded, Mixed, Balanced };
}

// ---- A fund over time

class CFundHistory
{
public:
    // Members are set in the order of their declaration, and bars is read through fund, so fund
    // has to stay declared before it. The history refers to the scope and the day, which must
    // outlive it.
    CFundHistory(const ReportScope& scope, const CInstrumentDay& day) : day(day), fund(day.Of()), bars(scope.BarsOf(fund)), m_scope(scope)
    {
        // Each day's rise is measured from its own reference and compounded: rises of 1 and 2 per
        // cent give 1.01 and 1.0302. A payout that lowers the reference thus does not count as a
        // loss.
        double wealth = 1;
        for (const DayBar& bar : bars)
            m_wealth.push_back(wealth *= 1 + RiseOn(bar));
    }

    bool IsMoney() const { return fund.kind == InstrumentKind::MoneyFund; }

    // A money fund's unit is always worth one yuan; its bars hold its yearly yield in per cent.
    double ValueOn(const DayBar& bar) const { return IsMoney() ? 1 : static_cast<double>(bar.close) / fund.divisor; }
    double RiseOn(const DayBar& bar) const
    {
        // A money fund's yearly yield is spread over the trading days: a close of 200 with a
        // divisor of 100 is 2 per cent, or 0.00008 a day. Other funds compare the close with the
        // reference, where the divisor cancels out.
        return IsMoney() ? bar.close / 100.0 / fund.divisor / TradingDaysInYear : static_cast<double>(bar.close) / bar.reference - 1;
    }

    // The pointer leads into bars, and PlaceOf depends on that to work out an index.
    const DayBar* BarAt(int date) const // the last one until then; null before the listing
    {
        const auto until = m_scope.Until(bars, date);
        return until.empty() ? nullptr : &until.back();
    }

    // In per cent, with what it paid out; none for a fund that is younger.
    double ReturnBetween(int from, int to) const { return BarAt(from) ? Percent(WealthAt(to), WealthAt(from)) - 100 : NoFigure; }

    // Holds each day's wealth against the highest one so far, beginning at the bar for the first
    // date, so an earlier peak does not count. Wealth of 1.00, 1.10, 0.99 and 1.05 gives a fall of
    // 10 per cent, from 1.10 to 0.99.
    double DeepestFallBetween(int from, int to) const
    {
        if (!BarAt(from))
            return NoFigure;
        double peak = 0, fall = 0;
        for (size_t i = PlaceOf(from), last = PlaceOf(to); i <= last; ++i) {
            peak = std::max(peak, m_wealth[i]);
            fall = std::max(fall, 100 - Percent(m_wealth[i], peak));
        }
        return fall;
    }

    int Today() const { return m_scope.today.Date(); }
    // Each subject and period has a generator of its own that starts afresh with every call. A
    // figure can so be asked for in several places and stay the same, and a further draw for one
    // does not shift the others.
    CChance Chance(std::string_view what, int period = 0) const { return CChance(CChance::Mix(CChance::Mix(fund.seed, what), period)); }

    const CInstrumentDay& day;
    const Instrument& fund;
    const std::vector<DayBar> bars;

private:
    // Needs a date that has a bar. The callers test the earlier date of their span, which covers
    // the later one too.
    size_t PlaceOf(int date) const { return static_cast<size_t>(BarAt(date) - bars.data()); }
    double WealthAt(int date) const { return m_wealth[PlaceOf(date)]; }

    const ReportScope& m_scope;
    std::vector<double> m_wealth; // of one yuan put in at the listing, for each bar
};

// Dates are numbers such as 20250630, so taking off 3 * 10000 leads to 20220630.
constexpr int OneYear = 10000; // between two dates

// The newest value is that of the last bar, so a history needs at least one.
constexpr FigureColumn<CFundHistory> latestFigures[] = {
    { "最新单位净值(元)", 4, [](const CFundHistory& of) { return of.ValueOn(of.bars.back()); } },
    { "近一年收益率(%)", 2, [](const CFundHistory& of) { return of.ReturnBetween(of.Today() - OneYear, of.Today()); } },
    { "近三年收益率(%)", 2, [](const CFundHistory& of) { return of.ReturnBetween(of.Today() - 3 * OneYear, of.Today()); } },
    { "近一年最大回撤(%)", 2, [](const CFundHistory& of) { return of.DeepestFallBetween(of.Today() - OneYear, of.Today()); } },
    { "管理费率(%)", 2, [](const CFundHistory& of) { return of.IsMoney() ? 0.33 : 0.5 + 0.25 * of.Chance("fee").Below(5); } },
};

// ---- By day

struct FundDay
{
    const CFundHistory& history;
    const DayBar& bar;
};

constexpr FigureColumn<FundDay> dayFigures[] = {
    { "单位净值(元)", 4, [](const FundDay& of) { return of.history.ValueOn(of.bar); } },
    { "日增长率(%)", 2, [](const FundDay& of) { return 100 * of.history.RiseOn(of.bar); } },
};

// ---- By quarter

struct FundQuarter
{
    // The quarter only refers to its history and must not outlive it.
    const CFundHistory& history;
    Report report;

    int End() const { return report.EndDate(); }
    int EndOfLastYear() const { return Report { report.year - 1, 4 }.EndDate(); }
    // The first quarter goes back to the fourth of the year before, as its own year has none
    // earlier.
    int EndOfLastQuarter() const { return report.quarter == 1 ? EndOfLastYear() : Report { report.year, report.quarter - 1 }.EndDate(); }
    // Needs a bar by the end of the quarter. AddFundReports leaves out quarters without one, and
    // ProfitOfYear tests for itself, because ProfitRows also asks about the year before.
    const DayBar& Bar() const { return *history.BarAt(End()); }
    double Units() const { return Bar().totalShares * Wan; }
    double Assets() const { return Units() * history.ValueOn(Bar()); }
    // The end of the quarter is part of the seed, so the quarter table and HoldingRows see the
    // same position.
    double PartInShares() const { return history.IsMoney() ? NoFigure : history.Chance("position", End()).Between(62, 95); }

    double ProfitOfYear() const
    {
        if (!history.BarAt(End()))
            return NoFigure;
        const double rise = history.ReturnBetween(EndOfLastYear(), End());
        // Works back from the assets at the end, as if the units had stayed the same since the
        // year began: 110 after a rise of 10 per cent gives 110 * 10 / 110 = 10. Without a bar at
        // the end of last year the rise is NoFigure, which carries through to an empty cell.
        return Assets() * rise / (100 + rise);
    }
};

constexpr FigureColumn<FundQuarter> quarterFigures[] = {
    { "期末单位净值(元)", 4, [](const FundQuarter& of) { return of.history.ValueOn(of.Bar()); } },
    { "基金份额(亿份)", 2, [](const FundQuarter& of) { return of.Units() / Yi; } },
    { "基金规模(亿元)", 2, [](const FundQuarter& of) { return of.Assets() / Yi; } },
    { "季度收益率(%)", 2, [](const FundQuarter& of) { return of.history.ReturnBetween(of.EndOfLastQuarter(), of.End()); } },
    { "年初至今收益率(%)", 2, [](const FundQuarter& of) { return of.history.ReturnBetween(of.EndOfLastYear(), of.End()); } },
    { "股票仓位(%)", 2, [](const FundQuarter& of) { return of.PartInShares(); } },
    { "持有人户数", 0, [](const FundQuarter& of) { return of.Units() / of.history.Chance("holders", of.End()).Between(25000, 32000); } },
};

constexpr FigureColumn<FundQuarter> profitFigures[] = { { "基金利润(万元)", 2,
    [](const FundQuarter& of) { return of.ProfitOfYear() / Wan; } } };

struct Holding
{
    double weight; // per cent of the fund
};
constexpr FigureColumn<Holding> holdingFigures[] = { { "重仓股占净值比(%)", 2, [](const Holding& of) { return of.weight; } } };

struct FundTables
{
    // These ten numbers belong to the ten cells of MasterRow, in the same order. They have gaps,
    // but the figures count on from the last, ManagerField, and so begin at 25.
    CFigureTable<CFundHistory> master { FundTable, { 1, 2, 3, NameField, 5, KeyField, 11, 12, FoundedField, ManagerField }, latestFigures };
    CFigureTable<FundQuarter> quarters { QuarterTable, { 1, 2 }, quarterFigures };
    CFigureTable<FundQuarter> profits { ProfitTable, { 1, 2, 3 }, profitFigures };
    CFigureTable<Holding> holdings { HoldingTable, { 1, 2, 3, NameField }, holdingFigures };
    CFigureTable<FundDay> days { DayTable, { 1, 2 }, dayFigures };
};

// A query that makes no choice among a period's rows gets them all, and a window keeps the last. So the usual choice comes
// last: the consolidated statement of the period, the largest holding.
std::string ProfitRows(const FundQuarter& quarter, const FundTables& tables)
{
    struct Kind
    {
        std::string_view code;
        int yearsBack;
    };
    // A fund has no subsidiaries: the parent's statement is the consolidated one.
    constexpr Kind kinds[] = { { "4", 1 }, { "3", 0 }, { "2", 1 }, { "1", 0 } };
    std::string rows;
    for (const auto& [code, yearsBack] : kinds) {
        // The figure may be of the year before, but the row is filed under the current period: for
        // the last quarter of 2025, kinds 2 and 4 tell the profit of 2024 under the end date of
        // 2025.
        const FundQuarter told { quarter.history, { quarter.report.year - yearsBack, quarter.report.quarter } };
        rows += tables.profits.Row({ quarter.history.fund.code, std::to_string(quarter.End()), code }, told);
    }
    return rows;
}

// Of the newest report: what the other pages about the fund tell, too.
std::string LatestHoldingRows(const FundQuarter& quarter, const CTradingDay& today, const FundTables& tables)
{
    const CFundHistory& history = quarter.history;
    if (history.IsMoney())
        return {};
    const FundHoldRecord record = FundHoldingsOf(today, history.day);
    // Shares are counted in units of ten thousand and prices in parts of a yuan, so 1000 shares
    // units at a reference of 1050 and a divisor of 1000 make 10,500,000 yuan.
    const double size = history.day.Bar().totalShares * Wan * history.day.Bar().reference / history.fund.divisor;
    std::string rows;
    for (int rank = record.count; rank >= 1; --rank) {
        const FundHolding& holding = record.holdings[rank - 1];
        // The test for a leading 6 doubles as the market number: true is 1 for Shanghai, false 0
        // for Shenzhen. The result is used at once, so each code must be one that the market
        // knows.
        const std::string_view code = text::Field(holding.code);
        rows += tables.holdings.Row({ history.fund.code, std::to_string(quarter.End()), std::to_string(rank),
                                        today.Market().Find(code.starts_with('6'), code)->name },
            { Percent(holding.value, size) });
    }
    return rows;
}

std::string HoldingRows(const FundQuarter& quarter, std::span<const Instrument* const> oldShares, const FundTables& tables)
{
    // With fewer than ten shares the step between picks below would be 0, and one share would fill
    // every rank.
    if (quarter.history.IsMoney() || oldShares.size() < LargestHoldings)
        return {};
    const int shares = static_cast<int>(oldShares.size());
    // The first pick is drawn by year and the weights by quarter, so a fund keeps its ten shares
    // through the year while their weights move.
    const int first = quarter.history.Chance("holdings", quarter.report.year).Below(shares);
    CChance chance = quarter.history.Chance("weights", quarter.End());
    // Weights start at a fortieth of the position, 2 for 80 per cent, and grow with each rank up
    // to the largest, so they need no sorting. Even with the greatest steps the ten add up to a
    // quarter of the position plus 55 * 0.8: for a position of 62 that is 59.5, still within it.
    double weight = 0.025 * quarter.PartInShares();
    std::string rows;
    for (int rank = LargestHoldings; rank >= 1; --rank) {
        // Picks lie a tenth of the list apart and wrap round its end, so no share comes twice: of
        // 4000 shares with a first of 123, rank 10 takes 123 and rank 9 takes 3723.
        const Instrument& share = *oldShares[static_cast<size_t>((first + rank * (shares / LargestHoldings)) % shares)];
        weight += chance.Between(0.05, 0.8);
        rows +=
            tables.holdings.Row({ quarter.history.fund.code, std::to_string(quarter.End()), std::to_string(rank), share.name }, { weight });
    }
    return rows;
}

std::string MasterRow(const CFundHistory& history, const FundTables& tables)
{
    const Instrument& fund = history.fund;
    const Classes classes = ClassesOf(fund);
    const int founded = fund.IsOpenFund() ? FundInfoOf(history.day).inceptionDate : fund.listingDate;
    // Nothing checks the cells against the leading fields of the master table, so both have to be
    // changed together. The sixth is the key of market and code, such as 1#500001.
    return tables.master.Row(
        { fund.code, fund.code, fund.name, classes.type.name, classes.category.code, text::Format("%d#%s", fund.market, fund.code.c_str()),
            classes.type.code, classes.style.code, std::to_string(founded), FundManagerOf(history.day) },
        history);
}

} // namespace

void AddFundReports(const ReportScope& scope, std::span<const Company> companies, ReportFiles& files, std::string& codeLists)
{
    for (const FundClass& fundClass : fundClasses)
        codeLists += RowText({ fundClass.list, fundClass.code, fundClass.name, fundClass.parent });

    std::vector<const CInstrumentDay*> funds;
    std::vector<const Instrument*> oldShares;
    for (const auto& day : scope.today.All()) {
        if (day->Of().IsListedFund() || day->Of().IsOpenFund())
            funds.push_back(day.get());
    }
    // All five files list the funds by code, not in the market order of the trading day. The
    // return type is spelled out so that comparing does not copy the strings.
    std::ranges::sort(funds, {}, [](const CInstrumentDay* fund) -> const std::string& { return fund->Of().code; });
    for (const Company& company : companies) {
        if (company.share->listedDay < 0)
            oldShares.push_back(company.share);
    }

    const FundTables tables;
    // Copying the empty master gives each table one slot for each fund. A task writes only to the
    // slots of its own fund, so no lock is needed and the order of the funds is kept.
    std::vector<std::string> master(funds.size()), quarters(master), profits(master), holdings(master), days(master);
    InParallel(static_cast<int>(funds.size()), [&](size_t i) {
        const CFundHistory history(scope, *funds[i]);
        const std::string& code = history.fund.code;
        master[i] = MasterRow(history, tables);
        for (const Report& report : scope.reports) {
            const FundQuarter quarter { history, report };
            // Before its listing a fund has no bar, and the rows below would follow a null pointer
            // in Bar.
            if (!history.BarAt(quarter.End()))
                continue;
            quarters[i] += tables.quarters.Row({ code, std::to_string(quarter.End()) }, quarter);
            profits[i] += ProfitRows(quarter, tables);
            holdings[i] += quarter.End() == scope.reports.back().EndDate() ? LatestHoldingRows(quarter, scope.today, tables)
                                                                           : HoldingRows(quarter, oldShares, tables);
        }
        for (const DayBar& bar : history.bars) {
            // The history goes further back than this table, because returns and falls need the
            // older bars.
            if (bar.day >= scope.firstDay)
                days[i] += tables.days.Row({ code, scope.DateText(bar.day) }, { history, bar });
        }
    });
    files.insert(files.end(),
        { tables.master.File(master), tables.quarters.File(quarters), tables.profits.File(profits), tables.holdings.File(holdings),
            tables.days.File(days) });
}

void AddFundIndicators(ReportFiles& files)
{
    const FundTables tables;
    // The values are written into the list as numbers, so their order is part of the file's
    // format.
    enum ParameterKind {
        NoParameter,
        ByPeriod,
        ByDate,
    };
    const auto asked = [](ParameterKind kind, const char* choice = "") {
        return CIndicatorFile::Attributes { { "period", kind == NoParameter ? "" : "T002" }, { "parameter", std::to_string(kind) },
            { "choice", choice }, { "condition", "" } };
    };
    constexpr const char *statementKinds = "T003=0", *ranks = "T003=1";
    // Leading cells are not among the places of a CFigureTable, which knows only its figures, so
    // these are given by hand.
    const IndicatorPlace facts[] = {
        { "投资类型", FundTable, NameField, ValueType::Text },
        { "成立日期", FundTable, FoundedField, ValueType::Date },
        { "基金管理人", FundTable, ManagerField, ValueType::Text },
    };
    // The name is such a leading cell as well; the weight is the table's only figure.
    const IndicatorPlace holdings[] = { { "重仓股名称", HoldingTable, NameField, ValueType::Text }, tables.holdings.Places().front() };

    CIndicatorFile file;
    file.AddGroup("最新业绩与费率", tables.master.Places(), asked(NoParameter));
    file.AddGroup("定期报告", tables.quarters.Places(), asked(ByPeriod));
    file.AddGroup("利润表", tables.profits.Places(), asked(ByPeriod, statementKinds));
    file.AddGroup("重仓持股", holdings, asked(ByPeriod, ranks));
    file.AddGroup("每日净值", tables.days.Places(), asked(ByDate));
    file.AddGroup("基本资料", facts, asked(NoParameter));
    files.push_back(file.File("figs/adv/JJSysIndex_0.xml"));
}
