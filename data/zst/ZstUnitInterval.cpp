// Choosing an interval for its statistics: with the right button, with two marks, or the whole chart.

#include "data/controls/GdiKit.h"
#include "data/store/ShellServices.h"
#include "data/zst/ZstStatDlg.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

bool CZstUnit::HasBand() const
{
    constexpr int narrowest = 10; // a shorter drag is a click with an unsteady hand
    // Only the horizontal way counts, in either direction: 10 pixels are still a click, 11 are a
    // band.
    return std::abs(m_dragEnd.x - m_dragStart.x) > narrowest;
}

int CZstUnit::OnRangeStatistics(bool isWhole)
{
    constexpr int beyondAuctions = 31;
    // Without a band the interval runs from the oldest day shown to the newest. An open at minute
    // 570 and a close at 900 give 539 to 931.
    if (isWhole || !HasBand()) {
        ShowStatistics({ m_layout.m_extraDays, m_layout.m_sessions.front().open - beyondAuctions },
            { 0, m_layout.m_sessions.back().close + beyondAuctions });
        return 1;
    }
    // The drag may have run from right to left, so the ends are sorted before they become minutes.
    const DayMinute earlier = ToDayMinute(m_layout.XToPlace(std::min(m_dragStart.x, m_dragEnd.x))),
                    later = ToDayMinute(m_layout.XToPlace(std::max(m_dragStart.x, m_dragEnd.x)));
    // The limits handed on lie one minute outside the marked ones: 600 to 630 becomes 599 to 631.
    ShowStatistics({ earlier.daysBack, earlier.minute - 1 }, { later.daysBack, later.minute + 1 });
    return 1;
}

int CZstUnit::OnIntervalMark()
{
    if (!m_layout.IsInChart(m_cursor.at))
        return 0;
    const ZstPlace place = m_layout.XToPlace(m_cursor.at.x);
    // Keeps the date rather than the day's position, which shifts when the number of days shown
    // changes. FindMark turns it back into a position.
    const IntervalMark mark { m_minutes.GetDayDate(place.day), place.record };
    // A first mark that is no longer visible counts as none, and the new mark takes its place.
    const std::optional<ZstPlace> first = m_marks.empty() ? std::nullopt : FindMark(m_marks.front());
    if (!first) {
        m_marks = { mark };
        UpdateLayer();
        return 1;
    }
    m_marks.push_back(mark);
    m_cursor.isShown = false;
    // Asked for before the dialog opens, so that both marks can be seen behind it.
    Repaint();
    // Sorted by day and then by record, since the second mark may lie before the first. The
    // results refer to first and place, which live as long as this function.
    const auto [earlier, later] =
        std::minmax(*first, place, [](ZstPlace a, ZstPlace b) { return std::tie(a.day, a.record) < std::tie(b.day, b.record); });
    const DayMinute start = ToDayMinute(earlier);
    const std::weak_ptr life = m_life;
    ShowStatistics({ start.daysBack, start.minute - 1 }, { m_layout.m_extraDays - later.day, m_layout.RecordToLastMinute(later.record) });
    // The chart may have gone while the dialog was open; the marks may be cleared only if it is
    // still there.
    if (!life.expired())
        ClearIntervalMarks();
    return 1;
}

void CZstUnit::ClearIntervalMarks()
{
    m_marks.clear();
    UpdateLayer();
}

// Null where the chart doesn't show that minute any more.
std::optional<ZstPlace> CZstUnit::FindMark(const IntervalMark& mark) const
{
    // When one session is shown, records outside it have no place on the chart although their day
    // is there.
    const int first = m_layout.m_firstRecord;
    if (mark.record < first || mark.record >= first + m_layout.m_minutesPerDay)
        return {};
    for (int day = 0; day <= m_layout.m_extraDays; ++day) {
        if (m_minutes.GetDayDate(day) == mark.date)
            return ZstPlace { day, mark.record };
    }
    return {};
}

void CZstUnit::ShowStatistics(DayMinute earlier, DayMinute later)
{
    if (!IsHqConnected()) {
        ShowMessageBox(Host->m_hWnd, "请先连接行情主站!", MB_OK | MB_ICONERROR);
        return;
    }
    // The later end goes in first. Days count backwards here, so it has the smaller or equal
    // daysBack. The dates follow from the newest day back, which makes daysBack their index:
    // reaching back 2 days gives 3 dates.
    ZstInterval interval { later.daysBack, later.minute, earlier.daysBack, earlier.minute, {}, Value == 0, Sessions };
    for (int back = 0; back <= earlier.daysBack; ++back)
        interval.dates.push_back(m_minutes.GetDayDate(m_layout.m_extraDays - back));
    CZstStatDlg(Host, *Code, std::move(interval)).DoModal();
}

void CZstUnit::DrawIntervalMarks(CDC* page)
{
    constexpr int dots = 4;
    for (const IntervalMark& mark : m_marks) {
        const std::optional<ZstPlace> place = FindMark(mark);
        if (!place)
            continue;
        // Held one pixel inside the right edge, so that a mark on the last record remains visible.
        const int x = std::min(m_layout.RecordToX(place->record, place->day), m_layout.m_chartRight - 1);
        m_layer.Cover({ x, m_layout.m_priceTop, x + 1, m_layout.m_chartBottom });
        page->DottedLine({ x, m_layout.m_priceTop }, { x, m_layout.m_chartBottom }, dots, g_scheme[SchemeDrawing]);
    }
    if (m_isBandShown) {
        CRect band(m_dragStart.x, m_dragStart.y, m_dragEnd.x, m_dragEnd.y);
        // The drag may have gone up or to the left, which would leave the rectangle with its sides
        // swapped.
        band.NormalizeRect();
        m_layer.DrawBand(page, band);
    }
}
