/*
 * Keeps the chosen indicators, each with its report periods or dates, and turns them into columns,
 * requests and templates. A choice in the tree reaches ChooseIndicator, which takes the parameter
 * from the default bar or from a dialog; template entries come through ApplyTemplate. Both ways
 * lead through AddParameter, which refuses repeats, and end with the data pane laying out its
 * columns. SetDataPane must have been called before that, since these paths go straight to the
 * pane.
 */
#include "qzvframe/sector/BkhbTreeWnd.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/sector/BkhbDataWnd.h"
#include "qzvframe/sector/SectorIds.h"

namespace
{

constexpr CIndicatorTreePane::Setup BkhbTreePane {
    .className = "CBkhbTreeWnd",
    .kind = BoardKind::SectorComparison,
    .tabBarId = BkhbTreeTabsId,
    .indicatorsCommand = BkhbIndicatorsTab,
    .templatesCommand = BkhbTemplatesTab,
    .indicatorTreeId = BkhbIndicatorTreeId,
    .templateTreeId = BkhbTemplateTreeId,
    .searchFieldId = BkhbSearchId,
    .indicatorActivated = 5027,
    .indicatorSelected = 5026,
    .templateActivated = 5029,
    .templateSelected = 5028,
    .searchPicked = 5030,
};
constexpr unsigned WM_BKHB_ANSWER = 5031;

// Positions in an indicator's record. The kind reads "T003报告期" or "T003日期".
constexpr size_t ParameterKindAt = 8, ParameterFieldAt = 9, FirstConditionAt = 11, SecondConditionAt = 12;
constexpr size_t FieldNameLength = 4;

bool KindHolds(const SysIndicatorRec& indicator, std::string_view word)
{
    return text::Find(indicator.At(ParameterKindAt), word) != std::string_view::npos;
}

bool IsByPeriod(const SysIndicatorRec& indicator) { return KindHolds(indicator, "报告期"); }

bool HasParameter(const SysIndicatorRec& indicator) { return IsByPeriod(indicator) || KindHolds(indicator, "日期"); }

// "T003报告期" is longer than four bytes, so its first four name the field. A kind of four bytes or
// fewer leads to the next position of the record instead.
std::string ParameterField(const SysIndicatorRec& indicator)
{
    const bool isNamedInKind = indicator.At(ParameterKindAt).size() > FieldNameLength;
    return indicator.At(isNamedInKind ? ParameterKindAt : ParameterFieldAt).substr(0, FieldNameLength);
}

// Writing the number back must give the same text, so "20101231x" and "020101231" fail, as does
// the field name that opens a template's entry.
bool IsDateText(const std::string& parameter)
{
    const int date = text::ToInt(parameter);
    return IsValidDate(date) && std::to_string(date) == parameter;
}

} // namespace

std::string ComparedValue::Heading() const
{
    return indicator->Key() + (IsByPeriod(*indicator) ? "\r\n[报告期] : " : "\r\n[日期]: ") + parameter;
}

CBkhbTreeWnd::CBkhbTreeWnd(const CBkWnd& sectors)
    : CSectorTreePane(BkhbTreePane, BkhbSysIndexPath, BkhbUserTemplatePath, WM_BKHB_ANSWER, sectors)
{}

// ---- Indicators and their parameters

std::vector<ComparedValue> CBkhbTreeWnd::GetColumns() const
{
    std::vector<ComparedValue> columns;
    for (const auto& [indicator, parameters] : ChosenSys) {
        for (const std::string& parameter : parameters)
            columns.push_back({ indicator, parameter });
    }
    return columns;
}

void CBkhbTreeWnd::RemoveColumn(const ComparedValue& column)
{
    // Comparing addresses is enough here, since GetColumns copied the column's pointer from this
    // very list.
    const auto chosen = std::ranges::find(ChosenSys, column.indicator, &ChosenIndicator::indicator);
    if (chosen == ChosenSys.end())
        return;
    std::erase(chosen->parameters, column.parameter);
    // Keeps the rule that no chosen indicator is without a parameter; GetColumns would show
    // nothing for it, yet FetchData would still ask.
    if (chosen->parameters.empty())
        ChosenSys.erase(chosen);
}

bool CBkhbTreeWnd::AddParameter(const SysIndicatorRec& indicator, const std::string& parameter)
{
    auto chosen = std::ranges::find(ChosenSys, indicator.Key(), [](const ChosenIndicator& one) { return one.indicator->Key(); });
    // A new entry starts empty, so the test below cannot turn its first parameter away, and no
    // entry is left without one.
    if (chosen == ChosenSys.end())
        chosen = ChosenSys.insert(chosen, { &indicator, {} });
    if (std::ranges::count(chosen->parameters, parameter) > 0)
        return false;
    chosen->parameters.push_back(parameter);
    return true;
}

