#pragma once

// The right pane of the window that sets sectors side by side: a row for each sector, a column for each indicator and parameter.

#include "qzvframe/common/ButtonRow.h"
#include "qzvframe/common/DefaultParameterBar.h"
#include "qzvframe/sector/BkhbTreeWnd.h"
#include "qzvframe/sector/SectorGrid.h"

class CStaticSplitterWnd;

class CBkhbDataWnd : public CQzvPane
{
public:
    CBkhbDataWnd(CBkhbTreeWnd& indicators, CBkWnd& sectors, CStaticSplitterWnd& splitter);

    const CDefaultParameterBar& Defaults() const { return m_defaults; }

    // Both write the whole grid, names and figures together, in the order by which the user has sorted it.
    void LayoutColumns(); // after the indicators changed
    void ShowResults();

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    LRESULT OnSectorsChanged(WPARAM, LPARAM);
    void OnGridClick(NMHDR* header, LRESULT*);
    void OnGridRightClick(NMHDR* header, LRESULT*);
    void OnDataTab();
    void FetchData();
    void ExportExcel();
    void NewTemplate();
    void SaveTemplate();
    void DeleteTemplate();
    void DeleteIndicator();
    void DeleteAllIndicators();
    void DeleteSector();
    void DeleteAllSectors();

    void FillGrid(int sortedColumn);
    void MarkHeading(int marked);

    CBkhbTreeWnd& m_indicators;
    CBkWnd& m_sectors;
    CStaticSplitterWnd& m_splitter;
    CButtonRow m_buttons;
    CDefaultParameterBar m_defaults;
    CSectorGrid m_grid;
    std::unique_ptr<CSwitchEx> m_tabBar;

    // What the grid shows. Sorting moves its rows, so the cell of a name holds its place in the keys.
    std::vector<ComparedValue> m_columns;
    std::vector<std::string> m_sectorKeys;

    // Whose menu is open.
    ComparedValue m_clickedColumn;
    std::string m_clickedSector;
};
