/*
 * Turns window messages into calls of the hooks a derived unit overrides, and paints what its
 * PaintSheet lays out. A new code goes to CUnit first and then empties the unit through Forget;
 * Load follows with a reload message or with a paint that carries one. Replies go to OnReply and
 * are followed by a paint, while the five-second timer looks for lost ones. A unit that lacks the
 * instrument it needs handles just the new code and the paint itself and leaves other messages to
 * CUnit.
 */
#include "data/panels/SideUnit.h"

#include "data/controls/PriceText.h"
#include "data/ids/Messages.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/UserSettings.h"

int CSideUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    const int number = static_cast<int>(wParam);
    if (message == WM_UNIT_SETCODE) {
        CUnit::ProcessMsg(message, wParam, lParam);
        Forget();
        return 1;
    }
    if (message == WM_PAINT) {
        // With 1 in wParam the paint is preceded by a reload whose mode comes in lParam: 0 lets
        // Load ask the host, another value doesn't.
        if (number == 1 && Code)
            ProcessMsg(WM_UNIT_RELOAD, static_cast<WPARAM>(lParam), 0);
        Paint();
        return 1;
    }
    if (!CanShow())
        return CUnit::ProcessMsg(message, wParam, lParam);

    switch (message) {
    case WM_KEYDOWN: return OnKey(number) ? 1 : CUnit::ProcessMsg(message, wParam, lParam);
    case WM_TIMER:
        if (number == UnitTimer5s)
            AskAgainWhenLost();
        OnTimer(number);
        return 1;
    case WM_UNIT_RELOAD: Load(number == 0); return 1;
    case WM_HQ_PUSH:
        if (number == StockIndex)
            OnPush();
        return 1;
    case WM_QUOTE_REPLY:
        // Noted before OnReply looks at the number, so a reply the unit ignores still counts as
        // heard.
        m_lostReplies.Heard();
        if (g_quoteProtocol)
            OnReply(number);
        Paint();
        return 1;
    default: return CUnit::ProcessMsg(message, wParam, lParam);
    }
}

void CSideUnit::AskAgainWhenLost()
{
    if (m_lostReplies.IsLost(IsWaiting(), IsExtended ? 1 : 0))
        OnReplyLost();
}

bool CSideUnit::CanShow() const { return Code || !NeedsInstrument(); }

bool CSideUnit::CanRequest() const { return Host && g_quoteProtocol && IsHqConnected(); }

void CSideUnit::FillSheet(CTextSheet& sheet)
{
    constexpr int lowest = 20;
    if (CanShow() && LocalRect.Height() >= lowest)
        PaintSheet(sheet);
}

void CSideUnit::Paint()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    CUnitDC dc(*this);
    if (!CanShow())
        return;
    CTextSheet sheet(&dc);
    FillSheet(sheet);
    PaintGround(dc);
    sheet.Draw();
    if (HostOption != 1) // a layout has its own frames
        dc.FillSolidRect(0, 0, 1, LocalRect.bottom, g_scheme[SchemeAxes]);
    if (g_settings.sidePanelLeft && HostOption == 0)
        dc.FillSolidRect(LocalRect.right - 1, 0, 1, LocalRect.bottom, g_scheme[SchemeAxes]);
}

void CSideUnit::DrawUnitNotice(CTextSheet& sheet, std::string_view text) const
{
    constexpr int air = 8;
    CRect room = LocalRect;
    room.DeflateRect(air, air);
    sheet.PutWrapped(room, g_scheme[SchemeAxisText], text, TextFont);
}
