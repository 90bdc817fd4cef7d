/*
 * Finds, copies, clears and opens the files that several windows share. Paths are joined as plain
 * text with backslashes, so most folders must be passed with one at the end. Functions that empty
 * a folder first replace a foreign link by a real folder, so that they don't reach into its
 * target. Lookups prefer the user's file and fall back to the host's or the installation's.
 */
#include "data/store/StoreFiles.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cstdlib>
#include <filesystem>
#include <unistd.h>

std::string GetModuleDir()
{
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return files::FromNativePath(program.parent_path()) + "\\";
}

std::string GetFileMD5(std::string_view path)
{
    const auto bytes = files::Read(path);
    return bytes && !bytes->empty() ? MD5_Text(*bytes) : std::string();
}

bool IsFileRecent(std::string_view path, int minutes)
{
    // Whole minutes count: with 5, a file 299 seconds old is recent (299 / 60 = 4) and one of 300
    // is not. A missing file is not recent.
    const auto entry = files::GetEntry(path);
    // A file of the future was written while this machine's clock was wrong.
    return entry && std::abs(clocks::Now() - entry->modified) / 60 < minutes;
}

bool OpenForChange(CFile& file, const std::string& path)
{
    return !path.empty() && files::CreateFolder(path.substr(0, text::FindLast(path, '\\')))
        && file.Open(path, CFile::modeReadWrite | CFile::modeCreate | CFile::modeNoTruncate);
}

void ClearReadOnlyAttr(std::string_view path)
{
    const auto entry = files::GetEntry(path);
    if (entry && entry->isReadOnly)
        files::SetReadOnly(path, false);
}

// Both folders need their backslash at the end. The target itself must exist, as only subfolders
// are created. Names that start with a dot are left out, and a file that fails does not stop the
// others.
void CopyDirTree(std::string_view source, std::string_view target, bool recurse)
{
    for (const files::Entry& entry : files::Find(std::string(source) + "*.*")) {
        const std::string from = std::string(source) + entry.name, to = std::string(target) + entry.name;
        if (entry.name.starts_with('.'))
            continue;
        if (!entry.isFolder) {
            // The copy is made writable even where its source is read-only.
            if (files::Copy(from, to))
                ClearReadOnlyAttr(to);
        } else if (recurse) {
            files::CreateFolder(to);
            CopyDirTree(from + "\\", to + "\\", true);
        }
    }
}

// The folder needs its backslash at the end, as the pattern and the found names are appended
// directly.
void DeleteFilesByPattern(std::string_view folder, std::string_view pattern)
{
    for (const files::Entry& entry : files::Find(std::string(folder) + std::string(pattern))) {
        if (!entry.isFolder)
            files::Delete(std::string(folder) + entry.name);
    }
}

bool EndForeignLink(std::string_view folder)
{
    // A path that ends in a separator has no file name. Its parent is then the folder without the
    // separator, which names the link itself and not what it points to.
    const auto named = files::NativePath(folder), link = named.has_filename() ? named : named.parent_path();
    std::error_code error;
    // Removing takes the link and leaves its target alone. An empty real folder takes its place,
    // so the caller can go on with the same path.
    return !files::IsForeignLink(link) || (std::filesystem::remove(link, error) && files::CreateFolder(folder));
}

std::string TableFolder() { return g_strUserPath + "hq_cache\\"; }

// Into the first free name of a folder beside the tables.
static void MoveOutOfTables(const std::filesystem::path& folder)
{
    namespace fs = std::filesystem;
    std::error_code ignored;
    // A folder "x" goes to "hq_cache.moved/x", the next of that name to "x.2", then "x.3".
    const fs::path moved = folder.parent_path().native() + ".moved";
    fs::path place = moved / folder.filename();
    // symlink_status does not follow links, so a link whose target is gone still counts as a name
    // in use.
    for (int number = 2; fs::exists(fs::symlink_status(place, ignored)); ++number)
        place = moved / (folder.filename().native() + "." + std::to_string(number));
    fs::create_directory(moved, ignored);
    fs::rename(folder, place, ignored);
}

void ClearTheWayOfTables()
{
    namespace fs = std::filesystem;
    std::error_code ignored;
    if (!EndForeignLink(TableFolder()))
        return;
    // If the path can't be resolved, canonical gives an empty one and the loop has nothing to
    // visit.
    for (const fs::directory_entry& entry : fs::directory_iterator(fs::canonical(files::NativePath(TableFolder()), ignored), ignored)) {
        // Comes before the test, so that a table that merely lacks rights is made readable and
        // stays. Without nofollow the rights of a link's target would change.
        fs::permissions(entry, fs::perms::owner_read | fs::perms::owner_write, fs::perm_options::add | fs::perm_options::nofollow, ignored);
        // is_regular_file follows links, so a link to a file would pass without the second test.
        const bool isTable = entry.is_regular_file(ignored) && !files::IsForeignLink(entry) && ::access(entry.path().c_str(), R_OK) == 0;
        if (!isTable && !fs::remove(entry, ignored)) // of a link the link alone, of folders only empty ones
            MoveOutOfTables(entry);
    }
}

// Here the folder comes without a backslash at the end. Entries that start with a dot stay.
void DeleteDirTree(std::string_view folder)
{
    if (!EndForeignLink(folder))
        return;
    for (const files::Entry& entry : files::Find(std::string(folder) + "\\*.*")) {
        const std::string path = std::string(folder) + "\\" + entry.name;
        if (!entry.name.starts_with('.'))
            entry.isFolder ? files::DeleteFolder(path) : files::Delete(path);
    }
}

InfoFile FindInfoFile(std::string_view name, Origin namedBy)
{
    const std::string delivered = g_strUserPath + HostPackageFolder + std::string(name);
    // The host's file counts only where the user has none of that name. Otherwise the path is the
    // user's or the installation's, and the origin is that of whoever named the file.
    if (!files::Exists(g_strUserPath + std::string(name)) && files::Exists(delivered))
        return { delivered, Origin::Outside };
    return { FindPagePattern(name), namedBy };
}

InfoFile FindInfoSettings() { return FindInfoFile(g_state.infoIniName, Origin::Own); }

std::string FindPagePattern(std::string_view name)
{
    const std::string users = g_strUserPath + std::string(name);
    // The installation's path is returned without a look whether the file exists.
    return files::Exists(users) ? users : g_strHomePath + std::string(name);
}

std::vector<std::string> SplitArguments(std::string_view line)
{
    std::vector<std::string> arguments = SplitQuoted(line, ' ');
    // Empty pieces, as two blanks in a row can leave, must not reach a program as arguments.
    std::erase(arguments, "");
    return arguments;
}

void OpenHelpFile()
{
    // helpAddress is kept without its scheme, which is put in front here.
    if (g_shell.open)
        g_shell.open(g_state.helpAddress.empty() ? g_strHomePath + "qzvw.chm" : "http://" + g_state.helpAddress);
}
