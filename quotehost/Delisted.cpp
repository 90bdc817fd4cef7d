/*
 * Invents the past of companies that are no longer listed, from a fixed table of code, first price
 * and last date. LifeOf makes an instrument and its history afresh at each call, and the bars and
 * the capital records are both taken from it, so they agree. A company counts as gone only after
 * its last date: one that ends on 20210618 is left out on that day and appears from the next.
 */
#include "quotehost/Delisted.h"

#include "platform/base/Text.h"
#include "quotehost/Bars.h"
#include "quotehost/Chance.h"
#include "quotehost/Finance.h"

namespace
{

constexpr int Shenzhen = 0, Shanghai = 1;

// Their codes lie in gaps of the living ones.
constexpr struct Company
{
    int market;
    const char* code;
    const char* name;
    double firstPrice;
    int lastDate;
} companies[] = {
    { Shenzhen, "000018", "苇塘退", 4.2, 20210618 },
    { Shenzhen, "000502", "砾原退", 6.8, 20220624 },
    { Shenzhen, "000806", "蒲汀退", 3.5, 20230705 },
    { Shenzhen, "002770", "荻港退", 9.1, 20240412 },
    { Shenzhen, "300790", "岚屿退", 14.6, 20250530 },
    { Shanghai, "600912", "退市芜川", 5.3, 20210319 },
    { Shanghai, "600946", "退市棘岭", 7.7, 20220621 },
    { Shanghai, "600978", "退市苔湾", 3.9, 20240628 },
    { Shanghai, "603590", "退市茅洲", 11.2, 20250718 },
};

// It walks as any share does, with chances of its own.
std::pair<Instrument, History> LifeOf(const CMarket& market, const Company& company)
{
    // The first share of the market serves as a template, so there must be one. What is not set
    // here stays as it was there, the name included; names have to come from the table of
    // companies.
    constexpr double Shares = 40000, Volatility = 0.026;
    Instrument it = *std::ranges::find(market.All(), InstrumentKind::Share, &Instrument::kind);
    it.market = company.market;
    it.code = company.code;
    // Set before the history is drawn, which makes each code walk its own way and the same way for
    // the same settings.
    it.seed = CChance::Mix(market.Settings().seed, it.code);
    it.listedDay = -1;
    it.basePrice = company.firstPrice;
    it.totalShares = it.floatShares = Shares;
    it.volatility = Volatility;
    History history = market.HistoryOf(it, market.Calendar().DayOf(company.lastDate));
    history.announced.clear(); // nothing is paid any more
    return { it, history };
}

} // namespace

std::string DelistedTable(const CTradingDay& day)
{
    std::string lines;
    for (const auto& company : companies)
        if (company.lastDate < day.Date())
            lines += text::Format("%d,%s,%s\r\n", company.market, company.code, company.name);
    return lines;
}

std::vector<DayRecord> DelistedBarsOf(const CTradingDay& day, int marketNumber, std::string_view code)
{
    const auto company = std::ranges::find_if(companies, [&](const auto& one) { return one.market == marketNumber && one.code == code; });
    if (company == std::end(companies) || company->lastDate >= day.Date())
        return {};

    const auto [it, history] = LifeOf(day.Market(), *company);
    std::vector<DayRecord> bars;
    // Days without volume are left out, so the dates may have gaps.
    for (const DayBar& bar : history.bars)
        if (bar.volume > 0)
            bars.push_back(DayBarOf(day.Market(), it, bar));
    return bars;
}

std::vector<GbbqRecord> DelistedCapitalRecords(const CTradingDay& day)
{
    std::vector<GbbqRecord> records;
    for (const Company& company : companies) {
        if (company.lastDate >= day.Date())
            continue;
        const auto [it, history] = LifeOf(day.Market(), company);
        std::ranges::copy(CapitalRecords(day.Market(), it, history), std::back_inserter(records));
    }
    return records;
}
