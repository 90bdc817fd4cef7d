#pragma once

// The colours and fonts of the moment as records, for windows that others draw.

#include "modules/api/PlugIn.h"

struct [[gnu::packed]] SchemeState
{
    std::int32_t scheme; // the user's choice
    std::int32_t isDark;
};
static_assert(sizeof(SchemeState) == 8);

void GetCurrentScheme(SchemeColorRecord* colors, SchemeFontRecord* fonts, SchemeState* state = nullptr);
