#pragma once

// The ticks of whole past days, kept in a file while the program runs. Only this index knows where they lie.

#include "data/quote/ReplyRecords.h"
#include "data/store/table/InstrumentId.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

class HistiCacheIndex
{
public:
    // With every entry taken, the oldest gives way.
    void Append(const InstrumentId& instrument, int date, std::span<const TickRecord> ticks);
    std::optional<std::vector<TickRecord>> Read(const InstrumentId& instrument, int date) const; // nothing unless the whole day is there
    void Clear() { *this = {}; }

private:
    struct Entry
    {
        InstrumentId instrument;
        int date = 0;
        size_t count = 0;
        std::int64_t offset = 0;
    };
    std::array<Entry, 1000> m_entries;
    size_t m_next = 0;
};
extern HistiCacheIndex g_histiCache;
