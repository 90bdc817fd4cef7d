#pragma once

// A settings file read once into tables, for callers that look up a key for every instrument.

#include <string>
#include <string_view>
#include <unordered_map>

class CFastIni
{
public:
    // Mode 0 loads nothing and passes every look-up on to the system's profile functions.
    explicit CFastIni(int mode) : m_mode(mode) {}

    int Load(std::string_view path); // 1 when the file was read
    int GetProfileInt(std::string_view section, std::string_view key, int missing, std::string_view path = {}) const; // the path: in mode 0

    // The number at the start of a value; a comment behind "//" is cut off.
    static int ParseInt(std::string_view value);

    // Writes what was loaded: names in capitals, without the comments of the file.
    int Save() const;
    void Clear() { m_sections.clear(); }

private:
    using Keys = std::unordered_map<std::string, std::string>;

    int m_mode;
    std::string m_path;
    std::unordered_map<std::string, Keys> m_sections; // all names in capitals
};
