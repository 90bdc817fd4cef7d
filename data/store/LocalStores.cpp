#include "data/store/LocalStores.h"

#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"

#include <algorithm>
#include <vector>

struct LocalStore
{
    int order;
    std::function<void()> create;
    std::function<void()> load;
};

static std::vector<LocalStore>& Stores()
{
    static std::vector<LocalStore> stores;
    return stores;
}

bool AddLocalStore(int order, std::function<void()> create, std::function<void()> load)
{
    auto& stores = Stores();
    const auto place =
        std::upper_bound(stores.begin(), stores.end(), order, [](int wanted, const LocalStore& other) { return wanted < other.order; });
    stores.insert(place, { order, std::move(create), std::move(load) });
    return true;
}

void CreateLocalStores()
{
    for (const LocalStore& store : Stores()) {
        if (store.create)
            store.create();
    }
    g_configTables = std::make_unique<CConfigTables>();
}

void LoadConfigTablesAndDs()
{
    if (g_configTables) {
        g_configTables->LoadClassifications();
        g_configTables->LoadRules();
    }
    ResetRefreshStamps();
    for (const LocalStore& store : Stores()) {
        if (store.load)
            store.load();
    }
    if (g_state.hasExtendedMarkets && g_stockTable->GetCount(ExtendedCount) == 0 && files::Exists(g_strUserPath + "hq_cache\\ds_code.dat"))
        LoadDsTables();
}
