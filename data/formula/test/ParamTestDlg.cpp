/*
 * Lets the user pick a formula and a list of instruments, and shows the back-test figures with one
 * row per instrument. m_instruments keeps the instruments in the order they were added, while a
 * row carries its instrument's index as item data, so the link survives sorting. When instruments
 * are listed, a change of formula, mode, columns or instruments goes through ListInstruments,
 * which builds the rows anew without figures. Runs take their steps as row numbers, so rows must
 * not move meanwhile. Formulas are looked up afresh by the number kept in the combo box, which
 * makes a deleted one come back as null.
 */
#include "data/formula/test/ParamTestDlg.h"

#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/test/ResultColumns.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "modules/formulacalc/CalcInterface.h"
#include "data/pages/unit/UnitMessages.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace
{

constexpr size_t MostInstruments = 30000;
constexpr int ShortestWindow = 2;
constexpr int LongestWindow = 9999;

using RowValues = std::unordered_map<LPARAM, double>; // by the rows' data

bool IsShorter(const std::string& a, const std::string& b) { return a.size() < b.size(); }

// The largest first.
int CompareRows(LPARAM a, LPARAM b, LPARAM context)
{
    // The list control hands over just the item data of two rows, so the figures travel in the
    // context. With 5 for a and 3 for b the result is 0 - 1 = -1, and a goes first. at() throws on
    // an unknown key, so the map needs an entry for every row.
    const RowValues& values = *reinterpret_cast<const RowValues*>(context);
    return (values.at(a) < values.at(b)) - (values.at(a) > values.at(b));
}

} // namespace

BEGIN_MESSAGE_MAP(CParamTestDlg, CTestDlg)
    ON_MESSAGE(WM_UNIT_FORMULASCHANGED, OnFormulasChanged)
    ON_CBN_SELCHANGE(FormulaCombo, OnSystemChanged)
    ON_BN_CLICKED(UsageButton, OnUsageNote)
    ON_BN_CLICKED(EditButton, OnEditFormula)
    ON_BN_CLICKED(BestModeRadio, OnBestMode)
    ON_BN_CLICKED(SeveralModeRadio, OnSeveralMode)
    ON_BN_CLICKED(MoreColumnsButton, OnMoreColumns)
    ON_COMMAND_RANGE(CommandFirstSystemColumn, CommandLastColumn, OnToggleColumn)
    ON_BN_CLICKED(AddButton, OnAddInstruments)
    ON_BN_CLICKED(RemoveButton, OnRemoveInstruments)
    ON_BN_CLICKED(RemoveAllButton, OnRemoveAll)
    ON_BN_CLICKED(DetailButton, ShowStockDetail)
    ON_BN_CLICKED(ChartButton, OnPerfChart)
    ON_NOTIFY(LVN_COLUMNCLICK, ResultList, OnColumnClick)
    ON_NOTIFY(LVN_ITEMCHANGED, ResultList, OnRowChanged)
    ON_NOTIFY(NM_DBLCLK, ResultList, OnListDblClk)
END_MESSAGE_MAP()

void CParamTestDlg::DoDataExchange(CDataExchange* exchange)
{
    CTestDlg::DoDataExchange(exchange);
    DDX_Control(exchange, FormulaCombo, m_formulas);
    DDX_Text(exchange, WindowEdit, m_windowLength);
    // A window length outside 2 to 9999 makes UpdateData fail, and OnOK then ends before a run
    // starts. MFC wants the check right behind the exchange of the same control.
    DDV_MinMaxInt(exchange, m_windowLength, ShortestWindow, LongestWindow);
}

bool CParamTestDlg::OnInitDialog()
{
    CTestDlg::OnInitDialog();
    SetWindowText(IsSystemTest() ? "交易系统参数测试" : "条件选股参数测试");
    SetDlgItemText(KindLabel, IsSystemTest() ? "交易系统" : "条件选股");
    ShowDlgItem(ChartButton, IsSystemTest());
    ShowDlgItem(WindowLabel, !IsSystemTest());
    ShowDlgItem(WindowEdit, !IsSystemTest());
    for (const char* name : IsSystemTest() ? TradeTargetNames : ConditionTargetNames)
        m_targets.AddString(name);
    m_targets.SetCurSel(IsSystemTest() ? int { TotalReturn } : HighAverage);
    CheckDlgButton(CostsRadio, BST_CHECKED);
    CheckDlgButton(SeveralModeRadio, BST_CHECKED);

    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    SetRowIcon(m_list, InstrumentIcon);
    // m_isBestMode is still false here, so the flags follow the table of all figures. SetupColumns
    // below already reads them.
    for (const ResultColumn& column : GetColumnTable())
        m_showsColumn.push_back(column.isShownAtFirst);
    SetupColumns();
    FillFormulas(-1);
    return true;
}

