// Quotes, pages of the quote list and rankings.

#include "quotehost/Flows.h"
#include "quotehost/HostRequest.h"
#include "quotehost/QuoteEntries.h"
#include "platform/base/SinglePrecision.h"

namespace
{

// Room for this much is checked before an entry is begun, so that a full reply ends between
// entries.
constexpr size_t LargestEntry = 400; // of a quote with its depth
constexpr int MaxRows = 80;

QuoteEntry EntryOf(const CInstrumentDay& day, const QuoteRecord& quote)
{
    const auto& it = day.Of();
    return { it.market, it.code, it.decimals, it.IsIndex(), quote };
}

// An instrument that has not changed since the client's stamp is left out: that makes a poll a push.
void AnswerQuotes(HostRequest& request)
{
    const size_t asked = request.Read<wire::ListHead>().count;
    // Holds the place of the count, which is known only after the loop, when SetCount gets it.
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::StampedItem)); i > 0 && request.HasRoomFor(LargestEntry); --i) {
        const auto item = request.Read<wire::StampedItem>();
        const auto* day = request.board.Find(item.market, { item.code, 6 });
        // Left out without a sign in the reply, so the count may be smaller than what was asked,
        // and a client has to match entries by code rather than by position.
        if (!day || day->Of().IsExtended())
            continue;
        const auto& quote = request.board.QuoteOf(*day);
        // A stamp of 0 gets the quote in any case.
        if (item.stamp != 0 && item.stamp == quote.stamp)
            continue;
        const auto entry = EntryOf(*day, quote);
        PutQuote(request.reply, entry);
        PutDepth(request.reply, entry, request.board.DepthOf(*day));
        ++count;
    }
    request.SetCount(count);
}

// Adds one row for both kinds of list. It returns false before writing anything when the reply is
// full, and the callers then stop.
bool PutListEntry(HostRequest& request, const CInstrumentDay& day, int minutes)
{
    if (!request.HasRoomFor(LargestEntry))
        return false;
    const auto& quote = request.board.QuoteOf(day);
    PutQuote(request.reply, EntryOf(day, quote));
    request.reply.Put(request.board.SpeedOf(day, minutes));
    request.reply.Put(quote.serial);
    // The second versions of both requests carry the money flow as well; the handlers are shared,
    // so the type decides here.
    if (request.type == wire::TypeSortedPage2 || request.type == wire::TypeQuoteList2)
        request.reply.Put(ListFlowAt(request.board, day, minutes));
    return true;
}

void AnswerSortedPage(HostRequest& request)
{
    const auto asked = request.Read<wire::SortedPageRequest>();
    // A request for 0 minutes is answered with the speed over 1 minute, and too long a span is cut
    // to a day.
    const int minutes = std::clamp<int>(asked.speedMinutes, 1, wire::MinutesPerDay);
    request.reply.Put<std::uint16_t>(0);
    // Extended categories get an empty page: the count stays at the 0 already put.
    if (asked.category >= FirstExtendedCategory)
        return;
    // The order comes from the client as a number, and anything above 2 is taken as 2 before it is
    // cast.
    const auto rows = request.board.Sorted(asked.category, asked.column, static_cast<SortOrder>(std::min<int>(asked.order, 2)), minutes);
    // With 130 rows, a first row of 100 and 200 rows asked, the end is min(130, 100 + 80) = 130. A
    // first row past the end leaves the loop without a pass and the count at 0.
    const size_t end = std::min<size_t>(rows->size(), asked.firstRow + std::min<size_t>(asked.rowCount, MaxRows));
    size_t count = 0;
    for (size_t i = asked.firstRow; i < end && PutListEntry(request, *(*rows)[i], minutes); ++i)
        ++count;
    request.SetCount(count);
}

void AnswerQuoteList(HostRequest& request)
{
    const auto asked = request.Read<wire::QuoteListHead>();
    const int minutes = std::clamp<int>(asked.speedMinutes, 1, wire::MinutesPerDay);
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    for (size_t i = request.body.ClipCount(asked.count, sizeof(wire::ListItem)); i > 0; --i) {
        const auto* day = request.Find(request.Read<wire::ListItem>());
        if (!day || day->Of().IsExtended())
            continue;
        // Unlike an unknown instrument, a full reply ends the loop, as later entries would not fit
        // either.
        if (!PutListEntry(request, *day, minutes))
            break;
        ++count;
    }
    request.SetCount(count);
}

