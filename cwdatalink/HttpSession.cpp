#include "cwdatalink/HttpSession.h"

#include <boost/asio/read_until.hpp>

#include <istream>

namespace
{

constexpr size_t LongestHeaders = 64 * 1024;
constexpr unsigned StatusOk = 200;

void TraceMessage(const ErrorCode& error) { Trace("Error: " + error.message()); }
void TraceNumber(const ErrorCode& error) { Trace(std::string("Error: ") + error.category().name() + ":" + std::to_string(error.value())); }

} // namespace

HttpSession::HttpSession(EventLoop& loop) : m_resolver(loop), m_socket(loop), m_strand(loop.get_executor()), m_response(LongestHeaders) {}

auto HttpSession::Then(void (HttpSession::*step)(const ErrorCode&))
{
    return asio::bind_executor(m_strand, [self = shared_from_this(), step](const ErrorCode& error, auto&&) { (*self.*step)(error); });
}

void HttpSession::Get(const std::string& host, const std::string& port, std::string request)
{
    m_request = std::move(request);
    m_resolver.async_resolve(
        host, port, Resolver::flags(), asio::bind_executor(m_strand, std::bind_front(&HttpSession::handle_resolve, shared_from_this())));
}

void HttpSession::handle_resolve(const ErrorCode& error, const Endpoints& endpoints)
{
    if (error)
        return TraceMessage(error);
    asio::async_connect(m_socket, endpoints, Then(&HttpSession::handle_connect));
}

void HttpSession::handle_connect(const ErrorCode& error)
{
    if (error)
        return TraceMessage(error);
    asio::async_write(m_socket, asio::buffer(m_request), Then(&HttpSession::handle_write_request));
}

void HttpSession::handle_write_request(const ErrorCode& error)
{
    if (error)
        return TraceMessage(error);
    asio::async_read_until(m_socket, m_response, "\r\n", Then(&HttpSession::handle_read_status_line));
}

void HttpSession::handle_read_status_line(const ErrorCode& error)
{
    if (error)
        return TraceNumber(error);
    std::istream stream(&m_response);
    std::string version, reason;
    unsigned status = 0;
    stream >> version >> status;
    if (!std::getline(stream, reason) || !version.starts_with("HTTP/"))
        return Trace("Invalid response");
    if (status != StatusOk)
        return Trace("Response returned with status code " + std::to_string(status));
    asio::async_read_until(m_socket, m_response, "\r\n\r\n", Then(&HttpSession::handle_read_headers));
}

void HttpSession::handle_read_headers(const ErrorCode& error)
{
    if (error)
        return TraceNumber(error);
    std::istream stream(&m_response);
    for (std::string line; std::getline(stream, line) && line != "\r";)
        Trace(line);
    Trace("");
    handle_read_content({});
}

void HttpSession::handle_read_content(const ErrorCode& error)
{
    if (error == asio::error::eof)
        return;
    if (error)
        return TraceNumber(error);
    Trace({ static_cast<const char*>(m_response.data().data()), m_response.size() }, "");
    m_response.consume(m_response.size());
    asio::async_read(m_socket, m_response, asio::transfer_at_least(1), Then(&HttpSession::handle_read_content));
}
