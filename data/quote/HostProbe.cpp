#include "data/quote/HostProbe.h"

#include "data/quote/QuoteConnection.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"

#include <sys/socket.h>
#include <unistd.h>

namespace
{

constexpr int EnoughAnswers = 5;

struct ProbeKind
{
    wire::LinkKind link;
    std::uint16_t type;
    size_t extraBytes; // sent, but not announced
    size_t replyLength;
};

constexpr ProbeKind KindOf(HostProbe probe)
{
    switch (probe) {
    case HostProbe::MainHost: return { wire::MainHostLink, wire::TypeProbe, 0, wire::MainProbeReply };
    case HostProbe::SecondHost: return { wire::SecondHostLink, wire::ExtProbe, 0, wire::SecondProbeReply };
    default: return { wire::ExtendedProbeLink, wire::TypeExtendedProbe, 2, wire::ExtendedProbeReply };
    }
}

// The login searches before there is a main frame.
bool PumpMessagesOfSearch() { return g_hMainWnd ? PumpWaitingMessages() : !g_shell.pumpMessages || g_shell.pumpMessages(); }

// Probes that run side by side. Each thread has a place of its own; the search waits for news under the lock.
struct Search
{
    explicit Search(int count) : results(static_cast<size_t>(count)) {}

    const ProxySettings settings = GetRouteSettings();
    std::vector<HostProbeResult> results;
    std::vector<std::thread> threads;
    network::CStopSignal stop;
    std::mutex lock;
    std::condition_variable changed;
    int ended = 0;
    int answered = 0;

    void Start(int index, HostProbe probe, std::string address, int port)
    {
        threads.emplace_back([this, index, probe, address = std::move(address), port] {
            auto result = ProbeHost(probe, address, port, settings, &stop);
            std::lock_guard guard(lock);
            answered += result.load >= 0;
            ++ended;
            results[static_cast<size_t>(index)] = std::move(result);
            changed.notify_one();
        });
    }

    // Until so many have answered, all have ended, or nothing happened for a while.
    void Wait(int wanted, int patience)
    {
        constexpr auto Step = std::chrono::milliseconds(50);
        auto deadline = network::In(patience);
        int known = 0;
        std::unique_lock guard(lock);
        while (answered < wanted && ended < static_cast<int>(threads.size()) && network::Clock::now() < deadline) {
            changed.wait_for(guard, Step);
            if (ended != known)
                deadline = network::In(patience);
            known = ended;
            guard.unlock();
            const bool goOn = PumpMessagesOfSearch();
            guard.lock();
            if (!goOn)
                break;
        }
    }

    void End()
    {
        stop.Set();
        for (auto& thread : threads)
            thread.join();
    }
};

} // namespace

bool ReceiveOneReply(int socket, ChannelReply& reply, int waitMilliseconds, int totalMilliseconds, const network::CStopSignal* stop)
{
    CReplyReader reader;
    const auto end = network::In(totalMilliseconds);
    for (;;) {
        if (network::WaitReadable(socket, std::min(end, network::In(waitMilliseconds)), stop) != network::Wait::Ready)
            return false;
        const auto room = reader.Room();
        const auto got = recv(socket, room.data(), room.size(), 0);
        if (got <= 0)
            return false;
        reader.Received(static_cast<size_t>(got));
        const auto next = reader.Take(reply);
        if (next != CReplyReader::Next::NeedMore)
            return next == CReplyReader::Next::Reply;
    }
}

HostProbeResult ProbeHost(
    HostProbe probe, std::string_view address, int port, const ProxySettings& settings, const network::CStopSignal* stop)
{
    HostProbeResult result;
    char status[256] = {};
    int socket = -1;
    if (!DirectConnect(&socket, settings, std::string(address).c_str(), port, GetTickCount(), status, stop)) {
        result.status = status;
        return result;
    }

    const auto kind = KindOf(probe);
    struct [[gnu::packed]]
    {
        RequestHeader header;
        std::uint16_t type;
        std::uint16_t zero;
    } request { { kind.link, 0, 0, 0, sizeof request.type, sizeof request.type }, kind.type, 0 };
    const auto start = GetTickCount();
    const auto reply = std::make_unique<ChannelReply>();
    if (SendToSocket(socket, &request, static_cast<int>(sizeof request - sizeof request.zero + kind.extraBytes)) == -1)
        result.status = "发送数据失败!";
    else if (!ReceiveOneReply(socket, *reply, g_hostPatience.reply, g_hostPatience.wholeReply, stop) || reply->Length() != kind.replyLength)
        result.status = "接收数据失败!";
    else {
        auto body = reply->Reader();
        result.load = body.Read<std::int32_t>();
        result.capacity = body.Read<std::int32_t>();
        result.milliseconds = static_cast<int>(GetTickCount() - start);
        result.status = "处理成功!";
    }
    close(socket);
    return result;
}

int ScoreHost(const HostProbeResult& result, int weight)
{
    if (result.load < 0 || result.capacity <= 0)
        return -1;
    const double load = static_cast<double>(static_cast<std::int64_t>(result.load) * 100 / result.capacity);
    const double factor = load > 90 ? 3 : load > 80 ? 2 : 1;
    const double timeShare = load > 90 ? 0.7 : load > 80 ? 0.8 : 0.9;
    const double busy = std::trunc(timeShare * result.milliseconds + factor * load);
    return static_cast<int>(std::clamp((100 - weight) * busy * 0.01, 0.0, 99999998.0));
}

int FindFastestHost(const HostTable& hosts, HostProbe probe)
{
    static bool isSearching = false; // windows live on during a search, so that somebody may ask for another
    const int count = std::clamp<int>(hosts.count, 0, HostTable::Room);
    if (isSearching)
        return -1;
    isSearching = true;
    Search search(count);
    for (int i = 0; i < count; ++i)
        if (!g_isHostInArea || g_isHostInArea(text::Field(hosts.areas[i], sizeof hosts.areas[i])))
            search.Start(i, probe, std::string(text::Field(hosts.address[i], sizeof hosts.address[i])), hosts.port[i]);

    search.Wait(std::min(EnoughAnswers, (count + 1) / 2), g_hostPatience.anyNews);
    search.Wait(count, g_hostPatience.lastAnswers);
    search.End();
    isSearching = false;

    int best = -1;
    int bestScore = 99999999;
    for (int i = 0; i < count; ++i) {
        const int score = ScoreHost(search.results[static_cast<size_t>(i)], hosts.weight[i]);
        if (score >= 0 && score < bestScore) {
            best = i;
            bestScore = score;
        }
    }
    return best;
}

int TestHostsInParallel(int kind)
{
    switch (kind) {
    case 0: return FindFastestHost(HqHosts, HostProbe::MainHost);
    case 1: return FindFastestHost(L2Hosts, HostProbe::MainHost);
    case 2: return FindFastestHost(DsHosts, HostProbe::SecondHost);
    case 3: return FindFastestHost(VipHosts[0], HostProbe::MainHost);
    case 4: return FindFastestHost(VipHosts[1], HostProbe::MainHost);
    case 5: return FindFastestHost(SsDsHosts, HostProbe::SecondHost);
    default: return -1;
    }
}
