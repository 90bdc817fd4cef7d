#pragma once

// The engine between its start and its end, and what the terminal has given it.

#include "modules/reportkit/DataEngine.h"

// The way to the tables. Whoever holds the engine may finish a query after the session has ended.
class T2EEClientSession
{
public:
    std::shared_ptr<CDataEngine> engine;
    std::map<std::string, tagSECUMAIN, std::less<>> securitiesById, securitiesByCode; // of the table below
    std::shared_ptr<const CDataTable> indexedSecurities;
};

// With a configuration the tables are brought up to date in the folder for new ones.
void StartDataEngine(const std::string& installFolder, const std::string& newFolder = {}, const std::string& configuration = {});
void StopDataEngine();
const std::string& GetEngineInstallFolder(); // empty before the start

void SetCallbackFunc(ModuleQueryCallback query, ModuleCommandCallback command = nullptr);
