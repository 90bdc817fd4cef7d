// Links that name a layout.

#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/layouts/LayoutList.h"
#include "data/pages/PageServices.h"
#include "platform/base/Text.h"

namespace
{

// The commands count the layouts of each kind by themselves.
void OpenLayout(std::string_view name, int kind, int firstCommand)
{
    int position = 0;
    for (const ScreenLayoutRecord& layout : g_layouts) {
        if (layout.kind != kind)
            continue;
        if (text::EqualNoCase(layout.shortName, name))
            return PostFrameCommand(firstCommand + position);
        ++position;
    }
}

const LinkCommand commands[] = {
    { "padcode_", [](std::string_view name) { OpenLayout(name, ScreenLayoutRecord::Custom, CommandFirstCustomLayout); } },
    { "syspadcode_", [](std::string_view name) { OpenLayout(name, ScreenLayoutRecord::System, CommandFirstSystemLayout); } },
};

} // namespace
