#include "data/store/settings/FastIni.h"

#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

int CFastIni::Load(std::string_view path)
{
    if (m_mode == 0)
        return 0;
    m_path = path;
    Clear();
    const auto bytes = files::Read(path);
    if (!bytes)
        return 0;

    Keys* keys = nullptr;
    for (const std::string_view whole : text::Split(std::string_view(*bytes).substr(0, bytes->find('\0')), '\n')) {
        const std::string_view line = text::Trim(whole, " \t\r\n\v\f");
        if (line.starts_with('[') && text::Find(line, ']') == line.size() - 1) {
            // Of two sections with the same name the later one counts; one without a name is no section.
            if (line.size() > 2)
                *(keys = &m_sections[text::Upper(line.substr(1, line.size() - 2))]) = {};
            continue;
        }
        const size_t equals = line.find('=');
        if (keys && equals != std::string_view::npos && equals > 0)
            (*keys)[text::Upper(text::TrimRight(line.substr(0, equals)))] = text::TrimLeft(line.substr(equals + 1));
    }
    return 1;
}

int CFastIni::GetProfileInt(std::string_view section, std::string_view key, int missing, std::string_view path) const
{
    if (m_mode == 0)
        return ini::GetInt(path, section, key, missing);
    const auto keys = m_sections.find(text::Upper(section));
    if (keys == m_sections.end())
        return missing;
    const auto value = keys->second.find(text::Upper(key));
    return value == keys->second.end() || value->second.empty() ? missing : ParseInt(value->second);
}

int CFastIni::ParseInt(std::string_view value)
{
    const size_t comment = text::Find(value, "//");
    return text::ToInt(comment > 0 ? value.substr(0, comment) : value);
}

int CFastIni::Save() const
{
    std::string text;
    for (const auto& [name, keys] : m_sections) {
        if (!text.empty())
            text += "\r\n";
        text += "[" + name + "]\r\n";
        for (const auto& [key, value] : keys)
            text += key + "=" + value + "\r\n";
    }
    return files::Replace(m_path, text);
}
