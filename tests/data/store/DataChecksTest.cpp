/*
 * Checks when local day and minute bars count as current or complete, and what follows if they
 * don't: a download request, a message or a question to the user. The fixture loads a small code
 * table and puts a recorder in place of g_shell.downloadFile, so requests can be compared as text
 * and nothing arrives. Tests write bars, set the link flag, clock, host options and g_state, and
 * then call EnsureDayFileCurrent or CheckMin5DataComplete. folder.answer is the user's reply, and
 * folder.messages keeps what was shown.
 */
#include "data/store/history/DataChecks.h"

#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "tests/MorningClock.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class DataChecks : public testing::Test
{
protected:
    DataChecks()
    {
        // 000001 exists in both markets, as 0000001 and 1000001. The completeness checks below
        // depend on the bars of the second.
        folder.WriteCodes({ { 0, "000001" }, { 1, "600000" }, { 1, "000001" } });
        EXPECT_TRUE(folder.Load());
        // The function captures the fixture, so it must not be called after the test has ended.
        g_shell.downloadFile = [this](int mode, std::string_view remote, std::string_view) {
            fetched.push_back(std::to_string(mode) + " " + std::string(remote));
        };
    }

    // Day bars up to a date.
    static void WriteDays(const char* key, int last, int count = 3)
    {
        std::vector<DayRecord> bars;
        // Walks back over working days and inserts at the front, so the file runs from old to new:
        // 20120611 with a count of 3 gives the 7th, 8th and 11th. The given date itself is written
        // unchecked.
        for (int date = last; count > 0; date = PrevWorkdayDate(date), --count) {
            DayRecord bar {};
            bar.date = date;
            bar.open = bar.high = bar.low = bar.close = 10;
            bar.volume = 100;
            bars.insert(bars.begin(), bar);
        }
        ASSERT_TRUE(WriteDayFile(Find(key), bars));
    }

    CTableFolder folder;
    std::vector<std::string> fetched;
};

} // namespace

TEST_F(DataChecks, OutdatedDaysAreFetchedOnce)
{
    EXPECT_FALSE(EnsureDayFileCurrent(1, "600000", 20120613)); // not connected
    g_bHqConnected = 1;
    g_HostOptions.altMinuteCodes = 1;
    WriteDays("1600000", 20120608); // a Friday: the Monday after it counts as current
    EXPECT_TRUE(EnsureDayFileCurrent(1, "600000", 20120611));
    EXPECT_TRUE(fetched.empty());
    // The recorder writes no bars, so true means that the request went out, not that the file is
    // now up to date.
    EXPECT_TRUE(EnsureDayFileCurrent(1, "600000", 20120613));
    EXPECT_TRUE(EnsureDayFileCurrent(0, "000001", 20120613));
    EXPECT_EQ(fetched, (std::vector<std::string> { "3 vipdoc/sh/lday/sh600000.day", "3 vipdoc/sz/lday/sz000001.day" }));
    // The code becomes part of a file name, so one with path characters is refused.
    EXPECT_FALSE(EnsureDayFileCurrent(1, "..\\x", 20120613));

    fetched.clear();
    EXPECT_TRUE(EnsureDayFileCurrent(47, "IF1206", 20120613)); // no second host
    EXPECT_TRUE(fetched.empty());
    // Market 47 needs its own host, connected on demand. Its request has mode 5 and a name with
    // the market in front, where the two stock markets use mode 3.
    g_shell.connectExtendedHost = [] { return true; };
    EXPECT_TRUE(EnsureDayFileCurrent(47, "IF1206", 20120613));
    EXPECT_EQ(fetched, (std::vector<std::string> { "5 data/day/47#IF1206.day" }));
}

