#include "data/quote/LinkSupervisor.h"

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/ConnectPatience.h"
#include "data/quote/DialogRequests.h"
#include "data/quote/ProtocolLists.h"
#include "data/quote/SessionWatch.h"
#include "data/quote/UserRights.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/NoticeFlags.h"

#include <utility>

namespace
{

constexpr int SilentSeconds = 50;
constexpr int TicksPerMinute = 6; // of the reconnect timer
constexpr int OfflineTicks = 3 * TicksPerMinute;
constexpr unsigned AttemptMilliseconds = 10000;

CQuoteConnection* Link(int channel) { return g_quoteConnections[channel]; }

std::atomic<int>& IsUp(int channel) { return channel == 0 ? g_bHqConnected : g_bDsConnected; }

bool IsLoginTag(int tag)
{
    using enum CLinkSupervisor::FrameTag;
    return tag == LoginTag || tag == LoginAltTag || tag == ServerInfoTag || tag == SessionTag || tag == ExtLoginTag;
}

} // namespace

CLinkSupervisor::CLinkSupervisor()
{
    g_linkSupervisor = this;
    g_onLinkLost = [this](int channel) { ShowDisconnectNotice(channel); };
}

CLinkSupervisor::~CLinkSupervisor()
{
    g_linkSupervisor = nullptr;
    g_onLinkLost = {};
}

void CLinkSupervisor::OnTimer(int timer)
{
    switch (timer) {
    case RefreshTimer:
        // A link takes one background request at a time: the rare one goes first, the status quotes follow.
        m_areSerialsDue |= ++m_refreshTicks % 6 == 0;
        if (m_areSerialsDue && g_bHqConnected)
            m_areSerialsDue = !Request(
                SerialsTag, [] { return g_quoteProtocol->RequestCode4(); }, true);
        RequestStatusQuotes();
        break;

    case SendTimer:
        for (int channel : { 0, 1 })
            if (Link(channel))
                Link(channel)->WakeSender();
        SendDueStatusQuotes();
        if (m_dueLoginTag)
            RequestLoginStep(m_dueLoginTag);
        break;

    case ReconnectTimer:
        if (++m_reconnectTicks % 2 == 0 && g_bDsConnected)
            Request(SerialsTag, [] { return g_quoteProtocol->RequestExt9200(); });
        CheckReconnect(0);
        CheckReconnect(1);
        if (m_reconnectTicks % TicksPerMinute == 0)
            CheckSessionWatch();
        break;

    case IdleTimer:
        if (!g_state.isDownloading) {
            CountIdle(0);
            CountIdle(1);
        }
        break;
    }
}

bool CLinkSupervisor::Request(int tag, const std::function<int()>& request, bool background)
{
    const auto asking = Ask({ MakeRequestId(&m_requestId, KindFrame), tag, background });
    const bool isAccepted = request() != 0;
    if (isAccepted && IsLoginTag(tag))
        m_awaitedLoginTag[tag == ExtLoginTag] = tag;
    return isAccepted;
}

// A reply to a step of the login changes the date, the rights and the session. It counts once, and only if it was asked for.
bool CLinkSupervisor::TakeLoginReply(int channel, int tag)
{
    if (tag != m_awaitedLoginTag[channel])
        return false;
    m_awaitedLoginTag[channel] = 0;
    return true;
}

void CLinkSupervisor::RequestStatusQuotes()
{
    m_areStatusQuotesDue[0] = m_areStatusQuotesDue[1] = true;
    SendDueStatusQuotes();
}

// A slow link is nearly always busy: a request that it refuses is tried again until it fits between two others.
void CLinkSupervisor::SendDueStatusQuotes()
{
    if (!m_areStatusQuotesDue[0] && !m_areStatusQuotesDue[1])
        return;
    std::vector<wire::ListItem> items;
    std::vector<wire::ExtInstrument> extended;
    for (const auto& status : g_state.statusCodes) {
        if (status.code.empty())
            continue;
        if (status.market > Shanghai) {
            wire::ExtInstrument item { status.market, {} };
            status.code.copy(item.code, sizeof item.code - 1);
            extended.push_back(item);
            continue;
        }
        wire::ListItem item { status.market, {} };
        status.code.copy(item.code, sizeof item.code);
        items.push_back(item);
    }
    const auto isRefused = [&](const std::function<int()>& request) { return !Request(StatusQuotesTag, request, true); };
    m_areStatusQuotesDue[0] =
        m_areStatusQuotesDue[0] && g_bHqConnected && !items.empty() && isRefused([&] { return g_quoteProtocol->RequestQuoteList(items); });
    m_areStatusQuotesDue[1] = m_areStatusQuotesDue[1] && g_bDsConnected && !extended.empty()
        && isRefused([&] { return g_quoteProtocol->RequestExtQuotes(extended); });
}

