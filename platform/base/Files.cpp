/*
 * Carries out file and folder operations with system calls, after NativePath has turned the
 * program's path into one of this disk. Failures go through Fail, which keeps the error for
 * LastErrorText, one per thread; successful changes go through Changed, which moves a counter
 * shared by all threads. Operations that make, remove or rename also tell foldernames, after the
 * disk has changed, so that later lookups find the right names. Copy and Replace leave the writing
 * of the target to CReplacement.
 */
#include "platform/base/Files.h"

#include "platform/base/FilesInside.h"
#include "platform/base/FolderNames.h"
#include "platform/base/Replacement.h"
#include "platform/base/Steps.h"
#include "platform/base/Text.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <memory>
#include <utility>

namespace files
{

namespace
{

// A file counts as read-only when none of these bits is set, whoever asks.
constexpr mode_t WriteBits = S_IWUSR | S_IWGRP | S_IWOTH;
constexpr size_t CopyChunk = 1 << 20;

// Success does not reset it, so it means something only right after a failure.
thread_local int lastError = 0;
std::atomic<std::uint64_t> changes = 0;

Entry MakeEntry(std::string_view nativeName, const struct stat& state)
{
    return { text::FromUtf8(nativeName), S_ISDIR(state.st_mode) ? 0 : static_cast<std::uint64_t>(state.st_size), state.st_mtim.tv_sec,
        S_ISDIR(state.st_mode), (state.st_mode & WriteBits) == 0 };
}

// '?' is one character, '*' any number of them. Both texts are in lower case.
bool Matches(std::string_view name, std::string_view mask)
{
    // A mismatch goes back to the last '*' and lets it take one more character. With "aab" and
    // "*ab", the star first takes nothing, 'b' fails against the second 'a', then the star takes
    // one 'a' and the rest fits.
    constexpr size_t none = std::string_view::npos;
    size_t atName = 0, atMask = 0, starMask = none, starName = 0;
    while (atName < name.size()) {
        // Steps go by whole characters, so '?' takes both bytes of a two-byte one and no
        // comparison starts in the middle.
        const size_t bytes = text::CharBytes(name, atName);
        if (atMask < mask.size() && mask[atMask] == '*') {
            starMask = ++atMask;
            starName = atName;
        } else if (atMask < mask.size() && mask[atMask] == '?') {
            ++atMask;
            atName += bytes;
        } else if (atMask < mask.size() && mask.substr(atMask, text::CharBytes(mask, atMask)) == name.substr(atName, bytes)) {
            atMask += bytes;
            atName += bytes;
        } else if (starMask != none) {
            starName += text::CharBytes(name, starName);
            atName = starName;
            atMask = starMask;
        } else
            return false;
    }
    // The name is used up, so only stars may be left: "ab*" matches "ab".
    return mask.find_first_not_of('*', atMask) == none;
}

} // namespace

bool Fail(int error)
{
    // With 0 the error comes from errno, so no other system call may come between the failure and
    // this.
    lastError = error ? error : errno;
    return false;
}

bool Changed()
{
    ++changes;
    return true;
}

std::uint64_t ChangeCount() { return changes; }

int OpenToRead(const std::filesystem::path& path)
{
    // Without O_NONBLOCK, opening a pipe would wait for a writer. What is not a regular file is
    // turned away below.
    const int descriptor = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    struct stat state
    {};
    if (descriptor < 0 || (fstat(descriptor, &state) == 0 && S_ISREG(state.st_mode)))
        return descriptor;
    close(descriptor);
    // Set after close, which may change errno itself; callers pick it up with Fail().
    errno = S_ISDIR(state.st_mode) ? EISDIR : EINVAL;
    return -1;
}

bool WriteAll(int descriptor, std::string_view bytes, std::int64_t at)
{
    while (!bytes.empty()) {
        // pwrite may take only part of the bytes, so the loop goes on behind what was written.
        const ssize_t written = pwrite(descriptor, bytes.data(), bytes.size(), at);
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return Fail(written == 0 ? ENOSPC : 0);
        bytes.remove_prefix(static_cast<size_t>(written));
        at += written;
    }
    return true;
}

bool IsWriteProtected(const std::filesystem::path& path)
{
    struct stat state
    {};
    // A missing file is not protected, so new files pass; neither is a folder.
    return stat(path.c_str(), &state) == 0 && !S_ISDIR(state.st_mode) && (state.st_mode & WriteBits) == 0;
}

std::optional<Entry> GetEntry(std::string_view path)
{
    const auto native = NativePath(path);
    struct stat state
    {};
    if (stat(native.c_str(), &state) != 0) {
        Fail();
        return {};
    }
    // The name comes from the native path, so an existing file is reported as the disk spells it,
    // not as the caller did.
    return MakeEntry(native.filename().native(), state);
}

bool Exists(std::string_view path) { return GetEntry(path).has_value(); }

bool IsFolder(std::string_view path)
{
    const auto entry = GetEntry(path);
    return entry && entry->isFolder;
}

std::uint64_t GetSize(std::string_view path)
{
    const auto entry = GetEntry(path);
    // 0 also stands for a missing file and a folder; GetEntry tells them apart.
    return entry ? entry->size : 0;
}

std::vector<Entry> Find(std::string_view pattern)
{
    const auto parts = text::Split(pattern, '\\');
    const std::string_view lastPart = parts.back();
    const std::string_view mask = lastPart.substr(lastPart.rfind('/') + 1); // '/' is never half of a character
    const std::string_view folder = pattern.substr(0, pattern.size() - mask.size());
    // Taken literally, "*.*" would miss names without a dot.
    const std::string lowerMask = mask == "*.*" ? "*" : text::Lower(mask);

    std::vector<Entry> entries;
    const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(folder.empty() ? "." : NativePath(folder).c_str()), closedir);
    if (!open) {
        Fail();
        return entries;
    }
    while (const dirent* found = readdir(open.get())) {
        const std::string_view name = found->d_name;
        struct stat state
        {};
        const bool isOfFolder = name != "." && name != ".." && name.find('\\') == name.npos; // a path would lead elsewhere with it
        if (!isOfFolder || IsBesideName(name) || !Matches(text::Lower(text::FromUtf8(name)), lowerMask))
            continue;
        // Links are followed. What has vanished since readdir, or is a link to nothing, is left
        // out.
        if (fstatat(dirfd(open.get()), found->d_name, &state, 0) == 0)
            entries.push_back(MakeEntry(name, state));
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
        const int order = text::CompareNoCase(a.name, b.name);
        // Names equal but for case are ordered by their bytes, so the result does not depend on
        // the order of readdir.
        return order ? order < 0 : a.name < b.name;
    });
    return entries;
}

