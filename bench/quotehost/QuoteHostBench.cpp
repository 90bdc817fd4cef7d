#include "bench/Compare.h"
#include "quotehost/QuoteHost.h"
#include "tests/quotehost/HostClient.h"

namespace
{

template <typename Request>
std::string_view BytesOf(const Request& request)
{
    return { reinterpret_cast<const char*>(&request), sizeof request };
}

} // namespace

// What a request costs beside packing its answer, and how long 200 terminals wait that all ask at once.
int main()
{
    constexpr int Date = 20261224;
    CQuoteHost host({ .date = Date, .second = SecondOf(14, 30), .speed = 0 });
    if (!host.Start())
        return 1;
    wire::SortedPageRequest page { wire::TypeSortedPage2, 6, 14, 0, 80, 1, 5, {} };
    const wire::BarsRequest bars { wire::TypeBars, { 1, { '6', '0', '0', '0', '0', '0' } }, 4, 1, 0, 280 };
    const wire::MinutesRequest minutes { wire::TypeMinutes, { 1, { '9', '9', '9', '9', '9', '9' } }, {} };
    const auto body = host.Answer(BytesOf(page));
    const auto pack = [&] { bench::Keep(MakeFrame({}, wire::TypeSortedPage2, body, Packing::Always)); };
    bench::CReport report;
    report.Compare(
        "a page of 80 quotes, against packing it", 0.8, [&] { bench::Keep(host.Answer(BytesOf(page))); }, pack);
    report.Compare(
        "280 day bars, against packing a page", 6, [&] { bench::Keep(host.Answer(BytesOf(bars))); }, pack);
    report.Below("the minutes of the whole market's index", 4e6, [&] { bench::Keep(host.Answer(BytesOf(minutes))); });

    std::vector<std::unique_ptr<CHostClient>> clients;
    for (int i = 0; i < 200; ++i)
        clients.push_back(std::make_unique<CHostClient>(host.MainPort()));
    report.Below("200 clients, a page for each", 1e8, [&] {
        for (auto& client : clients)
            client->Send(BytesOf(page));
        for (auto& client : clients)
            bench::Keep(client->Receive());
    });
    // The clock has moved on: every quote is new, and the list is sorted again.
    int second = SecondOf(14, 30);
    report.Below("a sorted page of a new second", 3e7, [&] {
        host.Clock().Set(Date, ++second, 0);
        bench::Keep(host.Answer(BytesOf(page)));
    });
    page.category = 11;
    report.Below("a page of sectors, with the flows of their members", 1e8, [&] {
        host.Clock().Set(Date, ++second, 0);
        bench::Keep(host.Answer(BytesOf(page)));
    });
    return report.Result();
}
