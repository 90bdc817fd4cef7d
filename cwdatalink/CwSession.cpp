#include "cwdatalink/CwSession.h"

#include "platform/base/Text.h"

namespace
{

constexpr int LongestTimeOut = 299, DefaultTimeOut = 10;

std::vector<CwHostRecord> AtLeastOne(const std::vector<CwHostRecord>& hosts)
{
    return hosts.empty() ? std::vector<CwHostRecord>(1) : hosts;
}

auto HeadOf(Reply& reply) { return asio::buffer(reply.GetHead(), sizeof(CwReplyHead)); }
auto BodyOf(Reply& reply) { return asio::buffer(reply.GetBody(), static_cast<size_t>(reply.GetBodyLength())); }

} // namespace

std::string CwSession::Connection::NameToReach() const { return std::string(text::Field(host.proxyType ? host.proxyHost : host.host)); }
std::string CwSession::Connection::PortToReach() const { return std::string(text::Field(host.proxyType ? host.proxyPort : host.port)); }

CwSession::CwSession(EventLoop& loop, const CwSysConfig& config, ICwSessionSink* sink)
    : m_loop(loop), m_strand(loop.get_executor()), m_hosts(AtLeastOne(config.hosts)),
      m_timeOut(config.timeOut >= 1 && config.timeOut <= LongestTimeOut ? config.timeOut : DefaultTimeOut), m_lastActivity(Now()),
      m_timer(loop), m_sink(sink)
{
    if (config.primaryHost >= 0 && config.primaryHost < std::ssize(m_hosts))
        m_currentHost = config.primaryHost;
}

void CwSession::Close()
{
    asio::post(m_strand, [this] { do_close(); });
}

void CwSession::ClearQueue()
{
    asio::post(m_strand, [this] { do_clear_queue(); });
}

void CwSession::ResetPending()
{
    asio::post(m_strand, [this] { do_reset_pending(); });
}

bool CwSession::GetCurrentHost(CwHostRecord* host)
{
    if (host)
        *host = m_hosts[static_cast<size_t>(m_currentHost.load())];
    return host != nullptr;
}

void CwSession::do_close()
{
    m_isStopped = true;
    OnLetGo();
}

void CwSession::do_clear_queue()
{
    const std::lock_guard hold(m_lock);
    m_queue.clear();
}

void CwSession::do_reset_pending()
{
    const std::lock_guard hold(m_lock);
    m_inFlight = nullptr;
}

// The timer also keeps the engine's loop from running out of work.
void CwSession::ArmTimer()
{
    m_timer.expires_after(std::chrono::seconds(1));
    m_timer.async_wait(asio::bind_executor(m_strand, [this](const ErrorCode& error) {
        if (error || m_isStopped)
            return;
        OnTick();
        ArmTimer();
    }));
}

