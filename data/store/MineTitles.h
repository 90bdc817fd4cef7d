#pragma once

// Titles of news and notes that charts mark, as the information client gives them, kept by instrument so that a chart shown
// again has its marks at once.

#include "data/store/table/InstrumentId.h"
#include "modules/api/NewsClient.h"

#include <map>
#include <vector>

struct MineTitles
{
    int fetched = 0; // GetSecondsOfDay when they came
    std::vector<ext_info_title> titles;

    bool AreFresh() const; // not long after, charts needn't ask again
};

using MineTitleCache = std::map<InstrumentId, MineTitles>;
extern MineTitleCache g_dayMineTitles;
extern MineTitleCache g_klineMineTitles;

// A new trading day has other titles.
void ClearCodeDataCache();
