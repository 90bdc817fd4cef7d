// The strip above the titles of lists that have choices of their own: which block indexes, which flows, which signals.

#include "data/controls/GdiKit.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/grids/GridIcons.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/controls/HelpTexts.h"
#include "data/formula/signals/SignalTable.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

// Builds, paints and handles the strip of tabs above certain lists. BuildStrip copies texts,
// values and selection from the global settings into tabs, DrawStrip lays them out and stores
// their rectangles, and ClickStrip looks the click up in those rectangles, so painting has to come
// before a click can hit. A click changes the global setting behind the tab and then has the host
// switch to the same category again. Because the tabs hold copies, a new choice shows only after
// BuildStrip has run again.
constexpr int stripHeight = 26;
constexpr int tabPadding = 9;
// Room kept at the right edge for the icon of DrawState, which takes 20 pixels and a margin of 6.
constexpr int stateWidth = 30;

// Relies on the order of the category constants: whatever lies between these two counts as made by
// a model.
constexpr bool IsByModel(int category) { return category >= CategorySignal0 && category <= CategoryPool; }

const char* ClassificationName()
{
    constexpr const char* names[] = { "Quelmar行业", "Quelmar细分行业", "申万行业" };
    // Clamping keeps a stored choice outside 0 to 2 from reading past the names: 7 becomes 2, and
    // -1 becomes 0.
    return names[g_state.useSecondClassification ? 2 : std::clamp(g_state.specialClassification, 0, 2)];
}

} // namespace

// The rectangle stays empty until DrawStrip fills it, so a tab that was not painted yet cannot be
// hit.
void CHqGrid::AddStripTab(std::string text, bool isSelected, int value) { tabs.push_back({ {}, std::move(text), isSelected, value }); }

void CHqGrid::BuildStrip()
{
    tabs.clear();
    tabCaption.clear();
    switch (category) {
    case CategoryBlockIndexes: BuildIndexStrip(); break;
    case CategoryFlowScreen: {
        int value = 0;
        for (const char* name :
            { "下跌 资金净流入", "下跌 大宗净流入", "上涨 资金净流出", "上涨 大宗净流出", "大宗流入 非大宗流出", "大宗流出 非大宗流入" }) {
            // The position of a name is also its index in modes, so the names must keep the order
            // of that array.
            AddStripTab(name, g_flowScreen.modes[static_cast<size_t>(value)], value);
            ++value;
        }
        break;
    }
    case CategoryFlowTop: BuildTopStrip(); break;
    case CategorySignal0: {
        struct
        {
            const char* name;
            int value;
        } constexpr decisions[] = { { "短线决策", 1 }, { "中线决策", 2 }, { "大势决策", 4 }, { "战略决策", 5 } };
        // Here the value is given explicitly, since the indexes have a gap at 3.
        for (const auto& tab : decisions)
            AddStripTab(tab.name, g_signalTable.conditions[static_cast<size_t>(tab.value)], tab.value);
        break;
    }
    case CategoryStrategy: {
        int value = 0;
        // Values 0 and 1 are the signals, 2 to 4 the strategies; ClickStrip depends on this split.
        for (const char* name : { "买入信号", "卖出信号", "1号策略", "2号策略", "3号策略" }) {
            AddStripTab(name, g_strategySignals.shown[static_cast<size_t>(value)], value);
            ++value;
        }
        tabCaption = "选择交易日";
        break;
    }
    default: break;
    }
    // Lists made by a model keep the strip even without tabs, as the state icon and the notice
    // need the room. A height of 0 makes DrawStrip return at once.
    tabRowHeight = tabs.empty() && !IsByModel(category) ? 0 : stripHeight;
}

