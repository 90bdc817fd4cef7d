/*
 * Finds out for each instrument whether its day file reaches up to the quote, and fetches the
 * missing bars from the host if not. Complete asks, Take stores the answer under the instrument
 * whose request number it bears, and LoadBars merges it with the local bars. All three share
 * m_days, where a request other than 0 marks an answer still owed.
 */
#include "data/formula/alarms/MissingDays.h"

#include "data/formula/indicators/FormulaRun.h"
#include "data/quote/LiveBar.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"

bool CMissingDays::Days::IsAwaited() const
{
    constexpr std::uint64_t lostAfter = 60000; // a slow host serves the pages first, and who asks anew drops the late answer
    return request && GetTickCount() - askedAt < lostAfter;
}

bool CMissingDays::Complete(const CodeRecord& code)
{
    const int today = GetQuoteDate(code);
    Days& days = m_days[IdOf(code)];
    // An answered request counts for the whole day, even if it brought no bars, so the host isn't
    // asked twice.
    if (days.today == today && !days.request)
        return true;

    // While the tables are those of the day before, as when a dialog was left open over night, the store makes no bar of today's quote.
    const bool lacksToday = g_state.isTableStale && code.market <= Shanghai;
    const int last = GetLastDayDateOf(GetDayFileName(code.market, text::Field(code.code)));
    // No workday lies between: with a file up to Friday and a quote of Monday, nothing is missing.
    // The new entry has no bars, which sends LoadBars to the plain store.
    if (!lacksToday && NextWorkdayDate(last) >= today) {
        days = { .today = today };
        return true;
    }

    constexpr int mostAwaited = 4; // pages ask over the same link
    const auto isAwaited = [](const auto& one) { return one.second.IsAwaited(); };
    // Overdue requests don't count among the four. The caller gets false and has to try again with
    // a later quote.
    if (!g_quoteProtocol || days.IsAwaited() || std::ranges::count_if(m_days, isAwaited) >= mostAwaited)
        return false;
    constexpr bool inBackground = true;
    const auto host = Ask({ MakeRequestId(&m_request, KindFrame), ReplyTag, inBackground });
    const int count = CountDaysSince(last, today);
    const int failure =
        code.market > Shanghai ? host->RequestExtBars(&code, PeriodDay, 1, 0, count) : host->RequestBars(&code, 0, count, PeriodDay, 1);
    // After a failure the entry stays as it was, so the next call asks again.
    if (!failure)
        days = { today, m_request, GetTickCount(), {} };
    return false;
}

void CMissingDays::Take(int channel)
{
    const int request = g_replies[channel].header.requestId;
    const auto asked = std::ranges::find_if(m_days, [request](const auto& one) { return one.second.request == request; });
    if (asked == m_days.end())
        return; // a late answer: it was asked for anew
    constexpr int notCached = -1;
    Days& days = asked->second;
    // Cleared before decoding, so that an answer without usable bars also ends the waiting.
    days.request = 0;
    days.bars.resize(MostDaysInAnswer);
    const int count = channel == 0 ? g_quoteProtocol->DecodeBars(nullptr, days.bars, PeriodDay, notCached)
                                   : g_quoteProtocol->DecodeExtBars(nullptr, days.bars, PeriodDay, notCached);
    days.bars.resize(static_cast<size_t>(std::max(count, 0)));
    std::erase_if(days.bars, [](const DayRecord& bar) { return !IsGiven(bar.close); });
}

void CMissingDays::ForgetRequests()
{
    // Complete then finds no entry and asks anew; answered days are kept.
    std::erase_if(m_days, [](const auto& one) { return one.second.request != 0; });
}

int CMissingDays::LoadBars(const CodeRecord& code, int slot) const
{
    const auto known = m_days.find(IdOf(code));
    if (!IsDaysSlot(slot) || known == m_days.end() || known->second.bars.empty())
        return ::LoadBars(code, { .slot = slot });

    QuoteRecord quote {};
    const int count = g_stockTable->GetLocalRecordCount(&code, PeriodDay);
    const std::vector<DayRecord> held = g_stockTable->ReadLocalRecords(&code, count, PeriodDay, &quote);
    std::vector<DayRecord> sent = known->second.bars, days;
    const int today = known->second.today;
    const bool hasOpened = GetMinuteOfDay() > GetSessionTable(code.market).sessions[0].open;
    if (sent.back().date < today && quote.volume > 0 && hasOpened) // the host was asked before it had a bar of today
        sent.push_back({ .date = today });
    if (sent.back().date == today) // which has gone on
        RebuildLiveBar(&code, sent.back(), quote, GetCodeVolume(&code, quote));
    // Needs both lists in order of date. A day in both is taken from the held ones: held 1, 2, 3
    // and sent 3, 4 give 1 to 4, with 3 from the store.
    std::ranges::set_union(held, sent, std::back_inserter(days), {}, &DayRecord::date, &DayRecord::date);
    g_stockTable->GetHistory(&code, days, 0, static_cast<int>(days.size()) - 1, AdjustForward, PeriodDay);
    const int period = PeriodToCalcPeriod(slot);
    // Longer periods are built from days already adjusted; the bars left over behind the new count
    // are cut off.
    if (period != PeriodDay)
        days.resize(static_cast<size_t>(BuildPeriodBars(days, period, &code, GetPeriodUnitCount(period))));
    return LoadDayBars(code, days, period);
}
