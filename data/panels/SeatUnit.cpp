/*
 * Shows the broker seats queued on the sell and buy sides of a Hong Kong instrument. The timer
 * watches the stored quote and asks for the seats again when it has changed; the reply replaces
 * both lists. Painting lays them out in columns and records the rectangle of each seat drawn. The
 * mouse handlers look seats up in these rectangles, so tips and double clicks follow what was last
 * painted.
 */
#include "data/panels/SeatUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LinkState.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cstring>

namespace
{

constexpr int seatsReply = 1;
constexpr int mostSeats = 40;
constexpr int headHeight = 21, rowHeight = 18, margin = 3;

// One choice for all units of this kind, so it outlasts a change of instrument.
bool g_showsBrokerNames = false;

const UnitClass<CSeatUnit> isRegistered(SEAT_UNIT);

// Between the seats stand marks such as "+1", where the next price begins.
bool IsSeat(std::string_view entry) { return entry.find_first_of("+- ") != 0 && !entry.empty(); }

// Text wider than the room starts at its left edge instead of before it. In a room of 52 pixels, a
// text of 30 begins 11 pixels in.
void PutCentred(CTextSheet& sheet, const CRect& room, COLORREF color, std::string_view text, int font)
{
    const CSize size = sheet.Measure(text, font);
    sheet.Put(
        room.left + std::max<int>(0, room.Width() - size.cx) / 2, room.top + (room.Height() - size.cy) / 2, color, text, font, room.right);
}

} // namespace

CSeatUnit::CSeatUnit(const UnitCreateBlock* block) : CSideUnit(block)
{
    if (Host && Host->m_hWnd)
        m_tip.CreateFor(Host);
}

bool CSeatUnit::HasSeats() const { return Code && IsExtended && Code->kind == HongKongClass; }

int CSeatUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // For other instruments the unit behaves like a plain side unit, and the mouse goes to the
    // base class.
    if (!HasSeats())
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_MOUSEMOVE: TrackTip(ToLocal(lParam)); return 1;
    case WM_LBUTTONDOWN:
        if (m_nameButton.PtInRect(ToLocal(lParam))) {
            g_showsBrokerNames = !g_showsBrokerNames;
            Paint();
        }
        return 1;
    case WM_LBUTTONDBLCLK:
        if (const Cell* cell = CellAt(ToLocal(lParam)))
            PostToFrame(WM_SHOW_BROKER_QUEUE, static_cast<WPARAM>(text::ToInt(cell->seat)));
        return 1;
    default: return CSideUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Data

void CSeatUnit::Forget()
{
    m_quote = {};
    m_buyers.clear();
    m_sellers.clear();
    m_cells.clear();
    m_isPending = false;
    m_tipped = {};
    m_tip.RemoveTool(Host);
}

void CSeatUnit::Load(bool mayRequest)
{
    // An instrument without seats, or a lost connection, clears everything, so that no old seats
    // stay on view.
    if (!HasSeats() || !IsHqConnected())
        return Forget();
    // This copy is what OnTimer compares with. It is refreshed even when no request follows.
    g_stockTable->GetDsQuote(Code, &m_quote, nullptr, &m_extra);
    m_isPending = false;
    if (!mayRequest || !CanRequest())
        return;
    m_isPending = Ask(seatsReply)->RequestExt9218(Code, 0, mostSeats);
}

// A change in the quote is taken as the sign that the queue may have changed too. Byte comparison
// covers every field of both records, and while they are equal or a request is pending, the host
// isn't asked.
void CSeatUnit::OnTimer(int id)
{
    if (id != UnitTimer1500ms || m_isPending || !HasSeats() || IsRectEmpty())
        return;
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(Code, &quote, nullptr, &extra);
    if (std::memcmp(&quote, &m_quote, sizeof quote) != 0 || std::memcmp(&extra, &m_extra, sizeof extra) != 0)
        Load(true);
}

void CSeatUnit::OnReply(int sub)
{
    if (sub != seatsReply || !HasSeats())
        return;
    // Takes the newest quote and ends the pending state without sending a request, so the timer
    // may ask again from here on.
    Load(false);
    // The arrays hold as many entries as Load asks for, and the counts given back must stay within
    // that.
    BrokerEntry buyers[mostSeats] = {}, sellers[mostSeats] = {};
    int buyerCount = 0, sellerCount = 0;
    g_quoteProtocol->DecodeExt9218(buyers, sellers, &buyerCount, &sellerCount);
    const auto take = [](std::vector<std::string>& list, const BrokerEntry* entries, int count) {
        list.clear();
        for (int i = 0; i < count; ++i)
            list.emplace_back(text::Field(entries[i].text));
    };
    take(m_buyers, buyers, buyerCount);
    take(m_sellers, sellers, sellerCount);
}

// ---- The mouse

const CSeatUnit::Cell* CSeatUnit::CellAt(CPoint at) const
{
    // The pointer leads into m_cells and holds until the next paint, which clears them.
    const auto found = std::ranges::find_if(m_cells, [at](const Cell& cell) { return cell.rect.PtInRect(at); });
    return found == m_cells.end() ? nullptr : &*found;
}

