#include "modules/utilkit/Network.h"

#include "modules/utilkit/UtilKit.h"
#include "platform/base/Text.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>
#include <thread>
#include <vector>

namespace network
{

CStopSignal::CStopSignal() : m_descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}
CStopSignal::~CStopSignal() { close(m_descriptor); }

void CStopSignal::Set()
{
    m_set = true;
    eventfd_write(m_descriptor, 1);
}

void CStopSignal::Reset()
{
    eventfd_t value;
    eventfd_read(m_descriptor, &value);
    m_set = false;
}

namespace
{

Wait WaitFor(int socket, short events, Deadline deadline, const CStopSignal* stop)
{
    for (;;) {
        if (stop && stop->IsSet())
            return Wait::Stopped;
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
        pollfd waits[] = { { socket, events, 0 }, { stop ? stop->Descriptor() : -1, POLLIN, 0 } };
        const int ready = poll(waits, 2, static_cast<int>(std::clamp<std::int64_t>(left, 0, 1 << 30)));
        if (ready > 0 && waits[1].revents)
            return Wait::Stopped;
        if (ready > 0)
            return Wait::Ready;
        if (ready == 0 && left <= 0)
            return Wait::TimedOut;
        if (ready < 0 && errno != EINTR)
            return Wait::TimedOut;
    }
}

struct Address
{
    sockaddr_storage bytes;
    socklen_t size;
};

std::vector<Address> LookUp(const std::string& host, int port, int flags)
{
    addrinfo hints {};
    hints.ai_flags = flags;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* list = nullptr;
    std::vector<Address> found;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &list) != 0)
        return found;
    for (auto* entry = list; entry; entry = entry->ai_next) {
        Address address {};
        std::memcpy(&address.bytes, entry->ai_addr, entry->ai_addrlen);
        address.size = entry->ai_addrlen;
        found.push_back(address);
    }
    freeaddrinfo(list);
    return found;
}

// The system's look-up can't be called off, so a thread of its own waits for it; it owns all that it touches.
std::vector<Address> Resolve(std::string_view name, int port, Deadline deadline, const CStopSignal* stop)
{
    const std::string host(name);
    if (host.empty())
        return {};
    if (auto known = LookUp(host, port, AI_NUMERICHOST); !known.empty())
        return known;

    struct Question
    {
        std::vector<Address> answer;
        CStopSignal answered;
    };
    auto question = std::make_shared<Question>();
    std::thread([question, host, port] {
        question->answer = LookUp(host, port, 0);
        question->answered.Set();
    }).detach();
    if (WaitReadable(question->answered.Descriptor(), deadline, stop) != Wait::Ready)
        return {};
    return question->answer;
}

constexpr char ProxyTimedOut[] = "代理服务器超时!";
constexpr char ProxyRefused[] = "通过代理连接行情主站不成功!";
constexpr char ProxyUserRefused[] = "代理服务器用户验证不成功!";
constexpr char ProxyFailed[] = "代理失败!";
constexpr char RelayTimedOut[] = "绿色通道超时!";
constexpr char RelayRefused[] = "通过绿色通道连接主站不成功!";

// One side of a conversation: what was sent and read on this socket within the time for each read.
struct Dialogue
{
    int socket;
    const CStopSignal* stop;
    int readMilliseconds;

    bool Say(std::string_view bytes) const { return SendAll(socket, bytes.data(), bytes.size(), In(5000), 0, stop); }
    bool Hear(void* buffer, size_t size) const { return ReceiveExactly(socket, buffer, size, In(readMilliseconds), stop) == Received::All; }

    // The head of an HTTP answer, up to its blank line. Read byte by byte: what follows belongs to the host.
    Received HearHead(std::string& head) const
    {
        constexpr size_t Longest = 16384;
        const auto deadline = In(readMilliseconds);
        while (head.size() < Longest) {
            char byte;
            if (const auto got = ReceiveExactly(socket, &byte, 1, deadline, stop); got != Received::All)
                return got;
            head += byte;
            if (head.ends_with("\r\n\r\n") || head.ends_with("\n\n"))
                return Received::All;
        }
        return Received::Closed;
    }
};

std::string PortBytes(int port) { return { static_cast<char>(port >> 8), static_cast<char>(port) }; }

std::string DottedBytes(std::string_view host)
{
    in_addr address {};
    if (inet_pton(AF_INET, std::string(host).c_str(), &address) != 1)
        return {};
    return { reinterpret_cast<const char*>(&address), sizeof address };
}

