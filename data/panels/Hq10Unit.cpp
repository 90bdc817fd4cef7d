/*
 * Turns quotes of the shared stock table into a ten-level book, asks above bids, and paints it
 * with averages and totals below or, for extended markets online, with numbers of orders and the
 * balance of both sides. Replies, pushes and ticks all pass through TakeSnapshot, which keeps the
 * book as it was before its last change so that PaintLevel can show what came or went. Painting
 * also notes in m_hitRows where prices stand, and OnMouse looks the pointer up there. TakeSnapshot
 * reads m_isTold to choose between comparing and starting afresh, so callers set that flag after
 * it.
 */
#include "data/panels/Hq10Unit.h"

#include "data/controls/PriceText.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/UnitQuotes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>
#include <utility>

namespace
{

constexpr int quoteReply = 0;
constexpr int rowHeight = 18, gap = 2, iconWidth = 8;
constexpr float tiny = 0.0001f;

constexpr int roseIcon = 730, fellIcon = 9112;
struct SideLook
{
    const char* level;
    const char* average;
    const char* total;
    int atAverageIcon, nearAverageIcon, farAverageIcon;
};
// Indexed by Side, so the asks must stay first.
constexpr SideLook looks[] = { { "卖", "卖均", "总卖", 9115, 9116, 9117 }, { "买", "买均", "总买", 731, 9113, 9114 } };
constexpr const char* levelNumbers[] = { "①", "②", "③", "④", "⑤", "⑥", "⑦", "⑧", "⑨", "⑩" };

std::string LabelOf(size_t side, size_t level) { return std::string(looks[side].level) + levelNumbers[level]; }

const UnitClass<CHq10Unit> isRegistered(HQ10_UNIT);

} // namespace

int CHq10Unit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The handlers below need an instrument, so without one the base class gets the message.
    if (!Code)
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONUP: OnMouse(message, ToLocal(lParam)); return 1;
    case WM_UNIT_TICK:
    case WM_UNIT_INFONOTIFY:
        TakeSnapshot();
        Paint();
        // Both messages refresh the book, but the information notice returns 0 and the tick 1.
        return message == WM_UNIT_TICK;
    default: return CSideUnit::ProcessMsg(message, wParam, lParam);
    }
}

void CHq10Unit::OnMouse(std::uint32_t message, CPoint at)
{
    if (!CanOrder(Code))
        return;
    // The rows are those of the last painting, so the pointer is matched with what is on the
    // screen even if the book has changed since.
    const BookHit hit = FindBookLevel(m_hitRows[Ask], m_hitRows[Bid], at);
    SetCursor(hit.IsHit() ? IDC_HAND : IDC_ARROW);
    // A double click starts with a single press. When double clicks place orders, the left press
    // therefore opens no menu, and the right button remains the way to it.
    if (message == WM_LBUTTONDBLCLK && g_bDblClickOrder)
        PostLightningOrder(hit);
    else if (hit.IsHit() && (message == WM_RBUTTONUP || (message == WM_LBUTTONDOWN && !g_bDblClickOrder)))
        TrackTradeMenu(*this, hit, at);
}

// ---- Data

void CHq10Unit::Forget()
{
    // With both flags down, the next snapshot becomes the starting point, so the new instrument is
    // not compared with the former one.
    m_quote = {};
    m_book = m_older = {};
    m_totals = {};
    m_hitRows = {};
    m_isAnswered = m_isTold = false;
    m_oldQuote.Begin(*this);
}

void CHq10Unit::Load(bool mayRequest)
{
    // What the table already holds is taken first, so there is something to paint before a reply
    // arrives or when no request may be made.
    TakeSnapshot();
    if (!mayRequest || IsIndex || !CanRequest())
        return;
    if (!IsExtended) {
        CUnit::Ask(quoteReply)->RequestSingleQuote(Code);
    } else if (IsInLayout()) {
        PostToFrame(WM_PANEL_TO_COMVIEW, 1); // the page itself asks for the quotes of extended markets
    }
}

