// The text and record files that a terminal keeps beside its code tables: classifications, indexes, related codes, Hong
// Kong and fund data, brokers.

#include "data/records/ExtendedMarkets.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/ZipWriter.h"
#include "platform/base/Text.h"
#include "quotehost/Blocks.h"
#include "quotehost/Delisted.h"
#include "quotehost/ExtendedTables.h"
#include "quotehost/Finance.h"
#include "quotehost/Fundamentals.h"
#include "quotehost/Industries.h"
#include "quotehost/InstrumentTables.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Names.h"
#include "quotehost/Texts.h"
#include "quotehost/Yields.h"

#include <cmath>
#include <utility>

namespace
{

using enum InstrumentKind;

constexpr std::string_view HongKongKey = "GLOBED41863072_WRAKM";
constexpr std::string_view FundKey = "MOTILE57364981_BRUNQ";
constexpr std::string_view FundBaseKey = "PLANKS63528847_HOVRE";

std::string Encipher(std::string bytes, std::string_view key, size_t length)
{
    const CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    cipher.Encrypt(bytes.data(), static_cast<std::uint32_t>(length));
    return bytes;
}
std::string EncipherText(std::string text) // its last 1 to 8 bytes stay plain
{
    const size_t length = text.empty() ? 0 : (text.size() - 1) / 8 * 8;
    return Encipher(std::move(text), HongKongKey, length);
}
template <typename Record>
std::string EncipherRecords(const std::vector<Record>& records, std::string_view key)
{
    const size_t size = records.size() * sizeof(Record);
    return Encipher({ reinterpret_cast<const char*>(records.data()), size }, key, size / 8 * 8);
}

std::string Industry(const CTradingDay& day)
{
    std::string text;
    for (const auto& one : day.All())
        if (const auto& it = one->Of(); it.market <= 1 && it.industry >= 0)
            text += text::Format("%d|%s|%s|%s\r\n", it.market, it.code.c_str(), OwnClassCode(it.industry, true).c_str(),
                SecondClassCode(it.industry, true).c_str());
    return text;
}

// Capital and earnings of what an index stands for.
struct IndexSums
{
    double total = 0, floating = 0, value = 0, floatValue = 0;
    double domesticValue = 0, profit = 0; // the earnings ratio of a market is that of its A shares
    int count = 0;

