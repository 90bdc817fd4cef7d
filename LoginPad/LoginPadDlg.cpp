#include "LoginPad/LoginPadDlg.h"

#include "LoginPad/ModifyPasswordDlg.h"
#include "LoginPad/SkinPictures.h"
#include "LoginPad/StockReg2Dlg.h"
#include "Patcher/common/PatcherApi.h"
#include "Patcher/common/UpdateExchange.h"

#include <unistd.h>

#include <thread>

namespace
{

constexpr unsigned StartMilliseconds = 50;
constexpr unsigned WatchMilliseconds = 500;
constexpr char NoMainProgramText[] = "主程序无法启动，请重新安装";

// One that watches an earlier session would take this login for one elsewhere, and end the terminal.
void EndOtherLaunchers(const std::string& folder)
{
    for (const ProcessEntry& launcher : ListOwnProcesses(folder + LauncherFile)) {
        if (launcher.id != getpid())
            TerminateProcess(launcher);
    }
}

} // namespace

void VersionCheckThread(HWND window, const UpdateSettings& settings)
{
    const PatcherApi patcher = LoadPatcher();
    if (patcher.isCurrentVersion && !patcher.isCurrentVersion(settings.server, GetCheckRequest(settings.version)))
        PostMessage(window, WM_VERSION_OUTDATED);
}

void CheckSession(const SessionCheckRecord& record)
{
    const std::optional<std::string> reply = CHttpClient::Get(
        MemberRequest::MakeUrl(record.baseAddress, "IsLogin", { { "UserName", record.userName }, { "SignStr", record.sign } }));
    if (reply && *reply != SuccessCode)
        PostMessage(record.window, WM_SESSION_LOST);
}

BEGIN_MESSAGE_MAP(CLoginPadDlg, CMemberDialog)
    ON_WM_TIMER()
    ON_COMMAND(CommandSignUp, OnSignUp)
    ON_COMMAND(CommandChangePassword, OnChangePassword)
    ON_MESSAGE(WM_VERSION_OUTDATED, OnVersionOutdated)
    ON_MESSAGE(WM_SESSION_LOST, OnSessionLost)
END_MESSAGE_MAP()

CLoginPadDlg::CLoginPadDlg(const std::string& folder)
    : CMemberDialog(IDD, LoginGround, ReadLauncherSettings(folder)), m_account(ReadSavedAccount(folder)),
      m_mainProgram(folder + MainProgramFile), m_newsStrip(m_settings)
{}

// ---- Before the login

bool CLoginPadDlg::OnInitDialog()
{
    CMemberDialog::OnInitDialog();
    SetWindowText(m_settings.title);
    PlaceControl(UserNameEdit, { 466, 164 }, { 175, 18 });
    PlaceControl(PasswordEdit, { 466, 199 }, { 98, 18 });
    AddLink(IDOK, { 455, 234 }, LoginLink, "用户登陆");
    AddLink(CommandSignUp, { 545, 234 }, SignUpLink, "注册新用户");
    AddLink(CommandChangePassword, { 575, 202 }, NoPicture, "修改密码");
    AddCloseLink({ 620, 5 });
    SetTimer(StartTimer, StartMilliseconds);
    return true;
}

// What would only hold up the first picture.
void CLoginPadDlg::FinishStart()
{
    KillTimer(StartTimer);
    OpenPane(m_noticePane, NoticePane, { CPoint(26, 208), CSize(336, 219) }, "webs/notice.htm");
    OpenPane(m_contactPane, ContactPane, { CPoint(500, 311), CSize(138, 111) }, "webs/contact.htm");
    if (checksVersion)
        std::thread(VersionCheckThread, m_hWnd, ReadUpdateSettings(m_settings.folder)).detach();
}

void CLoginPadDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, UserNameEdit, m_account.userName);
    DDX_Text(exchange, PasswordEdit, m_account.password);
}

void CLoginPadDlg::DrawOverGround(CDC& dc) { DrawProductTitle(dc, m_settings.title); }

void CLoginPadDlg::OpenPane(CWebPage& pane, int id, const CRect& place, std::string_view file)
{
    pane.Create(WS_VISIBLE, place, this, id);
    pane.SetScrollBars(false);
    pane.onLink = [](std::string_view address) {
        if (address.starts_with("http://") || address.starts_with("https://"))
            OpenThroughDesktop(address);
    };
    pane.ShowFile(m_settings.folder + std::string(file));
}

