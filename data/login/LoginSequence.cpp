#include "data/login/LoginSequence.h"

#include "data/quote/AccountCaches.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostLists.h"
#include "data/quote/MainConfig.h"
#include "data/store/LinkState.h"
#include "data/store/ZipReader.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Base.h"

#include <utility>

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

void CLoginSequence::Begin(const QuoteLogin& login)
{
    const CQuoteConnection& link = *g_quoteConnections[0];
    m_tables.Reset();
    m_tables.SetHost(link.GetHostAddress(), link.GetPort());
    m_files = MakePostLoginFiles();
    if (login.byType30)
        Ask(LoginAltStep, [&] { return g_quoteProtocol->RequestLoginAlt(login.user, login.password); });
    else
        Ask(LoginStep, [&] { return g_quoteProtocol->RequestLogin(login.user, login.password); });
}

void CLoginSequence::Ask(int tag, const std::function<int()>& request)
{
    m_awaitedStep = tag;
    const auto send = [&] {
        const auto asking = ::Ask({ MakeRequestId(&m_requestId, KindLoginDlg), tag });
        return request() != 0;
    };
    if (!send())
        Fail("连接失败!");
}

unsigned CLoginSequence::GetPatience() const
{
    const bool isLogin = m_awaitedStep == LoginStep || m_awaitedStep == LoginAltStep;
    return isLogin ? std::min(static_cast<unsigned>(g_mainConfig.timeOutSeconds) * 1000, stepMilliseconds) : stepMilliseconds;
}

bool CLoginSequence::IsDue(const ReplyHeader& header) const
{
    return IsWaiting() && header.requestId == m_requestId && header.routingTag == m_awaitedStep;
}

