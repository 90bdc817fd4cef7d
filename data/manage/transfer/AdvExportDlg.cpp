/*
 * Exports the bars of chosen instruments to text files, one file name per instrument by a rule.
 * The settings live in globals that are registered with the settings table, and the data exchange
 * writes straight into them, so they outlast the dialog. OnOK takes in and checks the input, then
 * Export runs through the codes while m_work reports progress. Messages still arrive during that
 * run, which is why both OnOK and OnCancel first ask whether it is going on.
 */
#include "data/manage/transfer/AdvExportDlg.h"

#include "data/manage/SelectInstrumentDlg.h"
#include "data/manage/transfer/BarExport.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/base/Base.h"
#include "platform/base/DesktopPath.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/Theme.h"

#include <set>

namespace
{

constexpr size_t MostInstruments = 8000;
constexpr int LongestFolder = 259, LongestRule = 97;
constexpr const char* ReferenceIndex = "000001";

std::string g_folder; // empty: "export" in the user's folder
std::string g_rule = "YYXXXXXX.TXT";
BarExportOptions g_options;
// The initialiser exists for its effect, registering the settings at program start. It stands
// below the variables because it uses their addresses and the defaults they hold. The two choices
// are limited to valid indexes of their tables.
const bool isKept = AddSettings({
    { "ExportPath", &g_folder, 0, LongestFolder, Outside::Default, "Export" },
    { "FileNameRule", &g_rule, 0, LongestRule, Outside::Default, "Export" },
    { "WhichDataRule", &g_options.dateFormat, 0, std::ssize(BarDateFormats) - 1, Outside::Default, "Export" },
    { "WhichSeparator", &g_options.separator, 0, std::ssize(BarSeparators) - 1, Outside::Default, "Export" },
    { .key = "MakeTitle", .value = &g_options.hasTitle, .section = "Export" },
    { .key = "QJ", .value = &g_options.isAdjusted, .section = "Export" },
});

std::string DescribeDays()
{
    int first = 0;
    // The last day is returned and the first comes through the pointer; 0 means there are no days.
    // One index serves as the sample for all local data.
    const int last = GetDayFileDateRange(Shanghai, ReferenceIndex, &first);
    return last ? text::Format("本地日线数据:%d-%d", first, last) : "本地日线数据:无";
}

std::string DescribeMinutes()
{
    // INT_MAX asks for all rows, since the range needs the first as well as the last.
    const std::vector<DayRecord> bars = ReadNewestRows(GetMinuteFileName(Shanghai, ReferenceIndex), INT_MAX);
    if (bars.empty())
        return "本地5分钟线数据:无";
    return text::Format("本地5分钟线数据:%d-%d", MinuteDateToInt(bars.front().dateWord), MinuteDateToInt(bars.back().dateWord));
}

std::string MakeFileName(const CodeRecord& code)
{
    // The market goes in first, so letters within a code can't be mistaken for its placeholder.
    // With the default rule, Shanghai's 600000 gives SH600000.TXT. Whatever isn't Shenzhen counts
    // as Shanghai, and a rule without XXXXXX gives many instruments the same name.
    return text::Replace(text::Replace(g_rule, "YY", code.market == Shenzhen ? "SZ" : "SH"), "XXXXXX", text::Field(code.code));
}

} // namespace

BEGIN_MESSAGE_MAP(CAdvExportDlg, CDialog)
    ON_COMMAND(AddButton, OnAddCodes)
    ON_COMMAND(RemoveButton, OnRemoveCodes)
    ON_COMMAND(BrowseButton, OnBrowseFolder)
END_MESSAGE_MAP()

CAdvExportDlg::CAdvExportDlg(CWnd* parent)
    : CDialog(IDD, parent), m_work(this, [this](const CLongWork::Progress& progress) { m_progress.SetPos(progress.Percent()); })
{}

void CAdvExportDlg::DoDataExchange(CDataExchange* exchange)
{
    // The folder passes through a local because it is shown in another form than it is stored. It
    // is taken back when saving, and only once its length has passed the check.
    std::string folder = ShowPath(g_folder);
    DDX_Text(exchange, FolderEdit, folder);
    DDV_MaxChars(exchange, folder, LongestFolder);
    if (exchange->m_bSaveAndValidate)
        g_folder = TakePath(folder);
    DDX_Text(exchange, RuleEdit, g_rule);
    DDV_MaxChars(exchange, g_rule, LongestRule);
    DDX_CBIndex(exchange, SeparatorBox, g_options.separator);
    DDX_CBIndex(exchange, DateFormatBox, g_options.dateFormat);
    DDX_Check(exchange, TitleCheck, g_options.hasTitle);
    DDX_Check(exchange, AdjustCheck, g_options.isAdjusted);
}