const char* Socks4(const Dialogue& proxy, const Target& target)
{
    auto address = DottedBytes(target.host);
    if (address.empty()) {
        for (const auto& found : Resolve(target.host, target.port, In(proxy.readMilliseconds), proxy.stop))
            if (found.bytes.ss_family == AF_INET && address.empty())
                address.assign(reinterpret_cast<const char*>(&reinterpret_cast<const sockaddr_in&>(found.bytes).sin_addr), 4);
        if (address.empty())
            return ProxyFailed;
    }
    char answer[8];
    if (!proxy.Say(std::string("\x04\x01", 2) + PortBytes(target.port) + address + '\0') || !proxy.Hear(answer, sizeof answer))
        return ProxyTimedOut;
    return answer[0] == 0 && answer[1] == 90 ? nullptr : ProxyRefused;
}

const char* Socks5(const Dialogue& proxy, const ProxySettings& settings, const Target& target)
{
    unsigned char answer[5];
    if (!proxy.Say(std::string("\x05\x02\x00\x02", 4)) || !proxy.Hear(answer, 2))
        return ProxyTimedOut;
    if (answer[0] != 5 || (answer[1] != 0 && answer[1] != 2))
        return ProxyRefused;
    if (answer[1] == 2) {
        const auto user = text::Field(settings.proxyUser, sizeof settings.proxyUser);
        const auto password = text::Field(settings.proxyPassword, sizeof settings.proxyPassword);
        std::string login = "\x01";
        login.append(1, static_cast<char>(user.size())).append(user);
        login.append(1, static_cast<char>(password.size())).append(password);
        if (!proxy.Say(login) || !proxy.Hear(answer, 2))
            return ProxyTimedOut;
        if (answer[0] != 1 || answer[1] != 0)
            return ProxyUserRefused;
    }

    std::string request("\x05\x01\x00", 3);
    if (const auto address = DottedBytes(target.host); !address.empty())
        request += '\x01' + address;
    else
        request.append(1, '\x03').append(1, static_cast<char>(std::min<size_t>(target.host.size(), 255))).append(target.host, 0, 255);
    if (!proxy.Say(request + PortBytes(target.port)) || !proxy.Hear(answer, 5))
        return ProxyTimedOut;
    if (answer[0] != 5 || answer[1] != 0)
        return ProxyRefused;

    // The rest of the answer: an address of the announced kind, whose first byte is read already, and a port.
    const size_t addressSize = answer[3] == 1 ? 4 : answer[3] == 4 ? 16 : answer[3] == 3 ? 1 + answer[4] : 0;
    char rest[300];
    if (addressSize == 0)
        return ProxyRefused;
    return proxy.Hear(rest, addressSize - 1 + 2) ? nullptr : ProxyTimedOut;
}

// A tunnel through an HTTP server. The reason of a failure depends on what the server is for.
const char* Tunnel(const Dialogue& server, std::string_view request, const char* timedOut, const char* refused)
{
    std::string head;
    if (!server.Say(request))
        return timedOut;
    const auto heard = server.HearHead(head);
    if (heard == Received::Closed && !head.empty())
        return refused;
    if (heard != Received::All)
        return timedOut;
    const auto statusLine = text::Lower(std::string_view(head).substr(0, head.find('\n')));
    const auto status = text::ToInt(std::string_view(statusLine).substr(std::min(statusLine.find(' '), statusLine.size() - 1) + 1));
    return status / 100 == 2 || statusLine.find("connection established") != std::string::npos ? nullptr : refused;
}

const char* HttpProxy(const Dialogue& proxy, const ProxySettings& settings, const Target& target)
{
    const auto user = text::Field(settings.proxyUser, sizeof settings.proxyUser);
    const auto password = text::Field(settings.proxyPassword, sizeof settings.proxyPassword);
    std::string credentials;
    Base64Encode(std::string(user) + ":" + std::string(password), credentials);
    std::string request = "CONNECT " + target.host + ":" + std::to_string(target.port) + " HTTP/1.0\r\n";
    if (!user.empty())
        request += "Proxy-Authorization:Basic " + credentials + "\r\n\r\n";
    else if (target.isRelay)
        request += "User-Agent: qzvproxy/1.0\r\n\r\n";
    else
        request += "User-Agent: Mozilla/4.0\r\nConnection: Keep-Alive\r\n\r\n";
    return Tunnel(proxy, request, target.isRelay ? RelayTimedOut : ProxyTimedOut, target.isRelay ? RelayRefused : ProxyRefused);
}

} // namespace

Wait WaitReadable(int socket, Deadline deadline, const CStopSignal* stop) { return WaitFor(socket, POLLIN, deadline, stop); }
Wait WaitWritable(int socket, Deadline deadline, const CStopSignal* stop) { return WaitFor(socket, POLLOUT, deadline, stop); }

