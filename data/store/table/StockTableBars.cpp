/*
 * Builds price bars, oldest first, from the minute and day files, and lets the current quote
 * supply or finish the bar of the running day. ReadDataFile works from the files alone: it reads
 * the newest rows, groups them into the period and cuts them to the wanted number.
 * ReadLocalRecords starts from that result and may append today as a new bar, merge it into the
 * last one, or continue a bar stored during the day. The readers of last bars, known days and date
 * ranges build on this and rely on ascending dates.
 */
#include "data/store/table/StockTable.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/LinkState.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>

// Reading bars: from the files, with today's bar from the quote.

namespace
{

constexpr float LeastPrice = 0.0003f;
constexpr int MostDays = 30000;

bool IsMinutePeriod(int period) { return period >= Period5Minutes && period <= Period60Minutes; }

constexpr int MinutesPerRow = 5;
// Indexed by the period itself, so the periods from 5 to 60 minutes must have the values 0 to 3 in
// this order. An hour takes 12 rows of 5 minutes.
constexpr int MinuteRowsPerBar[] = { 1, 3, 6, 12 };

std::string DayFileOf(const CodeRecord* record) { return GetDayFileName(record->market, text::Field(record->code)); }

// The surplus goes from the front, where the oldest bars are. A maximum of zero or less empties
// the list.
void KeepNewest(std::vector<DayRecord>& bars, int maximum)
{
    if (static_cast<int>(bars.size()) > maximum)
        bars.erase(bars.begin(), bars.end() - std::max(maximum, 0));
}

bool IsLastMinute(const CodeRecord* record, int minute)
{
    const SessionTable sessions = GetSessionsOf(record);
    const int count = CountTradeMinutes(sessions);
    return count > 0 && MinuteToTradeIndex(ToSessionMinute(minute, sessions), sessions) >= count;
}

// No bar takes in minutes of two days: where these don't fill whole bars, as in Hong Kong, the last one of each day is shorter.
std::vector<DayRecord> ReadMinuteBars(const CodeRecord* record, int maximum, int period)
{
    constexpr int mostRowsOfDay = MinutesPerDay / MinutesPerRow;
    const std::string path = GetMinuteFileName(record->market, text::Field(record->code));
    const int group = MinuteRowsPerBar[period];
    if (group == 1)
        return ReadNewestRows(path, maximum);

    // For 100 bars of an hour this is 1200 rows and one day more. It is computed in 64 bits, as a
    // large maximum times 12 would overflow an int.
    const std::int64_t wanted = std::int64_t { maximum } * group + mostRowsOfDay; // the oldest day may be cut
    std::vector<DayRecord> bars = ReadNewestRows(path, static_cast<int>(std::min<std::int64_t>(wanted, INT32_MAX)));
    // The first day is sure to be complete only if the whole file was read. Otherwise the loop
    // starts at the second day, since grouping from the middle of a day would shift the limits of
    // its bars.
    const bool isWhole = std::ssize(bars) == CountRows(path);
    const auto findNextDay = [&bars](auto day) {
        return std::find_if(day, bars.end(), [date = day->dateWord](const DayRecord& row) { return row.dateWord != date; });
    };
    auto built = bars.begin();
    for (auto day = isWhole || bars.empty() ? bars.begin() : findNextDay(bars.begin()); day != bars.end();) {
        const auto next = findNextDay(day);
        // A day is over once another follows it or its last row reaches the end of the session, so
        // only the newest day can still be open.
        const bool isOver = next != bars.end() || IsLastMinute(record, std::prev(next)->minute);
        built = std::copy_n(day, GroupBars({ day, next }, group, record, isOver), built);
        day = next;
    }
    bars.erase(built, bars.end());
    KeepNewest(bars, maximum);
    return bars;
}

std::vector<DayRecord> ReadDayBars(const CodeRecord* record, int maximum)
{
    std::vector<DayRecord> bars = ReadNewestDays(DayFileOf(record), maximum);
    if (record->market > Shanghai)
        return bars;
    ToPrices(bars, GetDayFileFactor(record));
    // The tail holds counts of advancing and declining shares for an index. For other instruments
    // it is zeroed here.
    if (!IsIndexRecord(record)) {
        for (DayRecord& bar : bars)
            bar.tailWord = 0;
    }
    return bars;
}

// How many days have to be read for so many bars of the period, the oldest one whole. Some too many do no harm.
int DaysForBars(int bars, int period, int count)
{
    // Ten weeks need 5 * 10 + 5 = 55 days, the extra week making up for a cut one at the start.
    // Bars of a fixed number of days get no such extra: 10 bars of 3 days take 30.
    const std::int64_t daysPerBar = period == PeriodWeek ? 5 : period == PeriodMonth ? 24 : period == PeriodDays ? std::max(count, 1) : 300;
    const std::int64_t days = daysPerBar * bars + (period == PeriodDays ? 0 : daysPerBar);
    return static_cast<int>(std::min<std::int64_t>(days, MostDays));
}

// Clamped first, because converting a negative or too large double to an unsigned integer is
// undefined.
std::uint32_t ToVolume(double volume) { return static_cast<std::uint32_t>(std::clamp(volume, 0.0, 4294967295.0)); }

bool MayHaveTodayBar(const CodeRecord* record, const DsQuoteExtraRecord& extra)
{
    const bool isDated = record->market > Shanghai && extra.date > 0; // then the day of the tables doesn't matter
    return (isDated || !g_state.isTableStale) && !IsLocalCustomCode(record) && !IsHkOrHgRecord(record) && record->kind != OtherShareClass;
}

// Makes a bar of one day from the quote, with the volume in the unit of the given period. If one
// of the four prices is below LeastPrice, the bar stays flat at the previous close.
DayRecord MakeTodayBar(const CodeRecord* record, const QuoteRecord& quote, int date, int period)
{
    DayRecord bar {};
    bar.date = date;
    bar.open = bar.high = bar.low = bar.close = quote.prevClose;
    if (quote.last >= LeastPrice && quote.open >= LeastPrice && quote.high >= LeastPrice && quote.low >= LeastPrice) {
        bar.open = quote.open;
        bar.high = std::max<float>(quote.high, quote.last);
        bar.low = std::min<float>(quote.low, quote.last);
        bar.close = quote.last;
    }

    // Quotes of shares count lots, bars count shares, and bars of long periods hundreds of shares.
    double volume = record->market > Shanghai ? GetCodeVolume(record, quote) : static_cast<std::uint32_t>(quote.volume);
    // With lots of 100, a quoted volume of 50 becomes 5000 shares before the unit of the period
    // divides it.
    if (record->market <= Shanghai && IsShareKindCode(record->market, text::Field(record->code)))
        volume *= record->lotSize;
    bar.volume = ToVolume(volume / GetCountUnit(record, period));
    bar.amount = record->amountFactor * quote.amount;
    if (HasOpenInterest(record)) {
        // The amount field now carries the bits of the open interest, and the tail those of the
        // settlement price. Such an amount may be copied but not added up as a float.
        bar.amount = std::bit_cast<float>(quote.openInterest);
        bar.tailWord = std::bit_cast<std::uint32_t>(float { quote.settlement });
    }
    if (IsIndexRecord(record))
        bar.tail = { .advancing = static_cast<std::uint16_t>(quote.bidVolume[0]),
            .declining = static_cast<std::uint16_t>(quote.askVolume[0]) };
    return bar;
}

// Extends a bar by trading it doesn't hold yet. Prices come from the quote, but volume and counts
// are added from today, so today must not repeat what the bar already contains.
void MergeToday(DayRecord& bar, const DayRecord& today, const QuoteRecord& quote, const CodeRecord* record)
{
    bar.high = std::max<float>(bar.high, quote.high);
    // A missing low of zero would win the minimum, so it is passed over. A missing high can't win
    // the maximum and needs no test.
    if (quote.low > LeastPrice)
        bar.low = std::min<float>(bar.low, quote.low);
    if (quote.last > LeastPrice)
        bar.close = quote.last;
    bar.date = today.date;
    if (!HasOpenInterest(record)) {
        bar.amount = bar.amount + today.amount;
    } else if (quote.last > LeastPrice) {
        // Open interest is a level and not a flow, so the newer value replaces the older one.
        bar.amount = today.amount;
        bar.tailWord = today.tailWord;
    }
    if (IsIndexRecord(record)) {
        bar.volume = ToVolume(static_cast<double>(bar.volume) + today.volume);
        bar.tail = AddCounts(bar.tail, today.tail);
    } else
        SetScaledCount(bar, GetScaledCount(bar) + today.volume);
}

// What was downloaded while the market traded stands still. The quote tells how the day went on.
void ContinueToday(DayRecord& bar, const QuoteRecord& quote, const CodeRecord* record, int period)
{
    // The newest day bar tells how much of the day was stored, whatever the period of the bar to
    // continue. With 1000 stored and 1500 in the quote, 500 are left to merge.
    const std::vector<DayRecord> stored = ReadDayBars(record, 1);
    DayRecord rest = MakeTodayBar(record, quote, bar.date, PeriodDay);
    const bool isOver = !stored.empty() && stored[0].volume > 0 && rest.volume <= stored[0].volume; // or the quote is the older one
    // Without this return, a smaller quoted volume would wrap round in the unsigned subtraction
    // below.
    if (stored.empty() || isOver || quote.prevClose < LeastPrice)
        return;
    // Both volumes are in the unit of day bars here. Only their difference is converted to that of
    // the period.
    rest.volume = (rest.volume - stored[0].volume) / static_cast<unsigned>(GetCountUnit(record, period));
    if (!HasOpenInterest(record))
        rest.amount = rest.amount - stored[0].amount;
    if (IsIndexRecord(record))
        rest.tail = { .advancing = static_cast<std::uint16_t>(rest.tail.advancing - stored[0].tail.advancing),
            .declining = static_cast<std::uint16_t>(rest.tail.declining - stored[0].tail.declining) };
    MergeToday(bar, rest, quote, record);
}

// Its day file may be missing, or older than those of its members.
void ComputeIfComposite(const CodeRecord* record)
{
    if (IsCompositeIndexCode(record) && g_localCodes)
        g_localCodes->ComputeCompositesIfNeeded();
}

} // namespace

