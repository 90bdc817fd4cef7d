/*
 * Makes the complete list of instruments from a seed, a size and a date. CInstrumentMaker first
 * adds the two exchanges' indexes, runs of codes and fund values and sorts them, then appends the
 * extended markets, numbers everything and at last links warrants and H shares to what they
 * follow. Chance comes from the seed mixed with market, code or product, so that what is drawn for
 * one instrument hardly depends on the others; only the names come from a shared maker. At the
 * end, Instrument rounds prices to the steps in which they may be quoted.
 */
#include "quotehost/Instruments.h"

#include "data/records/ExtendedMarkets.h"
#include "data/records/Records.h"
#include "platform/base/Text.h"
#include "quotehost/Blocks.h"
#include "quotehost/Chance.h"
#include "quotehost/Futures.h"
#include "quotehost/Industries.h"
#include "quotehost/InstrumentTables.h"
#include "quotehost/Names.h"
#include "quotehost/TradingCalendar.h"

#include <algorithm>
#include <cmath>

namespace
{

using enum InstrumentKind;

// Made at the first call and shared from then on.
const CTradingCalendar& Calendar()
{
    static const CTradingCalendar calendar;
    return calendar;
}

// Codes that pages open by themselves.
constexpr std::string_view always[] = { "000001", "159901", "200011", "601398", "600000", "510050", "010107", "900901", "204001",
    "131800" };

// One exchange-traded fund has split its units, another one has merged them.
struct Split
{
    std::string_view code;
    double units; // that each one became
};
// Both are on multiples of 18 in the run from 159901, so a small market has them too.
constexpr Split splits[] = { { "159919", 2 }, { "159937", 0.5 } };

// When Hong Kong's warrants of two years before have expired, others are listed.
int FirstDayOfWarrants(int oddYear) { return Calendar().DayOf(oddYear * 10000 + Instrument::ExpiryInYear) + 1; }

int YearOfWarrants(int date)
{
    // Setting the lowest bit makes an even year the next odd one: 2024 becomes 2025. As the
    // warrants of 2025 aren't listed by then, the result steps back to 2023.
    const int oddYear = date / 10000 | 1;
    return Calendar().DayOf(date) < FirstDayOfWarrants(oddYear) ? oddYear - 2 : oddYear;
}

// Good for one call of Make(), which moves the list out.
class CInstrumentMaker
{
public:
    CInstrumentMaker(std::uint64_t seed, bool isSmall, int date)
        : m_seed(seed), m_isSmall(isSmall), m_date(date), m_warrantYear(YearOfWarrants(date)), m_names(CChance::Mix(seed, "names"))
    {}

    std::vector<Instrument> Make()
    {
        for (const auto& plan : IndexPlans())
            AddIndex(plan);
        AddBlockIndexes();
        for (const auto& run : CodeRuns())
            AddRun(run);
        // Copies funds, so the runs must be there already.
        AddFundValues();
        // Sorts only the two exchanges, by market and code. What is added from here on keeps the
        // order in which it is made.
        std::ranges::stable_sort(
            m_all, [](const auto& a, const auto& b) { return std::tie(a.market, a.code) < std::tie(b.market, b.code); });
        AddWorld();
        AddHongKong();
        AddFunds();
        AddFutures();
        // A number is a position in the list. The links below store such numbers, so nothing may
        // be added or moved after this.
        for (size_t i = 0; i < m_all.size(); ++i)
            m_all[i].number = static_cast<int>(i);
        LinkWarrants();
        // Has to come before the Hong Kong warrants, which pass over shares that have a twin and
        // take their names from the others.
        LinkHShares();
        LinkHongKongWarrants();
        return std::move(m_all);
    }

private:
    // The reference points into the list and holds only until the next instrument is added.
    Instrument& Add(int market, std::string code, std::string name, InstrumentKind kind, int decimals)
    {
        auto& it = m_all.emplace_back();
        it.market = static_cast<std::uint8_t>(market);
        // Mixed from market and code alone, so an instrument keeps its seed whatever else is in
        // the list. It must be read before the code is moved away.
        it.seed = CChance::Mix(CChance::Mix(m_seed, static_cast<std::uint64_t>(market)), code);
        it.code = std::move(code);
        it.name = std::move(name);
        it.kind = kind;
        it.decimals = decimals;
        // Four decimals give 10000, three give 1000; two or fewer are all counted in hundredths.
        // Rounding keeps an inexact power from losing one.
        it.divisor = decimals > 2 ? static_cast<int>(std::lround(std::pow(10, decimals))) : 100;
        return it;
    }

