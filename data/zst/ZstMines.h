#pragma once

// The news of a day about an instrument, gathered by the minute at which the chart marks them.

#include "data/store/table/TradingTime.h"
#include "modules/api/NewsClient.h"

#include <span>
#include <string>
#include <vector>

struct ZstMineRecord
{
    int minute;              // of the day, within the trading hours
    int kind;                // of its first title; 0: of none
    std::vector<int> titles; // their places in the list
};

std::vector<ZstMineRecord> GroupMineTitles(std::span<const ext_info_title> titles, const SessionTable& sessions); // the latest first
std::string ListMineTitles(const ZstMineRecord& mine, std::span<const ext_info_title> titles);                    // a line each
