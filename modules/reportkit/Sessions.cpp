#include "modules/reportkit/Sessions.h"

#include "modules/api/ReportTables.h"

namespace
{

T2EEClientSession g_session;
std::string g_installFolder;
ModuleQueryCallback g_query = nullptr;

} // namespace

void StartDataEngine(const std::string& installFolder)
{
    g_installFolder = installFolder;
    g_session = { std::make_shared<CDataEngine>(installFolder + ReportTableFolder) };
}

void StopDataEngine()
{
    g_installFolder.clear();
    g_session = {};
}

const std::string& GetEngineInstallFolder() { return g_installFolder; }

T2EEClientSession* GetGlobalMainT2EEClientSession() { return g_session.engine ? &g_session : nullptr; }

void SetCallbackFunc(ModuleQueryCallback query) { g_query = query; }

ModuleQueryCallback GetCallbackFunc() { return g_query; }
