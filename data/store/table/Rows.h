#pragma once

// Zeroed records that never move. Memory that nobody touches costs nothing, so that an instrument can have many companion records.

#include "platform/base/Files.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <new>
#include <type_traits>

template <typename Record>
class CRows
{
    static_assert(std::is_trivially_copyable_v<Record>);

public:
    void Reset(size_t count) { Own(std::calloc(count, sizeof(Record)), count); }

    // The first ones as they lie in the file; what it doesn't hold is zeroed.
    void Read(CFile& file, size_t stored, size_t count)
    {
        Own(std::malloc(count * sizeof(Record)), count);
        const size_t read = file.Read(data(), std::min(stored, count) * sizeof(Record));
        std::memset(reinterpret_cast<char*>(data()) + read, 0, count * sizeof(Record) - read);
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
    void Own(void* rows, size_t count)
    {
        if (!rows && count)
            throw std::bad_alloc();
        m_rows.reset(static_cast<Record*>(rows));
        m_size = count;
    }

    struct Free
    {
        void operator()(Record* rows) const { std::free(rows); }
    };
    std::unique_ptr<Record[], Free> m_rows;
    size_t m_size = 0;
};
