/*
 * Helpers for drawing an order book and trading from it. One pair finds and prints the change of
 * volume at a price, another fetches the user's orders and prints what still waits there.
 * FindBookLevel turns a point into a BookHit, which TrackTradeMenu makes into a menu and
 * PostLightningOrder into a command. No state is kept between calls.
 */
#include "data/panels/BookLevels.h"

#include "data/ids/FrameCommands.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

// Prices are floats, so two that differ by less than this count as the same price.
constexpr float tiny = 0.0001f;
constexpr int smallFontDrop = 2;

} // namespace

std::optional<std::int64_t> GetVolumeChange(const BookLevel& level, std::span<const BookLevel> before)
{
    const auto same = std::ranges::find_if(before, [&](const BookLevel& each) { return std::fabs(each.price - level.price) < tiny; });
    // A price new to the book gives no value, which differs from 0 for an unchanged volume.
    if (same == before.end())
        return {};
    // Widened to 64 bits before subtracting, so a fall stays negative: 300 after 500 gives -200.
    return static_cast<std::int64_t>(level.volume) - same->volume;
}

void PutVolumeChange(CTextSheet& sheet, int left, int right, int y, std::int64_t change)
{
    if (change != 0)
        sheet.PutRight(left, right, y + smallFontDrop, g_scheme[change > 0 ? SchemeRise : SchemeFall],
            text::Format("%+lld", static_cast<long long>(change)), SmallFont);
}

std::vector<HqOrder> GetOwnOrders(const CodeRecord* code)
{
    // The service is optional; without it there are no orders to show.
    return g_hqServices.orders ? g_hqServices.orders(code) : std::vector<HqOrder>();
}

void PutOwnOrders(CTextSheet& sheet, std::span<const HqOrder> orders, const CodeRecord* code, float price, const CRect& room)
{
    // A lot size of 0 or 1 counts as 1, which also keeps the division below from dividing by zero.
    const double lot = code->lotSize > 1 ? code->lotSize : 1;
    double waiting[2] = {}; // to buy, to sell
    for (const HqOrder& order : orders) {
        // Only the unfilled part counts: 1000 ordered and 400 filled at 100 a lot adds 6. The flag
        // isSell picks the sum.
        if (std::fabs(order.price - price) < tiny && order.filled >= 0 && order.filled < order.ordered)
            waiting[order.isSell] += (order.ordered - order.filled) / lot;
    }
    int x = room.left;
    for (const bool isSell : { false, true }) {
        if (!IsGiven(waiting[isSell]))
            continue;
        const std::string lots = "(" + FormatDecimals(waiting[isSell], 0) + ")";
        // Put returns the box it used, so the sellers' figure starts where the buyers' ended.
        x = sheet.Put(x, room.top + smallFontDrop, g_scheme[isSell ? SchemeOutput1 + 2 : SchemeRise], lots, SmallFont, room.right).right;
    }
}

BookHit FindBookLevel(std::span<const CRect> asks, std::span<const CRect> bids, CPoint at)
{
    // Stops at the shorter side, and an ask wins where boxes overlap.
    for (size_t i = 0; i < std::min(asks.size(), bids.size()); ++i) {
        if (asks[i].PtInRect(at))
            return { .ask = static_cast<int>(i) };
        if (bids[i].PtInRect(at))
            return { .bid = static_cast<int>(i) };
    }
    return {};
}

void TrackBookMenu(CUnit& unit, CMenu& menu, CPoint at)
{
    if (!unit.Host)
        return;
    // Paints at once, because TrackPopupMenu runs its own message loop until the menu closes.
    unit.ProcessMsg(WM_PAINT, 0, 0);
    CPoint screen = at + unit.Rect.TopLeft();
    unit.Host->ClientToScreen(&screen);
    if (GetMainWnd())
        RemoveDeadItems(menu, unit.Host);
    menu.TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, screen.x, screen.y, GetMainWnd() ? GetMainWnd() : unit.Host);
}

void TrackTradeMenu(CUnit& unit, const BookHit& hit, CPoint at)
{
    CMenu menu;
    menu.CreatePopupMenu();
    AddTradeMenuItems(menu, hit.ask, hit.bid, hit.last, unit.IsExtended, true);
    TrackBookMenu(unit, menu, at);
}

void PostLightningOrder(const BookHit& hit)
{
    // An ask is tried first; a hit on the last price alone posts nothing.
    if (hit.ask >= 0)
        PostFrameCommand(CommandAtAsk(CommandLightningBuy, hit.ask));
    else if (hit.bid >= 0)
        PostFrameCommand(CommandAtBid(CommandLightningSell, hit.bid));
}
