/*
 * Writes the pages of text that describe an instrument: figures, holders, peers, contract terms
 * and past prices, laid out as padded tables. CompanyTexts wraps the day and the instrument in a
 * Subject, SectionsOf picks the pages by source and kind, and each page is put together from Head,
 * Line and Format. Share counts and Large work in units of 10,000, while prices stay whole steps
 * until Subject turns them into money. Invented names and stakes are drawn from the instrument's
 * seed and not from the date.
 */
#include "quotehost/CompanyTexts.h"

#include "platform/base/Text.h"
#include "quotehost/Blocks.h"
#include "quotehost/Finance.h"
#include "quotehost/Fundamentals.h"
#include "quotehost/Industries.h"
#include "quotehost/Names.h"
#include "quotehost/Texts.h"

#include <ranges>

namespace
{

using enum InstrumentKind;
using text::Format;

constexpr double thousandsPerUnit = 10; // the finance table counts thousands, the texts 10,000
constexpr double hundredMillion = 1e8, tenThousands = 1e4;

std::string Head(const std::string& title)
{
    // The rule is built from a string and not from a repeated char, because its sign takes several
    // bytes in UTF-8.
    constexpr int ruleLength = 40;
    std::string rule;
    for (int i = 0; i < ruleLength; ++i)
        rule += "─";
    return "\r\n【" + title + "】\r\n" + rule + "\r\n";
}

// "491.40亿", "8756.00万"
std::string Large(double inTenThousands)
{
    // The limit is 10,000 units of 10,000, which is one 亿: 8756 gives "8756.00万", and 4914000 is
    // divided once more and gives "491.40亿".
    return inTenThousands < tenThousands ? Format("%.2f万", inTenThousands) : Format("%.2f亿", inTenThousands / tenThousands);
}

std::string Line(const char* label, const std::string& value) { return Format("  %-16s%s\r\n", label, value.c_str()); }

// All that a text may say of one instrument. Nothing of its running day, which for gold began on the evening before.
struct Subject
{
    // The last bar of the history is left out of past, as it is the running day's. An empty
    // history needs its own case, since its size less one would wrap to a huge count. The span
    // holds no bars itself but points to those of history.
    Subject(const CTradingDay& today, const CInstrumentDay& instrument)
        : day(today), market(today.Market()), one(instrument), it(instrument.Of()), history(market.HistoryOf(it, one.Bar().day)),
          past(history.bars.data(), history.bars.empty() ? 0 : history.bars.size() - 1)
    {}

    // Steps become money here: 1234 steps with a divisor of 100 are 12.34.
    double Value(int steps) const { return static_cast<double>(steps) / it.divisor; }
    std::string Price(int steps) const { return Format("%.*f", it.decimals, Value(steps)); }
    std::string DateOf(const DayBar& bar) const { return Dated(market.Calendar().DateOf(bar.day)); }
    // The reference of the running bar is the close of the day before, so valuations don't move
    // with today's trade.
    double Close() const { return Value(one.Bar().reference); }
    const DayBar& BarAt(int date) const // the first one for dates before it
    {
        // The search finds the first bar after the date, and the one before that is the last on or
        // before it. With bars on days 3, 4 and 7, a date on day 5 finds 7 and returns 4. The bars
        // must be sorted by day. Without history the running bar stands in.
        const auto after = std::ranges::upper_bound(history.bars, market.Calendar().DayOf(date), {}, &DayBar::day);
        return history.bars.empty() ? one.Bar() : after == history.bars.begin() ? *after : *std::prev(after);
    }

