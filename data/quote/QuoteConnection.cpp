/*
 * Runs the links to the hosts, one object per channel, each with threads of its own. Connect works
 * through proxy and relay on one thread and posts the result; CompleteQuoteConnect collects it,
 * and StartWorkers then starts a sender and a receiver. SendRequest sorts by reply tag: a request
 * goes out at once, waits in the single page slot or joins a ring queue, with m_pacing deciding
 * when. Each reply updates the pacing, wakes the sender and then goes to a window. Packets are
 * sent under m_queueLock, so two threads cannot mix their bytes on the socket.
 */
#include "data/quote/QuoteConnection.h"

#include "data/ids/Messages.h"
#include "data/quote/MainConfig.h"
#include "data/store/LinkState.h"
#include "platform/base/Text.h"

#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <span>
#include <utility>

namespace
{

constexpr int ConnectMilliseconds = 20000;
constexpr int SendMilliseconds = 5000;
constexpr size_t SmallPiece = 128;

// Travels in the header of the request. OnReply reads it from the header of the reply to tell
// background answers from the others.
enum Priority : std::uint8_t { Normal = 1, BehindOthers = 2 };

// When the second host comes back, the main window hears of it. The communication window may be a login dialog at that time.
HWND WhoHearsOfConnect(int channel)
{
    const bool isReconnect = g_reconnectState[channel] == ReconnectRunning;
    if (channel == 1)
        return isReconnect ? g_hMainWnd : g_hDsConnectDlg;
    return isReconnect ? g_hCommWnd : g_hConnectDlg;
}

} // namespace

// Works on a copy, so a Level 2 login goes without the relay while the user's setting stays as it
// is. The proxy still applies.
ProxySettings GetRouteSettings()
{
    ProxySettings settings = g_ProxySettings;
    if (g_bLevel2Login)
        settings.useRelay = 0;
    return settings;
}

// Used for requests and for replies alike, so that the pacing books both under the same class. Tag
// 10 is a page, 50 and 120 go at once, 5 and 300 are queued.
SendClass ClassifyReplyTag(std::int16_t tag)
{
    if (tag == 10 || tag == 11)
        return SendPage;
    if (tag >= 40 && tag <= 99)
        return SendImmediate;
    return tag >= 100 && tag <= 255 ? SendImmediateToo : SendQueued;
}

// The slots are not initialised; m_queueHead and m_queuedCount tell which of them hold a request.
CQuoteConnection::CQuoteConnection(int channel)
    : m_channel(channel), m_send(LinkWindows().CreateWorkerSend()), m_queue(std::make_unique_for_overwrite<RequestSlot[]>(QueueSlots))
{}

// Close also tells the main window, which makes sense only for a link that was started. Otherwise
// there may still be a connecting thread or a socket, and CloseSocket deals with both.
CQuoteConnection::~CQuoteConnection()
{
    if (m_started)
        Close();
    else
        CloseSocket();
}

void CQuoteConnection::SetHost(const char* address, int port)
{
    if (!address)
        return;
    m_hostAddress = address;
    m_port = port;
}

int CQuoteConnection::Connect()
{
    if (m_started)
        return 1;
    // Must come before m_stopConnect.Reset(): it sets the stop and waits for the thread of an
    // earlier attempt, which would otherwise run on with the stop taken back.
    CloseSocket();
    m_pacing.Reset();
    m_idleTicks = 0;
    m_stopConnect.Reset();
    m_outcome = {};
    // Set before the thread starts, because the thread clears it at its end and may be quicker
    // than this one.
    m_connecting = true;
    try {
        const ProxySettings settings = GetRouteSettings();
        // Windows give up a direct link by themselves, but wait for each answer of a proxy or relay: the link to that has its limit here.
        const bool isDirect = !settings.hasProxy && !settings.useRelay;
        // A direct link gets 20000 milliseconds; with a timeOutSeconds of 30, a proxy or relay
        // gets 30000.
        const network::Deadline deadline = network::In(isDirect ? ConnectMilliseconds : g_mainConfig.timeOutSeconds * 1000);
        m_connector =
            std::thread(&CQuoteConnection::RunConnect, this, network::PlanRoute(settings, m_hostAddress, m_port), settings, deadline);
    } catch (const std::system_error&) {
        m_connecting = false;
        m_statusText = "不能创建套接字!";
        return 0;
    }
    return 1;
}

