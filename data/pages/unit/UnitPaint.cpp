/*
 * Gives units their drawing surfaces and a few shared drawing and keyboard helpers. Both device
 * contexts move the origin to the unit's corner, so painting code works from 0, 0: one collects a
 * whole paint in memory, the other draws straight on the page. The last two functions tell whether
 * keys belong to a text field or to the open main menu.
 */
#include "data/pages/unit/UnitPaint.h"

#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/pages/BrowserKeys.h"
#include "data/store/LinkRules.h"
#include "platform/ui/App.h"
#include "platform/ui/Frame.h"

UnitColors::UnitColors(const CUnit& unit) : CChartColors(!IsFed(unit.StockIndex)) {}

// UnitPage has to be the first base: CMemDC is built on its page, and since bases are destroyed in
// reverse order, that page still exists when the memory is closed.
CUnitDC::CUnitDC(const CUnit& unit) : UnitPage(unit), CMemDC(&page, unit.Rect)
{
    // The memory holds only the visible part of the unit, and its own origin says where that begins.
    const CPoint origin = GetViewportOrg();
    // The two offsets add up. With a memory origin of -110 and a unit at 100, the origin becomes
    // -10, so the unit's column 10 lands in column 0 of the memory.
    SetViewportOrg(origin.x + unit.Rect.left, origin.y + unit.Rect.top);
    SetBkMode(TRANSPARENT);
    CHoverTipList::PaintOver(unit.Host, unit.Rect);
    FillSolidRect(unit.LocalRect, g_scheme[SchemeBackground]);
    if (unit.IsOnMultiPage())
        g_GdiKit.FrameRectWithPen(this, { 0, 0, unit.LocalRect.right - 1, unit.LocalRect.bottom - 1 }, g_scheme[SchemeAxes]);
}

CUnitPageDC::CUnitPageDC(const CUnit& unit) : UnitColors(unit), CClientDC(unit.Host)
{
    // The origin comes first because the clip rectangle is given in logical coordinates; otherwise
    // LocalRect would clip at the corner of the page.
    SetViewportOrg(unit.Rect.left, unit.Rect.top);
    IntersectClipRect(unit.LocalRect);
    SetBkMode(TRANSPARENT);
}

void DrawCenteredNotice(CDC* dc, const CRect& rect, std::string_view text)
{
    const CFont* before = g_GdiKit.SelectFont(dc, AxisFont);
    // A string_view need not end in a zero, so its length goes along as the precision.
    g_GdiKit.DrawTextFormatted(
        dc, rect, g_scheme[SchemeText], DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%.*s", static_cast<int>(text.size()), text.data());
    g_GdiKit.RestoreFont(dc, before);
}

void DrawHkOnlyNotice(CDC* dc, const CRect& rect)
{
    const CFont* before = g_GdiKit.SelectFont(dc, TitleFont);
    g_GdiKit.DrawTextFormatted(dc, rect, g_scheme[SchemeFall], DT_CENTER | DT_VCENTER | DT_SINGLELINE, "暂时只提供香港股票报价服务");
    g_GdiKit.RestoreFont(dc, before);
}

void ZoomRectAnimation(CWnd* window, const CRect& from, const CRect& to)
{
    constexpr int steps = 6;
    constexpr unsigned pause = 15;
    if (!window || !window->IsWindowVisible())
        return;
    CClientDC dc(window);
    // XORed onto the background, this colour yields the level colour; XORed a second time, it
    // restores whatever was there.
    const COLORREF color = g_scheme[SchemeBackground] ^ g_scheme[SchemeLevel];
    const int mode = dc.SetROP2(R2_XORPEN);
    const auto frame = [&](int step) {
        // Integer steps: from 0 to 100 they give 16, 33, 50, 66, 83 and exactly 100.
        const auto between = [step](int a, int b) { return a + (b - a) * step / steps; };
        const CRect rect(
            between(from.left, to.left), between(from.top, to.top), between(from.right, to.right), between(from.bottom, to.bottom));
        g_GdiKit.FrameRectWithPen(&dc, rect, color);
    };
    // Each frame is drawn, held and erased by drawing it again. The calling thread sleeps through
    // all six pauses, about 90 ms.
    for (int step = 1; step <= steps; ++step) {
        frame(step);
        Sleep(pause);
        frame(step);
    }
    dc.SetROP2(mode);
}

bool IsEditFocused()
{
    const CWnd* focus = CWnd::GetFocus();
    if (!focus)
        return false;
    const std::string_view name = focus->GetClassName();
    // Focus inside a browser doesn't tell whether text is being typed there, so the browser window
    // is asked.
    if (name == "Browser")
        return SendMessage(focus->m_hWnd, WM_BROWSER_TAKES_TEXT) != 0;
    if (name.find("RichEdit20A") != name.npos)
        return !(focus->GetStyle() & ES_READONLY); // over a text that is only read, keys are the program's
    return name == "Edit" || name.find("SysDateTimePick") != name.npos;
}

bool IsMainMenuPopupOpen()
{
    // The cast also gives null when there is no main window or it is no frame.
    auto* main = dynamic_cast<CFrameWnd*>(GetMainWnd());
    return main && main->GetMenuBar() && main->GetMenuBar()->IsOpen();
}
