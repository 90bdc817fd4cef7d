#include "data/fxt/FxtBars.h"

#include "data/bridge/ModuleBars.h"
#include "data/fxt/KlineBars.h"
#include "data/pages/ChartStates.h"
#include "data/quote/LiveBar.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/DataChecks.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "data/pages/UnitView.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace
{

constexpr int MaximumBars = 32000; // the engine counts them in 16 bits
// Pages of bars have a number each, so that late ones are told apart.
constexpr int FirstPageNumber = 120;
constexpr int PageNumbers = 100;

constexpr float noPrice = 0.0003f;
constexpr int roomForToday = 600; // bars that quotes may add to the most that are loaded

} // namespace

bool CFxtBars::IsLocalData() const
{
    if (!m_unit.IsHqConnected() || m_unit.IsCompositeIndex || m_unit.IsExtern)
        return true;
    if (m_unit.IsDelisted) // only a host has its bars, and only those of days
        return GetPeriod() != PeriodDay;
    return !m_unit.IsExtended && g_settings.localBars && !m_lacksDays && !IsMinutePeriod();
}

// ---- Loading

BarChange CFxtBars::BeginInstrument()
{
    m_quote = {};
    m_quoteExtra = {};
    return Restart();
}

BarChange CFxtBars::Restart()
{
    m_isLocalLoaded = false;
    m_lacksDays = g_settings.localBars && LacksDaysUpTo(g_state.tradingDate);
    return Forget();
}

BarChange CFxtBars::Forget()
{
    m_main->bars.clear();
    m_rawBars.clear();
    m_isReady = m_isAwaiting = m_hasAll = false;
    m_trailingGap = 0;
    return {};
}

BarChange CFxtBars::Load(Reason reason)
{
    const bool isLocal = IsLocalData();
    if (isLocal || !m_isReady)
        Forget();
    const int held = GetCount();
    if (m_hasAll)
        return { .held = held };
    if (reason != Again)
        m_keepsView = reason == ForAverages;
    if (isLocal)
        ReadLocalBars();
    else
        RequestPage();
    return m_isAwaiting ? BarChange { BarChange::UnderWay, held } : FinishLoad(held);
}

void CFxtBars::ReadLocalBars()
{
    const int unit = GetPeriodUnitCount(GetPeriod());
    ReadQuote();
    if (m_unit.IsHqConnected()) { // the user wants only what he has downloaded
        const int count = std::min(g_stockTable->GetLocalRecordCount(m_unit.Code, GetPeriod(), unit), MaximumBars);
        m_rawBars = g_stockTable->ReadLocalRecords(m_unit.Code, count, GetPeriod(), nullptr, unit);
    } else
        m_rawBars = g_stockTable->ReadLastRecords(m_unit.Code, MaximumBars, GetPeriod(), 0, unit);
    CutEmptyBars();
    m_isReady = m_isLocalLoaded = true;
    m_hasAll = true;
}

void CFxtBars::RequestPage()
{
    if (!g_quoteProtocol)
        return;
    const int count = g_state.BarsPerBlock();
    // Around a full minute the host may have counted a bar more or less than the chart. The one that is asked for again shows where
    // the page joins.
    const int asked = IsMinutePeriod() && !m_rawBars.empty() ? 1 : 0;
    const int start = static_cast<int>(m_rawBars.size()) + m_trailingGap - asked;
    const int unit = GetPeriodUnitCount(GetPeriod());
    // New quotes add to the bars what has been traded since the last one. Counted from a quote of this morning, that is there already.
    if (m_rawBars.empty()) {
        if (m_unit.IsExtended)
            m_unit.Ask(ReplyOfExtQuote)->RequestExt9210(m_unit.Code);
        else
            m_unit.Ask(ReplyOfQuote)->RequestSingleQuote(m_unit.Code);
    }
    std::vector<DayRecord> page(static_cast<size_t>(count));
    m_isAwaiting = true;
    m_lostReplies.Heard();
    m_awaitedPage = FirstPageNumber + (m_awaitedPage + 1) % PageNumbers;
    const int served = m_unit.IsExtended ? m_unit.Ask(m_awaitedPage)->RequestExtBars(m_unit.Code, GetPeriod(), unit, start, count, page)
                                         : m_unit.Ask(m_awaitedPage)->RequestBars(m_unit.Code, start, count, GetPeriod(), unit, page);
    if (served == 0)
        return;
    // No answer will come: the page was in the local cache, or the request could not be sent.
    m_isAwaiting = false;
    m_isReady = true;
    if (served < 0)
        m_hasAll = true;
    else
        AddPage(std::span(page).first(static_cast<size_t>(std::min(served, count))));
}

