// Keys: zoom, the cursor, periods, indicators.

#include "data/fxt/FxtUnit.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/UnitView.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Menu.h"

#include <algorithm>
#include <utility>

namespace
{
struct ZoomStepRow
{
    int from; // bars wanted
    int in;
    int out;
};
constexpr ZoomStepRow zoomSteps[] = {
    { 1700, 500, 1000 }, { 1200, 400, 500 }, { 800, 300, 400 }, { 500, 200, 300 }, { 300, 100, 200 }, { 200, 50, 100 }, { 100, 40, 50 },
    { 60, 20, 40 }, { 40, 20, 20 }, { 20, 10, 20 }, { 10, 5, 10 }, { 0, 5, 5 },
};
constexpr int fewestBars = 8;
constexpr double thinnestBody = 4; // thinner bars end the zooming out once all of them show

constexpr const char* indicatorCycle[] = {
    "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV",
    "VOL-QZV", "RSI", "WR", "SAR", "KDJ", "CCI", "ROC", "MTM", "BOLL", "PSY", "MCST",
};
int g_indicatorCycle = 0; // of all charts

const ZoomStepRow& StepFor(int barsWanted)
{
    return *std::ranges::find_if(zoomSteps, [barsWanted](const ZoomStepRow& row) { return barsWanted >= row.from; });
}

} // namespace

int CFxtUnit::OnKey(int key, int repeat)
{
    const bool isShift = IsKeyDown(VK_SHIFT);
    if (m_isCompact && key != VK_UP && key != VK_DOWN && key != VK_F8)
        return CUnit::ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), repeat);
    if (key == VK_ESCAPE && m_drawnLines.Cancel())
        return 1;
    if (m_barCount == 0 && key != VK_ESCAPE && key != VK_F8)
        return 1;
    m_tip.UpdateTipText(Host, {});
    switch (key) {
    case VK_UP:
    case VK_DOWN:
        if (isShift && HasCursor()) {
            m_cursorPt.y = std::clamp(m_cursorPt.y + (key == VK_UP ? -1 : 1), 20, std::max(m_rcDraw.bottom - TimeAxisHeight - 1, 20));
            OnCursorMoved();
        } else if (key == VK_UP) {
            ZoomIn();
        } else {
            ZoomOut();
        }
        return 1;
    case VK_LEFT:
    case VK_RIGHT: {
        const int direction = key == VK_LEFT ? -1 : 1;
        if (isShift) {
            ScrollView(direction);
            return 1;
        }
        BeginKeyCursor();
        MoveCursor(direction, IsKeyDown(VK_CONTROL) ? 4 * (9 * std::clamp(repeat, 1, 10) - 8) : 1);
        return 1;
    }
    case VK_HOME:
    case VK_END:
        if (HasCursor())
            JumpCursor(key == VK_HOME);
        else
            CycleIndicator(key == VK_HOME ? -1 : 1);
        return 1;
    case VK_MULTIPLY:
    case VK_DIVIDE: CycleIndicator(key == VK_MULTIPLY ? 1 : -1); return 1;
    case VK_F8: CyclePeriod(isShift || repeat == 1 ? -1 : 1); return 1;
    case VK_TAB:
        if (IsMainMenuPopupOpen())
            return 1;
        if (g_formulas)
            SetPaneIndex(0, g_formulas->GetIndexNo(IndicatorFormula, m_indexNames[0].empty() ? "MA" : m_indexNames[0]), IndicatorFormula,
                true, true);
        Repaint();
        return 1;
    case VK_SPACE: MarkRange(); return 1;
    case VK_RETURN:
        if (!isShift)
            return OnCommand(WM_UNIT_HISTRECALL, 0, 0);
        if (m_cursorOn)
            HitTestSeries(m_cursorPt);
        return ProcessMsg(WM_UNIT_INFOMINE, 0, 0);
    case VK_DELETE:
        if (!m_drawnLines.DeleteSelected() && m_selection.isActive)
            DeleteSelected();
        return 1;
    case VK_ESCAPE:
        if (std::exchange(m_rangeStart, -1) >= 0) {
            m_rangeEnd = -1;
            Repaint();
        }
        return CloseDataWindow() | CancelCursor();
    default: return 1;
    }
}

// ---- Zoom

void CFxtUnit::ZoomIn()
{
    if (m_barsWanted <= fewestBars)
        return;
    ZoomTo(std::max(m_barsWanted - StepFor(m_barsWanted).in, fewestBars));
}

void CFxtUnit::ZoomOut()
{
    const bool showsAll = m_barsWanted >= m_barCount + EmptySlots;
    if (showsAll && !m_historyEnd && !IsLocalData()) {
        if (!m_requestPending && LoadBars(0))
            Repaint();
        return;
    }
    if (showsAll && (m_barBody < thinnestBody || IsLocalData()))
        return;
    ZoomTo(m_barsWanted + StepFor(m_barsWanted).out);
}