bool CParamTestDlg::PreTranslateMessage(MSG* message)
{
    // Delete removes an instrument only while the list itself has the focus; in an edit control
    // the key must go on erasing text.
    if (message->message != WM_KEYDOWN || message->wParam != VK_DELETE || message->hwnd != m_list.m_hWnd)
        return CTestDlg::PreTranslateMessage(message);
    OnRemoveInstruments();
    return true;
}

void CParamTestDlg::UpdateControls()
{
    for (const int id : { FormulaCombo, EditButton, AddButton, RemoveButton, RemoveAllButton })
        EnableDlgItem(id, IsIdle());
    // During a run the button of the current mode stays enabled and the other is locked, so the
    // mode can't change under the run.
    EnableDlgItem(BestModeRadio, IsIdle() || m_isBestMode);
    EnableDlgItem(SeveralModeRadio, IsIdle() || !m_isBestMode);
    EnableDlgItem(TargetCombo, IsIdle() && m_isBestMode);
    EnableDlgItem(MoreColumnsButton, IsIdle() && !m_isBestMode);
    EnableDlgItem(ChartButton, IsIdle() && !m_isBestMode && !m_instruments.empty());
    EnableDlgItem(DetailButton, IsIdle() && GetRowInstrument(GetSelectedRow(m_list)));
    EnableDlgItem(UsageButton, GetFormula() && !GetFormula()->usageNote.empty());
    for (int i = 0; i < MostTestedParameters; ++i)
        EnableDlgItem(FirstParameterEdit + i, !m_isBestMode);
}

// With another formula, mode or list the figures go.
std::string CParamTestDlg::ReadSettings() const
{
    std::string all = ReadControls({ PeriodCombo, StartPicker, EndPicker, TargetCombo, CostsRadio, WindowEdit });
    for (int i = 0; i < MostTestedParameters; ++i)
        all += ReadControls({ FirstParameterEdit + i });
    return all;
}

// ---- The formula

const tag_INDEXINFO* CParamTestDlg::GetFormula() const
{
    const int row = m_formulas.GetCurSel();
    return row < 0 ? nullptr : g_formulas->GetIndexInfo(m_kind, static_cast<int>(m_formulas.GetItemData(row)));
}

bool CParamTestDlg::CheckFormula()
{
    // With no row selected this fails without a message. The message below is for a selected row
    // whose number no longer leads to a formula.
    if (GetFormula() || m_formulas.GetCurSel() < 0)
        return GetFormula();
    Refuse("该公式已被删除,请重新选择!");
    FillFormulas(-1);
    return false;
}

void CParamTestDlg::FillFormulas(int chosen)
{
    ListFormulaNames(chosen);
    OnSystemChanged();
}

void CParamTestDlg::ListFormulaNames(int chosen)
{
    m_formulas.ResetContent();
    // If the chosen number isn't in the list, as with -1 after a deletion, the first row is
    // selected. In an empty list the selection fails, and GetFormula returns null.
    int chosenRow = 0;
    for (const tag_INDEXINFO* formula : ListFormulas(m_kind)) {
        const int row = m_formulas.AddString(formula->code + "  - " + formula->name);
        m_formulas.SetItemData(row, static_cast<std::uintptr_t>(formula->number));
        if (formula->number == chosen)
            chosenRow = row;
    }
    m_formulas.SetCurSel(chosenRow);
}

void CParamTestDlg::OnSystemChanged()
{
    // Setting the selection from code sends no CBN_SELCHANGE, so FillFormulas calls this itself.
    ShowParamEdits();
    UpdateControls();
}

void CParamTestDlg::ShowParamEdits()
{
    // The exchange stores the new description and yields the old one in a single step. The edits
    // below are refilled even if both are equal, so callers that want to keep typed values must
    // compare first, as OnFormulasChanged does.
    const std::string before = std::exchange(m_shownFormula, DescribeFormula(GetFormula()));
    if (before != m_shownFormula && !m_instruments.empty())
        ListInstruments(); // the figures would pass for those of the formula that shows instead
    const tag_INDEXINFO* formula = GetFormula();
    for (int i = 0; i < MostTestedParameters; ++i) {
        const bool isUsed = formula && i < formula->parameterCount;
        ShowDlgItem(FirstParameterEdit + i, isUsed);
        if (isUsed)
            ShowParameter(i);
    }
}

