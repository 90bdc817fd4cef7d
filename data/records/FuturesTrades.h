#pragma once

#include <algorithm>
#include <cstdint>

// How many in a thousand of a trade's buyers and sellers closed, from its contracts and what it changed the open interest by. The list
// of trades names the trade by it.
constexpr int ClosingPerMille(int contracts, int interestChange)
{
    constexpr int All = 1000, Half = All / 2;
    if (contracts <= 0)
        return 0;
    // Rounded up, since the list rounds down; but never so far that a large trade changes its name.
    const auto closing = static_cast<int>((std::int64_t { Half } * (contracts - interestChange) + contracts - 1) / contracts);
    if (interestChange > 0)
        return std::min(closing, Half - 1);
    return interestChange > -contracts ? std::min(closing, All - 1) : All;
}