bool CFxtBars::IsAwaited(int reply) const { return reply < FirstPageNumber || reply == m_awaitedPage; }

BarChange CFxtBars::TakePage()
{
    if (!m_isAwaiting)
        Forget(); // nobody asked for more: these replace what is shown
    const int held = GetCount();
    std::vector<DayRecord> page(static_cast<size_t>(g_state.BarsPerBlock()));
    const int offset = static_cast<int>(m_rawBars.size()) + m_trailingGap;
    const int count = m_unit.IsExtended ? g_quoteProtocol->DecodeExtBars(m_unit.Code, page, GetPeriod(), offset)
                                        : g_quoteProtocol->DecodeBars(m_unit.Code, page, GetPeriod(), offset);
    m_isAwaiting = false;
    AddPage(std::span(page).first(static_cast<size_t>(std::clamp(count, 0, static_cast<int>(page.size())))));
    return FinishLoad(held);
}

// Older bars go in front of those held.
void CFxtBars::AddPage(std::span<const DayRecord> page)
{
    if (static_cast<int>(page.size()) < g_state.BarsPerBlock()
        || static_cast<int>(m_rawBars.size() + page.size()) + g_state.BarsPerBlock() > MaximumBars)
        m_hasAll = true;
    // The host may have counted a new bar since the last page.
    const auto reaches = [this](const DayRecord& bar) {
        const DayRecord& oldest = m_rawBars.front();
        return IsMinutePeriod() ? bar.date == oldest.date : bar.date >= oldest.date;
    };
    if (!m_rawBars.empty())
        page = page.first(static_cast<size_t>(std::ranges::find_if(page, reaches) - page.begin()));
    m_rawBars.insert(m_rawBars.begin(), page.begin(), page.end());
    CutEmptyBars();
    m_isReady = true;
}

// Days without a price, most of them at the end. The host counts them all the same.
void CFxtBars::CutEmptyBars() { m_trailingGap += static_cast<int>(std::erase_if(m_rawBars, IsEmptyBar)); }

bool CFxtBars::IsReplyLost()
{
    const bool isLost = m_lostReplies.IsLost(m_isAwaiting, m_unit.IsExtended ? 1 : 0);
    m_isAwaiting &= !isLost;
    return isLost;
}

BarChange CFxtBars::ShowBars(std::vector<DayRecord> bars)
{
    Forget();
    m_rawBars = std::move(bars);
    m_isReady = m_isLocalLoaded = m_hasAll = true;
    return FinishLoad(0);
}

BarChange CFxtBars::FinishLoad(int held)
{
    Rebuild();
    if (held == 0)
        m_running = { .seenBars = CountTodaysBars() };
    return { BarChange::Done, held, GetCount() - held, std::exchange(m_keepsView, false) };
}

void CFxtBars::Rebuild()
{
    std::vector<DayRecord>& bars = m_main->bars;
    bars.reserve(m_rawBars.size() + 64);
    bars.assign(m_rawBars.begin(), m_rawBars.end());
    if (const int type = GetAdjustType(); type > 0 && !bars.empty()) {
        const int kept = g_stockTable->GetHistory(m_unit.Code, bars, 0, static_cast<int>(bars.size()) - 1, type, GetPeriod());
        bars.resize(static_cast<size_t>(std::clamp(kept, 0, static_cast<int>(bars.size()))));
    }
    m_isMovedAway = IsBackward(GetAdjustType()) && !bars.empty() && bars.back().close != m_rawBars.back().close;
    if (m_style > 0)
        bars = MakeRiseFallBars(bars, m_unit.Code);
    m_engineBars.resize(bars.size());
    ConvertRecordsForModule(m_unit.Code, GetPeriod(), bars, m_engineBars);
}

