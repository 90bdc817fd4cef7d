// Every decoder against random bodies and against real replies with changed, cut and swapped bytes. What comes out does
// not matter; the sanitizers watch what happens. The records handed in end where their room ends.

#include "data/quote/ProtocolLists.h"
#include "tests/data/quote/Session.h"

#include <random>

namespace
{

// Memory of exactly the room that a decoder was told of.
template <typename Record>
std::span<Record> Room(size_t count)
{
    // Static, so that the span stays valid after the return, until the next call for the same
    // record type. Each type has its own vector, so one decoder call can be given rooms of two
    // different types.
    static std::vector<Record> records;
    // A new vector takes the old one's place instead of a resize, which would keep the larger
    // block. After a room for 1000 ticks, one for 500 would still have 500 spare records behind
    // it, where a write past the end could go unnoticed.
    std::vector<Record>(count).swap(records);
    return records;
}

// One decoder together with the request that gets it a real reply to start from.
struct FuzzCase
{
    const char* name;
    // Index into g_replies: the real reply is copied from there, and every made-up body is written
    // there. The test connects 0 and 1 beforehand.
    int channel;
    // A request that went out gives a nonzero result. The two requests for bars are compared with
    // 0 in their cases to fit this.
    std::function<int()> request; // null: only random bodies
    // Takes no body, as the decoders find it in g_replies. The test has to fill that slot before
    // each call.
    std::function<void()> decode;
};

// Builds the table for one run. The cases keep both pointers, so the two records must stay where
// they are for as long as the table is used.
std::vector<FuzzCase> Cases(CodeRecord* share, CodeRecord* future)
{
    // The cases run after this function has returned. A reference captured by reference leads to
    // the protocol object itself, so it is that object, not this local name, that has to live on.
    auto& p = *g_quoteProtocol;
    // Places for results that nobody looks at. They are static because the decoders write to them
    // after the return, and a lambda can use them without capturing them. Cases share them, and
    // one even passes the same number twice.
    static int number;
    static float close;
    static std::uint32_t word, otherWord;
    static std::string text;
    static std::vector<wire::ListItem> items;
    static std::vector<wire::ExtInstrument> extItems;
    // The lists are static as well, so a second call would otherwise add to the items of the
    // first.
    items.clear();
    extItems.clear();
    // Even positions come from market 0 and odd ones from market 1: (0, 0), (1, 1), (0, 2) and so
    // on. Positions without a record are left out, so there are 30 items at most.
    for (int i = 0; i < 30; ++i)
        if (const auto* code = g_stockTable->GetMarketCodeRecord(i & 1, i))
            items.push_back(ItemOf(code));
    // Three times the same instrument, while the case that asks for their quotes has room for only
    // two.
    extItems.assign(3, ExtInstrumentOf(future));
    // The cases copy this view but not the characters, which is one more reason why the record
    // must stay in place.
    const std::string_view code = text::Field(share->code);
    // Several rooms are smaller than what is asked for, such as 300 records for 500 tick trades or
    // 10 entries for 40, so even an unchanged reply may hold more than fits. A decoder has to stop
    // where its span ends, whatever the body says.
    return {
        { "12", 0, [&p] { return p.RequestLogin("a", "b"); }, [&p] { p.DecodeLoginAccepted(); } },
        { "30", 0, [&p] { return p.RequestLoginAlt("a", "b"); }, [&p] { p.DecodeLoginAltReply(&number, &text, &number); } },
        { "13", 0, [&p] { return p.RequestServerInfo(); }, [&p] { p.DecodeLoginReply(); } },
        { "2", 0, [&p] { return p.RequestRemoteConfig(); }, [&p] { p.DecodeRemoteConfig(); } },
        { "10", 0, [&p] { return p.RequestCode10(); }, [&p] { p.DecodeCode10(); } },
        { "4062", 0, [&p] { return p.RequestSessionKeys(); }, [&p] { p.DecodeSessionKeys(); } },
        { "4059", 0, [&p] { return p.RequestPassInfo("a", 5.81f); }, [&p] { p.DecodePassInfo(&text); } },
        { "1102", 0, [&p] { return p.RequestCodeTableCount(0, MadeMarketDate); }, [&p] { p.DecodeCodeTableCount(); } },
        { "1104", 0, [&p] { return p.RequestCodeTablePage(0, 0); },
            [&p] {
                // A list that the decoder can enlarge needs no room of a fixed size. It is local,
                // so each round begins with an empty one.
                std::vector<wire::CodeListEntry> entries;
                p.DecodeCodeTablePage(&entries);
            } },
        { "16", 0, [&p] { return p.RequestFinanceBase(items); }, [&p] { p.DecodeFinanceBase(Room<CodeRecord>(20), {}); } },
        { "15", 0, [&p] { return p.RequestCapitalChangeBase(items); },
            [&p] { p.MergeCapitalChangeBase(&number, Room<CodeRecord>(20), {}); } },
        { "4", 0, [&p] { return p.RequestCode4(); }, [&p] { p.DecodeCode4(); } },
        { "1318", 0, [&p] { return p.RequestQuotes(items); }, [&p] { p.DecodeQuotes(Room<DeliveredQuote>(20)); } },
        { "1341", 0, [&p] { return p.RequestSortedPage(6, 14, 0, 80, 1); }, [&p] { p.DecodeQuoteList(Room<DeliveredListQuote>(80)); } },
        { "1319", 0, [&p] { return p.RequestOrderQueue(Room<wire::StampedItem>(3), true); },
            [&p] { p.DecodeOrderQueue(Room<DeliveredQueue>(5)); } },
        { "1390", 0, nullptr, [&p] { p.DecodeBatchCodeData(wire::TypeFlowHeaders); } },
        { "1395", 0, nullptr,
            [&p] {
                // New for each round, so that indexes from earlier bodies can't pile up.
                IndexList indexes;
                p.DecodeBatchCodeData(wire::TypeFlowRecords, &indexes, 10);
            } },
        { "1398", 0, nullptr, [&p] { p.DecodeBatchCodeData(wire::TypeFlowHistory); } },
        { "4029", 0, [&p] { return p.RequestCode4029(items); }, [&p] { p.DecodeCode4029(); } },
        { "1343", 0, [&p] { return p.RequestRanking(0, 10); },
            [&p] { p.DecodeRanking(std::span<RankingGroup, 9>(Room<RankingGroup>(9))); } },
        { "1309", 0, [&p, share] { return p.RequestMinuteData(share); },
            [&p, share] { p.DecodeMinuteData(share, Room<ZstMinuteRecord>(240)); } },
        { "4020", 0, [&p, share] { return p.RequestHistoryMinuteData(share, 20261224); },
            [&p, share] { p.DecodeHistoryMinuteData(share, Room<ZstMinuteRecord>(240), &close, 20261224); } },
        { "1306", 0, [&p, share] { return p.RequestIntradayAux1306(share); },
            [&p, share] { p.DecodeIntradayAux1306(share, Room<PriceVolumeRow>(100)); } },
        { "4024", 0, [&p, share] { return p.RequestCode4024(share, 20261224); },
            [&p, share] { p.DecodeCode4024(share, Room<PriceVolumeRow>(100), &close); } },
        { "1307", 0, [&p, share] { return p.RequestIntradayAux1307(share); },
            [&p] { p.DecodeIntradayAux1307(Room<ZstMinuteRecord>(240)); } },
        { "1308", 0, [&p, share] { return p.RequestIntradayAux1308(share); },
            [&p, share] { p.DecodeIntradayAux1308(share, Room<float>(240)); } },
        { "1322", 0, [&p, share] { return p.RequestIntradayAux1322(share); }, [&p, share] { p.DecodeIntradayAux1322(share); } },
        { "1380", 0, [&p, share] { return p.RequestIntradayAux1380(share); }, [&p] { p.DecodeIntradayAux1380(Room<ZstFlowRecord>(240)); } },
        { "1381", 0, [&p, share] { return p.RequestIntradayAux1381(share); }, [&p] { p.DecodeIntradayAux1381(Room<ZstFlowRecord>(240)); } },
        { "1385", 0, [&p, share] { return p.RequestIntradayAux1385(share); },
            [&p] { p.DecodeIntradayAux1385(Room<ZstAuctionRecord>(100)); } },
        { "1391", 0, [&p, share] { return p.RequestIntradayAux1391(share); },
            [&p] { p.DecodeIntradayAux1391(Room<FlowStatRecord>(240)); } },
        { "1392", 0, [&p, share] { return p.RequestIntradayAux1392(share); },
            [&p] { p.DecodeIntradayAux1392(Room<FlowStatRecord>(240)); } },
        { "1393", 0, [&p, share] { return p.RequestIntradayAux1393(share); },
            [&p] { p.DecodeIntradayAux1393(Room<FlowStatRecord>(240)); } },
        { "1394", 0, [&p, share] { return p.RequestIntradayAux1394(share); },
            [&p] { p.DecodeIntradayAux1394(Room<FlowStatRecord>(1).data()); } },
        { "4037", 0, [&p, share] { return p.RequestTradeDetail(share, 0, 1000); },
            [&p, share] { p.DecodeTradeDetail(share, Room<TickRecord>(500)); } },
        { "4021", 0, [&p, share] { return p.RequestHistoryTradeDetail(share, 20261224, 0, 1000); },
            [&p, share] { p.DecodeHistoryTradeDetail(share, Room<TickRecord>(1000), &close); } },
        { "4013", 0, [&p, share] { return p.RequestBidAskDetail(share, 0, 100); },
            [&p, share] { p.DecodeBidAskDetail(share, Room<BidAskDetailRecord>(100)); } },
        { "4023", 0, [&p, share] { return p.RequestHistoryBidAskDetail(share, 20261224, 0, 100); },
            [&p, share] { p.DecodeHistoryBidAskDetail(share, Room<BidAskDetailRecord>(50), &close); } },
        { "1360", 0, [&p, share] { return p.RequestCode1360(share, 0); }, [&p, share] { p.DecodeTickTradeState(share, &word); } },
        { "1361", 0, [&p, share] { return p.RequestTickTrades(share, 0, 500, true); },
            [&p, share] { p.DecodeTickTrades(share, Room<TickTradeRecord>(300), &word); } },
        { "1366", 0, [&p, share] { return p.RequestTickOrders(share, 0, 500, true); },
            [&p, share] { p.DecodeTickOrders(share, Room<TickOrderRecord>(300), &word); } },
        { "1321", 0, [&p, share] { return p.RequestBars(share, 0, 280, PeriodDay, 1) == 0; },
            [&p, share] { p.DecodeBars(share, Room<DayRecord>(280), PeriodDay, 0); } },
        { "4045", 0, [&p, share] { return p.RequestBarsDownload(share, 20260101, MadeMarketDate, PeriodDay); },
            [&p, share] { p.DecodeBarsDownload(share); } },
        { "4043", 0, [&p] { return p.RequestCode4043(20261224, 0, 30000, 10); },
            [&p] { p.DecodeCode4043(&number, &word, &otherWord, Room<char>(20000)); } },
        { "4044", 0, [&p, share] { return p.RequestExdayCache(share, 340); }, [&p] { p.DecodeExdayCache(); } },
        { "709", 0, [&p] { return p.RequestFileInfo("block_gn.dat"); }, [&p] { p.DecodeFileInfo(&number, &text); } },
        { "1721", 0, [&p] { return p.RequestFileChunk("block_gn.dat", 0); },
            [&p] {
                std::string data;
                p.DecodeFileChunk(&data);
            } },
        { "702", 0, [&p] { return p.RequestNoticeList(0, 0); }, [&p] { p.DecodeTextReply(&text); } },
        { "719", 0, [&p, code] { return p.RequestF10Categories(code, 1, 0); }, [&p] { p.DecodeF10Categories(); } },
        { "720", 0, [&p, code] { return p.RequestF10Text(code, 1, 0, "600000.txt", 0, 3000, 0); }, [&p] { p.DecodeF10Text(&text); } },
        { "1379", 0, [&p] { return p.RequestHostStatus(1, -1); }, [&p] { p.DecodeHostStatus(Room<DeepWarnRecord>(60)); } },
        { "4051", 0, [&p] { return p.RequestOnlineCount(); },
            [&p] {
                OnlineFigures figures;
                p.DecodeOnlineCount(&figures, &text);
            } },
        { "4080", 0, [&p, code] { return p.RequestRankingList(7, 0, 0, 80, code, "20260101", "20261225"); },
            [&p] { p.DecodeRankingList(Room<TitleRecord>(40), &number); } },
        { "4093", 0, [&p] { return p.RequestSignals(MadeMarketDate, 0); }, [&p] { p.DecodeSignals(Room<char>(5000), &word, &otherWord); } },

        { "9300", 1, [&p] { return p.RequestExtLogin(); }, [&p] { p.DecodeExtLogin(&text); } },
        { "9200", 1, [&p] { return p.RequestExt9200(); },
            [&p] {
                DsCodeHeader header;
                p.DecodeExt9200(&header);
            } },
        { "9204", 1, [&p] { return p.RequestExt9204(); }, [&p] { p.DecodeExt9204(); } },
        { "9205", 1, [&p] { return p.RequestExt9205(0, 500); },
            [&p] {
                std::vector<DsCodeRecord> rows;
                p.DecodeExt9205(&rows);
            } },
        { "9203", 1, [&p] { return p.RequestExt9203(0, 500); },
            [&p] {
                std::vector<DsTimeRecord> rows;
                p.DecodeExt9203(&rows);
            } },
        { "9211", 1, [&p] { return p.RequestExtQuotes(extItems); }, [&p] { p.DecodeExtQuotes(Room<wire::ExtInstrument>(2)); } },
        { "9210", 1, [&p, future] { return p.RequestExt9210(future); },
            [&p] { p.DecodeExt9210(Room<QuoteRecord>(1).data(), Room<DsQuoteExtraRecord>(1).data()); } },
        { "9212", 1, [&p, future] { return p.RequestExtTradeDetail(future, 0, 1000); },
            [&p] { p.DecodeExtTradeDetail(Room<TickRecord>(500)); } },
        { "9224", 1, [&p, future] { return p.RequestExtTickChartData(future, 20261224, 0, 1000); },
            [&p] { p.DecodeExtTickChartData(Room<TickRecord>(500), &close, &word); } },
        { "9227", 1, [&p, future] { return p.RequestExtMinuteData(future); },
            [&p, future] { p.DecodeExtMinuteData(future, Room<ZstMinuteRecord>(200), nullptr, 0, 0); } },
        { "9228", 1, [&p, future] { return p.RequestExtHistoryMinuteData(future, 20261224); },
            [&p, future] {
                // The room of 200 records is smaller than the 240 passed at the end, so the span
                // has to be the limit for what is written.
                p.DecodeExtHistoryMinuteData(future, Room<ZstMinuteRecord>(200), &close, 20261224, &g_sessionTables[0], 240);
            } },
        { "9215", 1, [&p, future] { return p.RequestExtBars(future, PeriodDay, 1, 0, 280) == 0; },
            [&p, future] { p.DecodeExtBars(future, Room<DayRecord>(280), PeriodDay, 0); } },
        { "9229", 1, [&p, future] { return p.RequestExtBarsDownload(future, 20260101, MadeMarketDate, PeriodDay); },
            [&p, future] { p.DecodeExtBarsDownload(future); } },
        { "9217", 1, [&p, future] { return p.RequestExt9217(future); }, [&p] { p.DecodeExt9217(Room<PriceVolumeRow>(100)); } },
        { "9218", 1, [&p, future] { return p.RequestExt9218(future, 0, 40); }, [&p] { p.DecodeExt9218(Room<BrokerEntry>(10), {}); } },
        { "9420", 1, [&p] { return p.RequestExt9420(1); }, [&p] { p.DecodeExt9420(Room<BrokerQueueRecord>(200)); } },
        { "9225", 1, [&p] { return p.RequestExt9225(31, 10); },
            [&p] { p.DecodeExt9225(std::span<RankingGroup, 9>(Room<RankingGroup>(9))); } },
        { "9304", 1, [&p] { return p.RequestExt9304("x"); }, [&p] { p.DecodeExt9304(&number, &text); } },
        { "9305", 1, [&p] { return p.RequestExt9305("x", 0); },
            [&p] {
                std::string data;
                p.DecodeExt9305(&data);
            } },
        { "9402", 1, [&p] { return p.RequestExtRankingList(11, 0, 0, 80, "", "", ""); },
            [&p] { p.DecodeExtRankingList(Room<TitleRecord>(40), &number); } },
    };
}

// Changes what a real reply could never be changed into by accident, and what it could.
std::string Mutate(std::string body, std::mt19937& random)
{
    // Gives 0 to end - 1, and 0 for an end of 0, where the remainder would be a division by zero.
    const auto below = [&](size_t end) { return end ? random() % end : 0; };
    // Makes one to six changes, one on top of the other. It stops early once a cut or an erasure
    // has left nothing, since the changes below need a byte to begin at.
    for (auto left = 1 + below(6); left > 0 && !body.empty(); --left) {
        const size_t at = below(body.size());
        switch (below(7)) {
        case 0: body[at] = static_cast<char>(random()); break;
        // The shift binds tighter than the exclusive or, so exactly one bit flips: 0x10 with a
        // shift by 3 becomes 0x18.
        case 1: body[at] = static_cast<char>(body[at] ^ 1 << below(8)); break;
        // Keeps only what lies before the position. Position 0 empties the body and thereby ends
        // the loop.
        case 2: body.resize(at); break;
        // Puts in one to nine copies of a single byte, which moves all that follows away from
        // where a decoder expects it.
        case 3: body.insert(at, 1 + below(9), static_cast<char>(random())); break;
        // May ask for more bytes than are left, in which case the string erases up to its end.
        case 4: body.erase(at, 1 + below(20)); break;
        // Read as a signed 32-bit number, the four bytes are -1 or a very large positive value.
        // Near the end fewer than four bytes are replaced, so the body grows: at position 8 of 10,
        // two bytes go and four come, which makes 12.
        case 5: body.replace(at, 4, std::string(4, below(2) ? '\xFF' : '\x7F')); break;
        // Whatever 16-bit number a decoder reads at the start becomes 65535 if unsigned. A body of
        // one byte has just that byte changed.
        case 6: std::fill_n(body.begin(), std::min<size_t>(body.size(), 2), '\xFF'); break;
        }
    }
    // Insertions and replacements near the end may have made the body longer than a reply can be,
    // and the test copies all of it into the reply's buffer.
    body.resize(std::min(body.size(), wire::MaxReplyBody));
    return body;
}

std::string RandomBody(std::mt19937& random)
{
    // Upper limits, not lengths: one is drawn first and then a length from 0 up to it, so a limit
    // of 7 gives 0 to 7 bytes. Short bodies thus come up far more often than with a single draw
    // over the whole range.
    constexpr size_t Sizes[] = { 0, 1, 2, 7, 40, 400, 6000, wire::MaxReplyBody };
    std::string body(random() % (Sizes[random() % std::size(Sizes)] + 1), '\0');
    // In about half of the bodies some three quarters of the bytes are zero, which makes small
    // numbers likelier than pure noise does.
    const bool isSparse = random() % 2;
    for (char& byte : body)
        byte = isSparse && random() % 4 ? '\0' : static_cast<char>(random());
    return body;
}

} // namespace

