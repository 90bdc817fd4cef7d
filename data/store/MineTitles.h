#pragma once

// Titles of news and notes that charts mark, as the information client gives them, kept by instrument so that a chart shown
// again has its marks at once.

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

struct [[gnu::packed]] ext_info_title
{
    std::int16_t type;     // 0: none
    std::int16_t kind;     // MineTitleKind
    char reserved4[6];
    std::int32_t date;     // yyyymmdd
    std::int32_t time;     // hhmmss
    char title[90];
    std::int16_t group;
    char reserved110[46];
};
static_assert(sizeof(ext_info_title) == 156 && offsetof(ext_info_title, time) == 14 && offsetof(ext_info_title, group) == 108);

enum MineTitleKind : std::int16_t { DayMineTitles = 1, KlineMineTitles = 2 };

struct MineTitles
{
    int fetched = 0; // GetSecondsOfDay when they came
    std::vector<ext_info_title> titles;
};

using MineTitleCache = std::unordered_map<int, MineTitles>; // by global index
extern MineTitleCache g_dayMineTitles;
extern MineTitleCache g_klineMineTitles;

// Global indexes mean other instruments after a login; a new trading day has other titles.
void ClearCodeDataCache();