    void AddIndex(const IndexPlan& plan)
    {
        auto& it = Add(plan.market, plan.code, plan.name, Index, 2);
        // The same mix that Add() makes for the twin itself in Shanghai's list, so both walk
        // alike: 399300 gets the seed of 000300.
        if (plan.twin)
            it.seed = CChance::Mix(CChance::Mix(m_seed, Shanghai), plan.twin);
        it.basePrice = plan.level;
        it.rule = plan.rule;
        it.argument = plan.argument;
    }

    // Indexes of the regions, industries, concepts and styles, in this order of codes.
    void AddBlockIndexes()
    {
        const auto add = [&](int code, const char* name, IndexRule rule, int argument) {
            // A small market has the first four of each kind.
            if (m_isSmall && argument > 3)
                return;
            auto& it = Add(Shanghai, text::Format("%06d", code), name, Index, 2);
            it.basePrice = 1000;
            it.rule = rule;
            it.argument = argument;
        };
        // Each kind has a range of its own: 32 regions end at 880232 and 52 industries at 880352,
        // before the next kind begins.
        for (int i = 0; i < std::ssize(Regions()); ++i)
            add(880201 + i, Regions()[i], IndexRule::Region, i);
        for (int i = 0; i < std::ssize(Industries()); ++i)
            add(880301 + i, Industries()[i].name, IndexRule::Industry, i);
        for (int i = 0; i < std::ssize(ConceptPlans()); ++i)
            add(880501 + i, ConceptPlans()[i].name, IndexRule::Concept, i);
        for (int i = 0; i < std::ssize(StylePlans()); ++i)
            add(880801 + i, StylePlans()[i].name, IndexRule::Style, i);
    }

    void AddRun(const CodeRun& run)
    {
        for (int i = 0; i < run.count; ++i) {
            const auto code = text::Format("%06d", run.first + i * run.step);
            // The 10 added to the market gives a different sequence from the instrument's own
            // seed, which other draws start from.
            CChance chance(CChance::Mix(CChance::Mix(m_seed, run.market + 10), code));
            // Made even if a small market then drops it: m_names is asked for the same names in
            // the same order, so the shares that stay are called the same in both sizes.
            auto it = MakeOne(run, code, i, chance);
            if (!m_isSmall || i % run.sample == 0 || std::ranges::find(always, code) != std::end(always))
                m_all.push_back(std::move(it));
        }
    }

    // Shanghai tells the value of an exchange-traded fund under the next code, which walks with it and hardly trades.
    void AddFundValues()
    {
        // Collected apart, because growing m_all inside the loop would invalidate the references
        // to it.
        std::vector<Instrument> values;
        for (const Instrument& fund : m_all) {
            if (fund.market != Shanghai || !fund.code.starts_with("510"))
                continue;
            // The copy takes over the seed and the price too; that is why both walk together. The
            // codes on 510 end in 0, so 510050 becomes 510051.
            Instrument& value = values.emplace_back(fund);
            value.code.back() = '1';
            value.name = text::Replace(fund.name, "ETF", "申赎");
            value.turnover = 1e-9;
        }
        m_all.insert(m_all.end(), values.begin(), values.end());
    }

    Instrument MakeOne(const CodeRun& run, const std::string& code, int position, CChance& chance)
    {
        // Uses Add() for the seed and the common fields, then takes the instrument out again;
        // AddRun() decides whether it stays.
        Add(run.market, code, {}, run.kind, 2);
        auto it = std::move(m_all.back());
        m_all.pop_back();
        switch (run.kind) {
        case Share:
        case ForeignShare:
        case TransferShare: MakeShare(it, chance); break;
        case Fund: MakeFund(it, chance); break;
        case Warrant: MakeWarrant(it, chance); break;
        default: MakeBond(it, position, chance);
        }
        // The decimals may have changed since Add(), which was told 2, so the divisor is worked
        // out again.
        it.divisor = it.decimals == 3 ? 1000 : 100;
        return it;
    }

