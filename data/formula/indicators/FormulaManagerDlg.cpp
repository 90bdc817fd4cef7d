/*
 * Lets the user browse formulas by kind and edit, create, import and export them through the
 * engine. The tab gives the kind and the tree the number, and together they address a formula in
 * g_formulas. Each change of either ends in OnChosen, which refreshes the usage note and the
 * buttons. Editing and importing set m_isChanged, which the caller reads after the dialog has
 * closed. Importing may stop to ask through CFormulaDoubleDlg.
 */
#include "data/formula/indicators/FormulaManagerDlg.h"

#include "data/store/ShellServices.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"

#include <algorithm>
#include <optional>

namespace
{

// Ids count up from 101, so an entry put in the middle shifts all that follow it.
enum Control { Kinds = 101, Tree, UsageEdit, NewButton, ImportButton, ExportButton, ExportAllButton };

constexpr const char* kindNames[FormulaKinds] = { "技术指标", "条件选股", "交易系统", "五彩K线" };
constexpr const char* fileKinds = "公式文件(*.txt)|*.txt||";

std::string Describe(const FormulaImport& result)
{
    const struct
    {
        int count;
        // Renamed formulas are also counted as added, hence the subtraction: 5 added of which 2
        // renamed are told as 3 new and 2 under new names.
        const char* words;
    } parts[] = {
        { result.added - result.renamed, "新增%d个公式" },
        { result.renamed, "%d个因重名以新的名称加入" },
        { result.replaced, "替换%d个" },
        { result.faulty, "其中%d个不能通过编译" },
        { result.known, "%d个已有相同的" },
        { result.leftOut, "%d个没有导入" },
        { result.refused, "%d个因公式已满不能导入" },
        { result.misnamed, "%d个因名称过长或含有不允许的字符不能导入" },
    };
    std::string description;
    for (const auto& [count, words] : parts) {
        if (count > 0)
            description += (description.empty() ? "" : ",\r\n") + text::Format(words, count);
    }
    return description + ".";
}

} // namespace

BEGIN_MESSAGE_MAP(CFormulaDoubleDlg, CDialog)
    ON_COMMAND(BothButton, OnBoth)
END_MESSAGE_MAP()

bool CFormulaDoubleDlg::OnInitDialog()
{
    SetDlgItemText(QuestionText, "您已有公式\"" + m_code + "\",与文件中的不同。要用文件中的替换吗?");
    return CDialog::OnInitDialog();
}

void CFormulaDoubleDlg::Answer(FormulaDouble answer)
{
    m_answer = answer;
    // The box is read while the dialog's window still exists.
    m_isForAll = IsDlgButtonChecked(AllCheck) != 0;
    EndDialog(IDOK);
}

BEGIN_MESSAGE_MAP(CFormulaManagerDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Kinds, OnKind)
    ON_NOTIFY(TVN_SELCHANGED, Tree, OnChosen)
    ON_NOTIFY(NM_DBLCLK, Tree, OnDoubleClick)
    ON_COMMAND(NewButton, OnNew)
    ON_COMMAND(ImportButton, OnImport)
    ON_COMMAND(ExportButton, OnExport)
    ON_COMMAND(ExportAllButton, OnExportAll)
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
    // False keeps the focus on the tree, where the line above has put it.
    return false;
}

// Chooses the given formula, or the first when that one can't be chosen. OnChosen is called
// directly, so the note and buttons are right even if the tree sends no notice.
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
    // Without a chosen formula the answer stays untouched, and the tree goes on with its own
    // handling of the double click. The 1 below suppresses that handling.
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

// A number of -1 asks for a new formula. Its number isn't returned, so the lists from before and
// after are compared: {0, 1, 2} turning into {0, 1, 2, 3} selects 3.
void CFormulaManagerDlg::Edit(int number)
{
    const std::vector<int> before = g_formulas->GetIndexNumbers(GetKind());
    if (!g_formulas->PopupDlg(GetKind(), number, DaySlot))
        return;
    m_isChanged = true;
    const std::vector<int> now = g_formulas->GetIndexNumbers(GetKind());
    // The binary search relies on GetIndexNumbers giving ascending numbers.
    const auto added = std::ranges::find_if(now, [&](int one) { return !std::ranges::binary_search(before, one); });
    Refill(added == now.end() ? number : *added);
}

void CFormulaManagerDlg::OnImport()
{
    CFileDialog file(true, "txt", {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, fileKinds, this);
    if (file.DoModal() != IDOK)
        return;
    // Lives for one import only. Once the user ticks the box for all, later doubles get the same
    // answer without a dialog.
    std::optional<FormulaDouble> answerForAll;
    const FormulaImport result = g_formulas->ImportFormulas(file.GetPathName(), [&](const std::string& code) {
        if (answerForAll)
            return *answerForAll;
        CFormulaDoubleDlg question(code, this);
        question.DoModal();
        if (question.m_isForAll)
            answerForAll = question.m_answer;
        return question.m_answer;
    });
    // Joined with what was there, so an import without effect doesn't wipe out an earlier change.
    m_isChanged |= result.HasChanged();
    if (result.number >= 0) {
        // Setting the tab from code sends no TCN_SELCHANGE, so the tree has to be refilled by
        // hand.
        m_kinds.SetCurSel(result.kind);
        Refill(result.number);
    }
    // A failed save is told first, ahead of any count of formulas taken over.
    if (!result.isWritten)
        ShowMessageBox(m_hWnd, "公式不能存盘!\n" + files::LastErrorText(), MB_OK | MB_ICONWARNING);
    else if (result.IsEmpty())
        ShowMessageBox(m_hWnd, "该文件中没有可用的公式!", MB_OK | MB_ICONWARNING);
    else
        ShowMessageBox(m_hWnd, Describe(result), MB_OK | MB_ICONINFORMATION);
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

void CFormulaManagerDlg::OnExportAll()
{
    CFileDialog file(false, "txt", "我的公式", OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, fileKinds, this);
    if (file.DoModal() != IDOK)
        return;
    // A negative count means failure; 0 is a successful export without formulas.
    if (const int count = g_formulas->ExportOwnFormulas(file.GetPathName()); count >= 0)
        ShowMessageBox(m_hWnd, text::Format("已导出您自己的%d个公式。", count), MB_OK | MB_ICONINFORMATION);
    else
        ShowMessageBox(m_hWnd, "公式不能写入该文件!", MB_OK | MB_ICONWARNING);
}
