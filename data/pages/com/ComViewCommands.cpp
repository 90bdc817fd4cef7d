// Messages, commands and the shell's functions for the page of an instrument.

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/ids/PageReload.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/com/ComView.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

BEGIN_MESSAGE_MAP(CComView, CUnitView)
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

    ON_COMMAND_RANGE(CommandFirstLowerTab, CommandLastLowerTab, OnLowerTab)
    ON_COMMAND_RANGE(CommandFirstDetailTab, CommandLastDetailTab, OnDetailTab)
    ON_COMMAND(CommandToggleExtension, OnToggleExtension)
    ON_COMMAND_RANGE(CommandFirstExtensionTab, CommandLastExtensionTab, OnExtensionTab)
    ON_COMMAND_RANGE(CommandFirstVerticalTab, CommandLastVerticalTab, OnVerticalTab)
    ON_COMMAND_RANGE(CommandFirstModuleTab, CommandLastModuleTab, OnModuleTab)
    ON_COMMAND_RANGE(CommandHistoryBack, CommandHistoryForward, OnHistory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandHistoryBack, CommandHistoryForward, OnUpdateHistory)
    ON_COMMAND(CommandExport, OnExport)
    ON_COMMAND(CommandMultiInstruments, OnMultiInstruments)
    ON_COMMAND(CommandMultiPeriods, OnMultiPeriods)
    ON_UPDATE_COMMAND_UI_RANGE(CommandMultiInstruments, CommandMultiPeriods, OnUpdateMulti)
    ON_COMMAND(CommandPanMode, OnPanMode)
    ON_UPDATE_COMMAND_UI(CommandPanMode, OnUpdatePanMode)
    ON_COMMAND(CommandEnlarge, OnZoomIn)
    ON_COMMAND(CommandShrink, OnZoomOut)
    ON_COMMAND(CommandReplay, OnReplay)
    ON_UPDATE_COMMAND_UI(CommandReplay, OnUpdateIntradayPage)
    ON_COMMAND(CommandNextIntradayPane, OnStepPane)
    ON_UPDATE_COMMAND_UI(CommandNextIntradayPane, OnUpdateIntradayPage)
    ON_COMMAND(CommandSecondInstrument, OnSecondInstrument)
    ON_UPDATE_COMMAND_UI(CommandSecondInstrument, OnUpdateSecondInstrument)
    ON_COMMAND_RANGE(CommandFirstOrderMark, CommandLastOrderMark, OnPresetOrder)
    ON_COMMAND_RANGE(CommandPageUp, CommandPageDown, OnPageKey)
    ON_COMMAND(CommandToggleSidePanel, OnToggleSide)
    ON_UPDATE_COMMAND_UI(CommandToggleSidePanel, OnUpdateToggleSide)
    ON_COMMAND_RANGE(CommandDeepBookOnIntraday, CommandDeepBookOnKline, OnDeepOption)
    ON_UPDATE_COMMAND_UI_RANGE(CommandDeepBookOnIntraday, CommandDeepBookOnKline, OnUpdateDeepOption)
    ON_COMMAND(CommandPreferTicks, OnTickPriority)
    ON_UPDATE_COMMAND_UI(CommandPreferTicks, OnUpdateTickPriority)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstChartKind, CommandLastChartKind, OnUpdatePageKind)
END_MESSAGE_MAP()

// ---- Messages

