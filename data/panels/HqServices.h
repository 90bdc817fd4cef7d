#pragma once

// What the quote panel asks of the trade client and of the information module. The shell hands the functions in where there
// is one; without them the panel shows no orders and no rating.

#include "data/records/Records.h"

#include <functional>
#include <vector>

struct HqOrder // of today
{
    bool isSell = false;
    float price = 0;
    int ordered = 0; // shares
    int filled = 0;
};

struct HqServices
{
    std::function<std::vector<HqOrder>(const CodeRecord* code)> orders;
    std::function<bool(const CodeRecord* code)> hasRating;
    std::function<int()> marketSignal; // of the whole market: 0 to 3, -1
};
extern HqServices g_hqServices;
