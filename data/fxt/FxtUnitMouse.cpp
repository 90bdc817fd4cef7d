// The mouse: cross-hair, tips, selecting and dragging series, pane borders, time axis and the picture itself.

#include "data/controls/GdiKit.h"
#include "data/fxt/FxtUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/PageServices.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <algorithm>
#include <utility>
#include <cmath>

namespace
{

// Turns mouse messages into actions on the chart. A button going down decides by its place what is
// dragged and records where the drag began; moves act on it at once or only show it, and the
// button going up applies the rest and ends it. All of it meets in m_drag, whose kind must be None
// again after each way out, with the mouse set free. Without a drag, moves feed the tip, the
// cross-hair and the units beside the chart.
constexpr int borderReach = 6;
// Pixels. A shorter way counts as a click with an unsteady hand and not as a band.
constexpr int smallestBand = 10;
// Bars that stay in view however far the user drags.
constexpr int fewestDragged = 20;

// A sheet with a plus sign.
int GetCopyCursor()
{
    // Drawn on the first call only; later calls return the number under which it was defined.
    static const int cursor = [] {
        constexpr int id = 475, size = 16;
        constexpr COLORREF ink = RGB(0, 0, 0), paper = RGB(255, 255, 255), hole = RGB(255, 0, 255);
        CBitmap picture;
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        picture.CreateCompatibleBitmap(&dc, size, size);
        dc.SelectObject(&picture);
        dc.FillSolidRect(0, 0, size, size, ink);
        // Leaves a dark edge of one pixel. The plus then covers 4 to 11 along each arm and 7 to 8
        // across it, so it is centred on the hot spot at 8.
        dc.FillSolidRect(1, 1, size - 2, size - 2, paper);
        dc.FillSolidRect(size / 4, size / 2 - 1, size / 2, 2, ink);
        dc.FillSolidRect(size / 2 - 1, size / 4, 2, size / 2, ink);
        // A bitmap can be selected into only one device context at a time, so this one lets go
        // before the picture is handed on.
        dc.DeleteDC();
        DefineCursor(id, picture, hole, { size / 2, size / 2 });
        return id;
    }();
    return cursor;
}

} // namespace

int CFxtUnit::OnMouse(std::uint32_t message, WPARAM wParam, CPoint page)
{
    const CPoint at = page - Rect.TopLeft();
    const bool isDragging = m_drag.kind != Drag::None;
    if (m_layout.m_isCompact && message == WM_RBUTTONUP) {
        ShowCellMenu(at); // the command may replace this chart
        return 0;
    }
    // In a small cell only the wheel works on the chart itself; everything else is left to the
    // base class.
    if (m_layout.m_isCompact && message != WM_MOUSEWHEEL)
        return CUnit::ProcessMsg(message, wParam, 0);
    // The lines drawn by the user come first. What they take, such as the drag of a line, must not
    // also start a band or move the view.
    if (m_drawnLines.OnMouse(message, at))
        return 1;
    // Outside the unit the mouse matters only during a drag, which has to hear of the button going
    // up wherever that happens.
    if (m_bars.GetCount() == 0 || (!LocalRect.PtInRect(at) && !isDragging))
        return 1;
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(at); break;
    case WM_LBUTTONDOWN: OnButtonDown(at, false); break;
    case WM_RBUTTONDOWN: OnButtonDown(at, true); break;
    case WM_LBUTTONUP: OnButtonUp(at); break;
    case WM_RBUTTONUP: OnRButtonUp(at); break;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(at); break;
    // The upper word is signed: 0xFF88 is -120, one notch towards the user. Without the cast it
    // would be a large positive number and zoom the wrong way.
    case WM_MOUSEWHEEL: OnWheel(static_cast<std::int16_t>(wParam >> 16), at); break;
    default: break;
    }
    return 1;
}

int CFxtUnit::HitPaneBorder(CPoint at) const
{
    // Only borders between two panes count, so the bottom of the last one does not, nor does the
    // strip of the value axis. A border at 200 is hit from 195 to 205. The result is the pane
    // above it, or -1.
    for (int i = 0; i + 1 < m_layout.m_paneCount && at.x < m_layout.m_rcDraw.right - m_layout.m_axisWidth; ++i) {
        if (std::abs(m_layout.GetPane(i).rcPane.bottom - at.y) < borderReach)
            return i;
    }
    return -1;
}

// ---- Moving

