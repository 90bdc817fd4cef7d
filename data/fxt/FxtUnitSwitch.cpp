// The row below the chart: often used indicators or templates, and buttons that show more or fewer bars.

#include "data/fxt/FxtUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/PageServices.h"
#include "data/charts/UnitStrips.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Runs the strip below the chart and keeps the settings that one chart leaves for the next.
// CreateSwitchBars makes the controls, LayoutSwitchBars places them and reads the chosen tab, and
// that tab decides whether indicators or templates fill the list. Both fillers rebuild the list
// from nothing and end in SyncSwitchSelection, which marks the entry in use. The controls are made
// together, so a null m_pSwitchIndex tells the other methods that there is no strip. The
// enumerators are also the positions of the two tabs.
enum SwitchTab { IndicatorTab = 0, TemplateTab = 1 };
constexpr int tabsWidth = 80;

} // namespace

// The setting can change while the controls exist; LayoutSwitchBars then hides them and does not
// destroy them.
bool CFxtUnit::HasSwitchBars() const { return g_settings.klineTabs && !m_isCompact && m_pSwitchIndex; }

void CFxtUnit::CreateSwitchBars()
{
    if (m_isCompact)
        return;
    m_pSwitchTabs = MakeUnitStrip(*this, 217, SwitchFlatRaised);
    // The order of insertion must match SwitchTab, because GetCurSel is compared with its values.
    for (const char* text : { "指标", "模板" })
        m_pSwitchTabs->InsertItem(m_pSwitchTabs->GetItemCount(), text, WM_UNIT_BYSLOT, WM_UNIT_SWITCHBAR, UnitId);
    m_pSwitchTabs->RecalcLayout();
    m_pSwitchTabs->SetCurSel(m_tabSel);
    m_pSwitchIndex = MakeUnitStrip(*this, 216, SwitchFlatLabels);
    m_pBtnMore = MakeUnitButton(*this, 254, "+", "增加显示的分析数据", WM_FXT_ZOOMOUT);
    m_pBtnLess = MakeUnitButton(*this, 255, "-", "减少显示的分析数据", WM_FXT_ZOOMIN);
    m_pBtnZoom = HostOption ? MakeUnitButton(*this, 256, "Z", "在单独的界面中放大显示", WM_FXT_ZOOMUNIT)
                            : MakeUnitButton(*this, 256, "O", "后退至上一界面", WM_FXT_ZOOMUNIT);
}

void CFxtUnit::LayoutSwitchBars()
{
    if (!m_pSwitchIndex)
        return;
    // An empty Rect hides the controls too, but they are still placed and filled.
    const bool isShown = HasSwitchBars() && !Rect.IsRectEmpty();
    const int top = Rect.bottom;
    const int axis = Rect.right - m_axisWidth;
    // A piece whose right edge is not beyond its left gets width 0 and is hidden, so narrow charts
    // need no case of their own.
    const auto place = [&](CVrlnSwitchEx& bar, int left, int right) {
        bar.SetWindowPos(nullptr, left, top, std::max(right - left, 0), SwitchBarHeight);
        bar.RecalcLayout();
        bar.ShowWindow(isShown && right > left ? SW_SHOW : SW_HIDE);
    };
    // A change of tab takes effect here, since m_tabSel is read back from the control before the
    // list is filled.
    m_tabSel = std::clamp(m_pSwitchTabs->GetCurSel(), 0, static_cast<int>(TemplateTab));
    if (m_tabSel == TemplateTab)
        FillTemplateList();
    else
        FillIndicatorList();
    // With Rect from 0 to 600 and an axis of 60, the tabs take 0 to 80, the list 80 to 540, the
    // buttons 540 to 557 and 557 to 574, and the zoom button the rest.
    const int list = std::min(Rect.left + tabsWidth, axis);
    place(*m_pSwitchTabs, Rect.left, list);
    place(*m_pSwitchIndex, list, axis);
    // Without an axis all three buttons get no width and so vanish.
    const int width = m_axisWidth > 0 ? 17 : 0;
    place(*m_pBtnMore, axis, axis + width);
    place(*m_pBtnLess, axis + width, axis + 2 * width);
    place(*m_pBtnZoom, axis + 2 * width, m_axisWidth > 0 ? Rect.right : axis + 2 * width);
}