void AnswerPartialQuotes(HostRequest& request)
{
    const size_t asked = request.Read<wire::ListHead>().count;
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::ListItem)); i > 0 && request.HasRoomFor(LargestEntry); --i) {
        const auto item = request.Read<wire::ListItem>();
        const auto* day = request.Find(item);
        // Extended instruments are answered here too, unlike in the full quotes.
        if (!day)
            continue;
        const auto& quote = request.board.QuoteOf(*day);
        const int decimals = day->Of().decimals;
        const auto last = StepsOf(quote.last, decimals);
        request.reply.Put(item);
        request.reply.PutPacked(last);
        // Sent as distances from the last price, which are small and so pack well: with 1050 steps
        // for the last price and 1062 for the high, 12 is sent.
        for (float price : { quote.open, quote.high, quote.low })
            request.reply.PutPacked(StepsOf(price, decimals) - last);
        request.reply.PutPacked(quote.volume);
        request.reply.Put(quote.amount);
        ++count;
    }
    request.SetCount(count);
}

// A level's volume, cut into orders. They are a stretch of one endless row, of which the trades on that side have taken the front.
std::vector<int> QueueOf(const CInstrumentDay& day, float price, int volume, int traded)
{
    constexpr double OrdersOfADay = 2500;
    // A day's volume of 1,000,000 makes the largest order 400; quiet days still have orders of up
    // to 3.
    const int largest = static_cast<int>(std::clamp<double>(day.Bar().volume / OrdersOfADay, 3, INT16_MAX));
    // The seed holds only the instrument and the price, so repeated polls walk along the same row.
    // If the time went into it, the queue would be a different one at each poll.
    CChance chance(CChance::Mix(day.Of().seed, static_cast<std::uint64_t>(StepsOf(price, day.Of().decimals))));
    std::vector<int> orders;
    while (volume > 0) {
        // Between 1 and largest; drawing the bound by chance as well makes small orders more
        // common than large ones.
        const int placed = 1 + chance.Below(1 + chance.Below(largest));
        // What has been traded eats the row from the front; once it is used up, nothing more is
        // filled.
        const int filled = std::clamp(traded, 0, placed);
        traded -= filled;
        // The rest of a partly filled order counts, and the last order is cut so that the sum is
        // exactly the volume. Orders of 5, 8 and 4 with 7 traded and a volume of 9 leave 6 and 3.
        if (filled < placed)
            volume -= orders.emplace_back(std::min(placed - filled, volume));
    }
    return orders;
}

void AnswerOrderQueues(HostRequest& request)
{
    constexpr int Shown = 50;
    const size_t asked = request.Read<wire::ListHead>().count;
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::StampedItem)); i > 0 && request.HasRoomFor(LargestEntry); --i) {
        const auto item = request.Read<wire::StampedItem>();
        const auto* day = request.board.Find(item.market, { item.code, 6 });
        // An index has no orders, so it is left out along with the extended instruments.
        if (!day || day->Of().IsExtended() || day->Of().IsIndex())
            continue;
        const auto& quote = request.board.QuoteOf(*day);
        // The stamp's remainder is the second of the day plus 1. 34201 gives 34200, which is sent
        // below as 93000 for 9:30:00.
        const int second = static_cast<int>(quote.stamp % 86400) - 1;
        auto& reply = request.reply;
        reply.Put(item.market);
        reply.PutField({ item.code, 6 }, 6);
        reply.Put(static_cast<std::uint32_t>(second / 3600 * 10000 + second / 60 % 60 * 100 + second % 60));
        reply.PutPacked(StepsOf(quote.bid[0], day->Of().decimals));
        reply.PutPacked(StepsOf(quote.ask[0], day->Of().decimals));

        // Sales at the bid have used up the bid's queue, which is the volume without its outer
        // part; purchases at the ask, the outer volume, have used up the other.
        const std::vector<int> orders[] = { QueueOf(*day, quote.bid[0], quote.bidVolume[0], quote.volume - quote.outerVolume),
            QueueOf(*day, quote.ask[0], quote.askVolume[0], quote.outerVolume) };
        // Both lengths come before the orders and are the full ones, though at most 50 orders of
        // each side follow.
        for (const auto& side : orders)
            reply.PutPacked(std::ssize(side));
        for (const auto& side : orders)
            for (size_t k = 0; k < std::min<size_t>(side.size(), Shown); ++k)
                reply.PutPacked(side[k]);
        ++count;
    }
    request.SetCount(count);
}

