/*
 * Adapts the general grid to the sector windows: equal numbers of fixed rows and columns, a least
 * column width, a delete menu and the export. The command ids come from the owning pane, which is
 * also the parent that receives them.
 */
#include "qzvframe/sector/SectorGrid.h"

#include "platform/ui/Menu.h"
#include "qzvframe/common/ExcelExport.h"
#include "qzvframe/common/QzvPane.h"

namespace
{

constexpr int LeastColumnWidth = 50;

} // namespace

void CSectorGrid::Create(CWnd* pane, int id, int fixedCount)
{
    CGridCtrl::Create({}, pane, id);
    SetFont(&PaneFont());
    SetListMode();
    SetFixedColumnCount(fixedCount);
    SetFixedRowCount(fixedCount);
}

void CSectorGrid::Reshape(int rows, int columns)
{
    UnMergeAllFixedCells();
    ClearSelection();
    // The arguments count data cells only: with 2 fixed rows, 10 rows make a grid of 12.
    SetRowCount(GetFixedRowCount() + rows);
    SetColumnCount(GetFixedColumnCount() + columns);
}

void CSectorGrid::FitColumns()
{
    AutoSizeColumns();
    // Widens only what fitting left too narrow: 30 becomes 50, while 80 stays.
    for (int column = 0; column < GetColumnCount(); ++column)
        SetColumnWidth(column, std::max(GetColumnWidth(column), LeastColumnWidth));
}

void CSectorGrid::OpenMenu(bool isOnIndicator)
{
    // Just one pair of commands is enabled, depending on whether the click was on an indicator or
    // on a sector.
    const unsigned indicatorState = isOnIndicator ? MF_ENABLED : MF_GRAYED;
    const unsigned sectorState = isOnIndicator ? MF_GRAYED : MF_ENABLED;
    CMenu menu;
    menu.AppendMenu(indicatorState, m_commands.deleteIndicator, "删除当前指标");
    menu.AppendMenu(indicatorState, m_commands.deleteAllIndicators, "删除全部指标");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(sectorState, m_commands.deleteSector, "删除当前板块");
    menu.AppendMenu(sectorState, m_commands.deleteAllSectors, "删除全部板块");
    CPoint at;
    GetCursorPos(&at);
    menu.TrackPopupMenu(TPM_LEFTBUTTON, at.x, at.y, GetParent());
}

void CSectorGrid::Export(bool isFetching, std::string_view fileName)
{
    ExportGrid(GetParent(), *this, isFetching, fileName, "纵比分析数据");
}
