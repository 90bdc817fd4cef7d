#include "modules/reportkit/Sessions.h"

#include "modules/api/ModuleRequests.h"
#include "modules/api/ReportTables.h"
#include "modules/reportkit/TableFeed.h"

#include <cstdlib>

namespace
{

T2EEClientSession g_session;
std::unique_ptr<CTableFeed> g_feed;
std::function<void()> g_askForTables;
std::string g_installFolder;
ModuleQueryCallback g_query = nullptr;
ModuleCommandCallback g_command = nullptr;

} // namespace

void StartDataEngine(const std::string& installFolder, const std::string& newFolder, const std::string& configuration)
{
    g_installFolder = installFolder;
    g_session = { std::make_shared<CDataEngine>(installFolder + ReportTableFolder, newFolder) };
    ++CTableFeed::edition;
    g_askForTables = [=] {
        g_feed.reset(); // there is one link at a time
        g_feed = std::make_unique<CTableFeed>(g_session.engine, installFolder, newFolder, configuration);
    };
    g_askForTables();
    // A program may end without stopping it. The library of the link came later than this one and would be taken apart first.
    [[maybe_unused]] static const int stopsAtExit = std::atexit(StopDataEngine);
}

void StopDataEngine()
{
    g_feed.reset();
    g_installFolder.clear();
    g_session = {};
}

const std::string& GetEngineInstallFolder() { return g_installFolder; }

T2EEClientSession* GetGlobalMainT2EEClientSession() { return g_session.engine ? &g_session : nullptr; }

int GetTableEdition() { return CTableFeed::edition; }

void AskForNewerTables()
{
    if (g_feed && g_feed->IsDue())
        g_askForTables();
}

// The table of days comes last: with it all others are there that will come.
std::string TellWhyNoFigures()
{
    if (!g_session.engine)
        return "数据引擎没有启动";
    return files::Exists(g_session.engine->PathOf(DataDateTable)) ? std::string() : g_feed->TellProgress();
}

void SetCallbackFunc(ModuleQueryCallback query, ModuleCommandCallback command)
{
    g_query = query;
    g_command = command;
}

ModuleQueryCallback GetCallbackFunc() { return g_query; }

void OpenInstrument(const std::string& key)
{
    std::string link = "http://q.test/breed_" + key;
    char noCode[1] = {};
    if (g_command && !key.empty())
        g_command(noCode, 0, link.data(), static_cast<long>(link.size()), ModuleOpenLink, 0, 0);
}
