#pragma once

// Makes ZIP archives in memory.

#include <cstdint>
#include <string>
#include <string_view>

class CZipWriter
{
public:
    // Names are GBK with '/' between folders; a time as DOS keeps it, date in the high half.
    void Add(std::string_view name, std::string_view bytes, bool deflate = true, std::uint32_t dosTime = 0x58210000);

    std::string Finish(std::string_view comment = {}) const;

private:
    std::string m_entries;
    std::string m_directory;
    std::uint16_t m_count = 0;
};
