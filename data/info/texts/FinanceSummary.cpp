/*
 * Turns one instrument's stored record into a page of plain text made of blanks and line ends.
 * BuildFinanceSummary decides whether there is anything to show and which layout fits, then joins
 * blocks that the helpers return as finished strings. The figures pass through Company, which
 * gives the table's columns their present meanings, and then through small formatters that each
 * make half a line; Row joins two halves. Capital changes and former names are read from
 * g_stockTable at the moment of the call, and nothing is kept between calls.
 */
#include "data/info/texts/FinanceSummary.h"

#include "data/bridge/NoteUrls.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>
#include <ranges>

namespace
{

// In characters of DrawTextRule, not bytes. Both tables and the footer use it, so their rules end
// at the same column.
constexpr int tableRule = 43;
constexpr int mostChanges = 200, mostNames = 100;

// The columns of the finance table under the meanings that they have today. Money and shares count 10,000.
struct Company
{
    // The figures are copied, so a Company does not follow later changes of the record.
    explicit Company(const CodeRecord& code)
        : kind(GetCodeKind(code.market, text::Field(code.code))), months(static_cast<int>(code.reportMonths)), figures(code.finance)
    {}

    bool IsWarrant() const { return IsWarrantKind(kind); }
    bool IsBShare() const { return IsBShareKind(kind); }
    bool IsFund() const { return IsFundKind(kind); }
    // 3, 6, 9 and 12 months give 1 to 4; anything else, such as 5 or 15, gives 0. Callers rely on
    // 0 meaning "no quarter": it picks the empty mark in Ratios and leaves out the report in
    // HoldersAndReport.
    int Quarter() const { return months % 3 == 0 && months >= 3 && months <= 12 ? months / 3 : 0; }

    double UnlessWarrant(double value) const { return IsWarrant() ? 0 : value; } // warrants keep their terms in these columns
    double EarningsPerShare() const { return figures.staffShares; }
    double Shareholders() const { return figures.longTermInvestment; }
    double Cost() const { return figures.mainProfit; }
    double Receivables() const { return figures.otherProfit; }
    double OperatingCashFlow() const { return figures.subsidyIncome; }
    double TotalCashFlow() const { return figures.nonOperatingBalance; }
    double Inventory() const { return figures.priorYearAdjustment; }

