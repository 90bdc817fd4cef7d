#pragma once

// The broker's trading hosts, out of the trading client's configuration and the user's settings.

#include "modules/api/AddinHosting.h"

#include <string>
#include <vector>

struct TradeHostList
{
    static constexpr int ServiceHostType = 3; // takes the jobs of the add-in's dialogs

    struct Host
    {
        char name[50];
        char address[50];
        std::uint16_t port;
        int type;
    };

    static TradeHostList Read(addin::IAddinPort& client);
    int ChooseHost() const;
    void SetUp(addin::ITcClient& session) const;

    std::string classification;
    int brokerId = 0;
    int balancing = 0;
    int primaryIndex = 0;
    std::vector<Host> hosts;
};
