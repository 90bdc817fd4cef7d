/*
 * Makes up the accounts, data versions and capital records of instruments from their seeds and
 * daily bars, so that the same input gives the same figures again. The FinanceOf that takes a
 * market finds the last published report by date, lets the other FinanceOf fill in the figures,
 * and then overwrites single columns for warrants and funds. FinanceVersion counts from the same
 * LastReport, so its number moves when a new report changes the figures; a change to one has to be
 * matched in the other. CapitalRecords is separate and turns a history of capital changes into
 * table records.
 */
#include "quotehost/Finance.h"

#include "platform/base/Text.h"
#include "quotehost/Chance.h"
#include "quotehost/Industries.h"

namespace
{

using enum InstrumentKind;

// Only these instruments get accounts. FinanceOf and FinanceVersion both ask here, so that figures
// and version agree on who has reports.
bool Reports(const Instrument& it) { return it.market <= 1 && (it.kind == Share || it.kind == ForeignShare || it.kind == TransferShare); }

// Exercise price and ratio stand in two columns that a warrant has no other use for.
void SetWarrantTerms(CompanyFigures& entry, const CMarket& market, const Instrument& warrant, const DayBar& bar)
{
    constexpr float thousandsPerUnit = 10; // the ratio's column holds thousands, and is read in units of 10,000
    const WarrantTerms terms = market.TermsOf(warrant, bar.day);
    // The strike is rounded to three decimals, while the ratio is scaled for its column: a told
    // ratio of 50 is stored as 500.
    entry.figures[NetAssetsPerShare] = static_cast<float>(std::round(terms.strike * 1000) / 1000);
    entry.figures[IntangibleAssets] = static_cast<float>(terms.ToldRatio()) * thousandsPerUnit;
}

// What a unit was worth yesterday, as its quote tells it.
void SetFundValue(CompanyFigures& entry, const Instrument& fund, const DayBar& bar)
{
    // Prices in a bar are scaled by the instrument's divisor: a reference of 1234 with a divisor
    // of 1000 is stored as 1.234.
    entry.figures[NetAssetsPerShare] = static_cast<float>(bar.reference) / static_cast<float>(fund.divisor);
}

} // namespace

int Report::EndDate() const
{
    constexpr int ends[] = { 331, 630, 930, 1231 };
    // Quarters count from 1, hence the subtraction. Year 2023 and quarter 2 give 2023 * 10000 +
    // 630 = 20230630.
    return year * 10000 + ends[quarter - 1];
}

Report LastReport(int date)
{
    // The limits are the last days before a report counts as out, so each comparison is strict:
    // 20230430 still gives the third quarter of 2022, and 20230501 the first of 2023. Quarter 4 is
    // never returned, because the first quarter of the new year follows directly on the third of
    // the old.
    const int year = date / 10000, monthAndDay = date % 10000;
    if (monthAndDay > 1031)
        return { year, 3 };
    if (monthAndDay > 831)
        return { year, 2 };
    return monthAndDay > 430 ? Report { year, 1 } : Report { year - 1, 3 };
}

CompanyFigures FinanceOf(const CMarket& market, const Instrument& it, const DayBar& bar)
{
    // The special columns are set after this call, as it returns a fresh entry. Warrants and funds
    // don't report, so there the overwritten columns are still 0.
    CompanyFigures entry = FinanceOf(it, bar, LastReport(market.Calendar().DateOf(bar.day)));
    if (it.kind == Warrant)
        SetWarrantTerms(entry, market, it, bar);
    else if (it.kind == Fund)
        SetFundValue(entry, it, bar);
    return entry;
}

