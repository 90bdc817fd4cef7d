// What the right button and the corner offer, and choosing overlays.

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <algorithm>

namespace
{

// Builds the pop-up menus of an intraday chart and lets the user lay another instrument over it.
// One table describes the chart menu: MakeChartMenu walks it, keeps the entries whose menu bits
// and needs fit the chart, and files them into sub-menus. The finished menus go to TrackUnitMenu.
// PickOverlay runs dialogs, stores the choice in settings outside the unit and has the chart
// reload through ProcessMsg. The unit may be gone when a menu or dialog returns, so m_life is
// watched there before members are touched again.
enum MenuKind : unsigned { OwnPage = 1, InLayout = 2, InCell = 4, PastDay = 8, Today = OwnPage | InLayout };

// What a chart must have for an entry.
enum Needs : unsigned { Always = 0, Share = 1, OneDay = 2, Overlay = 4 };

// An entry of the chart's menu. Those that name a group stand in a sub-menu of that name.
struct Entry
{
    // Bits of MenuKind. Today is 1 | 2 = 3, so such an entry stands in the menu of a chart on its
    // own page and of one in a layout.
    unsigned menus;
    const char* group;
    int command; // 0: a line
    const char* text;
    unsigned needs = Always;
};
// The order here is the order in the menu. Entries of one group must stand next to each other:
// GetGroup looks at the last item alone and would otherwise start a second sub-menu of the same
// name.
constexpr Entry entries[] = {
    { OwnPage, "切换操作", CommandBack, "后退\tEsc" },
    { OwnPage, "切换操作", CommandHistoryBack, "前只品种\tBack" },
    { OwnPage, "切换操作", CommandHistoryForward, "后只品种\tShift+Back" },
    { OwnPage, "切换操作", CommandShowKline, "进入分析图\tF5" },
    { OwnPage, "切换操作", CommandToggleLightning, "进入闪电走势图\tF8" },
    { OwnPage, "切换操作", CommandNextIntradayPane, "切换走势模式\t/*" },
    { InLayout, "", CommandNextIntradayPane, "切换走势模式\t/*" },
    { InCell, "", CommandEnlarge, "放大" },
    { InCell, "", CommandSwitchChart, "分时/分析图切换\tF5" },
    { OwnPage | InCell, "", CommandBasicData, "基本资料\tF10" },
    { InCell, "", CommandQuotesPage, "报价分析" },
    { Today, "", 0, "" },
    { Today | PastDay, "", CommandRangeStatistics, "分时区间统计\tCtrl+W" },
    { Today, "叠加品种", CommandChooseOverlay, "叠加指定品种\tCtrl+O" },
    { Today, "叠加品种", CommandOverlayMarket, "自动叠加对应大盘" },
    { Today, "叠加品种", CommandOverlayIndustry, "自动叠加对应行业指数" },
    { Today, "叠加品种", CommandOverlayUnderlying, "自动叠加权证的正股" },
    { Today, "叠加品种", CommandRemoveOverlays, "删除叠加品种\tCtrl+G", Overlay },
    { Today, "叠加品种", CommandSecondInstrument, "双品种组合\tIns" },
    { Today | PastDay, "多日分时图", CommandFirstDayCount, "" },
    { OwnPage, "", CommandReplay, "分时重播" },
    { Today, "", CommandSetPriceAlarm, "设置条件预警\tCtrl+Y" },
    { PastDay, "", CommandOverlayPastIndex, "同步叠加深沪大盘", Share },
    { PastDay, "", CommandNextIntradayPane, "切换分时指标\t/*" },
    { Today | PastDay, "", 0, "" },
    { Today | PastDay, "分时主图指标", CommandChooseIntradayMainIndicator, "选择主图指标" },
    { Today | PastDay, "分时主图指标", CommandRemoveIntradayMainIndicator, "删除主图指标" },
    { Today, "", CommandTabKey, "AB股半场走势切换\tTAB", Share | OneDay },
    { Today, "", CommandNextIntradayAxis, "分时坐标类型切换\t;" },
    { Today | PastDay, "", CommandFlipIntraday, "翻转坐标" },
    { Today | InCell | PastDay, "", 0, "" },
    { PastDay, "", CommandExport, "明细数据导出" },
    { Today, "", CommandInfoMines, "信息地雷\t16" },
    { Today, "", CommandDiary, "投资日记\t17" },
};

CMenu& GetGroup(CMenu& menu, std::string_view group)
{
    if (group.empty())
        return menu;
    // The sub-menu is made when the first fitting entry of its group arrives, so a group without
    // fitting entries leaves no empty sub-menu behind.
    if (menu.GetMenuItemCount() == 0 || menu.GetMenuString(menu.GetMenuItemCount() - 1, MF_BYPOSITION) != group)
        menu.AppendMenu(MF_STRING, CMenu(), group);
    return *menu.GetSubMenu(menu.GetMenuItemCount() - 1);
}

void AppendDays(CMenu& menu, int shown)
{
    // Here i counts the days beyond the current one: 1 gives 最近2日 with Alt+2, and 9 would give
    // Alt+0 by the remainder. It is also the offset of the command, as ChangeDays expects.
    for (int i = 0; i <= ZstMostDays; ++i) {
        const std::string days = i == 0 ? "当日分时图" : text::Format("最近%d日", i + 1);
        menu.AppendMenu(i == shown ? MF_CHECKED : MF_STRING, CommandFirstDayCount + i, days + text::Format("\tAlt+%d", (i + 1) % 10));
    }
}

} // namespace