void CFxtUnit::ZoomTo(int barsWanted)
{
    // Zooming out stops once where all bars just fill the chart, and leaves room beside them only with the next step.
    const int all = std::max(m_barCount + EmptySlots, fewestBars);
    if ((IsLocalData() || m_historyEnd) && m_barsWanted < all)
        barsWanted = std::min(barsWanted, all);
    if (m_cursorOn) {
        ZoomAt(XToVisibleBar(m_cursorPt.x), barsWanted);
    } else {
        m_barsWanted = barsWanted;
        LayoutBars(true, !m_keyCursorOn);
    }
    if (m_keyCursorOn) { // around the mouse, its bar may have left the view
        const int bar = std::clamp(m_cursorBar, m_firstBar, std::max(m_firstBar + m_barsShown - 1, m_firstBar));
        if (bar != m_cursorBar)
            PlaceKeyCursor(bar);
        m_cursorPt = BarPoint(m_cursorBar - m_firstBar);
    }
    LoadBarsForAverages();
    Repaint();
}

void CFxtUnit::ScrollView(int delta)
{
    const int first = m_firstBar;
    const bool moved = ScrollBars(delta);
    if (m_keyCursorOn)
        m_cursorBar += m_firstBar - first; // it keeps its place on the screen
    if (delta < 0)
        LoadBarsForAverages();
    if (!moved && !m_calcDirty)
        return;
    if (m_keyCursorOn) {
        m_cursorBar = m_keepBar = std::clamp(m_cursorBar, m_firstBar, std::max(m_firstBar + m_barsShown - 1, m_firstBar));
        m_keepBarRec = Bars()[static_cast<size_t>(m_cursorBar)];
        m_cursorPt = BarPoint(m_cursorBar - m_firstBar);
    }
    Repaint();
    if (HasCursor())
        OnCursorMoved();
}

// ---- The keyboard's cursor

void CFxtUnit::PlaceKeyCursor(int bar)
{
    m_keyCursorOn = true;
    m_cursorOn = false;
    m_cursorBar = m_keepBar = std::clamp(bar, 0, m_barCount - 1);
    m_keepBarRec = Bars()[static_cast<size_t>(m_cursorBar)];
    m_cursorPt = BarPoint(m_cursorBar - m_firstBar);
    OnCursorMoved();
}

void CFxtUnit::OnCursorMoved()
{
    UpdateBarTexts();
    UpdateCursor();
    if (m_cursorOn && g_charts.isCursorLocked)
        return;
    PublishCursorState(m_cursorPt.y, GetCursorBar());
    Notify(CursorNotice);
    Notify(CrossNotice);
}

// The mouse pointer is moved out of the way. If it stayed over the chart, the slightest touch would take the cursor from the
// keyboard.
void CFxtUnit::BeginKeyCursor()
{
    constexpr CPoint aside { 1, 20 };
    OpenDataWindow();
    CPoint pointer;
    GetCursorPos(&pointer);
    if (m_keyCursorOn || !Host)
        return;
    Host->ScreenToClient(&pointer);
    if (!Rect.PtInRect(pointer))
        return;
    m_lastMouse = aside - Rect.TopLeft();
    pointer = aside;
    Host->ClientToScreen(&pointer);
    SetCursorPos(pointer.x, pointer.y);
}

void CFxtUnit::MoveCursor(int direction, int bars)
{
    if (!m_keyCursorOn) {
        PlaceKeyCursor(m_cursorOn ? m_firstBar + XToVisibleBar(m_cursorPt.x) : m_firstBar + m_barsShown - 1);
        return;
    }
    const int wanted = std::clamp(m_cursorBar + direction * bars, 0, m_barCount - 1);
    const int last = m_firstBar + m_barsShown - 1;
    if (wanted < m_firstBar || m_cursorBar + direction * bars < 0)
        ScrollView(wanted - m_firstBar - (wanted == m_firstBar));
    else if (wanted > last)
        ScrollView(wanted - last);
    PlaceKeyCursor(std::clamp(wanted, m_firstBar, std::max(m_firstBar + m_barsShown - 1, 0)));
}

// To the first or last bar that shows; with Ctrl of all.
void CFxtUnit::JumpCursor(bool toStart)
{
    BeginKeyCursor();
    if (IsKeyDown(VK_CONTROL))
        ScrollView(toStart ? -m_firstBar : m_barCount - m_firstBar - m_barsShown);
    PlaceKeyCursor(toStart ? m_firstBar : m_firstBar + m_barsShown - 1);
}

bool CFxtUnit::CancelCursor()
{
    const bool hadCursor = HasCursor();
    m_cursorOn = m_keyCursorOn = m_hasBoxes = false;
    m_keepBar = -1;
    UpdateBarTexts();
    UpdateCursor();
    return hadCursor;
}

// ---- Rounds

void CFxtUnit::CyclePeriod(int direction)
{
    constexpr int periods = PeriodYear + 1;
    SetPeriod(PeriodToViewPeriod((PeriodToDataPeriod(m_period) + direction + periods) % periods), true, true, true);
}

void CFxtUnit::CycleIndicator(int direction)
{
    constexpr int count = std::size(indicatorCycle);
    g_indicatorCycle = (g_indicatorCycle + direction + count) % count;
    if (const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, indicatorCycle[g_indicatorCycle]) : -1; number >= 0)
        OnCommand(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(number), 0);
}
