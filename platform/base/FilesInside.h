#pragma once

// What Files.cpp and File.cpp share; nobody else needs it.

#include <unistd.h>

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <utility>

namespace files
{

class Descriptor
{
public:
    explicit Descriptor(int descriptor = -1) : m_descriptor(descriptor) {}
    ~Descriptor() { Set(-1); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    int Get() const { return m_descriptor; }
    void Set(int descriptor)
    {
        if (m_descriptor >= 0)
            close(m_descriptor);
        m_descriptor = descriptor;
    }

private:
    int m_descriptor;
};

bool Fail(int error = 0); // remembers the error (0: that of the last system call); always false
bool Changed();           // counts a change; always true
bool WriteAll(int descriptor, std::string_view bytes, std::int64_t at);
bool IsWriteProtected(const std::filesystem::path& path);

} // namespace files
