// Averages, sums, extremes and deviations over all rows of the list, in rows of their own below the titles.

#include "data/controls/GdiKit.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/controls/PriceText.h"
#include "data/store/RefreshChecks.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>

namespace
{

// Works out an average, sum, highest, lowest and deviation for the numeric columns of the list and
// paints the chosen ones as extra rows under the titles. CalcStatistics walks m_naturalOrder, so
// the result depends neither on the sort nor on the rows in sight. A first pass gathers the
// figures, then the averages are fixed, and a second pass measures the distance from them.
// DrawStatRows repeats this whole calculation at each painting while a row is switched on.
// ToggleStatistics flips the rows and may queue fresh quotes.
constexpr const char* names[] = { "平均值", "合计", "最大值", "最小值", "方差" };

// Columns that also hold where nothing was traded today.
bool HoldsWithoutTrade(int column)
{
    // An untraded instrument keeps its weight in the average of these columns; in others it gets
    // weight 0.
    return column >= FinanceColumn || column == PrevCloseColumn || column == EarningsRatioColumn || column == FloatSharesColumn
        || column == FloatValueColumn || column == DomesticValueColumn || column == StrengthColumn;
}

// Of dates, classes and the like neither a sum nor an average means anything.
bool HasStatistics(int column)
{
    // Both ends of a range belong to it, and the ranges rest on the numeric order of the column
    // constants: a column inserted between two ends gets statistics as well.
    constexpr std::pair<int, int> ranges[] = {
        { PrevCloseColumn, FinanceColumn },
        { TotalSharesColumn, ReferenceVolumeColumn },
        { DeliveredEarningsRatioColumn, DeliveredEarningsRatioColumn },
        { ExerciseRatioColumn, ExercisePriceColumn },
        { OpenInterestChangeColumn, VolumePerDealColumn },
        { BookSellShareColumn, BookSellShareColumn },
        { IssuedSharesColumn, IssuedSharesColumn },
        { CallPriceColumn, CallPriceColumn },
        { FirstFlowColumn, DdfColumn },
    };
    return GridColumns[static_cast<size_t>(column)].number
        && std::ranges::any_of(ranges, [column](const auto& range) { return column >= range.first && column <= range.second; });
}

// The accounts have a latest and an earliest date; a sum of dates is no figure.
bool CanShow(int column, int row) { return column != FinanceColumn || row == HighestRow || row == LowestRow; }

// By market value, if the user wants that. An instrument without shares, such as a future, then counts as 1.
double WeightOf(const GridRow& row)
{
    const int choice = g_settings.statisticsWeight;
    // Any choice but 1 and 2 leaves 0 shares, so every row weighs 1 and the average is a plain
    // one. With choice 1, a price of 10 and 500 floating shares weigh 5000.
    const double shares = choice == 1 ? row.code->floatShares : choice == 2 ? row.code->finance.totalShares : 0;
    const double value = row.CurrentPrice() * shares;
    return IsGiven(value) ? value : 1;
}

} // namespace

// A weight of 0 keeps a number out of the average, yet it still enters sum, highest and lowest.
// Adding 10 with weight 1 and 20 with weight 3 gives 70 / 4 = 17.5 as average, but 30 as sum.
void ColumnStatistics::Add(double number, double weight)
{
    // The first number replaces the starting value; otherwise a column of negative numbers could
    // show 0 as its highest. So count may only grow after both comparisons.
    highest = count ? std::max(highest, number) : number;
    lowest = count ? std::min(lowest, number) : number;
    ++count;
    weighted += number * weight;
    totalWeight += weight;
    sum += number;
}

// Needs the final average, so it may run only after all calls of Add and the division in
// CalcStatistics.
void ColumnStatistics::AddDeviation(double number)
{
    squares += (number - average) * (number - average);
    ++deviations;
}

double ColumnStatistics::Get(StatisticsRow row) const
{
    switch (row) {
    case AverageRow: return average;
    case SumRow: return sum;
    case HighestRow: return highest;
    case LowestRow: return lowest;
    // Each number counts once here, although the average is weighted: 10 and 20 around 17.5 give
    // 56.25 + 6.25 = 62.5, halved 31.25, and a root of about 5.59.
    default: return deviations ? std::sqrt(squares / deviations) : 0;
    }
}

