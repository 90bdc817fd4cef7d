#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"
#include "services/finance/FinanceHost.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

class TableFeed : public testing::Test
{
protected:
    static constexpr int Funds = 7;

    TableFeed()
    {
        EXPECT_TRUE(host.Start());
        files::Replace(
            installation / "Revazez.dll", text::Format("[CWSYS]\r\nCWHostNum=1\r\nCWHost01=127.0.0.1\r\nCWPort01=%d\r\n", host.GetPort()));
        WriteTables(installation / ReportTableFolder, "T002\n20260930\n", "T001\nold\n");
    }
    ~TableFeed() override { StopDataEngine(); }

    static void WriteTables(const std::string& folder, const char* days, const char* funds)
    {
        files::CreateFolder(folder);
        files::Replace(folder + std::to_string(DataDateTable) + ".txt", days);
        files::Replace(folder + std::to_string(Funds) + ".txt", funds);
    }
    void Start() { StartDataEngine(installation.Path(), newTables / "cache\\", installation / "Revazez.dll"); }
    static std::string Answer() // once the new tables are here
    {
        const QueryAnswer answer =
            GetGlobalMainT2EEClientSession()->engine->Ask(text::Format("select T001 from %d", Funds), {}, [](int) { return true; });
        return answer.rows.empty() ? answer.failure : std::string(answer.Cell(0, 0));
    }

    CTemporaryFolder installation, newTables, atHost;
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
    EXPECT_EQ(host.CountRequests(), 3); // the second time for the days alone

    WriteTables(atHost.Path(), "T002\n20270331\n", "<html>busy</html>");
    Start();
    EXPECT_EQ(Answer(), "new");
    StopDataEngine();
    Start();
    EXPECT_EQ(Answer(), "new");
    EXPECT_EQ(host.CountRequests(), 7); // it was tried again
}

TEST_F(TableFeed, ATableThatTheHostLacksStaysAndIsNoReasonToFetchAllAgain)
{
    WriteTables(atHost.Path(), "T002\n20261231\n", "T001\nnew\n");
    files::Delete(atHost / std::to_string(Funds) + ".txt");
    for (const int requests : { 2, 3 }) { // the second time for the days alone
        Start();
        EXPECT_EQ(Answer(), "old");
        StopDataEngine();
        EXPECT_EQ(host.CountRequests(), requests);
    }
}

} // namespace