void CLinkSupervisor::RenewSession()
{
    if (g_bHqConnected)
        RequestLoginStep(ServerInfoTag);
}

// Over a standing link others ask as well, and a busy one refuses it: the send timer tries again.
void CLinkSupervisor::RequestLoginStep(int tag)
{
    const auto request = tag == SessionTag ? &CQuoteProtocol::RequestSessionKeys : &CQuoteProtocol::RequestServerInfo;
    m_dueLoginTag = Request(tag, [request] { return (*g_quoteProtocol.*request)(); }) ? 0 : tag;
}

// Advanced quotes need a session that somebody watches: a watch that stands still counts as a lost one.
void CLinkSupervisor::CheckSessionWatch()
{
    const bool wasChecked = g_sessionWatch.TakeCheckedMark();
    if (g_bLevel2Login && g_bHqConnected && !wasChecked)
        LinkWindows().Post(g_hMainWnd, WM_COMMAND, CommandLinkOffline, 0);
}

// A try that came to nothing in time is given up; the next one starts.
void CLinkSupervisor::CheckReconnect(int channel)
{
    if (IsUp(channel) || !Link(channel) || (channel == 0 && g_hConnectDlg)) // the login has the link in its hands
        return;
    auto& state = g_reconnectState[channel];
    const bool rests = channel == 0 && m_attempts >= frame.lastAttempt && m_reconnectTicks % OfflineTicks != 0;
    if (state == ReconnectDue && !rests)
        LinkWindows().Post(g_hMainWnd, WM_QUOTE_RECONNECT, 0, channel);
    else if (state == ReconnectRunning && GetTickCount() - m_attemptAt[channel] >= GetConnectPatience(AttemptMilliseconds)) {
        Link(channel)->Close();
        state = ReconnectDue;
    }
}

void CLinkSupervisor::CountIdle(int channel)
{
    auto* link = Link(channel);
    if (!link || !link->IsStarted())
        return;
    link->SetIdleTicks(link->GetIdleTicks() + 1);
    if (link->GetIdleTicks() <= SilentSeconds)
        return;
    link->Close();
    ShowDisconnectNotice(channel);
}

void CLinkSupervisor::OnQuoteConnectDone(int result, int channel)
{
    auto* link = channel == 0 || channel == 1 ? Link(channel) : nullptr;
    if (!link || link->IsConnecting() || link->IsStarted())
        return; // the news of an attempt that was given up
    if (!CompleteQuoteConnect(channel, result)) {
        link->Close();
        g_reconnectState[channel] = ReconnectDue;
        return;
    }
    if (channel == 0 && ThrottleConnectAttempts()) {
        link->Close();
        return GoOffline();
    }
    if (!link->StartWorkers()) {
        g_reconnectState[channel] = ReconnectDue;
        return;
    }
    link->SetQueueLength(0);
    // The host knows nothing of the session before: sign in again, then go on.
    if (channel == 1)
        Request(ExtLoginTag, [] { return g_quoteProtocol->RequestExtLogin(); });
    else if (login.byType30)
        Request(LoginAltTag, [&] { return g_quoteProtocol->RequestLoginAlt(login.user, login.password); });
    else
        Request(LoginTag, [&] { return g_quoteProtocol->RequestLogin(login.user, login.password); });
}

void CLinkSupervisor::ContinueLogin(int tag)
{
    int result = 0, mode = 0;
    std::string text;
    bool accepted = true;
    switch (tag) {
    case LoginTag: accepted = g_quoteProtocol->DecodeLoginAccepted(); break;
    case LoginAltTag:
        g_quoteProtocol->DecodeLoginAltReply(&result, &text, &mode);
        accepted = result == 1;
        break;
    case ServerInfoTag:
        m_serverInfo = g_quoteProtocol->DecodeLoginReply();
        accepted = m_serverInfo.isAccepted;
        text = "主站拒绝提供服务!";
        break;
    default: g_quoteProtocol->DecodeSessionKeys(); break;
    }
    if (!accepted) {
        // A full host may have room again long before anybody comes to answer. A refused password isn't sent over and over.
        const bool isTriedAgain = tag == ServerInfoTag && g_shell.isUserThere && !g_shell.isUserThere();
        g_reconnectState[0] = isTriedAgain ? ReconnectDue : ReconnectNone;
        Link(0)->Close();
        if (!isTriedAgain && frame.askForLogin)
            frame.askForLogin(text.empty() ? "请求被拒绝!" : text);
        return;
    }
    if (tag != SessionTag)
        return RequestLoginStep(tag == ServerInfoTag ? SessionTag : ServerInfoTag);

    ForgetFreshQuotes(0);
    g_bHqConnected = 1;
    g_reconnectState[0] = ReconnectNone;
    m_attempts = 0;
    if (m_serverInfo.hasOtherNotice)
        Request(NoticeTag, [] { return g_quoteProtocol->RequestCode10(); });
    if (frame.linkRestored)
        frame.linkRestored(0);
}

