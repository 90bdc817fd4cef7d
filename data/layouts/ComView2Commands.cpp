// Commands and messages that a custom layout passes on to its units.

#include "data/grids/HqGridUnit.h"
#include "data/grids/ranking/ZhSortUnit.h"
#include "data/info/web/WebPageUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/PageReload.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"

#include <utility>

BEGIN_MESSAGE_MAP(CComView2, CUnitView)
    ON_WM_CREATE()
    ON_WM_DESTROY()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_KEYUP()
    ON_WM_CHAR()
    ON_WM_MOUSEWHEEL()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONUP()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONDOWN()
    ON_WM_RBUTTONUP()
    ON_WM_CAPTURECHANGED()
    ON_MESSAGE(WM_LAYOUT_OPEN, OnLayoutOpen)
    ON_MESSAGE(WM_LAYOUT_TABS, OnLayoutTabs)
    ON_MESSAGE(WM_TABBAR_SELCHANGE, OnTabChosen)

    ON_COMMAND(CommandNewLayout, OnNewLayout)
    ON_COMMAND(CommandEditLayout, OnToggleLayoutEdit)
    ON_COMMAND(CommandDeleteLayout, OnDeleteLayout)
    ON_UPDATE_COMMAND_UI_RANGE(CommandNewLayout, CommandDeleteLayout, OnUpdateLayoutCommand)
    ON_COMMAND(CommandEditLayoutInfo, OnEditLayoutInfo)
    ON_UPDATE_COMMAND_UI(CommandEditLayoutInfo, OnUpdateLayoutCommand)
    ON_COMMAND(CommandSendLayout, OnSendLayout)
    ON_UPDATE_COMMAND_UI(CommandSendLayout, OnUpdateLayoutCommand)
    ON_COMMAND(CommandStartWithLayout, OnStartWithLayout)
    ON_UPDATE_COMMAND_UI(CommandStartWithLayout, OnUpdateLayoutCommand)

    ON_COMMAND_RANGE(CommandInsertLeft, CommandInsertBelow, OnInsertUnit)
    ON_COMMAND(CommandDeleteUnit, OnDeleteUnit)
    ON_UPDATE_COMMAND_UI(CommandDeleteUnit, OnUpdateDeleteUnit)
    ON_COMMAND_RANGE(CommandFirstUnitType, CommandLastUnitType, OnSetUnitType)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstUnitType, CommandLastUnitType, OnUpdateUnitType)
    ON_COMMAND_RANGE(CommandFirstGroup, CommandLastGroup, OnJoinGroup)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstGroup, CommandLastGroup, OnUpdateJoinGroup)
    ON_COMMAND_RANGE(CommandLockWidth, CommandLockHeight, OnLockSize)
    ON_UPDATE_COMMAND_UI_RANGE(CommandLockWidth, CommandLockHeight, OnUpdateLockSize)
    ON_COMMAND(CommandRankByGain, OnToggleGainRank)
    ON_UPDATE_COMMAND_UI(CommandRankByGain, OnUpdateGainRank)
    ON_COMMAND_RANGE(CommandFirstIntradayAxis, CommandLastKlineYAxis, OnAxisMode)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstIntradayAxis, CommandLastKlineYAxis, OnUpdateAxisMode)
    ON_COMMAND(CommandRankingSettings, OnRankLayoutDialog)
    ON_UPDATE_COMMAND_UI(CommandRankingSettings, OnUpdateRankLayout)
    ON_COMMAND(CommandSetWebUrl, OnSetWebUrl)

    ON_COMMAND(CommandOpen, OnOpenRow)
    ON_COMMAND_RANGE(CommandPageUp, CommandPageDown, OnPageKey)
    ON_COMMAND(CommandNextIntradayPane, OnStepPane)
    ON_UPDATE_COMMAND_UI(CommandNextIntradayPane, OnUpdateIntraday)
    ON_COMMAND(CommandSwitchChart, ToggleChartKind)
    ON_COMMAND(CommandExport, OnExport)
END_MESSAGE_MAP()

// ---- Commands of lists