// Without its days a bar with a dividend in its middle can only be estimated.
void CFxtBars::RequestDays() const
{
    if (GetAdjustType() <= 0 || !IsLongPeriod(GetPeriod()) || IsLocalData() || m_rawBars.empty())
        return;
    const std::vector<GbbqRecord> events = g_stockTable->GetCapitalChanges(m_unit.Code, true);
    if (events.empty())
        return;
    constexpr int oneYear = 10000; // the bar around the first event may begin so long before it
    const int start = std::max(int { m_rawBars.front().date }, static_cast<int>(events.front().date)) - oneYear;
    const std::vector<DayRecord> days = ReadCachedDays(m_unit.Code);
    const int held = static_cast<int>(days.size()), size = g_state.BarsPerBlock();
    if (held == 0 || (held % size == 0 && days.front().date > start)) // after a block that isn't full the host has no more
        m_unit.RequestDays(ReplyOfDays, held / size);
}

void CFxtBars::TakeDays()
{
    const int size = g_state.BarsPerBlock();
    std::vector<DayRecord> days(static_cast<size_t>(size));
    constexpr int nowhere = -1; // a block that was asked for twice comes twice: only one that goes on is kept
    const int count = m_unit.IsExtended ? g_quoteProtocol->DecodeExtBars(m_unit.Code, days, PeriodDay, nowhere)
                                        : g_quoteProtocol->DecodeBars(m_unit.Code, days, PeriodDay, nowhere);
    days.resize(static_cast<size_t>(std::max(count, 0)));
    const std::vector<DayRecord> held = ReadCachedDays(m_unit.Code);
    if (days.empty() || (!held.empty() && days.back().date >= held.front().date))
        return;
    WriteCacheRecords(m_unit.Code, days, static_cast<int>(held.size()) / size + 1);
    Rebuild();
    if (ReadCachedDays(m_unit.Code).size() > held.size())
        RequestDays();
}

// As the shares were then: the volumes of adjusted bars may count what has become of them. Bars of rises and falls hold several days
// each, for which there are no others.
std::span<const DayRecord> CFxtBars::GetTradedBars() const
{
    const size_t count = GetBars().size();
    return m_style == 0 && m_rawBars.size() >= count ? std::span(m_rawBars).last(count) : std::span(GetBars());
}

// Without adjustment and not merged with other bars, as the day's minutes are.
RecalledBar CFxtBars::GetTradedDay(const DayRecord& shown) const
{
    const auto raw = std::ranges::find(m_rawBars, int { shown.date }, [](const DayRecord& one) { return one.date; });
    if (raw == m_rawBars.end())
        return { shown };
    constexpr int notAdjusted = 0;
    RecalledBar day { *raw, static_cast<float>(GetBasePrice(raw == m_rawBars.begin() ? nullptr : &raw[-1], *raw, notAdjusted)) };
    const bool isOver = m_unit.IsExtended && m_unit.IsBarClosed(&m_quoteExtra);
    if (raw->date == GetTradingDate() && CanFollow() && !isOver) // also where the chart's own bar stays as it was loaded
        FollowQuote(day.bar);
    return day;
}

// ---- Quotes

void CFxtBars::ReadQuote()
{
    if (m_unit.Code)
        g_stockTable->GetQuote(m_unit.Code, &m_quote, nullptr, &m_quoteExtra);
}

void CFxtBars::TakeQuoteReply(int reply)
{
    if (reply == ReplyOfQuote)
        g_quoteProtocol->DecodeSingleQuote(m_unit.Code, &m_quote, nullptr);
    else
        g_quoteProtocol->DecodeExt9210(&m_quote, &m_quoteExtra);
    m_isQuoteNew = true;
}