void CFxtUnit::OnMouseMove(CPoint at)
{
    // Windows also sends moves when the mouse has not moved, for instance after a window has
    // changed below it.
    if (at == m_lastMouse)
        return;
    m_lastMouse = at;
    switch (m_drag.kind) {
    case Drag::View: return DragView(at);
    case Drag::TimeAxis: return DragTimeAxis(at);
    case Drag::Series: return SetDragCursor();
    case Drag::Border: SetCursor(IDC_SIZENS); return UpdateCursor();
    case Drag::Band: return UpdateCursor();
    case Drag::None: break;
    }

    const bool isOnBorder = HitPaneBorder(at) >= 0;
    SetCursor(isOnBorder ? IDC_SIZENS : m_panMode ? IDC_HAND : IDC_ARROW);
    std::string tip;
    // Over a border the tip stays empty, and the empty text below removes the one shown before.
    if (!isOnBorder)
        m_picture.BuildCursorTip(at, tip);
    m_tip.SetToolRect(Host, 0, Rect); // the chart hears of no move over the page's other units
    m_tip.UpdateTipText(Host, tip);
    if (m_marks.cursor.IsOn())
        ShowMouseCursor(at);
    else
        FollowMouse(at);
}

// Without the cross: the boxes on the axes, and what the units beside the chart show.
void CFxtUnit::FollowMouse(CPoint at)
{
    m_hasBoxes = true;
    UpdateCursor();
    // With a locked cursor, or outside the panes, the units beside the chart keep showing what
    // they had.
    if (g_charts.isCursorLocked || !m_layout.GetPanesRect().PtInRect(at))
        return;
    PublishCursorState(at.y, m_layout.m_firstBar + m_layout.XToVisibleBar(at.x));
    Notify(CursorNotice);
}

// The pointer tells whether what is dragged can be dropped here: only an indicator can, and only on another pane.
void CFxtUnit::SetDragCursor()
{
    const bool isMovable = m_marks.selection.Is(IndicatorFormula) && m_layout.PaneAt(m_lastMouse) != m_marks.selection.pane;
    SetCursor(!isMovable ? IDC_HAND : IsKeyDown(VK_CONTROL) ? GetCopyCursor() : IDC_SIZEALL);
}

// The cross at the mouse replaces the one that the keyboard moves.
void CFxtUnit::ShowMouseCursor(CPoint at)
{
    m_marks.cursor = { .state = FxtCursor::AtPoint, .point = at };
    OnCursorMoved();
}

void CFxtUnit::OnWheel(int delta, CPoint at)
{
    if (delta == 0 || m_bars.GetCount() == 0)
        return;
    // The bar under the mouse stays there, but the newest one never leaves the view for that.
    const int x = m_layout.IsAtEnd() && !m_layout.m_middles.empty() ? m_layout.m_middles.back() : at.x;
    if (delta > 0)
        ZoomIn(x);
    else
        ZoomOut(x);
}

// ---- Buttons

void CFxtUnit::OnButtonDown(CPoint at, bool isRight)
{
    // The corner answers to the left button only. Its command is posted and not sent, so it runs
    // after this handler has returned.
    if (const int command = isRight ? 0 : m_picture.HitCorner(at)) {
        Host->PostMessage(WM_COMMAND, command);
        return;
    }
    m_drag.start = m_lastMouse = at;
    m_drag.isRight = isRight;
    // The view as it was when the drag began. Moves reckon from here and not from the last move,
    // so rounding does not add up and going back to the start restores the view.
    m_drag.firstBar = m_layout.m_firstBar;
    m_drag.barsWanted = m_layout.m_barsWanted;
    const int pane = m_layout.PaneAt(at);
    if (m_panes.TouchPane(pane)) {
        m_strip.MarkChosen();
        Repaint();
    }
    // Nothing is dragged on the value axis; pressing there only chooses the pane.
    if (at.x >= m_layout.m_rcDraw.right - m_layout.m_axisWidth)
        return;
    if (at.y >= m_layout.m_rcDraw.bottom - TimeAxisHeight) {
        m_drag.kind = Drag::TimeAxis;
    } else if (m_panMode) {
        m_drag.kind = Drag::View;
        if (std::exchange(m_layout.m_panPane, std::max(pane, 0)) != m_layout.m_panPane) {
            m_layout.ResetPan();
            m_layout.CalcRanges();
        }
        // The value under the mouse, which DragView keeps under it.
        m_drag.value = m_layout.YToValue(m_layout.m_panPane, at.y);
        m_drag.stretch = m_layout.m_panStretch;
    } else if (!isRight && (m_drag.border = HitPaneBorder(at)) >= 0) {
        m_drag.kind = Drag::Border;
    } else if (isRight) { // what its menu is for is selected when it goes up
        m_drag.kind = Drag::Band;
    } else {
        // Read before HitTestSeries overwrites the selection. A click that hits nothing must still
        // repaint if it took a selection away.
        const bool hadSelection = m_marks.selection.isActive;
        const bool isHit = HitTestSeries(at);
        if (isHit || hadSelection)
            Repaint();
        // An empty place starts a band and a series can be dragged; any other hit, such as a mark
        // of an event, is only selected.
        m_drag.kind = !isHit ? Drag::Band : m_marks.selection.IsSeries() ? Drag::Series : Drag::None;
    }
    m_hasBoxes = true;
    UpdateCursor();
    if (m_drag.kind == Drag::None || !Host)
        return;
    // The mouse stays in the unit until the button goes up.
    CRect room = Rect;
    // ClipCursor wants screen coordinates, while the unit's rectangle is in those of the page.
    Host->ClientToScreen(&room);
    ClipCursor(&room);
}

