#include "data/store/MineTitles.h"

#include "data/store/LocalStores.h"

MineTitleCache g_dayMineTitles;
MineTitleCache g_klineMineTitles;

void ClearCodeDataCache()
{
    g_dayMineTitles.clear();
    g_klineMineTitles.clear();
}

static const bool isRegistered = AddLocalStore(1, ClearCodeDataCache);
