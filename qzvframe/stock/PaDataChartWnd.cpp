/*
 * Shows the extracted figures as a grid and a chart, and passes the window's buttons on to the
 * tree pane. The tree pane owns the chosen indicators and the growth choices, which are read
 * afresh on each redraw; m_shown holds the figures of the last extraction. A change to the choices
 * is made in the tree pane's list first, then KeepWantedResults drops the figures that no longer
 * belong, and ShowRows and BuildChartSeries redraw from what is left.
 */
#include "qzvframe/stock/PaDataChartWnd.h"

#include "platform/ui/Menu.h"
#include "qzvframe/common/ExcelExport.h"
#include "qzvframe/stock/PaTreeWnd.h"
#include "qzvframe/stock/StockIds.h"

namespace
{

constexpr CChartDataPane::Setup StockDataPane {
    .className = "CPaDataChartWnd",
    .tabBarId = ViewTabsId,
    .dataCommand = ShowDataCommand,
    .chartCommand = ShowChartCommand,
    .chartSettingsId = ChartSettingsId,
    .saveChartId = SaveChartId,
    .needsFigures = true,
};

// The chosen entry is not returned: it reaches the owner as a WM_COMMAND, so each command offered
// here needs its entry in the owner's message map.
void OpenMenuAtCursor(CWnd* owner, std::initializer_list<std::pair<int, const char*>> entries)
{
    CMenu menu;
    for (const auto& [command, text] : entries)
        menu.AppendMenu(MF_STRING, command, text);
    CPoint at;
    GetCursorPos(&at);
    menu.TrackPopupMenu(0, at.x, at.y, owner);
}

} // namespace

// The button range goes by number: the ids that OnButton handles must lie between ExtractDataId
// and GrowthAnalysisId.
BEGIN_MESSAGE_MAP(CPaDataChartWnd, CChartDataPane)
    ON_WM_CREATE()
    ON_CONTROL_RANGE(BN_CLICKED, ExtractDataId, GrowthAnalysisId, OnButton)
    ON_NOTIFY(NM_RCLICK, StockGridId, OnGridRightClick)
    ON_COMMAND(DeleteIndicatorCommand, DeleteCurrentIndicator)
    ON_COMMAND(DeleteAllIndicatorsCommand, DeleteAllIndicators)
    ON_COMMAND(MoveUpCommand, MoveIndicatorUp)
    ON_COMMAND(MoveDownCommand, MoveIndicatorDown)
    ON_COMMAND(ChartSettingsCommand, ShowChartSettings)
    ON_COMMAND(SaveChartCommand, SaveChartBitmap)
END_MESSAGE_MAP()

CPaDataChartWnd::CPaDataChartWnd(CPaTreeWnd& treePane, CStaticSplitterWnd& splitter)
    : CChartDataPane(StockDataPane, splitter), m_treePane(treePane)
{}

int CPaDataChartWnd::OnCreate(CREATESTRUCT*)
{
    m_grid.Create({}, this, StockGridId);
    m_grid.SetFont(&PaneFont());
    m_grid.hint = "双击左侧的指标，选择股票，再点“提取数据”。";
    CreateViews(m_grid, {
        { ExtractDataId, "提取数据" },
        { ExportDataId, "数据导出" },
        { NewTemplateId, "新建模板" },
        { SaveTemplateId, "保存模板" },
        { DeleteTemplateId, "删除模板" },
        { ChoosePeriodsId, "选择报告期" },
        { GrowthAnalysisId, "纵比分析" },
        { ChartSettingsId, "图形设置" },
        { SaveChartId, "图形保存" },
    });
    InitIndicatorGrid(m_treePane.DefaultPeriods());
    return 0;
}

void CPaDataChartWnd::OnButton(int id)
{
    switch (id) {
    case ExtractDataId: return m_treePane.ExtractData();
    case ExportDataId: return ExportGrid(this, m_grid, m_treePane.IsExtracting(), "财务纵比", "纵比分析数据");
    case NewTemplateId: return m_treePane.NewTemplate();
    case SaveTemplateId: return m_treePane.SaveTemplate();
    case DeleteTemplateId: return m_treePane.DeleteTemplate();
    case ChoosePeriodsId: return m_treePane.ChooseReportPeriods();
    case GrowthAnalysisId: return m_treePane.ChooseGrowthAnalysis();
    }
}

// ---- What is shown

void CPaDataChartWnd::ShowRows() { m_grid.Show(m_treePane.Chosen(), m_treePane.Growth(), m_shown); }

// Results can only be removed here, so comparing the counts is enough to tell whether the chart
// has to change. A growth that has just been switched on has no figures until the next extraction.
void CPaDataChartWnd::ShowGrowthChoices()
{
    const size_t before = m_shown.results.size();
    KeepWantedResults();
    ShowRows();
    if (m_shown.results.size() != before)
        BuildChartSeries();
}

void CPaDataChartWnd::InitIndicatorGrid(std::vector<std::string> periods)
{
    // Replacing the whole structure also drops the shares, the base period and the results of the
    // last extraction.
    m_shown = { .periods = std::move(periods) };
    ShowRows();
    BuildChartSeries();
}

void CPaDataChartWnd::ShowExtractedData(const CExtraction& extraction)
{
    const CExtraction::Order& order = extraction.GetOrder();
    m_shown = { .periods = order.periods, .basePeriod = order.growth.basePeriod, .results = extraction.GetResults() };
    for (const StockEntry& stock : order.stocks)
        m_shown.stocks.push_back(stock.name);
    // The order was fixed when the extraction began; an indicator or growth that has been dropped
    // since then must not come back with the answers.
    KeepWantedResults();
    ShowRows();
    BuildChartSeries();
}

