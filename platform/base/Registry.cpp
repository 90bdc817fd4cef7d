#include "platform/base/Registry.h"

#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/OwnFolders.h"
#include "platform/base/Text.h"

namespace registry
{

namespace
{

std::string StoreFile() { return files::UserConfigFolder() + "registry.ini"; }

// Names and values of any bytes on one line of a settings file: what means something there becomes "%" and two digits.
std::string Escape(std::string_view text)
{
    std::string escaped = ".";
    for (const char byte : text)
        if ((byte >= 0 && byte < ' ') || byte == 0x7F || byte == '%' || byte == '=' || byte == '[' || byte == ']')
            escaped += text::Format("%%%02X", byte);
        else
            escaped += byte;
    return escaped + ".";
}

std::string Unescape(std::string_view escaped)
{
    std::string text;
    if (escaped.size() < 2)
        return text;
    escaped = escaped.substr(1, escaped.size() - 2);
    const auto digit = [](char byte) { return byte >= 'A' ? byte - 'A' + 10 : byte - '0'; };
    for (size_t at = 0; at < escaped.size(); ++at)
        if (escaped[at] == '%' && at + 2 < escaped.size())
            text += static_cast<char>(digit(escaped[at + 1]) << 4 | digit(escaped[at + 2])), at += 2;
        else
            text += escaped[at];
    return text;
}

} // namespace

std::optional<std::string> GetText(std::string_view path, std::string_view name)
{
    const std::string stored = ini::GetText(StoreFile(), Escape(path), Escape(name));
    if (stored.empty())
        return {};
    return Unescape(stored);
}

bool SetText(std::string_view path, std::string_view name, std::string_view value)
{
    return ini::SetText(StoreFile(), Escape(path), Escape(name), Escape(value));
}

bool DeleteValue(std::string_view path, std::string_view name) { return ini::DeleteKey(StoreFile(), Escape(path), Escape(name)); }

} // namespace registry
