/*
 * Turns the records of one instrument into what a quote grid shows and sorts by. GridRow::Read
 * gathers the records first, and the other functions then look up the column in GridColumns, whose
 * entry has a function for text or for a number. GetCellValue prefers the text and otherwise sends
 * the number through FormatNumber and ColorOf. GetSortNumber goes the same way but gives texts a
 * number too. NoCellValue runs through all of it as the mark for a figure that isn't there.
 */
#include "data/grids/GridRow.h"

#include "data/controls/ColorScheme.h"
#include "data/grids/CellValues.h"
#include "data/grids/GridColumns.h"
#include "data/controls/PriceText.h"
#include "data/formula/signals/SignalTable.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>

namespace
{

constexpr const char* missing = "--";

// Null for a number outside the table, so the cell functions accept any column. Code that indexes
// GridColumns directly, as for statistics, needs a valid one.
const GridColumn* ColumnOf(int column)
{
    return column >= 0 && column < GridColumnCount ? &GridColumns[static_cast<size_t>(column)] : nullptr;
}

// A figure that covers 9 months gets the mark of the third quarter. Any other length gives an
// empty text, so the figure stands alone.
const char* ReportMark(float months)
{
    switch (static_cast<int>(months)) {
    case 3: return "㈠";
    case 6: return "㈡";
    case 9: return "㈢";
    case 12: return "㈣";
    default: return "";
    }
}

std::string FormatNumber(double value, NumberFormat format, const GridRow& row)
{
    switch (format) {
    case NumberFormat::Price: return FormatFloatFixed(value, row.decimals);
    case NumberFormat::Whole: return FormatDecimals(value, 0);
    case NumberFormat::Two: return FormatDecimals(value, 2);
    case NumberFormat::Three: return FormatDecimals(value, 3);
    case NumberFormat::Four: return FormatDecimals(value, 4);
    case NumberFormat::TrimmedThree: return FormatFloatTrim(static_cast<float>(value), 3);
    // Both formats with a report mark read row.code, so they must not be used with an empty row.
    // GetStatisticsFormat replaces them for that reason.
    case NumberFormat::TwoWithReport: return FormatDecimals(value, 2) + ReportMark(row.code->reportMonths);
    case NumberFormat::ThreeWithReport: return FormatDecimals(value, 3) + ReportMark(row.code->reportMonths);
    case NumberFormat::Earnings: return FormatDecimals(value, row.isDomestic ? 2 : 0);
    // Clamped first, because converting a double that doesn't fit the integer type is undefined.
    case NumberFormat::Count: return FormatVolume(static_cast<unsigned>(std::clamp(value, 0.0, 4294967295.0)));
    case NumberFormat::SignedCount: return FormatIntUnit(static_cast<int>(std::clamp(value, -2147483647.0, 2147483647.0)));
    case NumberFormat::Money: return FormatMoney(value);
    case NumberFormat::Amount: return FormatAmount(value);
    case NumberFormat::Big: return FormatBigNumber(value);
    case NumberFormat::HundredMillions: return FormatDecimals(value, 2) + "亿";
    }
    return {};
}

// Judges the written text, not the value: 0.004 written as "0.00" reads zero, "0.01" doesn't. An
// empty text counts as zero too.
bool ReadsZero(std::string_view number) { return number.find_first_not_of(" 0.") == std::string_view::npos; }

COLORREF ColorOfTrade(const GridRow& row, double volume)
{
    if (IsHighlightVolume(volume, row.code))
        return GetHighlightVolumeColor();
    // The two lowest bits tell the side: 0 takes the colour of a rise, 1 that of a fall, 2 and 3
    // the level one. A highlighted volume has been dealt with before, whatever its side.
    const int side = row.quote.flags & 3;
    return g_scheme[side == 0 ? SchemeGridRise : side == 1 ? SchemeGridFall : SchemeGridLevel];
}

// The number matters only to the rules that compare or measure it, from AgainstClose down; for the
// others, callers may pass 0.
COLORREF ColorOf(const GridRow& row, CellColor rule, double number)
{
    switch (rule) {
    case CellColor::Plain: return g_scheme[SchemeText];
    case CellColor::AsFigure: return GetFigureColor();
    case CellColor::AsName: return g_scheme[SchemeGridName];
    case CellColor::AsVolume: return g_scheme[SchemeGridVolume];
    case CellColor::AsValue: return g_scheme[SchemeGridValue];
    case CellColor::AsInfo: return g_scheme[SchemeVolume];
    case CellColor::AsRise: return g_scheme[SchemeGridRise];
    case CellColor::AsFall: return g_scheme[SchemeGridFall];
    case CellColor::AgainstClose: return GetUpDownColor(number, row.quote.prevClose);
    // Without a pair the number is compared with 0 instead of a previous close.
    case CellColor::AgainstPair: return GetUpDownColor(number, row.pair ? row.pair->quote.prevClose : 0);
    case CellColor::BySign: return GetUpDownColor(number, 0);
    case CellColor::ByRatio: return GetRatioColor(number);
    case CellColor::ByTrade: return ColorOfTrade(row, number);
    case CellColor::ByDate: return g_scheme[static_cast<int>(number) == GetHostDate() ? SchemeVolume : SchemeText];
    }
    return g_scheme[SchemeText];
}

// Depends on the order of the column ids: a column inserted between these two becomes a company
// figure, with three decimals in statistics and export.
bool IsCompanyFigure(int column) { return column >= PriceToCashColumn && column <= AdjustedNetAssetsColumn; }

// How averages and sums are written: an average of whole numbers needs decimals, and a sum needs room for more digits.
NumberFormat GetStatisticsFormat(int column)
{
    if (column == SpeedColumn)
        return NumberFormat::Price;
    if (column == VolumePerTradeColumn)
        return NumberFormat::Two;
    if (IsCompanyFigure(column) || column == IssuedSharesColumn)
        return NumberFormat::Three;
    switch (const NumberFormat usual = GridColumns[static_cast<size_t>(column)].format) {
    case NumberFormat::TwoWithReport:
    // Earnings would lose its decimals here, since the empty row of MakeStatisticsCell isn't
    // domestic.
    case NumberFormat::Earnings: return NumberFormat::Two;
    case NumberFormat::ThreeWithReport:
    case NumberFormat::TrimmedThree: return NumberFormat::Three;
    // Count stops at 4294967295, so a sum of 5000000000 would be cut off; Money takes the double
    // as it is.
    case NumberFormat::Count: return NumberFormat::Money;
    default: return usual;
    }
}

} // namespace