void CLinkSupervisor::OnQuoteReconnect(int channel)
{
    if (!Link(channel) || IsUp(channel) || Link(channel)->IsStarted() || (channel == 0 && g_hConnectDlg))
        return;
    if (channel == 1) {
        if (!g_state.hasExtendedMarkets || g_hDsConnectDlg)
            return;
    } else if (++m_attempts == frame.lastAttempt) {
        return GoOffline();
    }
    g_reconnectState[channel] = ReconnectRunning;
    m_attemptAt[channel] = GetTickCount();
    if (!Link(channel)->Connect())
        g_reconnectState[channel] = ReconnectDue;
}

// The user is told once. Until the host is back, or he signs in or leaves, the timer goes on trying at a slower pace.
void CLinkSupervisor::GoOffline()
{
    m_attempts = frame.lastAttempt;
    g_reconnectState[0] = ReconnectDue;
    if (frame.goOffline)
        frame.goOffline("行情连接被断开,进入脱机运行状态!");
}

void CLinkSupervisor::OnQuoteConnClosed()
{
    g_bHqConnected = 0;
    m_dueLoginTag = 0;
}

void CLinkSupervisor::ShowDisconnectNotice(int channel)
{
    if (frame.isEnding)
        return;
    IsUp(channel) = 0;
    // A host that drops every link is tried by the timer, not as fast as it can drop them.
    auto& state = g_reconnectState[channel];
    const bool wasJustTried = m_attemptAt[channel] && GetTickCount() - m_attemptAt[channel] < AttemptMilliseconds;
    const bool waits = state != ReconnectNone || wasJustTried;
    const HWND dialog = channel == 0 ? g_hConnectDlg : g_hDsConnectDlg;
    state = waits && !dialog ? ReconnectDue : ReconnectNone;
    if (dialog) // it says what may be the matter, and tries other hosts
        return void(LinkWindows().Post(dialog, channel == 0 ? WM_LOGIN_LINK_LOST : WM_DS_DIALOG_LINK_LOST, 0, 0));
    if (channel == 0 && !waits && IsPreOpenWindow()) {
        if (frame.startPreOpenTimer)
            frame.startPreOpenTimer();
        if (frame.isVisible && frame.showPassingNotice)
            frame.showPassingNotice(
                "行情连接被主站断开，\r\n原因：当前主站可能正在初始化今天的行情数据。\r\n\r\n系统会过几分钟后自动重新进入，请稍等！", 300);
        return;
    }
    if (!waits)
        LinkWindows().Post(g_hMainWnd, WM_QUOTE_RECONNECT, 0, channel);
    if (channel == 0 && std::exchange(g_state.isDownloading, false)) {
        if (frame.isVisible)
            ShowMessageBox(g_hCommWnd, "行情连接被断开,下载失败,请重新连接行情主站后进行下载!", MB_ICONQUESTION | MB_SERVICE_NOTIFICATION);
        if (frame.cancelDownload)
            frame.cancelDownload();
    }
}

void CLinkSupervisor::OnQuoteReply(int channel)
{
    if (channel == 0 ? g_bHqConnected : g_bDsConnected)
        NoteHostHeard(channel);
    const auto& header = g_replies[channel].header;
    const int kind = GetRequestTargetKind(header.requestId);
    const bool isPush = header.routingTag == PushTag;
    if (kind == KindFrame && IsLoginTag(header.routingTag) && !TakeLoginReply(channel, header.routingTag))
        return;
    if (kind == KindFrame && !isPush)
        return channel == 0 ? OnFrameReply(header.routingTag) : OnSecondHostReply(header.routingTag);

    std::vector<HWND> receivers;
    if (const auto found = m_receivers.find(kind); found != m_receivers.end())
        receivers.push_back(found->second);
    else if (IsDialogKind(kind))
        receivers.push_back(FindAskingDialog(header.requestId));
    else if (frame.views)
        receivers = frame.views(kind, isPush);
    for (const HWND receiver : receivers)
        if (LinkWindows().IsWindow(receiver))
            LinkWindows().Send(receiver, WM_QUOTE_REPLY, static_cast<WPARAM>(channel), 0);
}

