#include "data/formula/indicators/FormulaManagerDlg.h"

#include "data/store/ShellServices.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/CommonDialogs.h"

#include <algorithm>

namespace
{

enum Control { Kinds = 101, Tree, UsageEdit, NewButton, ImportButton, ExportButton };

constexpr const char* kindNames[FormulaKinds] = { "技术指标", "条件选股", "交易系统", "五彩K线" };
constexpr const char* fileKinds = "公式文件(*.txt)|*.txt||";

} // namespace

BEGIN_MESSAGE_MAP(CFormulaManagerDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Kinds, OnKind)
    ON_NOTIFY(TVN_SELCHANGED, Tree, OnChosen)
    ON_NOTIFY(NM_DBLCLK, Tree, OnDoubleClick)
    ON_COMMAND(NewButton, OnNew)
    ON_COMMAND(ImportButton, OnImport)
    ON_COMMAND(ExportButton, OnExport)
END_MESSAGE_MAP()

void CFormulaManagerDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Kinds, m_kinds);
    DDX_Control(exchange, Tree, m_tree);
}

bool CFormulaManagerDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (int kind = 0; kind < FormulaKinds; ++kind)
        m_kinds.InsertItem(kind, kindNames[kind]);
    m_kinds.SetCurSel(0);
    Refill(-1);
    m_tree.SetFocus();
    return false;
}

void CFormulaManagerDlg::Refill(int chosen)
{
    m_tree.Fill(GetKind());
    if (!m_tree.Choose(chosen))
        m_tree.ChooseFirst();
    OnChosen(nullptr, nullptr);
}

void CFormulaManagerDlg::OnKind(NMHDR*, LRESULT*) { Refill(-1); }

void CFormulaManagerDlg::OnChosen(NMHDR*, LRESULT*)
{
    const int number = m_tree.GetChosen();
    SetDlgItemText(UsageEdit, number < 0 ? "" : GetUsageNote(g_formulas->GetIndexInfo(GetKind(), number)));
    GetDlgItem(IDOK)->EnableWindow(number >= 0);
    GetDlgItem(ExportButton)->EnableWindow(number >= 0);
}

void CFormulaManagerDlg::OnDoubleClick(NMHDR*, LRESULT* answer)
{
    if (m_tree.GetChosen() < 0)
        return;
    *answer = 1;
    OnEdit();
}

void CFormulaManagerDlg::OnEdit()
{
    if (const int number = m_tree.GetChosen(); number >= 0)
        Edit(number);
}

void CFormulaManagerDlg::Edit(int number)
{
    const std::vector<int> before = g_formulas->GetIndexNumbers(GetKind());
    if (!g_formulas->PopupDlg(GetKind(), number, DaySlot))
        return;
    m_isChanged = true;
    const std::vector<int> now = g_formulas->GetIndexNumbers(GetKind());
    const auto added = std::ranges::find_if(now, [&](int one) { return !std::ranges::binary_search(before, one); });
    Refill(added == now.end() ? number : *added);
}

void CFormulaManagerDlg::OnImport()
{
    CFileDialog file(true, "txt", {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, fileKinds, this);
    if (file.DoModal() != IDOK)
        return;
    int kind = 0, number = -1;
    if (!g_formulas->AutoImportExport(0, file.GetPathName(), kind, number)) {
        ShowMessageBox(m_hWnd, "该文件中没有可用的公式!", MB_OK | MB_ICONWARNING);
        return;
    }
    m_isChanged = true;
    m_kinds.SetCurSel(kind);
    Refill(number);
}

void CFormulaManagerDlg::OnExport()
{
    int kind = GetKind(), number = m_tree.GetChosen();
    const tag_INDEXINFO* info = number < 0 ? nullptr : g_formulas->GetIndexInfo(kind, number);
    if (!info)
        return;
    CFileDialog file(false, "txt", info->code, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, fileKinds, this);
    if (file.DoModal() == IDOK && !g_formulas->AutoImportExport(1, file.GetPathName(), kind, number))
        ShowMessageBox(m_hWnd, "公式不能写入该文件!", MB_OK | MB_ICONWARNING);
}
