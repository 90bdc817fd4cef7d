/*
 * Sets the clock and replaces the shell's callbacks to see when a refresh is sent or queued and
 * when it is held back. Whether one is due depends on the stamp of the last one, so the tests
 * clear the stamps first and then move the time on. Direct refreshes show their codes through
 * g_refreshList while the message runs; queued ones hand over a span of indexes.
 */
#include "data/store/RefreshChecks.h"

#include "data/ids/Messages.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Clock.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

// Sets a local time in June 2012: tm_year counts from 1900 and tm_mon from 0. With tm_isdst at -1,
// mktime decides on summer time itself; its seconds become milliseconds.
static void SetClock(int day, int hour, int minute, int second = 0)
{
    std::tm parts {};
    parts.tm_year = 112, parts.tm_mon = 5, parts.tm_mday = day, parts.tm_hour = hour, parts.tm_min = minute, parts.tm_sec = second,
    parts.tm_isdst = -1;
    clocks::SetForTest(std::mktime(&parts) * 1000LL);
}

TEST(RefreshChecks, OncePerIntervalAndOnceAfterTheClose)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteExtended({ { 47, "股指期货" } }, { { 47, "IF1206" } });
    ASSERT_TRUE(folder.Load(true));
    std::vector<std::string> sent;
    g_shell.isFrameShown = [] { return true; };
    // The list has to be read inside the callback, since g_refreshList is null again after the
    // refresh.
    g_shell.sendToFrame = [&sent](std::uint32_t message, WPARAM wParam, LPARAM) {
        sent.push_back(std::to_string(message) + " " + std::to_string(wParam) + ": " + CodesOf(*g_refreshList));
        return LRESULT(0);
    };
    ResetRefreshStamps();
    SetClock(13, 10, 0);
    EXPECT_FALSE(RefreshAllQuotesIfDue(60)); // offline
    g_bHqConnected = 1;
    EXPECT_TRUE(RefreshAllQuotesIfDue(60));
    // 30 seconds are too few for an interval of 60; the 61 seconds of the next step are enough.
    SetClock(13, 10, 0, 30);
    EXPECT_FALSE(RefreshAllQuotesIfDue(60));
    SetClock(13, 10, 1, 1);
    EXPECT_TRUE(RefreshAllQuotesIfDue(60));
    EXPECT_EQ(sent, (std::vector<std::string>(2, "273 33303: 000001 600000")));

    SetClock(13, 14, 59);
    EXPECT_TRUE(RefreshAllQuotesIfDue(600));
    // Two minutes are far short of the 600 seconds, but the close lies between, so one more
    // refresh is due. After that one, 23:00 brings no other.
    SetClock(13, 15, 1);
    EXPECT_TRUE(RefreshAllQuotesIfDue(600)) << "the last one before the close would stay for good";
    SetClock(13, 23, 0);
    EXPECT_FALSE(RefreshAllQuotesIfDue(60));
    sent.clear();
    g_bDsConnected = 1;
    EXPECT_TRUE(RefreshAllQuotesIfDue(60, true)); // other markets have other hours
    EXPECT_EQ(sent, (std::vector<std::string> { "273 33303: 000001 600000 IF1206" }));
    SetClock(14, 9, 40); // the evening before doesn't block the new day
    EXPECT_TRUE(RefreshAllQuotesIfDue(60));

    // The offset of nine hours turns 19:00 here into 10:00 at the market.
    g_hostClockOffset[0] = -9 * 3600; // it is evening here, and the market trades
    for (const int minute : { 0, 2 }) {
        SetClock(14, 19, minute);
        EXPECT_TRUE(RefreshAllQuotesIfDue(60));
    }
    g_hostClockOffset[0] = 0;
    SetClock(14, 10, 5);

    sent.clear();
    EXPECT_TRUE(RefreshAllStatisticsIfDue(60));
    EXPECT_FALSE(RefreshAllStatisticsIfDue(60));
    EXPECT_EQ(sent, (std::vector<std::string> { "4059 2: 000001 600000", "4059 3: 000001 600000" }));
    // A stale table holds back the timed check although 55 minutes have passed; the direct call
    // below still goes through.
    g_state.isTableStale = true;
    SetClock(14, 11, 0);
    EXPECT_FALSE(RefreshAllStatisticsIfDue(60));
    sent.clear();
    EXPECT_TRUE(RefreshAllStatistics()); // whenever it is asked for
    EXPECT_EQ(sent, (std::vector<std::string> { "4059 4: 000001 600000" }));
    EXPECT_EQ(g_refreshList, nullptr);
}

// Each window looks like the one before: Esc seemed to do nothing.
TEST(RefreshChecks, WhoStopsARefreshWaitsForNoOtherOfTheSameComputation)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    g_bHqConnected = 1;
    std::vector<std::uint32_t> sent;
    g_shell.isFrameShown = [] { return true; };
    SetClock(13, 10, 0);
    for (const RefreshEnd end : { RefreshEnd::Stopped, RefreshEnd::Complete }) {
        g_shell.sendToFrame = [&](std::uint32_t message, WPARAM, LPARAM) {
            sent.push_back(message);
            g_quotesRefreshEnd = end;
            return LRESULT(message == WM_REFRESH_STATISTICS); // these are stopped
        };
        // The clock stands still, so without clearing the stamps the second round would not be
        // due.
        ResetRefreshStamps();
        RefreshAllQuotesIfDue(60);
        RefreshAllStatisticsIfDue(60);
    }
    // In the first round the quotes are stopped, so no statistics message follows. In the second
    // they complete, the first statistics message returns nonzero for stopped, and its successor
    // is not sent: three messages in all.
    EXPECT_EQ(sent, (std::vector<std::uint32_t> { WM_COMMAND, WM_COMMAND, WM_REFRESH_STATISTICS }));
}

TEST(RefreshChecks, ARefusedRequestIsTriedAgain)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "122001" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    g_bHqConnected = 1;
    int refused = 3;
    g_shell.queueRefresh = [&refused](int kind, HWND, std::span<const std::int16_t> indexes, LPARAM, LPARAM) {
        EXPECT_EQ(indexes.size(), kind == 0 ? 3u : 2u) << "a bond takes no part in the statistics";
        return kind != refused;
    };
    ResetRefreshStamps();
    SetClock(13, 10, 0);
    EXPECT_FALSE(QueueAllStatisticsRequestIfDue(60, 0, 0, 0));
    // No kind is -1, so requests are accepted from here on. The refusal left no stamp, and the
    // same request succeeds without the clock moving; once accepted, it has to wait.
    refused = -1;
    EXPECT_TRUE(QueueAllStatisticsRequestIfDue(60, 0, 0, 0));
    EXPECT_FALSE(QueueAllStatisticsRequestIfDue(60, 0, 0, 0));
    EXPECT_TRUE(QueueAllQuotesRequestIfDue(60, 0, 0, 0));

    // They may take a minute: a screening that begins meanwhile waits for its own.
    g_shell.isFrameShown = [] { return true; };
    g_shell.sendToFrame = [](std::uint32_t, WPARAM, LPARAM) { return LRESULT(0); };
    // The request queued just before doesn't hold back the direct refresh, though no time has
    // passed.
    EXPECT_TRUE(RefreshAllQuotesIfDue(60));
    EXPECT_FALSE(QueueAllQuotesRequestIfDue(60, 0, 0, 0));
}
