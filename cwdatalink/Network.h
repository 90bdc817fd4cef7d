#pragma once

// What the sessions take of Asio, and their trace.

#include <utility> // Asio uses it without including it

#include <boost/asio/bind_executor.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/strand.hpp>
#include <boost/asio/write.hpp>

#include <cstdio>
#include <string_view>

namespace asio = boost::asio;
using EventLoop = asio::io_context;
using ErrorCode = boost::system::error_code;
using Strand = asio::strand<EventLoop::executor_type>;
using Socket = asio::basic_stream_socket<asio::ip::tcp, EventLoop::executor_type>;
using Resolver = asio::ip::basic_resolver<asio::ip::tcp, EventLoop::executor_type>;
using Endpoints = Resolver::results_type;

inline void Trace(std::string_view text, std::string_view end = "\n")
{
    flockfile(stdout);
    std::fwrite(text.data(), 1, text.size(), stdout);
    std::fwrite(end.data(), 1, end.size(), stdout);
    std::fflush(stdout);
    funlockfile(stdout);
}
