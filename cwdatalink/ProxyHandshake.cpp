#include "cwdatalink/ProxyHandshake.h"

#include "cwdatalink/coding/Base64Coding.h"
#include "platform/base/Text.h"

#include <arpa/inet.h>

namespace
{

constexpr char SocksVersion = 5, LoginVersion = 1, Granted = 0, Reserved = 0, ConnectCommand = 1;
enum SocksMethod : char { Anonymous = 0, ByPassword = 2, MethodCount = 2 };
enum SocksAddress : char { Ipv4 = 1, Name = 3, Ipv6 = 4 };
constexpr size_t ShortAnswer = 2, PortLength = 2;
constexpr size_t TunnelAnswerStart = 5; // up to the first byte of the address, which tells how long a name is

constexpr std::string_view EndOfHeaders = "\r\n\r\n";
constexpr size_t LongestHeaders = 64 * 1024;
constexpr int CredentialsCapacity = 1024;

std::string Counted(std::string_view text) { return static_cast<char>(text.size()) + std::string(text); }

template <typename Value>
std::string BytesOf(const Value& value)
{
    return { reinterpret_cast<const char*>(&value), sizeof value };
}

std::string ConnectText(const CwHostRecord& host)
{
    const std::string name(text::Field(host.host)), port(text::Field(host.port)), user(text::Field(host.proxyUser));
    if (user.empty())
        return text::Format("CONNECT %s:%s HTTP/1.1\r\nUser-Agent: Mozilla/4.0\r\n\r\n", name.c_str(), port.c_str());

    const std::string credentials = user + ":" + std::string(text::Field(host.proxyPassword));
    char encoded[CredentialsCapacity + 1] = {};
    int size = CredentialsCapacity;
    CBase64Coding().EncodeToBuffer(credentials.data(), static_cast<int>(credentials.size()), encoded, &size);
    return text::Format(
        "CONNECT %s:%s HTTP/1.1\r\nProxy-Authorization:Basic %s\r\nUser-Agent: Mozilla/4.0\r\nConnection: Keep-Alive\r\n\r\n", name.c_str(),
        port.c_str(), encoded);
}

} // namespace

CProxyHandshake::CProxyHandshake(const CwHostRecord& host) : m_host(host)
{
    if (host.proxyType == CwSocks5Proxy)
        Ask({ SocksVersion, MethodCount, Anonymous, ByPassword }, ShortAnswer, &CProxyHandshake::handle_read_socks_method);
    else
        Ask(ConnectText(host), 1, &CProxyHandshake::handle_read_proxy_reply);
}

CProxyHandshake::Outcome CProxyHandshake::Ask(std::string send, size_t wanted, Handler next)
{
    m_step = { std::move(send), wanted };
    m_next = next;
    return GoesOn;
}

CProxyHandshake::Outcome CProxyHandshake::handle_read_socks_method(std::string_view answer)
{
    if (answer[0] != SocksVersion || (answer[1] != Anonymous && answer[1] != ByPassword))
        return Broken;
    if (answer[1] == Anonymous)
        return AskForSocksTunnel();
    const std::string login = LoginVersion + Counted(text::Field(m_host.proxyUser)) + Counted(text::Field(m_host.proxyPassword));
    return Ask(login, ShortAnswer, &CProxyHandshake::handle_read_socks_auth);
}

CProxyHandshake::Outcome CProxyHandshake::handle_read_socks_auth(std::string_view answer)
{
    return answer[0] == LoginVersion && answer[1] == Granted ? AskForSocksTunnel() : Broken;
}

CProxyHandshake::Outcome CProxyHandshake::AskForSocksTunnel()
{
    const std::string name(text::Field(m_host.host));
    std::string request { SocksVersion, ConnectCommand, Reserved };
    in_addr address;
    if (inet_pton(AF_INET, name.c_str(), &address) == 1)
        request += static_cast<char>(Ipv4) + BytesOf(address);
    else
        request += static_cast<char>(Name) + Counted(name);
    request += BytesOf(htons(static_cast<std::uint16_t>(text::ToInt(text::Field(m_host.port)))));
    return Ask(request, TunnelAnswerStart, &CProxyHandshake::handle_read_socks_connect);
}

CProxyHandshake::Outcome CProxyHandshake::handle_read_socks_connect(std::string_view answer)
{
    if (answer[0] != SocksVersion || answer[1] != Granted)
        return Refused;
    size_t restOfAddress = sizeof(in_addr) - 1;
    if (answer[3] == Name)
        restOfAddress = static_cast<std::uint8_t>(answer[4]);
    else if (answer[3] == Ipv6)
        restOfAddress = sizeof(in6_addr) - 1;
    return Ask({}, restOfAddress + PortLength, &CProxyHandshake::handle_read_socks_address);
}

// Byte by byte, since what follows the empty line belongs to the data host.
CProxyHandshake::Outcome CProxyHandshake::handle_read_proxy_reply(std::string_view answer)
{
    m_headers += answer;
    if (m_headers.ends_with(EndOfHeaders))
        return m_headers.find("Connection established") != m_headers.npos ? Connected : Refused;
    return m_headers.size() < LongestHeaders ? Ask({}, 1, &CProxyHandshake::handle_read_proxy_reply) : Broken;
}
