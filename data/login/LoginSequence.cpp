// From the connected link to the end of the login: each reply asks for the next one.

#include "data/login/LoginDlg.h"
#include "data/login/PostLoginFiles.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostLists.h"
#include "data/quote/HostTable.h"
#include "data/quote/MainConfig.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "data/store/ZipReader.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/ui/Controls.h"

namespace
{

// Tags of the requests, by which the replies are known.
enum Step : std::uint16_t {
    FileInfoStep = 105,
    FileChunkStep = 106,
    ShenzhenCountStep = 107,
    ShanghaiCountStep = 108,
    ShenzhenPageStep = 109,
    ShanghaiPageStep = 110,
    SessionStep = 111,
    LoginStep = 116,
    FinanceStep = 117,
    CapitalStep = 118,
    LoginAltStep = 123,
    NoticeStep = 145,
    ServerInfoStep = 147,
    RemoteConfigStep = 149,
    PassInfoStep = 153,
};

constexpr int fewestCodes = 100;
const char* const marketNames[] = { "深圳", "上海" };

} // namespace

void CLoginDlg::Ask(int tag, const std::function<int()>& request)
{
    g_nRequestId = MakeRequestId(&m_requestId, KindLoginDlg);
    g_nRequestTag = static_cast<std::uint16_t>(tag);
    const bool isLogin = tag == LoginStep || tag == LoginAltStep;
    SetTimer(
        ReplyTimer, isLogin ? std::min(static_cast<unsigned>(g_mainConfig.timeOutSeconds) * 1000, stepMilliseconds) : stepMilliseconds);
    m_awaitedStep = tag;
    if (!request())
        Fail("连接失败!");
}

LRESULT CLoginDlg::OnQuoteConnectDone(WPARAM result, LPARAM channel)
{
    if (channel != 0)
        return 0;
    CQuoteConnection* link = g_quoteConnections[0];
    if (m_isEnding || !link || link->IsConnecting() || link->IsStarted() || !KillTimer(ConnectTimer))
        return 0; // the news of an attempt that was given up
    if (!CompleteQuoteConnect(0, static_cast<int>(result)) || !link->StartWorkers()) {
        const std::string reason = IsPreOpenWindow() ? "行情正在初始化,请稍候再连接!" : link->GetStatusText();
        CloseLinks();
        ShowFault(reason);
        if (!TryOtherHost())
            Fail(reason);
        return 0;
    }
    const QuoteLogin& login = g_quoteLogin;
    if (login.byType30)
        Ask(LoginAltStep, [&] { return g_quoteProtocol->RequestLoginAlt(login.user, login.password); });
    else
        Ask(LoginStep, [&] { return g_quoteProtocol->RequestLogin(login.user, login.password); });
    return 0;
}

LRESULT CLoginDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    const ReplyHeader& header = g_replies[channel].header;
    // Pages behind this dialog go on being served.
    if (channel != 0 || GetRequestTargetKind(header.requestId) != KindLoginDlg) {
        if (g_linkSupervisor)
            g_linkSupervisor->OnQuoteReply(static_cast<int>(channel));
        return 0;
    }
    if (m_isEnding || header.requestId != m_requestId || m_awaitedStep == 0 || header.routingTag != m_awaitedStep)
        return 0;
    KillTimer(ReplyTimer);
    m_awaitedStep = 0;

    switch (header.routingTag) {
    case LoginStep: OnLoginAnswer(g_quoteProtocol->DecodeLoginAccepted() != 0, "请求被拒绝!"); break;
    case LoginAltStep: OnLoginAltAnswer(); break;
    case ServerInfoStep: OnServerInfo(); break;
    case PassInfoStep:
        g_quoteProtocol->DecodePassInfo(nullptr);
        if (m_files[BrokerStep].remoteName.empty())
            StepDone(BrokerStep);
        else
            StartPostLoginStep(BrokerStep);
        break;
    case FileInfoStep: OnPostLoginFile(true); break;
    case FileChunkStep: OnPostLoginFile(false); break;
    case RemoteConfigStep:
        g_quoteProtocol->DecodeRemoteConfig();
        Ask(NoticeStep, [] { return g_quoteProtocol->RequestCode10(); });
        break;
    case NoticeStep:
        g_quoteProtocol->DecodeCode10();
        SetStatusText("提取通告...");
        Ask(SessionStep, [] { return g_quoteProtocol->RequestSessionKeys(); });
        break;
    case SessionStep: OnSessionKeys(); break;
    case ShenzhenCountStep: OnCodeCount(Shenzhen); break;
    case ShanghaiCountStep: OnCodeCount(Shanghai); break;
    case ShenzhenPageStep: OnCodePage(Shenzhen); break;
    case ShanghaiPageStep: OnCodePage(Shanghai); break;
    case FinanceStep: OnFinance(); break;
    case CapitalStep: OnCapitalChanges(); break;
    }
    return 0;
}

void CLoginDlg::Tell(std::string_view text, std::uint32_t icon)
{
    if (!isUnattended)
        ShowMessageBox(m_hWnd, text, icon);
}

