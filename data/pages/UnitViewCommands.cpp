// Menu commands of pages made of units: most are messages for the chart with the focus.

#include "data/controls/TextInputDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/CodeMarks.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/AdjustDateDlg.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/blocks/Marks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"

namespace
{

constexpr int rightsModes[] = { 0, AdjustBackward, AdjustForward, AdjustForwardToDate }; // in the order of their commands

} // namespace

BEGIN_MESSAGE_MAP(CUnitView, CPrintedView)
    ON_WM_ERASEBKGND()
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_SET_REQUEST_VIEW, OnSetRequestView)
    ON_MESSAGE(WM_UNIT_CANCEL, OnUnitCancel)
    ON_MESSAGE(WM_UNIT_BYSLOT, OnUnitBySlot)

    ON_COMMAND_RANGE(CommandFirstAdjustment, CommandLastAdjustment, OnRights)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstAdjustment, CommandLastAdjustment, OnUpdateRights)
    ON_COMMAND_RANGE(CommandFirstKlineDrawing, CommandLastKlineDrawing, OnKlineDrawing)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstKlineDrawing, CommandLastKlineDrawing, OnUpdateKline)
    ON_COMMAND_RANGE(CommandFirstPeriod, CommandLastPeriod, OnPeriod)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstPeriod, CommandLastPeriod, OnUpdatePeriod)
    ON_COMMAND_RANGE(CommandFirstKlineStyle, CommandLastKlineStyle, OnKlineStyle)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstKlineStyle, CommandLastKlineStyle, OnUpdateKline)
    ON_COMMAND_RANGE(CommandFirstDrawLine, CommandLastDrawLine, OnDrawLine)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstDrawLine, CommandLastDrawLine, OnUpdateDrawLine)
    ON_COMMAND_RANGE(CommandFirstIntradayAxis, CommandLastIntradayAxis, OnYAxis)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstIntradayAxis, CommandLastIntradayAxis, OnUpdateIntraday)
    ON_COMMAND_RANGE(CommandFirstDayCount, CommandLastDayCount, OnMultiDay)
    ON_UPDATE_COMMAND_UI_RANGE(CommandDaysMenu, CommandLastDayCount, OnUpdateMultiDay)
    ON_COMMAND_RANGE(CommandFirstLightningDayCount, CommandLastLightningDayCount, OnLightningDays)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstLightningDayCount, CommandLastLightningDayCount, OnUpdateLightning)
    ON_COMMAND_RANGE(CommandFirstTemplate, CommandLastTemplate, OnTemplate)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstTemplate, CommandLastTemplate, OnUpdateKline)
    ON_COMMAND(CommandManageTemplates, OnManageTemplates)
    ON_UPDATE_COMMAND_UI(CommandManageTemplates, OnUpdateManageTemplates)
    ON_COMMAND(CommandBindTemplate, OnBindTemplate)
    ON_COMMAND(CommandUnbindTemplate, OnUnbindTemplate)
    ON_UPDATE_COMMAND_UI_RANGE(CommandBindTemplate, CommandUnbindTemplate, OnUpdateBinding)
    ON_COMMAND_RANGE(CommandFirstListMode, CommandLastListAction, OnListGrid)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstListMode, CommandLastListAction, OnUpdateListGrid)
    ON_COMMAND(CommandTabKey, OnHalfDay)
    ON_UPDATE_COMMAND_UI(CommandTabKey, OnUpdateChart)
    ON_COMMAND_EX_RANGE(CommandDiary, CommandDiary, OnDiary)
    ON_COMMAND(CommandResetLightning, OnResetLightning)
    ON_UPDATE_COMMAND_UI(CommandResetLightning, OnUpdateLightning)
    ON_COMMAND(CommandToggleLightning, OnLightning)

    ON_COMMAND(CommandNextIntradayAxis, OnIntradayAxis)
    ON_COMMAND(CommandToggleTradeMarks, OnToggleMarks)
    ON_COMMAND_RANGE(CommandFlipIntraday, CommandFlipKline, OnFlipAxis)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFlipIntraday, CommandFlipKline, OnUpdateFlipAxis)
    ON_COMMAND_RANGE(CommandFirstAutoOverlay, CommandLastAutoOverlay, OnAutoOverlay)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstAutoOverlay, CommandLastAutoOverlay, OnUpdateAutoOverlay)
    ON_COMMAND(CommandOwnerBlocks, OnOwnerBlocks)
    ON_COMMAND(CommandSendInstrument, OnSendCode)
    ON_COMMAND(CommandAddToBlock, OnAddToBlock)
    ON_COMMAND(CommandAddToFavorites, OnAddToFavorites)
    ON_COMMAND(CommandRemoveFromBlocks, OnRemoveFromBlock)
    ON_COMMAND(CommandInfoButton, OnInfoWorkshop)
    ON_COMMAND(CommandAutoPage, OnAutoPage)
    ON_UPDATE_COMMAND_UI(CommandAutoPage, OnUpdateAutoPage)
    ON_COMMAND_RANGE(CommandRemoveMark, CommandLastMark, OnMark)

    ON_COMMAND(CommandPeriodMenu, OnSubMenu)
    ON_UPDATE_COMMAND_UI(CommandPeriodMenu, OnUpdateKline)
    ON_COMMAND(CommandAdjustmentMenu, OnSubMenu)
    ON_UPDATE_COMMAND_UI(CommandAdjustmentMenu, OnUpdateKline)
    ON_COMMAND(CommandDaysMenu, OnSubMenu)