    double EarningsRatio() const { return profit > 0 ? domesticValue / profit : 0; }
};
IndexSums Sum(const CTradingDay& day, const Instrument& index)
{
    IndexSums sums;
    for (int number : day.Market().MembersOf(index)) {
        const auto* member = day.Find(number);
        if (!member || (member->Of().kind != Share && member->Of().kind != ForeignShare))
            continue;
        const double price = static_cast<double>(member->Bar().reference) / member->Of().divisor * YuanPerUnit(member->Of());
        sums.total += member->Bar().totalShares;
        sums.floating += member->Bar().floatShares;
        sums.value += member->Bar().totalShares * price;
        sums.floatValue += member->Bar().floatShares * price;
        ++sums.count;
        if (member->Of().kind == ForeignShare)
            continue;
        const auto finance = FinanceOf(day.Market(), member->Of(), member->Bar());
        sums.domesticValue += member->Bar().totalShares * price;
        sums.profit += finance.figures[NetProfit] / 10 * 12 / finance.reportMonths;
    }
    return sums;
}

std::string IndexBases(const CTradingDay& day)
{
    std::string text;
    for (const auto& one : day.All())
        if (const auto& it = one->Of(); it.market <= 1 && it.IsIndex())
            if (const auto sums = Sum(day, it); sums.count > 0)
                text += text::Format("%d|%s|%.0f|%.0f|%.0f|%.0f|%.2f\r\n", it.market, it.code.c_str(), sums.total, sums.floating,
                    sums.value, sums.floatValue, sums.EarningsRatio());
    return text;
}

std::string IndexConfiguration(const CTradingDay& day)
{
    enum Membership {
        ByIndustry = 2,
        ByRegion = 3,
        ByConcept = 4,
        ByStyle = 5,
    };
    std::string text;
    const auto add = [&](const Instrument& it, Membership type, const std::string& member) {
        const bool isFinest = type == ByIndustry; // no class lies below it
        text += text::Format("%s|%s|%d|0|%d|%s\r\n", it.name.c_str(), it.code.c_str(), type, isFinest, member.c_str());
    };
    for (const auto& one : day.Market(1)) {
        const auto& it = one->Of();
        if (!it.code.starts_with("880"))
            continue;
        switch (it.rule) {
        case IndexRule::Industry: add(it, ByIndustry, OwnClassCode(it.argument, false)); break;
        case IndexRule::Region: add(it, ByRegion, std::to_string(it.argument + 1)); break;
        case IndexRule::Concept: add(it, ByConcept, ConceptPlans()[static_cast<size_t>(it.argument)].name); break;
        case IndexRule::Style: add(it, ByStyle, StylePlans()[static_cast<size_t>(it.argument)].name); break;
        default: break;
        }
    }
    return text;
}

std::string ImportedIndexes(const CTradingDay& day)
{
    std::string text;
    double all = 0;
    std::vector<std::pair<const Instrument*, IndexSums>> rows;
    for (const char* code : { "999999", "000300", "000016", "000010", "000009" })
        if (const auto* index = day.Market().Find(1, code))
            rows.emplace_back(index, Sum(day, *index)), all = std::max(all, rows.back().second.value);
    for (const auto& [index, sums] : rows)
        if (sums.count > 0)
            text += text::Format("%s|0|%d|%.2f|%.2f|%.3f|%.2f|%.2f\r\n", index->code.c_str(), sums.count, sums.value / sums.total,
                sums.total / sums.count / 1e4, sums.value / 1e8, sums.value * 100 / all, sums.EarningsRatio());
    return text;
}

// A group for each company that has more than its A share: a Hong Kong share, warrants.
std::string Relations(const CTradingDay& day)
{
    std::map<int, const Instrument*> hShareOf;
    for (const auto& one : day.Market(2))
        if (one->Of().aShare >= 0)
            hShareOf[one->Of().aShare] = &one->Of();
    std::map<int, std::vector<const Instrument*>> warrantsOf;
    for (const auto& one : day.All())
        if (one->Of().kind == Warrant)
            warrantsOf[one->Of().underlying].push_back(&one->Of());
    std::vector<std::int16_t> sizes;
    std::vector<RelationRecord> records;
    const auto add = [&](const Instrument& it, const char* type) {
        RelationRecord record {};
        record.market = it.market;
        text::SetField(record.code, it.code);
        text::SetField(record.type, type);
        records.push_back(record);
    };
    for (const auto& one : day.All()) {
        const auto& it = one->Of();
        const bool isInHongKong = hShareOf.contains(it.number);
        if (!isInHongKong && !warrantsOf.contains(it.number))
            continue;
        const size_t first = records.size();
        add(it, "A股");
        if (isInHongKong)
            add(*hShareOf[it.number], "H股");
        for (const Instrument* warrant : warrantsOf[it.number])
            add(*warrant, "权证");
        sizes.push_back(static_cast<std::int16_t>(records.size() - first));
    }
    const auto count = static_cast<std::int16_t>(sizes.size());
    std::string bytes(reinterpret_cast<const char*>(&count), sizeof count);
    bytes.append(reinterpret_cast<const char*>(sizes.data()), sizes.size() * sizeof(std::int16_t));
    bytes.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(RelationRecord));
    return bytes;
}

std::string FormerNames(const CTradingDay& day)
{
    std::vector<ProfileRecord> records;
    for (const auto& one : day.All()) {
        const auto& it = one->Of();
        CChance chance(CChance::Mix(it.seed, "profile"));
        if (it.kind != Share || !chance.Hits(0.06))
            continue;
        ProfileRecord record {};
        record.market = it.market;
        text::SetField(record.code, it.code);
        text::SetField(record.formerName, CNameMaker(it.seed).Company(it.industry, 0));
        record.date = day.Market().Calendar().DateOf(chance.Below(day.Day()));
        records.push_back(record);
    }
    return { reinterpret_cast<const char*>(records.data()), records.size() * sizeof(ProfileRecord) };
}

// What a company earns, owns and pays follows this, and not its price from day to day.
double UsualPriceOf(const CInstrumentDay& company)
{
    const Instrument& it = company.Of();
    return it.basePrice * it.totalShares / company.Bar().totalShares;
}

