/*
 * Draws the order queues at the best ask and bid and marks what changed in them. A timer asks the
 * host again and again; each reply is decoded into the stock table, read back from there and
 * compared with the queue held before. The comparison gives the marked entries that painting lays
 * out in rows of five. A double click switches between both sides and one.
 */
#include "data/panels/QueueUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/quote/QuoteProtocol.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>
#include <cstring>

namespace
{

constexpr int queueReply = 0;
// Prices are floats, so two that differ by less than this count as the same.
constexpr float samePrice = 0.00001f;
constexpr unsigned mostOrders = 50; // that the host tells

const UnitClass<CQueueUnit> isRegistered(QUEUE_UNIT);

} // namespace

int CQueueUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_LBUTTONDBLCLK || !Code)
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    // The halves match PaintSheet, with the ask on top. In a unit 200 pixels high, y 99 picks the
    // ask and y 100 the bid. When one side is already shown, a double click anywhere brings back
    // both.
    m_onlySide = m_onlySide ? std::nullopt : std::optional(ToLocal(lParam).y < LocalRect.Height() / 2 ? Ask : Bid);
    Paint();
    return 1;
}

// ---- Data

void CQueueUnit::Forget()
{
    m_queues = {};
    m_isPending = m_isAnswered = false;
}

void CQueueUnit::Load(bool mayRequest)
{
    // ReadQueues runs here, before the tests below, so stored queues are taken over even when no
    // request may be sent. The time it returns goes into the request.
    wire::StampedItem item { Code->market, {}, ReadQueues() };
    if (!mayRequest || !LinkOnline || IsExtended || !CanRequest())
        return;
    std::memcpy(item.code, Code->code, sizeof item.code);
    const Asker asker = GetAsker(queueReply);
    m_requestId = asker.id;
    // Pending is set from the result of the call, so a request that wasn't sent doesn't block the
    // timer.
    m_isPending = CAsking(asker)->RequestOrderQueue({ &item, 1 }, Market == Shenzhen) != 0;
}

void CQueueUnit::OnTimer(int id)
{
    // A pending request blocks the next one just while its id is still the page's. After the page
    // has begun anew, its reply won't be taken, and waiting for it would stop the updates for
    // good.
    if (id != UnitTimer1500ms || IsRectEmpty() || (m_isPending && m_requestId == GetAsker(queueReply).id))
        return; // a slow host must not be asked faster than it answers
    Load(true);
}

void CQueueUnit::OnReply(int sub)
{
    if (sub != queueReply)
        return;
    DeliveredQueue delivered {};
    g_quoteProtocol->DecodeOrderQueue({ &delivered, 1 });
    m_isPending = false;
    // Must be set before ReadQueues, which otherwise clears what has just been decoded.
    m_isAnswered = true;
    ReadQueues();
}

// A list of quotes brings the best prices without their queues. With no host to ask, those of older prices would stay.
void CQueueUnit::DropOldQueues(OrderQueueRecord& queues) const
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(Code, &quote);
    if (std::fabs(queues.ask - quote.ask[0]) >= samePrice)
        queues.ask = queues.askCount = 0;
    if (std::fabs(queues.bid - quote.bid[0]) >= samePrice)
        queues.bid = queues.bidCount = 0;
}

std::uint32_t CQueueUnit::ReadQueues()
{
    OrderQueueRecord stored {};
    g_stockTable->GetOrderQueue(Code, &stored);
    // Offline, a queue stays if its price is still the best one. Online but before the first
    // answer, everything except the time is cleared, so an earlier visit's queue isn't shown as
    // the present one.
    if (!IsHqConnected())
        DropOldQueues(stored);
    else if (!m_isAnswered)
        stored = { .time = stored.time };
    for (const Side side : { Ask, Bid }) {
        const unsigned count = side == Ask ? stored.askCount : stored.bidCount;
        std::vector<unsigned> orders;
        // The list stops at 50 orders, while count keeps the full number for the heading and the
        // dots after the list.
        for (unsigned i = 0; i < std::min(count, mostOrders); ++i)
            orders.push_back(static_cast<std::uint16_t>(side == Ask ? stored.askOrders[i] : stored.bidOrders[i]));
        m_queues[side].Update(side == Ask ? float { stored.ask } : float { stored.bid }, count, std::move(orders));
    }
    return static_cast<std::uint32_t>(stored.time);
}

