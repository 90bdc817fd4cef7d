#pragma once

// For those who write the files of screening.

#include <string>
#include <type_traits>

template <typename Record>
void AppendRecord(std::string& bytes, const Record& record)
{
    static_assert(std::is_trivially_copyable_v<Record>);
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}
