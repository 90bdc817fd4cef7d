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

constexpr int borderReach = 6;
constexpr int lineReach = 5;
constexpr int smallestBand = 10;
constexpr int fewestDragged = 20;

// A sheet with a plus sign.
int GetCopyCursor()
{
    static const int cursor = [] {
        constexpr int id = 475, size = 16;
        constexpr COLORREF ink = RGB(0, 0, 0), paper = RGB(255, 255, 255), hole = RGB(255, 0, 255);
        CBitmap picture;
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        picture.CreateCompatibleBitmap(&dc, size, size);
        dc.SelectObject(&picture);
        dc.FillSolidRect(0, 0, size, size, ink);
        dc.FillSolidRect(1, 1, size - 2, size - 2, paper);
        dc.FillSolidRect(size / 4, size / 2 - 1, size / 2, 2, ink);
        dc.FillSolidRect(size / 2 - 1, size / 4, 2, size / 2, ink);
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
    const bool isDragging = m_drag != Drag::None;
    if (m_isCompact && message == WM_RBUTTONUP) {
        ShowCellMenu(at); // the command may replace this chart
        return 0;
    }
    if (m_isCompact && message != WM_MOUSEWHEEL)
        return CUnit::ProcessMsg(message, wParam, 0);
    if (m_drawnLines.OnMouse(message, at))
        return 1;
    if (m_barCount == 0 || (!LocalRect.PtInRect(at) && !isDragging))
        return 1;
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(at); break;
    case WM_LBUTTONDOWN: OnButtonDown(at, false); break;
    case WM_RBUTTONDOWN: OnButtonDown(at, true); break;
    case WM_LBUTTONUP: OnButtonUp(at); break;
    case WM_RBUTTONUP: OnRButtonUp(at); break;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(at); break;
    case WM_MOUSEWHEEL: OnWheel(static_cast<std::int16_t>(wParam >> 16), at); break;
    default: break;
    }
    return 1;
}

int CFxtUnit::PaneAt(CPoint at) const
{
    for (int i = 0; i < m_paneCount; ++i) {
        if (m_panes[static_cast<size_t>(i)].rcPane.PtInRect(at))
            return i;
    }
    return -1;
}

int CFxtUnit::HitPaneBorder(CPoint at) const
{
    for (int i = 0; i + 1 < m_paneCount && at.x < m_rcDraw.right - m_axisWidth; ++i) {
        if (std::abs(m_panes[static_cast<size_t>(i)].rcPane.bottom - at.y) < borderReach)
            return i;
    }
    return -1;
}

// ---- Moving

