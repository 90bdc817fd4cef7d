/*
 * Shows the single trades of one instrument, either as a narrow list under a flow header or as a
 * page of several blocks with headings. CTickByTickUnit decides when to ask and keeps the records;
 * the overrides here pass its requests and replies to g_quoteProtocol. Painting asks the base
 * which rows are visible and draws each through PaintTrade. The flow header is offered messages
 * before the list and is emptied together with it.
 */
#include "data/panels/Tick2Unit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/HqIcons.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

namespace
{

constexpr std::uintptr_t flowTip = 203;
constexpr int tradesOfPage = 1800;

const UnitClass<CTick2Unit> isRegistered(TICK2_UNIT);

struct Columns
{
    int price, volume, side; // where each ends
};

// Widths follow the block: one 210 wide that starts at 0 has its prices end at 120. The last 12
// pixels before the right margin are kept for the side letter.
Columns GetColumns(const CRect& place)
{
    constexpr int sideWidth = 12;
    const int right = place.right - GetPanelMargin(place.Width());
    return { .price = place.left + place.Width() * 4 / 7, .volume = right - sideWidth, .side = right };
}

} // namespace

CTick2Unit::CTick2Unit(const UnitCreateBlock* block) : CTickByTickUnit(block), m_flow(*this, flowTip) {}

int CTick2Unit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The header gets the message first, and what it takes doesn't reach the list. A full push for
    // this instrument then needs just a repaint, because new trades come through the timer of the
    // base.
    if (Code && m_flow.ProcessMsg(message, wParam, lParam))
        return 1;
    if (message != WM_HQ_PUSHFULL || static_cast<int>(wParam) != StockIndex)
        return CTickByTickUnit::ProcessMsg(message, wParam, lParam);
    Paint();
    return 1;
}

bool CTick2Unit::HasRecords() const
{
    // The counter has to be passed but isn't used: the return value alone tells whether the
    // instrument has single trades.
    int ticks = 0;
    return !IsIndex && LinkOnline && g_stockTable->GetCodeCounter(Code, &ticks); // of Shenzhen and Shanghai alone
}

int CTick2Unit::PageSize() const { return tradesOfPage; }

bool CTick2Unit::RequestPage(std::uint32_t start, int count, bool fromNewest)
{
    return g_quoteProtocol->RequestTickTrades(Code, start, count, fromNewest);
}

bool CTick2Unit::RequestTotal(std::uint32_t held) { return g_quoteProtocol->RequestCode1360(Code, held); }

int CTick2Unit::DecodePage(std::span<TickTradeRecord> room, std::uint32_t* nextStart)
{
    return g_quoteProtocol->DecodeTickTrades(Code, room, nextStart);
}

void CTick2Unit::Forget()
{
    CTickByTickUnit::Forget();
    m_flow.Forget();
}

// ---- Painting

void CTick2Unit::PaintSheet(CTextSheet& sheet)
{
    constexpr int top = 2;
    if (IsIndex || IsExtended || !LinkOnline)
        return DrawUnitNotice(sheet, "该品种无逐笔成交明细数据");
    // In the small style the rows start one pixel below the flow header, or at 2 when that header
    // is switched off. The page style takes its blocks from the frame that PaintHeadings draws.
    const Blocks blocks = IsSmall() ? OneColumn(g_HostOptions.secondCodeSetPush ? m_flow.Paint(sheet) + 1 : top) : PaintHeadings(sheet);
    ForShownRows(blocks, [&](int index, const CRect& place) { PaintTrade(sheet, index, place); });
}

CListUnit::Blocks CTick2Unit::PaintHeadings(CTextSheet& sheet) const
{
    constexpr int blockGap = 19;
    const Blocks blocks = PaintPageFrame(sheet, "逐笔成交明细", g_settings.sidePanelWidth + blockGap);
    const COLORREF color = g_scheme[SchemeAxisText];
    const int font = GetListFont(blocks.width);
    for (int left = 0; left < blocks.count * blocks.width; left += blocks.width) {
        // Only the left and right of the rectangle matter to GetColumns, so the heights are 0.
        // PaintTrade uses the same function, which keeps headings and figures aligned.
        const Columns columns = GetColumns({ left, 0, left + blocks.width, 0 });
        const int time = sheet.Put(left + GetPanelMargin(blocks.width), headingY, color, "成交时间", font).right;
        sheet.PutRight(time, columns.price, headingY, color, "价格", font);
        sheet.PutRight(columns.price, columns.volume, headingY, color, "成交量", font);
    }
    return blocks;
}

void CTick2Unit::PaintTrade(CTextSheet& sheet, int index, const CRect& place) const
{
    constexpr int gap = 2, markSize = 9, markDrop = 4, bought = 0, sold = 1;
    const auto trade = GetRecords().begin() + index;
    const Columns columns = GetColumns(place);
    const int y = place.top, font = GetListFont(place.Width());
    // Prices are whole numbers of 0.0001, so 123400 is 12.34. The comparison below uses the whole
    // numbers and is free of rounding.
    const double price = trade->price * priceUnit;
    const int timeEnd = PaintTime(sheet, index, place);
    sheet.PutRight(timeEnd + gap, columns.price, y, GetPriceColor(price, PreviousClose()), FormatPrice(price, PriceDecimals), font);
    // The mark compares with the trade before in the whole list, even if that one is scrolled out
    // of view. The oldest record has none before it, and an equal price gets no mark.
    if (index > 0 && trade->price != trade[-1].price) {
        const bool hasRisen = trade->price > trade[-1].price;
        sheet.Icon(columns.price + gap, y + markDrop, hasRisen ? UpTickIcon : DownTickIcon, g_scheme[SchemeText], markSize);
    }

    const COLORREF volumeColor = IsHighlightVolume(trade->volume, Code) ? GetHighlightVolumeColor() : g_scheme[SchemeVolume];
    sheet.PutRight(columns.price + gap + markSize, columns.volume, y, volumeColor, FormatLots(*trade), font);
    // A trade whose side is neither of the two leaves the column empty.
    if (trade->side == bought || trade->side == sold)
        sheet.PutRight(columns.volume, columns.side, y, g_scheme[trade->side == bought ? SchemeRise : SchemeFall],
            trade->side == bought ? "B" : "S", font);
}

// A whole page has room for the shares below a lot.
std::string CTick2Unit::FormatLots(const TickTradeRecord& trade) const
{
    constexpr int lotOfTen = 10;
    const int lot = static_cast<int>(Code->lotSize);
    const std::string lots = std::to_string(trade.volume);
    // The rest is padded to the digits of the lot: 12 lots and 5 shares read 12.05 with lots of
    // 100, but 12.5 with lots of 10. Without the padding the first would look like 12.5 too. A lot
    // of 1 can leave no rest.
    if (IsSmall() || trade.oddPart == 0 || lot == 1)
        return lots;
    return lots + text::Format(".%0*d", lot == lotOfTen ? 1 : 2, int { trade.oddPart });
}
