// Keys and mouse of the page of an instrument, and its way between one and many charts.

#include "data/controls/GdiKit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/com/ComView.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/WheelZoom.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"

namespace
{

// Turns keys, wheel and mouse messages into a change of the chosen chart, the page mode or the
// size of a column, and passes what the page does not use to its units as window messages. A slot
// number indexes Units, UnitHidden and UnitRects alike, and PageMode decides what an input means.
// New selections end in SendFlags, while Zoom switches between several charts, one chart and a
// full-page list. A drag of an edge runs from OnLButtonDown through OnMouseMove to OnLButtonUp or
// OnCaptureChanged and lives in m_drag and m_dragLine between them.
constexpr int edgeReach = 5;
constexpr int cornerSize = 30;
// Stands for a drag whose line has not been drawn yet: DrawDragLine skips it, and EndDrag takes it
// as a click without movement.
constexpr int noDragLine = -10;

} // namespace

// ---- Selecting and stepping

int CComView::SlotAt(CPoint at) const
{
    // Hidden units are passed over, and where rectangles overlap the lowest slot wins. The result
    // is -1 beside the units, so callers must expect it.
    for (int slot = 0; slot < Units.count; ++slot) {
        const size_t i = static_cast<size_t>(slot);
        if (Units.units[slot] && !UnitHidden[i] && UnitRects[i].PtInRect(at))
            return slot;
    }
    return -1;
}

// Of several charts the chosen one is marked: commands for an instrument are for that.
void CComView::SendFlags(bool repaint)
{
    // With a single chart nothing is marked: -1 equals no slot, so each unit is sent 0.
    const int chosen = IsMultiPage(PageMode) || SecondIndex >= 0 ? GetChosenSlot() : -1;
    if (IsMultiPage(PageMode))
        FocusSlot = chosen;
    ForEachUnit([&](int slot, CUnit& unit) {
        // The flag goes to each unit, not just to the newly chosen one, which clears the former
        // mark without having to remember it.
        unit.ProcessMsg(WM_UNIT_SETFLAG, slot == chosen, 0);
        if (repaint)
            unit.ProcessMsg(WM_PAINT, 0, 0);
    });
}

void CComView::SetFocusSlot(int slot)
{
    // The base class may move the focus without changing the chosen chart; the comparison spares a
    // repaint then.
    const int before = GetChosenSlot();
    CUnitView::SetFocusSlot(slot);
    if (GetChosenSlot() != before)
        SendFlags(true);
}

void CComView::SelectCell(int cell)
{
    // Pages of several periods and of several instruments keep separate selections; the reference
    // lets the code below read and write the right one.
    int& chosen = MultiPeriod ? MultiSel : MultiSelIndex;
    // A click beside the cells arrives here as -1 from SlotAt, and clicks on other pages arrive
    // too, so both are turned away here rather than by the callers.
    if (cell < 0 || !IsMultiPage(PageMode))
        return;
    // Set before the comparison below, so that choosing the current cell again still renews the
    // pending period.
    if (MultiPeriod)
        PendingPeriod = PeriodOfCell(cell);
    if (cell == chosen)
        return;
    chosen = cell;
    SendFlags(true);
}

void CComView::StepCell(int by)
{
    // At least 1, since the count is a divisor below and the list may be empty.
    const int count = MultiPeriod ? 6 : std::max(1, MultiCount);
    // Adding count keeps the sum from going negative, as % would keep the sign. From cell 0 of 6,
    // a step of -1 gives (0 - 1 + 6) % 6 = 5.
    SelectCell(((MultiPeriod ? MultiSel : MultiSelIndex) + by % count + count) % count);
}

// The cells that touch the top of the page form its first row, so their number is the step for Up
// and Down. With three of six cells at the top, Down from cell 1 selects (1 + 3) % 6 = 4.
int CComView::CountColumns() const { return static_cast<int>(std::ranges::count(m_cells, 0, &CRect::top)); }

