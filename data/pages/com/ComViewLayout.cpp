// Places, tab rows and the area below the chart.

#include "data/controls/GdiKit.h"
#include "data/frame/Links.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/Functions.h"
#include "data/pages/com/ComView.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/UserSettings.h"

namespace
{

// Works out where units, tab rows and dividing lines stand and moves them there, and answers
// clicks on the tabs. LayoutUnits is the centre: it takes m_layout from CalcComLayout, gives each
// slot its rectangle through PlaceUnit and ends with LayoutBars, which sets the rows and then the
// lines. Tabs beside the chart build a new page mode, while those below it change ExtTab and an
// open flag and place the area again. These values are kept per tab group in g_comMemory, where
// FillExtTabs saves the old group's before it reads the new one's.
struct Tab
{
    const char* text;
    const char* tip;
    std::uint32_t mode;
};
// The index of a row is also the offset of its command from CommandFirstLowerTab, even when rows
// before it are hidden. Moving a row therefore changes which command belongs to it.
constexpr Tab lowerTabs[] = {
    { "笔", "分时成交明细\r\n双击内容区放大,再次双击返回", LowerTrades },
    { "价", "分价表\r\n双击内容区放大,再次双击返回", LowerPrices },
    { "细", "逐笔成交明细\r\n双击内容区放大,再次双击返回", LowerTicks },
    { "盘", "详细买卖盘\r\n双击内容区放大,再次双击返回", LowerBidAsk },
    { "势", "分时走势图", LowerChart },
    { "指", "大盘走势", LowerIndex },
    { "值", "相关数值", LowerValues },
    { "主", "主力监控精灵", LowerMainForce },
};
constexpr int lastLowerTab = 7; // on the page with the K-line chart, costTab takes its place
constexpr Tab costTab { "筹", "移动筹码分布", LowerCosts };

// The modes do not follow the order of the tabs, so a tab number has to go through this table: the
// second tab stands for 3, the third for 2.
constexpr Tab detailTabs[] = {
    { "队列", "最有可能成交的前50个委托单队列信息\r\n双击内容区放大,再次双击返回", 1 },
    { "分布", "当前买卖盘委托分布", 3 },
    { "龙虎", "针对逐笔成交的各类成交统计信息", 2 },
    { "风向", "主力风向标,Level2行情深度分析", 8 },
};

constexpr int infoButtonWidth = 54;

// Marks the title of information that others provide.
std::string WithMarker(const std::string& title) { return title + "*"; }

// A window, so that it lies over units that paint themselves and over those with windows of their own alike.
class CDividingLine : public CWnd
{
    DECLARE_MESSAGE_MAP()

private:
    // Reports the background as done, since OnPaint covers the whole window; erasing first would
    // only make it flicker.
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint() { CPaintDC(this).FillSolidRect(GetClientRect(), g_scheme[SchemeAxes]); }
};
BEGIN_MESSAGE_MAP(CDividingLine, CWnd)
    ON_WM_ERASEBKGND()
    ON_WM_PAINT()
END_MESSAGE_MAP()

std::uint32_t LowerOfTab(int tab, std::uint32_t pageMode)
{
    if (tab == lastLowerTab && KindOf(pageMode) == KlinePage)
        return LowerCosts;
    // A number outside the table, such as -1 or 8, means that no tab is selected and gives
    // LowerFunds.
    return tab >= 0 && tab < static_cast<int>(std::size(lowerTabs)) ? lowerTabs[tab].mode : LowerFunds;
}

// Finds just what stands in the table. costTab does not, so callers compare with it beforehand.
template <typename Tabs>
int TabOf(const Tabs& tabs, std::uint32_t mode)
{
    for (int tab = 0; tab < static_cast<int>(std::size(tabs)); ++tab) {
        if (tabs[tab].mode == mode)
            return tab;
    }
    return CVrlnSwitchEx::NoSelection;
}

bool IsLowerTabShown(int tab)
{
    const bool isLast = tab == lastLowerTab;
    // Two contents share the last place, one for each kind of page, and it shows if either of them
    // is allowed.
    return g_comOptions.ShowsUnit(CComView::UnitOfLower(lowerTabs[tab].mode))
        || (isLast && g_comOptions.ShowsUnit(CComView::UnitOfLower(costTab.mode)));
}

// Where a tab stands among those that show.
int PlaceOfLowerTab(int tab)
{
    if (tab < 0 || !IsLowerTabShown(tab))
        return CVrlnSwitchEx::NoSelection;
    // Counts the visible tabs before this one. If tab 2 is hidden and the others show, tab 3
    // stands at place 2.
    int place = 0;
    for (int before = 0; before < tab; ++before)
        place += IsLowerTabShown(before);
    return place;
}

void PlaceBar(CVrlnSwitchEx& bar, const CRect& rect, int selection)
{
    if (!bar.m_hWnd)
        return;
    bar.MoveWindow(rect);
    // An empty rectangle is the layout's way to say that the row is not shown. Showing it again
    // must not take the focus from the page.
    bar.ShowWindow(rect.IsRectEmpty() ? SW_HIDE : SW_SHOWNOACTIVATE);
    if (rect.IsRectEmpty())
        return;
    bar.RecalcLayout();
    bar.SetCurSel(selection);
}

void AddTab(CVrlnSwitchEx& bar, std::string_view text, std::string_view tip, int command, unsigned flags = PlainItem)
{
    bar.InsertItemWithTip(bar.GetItemCount(), text, tip, WM_COMMAND, static_cast<WPARAM>(command), 0, flags);
}

} // namespace

