/*
 * Shows daily bars as a table in one or more blocks side by side. LoadDays takes bars from the
 * local file when no request is possible, else from the protocol's answer at once or from a later
 * reply, which brings it back with isReply set. TakeBars stores them with a matching series of
 * share capital and moves to the end. PaintSheet lays out the blocks and calls PaintBar for each
 * shown row, and PaintGround uses the same m_blocks for the shading.
 */
#include "data/panels/DayReportUnit.h"

#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/NumberText.h"
#include "data/store/history/DayReference.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"

#include <bit>

namespace
{

constexpr int barsReply = 0;
constexpr int mostBars = 1024;
constexpr int tableWidth = 750, rowHeight = 21, cellMargin = 4;
constexpr int dateColumns = 2; // the date is as wide as so many values
// Turnover must stay last: ValueColumns leaves out the final heading for an index or where
// IsFhMarket holds.
constexpr const char* headings[] = { "开盘", "最高", "最低", "收盘", "涨跌", "涨幅(%)", "振幅(%)", "成交量", "成交额", "换手(%)" };

const UnitClass<CDayReportUnit> isRegistered(KLIST_UNIT);

} // namespace

// ---- Data

void CDayReportUnit::Load(bool) { LoadDays(false); }

void CDayReportUnit::OnReply(int sub)
{
    if (sub == barsReply)
        LoadDays(true);
}

void CDayReportUnit::LoadDays(bool isReply)
{
    // Capped at the size of the buffer below.
    const int wanted = std::min(g_state.BarsPerBlock(), mostBars);
    // Cleared first, so that the early return for local data doesn't leave the unit loading.
    m_isPending = false;
    if (!CanRequest())
        return TakeBars(g_stockTable->ReadDataFile(Code, wanted, PeriodDay));
    std::vector<DayRecord> bars(mostBars);
    int count;
    if (isReply) {
        count =
            IsExtended ? g_quoteProtocol->DecodeExtBars(Code, bars, PeriodDay, 0) : g_quoteProtocol->DecodeBars(Code, bars, PeriodDay, 0);
    } else {
        count = IsExtended ? Ask(barsReply)->RequestExtBars(Code, PeriodDay, 1, 0, wanted, bars)
                           : Ask(barsReply)->RequestBars(Code, 0, wanted, PeriodDay, 1, bars);
        // Only a count of exactly 0 means waiting; a negative one ends the wait, and the clamp
        // below makes it an empty table.
        m_isPending = count == 0; // else the bars were in the cache, or nothing could be sent
    }
    bars.resize(static_cast<size_t>(std::clamp(count, 0, mostBars)));
    TakeBars(std::move(bars));
}

void CDayReportUnit::TakeBars(std::vector<DayRecord> bars)
{
    m_bars = std::move(bars);
    // Must run before the capital is fetched, because m_capital is matched to m_bars by index.
    std::erase_if(m_bars, [](const DayRecord& bar) { return bar.date == 0; }); // the host has sent it with an impossible one
    m_capital =
        m_bars.empty() ? std::vector<ShareCapital>() : g_stockTable->GetShareCapitalSeries(Code, std::span<const DayRecord>(m_bars));
    // The series may be shorter than the bars; the added entries let FormatTurnover index it for
    // each bar.
    m_capital.resize(m_bars.size());
    ShowEnd();
}

// Needs an index of at least 1, as index - 1 would wrap round at 0.
double CDayReportUnit::GetCloseBefore(size_t index) const { return GetReferenceClose(*Code, m_bars[index - 1], m_bars[index]); }

// Futures change against the settlement of the day before. A series may have stood for another contract then; today's quote knows the new
// one's.
double CDayReportUnit::GetReference(size_t index) const
{
    // The first bar has no day before it; 0 counts as no reference, and PaintBar leaves its change
    // columns blank.
    if (index == 0)
        return 0;
    if (!IsExtended || Code->kind != FuturesClass)
        return GetCloseBefore(index);
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(Code, &quote, nullptr, &extra);
    if (m_bars[index].date == extra.date && IsGiven(quote.prevClose))
        return quote.prevClose;
    // In a futures bar this word holds the bits of a float, so it is reinterpreted, not converted.
    // If it gives no settlement, the earlier close serves.
    const float settlement = std::bit_cast<float>(std::uint32_t { m_bars[index - 1].tailWord });
    return IsGiven(settlement) ? settlement : GetCloseBefore(index);
}

std::string CDayReportUnit::FormatTurnover(size_t index) const
{
    constexpr double sharesPerUnit = 10000;
    const double volume = GetScaledCount(m_bars[index]);
    if (IsExtended) {
        const double issued = GetHongKongFigures(*Code).issuedShares;
        // Issued shares are in units of 10000: a volume of 5,000,000 against 10000 units gives
        // 5.00. Other extended instruments get an empty cell.
        return Code->kind == HongKongClass && issued > 1 ? FormatDecimals(volume * 100 / (issued * sharesPerUnit), 2) : "";
    }
    const double floating = m_capital[index].floating;
    // Without floating capital, as in an entry added by the resize in TakeBars, the cell stays
    // empty.
    return floating > 1 ? FormatDecimals(GetTurnoverRate(Code, volume, floating, PeriodDay), 2) : "";
}

