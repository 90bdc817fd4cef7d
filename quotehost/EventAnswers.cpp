// Market events, popularity, reports by instrument, and signals.

#include "modules/api/TitleRecord.h"
#include "modules/wire/ReplyLimits.h"
#include "quotehost/HostRequest.h"
#include "quotehost/MarketEvents.h"
#include "quotehost/Texts.h"

namespace
{

// Sends a run of the day's events, with their count in front. Of 100 events, a request for 30 gets
// the last 30 if first is negative, the last 10 if it is 90, and none if it is 200, because the
// start is held to the size of the list.
void AnswerEvents(HostRequest& request)
{
    const auto asked = request.Read<wire::MarketEventsRequest>();
    const auto events = EventsOf(request.board, asked.market);
    const size_t most = std::min<size_t>(asked.count, wire::MostMarketEvents);
    // A client that has none yet begins with the newest.
    const size_t first =
        asked.first < 0 ? events.size() - std::min(events.size(), most) : std::min<size_t>(static_cast<size_t>(asked.first), events.size());
    const auto count = std::min(most, events.size() - first);
    request.reply.Put(static_cast<std::uint16_t>(count));
    for (size_t i = first; i < first + count; ++i)
        request.reply.Put(events[i]);
}

// Users of the host, and the instruments that they look at most.
void AnswerPopularity(HostRequest& request)
{
    constexpr size_t Lists = 4, Shown = 30;
    constexpr std::string_view Explanation = "统计的是连接到本主站的用户最近一小时内查看、加入自选、查询资料和交易最多的品种。";
    auto& reply = request.reply;
    const auto& board = request.board;
    // These figures follow from the clock alone, so requests within one minute agree. At 10:00 the
    // minute is 600, which gives 3000 + 4200 % 900 = 3600 and 26600.
    const auto minute = static_cast<std::uint32_t>(board.Second() / 60);
    reply.Put<std::uint32_t>(3000 + minute * 7 % 900);
    reply.Put<std::uint32_t>(20000 + minute * 11);
    reply.Put<std::uint32_t>(5000);
    reply.PutField("本地行情主站", 21);

    std::vector<std::pair<float, const CInstrumentDay*>> busy;
    for (const auto* day : board.RowsOf(6))
        busy.emplace_back(board.QuoteOf(*day).amount, day);
    // Equal amounts are ordered by number, as the sort alone would leave their order open.
    std::ranges::sort(busy, [](const auto& a, const auto& b) {
        return a.first != b.first ? a.first > b.first : a.second->Of().number < b.second->Of().number;
    });
    // All lists have the same length, and whole rounds keep the index below within bounds: 50
    // instruments give 12 to each list and leave 2 out.
    const size_t count = std::min(Shown, busy.size() / Lists);
    for (size_t list = 0; list < Lists; ++list)
        reply.Put(static_cast<std::int16_t>(count));
    for (size_t list = 0; list < Lists; ++list) {
        for (size_t i = 0; i < count; ++i) {
            // Instruments are dealt out in turn: list 0 gets ranks 0, 4, 8, list 1 gets 1, 5, 9.
            // No instrument is in two lists.
            const auto& it = busy[i * Lists + list].second->Of();
            reply.Put(it.market);
            reply.PutField(it.code, 6);
            reply.Put(static_cast<std::int32_t>(2400 / (i + 2) + 10));
        }
        // Entries take 11 bytes. Filling up to the full room makes each list begin at a fixed
        // place whatever the count, and Shown must not exceed that room, or the unsigned
        // difference wraps around.
        reply.PutZeros((wire::PopularityRoom - count) * 11);
    }
    reply.Put(static_cast<std::uint32_t>(Explanation.size()));
    reply.PutBytes(Explanation);
}

void PutReports(HostRequest& request, int market, std::string_view code, bool isOfIndustry)
{
    const auto& day = request.board.Day();
    const std::string& site = request.behaviour.newsSite;
    std::int32_t item = 0;
    for (const auto& news : ReportsAbout(day, market, code, isOfIndustry)) {
        if (!request.HasRoomFor(sizeof(TitleRecord)))
            break;
        // Initializers run in order, so item is raised before order reads it: the first title has
        // item 1 and order 999, the second 2 and 998.
        TitleRecord title { .item = ++item, .folder = news.DateOn(day), .order = 1000 - item, .rollKind = 1, .contentKind = 1 };
        text::SetField(title.text, news.title);
        if (!site.empty())
            text::SetField(
                title.address, site + text::Format("?item=%d&industry=%d&market=%d&code=", item, isOfIndustry, market) + std::string(code));
        request.reply.Put(title);
    }
}

// Leaves First bytes for the head and writes the count at CountAt afterwards, since only the room
// in the reply decides how many titles fit. The count is worked out from the reply's size, so the
// reply must be empty at the start.
template <size_t CountAt, size_t First>
void AnswerReports(HostRequest& request, int market, std::string_view code, bool isOfIndustry)
{
    request.reply.PutZeros(First);
    PutReports(request, market, code, isOfIndustry);
    request.SetCount((request.reply.Size() - First) / sizeof(TitleRecord), CountAt);
}

void AnswerRankingList(HostRequest& request)
{
    const auto asked = request.Read<wire::RankingListRequest>();
    constexpr int industryKind = 1;
    AnswerReports<2, 4>(request, asked.b, text::Field(asked.code), asked.kind == industryKind);
}

void AnswerExtRankingList(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtRankingListRequest>();
    AnswerReports<8, 10>(request, asked.b, text::Field(asked.first), false);
}

// The key counts the signals of the day that the client has.
void AnswerSignals(HostRequest& request)
{
    // The fixed fields take 25 bytes, then come up to 50 values of four bytes. A signal with more
    // would outgrow the room that is checked for.
    constexpr size_t LargestSignal = 25 + 50 * 4;
    const auto asked = request.Read<wire::SignalsRequest>();
    auto& reply = request.reply;
    const auto signals = SignalsOf(request.board);
    reply.PutZeros(20);
    size_t next = std::min<size_t>(asked.key, signals.size());
    for (size_t count = 0; next < signals.size() && count < asked.count && request.HasRoomFor(LargestSignal); ++next, ++count) {
        const auto& signal = signals[next];
        reply.Put(signal.day->Of().market);
        reply.PutField(signal.day->Of().code, 6);
        // Seconds since six in the morning fit 16 bits until midnight: 9:30 is 34200 - 21600 =
        // 12600. An earlier second would wrap around.
        reply.Put(static_cast<std::uint16_t>(signal.second - SecondOf(6, 0)));
        reply.Put<std::uint8_t>(0);
        reply.PutField(signal.kind, 14);
        reply.Put(static_cast<std::uint8_t>(signal.values.size()));
        for (float value : signal.values)
            reply.Put(value);
    }
    // The client sends this back as its next key. With key 10, 25 signals and a count of 10 it is
    // 20, and the field after it is 1 because 5 are left.
    reply.Set(0, static_cast<std::uint32_t>(next));
    reply.Set(4, static_cast<std::uint32_t>(next < signals.size()));
    reply.Set(16, static_cast<std::uint32_t>(reply.Size() - 20));
}

// A handler is reached only through its row here, by the type of the request.
constexpr Answer answers[] = {
    { wire::TypeMarketEvents, AnswerEvents },
    { wire::TypeOnlineCount, AnswerPopularity },
    { wire::TypeRankingList, AnswerRankingList },
    { wire::ExtRankingList, AnswerExtRankingList },
    { wire::TypeSignals, AnswerSignals },
};

} // namespace

std::span<const Answer> EventAnswers() { return answers; }
