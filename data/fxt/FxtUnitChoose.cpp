// Choosing indicators, trade systems and coloured bars; their parameters and notes; templates of indicators.

#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/indicators/TemplateMgrDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"

#include <algorithm>
#include <utility>

// ---- The chooser

int CFxtUnit::ChooseFormula(int kind, bool isOverPrices, std::string_view chosen, int& chosenKind)
{
    chosenKind = kind;
    if (!g_formulas || !Host)
        return -1;
    const std::weak_ptr<bool> life = m_life;
    CIndexChooseDlg dialog(Host);
    dialog.SetChooseOptions(
        kind, CalcInterface::SlotOfPeriod(m_period), chosen, isOverPrices ? CFormulaTree::OverPrices : CFormulaTree::InPanes);
    if (!isOverPrices)
        dialog.OfferSpecialCharts();
    const bool isChosen = dialog.DoModal() == IDOK;
    if (life.expired())
        return -1;
    if (!isChosen) {
        SyncSwitchSelection(); // a click has marked the entry "全部"
        return -1;
    }
    if (dialog.m_bSpecial)
        chosenKind = SpecialSeries;
    // What is set while choosing for a pane holds in every period.
    tag_INDEXINFO* formula = isOverPrices || dialog.m_bSpecial ? nullptr : g_formulas->GetIndexInfo(kind, dialog.m_nIndexNo);
    for (int i = 0; formula && i < formula->parameterCount; ++i)
        std::ranges::fill(formula->parameters[i].values, dialog.m_fParams[static_cast<size_t>(i)]);
    return dialog.m_nIndexNo;
}

void CFxtUnit::ChooseMainIndicator(int command)
{
    const int kind = command == CommandTradeSystems ? SystemFormula : command == CommandColorKlines ? ColorBarFormula : IndicatorFormula;
    constexpr int crossesAndCircles = 2;
    if (kind == ColorBarFormula && m_kLineStyle == crossesAndCircles)
        return;
    const FxtSeries* shown = FindSeries(0, kind);
    int chosenKind = kind;
    const int number = ChooseFormula(kind, true, shown ? shown->name : "", chosenKind);
    const tag_INDEXINFO* info = number < 0 || chosenKind != kind ? nullptr : g_formulas->GetIndexInfo(kind, number);
    if (!info || info->status & FaultyFormula)
        return;
    if (kind == IndicatorFormula)
        SetPaneIndex(0, number, kind, true, command == CommandReplaceMainIndicator);
    else
        SetSignalSeries(kind, number, true);
}

void CFxtUnit::ChoosePaneIndicator(int command)
{
    const int pane = std::max(m_curPane, m_paneCount > 1 ? 1 : 0);
    if (command < CommandAddPaneIndicator) {
        const auto place = static_cast<size_t>(std::max(command - CommandFirstCommonIndicator, 0));
        const std::string name = place < g_settings.commonIndicators.size() ? g_settings.commonIndicators[place] : "";
        const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
        if (number < 0)
            ShowMessageBox(Host ? Host->m_hWnd : 0, "找不到指标 : " + name, MB_OK | MB_ICONQUESTION);
        else
            SetPaneIndex(pane, number, IndicatorFormula, true, false);
        return;
    }
    const FxtSeries* shown = FindSeries(pane, IndicatorFormula);
    int kind = IndicatorFormula;
    const int number = ChooseFormula(IndicatorFormula, false, shown ? shown->name : "", kind);
    if (number >= 0)
        SetPaneIndex(pane, number, kind, true, command == CommandReplacePaneIndicator);
}

// A name that the engine doesn't know changes nothing.
int CFxtUnit::SetPaneIndicatorByName(std::string_view name, int pane)
{
    if (name.empty())
        return OnCommand(WM_UNIT_WINDOWS, static_cast<WPARAM>(pane), 1);
    const auto isShownIn = [this](int number, const tag_INDEXINFO* info) {
        return std::ranges::any_of(
            m_panes[static_cast<size_t>(number)].series, [info](const FxtSeriesPtr& one) { return one->info == info; });
    };
    for (const int kind : { IndicatorFormula, ColorBarFormula, SystemFormula }) {
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, name) : nullptr;
        if (!info)
            continue;
        if (kind != IndicatorFormula)
            return OnCommand(WM_UNIT_INDEXNOTE, isShownIn(0, info) ? 0 : kind == SystemFormula ? 1 : 2, info->number);
        for (int i = 0; i < m_paneCount; ++i) {
            if (isShownIn(i, info) && (pane < 0 || pane == i))
                return pane;
        }
        const int result = SetPaneIndex(pane < 0 ? m_curPane : pane, info->number, kind, true, true);
        Repaint();
        return result;
    }
    return 0;
}

void CFxtUnit::ChooseDrawingColor()
{
    const std::weak_ptr<bool> life = m_life;
    CColorDialog dialog(g_scheme[SchemeDrawing], 0, Host);
    if (dialog.DoModal() == IDOK) {
        ColorScheme scheme = g_scheme;
        scheme.words[SchemeDrawing] = dialog.GetColor();
        UseColorScheme(scheme);
    }
    if (life.expired())
        return;
    m_selection = {};
    Repaint();
}

// ---- One indicator

