#include "data/zst/ZstOptions.h"

#include "data/store/settings/SettingsTable.h"

ZstOptions g_zstOptions;

static const bool isKept = AddSettings({
    { "ZstQhIndex", &g_zstOptions.futuresIndicator, 0, 13 },
    { "ZstRightLine", &g_zstOptions.hasRightSeparator },
    { "ZstFlowRefresh", &g_zstOptions.refreshesDrive },
    { "ZstWorldIndexes", &g_zstOptions.offersWorldIndexes },
    { "ZstDelayNotice", &g_zstOptions.hasDelayNotice },
    { "HideFilledOrders", &g_zstOptions.hidesFilledOrders },
    { "ZstNotices", &g_zstOptions.notices, ZstOptions::NoNotices, ZstOptions::AlwaysNotices },
});
