#include "qzvframe/fund/ModifyParemWnd.h"

#include "platform/base/Text.h"
#include "platform/ui/Menu.h"
#include "qzvframe/fund/FundIds.h"
#include "qzvframe/fund/IndexWnd.h"
#include "qzvframe/fund/JijinWnd.h"
#include "qzvframe/fund/MultiIndexCal.h"
#include "qzvframe/fund/ParamDlg.h"

namespace
{

constexpr unsigned WM_SCREENING_ANSWER = 3033;
constexpr int FirstDataRow = 1;
constexpr int CellPadding = 20;
constexpr int ScrollBarRoom = 18;
constexpr int LeastNameWidth = 160;
constexpr char BadExpressionText[] = "执行语句不合法";

constexpr struct
{
    const char* title;
    int width;
} Columns[ConditionColumnCount] = { { "序号", 48 }, { "指标", 380 }, { "参数", 150 }, { "运算符", 150 }, { "数值", 100 } };

const char* ValueRule(int valueType)
{
    if (valueType == ValueText)
        return "文字中不能包含引号。";
    return valueType == ValueDate ? "请输入日期，如 2011-12-31。" : "请输入数字。";
}

} // namespace

BEGIN_MESSAGE_MAP(CModifyParemWnd, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_NOTIFY(NM_DBLCLK, ConditionGridId, OnDoubleClick)
    ON_NOTIFY(NM_RCLICK, ConditionGridId, OnRightClick)
    ON_COMMAND(CommandNewConditions, DeleteAllConditions)
    ON_COMMAND(CommandDeleteAllConditions, DeleteAllConditions)
    ON_COMMAND(CommandDeleteCondition, OnDeleteClicked)
    ON_COMMAND(CommandSaveTemplate, OnSaveTemplate)
    ON_COMMAND(CommandDeleteTemplate, OnDeleteTemplate)
    ON_COMMAND(CommandManageIndicators, OnManageIndicators)
    ON_COMMAND(CommandFetch, StartFetch)
    ON_COMMAND(CommandExport, OnExport)
    ON_MESSAGE(WM_SCREENING_ANSWER, OnAnswer)
END_MESSAGE_MAP()

CModifyParemWnd::CModifyParemWnd(const CJijinWnd& funds, CDisplayWnd& results)
    : CQzvPane("CModifyParemWnd"), m_funds(funds), m_results(results),
      m_defaults({ .checkBox = UseDefaultsId, .periodList = DefaultPeriodId, .datePicker = DefaultDateId })
{}

int CModifyParemWnd::OnCreate(CREATESTRUCT*)
{
    m_buttons.Create(
        this, { { CommandNewConditions, "新建条件" }, { CommandSaveTemplate, "保存方案" }, { CommandDeleteTemplate, "删除方案" } });
    m_defaults.Create(this);
    m_grid.Create({}, this, ConditionGridId);
    m_grid.SetFont(&PaneFont());
    m_bar.Create(this);
    m_link.Open(m_hWnd, WM_SCREENING_ANSWER);
    ResetGrid();
    return 0;
}

void CModifyParemWnd::OnSize(unsigned, int width, int height)
{
    const int top = m_defaults.Place(m_buttons.GetRight(), width);
    const int barTop = std::max(top, height - ButtonRowHeight);
    m_grid.MoveWindow(CRect(0, top, width, barTop));
    m_bar.MoveWindow(0, barTop, width, ButtonRowHeight);
    FitColumns();
}

void CModifyParemWnd::OnSaveTemplate() { m_indicators->SaveTemplate(); }

void CModifyParemWnd::OnDeleteTemplate() { m_indicators->DeleteTemplate(); }

void CModifyParemWnd::OnManageIndicators() { CMultiIndexCal(*m_indicators).DoModal(); }

// ---- Rows

void CModifyParemWnd::ResetGrid()
{
    ResetListGrid(m_grid, ConditionColumnCount);
    m_grid.SetEditable();
    for (int column = 0; column < ConditionColumnCount; ++column) {
        m_grid.SetItem(0, column, Columns[column].title, DT_CENTER);
        m_grid.SetColumnWidth(column, Columns[column].width);
    }
    FitColumns();
}

// The parameters of a formula with several members need more room than those of one indicator. In a narrow pane the
// names give way, so that operator and value stay in view.
void CModifyParemWnd::FitColumns()
{
    int width = m_grid.GetColumnWidth(ParameterColumn);
    for (int row = FirstDataRow; row < m_grid.GetRowCount(); ++row)
        width = std::max(width, PaneTextWidth(m_grid.GetItemText(row, ParameterColumn)) + CellPadding);
    m_grid.SetColumnWidth(ParameterColumn, width);

    int room = GetClientRect().Width() - ScrollBarRoom;
    for (const int column : { NumberColumn, ParameterColumn, OperatorColumn, ValueColumn })
        room -= m_grid.GetColumnWidth(column);
    m_grid.SetColumnWidth(NameColumn, std::clamp(room, LeastNameWidth, Columns[NameColumn].width));
}

void CModifyParemWnd::AddSystemIndicators(const std::vector<const SysIndicatorRec*>& indicators)
{
    for (const SysIndicatorRec* indicator : indicators)
        AddRow({ .condition = ConditionRecord(*indicator, m_defaults.GetPeriod(), m_defaults.GetDate()) });
}

void CModifyParemWnd::AddUserIndicators(const std::vector<const UserIndicator*>& indicators)
{
    for (const UserIndicator* indicator : indicators)
        AddRow({ .group = IndicatorGroup(*indicator, m_indicators->GetIndicators(), m_defaults.GetPeriod(), m_defaults.GetDate()) });
}

void CModifyParemWnd::AddRow(ConditionRow condition)
{
    if (std::ranges::count(m_rows, condition.Name(), &ConditionRow::Name) > 0)
        return;

    const int row = m_grid.InsertRow();
    m_grid.SetItem(row, NumberColumn, std::to_string(row), DT_CENTER);
    m_grid.SetItemText(row, NameColumn, condition.Name());
    m_grid.SetItemReadOnly(row, NameColumn);
    if (condition.HasDateCell()) {
        m_grid.SetDateCell(row, ParameterColumn, ReadDate(condition.condition->ParamText));
    } else {
        m_grid.SetItemText(row, ParameterColumn, condition.ShownParameters());
        m_grid.SetItemReadOnly(row, ParameterColumn);
    }
    m_grid.SetComboCell(row, OperatorColumn, OperatorNames());
    m_grid.SetFocusCell(row, NameColumn);
    FitColumns();

    m_rows.push_back(std::move(condition));
    m_bar.JoinAnew(static_cast<int>(m_rows.size()));
}

void CModifyParemWnd::DeleteCondition(std::string_view name)
{
    const auto found = std::ranges::find(m_rows, name, &ConditionRow::Name);
    if (found == m_rows.end())
        return;
    m_grid.DeleteRow(FirstDataRow + static_cast<int>(found - m_rows.begin()));
    m_rows.erase(found);
    for (int row = FirstDataRow; row < m_grid.GetRowCount(); ++row)
        m_grid.SetItemText(row, NumberColumn, std::to_string(row));
    m_bar.JoinAnew(static_cast<int>(m_rows.size()));
}

void CModifyParemWnd::DeleteAllConditions()
{
    m_rows.clear();
    ResetGrid();
    m_bar.JoinAnew(0);
}

ConditionRow* CModifyParemWnd::RowAt(int gridRow)
{
    const int index = gridRow - FirstDataRow;
    return index >= 0 && index < std::ssize(m_rows) ? &m_rows[index] : nullptr;
}

std::vector<std::string> CModifyParemWnd::NamesOf(bool usersOwn) const
{
    std::vector<std::string> names;
    for (const ConditionRow& row : m_rows) {
        if (row.group.has_value() == usersOwn)
            names.push_back(row.Name());
    }
    return names;
}

void CModifyParemWnd::OnDoubleClick(NMHDR* header, LRESULT*)
{
    const auto cell = *reinterpret_cast<NM_GRIDVIEW*>(header);
    ConditionRow* row = RowAt(cell.iRow);
    if (!row || row->HasDateCell() || (cell.iColumn != NameColumn && cell.iColumn != ParameterColumn))
        return;

    const std::span<ConditionRecord> records = row->Records();
    if (std::ranges::all_of(records, [](const ConditionRecord& record) { return record.ShownParameters().empty(); }))
        return;
    if (CParamDlg(this, row->group ? CParamDlg::Group : CParamDlg::Single, records).DoModal() != IDOK)
        return;
    m_grid.SetItemText(cell.iRow, ParameterColumn, row->ShownParameters());
    FitColumns();
}

void CModifyParemWnd::OnRightClick(NMHDR* header, LRESULT*)
{
    const int gridRow = reinterpret_cast<NM_GRIDVIEW*>(header)->iRow;
    const ConditionRow* row = RowAt(gridRow);
    if (!row)
        return;
    m_clickedName = row->Name();
    m_grid.SelectRow(gridRow);

    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandDeleteCondition, "删除当前指标");
    menu.AppendMenu(MF_STRING, CommandDeleteAllConditions, "删除全部指标");
    CPoint at;
    GetCursorPos(&at);
    menu.TrackPopupMenu(TPM_LEFTALIGN, at.x, at.y, this);
}

