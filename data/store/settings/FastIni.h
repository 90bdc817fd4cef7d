#pragma once

// A settings file read once into tables, for callers that look up a key for every instrument.

#include <string>
#include <string_view>
#include <unordered_map>

class CFastIni
{
public:
    int Load(std::string_view path); // 1 when the file was read
    int GetProfileInt(std::string_view section, std::string_view key, int missing) const;

private:
    static int ParseInt(std::string_view value); // the number at its start; a comment behind "//" is cut off

    using Keys = std::unordered_map<std::string, std::string>;

    std::unordered_map<std::string, Keys> m_sections; // all names in capitals
};