    // The draws come from one sequence: one more or one less changes every later value of the
    // share. The order of the steps matters as well, since volatility, turnover and the special
    // mark depend on the final number of shares.
    void MakeShare(Instrument& it, CChance& chance)
    {
        const bool isGiant = it.code.starts_with("601") && chance.Hits(0.3);
        // Three well-known codes are always in industry 0, the financial one.
        it.industry =
            it.code == "601398" || it.code == "600000" || it.code == "000001" ? 0 : chance.Below(static_cast<int>(Industries().size()));
        const int word = chance.Below(WordsOfIndustry);
        it.region = chance.Below(static_cast<int>(Regions().size()));
        it.name = m_names.Company(it.industry, word);
        // Spread evenly on a logarithmic scale around exp(11.1), about 66000, or about 794000 for
        // a giant. The price is made in the same way around exp(2.45), about 11.6, and held
        // between 2.2 and 160.
        it.totalShares = std::exp(11.1 + 0.75 * chance.Normal()) * (isGiant ? 12 : 1);
        it.basePrice = std::clamp(std::exp(2.45 + 0.75 * chance.Normal()) * (isGiant ? 0.6 : 1), 2.2, 160.0);
        if (it.industry == 0 && it.code[0] != '3')
            it.totalShares *= 6;
        // The two fixed banks replace what was drawn, including the sixfold size of financial
        // companies.
        if (it.code == "601398")
            it.name = "鹭江银行", it.totalShares = 26000000, it.basePrice = 4.9;
        if (it.code == "600000")
            it.name = "沅浦银行", it.totalShares = 2100000, it.basePrice = 10.4;
        it.totalShares = std::round(it.totalShares);
        // A draw of 1 or more means that all shares float; 0.5 means half of them.
        it.floatShares = std::round(it.totalShares * std::min(1.0, chance.Between(0.35, 1.3)));
        it.volatility = chance.Between(0.011, 0.022) * (it.totalShares > 1e6 ? 0.6 : 1);
        it.beta = chance.Between(0.75, 1.35) * (it.totalShares > 1e6 ? 0.8 : 1);
        // Large companies change hands more slowly: with 1000000 shares the factor is 0.1 to the
        // power of 0.35, about 0.45.
        it.turnover = chance.Between(0.006, 0.03) * std::pow(100000 / it.totalShares, 0.35);
        it.isSpecial = it.kind == Share && chance.Hits(0.03) && it.totalShares < 200000;
        // substr() counts bytes, and the characters of these names take two each, so 4 keeps the
        // first two characters.
        if (it.isSpecial)
            it.name = (chance.Hits(0.4) ? "*ST" : "ST") + it.name.substr(0, 4);
        if (it.kind == ForeignShare) {
            it.name = it.name.substr(0, 4) + (it.market == Shanghai ? "Ｂ股" : "Ｂ");
            it.decimals = it.market == Shanghai ? 3 : 2;
            // A drawn price of 10 becomes 0.9 in Shanghai and 6 in Shenzhen.
            it.basePrice *= it.market == Shanghai ? 0.09 : 0.6;
            it.turnover *= 0.25;
        }
        if (it.kind == TransferShare)
            it.turnover *= 0.1, it.basePrice = chance.Between(0.8, 6), it.name = it.name.substr(0, 6) + "5";
        // Only ordinary shares may come late; the other two kinds are there from the first day.
        ChooseListing(it, chance, it.kind == Share ? 0.24 : 0);
        // Dates are written as year, month and day in one number, so 10000 less is the same day a
        // year earlier: for 20240610, shares listed after 20230610 and before that day are new.
        it.isNew = it.listingDate > m_date - 10000 && it.listingDate < m_date;
    }

    void MakeFund(Instrument& it, CChance& chance)
    {
        const bool isExchangeTraded = it.code.starts_with("51") || it.code.starts_with("159");
        it.decimals = 3;
        it.name = m_names.Place() + (isExchangeTraded ? "ETF" : it.code[0] == '1' && it.code[1] == '6' ? "LOF" : "基金");
        it.basePrice = isExchangeTraded ? chance.Between(0.7, 4.5) : chance.Between(0.6, 2.2);
        it.totalShares = it.floatShares = std::round(std::exp(11.2 + chance.Normal()));
        it.volatility = isExchangeTraded ? 0.003 : 0.007;
        it.beta = chance.Between(0.6, 1.1);
        it.turnover = isExchangeTraded ? chance.Between(0.01, 0.08) : chance.Between(0.001, 0.01);
        const auto plan = std::ranges::find(splits, it.code, &Split::code);
        // A fund that splits gets no late listing.
        ChooseListing(it, chance, plan == std::end(splits) ? 0.2 : 0);
        if (plan != std::end(splits)) {
            it.split = plan->units;
            // The fund starts at the level before its split: with 2 units for 1, a drawn price of
            // 1.5 becomes 3 and the number of units is halved. Price times units stays the same
            // apart from rounding.
            it.basePrice *= it.split;
            it.totalShares = it.floatShares = std::round(it.totalShares / it.split);
        }
    }

