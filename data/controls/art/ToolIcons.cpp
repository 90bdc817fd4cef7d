// Icons of tool bars and menus, by the command that they stand for.

#include "data/ids/ChartCommands.h"
#include "data/ids/DrawTools.h"
#include "data/ids/FrameCommands.h"
#include "platform/ui/Art.h"

// Pairs the numbers of commands and drawing tools with small line drawings, written as text in the
// manner of SVG paths. Capital letters take absolute points and small ones relative steps, with y
// growing downward. "M3 3h8v8h-8z" starts at (3,3), goes 8 right, 8 down and 8 left and closes,
// which gives a square from 3 to 11. A semicolon begins a new part, and words such as accent,
// fill, gold, rise or fall stand before the path that they style. Keep new drawings within about 0
// to 14 both ways, like their neighbours, so that they match in size.
static const Icons icons {
    // Going about the program
    { CommandBack, "M2 7h11M2 7l4-4M2 7l4 4" },
    { CommandQuotesPage, "M1 2h13v11h-13zM1 5h13M1 9h13M5 2v11" },
    { CommandIntradayPage, "M1 1v13h13; accent M4 9l2-4 2 3 2-2 3 4" },
    { CommandKlinePage, "M3 2v1M2 4h2v6h-2zM3 11v2M12 1v2M11 4h2v6h-2zM12 11v1; fill M7 3v9M7 5h1v4h-1z" },
    { CommandBasicData, "M3 1h6l3 3v10h-9zM9 1v3h3M6 7h3M6 10h3" },
    { CommandConnect, "M5 1v4M10 1v4M3 5h9v2c0 2.5-2 4-4.5 4s-4.5-1.5-4.5-4zM7.5 11v3" },
    { CommandReplay, "M3 3a6 6 0 1 1-2 5M3 1v3h3M7 5v3h3" },
    { CommandPageUp, "M7 13v-10M3 7l4-4 4 4M3 1h8" },
    { CommandPageDown, "M7 1v10M3 7l4 4 4-4M3 13h8" },
    { CommandAdjustForward, "M2 13v-3h4v-3h4v-4h4; accent M2 5l3-3M2 2h3v3" },
    { CommandTrade, "M1 5h11M9 2l3 3-3 3M14 10h-11M6 7l-3 3 3 3" },
    { CommandDrawToolBar, "M2 13l1-4 7-7 3 3-7 7zM8 4l3 3" },
    { CommandOwnerBlocks, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM7 7v0M7 4v1M7 7v3" },
    { CommandHelp, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM5 5.5a2 2 0 1 1 2.5 2c-.5.2-.5.5-.5 1M7 10.5v.01" },
    { CommandAbout, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0zM7 4v0M7 7v3" },

    // Periods
    { CommandPeriod1Minute, "M1 1v13h13; accent M4 10l2-4 3 2 4-5" },

    // Pages
    { 33330, "M2 7h11M2 7l4-4M2 7l4 4" },
    { 33331, "M2 7h11M13 7l-4-4M13 7l-4 4" },
    { 33332, "M3 3h8v8h-8z" },
    { 33333, "M12 4a5.5 5.5 0 1 0 1 4M12 1v3h-3" },
    { 33334, "M3 3l8 8M11 3l-8 8" },

    // Drawing tools
    { DrawToolSegment, "M3 11l8-8; accent fill M2 11h1v1h-1zM11 2h1v1h-1z" },
    { DrawToolLine, "M1 13l12-12; accent fill M4 9h1v1h-1zM9 4h1v1h-1z" },
    { DrawToolGoldenSection, "M1 2h12M1 7h12M1 9h12M1 13h12; accent M4 13l6-11" },
    { DrawToolPercentages, "M1 2h12M1 5h12M1 8h12M1 11h12M1 14h12" },
    { DrawToolWaveBands, "M1 3h12M1 12h12; accent M2 12l4-9 3 6 4-6" },
    { DrawToolRegressionBand, "M2 9l10-6M2 13l10-6; accent M2 11l10-6" },
    { DrawToolExtendedRegressionBand, "M2 9l12-7M2 13l12-7; accent M2 11l6-3.5" },
    { DrawToolRegressionLine, "accent M1 11l12-8; fill M3 7h0M6 10h0M8 4h0M11 7h0" },
    { DrawToolCycles, "M2 1v12M5 1v12M8 1v12M11 1v12M14 1v12" },
    { DrawToolFibonacciTimes, "M1 1v12M2 1v12M4 1v12M7 1v12M12 1v12" },
    { DrawToolSpeedLines, "M1 13l12-12M1 13l12-8M1 13l12-4" },
    { DrawToolGannFan, "M1 13l4-12M1 13l12-12M1 13l12-6M1 13h12M1 13l8-12" },
    { DrawToolText, "M2 3v-1h10v1M7 2v11M5 13h4" },
    { DrawToolRectangle, "M2 4h11v7h-11z" },
    { DrawToolArc, "M1 12a7 9 0 0 1 12 0" },
    { DrawToolGannTimes, "M1 1v12M3 1v12M6 1v12M10 1v12; accent M1 7h12" },
    { DrawToolUpMark, "rise M7 13v-11M3 6l4-4 4 4" },
    { DrawToolDownMark, "fall M7 1v11M3 8l4 4 4-4" },
    { DrawToolPriceChannel, "M1 9l9-7M4 13l9-7" },
    { DrawToolParallelLines, "M1 8l7-7M3 11l9-9M6 13l7-7" },
    { CommandDeleteLine, "M2 4h10M5 4v-2h4v2M3 4l1 10h6l1-10M6 7v4M8 7v4" },
    { DrawToolGoldenLevels, "M1 3h12M1 7h12M1 12h12; gold M3 12l3-9" },
    { DrawToolGoldenTargets, "M1 12l4-7 3 4 5-7; gold M1 2h12" },
    { DrawToolArrow, "M2 12l10-10M6 2h6v6" },
    { DrawToolRay, "M2 12l11-11; accent fill M2 11h1v1h-1z" },
    { DrawToolCircle, "M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0z" },
    { DrawToolCircumcircle, "M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0z; accent M7 2l4 8h-8z" },
    { DrawToolPinnedText, "M1 1h12v12h-12zM4 4h6M7 4v6" },
    { DrawToolHorizontal, "M1 7h12; accent fill M6 6h2v2h-2z" },
    { DrawToolVertical, "M7 1v12; accent fill M6 6h2v2h-2z" },
    { DrawToolParallelRays, "M2 10l9-9M5 13l9-9; accent fill M2 9h1v1h-1zM5 12h1v1h-1z" },
    { DrawToolMeasure, "M1 5h13v5h-13zM4 5v2M7 5v2M10 5v2" },
    { DrawToolPriceLabel, "M1 10h6M7 7h7v6h-7z" },
};
