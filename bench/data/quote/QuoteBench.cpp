// How much of the window thread's time the links take.

#include "tests/data/quote/Session.h"

#include <benchmark/benchmark.h>
#include <zlib.h>

namespace
{

using Clock = std::chrono::steady_clock;
double Since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

constexpr size_t PageRows = 80;

// A real page of quotes, as the host packs it.
struct Page
{
    Page() : session(market.host.MainPort())
    {
        if (!session.Connect())
            std::abort();
        for (int i = 0; i < 500 && items.size() < PageRows; ++i)
            if (const auto* code = g_stockTable->GetMarketCodeRecord(i & 1, i / 2))
            {
                wire::ListItem item { code->market, {} };
                std::memcpy(item.code, code->code, sizeof item.code);
                items.push_back(item);
            }
        session.Ask([&] { return g_quoteProtocol->RequestQuotes(items); },
            [&] { body.assign(g_replies[0].body, g_replies[0].Length()); });
        uLongf length = compressBound(body.size());
        packed.resize(length);
        compress(reinterpret_cast<Bytef*>(packed.data()), &length, reinterpret_cast<const Bytef*>(body.data()), body.size());
        packed.resize(length);
    }

    void Deliver()
    {
        std::memcpy(g_replies[0].body, body.data(), body.size());
        g_replies[0].header.unpackedLength = static_cast<std::uint16_t>(body.size());
        g_replies[0].isPlain = false;
    }

    CTestMarket market;
    CTestSession session;
    std::vector<wire::ListItem> items;
    std::string body;
    std::string packed;
};

Page& ThePage()
{
    static Page page;
    return page;
}

// Decoding 80 quotes into the stock table takes less time than unpacking them.
void DecodeAPage(benchmark::State& state)
{
    auto& page = ThePage();
    std::string unpacked(page.body.size(), '\0');
    std::vector<DeliveredQuote> quotes(PageRows);
    double inflating = 0, decoding = 0;
    int decoded = 0;
    for (auto _ : state)
    {
        auto start = Clock::now();
        uLongf length = unpacked.size();
        uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &length, reinterpret_cast<const Bytef*>(page.packed.data()), page.packed.size());
        inflating += Since(start);
        page.Deliver();
        start = Clock::now();
        decoded += g_quoteProtocol->DecodeQuotes(quotes);
        decoding += Since(start);
    }
    state.counters["decode/inflate"] = decoding / inflating;
    state.counters["core share at 100,000 quotes/s"] = decoding / decoded * 100000;
}
BENCHMARK(DecodeAPage);

// A request leaves inside the call that makes it: compared with a bare send of as many bytes.
void SendARequest(benchmark::State& state)
{
    auto& page = ThePage();
    const std::uint16_t type = wire::TypeSerials;
    double sending = 0;
    int sent = 0;
    for (auto _ : state)
    {
        g_nRequestTag = 60;
        const auto start = Clock::now();
        const int result = page.session.Link(0).SendRequest(&type, sizeof type);
        if (result == 0)
        {
            sending += Since(start);
            ++sent;
        }
        else
            page.session.windows.RunFor(1);
    }
    state.counters["microseconds to the wire"] = sending / sent * 1e6;
}
BENCHMARK(SendARequest)->Iterations(20000);

} // namespace

BENCHMARK_MAIN();
