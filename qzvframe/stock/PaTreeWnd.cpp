/*
 * Keeps what the user wants, the indicators, shares, periods and growth, and runs the extraction
 * that fetches the figures. ExtractData checks the choices and puts them into an order;
 * SendNextQuery then sends the query for one indicator, and OnQueryAnswer takes the answer and
 * either sends the next or hands the finished results to the data pane. While this goes on,
 * m_extraction has a value, and StopExtraction is the way out on success, failure or a change of
 * template. SetDataPane must have been called before any of this.
 */
#include "qzvframe/stock/PaTreeWnd.h"

#include "qzvframe/common/ButtonRow.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/stock/PaDataChartWnd.h"
#include "qzvframe/stock/StockIds.h"
#include "qzvframe/stock/ZbFxDlg.h"

#include <utility>

namespace
{

// The numbers must differ from one another, as each stands for another event of this pane.
constexpr unsigned WM_INDEX_ITEM_SELECTED = 2027;
constexpr unsigned WM_INDEX_ITEM_ADD = 2028;
constexpr unsigned WM_TEMPLATE_ITEM_SELECTED = 2029;
constexpr unsigned WM_TEMPLATE_ITEM_OPEN = 2030;
constexpr unsigned WM_INDEX_SEARCH_PICKED = 2031;
constexpr unsigned WM_FETCH_ANSWER = 2033;

constexpr CIndicatorTreePane::Setup StockPane {
    .className = "CPaTreeWnd",
    .kind = BoardKind::Stock,
    .tabBarId = IndicatorTabsId,
    .indicatorsCommand = ShowIndicatorsCommand,
    .templatesCommand = ShowTemplatesCommand,
    .indicatorTreeId = StockIndicatorTreeId,
    .templateTreeId = StockTemplateTreeId,
    .searchFieldId = IndicatorSearchId,
    .indicatorActivated = WM_INDEX_ITEM_ADD,
    .indicatorSelected = WM_INDEX_ITEM_SELECTED,
    .templateActivated = WM_TEMPLATE_ITEM_OPEN,
    .templateSelected = WM_TEMPLATE_ITEM_SELECTED,
    .searchPicked = WM_INDEX_SEARCH_PICKED,
};

constexpr int DefaultYears = 4;
constexpr int Gap = 5;

} // namespace