int CFxtBars::GetElapsedBars() const
{
    if (!IsMinutePeriod())
        return 0;
    if (!m_unit.IsExtended)
        return GetTodayBarCount(GetPeriod(), m_unit.Sessions, g_state.minuteCount);
    const int minutes = GetMinutesPerBar(GetPeriod(), g_state.minuteCount);
    return (GetDsElapsedMinutes(m_unit.DsTime, false, m_quoteExtra.date) + minutes - 1) / minutes;
}

// Around a full minute the host may already have given the next bar, or not yet.
int CFxtBars::CountTodaysBars() const
{
    const int elapsed = GetElapsedBars();
    if (elapsed < 1 || m_rawBars.empty() || MinuteDateToInt(m_rawBars.back().dateWord) != GetTradingDate())
        return elapsed;
    const int lastMinute = m_rawBars.back().minute - 1;
    const int perBar = GetMinutesPerBar(GetPeriod(), g_state.minuteCount);
    const int held = (MinuteToTradeIndex(ToSessionMinute(lastMinute, m_unit.Sessions), m_unit.Sessions) + perBar - 1) / perBar;
    return std::clamp(held, elapsed - 1, elapsed + 1);
}

// The day that the quote belongs to. On a holiday that is the last day of trading, not today.
int CFxtBars::GetTradingDate() const
{
    if (m_unit.IsExtended && m_quoteExtra.date > 0)
        return m_quoteExtra.date;
    return g_state.tradingDate > 0 ? g_state.tradingDate : GetTodayDateInt();
}

// The newest bar is the quote, less what that counts today and the bar doesn't hold.

bool CFxtBars::CanFollow() const
{
    // On a holiday the quotes still make the last day, which a chart opened before its end lacks, but the minutes of the clock are none.
    const bool isOfAnotherDay = !m_unit.IsExtended && (g_state.isTableStale || (g_HostOptions.closedDay && IsMinutePeriod()));
    const bool hasQuote = m_quote.prevClose >= noPrice && (m_quote.last >= noPrice || m_unit.IsHqConnected());
    return !m_rawBars.empty() && hasQuote && !isOfAnotherDay;
}

bool CFxtBars::EndsBeforeToday() const
{
    const DayRecord& newest = m_rawBars.back();
    const int today = GetTradingDate();
    return IsMinutePeriod() ? MinuteDateToInt(newest.dateWord) < std::min(today, GetHostDate(m_unit.IsExtended)) : newest.date < today;
}

bool CFxtBars::MissesBars()
{
    if (m_isAwaiting || !CanFollow() || m_isMovedAway)
        return false;
    // What was traded in bars that the chart has not seen, only the host can tell.
    if (IsMinutePeriod())
        return !IsLocalData() && GetElapsedBars() > m_running.seenBars + 1;
    // Groups of days are counted back from the newest one, so the first trade of a day changes them all.
    if (GetPeriod() != PeriodDays || m_quote.last <= noPrice || !EndsBeforeToday())
        return false;
    m_isLocalLoaded = false;
    return true;
}

