// The terminal's links against a whole quote host: signing in, every kind of data, and what happens when the host goes.

#include "data/ids/Messages.h"
#include "data/quote/HostFileDownload.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "services/ProxyHost.h"
#include "tests/data/quote/Session.h"
#include "tests/data/quote/TestPeers.h"

namespace
{

wire::ListItem Item(int market, std::string_view code)
{
    // The code field starts out as zeros and gets no terminator of its own: six characters may
    // fill it, and a longer code is cut to its size.
    wire::ListItem item { static_cast<std::uint8_t>(market), {} };
    code.copy(item.code, sizeof item.code);
    return item;
}

// One market and its host serve the whole suite, while each test makes its own session. The
// behaviour is put back after each test, because the next one uses the same host.
class LiveSession : public testing::Test
{
protected:
    static void SetUpTestSuite() { s_market = std::make_unique<CTestMarket>(); }
    static void TearDownTestSuite() { s_market.reset(); }
    void TearDown() override { Host().SetBehaviour({}); }
    static CQuoteHost& Host() { return s_market->host; }

    // The quote of a share as it is in the host's market.
    static QuoteRecord Truth(int market, std::string_view code)
    {
        const auto board = Host().Market().Board();
        const auto* day = board->Find(market, code);
        // An unknown code gives a record of zeros, so a comparison with a real price fails instead
        // of reading through a null pointer.
        return day ? board->QuoteOf(*day) : QuoteRecord {};
    }
    static bool ReadsQuotes(CTestSession& session, int milliseconds = 60000)
    {
        const wire::ListItem items[] = { Item(Shanghai, "600000"), Item(Shenzhen, "000001") };
        DeliveredQuote quotes[10];
        int count = 0;
        // No quotes at all is a good answer too, because the host leaves out what has not changed
        // since it was last asked. Only a missing reply or a first price that is not positive
        // counts as a failure.
        return session.Ask([&] { return g_quoteProtocol->RequestQuotes(items); }, [&] { count = g_quoteProtocol->DecodeQuotes(quotes); },
                   milliseconds)
            && (count == 0 || quotes[0].quote.last > 0);
    }

    static std::unique_ptr<CTestMarket> s_market;
};
std::unique_ptr<CTestMarket> LiveSession::s_market;

} // namespace

TEST_F(LiveSession, BringsQuotesIntoTheStockTable)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    EXPECT_EQ(g_nHostToday, MadeMarketDate);
    EXPECT_TRUE(g_bHqConnected);

    const wire::ListItem items[] = { Item(Shanghai, "600000"), Item(Shenzhen, "399001"), Item(Shanghai, "999999"),
        Item(Shenzhen, "000001") };
    std::vector<DeliveredQuote> quotes(80);
    ASSERT_TRUE(session.Ask([&] { return g_quoteProtocol->RequestQuotes(items); }, [&] { g_quoteProtocol->DecodeQuotes(quotes); }));
    for (const auto& item : items) {
        const std::string code(item.code, sizeof item.code);
        const auto truth = Truth(item.market, code);
        QuoteRecord quote {};
        // The values are read from the stock table and not from the decoded rows, so this also
        // covers that decoding stores the quotes there.
        ASSERT_TRUE(g_stockTable->GetQuoteByCode(&quote, code, item.market)) << code;
        EXPECT_GT(quote.last, 0) << code;
        EXPECT_FLOAT_EQ(quote.last, truth.last) << code;
        EXPECT_FLOAT_EQ(quote.high, truth.high) << code;
        EXPECT_FLOAT_EQ(quote.prevClose, truth.prevClose) << code;
        EXPECT_EQ(+quote.volume, truth.volume) << code;
        EXPECT_FLOAT_EQ(quote.bid[1], truth.bid[1]) << code;
        EXPECT_EQ(+quote.askVolume[2], truth.askVolume[2]) << code;
    }

    // Asked again, the host sends only what has changed: nothing while its clock stands, everything later.
    int count = -1;
    const auto again = [&] {
        return session.Ask([&] { return g_quoteProtocol->RequestQuotes(items); }, [&] { count = g_quoteProtocol->DecodeQuotes(quotes); });
    };
    ASSERT_TRUE(again());
    EXPECT_EQ(count, 0);
    // The time is given in seconds of the day: 36000 + 300 is 10:05. The pause that follows is
    // needed because the host would otherwise still answer from its old board.
    Host().Clock().Set(MadeMarketDate, 10 * 3600 + 300, 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(1100)); // a board lives for a second
    ASSERT_TRUE(again());
    EXPECT_GT(count, 0);

    // A list shows the newer price but not the whole book, which is still to come.
    Host().Clock().Set(MadeMarketDate, 10 * 3600 + 600, 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    std::vector<DeliveredListQuote> listed(10);
    ASSERT_TRUE(session.Ask([&] { return g_quoteProtocol->RequestQuoteList(items); }, [&] { g_quoteProtocol->DecodeQuoteList(listed); }));
    // If the short list quote were taken for the full one, this request would count the
    // instruments as current at 10:10 and the count would be 0.
    ASSERT_TRUE(again());
    EXPECT_GT(count, 0);
}

