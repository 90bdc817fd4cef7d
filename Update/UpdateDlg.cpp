#include "Update/UpdateDlg.h"

#include "platform/base/ModuleStrings.h"
#include "platform/ui/Art.h"
#include "platform/ui/SystemMenu.h"
#include "platform/ui/Theme.h"

#include <iomanip>
#include <sstream>
#include <thread>

namespace
{

constexpr std::uint32_t WM_PATCHER_MISSING = WM_APP;
constexpr int AboutString = 101;
constexpr int UpdaterIcon = 128;
constexpr int IconSize = 64;
constexpr int LastPosition = 99;
constexpr int Percent = 100;
constexpr unsigned SystemCommandMask = 0xFFF0;
constexpr char FailureTitle[] = "升级失败";

const modules::CStrings strings("", { { AboutString, "关于 Update(&A)..." } });
const Icons icons { { UpdaterIcon, "M2 10v3h12v-3; accent M8 2v8 M5 7l3 3 3-3" } };
const Pictures pictures { { UpdaterIcon, { IconSize, IconSize }, [](CDC& dc, const CRect& whole) {
                               dc.FillSolidRect(whole, GetTheme().window);
                               dc.SetTextColor(GetTheme().text);
                               dc.DrawIcon(0, 0, UpdaterIcon, IconSize);
                           } } };

struct LastWord
{
    UpdateOutcome outcome;
    const char* text;
    const char* title = FailureTitle;
    std::uint32_t sign = MB_ICONERROR;
};

constexpr LastWord lastWords[] = {
    { UpdateOutcome::Installed, "您的程序已经升级完成", "升级完成", MB_ICONINFORMATION },
    { UpdateOutcome::Current, "您的程序已经是最新版本，暂时不需要升级", "提醒", MB_ICONINFORMATION },
    { UpdateOutcome::ReadOnly, "没有写入安装目录的权限，请联系管理员升级" },
    { UpdateOutcome::Busy, "另一个升级程序正在运行，请等待它完成" },
    { UpdateOutcome::NoReply, "无法从升级服务器取得版本信息，请稍后再试" },
    { UpdateOutcome::Untrusted, "无法确认升级服务器的身份：UpDate.ini 中需要 PublicKey 或 https 地址" },
    { UpdateOutcome::BadName, "升级列表中含有不安全的文件名，程序未作改动" },
    { UpdateOutcome::NoDownload, "升级文件下载失败，程序未作改动。请检查网络连接和磁盘空间" },
    { UpdateOutcome::BadSignature, "升级文件的签名缺失或不正确，程序未作改动" },
    { UpdateOutcome::NoSwap, "无法替换程序文件，升级没有完成。请检查安装目录的权限和磁盘空间" },
};

// Words parted by blanks, or held together by double quotes. No shell sees them.
std::vector<std::string> SplitCommandLine(const std::string& line)
{
    constexpr char quote = '"', noEscape = '\0';
    std::vector<std::string> words;
    std::istringstream rest(line);
    for (std::string word; rest >> std::quoted(word, quote, noEscape);)
        words.push_back(word);
    return words;
}

std::string FormatAmount(double received, double total)
{
    constexpr double kilobyte = 1024, megabyte = 1024 * kilobyte;
    const double unit = total < megabyte ? kilobyte : megabyte;
    return text::Format("%.1f / %.1f %s", received / unit, total / unit, total < megabyte ? "KB" : "MB");
}

} // namespace

BEGIN_MESSAGE_MAP(CUpdateDlg, CDialog)
    ON_WM_SYSCOMMAND()
    ON_MESSAGE(WM_DOWNLOAD_PROGRESS, OnDownloadProgress)
    ON_MESSAGE(WM_UPDATE_SKIPPED, OnUpdateSkipped)
    ON_MESSAGE(WM_UPDATE_FINISHED, OnUpdateFinished)
    ON_MESSAGE(WM_PATCHER_MISSING, OnPatcherMissing)
END_MESSAGE_MAP()

CUpdateDlg::CUpdateDlg(std::string folder, PatcherApi patcher) : CDialog(IDD), m_folder(std::move(folder)), m_patcher(patcher) {}

void CUpdateDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, ProgressBar, m_progress); }

