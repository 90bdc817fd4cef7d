#pragma once

// Which host a login goes to: the user's own, the fastest, or after a failure the next one. It only chooses; the login dialog
// searches and connects.

#include "data/quote/HostTable.h"

#include <optional>

class CHostTurn
{
public:
    // With each press of the login button. A host that is kept needs no search; the user may just have chosen it from the ordinary
    // list, else it is the linked one.
    void Begin(bool keepsHost, bool isUsersHost);

    // While a search is due, its result decides. False where no host answered.
    struct Search
    {
        int list; // of TestHostsInParallel
        const char* status;
    };
    std::optional<Search> GetDueSearch() const;
    bool TakeFastest(int host);
    void SetSearchDue(bool isDue) { m_isSearchDue = isDue; }

    // The list that this login connects to, and the host in it; -1: there is none
    HostTable& GetHosts() const;
    int GetHost() const;

    // After a failure
    bool HasOthers() const; // only ordinary hosts stand in for each other
    bool TakeRetry();       // the same host may be tried once more
    int NextHost();         // -1: no other one is left
    void GoTo(int host);

private:
    void FindVipHost(bool isUsersHost);

    int m_vipHost = -1;    // found for this press
    int m_linkedHost = -1; // of a login that nobody has asked for: at first the linked one
    int m_firstTriedHost = -1;
    int m_sameHostTries = 0;
    bool m_keepsHost = false;
    bool m_isSearchDue = true;
    bool m_isVipSearchDue = false;
};

bool IsInArea(const HostTable& hosts, int index); // which the user has chosen