void CComView::FillBars()
{
    for (int i = 0; i < static_cast<int>(std::size(lowerTabs)); ++i) {
        if (IsLowerTabShown(i))
            AddTab(m_lowerTabs, lowerTabs[i].text, lowerTabs[i].tip, CommandFirstLowerTab + i);
    }
    for (int i = 0; i < static_cast<int>(std::size(detailTabs)); ++i)
        AddTab(m_detailTabs, detailTabs[i].text, detailTabs[i].tip, CommandFirstDetailTab + i);
    if (g_comOptions.hasHongKongInfo)
        AddTab(m_infoButton, WithMarker("港股资讯"), "点击打开港股资讯界面", CommandInfoButton, ItemActsAgain);
    else
        AddTab(m_infoButton, WithMarker("资讯工场"), "点击打开资讯工场功能界面", CommandInfoButton, ItemActsAgain);
    FillVerticalTabs();
}

void CComView::FillVerticalTabs()
{
    // Emptied first, so the row can be filled again without doubling its tabs.
    m_verticalTabs.DeleteAllItems();
    AddTab(m_verticalTabs, "分时走势", {}, CommandIntradayTab);
    AddTab(m_verticalTabs, "技术分析", {}, CommandKlineTab);
    // Modules get consecutive commands in the order of the vector, and OnModuleTab turns the
    // command back into an index.
    int module = CommandFirstModuleTab;
    for (const ComPageOptions::ModuleTab& tab : g_comOptions.modules)
        AddTab(m_verticalTabs, tab.name, {}, module++, ItemActsAgain);
    // Configured modules replace the built-in tabs that follow.
    if (!g_comOptions.modules.empty())
        return;
    AddTab(m_verticalTabs, "基本资料", {}, CommandBasicDataTab);
    // Forecast and finance share one command and one place; the forecast goes first if both exist.
    if (HasForecast())
        AddTab(m_verticalTabs, "预测评级", {}, CommandForecastTab);
    else if (HasFinancePerspective())
        AddTab(m_verticalTabs, "财务透视", {}, CommandForecastTab);
}

// ---- Units

