// Links that name a layout.

#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/info/web/HomePageView.h"
#include "data/layouts/LayoutList.h"
#include "data/pages/PageServices.h"
#include "data/store/LifeStep.h"
#include "platform/base/Text.h"

namespace
{

// The commands count the layouts of each kind by themselves.
void OpenLayout(std::string_view name, int kind, int firstCommand)
{
    // Position among the layouts of this kind only: the third custom layout in g_layouts gets
    // firstCommand + 2, whatever system layouts stand before it. AddLayoutMenuItems hands out its
    // commands by the same count, so both must walk g_layouts in the same order.
    int position = 0;
    for (const ScreenLayoutRecord& layout : g_layouts) {
        if (layout.kind != kind)
            continue;
        // The first match ends the search; a name that no layout of the kind has posts nothing.
        if (text::EqualNoCase(layout.shortName, name))
            return PostFrameCommand(firstCommand + position);
        ++position;
    }
}

std::vector<HomePageLayout> ListForHomePage()
{
    std::vector<HomePageLayout> listed;
    for (const ScreenLayoutRecord& layout : g_layouts)
        listed.push_back({ layout.shortName, layout.displayName, layout.kind == ScreenLayoutRecord::System });
    return listed;
}

// Stores the function and not its result, so a later call lists g_layouts as it is then.
const LifeStep servesHomePage(LifeStep::AfterSettings, 0, [] { g_homePageLayouts = ListForHomePage; });

const LinkCommand commands[] = {
    { "padcode_", [](std::string_view name) { OpenLayout(name, ScreenLayoutRecord::Custom, CommandFirstCustomLayout); } },
    { "syspadcode_", [](std::string_view name) { OpenLayout(name, ScreenLayoutRecord::System, CommandFirstSystemLayout); } },
};

} // namespace
