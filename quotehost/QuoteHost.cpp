/*
 * Answers binary requests over TCP from one simulated market, through two listening ports. Each
 * listener has a thread that accepts clients, and each client gets a thread that reads a request,
 * finds the answer for its type, frames the body and sends it before reading the next. One lock
 * guards the links, the request counts and the behaviour, while a stop signal wakes the threads
 * from their waits. The clock has to be set before the market is made from it, and the accepting
 * threads have to end before the links are collected for joining.
 */
#include "quotehost/QuoteHost.h"

#include "platform/base/Text.h"
#include "quotehost/HostRequest.h"

#include <arpa/inet.h>
#include <cerrno>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

namespace
{

constexpr int SendPatience = 10000; // milliseconds that a client may take nothing
constexpr int IdlePatience = 10 * 60 * 1000;
constexpr size_t MostLinks = 1000;
constexpr int Morning = SecondOf(10, 0);
constexpr int ShortestStart = 30; // minutes: with fewer left in the session, the market would soon stand still

const Answer* FindAnswer(std::uint16_t type)
{
    // Built once, on the first call, even if several links ask at the same time. The map keeps
    // addresses, so the groups must refer to answers that outlive the call. If a type occurs
    // twice, the first group listed wins.
    static const auto all = [] {
        std::map<std::uint16_t, const Answer*> found;
        for (auto group : { LoginAnswers(), QuoteAnswers(), BarAnswers(), IntradayAnswers(), TickAnswers(), FlowAnswers(), FileAnswers(),
                 EventAnswers(), SecondHostAnswers(), SecondHostDayAnswers() })
            for (const auto& answer : group)
                found.emplace(answer.type, &answer);
        return found;
    }();
    const auto found = all.find(type);
    return found == all.end() ? nullptr : found->second;
}

HostTime StartOf(const HostSettings& settings)
{
    const CTradingCalendar calendar;
    SYSTEMTIME now;
    GetLocalTime(&now);
    const int today = clocks::Today();
    const int date = settings.date ? settings.date : calendar.DateOf(calendar.DayOf(today));
    if (settings.second >= 0)
        return { date, settings.second, 0 };
    const int minute = now.wHour * 60 + now.wMinute;
    // For a session closing at minute 690, a start at minute 660 still counts as trading, but at
    // 661 only 29 minutes are left and the clock starts at 10:00 instead. A date other than today
    // gets the morning too.
    const bool trades = date == today && std::ranges::any_of(StockHours.sessions, [minute](auto session) {
        return session.open <= minute && minute + ShortestStart <= session.close;
    });
    return { date, trades ? minute * 60 + now.wSecond : Morning, 0 };
}

std::string Pack(std::string_view body)
{
    // compressBound gives the worst case, so the output can't run out of room. The size goes in as
    // capacity and comes back as the length used.
    std::string packed(compressBound(body.size()), '\0');
    auto size = static_cast<uLongf>(packed.size());
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(body.data()), body.size(), Z_BEST_SPEED);
    packed.resize(size);
    return packed;
}

// Spoils a body without changing its length.
void Damage(std::string& body, std::uint64_t seed)
{
    CChance chance(seed);
    // One write for every 12 bytes and at least one: 240 bytes get 20, 5 bytes get one. Places may
    // repeat, and an empty body is left alone.
    for (size_t i = 0; i < std::max<size_t>(body.size() / 12, 1) && !body.empty(); ++i)
        body[static_cast<size_t>(chance.Below(static_cast<int>(body.size())))] = static_cast<char>(chance.Next());
}

// Hands the clock back so that the constructor can set it within its initializer list, before the
// market reads it. This relies on m_clock being declared ahead of m_market.
CHostClock& StartClock(CHostClock& clock, const HostSettings& settings)
{
    const auto start = StartOf(settings);
    clock.Set(start.date, start.second, settings.speed);
    return clock;
}

} // namespace

std::string MakeFrame(const RequestHeader& request, std::uint16_t type, std::string body, Packing packing)
{
    ReplyHeader header {};
    header.requestId = request.requestId;
    header.routingTag = request.routingTag;
    header.priority = request.priority;
    header.typeCode = type;
    // Taken before packing, and only 16 bits wide, so a body must stay below 65536 bytes.
    header.unpackedLength = static_cast<std::uint16_t>(body.size());
    // Scrambling comes before packing, so a client has to unpack first and unscramble after.
    wire::Scramble(body.data(), body.size(), wire::ScrambleOf(type));
    if (packing != Packing::Never) {
        auto packed = Pack(body);
        // If 100 bytes pack to 108, Always sends the 108 with the flag set, while the mode that
        // packs where it helps sends the plain 100. A packed body above the limit is dropped in
        // either mode.
        if (packed.size() <= wire::MaxReplyBody && (packing == Packing::Always || packed.size() < body.size())) {
            header.flags = wire::CompressedFlag;
            body = std::move(packed);
        }
    }
    header.wireLength = static_cast<std::uint16_t>(body.size());
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + body;
}

