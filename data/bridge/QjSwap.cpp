#include "data/bridge/QjSwap.h"

#include "data/bridge/ModuleEntries.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"

int SendQjSwapFile(const QjSwapRecord& record)
{
    const std::string folder = g_strUserPath + "QJMisc\\tmp_out\\";
    const int id = static_cast<int>(GetTickCount());
    const std::string_view bytes(reinterpret_cast<const char*>(&record), sizeof record);
    if (!UQJ_TransSpecialData || !files::CreateFolder(folder) || !files::Replace(folder + std::to_string(id) + ".swp", bytes))
        return 0;
    return UQJ_TransSpecialData(id, 0);
}
