/*
 * Lets the user pick a formula or special chart from the tree and adjust its parameters in the
 * embedded form. Callers set the options before DoModal and read the public result members after
 * IDOK. Each change of the selection goes through OnChosen, which points the form at the formula
 * and enables the buttons; OnOK takes the form's values and stores them for the charts if they
 * differ. ChooseIndicator wraps the whole course for callers that need just the short name.
 */
#include "data/formula/indicators/IndexChooseDlg.h"

#include "data/formula/indicators/IndexDialogs.h"

namespace
{

enum Control { FormPlace = 1399, NoteButton = 1607, Tree = 1632 };

} // namespace

BEGIN_MESSAGE_MAP(CIndexChooseDlg, CDialog)
    ON_NOTIFY(TVN_SELCHANGED, Tree, OnChosen)
    ON_NOTIFY(NM_DBLCLK, Tree, OnDoubleClick)
    ON_BN_CLICKED(NoteButton, OnUsageNote)
END_MESSAGE_MAP()

void CIndexChooseDlg::SetChooseOptions(int kind, int slot, std::string_view chosen, CFormulaTree::Which which)
{
    m_kind = kind;
    m_slot = slot;
    m_chosen = chosen;
    m_which = which;
}

void CIndexChooseDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, Tree, m_tree); }

bool CIndexChooseDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    constexpr const char* captions[FormulaKinds] = { "请选择指标", "请选择条件", "交易系统指示", "五彩K线指示" };
    SetWindowText(m_kind == IndicatorFormula && m_which == CFormulaTree::OverPrices ? "请选择主图的指标" : captions[m_kind]);
    m_form.CreateOver(*this, FormPlace);
    m_tree.Fill(m_kind, m_which);
    // Must follow Fill, which deletes all items.
    if (m_offersSpecialCharts)
        m_tree.AddSpecialCharts();
    if (g_formulas)
        m_tree.Choose(g_formulas->GetIndexNo(m_kind, m_chosen));
    // Called by hand because nothing may have been selected above, and then no notification sets
    // up the form and disables the buttons.
    OnChosen(nullptr, nullptr);
    m_tree.SetFocus();
    return false;
}

const tag_INDEXINFO* CIndexChooseDlg::GetChosen() const
{
    const int number = m_tree.GetChosen();
    // A special chart gives -1 as a group does, so only the second question tells them apart.
    return number < 0 ? m_tree.GetChosenSpecialChart() : g_formulas->GetIndexInfo(m_kind, number);
}

void CIndexChooseDlg::OnChosen(NMHDR*, LRESULT*)
{
    const tag_INDEXINFO* chosen = GetChosen();
    // Gets -1 on a group and on a special chart alike.
    m_form.SetIndex(m_kind, m_tree.GetChosen(), m_slot);
    EnableDlgItem(NoteButton, chosen != nullptr);
    EnableDlgItem(IDOK, chosen != nullptr);
}

void CIndexChooseDlg::OnUsageNote()
{
    const tag_INDEXINFO* chosen = GetChosen();
    if (!chosen)
        return;
    CIndexNoteDlg note(this);
    note.SetIndexByNumber(m_kind, chosen->number, m_tree.GetChosenSpecialChart() != nullptr);
    note.DoModal();
}

void CIndexChooseDlg::OnDoubleClick(NMHDR*, LRESULT* answer)
{
    // On a group the answer is left alone, so the tree control still opens or closes the folder
    // itself.
    if (!GetChosen())
        return;
    *answer = 1;
    OnOK();
}

void CIndexChooseDlg::OnOK()
{
    const tag_INDEXINFO* chosen = GetChosen();
    if (!chosen)
        return;
    m_nIndexNo = chosen->number;
    m_bSpecial = m_tree.GetChosenSpecialChart() != nullptr;
    m_form.GetParams(m_fParams.data());
    // What is set while choosing for a pane holds in every period. An indicator that is chosen as it is keeps what others have.
    tag_INDEXINFO* formula = m_bSpecial ? nullptr : g_formulas->GetIndexInfo(m_kind, m_nIndexNo);
    // Compared before KeepParameterValues runs, since that replaces the values compared with.
    // Special charts have no values in the engine and never count as changed.
    m_hasNewValues = formula && m_fParams != GetParameterValues(*formula, m_slot);
    if (m_hasNewValues)
        KeepParameterValues(*formula, m_which == CFormulaTree::InPanes ? EverySlot : m_slot, m_fParams);
    EndDialog(IDOK);
}

int FindIndicator(std::string_view code) { return g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, code) : -1; }

std::string ChooseIndicator(CWnd* owner, std::string_view chosen)
{
    CIndexChooseDlg dialog(owner);
    // The parameters shown and kept are those of the one-minute slot, as the choice isn't made for
    // a pane.
    dialog.SetChooseOptions(IndicatorFormula, CalcInterface::SlotOfPeriod(Period1Minute), chosen);
    if (!g_formulas || dialog.DoModal() != IDOK)
        return {};
    const tag_INDEXINFO* info = g_formulas->GetIndexInfo(IndicatorFormula, dialog.m_nIndexNo);
    return info ? info->code : std::string();
}