BarChange CFxtBars::Follow(bool force)
{
    if (!CanFollow())
        return {};
    // The quote of a day that is over changes no bar, but stored bars may end before it.
    const bool wasBeforeToday = EndsBeforeToday();
    if (m_unit.IsExtended && m_unit.IsBarClosed(&m_quoteExtra) && (IsMinutePeriod() || !wasBeforeToday))
        return {};
    FindApart();
    // Once adjustment has moved it away from the quotes, the running bar stays as it was loaded.
    if (m_isMovedAway && !wasBeforeToday && !m_isQuoteNew) {
        m_running.seenBars = -1; // minutes are loaded anew once it is off
        return {};
    }
    m_isQuoteNew = false;
    const DayRecord old = m_rawBars.back();
    const size_t before = m_rawBars.size();
    if (IsMinutePeriod() ? BeginMinuteBars() : BeginDayBar())
        FollowQuote(m_rawBars.back());
    const DayRecord& now = m_rawBars.back();
    const size_t begun = m_rawBars.size() - before;
    if (begun == 0 && std::memcmp(&old, &now, sizeof now) == 0 && !force)
        return {};

    const int held = GetCount();
    std::vector<DayRecord>& bars = m_main->bars;
    const bool mayHaveEvent = GetAdjustType() > 0 && wasBeforeToday && !EndsBeforeToday(); // of the new day, which moves the bars before it
    if (m_style > 0 || m_isMovedAway || mayHaveEvent) {
        Rebuild();
        return { BarChange::Done, held, GetCount() - held }; // a rise that turns begins a new bar, and may go on after all
    }
    if (begun > 0) {
        bars.insert(bars.end(), m_rawBars.end() - static_cast<std::ptrdiff_t>(begun), m_rawBars.end());
    } else if (IsMinutePeriod() || GetPeriod() == PeriodDay) {
        bars.back() = now; // the newest prices are never adjusted here
    } else {               // its earlier days may be
        DayRecord& shown = bars.back();
        FollowPrices(shown);
        SetScaledCount(shown, GetScaledCount(shown) + GetScaledCount(now) - GetScaledCount(old));
        shown.date = now.date;
        shown.tail = now.tail;
        shown.amount = IsFuture() ? now.amount : shown.amount + (now.amount - old.amount);
    }
    m_engineBars.resize(bars.size());
    const auto fresh = std::span(bars).last(std::max<size_t>(begun, 1));
    ConvertRecordsForModule(m_unit.Code, GetPeriod(), fresh, std::span(m_engineBars).last(fresh.size()));
    return { BarChange::Done, held, GetCount() - held };
}

void CFxtBars::FindApart()
{
    const int today = GetTradingDate();
    if (std::exchange(m_running.day, today) == today)
        return;
    const DayRecord& newest = m_rawBars.back();
    const Totals traded = EndsBeforeToday() ? Totals {} : GetTotals();
    m_running.apart = { traded.volume - GetScaledCount(newest), traded.amount - static_cast<double>(newest.amount) };
    if (!IsMinutePeriod() || EndsBeforeToday())
        return;
    // Of minutes it is what the earlier ones hold. If some of them are missing, the newest one gains what is traded from now on.
    Totals earlier;
    int count = 0;
    for (size_t i = m_rawBars.size() - 1; i-- > 0 && m_rawBars[i].dateWord == newest.dateWord; ++count) {
        earlier.volume += GetScaledCount(m_rawBars[i]);
        earlier.amount += static_cast<double>(m_rawBars[i].amount);
    }
    if (count == m_running.seenBars - 1)
        m_running.apart = earlier;
}

void CFxtBars::BeginBar(const DayRecord& bar)
{
    m_running.apart.volume += GetScaledCount(m_rawBars.back());
    m_running.apart.amount += static_cast<double>(m_rawBars.back().amount);
    m_rawBars.push_back(bar);
}

// The last bar before a break ends there, as the host has it, not at the opening after it.
static int GetBarEnd(int bar, int minutesPerBar, const SessionTable& table)
{
    const int minute = BarIndexToMinute(bar, minutesPerBar, table);
    for (int i = 1; i < 4; ++i) {
        if (minute == table.sessions[i].open)
            return table.sessions[i - 1].close;
    }
    return minute;
}

bool CFxtBars::BeginMinuteBars()
{
    const int elapsed = GetElapsedBars();
    const bool isFirst = EndsBeforeToday();
    if (!m_unit.IsHqConnected() || elapsed < 1 || (!isFirst && (m_running.seenBars < 0 || elapsed < m_running.seenBars)))
        return false;
    int begun = std::exchange(m_running.seenBars, elapsed);
    if (isFirst && m_quote.last <= noPrice)
        return false;
    if (isFirst)
        begun = elapsed - 1;

    DayRecord bar {};
    bar.dateWord = MakeMinuteDate(GetTradingDate());
    bar.open = bar.high = bar.low = bar.close = GetCurrentPrice(m_quote);
    for (; begun < elapsed && static_cast<int>(m_rawBars.size()) < MaximumBars + roomForToday; ++begun) {
        const int end = GetBarEnd(begun, GetMinutesPerBar(GetPeriod(), g_state.minuteCount), m_unit.Sessions);
        bar.minute = static_cast<std::uint16_t>(end % MinutesPerDay);
        BeginBar(bar);
    }
    return true;
}

