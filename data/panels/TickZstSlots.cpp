#include "data/panels/TickZstSlots.h"

#include "data/panels/OlderPages.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/SessionMinute.h"

#include <algorithm>

int TickZstDay::GetNextStart() const { return std::max(0, static_cast<int>(ticks.size()) + dropped - GetPageOverlap(ticks.size())); }

void TickZstDay::AddOlder(std::span<const TickRecord> page, const SessionTable& sessions)
{
    constexpr int mostVolume = 2'000'000'000;
    std::vector<TickRecord> older;
    for (TickRecord tick : page) {
        if (tick.volume > mostVolume)
            tick.volume = 0;
        if (tick.minute >= 0 && tick.price >= 1 && tick.volume >= 0)
            older.push_back(tick);
    }
    older.resize(CountOlderTrades<TickRecord>(older, ticks, sessions));
    dropped += static_cast<int>(page.size() - older.size()) - GetPageOverlap(ticks.size());
    ticks.insert(ticks.begin(), older.begin(), older.end());
}

void CTickZstSlots::Begin(const CodeRecord* code, const SessionTable& sessions)
{
    m_code = code;
    m_priceUnit = IntToPrice(code, 1, GetPriceDecimals(code));
    points.clear();
    lastTrade = -1;
    high = low = m_average = 0;
    mostInterest = leastInterest = 0;

    m_table = sessions;
    m_minutes.clear();
    for (const Session& session : Sessions()) {
        for (int minute = session.open; minute < session.close; ++minute)
            m_minutes.push_back(minute);
    }
    if (!Sessions().empty())
        m_minutes.push_back(Sessions().back().close);
    BuildTimeMarks();
}

// Where sessions open, at the close, and after each quarter of the day that ends inside a session.
void CTickZstSlots::BuildTimeMarks()
{
    constexpr int quarters = 4;
    const std::span sessions = Sessions();
    m_marks.clear();
    if (sessions.empty())
        return;
    const int span = static_cast<int>(m_minutes.size() - 1) / quarters;
    auto session = sessions.begin();
    for (int i = 0, mark = session->open; i < quarters; ++i) {
        mark += span;
        if (mark >= session->close) {
            if (++session == sessions.end())
                break;
            mark = session->open;
        }
        m_marks.push_back(mark);
    }
    for (const Session& each : sessions)
        m_marks.push_back(each.open);
    m_marks.push_back(sessions.back().close);
}

bool CTickZstSlots::IsMarkMinute(int minute) const { return std::ranges::count(m_marks, minute) > 0; }

bool CTickZstSlots::IsSessionOpen(int minute) const
{
    return std::ranges::count(Sessions(), minute, &Session::open) > 0 && minute != Sessions().front().open;
}

TickZstPoint CTickZstSlots::SlotOf(const TickZstDay& day, int minute, bool hasLabels) const
{
    constexpr int hour = 60;
    TickZstPoint point { .hasMark = IsMarkMinute(minute), .date = day.date, .minute = minute };
    const int session = FindSessionOfMinute(minute, m_table);
    point.hasLabel =
        hasLabels && point.hasMark && session < CountSessions(m_table) && (minute - m_table.sessions[session].open) % hour == 0;
    return point;
}

void CTickZstSlots::AddDay(const TickZstDay& day, bool hasLabels)
{
    const size_t first = points.size();
    points.reserve(first + day.ticks.size() + m_minutes.size());
    m_amount = m_volume = 0;
    m_hasLabels = hasLabels;
    m_nextMinute = 0;
    m_runningMinute = 0;
    AddTrades(day, day.ticks);

    // Only the open interest after the last trade is known; each trade tells what it added.
    std::int64_t interest = day.openInterest;
    int after = day.openInterest;
    auto tick = day.ticks.rbegin();
    for (size_t i = points.size(); i-- > first;) {
        after = interest >= 1 && interest <= INT32_MAX ? static_cast<int>(interest) : after;
        SetInterest(points[i], after);
        if (points[i].isTrade)
            interest -= (tick++)->value;
    }
}

void CTickZstSlots::AddNewest(const TickZstDay& day)
{
    const size_t kept = static_cast<size_t>(lastTrade + 1);
    points.resize(kept);
    AddTrades(day, std::span(day.ticks).last(1));
    for (TickZstPoint& point : std::span(points).subspan(kept))
        SetInterest(point, day.openInterest);
}

void CTickZstSlots::SetInterest(TickZstPoint& point, int interest)
{
    point.openInterest = interest;
    mostInterest = std::max(mostInterest, interest);
    leastInterest = leastInterest ? std::min(leastInterest, interest) : interest;
}

// Behind them every minute up to the close has an empty slot.
void CTickZstSlots::AddTrades(const TickZstDay& day, std::span<const TickRecord> ticks)
{
    for (const TickRecord& tick : ticks) {
        const bool isFirst = m_runningMinute == 0;
        m_runningMinute = std::max(m_runningMinute, ToSessionMinute(tick.minute, m_table));
        TickZstPoint point { .date = day.date, .minute = m_runningMinute };
        for (; m_nextMinute < m_minutes.size() && m_minutes[m_nextMinute] <= m_runningMinute; ++m_nextMinute) {
            const TickZstPoint passed = SlotOf(day, m_minutes[m_nextMinute], m_hasLabels);
            if (passed.minute == m_runningMinute)
                point = passed;
            else if (isFirst ? day.isComplete : passed.hasMark)
                points.push_back(passed);
        }
        AddTrade(point, tick, day.adjusted);
    }
    for (size_t next = m_nextMinute; next + 1 < m_minutes.size(); ++next)
        points.push_back(SlotOf(day, m_minutes[next], m_hasLabels));
}

void CTickZstSlots::AddTrade(TickZstPoint point, const TickRecord& tick, const AdjustedPrices& adjusted)
{
    constexpr double above = 1.1, below = 0.9; // an average further from the prices around it is a fault of the data
    constexpr int natureShift = 16;
    const double price = adjusted.At(tick.price * m_priceUnit);
    m_amount += price * tick.volume;
    m_volume += tick.volume;
    if (const double average = m_volume > 0 ? m_amount / m_volume : 0; average > 0) {
        if (average < above * std::max<double>(m_average, price) && average > below * std::min<double>(m_average, price))
            m_average = static_cast<float>(average);
    }
    point.isTrade = true;
    point.price = static_cast<float>(price);
    point.average = m_average;
    point.volume = tick.volume;
    point.mark = static_cast<std::int16_t>(GetTickMark(m_code, std::uint32_t { tick.nature } << natureShift));
    high = std::max(high, price);
    low = lastTrade < 0 ? price : std::min(low, price);
    lastTrade = Count();
    points.push_back(point);
}
