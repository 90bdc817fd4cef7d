#pragma once

// What is said to a proxy to get a tunnel to the data host. It touches no socket, so the waiting and the blocking
// sessions share it: send what Step says, read as many bytes as it wants, hand them to Take, until there is an outcome.

#include "modules/api/CwDataLink.h"

#include <string>
#include <string_view>

class CProxyHandshake
{
public:
    enum Outcome {
        GoesOn,
        Connected,
        Refused, // the proxy won't reach this host
        Broken,  // it speaks something else, or doesn't know this user
    };
    struct Exchange
    {
        std::string send;
        size_t wanted = 0;
    };

    explicit CProxyHandshake(const CwHostRecord& host); // SOCKS5 if the record says so, else HTTP

    const Exchange& Step() const { return m_step; }
    Outcome Take(std::string_view answer) { return (this->*m_next)(answer); }

private:
    using Handler = Outcome (CProxyHandshake::*)(std::string_view answer);
    Outcome Ask(std::string send, size_t wanted, Handler next);
    Outcome AskForSocksTunnel();

    Outcome handle_read_socks_method(std::string_view answer);
    Outcome handle_read_socks_auth(std::string_view answer);
    Outcome handle_read_socks_connect(std::string_view answer);
    Outcome handle_read_socks_address(std::string_view) { return Connected; }
    Outcome handle_read_proxy_reply(std::string_view answer);

    CwHostRecord m_host;
    Exchange m_step;
    Handler m_next = nullptr;
    std::string m_headers;
};
