#include "data/login/HostTurn.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"

#include <gtest/gtest.h>

TEST(HostTurn, LeadsThroughAllHostsOfTheAreaAndEnds)
{
    const HostTable before = HqHosts;
    const struct
    {
        int hosts, current, retries;
        std::string closedAreas;
        std::string tried;
    } cases[] = {
        { 1, 0, 0, "", "" },
        { 1, 0, 2, "", "00" },
        { 4, 0, 0, "", "1230" }, // the first one gets a second try
        { 4, 2, 1, "", "23012" },
        { 4, 0, 0, "13", "20" },
        { 4, 0, 0, "0123", "" },
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.tried);
        HqHosts = { .count = static_cast<std::int16_t>(one.hosts), .primaryHost = static_cast<std::int16_t>(one.current) };
        for (int host = 0; host < one.hosts; ++host)
            HqHosts.areas[host][0] = static_cast<char>('0' + host);
        g_isHostInArea = [&](std::string_view area) { return one.closedAreas.find(area) == std::string::npos; };
        g_mainConfig.sameHostRetries = one.retries;
        CHostTurn turn;
        std::string tried;
        while (tried.size() < 10) {
            if (!turn.TakeRetry()) {
                const int next = turn.NextHost();
                if (next < 0)
                    break;
                turn.GoTo(next);
            }
            tried += static_cast<char>('0' + HqHosts.primaryHost);
        }
        EXPECT_EQ(tried, one.tried);
    }
    g_isHostInArea = {};
    g_mainConfig.sameHostRetries = 0;
    HqHosts = before;
}
