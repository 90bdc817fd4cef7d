#include "data/grids/reports/IntervalReportGrid.h"

#include "data/controls/ColorScheme.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Clock.h"
#include "platform/base/SinglePrecision.h"

#include <algorithm>

namespace
{

// The first ones are the columns, in their usual order.
enum Figure : size_t {
    Reference,
    High,
    Low,
    Close,
    ChangePercent,
    AmplitudePercent,
    Volume,
    Amount,
    MarketShare,
    Turnover,
    VolumeChange,
    Change,
    Amplitude,
    FigureCount,
};

constexpr struct
{
    const char* title;
    int width;
} figureColumns[] = {
    { "前收盘", 8 }, { "最高", 8 }, { "最低", 8 }, { "收盘", 8 }, { "涨跌幅度", 9 }, { "振荡幅度", 9 }, { "成交量", 9 }, { "总金额", 9 },
    { "市场比%", 8 }, { "换手率%", 8 }, { "5日量变%", 10 },
};

constexpr struct
{
    const char* name;
    Figure first;
} columnSets[] = {
    { "涨跌幅度", ChangePercent }, { "换手率排名", Turnover }, { "量变幅度", VolumeChange }, { "振荡幅度", AmplitudePercent },
};

constexpr size_t VolumeDays = 5;

DateRange g_keptRange; // the user's choice

// How many percent a value lies above a base; no value if there is no base.
double PercentAbove(double value, double base) { return IsGiven(base) ? PercentBetween(base, value) : NoCellValue; }

// A split, bonus shares or a merge of units change how many are traded, too: each day counts in shares of the last one.
double SumVolumesUpTo(std::span<const DayRecord> bars, size_t last, std::span<const GbbqRecord> changes)
{
    double sum = 0;
    for (size_t i = last + 1 - std::min(last + 1, VolumeDays); i <= last; ++i) {
        double volume = GetScaledCount(bars[i]);
        for (const GbbqRecord& change : changes) {
            if (change.date > bars[i].date && change.date <= bars.back().date)
                volume *= change.category == GbbqExRights ? 1 + (change.bonusShares + change.rightsShares) / 10 : SharesFromOne(change);
        }
        sum += volume;
    }
    return sum;
}

// The interval ends with the last bar. The close before it is the reference, or the opening price of a share that was listed within it.
void ComputePrices(std::span<const DayRecord> bars, size_t before, size_t counted, std::span<double> figures)
{
    const size_t last = bars.size() - 1;
    const float opening = IsGiven(bars[0].close) ? bars[0].open : bars[std::min<size_t>(1, last)].open;
    figures[Reference] = before > 0 ? bars[before - 1].close : opening;
    figures[Close] = IsGiven(bars[last].close) || last == 0 ? bars[last].close : bars[last - 1].close;
    figures[Change] = figures[Close] - figures[Reference];
    figures[ChangePercent] = PercentAbove(figures[Close], figures[Reference]);
    if (counted > last)
        return;
    double high = 0, low = bars[counted].low;
    for (const DayRecord& bar : bars.subspan(counted)) {
        high = std::max<double>(high, bar.high);
        low = std::min<double>(low, bar.low);
    }
    figures[Low] = low;
    if (!IsGiven(high))
        return;
    figures[High] = high;
    figures[Amplitude] = high - low;
    figures[AmplitudePercent] = PercentAbove(high, low);
}

TableCell MakeTwoLineCell(TableCell upper, TableCell lower)
{
    if (upper.shown.isMissing)
        return upper;
    upper.lower = lower.shown.isMissing ? GridCell() : lower.shown;
    upper.exported = lower.exported;
    return upper;
}

} // namespace

// ---- Choices

DateRange CIntervalReportGrid::GetDateRange()
{
    constexpr int usualDays = 15;
    const int tradingDate = g_nHostToday > 0 ? g_nHostToday : GetTodayDateInt();
    return g_keptRange.end ? g_keptRange : DateRange { AddDays(tradingDate, -usualDays), tradingDate };
}

void CIntervalReportGrid::KeepDateRange(const DateRange& range) { g_keptRange = range; }

void CIntervalReportGrid::SetDateRange(const DateRange& range)
{
    const DayBars calendar = ReadCalendar();
    if (calendar.empty())
        return;
    const int start = FindTradingDay(calendar, range.start);
    KeepDateRange({ start, std::max(start, range.end) });
    Recalculate();
}

void CIntervalReportGrid::SetColumnSet(int set)
{
    if (set < 0 || set >= ColumnSetCount)
        return;
    m_columnSet = set;
    ArrangeColumns();
    SortRows();
    ResetPosition();
    Redraw();
}

