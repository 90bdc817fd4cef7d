/*
 * Lists the editable parameters of the given condition records in a two-column grid and writes the
 * chosen values back on OK. OnInitDialog lets AddRowsOf turn each record into rows, and AddRow
 * notes for each row a pointer to the text that it edits. OnOK walks rows and pointers in step, so
 * both must stay in the same order, and the records must outlive the dialog.
 */
#include "qzvframe/fund/ParamDlg.h"

#include "qzvframe/common/QzvPane.h"
#include "qzvframe/common/ReportPeriod.h"
#include "qzvframe/fund/FundIds.h"

#include <ranges>

namespace
{

constexpr int ParameterDialog = 2726;
constexpr int Margin = 8;
constexpr int ScrollBarRoom = 18;

enum Column { TitleColumn, ChoiceColumn, ColumnCount };
constexpr int ChoiceColumnWidth = 130;

std::vector<std::string> PeriodWords()
{
    std::vector<std::string> words;
    for (const ReportQuarter& quarter : ReportQuarters | std::views::reverse)
        words.emplace_back(quarter.word);
    return words;
}

} // namespace

CParamDlg::CParamDlg(CWnd* parent, Mode mode, std::span<ConditionRecord> records)
    : CDialog(ParameterDialog, parent), m_mode(mode), m_records(records)
{}

bool CParamDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CRect button;
    GetDlgItem(IDOK)->GetWindowRect(&button);
    ScreenToClient(&button);
    const CRect place(Margin, Margin, button.right, button.top - Margin);
    m_grid.Create(place, this, ParameterGridId);
    m_grid.SetFont(&PaneFont());

    ResetListGrid(m_grid, ColumnCount);
    m_grid.SetEditable();
    m_grid.SetItem(0, TitleColumn, "参数名", DT_CENTER);
    m_grid.SetItem(0, ChoiceColumn, "参数值", DT_CENTER);
    // The titles get what is left: in a grid 400 wide, 400 - 130 - 18 = 252, so that a vertical
    // scroll bar doesn't cover the values.
    m_grid.SetColumnWidth(TitleColumn, place.Width() - ChoiceColumnWidth - ScrollBarRoom);
    m_grid.SetColumnWidth(ChoiceColumn, ChoiceColumnWidth);
    for (ConditionRecord& record : m_records)
        AddRowsOf(record);
    return true;
}

// Gives between none and three rows: a period takes two, a date one, and a list of choices may
// follow whatever the kind of parameter is.
void CParamDlg::AddRowsOf(ConditionRecord& record)
{
    const std::string whose = m_mode == Group ? "(" + record.IndicatorName() + ")" : "";
    if (record.ParamKind == PeriodParameter) {
        m_grid.SetComboCell(AddRow("年度" + whose, record.ParamText), ChoiceColumn, OfferedYears());
        m_grid.SetComboCell(AddRow("季度" + whose, record.PeriodWord), ChoiceColumn, PeriodWords());
    } else if (record.ParamKind == DateParameter) {
        m_grid.SetDateCell(AddRow("日期" + whose, record.ParamText), ChoiceColumn, ReadDate(record.ParamText));
    }
    if (const std::vector<std::string> options = record.ChoiceOptions(); !options.empty())
        m_grid.SetComboCell(AddRow(record.ChoiceIndex == RankChoice ? "名次" : "报表类型", record.ChoiceText), ChoiceColumn, options);
}

// The value is taken by reference because its address is kept; with a copy, OnOK would write to a
// text that is gone.
int CParamDlg::AddRow(const std::string& name, std::string& value)
{
    const int row = m_grid.InsertRow();
    m_grid.SetItem(row, TitleColumn, name, DT_LEFT);
    m_grid.SetItem(row, ChoiceColumn, value, DT_LEFT);
    m_values.push_back(&value);
    return row;
}

void CParamDlg::OnOK()
{
    int row = m_grid.GetFixedRowCount();
    for (std::string* value : m_values)
        *value = m_grid.GetItemText(row++, ChoiceColumn);
    EndDialog(IDOK);
}