unsigned CZstUnit::GetMenuAbilities() const
{
    const auto when = [](bool is, Needs what) { return is ? static_cast<unsigned>(what) : 0u; };
    return when(!IsExtended, Share) | when(m_layout.m_extraDays == 0, OneDay) | when(m_minutes.m_overlayCount > 0, Overlay);
}

CMenu CZstUnit::MakeChartMenu(unsigned kind) const
{
    CMenu menu;
    const unsigned abilities = GetMenuAbilities();
    for (const Entry& entry : entries) {
        // One unmet need is enough to drop an entry. Share | OneDay is 3; a chart of several days
        // has at most Share | Overlay, 5, and 3 & ~5 leaves 2, so the entry goes.
        if (!(entry.menus & kind) || (entry.needs & ~abilities))
            continue;
        CMenu& target = GetGroup(menu, entry.group);
        // This one table entry stands for the whole list of day counts, which is why its text is
        // empty.
        if (entry.command == CommandFirstDayCount)
            AppendDays(target, m_layout.m_extraDays);
        else
            target.AppendMenu(entry.command ? MF_STRING : MF_SEPARATOR, entry.command, entry.text);
    }
    menu.UpdateItems(Host);
    if (kind != PastDay)
        AppendInstrumentMenuItems(menu, Code);
    // Today has two bits, so this holds for OwnPage and InLayout but not for InCell or PastDay.
    if (kind & Today)
        m_trading.AddMenuItems(menu);
    return menu;
}

CMenu CZstUnit::MakeIndicatorMenu() const
{
    constexpr size_t perColumn = 25;
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandChooseIntradayIndicator, "选择分时指标...");
    if (!IsPastDay()) {
        menu.AppendMenu(MF_STRING, CommandIndicatorUsage, "指标用法注释\tAlt+R");
        menu.AppendMenu(MF_STRING, CommandIndicatorParameters, "调整指标参数\tAlt+T");
        menu.AppendMenu(MF_STRING, CommandEditFormula, "修改指标公式\tAlt+S");
    }
    const std::vector<std::string> names = GetMenuIndicators();
    for (size_t i = 0; i < names.size(); ++i) {
        // A new column starts at names 0, 25, 50 and so on. The break at 0 also parts the names
        // from the commands above them.
        const unsigned flags =
            (i % perColumn == 0 ? MF_MENUBREAK : MF_STRING) | (names[i] == m_indicators.m_pane.GetName() ? MF_CHECKED : MF_UNCHECKED);
        // The command carries the place of the name in GetMenuIndicators, so whatever reads it
        // back needs the list in the same order.
        menu.AppendMenu(flags, CommandFirstIntradayIndicator + static_cast<int>(i), names[i]);
    }
    return menu;
}

