#include "Patcher/common/UpdateExchange.h"

#include "Patcher/common/Installation.h"
#include "platform/base/Base.h"
#include "platform/base/UserFiles.h"
#include "platform/base/WebAddress.h"

#include <set>

namespace
{

constexpr char FieldSeparator = '|';
constexpr char NameSeparator = '*';
constexpr size_t NotFound = std::string_view::npos;

// A separator with no name before it ends the splitting: all that is left is one name.
std::vector<std::string> SplitNames(std::string_view list)
{
    std::vector<std::string> names;
    std::set<std::string> known;
    while (!list.empty()) {
        const size_t separator = text::Find(list, NameSeparator);
        const size_t end = separator == 0 || separator == NotFound ? list.size() : separator;
        std::string name = text::Replace(list.substr(0, end), "\\", "/");
        if (known.insert(text::Lower(name)).second)
            names.push_back(std::move(name));
        list.remove_prefix(std::min(end + 1, list.size()));
    }
    return names;
}

} // namespace

std::string GetServiceAddress(std::string_view server)
{
    const std::string address(text::TrimRight(text::Trim(server), "/"));
    return address.find("://") == NotFound ? "http://" + address : address;
}

bool IsSecureService(std::string_view server) { return text::Lower(GetServiceAddress(server)).starts_with("https://"); }

std::string GetCheckRequest(std::string_view version)
{
    return std::string(CheckPath) + "?" + VersionParameter + "=" + EncodeQueryValue(version);
}

std::optional<UpdateReply> ParseUpdateReply(std::string_view reply)
{
    const size_t first = text::Find(reply, FieldSeparator);
    const size_t second = first == NotFound ? NotFound : text::Find(reply, FieldSeparator, first + 1);
    if (SaysCurrent(reply) || second == NotFound)
        return std::nullopt;
    const std::string_view version = reply.substr(0, first);
    if (version.empty() || version.size() > LongestSetting || !userfiles::IsName(version))
        return std::nullopt;
    return UpdateReply {
        .version = std::string(version),
        .totalBytes = text::ToInt64(reply.substr(first + 1, second - first - 1)),
        .names = SplitNames(reply.substr(second + 1)),
    };
}

std::string FormatUpdateReply(const UpdateReply& reply)
{
    std::string text = reply.version + FieldSeparator + std::to_string(reply.totalBytes) + FieldSeparator;
    for (const std::string& name : reply.names)
        text += name + NameSeparator;
    return text;
}
