/*
 * Runs the data engine against a finance host inside the test program and checks which tables it
 * fetches, when it does so and what a query then answers. One folder plays the installation with
 * its settings and old tables, a second holds what the host serves and a third the cache. Most
 * tests start the engine, wait for a sign of progress and compare the host's count of requests.
 * The engine is global, so it is stopped before it is started again.
 */
#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "services/finance/FinanceHost.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>

namespace
{

class TableFeed : public testing::Test
{
protected:
    static constexpr int Funds = 7;
    static constexpr int AllTables = 7; // the days, this one, and the five lists that windows ask for by themselves

    TableFeed()
    {
        // The settings written next contain the host's port, so the host has to be running first.
        EXPECT_TRUE(host.Start());
        files::Replace(
            installation / "Revazez.dll", text::Format("[CWSYS]\r\nCWHostNum=1\r\nCWHost01=127.0.0.1\r\nCWPort01=%d\r\n", host.GetPort()));
        WriteTables(installation / ReportTableFolder, "T002\n20260930\n", "T001\nold\n");
    }
    // Stopping here, before the members go, keeps the engine from using a host or folders that no
    // longer exist.
    ~TableFeed() override { StopDataEngine(); }

    // The file name is appended directly, so the folder has to end with a separator. In each text
    // the first line names the column and the rest are its rows.
    static void WriteTables(const std::string& folder, const char* days, const char* funds)
    {
        files::CreateFolder(folder);
        files::Replace(folder + std::to_string(DataDateTable) + ".txt", days);
        files::Replace(folder + std::to_string(Funds) + ".txt", funds);
    }
    void Start()
    {
        // Counting before the start means that even a very quick first request is noticed, and
        // that requests of an earlier start do not end the wait.
        const int before = host.CountRequests();
        StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
        EXPECT_TRUE(WaitUntil([&] { return host.CountRequests() > before; }));
    }
    static bool WaitUntil(const std::function<bool()>& isTrue)
    {
        // At most 600 waits of 100 ms, about a minute; the condition is asked once more at the
        // end, so a late success still counts.
        for (int tenths = 0; tenths < 600 && !isTrue(); ++tenths)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return isTrue();
    }
    static std::string Answer() // once the new tables are here
    {
        const QueryAnswer answer =
            GetGlobalMainT2EEClientSession()->engine->Ask(text::Format("select T001 from %d", Funds), {}, [](int) { return true; });
        // With no rows the failure text is returned, so a failed comparison shows the reason.
        return answer.rows.empty() ? answer.failure : std::string(answer.Cell(0, 0));
    }

