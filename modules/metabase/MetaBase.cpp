// MetaBase.dll: lets the frame of the metadata platform start and end. It has no tools, so it takes none of the frame's commands.

#include "modules/api/MetaBase.h"
#include "platform/base/Modules.h"

namespace
{

IToolCallback* g_host = nullptr;

int RegisterCallBack(IToolCallback* host)
{
    g_host = host;
    return host != nullptr;
}

int InitDBTool(HWND frame, const std::string&, char*, char*) { return g_host && g_host->IsReady() && g_host->Attach(frame); }
int DBToolFunc(int, WPARAM, LPARAM) { return 0; }
void UnInitDBTool() { g_host = nullptr; }

using modules::Export;
const modules::CRegistration registration("MetaBase.dll", {
    Export("RegisterCallBack", RegisterCallBack), Export("InitDBTool", InitDBTool), Export("DBToolFunc", DBToolFunc),
    Export("UnInitDBTool", UnInitDBTool),
});

} // namespace