ComLayoutInput CComView::LayoutInput(int index) const
{
    // A negative index means the current instrument. Only hasDeepTabs depends on it, so a page can
    // be laid out for an instrument that is not in StockIndex yet.
    return {
        .client = GetClientRect().Size(),
        .mode = PageMode,
        .hasSide = SideShown,
        .hasDeep = DeepShown,
        .hasDeepTabs = !IsHkCodeOnline(RecordOf(index < 0 ? StockIndex : index)),
        .hasVerticalTabs = VBarShown,
        .isSideLeft = g_settings.sidePanelLeft,
        .hasExtensions = !m_extensions.empty() || !g_comOptions.onlyWholeTabs,
        .isExtensionOpen = IsExtensionOpen(),
        .hasSecondChart = SecondIndex >= 0,
        .isPanelShown = g_comMemory.VTab > 0,
        .sideWidth = g_settings.sidePanelWidth,
        .deepWidth = g_settings.secondColumnWidth,
        .extensionHeight = g_settings.extensionHeight,
        .infoButtonWidth = g_comOptions.hasHongKongInfo || g_comOptions.hasInfoWorkshop ? infoButtonWidth : 0,
    };
}

void CComView::PlaceUnit(int slot, const CRect& rect, int paintMode)
{
    // Stored even if the slot has no unit at the moment.
    UnitRects[static_cast<size_t>(slot)] = rect;
    CUnit* unit = GetUnit(slot);
    if (!unit)
        return;
    unit->ProcessMsg(WM_UNIT_PLACE, static_cast<WPARAM>(MAKELPARAM(rect.left, rect.top)), MAKELPARAM(rect.Width(), rect.Height()));
    const auto at = static_cast<size_t>(slot);
    const bool isFilled = paintMode == Reload || paintMode == PaintAnew;
    if (rect.IsRectEmpty()) {
        // A unit without room is not filled now. The request is remembered, and a later layout
        // that merely places it does not wipe it out.
        m_waitsForPlace[at] = m_waitsForPlace[at] || isFilled;
        return;
    }
    // Room has come, so the flag is cleared and the fill is made up for. A unit hidden during a
    // Reload and then given 300 by 200 pixels by PlaceOnly gets its WM_UNIT_RELOAD now.
    const bool hasWaited = std::exchange(m_waitsForPlace[at], false) && !UnitIsExt[at]; // the area below is filled as it opens
    if (!isFilled && !hasWaited)
        return; // painted with the page
    // Reload and units that have waited end here; PaintAnew asks for a filling paint instead.
    if (paintMode != PaintAnew)
        unit->ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    else
        unit->ProcessMsg(WM_PAINT, 1, 0);
}

void CComView::LayoutUnits(int paintMode, int index)
{
    if (!m_hWnd)
        return;
    const CSize client = GetClientRect().Size();
    m_layout = CalcComLayout(LayoutInput(index));
    // Left empty on pages with one chart, so cells of an earlier multi page cannot be used by
    // mistake.
    m_cells.clear();
    if (IsMultiPage(PageMode)) {
        m_cells = CalcMultiCells(client, g_settings.multiCount, MultiPeriod);
        // Slots beyond the last cell get an empty rectangle, which PlaceUnit treats as having no
        // room.
        for (int slot = 0; slot < Units.count; ++slot)
            PlaceUnit(slot, slot < static_cast<int>(m_cells.size()) ? m_cells[static_cast<size_t>(slot)] : CRect(), paintMode);
    } else {
        // A full page consists of the first slot alone; the rectangles of the other slots are not
        // touched.
        const int count = IsChartPage(PageMode) ? static_cast<int>(ComSlotCount) : 1;
        for (int slot = 0; slot < count; ++slot)
            PlaceUnit(slot, m_layout.units[slot], paintMode);
    }
    LayoutBars(index);
    Invalidate();
}

void CComView::OnSize(unsigned, int width, int height)
{
    // A size without area, or one that comes before the page is set up, is ignored and the units
    // keep their places.
    if (width > 0 && height > 0 && Initialized)
        LayoutUnits(PlaceOnly);
}