CompanyFigures FinanceOf(const Instrument& it, const DayBar& bar, Report report)
{
    CompanyFigures entry;
    entry.floatShares = bar.floatShares;
    entry.listingDate = it.listingDate;
    auto& figures = entry.figures;
    figures[TotalShares] = bar.totalShares;
    // What doesn't report keeps its shares and listing date. Its region, industry and finance date
    // stay 0, which is why region and industry count from 1 below.
    if (!Reports(it))
        return entry;

    entry.financeDate = report.EndDate();
    entry.reportMonths = static_cast<float>(report.quarter * 3);
    entry.region = it.region + 1;
    entry.industry = it.industry + 1;

    // A company earns what its base price is worth at its own multiple, and each year a little more or less.
    CChance company(CChance::Mix(it.seed, "company"));
    // The order of these draws is part of the result: one more or one less in between would change
    // the figures of every company after it. Each choice by industry draws once on either side, so
    // the later draws stay in step.
    const double multiple = company.Between(9, 55);
    const double usualMargin = it.industry == 0 ? company.Between(0.3, 0.42) : company.Between(0.03, 0.22);
    const double usualDebt = it.industry == 0 ? company.Between(0.88, 0.93) : company.Between(0.2, 0.68);
    const double yield = company.Between(0.04, 0.19);
    // The chance depends on seed and year only, so last year's profit in this report equals the
    // profit that last year's report told. Shares in units of 10,000 times 10 give thousands: a
    // base price of 10 and 5,000 units are worth 500,000, and at a multiple of 20 the profit is
    // 25,000 before the tide.
    const auto profitOf = [&](int year) {
        CChance yearly(CChance::Mix(it.seed, static_cast<std::uint64_t>(year) * 31));
        // The trend is neutral in 2020 and adds 0.3 by 2025; the clamp keeps a bad draw from
        // running away. For a special company the factor -0.4 turns a profit into a loss.
        const double tide = std::clamp(1 + 0.06 * (year - 2020) + 0.25 * yearly.Normal(), -0.6, 2.5);
        return it.basePrice * it.totalShares * 10 / multiple * tide * (it.isSpecial ? -0.4 : 1);
    };
    const auto swayOf = [&](std::string_view what, int year) { return CChance(CChance::Mix(it.seed + year, what)).Between(0.88, 1.12); };
    const double margin = usualMargin * swayOf("margin", report.year), priorMargin = usualMargin * swayOf("margin", report.year - 1);
    // The sway acts on the owners' part, not on the debt, so debt stays below 1 and the division
    // for the assets is sound. A debt of 0.93 with a sway of 0.9 becomes 1 - 0.07 * 0.9 = 0.937.
    const double debt = 1 - (1 - usualDebt) * swayOf("debt", report.year);
    // Figures run from the start of the year, so the third quarter has 0.75 of it. The year before
    // is scaled alike to stay comparable.
    const double part = report.quarter / 4.0;
    const double profit = profitOf(report.year) * part, prior = profitOf(report.year - 1) * part;
    // Based on the profit of one fixed year, so that equity grows evenly and doesn't jump with
    // each report. The absolute value and the lower limit keep it positive for companies with a
    // loss.
    const double assetsOfOwners = std::max(std::fabs(profitOf(2020)) / yield * (1 + 0.05 * (report.year - 2020)), 1.0);
    const double assets = assetsOfOwners / (1 - debt);
    // A loss must not make the revenue negative, hence the absolute value.
    const double revenue = std::fabs(profit) / margin + 1, priorRevenue = std::fabs(prior) / priorMargin + 1;
    const auto set = [&](FigurePlace place, double value) { figures[place] = static_cast<float>(std::round(value * 100) / 100); };
    set(StateShares, AuthorityNumber(Industries()[static_cast<size_t>(it.industry)].authority)); // the column holds the class now
    set(PriorProfit, prior);
    set(PriorRevenue, priorRevenue);
    set(TotalAssets, assets);
    set(CurrentAssets, assets * 0.55);
    set(FixedAssets, assets * 0.25);
    set(IntangibleAssets, assets * 0.05);
    set(Shareholders, std::round(8000 + 0.35 * bar.floatShares));
    set(CurrentLiabilities, assets * debt * 0.7);
    set(LongLiabilities, assets * debt * 0.3);
    set(CapitalReserve, assetsOfOwners * 0.35);
    set(NetAssets, assetsOfOwners);
    set(Revenue, revenue);
    set(Costs, revenue * (1 - margin * 1.8));
    set(Receivables, revenue * 0.16);
    set(OperatingProfit, profit * 1.12);
    set(InvestmentIncome, profit * 0.06);
    set(CashFlow, profit * 1.3);
    set(TotalCashFlow, profit * 0.2);
    set(Inventory, revenue * 0.2);
    set(ProfitBeforeTax, profit * 1.18);
    set(ProfitAfterTax, profit * 1.01);
    set(NetProfit, profit);
    set(RetainedProfit, assetsOfOwners * 0.3);
    set(NetAssetsPerShare, assetsOfOwners / 10 / std::max(1.0, static_cast<double>(bar.totalShares)));
    return entry;
}

std::int16_t FinanceVersion(const CMarket& market, const Instrument& it, int day, int capitalChanges)
{
    if (it.IsIndex() || it.IsBond())
        return 0;
    // Counted on the underlying share's history up to this day, so the warrant's own
    // capitalChanges are left out.
    if (it.kind == Warrant) // its terms change with its share, and not before the day itself
        return static_cast<std::int16_t>(1 + market.HistoryOf(market.All()[static_cast<size_t>(it.underlying)], day).changes.size());
    const auto report = LastReport(market.Calendar().DateOf(day));
    // Four numbers for each year keep the order of reports: the third quarter of 2023 is 23 * 4 +
    // 3 = 95, and the first of 2024 is 97.
    const int reports = Reports(it) ? (report.year - 2000) * 4 + report.quarter : it.kind == Fund ? day : 1; // a fund tells its value daily
    return static_cast<std::int16_t>(reports + capitalChanges); // the figures hold the number of shares
}

float YuanPerUnit(const Instrument& it)
{
    // Indexed by market, so a foreign share has to be in market 0 or 1.
    constexpr float yuanPerDollar[] = { 0.87f, 6.8f };
    return it.kind == ForeignShare ? yuanPerDollar[it.market] : 1;
}

std::vector<GbbqRecord> CapitalRecords(const CMarket& market, const Instrument& it, const History& history)
{
    std::vector<GbbqRecord> records;
    // Worked on as a copy, to leave the history as it is. The announced changes follow those that
    // have taken effect.
    std::vector<CapitalChange> known = history.changes;
    known.insert(known.end(), history.announced.begin(), history.announced.end());
    for (const auto& change : known) {
        GbbqRecord record {};
        record.market = it.market;
        std::memcpy(record.code, it.code.data(), std::min<size_t>(it.code.size(), 6));
        record.date = market.Calendar().DateOf(change.day);
        record.category = change.category;
        // Has to come before the conversion below, which works on the copied dividend: 0.1 in US
        // dollars becomes 0.68.
        std::memcpy(&record.values, change.values, sizeof change.values);
        if (change.category == GbbqExRights)
            record.dividend = record.dividend * YuanPerUnit(it); // whatever it is paid in
        records.push_back(record);
    }
    return records;
}
