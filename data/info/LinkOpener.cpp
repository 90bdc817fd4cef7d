#include "data/frame/Links.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"

// The program's own links look like those of the web, but never leave the machine.
static void OpenWebLink(std::string_view link, int)
{
    if (IsWebAddress(link) && !IsInternalLink(link) && g_shell.open && !CheckTerminalMode())
        g_shell.open(link);
}

static const LifeStep servesLinks(LifeStep::AfterSettings, 0, [] { g_shell.openLink = OpenWebLink; });