bool IsForeignLink(const std::filesystem::path& path)
{
    std::error_code error;
    if (!std::filesystem::is_symlink(path, error))
        return false;
    const bool leadsAnywhere = std::filesystem::exists(path, error); // else its disk may be away
    // canonical follows a whole chain of links, read_symlink just one step. A link "pack" to
    // "/mnt/pack" is not foreign, one to "/mnt/other" is.
    const auto target = leadsAnywhere ? std::filesystem::canonical(path, error) : std::filesystem::read_symlink(path, error);
    return target.filename() != path.filename();
}

bool CreateFolder(std::string_view path)
{
    const auto native = NativePath(path);
    std::error_code error;
    // False without an error when the folder was there already, which the check below turns into
    // success.
    if (std::filesystem::create_directories(native, error)) {
        foldernames::Added(native.native());
        return Changed();
    }
    if (std::filesystem::is_directory(native))
        return true;
    return Fail(error ? error.value() : ENOTDIR);
}

bool Delete(std::string_view path)
{
    const auto native = NativePath(path);
    // unlink asks for rights on the folder, not on the file, so it would remove a read-only file.
    if (IsWriteProtected(native))
        return Fail(EACCES);
    if (unlink(native.c_str()) != 0)
        return Fail();
    foldernames::Removed(native.native());
    return Changed();
}

bool DeleteFolder(std::string_view path)
{
    const auto native = NativePath(path);
    std::error_code error;
    if (!std::filesystem::is_directory(native, error))
        return Fail(error ? error.value() : ENOTDIR);
    // Links inside are removed themselves, not followed. Read-only files inside are not spared.
    std::filesystem::remove_all(native, error);
    if (error)
        return Fail(error.value());
    foldernames::Removed(native.native());
    return Changed();
}

bool Copy(std::string_view from, std::string_view to, bool overwrite)
{
    if (!overwrite && Exists(to))
        return Fail(EEXIST);

    // Opened before the replacement is begun, so a missing source leaves the target alone.
    const Descriptor source(OpenToRead(NativePath(from)));
    struct stat state
    {};
    if (source.Get() < 0 || fstat(source.Get(), &state) != 0)
        return Fail();

    CReplacement replacement(to);
    if (!replacement.Open())
        return false;
    // One byte more than the file, up to 1 MiB: 10 bytes arrive in one read of 11, and the next
    // read returns 0. The chunk is never empty, which would make read return 0 and look like the
    // end.
    std::string chunk(std::min<size_t>(CopyChunk, static_cast<size_t>(state.st_size) + 1), '\0');
    for (ssize_t size; (size = read(source.Get(), chunk.data(), chunk.size())) != 0;) {
        if (size < 0)
            return Fail();
        if (!replacement.Write({ chunk.data(), static_cast<size_t>(size) }))
            return false;
    }
    return replacement.Finish(state.st_mtim.tv_sec);
}

