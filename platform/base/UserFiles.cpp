/*
 * Reads and writes whole files through a map that remembers the bytes last read or written for a
 * path. Read takes them from the disk, or from memory while they are owed, and moves aside what
 * its check refuses. Write hands new bytes to Store, which marks them as owed when the disk fails,
 * and WriteOwed tries those again. One mutex guards the map and the lists beside it.
 */
#include "platform/base/UserFiles.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <map>
#include <mutex>
#include <ranges>
#include <utility>

namespace userfiles
{

namespace
{

constexpr std::uint64_t LargestFile = 64 << 20;

// An owed entry has bytes, as Write fills them before Store can set the flag; Read and Store
// dereference them on that ground.
struct KnownFile
{
    std::optional<std::string> bytes; // as last read or written
    bool isOwed = false;              // the disk doesn't have them yet
    bool isInTheWay = false;          // what lies there could neither be used nor moved: it must not be written over
};

struct State
{
    std::recursive_mutex guard;
    std::map<std::string, KnownFile, std::less<>> files;
    std::vector<std::string> damaged;
    std::map<std::string, std::string> standIns;
};

State& TheState()
{
    static auto* state = new State; // outlives whatever is saved at the very end
    return *state;
}

// The first name that is free, or holds the same bytes: no copy takes the place of another.
std::string AsideName(std::string_view path)
{
    const auto bytes = files::Read(path, LargestFile);
    for (int number = 1;; ++number) {
        const std::string name = std::string(path) + (number == 1 ? ".bad" : text::Format(".%d.bad", number));
        // "a.ini" gives "a.ini.bad", then "a.ini.2.bad". A name that exists is returned only for
        // equal bytes, which is why MoveTo may then simply delete the original.
        if (!files::Exists(name) || (bytes && files::Read(name, LargestFile) == bytes))
            return name;
    }
}

bool MoveTo(std::string_view path, const std::string& aside)
{
    return files::Exists(aside) ? files::Delete(path) : files::Move(path, aside);
}

bool Store(const std::string& path, KnownFile& file)
{
    // While the file in the way can't be moved, Replace isn't called and the bytes stay owed.
    file.isInTheWay = file.isInTheWay && !MoveAside(path);
    file.isOwed = file.isInTheWay || !files::Replace(path, *file.bytes);
    return !file.isOwed;
}

bool IsControl(char byte) { return static_cast<unsigned char>(byte) < ' '; }

} // namespace

std::optional<std::string> Read(std::string_view path, const Check& isSound)
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    KnownFile& file = state.files[std::string(path)];
    // Owed bytes are newer than the disk's. If the check refuses them, the caller gets nothing,
    // but they stay owed.
    if (file.isOwed)
        return isSound(*file.bytes) ? file.bytes : std::nullopt;

    file = { .bytes = files::Read(path, LargestFile) };
    if (file.bytes && !isSound(*file.bytes)) {
        file.bytes.reset();
        if (const std::string aside = AsideName(path); MoveTo(path, aside))
            state.damaged.push_back(aside);
    }
    // Either the damaged file couldn't be moved, or one is there that couldn't be read.
    file.isInTheWay = !file.bytes && files::Exists(path);
    return file.bytes;
}

std::optional<std::string> ReadText(std::string_view path, const Check& isSound)
{
    const auto bytes = Read(path, [&isSound](std::string_view read) { return IsText(read) && (!isSound || isSound(read)); });
    if (bytes && !bytes->empty() && bytes->back() != '\n' && bytes->back() != ']') // a new file may hold no more than the name of a section
        KeepCopy(path);
    return bytes;
}

// A stray control character may come with a pasted text, and 0x18 marks a deleted key in the overlay of a settings file.
bool IsText(std::string_view bytes)
{
    const auto isStray = [](char byte) { return IsControl(byte) && byte != '\t' && byte != '\r' && byte != '\n' && byte != '\x18'; };
    // The length 2 is given because the zero byte would end the literal. Of 100 bytes, 2 + 100 /
    // 50 = 4 may be stray.
    return bytes.find_first_of(std::string_view("\0\xFF", 2)) == std::string_view::npos
        && static_cast<size_t>(std::ranges::count_if(bytes, isStray)) <= 2 + bytes.size() / 50;
}

bool IsName(std::string_view name)
{
    return std::ranges::none_of(name, [](char byte) { return IsControl(byte) || byte == '\xFF'; });
}

bool Write(std::string_view path, std::string_view bytes)
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    auto& [name, file] = *state.files.try_emplace(std::string(path)).first;
    // While bytes are owed, memory is ahead of the disk, so the disk itself is compared. This has
    // to precede the assignment, which replaces the remembered bytes.
    const bool isThere = file.isOwed ? files::Read(path, LargestFile) == bytes : file.bytes == bytes && files::Exists(path);
    file.bytes = bytes;
    if (isThere) {
        file.isOwed = false; // whoever gives up what the disk refused
        return true;
    }
    return Store(name, file);
}

bool WriteOwed()
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    // A failure doesn't end the loop: the other owed files still get their try.
    bool areWritten = true;
    for (auto& [path, file] : state.files)
        areWritten &= !file.isOwed || Store(path, file);
    return areWritten;
}

bool IsNewer(std::string_view path)
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    const auto known = state.files.find(path);
    if (known == state.files.end() || known->second.isOwed || known->second.isInTheWay)
        return false;
    const auto bytes = files::Read(path, LargestFile);
    // A file that was missing when last read and exists now counts as newer; one that can't be
    // read doesn't.
    return bytes && bytes != known->second.bytes;
}

bool Delete(std::string_view path)
{
    const std::lock_guard lock(TheState().guard);
    if (files::Exists(path) && !files::Delete(path))
        return false;
    // Erased only once the file is gone, so a failed deletion loses no owed bytes, and WriteOwed
    // can't bring back a deleted file.
    TheState().files.erase(std::string(path));
    return true;
}

bool MoveAside(std::string_view path) { return !files::Exists(path) || MoveTo(path, AsideName(path)); }

void KeepCopy(std::string_view path)
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    // An aside that exists is already a copy. If copying fails, the flag makes Store move the file
    // away before it writes.
    if (const std::string aside = AsideName(path); !files::Exists(aside) && !files::Copy(path, aside, false))
        state.files[std::string(path)].isInTheWay = true;
}

std::vector<std::string> TakeDamaged()
{
    const std::lock_guard lock(TheState().guard);
    return std::exchange(TheState().damaged, {});
}

void Forget()
{
    const std::lock_guard lock(TheState().guard);
    TheState().files.clear();
    TheState().damaged.clear();
}

void SetStandIn(std::string_view folder, std::string_view standIn)
{
    const std::lock_guard lock(TheState().guard);
    if (folder.empty())
        TheState().standIns.clear();
    else
        TheState().standIns[std::string(folder)] = standIn;
}

std::string WritablePath(std::string_view path)
{
    State& state = TheState();
    const std::lock_guard lock(state.guard);
    // "/a" sorts before "/a/b", so the reverse order meets the longer folder first. With "/u"
    // standing in for "/a", "/a/x" becomes "/u/x".
    for (const auto& [folder, standIn] : std::views::reverse(state.standIns)) { // the innermost first
        if (path.starts_with(folder))
            return standIn + std::string(path.substr(folder.size()));
    }
    return std::string(path);
}

} // namespace userfiles