void CSeatUnit::TrackTip(CPoint at)
{
    constexpr std::uintptr_t seatTip = 204;
    const Cell* const found = CellAt(at);
    // A copy, because m_tipped must outlive the cells of this paint.
    const Cell cell = found ? *found : Cell {};
    // Both are compared, since after a new reply the same rectangle can hold another seat. Moving
    // on within one cell, or across empty ground, leaves the tip as it is and avoids rebuilding it
    // at each mouse move.
    if (cell.rect == m_tipped.rect && cell.seat == m_tipped.seat)
        return;
    m_tipped = cell;
    m_tip.RemoveTool(Host);
    if (!found)
        return;
    std::string shortName, fullName;
    FindBrokerSeatCompany(text::ToInt(cell.seat), &shortName, &fullName);
    CRect area = cell.rect;
    // Cells are measured from the unit's corner, but the tip belongs to the host window, so the
    // area is moved by the unit's position there.
    area.OffsetRect(Rect.left, Rect.top);
    m_tip.AddToolText(Host, cell.seat + "\r\n" + shortName + "\r\n" + fullName + "\r\n双击打开经纪席位追踪", area, seatTip);
}

// ---- Painting

void CSeatUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int listsTop = 27, air = 5;
    // Cleared before the early return below, so a unit too low for any row has no cells left that
    // answer to the mouse.
    m_cells.clear();
    PaintHead(sheet);
    // At a height of 300, half is (300 - 27 - 3) / 2 = 135, which gives 133 / 18 = 7 rows. The
    // sellers start at 27, the line is at 162 and the buyers start at 167.
    const int half = (LocalRect.Height() - listsTop - margin) / 2;
    const int rows = (half - 2) / rowHeight;
    if (rows < 1)
        return;
    PaintList(sheet, m_sellers, listsTop, rows);
    sheet.Line(0, LocalRect.right, listsTop + half);
    PaintList(sheet, m_buyers, listsTop + half + air, rows);
}

void CSeatUnit::PaintHead(CTextSheet& sheet)
{
    constexpr int buttonWidth = 30, roomy = 230, decimals = 3;
    const int width = LocalRect.Width(), font = width >= roomy ? NarrowPanelFont : SmallFont;
    const COLORREF frame = g_scheme[SchemeAxes];
    m_nameButton = { CPoint((width - buttonWidth) / 2, 0), CSize(buttonWidth, headHeight) };
    sheet.Line(0, width, headHeight);
    sheet.Fill({ m_nameButton.left, 0, m_nameButton.left + 1, headHeight }, frame);
    sheet.Fill({ m_nameButton.right - 1, 0, m_nameButton.right, headHeight }, frame);
    // The caption names what a click changes to: the number while names are shown, the short name
    // while numbers are.
    PutCentred(sheet, m_nameButton, g_scheme[SchemeText], g_showsBrokerNames ? "编号" : "简称", SmallFont);

    const auto put = [&](int left, int right, const char* label, float price) {
        // A price that isn't given is shown as "--" rather than as a zero.
        const bool isKnown = IsGiven(price);
        PutCentred(sheet, { left, 0, right, headHeight }, isKnown ? GetPriceColor(price, m_quote.prevClose) : g_scheme[SchemeLevel],
            label + (isKnown ? FormatPrice(price, decimals) : "--"), font);
    };
    put(1, m_nameButton.left, "卖价 ", m_quote.ask[0]);
    put(m_nameButton.right, width, "买价 ", m_quote.bid[0]);
}

void CSeatUnit::PaintList(CTextSheet& sheet, std::span<const std::string> entries, int top, int rows)
{
    constexpr int narrowestColumn = 52;
    // A width of 230 gives 4 columns of 57 pixels; a unit narrower than 52 still gets one.
    const int columns = std::max(1, LocalRect.Width() / narrowestColumn), width = LocalRect.Width() / columns;
    for (int i = 0; i < std::min<int>(std::ssize(entries), rows * columns); ++i) {
        const std::string& entry = entries[static_cast<size_t>(i)];
        // Filled downwards, then to the right: with 7 rows, entry 9 stands in column 1, row 2.
        // Entries beyond rows * columns are left out.
        const CRect rect(CPoint(i / rows * width, top + i % rows * rowHeight), CSize(width, rowHeight - 1));
        // Marks take a place in the list but get no cell, so they have neither a tip nor a double
        // click.
        if (!IsSeat(entry)) {
            PutCentred(sheet, rect, g_scheme[SchemeRise], entry, NarrowPanelFont);
            continue;
        }
        const int seat = text::ToInt(entry);
        std::string name, fullName;
        // A seat without a known company keeps its number even while names are shown.
        const bool isNamed = g_showsBrokerNames && FindBrokerSeatCompany(seat, &name, &fullName);
        PutCentred(sheet, rect, g_scheme[seat == g_trackedSeat ? SchemeVolume : SchemeText], isNamed ? name : entry,
            isNamed ? SmallFont : NarrowPanelFont);
        // The cell keeps the number, not the name drawn, because the tip and the double click
        // convert it back to a seat.
        m_cells.push_back({ rect, entry });
    }
}
