#pragma once

// The files of the project's folder install/, built in, so that a made-up installation has them wherever it is written.

#include <string>
#include <string_view>
#include <vector>

class CShippedFile
{
public:
    CShippedFile(std::string_view fileName, const unsigned char* bytes, size_t size)
        : name(fileName), bytes(reinterpret_cast<const char*>(bytes), size)
    {
        All().push_back(this);
    }
    static std::vector<const CShippedFile*>& All()
    {
        static std::vector<const CShippedFile*> all;
        return all;
    }

    const std::string_view name; // below the install folder
    const std::string_view bytes;
};