template <typename Line>
std::string HongKongLines(const CTradingDay& day, std::initializer_list<int> markets, Line line)
{
    std::string text;
    for (const auto& one : day.Market(2))
        if (std::ranges::find(markets, int(one->Of().market)) != markets.end())
            text += line(*one);
    return EncipherText(text);
}

std::string HongKongFinance(const CTradingDay& day)
{
    return HongKongLines(day, { HongKongMainBoard, HongKongGrowthBoard }, [&](const CInstrumentDay& one) {
        const auto& it = one.Of();
        const HongKongFigures of = HongKongFiguresOf(day, one);
        return text::Format("%s|%.0f|%d|%.0f|%.2f|%.2f|%.0f|%.0f|%.0f|%.3f\r\n", it.code.c_str(), of.shares * 1e4, of.reportDate,
            of.Revenue(), of.earnings * 30, of.earnings * 100, of.TotalAssets(), of.shares * of.netAssets, of.shares * of.earnings,
            of.netAssets);
    });
}

std::string HongKongWarrants(const CTradingDay& day)
{
    return HongKongLines(day, { 32 }, [&](const CInstrumentDay& one) {
        const auto& it = one.Of();
        constexpr int century = 1000000; // is left out
        const auto& calendar = day.Market().Calendar();
        return text::Format("%s|%.0f|%d|%d|%d|%.2f|%.3f|%c|%c|%.2f\r\n", it.code.c_str(), one.Bar().totalShares, it.listingDate,
            calendar.DateOf(calendar.DayOf(it.ExpiryDate())) % century, it.ExpiryDate() % century, it.strike, it.ratio,
            it.isPut ? 'P' : 'C', 'E', 0.0);
    });
}

// With each event comes what a share from before the first one has become. New shares bring the price down; the made-up prices
// take no notice of cash, so dividends are only told.
std::string HongKongEvents(const CTradingDay& day)
{
    return HongKongLines(day, { HongKongMainBoard, HongKongGrowthBoard }, [&](const CInstrumentDay& one) {
        const auto& it = one.Of();
        CChance chance(CChance::Mix(it.seed, "dividend"));
        const bool pays = chance.Hits(0.6);
        const double cash = std::round(UsualPriceOf(one) * chance.Between(0.01, 0.04) * 1000) / 1000;
        const int payDate = (day.Date() / 10000 - (day.Date() % 10000 < 620)) * 10000 + 620;

        std::string lines;
        double shares = 1;
        const auto tell = [&](int date, const std::string& event) {
            lines += text::Format("%s|%d|%s|%.4f|0\r\n", it.code.c_str(), date, event.c_str(), shares);
        };
        bool isPaid = !pays;
        const auto tellDividend = [&] {
            if (!std::exchange(isPaid, true))
                tell(payDate, text::Format("每股派息%.3f港元", cash));
        };
        const std::vector<DayBar> bars = it.aShare >= 0 ? day.Market().HistoryOf(it, day.Day()).bars : std::vector<DayBar>();
        for (size_t i = 1; i < bars.size(); ++i) {
            const auto forTen = std::lround((bars[i].totalShares / bars[i - 1].totalShares - 1) * 10);
            if (forTen < 1)
                continue;
            const int date = day.Market().Calendar().DateOf(bars[i].day);
            if (date > payDate)
                tellDividend();
            shares *= 1 + static_cast<double>(forTen) / 10;
            tell(date, text::Format("每10股送%ld股", forTen));
        }
        tellDividend();
        return lines;
    });
}

// An underlying and the warrants on it.
std::string WarrantLinks(const CTradingDay& day)
{
    std::map<int, std::string> links; // an index has no number that could stand here
    for (const auto& one : day.Market(2))
        if (const auto& it = one->Of(); it.kind == HongKongWarrant && !day.Market().All()[static_cast<size_t>(it.underlying)].IsIndex())
            links[it.underlying] += "," + it.code;
    std::string text;
    for (const auto& [underlying, warrants] : links)
        text += day.Market().All()[static_cast<size_t>(underlying)].code + ":" + warrants.substr(1) + "\r\n";
    return text;
}

std::string HongKongBlocks(const CTradingDay& day)
{
    std::string text = "#恒指权证\r\n#股本权证\r\n#新上市权证\r\n#蓝筹股\r\n";
    std::string mainland = "#红筹股\r\n";
    int place = 0;
    for (const auto& one : day.Market(2))
        if (const auto& it = one->Of(); it.market == HongKongMainBoard && place < 80)
            (place++ % 2 ? mainland : text) += it.code + "\r\n";
    return text + mainland;
}

