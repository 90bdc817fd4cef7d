#include "data/quote/HostChoice.h"

#include "data/quote/HostLists.h"
#include "data/quote/HostTable.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

int ReadAdvancedOption(const char* key, int missing) { return ini::GetInt(g_strHomePath + "l2plugin.cfg", "Version", key, missing); }

bool IsAdvancedInformationOn() { return g_bLevel2Login && ReadAdvancedOption("Level2_Info", 1) != 0; }

// A centre without a list of branches takes all of them.
bool TakesBranch(std::string_view branchIds, int branchId)
{
    const auto isIt = [branchId](std::string_view id) { return !text::Trim(id).empty() && text::ToInt(text::Trim(id)) == branchId; };
    return text::Trim(branchIds).empty() || std::ranges::any_of(text::Split(branchIds, ','), isIt);
}

} // namespace

bool HasAdvancedEngine() { return ReadAdvancedOption("HasLevel2Engine", 0) != 0; }

bool HasVipHostsToTry(int loginKind) { return loginKind != 0 && VipHosts[0].count + VipHosts[1].count > 0; }

bool HasLevel2HostsToTry(bool wantsAdvancedQuotes) { return wantsAdvancedQuotes && L2Hosts.count > 0 && HasAdvancedEngine(); }

HostTable& GetExtendedHosts() { return g_UserRights.hongKong && SsDsHosts.count > 0 ? SsDsHosts : DsHosts; }

int FindLinkedHost(const HostTable& hosts)
{
    const auto isLinked = [&hosts, link = g_quoteConnections[0]](int host) {
        return link && host >= 0 && host < hosts.count && text::Field(hosts.address[host]) == link->GetHostAddress()
            && hosts.port[host] == link->GetPort();
    };
    if (isLinked(hosts.primaryHost)) // several may have one address
        return hosts.primaryHost;
    for (int host = 0; host < hosts.count; ++host) {
        if (isLinked(host))
            return host;
    }
    return -1;
}

std::string GetLinkedHostName()
{
    for (const HostTable* hosts : { g_bLevel2Login ? &L2Hosts : &HqHosts, &VipHosts[0], &VipHosts[1] }) {
        if (const int host = FindLinkedHost(*hosts); host >= 0)
            return std::string(text::Field(hosts->name[host]));
    }
    return {};
}

bool IsBranchServed(int branchId, std::span<const std::string> signOnHosts)
{
    LoadTradeCentres();
    bool hasCentre = false;
    for (int i = 0; i < WtHosts.count; ++i) {
        if (!TakesBranch(text::Field(WtHosts.yybIds[i]), branchId))
            continue;
        hasCentre = true;
        const auto isThisCentre = [i](const std::string& host) {
            return text::EqualNoCase(host, text::Field(WtHosts.name[i])) || text::EqualNoCase(host, text::Field(WtHosts.address[i]));
        };
        if (std::ranges::any_of(signOnHosts, isThisCentre))
            return true;
    }
    return !hasCentre;
}

bool HasAdvancedInformation() { return IsAdvancedInformationOn() && HasAdvancedEngine(); }

bool IsInfoScreenMode()
{
    constexpr int secondScreen = 2;
    return g_state.screenMode < secondScreen && (IsAdvancedInformationOn() || GetEditionNumber("Version", "InfoScreen") != 0);
}
