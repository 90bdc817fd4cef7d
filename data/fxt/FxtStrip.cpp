/*
 * Builds and lays out the row below a chart: two tabs, a list of indicators or templates, and
 * three buttons. Create makes the controls once. Place sets their positions, reads the selected
 * tab and fills the list anew, so the list follows a change of tab only when Place runs again.
 * Each entry carries the message that stands for it, and MarkChosen selects the one that fits the
 * panes' present state. Before Create the controls are null, and Place and MarkChosen return at
 * once.
 */
#include "data/fxt/FxtStrip.h"

#include "data/ids/ChartCommands.h"
#include "data/pages/PageServices.h"
#include "data/charts/UnitStrips.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/pages/IndicatorTemplates.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int tabsWidth = 80;

} // namespace

bool CFxtStrip::IsWanted() const { return g_settings.klineTabs && m_list; }

void CFxtStrip::Create(int tab)
{
    // Any other number, such as one from stored settings, falls back to the indicators.
    m_tab = tab == TemplateTab ? TemplateTab : IndicatorTab;
    m_tabs = MakeUnitStrip(m_unit, 217, SwitchFlatRaised);
    // The texts stand in the order of enum Tab, because the selected index is used as the tab
    // itself.
    for (const char* text : { "指标", "模板" })
        m_tabs->InsertItem(m_tabs->GetItemCount(), text, WM_UNIT_BYSLOT, WM_UNIT_SWITCHBAR, m_unit.UnitId);
    m_tabs->RecalcLayout();
    m_tabs->SetCurSel(m_tab);
    m_list = MakeUnitStrip(m_unit, 216, SwitchFlatLabels);
    m_more = MakeUnitButton(m_unit, 254, "+", "增加显示的分析数据", WM_FXT_ZOOMOUT);
    m_less = MakeUnitButton(m_unit, 255, "-", "减少显示的分析数据", WM_FXT_ZOOMIN);
    // Both forms share one id and one message. Only label and tip tell whether the button enlarges
    // the chart or leads back.
    m_zoom = m_unit.IsInLayout() ? MakeUnitButton(m_unit, 256, "Z", "在单独的界面中放大显示", WM_FXT_ZOOMUNIT)
                                 : MakeUnitButton(m_unit, 256, "O", "后退至上一界面", WM_FXT_ZOOMUNIT);
}

void CFxtStrip::Place(int axisWidth)
{
    if (!m_list)
        return;
    // A row that isn't wanted is still placed and filled, but each control is hidden.
    const bool isShown = IsWanted() && !m_unit.Rect.IsRectEmpty();
    const int top = m_unit.Rect.bottom;
    const int axis = m_unit.Rect.right - axisWidth;
    const auto place = [&](CVrlnSwitchEx& bar, int left, int right) {
        bar.SetWindowPos(nullptr, left, top, std::max(right - left, 0), StripHeight);
        bar.RecalcLayout();
        bar.ShowWindow(isShown && right > left ? SW_SHOW : SW_HIDE);
    };
    m_tab = std::clamp(m_tabs->GetCurSel(), 0, static_cast<int>(TemplateTab));
    if (m_tab == TemplateTab)
        FillTemplateList();
    else
        FillIndicatorList();
    // In a unit from 0 to 400 with an axis of 60 the tabs take 0 to 80, the list 80 to 340 and the
    // buttons start at 340, 357 and 374. If the axis starts before 80, the tabs shrink and the
    // list has no width.
    const int list = std::min(m_unit.Rect.left + tabsWidth, axis);
    place(*m_tabs, m_unit.Rect.left, list);
    place(*m_list, list, axis);
    // Without an axis column all three buttons get no width, which hides them.
    const int width = axisWidth > 0 ? 17 : 0;
    place(*m_more, axis, axis + width);
    place(*m_less, axis + width, axis + 2 * width);
    place(*m_zoom, axis + 2 * width, axisWidth > 0 ? m_unit.Rect.right : axis + 2 * width);
}

void CFxtStrip::FillIndicatorList()
{
    m_list->DeleteAllItems();
    const auto add = [this](std::string_view text, std::uint32_t message, int parameter) {
        m_list->InsertItem(m_list->GetItemCount(), text, message, static_cast<WPARAM>(parameter), 0, ItemActsAgain);
    };
    add("全部", WM_COMMAND, CommandPickIndicator);
    for (const std::string& name : g_settings.commonIndicators) {
        // Without the formula engine the number is -1, and the name can still match a special
        // chart. A name found in neither place is left out.
        const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
        if (number >= 0)
            add(name, WM_UNIT_APPLYINDEX, number);
        else if (const tag_INDEXINFO* chart = FindSpecialChart(name))
            add(name, WM_UNIT_APPLYINDEX2, chart->number);
        // The colour goes to the last item, so this has to follow the add above.
        if (number >= 0 && g_HostOptions.secondCodeSet && (name == "ZJLX" || name == "KDP")) // they show the flow of funds
            m_list->SetItemTextColor(m_list->GetItemCount() - 1, g_scheme[SchemeVolume]);
    }
    m_list->RecalcLayout();
    // The items were replaced, so the selection has to be worked out again.
    MarkChosen();
}

void CFxtStrip::FillTemplateList()
{
    m_list->DeleteAllItems();
    const auto add = [this](std::string_view text, int command) {
        m_list->InsertItem(m_list->GetItemCount(), text, WM_COMMAND, static_cast<WPARAM>(command), 0, ItemActsAgain);
    };
    if (g_pageServices.manageTemplates)
        add("管理", CommandManageTemplates);
    add("另存为", CommandSaveTemplate);
    // The command is the first template's plus the index, and MarkChosen finds the entry by the
    // same sum. Changing one means changing both.
    for (size_t i = 0; i < g_templates.size(); ++i)
        add(text::Field(g_templates[i].name), CommandFirstTemplate + static_cast<int>(i));
    m_list->RecalcLayout();
    MarkChosen();
}

// What stands in the pane that was touched last, or the template that was chosen.
void CFxtStrip::MarkChosen()
{
    if (!IsWanted())
        return;
    // An indicator in the chosen pane goes before a special chart, which is looked for only when
    // there is none.
    const FxtSeries* shown = m_panes.FindSeries(m_panes.GetChosenPane(), IndicatorFormula);
    if (!shown)
        shown = m_panes.FindSeries(m_panes.GetChosenPane(), SpecialSeries);
    const int wanted = m_panes.GetTemplate();
    int chosen = CVrlnSwitchEx::NoSelection;
    for (int i = 0; i < m_list->GetItemCount(); ++i) {
        const SwitchItemRecord* item = m_list->GetItem(i);
        const bool isChosen = m_tab == TemplateTab ? wanted >= 0 && item->wParam == static_cast<WPARAM>(CommandFirstTemplate + wanted)
                                                   : shown && item->text == shown->name;
        // The first match wins if a name is listed twice. Without a match, the selection is
        // cleared.
        if (isChosen && chosen == CVrlnSwitchEx::NoSelection)
            chosen = i;
    }
    m_list->SetCurSel(chosen);
}
