/*
 * Makes bars of any length out of the market's days and minutes. BarsOf is the main way in: short
 * periods go through MinuteHistory and MinuteBarsOf, longer ones take the day history, put today's
 * state so far in place of its last bar, convert with DayBarOf and group with JoinDays. Both ways
 * end in Window, which cuts out the stretch asked for. DaysBetween uses the same view of today but
 * returns unconverted day bars. Lists run from oldest to newest throughout, and the grouping and
 * cutting depend on that.
 */
#include "quotehost/Bars.h"

#include "data/records/MinuteDate.h"
#include "modules/wire/Wire.h"

#include <algorithm>
#include <bit>
#include <chrono>

namespace
{

// BarsOf uses the period number itself as the index, so the order of these lengths has to follow
// the numbering of the periods.
constexpr int MinutesOf[] = { 5, 15, 30, 60 };

float Price(const Instrument& it, int steps) { return static_cast<float>(static_cast<double>(steps) / it.divisor); }

// Volume decides, but an index or an open fund counts as traded on every day it has a bar for.
bool HasTraded(const Instrument& it, const DayBar& bar) { return bar.volume > 0 || it.IsIndex() || it.IsOpenFund(); }

// Days with the same key make one bar.
int KeyOf(int period, int date)
{
    // Dates are numbers such as 20240515. Keys are comparable only within one period, since each
    // case counts in its own unit.
    switch (period) {
    case PeriodWeek: {
        using namespace std::chrono;
        const sys_days day =
            year(date / 10000) / month(static_cast<unsigned>(date / 100 % 100)) / std::chrono::day(static_cast<unsigned>(date % 100));
        // Adding 3 makes weeks run from Monday to Sunday: Sunday 4 January 1970 is day 3 and gives
        // 6 / 7 = 0, the Monday after it is day 4 and gives 7 / 7 = 1.
        return static_cast<int>((day.time_since_epoch().count() + 3) / 7); // the first day was a Thursday
    }
    case PeriodMonth: return date / 100;
    // Quarters are numbered on through the years, so neighbouring years can't share a key:
    // 20240515 gives 2024 * 4 + (5 - 1) / 3 = 8097.
    case PeriodQuarter: return date / 10000 * 4 + (date / 100 % 100 - 1) / 3;
    case PeriodYear: return date / 10000;
    default: return date;
    }
}

// Expects the days in order: the open stays that of the first day, while date and close move on to
// the latest. JoinDays compares the next day with this moved date, which still has the key of the
// bar.
void Join(DayRecord& bar, const DayRecord& day, const Instrument& it)
{
    bar.date = day.date;
    bar.high = std::max<float>(bar.high, day.high);
    bar.low = std::min<float>(bar.low, day.low);
    bar.close = day.close;
    // A future's open interest lies in this float as raw bits, so adding would give a meaningless
    // number; the latest value stands for the whole bar.
    bar.amount = it.kind == InstrumentKind::Future ? day.amount : bar.amount + day.amount; // open interest is not summed
    // This sum does not last: JoinDays writes its own 64-bit total over it after each day.
    bar.volume += day.volume;
    // For an index the tail holds the rising and falling counts, which add up. For the rest the
    // latest day's word is taken over, which for a future is its settlement price.
    if (it.IsIndex())
        bar.tail = AddCounts(bar.tail, day.tail);
    else
        bar.tailWord = day.tailWord;
}

// Long periods count their volume in hundreds: of the whole bar, since a single day may have traded less. What has no shares counts
// lots; the flag or the factor tells it.
std::vector<DayRecord> JoinDays(std::vector<DayRecord> days, int period, int value, const Instrument& it)
{
    std::vector<DayRecord> bars;
    // A value of zero or less would make the remainder below a division by zero, so it counts as
    // 1.
    const size_t group = static_cast<size_t>(std::max(value, 1));
    // The oldest bar takes what is left over. Ten days in groups of 4 give first = 2, so bars
    // begin at days 0, 2 and 6 and hold 2, 4 and 4 days.
    const size_t first = days.size() % group; // the newest group is whole
    std::uint64_t volume = 0;
    for (size_t i = 0; i < days.size(); ++i) {
        const bool begins = period == PeriodDays ? i == 0 || i % group == first
                                                 : bars.empty() || KeyOf(period, days[i].date) != KeyOf(period, bars.back().date);
        if (begins)
            bars.push_back(days[i]);
        else
            Join(bars.back(), days[i], it);
        // The total is kept in full and started again with each bar. Days of 60 and 70 make 130
        // and so 1 hundred, where dividing each day first would give 0.
        volume = (begins ? 0 : volume) + days[i].volume;
        bars.back().volume = static_cast<std::uint32_t>(it.kind == InstrumentKind::Future ? volume | wire::SingleLots : volume / 100);
        // Bonds and warrants keep the exact volume as long as it fits in 32 bits, and a factor of
        // 1 says so. When the total outgrows that, Join has already put the day's own tail back,
        // so the hundreds from the line above stand without the factor.
        if ((it.IsBond() || it.kind == InstrumentKind::Warrant) && volume <= UINT32_MAX) {
            bars.back().volume = static_cast<std::uint32_t>(volume);
            bars.back().tail.volumeFactor = 1;
            bars.back().tail.marker = VolumeFactorMarker;
        }
    }
    return bars;
}

// Starts from the full bar of today and overwrites it with what is known at the board's current
// second, so that later prices do not show.
DayBar SoFar(const CQuoteBoard& board, const CInstrumentDay& today)
{
    auto bar = today.Bar();
    const auto moment = today.At(board.SecondOf(today));
    // A last price of zero means no trade yet. The bar then lies flat at the reference with no
    // volume; callers drop it by its volume, or explicitly where HasTraded would let it through.
    if (moment.last == 0) {
        bar.open = bar.high = bar.low = bar.close = bar.reference;
        bar.volume = 0;
        bar.amount = 0;
        return bar;
    }
    bar.open = moment.open;
    bar.high = std::max(moment.high, moment.last);
    // A low of zero means that none is known yet, and must not win the minimum.
    bar.low = moment.low ? std::min(moment.low, moment.last) : moment.last;
    bar.close = moment.last;
    bar.volume = moment.volume;
    bar.amount = moment.amount;
    bar.openInterest = bar.interestBefore + moment.interestChange;
    if (today.Of().IsIndex()) {
        const auto& quote = board.QuoteOf(today);
        // In an index quote the first bid and ask volumes carry the rising and falling counts.
        bar.rising = static_cast<std::uint16_t>(quote.bidVolume[0]);
        bar.falling = static_cast<std::uint16_t>(quote.askVolume[0]);
    }
    return bar;
}

std::vector<DayRecord> Window(std::vector<DayRecord> bars, int leaveOut, int count)
{
    // Both ends stop at zero, so leaving out more bars than there are gives an empty list. Of 100
    // bars, leaving out 10 and asking for 20 gives bars 70 to 89.
    const auto end = std::max<std::ptrdiff_t>(0, std::ssize(bars) - leaveOut);
    const auto begin = std::max<std::ptrdiff_t>(0, end - count);
    return { bars.begin() + begin, bars.begin() + end };
}

// Works backwards from today and stops once enough bars are found, so older days are not built. It
// takes whole days and may return more than wanted; Window trims the surplus.
std::vector<DayRecord> MinuteHistory(const CQuoteBoard& board, const CInstrumentDay& today, int minutesPerBar, int wanted)
{
    const auto& market = board.Day().Market();
    const auto& it = today.Of();
    std::vector<std::vector<DayRecord>> days;
    int found = 0;
    if (today.At(board.SecondOf(today)).last > 0) {
        days.push_back(MinuteBarsOf(it, today.Path(), board.Day().DateOf(today), today.MinutesAt(board.SecondOf(today)), minutesPerBar));
        found = static_cast<int>(days.back().size());
    }
    // Ends at the day before today, whose minutes were added above as far as they have come.
    const auto history = market.HistoryOf(it, today.Bar().day - 1);
    for (auto bar = history.bars.rbegin(); bar != history.bars.rend() && found < wanted; ++bar) {
        if (!HasTraded(it, *bar))
            continue;
        const CDayPath path(market, it, *bar);
        days.push_back(MinuteBarsOf(it, path, market.Calendar().DateOf(bar->day), path.Minutes(), minutesPerBar));
        found += static_cast<int>(days.back().size());
    }
    std::vector<DayRecord> bars;
    bars.reserve(static_cast<size_t>(found));
    // The days were gathered newest first but each is in order within itself, so only the order of
    // days is turned round.
    for (auto day = days.rbegin(); day != days.rend(); ++day)
        bars.insert(bars.end(), day->begin(), day->end());
    return bars;
}

} // namespace

