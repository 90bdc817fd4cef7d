// The picture in the chart's own bitmap, and how it gets onto the page.

#include "data/controls/GdiKit.h"
#include "data/controls/HelpTexts.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"

#include <algorithm>

// Draws the chart into a memory bitmap and copies it to the page. Repaint computes the layout at
// once and marks a picture as wanted, while RepaintNow draws and copies without waiting.
// PaintPicture lays out again, empties the hot areas and lets the drawing methods fill them anew,
// so what the mouse can hit matches the last picture. Its order matters: DrawButtons sets the
// right edge that DrawTitle must respect, and DrawTitle leaves m_titleEnd for the axes in
// DrawContent.
void CZstUnit::Repaint()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    Layout(); // keys and mouse rely on it at once
    m_repaint.Want();
}

void CZstUnit::RepaintNow()
{
    if (!Host->IsWindowVisible() || IsRectEmpty())
        return;
    CUnitPageDC page(*this);
    PaintPicture();
    ShowPicture(&page);
}

void CZstUnit::Layout()
{
    const int extraDays = m_minutes.m_extraDays;
    // Only today's chart of an instrument that isn't extended, without extra days and outside
    // full-day mode, is cut down to one session; all other cases pass -1.
    const bool isWhole = m_fullDay || IsExtended || Value > 0 || extraDays > 0;
    // With no sessions the upper bound would be -1, so it is raised to 0 to keep the clamp's
    // bounds in order.
    ArrangeSlots(isWhole ? -1 : std::clamp(GetCurrentSessionIndex(Sessions), 0, std::max(CountSessions(Sessions) - 1, 0)), extraDays);
    m_layout.SetAreas(LocalRect, Style, m_minutes.ShowsAuction());
    // A cursor tied to a slot has to follow that slot when the areas change; slot 0 means it
    // stands where the mouse put it.
    if (m_cursor.isShown && m_cursor.slot > 0)
        m_cursor.at = GetPointOfSlot(m_cursor.slot);
    const bool isAlone = !IsSmallChart(Style) && !IsInLayout() && !IsPastDay();
    // An empty box doubles as the sign that there is no button: DrawButtons tests it and then
    // leaves out the title buttons too.
    m_rcTenLevel = isAlone ? CRect(m_layout.m_chartRight - 16, 1, m_layout.m_chartRight, 19) : CRect();
    if (Code)
        LayoutLinks();
    const bool hasCorner = m_layout.m_yAxisRight > 0 && !IsSmallChart(Style) && (isAlone || IsPastDay() || Value > 0);
    m_rcCorner = hasCorner ? CRect(m_layout.m_chartRight + 1, m_layout.m_chartBottom + 1, LocalRect.right, LocalRect.bottom) : CRect();
}

void CZstUnit::PaintPicture()
{
    m_memory.Fit(Host, LocalRect.Size());
    CDC* dc = &m_memory;
    const int saved = dc->SaveDC(); // the kit may make its fonts anew before the next picture
    dc->SetBkMode(TRANSPARENT);
    dc->FillSolidRect(LocalRect, g_scheme[SchemeBackground]);
    g_GdiKit.SelectFont(dc, ChartFont);
    Layout();
    m_hotAreas.Clear();
    if (Code && m_layout.HasRoom(Style)) {
        m_picture.DrawFrame(dc, !m_trading.IsPickingPrice()); // its line is to be the only one across
        DrawButtons(dc);
        DrawTitle(dc);
        if (IsGiven(m_layout.m_axisCentre))
            DrawContent(dc);
        const bool isLinked = IsExtended ? g_bDsConnected : g_bHqConnected;
        // Open funds and the user's own instruments have no minutes, and hosts none of long ago.
        const bool isKnownEmpty = IsLocalCustomCode(Code) || (Value > 0 && m_minutes.m_dataReady);
        // While linked, missing minutes may still be on their way, so the notice waits until it is
        // known that none will come.
        if (m_minutes.m_minuteCount < 1 && !IsSmallChart(Style) && (!isLinked || isKnownEmpty))
            DrawCenteredNotice(dc, { m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartRight, m_layout.m_priceMid },
                isLinked ? "当日没有分时数据" : "行情未连接,没有分时数据");
    } else if (Code) {
        dc->FillSolidRect(0, 0, 1, LocalRect.bottom, g_scheme[SchemeAxes]);
    }
    if (g_zstOptions.hasRightSeparator && !IsInLayout() && (Style == ZST_SIDE || Style == ZST_SIDEINDEX))
        dc->FillSolidRect(LocalRect.right - 1, 0, 1, LocalRect.bottom, g_scheme[SchemeAxes]);
    if (g_state.isOnlyHongKong && !IsInLayout() && !IsExtended && !IsSmallChart(Style))
        DrawHkOnlyNotice(dc, { m_layout.m_chartLeft, m_layout.m_priceTop, m_layout.m_chartRight, m_layout.m_priceBottom });
    if (IsOnMultiPage())
        g_GdiKit.FrameRectWithPen(dc, { 0, 0, LocalRect.right - 1, LocalRect.bottom - 1 }, g_scheme[SchemeAxes]);
    dc->RestoreDC(saved);
}

void CZstUnit::DrawContent(CDC* dc)
{
    m_picture.DrawAxes(dc, m_titleEnd, !m_rcBarItems.empty());
    DrawLinks(dc);
    m_picture.DrawLines(dc, m_alarm);
    m_drawnLines.PaintDrawnLines(dc);
    if (HasLowerPane(Style))
        m_picture.DrawLowerValues(dc, nullptr);
    // The pane is copied when drawn, so the click explains the pane seen in the picture.
    if (const CRect help = m_picture.GetHelpButton(); !help.IsRectEmpty())
        m_hotAreas.Add({ .rect = help, .onClick = [pane = Style] { ShowIntradayHelp(pane); } });
    DrawMines(dc);
    if (m_trading.IsTradeChart() && m_layout.m_yAxisLeft > 0 && CanTradeFromChart(Code))
        DrawPresetButtons(dc);
    if (!IsLoading())
        m_trading.Draw(dc, m_hotAreas);
}
