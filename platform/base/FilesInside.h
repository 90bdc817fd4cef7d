#pragma once

// What the files of this layer share among themselves; nobody else needs it.

#include <unistd.h>

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

namespace files
{

class Descriptor
{
public:
    explicit Descriptor(int descriptor = -1) : m_descriptor(descriptor) {}
    ~Descriptor()
    {
        if (m_descriptor >= 0)
            close(m_descriptor);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    int Get() const { return m_descriptor; }
    int Release() { return std::exchange(m_descriptor, -1); }

private:
    int m_descriptor;
};

bool Fail(int error = 0);                          // remembers the error (0: that of the last system call); always false
bool Changed();                                    // counts a change; always true
int OpenToRead(const std::filesystem::path& path); // a whole file; a pipe or a device, where a reader might wait for ever, counts as none
bool WriteAll(int descriptor, std::string_view bytes, std::int64_t at);
bool IsWriteProtected(const std::filesystem::path& path);

// A file that is to replace another is written beside it under ".name.new", which no listing shows.
inline std::string BesideName(std::string_view nativeName) { return "." + std::string(nativeName) + ".new"; }
inline bool IsBesideName(std::string_view nativeName) { return nativeName.starts_with('.') && nativeName.ends_with(".new"); }

} // namespace files