void CParamTestDlg::ShowParameter(int parameter)
{
    const float value = GetFormula()->parameters[parameter].values[GetSpan().slot];
    // With IsShorter as the order, std::max picks the longer text, so a value that needs more than
    // two decimals isn't cut. On equal length it keeps its first argument, the one with two
    // decimals.
    SetDlgItemText(FirstParameterEdit + parameter, std::max(FormatDecimals(value, 2), FormatParameter(value), IsShorter));
}

void CParamTestDlg::OnUsageNote()
{
    if (const tag_INDEXINFO* formula = GetFormula())
        ShowUsageNote(this, formula->kind, formula->code);
}

void CParamTestDlg::OnEditFormula()
{
    const tag_INDEXINFO* formula = GetFormula();
    if (!formula)
        return;
    // After the editor returns, only this copy of the number is used, so nothing here depends on
    // the pointer outliving the edit.
    const int number = formula->number;
    if (EditFormula(m_kind, number, GetSpan().slot))
        FillFormulas(number);
}

// The dialog stays open beside the window of formulas. What was typed for another one stays.
LRESULT CParamTestDlg::OnFormulasChanged(WPARAM, LPARAM)
{
    // The number is read before the combo box is emptied. If the formula is gone, -1 leads to the
    // first row, whose description then differs from m_shownFormula.
    ListFormulaNames(GetFormula() ? GetFormula()->number : -1);
    if (DescribeFormula(GetFormula()) != m_shownFormula)
        OnSystemChanged();
    return 0;
}

void CParamTestDlg::SetMode(bool isBestMode)
{
    // A click on the mode that is already set ends here; going on would rebuild the columns and
    // throw away the figures.
    if (std::exchange(m_isBestMode, isBestMode) == isBestMode)
        return;
    SetupColumns();
    UpdateControls();
}

// ---- Columns

std::span<const ResultColumn> CParamTestDlg::GetColumnTable() const
{
    using Table = std::span<const ResultColumn>;
    if (m_isBestMode)
        return IsSystemTest() ? Table(BestSystemColumns) : Table(BestConditionColumns);
    return IsSystemTest() ? Table(SystemColumns) : Table(ConditionColumns);
}

std::vector<ResultColumn> CParamTestDlg::GetShownColumns() const
{
    const auto table = GetColumnTable();
    std::vector<ResultColumn> shown;
    for (size_t i = 0; i < table.size(); ++i) {
        // The flags belong to the table of all figures, so they are looked up only outside best
        // mode, where table and flags have the same length.
        if (m_isBestMode || m_showsColumn[i])
            shown.push_back(table[i]);
    }
    return shown;
}

void CParamTestDlg::SetupColumns()
{
    constexpr TestColumn names = { "品种名称", 106 };
    while (m_list.GetColumnCount() > 0)
        m_list.DeleteColumn(0);
    // The name takes column 0, so the shown column i stands at i + 1. WriteResult and
    // WriteAverages count their places on this.
    AppendColumn(m_list, names);
    for (const ResultColumn& column : GetShownColumns())
        AppendColumn(m_list, column.header);
    if (!m_instruments.empty())
        FillInstrumentRows();
}

void CParamTestDlg::OnMoreColumns()
{
    const auto table = GetColumnTable();
    CMenu menu;
    int command = GetFirstColumnCommand();
    // The optional columns are the last OptionalColumns entries of the table, and their commands
    // count up from the first one of this kind. OnToggleColumn turns a command back into the same
    // place.
    for (size_t i = table.size() - OptionalColumns; i < table.size(); ++i)
        menu.AppendMenu(m_showsColumn[i] ? MF_CHECKED : MF_UNCHECKED, command++, table[i].header.title);
    CRect button;
    GetDlgItem(MoreColumnsButton)->GetWindowRect(&button);
    menu.TrackPopupMenu(TPM_LEFTALIGN, button.left, button.bottom, this);
}

void CParamTestDlg::OnToggleColumn(int command)
{
    // For a condition, 9049 - 9048 = 1 means the second optional column, while 9041 gives -7 and
    // is refused, as the message map lets the commands of both kinds through.
    const int optional = command - GetFirstColumnCommand();
    if (optional < 0 || optional >= OptionalColumns || !IsIdle())
        return;
    m_showsColumn[m_showsColumn.size() - OptionalColumns + optional].flip();
    SetupColumns();
}

