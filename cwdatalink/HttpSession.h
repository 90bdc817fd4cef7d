#pragma once

// One HTTP exchange whose answer goes to the standard output. It lives as long as one of its steps is pending.

#include "cwdatalink/Network.h"

#include <boost/asio/streambuf.hpp>

#include <memory>

class HttpSession : public std::enable_shared_from_this<HttpSession>
{
public:
    explicit HttpSession(EventLoop& loop);
    virtual ~HttpSession() = default;

    void Get(const std::string& host, const std::string& port, std::string request); // the request whole, with its empty line

private:
    auto Then(void (HttpSession::*step)(const ErrorCode&));
    void handle_resolve(const ErrorCode& error, const Endpoints& endpoints);
    void handle_connect(const ErrorCode& error);
    void handle_write_request(const ErrorCode& error);
    void handle_read_status_line(const ErrorCode& error);
    void handle_read_headers(const ErrorCode& error);
    void handle_read_content(const ErrorCode& error);

    Resolver m_resolver;
    Socket m_socket;
    Strand m_strand;
    std::string m_request;
    asio::streambuf m_response;
};
