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
#include "data/pages/UnitView.h"
#include "data/store/history/DataChecks.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"

#include <algorithm>
#include <utility>

// Turns menu commands and dialog answers into changes of the chart's panes: indicators, trade
// systems, coloured bars, overlaid instruments and templates. A method picks a formula or an
// instrument, asks m_panes to change, and passes the result to this function, which refreshes what
// depends on the panes only if something did change. Modal dialogs and questions run their own
// message loop, in which the chart may be destroyed. Methods that use members after one therefore
// keep a weak copy of m_life on the stack beforehand and ask it first. Templates may also bring a
// period of their own, so applying one or taking it off can reload the bars.
bool CFxtUnit::OnPanesChanged(bool isChanged)
{
    if (!isChanged)
        return false;
    m_marks.selection = {}; // its slot may hold another series now
    Spoil(Places);
    m_strip.MarkChosen();
    RequestStatistics();
    return true;
}

// The cursor and the pan are reset only after a real change. A refused or repeated choice returns
// false and leaves the view where the user had it.
bool CFxtUnit::SetPaneIndex(int pane, int number, int kind, CFxtPanes::Choice choice)
{
    if (!OnPanesChanged(m_panes.SetPaneIndex(pane, number, kind, choice)))
        return false;
    CancelCursor();
    m_layout.ResetPan();
    return true;
}

// ---- The chooser

CFxtUnit::FormulaChoice CFxtUnit::ChooseFormula(int kind, CFormulaTree::Which which, std::string_view chosen)
{
    // Callers take a negative number in the returned choice as nothing chosen.
    if (!g_formulas || !Host)
        return {};
    // Kept on the stack, so that it can still be asked after DoModal when this object no longer
    // exists. No member may be touched until it has been.
    const std::weak_ptr<bool> life = m_life;
    CIndexChooseDlg dialog(Host);
    dialog.SetChooseOptions(kind, CalcInterface::SlotOfPeriod(m_bars.GetPeriod()), chosen, which);
    if (which == CFormulaTree::InPanes)
        dialog.OfferSpecialCharts();
    const bool isChosen = dialog.DoModal() == IDOK;
    if (life.expired())
        return {};
    if (!isChosen) {
        m_strip.MarkChosen(); // a click has marked the entry "全部"
        return {};
    }
    // A special chart comes back with the kind SpecialSeries instead of the kind asked for, so a
    // caller that offers the InPanes tree has to use the returned kind and not its own.
    return { dialog.m_nIndexNo, dialog.m_bSpecial ? int { SpecialSeries } : kind, dialog.m_hasNewValues };
}

// One method serves several commands: the command decides the kind of formula and which part of
// the tree is offered. Systems and coloured bars become signal series, while indicators go into
// pane 0.
void CFxtUnit::ChooseMainIndicator(int command)
{
    const int kind = command == CommandTradeSystems ? SystemFormula : command == CommandColorKlines ? ColorBarFormula : IndicatorFormula;
    constexpr int crossesAndCircles = 2;
    if (kind == ColorBarFormula && m_bars.GetStyle() == crossesAndCircles)
        return;
    const FxtSeries* shown = m_panes.FindSeries(0, kind);
    const auto which = command == CommandAddMainIndicator ? CFormulaTree::All : CFormulaTree::OverPrices;
    const FormulaChoice choice = ChooseFormula(kind, which, shown ? shown->name : "");
    // A negative number gives a null info and ends the method before a member is used. The pane
    // calls below rely on that, as there is no separate test of m_life here.
    const tag_INDEXINFO* info = choice.number < 0 ? nullptr : g_formulas->GetIndexInfo(kind, choice.number);
    if (!info || info->status & FaultyFormula)
        return;
    if (kind != IndicatorFormula) {
        OnPanesChanged(m_panes.SetSignalSeries(kind, choice.number));
        return;
    }
    const bool replaces = command == CommandReplaceMainIndicator;
    if (replaces && choice.hasNewValues && m_panes.ShowsIndicator(choice.number))
        return; // chosen as it was, it would be taken away
    SetPaneIndex(0, choice.number, kind, replaces ? CFxtPanes::Replace : CFxtPanes::Add);
}