TEST_F(LiveSession, FetchesTheCodeTablesPageByPage)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    auto& protocol = *g_quoteProtocol;
    for (const int market : { Shenzhen, Shanghai }) {
        // The page count starts at 1 only to let the loop below begin.
        int total = 0, came = 1;
        ASSERT_TRUE(session.Ask(
            [&] { return protocol.RequestCodeTableCount(market, MadeMarketDate); }, [&] { total = protocol.DecodeCodeTableCount(); }));
        ASSERT_GE(total, 100);
        std::vector<wire::CodeListEntry> entries;
        // The number received so far is also where the next page starts. A page without entries
        // ends the loop, so a host that sends too little leads to the failed size check below and
        // not to an endless loop.
        for (int received = 0; received < total && came > 0; received += came)
            ASSERT_TRUE(session.Ask(
                [&] { return protocol.RequestCodeTablePage(market, received); }, [&] { came = protocol.DecodeCodeTablePage(&entries); }));
        ASSERT_EQ(entries.size(), static_cast<size_t>(total));
        for (const auto& entry : entries) {
            CodeRecord record {};
            // Each entry is unpacked and then compared with the record the stock table has for the
            // same code, so name and decimals must survive the way over the wire.
            ASSERT_TRUE(UnpackCodeListEntry(entry, record));
            const auto* known = g_stockTable->FindCodeRecord(text::Field(record.code), market);
            ASSERT_TRUE(known) << record.code;
            EXPECT_EQ(text::Field(record.name), text::Field(known->name)) << record.code;
            EXPECT_EQ(+record.decimals, +known->decimals) << record.code;
            EXPECT_NE(record.pinyin[0], 0) << record.code;
        }
    }
    wire::CodeListEntry bad {};
    std::memcpy(bad.code, "../../", sizeof bad.code);
    CodeRecord record {};
    EXPECT_FALSE(UnpackCodeListEntry(bad, record)); // codes become file names
}

