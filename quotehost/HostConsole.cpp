/*
 * Turns words into settings, both from the command line and from lines typed while the host runs.
 * Two tables hold a row for each option, with a function that reads the value and stores it: one
 * table writes HostSettings, the other HostBehaviour. ReadHostOptions searches both, while
 * CHostConsole::Change searches only the second, and so ports, seed or clock stay as they were at
 * the start. Run handles the few commands that are no options itself and passes the rest to
 * Change.
 */
#include "quotehost/HostConsole.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <limits>

// Written by hand and not built from the option tables, so a new row there needs its line here.
const char HostUsage[] =
    R"(quotehost [options]: a quote host with a made-up market
  --port N, --second-port N   where it listens (7709, 7721)
  --finance-port N            where it serves the tables of the financial windows (7722)
  --public                    to other machines too
  --proxy PORT[,USER:PASSWORD]   a proxy for terminals on this machine (SOCKS4, SOCKS5 and HTTP), also as green channel
  --seed N                    another market; the same number gives the same prices
  --small                     some hundred instruments instead of thousands
  --now yyyymmdd[-hhmm[ss]]   its clock at the start (now if the market trades for half an hour yet, else 10:00 of
                              this or the last trading day)
  --speed N                   how fast the clock runs; 0 stops it (1). Terminals count on at their own pace and catch
                              up whenever they see a later trade: with a faster clock they follow it in leaps of some
                              minutes, and their list of trades has one row for each quote. A slower one they outrun
  --files FOLDER              files that it hands out besides the made-up ones; qzvnote/notice.mht is a notice to all
                              terminals whose edition has [Version] HasNote=1
  --offer all|ticks|flows|plain   what users may ask for (all)
  --closed-day                says that today is no trading day
  --notice TEXT               shown to every user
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
While it runs it takes lines from its standard input. An option from --offer on, without its dashes, holds from the next
request on ("silent 1341"); and there are:
  restore                     offers and faults as they were at the start
  drop                        breaks all links, as a host does that is started anew
  status                      its links, and how often each type of request has come
)";

namespace
{

constexpr std::string_view Dashes = "--";

// A row of an option table; the type parameter is the struct that the option writes to. Lambdas
// without captures convert to the plain function pointer, so a row can't hold any state of its
// own.
template <typename Changed>
struct Option
{
    // Without dashes, so that both the command line and typed lines find the same row.
    std::string_view name;
    bool hasValue;
    bool (*apply)(Changed& changed, std::string_view value); // false: not one of its values
};

// Text that comes out as 0 is refused by the rows that call this, since 0 means "no type" in the
// fields of HostBehaviour.
std::uint16_t Type(std::string_view value) { return static_cast<std::uint16_t>(text::ToInt(value)); }

constexpr std::pair<std::string_view, HostOffer> offers[] = { { "all", HostOffer::All }, { "ticks", HostOffer::Ticks },
    { "flows", HostOffer::Flows }, { "plain", HostOffer::Plain } };
// WhenShorter has no word here: once packing is changed by a line, only "restore" can bring it
// back, if the host started with it.
constexpr std::pair<std::string_view, Packing> packings[] = { { "always", Packing::Always }, { "never", Packing::Never } };

// Leaves the choice as it was when no name fits. The array comes by reference so that its length
// is deduced from the table.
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

// The time is optional, and without a dash the second stays what it was. "20240718-1030" gives
// hour 10 and minute 30.
bool SetNow(HostSettings& settings, std::string_view value)
{
    settings.date = text::ToInt(value.substr(0, 8));
    const auto dash = value.find('-');
    if (dash != std::string_view::npos) {
        const auto time = value.substr(dash + 1);
        // Parts beyond the end count as 0, so "1030" needs no seconds; the size check also keeps
        // substr from throwing.
        const auto part = [&](size_t at) { return time.size() > at ? text::ToInt(time.substr(at, 2)) : 0; };
        settings.second = SecondOf(part(0), part(2), part(4));
    }
    return settings.date >= CTradingCalendar::FirstDate && settings.date <= CTradingCalendar::LastDate && settings.second <= EndOfDay;
}

bool SetProxy(HostSettings& settings, std::string_view value)
{
    // Only the first comma divides, so later ones belong to the login, which is kept whole with
    // its colon. Without a comma the position is the length of the text, and the second min below
    // keeps substr within it: the login is then empty.
    const size_t comma = std::min(value.find(','), value.size());
    settings.proxyPort = text::ToInt(value.substr(0, comma));
    settings.proxyLogin = text::FromUtf8(value.substr(std::min(comma + 1, value.size())));
    return settings.proxyPort > 0;
}

// Each function stores first and then judges what it stored, so a field is written even when the
// answer is false. Switches return the very true that they assign; the seed takes any value, hence
// its comma and constant true.
constexpr Option<HostSettings> startOptions[] = {
    { "port", true, [](auto& s, auto v) { return (s.mainPort = text::ToInt(v)) > 0; } },
    { "second-port", true, [](auto& s, auto v) { return (s.secondPort = text::ToInt(v)) > 0; } },
    { "finance-port", true, [](auto& s, auto v) { return (s.financePort = text::ToInt(v)) > 0; } },
    { "public", false, [](auto& s, auto) { return s.isPublic = true; } },
    { "proxy", true, SetProxy },
    { "seed", true, [](auto& s, auto v) { return s.seed = static_cast<std::uint64_t>(text::ToInt64(v)), true; } },
    { "small", false, [](auto& s, auto) { return s.isSmall = true; } },
    { "now", true, SetNow },
    { "speed", true, [](auto& s, auto v) { return (s.speed = text::ToDouble(v)) >= 0; } },
    { "files", true, [](auto& s, auto v) { return files::IsFolder(s.folder = files::FromNativePath(std::filesystem::path(v))); } },
};

// These can be changed while the host runs.
constexpr Option<HostBehaviour> behaviourOptions[] = {
    { "offer", true, [](auto& b, auto v) { return Choose(b.offer, v, offers); } },
    { "closed-day", false, [](auto& b, auto) { return b.isClosedDay = true; } },
    { "notice", true, [](auto& b, auto v) { return b.notice = text::FromUtf8(v), ++b.noticeSerial > 0; } },
    { "refuse", true, [](auto& b, auto v) { return b.loginRefusal = text::FromUtf8(v), true; } },
    { "refuse-service", false, [](auto& b, auto) { return b.refusesService = true; } },
    { "pack", true, [](auto& b, auto v) { return Choose(b.packing, v, packings); } },
    { "pieces", true, [](auto& b, auto v) { return (b.pieceSize = static_cast<size_t>(std::max(text::ToInt(v), 0))) > 0; } },
    { "delay", true, [](auto& b, auto v) { return (b.delayMilliseconds = text::ToInt(v)) >= 0; } },
    { "silent", true, [](auto& b, auto v) { return b.silentTypes.insert(Type(v)), Type(v) != 0; } },
    { "close-after", true, [](auto& b, auto v) { return (b.closeAfter = text::ToInt(v)) > 0; } },
    { "cut", true, [](auto& b, auto v) { return (b.cutType = Type(v)) != 0; } },
    { "damage", true, [](auto& b, auto v) { return (b.damagedType = Type(v)) != 0; } },
    { "oversize", true, [](auto& b, auto v) { return (b.oversizedType = Type(v)) != 0; } },
    { "wild-count", true, [](auto& b, auto v) { return (b.wildCountType = Type(v)) != 0; } },
    { "cut-file", true, [](auto& b, auto v) { return b.cutFile = v, true; } },
};

// The result points into the table itself, and is null for an unknown name, which callers must
// check before use.
template <typename Changed, size_t Count>
const Option<Changed>* Find(const Option<Changed> (&options)[Count], std::string_view name)
{
    const auto found = std::ranges::find(options, name, &Option<Changed>::name);
    return found == std::end(options) ? nullptr : found;
}

} // namespace