TEST_F(DataChecks, TheUserDecidesAboutMissingDays)
{
    // Cancel makes every question end in false, so a true result below means that nothing was
    // asked.
    folder.answer = IDCANCEL;
    EXPECT_FALSE(CheckMin5DataComplete());
    EXPECT_EQ(folder.messages.back(), "本地日线数据不全,可能会导致结果不准确,\n仍旧继续吗?");
    EXPECT_FALSE(CheckMin5DataComplete(LocalHistory::Minutes));
    EXPECT_TRUE(CheckMin5DataComplete(LocalHistory::Minutes, WhenIncomplete::Tell)); // told, not asked

    // Ten bars up to today are few enough for a warning but no question; with a hundred there is
    // no message at all.
    WriteDays("1000001", CTableFolder::Today, 10);
    folder.messages.clear();
    EXPECT_TRUE(CheckMin5DataComplete());
    EXPECT_EQ(folder.messages, (std::vector<std::string> { "本地日线数据太少,可能会导致结果不准确!" }));
    WriteDays("1000001", CTableFolder::Today, 100);
    folder.messages.clear();
    EXPECT_TRUE(CheckMin5DataComplete());
    EXPECT_TRUE(folder.messages.empty());

    // Today's quotes make up for one day, if a host goes on sending them.
    files::Delete(GetDayFileName(1, "000001"));
    WriteDays("1000001", PrevWorkdayDate(CTableFolder::Today), 100);
    // Only today's bar is missing. At 10 o'clock that is fine as long as the link is up and the
    // table is not stale; at 9 it is fine even without a link.
    for (const auto& [hour, isConnected, isStale, isComplete] :
        { std::tuple(10, true, false, true), { 10, true, true, false }, { 10, false, false, false }, { 9, false, false, true } }) {
        const CMorningClock morning(CTableFolder::Today, hour);
        g_bHqConnected = isConnected;
        g_state.isTableStale = isStale;
        EXPECT_EQ(CheckMin5DataComplete(), isComplete) << hour;
    }

    files::Delete(GetDayFileName(1, "000001"));
    g_bHqConnected = 1;
    g_shell.offerDayDownload = [](std::string_view) { return true; }; // accepted, but the data is as it was
    EXPECT_FALSE(CheckMin5DataComplete());
    g_state.isDownloading = true; // which offers no other
    g_shell.offerDayDownload = [](std::string_view) { return false; };
    EXPECT_FALSE(CheckMin5DataComplete());
    g_state.isDownloading = false;
    g_shell.offerDayDownload = [](std::string_view) {
        ADD_FAILURE() << "the user wants no such offer";
        return true;
    };
    // With the setting off the hook must not run, and it reports a failure if it does. The result
    // of the call is of no interest.
    g_settings.offersDownload = false;
    CheckMin5DataComplete();
    g_settings = {};
    // The day file is still deleted, so the true result below rests on this flag alone. It
    // survives a load for the same trading date and is cleared by one for another date.
    g_state.isDayDataComplete = true;
    EXPECT_TRUE(folder.Load()); // another login of the same day
    EXPECT_TRUE(CheckMin5DataComplete());
    EXPECT_FALSE(CheckMin5DataComplete(LocalHistory::Minutes)) << "days say nothing of minutes";
    g_bHqConnected = 0;
    EXPECT_FALSE(CheckMin5DataComplete()) << "what was downloaded while the market traded ends with the day before";
    g_state.tradingDate = PrevWorkdayDate(CTableFolder::Today); // when the program was started and the bars were downloaded
    EXPECT_TRUE(folder.Load());
    EXPECT_FALSE(g_state.isDayDataComplete);
}