void CFxtUnit::OnButtonUp(CPoint at)
{
    // The kind is reset before the drop is carried out, so what follows already sees a chart
    // without a drag. View and time axis need nothing more here, as each move has been applied.
    const Drag::Kind drag = std::exchange(m_drag.kind, Drag::None);
    if (drag == Drag::None)
        return;
    ClipCursor(nullptr);
    if (drag == Drag::Border)
        ApplyPaneBorderDrag(at.y);
    else if (drag == Drag::Band)
        ZoomToBand(at);
    else if (drag == Drag::Series)
        DropSeries(at);
    Repaint();
}

void CFxtUnit::OnRButtonUp(CPoint at)
{
    // The right button also drags the view and the time axis. Such a drag ends like one of the
    // left button, without a menu.
    if (m_drag.kind != Drag::None && m_drag.kind != Drag::Band)
        return OnButtonUp(at);
    const bool isInPane = std::exchange(m_drag.kind, Drag::None) == Drag::Band;
    const bool isBand = isInPane && std::abs(at.x - m_drag.start.x) > smallestBand;
    ClipCursor(nullptr);
    m_lastMouse = at;
    m_isBandKept = isBand;
    // The band may be drawn either way, and its end is held to the bars shown. With bars 100 to
    // 149 in view, a drag from 140 back to 110 gives 110 to 140, and one from 120 past the right
    // edge gives 120 to 149.
    if (isBand)
        m_bandBars = std::minmax({ m_layout.XToBar(m_drag.start.x),
            std::clamp(m_layout.XToBar(at.x), m_layout.m_firstBar, m_layout.m_firstBar + m_layout.m_barsShown - 1) });
    else if (isInPane)
        HitTestSeries(at);
    Repaint();
    const std::weak_ptr<bool> life = m_life;
    ShowContextMenu(isBand ? MenuZone::Band : MenuZoneAt(at), at);
    // The menu's command may have replaced the chart. If it still stands, the band goes once the
    // menu has returned.
    if (!life.expired() && std::exchange(m_isBandKept, false))
        UpdateCursor();
}

void CFxtUnit::OnLButtonDblClk(CPoint at)
{
    // The first press may have begun a drag. Ending it here makes the last button-up of the double
    // click do nothing.
    m_drag.kind = Drag::None;
    ClipCursor(nullptr);
    if (m_layout.m_rcMainAxis.PtInRect(at) && !IsInLayout()) {
        return PostFrameCommand(g_charts.isLightning ? CommandShowLightning : CommandShowIntraday);
    }
    if (at.x >= m_layout.m_rcDraw.right - m_layout.m_axisWidth || at.y >= m_layout.m_rcDraw.bottom - TimeAxisHeight
        || m_picture.HitCorner(at))
        return;
    if (HitTestSeries(at) && (m_marks.selection.kind == ThunderMine || m_marks.selection.kind == GgbwMine))
        return OpenMineInfo(m_marks.selection.kind, m_marks.selection.item);
    // Only a pane below the main one can be shown alone. If the panes did not change, the double
    // click goes on to the tests below.
    if (const int pane = m_layout.PaneAt(at); pane > 0 && OnPanesChanged(m_panes.ShowPaneAlone(pane))) {
        return Repaint();
    }
    if (HitTestSeries(at) && m_marks.selection.pane == 0 && m_marks.selection.kind == KlineSeries && m_bars.GetPeriod() == PeriodDay) {
        // The cross is put on the bar first, so that the command finds the day that was clicked.
        ShowMouseCursor(at);
        OnCommand(WM_UNIT_HISTRECALL, 1, 0);
    } else if (m_marks.cursor.state == FxtCursor::AtPoint) {
        // Elsewhere a double click switches: it takes the cross away if it is at the mouse, and
        // otherwise opens the data window with it.
        CancelCursor();
    } else {
        OpenDataWindow();
        ShowMouseCursor(at);
    }
}

