#include "qzvframe/stock/ResultGrid.h"

#include "platform/base/Decimals.h"
#include "platform/base/Text.h"
#include "qzvframe/common/QzvPane.h"

#include <set>

namespace
{

enum Column { NumberColumn, NameColumn, FirstValueColumn };
constexpr int LeastValueWidth = 80;
constexpr std::uintptr_t IsExtracted = 1; // the data of a row's name

} // namespace

const IndicatorResult* ShownResults::Find(std::string_view indicator, std::optional<GrowthKind> growth) const
{
    const auto found =
        std::ranges::find_if(results, [&](const IndicatorResult& one) { return one.indicator == indicator && one.growth == growth; });
    return found == results.end() ? nullptr : &*found;
}

void CResultGrid::Show(std::span<const SysIndicatorRec* const> chosen, const GrowthChoices& growth, const ShownResults& shown)
{
    const bool isMultiStock = shown.stocks.size() > 1;
    const int periods = static_cast<int>(shown.periods.size());
    ResetListGrid(*this, FirstValueColumn + periods * (isMultiStock ? static_cast<int>(shown.stocks.size()) : 1));
    SetFixedColumnCount(FirstValueColumn);
    if (isMultiStock)
        WriteStockHeadings(shown);
    else
        WriteHeadings(shown);

    const std::vector<GrowthKind> kinds = growth.Kinds();
    m_rowsOfIndicator = 1 + kinds.size();
    for (const SysIndicatorRec* indicator : chosen) {
        AddRow(indicator->Key(), shown.Find(indicator->Key(), std::nullopt));
        for (const GrowthKind kind : kinds)
            AddRow(GrowthLabel(indicator->Key(), kind), shown.Find(indicator->Key(), kind));
    }
    if (growth.hasAverage && !isMultiStock)
        AddSummaryColumn("平均", true, periods);
    if (growth.hasSum && !isMultiStock)
        AddSummaryColumn("合计", false, periods);

    AutoSizeColumns();
    for (int column = NameColumn; column < GetColumnCount(); ++column)
        SetColumnWidth(column, std::max(GetColumnWidth(column), LeastValueWidth));
}

std::optional<size_t> CResultGrid::IndicatorOfRow(int row) const
{
    if (row < GetFixedRowCount() || row >= GetRowCount())
        return {};
    return static_cast<size_t>(row - GetFixedRowCount()) / m_rowsOfIndicator;
}

int CResultGrid::RowOfIndicator(size_t place) const { return GetFixedRowCount() + static_cast<int>(place * m_rowsOfIndicator); }

void CResultGrid::WriteHeadings(const ShownResults& shown)
{
    SetItem(0, NumberColumn, "序号", DT_CENTER);
    SetItem(0, NameColumn, shown.stocks.empty() ? "指标名称" : shown.stocks.front(), DT_CENTER);
    int column = FirstValueColumn;
    for (const std::string& period : shown.periods)
        SetItem(0, column++, period, DT_CENTER);
}

void CResultGrid::WriteStockHeadings(const ShownResults& shown)
{
    constexpr int periodRow = 0, stockRow = 1;
    SetFixedRowCount(stockRow + 1);
    SetItem(stockRow, NumberColumn, "序号", DT_CENTER);
    SetItem(stockRow, NameColumn, "指标名称", DT_CENTER);
    int column = FirstValueColumn;
    for (const std::string& period : shown.periods) {
        const int first = column;
        SetItem(periodRow, first, period, DT_CENTER);
        for (const std::string& stock : std::set(shown.stocks.begin(), shown.stocks.end())) // sorted, as the values are
            SetItem(stockRow, column++, stock, DT_CENTER);
        MergeFixedCells(periodRow, first, periodRow, column - 1);
    }
}

void CResultGrid::AddRow(const std::string& label, const IndicatorResult* result)
{
    const int row = InsertRow();
    SetItem(row, NumberColumn, std::to_string(row - GetFixedRowCount() + 1), DT_CENTER);
    SetItem(row, NameColumn, result ? result->Name() : label, DT_LEFT);
    if (!result)
        return;
    SetItemData(row, NameColumn, IsExtracted);
    int column = FirstValueColumn;
    for (const PeriodRow& period : result->rows) {
        for (const auto& [stock, value] : period.values)
            SetItem(row, column++, value, DT_RIGHT);
    }
}

void CResultGrid::AddSummaryColumn(std::string_view heading, bool isAverage, int periods)
{
    const int summary = InsertColumn(heading);
    for (int row = GetFixedRowCount(); row < GetRowCount(); ++row) {
        double sum = 0;
        int filled = 0;
        for (int column = FirstValueColumn; column < FirstValueColumn + periods; ++column) {
            const std::string value = GetItemText(row, column);
            sum += text::ToDouble(value);
            filled += !value.empty();
        }
        if (GetItemData(row, NameColumn) == IsExtracted)
            SetItem(row, summary, text::Fixed(isAverage && filled > 0 ? sum / filled : sum, 2), DT_RIGHT);
    }
}