void CLoginSequence::TakeReply()
{
    switch (std::exchange(m_awaitedStep, 0)) {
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
        onStatus("提取通告...");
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
}

void CLoginSequence::Fail(std::string_view status, std::string_view notice)
{
    Stop();
    onEnd({ LoginEnd::Failed, std::string(status), std::string(notice) });
}

void CLoginSequence::GiveUp(std::string_view notice, std::uint32_t icon)
{
    Stop();
    onEnd({ LoginEnd::Hopeless, "", std::string(notice), icon });
}

void CLoginSequence::OnLoginAnswer(bool isAccepted, const std::string& refusal)
{
    if (!isAccepted)
        return Fail(refusal);
    onStatus("初始化数据...");
    Ask(ServerInfoStep, [] { return g_quoteProtocol->RequestServerInfo(); });
}

// No trade account is signed in here: the branch is that of the one that signed in last, if there is one.
void CLoginSequence::OnLoginAltAnswer()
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

void CLoginSequence::OnServerInfo()
{
    const ServerInfo info = g_quoteProtocol->DecodeLoginReply();
    if (!info.isAccepted)
        return Fail(
            "连接失败!", "主站拒绝提供服务!可能原因:\n1.您用的版本与服务器不匹配 \n2.服务器端太忙 \n3.网络其它原因,请检查通讯设置.");
    m_tables.SetStamps(info);
    onStatus("提取通行证信息...");
    Ask(PassInfoStep,
        [] { return g_quoteProtocol->RequestPassInfo(g_mainConfig.userName, static_cast<float>(text::ToDouble(ProgramVersion))); });
}

// ---- Files

// The tables of an archive that is current may have been damaged since. Other archives hold files that the user may change.
static bool AreUnpacked(const std::vector<ExtractedFile>& tables, const std::string& archive, const std::string& folder)
{
    const auto isWhole = [](const ExtractedFile& file) { return files::Exists(file.path) && files::GetSize(file.path) == file.size; };
    return std::ranges::all_of(tables, isWhole) || UnpackHostArchive(archive, folder);
}

void CLoginSequence::StartPostLoginStep(int step)
{
    m_postLoginStep = step;
    const PostLoginFile& file = m_files[static_cast<size_t>(step)];
    onStatus(text::Format("更新%s...", file.title));
    m_download = CHostFileDownload(file.remoteName, g_strUserPath + file.localName);
    if (file.unpackTo)
        m_download.unpack = [folder = g_strUserPath + file.unpackTo](
                                const std::string& archive) { return UnpackHostArchive(archive, folder); };
    Ask(FileInfoStep, [this] { return m_download.RequestInfo(); });
}

// A file that doesn't arrive whole stops no login: the old one stays, and the next login asks again.
void CLoginSequence::OnPostLoginFile(bool isInfo)
{
    using Outcome = CHostFileDownload::Step;
    const int step = m_postLoginStep;
    const PostLoginFile& file = m_files[static_cast<size_t>(step)];
    const std::string path = g_strUserPath + file.localName;
    const Outcome outcome = isInfo ? m_download.OnInfo() : m_download.OnChunk();
    if (outcome == Outcome::More) {
        onStatus(text::Format("更新%s%3d%%", file.title, m_download.GetPercent()));
        onProgress(m_download.GetPercent());
        return Ask(FileChunkStep, [this] { return m_download.RequestChunk(); });
    }
    if (outcome == Outcome::Missing && file.goesWithHost)
        files::Delete(path);
    if (IsTableStep(step) && outcome != Outcome::Missing) {
        const std::string folder = g_strUserPath + (file.unpackTo ? file.unpackTo : "");
        const std::vector<ExtractedFile> unpacked = file.unpackTo ? ListExtractedFiles(path, folder) : std::vector<ExtractedFile>();
        if (outcome == Outcome::Broken || !AreUnpacked(unpacked, path, folder))
            m_tables.MarkIncomplete();
        if (step != NewsStep) { // its files change all day, and each login looks after them
            m_tables.NoteFile(path);
            for (const ExtractedFile& table : unpacked)
                m_tables.NoteFile(table.path);
        }
    }
    StepDone(step);
}

void CLoginSequence::StepDone(int step)
{
    if (step == NewsStep && !m_tables.AreReplaced() && !g_state.isOnlyHongKong)
        return onEnd({}); // it came alone
    switch (const int next = StepAfter(step)) {
    case NoticesFollow:
        onStatus("提取远程消息配置...");
        Ask(RemoteConfigStep, [] { return g_quoteProtocol->RequestRemoteConfig(); });
        break;
    case UpdatesFollow: SendUpdates(); break;
    default: StartPostLoginStep(next); break;
    }
}

// ---- Code tables

void CLoginSequence::OnSessionKeys()
{
    g_quoteProtocol->DecodeSessionKeys();
    if (m_tables.AreTablesOutdated()) {
        onStatus("传输深圳初始化数据");
        Ask(ShenzhenCountStep, [] { return g_quoteProtocol->RequestCodeTableCount(Shenzhen, g_nHostToday); });
    } else {
        StartPostLoginStep(g_state.isOnlyHongKong ? FirstTableStep : NewsStep);
    }
}

void CLoginSequence::RequestCodePage(int market)
{
    const int first = m_tables.GetReceived(market);
    Ask(market == Shenzhen ? ShenzhenPageStep : ShanghaiPageStep, [=] { return g_quoteProtocol->RequestCodeTablePage(market, first); });
}

void CLoginSequence::OnCodeCount(int market)
{
    const int count = g_quoteProtocol->DecodeCodeTableCount();
    if (count < fewestCodes)
        return Fail(market == Shenzhen ? "深圳INF数据有问题!" : "上海初始化数据有问题!");
    m_tables.Expect(market, count);
    onStatus(text::Format("传输%s初始化数据", marketNames[market]));
    RequestCodePage(market);
}

void CLoginSequence::OnCodePage(int market)
{
    if (!m_tables.TakePage(market))
        return Fail(text::Format("传输%s初始化数据失败!", marketNames[market]));
    onStatus(text::Format("传输%s初始化数据%3d%%", marketNames[market], m_tables.GetPercent(market)));
    onProgress(m_tables.GetPercent(market));
    if (!m_tables.IsComplete(market))
        return RequestCodePage(market);
    if (market == Shenzhen) {
        onStatus("传输上海初始化数据");
        return Ask(ShanghaiCountStep, [] { return g_quoteProtocol->RequestCodeTableCount(Shanghai, g_nHostToday); });
    }
    if (!m_tables.Unpack())
        return Fail("初始化数据没有取得!");
    if (!m_tables.Save())
        return GiveUp("不能将TNF数据存盘\n" + files::LastErrorText()
                + "\n\n数据存盘失败!\n请确认运行目录有没有读写权限或磁盘空间是否足够,\n可能病毒将磁盘文件损坏。",
            MB_ICONERROR);
    if (g_state.isDebugMode)
        return onEnd({});
    StartPostLoginStep(FirstTableStep);
}

// ---- Figures and capital changes

int CLoginSequence::SendFinanceBatch()
{
    const auto items = m_tables.NextFinanceItems();
    if (items.empty())
        return 0;
    onStatus(text::Format("更新财务资料库%3d%%", m_tables.GetUpdatePercent()));
    onProgress(m_tables.GetUpdatePercent());
    Ask(FinanceStep, [&] { return g_quoteProtocol->RequestFinanceBase(items); });
    return 1;
}

int CLoginSequence::SendCapitalChangeBatch()
{
    const auto items = m_tables.NextCapitalItems();
    if (items.empty())
        return 0;
    onStatus(text::Format("更新权息资料库%3d%%", m_tables.GetUpdatePercent()));
    onProgress(m_tables.GetUpdatePercent());
    Ask(CapitalStep, [&] { return g_quoteProtocol->RequestCapitalChangeBase(items); });
    return 1;
}

void CLoginSequence::SendUpdates()
{
    if (SendFinanceBatch())
        return;
    onStatus("正在将更新结果存盘...");
    if (!m_tables.SaveFinanceUpdates())
        m_tables.MarkIncomplete();
    if (!SendCapitalChangeBatch())
        FinishTables();
}

void CLoginSequence::OnFinance()
{
    m_tables.TakeFinance(); // a host may have no figures of so many instruments in a row
    SendUpdates();
}

void CLoginSequence::OnCapitalChanges()
{
    const CTableRefresh::Merged merged = m_tables.TakeCapitalChanges();
    if (merged == CTableRefresh::Merged::NotWritten)
        return Fail("权息资料库不能存盘! " + files::LastErrorText());
    if (SendCapitalChangeBatch())
        return;
    // A host may leave out some shares; when it has none at all, the next login asks again.
    if (!m_tables.HasCapitalChanges())
        m_tables.MarkIncomplete();
    m_tables.WriteUpdateMap(0);
    FinishTables();
}

// ---- The end

void CLoginSequence::FinishTables()
{
    m_tables.Commit();
    onEnd({});
}