    void MakeWarrant(Instrument& it, CChance& chance)
    {
        it.decimals = 3;
        it.name = m_names.Place() + "CWB1";
        it.basePrice = chance.Between(0.6, 4);
        it.totalShares = it.floatShares = std::round(chance.Between(8000, 60000));
        it.volatility = 0.03;
        it.beta = 2;
        it.turnover = chance.Between(0.2, 0.9);
        // Dates from the listing in 2025 on all keep 2025; an earlier date takes its own, earlier
        // year, so that the warrants are already listed then.
        ListWarrant(it, std::min(m_warrantYear, UsualWarrantYear)); // it never expires: paper accounts may hold it
    }

    static void ListWarrant(Instrument& it, int year)
    {
        // The day and the date must always be set together.
        it.listedDay = FirstDayOfWarrants(year);
        it.listingDate = Calendar().DateOf(it.listedDay);
    }

    void MakeBond(Instrument& it, int position, CChance& chance)
    {
        constexpr int repoDays[] = { 1, 2, 3, 4, 7, 14, 28, 91, 182 };
        // A repo has three decimals in both markets, other bonds only in Shenzhen.
        it.decimals = it.market == Shenzhen || it.kind == Repo ? 3 : 2;
        it.lotSize = 10;
        it.beta = 0.01;
        it.volatility = 0.0008;
        it.basePrice = chance.Between(97, 106);
        it.turnover = 0.002;
        it.totalShares = it.floatShares = std::round(chance.Between(500, 30000));
        if (it.kind == Repo) {
            // Position 3 is the term of 4 days: GC004 in Shanghai, with a base of 2.2 + 0.15 =
            // 2.35.
            it.name = text::Format(it.market == Shanghai ? "GC%03d" : "Ｒ-%03d", repoDays[position % 9]);
            it.basePrice = 2.2 + 0.05 * position;
            it.volatility = 0.12;
            it.beta = 0;
            it.turnover = 0.5;
        } else if (it.kind == Convertible)
            it.name = m_names.Place() + "转债", it.basePrice = chance.Between(102, 150), it.volatility = 0.009, it.beta = 0.4,
            it.turnover = 0.05;
        else if (it.IsTreasury())
            it.name = text::Format("%02d国债%02d", 10 + chance.Below(10), 1 + chance.Below(24));
        else
            it.name = text::Format("%02d", 12 + chance.Below(9)) + m_names.Place() + text::Format("%02d", 1 + chance.Below(3));
        ChooseListing(it, chance, 0.15);
    }

    // A part of the list came to the market after its first day: there are always some young shares.
    void ChooseListing(Instrument& it, CChance& chance, double lateShare)
    {
        // Codes that pages open by themselves are never late, whatever is drawn.
        if (chance.Hits(lateShare) && std::ranges::find(always, it.code) == std::end(always)) {
            it.listedDay = 20 + chance.Below(2700);
            it.listingDate = Calendar().DateOf(it.listedDay);
            return;
        }
        // For the rest listedDay keeps its default, which LinkWarrants() reads, when below zero,
        // as listed from the start. Only a date is made up, not before the earliest one for the
        // kind of code.
        const int earliest = it.code[0] == '3' ? 20091030 : it.code.starts_with("002") ? 20040625 : it.kind == Share ? 19920105 : 20030110;
        const int firstYear = earliest / 10000;
        // Days end at 28, so the date exists in every month. In the first year a draw can fall too
        // early: 20090312 for a code with 3 is raised to 20091030.
        it.listingDate =
            std::max(earliest, (firstYear + chance.Below(2020 - firstYear)) * 10000 + (1 + chance.Below(12)) * 100 + 1 + chance.Below(28));
    }

