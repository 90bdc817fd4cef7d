// The user changes which columns show, their order and their widths. All grids share them.

#include "data/grids/GridMenus.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/ids/GridCommands.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"

#include <algorithm>

// Column changes made from the title menu, asked for and applied. ShowColumnMenu notes in
// m_menuColumn which title was clicked, and OnUpdateColumnCommand and OnColumnCommand work on that
// column afterwards. The column lists and widths lie in the settings that all grids share, so a
// change is saved with KeepGridColumnSettings and then the host is refreshed. Restoring the order
// or the widths touches every quote table, so it is asked first; the question starts on No, and
// only Yes goes on.
static bool IsAgreed(HWND owner, const char* question)
{
    return ShowMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

bool ResetColumnOrder(HWND owner)
{
    if (!IsAgreed(owner, "您确定将所有的行情报价表的栏目顺序恢复到缺省顺序吗?"))
        return false;
    RestoreColumnOrder();
    return true;
}

bool ResetColumnWidth(HWND owner)
{
    if (!IsAgreed(owner, "您确定将所有行情报价表的栏目宽度恢复到缺省宽度吗?"))
        return false;
    RestoreColumnWidths();
    return true;
}

ColumnChoice CHqGrid::GetColumnChoice() const
{
    return { .kind = m_kind,
        .set = m_columnSet,
        .market = MarketNumber(),
        .isWarrants = IsHongKongWarrants(),
        .hasFullFlow = g_HostOptions.secondCodeSetPush != 0 };
}

void CHqGrid::ShowColumnMenu(CPoint at)
{
    const int place = ColumnAtPoint(at);
    if (place < FixedColumns)
        return;
    // The place counts the columns on the screen, while the list also holds those scrolled out on
    // the left. Place 5 with a first column of 3 is entry 8 of the list.
    m_menuColumn = m_firstColumn + place;
    m_host.RunMenu(BuildColumnMenu(GetColumnChoice()), at);
    ClearMarks();
}

void CHqGrid::OnColumnCommand(int command)
{
    if (command == CommandRestoreColumnOrder || command == CommandRestoreColumnWidths) {
        const HWND owner = m_host.GetWindow()->m_hWnd;
        if (command == CommandRestoreColumnOrder ? ResetColumnOrder(owner) : ResetColumnWidth(owner))
            m_host.Refresh();
        return;
    }
    const int list = GetUserListOf(GetColumnChoice());
    const size_t position = static_cast<size_t>(m_menuColumn);
    if (list < 0 || m_menuColumn < FixedColumns)
        return;
    ColumnList& columns = GetGridColumnSettings().lists[static_cast<size_t>(list)];
    if (position >= columns.size())
        return;
    const auto here = columns.begin() + m_menuColumn;
    if (command == CommandInsertColumn) {
        if (columns.size() >= ColumnListMaximum) {
            ShowMessageBox(m_host.GetWindow()->m_hWnd, "超过最大栏目数的限制,不能再插入栏目.", MB_ICONWARNING);
            return;
        }
        columns.insert(here, *here); // to be replaced by a choice
    } else if (command == CommandDeleteColumn) {
        // One column that scrolls has to stay: its title opens the menu with which columns are added again.
        if (*here == FinanceColumn || columns.size() <= FixedColumns + 1) {
            ShowMessageBox(m_host.GetWindow()->m_hWnd, "此栏目不能删除.", MB_ICONWARNING);
            return;
        }
        columns.erase(here);
    } else {
        const std::int16_t chosen = static_cast<std::int16_t>(command - CommandFirstColumn);
        // Choosing a column that is already in the list swaps the two, so the choice makes no
        // second copy and loses no column. With A B C after the fixed columns and the menu on A,
        // choosing C gives C B A, while a new D gives D B C. The fixed columns are left out of the
        // search and keep their places.
        const auto elsewhere = std::find(columns.begin() + FixedColumns, columns.end(), chosen);
        if (elsewhere != columns.end())
            std::iter_swap(here, elsewhere);
        else
            *here = chosen;
    }
    KeepGridColumnSettings();
    m_host.Refresh();
}

void CHqGrid::OnUpdateColumnCommand(CCmdUI* ui) const
{
    const int column = ui->m_nID - CommandFirstColumn;
    // Inserting and deleting have numbers from CommandInsertColumn up and stay enabled. Of the
    // columns, only the one already at this place is disabled, since choosing it would change
    // nothing.
    ui->Enable(ui->m_nID >= CommandInsertColumn || column != GetColumnIdAt(m_menuColumn));
    if (ui->m_nID >= CommandInsertColumn)
        return;
    ui->SetCheck(HasColumn(column));
    ui->SetText(GetColumnTitle(column, false)); // its title in this grid
}
