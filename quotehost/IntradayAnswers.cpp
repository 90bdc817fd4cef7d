// One day of one instrument by the minute, and by price.

#include "data/records/HostRecords.h"
#include "quotehost/Bars.h"
#include "quotehost/DayView.h"
#include "quotehost/Flows.h"
#include "quotehost/QuoteEntries.h"

namespace
{

// Answers requests about a single instrument's day: its minute line, its trades by price, its
// order book by the minute, its order flow, turning points and opening auction. A table at the end
// ties request types to handlers, and minute lines and price tables have one for today and one for
// a past day. A minute, series or price table handler reads the request, puts a header with room
// for the row count and looks up a view of the day. If the view holds, rows are appended and the
// count is filled in last, so an instrument that is not found leaves it at zero.
enum class MinuteForm {
    Plain,
    WithForces, // those who want to buy and to sell; of an index: its rising and falling members
    WithIopv,
};

// An index moves as its members do on average, each counting the same.
std::vector<double> AverageLevels(const HostRequest& request, const DayView& view, size_t count)
{
    // Each member adds its close divided by its own reference, so a dear share weighs no more than
    // a cheap one. With an index reference of 3000 and two members at 1.01 and 1.03, the level is
    // 3000 * 2.04 / 2 = 3060.
    std::vector<double> sums(count);
    int members = 0;
    const bool isToday = !view.owned;
    for (const CInstrumentDay* member : isToday ? request.board.Day().MembersOf(view.Of()) : std::vector<const CInstrumentDay*>()) {
        // A member with fewer minutes than asked for is left out whole; otherwise Minute(i) would
        // be read past its end and the divisor would be wrong for the later minutes.
        if (member->Path().Minutes().size() < count)
            continue;
        ++members;
        for (size_t i = 0; i < count; ++i)
            sums[i] += static_cast<double>(member->Path().Minute(static_cast<int>(i)).close) / member->Bar().reference;
    }
    const double reference = static_cast<double>(view.day->Bar().reference) / view.Of().divisor;
    for (size_t i = 0; i < count; ++i) {
        // Without members the level lies midway between reference and close: 3000 and 3040 give
        // 3020. This also covers an index of today for which no member was counted.
        const auto& minute = view.day->Path().Minute(static_cast<int>(i));
        // Of a past day its members are not at hand: the line keeps half the way of the index.
        sums[i] = members ? reference * sums[i] / members : (reference + static_cast<double>(minute.close) / view.Of().divisor) / 2;
    }
    // The count is tested because back() on an empty vector is undefined.
    if (members && count > 0) // the running minute stands where the quote does
        sums.back() = static_cast<double>(request.board.QuoteOf(*view.day).referencePrice);
    return sums;
}

struct Forces
{
    // For an index these are numbers of members, for anything else volumes in the book.
    std::int64_t buy;
    std::int64_t sell;
};
// By the levels of the quote, with which terminals count on, or by all that waits.
std::vector<Forces> ForcesOf(const HostRequest& request, const DayView& view, size_t count, bool withAll = false)
{
    std::vector<Forces> forces(count, { 0, 0 });
    const auto& hours = view.day->Path().Hours();
    if (view.Of().IsIndex()) {
        // For an index of a past day every pair stays zero, but there is still one pair per
        // minute, so the rows keep their shape.
        if (!view.owned)
            for (const CInstrumentDay* member : request.board.Day().MembersOf(view.Of()))
                if (member->Path().Minutes().size() >= count)
                    for (size_t i = 0; i < count; ++i) {
                        const int close = member->Path().Minute(static_cast<int>(i)).close;
                        // A comparison adds 0 or 1. A member that stands exactly at its reference
                        // counts on neither side.
                        forces[i].buy += close > member->Bar().reference;
                        forces[i].sell += close < member->Bar().reference;
                    }
        return forces;
    }
    for (size_t i = 0; i < count; ++i) {
        // The book is taken at the last second of the minute, but never later than the view. A
        // minute that starts at 570 gives 571 * 60 - 1 = 34259; if the view stands at 34230, that
        // is used instead.
        const int second = std::min((hours.StartOf(static_cast<int>(i)) + 1) * 60 - 1, view.second);
        const auto book = view.day->BookAt(second, view.day->At(second));
        constexpr int quotedLevels = 5;
        for (int level = 0; level < quotedLevels; ++level)
            forces[i].buy += book.bidVolume[level], forces[i].sell += book.askVolume[level];
        // This replaces the sum of the five levels and does not add to it.
        if (withAll)
            forces[i] = { book.allBids, book.allAsks };
    }
    return forces;
}

void PutMinutes(HostRequest& request, const DayView& view, MinuteForm form, size_t countAt)
{
    auto& reply = request.reply;
    const auto& it = view.Of();
    // The averages and forces below are sized by this count, so index i means the same minute in
    // all three.
    const auto minutes = view.day->MinutesAt(view.second);
    const auto averages = it.IsIndex() ? AverageLevels(request, view, minutes.size()) : std::vector<double>();
    const auto forces = form == MinuteForm::WithForces ? ForcesOf(request, view, minutes.size()) : std::vector<Forces>();
    // Both totals run from the first minute on, so the average is that of the whole day so far and
    // not of one minute.
    double volume = 0, amount = 0;
    std::int64_t before = 0;
    for (size_t i = 0; i < minutes.size(); ++i) {
        const auto& minute = minutes[i];
        volume += minute.volume;
        amount += minute.amount;
        const double price = static_cast<double>(minute.close) / it.divisor;
        // Volume is in lots, hence the second division: 210,000 paid for 200 lots of 100 gives
        // 10.5. Before the first trade there is nothing to divide by. The amount of a repo is face
        // value and not price, so its average is simply the price.
        const double average = it.IsIndex()                 ? averages[i]
            : volume > 0 && it.kind != InstrumentKind::Repo ? amount / volume / it.lotSize
                                                            : price;
        // Closes go out as differences in price steps, the first one against zero: 1000, 1003,
        // 1001 become 1000, 3, -2. The reader has to add them up, so no row may be dropped or
        // reordered.
        reply.PutPacked(minute.close - before);
        // The average is told as its distance from the price of the same minute, not from the
        // average before it.
        reply.PutPacked(Thousandths(average) - Thousandths(price));
        reply.PutPacked(MinuteVolume(it, minute));
        if (form == MinuteForm::WithForces)
            reply.PutPacked(forces[i].buy), reply.PutPacked(forces[i].sell);
        // The value per unit of the fund is put at 0.1 per cent above the price.
        if (form == MinuteForm::WithIopv)
            reply.PutPacked(Thousandths(price * 1.001));
        before = minute.close;
    }
    request.SetCount(minutes.size(), countAt);
}

MinuteForm FormOf(const HostRequest& request)
{
    // Today's and past requests share the forms, so both types of a pair must be named here. A
    // type that is not listed gets plain rows.
    if (request.type == wire::TypeFundMinutes || request.type == wire::TypeFundHistoryMinutes)
        return MinuteForm::WithIopv;
    return request.type == wire::TypeMinutesAlt || request.type == wire::TypeHistoryMinutesAlt ? MinuteForm::WithForces : MinuteForm::Plain;
}

void AnswerMinutes(HostRequest& request)
{
    const auto asked = request.Read<wire::MinutesRequest>();
    // The count goes over the start of these four bytes once the rows are written.
    request.reply.PutZeros(4);
    if (const auto view = TodayOf(request, asked.instrument))
        PutMinutes(request, view, FormOf(request), 0);
}

void AnswerPastMinutes(HostRequest& request)
{
    const auto asked = request.Read<wire::HistoryMinutesRequest>();
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    // Count and reference are put even when no day was found, so the header has the same length
    // either way.
    request.reply.Put<std::uint16_t>(0);
    request.reply.Put(view ? view.Reference() : 0.0f);
    if (view)
        PutMinutes(request, view, FormOf(request), 0);
}

// What was traded at each price, from the highest down.
void PutPriceTable(HostRequest& request, const DayView& view)
{
    // Rows run from the highest price down, so when there are more than this the lowest prices are
    // cut off.
    constexpr size_t MostRows = 800;
    struct Row
    {
        std::uint64_t volume, buys, sells;
    };
    std::map<int, Row, std::greater<>> rows;
    const auto& it = view.Of();
    const auto trades = view.day->TradesAt(view.second);
    for (const auto& trade : trades) {
        // An index has no volume of its own here; its amount divided by 100 stands in.
        const auto volume = it.IsIndex() ? static_cast<std::uint64_t>(trade.amount / 100) : trade.volume;
        // Trades whose shared price is equal fall into one row. A new row starts with zeros,
        // because the map value-initializes it.
        auto& row = rows[SharedPrice(*view.day, trade.price)];
        row.volume += volume;
        (trade.side == 1 ? row.sells : row.buys) += volume;
    }
    std::int64_t before = 0;
    size_t count = 0;
    for (const auto& [price, row] : rows) {
        if (count == MostRows)
            break;
        // Prices are rounded to thousandths before the difference is taken, so rounding errors do
        // not add up. With a divisor of 100, steps 1234 and 1233 become 12340 and 12330, sent as
        // 12340 and -10.
        const auto thousandths = std::llround(static_cast<double>(price) * 1000 / it.divisor);
        request.reply.PutPacked(thousandths - before);
        request.reply.PutPacked(static_cast<std::int64_t>(row.volume));
        request.reply.PutPacked(static_cast<std::int64_t>(row.buys));
        request.reply.PutPacked(static_cast<std::int64_t>(row.sells));
        before = thousandths;
        ++count;
    }
    request.SetCount(count);
}

void AnswerPriceTable(HostRequest& request)
{
    const auto asked = request.Read<wire::InstrumentRequest>();
    request.reply.PutZeros(5); // the count and three numbers that nobody reads
    if (const auto view = TodayOf(request, asked.instrument))
        PutPriceTable(request, view);
}

void AnswerPastPriceTable(HostRequest& request)
{
    const auto asked = request.Read<wire::HistoryPriceTableRequest>();
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    request.reply.Put<std::uint16_t>(0);
    request.reply.Put(view ? view.Reference() : 0.0f);
    if (view)
        PutPriceTable(request, view);
}

// One value or more for each minute that has begun.
template <typename Put>
void AnswerSeries(HostRequest& request, Put put)
{
    // The count is set to the number of minutes whatever the callback wrote, so the callback must
    // put exactly one group of values for each minute.
    const auto asked = request.Read<wire::InstrumentRequest>();
    request.reply.Put<std::uint16_t>(0);
    const auto view = TodayOf(request, asked.instrument);
    if (!view)
        return;
    const auto minutes = view.day->MinutesAt(view.second);
    put(view, minutes);
    request.SetCount(minutes.size());
}

void AnswerForces(HostRequest& request)
{
    AnswerSeries(request, [&](const DayView& view, std::span<const MinuteBar> minutes) {
        for (const auto& force : ForcesOf(request, view, minutes.size()))
            request.reply.PutPacked(force.buy), request.reply.PutPacked(force.sell);
    });
}

// How far the rising members outweigh the falling ones, in per cent.
void AnswerBreadth(HostRequest& request)
{
    AnswerSeries(request, [&](const DayView& view, std::span<const MinuteBar> minutes) {
        for (const auto& force : ForcesOf(request, view, minutes.size())) {
            // With 30 rising and 10 falling, 20 * 100 / 40 gives 50. When both are zero the answer
            // is 0 instead of a division by zero. For an instrument that is no index, the same sum
            // weighs the five bid levels against the five ask levels.
            const auto all = static_cast<double>(force.buy + force.sell);
            request.reply.PutPacked(Thousandths(all > 0 ? static_cast<double>(force.buy - force.sell) * 100 / all : 0));
        }
    });
}

// What waits in the book altogether, minute by minute.
void AnswerBookTotals(HostRequest& request)
{
    AnswerSeries(request, [&](const DayView& view, std::span<const MinuteBar> minutes) {
        for (const auto& force : ForcesOf(request, view, minutes.size(), true))
            for (auto total : { std::int64_t(0), force.buy, std::int64_t(0), force.sell })
                request.reply.PutPacked(total);
    });
}

// Orders that came and orders that were withdrawn.
void AnswerOrderChanges(HostRequest& request)
{
    AnswerSeries(request, [&](const DayView& view, std::span<const MinuteBar> minutes) {
        // The seed depends on the instrument and the day, not on the time of asking, and the draws
        // start from the first minute. Changing the number or order of draws per minute changes
        // all later values.
        CChance chance(CChance::Mix(view.Of().seed, static_cast<std::uint64_t>(view.day->Bar().day) + 1381));
        for (const auto& minute : minutes) {
            // The added one keeps both sides above zero in a minute without trades. A volume of
            // 500 with 300 outer gives 301 and 201.
            const double buys = minute.outer + 1.0, sells = minute.volume - minute.outer + 1.0;
            for (double value : { buys * chance.Between(1.1, 1.8), buys * chance.Between(0.15, 0.5), sells * chance.Between(1.1, 1.8),
                     sells * chance.Between(0.15, 0.5) })
                request.reply.PutPacked(std::llround(value));
        }
    });
}

// The order flow of the day until each minute, one group of counts.
template <FlowMeasure Group>
void AnswerFlowMinutes(HostRequest& request)
{
    AnswerSeries(request, [&](const DayView& view, std::span<const MinuteBar> minutes) {
        for (int i = 0; i < std::ssize(minutes); ++i) {
            // Each row counts from the start of the day to the end of its own minute, so rows are
            // running totals. The running minute ends where the view does.
            const int end = std::min((view.day->Path().Hours().StartOf(i) + 1) * 60, view.second);
            FlowStatRecord record {};
            PackFlow(record, Group, FlowBetween(request.board, *view.day, Group, 0, end));
            // Of the whole record only the factor and the counts of this group are sent, the
            // counts as raw bytes.
            request.reply.Put(static_cast<float>(record.factors[Group]));
            request.reply.PutBytes({ reinterpret_cast<const char*>(&record.counts[Group]), sizeof record.counts[Group] });
        }
    });
}

// Turning points for today, from yesterday's high, low and close.
void AnswerPivots(HostRequest& request)
{
    const auto asked = request.Read<wire::InstrumentRequest>();
    const auto* day = request.Find(asked.instrument);
    if (!day)
        return;
    const auto history = request.board.Day().Market().HistoryOf(day->Of(), day->Bar().day - 1);
    // The last bar before today is used; an instrument without any earlier bar falls back on
    // today's own.
    const auto& bar = history.bars.empty() ? day->Bar() : history.bars.back();
    const auto price = [&](double steps) { return static_cast<float>(steps / day->Of().divisor); };
    // The close weighs double. High 1100, low 1000 and close 1060 give a middle of 1055 and a
    // range of 100; with a divisor of 100 the five values are 10.55, 11.10, 10.10, 11.55 and 9.55.
    const double middle = (bar.high + bar.low + 2.0 * bar.close) / 4;
    const double range = bar.high - bar.low;
    const bool isLong = bar.close >= middle;
    for (double value : { middle, 2 * middle - bar.low, 2 * middle - bar.high, middle + range, middle - range })
        request.reply.Put(price(value));
    request.reply.Put<std::uint8_t>(isLong);
    // After the middle comes the value on the far side of the direction, then the one that lies
    // along it: for a long day 9.55 and then 11.55.
    for (double value : { middle, isLong ? middle - range : middle + range, isLong ? middle + range : middle - range })
        request.reply.Put(price(value));
}

void AnswerAuction(HostRequest& request)
{
    constexpr int Interval = 9, MostRecords = 500;
    const auto asked = request.Read<wire::AuctionRequest>();
    request.reply.Put<std::uint16_t>(0);
    const auto* day = request.Find(asked.instrument);
    if (!day || day->Of().IsIndex())
        return;
    const auto& hours = day->Path().Hours();
    // Ends at the present second or when the auction does, whichever is first. Before the auction
    // begins, the loop does not run and the count is zero.
    const int end = std::min(request.board.Second(), (hours.Open() - AuctionLead) * 60);
    size_t count = 0;
    // 500 records, nine seconds apart, reach over 75 minutes at most.
    for (int second = (hours.Open() - AuctionOpens) * 60; second <= end && count < MostRecords; second += Interval, ++count) {
        const auto book = day->BookAt(second, {});
        // The time is split into minutes and seconds: 33309 becomes 555 and 9. The sign is 1 when
        // the best bid is at or above the reference, else -1.
        request.reply.Put(ZstAuctionRecord { static_cast<std::int16_t>(second / 60),
            static_cast<float>(static_cast<double>(book.bid[0]) / day->Of().divisor), book.bidVolume[0],
            book.bid[0] >= day->Bar().reference ? 1 : -1, 0, static_cast<std::uint8_t>(second % 60) });
    }
    request.SetCount(count);
}

// Several types may share a handler, which then tells them apart by the request's type. A new type
// of minute line with extra columns needs an entry here and a case in FormOf.
constexpr Answer answers[] = {
    { wire::TypeMinutes, AnswerMinutes },
    { wire::TypeFundMinutes, AnswerMinutes },
    { wire::TypeMinutesAlt, AnswerMinutes },
    { wire::TypeHistoryMinutes, AnswerPastMinutes },
    { wire::TypeFundHistoryMinutes, AnswerPastMinutes },
    { wire::TypeHistoryMinutesAlt, AnswerPastMinutes },
    { wire::TypePriceTable, AnswerPriceTable },
    { wire::TypeHistoryPriceTable, AnswerPastPriceTable },
    { wire::TypeForces, AnswerForces },
    { wire::TypeMinuteValues, AnswerBreadth },
    { wire::TypeAux1380, AnswerBookTotals },
    { wire::TypeAux1381, AnswerOrderChanges },
    { wire::TypeFlowMinutesC, AnswerFlowMinutes<FlowAmount> },
    { wire::TypeFlowMinutesB, AnswerFlowMinutes<FlowDeals> },
    { wire::TypeFlowMinutesA, AnswerFlowMinutes<FlowVolume> },
    { wire::TypePivots, AnswerPivots },
    { wire::TypeAuction, AnswerAuction },
};

} // namespace

// The table has static storage, so the span stays valid for the whole run.
std::span<const Answer> IntradayAnswers() { return answers; }
