#include "data/bridge/PlugInCommands.h"

#include "data/bridge/TeModuleSet.h"
#include "data/ids/FrameCommands.h"
#include "platform/base/Text.h"

std::vector<PlugInCommand> ListPlugInFunctions()
{
    struct Range
    {
        int kind;
        int first;
    };
    constexpr Range ranges[] = { { TeMenuFunction, CommandFirstPlugInFunction }, { TeFunctionPage, CommandFirstPlugInPage } };
    std::vector<PlugInCommand> commands;
    for (const Range& range : ranges) {
        int position = 0;
        while (const TeModule* module = g_teModules.FindModuleByKind(position, range.kind))
            commands.push_back({ range.first + position++, std::string(text::Field(module->info.menuText)) });
    }
    return commands;
}

bool RunPlugInFunction(int command, HWND frame)
{
    const TeModule* module = g_teModules.FindModuleByKind(command - CommandFirstPlugInFunction, TeMenuFunction);
    if (!module)
        return false;
    RefreshForPlugIn(*module);
    module->TE_ShowFunc(frame, 0, 0, 0);
    return true;
}
