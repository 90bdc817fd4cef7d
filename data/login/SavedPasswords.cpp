/*
 * Keeps passwords in the registry store and looks after the program's starters on a desktop that
 * uses ".desktop" files. Passwords go through secrets::Protect on the way in and secrets::Reveal
 * on the way out, under a value name made by NameOf. Link paths arrive with backslashes and often
 * ".lnk"; LauncherOf turns them into the file's real name, for writing, finding and deleting
 * alike. KeepDesktopShortcut joins these parts at a start of the program.
 */
#include "data/login/SavedPasswords.h"

#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Programs.h"
#include "platform/base/Registry.h"
#include "platform/base/Secrets.h"
#include "platform/base/Text.h"

#include <cstdlib>

namespace
{

constexpr char storePath[] = "Software\\Microsoft\\DARaza";
constexpr size_t longestPassword = 19;

std::string NameOf(std::string_view prefix) { return std::string(prefix) + g_state.productName; }

// Where the user's desktop lies, and in which language, stands in a file that the desktop keeps.
std::string DesktopFolder()
{
    const std::filesystem::path home = std::getenv("HOME") ? std::getenv("HOME") : "/";
    const char* settings = std::getenv("XDG_CONFIG_HOME");
    std::filesystem::path folder = home / "Desktop";
    const auto lines =
        files::Read(files::FromNativePath((settings ? std::filesystem::path(settings) : home / ".config") / "user-dirs.dirs"), 1 << 16);
    constexpr std::string_view inHome = "$HOME/";
    // A value of "$HOME/Schreibtisch" becomes that folder under home, and another value is taken
    // as a full path. Without the file or the entry, "Desktop" under home remains.
    if (const auto named = GetTaggedValue(lines.value_or(""), "XDG_DESKTOP_DIR=", "\""))
        folder = named->starts_with(inHome) ? home / named->substr(inHome.size()) : std::filesystem::path(*named);
    return files::FromNativePath(folder) + "\\";
}

// Callers name links as their own platform did.
std::string LauncherOf(std::string_view link)
{
    constexpr std::string_view ending = ".lnk";
    // "Terminal.lnk" and "Terminal" both lead to "Terminal.desktop". A text that is nothing but
    // ".lnk" is not cut, as no name would be left.
    const bool isLink = link.size() > ending.size() && text::EqualNoCase(link.substr(link.size() - ending.size()), ending);
    return std::string(isLink ? link.substr(0, link.size() - ending.size()) : link) + ".desktop";
}

} // namespace

void ReadSavedPassword(std::string_view prefix, std::string& text)
{
    const auto stored = registry::GetText(storePath, NameOf(prefix));
    const auto password = stored ? secrets::Reveal(*stored) : std::nullopt;
    // A value that can't be revealed, or is longer than the limit, leaves the caller's text as it
    // was.
    if (password && password->size() <= longestPassword)
        text = *password;
}

void WriteSavedPassword(std::string_view prefix, std::string_view password)
{
    const std::string hidden = secrets::Protect(password);
    // When enciphering yields nothing, no write takes place and an earlier stored value stays.
    if (!hidden.empty())
        registry::SetText(storePath, NameOf(prefix), hidden);
}

void ForgetSavedPassword(std::string_view prefix) { registry::DeleteValue(storePath, NameOf(prefix)); }

std::string ReadRegistryText(std::string_view path, std::string_view valueName)
{
    constexpr size_t longest = 1023;
    for (const std::string_view root : { "HKEY_LOCAL_MACHINE", "HKEY_CURRENT_USER" }) {
        if (const size_t at = text::Find(path, root); at != std::string_view::npos) {
            // Skips the root's name and the backslash after it: for "HKEY_CURRENT_USER\Software"
            // the key starts at 17 + 1 = 18. The min matters when the path ends with the root,
            // since substr throws for a start beyond the end.
            const auto key = path.substr(std::min(at + root.size() + 1, path.size()));
            return std::string(text::Cut(registry::GetText(key, valueName).value_or(""), longest));
        }
    }
    return {};
}

// A path without a backslash has no folder to announce and is ignored. For a folder without one,
// npos + 1 wraps to 0 and the whole text is compared with "applications".
void NotifyShellChange(std::string_view path)
{
    const size_t folderEnd = text::FindLast(path, '\\');
    if (folderEnd == std::string_view::npos)
        return;
    const std::string folder(path.substr(0, folderEnd));
    files::SetModified(folder, clocks::Now()); // file managers watch it
    // Menus are made from an index of the starters in their folder.
    if (text::EqualNoCase(folder.substr(text::FindLast(folder, '\\') + 1), "applications"))
        StartProgram("\\usr\\bin\\update-desktop-database", { text::FromUtf8(files::NativePath(folder).native()) });
}

// The shown name is the link's file name without its last extension. A quotation mark is refused
// along with line ends, because it would close the quoted program in the Exec line.
int CreateShellLink(std::string_view target, std::string_view linkPath)
{
    const std::string program = files::NativePath(target).string();
    const std::string folder = files::NativePath(target).parent_path().string();
    const std::string name = files::NativePath(linkPath).stem().string();
    // A line end in a name would add keys of its own.
    if ((program + name).find_first_of("\r\n\"") != std::string::npos)
        return 0;
    const std::string launcher = LauncherOf(linkPath);
    if (!files::Replace(launcher,
            "[Desktop Entry]\nType=Application\nName=" + name + "\nExec=\"" + program + "\"\nPath=" + folder + "\nIcon=market-terminal\n"))
        return 0;
    // Desktops start only what the user may execute.
    std::error_code error;
    // Adds the one right and keeps the others. A failure here returns 0 although the file is
    // already written.
    std::filesystem::permissions(
        files::NativePath(launcher), std::filesystem::perms::owner_exec, std::filesystem::perm_options::add, error);
    return !error;
}

int DeleteDesktopShortcut(std::string_view name)
{
    // Only a plain file name is joined to the desktop folder, so that no other folder can be
    // reached. The result is 1 whether or not a starter was there.
    if (files::IsSafeName(name))
        files::Delete(LauncherOf(DesktopFolder() + std::string(name)));
    return 1;
}

void KeepDesktopShortcut(bool isUpgraded)
{
    constexpr char lastName[] = "Name";
    const std::string& name = g_state.productName;
    // Read before the present name overwrites it, because the old starter can only be found by
    // this name.
    const std::string before = registry::GetText(storePath, lastName).value_or("");
    if (name != before)
        registry::SetText(storePath, lastName, name);
    const std::string folder = DesktopFolder(), link = folder + name + ".lnk";
    const auto hasStarter = [&folder](const std::string& of) { return files::IsSafeName(of) && files::Exists(LauncherOf(folder + of)); };
    if (!isUpgraded || !files::IsSafeName(name) || !(hasStarter(name) || hasStarter(before)))
        return;
    // The new starter is written before the old one goes, so a failed write leaves the user the
    // one he had. After a change from "A" to "B", "B.desktop" appears and then "A.desktop" is
    // deleted; with an unchanged name the deletion would hit the file just written.
    if (!CreateShellLink(g_strHomePath + "data", link))
        return;
    if (name != before)
        DeleteDesktopShortcut(before);
    NotifyShellChange(link);
}
