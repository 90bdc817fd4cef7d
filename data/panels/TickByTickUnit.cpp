/*
 * Keeps a growing list of records in step with the host. Load asks for the newest page, and once
 * that is answered the one-second timer alternates between asking for the host's total and
 * fetching what lies beyond m_nextStart. Older pages are put in front on demand. The requests
 * share m_isPending, so a wish for older records made meanwhile waits in m_wantsOlder until the
 * reply arrives or is given up as lost.
 */
#include "data/panels/TickByTickUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/UserSettings.h"

#include <utility>

namespace
{

// OnReply checks the range from the first to the last of these, so a new code must lie between
// them.
enum SubCode { FirstPage = 0, OlderPage = 1, NewerPage = 2, HostTotal = 3 };

} // namespace

template <typename Record>
bool CTickByTickUnit<Record>::IsSmall() const
{
    return Style == TICK_SMALL;
}

// ---- Asking

template <typename Record>
void CTickByTickUnit<Record>::Forget()
{
    m_records.clear();
    m_appended = 0;
    m_start = m_nextStart = m_hostTotal = 0;
    m_isAnswered = m_isPending = m_isExhausted = m_wantsOlder = false;
    ShowEnd();
}

template <typename Record>
void CTickByTickUnit<Record>::Load(bool mayRequest)
{
    constexpr int usual = 30, forHighWindow = 40, forWholePage = 180;
    Forget();
    if (!mayRequest || !CanRequest() || !HasRecords())
        return;
    // Blocks side by side times rows, with one more for a row cut off at the bottom. At 900 wide
    // with panels of 200 and 40 full rows this is 4 * 41 = 164, so the usual 180 are asked for.
    const int roomOfPage = std::max(1, LocalRect.Width() / g_settings.sidePanelWidth) * (LocalRect.Height() / listRowHeight + 1);
    const auto asking = Ask(FirstPage);
    m_isPending = RequestPage(0, IsSmall() ? FirstRequestSize(usual, forHighWindow) : std::max(forWholePage, roomOfPage), true);
}

template <typename Record>
CAsking CTickByTickUnit<Record>::Ask(int sub)
{
    const Asker asker = GetAsker(sub);
    m_requestId = asker.id;
    return CAsking(asker);
}

template <typename Record>
void CTickByTickUnit<Record>::OnTimer(int id)
{
    if (id != UnitTimer1s || !m_isAnswered || !CanRequest())
        return;
    // Ask overwrites m_requestId, so the old value must be read first. An unchanged number while a
    // request is pending means its reply can still come, and this tick is skipped.
    const std::uint16_t before = m_requestId;
    const auto asking = Ask(HostTotal);
    if (m_isPending && m_requestId == before) // else the page has begun anew and takes no reply to what was asked before
        return;
    // With records held up to 500 and a total of 520, those from 500 on are fetched; once
    // m_nextStart is 520, the total is asked for again.
    if (m_nextStart < m_hostTotal)
        return RequestNewer();
    m_isPending = RequestTotal(m_nextStart);
}

// What is held stays; the next timer goes on.
template <typename Record>
void CTickByTickUnit<Record>::OnReplyLost()
{
    m_isPending = false;
    if (!m_isAnswered)
        Load(true);
    else if (std::exchange(m_wantsOlder, false))
        RequestOlder();
}

template <typename Record>
void CTickByTickUnit<Record>::RequestNewer()
{
    const auto asking = Ask(NewerPage);
    m_isPending = RequestPage(m_nextStart, PageSize(), false);
}

template <typename Record>
bool CTickByTickUnit<Record>::RequestOlder()
{
    if (!m_isAnswered || m_isExhausted || !CanRequest())
        return false;
    // Stored even when false, which clears an earlier wish. False is also returned when the
    // request is merely put off.
    m_wantsOlder = m_isPending;
    if (m_isPending)
        return false;
    const auto asking = Ask(OlderPage);
    // The host counts this start back from its newest record: with a total of 1000 and records
    // held from 820 on, 180 are skipped. The larger of the two ends is taken because m_hostTotal
    // is 0 until the first poll is answered.
    m_isPending = RequestPage(std::max(m_nextStart, m_hostTotal) - m_start, PageSize(), true);
    return m_isPending;
}

// ---- Replies

template <typename Record>
void CTickByTickUnit<Record>::OnReply(int sub)
{
    if (sub < FirstPage || sub > HostTotal || (sub != FirstPage && !m_isAnswered) || !HasRecords())
        return; // not asked for since the last load
    m_isPending = false;
    if (sub == HostTotal)
        g_quoteProtocol->DecodeTickTradeState(Code, &m_hostTotal);
    else
        TakePage(sub);
    // The wish is cleared in either case, but a reply that was itself an older page doesn't set
    // off another.
    if (std::exchange(m_wantsOlder, false) && sub != OlderPage)
        RequestOlder();
}