// Commands below CommandAddPaneIndicator stand for places in the list of common indicators and
// need no dialog: CommandFirstCommonIndicator + 2 takes the third name. A place beyond the list
// gives an empty name.
void CFxtUnit::ChoosePaneIndicator(int command)
{
    // Read before the dialog opens, so the choice goes to the pane that was chosen when the
    // command came.
    const int pane = m_panes.GetChosenPane();
    if (command < CommandAddPaneIndicator) {
        const auto place = static_cast<size_t>(std::max(command - CommandFirstCommonIndicator, 0));
        const std::string name = place < g_settings.commonIndicators.size() ? g_settings.commonIndicators[place] : "";
        const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
        if (number < 0)
            ShowMessageBox(Host ? Host->m_hWnd : 0, "找不到指标 : " + name, MB_OK | MB_ICONQUESTION);
        else
            SetPaneIndex(pane, number, IndicatorFormula, CFxtPanes::Add);
        return;
    }
    const FxtSeries* shown = m_panes.FindSeries(pane, IndicatorFormula);
    const FormulaChoice choice = ChooseFormula(IndicatorFormula, CFormulaTree::InPanes, shown ? shown->name : "");
    if (choice.number >= 0)
        SetPaneIndex(pane, choice.number, choice.kind, command == CommandReplacePaneIndicator ? CFxtPanes::Replace : CFxtPanes::Add);
}

// A name that the engine doesn't know changes nothing.
int CFxtUnit::SetPaneIndicatorByName(std::string_view name, int pane)
{
    if (name.empty())
        return OnCommand(WM_UNIT_WINDOWS, static_cast<WPARAM>(pane), 1);
    // Compares the info pointers and not the names, so formulas of different kinds that share a
    // name are not confused.
    const auto isShownIn = [this](int number, const tag_INDEXINFO* info) {
        return std::ranges::any_of(m_layout.GetPane(number).series, [info](const FxtSeriesPtr& one) { return one->info == info; });
    };
    // The order decides when several kinds have a formula of this name: the indicator wins, then
    // the coloured bars, then the system.
    for (const int kind : { IndicatorFormula, ColorBarFormula, SystemFormula }) {
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(kind, name) : nullptr;
        if (!info)
            continue;
        // Signals belong to pane 0 whatever pane was asked for. The first argument is 0 if the
        // signal is shown there already, otherwise 1 for a system and 2 for coloured bars.
        if (kind != IndicatorFormula)
            return OnCommand(WM_UNIT_INDEXNOTE, isShownIn(0, info) ? 0 : kind == SystemFormula ? 1 : 2, info->number);
        // An indicator that is already shown ends the search here, because choosing it again with
        // Replace could take it away. A negative pane accepts a match in any pane.
        for (int i = 0; i < m_layout.m_paneCount; ++i) {
            if (isShownIn(i, info) && (pane < 0 || pane == i))
                return pane;
        }
        const bool result = SetPaneIndex(pane < 0 ? m_panes.GetChosenPane() : pane, info->number, kind, CFxtPanes::Replace);
        Repaint();
        return result;
    }
    return 0;
}

void CFxtUnit::ChooseDrawingColor()
{
    const std::weak_ptr<bool> life = m_life;
    CColorDialog dialog(g_scheme[SchemeDrawing], 0, Host);
    if (dialog.DoModal() == IDOK)
        UseSchemeColor(SchemeDrawing, dialog.GetColor());
    if (life.expired())
        return;
    m_marks.selection = {};
    Repaint();
}

// ---- One indicator

FxtSeriesPtr CFxtUnit::GetMeantSeries() const
{
    // The selection counts only if its slot still exists and the series there has a formula.
    // Otherwise m_panes decides which series is meant.
    const FxtSelection& selected = m_marks.selection;
    const std::vector<FxtSeriesPtr>& series = m_panes.GetSeries(selected.pane);
    const bool isChosen = selected.IsSeries() && selected.slot < static_cast<int>(series.size());
    if (isChosen && series[static_cast<size_t>(selected.slot)]->info)
        return series[static_cast<size_t>(selected.slot)];
    return m_panes.GetMeantSeries();
}

