#pragma once

// A proxy on the loopback address. Each client speaks SOCKS4, SOCKS5 or HTTP to it, as it likes, and web pages are had
// without a tunnel, too. It is also a relay of the green channel: that one asks for no login.

#include "services/finance/Listener.h"

class CProxyHost
{
public:
    explicit CProxyHost(std::string login = {}, bool trickles = false); // "user:password" that it asks for; answers byte by byte

    bool Start(int port = 0) { return m_listener.Start(port); } // 0: any free one
    int GetPort() const { return m_listener.GetPort(); }
    std::function<void(const std::string& host, int port)> onLink; // hears of each host that it leads to; set before the start

private:
    struct Wish
    {
        std::string host;
        int port = 0;
        std::string granted, refused; // what the client then hears
        std::string request;          // what the host hears first
    };
    using Peer = CListener::Peer;

    void Serve(Peer client);
    std::optional<Wish> HearSocks4(Peer client); // nothing for one who is sent away
    std::optional<Wish> HearSocks5(Peer client);
    std::optional<Wish> HearHttp(Peer client, const std::string& first);
    void Say(Peer client, std::string_view answer) const;

    const std::string m_login;
    const bool m_trickles;
    CListener m_listener { [this](Peer client) { Serve(client); } }; // the last to come, the first to go
};
