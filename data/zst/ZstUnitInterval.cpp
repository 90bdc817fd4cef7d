// Choosing an interval for its statistics: with the right button, with two marks, or the whole chart.

#include "data/controls/GdiKit.h"
#include "data/store/ShellServices.h"
#include "data/zst/ZstStatDlg.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>
#include <cstdlib>

bool CZstUnit::HasBand() const
{
    constexpr int narrowest = 10; // a shorter drag is a click with an unsteady hand
    return std::abs(m_dragEnd.x - m_dragStart.x) > narrowest;
}

int CZstUnit::OnRangeStatistics(bool isWhole)
{
    constexpr int beyondAuctions = 31;
    if (isWhole || !HasBand()) {
        ShowStatistics({ m_layout.m_extraDays, m_layout.m_sessions.front().open - beyondAuctions },
            { 0, m_layout.m_sessions.back().close + beyondAuctions });
        return 1;
    }
    const DayMinute earlier = XToDayMinute(std::min(m_dragStart.x, m_dragEnd.x)),
                    later = XToDayMinute(std::max(m_dragStart.x, m_dragEnd.x));
    ShowStatistics({ earlier.daysBack, earlier.minute - 1 }, { later.daysBack, later.minute + 1 });
    return 1;
}

int CZstUnit::OnIntervalMark()
{
    if (!m_layout.IsInChart(m_cursor.at))
        return 0;
    if (m_markA < 0) {
        m_markA = m_cursor.at.x;
        UpdateLayer();
        return 1;
    }
    m_markB = m_cursor.at.x;
    m_cursor.isShown = false;
    Repaint();
    const DayMinute earlier = XToDayMinute(std::min(m_markA, m_markB));
    const ZstPlace later = m_layout.XToPlace(std::max(m_markA, m_markB));
    const std::weak_ptr life = m_life;
    ShowStatistics(
        { earlier.daysBack, earlier.minute - 1 }, { m_layout.m_extraDays - later.day, m_layout.RecordToLastMinute(later.record) });
    if (!life.expired())
        ClearIntervalMarks();
    return 1;
}

void CZstUnit::ClearIntervalMarks()
{
    m_markA = m_markB = -1;
    UpdateLayer();
}

void CZstUnit::ShowStatistics(DayMinute earlier, DayMinute later)
{
    if (!IsHqConnected()) {
        ShowMessageBox(Host->m_hWnd, "请先连接行情主站!", MB_OK | MB_ICONERROR);
        return;
    }
    ZstInterval interval { later.daysBack, later.minute, earlier.daysBack, earlier.minute, {}, Value == 0, Sessions };
    for (int back = 0; back <= earlier.daysBack; ++back)
        interval.dates.push_back(m_minutes.GetDayDate(m_layout.m_extraDays - back));
    CZstStatDlg(Host, *Code, std::move(interval)).DoModal();
}

void CZstUnit::DrawIntervalMarks(CDC* page)
{
    constexpr int dots = 4;
    for (const int x : { m_markA, m_markB }) {
        if (x < 0)
            continue;
        m_layer.Cover({ x, m_layout.m_priceTop, x + 1, m_layout.m_chartBottom });
        page->DottedLine({ x, m_layout.m_priceTop }, { x, m_layout.m_chartBottom }, dots, g_scheme[SchemeDrawing]);
    }
    if (m_isBandShown) {
        CRect band(m_dragStart.x, m_dragStart.y, m_dragEnd.x, m_dragEnd.y);
        band.NormalizeRect();
        m_layer.DrawBand(page, band);
    }
}