// Runs on a thread of its own, so that no window waits for a name, a host or a slow proxy.
void CQuoteConnection::RunConnect(network::Route route, ProxySettings settings, network::Deadline deadline)
{
    // The proxy must be through before the relay is spoken to, since the relay is reached across
    // it. A failed handshake leaves the socket open and in m_outcome, where CloseSocket finds it
    // later.
    const int socket = network::ConnectTo(route.firstHop, route.firstPort, deadline, &m_stopConnect);
    const char* failure = nullptr;
    if (socket >= 0 && route.throughProxy)
        failure = network::ProxyHandshake(socket, settings, route.proxyTarget, &m_stopConnect);
    if (socket >= 0 && !failure && route.throughRelay)
        failure = network::RelayHandshake(socket, route.host, route.port, &m_stopConnect);

    int result = socket >= 0 ? ConnectDone : ConnectFailed;
    // With a proxy the result tells how far the first hop came: sockType 0 and 1 give
    // ProxyReachedSocks4 and the value after it, higher ones ProxyReachedHttp. A failed handshake
    // does not change it; that shows in the failure text.
    if (route.throughProxy)
        result = socket < 0 ? ProxyUnreachable : settings.sockType < 2 ? ProxyReachedSocks4 + settings.sockType : ProxyReachedHttp;
    // The order counts: the outcome is complete before m_connecting falls, and the message is
    // posted last, so its receiver does not take it for the news of an earlier attempt. A stopped
    // attempt posts nothing.
    m_outcome = { socket, result, failure };
    const HWND window = WhoHearsOfConnect(m_channel);
    m_connecting = false;
    if (!m_stopConnect.IsSet())
        LinkWindows().Post(window, WM_QUOTE_CONNECT_DONE, static_cast<WPARAM>(result), m_channel);
}

// The join makes m_outcome readable from this thread. A second call finds nothing to join and
// leaves m_socket alone, so a closed socket does not come back.
void CQuoteConnection::JoinConnect()
{
    if (!m_connector.joinable())
        return;
    m_connector.join();
    m_socket = m_outcome.socket;
}

const char* CQuoteConnection::FinishConnect()
{
    JoinConnect();
    return m_outcome.failure;
}

int CompleteQuoteConnect(int channel, int result)
{
    auto* connection = channel >= 0 && channel < 2 ? g_quoteConnections[channel] : nullptr;
    if (!connection || connection->IsConnecting())
        return 0; // the news are of an earlier attempt; this one's are still to come
    const char* failure = connection->FinishConnect();
    // ConnectDone is excluded by name; the other results up to ProxyUnreachable mean that the
    // first hop was not reached. No handshake took place then, so the text is chosen here by
    // route.
    if (result != ConnectDone && result <= ProxyUnreachable)
        failure = GetRouteSettings().useRelay ? "不能连接到绿色通道!" : "不能连接到主站!";
    if (!failure)
        return 1;
    connection->SetStatusText(failure);
    connection->CloseSocket();
    return 0;
}

int CQuoteConnection::StartWorkers()
{
    JoinConnect();
    if (m_socket < 0)
        return 0;
    if (m_started)
        return 1;
    try {
        m_send->Reset();
        m_requestWorker = std::make_unique<CReqThread>(*this);
        // Set before the receiver starts, because that one ends after its first reply if it finds
        // m_started false. The sender comes first too, as OnReply wakes it.
        m_started = true;
        ++m_linkNumber;
        // A new token for each link. The receiver holds it weakly, so a loss reported for an
        // earlier link can be told from one of this link.
        m_link = std::make_shared<int>(m_channel);
        m_receiveWorker = std::make_unique<CReceiveThread>(*this, m_socket, m_channel, *m_send, m_link);
    } catch (const std::system_error&) {
        m_started = false;
        m_requestWorker.reset();
        return 0;
    }
    return 1;
}