int ConnectTo(std::string_view host, int port, Deadline deadline, const CStopSignal* stop)
{
    for (const auto& address : Resolve(host, port, deadline, stop)) {
        const int link = socket(address.bytes.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (link < 0)
            continue;
        int result = connect(link, reinterpret_cast<const sockaddr*>(&address.bytes), address.size);
        if (result != 0 && errno == EINPROGRESS && WaitWritable(link, deadline, stop) == Wait::Ready) {
            socklen_t size = sizeof result;
            if (getsockopt(link, SOL_SOCKET, SO_ERROR, &result, &size) != 0)
                result = -1;
        }
        if (result == 0) {
            const int on = 1; // small requests must not wait for company
            setsockopt(link, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            return link;
        }
        close(link);
    }
    return -1;
}

bool SendAll(int socket, const void* data, size_t size, Deadline deadline, size_t pieceSize, const CStopSignal* stop)
{
    auto* next = static_cast<const char*>(data);
    while (size > 0) {
        const auto sent = send(socket, next, pieceSize ? std::min(size, pieceSize) : size, MSG_NOSIGNAL);
        if (sent >= 0) {
            next += sent;
            size -= static_cast<size_t>(sent);
        } else if (errno == EAGAIN || errno == EWOULDBLOCK) {
            if (WaitWritable(socket, deadline, stop) != Wait::Ready)
                return false;
        } else if (errno != EINTR)
            return false;
    }
    return true;
}

Received ReceiveExactly(int socket, void* buffer, size_t size, Deadline deadline, const CStopSignal* stop)
{
    auto* next = static_cast<char*>(buffer);
    while (size > 0) {
        const auto got = recv(socket, next, size, 0);
        if (got > 0) {
            next += got;
            size -= static_cast<size_t>(got);
        } else if (got == 0 || (errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR))
            return Received::Closed;
        else if (const auto wait = WaitReadable(socket, deadline, stop); wait != Wait::Ready)
            return wait == Wait::Stopped ? Received::Stopped : Received::TimedOut;
    }
    return Received::All;
}

const char* ProxyHandshake(int socket, const ProxySettings& settings, const Target& target, const CStopSignal* stop, int readMilliseconds)
{
    const Dialogue proxy { socket, stop, readMilliseconds };
    switch (settings.sockType) {
    case 0: return Socks4(proxy, target);
    case 1: return Socks5(proxy, settings, target);
    default: return HttpProxy(proxy, settings, target);
    }
}

const char* RelayHandshake(int socket, std::string_view host, int port, const CStopSignal* stop, int readMilliseconds)
{
    // Relays expect the text with its closing zero byte.
    const auto request = "CONNECT " + std::string(host) + ":" + std::to_string(port) + " HTTP/1.0\r\nUser-Agent: ZizuZ/0.1\r\n\r\n" + '\0';
    return Tunnel({ socket, stop, readMilliseconds }, request, RelayTimedOut, RelayRefused);
}

Route PlanRoute(const ProxySettings& settings, std::string_view host, int port)
{
    Route route;
    route.host = host;
    route.port = port;
    route.throughRelay = settings.useRelay != 0;
    Target next { route.host, port, false };
    if (route.throughRelay) {
        const auto chosen = std::min<size_t>(settings.relayChosen, std::size(settings.relayPort) - 1);
        next = { std::string(text::Field(settings.relayAddress[chosen], sizeof settings.relayAddress[chosen])), settings.relayPort[chosen],
            true };
    }
    route.throughProxy = settings.hasProxy != 0;
    route.proxyTarget = next;
    if (route.throughProxy) {
        route.firstHop = text::Field(settings.proxyAddress, sizeof settings.proxyAddress);
        route.firstPort = settings.proxyPort;
    } else {
        route.firstHop = next.host;
        route.firstPort = next.port;
    }
    return route;
}

} // namespace network

int DirectConnect(
    int* socket, ProxySettings settings, const char* host, int port, std::uint64_t, char* statusText, const network::CStopSignal* stop)
{
    constexpr int TimeLimit = 8000;
    const auto deadline = network::In(TimeLimit);
    const auto left = [&] {
        return static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(deadline - network::Clock::now()).count());
    };
    const auto route = network::PlanRoute(settings, host, port);
    const char* failure = nullptr;
    *socket = network::ConnectTo(route.firstHop, route.firstPort, deadline, stop);
    if (*socket < 0)
        failure = "不能连接到主站!";
    if (!failure && route.throughProxy)
        failure = network::ProxyHandshake(*socket, settings, route.proxyTarget, stop, left());
    if (!failure && route.throughRelay)
        failure = network::RelayHandshake(*socket, route.host, route.port, stop, left());
    if (!failure)
        return 1;
    if (*socket >= 0)
        close(*socket);
    *socket = -1;
    if (statusText)
        text::SetField(statusText, 256, failure);
    return 0;
}

int SendToSocket(int socket, const void* data, int length)
{
    return network::SendAll(socket, data, static_cast<size_t>(length), network::In(5000)) ? 0 : -1;
}