namespace
{

enum class TakenBy { GeneralGrid, AnyGrid, ExtendedGrid, FocusedGrid };
struct GridCommands
{
    int first, last;
    TakenBy takenBy;
};
constexpr GridCommands gridCommands[] = {
    { CommandFirstCategory, CommandLastCategory, TakenBy::GeneralGrid },
    { CommandFirstSort, CommandLastSort, TakenBy::GeneralGrid },
    { CommandNextColumns, CommandNextColumns, TakenBy::GeneralGrid },
    { CommandFirstRegion, CommandLastRegion, TakenBy::AnyGrid },
    { CommandFirstBlock, CommandLastBlock, TakenBy::AnyGrid },
    { CommandFirstMarket, CommandLastMarket, TakenBy::ExtendedGrid },
    { CommandFirstHongKongBlock, CommandLastHongKongBlock, TakenBy::ExtendedGrid },
    { CommandFirstColumn, CommandRestoreColumnWidths, TakenBy::FocusedGrid },
    { CommandFirstColumnSet, CommandLastColumnSet, TakenBy::FocusedGrid },
    { CommandFirstStatistics, CommandStatisticsSettings, TakenBy::FocusedGrid },
    { CommandOpenInNewPage, CommandOpenInNewPage, TakenBy::FocusedGrid },
    { CommandRemoveFromShownBlock, CommandRemoveFromShownBlock, TakenBy::FocusedGrid },
    { CommandBatchOperate, CommandBatchOperate, TakenBy::FocusedGrid },
    { CommandExport, CommandExport, TakenBy::FocusedGrid },
};

// -1 for other commands.
int GetMarketToRank(int id)
{
    constexpr int firstEntry = 33133, lastEntry = 33144;
    if (id >= CommandFirstCategoryRanking && id <= CommandLastCategoryRanking)
        return id - CommandFirstCategoryRanking;
    return id >= firstEntry && id <= lastEntry ? GetRankedCategory(id - firstEntry) : -1;
}

const GridCommands* FindGridCommands(int id)
{
    const auto* found = std::ranges::find_if(gridCommands, [id](const GridCommands& row) { return id >= row.first && id <= row.last; });
    return found == std::end(gridCommands) ? nullptr : found;
}

} // namespace

int CComView2::FindGrid(const std::function<bool(int slot)>& fits) const
{
    const auto isMeant = [&](int slot) { return GetGrid(slot) && fits(slot); };
    return isMeant(FocusSlot) ? FocusSlot : FindSlot(isMeant);
}

int CComView2::FindGridFor(int command) const
{
    const GridCommands* commands = FindGridCommands(command);
    return !commands ? -1 : FindGrid([&](int slot) {
        const CategoryChoice shown = GetGrid(slot)->GetCategory();
        switch (commands->takenBy) {
        case TakenBy::GeneralGrid: return IsGeneralGrid(slot) || (slot == FocusSlot && GetCategoryOfCommand(command) == shown);
        case TakenBy::ExtendedGrid: return IsGeneralGrid(slot) || shown.category >= CategoryExtended;
        case TakenBy::FocusedGrid: return slot == FocusSlot;
        default: return true;
        }
    });
}

// What no list of the layout takes, the main frame gives to the page "Grid" or to the window of rankings.
bool CComView2::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (code == 0) {
        const auto run = [&](CHqGridUnit& grid) { return grid.OnCmdMsg(id, code, ui); };
        const bool sorts = id >= CommandFirstSort && id <= CommandLastSort;
        const int slot = sorts && ui && GetGrid(FocusSlot) ? FocusSlot : FindGridFor(id); // a list's menu marks its own order
        bool isTaken = false;
        if (sorts && !ui && GetGrid(slot))
            Sort(slot, [&] { isTaken = run(*GetGrid(slot)); });
        else
            isTaken = ActInGrid(slot, run);
        if (isTaken)
            return true;
        if (RankMarket(GetMarketToRank(id), ui))
            return true;
    }
    return CUnitView::OnCmdMsg(id, code, ui);
}

bool CComView2::RankMarket(int market, CCmdUI* ui)
{
    auto* rankings = dynamic_cast<CZhSortUnit*>(GetFocusUnit());
    if (!rankings || market < 0)
        return false;
    if (ui) {
        ui->SetCheck(rankings->GetMarket() == market);
        return true;
    }
    rankings->SetMarket(market);
    rankings->ProcessMsg(WM_UNIT_LAYOUTLOADED, 0, 0);
    return true;
}