std::uint32_t BarVolume(const Instrument& it, std::uint32_t lots)
{
    // Multiplies in 64 bits and stops at the largest 32-bit number instead of wrapping: 50,000,000
    // lots of 100 would be 5,000,000,000 and are held at 4,294,967,295.
    const std::uint64_t volume = std::uint64_t(lots) * static_cast<std::uint64_t>(it.CountsShares() || it.IsHongKong() ? it.lotSize : 1);
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(volume, UINT32_MAX));
}

std::uint32_t MinuteVolume(const Instrument& it, const MinuteBar& minute)
{
    // The limit is applied while the number is still a double, because converting one beyond the
    // 32-bit range is undefined.
    return it.IsIndex() && !it.IsExtended() ? static_cast<std::uint32_t>(std::min(minute.amount / 100, 4e9)) : minute.volume;
}

DayRecord DayBarOf(const CMarket& market, const Instrument& it, const DayBar& bar)
{
    DayRecord record { .date = market.Calendar().DateOf(bar.day),
        .open = Price(it, bar.open),
        .high = Price(it, bar.high),
        .low = Price(it, bar.low),
        .close = Price(it, bar.close),
        .amount = static_cast<float>(bar.amount),
        .volume = BarVolume(it, bar.volume),
        .tailWord = 0 };
    // Futures have their open interest in the place of the amount, and settle at their close.
    if (it.kind == InstrumentKind::Future) {
        // The bits are stored, not the value as a float; a reader has to cast them back, and
        // arithmetic on the field is meaningless.
        record.amount = std::bit_cast<float>(bar.openInterest);
        record.tailWord = std::bit_cast<std::uint32_t>(Price(it, bar.close));
    }
    if (it.IsIndex())
        record.tail = { bar.rising, { bar.falling } };
    return record;
}

