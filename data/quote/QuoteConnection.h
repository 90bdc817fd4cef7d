#pragma once

// One TCP link to a quote host. The program has two: channel 0 to the main host, channel 1 to the second one, which
// serves the extended markets. Connect, then WM_QUOTE_CONNECT_DONE, CompleteQuoteConnect, StartWorkers, the login requests.

#include "data/quote/LinkWindows.h"
#include "data/ids/Messages.h"
#include "data/quote/ReplyReader.h"
#include "data/quote/RequestPacing.h"
#include "modules/utilkit/Network.h"

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

class CQuoteConnection;

// Whose request it is. The reply brings both numbers back.
struct Asker
{
    std::uint16_t id = 0;
    int tag = 0;
    bool isBackground = false; // goes out only when no immediate request is under way
};

// How a link reaches its host; the communication settings write it.
inline ProxySettings g_ProxySettings {};
ProxySettings GetRouteSettings();          // the same for this login: hosts of advanced quotes are not behind the relay
inline std::atomic<int> g_bUseSpecNet = 0; // requests go out in pieces of at most 128 bytes

// Both links together, for the traffic statistics.
inline std::atomic<std::uint32_t> g_bytesReceived = 0;
inline std::atomic<std::uint32_t> g_bytesRequested = 0;

enum ReconnectState { ReconnectNone, ReconnectRunning, ReconnectDue };
inline std::atomic<int> g_reconnectState[2] = {};

inline CQuoteConnection* g_quoteConnections[2] = {};

// How a routing tag's request is sent.
enum SendClass : std::int16_t { SendQueued, SendPage, SendImmediate, SendImmediateToo };
SendClass ClassifyReplyTag(std::int16_t tag);

struct RequestSlot
{
    RequestHeader header;
    char body[wire::MaxRequestBody];
};
static_assert(sizeof(RequestSlot) == 2058);

// Sends queued requests one after the other.
class CReqThread
{
public:
    explicit CReqThread(CQuoteConnection& owner);
    ~CReqThread(); // stops

    void SetWorkEvent();
    void Stop();

private:
    void Run();

    CQuoteConnection& m_owner;
    std::mutex m_lock;
    std::condition_variable m_changed;
    bool m_work = false;
    bool m_stop = false;
    std::thread m_thread;
};

// Reads replies into the channel's buffers and hands them to the windows one by one.
class CReceiveThread
{
public:
    CReceiveThread(CQuoteConnection& owner, int socket, int channel, IWorkerSend& send, std::weak_ptr<int> link);
    ~CReceiveThread(); // stops

private:
    void Run();
    void Deliver(const ReplyHeader& header);

    CQuoteConnection& m_owner;
    const int m_socket;
    const int m_channel;
    IWorkerSend& m_send;
    const std::weak_ptr<int> m_link;
    network::CStopSignal m_stop;
    std::thread m_thread;
};

class CQuoteConnection
{
public:
    static constexpr int QueueSlots = 128;

    explicit CQuoteConnection(int channel);
    virtual ~CQuoteConnection();

    void SetHost(const char* address, int port);
    const std::string& GetHostAddress() const { return m_hostAddress; }
    int GetPort() const { return m_port; }
    const std::string& GetStatusText() const { return m_statusText; }
    void SetStatusText(std::string_view text) { m_statusText = text; }
    int GetChannel() const { return m_channel; }

    // 1 when the connection is under way; the connect-dialog window (or, while reconnecting, the communication window)
    // hears of its end. The handshakes with proxy and relay run before, so that no window waits for them.
    int Connect();
    bool IsConnecting() const { return m_connecting; }
    const char* FinishConnect(); // null, or why the handshakes failed
    int StartWorkers();
    int Close(); // also inside the handling of a reply, whose buffers stay as they are
    void CloseSocket();
    bool IsStarted() const { return m_started; }
    int GetLinkNumber() const { return m_linkNumber; } // another one with each new link: what was asked before gets no reply any more

    // 0: sent, kept for later, or dropped because the queue is full. -1: refused or failed.
    int SendRequest(const Asker& asker, const void* body, int length);
    int SendPacket(const void* packet, int length);
    int SendNextQueued();
    void WakeSender();                             // every 100 ms: what could not be sent is tried again
    void ResetPageSlot() { m_pacing.ResetPage(); } // when a page layout opens

    void SetQueueLength(int count);
    int GetQueueLength();
    void DropQueued(const std::function<bool(const RequestHeader&)>& isVoid);
    void SendFirst(const std::function<bool(const RequestHeader&)>& isUrgent); // of those that wait
    void SetIdleTicks(int seconds) { m_idleTicks = seconds; }
    int GetIdleTicks() const { return m_idleTicks; }

private:
    friend class CReqThread;
    friend class CReceiveThread;

    struct ConnectOutcome
    {
        int socket = -1;
        int result = ConnectFailed;
        const char* failure = nullptr;
    };

    void RunConnect(network::Route route, ProxySettings settings, network::Deadline deadline);
    void JoinConnect();
    void OnReply(const ReplyHeader& header);
    void OnLinkLost(std::weak_ptr<int> link); // on a worker
    bool SendNow(const RequestHeader& header, const void* body);
    void SendWaitingPage();

    const int m_channel;
    std::string m_hostAddress;
    int m_port = wire::MainPort;
    std::string m_statusText = "就绪";

    network::CStopSignal m_stopConnect;
    std::thread m_connector;
    std::atomic<bool> m_connecting = false;
    ConnectOutcome m_outcome; // the connector's until it has ended

    std::atomic<int> m_socket = -1;
    std::atomic<bool> m_started = false;
    std::atomic<int> m_idleTicks = 0;
    std::unique_ptr<IWorkerSend> m_send;
    std::unique_ptr<CReqThread> m_requestWorker;
    std::unique_ptr<CReceiveThread> m_receiveWorker;
    int m_linkNumber = 0;
    std::shared_ptr<int> m_link; // lives as long as one link, so that late news of it are known as such

    CRequestPacing m_pacing;
    std::mutex m_queueLock; // the queue, the page slot and every write to the socket
    std::unique_ptr<RequestSlot[]> m_queue;
    int m_queueHead = 0;
    int m_queuedCount = 0;
    RequestSlot m_pageSlot {};
};

// The end of a connect, with the parameters of WM_QUOTE_CONNECT_DONE. 1: start the workers and log in. 0: close the
// connection and show its status text.
int CompleteQuoteConnect(int channel, int result);

// Called on the user-interface thread after a link that broke was closed.
inline std::function<void(int channel)> g_onLinkLost;