void CComView::RelayNotice(int kind, LPARAM value)
{
    const auto send = [this](int slot, std::uint32_t message, LPARAM minute) {
        if (CUnit* unit = GetUnit(slot))
            unit->ProcessMsg(message, static_cast<WPARAM>(minute), 0);
    };
    switch (kind) {
    case 1: send(LowerSlot, WM_UNIT_MINUTE1, value); break;
    case 2:
        if (GetChosenSlot() != MainSlot)
            break; // the panels are for the upper chart
        send(QuoteSlot, WM_UNIT_REPLAYMINUTE, value);
        send(LowerSlot, WM_UNIT_REPLAYMINUTE, value);
        SetDetailsCode(-1); // a replay that had ended begins again with the next step
        break;
    case 3: SendToUnits(WM_UNIT_NOTICE3); break;
    case 4: SendToUnits(WM_UNIT_NOTICE4); break;
    case 5:
    case 6:
        if (!g_charts.isCursorLocked)
            SendToUnits(kind == 5 ? WM_UNIT_NOTICE5 : WM_UNIT_NOTICE6);
        break;
    default: break;
    }
}

void CComView::SetDetailsCode(int index)
{
    for (const int slot : { DetailSlot1, DetailSlot2, LowerSlot }) {
        CUnit* unit = GetUnit(slot);
        if (!unit || (unit->StockIndex < 0) == (index < 0) || unit->ProcessMsg(WM_ZST_ISREPLAY, 0, 0))
            continue;
        SetUnitCode(slot, index);
        unit->ProcessMsg(WM_PAINT, 1, 0);
    }
}

LRESULT CComView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    CUnit* main = GetUnit(MainSlot);
    const bool isIntraday = KindOf(PageMode) == IntradayPage;
    switch (message) {
    case WM_PAGE_FUNCTION: return OnPageFunction(static_cast<int>(wParam));
    case WM_RADAR_SIGNAL: SendToUnits(message); break;
    case WM_SHOW_SHELLCODE:
        if (KindOf(PageMode) == TradesPage)
            PostMessage(WM_SHOW_SHELLCODE_FUNCTION, g_charts.isLightning ? FunctionLightning : FunctionIntraday);
        else
            OpenCode(ShellCurrentCode.code, ShellCurrentCode.market);
        return 1;
    case WM_SHOW_SHELLCODE_FUNCTION:
        if (const std::uint32_t mode = ModeForFunction(static_cast<int>(wParam))) {
            ApplyFunction(static_cast<int>(wParam));
            OpenCode(ShellCurrentCode.code, ShellCurrentCode.market, mode);
        }
        return 1;
    case WM_PAGE_PREPARE_PRINT:
        LayoutUnits(Paint);
        UpdateWindow();
        break;
    case WM_ZST_ISREPLAY:
    case WM_ZST_REPLAYSTEP: {
        CUnit* chart = isIntraday ? GetUnit(GetChosenSlot()) : nullptr;
        return chart && chart->ProcessMsg(message, wParam, lParam);
    }
    case WM_REPLAY_TIME:
        for (const int slot : { QuoteSlot, LowerSlot }) {
            if (CUnit* unit = GetChosenSlot() == MainSlot ? GetUnit(slot) : nullptr) {
                unit->ProcessMsg(WM_UNIT_SETVALUE, wParam, 0);
                unit->ProcessMsg(WM_PAINT, 1, 0);
            }
        }
        break;
    case WM_UNIT_NOTIFY: RelayNotice(static_cast<int>(wParam), lParam); break;
    case WM_UNIT_CURSORDATA:
        if (KindOf(PageMode) == KlinePage && main)
            return main->ProcessMsg(message, wParam, lParam);
        break;
    case WM_UNIT_INFONOTIFY:
        ForEachUnit([&](int slot, CUnit& unit) {
            const int type = UnitTypes[static_cast<size_t>(slot)];
            const bool isChart = IsChartPage(PageMode) && (slot == MainSlot || slot == SecondSlot);
            if (isChart || type == HQ_UNIT || type == GLHQ_UNIT || type == HQ10_UNIT)
                unit.ProcessMsg(message, wParam, lParam);
        });
        break;
    case WM_VRLN_VSCROLL: SendToUnits(message, wParam, lParam); return 0;
    case WM_OPEN_WITH_EXTENSION:
        if (lParam)
            OpenWithExtension(static_cast<int>(wParam));
        OpenCodeInComView(RecordOf(static_cast<int>(wParam)));
        break;
    case WM_PAGE_RELOAD:
        if (FollowLink())
            break;
        NewRequestId();
        if (CUnit* panel = GetUnit(PanelSlot); panel && UnitTypes[PanelSlot] == F10_UNIT)
            panel->ProcessMsg(WM_PAGE_RELOAD, wParam, 0);
        if (wParam != LinkIsBack)
            RepaintAll();
        else
            ForEachUnit([](int, CUnit& unit) { unit.ProcessMsg(WM_PAINT, unit.IsHqConnected(), 0); });
        break;
    default:
        if (message && (message == g_registeredMessages[SendMineMessage] || message == g_registeredMessages[ReReadNoticeMessage]))
            SendToUnits(message, wParam, lParam);
        else if (message && message == g_registeredMessages[NewsTitleReady]) {
            ForEachUnit([&](int slot, CUnit& unit) {
                if (UnitTypes[static_cast<size_t>(slot)] == GPPAGE_UNIT)
                    unit.ProcessMsg(message, wParam, lParam);
            });
        }
        break;
    }
    return CUnitView::WindowProc(message, wParam, lParam);
}

