#pragma once

// Finds rows by code. Rows whose codes differ only in letter case hang on one chain, in the order of the table, so that
// the first match is that of a search through all rows.

#include <cstdint>
#include <string_view>
#include <vector>

class CCodeIndex
{
public:
    void Clear();
    void Reserve(size_t rows);
    void Add(std::string_view code, int row);

    // The first row that fits among those with this code in any letter case; -1 when there is none.
    template <typename Fits>
    int Find(std::string_view code, Fits fits) const
    {
        if (m_slots.empty())
            return -1;
        const std::uint64_t key = KeyOf(code);
        for (size_t slot = SlotOf(key); m_slots[slot].first >= 0; slot = (slot + 1) & (m_slots.size() - 1)) {
            if (m_slots[slot].key != key)
                continue;
            for (int at = m_slots[slot].first; at >= 0; at = m_next[at]) {
                if (fits(at))
                    return at;
            }
            return -1;
        }
        return -1;
    }

private:
    struct Slot
    {
        std::uint64_t key = 0;
        int first = -1;
        int last = -1;
    };

    static std::uint64_t KeyOf(std::string_view code); // its first eight characters, in capitals
    size_t SlotOf(std::uint64_t key) const { return (key * 0x9E3779B97F4A7C15ull) >> m_shift; }
    void Grow(size_t slots);

    std::vector<Slot> m_slots; // a power of two, at most half full
    std::vector<int> m_next;   // by row; -1 ends a chain
    size_t m_used = 0;
    int m_shift = 64;
};