void CComView::RotatePeriods(bool forward)
{
    // The charts are checked before anything changes, so one that is still loading holds back the
    // whole rotation and the cells stay consistent with each other.
    for (int slot = 0; slot < Units.count; ++slot) {
        const auto* chart = dynamic_cast<const ChartUnit*>(GetUnit(slot));
        if (g_bHqConnected && chart && chart->GetPeriod() >= 0 && chart->IsLoading())
            return; // the answer would come for another period
    }
    if (!MultiPeriod) {
        // Charts of several instruments change their own period; lParam tells the direction, 0 for
        // forward and 1 for back.
        SendToUnits(WM_KEYDOWN, VK_F8, forward ? 0 : 1);
        return;
    }
    // Adding 7 modulo 8 is one step back that never goes below zero: 0 becomes 7, and forward from
    // 7 leads to 0. The setting and the member are changed together.
    g_settings.multiPeriodFirst = MultiFirst = (MultiFirst + (forward ? 1 : 7)) % 8;
    for (int cell = 0; cell < 6; ++cell)
        SetCellPeriod(cell);
    MarkPendingPeriod();
    SendFlags(true);
}

// ---- Keys

void CComView::SendKey(unsigned key)
{
    const bool isKline = KindOf(PageMode) == KlinePage;
    // The four arrow keys have consecutive codes in Windows, Left, Up, Right and Down, so a range
    // test is enough.
    const bool isArrow = key >= VK_LEFT && key <= VK_DOWN;
    const bool picksPrice = !isKline && g_charts.gridOrders > 0;
    // Arrows then move something within a chart, so units that are not charts must not react to
    // them as well.
    const bool onlyChart = isArrow && (isKline || picksPrice);
    const int chart = picksPrice ? GetChosenSlot() : int { MainSlot }; // the order is for the marked one
    ForEachUnit([&](int slot, CUnit& unit) {
        const bool isChart = slot == MainSlot || slot == SecondSlot;
        // With two K-line charts Up and Down go to both, while Left and Right reach the main one
        // alone.
        const bool widensBoth = isKline && SecondIndex >= 0 && (key == VK_UP || key == VK_DOWN);
        if (isChart ? slot == chart || widensBoth : !onlyChart)
            unit.ProcessMsg(WM_KEYDOWN, key, 0);
    });
}

void CComView::TurnPage(unsigned key)
{
    const bool forward = key == VK_NEXT;
    if (IsFullPage(PageMode))
        return; // the table turns its own pages
    // PageList reports the first instrument of the new page through this variable; -1 means that
    // there is none.
    int first = -1;
    if (IsMulti()) {
        // The upper limit keeps one of the unit slots out of the multi page; Zoom fills the list
        // with the same limit.
        const int count = std::clamp(g_settings.multiCount, 1, UnitSlotCount - 1);
        MultiCount = PageList(MultiCells, count, forward, first);
        StockIndex = first;
        for (int cell = 0; cell < count; ++cell)
            SetUnitCode(cell, MultiCells[static_cast<size_t>(cell)]);
        SendFlags(false);
        SendToUnits(WM_PAINT, 1, 1);
        return;
    }
    std::vector<int> one;
    if (!PageList(one, 1, forward, first) || first < 0)
        return;
    NoteStep(first);
    // Remembered for OnKeyUp, which skips its repaint once after the page has been rebuilt.
    m_isRebuilt = GetCodeGroupForTabs(first) != m_tabGroup;
    // OnGroupChange has to see the new instrument in StockIndex. If the tab group changed, the new
    // index stays and the work is done; otherwise the old one is put back below, before ShowIndex
    // makes the step.
    const int before = std::exchange(StockIndex, first);
    OnGroupChange(first, m_isRebuilt);
    if (m_isRebuilt)
        return;
    StockIndex = before;
    if (!IsMultiPage(PageMode)) {
        // The next instrument may not support the present mode. ApplyMode then takes the
        // instrument along, so ShowIndex is not needed.
        const std::uint32_t adjusted = AdjustMode(GetWantedMode(), first);
        if (adjusted != PageMode) {
            ApplyMode(adjusted, first);
            m_isRebuilt = true;
            return;
        }
    }
    ShowIndex(first);
    SendToUnits(WM_PAINT, 1, 1);
    if (MultiPeriod && IsMultiPage(PageMode))
        SendFlags(true);
}

