#pragma once

// The small pictures of the intraday chart.

enum ZstIcon {
    ZstAlarmIcon = 7350,
    ZstCloseCentreIcon,
    ZstOpenCentreIcon,
    ZstNoticeIcon,
    ZstHelpIcon,
    ZstPresetIcon,
    ZstMarksShownIcon,
    ZstMarksHiddenIcon,
    ZstMineIcon,
    ZstMinesIcon,
    ZstMineKindIcon, // in the colour of the kind
    ZstBuyIcon,
    ZstSellIcon,
    ZstNeutralIcon,
};
constexpr int ZstIconSize = 16;