std::vector<DayRecord> CStockTable::ReadDataFile(const CodeRecord* record, int maximum, int period, int count)
{
    if (!record || maximum <= 0)
        return {};
    if (IsMinutePeriod(period))
        return ReadMinuteBars(record, maximum, period);
    if (period != PeriodDay && !IsLongPeriod(period))
        return {};

    ComputeIfComposite(record);
    if (period == PeriodDay)
        return ReadDayBars(record, maximum);

    std::vector<DayRecord> bars = ReadDayBars(record, DaysForBars(maximum, period, count));
    // The bars are built in place over the days, and the returned number becomes the new size.
    bars.resize(::BuildPeriodBars(bars, period, record, count));
    KeepNewest(bars, maximum);
    return bars;
}

// Gives an upper estimate for sizing a read, not an exact count. For weeks and longer periods it
// is simply the number of days and one more.
int CStockTable::GetLocalRecordCount(const CodeRecord* record, int period, int count)
{
    if (!record)
        return 0;
    if (IsMinutePeriod(period)) {
        const int rows = CountRows(GetMinuteFileName(record->market, text::Field(record->code)));
        const int rowsOfDay = CountTradeMinutes(GetSessionsOf(record)) / MinutesPerRow;
        // A day of 66 rows leaves 6 over in bars of an hour and so ends in a shorter one. For 660
        // rows the estimate is 55 + 1 + 11 = 67, enough for the 60 real bars. Without trading
        // minutes the remainder is 0 and nothing is divided by zero.
        const int shorterBars = rowsOfDay % MinuteRowsPerBar[period] ? rows / rowsOfDay + 1 : 0; // one a day
        return rows / MinuteRowsPerBar[period] + 1 + shorterBars;
    }
    if (period == PeriodDay || IsLongPeriod(period)) {
        ComputeIfComposite(record);
        return CountRows(DayFileOf(record)) / (period == PeriodDays ? std::max(count, 1) : 1) + 1;
    }
    return period == Period1Minute || period == PeriodMinutes ? 0 : 1;
}

