/*
 * Answers questions about the whole market at one second of a trading day. A quote is worked out
 * when it is first asked for and then kept, and speeds, averages, volume ratios and sort keys are
 * derived from it. Sorted takes the rows of a category from RowsOf, orders them by SortKey and
 * keeps the list for the next request. The methods are const yet fill these stores, so a once_flag
 * for each quote and a lock on the sorted lists let several threads share a board.
 */
#include "quotehost/QuoteBoard.h"

#include "modules/wire/Wire.h"
#include "quotehost/Finance.h"
#include "quotehost/Flows.h"
#include "quotehost/Fundamentals.h"

#include <algorithm>
#include <numeric>

namespace
{

using enum InstrumentKind;

// Columns of the quote list that the host can sort by.
enum Column : int {
    // The numbers arrive from the client in the request for a sorted page, so they are fixed.
    // SortKey passes those it doesn't handle on to FlowColumnValue.
    ColumnName = 1,
    ColumnPrevClose = 2,
    ColumnOpen = 3,
    ColumnHigh = 4,
    ColumnLow = 5,
    ColumnLast = 6,
    ColumnBid = 7,
    ColumnAsk = 8,
    ColumnVolume = 9,
    ColumnAmount = 10,
    ColumnCurrent = 11,
    ColumnChange = 12,
    ColumnPercent = 14,
    ColumnAmplitude = 15,
    ColumnAverage = 16,
    ColumnEarningsRatio = 17, // of futures their open interest
    ColumnImbalance = 18,
    ColumnInner = 19,
    ColumnOuter = 20,
    ColumnOuterRatio = 21,
    ColumnBookDifference = 22,
    ColumnBidVolume = 23,
    ColumnAskVolume = 24,
    ColumnBidAgain = 25,
    ColumnAskAgain = 26,
    ColumnVolumeRatio = 35,
    ColumnTurnover = 36,
    ColumnFloatShares = 37,
    ColumnFloatValue = 38,
    ColumnTotalValue = 39,
    ColumnRelative = 45,
    ColumnSpeed = 46,
    ColumnActivity = 47,
    ColumnPerTrade = 48,
    ColumnTurnoverPerTrade = 49,
    ColumnSettlement = 89,
    ColumnPrevSettlement = 90,
    ColumnLotSize = 92,
    ColumnYearHigh = 96,
    ColumnYearLow = 97,
    ColumnReferencePrice = 98,
    ColumnReferenceVolume = 99,
    ColumnInterestChange = 107,
    ColumnOpened = 108,
    ColumnClosed = 109,
    ColumnPremium = 167,
    ColumnUnitValue = 168,
    ColumnTotalUnitValue = 169,
    ColumnIncomePerTenThousand = 170,
    ColumnYearlyYield = 171,
    ColumnLatestFigure = 172,
    ColumnPreviousFigure = 173,
    ColumnLatestDate = 174,
};

// A plain function, because a pointer to the member function would not fit CategoryRule.
bool IsBond(const Instrument& it) { return it.IsBond(); }
bool IsSmallBoard(const Instrument& it) { return it.market == Shenzhen && it.code.starts_with("002"); }
bool IsGrowthBoard(const Instrument& it) { return it.market == Shenzhen && it.code.starts_with("30"); }

// The fixed lists of the two main markets, in the order of their numbers.
struct CategoryRule
{
    int markets; // 0 Shenzhen, 1 Shanghai, 3 both
    bool (*holds)(const Instrument&);
};
// A category's number is its place in this table: 0 is the shares of Shanghai, 6 those of both
// markets. A new rule belongs at the end, or the numbers after it shift.
constexpr CategoryRule rules[] = {
    { 1, [](const Instrument& it) { return it.kind == Share; } },
    { 1, [](const Instrument& it) { return it.kind == ForeignShare; } },
    { 0, [](const Instrument& it) { return it.kind == Share; } },
    { 0, [](const Instrument& it) { return it.kind == ForeignShare; } },
    { 1, IsBond },
    { 0, IsBond },
    { 3, [](const Instrument& it) { return it.kind == Share; } },
    { 3, [](const Instrument& it) { return it.kind == ForeignShare; } },
    { 3, IsBond },
    { 3, [](const Instrument& it) { return it.kind == Fund; } },
    { 3, [](const Instrument& it) { return !it.IsIndex(); } },
    { 3, [](const Instrument& it) { return it.IsIndex(); } },
    { 0, IsSmallBoard },
    { 3, [](const Instrument& it) { return it.kind == Warrant; } },
    { 0, IsGrowthBoard },
};

} // namespace

