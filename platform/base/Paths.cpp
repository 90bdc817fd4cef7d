#include "platform/base/Diversion.h"
#include "platform/base/Files.h"
#include "platform/base/FolderNames.h"
#include "platform/base/OwnFolders.h"
#include "platform/base/Text.h"

#include <cstdlib>
#include <utility>
#include <vector>

namespace files
{

namespace
{

std::vector<std::pair<std::string, std::string>> diversions; // from folder to folder, both native

void FollowDiversion(std::string& native)
{
    for (const auto& [folder, elsewhere] : diversions) {
        if (native.starts_with(folder) && (native.size() == folder.size() || native[folder.size()] == '/')) {
            native.replace(0, folder.size(), elsewhere);
            return;
        }
    }
}

} // namespace

void Divert(std::string_view folder, const std::filesystem::path& elsewhere)
{
    diversions.emplace_back(NativePath(folder).native(), elsewhere.native());
}

void EndDiversions() { diversions.clear(); }

std::filesystem::path NativePath(std::string_view path)
{
    path = path.substr(0, path.find('\0'));
    // A drive's letter means nothing here; what follows it starts at the root.
    if (path.size() >= 2 && path[1] == ':' && ((path[0] | 32) >= 'a' && (path[0] | 32) <= 'z'))
        path.remove_prefix(2);

    if (path.empty())
        return {};

    std::string native;
    for (const std::string_view part : text::Split(path, '\\')) {
        native.append(text::ToUtf8(part));
        if (!native.ends_with('/'))
            native.push_back('/');
    }
    if (native.size() > 1)
        native.pop_back();
    FollowDiversion(native);
    return foldernames::Resolve(native);
}

std::string FromNativePath(const std::filesystem::path& path)
{
    std::string named = text::FromUtf8(path.native());
    for (size_t at = 0; at < named.size(); at += text::CharBytes(named, at))
        if (named[at] == '/')
            named[at] = '\\';
    return named;
}

bool IsSafeName(std::string_view name)
{
    if (text::Trim(name, " .").empty()) // also "." and ".."
        return false;
    for (size_t at = 0; at < name.size(); at += text::CharBytes(name, at)) {
        const char byte = name[at];
        if (byte == '\\' || byte == '/' || byte == ':' || (byte >= 0 && byte < ' ') || byte == 0x7F)
            return false;
    }
    return true;
}

std::string SafePath(std::string_view folder, std::string_view name)
{
    if (!IsSafeName(name))
        return {};
    std::string path(folder);
    const size_t last = text::PreviousChar(path, path.size());
    if (!path.empty() && path[last] != '\\' && path[last] != '/')
        path.push_back('\\');
    return path.append(name);
}

static std::string FolderOfUser(const char* variable, const char* usual)
{
    const char* named = std::getenv(variable);
    const char* home = std::getenv("HOME");
    const std::string folder = named && *named ? named : std::string(home && *home ? home : "/tmp") + usual;
    const std::string own = FromNativePath(folder + "/terminal/");
    std::error_code error; // the user may not even look there
    if (!std::filesystem::exists(NativePath(own), error) && !error && CreateFolder(own)) {
        std::error_code ignored;
        std::filesystem::permissions(NativePath(own), std::filesystem::perms::owner_all, ignored);
    }
    return own;
}

std::string UserDataFolder() { return FolderOfUser("XDG_DATA_HOME", "/.local/share"); }
std::string UserConfigFolder() { return FolderOfUser("XDG_CONFIG_HOME", "/.config"); }
std::string UserCacheFolder() { return FolderOfUser("XDG_CACHE_HOME", "/.cache"); }

} // namespace files
