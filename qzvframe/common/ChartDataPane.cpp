#include "qzvframe/common/ChartDataPane.h"

namespace
{

constexpr int ChartId = 147852;
constexpr int BothPanes = -1, DataPaneAlone = 1;

} // namespace

BEGIN_MESSAGE_MAP(CChartDataPane, CQzvPane)
    ON_WM_SIZE()
END_MESSAGE_MAP()

void CChartDataPane::CreateViews(CWnd& grid, std::initializer_list<CButtonRow::Button> buttons)
{
    m_grid = &grid;
    m_buttons.Create(this, buttons);
    m_chart.Create(this, {}, ChartId);
    m_chart.RegisterMouseListener(this);
    m_tabBar = CreateTabBar(this, m_setup.tabBarId, { { "数据", m_setup.dataCommand }, { "图型", m_setup.chartCommand } });
    m_tabBar->SetStyle(CSwitchEx::BelowPage);
    ShowTab(DataTab);
}

bool CChartDataPane::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const int id = LOWORD(wParam);
    if (id == m_setup.dataCommand)
        ShowTab(DataTab);
    else if (id == m_setup.chartCommand)
        ShowTab(ChartTab);
    else if (id == m_setup.chartSettingsId)
        ShowChartSettings();
    else if (id == m_setup.saveChartId)
        SaveChartBitmap();
    else
        return CQzvPane::OnCommand(wParam, lParam);
    return true;
}

void CChartDataPane::OnChartMouseEvent(MouseEvent event, CPoint)
{
    if (event == LButtonDoubleClick)
        ShowChartSettings();
}

void CChartDataPane::ShowChartSettings()
{
    if (HasChartToShow())
        m_chart.OpenChartSettings();
}

void CChartDataPane::SaveChartBitmap()
{
    if (HasChartToShow())
        m_chart.SaveChartBitmap();
}

void CChartDataPane::ShowTab(Tab tab)
{
    const bool isChart = tab == ChartTab;
    m_tabBar->SetCurLabel(tab);
    m_grid->ShowWindow(isChart ? SW_HIDE : SW_SHOWNOACTIVATE);
    m_chart.ShowWindow(isChart ? SW_SHOWNOACTIVATE : SW_HIDE);
    m_splitter.SetSinglePaneMode(isChart ? DataPaneAlone : BothPanes);
    EnableDlgItem(m_setup.chartSettingsId, isChart);
    EnableDlgItem(m_setup.saveChartId, isChart);
    m_buttons.Show([&](int id) { return !isChart || id == m_setup.chartSettingsId || id == m_setup.saveChartId; });
}

void CChartDataPane::OnSize(unsigned, int width, int height)
{
    if (!m_tabBar)
        return;
    const CRect content(0, ButtonRowHeight, width, std::max(ButtonRowHeight, height - TabBarHeight));
    m_grid->MoveWindow(content);
    m_chart.MoveWindow(content);
    m_tabBar->MoveWindow(0, content.bottom, width, TabBarHeight);
}
