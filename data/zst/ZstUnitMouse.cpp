// The mouse: cross-hair, tips, buttons and marks, and the band that the right button drags.

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/zst/ZstUnit.h"

#include <cstdlib>
#include <utility>

int CZstUnit::OnMouse(std::uint32_t message, CPoint at)
{
    if (IsSmallChart(Style)) {
        if (message == WM_RBUTTONUP && Style == ZST_CELL)
            ShowMenu(at);
        return message == WM_LBUTTONDOWN ? 0 : 1;
    }
    if (message != WM_MOUSEMOVE && m_repaint.IsWanted())
        CPendingPaint::DrawAll(); // the hot areas come with the picture
    if (!m_trading.IsPickingPrice() && m_drawnLines.OnMouse(message, at))
        return 1;
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(at); break;
    case WM_LBUTTONDOWN: OnLButtonDown(at); break;
    case WM_LBUTTONUP: OnLButtonUp(at); break;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(at); break;
    case WM_RBUTTONDOWN: OnRButtonDown(at); break;
    case WM_RBUTTONUP: OnRButtonUp(at); break;
    default: break;
    }
    return 1;
}

void CZstUnit::OnMouseMove(CPoint at)
{
    if (at == m_lastMouse)
        return;
    m_lastMouse = at;
    m_cursor.slot = 0;
    m_mineSel = -1;
    if (m_trading.IsPickingPrice()) {
        m_cursor.at = at; // drawn again once picking has ended
        m_trading.SetPickPrice(m_layout.YToPrice(std::clamp(at.y, m_layout.m_priceTop, m_layout.m_priceBottom)));
        ShowTip({}); // of the mark whose order is placed anew
        return UpdateLayer();
    }
    if (m_drag == Drag::Band)
        DragBand(at);
    if (m_layout.IsInChart(at))
        DrawCursor(at);
    else
        HideCursor();

    const ZstHotArea* area = m_drag == Drag::None ? m_hotAreas.Find(at) : nullptr;
    ShowTip(area && area->tip ? area->tip() : "");
    if (area && area->isButton)
        SetCursor(IDC_HAND);
}

void CZstUnit::OnMouseLeft()
{
    if (m_drag == Drag::Band)
        m_isBandShown = false;
    EndDrag();
    ShowTip({});
    HideCursor();
}

void CZstUnit::ShowTip(std::string_view text)
{
    if (text.empty() && !m_tip.IsActive())
        return;
    m_tip.SetToolRect(Host, 0, Rect); // the chart hears of no move over the page's other units
    m_tip.UpdateTipText(Host, text);
}

void CZstUnit::OnLButtonDown(CPoint at)
{
    if (m_trading.IsPickingPrice())
        return Act([this] { m_trading.PlaceGridOrder(); });
    if (const ZstHotArea* area = m_hotAreas.Find(at); area && area->onClick)
        return Act(area->onClick);
    SelectNoMark();
}

// What a click does may open a dialog or another page, and the chart may be gone when it returns.
void CZstUnit::Act(std::function<void()> action)
{
    const std::weak_ptr life = m_life;
    action();
    if (life.expired())
        return;
    PrepareScales();
    Repaint();
}

void CZstUnit::SelectNoMark()
{
    if (m_trading.SelectMark(-1, -1))
        Repaint();
}

void CZstUnit::OnLButtonUp(CPoint)
{
    if (m_drag != Drag::Band) // a band is dragged with the right button
        EndDrag();
}

void CZstUnit::OnLButtonDblClk(CPoint at)
{
    EndDrag();
    if (const ZstHotArea* area = m_hotAreas.Find(at)) {
        if (area->onDoubleClick)
            Act(area->onDoubleClick);
        return;
    }
    if (at.x > m_layout.m_chartRight && at.y < m_layout.m_chartBottom && !IsInLayout() && !IsPastDay())
        return PostFrameCommand(CommandShowKline);
    if (!m_layout.IsInChart(at))
        return;
    m_cursor.isShown = !m_cursor.isShown;
    m_cursor.at = at;
    Repaint();
}

void CZstUnit::OnRButtonDown(CPoint at)
{
    if (m_drag == Drag::None && m_layout.IsInChart(at))
        BeginDrag(Drag::Band, at);
}

void CZstUnit::OnRButtonUp(CPoint at)
{
    const bool hasBand = m_drag == Drag::Band && HasBand();
    EndDrag();
    ShowTip({});
    if (hasBand)
        return ShowBandMenu(at);
    if (const ZstHotArea* area = m_hotAreas.Find(at); area && area->onMenu)
        return ShowMarkMenu(area->onMenu(), at);
    SelectNoMark();
    ShowMenu(at);
}

// ---- Dragging

// The mouse stays in the chart until the button goes up.
void CZstUnit::BeginDrag(Drag drag, CPoint at)
{
    m_drag = drag;
    m_dragStart = m_dragEnd = at;
    CRect room(m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartRight, m_layout.m_chartBottom);
    room.OffsetRect(Rect.left, Rect.top);
    Host->ClientToScreen(&room);
    ClipCursor(&room);
}

void CZstUnit::DragBand(CPoint at)
{
    m_dragEnd = at;
    m_isBandShown = HasBand();
}

void CZstUnit::EndDrag()
{
    if (std::exchange(m_drag, Drag::None) != Drag::None)
        ClipCursor(nullptr);
}
