/*
 * Keeps the colours twice: s_live has the scheme as it was chosen, g_scheme is what painting reads
 * and may have its prices dimmed. UseColorScheme sets both and then brings the GDI kit, the look
 * of reading texts and the theme into line. CPriceColors and CChartColors switch the dimming for a
 * scope and put back what was there. Dimming starts from s_live each time, so it doesn't add up.
 */
#include "data/controls/ColorScheme.h"

#include "data/controls/GdiKit.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Legible.h"
#include "platform/ui/ReadingLook.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <utility>

// As colours are written everywhere else: red first.
static constexpr COLORREF Rgb(std::uint32_t redFirst)
{
    // 0xF0474F becomes RGB(240, 71, 79). The number can't be used as it is, because a COLORREF has
    // red in its lowest byte.
    return RGB(static_cast<int>(redFirst >> 16), static_cast<int>(redFirst >> 8 & 255), static_cast<int>(redFirst & 255));
}

// A table with too many numbers doesn't compile, but one with too few does, and its last words
// become 0, which is black.
static constexpr ColorScheme Scheme(const std::uint32_t (&words)[SchemeWords])
{
    ColorScheme scheme {};
    for (int i = 0; i < SchemeWords; ++i)
        scheme.words[i] = Rgb(words[i]);
    return scheme;
}

// A number's place in its table is its SchemeWord, so a new word in the middle of that enumeration
// needs its number at the same place in both tables.
constexpr ColorScheme BuiltInSchemes[BuiltInSchemeCount] = {
    Scheme({
        0x0B0D10, 0x3A4552, 0x7D8896, 0xF0474F, 0x28B8C8, 0xC8D0DA, 0x1FBF75, 0xE6B450, 0x5A6675, 0xC8D0DA, // 0-9
        0x13263B, 0xFF8C1A, 0xF2F2F2, 0xF0C33C, 0xE06BE0, 0x3FCF8E, 0x8AA0B4, 0x4C9DF0, 0xE6B450, 0x7D8896, // 10-19
        0x7D8896, 0x0B0D10, 0x171C22, 0x4C9DF0, 0xC8D0DA, 0xE6B450, 0xF0474F, 0x1FBF75, 0xC8D0DA, 0xE6B450, // 20-29
        0xE6B450, 0xC8D0DA, 0xC8D0DA, 0x0F1216, 0xC8D0DA, 0x0F1216,                                         // 30-35
    }),
    Scheme({
        0xFFFFFF, 0xBCC6D0, 0x5D6B7A, 0xD0202A, 0x0B7F8F, 0x1C2733, 0x08803F, 0x8A5F00, 0x93A1AF, 0x1C2733, // 0-9
        0xE2EEFC, 0x5B21D6, 0x1C2733, 0x9A6A00, 0xA8329E, 0x08803F, 0x5D6B7A, 0x1668C4, 0x7A5B00, 0x5D6B7A, // 10-19
        0x5D6B7A, 0xFFFFFF, 0xE3E8ED, 0x1668C4, 0x1C2733, 0x8A5F00, 0xD0202A, 0x08803F, 0x1C2733, 0x7A5B00, // 20-29
        0x7A5B00, 0x1C2733, 0x1C2733, 0xF4F6F8, 0x1C2733, 0xF4F6F8,                                         // 30-35
    }),
};

// New schemes are assigned into this one object, so pointers to its words stay good when the
// scheme changes.
constinit ColorScheme g_scheme = BuiltInSchemes[0];