void CBkhbTreeWnd::ChooseIndicator(const SysIndicatorRec& indicator)
{
    if (!HasParameter(indicator))
        return;
    if (m_dataPane->Defaults().IsUsed())
        AddDefaultParameter(indicator);
    else if (IsByPeriod(indicator))
        AskForPeriods(indicator);
    else
        AskForDate(indicator);
}

void CBkhbTreeWnd::AddDefaultParameter(const SysIndicatorRec& indicator)
{
    const CDefaultParameterBar& defaults = m_dataPane->Defaults();
    // A repeat changes nothing, so the columns are not laid out again.
    if (!AddParameter(indicator, IsByPeriod(indicator) ? defaults.GetPeriod() : defaults.GetDate()))
        return ShowNotice(this, "默认参数已添加!");
    m_dataPane->LayoutColumns();
}

void CBkhbTreeWnd::AskForPeriods(const SysIndicatorRec& indicator)
{
    CReportType dialog(m_dataPane, indicator.Key());
    dialog.Quarters = m_lastQuarters;
    const HWND window = m_hWnd; // the page may be closed while the dialog is open
    // The handle is a local copy, because once the page is gone the members may no longer be read.
    if (dialog.DoModal() != IDOK || !IsWindow(window))
        return;
    m_lastQuarters = dialog.Quarters;
    // A period that is there already is passed over without a notice.
    for (const std::string& period : dialog.Periods)
        AddParameter(indicator, period);
    m_dataPane->LayoutColumns();
}

void CBkhbTreeWnd::AskForDate(const SysIndicatorRec& indicator)
{
    CReqi dialog(m_dataPane, indicator.Key(), m_dataPane->Defaults().GetLatestDate());
    dialog.Chosen = m_lastDate;
    const HWND window = m_hWnd;
    if (dialog.DoModal() != IDOK || !IsWindow(window))
        return;
    m_lastDate = dialog.Chosen;
    // The column carries the day that LastDayWithFigures returns, which need not be the one
    // picked; m_lastDate keeps the pick itself for the next opening. Two picks that lead to the
    // same day make one column.
    AddParameter(indicator, std::to_string(m_dataPane->Defaults().LastDayWithFigures(text::ToInt(dialog.GetResult()))));
    m_dataPane->LayoutColumns();
}

// ---- Figures

void CBkhbTreeWnd::FetchData()
{
    if (!CheckChoices(!ChosenSys.empty()))
        return;
    std::vector<IndicatorRequest> requests;
    for (const auto& [indicator, parameters] : ChosenSys) {
        const std::string field = ParameterField(*indicator);
        requests.push_back(
            MakeRequest(*indicator, field, parameters, { indicator->At(FirstConditionAt), indicator->At(SecondConditionAt) }));
        // All parameters of an indicator go into one request, and the filter on the same field
        // names them as well.
        requests.back().Filters.push_back(MakeFilter(field, parameters));
    }
    StartRequests(std::move(requests));
}

void CBkhbTreeWnd::OnAnswered()
{
    // With several requests on the way, the grid waits for the last answer and is written once.
    if (!IsFetching())
        m_dataPane->ShowResults();
}

// ---- Templates. They keep an indicator's parameters as "T003$20101231$20111231".

void CBkhbTreeWnd::NewTemplate()
{
    // The grid is not touched here: the callers lay out the columns afterwards, as ApplyTemplate
    // and the data pane's DeleteAllIndicators do.
    ChosenSys.clear();
    DropResults();
}

// Only the dates are taken from the file: the field's name goes into the query, and is the indicator's own.
void CBkhbTreeWnd::ApplyTemplate(const tagMyBoard& board)
{
    NewTemplate();
    for (const auto& [key, parameters] : board.parameters) {
        const SysIndicatorRec* indicator = FindIndicator(key);
        if (!indicator || !HasParameter(*indicator))
            continue;
        // An entry without a single date adds nothing, so its indicator does not become chosen.
        for (const std::string& piece : CwFileUtil::SplitStr(parameters, "$")) {
            if (IsDateText(piece))
                AddParameter(*indicator, piece);
        }
    }
    m_dataPane->LayoutColumns();
    // The new columns show at once, but figures are asked for only if there are sectors to ask
    // about.
    if (!Sectors().GetSelection().empty())
        FetchData();
}

tagMyBoard CBkhbTreeWnd::MakeTemplate() const
{
    tagMyBoard board;
    for (const auto& [indicator, parameters] : ChosenSys) {
        board.keys.push_back(indicator->Key());
        // AddParameter keeps each key once in the list, so no entry overwrites another.
        board.parameters[indicator->Key()] = ParameterField(*indicator) + "$" + JoinTexts(parameters, "$");
    }
    return board;
}
