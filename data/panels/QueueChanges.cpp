#include "data/panels/QueueChanges.h"

#include <algorithm>
#include <optional>

namespace
{

using Queue = std::span<const unsigned>;

// Entry i is the place where order i of the present queue stood before; it ends with the first order that isn't found. The place of the
// head, entry 0, is set by MatchHead.
std::vector<size_t> MatchFollowers(Queue before, Queue now)
{
    std::vector<size_t> places { 0 };
    for (size_t i = 1; i < now.size(); ++i) {
        const Queue rest = before.subspan(places.back() + 1);
        const auto found = std::ranges::find(rest, now[i]);
        if (found == rest.end())
            break;
        places.push_back(places.back() + 1 + static_cast<size_t>(found - rest.begin()));
    }
    // Where several orders had the same volume, the last of them is taken: orders leave at the head rather than in the middle.
    size_t end = before.size();
    for (size_t i = places.size() - 1; i >= 1; end = places[i--]) {
        for (size_t k = places[i]; k < end; ++k)
            places[i] = before[k] == now[i] ? k : places[i];
    }
    return places;
}

// The head may have been filled in part, so it is looked for among the orders that were at least as large. The one right before its
// follower is the most likely.
bool MatchHead(Queue before, Queue now, std::vector<size_t>& places)
{
    std::optional<std::pair<size_t, size_t>> best;
    for (size_t second = places[1]; second >= 1; --second) {
        for (size_t head = second; before[second] == now[1] && head-- > 0;) {
            if (before[head] < now[0])
                continue;
            if (!best || (head + 1 == second && best->first + 1 != best->second))
                best = { head, second };
            break;
        }
    }
    if (best)
        std::tie(places[0], places[1]) = *best;
    return best.has_value();
}

} // namespace

std::vector<QueueEntry> TrackQueueChanges(Queue before, Queue now)
{
    std::vector<QueueEntry> entries;
    const auto add = [&entries](Queue orders, QueueMark mark) {
        for (const unsigned volume : orders)
            entries.push_back({ volume, mark });
    };
    std::vector<size_t> places = before.empty() || now.empty() ? std::vector<size_t>() : MatchFollowers(before, now);
    const bool isKnown = places.size() > 1 ? MatchHead(before, now, places) : !places.empty() && before.size() == 1 && before[0] >= now[0];
    if (!isKnown) {
        add(now, QueueMark::Waiting);
        return entries;
    }

    const size_t head = places[0];
    add(before.first(head), QueueMark::Filled);
    add(now.first(1), before[head] == now[0] ? QueueMark::Waiting : QueueMark::PartlyFilled);
    for (size_t i = head + 1; i < before.size(); ++i)
        add(before.subspan(i, 1), std::ranges::binary_search(places, i) ? QueueMark::Waiting : QueueMark::Cancelled);
    add(now.subspan(places.size()), QueueMark::New);
    return entries;
}
