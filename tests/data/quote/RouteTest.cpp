// Every way to a host: proxies, relays, both. And the search for the best of several hosts.

#include "data/ids/Messages.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/LinkState.h"
#include "services/ProxyHost.h"
#include "tests/data/quote/TestPeers.h"
#include "tests/data/quote/TestWindows.h"

#include <netinet/in.h>
#include <unistd.h>

namespace
{

// The numbers of the first three go into the proxy settings as they stand, so their order matters.
// NoProxy is never stored there; it makes the test skip UseProxy.
enum ProxyKind { Socks4, Socks5, Http, NoProxy };

// The cases fill these fields by position, and the defaults describe a direct link that succeeds.
// A failure that is not null means that the link must not come about and gives the status text
// expected then.
struct RouteCase
{
    const char* name;
    ProxyKind proxy = NoProxy;
    bool trickles = false;          // its answers come byte by byte
    const char* password = nullptr; // given to a proxy that asks for "secret"
    bool throughRelay = false;
    const char* failure = nullptr;
    bool isHostThere = true;
};

void UseProxy(const RouteCase& route, int port)
{
    g_ProxySettings.hasProxy = 1;
    g_ProxySettings.sockType = static_cast<std::uint8_t>(route.proxy);
    g_ProxySettings.proxyPort = port;
    text::SetField(g_ProxySettings.proxyAddress, "127.0.0.1");
    // Without a password the name is cleared too, so the proxy is approached as one that asks for
    // none.
    text::SetField(g_ProxySettings.proxyUser, route.password ? "ann" : "");
    text::SetField(g_ProxySettings.proxyPassword, route.password ? route.password : "");
}

void UseRelay(int port)
{
    // A relay is independent of the proxy settings, so both helpers can be applied to one route.
    g_ProxySettings.useRelay = 1;
    g_ProxySettings.relayCount = 1;
    g_ProxySettings.relayPort[0] = port;
    text::SetField(g_ProxySettings.relayAddress[0], "127.0.0.1");
}

} // namespace

TEST(Routes, LeadToTheHostThroughWhateverLiesBetween)
{
    constexpr char Refused[] = "通过代理连接行情主站不成功!";
    // The refusing cases are sent to this port, where no host is expected, so the proxy itself
    // works and the way behind it fails.
    constexpr int NobodysPort = 1;
    const RouteCase cases[] = {
        { "direct" },
        { "SOCKS4", Socks4 },
        { "SOCKS4 in pieces", Socks4, true },
        { "SOCKS5", Socks5 },
        { "SOCKS5 in pieces", Socks5, true },
        { "SOCKS5 with a password", Socks5, false, "secret" },
        { "HTTP", Http },
        { "HTTP in pieces", Http, true },
        { "HTTP with a password", Http, false, "secret" },
        { "relay", NoProxy, false, nullptr, true },
        { "HTTP and relay", Http, false, nullptr, true },
        { "SOCKS5 and relay", Socks5, true, nullptr, true },
        { "SOCKS4 refuses", Socks4, false, nullptr, false, Refused, false },
        { "SOCKS5 refuses", Socks5, false, nullptr, false, Refused, false },
        { "HTTP refuses", Http, false, nullptr, false, Refused, false },
        { "SOCKS5 with a wrong password", Socks5, false, "guess", false, "代理服务器用户验证不成功!" },
        { "HTTP with a wrong password", Http, false, "guess", false, Refused },
    };
    for (const auto& route : cases) {
        SCOPED_TRACE(text::ToUtf8(route.name));
        CTestWindows windows;
        CTestHost host;
        // The relay is the same kind of server as the proxy but without a password. Both are
        // started for each case, and only the settings below decide whether the link goes through
        // them.
        CProxyHost proxy(route.password ? "ann:secret" : "", route.trickles), relay({}, route.trickles);
        ASSERT_TRUE(proxy.Start() && relay.Start());
        g_ProxySettings = {};
        if (route.proxy != NoProxy)
            UseProxy(route, proxy.GetPort());
        if (route.throughRelay)
            UseRelay(relay.GetPort());

        CQuoteConnection link(0);
        // CompleteQuoteConnect is given only an index, so the link has to be in the table before
        // its end can be reported.
        g_quoteConnections[0] = &link;
        int ended = 0, replies = 0;
        bool connected = false;
        // The workers start only after the connection has been completed. The count of ended
        // attempts rises on failure too, so the wait below ends either way.
        g_hCommWnd = g_hConnectDlg = windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM) {
            if (message == WM_QUOTE_CONNECT_DONE)
                connected = CompleteQuoteConnect(0, static_cast<int>(wParam)) && link.StartWorkers(), ++ended;
            replies += message == WM_QUOTE_REPLY;
            return LRESULT(0);
        });
        link.SetHost("127.0.0.1", route.isHostThere ? host.Port() : NobodysPort);
        link.Connect();
        EXPECT_TRUE(windows.RunUntil([&] { return ended == 1; }));
        EXPECT_EQ(connected, !route.failure);
        if (route.failure)
            EXPECT_EQ(text::ToUtf8(link.GetStatusText()), text::ToUtf8(route.failure));
        else {
            // Nothing of a talkative proxy's answer is taken for a reply.
            const std::uint16_t type = wire::TypeSerials;
            // SendRequest returns 0 when the request was accepted. Bytes of the proxy's answer
            // left in the stream would shift the four that are expected from the host.
            EXPECT_EQ(link.SendRequest({ .tag = 40 }, &type, sizeof type), 0);
            EXPECT_TRUE(host.WaitFor(1));
            EXPECT_EQ(host.Get(0).Type(), wire::TypeSerials);
            host.Answer(0, "1234");
            EXPECT_TRUE(windows.RunUntil([&] { return replies == 1; }));
            EXPECT_EQ(std::string_view(g_replies[0].body, 4), "1234");
        }
        // The link is closed while its window and its place in the table still exist, and only
        // then are the globals cleared for the next case.
        link.Close();
        g_quoteConnections[0] = nullptr;
        g_hCommWnd = g_hConnectDlg = 0;
    }
    g_ProxySettings = {};
}