void CHqGrid::BuildIndexStrip()
{
    if (!g_state.hasBlockIndexes)
        return;
    constexpr int narrow = 450;
    constexpr int lastShort = 4;
    const bool isNarrow = host.IsEmbedded() && gridRect.Width() < narrow;
    const bool isShort = isNarrow || g_state.useSecondClassification;
    // The short strip has only the values 0 to 4. A stored 5, the last tab of the long strip,
    // would leave no tab selected, so it falls back to the first.
    if (isShort && g_state.specialIndexSet > lastShort)
        g_state.specialIndexSet = 0;
    std::vector<std::string> names { "全部", "行业", "概念", "风格", "地区" };
    if (!isNarrow)
        std::transform(names.begin(), names.end(), names.begin(), [](const std::string& name) { return name + "板块"; });
    if (!isShort) {
        // Must follow the loop that appends the suffix, or the name of the classification would
        // get it too.
        names[1] = ClassificationName();
        names.push_back("统计指数");
        tabCaption = "设置";
    }
    for (int i = 0; i < std::ssize(names); ++i)
        AddStripTab(names[static_cast<size_t>(i)], i == g_state.specialIndexSet, i);
}

void CHqGrid::BuildTopStrip()
{
    const auto add = [this](const std::string& name) {
        // The next value is the number of tabs so far, which holds only because BuildStrip has
        // emptied the list. Today's tabs get 0 to 2, those over several days 3 to 5.
        const int value = static_cast<int>(tabs.size());
        AddStripTab(name, g_flowTopScreen.modes[static_cast<size_t>(value)], value);
    };
    for (const char* name : { "当日资金强势", "当日大宗资金强势", "当日非大宗资金强势" })
        add(name);
    if (!g_HostOptions.secondCodeSetPush)
        return;
    for (const char* name : { "近%d日资金强势", "近%d日大宗资金强势", "近%d日非大宗资金强势" })
        add(text::Replace(name, "%d", std::to_string(g_state.dayChoice)));
}

