#include "tests/data/quote/TestPeers.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Text.h"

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

std::string ReadText(int socket, char end, const CStopSignal& stop)
{
    std::string text;
    for (char letter = 0; Read(socket, &letter, 1, stop) && letter != end;)
        text.push_back(letter);
    return text;
}

// Both ways until one side ends.
void Relay(int a, int b, const CStopSignal& stop)
{
    const auto copy = [&stop](int from, int to) {
        char bytes[4096];
        while (network::WaitReadable(from, In(Patience), &stop) == network::Wait::Ready) {
            const auto got = recv(from, bytes, sizeof bytes, 0);
            if (got <= 0 || !network::SendAll(to, bytes, static_cast<size_t>(got), In(Patience), 0, &stop))
                break;
        }
        shutdown(to, SHUT_RDWR);
        shutdown(from, SHUT_RDWR);
    };
    std::thread back(copy, b, a);
    copy(a, b);
    back.join();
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
    getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length);
    m_port = ntohs(address.sin_port);
    m_thread = std::thread(&CTestListener::Accept, this);
}

CTestListener::~CTestListener()
{
    m_stop.Set();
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
        wire.resize(length);
    }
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
    if (m_socket >= 0)
        shutdown(m_socket, SHUT_RDWR);
}

CTestProxy::CTestProxy(const TestProxyOptions& options)
    : m_options(options), m_listener([this](int socket, const CStopSignal& stop) { Serve(socket, stop); })
{}

std::string CTestProxy::GetTarget()
{
    std::lock_guard lock(m_lock);
    return m_target;
}

void CTestProxy::Serve(int socket, const CStopSignal& stop)
{
    std::string host;
    int port = 0;
    if (!Handshake(socket, host, port, stop))
        return;
    {
        std::lock_guard lock(m_lock);
        m_target = host + ":" + std::to_string(port);
    }
    const int onward = network::ConnectTo(host, port, In(Patience), &stop);
    if (onward < 0)
        return;
    Relay(socket, onward, stop);
    close(onward);
}

bool CTestProxy::Handshake(int socket, std::string& host, int& port, const CStopSignal& stop)
{
    switch (m_options.kind) {
    case TestProxy::Socks4: return HandshakeSocks4(socket, host, port, stop);
    case TestProxy::Socks5: return HandshakeSocks5(socket, host, port, stop);
    default: return HandshakeHttp(socket, host, port, stop);
    }
}

void CTestProxy::Say(int socket, std::string_view answer)
{
    for (const char letter : answer) {
        if (!m_options.inHalves) {
            network::SendAll(socket, answer.data(), answer.size(), In(Patience));
            return;
        }
        network::SendAll(socket, &letter, 1, In(Patience));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

bool CTestProxy::HandshakeSocks4(int socket, std::string& host, int& port, const CStopSignal& stop)
{
    std::uint8_t request[8];
    if (!Read(socket, request, sizeof request, stop) || request[0] != 4 || request[1] != 1)
        return false;
    ReadText(socket, '\0', stop); // the user
    host = text::Format("%d.%d.%d.%d", request[4], request[5], request[6], request[7]);
    port = request[2] << 8 | request[3];
    const char answer[8] = { 0, static_cast<char>(m_options.refuses ? 91 : 90), 1, 2, 3, 4, 5, 6 };
    Say(socket, { answer, sizeof answer });
    return !m_options.refuses;
}

bool CTestProxy::HandshakeSocks5(int socket, std::string& host, int& port, const CStopSignal& stop)
{
    std::uint8_t head[4];
    std::uint8_t methods[255];
    if (!Read(socket, head, 2, stop) || head[0] != 5 || !Read(socket, methods, head[1], stop))
        return false;
    const bool asks = !m_options.user.empty();
    Say(socket, { asks ? "\x05\x02" : "\x05\x00", 2 });
    if (asks) {
        std::string texts[2];
        std::uint8_t length = 0;
        Read(socket, &length, 1, stop); // the version
        for (auto& text : texts) {
            if (!Read(socket, &length, 1, stop))
                return false;
            text.resize(length);
            Read(socket, text.data(), length, stop);
        }
        const bool known = texts[0] == m_options.user && texts[1] == m_options.password;
        Say(socket, { known ? "\x01\x00" : "\x01\x01", 2 });
        if (!known)
            return false;
    }

    constexpr int ByName = 3;
    std::uint8_t address[4], bytes[2];
    if (!Read(socket, head, sizeof head, stop))
        return false;
    if (head[3] == ByName) {
        std::uint8_t length = 0;
        Read(socket, &length, 1, stop);
        host.resize(length);
        Read(socket, host.data(), length, stop);
    } else {
        Read(socket, address, sizeof address, stop);
        host = text::Format("%d.%d.%d.%d", address[0], address[1], address[2], address[3]);
    }
    Read(socket, bytes, sizeof bytes, stop);
    port = bytes[0] << 8 | bytes[1];
    // The answer names the proxy by its own host name, which makes it longer than the shortest one.
    std::string answer = m_options.refuses ? std::string("\x05\x02\x00", 3) : std::string("\x05\x00\x00", 3);
    answer += std::string("\x03\x09", 2) + "localhost" + "\x1E\x1D";
    Say(socket, answer);
    return !m_options.refuses;
}

bool CTestProxy::HandshakeHttp(int socket, std::string& host, int& port, const CStopSignal& stop)
{
    const auto target = ReadText(socket, '\n', stop);
    bool known = m_options.user.empty();
    std::string credentials;
    Base64Encode(m_options.user + ":" + m_options.password, credentials);
    for (std::string line = "-"; !line.empty() && line != "\r";) {
        line = ReadText(socket, '\n', stop);
        known |= line.find(credentials) != std::string::npos;
    }
    if (m_options.kind == TestProxy::Relay) {
        char zero = 1;
        if (!Read(socket, &zero, 1, stop) || zero != 0)
            return false;
    }
    char name[200] = {};
    if (sscanf(target.c_str(), "CONNECT %199[^:]:%d", name, &port) != 2)
        return false;
    host = name;
    if (m_options.refuses || !known) {
        Say(socket, "HTTP/1.0 403 Forbidden\r\nContent-Length: 0\r\n\r\n");
        return false;
    }
    Say(socket, "HTTP/1.0 200 CONNECTION ESTABLISHED\r\nProxy-agent: a rather talkative one\r\nX-Filler: 12345\r\n\r\n");
    return true;
}
