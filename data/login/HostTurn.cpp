#include "data/login/HostTurn.h"

#include "data/login/LoginEdition.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/store/LinkState.h"
#include "platform/base/Base.h"

#include <random>
#include <utility>

namespace
{

std::vector<int> g_drawnHosts; // by chance, in this run of the program

int RandomBelow(int count)
{
    static std::mt19937 generator { std::random_device {}() };
    return static_cast<int>(generator() % static_cast<unsigned>(count));
}

// Kinds of TestHostsInParallel.
enum { MainList = 0, AdvancedList = 1, FirstVipList = 3 };

int VipListOfEdition()
{
    constexpr int withSecondList = 2;
    return g_loginEdition.offersVipHosts == withSecondList ? 1 : 0;
}

} // namespace

bool IsInArea(const HostTable& hosts, int index) { return !g_isHostInArea || g_isHostInArea(text::Field(hosts.areas[index])); }

HostTable& CHostTurn::GetHosts() const { return g_bLevel2Login ? L2Hosts : m_vipHost >= 0 ? VipHosts[VipListOfEdition()] : HqHosts; }

int CHostTurn::GetHost() const
{
    const HostTable& hosts = GetHosts();
    const int host = m_vipHost >= 0 ? m_vipHost : m_linkedHost >= 0 ? m_linkedHost : hosts.primaryHost;
    return host < hosts.count ? host : -1;
}

void CHostTurn::Begin(bool keepsHost, bool isUsersHost)
{
    m_keepsHost = keepsHost;
    m_vipHost = -1;
    m_isVipSearchDue = false;
    FindVipHost(isUsersHost);
    if (keepsHost && !isUsersHost && m_vipHost < 0 && m_linkedHost < 0) {
        const int linked = FindLinkedHost(GetHosts());
        m_linkedHost = linked >= 0 ? linked : GetHosts().primaryHost;
    }
}

// An edition may have hosts of their own for some accounts.
void CHostTurn::FindVipHost(bool isUsersHost)
{
    const int list = VipListOfEdition();
    const bool isOffered = g_loginEdition.offersVipHosts && g_mainConfig.findsFastestHost && !g_bLevel2Login;
    if (!isOffered || !HasVipHostsToTry(g_loginRecord.kind) || VipHosts[list].count == 0 || m_sameHostTries > 0)
        return;
    if (m_keepsHost)
        m_vipHost = isUsersHost ? -1 : FindLinkedHost(VipHosts[list]);
    else
        m_isVipSearchDue = m_isSearchDue;
}

std::optional<CHostTurn::Search> CHostTurn::GetDueSearch() const
{
    if (m_isVipSearchDue)
        return Search { FirstVipList + VipListOfEdition(), "正在查找最快的VIP主站..." };
    const bool isSettled = m_vipHost >= 0 || m_sameHostTries > 0 || m_keepsHost || !m_isSearchDue;
    if (isSettled || !g_mainConfig.findsFastestHost || (g_bLevel2Login && L2Hosts.count == 1))
        return std::nullopt;
    return g_bLevel2Login ? Search { AdvancedList, "正在查找最快的高级行情主站..." } : Search { MainList, "正在查找最快的主站..." };
}

bool CHostTurn::TakeFastest(int host)
{
    if (std::exchange(m_isVipSearchDue, false)) {
        m_vipHost = host; // without one it is the ordinary hosts' turn
        return true;
    }
    if (host < 0)
        return false;
    m_isSearchDue = false;
    GetHosts().primaryHost = static_cast<std::int16_t>(host);
    return true;
}

bool CHostTurn::HasOthers() const { return !g_bLevel2Login && m_vipHost < 0; }

bool CHostTurn::TakeRetry()
{
    if (m_sameHostTries >= g_mainConfig.sameHostRetries)
        return false;
    ++m_sameHostTries;
    return true;
}

int CHostTurn::NextHost()
{
    const int count = HqHosts.count, current = GetHost();
    if (count <= 1)
        return -1;
    if (g_mainConfig.drawsHosts && !g_isHostInArea) {
        if (static_cast<int>(g_drawnHosts.size()) >= count)
            return -1;
        if (std::ranges::find(g_drawnHosts, current) == g_drawnHosts.end())
            g_drawnHosts.push_back(current);
        int next = current;
        while (static_cast<int>(g_drawnHosts.size()) < count && std::ranges::find(g_drawnHosts, next) != g_drawnHosts.end())
            next = RandomBelow(count);
        g_drawnHosts.push_back(next);
        return next;
    }
    for (int step = 1; step <= count; ++step) {
        const int next = (current + step) % count;
        if (next == m_firstTriedHost)
            return -1;
        if (IsInArea(HqHosts, next))
            return next;
    }
    return -1;
}

void CHostTurn::GoTo(int host)
{
    if (m_firstTriedHost < 0)
        m_firstTriedHost = host;
    if (m_linkedHost >= 0)
        m_linkedHost = host; // what the user has chosen is for his own next login
    else
        HqHosts.primaryHost = static_cast<std::int16_t>(host);
}