int CQuoteConnection::Close()
{
    // First everything that releases the workers, then the waiting for them: a reply may be in its handler at this very
    // moment, on this thread.
    m_started = false;
    // Releases a receiver that waits for a window to handle its reply; the shutdown releases one
    // that waits for data. Without both, the resets below could wait for good.
    m_send->Cancel();
    if (m_socket >= 0)
        shutdown(m_socket, SHUT_RDWR);
    m_receiveWorker.reset();
    m_requestWorker.reset();
    m_link.reset();
    // The number is given back only after both workers have ended. The system may hand it out
    // again at once, and a worker still running would then use a foreign socket.
    CloseSocket();
    if (m_channel == 0 && LinkWindows().IsWindow(g_hMainWnd))
        LinkWindows().Send(g_hMainWnd, WM_QUOTE_CONN_CLOSED, 0, 0);
    return 1;
}

void CQuoteConnection::CloseSocket()
{
    // Set before the join, so that a running attempt breaks off instead of using up its deadline.
    m_stopConnect.Set();
    JoinConnect();
    // The exchange lets only one caller see the number, so a socket is closed once.
    if (const int socket = m_socket.exchange(-1); socket >= 0)
        close(socket);
    m_outcome.socket = -1;
}

// -1 means that the request was refused or could not be sent. 0 means that it was sent or is kept,
// and also that a full queue dropped it.
int CQuoteConnection::SendRequest(const Asker& asker, const void* body, int length)
{
    if (!m_started || length < 0 || static_cast<size_t>(length) > wire::MaxRequestBody)
        return -1;
    const auto size = static_cast<std::uint16_t>(length);
    const bool background = asker.isBackground;
    const RequestHeader header { m_channel == 0 ? wire::MainHostLink : wire::SecondHostLink, asker.id,
        static_cast<std::uint16_t>(asker.tag), background ? BehindOthers : Normal, size, size };
    const SendClass sendClass = ClassifyReplyTag(static_cast<std::int16_t>(asker.tag));
    const auto now = GetTickCount();
    // Copies the body into the slot, so the caller's buffer may go as soon as the call returns.
    const auto fill = [&](RequestSlot& slot) {
        slot.header = header;
        std::memcpy(slot.body, body, size);
    };

    {
        std::lock_guard lock(m_queueLock);
        if (background && sendClass != SendQueued && m_queuedCount > 0 && !m_pacing.IsRefreshOverdue(now))
            return -1; // what waits was mostly opened by the user
        switch (sendClass) {
        case SendQueued:
            if (m_queuedCount == QueueSlots)
                return 0; // its view asks again on its next refresh
            // The ring wraps: with the head in the last slot and two requests waiting, the new one
            // goes to slot 1.
            fill(m_queue[static_cast<size_t>((m_queueHead + m_queuedCount++) % QueueSlots)]);
            break;

        case SendPage:
            switch (m_pacing.AskForPage(background, now)) {
            case CRequestPacing::Page::Refuse: return -1;
            // There is one slot for pages, so a newer page request replaces the one that waits.
            case CRequestPacing::Page::Keep: fill(m_pageSlot); break;
            case CRequestPacing::Page::SendNow:
                m_pacing.PageSent(background, now); // before the reply can be there
                if (!SendNow(header, body))
                    return -1;
            }
            break;

        default:
            if (!m_pacing.MaySendImmediate(background, now))
                return -1;
            // Booked before the sending, as with pages, since the answer may arrive on the
            // receiver's thread before SendNow returns.
            m_pacing.ImmediateSent(background, now);
            if (!SendNow(header, body))
                return -1;
        }
    }
    // Outside the lock, so that the woken sender does not run straight into it.
    if (sendClass == SendQueued)
        WakeSender();
    g_bytesRequested += size;
    return 0;
}

// Header and body are put together in one slot, so that they leave as a single packet. The body
// has to follow the header without a gap.
bool CQuoteConnection::SendNow(const RequestHeader& header, const void* body)
{
    RequestSlot slot;
    slot.header = header;
    std::memcpy(slot.body, body, header.bodyLength);
    return SendPacket(&slot, static_cast<int>(sizeof header) + header.bodyLength) == 0;
}

int CQuoteConnection::SendPacket(const void* packet, int length)
{
    const int socket = m_socket;
    if (socket < 0)
        return -1;
    if (network::SendAll(socket, packet, static_cast<size_t>(length), network::In(SendMilliseconds), g_bUseSpecNet ? SmallPiece : 0))
        return 0;
    // Part of the request may be out, so nothing sensible can follow it: the receive worker sees the end of the link.
    shutdown(socket, SHUT_RDWR);
    return -1;
}

