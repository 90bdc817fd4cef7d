#include "data/grids/GridView.h"

#include "data/grids/GridMenus.h"

#include "data/controls/HoverTipList.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"

namespace
{

const bool registered = RegisterWindowClass<CGridView>("CGridView");

// All grids count together, so that none takes the reply to another's question.
std::uint16_t g_requestCounter = 0;

constexpr std::uint32_t unitMessages[] = {
    WM_VRLN_HSCROLL, WM_VRLN_VSCROLL, WM_GRID_RELOAD, WM_GRID_COLUMNS_RESET, WM_GRID_SHOWCATEGORY, WM_PAGE_FUNCTION, WM_REFRESH_VIEWS, WM_UNIT_REPAINTALL,
    WM_GRID_SYNCTABS, WM_GRID_RESETTABS, WM_GRID_DEFAULTTAB, WM_GRID_RETURN, WM_GRID_TABITEM, WM_GRID_TABPAGE, WM_GRID_PANENOTICE, WM_GRID_SHOWLIST, WM_GRID_REFRESHPANE,
    WM_GRID_LISTREADY, WM_FORWARD_TO_GRID, WM_GRID_OPENBLOCK, WM_HEADERS_REFRESHED,
    WM_GRID_BLOCKCMD, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_RBUTTONUP, WM_PAGE_RELOAD, WM_MOUSEMOVE, WM_QUOTES_REFRESHED, WM_STATISTICS_REFRESHED,
};

} // namespace

BEGIN_MESSAGE_MAP(CGridView, CView)
    ON_WM_CREATE()
    ON_WM_DESTROY()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_MOUSEWHEEL()
    ON_MESSAGE(WM_SET_REQUEST_VIEW, OnGetRequestId)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_GRID_TITLECHANGED, OnTitleChanged)
    ON_MESSAGE(WM_FETCH_BROWSE_LIST, OnFetchRows)
    ON_COMMAND_RANGE(CommandAutoPage, CommandAutoPage, OnHostCommand)
    ON_COMMAND_RANGE(CommandOwnerBlocks, CommandOwnerBlocks, OnHostCommand)
    ON_COMMAND_RANGE(CommandPageUp, CommandPageDown, OnHostCommand)
    ON_COMMAND_RANGE(CommandBatchOperate, CommandBatchOperate, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstColumnSet, CommandLastColumnSet, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstRegion, CommandLastRegion, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstClassification, CommandFirstClassification + SecondIndustries, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstTabSet, CommandFirstTabSet + TabSetCount * 100 - 1, OnTabCommand)
    ON_COMMAND_RANGE(CommandFirstMarket, CommandLastMarket, OnExtendedCommand)
    ON_COMMAND_RANGE(CommandFirstHongKongBlock, CommandLastHongKongBlock, OnExtendedCommand)
    ON_COMMAND_RANGE(CommandFirstSort, CommandLastSort, OnHostCommand)
    ON_COMMAND_RANGE(CommandOpen, CommandRemoveFromShownBlock, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstCategory, CommandLastCategory, OnHostCommand)
    ON_COMMAND_RANGE(CommandNextColumns, CommandNextColumns, OnHostCommand)
    ON_COMMAND_RANGE(CommandExport, CommandExport, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstStatistics, CommandStatisticsSettings, OnHostCommand)
    ON_COMMAND_RANGE(CommandRemoveMark, CommandTextMark, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstCompositeBlock, CommandLastCompositeBlock, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstClass0, CommandLastIndexBlock, OnHostCommand)
    ON_COMMAND_RANGE(CommandFirstExtendedBlock, CommandRestoreColumnWidths, OnHostCommand)
    ON_COMMAND(CommandPrint, OnFilePrint)
    ON_COMMAND(CommandPrintDirect, OnFilePrintDirect)
    ON_COMMAND(CommandPrintPreview, OnFilePrintPreview)
    ON_UPDATE_COMMAND_UI(CommandAutoPage, OnUpdateAutoPage)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstSort, CommandLastSort, OnUpdateSort)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstStatistics, CommandLastStatistics, OnUpdateStatistics)
    ON_UPDATE_COMMAND_UI_RANGE(CommandRemoveMark, CommandTextMark, OnUpdateMark)
    ON_UPDATE_COMMAND_UI(CommandRemoveFromShownBlock, OnUpdateDelete)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstColumn, CommandInsertColumn - 1, OnUpdateColumn)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstRegion, CommandLastRegion, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstMarket, CommandLastMarket, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstHongKongBlock, CommandLastHongKongBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstCategory, CommandLastCategory, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstCompositeBlock, CommandLastCompositeBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstClass0, CommandLastIndexBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstExtendedBlock, CommandLastClass4, OnUpdateCategory)