// Shares that live on what a futures product is made of.
std::string ProductShares(const CTradingDay& day)
{
    constexpr std::pair<const char*, int> products[] = { { "CU", 35 }, { "AL", 35 }, { "ZN", 35 }, { "PB", 35 }, { "AU", 35 }, { "RB", 2 },
        { "FU", 4 }, { "RU", 46 }, { "SR", 13 }, { "CF", 14 }, { "TA", 26 }, { "M", 16 }, { "Y", 13 }, { "C", 16 }, { "J", 19 },
        { "L", 18 }, { "V", 18 } };
    std::string text;
    for (const auto& [product, industry] : products) {
        int count = 0;
        for (const auto& one : day.All())
            if (const auto& it = one->Of(); it.kind == Share && it.industry == industry && (it.seed >> 8) % 3 == 0 && count++ < 12)
                text += text::Format("%d|%s|%d|%s\r\n", count, product, it.market, it.code.c_str());
    }
    return text;
}

std::vector<const CInstrumentDay*> OpenFunds(const CTradingDay& day)
{
    std::vector<const CInstrumentDay*> funds;
    for (const auto& one : day.Market(2))
        if (one->Of().IsOpenFund())
            funds.push_back(one.get());
    return funds;
}

// Numbers in the fund classes of the classification file.
enum FundType { StockFund = 1, MixedFund, CashFund };
enum FundStyle { GrowthStyle = 1, ValueStyle, BalancedStyle, IncomeStyle };
constexpr int FundCompanies = 8;

std::string FundCompanyCode(int number) { return text::Format("%06d", number); }

std::string FundCompanyName(int number)
{
    CNameMaker names(FundCompanies);
    std::string place;
    for (int i = 0; i < number; ++i)
        place = names.Place();
    return place + "基金";
}

std::string FundInfo(const CTradingDay& day)
{
    std::vector<FundInfoRecord> records;
    for (const auto* fund : OpenFunds(day))
        records.push_back(FundInfoOf(*fund));
    return EncipherRecords(records, FundKey);
}

// The ten largest holdings of a fund, out of the larger companies.
FundHoldRecord HoldingsOf(const CTradingDay& day, const Instrument& fund, double size)
{
    static constexpr int Draws = 60;
    static constexpr double LargestStake = 0.05; // of a company's capital
    CChance chance(CChance::Mix(fund.seed, "holdings"));
    FundHoldRecord record {};
    text::SetField(record.code, fund.code);
    const auto all = day.All();
    double part = 0.09;
    for (int i = 0; i < Draws && record.count < FundHoldingMaximum; ++i) {
        const auto& one = *all[static_cast<size_t>(chance.Below(static_cast<int>(all.size())))];
        if (one.Of().kind != Share || one.Of().totalShares < 60000)
            continue;
        const double price = static_cast<double>(one.Bar().reference) / one.Of().divisor;
        auto& holding = record.holdings[record.count];
        text::SetField(holding.code, one.Of().code);
        const double lots = std::round(std::min(size * part / price, one.Bar().totalShares * 10000 * LargestStake) / one.Of().lotSize);
        holding.shares = static_cast<float>(lots * one.Of().lotSize);
        holding.value = static_cast<float>(holding.shares * price);
        holding.previousShares = static_cast<float>(std::round(lots * chance.Between(0.6, 1.3)) * one.Of().lotSize);
        record.count = static_cast<std::int16_t>(record.count + 1);
        part *= chance.Between(0.75, 0.98);
    }
    std::stable_sort(
        record.holdings, record.holdings + record.count, [](const FundHolding& a, const FundHolding& b) { return a.value > b.value; });
    return record;
}

std::string FundHoldings(const CTradingDay& day)
{
    std::vector<FundHoldRecord> records;
    for (const auto* fund : OpenFunds(day))
        if (fund->Of().kind == OpenFund)
            records.push_back(FundHoldingsOf(day, *fund));
    return EncipherRecords(records, FundKey);
}

