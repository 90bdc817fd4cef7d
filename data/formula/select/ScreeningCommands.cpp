// All kinds of screening in the main menu and on the tour.

#include "data/formula/select/CombineSelectDlg.h"
#include "data/formula/select/CondSelectDlg.h"
#include "data/formula/select/CustomSelectDlg.h"
#include "data/formula/select/PluginSelectDlg.h"
#include "data/formula/select/SmartSelectDlg.h"
#include "data/formula/select/WithoutTraces.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"

#include <utility>

namespace
{

bool HasFormulas() { return g_formulas != nullptr; }

void ScreenSmartly(CWnd& frame)
{
    const auto findOpen = [] { return g_modelessDialogs.Find<CSmartSelectDlg>(); };
    CPatternSelector selector(&frame);
    int date = 0;
    const bool isNew = !(findOpen() && findOpen()->IsCurrent()) && CheckNoWorkRuns(frame.m_hWnd) && selector.RunSelectToDate(&date)
        && (selector.IsComplete() || !findOpen()); // half a list is no better than an older one
    if (!isNew && !findOpen())
        return;
    auto* dialog = g_modelessDialogs.Show<CSmartSelectDlg>(&frame);
    if (dialog && isNew)
        dialog->SetResults(std::move(selector), date);
}

const FrameCommand screensByConditions(
    CommandConditionScreening, [](CWnd& frame) { g_modelessDialogs.Show<CCondSelectDlg>(&frame); }, {}, HasFormulas);
const FrameCommand screensByFields(CommandCustomScreening, [](CWnd& frame) { g_modelessDialogs.Show<CCustomSelectDlg>(&frame); });
const FrameCommand screensCombined(
    CommandCombinedScreening, [](CWnd& frame) { g_modelessDialogs.Show<CCombineSelectDlg>(&frame); }, {}, HasFormulas);
const FrameCommand screensByPlugin(CommandPlugInScreening, [](CWnd& frame) { g_modelessDialogs.Show<CPluginSelectDlg>(&frame); });
const FrameCommand screensSmartly(CommandSmartScreening, ScreenSmartly, {}, HasFormulas);

// ---- The tour

bool RunAndCount(CScreeningDlg& dialog)
{
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    const IndexList block = GetBlockCodes(ConditionBlock);
    const std::string hits = std::to_string(block.size());
    if (!block.empty() && std::ranges::count(block, GetActiveViewCodeIndex()) == 0)
        return false; // the grid shows something else
    return dialog.GetDlgItemText(CScreeningDlg::StatusLabel) == "选股完毕."
        && dialog.GetDlgItemText(CScreeningDlg::HitCount).starts_with(hits);
}

bool VisitConditions(CTour& tour)
{
    return tour.InDialog<CCondSelectDlg>(CommandConditionScreening, [](CCondSelectDlg& dialog) {
        dialog.SendMessage(WM_COMMAND, CScreeningDlg::AddButton);
        return RunAndCount(dialog);
    });
}

bool VisitFields(CTour& tour)
{
    return tour.InDialog<CCustomSelectDlg>(CommandCustomScreening, [&](CCustomSelectDlg& dialog) {
        tour.robot.Later([&] {
            tour.robot.Type("100000");
            tour.Picture("condition");
            tour.robot.Key(VK_RETURN);
        });
        dialog.SendMessage(WM_COMMAND, CScreeningDlg::AddButton);
        return RunAndCount(dialog);
    });
}

bool VisitSmart(CTour& tour)
{
    const auto takeToday = [](CSelectIntervalDlg& dates) { return dates.SendMessage(WM_COMMAND, IDCANCEL), true; };
    const auto open = [&] { tour.InDialog<CSelectIntervalDlg>(CommandSmartScreening, takeToday); };
    return tour.InDialog<CSmartSelectDlg>(open, [&](CSmartSelectDlg& dialog) {
        auto& tabs = dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::Tabs));
        CRect signals;
        tabs.GetItemRect(tabs.GetItemCount() - 1, &signals);
        tour.robot.Click(tabs, signals.CenterPoint());
        return dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CSmartSelectDlg::ConditionList)).GetItemCount()
            == std::ssize(GetBuySignalKinds());
    });
}

// The twenty strongest of the day, where MACD's fast line lies above the slow one.
bool VisitCombined(CTour& tour)
{
    return tour.InDialog<CCombineSelectDlg>(CommandCombinedScreening, [](CCombineSelectDlg& dialog) {
        auto& operators = dynamic_cast<CComboBox&>(*dialog.GetDlgItem(CCombineSelectDlg::OperatorCombo));
        const auto add = [&](CConditionTree::Choice choice, ConditionOperator operation, std::string_view right) {
            dialog.GetTree().Choose(choice);
            operators.SetCurSel(operation);
            dialog.SendMessage(WM_COMMAND, MAKEWPARAM(CCombineSelectDlg::OperatorCombo, CBN_SELCHANGE), operators.m_hWnd);
            dialog.SetDlgItemText(CCombineSelectDlg::RightCombo, right);
            dialog.SendMessage(WM_COMMAND, CCombineSelectDlg::AddButton);
        };
        add({ FieldCondition, FieldChange }, OperatorRankFirst, "20");
        add({ IndicatorCondition, g_formulas->GetIndexNo(IndicatorFormula, "MACD") }, OperatorAbove, "DEA");
        return RunAndCount(dialog);
    });
}

bool VisitPlugins(CTour& tour)
{
    const bool hasPlugins = !files::Find(g_strHomePath + "plugin\\*.dll").empty();
    return tour.InDialog<CPluginSelectDlg>(
        CommandPlugInScreening, [&](CPluginSelectDlg& dialog) { return !hasPlugins || RunAndCount(dialog); });
}

const TourStop conditionStop(299, "screening-conditions", WithoutTraces<VisitConditions>);
const TourStop fieldStop(383, "screening-custom", WithoutTraces<VisitFields>);
const TourStop smartStop(426, "screening-smart", WithoutTraces<VisitSmart>);
const TourStop combinedStop(427, "screening-combined", WithoutTraces<VisitCombined>);
const TourStop pluginStop(428, "screening-plugin", WithoutTraces<VisitPlugins>);

} // namespace