// What has left the grid leaves the chart; growth against another base period is not what its row promises any more.
void CPaDataChartWnd::KeepWantedResults()
{
    const GrowthChoices& growth = m_treePane.Growth();
    const auto& chosen = m_treePane.Chosen();
    std::erase_if(m_shown.results, [&](const IndicatorResult& result) {
        if (std::ranges::find(chosen, result.indicator, &SysIndicatorRec::Key) == chosen.end())
            return true;
        // An indicator's own figures stay as long as it is chosen. If the base period changes, the
        // FixedGrowth and FixedRate results go even though their kinds are still on, while those
        // against the year or quarter before stay.
        return result.growth
            && (!growth.isOn[*result.growth] || (IsAgainstBase(*result.growth) && growth.basePeriod != m_shown.basePeriod));
    });
}

// Makes one series for each pair of result and share, so 4 results for 3 shares give 12. Each row
// must have an entry for each shown share, because at() throws on a missing name.
void CPaDataChartWnd::BuildChartSeries()
{
    std::vector<IndicatorSeries> all;
    for (const IndicatorResult& result : m_shown.results) {
        for (const std::string& stock : m_shown.stocks) {
            // The reference holds only until the next emplace_back, which may move the vector's
            // contents; it is not used beyond this round.
            IndicatorSeries& series = all.emplace_back(IndicatorSeries { result.Name(), stock });
            for (const PeriodRow& row : result.rows)
                series.Points[row.period] = row.values.at(stock);
        }
    }
    Chart().ShowSeries(std::move(all));
}

// ---- Menus

void CPaDataChartWnd::OnChartMouseEvent(MouseEvent event, CPoint at)
{
    if (event == RButtonUp)
        OpenMenuAtCursor(this, { { ChartSettingsCommand, "图形设置" }, { SaveChartCommand, "图形保存" } });
    else
        CChartDataPane::OnChartMouseEvent(event, at);
}

void CPaDataChartWnd::OnGridRightClick(NMHDR* header, LRESULT*)
{
    const int row = reinterpret_cast<const NM_GRIDVIEW*>(header)->iRow;
    // Not every row belongs to an indicator; on one that does not, no menu opens.
    const std::optional<size_t> place = m_grid.IndicatorOfRow(row);
    if (!place)
        return;
    // The key is kept rather than the place or the pointer, and the commands look it up again when
    // they run, so a list that has changed meanwhile does not lead them to another indicator.
    m_clickedKey = m_treePane.Chosen().at(*place)->Key();
    m_grid.SelectRow(row);
    OpenMenuAtCursor(this, {
        { DeleteIndicatorCommand, "删除当前指标" },
        { DeleteAllIndicatorsCommand, "删除全部指标" },
        { MoveUpCommand, "上移当前指标" },
        { MoveDownCommand, "下移当前指标" },
    });
}

std::optional<size_t> CPaDataChartWnd::ClickedIndicator() const
{
    const auto& chosen = m_treePane.Chosen();
    const auto found = std::ranges::find(chosen, m_clickedKey, &SysIndicatorRec::Key);
    return found == chosen.end() ? std::nullopt : std::optional<size_t>(found - chosen.begin());
}

void CPaDataChartWnd::DeleteCurrentIndicator()
{
    std::erase_if(m_treePane.Chosen(), [this](const SysIndicatorRec* indicator) { return indicator->Key() == m_clickedKey; });
    // This must follow the erasure, since it judges the results by the list of chosen indicators.
    KeepWantedResults();
    ShowRows();
    BuildChartSeries();
}

// The headings of several shares stay; that of a single one makes way for the list's own.
void CPaDataChartWnd::DeleteAllIndicators()
{
    m_treePane.Chosen().clear();
    m_shown.results.clear();
    if (m_shown.stocks.size() == 1)
        m_shown.stocks.clear();
    ShowRows();
    BuildChartSeries();
}

void CPaDataChartWnd::MoveIndicatorUp()
{
    const std::optional<size_t> place = ClickedIndicator();
    // An empty optional equals no number, so an indicator that is no longer there gives neither a
    // notice nor a move.
    if (place == 0u)
        ShowNotice(this, "已为第一条(组)指标,不能上移!");
    else if (place)
        SwapIndicators(*place, *place - 1);
}

void CPaDataChartWnd::MoveIndicatorDown()
{
    const std::optional<size_t> place = ClickedIndicator();
    // With an empty list the subtraction wraps around to the largest size_t, but then place is
    // empty too and the comparison fails.
    if (place == m_treePane.Chosen().size() - 1)
        ShowNotice(this, "已为最后一条(组)指标,不能下移!");
    else if (place)
        SwapIndicators(*place, *place + 1);
}

// Swaps the two in the tree pane's list, so the new order also holds for the next template and
// extraction. The results keep their order, and the chart is left as it is.
void CPaDataChartWnd::SwapIndicators(size_t moved, size_t neighbour)
{
    std::swap(m_treePane.Chosen()[moved], m_treePane.Chosen()[neighbour]);
    ShowRows();
    // The moved indicator now has its neighbour's place: moving 2 up selects the row of 1. The row
    // is asked for after ShowRows, when the grid has the new order.
    m_grid.SelectRow(m_grid.RowOfIndicator(neighbour));
}
