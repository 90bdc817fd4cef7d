#pragma once

// A data pane with two tabs: "数据" shows a grid beside the trees, "图型" gives the whole window to a chart.

#include "platform/ui/Splitter.h"
#include "qzvframe/common/ButtonRow.h"
#include "qzvframe/common/QzvPane.h"
#include "qzvframe/common/SeriesChart.h"

class CChartDataPane : public CQzvPane, public CChartMouseListener
{
public:
    struct Setup
    {
        const char* className;
        int tabBarId;
        int dataCommand;
        int chartCommand;
        int chartSettingsId; // the two buttons of the chart
        int saveChartId;
        bool needsFigures = false; // else these two answer without any, too
    };

    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnChartMouseEvent(MouseEvent event, CPoint at) override; // a double click opens the settings

    DECLARE_MESSAGE_MAP()

protected:
    // The pane is the second of the splitter.
    CChartDataPane(const Setup& setup, CStaticSplitterWnd& splitter) : CQzvPane(setup.className), m_setup(setup), m_splitter(splitter) {}

    // From the create handler, once the grid is there. The buttons end with the chart's two.
    void CreateViews(CWnd& grid, std::initializer_list<CButtonRow::Button> buttons);

    CSeriesChart& Chart() { return m_chart; }

    // Both do nothing on the data tab.
    void ShowChartSettings();
    void SaveChartBitmap();

private:
    enum Tab { DataTab, ChartTab };

    void ShowTab(Tab tab);
    bool HasChartToShow() const { return m_tabBar->GetCurLabel() == ChartTab && (m_chart.HasSeries() || !m_setup.needsFigures); }
    void OnSize(unsigned, int width, int height);

    Setup m_setup;
    CStaticSplitterWnd& m_splitter;
    CButtonRow m_buttons;
    CWnd* m_grid = nullptr;
    CSeriesChart m_chart;
    std::unique_ptr<CSwitchEx> m_tabBar;
};