// Nothing that a decoder returns is checked. The test fails if a real request gets no reply, or if
// a decoder crashes or a sanitizer stops the program.
TEST(DecoderFuzz, SurvivesWhateverAHostSends)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort(), market.host.SecondPort());
    ASSERT_TRUE(session.Connect(0));
    ASSERT_TRUE(session.Connect(1));
    auto* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(share);
    auto* future = g_stockTable->GetDsRecord(FirstExtendedIndex);
    ASSERT_TRUE(future);

    // The variable sets the rounds per case for longer or shorter runs. Text that is no number
    // counts as 0, which leaves just the real requests.
    const char* const wanted = std::getenv("FUZZ_ROUNDS");
    const int rounds = wanted ? std::atoi(wanted) : 150;
    // The fixed seed repeats the same sequence in each run. All cases draw from this one
    // generator, so adding a case or changing the rounds alters the bodies of the cases after it.
    std::mt19937 random(20240718);
    for (auto& [name, channel, request, decode] : Cases(share, future)) {
        SCOPED_TRACE(name);
        std::string real;
        // A case without a request passes at once and keeps real empty. A request that fails is
        // reported, but its decoder still gets the random bodies.
        EXPECT_TRUE(!request
            || session.Ask(
                request, [&, channel = channel] { real.assign(g_replies[channel].body, g_replies[channel].Length()); }, 10000));
        auto& reply = g_replies[channel];
        for (int round = 0; round < rounds; ++round) {
            // With a real reply, rounds 0, 3, 6 and so on use random bodies and the others changed
            // copies: 50 and 100 of 150. Mutate takes its body by value, so changes don't add up
            // from round to round.
            const auto body = !real.empty() && round % 3 ? Mutate(real, random) : RandomBody(random);
            // Behind the body lies what may not be read.
            std::memset(reply.body, 0x7F, sizeof reply.body);
            std::memcpy(reply.body, body.data(), body.size());
            // Tells the decoder where the body ends, so it has to match the bytes just copied.
            reply.header.unpackedLength = static_cast<std::uint16_t>(body.size());
            // Set again in each round, so that nothing a decoder may have left here reaches the
            // next one.
            reply.isPlain = false;
            decode();
        }
    }
}
