#include "data/bridge/PlugInCommands.h"

#include "data/bridge/TeModuleSet.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Text.h"

namespace
{

// An edition lists its modules under [Modules]: Name1 and Link1 to Name14 and Link14.
std::string GetModuleText(const char* key, int command)
{
    return GetEditionText("Modules", key + std::to_string(command - CommandFirstPlugInModule + 1));
}

// A link to one of these commands might lead round in a circle.
bool HasModule(int command)
{
    const std::string link = GetModuleText("Link", command);
    const auto namesModule = [&link](std::string_view prefix) { return BeginsWith(link, std::string(prefix) + "MODULE"); };
    return !link.empty() && !namesModule(InternalLinkPrefix) && !namesModule(ShortInternalLinkPrefix);
}

const FrameCommand opensModule({ CommandFirstPlugInModule, CommandLastPlugInModule }, [](CWnd&, int command) {
    if (HasModule(command))
        OpenLink(GetModuleText("Link", command));
});

} // namespace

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
        for (int position = 0; const TeModule* module = g_teModules.FindModuleByKind(position, range.kind); ++position) {
            if (HasRight(module->info.neededRight))
                commands.push_back({ range.first + position, std::string(text::Field(module->info.menuText)) });
        }
    }
    for (int command = CommandFirstPlugInModule; command <= CommandLastPlugInModule; ++command) {
        if (const std::string name = GetModuleText("Name", command); !name.empty() && HasModule(command))
            commands.push_back({ command, name });
    }
    return commands;
}

bool RunPlugInFunction(int command, HWND frame)
{
    const TeModule* module = g_teModules.FindModuleByKind(command - CommandFirstPlugInFunction, TeMenuFunction);
    if (!module || !HasRight(module->info.neededRight))
        return false;
    RefreshForPlugIn(*module);
    module->TE_ShowFunc(frame, 0, 0, 0);
    return true;
}
