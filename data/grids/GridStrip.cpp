/*
 * Builds, paints and answers clicks on the strip of choices above a grid. Build turns the shared
 * screen and signal states into tabs for one category, Draw lays them out and stores the rectangle
 * of each, and Click looks a point up in those rectangles and writes the choice back to the same
 * shared states. A tab can therefore be hit only after Build and then Draw. A click leaves the
 * tabs as they were built, so Build has to run again before they show the new choice.
 */
#include "data/grids/GridStrip.h"

#include "data/controls/GdiKit.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/grids/GridIcons.h"
#include "data/grids/GridColumns.h"
#include "data/controls/HelpTexts.h"
#include "data/formula/signals/SignalTable.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/pages/UnitView.h"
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

constexpr int stripHeight = 26;
constexpr int tabPadding = 9;
// Kept free at the right edge for the state icon, which DrawState puts between width - 26 and
// width - 6.
constexpr int stateWidth = 30;

// Relies on the numbers from CategorySignal0 to CategoryPool belonging to models without
// exception. A category inserted between them gets a strip and a state icon too.
constexpr bool IsByModel(int category) { return category >= CategorySignal0 && category <= CategoryPool; }

const char* ClassificationName()
{
    constexpr const char* names[] = { "Quelmar行业", "Quelmar细分行业", "申万行业" };
    // specialClassification is a place in the list. Clamping keeps a number from outside within
    // it: 7 gives the third name, -1 the first.
    return names[g_state.useSecondClassification ? 2 : std::clamp(g_state.specialClassification, 0, 2)];
}

} // namespace

// The rectangle stays empty until Draw fills it, and an empty one contains no point. The value is
// the number that Choose gets back, which need not be the tab's place in the strip.
void CGridStrip::AddTab(std::string text, bool isSelected, int value) { m_tabs.push_back({ {}, std::move(text), isSelected, value }); }

void CGridStrip::Build(int category, bool isNarrow)
{
    m_category = category;
    m_tabs.clear();
    m_caption.clear();
    switch (category) {
    case CategoryBlockIndexes: BuildIndexTabs(isNarrow); break;
    case CategoryFlowScreen: {
        int value = 0;
        for (const char* name :
            { "下跌 资金净流入", "下跌 大宗净流入", "上涨 资金净流出", "上涨 大宗净流出", "大宗流入 非大宗流出", "大宗流出 非大宗流入" }) {
            AddTab(name, g_flowScreen.modes[static_cast<size_t>(value)], value);
            ++value;
        }
        break;
    }
    case CategoryFlowTop: BuildTopTabs(); break;
    case CategorySignal0: {
        // The values have a gap, so each tab carries its own. Numbered by place, the third tab
        // would switch conditions[2] instead of conditions[4].
        struct
        {
            const char* name;
            int value;
        } constexpr decisions[] = { { "短线决策", 1 }, { "中线决策", 2 }, { "大势决策", 4 }, { "战略决策", 5 } };
        for (const auto& tab : decisions)
            AddTab(tab.name, g_signalTable.conditions[static_cast<size_t>(tab.value)], tab.value);
        break;
    }
    case CategoryStrategy: {
        int value = 0;
        for (const char* name : { "买入信号", "卖出信号", "1号策略", "2号策略", "3号策略" }) {
            AddTab(name, g_strategySignals.shown[static_cast<size_t>(value)], value);
            ++value;
        }
        m_caption = "选择交易日";
        break;
    }
    default: break;
    }
    // A category without tabs has no strip, except those of the models, which need the room for
    // their state icon.
    m_height = m_tabs.empty() && !IsByModel(category) ? 0 : stripHeight;
}

