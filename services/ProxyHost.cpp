#include "services/ProxyHost.h"

#include "cwdatalink/coding/Base64Coding.h"
#include "modules/utilkit/Network.h"
#include "platform/base/Text.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::string_literals;

namespace
{

constexpr int Patience = 5000; // milliseconds
constexpr char Connect = 1;    // a command of both SOCKS

// Zeros when the connection has ended.
std::string Read(CListener::Peer peer, size_t count) { return peer.Read(count).value_or(std::string(count, '\0')); }
std::uint8_t ReadNumber(CListener::Peer peer) { return static_cast<std::uint8_t>(Read(peer, 1)[0]); }
std::string ReadCounted(CListener::Peer peer) { return Read(peer, ReadNumber(peer)); }

int ReadPort(CListener::Peer peer)
{
    const int high = ReadNumber(peer);
    return high << 8 | ReadNumber(peer);
}

std::string ReadAddress(CListener::Peer peer)
{
    char dotted[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, Read(peer, sizeof(in_addr)).data(), dotted, sizeof dotted);
}

std::string ReadUntil(CListener::Peer peer, char end)
{
    std::string text;
    for (auto byte = peer.Read(1); byte && byte->front() != end; byte = peer.Read(1))
        text += *byte;
    return text;
}

// "user:password" of an HTTP client.
std::string LoginOf(std::string_view credentials)
{
    constexpr std::string_view scheme = "Basic ";
    if (!credentials.starts_with(scheme))
        return {};
    credentials.remove_prefix(scheme.size());
    std::string login(credentials.size(), '\0');
    int size = static_cast<int>(login.size());
    if (!CBase64Coding().DecodeToBuffer(credentials.data(), size, login.data(), &size))
        return {};
    return login.substr(0, static_cast<size_t>(size));
}

// Both ways until one side ends.
void Relay(int client, int host)
{
    pollfd ends[] = { { client, POLLIN, 0 }, { host, POLLIN, 0 } };
    while (poll(ends, std::size(ends), -1) > 0) {
        const bool fromClient = ends[0].revents != 0;
        char bytes[16384];
        const ssize_t count = recv(fromClient ? client : host, bytes, sizeof bytes, 0);
        if (count <= 0 || !network::SendAll(fromClient ? host : client, bytes, static_cast<size_t>(count), network::In(Patience)))
            return;
    }
}

} // namespace

CProxyHost::CProxyHost(std::string login, bool trickles) : m_login(std::move(login)), m_trickles(trickles) {}

void CProxyHost::Serve(Peer client)
{
    const std::string first = Read(client, 1);
    const auto wish = first == "\4" ? HearSocks4(client) : first == "\5" ? HearSocks5(client) : HearHttp(client, first);
    if (!wish)
        return;
    const int host = network::ConnectTo(wish->host, wish->port, network::In(Patience), nullptr);
    if (host < 0)
        return Say(client, wish->refused);
    if (onLink)
        onLink(wish->host, wish->port);
    Say(client, wish->granted);
    if (network::SendAll(host, wish->request.data(), wish->request.size(), network::In(Patience)))
        Relay(client.socket, host);
    close(host);
}

void CProxyHost::Say(Peer client, std::string_view answer) const
{
    if (!m_trickles) {
        client.Write(answer);
        return;
    }
    for (const char byte : answer) {
        client.Write({ &byte, 1 });
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

std::optional<CProxyHost::Wish> CProxyHost::HearSocks4(Peer client)
{
    const bool connects = ReadNumber(client) == Connect;
    Wish wish { .port = ReadPort(client), .granted = "\0\x5A\1\2\3\4\5\6"s, .refused = "\0\x5B\1\2\3\4\5\6"s };
    wish.host = ReadAddress(client);
    ReadUntil(client, '\0'); // the user, who can't prove it
    if (connects && m_login.empty())
        return wish;
    Say(client, wish.refused);
    return std::nullopt;
}

std::optional<CProxyHost::Wish> CProxyHost::HearSocks5(Peer client)
{
    constexpr char anonymous = 0, byPassword = 2, none = '\xFF';
    const char method = m_login.empty() ? anonymous : byPassword;
    const bool isOffered = ReadCounted(client).find(method) != std::string::npos;
    Say(client, "\5"s + (isOffered ? method : none));
    if (!isOffered)
        return std::nullopt;
    if (method == byPassword) {
        Read(client, 1); // the version
        const std::string user = ReadCounted(client);
        const bool isKnown = user + ":" + ReadCounted(client) == m_login;
        Say(client, isKnown ? "\1\0"s : "\1\1"s);
        if (!isKnown)
            return std::nullopt;
    }

    constexpr char byAddress = 1, byName = 3;
    const std::string head = Read(client, 4);
    // The answer names the proxy by its own host name, which makes it longer than the shortest one.
    Wish wish { .granted = "\5\0\0\3\x09localhost\x1E\x1D"s, .refused = "\5\5\0\3\x09localhost\x1E\x1D"s };
    if (head[1] == Connect && head[3] == byAddress)
        wish.host = ReadAddress(client);
    else if (head[1] == Connect && head[3] == byName)
        wish.host = ReadCounted(client);
    wish.port = ReadPort(client);
    return wish;
}

std::optional<CProxyHost::Wish> CProxyHost::HearHttp(Peer client, const std::string& first)
{
    std::string request = first + ReadUntil(client, '\n'), headers;
    bool isRelay = false, isKnown = m_login.empty();
    for (std::string line; !(line = text::Trim(ReadUntil(client, '\n'))).empty();) {
        const std::string name = text::Lower(line.substr(0, line.find(':')));
        const auto value = text::Trim(std::string_view(line).substr(std::min(name.size() + 1, line.size())));
        isRelay |= name == "user-agent" && value.starts_with("ZizuZ/");
        isKnown |= name == "proxy-authorization" && LoginOf(value) == m_login;
        if (!name.starts_with("proxy-") && name != "connection")
            headers += line + "\r\n";
    }
    if (isRelay && Read(client, 1) != "\0"s) // closes the text
        return std::nullopt;
    if (!isRelay && !isKnown) {
        Say(client,
            "HTTP/1.0 407 Proxy Authentication Required\r\nProxy-Authenticate: Basic realm=\"quotehost\"\r\nContent-Length: 0\r\n\r\n");
        return std::nullopt;
    }

    // "CONNECT host:port HTTP/1.0", or "GET http://host/page HTTP/1.1"
    constexpr std::string_view scheme = "http://";
    constexpr int webPort = 80;
    const bool isTunnel = request.starts_with("CONNECT ");
    const size_t start = std::min(request.find(' ') + 1, request.size());
    const size_t name = start + (request.compare(start, scheme.size(), scheme) == 0 ? scheme.size() : 0);
    const size_t end = std::min(request.find_first_of("/ ", name), request.size());
    const std::string address = request.substr(name, end - name);
    const size_t colon = std::min(address.find(':'), address.size());
    Wish wish { .host = address.substr(0, colon),
        .port = colon < address.size() ? text::ToInt(address.substr(colon + 1)) : webPort,
        .refused = "HTTP/1.0 502 Bad Gateway\r\nContent-Length: 0\r\n\r\n" };
    if (isTunnel)
        wish.granted = "HTTP/1.0 200 Connection established\r\nProxy-agent: quotehost\r\n\r\n";
    else
        wish.request = request.erase(start, end - start) + "\n" + headers + "Connection: close\r\n\r\n";
    return wish;
}
