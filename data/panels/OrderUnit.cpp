/*
 * Shows single orders in one or more columns, fetched page by page through the quote protocol. The
 * base class drives the paging through the overrides here, which pass the instrument and the range
 * on and decode the replies into the room it gives. Painting first rules out instruments without
 * such data, then lays out columns and draws each shown record as time, price, volume and letters.
 */
#include "data/panels/OrderUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

static const UnitClass<COrderUnit> isRegistered(ORDER_UNIT);

// Without the push option, for other instruments, or while the unit has no area, there is nothing
// to load.
bool COrderUnit::HasRecords() const { return g_HostOptions.push && IsShenzhenShare() && !IsRectEmpty(); }

int COrderUnit::PageSize() const
{
    constexpr int orders = 1500;
    return orders;
}

bool COrderUnit::RequestPage(std::uint32_t start, int count, bool fromNewest)
{
    return g_quoteProtocol->RequestTickOrders(Code, start, count, fromNewest);
}

bool COrderUnit::RequestTotal(std::uint32_t held) { return g_quoteProtocol->RequestCode1365(Code, held); }

int COrderUnit::DecodePage(std::span<TickOrderRecord> room, std::uint32_t* nextStart)
{
    return g_quoteProtocol->DecodeTickOrders(Code, room, nextStart);
}

// In the big style each key is reported as handled without the base class seeing it.
bool COrderUnit::OnKey(int key) { return Style == TICK_BIG || CTickByTickUnit::OnKey(key); }

void COrderUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int top = 3, rowHeight = 17;
    if (!IsShenzhenShare())
        return DrawUnitNotice(sheet, "只有深市个股才有逐笔委托功能");
    if (!g_HostOptions.push)
        return DrawUnitNotice(sheet, "该品种无逐笔委托数据");
    // As many columns as fit at the side panel's width, at least one. With 650 pixels and a panel
    // width of 200 there are 3 columns of 216 pixels; the 2 left over stay empty at the right.
    const int count = IsSmall() ? 1 : std::max(1, LocalRect.Width() / g_settings.sidePanelWidth);
    const Blocks blocks { count, LocalRect.Width() / count, top, rowHeight };
    for (int block = 1; block < count; ++block)
        sheet.Fill({ block * blocks.width, 1, block * blocks.width + 1, LocalRect.bottom }, g_scheme[SchemeAxes]);
    ForShownRows(blocks, [&](int index, const CRect& place) { PaintOrder(sheet, index, place); });
}

void COrderUnit::PaintOrder(CTextSheet& sheet, int index, const CRect& place) const
{
    constexpr int letterWidth = 9, gap = 2;
    const TickOrderRecord& order = GetRecords()[static_cast<size_t>(index)];
    const int font = GetListFont(place.Width()), y = place.top;
    const int left = PaintTime(sheet, index, place) + gap;
    const int right = place.right - GetPanelMargin(place.Width());
    // Two letter widths are kept free at the right edge. Price and volume share the rest, the
    // price ending halfway.
    const int volumeRight = right - 2 * letterWidth, priceRight = (left + volumeRight) / 2;
    // An order with price 0 leaves its price column blank.
    if (const double price = order.price * priceUnit; order.price != 0)
        sheet.PutRight(left, priceRight, y, GetPriceColor(price, PreviousClose()), FormatPrice(price, PriceDecimals), font);

    const bool isBuy = order.side == 'B' || order.side == 'b', isSell = order.side == 'S' || order.side == 's';
    const COLORREF color = g_scheme[isBuy ? SchemeRise : isSell ? SchemeFall : SchemeAxisText];
    sheet.PutRight(priceRight + gap, volumeRight, y, IsHighlightVolume(order.volume, Code) ? GetHighlightVolumeColor() : color,
        FormatOrderVolume(order), font);
    const auto putLetter = [&](int end, char letter) {
        // Bytes outside the printable range, such as a zero for a missing side, draw nothing.
        if (letter > ' ' && letter <= '~')
            sheet.PutRight(end - letterWidth, end, y, color, std::string(1, letter), font);
    };
    // Kind '0' is left out, but its place stays free, so the side letters of all rows line up.
    if (order.kind != '0')
        putLetter(right - letterWidth, order.kind);
    putLetter(right, order.side);
}

// In lots; single shares beyond whole lots stand behind the decimal point.
std::string COrderUnit::FormatOrderVolume(const TickOrderRecord& order) const
{
    // With a lot of 100, volume 12 and fraction 5 give "12.05", padded to two digits so that it
    // differs from "12.50". With a lot of 10 one digit is enough: "12.5".
    constexpr int smallLot = 10;
    const int lot = static_cast<int>(Code->lotSize), volume = order.volume, fraction = order.fraction;
    if (fraction == 0 || lot == 1)
        return std::to_string(volume);
    return text::Format("%d.%0*d", volume, lot == smallLot ? 1 : 2, fraction);
}