std::string FundDividends(const CTradingDay& day)
{
    std::vector<FundDivRecord> records;
    for (const auto* fund : OpenFunds(day)) {
        const double cash = FundDividendOf(fund->Of(), day.Date());
        if (cash <= 0)
            continue;
        FundDivRecord record {};
        text::SetField(record.code, fund->Of().code);
        record.cash = static_cast<float>(cash * 100); // for 100 units
        record.date = FundPayDate;
        records.push_back(record);
    }
    return EncipherRecords(records, FundKey);
}

std::vector<const CInstrumentDay*> ListedFunds(const CTradingDay& day)
{
    std::vector<const CInstrumentDay*> funds;
    for (const auto& one : day.All())
        if (one->Of().IsListedFund())
            funds.push_back(one.get());
    return funds;
}

double SizeOf(const CInstrumentDay& fund)
{
    return static_cast<double>(fund.Bar().totalShares) * fund.Bar().reference / fund.Of().divisor * 10000;
}

FundBaseRecord BaseOf(const CTradingDay& day, const CInstrumentDay& fund)
{
    const auto& it = fund.Of();
    CChance chance(CChance::Mix(it.seed, "base"));
    struct Kind
    {
        FundBaseRecord::Kind kind;
        const char *type, *style;
    };
    const bool isMoney = it.kind == MoneyFund;
    const auto [kind, type, style] = isMoney ? Kind { FundBaseRecord::MoneyMarket, "货币型", "收益型" }
        : it.name.ends_with("ETF")           ? Kind { FundBaseRecord::OpenEnd, "指数型", "被动型" }
        : it.name.ends_with("LOF")           ? Kind { FundBaseRecord::OpenEnd, "股票型", "成长型" }
        : it.kind != OpenFund                ? Kind { FundBaseRecord::ClosedEnd, "混合型", "平衡型" }
        : it.name.ends_with("混合")          ? Kind { FundBaseRecord::OpenEnd, "混合型", "成长型" }
                                             : Kind { FundBaseRecord::OpenEnd, "股票型", "价值型" };
    const auto figure = [&chance](double base, double low, double high) { return static_cast<float>(base * chance.Between(low, high)); };
    FundBaseRecord record {};
    text::SetField(record.code, it.code);
    text::SetField(record.name, it.name);
    record.kind = kind;
    text::SetField(record.company, FundManagerOf(fund));
    text::SetField(record.investmentType, type);
    text::SetField(record.investmentAttribute, style);
    record.date = day.Market().Calendar().DateOf(day.Day() - 1);
    const double price = static_cast<double>(fund.Bar().reference) / it.divisor;
    const auto past = fund.PastDays();
    const double before = past.empty() ? price : static_cast<double>(past.back().reference) / it.divisor;
    record.netValue = static_cast<float>(isMoney ? DailyIncomeOf(price) : price);
    record.previousNetValue = static_cast<float>(isMoney ? DailyIncomeOf(before) : before);
    record.accumulatedValue = isMoney ? static_cast<float>(price)
        : it.kind == OpenFund         ? static_cast<float>(price + FundDividendOf(it, day.Date()))
                                      : figure(price, 1, 2.4);
    record.units = fund.Bar().totalShares * 10000;
    record.size = isMoney ? record.units : static_cast<float>(SizeOf(fund));
    record.previousSize = figure(record.size, 0.8, 1.2);
    record.stockRatio = isMoney ? 0 : figure(1, 72, 95);
    return record;
}

std::string FundBase(const CTradingDay& day)
{
    std::vector<FundBaseRecord> records;
    for (const auto& funds : { ListedFunds(day), OpenFunds(day) })
        for (const auto* fund : funds)
            records.push_back(BaseOf(day, *fund));
    return EncipherRecords(records, FundBaseKey);
}

std::string HoldingsOfAllFunds(const CTradingDay& day)
{
    std::vector<FundHoldRecord> records;
    for (const auto& funds : { ListedFunds(day), OpenFunds(day) })
        for (const auto* fund : funds)
            if (fund->Of().kind != MoneyFund)
                records.push_back(FundHoldingsOf(day, *fund));
    return EncipherRecords(records, FundBaseKey);
}

constexpr int SeatCount = 200, BrokerCount = 50;

std::string BrokerSeats(const CTradingDay&)
{
    std::string text;
    for (int seat = 1; seat <= SeatCount; ++seat)
        text += text::Format("%d,%d,%d\r\n", 1 + seat % BrokerCount, 0, seat);
    return text;
}

