/*
 * Fills the caller's records from the global scheme and settings as they are at the call; later
 * changes need another call.
 */
#include "data/controls/CurrentScheme.h"

#include "data/controls/ColorScheme.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>

void GetCurrentScheme(SchemeColorRecord* colors, SchemeFontRecord* fonts, SchemeState* state)
{
    constexpr int handedOn[] = { 1, 2, 4 }; // of the seven font settings: those of figures, texts and lists
    *colors = {};
    // The record's array must have room for all 36 words.
    std::copy(std::begin(g_scheme.words), std::end(g_scheme.words), colors->words);
    *fonts = {};
    // The fonts are packed together: settings 1, 2 and 4 land in places 0, 1 and 2.
    for (size_t i = 0; i < std::size(handedOn); ++i) {
        const FontSetting& font = g_settings.fonts[handedOn[i]];
        text::SetField(fonts->fonts[i].name, font.name);
        fonts->fonts[i].height = font.height;
    }
    // Darkness is judged by the background in use, not by the number of the chosen scheme.
    if (state)
        *state = { g_settings.colorScheme, IsDarkColor(g_scheme[SchemeBackground]) };
}
