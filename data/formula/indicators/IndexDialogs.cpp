/*
 * Implements the dialogs for adjusting a formula's parameters, reading its usage note and choosing
 * the indicator that ranks a report. The parameter dialog lends the formula trial values through a
 * guard and has the chart redraw after each change; the values are stored only on OK. The note
 * dialog must be given its formula before it opens. The ranking dialog stores the chosen values
 * for the day slot and leaves number and values in m_entry for its caller.
 */
#include "data/formula/indicators/IndexDialogs.h"

#include "data/formula/indicators/FormulaTree.h"
#include "data/pages/SpecialCharts.h"

namespace
{

enum Control { FormulaList = 1254, FormPlace = 1409, DefaultsButton = 1617, DeleteButton = 1624, NoteEdit = 1996 };

std::string MakeCaption(int kind, const std::string& shortName, const char* subject)
{
    // Conditions and special charts share the last name: "MA" with the subject "用法" becomes
    // "[MA]指标用法".
    const char* kindName = kind == SystemFormula ? "交易系统指示" : kind == ColorBarFormula ? "五彩K线指示" : "指标";
    return "[" + shortName + "]" + kindName + subject;
}

} // namespace

// ---- Parameters

BEGIN_MESSAGE_MAP(CIndexParamDlg, CDialog)
    ON_MESSAGE(WM_INDEXPARAM_CHANGED, OnParametersChanged)
    ON_BN_CLICKED(DefaultsButton, OnRestoreDefaults)
    ON_BN_CLICKED(DeleteButton, OnDeleteIndicator)
END_MESSAGE_MAP()

void CIndexParamDlg::SetIndex(int kind, int number, int slot, CWnd* owner)
{
    m_formula = g_formulas ? g_formulas->GetIndexInfo(kind, number) : nullptr;
    m_slot = slot;
    // Only the window handle is kept; the redraw messages and the delete key go there.
    m_chart = owner ? owner->m_hWnd : 0;
}

bool CIndexParamDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowDlgItem(DeleteButton, m_formula && (m_formula->kind == SystemFormula || m_formula->kind == ColorBarFormula));
    EnableDlgItem(DefaultsButton, m_formula && m_formula->parameterCount > 0);
    if (!m_formula)
        return true;
    SetWindowText(MakeCaption(m_formula->kind, m_formula->code, "参数调整"));
    // The guard has to exist before the form can report a change, because OnParametersChanged uses
    // it unchecked.
    m_trial.emplace(*m_formula, m_slot);
    m_form.CreateOver(*this, FormPlace, this);
    m_form.SetIndex(m_formula->kind, m_formula->number, m_slot);
    GotoDlgCtrl(m_formula->parameterCount > 0 ? m_form.GetFirstChild() : GetDlgItem(IDOK));
    return false;
}

LRESULT CIndexParamDlg::OnParametersChanged(WPARAM, LPARAM)
{
    m_trial->Set(m_form.GetValues());
    TellChart();
    return 0;
}

// Sent, not posted: the chart has handled the change before this returns, while the guard is in
// the state that the caller gave it.
void CIndexParamDlg::TellChart() const { ::SendMessage(m_chart, WM_INDEXPARAM_CHANGED, 0, 0); }

void CIndexParamDlg::OnOK()
{
    // The guard must go first. When it goes it puts the user's former values back, and would undo
    // what KeepParameterValues stores below.
    m_trial.reset();
    if (m_formula)
        KeepParameterValues(*m_formula, m_slot, m_form.GetValues());
    EndDialog(IDOK);
}

void CIndexParamDlg::OnCancel()
{
    // Here, too, the guard goes first, so that the chart redraws with the user's own values and
    // not with the trial ones.
    m_trial.reset();
    TellChart();
    EndDialog(IDCANCEL);
}

void CIndexParamDlg::OnRestoreDefaults()
{
    // Places beyond the formula's own parameters stay 0, as ParameterValues demands.
    ParameterValues standard {};
    for (int i = 0; i < m_formula->parameterCount; ++i)
        standard[i] = m_formula->parameters[i].standard;
    m_form.SetIndex(m_formula->kind, m_formula->number, m_slot, false, true, standard.data());
    // Carries the standard values on into the guard and the chart. They are still a trial that
    // Cancel takes back.
    OnParametersChanged(0, 0);
}

