/*
 * Keeps the chosen indicators and the report periods they share, and fetches their figures for the
 * chosen sectors. The user's choices and templates change ChosenSys and Periods, FetchData turns
 * them into one request per indicator, and the base class works through these. The data pane is
 * told to redraw after changes and answers, so SetDataPane must have been called before any of
 * them.
 */
#include "qzvframe/sector/TreeWnd.h"

#include "qzvframe/common/FramePaths.h"
#include "qzvframe/sector/DataWnd.h"
#include "qzvframe/sector/SectorIds.h"

namespace
{

constexpr CIndicatorTreePane::Setup BkzbTreePane {
    .className = "CTreeWnd",
    .kind = BoardKind::SectorFinancial,
    .tabBarId = BkzbTreeTabsId,
    .indicatorsCommand = BkzbIndicatorsTab,
    .templatesCommand = BkzbTemplatesTab,
    .indicatorTreeId = BkzbIndicatorTreeId,
    .templateTreeId = BkzbTemplateTreeId,
    .searchFieldId = BkzbSearchId,
    .indicatorActivated = 4028,
    .indicatorSelected = 4027,
    .templateActivated = 4030,
    .templateSelected = 4029,
    .searchPicked = 4031,
};
constexpr unsigned WM_BKZB_ANSWER = 4032;

constexpr size_t PeriodFieldAt = 9; // in an indicator's record
// Counted back from last year: in 2024 the default periods are the year ends of 2019 to 2023.
constexpr int DefaultYears = 5;

} // namespace

CTreeWnd::CTreeWnd(const CBkWnd& sectors) : CSectorTreePane(BkzbTreePane, BkzbSysIndexPath, BkzbUserTemplatePath, WM_BKZB_ANSWER, sectors)
{}

// ---- Indicators

std::vector<std::string> CTreeWnd::GetIndicatorKeys() const
{
    std::vector<std::string> keys;
    std::ranges::transform(ChosenSys, std::back_inserter(keys), &SysIndicatorRec::Key);
    return keys;
}

bool CTreeWnd::AddIndicator(const SysIndicatorRec& indicator)
{
    if (std::ranges::count(ChosenSys, indicator.Key(), &SysIndicatorRec::Key) > 0)
        return false;
    // Only the address is kept, so the record must live as long as it stays chosen.
    ChosenSys.push_back(&indicator);
    return true;
}

void CTreeWnd::ChooseIndicator(const SysIndicatorRec& indicator)
{
    if (AddIndicator(indicator))
        m_dataPane->LayoutGrid();
}

void CTreeWnd::RemoveIndicator(std::string_view key)
{
    // Figures already fetched stay in the base class, and a running fetch goes on; only
    // RemoveAllIndicators drops them.
    std::erase_if(ChosenSys, [key](const SysIndicatorRec* indicator) { return indicator->Key() == key; });
}

void CTreeWnd::RemoveAllIndicators()
{
    ChosenSys.clear();
    DropResults();
}

// ---- Periods

std::vector<std::string> CTreeWnd::DefaultPeriods() const { return YearEnds(CurrentYear() - DefaultYears, CurrentYear() - 1, SortOrder); }

void CTreeWnd::ChooseReportPeriods()
{
    CReportTime picker(m_dataPane);
    picker.Periods = Periods;
    picker.AllTime = m_timeSpan;
    picker.SortOrder = SortOrder;
    picker.OffersStatements = false;
    const HWND window = m_hWnd; // the page may be closed while the dialog is open
    if (picker.DoModal() != IDOK || !IsWindow(window))
        return;
    Periods = picker.Periods;
    m_timeSpan = picker.AllTime;
    SortOrder = picker.SortOrder;
    // Nothing is fetched here. For periods that were not asked for before, ValueOf returns empty
    // texts until the next FetchData.
    m_dataPane->ShowResults();
}

// ---- Figures

void CTreeWnd::FetchData()
{
    if (Periods.empty())
        Periods = DefaultPeriods();
    if (!CheckChoices(!ChosenSys.empty()))
        return;

    // Periods cannot be empty here, as minmax requires. The query spans everything from the first
    // to the last, so it can also bring periods in between that were not chosen; ReadAnswer skips
    // them, having no place for them.
    const auto [first, last] = std::ranges::minmax(Periods);
    std::vector<IndicatorRequest> requests;
    for (const SysIndicatorRec* indicator : ChosenSys) {
        const std::string& field = indicator->At(PeriodFieldAt);
        requests.push_back(MakeRequest(*indicator, field, Periods, { field + ">=" + first, field + "<=" + last }));
    }
    StartRequests(std::move(requests));
}

// Called after each answer, so the figures appear indicator by indicator.
void CTreeWnd::OnAnswered() { m_dataPane->ShowResults(); }

// ---- Templates

void CTreeWnd::NewTemplate()
{
    // Tested before the indicators are removed. If none was chosen, the periods picked by the user
    // are kept.
    if (!ChosenSys.empty()) {
        Periods = DefaultPeriods();
        m_timeSpan = CReportTime::CustomPeriods;
    }
    RemoveAllIndicators();
}

void CTreeWnd::ApplyTemplate(const tagMyBoard& board)
{
    // Also drops the figures and any fetch under way. The keys are then added in the template's
    // order; unknown ones and repeats are skipped.
    RemoveAllIndicators();
    for (const std::string& key : board.keys) {
        if (const SysIndicatorRec* indicator = FindIndicator(key))
            AddIndicator(*indicator);
    }
    // If no key of the template was found, the periods stay as they were.
    if (!ChosenSys.empty()) {
        Periods = board.periods;
        m_timeSpan = CReportTime::CustomPeriods;
    }
    m_dataPane->ShowResults();
}

tagMyBoard CTreeWnd::MakeTemplate() const { return { .keys = GetIndicatorKeys(), .periods = Periods }; }