    void AddWorld()
    {
        for (const auto& plan : WorldPlans()) {
            auto& it = Add(plan.market, plan.code, plan.name, plan.kind, plan.decimals);
            it.classNumber = plan.classNumber;
            it.timeRecord = plan.timeRecord;
            it.basePrice = plan.level;
            it.volatility = plan.kind == Currency ? 0.004 : 0.009;
            it.beta = plan.market == HongKongIndexMarket ? 0.7 : 0.15;
            constexpr double mostMoney = 3e9; // a level is no price: a high one must not multiply what is traded
            constexpr double most = 1e7;
            // A level of 33800 gives 88757 units; 1.085 would give far more than most and is cut
            // to it.
            it.totalShares = it.floatShares = it.CountsTurnover() ? most : std::min(most, std::round(mostMoney / plan.level));
            it.turnover = 0.01;
        }
    }

    // The companies that are listed twice take the first codes of Hong Kong's main board. Most H shares are the cheaper ones.
    void LinkHShares()
    {
        constexpr int withHShares = 0; // the concept
        constexpr double yuanPerDollar = 0.87;
        // Walks along the main board while the loop walks along all instruments. When the board is
        // used up, the remaining companies get no twin. Nothing is added meanwhile, so the
        // iterator stays valid.
        auto next = std::ranges::find(m_all, HongKongMainBoard, &Instrument::market);
        for (const Instrument& share : m_all) {
            if (!IsInConcept(share, withHShares) || next == m_all.end() || next->market != HongKongMainBoard)
                continue;
            Instrument& twin = *next++;
            twin.aShare = share.number;
            twin.name = share.name + "股份";
            twin.industry = share.industry;
            // A share at 8.7 yuan is worth 10 dollars; its twin then starts between 6 and 11.
            twin.basePrice = share.basePrice / yuanPerDollar * CChance(twin.seed).Between(0.6, 1.1);
        }
    }

    void AddHongKong()
    {
        const auto add = [&](int market, int code, int stride) {
            CChance chance(CChance::Mix(CChance::Mix(m_seed, "hk"), static_cast<std::uint64_t>(code)));
            const int industry = chance.Below(static_cast<int>(Industries().size()));
            // Named before a small market leaves the share out, so that the names of the following
            // ones don't shift.
            const auto name = m_names.Company(industry, code % WordsOfIndustry)
                + (chance.Hits(0.3)        ? "国际"
                        : chance.Hits(0.4) ? "控股"
                                           : "");
            // With a stride of 30 the small main board has the codes 1, 31, 61 and so on, six in
            // all.
            if (m_isSmall && code % stride != 1)
                return;
            auto& it = Add(market, text::Format("%05d", code), name, HongKongShare, 3);
            it.industry = industry;
            it.classNumber = HongKongClass;
            it.timeRecord = TimeHongKong;
            it.lotSize = chance.Hits(0.5) ? 1000 : 500;
            it.basePrice = std::clamp(std::exp(1.9 + 1.2 * chance.Normal()), 0.2, 400.0);
            it.totalShares = it.floatShares = std::round(std::exp(12.2 + chance.Normal()));
            it.volatility = 0.018;
            it.beta = 0.6;
            it.turnover = chance.Between(0.001, 0.008);
        };
        for (int i = 1; i <= 180; ++i)
            add(HongKongMainBoard, i, 30);
        for (int i = 8001; i <= 8030; ++i)
            add(HongKongGrowthBoard, i, 10);
        // Each year has codes of its own.
        constexpr int codesOfYear = 400, years = 40;
        const int ofIndex = m_isSmall ? 2 : 6;
        // 2025 begins at 10001, 2027 at 10801, and 2023 wraps round to 25201. The 40 added years
        // keep the remainder from going negative for years before 2025. The last of 40 warrants
        // lies 273 above the first, inside the 400 codes of its year.
        const int firstCode = 10001 + (m_warrantYear - UsualWarrantYear + years) % years * codesOfYear;
        for (int i = 0; i < (m_isSmall ? 4 : 40); ++i) {
            // The 恒指 at the start of a name is what LinkHongKongWarrants() later tells index
            // warrants by.
            auto& it = Add(HongKongWarrantMarket, text::Format("%05d", firstCode + i * 7),
                i < ofIndex ? text::Format("恒指认购%02d", i + 1) : m_names.Place() + "认购", HongKongWarrant, 3);
            // About one in four is a put, decided by the seed and so the same each time.
            it.isPut = it.seed % 4 == 0;
            if (it.isPut)
                it.name = text::Replace(it.name, "认购", "认沽");
            it.classNumber = HongKongClass;
            it.timeRecord = TimeHongKong;
            it.lotSize = 10000;
            it.totalShares = it.floatShares = 50000;
            it.turnover = 0.1;
            ListWarrant(it, m_warrantYear);
        }
    }