// The rankings by their numbers, from 1.
enum Ranking : std::uint8_t {
    // Clients send these numbers in the second ranking request, so they must keep their values.
    RankRise = 1,
    RankFall,
    RankAmplitude,
    RankSpeedUp,
    RankSpeedDown,
    RankVolumeRatio,
    RankBuyers,
    RankSellers,
    RankAmount,
    RankTurnover,
    RankCurrentTurnover,
    RankInflow,
    RankLargeInflow,
    RankSmallInflow,
    RankMinuteInflow,
    RankMinuteLargeInflow,
    RankMinuteSmallInflow,
    RankMinuteTurnover,
    RankNetBuys,
    RankNetSells,
};
// The number of groups in a reply, not of the rankings above; the usual ones are the first nine.
constexpr int RankingCount = 9;

// What came in above what went out, in the classes from first to last.
double Inflow(const ListFlow& flow, bool isRecent, int firstClass, int lastClass)
{
    double net = 0;
    for (int k = firstClass; k <= lastClass; ++k) {
        const FlowPair counts = isRecent ? flow.recent[k] : flow.today[k];
        // The counts are parts of FullCount: 30 bought and 20 sold make 10 / FullCount of the
        // amount.
        net += counts.buy - counts.sell;
    }
    return net * flow.amount / FullCount;
}

// What a ranking orders by, the largest first; falls and sellers come with their sign turned.
std::optional<double> RankValue(const HostRequest& request, const CInstrumentDay& day, int ranking, int minutes)
{
    const auto& board = request.board;
    const auto& quote = board.QuoteOf(day);
    const auto& it = day.Of();
    const CQuoteBoard::Deal deal = board.DealOf(day);
    // In the auction the volume is still 0, but rise, fall, volume ratio and the two sides of the
    // book can be told already from the price and volume that DealOf gives. The range relies on
    // the order of the enum.
    const bool isKnownInAuction = ranking == RankRise || ranking == RankFall || (ranking >= RankVolumeRatio && ranking <= RankSellers);
    // No value keeps the instrument out of the ranking altogether, rather than ranking it as 0.
    if (deal.price <= 0 || quote.prevClose <= 0 || (quote.volume == 0 && !(isKnownInAuction && deal.volume > 0)))
        return {};
    // A function, so that the flow is worked out only for the rankings that use it.
    const auto flow = [&] { return ListFlowAt(board, day, minutes); };
    const double floating = day.FloatShares();
    // The first volume is made a double so that the sum can't overflow an int.
    const double bids =
        static_cast<double>(quote.bidVolume[0]) + quote.bidVolume[1] + quote.bidVolume[2] + quote.bidVolume[3] + quote.bidVolume[4];
    const double asks =
        static_cast<double>(quote.askVolume[0]) + quote.askVolume[1] + quote.askVolume[2] + quote.askVolume[3] + quote.askVolume[4];
    // Without floating shares there is no value, and the division is not made.
    const auto ofFloating = [&](double value, double whole) { return floating > 0 ? std::optional(value / whole) : std::nullopt; };
    const auto turnover = [&](double lots) { return ofFloating(lots * it.lotSize, floating * 100); };
    const auto ofValue = [&](double money) { return ofFloating(money, quote.last * floating * 100); };
    const auto speed = [&]() -> std::optional<double> {
        const float value = board.SpeedOf(day, minutes);
        return value == wire::NoSpeed ? std::nullopt : std::optional<double>(value);
    };
    switch (ranking) {
    case RankRise: return PercentBetween(quote.prevClose, deal.price);
    case RankFall: return -PercentBetween(quote.prevClose, deal.price);
    case RankAmplitude: return PercentBetween(quote.low, quote.high, quote.prevClose);
    case RankSpeedUp: return speed();
    case RankSpeedDown: return speed() ? std::optional(-*speed()) : std::nullopt;
    case RankVolumeRatio: return board.VolumeRatioOf(day);
    // Bids of 300 against asks of 100 give 50, and an empty book gives 0.
    case RankBuyers: return bids + asks > 0 ? (bids - asks) * 100 / (bids + asks) : 0;
    case RankSellers: return bids + asks > 0 ? (asks - bids) * 100 / (bids + asks) : 0;
    case RankAmount: return quote.amount;
    case RankTurnover: return turnover(quote.volume);
    case RankCurrentTurnover: return turnover(quote.currentVolume);
    case RankInflow: return Inflow(flow(), false, 0, 3);
    case RankLargeInflow: return Inflow(flow(), false, 0, 1);
    case RankSmallInflow: return Inflow(flow(), false, 2, 3);
    case RankMinuteInflow: return Inflow(flow(), true, 0, 3);
    case RankMinuteLargeInflow: return Inflow(flow(), true, 0, 1);
    case RankMinuteSmallInflow: return Inflow(flow(), true, 2, 3);
    // Already a finished figure; dividing by 1 leaves it as it is, and only the check for floating
    // shares applies.
    case RankMinuteTurnover: return ofFloating(flow().recentTurnover, 1);
    case RankNetBuys: return ofValue(Inflow(flow(), false, 0, 3));
    case RankNetSells: return ofValue(-Inflow(flow(), false, 0, 3));
    // A number that is no ranking leaves its group without entries, to be filled with zeros.
    default: return {};
    }
}