END_MESSAGE_MAP()

CGridView::CGridView() : m_unit(std::make_unique<CHqGridUnit>(nullptr)) {}

CGridView::~CGridView() { g_viewList.RemoveView(this); }

int CGridView::OnCreate(CREATESTRUCT*)
{
    if (!m_unit->Create(false, this, 0))
        return -1;
    SetTimer(GridPageTimer, static_cast<unsigned>(g_settings.autoPageSeconds) * 1000);
    return 0;
}

void CGridView::OnInitialUpdate()
{
    CView::OnInitialUpdate();
    g_viewList.AddView("行情图", this);
    if (g_hoverTips)
        g_hoverTips->AddTool(this, {}, nullptr, 0);
    const CategoryChoice kept { g_settings.gridCategory, g_settings.gridCategory < 0 ? g_settings.gridBlock : -1 };
    m_unit->SwitchCategory(ClampStartCategory(kept));
}

void CGridView::OnDestroy()
{
    g_viewList.RemoveView(this);
    CView::Default();
}

void CGridView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    g_viewList.ActivateView(activate, this);
    if (activate) {
        SendToFrame(WM_SELECT_TOOLBAR, 0);
        NotifyViewActivate("Grid", "行情报价", {});
        m_unit->GetGrid().Redraw();
    }
    CView::OnActivateView(activate, activated, deactivated);
}

void CGridView::OnSize(unsigned, int width, int height)
{
    if (width > 0 && height > 0)
        m_unit->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, height));
}

void CGridView::OnDraw(CDC* dc)
{
    if (g_hoverTips)
        g_hoverTips->RemoveRegions(this);
    m_unit->ProcessMsg(WM_PAINT, reinterpret_cast<WPARAM>(dc), 0);
}

void CGridView::OnMarketsChanged()
{
    SendMessage(WM_GRID_RESETTABS);
    SendMessage(WM_GRID_RELOAD);
}

void CGridView::OnSettingsChanged()
{
    SetTimer(GridPageTimer, static_cast<unsigned>(g_settings.autoPageSeconds) * 1000);
    SendMessage(WM_PAGE_RELOAD);
}

bool CGridView::OpenCurrentInChart()
{
    m_unit->OpenCurrent(false);
    return true;
}

bool CGridView::RefreshLook()
{
    m_unit->Refresh();
    Invalidate();
    return true;
}

void CGridView::OnTimer(std::uintptr_t timer)
{
    if (g_viewList.ActiveView() == this)
        m_unit->ProcessMsg(WM_TIMER, timer, 0);
}

// ---- Input

void CGridView::OnKeyDown(unsigned key, unsigned, unsigned) { m_unit->OnKeyDown(static_cast<int>(key)); }

bool CGridView::OnMouseWheel(unsigned, short delta, CPoint)
{
    m_unit->OnKeyDown(delta < 0 ? VK_NEXT : VK_PRIOR);
    return true;
}

bool CGridView::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_CHAR && !m_isKeyWizardOpen) {
        if (OpenKeyGuyOnChar(*message, this, m_isKeyWizardOpen))
            return true;
        if (m_unit->ProcessMsg(WM_CHAR, message->wParam, 0))
            return true;
    }
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE && m_unit->ReturnToFirstTab())
        return true;
    if (g_hoverTips)
        g_hoverTips->RelayEvent(message);
    return CView::PreTranslateMessage(message);
}

