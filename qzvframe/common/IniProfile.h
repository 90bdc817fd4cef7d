#pragma once

// One settings file of an analysis window.

#include "platform/base/Ini.h"

#include <span>

class CIniProfile
{
public:
    struct Section
    {
        std::string name;
        std::vector<ini::Entry> entries;
    };

    CIniProfile() = default; // without a file: it reads nothing and writes nothing
    explicit CIniProfile(std::string path) : m_path(std::move(path)) {}

    // The file of this name in the folder of another. Where it is missing, it is made with the first text.
    static CIniProfile Beside(std::string_view otherFile, std::string_view name, std::string_view firstText = "[MAIN]");

    const std::string& GetPath() const { return m_path; }
    std::string GetString(std::string_view section, std::string_view key, std::string_view missing = {}) const;
    std::vector<Section> GetSections() const; // in file order

    // In place of all that the file holds, in one step: it is never left half written.
    bool WriteSections(std::span<const Section> sections) const;

    static std::vector<ini::Entry> Numbered(std::string_view key, std::span<const std::string> values); // "板块1", "板块2"

private:
    std::string m_path;
};

std::string FolderOf(std::string_view path);                         // with its last backslash
bool ReplaceUserFile(std::string_view path, std::string_view bytes); // its folder is made where it is missing