std::string Brokers(const CTradingDay&)
{
    std::string text;
    CNameMaker names(5);
    for (int broker = 1; broker <= BrokerCount; ++broker) {
        const auto name = names.Place();
        text += text::Format("%d,%s证券,%s证券有限公司\r\n", broker, name.c_str(), name.c_str());
    }
    return text;
}

std::string MarketRules(const CTradingDay&) { return "[RULE]\r\nCYBZDRatio=0.10\r\nSHGZ_XS3=0\r\n"; }

std::string InformationHarbour(const CTradingDay&) { return "交易日历|info/calendar.txt\r\n板块说明|info/blocks.txt\r\n"; }

std::string TradingDays(const CTradingDay& day)
{
    const auto& calendar = day.Market().Calendar();
    std::string text = "近期交易日\r\n\r\n";
    for (int i = day.Day(); i < std::min(day.Day() + 30, calendar.Count()); ++i)
        text += text::Format("%d\r\n", calendar.DateOf(i));
    return text;
}

std::string BlockNotes(const CTradingDay&)
{
    std::string text = "概念板块\r\n\r\n";
    for (const auto& plan : ConceptPlans())
        text += std::string(plan.name) + "\r\n";
    return text;
}

// Above the quote grid of an edition with script pages: one tab, and the table that it shows.
std::string ScriptTabs(const CTradingDay&)
{
    return R"(<tabs><group text="专题" color="1">
        <item text="大盘股"><page name="large" text="大盘股" tip="总股本最大的公司"/></item>
        <item text="财务比率"><page name="比率" text="财务比率" tip="净资产收益率和股东权益比" domain="1"/></item>
    </group></tabs>)";
}

std::string LargeCompanies(const CTradingDay& day)
{
    constexpr double leastShares = 500000; // in units of 10,000
    std::string rows;
    for (const auto& one : day.All())
        if (const auto& it = one->Of(); it.kind == Share && one->Bar().totalShares >= leastShares)
            rows += text::Format("<row code=\"%s\" market=\"%d\" 名称=\"%s\" 总股本亿=\"%.2f\"/>\r\n", it.code.c_str(), it.market,
                it.name.c_str(), one->Bar().totalShares / 10000);
    return "<table>\r\n" + rows + "</table>\r\n";
}

struct File
{
    const char* remote; // as terminals ask for it; null when it comes within the archive below
    const char* cached; // its name in their cache; null when they don't keep it
    std::string (*make)(const CTradingDay& day);
};
constexpr File reference[] = {
    { "qzvhy.cfg", "qzvhy.cfg", Industry },
    { "qzvzsbase.cfg", "qzvzsbase.cfg", IndexBases },
    { nullptr, "qzvzs.cfg", IndexConfiguration },
    { nullptr, "importzs.cfg", ImportedIndexes },
    { nullptr, "hqrule.dat", MarketRules },
    { nullptr, "relation.dat", Relations },
    { nullptr, "profile.dat", FormerNames },
    { nullptr, "pttab.dat", DelistedTable },
    { nullptr, "hkblock.dat", HongKongBlocks },
    { nullptr, "jjbase.dat", FundBase },
    { nullptr, "jjhold.dat", HoldingsOfAllFunds },
    { nullptr, "brkseat.dat", BrokerSeats },
    { nullptr, "brkcomp.dat", Brokers },
    { "qzvbase/code2gp.dat", "code2gp.dat", ProductShares },
    { "qzvbase/hkcwdata.dat", "hkcwdata.dat", HongKongFinance },
    { "qzvbase/hkqxinfo.dat", "hkqxinfo.dat", HongKongEvents },
    { "qzvbase/hkqzinfo.dat", "hkqzinfo.dat", HongKongWarrants },
    { "cfg/linktable.txt", "linktable.txt", WarrantLinks },
    { "qzvbase/fundinfo.dat", "fundinfo.dat", FundInfo },
    { "qzvbase/funddiv.dat", "funddiv.dat", FundDividends },
    { "qzvbase/fundhold.dat", "fundhold.dat", FundHoldings },
    { "xml/vorn_std.xml", nullptr, ScriptTabs },
    { "xml/vorn_std_large.xml", nullptr, LargeCompanies },
    { "infoharbor.lst", nullptr, InformationHarbour },
    { "info/calendar.txt", nullptr, TradingDays },
    { "info/blocks.txt", nullptr, BlockNotes },
};
constexpr std::string_view fundFiles[] = { "jjbase.dat", "jjhold.dat" };

