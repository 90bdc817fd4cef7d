// The commands that a quote grid takes on whatever page it stands, and their check marks.

#include "data/grids/GridMenus.h"
#include "data/grids/HqGridUnit.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"

BEGIN_MESSAGE_MAP(CHqGridUnit, CCmdTarget)
    ON_COMMAND_RANGE(CommandAutoPage, CommandAutoPage, OnOwnCommand)
    ON_COMMAND_RANGE(CommandOwnerBlocks, CommandOwnerBlocks, OnOwnCommand)
    ON_COMMAND_RANGE(CommandPageUp, CommandPageDown, OnOwnCommand)
    ON_COMMAND_RANGE(CommandBatchOperate, CommandBatchOperate, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstColumnSet, CommandLastColumnSet, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstRegion, CommandLastRegion, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstClassification, CommandFirstClassification + SecondIndustries, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstTabSet, CommandFirstTabSet + TabSetCount * 100 - 1, OnTabCommand)
    ON_COMMAND_RANGE(CommandFirstMarket, CommandLastMarket, OnExtendedCommand)
    ON_COMMAND_RANGE(CommandFirstHongKongBlock, CommandLastHongKongBlock, OnExtendedCommand)
    ON_COMMAND_RANGE(CommandFirstSort, CommandLastSort, OnOwnCommand)
    ON_COMMAND_RANGE(CommandOpen, CommandRemoveFromShownBlock, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstCategory, CommandLastCategory, OnOwnCommand)
    ON_COMMAND_RANGE(CommandNextColumns, CommandNextColumns, OnOwnCommand)
    ON_COMMAND_RANGE(CommandExport, CommandExport, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstStatistics, CommandStatisticsSettings, OnOwnCommand)
    ON_COMMAND_RANGE(CommandRemoveMark, CommandLastMark, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstCompositeBlock, CommandLastCompositeBlock, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstClass0, CommandLastIndexBlock, OnOwnCommand)
    ON_COMMAND_RANGE(CommandFirstExtendedBlock, CommandRestoreColumnWidths, OnOwnCommand)
    ON_UPDATE_COMMAND_UI(CommandAutoPage, OnUpdateAutoPage)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstSort, CommandLastSort, OnUpdateSort)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstStatistics, CommandLastStatistics, OnUpdateStatistics)
    ON_UPDATE_COMMAND_UI_RANGE(CommandRemoveMark, CommandLastMark, OnUpdateMark)
    ON_UPDATE_COMMAND_UI_RANGE(CommandOpen, CommandRemoveFromShownBlock, OnUpdateRow)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstColumn, CommandInsertColumn - 1, OnUpdateColumnCmd)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstRegion, CommandLastRegion, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstMarket, CommandLastMarket, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstHongKongBlock, CommandLastHongKongBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstCategory, CommandLastCategory, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstCompositeBlock, CommandLastCompositeBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstClass0, CommandLastIndexBlock, OnUpdateCategory)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstExtendedBlock, CommandLastClass4, OnUpdateCategory)
END_MESSAGE_MAP()

// Extended markets have a host of their own; a program that started without any shows what it knows.
bool CheckHqForGrid(CWnd* owner)
{
    if (g_bDsConnected || g_state.isOffline || (g_state.hasExtendedMarkets && g_shell.connectExtendedHost && g_shell.connectExtendedHost())
        || g_bHqConnected)
        return true;
    ShowMessageBox(owner->m_hWnd, "请先连接到行情主站!", MB_ICONINFORMATION);
    return false;
}

void CHqGridUnit::OnExtendedCommand(int id)
{
    if (CheckHqForGrid(Host))
        OnCommand(id);
    g_commandWaitsForDsHost = id == CommandDsHostConnected && !g_bDsConnected;
}

void CHqGridUnit::OnTabCommand(int id)
{
    const int tab = id - CommandFirstTabSet;
    ProcessMsg(WM_GRID_TABITEM, static_cast<WPARAM>(tab / 100), tab % 100);
}

void CHqGridUnit::OnUpdateCategory(CCmdUI* ui)
{
    ui->Enable(true);
    ui->SetCheck(GetCategoryOfCommand(ui->m_nID) == GetCategory());
}

void CHqGridUnit::OnUpdateAutoPage(CCmdUI* ui) { ui->SetCheck(IsAutoPageOn()); }

void CHqGridUnit::OnUpdateSort(CCmdUI* ui)
{
    const GridSort& shown = m_grid.GetSort();
    const int number = ui->m_nID - CommandFirstSort + FunctionFirstSort;
    bool isShown = number == FunctionFirstSort && !shown.IsOn();
    for (const SortFunction& sort : GetSortFunctions())
        isShown = isShown || (sort.number == number && shown == GridSort { sort.column, sort.descending });
    ui->SetCheck(isShown);
}

void CHqGridUnit::OnUpdateStatistics(CCmdUI* ui) { ui->SetCheck(m_grid.HasStatisticsRow(ui->m_nID - CommandFirstStatistics)); }

void CHqGridUnit::OnUpdateMark(CCmdUI* ui)
{
    const int stock = GetMeantStock();
    const CodeRecord* code = stock >= 0 ? g_stockTable->GetCodeRecord(stock) : nullptr;
    ui->Enable(code && (ui->m_nID != CommandRemoveMark || code->mark));
    ui->SetCheck(code && ui->m_nID != CommandRemoveMark && code->mark == ui->m_nID - CommandRemoveMark);
}

void CHqGridUnit::OnUpdateRow(CCmdUI* ui)
{
    const bool hasRows = m_grid.GetRowCount() > 0;
    if (!ShowsGrid())
        ui->Enable(true);
    else if (ui->m_nID == CommandRemoveFromShownBlock)
        ui->Enable(hasRows && IsUserBlockCategory(m_grid.GetCategory(), m_grid.GetBlock()));
    else
        ui->Enable(hasRows && (ui->m_nID != CommandOpenInNewPage || m_isEmbedded));
}
