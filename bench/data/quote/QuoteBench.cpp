// How much of the window thread's time the quote links take.

#include "bench/Compare.h"
#include "data/quote/ProtocolLists.h"
#include "tests/data/quote/Session.h"

#include <zlib.h>

namespace
{

// Compares the decoding of 80 quotes with zlib's inflating of the same bytes, then times requests
// up to the return of the send call. Page fetches one reply from the local host and keeps it both
// plain and packed, so that the network has no part in the comparison. The timing of requests then
// uses the same connected session.
constexpr size_t PageRows = 80;

// A real page of quotes, as the host packs it.
struct Page
{
    Page() : session(market.host.MainPort())
    {
        std::vector<wire::ListItem> items;
        // Takes the two markets in turn: i = 4 is record 2 of market 0, i = 5 is record 2 of
        // market 1.
        for (int i = 0; items.size() < PageRows; ++i)
            items.push_back(ItemOf(g_stockTable->GetMarketCodeRecord(i & 1, i / 2)));
        if (!session.Connect()
            || !session.Ask(
                [&] { return g_quoteProtocol->RequestQuotes(items); }, [&] { body.assign(g_replies[0].body, g_replies[0].Length()); }))
            std::abort();
        // compressBound gives the most that may be needed. compress then sets length to what it
        // used, and the buffer is cut to that.
        uLongf length = compressBound(body.size());
        packed.resize(length);
        compress(reinterpret_cast<Bytef*>(packed.data()), &length, reinterpret_cast<const Bytef*>(body.data()), body.size());
        packed.resize(length);
        unpacked.resize(body.size());
    }

    void Inflate()
    {
        // Holds the room on the way in and the size on the way out, so it is set anew for each
        // call.
        uLongf length = unpacked.size();
        bench::Keep(
            uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &length, reinterpret_cast<const Bytef*>(packed.data()), packed.size()));
    }

    void Decode()
    {
        // Decoding works on the shared reply slot, so body, length and mark are put back each
        // time. This copying counts as part of decoding.
        std::memcpy(g_replies[0].body, body.data(), body.size());
        g_replies[0].header.unpackedLength = static_cast<std::uint16_t>(body.size());
        g_replies[0].isPlain = false;
        if (g_quoteProtocol->DecodeQuotes(quotes) != static_cast<int>(PageRows))
            std::abort();
    }

    // Must stand before session, which takes its port from here: members are built in the order of
    // their declaration.
    CTestMarket market;
    CTestSession session;
    std::string body, packed, unpacked;
    std::vector<DeliveredQuote> quotes = std::vector<DeliveredQuote>(PageRows);
};

// A request leaves inside the call that makes it. As many as may be out go at once; their replies are not measured.
double NanosecondsToTheWire(CTestSession& session)
{
    const std::uint16_t type = wire::TypeSerials;
    double best = 1e9;
    for (int round = 0; round < 500; ++round) {
        const auto before = session.framesReplied;
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < CRequestPacing::MostImmediate; ++i) {
            if (session.Link(0).SendRequest({ .id = 1, .tag = 60 }, &type, sizeof type) != 0)
                std::abort();
        }
        const std::chrono::duration<double, std::nano> taken = std::chrono::steady_clock::now() - start;
        // The average of one round, and the least of all rounds, since other work on the machine
        // only adds time.
        best = std::min(best, taken.count() / CRequestPacing::MostImmediate);
        // All replies must be in before the next round, or its requests would exceed what may be
        // out at once.
        if (!session.windows.RunUntil([&] { return session.framesReplied == before + CRequestPacing::MostImmediate; }))
            std::abort();
    }
    return best;
}

} // namespace

int main()
{
    constexpr double MostToTheWire = 50000;
    Page page;
    const int failed = bench::CReport()
                           .Compare(
                               "decoding 80 quotes, against inflating them", 1, [&] { page.Decode(); }, [&] { page.Inflate(); })
                           .Result();
    const double toTheWire = NanosecondsToTheWire(page.session);
    std::printf("%-44s %12.1f ns (limit %g)\n", "a request to the wire", toTheWire, MostToTheWire);
    return failed || toTheWire > MostToTheWire;
}