    int kind;
    int months;
    FinanceFigures figures;
};

// A whole of 1 or less, negative ones included, gives 0 and no division. With 50 of 200 the result
// is 0.25; with net assets of -300 the return on them shows as 0.
double Ratio(double part, double whole) { return whole > 1 ? part / whole : 0; }

// Adding 0.0 turns the "-0.00" of a tiny loss into "0.00".
double Rounded(double value, double steps) { return std::round(value * steps) / steps + 0.0; }

// Where a Chinese character takes two bytes, each half line is 37 bytes: 18 for the label, 2 for
// colon and blank, 17 for the value with its unit. That is 13 + 4 here and in Money, 15 + 2 in
// Yuan, 16 + 1 in Percent and 17 in Times and Named. A change to one width shifts the right column
// of its rows.
std::string Shares(const char* label, double value) { return text::Format("%18s: %13.2f万股", label, Rounded(value, 100)); }
std::string Money(const char* label, double value) { return text::Format("%18s: %13.2f万元", label, Rounded(value, 100)); }
std::string Yuan(const std::string& label, double value) { return text::Format("%18s: %15.3f元", label.c_str(), Rounded(value, 1000)); }
std::string Percent(const std::string& label, double part)
{
    // The argument is a fraction: 0.1234 prints as 12.34%.
    return text::Format("%18s: %16.2f%%", label.c_str(), Rounded(part * 100, 100));
}
std::string Times(const char* label, double value) { return text::Format("%18s: %17.3f", label, Rounded(value, 1000)); }
std::string Named(const char* label, const std::string& name) { return text::Format("%18s: %17s", label, name.c_str()); }
std::string Row(const std::string& left, const std::string& right) { return left + right + "\r\n"; }

std::string Heading(const CodeRecord& code, const char* subject)
{
    constexpr int indent = 30, rule = 14;
    // The name is aligned to the right within 40 bytes, so the code and the subject begin at the
    // same column however short the name is.
    return text::Format("%40s(%s)%s\r\n", std::string(text::Field(code.name)).c_str(), std::string(text::Field(code.code)).c_str(), subject)
        + std::string(indent, ' ') + DrawTextRule(rule) + "\r\n";
}

// A B share's record may repeat its own float in the column of the other class.
double FloatOfOtherClass(const CodeRecord& code, const Company& company)
{
    // The column is believed unless a B share shows its own float there. With a float of 5000 and
    // a column of 8000, 8000 is the answer; with 5000 in both, the float of the A share has to be
    // looked up.
    if (!company.IsBShare() || company.figures.bShares != code.floatShares)
        return company.UnlessWarrant(company.figures.bShares);
    std::string other;
    int market = 0;
    // Fills other and market, which are read only if a companion was found. Without one, or
    // without its record, the float shows as 0.
    const bool isFound = FindCompanionAShare(other, market, text::Field(code.code), code.market);
    const CodeRecord* share = isFound ? g_stockTable->FindCodeRecord(other, market) : nullptr;
    return share ? share->floatShares : 0;
}

std::string Accounts(const CodeRecord& code, const Company& company)
{
    const FinanceFigures& of = company.figures;
    const bool isB = company.IsBShare();
    // The record's own float stands under the label of its own class, and the other class follows
    // in the next row; the two labels have to be swapped together.
    return Row(Shares("总股本", of.totalShares), Shares(isB ? "流通B股" : "流通A股", code.floatShares))
        + Row(Shares(isB ? "流通A股" : "流通B股", FloatOfOtherClass(code, company)), Shares("H股", company.UnlessWarrant(of.hShares)))
        + "\r\n" //
        + Row(Money("总资产", of.totalAssets), Money("流动资产", company.UnlessWarrant(of.currentAssets)))
        + Row(Money("固定资产", company.UnlessWarrant(of.fixedAssets)), Money("无形资产", company.UnlessWarrant(of.intangibleAssets)))
        + Row(Money("流动负债", of.currentLiabilities), Money("资本公积金", of.capitalReserve))
        + Row(Money("净资产", of.netAssets), Money("营业收入", of.mainRevenue))
        + Row(Money("应收帐款", company.Receivables()), Money("营业利润", of.operatingProfit))
        + Row(Money("投资收益", of.investmentIncome), Money("经营现金流量", company.OperatingCashFlow()))
        + Row(Money("总现金流量", company.TotalCashFlow()), Money("存货", company.Inventory()))
        + Row(Money("利润总额", of.profitBeforeTax), Money("税后利润", of.profitAfterTax))
        + Row(Money("净利润", of.netProfit), Money("未分配利润", of.undistributedProfit))
        + Row(Named("所属地区", GetRegionName(&code)), Named("所属行业", GetIndustryText(&code))) + "\r\n";
}

std::string Ratios(const Company& company)
{
    constexpr const char* quarterMarks[] = { "", "㈠", "㈡", "㈢", "㈣" };
    const std::string mark = quarterMarks[company.Quarter()];
    const FinanceFigures& of = company.figures;
    // Money and shares both count 10,000, so the unit cancels out: 50,000 over 20,000 is 2.5 yuan
    // a share.
    const auto perShare = [&of](double value) { return Ratio(value, of.totalShares); };
    // A stored value goes before a computed one. Its magnitude is tested, so that a stored loss of
    // -0.35 is judged just as 0.35 would be.
    const auto storedOr = [](double stored, double computed) { return IsGiven(std::fabs(stored)) ? stored : computed; };

    const double bookValue = storedOr(of.adjustedNetAssetsPerShare, perShare(of.netAssets));
    const double earnings = storedOr(company.EarningsPerShare(), perShare(of.netProfit));
    // Without a cost the formula would claim a margin of 100%, so it gives 0 instead. Revenue of
    // 1000 and a cost of 700 give 0.3, shown as 30.00%.
    const double grossMargin = company.Cost() > 1 ? Ratio(of.mainRevenue - company.Cost(), of.mainRevenue) : 0;
    const double quickAssets = of.currentAssets - company.Inventory();
    return Row(Yuan(company.IsWarrant() ? "行权价" : "每股净资产", bookValue), Yuan("每股未分配", perShare(of.undistributedProfit)))
        + Row(Yuan("每股收益" + mark, earnings), Yuan("每股公积金", perShare(of.capitalReserve)))
        + Row(Percent("股东权益比", Ratio(of.netAssets, of.totalAssets)), Yuan("每股经营现金流", perShare(company.OperatingCashFlow())))
        + Row(
            Times("流动比率", Ratio(of.currentAssets, of.currentLiabilities)), Times("速动比率", Ratio(quickAssets, of.currentLiabilities)))
        + Row(Percent("净资产收益率" + mark, Ratio(of.netProfit, of.netAssets)), Percent("销售毛利率", grossMargin))
        + Row(Percent("营业利润率", Ratio(of.operatingProfit, of.mainRevenue)), Percent("净利润率", Ratio(of.netProfit, of.mainRevenue)));
}

std::string HoldersAndReport(const Company& company)
{
    constexpr const char* reports[] = { "第一季度季报", "第二季度季报", "第三季度季报", "第四季度季报" };
    if (company.IsFund())
        return {};
    // The blank after the number stands where other rows have a unit, which keeps the right half
    // in its column. The quarter is checked before it serves as an index, since 0 would reach in
    // front of the array.
    return Row(text::Format("%18s: %16.0f ", "股东人数", company.Shareholders() > 1 ? company.Shareholders() : 0),
        company.Quarter() ? Named("报告类别", reports[company.Quarter() - 1]) : std::string());
}

// No more is known of these companies.
std::string HongKongCompany(const CodeRecord& code)
{
    const FinanceFigures& of = code.finance;
    // The issued shares and both values per share come from here; the totals and the ratios made
    // of them still use the ordinary finance columns.
    const HongKongFigures figures = GetHongKongFigures(code);
    return Row(Shares("总股本", figures.issuedShares), Money("总资产", of.totalAssets))
        + Row(Money("净资产", of.netAssets), Money("营业收入", of.mainRevenue))
        + Row(Money("净利润", of.netProfit), Yuan("每股净资产", figures.netAssets))
        + Row(Yuan("每股收益", figures.earnings), Percent("股东权益比", Ratio(of.netAssets, of.totalAssets)))
        + Row(Percent("净资产收益率", Ratio(of.netProfit, of.netAssets)), Percent("净利润率", Ratio(of.netProfit, of.mainRevenue)));
}

std::string CapitalChanges(const CodeRecord& code)
{
    std::string lines = "\r\n" + Heading(code, "权息资料")
        + text::Format("%6s %-10s %6s %3s %2s %6s %10s %10s %10s %10s \r\n", " 权息日", " 类别", "送转股", "分红", "配股", "配股价",
            "前流通盘", "后流通盘", "前总股本", "后总股本")
        + DrawTextRule(tableRule) + "\r\n";
    const std::vector<GbbqRecord> changes = g_stockTable->GetCapitalChanges(&code, false, mostChanges);
    // Printed from the last record to the first. The heading stands even if there are no changes,
    // whereas FormerNames then returns nothing at all.
    for (const GbbqRecord& change : changes | std::views::reverse)
        lines += FormatCapitalChange(change) + "\r\n";
    return lines;
}

std::string FormerNames(const CodeRecord& code)
{
    const std::vector<ProfileRecord> changes = g_stockTable->GetProfileText(&code, mostNames);
    if (changes.empty())
        return {};

    std::string lines = "\r\n" + Heading(code, "更名信息") + " 更名日\t\t原名称\t\t新名称\r\n" + DrawTextRule(tableRule) + "\r\n";
    // A record holds only the name that was given up, so the new name of a row is the former name
    // of the row printed before it. If the instrument is called C now and the records hold A, then
    // B, the rows read B to C and A to B. This needs the latest change at the end of the vector.
    std::string after(text::Field(code.name));
    for (const ProfileRecord& change : changes | std::views::reverse) {
        const std::string before(text::Field(change.formerName));
        lines += text::Format("%08d\t\t%-8s\t%-8s\r\n", static_cast<int>(change.date), before.c_str(), after.c_str());
        after = before;
    }
    return lines;
}

// Blanks where there is no value.
std::string Cell(double value, int width, int decimals)
{
    // The blanks include the one that follows a number, so an empty cell is as wide as a filled
    // one.
    return IsGiven(value) ? text::Format("%*.*f ", width, decimals, value) : std::string(static_cast<size_t>(width) + 1, ' ');
}

} // namespace

