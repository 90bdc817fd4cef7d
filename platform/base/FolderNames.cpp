/*
 * Finds how the disk spells a path that may be written in another case. Resolve goes up until a
 * part exists as written, then looks up each part below it in a cached listing of its folder. A
 * listing is used while the folder's inode and modification time stay the same and its trust has
 * not run out; Added and Removed patch it instead of having it read anew. One mutex guards the
 * cache and is taken for each lookup or patch, not across Resolve's recursion.
 */
#include "platform/base/FolderNames.h"

#include "platform/base/Text.h"

#include <dirent.h>
#include <sys/stat.h>

#include <chrono>
#include <memory>
#include <mutex>
#include <unordered_map>

namespace foldernames
{

namespace
{

using Clock = std::chrono::system_clock;

// Two changes within one tick of the disk's clock look like one: a listing this young is read again.
constexpr auto DiskTick = std::chrono::milliseconds(20);
// How long a listing lives on that we changed along with the folder; others may have changed the folder too.
constexpr auto PatchedLife = std::chrono::seconds(1);
constexpr size_t MostFolders = 500;

struct Listing
{
    Clock::time_point modified;
    ino_t inode = 0;
    // Until then an unchanged modification time is believed; Clock's maximum sets no limit.
    Clock::time_point trustedUntil;
    bool patched = false;
    std::unordered_map<std::string, std::string> names; // lower-case GBK to native
};

// Hold it while using a pointer from CurrentListing, since a later call may clear the map.
std::mutex guard;

std::unordered_map<std::string, Listing>& Listings()
{
    static std::unordered_map<std::string, Listing> listings;
    return listings;
}

Clock::time_point ModifiedTime(const struct stat& state)
{
    return Clock::time_point(std::chrono::duration_cast<Clock::duration>(
        std::chrono::seconds(state.st_mtim.tv_sec) + std::chrono::nanoseconds(state.st_mtim.tv_nsec)));
}

std::string FoldedName(std::string_view native) { return text::Lower(text::FromUtf8(native)); }

std::string FolderOf(const std::string& path)
{
    const size_t slash = path.rfind('/');
    // "a/b" gives "a", "/a" gives "/" and "a" gives ".".
    return slash == std::string::npos ? "." : slash == 0 ? "/" : path.substr(0, slash);
}

std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

void ReadNames(const std::string& folder, Listing& listing)
{
    listing.names.clear();
    const std::unique_ptr<DIR, int (*)(DIR*)> open(opendir(folder.c_str()), closedir);
    if (!open)
        return;
    while (const dirent* entry = readdir(open.get())) {
        const std::string_view name = entry->d_name;
        auto& known = listing.names[FoldedName(name)];
        // Of "Map" and "map", "Map" wins, as 'M' is the smaller byte, whatever order readdir has.
        if (known.empty() || name < known) // two names that differ in case alone: always the same one
            known = name;
    }
}

Listing* CurrentListing(const std::string& folder)
{
    struct stat state
    {};
    if (stat(folder.c_str(), &state) != 0 || !S_ISDIR(state.st_mode))
        return nullptr;

    auto& listings = Listings();
    // The whole cache goes at once; listings come back as they are asked for.
    if (listings.size() > MostFolders)
        listings.clear();
    Listing& listing = listings[folder];
    const auto now = Clock::now();
    // A new listing has inode 0 and no trust, so it falls through and is read.
    if (listing.inode == state.st_ino && listing.modified == ModifiedTime(state) && now < listing.trustedUntil)
        return &listing;

    listing.inode = state.st_ino;
    // These values were taken before the names are read, so a change during the reading shows as a
    // newer time at the next lookup.
    listing.modified = ModifiedTime(state);
    listing.patched = false;
    // A folder changed 3 s ago is trusted until its time changes; one changed 5 ms ago is read
    // again at the next lookup.
    listing.trustedUntil = now - listing.modified > DiskTick ? Clock::time_point::max() : now;
    ReadNames(folder, listing);
    return &listing;
}

std::string FindName(const std::string& folder, const std::string& name)
{
    const std::lock_guard lock(guard);
    const Listing* listing = CurrentListing(folder);
    if (!listing)
        return {};
    const auto found = listing->names.find(FoldedName(name));
    return found == listing->names.end() ? std::string() : found->second;
}

template <typename Change>
void Patch(const std::string& path, Change change)
{
    const std::lock_guard lock(guard);
    const std::string folder = FolderOf(path);
    const auto found = Listings().find(folder);
    struct stat state
    {};
    // A folder without a listing needs no patch: its first lookup reads it.
    if (found == Listings().end() || stat(folder.c_str(), &state) != 0)
        return;

    Listing& listing = found->second;
    change(listing.names);
    // Our own change moved the folder's time; without taking it over, the next lookup would read
    // everything again.
    listing.modified = ModifiedTime(state);
    // Taking over the time may hide a change by others, so the second runs from the first patch
    // and later ones don't extend it: patches at 0, 0.4 and 0.9 s still end at 1 s.
    if (!listing.patched)
        listing.trustedUntil = Clock::now() + PatchedLife;
    listing.patched = true;
}

} // namespace

std::string Resolve(const std::string& path)
{
    struct stat state
    {};
    // lstat also accepts a link that leads nowhere, as its name exists.
    if (path.empty() || path == "/" || lstat(path.c_str(), &state) == 0)
        return path;

    const std::string name = NameOf(path);
    const bool isBare = name.size() == path.size();
    // With "/data/maps" on the disk, "/Data/Maps/x.blk" goes up to "/", then comes back as
    // "/data", "/data/maps" and "/data/maps/x.blk".
    const std::string folder = isBare ? "." : Resolve(FolderOf(path));
    const std::string found = name == ".." || name == "." ? std::string() : FindName(folder, name);
    const std::string& spelled = found.empty() ? name : found;
    return isBare ? spelled : folder == "/" ? "/" + spelled : folder + "/" + spelled;
}

void Added(const std::string& path)
{
    const std::string name = NameOf(path);
    // try_emplace keeps a spelling that is already known under this key.
    Patch(path, [&](auto& names) { names.try_emplace(FoldedName(name), name); });
}

void Removed(const std::string& path)
{
    Patch(path, [&](auto& names) { names.erase(FoldedName(NameOf(path))); });
}

} // namespace foldernames
