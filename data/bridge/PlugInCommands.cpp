#include "data/bridge/PlugInCommands.h"

#include "data/bridge/TeModuleSet.h"
#include "platform/base/Text.h"

std::vector<PlugInCommand> ListPlugInFunctions()
{
    std::vector<PlugInCommand> commands;
    while (const TeModule* module = g_teModules.FindModuleByKind(static_cast<int>(commands.size()), TeMenuFunction))
        commands.push_back({ FirstPlugInFunction + static_cast<int>(commands.size()), std::string(text::Field(module->info.menuText)) });
    return commands;
}

bool RunPlugInFunction(int command, HWND frame)
{
    const TeModule* module = g_teModules.FindModuleByKind(command - FirstPlugInFunction, TeMenuFunction);
    if (!module)
        return false;
    RefreshForPlugIn(*module);
    module->TE_ShowFunc(frame, 0, 0, 0);
    return true;
}
