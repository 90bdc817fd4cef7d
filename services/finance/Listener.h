#pragma once

// Takes connections on the loopback address and serves each on a thread of its own, with blocking calls.

#include <functional>
#include <list>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

class CListener
{
public:
    struct Peer
    {
        std::optional<std::string> Read(size_t count) const; // nothing when the connection ends before
        bool Write(std::string_view bytes) const;
        int socket;
    };
    using Serve = std::function<void(Peer peer)>; // the connection is closed when it returns

    explicit CListener(Serve serve) : m_serve(std::move(serve)) {}
    ~CListener() { Stop(); }

    bool Start(int port = 0); // 0: any that is free
    void Stop();              // ends all connections
    int GetPort() const { return m_port; }

private:
    struct Visit
    {
        int socket; // -1 when it is over
        std::jthread thread;
    };
    void Accept();

    Serve m_serve;
    int m_socket = -1;
    int m_port = 0;
    std::thread m_acceptor;
    std::mutex m_lock;
    std::list<Visit> m_visits;
};