// Today is a Wednesday, the newest bar is of Monday.
TEST_F(DataChecks, AHolidayIsNoMissingDay)
{
    folder.WriteCodes({ { 0, "000001" }, { 1, "000001" }, { 1, "999999" } });
    ASSERT_TRUE(folder.Load());
    WriteDays("1000001", 20120611, 100);
    folder.answer = IDCANCEL;
    g_bHqConnected = 1;
    EXPECT_FALSE(CheckMin5DataComplete()) << "no quote has come yet";
    // The bars close at 10. A previous close of 10.5 in the quote of 999999 shows that there was
    // trading after Monday, so the 12th is missing and the download starts there. A previous close
    // of 10 means that Tuesday was a holiday, and only today is left to fetch.
    for (const float closeBefore : { 10.5f, 10.0f }) {
        const QuoteRecord quote { .prevClose = closeBefore };
        g_stockTable->SetQuote(Shanghai, Find("1999999")->index, &quote);
        EXPECT_EQ(CheckMin5DataComplete(), closeBefore == 10) << closeBefore;
        const int start = GetDownloadStart(LocalHistory::Days, nullptr, CTableFolder::Today);
        EXPECT_EQ(start, closeBefore == 10 ? int { CTableFolder::Today } : 20120612) << "of today alone";
    }
}

TEST_F(DataChecks, NoDayOfAnExtendedMarketIsMissingBeforeTheNextOneIsOver)
{
    constexpr int friday = 20120615;
    folder.WriteExtended({ { 31, "香港主板" } }, { { 31, "00001" } });
    ASSERT_TRUE(folder.Load(true));
    WriteDays("31#00001", friday, 100);
    folder.answer = IDCANCEL;
    // Over the weekend and on Monday, Friday's bar is the newest there can be. On Tuesday the 19th
    // Monday is over, and its bar is missing.
    for (const auto& [today, isComplete] : { std::pair(friday, true), { 20120616, true }, { 20120618, true }, { 20120619, false } }) {
        g_nHostToday = today;
        EXPECT_EQ(CheckMin5DataComplete(LocalHistory::ExtendedDays), isComplete) << today;
    }
}

TEST_F(DataChecks, MinutesOfYesterdayDontDoOnceTheMarketTrades)
{
    constexpr int yesterday = 20120612;
    // Bars of yesterday up to minute 900 do at 9 o'clock, on a closed day whose last quotes are
    // yesterday's, or with tables of yesterday. At 10 with quotes of today they don't. A file that
    // stops at 690 or 630 is incomplete in each of its cases.
    const struct
    {
        int hour, closedDay, hostDate; // of the last quotes
        std::int16_t lastMinute;
        bool isComplete;
        // Cases that leave this out have tables of today.
        int tradingDate = CTableFolder::Today; // of the tables
    } cases[] = { { 10, 0, CTableFolder::Today, 900, false }, { 9, 0, CTableFolder::Today, 900, true },
        { 9, 0, CTableFolder::Today, 690, false }, { 10, 1, yesterday, 900, true }, { 10, 1, yesterday, 690, false },
        { 10, 1, CTableFolder::Today, 900, false }, { 10, 0, yesterday, 900, true, yesterday },
        { 10, 0, yesterday, 630, false, yesterday } };
    folder.answer = IDCANCEL;
    for (const auto& it : cases) {
        const CMorningClock morning(CTableFolder::Today, it.hour);
        DayRecord minute {};
        // The date is packed as years since 2004 above 11 bits of month * 100 + day: 8 << 11 | 612
        // = 16996 is 12 June 2012.
        minute.dateWord = (2012 - 2004) << 11 | 612;
        minute.minute = it.lastMinute;
        minute.open = minute.high = minute.low = minute.close = 10;
        // Deleted first, so that no case sees the bar of the one before.
        files::Delete(GetMinuteFileName(1, "000001"));
        ASSERT_TRUE(WriteMinuteFile(Find("1000001"), std::span(&minute, 1)));
        g_HostOptions = { .closedDay = it.closedDay, .tradingDate = it.hostDate };
        g_state.tradingDate = it.tradingDate;
        EXPECT_EQ(CheckMin5DataComplete(LocalHistory::Minutes), it.isComplete) << it.hour << " " << it.hostDate << " " << it.lastMinute;
    }
    // The options are global and go back to their defaults for later tests.
    g_HostOptions = {};
}