void CHqGrid::DrawStrip(CDC* dc)
{
    if (!tabRowHeight)
        return;
    const Theme& theme = GetTheme();
    // The font has to be selected before the texts are measured, because the widths of the tabs
    // come from it.
    const CFont* before = g_GdiKit.SelectFont(dc, TextFont);
    dc->FillSolidRect({ 0, 0, gridRect.Width(), tabRowHeight }, theme.panel);
    dc->FillSolidRect({ 0, tabRowHeight - 1, gridRect.Width(), tabRowHeight }, theme.line);
    int x = 4;
    const auto draw = [&](const std::string& text, bool isSelected, COLORREF color) {
        // A text 40 pixels wide at x = 4 gets an area from 4 to 62, with 9 pixels of padding on
        // both sides; the next one starts at 64.
        const CRect area(x, 2, x + dc->GetTextExtent(text).cx + 2 * tabPadding, tabRowHeight - 3);
        if (isSelected)
            dc->FillSolidRect(area, theme.chosen);
        g_GdiKit.DrawTextFormatted(dc, area, color, DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", text.c_str());
        x = area.right + 2;
        return area;
    };
    for (GridTab& tab : tabs)
        tab.rect = draw(tab.text, tab.isSelected, tab.isSelected ? theme.chosenText : theme.dimText);
    // Emptied first, so that a caption that is no longer painted cannot be clicked.
    tabCaptionRect = {};
    if (!tabCaption.empty()) {
        const bool hasDate = category == CategoryStrategy && m_around.signalDate;
        x += tabPadding;
        tabCaptionRect = draw(hasDate ? tabCaption + " " + FormatDateSep(m_around.signalDate, '-') : tabCaption, false, theme.accent);
    }
    poolHelpRect = {};
    if (!tabs.empty() && CanShowPoolHelp(category)) {
        DrawHelpIcon(dc, x + 26, (tabRowHeight - 14) / 2, poolHelpRect);
        x = poolHelpRect.right;
    }
    DrawState(dc);
    if (category == CategorySignal0 || category == CategorySignal1 || category == CategoryPool) {
        const char* notice = "基于分析模型电脑自动计算,据此操作,风险自担";
        const int width = dc->GetTextExtent(notice).cx;
        // The notice is dropped where it would run into the tabs. With x at 300 and a text of 260,
        // the grid must be wider than 300 + 260 + 27 + 30 = 617.
        if (x + width + 3 * tabPadding + stateWidth < gridRect.Width())
            g_GdiKit.TextOutFormatted(dc, gridRect.Width() - width - tabPadding - stateWidth,
                (tabRowHeight - dc->GetTextExtent(notice).cy) / 2, theme.dimText, "%s", notice);
    }
    g_GdiKit.RestoreFont(dc, before);
}

// What the models make of the whole market
void CHqGrid::DrawState(CDC* dc) const
{
    constexpr int iconSize = 20, states = 7;
    const int state = category == CategoryStrategy ? g_strategySignals.GetState()
        : IsByModel(category)                      ? g_signalTable.GetIndexSignal()
                                                   : -1;
    // States 0 to 6 pick consecutive icons from FirstStateIcon on; -1, for lists without a model,
    // paints none.
    if (state >= 0 && state < states)
        DrawGridIcon(
            dc, gridRect.Width() - iconSize - 6, (tabRowHeight - iconSize) / 2, FirstStateIcon + state, iconSize, g_scheme[SchemeText]);
}

// ---- Clicks

template <size_t Size>
static void ChooseOnly(std::array<bool, Size>& modes, int value)
{
    // Clicking the selected tab again leaves it selected, so one mode is on after every click.
    modes.fill(false);
    modes[static_cast<size_t>(value)] = true;
}

// Takes a point relative to the corner of the grid and returns true if it opened a help text, so
// that the caller can tell whether the click was used up.
bool CHqGrid::ClickHelp(CPoint inside) const
{
    if (columnHelpRect.PtInRect(inside))
        ShowColumnHelp(columnSet, gridKind);
    else if (poolHelpRect.PtInRect(inside))
        ShowPoolHelp(category);
    else
        return false;
    return true;
}

void CHqGrid::ShowOtherRows()
{
    ResetPosition();
    // The current sort is handed along with the unchanged category.
    host.SwitchCategory(host.GetCategory(), &m_sort);
}

void CHqGrid::ClickStrip(CPoint at)
{
    // The rectangles were stored relative to the corner of the grid, so the click is moved there
    // first.
    const CPoint inside = at - gridRect.TopLeft();
    if (tabCaptionRect.PtInRect(inside)) {
        ClickStripCaption();
        return;
    }
    const auto tab = std::find_if(tabs.begin(), tabs.end(), [inside](const GridTab& one) { return one.rect.PtInRect(inside); });
    if (tab == tabs.end())
        return;
    const size_t value = static_cast<size_t>(tab->value);
    constexpr size_t firstOwnStrategy = 2; // one of them at a time; buying and selling signals go along with it
    auto& strategies = g_strategySignals.shown;
    switch (category) {
    case CategoryBlockIndexes: g_state.specialIndexSet = tab->value; break;
    case CategoryFlowScreen: ChooseOnly(g_flowScreen.modes, tab->value); break;
    case CategoryFlowTop: g_flowTopScreen.modes[value] = !g_flowTopScreen.modes[value]; break;
    case CategorySignal0: g_signalTable.conditions[value] = !g_signalTable.conditions[value]; break;
    // Of the lists that get tabs, only CategoryStrategy is left for this branch.
    default:
        if (value >= firstOwnStrategy)
            std::fill(strategies.begin() + firstOwnStrategy, strategies.end(), false);
        // A strategy is switched on even if it was on already, while the two signals toggle. With
        // the first signal and value 2 on, a click on value 3 clears 2, sets 3 and keeps the
        // signal.
        strategies[value] = value >= firstOwnStrategy || !strategies[value];
    }
    ShowOtherRows();
}

void CHqGrid::ClickStripCaption()
{
    // BuildStrip gives a caption to two categories only, so the other branch belongs to
    // CategoryStrategy. Cancelling either dialog leaves the setting and the rows as they are.
    if (category == CategoryBlockIndexes) {
        CSelectIndustryDlg dialog(host.GetWindow());
        dialog.m_choice = g_state.specialClassification;
        if (dialog.DoModal() != IDOK)
            return;
        g_state.specialClassification = dialog.m_choice;
    } else {
        CSelectIntervalDlg dialog(host.GetWindow());
        dialog.m_start = m_around.signalDate;
        if (dialog.DoModal() != IDOK)
            return;
        m_around.signalDate = dialog.m_start;
    }
    ShowOtherRows();
}
