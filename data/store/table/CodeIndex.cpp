#include "data/store/table/CodeIndex.h"

#include <algorithm>
#include <bit>

void CCodeIndex::Clear()
{
    m_slots.clear();
    m_next.clear();
    m_used = 0;
    m_shift = 64;
}

std::uint64_t CCodeIndex::KeyOf(std::string_view code)
{
    std::uint64_t key = 0;
    for (char letter : code.substr(0, 8)) {
        if (letter >= 'a' && letter <= 'z')
            letter = static_cast<char>(letter - 'a' + 'A');
        key = key << 8 | static_cast<unsigned char>(letter);
    }
    return key;
}

void CCodeIndex::Reserve(size_t rows)
{
    m_next.reserve(rows);
    if (m_slots.size() < rows * 2)
        Grow(std::bit_ceil(rows * 2));
}

void CCodeIndex::Grow(size_t slots)
{
    std::vector<Slot> old = std::move(m_slots);
    m_slots.assign(slots, {});
    m_shift = 64;
    for (size_t size = m_slots.size(); size > 1; size /= 2)
        --m_shift;
    for (const Slot& moved : old) {
        if (moved.first < 0)
            continue;
        size_t slot = SlotOf(moved.key);
        while (m_slots[slot].first >= 0)
            slot = (slot + 1) & (m_slots.size() - 1);
        m_slots[slot] = moved;
    }
}

void CCodeIndex::Add(std::string_view code, int row)
{
    if (m_used * 2 >= m_slots.size())
        Grow(std::max<size_t>(m_slots.size() * 2, 1024));
    if (m_next.size() <= static_cast<size_t>(row))
        m_next.resize(row + 1, -1);
    m_next[row] = -1;

    const std::uint64_t key = KeyOf(code);
    size_t slot = SlotOf(key);
    while (m_slots[slot].first >= 0 && m_slots[slot].key != key)
        slot = (slot + 1) & (m_slots.size() - 1);
    Slot& found = m_slots[slot];
    if (found.first < 0) {
        found = { key, row, row };
        ++m_used;
        return;
    }
    m_next[found.last] = row;
    found.last = row;
}