template <typename Record>
void CTickByTickUnit<Record>::TakePage(int sub)
{
    std::vector<Record> page(static_cast<size_t>(PageSize()));
    std::uint32_t end = 0;
    const auto count = static_cast<std::uint32_t>(std::clamp(DecodePage(page, &end), 0, PageSize()));
    // The reply tells where the page ends, and its start follows: end 830 and count 180 give 650.
    // If records are held from 820 on, an older page keeps its first 170. The inner minimum stops
    // the unsigned difference from wrapping.
    const std::uint32_t start = end - std::min(end, count);

    // Older pages are counted from the newest record: with what was traded meanwhile they reach into those that are held.
    page.resize(sub == OlderPage ? std::min(count, m_start - std::min(m_start, start)) : count);
    // Invalid records go after start and count are settled, so positions stay in the host's
    // numbering, while added counts the rows that really join the list.
    std::erase_if(page, [this](const Record& record) { return !IsValid(record); });
    const int added = static_cast<int>(page.size());
    if (sub == FirstPage) {
        Forget();
        m_isAnswered = true;
        m_start = start;
    }

    // The loop runs on past the inserted records to the end, so that held ones behind an older
    // page are raised too where needed. PaintTime relies on this order for its binary search.
    const auto first = m_records.insert(sub == OlderPage ? m_records.begin() : m_records.end(), page.begin(), page.end());
    for (auto record = first; record != m_records.end(); ++record) { // time never goes back
        if (record != m_records.begin() && record->time < record[-1].time)
            record->time = record[-1].time;
    }
    if (sub == OlderPage) {
        // Judged by what the host sent, not by what was left after trimming and checking: a page
        // of which nothing is kept doesn't yet mean the end.
        m_isExhausted = count == 0;
        m_start = count ? std::min(m_start, start) : m_start;
        m_appended = 0;
        if (added > 0)
            ShowPageBefore(added);
    } else if (count > 0) {
        // An empty page changes neither the position nor the highlighted rows. After the first
        // page none are highlighted, as they would all be new.
        m_nextStart = end;
        m_appended = sub == NewerPage ? added : 0;
    }
}

// ---- Painting

template <typename Record>
float CTickByTickUnit<Record>::PreviousClose() const
{
    return g_stockTable->GetPrevClose(Code);
}

template <typename Record>
int CTickByTickUnit<Record>::PaintTime(CTextSheet& sheet, int index, const CRect& place) const
{
    // Record times count seconds from six o'clock: 12600 becomes 34200, which is 09:30:00.
    constexpr int firstSecond = 6 * 3600, secondsPerMinute = 60, dotStep = 4;
    const auto record = m_records.begin() + index;
    const int time = record->time;
    // The first visible row acts as if it had no predecessor, so it shows its full time and no
    // minute line.
    const int before = index > GetFirstShown() ? record[-1].time : -1;
    // While the end is in view, the rows added last are highlighted: with 99 as the last shown and
    // 3 added, these are 97 to 99.
    if (g_settings.blueNames && IsAtEnd() && GetLastShown() - index < m_appended)
        sheet.Fill({ place.left + 1, place.top, place.right - 1, place.bottom }, g_scheme[SchemeHighlight]);
    if (before >= 0 && before / secondsPerMinute != time / secondsPerMinute) {
        for (int x = place.left; x < place.right; x += dotStep)
            sheet.Fill({ x, place.top - 1, x + 1, place.top }, g_scheme[SchemeAxes]);
    }

    const int font = GetListFont(place.Width()), left = place.left + GetPanelMargin(place.Width());
    if (before != time)
        return sheet.Put(left, place.top, g_scheme[SchemeAxisText], SecondsToHHMMSS(time + firstSecond), font).right;
    // A row in the same second as the one above shows its number within that second instead of the
    // time. For times 100, 101, 101, 101 the last finds index 1 and shows 3.
    const auto firstOfSecond = std::partition_point(m_records.begin(), record, [time](const Record& each) { return each.time < time; });
    const int right = left + sheet.Measure("00:00:00", font).cx;
    return sheet.PutRight(left, right, place.top, g_scheme[SchemeAxisText], std::to_string(record - firstOfSecond + 1), font).right;
}

// The members are defined in this file, so a further record type needs its own line here or it
// won't link.
template class CTickByTickUnit<TickTradeRecord>;
template class CTickByTickUnit<TickOrderRecord>;