bool Move(std::string_view from, std::string_view to)
{
    const auto source = NativePath(from);
    auto target = NativePath(to);
    std::error_code error;
    // NativePath finds "A.txt" as the existing "a.txt", so source and target would be one path and
    // the rename could not change the case.
    if (std::filesystem::equivalent(source, target, error)) // a change of case alone: take the new name as written
        target = target.parent_path() / NativePath(to.substr(text::FindLast(to, '\\') + 1)).filename();

    // RENAME_NOREPLACE checks and renames in one step, so a file that appears meanwhile is not
    // overwritten.
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) != 0) {
        if (errno != EXDEV)
            return Fail();
        // On another disk a rename is impossible; the source goes only after the copy has
        // succeeded.
        return Copy(from, to, false) && Delete(from);
    }
    // Removed must come first: after a change of case both names share one key, and the other
    // order would erase the new one.
    foldernames::Removed(source.native());
    foldernames::Added(target.native());
    return Changed();
}

bool SetReadOnly(std::string_view path, bool readOnly)
{
    const auto native = NativePath(path);
    struct stat state
    {};
    if (stat(native.c_str(), &state) != 0)
        return Fail();
    // Protecting takes the right to write from everybody, lifting it gives it back to the owner
    // alone: 0666 becomes 0444, then 0644.
    const mode_t mode = readOnly ? state.st_mode & ~WriteBits : state.st_mode | S_IWUSR;
    return chmod(native.c_str(), mode & 07777) == 0 ? Changed() : Fail();
}

bool SetModified(std::string_view path, std::time_t time)
{
    // The first entry is the access time, which stays as it is.
    const timespec times[] = { { 0, UTIME_OMIT }, { time, 0 } };
    return utimensat(AT_FDCWD, NativePath(path).c_str(), times, 0) == 0 ? Changed() : Fail();
}

std::optional<std::string> Read(std::string_view path, std::uint64_t maximum)
{
    const Descriptor file(OpenToRead(NativePath(path)));
    struct stat state
    {};
    if (file.Get() < 0 || fstat(file.Get(), &state) != 0) {
        Fail();
        return {};
    }

    std::string bytes;
    size_t filled = 0;
    // A file that is too long leaves the string empty, so the loop is skipped and EFBIG reported.
    // An empty file gives an empty string, not nothing.
    if (static_cast<std::uint64_t>(state.st_size) <= maximum)
        bytes.resize(static_cast<size_t>(state.st_size) + 1); // one more shows the end without another round
    while (filled < bytes.size()) {
        const ssize_t size = read(file.Get(), bytes.data() + filled, bytes.size() - filled);
        if (size < 0) {
            Fail();
            return {};
        }
        if (size == 0) {
            bytes.resize(filled);
            return bytes;
        }
        filled += static_cast<size_t>(size);
        if (filled == bytes.size() && filled <= maximum) // it grows while we read
            bytes.resize(filled * 2);
    }
    Fail(EFBIG);
    return {};
}

bool Replace(std::string_view path, std::string_view bytes)
{
    CReplacement replacement(path);
    return replacement.Open() && replacement.Write(bytes) && replacement.Finish();
}

void CSteps::Take(bool isDone)
{
    // Only the first failure stores its error. Call this right after the step and on the same
    // thread, before another failure replaces lastError.
    if (!isDone && std::exchange(m_areDone, false))
        m_error = lastError;
}

bool CSteps::AreDone() const
{
    if (!m_areDone)
        lastError = m_error;
    return m_areDone;
}

std::string LastErrorText()
{
    switch (lastError) {
    case 0: return "";
    case ENOENT: return "文件或目录不存在";
    case EACCES:
    case EPERM: return "没有权限或文件只读";
    case EROFS: return "磁盘只读";
    case ENOSPC:
    case EDQUOT: return "磁盘空间不足";
    case EEXIST: return "文件已存在";
    case EISDIR: return "这是一个目录";
    case ENOTDIR: return "这不是目录";
    case EFBIG: return "文件过大";
    case EMFILE:
    case ENFILE: return "打开的文件过多";
    case ENAMETOOLONG: return "文件名过长";
    // Other codes show their number, as EIO does with 5.
    default: return text::Format("读写失败(%d)", lastError);
    }
}

} // namespace files
