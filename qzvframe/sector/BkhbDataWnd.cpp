/*
 * Shows the chosen sectors as rows against columns of indicator and parameter, and passes the
 * buttons and the grid's menu on to the two choosing panes, which hold the choices. A change of
 * indicators comes in through LayoutColumns, which takes a new copy of the columns; changed
 * sectors and new figures come through ShowResults, which keeps that copy. Both end in FillGrid,
 * which reads the sectors afresh. The panes are held by reference and must outlive this one.
 */
#include "qzvframe/sector/BkhbDataWnd.h"

#include "platform/ui/Splitter.h"
#include "qzvframe/common/QzvContainer.h"
#include "qzvframe/sector/SectorIds.h"

#include <utility>

namespace
{

enum Row { HeadingRow, FirstSectorRow };
// NoColumn lies below every real column, so it fails the test for a value column in LayoutColumns
// and matches no heading in MarkHeading.
enum Column { NoColumn = -1, NameColumn, FirstValueColumn };

constexpr COLORREF MarkedHeading = RGB(221, 75, 0);

} // namespace

BEGIN_MESSAGE_MAP(CBkhbDataWnd, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_MESSAGE(WM_BKHB_SECTORS_CHANGED, OnSectorsChanged)
    ON_NOTIFY(NM_CLICK, BkhbGridId, OnGridClick)
    ON_NOTIFY(NM_RCLICK, BkhbGridId, OnGridRightClick)
    ON_COMMAND(BkhbDataTab, OnDataTab)
    ON_COMMAND(BkhbFetch, FetchData)
    ON_COMMAND(BkhbExport, ExportExcel)
    ON_COMMAND(BkhbNewTemplate, NewTemplate)
    ON_COMMAND(BkhbSaveTemplate, SaveTemplate)
    ON_COMMAND(BkhbDeleteTemplate, DeleteTemplate)
    ON_COMMAND(BkhbDeleteIndicator, DeleteIndicator)
    ON_COMMAND(BkhbDeleteAllIndicators, DeleteAllIndicators)
    ON_COMMAND(BkhbDeleteSector, DeleteSector)
    ON_COMMAND(BkhbDeleteAllSectors, DeleteAllSectors)
END_MESSAGE_MAP()

CBkhbDataWnd::CBkhbDataWnd(CBkhbTreeWnd& indicators, CBkWnd& sectors, CStaticSplitterWnd& splitter)
    : CQzvPane("CBkhbDataWnd"), m_indicators(indicators), m_sectors(sectors), m_splitter(splitter),
      m_defaults({ BkhbUseDefaultsId, BkhbDefaultPeriodId, BkhbDefaultDateId }),
      m_grid({ BkhbDeleteIndicator, BkhbDeleteAllIndicators, BkhbDeleteSector, BkhbDeleteAllSectors })
{}

int CBkhbDataWnd::OnCreate(CREATESTRUCT*)
{
    // The message needs the window's handle, which the constructor does not have yet. The
    // indicator pane must know this pane before the first indicator is chosen.
    m_sectors.SetNotify(m_hWnd, WM_BKHB_SECTORS_CHANGED);
    m_indicators.SetDataPane(*this);
    m_buttons.Create(this, {
        { BkhbFetch, "提取数据" },
        { BkhbExport, "数据导出" },
        { BkhbNewTemplate, "新建模板" },
        { BkhbSaveTemplate, "保存模板" },
        { BkhbDeleteTemplate, "删除模板" },
    });
    m_defaults.Create(this);
    m_grid.Create(this, BkhbGridId, FirstValueColumn);
    m_grid.SetHeaderSort();
    m_grid.hint = "双击左侧的指标和板块，再点“提取数据”。";
    m_tabBar = CreateTabBar(this, BkhbViewTabsId, { { "数据", BkhbDataTab } });
    m_tabBar->SetStyle(CSwitchEx::BelowPage);
    ShowResults();
    return 0;
}

void CBkhbDataWnd::OnSize(unsigned, int width, int height)
{
    // The tab bar is made after the buttons, the parameter bar and the grid, so once it exists
    // they do too. An earlier size message has nothing to place.
    if (!m_tabBar)
        return;
    const int top = m_defaults.Place(m_buttons.GetRight(), width);
    // The bottom never rises above the top: with the top at 60 and only 40 left above the tab bar,
    // the grid gets a height of zero, not a negative one.
    const CRect content(0, top, width, std::max(top, height - TabBarHeight));
    m_grid.MoveWindow(content);
    m_tabBar->MoveWindow(0, content.bottom, width, TabBarHeight);
}

// ---- Buttons

void CBkhbDataWnd::OnDataTab() { m_splitter.SetSplitterPos(CQzvContainer::LeftColumnWidth(m_splitter.GetClientRect().Width())); }

void CBkhbDataWnd::FetchData() { m_indicators.FetchData(); }

void CBkhbDataWnd::ExportExcel() { m_grid.Export(m_indicators.IsFetching(), "板块横比"); }

void CBkhbDataWnd::NewTemplate()
{
    // The sectors go first, since DeleteAllIndicators refills the grid and reads the selection in
    // doing so.
    m_sectors.RemoveAllSectors();
    DeleteAllIndicators();
}

void CBkhbDataWnd::SaveTemplate() { m_indicators.SaveTemplate(); }

void CBkhbDataWnd::DeleteTemplate() { m_indicators.DeleteTemplate(); }

// ---- The grid

LRESULT CBkhbDataWnd::OnSectorsChanged(WPARAM, LPARAM)
{
    ShowResults();
    return 0;
}

// The sorted column may have moved, or gone.
void CBkhbDataWnd::LayoutColumns()
{
    // The sort column is a number that counts in the old columns, so these are kept to tell which
    // value it meant. Column 3 meant before[2]; if a column to its left was removed, the value is
    // found at 1 and the sort moves to column 2.
    const std::vector<ComparedValue> before = std::exchange(m_columns, m_indicators.GetColumns());
    int sorted = m_grid.GetSortColumn();
    if (sorted >= FirstValueColumn) {
        const auto found = std::ranges::find(m_columns, before.at(sorted - FirstValueColumn));
        sorted = found == m_columns.end() ? NoColumn : FirstValueColumn + static_cast<int>(found - m_columns.begin());
    }
    FillGrid(sorted);
    MarkHeading(sorted);
}

void CBkhbDataWnd::ShowResults() { FillGrid(m_grid.GetSortColumn()); }

void CBkhbDataWnd::FillGrid(int sortedColumn)
{
    const bool isAscending = m_grid.GetSortAscending();
    m_sectorKeys = m_sectors.GetSelection();
    m_grid.ClearSortMark();
    m_grid.Reshape(static_cast<int>(m_sectorKeys.size()), static_cast<int>(m_columns.size()));

    m_grid.SetItem(HeadingRow, NameColumn, "板块名称", DT_CENTER);
    for (int at = 0; at < std::ssize(m_columns); ++at)
        m_grid.SetItem(HeadingRow, FirstValueColumn + at, m_columns[at].Heading(), DT_LEFT);
    for (int place = 0; place < std::ssize(m_sectorKeys); ++place) {
        const std::string& sector = m_sectorKeys[place];
        const int row = FirstSectorRow + place;
        m_grid.SetItem(row, NameColumn, m_sectors.GetShownName(sector), DT_LEFT);
        // The sector at place 2 is written to row 3; should the sort bring it to row 1, the cell
        // still says 2.
        m_grid.SetItemData(row, NameColumn, place);
        int column = FirstValueColumn;
        for (const auto& [indicator, parameter] : m_columns)
            m_grid.SetItem(row, column++, m_indicators.ValueOf(indicator->Key(), sector, parameter), DT_RIGHT);
    }
    m_grid.SortItems(sortedColumn, isAscending);
    m_grid.FitColumns();
}

void CBkhbDataWnd::OnGridClick(NMHDR* header, LRESULT*)
{
    const auto& cell = *reinterpret_cast<const NM_GRIDVIEW*>(header);
    MarkHeading(cell.iRow == HeadingRow ? cell.iColumn : NoColumn);
}

void CBkhbDataWnd::MarkHeading(int marked)
{
    // Every value heading is coloured anew, so the old mark goes without having been remembered.
    for (int column = FirstValueColumn; column < m_grid.GetColumnCount(); ++column)
        m_grid.SetItemFgColour(HeadingRow, column, column == marked ? MarkedHeading : SchemeColor);
}

// ---- The grid's menu

void CBkhbDataWnd::OnGridRightClick(NMHDR* header, LRESULT*)
{
    const auto& cell = *reinterpret_cast<const NM_GRIDVIEW*>(header);
    if (cell.iRow == HeadingRow && cell.iColumn >= FirstValueColumn) {
        // Kept before the menu opens, for DeleteIndicator to use. It is a copy, so it does not
        // depend on m_columns staying as it is.
        m_clickedColumn = m_columns.at(cell.iColumn - FirstValueColumn);
        m_grid.SelectColumn(cell.iColumn);
        m_grid.OpenMenu(true);
    } else if (cell.iRow >= FirstSectorRow && cell.iColumn == NameColumn) {
        m_clickedSector = m_sectorKeys.at(m_grid.GetItemData(cell.iRow, NameColumn));
        m_grid.OpenMenu(false);
    }
}

void CBkhbDataWnd::DeleteIndicator()
{
    // Takes away one parameter, not the whole indicator: with 20101231 and 20111231 chosen,
    // removing the first leaves the second column standing.
    m_indicators.RemoveColumn(m_clickedColumn);
    LayoutColumns();
}

void CBkhbDataWnd::DeleteAllIndicators()
{
    m_indicators.NewTemplate();
    LayoutColumns();
}

void CBkhbDataWnd::DeleteSector()
{
    // The sector pane's message is meant for added sectors, so a removal refills the grid itself.
    m_sectors.RemoveSector(m_clickedSector);
    ShowResults();
}

void CBkhbDataWnd::DeleteAllSectors()
{
    m_sectors.RemoveAllSectors();
    m_indicators.DropResults();
    ShowResults();
}