int CHqGrid::CountStatisticsRows() const { return static_cast<int>(std::count(m_statisticsRows.begin(), m_statisticsRows.end(), true)); }

void CHqGrid::ToggleStatistics(int row)
{
    m_statisticsRows[static_cast<size_t>(row)] = !m_statisticsRows[static_cast<size_t>(row)];
    if (HasStatisticsRow(row))
        QueueStatisticsRefresh();
    Redraw();
}

// The grid only asks for quotes of the rows on the screen. Averages and sums need those of the whole list.
void CHqGrid::QueueStatisticsRefresh()
{
    constexpr int oldestQuotes = 120; // seconds
    if (HasExtendedRows())
        m_host.QueueRefresh(m_naturalOrder);
    else
        QueueAllQuotesRequestIfDue(oldestQuotes, m_host.GetWindow()->m_hWnd, m_host.UnitId);
}

// The result runs parallel to m_places: entry i belongs to the column at place i.
std::vector<ColumnStatistics> CHqGrid::CalcStatistics() const
{
    std::vector<ColumnStatistics> all(m_places.size());
    const auto eachRow = [&](const auto& action) {
        GridRow row;
        for (const int stock : m_naturalOrder) {
            if (row.Read(stock, m_around))
                action(row);
        }
    };
    eachRow([&](const GridRow& row) {
        const double weight = WeightOf(row);
        const bool isTraded = IsGiven(row.quote.last);
        for (size_t i = 0; i < m_places.size(); ++i) {
            // Columns without statistics get no value, so their count stays 0 and DrawStatRows
            // leaves the cell blank.
            const double number = HasStatistics(m_places[i].column) ? GetCellNumber(row, m_places[i].column) : NoCellValue;
            const bool isAveraged = isTraded || HoldsWithoutTrade(m_places[i].column);
            if (HasValue(number))
                all[i].Add(number, isAveraged ? weight : 0);
        }
    });
    // If nothing carried weight, the average stays 0 instead of dividing by zero.
    for (ColumnStatistics& one : all)
        one.average = one.totalWeight > 0 ? one.weighted / one.totalWeight : 0;
    if (m_statisticsRows[DeviationRow]) {
        eachRow([&](const GridRow& row) {
            for (size_t i = 0; i < m_places.size(); ++i) {
                const int column = m_places[i].column;
                // Rows that had weight 0 in the first pass are left out altogether here.
                const bool counts = HasStatistics(column) && (IsGiven(row.quote.last) || HoldsWithoutTrade(column));
                const double number = counts ? GetCellNumber(row, column) : NoCellValue;
                if (HasValue(number))
                    all[i].AddDeviation(number);
            }
        });
    }
    return all;
}

void CHqGrid::DrawStatRows(CDC* dc)
{
    if (!CountStatisticsRows())
        return;
    const std::vector<ColumnStatistics> all = CalcStatistics();
    // Only rows that are switched on move this further down, so they close up without gaps.
    int top = m_stripHeight + m_headerHeight;
    for (int row = 0; row < StatisticsRows; ++row) {
        if (!m_statisticsRows[static_cast<size_t>(row)])
            continue;
        dc->FillSolidRect({ 0, top, m_rect.Width(), top + m_rowHeight }, GetTheme().panel);
        dc->FillSolidRect({ 0, top + m_rowHeight - 1, m_rect.Width(), top + m_rowHeight }, GetTheme().line);
        for (size_t i = 0; i < m_places.size(); ++i) {
            if (m_places[i].column == NameColumn)
                DrawCellText(dc, m_places[i], top, { .text = names[row], .color = g_scheme[SchemeGridName], .isLeft = true });
            else if (all[i].count && CanShow(m_places[i].column, row))
                DrawCellText(dc, m_places[i], top,
                    MakeStatisticsCell(m_places[i].column, all[i].Get(static_cast<StatisticsRow>(row)), row == SumRow ? 2 : 3));
        }
        top += m_rowHeight;
    }
}
