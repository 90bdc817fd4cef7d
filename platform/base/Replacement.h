#pragma once

// A file written piece by piece beside the old one, whose place it takes in one step when it is finished. Whatever
// happens before leaves the old file as it was. Writers of the same file wait for each other.

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

class CReplacement
{
public:
    explicit CReplacement(std::string_view path);
    ~CReplacement(); // not finished: the new file is gone
    CReplacement(const CReplacement&) = delete;
    CReplacement& operator=(const CReplacement&) = delete;

    bool Open(); // false also where the old file is read-only
    bool Write(std::string_view bytes);
    bool Finish(std::optional<std::time_t> modified = {});

private:
    std::filesystem::path m_path;
    std::string m_beside;
    int m_descriptor = -1;
    std::int64_t m_size = 0;
    bool m_existed = false;
};