void CLinkSupervisor::OnSecondHostReply(int tag)
{
    std::array<wire::ExtInstrument, std::size(GlobalState().statusCodes)> quotes;
    std::string refusal;
    switch (tag) {
    case SerialsTag: // the sign of life tells which tables the host has by now
        g_quoteProtocol->DecodeExt9200(&g_dsExpectedHeader);
        CheckDsCodeFile();
        break;
    case StatusQuotesTag:
        if (g_quoteProtocol->DecodeExtQuotes(quotes) > 0 && g_quoteProtocol->events.statusQuotesChanged)
            g_quoteProtocol->events.statusQuotesChanged();
        break;
    case ExtLoginTag:
        ForgetFreshQuotes(1);
        g_bDsConnected = g_quoteProtocol->DecodeExtLogin(&refusal);
        ExtHostAsked &= !g_bDsConnected;
        if (!g_bDsConnected) {
            Link(1)->Close(); // the next try comes when the time of this one is up
            break;
        }
        g_reconnectState[1] = ReconnectNone;
        if (frame.linkRestored)
            frame.linkRestored(1);
        break;
    default:
        if (frame.frameReply)
            frame.frameReply(1, tag);
    }
}

void CLinkSupervisor::OnFrameReply(int tag)
{
    switch (tag) {
    case SerialsTag:
        if (const int news = g_quoteProtocol->DecodeCode4(); news == 1)
            Request(NoticeTag, [] { return g_quoteProtocol->RequestCode10(); });
        else if (news == 2)
            Request(NoteTag, [] { return g_quoteProtocol->RequestSessionKeys(); });
        break;
    case StatusQuotesTag: {
        std::array<DeliveredListQuote, std::size(GlobalState().statusCodes)> quotes;
        g_quoteProtocol->DecodeQuoteList(quotes);
        if (g_quoteProtocol->events.statusQuotesChanged)
            g_quoteProtocol->events.statusQuotesChanged();
        break;
    }
    case NoticeTag:
        g_quoteProtocol->DecodeCode10();
        if (frame.showUrgentNotice)
            frame.showUrgentNotice(0);
        break;
    case NoteTag:
        g_quoteProtocol->DecodeSessionKeys();
        if (frame.showUrgentNotice)
            frame.showUrgentNotice(3);
        break;
    case LoginTag:
    case LoginAltTag:
    case ServerInfoTag:
    case SessionTag: ContinueLogin(tag); break;
    default:
        if (frame.frameReply)
            frame.frameReply(0, tag);
    }
}

int ConnectExtMarketHost(int mode, int* shown)
{
    *shown = 1;
    if (!g_state.hasExtendedMarkets || !g_bHqConnected || g_bDsConnected || !g_linkSupervisor || g_linkSupervisor->IsAskingForExtHost
        || !g_linkSupervisor->frame.runDsConnectDialog)
        return 0;
    g_linkSupervisor->IsAskingForExtHost = true;
    const bool isConnected = g_linkSupervisor->frame.runDsConnectDialog(mode);
    g_linkSupervisor->IsAskingForExtHost = false;
    if (!isConnected) {
        *shown = 0;
        return 0;
    }
    ForgetFreshQuotes(1);
    g_bDsConnected = 1;
    g_linkSupervisor->ExtHostAsked = false;
    if (!Link(1)->IsStarted()) // the link broke while a message stood above the finished dialog
        g_linkSupervisor->ShowDisconnectNotice(1);
    LoadDsTables();
    NotifyViewsReconnected();
    if (g_state.hasRiskLevels && g_commandWaitsForDsHost)
        LinkWindows().Post(g_hMainWnd, WM_COMMAND, CommandDsHostConnected, 0);
    g_commandWaitsForDsHost = false;
    return 1;
}

bool OfferExtMarketHost()
{
    if (!g_linkSupervisor || g_linkSupervisor->ExtHostAsked)
        return false;
    int shown = 1;
    const bool isConnected = ConnectExtMarketHost(1, &shown) != 0;
    g_linkSupervisor->ExtHostAsked = shown == 0;
    return isConnected;
}

int NotifyViewsReconnected() { return g_linkSupervisor && g_linkSupervisor->frame.notifyViews ? g_linkSupervisor->frame.notifyViews() : 0; }