void CLoginDlg::OnLoginAnswer(bool isAccepted, const std::string& refusal)
{
    if (!isAccepted)
        return Fail(refusal);
    SetStatusText("初始化数据...");
    Ask(ServerInfoStep, [] { return g_quoteProtocol->RequestServerInfo(); });
}

// No trade account is signed in here: the branch is that of the one that signed in last, if there is one.
void CLoginDlg::OnLoginAltAnswer()
{
    constexpr int accepted = 1, forListedBranches = 1;
    int result = 0, mode = 0;
    std::string refusal;
    g_quoteProtocol->DecodeLoginAltReply(&result, &refusal, &mode);
    const bool checksBranch = result == accepted && mode == forListedBranches && g_loginRecord.isValid;
    if (checksBranch && !IsBranchServed(g_loginRecord.branch, g_quoteProtocol->GetSignOnHosts()))
        return Fail("该主站不提供对此营业部的行情服务!");
    OnLoginAnswer(result == accepted, refusal.empty() ? "请求被拒绝!" : refusal);
}

void CLoginDlg::OnServerInfo()
{
    const ServerInfo info = g_quoteProtocol->DecodeLoginReply();
    if (!info.isAccepted) {
        Fail("连接失败!");
        Tell("主站拒绝提供服务!可能原因:\n1.您用的版本与服务器不匹配 \n2.服务器端太忙 \n3.网络其它原因,请检查通讯设置.", MB_ICONWARNING);
        return;
    }
    m_tables.SetStamps(info);
    SetStatusText("提取通行证信息...");
    Ask(PassInfoStep,
        [] { return g_quoteProtocol->RequestPassInfo(g_mainConfig.userName, static_cast<float>(text::ToDouble(ProgramVersion))); });
}

// ---- Files

static bool UnpackArchive(const std::string& archive, const std::string& folder)
{
    bool hasPages = false, hasHostList = false;
    if (!ExtractZipToFolder(archive, folder, &hasPages, &hasHostList))
        return false;
    if (hasPages)
        ExtractZipToFolder(folder + "pages.zip", folder + "pages\\");
    if (hasHostList && !g_mainConfig.forbidsOtherHosts)
        TakeDeliveredHostLists(folder + "newhost.lst");
    return true;
}

// The tables of an archive that is current may have been damaged since. Other archives hold files that the user may change.
static bool NoteUnpackedTables(const std::string& archive, const std::string& folder, CTableRefresh& tables)
{
    const std::vector<ExtractedFile> unpacked = ListExtractedFiles(archive, folder);
    for (const ExtractedFile& file : unpacked)
        tables.NoteFile(file.path);
    const auto isWhole = [](const ExtractedFile& file) { return files::Exists(file.path) && files::GetSize(file.path) == file.size; };
    return std::ranges::all_of(unpacked, isWhole) || UnpackArchive(archive, folder);
}

void CLoginDlg::StartPostLoginStep(int step)
{
    m_postLoginStep = step;
    const PostLoginFile& file = m_files[static_cast<size_t>(step)];
    SetStatusText(text::Format("更新%s...", file.title));
    m_download = CHostFileDownload(file.remoteName, g_strUserPath + file.localName);
    if (file.unpackTo)
        m_download.unpack = [folder = g_strUserPath + file.unpackTo](const std::string& archive) { return UnpackArchive(archive, folder); };
    Ask(FileInfoStep, [this] { return m_download.RequestInfo(); });
}

// A file that doesn't arrive whole stops no login: the old one stays, and the next login asks again.
void CLoginDlg::OnPostLoginFile(bool isInfo)
{
    using Outcome = CHostFileDownload::Step;
    const int step = m_postLoginStep;
    const PostLoginFile& file = m_files[static_cast<size_t>(step)];
    const std::string path = g_strUserPath + file.localName;
    const Outcome outcome = isInfo ? m_download.OnInfo() : m_download.OnChunk();
    if (outcome == Outcome::More) {
        SetStatusText(text::Format("更新%s%3d%%", file.title, m_download.GetPercent()));
        SetProgress(m_download.GetPercent());
        return Ask(FileChunkStep, [this] { return m_download.RequestChunk(); });
    }
    if (outcome == Outcome::Missing && file.goesWithHost)
        files::Delete(path);
    if (IsTableStep(step) && outcome != Outcome::Missing) {
        m_tables.NoteFile(path);
        if (outcome == Outcome::Broken || (file.unpackTo && !NoteUnpackedTables(path, g_strUserPath + file.unpackTo, m_tables)))
            m_tables.MarkIncomplete();
    }
    StepDone(step);
}

void CLoginDlg::StepDone(int step)
{
    switch (const int next = StepAfter(step)) {
    case NoticesFollow:
        SetStatusText("提取远程消息配置...");
        Ask(RemoteConfigStep, [] { return g_quoteProtocol->RequestRemoteConfig(); });
        break;
    case UpdatesFollow: SendUpdates(); break;
    default: StartPostLoginStep(next); break;
    }
}

