/*
 * Turns the columns of a screening run into a grid with one row for each fund that passes, and a
 * line below with the counts. ShowResult resets the grid, leaves out funds without a value, puts
 * the others through the expression script if there is one, and only then adds columns and rows.
 * SetConditions therefore has to come before ShowResult. The columns run in parallel: a place in
 * one column's Funds stands for the same fund in the others. m_tables ties the shown result to
 * TakeNewTables, which tells the user when newer tables have arrived.
 */
#include "qzvframe/fund/DisplayWnd.h"

#include "modules/api/ReportTables.h"
#include "platform/base/Text.h"
#include "qzvframe/common/ExcelExport.h"
#include "qzvframe/fund/FundIds.h"

namespace
{

constexpr int StatusHeight = 22;
constexpr int StatusMargin = 8;
constexpr double Percent = 100;

constexpr char KeyField[] = "T006"; // the terminal's key of a fund; not every table has it

enum Column { SerialColumn, IdColumn, ShortNameColumn, FirstValueColumn };

// The size comes from the enum above, so a new leading column needs an entry here as well; without
// one its title would be a null pointer.
constexpr struct
{
    const char* title;
    int width;
} LeadingColumns[FirstValueColumn] = { { "序号", 80 }, { "基金ID", 100 }, { "简称", 100 } };

// Returns places rather than funds, since one place reads the same fund from each column. There
// must be at least one column. Where two columns hold "", "3" and "", "", only place 1 is
// returned.
std::vector<size_t> FundsWithValues(std::span<const ScreeningQuery> columns)
{
    std::vector<size_t> places;
    for (size_t place = 0; place < columns.front().Funds.size(); ++place) {
        if (std::ranges::any_of(columns, [place](const ScreeningQuery& column) { return !column.Funds[place].ValueText.empty(); }))
            places.push_back(place);
    }
    return places;
}

// To the script a condition is true where the fund has a value for it.
std::optional<std::vector<size_t>> FundsThatPass(
    std::span<const ScreeningQuery> columns, const ExpressionScript& script, const Calculator& calculator, std::string& error)
{
    const std::vector<size_t> candidates = FundsWithValues(columns);
    if (script.path.empty())
        return candidates;

    // One call for each candidate, with one text for each condition in the order of
    // conditionNames. Two conditions and 30 candidates make 30 calls of two parameters; a missing
    // value goes in as empty text.
    ScriptCalls calls(candidates.size());
    for (const std::string& name : script.conditionNames) {
        const ScreeningQuery& column = *std::ranges::find(columns, name, &ScreeningQuery::Name);
        for (size_t call = 0; call < calls.size(); ++call)
            calls[call].push_back(MakeParameter(ValueText, column.Funds[candidates[call]].ValueText));
    }
    const auto outcomes = RunScript(calculator, script.path, calls, CalcText, error);
    // Empty braces give an optional without a value, which keeps a failed script apart from one
    // that no fund passed: that one returns an empty list.
    if (!outcomes)
        return {};

    std::vector<size_t> passed;
    for (size_t call = 0; call < outcomes->size(); ++call) {
        const CalcOutcome& outcome = (*outcomes)[call];
        // One failed call gives up the whole result, including the funds that had already passed.
        if (!outcome.error.empty()) {
            error = outcome.error;
            return {};
        }
        // Any text counts as true, even "0"; only an empty one is false. The call number is turned
        // back into a place in Funds.
        if (!outcome.value.text.empty())
            passed.push_back(candidates[call]);
    }
    return passed;
}

} // namespace

