/*
 * Holds one day's trades with their bids and asks, and draws them as a table or as blocks. Load
 * empties the list and asks for the newest page; OnReply puts each page in front of what is held,
 * while OnPush appends a record made from the quote once the day's volume has grown. Rows held and
 * trades counted by the host can differ, so m_merged carries the difference from one request to
 * the next, and m_overlap tells OnReply how much of a page was asked for again.
 */
#include "data/panels/MmpUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/OlderPages.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/NumberText.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

// OnReply tells replies apart by these and drops anything above OlderOfPastDay, so that one has to
// stay the highest.
enum SubCode { FirstPage = 0, OlderOfToday = 1, OlderOfPastDay = 2 };
constexpr int levels = 5;
constexpr int pageRecords = 20, smallPageRecords = 10, mostOfReply = 120;
// Both follow from the painting: two lines of 16 in a table row and five of 14 in a block, plus
// margins and the rule at the bottom.
constexpr int tableRowHeight = 34, blockHeight = 74;

const UnitClass<CMmpUnit> isRegistered(MMP_UNIT);

// Directions other than 0 and 1 print nothing; OnPush can store 2 and 3 as well, as it keeps two
// bits of the flags.
void PutDirection(CTextSheet& sheet, int right, int y, int direction, SchemeWord sold, int font)
{
    if (direction == 0 || direction == 1)
        sheet.PutRight(0, right, y, g_scheme[direction == 0 ? SchemeRise : sold], direction == 0 ? "B" : "S", font);
}

} // namespace

std::string FormatVolumeText(int volume)
{
    constexpr std::int64_t wan = 10'000, most = 2'140'000'000;
    // Widened before std::abs, because the lowest int has no positive counterpart. The size picks
    // the form and the sign stays: 9,999 is written out, 12,345 gives 1.2W and 123,456 gives 12W,
    // cut and not rounded.
    const std::int64_t size = std::abs(std::int64_t { volume });
    if (size > most)
        return "--";
    if (size < wan)
        return std::to_string(volume);
    return (size < 10 * wan ? FormatDecimals(static_cast<double>(volume) / wan, 1) : std::to_string(volume / wan)) + "W";
}

// A place of a layout may be too narrow for ten levels side by side.
bool CMmpUnit::IsSmall() const
{
    constexpr int narrowestTable = 560;
    return Style == MMP_SMALL || (IsInLayout() && LocalRect.Width() < narrowestTable);
}

bool CMmpUnit::OnKey(int key) { return (HasRecords() || key == VK_ESCAPE) && CListUnit::OnKey(key); }

// ---- Data

void CMmpUnit::Forget()
{
    m_records.clear();
    m_merged = m_overlap = 0;
    m_isAnswered = m_isPending = m_isExhausted = false;
    // With no rows this sets the window to 0 and -1 and marks it as at the end, so the next rows
    // are followed.
    ShowEnd();
}

void CMmpUnit::Load(bool mayRequest)
{
    Forget();
    if (!mayRequest || !HasRecords())
        return;
    m_pause.Begin();
    // As many records as fit are asked for, but at least 20 for the table or 10 for blocks: a
    // table 850 high asks for 25. The upper limit is also the size of the buffer OnReply decodes
    // into.
    const int fitting = LocalRect.Height() / (IsSmall() ? blockHeight : tableRowHeight);
    RequestPushedQuote(*this);
    RequestPage(FirstPage, std::clamp(fitting, IsSmall() ? smallPageRecords : pageRecords, mostOfReply));
}

bool CMmpUnit::RequestOlder()
{
    // PageUp, OnReplyLost and OnReply call this without checking anything, so the conditions here
    // are what stops a second request, or one past the oldest trade. The count of trades to skip
    // has to stay within 16 bits.
    const bool isInReach = RowCount() + m_merged <= UINT16_MAX;
    const int count = std::clamp(GetLastShown() - GetFirstShown() + 1, pageRecords, mostOfReply);
    return m_isAnswered && !m_isPending && !m_isExhausted && isInReach && RequestPage(Value ? OlderOfPastDay : OlderOfToday, count);
}

bool CMmpUnit::RequestPage(int sub, int count)
{
    if (!CanRequest())
        return false;
    m_overlap = GetPageOverlap(m_records.size());
    // Start counts back from the host's newest trade. With 20 held, none merged and an overlap of
    // 8, it is 12, and 28 are asked for: 8 known trades and 20 older ones.
    const int start = std::max(0, RowCount() + m_merged - m_overlap), asked = std::min(count + m_overlap, mostOfReply);
    const auto host = Ask(sub);
    m_isPending = Value ? host->RequestHistoryBidAskDetail(Code, Value, start, asked) : host->RequestBidAskDetail(Code, start, asked);
    return m_isPending;
}