    // Some follow the index, the others a share. One that is listed twice would change their terms with its new shares.
    void LinkHongKongWarrants()
    {
        // Pointers into m_all hold because nothing is added here. At least one share without a
        // twin must be left to draw from.
        std::vector<const Instrument*> shares;
        for (const Instrument& it : m_all)
            if (it.market == HongKongMainBoard && it.aShare < 0)
                shares.push_back(&it);
        const auto index = std::ranges::find(m_all, "HSI", &Instrument::code);
        for (Instrument& it : m_all) {
            if (it.kind != HongKongWarrant)
                continue;
            if (it.name.starts_with("恒指")) {
                it.underlying = index->number;
                continue;
            }
            const Instrument& share = *shares[static_cast<size_t>(CChance(it.seed).Below(static_cast<int>(shares.size())))];
            it.underlying = share.number;
            // Puts the first two characters of the share in place of the made-up place and keeps
            // the rest, so a put stays 认沽.
            it.name = share.name.substr(0, 4) + it.name.substr(4);
        }
    }

    void AddFunds()
    {
        for (int i = 0; i < (m_isSmall ? 6 : 160); ++i) {
            // Every fifth fund is a money fund. The codes count on across both markets: 000005 is
            // in 34, its neighbours in 33.
            const bool isMoney = i % 5 == 4;
            auto& it = Add(isMoney ? 34 : 33, text::Format("%06d", i + 1), {}, isMoney ? MoneyFund : OpenFund, isMoney ? 3 : 4);
            CChance chance(it.seed);
            it.name = m_names.Place() + (isMoney ? "货币Ａ" : chance.Hits(0.5) ? "成长混合" : "价值股票");
            it.classNumber = isMoney ? MoneyFundClass : OpenFundClass;
            it.timeRecord = TimeFunds;
            it.basePrice = isMoney ? 2.2 : chance.Between(0.8, 3.2); // a money fund is quoted by its yield
            it.volatility = isMoney ? 0.008 : 0.003;
            it.beta = isMoney ? 0 : chance.Between(0.5, 0.95);
            it.totalShares = it.floatShares = std::round(std::exp(11 + chance.Normal()));
            it.turnover = 0;
        }
    }

    void AddFutures()
    {
        for (const auto& product : FuturesProducts()) {
            // A small market keeps the index future, copper and soybean meal.
            if (m_isSmall && product.market != IndexFuturesMarket && std::string_view(product.code) != "CU"
                && std::string_view(product.code) != "M")
                continue;
            struct Series
            {
                const char* code;
                const char* name;
                ContractSeries series;
                // How many months ahead for the Ahead series; those of the index future count 2
                // and 3 where commodities count 3 and 6.
                int place;
            };
            const bool isIndex = product.market == IndexFuturesMarket;
            const Series all[] = {
                { "L9", "指数", ContractSeries::Index, 0 },
                { "L0", "当月连续", ContractSeries::Ahead, 0 },
                { "L1", "下月连续", ContractSeries::Ahead, 1 },
                { "L2", "下季连续", ContractSeries::Ahead, isIndex ? 2 : 3 },
                { "L3", "隔季连续", ContractSeries::Ahead, isIndex ? 3 : 6 },
                { "L4", "主力连续", ContractSeries::Main, 0 },
                { "L8", "主力合约", ContractSeries::Main, 0 },
            };
            for (const auto& series : all)
                AddContract(product, series.code, series.name, series.series, series.place);
            for (int month : ListedMonths(product.market, m_date)) {
                // Months are counted through from year 0: 24293 is 2024 * 12 + 5, which gives
                // "2406".
                const auto digits = text::Format("%02d%02d", month / 12 % 100, month % 12 + 1);
                AddContract(product, digits, digits, ContractSeries::Month, month);
            }
        }
    }

