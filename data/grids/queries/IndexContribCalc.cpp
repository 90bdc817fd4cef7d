/*
 * Works out how many points each member adds to an index or takes from it. The calls have a fixed
 * order: Begin clears everything and sets the base, AddStock collects members, ComputeWeights
 * fixes their weights, and UpdatePrice turns a price into a contribution. Adding a stock voids the
 * weights until they are computed again, and GetEntries stays empty meanwhile. WeighIndex runs the
 * first three steps for one of the known indexes and leaves the prices to its caller.
 */
#include "data/grids/queries/IndexContribCalc.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr int mostMembers = 8000;

enum class Weighing { WholeExchange, FloatShares, BandedShares };
struct KnownIndex
{
    const char* title;
    const char* name; // of the block that lists its members
    int market;
    const char* code;
    const char* otherCode; // hosts number it either way
    Weighing weighing;
};
// The position is the number that GetContribIndexTitle and WeighIndex take, which must lie from 0
// to ContribIndexCount - 1.
constexpr KnownIndex indexes[ContribIndexCount] = {
    { "上证指数", "上证指数", Shanghai, "999999", "000001", Weighing::WholeExchange },
    { "深证成指", "深证成指", Shenzhen, "399001", "", Weighing::FloatShares },
    { "深证综指", "深证综指", Shenzhen, "399106", "", Weighing::WholeExchange },
    { "沪深300指数", "沪深300", Shanghai, "000300", "", Weighing::BandedShares },
    { "中小板指", "中小板指", Shenzhen, "399005", "", Weighing::FloatShares },
    { "创业板指", "创业板指", Shenzhen, "399006", "", Weighing::FloatShares },
};

bool IsBShare(const CodeRecord& code) { return IsBShareKind(GetCodeKind(code.market, text::Field(code.code))); }

// A new listing enters the index of its exchange after two weeks.
bool CountsForExchange(const CodeRecord& code, int market)
{
    constexpr int firstKnownListing = 20000102, waitingDays = 13;
    // A listing 13 days old still waits and one 14 days old counts. Dates before
    // firstKnownListing, 0 among them, skip the wait.
    return code.market == market && IsAOrBShareKind(GetCodeKind(code.market, text::Field(code.code)))
        && (code.listingDate < firstKnownListing || DaysBetween(GetTodayDateInt(), code.listingDate) > waitingDays);
}

IndexList ListMembers(const KnownIndex& index)
{
    if (index.weighing == Weighing::WholeExchange)
        return SelectCodes(mostMembers, [&](const CodeRecord& code) { return CountsForExchange(code, index.market); });
    return GetIndexBlockCodesByName(index.name);
}

// Only A shares count, save for B shares in a whole exchange. In the banded case, 1000 shares less
// 200 H and 100 B leave 700; a float of 175 is a quarter of these, which the band raises to 0.3,
// so 210 shares weigh.
float WeighingShares(const CodeRecord& code, Weighing weighing)
{
    const float aShares = code.finance.totalShares - code.finance.hShares - code.finance.bShares;
    if (weighing == Weighing::WholeExchange) // a company that has B shares alone may tell only their total
        return IsBShare(code) && IsGiven(code.finance.bShares) ? code.finance.bShares : aShares;
    if (!IsGiven(aShares))
        return 0;
    return weighing == Weighing::FloatShares ? code.floatShares : aShares * GetBandedFloatRatio(code.floatShares / aShares);
}

} // namespace

bool CIndexContribCalc::Begin(std::string_view name, float base, size_t expected)
{
    constexpr float leastBase = 0.001f;
    *this = {};
    m_base = base;
    m_expected = expected;
    // After a refusal the calculator stays unready, and AddStock then rejects everything.
    m_isReady = !name.empty() && base >= leastBase && expected > 0;
    return m_isReady;
}

bool CIndexContribCalc::AddStock(int market, std::string_view code, float last, float prevClose, float shares)
{
    const bool isSound = !code.empty() && IsGiven(prevClose) && IsGiven(shares);
    // try_emplace stands last because it already enters the key: a stock refused for another
    // reason must leave no trace in m_places. It also fails for a duplicate. The stored position
    // is the one that push_back fills next, and the upper-case key lets UpdatePrice find the code
    // in either case.
    if (!m_isReady || m_entries.size() >= m_expected || !isSound
        || !m_places.try_emplace({ market, text::Upper(code) }, m_entries.size()).second)
        return false;
    m_isComputed = false;
    m_entries.push_back({ market, std::string(code), prevClose, last, shares });
    return true;
}

// The weight is shares by total value, without the price. For 100 shares at 10 and 200 at 5 the
// total is 2000 and the weights are 0.05 and 0.1. With a base of 3000, a rise of the first from 10
// to 11 adds 1 * 3000 * 0.05 = 150 points.
bool CIndexContribCalc::ComputeWeights()
{
    double total = 0;
    for (const IndexContribEntry& entry : m_entries)
        total += double { entry.shares } * entry.prevClose;
    m_isComputed = IsGiven(total);
    for (IndexContribEntry& entry : m_entries)
        entry.weight = m_isComputed ? entry.shares / total : 0;
    return m_isComputed;
}

bool CIndexContribCalc::UpdatePrice(int market, std::string_view code, float price)
{
    const auto place = m_places.find({ market, text::Upper(code) });
    if (!m_isComputed || place == m_places.end())
        return false;
    IndexContribEntry& entry = m_entries[place->second];
    // A price that is not given resets the contribution but keeps the last price, and still counts
    // as a success.
    entry.contribution = 0;
    if (IsGiven(price)) {
        entry.last = price;
        entry.contribution = static_cast<float>(double { price - entry.prevClose } * m_base * entry.weight);
    }
    return true;
}

std::span<const IndexContribEntry> CIndexContribCalc::GetEntries() const
{
    return m_isComputed ? std::span(m_entries) : std::span<const IndexContribEntry>();
}

// Ratios up to 0.1 stay as they are, higher ones are raised to the next band: 0.15 becomes 0.2,
// 0.3 stays, and 0.72 becomes 1.
float GetBandedFloatRatio(float ratio)
{
    constexpr float unbanded = 0.1f;
    if (ratio <= unbanded)
        return ratio;
    for (const float band : { 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f }) {
        if (ratio <= band)
            return band;
    }
    return 1;
}

const char* GetContribIndexTitle(int index) { return indexes[index].title; }

CIndexContribCalc WeighIndex(int number)
{
    const KnownIndex& index = indexes[number];
    const CodeRecord* own = g_stockTable->FindCodeRecord(index.code, index.market);
    // Starts at zero, so that a base which was never filled in is refused by Begin.
    QuoteRecord quote {};
    g_stockTable->GetQuote(own ? own : g_stockTable->FindCodeRecord(index.otherCode, index.market), &quote);
    CIndexContribCalc calculator;
    if (!calculator.Begin(index.name, quote.prevClose, mostMembers))
        return calculator;
    for (const int member : ListMembers(index)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(member);
        if (!code || code->name[0] == 'N') // on its first day
            continue;
        // The index's own quote may be overwritten here, as Begin has already taken its previous
        // close.
        g_stockTable->GetQuote(code, &quote);
        // A refused member simply drops out, and the others are weighed against a total without
        // it.
        calculator.AddStock(code->market, text::Field(code->code), quote.last, quote.prevClose, WeighingShares(*code, index.weighing));
    }
    calculator.ComputeWeights();
    return calculator;
}