// ---- Code tables

void CLoginDlg::OnSessionKeys()
{
    g_quoteProtocol->DecodeSessionKeys();
    if (m_tables.AreTablesOutdated()) {
        SetStatusText("传输深圳初始化数据");
        Ask(ShenzhenCountStep, [] { return g_quoteProtocol->RequestCodeTableCount(Shenzhen, g_nHostToday); });
    } else if (g_state.isOnlyHongKong)
        StartPostLoginStep(FirstTableStep);
    else
        FinishLogin();
}

void CLoginDlg::RequestCodePage(int market)
{
    const int first = m_tables.GetReceived(market);
    Ask(market == Shenzhen ? ShenzhenPageStep : ShanghaiPageStep, [=] { return g_quoteProtocol->RequestCodeTablePage(market, first); });
}

void CLoginDlg::OnCodeCount(int market)
{
    const int count = g_quoteProtocol->DecodeCodeTableCount();
    if (count < fewestCodes) {
        CloseLinks();
        Tell(market == Shenzhen ? "深圳INF数据有问题!" : "上海初始化数据有问题!", MB_ICONERROR);
        return OnCancel();
    }
    m_tables.Expect(market, count);
    SetStatusText(text::Format("传输%s初始化数据", marketNames[market]));
    RequestCodePage(market);
}

void CLoginDlg::OnCodePage(int market)
{
    if (!m_tables.TakePage(market))
        return Fail(text::Format("传输%s初始化数据失败!", marketNames[market]));
    SetStatusText(text::Format("传输%s初始化数据%3d%%", marketNames[market], m_tables.GetPercent(market)));
    SetProgress(m_tables.GetPercent(market));
    if (!m_tables.IsComplete(market))
        return RequestCodePage(market);
    if (market == Shenzhen) {
        SetStatusText("传输上海初始化数据");
        return Ask(ShanghaiCountStep, [] { return g_quoteProtocol->RequestCodeTableCount(Shanghai, g_nHostToday); });
    }
    if (!m_tables.Save()) {
        CloseLinks();
        Tell("数据存盘失败!\n请确认运行目录有没有读写权限或磁盘空间是否足够,\n可能病毒将磁盘文件损坏,\n必要时请用数据维护工具清除缓存。",
            MB_ICONINFORMATION);
        return OnCancel();
    }
    if (g_state.isDebugMode)
        return FinishLogin();
    StartPostLoginStep(FirstTableStep);
}

// ---- Figures and capital changes

int CLoginDlg::SendFinanceBatch()
{
    const auto items = m_tables.NextFinanceItems();
    if (items.empty())
        return 0;
    SetStatusText(text::Format("更新财务资料库%3d%%", m_tables.GetUpdatePercent()));
    SetProgress(m_tables.GetUpdatePercent());
    Ask(FinanceStep, [&] { return g_quoteProtocol->RequestFinanceBase(items); });
    return 1;
}

int CLoginDlg::SendCapitalChangeBatch()
{
    const auto items = m_tables.NextCapitalItems();
    if (items.empty())
        return 0;
    SetStatusText(text::Format("更新权息资料库%3d%%", m_tables.GetUpdatePercent()));
    SetProgress(m_tables.GetUpdatePercent());
    Ask(CapitalStep, [&] { return g_quoteProtocol->RequestCapitalChangeBase(items); });
    return 1;
}

void CLoginDlg::SendUpdates()
{
    if (SendFinanceBatch())
        return;
    SetStatusText("正在将更新结果存盘...");
    if (!m_tables.SaveFinanceUpdates())
        m_tables.MarkIncomplete();
    if (!SendCapitalChangeBatch())
        FinishTables();
}

void CLoginDlg::OnFinance()
{
    if (!m_tables.TakeFinance())
        return Fail("更新财务资料库失败!");
    SendUpdates();
}

void CLoginDlg::OnCapitalChanges()
{
    switch (m_tables.TakeCapitalChanges()) {
    case CTableRefresh::Merged::NotWritten: return Fail("权息资料库不能存盘!");
    case CTableRefresh::Merged::Nothing: return Fail("更新权息资料库失败!");
    case CTableRefresh::Merged::Some: break;
    }
    if (SendCapitalChangeBatch())
        return;
    m_tables.WriteUpdateMap(0);
    FinishTables();
}

// ---- The end

void CLoginDlg::FinishTables()
{
    m_tables.Commit();
    FinishLogin();
}

void CLoginDlg::FinishLogin()
{
    SetStatusText("初始化系统平台...");
    if (startupMode) {
        const bool isUser = g_mainConfig.lastLoginType == 1 && g_mainConfig.userName != GuestName;
        if (!isUser)
            g_mainConfig.userName = GuestName;
    }
    SaveHostChoices();
    g_bHqConnected = 1;
    g_reconnectState[0] = ReconnectNone;
    g_state.loginMode = 0;
    g_state.isOffline = false;
    if (g_linkSupervisor)
        g_linkSupervisor->login = g_quoteLogin;
    End(IDOK);
}