// ---- Functions by number

void CComView::GoToKline()
{
    if (KindOf(PageMode) == KlinePage)
        return;
    const std::uint32_t mode = KlinePage + KeptLower(LowerChart) + DetailOf(m_wantedMode);
    if (const int chosen = GetChosenOfMany(); chosen >= 0)
        OpenIndex(chosen, mode);
    else
        SetPageMode(AdjustMode(mode, StockIndex));
}

int CComView::FindChartBesideFocus(int type) const
{
    const bool isMeant = IsChartPage(PageMode) && UnitTypes[MainSlot] == type && !UnitRects[MainSlot].IsRectEmpty();
    return isMeant ? MainSlot : -1;
}

void CComView::ShowPeriod(int menuIndex)
{
    if (KindOf(PageMode) == KlinePage) {
        if (!GetFocusUnitOfType(FXT_UNIT)) // of two charts the one with the focus is meant
            FocusSlot = MainSlot;
        SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstPeriod + menuIndex));
        return;
    }
    PendingPeriod = PeriodToViewPeriod(menuIndex);
    GoToKline();
}

bool CComView::OnPageFunction(int function)
{
    const auto getChart = [this] { // of two the one with the focus is meant
        CUnit* chosen = GetFocusUnitOfType(FXT_UNIT);
        return chosen ? chosen : GetUnit(MainSlot);
    };
    const auto toChart = [&](std::uint32_t message, WPARAM wParam) {
        if (CUnit* chart = getChart())
            chart->ProcessMsg(message, wParam, 0);
    };
    if (function >= FunctionFirstIndicator) {
        const bool wasKline = KindOf(PageMode) == KlinePage; // there, to choose an indicator again takes it away
        GoToKline();
        if (function >= FunctionFirstSpecialIndicator)
            toChart(WM_UNIT_APPLYINDEX2, static_cast<WPARAM>(function - FunctionFirstSpecialIndicator));
        else if (function >= FunctionFirstRepaint && function <= FunctionLastRepaint)
            toChart(WM_PAINT, 0);
        else if (const auto* chart = dynamic_cast<const ChartUnit*>(getChart());
                 wasKline || !chart || !chart->ShowsIndicator(function - FunctionFirstIndicator))
            toChart(WM_UNIT_APPLYINDEX, static_cast<WPARAM>(function - FunctionFirstIndicator));
        return true;
    }
    if (function >= FunctionFirstPeriod && function <= FunctionLastPeriod) {
        ShowPeriod(function - FunctionFirstPeriod);
        return true;
    }
    // A chart that shows already keeps its bars, their period and its zoom.
    auto* kline = KindOf(PageMode) == KlinePage ? dynamic_cast<ChartUnit*>(getChart()) : nullptr;
    const auto common = static_cast<size_t>(function - FunctionFirstCommonIndicator);
    if (kline && function <= FunctionLastCommonIndicator && common < g_settings.commonIndicators.size()
        && kline->SetPaneIndicatorByName(g_settings.commonIndicators[common], -1))
        return true;
    switch (function) {
    case FunctionSwitchChart: {
        const bool showsBars = KindOf(PageMode) == KlinePage || KindOf(PageMode) == MultiKlinePage;
        return OnPageFunction(showsBars ? FunctionIntraday : FunctionKline);
    }
    case FunctionNextPeriod:
        GoToKline();
        toChart(WM_KEYDOWN, VK_F8);
        return true;
    case FunctionInfoMines: PostFrameCommand(CommandInfoMines); return true;
    case FunctionDiary: PostFrameCommand(CommandDiary); return true;
    case FunctionRelated:
        if (CUnit* quote = IsChartPage(PageMode) ? GetUnit(QuoteSlot) : nullptr)
            quote->ProcessMsg(WM_UNIT_QUOTECMD, 0, 0);
        return true;
    default: break;
    }

    const bool isMulti = IsMultiPage(PageMode);
    if (isMulti && KindOf(PageMode) == MultiIntradayPage && function == FunctionKline) {
        MultiPeriod = false;
        SetPageMode(MultiKlinePage);
        return true;
    }
    if (isMulti && KindOf(PageMode) == MultiKlinePage && !MultiPeriod && function == FunctionIntraday) {
        SetPageMode(MultiIntradayPage);
        return true;
    }
    const int before = StockIndex;
    const int paneBefore = IntradayPane;
    const int chosen = GetChosenOfMany();
    std::uint32_t mode = ModeForFunction(function);
    if (!mode)
        return false;
    const bool wasLightning = g_charts.isLightning;
    if (ApplyFunction(function) && StockIndex != before) {
        if (const CodeRecord* code = RecordOf(StockIndex))
            ShellCurrentCode = { std::string(text::Field(code->code)), code->market };
        const int wanted = std::exchange(StockIndex, before);
        return OpenIndex(wanted, mode);
    }
    if (chosen >= 0 && !IsMultiPage(mode))
        return OpenIndex(chosen, mode);
    mode = AdjustMode(mode, StockIndex);
    // The same page with another chart or pane in it; the tab beside it may change as well.
    const bool choosesPane = IntradayPane != paneBefore || function == FunctionBuySellForce || function == FunctionVolumeRatio;
    const bool isOtherChart = g_charts.isLightning != wasLightning || choosesPane || PendingIndex >= 0;
    if (KindOf(mode) == KindOf(PageMode) && isOtherChart)
        ApplyMode(mode);
    else
        SetPageMode(mode);
    return true;
}