// ---- The run

void CModifyParemWnd::StartFetch()
{
    if (m_rows.empty())
        return ShowNotice(this, "请先选取指标!");
    const std::vector<FundInfoRecord> funds = m_funds.GetFundList();
    if (funds.empty())
        return ShowNotice(this, "基金数据为空!\n" + m_funds.WhyEmpty());

    if (m_link)
        m_link->Cancel();
    m_run.reset();
    if (!ReadGrid() || !CompileExpression())
        return;
    m_run.emplace(m_rows, funds);
    SendNextQuery();
}

// Takes over what the user has set in the cells.
bool CModifyParemWnd::ReadGrid()
{
    for (int gridRow = FirstDataRow; ConditionRow* row = RowAt(gridRow); ++gridRow) {
        if (row->HasDateCell())
            row->condition->ParamText = m_grid.GetItemText(gridRow, ParameterColumn);
        for (ConditionRecord& record : row->Records()) {
            if (record.ParamKind == DateParameter)
                record.ParamText = ShownDate(m_defaults.LastDayWithFigures(ReadDate(record.ParamText)));
        }
        if (row->HasDateCell())
            m_grid.SetDateCell(gridRow, ParameterColumn, ReadDate(row->condition->ParamText));
        else
            m_grid.SetItemText(gridRow, ParameterColumn, row->ShownParameters());

        const std::string operatorName = m_grid.GetItemText(gridRow, OperatorColumn);
        const auto comparison = CComparison::Parse(operatorName, m_grid.GetItemText(gridRow, ValueColumn), row->ValueType());
        if (!comparison) {
            m_grid.SetFocusCell(gridRow, ValueColumn);
            ShowNotice(this, text::Format("第%d个条件的数值不合法!\n%s", gridRow, ValueRule(row->ValueType())));
            return false;
        }
        row->comparison = *comparison;
    }
    return true;
}