TEST(Routes, AProxyThatTakesNoConnectIsGivenUpAsSoonAsAHost)
{
    // Where nobody accepts links, one waits and all others get no answer.
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // No address was bound, so the system picks a free port here, which getsockname then tells.
    listen(listener, 0);
    sockaddr_in address {};
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    // This first link takes the only place in the queue and is held until the end. The link under
    // test then gets neither an acceptance nor a refusal.
    const int port = ntohs(address.sin_port), first = network::ConnectTo("127.0.0.1", port, network::In(10000), nullptr);
    ASSERT_GE(first, 0);

    CTestWindows windows;
    CQuoteConnection link(0);
    g_quoteConnections[0] = &link;
    // One second is allowed for connecting. The wait below is longer, so what ends the attempt is
    // this limit and not the test's own.
    g_mainConfig.timeOutSeconds = 1;
    UseProxy({ "SOCKS5", Socks5 }, port);
    bool hasEnded = false;
    g_hConnectDlg = windows.Add([&](std::uint32_t message, WPARAM result, LPARAM) {
        // Only a failed completion counts as the end here; a link that came about would leave this
        // false and let the wait run out.
        hasEnded = message == WM_QUOTE_CONNECT_DONE && !CompleteQuoteConnect(0, static_cast<int>(result));
        return LRESULT(0);
    });
    link.SetHost("127.0.0.1", 1);
    link.Connect();
    EXPECT_TRUE(windows.RunUntil([&] { return hasEnded; }, 15000));
    EXPECT_EQ(link.GetStatusText(), "不能连接到主站!");
    g_quoteConnections[0] = nullptr;
    g_hConnectDlg = 0;
    g_mainConfig = {};
    g_ProxySettings = {};
    close(first);
    close(listener);
}

TEST(HostSearch, CountsAnswersAloneAndPassesOverBrokenHosts)
{
    // Four hosts: two that refuse at once, one without capacity, and a slow good one.
    const auto probed = [](int load, int capacity, int delay) {
        // The handler reads the whole twelve-byte request before it answers, then waits for the
        // given delay. Load and capacity go into the first eight bytes of the body, four each.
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
        // A listener that is destroyed at once leaves a port number on which links are refused.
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
    // The result is an index into the table. Hosts 0 and 1 refuse, host 2 answers first but has
    // capacity 0, so the search has to wait about 300 milliseconds for host 3.
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), 3);
    // With the good host outside the count nothing usable is left, and the result is -1.
    hosts->count = 3;
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), -1);

    // Those of advanced quotes are not behind the relay.
    hosts->count = 4;
    UseRelay(closedPort);
    // The relay leads to a closed port, so even the good host can't be reached through it. With
    // the advanced login the same table gives 3, as the relay is then left out.
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), -1);
    g_bLevel2Login = 1;
    EXPECT_EQ(FindFastestHost(*hosts, HostProbe::MainHost), 3);
    g_bLevel2Login = 0;
    g_ProxySettings = {};
}

TEST(HostSearch, ScoresLoadTimeAndWeight)
{
    // The load counts once at 40, twice at 85 and three times at 95, while the share of the time
    // falls from 0.9 to 0.8 and 0.7. The weight takes off its percentage: 130 becomes 65 at 50 and
    // 0 at 100. A negative load or no capacity gives -1, which is no score.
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
