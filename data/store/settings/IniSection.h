#pragma once

// The settings of one dialog: a file and a section, named once.

#include <string>

class CIniSection
{
public:
    void SetFile(std::string path) { m_file = std::move(path); }
    void SetSection(std::string section) { m_section = std::move(section); }

    // A null section is the one that was set.
    int GetInt(const char* key, int missing, const char* section = nullptr) const;
    void WriteInt(int value, const char* key, const char* section = nullptr) const;
    void GetString(
        std::string& text, const char* key, const char* missing = nullptr, const char* section = nullptr) const; // up to 999 bytes

private:
    const char* SectionOr(const char* section) const { return section ? section : m_section.c_str(); }

    std::string m_file;
    std::string m_section;
};