void CParamTestDlg::OnColumnClick(NMHDR* header, LRESULT*)
{
    const int column = reinterpret_cast<NMLISTVIEW*>(header)->iSubItem;
    // Sorting in mid-run would move rows that the run addresses by number, and some instruments
    // would be tested twice or not at all.
    if (!IsIdle() || column == 0)
        return;
    RowValues values;
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        values[static_cast<LPARAM>(m_list.GetItemData(row))] = text::ToDouble(m_list.GetItemText(row, column));
    // The lowest double keeps the average behind all instruments. OnPerfChart depends on that, as
    // it visits only as many rows as there are instruments.
    values[AverageRow] = std::numeric_limits<double>::lowest();
    m_list.SortItems(CompareRows, reinterpret_cast<LPARAM>(&values));
}

// ---- Instruments

void CParamTestDlg::FillInstrumentRows()
{
    m_list.SetFocus();
    ListInstruments();
}

void CParamTestDlg::ListInstruments()
{
    if (HasResult())
        ShowNoTest();
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    for (const int index : m_instruments) {
        const char* name = g_stockTable->GetNameByIndex(index);
        m_list.SetItemData(m_list.InsertItem(m_list.GetItemCount(), name ? name : "", 0), static_cast<std::uintptr_t>(index));
    }
    m_list.SetRedraw(true);
    // After the last of five rows is removed, m_focusRow is 4 and becomes 3, so the new last row
    // is selected. An empty list gives -1.
    m_focusRow = std::min(std::max(m_focusRow, 0), m_list.GetItemCount() - 1);
    SelectRow(m_list, m_focusRow);
    SetDlgItemInt(CountEdit, m_list.GetItemCount());
    UpdateControls();
}

const CodeRecord* CParamTestDlg::GetRowInstrument(int row) const
{
    // No selection is treated like the average row, so callers can pass on the result of
    // GetSelectedRow unchecked.
    const std::uintptr_t data = row < 0 ? AverageRow : m_list.GetItemData(row);
    return data == AverageRow ? nullptr : g_stockTable->GetCodeRecord(static_cast<int>(data));
}

void CParamTestDlg::AddInstruments(const IndexList& indexes)
{
    std::unordered_set<std::int16_t> known(m_instruments.begin(), m_instruments.end());
    for (const std::int16_t index : indexes) {
        // Instruments that are already listed are skipped, and so is whatever comes once 30000 are
        // reached, without a message. The size is tested first, so a full list leaves the set
        // alone.
        if (m_instruments.size() < MostInstruments && known.insert(index).second)
            m_instruments.push_back(index);
    }
    FillInstrumentRows();
}

// The rows keep their results.
void CParamTestDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    CTestDlg::Renumber(numberOf);
    for (std::int16_t& index : m_instruments)
        index = static_cast<std::int16_t>(numberOf(index));
    std::erase(m_instruments, -1);

    // From the last row up, so that a deletion doesn't shift the rows still to come.
    // ListInstruments would be no substitute, as it drops the figures.
    for (int row = m_list.GetItemCount(); row-- > 0;) {
        if (m_list.GetItemData(row) == AverageRow)
            continue;
        if (const int index = numberOf(static_cast<int>(m_list.GetItemData(row))); index >= 0)
            m_list.SetItemData(row, static_cast<std::uintptr_t>(index));
        else
            m_list.DeleteItem(row);
    }
    // Counted from m_instruments, because the list may hold the average row as well.
    SetDlgItemInt(CountEdit, static_cast<int>(m_instruments.size()));
}

void CParamTestDlg::OnAddInstruments()
{
    if (const IndexList chosen = ChooseInstruments(this); !chosen.empty())
        AddInstruments(chosen);
}

void CParamTestDlg::OnRemoveInstruments()
{
    const int row = GetSelectedRow(m_list);
    // The Delete key gets here even while the button is disabled, so the conditions are tested
    // again.
    if (!IsIdle() || row < 0 || m_list.GetItemData(row) == AverageRow)
        return;
    // Erased by value: once the list is sorted, the row number no longer tells the place in
    // m_instruments.
    std::erase(m_instruments, static_cast<std::int16_t>(m_list.GetItemData(row)));
    m_focusRow = row;
    FillInstrumentRows();
}

void CParamTestDlg::OnRemoveAll()
{
    m_instruments.clear();
    FillInstrumentRows();
}
