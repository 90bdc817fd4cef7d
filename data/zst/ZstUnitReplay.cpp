// The day once more, minute by minute. Quotes go on filling the minutes meanwhile; only what is shown of them stands still.

#include "data/zst/ZstReplayDlg.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>
#include <utility>

int CZstUnit::GetMinutesShown(int day) const
{
    if (day < 0 || day >= m_extraDays)
        return m_replayOn ? std::clamp(m_replayPos, 0, m_minuteCount) : m_minuteCount;
    const int whole = std::min(m_minutesPerDay, ZstDayRoom);
    return m_replayOn ? std::clamp(m_replayPos + (m_extraDays - day) * m_minutesPerDay, 0, whole) : whole;
}

int CZstUnit::GetSlotsShown() const
{
    int slots = -m_firstRecord;
    for (int day = 0; day <= m_extraDays; ++day)
        slots += GetMinutesShown(day);
    return slots;
}

int CZstUnit::OnReplay(bool starts)
{
    if (starts && m_minuteCount < 1)
        return 0;
    if (!starts && m_replayDay >= 0)
        ReportReplayDay(m_extraDays); // else the panels beside the chart would stay on an earlier day
    m_replayOn = starts;
    m_replayDay = -1;
    if (starts) {
        m_cursorShown = false;
        m_cursor = {};
    }
    ShowReplayAt(starts ? GetFirstReplayPos() : m_minuteCount);
    return 1;
}

int CZstUnit::OnReplayStep(WPARAM step)
{
    constexpr int leap = 10;
    if (!m_replayOn && !OnReplay(true))
        return 1;
    const int first = GetFirstReplayPos(), last = std::max(m_minuteCount, first);
    int wanted = m_replayPos;
    switch (step) {
    case ReplayToFirst: wanted = first; break;
    case ReplayBack: wanted -= leap; break;
    case ReplayForward: wanted += leap; break;
    case ReplayToLast: wanted = last; break;
    case ReplayNextMinute: ++wanted; break;
    default: break;
    }
    ShowReplayAt(std::clamp(wanted, first, last));

    const int passed = m_replayPos - first;
    const int day = std::min(passed / m_minutesPerDay, m_extraDays);
    const Place place { day, passed - day * m_minutesPerDay };
    if (m_extraDays > 0)
        ReportReplayDay(day);
    if (GetRecord(place) && Host)
        Host->SendMessage(WM_UNIT_NOTIFY, NotifyReplayMinute, RecordToLastMinute(place.record));
    return 1;
}

void CZstUnit::ShowReplayAt(int position)
{
    m_replayPos = position;
    CalcIndicators();
    PrepareScales();
    Repaint();
}

void CZstUnit::ReportReplayDay(int day)
{
    if (std::exchange(m_replayDay, day) != day && Host)
        Host->SendMessage(WM_REPLAY_TIME, static_cast<WPARAM>(GetDayDate(day)));
}