void CComView2::OnOpenRow()
{
    if (const CHqGridUnit* grid = GetGrid(FocusSlot))
        ChangeCode(grid->GetCurrentStock(), false);
}

// ---- Commands of other units

// The only one of its kind in the group, as long as no other chart has the focus.
int CComView2::FindChartBesideFocus(int type) const
{
    const bool isChartFocused = GetFocusUnitOfType(FXT_UNIT) || GetFocusUnitOfType(ZST_UNIT) || GetFocusUnitOfType(TICKZST_UNIT);
    const auto isMeant = [&](int slot) { return UnitTypes[slot] == type && IsSlotShown(slot, ShownSlot | UT_HASAREA | UT_SAMEGROUP); };
    const int found = FindSlot(isMeant);
    const bool isOnly = FindSlot([&](int slot) { return slot > found && isMeant(slot); }) < 0;
    return !isChartFocused && isOnly ? found : -1;
}

void CComView2::OnStepPane()
{
    if (CUnit* chart = GetFocusUnitOfType(ZST_UNIT))
        chart->ProcessMsg(WM_UNIT_AUXPANESTEP, 0, 0);
}

void CComView2::OnExport()
{
    if (GetLayoutNumber() >= 0)
        ExportUnit(FocusSlot, GetLayout().displayName);
}

// Periods and indicators are for the K-line chart with the focus; all else opens the page of the single instrument.
bool CComView2::RunPageFunction(int number)
{
    CUnit* kline = GetFocusUnitOfType(FXT_UNIT);
    if (!kline)
        return false;
    if (number >= FunctionFirstSpecialIndicator)
        kline->ProcessMsg(WM_UNIT_APPLYINDEX2, static_cast<WPARAM>(number - FunctionFirstSpecialIndicator), 0);
    else if (number >= FunctionFirstIndicator)
        kline->ProcessMsg(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(number - FunctionFirstIndicator), 0);
    else if (number >= FunctionFirstPeriod && number <= FunctionLastPeriod)
        SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstPeriod + number - FunctionFirstPeriod));
    else if (const auto common = static_cast<size_t>(number - FunctionFirstCommonIndicator); common < g_settings.commonIndicators.size())
        dynamic_cast<ChartUnit&>(*kline).SetPaneIndicatorByName(g_settings.commonIndicators[common], -1);
    else
        return false;
    return true;
}

// The switches of pages have numbers that categories have as well. The main frame gives categories to the page "Grid".
bool CComView2::OnPageFunction(int number)
{
    const auto send = [](CUnit* unit, std::uint32_t message, WPARAM wParam) { return unit && unit->ProcessMsg(message, wParam, 0); };
    switch (number) {
    case FunctionSwitchChart: ToggleChartKind(); return true;
    case FunctionNextPeriod: return send(GetFocusUnitOfType(FXT_UNIT), WM_KEYDOWN, VK_F8);
    case FunctionInfoMines: PostFrameCommand(CommandInfoMines); return true;
    case FunctionDiary: PostFrameCommand(CommandDiary); return true;
    case FunctionRelated: return send(GetFocusUnitOfType(HQ_UNIT), WM_UNIT_NEXTRELATED, 0);
    default:
        return RunPageFunction(number)
            || ActInGrid(FindGeneralGrid(), [&](CHqGridUnit& grid) { return send(&grid, WM_PAGE_FUNCTION, static_cast<WPARAM>(number)); });
    }
}

int CComView2::FindGeneralGrid() const
{
    return FindGrid([this](int slot) { return IsGeneralGrid(slot); });
}

// ---- Messages

void CComView2::OnPageReload(bool onlyReachable)
{
    NewRequestId();
    ForEachUnit([this, onlyReachable](int slot, CUnit& unit) {
        if (GetGrid(slot) || UnitTypes[slot] == F10_UNIT)
            unit.ProcessMsg(WM_PAGE_RELOAD, onlyReachable ? LinkIsBack : NewInstruments, 0);
        else
            PaintUnit(slot, !onlyReachable || unit.IsHqConnected());
    });
}

