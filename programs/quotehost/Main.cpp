// A quote host for terminals on this machine: it trades a made-up market on ports 7709 and 7721 until it is interrupted.

#include "modules/api/CwDataLink.h"
#include "modules/wire/Wire.h"
#include "platform/base/Text.h"
#include "quotehost/HostConsole.h"
#include "quotehost/Texts.h"
#include "quotehost/reports/ReportShelf.h"
#include "services/ProxyHost.h"
#include "services/ServiceHost.h"
#include "services/finance/FinanceHost.h"

#include <csignal>
#include <cstdio>
#include <poll.h>
#include <sys/signalfd.h>
#include <unistd.h>

namespace
{

// The texts behind the titles that the host lists. Only terminals on this machine find them.
void ServeNews(CServiceHost& site, CQuoteHost& host)
{
    constexpr char path[] = "/news";
    // The handler keeps a reference to the host, so the site has to stop before the host goes.
    site.Serve(path, [&host](const ServiceRequest& asked) -> ServiceReply {
        const auto board = host.Market().Board();
        const auto news = ReportsAbout(board->Day(), text::ToInt(asked.Get("market")), asked.Get("code"), asked.Get("industry") == "1");
        // Items count from 1. An item of 0 wraps round to the largest size_t, so the one
        // comparison below refuses it too.
        const auto item = static_cast<size_t>(text::ToInt(asked.Get("item"))) - 1;
        if (item >= news.size())
            return { .status = ServiceReply::NotFound };
        return { .body = news[item].text };
    });
    // The address can be told only once the site has started. If it can't start, the host goes on
    // with the behaviour it had.
    HostBehaviour behaviour = host.Behaviour();
    if (site.Start())
        behaviour.newsSite = site.GetAddress() + path;
    host.SetBehaviour(behaviour);
}

// Until a signal ends the host. Started in the background it has no input.
void ServeConsole(CQuoteHost& host, int signals)
{
    CHostConsole console(host);
    std::string typed;
    pollfd sources[] = { { signals, POLLIN, 0 }, { STDIN_FILENO, POLLIN, 0 } };
    auto& [ends, input] = sources;
    // A failing poll doesn't end the loop, only a signal that waits in the signal descriptor.
    while (poll(sources, std::size(sources), -1) < 0 || ends.revents == 0) {
        if (input.revents == 0)
            continue;
        char piece[256];
        const ssize_t size = read(input.fd, piece, sizeof piece);
        if (size <= 0) {
            // At the end of the input poll would report it again and again. It skips a negative
            // descriptor, so from here on only a signal wakes the loop.
            input.fd = -1;
            continue;
        }
        typed.append(piece, static_cast<size_t>(size));
        // Input comes in arbitrary pieces: of "a\nb" the line a is run, and b waits in typed for
        // the rest of its line.
        for (size_t end; (end = typed.find('\n')) != typed.npos; typed.erase(0, end + 1))
            std::fputs(console.Run(std::string_view(typed).substr(0, end)).c_str(), stdout);
        std::fflush(stdout);
    }
}

} // namespace

int main(int count, char** arguments)
{
    HostSettings settings { .mainPort = wire::MainPort, .secondPort = wire::SecondPort, .financePort = CwUsualPort };
    settings.behaviour.offer = HostOffer::All;
    if (!ReadHostOptions({ arguments + 1, arguments + count }, settings)) {
        std::fputs(HostUsage, stderr);
        return 2;
    }
    // The main thread alone hears that it should end.
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : { SIGINT, SIGTERM, SIGHUP })
        sigaddset(&ends, signal);
    // Threads inherit the mask of the one that starts them, so this must come before the host
    // starts.
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    // Writing to a link that the other side has closed then fails with an error instead of ending
    // the process.
    std::signal(SIGPIPE, SIG_IGN);
    // A background process that reads from its terminal would be stopped. With the signal ignored
    // the read fails, and the console gives up its input.
    std::signal(SIGTTIN, SIG_IGN);

    CQuoteHost host(settings);
    if (!host.Start()) {
        std::fprintf(stderr, "quotehost: %s\n", host.Failure().c_str());
        return 1;
    }
    CProxyHost proxy(settings.proxyLogin);
    proxy.onLink = [](const std::string& to, int port) {
        std::printf("proxy: to %s:%d\n", to.c_str(), port);
        std::fflush(stdout);
    };
    if (settings.proxyPort > 0 && !proxy.Start(settings.proxyPort)) {
        std::fprintf(stderr, "quotehost: can't listen on port %d\n", settings.proxyPort);
        return 1;
    }
    // The finance host's function refers to the shelf, and the shelf is made from the host's
    // market: the order of these declarations makes each outlive its user.
    CReportShelf reports(host.Market());
    CFinanceHost finance([&reports](int number) { return reports.Table(number); });
    if (!finance.Start(settings.financePort)) // another host of this machine may have it
        std::fprintf(stderr, "quotehost: can't listen on port %d, so it serves no financial data\n", settings.financePort);
    CServiceHost site;
    if (!settings.isPublic)
        ServeNews(site, host);
    // The clock counts seconds of the day: 34200 is printed as 09:30.
    const auto now = host.Clock().Now();
    std::printf("quotehost: ports %d and %d, %d instruments, clock %d %02d:%02d\n", host.MainPort(), host.SecondPort(),
        static_cast<int>(host.Market().Board()->Day().All().size()), now.date, now.second / 3600, now.second / 60 % 60);
    std::fflush(stdout);
    ServeConsole(host, signalfd(-1, &ends, SFD_CLOEXEC));
    // The site goes first, as its answers read from the host.
    site.Stop();
    finance.Stop();
    host.Stop();
    return 0;
}