// The arrays are sized through m_day, as the parameter has been moved from by then; m_day must
// therefore be declared before them in the class. There is one slot for each instrument of the
// market.
CQuoteBoard::CQuoteBoard(std::shared_ptr<const CTradingDay> day, int second)
    : m_day(std::move(day)), m_second(second), m_isMade(new std::once_flag[m_day->Market().All().size()]),
      m_quotes(new QuoteRecord[m_day->Market().All().size()])
{}

const QuoteRecord& CQuoteBoard::QuoteOf(const CInstrumentDay& day) const
{
    const auto at = static_cast<size_t>(day.Of().number);
    // Threads that ask for the same quote wait for the first to make it. The array never changes
    // its size, so the reference stays good as long as the board lives.
    std::call_once(m_isMade[at], [&] { m_quotes[at] = m_day->QuoteAt(day, SecondOf(day)); });
    return m_quotes[at];
}

float CQuoteBoard::SpeedOf(const CInstrumentDay& day, int minutes) const
{
    // Having no speed is told by the special value NoSpeed, which callers must check for before
    // they calculate with it.
    return m_day->SpeedAt(day, SecondOf(day), minutes, QuoteOf(day).last).value_or(wire::NoSpeed);
}

// Until the auction ends, its price is both the best bid and the best ask.
CQuoteBoard::Deal CQuoteBoard::DealOf(const CInstrumentDay& day) const
{
    const QuoteRecord& quote = QuoteOf(day);
    // With no last price yet and 300 lots at 10.20 on both sides, the deal is 10.20 and 300. Once
    // trading has begun the bid lies below the ask, so the two can't be confused.
    const bool isInAuction = day.Of().market <= Shanghai && quote.last <= 0 && quote.bid[0] > 0 && quote.bid[0] == quote.ask[0];
    return isInAuction ? Deal { quote.bid[0], static_cast<double>(quote.bidVolume[0]) }
                       : Deal { quote.last, static_cast<double>(quote.volume) };
}

std::optional<double> CQuoteBoard::VolumeRatioOf(const CInstrumentDay& day) const
{
    const int usual = day.MinuteVolume();
    // At least 1, so that the first minute doesn't divide by zero.
    const int passed = std::max(1, day.Path().Hours().Passed(SecondOf(day) / 60));
    // A volume of 60000 after 30 minutes is 2000 a minute; where 1000 is usual, the ratio is 2. In
    // the auction DealOf supplies the volume matched so far.
    return usual > 0 ? std::optional(DealOf(day).volume / passed / usual) : std::nullopt;
}

CQuoteBoard::Rows CQuoteBoard::RowsOf(int category) const
{
    Rows rows;
    if (category >= FirstExtendedCategory) {
        // An extended category is a market number added to FirstExtendedCategory, and group 2 of
        // the day is searched for that market.
        for (const auto& day : m_day->Market(2))
            if (day->Of().market == category - FirstExtendedCategory)
                rows.push_back(day.get());
        return rows;
    }
    // The category may come straight from a client, so an unknown one gives an empty list instead
    // of reading past the table.
    if (category < 0 || category >= std::ssize(rules))
        return rows;
    const auto& rule = rules[category];
    // Shenzhen comes before Shanghai, which settles the natural order and the order of equal rows
    // after sorting.
    for (int market : { Shenzhen, Shanghai })
        if (rule.markets == 3 || rule.markets == market)
            for (const auto& day : m_day->Market(market))
                if (rule.holds(day->Of()))
                    rows.push_back(day.get());
    return rows;
}