void CComView::OnKeyDown(unsigned key, unsigned, unsigned)
{
    if (key == VK_PRIOR || key == VK_NEXT)
        return TurnPage(key);
    if (key == VK_ESCAPE) {
        // Escape leaves the page only when OnEscape found nothing to close or to step back from.
        if (!OnEscape() && g_pageServices.back)
            g_pageServices.back();
        return;
    }
    // The multi page uses up the keys that get this far, known or not; none of them reaches
    // SendKey.
    if (IsMultiPage(PageMode)) {
        if (key == VK_TAB || key == VK_RIGHT)
            StepCell(1);
        else if (key == VK_LEFT)
            StepCell(-1);
        else if (key == VK_DOWN || key == VK_UP)
            StepCell(key == VK_DOWN ? CountColumns() : -CountColumns());
        else if (key == VK_RETURN) {
            // Selecting the chosen cell again is not idle: on a page of several periods it sets
            // PendingPeriod before Zoom leaves the page.
            SelectCell(GetChosenSlot());
            Zoom(GetChosenSlot(), true);
        }
        return;
    }
    if (key == VK_INSERT) {
        // Posted rather than sent, so the command runs after this key has been dealt with.
        PostMessage(WM_COMMAND, CommandSecondInstrument);
        return;
    }
    if (key == VK_ADD && IsChartPage(PageMode)) {
        CycleLower(IsKeyDown(VK_SHIFT));
        return;
    }
    SendKey(key);
}

void CComView::OnKeyUp(unsigned key, unsigned, unsigned)
{
    if (key != VK_PRIOR && key != VK_NEXT)
        return;
    if (IsFullPage(PageMode)) {
        // TurnPage leaves full pages alone, so the table gets its key here, as a key press on
        // release. Holding the key down therefore turns one page.
        SendToUnits(WM_KEYDOWN, key, 0);
        return;
    }
    // Reading the flag also clears it, so one rebuild suppresses one repaint and the next release
    // works as usual.
    if (std::exchange(m_isRebuilt, false))
        return;
    // While the key is held the units show what the store has. The host is asked for the instrument at which it is let go;
    // K-line charts have done that already.
    RepaintAllExcept(FXT_UNIT);
    UpdateTitle();
}

void CComView::OnChar(unsigned character, unsigned, unsigned)
{
    const bool isIntraday = KindOf(PageMode) == IntradayPage || KindOf(PageMode) == MultiIntradayPage;
    if (isIntraday && (character == '*' || character == '/'))
        StepPane(character == '*');
    else if (isIntraday && character == ';')
        PostMessage(WM_COMMAND, CommandNextIntradayAxis);
    else
        SendToUnits(WM_CHAR, character, 0);
}

bool CComView::OnMouseWheel(unsigned keys, short delta, CPoint screen)
{
    // Wheel messages carry screen coordinates, while UnitRects are in those of the page.
    CPoint at = screen;
    ScreenToClient(&at);
    const int slot = SlotAt(at);
    // ZoomByWheel can decline, and then the wheel turns pages, as it always does on a multi page.
    if (slot >= 0 && !IsMultiPage(PageMode) && ZoomByWheel(GetUnit(slot), UnitTypes[static_cast<size_t>(slot)], keys, delta, at))
        return true;
    PostMessage(WM_COMMAND, delta > 0 ? CommandPageUp : CommandPageDown);
    return true;
}

void CComView::OnPageKey(int id)
{
    // The command plays a press and a release, because the work is split between them: the repaint
    // and the title, and on full pages the turning itself, wait for OnKeyUp.
    const unsigned key = id == CommandPageUp ? VK_PRIOR : VK_NEXT;
    OnKeyDown(key, 1, 0);
    OnKeyUp(key, 1, 0);
}