    CTemporaryFolder installation, newTables, atHost;
    // Members are built in the order they are declared, so atHost must stand above the host that
    // takes its path.
    CFinanceHost host { atHost.Path() };
};

TEST_F(TableFeed, FetchesTheTablesOnceForEachNewDay)
{
    WriteTables(atHost.Path(), "T002\n20261231\n", "T001\nnew\n");
    Start();
    EXPECT_EQ(Answer(), "new");
    StopDataEngine();

    Start();
    EXPECT_EQ(Answer(), "new");
    StopDataEngine();
    EXPECT_EQ(host.CountRequests(), AllTables + 1); // the second time for the days alone

    // The day is newer, but table 7 is now a web page and no table. The cached rows must survive
    // it, and the day must not count as done.
    WriteTables(atHost.Path(), "T002\n20270331\n", "<html>busy</html>");
    Start();
    EXPECT_EQ(Answer(), "new");
    StopDataEngine();
    Start();
    EXPECT_EQ(Answer(), "new");
    // 7 for the first start, 1 for the second and 7 for each of the last two make 22.
    EXPECT_EQ(host.CountRequests(), AllTables + 1 + 2 * AllTables); // it was tried again
}

TEST_F(TableFeed, NewerTablesComeToARunningProgramWhileSomebodyAsks)
{
    constexpr std::int64_t twoHours = 2 * 3600 * 1000;
    WriteTables(atHost.Path(), "T002\n20261230\n", "T001\nfirst\n");
    Start();
    EXPECT_EQ(Answer(), "first");
    const int first = GetTableEdition();
    WriteTables(atHost.Path(), "T002\n20261231\n", "T001\nsecond\n");
    AskForNewerTables();
    // The host already has a later day, but the engine looked only a moment ago, so this request
    // changes nothing and the count stays at 7.
    EXPECT_EQ(GetTableEdition(), first);
    EXPECT_EQ(host.CountRequests(), AllTables);

    // Two hours on, the last look is old enough for the same call to reach the host.
    clocks::SetForTest(clocks::NowMilliseconds() + twoHours);
    AskForNewerTables();
    EXPECT_TRUE(WaitUntil([first] { return GetTableEdition() != first; }));
    EXPECT_EQ(Answer(), "second");

    const int second = GetTableEdition(), requests = host.CountRequests();
    clocks::SetForTest(clocks::NowMilliseconds() + twoHours);
    AskForNewerTables();
    // Either sign ends the wait, so an unwanted new edition shows up in the checks below instead
    // of a timeout.
    EXPECT_TRUE(WaitUntil([&] { return GetTableEdition() != second || host.CountRequests() > requests; }));
    EXPECT_EQ(Answer(), "second");
    EXPECT_EQ(GetTableEdition(), second) << "the days are the same, so nothing else was fetched";
    EXPECT_EQ(host.CountRequests(), requests + 1);
    // The clock is shared by the whole program; a time left set here would reach the tests that
    // follow.
    clocks::SetForTest({});
}

TEST_F(TableFeed, ATableThatTheHostLacksStaysAndIsNoReasonToFetchAllAgain)
{
    WriteTables(atHost.Path(), "T002\n20261231\n", "T001\nnew\n");
    files::Delete(atHost / std::to_string(Funds) + ".txt");
    // The request for the absent table is among the first 7. Unlike a broken answer, its absence
    // settles the matter, so the second start adds only 1 and makes 8.
    for (const int requests : { AllTables, AllTables + 1 }) { // the second time for the days alone
        Start();
        EXPECT_EQ(Answer(), "old");
        StopDataEngine();
        EXPECT_EQ(host.CountRequests(), requests);
    }
}

TEST_F(TableFeed, FillsAnInstallationThatHasNoneEvenAfterABrokenLink)
{
    constexpr int ofIndicators = 120201000, ofPage = 310101000;
    files::DeleteFolder(installation / "figs");
    // A definition can name its table in an attribute or inside a query, and may lie in any
    // subfolder; both tables must be found without a table file to hint at them.
    for (const auto& [file, definition] : { std::pair { "adv\\a.xml", R"(<Index table="120201000"/>)" },
             { "qzvf9\\deep.xml", "<grid query=\"select T001 from 310101000 where T002='1'\"/>" } }) {
        const std::string path = installation / ("figs\\" + std::string(file));
        files::CreateFolder(path.substr(0, text::FindLast(path, '\\')));
        files::Replace(path, definition);
    }
    // The plus turns the constant into a plain int like the other two, since a braced list needs
    // one type.
    for (const int table : { +DataDateTable, ofIndicators, ofPage })
        files::Replace(atHost / (std::to_string(table) + ".txt"), "T001\n5\n");

    ini::SetInt(installation / "Revazez.dll", "CWSYS", "TimeOut", 1);
    // Set before the start, so that the very first request already meets the fault.
    host.SetFault(CFinanceHost::Fault::CutsRecord);
    Start();
    EXPECT_NE(TellWhyNoFigures(), "");
    host.SetFault(CFinanceHost::Fault::None);
    // The engine is not restarted here: it has to try again by itself once the host answers
    // properly.
    EXPECT_TRUE(WaitUntil([] { return TellWhyNoFigures().empty(); }));
    for (const int table : { ofIndicators, ofPage })
        EXPECT_EQ(GetGlobalMainT2EEClientSession()->engine->Ask(text::Format("select T001 from %d", table)).rows.size(), 1u) << table;
}

TEST_F(TableFeed, ATableThatBreaksTheLinkEachTimeHoldsUpNoWindow)
{
    files::DeleteFolder(installation / "figs");
    std::atomic<int> served = 0;
    CFinanceHost breaking([&](int) {
        // With the figs folder gone, table 7 is not asked for and six requests remain. The fifth,
        // 7 - 2, sets the fault while one is still to come.
        if (++served == AllTables - 2) // one list is left
            breaking.SetFault(CFinanceHost::Fault::CutsRecord);
        return "T001\n5\n";
    });
    ASSERT_TRUE(breaking.Start());
    ini::SetInt(installation / "Revazez.dll", "CWSYS", "CWPort01", breaking.GetPort());
    ini::SetInt(installation / "Revazez.dll", "CWSYS", "TimeOut", 1);
    StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
    EXPECT_TRUE(WaitUntil([] { return TellWhyNoFigures().empty(); }));
    // The engine must let go of this host before the local object is destroyed at the end of the
    // test.
    StopDataEngine();
    files::Delete(installation / "Revazez.dll");
    StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
    // Without settings there is no host to ask, so only the cache of the first run can give an
    // empty reason, and it must do so without a wait.
    EXPECT_EQ(TellWhyNoFigures(), "") << "those that had come serve without the host";
}

TEST_F(TableFeed, AProgramMayEndWhileTablesAreFetched)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a process of its own: a link's thread may hold a lock here
    // std::exit destroys neither locals nor the fixture, so StopDataEngine is not called and the
    // program has to end cleanly with the fetch still under way.
    const auto endsAtOnce = [this] {
        StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
        std::exit(EXIT_SUCCESS);
    };
    EXPECT_EXIT(endsAtOnce(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

TEST_F(TableFeed, SaysWhatIsMissingAndWhereItIsSet)
{
    files::DeleteFolder(installation / "figs");
    // Waits for the words, then also wants the name of the settings file in the message, so that
    // the user learns where to look.
    const auto says = [](const char* words) {
        return WaitUntil([=] { return text::Find(TellWhyNoFigures(), words) != std::string::npos; })
            && text::Find(TellWhyNoFigures(), "Revazez.dll") != std::string::npos;
    };
    host.Stop();
    ini::SetInt(installation / "Revazez.dll", "CWSYS", "TimeOut", 1);
    // The fixture's Start would wait for a request, and a stopped host counts none.
    StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
    EXPECT_TRUE(says("连接不上"));
    StopDataEngine();
    files::Delete(installation / "Revazez.dll");
    StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll");
    EXPECT_TRUE(says("没有设置"));
}

} // namespace