std::vector<DayRecord> CStockTable::ReadLocalRecords(const CodeRecord* record, int maximum, int period, QuoteRecord* quote, int count)
{
    QuoteRecord current {};
    DsQuoteExtraRecord extra {};
    GetQuote(record, &current, nullptr, &extra);
    if (quote)
        *quote = current;

    std::vector<DayRecord> bars = ReadDataFile(record, maximum, period, count);
    if (!record || maximum <= 0 || (period != PeriodDay && !IsLongPeriod(period)) || !MayHaveTodayBar(record, extra))
        return bars;
    const int date = GetQuoteDate(extra);
    // The file already reaches the day of the quote. Up to Shanghai its bar is left as it is,
    // while other markets may have stored it in mid-session.
    if (!bars.empty() && bars.back().date >= date) {
        if (bars.back().date == date && record->market > Shanghai)
            ContinueToday(bars.back(), current, record, period);
        return bars;
    }

    // A day without a trade, yet or because of a suspension, is none to compute with: it would count in every average.
    if (current.last < LeastPrice || (record->market > Shanghai && current.prevClose < LeastPrice))
        return bars;
    const DayRecord today = MakeTodayBar(record, current, date, period);
    // Bars of a fixed number of days take today into the last one whatever its date. Weeks and
    // longer periods do so only if both dates share a PeriodKey, and day bars don't merge here.
    const bool isSameBar = !bars.empty()
        && (period == PeriodDays || (period != PeriodDay && PeriodKey(period, bars.back().date) == PeriodKey(period, today.date)));
    if (isSameBar) {
        MergeToday(bars.back(), today, current, record);
        return bars;
    }
    if (period == PeriodDays)
        return bars;
    // Room is made before the push, so the result keeps to the maximum. With a maximum of 1 only
    // today remains.
    KeepNewest(bars, maximum - 1);
    bars.push_back(today);
    return bars;
}

