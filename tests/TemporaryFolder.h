#pragma once

// A fresh folder for one test, gone with everything in it afterwards.

#include "platform/base/Files.h"

#include <cstdlib>
#include <string>

class CTemporaryFolder
{
public:
    CTemporaryFolder()
    {
        std::string made = (Place() / "terminal.XXXXXX").native();
        if (!mkdtemp(made.data()))
            std::abort();
        m_native = made;
        m_path = files::FromNativePath(made) + "\\";
    }
    ~CTemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_native, ignored);
    }
    CTemporaryFolder(const CTemporaryFolder&) = delete;
    CTemporaryFolder& operator=(const CTemporaryFolder&) = delete;

    const std::string& Path() const { return m_path; } // "\tmp\...\", as the program names it
    const std::filesystem::path& Native() const { return m_native; }
    std::string operator/(std::string_view name) const { return m_path + std::string(name); }

private:
    // In memory where there is plenty: files are flushed all the time, and a test need not wait for a disk.
    static std::filesystem::path Place()
    {
        constexpr std::uintmax_t plenty = 4ull << 30;
        std::error_code error;
        const auto memory = std::filesystem::space("/dev/shm", error);
        return !error && memory.available >= plenty ? std::filesystem::path("/dev/shm") : std::filesystem::temp_directory_path();
    }

    std::filesystem::path m_native;
    std::string m_path;
};
