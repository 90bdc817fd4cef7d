#include "data/quote/HostChoice.h"

#include "data/quote/HostTable.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Ini.h"

namespace
{

int ReadAdvancedOption(const char* key, int missing) { return ini::GetInt(g_strHomePath + "l2plugin.cfg", "Version", key, missing); }

} // namespace

bool HasVipHostsToTry(int loginKind) { return loginKind != 0 && VipHosts[0].count + VipHosts[1].count > 0; }

bool HasLevel2HostsToTry() { return g_bLevel2Login && L2Hosts.count > 0 && ReadAdvancedOption("HasLevel2Engine", 0) != 0; }

bool IsInfoScreenMode()
{
    constexpr int secondScreen = 2;
    return g_state.screenMode < secondScreen && g_bLevel2Login && ReadAdvancedOption("Level2_Info", 1) != 0;
}
