#pragma once

// Named sets of indicators for the K-line chart, and the instruments that are always shown with one. Kept in the user's folder.

#include "data/records/Records.h"

#include <string_view>
#include <vector>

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

constexpr size_t MostTemplates = 50, MostTemplateBinds = 200;
extern std::vector<TemplateRecord> g_templates;
extern std::vector<TemplateBindRecord> g_templateBinds;

// The templates first, both after the formula engine: names that it doesn't know become MA or MACD.
void LoadPriPack();
void LoadPriBand();
bool SavePriPack();
bool SavePriBand();

int FindTemplate(std::string_view name);       // -1; in any letter case
int FindBoundTemplate(const CodeRecord* code); // -1
