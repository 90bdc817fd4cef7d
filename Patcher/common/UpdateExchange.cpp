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

std::vector<std::int64_t> GetNumbers(std::string_view version)
{
    constexpr char digits[] = "0123456789";
    std::vector<std::int64_t> numbers;
    for (size_t at = 0; (at = version.find_first_of(digits, at)) != NotFound; at = version.find_first_not_of(digits, at))
        numbers.push_back(text::ToInt64(version.substr(at)));
    return numbers;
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
    std::vector<std::string> names = SplitNames(reply.substr(second + 1));
    if (names.empty())
        return std::nullopt;
    return UpdateReply {
        .version = std::string(version),
        .totalBytes = text::ToInt64(reply.substr(first + 1, second - first - 1)),
        .names = std::move(names),
    };
}

std::string FormatUpdateReply(const UpdateReply& reply)
{
    std::string text = reply.version + FieldSeparator + std::to_string(reply.totalBytes) + FieldSeparator;
    for (const std::string& name : reply.names)
        text += name + NameSeparator;
    return text;
}

std::optional<UpdateReply> ParseVersionList(std::string_view list)
{
    std::optional<UpdateReply> parsed = ParseUpdateReply(list);
    if (!parsed)
        return std::nullopt;
    for (std::string& name : parsed->names) {
        const size_t blank = std::min(name.find(' '), name.size());
        parsed->digests.push_back(name.substr(0, blank));
        name.erase(0, blank + 1);
    }
    return parsed;
}

std::string FormatVersionList(const UpdateReply& list)
{
    UpdateReply reply = list;
    for (size_t i = 0; i < reply.names.size(); ++i)
        reply.names[i] = list.digests[i] + ' ' + list.names[i];
    return FormatUpdateReply(reply);
}

bool IsNewerVersion(std::string_view offered, std::string_view installed) { return GetNumbers(offered) > GetNumbers(installed); }
