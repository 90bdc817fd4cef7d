// Commands of the main frame that open a configured link or a window of an outside module.

#include "data/bridge/ModuleEntries.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/ViewList.h"
#include "data/quote/MainConfig.h"
#include "data/store/history/DataChecks.h"

namespace
{

constexpr int MostLinks = 20;

void OpenConfiguredLink(CWnd&, int command)
{
    const auto position = static_cast<size_t>(command - CommandFirstLink);
    if (command == CommandMainLink)
        OpenLink(g_mainConfig.f11Page.address);
    else if (position < g_mainConfig.webPages.size())
        OpenLink(g_mainConfig.webPages[position].address);
}

void ShowRating(CWnd& frame)
{
    if (const int index = GetActiveViewCodeIndex(); index >= 0)
        frame.SendMessage(WM_SHOW_RATING_DIALOG, static_cast<WPARAM>(index));
}

bool HasServiceZone() { return HasServiceZoneMenu() && g_mainConfig.hasWebInformation && !g_mainConfig.webInformation.empty(); }

const FrameCommand commands[] = {
    { { CommandMainLink, CommandFirstLink + MostLinks - 1 }, OpenConfiguredLink },
    { CommandRating, ShowRating },
    { CommandServiceZone, [](CWnd&) { OpenLink(g_mainConfig.webInformation); }, {}, HasServiceZone },
    { CommandInfoWorkshop, [](CWnd& frame) { QZV_ShowInfoWorkshop && QZV_ShowInfoWorkshop(frame.m_hWnd); } },
    { CommandMiniPage, [](CWnd& frame) { QS_ShowMiniPage && QS_ShowMiniPage(frame.m_hWnd); } },
};

const MenuEntry workshopEntry(CommandInfoWorkshop, "资讯工场", CommandAnnouncements);
const MenuEntry serviceZoneEntry(CommandServiceZone, "客服专区", CommandHelp);

} // namespace