bool CComView::TranslateCharacter(MSG* message)
{
    const auto character = static_cast<char>(message->wParam);
    if (KindOf(PageMode) == MultiKlinePage && (character == ']' || character == '[')) {
        RotatePeriods(character == ']');
        return true;
    }
    if (IsChartPage(PageMode) && character == '`') {
        ToggleExtension();
        return true;
    }
    if (IsChartPage(PageMode) && character == '\'') {
        // The key walks through the tabs and then closes the area. With three tabs it goes from
        // closed to 0, 1, 2 and back to closed.
        if (!IsExtensionOpen())
            SelectExtTab(0);
        else if (ExtTab + 1 < static_cast<int>(m_extensions.size()))
            SelectExtTab(ExtTab + 1);
        else
            ToggleExtension();
        return true;
    }
    return OpenKeyGuyOnChar(*message, this, KeyWizardOpen);
}

bool CComView::PreTranslateMessage(MSG* message)
{
    const bool isButton = message->message == WM_LBUTTONDOWN || message->message == WM_RBUTTONDOWN || message->message == WM_LBUTTONDBLCLK;
    // Clicks on child windows such as the tab rows have another hwnd and leave the chosen unit as
    // it is.
    if (isButton && message->hwnd == m_hWnd) {
        const CPoint at = message_map::Point(message->lParam);
        if (const int slot = SlotAt(at); slot >= 0 && EdgeAt(at) == Edge::None) // dragging an edge leaves the focus where it is
            SetFocusSlot(slot);
        SetFocus();
    }
    // While an edit field has the focus, letters and F8 belong to it.
    if (!IsEditFocused()) {
        // Caught before dispatch, since OnKeyDown drops F8 on a multi page.
        if (message->message == WM_KEYDOWN && message->wParam == VK_F8 && KindOf(PageMode) == MultiKlinePage) {
            RotatePeriods(true);
            return true;
        }
        // Minus turns pages by itself; the base handles it.
        if (message->message == WM_CHAR && message->wParam != '-' && TranslateCharacter(message))
            return true;
    }
    return CUnitView::PreTranslateMessage(message);
}

bool CComView::OnEscape()
{
    // One press undoes one step, from the innermost outwards: an open panel first, then something
    // within a chart, then the full page or the way back to several charts.
    if (g_comMemory.VTab > 0 && IsChartPage(PageMode)) {
        g_comMemory.VTab = 0;
        ApplyMode(PageMode); // F5 may have chosen the other chart meanwhile
        return true;
    }
    CUnit* main = GetUnit(MainSlot);
    if (SecondIndex >= 0 && IsChartPage(PageMode)) {
        // The answer of the second chart is final: if it has nothing to close, the main chart is
        // not asked.
        if (FocusSlot == SecondSlot)
            return GetUnit(SecondSlot) && GetUnit(SecondSlot)->ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0);
        if (FocusSlot != MainSlot)
            return false;
    }
    if (main && main->ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0))
        return true;
    if (IsFullPage(PageMode))
        return Zoom(0, false);
    if (IsMultiPeriodPage()) {
        OnMultiPeriods(); // to the chart from which they were opened
        return true;
    }
    if (MultiPeriod && KindOf(PageMode) == IntradayPage)
        ForgetPeriods(); // they are of the K-lines
    // Zoom sets MultiActive when it enlarges a cell, and while it is set Escape leads back to the
    // page of several charts.
    return MultiActive && !IsMultiPage(PageMode) && Zoom(0, false);
}

// ---- Between one and many