LRESULT CGridView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (std::find(std::begin(unitMessages), std::end(unitMessages), message) != std::end(unitMessages)) {
        m_unit->ProcessMsg(message, wParam, lParam);
        return 1;
    }
    return CView::WindowProc(message, wParam, lParam);
}

// ---- Quotes

LRESULT CGridView::OnGetRequestId(WPARAM, LPARAM)
{
    g_nRequestId = MakeRequestId(&g_requestCounter, KindActiveView);
    m_requestIds[m_requestCount++ % m_requestIds.size()] = g_nRequestId;
    return 0;
}

LRESULT CGridView::OnQuoteReply(WPARAM channel, LPARAM)
{
    const std::uint16_t answered = channel <= 1 ? g_replies[channel].header.requestId : std::uint16_t {};
    if (answered && std::find(m_requestIds.begin(), m_requestIds.end(), answered) != m_requestIds.end())
        m_unit->OnQuoteReply(static_cast<int>(channel));
    return 0;
}

LRESULT CGridView::OnTitleChanged(WPARAM, LPARAM)
{
    const std::string title = m_unit->GetCategoryTitle();
    g_viewList.SetViewTitle(title, this);
    if (GetDocument())
        GetDocument()->SetTitle("行情图-" + title);
    return 0;
}

// ---- Commands

void CGridView::OnHostCommand(int id) { m_unit->ProcessMsg(WM_COMMAND, static_cast<WPARAM>(id), 0); }

// Extended markets have a host of their own; a program that started without any shows what it knows.
bool CheckHqForGrid(CWnd* owner)
{
    if (g_bDsConnected || g_state.isOffline || (g_state.hasExtendedMarkets && g_shell.connectExtendedHost && g_shell.connectExtendedHost())
        || g_bHqConnected)
        return true;
    ShowMessageBox(owner->m_hWnd, "请先连接到行情主站!", MB_ICONINFORMATION);
    return false;
}

void CGridView::OnExtendedCommand(int id)
{
    if (CheckHqForGrid(this))
        OnHostCommand(id);
    g_commandWaitsForDsHost = id == CommandDsHostConnected && !g_bDsConnected;
}

void CGridView::OnTabCommand(int id)
{
    const int tab = id - CommandFirstTabSet;
    m_unit->ProcessMsg(WM_GRID_TABITEM, static_cast<WPARAM>(tab / 100), tab % 100);
}

void CGridView::OnUpdateCategory(CCmdUI* ui)
{
    ui->Enable(true);
    ui->SetCheck(GetCategoryOfCommand(ui->m_nID) == m_unit->GetCategory());
}

void CGridView::OnUpdateAutoPage(CCmdUI* ui) { ui->SetCheck(m_unit->IsAutoPageOn()); }

void CGridView::OnUpdateSort(CCmdUI* ui)
{
    const GridSort& shown = m_unit->GetGrid().GetSort();
    const int number = ui->m_nID - CommandFirstSort + FunctionFirstSort;
    bool isShown = number == FunctionFirstSort && !shown.IsOn();
    for (const SortFunction& sort : GetSortFunctions())
        isShown = isShown || (sort.number == number && shown == GridSort { sort.column, sort.descending });
    ui->SetCheck(isShown);
}

void CGridView::OnUpdateStatistics(CCmdUI* ui) { ui->SetCheck(m_unit->GetGrid().HasStatisticsRow(ui->m_nID - CommandFirstStatistics)); }

void CGridView::OnUpdateMark(CCmdUI* ui)
{
    const int stock = GetCurrentStock();
    const CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
    ui->Enable(code != nullptr);
    ui->SetCheck(code && ui->m_nID != CommandRemoveMark && code->mark == ui->m_nID - CommandRemoveMark);
}

void CGridView::OnUpdateDelete(CCmdUI* ui)
{
    const CategoryChoice shown = m_unit->GetCategory();
    ui->Enable(IsUserBlockCategory(shown.category, shown.block) && m_unit->GetGrid().GetRowCount() > 0);
}

LRESULT CGridView::OnFetchRows(WPARAM list, LPARAM)
{
    auto* rows = reinterpret_cast<GridRowList*>(list);
    return rows && m_unit->GetGrid().FetchRows(*rows);
}
