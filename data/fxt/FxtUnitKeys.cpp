// Keys: zoom, the cursor, periods, indicators.

#include "data/fxt/FxtUnit.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
// A row holds from its own count up to the next higher row. ZoomIn subtracts its in, ZoomOut adds
// its out.
struct ZoomStepRow
{
    int from; // bars wanted
    int in;
    int out;
};
// Rows must run from the highest count down, because StepFor takes the first that fits. With 250
// bars wanted that is { 200, 50, 100 }: zooming in leads to 200, zooming out to 350.
constexpr ZoomStepRow zoomSteps[] = {
    { 1700, 500, 1000 }, { 1200, 400, 500 }, { 800, 300, 400 }, { 500, 200, 300 }, { 300, 100, 200 }, { 200, 50, 100 }, { 100, 40, 50 },
    { 60, 20, 40 }, { 40, 20, 20 }, { 20, 10, 20 }, { 10, 5, 10 }, { 0, 5, 5 },
};
// The floor of ZoomIn: from 10 bars the step of 5 would lead to 5, so it stops at 8.
constexpr int fewestBars = 8;
constexpr double thinnestBody = 4; // thinner bars end the zooming out once all of them show

// The order in which Home, End and the keys * and / go round. The names are looked up among the
// formulas at each step.
constexpr const char* indicatorCycle[] = {
    "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV",
    "VOL-QZV", "RSI", "WR", "SAR", "KDJ", "CCI", "ROC", "MTM", "BOLL", "PSY", "MCST",
};
int g_indicatorCycle = 0; // of all charts

const ZoomStepRow& StepFor(int barsWanted)
{
    // The last row begins at 0, so a row is found for every count from 0 up. Without that row the
    // iterator could be the end and must not be read.
    return *std::ranges::find_if(zoomSteps, [barsWanted](const ZoomStepRow& row) { return barsWanted >= row.from; });
}

std::string WithUnit(double value)
{
    // The size picks the unit while the sign stays with the value: -25000 becomes -2.500万,
    // 150000000 becomes 1.500亿 and 9999 stays 9999.000.
    const double size = std::abs(value); // money flows out, too
    if (size >= 1e8)
        return text::Format("%.3f亿", value * 1e-8);
    return size < 10000 ? text::Format("%.3f", value) : text::Format("%.3f万", value * 0.0001);
}

} // namespace

int CFxtUnit::OnKey(int key, int repeat)
{
    const bool isShift = IsKeyDown(VK_SHIFT);
    // A compact chart keeps just zooming and the change of period for itself. The base class gets
    // the other keys.
    if (m_layout.m_isCompact && key != VK_UP && key != VK_DOWN && key != VK_F8)
        return CUnit::ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), repeat);
    // A line that is still being drawn is given up first. The cursor and the marked range then
    // stay until Escape is pressed again.
    if (key == VK_ESCAPE && m_drawnLines.Cancel())
        return 1;
    // Without bars Return leads on all the same: the keys behind it are for the next page, and would turn the share of this one.
    const bool needsBars = key != VK_ESCAPE && key != VK_F8 && (key != VK_RETURN || isShift);
    // The code behind this clamps to GetCount() - 1, which needs at least one bar. The key still
    // counts as handled.
    if (m_bars.GetCount() == 0 && needsBars)
        return 1;
    m_tip.UpdateTipText(Host, {});
    switch (key) {
    case VK_UP:
    case VK_DOWN:
        if (isShift && m_marks.cursor.IsOn()) {
            constexpr int highest = 20;
            // The height comes from FindCursor and not from cursor.y, so a cursor that sits on a
            // bar also starts from where it is drawn.
            const int y = m_layout.FindCursor(m_marks.cursor).y + (key == VK_UP ? -1 : 1);
            // In a very low chart the bottom limit could fall below 20, and std::clamp must not
            // get an upper bound under its lower one. The inner max prevents that.
            const int moved = std::clamp(y, highest, std::max(m_layout.m_rcDraw.bottom - TimeAxisHeight - 1, highest));
            m_marks.cursor.y = m_marks.cursor.point.y = moved;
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
        // With Ctrl the step grows with the repeat count: 1 gives 4 bars, 2 gives 40, and from 10
        // on it stays at 328.
        MoveCursor(direction, IsKeyDown(VK_CONTROL) ? 4 * (9 * std::clamp(repeat, 1, 10) - 8) : 1);
        return 1;
    }
    case VK_HOME:
    case VK_END:
        // The same two keys serve the cursor while one is on, and the round of indicators
        // otherwise.
        if (m_marks.cursor.IsOn())
            JumpCursor(key == VK_HOME);
        else
            CycleIndicator(key == VK_HOME ? -1 : 1);
        return 1;
    case VK_MULTIPLY:
    case VK_DIVIDE: CycleIndicator(key == VK_MULTIPLY ? 1 : -1); return 1;
    case VK_F8: CyclePeriod(isShift || repeat == 1 ? -1 : 1); return 1;
    case VK_TAB:
        // While a menu is open, Tab must not change the chart behind it.
        if (IsMainMenuPopupOpen())
            return 1;
        if (g_formulas) {
            const int own = g_formulas->GetIndexNo(IndicatorFormula, m_panes.GetMainIndicator()); // -1: it has been deleted
            // If the main indicator no longer exists, MA takes its place, so the pane does not get
            // the number -1.
            const int number = own >= 0 ? own : g_formulas->GetIndexNo(IndicatorFormula, "MA");
            SetPaneIndex(0, number, IndicatorFormula, CFxtPanes::Replace);
        }
        Repaint();
        return 1;
    case VK_SPACE: MarkRange(); return 1;
    case VK_RETURN:
        if (!isShift)
            return OnCommand(WM_UNIT_HISTRECALL, 0, 0);
        if (m_marks.cursor.state == FxtCursor::AtPoint)
            HitTestSeries(m_marks.cursor.point);
        return ProcessMsg(WM_UNIT_INFOMINE, 0, 0);
    case VK_DELETE:
        // A selected drawn line goes first. Only if there was none does the key remove the
        // selected series, so one press never takes both.
        if (!m_drawnLines.DeleteSelected() && m_marks.selection.isActive)
            DeleteSelected();
        return 1;
    case VK_ESCAPE:
        // The exchange ends the range and tells in one step whether there was one; -1 means none.
        if (std::exchange(m_marks.rangeStart, -1) >= 0) {
            m_marks.rangeEnd = -1;
            Repaint();
        }
        // The result is 0 if there was neither a data window nor a cursor, even when a range has
        // just been dropped. The other keys of this switch that end with a plain return give 1.
        return CancelCursor();
    default: return 1;
    }
}