// A selected drawn line goes first, then the selected series, and with no selection the meant
// series of the touched pane. The selection is emptied even when nothing can be removed.
void CFxtUnit::DeleteSelected()
{
    if (m_drawnLines.DeleteSelected())
        return;
    const FxtSelection selected = std::exchange(m_marks.selection, {});
    const std::vector<FxtSeriesPtr>& series = m_panes.GetSeries(selected.isActive ? selected.pane : m_panes.GetTouchedPane());
    if (!selected.isActive) {
        // If the touched pane doesn't hold the meant series, the slot handed on is series.size(),
        // one past the last.
        const auto found = std::ranges::find(series, m_panes.GetMeantSeries());
        OnPanesChanged(m_panes.RemoveSeries(m_panes.GetTouchedPane(), static_cast<int>(found - series.begin())));
    } else if (selected.IsSeries() && selected.slot < static_cast<int>(series.size())) {
        const FxtSeries& removed = *series[static_cast<size_t>(selected.slot)];
        if (removed.IsOverlay()) {
            OnCommand(WM_UNIT_DELOVERLAY, 0, 0);
            return;
        }
        // Signals are switched off by kind, with -1 as the number. Other series are removed by
        // their slot.
        const bool isSignal = removed.kind == SystemFormula || removed.kind == ColorBarFormula;
        OnPanesChanged(isSignal ? m_panes.SetSignalSeries(removed.kind, -1) : m_panes.RemoveSeries(selected.pane, selected.slot));
    }
    Repaint();
}

void CFxtUnit::ShowParameters(bool isFormula)
{
    const FxtSeriesPtr series = GetMeantSeries(); // kept: the dialog may end with another page
    if (!series || !g_formulas || g_charts.isEngineDialogOpen)
        return;
    // Special series have neither a formula to edit nor parameters to set, so both requests end in
    // a message.
    if (series->kind == SpecialSeries) {
        ShowMessageBox(Host ? Host->m_hWnd : 0, isFormula ? "此指标公式不能修改!" : "此指标无参数可调整!", MB_OK | MB_ICONWARNING);
        return;
    }
    const int slot = CalcInterface::SlotOfPeriod(m_bars.GetPeriod());
    if (!isFormula) {
        CIndexParamDlg dialog(Host);
        dialog.SetIndex(series->kind, series->indexNo, slot, Host);
        dialog.DoModal();
        return;
    }
    const std::weak_ptr<bool> life = m_life;
    if (!EditFormula(series->kind, series->indexNo, slot) || life.expired())
        return;
    // An edited formula may yield other values, so the scales are spoiled as well before the
    // repaint.
    m_panes.OnFormulasChanged();
    Spoil(Scales);
    Repaint();
}

// ---- Overlaid instruments

void CFxtUnit::AddOverlayByChoice()
{
    // Overlays need a period of a day or longer from this list; minute periods are refused below.
    constexpr std::array periods { PeriodDay, PeriodWeek, PeriodMonth, PeriodQuarter, PeriodYear };
    const HWND owner = Host ? Host->m_hWnd : 0;
    // Holds a copy of the window handle, so a warning needs nothing from the chart itself.
    const auto warn = [owner](const char* text) { ShowMessageBox(owner, text, MB_OK | MB_ICONWARNING); };
    if (m_bars.GetStyle() > 0)
        return warn("不定周期下不支持叠加!");
    if (std::ranges::find(periods, m_bars.GetPeriod()) == periods.end())
        return warn("当前周期不支持叠加!");
    const std::weak_ptr<bool> life = m_life; // any of the questions may outlast this chart
    const int index = ChooseCompanionOf(Host, Code, CompanionUse::KlineOverlay);
    // The life test comes before the lookup, and a chart that has gone ends in the same return as
    // a cancelled choice.
    const CodeRecord* code = life.expired() ? nullptr : RecordOf(index);
    if (!code)
        return;
    if (index == StockIndex || m_panes.HasOverlay(index))
        return warn("当前品种已经存在该品种!");
    // Asked before and after the day file is brought up to date. If fewer than two bars remain the
    // user is warned, but the overlay is still added.
    const auto hasBars = [&] {
        constexpr int fewest = 2;
        return g_stockTable->GetLocalRecordCount(code, m_bars.GetPeriod(), GetPeriodUnitCount(m_bars.GetPeriod())) >= fewest;
    };
    if (!hasBars())
        EnsureDayFileCurrent(code->market, text::Field(code->code), m_bars.GetTradingDate());
    if (life.expired())
        return;
    if (!hasBars())
        warn("本地数据不全,若需要完整的叠加信息,请先用[数据下载]功能补充日线数据");
    if (life.expired())
        return;
    // He may type on for the next share, whose initials may begin with Y.
    constexpr std::uint32_t how = MB_YESNO | MB_ICONQUESTION | MB_SERVICE_NOTIFICATION;
    // The question is left out when the axis already shows percent. The answer is used only after
    // the overlay has been added.
    const bool wantsPercent = m_layout.m_axisMode != PercentScale && ShowMessageBox(owner, "是否换成百分比坐标 ?", how) == IDYES;
    if (life.expired() || !OnPanesChanged(m_panes.AddOverlay(index)))
        return;
    if (wantsPercent)
        OnCommand(WM_UNIT_SETAXIS, PercentScale, 0);
    m_panes.RememberOverlays();
    m_panes.RequestOverlayDays();
}