void CLoginPadDlg::OnSignUp()
{
    CStockReg2Dlg(m_settings).DoModal();
    GotoDlgCtrl(GetDlgItem(UserNameEdit));
}

void CLoginPadDlg::OnChangePassword()
{
    CModifyPasswordDlg(m_settings).DoModal();
    GotoDlgCtrl(GetDlgItem(PasswordEdit));
}

void CLoginPadDlg::OnLogin()
{
    if (IsWaiting() || !UpdateData())
        return;
    if (m_account.userName.empty() && m_account.password.empty())
        return Tell("请输入完整后再次登录！");
    const std::string url = MemberRequest::MakeUrl(m_settings.baseAddress, "Login", {
        { "UserName", m_account.userName },
        { "Password", m_account.password },
        { "r", RandomNumberText(100, 100000) },
    });
    Send(url, "正在登录…");
}

// "code|sign"
void CLoginPadDlg::OnReply(const std::string& reply)
{
    static constexpr CodeText texts[] = {
        { "-1", "系统尚未配置完成，暂时不能使用" },
        { "-2", "请填写完整后再次递交" },
        { "-3", "您输入的用户名或者密码错误" },
    };
    if (m_isEnding)
        return;
    const size_t separator = text::Find(reply, '|');
    const std::string code(separator == reply.npos ? "" : text::Trim(reply.substr(0, separator)));
    if (code != SuccessCode)
        return TellCode(code, texts, "未知错误");
    m_sign = reply.substr(separator + 1);
    BeginSession();
}

void CLoginPadDlg::BeginSession()
{
    WriteSavedAccount(m_settings.folder, m_account);
    if (!m_mainProgram.Start())
        return Tell(NoMainProgramText + ("\n" + files::LastErrorText()));
    EndOtherLaunchers(m_settings.folder);
    ShowTrayIcon();
    SetTimer(WatchTimer, WatchMilliseconds);
    SetTimer(SessionTimer, m_settings.sessionCheckMilliseconds);
    if (m_newsStrip.Create(CScrollNewsDlg::IDD))
        m_newsStrip.ShowWindow(SW_SHOWNOACTIVATE);
}

void CLoginPadDlg::ShowTrayIcon()
{
    if (CBitmap icon; icon.LoadBitmap(LauncherIcon))
        m_trayIcon.Create(this, 0, icon, m_settings.title, LauncherIcon);
    ShowWindow(SW_HIDE);
}

// ---- After it

void CLoginPadDlg::OnTimer(std::uintptr_t id)
{
    if (id == StartTimer)
        FinishStart();
    else if (id == WatchTimer)
        WatchMainProgram();
    else if (id == SessionTimer)
        std::thread(CheckSession, SessionCheckRecord { m_settings.baseAddress, m_account.userName, m_sign, m_hWnd }).detach();
}

void CLoginPadDlg::WatchMainProgram()
{
    const CMainProgram::State state = m_mainProgram.Watch();
    if (state == CMainProgram::State::Running || !BeginToEnd())
        return;
    if (state == CMainProgram::State::NeverRan)
        TellOverAll(NoMainProgramText, m_settings.title);
    PostQuitMessage(0);
}

LRESULT CLoginPadDlg::OnSessionLost(WPARAM, LPARAM)
{
    if (!BeginToEnd())
        return 0;
    TellOverAll("您的账户已经在别的地方登陆", m_settings.title);
    TerminateMainProgram();
    PostQuitMessage(0);
    return 0;
}

LRESULT CLoginPadDlg::OnVersionOutdated(WPARAM, LPARAM)
{
    if (!BeginToEnd())
        return 0;
    TellOverAll("检测到您的软件版本太低，需要升级后使用", "提醒");
    if (!StartProgram(m_settings.folder + UpdaterFile))
        TellOverAll("升级程序无法启动，请重新安装\n" + files::LastErrorText(), m_settings.title);
    PostQuitMessage(0);
    return 0;
}

// Timers and replies go on behind a message box. False: another end is under way.
bool CLoginPadDlg::BeginToEnd()
{
    KillTimer(WatchTimer);
    KillTimer(SessionTimer);
    return !std::exchange(m_isEnding, true);
}

// The dialog may be hidden, with the terminal in front.
void CLoginPadDlg::TellOverAll(std::string_view text, std::string_view title)
{
    CWnd nobody;
    (IsWindowVisible() && IsWindowEnabled() ? *this : nobody).MessageBox(text, title, MB_OK | MB_TOPMOST);
}
