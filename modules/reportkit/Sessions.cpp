#include "modules/reportkit/Sessions.h"

#include "modules/api/ReportTables.h"
#include "modules/reportkit/TableFeed.h"

namespace
{

T2EEClientSession g_session;
std::unique_ptr<CTableFeed> g_feed;
std::string g_installFolder;
ModuleQueryCallback g_query = nullptr;

} // namespace

void StartDataEngine(const std::string& installFolder, const std::string& newFolder, const std::string& configuration)
{
    g_installFolder = installFolder;
    g_session = { std::make_shared<CDataEngine>(installFolder + ReportTableFolder, newFolder) };
    if (!configuration.empty())
        g_feed = std::make_unique<CTableFeed>(g_session.engine, newFolder, configuration);
}

void StopDataEngine()
{
    g_feed.reset();
    g_installFolder.clear();
    g_session = {};
}

const std::string& GetEngineInstallFolder() { return g_installFolder; }

T2EEClientSession* GetGlobalMainT2EEClientSession() { return g_session.engine ? &g_session : nullptr; }

void SetCallbackFunc(ModuleQueryCallback query) { g_query = query; }

ModuleQueryCallback GetCallbackFunc() { return g_query; }
