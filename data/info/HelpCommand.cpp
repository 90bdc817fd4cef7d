/*
 * Registers the help command, offered when a help address is set or qzvw.chm lies in the home
 * folder.
 */
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"

static bool HasHelp() { return !g_state.helpAddress.empty() || files::Exists(g_strHomePath + "qzvw.chm"); }

static const FrameCommand opensHelp(
    CommandHelp, [](CWnd&) { OpenHelpFile(); }, {}, HasHelp);
