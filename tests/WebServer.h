/*
 * Accepts links on a free local port, reads each request up to its blank line, notes the path and
 * sends what the test's function returns for it. One thread does all this with poll, from the
 * constructor until the destructor shuts the listening socket. The function runs on that thread,
 * so what it refers to must outlive the server. The test's own thread shares just the noted paths,
 * under m_lock, and the pause, which is atomic.
 */
#pragma once

// A web server on this machine that answers with what the test says.

#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <map>
#include <mutex>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

class CWebServer
{
public:
    // The whole answer behind "HTTP/1.1 " for a path; an empty one closes the link.
    using Answer = std::function<std::string(const std::string& path)>;
    explicit CWebServer(Answer answer) : m_answer(std::move(answer)), m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        // Port 0 lets the system choose a free one, so servers of parallel tests do not collide;
        // getsockname then tells which. The thread starts after that, with the socket ready.
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(m_socket, 16) != 0
            || getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length) != 0)
            std::abort();
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this] { Run(); });
    }
    ~CWebServer()
    {
        // The shutdown wakes poll and makes accept fail, which ends Run(). The socket is closed
        // after the join, so its number cannot be given to something else while the thread still
        // uses it.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }
    void PauseAfterEachByte(int milliseconds) { m_pause = milliseconds; }
    std::vector<std::string> GetPaths()
    {
        const std::lock_guard lock(m_lock);
        return m_paths;
    }

    static std::string Page(const std::string& body, const std::string& type = "text/html; charset=gbk")
    {
        return "200 OK\r\nContent-Type: " + type + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n"
            + body;
    }

private:
    // A browser opens links before it has a use for them, so a silent one must not keep the others waiting.
    void Run()
    {
        std::map<int, std::string> requests; // by link, as far as they have come
        for (bool isOpen = true; isOpen;) {
            // Built anew each round: the listening socket is at 0, the links follow from 1.
            std::vector<pollfd> sockets { { m_socket, POLLIN, 0 } };
            for (const auto& [link, request] : requests)
                sockets.push_back({ link, POLLIN, 0 });
            poll(sockets.data(), sockets.size(), -1);
            for (size_t i = 1; i < sockets.size(); ++i) {
                // Any event counts, a hang-up too: recv then reports the end and the link is
                // dropped. Finished links are erased before accept below, which may hand out the
                // same number again.
                if (const int link = sockets[i].fd; sockets[i].revents && Serve(link, requests[link]))
                    close(link), requests.erase(link);
            }
            if (sockets[0].revents) {
                const int link = accept(m_socket, nullptr, nullptr);
                isOpen = link >= 0;
                if (isOpen)
                    requests[link];
            }
        }
        for (const auto& [link, request] : requests)
            close(link);
    }
    bool Serve(int link, std::string& request) // true: nothing more to do
    {
        char bytes[1024];
        // Read once per round. poll has promised data for one call, and a second could block the
        // other links.
        const ssize_t count = recv(link, bytes, sizeof bytes, 0);
        if (count <= 0)
            return true;
        request.append(bytes, static_cast<size_t>(count));
        if (request.find("\r\n\r\n") == std::string::npos)
            return false;
        // In "GET /a HTTP/1.1" the path starts at 4 and the next space is at 6, which gives "/a".
        const size_t from = request.find(' ') + 1;
        const std::string path = request.substr(from, request.find(' ', from) - from);
        {
            // Noted before the answer goes out, so a client that has its answer finds the path in
            // GetPaths(). The lock ends before m_answer runs, which may therefore call GetPaths()
            // itself.
            const std::lock_guard lock(m_lock);
            m_paths.push_back(path);
        }
        const std::string answer = m_answer(path);
        if (!answer.empty())
            Send(link, "HTTP/1.1 " + answer);
        return true;
    }
    void Send(int link, const std::string& text) const
    {
        for (size_t sent = 0; sent < text.size();) {
            // With a pause, one byte goes out at a time, and other links wait meanwhile.
            // MSG_NOSIGNAL turns a client that has gone into an error here; otherwise SIGPIPE
            // would end the test program.
            const ssize_t count = send(link, text.data() + sent, m_pause ? 1 : text.size() - sent, MSG_NOSIGNAL);
            if (count <= 0)
                return;
            sent += static_cast<size_t>(count);
            std::this_thread::sleep_for(std::chrono::milliseconds(m_pause));
        }
    }

    Answer m_answer;
    std::atomic<int> m_pause = 0;
    int m_socket;
    int m_port = 0;
    std::mutex m_lock;
    std::vector<std::string> m_paths;
    std::thread m_thread;
};
