#pragma once

// The right pane of the window that follows sectors over the years: its buttons, and the figures as a grid and as a chart.

#include "qzvframe/common/ChartDataPane.h"
#include "qzvframe/sector/DataWndStyle.h"
#include "qzvframe/sector/SectorGrid.h"

class CBkWnd;
class CTreeWnd;

class CDataWnd : public CChartDataPane
{
public:
    CDataWnd(CTreeWnd& indicators, CBkWnd& sectors, CStaticSplitterWnd& splitter);

    void LayoutGrid();  // what is chosen now, with the figures that there are for it
    void ShowResults(); // the same, and the chart

    DECLARE_MESSAGE_MAP()

private:
    struct Heading
    {
        std::string key; // of an indicator or a sector, or a period
        std::string text;
    };
    enum Dimension { Indicators, Sectors, Periods, DimensionCount };
    struct Layout
    {
        Dimension rows;
        Dimension groups;  // of columns
        Dimension members; // the columns of a group
        const char* rowsTitle;
    };
    static const Layout Layouts[];

    int OnCreate(CREATESTRUCT*);
    LRESULT OnSectorsChanged(WPARAM, LPARAM);
    void OnGridRightClick(NMHDR* header, LRESULT*);
    void FetchData();
    void ExportExcel();
    void NewTemplate();
    void SaveTemplate();
    void DeleteTemplate();
    void ChooseReportPeriods();
    void ChooseStyle();
    void DeleteIndicator();
    void DeleteAllIndicators();
    void DeleteSector();
    void DeleteAllSectors();
    void FetchWhatIsLeft();

    void ResetGrid();
    void ReadHeadings();
    const Heading& HeadingAt(Dimension dimension, int row, int column) const; // an empty one where nothing is chosen
    void WriteHeadings();
    void WriteValues();
    void BuildSeries();

    CTreeWnd& m_indicators;
    CBkWnd& m_sectors;
    CSectorGrid m_grid;
    int Style = IndicatorsDown;
    std::array<std::vector<Heading>, DimensionCount> m_headings; // those that the grid shows
    std::string m_clickedKey;                                    // of the indicator or sector whose menu is open
};
