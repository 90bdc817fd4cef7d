#include "data/login/SavedPasswords.h"

#include "data/store/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Registry.h"
#include "platform/base/Secrets.h"
#include "platform/base/Text.h"

#include <cstdlib>

namespace
{

constexpr char storePath[] = "Software\\Microsoft\\DARaza";
constexpr size_t longestPassword = 19;

std::string NameOf(std::string_view prefix) { return std::string(prefix) + g_state.productName; }

std::string DesktopFolder()
{
    const char* home = std::getenv("HOME");
    return files::FromNativePath(home ? home : "/") + "\\Desktop\\";
}

// Callers name links as their own platform did.
std::string LauncherOf(std::string_view link)
{
    constexpr std::string_view ending = ".lnk";
    const bool isLink = link.size() > ending.size() && text::EqualNoCase(link.substr(link.size() - ending.size()), ending);
    return std::string(isLink ? link.substr(0, link.size() - ending.size()) : link) + ".desktop";
}

} // namespace

void ReadSavedPassword(std::string_view prefix, std::string& text)
{
    const auto stored = registry::GetText(storePath, NameOf(prefix));
    const auto password = stored ? secrets::Reveal(*stored) : std::nullopt;
    if (password && password->size() <= longestPassword)
        text = *password;
}

void WriteSavedPassword(std::string_view prefix, std::string_view password)
{
    const std::string hidden = secrets::Protect(password);
    if (!hidden.empty())
        registry::SetText(storePath, NameOf(prefix), hidden);
}

void ForgetSavedPassword(std::string_view prefix) { registry::DeleteValue(storePath, NameOf(prefix)); }

void ReadRegistryText(std::string_view path, std::string_view valueName, std::string& text)
{
    text.clear();
    for (const std::string_view root : { "HKEY_LOCAL_MACHINE", "HKEY_CURRENT_USER" }) {
        const size_t at = text::Find(path, root);
        if (at == std::string_view::npos)
            continue;
        const auto key = path.substr(std::min(at + root.size() + 1, path.size()));
        text = text::Cut(registry::GetText(key, valueName).value_or(""), 1023);
        return;
    }
}

int CreateShellLink(std::string_view target, std::string_view linkPath)
{
    const std::string program = files::NativePath(target).string();
    const std::string folder = files::NativePath(target).parent_path().string();
    const std::string name = files::NativePath(linkPath).stem().string();
    // A line end in a name would add keys of its own.
    if ((program + name).find_first_of("\r\n\"") != std::string::npos)
        return 0;
    return files::Replace(LauncherOf(linkPath), "[Desktop Entry]\nType=Application\nName=" + name + "\nExec=\"" + program + "\"\nPath=" + folder + "\n");
}

int DeleteDesktopShortcut(std::string_view name)
{
    if (files::IsSafeName(name))
        files::Delete(LauncherOf(DesktopFolder() + std::string(name)));
    return 1;
}
