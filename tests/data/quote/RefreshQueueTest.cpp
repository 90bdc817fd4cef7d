#include "data/quote/RefreshQueue.h"
#include "tests/data/quote/Session.h"

namespace
{

struct RefreshQueue : testing::Test
{
    RefreshQueue() { g_bHqConnected = 1; }
    ~RefreshQueue() override { g_bHqConnected = 0; }

    int Add(int kind, ReplaceMode mode, LPARAM mark = 0) { return queue.AddJob(1, 2, 3, mark, kind, m_indexes, mode); }
    std::vector<LPARAM> Marks()
    {
        std::vector<LPARAM> marks;
        for (RefreshJob job; queue.TakeJob(job);)
            marks.push_back(job.lParam);
        return marks;
    }

    CQuoteRefreshQueue queue;
    const std::int16_t m_indexes[1] = { 0 };
};

} // namespace

TEST_F(RefreshQueue, ReplacesJobsByTheirModes)
{
    EXPECT_EQ(Add(RefreshQuotes, GivesWay, 1), 1);
    EXPECT_EQ(Add(RefreshQuotes, ReplacesItsKind, 2), 1);
    EXPECT_EQ(Add(RefreshFlowRecords, ReplacesItsKind, 3), 1);
    EXPECT_EQ(Add(RefreshQuotes, ReplacesItsKind, 4), 1);
    EXPECT_EQ(Marks(), (std::vector<LPARAM> { 3, 4 }));

    EXPECT_EQ(Add(RefreshQuotes, GivesWay, 1), 1);
    EXPECT_EQ(Add(RefreshQuotes, RenewsItself, 2), 1); // with a slow host one always comes before the other's turn
    EXPECT_EQ(Add(RefreshQuotes, RenewsItself, 3), 1);
    EXPECT_EQ(Marks(), (std::vector<LPARAM> { 1, 3 }));

    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(Add(RefreshQuotes, WaitsItsTurn), 1);
    EXPECT_EQ(Add(RefreshQuotes, ReplacesItsKind), 0); // full, though it would replace them
    Marks();
    EXPECT_EQ(Add(RefreshFinanceXml, WaitsItsTurn), 0); // not without the right
    g_bHqConnected = 0;
    EXPECT_EQ(Add(RefreshQuotes, WaitsItsTurn), 0);
}

// With a slow host the refresh of a list takes minutes, in which the user would only see a bar.
TEST_F(RefreshQueue, WhatTheUserWaitsForPassesAllButQuotesToDealAt)
{
    RefreshJob inWork;
    const auto markAfterBatch = [&] {
        queue.LetPass(inWork);
        return inWork.lParam;
    };
    Add(RefreshQuotes, WaitsItsTurn, 1);
    ASSERT_EQ(queue.TakeJob(inWork), 1);
    Add(RefreshFlowRecords, WaitsItsTurn, 2);
    EXPECT_EQ(markAfterBatch(), 1);
    Add(RefreshQuotes, GoesAhead, 3);
    EXPECT_EQ(markAfterBatch(), 3);
    Add(RefreshQuotes, RenewsItself, 4);
    EXPECT_EQ(markAfterBatch(), 4);
    EXPECT_EQ(markAfterBatch(), 4);
    EXPECT_EQ(Marks(), (std::vector<LPARAM> { 3, 1, 2 }));
}