bool CAdvExportDlg::OnInitDialog()
{
    // Both boxes must have their entries before CDialog::OnInitDialog, which runs the data
    // exchange: an index can't be selected in an empty box. The default folder is set ahead of it
    // for the same reason.
    m_separators.SubclassDlgItem(SeparatorBox, this);
    for (const BarSeparator& separator : BarSeparators)
        m_separators.AddString(separator.name);
    m_dateFormats.SubclassDlgItem(DateFormatBox, this);
    for (const std::string_view format : BarDateFormats)
        m_dateFormats.AddString(format);
    if (g_folder.empty())
        g_folder = g_strUserPath + "export";
    CDialog::OnInitDialog();

    CheckRadioButton(DayRadio, MinuteRadio, DayRadio);
    m_dayRange.SubclassDlgItem(DayRangeLabel, this);
    m_dayRange.SetText(DescribeDays()).SetTextColor(GetTheme().accent);
    m_minuteRange.SubclassDlgItem(MinuteRangeLabel, this);
    m_minuteRange.SetText(DescribeMinutes()).SetTextColor(GetTheme().accent);
    m_list.TakeOver(InstrumentList, this);
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, 100);
    return true;
}

void CAdvExportDlg::OnAddCodes() { AddCodes(ChooseInstruments(this, false)); }

void CAdvExportDlg::AddCodes(IndexList indexes)
{
    // Extended instruments are dropped, as file names know just the two markets.
    std::erase_if(indexes, [](int index) { return index >= FirstExtendedIndex; });
    AppendMissing(m_codes, indexes, MostInstruments);
    m_list.Show(m_codes);
}

void CAdvExportDlg::OnBrowseFolder()
{
    // Starts from what the edit field says now, even if it hasn't been taken over. An empty answer
    // leaves the field as it was.
    if (const std::string folder = BrowseForFolder(this, "选择导出目录", TakePath(GetDlgItemText(FolderEdit))); !folder.empty())
        SetDlgItemText(FolderEdit, ShowPath(folder));
}

bool CAdvExportDlg::CheckInput()
{
    // A failed length check has already told the user, so nothing is added here.
    if (!UpdateData())
        return false;
    g_rule = std::string(text::Trim(g_rule));
    // Returns false in each case, so that a check can end with its result.
    const auto refuse = [this](int control, std::string_view fault) {
        ShowMessageBox(m_hWnd, fault, MB_ICONWARNING);
        GetDlgItem(control)->SetFocus();
        return false;
    };
    if (g_folder.empty())
        return refuse(FolderEdit, "请输入导出目录!");
    if (!files::IsSafeName(g_rule))
        return refuse(RuleEdit, "请输入文件名规则!");
    return !m_codes.empty() || refuse(AddButton, "请添加品种!");
}

size_t CAdvExportDlg::Export()
{
    const int period = IsDlgButtonChecked(MinuteRadio) ? Period5Minutes : PeriodDay;
    const std::string folder = g_folder + (text::FindLast(g_folder, '\\') == g_folder.size() - 1 ? "" : "\\");
    files::CreateFolder(folder);

    std::set<std::string> written; // a rule may give several instruments one name
    m_work.ForEach(m_codes, [&](size_t, CodeRecord& code) {
        const std::string bars = MakeBarExport(code, period, g_options);
        if (bars.empty())
            return; // nor does it take the place of an earlier export
        const std::string path = files::SafePath(folder, MakeFileName(code));
        if (files::Replace(path, bars))
            written.insert(path);
        else if (ShowMessageBox(m_hWnd, "文件创建错误:\n" + files::LastErrorText() + "\n确定继续吗?", MB_OKCANCEL | MB_ICONWARNING) != IDOK)
            m_work.Stop();
    });
    // Counts files, not instruments: if three share the name ALL.TXT, that path is in the set once
    // and the count is 1.
    return written.size();
}

void CAdvExportDlg::OnOK()
{
    if (m_work.IsRunning() || !CheckInput())
        return;
    // Disabled for the length of the run, and enabled again after a stopped one too. The count
    // shown then covers the files written so far.
    EnableDlgItem(IDOK, false);
    const size_t count = Export();
    m_progress.SetPos(0);
    EnableDlgItem(IDOK, true);
    ShowMessageBox(m_hWnd, text::Format("共导出成功%zu个文件.请检查", count), MB_ICONWARNING);
}

void CAdvExportDlg::OnCancel()
{
    // During an export, Cancel stops the work and leaves the dialog open; it takes another one to
    // close it.
    if (m_work.IsRunning())
        return m_work.Stop();
    // Keeps the entered settings even though the dialog is cancelled. The result is ignored, so a
    // field that fails its check can't hold the dialog open.
    UpdateData();
    CDialog::OnCancel();
}