// Units draw themselves whole; the page fills what they leave.
void CComView::OnDraw(CDC* dc)
{
    // The places of visible units are cut out of the clipping, so that the fill reaches just the
    // gaps and does not flash beneath the charts.
    const int saved = dc->SaveDC();
    ForEachUnit([&](int slot, CUnit& unit) {
        if (!UnitHidden[static_cast<size_t>(slot)] && !unit.IsRectEmpty())
            dc->ExcludeClipRect(unit.Rect);
    });
    dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    // Brings back the clipping from before the cuts; without this the units could not paint into
    // their own places.
    dc->RestoreDC(saved);
    ForEachUnit([&](int slot, CUnit& unit) {
        // Units outside the area to be repainted are passed over.
        if (!UnitHidden[static_cast<size_t>(slot)] && !unit.IsRectEmpty() && dc->RectVisible(unit.Rect))
            unit.ProcessMsg(WM_PAINT, 0, 0);
    });
}

// ---- Tab rows

void CComView::LayoutBars(int)
{
    // Item 0 of this row is the switch of the area, so ExtTab 2 is item 3. Beside a second chart
    // no tab is marked.
    PlaceBar(m_extensionTabs, m_layout.extensionTabs, IsExtensionOpen() && SecondIndex < 0 ? ExtTab + 1 : CVrlnSwitchEx::NoSelection);
    PlaceBar(m_infoButton, m_layout.infoButton, CVrlnSwitchEx::NoSelection);
    const int chartTab = KindOf(PageMode) == KlinePage ? 1 : 0;
    // The two charts take items 0 and 1, and panels follow: VTab 1 is item 2.
    PlaceBar(m_verticalTabs, m_layout.verticalTabs, g_comMemory.VTab > 0 ? g_comMemory.VTab + 1 : chartTab);

    const bool isKline = KindOf(PageMode) == KlinePage;
    const Tab& last = isKline ? costTab : lowerTabs[lastLowerTab];
    // The last tab changes its text with the kind of page, so it is written anew at each layout.
    if (m_lowerTabs.m_hWnd && IsLowerTabShown(lastLowerTab))
        m_lowerTabs.SetItemTexts(PlaceOfLowerTab(lastLowerTab), last.text, last.tip);
    // Compared with the last tab first, because on the K-line page its mode is not in lowerTabs.
    const int lower = LowerOf(PageMode) == last.mode ? lastLowerTab : TabOf(lowerTabs, LowerOf(PageMode));
    PlaceBar(m_lowerTabs, m_layout.sideTabs, PlaceOfLowerTab(lower));
    PlaceBar(m_detailTabs, m_layout.deepTabs, TabOf(detailTabs, DetailOf(PageMode)));
    PlaceDividingLines();
}

void CComView::PlaceDividingLines()
{
    // Surplus lines are deleted with their owners, and added places start as null and get their
    // window below.
    m_lines.resize(m_layout.lines.size());
    for (size_t i = 0; i < m_lines.size(); ++i) {
        if (!m_lines[i]) {
            m_lines[i] = std::make_unique<CDividingLine>();
            m_lines[i]->CreateEx(WS_EX_TRANSPARENT, "DividingLine", "", WS_CHILD | WS_VISIBLE, m_layout.lines[i], this, 0);
        }
        m_lines[i]->MoveWindow(m_layout.lines[i]);
        // A unit with a window of its own may have come to lie above the line since the last
        // layout.
        m_lines[i]->BringWindowToTop();
        m_lines[i]->Invalidate();
    }
}

void CComView::OnLowerTab(int id)
{
    // A page mode is the sum of kind, lower part and detail, so replacing one part leaves the
    // other two as they are.
    if (IsChartPage(PageMode))
        SetPageMode(KindOf(PageMode) + LowerOfTab(id - CommandFirstLowerTab, PageMode) + DetailOf(PageMode));
}

