#include "data/formula/select/SchemeFileDlg.h"

#include "data/controls/TextInputDlg.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

enum Control { DeleteButton = 20, FileList = 1137 };

constexpr const char* extensions[] = { ".cos", ".cus", ".czs" };
constexpr std::uint64_t longestScheme = 1 << 20;

} // namespace

BEGIN_MESSAGE_MAP(CSchemeFileDlg, CDialog)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_LBN_DBLCLK(FileList, OnOK)
END_MESSAGE_MAP()

void CSchemeFileDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, FileList, m_list); }

bool CSchemeFileDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    FillList(0);
    return true;
}

void CSchemeFileDlg::FillList(int chosen)
{
    m_list.ResetContent();
    for (const files::Entry& file : files::Find(g_strUserPath + "*" + extensions[m_nFileKind])) {
        if (!file.isFolder)
            m_list.AddString(file.name);
    }
    m_list.SetCurSel(chosen);
}

void CSchemeFileDlg::OnOK()
{
    if (m_list.GetCurSel() < 0)
        return;
    m_strFileName = m_list.GetText(m_list.GetCurSel());
    EndDialog(IDOK);
}

void CSchemeFileDlg::OnDelete()
{
    const int row = m_list.GetCurSel();
    m_list.SetFocus(); // on the button, the next Return would delete one more
    if (row < 0)
        return;
    const std::string question = "您确定删除方案\"" + m_list.GetText(row) + "\"吗?";
    if (ShowMessageBox(m_hWnd, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    if (!files::Delete(g_strUserPath + m_list.GetText(row)))
        ShowMessageBox(m_hWnd, "文件删除错误!", MB_ICONWARNING);
    FillList(std::max(row - 1, 0));
}

bool LoadChosenScheme(CWnd* owner, SchemeKind kind, const std::function<bool(std::string_view)>& read)
{
    CSchemeFileDlg dialog(owner);
    dialog.m_nFileKind = kind;
    if (dialog.DoModal() != IDOK)
        return false;
    const std::optional<std::string> bytes = files::Read(g_strUserPath + dialog.m_strFileName, longestScheme);
    if (bytes && read(*bytes))
        return true;
    ShowMessageBox(owner->m_hWnd, bytes ? "方案文件已损坏,不能引入!" : "不能创建文件！", MB_ICONWARNING);
    return false;
}

std::string GetFreeSchemeName(SchemeKind kind, const std::string& beginning)
{
    int number = 1;
    while (files::Exists(g_strUserPath + beginning + std::to_string(number) + extensions[kind]))
        ++number;
    return beginning + std::to_string(number);
}

std::string AskSchemeName(CWnd* owner, std::string_view caption, std::string_view proposal)
{
    CTextInputDlg dialog(owner);
    dialog.Title = caption;
    dialog.Prompt = "请输入存盘文件名(不写扩展名):";
    dialog.Text = proposal;
    return dialog.DoModal() == IDOK ? std::string(text::Trim(dialog.Text)) : std::string();
}

bool SaveScheme(CWnd* owner, SchemeKind kind, std::string_view name, std::string_view bytes)
{
    const std::string path = files::SafePath(g_strUserPath, std::string(name) + extensions[kind]);
    const std::string question = "方案\"" + std::string(name) + "\"已经存在,是否替换?";
    if (!path.empty() && files::Exists(path) && ShowMessageBox(owner->m_hWnd, question, MB_YESNO | MB_ICONQUESTION) != IDYES)
        return false;
    if (!path.empty() && files::Replace(path, bytes))
        return true;
    const std::string failure = kind == ConditionSchemes ? "文件创建错误:\n" : "文件创建错误!\n";
    ShowMessageBox(owner->m_hWnd, failure + (path.empty() ? "文件名中有不能使用的字符" : files::LastErrorText()), MB_ICONWARNING);
    return false;
}

void ChangeSchemes(SchemeKind kind, const std::function<std::optional<std::string>(std::string_view bytes)>& change)
{
    for (const files::Entry& file : files::Find(g_strUserPath + "*" + extensions[kind])) {
        const std::string path = g_strUserPath + file.name;
        const std::optional<std::string> bytes = file.isFolder ? std::nullopt : files::Read(path, longestScheme);
        if (const std::optional<std::string> changed = bytes ? change(*bytes) : std::nullopt)
            files::Replace(path, *changed);
    }
}
