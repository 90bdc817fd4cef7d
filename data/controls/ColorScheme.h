#pragma once

// The colours that the user chooses: 36 numbered words, as they lie in scheme.dat. Painting code reads g_scheme, so that the
// next paint after a change is in the new colours.

#include "platform/base/Types.h"

enum SchemeWord {
    SchemeBackground = 0, // also what XOR lines are mixed with
    SchemeAxes = 1,
    SchemeAxisText = 2,
    SchemeRise = 3,
    SchemeFallBar = 4,
    SchemeLevel = 5,
    SchemeFall = 6,
    SchemeTitle = 7,
    SchemeOtherLines = 8,
    SchemeText = 9,
    SchemeHighlight = 10,
    SchemeDrawing = 11,
    SchemeOutput1 = 12, // to 17: the lines of an indicator
    SchemeVolume = 18,
    SchemeGridBackground = 21,
    SchemeGridLines = 22, // not seen where they equal the background
    SchemeGridSelection = 23,
    SchemeGridHeader = 24,
    SchemeSortMark = 25,
    SchemeGridRise = 26,
    SchemeGridFall = 27,
    SchemeGridLevel = 28,
    SchemeGridName = 29,
    SchemeGridVolume = 30,
    SchemeGridValue = 31,
    SchemeInfoText = 32,
    SchemeInfoBackground = 33,
    SchemeTreeText = 34,
    SchemeTreeBackground = 35,
    SchemeWords = 36,
};

struct ColorScheme
{
    COLORREF words[SchemeWords];
    COLORREF operator[](int word) const { return words[word]; }
    bool operator==(const ColorScheme&) const = default;
};
static_assert(sizeof(ColorScheme) == 144);

constexpr int BuiltInSchemeCount = 2;
extern const ColorScheme BuiltInSchemes[BuiltInSchemeCount]; // dark, light
extern ColorScheme g_scheme;

constexpr bool IsDarkColor(COLORREF color) { return GetRValue(color) < 100 && GetGValue(color) < 100 && GetBValue(color) < 100; }

// Makes these the current colours, with the kit's pens, brushes and fonts, and gives bars, dialogs and menus the dark or the
// light look that suits the background. Views are repainted by who asks for the change.
// Prices are dim while no quotes come: what no longer moves must not look live.
void UseColorScheme(const ColorScheme& scheme, bool arePricesDim = false);
void DimColorScheme(bool arePricesDim);               // the one in use, with the colours that have changed since
void UseSchemeColor(SchemeWord word, COLORREF color); // this one alone, until the next scheme

// Of turnover, amplitude and other plain figures that move with the quotes: the text's colour, dim with the prices.
COLORREF GetFigureColor();

// A list may show instruments of several hosts. While one of these lives, prices are painted dim or live whatever the page's are.
class CPriceColors
{
public:
    explicit CPriceColors(bool areDim);
    ~CPriceColors();
    CPriceColors(const CPriceColors&) = delete;
    CPriceColors& operator=(const CPriceColors&) = delete;

private:
    const bool m_wereDim;
};

// The same for a whole chart or panel, whose pens and brushes follow.
class CChartColors
{
public:
    explicit CChartColors(bool areDim);
    ~CChartColors();
    CChartColors(const CChartColors&) = delete;
    CChartColors& operator=(const CChartColors&) = delete;

private:
    const bool m_wereDim;
};

// Of a figure on a ground of its own, such as the selected row: easy to read there, but a dim one stays dim.
COLORREF GetFigureColorOn(COLORREF ground, COLORREF color);