// ---- Templates

void CFxtUnit::ApplyTemplate(int number, bool isKept)
{
    // A negative number stands for no template and is a normal argument: ApplyLayoutTemplate
    // passes on whatever FindBoundTemplate gives.
    if (m_layout.m_isCompact || number < 0 || number >= static_cast<int>(g_templates.size()))
        return;
    m_panes.ApplyTemplate(number, isKept);
    OnPanesChanged();
    // One without a period shows the user's own, also after one that had another.
    const TemplateRecord& wanted = g_templates[static_cast<size_t>(number)];
    // The period set by hand is saved because FollowTemplate may change it, and is put back at the
    // end. Example: bars in weeks, m_periodChosen a day, a template with period -1 and isKept
    // false: own is the day, it differs from the week, and the chart returns to days.
    const int byHand = m_periodByHand, own = isKept ? byHand : m_periodChosen;
    if (const int period = wanted.period >= 0 ? wanted.period : own; period != m_bars.GetPeriod())
        FollowTemplate(period, isKept ? Whose::User : Whose::Template);
    m_periodByHand = byHand;
}

// Before the chart has asked for any bars, its page is about to.
void CFxtUnit::FollowTemplate(int period, Whose whose)
{
    // TakePeriod runs in either case, so the period is noted even when there is nothing to reload
    // yet.
    if (TakePeriod(period, whose) && (m_bars.IsReady() || m_bars.IsAwaiting()))
        LoadPeriod();
}

// Without a template to take off nothing happens. Otherwise the chart also goes back to the period
// the user chose, if the template had brought another.
void CFxtUnit::TakeTemplateOff()
{
    if (!OnPanesChanged(m_panes.TakeTemplateOff()))
        return;
    if (m_periodChosen != m_bars.GetPeriod())
        FollowTemplate(m_periodChosen, Whose::Template);
}

void CFxtUnit::SaveTemplate()
{
    CTemplateMgrDlg dialog(Host);
    dialog.SetOpenMode(CTemplateMgrDlg::SaveAs);
    dialog.SetCurrentTemplate(m_panes.Describe());
    const std::weak_ptr<bool> life = m_life;
    const bool isSaved = dialog.DoModal() == IDOK;
    if (life.expired())
        return;
    // The name is taken over only after OK, but the strip is given its room after a cancelled
    // dialog too.
    if (isSaved)
        m_panes.OnTemplateSaved(dialog.GetSavedName());
    MakeRoomForStrip();
}

void CFxtUnit::GetLayoutTemplate(TemplateRecord* record) const
{
    if (!record)
        return;
    *record = m_panes.DescribeOwnChoices();
    // Records the chosen period and not that of the bars, which a template may have changed for
    // the time being.
    record->period = static_cast<std::int16_t>(m_periodChosen);
}

void CFxtUnit::ApplyLayoutTemplate(const TemplateRecord& record, bool withMainIndex)
{
    if (record.paneCount < 1 || record.paneCount > MaximumIndicatorPanes)
        return;
    // The choices are stored even when the chart isn't in a layout; only the rebuilding below is
    // left out then.
    m_panes.SetOwnChoices(record, withMainIndex);
    if (!IsInLayout())
        return;
    if (IsValidPeriod(record.period))
        FollowTemplate(record.period, Whose::User);
    m_panes.MakePanes();
    OnPanesChanged();
    // Comes last, because the template bound to the instrument lies over the user's own panes and
    // may replace the period set above.
    ApplyTemplate(FindBoundTemplate(Code), false);
}