FxtSeriesPtr CFxtUnit::GetMeantSeries() const
{
    const std::vector<FxtSeriesPtr>& series = m_panes[static_cast<size_t>(m_selection.IsSeries() ? m_selection.pane : m_curPane2)].series;
    if (m_selection.IsSeries() && m_selection.slot < static_cast<int>(series.size()) && series[static_cast<size_t>(m_selection.slot)]->info)
        return series[static_cast<size_t>(m_selection.slot)];
    const auto found = std::find_if(series.rbegin(), series.rend(), [](const FxtSeriesPtr& one) { return one->IsIndicatorOrSpecial(); });
    return found == series.rend() ? nullptr : *found;
}

void CFxtUnit::ShowParameters(bool isFormula)
{
    const FxtSeriesPtr series = GetMeantSeries(); // kept: the dialog may end with another page
    if (!series || !g_formulas || g_charts.isEngineDialogOpen)
        return;
    if (series->kind == SpecialSeries) {
        ShowMessageBox(Host ? Host->m_hWnd : 0, isFormula ? "此指标公式不能修改!" : "此指标无参数可调整!", MB_OK | MB_ICONWARNING);
        return;
    }
    const int slot = CalcInterface::SlotOfPeriod(m_period);
    if (!isFormula) {
        CIndexParamDlg dialog(Host);
        dialog.SetIndex(series->kind, series->indexNo, slot, Host);
        dialog.DoModal();
        return;
    }
    const std::weak_ptr<bool> life = m_life;
    if (!EditFormula(series->kind, series->indexNo, slot) || life.expired())
        return;
    RefreshSeriesInfo(*series);
    m_calcDirty = true;
    Repaint();
}

void CFxtUnit::ShowUsageNote()
{
    if (const FxtSeriesPtr series = GetMeantSeries())
        ::ShowUsageNote(Host, series->kind, series->info->code);
}

// ---- Templates

void CFxtUnit::ApplyTemplate(int number, bool isKept)
{
    if (m_isCompact || number < 0 || number >= static_cast<int>(g_templates.size()))
        return;
    const TemplateRecord& wanted = g_templates[static_cast<size_t>(number)];
    m_indexNames = GetDefaults().paneNames;
    for (int i = 0; i < std::min<int>(wanted.paneCount, std::size(wanted.indicators)); ++i) {
        const std::string_view name = text::Field(wanted.indicators[i]);
        if (!name.empty())
            m_indexNames[static_cast<size_t>(i)] = name;
    }
    m_showMainIndex = wanted.indicators[0][0] != 0;
    m_templateIndex = isKept ? -1 : number;
    RefillPanes(wanted.paneCount);
    if (isKept) {
        RememberNames();
        m_templateKept = number;
    }
    SyncSwitchSelection();
    // One without a period shows the user's own, also after one that had another.
    const int byHand = m_periodByHand, own = isKept ? byHand : m_periodChosen;
    if (const int period = wanted.period >= 0 ? wanted.period : own; period != m_period)
        SetPeriod(period, m_dataReady || m_requestPending, false, isKept);
    m_periodByHand = byHand;
}

void CFxtUnit::TakeTemplateOff()
{
    if (m_isCompact || m_templateIndex < 0)
        return;
    m_templateIndex = -1;
    m_indexNames = GetDefaults().paneNames;
    m_showMainIndex = HasDefaultIndex();
    RefillPanes(GetDefaults().paneCount);
    AddExtraIndicators();
    SyncSwitchSelection();
    if (m_periodChosen != m_period)
        SetPeriod(m_periodChosen, m_dataReady || m_requestPending, false, false);
}

void CFxtUnit::SaveTemplate()
{
    TemplateRecord record;
    GetLayoutTemplate(&record);
    CTemplateMgrDlg dialog(Host);
    dialog.SetOpenMode(CTemplateMgrDlg::SaveAs);
    dialog.SetCurrentTemplate(record);
    const std::weak_ptr<bool> life = m_life;
    const bool isSaved = dialog.DoModal() == IDOK;
    if (life.expired())
        return;
    if (isSaved)
        m_templateKept = dialog.GetSavedTemplate();
    MakeRoomForBars();
}

void CFxtUnit::GetLayoutTemplate(TemplateRecord* record) const
{
    if (!record)
        return;
    *record = {};
    const int count = std::max(m_paneCount, m_paneCountDefault);
    for (int i = 0; i < std::min(count, MaximumIndicatorPanes); ++i) {
        const std::vector<FxtSeriesPtr>& series = GetSeriesOfPane(i);
        const auto found = std::ranges::find_if(series, &FxtSeries::IsIndicatorOrSpecial);
        if (found != series.end())
            text::SetField(record->indicators[i], (*found)->name);
    }
    record->paneCount = static_cast<std::int16_t>(std::min(count, MaximumIndicatorPanes));
    record->period = static_cast<std::int16_t>(m_period);
}

void CFxtUnit::ApplyLayoutTemplate(const TemplateRecord& record, bool withMainIndex)
{
    if (record.paneCount < 1 || record.paneCount > MaximumIndicatorPanes)
        return;
    const auto nameOf = [&record](int i) { return std::string(text::Cut(text::Trim(text::Field(record.indicators[i])), 13)); };
    m_ownShowMainIndex = withMainIndex && !nameOf(0).empty();
    for (int i = m_ownShowMainIndex ? 0 : 1; i < record.paneCount; ++i)
        m_own.paneNames[static_cast<size_t>(i)] = nameOf(i);
    m_own.paneCount = record.paneCount;
    if (!HostOption)
        return;
    m_templateIndex = -1;
    if (IsValidPeriod(record.period))
        SetPeriod(record.period, m_dataReady || m_requestPending, false, true);
    MakePanes();
}