void CHq10Unit::OnReply(int sub)
{
    if (sub != quoteReply || IsExtended)
        return;
    m_oldQuote.End();
    TakeQuoteReply(*this);
    // At the first reply exchange gives false, which clears m_isTold, and the snapshot below
    // starts afresh with the full depth. At later replies it gives true and m_isTold keeps its
    // value. Without this, far levels arriving for the first time would all show as new orders.
    m_isTold &= std::exchange(m_isAnswered, true); // a push may have brought five levels alone
    TakeSnapshot();
    m_isTold = true;
}

void CHq10Unit::OnTimer(int)
{
    if (m_oldQuote.IsDim(*this))
        Paint();
}

void CHq10Unit::OnPush()
{
    // The snapshot comes before the flag: the first push after Forget sets the starting book, and
    // from the second on changes are shown.
    TakeSnapshot();
    m_isTold = true;
    Paint();
}

void CHq10Unit::TakeSnapshot()
{
    QuoteDepthRecord depth {};
    g_stockTable->GetQuote(Code, &m_quote, &depth, &m_extra);
    // This must precede the filling of the book, or far levels from an earlier moment could stand
    // between the near ones.
    DropOldDepth(m_quote, depth);
    Book book {};
    for (size_t i = 0; i < BookLevels; ++i) {
        book[Ask][i] = { m_quote.ask[i], m_quote.askVolume[i] };
        book[Bid][i] = { m_quote.bid[i], m_quote.bidVolume[i] };
        // Offline the far half of both sides stays zero and is painted without prices.
        if (LinkOnline) {
            book[Ask][BookLevels + i] = { depth.ask[i], depth.askVolume[i] };
            book[Bid][BookLevels + i] = { depth.bid[i], depth.bidVolume[i] };
        }
    }
    // Starting afresh makes both books equal and clears the totals, so neither changes nor trends
    // show.
    if (!m_isTold) {
        m_book = m_older = book;
        m_totals = {};
    } else if (book != m_book) {
        // The older book moves on only when something differs. A tick that finds the same book
        // leaves m_older alone, and the changes on the screen stay until the next real one.
        m_older = std::exchange(m_book, book);
    }

    // A trend needs a former value, so the first one sets none, and an equal value keeps the last
    // trend: volumes of 500, 520 and 520 give 0, 1 and again 1.
    const auto follow = [](Totals& totals, float average, std::uint32_t volume) {
        if (IsGiven(totals.average) && std::fabs(average - totals.average) > tiny)
            totals.averageTrend = average > totals.average ? 1 : -1;
        if (totals.volume != 0 && volume != totals.volume)
            totals.volumeTrend = volume > totals.volume ? 1 : -1;
        totals.average = average;
        totals.volume = volume;
    };
    follow(m_totals[Ask], depth.averageAsk, static_cast<std::uint32_t>(depth.totalAskVolume));
    follow(m_totals[Bid], depth.averageBid, static_cast<std::uint32_t>(depth.totalBidVolume));
    m_orders = GetOwnOrders(Code);
}

bool CHq10Unit::IsEmpty() const
{
    // Prices alone decide; the volumes of a book without prices do not make it count as filled.
    return !IsGiven(m_quote.low + m_quote.high + m_quote.last + m_book[Bid][0].price + m_book[Ask][0].price);
}

// Nothing is compared with a call auction, in which both sides show one price; a price that is new counts whole.
std::int64_t CHq10Unit::GetChange(Side side, size_t level) const
{
    // Two sides without prices are locked as well, 0 against 0, so a book that follows an empty
    // one shows no changes.
    const auto isLocked = [](const Book& book) { return std::fabs(book[Ask][0].price - book[Bid][0].price) < tiny; };
    const BookLevel& now = m_book[side][level];
    if (!IsGiven(now.price) || isLocked(m_older))
        return 0;
    // A price of 10.05 that the older side lacks, with 300 waiting, gives 300, but 0 while the
    // present book is locked.
    return GetVolumeChange(now, m_older[side]).value_or(isLocked(m_book) ? 0 : now.volume);
}