std::string DrawTextRule(int length)
{
    std::string rule;
    // Appended piece by piece because the character takes more than one byte; the result is longer
    // in bytes than the length says.
    for (int i = 0; i < length; ++i)
        rule += "─";
    return rule;
}

std::string GetF10Footer(int ruleLength)
{
    const auto& [first, second] = g_noteUrls.advertisements;
    // The second line appears only together with the first. There is no line break in front, so
    // the text above has to end its own last line.
    return first.empty() ? std::string() : DrawTextRule(ruleLength) + "\r\n" + first + (second.empty() ? "" : "\r\n" + second);
}

std::string FormatCapitalChange(const GbbqRecord& change)
{
    constexpr const char* names[] = { "除权除息", "送配股上市", "非流通股上市", nullptr, "股本变化", "增发新股", "股份回购", "增发新股上市",
        "转配股上市", "可转债上市", "流通股扩股", "非流通股缩股", "送认购权证", "送认沽权证" };
    // Indexed by the category less one, so the order of the names must follow that of the
    // categories. The empty slot is handled like a category outside the range: a general label and
    // blank columns.
    const char* name = change.category >= GbbqExRights && change.category <= GbbqPutWarrants ? names[change.category - 1] : nullptr;
    const std::string start = text::Format("%8d %-11s ", static_cast<int>(change.date), name ? name : "未知股本变动");
    const auto terms = [](double bonus, double cash, double rights, double price) {
        return Cell(bonus, 4, 2) + Cell(cash, 4, 2) + Cell(rights, 4, 2) + Cell(price, 6, 2);
    };
    const auto shares = [](double floatBefore, double floatAfter, double totalBefore, double totalAfter) {
        return Cell(floatBefore, 10, 1) + Cell(floatAfter, 10, 1) + Cell(totalBefore, 10, 1) + Cell(totalAfter, 10, 1);
    };
    const auto labelled = [](const char* label, double value) { return IsGiven(value) ? text::Format("%s:%4.2f ", label, value) : ""; };
    if (!name)
        return start + terms(0, 0, 0, 0) + shares(0, 0, 0, 0);

    constexpr size_t noShares = 43; // four columns of ten, with a blank between them
    switch (change.category) {
    case GbbqExRights:
        return start + terms(change.bonusShares, change.dividend, change.rightsShares, change.rightsPrice) + std::string(noShares, ' ');
    case GbbqNewIssue: return start + terms(0, 0, 0, change.rightsPrice) + shares(0, change.floatAfter, 0, 0);
    case GbbqExpansion:
    case GbbqReduction: return start + labelled("比例", change.bonusShares);
    case GbbqCallWarrants:
    // Warrants reuse the columns of a dividend: the bonus holds their number and the dividend
    // their exercise price. Expansion and reduction above likewise keep their ratio in the bonus.
    case GbbqPutWarrants: return start + labelled("份数", change.bonusShares) + labelled("行权价", change.dividend);
    default: return start + terms(0, 0, 0, 0) + shares(change.floatBefore, change.floatAfter, change.totalBefore, change.totalAfter);
    }
}

