#pragma once

// Templates of indicators as they lie in the user's folder.

#include <cstdint>

// PriPack.dat
struct [[gnu::packed]] TemplateRecord
{
    char name[32];
    std::int16_t paneCount;  // at most 10
    std::int16_t period;     // -1: any; the file counts from 0, its other numbers are one higher
    char indicators[10][32]; // over the bars, then of each pane
};
static_assert(sizeof(TemplateRecord) == 356);

// PriBand.dat
struct [[gnu::packed]] TemplateBindRecord
{
    std::int16_t market;
    char code[13];
    char templateName[32];
};
static_assert(sizeof(TemplateBindRecord) == 47);