// Also depends on the order of the ids: whatever stands up to NameColumn is on the left.
bool IsTextOnTheLeft(int column)
{
    return column <= NameColumn || column == IndustryColumn || column == RegionColumn || column == PairCodeColumn
        || column == PairNameColumn;
}

// Only the address of the surroundings is kept, so they must outlive the row. After false, code is
// null, but quote, decimals and the flags still hold what they had before.
bool GridRow::Read(int index, const GridSurroundings& surroundings)
{
    stock = index;
    around = &surroundings;
    code = g_stockTable->GetCodeRecord(index);
    // One GridRow may be read again for many instruments. These are cleared before the first
    // return, or the order flow, days and pair of the previous instrument would stay. Whoever
    // wants a pair sets it after Read.
    extra = nullptr;
    days = nullptr;
    pair = nullptr;
    if (!code)
        return false;
    isDomestic = code->market <= Shanghai;
    isIndex = isDomestic && IsIndexRecord(code);
    decimals = GetPriceDecimals(code);
    g_stockTable->GetQuote(code, &quote, nullptr, &extended);
    // For other markets extra and days stay null; days also does when the grid has no columns over
    // many days.
    if (isDomestic) {
        extra = g_stockTable->GetCodeExtra(code->market, code->index);
        if (surroundings.withDays)
            days = g_stockTable->GetMultiDayStats(code->market, code->index);
    }
    return true;
}

bool HasSignals(const GridRow& row)
{
    constexpr int firstDays = 8; // too few bars
    return GetDaysSinceListing(row.code) >= firstDays;
}

bool HasSignalIcons(int category) { return category != CategorySignal0 && category != CategoryStrategy; }

// NoCellValue as well for an unknown column, a row without a code, and results that are infinite
// or not a number, so callers need only HasValue.
double GetCellNumber(const GridRow& row, int column)
{
    const GridColumn* which = ColumnOf(column);
    const double number = which && which->number && row.code ? which->number(row, column) : NoCellValue;
    return std::isfinite(number) ? number : NoCellValue;
}