// ---- Dragging

void CFxtUnit::DragView(CPoint at)
{
    const double step = std::max(m_layout.BarStep(), 0.01);
    if (m_drag.isRight) {
        constexpr double stretchStep = 1.03, pixelsPerStep = 6, mostStretch = 20;
        // Every 6 pixels down stretch by 3 percent: 12 pixels give 1.03 squared, about 1.061 times
        // the stretch at the start. Going up shrinks it, and the limits are 20 times either way.
        const double stretch = m_drag.stretch * std::pow(stretchStep, (at.y - m_drag.start.y) / pixelsPerStep);
        m_layout.m_panStretch = std::clamp(stretch, 1 / mostStretch, mostStretch);
        // The width of a bar when the drag began. In panes 800 wide with 100 bars it is 8, so 80
        // pixels to the right give 110 bars. The present width would change with each zoom and
        // make the drag run away.
        const double firstStep = static_cast<double>(m_layout.GetPanesRect().Width()) / std::max(m_drag.barsWanted, 1);
        ZoomTo(std::max(m_drag.barsWanted + static_cast<int>((at.x - m_drag.start.x) / firstStep), fewestDragged));
        return;
    }
    // To the right means back in time: 40 pixels at 8 a bar bring the view 5 bars earlier.
    const int wanted = m_drag.firstBar - static_cast<int>((at.x - m_drag.start.x) / step);
    // The main pane is not shifted up or down on a percent or logarithmic scale; there the drag
    // moves only along the time axis.
    const bool hasFreeScale = m_layout.m_panPane > 0 || (m_layout.m_axisMode != PercentScale && m_layout.m_axisMode != LogarithmScale);
    if (hasFreeScale) {
        // The shift is taken out first, so that YToValue reads the scale without it. Otherwise the
        // last shift would enter into the new one.
        m_layout.m_panShift = 0;
        m_layout.CalcPaneScale(m_layout.m_panPane);
        const FxtPane& pane = m_layout.GetPane(m_layout.m_panPane);
        const double size = (pane.displayTop - pane.displayBottom) / m_layout.m_panStretch;
        // A share of the pane's unstretched range: with 10 grabbed, 9.5 now under the mouse and a
        // size of 5, it is 0.1. An empty range gives no shift instead of a division by zero.
        m_layout.m_panShift = size > 0 ? (m_drag.value - m_layout.YToValue(m_layout.m_panPane, at.y)) / size : 0;
        m_layout.CalcRanges();
    }
    ScrollView(wanted - m_layout.m_firstBar);
    Repaint();
}

// The left button draws the axis out or together, the right one moves it.
void CFxtUnit::DragTimeAxis(CPoint at)
{
    const double step = std::max(
        m_drag.barsWanted > 0 ? static_cast<double>(m_layout.m_rcDraw.Width() - m_layout.m_axisWidth) / m_drag.barsWanted : 1, 0.01);
    const int bars = static_cast<int>((at.x - m_drag.start.x) / step);
    if (m_drag.isRight) {
        ScrollView(m_drag.firstBar - bars - m_layout.m_firstBar);
        return;
    }
    // At least 20 bars and at most 10 more than there are. With 5 bars the upper limit is raised
    // from 15 to 20, as clamp needs limits in the right order.
    m_layout.m_barsWanted = std::clamp(m_drag.barsWanted + bars, fewestDragged, std::max(m_bars.GetCount() + 10, fewestDragged));
    m_layout.LayoutBars();
    LoadBarsForAverages();
    Repaint();
}

void CFxtUnit::DrawDrag(CDC* page)
{
    const CRect panes = m_layout.GetPanesRect(); // empty once the chart has become narrower than its axis
    const int right = std::max(panes.right, 0);
    // The mouse may be outside the panes during a drag. An empty rectangle can have a negative
    // edge, which would turn the limits of clamp round.
    const CPoint at { std::clamp(m_lastMouse.x, 0, right), std::clamp(m_lastMouse.y, 0, std::max(panes.bottom, 0)) };
    if (m_drag.kind == Drag::Border)
        return m_picture.GetLayer().Fill(page, { 0, at.y, right, at.y + 1 }, g_scheme[SchemeGridSelection]);
    CRect band(m_drag.start.x, m_drag.start.y, at.x, at.y);
    // Drawn to the left or upwards, the rectangle would have a negative size.
    band.NormalizeRect();
    if (band.Width() >= smallestBand)
        m_picture.GetLayer().DrawBand(page, band);
}

