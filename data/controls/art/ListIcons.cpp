// Icons in front of instruments, blocks, formulas, files and titles: lists and trees of all rooms show them.

#include "platform/ui/Art.h"

// Holds line drawings by number, and strips that set several of them side by side. A drawing is a
// path in the manner of SVG: capitals give places, small letters steps from the last point. "M6
// 6h3v3h-3z" starts at 6, 6 and runs three right, three down, three left and back, a square.
// Semicolons part pieces with a colour word or fill of their own. A strip lists its icons in the
// order of their places, so 241 has 9109 first and 360 last; reordering changes what an index
// shows. Some drawings stand under several numbers, such as the folder at 148, 551, 719 and 772,
// and must be changed together.
static const Icons icons {
    { 128, "accent M1 1h13v13h-13z; rise M5 4v1M4 6h2v4h-2zM5 11v1; fall fill M10 3v7M9 4h2v4h-2z" }, // the program

    // Instruments, blocks, markets
    { 324, "M4 2v1M3 4h2v6h-2zM4 11v2; fill M11 2v11M10 5h2v5h-2z" },
    { 325, "gold fill M7.5 1.5l1.9 4 4.3.5-3.2 2.9.9 4.3-3.9-2.2-3.9 2.2.9-4.3-3.2-2.9 4.3-.5z" }, // a favourite
    { 326, "dim M4 2v1M3 4h2v6h-2zM4 11v2M11 2v2M10 5h2v4h-2zM11 10v3" },
    { 265, "M2 2h4v4h-4zM9 2h4v4h-4zM2 9h4v4h-4zM9 9h4v4h-4z" },
    { 266, "accent fill M2 2h4v4h-4zM9 2h4v4h-4zM2 9h4v4h-4zM9 9h4v4h-4z" },                               // a chosen block
    { 621, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM1 7h12M7 1c-3.5 3.5-3.5 8.5 0 12c3.5-3.5 3.5-8.5 0-12z" }, // an extended market
    { 736, "M2 2h11v4h-11zM2 9h11v4h-11z" },

    // Formulas, conditions, templates
    { 148, "M1 13v-10h4l2 2h7v8z" },
    { 585, "M3 1h6l3 3v10h-9zM9 1v3h3" },
    { 595, "M2 1v12h12; accent M5 9l2-3 3 2 3-4" },
    { 597, "M1 13v-10h4l2 2h7v8z; accent M4 10l2-2 2 1 3-2" },
    { 427, "M10 2c-2-1-3 0-3.2 2l-.8 6c-.2 2-1 3-3 2M4 6h6; accent M9 9l4 4M13 9l-4 4" },
    { 428, "rise M4 13v-10M2 5l2-2 2 2; fall M11 2v10M9 10l2 2 2-2" },
    { 719, "M1 13v-10h4l2 2h7v8z" },
    { 720, "M2 2h11v11h-11z; accent M5 7l2 2 4-4" },
    { 721, "M2 2h4v3h-4zM9 5h4v3h-4zM9 11h4v3h-4zM4 6v6h4M4 6h4" },
    { 806, "M1 2h13v11h-13zM6 2v11M7 7h7" },

    // Alarms and the radar
    { 352, "rise fill M7 4l4 6h-8z" },
    { 353, "fall fill M7 11l4-6h-8z" },
    { 360, "dim fill M4 5h6v5h-6z" },
    { 664, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM4 7a3 3 0 1 0 6 0a3 3 0 1 0-6 0z; accent M7 7l4-4" },
    { 9104, "gold M3 11h9M4 10v-4c0-2 1.5-3.5 3.5-3.5s3.5 1.5 3.5 3.5v4; gold fill M7 13h1" },
    { 9109, "rise M2 2h11v11h-11z; rise M6 5v5h2.5a1.5 1.5 0 0 0 0-3h-2.5M6 5h2a1 1 0 0 1 0 2" },
    { 9110, "fall M2 2h11v11h-11z; fall M9.5 5h-2a1.25 1.25 0 0 0 0 2.5a1.25 1.25 0 0 1 0 2.5h-2" },
    { 9111, "M2 2h11v11h-11zM5 7h5" },
    { 9163, "M1 7c3-5 10-5 13 0c-3 5-10 5-13 0z; accent fill M6 7a1.5 1.5 0 1 0 3 0a1.5 1.5 0 1 0-3 0z" },

    // Titles, pages, links
    { 772, "M1 13v-10h4l2 2h7v8z" },
    { 598, "M3 1h9v13h-9zM6 4h3M6 7h3M6 10h3" },
    { 599, "M1 3h10v10h-10zM12 6h2v6l-1 1h-1M4 6h4M4 8h4M4 10h4" },
    { 774, "M6 9l3-3M7 4l1.5-1.5a2.8 2.8 0 0 1 4 4l-1.5 1.5M8 11l-1.5 1.5a2.8 2.8 0 0 1-4-4l1.5-1.5" },
    { 871, "accent fill M6 6h3v3h-3z" },
    { 872, "M10 4l-5 5a1.5 1.5 0 0 0 2 2l5-5a2.5 2.5 0 0 0-3.5-3.5l-5.5 5.5" },
    { 873, "M1 2h13v9h-7l-3 3v-3h-3z" },
    { 874, "M3 1h6l3 3v10h-9zM9 1v3h3; rise M5 10l2-2 2 2 2-3" },
    { 875, "rise fill M6 6h3v3h-3z" },
    { 9118, "M1 3h13v9h-13zM1 3l6 5h1l6-5" },
    { 9164, "M2 13v-5M6 13v-9M10 13v-6M14 13v-11" },
    { 551, "M1 13v-10h4l2 2h7v8z" },
    { 553, "M6 9l3-3M7 4l1.5-1.5a2.8 2.8 0 0 1 4 4l-1.5 1.5M8 11l-1.5 1.5a2.8 2.8 0 0 1-4-4l1.5-1.5" },
    { 554, "M4 2v1M3 4h2v6h-2zM4 11v2; accent M9 6l4-4M9 2h4v4" },

    // In dialogs
    { 146, "M1 4h6M12 4h2M8 2h3v4h-3zM1 11h2M8 11h6M4 9h3v4h-3z" }, // settings
    { 381, "M1 3h13v11h-13zM1 6h13M4 1v2M11 1v2; accent M4 9h1M7 9h1M10 9h1M4 11h1M7 11h1" },
    { 563, "M3 3l8 8M11 3l-8 8" },
    { 626, "M1 8a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM7 4v4h3M5 0h4" },
    { 779, "M2 1h11v6c0 4-3 6-5.5 7c-2.5-1-5.5-3-5.5-7z" },
    { 786, "M2 1h11v6c0 4-3 6-5.5 7c-2.5-1-5.5-3-5.5-7z; accent M5 7l2 2 4-4" },
    { 810, "gold fill M9 1l-6 7h4l-1 6 6-8h-4z" },
    { 812, "M2 2h11v4h-11zM2 9h11v4h-11z; accent M4 4h1M4 11h1" },
};

// Strips for image lists.
static const Pictures strips {
    { 148, { 148 }, RGB(192, 192, 192) }, { 585, { 585 }, RGB(192, 192, 192) },
    { 241, { 9109, 9110, 360 }, RGB(0, 0, 255) },                       // bought, sold, neither
    { 802, { 33330, 33331, 33332, 33333, 33334 }, RGB(192, 192, 192) }, // the bar of pages
};