int CQuoteConnection::SendNextQueued()
{
    if (!m_started)
        return -1;
    std::lock_guard lock(m_queueLock);
    if (m_queuedCount == 0)
        return 0;
    const auto& slot = m_queue[static_cast<size_t>(m_queueHead)];
    // Booked first because the reply can overtake the return of SendPacket. If the sending fails,
    // QueuedAnswered takes the booking back and the request keeps its place.
    m_pacing.QueuedSent(GetTickCount());
    if (SendPacket(&slot, static_cast<int>(sizeof slot.header) + slot.header.bodyLength) != 0) {
        m_pacing.QueuedAnswered();
        return -1;
    }
    m_queueHead = (m_queueHead + 1) % QueueSlots;
    --m_queuedCount;
    return 0;
}

void CQuoteConnection::SendWaitingPage()
{
    std::lock_guard lock(m_queueLock);
    const auto now = GetTickCount();
    if (!m_pacing.IsPageDue(now))
        return;
    m_pacing.PageSent(false, now);
    SendPacket(&m_pageSlot, static_cast<int>(sizeof m_pageSlot.header) + m_pageSlot.header.bodyLength);
}

// Does nothing while the pacing holds requests back; the reply that frees it wakes the sender
// through OnReply.
void CQuoteConnection::WakeSender()
{
    const auto now = GetTickCount();
    if (m_started && m_requestWorker && (m_pacing.IsQueuedReady(now) || m_pacing.IsPageDue(now)))
        m_requestWorker->SetWorkEvent();
}

void CQuoteConnection::SetQueueLength(int count)
{
    std::lock_guard lock(m_queueLock);
    // Can only shorten: with 4 waiting, 10 leaves 4, and 2 keeps the next two, because the head
    // stays where it is.
    m_queuedCount = std::clamp(count, 0, m_queuedCount);
}

int CQuoteConnection::GetQueueLength()
{
    std::lock_guard lock(m_queueLock);
    return m_queuedCount;
}

// The requests that wait, the next one first
static std::span<RequestSlot> PutInOrder(RequestSlot* queue, int& head, int count)
{
    // Turns the whole ring so that the head lands in slot 0 and the waiting requests lie in one
    // piece, which the range algorithms need. The caller must hold m_queueLock.
    std::rotate(queue, queue + std::exchange(head, 0), queue + CQuoteConnection::QueueSlots);
    return { queue, static_cast<size_t>(count) };
}

void CQuoteConnection::DropQueued(const std::function<bool(const RequestHeader&)>& isVoid)
{
    std::lock_guard lock(m_queueLock);
    const auto waiting = PutInOrder(m_queue.get(), m_queueHead, m_queuedCount);
    // remove_if keeps the order of those that stay and returns the left-over end, whose size is
    // the number dropped.
    m_queuedCount -= static_cast<int>(std::ranges::remove_if(waiting, isVoid, &RequestSlot::header).size());
}

void CQuoteConnection::SendFirst(const std::function<bool(const RequestHeader&)>& isUrgent)
{
    std::lock_guard lock(m_queueLock);
    // Stable, so the urgent requests keep their order among themselves, and so do the others
    // behind them.
    std::ranges::stable_partition(PutInOrder(m_queue.get(), m_queueHead, m_queuedCount), isUrgent, &RequestSlot::header);
}

void CQuoteConnection::OnReply(const ReplyHeader& header)
{
    m_idleTicks = 0;
    const auto sendClass = ClassifyReplyTag(static_cast<std::int16_t>(header.routingTag));
    const bool isBackground = header.priority == BehindOthers;
    if (sendClass == SendQueued)
        m_pacing.QueuedAnswered();
    else
        m_pacing.ImmediateAnswered(isBackground);
    // A background page does not release the wait for a page; only the answer to a page that the
    // user asked for does.
    if (sendClass == SendPage && !isBackground)
        m_pacing.PageAnswered();
    if (m_requestWorker && (sendClass == SendQueued || sendClass == SendPage))
        m_requestWorker->SetWorkEvent();
}

