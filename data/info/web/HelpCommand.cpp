/*
 * Opens the edition's own help, a configured address or a file in the home folder, in preference
 * to the general help.htm, and passes HasHelp along so that the command is tied to one of them
 * existing.
 */
#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/ids/FrameCommands.h"
#include "data/info/web/PageFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"

static bool HasEditionsHelp() { return !g_state.helpAddress.empty() || files::Exists(g_strHomePath + "qzvw.chm"); }
static bool HasHelp() { return HasEditionsHelp() || files::Exists(g_strHomePath + "webs\\help.htm"); }

static void OpenHelp(CWnd&)
{
    if (HasEditionsHelp())
        OpenHelpFile();
    else
        OpenLink(PrepareWebPages() + "help.htm");
}

static const FrameCommand opensHelp(CommandHelp, OpenHelp, {}, HasHelp);