double CQuoteBoard::AverageOf(const CInstrumentDay& day) const
{
    const auto& quote = QuoteOf(day);
    const auto& it = day.Of();
    // Nothing has traded yet; SortKey turns the 0 into no value.
    if (quote.open <= 0)
        return 0;
    if (it.market > Shanghai)
        return m_day->ExtraAt(day, SecondOf(day)).averagePrice;
    if (it.IsIndex())
        return quote.referencePrice > 0 ? quote.referencePrice : quote.prevClose;
    if (it.kind == Repo)
        return quote.last;
    // Volume is in lots, and the odd shares come on top: 50 lots of 100 and 20 odd shares are
    // 5020, so an amount of 50200 gives an average of 10.
    const double shares = static_cast<double>(quote.volume) * it.ToldLotSize() + quote.OddShares();
    return shares > 0 ? static_cast<float>(quote.amount / shares) : quote.prevClose;
}

double CQuoteBoard::EarningsRatioOf(const CInstrumentDay& day) const
{
    const auto& it = day.Of();
    if (it.market > Shanghai)
        return 0;
    if (it.IsIndex())
        return IndexEarningsRatio(*m_day, it);
    const auto& quote = QuoteOf(day);
    const CompanyFigures finance = FinanceOf(m_day->Market(), it, day.Bar());
    // Makes reports of different length comparable: a profit of 30 in 3 months and one of 90 in 9
    // months are both 10 a month. The ratio is therefore 12 times the yearly one and no good for
    // display.
    const double earnings = finance.figures[NetProfit] / finance.reportMonths; // of a month; only the order counts
    const double price = quote.last > 0 ? quote.last : quote.prevClose;
    // A loss gives 0, and with it no value in SortKey, so such companies go to the end rather than
    // before the cheapest.
    return earnings > 0 ? price * finance.figures[TotalShares] / earnings : 0;
}