void CGridStrip::BuildIndexTabs(bool isNarrow)
{
    if (!g_state.hasBlockIndexes)
        return;
    constexpr int lastShort = 4;
    const bool isShort = isNarrow || g_state.useSecondClassification;
    // The short strip has no tab 5. If that one was chosen on a long strip, no tab would be
    // selected here, so the choice falls back to 0. This changes the shared state, and the choice
    // is still 0 when the strip is long again.
    if (isShort && g_state.specialIndexSet > lastShort)
        g_state.specialIndexSet = 0;
    std::vector<std::string> names { "全部", "行业", "概念", "风格", "地区" };
    // The suffix depends on the width alone: a wide strip under the second classification has the
    // long names, but still just five tabs.
    if (!isNarrow)
        std::transform(names.begin(), names.end(), names.begin(), [](const std::string& name) { return name + "板块"; });
    // Comes after the suffix is added, because the name of the classification replaces the second
    // one whole and must not get the suffix.
    if (!isShort) {
        names[1] = ClassificationName();
        names.push_back("统计指数");
        m_caption = "设置";
    }
    for (int i = 0; i < std::ssize(names); ++i)
        AddTab(names[static_cast<size_t>(i)], i == g_state.specialIndexSet, i);
}

void CGridStrip::BuildTopTabs()
{
    const auto add = [this](const std::string& name) {
        // The number of tabs before the call is the new tab's place in modes: today's three get 0
        // to 2, those over several days 3 to 5. The order of the calls must follow the order of
        // modes.
        const int value = static_cast<int>(m_tabs.size());
        AddTab(name, g_flowTopScreen.modes[static_cast<size_t>(value)], value);
    };
    for (const char* name : { "当日资金强势", "当日大宗资金强势", "当日非大宗资金强势" })
        add(name);
    if (!g_HostOptions.secondCodeSetPush)
        return;
    // The days are written into the text here: with dayChoice 5 the first reads 近5日资金强势. Another
    // number of days shows only after the next Build.
    for (const char* name : { "近%d日资金强势", "近%d日大宗资金强势", "近%d日非大宗资金强势" })
        add(text::Replace(name, "%d", std::to_string(g_state.dayChoice)));
}

