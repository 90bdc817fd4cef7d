#pragma once

// What both kinds of session share: the hosts, the queue, connecting through a proxy, and one request with its answer.
// All steps run on the strand, one at a time; no sink is called while the lock is held.

#include "cwdatalink/Network.h"
#include "cwdatalink/ProxyHandshake.h"
#include "cwdatalink/Records.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

struct CwSysConfig
{
    static constexpr int UsualTimeOut = 6;
    std::string iniPath;
    std::vector<CwHostRecord> hosts;
    int timeOut = UsualTimeOut; // seconds
    int primaryHost = -1;
};

class CwSession : public ICwRequestSession
{
public:
    void SetSink(ICwSessionSink* sink) override { m_sink = sink; }
    void Close() override;
    void ClearQueue() override;
    void ResetPending() override;
    int CurrentHostIndex() override { return m_currentHost; }
    bool GetCurrentHost(CwHostRecord* host) override;

protected:
    // Each attempt has its own, so that what completes late can't disturb the next one.
    struct Connection
    {
        Connection(EventLoop& loop, const CwHostRecord& to) : host(to), resolver(loop), socket(loop) {}
        std::string NameToReach() const; // the proxy's, where there is one
        std::string PortToReach() const;

        const CwHostRecord host;
        Resolver resolver;
        Socket socket;
        std::optional<CProxyHandshake> handshake;
        std::string outgoing, incoming;
        bool isClosed = false;
    };
    using Link = std::shared_ptr<Connection>;

    struct CwQueueEntry
    {
        ICwSessionSink* sink;
        std::string bytes;
    };

    CwSession(EventLoop& loop, const CwSysConfig& config, ICwSessionSink* sink);

    // What the kinds do in their own ways.
    virtual void OnTick() = 0;
    virtual void OnConnected(const Link& link) = 0;
    virtual void OnUnreachable() = 0;
    virtual void OnTunnelRefused() = 0;
    virtual void OnAnswered(const Link& link) = 0;
    virtual void OnQueueEmpty() = 0; // with the lock
    virtual void OnLetGo() = 0;      // the caller has closed the session, or the engine deletes it

    void ArmTimer();
    void NoteActivity() { m_lastActivity = Now(); }
    static std::int64_t Now(); // seconds
    void TellSession(CwStatus status);

    Link NewConnection();  // with the lock; to the current host
    void DropConnection(); // with the lock
    void connect(const Link& link);
    void send_next_request(const Link& link);
    void close(); // every request that has not ended fails

    // The blocking way. While it runs, requests wait in the queue.
    bool BeginBlocking();             // with the lock; false while a request is under way
    void LetCloseEnd(Socket* socket); // closing the session wakes a call that waits on this socket
    void EndBlocking();               // with the lock; once that is released the session may be gone
    void WaitForBlockingCall();       // of another thread, before the session goes
    bool Exchange(Socket& socket, std::string_view request, ICwSessionSink& sink);

    // A step that runs on the strand, unless its connection has been closed by then.
    template <typename Step>
    auto While(const Link& link, Step step)
    {
        return asio::bind_executor(m_strand, [link, step](auto&&... results) {
            if (!link->isClosed)
                step(link, results...);
        });
    }
    template <typename Session>
    auto Then(const Link& link, void (Session::*step)(const Link&, const ErrorCode&))
    {
        return While(
            link, [this, step](const Link& open, const ErrorCode& error, auto&&...) { (static_cast<Session*>(this)->*step)(open, error); });
    }

    EventLoop& m_loop;
    Strand m_strand;
    const std::vector<CwHostRecord> m_hosts; // never empty
    const int m_timeOut;
    std::atomic<int> m_currentHost = 0;
    std::atomic<int> m_state = CwClosed;
    std::atomic<std::int64_t> m_lastActivity;
    std::atomic<bool> m_isWriting = false;

    std::mutex m_lock; // for all below
    Link m_link;
    std::deque<CwQueueEntry> m_queue;
    ICwSessionSink* m_inFlight = nullptr;
    bool m_isBusy = false; // somebody will come to the queue's next entry
    bool m_isBlocking = false;
    bool m_isBlockingCut = false; // the session was closed during the call
    Socket* m_blockedOn = nullptr;
    std::condition_variable m_blockingEnded;

private:
    void do_close();
    void do_clear_queue();
    void do_reset_pending();

    void handle_resolve(const Link& link, const ErrorCode& error, const Endpoints& endpoints);
    void handle_connect(const Link& link, const ErrorCode& error);
    void TalkToProxy(const Link& link);
    void handle_write_to_proxy(const Link& link, const ErrorCode& error);
    void handle_read_from_proxy(const Link& link, const ErrorCode& error);
    void BeConnected(const Link& link);

    void handle_write_request(const Link& link, const ErrorCode& error);
    void ReadHead(const Link& link);
    void handle_read_head(const Link& link, const ErrorCode& error);
    void handle_read_record(const Link& link, const ErrorCode& error);
    void EndAnswer(const Link& link);

    asio::steady_timer m_timer;
    bool m_isStopped = false;
    std::atomic<ICwSessionSink*> m_sink;
    Reply m_reply;
};
