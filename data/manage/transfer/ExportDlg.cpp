#include "data/manage/transfer/ExportDlg.h"

#include "data/frame/TourStop.h"
#include "data/manage/transfer/AdvExportDlg.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Base.h"
#include "platform/base/DesktopPath.h"
#include "platform/ui/CommonDialogs.h"

namespace
{

constexpr int LongestPath = 255;

// In the order of ExportChoice::Format.
constexpr struct
{
    const char* name;
    std::string_view extension;
    const char* filter;
} formats[] = {
    { "格式文本文件", ".TXT", "文本文件(*.TXT)|*.TXT||" },
    { "Excel文件", ".XLS", "Excel文件(*.XLS)|*.XLS||" },
    { "图象文件", ".PNG", "PNG图象文件(*.PNG)|*.PNG||" },
};

std::string g_exportFolder; // with a backslash at the end
ExportChoice::Format g_lastFormat = ExportChoice::Text;

void KeepFolderOf(const std::string& path)
{
    const size_t end = text::FindLast(path, '\\');
    if (end != std::string::npos && end > 0)
        g_exportFolder = path.substr(0, end + 1);
}

} // namespace

BEGIN_MESSAGE_MAP(CExportDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChange)
    ON_COMMAND(BrowseButton, OnBrowse)
    ON_COMMAND(AdvancedButton, OnAdvancedExport)
END_MESSAGE_MAP()

bool CExportDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (g_exportFolder.empty() || !files::IsFolder(g_exportFolder)) {
        g_exportFolder = g_strUserPath + "export\\";
        files::CreateFolder(g_exportFolder);
    }
    m_tabs.SubclassDlgItem(Tabs, this);
    for (const auto& format : formats)
        m_tabs.InsertItem(m_tabs.GetItemCount(), format.name);
    m_tabs.SetCurSel(g_lastFormat);
    CheckRadioButton(ScreenRadio, AllRowsRadio, ScreenRadio);
    dynamic_cast<CEdit&>(*GetDlgItem(PathEdit)).SetLimitText(LongestPath);
    ShowDlgItem(AdvancedButton, !g_state.isOnlyHongKong);
    OnTabChange(nullptr, nullptr);
    return true;
}

void CExportDlg::OnTabChange(NMHDR*, LRESULT*)
{
    m_choice.format = static_cast<ExportChoice::Format>(m_tabs.GetCurSel());
    const bool isPicture = m_choice.format == ExportChoice::Picture;
    ShowDlgItem(TextLabel, !isPicture);
    for (const int id : { ScreenRadio, AllRowsRadio, RowsNote })
        ShowDlgItem(id, m_allowsAllRows && !isPicture);
    SetDlgItemText(PathEdit, ShowPath(g_exportFolder + m_baseName + std::string(formats[m_choice.format].extension)));
}

void CExportDlg::OnBrowse()
{
    const auto& format = formats[m_choice.format];
    CFileDialog file(
        false, format.extension.substr(1), TakePath(GetDlgItemText(PathEdit)), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, format.filter, this);
    if (file.DoModal() != IDOK)
        return;
    std::string path = file.GetPathName();
    KeepFolderOf(path);
    if (!text::Upper(path).ends_with(format.extension))
        path += format.extension;
    SetDlgItemText(PathEdit, ShowPath(path));
    m_replacedPath = file.GetPathName();
}

void CExportDlg::OnOK()
{
    m_choice.path = TakePath(GetDlgItemText(PathEdit));
    if (m_choice.path.empty()) {
        GetDlgItem(PathEdit)->SetFocus();
        return;
    }
    if (files::IsSafeName(m_choice.path)) // a bare name
        m_choice.path = g_exportFolder + m_choice.path;
    if (m_choice.path != m_replacedPath && files::Exists(m_choice.path)
        && ShowMessageBox(m_hWnd, ShowPath(m_choice.path) + "\n已经存在。要替换它吗?", MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    m_choice.allRows = m_allowsAllRows && IsDlgButtonChecked(AllRowsRadio);
    KeepFolderOf(m_choice.path);
    g_lastFormat = m_choice.format;
    CDialog::OnOK();
}

static bool AskWhereToExport(CWnd* owner, std::string_view name, ExportChoice& choice, bool hasRows)
{
    CExportDlg dialog(owner);
    if (files::IsSafeName(name))
        dialog.m_baseName = name;
    dialog.m_allowsAllRows = hasRows;
    const int answer = dialog.DoModal();
    if (answer == CExportDlg::AdvancedButton)
        CAdvExportDlg(owner).DoModal();
    choice = dialog.m_choice;
    return answer == IDOK;
}

static const LifeStep servesExport(LifeStep::AfterSettings, 0, [] { g_pageServices.askExport = AskWhereToExport; });

static const TourStop exportStop(605, "export", [](CTour& tour) {
    ExportChoice choice;
    return tour.InDialog<CExportDlg>([&] { AskExport(&tour.frame, "深沪Ａ股", choice, true); })
        && tour.InDialog<CAdvExportDlg>([&] { CAdvExportDlg(&tour.frame).DoModal(); });
});
