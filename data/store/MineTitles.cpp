#include "data/store/MineTitles.h"

#include "data/store/LocalStores.h"
#include "data/store/table/TradingTime.h"

#include <cstdlib>

MineTitleCache g_dayMineTitles;
MineTitleCache g_klineMineTitles;

bool MineTitles::AreFresh() const
{
    constexpr int freshSeconds = 45;
    return !titles.empty() && std::abs(GetSecondsOfDay() - fetched) < freshSeconds;
}

void ClearCodeDataCache()
{
    g_dayMineTitles.clear();
    g_klineMineTitles.clear();
}

static const bool isRegistered = AddLocalStore(1, ClearCodeDataCache);