std::string BuildFinanceSummary(const CodeRecord& code)
{
    if (IsIndexRecord(&code))
        return "指数没有财务数据.";
    // A date below 1 marks a record without figures. Both early answers return without a footer.
    if (code.financeDate < 1)
        return "该品种无财务数据.按ESC键或点右键返回";

    const Company company(code);
    const int date = code.financeDate;
    // This kind is the one stored in the record, while company.kind is worked out from market and
    // code. It is consulted only for markets above Shanghai.
    const bool isOfHongKong = code.market > Shanghai && code.kind == HongKongClass;
    const char* currency = company.kind == KindSzBShare || isOfHongKong ? "港币" : company.kind == KindShBShare ? "美元" : "人民币";
    std::string summary = "本软件提供的数据仅供参考,力求但不保证内容的及时性和准确性.据此操作,风险自担.\r\n"
        + text::Format("更新时间:%d年%d月%d日\t", date / 10000, date / 100 % 100, date % 100)
        + text::Format("注意：以下数据的货币单位（元）为%s\r\n\r\n", currency) + Heading(code, "基本资料")
        + (isOfHongKong ? HongKongCompany(code) : Accounts(code, company) + Ratios(company) + HoldersAndReport(company));
    if (code.market <= Shanghai)
        summary += CapitalChanges(code) + FormerNames(code);
    return summary + GetF10Footer(tableRule);
}
