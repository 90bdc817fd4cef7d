/*
 * Fills a report with each instrument's rises in per cent and shows them less the rises of one
 * base instrument. Prepare lays out the columns, RefreshSources sets the date of the newest bars
 * and computes the base, and ComputeInstrument turns day bars into figures. GetSortNumber serves
 * both sorting and cells, so the order of the rows agrees with what they show. The base is an
 * index into the stock table, or -1 for none, and has to follow when the table is renumbered.
 */
#include "data/grids/reports/StrengthReportGrid.h"

#include "data/controls/ColorScheme.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <cmath>

// ---- The base

void CStrengthReportGrid::SetCategory(int block, int category)
{
    m_base = IsSpecialCategory(category) ? -1 : g_stockTable->GetCodeIndex("999999", Shanghai);
    CInstrumentReport::SetCategory(block, category);
}

// One without a row has no figures yet, and those of the rows are of an earlier hour.
void CStrengthReportGrid::SetBase(int stock)
{
    m_base = stock;
    // Close is set whenever an instrument has any bars, while Today stays empty for a suspended
    // one, so Close tells whether the stock has been computed.
    HasValue(GetFigure(stock, Close)) ? Redraw() : ReadListAgain();
}

void CStrengthReportGrid::SetBaseToCurrent()
{
    if (GetCurrentItem() >= 0)
        SetBase(GetCurrentItem());
}

void CStrengthReportGrid::Renumber(const Numbering& numberOf)
{
    m_base = m_base < 0 ? -1 : numberOf(m_base);
    CInstrumentReport::Renumber(numberOf);
}

// ---- Computing

size_t CStrengthReportGrid::Prepare()
{
    constexpr int width = 7, priceWidth = 8, amountWidth = 9;
    ResetColumns();
    // The titles must keep the order of the Figure enum, because a cell's figure is its column
    // less FirstFigureColumn: today, 5 spans, 5 from the year to the close and the amount make 12.
    m_columns.push_back({ "今日强", width });
    for (const int days : g_settings.rangeDays)
        m_columns.push_back({ text::Format("%d日强", days), width });
    for (const char* title : { "年强度", "开盘", "最高", "最低", "收盘" })
        m_columns.push_back({ title, priceWidth });
    m_columns.push_back({ "总金额", amountWidth });
    m_sort = {};
    return FigureCount;
}

void CStrengthReportGrid::RefreshSources(int)
{
    // Set before the base is computed, since ComputeInstrument compares the last bar with this
    // date.
    m_date = FindLastTradingDay(g_nHostToday);
    if (const CodeRecord* base = g_stockTable->GetCodeRecord(m_base))
        ComputeFigures(*base);
}

void CStrengthReportGrid::ComputeInstrument(const CodeRecord& code, std::span<double> figures)
{
    constexpr int enoughBars = 400; // more than a year has, and than the longest span
    constexpr int oneYear = 10000;  // in a date
    DayBars bars = ReadDayBars(&code, enoughBars);
    if (bars.empty())
        return;
    if (g_settings.adjustedHistory)
        AdjustDayBars(code, bars);
    const DayRecord& last = bars.back();
    const auto riseFrom = [&](double before) { return IsGiven(std::fabs(before)) ? PercentBetween(before, last.close) : NoCellValue; };
    // Takes the close that many bars before the last: with 100 bars and 5 days, index 94. Too
    // short a history gives 0, which riseFrom turns into no value.
    const auto riseOver = [&](size_t days) { return riseFrom(days < bars.size() ? bars[bars.size() - 1 - days].close : 0); };
    if (last.date >= m_date) // else it is suspended
        figures[Today] = riseFrom(GetCloseBefore(code, bars, bars.size() - 1));
    for (size_t span = 0; span < std::size(g_settings.rangeDays); ++span)
        figures[FirstSpan + span] = riseOver(static_cast<size_t>(g_settings.rangeDays[span]));
    // The span is chosen so that riseOver lands on the last bar before the same date a year ago:
    // of 300 bars with 58 earlier, 242 days lead to index 57. With none earlier the span is the
    // whole history and there is no value.
    figures[Year] = riseOver(bars.size() - CountBarsBefore(bars, last.date - oneYear));
    figures[Open] = last.open;
    figures[High] = last.high;
    figures[Low] = last.low;
    figures[Close] = last.close;
    figures[Amount] = last.amount;
}

// ---- Showing

// Rows keep how much each instrument has risen. What the base has risen is subtracted only here, so another base needs no new
// computation.
double CStrengthReportGrid::GetSortNumber(int stock, int column) const
{
    const size_t figure = static_cast<size_t>(column - FirstFigureColumn);
    const double own = GetFigure(stock, figure), ofBase = GetFigure(m_base, figure);
    // Only the rises up to Year are relative. A rise of 5 against the base's 2 gives 3; without a
    // figure of the base the instrument's own rise is shown.
    const bool isRelative = figure <= Year && HasValue(own) && HasValue(ofBase);
    return isRelative ? own - ofBase : own;
}

TableCell CStrengthReportGrid::MakeCell(const CodeRecord& code, size_t figure, double value)
{
    if (figure <= Year)
        return MakeSignedCell(value, 2);
    return figure == Amount ? MakeAmountCell(value) : MakeNumberCell(value, GetPriceDecimals(&code), g_scheme[SchemeGridLevel]);
}

TableCell CStrengthReportGrid::GetFigureCell(const CodeRecord& code, int stock, int column) const
{
    return MakeCell(code, static_cast<size_t>(column - FirstFigureColumn), GetSortNumber(stock, column));
}

std::vector<TableCell> CStrengthReportGrid::GetBaseLine() const
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(m_base);
    if (!code)
        return {};
    std::vector<TableCell> cells;
    for (int column = 0; column < FirstFigureColumn; ++column)
        cells.push_back(GetCell(m_base, column));
    // Reads the base's own rises directly, as GetSortNumber would subtract them from themselves
    // and give 0.
    for (size_t figure = 0; figure < FigureCount; ++figure)
        cells.push_back(MakeCell(*code, figure, GetFigure(m_base, figure)));
    return cells;
}

CGridUnitBase::Heading CStrengthReportGrid::GetHeading() const
{
    const char* base = g_stockTable->GetNameByIndex(m_base);
    return { { "强弱分析报表", " 市场:", GetTitle(), " 日期:", FormatDateWithWeekday(m_date), " 基准:", base ? base : "无" }, Hint };
}

std::vector<CReportGrid::MenuLine> CStrengthReportGrid::GetMenuLines() const
{
    return {
        { CommandOpen, "打开" },
        {},
        { CommandMakeBase, "设为基准" },
        { CommandChooseBase, "选择基准品种" },
        { CommandStrengthDays, "设定强度参数" },
        {},
        { CommandBatchOperate, "批量操作" },
    };
}