TEST(RefreshWorker, FetchesQuotesInBatchesAndTellsWhoAsked)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort(), market.host.SecondPort());
    ASSERT_TRUE(session.Connect(0));
    ASSERT_TRUE(session.Connect(1));

    CQuoteRefreshQueue queue;
    CRefreshJobDlg worker(queue);
    session.supervisor.SetReceiver(
        KindRefreshJobDlg, session.windows.Add([&](std::uint32_t, WPARAM channel, LPARAM) { return worker.OnQuoteReply(channel, 0); }));
    constexpr std::uint32_t Done = 4080;
    LPARAM told = 0;
    const HWND window = session.windows.Add([&](std::uint32_t message, WPARAM, LPARAM lParam) {
        told = message == Done ? lParam : 0;
        return LRESULT(0);
    });
    const auto run = [&](int kind, const IndexList& indexes, LPARAM mark, std::string_view name = {}) {
        EXPECT_EQ(queue.AddJob(window, Done, 0, mark, kind, indexes, WaitsItsTurn, name), 1);
        worker.OnTimer(CRefreshJobDlg::ClockTimer);
        return session.windows.RunUntil([&] { return told == mark; });
    };

    IndexList indexes;
    for (int i = 0; i < 200; ++i)
        indexes.push_back(static_cast<std::int16_t>(i));
    for (int i = 0; i < 3 && g_stockTable->GetDsRecord(FirstExtendedIndex + i); ++i)
        indexes.push_back(static_cast<std::int16_t>(FirstExtendedIndex + i));
    const auto type = g_HostOptions.secondCodeSet ? wire::TypeQuoteList2 : wire::TypeQuoteList;
    const int before = market.host.RequestCount(type);
    ASSERT_TRUE(run(RefreshQuotes, indexes, 5));
    EXPECT_EQ(market.host.RequestCount(type) - before, 3); // 80, 80 and 40
    EXPECT_FALSE(worker.IsBusy());

    // Quotes to deal at don't wait for all of a long job, whose rest follows.
    const int beforeLong = market.host.RequestCount(type), extBefore = market.host.RequestCount(wire::ExtQuotesOld);
    EXPECT_EQ(queue.AddJob(window, Done, 0, 12, RefreshQuotes, indexes, GivesWay), 1);
    worker.OnTimer(CRefreshJobDlg::ClockTimer);
    EXPECT_EQ(queue.AddJob(window, Done, 0, 13, RefreshQuotes, IndexList { 0 }, RenewsItself), 1);
    ASSERT_TRUE(session.windows.RunUntil([&] { return told != 5; }));
    EXPECT_EQ(told, 13);
    EXPECT_EQ(market.host.RequestCount(type) - beforeLong, 2);
    EXPECT_EQ(queue.AddJob(window, Done, 0, 14, RefreshQuotes, IndexList { 0 }), 1);
    worker.OnTimer(CRefreshJobDlg::ClockTimer);
    ASSERT_TRUE(session.windows.RunUntil([&] { return told != 13; }));
    EXPECT_EQ(told, 12);
    EXPECT_EQ(market.host.RequestCount(type) - beforeLong, 4);
    EXPECT_EQ(market.host.RequestCount(wire::ExtQuotesOld) - extBefore, 1);
    worker.OnTimer(CRefreshJobDlg::ClockTimer);
    ASSERT_TRUE(session.windows.RunUntil([&] { return told == 14; }));

    // Who calls off a job that is in work lets the next one begin after the reply that is on its way.
    const int beforeDrop = market.host.RequestCount(type);
    const HWND impatient = session.windows.Add([](std::uint32_t, WPARAM, LPARAM) { return LRESULT(0); });
    EXPECT_EQ(queue.AddJob(impatient, Done, 0, 15, RefreshQuotes, indexes), 1);
    worker.OnTimer(CRefreshJobDlg::ClockTimer);
    worker.DropJobOf(impatient);
    ASSERT_TRUE(session.windows.RunUntil([&] { return !worker.IsBusy(); }));
    EXPECT_EQ(market.host.RequestCount(type) - beforeDrop, 1);

    // A link with many requests under way refuses more for a while: no job is lost, and nothing is left out.
    g_UserRights.extendedQuotes = 1;
    const int asked = market.host.RequestCount(type);
    LPARAM mark = 20;
    for (const int kind : { RefreshQuotes, RefreshFinanceXml, FirstRankingList }) {
        market.host.SetBehaviour({ .delayMilliseconds = 50 });
        for (int i = 0; i < CRequestPacing::MostImmediate; ++i)
            ASSERT_TRUE(Ask({ .tag = 100 })->RequestFileInfo("x"));
        EXPECT_EQ(queue.AddJob(window, Done, 0, ++mark, kind, indexes, WaitsItsTurn, "600001"), 1);
        EXPECT_TRUE(session.windows.RunUntil([&] {
            worker.OnTimer(CRefreshJobDlg::ClockTimer);
            return told == mark;
        })) << kind;
        market.host.SetBehaviour({});
    }
    EXPECT_EQ(market.host.RequestCount(type) - asked, 3);

    // The second host goes on serving its own instruments while the first is down.
    g_bHqConnected = 0;
    EXPECT_EQ(queue.AddJob(window, Done, 0, 0, RefreshQuotes, IndexList { 0 }), 0);
    const int ofSecond = market.host.RequestCount(wire::ExtQuotesOld);
    EXPECT_TRUE(run(RefreshQuotes, indexes, 30));
    EXPECT_EQ(market.host.RequestCount(wire::ExtQuotesOld) - ofSecond, 1);
    g_bHqConnected = 1;

    ASSERT_TRUE(run(RefreshNews, indexes, 5));
    EXPECT_TRUE(files::Exists(g_strUserPath + "hq_cache\\news201.txt"));

    // A file: fetched once, then current.
    ASSERT_TRUE(run(RefreshFinanceXml, indexes, 6, "600000"));
    ASSERT_TRUE(run(RefreshFinanceXml, indexes, 7, "..\\..\\x")); // a name that leaves the folder asks for nothing

    // A reply that never comes is asked for again, and the rest of the list follows it.
    const auto askInVain = [&](LPARAM mark) {
        const int before = market.host.RequestCount(type);
        market.host.SetBehaviour({ .silentTypes = { type } });
        EXPECT_EQ(queue.AddJob(window, Done, 0, mark, RefreshQuotes, indexes), 1);
        worker.OnTimer(CRefreshJobDlg::ClockTimer);
        EXPECT_TRUE(session.windows.RunUntil([&] { return market.host.RequestCount(type) > before; }));
    };
    askInVain(8);
    market.host.SetBehaviour({});
    worker.OnTimer(CRefreshJobDlg::TimeOutTimer);
    EXPECT_TRUE(session.windows.RunUntil([&] { return told == 8; }));

    // From a host that stays silent the job is dropped in the end, and the next one runs.
    askInVain(11);
    for (int repeat = 0; repeat <= CRefreshJobDlg::MostRepeats; ++repeat) {
        EXPECT_TRUE(worker.IsBusy());
        worker.OnTimer(CRefreshJobDlg::TimeOutTimer);
    }
    EXPECT_FALSE(worker.IsBusy());
    market.host.SetBehaviour({});
    EXPECT_TRUE(run(RefreshQuotes, indexes, 9));
    EXPECT_EQ(told, 9);
}