std::int64_t CwSession::Now()
{
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void CwSession::TellSession(CwStatus status)
{
    if (ICwSessionSink* sink = m_sink)
        sink->OnStatus(status);
}

// ---- Connecting

CwSession::Link CwSession::NewConnection()
{
    m_state = CwConnecting;
    return m_link = std::make_shared<Connection>(m_loop, m_hosts[static_cast<size_t>(m_currentHost.load())]);
}

void CwSession::DropConnection()
{
    m_state = CwClosed;
    m_isWriting = false;
    const Link link = std::exchange(m_link, nullptr);
    if (!link)
        return;
    ErrorCode ignored;
    link->isClosed = true;
    link->resolver.cancel();
    link->socket.close(ignored);
}

// On any thread.
void CwSession::connect(const Link& link)
{
    Trace("connect");
    TellSession(CwConnecting);
    asio::post(While(link, [this](const Link& open) {
        open->resolver.async_resolve(
            open->NameToReach(), open->PortToReach(), Resolver::flags(), While(open, std::bind_front(&CwSession::handle_resolve, this)));
    }));
}

void CwSession::handle_resolve(const Link& link, const ErrorCode& error, const Endpoints& endpoints)
{
    Trace("handle_resolve");
    if (error)
        return OnUnreachable();
    asio::async_connect(link->socket, endpoints, Then(link, &CwSession::handle_connect));
}

void CwSession::handle_connect(const Link& link, const ErrorCode& error)
{
    Trace("handle_connect");
    if (error)
        return OnUnreachable();
    NoteActivity();
    ErrorCode ignored;
    link->socket.set_option(asio::ip::tcp::no_delay(true), ignored);
    if (link->host.proxyType != CwSocks5Proxy && link->host.proxyType != CwHttpProxy)
        return BeConnected(link);
    link->handshake.emplace(link->host);
    TalkToProxy(link);
}

void CwSession::TalkToProxy(const Link& link)
{
    asio::async_write(link->socket, asio::buffer(link->handshake->Step().send), Then(link, &CwSession::handle_write_to_proxy));
}

void CwSession::handle_write_to_proxy(const Link& link, const ErrorCode& error)
{
    if (error)
        return close();
    link->incoming.resize(link->handshake->Step().wanted);
    asio::async_read(link->socket, asio::buffer(link->incoming), Then(link, &CwSession::handle_read_from_proxy));
}

void CwSession::handle_read_from_proxy(const Link& link, const ErrorCode& error)
{
    if (error)
        return close();
    NoteActivity();
    switch (link->handshake->Take(link->incoming)) {
    case CProxyHandshake::GoesOn: return TalkToProxy(link);
    case CProxyHandshake::Connected: return BeConnected(link);
    case CProxyHandshake::Refused: return OnTunnelRefused();
    case CProxyHandshake::Broken: return close();
    }
}

void CwSession::BeConnected(const Link& link)
{
    m_state = CwConnected;
    TellSession(CwConnected);
    OnConnected(link);
}

void CwSession::close()
{
    Trace("close");
    std::unique_lock hold(m_lock);
    DropConnection();
    m_isBlockingCut = m_isBlocking;
    if (m_blockedOn)
        ::shutdown(m_blockedOn->native_handle(), SHUT_RDWR);
    ICwSessionSink* const inFlight = std::exchange(m_inFlight, nullptr);
    const std::deque<CwQueueEntry> waiting = std::exchange(m_queue, {});
    m_isBusy = false;
    hold.unlock();

    if (inFlight)
        inFlight->OnStatus(CwFailed);
    for (const CwQueueEntry& entry : waiting)
        entry.sink->OnStatus(CwFailed);
    TellSession(CwClosed);
}

// ---- A request and its answer

void CwSession::send_next_request(const Link& link)
{
    const std::lock_guard hold(m_lock);
    Trace("send_next_request");
    if (m_queue.empty()) {
        m_isBusy = false;
        return OnQueueEmpty();
    }
    m_inFlight = m_queue.front().sink;
    link->outgoing = std::move(m_queue.front().bytes);
    m_queue.pop_front();
    m_isWriting = true;
    asio::async_write(link->socket, asio::buffer(link->outgoing), Then(link, &CwSession::handle_write_request));
}

void CwSession::handle_write_request(const Link& link, const ErrorCode& error)
{
    Trace("handle_write_request");
    m_isWriting = false;
    if (error)
        return close();
    ReadHead(link);
}

void CwSession::ReadHead(const Link& link)
{
    NoteActivity();
    asio::async_read(link->socket, HeadOf(m_reply), Then(link, &CwSession::handle_read_head));
}

void CwSession::handle_read_head(const Link& link, const ErrorCode& error)
{
    Trace("handle_read_head");
    if (error || !m_reply.HasSoundHead())
        return close();
    NoteActivity();
    if (m_reply.GetBodyLength() == 0)
        return EndAnswer(link);
    asio::async_read(link->socket, BodyOf(m_reply), Then(link, &CwSession::handle_read_record));
}

void CwSession::handle_read_record(const Link& link, const ErrorCode& error)
{
    Trace("handle_read_record");
    if (error)
        return close();
    const bool isLast = m_reply.GetCode() == CwLastRecord; // a sink may write into the record
    if (m_inFlight)                                        // only the strand changes it
        m_inFlight->OnRecord(&m_reply);
    if (isLast)
        EndAnswer(link);
    else
        ReadHead(link);
}

void CwSession::EndAnswer(const Link& link)
{
    NoteActivity();
    std::unique_lock hold(m_lock);
    ICwSessionSink* const answered = std::exchange(m_inFlight, nullptr);
    hold.unlock();
    if (answered)
        answered->OnStatus(CwAnswered);
    OnAnswered(link);
}

// ---- The blocking way

bool CwSession::BeginBlocking()
{
    if (m_isBusy || m_isBlocking)
        return false;
    return m_isBlocking = true;
}

void CwSession::LetCloseEnd(Socket* socket)
{
    const std::lock_guard hold(m_lock);
    m_blockedOn = socket;
    if (m_isBlockingCut) // while it was connecting
        ::shutdown(socket->native_handle(), SHUT_RDWR);
}

void CwSession::EndBlocking()
{
    m_blockedOn = nullptr;
    m_isBlocking = m_isBlockingCut = false;
    m_blockingEnded.notify_all();
}

void CwSession::WaitForBlockingCall()
{
    std::unique_lock hold(m_lock);
    m_blockingEnded.wait(hold, [this] { return !m_isBlocking; });
}

bool CwSession::Exchange(Socket& socket, std::string_view request, ICwSessionSink& sink)
{
    ErrorCode error;
    NoteActivity();
    m_isWriting = true;
    asio::write(socket, asio::buffer(request), error);
    m_isWriting = false;

    const auto reply = std::make_unique<Reply>();
    for (bool isLast = false; !isLast && !error;) {
        NoteActivity();
        asio::read(socket, HeadOf(*reply), error);
        if (error || !reply->HasSoundHead())
            return false;
        isLast = reply->GetCode() == CwLastRecord;
        if (asio::read(socket, BodyOf(*reply), error) > 0 && !error)
            sink.OnRecord(reply.get());
    }
    return !error;
}