// What a row is sorted by in a column. No value means that the column says nothing about this
// instrument, and Sorted puts it last in both directions.
std::optional<double> CQuoteBoard::SortKey(const CInstrumentDay& day, int column, int minutes) const
{
    const auto& quote = QuoteOf(day);
    const auto& it = day.Of();
    const bool isIndex = it.IsIndex();
    const double previous = quote.prevClose;
    // Before the first trade the previous close stands in, so that values can be compared all day.
    const double price = quote.last > 0 ? quote.last : previous;
    // Differs from price in the auction, where the change and the percentage already follow the
    // auction's price.
    const double deal = DealOf(day).price;
    const auto positive = [](double value) { return value > 0 ? std::optional(value) : std::nullopt; };
    // One side is enough, since at a price limit the other is empty.
    const bool hasBook = !isIndex && (quote.bid[0] > 0 || quote.ask[0] > 0);
    const auto ofBook = [&](double value) { return hasBook ? std::optional(value) : std::nullopt; };
    const auto ofShare = [&](double value) { return isIndex ? std::nullopt : std::optional(value); };
    const auto valueOf = [&](double shares) { return isIndex || it.IsBond() ? std::nullopt : std::optional(price * shares); };
    const double floatShares = day.FloatShares();
    // Starts from 0.0, so the sum is a double and can't overflow.
    const auto sum = [](const std::int32_t(&volumes)[5]) { return std::accumulate(std::begin(volumes), std::end(volumes), 0.0); };
    switch (column) {
    case ColumnPrevClose: return previous;
    case ColumnOpen: return positive(quote.open);
    case ColumnHigh: return positive(quote.high);
    case ColumnLow: return positive(quote.low);
    case ColumnLast: return positive(quote.last);
    case ColumnBid:
    case ColumnBidAgain: return positive(quote.bid[0]);
    case ColumnAsk:
    case ColumnAskAgain: return positive(quote.ask[0]);
    case ColumnVolume: return positive(quote.volume);
    case ColumnAmount: return positive(quote.amount);
    case ColumnCurrent: return ofShare(quote.currentVolume);
    case ColumnChange: return deal > 0 ? std::optional(deal - previous) : std::nullopt;
    case ColumnPercent: return deal > 0 && previous > 0 ? std::optional((deal - previous) / previous) : std::nullopt;
    case ColumnAmplitude: return previous > 0 ? std::optional((quote.high - quote.low) / previous) : std::nullopt;
    case ColumnAverage: return positive(AverageOf(day));
    case ColumnEarningsRatio: return it.kind == Future ? positive(quote.openInterest) : positive(EarningsRatioOf(day));
    case ColumnImbalance: {
        const double bids = sum(quote.bidVolume), asks = sum(quote.askVolume);
        // Runs from -1 to 1: bids of 300 and asks of 100 give 0.5. An empty book has no value,
        // which also avoids dividing by zero.
        return isIndex || bids + asks <= 0 ? std::nullopt : std::optional((bids - asks) / (bids + asks));
    }
    case ColumnInner: return ofShare(quote.volume - quote.outerVolume);
    case ColumnOuter: return ofShare(quote.outerVolume);
    case ColumnOuterRatio:
        return isIndex || quote.outerVolume == 0 ? std::nullopt
                                                 : std::optional(static_cast<double>(quote.volume - quote.outerVolume) / quote.outerVolume);
    case ColumnBookDifference: return ofBook(sum(quote.bidVolume) - sum(quote.askVolume));
    case ColumnBidVolume: return ofBook(quote.bidVolume[0]);
    case ColumnAskVolume: return ofBook(quote.askVolume[0]);
    case ColumnVolumeRatio: return isIndex ? std::nullopt : VolumeRatioOf(day);
    case ColumnTurnover:
        // Floating shares of 1 or less are taken as unknown, here and for the turnover per trade.
        return floatShares > 1 ? std::optional(static_cast<double>(quote.volume) * it.ToldLotSize() / floatShares) : std::nullopt;
    case ColumnFloatShares: return positive(floatShares);
    case ColumnFloatValue: return valueOf(floatShares);
    case ColumnTotalValue: return valueOf(day.Bar().totalShares);
    case ColumnRelative: return previous > 0 ? std::optional(price / previous) : std::nullopt;
    case ColumnSpeed: {
        const auto speed = m_day->SpeedAt(day, SecondOf(day), minutes, quote.last);
        // Without a last price there is no speed, even if SpeedAt returns one.
        return speed && quote.last > 0 ? std::optional<double>(*speed) : std::nullopt;
    }
    case ColumnActivity: return ofShare(quote.serial);
    case ColumnPerTrade:
        return !isIndex && quote.tradeCount > 0 ? std::optional(static_cast<double>(quote.volume) / quote.tradeCount) : std::nullopt;
    case ColumnTurnoverPerTrade:
        return quote.tradeCount > 0 && floatShares > 1
            ? std::optional(static_cast<double>(quote.volume) / quote.tradeCount * it.ToldLotSize() / floatShares)
            : std::nullopt;
    case ColumnSettlement: return it.kind == Future ? positive(quote.settlement) : std::nullopt;
    case ColumnPrevSettlement: return it.kind == Future ? std::optional(previous) : std::nullopt;
    case ColumnYearHigh: return positive(m_day->ExtraAt(day, SecondOf(day)).yearHigh);
    case ColumnYearLow: return positive(m_day->ExtraAt(day, SecondOf(day)).yearLow);
    case ColumnInterestChange:
        return it.kind == Future ? std::optional<double>(quote.openInterest - day.Bar().interestBefore) : std::nullopt;
    case ColumnOpened: return it.kind == Future ? std::optional<double>(quote.openedVolume) : std::nullopt;
    case ColumnClosed:
        // Each contract traded has two sides, and each side either opens or closes. With
        // countedSides of 1, a volume of 100 has 200 sides, so 120 opened leave 80 closed; with 2
        // the volume holds both sides already.
        return it.kind == Future ? std::optional<double>(quote.volume * 2 / it.countedSides - quote.openedVolume) : std::nullopt;
    case ColumnLotSize: return positive(m_day->ExtraAt(day, SecondOf(day)).lotSize);
    case ColumnReferencePrice: return positive(m_day->ExtraAt(day, SecondOf(day)).referencePrice);
    case ColumnReferenceVolume: return positive(m_day->ExtraAt(day, SecondOf(day)).referenceVolume);
    case ColumnPremium: {
        const double premium = m_day->ExtraAt(day, SecondOf(day)).premium;
        // May be negative, so only 0 counts as missing, and positive() would not do.
        return premium != 0 ? std::optional(premium) : std::nullopt;
    }
    case ColumnUnitValue:
    case ColumnYearlyYield:
    // These columns share the quote's ordinary price fields: the last price holds the unit value,
    // the yield or the latest figure.
    case ColumnLatestFigure: return positive(quote.last);
    case ColumnTotalUnitValue:
    case ColumnIncomePerTenThousand: return positive(quote.netValue);
    case ColumnPreviousFigure: return positive(previous);
    case ColumnLatestDate: return positive(m_day->ExtraAt(day, SecondOf(day)).date);
    // Money flow columns, and numbers that no case above knows.
    default: return FlowColumnValue(*this, day, minutes, column);
    }
}