GridCell GetCellValue(const GridRow& row, int column)
{
    GridCell cell;
    const GridColumn* which = ColumnOf(column);
    if (which && which->text && row.code) {
        // The colour comes first because the text function is handed it. The number of such a cell
        // stays NoCellValue.
        cell.color = ColorOf(row, which->color, 0);
        cell.text = which->text(row, cell.color);
        cell.isLeft = IsTextOnTheLeft(column);
        return cell;
    }
    cell.number = GetCellNumber(row, column);
    // A value implies a known column, so which needs no further check.
    if (HasValue(cell.number)) {
        cell.text = FormatNumber(cell.number, which->format, row);
        // A change of 0.004 that is written as "0.00" gets the colour of zero, so that colour and
        // text agree.
        cell.color = ColorOf(row, which->color, which->color == CellColor::BySign && ReadsZero(cell.text) ? 0 : cell.number);
        return cell;
    }
    cell.text = missing;
    cell.color = g_scheme[SchemeAxisText];
    cell.isMissing = true;
    return cell;
}

GridCell MakeStatisticsCell(int column, double value, int decimals)
{
    const GridColumn& which = GridColumns[static_cast<size_t>(column)];
    const bool isSigned = which.color == CellColor::BySign;
    // These rules would compare with a close, a pair or a trade of the row, or colour by ratio; a
    // statistics cell takes the level colour instead.
    const bool isPlain = which.color == CellColor::AgainstClose || which.color == CellColor::AgainstPair
        || which.color == CellColor::ByTrade || which.color == CellColor::ByRatio;
    // Stands in for an instrument: it has no code and no quote, only the decimals for prices.
    GridRow none {};
    none.decimals = decimals;
    GridCell cell;
    cell.number = value;
    cell.text = FormatNumber(value, GetStatisticsFormat(column), none);
    if (isSigned)
        cell.color = GetUpDownColor(ReadsZero(cell.text) ? 0 : value, 0);
    else
        cell.color = isPlain ? g_scheme[SchemeGridLevel] : ColorOf(none, which.color, value);
    return cell;
}

// The cell must be the one GetCellValue made for this row and column. Texts and dashes go out as
// shown.
std::string GetExportText(const GridRow& row, int column, const GridCell& cell)
{
    const GridColumn* which = ColumnOf(column);
    if (!which || !which->number || cell.isMissing)
        return cell.text;
    if (column == FinanceColumn)
        return FormatDecimals(cell.number, 0);
    // Comes before the formats, so these figures are written without their report mark.
    if (IsCompanyFigure(column))
        return FormatDecimals(cell.number, 3);
    switch (which->format) {
    case NumberFormat::Count:
    case NumberFormat::SignedCount:
    case NumberFormat::Money:
    case NumberFormat::Amount: return FormatDecimals(cell.number, 0);
    case NumberFormat::Big: return FormatDecimals(cell.number, 2);
    default: return std::string(text::Trim(FormatNumber(cell.number, which->format, row)));
    }
}

// ---- Sorting

static double GetSortNumberOfSignal(const GridRow& row)
{
    // Filled by the call but not used here; the slot alone is the key, and a negative slot means
    // no signal.
    bool isRecent = false;
    const int slot = HasSignalIcons(row.around->category) ? g_signalTable.FindSignalSlot(row.stock, false)
                                                          : g_signalTable.FindRecentSignal(row.stock, isRecent);
    return slot >= 0 ? slot : NoCellValue;
}

// Texts with digits, such as dates and classes, sort by those digits, other texts by their first characters.
static double GetSortNumberOfCell(const GridRow& row, int column)
{
    const std::string shown = GetCellValue(row, column).text;
    std::string digits;
    // All digits are joined, so "2024-05-17" sorts as 20240517.
    std::copy_if(shown.begin(), shown.end(), std::back_inserter(digits), [](char byte) { return byte >= '0' && byte <= '9'; });
    if (!digits.empty())
        return text::ToDouble(digits);
    double number = 0;
    // Four bytes make one number, the first weighing most: "AB" gives 65, 66, 0, 0, or 1094844416.
    // Without the cast, GBK bytes above 127 could count as negative.
    for (size_t i = 0; i < 4; ++i) // as texts of GBK stand in a dictionary
        number = number * 256 + (i < shown.size() ? static_cast<unsigned char>(shown[i]) : 0);
    return shown.empty() ? NoCellValue : number;
}