TEST_F(LiveSession, BringsTheExtendedMarketsFromTheSecondHost)
{
    CTestSession session(Host().MainPort(), Host().SecondPort());
    ASSERT_TRUE(session.Connect(0));
    ASSERT_TRUE(session.Connect(1));
    auto& protocol = *g_quoteProtocol;
    std::vector<DsCodeRecord> rows;
    int came = 1;
    // Rows are appended page by page, and their number is the start of the next request. No total
    // is asked for; the first empty page ends the loop.
    while (came > 0)
        ASSERT_TRUE(session.Ask([&] { return protocol.RequestExt9205(static_cast<std::uint32_t>(rows.size()), 500); },
            [&] { came = protocol.DecodeExt9205(&rows); }));
    ASSERT_GT(rows.size(), 10u);

    const auto* code = g_stockTable->FindDsRecord(rows[0].market, text::Field(rows[0].code));
    ASSERT_TRUE(code) << rows[0].code;
    QuoteRecord quote {};
    ASSERT_TRUE(session.Ask([&] { return protocol.RequestExt9210(code); }, [&] { protocol.DecodeExt9210(&quote, nullptr); }));
    EXPECT_GT(quote.last, 0);
    // The decoder has to store the price in the stock table as well as in the record handed to it.
    EXPECT_FLOAT_EQ(g_stockTable->GetLastPrice(code), quote.last);

    std::vector<ZstMinuteRecord> minutes(240);
    std::vector<DayRecord> bars(100);
    int count = 0;
    ASSERT_TRUE(session.Ask(
        [&] { return protocol.RequestExtMinuteData(code); }, [&] { count = protocol.DecodeExtMinuteData(code, minutes, nullptr, 0, 0); }));
    EXPECT_GT(count, 0);
    // The bar requests return 0 when something was sent, so the result is compared before Ask
    // takes it for a success.
    ASSERT_TRUE(session.Ask([&] { return protocol.RequestExtBars(code, PeriodDay, 1, 0, 50) == 0; },
        [&] { count = protocol.DecodeExtBars(code, bars, PeriodDay, -1); }));
    EXPECT_GT(count, 0);
    EXPECT_GT(bars[0].close, 0);

    // Given a buffer for the bars, the request can be served from what was kept earlier. It then
    // returns their number, sends nothing and leaves no reply to wait for.
    const auto askForDays = [&] { return protocol.RequestExtBars(code, PeriodDay, 1, 0, 50, bars); };
    ASSERT_TRUE(session.Ask([&] { return askForDays() == 0; }, [&] { protocol.DecodeExtBars(code, bars, PeriodDay, 0); }));
    EXPECT_GT(askForDays(), 0) << "they are kept";
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(code, &quote, nullptr, &extra);
    // Moving the date of the quote on by one day makes the kept bars outdated, so the same call
    // has to go to the host again and returns 0.
    extra.date = AddDays(extra.date, 1);
    g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
    EXPECT_TRUE(session.Ask([&] { return askForDays() == 0; }, [] {})) << "the day that ran when they were kept is over";
}

TEST_F(LiveSession, AWeekHoldsAllThatItsDaysTraded)
{
    CTestSession session(Host().MainPort(), Host().SecondPort());
    ASSERT_TRUE(session.Connect(0));
    ASSERT_TRUE(session.Connect(1));
    auto& protocol = *g_quoteProtocol;
    // The first pair fixes the type of the list, which lets the others be plain braces. Both hosts
    // are covered: 47 and 31 are asked of the second, 0 and 1 of the main one.
    for (const auto& [market, name] :
        { std::pair(47, "IFL0"), { 31, "00001" }, { 1, "204001" }, { 1, "010107" }, { 0, "030001" }, { 0, "000001" } }) {
        const CodeRecord* code = g_stockTable->FindCodeRecord(name, market);
        ASSERT_TRUE(code) << name;
        const auto read = [&](int period) {
            std::vector<DayRecord> bars(30);
            int count = 0;
            // Markets above Shanghai have their own requests and decoders. Both branches leave the
            // number of bars in count.
            if (code->market > Shanghai)
                EXPECT_TRUE(session.Ask([&] { return protocol.RequestExtBars(code, period, 1, 0, 30) == 0; },
                    [&] { count = protocol.DecodeExtBars(code, bars, period, -1); }));
            else
                EXPECT_TRUE(session.Ask([&] { return protocol.RequestBars(code, 0, 30, period, 1, {}) == 0; },
                    [&] { count = protocol.DecodeBars(code, bars, period, -1); }));
            // Cutting the buffer to the decoded count matters for what follows, which takes the
            // end of the vector for the newest bar.
            bars.resize(static_cast<size_t>(count));
            return bars;
        };
        const std::vector<DayRecord> days = read(PeriodDay), weeks = read(PeriodWeek);
        ASSERT_GE(weeks.size(), 4u);
        // The last three weeks need at most some fifteen of the thirty days read, so their days
        // are complete. Each week also looks at the one before it, for which the four weeks
        // asserted above suffice.
        for (size_t i = weeks.size() - 3; i < weeks.size(); ++i) {
            double traded = 0;
            for (const DayRecord& day : days)
                traded += day.date > weeks[i - 1].date && day.date <= weeks[i].date ? day.volume : 0;
            EXPECT_GT(traded, 0);
            // The sums must agree exactly, so a volume that lost digits or its unit on the way is
            // noticed. The period is passed along because the volume is read from the bar with
            // regard to it.
            EXPECT_EQ(GetBarVolume(code, weeks[i], PeriodWeek), traded) << name << " " << +weeks[i].date;
        }
    }
}

