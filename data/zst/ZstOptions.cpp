#include "data/zst/ZstOptions.h"

#include "data/pages/RenamedFormulas.h"
#include "data/store/settings/SettingsTable.h"
#include "modules/formulacalc/IndexInfo.h"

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

static const FormulaFollower followsIndicator([](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
    if (after.kind == IndicatorFormula && g_zstOptions.futuresIndicator == before.code)
        g_zstOptions.futuresIndicator = after.code;
});
