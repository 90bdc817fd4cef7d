#include "data/quote/SessionWatch.h"

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"
#include "platform/ui/KeyGuard.h"

#include <unistd.h>

namespace
{

constexpr int MostRounds = 60000;
constexpr int CheckEvery = 20; // rounds
constexpr int AskAgainMilliseconds = 100;
constexpr int ReplyWait = 7000;
constexpr int ReplyTotal = 20000;

// The frame knows the kinds of notices by the same numbers.
enum NoticeSource { FromUserService = 1, FromNoticeHost = 2 };

void ShowNotice(HWND frame, NoticeSource source, const UrgentNoticeRecord& notice)
{
    const std::string_view bytes(reinterpret_cast<const char*>(&notice), sizeof notice);
    const std::string file = g_strUserPath + (source == FromUserService ? "tmp\\user_urgent.dat" : "tmp\\bg_urgent.dat");
    if (source == FromUserService && files::Read(file, sizeof notice + 1) == bytes)
        return; // this notice was shown before
    files::CreateFolder(g_strUserPath + "tmp");
    if (files::Replace(file, bytes))
        LinkWindows().Post(frame, WM_SHOW_URGENT_NOTICE, source, 0);
}

void Command(HWND frame, int command) { LinkWindows().Post(frame, WM_COMMAND, static_cast<WPARAM>(command), 0); }

} // namespace

void CSessionWatch::Start(HWND frame, IUserSync& service, const User& user)
{
    Stop();
    if (user.name.empty())
        return;
    m_frame = frame;
    m_service = &service;
    m_user = user;
    m_shared->stop = false;
    m_running = true;
    m_thread = std::thread(&CSessionWatch::Run, this);
}