TEST_F(LiveSession, SortsPagesAndListsOnTheHost)
{
    for (const auto offer : { HostOffer::Plain, HostOffer::Ticks }) {
        HostBehaviour behaviour;
        behaviour.offer = offer;
        // The behaviour is set before the session connects, as the options checked below are
        // learned from the host during the sign-in.
        Host().SetBehaviour(behaviour);
        CTestSession session(Host().MainPort());
        ASSERT_TRUE(session.Connect());
        EXPECT_EQ(g_HostOptions.secondCodeSet, offer == HostOffer::Ticks);

        constexpr int Shares = 6, RiseColumn = 14, Descending = 1;
        std::vector<DeliveredListQuote> rows(80);
        int count = 0;
        ASSERT_TRUE(session.Ask([&] { return g_quoteProtocol->RequestSortedPage(Shares, RiseColumn, 0, 40, Descending); },
            [&] { count = g_quoteProtocol->DecodeQuoteList(rows); }));
        ASSERT_EQ(count, 40);
        const auto rise = [&](int row) {
            // The ratio of last price to previous close orders shares just as their rise in per
            // cent does: 10.5 after 10 gives 1.05, a rise of 5%.
            return rows[static_cast<size_t>(row)].quote.last / rows[static_cast<size_t>(row)].quote.prevClose;
        };
        // Neighbours may differ by 0.00001 in the wrong direction, which leaves room for rounding
        // between shares that rose equally.
        for (int row = 1; row < count; ++row)
            EXPECT_GE(rise(row - 1) + 1e-5f, rise(row)) << row;

        const wire::ListItem items[] = { Item(Shanghai, "601398"), Item(Shenzhen, "000001") };
        ASSERT_TRUE(
            session.Ask([&] { return g_quoteProtocol->RequestQuoteList(items); }, [&] { count = g_quoteProtocol->DecodeQuoteList(rows); }));
        ASSERT_EQ(count, 2);
        // A list comes back in the order in which it was asked for, unlike the sorted page before
        // it.
        EXPECT_STREQ(rows[0].code, "601398");
        EXPECT_FLOAT_EQ(rows[0].quote.last, Truth(Shanghai, "601398").last);
    }
}

TEST_F(LiveSession, BringsOneInstrumentsDayAndItsPast)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    auto& protocol = *g_quoteProtocol;
    const auto* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(share);
    const auto truth = Truth(Shanghai, "600000");

    std::vector<ZstMinuteRecord> minutes(240);
    int count = 0;
    ASSERT_TRUE(session.Ask([&] { return protocol.RequestMinuteData(share); }, [&] { count = protocol.DecodeMinuteData(share, minutes); }));
    ASSERT_GE(count, 30);
    // The last minute and the quote need not stem from the same instant, so the price may be off
    // by 2%.
    EXPECT_NEAR(minutes[static_cast<size_t>(count) - 1].price, truth.last, truth.last * 0.02);

    std::vector<TickRecord> ticks(1000);
    ASSERT_TRUE(session.Ask(
        [&] { return protocol.RequestTradeDetail(share, 0, 1000); }, [&] { count = protocol.DecodeTradeDetail(share, ticks); }));
    ASSERT_GT(count, 0);
    // Ticks hold the price as a whole number of thousandths: 10.25 would be 10250. The newest tick
    // is the last one and has to match the quote.
    EXPECT_EQ(+ticks[static_cast<size_t>(count) - 1].price, std::lround(truth.last * 1000));

    std::vector<PriceVolumeRow> prices(800);
    ASSERT_TRUE(session.Ask(
        [&] { return protocol.RequestIntradayAux1306(share); }, [&] { count = protocol.DecodeIntradayAux1306(share, prices); }));
    // The volumes at the single prices add up to that of the day, summed in 64 bits. The tolerance
    // is 1% and 5 more: for 10000 traded, up to 105.
    std::int64_t traded = 0;
    for (int i = 0; i < count; ++i)
        traded += prices[static_cast<size_t>(i)].volume;
    EXPECT_NEAR(static_cast<double>(traded), truth.volume, truth.volume * 0.01 + 5);

    std::vector<DayRecord> bars(100);
    // Each period goes through its own request, and the checks are the same for all twelve:
    // something must come, low and high must enclose open and close, and the newest bar must end
    // at the current price.
    for (const int period : { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11 }) {
        ASSERT_TRUE(session.Ask([&] { return protocol.RequestBars(share, 0, 50, period, 1) == 0; },
            [&] { count = protocol.DecodeBars(share, bars, period, -1); }));
        EXPECT_GT(count, 0) << period;
        for (int i = 0; i < count; ++i) {
            const auto& bar = bars[static_cast<size_t>(i)];
            // A thousandth is allowed for the rounding of the prices, which are compared as
            // floats.
            EXPECT_TRUE(bar.low > 0 && bar.low <= bar.open + 1e-3f && bar.low <= bar.close + 1e-3f && bar.high + 1e-3f >= bar.open
                && bar.high + 1e-3f >= bar.close)
                << "period " << period << ", bar " << i;
        }
        EXPECT_NEAR(bars[static_cast<size_t>(count) - 1].close, truth.last, 0.006) << period;
    }
}