void CComView::OnDetailTab(int id)
{
    if (IsChartPage(PageMode))
        SetPageMode(KindOf(PageMode) + LowerOf(PageMode) + detailTabs[id - CommandFirstDetailTab].mode);
}

void CComView::CycleLower(bool back)
{
    for (const CQuoteConnection* connection : g_quoteConnections) {
        if (connection && const_cast<CQuoteConnection*>(connection)->GetQueueLength() > 0)
            return; // what the last tab asked for is still under way
    }
    const int count = static_cast<int>(std::size(lowerTabs));
    const bool isLast = LowerOf(PageMode) == LowerOfTab(lastLowerTab, PageMode);
    int next = isLast ? lastLowerTab : TabOf(lowerTabs, LowerOf(PageMode));
    // No tab is selected, so the start is chosen to make the first step land at an end: forward (7
    // + 1) % 8 = 0, back (0 + 7) % 8 = 7.
    if (next < 0)
        next = back ? 0 : count - 1;
    // Steps over hidden tabs. LowerTrades is accepted even when hidden, so the loop ends although
    // no tab may be shown.
    do
        next = (next + (back ? count - 1 : 1)) % count;
    while (!IsLowerTabShown(next) && lowerTabs[next].mode != LowerTrades);
    OnLowerTab(CommandFirstLowerTab + next);
}

void CComView::OnVerticalTab(int id)
{
    if (!IsChartPage(PageMode))
        return;
    const int tab = id - CommandFirstVerticalTab;
    if (tab >= 2) {
        // The reverse of what LayoutBars does: item 2 opens panel 1.
        g_comMemory.VTab = tab - 1;
    } else if (g_comMemory.VTab == 0) {
        // A click on the other chart's tab is the switch between them.
        if (tab != (KindOf(PageMode) == KlinePage ? 1 : 0))
            ExecuteFunction(PageSwitch, FunctionSwitchChart);
        // Marks the tab of the chart that really shows, whether or not the switch took place.
        return LayoutBars();
    } else {
        g_comMemory.VTab = 0;
    }
    // A panel lies over the page and keeps its kind; only the first two tabs choose another one.
    const std::uint32_t kind = tab == 0 ? IntradayPage : tab == 1 ? KlinePage : KindOf(PageMode);
    // Built from m_wantedMode, so what was adjusted for one instrument does not stick to the next.
    ApplyMode(AdjustMode(kind + LowerOf(m_wantedMode) + DetailOf(m_wantedMode), StockIndex));
}

void CComView::OnModuleTab(int id)
{
    const size_t module = static_cast<size_t>(id - CommandFirstModuleTab);
    if (module < g_comOptions.modules.size())
        OpenLink(g_comOptions.modules[module].link);
    // A link opens no panel here, so the row is set back to the tab of the chart.
    if (g_comMemory.VTab == 0)
        LayoutBars();
}

// ---- The area below the chart

static ComMemory::TabGroup& TabGroupOf(int group) { return g_comMemory.tabs[std::clamp(group, 0, 11)]; }

void CComView::KeepGroupState()
{
    // A negative group means that none has been set yet and there is nothing to keep. Numbers
    // above 11 share the last entry.
    if (m_tabGroup >= 0)
        TabGroupOf(m_tabGroup) = { ExtTab, ExtOpenIntraday, ExtOpenKline };
    if (m_comGroup >= 0)
        g_comMemory.panes[std::clamp(m_comGroup, 0, 11)] = IntradayPane;
}

// The first tab opens with the instrument, whichever group of tabs that has.
void CComView::OpenWithExtension(int index)
{
    const int group = GetCodeGroupForTabs(index);
    // Within the same group the tab can be opened at once. For another group the wish is written
    // into its kept state, which FillExtTabs reads when that group comes.
    if (group == m_tabGroup)
        return SelectExtTab(0);
    ComMemory::TabGroup& kept = TabGroupOf(group);
    kept.extTab = 0;
    (KindOf(PageMode) == KlinePage ? kept.isOpenKline : kept.isOpenIntraday) = true;
}

