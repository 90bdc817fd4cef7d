/*
 * Walks the host rotation through a table of cases without any network. Each case fills HqHosts,
 * closes some areas and sets the retries. The loop then plays a login in which no host answers:
 * Begin, then TakeRetry or NextHost with GoTo, until NextHost gives a negative number. The hosts
 * tried are gathered as a string of digits.
 */
#include "data/login/HostTurn.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/quote/QuoteConnection.h"

#include <gtest/gtest.h>

TEST(HostTurn, LeadsThroughAllHostsOfTheAreaAndEnds)
{
    const HostTable before = HqHosts;
    const struct
    {
        int hosts, current, retries;
        std::string closedAreas;
        std::string tried;
        int linked = -1; // the host of a login that nobody has asked for
    } cases[] = {
        { 1, 0, 0, "", "" },
        { 1, 0, 2, "", "00" },
        { 4, 0, 0, "", "1230" }, // the first one gets a second try
        { 4, 2, 1, "", "23012" },
        { 4, 0, 0, "13", "20" },
        { 4, 0, 0, "0123", "" },
        { 4, 0, 1, "", "23012", 2 },
        { 4, 0, 0, "0", "123", 9 }, // the linked one has left the list
    };
    const auto link = std::make_unique<CQuoteConnection>(0);
    g_quoteConnections[0] = link.get();
    for (const auto& one : cases) {
        SCOPED_TRACE(one.tried);
        HqHosts = { .count = static_cast<std::int16_t>(one.hosts), .primaryHost = static_cast<std::int16_t>(one.current) };
        // Area and address of a host are both its index as one digit, so closedAreas "13" shuts
        // hosts 1 and 3, and from host 0 the turn gives "20".
        for (int host = 0; host < one.hosts; ++host)
            HqHosts.areas[host][0] = HqHosts.address[host][0] = static_cast<char>('0' + host);
        link->SetHost(std::to_string(one.linked).c_str(), 0);
        g_isHostInArea = [&](std::string_view area) { return one.closedAreas.find(area) == std::string::npos; };
        g_mainConfig.sameHostRetries = one.retries;
        CHostTurn turn;
        std::string tried;
        // The longest turn expected has five hosts; the limit of ten ends one that would go round
        // for good.
        while (tried.size() < 10) {
            turn.Begin(one.linked >= 0, false);
            if (!turn.TakeRetry()) {
                const int next = turn.NextHost();
                if (next < 0)
                    break;
                turn.GoTo(next);
            }
            tried += static_cast<char>('0' + turn.GetHost());
            link->SetHost(tried.substr(tried.size() - 1).c_str(), 0);
        }
        EXPECT_EQ(tried, one.tried);
        EXPECT_TRUE(one.linked < 0 || HqHosts.primaryHost == one.current) << "what the user has chosen stays";
    }
    // The global table holds a plain pointer, and link dies with this test.
    g_quoteConnections[0] = nullptr;
    g_isHostInArea = {};
    g_mainConfig.sameHostRetries = 0;
    HqHosts = before;
}
