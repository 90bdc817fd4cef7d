// The list of trades as it is drawn.

#include "data/panels/TickUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

void CTickUnit::PaintSheet(CTextSheet& sheet)
{
    ForShownRows(IsSmall() ? PaintSmallHead(sheet) : PaintPageHead(sheet), [&](int index, const CRect& place) {
        PaintTick(sheet, place.left, place.top, place.Width(), GetTicks()[static_cast<size_t>(index)]);
    });
}

CListUnit::Blocks CTickUnit::PaintSmallHead(CTextSheet& sheet)
{
    const int top = m_flow.Paint(sheet, m_isReplay);
    if (!IsFutures())
        return OneColumn(top);
    PaintHeadings(sheet, 0, top, LocalRect.Width());
    return OneColumn(top + listRowHeight);
}

CListUnit::Blocks CTickUnit::PaintPageHead(CTextSheet& sheet) const
{
    constexpr int blockGap = 9;
    const Blocks blocks = PaintPageFrame(sheet, "分时成交明细", g_settings.sidePanelWidth + blockGap);
    for (int block = 0; block < blocks.count; ++block)
        PaintHeadings(sheet, block * blocks.width, headingY, blocks.width);
    return blocks;
}

// ---- Columns

// Each ends where its share of the width leads.
CTickUnit::Columns CTickUnit::GetColumns(int width) const
{
    const int right = width - GetPanelMargin(width);
    if (IsFutures()) {
        constexpr int natureWidth = 32;
        return {
            .price = 4 * width / 11 + 17, .volume = 7 * width / 11, .side = right, .trades = std::min(9 * width / 11, right - natureWidth)
        };
    }
    if (IsIndex)
        return { .price = 5 * width / 9 + 4, .volume = right, .side = right, .trades = right };
    const int countWidth = HasTradeCounts() ? 24 : 0;
    const int marks = g_settings.buySellMarks ? 0 : width / 18;
    return { .price = 5 * width / 9 + 4 - countWidth / 2,
        .volume = 8 * width / 9 - countWidth + marks,
        .side = right - countWidth,
        .trades = right };
}

bool CTickUnit::HasTradeCounts() const
{
    return !IsExtended && Value == 0 && !IsIndex && !IsCheapListedFund && !std::string_view(Code->code).starts_with("150");
}

void CTickUnit::PaintHeadings(CTextSheet& sheet, int x, int y, int width) const
{
    const Columns columns = GetColumns(width);
    const COLORREF color = g_scheme[SchemeAxisText];
    const int font = IsFutures() ? GetListFont(width) : GetPanelFont(width);
    const int time = sheet.Put(x + GetPanelMargin(width), y, color, "时间", font).right;
    const int price = sheet.PutRight(time, x + columns.price, y, color, "价格", font).right;
    const int volume = sheet.PutRight(price, x + columns.volume, y, color, "现量", font).right;
    if (!IsFutures())
        return;
    const int change = sheet.PutRight(volume, x + columns.trades, y, color, "增仓", font).right;
    sheet.PutRight(change, x + columns.side, y, color, "性质", font);
}

int CTickUnit::SideOf(const TickRecord& tick) const { return IsExtended && Code->kind == HongKongClass ? tick.nature >> 8 : tick.nature; }

bool CTickUnit::HasSides() const { return !IsIndex && !(IsExtended && Code->kind == FuturesClass); }

void CTickUnit::PaintTick(CTextSheet& sheet, int x, int y, int width, const TickRecord& tick) const
{
    constexpr int gap = 3, mostTrades = 999;
    const Columns columns = GetColumns(width);
    const int font = IsFutures() ? GetListFont(width) : GetPanelFont(width);
    const COLORREF quiet = g_scheme[SchemeAxisText], volumeColor = g_scheme[SchemeVolume];
    const int timeEnd = sheet.Put(x + GetPanelMargin(width), y, quiet, MinuteToHHMM(tick.minute), font).right;
    const int priceEnd = PaintPrice(sheet, timeEnd + gap, x + columns.price, y, font, tick) + gap;
    if (IsIndex) {
        sheet.PutRight(priceEnd, x + columns.volume, y, volumeColor, FormatAmount(tick.volume * 10000.0), font);
        return;
    }

    const int side = SideOf(tick);
    const auto sideColor = [](int direction) { return g_scheme[direction == 0 ? SchemeRise : direction == 1 ? SchemeFall : SchemeLevel]; };
    COLORREF color = IsHighlightVolume(tick.volume, Code) ? GetHighlightVolumeColor() : volumeColor;
    if (!g_settings.buySellMarks && !IsFutures())
        color = side <= 1 ? sideColor(side) : volumeColor;
    const CRect volume = sheet.PutRight(priceEnd, x + columns.volume, y, color, FormatVolume(static_cast<unsigned>(tick.volume)), font);

    if (IsFutures()) {
        const COLORREF natureColor = sideColor(static_cast<std::int16_t>(tick.nature) / FuturesSideFactor);
        const int change = sheet.PutRight(volume.right + gap, x + columns.trades, y, natureColor, std::to_string(tick.value), font).right;
        sheet.PutRight(change, x + columns.side, y, natureColor, GetTradeNatureText(IsDsMarket23To26, tick), NarrowPanelFont);
        return;
    }
    const char letter = static_cast<char>(tick.nature & 0xFF);
    if (IsExtended && Code->kind == HongKongClass && letter > ' ')
        sheet.Put(priceEnd, y, quiet, std::string(1, letter), font, volume.left);
    if (g_settings.buySellMarks && HasSides() && tick.volume > 0 && side <= 1)
        sheet.PutRight(volume.right, x + columns.side, y, sideColor(side), side == 0 ? "B" : "S", font);
    const bool isCounted = tick.value > 0 || (tick.value == 0 && (Market == Shenzhen || IsHqLinkUsable()));
    if (HasTradeCounts() && isCounted) {
        const bool isFontSmaller = sheet.Measure("0", font).cy <= sheet.Measure("0", SmallFont).cy; // the user may choose one
        sheet.PutRight(x + columns.side, x + columns.trades, isFontSmaller ? y : y + 2, quiet,
            tick.value > mostTrades ? "--" : std::to_string(tick.value), isFontSmaller ? font : SmallFont);
    }
}

// Funds show what a unit was worth beside what was paid for it. Gives where the price ends.
int CTickUnit::PaintPrice(CTextSheet& sheet, int left, int right, int y, int font, const TickRecord& tick) const
{
    const double price = IntToPrice(Code, tick.price, PriceDecimals);
    const std::string shown = text::Format("%.*f", PriceDecimals, price);
    const COLORREF color = GetPriceColor(price, m_quote.prevClose);
    if (!IsCheapListedFund || tick.value <= 0)
        return sheet.PutRight(left, right, y, color, shown, font).right;
    const int compared = tick.price > tick.value ? 1 : tick.price < tick.value ? -1 : 0;
    const COLORREF valueColor = g_scheme[compared > 0 ? SchemeRise : compared < 0 ? SchemeFall : SchemeLevel];
    const std::string value = text::Format("/%03d%s", tick.value % 1000, compared > 0 ? "+" : compared < 0 ? "-" : "");
    const int volumeRoom = sheet.Measure("99999", font).cx;
    const bool isNarrow = left + sheet.Measure(shown + value, font).cx > right + volumeRoom / 2;
    const int small = isNarrow ? SmallFont : font;
    const int end = sheet.Put(left, y + (isNarrow ? 2 : 0), color, shown, small).right;
    return sheet.Put(end, y + (isNarrow ? 2 : 0), valueColor, value, small).right;
}