// ---- Commands

void CComView::OnMultiInstruments()
{
    if (IsMultiPage(PageMode)) {
        Zoom(MultiPeriod ? MultiSel : MultiSelIndex, true);
        return;
    }
    MultiPeriod = false;
    if (IsFullPage(PageMode))
        Zoom(0, false); // a table that fills the page shrinks to its place beside the chart first
    Zoom(0, false);
}

static ChartUnit* KlineOf(const CComView& page)
{
    return KindOf(page.PageMode) == KlinePage ? dynamic_cast<ChartUnit*>(page.GetUnit(MainSlot)) : nullptr;
}

void CComView::ForgetPeriods()
{
    MultiPeriod = false;
    MultiActive = m_cameFromMany;
}

void CComView::OnMultiPeriods()
{
    if (IsMultiPeriodPage()) {
        Zoom(MultiSel, true);
        ForgetPeriods();
    } else if (KindOf(PageMode) == KlinePage) {
        m_cameFromMany = MultiActive && (!MultiPeriod || m_cameFromMany); // the periods themselves don't count
        if (const ChartUnit* chart = KlineOf(*this))
            PendingPeriod = chart->GetPeriod();
        MarkPendingPeriod();
        MultiPeriod = true;
        Zoom(0, false);
    }
}

void CComView::OnUpdateMulti(CCmdUI* ui)
{
    if (ui->m_nID == CommandMultiInstruments) {
        ui->Enable(!IsMultiPeriodPage());
        ui->SetCheck(IsMulti());
    } else {
        ui->Enable(IsMultiPeriodPage() || KindOf(PageMode) == KlinePage);
        ui->SetCheck(IsMultiPeriodPage());
    }
}

