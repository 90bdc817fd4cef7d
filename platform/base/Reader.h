#pragma once

// The one way to read bytes that come from outside: network, files, archives. Reading past the end gives zeros and
// marks the reader as failed; every announced count is clipped to what is there and to the room for it.

#include <algorithm>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

class CByteReader
{
public:
    CByteReader(const void* bytes, size_t size) : m_bytes(static_cast<const char*>(bytes), size) {}
    explicit CByteReader(std::string_view bytes) : m_bytes(bytes) {}

    bool Ok() const { return !m_failed; }
    size_t Position() const { return m_at; }
    size_t Left() const { return m_bytes.size() - m_at; }

    template <typename Record>
    Record Read()
    {
        static_assert(std::is_trivially_copyable_v<Record>);
        Record record {};
        if (Left() < sizeof record)
            Fail();
        else
            std::memcpy(&record, m_bytes.data() + m_at, sizeof record), m_at += sizeof record;
        return record;
    }

    std::string_view ReadBytes(size_t size)
    {
        if (Left() < size) {
            Fail();
            return {};
        }
        auto bytes = m_bytes.substr(m_at, size);
        m_at += size;
        return bytes;
    }

    // Copies what is there of the announced count of records, at most the room; returns how many.
    // The surplus of the announced records is skipped.
    template <typename Record>
    size_t ReadRecords(size_t announced, std::span<Record> room)
    {
        static_assert(std::is_trivially_copyable_v<Record>);
        const size_t there = ClipCount(announced, sizeof(Record));
        const size_t taken = std::min(there, room.size());
        if (taken)
            std::memcpy(room.data(), m_bytes.data() + m_at, taken * sizeof(Record));
        m_at += there * sizeof(Record);
        return taken;
    }

    // How many records of this size really follow.
    size_t ClipCount(size_t announced, size_t recordSize) const { return recordSize ? std::min(announced, Left() / recordSize) : 0; }

    void Skip(size_t size) { ReadBytes(size); }
    void SeekTo(size_t position)
    {
        if (position > m_bytes.size())
            Fail();
        else
            m_at = position;
    }
    std::string_view Rest() const { return m_bytes.substr(m_at); }

private:
    void Fail()
    {
        m_failed = true;
        m_at = m_bytes.size();
    }

    std::string_view m_bytes;
    size_t m_at = 0;
    bool m_failed = false;
};