void CFxtUnit::ZoomToBand(CPoint at)
{
    const int from = m_layout.XToVisibleBar(m_drag.start.x);
    const int to = m_layout.XToVisibleBar(std::min(at.x, m_layout.m_rcDraw.right - m_layout.m_axisWidth));
    // Only a band drawn to the right zooms, and it must cover at least six bars. One drawn to the
    // left gives a negative width and ends here.
    if (at.x - m_drag.start.x < smallestBand || to - from <= 4)
        return;
    const int last = m_layout.m_firstBar + to;
    m_layout.m_lastBar = last;
    // Both ends count: 10 to 39 are 30 bars. If the newest bar is among them, the empty places
    // behind it are added.
    m_layout.m_barsWanted = to - from + 1 + (last >= m_bars.GetCount() - 1 ? EmptySlots : 0);
    m_layout.LayoutBars();
    LoadBarsForAverages();
}

void CFxtUnit::ApplyPaneBorderDrag(int y)
{
    const int border = m_drag.border;
    constexpr int lowestPane = 30;
    std::vector<float>& split = m_layout.GetPaneSplit();
    if (border < 0 || border + 1 >= m_layout.m_paneCount)
        return;
    const int top = m_layout.GetPane(border).rcPane.top, bottom = m_layout.GetPane(border + 1).rcPane.bottom;
    const int height = m_layout.m_rcDraw.Height() - TimeAxisHeight;
    // Both panes beside the border keep at least 30 pixels. Between 0 and 300 the border can go
    // from 30 to 270; beyond that the drag is dropped and the border stays where it was.
    if (y < top + lowestPane || y > bottom - lowestPane || height <= 0)
        return;
    // The split holds for each pane where it ends, as a share of the height without the time axis:
    // 300 of 400 pixels give 0.75. Moving one border therefore leaves the others in place.
    const float end = static_cast<float>(y - m_layout.m_rcDraw.top) / static_cast<float>(height);
    if (end >= split[static_cast<size_t>(border + 1)]) // of a pane that is put aside
        return;
    split[static_cast<size_t>(border)] = end;
    Spoil(Places);
    if (!m_layout.m_isCompact)
        g_charts.paneShares = m_layout.m_paneSplit;
}

// An indicator moves to the pane it is dropped on; on the time axis it gets a new one.
void CFxtUnit::DropSeries(CPoint at)
{
    // A copy, since changing the panes below may change the selection.
    const FxtSelection dropped = m_marks.selection;
    const std::vector<FxtSeriesPtr>& from = m_layout.GetPane(dropped.pane).series;
    if (!dropped.IsSeries() || dropped.slot >= static_cast<int>(from.size()))
        return;
    // Holds the series itself, because the list it stands in may change when a pane is added.
    const FxtSeriesPtr series = from[static_cast<size_t>(dropped.slot)];
    const bool isNewPane = at.y >= m_layout.m_rcDraw.bottom - TimeAxisHeight;
    int target = m_layout.PaneAt(at);
    if (!series->IsIndicator() || series->IsOverPrices() || (!isNewPane && (target < 0 || target == dropped.pane)))
        return;
    if (isNewPane) {
        if (m_panes.IsAlone())
            return; // the panes have other numbers meanwhile
        // Panes are numbered from 0, so the present count is the number of the one about to be
        // added: with three panes it is 3.
        target = m_layout.m_paneCount;
        if (!OnPanesChanged(m_panes.SetPaneCount(m_layout.m_paneCount + 1)))
            return;
        SetPaneIndex(target, series->indexNo, IndicatorFormula, CFxtPanes::Replace);
    } else if (!SetPaneIndex(target, series->indexNo, IndicatorFormula, CFxtPanes::Add)) {
        return;
    }
    // The old place is cleared last, so a new pane or an addition that was refused does not cost
    // the user the indicator. With Ctrl held it stays and has been copied.
    if (!IsKeyDown(VK_CONTROL))
        OnPanesChanged(m_panes.RemoveSeries(dropped.pane, dropped.slot));
}

// ---- What lies under the mouse

bool CFxtUnit::HitTestSeries(CPoint at)
{
    // A miss overwrites the selection as well and so clears it; a caller that needs the old one
    // must save it first.
    m_marks.selection = m_picture.HitTest(at);
    return m_marks.selection.isActive;
}
