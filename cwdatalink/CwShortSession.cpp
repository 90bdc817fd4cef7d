#include "cwdatalink/CwShortSession.h"

CwShortSession::~CwShortSession()
{
    m_isEnding = true;
    close();
    WaitForBlockingCall();
}

void CwShortSession::SendRequest(ICwSessionSink* sink, IRequest* request)
{
    Trace("SendRequest");
    if (!sink || !request)
        return;
    const std::string_view bytes = BytesOf(*request, CwRequestCapacity);
    if (bytes.empty() || m_isEnding)
        return sink->OnStatus(CwFailed);
    std::unique_lock hold(m_lock);
    m_queue.push_back({ sink, std::string(bytes) });
    StartQueue(std::move(hold));
}

void CwShortSession::StartQueue(std::unique_lock<std::mutex> hold)
{
    if (m_isBusy || m_isBlocking || m_queue.empty())
        return;
    m_isBusy = true;
    const Link link = NewConnection();
    hold.unlock();
    connect(link);
}

// The next connection is made ahead, for a request that follows from the answer; unused, it is closed at once.
void CwShortSession::close_and_next_connect()
{
    Trace("close_and_next_connect");
    std::unique_lock hold(m_lock);
    DropConnection();
    const Link link = NewConnection();
    hold.unlock();
    connect(link);
}

bool CwShortSession::SendRequestSync(ICwSessionSink* sink, IRequest* request)
{
    const std::string_view bytes = sink && request ? BytesOf(*request, sizeof(CwRequestHead) + CwRequestCapacity) : "";
    std::unique_lock hold(m_lock);
    if (bytes.empty() || m_isEnding || !BeginBlocking())
        return false;
    hold.unlock();

    auto connection = std::make_unique<Connection>(m_loop, m_hosts[static_cast<size_t>(m_currentHost.load())]);
    bool isAnswered = false;
    try {
        isAnswered = connect_sync(*connection) && Exchange(connection->socket, bytes, *sink);
        if (!isAnswered) {
            Trace("close");
            TellSession(CwClosed);
        }
    } catch (const boost::system::system_error& error) {
        Trace(std::string("Exception: ") + error.what());
    }

    hold.lock();
    connection.reset(); // it must not outlive the engine's loop
    EndBlocking();
    StartQueue(std::move(hold));
    return isAnswered;
}

bool CwShortSession::connect_sync(Connection& connection)
{
    asio::connect(connection.socket, connection.resolver.resolve(connection.NameToReach(), connection.PortToReach(), Resolver::flags()));
    LetCloseEnd(&connection.socket);
    if (connection.host.proxyType == CwNoProxy)
        return true;

    CProxyHandshake handshake(connection.host);
    auto outcome = CProxyHandshake::GoesOn;
    while (outcome == CProxyHandshake::GoesOn) {
        asio::write(connection.socket, asio::buffer(handshake.Step().send));
        connection.incoming.resize(handshake.Step().wanted);
        asio::read(connection.socket, asio::buffer(connection.incoming));
        outcome = handshake.Take(connection.incoming);
    }
    return outcome == CProxyHandshake::Connected;
}