// minutesPerBar has to be above zero, or the loop would not move on; BarsOf sees to that by
// clamping. Without minutes the result is empty.
std::vector<DayRecord> MinuteBarsOf(
    const Instrument& it, const CDayPath& path, int date, std::span<const MinuteBar> minutes, int minutesPerBar)
{
    const auto& hours = path.Hours();
    // Runs on through all groups, so each bar of a future shows the open interest at its end and
    // not the change within it.
    int interest = path.Bar().interestBefore;
    std::vector<DayRecord> bars;
    const auto size = static_cast<size_t>(minutesPerBar);
    for (size_t first = 0; first < minutes.size(); first += size) {
        // Seven minutes in bars of 5 give groups of 5 and 2.
        const auto group = minutes.subspan(first, std::min(size, minutes.size() - first));
        std::uint64_t volume = 0;
        double amount = 0;
        int high = 0, low = INT32_MAX;
        for (const auto& minute : group) {
            volume += it.IsIndex() && !it.IsExtended() ? MinuteVolume(it, minute) : BarVolume(it, minute.volume);
            amount += minute.amount;
            interest += minute.interestChange;
            high = std::max(high, minute.high);
            low = std::min(low, minute.low);
        }
        DayRecord bar { .date = 0,
            .open = Price(it, group.front().open),
            .high = Price(it, high),
            .low = Price(it, low),
            .close = Price(it, group.back().close),
            .amount = static_cast<float>(amount),
            .volume = static_cast<std::uint32_t>(std::min<std::uint64_t>(volume, UINT32_MAX)),
            .tailWord = 0 };
        if (it.kind == InstrumentKind::Future)
            bar.amount = std::bit_cast<float>(interest);
        bar.dateWord = MakeMinuteDate(date);
        // The end of the bar, though its last minutes may still be to come.
        const int last = std::min(static_cast<int>(first + size), hours.Minutes()) - 1;
        bar.minute = static_cast<std::uint16_t>(hours.ClockAtEndOf(last));
        bars.push_back(bar);
    }
    return bars;
}

