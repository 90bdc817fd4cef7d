// The day once more, minute by minute. Quotes go on filling the minutes meanwhile; only what is shown of them stands still.

#include "data/zst/ZstReplayDlg.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>
#include <utility>

// Replays the minutes already loaded by moving one position that limits how many are shown.
// OnReplay starts at the first position or, given no position, ends the replay; OnReplayStep
// starts one if needed, moves it and tells the host the day and minute reached. Both go through
// ShowReplayAt, whose order matters: scales take in the ranges of the indicators calculated just
// before.
int CZstUnit::OnReplay(bool starts)
{
    if (starts && m_minutes.m_minuteCount < 1)
        return 0;
    if (!starts && m_replayDay >= 0)
        ReportReplayDay(m_layout.m_extraDays); // else the panels beside the chart would stay on an earlier day
    m_replayDay = -1;
    if (starts) {
        m_cursor.isShown = false;
        m_cursor.at = {};
    }
    ShowReplayAt(starts ? std::optional(GetFirstReplayPos()) : std::nullopt);
    return 1;
}

int CZstUnit::OnReplayStep(WPARAM step)
{
    constexpr int leap = 10;
    if (!m_minutes.m_replayOn && !OnReplay(true))
        return 1;
    // The end is never below the start, as the clamp further down requires.
    const int first = GetFirstReplayPos(), last = std::max(m_minutes.m_minuteCount, first);
    int wanted = m_minutes.m_replayPos;
    switch (step) {
    case ReplayToFirst: wanted = first; break;
    case ReplayBack: wanted -= leap; break;
    case ReplayForward: wanted += leap; break;
    case ReplayToLast: wanted = last; break;
    case ReplayNextMinute: ++wanted; break;
    default: break;
    }
    ShowReplayAt(std::clamp(wanted, first, last));

    const int passed = m_minutes.m_replayPos - first;
    // With 240 minutes per day, 250 passed minutes give day 1, minute 10. The limit keeps the very
    // end on the last day.
    const int day = std::min(passed / m_layout.m_minutesPerDay, m_layout.m_extraDays);
    const ZstPlace place { day, passed - day * m_layout.m_minutesPerDay };
    if (m_layout.m_extraDays > 0)
        ReportReplayDay(day);
    if (m_minutes.GetRecord(place) && Host)
        Host->SendMessage(WM_UNIT_NOTIFY, NotifyReplayMinute, m_layout.RecordToLastMinute(place.record));
    return 1;
}

void CZstUnit::ShowReplayAt(std::optional<int> position)
{
    m_minutes.ShowUpTo(position);
    m_indicators.Calc(*this, m_minutes);
    PrepareScales();
    Repaint();
}

void CZstUnit::ReportReplayDay(int day)
{
    // The host hears of a day only when it changes.
    if (std::exchange(m_replayDay, day) != day && Host)
        Host->SendMessage(WM_REPLAY_TIME, static_cast<WPARAM>(m_minutes.GetDayDate(day)));
}