bool CModifyParemWnd::CompileExpression()
{
    m_results.SetConditions({});
    const std::string typed = m_bar.GetExpression();
    if (typed.empty())
        return true;
    const std::optional<LogicalExpression> expression = ParseLogicalExpression(typed, static_cast<int>(m_rows.size()));
    if (!expression) {
        ShowNotice(this, BadExpressionText);
        return false;
    }
    return WriteExpressionScript(*expression);
}

bool CModifyParemWnd::WriteExpressionScript(const LogicalExpression& expression)
{
    const std::string name = NewScriptName();
    ExpressionScript script { .path = m_indicators->GetUserIndicators().ScriptPath(name) };
    for (const int gridRow : expression.ExprParamNumbers)
        script.conditionNames.push_back(RowAt(gridRow)->Name());
    m_results.SetConditions(script);
    return WriteScriptFile(this, script.path, BuildFunctionText(name, expression.ExprParamNumbers, expression.body));
}

void CModifyParemWnd::SendNextQuery()
{
    if (m_run->IsAnswered())
        FinishRun();
    else if (!m_run->SendNextQuery(m_link))
        m_run.reset();
}

LRESULT CModifyParemWnd::OnAnswer(WPARAM, LPARAM)
{
    if (m_run) {
        m_run->TakeAnswer(*m_link);
        SendNextQuery();
    }
    return 0;
}

void CModifyParemWnd::FinishRun()
{
    const Calculator calculator = MakeCalculator();
    const std::vector<ScreeningQuery> columns = m_run->TakeColumns(m_indicators->GetUserIndicators(), calculator);
    const std::string problems = JoinTexts(m_run->GetProblems(), "\n");
    m_run.reset();

    std::string error;
    if (!m_results.ShowResult(columns, calculator, error))
        ShowNotice(this, std::string(BadExpressionText) + "\n" + error);
    else if (!problems.empty())
        ShowNotice(this, "以下指标没有取得数值:\n" + problems);
}
