#include "platform/base/Replacement.h"

#include "platform/base/Files.h"
#include "platform/base/FilesInside.h"
#include "platform/base/FolderNames.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdio>

namespace
{

// Where the user's own link stands in the file's place, the file behind it is meant.
std::filesystem::path BehindLinks(const std::filesystem::path& path)
{
    std::error_code error;
    if (!std::filesystem::is_symlink(path, error) || files::IsForeignLink(path))
        return path;
    const auto target = std::filesystem::canonical(path, error);
    return error ? path : target;
}

} // namespace

CReplacement::CReplacement(std::string_view path)
    : m_path(BehindLinks(files::NativePath(path))),
      m_beside((m_path.parent_path() / files::BesideName(m_path.filename().native())).native())
{}

CReplacement::~CReplacement()
{
    if (m_descriptor < 0)
        return;
    unlink(m_beside.c_str());
    close(m_descriptor);
}

bool CReplacement::Open()
{
    struct stat old
    {};
    m_existed = stat(m_path.c_str(), &old) == 0;
    if (m_existed && S_ISDIR(old.st_mode))
        return files::Fail(EISDIR);
    if (files::IsWriteProtected(m_path))
        return files::Fail(EACCES);

    // A pipe in its place would never open, a link or a folder would keep the file from ever being written.
    std::error_code error;
    if (const auto beside = std::filesystem::symlink_status(m_beside, error); exists(beside) && !is_regular_file(beside))
        std::filesystem::remove(m_beside, error);

    for (;;) {
        files::Descriptor file(open(m_beside.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0666));
        struct stat opened
        {
        }, there {};
        if (file.Get() < 0 || flock(file.Get(), LOCK_EX) != 0 || fstat(file.Get(), &opened) != 0)
            return files::Fail();
        // A writer that we waited for has renamed or removed its file meanwhile: that one is not ours to write.
        if (stat(m_beside.c_str(), &there) != 0 || there.st_ino != opened.st_ino)
            continue;

        if (ftruncate(file.Get(), 0) != 0)
            return files::Fail();
        if (m_existed)
            fchmod(file.Get(), old.st_mode & 07777);
        m_descriptor = file.Release();
        return true;
    }
}

bool CReplacement::Write(std::string_view bytes)
{
    if (!files::WriteAll(m_descriptor, bytes, m_size))
        return false;
    m_size += static_cast<std::int64_t>(bytes.size());
    return true;
}

bool CReplacement::Finish(std::optional<std::time_t> modified)
{
    if (modified) {
        const timespec times[] = { { 0, UTIME_OMIT }, { *modified, 0 } };
        futimens(m_descriptor, times);
    }
    if (fdatasync(m_descriptor) != 0 || rename(m_beside.c_str(), m_path.c_str()) != 0)
        return files::Fail();
    close(std::exchange(m_descriptor, -1));
    if (!m_existed)
        foldernames::Added(m_path.native());
    return files::Changed();
}