// The last level tells how far beyond the book the average lies.
int CHq10Unit::GetAverageMarker(Side side, size_t level) const
{
    const float price = m_book[side][level].price, average = m_totals[side].average;
    if (!IsGiven(average))
        return 0;
    if (std::fabs(price - average) < tiny)
        return looks[side].atAverageIcon;
    // Positive when the average lies further from the market than this level, whichever the side.
    // An average between two levels is negative at the last one and gets no marker.
    const float beyond = side == Ask ? average - price : price - average;
    if (level + 1 < Levels || beyond < 0)
        return 0;
    // The span of the side is the measure. With asks from 10.00 to 10.09, an average of 10.15 is
    // 0.06 beyond, less than 0.09, and gets the near icon; 10.30 is 0.21 beyond and gets the far
    // one.
    return beyond < std::fabs(price - m_book[side][0].price) ? looks[side].nearAverageIcon : looks[side].farAverageIcon;
}

// ---- Painting

void CHq10Unit::PaintSheet(CTextSheet& sheet)
{
    // Cleared before any return below: rows that are not painted this time must not answer to
    // clicks, nor PaintGround draw totals at old places.
    m_hitRows = {};
    m_totals[Ask].volumePlace = m_totals[Bid].volumePlace = {};
    if (IsIndex || Code->kind == IndexClass)
        return;
    const auto colors = m_oldQuote.UseColors(*this);
    int y = IsInLayout() ? PaintTitle(sheet) : 1;
    if (IsExtended && LinkOnline)
        return PaintExtendedBook(sheet, y + gap);
    for (const Side side : { Ask, Bid }) {
        for (size_t row = 0; row < Levels; ++row, y += rowHeight) {
            if (!HasRow(y))
                return;
            // Asks run from the worst down to the best, level 9 in row 0, so the best prices of
            // both sides meet at the line between them.
            const size_t level = side == Ask ? Levels - 1 - row : row;
            g_settings.pillarLevels ? PaintBar(sheet, y, side, level) : PaintLevel(sheet, y, side, level);
        }
        sheet.Line(0, LocalRect.right, y - 1);
        ++y;
    }
    for (const Side side : { Ask, Bid }) {
        if (HasRow(y))
            PaintTotals(sheet, y, side);
        y += rowHeight;
    }
}

// Half a price could be taken for another.
bool CHq10Unit::HasRow(int y) const { return y + rowHeight - gap <= LocalRect.bottom; }

// Gives the y at which the book starts, 22 with these sizes.
int CHq10Unit::PaintTitle(CTextSheet& sheet) const
{
    constexpr int x = 36, line = 20;
    const COLORREF color = g_scheme[SchemeTitle];
    const int end = sheet.Put(x, 1, color, std::string(text::Field(Code->code)) + " ", ListFont).right;
    sheet.Put(end, 1, GetCodeBlockColor(Code, color), text::Field(Code->name), ListFont, LocalRect.right);
    sheet.Line(0, LocalRect.right, line);
    return line + gap;
}

CRect CHq10Unit::PutPrice(CTextSheet& sheet, int left, int right, int y, float price, int font) const
{
    return sheet.PutRight(left, right, y, GetPriceColor(price, m_quote.prevClose), FormatPrice(price, PriceDecimals), font);
}