std::shared_ptr<const CQuoteBoard::Rows> CQuoteBoard::Sorted(int category, int column, SortOrder order, int minutes) const
{
    // Held while sorting too, so a second request for the same list waits and then finds it
    // instead of sorting again.
    const std::lock_guard guard(m_lock);
    for (const auto& known : m_sorted)
        if (known.category == category && known.column == column && known.order == order && known.minutes == minutes)
            return known.rows;

    auto rows = RowsOf(category);
    const bool falls = order == SortOrder::Descending;
    if (order != SortOrder::Natural && column == ColumnName) {
        // Names are compared as text, which SortKey's numbers can't express. Equal names keep the
        // order of RowsOf.
        std::ranges::stable_sort(
            rows, [&](const auto* a, const auto* b) { return falls ? a->Of().name > b->Of().name : a->Of().name < b->Of().name; });
    } else if (order != SortOrder::Natural) {
        std::vector<std::pair<std::optional<double>, const CInstrumentDay*>> keyed;
        keyed.reserve(rows.size());
        // Each key is worked out once, not again in every comparison.
        for (const auto* row : rows)
            keyed.emplace_back(SortKey(*row, column, minutes), row);
        std::ranges::stable_sort(keyed, [&](const auto& a, const auto& b) {
            // True only if a has a value and b has none, whichever way the sort goes. Two rows
            // without a value count as equal, as a sort's comparison requires.
            if (!a.first || !b.first)
                return a.first.has_value() > b.first.has_value();
            return falls ? *a.first > *b.first : *a.first < *b.first;
        });
        std::ranges::transform(keyed, rows.begin(), [](const auto& pair) { return pair.second; });
    }
    constexpr size_t MostKept = 200;
    // Clients choose column, order and minutes freely, so the number of lists has to be limited.
    // At 200 all are dropped; those still in use live on through their shared pointers.
    if (m_sorted.size() >= MostKept)
        m_sorted.clear();
    auto shared = std::make_shared<const Rows>(std::move(rows));
    m_sorted.push_back({ category, column, minutes, order, shared });
    return shared;
}