// Called on the receiver's thread. Close waits for that very thread and would wait for itself
// here, so the closing is put off through RunLater.
void CQuoteConnection::OnLinkLost(std::weak_ptr<int> link)
{
    LinkWindows().RunLater([this, link] {
        // Checked before anything of this object is touched: the token goes with the link, and the
        // connection itself may be gone by now.
        if (link.expired())
            return; // closed or connected anew meanwhile
        Close();
        if (g_onLinkLost)
            g_onLinkLost(m_channel);
    });
}

// The thread starts while the object is still being built, so m_thread has to be declared behind
// the members that Run uses. The same holds for CReceiveThread.
CReqThread::CReqThread(CQuoteConnection& owner) : m_owner(owner), m_thread(&CReqThread::Run, this) {}

CReqThread::~CReqThread() { Stop(); }

void CReqThread::SetWorkEvent()
{
    {
        std::lock_guard lock(m_lock);
        // A flag and not just a signal, so that a call made while the sender is busy is not lost.
        // Several such calls lead to one further round.
        m_work = true;
    }
    m_changed.notify_one();
}

void CReqThread::Stop()
{
    {
        std::lock_guard lock(m_lock);
        m_stop = true;
    }
    m_changed.notify_one();
    if (m_thread.joinable())
        m_thread.join();
}

void CReqThread::Run()
{
    for (;;) {
        {
            std::unique_lock lock(m_lock);
            m_changed.wait(lock, [this] { return m_work || m_stop; });
            if (m_stop)
                return;
            // Cleared before the work, so that what arrives during it starts another round.
            m_work = false;
        }
        // A page goes before the queue. At most one queued request leaves per round; its reply
        // wakes the sender for the next.
        m_owner.SendWaitingPage();
        if (m_owner.m_pacing.IsQueuedReady(GetTickCount()))
            m_owner.SendNextQueued();
    }
}

CReceiveThread::CReceiveThread(CQuoteConnection& owner, int socket, int channel, IWorkerSend& send, std::weak_ptr<int> link)
    : m_owner(owner), m_socket(socket), m_channel(channel), m_send(send), m_link(std::move(link)), m_thread(&CReceiveThread::Run, this)
{}

CReceiveThread::~CReceiveThread()
{
    m_stop.Set();
    m_thread.join();
}

void CReceiveThread::Run()
{
    CReplyReader reader;
    auto& reply = g_replies[m_channel];
    // Only a stop ends this loop from here; a wait that runs out leads on to recv like any other.
    while (network::WaitReadable(m_socket, network::In(3600000), &m_stop) != network::Wait::Stopped) {
        const auto room = reader.Room();
        const auto got = recv(m_socket, room.data(), room.size(), 0);
        if (got < 0 && (errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR))
            continue;
        // Zero means that the other side has closed the link, which is handled like an error.
        if (got <= 0)
            return m_owner.OnLinkLost(m_link);
        g_bytesReceived += static_cast<std::uint32_t>(got);
        reader.Received(static_cast<size_t>(got));
        // One recv may bring several replies or only part of one. Each is taken into the same
        // g_replies entry that the decoders read, so its handler must be done before the next
        // Take.
        for (;;) {
            const auto next = reader.Take(reply);
            if (next == CReplyReader::Next::Broken)
                return m_owner.OnLinkLost(m_link);
            if (next == CReplyReader::Next::NeedMore)
                break;
            Deliver(reply.header);
            if (!m_owner.m_started)
                return; // closed inside the handler, which still reads the buffers
        }
    }
}

void CReceiveThread::Deliver(const ReplyHeader& header)
{
    // Comes before the window is told, so the sender can already put out the next request while
    // the handler works.
    m_owner.OnReply(header);
    // The second host's replies go to its login dialog while that exists, and afterwards to the
    // communication window, where wParam tells the channels apart.
    if (m_channel == 1 && g_hDsConnectDlg)
        m_send.Send(g_hDsConnectDlg, WM_QUOTE_REPLY, 1, 0);
    else if (g_hCommWnd)
        m_send.Send(g_hCommWnd, WM_QUOTE_REPLY, static_cast<WPARAM>(m_channel), 0);
}