// Works from the outside in: the volume goes first because its left edge limits the room for own
// orders, and the price follows.
void CHq10Unit::PaintLevel(CTextSheet& sheet, int y, Side side, size_t level)
{
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    const int priceLeft = sheet.Put(margin, y + 1, g_scheme[SchemeAxisText], LabelOf(side, level), font).right + gap;
    if (IsEmpty())
        return;
    const auto [price, volume] = m_book[side][level];
    const int priceRight = width / 2 - margin;
    int volumeLeft = width - margin;
    if (volume > 0) {
        // The column for changes is as wide as its longest expected text, so volumes stay aligned
        // whether or not a level has changed.
        const int right = volumeLeft - (g_settings.levelChanges ? sheet.Measure("+999999", SmallFont).cx + gap : 0);
        volumeLeft = sheet.PutRight(priceRight + gap, right, y + 1, g_scheme[SchemeVolume], std::to_string(volume), font).left;
        if (g_settings.levelChanges)
            PutVolumeChange(sheet, right + gap, width - margin, y, GetChange(side, level));
    }
    // A level without a price may still show its volume, but it gets no place to click.
    if (!IsGiven(price))
        return;

    if (g_settings.bigPanel && level == 0)
        PutPrice(sheet, priceLeft, priceRight, y - 1, price, TitleFont);
    else
        PutPrice(sheet, priceLeft, priceRight, y + 1, price, font);
    m_hitRows[side][level] = { margin, y + gap, priceRight, y + rowHeight - gap };
    const int marker = GetAverageMarker(side, level);
    if (marker)
        sheet.Icon(priceRight + gap, y, marker, g_scheme[SchemeTitle]);
    // Own orders and changes exclude each other. The orders fill the gap between price and volume,
    // moved right by the icon if there is a marker.
    if (!g_settings.levelChanges)
        PutOwnOrders(sheet, m_orders, Code, price, { priceRight + gap + (marker ? iconWidth : 0), y, volumeLeft - gap, y + rowHeight });
}

void CHq10Unit::PaintBar(CTextSheet& sheet, int y, Side side, size_t level)
{
    constexpr int shortestLeft = 50, thickness = 3, air = 4;
    if (IsEmpty())
        return;
    // All bars share one scale, taken from both sides, so their lengths can be compared. Starting
    // at 1 keeps the division below valid when nothing is waiting.
    int largest = 1;
    float highest = 0;
    for (const SideLevels& levels : m_book) {
        largest = std::max(largest, std::ranges::max(levels, {}, &BookLevel::volume).volume);
        highest = std::max(highest, std::ranges::max(levels, {}, &BookLevel::price).price);
    }
    const int margin = GetPanelMargin(LocalRect.Width()), font = GetPanelFont(LocalRect.Width());
    // The highest price is taken as the widest text, so all bars begin at the same x, right of the
    // prices.
    const int left = std::max<int>(shortestLeft, margin + sheet.Measure(FormatPrice(highest, PriceDecimals), font).cx + air);
    const int longest = std::max<int>(0, LocalRect.right - margin - sheet.Measure(std::to_string(largest), font).cx - air - left);

    const auto [price, volume] = m_book[side][level];
    if (IsGiven(price)) {
        PutPrice(sheet, margin, left - air, y + 1, price, font);
        m_hitRows[side][level] = { margin, y + gap, left - air, y + rowHeight - gap };
    }
    if (volume <= 0)
        return;
    // With a largest volume of 2000 and 120 pixels, 500 gives 30. A tiny volume still gets one
    // pixel, and the 64-bit product cannot overflow.
    const int end = left + std::max(1, static_cast<int>(std::int64_t { volume } * longest / largest));
    const int top = y + (rowHeight - thickness) / 2;
    sheet.Fill({ left, top, end, top + thickness }, g_scheme[price > m_quote.prevClose ? SchemeRise : SchemeFall]);
    sheet.Put(end + air, y + 1, g_scheme[SchemeVolume], std::to_string(volume), font);
}

void CHq10Unit::PaintTotals(CTextSheet& sheet, int y, Side side)
{
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    Totals& totals = m_totals[side];
    const int averageLeft = sheet.Put(margin, y, g_scheme[SchemeAxisText], looks[side].average, font).right;
    const int totalLeft = sheet.Put(width / 2 + margin, y, g_scheme[SchemeAxisText], looks[side].total, font).right + gap;
    if (IsEmpty())
        return;
    if (totals.averageTrend != 0)
        sheet.Icon(averageLeft, y, totals.averageTrend > 0 ? roseIcon : fellIcon, g_scheme[SchemeText]);
    if (IsGiven(totals.average))
        PutPrice(sheet, averageLeft + iconWidth, width / 2 - margin, y, totals.average, font);
    // Here the place is only reserved; PaintGround writes the number into it, coloured by its
    // trend.
    if (totals.volume != 0)
        totals.volumePlace = { totalLeft, y, width - margin, y + rowHeight };
}