CQuoteHost::CQuoteHost(const HostSettings& settings)
    : m_settings(settings), m_market(settings.seed, settings.isSmall, StartClock(m_clock, settings)), m_files(settings.folder),
      m_behaviour(settings.behaviour)
{}

bool CQuoteHost::Listen(Listener& listener, int port)
{
    // The socket is stored at once, so that Stop closes it if a later step fails.
    listener.socket = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int on = 1;
    setsockopt(listener.socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(m_settings.isPublic ? INADDR_ANY : INADDR_LOOPBACK);
    if (bind(listener.socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || listen(listener.socket, SOMAXCONN) != 0) {
        m_failure = text::Format("port %d: %s", port, std::strerror(errno));
        return false;
    }
    // With port 0 the system picks a free one, so the real number is read back.
    socklen_t size = sizeof address;
    getsockname(listener.socket, reinterpret_cast<sockaddr*>(&address), &size);
    listener.port = ntohs(address.sin_port);
    return true;
}

bool CQuoteHost::Start()
{
    m_stop.Reset();
    // Both ports are bound before any thread starts; if the second fails, Stop closes the first as
    // well.
    if (!Listen(m_listeners[0], m_settings.mainPort) || !Listen(m_listeners[1], m_settings.secondPort)) {
        Stop();
        return false;
    }
    for (auto& listener : m_listeners)
        listener.thread = std::thread([this, &listener] { AcceptLinks(listener); });
    return true;
}

// The listeners are joined first, so no link can be added afterwards. The links are then swapped
// out and joined without the lock, because each serving thread needs it to finish. Swapping keeps
// the list nodes in place, so the references those threads hold stay valid. A second call finds
// nothing left to do.
void CQuoteHost::Stop()
{
    m_stop.Set();
    for (auto& listener : m_listeners) {
        if (listener.thread.joinable())
            listener.thread.join();
        if (listener.socket >= 0)
            close(listener.socket);
        listener.socket = -1;
    }
    std::list<Link> links;
    {
        const std::lock_guard guard(m_lock);
        links.swap(m_links);
    }
    for (auto& link : links)
        link.thread.join();
}

void CQuoteHost::AcceptLinks(Listener& listener)
{
    while (network::WaitReadable(listener.socket, network::In(IdlePatience), &m_stop) != network::Wait::Stopped) {
        const int client = accept4(listener.socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        // Runs after every wake, timeouts included, so finished threads are joined even when no
        // new client comes, and they don't count towards MostLinks below.
        RemoveDoneLinks();
        if (client < 0)
            continue;
        const int on = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // Held until link.thread is assigned. The new thread needs this lock to set isDone, so
        // nobody can find a done link whose thread isn't there yet.
        const std::lock_guard guard(m_lock);
        if (m_links.size() >= MostLinks) {
            close(client);
            continue;
        }
        auto& link = m_links.emplace_back();
        link.socket = client;
        link.thread = std::thread([this, &link] {
            Serve(link.socket);
            const std::lock_guard done(m_lock);
            // Closed and cleared under the lock; otherwise DropLinks could shut down a descriptor
            // number that the system has already given to another connection.
            close(link.socket);
            link.socket = -1;
            link.isDone = true;
        });
    }
}

void CQuoteHost::RemoveDoneLinks()
{
    std::list<Link> done;
    {
        const std::lock_guard guard(m_lock);
        for (auto link = m_links.begin(); link != m_links.end();) {
            // Fetched before the splice, which moves the node to the other list and changes its
            // successor. The joins come after the lock is released.
            const auto next = std::next(link);
            if (link->isDone)
                done.splice(done.end(), m_links, link);
            link = next;
        }
    }
    for (auto& link : done)
        link.thread.join();
}

HostBehaviour CQuoteHost::Behaviour() const
{
    const std::lock_guard guard(m_lock);
    return m_behaviour;
}

void CQuoteHost::SetBehaviour(const HostBehaviour& behaviour)
{
    // Serve copies the behaviour for each request, so open links follow a change without
    // reconnecting.
    const std::lock_guard guard(m_lock);
    m_behaviour = behaviour;
}

void CQuoteHost::DropLinks()
{
    const std::lock_guard guard(m_lock);
    // Shutdown only wakes the serving thread, which then closes the socket itself.
    for (auto& link : m_links)
        if (link.socket >= 0)
            shutdown(link.socket, SHUT_RDWR);
}

int CQuoteHost::LinkCount() const
{
    const std::lock_guard guard(m_lock);
    return static_cast<int>(std::ranges::count_if(m_links, [](const Link& link) { return !link.isDone; }));
}

int CQuoteHost::RequestCount(std::uint16_t type) const
{
    // Serve counts a request before it decides to stay silent, so unanswered ones are included;
    // direct calls of Answer are not.
    const std::lock_guard guard(m_lock);
    const auto found = m_requestCounts.find(type);
    return found == m_requestCounts.end() ? 0 : found->second;
}

std::string CQuoteHost::Answer(std::string_view requestBody)
{
    const auto type = CByteReader(requestBody).Read<std::uint16_t>();
    std::string body;
    if (const auto* answer = FindAnswer(type)) {
        const auto board = m_market.Board();
        const auto behaviour = Behaviour();
        HostRequest request { type, CByteReader(requestBody), *board, m_market, m_files, behaviour, m_clock.Now() };
        answer->make(request);
        // A reply that is too long is discarded. Like an unknown type or a maker that wrote
        // nothing, it ends as the block of zeros below.
        if (request.reply.Size() <= wire::MaxReplyBody)
            body = request.reply.Take();
    }
    if (body.empty())
        body.assign(wire::EmptyReplyBody, '\0');
    return body;
}

// False when the client is gone, silent for too long, or sends what no client would.
bool CQuoteHost::ReadRequest(int socket, bool isFirst, RequestHeader& header, std::string& body)
{
    const auto read = [&](void* to, size_t size, int patience) {
        return network::ReceiveExactly(socket, to, size, network::In(patience), &m_stop) == network::Received::All;
    };
    char bytes[sizeof header];
    // A client may rest for ten minutes between requests, but once a header has come the remainder
    // gets only ten seconds.
    if (!read(bytes, sizeof bytes, IdlePatience))
        return false;
    std::memcpy(&header, bytes, sizeof header);
    const auto isSound = [&] {
        return header.bodyLength == header.bodyLengthAgain && header.bodyLength >= 2 && header.bodyLength <= wire::MaxRequestBody;
    };
    // Behind a relay one zero byte comes before the first request.
    if (isFirst && bytes[0] == 0 && (bytes[1] != 0 || !isSound())) {
        std::memmove(bytes, bytes + 1, sizeof bytes - 1);
        if (!read(bytes + sizeof bytes - 1, 1, SendPatience))
            return false;
        std::memcpy(&header, bytes, sizeof header);
    }
    if (!isSound())
        return false;
    body.resize(header.bodyLength);
    return read(body.data(), body.size(), SendPatience);
}

void CQuoteHost::Serve(int socket)
{
    RequestHeader header;
    std::string body;
    // Silenced requests advance the counter too: with closeAfter 3 and the second request
    // silenced, the link ends after the third, having sent two replies.
    for (int replies = 0; ReadRequest(socket, replies == 0, header, body); ++replies) {
        const auto type = CByteReader(body).Read<std::uint16_t>();
        HostBehaviour behaviour;
        {
            const std::lock_guard guard(m_lock);
            behaviour = m_behaviour;
            ++m_requestCounts[type];
        }
        if (behaviour.silentTypes.contains(type))
            continue;
        auto answer = Answer(body);
        // Waits on the stop signal instead of sleeping, so Stop cuts the delay short.
        if (behaviour.delayMilliseconds > 0)
            network::WaitReadable(m_stop.Descriptor(), network::In(behaviour.delayMilliseconds), nullptr);
        if (m_stop.IsSet() || !Reply(socket, header, type, std::move(answer), behaviour))
            return;
        // This probe sends more than it announces and then hangs up.
        if (type == wire::TypeExtendedProbe || (behaviour.closeAfter > 0 && replies + 1 >= behaviour.closeAfter))
            return;
    }
}

// False when the link is at its end, by the client's will or by ours.
bool CQuoteHost::Reply(int socket, const RequestHeader& request, std::uint16_t type, std::string body, const HostBehaviour& behaviour)
{
    // Both changes to the body come before framing, so the frame's lengths and packing still hold
    // and only the unpacked content is wrong. The first two bytes read as 65535 once unscrambled.
    if (type == behaviour.wildCountType)
        body.replace(0, 2, 2, '\xFF');
    // Seeded by host seed and request id, so a repeated run spoils the same bytes.
    if (type == behaviour.damagedType)
        Damage(body, CChance::Mix(m_settings.seed, request.requestId));
    auto frame = MakeFrame(request, type, std::move(body), behaviour.packing);
    // Both lengths announce 60000 and the frame is filled or trimmed to match, so the client
    // really receives that much.
    if (type == behaviour.oversizedType) {
        constexpr std::uint16_t Oversized = 60000;
        std::memcpy(frame.data() + offsetof(ReplyHeader, wireLength), &Oversized, sizeof Oversized);
        std::memcpy(frame.data() + offsetof(ReplyHeader, unpackedLength), &Oversized, sizeof Oversized);
        frame.resize(sizeof(ReplyHeader) + Oversized, 'x');
    }
    if (type == behaviour.cutType)
        frame.resize(frame.size() / 2);
    // A cut frame returns false even when sent, so Serve ends the link and the client meets the
    // end in mid-frame.
    return network::SendAll(socket, frame.data(), frame.size(), network::In(SendPatience), behaviour.pieceSize, &m_stop)
        && type != behaviour.cutType;
}
