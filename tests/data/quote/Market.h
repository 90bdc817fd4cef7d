#pragma once

// The made-up market on both ends: files in the terminal's folders, and a quote host on this machine that trades it. The
// host lives as long as the test program; its clock stands still.

#include "data/store/table/DsMarkets.h"
#include "quotehost/QuoteHost.h"
#include "tests/MadeMarket.h"

inline CQuoteHost& TheHost()
{
    static const auto host = [] {
        HostSettings settings;
        settings.seed = 3;
        settings.isSmall = true;
        settings.date = MadeMarketDate;
        settings.second = 10 * 3600;
        settings.speed = 0;
        auto made = std::make_unique<CQuoteHost>(settings);
        if (!made->Start())
            std::abort();
        return made;
    }();
    return *host;
}

class CTestMarket : public CMadeMarket
{
public:
    CTestMarket()
    {
        g_HostOptions = {};
        g_UserRights = {};
        host.SetBehaviour({});
        g_state.hasExtendedMarkets = true;
        LoadDsTables();
        if (!isLoaded || !g_stockTable->GetDsRecord(FirstExtendedIndex))
            std::abort();
    }
    ~CTestMarket() { host.SetBehaviour({}); }

    CQuoteHost& host = TheHost();
};