namespace
{

constinit ColorScheme s_live = BuiltInSchemes[0];
bool s_arePricesDim = false;
bool s_isKitDim = false;

// Works on its own copy. Each colour is dimmed towards the ground it is drawn on, the chart's or
// the grid's.
ColorScheme WithDimPrices(ColorScheme scheme)
{
    constexpr int ofCharts[] = { SchemeRise, SchemeFallBar, SchemeLevel, SchemeFall };
    constexpr int ofGrids[] = { SchemeGridRise, SchemeGridFall, SchemeGridLevel, SchemeGridVolume, SchemeGridValue };
    for (const int word : ofCharts)
        scheme.words[word] = MakeDim(scheme[word], scheme[SchemeBackground]);
    for (int word = SchemeOutput1; word <= SchemeVolume; ++word) // lines of indicators; one of their colours marks large trades
        scheme.words[word] = MakeDim(scheme[word], scheme[SchemeBackground]);
    for (const int word : ofGrids)
        scheme.words[word] = MakeDim(scheme[word], scheme[SchemeGridBackground]);
    return scheme;
}

bool PaintPricesDim(bool areDim)
{
    const bool wereDim = std::exchange(s_arePricesDim, areDim);
    // Asking for the state that already holds copies nothing, so nested scopes cost little.
    if (wereDim != areDim)
        g_scheme = areDim ? WithDimPrices(s_live) : s_live;
    return wereDim;
}

bool PaintChartDim(bool areDim)
{
    const bool wereDim = PaintPricesDim(areDim);
    // The kit has a flag of its own, because CPriceColors changes g_scheme without reloading the
    // kit. The scheme is switched first, so that the new colours are in place when the kit
    // reloads.
    if (std::exchange(s_isKitDim, areDim) != areDim)
        g_GdiKit.ReloadColors();
    return wereDim;
}

} // namespace

void UseColorScheme(const ColorScheme& scheme, bool arePricesDim)
{
    g_scheme = s_live = scheme;
    // g_scheme has just been set undimmed. With the flag still true from before,
    // PaintPricesDim(true) would see no change and leave the prices bright.
    s_arePricesDim = false;
    PaintPricesDim(arePricesDim);
    g_GdiKit.Reload();
    s_isKitDim = arePricesDim;
    const FontSetting& texts = g_settings.fonts[2];
    SetReadingLook({ .font = { .lfHeight = texts.height, .lfWeight = texts.weight, .lfFaceName = texts.name },
        .text = scheme[SchemeInfoText],
        .ground = scheme[SchemeInfoBackground] });
    SetTheme(IsDarkColor(scheme[SchemeBackground]) ? DarkTheme : LightTheme);
}

// Passes a copy, as UseColorScheme assigns to s_live while it still reads its argument.
void DimColorScheme(bool arePricesDim) { UseColorScheme(ColorScheme(s_live), arePricesDim); }

void UseSchemeColor(SchemeWord word, COLORREF color)
{
    // Starts from s_live: g_scheme may hold dimmed colours, which would then become the chosen
    // ones and be dimmed again.
    ColorScheme scheme = s_live;
    scheme.words[word] = color;
    UseColorScheme(scheme, s_arePricesDim);
}

COLORREF GetFigureColor() { return s_arePricesDim ? MakeDim(g_scheme[SchemeText], g_scheme[SchemeBackground]) : g_scheme[SchemeText]; }

// The state before is kept and put back, rather than simply switched off, so that scopes can nest;
// they have to end in reverse order.
CPriceColors::CPriceColors(bool areDim) : m_wereDim(PaintPricesDim(areDim)) {}
CPriceColors::~CPriceColors() { PaintPricesDim(m_wereDim); }

CChartColors::CChartColors(bool areDim) : m_wereDim(PaintChartDim(areDim)) {}
CChartColors::~CChartColors() { PaintChartDim(m_wereDim); }

COLORREF GetFigureColorOn(COLORREF ground, COLORREF color)
{
    // While prices are dim, no more contrast is asked for than the colour has on the grid's
    // ground. A dim colour with a contrast of 2 there, if that is below LegibleContrast, need only
    // reach 2 here and so stays dim.
    const double usual = s_arePricesDim ? GetContrast(color, g_scheme[SchemeGridBackground]) : LegibleContrast;
    return MakeLegible(color, ground, std::min(usual, LegibleContrast));
}