    // Members are set up in the order in which they stand here. The history needs the market, the
    // instrument and its day, and past needs the history, so they can't be moved freely.
    const CTradingDay& day;
    const CMarket& market;
    const CInstrumentDay& one;
    const Instrument& it;
    const History history;
    const std::span<const DayBar> past;
};

std::string Identity(const Subject& of)
{
    return Line("证券简称", of.it.name) + Line("证券代码", of.it.code)
        + Line("上市日期", of.it.listingDate ? Dated(of.it.listingDate) : "--");
}

const char* CurrencyOf(const Instrument& it)
{
    // Among B shares those of market 1 are quoted in dollars and the others in Hong Kong dollars.
    const bool isDollar = it.kind == ForeignShare && it.market == 1;
    return isDollar ? "美元" : it.kind == ForeignShare || it.IsHongKong() ? "港元" : "元";
}

std::string Valuation(const Subject& of, double yearsEarnings, double bookValue)
{
    // Both arguments are per share and in the money of the quote, as the close is divided by them.
    // A loss or a negative book value gives "--" instead of a ratio without meaning. Shares count
    // in 10,000, so the product fits Large: a close of 10 and 50,000 such units make 500,000,
    // printed as 50.00亿.
    return Head("估值") + Line("昨日收盘", of.Price(of.one.Bar().reference) + CurrencyOf(of.it))
        + Line("市盈率", yearsEarnings > 0 ? Format("%.2f", of.Close() / yearsEarnings) : "--")
        + Line("市净率", bookValue > 0 ? Format("%.2f", of.Close() / bookValue) : "--")
        + Line("总市值", Large(of.Close() * of.one.Bar().totalShares) + CurrencyOf(of.it));
}

// ---- Companies of Shenzhen and Shanghai

using Figures = const float*;
// A row pairs its label with the function that reckons its cell, so one table can mix sums,
// amounts per share and percentages.
struct FigureRow
{
    const char* name;
    double (*value)(Figures of);
};
template <FigurePlace Place>
double Money(Figures of) // 亿元
{
    // From thousands to 10,000 and on to 亿: 1,234,000 becomes 123,400 and then 12.34.
    return of[Place] / thousandsPerUnit / tenThousands;
}
template <FigurePlace Place>
double PerShare(Figures of)
{
    // Money and shares are both brought to units of 10,000, which cancel out. A profit of 500,000
    // thousand over 100,000 units of shares is 50,000 / 100,000 = 0.50 a share. The lower bound of
    // 1 prevents a division by zero.
    return of[Place] / thousandsPerUnit / std::max(of[TotalShares], 1.0f);
}
template <FigurePlace Part, FigurePlace Whole>
double Percent(Figures of)
{
    // A whole of zero or less gives 0, so a company with negative net assets shows no misleading
    // return.
    return of[Whole] > 0 ? 100.0 * of[Part] / of[Whole] : 0;
}

// Companies report in yuan. The finance table has a B share's figures in the money of its quotes, as the terminal compares the two.
CompanyFigures InYuan(const Instrument& it, CompanyFigures report)
{
    for (float& figure : report.figures)
        figure *= YuanPerUnit(it);
    // The loop has multiplied the number of shares as well. It is a count and not money, so it is
    // divided back.
    report.figures[TotalShares] /= YuanPerUnit(it);
    return report;
}

// The last four reports side by side, the newest first. That one counts today's shares, as beside the quotes; the others those of
// their time.
std::string Reports(const Subject& of, const char* title, std::initializer_list<FigureRow> rows)
{
    constexpr int shown = 4;
    std::vector<CompanyFigures> reports;
    std::string table = Head(title) + Format("  %-18s", "报告期");
    // The loop has no step of its own: the body moves on to the report before and ends once four
    // are gathered.
    for (Report report = LastReport(of.day.Date()); std::ssize(reports) < shown;) {
        // The list is still empty only for the newest report, which therefore takes the running
        // bar. Each older one takes the bar that stood at its end date.
        reports.push_back(InYuan(of.it, FinanceOf(of.it, reports.empty() ? of.one.Bar() : of.BarAt(report.EndDate()), report)));
        table += Format("%15s", Dated(report.EndDate()).c_str());
        // The report before a first quarter is the fourth of the previous year.
        report = report.quarter > 1 ? Report { report.year, report.quarter - 1 } : Report { report.year - 1, 4 };
    }
    for (const FigureRow& row : rows) {
        // Each row opens with the line break that ends the one before it, the heading included.
        // The last row gets its own at the return.
        table += Format("\r\n  %-18s", row.name);
        for (const CompanyFigures& report : reports)
            table += Format("%15.2f", row.value(report.figures));
    }
    return table + "\r\n";
}

std::string Stories(const Subject& of)
{
    std::string stories;
    for (const NewsItem& news : NewsOfShare(of.day, of.it))
        stories += "  " + Dated(news.date) + "  " + news.title + "\r\n";
    return Head("最新消息") + (stories.empty() ? "  近期没有消息。\r\n" : stories);
}

std::string Highlights(const Subject& of)
{
    // This report is not put through InYuan as the table's are. Valuation divides a quoted price
    // by its figures, so both must be in the same money.
    const CompanyFigures finance = FinanceOf(of.market, of.it, of.one.Bar());
    // Earnings so far are stretched to a whole year: 0.30 after nine months counts as 0.30 * 12 /
    // 9 = 0.40.
    const double yearsEarnings = PerShare<NetProfit>(finance.figures) * 12 / finance.reportMonths;
    return Reports(of, "主要指标",
               { { "每股收益(元)", PerShare<NetProfit> }, { "每股净资产(元)", PerShare<NetAssets> },
                   { "每股公积金(元)", PerShare<CapitalReserve> }, { "每股未分配(元)", PerShare<RetainedProfit> },
                   { "净资产收益率(%)", Percent<NetProfit, NetAssets> }, { "营业收入(亿元)", Money<Revenue> },
                   { "净利润(亿元)", Money<NetProfit> } })
        + Valuation(of, yearsEarnings, finance.figures[NetAssetsPerShare]) + Line("总股本", Large(finance.figures[TotalShares]) + "股")
        + Line("流通股", Large(finance.floatShares) + "股") + Stories(of);
}

std::string Managers(const Instrument& it)
{
    // The names are drawn one after another from one seed, so a change in the order of the offices
    // gives them to other people.
    CNameMaker names(it.seed);
    std::string lines = Head("管理层");
    for (const char* office : { "董事长", "总经理", "财务总监", "董事会秘书" })
        lines += Line(office, names.Person());
    return lines;
}

std::string Portrait(const Subject& of)
{
    const Instrument& it = of.it;
    std::string concepts;
    for (int i = 0; i < std::ssize(ConceptPlans()); ++i)
        if (IsInConcept(it, i))
            concepts += ConceptPlans()[static_cast<size_t>(i)].name + std::string(" ");
    return Head("基本情况") + Line("公司名称", it.name + "股份有限公司") + Identity(of)
        + Line("所属行业", Industries()[static_cast<size_t>(std::max(it.industry, 0))].name)
        + Line("所属地区", Regions()[static_cast<size_t>(std::max(it.region, 0))]) + Line("所属概念", concepts.empty() ? "--" : concepts)
        + Managers(it);
}

std::string Accounts(const Subject& of)
{
    return Reports(of, "资产负债 (亿元)",
               { { "总资产", Money<TotalAssets> }, { "流动资产", Money<CurrentAssets> }, { "固定资产", Money<FixedAssets> },
                   { "流动负债", Money<CurrentLiabilities> }, { "长期负债", Money<LongLiabilities> },
                   { "资本公积金", Money<CapitalReserve> }, { "净资产", Money<NetAssets> } })
        + Reports(of, "利润与现金流量 (亿元)",
            { { "营业收入", Money<Revenue> }, { "营业成本", Money<Costs> }, { "营业利润", Money<OperatingProfit> },
                { "投资收益", Money<InvestmentIncome> }, { "利润总额", Money<ProfitBeforeTax> }, { "净利润", Money<NetProfit> },
                { "经营现金流量", Money<CashFlow> } })
        + Reports(of, "比率 (%)",
            { { "净利润率", Percent<NetProfit, Revenue> }, { "营业利润率", Percent<OperatingProfit, Revenue> },
                { "股东权益比", Percent<NetAssets, TotalAssets> } });
}

std::string CapitalChanges(const Subject& of, bool areDividends)
{
    // One list of records serves two tables. With areDividends set only the ex-rights records are
    // shown, otherwise only the others, and both tables are filled from the back of the list.
    const std::vector<GbbqRecord> records = CapitalRecords(of.market, of.it, of.history);
    std::string lines;
    for (const GbbqRecord& record : records | std::views::reverse) {
        const std::string date = Dated(record.date);
        if (record.category == GbbqExRights && areDividends)
            lines += Format("  %-12s%12.2f%12.2f%12.2f%12.2f\r\n", date.c_str(), record.dividend, record.bonusShares, record.rightsShares,
                record.rightsPrice);
        else if (record.category != GbbqExRights && !areDividends)
            lines += Format("  %-12s%-12s%14s%14s%14s\r\n", date.c_str(), record.category == GbbqRightsListed ? "送配股上市" : "限售股上市",
                Large(record.floatBefore).c_str(), Large(record.floatAfter).c_str(), Large(record.totalAfter).c_str());
    }
    if (lines.empty())
        lines = "  没有记录。\r\n";
    if (areDividends)
        return Head("分红送配 (每10股)") + Format("  %-12s%12s%12s%12s%12s\r\n", "除权日", "分红(元)", "送转股", "配股", "配股价") + lines;
    return Head("股本变动 (股)") + Format("  %-12s%-12s%14s%14s%14s\r\n", "日期", "类别", "变动前流通", "变动后流通", "变动后总股本")
        + lines;
}

std::string Capital(const Subject& of)
{
    const DayBar& bar = of.one.Bar();
    // A part is shown with its percentage of all shares: 30,000 of 50,000 gives 60.00%. The lower
    // bound keeps an instrument without shares from dividing by zero.
    const auto part = [&bar](double shares) {
        return Format("%14s股 %7.2f%%", Large(shares).c_str(), 100 * shares / std::max(bar.totalShares, 1.0f));
    };
    return Head("股本结构") + Line("总股本", part(bar.totalShares)) + Line("流通股", part(bar.floatShares))
        + Line("其他股份", part(bar.totalShares - bar.floatShares)) + CapitalChanges(of, false);
}

std::string Holders(const Subject& of)
{
    constexpr int shown = 10;
    // Names and stakes come from two separate streams, so drawing a name more or less leaves the
    // stakes as they were.
    CNameMaker names(CChance::Mix(of.it.seed, "holders"));
    CChance chance(CChance::Mix(of.it.seed, "stakes"));
    std::string lines = Head("前十大流通股东") + Format("      %-24s%16s%12s\r\n", "股东名称", "持股(股)", "占流通股");
    // Each stake is 50 to 75 % of the one before, so the list is sorted as it is made. Even at the
    // upper ends the sum stays below 0.24 / (1 - 0.75) = 96 % of the floating shares. Higher
    // bounds could take it past the whole.
    double stake = chance.Between(0.08, 0.24);
    for (int i = 0; i < shown; ++i, stake *= chance.Between(0.5, 0.75)) {
        // Places 1, 4, 7 and 10 go to investment groups, 2, 5 and 8 to funds, and 3, 6 and 9 to
        // persons.
        const std::string name = i % 3 == 2 ? names.Person() : names.Place() + (i % 3 == 0 ? "投资集团" : "成长混合基金");
        lines += Format("  %2d  %-24s%16s%11.2f%%\r\n", i + 1, name.c_str(), Large(of.one.Bar().floatShares * stake).c_str(), stake * 100);
    }
    return lines;
}

// The largest by market value, and the instrument itself wherever it stands.
std::string Largest(const Subject& of, const std::string& title, std::vector<const CInstrumentDay*> shares)
{
    constexpr int shown = 20;
    const auto priceOf = [](const CInstrumentDay* share) { return static_cast<double>(share->Bar().reference) / share->Of().divisor; };
    // The value is in 亿 yuan whatever the quote is in, so that B shares rank fairly beside the
    // others. The close in the table stays in the money of the quote.
    const auto valueOf = [&](const CInstrumentDay* share) {
        return priceOf(share) * YuanPerUnit(share->Of()) * share->Bar().totalShares / tenThousands;
    };
    // The list came by value, so sorting it doesn't touch the caller's. Equal values keep their
    // order, which makes the ranking repeatable.
    std::ranges::stable_sort(shares, std::greater(), valueOf);

    std::string lines = Head(title + Format(" (共%zu只)", shares.size()))
        + Format("  %4s  %-8s%-12s%12s%16s\r\n", "排名", "代码", "简称", "昨日收盘", "总市值(亿元)");
    // The loop runs through the whole list and counts each place, also those not shown. An
    // instrument at place 57 thus appears after the first twenty with its true rank.
    for (int place = 0; const CInstrumentDay* share : shares)
        if (++place <= shown || share == &of.one)
            lines += Format("%s%4d  %-8s%-12s%12.2f%16.2f\r\n", share == &of.one ? "★" : "  ", place, share->Of().code.c_str(),
                share->Of().name.c_str(), priceOf(share), valueOf(share));
    return lines;
}

std::string Peers(const Subject& of)
{
    std::vector<const CInstrumentDay*> peers;
    // The instrument itself passes this test too, which is how it comes to be marked in the list.
    for (const auto& other : of.day.All())
        if (other->Of().kind == of.it.kind && other->Of().industry == of.it.industry)
            peers.push_back(other.get());
    const std::string industry = Industries()[static_cast<size_t>(std::max(of.it.industry, 0))].name;
    // A name that already ends in 行业 doesn't get the word twice.
    return Largest(of, industry + (industry.ends_with("行业") ? "市值排名" : "行业市值排名"), peers);
}

// ---- Other instruments

std::string HongKongAccounts(const Subject& of)
{
    // Profit and net assets are reckoned from the figures per share and the share count, so the
    // lines agree with each other.
    const HongKongFigures figures = HongKongFiguresOf(of.day, of.one);
    const auto money = [](double value) { return Large(value) + "港元"; };
    const double yearsEarnings = figures.earnings * 2; // the report is of half a year
    return Head("主要指标") + Line("报告期", Dated(figures.reportDate)) + Line("每股盈利", Format("%.3f港元", figures.earnings))
        + Line("每股净资产", Format("%.3f港元", figures.netAssets)) + Line("营业额", money(figures.Revenue()))
        + Line("净利润", money(figures.shares * figures.earnings)) + Line("总资产", money(figures.TotalAssets()))
        + Line("净资产", money(figures.shares * figures.netAssets)) + Valuation(of, yearsEarnings, figures.netAssets);
}

std::string FundPortrait(const Subject& of)
{
    if (!of.it.IsOpenFund())
        return Head("基金概况") + Identity(of) + Line("基金份额", Large(of.one.Bar().totalShares) + "份");
    // Unlike the bars, this record counts single units and yuan, hence the divisions by 10,000
    // before Large.
    const FundInfoRecord info = FundInfoOf(of.one);
    return Head("基金概况") + Line("基金简称", of.it.name) + Line("基金代码", of.it.code) + Line("成立日期", Dated(info.inceptionDate))
        + Line("基金经理", std::string(text::Field(info.manager))) + Line("基金份额", Large(info.latestUnits / tenThousands) + "份")
        + Line("资产净值", Large(info.size / tenThousands) + "元");
}

std::string Holdings(const Subject& of)
{
    const FundHoldRecord record = FundHoldingsOf(of.day, of.one);
    std::string lines = Head("重仓股") + Format("  %-8s%-12s%16s%16s\r\n", "代码", "简称", "持股(股)", "市值(元)");
    for (int i = 0; i < record.count; ++i) {
        const std::string code(text::Field(record.holdings[i].code));
        // The test becomes the market number: 600000 is looked up in market 1 and 000001 in market
        // 0. A share that isn't found keeps its line with "--" for a name.
        const Instrument* share = of.market.Find(code.starts_with('6'), code);
        lines += Format("  %-8s%-12s%16s%16s\r\n", code.c_str(), share ? share->name.c_str() : "--",
            Large(record.holdings[i].shares / tenThousands).c_str(), Large(record.holdings[i].value / tenThousands).c_str());
    }
    return lines;
}

std::string Contract(const Subject& of)
{
    const Instrument& it = of.it;
    return Head("合约规格") + Line("合约名称", it.name) + Line("合约代码", it.code)
        + Line("合约乘数", std::to_string(std::max(it.multiplier, 1))) + Line("最小变动价位", of.Price(it.tick))
        + Line("涨跌停板", it.limit ? Format("%d%%", it.limit) : "--")
        + Line("每手价值", Format("%.0f元", of.one.Bar().reference * it.StepMoney()))
        + Line("昨日持仓", Format("%d手", of.one.Bar().interestBefore));
}

std::string Overview(const Subject& of)
{
    std::string lines = Head("品种概况") + Identity(of);
    // The underlying is a place in the market's whole list, and a negative one means none. It must
    // be checked before it is used as an index.
    if (of.it.underlying >= 0 && (of.it.kind == Warrant || of.it.kind == HongKongWarrant || of.it.kind == Convertible)) {
        const Instrument& share = of.market.All()[static_cast<size_t>(of.it.underlying)];
        lines += Line("标的证券", share.name + " " + share.code);
    }
    return lines + Line("近一年最高", Format("%.*f", of.it.decimals, of.one.YearHigh()))
        + Line("近一年最低", Format("%.*f", of.it.decimals, of.one.YearLow()));
}

std::vector<TextSection> IndexTexts(const Subject& of)
{
    std::vector<const CInstrumentDay*> members;
    for (const int number : of.market.MembersOf(of.it))
        if (const CInstrumentDay* member = of.day.Find(number))
            members.push_back(member);
    if (members.empty())
        return { { "指数概况", Overview(of) } };
    return { { "指数概况", Overview(of) }, { "成分证券", Largest(of, "市值最大的成分证券", members) } };
}

// ---- Trading

double RiseOf(std::span<const DayBar> bars)
{
    // Each day's close is set against its own reference and the ratios are multiplied. Days of 10
    // to 11 and 11 to 9.9 give 1.1 * 0.9, a fall of 1 %. An ex-rights day with a lowered reference
    // therefore shows no false drop. A bar without a reference counts as unchanged.
    double level = 1;
    for (const DayBar& bar : bars)
        level *= bar.reference > 0 ? static_cast<double>(bar.close) / bar.reference : 1;
    return (level - 1) * 100;
}

std::string Stages(const Subject& of)
{
    std::string lines = Head("阶段表现 (涨跌幅已复权)") + Format("  %-12s%12s%12s%12s\r\n", "区间", "涨跌幅", "最高", "最低");
    for (const size_t days : { 5, 10, 20, 60, 120, 250 }) {
        // The spans grow, so the first one longer than the past ends the table. With 70 days the
        // last row is that of 60.
        if (days > of.past.size())
            break;
        const auto bars = of.past.last(days);
        // Only the rise is chained through the references. The high and the low are taken from the
        // bars as they stand.
        lines += Format("  %-12s%11.2f%%%12s%12s\r\n", Format("近%zu日", days).c_str(), RiseOf(bars),
            of.Price(std::ranges::max(bars, {}, &DayBar::high).high).c_str(),
            of.Price(std::ranges::min(bars, {}, &DayBar::low).low).c_str());
    }
    return lines;
}

std::string RecentDays(const Subject& of)
{
    constexpr size_t shown = 500;
    std::string lines = Head("近期行情") + Format("  %-12s%11s%11s%11s%11s%10s\r\n", "日期", "开盘", "最高", "最低", "收盘", "涨跌幅");
    // A span of a single bar lets RiseOf give the change of one day by the same rule as the
    // stages.
    for (const DayBar& bar : of.past | std::views::reverse | std::views::take(shown))
        lines += Format("  %-12s%11s%11s%11s%11s%9.2f%%\r\n", of.DateOf(bar).c_str(), of.Price(bar.open).c_str(),
            of.Price(bar.high).c_str(), of.Price(bar.low).c_str(), of.Price(bar.close).c_str(), RiseOf({ &bar, 1 }));
    return lines;
}

std::vector<TextSection> SectionsOf(const Subject& of, int source)
{
    // The trading pages are alike for all kinds, so the source is checked before the kind.
    if (source == TradingSource)
        return { { "阶段表现", Stages(of) }, { "近期行情", RecentDays(of) } };
    switch (of.it.kind) {
    case Share:
    case ForeignShare:
    case TransferShare:
        return { { "最新提示", Highlights(of) }, { "公司概况", Portrait(of) }, { "财务分析", Accounts(of) }, { "股本结构", Capital(of) },
            { "股东研究", Holders(of) }, { "分红扩股", CapitalChanges(of, true) }, { "行业分析", Peers(of) } };
    case HongKongShare:
        return { { "财务摘要", HongKongAccounts(of) },
            { "公司概况", Head("基本情况") + Identity(of) + Line("每手股数", std::to_string(of.it.lotSize)) + Managers(of.it) },
            { "股东研究", Holders(of) } };
    case OpenFund: return { { "基金概况", FundPortrait(of) }, { "基金持股", Holdings(of) }, { "阶段表现", Stages(of) } };
    case Fund: return { { "基金概况", FundPortrait(of) }, { "阶段表现", Stages(of) } };
    case MoneyFund: return { { "基金概况", FundPortrait(of) } };
    case Future: return { { "合约规格", Contract(of) }, { "阶段表现", Stages(of) }, { "近期行情", RecentDays(of) } };
    case Index: return IndexTexts(of);
    // A kind without a case of its own still gets one page, so the list is never empty.
    default: return { { "品种概况", Overview(of) } };
    }
}

} // namespace

std::vector<TextSection> CompanyTexts(const CTradingDay& day, const CInstrumentDay& instrument, int source)
{
    const Instrument& it = instrument.Of();
    // The Subject lives only until this statement ends. That is enough, as the sections own their
    // strings.
    std::vector<TextSection> sections = SectionsOf(Subject(day, instrument), source);
    for (TextSection& section : sections)
        section.text.insert(
            0, Format("%s  %s(%s)  更新日期: %s\r\n", section.title.c_str(), it.name.c_str(), it.code.c_str(), Dated(day.Date()).c_str()));
    return sections;
}
