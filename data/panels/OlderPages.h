#pragma once

// Hosts count pages back from the newest trade, so every trade made meanwhile moves the pages. An older page is therefore asked
// for so that it ends with the oldest trades that are held, and is cut where these begin.

#include "data/store/table/SessionMinute.h"

#include <algorithm>
#include <span>

// So many held trades are asked for again: single trades are often alike, a run of them is not.
constexpr int GetPageOverlap(size_t held) { return static_cast<int>(std::min<size_t>(held, 8)); }

// How many trades at the front of the page are older than all that are held. Both have the oldest first.
template <typename Trade>
size_t CountOlderTrades(std::span<const Trade> page, std::span<const Trade> held, const SessionTable& sessions)
{
    if (held.empty())
        return page.size();
    const auto isSame = [](const Trade& a, const Trade& b) { return a.minute == b.minute && a.price == b.price && a.volume == b.volume; };
    const auto oldest = held.first(static_cast<size_t>(GetPageOverlap(held.size())));
    if (const auto found = std::ranges::find_end(page, oldest, isSame); !found.empty())
        return static_cast<size_t>(found.begin() - page.begin());
    for (size_t part = std::min(oldest.size(), page.size()); part > 0; --part) {
        if (std::ranges::equal(page.last(part), oldest.first(part), isSame))
            return page.size() - part;
    }
    const int first = ToSessionMinute(held.front().minute, sessions);
    const auto isOlder = [&](const Trade& trade) { return ToSessionMinute(trade.minute, sessions) < first; };
    return static_cast<size_t>(std::ranges::find_if_not(page, isOlder) - page.begin());
}