// ---- Painting

int CDayReportUnit::ValueColumns() const { return static_cast<int>(std::size(headings)) - (IsIndex || IsFhMarket); }

int CDayReportUnit::ColumnLeft(int blockLeft, int column) const
{
    // Multiplies before dividing, so rounding doesn't add up across columns. With a width of 750
    // and ten values, column 0 starts at 750 * 2 / 12 = 125 and column 1 at 187. A column equal to
    // ValueColumns() gives the block's right edge.
    return blockLeft + std::max(m_blocks.width, tableWidth) * (dateColumns + column) / (dateColumns + ValueColumns());
}

void CDayReportUnit::PaintSheet(CTextSheet& sheet)
{
    m_blocks = PaintPageFrame(sheet, "日线报表", tableWidth);
    m_blocks.rowHeight = rowHeight;
    const COLORREF color = g_scheme[SchemeAxisText];
    for (int left = 0; left < m_blocks.count * m_blocks.width; left += m_blocks.width) {
        sheet.Put(left + 2 * cellMargin, headingY, color, "时间");
        for (int column = 0; column < ValueColumns(); ++column) {
            const int x = ColumnLeft(left, column);
            sheet.PutRight(x, ColumnLeft(left, column + 1) - cellMargin, headingY, color, headings[column]);
            sheet.Fill({ x, m_blocks.top - cellMargin + 1, x + 1, LocalRect.bottom }, g_scheme[SchemeGridLines]);
        }
    }
    ForShownRows(m_blocks, [&](int index, const CRect& place) { PaintBar(sheet, static_cast<size_t>(index), place); });
}

void CDayReportUnit::PaintGround(CDC& dc)
{
    // Shades the date column of each block, from m_blocks as PaintSheet last set it.
    for (int left = 0; left < m_blocks.count * m_blocks.width; left += m_blocks.width)
        g_GdiKit.FillBox(&dc, left, m_blocks.top - cellMargin, ColumnLeft(left, 0), LocalRect.bottom, ShadedBrush);
}

void CDayReportUnit::PaintBar(CTextSheet& sheet, size_t index, const CRect& place) const
{
    const DayRecord& bar = m_bars[index];
    const COLORREF quiet = g_scheme[SchemeAxisText];
    const int y = place.top + 1;
    sheet.Put(place.left + 2 * cellMargin, y, quiet, FormatDateWithWeekday(bar.date), PanelFont, ColumnLeft(place.left, 0));
    sheet.Fill({ place.left + 1, place.bottom - 1, place.right, place.bottom }, g_scheme[SchemeGridLines]);

    int column = 0;
    const auto put = [&](COLORREF color, const std::string& value) {
        // Values must be put in the order of the headings. One beyond the last column is dropped,
        // which is how an index loses its turnover.
        if (column < ValueColumns())
            sheet.PutRight(ColumnLeft(place.left, column) + 1, ColumnLeft(place.left, column + 1) - cellMargin, y, color, value);
        ++column;
    };
    // The first bar is coloured against its own open. For futures the price colours follow the
    // earlier close, though the changes below use the settlement.
    const double before = index > 0 ? GetCloseBefore(index) : bar.open;
    for (const double price : { bar.open, bar.high, bar.low, bar.close })
        put(GetPriceColor(price, before), FormatPrice(price, PriceDecimals));

    const double reference = GetReference(index);
    const bool hasReference = IsGiven(reference);
    const auto putChange = [&](double value, int decimals) {
        // Without a reference the cell is blank but still put, so that later values keep their
        // columns.
        put(GetPriceColor(value, 0), hasReference ? FormatDecimals(value, decimals) : "");
    };
    putChange(bar.close - reference, PriceDecimals);
    putChange(hasReference ? PercentBetween(reference, bar.close) : 0, 2);
    putChange(hasReference ? PercentBetween(bar.low, bar.high, reference) : 0, 2);

    const bool hasAmount =
        !(IsExtended && Code->kind == FuturesClass) && IsGiven(Code->amountFactor); // futures keep their open interest there
    // Turns the count into lots before it is shortened for display.
    put(g_scheme[SchemeGridVolume], FormatMoney(GetScaledCount(bar) / GetBarUnitsPerLot(Code)));
    // The factor is a divisor, so it must be given; otherwise "--" shows.
    put(quiet, hasAmount ? FormatAmount(bar.amount / Code->amountFactor) : "--");
    put(quiet, FormatTurnover(index));
}