void CHq10Unit::PaintGround(CDC& dc)
{
    enum Kind { Risen, Fallen, Unchanged };
    const auto colors = m_oldQuote.UseColors(*this);
    // The former font is kept because it must be selected again before the method ends.
    const CFont* font = g_GdiKit.SelectFont(&dc, GetPanelFont(LocalRect.Width()));
    for (const Totals& totals : m_totals) {
        const Kind kind = totals.volumeTrend > 0 ? Risen : totals.volumeTrend < 0 ? Fallen : Unchanged;
        if (const CRect& place = totals.volumePlace; !place.IsRectEmpty())
            g_GdiKit.TextOutByKind(&dc, place.left, place.top, kind, place.Width(), totals.volume);
    }
    g_GdiKit.RestoreFont(&dc, font);
}

void CHq10Unit::PaintExtendedBook(CTextSheet& sheet, int top)
{
    constexpr int separatorHeight = 6;
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), font = GetPanelFont(width);
    const int priceRight = width * 2 / 3; // with the number of orders a price needs more than half
    const COLORREF labelColor = g_scheme[SchemeAxisText];
    // Summed while the rows are painted, so the balance is right only after all of them; a window
    // too short for them returns before it.
    double sums[2] = {};
    int y = top;
    for (const Side side : { Ask, Bid }) {
        for (size_t row = 0; row < Levels; ++row, y += rowHeight) {
            if (!HasRow(y))
                return;
            const size_t level = side == Ask ? Levels - 1 - row : row;
            const auto [price, volume] = m_book[side][level];
            // The counts lie in two arrays of one half each: level 7 is entry 2 of the far ones.
            const size_t i = level % BookLevels;
            const int orders = level < BookLevels ? (side == Ask ? m_extra.askOrders[i] : m_extra.bidOrders[i])
                                                  : (side == Ask ? m_extra.farAskOrders[i] : m_extra.farBidOrders[i]);
            const int left = sheet.Put(margin, y, labelColor, LabelOf(side, level), font).right + gap;
            // Room for the count is kept even when there is none, so the prices stay in one
            // column.
            const int right = priceRight - sheet.Measure("(999)", SmallFont).cx;
            if (IsGiven(price)) {
                PutPrice(sheet, left, right, y, price, font);
                m_hitRows[side][level] = { margin, y, priceRight, y + rowHeight };
            }
            if (IsGiven(price) && orders > 0)
                sheet.Put(right + 1, y + 1, labelColor, text::Format("(%d)", orders), SmallFont);
            sheet.PutRight(priceRight + gap, width - margin, y, g_scheme[SchemeVolume],
                volume > 0 ? FormatVolume(static_cast<unsigned>(volume)) : "--", font);
            sums[side] += volume;
        }
        sheet.Line(0, width, y + 1);
        y += separatorHeight;
    }

    const int ratioLeft = sheet.Put(margin, y, labelColor, "委比", font).right + gap;
    const int differenceLeft = sheet.Put(width / 2 + margin, y, labelColor, "委差", font).right + gap;
    const OrderBalance balance { .bids = sums[Bid], .asks = sums[Ask] };
    // Without a last price or waiting orders the two labels stand alone, and no ratio is taken of
    // an empty sum.
    if (!IsGiven(m_quote.last) || balance.bids + balance.asks <= 0)
        return;
    sheet.PutRight(ratioLeft, width / 2 - margin, y, GetPriceColor(balance.Ratio(), 0), FormatDecimals(balance.Ratio(), 2) + "%", font);
    sheet.PutRight(differenceLeft, width - margin, y, GetFigureColor(), FormatIntUnit(balance.Difference()), font);
}
