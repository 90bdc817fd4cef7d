// Where the cross-hair goes. It lies over the ready picture: a move brings back what was covered and covers anew.

#include "data/pages/unit/UnitPaint.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>

// Places the cross-hair and paints what lies over the finished picture. A keyboard step picks a
// one-based slot, which becomes a point on the price line and is stored before the layer is
// redrawn. UpdateLayer erases the old layer and paints the new one, while ShowPicture puts down
// the whole picture first; both end in PaintLayer.
int CZstUnit::PriceYAtX(int x) const
{
    const ZstMinuteRecord* minute = m_minutes.GetRecord(m_layout.XToPlace(x));
    return minute ? m_layout.PriceToY(static_cast<double>(minute->price)) : m_layout.m_priceMid;
}

// Wraps around at both ends of what is shown.
void CZstUnit::MoveCursor(CursorStep kind, int step)
{
    const int last = m_layout.GetSlotsShown(m_minutes);
    if (last < 1)
        return;
    const bool hasPlace = m_cursor.isShown && m_cursor.at != CPoint();
    // Slot 0 means none chosen yet, so it is taken from the point's x, rounded to the nearest.
    // With the chart's left at 50 and 2 pixels a minute, x = 61 gives slot 6.
    if (m_cursor.slot == 0 && hasPlace)
        m_cursor.slot = static_cast<int>((m_cursor.at.x - m_layout.m_chartLeft) / std::max(m_layout.m_pxPerMinute, 1e-9) + 0.5);
    m_cursor.slot = std::clamp(m_cursor.slot, 1, last);
    switch (kind) {
    case ToFirst: m_cursor.slot = 1; break;
    case ToLast: m_cursor.slot = last; break;
    // With 240 slots and a step of 5, slot 6 goes to 1 and slot 5 wraps to 240.
    case StepLeft: m_cursor.slot = !hasPlace || m_cursor.slot <= step ? last : m_cursor.slot - step; break;
    case StepRight: m_cursor.slot = !hasPlace || m_cursor.slot + step > last ? 1 : m_cursor.slot + step; break;
    }
    m_mineSel = -1;
    ShowCross(GetPointOfSlot(m_cursor.slot));
}

CPoint CZstUnit::GetPointOfSlot(int slot) const
{
    const int x = m_layout.SlotToX(slot);
    return { std::min(x, m_layout.m_chartRight - 1), PriceYAtX(x) };
}

// Earlier days come and go at the left: the keyboard's cursor stays on its minute.
void CZstUnit::ArrangeSlots(int onlySession, int extraDays)
{
    const auto slotsBeforeToday = [this] { return m_layout.m_extraDays * m_layout.m_minutesPerDay - m_layout.m_firstRecord; };
    const int before = slotsBeforeToday();
    m_layout.SetSessions(Sessions, onlySession, extraDays);
    if (m_cursor.slot > 0)
        m_cursor.slot = std::max(m_cursor.slot + slotsBeforeToday() - before, 1);
}

void CZstUnit::DrawCursor(CPoint at)
{
    m_cursor.at = at;
    UpdateLayer();
}

void CZstUnit::ShowCross(CPoint at)
{
    m_cursor.isShown = true;
    DrawCursor(at);
}

void CZstUnit::HideCursor()
{
    m_cursor.at = {};
    if (!m_layer.IsEmpty())
        UpdateLayer();
}

void CZstUnit::ShowPicture(CDC* page)
{
    m_layer.ShowPicture(page);
    PaintLayer(page);
}

void CZstUnit::UpdateLayer()
{
    // When this returns early the point is already stored, so the next ShowPicture still draws it.
    if (!Host || !Host->m_hWnd || m_repaint.IsWanted() || m_memory.GetSize() != LocalRect.Size())
        return;
    CUnitPageDC page(*this);
    m_layer.Erase(&page);
    PaintLayer(&page);
}

void CZstUnit::PaintLayer(CDC* page)
{
    m_drawnLines.PaintLayer(page, m_layer);
    DrawIntervalMarks(page);
    if (m_trading.IsPickingPrice())
        m_picture.DrawPickLine(page, m_trading.GetPickPrice());
    else
        m_picture.PaintCursor(page, m_cursor);
    DrawMineTip(page);
}