BEGIN_MESSAGE_MAP(CDisplayWnd, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_NOTIFY(NM_CLICK, ResultGridId, OnSorted)
    ON_NOTIFY(NM_DBLCLK, ResultGridId, OnOpenFund)
END_MESSAGE_MAP()

int CDisplayWnd::OnCreate(CREATESTRUCT*)
{
    m_grid.Create({}, this, ResultGridId);
    m_grid.SetFont(&PaneFont());
    m_grid.SetHeaderSort();
    m_status.Create({}, WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE, {}, this, ResultStatusId);
    m_status.SetFont(&PaneFont());
    InitGrid();
    return 0;
}

void CDisplayWnd::OnSize(unsigned, int width, int height)
{
    // In a pane lower than the status line the grid gets height 0 instead of a negative one.
    const int statusTop = std::max(0, height - StatusHeight);
    m_grid.MoveWindow(0, 0, width, statusTop);
    m_status.MoveWindow(StatusMargin, statusTop, std::max(0, width - StatusMargin), StatusHeight);
}

// ShowResult begins with this, so wherever it returns early it leaves the three leading titles,
// zero counts and no edition to watch.
void CDisplayWnd::InitGrid()
{
    ResetListGrid(m_grid, FirstValueColumn);
    m_grid.hint = "双击左侧的指标作为条件，勾选基金，再点“提取数据”。";
    for (int column = 0; column < FirstValueColumn; ++column) {
        m_grid.SetItem(0, column, LeadingColumns[column].title, DT_CENTER);
        m_grid.SetColumnWidth(column, LeadingColumns[column].width);
    }
    ShowCounts(0, 0);
    m_tables = 0;
}

void CDisplayWnd::ShowCounts(size_t selected, size_t total)
{
    // 5 of 20 give 25.00%. A total of 0 is caught first because it would be the divisor.
    const double share = total == 0 ? 0 : Percent * static_cast<double>(selected) / static_cast<double>(total);
    m_status.SetWindowText(text::Format("选中数量:%zu,总数:%zu,选中比例:%0.2f%%", selected, total, share));
}

bool CDisplayWnd::ShowResult(std::span<const ScreeningQuery> columns, const Calculator& calculator, std::string& error)
{
    InitGrid();
    if (columns.empty())
        return true;
    const auto passed = FundsThatPass(columns, m_script, calculator, error);
    if (!passed)
        return false;
    // From here on an empty grid means that no fund passed, so the instructions set by InitGrid no
    // longer fit.
    m_grid.hint = "没有符合条件的基金";

    for (const ScreeningQuery& column : columns)
        m_grid.InsertColumn(column.Name);
    const std::vector<FundValueRecord>& funds = columns.front().Funds;
    for (const size_t place : *passed) {
        const int row = m_grid.InsertRow();
        m_grid.SetItem(row, SerialColumn, std::to_string(row), DT_CENTER);
        m_grid.SetItem(row, IdColumn, funds[place].Key, DT_LEFT);
        m_grid.SetItem(row, ShortNameColumn, funds[place].Label, DT_LEFT);
        int gridColumn = FirstValueColumn;
        for (const ScreeningQuery& column : columns)
            m_grid.SetItem(row, gridColumn++, column.Funds[place].ValueText, column.IsFigure ? DT_RIGHT : DT_LEFT);
    }
    m_grid.AutoSizeColumns();
    // The total includes funds without any value, so the share is that of the whole list. If none
    // passed, both counts are 0.
    ShowCounts(passed->size(), passed->empty() ? 0 : funds.size());
    // One column of latest figures is enough for the result to age with the tables; otherwise 0
    // keeps TakeNewTables silent.
    m_tables = std::ranges::any_of(columns, &ScreeningQuery::IsLatest) ? GetTableEdition() : 0;
    return true;
}

// The funds stay as the user has sorted them until he asks for others.
void CDisplayWnd::TakeNewTables()
{
    if (m_tables == 0 || m_tables == GetTableEdition())
        return;
    m_tables = 0; // it is said once
    m_status.SetWindowText(m_status.GetWindowText() + "  已有新数据，点“提取数据”更新");
}

// Sorting moves whole rows; a row's number says where it stands.
void CDisplayWnd::OnSorted(NMHDR* header, LRESULT*)
{
    const int firstRow = m_grid.GetFixedRowCount();
    // A click on a fund's row changes no order; only one in the fixed rows calls for new numbers.
    if (reinterpret_cast<const NM_GRIDVIEW*>(header)->iRow >= firstRow)
        return;
    for (int row = firstRow; row < m_grid.GetRowCount(); ++row)
        m_grid.SetItemText(row, SerialColumn, std::to_string(row));
}

void CDisplayWnd::OnOpenFund(NMHDR* header, LRESULT*)
{
    const int row = reinterpret_cast<const NM_GRIDVIEW*>(header)->iRow;
    if (row < m_grid.GetFixedRowCount() || row >= m_grid.GetRowCount())
        return;
    // The grid holds the id, but OpenInstrument is given KeyField, so a query by id has to fetch
    // that first. If it fails, nothing opens.
    const std::string fund[] = { m_grid.GetItemText(row, IdColumn) };
    const FilterPair filters[] = { MakeFilter("T001", fund) };
    CReportLink link;
    link.Open(m_hWnd, 0);
    if (link && link->SendWait(MakeQuery({ KeyField }, std::to_string(FundTable)), filters))
        OpenInstrument(link->TextOf(0, KeyField));
}

void CDisplayWnd::ExportToExcel(bool isFetching) { ExportGrid(this, m_grid, isFetching, "基金数据", "基金横比数据"); }