std::vector<DayRecord> CStockTable::ReadKnownDays(const CodeRecord* record)
{
    const std::vector<DayRecord> local = ReadLocalRecords(record, GetLocalRecordCount(record, PeriodDay), PeriodDay);
    const std::vector<DayRecord> sent = ReadCachedDays(record);
    std::vector<DayRecord> days;
    days.reserve(local.size() + sent.size());
    // Both lists must ascend by date. Where both have a day, set_union takes the row of the first
    // range, the local one.
    std::ranges::set_union(local, sent, std::back_inserter(days), {}, &DayRecord::date, &DayRecord::date);
    return days;
}

std::vector<DayRecord> CStockTable::ReadLastRecords(const CodeRecord* record, int maximum, int period, int skip, int count)
{
    if (maximum <= 0 || skip < 0)
        return {};
    std::vector<DayRecord> bars;
    if (period == PeriodDay || IsLongPeriod(period)) {
        bars = ReadKnownDays(record);
        if (period != PeriodDay)
            bars.resize(static_cast<size_t>(::BuildPeriodBars(bars, period, record, count)));
    } else {
        // With a maximum of 50 and a skip of 10, 60 bars are read, the newest 10 dropped and 50
        // kept.
        const std::int64_t wanted = std::min<std::int64_t>(std::int64_t { maximum } + skip, GetLocalRecordCount(record, period, count));
        bars = ReadLocalRecords(record, static_cast<int>(wanted), period, nullptr, count);
    }
    bars.resize(bars.size() - std::min<size_t>(skip, bars.size()));
    KeepNewest(bars, maximum);
    return bars;
}

std::vector<DayRecord> CStockTable::ReadRecordsInRange(
    const CodeRecord* record, int maximum, int startDate, int endDate, int period, int count)
{
    if (maximum <= 0 || (period != PeriodDay && !IsLongPeriod(period)))
        return {};
    std::vector<DayRecord> bars = ReadLocalRecords(record, GetLocalRecordCount(record, period, count), period, nullptr, count);
    const auto isBefore = [](const DayRecord& bar, int date) { return bar.date < date; };
    const auto first = std::lower_bound(bars.begin(), bars.end(), startDate, isBefore);
    auto last = std::lower_bound(first, bars.end(), endDate, isBefore);
    // A merged bar is dated by its latest day, so the one containing the end date may be dated
    // after it. With bars of days 5 and 12 and an end on day 10, the bar of day 12 is kept.
    if (last != bars.end())
        ++last;
    // The rear is erased first, because erasing the front would invalidate last.
    bars.erase(last, bars.end());
    bars.erase(bars.begin(), first);
    KeepNewest(bars, maximum);
    return bars;
}