void CQueueUnit::Queue::Update(float newPrice, unsigned newCount, std::vector<unsigned> newOrders)
{
    // At a new price the old orders say nothing about the new ones, so all enter as waiting. At
    // the same price, 5 3 8 followed by 3 8 shows 5 as filled and the others as waiting. An
    // unchanged queue keeps its marks. The comparison needs the old orders, so they are replaced
    // last.
    if (std::fabs(newPrice - price) >= samePrice)
        shown = TrackQueueChanges({}, newOrders);
    else if (newOrders != orders)
        shown = TrackQueueChanges(orders, newOrders);
    price = newPrice;
    count = newCount;
    orders = std::move(newOrders);
}

// ---- Painting

void CQueueUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int air = 2;
    if (IsIndex || IsExtended)
        return DrawUnitNotice(sheet, "该品种无委托队列数据");
    if (m_onlySide)
        return DrawQueueSide(sheet, *m_onlySide, air, LocalRect.bottom);
    const int middle = LocalRect.Height() / 2;
    DrawQueueSide(sheet, Ask, air, middle);
    sheet.Line(0, LocalRect.right, middle);
    DrawQueueSide(sheet, Bid, middle + air, LocalRect.bottom);
}

void CQueueUnit::DrawQueueSide(CTextSheet& sheet, Side side, int top, int bottom) const
{
    constexpr int columns = 5, rowHeight = 15, headHeight = 16, dotStep = 3;
    constexpr unsigned mostWithUnit = 999;
    // Below 31 pixels there is no room for the heading and one row, so the side is left out.
    if (bottom - top < headHeight + rowHeight)
        return;
    const Queue& queue = m_queues[side];
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    const int left = sheet.Put(margin, top, g_scheme[SchemeAxisText], side == Ask ? "卖①" : "买①", font).right;
    if (IsGiven(queue.price))
        sheet.PutRight(left, width / 2 - margin, top, GetPriceColor(queue.price, g_stockTable->GetPrevClose(Code)),
            FormatPrice(queue.price, PriceDecimals), font);
    if (!queue.shown.empty())
        sheet.PutRight(width / 2, width - margin, top, g_scheme[SchemeAxisText],
            std::to_string(queue.count) + (queue.count > mostWithUnit ? "" : "笔"), font);
    for (int x = 0; x < width; x += dotStep)
        sheet.Fill({ x, top + headHeight, x + 1, top + headHeight + 1 }, g_scheme[SchemeAxes]);

    const int column = (width - margin) / columns;
    int place = 0;
    const auto put = [&](COLORREF color, std::string_view text) {
        // Place 7 falls in column 2 of row 1, at y = top + 16 + 2 + 15. Entries below the bottom
        // aren't drawn, but still count as places.
        const int x = place % columns * column, y = top + headHeight + 2 + place / columns * rowHeight;
        if (y + rowHeight <= bottom + 1)
            sheet.PutRight(x + 2, x + column, y, color, text, NarrowPanelFont);
        ++place;
    };
    for (const QueueEntry& entry : queue.shown)
        put(ColorOf(entry, side), std::to_string(entry.volume));
    if (queue.count > mostOrders)
        put(g_scheme[SchemeVolume], "....");
}

// Orders that are gone fade into the ground, whether that is dark or light.
COLORREF CQueueUnit::ColorOf(const QueueEntry& entry, Side side) const
{
    // XOR with white inverts a grey and XOR with 0 keeps it: 96 stays 96 on a dark ground and
    // becomes 159 on a light one.
    const COLORREF turned = IsDarkColor(g_scheme[SchemeBackground]) ? 0 : RGB(255, 255, 255);
    switch (entry.mark) {
    case QueueMark::Filled: return RGB(96, 96, 96) ^ turned;
    case QueueMark::Cancelled: return RGB(64, 64, 64) ^ turned;
    case QueueMark::PartlyFilled: return g_scheme[side == Bid ? SchemeRise : SchemeFall];
    case QueueMark::New: return g_scheme[SchemeLevel];
    case QueueMark::Waiting: break;
    }
    return IsHighlightVolume(entry.volume, Code) ? GetHighlightVolumeColor() : g_scheme[SchemeVolume];
}