// Has to name the same rankings that RankValue turns, or the client gets the wrong sign.
constexpr bool IsTurned(int ranking)
{
    return ranking == RankFall || ranking == RankSpeedDown || ranking == RankSellers || ranking == RankNetSells;
}

// All nine groups hold the same number of entries; one that has fewer is filled up with instruments that don't exist.
void PutRankings(HostRequest& request, int category, std::span<const std::uint8_t, RankingCount> rankings, int minutes, size_t rows)
{
    constexpr size_t MostRows = 20;
    rows = std::min(rows, MostRows);
    const auto all = request.board.RowsOf(category);
    // Stands once in front of all groups, which is why short ones have to be filled up.
    request.reply.Put(static_cast<std::uint8_t>(rows));
    for (int ranking : rankings) {
        std::vector<std::pair<double, const CInstrumentDay*>> ranked;
        for (const auto* day : all)
            if (const auto value = RankValue(request, *day, ranking, minutes))
                ranked.emplace_back(*value, day);
        const auto shown = std::min(rows, ranked.size());
        // Only the rows that are shown get sorted.
        std::partial_sort(
            ranked.begin(), ranked.begin() + static_cast<std::ptrdiff_t>(shown), ranked.end(), [](const auto& a, const auto& b) {
                // Equal values go by the instrument's number; partial_sort alone would leave their
                // order open.
                return a.first != b.first ? a.first > b.first : a.second->Of().number < b.second->Of().number;
            });
        for (size_t i = 0; i < rows; ++i) {
            if (i >= shown) {
                // As long as a real entry: 1 byte of market, 6 of code and two floats of 4.
                request.reply.PutZeros(15);
                continue;
            }
            const auto& it = ranked[i].second->Of();
            request.reply.Put(it.market);
            request.reply.PutField(it.code, 6);
            request.reply.Put(request.board.QuoteOf(*ranked[i].second).last);
            // Turned back for the client: a fall of 3.2 percent ranks as 3.2 and is sent as -3.2.
            request.reply.Put(static_cast<float>(IsTurned(ranking) ? -ranked[i].first : ranked[i].first));
        }
    }
}

constexpr std::uint8_t usualRankings[RankingCount] = { 1, 2, 3, 4, 5, 6, 7, 8, 9 };

void AnswerRanking(HostRequest& request)
{
    const auto asked = request.Read<wire::RankingRequest>();
    // A request that was too short gets nothing, not even the number of rows.
    if (request.body.Ok())
        PutRankings(request, asked.kind, usualRankings, std::clamp<int>(asked.speedMinutes, 1, wire::MinutesPerDay), asked.count);
}

void AnswerRanking2(HostRequest& request)
{
    const auto asked = request.Read<wire::Ranking2Request>();
    // Here the client picks the nine rankings itself, in the order in which it wants the groups.
    if (request.body.Ok())
        PutRankings(request, asked.kind, asked.kinds, std::clamp<int>(asked.speedMinutes, 1, wire::MinutesPerDay), asked.count);
}

void AnswerExtRanking(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtRankingRequest>();
    // Speed is taken over a fixed 5 minutes.
    if (request.body.Ok())
        PutRankings(request, FirstExtendedCategory + asked.kind, usualRankings, 5, asked.count);
}

// Two types may share a handler, which then tells them apart by the request's type.
constexpr Answer answers[] = {
    { wire::TypeQuotes, AnswerQuotes },
    { wire::TypeSortedPage, AnswerSortedPage },
    { wire::TypeSortedPage2, AnswerSortedPage },
    { wire::TypeQuoteList, AnswerQuoteList },
    { wire::TypeQuoteList2, AnswerQuoteList },
    { wire::TypePartialQuotes, AnswerPartialQuotes },
    { wire::TypeOrderQueue, AnswerOrderQueues },
    { wire::TypeRanking, AnswerRanking },
    { wire::TypeRanking2, AnswerRanking2 },
    { wire::ExtRanking, AnswerExtRanking },
};

} // namespace

std::span<const Answer> QuoteAnswers() { return answers; }