    void AddContract(const FuturesProduct& product, const std::string& code, const std::string& name, ContractSeries series, int argument)
    {
        constexpr double UsualInterest = 8e9; // money in the busiest month of a commodity
        const bool isIndex = product.market == IndexFuturesMarket;
        auto& it = Add(product.market, product.code + code, product.name + name, Future, product.decimals);
        // Replaces the seed of Add(), which has the contract's code in it, so that all contracts
        // and series of a product share one.
        it.seed = CChance::Mix(CChance::Mix(m_seed, "futures"), product.code);
        it.classNumber = FuturesClass;
        it.timeRecord = product.timeRecord;
        // Rounded, as 0.2 * 100 need not be exactly 20.
        it.tick = static_cast<int>(std::lround(product.tick * it.divisor));
        it.lotSize = 1;
        it.multiplier = product.multiplier;
        it.limit = product.limit;
        it.countedSides = isIndex ? 1 : 2;
        it.series = series;
        it.argument = argument;
        it.basePrice = product.price;
        it.volatility = 0.010;
        it.beta = 0.2;
        // Turns the money into contracts: copper at 68000 times 5 gives 8e9 / 340000, about 23529.
        // The index future gets eight times the money.
        it.totalShares = it.floatShares = std::round(UsualInterest * (isIndex ? 8 : 1) / (product.price * product.multiplier));
        it.turnover = 0.8;
        // Only real months have a first day; the continuous series are there throughout.
        if (series == ContractSeries::Month) {
            it.listedDay = FirstDayOfContract(product.market, argument, Calendar(), m_date);
            it.listingDate = Calendar().DateOf(it.listedDay);
        }
    }

    // Every warrant follows a share of its market.
    void LinkWarrants()
    {
        for (auto& it : m_all) {
            if (it.kind != Warrant)
                continue;
            CChance chance(it.seed);
            std::vector<int> shares;
            // Candidates are ordinary shares that were there from the start, so no warrant is
            // older than its share. Special ones are left out.
            for (const auto& share : m_all)
                if (share.kind == Share && share.market == it.market && share.listedDay < 0 && !share.isSpecial)
                    shares.push_back(share.number);
            it.underlying = shares[static_cast<size_t>(chance.Below(static_cast<int>(shares.size())))];
            // The number can serve as an index because Make() has numbered the list by position.
            const auto& share = m_all[static_cast<size_t>(it.underlying)];
            it.name = share.name.substr(0, 4) + "CWB1";
        }
    }

    std::uint64_t m_seed;
    bool m_isSmall;
    int m_date;
    int m_warrantYear; // in which Hong Kong's of that date were listed
    static constexpr int UsualWarrantYear = 2025;
    CNameMaker m_names;
    std::vector<Instrument> m_all;
};

} // namespace

int Instrument::TickAt(int price) const
{
    struct Band
    {
        int below;
        int tick;
    };
    // In thousandths of a Hong Kong dollar.
    static constexpr Band bands[] = { { 250, 1 }, { 500, 5 }, { 10000, 10 }, { 20000, 20 }, { 100000, 50 }, { 200000, 100 },
        { 500000, 200 }, { INT32_MAX, 500 } };
    // Elsewhere the step is fixed for the instrument.
    if (!IsHongKong())
        return tick;
    const Band* band = bands;
    // A limit belongs to the band above it: 249 has a step of 1, 250 one of 5. The last limit is
    // the largest int, which ends the search.
    while (price >= band->below)
        ++band;
    return band->tick;
}

int Instrument::OnTick(double price) const
{
    // The step is chosen by the price before rounding. Instruments of the two exchanges move by
    // single units.
    const int step = IsExtended() ? TickAt(static_cast<int>(price)) : 1;
    // Rounds to the nearest step: a Hong Kong price of 12345 has a step of 20, makes 617 steps and
    // comes out as 12340. A price that would round to zero is raised to one step.
    const int ticks = static_cast<int>(price / step + 0.5);
    return ticks > 0 ? ticks * step : step;
}

// A market made again for a later date keeps its shares, apart from which of them are new; the
// date mainly changes warrants and futures months.
std::vector<Instrument> MakeInstruments(std::uint64_t seed, bool isSmall, int date) { return CInstrumentMaker(seed, isSmall, date).Make(); }
