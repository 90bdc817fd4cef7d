#include "quotehost/Delisted.h"

#include "platform/base/Text.h"
#include "quotehost/Bars.h"
#include "quotehost/Chance.h"

namespace
{

constexpr int Shenzhen = 0, Shanghai = 1;

// Their codes lie in gaps of the living ones.
constexpr struct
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
    constexpr double Shares = 40000, Volatility = 0.026;
    const auto company = std::ranges::find_if(companies, [&](const auto& one) { return one.market == marketNumber && one.code == code; });
    if (company == std::end(companies) || company->lastDate >= day.Date())
        return {};

    // It walks as any share does, with chances of its own.
    const CMarket& market = day.Market();
    Instrument it = *std::ranges::find(market.All(), InstrumentKind::Share, &Instrument::kind);
    it.code = code;
    it.seed = CChance::Mix(market.Settings().seed, it.code);
    it.listedDay = -1;
    it.basePrice = company->firstPrice;
    it.totalShares = it.floatShares = Shares;
    it.volatility = Volatility;

    std::vector<DayRecord> bars;
    for (const DayBar& bar : market.HistoryOf(it, market.Calendar().DayOf(company->lastDate)).bars)
        if (bar.volume > 0)
            bars.push_back(DayBarOf(market, it, bar));
    return bars;
}
