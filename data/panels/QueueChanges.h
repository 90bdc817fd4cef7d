#pragma once

// What became of the orders that waited at a price. The exchange tells only their volumes, so they are known again by these.

#include <span>
#include <vector>

enum class QueueMark { Waiting, Filled, PartlyFilled, Cancelled, New };

struct QueueEntry
{
    unsigned volume;
    QueueMark mark = QueueMark::Waiting;
    bool operator==(const QueueEntry&) const = default;
};

// Both queues begin with their head. The orders of both in one list; those of now without marks where the two don't match.
std::vector<QueueEntry> TrackQueueChanges(std::span<const unsigned> before, std::span<const unsigned> now);