template <typename Holds>
std::string MakeArchive(const CTradingDay& day, int newsCategories, bool isOver, Holds holds)
{
    CZipWriter archive;
    for (const auto& file : reference)
        if (holds(file))
            archive.Add(file.cached, file.make(day));
    for (int category = 0; category < newsCategories; ++category)
        archive.Add(NewsFileName(category), NewsFileOfHost(day, category, isOver));
    return archive.Finish();
}

// "vipdoc/sh/lday/sh600000.day" of the main markets, "data/day/47#IFL0.day" of the others: all days that are over.
std::string WholeDayFile(const CTradingDay& day, std::string_view name)
{
    constexpr std::string_view Ending = ".day", Extended = "data/day/";
    if (!name.ends_with(Ending))
        return {};
    name.remove_suffix(Ending.size());
    const Instrument* it = nullptr;
    for (int market : { 0, 1 }) {
        const std::string beginning = market == 0 ? "vipdoc/sz/lday/sz" : "vipdoc/sh/lday/sh";
        if (name.starts_with(beginning))
            it = day.Market().Find(market, name.substr(beginning.size()));
    }
    if (const auto mark = name.find('#'); name.starts_with(Extended) && mark != std::string_view::npos)
        it = day.Market().Find(text::ToInt(name.substr(Extended.size())), name.substr(mark + 1));
    if (!it)
        return {};
    const CInstrumentDay* today = day.Find(it->number);
    return CMarketFiles::DayFile(day.Market(), *it, day.Market().HistoryOf(*it, (today ? today->Bar().day : day.Day()) - 1).bars);
}

} // namespace

double IndexEarningsRatio(const CTradingDay& day, const Instrument& index) { return Sum(day, index).EarningsRatio(); }

HongKongFigures HongKongFiguresOf(const CTradingDay& day, const CInstrumentDay& company)
{
    CChance chance(CChance::Mix(company.Of().seed, "company"));
    const double price = UsualPriceOf(company);
    return { .reportDate = LastReport(day.Date()).year * 10000 + 630,
        .shares = company.Bar().totalShares,
        .earnings = price / chance.Between(6, 40),
        .netAssets = price / chance.Between(0.5, 3),
        .margin = chance.Between(0.05, 0.35),
        .equity = chance.Between(0.3, 0.75) };
}

FundInfoRecord FundInfoOf(const CInstrumentDay& fund)
{
    const auto& it = fund.Of();
    CChance chance(CChance::Mix(it.seed, "fund"));
    FundInfoRecord record {};
    text::SetField(record.code, it.code);
    const bool isMoney = it.kind == MoneyFund, isMixed = it.name.ends_with("混合");
    text::SetField(record.type, std::to_string(isMoney ? CashFund : isMixed ? MixedFund : StockFund));
    text::SetField(record.product, "1");
    text::SetField(record.style, std::to_string(isMoney ? IncomeStyle : isMixed ? GrowthStyle : ValueStyle));
    text::SetField(record.company, FundCompanyCode(1 + chance.Below(FundCompanies)));
    record.phase = 3;
    record.inceptionDate = (2005 + chance.Below(14)) * 10000 + 100 * (1 + chance.Below(12)) + 1 + chance.Below(28);
    record.households = 2000 + chance.Below(60000);
    text::SetField(record.manager, CNameMaker(it.seed).Person());
    record.latestUnits = fund.Bar().totalShares * 10000;
    record.size = record.latestUnits * (isMoney ? 1 : static_cast<float>(fund.Bar().reference) / static_cast<float>(it.divisor));
    return record;
}

std::string FundManagerOf(const CInstrumentDay& fund)
{
    return FundCompanyName(text::ToInt(text::Field(FundInfoOf(fund).company))) + "管理公司";
}

FundHoldRecord FundHoldingsOf(const CTradingDay& day, const CInstrumentDay& fund)
{
    return HoldingsOf(day, fund.Of(), static_cast<double>(fund.Bar().totalShares) * fund.Bar().reference / fund.Of().divisor * 10000);
}

