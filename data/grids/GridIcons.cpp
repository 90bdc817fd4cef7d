/*
 * Holds the drawings of the grid's icons as short path texts, each tied to a number from GridIcon.
 * Code that draws passes only the number, as DrawGridIcon does.
 */
#include "data/grids/GridIcons.h"

#include "platform/ui/Art.h"

// Each row carries its own number, so the order of rows is free. The signals take FirstSignalIcon
// to +3, right below GridSettingsIcon, so a fifth would collide with it. The states run from 0 to
// 6, each with one more bar than the last.
static const Icons icons {
    { GridCornerIcon, "M12.5 4h-9l4.5 4-4.5 4h9" },
    { GridHelpIcon, "accent M2.5 8a5.5 5.5 0 1 0 11 0a5.5 5.5 0 1 0-11 0zM6.3 6.6a1.7 1.7 0 1 1 2.6 1.5c-.6.4-.9.7-.9 1.4M8 11.3v.2" },
    { GridSettingsIcon, "M2 4h12M2 8h12M2 12h12M5 2.5v3M11 6.5v3M7 10.5v3" },
    { GridOpenIcon, "M2 3h12v10h-12zM2 6h12M6 6v7" },
    { InfoIcon, "gold M3 3h10v8h-6l-3 3v-3h-1z" },
    { InfoManyIcon, "gold fill M3 3h10v8h-6l-3 3v-3h-1z" },
    { FirstSignalIcon, "rise M8 13v-9M4.5 7.5l3.5-3.5 3.5 3.5" },
    { FirstSignalIcon + 1, "rise fill M8 3l5 6h-3v4h-4v-4h-3z" },
    { FirstSignalIcon + 2, "fall M8 3v9M4.5 8.5l3.5 3.5 3.5-3.5" },
    { FirstSignalIcon + 3, "fall fill M8 13l5-6h-3v-4h-4v4h-3z" },
    { FirstStateIcon, "gold fill M1 12h2v2h-2z; dim M4 12h9" },
    { FirstStateIcon + 1, "gold fill M1 12h2v2h-2zM3 10h2v4h-2z; dim M6 12h7" },
    { FirstStateIcon + 2, "gold fill M1 12h2v2h-2zM3 10h2v4h-2zM5 8h2v6h-2z; dim M8 12h5" },
    { FirstStateIcon + 3, "gold fill M1 12h2v2h-2zM3 10h2v4h-2zM5 8h2v6h-2zM7 6h2v8h-2z; dim M10 12h3" },
    { FirstStateIcon + 4, "gold fill M1 12h2v2h-2zM3 10h2v4h-2zM5 8h2v6h-2zM7 6h2v8h-2zM9 4h2v10h-2z" },
    { FirstStateIcon + 5, "gold fill M1 12h2v2h-2zM3 10h2v4h-2zM5 8h2v6h-2zM7 6h2v8h-2zM9 4h2v10h-2zM11 3h2v11h-2z" },
    { FirstStateIcon + 6, "rise fill M1 12h2v2h-2zM3 10h2v4h-2zM5 8h2v6h-2zM7 6h2v8h-2zM9 4h2v10h-2zM11 2h3v12h-3z" },
};
