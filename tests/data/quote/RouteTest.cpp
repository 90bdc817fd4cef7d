// Every way to a host: proxies, relays, both. And the search for the best of several hosts.

#include "data/ids/Messages.h"
#include "data/quote/HostProbe.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/LinkState.h"
#include "tests/data/quote/TestPeers.h"
#include "tests/data/quote/TestWindows.h"

namespace
{

struct RouteCase
{
    const char* name;
    std::optional<TestProxyOptions> proxy;
    bool throughRelay = false;
    const char* failure = nullptr;
    const char* user = "";
    const char* password = "";
};

void UseProxy(const TestProxyOptions& options, int port, const RouteCase& route)
{
    g_ProxySettings.hasProxy = 1;
    g_ProxySettings.sockType = static_cast<std::uint8_t>(options.kind);
    g_ProxySettings.proxyPort = port;
    text::SetField(g_ProxySettings.proxyAddress, "127.0.0.1");
    text::SetField(g_ProxySettings.proxyUser, route.user);
    text::SetField(g_ProxySettings.proxyPassword, route.password);
}

void UseRelay(int port)
{
    g_ProxySettings.useRelay = 1;
    g_ProxySettings.relayCount = 1;
    g_ProxySettings.relayPort[0] = port;
    text::SetField(g_ProxySettings.relayAddress[0], "127.0.0.1");
}

} // namespace

TEST(Routes, LeadToTheHostThroughWhateverLiesBetween)
{
    constexpr char Refused[] = "通过代理连接行情主站不成功!";
    using enum TestProxy;
    const RouteCase cases[] = {
        { "direct", {} },
        { "SOCKS4", TestProxyOptions { Socks4 } },
        { "SOCKS4 in halves", TestProxyOptions { Socks4, "", "", false, true } },
        { "SOCKS5", TestProxyOptions { Socks5 } },
        { "SOCKS5 in halves", TestProxyOptions { Socks5, "", "", false, true } },
        { "SOCKS5 with a password", TestProxyOptions { Socks5, "ann", "secret" }, false, nullptr, "ann", "secret" },
        { "HTTP", TestProxyOptions { Http } },
        { "HTTP in halves", TestProxyOptions { Http, "", "", false, true } },
        { "HTTP with a password", TestProxyOptions { Http, "ann", "secret" }, false, nullptr, "ann", "secret" },
        { "relay", {}, true },
        { "HTTP and relay", TestProxyOptions { Http }, true },
        { "SOCKS5 and relay", TestProxyOptions { Socks5, "", "", false, true }, true },
        { "SOCKS4 refuses", TestProxyOptions { Socks4, "", "", true }, false, Refused },
        { "SOCKS5 refuses", TestProxyOptions { Socks5, "", "", true }, false, Refused },
        { "HTTP refuses", TestProxyOptions { Http, "", "", true }, false, Refused },
        { "SOCKS5 with a wrong password", TestProxyOptions { Socks5, "ann", "secret" }, false, "代理服务器用户验证不成功!", "ann", "guess" },
    };
    for (const auto& route : cases) {
        SCOPED_TRACE(text::ToUtf8(route.name));
        CTestWindows windows;
        CTestHost host;
        std::optional<CTestProxy> proxy, relay;
        g_ProxySettings = {};
        if (route.proxy)
            UseProxy(*route.proxy, proxy.emplace(*route.proxy).Port(), route);
        if (route.throughRelay)
            UseRelay(relay.emplace(TestProxyOptions { Relay, "", "", false, route.proxy && route.proxy->inHalves }).Port());

        CQuoteConnection link(0);
        g_quoteConnections[0] = &link;
        int ended = 0, replies = 0;
        bool connected = false;
        g_hCommWnd = g_hConnectDlg = windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM) {
            if (message == WM_QUOTE_CONNECT_DONE)
                connected = CompleteQuoteConnect(0, static_cast<int>(wParam)) && link.StartWorkers(), ++ended;
            replies += message == WM_QUOTE_REPLY;
            return LRESULT(0);
        });
        link.SetHost("127.0.0.1", host.Port());
        link.Connect();
        EXPECT_TRUE(windows.RunUntil([&] { return ended == 1; }));
        EXPECT_EQ(connected, !route.failure);
        if (route.failure)
            EXPECT_EQ(text::ToUtf8(link.GetStatusText()), text::ToUtf8(route.failure));
        else {
            // Nothing of a talkative proxy's answer is taken for a reply.
            const std::uint16_t type = wire::TypeSerials;
            g_nRequestTag = 40;
            EXPECT_EQ(link.SendRequest(&type, sizeof type), 0);
            EXPECT_TRUE(host.WaitFor(1));
            EXPECT_EQ(host.Get(0).Type(), wire::TypeSerials);
            host.Answer(0, "1234");
            EXPECT_TRUE(windows.RunUntil([&] { return replies == 1; }));
            EXPECT_EQ(std::string_view(g_replies[0].body, 4), "1234");
        }
        link.Close();
        g_quoteConnections[0] = nullptr;
        g_hCommWnd = g_hConnectDlg = 0;
    }
    g_ProxySettings = {};
}

TEST(HostSearch, CountsAnswersAloneAndPassesOverBrokenHosts)
{
    // Four hosts: two that refuse at once, one without capacity, and a slow good one.
    const auto probed = [](int load, int capacity, int delay) {
        return [=](int socket, const network::CStopSignal& stop) {
            char request[12];
            if (network::ReceiveExactly(socket, request, sizeof request, network::In(10000), &stop) != network::Received::All)
                return;
            std::this_thread::sleep_for(std::chrono::milliseconds(delay));
            std::string body(wire::MainProbeReply, '\0');
            std::memcpy(body.data(), &load, 4);
            std::memcpy(body.data() + 4, &capacity, 4);
            const auto frame = ReplyFrame({}, body);
            network::SendAll(socket, frame.data(), frame.size(), network::In(10000));
        };
    };
    CTestListener empty(probed(0, 0, 0)), good(probed(10, 100, 300));
    int closedPort = 0;
    {
        CTestListener gone([](int, const network::CStopSignal&) {});
        closedPort = gone.Port();
    }
    g_ProxySettings = {};
    auto hosts = std::make_unique<HostTable>();
    hosts->count = 4;
    const int ports[] = { closedPort, closedPort, empty.Port(), good.Port() };
    for (int i = 0; i < 4; ++i) {
        text::SetField(hosts->address[i], "127.0.0.1");
        hosts->port[i] = static_cast<std::uint16_t>(ports[i]);
    }
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), 3);
    hosts->count = 3;
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), -1);

    // Those of advanced quotes are not behind the relay.
    hosts->count = 4;
    UseRelay(closedPort);
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), -1);
    g_bLevel2Login = 1;
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), 3);
    g_bLevel2Login = 0;
    g_ProxySettings = {};
}

TEST(HostSearch, ScoresLoadTimeAndWeight)
{
    const struct { int load, capacity, milliseconds, weight, score; } cases[] = {
        { 40, 100, 100, 0, 130 },  // 40 + 0.9 x 100
        { 85, 100, 100, 0, 250 },  // 170 + 80
        { 95, 100, 100, 0, 355 },  // 285 + 70
        { 40, 100, 100, 50, 65 },
        { 40, 100, 100, 100, 0 },
        { -1, 100, 100, 0, -1 },
        { 40, 0, 100, 0, -1 },
    };
    for (const auto& [load, capacity, milliseconds, weight, score] : cases)
        EXPECT_EQ(ScoreHost({ load, capacity, milliseconds, "" }, weight), score) << load << " of " << capacity << ", weight " << weight;
}