std::vector<DayRecord> BarsOf(const CQuoteBoard& board, const CInstrumentDay& today, int period, int value, int leaveOut, int count)
{
    const bool isMinutes = period <= Period60Minutes || period == Period1Minute || period == PeriodMinutes;
    if (isMinutes) {
        const int length = period == Period1Minute ? 1
            : period == PeriodMinutes              ? std::clamp(value, 1, wire::MinutesPerDay)
                                                   : MinutesOf[std::max(period, 0)];
        // Bars to be left out must be built as well, so they are added to the number wanted.
        return Window(MinuteHistory(board, today, length, leaveOut + count), leaveOut, count);
    }
    if (period > PeriodYear)
        return {};

    const auto& market = board.Day().Market();
    const auto& it = today.Of();
    // An open fund's history ends at the day last published by now. For the others the last bar is
    // taken for today's and replaced by its state so far.
    auto history = market.HistoryOf(it, today.Bar().day);
    if (it.IsOpenFund())
        history = market.HistoryOf(it, today.PublishedAt(board.SecondOf(today)).day);
    else if (!history.bars.empty())
        history.bars.back() = SoFar(board, today);
    std::vector<DayRecord> days;
    for (const auto& bar : history.bars)
        if (HasTraded(it, bar))
            days.push_back(DayBarOf(market, it, bar));
    // Other kinds lose an untraded today through HasTraded, as SoFar gives it no volume. An index
    // passes that test without volume and has to be dropped here.
    if (it.IsIndex() && today.At(board.SecondOf(today)).last == 0 && !days.empty())
        days.pop_back(); // nothing happened yet
    if (period != PeriodDay)
        days = JoinDays(std::move(days), period, value, it);
    // The numbers to leave out and to return count finished bars, so weeks for a weekly period and
    // not days.
    return Window(std::move(days), leaveOut, count);
}

std::vector<DayBar> DaysBetween(const CQuoteBoard& board, const CInstrumentDay& today, int from, int to)
{
    const auto& it = today.Of();
    const auto& calendar = board.Day().Market().Calendar();
    const int newest = it.IsOpenFund() ? today.PublishedAt(board.SecondOf(today)).day : today.Bar().day;
    // A later end date is cut to the newest day, so nothing from the future gets out.
    auto bars = board.Day().Market().HistoryOf(it, std::min(calendar.DayOf(to), newest)).bars;
    // The end date may lie before today; only a last bar that really is today's is replaced.
    if (!it.IsOpenFund() && !bars.empty() && bars.back().day == newest) {
        bars.back() = SoFar(board, today);
        if (today.At(board.SecondOf(today)).last == 0)
            bars.pop_back(); // nothing happened yet
    }
    std::erase_if(bars, [&](const DayBar& bar) { return calendar.DateOf(bar.day) < from || !HasTraded(it, bar); });
    return bars;
}