void CComView::FillExtTabs(bool initial, int group)
{
    // Has to come before m_tabGroup changes, or the state would be filed under the new group. On
    // the first call there is none to save.
    if (!initial && m_tabGroup >= 0)
        TabGroupOf(m_tabGroup) = { ExtTab, ExtOpenIntraday, ExtOpenKline };
    m_tabGroup = group;
    BuildExtTabList(group);
    m_extensions = g_extTabs;
    std::erase_if(m_extensions, [](const ExtTabEntry& tab) { return !HasExtension(tab.id); });
    const ComMemory::TabGroup& kept = TabGroupOf(group);
    // The kept number may come from a longer list: 5 with three tabs left becomes 0.
    ExtTab = kept.extTab < static_cast<int>(m_extensions.size()) ? kept.extTab : 0;
    ExtOpenIntraday = kept.isOpenIntraday;
    ExtOpenKline = kept.isOpenKline;

    if (m_extensionTabs.m_hWnd) {
        m_extensionTabs.DeleteAllItems();
        m_extensionTabs.InsertItemWithTip(
            0, "扩展区", "关闭或打开扩展分析区,`键(ESC下面的那个键)可以开关扩展区", WM_COMMAND, CommandToggleExtension, 0, ItemActsAgain);
        int position = 1;
        for (const ExtTabEntry& tab : m_extensions) {
            // Positions start at 1, behind the switch. OnExtensionTab counts from
            // CommandFirstExtensionTab, so that has to be the command right after
            // CommandToggleExtension.
            m_extensionTabs.InsertItemWithTip(position, tab.isMarked ? WithMarker(tab.title) : tab.title, tab.tip, WM_COMMAND,
                static_cast<WPARAM>(CommandToggleExtension + position), 0, ItemActsAgain);
            ++position;
        }
    }
    if (!initial)
        ApplyMode(AdjustMode(GetWantedMode(), StockIndex));
}

void CComView::ToggleExtension()
{
    if (!IsChartPage(PageMode))
        return;
    ExtensionOpen() = !ExtensionOpen();
    // Placed before they are filled: PlaceUnit does not make up for missed fills of units in this
    // area, so the loop below asks them to paint once they have their room.
    LayoutUnits(PlaceOnly);
    if (!IsExtensionOpen())
        return;
    ForEachUnit([&](int slot, CUnit& unit) {
        if (UnitIsExt[static_cast<size_t>(slot)])
            unit.ProcessMsg(WM_PAINT, 1, 0);
    });
}

void CComView::OnExtensionTab(int id)
{
    const int tab = id - CommandFirstExtensionTab;
    if (!IsChartPage(PageMode) || tab >= static_cast<int>(m_extensions.size()))
        return;
    // A click on the open tab closes the area; any other click opens it at that tab.
    if (IsExtensionOpen() && tab == ExtTab)
        ToggleExtension();
    else
        SelectExtTab(tab);
}

void CComView::SelectExtTab(int tab)
{
    if (!IsChartPage(PageMode) || (IsExtensionOpen() && tab == ExtTab))
        return;
    // Remembers whether the area was open while opening it. If it was, its room is unchanged and
    // marking the tab is enough.
    const bool wasOpen = std::exchange(ExtensionOpen(), true);
    ExtTab = tab;
    // The unit must exist before the layout, which gives it its place.
    CreateExtensionUnit();
    if (wasOpen)
        LayoutBars(); // beside a second chart the area has no room, and no tab is the current one
    else
        LayoutUnits(PlaceOnly);
    // PlaceOnly does not fill the new unit, and with an open area nothing has placed it yet, so it
    // is placed and painted anew here.
    PlaceUnit(ExtensionSlot, m_layout.units[ExtensionSlot], PaintAnew);
    // Lifts the lines above the unit that has just been placed.
    PlaceDividingLines();
}