TEST_F(LiveSession, BringsAllThatIsKnownOfACompanyInOneText)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    std::string found, since;
    int length = 0;
    ASSERT_TRUE(session.Ask(
        [] { return g_quoteProtocol->RequestF10Search("600000", 0); }, [&] { length = g_quoteProtocol->DecodeTextReply(&found); }));
    ASSERT_TRUE(session.Ask(
        [] { return g_quoteProtocol->RequestF10Download("600000", 0, 20260101); }, [&] { g_quoteProtocol->DecodeTextReply(&since); }));
    EXPECT_NE(found.find("600000"), std::string::npos);
    // The decoder returns the length of the text it has stored.
    EXPECT_EQ(found.size(), static_cast<size_t>(length));
    // Here both requests lead to the same text; the start date given to the second one takes
    // nothing away.
    EXPECT_EQ(since, found);
}

TEST_F(LiveSession, FetchesWholeFilesOnly)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    const auto path = s_market->UserFile("fetched.dat");
    // Runs one download to its end: the information first, then chunks for as long as the step
    // says More. It returns the step at which the download stopped.
    const auto fetch = [&](std::string_view name) {
        CHostFileDownload download(name, path);
        // The step starts as Broken, so an information request that gets no reply ends as a failed
        // download and fetches no chunk.
        auto step = CHostFileDownload::Step::Broken;
        session.Ask([&] { return download.RequestInfo(); }, [&] { step = download.OnInfo(); });
        while (step == CHostFileDownload::Step::More)
            if (!session.Ask([&] { return download.RequestChunk(); }, [&] { step = download.OnChunk(); }))
                return CHostFileDownload::Step::Broken;
        return step;
    };
    using Step = CHostFileDownload::Step;
    EXPECT_EQ(fetch("no such file"), Step::Missing);
    EXPECT_EQ(fetch("../../etc/passwd"), Step::Missing);

    // The old content is there to show that a transfer cut short leaves the file as it was. Only a
    // complete one may replace it.
    files::Replace(path, "what was there before");
    HostBehaviour cut;
    cut.cutFile = "*";
    Host().SetBehaviour(cut);
    EXPECT_EQ(fetch("block_gn.dat"), Step::Broken);
    EXPECT_EQ(files::Read(path), "what was there before");
    Host().SetBehaviour({});
    EXPECT_EQ(fetch("block_gn.dat"), Step::Stored);
    EXPECT_GT(files::GetSize(path), 100u);
    // Asked for a third time, the host's file is found equal to the stored one, and no chunk is
    // fetched.
    EXPECT_EQ(fetch("block_gn.dat"), Step::Current);
}