BEGIN_MESSAGE_MAP(CPaTreeWnd, CIndicatorTreePane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_DESTROY()
    ON_MESSAGE(WM_FETCH_ANSWER, OnQueryAnswer)
    ON_BN_CLICKED(AddIndicatorId, OnAddIndicator)
    ON_BN_CLICKED(MultiStockId, OnMultiStock)
    ON_BN_CLICKED(ChooseStocksId, OnChooseStocks)
    ON_BN_CLICKED(DeleteStockId, OnDeleteStock)
    ON_BN_CLICKED(ClearStocksId, OnClearStocks)
    ON_EN_CHANGE(StockCodeId, OnStockCodeChanged)
END_MESSAGE_MAP()

CPaTreeWnd::CPaTreeWnd() : CIndicatorTreePane(StockPane, GpzbSysIndexPath, GpzbUserTemplatePath), m_selectionBeside(GpzbUserTemplatePath) {}

// The window goes while the members are still there, because OnDestroy uses the link, the
// extraction and the list of shares; by the time of the base class's destructor they would be
// gone.
CPaTreeWnd::~CPaTreeWnd() { DestroyWindow(); }

int CPaTreeWnd::OnCreate(CREATESTRUCT* how)
{
    CIndicatorTreePane::OnCreate(how);
    constexpr std::uint32_t label = WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE;
    m_listLabel.Create("股票列表:", label, {}, this, StockListLabelId);
    m_multiBox.Create("多股列表", PaneStyle | BS_AUTOCHECKBOX, {}, this, MultiStockId);
    m_addButton.Create("添加指标", PaneStyle, {}, this, AddIndicatorId);
    m_stockList.Create(PaneStyle | LBS_STANDARD | LBS_NOINTEGRALHEIGHT, {}, this, StockListId);
    m_chooseButton.Create("选择股票", PaneStyle, {}, this, ChooseStocksId);
    m_deleteButton.Create("删除", PaneStyle, {}, this, DeleteStockId);
    m_clearButton.Create("清空", PaneStyle, {}, this, ClearStocksId);
    m_codeLabel.Create("输入股票代码:", label, {}, this, StockCodeLabelId);
    m_codeEdit.Create(PaneStyle, {}, this, StockCodeId);
    m_codeEdit.SetTipText("拼音搜索");
    // The walk starts at the first control created here and follows its siblings, so a control
    // created before the label would not get the font.
    for (CWnd* control = &m_listLabel; control; control = control->GetNextSibling())
        control->SetFont(&PaneFont());

    m_link.Open(m_hWnd, WM_FETCH_ANSWER);
    // The codes must be there before the saved selection is read, since each saved share is looked
    // up in them.
    m_codes.Load();
    LoadStockSelection();
    return 0;
}

void CPaTreeWnd::OnSize(unsigned, int width, int height)
{
    const int treesBottom = std::max(2 * height / 3 - ButtonHeight, 0);
    PlaceTrees(width, treesBottom);

    // Places the controls from left to right with a gap between them. The last one reaches to the
    // right edge whatever width was asked for, which is why the callers pass 0 for it.
    const auto placeRow = [width](int top, std::initializer_list<std::pair<CWnd*, int>> controls) {
        int left = Gap;
        for (const auto& [control, wanted] : controls) {
            const int right = control == std::rbegin(controls)->first ? width - Gap : left + wanted;
            control->MoveWindow(left, top, std::max(right - left, 0), ButtonHeight);
            left = right + Gap;
        }
    };
    const auto textWidth = [](const CWnd& control) { return PaneTextWidth(control.GetWindowText()); };
    const int listTop = treesBottom + ButtonHeight + 2 * Gap;
    const int codeTop = height - ButtonHeight - Gap;
    const int buttonsTop = codeTop - ButtonHeight - Gap;
    // The four gaps are the two edges and the two between the buttons. A width of 200 gives 60
    // each: 5 to 65, 70 to 130 and, stretched to the edge, 135 to 195.
    const int third = (width - 4 * Gap) / 3;
    placeRow(treesBottom + Gap,
        { { &m_listLabel, textWidth(m_listLabel) + Gap }, { &m_multiBox, textWidth(m_multiBox) + CheckMarkWidth }, { &m_addButton, 0 } });
    // The list takes the height left between the two rows of controls, and none if the pane is too
    // low.
    m_stockList.MoveWindow(0, listTop, width, std::max(buttonsTop - Gap - listTop, 0));
    placeRow(buttonsTop, { { &m_chooseButton, third }, { &m_deleteButton, third }, { &m_clearButton, 0 } });
    placeRow(codeTop, { { &m_codeLabel, textWidth(m_codeLabel) + Gap }, { &m_codeEdit, 0 } });
}

void CPaTreeWnd::OnDestroy()
{
    // The running query is cancelled while the link is still open.
    StopExtraction();
    m_link.Close();
    SaveStockSelection();
    Default();
}

// ---- Indicators and templates

void CPaTreeWnd::ChooseIndicator(const SysIndicatorRec& indicator)
{
    if (std::ranges::find(m_chosen, indicator.Key(), &SysIndicatorRec::Key) != m_chosen.end())
        return;
    // Only the address is kept, so the record must outlive its place in the list.
    m_chosen.push_back(&indicator);
    m_dataPane->ShowRows();
}

void CPaTreeWnd::OnAddIndicator()
{
    if (const SysIndicatorRec* indicator = GetSelectedIndicator())
        ChooseIndicator(*indicator);
    else
        ShowNotice(this, "还未选择指标，增加指标失败!");
}

void CPaTreeWnd::ApplyTemplate(const tagMyBoard& board)
{
    // The running order was made from the old choices, and its answers would land in the new grid.
    StopExtraction();
    m_chosen.clear();
    for (const std::string& key : board.keys) {
        const SysIndicatorRec* indicator = FindIndicator(key);
        // Unknown keys and repeated ones are passed over: with B unknown, the keys A, B, A leave
        // just A.
        if (indicator && std::ranges::find(m_chosen, indicator) == m_chosen.end())
            m_chosen.push_back(indicator);
    }
    // If none of the template's indicators is known, its periods are not taken either and the
    // present ones stay.
    if (!m_chosen.empty()) {
        m_periods = board.periods;
        m_timeSpan = CReportTime::CustomPeriods;
    }
    if (m_periods.empty())
        m_periods = DefaultPeriods();
    m_growth.TakeFields(board.growth);
    m_dataPane->InitIndicatorGrid(m_periods);
}

tagMyBoard CPaTreeWnd::MakeTemplate() const
{
    tagMyBoard board { .periods = m_periods, .growth = m_growth.ToFields() };
    for (const SysIndicatorRec* indicator : m_chosen)
        board.keys.push_back(indicator->Key());
    return board;
}

void CPaTreeWnd::NewTemplate()
{
    // With no indicators chosen nothing is reset, not even the periods and the growth choices.
    if (m_chosen.empty())
        return;
    StopExtraction();
    m_chosen.clear();
    m_periods = DefaultPeriods();
    m_timeSpan = CReportTime::CustomPeriods;
    m_growth = {};
    m_dataPane->InitIndicatorGrid(m_periods);
}

// ---- Periods and growth

std::vector<std::string> CPaTreeWnd::DefaultPeriods() const
{
    // In 2025 the bounds are 2021 and 2024; the current year is left out.
    return YearEnds(CurrentYear() - DefaultYears, CurrentYear() - 1, m_sortOrder);
}

void CPaTreeWnd::ChooseReportPeriods()
{
    CReportTime dialog(m_dataPane);
    dialog.Periods = m_periods;
    dialog.AllTime = m_timeSpan;
    dialog.ReportType = m_reportType;
    dialog.SortOrder = m_sortOrder;
    dialog.AnnualByDefault = !m_hasHadPeriods;
    if (dialog.DoModal() != IDOK)
        return;
    // The grid keeps its present periods until the next extraction brings figures for the new
    // ones.
    m_periods = dialog.Periods;
    m_timeSpan = dialog.AllTime;
    m_reportType = dialog.ReportType;
    m_sortOrder = dialog.SortOrder;
    m_hasHadPeriods = true;
}

void CPaTreeWnd::ChooseGrowthAnalysis()
{
    CZbFxDlg dialog(m_dataPane, m_growth);
    if (m_chosen.empty() || dialog.DoModal() != IDOK)
        return;
    m_growth = dialog.Choices;
    m_dataPane->ShowGrowthChoices();
}

// ---- Figures

void CPaTreeWnd::ExtractData()
{
    if (IsExtracting())
        return;
    // The first time there are no periods, the exchange gives false and the defaults are used,
    // which the grid has been showing since it was created. From then on, having none is taken as
    // the user's doing and brings the notice. With periods present the flag is not touched.
    if (m_periods.empty() && std::exchange(m_hasHadPeriods, true))
        return ShowNotice(this, "请选择报告期!");
    if (m_periods.empty())
        m_periods = DefaultPeriods();

    std::vector<StockEntry> stocks = CollectStockRows();
    if (m_chosen.empty())
        return ShowNotice(this, "请先选取指标!");
    if (stocks.empty())
        return ShowNotice(this, "请选取股票!");

    const bool isParentCompany = m_reportType == CReportTime::ParentCompany;
    // The checks above give CExtraction the indicator, share and period that it requires. The
    // order has its own copy of the list, so indicators that the data pane deletes or moves
    // meanwhile do not disturb the queries.
    m_extraction.emplace(CExtraction::Order { m_chosen, std::move(stocks), m_periods, isParentCompany, m_growth });
    m_wait.Show(m_dataPane);
    SendNextQuery();
}

// Needs a running extraction. If sending fails no answer will come, so the extraction is ended
// here.
void CPaTreeWnd::SendNextQuery()
{
    const FilterPair filters[] = { m_extraction->NextFilter() };
    if (m_link.Send(m_extraction->NextQuery(), filters))
        return;
    StopExtraction();
    ShowNotice(this, "提取数据失败!");
}

LRESULT CPaTreeWnd::OnQueryAnswer(WPARAM, LPARAM)
{
    // An answer that arrives after StopExtraction has nothing to go to and is dropped.
    if (!IsExtracting())
        return 0;
    if (!m_extraction->TakeAnswer(*m_link)) {
        StopExtraction();
        ShowNotice(this, "提取数据失败!\n" + m_link->Failure());
    } else if (m_extraction->IsComplete()) {
        // The results belong to the extraction, so they are shown before StopExtraction destroys
        // it.
        m_dataPane->ShowExtractedData(*m_extraction);
        StopExtraction();
    } else {
        SendNextQuery();
    }
    return 0;
}

// Callers need not ask first whether an extraction is running.
void CPaTreeWnd::StopExtraction()
{
    if (m_link)
        m_link->Cancel();
    m_extraction.reset();
    m_wait.Close();
}