bool CFxtBars::BeginDayBar()
{
    const int today = GetTradingDate(), newest = m_rawBars.back().date;
    if (newest >= today || m_quote.last <= noPrice) // a day without a trade is none to compute with
        return newest == today;
    if (GetPeriod() == PeriodDays || IsSamePeriodBar(newest, today, GetPeriod()))
        return true;
    DayRecord bar {};
    bar.date = today;
    bar.open = bar.high = bar.low = bar.close = m_quote.open > noPrice ? m_quote.open : m_quote.last;
    BeginBar(bar);
    return true;
}

void CFxtBars::FollowQuote(DayRecord& bar) const
{
    if (GetPeriod() == PeriodDay) {
        RebuildLiveBar(m_unit.Code, bar, m_quote, GetCodeVolume(m_unit.Code, m_quote));
        bar.high = std::max({ bar.high, bar.open, bar.close });
        bar.low = std::min({ bar.low, bar.open, bar.close });
        return;
    }
    FollowPrices(bar);
    const Totals traded = GetTotals();
    constexpr double noise = 0.0001;
    SetScaledCount(bar, traded.volume - m_running.apart.volume + noise);
    const double amount = traded.amount - m_running.apart.amount;
    const bool isRest = bar.volume == 0 && traded.volume > 0; // what is left comes from rounding
    bar.amount = IsFuture() ? std::bit_cast<float>(m_quote.openInterest) : isRest ? 0 : static_cast<float>(std::max(amount, 0.0));
    if (IsMinutePeriod())
        return;
    bar.date = GetTradingDate(); // a bar has the date of its newest day
    if (IsFuture())
        bar.tailWord = std::bit_cast<std::uint32_t>(float { m_quote.settlement });
}

void CFxtBars::FollowPrices(DayRecord& bar) const
{
    const float last = m_quote.last;
    const auto [high, low] = IsMinutePeriod() ? std::pair(last, last) : std::pair<float, float>(m_quote.high, m_quote.low);
    if (std::min({ last, high, low }) <= noPrice)
        return;
    bar.high = std::max({ bar.high, high, last });
    bar.low = std::min({ bar.low, low, last });
    bar.close = last;
}

CFxtBars::Totals CFxtBars::GetTotals() const
{
    constexpr double hundred = 100; // minutes of an index count its money in hundreds
    const double volume = IsMinutePeriod() && m_unit.IsIndex
        ? m_unit.GetTradedToday(m_quote) * hundred
        : GetCodeVolume(m_unit.Code, m_quote) * GetBarUnitsPerLot(m_unit.Code) / GetCountUnit(m_unit.Code, GetPeriod());
    return { volume, static_cast<double>(m_quote.amount) * static_cast<double>(m_unit.Code->amountFactor) };
}

// ---- Overlaid instruments

void CFxtBars::FillOverlay(FxtSeries& series) const
{
    const CodeRecord* code = RecordOf(series.codeIndex);
    std::vector<DayRecord> others;
    QuoteRecord quote {};
    if (code && code != m_unit.Code) {
        const int unit = GetPeriodUnitCount(GetPeriod());
        others = g_stockTable->ReadLocalRecords(
            code, std::min(g_stockTable->GetLocalRecordCount(code, GetPeriod(), unit), MaximumBars), GetPeriod(), &quote, unit);
        if (const int type = GetAdjustType(); type > 0 && !others.empty())
            g_stockTable->GetHistory(code, others, 0, static_cast<int>(others.size()) - 1, type, GetPeriod());
    }
    AlignBars(m_main->bars, others, GetPeriod(), series.bars);
    series.quotedPrice = quote.last;
}
