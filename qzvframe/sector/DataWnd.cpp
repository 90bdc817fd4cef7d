/*
 * Spreads three dimensions, indicators, sectors and periods, over a flat grid: the layout picked
 * by Style puts one down the rows and nests the other two across the columns. LayoutGrid copies
 * the choices of both panes into m_headings and writes the grid from that copy, finding the
 * headings of each cell with HeadingAt. ShowResults then builds the chart from the same copy, so
 * the headings must be read before the series are built.
 */
#include "qzvframe/sector/DataWnd.h"

#include "qzvframe/sector/SectorIds.h"
#include "qzvframe/sector/TreeWnd.h"

namespace
{

constexpr CChartDataPane::Setup BkzbDataPane {
    .className = "CDataWnd",
    .tabBarId = BkzbViewTabsId,
    .dataCommand = BkzbDataTab,
    .chartCommand = BkzbChartTab,
    .chartSettingsId = BkzbChartSettings,
    .saveChartId = BkzbSaveChart,
};

enum Row { GroupRow, MemberRow, FirstValueRow };
enum Column { NumberColumn, NameColumn, FirstValueColumn };

std::string FormatPeriod(const std::string& period)
{
    // "20101231" becomes "2010-12-31"; the cuts rely on the check before them, and anything else
    // shows as "--".
    return IsReportPeriod(period) ? period.substr(0, 4) + "-" + period.substr(4, 2) + "-" + period.substr(6) : "--";
}

} // namespace

// By GridStyle.
const CDataWnd::Layout CDataWnd::Layouts[] = {
    { Periods, Indicators, Sectors, "时间" },
    { Sectors, Indicators, Periods, "板块名" },
    { Sectors, Periods, Indicators, "板块名" },
    { Indicators, Periods, Sectors, "指标名" },
};

BEGIN_MESSAGE_MAP(CDataWnd, CChartDataPane)
    ON_WM_CREATE()
    ON_MESSAGE(WM_BKZB_SECTORS_CHANGED, OnSectorsChanged)
    ON_NOTIFY(NM_RCLICK, BkzbGridId, OnGridRightClick)
    ON_COMMAND(BkzbFetch, FetchData)
    ON_COMMAND(BkzbExport, ExportExcel)
    ON_COMMAND(BkzbNewTemplate, NewTemplate)
    ON_COMMAND(BkzbSaveTemplate, SaveTemplate)
    ON_COMMAND(BkzbDeleteTemplate, DeleteTemplate)
    ON_COMMAND(BkzbChoosePeriods, ChooseReportPeriods)
    ON_COMMAND(BkzbChooseStyle, ChooseStyle)
    ON_COMMAND(BkzbDeleteIndicator, DeleteIndicator)
    ON_COMMAND(BkzbDeleteAllIndicators, DeleteAllIndicators)
    ON_COMMAND(BkzbDeleteSector, DeleteSector)
    ON_COMMAND(BkzbDeleteAllSectors, DeleteAllSectors)
END_MESSAGE_MAP()

CDataWnd::CDataWnd(CTreeWnd& indicators, CBkWnd& sectors, CStaticSplitterWnd& splitter)
    : CChartDataPane(BkzbDataPane, splitter), m_indicators(indicators), m_sectors(sectors),
      m_grid({ BkzbDeleteIndicator, BkzbDeleteAllIndicators, BkzbDeleteSector, BkzbDeleteAllSectors })
{}

int CDataWnd::OnCreate(CREATESTRUCT*)
{
    m_sectors.SetNotify(m_hWnd, WM_BKZB_SECTORS_CHANGED);
    m_indicators.SetDataPane(*this);
    m_grid.Create(this, BkzbGridId, FirstValueColumn);
    m_grid.hint = "双击左侧的指标和板块，再点“提取数据”。";
    CreateViews(m_grid, {
        { BkzbFetch, "提取数据" },
        { BkzbExport, "数据导出" },
        { BkzbNewTemplate, "新建模板" },
        { BkzbSaveTemplate, "保存模板" },
        { BkzbDeleteTemplate, "删除模板" },
        { BkzbChoosePeriods, "选择报告期" },
        { BkzbChooseStyle, "样式选择" },
        { BkzbChartSettings, "图形设置" },
        { BkzbSaveChart, "图形保存" },
    });
    ResetGrid();
    return 0;
}

// ---- Buttons

void CDataWnd::FetchData() { m_indicators.FetchData(); }