// ---- Zoom

void CFxtUnit::ZoomIn(std::optional<int> x)
{
    if (m_layout.m_barsWanted <= fewestBars)
        return;
    // The pan is taken back before the new count is laid out, here as in ZoomOut.
    m_layout.ResetPan();
    ZoomTo(std::max(m_layout.m_barsWanted - StepFor(m_layout.m_barsWanted).in, fewestBars), x);
}

void CFxtUnit::ZoomOut(std::optional<int> x)
{
    // The empty slots beside the newest bar count as well, so the chart shows all only once these
    // have room too.
    const bool showsAll = m_layout.m_barsWanted >= m_bars.GetCount() + EmptySlots;
    // When all loaded bars show but older ones can still be had, the key asks for them and leaves
    // the zoom alone. While a request is under way, it does nothing.
    if (showsAll && !m_bars.HasAll() && !m_bars.IsLocalData()) {
        if (!m_bars.IsAwaiting() && LoadBars(CFxtBars::ToShow))
            Repaint();
        return;
    }
    // With nothing left to load, further steps only make the bars thinner. Local data stops at
    // once, other data as soon as the bodies are below four pixels.
    if (showsAll && (m_layout.m_barBody < thinnestBody || m_bars.IsLocalData()))
        return;
    m_layout.ResetPan();
    ZoomTo(m_layout.m_barsWanted + StepFor(m_layout.m_barsWanted).out, x);
}

void CFxtUnit::ZoomTo(int barsWanted, std::optional<int> x)
{
    // Zooming out stops once where all bars just fill the chart, and leaves room beside them only with the next step.
    const int all = std::max(m_bars.GetCount() + EmptySlots, fewestBars);
    // Take 250 for all and 200 bars wanted: the step leads to 300 but is cut to 250. The next one
    // starts at 250, is no longer below all, and goes on to 350.
    if ((m_bars.IsLocalData() || m_bars.HasAll()) && m_layout.m_barsWanted < all)
        barsWanted = std::min(barsWanted, all);
    FxtCursor& cursor = m_marks.cursor;
    // A cursor that follows the mouse is the middle of the zoom, unless the caller names another
    // place.
    if (cursor.state == FxtCursor::AtPoint && !x)
        x = cursor.point.x;
    if (x) {
        // The bar under x is looked up before ZoomAt runs, while the layout still has the old
        // scale.
        m_layout.ZoomAt(m_layout.XToVisibleBar(*x), barsWanted);
    } else {
        m_layout.m_barsWanted = barsWanted;
        // A cursor on a bar is handed to the layout; -1 means that there is none to consider.
        m_layout.LayoutBars(cursor.state == FxtCursor::OnBar ? cursor.bar : -1);
    }
    // This has to follow the layout, because it compares the cursor with the new first bar and the
    // new number of bars shown.
    KeepCursorInView();
    LoadBarsForAverages();
    Repaint();
    PublishView();
}