bool CUpdateDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CMenu* menu = GetSystemMenu(*this);
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, CommandAbout, LoadString(nullptr, AboutString));
    if (CBitmap icon; icon.LoadBitmap(UpdaterIcon))
        SetIcon(icon);
    m_progress.SetRange(0, LastPosition);

    m_job = std::make_shared<CUpdateJob>(m_folder, m_patcher);
    m_job->FinishInterrupted();
    ReadSettings();
    if (m_patcher.getVersionInfo && m_patcher.downloadFile)
        std::thread(UpdateWorker, m_hWnd, m_job).detach();
    else
        PostMessage(WM_PATCHER_MISSING);
    return true;
}

void CUpdateDlg::ReadSettings() { m_settings = ReadUpdateSettings(m_folder); }

void CUpdateDlg::UpdateWorker(HWND window, std::shared_ptr<CUpdateJob> job)
{
    const UpdateOutcome outcome = job->Fetch(window);
    job.reset();
    ::PostMessage(window, outcome == UpdateOutcome::Fetched ? WM_UPDATE_FINISHED : WM_UPDATE_SKIPPED, static_cast<WPARAM>(outcome));
}

void CUpdateDlg::OnSysCommand(unsigned command, LPARAM)
{
    if ((command & SystemCommandMask) == CommandAbout)
        CAboutDlg(this).DoModal();
    else
        Default();
}

LRESULT CUpdateDlg::OnDownloadProgress(WPARAM, LPARAM bytes)
{
    const UpdateReply& reply = m_job->GetReply();
    if (m_receivedBytes == 0)
        SetDlgItemText(StepLabel, "正在下载新版本 " + reply.version);
    m_receivedBytes += bytes;
    const std::int64_t total = std::max({ reply.totalBytes, m_receivedBytes, std::int64_t { 1 } });
    m_progress.SetPos(static_cast<int>(std::min<std::int64_t>(m_receivedBytes * Percent / total, LastPosition)));
    const std::string amount = FormatAmount(static_cast<double>(m_receivedBytes), static_cast<double>(total));
    if (amount != GetDlgItemText(AmountLabel)) {
        SetDlgItemText(AmountLabel, amount);
        UpdateWindow();
    }
    return 0;
}

LRESULT CUpdateDlg::OnUpdateSkipped(WPARAM outcome, LPARAM)
{
    EndWith(static_cast<UpdateOutcome>(outcome));
    return 0;
}

// The swap runs here and not on the worker, so that closing the window can't cut it off.
LRESULT CUpdateDlg::OnUpdateFinished(WPARAM, LPARAM)
{
    m_progress.SetPos(LastPosition);
    EndWith(m_job->Install());
    return 0;
}

LRESULT CUpdateDlg::OnPatcherMissing(WPARAM, LPARAM)
{
    SetDlgItemText(StepLabel, FailureTitle);
    MessageBox("Patcher.dll找不到", "出错", MB_ICONERROR);
    return 0;
}

void CUpdateDlg::EndWith(UpdateOutcome outcome)
{
    const LastWord& word = *std::ranges::find(lastWords, outcome, &LastWord::outcome);
    const std::string name = m_job->GetFailedName();
    m_job.reset(); // sets the folder free
    SetDlgItemText(StepLabel, outcome == UpdateOutcome::Current ? "已经是最新版本" : word.title);
    MessageBox(word.text + (name.empty() ? "" : "\n" + name), word.title, word.sign);
    StartClient();
    PostQuitMessage(0);
}

void CUpdateDlg::StartClient()
{
    std::vector<std::string> arguments = SplitCommandLine(m_settings.startCommand);
    if (arguments.empty())
        return;
    const std::filesystem::path given = files::NativePath(arguments.front());
    const std::string program = given.is_absolute() ? arguments.front() : m_folder + arguments.front();
    arguments.erase(arguments.begin());
    const bool isLauncher = text::EqualNoCase(files::FromNativePath(given.filename()), LauncherFile);
    if (isLauncher && ReadUpdateSettings(m_folder).version == m_settings.version)
        arguments.push_back(SkipCheckArgument);
    if (!StartProgram(program, arguments))
        MessageBox("无法启动 " + m_settings.startCommand + "：" + files::LastErrorText(), "出错", MB_ICONERROR);
}
