/*
 * Supplies the tool bar's icons as path texts and the program's picture as a drawing function.
 * Both are handed over by static objects, so nothing here has to be called. A word before a path,
 * such as "rise" or "accent", names its colour.
 */
#include "data/shell/ShellIcons.h"

#include "platform/ui/Art.h"

static const Icons icons {
    { BackIcon, "M10 3L5 8L10 13" },
    { GridIcon, "M2 3H14V13H2Z; M2 6H14M2 10H14M6 3V13" },
    { IntradayIcon, "M2 13H14M2 2V13; accent M3 10L6 6L9 8L13 3" },
    { KlineIcon, "rise M4 2V5M4 11V14M2 5H6V11H2Z; fall M11 2V4M11 9V13; fall fill M9 4H13V9H9Z" },
    { TextIcon, "M3 2H13V14H3Z; M5 5H11M5 8H11M5 11H9" },
    { FavoritesIcon, "gold M8 2L10 6L14 6.5L11 9.5L12 14L8 11.5L4 14L5 9.5L2 6.5L6 6Z" },
    { ConnectIcon, "M5 2V6M11 2V6M3 6H13V8A5 5 0 0 1 3 8Z; accent M8 13V15" },
    { MultiIcon, "M2 2H14V14H2Z; M8 2V14M2 8H14" },
    { ReplayIcon, "accent M13 8A5 5 0 1 1 11 4; M11 1V4H8" },
    { PageUpIcon, "M3 9L8 4L13 9; M3 13H13" },
    { PageDownIcon, "M3 7L8 12L13 7; M3 3H13" },
    { WizardIcon, "M1 4H15V12H1Z; M4 7H5M7 7H8M10 7H11M5 10H11" },
};

// Three candles, in the same colours whatever the scheme.
static void DrawProgramIcon(CDC& dc, const CRect& whole)
{
    constexpr COLORREF ground = RGB(0x17, 0x1B, 0x21), rise = RGB(0xF0, 0x47, 0x4F), fall = RGB(0x28, 0xB8, 0xC8);
    constexpr int bodyWidth = 12, wickWidth = 4, wickLength = 8;
    constexpr struct
    {
        // Positions of the bodies within the 64 by 64 picture registered below; the wicks are
        // worked out from them.
        int left, top, height;
        COLORREF color;
    } candles[] = { { 8, 32, 20, rise }, { 24, 24, 16, fall }, { 40, 12, 24, rise } };
    dc.FillSolidRect(whole, ground);
    for (const auto& candle : candles) {
        // The wick is centred and reaches 8 beyond both ends of the body. For the first candle it
        // starts at 8 + (12 - 4) / 2 = 12 across and 32 - 8 = 24 down, and is 20 + 16 = 36 high.
        const int wickLeft = candle.left + (bodyWidth - wickWidth) / 2;
        dc.FillSolidRect(wickLeft, candle.top - wickLength, wickWidth, candle.height + 2 * wickLength, candle.color);
        dc.FillSolidRect(candle.left, candle.top, bodyWidth, candle.height, candle.color);
    }
}

static const Pictures pictures { { ProgramPicture, { 64, 64 }, DrawProgramIcon } };
