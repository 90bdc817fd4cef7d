#pragma once

// The right pane of the stock window: the buttons of the whole window, and the figures as a grid and as a chart.

#include "qzvframe/common/ChartDataPane.h"
#include "qzvframe/stock/ResultGrid.h"

class CPaTreeWnd;

class CPaDataChartWnd : public CChartDataPane
{
public:
    CPaDataChartWnd(CPaTreeWnd& treePane, CStaticSplitterWnd& splitter);

    // The rows are those of the tree pane's choices, with the figures that there are for them.
    void ShowRows();
    void ShowGrowthChoices();
    void InitIndicatorGrid(std::vector<std::string> periods); // without figures
    void ShowExtractedData(const CExtraction& extraction);

    void OnChartMouseEvent(MouseEvent event, CPoint at) override;

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnButton(int id);
    void OnGridRightClick(NMHDR* header, LRESULT*);
    void DeleteCurrentIndicator();
    void DeleteAllIndicators();
    void MoveIndicatorUp();
    void MoveIndicatorDown();

    std::optional<size_t> ClickedIndicator() const;
    void SwapIndicators(size_t moved, size_t neighbour);
    void KeepWantedResults();
    void BuildChartSeries();

    CPaTreeWnd& m_treePane;
    CResultGrid m_grid;
    ShownResults m_shown;
    std::string m_clickedKey; // of the indicator whose menu is open
};
