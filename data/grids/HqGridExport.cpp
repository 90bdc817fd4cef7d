// The grid as a file: its texts separated by tabs, or its picture.

#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "data/store/blocks/BlockCategories.h"

namespace
{

std::string CellOf(const GridRow& row, int column, bool asSheet)
{
    const GridCell cell = GetCellValue(row, column);
    const std::string shown(text::Trim(GetExportText(row, column, cell)));
    return asSheet ? GetSheetText(cell, shown, column == CodeColumn || column == PairCodeColumn) : shown;
}

} // namespace

std::string CHqGrid::GetExportHead(bool) const
{
    std::string line;
    for (const ColumnPlace& place : m_places)
        line += GetColumnTitle(place.column, false) + '\t';
    return line + LineEnd;
}

std::string CHqGrid::GetExportLine(int number, bool asSheet) const
{
    GridRow row, pair;
    if (!ReadRow(number - GetFirstRow(), row, pair))
        return {};
    std::string line;
    for (const ColumnPlace& place : m_places)
        line += CellOf(row, place.column, asSheet) + '\t';
    return line + LineEnd;
}

// Only the rows on the screen have quotes of this moment.
bool CHqGrid::PrepareAllRows()
{
    if (!IsLinkUp())
        ShowMessageBox(m_host.GetWindow()->m_hWnd, "行情没有连接，写出的是最后收到的行情。", MB_ICONINFORMATION);
    if (!RefreshQuotesOf(GetAhMode() ? GetRowsWithPairs() : m_rows))
        return false;
    QueueFlowHistory();
    if ((HasFlowStatistics() || HasFlowOfDays()) && !RefreshAllStatistics()) // waits for all that was asked for before it, too
        return false;
    if (m_kind == FlowManyDaysKind)
        UpdateMultiDayStats();
    SortRows(); // the host has ordered only the pages that were looked at
    Redraw();
    return true;
}

void CHqGrid::Export() { RunExport(*m_host.GetWindow(), m_host.GetCategoryTitle()); }