static double GetSortNumberOfFund(const GridRow& row, int column)
{
    // The region counts from 1 here. A 0 wraps round to a huge position, so the single comparison
    // below catches both ends.
    const size_t position = static_cast<size_t>(row.code->region - 1);
    if (row.isDomestic || position >= g_funds.info.size())
        return NoCellValue;
    const FundInfoRecord& fund = g_funds.info[position];
    std::string_view code;
    switch (column) {
    case FundPhaseColumn: return fund.phase;
    case FundTypeColumn: code = text::Field(fund.type); break;
    case FundProductColumn: code = text::Field(fund.product); break;
    case FundStyleColumn: code = text::Field(fund.style); break;
    default: code = text::Field(fund.company); break;
    }
    // From "A012" only "012" is converted, giving 12.
    const size_t number = code.find_first_of("0123456789"); // letters may stand before it
    return number == std::string_view::npos ? NoCellValue : text::ToDouble(code.substr(number));
}

// Texts sort by the number behind them.
static double GetSortNumberOfText(const GridRow& row, int column)
{
    switch (column) {
    // The order of the stock table, not that of the code's characters.
    case CodeColumn: return row.stock;
    case IndustryColumn: {
        const std::string code = GetIndustryText(row.code, true);
        const size_t firstDigit = code.find_first_of("0123456789");
        return firstDigit == std::string::npos ? NoCellValue : text::ToInt(std::string_view(code).substr(firstDigit));
    }
    // Only for domestic rows, since the same field serves as a fund's position or an exercise
    // style elsewhere.
    case RegionColumn: return row.isDomestic && row.code->region > 0 ? row.code->region : NoCellValue;
    case WarrantTypeColumn: return row.code->industry;
    case ExerciseStyleColumn: return row.code->region;
    case FundPhaseColumn:
    case FundTypeColumn:
    case FundProductColumn:
    case FundStyleColumn:
    case FundCompanyColumn: {
        const double number = GetSortNumberOfFund(row, column);
        // A fund without a usable number is sorted by the text its cell shows.
        return HasValue(number) ? number : GetSortNumberOfCell(row, column);
    }
    case SignalColumn: return row.around->category == CategoryStrategy ? GetSortNumberOfCell(row, column) : GetSortNumberOfSignal(row);
    default: return GetSortNumberOfCell(row, column);
    }
}

// Differs from GetCellNumber for texts and for instruments without trades. A missing trade price
// makes both change columns 0, except that ChangeColumn also needs a previous close and otherwise
// has no value.
double GetSortNumber(const GridRow& row, int column)
{
    const GridColumn* which = ColumnOf(column);
    if (!which || !row.code)
        return NoCellValue;
    if (which->text)
        return GetSortNumberOfText(row, column);
    // Without a trade today an instrument has neither risen nor fallen, and nothing was turned over.
    if ((column == PriceChangeColumn || column == ChangeColumn) && !IsGiven(cells::TradePrice(row)))
        return column == ChangeColumn && !IsGiven(row.quote.prevClose) ? NoCellValue : 0;
    // A missing opening price means no trades yet, so these rows sort as missing and not as zero.
    if ((column == VolumeColumn || column == AmountColumn || column == AveragePriceColumn) && !IsGiven(row.quote.open))
        return NoCellValue;
    return GetCellNumber(row, column);
}

double GetOrderSizeScale(const GridRow& row, int column)
{
    // Finds the first column of the group: at offset 6 the remainder is 2, so the group starts at
    // offset 4. Needs a column for which IsOrderSizeColumn holds.
    const int first = column - (column - FirstOrderSizeColumn) % 4;
    double scale = 0;
    for (int i = first; i < first + 4; ++i) {
        const double number = GetCellNumber(row, i);
        // A missing size must be skipped, or NoCellValue itself would become the largest. If all
        // four are missing or zero the result is 0, so check it before dividing by it.
        if (HasValue(number))
            scale = std::max(scale, std::fabs(number));
    }
    return scale;
}
