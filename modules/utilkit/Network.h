#pragma once

// TCP links to hosts: directly, through a proxy, through the green-channel relay, or through both. Every wait ends at
// once when its stop signal is set.

#include "platform/base/Types.h"

#include <atomic>
#include <chrono>
#include <string>
#include <string_view>

// How this machine reaches the hosts; the whole record also goes to outside modules.
struct [[gnu::packed]] ProxySettings
{
    std::int32_t hasProxy;
    std::uint8_t sockType; // 0 SOCKS4, 1 SOCKS5, 2 HTTP
    std::int32_t proxyPort;
    char proxyAddress[100];
    char proxyPassword[100];
    char proxyUser[100];
    std::int32_t useRelay;
    std::uint8_t relayCount;
    std::uint8_t relayChosen;
    char relayDesc[10][50];
    char relayAddress[10][50];
    std::int32_t relayPort[10];
};
static_assert(sizeof(ProxySettings) == 1355);

namespace network
{

// Set from any thread; whoever waits on a socket with it returns at once.
class CStopSignal
{
public:
    CStopSignal();
    ~CStopSignal();
    CStopSignal(const CStopSignal&) = delete;
    CStopSignal& operator=(const CStopSignal&) = delete;

    void Set();
    void Reset();
    bool IsSet() const { return m_set; }
    int Descriptor() const { return m_descriptor; }

private:
    int m_descriptor;
    std::atomic<bool> m_set = false;
};

using Clock = std::chrono::steady_clock;
using Deadline = Clock::time_point;
inline Deadline In(int milliseconds) { return Clock::now() + std::chrono::milliseconds(milliseconds); }

enum class Wait { Ready, TimedOut, Stopped };
Wait WaitReadable(int socket, Deadline deadline, const CStopSignal* stop);
Wait WaitWritable(int socket, Deadline deadline, const CStopSignal* stop);

// A connected, non-blocking socket, or -1. The host may be a name.
int ConnectTo(std::string_view host, int port, Deadline deadline, const CStopSignal* stop);

// All bytes, in pieces of at most pieceSize (0: in one). False on an error or when the peer takes nothing until the deadline.
bool SendAll(int socket, const void* data, size_t size, Deadline deadline, size_t pieceSize = 0, const CStopSignal* stop = nullptr);

enum class Received { All, TimedOut, Closed, Stopped };
Received ReceiveExactly(int socket, void* buffer, size_t size, Deadline deadline, const CStopSignal* stop);

// Where a handshake leads, and how long each of its reads may take.
struct Target
{
    std::string host;
    int port = 0;
    bool isRelay = false;
};
constexpr int HandshakeReadMilliseconds = 14000;

// Null when the other side now relays to the target, else the reason for the user. The whole answer is read, and not a
// byte behind it.
const char* ProxyHandshake(int socket, const ProxySettings& settings, const Target& target, const CStopSignal* stop,
    int readMilliseconds = HandshakeReadMilliseconds);
const char* RelayHandshake(
    int socket, std::string_view host, int port, const CStopSignal* stop, int readMilliseconds = HandshakeReadMilliseconds);

// The way to a host: what to connect to first, and which handshakes follow.
struct Route
{
    std::string firstHop;
    int firstPort = 0;
    bool throughProxy = false;
    bool throughRelay = false;
    Target proxyTarget; // the relay or the host itself
    std::string host;
    int port = 0;
};
Route PlanRoute(const ProxySettings& settings, std::string_view host, int port);

} // namespace network

// A link to a host as the settings say, within 8 seconds: non-zero with the socket, which the caller closes, else 0 with
// the reason in the status text (256 characters).
int DirectConnect(int* socket, ProxySettings settings, const char* host, int port, std::uint64_t tickCount, char* statusText,
    const network::CStopSignal* stop = nullptr);
int SendToSocket(int socket, const void* data, int length); // -1 on failure