// The charts leave the instrument that the user has gone to only when it was taken out of its block.
void CComView2::OnBlocksChanged()
{
    const auto readAnew = [this] {
        SendToTypes({ HQGRID_UNIT, RMREPORT_UNIT }, WM_REFRESH_VIEWS);
        return true;
    };
    const CHqGridUnit* grid = GetGrid(FocusSlot);
    if (grid && grid->IsStockChosen())
        ActInGrid(FocusSlot, [&](CHqGridUnit&) { return readAnew(); });
    else
        readAnew();
    if (GetUnit(FocusSlot))
        TurnLists(GetGroup(FocusSlot), false); // the charts' instrument may have come into its block
}

void CComView2::SendToGroupOf(int sender, std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!GetUnit(sender))
        return;
    ForEachUnit([&, group = GetGroup(sender)](int slot, CUnit& unit) {
        if (GetGroup(slot) == group)
            unit.ProcessMsg(message, wParam, lParam);
    });
}

void CComView2::RelayNotice(int kind, int sender)
{
    constexpr struct { int kind; std::uint32_t message; bool followsCursor; } notices[] = {
        { 3, WM_UNIT_NOTICE3, false }, { 4, WM_UNIT_NOTICE4, false }, { 5, WM_UNIT_NOTICE5, true }, { 6, WM_UNIT_NOTICE6, true },
    };
    for (const auto& notice : notices) {
        if (notice.kind == kind && !(notice.followsCursor && g_charts.isCursorLocked))
            SendToGroupOf(sender, notice.message);
    }
}

LRESULT CComView2::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAGE_FUNCTION: return OnPageFunction(static_cast<int>(wParam));
    case WM_PAGE_RELOAD: OnPageReload(wParam == LinkIsBack); break;
    case WM_LAYOUT_MENU: ShowLayoutMenu(); return 0;
    case WM_LAYOUT_FULL: ReportFullLayout(); return 0;
    case WM_LAYOUT_MARKETS: TakeNewMarkets(); return 0;
    case WM_GRID_ROWKNOWN:
        if (m_lead.TakeKnown(static_cast<int>(wParam)) && FocusSlot == static_cast<int>(wParam) && GetGrid(FocusSlot))
            LinkFromUnit(FocusSlot, GetGrid(FocusSlot)->GetGrid().GetCurrentStock());
        return 0;
    case WM_GRID_SHOWCATEGORY:
    case WM_GRID_OPENBLOCK:
        ActInGrid(FindGeneralGrid(), [&](CHqGridUnit& grid) { return grid.ProcessMsg(message, wParam, lParam) != 0; });
        break;
    case WM_GRID_RELOAD:
    case WM_GRID_COLUMNS_RESET:
    case WM_GRID_RESETTABS:
    case WM_GRID_SYNCTABS: SendToTypes({ HQGRID_UNIT, RMREPORT_UNIT }, message, wParam, lParam); break;
    case WM_REFRESH_VIEWS: OnBlocksChanged(); break;
    case WM_RADAR_SIGNAL: SendToTypes({ BIGVOL_UNIT, RADAR_UNIT }, message, wParam, lParam); break;
    case WM_UNIT_INFONOTIFY:
        SendToTypes({ ZST_UNIT, FXT_UNIT, HQ_UNIT, HQ10_UNIT, GLHQ_UNIT, HQGRID_UNIT }, message, wParam, lParam);
        break;
    case WM_UNIT_NOTIFY: RelayNotice(static_cast<int>(wParam), static_cast<int>(lParam)); break;
    case WM_COMPONENT_EVENT:
        if (const auto* event = reinterpret_cast<const ComponentEvent*>(wParam); event && GetUnit(static_cast<int>(lParam))) {
            SendToGroupOf(static_cast<int>(lParam), event->message, event->wParam, event->lParam);
            TurnLists(GetGroup(static_cast<int>(lParam)), false); // a block that was opened begins at its top
        }
        break;
    case WM_PAGE_PREPARE_PRINT:
        ApplyButtonTabBarSkin(&TabBar);
        RecalcLayout();
        UpdateWindow();
        break;
    default:
        if (message && (message == g_registeredMessages[SendMineMessage] || message == g_registeredMessages[ReReadNoticeMessage]))
            SendToTypes({ ZST_UNIT, FXT_UNIT }, message, wParam, lParam);
        else if (message && message == g_registeredMessages[NewsTitleReady])
            SendToTypes({ GPPAGE_UNIT }, message, wParam, lParam);
    }
    return CUnitView::WindowProc(message, wParam, lParam);
}
