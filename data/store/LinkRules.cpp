#include "data/store/LinkRules.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"

#include <algorithm>

bool PrefersSingleTrades() { return g_settings.tickTrades && !g_HostOptions.summedTradesFirst; }

bool IsHqLinkUsable() { return !g_HostOptions.push || g_UserRights.shanghaiPush || g_UserRights.shenzhenPush; }
bool IsHqLinkActive() { return g_HostOptions.secondCodeSet && IsHqLinkUsable() && !g_HostOptions.pushRights; }
bool IsHqLinkReady() { return IsHqLinkActive() && g_UserRights.mainForce; }

bool IsHkCodeOnline(const CodeRecord* record) { return record && record->kind == HongKongClass && g_UserRights.hongKong; }

bool IsCodeLinkOnline(const CodeRecord* record)
{
    if (!record)
        return false;
    if (IsHkCodeOnline(record))
        return true;
    if (!IsHqLinkUsable() || IsIndexRecord(record))
        return false;
    return record->market == Shenzhen ? g_UserRights.shenzhenPush : record->market == Shanghai && g_UserRights.shanghaiPush;
}

// The extended markets have a host of their own: either may be gone while the other goes on.
static bool HasHost(int index) { return (index >= FirstExtendedIndex ? g_bDsConnected : g_bHqConnected) != 0; }

bool IsFed(int index) { return g_state.isOffline || HasHost(index); }

bool HasLinkForQuotes(std::span<const std::int16_t> instruments)
{
    return g_bHqConnected || (g_bDsConnected && std::ranges::any_of(instruments, [](int index) { return index >= FirstExtendedIndex; }));
}

bool DoRefreshesRest(int index) { return index < FirstExtendedIndex && IsOutsideTradeTime(); }
bool MayRefresh(int index) { return HasHost(index) && !DoRefreshesRest(index); }

bool MayRefresh(std::span<const std::int16_t> instruments)
{
    return std::ranges::any_of(instruments, [](int index) { return MayRefresh(index); });
}

int GetRefreshPeriod(bool fast)
{
    if (g_state.networkCondition == 0)
        return 10000;
    return fast ? 3000 : 6000;
}

int GetHqRefreshInterval(bool secondary)
{
    if (g_shell.isQuoteLinkLive && !g_shell.isQuoteLinkLive())
        return 120000;
    if (secondary)
        return 6000;
    if (IsHqLinkUsable())
        return 800;
    return g_state.networkCondition == 0 ? 3000 : 2000;
}