std::string CMarketFiles::HostFile(std::string_view name, bool isOver) const
{
    for (const char* block : { "block_gn.dat", "block_fg.dat", "block_zs.dat" })
        if (name == block)
            return BlockFile(name);
    if (name == "zhb.zip")
        return MakeArchive(m_day, NewsCategoryCount, isOver, [](const File& file) { return !file.remote; });
    if (name == "jjbase.zip")
        return MakeArchive(m_day, 0, isOver,
            [](const File& file) { return file.cached && std::ranges::find(fundFiles, file.cached) != std::end(fundFiles); });
    if (auto days = WholeDayFile(m_day, name); !days.empty())
        return days;
    const auto file = std::ranges::find_if(reference, [&](const File& one) { return one.remote && name == one.remote; });
    return file == std::end(reference) ? std::string() : file->make(m_day);
}

std::vector<CMarketFiles::NamedFile> CMarketFiles::CacheFiles() const
{
    std::vector<NamedFile> all;
    for (const char* block : { "block_gn.dat", "block_fg.dat", "block_zs.dat" })
        all.push_back({ block, BlockFile(block) });
    for (const auto& file : reference)
        if (file.cached)
            all.push_back({ file.cached, file.make(m_day) });
    return all;
}

std::vector<CMarketFiles::NamedFile> CMarketFiles::ExtendedFiles() const
{
    const auto tables = ExtendedTablesOf(m_day);
    const auto bytes = [](const auto& rows) {
        return std::string(reinterpret_cast<const char*>(rows.data()), rows.size() * sizeof rows[0]);
    };
    return { { "ds_code.dat", std::string(reinterpret_cast<const char*>(&tables.header), sizeof tables.header) + bytes(tables.codes) },
        { "ds_time.dat", bytes(tables.times) }, { "ds_mrk.dat", bytes(tables.markets) } };
}

std::string CMarketFiles::Classifications()
{
    std::string text = "#ZJHHY\r\n";
    constexpr std::pair<char, const char*> letters[] = { { 'A', "农林牧渔业" }, { 'B', "采矿业" }, { 'C', "制造业" },
        { 'D', "电力燃气及水" }, { 'E', "建筑业" }, { 'F', "批发和零售" }, { 'G', "交通运输仓储" }, { 'H', "住宿和餐饮" },
        { 'I', "信息技术业" }, { 'J', "金融业" }, { 'K', "房地产业" }, { 'N', "环境治理业" }, { 'R', "文化体育娱乐" }, { 'S', "综合类" } };
    for (const auto& [letter, name] : letters) {
        text += text::Format("%c|%s\r\n", letter, name);
        for (const auto& industry : Industries())
            if (industry.authority[0] == letter)
                text += text::Format("%s|%s\r\n", industry.authority, industry.name);
    }
    struct Scheme
    {
        const char* name;
        std::string (*group)(int group);
        std::string (*code)(int industry, bool isBranch);
    };
    constexpr Scheme schemes[] = {
        { "QZVNHY", OwnGroupCode, OwnClassCode },
        { "SWHY", SecondGroupCode, SecondClassCode },
    };
    for (const auto& scheme : schemes) {
        text += text::Format("#%s\r\n", scheme.name);
        for (int group = 0; group < std::ssize(IndustryGroups()); ++group) {
            text += scheme.group(group) + "|" + IndustryGroups()[static_cast<size_t>(group)] + "\r\n";
            for (int i = 0; i < std::ssize(Industries()); ++i) {
                const auto& industry = Industries()[static_cast<size_t>(i)];
                if (industry.group != group)
                    continue;
                for (bool isBranch : { false, true })
                    text += scheme.code(i, isBranch) + "|" + industry.name + "\r\n";
            }
        }
    }
    text += "#FUND_LB\r\n1|股票型\r\n2|混合型\r\n3|货币型\r\n##\r\n"
            "#FUND_TZLB\r\n1|开放式\r\n##\r\n"
            "#FUND_TZStyle\r\n1|成长型\r\n2|价值型\r\n3|平衡型\r\n4|收益型\r\n##\r\n"
            "#FUND_Company\r\n";
    for (int i = 1; i <= FundCompanies; ++i)
        text += FundCompanyCode(i) + "|" + FundCompanyName(i) + "\r\n";
    return text + "##\r\n";
}
