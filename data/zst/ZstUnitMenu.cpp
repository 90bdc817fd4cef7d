// What the right button offers, and choosing indicators.

#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <algorithm>

namespace
{

// Which entries a chart has. Entries of a group stand in its sub-menu.
enum Needs : unsigned { Always = 0, Today = 1, Share = 2, OneDay = 4, Overlay = 8, InstrumentDialog = 16, MainIndicator = 32 };
struct MenuEntry
{
    const char* group;
    int command; // 0: a line
    const char* text;
    unsigned needs = Always;
};
constexpr MenuEntry entries[] = {
    { "切换操作", CommandBack, "后退\tEsc" },
    { "切换操作", CommandHistoryBack, "前只品种\tBack" },
    { "切换操作", CommandShowKline, "进入分析图\tF5" },
    { "切换操作", CommandToggleLightning, "进入闪电走势图\tF8", Today },
    { "", CommandBasicData, "基本资料\tF10" },
    { "", 0, "" },
    { "叠加品种", CommandChooseOverlay, "叠加指定品种\tCtrl+O", Today | InstrumentDialog },
    { "叠加品种", CommandOverlayMarket, "自动叠加对应大盘" },
    { "叠加品种", CommandOverlayIndustry, "自动叠加对应行业指数", Today },
    { "叠加品种", CommandOverlayUnderlying, "自动叠加权证的正股", Today },
    { "叠加品种", CommandRemoveOverlays, "删除叠加品种\tCtrl+G", Overlay },
    { "多日分时图", CommandFirstDayCount, "", Today },
    { "分时主图指标", CommandChooseIntradayMainIndicator, "选择主图指标" },
    { "分时主图指标", CommandRemoveIntradayMainIndicator, "删除主图指标", MainIndicator },
    { "", CommandTabKey, "AB股半场走势切换\tTAB", Today | Share | OneDay },
    { "", CommandNextIntradayAxis, "分时坐标类型切换\t;", Today },
    { "", CommandFlipIntraday, "翻转坐标" },
    { "", 0, "" },
    { "", CommandOwnerBlocks, "所属板块\tCtrl+R", Share },
    { "", CommandAddToFavorites, "加入到自选股\tAlt+Z" },
    { "", CommandAddToBlock, "加入到板块股\tCtrl+Z" },
    { "", CommandRemoveFromBlocks, "从板块中删除\tAlt+D" },
};

std::vector<std::string> GetMenuIndicators()
{
    constexpr size_t most = 50;
    std::vector<std::string> names;
    for (const std::string& name : g_settings.commonIndicators) {
        if (names.size() < most && g_formulas && g_formulas->GetIndexNo(IndicatorFormula, name) >= 0)
            names.push_back(name);
    }
    return names;
}

CMenu MakeDaysMenu(int shown)
{
    CMenu days;
    days.CreatePopupMenu();
    for (int i = 0; i <= ZstMostDays; ++i) {
        days.AppendMenu(MF_STRING, CommandFirstDayCount + i,
            (i == 0 ? "当日分时图" : text::Format("最近%d日", i + 1)) + text::Format("\tAlt+%d", (i + 1) % 10));
        if (i == shown)
            days.CheckMenuItem(CommandFirstDayCount + i, MF_CHECKED);
    }
    return days;
}

} // namespace

void CZstUnit::AppendIndicators(CMenu& menu) const
{
    menu.AppendMenu(MF_STRING, CommandChooseIntradayIndicator, "选择分时指标...");
    const std::vector<std::string> names = GetMenuIndicators();
    for (size_t i = 0; i < names.size(); ++i) {
        const int command = CommandFirstIntradayIndicator + static_cast<int>(i);
        menu.AppendMenu(MF_STRING, command, names[i]);
        if (names[i] == m_paneIndex.GetName())
            menu.CheckMenuItem(command, MF_CHECKED);
    }
}

unsigned CZstUnit::GetMenuAbilities() const
{
    const auto when = [](bool is, Needs what) { return is ? static_cast<unsigned>(what) : 0u; };
    return when(Value == 0, Today) | when(!IsExtended, Share) | when(!m_multiDay, OneDay) | when(m_overlayCount > 0, Overlay)
        | when(m_showMainIndex, MainIndicator) | when(g_pageServices.chooseInstrument != nullptr, InstrumentDialog);
}

void CZstUnit::ShowMenu(CPoint at)
{
    CMenu menu;
    menu.CreatePopupMenu();
    if (Style == IndicatorPane && at.y > m_volumeBottom && at.y < m_chartBottom) {
        AppendIndicators(menu);
    } else {
        const unsigned abilities = GetMenuAbilities();
        for (size_t i = 0; i < std::size(entries); ++i) {
            const std::string_view group = entries[i].group;
            if (entries[i].command == CommandFirstDayCount) {
                if (Value == 0)
                    menu.AppendMenu(MF_STRING, MakeDaysMenu(m_multiDay ? m_extraDays : 0), group);
                continue;
            }
            CMenu inner;
            inner.CreatePopupMenu();
            CMenu& target = group.empty() ? menu : inner;
            for (;; ++i) {
                if ((entries[i].needs & ~abilities) == 0)
                    target.AppendMenu(entries[i].command ? MF_STRING : MF_SEPARATOR, entries[i].command, entries[i].text);
                if (group.empty() || i + 1 == std::size(entries) || entries[i + 1].group != group)
                    break;
            }
            if (inner.GetMenuItemCount() > 0)
                menu.AppendMenu(MF_STRING, std::move(inner), group);
        }
        menu.UpdateItems(Host);
        if (CanOrder(Code)) {
            menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
            if (!InsertOrdersWithoutBook(menu, Code))
                AddTradeMenuItems(menu, -1, -1, 1, IsExtended, false);
        }
    }
    TrackMenu(menu, at);
}

