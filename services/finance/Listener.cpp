#include "services/finance/Listener.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <utility>

namespace
{

constexpr int On = 1;

} // namespace

std::optional<std::string> CListener::Peer::Read(size_t count) const
{
    std::string bytes(count, '\0');
    if (count > 0 && recv(socket, bytes.data(), count, MSG_WAITALL) != std::ssize(bytes))
        return std::nullopt;
    return bytes;
}

bool CListener::Peer::Write(std::string_view bytes) const
{
    return send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == std::ssize(bytes);
}

bool CListener::Start(int port)
{
    sockaddr_in address {
        .sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(port)), .sin_addr = { htonl(INADDR_LOOPBACK) }
    };
    socklen_t length = sizeof address;
    auto* const plain = reinterpret_cast<sockaddr*>(&address);
    m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &On, sizeof On);
    if (bind(m_socket, plain, length) != 0 || listen(m_socket, SOMAXCONN) != 0 || getsockname(m_socket, plain, &length) != 0) {
        close(std::exchange(m_socket, -1));
        return false;
    }
    m_port = ntohs(address.sin_port);
    m_acceptor = std::thread([this] { Accept(); });
    return true;
}

void CListener::Accept()
{
    for (int peer; (peer = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        setsockopt(peer, IPPROTO_TCP, TCP_NODELAY, &On, sizeof On);
        const std::lock_guard hold(m_lock);
        m_visits.remove_if([](const Visit& visit) { return visit.socket < 0; });
        Visit& visit = m_visits.emplace_back(peer);
        visit.thread = std::jthread([this, &visit, peer] {
            m_serve({ peer });
            const std::lock_guard holdAtEnd(m_lock);
            close(std::exchange(visit.socket, -1));
        });
    }
}

void CListener::Stop()
{
    if (m_socket < 0)
        return;
    shutdown(m_socket, SHUT_RDWR);
    m_acceptor.join();
    close(std::exchange(m_socket, -1));

    std::unique_lock hold(m_lock);
    for (const Visit& visit : m_visits)
        shutdown(visit.socket, SHUT_RDWR);
    hold.unlock();
    for (Visit& visit : m_visits)
        visit.thread.join();
    m_visits.clear();
}
