#include "Patcher/common/FileSwap.h"

#include "platform/base/Base.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <fstream>

namespace fs = std::filesystem;

namespace
{

constexpr char ReplacedEnding[] = ".replaced";

bool IsThere(const fs::path& path)
{
    std::error_code error;
    return fs::exists(fs::symlink_status(path, error));
}

bool Rename(const fs::path& from, const fs::path& to) { return std::rename(from.c_str(), to.c_str()) == 0; }
bool Remove(const fs::path& path) { return unlink(path.c_str()) == 0; }

// A second name for a file, or a copy where the disk knows no such thing.
bool Duplicate(const fs::path& from, const fs::path& to)
{
    return link(from.c_str(), to.c_str()) == 0 || files::Copy(files::FromNativePath(from), files::FromNativePath(to));
}

void FlushFolder(const fs::path& folder)
{
    const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return;
    fsync(descriptor);
    close(descriptor);
}

bool IsProgram(const fs::path& path)
{
    constexpr std::string_view binaryMark = "\177ELF", scriptMark = "#!";
    std::string head(binaryMark.size(), '\0');
    std::ifstream(path, std::ios::binary).read(head.data(), std::ssize(head));
    return head == binaryMark || head.starts_with(scriptMark);
}

// A file keeps the rights of the one that it replaces; a program that is new may be run.
bool SetRights(const fs::path& download, const fs::path& target)
{
    constexpr fs::perms mayRun = fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;
    std::error_code error;
    if (IsThere(target))
        fs::permissions(download, fs::status(target, error).permissions() & fs::perms::all, error);
    else if (IsProgram(download))
        fs::permissions(download, mayRun, fs::perm_options::add, error);
    return !error;
}

} // namespace

bool IsInstallableName(const std::string& folder, std::string_view name)
{
    const std::string lower = text::Lower(name);
    if (lower.ends_with(DownloadEnding) || lower.ends_with(ReplacedEnding) || text::EqualNoCase(name, SwapPlanFile))
        return false;
    const auto isLink = [](const std::string& path) {
        std::error_code error;
        return fs::is_symlink(files::NativePath(path), error);
    };
    std::string path = folder;
    for (const std::string_view part : text::Split(name, '/')) {
        path += part;
        if (!files::IsSafeName(part) || isLink(path) || isLink(path + DownloadEnding))
            return false;
        path += '/';
    }
    return true;
}

CFileSwap::CFileSwap(std::string folder)
    : m_folder(std::move(folder)), m_lock(open(files::NativePath(m_folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
      m_hasFolder(m_lock >= 0 && (flock(m_lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)) // some disks know no locks
{}

CFileSwap::~CFileSwap()
{
    if (m_lock >= 0)
        close(m_lock);
}

bool CFileSwap::Install(const UpdateReply& update)
{
    // Under a plan, a missing download means "swapped already", and a replaced file "the one to go back to".
    for (const std::string& name : update.names) {
        const Paths file = GetPaths(name);
        Remove(file.replaced);
        if (!IsThere(file.download) || !SetRights(file.download, file.target))
            return false;
    }
    if (!m_hasFolder || !files::Replace(m_folder + SwapPlanFile, FormatUpdateReply(update)))
        return false;
    fsync(m_lock);
    return CarryOut(update);
}

bool CFileSwap::FinishInterrupted()
{
    const std::optional<UpdateReply> update = ReadPlan();
    const auto isInstallable = [this](const std::string& name) { return IsInstallableName(m_folder, name); };
    return m_hasFolder && update && std::ranges::all_of(update->names, isInstallable) && CarryOut(*update) && !IsInterrupted();
}

std::optional<UpdateReply> CFileSwap::ReadPlan() const { return ParseUpdateReply(files::Read(m_folder + SwapPlanFile).value_or("")); }

CFileSwap::Paths CFileSwap::GetPaths(const std::string& name) const
{
    const std::string path = m_folder + name;
    return { files::NativePath(path), files::NativePath(path + DownloadEnding), files::NativePath(path + ReplacedEnding) };
}

// The settings may be among the files, and swapped in already. The service stays the one that this installation knew.
UpdateSettings CFileSwap::ReadKnownSettings(const UpdateReply& update) const
{
    const std::string replaced = std::string(UpdateSettingsFile) + ReplacedEnding;
    const auto isSettingsFile = [](const std::string& name) { return text::EqualNoCase(name, UpdateSettingsFile); };
    const bool isReplaced = std::ranges::any_of(update.names, isSettingsFile) && files::Exists(m_folder + replaced);
    return ReadUpdateSettings(m_folder, isReplaced ? replaced : UpdateSettingsFile);
}

bool CFileSwap::CarryOut(const UpdateReply& update)
{
    const UpdateSettings known = ReadKnownSettings(update);
    std::vector<Paths> all;
    for (const std::string& name : update.names)
        all.push_back(GetPaths(name));

    const bool isSwapped = std::ranges::all_of(all, SwapIn);
    for (const Paths& file : all)
        FlushFolder(file.target.parent_path());
    const bool isInstalled = isSwapped && WriteUpdateSettings(m_folder, update.version, known);
    if (!isInstalled && std::ranges::count_if(all, SwapBack) != std::ssize(all))
        return false; // neither version is whole: the plan stays for the next start

    if (files::Delete(m_folder + SwapPlanFile)) {
        for (const Paths& file : all) {
            Remove(file.replaced);
            Remove(file.download);
        }
    }
    return isInstalled;
}

bool CFileSwap::IsSwappedIn(const Paths& file)
{
    std::error_code error;
    return !IsThere(file.download) || fs::equivalent(file.download, file.target, error);
}

// The name leads to a whole file at every moment, and the step can be taken twice.
bool CFileSwap::SwapIn(const Paths& file)
{
    if (IsSwappedIn(file))
        return true;
    if (IsThere(file.target) && !IsThere(file.replaced) && !Duplicate(file.target, file.replaced))
        return false;
    return Rename(file.download, file.target);
}

// The download comes back first, so that the plan can still be carried out if this is cut off, too.
bool CFileSwap::SwapBack(const Paths& file)
{
    if (!IsSwappedIn(file))
        return true;
    if (!IsThere(file.download) && !Duplicate(file.target, file.download))
        return false;
    return IsThere(file.replaced) ? Rename(file.replaced, file.target) : Remove(file.target);
}
