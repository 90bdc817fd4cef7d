// Icons of the views, by their templates.

#include "platform/ui/Art.h"

// Pairs the numbers of view templates with line drawings in a path notation like that of SVG. In
// 130 the frame starts at (1,2) and runs 13 right and 11 down to (14,13), and the strokes after it
// divide it into a table. A part after a semicolon can carry its own style word: 496 draws its
// axes plain, one curve with accent and a second one with dim. The entries are not sorted by
// number, so look for a number in the whole list before adding it.
static const Icons icons {
    { 132, "M1 7l6-6 6 6M3 6v8h8v-8M6 14v-4h2v4" },
    { 130, "M1 2h13v11h-13zM1 5h13M1 9h13M5 2v11" },
    { 449, "M1 1h13v13h-13zM10 1v13M1 9h9; accent M3 6l2-2 2 1 1-2" },
    { 448, "M1 1h5v5h-5zM9 1h5v5h-5zM1 9h5v5h-5zM9 9h5v5h-5z" },
    { 332, "M1 1h13v13h-13zM1 5h13M5 5v9; accent M8 12v-2M11 12v-4" },
    { 796, "M7 7v-6a6 6 0 1 0 6 6zM9 1a5 5 0 0 1 4 4h-4z" },
    { 178, "M3 1h6l3 3v10h-9zM9 1v3h3M6 7h3M6 10h3" },
    { 177, "M2 1h11v13h-11zM5 4h3v3h-3zM10 4v3M5 10h5" },
    { 179, "M2 5h3l6-3v10l-6-3h-3zM4 9v4h2v-3M13 6v2" },
    { 450, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM1 7h12M7 1c-3.5 3.5-3.5 8.5 0 12c3.5-3.5 3.5-8.5 0-12z" },
    { 333, "M2 1h10v13l-5-4-5 4z" },
    { 497, "M1 3h10v10h-10zM12 6h2v6l-1 1h-1M4 6h4M4 8h4M4 10h4" },
    { 498, "M1 3h10v10h-10zM12 6h2v6l-1 1h-1; accent M3 10l2-3 2 1 2-3" },
    { 797, "M2 13v-4M6 13v-8M10 13v-5M14 13v-11" },
    { 793, "M1 2h13v11h-13zM1 5h13; accent M6 7l-2 2 2 2M9 7l2 2-2 2" },
    { 495, "M2 1v12h12; accent M4 11v-3M7 11v-6M10 11v-4" },
    { 496, "M2 1v12h12; accent M4 9l3-3 2 2 4-5; dim M4 11l3-1 3 1 3-2" },
    { 337, "M2 3c0-2 11-2 11 0v9c0 2-11 2-11 0zM2 3c0 2 11 2 11 0M2 7c0 2 11 2 11 0" },
    { 334, "M2 3c0-2 11-2 11 0v9c0 2-11 2-11 0zM2 3c0 2 11 2 11 0; accent M5 11v-2M7 11v-4M9 11v-3" },
    { 335, "M1 2h13v11h-13zM1 5h13M1 8h13M1 11h13M5 2v11M9 2v11" },
    { 330, "M2 2h4v4h-4zM9 2h4v4h-4zM2 9h4v4h-4z; accent M9 13v-3M11 13v-5M13 13v-2" },
    { 331, "M2 2h4v4h-4zM2 9h4v4h-4z; accent M9 3h5M9 6h3M9 10h5M9 13h4" },
    { 499, "M1 2h13v11h-13zM5 2v11M9 2v11; accent M2 9h2M6 7h2M10 5h3" },
    { 336, "M7 7v-6a6 6 0 1 0 6 6z; accent M10 1v4M13 1v4" },
    { 343, "M1 13h13M2 11v-4M5 11v-4M8 11v-4M11 11v-4M13 11v-4M1 5l6-4 7 4z" },
};