TEST_F(LiveSession, ComesBackWhenTheHostWasAwayAndGoesOn)
{
    CTestSession session(Host().MainPort(), Host().SecondPort());
    ASSERT_TRUE(session.Connect(0));
    const wire::ListItem listed[] = { Item(Shanghai, "600000") };
    std::vector<DeliveredListQuote> quotes(1);
    const CodeRecord* bank = g_stockTable->FindCodeRecord("600000", Shanghai);
    const auto fetchQuote = [&] {
        return session.Ask([&] { return g_quoteProtocol->RequestQuoteList(listed); }, [&] { g_quoteProtocol->DecodeQuoteList(quotes); });
    };
    EXPECT_TRUE(fetchQuote());
    ASSERT_TRUE(session.Connect(1));
    // The quote came over the main link, so connecting the second one may not make it old.
    EXPECT_TRUE(IsQuoteFresh(bank)) << "it came over the other link";
    for (int round = 1; round <= 2; ++round) {
        Host().DropLinks();
        // Connect has restored each link once already, so the counts must be 2 after the first
        // round and 3 after the second.
        ASSERT_TRUE(session.RunUntil([&] { return session.restored[0] == 1 + round && session.restored[1] == 1 + round; })) << round;
        // A quote from before the break may have been overtaken meanwhile. It counts as fresh
        // again only after it has been fetched over the restored link.
        EXPECT_FALSE(IsQuoteFresh(bank)) << "it came before the break";
        EXPECT_TRUE(fetchQuote());
        EXPECT_TRUE(IsQuoteFresh(bank));
        EXPECT_TRUE(ReadsQuotes(session));
    }
    EXPECT_EQ(session.offline, 0);

    // A host that says nothing for 50 seconds counts as gone.
    for (int second = 0; second <= 50; ++second)
        session.supervisor.OnTimer(CLinkSupervisor::IdleTimer);
    EXPECT_FALSE(g_bHqConnected);
    // The fourth restoration follows the one by Connect and the two rounds above.
    EXPECT_TRUE(session.RunUntil([&] { return session.restored[0] == 4; }));
}

TEST_F(LiveSession, LivesThroughDamagedCutAndWildReplies)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    const auto with = [](auto change) {
        HostBehaviour behaviour;
        change(behaviour);
        return behaviour;
    };
    // The first three change only how valid replies are sent. The others spoil the replies to
    // quote requests or close the link, from which the session has to recover by itself.
    const std::pair<const char*, HostBehaviour> faults[] = {
        { "in pieces", with([](HostBehaviour& host) { host.pieceSize = 7; }) },
        { "always packed", with([](HostBehaviour& host) { host.packing = Packing::Always; }) },
        { "never packed", with([](HostBehaviour& host) { host.packing = Packing::Never; }) },
        { "cut", with([](HostBehaviour& host) { host.cutType = wire::TypeQuotes; }) },
        { "damaged", with([](HostBehaviour& host) { host.damagedType = wire::TypeQuotes; }) },
        { "oversized", with([](HostBehaviour& host) { host.oversizedType = wire::TypeQuotes; }) },
        { "wild count", with([](HostBehaviour& host) { host.wildCountType = wire::TypeQuotes; }) },
        { "closed after two", with([](HostBehaviour& host) { host.closeAfter = 6; }) },
    };
    for (const auto& [name, behaviour] : faults) {
        SCOPED_TRACE(name);
        // The breaks caused by one entry would otherwise slow down the connecting for the next.
        ResetConnectThrottle();
        Host().SetBehaviour(behaviour);
        for (int i = 0; i < 3; ++i)
            ReadsQuotes(session, 300); // whatever comes of it
        Host().SetBehaviour({});
        // The host behaves normally again by now, so a broken link must come back through the
        // timers. An unbroken one meets the condition at once.
        ASSERT_TRUE(session.RunUntil([&] { return g_bHqConnected && session.Link(0).IsStarted(); }));
        // Requests that never got an answer would still count as waiting and could keep the link
        // from taking new ones.
        session.Link(0).SetQueueLength(0);
        // One attempt may still fall into the time of recovery, so the reading is repeated until
        // it succeeds or the time runs out.
        EXPECT_TRUE(session.RunUntil([&] { return ReadsQuotes(session, 2000); }));
    }
    EXPECT_EQ(session.offline, 0);
}

