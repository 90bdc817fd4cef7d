#pragma once

// Titles of news and notes that charts mark, as the information client gives them, kept by instrument so that a chart shown
// again has its marks at once.

#include "modules/api/NewsClient.h"

#include <unordered_map>
#include <vector>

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