void CFxtUnit::OnMouseMove(CPoint at)
{
    if (at == m_lastMouse)
        return;
    m_lastMouse = at;
    switch (m_drag) {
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
    if (!isOnBorder)
        BuildCursorTip(at, tip);
    m_tip.SetToolRect(Host, 0, Rect); // the chart hears of no move over the page's other units
    m_tip.UpdateTipText(Host, tip);
    if (HasCursor())
        ShowMouseCursor(at);
    else
        FollowMouse(at);
}

// Without the cross: the boxes on the axes, and what the units beside the chart show.
void CFxtUnit::FollowMouse(CPoint at)
{
    m_hasBoxes = true;
    UpdateCursor();
    if (g_charts.isCursorLocked || !GetPanesRect().PtInRect(at))
        return;
    PublishCursorState(at.y, m_firstBar + XToVisibleBar(at.x));
    Notify(CursorNotice);
}

// The pointer tells whether what is dragged can be dropped here: only an indicator can, and only on another pane.
void CFxtUnit::SetDragCursor()
{
    const bool isMovable = m_selection.Is(IndicatorFormula) && PaneAt(m_lastMouse) != m_selection.pane;
    SetCursor(!isMovable ? IDC_HAND : IsKeyDown(VK_CONTROL) ? GetCopyCursor() : IDC_SIZEALL);
}

// The cross at the mouse replaces the one that the keyboard moves.
void CFxtUnit::ShowMouseCursor(CPoint at)
{
    m_keyCursorOn = false;
    m_cursorOn = true;
    m_cursorPt = at;
    const int bar = std::clamp(m_firstBar + XToVisibleBar(at.x), 0, m_barCount - 1);
    m_keepBar = bar;
    m_keepBarRec = Bars()[static_cast<size_t>(bar)];
    OnCursorMoved();
}

void CFxtUnit::OnWheel(int delta, CPoint at)
{
    if (delta == 0 || m_barCount == 0)
        return;
    const bool hadCursor = m_cursorOn;
    const CPoint before = m_cursorPt;
    m_cursorOn = at.x < m_rcDraw.right - m_axisWidth;
    m_cursorPt = at;
    if (delta > 0)
        ZoomIn();
    else
        ZoomOut();
    m_cursorOn = hadCursor;
    if (hadCursor)
        return;
    m_cursorPt = m_keyCursorOn ? BarPoint(m_cursorBar - m_firstBar) : before;
    UpdateCursor();
}

// ---- Buttons

// One button shows or hides the panel beside the chart, the other the marks of trades in the chart.
bool CFxtUnit::ClickCornerButton(CPoint at)
{
    const int command = m_rcMaxButton.PtInRect(at) ? CommandToggleSidePanel : m_rcDiamondButton.PtInRect(at) ? CommandToggleTradeMarks : 0;
    if (command == 0)
        return false;
    Host->PostMessage(WM_COMMAND, command);
    return true;
}

void CFxtUnit::OnButtonDown(CPoint at, bool isRight)
{
    if (!isRight && ClickCornerButton(at))
        return;
    m_dragStart = m_lastMouse = at;
    m_isRightDrag = isRight;
    m_dragFirstBar = m_firstBar;
    m_dragWanted = m_barsWanted;
    const int pane = PaneAt(at);
    TouchPane(pane);
    if (at.x >= m_rcDraw.right - m_axisWidth)
        return;
    if (at.y >= m_rcDraw.bottom - TimeAxisHeight) {
        m_drag = Drag::TimeAxis;
    } else if (m_panMode) {
        m_drag = Drag::View;
        if (std::exchange(m_panPane, std::max(pane, 0)) != m_panPane) {
            ResetPan();
            CalcRanges();
        }
        m_dragValue = YToValue(m_panPane, at.y);
        m_dragStretch = m_panStretch;
    } else if (!isRight && (m_borderIndex = HitPaneBorder(at)) >= 0) {
        m_drag = Drag::Border;
    } else if (isRight) { // what its menu is for is selected when it goes up
        m_drag = Drag::Band;
    } else {
        const bool hadSelection = m_selection.isActive;
        const bool isHit = HitTestSeries(at);
        if (isHit || hadSelection)
            Repaint();
        m_drag = !isHit ? Drag::Band : m_selection.IsSeries() ? Drag::Series : Drag::None;
    }
    m_hasBoxes = true;
    UpdateCursor();
    if (m_drag == Drag::None || !Host)
        return;
    // The mouse stays in the unit until the button goes up.
    CRect room = Rect;
    Host->ClientToScreen(&room);
    ClipCursor(&room);
}

void CFxtUnit::OnButtonUp(CPoint at)
{
    const Drag drag = std::exchange(m_drag, Drag::None);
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
    if (m_drag != Drag::None && m_drag != Drag::Band)
        return OnButtonUp(at);
    const bool isInPane = std::exchange(m_drag, Drag::None) == Drag::Band;
    const bool isBand = isInPane && std::abs(at.x - m_dragStart.x) > smallestBand;
    ClipCursor(nullptr);
    m_lastMouse = at;
    m_isBandKept = isBand;
    if (isBand)
        m_bandBars = std::minmax({ XToBar(m_dragStart.x), std::clamp(XToBar(at.x), m_firstBar, m_firstBar + m_barsShown - 1) });
    else if (isInPane)
        HitTestSeries(at);
    Repaint();
    const std::weak_ptr<bool> life = m_life;
    ShowContextMenu(isBand ? MenuZone::Band : MenuZoneAt(at), at);
    if (!life.expired() && std::exchange(m_isBandKept, false))
        UpdateCursor();
}

void CFxtUnit::OnLButtonDblClk(CPoint at)
{
    m_drag = Drag::None;
    ClipCursor(nullptr);
    if (m_rcMainAxis.PtInRect(at) && !HostOption) {
        return PostFrameCommand(g_charts.isLightning ? CommandShowLightning : CommandShowIntraday);
    }
    if (at.x >= m_rcDraw.right - m_axisWidth || at.y >= m_rcDraw.bottom - TimeAxisHeight || m_rcMaxButton.PtInRect(at)
        || m_rcDiamondButton.PtInRect(at))
        return;
    if (HitTestSeries(at) && (m_selection.kind == ThunderMine || m_selection.kind == GgbwMine))
        return ShowMineInfo(m_selection.kind, m_selection.item);
    if (const int pane = PaneAt(at); pane > 0 && (m_paneCount > 2 || !m_altPane1.panes.empty())) {
        ShowPaneAlone(pane);
        return Repaint();
    }
    if (HitTestSeries(at) && m_selection.pane == 0 && m_selection.kind == KlineSeries && m_period == PeriodDay) {
        ShowMouseCursor(at);
        OnCommand(WM_UNIT_HISTRECALL, 1, 0);
    } else if (m_cursorOn) {
        CloseDataWindow();
        CancelCursor();
    } else {
        OpenDataWindow();
        ShowMouseCursor(at);
    }
}

// ---- Dragging

void CFxtUnit::DragView(CPoint at)
{
    const double step = std::max(BarStep(), 0.01);
    if (m_isRightDrag) {
        constexpr double stretchStep = 1.03, pixelsPerStep = 6, mostStretch = 20;
        const double stretch = m_dragStretch * std::pow(stretchStep, (at.y - m_dragStart.y) / pixelsPerStep);
        m_panStretch = std::clamp(stretch, 1 / mostStretch, mostStretch);
        const double firstStep = static_cast<double>(GetPanesRect().Width()) / std::max(m_dragWanted, 1);
        ZoomTo(std::max(m_dragWanted + static_cast<int>((at.x - m_dragStart.x) / firstStep), fewestDragged));
        return;
    }
    const int wanted = m_dragFirstBar - static_cast<int>((at.x - m_dragStart.x) / step);
    const bool hasFreeScale = m_panPane > 0 || (m_axisMode != PercentScale && m_axisMode != LogarithmScale);
    if (hasFreeScale) {
        m_panShift = 0;
        CalcPaneScale(m_panPane);
        m_panShift = m_dragValue - YToValue(m_panPane, at.y);
        CalcRanges();
    }
    ScrollView(wanted - m_firstBar);
    Repaint();
}

// The left button draws the axis out or together, the right one moves it.
void CFxtUnit::DragTimeAxis(CPoint at)
{
    const double step = std::max(m_dragWanted > 0 ? static_cast<double>(m_rcDraw.Width() - m_axisWidth) / m_dragWanted : 1, 0.01);
    const int bars = static_cast<int>((at.x - m_dragStart.x) / step);
    if (m_isRightDrag) {
        ScrollView(m_dragFirstBar - bars - m_firstBar);
        return;
    }
    m_barsWanted = std::clamp(m_dragWanted + bars, fewestDragged, std::max(m_barCount + 10, fewestDragged));
    LayoutBars(true, true);
    LoadBarsForAverages();
    Repaint();
}

void CFxtUnit::DrawDrag(CDC* page)
{
    const int right = m_rcDraw.right - m_axisWidth;
    const CPoint at { std::clamp(m_lastMouse.x, 0, right), std::clamp(m_lastMouse.y, 0, m_rcDraw.bottom - TimeAxisHeight) };
    if (m_drag == Drag::Border)
        return m_layer.Fill(page, { 0, at.y, right, at.y + 1 }, g_scheme[SchemeGridSelection]);
    CRect band(m_dragStart.x, m_dragStart.y, at.x, at.y);
    band.NormalizeRect();
    if (band.Width() >= smallestBand)
        m_layer.DrawBand(page, band);
}

void CFxtUnit::ZoomToBand(CPoint at)
{
    const int from = XToVisibleBar(m_dragStart.x);
    const int to = XToVisibleBar(std::min(at.x, m_rcDraw.right - m_axisWidth));
    if (at.x - m_dragStart.x < smallestBand || to - from <= 4)
        return;
    const int last = m_firstBar + to;
    m_keepBar = -1;
    m_lastBar = last;
    m_barsWanted = to - from + 1 + (last >= m_barCount - 1 ? EmptySlots : 0);
    LayoutBars(true, true);
    LoadBarsForAverages();
}

void CFxtUnit::ApplyPaneBorderDrag(int y)
{
    const int border = m_borderIndex;
    constexpr int lowestPane = 30;
    std::vector<float>& split = GetPaneSplit();
    if (border < 0 || border + 1 >= m_paneCount)
        return;
    const int top = m_panes[static_cast<size_t>(border)].rcPane.top, bottom = m_panes[static_cast<size_t>(border + 1)].rcPane.bottom;
    const int height = m_rcDraw.Height() - TimeAxisHeight;
    if (y < top + lowestPane || y > bottom - lowestPane || height <= 0)
        return;
    const float end = static_cast<float>(y - m_rcDraw.top) / static_cast<float>(height);
    if (end >= split[static_cast<size_t>(border + 1)]) // of a pane that is put aside
        return;
    split[static_cast<size_t>(border)] = end;
    m_layoutDirty = true;
    if (!m_isCompact)
        SavePaneSplits();
}

// An indicator moves to the pane it is dropped on; on the time axis it gets a new one.
void CFxtUnit::DropSeries(CPoint at)
{
    const Selection dropped = m_selection;
    const std::vector<FxtSeriesPtr>& from = m_panes[static_cast<size_t>(dropped.pane)].series;
    if (!dropped.IsSeries() || dropped.slot >= static_cast<int>(from.size()))
        return;
    const FxtSeriesPtr series = from[static_cast<size_t>(dropped.slot)];
    const bool isNewPane = at.y >= m_rcDraw.bottom - TimeAxisHeight;
    int target = PaneAt(at);
    if (!series->IsIndicator() || series->IsOverPrices() || (!isNewPane && (target < 1 || target == dropped.pane)))
        return;
    if (isNewPane) {
        if (!m_altPane1.panes.empty())
            return; // the panes have other numbers meanwhile
        target = m_paneCount;
        if (!SetPaneCount(m_paneCount + 1))
            return;
        SetPaneIndex(target, series->indexNo, IndicatorFormula, true, true);
    } else if (!SetPaneIndex(target, series->indexNo, IndicatorFormula, true, false)) {
        return;
    }
    if (!IsKeyDown(VK_CONTROL))
        RemoveSeries(dropped.pane, dropped.slot, true);
}

// ---- What lies under the mouse

bool CFxtUnit::HitTestSeries(CPoint at)
{
    m_selection = {};
    const int number = PaneAt(at);
    if (number < 0)
        return false;
    for (const TitleItem& title : m_titleHits) {
        if (title.pane == number && title.rect.PtInRect(at)) {
            m_selection = { true, title.pane, title.slot, title.line, title.kind };
            return true;
        }
    }
    const size_t bar = static_cast<size_t>(m_firstBar + XToVisibleBar(at.x));
    const FxtPane& pane = m_panes[static_cast<size_t>(number)];
    if (number == 0 && HitMines(static_cast<int>(bar), at))
        return true;
    for (int slot = 0; slot < static_cast<int>(pane.series.size()); ++slot) {
        const FxtSeries& series = *pane.series[static_cast<size_t>(slot)];
        const ValueMap y = MapOf(number, slot);
        if (HitSignalIcons(number, slot, static_cast<int>(bar), at)) {
            m_selection = { true, number, slot, 0, series.kind };
            return true;
        }
        if (series.IsKline() && bar < series.bars.size() && !IsGapBar(series.bars[bar])
            && IsBetweenValues(number, series.bars[bar].high, series.bars[bar].low, slot, at.y)) {
            // Coloured bars stand for the formula that colours them.
            const FxtSeries* colors = number == 0 && !series.IsOverlay() ? FindSeries(0, ColorBarFormula) : nullptr;
            const auto found = std::ranges::find(pane.series, colors, &FxtSeriesPtr::get);
            m_selection = { true, number, colors ? static_cast<int>(found - pane.series.begin()) : slot, 0,
                colors ? std::uint8_t { ColorBarFormula } : KlineSeries };
            return true;
        }
        for (int j = 0; series.IsIndicator() && j < static_cast<int>(series.lines.size()); ++j) {
            const std::vector<float>& values = series.lines[static_cast<size_t>(j)];
            if (bar >= values.size() || IsNoValue(values[bar]) || series.GetStyle(j) == TitleOnly
                || std::abs(y(static_cast<double>(values[bar])) - at.y) >= lineReach)
                continue;
            m_selection = { true, number, slot, j, IndicatorFormula };
            return true;
        }
    }
    return false;
}

bool CFxtUnit::IsBetweenValues(int pane, float a, float b, int slot, int y) const
{
    const ValueMap map = MapOf(pane, slot);
    const auto [top, bottom] = std::minmax({ map(static_cast<double>(a)), map(static_cast<double>(b)) });
    return y >= top && y <= bottom;
}

// The marks of a trade system: in the order of its lines, where each stands from the bar's end.
bool CFxtUnit::HitSignalIcons(int pane, int slot, int bar, CPoint at) const
{
    constexpr int reach = 6;
    const FxtSeries& series = *m_panes[static_cast<size_t>(pane)].series[static_cast<size_t>(slot)];
    if (series.kind != SystemFormula || bar < 0 || bar >= m_barCount)
        return false;
    const DayRecord& record = Bars()[static_cast<size_t>(bar)];
    for (size_t j = 0; j < std::min(series.lines.size(), std::size(SignalMarks)); ++j) {
        if (static_cast<size_t>(bar) < series.lines[j].size() && IsSignal(series.lines[j][static_cast<size_t>(bar)])
            && std::abs(GetSignalY(j, record) - at.y) < reach)
            return true;
    }
    return false;
}

bool CFxtUnit::HitMines(int bar, CPoint at)
{
    constexpr int iconReach = 8;
    if (std::abs(XOfBar(bar) - at.x) > iconReach)
        return false;
    std::string tip;
    for (const auto& mine : m_mines) {
        if (!mine->HasMineAt(bar) || !mine->BuildTipText(at.y, bar, bar, tip))
            continue;
        m_selection = { true, 0, 0, 0, static_cast<std::uint8_t>(mine->GetKind()), mine->GetRecord(mine->GetMineAt(bar))->item };
        return true;
    }
    return false;
}