void CZstUnit::ShowCornerMenu()
{
    if (Value > 0)
        return ShowMenu(m_rcCorner.TopLeft());
    CMenu menu;
    menu.CreatePopupMenu();
    if (HasUnitClass(HQ10_UNIT)) {
        menu.AppendMenu(MF_STRING, CommandDeepBookOnKline, "分析图中显示十档盘");
        menu.AppendMenu(MF_STRING, CommandDeepBookOnIntraday, "分时图中显示十档盘");
    }
    menu.AppendMenu(MF_STRING, CommandPreferTicks, "优先显示逐笔成交明细");
    menu.UpdateItems(Host);
    TrackMenu(menu, m_rcCorner.TopLeft());
}

void CZstUnit::TrackMenu(CMenu& menu, CPoint at)
{
    CPoint screen = at + Rect.TopLeft();
    Host->ClientToScreen(&screen);
    TrackPageMenu(menu, screen, Host); // the command may replace this unit
}

// Another instrument over this one, as the user picks it.
int CZstUnit::PickOverlay()
{
    const auto warn = [this](std::string_view text) { return ShowMessageBox(Host->m_hWnd, text, MB_OK | MB_ICONWARNING), 1; };
    if (g_charts.intradayOverlays.empty() && g_charts.autoOverlays) {
        if (ShowMessageBox(Host->m_hWnd, "是否删除自动叠加的品种?", MB_YESNO | MB_ICONQUESTION) != IDYES)
            return 1;
        g_charts.autoOverlays = 0;
    }
    if (static_cast<int>(g_charts.intradayOverlays.size()) >= ZstOverlays)
        return warn("超过叠加的最大品种数!");
    const int index = ChooseCompanionOf(Host, Code, CompanionUse::IntradayOverlay);
    const CodeRecord* code = index < 0 ? nullptr
        : index < FirstExtendedIndex   ? g_stockTable->GetCodeRecord(index)
                                       : g_stockTable->GetDsRecord(index);
    if (!code)
        return 1;
    const std::vector<const CodeRecord*> shown = GetOverlays();
    if (code == Code || std::ranges::find(shown, code) != shown.end())
        return warn("当前品种已经存在该品种!");
    if (IsDsClass3Tl)
        g_charts.intradayOverlays.clear();
    g_charts.intradayOverlays.push_back({ code->market, std::string(text::Field(code->code)) });
    OnReload(true);
    Repaint();
    return 1;
}

int CZstUnit::OnIndicatorCommand(std::uint32_t message, WPARAM wParam)
{
    switch (message) {
    case WM_UNIT_ZSTDELINDEX: m_showMainIndex = g_charts.hasMainIndicator = false; break;
    case WM_UNIT_INDEXPARAM: {
        if ((Style != IndicatorPane && !m_showMainIndex) || !g_formulas || g_charts.isEngineDialogOpen)
            return 0;
        const std::string name((Style == IndicatorPane ? m_paneIndex : m_mainIndex).GetName());
        const int number = g_formulas->GetIndexNo(IndicatorFormula, name);
        CIndexParamDlg dialog(Host);
        dialog.SetIndex(IndicatorFormula, number, CalcInterface::SlotOfPeriod(Period1Minute), Host);
        if (number >= 0)
            dialog.DoModal();
        return 0;
    }
    case WM_UNIT_INDEXRELOAD: {
        CZstIndicator& edited = Style == IndicatorPane ? m_paneIndex : m_mainIndex;
        edited.SelectIndicator(std::string(edited.GetName()));
        break;
    }
    case WM_UNIT_ZSTMAININDEX: {
        const std::string name = ChooseIndicator(Host, m_mainIndex.GetName());
        if (name.empty() || !m_mainIndex.SelectIndicator(name))
            return 0;
        g_charts.mainIndicator = name;
        m_showMainIndex = g_charts.hasMainIndicator = true;
        break;
    }
    case WM_UNIT_ZSTPICKINDEX:
    case WM_UNIT_ZSTINDEX: {
        const std::vector<std::string> names = GetMenuIndicators();
        const bool isPicked = message == WM_UNIT_ZSTPICKINDEX;
        const std::string name = isPicked ? ChooseIndicator(Host, m_paneIndex.GetName()) : wParam < names.size() ? names[wParam] : "";
        if (name.empty() || !m_paneIndex.SelectIndicator(name))
            return 0;
        g_charts.paneIndicator = name;
        if (Style != IndicatorPane)
            return SetPane(IndicatorPane, true);
        break;
    }
    default: return 0;
    }
    CalcIndicators();
    PrepareScales();
    Repaint();
    return 1;
}