// The program's own name must not be among the arguments, because a word without dashes ends the
// reading. Options are applied in turn straight to the settings: after false, those before the
// wrong one have already taken effect.
bool ReadHostOptions(std::span<char* const> arguments, HostSettings& settings)
{
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view word = arguments[i];
        // The order of the tests matters. An unknown option stops before the index moves, so the
        // next table still sees the right value; one that takes a value moves the index on and
        // fails if nothing follows. The value is taken as it is, even if it begins with dashes.
        const auto apply = [&](const auto* option, auto& changed) {
            return option && (!option->hasValue || ++i < arguments.size()) && option->apply(changed, option->hasValue ? arguments[i] : "");
        };
        if (!word.starts_with(Dashes))
            return false;
        const std::string_view name = word.substr(Dashes.size());
        // Relies on no name being in both tables: a wrong value in the first then finds nothing in
        // the second, and the whole reading fails.
        if (!apply(Find(startOptions, name), settings) && !apply(Find(behaviourOptions, name), settings.behaviour))
            return false;
    }
    return true;
}

std::string CHostConsole::Run(std::string_view line)
{
    line = text::Trim(line);
    const size_t blank = std::min(line.find(' '), line.size());
    // All after the first blank is the value, so "notice Market closes early" needs no quotes. For
    // a lone word the position is the line's length, which substr accepts, and the value is empty.
    const std::string_view command = line.substr(0, blank), value = text::Trim(line.substr(blank));
    if (line.empty())
        return {};
    if (line == "status")
        return DescribeTraffic();
    // These commands are compared with the whole line: "drop now" goes on to Change and is refused
    // there.
    if (line == "drop")
        m_host.DropLinks();
    else if (line == "restore")
        m_host.SetBehaviour(m_atStart);
    else if (!Change(command, value))
        return "unknown, or a wrong value: see --help\n";
    return "done\n";
}

bool CHostConsole::Change(std::string_view name, std::string_view value)
{
    const auto* option = Find(behaviourOptions, name);
    // Works on a copy, so a refused value never reaches the host, though its row may have stored
    // it already: "silent 0" enters the set of the copy, which is then thrown away.
    HostBehaviour behaviour = m_host.Behaviour();
    // Refuses both an option that lacks its value and a switch that is given one. Switches only
    // turn on; "restore" is the way back.
    if (!option || option->hasValue == value.empty() || !option->apply(behaviour, value))
        return false;
    m_host.SetBehaviour(behaviour);
    return true;
}

std::string CHostConsole::DescribeTraffic() const
{
    std::string lines = text::Format("%d links\n", m_host.LinkCount());
    // The counter is an int because a 16-bit one would wrap from 65,535 to 0 and the loop would
    // never end.
    for (int type = 0; type <= std::numeric_limits<std::uint16_t>::max(); ++type) {
        if (const int requests = m_host.RequestCount(static_cast<std::uint16_t>(type)))
            lines += text::Format("%5d: %d\n", type, requests);
    }
    return lines;
}
