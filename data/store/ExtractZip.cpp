#include "data/store/ZipReader.h"

#include "data/store/StoreFiles.h"
#include "platform/base/Replacement.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr std::uint64_t LargestExtraction = 2ull << 30; // against archives that are made to fill the disk
constexpr std::uint16_t NameIsUtf8 = 1 << 11;

struct Target
{
    std::string folder; // with a backslash at its end
    std::string name;   // empty for an entry that is a folder
};

bool IsLink(const std::string& path)
{
    std::error_code missing;
    return std::filesystem::is_symlink(files::NativePath(path), missing);
}

// Nothing where the name leads out of the folder: by "..", a drive, from the root, or through a link that lies there.
std::optional<Target> TargetOf(std::string_view folder, const ZipEntryInfo& entry)
{
    const std::string name = entry.flags & NameIsUtf8 ? text::FromUtf8(entry.name) : entry.name;
    Target target { std::string(folder), {} };
    if (const size_t last = text::PreviousChar(folder, folder.size()); !folder.empty() && folder[last] != '\\' && folder[last] != '/')
        target.folder += '\\';
    for (const std::string_view piece : text::Split(name, '\\'))
        for (const std::string_view part : text::Split(piece, '/')) {
            if (!target.name.empty())
                target.folder += std::exchange(target.name, {}) + "\\";
            if (part == ".")
                continue;
            target.name = part;
            const bool isEnd = part.data() + part.size() == name.data() + name.size();
            if (!files::IsSafeName(part) && !(isEnd && part.empty() && !name.empty()))
                return {};
            if (!part.empty() && IsLink(target.folder + target.name))
                return {};
        }
    // A folder among the tables could only stand in the place of one: nothing of it is unpacked.
    if (folder == TableFolder() && target.folder != folder)
        return Target { std::string(folder), {} };
    return target;
}

bool ExtractEntry(CZipReader& archive, const Target& target)
{
    if (!files::CreateFolder(target.folder))
        return false;
    if (target.name.empty())
        return true;

    const ZipEntryInfo& entry = archive.GetEntryInfo();
    const std::string path = target.folder + target.name;
    if (const auto old = files::GetEntry(path); old && old->isReadOnly)
        files::SetReadOnly(path, false);

    archive.OpenEntry();
    CReplacement file(path);
    if (!file.Open())
        return false;
    std::uint64_t written = 0;
    char piece[16'384];
    while (const size_t size = archive.ReadEntry(piece, sizeof piece)) {
        if (!file.Write({ piece, size }))
            return false;
        written += size;
    }
    archive.CloseEntry();
    // A host's mark "read-only" would keep the program from its own files.
    return written == entry.size && file.Finish(entry.modified ? std::optional(entry.modified) : std::nullopt);
}

} // namespace

bool ExtractZipToFolder(std::string_view path, std::string_view folder, bool* hasHostList)
try {
    bool hostList = false;
    CZipReader archive(path);
    std::uint64_t total = 0;
    do {
        const ZipEntryInfo& entry = archive.GetEntryInfo();
        const auto target = TargetOf(folder, entry);
        total += entry.size;
        if (!target || total > LargestExtraction)
            return false;
        hostList |= text::EqualNoCase(target->name, "newhost.lst");
    } while (archive.GoToNextEntry());

    if (!EndForeignLink(folder))
        return false;
    archive.GoToFirstEntry();
    do
        if (const auto target = TargetOf(folder, archive.GetEntryInfo()); !target || !ExtractEntry(archive, *target))
            return false;
    while (archive.GoToNextEntry());

    if (hasHostList)
        *hasHostList = hostList;
    return true;
} catch (const CZipError&) {
    return false;
}

std::vector<ExtractedFile> ListExtractedFiles(std::string_view path, std::string_view folder)
try {
    std::vector<ExtractedFile> found;
    CZipReader archive(path);
    do {
        const ZipEntryInfo& entry = archive.GetEntryInfo();
        if (const auto target = TargetOf(folder, entry); target && !target->name.empty())
            found.push_back({ target->folder + target->name, entry.size });
    } while (archive.GoToNextEntry());
    return found;
} catch (const CZipError&) {
    return {};
}
