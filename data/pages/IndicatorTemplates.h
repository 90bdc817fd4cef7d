#pragma once

// Named sets of indicators for the K-line chart, and the instruments that are always shown with one. Kept in the user's folder.

#include "data/records/Records.h"
#include "data/records/TemplateRecords.h"

#include <string_view>
#include <vector>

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
