#pragma once

#include "data/quote/QuoteConnection.h"

// Milliseconds after which a connect is given up. One that leads through a proxy or relay ends by itself: these have a time limit for the
// link to them and for each of their answers, and the one that is silent is named.
inline unsigned GetConnectPatience(unsigned ofDirectLink)
{
    constexpr unsigned longestTalk = 120000;
    const ProxySettings route = GetRouteSettings();
    return route.hasProxy || route.useRelay ? longestTalk : ofDirectLink;
}
