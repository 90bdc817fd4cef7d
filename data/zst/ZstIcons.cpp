/*
 * Pairs icon numbers of the intraday chart with their drawings, written as pen moves with a colour
 * or fill word before them and semicolons between parts.
 */
#include "data/zst/ZstIcons.h"

#include "platform/ui/Art.h"

// The preset icon shows the notation: M2 2h10v10h-10z runs round a square from 2 to 12, and M7
// 4v6M4 7h6 sets a plus in its middle.
static const Icons icons {
    { ZstAlarmIcon, "gold M2 11h11l-2-2v-3a3.5 3.5 0 0 0-7 0v3zM6 13h3" },
    { ZstCloseCentreIcon, "M2 3v10M2 8h11; dim M2 8l4-4 3 2 4-3" },
    { ZstOpenCentreIcon, "M2 3v10; accent M2 8h11; dim M2 8l4 4 3-2 4 3" },
    { ZstNoticeIcon, "M2 6h3l4-3v10l-4-3h-3zM11 6q2 2 0 4" },
    { ZstHelpIcon, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM5 5.5a2 2 0 1 1 2 2v1M7 10.5v0" },
    { ZstPresetIcon, "M2 2h10v10h-10zM7 4v6M4 7h6" },
    { ZstMarksShownIcon, "M1 7q6-7 12 0q-6 7-12 0z; fill M6 7a1 1 0 1 0 2 0a1 1 0 1 0-2 0z" },
    { ZstMarksHiddenIcon, "M1 7q6-7 12 0q-6 7-12 0zM2 12l10-10" },
    { ZstMineIcon, "gold M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0zM7 4v3M7 9.5v0" },
    { ZstMinesIcon, "gold fill M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0z" },
    { ZstMineKindIcon, "fill M7 2l5 5-5 5-5-5z" },
    { ZstBuyIcon, "rise fill M7 4l4 6h-8z" },
    { ZstSellIcon, "fall fill M7 11l4-6h-8z" },
    { ZstNeutralIcon, "dim M4 7h6" },
};