END_MESSAGE_MAP()

// ---- Commands that are messages for the chart

static bool IsChartFocused(const CUnitView& page) { return page.GetFocusUnitOfType(FXT_UNIT) || page.GetFocusUnitOfType(ZST_UNIT); }

// The chart with the focus comes first. Null also where a list has it and either kind could be meant.
static CUnit* FindChart(const CUnitView& page, const std::function<bool(const CUnit& chart)>& fits)
{
    CUnit *focus = page.GetFocusUnit(), *kline = page.GetChart(FXT_UNIT), *intraday = page.GetChart(ZST_UNIT);
    if (focus && (focus == kline || focus == intraday) && fits(*focus))
        return focus;
    const bool isKline = kline && fits(*kline), isIntraday = intraday && fits(*intraday);
    return isKline == isIntraday ? nullptr : isKline ? kline : intraday;
}

static CUnit* FindAnyChart(const CUnitView& page)
{
    return FindChart(page, [](const CUnit&) { return true; });
}

static ChartUnit* FindChartToDrawOn(const CUnitView& page)
{
    return dynamic_cast<ChartUnit*>(FindChart(page, [](const CUnit& unit) {
        const auto* chart = dynamic_cast<const ChartUnit*>(&unit);
        return chart && chart->CanDrawLines();
    }));
}

static bool TakesDiary(const CUnitView& page)
{
    const auto* chart = dynamic_cast<const ChartUnit*>(page.GetFocusUnit());
    return IsChartFocused(page) && (!chart || chart->TakesCommand(g_registeredMessages[ReReadNoticeMessage]));
}

bool CUnitView::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (code == 0 && id == CommandDiary && !TakesDiary(*this))
        return false; // left to the main frame
    if (code != 0 || !IsChartCommand(id))
        return CView::OnCmdMsg(id, code, ui);
    // They stand in the charts' own menus, too: what the one with the focus doesn't take is for no other.
    const auto takes = [&](const CUnit& unit) { return GetChartMessage(id, &unit, UnitTypes[unit.UnitId]).message != 0; };
    CUnit* chart = IsChartFocused(*this) ? GetFocusUnit() : FindChart(*this, takes);
    if (id == CommandInfoMines && !(IsChartFocused(*this) && takes(*chart)))
        return false; // the main frame then shows those of the instrument
    if (id == CommandHistoryRecall && !ui)
        AutoPage = false;
    return OnChartCommand(id, chart, chart ? UnitTypes[chart->UnitId] : -1, ui);
}

void CUnitView::OnUpdateChart(CCmdUI* ui) { ui->Enable(FindAnyChart(*this) != nullptr); }

void CUnitView::OnHalfDay()
{
    if (CUnit* chart = FindAnyChart(*this))
        chart->ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
}

bool CUnitView::OnDiary(int)
{
    GetFocusUnit()->ProcessMsg(g_registeredMessages[ReReadNoticeMessage], 1, 0);
    return true;
}

// ---- K-line

void CUnitView::OnUpdateKline(CCmdUI* ui)
{
    ui->Enable(GetChart(FXT_UNIT) != nullptr);
    if (ui->m_nID >= CommandFirstKlineStyle && ui->m_nID <= CommandLastKlineStyle)
        ui->SetCheck(ui->m_nID - CommandFirstKlineStyle == g_charts.klineStyle);
    if (ui->m_nID == CommandHollowCandles || ui->m_nID == CommandSolidCandles)
        ui->SetCheck(g_charts.klineDrawing == CandleDrawing && g_settings.solidRise == (ui->m_nID == CommandSolidCandles));
    else if (ui->m_nID > CommandFirstKlineDrawing && ui->m_nID <= CommandLastKlineDrawing)
        ui->SetCheck(ui->m_nID - CommandSolidCandles == g_charts.klineDrawing);
}

