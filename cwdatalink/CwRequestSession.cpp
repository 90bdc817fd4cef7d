#include "cwdatalink/CwRequestSession.h"

namespace
{

constexpr CwRequestHead Heartbeat { .totalLength = sizeof(CwRequestHead) };

} // namespace

CwRequestSession::CwRequestSession(EventLoop& loop, const CwSysConfig& config, ICwSessionSink* sink) : CwSession(loop, config, sink)
{
    ConnectToCurrentHost();
    ArmTimer();
}

CwRequestSession::~CwRequestSession()
{
    OnLetGo();
    WaitForBlockingCall();
}

void CwRequestSession::ConnectToCurrentHost()
{
    m_ticks = 0;
    std::unique_lock hold(m_lock);
    const Link link = NewConnection();
    hold.unlock();
    connect(link);
}

void CwRequestSession::SendRequest(ICwSessionSink* sink, IRequest* request)
{
    Trace("SendRequest");
    if (!sink || !request)
        return;
    const std::string_view bytes = BytesOf(*request, CwRequestCapacity);
    std::unique_lock hold(m_lock);
    if (m_state != CwConnected || bytes.empty()) {
        hold.unlock();
        return sink->OnStatus(CwFailed);
    }
    m_queue.push_back({ sink, std::string(bytes) });
    StartQueue();
}

void CwRequestSession::StartQueue()
{
    if (m_isBusy || m_isBlocking || m_queue.empty())
        return;
    m_isBusy = true;
    asio::post(While(m_link, [this](const Link& open) { send_next_request(open); }));
}

bool CwRequestSession::SendRequestSync(ICwSessionSink* sink, IRequest* request)
{
    const std::string_view bytes = sink && request ? BytesOf(*request, sizeof(CwRequestHead) + CwRequestCapacity) : "";
    std::unique_lock hold(m_lock);
    if (bytes.empty() || m_state != CwConnected || !BeginBlocking())
        return false;

    // The strand may close its socket at any time, so this thread gets a handle of its own.
    const Link link = m_link;
    Socket socket(m_loop);
    ErrorCode error;
    const asio::ip::tcp family = link->socket.local_endpoint(error).protocol();
    socket.assign(family, dup(link->socket.native_handle()), error);
    m_blockedOn = &socket;
    hold.unlock();

    const bool isAnswered = !error && Exchange(socket, bytes, *sink);

    hold.lock();
    EndBlocking();
    if (isAnswered || link != m_link) {
        StartQueue();
    } else {
        m_state = CwClosed;
        asio::post(While(link, [this](const Link&) { close(); }));
    }
    return isAnswered;
}

// Whoever closes the session wants no more word of the request that is out.
void CwRequestSession::OnLetGo()
{
    std::unique_lock hold(m_lock);
    m_inFlight = nullptr;
    hold.unlock();
    close();
}

void CwRequestSession::handle_heartbeat()
{
    Trace("handle_heartbeat");
    if (m_state == CwConnected) {
        if (Now() - m_lastActivity <= m_timeOut || m_isWriting)
            return;
        NoteActivity();
        asio::async_write(
            m_link->socket, asio::buffer(&Heartbeat, sizeof Heartbeat), Then(m_link, &CwRequestSession::handle_write_heartbeat));
    } else if (++m_ticks > m_timeOut) {
        close();
        m_currentHost = NextHost();
        ConnectToCurrentHost();
    }
}

void CwRequestSession::handle_write_heartbeat(const Link&, const ErrorCode& error)
{
    Trace("handle_write_heartbeat");
    if (error)
        return close();
    NoteActivity();
}
