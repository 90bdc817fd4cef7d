// A quote host for terminals on this machine: it trades a made-up market on ports 7709 and 7721 until it is interrupted.

#include "modules/wire/Wire.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "quotehost/QuoteHost.h"

#include <algorithm>
#include <csignal>
#include <cstdio>

namespace
{

constexpr char Usage[] =
    R"(quotehost [options]: a quote host with a made-up market
  --port N, --second-port N   where it listens (7709, 7721)
  --public                    to other machines too
  --seed N                    another market; the same number gives the same prices
  --small                     some hundred instruments instead of thousands
  --now yyyymmdd[-hhmm[ss]]   its clock at the start (today, or the last trading day at 10:00)
  --speed N                   how fast the clock runs; 0 stops it (1). Terminals count on at their own pace and catch
                              up whenever they see a later trade: with a faster clock they follow it in leaps of some
                              minutes, and their list of trades has one row for each quote. A slower one they outrun
  --files FOLDER              files that it hands out besides the made-up ones; qzvnote/notice.mht is a notice to all
                              terminals whose edition has [Version] HasNote=1
  --offer all|ticks|flows|plain   what users may ask for (all)
  --closed-day                says that today is no trading day
  --notice TEXT               shown to every user at login
What goes wrong:
  --refuse TEXT               no login is accepted
  --refuse-service            logins are accepted and sent away
  --pack always|never         compression (when it helps)
  --pieces N                  replies leave in pieces of N bytes
  --delay N                   milliseconds before each reply
  --silent TYPE               requests of this type get no answer; may be repeated
  --close-after N             each link ends after N replies
  --cut TYPE                  the link breaks off within the reply to this type
  --damage TYPE               replies to this type hold wrong bytes
  --oversize TYPE             replies to this type announce too many bytes
  --wild-count TYPE           replies to this type announce too many entries
  --cut-file NAME             this file ends too early; "*" for every file
)";

struct Option
{
    std::string_view name;
    bool hasValue;
    bool (*apply)(HostSettings& settings, std::string_view value);
};

std::uint16_t Type(std::string_view value) { return static_cast<std::uint16_t>(text::ToInt(value)); }

constexpr std::pair<std::string_view, HostOffer> offers[] = { { "all", HostOffer::All }, { "ticks", HostOffer::Ticks },
    { "flows", HostOffer::Flows }, { "plain", HostOffer::Plain } };
constexpr std::pair<std::string_view, Packing> packings[] = { { "always", Packing::Always }, { "never", Packing::Never } };

template <typename Choice, size_t Count>
bool Choose(Choice& choice, std::string_view value, const std::pair<std::string_view, Choice> (&names)[Count])
{
    for (const auto& [name, meaning] : names)
        if (name == value) {
            choice = meaning;
            return true;
        }
    return false;
}

bool SetNow(HostSettings& settings, std::string_view value)
{
    settings.date = text::ToInt(value.substr(0, 8));
    const auto dash = value.find('-');
    if (dash != std::string_view::npos) {
        const auto time = value.substr(dash + 1);
        const auto part = [&](size_t at) { return time.size() > at ? text::ToInt(time.substr(at, 2)) : 0; };
        settings.second = SecondOf(part(0), part(2), part(4));
    }
    return settings.date >= CTradingCalendar::FirstDate && settings.date <= CTradingCalendar::LastDate && settings.second <= EndOfDay;
}

constexpr Option options[] = {
    { "--port", true, [](auto& s, auto v) { return (s.mainPort = text::ToInt(v)) > 0; } },
    { "--second-port", true, [](auto& s, auto v) { return (s.secondPort = text::ToInt(v)) > 0; } },
    { "--public", false, [](auto& s, auto) { return s.isPublic = true; } },
    { "--seed", true, [](auto& s, auto v) { return s.seed = static_cast<std::uint64_t>(text::ToInt64(v)), true; } },
    { "--small", false, [](auto& s, auto) { return s.isSmall = true; } },
    { "--now", true, SetNow },
    { "--speed", true, [](auto& s, auto v) { return (s.speed = text::ToDouble(v)) >= 0; } },
    { "--files", true, [](auto& s, auto v) { return files::IsFolder(s.folder = files::FromNativePath(std::filesystem::path(v))); } },
    { "--offer", true, [](auto& s, auto v) { return Choose(s.behaviour.offer, v, offers); } },
    { "--closed-day", false, [](auto& s, auto) { return s.behaviour.isClosedDay = true; } },
    { "--notice", true, [](auto& s, auto v) { return s.behaviour.notice = text::FromUtf8(v), true; } },
    { "--refuse", true, [](auto& s, auto v) { return s.behaviour.loginRefusal = text::FromUtf8(v), true; } },
    { "--refuse-service", false, [](auto& s, auto) { return s.behaviour.refusesService = true; } },
    { "--pack", true, [](auto& s, auto v) { return Choose(s.behaviour.packing, v, packings); } },
    { "--pieces", true, [](auto& s, auto v) { return (s.behaviour.pieceSize = static_cast<size_t>(std::max(text::ToInt(v), 0))) > 0; } },
    { "--delay", true, [](auto& s, auto v) { return (s.behaviour.delayMilliseconds = text::ToInt(v)) >= 0; } },
    { "--silent", true, [](auto& s, auto v) { return s.behaviour.silentTypes.insert(Type(v)), Type(v) != 0; } },
    { "--close-after", true, [](auto& s, auto v) { return (s.behaviour.closeAfter = text::ToInt(v)) > 0; } },
    { "--cut", true, [](auto& s, auto v) { return (s.behaviour.cutType = Type(v)) != 0; } },
    { "--damage", true, [](auto& s, auto v) { return (s.behaviour.damagedType = Type(v)) != 0; } },
    { "--oversize", true, [](auto& s, auto v) { return (s.behaviour.oversizedType = Type(v)) != 0; } },
    { "--wild-count", true, [](auto& s, auto v) { return (s.behaviour.wildCountType = Type(v)) != 0; } },
    { "--cut-file", true, [](auto& s, auto v) { return s.behaviour.cutFile = v, true; } },
};

bool Read(int count, char** arguments, HostSettings& settings)
{
    for (int i = 1; i < count; ++i) {
        const auto option = std::ranges::find(options, std::string_view(arguments[i]), &Option::name);
        if (option == std::end(options) || (option->hasValue && i + 1 == count)
            || !option->apply(settings, option->hasValue ? arguments[++i] : ""))
            return false;
    }
    return true;
}

} // namespace

int main(int count, char** arguments)
{
    HostSettings settings { .mainPort = wire::MainPort, .secondPort = wire::SecondPort };
    settings.behaviour.offer = HostOffer::All;
    if (!Read(count, arguments, settings)) {
        std::fputs(Usage, stderr);
        return 2;
    }
    // The main thread alone hears that it should end.
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : { SIGINT, SIGTERM, SIGHUP })
        sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    std::signal(SIGPIPE, SIG_IGN);

    CQuoteHost host(settings);
    if (!host.Start()) {
        std::fprintf(stderr, "quotehost: %s\n", host.Failure().c_str());
        return 1;
    }
    const auto now = host.Clock().Now();
    std::printf("quotehost: ports %d and %d, %d instruments, clock %d %02d:%02d\n", host.MainPort(), host.SecondPort(),
        static_cast<int>(host.Market().Board()->Day().All().size()), now.date, now.second / 3600, now.second / 60 % 60);
    std::fflush(stdout);
    int signal;
    sigwait(&ends, &signal);
    host.Stop();
    return 0;
}
