/*
 * Holds a block of records from calloc, which hands out zeroed memory without running
 * constructors, and frees it with the matching call.
 */
#pragma once

// Zeroed records that never move. Pages that nobody touches cost nothing, so that an instrument can have many companions.

#include <cstdlib>
#include <memory>
#include <type_traits>

template <typename Record> class CRows
{
    static_assert(std::is_trivially_copyable_v<Record>);

public:
    // Drops the old rows, so pointers into them end here. If memory runs out the table is empty
    // rather than half made; check size() before indexing, which tests nothing.
    void Reset(size_t count)
    {
        m_rows.reset(static_cast<Record*>(std::calloc(count, sizeof(Record))));
        m_size = m_rows ? count : 0;
    }

    size_t size() const { return m_size; }
    bool empty() const { return m_size == 0; }
    Record* data() { return m_rows.get(); }
    const Record* data() const { return m_rows.get(); }
    Record& operator[](size_t row) { return m_rows[row]; }
    const Record& operator[](size_t row) const { return m_rows[row]; }
    Record* begin() { return data(); }
    Record* end() { return data() + m_size; }
    const Record* begin() const { return data(); }
    const Record* end() const { return data() + m_size; }

private:
    struct Free
    {
        void operator()(Record* rows) const { std::free(rows); }
    };
    std::unique_ptr<Record[], Free> m_rows;
    size_t m_size = 0;
};