void CUnitView::OnKlineDrawing(int id)
{
    CUnit* kline = GetChart(FXT_UNIT);
    if (!kline)
        return;
    const int choice = id - CommandFirstKlineDrawing; // hollow and solid candles are one drawing
    g_charts.klineDrawing = std::max(0, choice - 1);
    if (choice <= 1)
        g_settings.solidRise = choice == 1;
    kline->ProcessMsg(WM_PAINT, 0, 0);
}

void CUnitView::OnKlineStyle(int id)
{
    CUnit* kline = GetChart(FXT_UNIT);
    if (!kline)
        return;
    g_charts.klineStyle = id - CommandFirstKlineStyle;
    if (auto* chart = dynamic_cast<ChartUnit*>(kline))
        chart->SetKlineStyle(g_charts.klineStyle);
    kline->ProcessMsg(WM_PAINT, 0, 0);
}

void CUnitView::OnRights(int id)
{
    if (!GetChart(FXT_UNIT))
        return;
    const int wanted = rightsModes[id - CommandFirstAdjustment];
    const int chosen = wanted != 0 && g_state.adjustment.mode == wanted ? 0 : wanted; // a second time takes it back
    if (chosen == AdjustForwardToDate && CAdjustDateDlg(this).DoModal() != IDOK)
        return;
    g_state.adjustment.mode = chosen;
    if (IsBackward(GetAdjustType()))
        ShowMessageBox(m_hWnd, "注意：当前操作将进行后复权(不推荐).\r\n\r\n后复权时,最后的分析数据不进行盘中动态维护.",
            MB_PASSING | MB_ICONINFORMATION);
    // All charts of the program have the one adjustment.
    std::vector<CUnitView*> pages = g_viewList.GetViews<CUnitView>();
    if (std::ranges::find(pages, this) == pages.end())
        pages.push_back(this);
    for (CUnitView* page : pages) {
        page->ForEachUnit([&](int slot, CUnit& unit) {
            const int type = page->UnitTypes[slot];
            if (type == FXT_UNIT)
                unit.ProcessMsg(WM_UNIT_RIGHTSMODE, static_cast<WPARAM>(wanted), 0);
            else if (g_charts.today.isOn && (type == ZST_UNIT || type == TICKZST_UNIT)) // for the earlier days
                unit.ProcessMsg(type == ZST_UNIT ? WM_UNIT_DAYSCHANGED : WM_UNIT_RESETVIEW, 0, 0);
        });
    }
}

void CUnitView::OnUpdateRights(CCmdUI* ui)
{
    ui->Enable(GetChart(FXT_UNIT) != nullptr);
    ui->SetCheck(g_state.adjustment.mode == rightsModes[ui->m_nID - CommandFirstAdjustment]);
}

void CUnitView::OnPeriod(int id)
{
    if (CUnit* kline = GetChart(FXT_UNIT))
        kline->ProcessMsg(WM_UNIT_SETPERIOD, static_cast<WPARAM>(PeriodToViewPeriod(id - CommandFirstPeriod)), 0);
    else if (!IsCustomPage && GetChart(ZST_UNIT))
        PostMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(FunctionFirstPeriod + id - CommandFirstPeriod));
}

void CUnitView::OnUpdatePeriod(CCmdUI* ui)
{
    const auto* kline = dynamic_cast<ChartUnit*>(GetChart(FXT_UNIT));
    ui->Enable(GetChart(FXT_UNIT) || (!IsCustomPage && GetChart(ZST_UNIT)));
    ui->SetCheck(kline && kline->GetPeriod() == PeriodToViewPeriod(ui->m_nID - CommandFirstPeriod));
}

void CUnitView::OnTemplate(int id)
{
    if (CUnit* kline = GetChart(FXT_UNIT); kline && id - CommandFirstTemplate < std::ssize(g_templates)) {
        kline->ProcessMsg(WM_UNIT_APPLYTEMPLATE, static_cast<WPARAM>(id - CommandFirstTemplate), 1);
        kline->ProcessMsg(WM_PAINT, 0, 0);
    }
}