bool CComView::Zoom(int slot, bool single)
{
    // With single the way leads inwards, from a cell to its chart or from the lower list to a full
    // page; without it, back outwards. The result is false if the page has no such step.
    // Animations come before SetPageMode because they need the rectangles of the layout that is
    // being left.
    const CRect client = GetClientRect();
    if (single && IsMultiPage(PageMode)) {
        const int chosen = GetCurrentStock();
        if (chosen < 0 || slot < 0 || slot >= static_cast<int>(m_cells.size()))
            return false;
        ZoomRectAnimation(this, m_cells[static_cast<size_t>(slot)], client);
        StockIndex = chosen;
        // If the instrument is not in the list, Hold gives a negative place and the old position
        // stays.
        if (const int place = m_list.Hold(chosen); place >= 0)
            MultiListPos = place;
        SetPageMode(AdjustMode(ModeFromMultiPage(), chosen));
        MultiActive = true;
        return true;
    }
    if (single) {
        constexpr std::uint32_t full[] = { TradesPage, PricesPage, TicksPage, BidAskPage };
        // Shifted down, the lower part of the mode numbers the lists from 1, and four of them have
        // a full page. A value of 3 picks full[2], which is TicksPage; 0 or 5 is refused.
        const std::uint32_t lower = LowerOf(PageMode) >> 8;
        if (!IsChartPage(PageMode) || slot != LowerSlot || lower < 1 || lower > std::size(full))
            return false;
        ZoomRectAnimation(this, UnitRects[LowerSlot], client);
        SetPageMode(full[lower - 1]);
        return true;
    }

    if (IsFullPage(PageMode)) {
        // The right border of the side panel, wherever it stands. In a client 1000 wide with a
        // panel of 200, the animation ends at 0 to 200 with the panel on the left and at 800 to
        // 1000 otherwise.
        const int right = g_settings.sidePanelLeft ? g_settings.sidePanelWidth : static_cast<int>(client.right);
        ZoomRectAnimation(
            this, client, { right - g_settings.sidePanelWidth, std::min<int>(399, client.bottom), right, client.bottom - TabRowHeight });
        // m_wantedMode is the mode asked for before it was fitted to an instrument, so it is
        // adjusted anew for the current one.
        SetPageMode(AdjustMode(m_wantedMode, StockIndex));
        return true;
    }
    if (!IsChartPage(PageMode))
        return false;
    const bool isIntraday = KindOf(PageMode) == IntradayPage;
    // Intraday charts have no periods to compare, so from there the way always leads to several
    // instruments.
    if (isIntraday)
        MultiPeriod = false;
    const int chosen = MultiPeriod ? MultiSel : 0;
    if (!MultiPeriod)
        MultiCount = FillMultiList(MultiCells, std::clamp(g_settings.multiCount, 1, UnitSlotCount - 1));
    const std::vector<CRect> cells = CalcMultiCells(client.Size(), g_settings.multiCount, MultiPeriod);
    const size_t target = static_cast<size_t>(MultiPeriod ? chosen : MultiSelIndex);
    // A selection beyond the cells loses only its animation; the page still changes.
    if (target < cells.size())
        ZoomRectAnimation(this, client, cells[target]);
    SetPageMode(isIntraday ? MultiIntradayPage : MultiKlinePage);
    return true;
}

// ---- Mouse

CComView::Edge CComView::EdgeAt(CPoint at) const
{
    // This also rules out dragging the extension's edge while the side panel is hidden.
    if (!SideShown || !IsChartPage(PageMode))
        return Edge::None;
    // A negative edge is one the layout does not have. The comparison is strict, so with a reach
    // of 5 the pointer may be up to 4 pixels off on either side.
    const auto isNear = [&](int edge) { return edge >= 0 && std::abs(at.x - edge) < edgeReach; };
    if (isNear(m_layout.sideEdge))
        return Edge::Side;
    if (isNear(m_layout.deepEdge))
        return Edge::Deep;
    constexpr int reachAbove = 23; // also between the chart's own tabs, which stand just above it
    const bool isInMain = at.x > m_layout.main.left && at.x < m_layout.main.right;
    const int below = at.y - m_layout.extensionEdge;
    // The zone is lopsided, from 22 pixels above the edge to 4 below it.
    return isInMain && m_layout.extensionEdge >= 0 && below > -reachAbove && below < edgeReach ? Edge::Extension : Edge::None;
}

CComView::Corner CComView::CornerAt(CPoint at) const
{
    if (IsFullPage(PageMode))
        return at.x < cornerSize && at.y < cornerSize ? Corner::Back : Corner::None;
    if (!IsChartPage(PageMode) || g_comMemory.VTab > 0 || at.y >= cornerSize)
        return Corner::None;
    // For a main area that ends at 800 the corner covers x from 770 to 799.
    if (at.x < m_layout.main.right && at.x >= m_layout.main.right - cornerSize)
        return Corner::MultiInstruments;
    return KindOf(PageMode) == KlinePage && !g_settings.sidePanelLeft && at.x < cornerSize ? Corner::MultiPeriods : Corner::None;
}

