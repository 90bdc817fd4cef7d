// The engine: the event loop with its threads, the list of hosts, and all sessions.

#include "cwdatalink/CwRequestSession.h"
#include "cwdatalink/CwShortSession.h"
#include "cwdatalink/HttpSession.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <thread>

namespace
{

constexpr char Section[] = "CWSYS";
constexpr char PrimaryKey[] = "PrimaryCWHost";
constexpr char DefaultAddress[] = "192.168.0.10";
constexpr size_t LongestIniPath = 259;
constexpr unsigned LongestTimeOut = 60;
constexpr int MostHosts = 999;

CwSysConfig g_config; // outlives an engine

template <size_t Size>
void ReadKey(char (&field)[Size], const char* key, int number, const char* missing)
{
    GetPrivateProfileString(Section, text::Format("%s%02d", key, number).c_str(), missing, field, Size - 1, g_config.iniPath.c_str());
}

CwHostRecord ReadHost(int number)
{
    CwHostRecord host {};
    ReadKey(host.host, "CWHost", number, DefaultAddress);
    ReadKey(host.port, "CWPort", number, "7722");
    char firstDigit[3] = {};
    ReadKey(firstDigit, "ProxyType", number, "0");
    host.proxyType = static_cast<std::uint8_t>(text::ToInt(firstDigit));
    if (host.proxyType == CwNoProxy)
        return host;
    ReadKey(host.proxyHost, "ProxyIP", number, DefaultAddress);
    ReadKey(host.proxyPort, "ProxyPort", number, "8080");
    ReadKey(host.proxyUser, "ProxyUser", number, "");
    ReadKey(host.proxyPassword, "ProxyPass", number, "");
    return host;
}

class CCwDataEngin final : public ICwDataEngin
{
public:
    ~CCwDataEngin() override { Stop(); }

    void Init(const char* iniPath) override { LoadConfig(iniPath); }
    void SetTimeOut(unsigned seconds) override;
    void Start(int threads) override;
    void Stop() override;
    void Run(int threads) override;
    void Interrupt() override;
    ICwRequestSession* CreateRequestSessionTo(const CwHostRecord* host, ICwSessionSink* sink) override;
    ICwRequestSession* CreateRequestSession(ICwSessionSink* sink) override { return Add<CwRequestSession>(g_config, sink); }
    ICwRequestSession* CreateShortSessionTo(const CwHostRecord* host, ICwSessionSink* sink) override;
    ICwRequestSession* CreateShortSession(ICwSessionSink* sink) override { return Add<CwShortSession>(g_config, sink); }
    IRequest* CreateRequest() override { return new (std::nothrow) Request; }
    void DeleteRequest(IRequest* request) override { delete request; }
    void HttpGet(const char* host, int port, const char* request) override;
    virtual void LoadConfig(const char* iniPath);

private:
    template <typename Session>
    ICwRequestSession* Add(const CwSysConfig& config, ICwSessionSink* sink);
    void WaitForTheEnd();

    EventLoop m_loop;
    std::vector<std::thread> m_threads;
    std::mutex m_lock; // Interrupt walks the sessions while Run may be ending
    std::vector<std::unique_ptr<ICwRequestSession>> m_sessions;
};

std::unique_ptr<CCwDataEngin> g_engine;

void CCwDataEngin::LoadConfig(const char* iniPath)
{
    g_config = {};
    if (!iniPath || std::string_view(iniPath).size() > LongestIniPath)
        return;
    g_config.iniPath = iniPath;
    g_config.timeOut = GetPrivateProfileInt(Section, "TimeOut", CwSysConfig::UsualTimeOut, iniPath);
    g_config.primaryHost = GetPrivateProfileInt(Section, PrimaryKey, 0, iniPath);
    const int count = std::min(GetPrivateProfileInt(Section, "CWHostNum", 1, iniPath), MostHosts);
    for (int number = 1; number <= count; ++number)
        g_config.hosts.push_back(ReadHost(number));
    if (g_config.primaryHost >= 0 && g_config.primaryHost < count)
        return;
    g_config.primaryHost = 0;
    WritePrivateProfileString(Section, PrimaryKey, "0", iniPath);
}

void CCwDataEngin::SetTimeOut(unsigned seconds)
{
    g_config.timeOut = seconds >= 1 && seconds <= LongestTimeOut ? static_cast<int>(seconds) : CwSysConfig::UsualTimeOut;
}

void CCwDataEngin::Start(int threads)
{
    for (int started = 0; started < threads; ++started)
        m_threads.emplace_back([this] { m_loop.run(); });
}

void CCwDataEngin::Stop()
{
    Interrupt();
    WaitForTheEnd();
}

void CCwDataEngin::Run(int threads)
{
    Start(threads);
    WaitForTheEnd();
}

void CCwDataEngin::Interrupt()
{
    const std::lock_guard hold(m_lock);
    m_loop.stop();
    for (const auto& session : m_sessions)
        session->Close();
}

void CCwDataEngin::WaitForTheEnd()
{
    for (std::thread& thread : m_threads)
        thread.join();
    m_threads.clear();

    std::unique_lock hold(m_lock);
    m_loop.stop(); // steps of these sessions must never run, also where no thread has run yet
    auto ended = std::exchange(m_sessions, {});
    hold.unlock();
    for (auto& session : ended)
        session.reset();
}

template <typename Session>
ICwRequestSession* CCwDataEngin::Add(const CwSysConfig& config, ICwSessionSink* sink)
{
    std::unique_ptr<ICwRequestSession> session(new (std::nothrow) Session(m_loop, config, sink));
    const std::lock_guard hold(m_lock);
    return session ? m_sessions.emplace_back(std::move(session)).get() : nullptr;
}

ICwRequestSession* CCwDataEngin::CreateRequestSessionTo(const CwHostRecord* host, ICwSessionSink* sink)
{
    return host ? Add<CwRequestSession>({ .hosts = { *host }, .timeOut = g_config.timeOut }, sink) : nullptr;
}

ICwRequestSession* CCwDataEngin::CreateShortSessionTo(const CwHostRecord* host, ICwSessionSink* sink)
{
    return host ? Add<CwShortSession>({ .hosts = { *host }, .timeOut = g_config.timeOut }, sink) : nullptr;
}

void CCwDataEngin::HttpGet(const char* host, int port, const char* request)
{
    if (host && request)
        std::make_shared<HttpSession>(m_loop)->Get(host, std::to_string(port), request);
}

} // namespace

extern "C" ICwDataEngin* GetCwDataEnginInstance()
{
    if (!g_engine)
        g_engine.reset(new (std::nothrow) CCwDataEngin);
    return g_engine.get();
}

extern "C" void DelCwDataEnginInstance() { g_engine.reset(); }