void CMmpUnit::OnReply(int sub)
{
    if (!HasRecords() || sub > OlderOfPastDay || (sub != FirstPage && !m_isAnswered))
        return; // not asked for since the last load
    QuoteRecord quote {};
    g_stockTable->GetQuote(Code, &quote);
    m_previousClose = quote.prevClose;
    std::vector<BidAskDetailRecord> page(mostOfReply);
    const int count =
        Value ? g_quoteProtocol->DecodeHistoryBidAskDetail(Code, page, &m_previousClose) : g_quoteProtocol->DecodeBidAskDetail(Code, page);
    if (sub == FirstPage) {
        Forget();
        // The page covers the day's volume up to here, so the next push counts only what is traded
        // after it.
        m_lastVolume = quote.volume;
    }
    // These are set after Forget, which resets all three and the overlap.
    m_isAnswered = true;
    m_isPending = false;
    m_isExhausted = count <= m_overlap;
    page.resize(static_cast<size_t>(count));
    if (sub == FirstPage && Value == 0) {
        std::vector<TickRecord> trades;
        for (const BidAskDetailRecord& record : page)
            trades.push_back({ .price = PriceToInt(Code, record.price), .volume = record.volume });
        // Cutting the page drops its newest trades. They still get into m_merged below, so that
        // the next request skips them too.
        page.resize(m_pause.CountTradesOfQuote(*this, quote, trades));
    }
    const int older = static_cast<int>(CountOlderTrades<BidAskDetailRecord>(page, m_records, Sessions));
    // Trades that the host lists but this list doesn't hold are added here. If 28 came with an
    // overlap of 8 and only 17 are older, 3 are added; 20 held rows then become 37, and 37 + 3 is
    // the 40 that the host has gone through.
    m_merged += count - m_overlap - older;
    m_records.insert(m_records.begin(), page.begin(), page.begin() + older);
    // The rows have to be in place before the window moves, as ShowFrom limits it by RowCount. If
    // nothing was older, m_merged has grown, so the repeated request starts further back, until
    // the host runs out.
    if (sub == FirstPage)
        ShowEnd();
    else if (older > 0)
        ShowPageBefore(older);
    else
        RequestOlder(); // the page held only trades that pushes had brought
}

void CMmpUnit::OnPush()
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(Code, &quote);
    m_lastVolume = std::min<int>(m_lastVolume, +quote.volume); // a new day counts from its start
    if (Value != 0 || !m_isAnswered)
        return;
    // Told of quotes without new volume too, hence before the comparison.
    m_pause.OnQuote();
    if (quote.volume == m_lastVolume)
        return;
    // The list is then fetched anew instead of getting a record for this volume.
    if (m_pause.HidesTrades(*this, { .volume = quote.volume - m_lastVolume }, quote))
        return Load(true);
    // One record stands for all volume since the last one: a rise from 1,000 to 1,300 gives a
    // single trade of 300, even if the host lists several.
    BidAskDetailRecord record { .minute = static_cast<std::uint16_t>(GetTradeMinute(*this)),
        .price = quote.last,
        .volume = quote.volume - m_lastVolume,
        .direction = static_cast<std::int16_t>(quote.flags & 3) };
    for (int i = 0; i < levels; ++i) {
        record.bid[i] = quote.bid[i];
        record.bidVolume[i] = quote.bidVolume[i];
        record.ask[i] = quote.ask[i];
        record.askVolume[i] = quote.askVolume[i];
    }
    m_lastVolume = quote.volume;
    m_previousClose = quote.prevClose;
    // The window isn't moved here; ForShownRows does that while painting, if the list stands at
    // its end.
    m_records.push_back(record);
    Paint();
}

// ---- Painting

CRect CMmpUnit::PutPrice(CTextSheet& sheet, int left, int right, int y, float price, int font) const
{
    return sheet.PutRight(left, right, y, GetPriceColor(price, m_previousClose), FormatPrice(price, PriceDecimals), font);
}

void CMmpUnit::PaintSheet(CTextSheet& sheet)
{
    if (!HasRecords())
        return DrawUnitNotice(sheet, "该品种无详细买卖盘数据");
    if (!IsSmall())
        return PaintTable(sheet);
    ForShownRows(
        OneColumn(1, blockHeight), [&](int index, const CRect& place) { PaintBlock(sheet, m_records[static_cast<size_t>(index)], place); });
}