void CDataWnd::ExportExcel() { m_grid.Export(m_indicators.IsFetching(), "板块纵比"); }

void CDataWnd::NewTemplate()
{
    m_sectors.RemoveAllSectors();
    m_indicators.NewTemplate();
    // This empties the headings, so BuildSeries finds no pair and hands the chart an empty list.
    ResetGrid();
    BuildSeries();
}

void CDataWnd::SaveTemplate() { m_indicators.SaveTemplate(); }

void CDataWnd::DeleteTemplate() { m_indicators.DeleteTemplate(); }

void CDataWnd::ChooseReportPeriods() { m_indicators.ChooseReportPeriods(); }

void CDataWnd::ChooseStyle()
{
    CDataWndStyle dialog(this, Style);
    const HWND window = m_hWnd; // the page may be closed while the dialog is open
    if (dialog.DoModal() != IDOK || !IsWindow(window))
        return;
    // Style is an index into Layouts, so the radio buttons, GridStyle and that table must keep one
    // order. The chart does not depend on it and is not rebuilt.
    Style = dialog.Style;
    LayoutGrid();
}

// ---- The grid

LRESULT CDataWnd::OnSectorsChanged(WPARAM, LPARAM)
{
    // The chart is left alone; a sector just added can join it only with the next ShowResults.
    LayoutGrid();
    return 0;
}

void CDataWnd::ShowResults()
{
    LayoutGrid();
    BuildSeries();
}

void CDataWnd::ResetGrid()
{
    m_headings = {};
    WriteHeadings();
    // Replaces the title of the current style, which WriteHeadings has just written; the next
    // LayoutGrid puts that one back.
    m_grid.SetItem(MemberRow, NameColumn, Layouts[PeriodsDown].rowsTitle, DT_CENTER);
    m_grid.FitColumns();
}

void CDataWnd::LayoutGrid()
{
    // The order matters. WriteHeadings sizes the grid by the headings just read, and WriteValues
    // looks up every cell within that size; if the two were out of step, at() in HeadingAt could
    // throw.
    ReadHeadings();
    WriteHeadings();
    WriteValues();
    m_grid.FitColumns();
}

void CDataWnd::ReadHeadings()
{
    m_headings = {};
    for (const std::string& key : m_indicators.GetIndicatorKeys())
        m_headings[Indicators].push_back({ key, key });
    for (const std::string& key : m_sectors.GetSelection())
        m_headings[Sectors].push_back({ key, m_sectors.GetShownName(key) });
    for (const std::string& period : m_indicators.GetPeriods())
        m_headings[Periods].push_back({ period, FormatPeriod(period) });
}

const CDataWnd::Heading& CDataWnd::HeadingAt(Dimension dimension, int row, int column) const
{
    // Callers get a reference, so the empty heading must outlive the call.
    static const Heading none;
    const Layout& layout = Layouts[Style];
    const std::vector<Heading>& headings = m_headings[dimension];
    if (headings.empty())
        return none;
    if (dimension == layout.rows)
        return headings.at(row - FirstValueRow);

    // Take two periods as groups of three sectors: column 6 is place 4, and 4 / 3 = 1 and 4 % 3 =
    // 1 give the second period and the second sector. With no members chosen the width counts as
    // 1, which gives each group one column and avoids a division by zero.
    const size_t place = column - FirstValueColumn;
    const size_t groupWidth = std::max<size_t>(m_headings[layout.members].size(), 1);
    return headings.at(dimension == layout.groups ? place / groupWidth : place % groupWidth);
}

void CDataWnd::WriteHeadings()
{
    const Layout& layout = Layouts[Style];
    const auto count = [this](Dimension dimension) { return static_cast<int>(m_headings[dimension].size()); };
    const int groups = count(layout.groups);
    const int members = count(layout.members);
    // Two groups of three members make 6 columns. If one side is empty the product would be 0, so
    // the sum is taken, and 0 + 3 still shows the three that are chosen.
    m_grid.Reshape(count(layout.rows), groups > 0 && members > 0 ? groups * members : groups + members);

    m_grid.SetItem(MemberRow, NumberColumn, "序号", DT_CENTER);
    m_grid.SetItem(MemberRow, NameColumn, layout.rowsTitle, DT_CENTER);
    for (int column = FirstValueColumn; column < m_grid.GetColumnCount(); ++column) {
        // With one member or none, each column is a group of its own, and % never meets a zero
        // divisor. With three members, columns 2, 5 and 8 begin groups, and the first heading is
        // merged over columns 2 to 4.
        const bool beginsGroup = members < 2 || (column - FirstValueColumn) % members == 0;
        m_grid.SetItem(GroupRow, column, beginsGroup ? HeadingAt(layout.groups, GroupRow, column).text : std::string(), DT_CENTER);
        m_grid.SetItem(MemberRow, column, HeadingAt(layout.members, MemberRow, column).text, DT_CENTER);
        if (beginsGroup && members > 1)
            m_grid.MergeFixedCells(GroupRow, column, GroupRow, column + members - 1);
    }
    for (int row = FirstValueRow; row < m_grid.GetRowCount(); ++row) {
        m_grid.SetItem(row, NumberColumn, std::to_string(row - FirstValueRow + 1), DT_CENTER);
        m_grid.SetItem(row, NameColumn, HeadingAt(layout.rows, row, NameColumn).text, DT_LEFT);
    }
}