void CFxtUnit::ScrollView(int delta)
{
    const int first = m_layout.m_firstBar;
    const bool moved = m_layout.ScrollBars(delta);
    // The real movement counts, not delta. If 5 bars back were asked for and only 3 were possible,
    // the cursor goes back by 3 as well.
    m_marks.cursor.bar += m_layout.m_firstBar - first; // it keeps its place on the screen
    // Going back may need older bars, because an average at the left edge is made from bars before
    // it.
    if (delta < 0)
        LoadBarsForAverages();
    if (!moved && m_stale < Scales)
        return;
    KeepCursorInView();
    Repaint();
    // OnCursorMoved publishes the cursor for the windows that follow it. Without a cursor only the
    // view has changed.
    m_marks.cursor.IsOn() ? OnCursorMoved() : PublishView();
}

// ---- The keyboard's cursor

void CFxtUnit::PlaceKeyCursor(int bar)
{
    // There must be at least one bar, or the upper bound of the clamp would be -1. The whole
    // cursor is replaced, so the height and the point of an earlier one do not live on.
    m_marks.cursor = { .state = FxtCursor::OnBar, .bar = std::clamp(bar, 0, m_bars.GetCount() - 1) };
    OnCursorMoved();
}

// Zooming around the mouse or scrolling may have moved its bar out of view.
void CFxtUnit::KeepCursorInView()
{
    FxtCursor& cursor = m_marks.cursor;
    // If no bar shows, the last would lie before the first, which std::clamp does not allow.
    const int last = std::max(m_layout.m_firstBar + m_layout.m_barsShown - 1, m_layout.m_firstBar);
    const int bar = std::clamp(cursor.bar, m_layout.m_firstBar, last);
    // Only a cursor on a bar is moved. One that follows the mouse keeps its point.
    if (cursor.state == FxtCursor::OnBar && bar != cursor.bar)
        PlaceKeyCursor(bar);
}

void CFxtUnit::OnCursorMoved()
{
    UpdateBarTexts();
    UpdateCursor();
    // While the cursor is locked, moving the mouse changes this chart but not the windows that
    // follow. A cursor set by key is still published.
    if (m_marks.cursor.state == FxtCursor::AtPoint && g_charts.isCursorLocked)
        return;
    // The shared state is filled before the two notices go out, so whoever answers them reads the
    // new place.
    PublishCursorState(m_layout.FindCursor(m_marks.cursor).y, GetCursorBar());
    Notify(CursorNotice);
    Notify(CrossNotice);
}

// The mouse pointer is moved out of the way. If it stayed over the chart, the slightest touch would take the cursor from the
// keyboard.
void CFxtUnit::BeginKeyCursor()
{
    constexpr CPoint aside { 1, 20 };
    // The data window opens in any case, even if the pointer can stay where it is.
    OpenDataWindow();
    CPoint pointer;
    GetCursorPos(&pointer);
    if (m_marks.cursor.state == FxtCursor::OnBar || !Host)
        return;
    Host->ScreenToClient(&pointer);
    if (!Rect.PtInRect(pointer))
        return;
    // Kept relative to the chart's corner and set before the pointer moves, so it already fits
    // when the mouse message of that move arrives.
    m_lastMouse = aside - Rect.TopLeft();
    pointer = aside;
    Host->ClientToScreen(&pointer);
    SetCursorPos(pointer.x, pointer.y);
}

void CFxtUnit::MoveCursor(int direction, int bars)
{
    const FxtCursor& cursor = m_marks.cursor;
    if (cursor.state != FxtCursor::OnBar) {
        // The first press only brings up the cursor: at the bar of the mouse cursor if there is
        // one, otherwise at the last bar that shows.
        PlaceKeyCursor(cursor.IsOn() ? GetCursorBar() : m_layout.m_firstBar + m_layout.m_barsShown - 1);
        return;
    }
    // The target is fixed as an absolute bar beforehand, since ScrollView changes cursor.bar by
    // itself.
    const int wanted = std::clamp(cursor.bar + direction * bars, 0, m_bars.GetCount() - 1);
    const int last = m_layout.m_firstBar + m_layout.m_barsShown - 1;
    if (wanted < m_layout.m_firstBar || cursor.bar + direction * bars < 0)
        ScrollView(wanted - m_layout.m_firstBar - (wanted == m_layout.m_firstBar));
    else if (wanted > last)
        ScrollView(wanted - last);
    // The limits are read anew, because scrolling has changed the first bar that shows.
    PlaceKeyCursor(std::clamp(wanted, m_layout.m_firstBar, std::max(m_layout.m_firstBar + m_layout.m_barsShown - 1, 0)));
}