// A chart of a past day has no menu here, only the one at its corner button.
void CZstUnit::ShowMenu(CPoint at)
{
    // Stays empty if neither case below applies, and then nothing is shown. The indicator menu is
    // chosen by the place of the click alone, on a past day too, where MakeIndicatorMenu leaves
    // out the three commands on the indicator itself.
    CMenu menu;
    if (Style == IndicatorPane && at.y > m_layout.m_volumeBottom)
        menu = MakeIndicatorMenu();
    else if (Value == 0 && !IsPastDay())
        menu = MakeChartMenu(Style == ZST_CELL ? InCell : IsInLayout() ? InLayout : OwnPage);
    if (menu.GetMenuItemCount() > 0)
        TrackUnitMenu(menu, at, *this);
}

// The mark shows that it is chosen while its menu is open.
void CZstUnit::ShowMarkMenu(CMenu menu, CPoint at)
{
    Repaint();
    TrackUnitMenu(menu, at, *this);
}

// The band stays while the menu and the statistics are open.
void CZstUnit::ShowBandMenu(CPoint at)
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandSelectionStatistics, "区间统计");
    // A command picked from the menu may end this unit. The weak pointer is a local, so it can
    // still be asked when the members can't.
    const std::weak_ptr life = m_life;
    TrackUnitMenu(menu, at, *this);
    if (life.expired())
        return;
    m_isBandShown = false;
    UpdateLayer();
}

void CZstUnit::ShowCornerMenu()
{
    CMenu menu;
    if (Value > 0 || IsPastDay()) {
        menu = MakeChartMenu(PastDay);
    } else {
        if (HasUnitClass(HQ10_UNIT)) {
            menu.AppendMenu(MF_STRING, CommandDeepBookOnKline, "分析图中显示十档盘");
            menu.AppendMenu(MF_STRING, CommandDeepBookOnIntraday, "分时图中显示十档盘");
        }
        menu.AppendMenu(MF_STRING, CommandPreferTicks, "优先显示逐笔成交明细");
        menu.UpdateItems(Host);
    }
    TrackUnitMenu(menu, m_rcCorner.TopLeft(), *this);
}

// Another instrument over this one, as the user picks it.
int CZstUnit::PickOverlay()
{
    const HWND page = Host->m_hWnd;
    const std::weak_ptr life = m_life;
    // Holds the window handle and not the unit, and returns 1 so that each refusal below can leave
    // in one statement.
    const auto warn = [page](std::string_view text) { return ShowMessageBox(page, text, MB_OK | MB_ICONWARNING), 1; };
    if (!m_minutes.TakesOverlays())
        return warn("该品种不支持叠加!");
    if (g_charts.autoOverlays && !IsSpreadFuture()) { // they would hide what is picked
        if (ShowMessageBox(page, "是否删除自动叠加的品种?", MB_YESNO | MB_ICONQUESTION) != IDYES || life.expired())
            return 1;
        // This happens before the new instrument is chosen, so the automatic overlays stay off
        // even if the user then cancels the choice.
        g_charts.autoOverlays = 0;
        ProcessMsg(WM_UNIT_AUTOOVERLAY, 0, 0);
    }
    // A spread future has a single partner, which a new choice replaces, so the limit doesn't
    // apply to it.
    if (!IsSpreadFuture() && std::ssize(g_charts.intradayOverlays) >= ZstOverlays)
        return warn("超过叠加的最大品种数!");
    const CodeRecord* code = RecordOf(ChooseCompanionOf(Host, Code, CompanionUse::IntradayOverlay));
    if (!code || life.expired())
        return 1;
    // Read after the dialog, so that the test for duplicates sees the overlays as they are now.
    // The chart's own instrument counts as a duplicate too.
    const std::vector<const CodeRecord*> shown = GetOverlays();
    if (code == Code || std::ranges::find(shown, code) != shown.end())
        return warn("当前品种已经存在该品种!");
    const InstrumentId picked = IdOf(*code);
    if (IsSpreadFuture())
        g_zstOptions.spreadPartner = picked;
    else
        g_charts.intradayOverlays.push_back(picked);
    if (g_stockTable->IsDsRecord(code))
        OfferExtMarketHost();
    // The choice is already stored outside the unit and outlasts it; just the reload needs the
    // unit alive.
    if (life.expired())
        return 1;
    ProcessMsg(WM_UNIT_AUTOOVERLAY, 0, 0);
    return 1;
}