void CSessionWatch::Stop()
{
    {
        std::lock_guard lock(m_shared->lock);
        m_shared->stop = true;
    }
    m_shared->changed.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

void CSessionWatch::PublishNotice(std::string notice)
{
    m_publishing = !notice.empty();
    std::lock_guard lock(m_shared->lock);
    m_shared->notice = std::move(notice);
}

void CSessionWatch::Run()
{
    for (int number = 0;;) {
        m_checked = true;
        const auto next = Round(number);
        std::unique_lock lock(m_shared->lock);
        if (next == Next::Sleep) {
            number = (number + 1) % MostRounds;
            m_shared->changed.wait_for(lock, std::chrono::milliseconds(roundMilliseconds), [this] { return m_shared->stop; });
        }
        if (m_shared->stop)
            break;
    }
    m_running = false;
}

CSessionWatch::Next CSessionWatch::Round(int number)
{
    if (!g_bHqConnected || !g_bLevel2Login) {
        if (m_active.exchange(false))
            m_service->Disconnect();
        return Next::Sleep;
    }
    if (number % CheckEvery == 0)
        return CheckSession(number);
    if (m_active)
        SendNotice();
    return Next::Sleep;
}

CSessionWatch::Next CSessionWatch::CheckSession(int number)
{
    if (m_active) {
        const auto poll = m_service->PollSession();
        if (poll.isLoggedInElsewhere) {
            EndSession("提示：您已经在其它地方登录行情了!\r\n请检查并重新连接行情主站!");
            return Next::AtOnce;
        }
        if (poll.worked && poll.state) {
            FetchNotice();
            return Next::Sleep;
        }
        m_active = false;
    }

    m_service->SetClientInfo(m_user.clientName, m_user.shanghaiPush, m_user.shenzhenPush);
    const auto verification = m_service->Verify(m_user.name, m_user.password, ProgramVersion, m_user.isFirstVerification, m_user.setting);
    if (verification.isReached && verification.result == 1) {
        m_active = true;
        FetchNotice();
        return Next::Sleep;
    }
    if (verification.isReached) {
        EndSession(text::Format("用户验证失败![%s]\r\n请退出本程序,重新进入系统!", m_service->GetLastMessage().c_str()));
        return Next::AtOnce;
    }
    if (number == 0)
        return Next::Sleep;

    // The service is gone. Until the user agrees to connect anew, or the session has come back by itself.
    while (!m_active) {
        Command(m_frame, CommandLinkOffline);
        const int answer = Ask("网络连接被断开,请点击确定按钮重新连接.\n\n断开可能原因:\n1.网络链路通讯故障.\n2.后台服务器已关闭.",
            MB_OKCANCEL | MB_ICONINFORMATION);
        if (answer == IDOK)
            Command(m_frame, CommandReconnect);
        std::unique_lock lock(m_shared->lock);
        if (answer == IDOK
            || m_shared->changed.wait_for(lock, std::chrono::milliseconds(AskAgainMilliseconds), [this] { return m_shared->stop; }))
            break;
    }
    return Next::AtOnce;
}

// The frame takes the link down, so the next round finds nothing to check.
void CSessionWatch::EndSession(std::string_view message)
{
    m_active = false;
    m_service->Disconnect();
    g_bHqConnected = 0;
    Command(m_frame, CommandLinkOffline);
    Ask(message, MB_ICONERROR);
}

void CSessionWatch::SendNotice()
{
    std::string notice;
    {
        std::lock_guard lock(m_shared->lock);
        notice.swap(m_shared->notice);
    }
    if (notice.empty())
        return;
    const bool isPublished = m_service->PublishNotice(m_user.name, m_user.password, notice);
    m_publishing = false;
    if (isPublished)
        Ask("发布通告成功!", MB_ICONINFORMATION);
    else
        Ask("发布通告失败!\n" + m_service->GetLastMessage(), MB_ICONERROR);
}

// What an editor wrote for users of this level. Who has not traded yet is an ordinary one.
void CSessionWatch::FetchNotice()
{
    if (!m_user.wantsNotices)
        return;
    const auto published = m_service->GetNotice(std::max(GetUserLevel(), 1));
    if (!published)
        return;
    UrgentNoticeRecord notice {};
    text::SetField(notice.title, text::Field(published->source));
    notice.value = static_cast<std::uint32_t>(published->lastDay);
    text::SetField(notice.text, text::Field(published->content));
    ShowNotice(m_frame, FromUserService, notice);
}

int CSessionWatch::Ask(std::string_view message, std::uint32_t type)
{
    struct Question
    {
        std::string message;
        int answer = 0;
        bool isAnswered = false;
    };
    const auto question = std::make_shared<Question>(Question { std::string(message) });
    LinkWindows().RunLater([question, type, shared = m_shared] {
        const int answer = ShowMessageBox(g_hCommWnd, question->message, type | MB_SERVICE_NOTIFICATION);
        std::lock_guard lock(shared->lock);
        question->answer = answer;
        question->isAnswered = true;
        shared->changed.notify_all();
    });
    std::unique_lock lock(m_shared->lock);
    m_shared->changed.wait(lock, [&] { return question->isAnswered || m_shared->stop; });
    return question->answer;
}

void CUrgentNoticeThread::Start(HWND frame, const Task& task)
{
    Stop();
    m_stop.Reset();
    m_thread = std::thread(&CUrgentNoticeThread::Run, this, frame, task);
}

void CUrgentNoticeThread::Stop()
{
    m_stop.Set();
    if (m_thread.joinable())
        m_thread.join();
}

void CUrgentNoticeThread::Run(HWND frame, const Task& task)
{
    const int socket = Connect(task);
    if (socket < 0)
        return;
    if (task.wantsNotice)
        FetchNotice(socket, frame);
    if (task.upgradeQuestion)
        FetchUpgrade(socket, frame, *task.upgradeQuestion);
    close(socket);
}

int CUrgentNoticeThread::Connect(const Task& task)
{
    constexpr size_t Tries = 2;
    for (size_t i = 0; i < std::min(Tries, task.hosts.size()); ++i) {
        int socket = -1;
        char status[256] = {};
        if (DirectConnect(&socket, task.proxy, task.hosts[i].address.c_str(), task.hosts[i].port, GetTickCount(), status, &m_stop))
            return socket;
    }
    return -1;
}

template <typename Body>
static bool Ask(int socket, const Body& body, ChannelReply& reply, const network::CStopSignal& stop)
{
    struct [[gnu::packed]]
    {
        RequestHeader header;
        Body body;
    } request { { wire::NoticeLink, 0, 0, 0, sizeof body, sizeof body }, body };
    return SendToSocket(socket, &request, sizeof request) != -1 && ReceiveOneReply(socket, reply, ReplyWait, ReplyTotal, &stop);
}

void CUrgentNoticeThread::FetchNotice(int socket, HWND frame)
{
    constexpr size_t EmptyNotice = 11;
    const auto reply = std::make_unique<ChannelReply>();
    const auto notice = std::make_unique<UrgentNoticeRecord>();
    if (!Ask(socket, wire::NoticeRequest { wire::TypeNotice, {} }, *reply, m_stop) || reply->Length() <= EmptyNotice
        || !UnpackUrgentNotice(reply->Reader(), *notice))
        return;
    ShowNotice(frame, FromNoticeHost, *notice);
}

void CUrgentNoticeThread::FetchUpgrade(int socket, HWND frame, const wire::PassInfoRequest& question)
{
    constexpr size_t ShortestAnswer = 179;
    const auto reply = std::make_unique<ChannelReply>();
    if (!Ask(socket, question, *reply, m_stop) || reply->Length() < ShortestAnswer)
        return;
    const auto upgrade = std::make_shared<PendingUpgradeRecord>();
    UnpackPassInfo(reply->Reader(), *upgrade);
    LinkWindows().RunLater([upgrade, frame] {
        g_pendingUpgrade = *upgrade;
        SaveNeedAutoUpFile(g_pendingUpgrade);
        LinkWindows().Post(frame, WM_CHECK_UPGRADE, 0, 0);
    });
}