// To the first or last bar that shows; with Ctrl of all.
void CFxtUnit::JumpCursor(bool toStart)
{
    BeginKeyCursor();
    // With 1000 bars, the first at 700 and 200 shown, End asks for 1000 - 700 - 200 = 100 bars to
    // the right, which puts bar 999 at the edge.
    if (IsKeyDown(VK_CONTROL))
        ScrollView(toStart ? -m_layout.m_firstBar : m_bars.GetCount() - m_layout.m_firstBar - m_layout.m_barsShown);
    PlaceKeyCursor(toStart ? m_layout.m_firstBar : m_layout.m_firstBar + m_layout.m_barsShown - 1);
}

bool CFxtUnit::CancelCursor()
{
    // Both are noted before DropCursor clears the cursor, as the result and the decision to
    // publish depend on them.
    const bool hadWindow = CloseDataWindow(), hadCursor = m_marks.cursor.IsOn();
    DropCursor();
    if (hadCursor)
        PublishView(); // the costs beside the chart go back to the newest day
    return hadWindow || hadCursor;
}

void CFxtUnit::DropCursor()
{
    // The default cursor is off. The texts are made afterwards, so they no longer use its old
    // place.
    m_marks.cursor = {};
    m_hasBoxes = false;
    UpdateBarTexts();
    UpdateCursor();
}

// ---- The figures beside it, and what other windows follow

void CFxtUnit::UpdateBarTexts()
{
    // If the bar cannot be formatted, the texts are emptied, so the figures of another bar do not
    // remain.
    if (!m_bars.FormatBarValues(GetCursorBar(), m_marks.texts))
        m_marks.texts = {};
    else
        m_marks.texts.value = WithUnit(m_marks.cursor.IsOn() ? m_layout.GetCursorValue(m_marks.cursor) : +m_bars.GetBars().back().close);
    UpdateDataWindow();
}

void CFxtUnit::PublishCursorState(int y, int bar)
{
    if (!UnitTable || !Code)
        return;
    KlineCursor& share = UnitTable->KlineCursorShare;
    share.instrument = IdOf(*Code);
    // The pointer leads to the vector of bars but shares ownership of the whole series. The bars
    // stay alive for the followers even if this chart takes up another series.
    share.bars = std::shared_ptr<const std::vector<DayRecord>>(m_bars.GetSeries(), &m_bars.GetBars());
    share.period = m_bars.GetPeriod();
    share.lowY = m_layout.ValueToY(0, m_layout.GetPane(0).displayBottom, 0);
    share.highY = m_layout.ValueToY(0, m_layout.GetPane(0).displayTop, 0);
    // Without bars only the fields above are new. The bar and the values of the cursor keep what
    // they had.
    if (!m_bars.IsReady() || m_bars.GetCount() == 0)
        return;
    share.bar = std::clamp(bar, 0, m_bars.GetCount() - 1);
    share.cursorY = y;
    // On a flipped axis the high value lies lower on the screen, so the two heights are sorted
    // before the test.
    const auto [top, bottom] = std::minmax(share.highY, share.lowY);
    // Below or above the price pane there is no price to give, and the value is 0.
    share.cursorValue = y >= top && y <= bottom ? static_cast<float>(m_layout.YToValue(0, y)) : 0;
    share.closeY = m_layout.ValueToY(0, static_cast<double>(m_bars.GetBar(share.bar).close), 0);
    share.high = m_layout.GetPane(0).displayTop;
    share.low = m_layout.GetPane(0).displayBottom;
    share.isLogarithmic = m_layout.MapOf(0, 0).kind == ValueMap::Logarithmic;
}

// ---- Rounds

void CFxtUnit::CyclePeriod(int direction)
{
    constexpr int periods = PeriodYear + 1;
    // The number of periods is added before the remainder, so going back from 0 leads to
    // PeriodYear and not to -1. The round runs over data periods, which are then turned back into
    // the period of the view.
    SetPeriod(PeriodToViewPeriod((PeriodToDataPeriod(m_bars.GetPeriod()) + direction + periods) % periods));
}

void CFxtUnit::CycleIndicator(int direction)
{
    constexpr int count = std::size(indicatorCycle);
    // Of 22 names, one step back from MACD at 0 gives 21, MCST. The place moves on even if that
    // formula does not exist, so the next press gets past the gap.
    g_indicatorCycle = (g_indicatorCycle + direction + count) % count;
    if (const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, indicatorCycle[g_indicatorCycle]) : -1; number >= 0)
        OnCommand(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(number), 0);
}