void CComView::DrawDragLine(int position)
{
    if (position == noDragLine)
        return;
    CClientDC dc(this);
    // XOR undoes itself: drawing the same line twice restores the pixels. Each line drawn must
    // therefore be drawn once more at the same position before m_dragLine changes.
    dc.SetROP2(R2_XORPEN);
    // Over the background the XOR with this colour gives exactly SchemeLevel, since B ^ (B ^ L) =
    // L.
    const CPen pen(PS_SOLID, 1, g_scheme[SchemeBackground] ^ g_scheme[SchemeLevel]);
    const CPen* before = dc.SelectObject(&pen);
    const CRect client = GetClientRect();
    // The direction comes from m_drag, so it may be reset only after the last line has been
    // erased.
    if (m_drag == Edge::Extension)
        dc.Line(m_layout.main.left, position, m_layout.main.right, position);
    else
        dc.Line(position, 0, position, client.bottom);
    // The pen is destroyed at the end of the method and must not be selected in the DC any more by
    // then.
    dc.SelectObject(before);
}

void CComView::SetHoverSlot(int slot)
{
    const int before = std::exchange(m_hoverSlot, slot);
    // The unit that was left is told once, when the slot changes, and not at moves within the same
    // unit.
    if (CUnit* unit = before == slot ? nullptr : GetUnit(before))
        unit->ProcessMsg(WM_MOUSELEAVE, 0, 0);
}

void CComView::OnMouseLeave() { SetHoverSlot(-1); }

void CComView::OnMouseMove(unsigned keys, CPoint at)
{
    if (m_drag != Edge::None) {
        // Erases the line at its old place first; on the first move there is none yet.
        DrawDragLine(m_dragLine);
        m_dragLine = m_drag == Edge::Extension ? at.y : at.x;
        DrawDragLine(m_dragLine);
        ::SetCursor(m_drag == Edge::Extension ? IDC_SIZENS : IDC_SIZEWE);
        return;
    }
    TrackMouse();
    SetHoverSlot(SlotAt(at));
    if (const Edge edge = EdgeAt(at); edge != Edge::None) {
        ::SetCursor(edge == Edge::Extension ? IDC_SIZENS : IDC_SIZEWE);
        return;
    }
    ::SetCursor(CornerAt(at) != Corner::None ? IDC_HAND : IDC_ARROW);
    if (CUnit* unit = GetUnit(SlotAt(at)))
        unit->ProcessMsg(WM_MOUSEMOVE, keys, MAKELPARAM(at.x, at.y));
}

void CComView::OnLButtonDown(unsigned keys, CPoint at)
{
    // Edges come before corners and corners before units, so a press on an edge never reaches the
    // unit beneath it.
    m_drag = EdgeAt(at);
    if (m_drag != Edge::None) {
        m_dragLine = noDragLine;
        // Capture keeps the moves coming when the pointer leaves the window during the drag.
        SetCapture();
        return;
    }
    switch (CornerAt(at)) {
    case Corner::MultiInstruments:
        // Zoom chooses the list and the cells by this flag, so it has to be cleared first.
        MultiPeriod = false;
        Zoom(0, false);
        return;
    case Corner::MultiPeriods: OnMultiPeriods(); return;
    case Corner::Back: Zoom(0, false); return;
    case Corner::None: break;
    }
    const int slot = SlotAt(at);
    SelectCell(slot);
    if (CUnit* unit = GetUnit(slot))
        unit->ProcessMsg(WM_LBUTTONDOWN, keys, MAKELPARAM(at.x, at.y));
}

void CComView::EndDrag(CPoint at)
{
    DrawDragLine(m_dragLine);
    // Cleared after the line is erased and before OnLButtonUp releases the capture.
    // OnCaptureChanged then finds no drag; otherwise it would draw the line again.
    const Edge edge = std::exchange(m_drag, Edge::None);
    if (m_dragLine == noDragLine)
        return; // a click, not a drag
    const CRect client = GetClientRect();
    // The width counts from the side on which the panel stands. Released at 650 in a client of
    // 1000 with a right-hand panel of 200, this is 350, and the second column gets 350 - 200 = 150
    // to work from.
    const int fromSide = g_settings.sidePanelLeft ? at.x : client.right - at.x;
    if (edge == Edge::Side)
        g_settings.sidePanelWidth = SideWidthFromDrag(fromSide);
    else if (edge == Edge::Deep)
        g_settings.secondColumnWidth = SideWidthFromDrag(fromSide - g_settings.sidePanelWidth);
    else
        g_settings.extensionHeight = ExtensionHeightFromDrag(client.bottom - at.y);
    LayoutUnits(Paint);
}