void CIntervalReportGrid::ArrangeColumns()
{
    m_order = { columnSets[m_columnSet].first };
    for (size_t figure = 0; figure < std::size(figureColumns); ++figure) {
        if (figure != m_order.front())
            m_order.push_back(figure);
    }
    ResetColumns();
    for (const size_t figure : m_order)
        m_columns.push_back({ figureColumns[figure].title, figureColumns[figure].width });
    m_sort = { FirstFigureColumn, true };
    m_hasTwoLines = true;
}

// ---- Computing

size_t CIntervalReportGrid::Prepare()
{
    m_range = GetDateRange();
    ArrangeColumns();
    return FigureCount;
}

void CIntervalReportGrid::RefreshSources(int)
{
    for (const int market : { Shenzhen, Shanghai }) {
        double& sum = m_marketAmounts[static_cast<size_t>(market)] = 0;
        for (const DayRecord& bar : ReadIndexBars(market))
            sum += bar.date >= m_range.start && bar.date <= m_range.end ? bar.amount : 0;
    }
}

void CIntervalReportGrid::ComputeInstrument(const CodeRecord& code, std::span<double> figures)
{
    DayBars all = ReadDayBars(&code);
    const size_t start = CountBarsBefore(all, m_range.start), end = CountBarsUpTo(all, m_range.end);
    if (start >= end)
        return;
    const size_t before = std::min(start, VolumeDays);
    const std::span<DayRecord> bars = std::span(all).subspan(start - before, end - start + before);
    const size_t counted = before == 0 && !IsGiven(bars[0].close) ? 1 : before;
    if (code.floatShares > 1)
        figures[Turnover] = SumTurnover(code, bars.subspan(counted));
    const std::vector<GbbqRecord> changes =
        g_settings.adjustedHistory ? g_stockTable->GetCapitalChanges(&code, true) : std::vector<GbbqRecord>();
    if (const double atEnd = SumVolumesUpTo(bars, bars.size() - 1, changes); IsGiven(atEnd) && counted + 1 < bars.size())
        figures[VolumeChange] = PercentAbove(atEnd, SumVolumesUpTo(bars, counted, changes));
    if (g_settings.adjustedHistory)
        AdjustDayBars(code, bars);
    ComputePrices(bars, before, counted, figures);

    double volume = 0, amount = 0;
    for (const DayRecord& bar : bars.subspan(counted)) {
        volume += GetScaledCount(bar);
        amount += bar.amount;
    }
    figures[Volume] = volume / GetBarUnitsPerLot(&code);
    figures[Amount] = amount;
    if (const double ofMarket = m_marketAmounts[code.market == Shenzhen ? Shenzhen : Shanghai]; IsGiven(ofMarket))
        figures[MarketShare] = amount / ofMarket * 100;
}

// ---- Showing

double CIntervalReportGrid::GetSortNumber(int stock, int column) const
{
    return GetFigure(stock, m_order[static_cast<size_t>(column - FirstFigureColumn)]);
}

TableCell CIntervalReportGrid::GetFigureCell(const CodeRecord& code, int stock, int column) const
{
    const double value = GetSortNumber(stock, column);
    const auto plain = [&code](double number) { return MakeNumberCell(number, GetPriceDecimals(&code), g_scheme[SchemeGridLevel]); };
    switch (m_order[static_cast<size_t>(column - FirstFigureColumn)]) {
    case ChangePercent: return MakeTwoLineCell(plain(GetFigure(stock, Change)), MakeSignedCell(value, 2, true));
    case AmplitudePercent: return MakeTwoLineCell(plain(GetFigure(stock, Amplitude)), MakeNumberCell(value, 2, g_scheme[SchemeText], true));
    case Volume: return MakeVolumeCell(value);
    case Amount: return MakeAmountCell(value);
    default: return plain(value);
    }
}

CGridUnitBase::Heading CIntervalReportGrid::GetHeading() const
{
    const std::string dates = FormatDateWithWeekday(m_range.start) + " - " + FormatDateWithWeekday(m_range.end);
    return { { std::string("区间分析报表--") + columnSets[m_columnSet].name, " 市场:", GetTitle(), " 区间:", dates }, Hint };
}

std::vector<CReportGrid::MenuLine> CIntervalReportGrid::GetMenuLines() const
{
    std::vector<MenuLine> lines = { { CommandOpen, "打开" }, { CommandChooseInterval, "选择区间" }, {} };
    for (int set = 0; set < ColumnSetCount; ++set)
        lines.push_back({ CommandRangeChangeReport + set, columnSets[set].name });
    lines.insert(lines.end(), { {}, { CommandBatchOperate, "批量操作" } });
    return lines;
}