// Lays the parts out from the left with x as the running edge, then paints those at the right
// edge. The stored rectangles count from the strip's top left corner, and Click needs its point in
// the same coordinates.
void CGridStrip::Draw(CDC* dc, int width, int signalDate)
{
    if (!m_height)
        return;
    const Theme& theme = GetTheme();
    const CFont* before = g_GdiKit.SelectFont(dc, TextFont);
    dc->FillSolidRect({ 0, 0, width, m_height }, theme.panel);
    dc->FillSolidRect({ 0, m_height - 1, width, m_height }, theme.line);
    int x = 4;
    // A text 40 pixels wide at x = 4 covers 4 to 62, with 9 on both sides, and the next begins at
    // 64. The texts go through "%s" so that a percent sign in them isn't read as a format.
    const auto draw = [&](const std::string& text, bool isSelected, COLORREF color) {
        const CRect area(x, 2, x + dc->GetTextExtent(text).cx + 2 * tabPadding, m_height - 3);
        if (isSelected)
            dc->FillSolidRect(area, theme.chosen);
        g_GdiKit.DrawTextFormatted(dc, area, color, DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", text.c_str());
        x = area.right + 2;
        return area;
    };
    for (Tab& tab : m_tabs)
        tab.rect = draw(tab.text, tab.isSelected, tab.isSelected ? theme.chosenText : theme.dimText);
    // Emptied before the test, so that a strip drawn without a caption keeps no area of an earlier
    // category that would answer clicks.
    m_captionRect = {};
    if (!m_caption.empty()) {
        const bool hasDate = m_category == CategoryStrategy && signalDate;
        x += tabPadding;
        m_captionRect = draw(hasDate ? m_caption + " " + FormatDateSep(signalDate, '-') : m_caption, false, theme.accent);
    }
    m_helpRect = {};
    if (!m_tabs.empty() && CanShowPoolHelp(m_category)) {
        m_helpRect = DrawHelpIcon(dc, x + 26, (m_height - 14) / 2);
        x = m_helpRect.right;
    }
    DrawState(dc, width);
    if (m_category == CategorySignal0 || m_category == CategorySignal1 || m_category == CategoryPool) {
        const char* notice = "基于分析模型电脑自动计算,据此操作,风险自担";
        const int itsWidth = dc->GetTextExtent(notice).cx;
        // The notice gives way when room is short. In 600 pixels, one of 250 is drawn only while x
        // is below 293. It then begins at 311, so more than two paddings stay free before it.
        if (x + itsWidth + 3 * tabPadding + stateWidth < width)
            g_GdiKit.TextOutFormatted(
                dc, width - itsWidth - tabPadding - stateWidth, (m_height - dc->GetTextExtent(notice).cy) / 2, theme.dimText, "%s", notice);
    }
    g_GdiKit.RestoreFont(dc, before);
}

// What the models make of the whole market
void CGridStrip::DrawState(CDC* dc, int width) const
{
    constexpr int iconSize = 20, states = 7;
    // -1 stands for a category without a state. The seven icons are taken to follow each other
    // from FirstStateIcon, so a number beyond them must draw nothing.
    const int state = m_category == CategoryStrategy ? g_strategySignals.GetState()
        : IsByModel(m_category)                      ? g_signalTable.GetIndexSignal()
                                                     : -1;
    if (state >= 0 && state < states)
        DrawGridIcon(dc, width - iconSize - 6, (m_height - iconSize) / 2, FirstStateIcon + state, iconSize, g_scheme[SchemeText]);
}

// ---- Clicks

template <size_t Size>
static void ChooseOnly(std::array<bool, Size>& modes, int value)
{
    // Clearing first makes the modes exclude each other. A click on the chosen one leaves it on,
    // so a click never ends with none.
    modes.fill(false);
    modes[static_cast<size_t>(value)] = true;
}

// A miss, the help and a cancelled dialog return false, since the rows stay the same. signalDate
// changes only through the strategies' caption.
bool CGridStrip::Click(CPoint at, CWnd* owner, int& signalDate)
{
    if (m_helpRect.PtInRect(at)) {
        ShowPoolHelp(m_category);
        return false;
    }
    if (m_captionRect.PtInRect(at))
        return ClickCaption(owner, signalDate);
    const auto tab = std::find_if(m_tabs.begin(), m_tabs.end(), [at](const Tab& one) { return one.rect.PtInRect(at); });
    if (tab == m_tabs.end())
        return false;
    Choose(tab->value);
    return true;
}

void CGridStrip::Choose(int value)
{
    const size_t position = static_cast<size_t>(value);
    constexpr size_t firstOwnStrategy = 2; // one of them at a time; buying and selling signals go along with it
    auto& strategies = g_strategySignals.shown;
    switch (m_category) {
    case CategoryBlockIndexes: g_state.specialIndexSet = value; break;
    case CategoryFlowScreen: ChooseOnly(g_flowScreen.modes, value); break;
    case CategoryFlowTop: g_flowTopScreen.modes[position] = !g_flowTopScreen.modes[position]; break;
    case CategorySignal0: g_signalTable.conditions[position] = !g_signalTable.conditions[position]; break;
    // Only strategies come here: the other categories with tabs have cases above.
    default:
        // With strategy 2 on, a click on 4 clears 2 to 4 and sets 4. A second click on 4 leaves it
        // on, as the first half of the condition below holds whatever its state was. The signals
        // at 0 and 1 just turn over.
        if (position >= firstOwnStrategy)
            std::fill(strategies.begin() + firstOwnStrategy, strategies.end(), false);
        strategies[position] = position >= firstOwnStrategy || !strategies[position];
        PostToUnitViews(WM_UNIT_MARKSCHANGED); // the charts mark the signals
    }
}

bool CGridStrip::ClickCaption(CWnd* owner, int& signalDate)
{
    // Build gives a caption to two categories only, so the other branch is the strategies' date.
    // Each dialog starts from the present value and writes back only after IDOK. Confirming an
    // unchanged value counts as a change too.
    if (m_category == CategoryBlockIndexes) {
        CSelectIndustryDlg dialog(owner);
        dialog.m_choice = g_state.specialClassification;
        if (dialog.DoModal() != IDOK)
            return false;
        g_state.specialClassification = dialog.m_choice;
    } else {
        CSelectIntervalDlg dialog(owner);
        dialog.m_start = signalDate;
        if (dialog.DoModal() != IDOK)
            return false;
        signalDate = dialog.m_start;
    }
    return true;
}