void CMmpUnit::PaintTable(CTextSheet& sheet)
{
    constexpr const char* headings[] = { "时间", "卖五", "卖四", "卖三", "卖二", "卖一", "成交", "买一", "买二", "买三", "买四", "买五" };
    constexpr int tradeColumn = 6, widestColumn = 100, directionWidth = 14, air = 6, lineStep = 16, dotStep = 2;
    // At a width of 740 a column gets 60. The columns after the trade are shifted by
    // directionWidth, which leaves a gap for the B or S beside the trade's volume.
    const int column = std::min<int>(widestColumn, (LocalRect.Width() - directionWidth - air) / std::ssize(headings));
    const auto rightOf = [column](int at) { return (at + 1) * column + (at > tradeColumn ? directionWidth : 0) - air; };
    const auto leftOf = [&](int at) { return rightOf(at) - column + air; };

    // The full width as the narrowest block makes it a single block.
    Blocks rows = PaintPageFrame(sheet, "详细买卖盘", LocalRect.Width());
    rows.top -= 2;
    rows.rowHeight = tableRowHeight;
    for (int at = 0; at < std::ssize(headings); ++at)
        sheet.PutRight(leftOf(at), rightOf(at), headingY + 2, g_scheme[SchemeAxisText], headings[at], NarrowPanelFont);
    // Moves down with each painted row, so the dotted lines beside the trade end with the last
    // row, and an empty list has none.
    int bottom = headingY;
    ForShownRows(rows, [&](int index, const CRect& place) {
        const BidAskDetailRecord& record = m_records[static_cast<size_t>(index)];
        const int y = place.top + 1;
        const auto put = [&](int at, float price, int volume) {
            if (!IsGiven(price))
                return;
            PutPrice(sheet, leftOf(at), rightOf(at), y, price, NarrowPanelFont);
            sheet.PutRight(leftOf(at), rightOf(at), y + lineStep, g_scheme[SchemeVolume], FormatVolumeText(volume), NarrowPanelFont);
        };
        sheet.PutRight(0, rightOf(0), y + lineStep / 2, g_scheme[SchemeAxisText], MinuteToHHMM(record.minute), NarrowPanelFont);
        put(tradeColumn, record.price, record.volume);
        PutDirection(sheet, leftOf(tradeColumn + 1) - air, y + lineStep, record.direction, SchemeFallBar, NarrowPanelFont);
        for (int i = 0; i < levels; ++i) {
            // Level 0 is the best and stands next to the trade: asks run left from column 5 to 1,
            // bids right from 7 to 11, as in the headings.
            put(tradeColumn - 1 - i, record.ask[i], record.askVolume[i]);
            put(tradeColumn + 1 + i, record.bid[i], record.bidVolume[i]);
        }
        sheet.Line(0, place.right, place.bottom - 1);
        bottom = place.bottom;
    });
    for (const int x : { leftOf(tradeColumn), leftOf(tradeColumn + 1) }) {
        for (int y = headingY; y < bottom; y += dotStep)
            sheet.Fill({ x, y, x + 1, y + 1 }, g_scheme[SchemeAxes]);
    }
}

// The trade at the left, then the asks down to the best, then the bids from the best down.
void CMmpUnit::PaintBlock(CTextSheet& sheet, const BidAskDetailRecord& record, const CRect& place) const
{
    constexpr int lineStep = 14, gap = 2, roomy = 240;
    const int font = place.Width() >= roomy ? NarrowPanelFont : SmallFont;
    // The fifth ask is measured as well because it can have a digit more than the trade, as with
    // 9.99 and 10.03. All prices of the block share this width.
    const int priceWidth =
        sheet.Measure(FormatPrice(std::max({ float { record.price }, float { record.ask[levels - 1] } }), PriceDecimals), font).cx;
    const int tradeRight = gap + std::max<int>(priceWidth, sheet.Measure("00:00", font).cx);
    const auto lineAt = [&place](int line) { return place.top + gap + line * lineStep; };
    sheet.PutRight(gap, tradeRight, lineAt(0), g_scheme[SchemeAxisText], MinuteToHHMM(record.minute), font);
    PutPrice(sheet, gap, tradeRight, lineAt(1), record.price, font);
    sheet.PutRight(gap, tradeRight, lineAt(2), g_scheme[SchemeVolume], FormatVolumeText(record.volume), font);
    PutDirection(sheet, tradeRight, lineAt(3), record.direction, SchemeFall, font);

    const int column = (place.right - gap - tradeRight) / 2;
    // Half of what price and volume leave over goes in front of the price, within 1 to 8 pixels: a
    // column of 100 with 40 and 30 taken would give 15, so 8 is used.
    const int air = std::clamp<int>((column - priceWidth - sheet.Measure("9.9W", font).cx) / 2, 1, 4 * gap);
    const auto put = [&](int left, int line, float price, int volume) {
        if (!IsGiven(price))
            return;
        // The volume may use everything from the price's actual right edge to the column's end.
        const int end = PutPrice(sheet, left, left + air + priceWidth, lineAt(line), price, font).right;
        sheet.PutRight(end + 1, left + column, lineAt(line), g_scheme[SchemeVolume], FormatVolumeText(volume), font);
    };
    for (int i = 0; i < levels; ++i) {
        put(tradeRight, levels - 1 - i, record.ask[i], record.askVolume[i]);
        put(tradeRight + column, i, record.bid[i], record.bidVolume[i]);
    }
    sheet.Line(0, place.right, place.bottom - 1);
}