static bool RemoveBinding(const CodeRecord& code)
{
    return std::erase_if(g_templateBinds, [&code](const TemplateBindRecord& bind) { return HaveSameCode(bind, code); }) > 0;
}

void CUnitView::OnManageTemplates()
{
    if (g_pageServices.manageTemplates)
        g_pageServices.manageTemplates(this);
}

void CUnitView::OnUpdateManageTemplates(CCmdUI* ui) { ui->Enable(g_pageServices.manageTemplates != nullptr); }

// The chart of this instrument is always shown with the template that is chosen here.
void CUnitView::OnBindTemplate()
{
    CUnit* kline = GetChart(FXT_UNIT);
    const CodeRecord* code = RecordOf(GetCurrentStock());
    const HWND page = m_hWnd; // a new login may close it meanwhile
    if (!kline || !code || !g_pageServices.bindTemplate || !g_pageServices.bindTemplate(this, *code) || !IsWindow(page))
        return;
    kline->ProcessMsg(WM_UNIT_APPLYTEMPLATE, static_cast<WPARAM>(FindBoundTemplate(RecordOf(GetCurrentStock()))), 0);
    kline->ProcessMsg(WM_PAINT, 0, 0);
}

void CUnitView::OnUnbindTemplate()
{
    CUnit* kline = GetChart(FXT_UNIT);
    const CodeRecord* code = RecordOf(GetCurrentStock());
    if (!kline || !code || !RemoveBinding(*code))
        return;
    SavePriBand();
    kline->ProcessMsg(WM_UNIT_TEMPLATESCHANGED, 0, 0);
}

void CUnitView::OnUpdateBinding(CCmdUI* ui)
{
    const bool isBound = FindBoundTemplate(RecordOf(GetCurrentStock())) >= 0;
    ui->Enable(GetChart(FXT_UNIT) && !g_templates.empty() && (ui->m_nID == CommandBindTemplate || isBound));
}

// ---- Both charts

void CUnitView::OnDrawLine(int id)
{
    if (ChartUnit* chart = FindChartToDrawOn(*this))
        chart->OnDrawLineCommand(id);
}

void CUnitView::OnUpdateDrawLine(CCmdUI* ui)
{
    const ChartUnit* chart = FindChartToDrawOn(*this);
    ui->Enable(chart && (ui->m_nID == CommandHideLines || chart->AreLinesShown()));
    ui->SetCheck(chart && (ui->m_nID == CommandHideLines ? !chart->AreLinesShown() : chart->GetDrawTool() == ui->m_nID));
}

// ---- Intraday

void CUnitView::OnUpdateIntraday(CCmdUI* ui) { ui->Enable(GetChart(ZST_UNIT) != nullptr); }

void CUnitView::OnYAxis(int id)
{
    CUnit* intraday = GetChart(ZST_UNIT);
    if (auto* chart = dynamic_cast<ChartUnit*>(intraday)) {
        chart->SetYAxisMode(id - CommandFirstIntradayAxis);
        intraday->ProcessMsg(WM_PAINT, 0, 0);
    }
}

static void ShowDays(CUnitView& page, CUnit& chart, int days)
{
    page.DropRequests(chart.UnitId);
    ShowEarlierDays(chart, days);
    page.AnswerFirst(CUnitView::Slots().set(static_cast<size_t>(chart.UnitId)));
}

void CUnitView::OnMultiDay(int id)
{
    if (CUnit* chart = GetChart(ZST_UNIT))
        ShowDays(*this, *chart, id - CommandFirstDayCount);
}

void CUnitView::OnLightningDays(int id)
{
    if (CUnit* chart = GetChart(TICKZST_UNIT))
        ShowDays(*this, *chart, id - CommandFirstLightningDayCount);
}

void CUnitView::OnUpdateMultiDay(CCmdUI* ui)
{
    ui->Enable(GetChart(ZST_UNIT) != nullptr);
    UpdateDayCountCommand(g_charts.today, ui);
}

void CUnitView::OnResetLightning()
{
    if (CUnit* chart = GetChart(TICKZST_UNIT))
        chart->ProcessMsg(WM_UNIT_RESETVIEW, 0, 0);
}

void CUnitView::OnUpdateLightning(CCmdUI* ui) { ui->Enable(GetChart(TICKZST_UNIT) != nullptr); }

void CUnitView::OnLightning() { ExecuteFunction(PageFunction, g_charts.isLightning ? FunctionIntraday : FunctionLightning); }