void CComView::OnPanMode()
{
    if (ChartUnit* chart = KlineOf(*this))
        chart->SetPanMode(!chart->GetPanMode());
}

void CComView::OnUpdatePanMode(CCmdUI* ui)
{
    const ChartUnit* chart = KlineOf(*this);
    ui->Enable(chart != nullptr);
    ui->SetCheck(chart && chart->GetPanMode());
}

void CComView::OnUpdateIntradayPage(CCmdUI* ui) { ui->Enable(KindOf(PageMode) == IntradayPage); }

void CComView::OnReplay()
{
    CUnit* chart = KindOf(PageMode) == IntradayPage ? GetUnit(GetChosenSlot()) : nullptr;
    if (!chart)
        return;
    const bool starts = !chart->ProcessMsg(WM_ZST_ISREPLAY, 0, 0);
    if (!chart->ProcessMsg(WM_ZST_REPLAY, starts, 0)) {
        ShowMessageBox(m_hWnd, "数据不全，不能进行分时重播!", MB_OK | MB_ICONWARNING);
        return;
    }
    const bool hasPanels = GetChosenSlot() == MainSlot;
    if (hasPanels) {
        for (const int slot : { LowerSlot, QuoteSlot }) {
            CUnit* unit = GetUnit(slot);
            if (unit && UnitTypes[slot] != ZST_UNIT) // a small chart isn't told the minutes
                unit->ProcessMsg(WM_ZST_REPLAY, starts, 0);
        }
        SetDetailsCode(starts ? -1 : StockIndex);
    }
    if (!starts)
        return;
    AutoPage = false;
    constexpr LPARAM beforeOpening = 540;
    constexpr WPARAM toFirstMinute = 0;
    if (hasPanels)
        SendMessage(WM_UNIT_NOTIFY, 1, beforeOpening);
    chart->ProcessMsg(WM_ZST_REPLAYSTEP, toFirstMinute, 0); // it tells the panels beside it the day and the minute
    if (g_pageServices.runReplay)
        g_pageServices.runReplay(this);
}

void CComView::StepPane(bool backward)
{
    CUnit* chart = KindOf(PageMode) == IntradayPage ? GetUnit(MainSlot) : nullptr;
    if (!chart)
        return;
    chart->ProcessMsg(WM_UNIT_AUXPANESTEP, backward, 0);
    IntradayPane = chart->Style;
}

void CComView::OnSecondInstrument()
{
    if (!IsChartPage(PageMode) || g_charts.isLightning || SecondSlot < 0)
        return;
    if (SecondIndex >= 0) {
        SecondIndex = -1;
        FocusSlot = MainSlot;
    } else {
        const int chosen = ChooseCompanionOf(this, g_stockTable->GetCodeRecord(GetActiveViewCodeIndex()), CompanionUse::Comparison);
        if (chosen < 0)
            return;
        SecondIndex = chosen;
    }
    CreateMainChart(SecondSlot, SecondIndex);
    LayoutUnits(PaintAnew);
}

void CComView::OnUpdateSecondInstrument(CCmdUI* ui)
{
    ui->Enable(IsChartPage(PageMode) && !g_charts.isLightning);
    ui->SetCheck(SecondIndex >= 0);
}