void CDataWnd::WriteValues()
{
    for (int row = FirstValueRow; row < m_grid.GetRowCount(); ++row) {
        for (int column = FirstValueColumn; column < m_grid.GetColumnCount(); ++column) {
            // One dimension is found by the row and two by the column; the layout decides which,
            // so this loop serves every style.
            const auto key = [&](Dimension dimension) -> const std::string& { return HeadingAt(dimension, row, column).key; };
            m_grid.SetItem(row, column, m_indicators.ValueOf(key(Indicators), key(Sectors), key(Periods)), DT_RIGHT);
        }
    }
}

// The chart shows the grid's figures.
void CDataWnd::BuildSeries()
{
    std::vector<IndicatorSeries> all;
    for (const Heading& indicator : m_headings[Indicators]) {
        for (const Heading& sector : m_headings[Sectors]) {
            // A pair without figures gets no series in the chart.
            if (!m_indicators.FindValues(indicator.key, sector.key))
                continue;
            // The reference holds only until the next emplace_back, and is not used beyond this
            // turn of the loop.
            IndicatorSeries& series = all.emplace_back(IndicatorSeries { indicator.key, m_sectors.GetSectorTitle(sector.key) });
            for (const Heading& period : m_headings[Periods])
                series.Points[period.key] = m_indicators.ValueOf(indicator.key, sector.key, period.key);
        }
    }
    Chart().ShowSeries(std::move(all));
}

// ---- The grid's menu

void CDataWnd::OnGridRightClick(NMHDR* header, LRESULT*)
{
    const auto& cell = *reinterpret_cast<const NM_GRIDVIEW*>(header);
    const bool namesRow = cell.iRow >= FirstValueRow && cell.iColumn == NameColumn;
    const bool namesColumn = cell.iRow < FirstValueRow && cell.iColumn >= FirstValueColumn;
    if (!namesRow && !namesColumn)
        return;

    const Layout& layout = Layouts[Style];
    // Any column under a merged group heading leads to the same group: with three members, columns
    // 5 to 7 are places 3 to 5, and each divides to 1.
    const Dimension across = cell.iRow == GroupRow ? layout.groups : layout.members;
    const Dimension dimension = namesRow ? layout.rows : across;
    m_clickedKey = HeadingAt(dimension, cell.iRow, cell.iColumn).key;
    // Periods get no menu, as its commands delete only indicators and sectors.
    if (dimension != Periods && !m_clickedKey.empty())
        m_grid.OpenMenu(dimension == Indicators);
}

void CDataWnd::DeleteIndicator()
{
    m_indicators.RemoveIndicator(m_clickedKey);
    // Must come before FetchWhatIsLeft, which judges by the headings that are read anew here.
    ShowResults();
    FetchWhatIsLeft();
}

void CDataWnd::DeleteAllIndicators()
{
    m_indicators.RemoveAllIndicators();
    ShowResults();
}

void CDataWnd::DeleteSector()
{
    m_sectors.RemoveSector(m_clickedKey);
    ShowResults();
    FetchWhatIsLeft();
}

void CDataWnd::DeleteAllSectors()
{
    m_sectors.RemoveAllSectors();
    // The figures go before the redraw, so that grid and chart are not built from them again.
    m_indicators.DropResults();
    ShowResults();
}

// The user did not ask for figures, and is not told what a fetch would lack.
void CDataWnd::FetchWhatIsLeft()
{
    // If either list is empty there is nothing to fetch, and the figures still held are dropped
    // instead.
    if (!m_headings[Indicators].empty() && !m_headings[Sectors].empty())
        FetchData();
    else
        m_indicators.DropResults();
}