void CComView::OnLButtonUp(unsigned keys, CPoint at)
{
    if (m_drag != Edge::None) {
        EndDrag(at);
        ReleaseCapture();
        return;
    }
    if (CUnit* unit = GetUnit(SlotAt(at)))
        unit->ProcessMsg(WM_LBUTTONUP, keys, MAKELPARAM(at.x, at.y));
}

void CComView::OnCaptureChanged(CWnd*)
{
    if (m_drag == Edge::None)
        return;
    // The capture was lost in the middle of a drag: the line goes and the sizes stay as they were.
    DrawDragLine(m_dragLine);
    m_drag = Edge::None;
}

void CComView::OnLButtonDblClk(unsigned keys, CPoint at)
{
    const int slot = SlotAt(at);
    if (EdgeAt(at) != Edge::None || CornerAt(at) != Corner::None || slot < 0)
        return;
    // On a full page the first call finds nothing to enlarge, so the second one leads back. If
    // neither applies, the unit gets the double click.
    if (Zoom(slot, true) || (IsFullPage(PageMode) && Zoom(0, false)))
        return;
    if (CUnit* unit = GetUnit(slot))
        unit->ProcessMsg(WM_LBUTTONDBLCLK, keys, MAKELPARAM(at.x, at.y));
}

void CComView::OnRButtonDown(unsigned keys, CPoint at)
{
    const int slot = SlotAt(at);
    SelectCell(slot);
    if (CUnit* unit = GetUnit(slot))
        unit->ProcessMsg(WM_RBUTTONDOWN, keys, MAKELPARAM(at.x, at.y));
}

void CComView::OnRButtonUp(unsigned keys, CPoint at)
{
    const int slot = SlotAt(at);
    const bool isList = (IsChartPage(PageMode) && slot == LowerSlot) || (IsFullPage(PageMode) && slot == MainSlot);
    // isList is tested first and guarantees a valid slot, so UnitTypes is not read with -1.
    if (CUnit* chart = isList && UnitTypes[slot] == ZST_UNIT ? GetUnit(slot) : nullptr)
        chart->ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0); // removes the chart's cursor
    if (isList)
        return ShowContextMenu(at);
    if (CUnit* unit = GetUnit(slot))
        unit->ProcessMsg(WM_RBUTTONUP, keys, MAKELPARAM(at.x, at.y));
}

void CComView::ShowContextMenu(CPoint at)
{
    CMenu menu;
    menu.CreatePopupMenu();
    if (IsFullPage(PageMode)) {
        menu.AppendMenu(MF_STRING, CommandShrink, "缩小\tEsc");
        menu.AppendMenu(MF_STRING, CommandExport, "数据导出\t34");
    } else {
        // Relies on the numeric order of the Lower constants: those up to LowerBidAsk are offered
        // for enlarging.
        if (LowerOf(PageMode) <= LowerBidAsk)
            menu.AppendMenu(MF_STRING, CommandEnlarge, "放大");
        if (LowerOf(PageMode) == LowerTrades || LowerOf(PageMode) == LowerTicks)
            menu.AppendMenu(MF_STRING, CommandPreferTicks, "优先显示逐笔成交明细");
        menu.AppendMenu(MF_STRING, CommandToggleSidePanel, "显隐行情信息\tCtrl+L");
    }
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, CommandShowIntraday, "进入分时走势图\tF5");
    menu.AppendMenu(MF_STRING, CommandShowKline, "进入分析图");
    menu.AppendMenu(MF_STRING, CommandBasicData, "基本资料\tF10");
    menu.UpdateItems(this);
    // Popup menus are placed in screen coordinates, while the click came in those of the page.
    ClientToScreen(&at);
    TrackPageMenu(menu, at, this);
}
