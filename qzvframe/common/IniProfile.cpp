/*
 * Reads one settings file and writes it by building the complete text in memory first.
 * WriteSections and Beside both end in ReplaceUserFile, which refuses an empty path; that is what
 * makes a profile without a file harmless to write to.
 */
#include "qzvframe/common/IniProfile.h"

#include "platform/base/Files.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

CIniProfile CIniProfile::Beside(std::string_view otherFile, std::string_view name, std::string_view firstText)
{
    // An empty path has no folder, and the bare name would land in the current directory.
    if (otherFile.empty())
        return {};
    const std::string path = FolderOf(otherFile) + std::string(name);
    if (!files::Exists(path))
        ReplaceUserFile(path, firstText);
    return CIniProfile(path);
}

std::string CIniProfile::GetString(std::string_view section, std::string_view key, std::string_view missing) const
{
    return m_path.empty() ? std::string(missing) : ini::GetText(m_path, section, key, missing);
}

std::vector<CIniProfile::Section> CIniProfile::GetSections() const
{
    // A file that can't be read counts as empty and yields no sections.
    const ini::CDocument document(files::Read(m_path).value_or(std::string()));
    std::vector<Section> sections;
    for (const std::string& name : document.SectionNames())
        sections.push_back({ name, document.Entries(name) });
    return sections;
}

bool CIniProfile::WriteSections(std::span<const Section> sections) const
{
    // Starts from nothing, so a section that isn't passed disappears from the file. One without
    // entries isn't written either, as only Set adds to the document.
    ini::CDocument document;
    for (const Section& section : sections) {
        for (const auto& [key, value] : section.entries)
            document.Set(section.name, key, ini::Quoted(value));
    }
    return ReplaceUserFile(m_path, document.Bytes());
}

std::vector<ini::Entry> CIniProfile::Numbered(std::string_view key, std::span<const std::string> values)
{
    std::vector<ini::Entry> entries;
    // The size before each push gives the number, so counting starts at 1 and has no gaps, even
    // where a value is empty.
    for (const std::string& value : values)
        entries.push_back({ std::string(key) + std::to_string(entries.size() + 1), value });
    return entries;
}

std::string FolderOf(std::string_view path)
{
    const size_t last = text::FindLast(path, '\\');
    // "C:\a\b.ini" gives "C:\a\"; a name without a backslash gives an empty text.
    return last == std::string_view::npos ? std::string() : std::string(path.substr(0, last + 1));
}

bool ReplaceUserFile(std::string_view path, std::string_view bytes)
{
    // The order matters: the folder must exist before the file is put into it, and the first
    // failure ends the chain.
    return !path.empty() && files::CreateFolder(FolderOf(path)) && files::Replace(path, bytes);
}