TEST_F(LiveSession, BringsTheStatusQuotesOverABusyLinkToo)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    g_state.statusCodes[0] = { Shanghai, "999999" };
    int shown = 0;
    g_quoteProtocol->events.statusQuotesChanged = [&] { ++shown; };
    HostBehaviour slow;
    slow.delayMilliseconds = 100;
    Host().SetBehaviour(slow);
    // With answers delayed by 100 milliseconds this request is still open when the refresh timer
    // fires. The tag is set only for this one statement.
    ASSERT_TRUE(Ask({ .tag = 100 })->RequestOnlineCount());
    session.supervisor.OnTimer(CLinkSupervisor::RefreshTimer); // the link refuses a request in the background
    // The status quotes refused at first are asked for again by the timers that this RunUntil
    // fires, and their arrival calls the event above.
    EXPECT_TRUE(session.RunUntil([&] { return shown > 0; }, 10000));
    g_state.statusCodes[0] = {};
}

TEST_F(LiveSession, AsksForALoginWhenTheHostNoLongerAcceptsTheOldOne)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    HostBehaviour refusing;
    refusing.loginRefusal = "closed";
    Host().SetBehaviour(refusing);
    Host().DropLinks();
    // The host's own words have to reach the user, so the text of the refusal is compared and not
    // just the fact.
    EXPECT_TRUE(session.RunUntil([&] { return session.loginAsked == "closed"; }));
    EXPECT_FALSE(g_bHqConnected);
    // Running the messages a little longer would bring out an attempt already under way. The link
    // must stay down until someone signs in.
    session.windows.RunFor(100);
    EXPECT_FALSE(session.Link(0).IsStarted());
}

TEST_F(LiveSession, AFullHostIsTriedAgainWhileNobodyIsThere)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    // With nobody at the terminal a question for the login would remain unanswered, so the
    // supervisor has to go on trying by itself.
    g_shell.isUserThere = [] { return false; };
    HostBehaviour full;
    full.refusesService = true;
    Host().SetBehaviour(full);
    Host().DropLinks();
    // The refusal is reported as going offline once, and only after that does the host accept
    // again. The restoration below is the second, after the one by Connect.
    EXPECT_TRUE(session.RunUntil([&] { return session.offline == 1; }));
    Host().SetBehaviour({});
    EXPECT_TRUE(session.RunUntil([&] { return session.restored[0] == 2; }));
    EXPECT_EQ(session.loginAsked, "");
    g_shell.isUserThere = {};
}

TEST_F(LiveSession, ASecondHostThatDeclinesIsTriedAgainLater)
{
    CTestSession session(Host().MainPort(), Host().SecondPort());
    ASSERT_TRUE(session.Connect(1));
    HostBehaviour full;
    full.loginRefusal = "full";
    Host().SetBehaviour(full);
    // The count is taken before the links drop, so the wait is for a login of the new attempt.
    // That the link is not started then shows that the refusal has been dealt with.
    const int logins = Host().RequestCount(wire::ExtLogin);
    Host().DropLinks();
    EXPECT_TRUE(session.RunUntil([&] { return Host().RequestCount(wire::ExtLogin) > logins && !session.Link(1).IsStarted(); }));
    EXPECT_FALSE(g_bDsConnected);
    // A state other than none means that a further attempt is still to come, although the link is
    // down now.
    EXPECT_NE(g_reconnectState[1], ReconnectNone);
}

TEST_F(LiveSession, GoesThroughAProxyAndARelay)
{
    CProxyHost proxy("ann:secret", true), relay;
    // The callback runs while the relay serves a link, outside the test's own flow, so the port is
    // kept in an atomic.
    std::atomic<int> relayedTo = 0;
    relay.onLink = [&](const std::string&, int port) { relayedTo = port; };
    ASSERT_TRUE(proxy.Start() && relay.Start());
    g_ProxySettings = {};
    // Both are switched on: the proxy leads to the relay, and the relay to the host.
    g_ProxySettings.hasProxy = g_ProxySettings.useRelay = 1;
    g_ProxySettings.sockType = 1;
    g_ProxySettings.proxyPort = proxy.GetPort();
    g_ProxySettings.relayCount = 1;
    g_ProxySettings.relayPort[0] = relay.GetPort();
    text::SetField(g_ProxySettings.proxyAddress, "127.0.0.1");
    text::SetField(g_ProxySettings.proxyUser, "ann");
    text::SetField(g_ProxySettings.proxyPassword, "secret");
    text::SetField(g_ProxySettings.relayAddress[0], "127.0.0.1");
    {
        // The session lives in an inner block, so its links are closed before the settings for the
        // way are cleared.
        CTestSession session(Host().MainPort());
        ASSERT_TRUE(session.Connect());
        EXPECT_TRUE(ReadsQuotes(session));
        // The reconnect has to take the same way again, including signing in at the proxy.
        Host().DropLinks();
        EXPECT_TRUE(session.RunUntil([&] { return session.restored[0] == 2; }));
        EXPECT_TRUE(ReadsQuotes(session));
    }
    // The relay was told the port of the main host, which shows that the link really went through
    // it.
    EXPECT_EQ(relayedTo, Host().MainPort());
    g_ProxySettings = {};
}