void CFxtUnit::FillIndicatorList()
{
    if (!m_pSwitchIndex)
        return;
    m_pSwitchIndex->DeleteAllItems();
    const auto add = [this](std::string_view text, std::uint32_t message, int parameter) {
        m_pSwitchIndex->InsertItem(m_pSwitchIndex->GetItemCount(), text, message, static_cast<WPARAM>(parameter), 0, false, true);
    };
    add("全部", WM_COMMAND, CommandPickIndicator);
    for (const std::string& name : g_settings.commonIndicators) {
        // A formula goes before a special chart of the same name, and a name that is neither is
        // left out. The two kinds are numbered separately, hence the two messages.
        const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
        if (number >= 0)
            add(name, WM_UNIT_APPLYINDEX, number);
        else if (const tag_INDEXINFO* chart = FindSpecialChart(name))
            add(name, WM_UNIT_APPLYINDEX2, chart->number);
        if (number >= 0 && g_HostOptions.secondCodeSet && (name == "ZJLX" || name == "KDP")) // they show the flow of funds
            m_pSwitchIndex->SetItemTextColor(m_pSwitchIndex->GetItemCount() - 1, g_scheme[SchemeVolume]);
    }
    m_pSwitchIndex->RecalcLayout();
    SyncSwitchSelection();
}

void CFxtUnit::FillTemplateList()
{
    if (!m_pSwitchIndex)
        return;
    m_pSwitchIndex->DeleteAllItems();
    const auto add = [this](std::string_view text, int command) {
        m_pSwitchIndex->InsertItem(m_pSwitchIndex->GetItemCount(), text, WM_COMMAND, static_cast<WPARAM>(command), 0, false, true);
    };
    if (g_pageServices.manageTemplates)
        add("管理", CommandManageTemplates);
    add("另存为", CommandSaveTemplate);
    // The command number doubles as the key by which SyncSwitchSelection finds the template again.
    for (size_t i = 0; i < g_templates.size(); ++i)
        add(text::Field(g_templates[i].name), CommandFirstTemplate + static_cast<int>(i));
    m_pSwitchIndex->RecalcLayout();
    SyncSwitchSelection();
}

// What stands in the pane that was touched last, or the template that was chosen.
void CFxtUnit::SyncSwitchSelection()
{
    if (!HasSwitchBars())
        return;
    // Pane 0 is chosen only when it is the sole one; with three panes, a stale 5 becomes 2.
    if (m_curPane < 1 || m_curPane >= m_paneCount)
        m_curPane = m_paneCount - 1;
    const FxtSeries* shown = FindSeries(m_curPane, IndicatorFormula);
    if (!shown)
        shown = FindSeries(m_curPane, SpecialSeries);
    const int wanted = m_templateIndex >= 0 ? m_templateIndex : m_templateKept;
    int chosen = CVrlnSwitchEx::NoSelection;
    for (int i = 0; i < m_pSwitchIndex->GetItemCount(); ++i) {
        const SwitchItemRecord* item = m_pSwitchIndex->GetItem(i);
        const bool isChosen = m_tabSel == TemplateTab ? wanted >= 0 && item->wParam == static_cast<WPARAM>(CommandFirstTemplate + wanted)
                                                      : shown && item->text == shown->name;
        // The first match wins if a name is listed twice.
        if (isChosen && chosen == CVrlnSwitchEx::NoSelection)
            chosen = i;
    }
    m_pSwitchIndex->SetCurSel(chosen);
}

// ---- What one chart hands to the next

void CFxtUnit::LoadChartDefaults()
{
    constexpr int fewest = 20;
    const int most = g_state.BarsPerBlock();
    const int setting = HostOption ? g_settings.firstBarsMulti : g_settings.firstBars;
    // InitShowNum overrides the user's setting and may go below 20. Otherwise a setting of 15
    // counts as unset, and the last chart's barCount is used within the limits.
    if (g_charts.InitShowNum > 0)
        m_defaultBars = std::min(g_charts.InitShowNum, most);
    else
        m_defaultBars = std::clamp(setting >= fewest ? setting : g_charts.barCount, fewest, most);
    m_barsWanted = m_defaultBars + EmptySlots;
    m_kLineStyle = g_charts.klineStyle;
    m_tabSel = g_settings.klineTab == TemplateTab ? TemplateTab : IndicatorTab;
}

void CFxtUnit::SaveChartDefaults()
{
    if (HostOption || UnitId != 0)
        return;
    // If 120 bars were wanted and the instrument has only 30, barCount keeps its old value.
    const bool fillsChart = m_barCount + EmptySlots >= m_barsWanted; // a short history is no wish for a closer look
    if (m_barsShown > 1 && fillsChart)
        g_charts.barCount = std::clamp(m_barsShown, 20, g_state.BarsPerBlock());
    g_charts.klineStyle = m_kLineStyle;
    g_settings.klineTab = m_tabSel;
}

// Shares saved for another number of panes do not fit; false leaves m_paneSplit untouched.
bool CFxtUnit::LoadPaneSplits()
{
    if (g_charts.paneShares.size() != m_paneSplit.size())
        return false;
    m_paneSplit = g_charts.paneShares;
    return true;
}

void CFxtUnit::SavePaneSplits() { g_charts.paneShares = m_paneSplit; }
