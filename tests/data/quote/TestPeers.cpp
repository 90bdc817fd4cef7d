/*
 * Plays the far end of a link for tests, over loopback TCP. One thread waits for connections and
 * gives each a thread of its own, which reads requests, header first and then as many body bytes
 * as the header names, and stores them under a lock. The test's thread waits for them to arrive
 * and sends bytes through the socket of the latest link. Destruction sets one stop signal that
 * ends the waiting and the reading, then joins the threads.
 */
#include "tests/data/quote/TestPeers.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

using network::CStopSignal;
using network::In;

namespace
{

constexpr int Patience = 60000;

bool Read(int socket, void* buffer, size_t size, const CStopSignal& stop)
{
    return network::ReceiveExactly(socket, buffer, size, In(Patience), &stop) == network::Received::All;
}

} // namespace

CTestListener::CTestListener(Serve serve) : m_serve(std::move(serve))
{
    m_socket = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); // what was waited for may be gone again
    sockaddr_in address {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(m_socket, 16) != 0)
        std::abort();
    // The port was left zero, so the system chose a free one at bind; only now can it be asked
    // for.
    getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length);
    m_port = ntohs(address.sin_port);
    m_thread = std::thread(&CTestListener::Accept, this);
}

CTestListener::~CTestListener()
{
    m_stop.Set();
    // The accepting thread goes first: once it has ended, no more threads are added to m_links and
    // the list can be walked without a lock.
    m_thread.join();
    for (auto& link : m_links)
        link.join();
    close(m_socket);
}

void CTestListener::Accept()
{
    for (;;) {
        // A listener to whom nobody has come waits on: accepting now would block for good.
        const auto wait = network::WaitReadable(m_socket, In(Patience), &m_stop);
        if (wait == network::Wait::Stopped)
            return;
        if (wait != network::Wait::Ready)
            continue;
        const int link = accept4(m_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (link < 0)
            continue;
        ++m_accepted;
        m_links.emplace_back([this, link] {
            m_serve(link, m_stop);
            close(link);
        });
    }
}

std::uint16_t TestRequest::Type() const { return CByteReader(body).Read<std::uint16_t>(); }

std::string ReplyFrame(const RequestHeader& request, std::string_view body, bool packed)
{
    std::string wire(body);
    if (packed) {
        uLongf length = compressBound(body.size());
        wire.resize(length);
        compress(reinterpret_cast<Bytef*>(wire.data()), &length, reinterpret_cast<const Bytef*>(body.data()), body.size());
        // compress has replaced the worst-case length by the real one, and the rest is cut off.
        wire.resize(length);
    }
    // The size on the wire comes before the unpacked size; without packing they are equal. Both
    // are cast to 16 bits, so a body must stay below 65536 bytes.
    const ReplyHeader header { {}, packed ? wire::CompressedFlag : std::uint8_t(0), request.requestId, request.routingTag, request.priority,
        0, static_cast<std::uint16_t>(wire.size()), static_cast<std::uint16_t>(body.size()) };
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + wire;
}

CTestHost::CTestHost() : m_listener(std::make_unique<CTestListener>([this](int socket, const CStopSignal& stop) { Serve(socket, stop); }))
{}

CTestHost::~CTestHost() { m_listener.reset(); }

void CTestHost::Serve(int socket, const CStopSignal& stop)
{
    {
        std::lock_guard lock(m_lock);
        m_socket = socket;
    }
    TestRequest request;
    while (Read(socket, &request.header, sizeof request.header, stop)) {
        request.body.resize(request.header.bodyLength);
        if (!Read(socket, request.body.data(), request.body.size(), stop))
            break;
        std::lock_guard lock(m_lock);
        m_requests.push_back(request);
        m_changed.notify_all();
    }
    std::lock_guard lock(m_lock);
    // A newer link may have taken m_socket over, so a link clears only its own entry. That happens
    // before the listener closes the socket, so that Send does not write to a number already given
    // back.
    if (m_socket == socket)
        m_socket = -1;
}

size_t CTestHost::GetCount()
{
    std::lock_guard lock(m_lock);
    return m_requests.size();
}

TestRequest CTestHost::Get(size_t number)
{
    std::lock_guard lock(m_lock);
    return number < m_requests.size() ? m_requests[number] : TestRequest {};
}

bool CTestHost::WaitFor(size_t requests, int milliseconds)
{
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(lock, std::chrono::milliseconds(milliseconds), [&] { return m_requests.size() >= requests; });
}

void CTestHost::Send(std::string_view bytes)
{
    std::lock_guard lock(m_lock);
    if (m_socket >= 0)
        network::SendAll(m_socket, bytes.data(), bytes.size(), In(Patience));
}

void CTestHost::Drop()
{
    std::lock_guard lock(m_lock);
    // shutdown ends the reading in Serve but leaves the descriptor to the link's thread, which
    // closes it.
    if (m_socket >= 0)
        shutdown(m_socket, SHUT_RDWR);
}