void CIndexParamDlg::OnDeleteIndicator()
{
    ::PostMessage(m_chart, WM_KEYDOWN, VK_DELETE, 0);
    // The posted key waits in the queue until this handler is done, so the chart sees it only
    // after the guard is gone and the user's values are back.
    OnCancel();
}

// ---- Usage

void CIndexNoteDlg::SetIndex(int kind, std::string_view shortName)
{
    const tag_INDEXINFO* formula = kind == SpecialChartKind ? FindSpecialChart(shortName) : g_formulas->GetIndexInfo(kind, shortName);
    // An unknown name leaves caption and note as they are; the dialog then opens with its own
    // title and no text.
    if (!formula)
        return;
    m_caption = MakeCaption(kind, formula->code, "用法");
    m_note = GetUsageNote(formula);
}

void CIndexNoteDlg::SetIndexByNumber(int kind, int number, bool isSpecial)
{
    // A special chart's number is its index in GetSpecialCharts. One out of range is ignored and
    // never looked up among the engine's formulas.
    if (isSpecial && number >= 0 && number < std::ssize(GetSpecialCharts()))
        SetIndex(SpecialChartKind, GetSpecialCharts()[number].code);
    else if (const tag_INDEXINFO* formula = isSpecial ? nullptr : g_formulas->GetIndexInfo(kind, number))
        SetIndex(kind, formula->code);
}

bool CIndexNoteDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (!m_caption.empty())
        SetWindowText(m_caption);
    SetDlgItemText(NoteEdit, "\r\n" + m_note);
    GetDlgItem(IDOK)->SetFocus();
    return false;
}

void ShowUsageNote(CWnd* owner, int kind, std::string_view shortName)
{
    CIndexNoteDlg note(owner);
    note.SetIndex(kind, shortName);
    note.DoModal();
}

// ---- Ranking

BEGIN_MESSAGE_MAP(CSortIndexDlg, CDialog)
    ON_NOTIFY(LVN_ITEMCHANGED, FormulaList, OnItemChanged)
END_MESSAGE_MAP()

void CSortIndexDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, FormulaList, m_list); }

bool CSortIndexDlg::OnInitDialog()
{
    constexpr int codeWidth = 100, nameWidth = 130;
    CDialog::OnInitDialog();
    m_form.CreateOver(*this, FormPlace);
    m_images = MakeListIcons({ FolderIcon });
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "指标名称", LVCFMT_LEFT, codeWidth);
    m_list.InsertColumn(1, "中文名称", LVCFMT_LEFT, nameWidth);
    m_formulas = ListFormulas(IndicatorFormula);
    // Row and index in m_formulas are the same, and GetChosen depends on that: the list must not
    // be sorted on its own.
    for (const tag_INDEXINFO* formula : m_formulas)
        m_list.SetItemText(m_list.InsertItem(m_list.GetItemCount(), formula->code, 0), 1, formula->name);
    SelectRow(m_list, 0);
    // Needed for an empty list, where no row changes: it disables OK.
    OnItemChanged(nullptr, nullptr);
    return true;
}

// While the selection moves from one row to another, the list may report a state with none
// selected; -1 then becomes row 0 instead of a bad index.
tag_INDEXINFO* CSortIndexDlg::GetChosen() const { return m_formulas.empty() ? nullptr : m_formulas[std::max(GetSelectedRow(m_list), 0)]; }

void CSortIndexDlg::OnItemChanged(NMHDR*, LRESULT*)
{
    const tag_INDEXINFO* formula = GetChosen();
    m_form.SetIndex(IndicatorFormula, formula ? formula->number : -1, DaySlot);
    EnableDlgItem(IDOK, formula != nullptr);
}

void CSortIndexDlg::OnOK()
{
    tag_INDEXINFO* formula = GetChosen();
    if (!formula)
        return;
    // Starts from a fresh entry, so the period is the day, which suits the day slot of the values.
    m_entry = { .number = formula->number };
    m_form.GetParams(m_entry.values.data());
    KeepParameterValues(*formula, DaySlot, m_entry.values); // the report computes as the charts do
    EndDialog(IDOK);
}

void CSortIndexDlg::OnCancel()
{
    // Sent before the base class ends the dialog, while the form's window still exists.
    m_form.SendMessage(WM_INDEXPARAM_RESET);
    CDialog::OnCancel();
}