void CUnitView::OnIntradayAxis()
{
    g_charts.intradayAxis = (g_charts.intradayAxis + 1) % 3;
    SendToUnitViews(WM_UNIT_REPAINTALL);
}

void CUnitView::OnFlipAxis(int id)
{
    bool& isFlipped = id == CommandFlipIntraday ? g_charts.isIntradayFlipped : g_charts.isKlineFlipped;
    isFlipped = !isFlipped;
    SendToUnitViews(WM_UNIT_REPAINTALL);
}

void CUnitView::OnToggleMarks()
{
    g_charts.areTokensHidden = !g_charts.areTokensHidden;
    SendToUnitViews(WM_UNIT_REPAINTALL);
}

void CUnitView::OnUpdateFlipAxis(CCmdUI* ui)
{
    ui->SetCheck(ui->m_nID == CommandFlipIntraday ? g_charts.isIntradayFlipped : g_charts.isKlineFlipped);
}

static constexpr int overlayOfCommand[] = { OverlayMarketIndex, OverlayIndustryIndex, OverlayUnderlying };

void CUnitView::OnAutoOverlay(int id)
{
    g_charts.autoOverlays ^= overlayOfCommand[id - CommandFirstAutoOverlay];
    if (CUnit* chart = GetChart(ZST_UNIT))
        chart->ProcessMsg(WM_UNIT_AUTOOVERLAY, 0, 0);
}

void CUnitView::OnUpdateAutoOverlay(CCmdUI* ui)
{
    ui->Enable((!GetFocusUnit() || GetChart(ZST_UNIT)) && (ui->m_nID != CommandOverlayIndustry || g_state.hasBlockIndexes));
    ui->SetCheck((g_charts.autoOverlays & overlayOfCommand[ui->m_nID - CommandFirstAutoOverlay]) != 0);
}

// ---- Lists

void CUnitView::OnListGrid(int id)
{
    CUnit* list = GetFocusUnitOfType(GLHQ_UNIT);
    if (!list)
        return;
    if (id < CommandFirstListAction)
        list->ProcessMsg(WM_UNIT_LISTMODE, static_cast<WPARAM>(id - CommandFirstListMode), 0);
    else
        list->ProcessMsg(WM_UNIT_LISTCMD, static_cast<WPARAM>(id - CommandFirstListAction), 0);
}

void CUnitView::OnUpdateListGrid(CCmdUI* ui) { ui->Enable(GetFocusUnitOfType(GLHQ_UNIT) != nullptr); }

// ---- The page's instrument

bool CUnitView::GaveToGrid(int command)
{
    CUnit* grid = GetGridOfChosenRows();
    return grid && grid->ProcessMsg(WM_COMMAND, static_cast<WPARAM>(command), 0);
}

void CUnitView::OnOwnerBlocks() { SendToFrame(WM_SHOW_OWNER_BLOCKS, static_cast<WPARAM>(GetMeantStock())); }

void CUnitView::OnAddToBlock()
{
    if (!GaveToGrid(CommandAddToBlock))
        OpenAddToBlockDlgFor(GetMeantStock());
}

void CUnitView::OnAddToFavorites()
{
    if (!GaveToGrid(CommandAddToFavorites))
        AddCodeToFavorites(GetMeantStock());
    Invalidate();
}

void CUnitView::OnRemoveFromBlock()
{
    ShowWhichBlocksDlg(GetMeantStock());
    Invalidate();
}

void CUnitView::OnSendCode()
{
    if (!GaveToGrid(CommandSendInstrument))
        SendCodeToQj(GetMeantStock());
}

void CUnitView::OnInfoWorkshop() { PostFrameCommand(CommandInfoWorkshop); }

void CUnitView::OnMark(int id)
{
    CodeRecord* code = RecordOf(GetMeantStock());
    if (!code)
        return;
    const int mark = id - CommandRemoveMark;
    if (!ChangeCodeMark(this, code, mark))
        return;
    ForEachUnit([&](int slot, CUnit& unit) {
        if (UnitTypes[slot] == HQ_UNIT || UnitTypes[slot] == LOWHQ_UNIT || UnitTypes[slot] == GLHQ_UNIT)
            unit.ProcessMsg(WM_PAINT, 0, 0);
    });
}

// ---- Pages that turn by themselves, and paper

void CUnitView::OnAutoPage() { AutoPage = !AutoPage && ConfirmAutoPageTurn(this); }

void CUnitView::OnUpdateAutoPage(CCmdUI* ui) { ui->SetCheck(AutoPage); }