TEST_F(LiveSession, GivesUpAfterTheLastTryAndStaysUsable)
{
    int port = 0;
    {
        // Destroying the listener leaves a port on which links are refused, so each try fails
        // quickly.
        CTestListener gone([](int, const network::CStopSignal&) {});
        port = gone.Port();
    }
    CTestSession session(port);
    session.windows.Post(g_hCommWnd, WM_QUOTE_RECONNECT, 0, 0);
    EXPECT_TRUE(session.RunUntil([&] { return session.offline == 1; }, 60000));
    // Without a link the request itself is refused, so Ask returns before it waits for anything.
    EXPECT_FALSE(ReadsQuotes(session, 50)); // refused, and at once

    // Giving up must not be final: with an address that works, the same link and supervisor
    // connect as usual.
    session.Link(0).SetHost("127.0.0.1", Host().MainPort());
    EXPECT_TRUE(session.Connect());
}

TEST_F(LiveSession, WhereEveryLinkIsDroppedTheUserIsToldOnceAndTheTriesGoOnAtASlowPaceUntilTheHostIsBack)
{
    // This listener accepts each link and its handler returns at once. Connecting therefore
    // succeeds and the loss comes during the sign-in, unlike with a port that refuses.
    CTestListener inFrontOfHost([](int, const network::CStopSignal&) {});
    CTestSession session(inFrontOfHost.Port());
    session.windows.Post(g_hCommWnd, WM_QUOTE_RECONNECT, 0, 0);
    // Only messages run here and no timer, so a second accepted link would mean that the
    // supervisor tries again straight from the loss, without a pause.
    EXPECT_FALSE(session.windows.RunUntil([&] { return inFrontOfHost.GetAccepted() > 1; }, 300)) << "the next try is the timer's";
    ASSERT_TRUE(session.RunUntil([&] { return session.offline == 1; }));

    const int before = inFrontOfHost.GetAccepted();
    // Thirty-six calls for six minutes make ten seconds for each call of the timer.
    constexpr int sixMinutes = 36;
    for (int i = 0; i < sixMinutes; ++i) {
        session.supervisor.OnTimer(CLinkSupervisor::ReconnectTimer);
        // Each try gets time to be accepted and dropped before the next call, so the tries do not
        // overlap.
        session.windows.RunFor(50);
    }
    // Two tries in 36 calls are one in about three minutes, the slow pace after the user was told.
    EXPECT_EQ(inFrontOfHost.GetAccepted(), before + 2);
    session.Link(0).SetHost("127.0.0.1", Host().MainPort());
    EXPECT_TRUE(session.RunUntil([&] { return session.restored[0] == 1; }));
    // Neither the slow tries nor the return of the host may report going offline a second time.
    EXPECT_EQ(session.offline, 1);
}

TEST_F(LiveSession, APagePaintedWhileTheSecondHostIsCalledOpensNoSecondDialog)
{
    CTestSession session(Host().MainPort());
    ASSERT_TRUE(session.Connect());
    int dialogs = 0;
    session.supervisor.frame.runDsConnectDialog = [&](int) {
        // The nested call stands for a page that is painted while the dialog is being opened. It
        // is made only on the first run, so a second dialog would give a count of 2 and not an
        // endless recursion.
        if (++dialogs == 1)
            OfferExtMarketHost(); // the dialog's window is not there yet
        return true;
    };
    EXPECT_TRUE(OfferExtMarketHost());
    EXPECT_EQ(dialogs, 1);
}