// Each of two charts has orders of its own; the one whose menu was opened has the focus.
void CComView::OnPresetOrder(int id)
{
    if (CUnit* chart = KindOf(PageMode) == IntradayPage ? GetUnit(GetChosenSlot()) : nullptr)
        chart->ProcessMsg(WM_COMMAND, static_cast<WPARAM>(id), 0);
}

void CComView::OnToggleSide()
{
    if (!IsChartPage(PageMode) || !GetUnit(QuoteSlot))
        return;
    UnitHidden[QuoteSlot] = !UnitHidden[QuoteSlot];
    g_settings.sidePanelShown = SideDefault = SideShown = !UnitHidden[QuoteSlot];
    LayoutUnits(Paint);
}

void CComView::OnUpdateToggleSide(CCmdUI* ui)
{
    ui->Enable(IsChartPage(PageMode));
    ui->SetCheck(SideShown);
}

void CComView::OnDeepOption(int id)
{
    bool& option = id == CommandDeepBookOnIntraday ? g_settings.deepIntraday : g_settings.deepKline;
    option = !option;
    if (IsCodeLinkOnline(RecordOf(StockIndex)) && IsChartPage(PageMode))
        ApplyMode(AdjustMode(GetWantedMode(), StockIndex));
}

void CComView::OnUpdateDeepOption(CCmdUI* ui)
{
    ui->Enable(HasUnitClass(HQ10_UNIT) && (IsHqLinkUsable() || g_UserRights.hongKong));
    ui->SetCheck(ui->m_nID == CommandDeepBookOnIntraday ? g_settings.deepIntraday : g_settings.deepKline);
}

void CComView::OnTickPriority()
{
    g_settings.tickTrades = !PrefersSingleTrades();
    g_HostOptions.summedTradesFirst = 0;
    const std::uint32_t lower = LowerOf(PageMode);
    if (!IsChartPage(PageMode) || (lower != LowerTrades && lower != LowerTicks))
        return;
    SetPageMode(AdjustMode(PageMode - lower + LowerTrades, StockIndex));
}

void CComView::OnUpdateTickPriority(CCmdUI* ui) { ui->SetCheck(PrefersSingleTrades()); }

void CComView::OnUpdatePageKind(CCmdUI* ui)
{
    const bool isIntraday = KindOf(PageMode) == IntradayPage;
    switch (ui->m_nID) {
    case CommandShowKline: ui->SetCheck(KindOf(PageMode) == KlinePage); break;
    case CommandShowIntraday: ui->SetCheck(isIntraday && !g_charts.isLightning && IntradayPane == 0); break;
    case CommandShowVolumeRatio: ui->SetCheck(isIntraday && IntradayPane == 2); break;
    case CommandShowBuySellForce: ui->SetCheck(isIntraday && IntradayPane == 3); break;
    case CommandShowTrades: ui->SetCheck(KindOf(PageMode) == TradesPage); break;
    case CommandShowPrices: ui->SetCheck(KindOf(PageMode) == PricesPage); break;
    case CommandShowTicks: ui->SetCheck(KindOf(PageMode) == TicksPage); break;
    case CommandShowBidAsk: ui->SetCheck(KindOf(PageMode) == BidAskPage); break;
    case CommandShowLightning: ui->SetCheck(isIntraday && g_charts.isLightning); break;
    default: break;
    }
}

// ---- What the shell asks

bool CComView::RunPageFunction(int number)
{
    if (number == FunctionTrades)
        g_handOver.isDailyReport = KindOf(PageMode) == KlinePage && HasUnitClass(KLIST_UNIT); // bars are listed as bars
    return CUnitView::RunPageFunction(number);
}

void CComView::KeepDefaults()
{
    if (auto* chart = dynamic_cast<ChartUnit*>(GetUnit(MainSlot)))
        chart->SaveChartDefaults();
}
