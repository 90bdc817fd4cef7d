#include "services/ServiceHost.h"

#include "platform/base/Base.h"

// As the system's library was built: its classes have other fields without these.
#define CPPHTTPLIB_OPENSSL_SUPPORT
#define CPPHTTPLIB_ZLIB_SUPPORT
#define CPPHTTPLIB_BROTLI_SUPPORT
#include <httplib.h>

#include <future>

namespace
{

constexpr char Loopback[] = "127.0.0.1";
constexpr size_t BlockBytes = 64 * 1024;

std::string QuoteForPattern(std::string_view path)
{
    constexpr std::string_view special = R"(.^$|()[]{}*+?\)";
    std::string pattern;
    for (const char letter : path) {
        if (special.find(letter) != special.npos)
            pattern += '\\';
        pattern += letter;
    }
    return pattern;
}

ServiceReply MakeFaultyReply(const ServiceFaults& faults)
{
    return { .body = "<html><body>Something went wrong.</body></html>",
        .type = "text/html",
        .status = faults.errorStatus ? faults.errorStatus : ServiceReply::Ok };
}

void SendFile(const ServiceReply& reply, bool isCut, httplib::Response& response)
{
    const auto file = std::make_shared<CFile>(reply.file, CFile::modeRead);
    if (!file->IsOpen()) {
        response.status = ServiceReply::NotFound;
        return;
    }
    const auto size = static_cast<size_t>(file->GetLength());
    if (size == 0)
        return response.set_content("", reply.type);
    const size_t end = isCut ? size / 2 : size;
    response.set_content_provider(size, reply.type, [file, end](size_t offset, size_t length, httplib::DataSink& sink) {
        if (offset >= end)
            return false;
        std::string block(std::min({ BlockBytes, length, end - offset }), '\0');
        file->Seek(static_cast<std::int64_t>(offset), CFile::begin);
        return file->Read(block.data(), block.size()) == block.size() && sink.write(block.data(), block.size());
    });
}

} // namespace

struct CServiceHost::Server
{
    httplib::Server http;
    std::future<bool> listening;
};

std::string ServiceRequest::Get(std::string_view key) const
{
    const auto found = query.find(key);
    return found == query.end() ? std::string() : found->second;
}

CServiceHost::CServiceHost() : m_server(std::make_unique<Server>())
{
    m_server->http.set_keep_alive_max_count(1); // an idle link would hold up the stop

    // By itself the library lets a second host share the port, and half of the requests with it.
    m_server->http.set_socket_options([](socket_t socket) {
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    });
}

CServiceHost::~CServiceHost() { Stop(); }

void CServiceHost::Serve(std::string_view path, Handler handler) { ServePattern(QuoteForPattern(path), std::move(handler)); }

void CServiceHost::ServeBelow(std::string_view folder, Handler handler)
{
    ServePattern(QuoteForPattern(folder) + ".*", std::move(handler));
}

void CServiceHost::ServePattern(const std::string& pattern, Handler handler)
{
    m_server->http.Get(pattern, [this, handler = std::move(handler)](const httplib::Request& asked, httplib::Response& response) {
        const ServiceFaults faults = GetFaults();
        std::this_thread::sleep_for(std::chrono::milliseconds(faults.delayMilliseconds));
        const ServiceRequest request { text::FromUtf8(asked.path), { asked.params.begin(), asked.params.end() } };
        const ServiceReply reply = faults.errorStatus || faults.talksNonsense ? MakeFaultyReply(faults) : handler(request);
        response.status = reply.status;
        if (reply.file.empty())
            response.set_content(reply.body, reply.type);
        else
            SendFile(reply, faults.cutsFiles, response);
    });
}

bool CServiceHost::Start(int port)
{
    httplib::Server& http = m_server->http;
    m_port = port == 0 ? http.bind_to_any_port(Loopback) : http.bind_to_port(Loopback, port) ? port : -1;
    if (m_port < 0)
        return false;
    m_server->listening = std::async(std::launch::async, [&http] { return http.listen_after_bind(); });
    while (!http.is_running()) { // a stop before this would be lost
        if (m_server->listening.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready)
            return false;
    }
    return true;
}

void CServiceHost::Stop()
{
    if (!m_server->listening.valid())
        return;
    m_server->http.stop();
    m_server->listening.get();
}

std::string CServiceHost::GetAddress() const { return text::Format("http://%s:%d", Loopback, m_port); }

void CServiceHost::SetFaults(const ServiceFaults& faults)
{
    const std::lock_guard lock(m_faultsGuard);
    m_faults = faults;
}

ServiceFaults CServiceHost::GetFaults()
{
    const std::lock_guard lock(m_faultsGuard);
    return m_faults;
}
